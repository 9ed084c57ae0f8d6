// Whether the profiles between an opening's inner outline and the second one fit together, and leave that one room.
#include "design/model/shape/ConturInterior.h"
#include "design/model/shape/FormaNereg.h"

namespace {

constexpr double AbatereLaImbinare = 0.5; // mm by which two profiles may miss each other in a corner

// The corners in which the profiles meet.
class TImbinari {
public:
    TImbinari(const TConturInterior& contur, const TAdancimi& latime) : FContur(contur), FLatime(latime) {}

    // Returns whether the profiles fit together in the corner at the side's start, without a gap or an overlap.
    bool SeImbina(int i) const {
        const TLatura &inainte = FContur.Latura(i - 1), &latura = FContur.Latura(i);
        if (FContur.EsteColtPlat(i)) return true;
        // In a sharper corner, a profile that is wider than its side is long would jut out into the glass.
        if (FContur.SeTerminaPeBisectoare(i))
            return latura.Length() >= FLatime(latura) && inainte.Length() >= FLatime(inainte);
        const TKSPointD colt = FContur.LinieMarginita(i).P1, coltInainte = FContur.LinieMarginita(i - 1).P2;
        if (!SeOpreste(inainte, coltInainte, latura, colt) && !SeOpreste(latura, colt, inainte, coltInainte))
            return false;
        return latura.FLSt == &inainte || SeImbinaPeste(inainte, latura, colt);
    }

    // Returns whether a line runs through the profile along the side.
    bool TreceProfilul(const TLinieMarginita& linie, const TLatura& latura) const {
        const double latime = FLatime(latura);
        if (latime == 0) return false;
        const TDreaptaSauCerc interior = latura.LinieLaAdancimea(latime);
        const auto capat = [&](const TLatura& laColt) {
            return EstePlat(laColt.UnghiCuLatSt()) ? laColt.CalculeazaPunctInterior(latime, latime)
                                                   : PeLinie(interior, laColt.P1());
        };
        TKSPointD p1 = capat(latura), p2 = capat(*latura.FLDr);
        if (!InSensul(latura, p1, p2)) { // its two cuts meet
            const TKSPointD varf = PunctIntersectieDreaptaSauCerc({latura.P1(), p1}, {latura.P2(), p2}, p1);
            if (varf.IsNotNaN()) p1 = p2 = varf;
        }
        return SeTaie(linie, {interior, p1, p2, latura.FDirBolta}) || SeTaie(linie, Segment(latura.P1(), p1)) ||
               SeTaie(linie, Segment(latura.P2(), p2));
    }

    // Returns whether a line runs through the profiles that meet in the re-entrant corner at the side's start.
    bool TreceVarful(const TLinieMarginita& linie, const TLatura& latura) const {
        const TLatura& inainte = *latura.FLSt;
        const double unghi = UnghiColtSipci(latura);
        const auto taie = [&](TKSPointD colt) { return SeTaie(linie, Segment(latura.P1(), colt)); };
        if (FLatime(latura) == FLatime(inainte)) return EsteIntrand(unghi) && taie(FContur.ColtCuVecina(latura));
        return unghi > 270 + GradeInLinie &&
               (taie(FContur.ColtCuVecina(latura)) || taie(PeLinie(FContur.Linie(latura), latura.P1())) ||
                taie(PeLinie(FContur.Linie(inainte), latura.P1())));
    }

private:
    // Returns whether the side's profile, which ends at that point, ends against the other one. Over sides that were left out
    // it must reach that far.
    bool SeOpreste(const TLatura& latura, TKSPointD capat, const TLatura& alta, TKSPointD capatulAlteia) const {
        if (!PeLinie(FContur.Linie(latura), capatulAlteia).SimilarTo(capat, AbatereLaImbinare)) return false;
        if (latura.FLDr == &alta || latura.FLSt == &alta) return true;
        const double mijloc = FLatime(latura) / 2;
        return std::abs(InInterior(latura, latura.DreaptaSauCerc(), capatulAlteia) - mijloc) <
               mijloc + AbatereLaImbinare;
    }
    // Returns whether two profiles may meet there over the sides between them, which were left out: no line may run on over a
    // re-entrant corner, nor may the two meet outside of the pane.
    bool SeImbinaPeste(const TLatura& inainte, const TLatura& latura, TKSPointD colt) const {
        const bool ajunge = Ajunge(inainte, false, colt), ajungeUrmatoarea = Ajunge(latura, true, colt);
        if (InVreunColt(inainte, latura, [](const TLatura& a) { return EsteIntrand(UnghiColtSipci(a)); }))
            return ajunge && ajungeUrmatoarea;
        return ajunge || ajungeUrmatoarea || !InVreunColt(inainte, *latura.FLSt, [&](const TLatura& sarita) {
                   return InInterior(sarita, sarita.DreaptaSauCerc(), colt) < -AbatereLaImbinare;
               });
    }
    // Returns whether the side's line reaches the point: up to the side's end, or on to a re-entrant corner with its
    // neighbour.
    bool Ajunge(const TLatura& latura, bool laStart, TKSPointD punct) const {
        const TLatura& laColt = laStart ? latura : *latura.FLDr;
        const TLinieMarginita exterior = IntreCapete(latura);
        const auto dupaCapat = [&](TKSPointD p) {
            const TKSPointD peLatura = PeLinie(exterior.Linie, p);
            const double distanta = DistantaPuncte(peLatura, laColt.P1());
            const bool laCelalalt = distanta > DistantaPuncte(peLatura, laStart ? latura.P2() : latura.P1());
            return laCelalalt || ArePunctul(exterior, peLatura) ? 0 : distanta;
        };
        const TKSPointD colt = FContur.ColtCuVecina(laColt);
        const bool panaLaColt = EsteIntrand(UnghiColtSipci(laColt)) && FContur.EstePeLinia(laColt, colt) &&
                                FContur.EstePeLinia(*laColt.FLSt, colt);
        return dupaCapat(punct) <= AbatereLaImbinare + (panaLaColt ? dupaCapat(colt) : 0);
    }

    const TConturInterior& FContur;
    const TAdancimi& FLatime; // of the profiles, which is the second outline's depth
};

} // namespace

bool IncapeLaAdancimi(const TFormaNereg& forma, const TAdancimi& adancime) {
    const TConturInterior contur(*forma.FLatura, adancime);
    const TImbinari imbinari(contur, adancime);
    std::vector<TLinieMarginita> linii;
    for (int i = 0; i < contur.NrLaturi(); ++i) {
        if (!contur.AreLoc(i) || !imbinari.SeImbina(i)) return false;
        const TLatura &inainte = contur.Latura(i - 1), &latura = contur.Latura(i), &dupa = contur.Latura(i + 1);
        const TLinieMarginita linie = contur.LinieMarginita(i);
        if (!InSensul(latura, linie.P1, linie.P2)) return false;
        if (std::ranges::any_of(linii, [&](const TLinieMarginita& alta) { return SeTaie(linie, alta); })) return false;
        linii.push_back(linie);
        for (const TLatura* alta : forma) {
            if (alta == &latura) continue;
            // Only the profiles of the two sides that it meets may reach it.
            if (alta != &inainte && alta != &dupa && imbinari.TreceProfilul(linie, *alta)) return false;
            if (alta->FLSt != &latura && imbinari.TreceVarful(linie, *alta)) return false;
        }
    }
    return true;
}
