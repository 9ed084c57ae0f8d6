// A window's sizes, and the room that it takes in a drawing with its sections and dimension lines.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/sections/SectiuneFereastra.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

#include <QScopeGuard>

namespace {

constexpr double MmPeInch = 25.4;

// Lets the window's owner rebuild it, then equalises the window that took its place.
template <class TSchimba>
void RedimensioneazaPrinParinte(TFereastraUsa& fereastra, TSchimba schimba) {
    // The owner may destroy this window while rebuilding it. The position and both owners are
    // therefore copied into locals, and the window must not be used after the change; the new one
    // is found by its position.
    const int pozitie = fereastra.Pozitie();
    TPanou* panou = fereastra.FParintePanou;
    TComandaCFU* comanda = fereastra.ParinteComanda();
    TFereastraUsa* noua = nullptr;
    // A window in a panel is rebuilt by the panel, even when it also has an order. With neither
    // owner nothing happens.
    if (panou) {
        schimba(*panou, pozitie);
        noua = panou->GetFereastraUsaDupaPozitie(pozitie);
    } else if (comanda) {
        schimba(*comanda, pozitie);
        noua = comanda->FereastraUsaDupaPozitie(pozitie);
    }
    if (noua) noua->EgalizeazaToateOchiurileDacaSaBifat(nullptr);
}

} // namespace

// ---- Sizes ----

void TFereastraUsa::RecalculeazaTotalurile() {
    // The total adds the outer extra profiles: 1000 wide with 30 on the left and 20 on the right
    // gives 1050.
    FStare.FTotalWidth = FStare.FWidth + FPrSup->FC_TotalExtSt + FPrSup->FC_TotalExtDr;
    FStare.FTotalHeight = FStare.FHeight + FPrSup->FC_TotalExtSus + FPrSup->FC_TotalExtJos;
}

void TFereastraUsa::RecalculeazaMargini() {
    if (!FFormaNereg) return;
    const TKSPointD dimensiuni = FFormaNereg->DeterminaDimensiuni(cp0);
    FStare.FWidth = dimensiuni.X;
    FStare.FHeight = dimensiuni.Y;
    RecalculeazaTotalurile();
}

// For windows without an irregular shape; the others change their size through their owner.
// SetHeight is the same sequence for the other direction, so the two have to be changed together.
void TFereastraUsa::SetWidth(double v) {
    if (FFormaNereg || !FToc) return;
    // Created before the resize, so that it sees the panel's layout with the old size; Urmeaza is
    // called once the new size and total are stored.
    const TAsezarePanou asezare(FParintePanou);
    MarcheazaSchimbat();
    FToc->SetWidth(v);
    // The frame may not accept the size asked for, so the width is read back. If 300 was asked and
    // the frame stops at 350, the window stores 350 and the refusal is reported.
    FStare.FWidth = FToc->Width();
    if (std::abs(FStare.FWidth - v) > TolerantaMarime) FVarDefO->RefuzaMarimea(*this, v, FStare.FHeight);
    FStare.FTotalWidth = FStare.FWidth + FPrSup->FC_TotalExtSt + FPrSup->FC_TotalExtDr;
    asezare.Urmeaza(FParintePanou);
    RefaceDupaRedimensionare();
}

void TFereastraUsa::SetHeight(double v) {
    if (FFormaNereg || !FToc) return;
    const TAsezarePanou asezare(FParintePanou);
    MarcheazaSchimbat();
    FToc->SetHeight(v);
    FStare.FHeight = FToc->Height();
    if (std::abs(FStare.FHeight - v) > TolerantaMarime) FVarDefO->RefuzaMarimea(*this, FStare.FWidth, v);
    FStare.FTotalHeight = FStare.FHeight + FPrSup->FC_TotalExtSus + FPrSup->FC_TotalExtJos;
    asezare.Urmeaza(FParintePanou);
    RefaceDupaRedimensionare();
}

void TFereastraUsa::RefaceDupaRedimensionare() {
    OchiRadacina()->ActualizeazaFormaSprosuri();
    RefaceDimensiuniAccesorii();
    // A set that does not fit the new size raises the error flag instead of throwing, so the
    // resize itself stays in force.
    if (!OchiRadacina()->ReintroduceSeturileFeronerie()) FVarDefO->swEroare = true;
    Stocat().FswSaListatProductie = false;
}

void TFereastraUsa::SetTotalWidth(double v) {
    // The extras keep their size and the window takes the difference: with a width of 1000 and a
    // total of 1050, asking for 1250 calls SetWidth(1200).
    if (!FFormaNereg) return SetWidth(v - (FStare.FTotalWidth - FStare.FWidth));
    RedimensioneazaPrinParinte(*this, [v](auto& parinte, int pozitie) { parinte.SetTotalWidthFerUsaPoz(pozitie, v); });
}

void TFereastraUsa::SetTotalHeight(double v) {
    if (!FFormaNereg) return SetHeight(v - (FStare.FTotalHeight - FStare.FHeight));
    RedimensioneazaPrinParinte(*this, [v](auto& parinte, int pozitie) { parinte.SetTotalHeightFerUsaPoz(pozitie, v); });
}

void TFereastraUsa::SetTotalWidthAndHeight(double AWidth, double AHeight) {
    if (!FFormaNereg) {
        SetTotalWidth(AWidth);
        return SetTotalHeight(AHeight);
    }
    // Both sizes go in one call, because after a first rebuild this object may no longer exist to
    // make a second one.
    RedimensioneazaPrinParinte(
        *this, [=](auto& parinte, int pozitie) { parinte.SetTotalWidthAndHeightFerUsaPoz(pozitie, AWidth, AHeight); });
}

double TFereastraUsa::LatimeSpreInterior() const {
    return FPrSup->SpreInterior() ? FPrSup->FC_TotalIntSt + FPrSup->FC_TotalIntDr : 0;
}

double TFereastraUsa::InaltimeSpreInterior() const {
    return FPrSup->SpreInterior() ? FPrSup->FC_TotalIntSus + FPrSup->FC_TotalIntJos : 0;
}

// The user edits the total without the parts that extend inwards, and the setters add them back.
// With a total of 1250 and 50 inwards, 1200 is shown; entering 1300 sets a total of 1350.
double TFereastraUsa::TotalWidthEdit() const { return FStare.FTotalWidth - LatimeSpreInterior(); }
double TFereastraUsa::TotalHeightEdit() const { return FStare.FTotalHeight - InaltimeSpreInterior(); }
void TFereastraUsa::SetTotalWidthEdit(double v) { SetTotalWidth(v + LatimeSpreInterior()); }
void TFereastraUsa::SetTotalHeightEdit(double v) { SetTotalHeight(v + InaltimeSpreInterior()); }

// ---- The view and the sections ----

double TFereastraUsa::CotaVedereIntExt(double LatimeMax, double Cota) const {
    return FVarDefO->CotaVedereIntExt(LatimeMax, Cota);
}

bool TFereastraUsa::DesenVedereInterior(TTipViewSide Vedere) {
    // The setting is resolved in steps: the caller's, then the general view type, and if that also
    // points to the global settings, the plain switch.
    if (Vedere == wsGlobalSettings) Vedere = FVarDefO->TipVedereIntExt();
    if (Vedere == wsGlobalSettings) return FVarDefO->swDesenVedereDinInterior;
    if (Vedere != wsFromInside_DoorDIN) return Vedere != wsFromOutside;
    // Reached just for wsFromInside_DoorDIN: the view is from inside unless this is a door opening
    // outwards or its panel is drawn from outside.
    return !EsteUsaCuDeshidereExt() && !(FParintePanou && FParintePanou->DesenVedereExterior(Vedere));
}

void TFereastraUsa::CalculeazaSectiuni() {
    ConstruiesteSectiunile(*this, [this](TNVDXF& desen, double cota, bool verticala) {
        FNVEng->SectiuneFer()->CreazaSectiuneFerUsa(*this, desen, cota, verticala);
    });
}

void TFereastraUsa::CalculeazaSectiuniDacaSuntVide() {
    if (SectiunileSuntVide(*this)) CalculeazaSectiuni();
}

double TFereastraUsa::DxfWidth() {
    if (FVarDefO->DesenSectiuni.PeFerUsa == TShowCrossSection::None) return 0;
    // The vertical section takes room in the width and the horizontal one in the height, so each
    // method reads the limits of a different section.
    return FSectiuneV_Limits.Width() + MargineSectiune;
}

double TFereastraUsa::DxfHeight() {
    if (FVarDefO->DesenSectiuni.PeFerUsa == TShowCrossSection::None) return 0;
    return FSectiuneO_Limits.Height() + MargineSectiune;
}

// Left and right swap with the side the window is seen from, so the left extra is the viewer's;
// the top is the same from both sides.
double TFereastraUsa::TotalLeftPaintWidth() { return DxfWidth() + FPrSup->C_TotalExtStPrivitor(); }
double TFereastraUsa::TotalTopPaintHeight() { return DxfHeight() + FPrSup->FC_TotalExtSus; }

// ---- Room for the dimension lines ----

double TFereastraUsa::TotalWidthPlusCote(double Scara, double DPI) {
    // The room for dimension lines is in millimetres on paper and is not scaled, unlike the
    // window. With 22 mm of room, a width of 1000, a scale of 0.1 and 254 DPI, the result is (22 +
    // 100) / 25.4 * 254 = 1220 pixels.
    return (CoteWidthMM(nullptr) / MmPeInch + TotalWidth() * Scara / MmPeInch) * DPI;
}

double TFereastraUsa::TotalHeightPlusCote(double Scara, double DPI) {
    return (CoteHeightMM(nullptr) / MmPeInch + TotalHeight() * Scara / MmPeInch) * DPI;
}

TKSPointD TFereastraUsa::DimensiuneTextMM(TVCLCanvasEml* Suprafata, const QString& Text, const TFont& Font) {
    // Without a usable canvas the text counts as having no size, and the callers fall back on
    // their minimum room.
    if (!Suprafata || Suprafata->FCanvasDPI <= 0) return {};
    TVCLFontEml& font = Suprafata->FKSFont;
    // The canvas font is shared, so a copy is put back on leaving, also when measuring throws.
    const auto restaureaza = qScopeGuard([&font, vechi = font.Font()] { font.Assign(vechi); });
    font.SetSize(RoundSigur(Suprafata->FontSizeMul(Font.Size)));
    font.SetStyle(Font.Style);
    return {Suprafata->TextWidth(Text) * MmPeInch / Suprafata->FCanvasDPI,
            Suprafata->TextHeight(Text) * MmPeInch / Suprafata->FCanvasDPI};
}

// Measures the text of the total width, whose dimension line takes up height. A text 10 mm high
// needs 10 / 2 + 8 = 13 mm; without a canvas the minimum of 9 applies. The caption of the view
// adds 6.
int TFereastraUsa::CoteHeightMM(TVCLCanvasEml* Suprafata) {
    const TKSPointD text =
        DimensiuneTextMM(Suprafata, FDefRapoarte->DimToText(TotalWidth(), 1), FDefRapoarte->FontImplicit);
    return std::max(int(RotunjesteInSus(text.Y / 2 + 8)), 9) + (FVarDefO->swDeseneazaTextVedereIntExt() ? 6 : 0);
}

int TFereastraUsa::CoteWidthMM(TVCLCanvasEml* Suprafata) {
    const TKSPointD text =
        DimensiuneTextMM(Suprafata, FDefRapoarte->DimToText(TotalHeight(), 1), FDefRapoarte->FontImplicit);
    if (FDefRapoarte->swInghesuieCotele) return std::max(int(RotunjesteInSus(text.Y / 2 + 8)), 9); // written upright
    // Here the text lies across the line, so its length counts: 20 mm gives 20 / 2 + 17 = 27, and
    // 22 is the least.
    return std::max(int(RotunjesteInSus(text.X / 2 + 17)), 22);
}

int TFereastraUsa::CoteEditWidthMM() const { return FDefRapoarte->swInghesuieCotele ? 9 : 30; }
