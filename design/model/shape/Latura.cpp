// A side by itself: its chord, its arc, its orientation and the angles that it makes with its neighbours.
#include "design/model/shape/Latura.h"

#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <tuple>

namespace {

// Shortest chord, in mm, that may serve as a divisor or give an arc its direction.
constexpr double CoardaMinima = 0.00001;

// The allowed deviation from 180 degrees comes from the order, or is 1 degree without one: a
// setting of 5 accepts 175 to 185. A setting of 0 means exactly straight, so only rounding error
// is let through.
bool UnghiPermiteCuplarea(double unghi, TComandaCFU* comanda) {
    const double abatereMax = comanda ? comanda->UnghiMaxCuplareBoltaCuLaterale() : 1;
    return std::abs(unghi - 180) <= (abatereMax == 0 ? 180e-12 : abatereMax);
}

} // namespace

TLatura::TLatura(double X, double Y, double HBolta, int DirBolta, bool Prag, TOchi* AParinteOchi,
                 TFormaNereg* AParinteFormaN, TNVEngine* NVEngine)
    : TReferinteMotor(NVEngine), FX(X), FY(Y), FHBolta(std::abs(HBolta)), FDirBolta(DirBolta), FswPrag(Prag),
      FParinteFormaN(AParinteFormaN) {
    SetParinteOchi(AParinteOchi);
    // Needs the height stored above. With direction 0 the centre formula would put the centre on
    // the chord itself.
    if (TLatura::AreBolta() && FDirBolta == 0) FDirBolta = 1;
    FProfil.ReseteazaImbColt();
    FProfil.IDUnicProfil = FProfil.IDUnicProfilOtel = FProfil.IDUnicProfilFunctii = -1;
    FProfil.IDUnicProfilBagheta = FProfil.IDUnicProfilBaghetaSup = FProfil.IDUnicProfilBaghetaSupExt = -1;
}

// Defined here because the header only forward-declares TProfileSupLatura, and its unique_ptr
// needs the complete type to delete it.
TLatura::~TLatura() = default;

// The window is copied at this moment, so a later change of the opening's window is not followed.
// Null clears both links.
void TLatura::SetParinteOchi(TOchi* Ochi) {
    FParinteOchi = Ochi;
    FParinteFereastraUsa = Ochi ? Ochi->FParinteFereastraUsa : nullptr;
}

// Null leaves the side without a base; it does not restore the initial link to itself.
void TLatura::SetLBaza(TLatura* Latura) { FLBaza = Latura ? Latura->FLBaza : nullptr; }

TComandaCFU* TLatura::ParinteComanda() const {
    const TObjComanda* pozitie = FParinteFereastraUsa;
    if (!pozitie && FProfileSupLatura) pozitie = FProfileSupLatura->FParinteObj;
    return pozitie ? static_cast<TComandaCFU*>(pozitie->ParinteCustomComanda()) : nullptr;
}

bool TLatura::AreBandouPeEa() const {
    return FParinteFereastraUsa && FParinteFereastraUsa->ProfilDupaIDAreBandouPeEl(FProfil.IDUnicProfil);
}

TTipProfilSimplu TLatura::ProfileType() const { return FFunctiiNV->TipProfilSimplu(FProfil.TipProfilConsDeb); }

// ---- The chord and the ring ----

double TLatura::Length() const { return DistantaPuncte(P1(), P2()); }
double TLatura::Length_Int() const { return DistantaPuncte(P1C(cpInt), FLDr->P1C(cpInt)); }
TKSPointD TLatura::PLaDistDeP1(double ADist) const { return PunctLaDistantaDeP1(P1(), P2(), ADist); }
int TLatura::NrLatura() const { return FParinteFormaN->NrLatura(this); }
double TLatura::UnghiFataDeAxaX() const { return UnghiAscutitFataDeAxaX(P1(), P2()); }
double TLatura::UnghiFataDeAxaY() const { return UnghiAscutitFataDeAxaY(P1(), P2()); }
double TLatura::UnghiInSensulAcelorDeLaAxaX() const { return ::UnghiInSensulAcelorDeLaAxaX(P1(), P2()); }

// With Y downwards and a clockwise ring, inwards is to the right of the direction of travel: on a
// side from (0, 0) to (800, 0), Dist 10 moves P to Y + 10. A negative Dist moves it outwards.
TKSPointD TLatura::SpreInterior(TKSPointD P, double Dist) const {
    const double lungime = Length();
    if (lungime == 0) return P;
    return {P.X - Dist * (YDr() - FY) / lungime, P.Y + Dist * (XDr() - FX) / lungime};
}

// Both walks end after one round, should every side of the ring be marked collinear.
TLatura* TLatura::LStColiniarPrima() {
    TLatura* latura = this;
    while (latura->FEsteColiniaraCuLaturaSt) {
        latura = latura->FLSt;
        if (latura == this) break;
    }
    return latura;
}

TLatura* TLatura::LDrSarindPesteColiniare() {
    TLatura* latura = FLDr;
    while (latura->FEsteColiniaraCuLaturaSt && latura != this) latura = latura->FLDr;
    // The walk stops on a marked side only after coming round to this one; then the immediate
    // neighbour is returned.
    return latura->FEsteColiniaraCuLaturaSt ? FLDr : latura;
}

// ---- The arc ----

double TLatura::RazaCerc() const {
    if (!AreBolta()) return 0;
    const double coarda = Length();
    // A chord of 800 with height 200 gives 640000 / 1600 + 100 = 500. The return above keeps a
    // zero height out of the division.
    return coarda * coarda / (8 * FHBolta) + FHBolta / 2;
}

// Goes from the chord's middle inwards by radius minus height, or outwards for direction -1. With
// radius 500 and height 200 that is 300. Above a half circle the difference turns negative and the
// centre changes sides by itself.
TKSPointD TLatura::CentruDupaFormula() const {
    const double coarda = std::max(Length(), CoardaMinima);
    const double deLaCoarda = (RazaCerc() - FHBolta) * FDirBolta;
    return {XMijloc() - deLaCoarda * (YDr() - FY) / coarda, YMijloc() + deLaCoarda * (XDr() - FX) / coarda};
}

double TLatura::XCentruCerc() const { return CentruDupaFormula().X; }
double TLatura::YCentruCerc() const { return CentruDupaFormula().Y; }

TKSPointD TLatura::PCentruCerc() const {
    if (!AreBolta()) return PMijloc();
    // So short a chord gives no usable direction towards a centre.
    return Length() <= CoardaMinima ? P1() : CentruDupaFormula();
}

// Compares the height with half the chord, the height of a half circle. For a chord of 800 an arch
// is complete above 380, incomplete above 20 and up to 380.
bool TLatura::BoltaCompleta() const { return FHBolta > 0.95 * Length() / 2; }
bool TLatura::BoltaIncompleta() const { return !BoltaCompleta() && FHBolta > 0.05 * Length() / 2; }
bool TLatura::HBoltaMaiMareCaRaza() const { return FHBolta > Length() / 2; }

double TLatura::LengthProfile() const { return AreBolta() ? LungimeArcScurt(Length(), RazaCerc()) : Length(); }

TKSPointD TLatura::PMijlocPeBolta() const { return AreBolta() ? PLaDistDeP1PeBolta(LengthProfile() / 2) : PMijloc(); }

TKSPointD TLatura::PLaDistDeP1PeBolta(double ADist) const {
    // The sign makes the walk go round the circle the other way for an arch that bulges inwards,
    // so that it still leads from P1 towards P2.
    return AreBolta() ? PunctPeCercLaDistanta(P1(), PCentruCerc(), ADist * FDirBolta) : PLaDistDeP1(ADist);
}

TKSPointD TLatura::CalculeazaPunctPeMijlocBolta(double d2) const {
    // With height 200 and d2 10 the point lies 210 outside the chord for direction +1, but 190
    // inside it for -1.
    return SpreInterior(PMijloc(), -(FDirBolta * FHBolta + d2));
}

TDreaptaSauCerc TLatura::DreaptaSauCerc() const { return {P1(), P2(), PCentruCerc(), RazaCerc()}; }

TDreaptaSauCerc TLatura::DreaptaSauCercDr(double ACota) const {
    TDreaptaSauCerc rezultat = DreaptaSauCerc();
    if (rezultat.EsteCerc()) {
        rezultat.Raza -= ACota;
        // The ends move along their radii and so stay on the new circle. They are not the corners
        // with the neighbours' lines.
        rezultat.P1 = PunctLaDistantaDeP1(rezultat.P1, rezultat.PCC, ACota);
        rezultat.P2 = PunctLaDistantaDeP1(rezultat.P2, rezultat.PCC, ACota);
    } else {
        std::tie(rezultat.P1, rezultat.P2) = SegmentParalelLaDistantaInvers(P1(), P2(), ACota);
    }
    return rezultat;
}

TDreaptaSauCerc TLatura::LinieLaAdancimea(double Adancime) const {
    // An arch that bulges inwards has to grow to move inwards: at depth 60 a radius of 500 becomes
    // 440 for direction +1 and 560 for -1.
    return DreaptaSauCercDr(AreBolta() ? Adancime * FDirBolta : Adancime);
}

TKSPointD TLatura::PunctInainteLaP1() const {
    return AreBolta() ? PunctPeTangenta(P1(), CentruDupaFormula(), FDirBolta == 1) : P2();
}

TKSPointD TLatura::PunctInapoiLaP2() const {
    // The tangent flag is the reverse of the one at P1, because this point looks back along the
    // side.
    return AreBolta() ? PunctPeTangenta(P2(), CentruDupaFormula(), FDirBolta != 1) : P1();
}

// ---- Orientation and corners ----

TPozitieProfil TLatura::PozProfilOV() const {
    // X is tested first, so a side shorter than the tolerance both ways counts as vertical; the
    // strict variant calls a tiny side horizontal.
    if (LengthX() < TolerantaAsezare) return ppVERTICAL;
    return LengthY() < TolerantaAsezare ? ppORIZONTAL : ppDIAGONAL;
}

TPozitieProfil TLatura::PozProfilOVStrict() const {
    if (EsteOrizontala()) return ppORIZONTAL;
    return EsteVerticala() ? ppVERTICAL : ppDIAGONAL;
}

// A tie, as at 45 degrees, counts as vertical.
TPozitieProfil TLatura::PozObligatorieProfilOV() const { return LengthX() <= LengthY() ? ppVERTICAL : ppORIZONTAL; }

// A side on the axis gives an infinite ratio, a side without length compares false. Symmetrical sides are equally steep,
// whatever rounding makes of them.
bool TLatura::EsteMaiOrizDecat(const TLatura* ALatura) const {
    // Two horizontal sides compare infinity with infinity, so neither is the more horizontal one.
    return LengthX() / LengthY() > ALatura->LengthX() / ALatura->LengthY() * (1 + 1e-9);
}

bool TLatura::EsteMaiVertDecat(const TLatura* ALatura) const {
    return LengthY() / LengthX() > ALatura->LengthY() / ALatura->LengthX() * (1 + 1e-9);
}

// Tangents replace the chords at an arch, so one that runs smoothly into its neighbour gives 180,
// which the coupling tests rely on.
double TLatura::UnghiCuLatSt() const { return Unghi3Puncte(P1(), FLSt->PunctInapoiLaP2(), PunctInainteLaP1()); }

bool TLatura::UnghiCuLatStPtCuplareBolta() const { return UnghiPermiteCuplarea(UnghiCuLatSt(), ParinteComanda()); }
bool TLatura::UnghiCuLatDrPtCuplareBolta() const { return UnghiPermiteCuplarea(UnghiCuLatDr(), ParinteComanda()); }

bool TLatura::EsteBoltaCuplabila() const {
    return AreBolta() && FParinteFereastraUsa && FParinteFereastraUsa->BoltaCuplataCuProfileleAlaturate();
}

// Only the arch itself answers true. A straight side has to ask its neighbour, and two adjacent
// arches are not coupled.
bool TLatura::BoltaCuplataCuLatSt() const {
    return EsteBoltaCuplabila() && FLSt->NuAreBolta() && UnghiCuLatStPtCuplareBolta();
}

bool TLatura::BoltaCuplataCuLatDr() const {
    return EsteBoltaCuplabila() && FLDr->NuAreBolta() && UnghiCuLatDrPtCuplareBolta();
}
