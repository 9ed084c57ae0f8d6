// Pictures of windows, glass units and accessories, as files and on a canvas. The model draws itself; here the picture is
// sized and the engine's way of drawing is set for its time.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/Imagini.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "platform/base/TextRules.h"
#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QPainter>
#include <mutex>

namespace {

using TDeseneaza = std::function<void(TVCLCanvasEml&)>;

// Sets font, view and markings for one picture, and puts them back.
class TPentruImagine {
public:
    // The initialisers run in the order of the fields, so FMarcaj is built from FDefinitii, and
    // FVedere is read, before the body changes the font or the view. Settings meant for one
    // picture alone belong after this guard.
    TPentruImagine(TObjComanda& obj, TTipViewSide vedere, double marimeFont, bool pentruDocumente = true)
        : FObj(obj), FContext(*obj.FNVEng->VarDefO()), FDefinitii(*obj.FNVEng->DefRapoarte()), FMarcaj(FDefinitii),
          FVedere(FContext.TipVedereIntExt()) {
        FDefinitii.FontImplicit.Size = RoundSigur(marimeFont);
        FDefinitii.FontImplicit.Style = {};
        FContext.SetTipVedereIntExt(vedere);
        obj.FswSeScriuDocumenteNVTalvik = pentruDocumente;
    }
    TPentruImagine(const TCerereImagineFereastra& cerere, double marimeFont, bool pentruDocumente = true)
        : TPentruImagine(*cerere.Obj, cerere.TipVedereIntExt, marimeFont, pentruDocumente) {
        // An id of -1 in the request reaches the definitions as -2, while an id such as 7 passes
        // unchanged. The delegated constructor has finished by now, so FMarcaj was built before
        // the marking is set.
        FDefinitii.MARCARE_IDUnicProfil = cerere.IDUnicProfil == -1 ? -2 : cerere.IDUnicProfil;
        FDefinitii.CULOARE_IDUnicProfil = clLime;
    }
    // The body runs before the fields are destroyed, so the view is put back while FMarcaj still
    // exists. The flag becomes false whatever it was before, so an inner guard on the same object
    // would end it for an outer one too; the methods here hold one guard at a time.
    ~TPentruImagine() {
        FObj.FswSeScriuDocumenteNVTalvik = false;
        FContext.SetTipVedereIntExt(FVedere);
    }

private:
    TObjComanda& FObj;
    TVariabile_DefOchiuri& FContext;
    TDefinitiiRapoarte& FDefinitii;
    TMarcajDesen FMarcaj;
    TTipViewSide FVedere;
};

// The largest scale at which so many mm of the model, and so many mm of paper beside them, fit into the pixels.
double ScaraCareIncape(QSizeF pixeli, int dpi, TDimensiuniOchi model, QSizeF hartie) {
    // A model without width or height would lead to a division by zero below, so it gets a fixed
    // scale.
    if (model.Width <= 0 || model.Height <= 0) return 0.1;
    // Pixels become mm at 25.4 mm to the inch, and the paper needed beside the model goes off
    // after that. At 96 dpi, 960 x 960 pixels are 254 x 254 mm; less 14 mm each way leaves 240, so
    // a model of 1200 x 2400 gets min(0.2, 0.1) = 0.1.
    const QSizeF loc = pixeli * 25.4 / dpi - hartie;
    return std::min(loc.width() / model.Width, loc.height() / model.Height);
}

// A value of -1 leaves the choice to the settings; any other is returned as it is. Without a
// database or settings the answer is 1, and the order of the tests keeps a null SetariNV() from
// being dereferenced.
int FeronerieDinSet(TNVEngine& motor, int ceruta = -1) {
    if (ceruta != -1) return ceruta;
    return !motor.BazaDateDisponibila() || !motor.SetariNV() ||
           motor.SetariNV()->SetariDiverse_cbxDeseneazaFeroDinSetPeEcran;
}

// Obj must not be null. The picture methods create TPentruImagine before they get here, so the
// dimensions are measured under the same font and view in which they are drawn.
TParametriDesen Parametri(const TCerereImagineFereastra& cerere) {
    TObjComanda& obj = *cerere.Obj;
    TVCLCanvasEml masura(*obj.FNVEng->VarNV()->FKSGraphicsGlobal, cerere.DPI); // the figures need room too
    const bool cuCote = AreCote(cerere.DeseneazaCote);
    // Without dimensions one more pixel is given up: a Width of 400 with a Border of 5 leaves 400
    // - 11 = 389 pixels, with dimensions 390. The room for the dimensions themselves goes to
    // ScaraCareIncape separately, in mm of paper.
    const int margini = 2 * cerere.Border + (cuCote ? 0 : 1);
    return {.DPI = double(cerere.DPI),
            .DepX = double(cerere.Border),
            .DepY = double(cerere.Border),
            .Scara =
                ScaraCareIncape(QSizeF(cerere.Width - margini, cerere.Height - margini), cerere.DPI,
                                {obj.TotalWidth(), obj.TotalHeight()},
                                cuCote ? QSizeF(obj.CoteWidthMM(&masura), obj.CoteHeightMM(&masura)) : QSizeF(0, 0)),
            .Selectie = cerere.DeseneazaSelectie,
            .DeseneazaCote = cerere.DeseneazaCote,
            .Color = cerere.DeseneazaColor,
            .DesenFeronerieDinSet = FeronerieDinSet(*obj.FNVEng, cerere.ImageHardwareType),
            .GrosimeLinii = 0.001,
            .NrLaUmpluturi = cerere.NrLaUmpluturi,
            .TipDesenCoteBandou = cerere.TipDesenCoteBandou,
            .TipDesenCotaManer = cerere.TipDesenCotaManer};
}

// For print: black on white, with all dimensions and the numbers of the fillings.
TParametriDesen ParametriDeTipar(TCerereImagineFereastra cerere) {
    // The request is a copy, so the caller's stays as it was. The changes must precede Parametri,
    // because border and dimensions enter into the scale.
    cerere.Border = 0, cerere.ImageHardwareType = -1;
    cerere.DeseneazaCote = TTipDesenCoteFU::Complet;
    cerere.DeseneazaColor = cerere.DeseneazaSelectie = false;
    cerere.NrLaUmpluturi = true;
    return Parametri(cerere);
}

// The real type of the object decides the call. One that is neither a panel nor a window leaves
// the surface as it was.
void Deseneaza(TObjComanda& obj, TVCLCanvasEml& suprafata, const TParametriDesen& p) {
    if (auto* panou = dynamic_cast<TPanou*>(&obj))
        panou->DeseneazaPanou(suprafata, {p, false, p.Selectie});
    else if (auto* fereastra = dynamic_cast<TFereastraUsa*>(&obj))
        fereastra->Deseneaza(suprafata, {p, false, -1, nullptr, {}});
}

QImage Bitmap(TKSGraphicsGlobal& grafica, int dpi, int latime, int inaltime, const TDeseneaza& deseneaza) {
    // A QImage with a side of zero is null and cannot be painted on, hence at least one pixel each
    // way. Its memory starts uninitialised, so it is filled before anything is drawn.
    QImage imagine(std::max(latime, 1), std::max(inaltime, 1), QImage::Format_RGB32);
    imagine.fill(Qt::white);
    TVCLCanvasEml suprafata(grafica, imagine, dpi);
    deseneaza(suprafata);
    suprafata.WriteToCanvas();
    return imagine;
}

QByteArray Metafisier(TKSGraphicsGlobal& grafica, int dpi, int latime, int inaltime, const TDeseneaza& deseneaza) {
    EmfPaintDevice emf(latime, inaltime, dpi);
    {
        // The block ends the painter before the bytes are taken, since a metafile is complete only
        // when painting has ended. The surface is declared after the painter it draws with, so it
        // is destroyed first.
        QPainter painter(&emf);
        TVCLCanvasEml suprafata(grafica, painter, {0, 0, latime, inaltime}, dpi);
        deseneaza(suprafata);
    }
    return emf.Data();
}

QByteArray Fisier(const QImage& imagine, const QString& extensie) {
    QBuffer iesire;
    iesire.open(QIODevice::WriteOnly);
    SalveazaImagine(imagine, iesire, extensie);
    return iesire.data();
}

// One bit for a pixel, set for all but black; each byte is written as a run of one.
QByteArray FisierPCX(const QImage& imagine) {
    // One byte more than the whole eights: 10 pixels take 2 bytes, 16 take 3. The same number goes
    // into the header and drives the loop over each row, so the two must stay equal.
    const int peLinie = imagine.width() / 8 + 1;
    QByteArray fisier(128, 0);
    // Writes 16 bits with the low byte first: 300 becomes 44 and then 1.
    const auto cuvant = [&](int loc, int valoare) {
        fisier[loc] = char(valoare), fisier[loc + 1] = char(valoare >> 8);
    };
    fisier.replace(0, 4, "\x0A\x05\x01\x01");
    // The limits are the last column and row counted from 0, so a picture 100 pixels wide stores
    // 99.
    cuvant(8, imagine.width() - 1), cuvant(10, imagine.height() - 1), cuvant(12, 72);
    fisier[65] = 1;
    cuvant(66, peLinie), cuvant(68, 1);
    for (int y = 0; y < imagine.height(); ++y)
        for (int inceput = 0; inceput < peLinie * 8; inceput += 8) {
            // The byte starts all white and the inner loop stops at the width, so bits beyond the
            // picture's edge stay white.
            int octet = 255;
            // A grey below 128 counts as black and clears its bit, the leftmost pixel being the
            // highest bit. At x = 10 the mask is 128 >> 2 = 32, and 255 becomes 223.
            for (int x = inceput; x < std::min(inceput + 8, imagine.width()); ++x)
                if (qGray(imagine.pixel(x, y)) < 128) octet &= ~(128 >> x % 8);
            // PCX reads a byte with both top bits set as a run length. 193 is that mark with a
            // count of one; without it a white byte of 255 would itself be taken for a length.
            fisier.append(char(193)).append(char(octet));
        }
    return fisier;
}

double DeseneazaTermopanul(TVCLCanvasEml& suprafata, TTipDesenTermopan tip, TOchi& ochi, int dpi, int border,
                           QSize marime, double marimeFont) {
    // The border is taken off in pixels, the room for the dimensions in mm. An image of 400 x 300
    // with a border of 10 leaves 380 x 280 pixels to be converted.
    const double scara = ScaraCareIncape(marime - 2 * QSize(border, border), dpi, ochi.DeterminaDimensiuniCotaGeam(),
                                         {ochi.GlassWidthCote(), ochi.GlassHeightCote()});
    TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    // The unit is drawn from the inside whatever view the engine is in; the guard gives the former
    // view back on return.
    const TPentruImagine stare(fereastra, wsFromInside, marimeFont);
    if (tip == tdtForma)
        fereastra.DeseneazaFormaNeregUmpl(suprafata, dpi, border, border, scara, 0.001, true, ochi.NrUmplutura());
    else
        fereastra.DeseneazaSprosuriUmpl(suprafata, dpi, border, border, scara, 0.001, ochi.NrUmplutura(), true);
    return scara;
}

// The catalogue's picture of an accessory that no script draws; empty when it has none.
std::optional<QByteArray> ImagineDinCatalog(TNVEngine& motor, const TAccesoriu& accesoriu) {
    // No value and an empty value differ: no value tells the caller to run the drawing script,
    // while empty bytes are a final answer for an accessory without a picture.
    if (SameName(accesoriu.UM, u"script")) return {};
    const TFolderCache* cache = motor.VarNV()->FccDateCache.get();
    const QString cale = u"Images\\"_s + accesoriu.DbImageAcc;
    return cache && NumeImagineValid(accesoriu.DbImageAcc) && cache->FileExists2(cale) ? cache->OpenFile(cale)
                                                                                       : QByteArray();
}

} // namespace

// The system writes its metafiles itself, in exactly the size asked for.
int TFunctiiNV::CorectieDimEMF(int dim) const { return dim; }

// ---- Windows and panels ----

TImagineFereastra TFunctiiNV::CreazaImagineFereastra(TCerereImagineFereastra& cerere, const QString& extensie,
                                                     bool pentruDocumente, TColor fundal) {
    if (!cerere.Obj) return {};
    const double latime = cerere.Obj->TotalWidth(), inaltime = cerere.Obj->TotalHeight(), margini = 2 * cerere.Border;
    const double proportie = latime > 0 && inaltime > 0 ? latime / inaltime : 1; // an empty panel has no size
    // A size of 0 is worked out from the other by the object's proportions, with the border kept
    // out of the ratio. A window of 1200 x 1500 with a Height of 520 and a Border of 10 gives (520
    // - 20) * 0.8 + 20 = 420. The result is written into the request, where the caller can read it
    // and Parametri needs it.
    if (cerere.Width == 0) cerere.Width = int(RotunjesteInSus((cerere.Height - margini) * proportie + margini));
    if (cerere.Height == 0) cerere.Height = int(RotunjesteInSus((cerere.Width - margini) / proportie + margini));

    // The font grows with the resolution, 12 at 96 dpi and 24 at 192, so text keeps its proportion
    // to the pixels.
    const TPentruImagine stare(cerere, cerere.DPI / 96.0 * 12, pentruDocumente);
    TVCLCanvasEml suprafata(*KSGraphicsGlobal(), QSize(cerere.Width, cerere.Height), cerere.DPI, ldtImage32);
    TParametriDesen p = Parametri(cerere);
    // Overrides the request's ImageHardwareType, which Parametri has just applied, with the choice
    // from the settings.
    p.DesenFeronerieDinSet = FeronerieDinSet(*FNVEng);
    // Clearing has to come before the drawing, which it would otherwise wipe out.
    if (fundal != clWhite) suprafata.ClearBackground(fundal);
    Deseneaza(*cerere.Obj, suprafata, p);
    return {Fisier(suprafata.Imagine(), extensie), p.Scara};
}

// Obj is used without a test, so it must be set; the PNG and JPG methods check it first. The guard
// lives until the return and so covers the drawing done inside Bitmap.
double TFunctiiNV::CreazaImagineFereastraBMP(const TCerereImagineFereastra& cerere, QImage& bitmap) {
    const TPentruImagine stare(cerere, cerere.DPI / 96.0 * 12);
    const TParametriDesen p = Parametri(cerere);
    bitmap = Bitmap(*KSGraphicsGlobal(), cerere.DPI, cerere.Width, cerere.Height,
                    [&](TVCLCanvasEml& suprafata) { Deseneaza(*cerere.Obj, suprafata, p); });
    return p.Scara;
}

TImagineFereastra TFunctiiNV::CreazaImagineFereastraPNG(const TCerereImagineFereastra& cerere) {
    static std::timed_mutex oImagine;
    // Only one PNG is drawn at a time in the whole process, since TPentruImagine changes state
    // that the engine shares between pictures. A call that gets no turn within ten minutes returns
    // an empty picture. The lock covers this method only.
    const std::unique_lock lacat(oImagine, std::chrono::system_clock::now() + std::chrono::minutes(10));
    if (!lacat || !cerere.Obj) return {};
    TCerereImagineFereastra dupaSetari = cerere;
    // The copy keeps the caller's request unchanged; -1 hands the hardware choice to the settings.
    dupaSetari.ImageHardwareType = -1;
    QImage bitmap;
    const double scara = CreazaImagineFereastraBMP(dupaSetari, bitmap);
    return {Fisier(cerere.Transparent ? AlbTransparent(bitmap) : bitmap, u"png"_s), scara};
}

TImagineFereastra TFunctiiNV::CreazaImagineFereastraJPG(const TCerereImagineFereastra& cerere) {
    if (!cerere.Obj) return {};
    QImage bitmap;
    // The request's own hardware type is kept here, unlike for PNG. Transparent is not looked at,
    // as JPEG has no alpha channel.
    const double scara = CreazaImagineFereastraBMP(cerere, bitmap);
    return {Fisier(bitmap, u"jpg"_s), scara};
}

TImagineFereastra TFunctiiNV::CreazaImagineFereastraEMF(const TCerereImagineFereastra& cerere) {
    if (!cerere.Obj) return {};
    // The font stays at 12 whatever the DPI, unlike in the bitmaps. The marked unit is set after
    // the guard, so FMarcaj was built before that change.
    const TPentruImagine stare(cerere, 12);
    FNVEng->DefRapoarte()->MARCARE_NrTermopan = cerere.NrTermopanMarcat;
    const TParametriDesen p = ParametriDeTipar(cerere);
    return {Metafisier(*KSGraphicsGlobal(), cerere.DPI, cerere.Width, cerere.Height,
                       [&](TVCLCanvasEml& suprafata) { Deseneaza(*cerere.Obj, suprafata, p); }),
            p.Scara};
}

QByteArray TFunctiiNV::CreazaImagineFereastraPCX(const TCerereImagineFereastra& cerere) {
    if (!cerere.Obj) return {};
    // The file holds one bit per pixel, so text is larger and bold and the marking is black. The
    // colour has to follow the guard, whose constructor sets clLime.
    const TPentruImagine stare(cerere, 18, false);
    FNVEng->DefRapoarte()->FontImplicit.Style = {fsBold};
    FNVEng->DefRapoarte()->CULOARE_IDUnicProfil = clBlack;
    TParametriDesen p = ParametriDeTipar(cerere);
    // These go on top of the print parameters: 0 replaces the hardware choice taken from the
    // settings, and the lines are twice as thick as the usual 0.001.
    p.Feronerie = false, p.DesenFeronerieDinSet = 0, p.GrosimeLinii = 0.002;
    return FisierPCX(Bitmap(*KSGraphicsGlobal(), cerere.DPI, cerere.Width, cerere.Height,
                            [&](TVCLCanvasEml& suprafata) { Deseneaza(*cerere.Obj, suprafata, p); }));
}

// ---- Glass units ----

double TFunctiiNV::CreazaImagineTermopanBMP(TTipDesenTermopan tip, TOchi& ochi, int dpi, int border, int width,
                                            int height, QImage& bitmap) {
    // Bitmap calls the function before it returns, so the scale captured by reference is set by
    // the time it is handed back.
    double scara = 0;
    bitmap = Bitmap(*KSGraphicsGlobal(), dpi, width, height, [&](TVCLCanvasEml& suprafata) {
        scara = DeseneazaTermopanul(suprafata, tip, ochi, dpi, border, {width, height}, dpi / 96.0 * 12);
    });
    return scara;
}

TImagineFereastra TFunctiiNV::CreazaImagineTermopanPNG(TTipDesenTermopan tip, TOchi& ochi, int dpi, int border,
                                                       int width, int height) {
    QImage bitmap;
    const double scara = CreazaImagineTermopanBMP(tip, ochi, dpi, border, width, height, bitmap);
    return {Fisier(bitmap, u"png"_s), scara};
}

TImagineFereastra TFunctiiNV::CreazaImagineTermopanEMF(TTipDesenTermopan tip, TOchi& ochi, int dpi, int width,
                                                       int height) {
    TImagineFereastra imagine;
    imagine.Date = Metafisier(*KSGraphicsGlobal(), dpi, width, height, [&](TVCLCanvasEml& suprafata) {
        // With no border the unit may use the whole metafile, less the room for its dimensions.
        // Scara is filled in while Metafisier runs.
        imagine.Scara = DeseneazaTermopanul(suprafata, tip, ochi, dpi, 0, {width, height}, 12);
    });
    return imagine;
}

// ---- Accessories ----

void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, double scara, TVCLCanvasEml& canvas) {
    const TAccesoriu& accesoriu = cerere.Acc->FAccesorii.at(std::size_t(cerere.IndexAcc));
    // The size comes from what an earlier run left in the cache, since no script is run here to
    // fill it. Every kind of script other than Desen uses CacheDesenVExt.
    const TAccScriptCache& desen =
        cerere.TipScript == TTipScriptAcc::Desen ? accesoriu.CacheDesen : accesoriu.CacheDesenVExt;
    // Dividing by the scale of the cached run gives the size at scale 1. A width of 200 drawn at
    // 0.5 is 400, and at a wanted scale of 0.25 it becomes 100.
    const double latime = desen.OutMaxDrawW / desen.OutScale * scara,
                 inaltime = desen.OutMaxDrawH / desen.OutScale * scara;
    // An infinite or undefined quotient fails this test as well, and then nothing is drawn.
    if (latime < 100000 && inaltime < 100000)
        CreazaImagineAccesoriuCanvas(cerere, TruncDupaRotunjire(latime), TruncDupaRotunjire(inaltime), canvas, false);
}

void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, int width, int height,
                                              TVCLCanvasEml& canvas, bool incadreazaDesenul) {
    // The canvas stays untouched when the database is missing, the accessory is not in the
    // catalogue or its unit is not script. The unit is read only after FindKey succeeds, because
    // the fields, the script's included, come from the row it moves to.
    if (!FNVEng->BazaDateDisponibila()) return;
    TDataSet& articol = TabConsDeb().cdsAccesorii;
    if (!articol.FindKey({cerere.Acc->FAccesorii.at(std::size_t(cerere.IndexAcc)).Denumire}) ||
        !SameName(ValoareCampText(articol, u"UM"_s), u"script"))
        return;
    CreazaImagineAccesoriuCanvas(cerere,
                                 {ValoareCampText(articol, u"ScriptDesen"_s),
                                  ValoareCampText(articol, u"ScriptCommonUnit"_s),
                                  articol.FieldByName(u"DataModifScript"_s).AsDateTime()},
                                 width, height, &canvas, incadreazaDesenul);
}

void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc& cerere, const TScriptDesenAcc& script, int width,
                                              int height, TVCLCanvasEml* canvas, bool incadreazaDesenul) {
    TScriptAccesorii gazda(*FNVEng);
    gazda.FIncadreazaDesenul = incadreazaDesenul;
    // The script's area loses the border on both sides: a width of 200 with a Border of 5 leaves
    // 190.
    gazda.InitDrawing(canvas, RoundSigur(cerere.DepX), RoundSigur(cerere.DepY), cerere.Border,
                      width - 2 * cerere.Border, height - 2 * cerere.Border);
    const TRezultatScriptAcc rezultat = gazda.Execute({.TipScript = cerere.TipScript,
                                                       .TipFiltru = cerere.TipFiltru,
                                                       .Accesorii = cerere.Acc,
                                                       .IndexAcc = cerere.IndexAcc,
                                                       .ScriptBaza = script.ScriptDesen,
                                                       .ScriptCommonUnit = script.ScriptCommonUnit,
                                                       .DataModifScript = script.DataModifScript});
    // The drawing is closed before the result is looked at, so a run that reports an error is
    // closed too.
    gazda.CloseDrawing();
    ArataEroareaDesenului(*FNVEng, rezultat);
}

QByteArray TFunctiiNV::CreazaImagineAccesoriuEMF(TAccesorii& acc, int indexAcc, int dpi, int width, int height) {
    // The test asks whether there is a value, not whether there are bytes, so an accessory without
    // a script ends here even when it has no picture. A catalogue file is returned as stored: dpi,
    // width and height do not affect it, and its format is the file's own.
    if (const auto imagine = ImagineDinCatalog(*FNVEng, acc.GetAccesorii(indexAcc))) return *imagine;
    return Metafisier(*KSGraphicsGlobal(), dpi, width, height, [&](TVCLCanvasEml& suprafata) {
        CreazaImagineAccesoriuCanvas({.Acc = &acc, .IndexAcc = indexAcc, .DPI = dpi, .Border = 5}, width, height,
                                     suprafata, false);
    });
}

QByteArray TFunctiiNV::CreazaImagineAccesoriuPNG(TAccesorii& acc, int indexAcc, int dpi, int width, int height) {
    if (const auto imagine = ImagineDinCatalog(*FNVEng, acc.GetAccesorii(indexAcc))) return *imagine;
    // Only accessories drawn by script get here. The canvas method looks the script up again by
    // name, so one that it does not find gives a plain white picture.
    return Fisier(Bitmap(*KSGraphicsGlobal(), dpi, width, height,
                         [&](TVCLCanvasEml& suprafata) {
                             CreazaImagineAccesoriuCanvas({.Acc = &acc, .IndexAcc = indexAcc, .DPI = dpi, .Border = 5},
                                                          width, height, suprafata, false);
                         }),
                  u"png"_s);
}
