// Where a panel's pieces and connecting profiles lie, the sizes that follow from that, and its room in a drawing.
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/sections/SectiuneFereastra.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"

namespace {

// PotrivesteConturul and AjusteazaFormaNereg must share this floor: otherwise an outline held at
// the minimum would not agree with smaller elements and would be rebuilt at each reading of the
// total size.
constexpr double MarimeMinima = 2; // of the outline, mm
constexpr double FoarteDeparte = std::numeric_limits<int>::max();

struct TBucata {
    TFereastraUsa* Membru;
    int Nr;
};

std::vector<TBucata> Bucatile(const TPanou& panou) {
    std::vector<TBucata> bucati;
    for (const auto& membru : panou.FFerestreUsi)
        for (int nr = 0; nr < membru->NrBucati(); ++nr) bucati.push_back({membru.get(), nr});
    return bucati;
}

int NrElementeInOrigine(const TPanou& panou) {
    int numar = 0;
    for (const auto& [membru, nr] : Bucatile(panou)) numar += membru->GetLeft(nr) == 0 && membru->GetTop(nr) == 0;
    for (const auto& legatura : panou.FProfileLegatura) numar += legatura->Left() == 0 && legatura->Top() == 0;
    return numar;
}

// Lets one walk serve both axes. The coordinates are one per piece, the size a single value,
// because the pieces of a member are equal.
struct TAxa {
    std::vector<double> TValoriFerUsa::*CoteBucati;
    double TValoriFerUsa::*MarimeBucata;
    double TValoriProfilLegatura::*CotaLegatura;
    double (TProfilLegatura::*MarimeLegatura)() const;
};
constexpr TAxa AxaX{&TValoriFerUsa::FLeft, &TValoriFerUsa::FTotalWidth, &TValoriProfilLegatura::FLeft,
                    &TProfilLegatura::Width};
constexpr TAxa AxaY{&TValoriFerUsa::FTop, &TValoriFerUsa::FTotalHeight, &TValoriProfilLegatura::FTop,
                    &TProfilLegatura::Height};

// Returns how far the elements reach along one axis, and moves them so that the first begins at the margin.
double MasoaraSiApropie(TPanou& panou, const TAxa& axa, double margine) {
    // Hands out the stored coordinates by reference, so the same walk can first measure and then
    // shift. An element left out here would stay behind when the rest moves.
    const auto pentruFiecare = [&](const auto& viziteaza) {
        for (const auto& membru : panou.FFerestreUsi)
            for (double& cota : membru->StocatFerUsa().*axa.CoteBucati)
                viziteaza(cota, membru->StocatFerUsa().*axa.MarimeBucata);
        for (const auto& legatura : panou.FProfileLegatura)
            viziteaza(legatura->Stocat().*axa.CotaLegatura, (*legatura.*axa.MarimeLegatura)());
    };
    // Without elements these starting values give a negative reach, which the last line turns into
    // 0.
    double inceput = FoarteDeparte, sfarsit = 0;
    pentruFiecare([&](double cota, double marime) {
        inceput = std::min(inceput, cota);
        sfarsit = std::max(sfarsit, cota + marime);
    });
    // With pieces at 120 and 920, the second 700 wide, and a margin of 20, all coordinates drop by
    // 100, to 20 and 820; the reach is 1620 - 120 = 1500, before and after. A difference within
    // the tolerance is not written.
    if (std::abs(inceput - margine) > TolerantaCalcul)
        pentruFiecare([&](double& cota, double) { cota += margine - inceput; });
    return std::max(sfarsit - inceput, 0.0);
}

TOchi* OchiulSelectat(const TPanou& panou) {
    return panou.FereastraUsaSelectata() ? panou.FereastraUsaSelectata()->OchiSelectat() : nullptr;
}

} // namespace

void TPanou::ExecutaAliniereFerestre(bool Obligatoriu) {
    if (FSaAranjatManual && !Obligatoriu) return;
    MarcheazaSchimbat();
    // Two elements at exactly 0, 0 would cover each other, so they count as not yet laid out; with
    // one or none there, the present places are kept.
    if (!Obligatoriu && NrElementeInOrigine(*this) < 2) return;
    InsiraElementele(*this);
}

// ---- Sizes ----

double TPanou::Width() {
    // A blocked panel answers with its fixed size. Otherwise this is no plain getter: it also
    // moves the elements, so that the first begins right after the left extension.
    if (FVarDefO->swBlocheazaDeplasareaPanoului) return FVarDefO->WidthPanouBlocat;
    return MasoaraSiApropie(*this, AxaX, FPrSup->FC_TotalExtSt);
}

double TPanou::Height() {
    if (FVarDefO->swBlocheazaDeplasareaPanoului) return FVarDefO->HeightPanouBlocat;
    return MasoaraSiApropie(*this, AxaY, FPrSup->FC_TotalExtSus);
}

// When the outline has fallen behind the elements, it is stretched, with the profiles and accessories on it.
void TPanou::PotrivesteConturul(double AlConturului, double AlElementelor) {
    if (AlElementelor == 0 || AlConturului == 1) return;
    if (std::abs(AlConturului - std::max(AlElementelor, MarimeMinima)) < 1e-6) return;
    // The outline comes first because the profiles and accessories lie on it. AjusteazaFormaNereg
    // sets both dimensions, whichever one differed, and measures with Width and Height: TotalWidth
    // or TotalHeight would lead back here.
    AjusteazaFormaNereg();
    FPrSup->Recalculeaza();
    RefaceDimensiuniAccPePanou();
}

double TPanou::TotalWidth() {
    const double latime = Width();
    if (FVarDefO->swBlocheazaDeplasareaPanoului) return latime;
    if (FFormaNereg) PotrivesteConturul(FFormaNereg->Width(), latime);
    // The extensions are read after the fitting, which recalculates the profiles they come from:
    // 1500 with 20 and 30 at the sides gives 1550.
    return latime + FPrSup->FC_TotalExtSt + FPrSup->FC_TotalExtDr;
}

double TPanou::TotalHeight() {
    const double inaltime = Height();
    if (FVarDefO->swBlocheazaDeplasareaPanoului) return inaltime;
    if (FFormaNereg) PotrivesteConturul(FFormaNereg->Height(), inaltime);
    return inaltime + FPrSup->FC_TotalExtSus + FPrSup->FC_TotalExtJos;
}

// Writes just the right and bottom extents: at 1500 by 1400 the right side gets X 1500, the bottom
// side starts at (1500, 1400) and the left side gets Y 1400.
void TPanou::AjusteazaFormaNereg() {
    if (!FFormaNereg) return;
    const double latime = std::max(Width(), MarimeMinima), inaltime = std::max(Height(), MarimeMinima);
    TLatura *dreapta = FFormaNereg->LaturaDr(), *jos = FFormaNereg->LaturaJos(), *stanga = FFormaNereg->LaturaSt();
    dreapta->FX = latime;
    jos->SetP1({latime, inaltime});
    stanga->FY = inaltime;
    if (latime == MarimeMinima && inaltime == MarimeMinima) FFormaNereg->CalculeazaPuncteInterioare();
}

bool TPanou::FormaNeregEsteLaMinim() const {
    return !FFormaNereg || (FFormaNereg->Width() <= MarimeMinima && FFormaNereg->Height() <= MarimeMinima);
}

// Measures between the frames, without the members' own extensions: from 20 inside a left edge at
// 0 to 30 inside a right edge at 1500 gives 1450. The four extremes may come from different
// members, each supplying the profile for its side.
TDimensiuniFerUsi TPanou::DeterminaDimensiuniDoarCuFerUsi() const {
    std::vector<TBucata> bucati = Bucatile(*this);
    std::erase_if(bucati, [](const TBucata& bucata) { return !bucata.Membru->Toc(); }); // of a damaged file
    // The searches for extremes below need at least one piece.
    if (bucati.empty()) return {};
    const auto stanga = [](const TBucata& b) { return b.Membru->GetLeft(b.Nr) + b.Membru->FPrSup->FC_TotalExtSt; };
    const auto sus = [](const TBucata& b) { return b.Membru->GetTop(b.Nr) + b.Membru->FPrSup->FC_TotalExtSus; };
    const auto dreapta = [](const TBucata& b) { return b.Membru->GetRight(b.Nr) - b.Membru->FPrSup->FC_TotalExtDr; };
    const auto jos = [](const TBucata& b) { return b.Membru->GetBottom(b.Nr) - b.Membru->FPrSup->FC_TotalExtJos; };
    // When several pieces reach equally far, the first in member order supplies the profile.
    const TBucata dinStanga = std::ranges::min(bucati, {}, stanga), deSus = std::ranges::min(bucati, {}, sus);
    const TBucata dinDreapta = std::ranges::max(bucati, {}, dreapta), deJos = std::ranges::max(bucati, {}, jos);
    return {.X = dreapta(dinDreapta) - stanga(dinStanga),
            .Y = jos(deJos) - sus(deSus),
            .PrSus = deSus.Membru->Toc()->PProfilSus(),
            .PrJos = deJos.Membru->Toc()->PProfilJos(),
            .PrSt = dinStanga.Membru->Toc()->PProfilSt(),
            .PrDr = dinDreapta.Membru->Toc()->PProfilDr()};
}

// ---- Sizes of a member, and of its selected opening ----

double TPanou::GetTotalWidthFerUsaPoz(int Poz) const {
    TFereastraUsa* membru = GetFereastraUsaDupaPozitie(Poz);
    return membru ? membru->TotalWidth() : -1;
}

double TPanou::GetTotalHeightFerUsaPoz(int Poz) const {
    TFereastraUsa* membru = GetFereastraUsaDupaPozitie(Poz);
    return membru ? membru->TotalHeight() : -1;
}

void TPanou::RedimensioneazaFerUsa(int Poz, std::optional<double> TotalWidth, std::optional<double> TotalHeight) {
    TFereastraUsa* membru = GetFereastraUsaDupaPozitie(Poz);
    if (!membru) return;
    // An irregular member is replaced by the result instead of being changed in place, so membru
    // must not be used after this.
    if (membru->EsteFormaNereg())
        return SetFereastraUsaDupaPozitie(Poz, FVarDefO->ModificaDimFerUsaNereg(*membru, TotalWidth, TotalHeight));
    if (TotalWidth) membru->SetTotalWidth(*TotalWidth);
    if (TotalHeight) membru->SetTotalHeight(*TotalHeight);
}

void TPanou::SetTotalWidthFerUsaPoz(int Poz, double v) { RedimensioneazaFerUsa(Poz, v, {}); }
void TPanou::SetTotalHeightFerUsaPoz(int Poz, double v) { RedimensioneazaFerUsa(Poz, {}, v); }

// Both sizes go in one call, so an irregular member is rebuilt once and does not pass through a
// shape with only one of them changed.
void TPanou::SetTotalWidthAndHeightFerUsaPoz(int Poz, double TotalWidth, double TotalHeight) {
    RedimensioneazaFerUsa(Poz, TotalWidth, TotalHeight);
}

double TPanou::WidthOchiSel() const { return OchiulSelectat(*this) ? OchiulSelectat(*this)->FWidth : -1; }
double TPanou::HeightOchiSel() const { return OchiulSelectat(*this) ? OchiulSelectat(*this)->FHeight : -1; }

void TPanou::SetWidthOchiSel(double v) {
    TOchi* ochi = OchiulSelectat(*this);
    // For an irregular opening the whole member is replaced, and both sizes are asked for, so the
    // present height goes along with the new width. Nothing happens without a selection.
    if (ochi && ochi->FFormaNereg)
        SetFereastraUsaDupaPozitie(PozFereastraUsaSel(), FVarDefO->ModificaDimOchiFerUsaNereg(*ochi, v, ochi->FHeight));
    else if (ochi)
        ochi->ChangeWidth(v);
}

void TPanou::SetHeightOchiSel(double v) {
    TOchi* ochi = OchiulSelectat(*this);
    if (ochi && ochi->FFormaNereg)
        SetFereastraUsaDupaPozitie(PozFereastraUsaSel(), FVarDefO->ModificaDimOchiFerUsaNereg(*ochi, ochi->FWidth, v));
    else if (ochi)
        ochi->ChangeHeight(v);
}

// ---- Room in a drawing ----

double TPanou::CotaVedereIntExt(double LatimeMax, double Cota) const {
    return FVarDefO->CotaVedereIntExt(LatimeMax, Cota);
}

bool TPanou::DesenVedereInterior(TTipViewSide Vedere) {
    if (Vedere == wsGlobalSettings) Vedere = FVarDefO->TipVedereIntExt();
    if (Vedere == wsGlobalSettings) return FVarDefO->swDesenVedereDinInterior;
    // For wsFromInside_DoorDIN the view is from inside unless the panel is a door opening
    // outwards; of the remaining values only wsFromOutside gives the outside.
    return Vedere == wsFromInside_DoorDIN ? !EsteUsaCuDeshidereExt() : Vedere != wsFromOutside;
}

void TPanou::CalculeazaSectiuni() {
    ConstruiesteSectiunile(*this, [this](TNVDXF& desen, double cota, bool verticala) {
        FNVEng->SectiuneFer()->CreazaSectiunePanou(*this, desen, cota, verticala);
    });
}

void TPanou::CalculeazaSectiuniDacaSuntVide() {
    // Sections that exist are kept even if the panel has changed since; CalculeazaSectiuni renews
    // them regardless.
    if (SectiunileSuntVide(*this)) CalculeazaSectiuni();
}

double TPanou::DxfWidth() {
    if (FVarDefO->DesenSectiuni.PePanou == TShowCrossSection::None) return 0;
    // Uses the stored limits and does not calculate the sections, so these must have been made
    // before.
    return FSectiuneV_Limits.Width() + MargineSectiune;
}

double TPanou::DxfHeight() {
    if (FVarDefO->DesenSectiuni.PePanou == TShowCrossSection::None) return 0;
    return FSectiuneO_Limits.Height() + MargineSectiune;
}

int TPanou::CoteHeightMM(TVCLCanvasEml* Suprafata) {
    // TotalWidth may move elements and refit the outline, so this is more than a reading. The room
    // is half the text height plus 13, at least 14: a height of 4 gives 15, a height of 2 gives
    // 14.
    const TKSPointD text = TFereastraUsa::DimensiuneTextMM(Suprafata, FDefRapoarte->DimToText(TotalWidth(), 1),
                                                           FDefRapoarte->FontImplicit);
    return std::max(int(RotunjesteInSus(text.Y / 2 + 13)), 14) + (FVarDefO->swDeseneazaTextVedereIntExt() ? 6 : 0);
}

int TPanou::CoteWidthMM(TVCLCanvasEml* Suprafata) {
    // Here the width of the text counts: 10 gives 26, while 4 gives 23 and is raised to 24.
    const TKSPointD text = TFereastraUsa::DimensiuneTextMM(Suprafata, FDefRapoarte->DimToText(TotalHeight(), 1),
                                                           FDefRapoarte->FontImplicit);
    return std::max(int(RotunjesteInSus(text.X / 2 + 21)), 24);
}
