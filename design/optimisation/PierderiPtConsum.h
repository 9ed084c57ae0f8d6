// What the consumption takes from the optimisers: losses in per cent, and the catalogue's and the loss table's texts about
// sheets. The steps that use them are declared in calculation/consumption/OptimizarePtConsum.h.
#pragma once

#include "design/optimisation/glass/OptiGeamBaza.h"

#include <optional>

struct TListaProfile;

struct TPierdereProfil {
    double Pierdere = 0;        // per cent of the pieces' length
    qint64 LungTotalIntrat = 0; // mm of bars, with as many of the longest as the pieces left out need
};
// Both return nothing for a list or type without a result.
std::optional<TPierdereProfil> PierdereaProfilului(const TListaProfile& lista);
std::optional<double> PierdereaGeamului(const Geamuri::TGeamOpti& geam); // per cent of the pieces' area

// Sizes as in "3210x2250; 6000*3210"; what is no size is skipped. The codes go to the sheets taken, in turn.
Geamuri::TArrayOfTCoala ColiDinText(const QString& dimensiuni, const QString& coduri);
QString TextColiOptimizate(const Geamuri::TGeamOpti& geam); // "code=m²;" for each code of the sheets cut
