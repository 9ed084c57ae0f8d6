#include "design/model/shape/ConturInterior.h"
#include "design/model/opening/ConturSipci.h"

namespace {

constexpr double GradeColtPlat = 40; // clear of the usual turns of 30 and 45

// Returns whether the side is a hollow arch: one that bulges into the window.
bool EsteScobita(const TLatura& latura) { return latura.AreBolta() && latura.FDirBolta < 0; }
bool UnaEsteScobita(const TLatura& a, const TLatura& b) { return EsteScobita(a) || EsteScobita(b); }

// Returns the angle at which two sides meet when those between them are left out.
double UnghiPeste(const TLatura& latura, const TLatura& urmatoarea) {
    double unghi = UnghiColtSipci(urmatoarea);
    for (const TLatura* sarita = urmatoarea.FLSt; sarita != &latura; sarita = sarita->FLSt) {
        unghi += UnghiColtSipci(*sarita) - 180;
        if (sarita->AreBolta())
            unghi -= sarita->FDirBolta * sarita->LengthProfile() / sarita->RazaCerc() / InRadiani(1);
    }
    return unghi;
}

// Returns whether two sides approach each other over those between them. The two of a fin run back beside each other.
bool SeApropie(const TLatura& latura, const TLatura& urmatoarea) {
    const double unghi = UnghiPeste(latura, urmatoarea);
    return unghi > 0 && unghi < 360 - GradeInLinie;
}

// Returns the angle at which the lines of two sides meet in that corner.
double UnghiInColt(const TLatura& latura, const TLatura& urmatoarea, TKSPointD colt) {
    const auto peLatura = [&](const TLatura& a, bool inainte) {
        if (a.AreBolta()) return PunctPeTangenta(colt, a.PCentruCerc(), inainte == (a.FDirBolta == 1));
        return AdunaPuncte(colt, inainte ? ScadePuncte(a.P2(), a.P1()) : ScadePuncte(a.P1(), a.P2()));
    };
    return Unghi3Puncte(colt, peLatura(latura, false), peLatura(urmatoarea, true));
}

} // namespace

bool EsteIntrand(double unghi) { return unghi > 180 + GradeInLinie; }
bool EstePlat(double unghi) { return std::abs(unghi - 180) <= GradeColtPlat; }

// ---- The sides ----

TConturInterior::TConturInterior(const TLatura& prima, const TAdancimi& adancime)
    : FAdancime(adancime), FLaturi{&prima} {
    while (FLaturi.back()->FLDr != &prima) FLaturi.push_back(FLaturi.back()->FLDr);
    const auto faraAdancime = [&](const TLatura* latura) { return adancime(*latura) == 0; };
    if (std::ranges::all_of(FLaturi, faraAdancime)) return; // the two outlines are the same
    while (NrLaturi() > 2) {
        const int i = FaraLoc();
        if (i < 0) break;
        FLaturi.erase(FLaturi.begin() + i);
    }
}

// Returns the side to leave out next, or -1. Of equally urgent ones that is the least deep, then the shortest: the others
// reach further and may find room when it is gone.
int TConturInterior::FaraLoc() const {
    int gasita = -1;
    std::tuple<int, double, double> primul;
    for (int i = 0; i < NrLaturi(); ++i) {
        const int urgenta = Urgenta(i);
        if (urgenta == 0) continue;
        const std::tuple rang(urgenta, -FAdancime(Latura(i)), -Latura(i).Length());
        if (gasita >= 0 && rang <= primul) continue;
        gasita = i;
        primul = rang;
    }
    return gasita;
}

// Returns how early a side is left out; 0 for one that stays.
int TConturInterior::Urgenta(int i) const {
    if (AreLoc(i)) return EsteAcoperita(i) ? 1 : 0;
    const TLatura &inainte = Latura(i - 1), &dupa = Latura(i + 1);
    if (SeApropie(inainte, dupa)) return 3;
    // A hollow arch may still turn towards the other side. Where the two never meet, the one between them stays.
    return UnaEsteScobita(inainte, dupa) && Intersectie(inainte, dupa).IsNotNaN() ? 2 : 0;
}

bool TConturInterior::AreLoc(int i) const {
    const TLatura& latura = Latura(i);
    // A step is there as long as the two sides in one line are.
    if (EsteTreapta(latura)) return std::abs(UnghiPeste(Latura(i - 1), Latura(i + 1)) - 180) <= GradeInLinie;
    if (latura.AreBolta() && (!Linie(latura).EsteCerc() || EsteDincolo(i, i - 1) || EsteDincolo(i, i + 1)))
        return false;
    return InSensul(latura, Colt(i, true), Colt(i, false));
}

// Returns whether the circle of an arch lies wholly beyond its neighbour's line. Of two arches that bulge outwards only the
// smaller one does. A hollow arch whose other end lies beyond the neighbour leads away from it, and stays; so does any arch
// behind a re-entrant corner.
bool TConturInterior::EsteDincolo(int i, int vecina) const {
    const TLatura &bolta = Latura(i), &alta = Latura(vecina);
    if (EsteIntrand(vecina < i ? UnghiPeste(alta, bolta) : UnghiPeste(bolta, alta))) return false;
    const TDreaptaSauCerc cerc = Linie(bolta), linie = Linie(alta);
    if (InInterior(alta, linie, cerc.PCC) >= -cerc.Raza) return false;
    if (EsteScobita(bolta)) return InInterior(alta, alta.DreaptaSauCerc(), vecina < i ? bolta.P2() : bolta.P1()) >= 0;
    return alta.NuAreBolta() || cerc.Raza <= linie.Raza;
}

// Returns whether a wider profile beside the side, in a flat corner, covers all of it: the lines of the two sides beside it
// cross before they end.
bool TConturInterior::EsteAcoperita(int i) const {
    const TLatura &inainte = Latura(i - 1), &latura = Latura(i), &dupa = Latura(i + 1);
    const double adancime = FAdancime(latura);
    const bool eLangaUnaLata = (FAdancime(inainte) > adancime && SeTerminaPeBisectoare(i)) ||
                               (FAdancime(dupa) > adancime && SeTerminaPeBisectoare(i + 1));
    return eLangaUnaLata && SeApropie(inainte, dupa) && !EsteIntrand(UnghiPeste(inainte, latura)) &&
           !EsteIntrand(UnghiPeste(latura, dupa)) && SeTaie(LinieMarginita(i - 1), LinieMarginita(i + 1));
}

// ---- Their ends ----

TLinieMarginita TConturInterior::LinieMarginita(int i) const {
    return {Linie(Latura(i)), Capat(i, true), Capat(i, false), Latura(i).FDirBolta};
}

// Returns an end of the side's line: the corner, if the other side's line meets it there or both end on the bisector. Where an
// arch misses the other line, the wider profile ends square and the narrower one against it.
TKSPointD TConturInterior::Capat(int i, bool laStart) const {
    const TLatura &latura = Latura(i), &vecina = Latura(laStart ? i - 1 : i + 1);
    const TKSPointD capat = laStart ? latura.P1() : latura.P2(), colt = Colt(i, laStart);
    if (EstePeLinia(latura, colt) && (EstePeLinia(vecina, colt) || SeTerminaPeBisectoare(laStart ? i : i + 1)))
        return colt;
    const TDreaptaSauCerc linie = Linie(latura);
    const TKSPointD capatLat = PeLinie(Linie(FAdancime(vecina) > FAdancime(latura) ? vecina : latura), capat);
    const TLinieMarginita taietura = Segment(capat, capatLat);
    const TKSPointD peTaietura = PunctIntersectieDreaptaSauCerc(linie, taietura.Linie, capat);
    return ArePunctul(taietura, peTaietura) ? peTaietura : PeLinie(linie, capat);
}

// Returns where the side's line meets the other one, or the bisector.
TKSPointD TConturInterior::Colt(int i, bool laStart) const {
    const TLatura &latura = Latura(i), &vecina = Latura(laStart ? i - 1 : i + 1);
    const bool peBisectoare = SeTerminaPeBisectoare(laStart ? i : i + 1);
    if (!peBisectoare && &vecina != (laStart ? latura.FLSt : latura.FLDr))
        return laStart ? ColtPeste(vecina, latura) : ColtPeste(latura, vecina);
    const double adancime = FAdancime(latura), dincolo = peBisectoare ? adancime : FAdancime(vecina);
    return laStart ? latura.CalculeazaPunctInterior(adancime, dincolo)
                   : latura.CalculeazaPunctInterior2(adancime, dincolo);
}

bool TConturInterior::SeTerminaPeBisectoare(int i) const {
    if (EsteColtPlat(i)) return true;
    // So they do in a blunt re-entrant corner where they would only meet beyond all of a short side.
    const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
    const double unghi = latura.UnghiCuLatSt();
    if (&inainte != latura.FLSt || unghi <= 180 || unghi >= 270 - GradeInLinie) return false;
    // The short side has a length up to the corner.
    const TKSPointD colt = latura.P1(), intalnire = ColtCuVecina(latura);
    const TKSPointD inceput = ColtCuVecina(inainte), sfarsit = ColtCuVecina(*latura.FLDr);
    return (InSensul(inainte, inceput, colt) && !InSensul(inainte, inceput, intalnire)) ||
           (InSensul(latura, colt, sfarsit) && !InSensul(latura, intalnire, sfarsit));
}

bool TConturInterior::EsteColtPlat(int i) const {
    const TLatura &inainte = Latura(i - 1), &latura = Latura(i);
    const bool vecine = &inainte == latura.FLSt;
    const double unghi = vecine ? latura.UnghiCuLatSt() : UnghiPeste(inainte, latura);
    if (!EstePlat(unghi) || EsteTreapta(inainte) || EsteTreapta(latura)) return false;
    if (FAdancime.SeIntalnesc && FAdancime.SeIntalnesc(inainte, latura, unghi)) return false;
    if (vecine) return true;
    // Over sides that were left out, only where the first outline turns inwards all the way.
    const auto inapoi = [](const TLatura& a) { return EsteIntrand(UnghiColtSipci(a)) || EsteScobita(a); };
    return FAdancime(inainte) != FAdancime(latura) && !InVreunColt(inainte, latura, inapoi);
}

TKSPointD TConturInterior::ColtCuVecina(const TLatura& latura) const {
    return latura.CalculeazaPunctInterior(FAdancime(latura), FAdancime(*latura.FLSt));
}

bool TConturInterior::EstePeLinia(const TLatura& latura, TKSPointD punct) const {
    return punct.SimilarTo(PeLinie(Linie(latura), punct), TolerantaCalcul);
}

// Returns where two sides meet that are no neighbours on the first outline.
TKSPointD TConturInterior::ColtPeste(const TLatura& latura, const TLatura& urmatoarea) const {
    const TKSPointD colt = Intersectie(latura, urmatoarea);
    return colt.IsNotNaN() ? colt : MijloculSegmentului(latura.P2(), urmatoarea.P1());
}

// Returns where the lines of the two meet; the empty point when they don't. The line of a hollow arch crosses another one
// twice: the corner is where the outline turns inwards.
TKSPointD TConturInterior::Intersectie(const TLatura& latura, const TLatura& urmatoarea) const {
    const TDreaptaSauCerc linie = Linie(latura), urmatoareaLinie = Linie(urmatoarea);
    if (!UnaEsteScobita(latura, urmatoarea))
        return PunctIntersectieDreaptaSauCerc(linie, urmatoareaLinie,
                                              MijloculSegmentului(latura.P2(), urmatoarea.P1()));
    const std::vector<TKSPointD> puncte = IntersectieDrepteSauCercuri(linie, urmatoareaLinie);
    if (puncte.empty()) return TKSPointD::Gol();
    return UnghiInColt(latura, urmatoarea, puncte.front()) < 180 ? puncte.front() : puncte.back();
}

double TConturInterior::Unghi(const TLatura& latura, const TLatura& urmatoarea) const {
    if (latura.FLDr == &urmatoarea || !UnaEsteScobita(latura, urmatoarea)) return UnghiPeste(latura, urmatoarea);
    // A hollow arch has turned far before it reaches the other side.
    return UnghiInColt(latura, urmatoarea, ColtPeste(latura, urmatoarea));
}
