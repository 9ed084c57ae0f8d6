// Which sides are cut, and the bar of a sash side. That of a frame side is TLatura::CuttingLengths.
#include "design/calculation/cutting/LaturiDeDebitat.h"

#include "design/model/shape/ColturiBara.h"
#include "design/model/shape/FormaNereg.h"

namespace {

// Returns what a corner of a sash adds to its bar: less the joint, more where the neighbour is narrower.
double DifColtCercevea(const TLatura& latura, const TLatura& vecina, double cotaImbinare, bool taiatIntreg,
                       double unghiTaiere, double unghiColt) {
    // Within one degree of a straight line there is no corner, so neither joint nor width
    // difference applies.
    if (std::abs(unghiColt - 180) <= 1) return 0;
    // A corner cut whole ignores the difference in widths. The result is negative, and shortens
    // the bar, when the joint outweighs that difference.
    const double difLatimi = taiatIntreg ? 0 : DifLatimiInColt(latura, vecina, unghiTaiere, unghiColt);
    return difLatimi - LatimeInUnghi(cotaImbinare, unghiColt);
}

} // namespace

std::vector<TLatura*> LaturiDeLaSus(const TFormaNereg& Forma) {
    std::vector<TLatura*> laturi = Forma.Laturi();
    // Sides A, B, C, D with C on top become C, D, A, B. If the top side is not in the list, the
    // order stays as it was.
    std::ranges::rotate(laturi, std::ranges::find(laturi, Forma.LaturaSus()));
    return laturi;
}

std::vector<TLatura*> LaturiDeDebitat(const TFormaNereg& Forma, bool FaraBolte) {
    std::vector<TLatura*> laturi = LaturiDeLaSus(Forma);
    // A straight side is dropped when the arch beside it is coupled towards it, because
    // TCapeteBara counts its length into the piece of the arch. This holds with FaraBolte too: the
    // coupled sides go along with the arch.
    std::erase_if(laturi, [&](const TLatura* latura) {
        return (FaraBolte && latura->AreBolta()) || latura->FLSt->BoltaCuplataCuLatDr() ||
               latura->FLDr->BoltaCuplataCuLatSt();
    });
    return laturi;
}

// Prima and Ultima refer to sides of the model and are not copies, so the shape must outlive this
// object.
TCapeteBara::TCapeteBara(const TLatura& Latura)
    : Prima(Latura.BoltaCuplataCuLatSt() ? *Latura.FLSt : Latura),
      Ultima(Latura.BoltaCuplataCuLatDr() ? *Latura.FLDr : Latura) {
    // Addresses are compared, so an end that is the side itself adds nothing. An arch coupled with
    // sides of 300 and 400 gets 700.
    for (const TLatura* capat : {&Prima, &Ultima})
        if (capat != &Latura) LungCuplate += capat->LengthProfile();
}

TCuttingLengths BaraLaturaCercevea(const TLatura& Latura, bool swUnghiLaBolte, double C_Sudura90, double AdausLaBolte) {
    const TCapeteBara capete(Latura);
    // Joints and angles at the ends come from the profiles of the end sides, which differ from the
    // side itself when an arch is bent with its neighbours.
    const TProfil &profil = Latura.FProfil, &primul = capete.Prima.FProfil, &ultimul = capete.Ultima.FProfil;
    TCuttingLengths bara;
    bara.Unghi1 = capete.Prima.UnghiDebitareSt(swUnghiLaBolte);
    bara.Unghi2 = capete.Ultima.UnghiDebitareDr(swUnghiLaBolte);
    bara.UnghiIntreg1 = capete.Prima.UnghiCuLatSt();
    bara.UnghiIntreg2 = capete.Ultima.UnghiCuLatDr();
    bara.C_DifSt = DifColtCercevea(capete.Prima, *capete.Prima.FLSt, primul.CotaImbSt, primul.UnghiIntregSt,
                                   bara.Unghi1, bara.UnghiIntreg1);
    bara.C_DifDr = DifColtCercevea(capete.Ultima, *capete.Ultima.FLDr, ultimul.CotaImbDr, ultimul.UnghiIntregDr,
                                   bara.Unghi2, bara.UnghiIntreg2);
    // Only an end that is neither joined mechanically nor cut whole gets a welding allowance. The
    // absolute value keeps it from shortening the bar, whatever the sign at that angle.
    if (!profil.PrindereMecSt && !profil.UnghiIntregSt)
        bara.C_SuduraSt = std::abs(LatimeInUnghi(C_Sudura90, bara.Unghi1));
    if (!profil.PrindereMecDr && !profil.UnghiIntregDr)
        bara.C_SuduraDr = std::abs(LatimeInUnghi(C_Sudura90, bara.Unghi2));

    // With a side of 1000, corners of -20 each and welds of 3 each, LungInit is 960 and Lung 966.
    bara.LungInit = Latura.LengthProfile() + capete.LungCuplate;
    // The corner difference is left out of the length where the piece ends in an arch, though it
    // stays in C_DifSt for those who read it.
    if (capete.Prima.NuAreBolta()) bara.LungInit += bara.C_DifSt;
    if (capete.Ultima.NuAreBolta()) bara.LungInit += bara.C_DifDr;
    if (Latura.AreBolta() && !swUnghiLaBolte) bara.LungInit += 2 * AdausLaBolte;
    bara.Lung = bara.LungInit + bara.C_SuduraSt + bara.C_SuduraDr;
    bara.Dif2 = bara.C_DifDr + bara.C_SuduraDr;
    // Comes last because it completes the bar from the lengths and angles set above.
    CompleteazaLungimileCuColturi(bara, primul.C_Total, ultimul.C_Total);
    return bara;
}

TDimensiuni_DimDebGen DimensiuniDinBara(const TCuttingLengths& Bara, double C_Total) {
    return {.LungP = Bara.Lung,
            .LungPTotal = Bara.LungT,
            .LungPInterior = Bara.LungInterior,
            .LungP_UnCap = Bara.LungUnCap,
            .LungPInitial = Bara.LungInit,
            .C_TotalP = C_Total,
            .C_DifA = Bara.C_DifSt,
            .C_DifB = Bara.C_DifDr,
            .C_DifA_Buza = Bara.C_DifSt_Buza,
            .C_DifB_Buza = Bara.C_DifDr_Buza,
            .C_SuduraA = Bara.C_SuduraSt,
            .C_SuduraB = Bara.C_SuduraDr,
            .UnghiA = Bara.Unghi1,
            .UnghiB = Bara.Unghi2,
            .LungColtA = Bara.LungColt1,
            .LungColtB = Bara.LungColt2};
}

// The set-back grows at sharp angles and shrinks at blunt ones. With a distance of 40 and Adaus 2,
// a cut at 45 degrees gives 42; one at 135 gives -38, which becomes 1. At 90 only Adaus remains,
// and 1 if that is 0.
double CotaOtelLaUnghi(double Distanta, double Unghi, double Adaus) {
    const double cota = (Unghi < 90 ? 1 : -1) * LungimeColt(Unghi, 1) * Distanta + Adaus;
    return cota < 0.0001 ? 1 : cota;
}
