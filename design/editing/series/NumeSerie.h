// The profile series of a position.
#pragma once

#include "design/definitions/model/ObjComanda.h"

struct TNumeSerie { // a series and one of its sub-series
    QString Serie, SubSerie;
    bool operator==(const TNumeSerie&) const = default;
};

inline TNumeSerie SeriaLui(const TObjComanda& obj) { return {obj.FSerieProfile, obj.FSubSerieProfile}; }
