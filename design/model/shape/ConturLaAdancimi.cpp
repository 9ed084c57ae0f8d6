#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/FormaNereg.h"

namespace {

// Returns the point nearest to an end of an inner outline's arch on the circle of its profile, if that has one at such a
// depth.
TKSPointD PeCerculSipcii(const TLatura& latura, TKSPointD capat) {
    if (!(latura.FRazaCercNecesara > 0)) return capat;
    return PunctLaDistantaDeP1(latura.FPCentruCercNecesar, capat, latura.FRazaCercNecesara);
}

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

// Returns whether the side is a hollow arch: one that bulges into the window.
bool EsteScobita(const TLatura& latura) { return latura.AreBolta() && latura.FDirBolta < 0; }
bool UnaEsteScobita(const TLatura& a, const TLatura& b) { return EsteScobita(a) || EsteScobita(b); }

// Returns how far inside of a side's line the point lies; negative beyond it. The line may run at any depth.
double InInterior(const TLatura& latura, const TDreaptaSauCerc& linie, TKSPointD punct) {
    if (latura.NuAreBolta()) return DistantaCuSemnPunctDreapta(punct, linie.P1, linie.P2);
    const double panaLaCerc = linie.Raza - DistantaPuncte(punct, linie.PCC);
    return EsteScobita(latura) ? -panaLaCerc : panaLaCerc;
}

// Returns the nearest point of a side's line.
TKSPointD PeLinie(const TDreaptaSauCerc& linie, TKSPointD punct) {
    return linie.EsteCerc() ? PunctLaDistantaDeP1(linie.PCC, punct, linie.Raza)
                            : ProiectiePunctPeDreapta(punct, EcuatieDreapta(linie.P1, linie.P2));
}

// Returns the angle at which the lines of two sides meet in that corner.
double UnghiInColt(const TLatura& latura, const TLatura& urmatoarea, TKSPointD colt) {
    const auto peLatura = [&](const TLatura& a, bool inainte) {
        if (a.AreBolta()) return PunctPeTangenta(colt, a.PCentruCerc(), inainte == (a.FDirBolta == 1));
        return AdunaPuncte(colt, inainte ? ScadePuncte(a.P2(), a.P1()) : ScadePuncte(a.P1(), a.P2()));
    };
    return Unghi3Puncte(colt, peLatura(latura, false), peLatura(urmatoarea, true));
}

// The second outline: its sides, clockwise. Where the lines of two sides meet before they reach the one between them, that
// one has no length and is left out. This may leave the next one no length either.
class TConturInterior {
public:
    // The given side comes first, if it is among them.
    TConturInterior(const TLatura& prima, const TAdancimi& adancime) : FAdancime(adancime), FLaturi{&prima} {
        while (FLaturi.back()->FLDr != &prima) FLaturi.push_back(FLaturi.back()->FLDr);
        const auto faraAdancime = [&](const TLatura* latura) { return adancime(*latura) == 0; };
        if (std::ranges::all_of(FLaturi, faraAdancime)) return; // the two outlines are the same
        while (NrLaturi() > 2) {
            const int i = FaraLoc();
            if (i < 0) break;
            FLaturi.erase(FLaturi.begin() + i);
        }
    }

    int NrLaturi() const { return int(FLaturi.size()); }
    const TLatura& Latura(int i) const { return *FLaturi[size_t(i + NrLaturi()) % FLaturi.size()]; } // i may be -1

    bool AreLoc(int i) const {
        const TLatura& latura = Latura(i);
        // A step is there as long as the two sides in one line are.
        if (EsteTreapta(latura)) return std::abs(UnghiPeste(Latura(i - 1), Latura(i + 1)) - 180) <= 1;
        if (latura.AreBolta() && (!Linie(i).EsteCerc() || EsteDincolo(i, i - 1) || EsteDincolo(i, i + 1))) return false;
        const TKSPointD directie = ScadePuncte(latura.P2(), latura.P1()), linie = ScadePuncte(P2(i), P1(i));
        return directie.X * linie.X + directie.Y * linie.Y > 0;
    }
    TKSPointD P1(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        if (&inainte == latura.FLSt) return latura.CalculeazaPunctInterior(FAdancime(latura), FAdancime(inainte));
        return ColtPeste(inainte, latura);
    }
    TKSPointD P2(int i) const {
        const TLatura &latura = Latura(i), &dupa = Latura(i + 1);
        if (&dupa == latura.FLDr) return latura.CalculeazaPunctInterior2(FAdancime(latura), FAdancime(dupa));
        return ColtPeste(latura, dupa);
    }
    TDreaptaSauCerc Linie(int i) const { return Linie(Latura(i)); }

    // Returns the angle between the beads of two sides that follow each other. Where sides between them are left out, a
    // hollow arch has turned far before it reaches the other one.
    double Unghi(const TLatura& latura, const TLatura& urmatoarea) const {
        if (latura.FLDr == &urmatoarea || !UnaEsteScobita(latura, urmatoarea)) return UnghiPeste(latura, urmatoarea);
        return UnghiInColt(latura, urmatoarea, ColtPeste(latura, urmatoarea));
    }

private:
    // Returns the side to leave out next, or -1. Of equally urgent ones that is the least deep: a deeper one reaches further
    // and may find room when it is gone.
    int FaraLoc() const {
        const auto urgenta = [&](int i) { return std::pair(Urgenta(i), -FAdancime(Latura(i))); };
        int gasita = -1;
        for (int i = 0; i < NrLaturi(); ++i)
            if (!AreLoc(i) && Urgenta(i) > 0 && (gasita < 0 || urgenta(i) > urgenta(gasita))) gasita = i;
        return gasita;
    }
    // Returns how early a side without room is left out: 2 where those beside it approach each other, 1 where they meet only
    // because a hollow arch turns towards the other one. At 0 they never meet, and the side stays.
    int Urgenta(int i) const {
        const TLatura &inainte = Latura(i - 1), &dupa = Latura(i + 1);
        if (UnghiPeste(inainte, dupa) > 0) return 2;
        return UnaEsteScobita(inainte, dupa) && Intersectie(inainte, dupa).IsNotNaN() ? 1 : 0;
    }
    // Returns whether the circle of an arch lies wholly beyond its neighbour's line. Of two arches that bulge outwards only
    // the smaller one does. A hollow arch whose other end lies beyond the neighbour leads away from it, and stays.
    bool EsteDincolo(int i, int vecina) const {
        const TLatura &bolta = Latura(i), &alta = Latura(vecina);
        const TDreaptaSauCerc cerc = Linie(i), linie = Linie(vecina);
        if (InInterior(alta, linie, cerc.PCC) >= -cerc.Raza) return false;
        if (EsteScobita(bolta))
            return InInterior(alta, alta.DreaptaSauCerc(), vecina < i ? bolta.P2() : bolta.P1()) >= 0;
        return alta.NuAreBolta() || cerc.Raza <= linie.Raza;
    }
    TDreaptaSauCerc Linie(const TLatura& latura) const { return latura.LinieLaAdancimea(FAdancime(latura)); }
    // Returns where two sides meet that are no neighbours on the first outline.
    TKSPointD ColtPeste(const TLatura& latura, const TLatura& urmatoarea) const {
        const TKSPointD colt = Intersectie(latura, urmatoarea);
        return colt.IsNotNaN() ? colt : MijloculSegmentului(latura.P2(), urmatoarea.P1());
    }
    // Returns where the lines of the two meet; the empty point when they don't. The line of a hollow arch crosses another one
    // twice: the corner is where the outline turns inwards.
    TKSPointD Intersectie(const TLatura& latura, const TLatura& urmatoarea) const {
        const TDreaptaSauCerc linie = Linie(latura), urmatoareaLinie = Linie(urmatoarea);
        if (!UnaEsteScobita(latura, urmatoarea))
            return PunctIntersectieDreaptaSauCerc(linie, urmatoareaLinie,
                                                  MijloculSegmentului(latura.P2(), urmatoarea.P1()));
        const std::vector<TKSPointD> puncte = IntersectieDrepteSauCercuri(linie, urmatoareaLinie);
        if (puncte.empty()) return TKSPointD::Gol();
        return UnghiInColt(latura, urmatoarea, puncte.front()) < 180 ? puncte.front() : puncte.back();
    }

    const TAdancimi& FAdancime;
    std::vector<const TLatura*> FLaturi;
};

// Returns whether a point on a side's line lies between these two ends of the side, and not at one of them.
bool IntreCapete(const TLatura& latura, TKSPointD p1, TKSPointD p2, TKSPointD punct) {
    if (punct.SimilarTo(p1, 0.1) || punct.SimilarTo(p2, 0.1)) return false;
    return latura.AreBolta() ? PunctInSectorulArcului(p1, p2, latura.PCentruCerc(), latura.FDirBolta, punct)
                             : PunctPeSegment(punct, p1, p2, 0.1);
}

// Returns whether two sides of the second outline cross elsewhere than in a corner.
bool SeTaie(const TConturInterior& contur, int i, int j) {
    const auto arePunctul = [&](int latura, TKSPointD p) {
        return IntreCapete(contur.Latura(latura), contur.P1(latura), contur.P2(latura), p);
    };
    return std::ranges::any_of(IntersectieDrepteSauCercuri(contur.Linie(i), contur.Linie(j)),
                               [&](TKSPointD p) { return arePunctul(i, p) && arePunctul(j, p); });
}

// Returns whether the point lies in the strip between a side and its line at that depth.
bool EsteInFasie(const TLatura& latura, double adancime, TKSPointD punct) {
    const double inauntru = InInterior(latura, latura.DreaptaSauCerc(), punct);
    if (inauntru < 0.1 || inauntru > adancime - 0.1) return false;
    return IntreCapete(latura, latura.P1(), latura.P2(), PeLinie(latura.DreaptaSauCerc(), punct));
}

} // namespace

TVecinaSipca VecinaLaAdancimi(const TLatura& latura, bool laStart, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    const bool ramane = &contur.Latura(0) == &latura;
    const TLatura& vecina = ramane ? contur.Latura(laStart ? -1 : 1) : laStart ? *latura.FLSt : *latura.FLDr;
    return {vecina, laStart ? contur.Unghi(vecina, latura) : contur.Unghi(latura, vecina)};
}

double LungimeLaAdancimi(const TLatura& latura, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    if (&contur.Latura(0) != &latura || !contur.AreLoc(0)) return 0;
    const TDreaptaSauCerc linie = contur.Linie(0);
    // The corner of two sides that never meet lies beside their lines. There each ends square to its own.
    const auto capat = [&](TKSPointD colt) {
        const TKSPointD peLinie = PeLinie(linie, colt);
        return colt.SimilarTo(peLinie, 0.01) ? colt : peLinie;
    };
    const TKSPointD p1 = capat(contur.P1(0)), p2 = capat(contur.P2(0));
    const double coarda = DistantaPuncte(p1, p2);
    if (latura.NuAreBolta()) return coarda;
    return LungimeArc(coarda, SageataPesteCapete(p1, p2, linie.PCC, latura.FDirBolta, linie.Raza));
}

bool IncapeLaAdancimi(const TFormaNereg& forma, const TAdancimi& adancime) {
    const TConturInterior contur(*forma.FLatura, adancime);
    for (int i = 0; i < contur.NrLaturi(); ++i) {
        if (!contur.AreLoc(i)) return false;
        // No corner lies in the strip of a third side, nor in that of one that is left out.
        for (const TLatura* latura : forma)
            if (latura != &contur.Latura(i - 1) && latura != &contur.Latura(i) &&
                EsteInFasie(*latura, adancime(*latura), contur.P1(i)))
                return false;
        for (int j = 0; j < i; ++j)
            if (SeTaie(contur, i, j)) return false;
    }
    return true;
}

double PanaLaLumina(const TLatura& latura) { return latura.FProfil.C_Total - latura.FProfil.C_Int; }

double LungimeLuminii(const TLatura& latura) { return LungimeLaAdancimi(latura, PanaLaLumina); }

TArcSipca ArcSipca(const TLatura& latura) {
    if (latura.NuAreBolta() || !(latura.FRazaCercNecesara > 0) ||
        CapetePeCerc(latura.P1(), latura.P2(), {latura.FPCentruCercNecesar, latura.FRazaCercNecesara}))
        return {latura.CoardaCerc(cp0), latura.HBoltaC(cp0), latura.RazaCercC(cp0)};
    const TKSPointD p1 = PeCerculSipcii(latura, latura.P1()), p2 = PeCerculSipcii(latura, latura.P2());
    return {DistantaPuncte(p1, p2),
            SageataDinRazaPuncte(p1, p2, latura.FPCentruCercNecesar, latura.FDirBolta, latura.FRazaCercNecesara),
            latura.FRazaCercNecesara};
}

double UnghiColtSipci(const TLatura& latura) {
    const auto inAfaraCercului = [&](const TLatura& vecina) {
        return vecina.AreBolta() && !PeCerculSipcii(vecina, latura.P1()).SimilarTo(latura.P1(), 0.1);
    };
    const bool drept =
        EsteTreapta(latura) || EsteTreapta(*latura.FLSt) || inAfaraCercului(latura) || inAfaraCercului(*latura.FLSt);
    return drept ? 180 : latura.UnghiCuLatSt();
}
