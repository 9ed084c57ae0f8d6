// Flags in tables, which are Boolean fields or texts that hold "X".
#pragma once

#include "platform/data/DataSet.h"

// Any text that is not empty counts as set.
inline bool EsteBifat(const TField& camp) {
    return camp.DataType() == ftBoolean ? camp.AsBoolean() : !camp.AsString().isEmpty();
}
