#include "design/calculation/cutting/CapeteSipci.h"

#include "design/calculation/cutting/DateDimDeb.h"
#include "design/localdb/settings/SetariNV.h"

namespace {

// Returns whether the side is nearer to upright than to lying; so is one of 45 degrees.
bool EsteVerticala(const TLatura& latura) { return latura.LengthX() <= latura.LengthY() + 0.01; }

// In a corner that is cut square one piece runs through and the short one ends against it. verticaleleScurte: the short one
// is the upright one, else the horizontal one.
TCapatSipca Capat(const TLatura& latura, const TLatura& vecina, double unghiColt, bool la90, bool verticaleleScurte) {
    const bool drept = la90 && SipcileSeTaieDrept(latura, vecina, unghiColt);
    return {vecina, drept ? unghiColt : unghiColt / 2, drept && EsteVerticala(latura) == verticaleleScurte};
}

} // namespace

TTaiereSipci::TTaiereSipci(const TSetariNV& Setari, const QString& Serie)
    : La90(Setari.Read_BaghetaLa90(Serie)), PrSupLa90(Setari.Read_BaghetaLa90PrSup(Serie)),
      PrSup_OrizScurte(Setari.Read_BaghetaLa90PrSup_OrizScurte(Serie)) {}

bool SipcileSeTaieDrept(const TLatura& Latura, const TLatura& Vecina, double UnghiColt) {
    constexpr double UnghiMaximTaiatDrept = 173; // a flatter corner is always mitred
    return UnghiColt <= UnghiMaximTaiatDrept && EsteVerticala(Latura) != EsteVerticala(Vecina);
}

double TCapatSipca::Scurtare(double LatimeVecina) const { return Scurtat ? LatimeInUnghi(LatimeVecina, Unghi) : 0; }

TCapatSipca CapatPrSup(const TLatura& Latura, bool LaStart, const TTaiereSipci& Taiere) {
    return Capat(Latura, LaStart ? *Latura.FLSt : *Latura.FLDr, UnghiColtSipci(LaStart ? Latura : *Latura.FLDr),
                 Taiere.PrSupLa90, !Taiere.PrSup_OrizScurte);
}

TCapatSipca CapatBagheta(const TLatura& Latura, bool LaStart, const TAdancimi& Adancime, const TTaiereSipci& Taiere) {
    const auto [vecina, unghi, seAting] = VecinaLaAdancimi(Latura, LaStart, Adancime);
    return Capat(Latura, vecina, unghi, Taiere.La90 && seAting, true);
}
