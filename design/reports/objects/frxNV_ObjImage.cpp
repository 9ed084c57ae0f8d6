// Chooses the scale of a position's drawing, and draws it with the engine's drawing switches set as the object says.
#include "design/reports/objects/frxNV_ObjImage.h"

#include "design/definitions/model/CustomClase.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/model/ParametriDesen.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"

#include <QScopedValueRollback>
#include <mutex>

namespace {

// Draws a position in two steps that share members. CalcHeight chooses the scale and leaves it
// with the width, the height and Int_swPrint; DrawContent uses them without measuring again. Most
// drawing switches are not passed along but sit in the engine's objects, so DrawContent saves
// them, sets its own, lets the position paint itself and then puts the old ones back. Because
// those switches are shared, Draw holds this lock throughout; it is recursive, so a nested Draw on
// the same thread does not wait for itself.
std::recursive_timed_mutex LacatDesen;
constexpr std::chrono::minutes AsteptareLacat(10);

// Puts back what a drawing changes in the engine, and leaves nothing marked.
class TPastreazaModulDeDesen {
public:
    // The body is empty because the saving is done by the member initialisers below, so the guard
    // has to be built before anything is changed.
    TPastreazaModulDeDesen(TDefinitiiRapoarte& definitii, TVariabile_DefOchiuri& model)
        : FDefinitii(definitii), FModel(model) {}
    ~TPastreazaModulDeDesen() {
        // The marks are cleared in the saved copy before it is written back, so they end up as
        // "none" whatever they were before the drawing.
        FMod.MARCARE_IDUnicProfil = -2;
        FMod.MARCARE_NrTermopan = -1;
        // The cast limits the assignment to the TModDesen part; the lists in the definitions stay
        // as they are.
        static_cast<TModDesen&>(FDefinitii) = FMod;
        FModel.SetTipVedereIntExt(FVedere); // before the members below put back the side that is seen
        FModel.ReseteazaDesenSectiuni();
    }

private:
    // Members are initialised in the order of declaration, and those below read through these two
    // references, so the references have to stay first.
    TDefinitiiRapoarte& FDefinitii;
    TVariabile_DefOchiuri& FModel;
    TModDesen FMod = FDefinitii;
    TTipViewSide FVedere = FModel.TipVedereIntExt();
    // Each rollback takes the value at construction and writes it back when the member is
    // destroyed, which is after the destructor's body and also happens when a drawing throws.
    QScopedValueRollback<bool> FDinInterior{FModel.swDesenVedereDinInterior}, FEditare{FModel.swDesenEditareAvansata},
        FMiscare{FModel.swDesenMiscareBandou}, FText{FModel.FswDeseneazaTextVedereIntExt};
    QScopedValueRollback<TColor> FCuloare{FModel.FTipVedereIntExtColor}, FFundal{FModel.FTipVedereIntExtBrushColor};
};

} // namespace

const TfrxClass& TfrxNV_ObjImage::StaticClass() {
    using T = TfrxNV_ObjImage;
    // The two hide switches go through accessors and not straight to their fields, so setting them
    // as properties also keeps them exclusive: if both are set to true, the later one stays.
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_ObjImage"_s,
        PropsPozitie() + TfrxProps{frxProp(u"Int_WidthToPrintImg"_s, &T::WidthToPrintImg),
                                   frxPropMostenita<T>(u"Int_AdrObiect"_s, &T::Int_AdrObiect),
                                   frxProp(u"ImageMaxHeight"_s, &T::ImageMaxHeight),
                                   frxProp(u"ImageExpandWidth"_s, &T::ImageExpandWidth),
                                   frxAccessors(u"ImageHideIfOverExpWidth"_s, &T::ImageHideIfOverExpWidth,
                                                &T::SetImageHideIfOverExpWidth),
                                   frxAccessors(u"ImageHideIfUnderExpWidth"_s, &T::ImageHideIfUnderExpWidth,
                                                &T::SetImageHideIfUnderExpWidth),
                                   frxEnumNV(u"ImageDimension"_s, &T::ImageDimension),
                                   frxEnumNV(u"ImageCoteBandou"_s, &T::ImageCoteBandou),
                                   frxEnumNV(u"ImageCotaManer"_s, &T::ImageCotaManer),
                                   frxProp(u"ImageGlassNumber"_s, &T::ImageGlassNumber),
                                   frxProp(u"ImageSideNumber"_s, &T::ImageSideNumber),
                                   frxProp(u"ImageSideNumberIfPosNotClear"_s, &T::ImageSideNumberIfPosNotClear),
                                   frxEnumNV(u"ImageShowAllGlassNames"_s, &T::ImageShowAllGlassNames),
                                   frxProp(u"ImageHardware"_s, &T::ImageHardware),
                                   frxProp(u"ImageHardwareType"_s, &T::ImageHardwareType),
                                   frxProp(u"ImageHideHardwareSetName"_s, &T::ImageHideHardwareSetName),
                                   frxProp(u"ImageInghesuieCote"_s, &T::ImageInghesuieCote),
                                   frxEnumNV(u"ImageSistemImperial"_s, &T::ImageSistemImperial),
                                   frxEnumNV(u"ImageColorPrinting"_s, &T::ImageColorPrinting),
                                   frxEnumNV(u"ImageViewSide"_s, &T::ImageViewSide),
                                   frxProp(u"ImageShowViewSide"_s, &T::ImageShowViewSide),
                                   frxProp(u"ImageViewSideColor"_s, &T::ImageViewSideColor),
                                   frxProp(u"ImageViewSideBrushColor"_s, &T::ImageViewSideBrushColor),
                                   frxEnumNV(u"ImageCrossSection"_s, &T::ImageCrossSection),
                                   frxProp(u"ImageParentPanel"_s, &T::ImageParentPanel),
                                   frxProp(u"ImageNumber"_s, &T::ImageNumber),
                                   frxEnumNV(u"ImageHAlign"_s, &T::ImageHAlign)});
    return row;
}

void TfrxNV_ObjImage::SetImageHideIfOverExpWidth(bool v) {
    // Only true clears the other switch. Both may be false, and then the drawing is shown whatever
    // its width.
    FHideIfOver = v;
    if (v) FHideIfUnder = false;
}

void TfrxNV_ObjImage::SetImageHideIfUnderExpWidth(bool v) {
    FHideIfUnder = v;
    if (v) FHideIfOver = false;
}

// The position itself, or its panel; null when the panel is asked for and there is none.
TObjComanda* TfrxNV_ObjImage::DeDesenat(TObjComanda& pozitie) const {
    if (!ImageParentPanel) return &pozitie;
    // A position that is not a TNVWindowDoor fails the cast and gives null, not itself.
    auto* fereastra = dynamic_cast<TNVWindowDoor*>(&pozitie);
    return fereastra ? fereastra->ParinteCustomPanou() : nullptr;
}

// ---- Measuring ----

double TfrxNV_ObjImage::CalcHeight() {
    // Without a usable locator the designed height is kept, which leaves room for the crossed box
    // that DrawContent can draw.
    if (!IndexGasit()) return Height;
    TObjComanda* pozitie = Pozitia();
    if (!pozitie) return std::exchange(Height, 0);
    pozitie = DeDesenat(*pozitie);
    if (!pozitie) return Height;

    // Measuring has to see the same two switches that PuneModulDeDesen sets for drawing. They are
    // put back when the method ends.
    const QScopedValueRollback cote(FDefRapoarte->swInghesuieCotele, ImageInghesuieCote);
    const QScopedValueRollback vedere(FNVEng->VarDefO()->FswDeseneazaTextVedereIntExt, ImageShowViewSide);
    AlegeScara(*pozitie);
    // A reduced scale counts as too wide even if the result now fits: with ImageScale 0.02 and a
    // chosen 0.015 the drawing is too wide at any width.
    const bool preaLat = WidthToPrintImg > ImageExpandWidth * frxPixelsPerCm || ScaleToPrintImg < ImageScale;
    // A drawing that is too wide is hidden by FHideIfOver, any other by FHideIfUnder. Two objects
    // with opposite switches and the same sizes therefore show it once.
    Int_swPrint = !(preaLat ? FHideIfOver : FHideIfUnder);
    return Int_swPrint ? HeightToPrintImg : Height;
}

// ImageScale, or less when the drawing would be wider than its place or higher than ImageMaxHeight.
void TfrxNV_ObjImage::AlegeScara(TObjComanda& pozitie) {
    // Both False and Nu mean no dimension lines, so no paper is set aside for them.
    const bool cuCote = ImageDimension != TTipDesenCoteFU::False && ImageDimension != TTipDesenCoteFU::Nu;
    const double latime = pozitie.TotalWidth(), inaltime = pozitie.TotalHeight();
    const int coteLatime = cuCote ? pozitie.CoteWidthMM(nullptr) : 0,
              coteInaltime = cuCote ? pozitie.CoteHeightMM(nullptr) : 0;
    // Dimension lines keep their paper size at any scale, so only the model's size is multiplied:
    // 1500 mm at 0.02 with 10 mm of lines gives 30 + 10 = 40 mm.
    const auto masoara = [&](double scara) {
        ScaleToPrintImg = scara;
        WidthToPrintImg = (latime * scara + coteLatime) * frxPixelsPerMm;
        HeightToPrintImg = (inaltime * scara + coteInaltime) * frxPixelsPerMm;
    };

    masoara(ImageScale);
    // An object that hides wide drawings measures against ImageExpandWidth, any other against its
    // own width.
    const double loc = FHideIfOver ? ImageExpandWidth * frxPixelsPerCm : Width;
    // Solves the sum above for the scale: 40 mm of room less 10 mm of lines, over a width of 3000
    // mm, gives 0.01. The test for zero avoids a division by zero.
    if (WidthToPrintImg > loc && latime != 0) masoara((loc - coteLatime * frxPixelsPerMm) / (latime * frxPixelsPerMm));
    // Runs after the width has been fitted and on the height that left, so it can only reduce
    // further and the width still fits. For 80 mm of room, 20 mm of lines and a height of 2000 mm
    // the scale is 60 / 2000 = 0.03.
    if (HeightToPrintImg > ImageMaxHeight * frxPixelsPerCm && inaltime != 0)
        masoara((ImageMaxHeight * 10 - coteInaltime) / inaltime);
}

// ---- Drawing ----

void TfrxNV_ObjImage::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    // Given a duration, unique_lock tries for that long and then tests false instead of throwing,
    // so the lock has to be checked before drawing.
    const std::unique_lock lacat(LacatDesen, AsteptareLacat);
    if (lacat) TfrxNV_Pozitie::Draw(canvas, scaleX, scaleY, offsetX, offsetY);
}

bool TfrxNV_ObjImage::DrawContent() {
    if (!Int_swPrint) return true;
    TSuprafataRaport suprafata = Suprafata();
    if (!IndexGasit()) {
        suprafata.DeseneazaLipsa();
        return true;
    }
    TObjComanda* pozitie = Pozitia();
    TObjComanda* desenata = pozitie ? DeDesenat(*pozitie) : nullptr;
    if (!desenata) return false;

    // On the right, the measured width is taken back from the right edge: with FX1 at 500 and 200
    // pixels of drawing it starts at 300.
    const int stanga = ImageHAlign == ihaRight ? FX1 - frxRound(WidthToPrintImg * FScaleX) : FX;
    const int xNumar = ImageNumber ? stanga - PositionNumberWidth(suprafata, QString::number(pozitie->Pozitie())) : FX;
    // The number may begin left of the object. With the drawing at 100 and 30 pixels for the
    // number, the canvas area is widened to begin at 70.
    if (xNumar < FX) suprafata.SetRect({xNumar, FY, FX1 - xNumar, FY1 - FY});

    // Has to stand before PuneModulDeDesen, which overwrites what is saved here, and lives until
    // the method returns or throws.
    const TPastreazaModulDeDesen pastreaza(*FDefRapoarte, *FNVEng->VarDefO());
    PuneModulDeDesen(*desenata);
    DeseneazaPozitia(suprafata, *desenata, stanga);
    if (ImageNumber) DrawPositionNumber(suprafata, QString::number(desenata->Pozitie()), xNumar);
    return true;
}

void TfrxNV_ObjImage::PuneModulDeDesen(const TObjComanda& pozitie) {
    TModDesen& mod = *FDefRapoarte;
    mod.FontImplicit = Font.ToFont();
    mod.swInghesuieCotele = ImageInghesuieCote;
    // GlobalSettings leaves the engine's own choice in force; the colour and the side seen below
    // follow the same rule.
    if (ImageSistemImperial != TImageSistemImperial::GlobalSettings)
        mod.swDesenInSistemImperial = ImageSistemImperial == TImageSistemImperial::True;
    mod.swDesenHideHardwareSetName = ImageHideHardwareSetName;
    if (ImageColorPrinting != tlcGlobalSettings) mod.ListareColor = ImageColorPrinting == tlcColor;
    mod.MARCARE_NrTermopan = Locator(4);
    // A marked filling takes its profile from field 5. Otherwise field 3 counts, with -1 turned
    // into -2 for no profile: "0;-1;-1;7" marks profile 7, "0;-1;-1;7;2;9" marks profile 9 with
    // filling 2, and "0" marks nothing.
    mod.MARCARE_IDUnicProfil = Locator(4) >= 1 ? Locator(5) : Locator(3) == -1 ? -2 : Locator(3);

    TVariabile_DefOchiuri& model = *FNVEng->VarDefO();
    model.swDesenEditareAvansata = model.swDesenMiscareBandou = false;
    if (ImageViewSide != wsGlobalSettings) model.SetTipVedereIntExt(ImageViewSide);
    model.FTipVedereIntExtColor = ImageViewSideColor;
    model.FTipVedereIntExtBrushColor = ImageViewSideBrushColor;
    model.FswDeseneazaTextVedereIntExt = ImageShowViewSide;
    // The guard's destructor undoes this with ReseteazaDesenSectiuni.
    model.SeteazaDesenSectiuni(&pozitie, ImageCrossSection, true);
}

TParametriDesen TfrxNV_ObjImage::Parametri(TObjComanda& pozitie, int stanga) const {
    // Reads switches that PuneModulDeDesen has just set, such as ListareColor, so it has to be
    // called after it.
    const TModDesen& mod = *FDefRapoarte;
    // The settings come before the object's own values: ImageHardware counts only when
    // ListareFeronerie is grayed, and ImageLineWidth only when GrosimeLinii is not above zero.
    return {.DPI = double(DPI()),
            .DepX = double(stanga),
            .DepY = double(FY),
            .Scara = ScaleToPrintImg,
            .DeseneazaCote = ImageDimension,
            .Color = mod.ListareColor,
            .Feronerie = mod.ListareFeronerie == cbGrayed ? ImageHardware : mod.ListareFeronerie == cbChecked,
            .DesenFeronerieDinSet = ImageHardwareType,
            .GrosimeLinii = mod.GrosimeLinii > 0 ? mod.GrosimeLinii : ImageLineWidth,
            .NrLaUmpluturi = ImageGlassNumber,
            .NrLaLaturi = ImageSideNumber || (ImageSideNumberIfPosNotClear && !pozitie.AreSusJosStDrClare()),
            .swAfisToateTipU = ImageShowAllGlassNames,
            .TipDesenCoteBandou = ImageCoteBandou,
            .TipDesenCotaManer = ImageCotaManer};
}

void TfrxNV_ObjImage::DeseneazaPozitia(TVCLCanvasEml& suprafata, TObjComanda& pozitie, int stanga) {
    // Panels are tried first and ignore field 1. A window is drawn only when that field is
    // negative, which includes a locator that lacks it.
    if (auto* panou = dynamic_cast<TNVPanel*>(&pozitie)) {
        panou->DeseneazaPanou(suprafata, {Parametri(pozitie, stanga)});
    } else if (auto* fereastra = dynamic_cast<TNVWindowDoor*>(&pozitie); fereastra && Locator(1) < 0) {
        TParametriDesenFerUsa parametri;
        // Copies the common part alone, so the other members of the window's parameters keep their
        // defaults until the marked opening is set.
        static_cast<TParametriDesen&>(parametri) = Parametri(pozitie, stanga);
        parametri.NrOchiMarcat = Locator(2);
        fereastra->Deseneaza(suprafata, parametri);
    }
}

void TfrxNV_ObjImage::PuneFontulNumarului(TSuprafataRaport& suprafata) const {
    // Used for both measuring and drawing the number, so that the width set aside matches the
    // text.
    suprafata.FKSFont.Assign(Font.ToFont());
    suprafata.FKSFont.SetSize(suprafata.MarimeFont(Font.Size(), DPI()));
}

// With 3 mm between the number and the drawing.
int TfrxNV_ObjImage::PositionNumberWidth(TSuprafataRaport& suprafata, const QString& numar) const {
    PuneFontulNumarului(suprafata);
    // One millimetre is rounded before it is multiplied: at scale 1 it is 3.78, so 4 pixels, and
    // the gap is 12.
    return suprafata.TextWidth(numar) + 3 * frxRound(FScaleX * 96 / 25.4);
}

// Half a millimetre above the object's top.
void TfrxNV_ObjImage::DrawPositionNumber(TSuprafataRaport& suprafata, const QString& numar, int x) const {
    PuneFontulNumarului(suprafata);
    suprafata.FKSBrush.SetStyle(bsClear);
    // At scale 1 the shift is 48 / 25.4 = 1.89, so 2 pixels upwards.
    suprafata.TextOut(x, FY - frxRound(FScaleX * 48 / 25.4), numar);
}

// A red bar along the top edge shows ImageExpandWidth.
void TfrxNV_ObjImage::DrawDesignPlaceholder() {
    TSuprafataRaport suprafata = Suprafata();
    suprafata.DeseneazaSubstitut();
    suprafata.FKSBrush.SetStyle(bsSolid);
    suprafata.FKSBrush.SetColor(clRed);
    // The extra pixel keeps the bar visible when ImageExpandWidth is 0.
    suprafata.FillRect({FX, FY, frxRound(ImageExpandWidth * frxPixelsPerCm * FScaleX) + 1, 1});
}
