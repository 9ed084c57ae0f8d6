// Draws the accessories that lie on an opening, behind or in front of the window: roller shutters, insect screens,
// ventilation grilles, and what the catalogue's scripts draw. Only openings on a shape show them.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

using enum TTipAccesoriu;

// Both drawing methods start here. An opening without a shape gets an empty result, which is why
// the helpers that run from its lists can use FFormaNereg without a check.
TAccesoriiPeOchi AccesoriileDeDesenat(TOchi& ochi) {
    if (!ochi.FFormaNereg || ochi.AccesoriiBaza()->Count() == 0) return {};
    // While either of these flags is set the refresh is skipped, and the script drawings use the
    // cache as it stands.
    if (!ochi.FVarDefO->swDesenMiscareBandou && !ochi.FVarDefO->swDesenAgatatPunctFormaNereg)
        ochi.FFunctiiNV->RefreshCacheDesenAccDinScriptDacaEsteCazul(*ochi.AccesoriiBaza());
    return ochi.TipuriAccesoriiCuDesenGenericDirectPeAcestOchi();
}

// Places the picture by the offsets and width in the accessory's cache, so AccesoriileDeDesenat
// has to run first to give the cache its chance to refresh.
void DeseneazaDinScript(const TPlansa& plansa, TOchi& ochi, int index, bool inFata) {
    TAccesorii& accesorii = *ochi.AccesoriiBaza();
    const TAccesoriu& accesoriu = accesorii.FAccesorii[index];
    const TFormaNereg* reper = accesoriu.TipCalcCote == u"De la cota de geam"     ? ochi.FFormaNC_Geam.get()
                               : accesoriu.TipCalcCote == u"De la cota de lumina" ? ochi.FFormaNC_Total.get()
                                                                                  : nullptr;
    // The box of the opening's own shape serves for any other TipCalcCote, and also when the
    // chosen shape is null.
    const TLimite cutie = (reper ? reper : ochi.FFormaNereg.get())->DeterminaMargini(cp0);
    const bool dinInterior = plansa.DinInterior();
    const TAccScriptCache& desen = dinInterior ? accesoriu.CacheDesen : accesoriu.CacheDesenVExt;
    // From outside the cached width is added to the offset. With an offset of 20, a width of 300
    // and zoom 1, the picture starts 20 pixels left of the XMin pixel from inside and 320 pixels
    // left of it from outside.
    const double spreStanga = desen.OutOffsetX.toDouble() + (dinInterior ? 0 : desen.CacheWidthMM());

    TVCLCanvasEml strat(plansa.Suprafata);
    ochi.FFunctiiNV->CreazaImagineAccesoriuCanvas(
        {.TipScript = dinInterior ? TTipScriptAcc::Desen : TTipScriptAcc::DesenVExt,
         .TipFiltru = inFata == dinInterior ? TTipFiltruDesenAcc::Int : TTipFiltruDesenAcc::Ext,
         .Acc = &accesorii,
         .IndexAcc = index,
         .DPI = RoundSigur(plansa.DPI),
         .DepX = plansa.XExact(cutie.XMin) - spreStanga * plansa.Zoom(),
         .DepY = plansa.YExact(cutie.YMin - desen.OutOffsetY.toDouble())},
        plansa.Zoom(), strat);
}

// The X values are model coordinates, but y1 and y2 must already be pixels.
void Hasureaza(const TPlansa& plansa, double x1, double x2, int y1, int y2) {
    plansa.Pensula(clBlack, bsVertical);
    plansa.Creion(clBlack);
    const int stanga = plansa.X(x1) + 1, dreapta = plansa.X(x2);
    plansa.Suprafata.Polygon({{stanga, y1}, {dreapta, y1}, {dreapta, y2}, {stanga, y2}});
}

} // namespace

void TOchi::DeseneazaAccesoriulDinSpateleFerestreiCarePicaDirectPeAcestOchi(const TPlansa& Plansa) {
    const TAccesoriiPeOchi accesorii = AccesoriileDeDesenat(*this);
    for (int index : accesorii.IndexAccScript) DeseneazaDinScript(Plansa, *this, index, false);

    // The shutter is behind the window only when seen from inside. The method for the front draws
    // it for the other view.
    const TAccesoriu* rulou = Plansa.DinInterior() ? accesorii.PAccRulou : nullptr;
    if (rulou) {
        Plansa.Pensula(rulou->Culoare.isEmpty() ? clWhite : rulou->RGBInterior);
        // The slats are first filled without outlines, then the insect screen goes over them, and
        // the second pass draws just the outlines, so that they stay visible through the screen.
        Plansa.Creion(clBlack, psClear);
        DeseneazaLameleDeRulou(Plansa);
    }
    if (accesorii.Tipuri.Contains(Plasa) || accesorii.Tipuri.Contains(RulouCuPlasa)) DeseneazaPlasaInsecte(Plansa);
    if (rulou) {
        Plansa.Suprafata.FKSBrush.SetStyle(bsClear);
        Plansa.Creion(clBlack);
        DeseneazaLameleDeRulou(Plansa);
    }
}

// ACeleIntegrate selects the profile and thermal grilles together with the scripts marked as
// integrated, or else the remaining scripts.
void TOchi::DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(const TPlansa& Plansa, bool AColor,
                                                                         bool ACeleIntegrate) {
    const TAccesoriiPeOchi accesorii = AccesoriileDeDesenat(*this);
    if (ACeleIntegrate) {
        if (accesorii.Tipuri.Contains(GrilaVentSusProfil)) DeseneazaGrilaVentSusJosProfil(Plansa, AColor, true);
        if (accesorii.Tipuri.Contains(GrilaVentJosProfil)) DeseneazaGrilaVentSusJosProfil(Plansa, AColor, false);
        if (accesorii.Tipuri.Contains(GrilaVentSusTerm)) DeseneazaGrilaVentSusTerm(Plansa);
    }
    // The comparison gives each script accessory to exactly one value of ACeleIntegrate, so calls
    // with both values do not draw it twice.
    for (int index : accesorii.IndexAccScript)
        if ((AccesoriiBaza()->FAccesorii[index].PozitieIntExt == u"Integrat") == ACeleIntegrate)
            DeseneazaDinScript(Plansa, *this, index, true);

    if (const TAccesoriu* rulou = accesorii.PAccRulou; rulou && !Plansa.DinInterior()) {
        // A shutter without a colour name is drawn white, as in the inside view.
        Plansa.Pensula(rulou->Culoare.isEmpty() ? clWhite : rulou->RGBExterior);
        Plansa.Creion(clBlack);
        DeseneazaLameleDeRulou(Plansa);
    }
}

// Uses whatever pen and brush the caller has set, which lets the inside view call it once for the
// fill and once for the outlines.
void TOchi::DeseneazaLameleDeRulou(const TPlansa& Plansa) {
    if (!FFormaNereg) return;
    constexpr double lamela = 45;
    // The side guides are drawn only from outside, 50 wide, and the slats are shortened by the
    // same amount to end at them.
    const double ghidaj = Plansa.DinInterior() ? 0 : 50;
    const TLimite cutie = FFormaNereg->DeterminaMargini(Plansa.DinInterior() ? cpTotal : cp0);
    // The shutter is shown lowered over the top third. A slat is drawn whole if it starts within
    // that third: for a height of 1200 the starts run from 0 to 360, giving nine slats that end at
    // 405.
    for (double y = cutie.YMin; y < cutie.YMin + (cutie.YMax - cutie.YMin) / 3; y += lamela)
        Plansa.Dreptunghi({cutie.XMin + ghidaj, y}, {cutie.XMax - ghidaj, y + lamela});
    if (Plansa.DinInterior()) return;
    Plansa.Dreptunghi({cutie.XMin, cutie.YMin}, {cutie.XMin + ghidaj, cutie.YMax});
    Plansa.Dreptunghi({cutie.XMax - ghidaj, cutie.YMin}, {cutie.XMax, cutie.YMax});
}

void TOchi::DeseneazaPlasaInsecte(const TPlansa& Plansa) {
    if (!FFormaNereg) return;
    const TLimite cutie = FFormaNereg->DeterminaMargini(cpTotal);
    const double inaltime = cutie.YMax - cutie.YMin;
    // In a mirrored view XMin may fall to the right of XMax, so the pixels are put in order before
    // the corners are built.
    const int stanga = std::min(Plansa.X(cutie.XMin), Plansa.X(cutie.XMax)) + 1;
    const int dreapta = std::max(Plansa.X(cutie.XMin), Plansa.X(cutie.XMax)), sus = Plansa.Y(cutie.YMin) + 1;
    // The lower edge slants, as if the screen were partly lifted: for a height of 800 it is 100
    // below the top on the right and 400 on the left. The sides are those of the picture, so the
    // slant is the same in both views.
    const QPoint josDreapta(dreapta, Plansa.Y(cutie.YMin + inaltime / 8) + 1);
    const QPoint josStanga(stanga, Plansa.Y(cutie.YMin + inaltime / 2));
    Plansa.Pensula(clSilver, bsCross);
    Plansa.Creion(clSilver, psClear);
    Plansa.Suprafata.Polygon({{stanga, sus}, {dreapta, sus}, josDreapta, josStanga});
    // The polygon had no outline, so the slanted edge is drawn separately.
    Plansa.Creion(clSilver);
    Plansa.Suprafata.Line(josDreapta, josStanga);
}

void TOchi::DeseneazaGrilaVentSusJosProfil(const TPlansa& Plansa, bool AColor, bool ASus) {
    constexpr double inaltime = 30, margine = 5;
    const TLimite cutie = FFormaNereg->DeterminaMargini(cp0);
    // Both positions are the top of the strip. The lower one leaves room for the strip's height
    // and the margin: with YMax 1000 it starts at 965 and ends at 995, apart from the pixel of
    // correction.
    const int y = ASus ? Plansa.Y(cutie.YMin + margine) + 1 : Plansa.Y(cutie.YMax - margine - inaltime) - 1;
    TVCLPenEml& creion = Plansa.Suprafata.FKSPen;
    const TPenMode inainte = creion.Mode();
    // The pen inverts what lies under it in colour drawings, and its former mode must be restored
    // because the canvas is shared.
    if (AColor) creion.SetMode(pmNot);
    // The strip stays between the left and right profiles. Its height is scaled here because y is
    // already in pixels.
    Hasureaza(Plansa, cutie.XMin + PProfilSt()->C_Total, cutie.XMax - PProfilDr()->C_Total, y,
              y + RoundSigur(inaltime * Plansa.Zoom()));
    creion.SetMode(inainte);
}

void TOchi::DeseneazaGrilaVentSusTerm(const TPlansa& Plansa) {
    // Without a positive FDifC_GeamAccSus the band counts as 100 high, which puts the hatching
    // between 5 and 70 below the top.
    const double inaltime = FDifC_GeamAccSus > 0 ? FDifC_GeamAccSus : 100;
    const TLimite cutie = FFormaNereg->DeterminaMargini(cpTotal);
    Hasureaza(Plansa, cutie.XMin + 10, cutie.XMax - 10, Plansa.Y(cutie.YMin + 5) + 1,
              Plansa.Y(cutie.YMin + inaltime - 30) + 1);
}
