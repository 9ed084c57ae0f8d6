// A column of a table with the member of a piece that it holds: the rows of the lists by which pieces are read and written.
#pragma once

#include "design/definitions/orders/OptiProfileBaza.h"

#include <span>
#include <variant>

struct TColoanaPiesei {
    QStringView Nume;
    std::variant<bool TDeOptimizat::*, int TDeOptimizat::*, double TDeOptimizat::*, QString TDeOptimizat::*,
                 TDateTime TDeOptimizat::*, TTipProfilSimplu TDeOptimizat::*>
        Membru;
};
using TColoanePiesa = std::span<const TColoanaPiesei>;

// A column named like its member.
#define LA_FEL(Membru) (TColoanaPiesei{u"" #Membru, &TDeOptimizat::Membru})
