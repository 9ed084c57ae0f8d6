#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/FormaNereg.h"

namespace {

constexpr double GradeInLinie = 1;        // sides that bend by less count as lying in one line
constexpr double AbatereLaImbinare = 0.5; // mm by which two profiles may miss each other in a corner

bool EsteIntrand(double unghi) { return unghi > 180 + GradeInLinie; }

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

// Returns whether a bounded line starts in the profile of that width along the side, or runs through it.
bool TreceProfilul(const TDreaptaSauCerc& linie, const TLatura& latura, double latime) {
    if (latime == 0) return false;
    // The profile of an arch reaches its centre at most.
    if (latura.AreBolta() && !EsteScobita(latura)) latime = std::min(latime, latura.RazaCerc() - 0.1);
    const TKSPointD p1 = latura.P1(), p2 = latura.P2();
    const TDreaptaSauCerc exterior = IntreCapete(latura, latura.DreaptaSauCerc(), p1, p2);
    const double inauntru = InInterior(latura, exterior, linie.P1Baza);
    if (inauntru > 0.1 && inauntru < latime - 0.1 && ArePunctul(exterior, PeLinie(exterior, linie.P1Baza))) return true;

    const TDreaptaSauCerc interior = latura.LinieLaAdancimea(latime);
    const TKSPointD interior1 = PeLinie(interior, p1), interior2 = PeLinie(interior, p2);
    return SeTaie(linie, IntreCapete(latura, interior, interior1, interior2)) ||
           SeTaie(linie, Segment(p1, interior1)) || SeTaie(linie, Segment(p2, interior2));
}

// Returns how far past the side's end the point lies, or negative before its start; 0 beside the side.
double PesteCapat(const TLatura& latura, TKSPointD punct) {
    const TDreaptaSauCerc linie = latura.DreaptaSauCerc();
    const TKSPointD p1 = latura.P1(), p2 = latura.P2(), peLinie = PeLinie(linie, punct);
    if (ArePunctul(IntreCapete(latura, linie, p1, p2), peLinie)) return 0;
    const double laP1 = DistantaPuncte(peLinie, p1), laP2 = DistantaPuncte(peLinie, p2);
    return laP1 < laP2 ? -laP1 : laP2;
}

// Returns whether the way from the one point to the other leads along the side, not back.
bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa) {
    const TKSPointD directie = ScadePuncte(latura.P2(), latura.P1()), drum = ScadePuncte(panaLa, deLa);
    // Rounding may leave a side without length a tiny one.
    return directie.X * drum.X + directie.Y * drum.Y > 1e-6 * latura.Length();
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
// leave the next one no length either.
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
        if (latura.AreBolta() && (!Linie(i).EsteCerc() || EsteDincolo(i, i - 1) || EsteDincolo(i, i + 1))) return false;
        return InSensul(latura, P1(i), P2(i));
    }
    TKSPointD P1(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        if (&inainte != latura.FLSt) return ColtPeste(inainte, latura);
        const TLatura& vecina = SeTaiePeBisectoare(i) ? latura : inainte;
        return latura.CalculeazaPunctInterior(FAdancime(latura), FAdancime(vecina));
    }
    TKSPointD P2(int i) const {
        const TLatura &latura = Latura(i), &dupa = Latura(i + 1);
        if (&dupa != latura.FLDr) return ColtPeste(latura, dupa);
        const TLatura& vecina = SeTaiePeBisectoare(i + 1) ? latura : dupa;
        return latura.CalculeazaPunctInterior2(FAdancime(latura), FAdancime(vecina));
    }
    TDreaptaSauCerc Linie(int i) const { return Linie(Latura(i)); }
    // Returns the side's line with its ends.
    TDreaptaSauCerc LinieMarginita(int i) const {
        return IntreCapete(Latura(i), Linie(i), Capat(i, true), Capat(i, false));
    }

    // Returns whether the profiles fit together in the corner at the side's start, without a gap or an overlap.
    bool SeImbina(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        const bool vecine = &inainte == latura.FLSt;
        const bool intrand =
            InVreunColt(inainte, latura, [](const TLatura& a) { return EsteIntrand(UnghiColtSipci(a)); });
        if (vecine && !intrand) return true;
        // Cut along the bisector, a profile that is wider than its side is long would jut out into the glass.
        if (SeTaiePeBisectoare(i))
            return latura.Length() >= FAdancime(latura) && inainte.Length() >= FAdancime(inainte);
        // Where the two lines don't meet, one profile must end against the other. Over sides that were left out its end must
        // reach that far.
        const TKSPointD colt = LinieMarginita(i).P1Baza, coltInainte = LinieMarginita(i - 1).P2Baza;
        const auto seOpreste = [&](const TLatura& a, TKSPointD capat, TKSPointD punct) {
            return PeLinie(Linie(a), punct).SimilarTo(capat, AbatereLaImbinare) && (vecine || EsteInFasie(a, punct));
        };
        if (!seOpreste(inainte, coltInainte, colt) && !seOpreste(latura, colt, coltInainte)) return false;
        if (!intrand) return SeIntalnescInFata(inainte, latura, colt);
        // Profiles of different widths may not meet beyond the other end of one of the two sides.
        if (InVreunColt(inainte, latura, [&](const TLatura& a) { return FAdancime(a) != FAdancime(*a.FLSt); }) &&
            (PesteCapat(inainte, colt) < -AbatereLaImbinare || PesteCapat(latura, colt) > AbatereLaImbinare))
            return false;
        // No line may run on over the sides that were left out.
        return vecine || (Ajunge(inainte, false, colt) && Ajunge(latura, true, colt));
    }

    // Returns whether the line runs through the profiles that meet in the re-entrant corner at the side's start. Equally wide
    // ones are mitred there. Others reach at least as far as their square ends if the corner is sharp; if it is blunt, the
    // wider one is cut along the other side's line.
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
    // Returns an end of the side's line: the corner, if the other side's line meets it there or both profiles are cut along
    // the bisector. Where an arch misses the other line, the wider profile ends square and the narrower one against it.
    TKSPointD Capat(int i, bool laStart) const {
        const TLatura &latura = Latura(i), &vecina = Latura(laStart ? i - 1 : i + 1);
        const TKSPointD capat = laStart ? latura.P1() : latura.P2(), colt = laStart ? P1(i) : P2(i);
        const bool seIntalnesc = (latura.NuAreBolta() && vecina.NuAreBolta()) || EstePeLinia(vecina, colt);
        if (EstePeLinia(latura, colt) && (seIntalnesc || SeTaiePeBisectoare(laStart ? i : i + 1))) return colt;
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
    // Returns whether the point lies between the side and its line.
    bool EsteInFasie(const TLatura& latura, TKSPointD punct) const {
        const double adancime = InInterior(latura, latura.DreaptaSauCerc(), punct);
        return adancime > -AbatereLaImbinare && adancime < FAdancime(latura) + AbatereLaImbinare;
    }
    // Returns whether the condition holds for a corner of the first outline from the one side to the other. It is given the
    // side that starts there.
    static bool InVreunColt(const TLatura& latura, const TLatura& urmatoarea, const auto& conditie) {
        for (const TLatura* parte = &urmatoarea; parte != &latura; parte = parte->FLSt)
            if (conditie(*parte)) return true;
        return false;
    }
    // Returns whether the lines of the two meet in front of the sides between them, which were left out, and go on from there
    // round the pane. Where neither reaches that corner from its own side, it may not lie outside of the pane.
    bool SeIntalnescInFata(const TLatura& latura, const TLatura& urmatoarea, TKSPointD colt) const {
        if (EsteIntrand(UnghiInColt(latura, urmatoarea, colt))) return false;
        const auto inAfara = [&](const TLatura& sarita) {
            return InInterior(sarita, sarita.DreaptaSauCerc(), colt) < -AbatereLaImbinare;
        };
        return Ajunge(latura, false, colt) || Ajunge(urmatoarea, true, colt) ||
               !InVreunColt(latura, *urmatoarea.FLSt, inAfara);
    }
    // Returns whether the side's line reaches the point: up to the side's end, or on to a re-entrant corner with its
    // neighbour.
    bool Ajunge(const TLatura& latura, bool laStart, TKSPointD punct) const {
        const TLatura& laColt = laStart ? latura : *latura.FLDr;
        const auto dupaCapat = [&](TKSPointD p) { return laStart ? -PesteCapat(latura, p) : PesteCapat(latura, p); };
        const TKSPointD colt = ColtCuVecina(laColt);
        const bool seIntalnesc =
            EsteIntrand(UnghiColtSipci(laColt)) && EstePeLinia(laColt, colt) && EstePeLinia(*laColt.FLSt, colt);
        return dupaCapat(punct) <= AbatereLaImbinare + (seIntalnesc ? std::max(dupaCapat(colt), 0.0) : 0);
    }
    // Returns whether the side and the one before it end square: their re-entrant corner is so blunt that their lines at
    // different depths meet too far away to leave both a length. Each then ends as if the other were as deep.
    bool SeTerminaDrept(const TLatura& latura) const {
        const TLatura& inainte = *latura.FLSt;
        const double unghi = latura.UnghiCuLatSt();
        if (latura.AreBolta() || inainte.AreBolta() || unghi <= 180 || EsteIntrand(unghi)) return false;
        const double laCelalaltCapat = std::max(FAdancime(*inainte.FLSt), FAdancime(*latura.FLDr));
        const TKSPointD colt = ColtCuVecina(latura);
        const TLatura& langa = PesteCapat(latura, colt) < 0 ? inainte : latura;
        return DistantaPuncte(colt, latura.P1()) > langa.Length() - laCelalaltCapat;
    }
    // Returns whether the profiles of the side and the one before it are cut along the bisector of their corner, as if they
    // were equally wide. So are those that end square, and those round a blunt re-entrant corner where one side's line would
    // otherwise run on over all of the other side, as that of a flat arch over a short shoulder.
    bool SeTaiePeBisectoare(int i) const {
        const TLatura &latura = Latura(i), &inainte = Latura(i - 1);
        if (&inainte != latura.FLSt) return false;
        if (SeTerminaDrept(latura)) return true;
        const double unghi = latura.UnghiCuLatSt();
        if (!EsteIntrand(unghi) || unghi >= 270 - GradeInLinie) return false;
        // That other side has a length up to the corner, but none up to where the lines meet.
        const TKSPointD colt = latura.P1(), intalnire = ColtCuVecina(latura);
        const TKSPointD inceput = ColtCuVecina(inainte), sfarsit = ColtCuVecina(*latura.FLDr);
        return (InSensul(inainte, inceput, colt) && !InSensul(inainte, inceput, intalnire)) ||
               (InSensul(latura, colt, sfarsit) && !InSensul(latura, intalnire, sfarsit));
    }
    // Returns the side to leave out next, or -1. Of equally urgent ones that is the least deep, then the shortest: the others
    // reach further and may find room when it is gone.
    int FaraLoc() const {
        const auto urgenta = [&](int i) { return std::tuple(Urgenta(i), -FAdancime(Latura(i)), -Latura(i).Length()); };
        int gasita = -1;
        for (int i = 0; i < NrLaturi(); ++i)
            if (!AreLoc(i) && Urgenta(i) > 0 && (gasita < 0 || urgenta(i) > urgenta(gasita))) gasita = i;
        return gasita;
    }
    // Returns how early a side without room is left out: 2 where those beside it approach each other, 1 where they meet only
    // because a hollow arch turns towards the other one. At 0 they never meet, and the side stays; so does the end of a fin,
    // whose two sides run back beside each other.
    int Urgenta(int i) const {
        const TLatura &inainte = Latura(i - 1), &dupa = Latura(i + 1);
        const double unghi = UnghiPeste(inainte, dupa);
        if (unghi > 0 && unghi < 360 - GradeInLinie) return 2;
        return UnaEsteScobita(inainte, dupa) && Intersectie(inainte, dupa).IsNotNaN() ? 1 : 0;
    }
    // Returns whether the circle of an arch lies wholly beyond its neighbour's line. Of two arches that bulge outwards only
    // the smaller one does. A hollow arch whose other end lies beyond the neighbour leads away from it, and stays; so does any
    // arch behind a re-entrant corner.
    bool EsteDincolo(int i, int vecina) const {
        const TLatura &bolta = Latura(i), &alta = Latura(vecina);
        if (EsteIntrand(vecina < i ? UnghiPeste(alta, bolta) : UnghiPeste(bolta, alta))) return false;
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
