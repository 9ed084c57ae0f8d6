// Measures one element of a window and has the window draw it.
#include "design/reports/objects/frxNV_Elemente.h"

#include "design/definitions/model/CustomClase.h"
#include "design/definitions/model/DefinitiiRapoarte.h"

// Fits a picture of one window element into the report object and passes the drawing on to the
// window. CalcHeight finds the window and its element, settles the scale and the size, and raises
// Int_swPrint; DrawContent does nothing until that flag is set, so measuring must come first. The
// kinds of element differ in how they find the element, which sizes they take and which window
// method draws them, while the fitting is shared.
TfrxProps TfrxNV_Element::PropsElement() {
    using T = TfrxNV_Element;
    return PropsPozitie() + TfrxProps{frxPropMostenita<T>(u"Int_AdrObiect"_s, &T::Int_AdrObiect),
                                      frxProp(u"MaxHeight"_s, &T::MaxHeight), frxProp(u"Border"_s, &T::Border)};
}

TNVSquare* TfrxNV_Element::Ochiul(TNVWindowDoor& fereastra) const {
    return fereastra.OchiCustomDupaNrUmplutura(Locator(1));
}

// A rectangular element is left out: CalcHeight then returns the designed height without allowing
// a drawing.
bool TfrxNV_Element::SeArata(TNVSquare& ochi) const { return !ochi.FormaEsteDreptunghi(); }

TfrxNV_Element::TMarimi TfrxNV_Element::Marimi(TNVSquare& ochi) const {
    return {ochi.GlassWidth(), ochi.GlassHeight(), ochi.GlassWidthCote(), ochi.GlassHeightCote()};
}

// Null unless the position is a window and the element exists in it, so callers may dereference
// Ochiul once they have a result.
TNVWindowDoor* TfrxNV_Element::Fereastra() {
    auto* fereastra = IndexGasit() ? dynamic_cast<TNVWindowDoor*>(Pozitia()) : nullptr;
    return fereastra && Ochiul(*fereastra) ? fereastra : nullptr;
}

double TfrxNV_Element::CalcHeight() {
    // Cleared first, so that each early return below leaves drawing switched off.
    Int_swPrint = false;
    TNVWindowDoor* fereastra = Fereastra();
    if (!fereastra) return 0;
    TNVSquare& ochi = *Ochiul(*fereastra);
    if (!SeArata(ochi)) return Height;

    const TMarimi marimi = Marimi(ochi);
    const double margini = Border * 2 * frxPixelsPerCm;
    const auto masoara = [&](double scara) {
        // A division by zero in the callers' formulas ends up here as a scale of 0. The space for
        // dimensions is paper mm and isn't scaled: 1000 mm at 0.05 with 10 for dimensions takes 60
        // mm, plus margins.
        ScaleToPrintImg = std::isfinite(scara) ? scara : 0;
        WidthToPrintImg = (marimi.Latime * ScaleToPrintImg + marimi.CoteLatime) * frxPixelsPerMm + margini;
        HeightToPrintImg = (marimi.Inaltime * ScaleToPrintImg + marimi.CoteInaltime) * frxPixelsPerMm + margini;
    };
    masoara(ImageScale);
    if (WidthToPrintImg > Width)
        masoara((Width - marimi.CoteLatime * frxPixelsPerMm - margini) /
                ((marimi.Latime + marimi.CoteLatime) * frxPixelsPerMm - margini));
    masoara(ScaleToPrintImg * FactorScara()); // the width is not looked at again
    // MaxHeight and Border are in cm while this ratio works in mm: a MaxHeight of 8 gives 80, and
    // a Border of 0.5 gives 10 for both margins together.
    if (HeightToPrintImg > MaxHeight * frxPixelsPerCm)
        masoara((MaxHeight * 10 - marimi.CoteInaltime - Border * 20) /
                (marimi.Inaltime + marimi.CoteInaltime - Border * 20));
    Int_swPrint = HeightToPrintImg > 0;
    return HeightToPrintImg;
}

bool TfrxNV_Element::DrawContent() {
    if (!Int_swPrint) return true;
    TSuprafataRaport suprafata = Suprafata();
    // CalcHeight counted this margin on both sides; here it moves the picture's corner inwards,
    // scaled to the output.
    const double margine = Border * frxPixelsPerCm;
    // Looked up again rather than kept from measuring, so an element that can no longer be found
    // gets the missing mark.
    if (TNVWindowDoor* fereastra = Fereastra(); !fereastra)
        suprafata.DeseneazaLipsa();
    else if (Locator(1) > 0)
        Deseneaza(*fereastra, suprafata, FX + margine * FScaleX, FY + margine * FScaleY);
    return true;
}

// ---- A filling's shape ----

const TfrxClass& TfrxNV_GlassShape::StaticClass() {
    using T = TfrxNV_GlassShape;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_GlassShape"_s, PropsElement() + TfrxProps{frxProp(u"ImageAngles"_s, &T::ImageAngles)});
    return row;
}

// Fereastra has already checked that the element exists, which is why Ochiul is dereferenced
// without a test.
void TfrxNV_GlassShape::Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const {
    if (SeArata(*Ochiul(fereastra)))
        fereastra.DeseneazaFormaNeregUmpl(suprafata, DPI(), depX, depY, ScaleToPrintImg, ImageLineWidth, ImageAngles,
                                          Locator(1));
}

// ---- A rebate ----

const TfrxClass& TfrxNV_DesenFalt::StaticClass() {
    using T = TfrxNV_DesenFalt;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_DesenFalt"_s, PropsElement() + TfrxProps{frxProp(u"IrregularImageScale"_s, &T::IrregularImageScale)});
    return row;
}

// Locator(1) is looked up as an OchiCustomDupaNrOchi number here, not as a filling's number as in
// the base class.
TNVSquare* TfrxNV_DesenFalt::Ochiul(TNVWindowDoor& fereastra) const {
    return fereastra.OchiCustomDupaNrOchi(Locator(1));
}

TfrxNV_Element::TMarimi TfrxNV_DesenFalt::Marimi(TNVSquare& ochi) const {
    return {ochi.FaltWidth(), ochi.FaltHeight(), ochi.FaltWidthCote(), ochi.FaltHeightCote()};
}

void TfrxNV_DesenFalt::Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const {
    fereastra.DeseneazaFormaFalt(suprafata, DPI(), depX, depY, ScaleToPrintImg, ImageLineWidth, Locator(1));
}

// ---- Glazing bars ----

const TfrxClass& TfrxNV_GlassGBar::StaticClass() {
    static const TfrxClass row = frxClass<TfrxNV_GlassGBar, TfrxStretcheable>(u"TfrxNV_GlassGBar"_s, PropsElement());
    return row;
}

// Without glazing bars this gives null, so Fereastra fails and CalcHeight returns 0: the object
// takes no space, unlike a rectangular element, which keeps its height.
TNVSquare* TfrxNV_GlassGBar::Ochiul(TNVWindowDoor& fereastra) const {
    TNVSquare* ochi = TfrxNV_Element::Ochiul(fereastra);
    return ochi && ochi->AreSprosuri() ? ochi : nullptr;
}

void TfrxNV_GlassGBar::Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const {
    fereastra.DeseneazaSprosuriUmpl(suprafata, DPI(), depX, depY, ScaleToPrintImg, ImageLineWidth, Locator(1),
                                    FDefRapoarte->ListareColor);
}
