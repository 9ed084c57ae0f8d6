// A connecting profile's writers, and its place beside the member that delivers it.
#include "design/model/panel/ProfilLegatura.h"

#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

// Holds a connecting profile's values and reports their changes to the panel that owns it. Setters
// of size, place and delivery go through Schimba, which ignores equal values; profile and steel go
// through CereVerificareaRezistentei, which also withdraws the panel's Iy verification. The
// placement queries work from the member at the delivery index. Construction writes the values
// directly, since no panel is set yet.
TProfilLegatura::TProfilLegatura(double Lungime, double Grosime, TPozitieProfil Pozitie, const TProfil& Profil,
                                 TNVEngine* Eng)
    : FNVEng(Eng), FPozitie(Pozitie) {
    FValori.FProfil = Profil;
    FValori.FLungime = Lungime;
    FValori.FGrosime = Grosime;
}

// ---- Writers ----

template <class T>
bool TProfilLegatura::Schimba(T& camp, T v) {
    if (camp == v) return false;
    // Without a panel the value is still stored and true returned, which is why SetLeft and SetTop
    // test for the panel again.
    if (ParintePanou()) ParintePanou()->MarcheazaSchimbat();
    camp = v;
    return true;
}

void TProfilLegatura::CereVerificareaRezistentei() {
    if (!ParintePanou()) return;
    ParintePanou()->MarcheazaSchimbat();
    ParintePanou()->Stocat().FswVerificatIy = false;
}

void TProfilLegatura::SetParintePanou(TPanou* v) {
    FValori.FParintePanou = v;
    // Null detaches the profile and marks nothing.
    if (v) v->MarcheazaSchimbat();
}

void TProfilLegatura::SetProfil(const TProfil& v) {
    CereVerificareaRezistentei();
    FValori.FProfil = v;
    // Overwrites a thickness set earlier, so a differing one has to be set after the profile.
    FValori.FGrosime = v.C_Int;
}

void TProfilLegatura::SetLungime(double v) { Schimba(FValori.FLungime, v); }
void TProfilLegatura::SetGrosime(double v) { Schimba(FValori.FGrosime, v); }
void TProfilLegatura::SetLivrarePeFer(bool v) { Schimba(FValori.FLivrarePeFer, v); }
void TProfilLegatura::SetIndexFerPtLivrare(int v) { Schimba(FValori.FIndexFerPtLivrare, v); }

void TProfilLegatura::SetLeft(double v) {
    // Setting the present value again does not turn the panel into one arranged by hand.
    if (Schimba(FValori.FLeft, v) && ParintePanou()) ParintePanou()->FSaAranjatManual = true;
}

void TProfilLegatura::SetTop(double v) {
    if (Schimba(FValori.FTop, v) && ParintePanou()) ParintePanou()->FSaAranjatManual = true;
}

void TProfilLegatura::SeteazaCodOtel(const QString& Cod, const QString& Den, const QString& FunctieDXF, bool swIx) {
    CereVerificareaRezistentei();
    FValori.FProfil.CodOtel = Cod;
    FValori.FProfil.DenOtel = Den;
    FValori.FProfil.FuncDXFOtel = FunctieDXF;
    FValori.FProfil.swIx = swIx;
}

// ---- In its panel ----

double TProfilLegatura::Left_Privitor() const {
    if (FNVEng->VarDefO()->swDesenVedereDinInterior || !ParintePanou()) return Left();
    const double latimePanou = ParintePanou()->TotalWidth(); // may move the profile
    // In a panel 2000 wide, a bar whose right edge is at 1200 starts at 800 for a viewer outside.
    // Right() has to be read after TotalWidth(), or it could be the edge from before the move.
    return latimePanou - Right();
}

int TProfilLegatura::PozitieNrInPanou(int Index) const {
    // Index 0 in a panel at position 2 gives 2 * FactorProfilLegatura + 1; without a panel the
    // numbers start at 1.
    return (ParintePanou() ? ParintePanou()->Pozitie() * FactorProfilLegatura : 0) + Index + 1;
}

TFereastraUsa* TProfilLegatura::FereastraDeCareAparinte() const {
    return ParintePanou() ? ParintePanou()->FereastraUsa(IndexFerPtLivrare()) : nullptr;
}

TPozitieProfilSDSJ TProfilLegatura::PozProfilSTDR() const {
    const TFereastraUsa* fereastra = FereastraDeCareAparinte();
    // Piece 0 is the reference below, so a member without pieces has no side to tell.
    if (!fereastra || fereastra->NrBucati() < 1) return ppNu;
    // A bar from 930 to 1000 beside a piece starting at 1000 lies on its left. One that ends
    // beyond the tolerance counts as right, even if it overlaps the piece.
    if (FPozitie == ppVERTICAL) return Right() <= fereastra->GetLeft(0) + TolerantaAsezare ? ppSt : ppDr;
    return Bottom() <= fereastra->GetTop(0) + TolerantaAsezare ? ppSus : ppJos;
}

TColor TProfilLegatura::ColorTrs(TColor Culoare) const { return FNVEng->VarDefO()->ColorTrs(Culoare); }

double TProfilLegatura::CotaVedereIntExt(double LatimeMax, double Cota) const {
    return FNVEng->VarDefO()->CotaVedereIntExt(LatimeMax, Cota);
}
