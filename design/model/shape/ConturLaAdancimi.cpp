#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/FormaNereg.h"

namespace {

constexpr double GradeInLinie = 1;        // sides that bend by less count as lying in one line
constexpr double GradeColtPlat = 40;      // a corner is flat up to here, clear of the usual turns of 30 and 45
constexpr double AbatereLaImbinare = 0.5; // mm by which two profiles may miss each other in a corner

bool EsteIntrand(double unghi) { return unghi > 180 + GradeInLinie; }
bool EstePlat(double unghi) { return std::abs(unghi - 180) <= GradeColtPlat; }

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

// Returns a side's line bounded by these ends.
TDreaptaSauCerc IntreCapete(const TLatura& latura, TDreaptaSauCerc linie, TKSPointD p1, TKSPointD p2) {
    linie.P1Baza = p1;
    linie.P2Baza = p2;
    linie.DirBoltaFiltru = latura.FDirBolta;
    return linie;
}

TDreaptaSauCerc Segment(TKSPointD p1, TKSPointD p2) { return {p1, p2, {}, 0, p1, p2}; }

// Returns whether a point of a bounded line lies between its ends, and not at one of them.
bool ArePunctul(const TDreaptaSauCerc& linie, TKSPointD punct) {
    const TKSPointD &p1 = linie.P1Baza, &p2 = linie.P2Baza;
    if (punct.SimilarTo(p1, 0.1) || punct.SimilarTo(p2, 0.1)) return false;
    return linie.EsteCerc() ? PunctInSectorulArcului(p1, p2, linie.PCC, linie.DirBoltaFiltru, punct)
                            : PunctPeSegment(punct, p1, p2, 0.1);
}

// Returns whether two bounded lines cross elsewhere than at their ends.
bool SeTaie(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b) {
    return std::ranges::any_of(IntersectieDrepteSauCercuri(a, b),
                               [&](TKSPointD p) { return ArePunctul(a, p) && ArePunctul(b, p); });
}

// Returns whether the way from the one point to the other leads along the side, not back.
bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa) {
    const TKSPointD directie = ScadePuncte(latura.P2(), latura.P1()), drum = ScadePuncte(panaLa, deLa);
    // Rounding may leave a side without length a tiny one.
    return directie.X * drum.X + directie.Y * drum.Y > 1e-6 * latura.Length();
}

// Returns whether a bounded line runs through the profile of that width along the side.
bool TreceProfilul(const TDreaptaSauCerc& linie, const TLatura& latura, double latime) {
    if (latime == 0) return false;
    const TDreaptaSauCerc interior = latura.LinieLaAdancimea(latime);
    const auto capat = [&](const TLatura& laColt) {
        return EstePlat(laColt.UnghiCuLatSt()) ? laColt.CalculeazaPunctInterior(latime, latime)
                                               : PeLinie(interior, laColt.P1());
    };
    TKSPointD p1 = capat(latura), p2 = capat(*latura.FLDr);
    if (!InSensul(latura, p1, p2)) { // its two cuts meet
        const TKSPointD varf = PunctIntersectieDreaptaSauCerc(Segment(latura.P1(), p1), Segment(latura.P2(), p2), p1);
        if (varf.IsNotNaN()) p1 = p2 = varf;
    }
    return SeTaie(linie, IntreCapete(latura, interior, p1, p2)) || SeTaie(linie, Segment(latura.P1(), p1)) ||
           SeTaie(linie, Segment(latura.P2(), p2));
}

// Returns the angle at which the lines of two sides meet in that corner.
double UnghiInColt(const TLatura& latura, const TLatura& urmatoarea, TKSPointD colt) {
    const auto peLatura = [&](const TLatura& a, bool inainte) {
        if (a.AreBolta()) return PunctPeTangenta(colt, a.PCentruCerc(), inainte == (a.FDirBolta == 1));
        return AdunaPuncte(colt, inainte ? ScadePuncte(a.P2(), a.P1()) : ScadePuncte(a.P1(), a.P2()));
    };
    return Unghi3Puncte(colt, peLatura(latura, false), peLatura(urmatoarea, true));
}

// The second outline: its sides, clockwise. Each side has a line there, the inner edge of the profile that lies along it.
// Where the lines of two sides meet before they reach the one between them, that one has no length and is left out. This may
// leave the next one no length either. In flat corners, where lines at different depths would meet far away, each ends on the
// corner's bisector, along which the profiles are cut.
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

    // Returns whether the side has a length on this outline.
    bool AreLoc(int i) const {
        const TLatura& latura = Latura(i);
        // A step is there as long as the two sides in one line are.
        if (EsteTreapta(latura)) return std::abs(UnghiPeste(Latura(i - 1), Latura(i + 1)) - 180) <= GradeInLinie;
        if (latura.AreBolta() && (!Linie(latura).EsteCerc() || EsteDincolo(i, i - 1) || EsteDincolo(i, i + 1)))
            return false;
        return InSensul(latura, P1(i), P2(i));
    }
    TKSPointD P1(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        const bool peBisectoare = SeTaiePeBisectoare(i);
        if (!peBisectoare && &inainte != latura.FLSt) return ColtPeste(inainte, latura);
        return latura.CalculeazaPunctInterior(FAdancime(latura), FAdancime(peBisectoare ? latura : inainte));
    }
    TKSPointD P2(int i) const {
        const TLatura &latura = Latura(i), &dupa = Latura(i + 1);
        const bool peBisectoare = SeTaiePeBisectoare(i + 1);
        if (!peBisectoare && &dupa != latura.FLDr) return ColtPeste(latura, dupa);
        return latura.CalculeazaPunctInterior2(FAdancime(latura), FAdancime(peBisectoare ? latura : dupa));
    }
    // Returns whether the side's line and the one before it end on the bisector of their corner; elsewhere they meet. That is
    // so in flat corners, and in blunt re-entrant ones where they would only meet beyond all of a short side.
    bool SeTaiePeBisectoare(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        if (EsteColtPlat(inainte, latura)) return true;
        const double unghi = latura.UnghiCuLatSt();
        if (&inainte != latura.FLSt || unghi <= 180 || unghi >= 270 - GradeInLinie) return false;
        // The short side has a length up to the corner.
        const TKSPointD colt = latura.P1(), intalnire = ColtCuVecina(latura);
        const TKSPointD inceput = ColtCuVecina(inainte), sfarsit = ColtCuVecina(*latura.FLDr);
        return (InSensul(inainte, inceput, colt) && !InSensul(inainte, inceput, intalnire)) ||
               (InSensul(latura, colt, sfarsit) && !InSensul(latura, intalnire, sfarsit));
    }
    // Returns the side's line with its ends.
    TDreaptaSauCerc LinieMarginita(int i) const {
        return IntreCapete(Latura(i), Linie(Latura(i)), Capat(i, true), Capat(i, false));
    }

    // Returns whether the profiles fit together in the corner at the side's start, without a gap or an overlap.
    bool SeImbina(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        if (EsteColtPlat(inainte, latura)) return true;
        // In a sharper corner, a profile that is wider than its side is long would jut out into the glass.
        if (SeTaiePeBisectoare(i))
            return latura.Length() >= FAdancime(latura) && inainte.Length() >= FAdancime(inainte);
        // Where the two lines don't meet, one profile must end against the other. Over sides that were left out its end must
        // reach that far.
        const bool vecine = &inainte == latura.FLSt;
        const TKSPointD colt = LinieMarginita(i).P1Baza, coltInainte = LinieMarginita(i - 1).P2Baza;
        const auto inProfil = [&](const TLatura& a, TKSPointD punct) {
            const double mijloc = FAdancime(a) / 2;
            return std::abs(InInterior(a, a.DreaptaSauCerc(), punct) - mijloc) < mijloc + AbatereLaImbinare;
        };
        const auto seOpreste = [&](const TLatura& a, TKSPointD capat, TKSPointD punct) {
            return PeLinie(Linie(a), punct).SimilarTo(capat, AbatereLaImbinare) && (vecine || inProfil(a, punct));
        };
        if (!seOpreste(inainte, coltInainte, colt) && !seOpreste(latura, colt, coltInainte)) return false;
        if (vecine) return true;
        // No line may run on over a re-entrant corner that was left out, nor may the two meet outside of the pane.
        const bool ajunge = Ajunge(inainte, false, colt), ajungeUrmatoarea = Ajunge(latura, true, colt);
        if (InVreunColt(inainte, latura, [](const TLatura& a) { return EsteIntrand(UnghiColtSipci(a)); }))
            return ajunge && ajungeUrmatoarea;
        return ajunge || ajungeUrmatoarea || !InVreunColt(inainte, *latura.FLSt, [&](const TLatura& sarita) {
                   return InInterior(sarita, sarita.DreaptaSauCerc(), colt) < -AbatereLaImbinare;
               });
    }

    // Returns whether the line runs through the profiles that meet in the re-entrant corner at the side's start.
    bool TreceVarful(const TDreaptaSauCerc& linie, const TLatura& latura) const {
        const auto taie = [&](TKSPointD colt) { return SeTaie(linie, Segment(latura.P1(), colt)); };
        const double unghi = UnghiColtSipci(latura);
        if (FAdancime(latura) == FAdancime(*latura.FLSt)) return EsteIntrand(unghi) && taie(ColtCuVecina(latura));
        return unghi > 270 + GradeInLinie && (taie(ColtCuVecina(latura)) || taie(PeLinie(Linie(latura), latura.P1())) ||
                                              taie(PeLinie(Linie(*latura.FLSt), latura.P1())));
    }

    // Returns the angle between the beads of two sides that follow each other. Where sides between them are left out, a
    // hollow arch has turned far before it reaches the other one.
    double Unghi(const TLatura& latura, const TLatura& urmatoarea) const {
        if (latura.FLDr == &urmatoarea || !UnaEsteScobita(latura, urmatoarea)) return UnghiPeste(latura, urmatoarea);
        return UnghiInColt(latura, urmatoarea, ColtPeste(latura, urmatoarea));
    }

private:
    // Returns an end of the side's line: the corner, if the other side's line meets it there or both end on the bisector.
    // Where an arch misses the other line, the wider profile ends square and the narrower one against it.
    TKSPointD Capat(int i, bool laStart) const {
        const TLatura &latura = Latura(i), &vecina = Latura(laStart ? i - 1 : i + 1);
        const TKSPointD capat = laStart ? latura.P1() : latura.P2(), colt = laStart ? P1(i) : P2(i);
        if (EstePeLinia(latura, colt) && (EstePeLinia(vecina, colt) || SeTaiePeBisectoare(laStart ? i : i + 1)))
            return colt;
        const TDreaptaSauCerc linie = Linie(latura);
        const TKSPointD capatLat = PeLinie(Linie(FAdancime(vecina) > FAdancime(latura) ? vecina : latura), capat);
        const TDreaptaSauCerc taietura = Segment(capat, capatLat);
        const TKSPointD peTaietura = PunctIntersectieDreaptaSauCerc(linie, taietura, capat);
        return ArePunctul(taietura, peTaietura) ? peTaietura : PeLinie(linie, capat);
    }
    bool EstePeLinia(const TLatura& latura, TKSPointD punct) const {
        return punct.SimilarTo(PeLinie(Linie(latura), punct), 0.01);
    }
    // Returns where the lines of the side and the one before it meet.
    TKSPointD ColtCuVecina(const TLatura& latura) const {
        return latura.CalculeazaPunctInterior(FAdancime(latura), FAdancime(*latura.FLSt));
    }
    // Returns whether the condition holds for a corner of the first outline from the one side to the other. It is given the
    // side that starts there.
    static bool InVreunColt(const TLatura& latura, const TLatura& urmatoarea, const auto& conditie) {
        for (const TLatura* parte = &urmatoarea; parte != &latura; parte = parte->FLSt)
            if (conditie(*parte)) return true;
        return false;
    }
    // Returns whether the side's line reaches the point: up to the side's end, or on to a re-entrant corner with its
    // neighbour.
    bool Ajunge(const TLatura& latura, bool laStart, TKSPointD punct) const {
        const TLatura& laColt = laStart ? latura : *latura.FLDr;
        const TDreaptaSauCerc exterior = IntreCapete(latura, latura.DreaptaSauCerc(), latura.P1(), latura.P2());
        const auto dupaCapat = [&](TKSPointD p) {
            const TKSPointD peLatura = PeLinie(exterior, p);
            const double distanta = DistantaPuncte(peLatura, laColt.P1());
            const bool laCelalalt = distanta > DistantaPuncte(peLatura, laStart ? latura.P2() : latura.P1());
            return laCelalalt || ArePunctul(exterior, peLatura) ? 0 : distanta;
        };
        const TKSPointD colt = ColtCuVecina(laColt);
        const bool seIntalnesc =
            EsteIntrand(UnghiColtSipci(laColt)) && EstePeLinia(laColt, colt) && EstePeLinia(*laColt.FLSt, colt);
        return dupaCapat(punct) <= AbatereLaImbinare + (seIntalnesc ? dupaCapat(colt) : 0);
    }
    // Returns whether the two sides meet in a flat corner, perhaps over short sides that were left out; but not where the
    // profiles are cut otherwise than along its bisector.
    bool EsteColtPlat(const TLatura& latura, const TLatura& urmatoarea) const {
        const bool vecine = latura.FLDr == &urmatoarea;
        const double unghi = vecine ? urmatoarea.UnghiCuLatSt() : UnghiPeste(latura, urmatoarea);
        if (!EstePlat(unghi) || EsteTreapta(latura) || EsteTreapta(urmatoarea)) return false;
        if (FAdancime.SeIntalnesc && FAdancime.SeIntalnesc(latura, urmatoarea, unghi)) return false;
        const auto inapoi = [](const TLatura& a) { return EsteIntrand(UnghiColtSipci(a)) || EsteScobita(a); };
        return vecine || (FAdancime(latura) != FAdancime(urmatoarea) && !InVreunColt(latura, urmatoarea, inapoi));
    }
    // Returns the side to leave out next, or -1. Of equally urgent ones that is the least deep, then the shortest: the others
    // reach further and may find room when it is gone.
    int FaraLoc() const {
        const auto urgenta = [&](int i) { return std::tuple(Urgenta(i), -FAdancime(Latura(i)), -Latura(i).Length()); };
        int gasita = 0;
        for (int i = 1; i < NrLaturi(); ++i)
            if (urgenta(i) > urgenta(gasita)) gasita = i;
        return Urgenta(gasita) > 0 ? gasita : -1;
    }
    // Returns how early a side is left out; 0 for one that stays. First go those without room between sides that approach each
    // other, then those between sides that meet only because a hollow arch turns towards the other one. Where the two never
    // meet, the side stays; so does the end of a fin, whose two sides run back beside each other.
    int Urgenta(int i) const {
        const TLatura &inainte = Latura(i - 1), &dupa = Latura(i + 1);
        const double unghi = UnghiPeste(inainte, dupa);
        const bool seApropie = unghi > 0 && unghi < 360 - GradeInLinie;
        if (AreLoc(i)) return seApropie && EsteAcoperita(i) ? 1 : 0;
        if (seApropie) return 3;
        return UnaEsteScobita(inainte, dupa) && Intersectie(inainte, dupa).IsNotNaN() ? 2 : 0;
    }
    // Returns whether the profiles beside a side that has a length cover it: its corner with a wider one is flat, and that
    // one's line reaches the other's before it ends.
    bool EsteAcoperita(int i) const {
        const TLatura &inainte = Latura(i - 1), &latura = Latura(i), &dupa = Latura(i + 1);
        if (EsteIntrand(UnghiPeste(inainte, latura)) || EsteIntrand(UnghiPeste(latura, dupa))) return false;
        const double adancime = FAdancime(latura);
        const bool eLangaUnaLata = (FAdancime(inainte) > adancime && SeTaiePeBisectoare(i)) ||
                                   (FAdancime(dupa) > adancime && SeTaiePeBisectoare(i + 1));
        return eLangaUnaLata && SeTaie(LinieMarginita(i - 1), LinieMarginita(i + 1));
    }
    // Returns whether the circle of an arch lies wholly beyond its neighbour's line. Of two arches that bulge outwards only
    // the smaller one does. A hollow arch whose other end lies beyond the neighbour leads away from it, and stays; so does any
    // arch behind a re-entrant corner.
    bool EsteDincolo(int i, int vecina) const {
        const TLatura &bolta = Latura(i), &alta = Latura(vecina);
        if (EsteIntrand(vecina < i ? UnghiPeste(alta, bolta) : UnghiPeste(bolta, alta))) return false;
        const TDreaptaSauCerc cerc = Linie(bolta), linie = Linie(alta);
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

} // namespace

TVecinaSipca VecinaLaAdancimi(const TLatura& latura, bool laStart, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    const bool ramane = &contur.Latura(0) == &latura;
    const TLatura& vecina = ramane ? contur.Latura(laStart ? -1 : 1) : laStart ? *latura.FLSt : *latura.FLDr;
    return {vecina, laStart ? contur.Unghi(vecina, latura) : contur.Unghi(latura, vecina),
            adancime(vecina) == adancime(latura) || !contur.SeTaiePeBisectoare(laStart ? 0 : 1)};
}

double LungimeLaAdancimi(const TLatura& latura, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    if (&contur.Latura(0) != &latura || !contur.AreLoc(0)) return 0;
    const TDreaptaSauCerc linie = contur.LinieMarginita(0);
    const TKSPointD &p1 = linie.P1Baza, &p2 = linie.P2Baza;
    const double coarda = DistantaPuncte(p1, p2);
    if (latura.NuAreBolta()) return coarda;
    return LungimeArc(coarda, SageataPesteCapete(p1, p2, linie.PCC, latura.FDirBolta, linie.Raza));
}

bool IncapeLaAdancimi(const TFormaNereg& forma, const TAdancimi& adancime) {
    const TConturInterior contur(*forma.FLatura, adancime);
    std::vector<TDreaptaSauCerc> linii;
    for (int i = 0; i < contur.NrLaturi(); ++i) {
        if (!contur.AreLoc(i) || !contur.SeImbina(i)) return false;
        const TDreaptaSauCerc linie = contur.LinieMarginita(i);
        if (!InSensul(contur.Latura(i), linie.P1Baza, linie.P2Baza)) return false;
        if (std::ranges::any_of(linii, [&](const TDreaptaSauCerc& alta) { return SeTaie(linie, alta); })) return false;
        linii.push_back(linie);
        for (const TLatura* latura : forma) {
            if (latura == &contur.Latura(i)) continue;
            // Only the profiles of the two sides that it meets may reach it.
            if (latura != &contur.Latura(i - 1) && latura != &contur.Latura(i + 1) &&
                TreceProfilul(linie, *latura, adancime(*latura)))
                return false;
            if (latura->FLSt != &contur.Latura(i) && contur.TreceVarful(linie, *latura)) return false;
        }
    }
    return true;
}

TAdancimi PanaLaLumina() {
    TAdancimi adancime = [](const TLatura& latura) { return latura.FProfil.C_Total - latura.FProfil.C_Int; };
    adancime.SeIntalnesc = [](const TLatura&, const TLatura&, double) { return true; };
    return adancime;
}

double LungimeLuminii(const TLatura& latura) { return LungimeLaAdancimi(latura, PanaLaLumina()); }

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
