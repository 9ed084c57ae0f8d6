// Pictures in reports, from the engine's lists, from the data container and from the accessories' drawing scripts.
#include "design/reports/objects/frxNV_Imagini.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/Imagini.h"
#include "containers/FolderCache.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/CustomAccesorii.h"
#include "design/engine/NVEngine.h"

#include <QBuffer>

namespace {

// Paints pictures in two phases. GetData copies what the current data row says into Int_ members,
// and DrawContent later works from those and from the engine's lists. The accessory object
// measures in between: CalcHeight runs the script on a canvas built without a painter and leaves
// Int_swPrint, without which DrawContent paints nothing. An accessory's script and its drawing go
// through the same RunAccessoryScript, so the measured and the painted picture come from one path
// and differ only in canvas and scale.
constexpr double InaltimeEroare = 50; // pixels for the message of a script that fails

// Opens the stream on that file of the data container; it stays empty when there is none.
void Deschide(QBuffer& flux, const TNVEngine& motor, const QString& fisier) {
    const TFolderCache* cache = motor.VarNV()->FccDateCache.get();
    // setData has to come before open, because an open QBuffer ignores it. With no container or no
    // such file the buffer still opens, with no bytes in it.
    if (cache && cache->FileExistsInSubPath(fisier)) flux.setData(cache->OpenFile(fisier));
    flux.open(QIODevice::ReadOnly);
}

} // namespace

// ---- TfrxNV_BMPImage ----

const TfrxClass& TfrxNV_BMPImage::StaticClass() {
    using T = TfrxNV_BMPImage;
    // The Int_ prefix matters: AtributeInterne picks the properties to write out by it, so the
    // index and the engine's number travel together.
    static const TfrxClass row =
        frxClass<T, TfrxView>(u"TfrxNV_BMPImage"_s, {frxProp(u"Int_DataField"_s, &T::Int_DataField),
                                                     frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine)});
    return row;
}

void TfrxNV_BMPImage::GetData() {
    BindEngine();
    // -1 stands for no field or one that is not numeric, and DrawContent takes it as nothing to
    // draw. Zero would not do, as it is the first picture.
    Int_DataField = NumarulCampului(*this).value_or(-1);
}

bool TfrxNV_BMPImage::DrawContent() {
    const std::vector<QImage>& imagini = FDefRapoarte->ListaImaginiBMP;
    // The index comes from data, so both ends are checked: with 3 pictures 0 to 2 are drawn, while
    // -1 and 3 leave the place blank.
    if (Int_DataField < 0 || Int_DataField >= std::ssize(imagini) || imagini[Int_DataField].isNull()) return true;
    const QRect cutie(FX, FY, frxRound(Width * FScaleX), frxRound(Height * FScaleY));
    TSuprafataRaport suprafata = Suprafata();
    // The fill has to come before the picture or it would cover it. Both use the same box, so the
    // picture takes the object's proportions and not its own.
    suprafata.FillRect(cutie);
    suprafata.StretchDraw(cutie, imagini[Int_DataField]);
    return true;
}

// ---- TfrxNV_DbImage ----

const TfrxClass& TfrxNV_DbImage::StaticClass() {
    using T = TfrxNV_DbImage;
    static const TfrxClass row = frxClass<T, TfrxPictureView>(
        u"TfrxNV_DbImage"_s, {frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine)});
    return row;
}

void TfrxNV_DbImage::GetData() {
    // The base class handles the field first. Only a text field is then read as a file name, and
    // that file's bytes are loaded after it.
    TfrxPictureView::GetData();
    const TField* camp = Field();
    if (!camp || !EsteCampText(*camp) || !BindEngine()) return;
    QBuffer flux;
    Deschide(flux, *FNVEng, camp->AsString());
    LoadPictureFromStream(flux);
}

// ---- TfrxNV_AccImage ----

const TfrxClass& TfrxNV_AccImage::StaticClass() {
    using T = TfrxNV_AccImage;
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxNV_AccImage"_s,
        {frxProp(u"MaxDbImageHeight"_s, &T::MaxDbImageHeight), frxProp(u"MaxScriptHeight"_s, &T::MaxScriptHeight),
         frxProp(u"Border"_s, &T::Border), frxProp(u"Int_swPrint"_s, &T::Int_swPrint),
         frxProp(u"Int_AccIndex"_s, &T::Int_AccIndex), frxProp(u"Int_AccScriptImage"_s, &T::Int_AccScriptImage),
         frxProp(u"Int_AccDbImage"_s, &T::Int_AccDbImage),
         frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine),
         frxPropMostenita<T>(u"Int_AdrObiect"_s, &T::Int_AdrObiect)});
    return row;
}

void TfrxNV_AccImage::GetData() {
    const TDataSet* rand = DataSet();
    Int_AccIndex = rand ? ValoareCampInt(*rand, u"ListaAccScriptIndex"_s) : -1;
    Int_AccScriptImage = rand && ValoareCampBool(*rand, u"ListaAccScriptImage"_s);
    Int_AccDbImage = rand ? ValoareCampText(*rand, u"DbImage"_s) : QString();

    // The handle of the previous row is dropped before the early return, so a row without a script
    // remembers nothing.
    TineMinte(nullptr);
    // BindEngine has to come first, since ImageKind reads the list through FDefRapoarte. A result
    // of ikScript also proves that Int_AccIndex is inside the list, which the next line relies on.
    if (!BindEngine() || ImageKind() != ikScript) return;
    TCustomAccesorii& lista = *FDefRapoarte->ListaAccScript[Int_AccIndex].Accesorii;
    // The parent object is remembered when there is one, else the order. RunAccessoryScript later
    // checks through Amintit that it still exists.
    TineMinte(lista.FParinteObj ? static_cast<ScriptVisible*>(lista.FParinteObj) : lista.CustomComanda());
}

TfrxNV_AccImage::TImageKind TfrxNV_AccImage::ImageKind() const {
    // A script wins over a file. With 2 entries in the list, index 2 is refused and the row falls
    // back to its picture file, or to nothing when that name is empty.
    if (Int_AccScriptImage && Int_AccIndex >= 0 && Int_AccIndex < std::ssize(FDefRapoarte->ListaAccScript))
        return ikScript;
    return Int_AccDbImage.isEmpty() ? ikNothing : ikFile;
}

double TfrxNV_AccImage::CalcHeight() {
    if (!BindEngine()) return 0;
    double inaltime = 0;
    if (ImageKind() == ikFile) {
        // The full height is reserved without opening the file, whatever the picture's own size.
        inaltime = MaxDbImageHeight * frxPixelsPerCm;
    } else if (ImageKind() == ikScript) {
        TVCLCanvasEml doarMasoara(*FNVEng->VarNV()->FKSGraphicsGlobal);
        // Scale 1 gives the height in report pixels. The border is added here because the script's
        // result covers the drawing alone.
        inaltime = Border * 2 * frxPixelsPerCm + RunAccessoryScript(doarMasoara, 1);
    }
    Int_swPrint = inaltime > 0;
    return inaltime;
}

bool TfrxNV_AccImage::DrawContent() {
    if (!Int_swPrint) return true;
    if (ImageKind() == ikFile) {
        DrawDbImage();
    } else if (ImageKind() == ikScript) {
        TSuprafataRaport suprafata = Suprafata();
        RunAccessoryScript(suprafata, FScaleX);
    } else {
        // Reached when a height was measured but the kind is now ikNothing, for example when the
        // list has become shorter than the index and there is no file name.
        Suprafata().DeseneazaLipsa();
    }
    return true;
}

// As large as the border allows, undistorted, at the top left.
void TfrxNV_AccImage::DrawDbImage() {
    QBuffer flux;
    Deschide(flux, *FNVEng, Int_AccDbImage);
    QImage imagine;
    if (flux.size() > 0) LoadBitmapFromStream(*FNVEng->VarNV()->FKSGraphicsGlobal, imagine, flux);
    if (imagine.isNull()) return;

    const double margine = FScaleX * Border * frxPixelsPerCm;
    // The smaller ratio wins so that both sides fit: a 400 x 100 picture in a 200 x 100 box
    // without border gets min(0.5, 1) = 0.5 and is drawn 200 x 50.
    const double factor =
        std::min((FX1 - FX - 2 * margine) / imagine.width(), (FY1 - FY - 2 * margine) / imagine.height());
    // Margins that use up the whole box make the factor zero or negative, and nothing is drawn.
    if (factor <= 0) return;
    Suprafata().StretchDraw({double(FX + frxRound(margine)), double(FY + frxRound(margine)),
                             std::trunc(imagine.width() * factor), std::trunc(imagine.height() * factor)},
                            imagine);
}

double TfrxNV_AccImage::RunAccessoryScript(TVCLCanvasEml& suprafata, double scara) {
    // Called for its exception, not its result: it has to stop a changed order before the list is
    // indexed.
    Amintit(Name);
    const TAccCuScript& accesoriu = FDefRapoarte->ListaAccScript[Int_AccIndex];
    const bool dinInterior = accesoriu.Accesorii->ViewFromInside();
    const TTipScriptAcc tip = dinInterior ? TTipScriptAcc::Desen : TTipScriptAcc::DesenVExt;
    // Cuts down to whole pixels, so a size of 5.4 at scale 2 gives 10 and not 11.
    const auto pixeli = [&](double marime) { return frxRound(std::trunc(scara * marime)); };

    TScriptAccesorii gazda(*FNVEng);
    suprafata.FFontScale = float(scara);
    gazda.InitDrawing(&suprafata, FX, FY, pixeli(Border * frxPixelsPerCm), pixeli(Width - Border * 2 * frxPixelsPerCm),
                      pixeli((MaxScriptHeight - 2 * Border) * frxPixelsPerCm));
    const TRezultatScriptAcc rezultat =
        gazda.Execute({.TipScript = tip,
                       .TipFiltru = dinInterior ? TTipFiltruDesenAcc::ExtInt : TTipFiltruDesenAcc::IntExt,
                       .Accesorii = accesoriu.Accesorii,
                       .IndexAcc = accesoriu.IndexAcc,
                       .ScriptBaza = accesoriu.ScriptDesen,
                       .ScriptCommonUnit = accesoriu.ScriptCommonUnit,
                       .DataModifScript = accesoriu.DataModifScript});
    gazda.CloseDrawing();
    if (ArataEroareaDesenului(*FNVEng, rezultat)) return InaltimeEroare;
    // The height is read from the cache of the same script type that was run, and rounded up so
    // that a part of a pixel still gets room: 80.2 becomes 81.
    return std::ceil(accesoriu.Accesorii->PAccesoriu(accesoriu.IndexAcc)->Cache(tip).CacheHeight * gazda.CacheZoom());
}
