// The bar that is cut for one side: its angles and lengths, its position in the window, its profile and steel codes.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/shape/ColturiBara.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

double Sin(double grade) { return std::sin(InRadiani(grade)); }
double Tan(double grade) { return std::tan(InRadiani(grade)); }

// What one corner adds to the length of a bar.
struct TCorectieCapat {
    // The sum that goes into the length: the lip and width shares less the joint measure, so it
    // can be negative.
    double Total = 0;
    double Buza = 0;      // its share for the lip
    double DifLatime = 0; // its share for a neighbour of another width
};

// For a 90 degree corner mitred at 45, a lip of 20 adds 20 / tan 45 = 20, and a joint measure of 5
// takes off 5 / sin 90 = 5. With a square cut the tangent is huge and the lip share practically
// vanishes.
TCorectieCapat CorectieCapat(const TLatura& latura, const TLatura& vecina, double cotaImbinare, bool taiatIntreg,
                             double unghiTaiere, double unghiColt) {
    // Must come before the divisions: the sine of a straight corner is close to zero. Here the
    // joint measure comes off in full, and lip and width add nothing.
    if (std::abs(unghiColt - 180) <= GradeInLinie) return {-cotaImbinare, 0, 0};
    TCorectieCapat corectie;
    corectie.Buza = latura.FProfil.C_BuzaBaza / std::abs(Tan(unghiTaiere));
    if (!taiatIntreg) corectie.DifLatime = DifLatimiInColt(latura, vecina, unghiTaiere, unghiColt);
    // A zero measure skips the division, since a corner angle with a zero sine would give 0 / 0.
    const double imbinare = cotaImbinare == 0 ? 0 : cotaImbinare / std::abs(Sin(unghiColt));
    corectie.Total = -imbinare + corectie.Buza + corectie.DifLatime;
    return corectie;
}

// With HFL corners the top and bottom bars of a rectangle may be cut without weld allowance.
bool FaraCotaDeSudura(const TLatura& latura) {
    // Without settings or a parent window the answer is no, so the weld allowance stays on.
    const TSetariNV* setari = latura.FNVEng->SetariNV();
    if (!setari || !setari->SetariDiverse_cbxImbColtHFLFaraCotaSuduraLa90) return false;
    if (!latura.FParinteFereastraUsa || latura.FParinteFereastraUsa->TipImbColt() != 1) return false;
    if (!latura.FParinteFormaN->EsteDreptunghi()) return false;
    const TPozitieProfilSDSJ pozitie = latura.PozProfilLaturaSDSJ(false);
    return pozitie == ppSus || pozitie == ppJos;
}

// The length along the side, with an arch's allowance and the straight sides that are bent with it.
double LungimeDesfasurata(const TLatura& latura, const TLatura& prima, const TLatura& ultima, bool swUnghiLaBolte) {
    // The sides are compared by address: a bar without bent straight sides gets itself as both
    // first and last, and is then counted once. An arch of 1500 with an allowance of 50 and two
    // bent sides of 300 gives 1500 + 100 + 600 = 2200.
    double lungime = latura.LengthProfile();
    const TSetariNV* setari = latura.FNVEng->SetariNV();
    if (latura.AreBolta() && !swUnghiLaBolte && setari) lungime += 2 * setari->SetariDiverse_edtAdausLaBolte;
    if (&prima != &latura) lungime += prima.LengthProfile();
    if (&ultima != &latura) lungime += ultima.LengthProfile();
    return lungime;
}

void MarcheazaProfilSchimbat(TFereastraUsa* fereastra) {
    if (!fereastra) return;
    fereastra->MarcheazaSchimbat();
    fereastra->Stocat().FswVerificatIy = false;
}

} // namespace

// The result is signed: 70 beside 60 in a 90 degree corner gives 10, and the neighbour gets -10.
// Arches and square cuts give 0.
double DifLatimiInColt(const TLatura& latura, const TLatura& vecina, double unghiTaiere, double unghiColt) {
    if (latura.AreBolta() || vecina.AreBolta() || std::abs(unghiTaiere - 90) <= 0.01) return 0;
    return (latura.FProfil.C_Total - vecina.FProfil.C_Total) / Sin(unghiColt);
}

// Needs both angles and Lung filled in beforehand. An angle over 90 makes its corner stick out
// beyond Lung; one under 90 shortens the inner edge. With Lung 1000, widths of 70 and angles of
// 135 and 45, both corners are 70, LungUnCap and LungT are 1070 and LungInterior is 1000.
void CompleteazaLungimileCuColturi(TCuttingLengths& bara, double latimeSt, double latimeDr) {
    bara.LungColt1 = std::abs(Tan(90 - bara.Unghi1) * latimeSt);
    bara.LungColt2 = std::abs(Tan(90 - bara.Unghi2) * latimeDr);
    bara.LungUnCap = bara.Lung + (bara.Unghi1 > 90 ? bara.LungColt1 : 0);
    bara.LungT = bara.LungUnCap + (bara.Unghi2 > 90 ? bara.LungColt2 : 0);
    bara.LungInterior = bara.LungT - (bara.Unghi1 < 90 ? bara.LungColt1 : 0) - (bara.Unghi2 < 90 ? bara.LungColt2 : 0);
}

// Between straight sides the cut halves the corner, 45 for 90, and an end with the whole angle
// doubles it back to 90. Beside an arch the half comes from the inner corner point, so the cpTotal
// points must be computed first.
double TLatura::UnghiDebitareSt(bool swInclusivLaBolta) const {
    if (AreBolta() && !swInclusivLaBolta) return 90;
    if (AreBolta())
        return UnghiDeTaiere(Unghi3Puncte(P1(), FProfil.UnghiIntregSt ? FLSt->P1() : P1C(cpTotal), PunctInainteLaP1()));
    const double unghi =
        FLSt->AreBolta() ? Unghi3Puncte(P1(), P1C(cpTotal), P2()) : Unghi3Puncte(P1(), FLSt->P1(), P2()) / 2;
    return UnghiDeTaiere(FProfil.UnghiIntregSt ? 2 * unghi : unghi);
}

// Mirrors the left end, but the inner corner point is read from the right neighbour, whose start
// is this side's end.
double TLatura::UnghiDebitareDr(bool swInclusivLaBolta) const {
    if (AreBolta() && !swInclusivLaBolta) return 90;
    if (AreBolta())
        return UnghiDeTaiere(
            Unghi3Puncte(P2(), PunctInapoiLaP2(), FProfil.UnghiIntregDr ? FLDr->P2() : FLDr->P1C(cpTotal)));
    const double unghi =
        FLDr->AreBolta() ? Unghi3Puncte(P2(), P1(), FLDr->P1C(cpTotal)) : Unghi3Puncte(P2(), P1(), FLDr->P2()) / 2;
    return UnghiDeTaiere(FProfil.UnghiIntregDr ? 2 * unghi : unghi);
}

// Angles within a degree of 0 or 180 become a square cut: 179.5 gives 90, while 178 stays. This
// keeps the later divisions by sine and tangent away from zero.
double UnghiDeTaiere(double Unghi) { return std::abs(Unghi) <= 1 || std::abs(Unghi - 180) <= 1 ? 90 : Unghi; }

// A straight side bent together with a neighbouring arch returns nothing, because its length is
// already counted in the arch's bar.
std::optional<TCuttingLengths> TLatura::CuttingLengths(bool swUnghiLaBolte, double AC_Sudura90) const {
    if (FLSt->BoltaCuplataCuLatDr() || FLDr->BoltaCuplataCuLatSt()) return {};
    const TLatura& prima = BoltaCuplataCuLatSt() ? *FLSt : *this;
    const TLatura& ultima = BoltaCuplataCuLatDr() ? *FLDr : *this;

    TCuttingLengths bara;
    // The bar's ends lie at the far ends of the bent sides, so angles and corrections come from
    // the first and last side, not from the arch between them.
    bara.Unghi1 = prima.UnghiDebitareSt(swUnghiLaBolte);
    bara.Unghi2 = ultima.UnghiDebitareDr(swUnghiLaBolte);
    bara.UnghiIntreg1 = prima.UnghiCuLatSt();
    bara.UnghiIntreg2 = ultima.UnghiCuLatDr();

    const TCorectieCapat st = CorectieCapat(prima, *prima.FLSt, prima.FProfil.CotaImbSt, prima.FProfil.UnghiIntregSt,
                                            bara.Unghi1, bara.UnghiIntreg1);
    const TCorectieCapat dr = CorectieCapat(ultima, *ultima.FLDr, ultima.FProfil.CotaImbDr,
                                            ultima.FProfil.UnghiIntregDr, bara.Unghi2, bara.UnghiIntreg2);
    bara.C_DifSt = st.Total, bara.C_DifSt_Buza = st.Buza;
    bara.C_DifDr = dr.Total, bara.C_DifDr_Buza = dr.Buza;

    // The allowance is measured square to the cut, so a slanted cut takes more along the bar: 3 at
    // 45 degrees becomes about 4.24.
    if (!FaraCotaDeSudura(*this)) {
        if (!FProfil.PrindereMecSt && !FProfil.UnghiIntregSt)
            bara.C_SuduraSt = std::abs(AC_Sudura90 / Sin(bara.Unghi1));
        if (!FProfil.PrindereMecDr && !FProfil.UnghiIntregDr)
            bara.C_SuduraDr = std::abs(AC_Sudura90 / Sin(bara.Unghi2));
    }

    // An arched end keeps its correction in the C_Dif fields but not in the length. Its width
    // share is always 0, so the subtraction on the next line removes nothing that was not added.
    bara.LungInit = LungimeDesfasurata(*this, prima, ultima, swUnghiLaBolte) + (prima.NuAreBolta() ? st.Total : 0) +
                    (ultima.NuAreBolta() ? dr.Total : 0);
    bara.LungInitPtSudura = bara.LungInit - st.DifLatime - dr.DifLatime;
    bara.Lung = bara.LungInit + bara.C_SuduraSt + bara.C_SuduraDr;
    bara.Dif2 = bara.C_DifDr + bara.C_SuduraDr;
    CompleteazaLungimileCuColturi(bara, prima.FProfil.C_Total, ultima.FProfil.C_Total);
    return bara;
}

// Y grows downwards, so the bottom lies at YMax. Only the corners form the box; the rise of an
// arch does not widen it.
TPozitieProfilSDSJ TLatura::PozitieProfil() const {
    TLimite colturi{2147483647, 2147483647, 0, 0};
    for (const TLatura* latura : *FParinteFormaN) colturi.Include(latura->P1());

    const auto peMargine = [](double abatere, double departare) {
        return abatere <= TolerantaAsezare && std::abs(departare) <= TolerantaAsezare;
    };
    if (peMargine(LengthY(), colturi.YMax - FY)) return ppJos;
    if (peMargine(LengthY(), colturi.YMin - FY)) return ppSus;
    if (peMargine(LengthX(), colturi.XMax - FX)) return ppDr;
    if (peMargine(LengthX(), colturi.XMin - FX)) return ppSt;
    return ppNu;
}

TPozitieProfilSDSJ TLatura::PozitieInCatalog() const {
    const TPozitieProfilSDSJ pozitie = PozProfilLaturaSDSJ(false);
    return pozitie == ppNu ? PozitieProfil() : pozitie; // each part of a bottom that was split is a bottom
}

TPozitieProfilSDSJ TLatura::PozObligatorieProfil() const { return FParinteFormaN->PozObligatorieProfil(this); }
QString TLatura::PozProfilLatura() const { return FParinteFormaN->PozProfilLatura(this); }

TPozitieProfilSDSJ TLatura::PozProfilLaturaSDSJ(bool InverseazaStDr) const {
    return FParinteFormaN->PozProfilLaturaSDSJ(this, InverseazaStDr);
}

QString TLatura::PozProfilLatura_RO(bool InverseazaStDr) const {
    return FParinteFormaN->PozProfilLatura_RO(this, InverseazaStDr);
}

void TLatura::SeteazaCodProfil(const QString& Cod, const QString& Varianta) {
    MarcheazaProfilSchimbat(FParinteFereastraUsa);
    FProfil.Cod = Cod;
    FProfil.Varianta = Varianta;
}

void TLatura::SeteazaCodOtelLaProfil(const QString& Cod, const QString& Den, const QString& FunctieDXF, bool swIx) {
    MarcheazaProfilSchimbat(FParinteFereastraUsa);
    FProfil.CodOtel = Cod;
    FProfil.DenOtel = Den;
    FProfil.FuncDXFOtel = FunctieDXF;
    FProfil.swIx = swIx;
}

// Passes the side's own length, not the cutting length; without FFunctiiNV the list is empty.
std::vector<TCodOtelDXF> TLatura::CoduriOtel() {
    if (!FFunctiiNV) return {};
    return FFunctiiNV->ArmaturiProfil(FProfil, Length(), FParinteOchi, PozObligatorieProfil(), this, nullptr, -1);
}

// Works on a copy, so the side keeps its codes and width. The copy is only as wide as the lip and
// carries no profile or steel code.
TProfil TLatura::ProfilBuzaFictivCaAdausToc() const {
    TProfil buza = FProfil;
    buza.Cod.clear();
    buza.CodOtel.clear();
    buza.C_Total = FProfil.C_Buza;
    return buza;
}
