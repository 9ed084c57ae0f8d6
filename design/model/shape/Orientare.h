// Which way a side of an opening runs.
#pragma once

#include "design/definitions/Enumerari.h"

inline bool EsteOrizontala(TPozitieProfilSDSJ latura) { return latura == ppSus || latura == ppJos; }
