// Which side of an irregular shape counts as its top, bottom, left and right, and which position a given side has.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/shape/FormaNereg.h"

namespace {

// One edge of a shape. The four are found by one rule, turned.
struct TMargine {
    bool Orizontala;  // top or bottom
    int Semn;         // +1 when the edge has the smallest coordinate, -1 when it has the largest
    bool PreferaPrag; // a threshold wins over other sides at the same height

    double Adancime(TKSPointD punct) const { return Semn * (Orizontala ? punct.Y : punct.X); } // smaller: further out
    double Intindere(const TLatura& latura) const { return Orizontala ? latura.LengthX() : latura.LengthY(); }
    bool EstePrag(const TLatura& latura) const {
        return PreferaPrag && latura.FFunctiiNV->RO_ProfilPrag(latura.FProfil.TipProfilConsDeb);
    }
};

constexpr double Toleranta = 1e-5; // symmetrical sides differ by rounding; the first one counts
bool LaAcelasiNivel(double a, double b) { return std::abs(a - b) <= Toleranta; }

// The side whose middle lies furthest out, or its longer neighbour at the same level. A threshold yields only to
// another threshold.
TLatura* CandidatLaMargine(const TFormaNereg& forma, const TMargine& margine) {
    TLatura* candidat = forma.FLatura;
    double minim = 1000000;
    for (TLatura* latura : forma) {
        const double adancime = margine.Adancime(latura->PMijloc());
        if (adancime < minim - Toleranta || (LaAcelasiNivel(adancime, minim) && margine.EstePrag(*latura)))
            candidat = latura, minim = adancime;
    }
    for (TLatura* vecin : {candidat->FLDr, candidat->FLSt})
        if (LaAcelasiNivel(margine.Adancime(vecin->PMijloc()), minim) &&
            (margine.EstePrag(*vecin) ||
             (margine.Intindere(*vecin) > margine.Intindere(*candidat) + Toleranta && !margine.EstePrag(*candidat))))
            return vecin;
    return candidat;
}

TLatura* LaturaLaMargine(const TFormaNereg& forma, const TMargine& margine) {
    if (forma.EsteCuDouaLaturi()) {
        TLatura *prima = forma.FLatura, *aDoua = prima->FLDr;
        return margine.Adancime(prima->PMijlocPeBolta()) < margine.Adancime(aDoua->PMijlocPeBolta()) ? prima : aDoua;
    }
    TLatura* candidat = CandidatLaMargine(forma, margine);
    const bool pePozitie = margine.Orizontala ? candidat->EsteOrizontala() : candidat->EsteVerticala();
    if (pePozitie || margine.EstePrag(*candidat)) return candidat;

    // A slanted side yields to the neighbour at its outer end, when that one is nearer to the edge's direction.
    TLatura* vecin =
        margine.Adancime(candidat->P1()) < margine.Adancime(candidat->P2()) ? candidat->FLSt : candidat->FLDr;
    return (margine.Orizontala ? vecin->EsteMaiOrizDecat(candidat) : vecin->EsteMaiVertDecat(candidat)) ? vecin
                                                                                                        : candidat;
}

TLatura* DacaEsteOrizontala(TLatura* latura) { return latura->EsteDreaptaOrizontala() ? latura : nullptr; }
TLatura* DacaEsteVerticala(TLatura* latura) { return latura->EsteDreaptaVerticala() ? latura : nullptr; }

TPozitieProfilSDSJ Inversata(TPozitieProfilSDSJ pozitie, bool inverseazaStDr) {
    if (inverseazaStDr && pozitie == ppSt) return ppDr;
    if (inverseazaStDr && pozitie == ppDr) return ppSt;
    return pozitie;
}

// A side that is both a left or right one and a top or bottom one goes by the axis that it is nearer to.
TPozitieProfilSDSJ PozitieLaMargine(const TFormaNereg& forma, const TLatura* latura) {
    const bool orizontala = latura->PozObligatorieProfilOV() == ppORIZONTAL;
    if (forma.EsteCuDouaLaturi()) {
        if (orizontala) return latura == forma.LaturaSus() ? ppSus : ppJos;
        return latura == forma.LaturaSt() ? ppSt : ppDr;
    }
    const TPozitieProfilSDSJ peX = latura == forma.LaturaSt() ? ppSt : latura == forma.LaturaDr() ? ppDr : ppNu;
    const TPozitieProfilSDSJ peY = latura == forma.LaturaSus() ? ppSus : latura == forma.LaturaJos() ? ppJos : ppNu;
    return peX == ppNu || (orizontala && peY != ppNu) ? peY : peX;
}

TPozitieProfilSDSJ PozitieDupaDirectie(const TFormaNereg& forma, const TLatura& latura) {
    if (latura.EsteVerticala()) return latura.YDr() < latura.FY ? ppSt : ppDr;
    if (latura.EsteOrizontala()) return latura.XDr() < latura.FX ? ppJos : ppSus;
    const TKSPointD deLaCentru = ScadePuncte(latura.PMijloc(), forma.CentruDeGreutate());
    if (std::abs(deLaCentru.X) < std::abs(deLaCentru.Y)) return deLaCentru.Y > 0 ? ppJos : ppSus;
    return deLaCentru.X > 0 ? ppDr : ppSt;
}

TKSPointD LaFractia(const TLatura& latura, double fractie) {
    return {latura.FX + fractie * (latura.XDr() - latura.FX), latura.FY + fractie * (latura.YDr() - latura.FY)};
}

} // namespace

TLatura* TFormaNereg::LaturaSus() const { return LaturaLaMargine(*this, {true, 1, false}); }
TLatura* TFormaNereg::LaturaJos() const { return LaturaLaMargine(*this, {true, -1, true}); }
TLatura* TFormaNereg::LaturaSt() const { return LaturaLaMargine(*this, {false, 1, false}); }
TLatura* TFormaNereg::LaturaDr() const { return LaturaLaMargine(*this, {false, -1, false}); }

TLatura* TFormaNereg::LaturaDupaPozitie(TPozitieProfilSDSJ Pos) const {
    switch (Pos) {
    case ppSus: return LaturaSus();
    case ppJos: return LaturaJos();
    case ppSt: return LaturaSt();
    case ppDr: return LaturaDr();
    default: return nullptr;
    }
}

TLatura* TFormaNereg::LaturaDreaptaOrizontalaSus() const { return DacaEsteOrizontala(LaturaSus()); }
TLatura* TFormaNereg::LaturaDreaptaOrizontalaJos() const { return DacaEsteOrizontala(LaturaJos()); }
TLatura* TFormaNereg::LaturaDreaptaVerticalaSt() const { return DacaEsteVerticala(LaturaSt()); }
TLatura* TFormaNereg::LaturaDreaptaVerticalaDr() const { return DacaEsteVerticala(LaturaDr()); }

TLatura* TFormaNereg::LaturaPunctSt() const {
    return LaturaCuMinim([](const TLatura& latura) { return latura.FX; });
}

TLatura* TFormaNereg::LaturaPunctDr() const {
    return LaturaCuMinim([](const TLatura& latura) { return -latura.FX; });
}

TLatura* TFormaNereg::LaturaPunctSus() const {
    return LaturaCuMinim([](const TLatura& latura) { return latura.FY; });
}

TLatura* TFormaNereg::LaturaPunctJos() const {
    return LaturaCuMinim([](const TLatura& latura) { return -latura.FY; });
}

TPozitieProfilSDSJ TFormaNereg::PozProfilLaturaSDSJ(const TLatura* L, bool InverseazaStDr) const {
    return L ? Inversata(PozitieLaMargine(*this, L), InverseazaStDr) : ppNu;
}

TPozitieProfilSDSJ TFormaNereg::PozObligatorieProfil(const TLatura* L, bool InverseazaStDr) const {
    const TPozitieProfilSDSJ pozitie = PozProfilLaturaSDSJ(L);
    return Inversata(pozitie == ppNu && L ? PozitieDupaDirectie(*this, *L) : pozitie, InverseazaStDr);
}

QString TFormaNereg::PozProfilLatura(const TLatura* L, bool InverseazaStDr) const {
    return FFunctiiNV->PozitieProfilTradus(PozProfilLaturaSDSJ(L, InverseazaStDr));
}

QString TFormaNereg::PozProfilLatura_RO(const TLatura* L, bool InverseazaStDr) const {
    return FFunctiiNV->PozitieProfilRO(PozProfilLaturaSDSJ(L, InverseazaStDr));
}

bool TFormaNereg::AreSusJosStDrClare() const {
    if (NrLaturi() != 4) return false;
    const TLatura &st = *LaturaSt(), &dr = *LaturaDr(), &sus = *LaturaSus(), &jos = *LaturaJos();
    const auto culcata = [](const TLatura& latura) { return latura.LengthY() < latura.LengthX() / 4; };
    const auto abrupta = [](const TLatura& latura) { return latura.LengthX() < latura.LengthY() / 4; };
    if (culcata(st) || culcata(dr) || abrupta(sus) || abrupta(jos)) return false;

    // No side may reach over more than four fifths of a neighbour.
    return std::min(LaFractia(sus, 0.8).X, LaFractia(jos, 0.2).X) >= std::max(st.FX, st.XDr()) &&
           std::max(LaFractia(sus, 0.2).X, LaFractia(jos, 0.8).X) <= std::min(dr.FX, dr.XDr()) &&
           std::min(LaFractia(st, 0.2).Y, LaFractia(dr, 0.8).Y) >= std::max(sus.FY, sus.YDr()) &&
           std::max(LaFractia(st, 0.8).Y, LaFractia(dr, 0.2).Y) <= std::min(jos.FY, jos.YDr());
}

bool TFormaNereg::AreSusJosStDrDiferite() const {
    const TLatura *st = LaturaSt(), *dr = LaturaDr(), *sus = LaturaSus(), *jos = LaturaJos();
    return st != dr && st != sus && st != jos && dr != sus && dr != jos && sus != jos;
}
