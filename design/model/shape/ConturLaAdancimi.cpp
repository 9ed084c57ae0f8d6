/*
 * Answers questions about a second outline by building a TConturInterior that starts at the side
 * asked about, then reading its neighbour, angle or length off it. The depth function passed in
 * decides how far inside each line runs. Beads on arches are measured apart from that, on the
 * circle of their own profile, and the corner angles found this way are what TConturInterior adds
 * up across the sides it leaves out.
 */
#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/ConturInterior.h"

namespace {

// Returns the point nearest to an end of an inner outline's arch on the circle of its profile, if that has one at such a
// depth.
TKSPointD PeCerculSipcii(const TLatura& latura, TKSPointD capat) {
    // Written as a negation so that a radius that is not a number also leaves the end where it is.
    if (!(latura.FRazaCercNecesara > 0)) return capat;
    return PunctLaDistantaDeP1(latura.FPCentruCercNecesar, capat, latura.FRazaCercNecesara);
}

} // namespace

TVecinaSipca VecinaLaAdancimi(const TLatura& latura, bool laStart, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    // The given side comes first unless it was left out; then its neighbours on the first outline
    // are used.
    const bool ramane = &contur.Latura(0) == &latura;
    const TLatura& vecina = ramane ? contur.Latura(laStart ? -1 : 1) : laStart ? *latura.FLSt : *latura.FLDr;
    return {vecina, laStart ? contur.Unghi(vecina, latura) : contur.Unghi(latura, vecina),
            adancime(vecina) == adancime(latura) || !contur.SeTerminaPeBisectoare(laStart ? 0 : 1)};
}

double LungimeLaAdancimi(const TLatura& latura, const TAdancimi& adancime) {
    const TConturInterior contur(latura, adancime);
    // A side may stay on the outline without having a length, so both cases are tested.
    if (&contur.Latura(0) != &latura || !contur.AreLoc(0)) return 0;
    const auto [linie, p1, p2, dirBolta] = contur.LinieMarginita(0);
    const double coarda = DistantaPuncte(p1, p2);
    if (latura.NuAreBolta()) return coarda;
    return LungimeArc(coarda, SageataPesteCapete(p1, p2, linie.PCC, dirBolta, linie.Raza));
}

TAdancimi PanaLaLumina() {
    TAdancimi adancime = [](const TLatura& latura) { return latura.FProfil.C_Total - latura.FProfil.C_Int; };
    // Flat corners would otherwise end on the bisector; here the visible edges meet in each
    // corner.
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
        return vecina.AreBolta() && !PeCerculSipcii(vecina, latura.P1()).SimilarTo(latura.P1(), TolerantaMarime);
    };
    // 180 stands for no turn: a skipped corner then adds 180 - 180 = 0 to a summed angle.
    const bool drept =
        EsteTreapta(latura) || EsteTreapta(*latura.FLSt) || inAfaraCercului(latura) || inAfaraCercului(*latura.FLSt);
    return drept ? 180 : latura.UnghiCuLatSt();
}
