// Visibility and geometry of an additional profile.
#include "design/definitions/parts/ProfilSupLatura.h"

#include "platform/base/Exception.h"

// Decides whether an additional profile is visible and keeps its intersection points by line and
// level. The object stores the address of Vars, so the switches must outlive it, and a later
// change to them shows at the next call of Vizibil.
TProfilSupLatura::TProfilSupLatura(const TComutatoareProfilSup& Vars, TObjComanda* ParinteObj, int NrLatura,
                                   TTipProfilSupLatura Tip, bool FaraDesen)
    : FParinteObj(ParinteObj), FNrLatura(NrLatura), FEsteBuzaToc(Tip == TTipProfilSupLatura::BuzaToc),
      FEsteAcc(Tip == TTipProfilSupLatura::Acc), FFaraDesen(FaraDesen), FVarNV(&Vars) {}

void TProfilSupLatura::Assign(const TProfilSupLatura& Sursa) { *this = Sursa; }

bool TProfilSupLatura::Vizibil() const {
    return FEsteBuzaToc ? FVarNV->swBuzaTocVizibila : FEsteAcc ? FVarNV->swPrAccVizibile : FVizibil;
}

TKSPointD TProfilSupLatura::Intersectie(int linie, int Nivel) const {
    // linie must be a valid index; only Nivel may lie outside, and then a default point comes
    // back.
    const std::vector<TKSPointD>& puncte = FIntersectii[size_t(linie)];
    return Nivel >= 0 && size_t(Nivel) < puncte.size() ? puncte[size_t(Nivel)] : TKSPointD();
}

void TProfilSupLatura::SetIntersectie(int linie, int Nivel, TKSPointD P) {
    if (Nivel < 0) throw Exception(u"TProfilSupLatura: nivel %1"_s.arg(Nivel));
    std::vector<TKSPointD>& puncte = FIntersectii[size_t(linie)];
    // Skipped levels are filled with default points: a first write at level 2 also creates levels
    // 0 and 1.
    if (size_t(Nivel) >= puncte.size()) puncte.resize(size_t(Nivel) + 1);
    puncte[size_t(Nivel)] = P;
}

bool TProfilSupLatura::EsteVertical() const { return std::abs(FP1.Y - FP4.Y) <= 1; }

double TProfilSupLatura::UnghiDreaptaInSensulAcelorDeAxaX() const { return UnghiInSensulAcelorDeLaAxaX(FP1, FP4); }
