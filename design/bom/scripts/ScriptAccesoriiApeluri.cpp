// The functions with which accessory scripts draw and add articles, their replay from the cache, and the fitting of a
// drawing into its box. The declarations are a contract with the plant's scripts.
#include "design/bom/scripts/ScriptAccesorii.h"

#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/engine/NVEngine.h"
#include "platform/base/Formate.h"
#include "platform/script/Script.h"

#include <QBuffer>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <limits>

// The arguments of a call. Those recorded by older programs may be fewer: what is missing reads as 0 or empty.
struct TScriptAccesorii::TApel {
    // Held by reference, so a call is used only while the list it was made from lives.
    const QVariantList& Params;
    TLocInScript Loc;
    // Scale taken when the call is made: the zoom in force for a run, the fitted one for a replay.
    double Zoom;

    double Real(int i) const { return Params.value(i).toDouble(); }
    // Read as a real number first and then rounded, so a recorded 2.0 serves as well as 2.
    int Intreg(int i) const { return RoundSigur(Real(i)); }
    bool Logic(int i) const { return Params.value(i).toBool(); }
    QString Text(int i) const { return Params.value(i).toString(); }
    // At zoom 0.25 a coordinate of 200 becomes 50. The offset of the box is not in it; the drawing
    // functions add FDepXTotal and FDepYTotal after measuring.
    double Cota(int i) const { return Real(i) * Zoom; } // a coordinate in pixels
};

// One row of the table that serves both paths: Declaratie registers the function with the script
// engine, while Nume finds it again when a recorded call is replayed.
struct TScriptAccesorii::TFunctieAcc {
    QString Nume; // as recorded
    QString Declaratie;
    QVariant (TScriptAccesorii::*Corp)(const TApel&);
    // Limits on the number of arguments, checked by Executa for running and replayed calls alike.
    int MinParam, MaxParam;
};

namespace {

constexpr int Oricate = std::numeric_limits<int>::max();
constexpr size_t MaximApeluri = 1'000'000; // of one run: a script that never ends must not fill the memory

// The keys are upper case, so callers convert the name first. An unknown name gives nothing, and
// the pen or font then keeps its colour.
std::optional<TColor> CuloareCreion(const QString& nume) {
    static const QHash<QString, TColor> culori = {{u"BLACK"_s, clBlack},   {u"WHITE"_s, clWhite},
                                                  {u"RED"_s, clRed},       {u"GREEN"_s, clGreen},
                                                  {u"SILVER"_s, clSilver}, {u"MAROON"_s, clMaroon}};
    return culori.contains(nume) ? std::optional(culori[nume]) : std::nullopt;
}

// Brushes know these names and all those of the pens; pens and fonts do not know these.
std::optional<TColor> CuloarePensula(const QString& nume) {
    static const QHash<QString, TColor> culori = {{u"BLUE"_s, clBlue},           {u"YELLOW"_s, clYellow},
                                                  {u"BRONZ"_s, 0x00327FCD},      {u"CHAMPAGNE"_s, 0x0095FF95},
                                                  {u"ANTHRACITE"_s, 0x00382E26}, {u"GOLD"_s, 0x0000D7FF}};
    return culori.contains(nume) ? std::optional(culori[nume]) : CuloareCreion(nume);
}

// A colour given by its value, else by its name.
std::optional<TColor> Culoare(const QString& text, std::optional<TColor> (*dupaNume)(const QString&)) {
    // Text that is no number, or a negative one, becomes -1 and is looked up as a name. So "255"
    // is the colour value 255, while "-1" finds no name and changes nothing.
    const int valoare = TextInIntreg(text).value_or(-1);
    return valoare >= 0 ? std::optional<TColor>(valoare) : dupaNume(text.toUpper());
}

QString CaleImagine(const QString& fisier) { return u"Images\\"_s + fisier; }

} // namespace

// Built once and kept for the life of the program, which lets the registered functions hold
// references to its rows.
const std::vector<TScriptAccesorii::TFunctieAcc>& TScriptAccesorii::Functii() {
    using T = TScriptAccesorii;
    // Shared by the two cut item functions: %1 is the function's name, %2 the type and default of
    // OptimizationNeeded, the only parameter in which they differ.
    static const QString piesa =
        u"function %1(Code: String; Length: Double; NumberOfPieces: Double = 1; NumberOfCutedPieces: Integer = 0; "
        u"Position: String = ''; Angle1: Double = 90; Angle2: Double = 90;ColourCategory: String = ''; "
        u"Color: String = ''; ColorCode: String = '';OptimizationNeeded: %2;MinOrderQty: Double = 0;"
        u"InWeldedFrame: Boolean = False): Double"_s;
    // The first text of a row is compared with the names in stored caches and in OglindesteCache.
    // If one is renamed, older recordings of it are skipped without a message. The minimum may be
    // lower than the declaration demands, as with the 4 of NV_Polygon, so that short recorded
    // calls still pass.
    static const std::vector<TFunctieAcc> functii = {
        {u"NV_LINE"_s, u"procedure NV_Line(X1, Y1, X2, Y2: Double)"_s, &T::Line, 4, 4},
        {u"NV_POLYGON"_s,
         u"procedure NV_Polygon(X1, Y1, X2, Y2, X3, Y3: Double; X4: Double = 0; Y4: Double = 0; X5: Double = 0; "
         u"Y5: Double = 0; X6: Double = 0; Y6: Double = 0; X7: Double = 0; Y7: Double = 0; X8: Double = 0; "
         u"Y8: Double = 0)"_s,
         &T::Polygon, 4, Oricate},
        {u"NV_CIRCLE"_s, u"procedure NV_Circle(X, Y, R: Double)"_s, &T::Circle, 3, 3},
        {u"NV_RECTANGLE"_s, u"procedure NV_Rectangle(X1, Y1, X2, Y2: Double)"_s, &T::Rectangle, 4, 4},
        {u"NV_BRUSH"_s, u"procedure NV_Brush(Color: String; BitmapFile: String = '')"_s, &T::Brush, 0, 2},
        {u"NV_PEN"_s, u"procedure NV_Pen(Color: String)"_s, &T::Pen, 0, 1},
        {u"NV_TEXTOUT"_s, u"procedure NV_TextOut(X, Y: Double; Text: String)"_s, &T::TextOut, 3, 3},
        {u"NV_FONT"_s, u"procedure NV_Font(Size: Integer; Name, Color, Style: String)"_s, &T::Font, 4, 4},
        {u"NV_DRAWIMAGE"_s,
         u"procedure NV_DrawImage(X1, Y1, X2, Y2: Integer; FileName: String; KeepAspectRatio: Boolean = True)"_s,
         &T::DrawImage, 6, 6},
        {u"NV_SIDE"_s, u"procedure NV_Side(Side: String)"_s, &T::Side, 1, 1},
        {u"NV_ADDCUTITEM"_s, piesa.arg(u"NV_AddCutItem"_s, u"Boolean = False"_s), &T::AddCutItem, 0, Oricate},
        {u"NV_ADDCUTITEM2"_s, piesa.arg(u"NV_AddCutItem2"_s, u"String = ''"_s), &T::AddCutItem, 0, Oricate},
        {u"NV_ADDWELDINGFRAME"_s,
         u"function NV_AddWeldingFrame(Width, Height: Double; ProfileCode: String; ColourCategory: String = ''; "
         u"Color: String = ''; Quantity: Integer = 1)"_s,
         &T::AddWeldingFrame, 0, Oricate},
        {u"NV_ADDITEM"_s,
         u"function NV_AddItem(Code: String; Quantity: Double; ColourCategory: String = ''; Color: String = ''; "
         u"ColorCode: String = ''; X: Word = 0; Y: Word = 0;WeightGram: Integer = 0): Double"_s,
         &T::AddItem, 0, Oricate},
    };
    return functii;
}

void TScriptAccesorii::InregistreazaFunctiile() {
    // The row is captured by reference, which holds because the table is static; a copy in a local
    // variable would not do.
    for (const TFunctieAcc& functie : Functii())
        FScriptEng->AddFunction(functie.Declaratie, [this, &functie](ScriptCall& c) {
            QVariantList params;
            for (int i = 0; i < c.Count(); ++i) params += c[i].ToVariant();
            // The call is recorded before it is executed and whatever face it belongs to, with its
            // arguments still in script units. The replay can therefore choose another face or
            // scale without a new run. Without an accessory there is no cache to fill, and the
            // call is only executed.
            if (FAccesorii) {
                if (FApeluri.size() >= MaximApeluri) c.Caller().Cancel();
                FApeluri.push_back({functie.Nume, params});
            }
            return ScriptValue(Executa(functie, {params, {c.Unit(), c.Position()}, FCacheZoom}));
        });
}

QVariant TScriptAccesorii::Executa(const TFunctieAcc& functie, const TApel& apel) {
    // A wrong number of arguments is passed over quietly: a recorded NV_DrawImage with five
    // arguments draws nothing, and the calls after it still run.
    if (apel.Params.size() < functie.MinParam || apel.Params.size() > functie.MaxParam) return false;
    return (this->*functie.Corp)(apel);
}

// ---- Replaying ----

TMesajeScript TScriptAccesorii::Reia() {
    if (!FAccesorii) return {};
    const TAccScriptCache& cache = Cache();
    // Copied before any call is replayed. They come from the cache, so a script that is not run
    // again still reports the faults of its last run.
    const TMesajeScript mesaje{cache.OutErrorMsg, cache.OutErrorPos, cache.OutErrorUnit, cache.OutWarningMsg};

    if (EsteDesen()) {
        const auto rezonabil = [](float dimensiune) { return dimensiune >= 0.1f && dimensiune <= 1e6f; };
        // A drawing without a usable size would give a senseless scale or a division by zero; only
        // its messages are returned.
        if (!rezonabil(cache.CacheWidth) || !rezonabil(cache.CacheHeight)) return mesaje;
        // With fitting switched on, the zoom set by Masoara or Incadreaza must stay as it is.
        if (!FIncadreazaDesenul) {
            // The input size times OutScale takes precedence over the recorded size. For a box of
            // 200 x 100, an input of 1000 x 2000 and an OutScale of 0.1, the drawing counts as 100
            // x 200 and the zoom is the smaller of 2 and 0.5, so 0.5.
            const bool laScara = cache.InWidth != 0 && cache.InHeight != 0 && cache.OutScale != 0;
            const double latime = laScara ? cache.InWidth * cache.OutScale : cache.CacheWidth;
            const double inaltime = laScara ? cache.InHeight * cache.OutScale : cache.CacheHeight;
            FCacheZoom = float(std::min(FMaxDrawW / latime, FMaxDrawH / inaltime));
        }
    }

    // Keeps Cuprinde from widening the box during a plain replay; the old value returns even when
    // a call throws.
    const QScopedValueRollback reluare(FExecuteCache, true);
    // Calls before the first NV_Side belong to both faces, whatever the last run or replay ended
    // with.
    FFiltruDesenCurent = TTipFiltruInternDesenAcc::Nedefinit;
    const std::vector<TCacheScriptCall> apeluri = cache.OutScriptCache; // call-backs may change the accessory's list
    for (const TCacheScriptCall& apel : apeluri) {
        const auto functie = std::ranges::find(Functii(), apel.MethodName, &TFunctieAcc::Nume);
        // A name that is not in the table is skipped, and the rest of the recording is still
        // replayed.
        if (functie == Functii().end()) continue;
        // NV_Side must run even while the current face is filtered out, or nothing could switch
        // back. Drawing the outside, NV_Side('INT') shuts out the lines after it, and
        // NV_Side('EXT') lets them in again. Articles are filtered in the same way.
        if (functie->Corp == &TScriptAccesorii::Side || FataTrece()) Executa(*functie, {apel.Params, {}, FCacheZoom});
    }
    return mesaje;
}

// Turns the recorded drawing into the view from outside.
void TScriptAccesorii::OglindesteCache() {
    TAccScriptCache& cache = Cache();
    // Works on the cache itself, so a second pass would turn the drawing back.
    for (auto& [nume, params] : cache.OutScriptCache) {
        const bool cutie = nume == u"NV_RECTANGLE"_s || nume == u"NV_DRAWIMAGE"_s;
        // The number of points whose x, at the even places from 0 on, is mirrored. A circle has
        // one, its centre, since the radius stays the same; calls with 0 are left alone.
        const int puncte = nume == u"NV_POLYGON"_s                             ? 8
                           : cutie || nume == u"NV_LINE"_s                     ? 2
                           : nume == u"NV_CIRCLE"_s || nume == u"NV_TEXTOUT"_s ? 1
                                                                               : 0;
        // With a width of 1000, an x of 200 becomes 800.
        for (int i = 0; i < puncte; ++i) params[2 * i] = cache.CacheWidth - params[2 * i].toDouble();
        // Mirroring puts the left edge on the right: 200 to 300 becomes 800 to 700. Swapping
        // restores 700 to 800, without which DrawImage would compute a negative width.
        if (cutie) params.swapItemsAt(0, 2);
    }
}

// ---- Fitting ----

bool TScriptAccesorii::PoateIncadra() const {
    // An empty drawing box leaves nothing to fit into.
    return FIncadreazaDesenul && EsteDesen() && FMaxDrawW > 0 && FMaxDrawH > 0;
}

// Without an accessory no calls are recorded, so the script itself is run to measure the drawing.
// After a failed run the zoom stays 1 and the offsets plain, as Masoara set them.
void TScriptAccesorii::MasoaraFaraAccesoriu(const TCerereScriptAcc& cerere) {
    bool reusit = false;
    Masoara([&] { reusit = Ruleaza(cerere).ErrorMsg.isEmpty(); });
    if (reusit) FZoomIncadrare = Incadreaza();
}

void TScriptAccesorii::IncadreazaCache(bool ambeleFete) {
    // Measuring both faces together gives them one common scale and position; otherwise only the
    // face being drawn counts.
    const QScopedValueRollback fata(FFiltruDesen, ambeleFete ? TTipFiltruInternDesenAcc::Nedefinit : FFiltruDesen);
    Masoara([&] { Reia(); });
    Incadreaza();
}

// Finds the box around a drawing at scale 1, without drawing it.
void TScriptAccesorii::Masoara(const std::function<void()>& deseneaza) {
    // At zoom 1 the box comes out in script units, which Incadreaza needs. These values also
    // remain in force when nothing can be fitted.
    FCacheZoom = 1;
    FDepXTotal = FDepX + FBorder;
    FDepYTotal = FDepY + FBorder;
    // The empty box has its minimum above its maximum, so the first point sets all four sides.
    FCutie = {};

    const QScopedValueRollback masoara(FDoarMasoara, true);
    // Both keep the present size and put it back at the end, whatever happens to it meanwhile.
    const QScopedValueRollback latime(FMaxDrawW), inaltime(FMaxDrawH);
    // NV_Font also works while measuring, because the size of a text depends on it. The font size
    // set at zoom 1 must not stay on the caller's canvas, even after an exception.
    const int font = FKSCanvas ? FKSCanvas->FKSFont.Size() : 0;
    const auto laSfarsit = qScopeGuard([&] {
        if (FKSCanvas) FKSCanvas->FKSFont.SetSize(font);
    });
    deseneaza();
}

// Scales and centres the measured box in the drawing box. Returns the scale, 1 when there is none.
float TScriptAccesorii::Incadreaza() {
    constexpr float Nelimitat = std::numeric_limits<float>::max();
    const float latime = FCutie.MaxX - FCutie.MinX, inaltime = FCutie.MaxY - FCutie.MinY;
    // A side with almost no extent sets no limit: a horizontal line has height 0 and is scaled by
    // its width alone.
    const auto scaraPentru = [](int loc, float dimensiune) {
        return dimensiune >= 0.001f && dimensiune <= 1e6f ? float(loc) / dimensiune : Nelimitat;
    };
    const float scara = std::min(scaraPentru(FMaxDrawW, latime), scaraPentru(FMaxDrawH, inaltime));
    // Nothing measurable was drawn, or the drawing box is empty; zoom and offsets keep their
    // values.
    if (scara <= 0 || scara == Nelimitat) return 1;

    // Half of the free space, less the scaled start of the drawing. For 200 pixels, a scale of 2
    // and a box from 10 to 110, this gives 0 - 20, plus the border. A point at x = 10 is drawn at
    // 20 - 20 + border, exactly on the border.
    const auto margine = [&](int loc, double dimensiune, double minim) {
        return RoundSigur((loc - scara * std::max(dimensiune, 0.0)) / 2 - scara * minim) + FBorder;
    };
    FCacheZoom = scara;
    FDepXTotal = FDepX + margine(FMaxDrawW, latime, FCutie.MinX);
    FDepYTotal = FDepY + margine(FMaxDrawH, inaltime, FCutie.MinY);
    return scara;
}

// ---- Drawing ----

// The calls that come now belong to the face being drawn.
bool TScriptAccesorii::FataTrece() const {
    constexpr auto oricare = TTipFiltruInternDesenAcc::Nedefinit;
    return FFiltruDesen == oricare || FFiltruDesenCurent == oricare || FFiltruDesen == FFiltruDesenCurent;
}

// A DXF canvas counts as none: nothing is drawn on it from here, and texts are not measured.
bool TScriptAccesorii::AreCanvas() const { return FKSCanvas && !FKSCanvas->EsteDXF(); }

bool TScriptAccesorii::SeDeseneaza() const { return !FDoarMasoara && AreCanvas() && FataTrece(); }

// Widens the box around the drawing.
void TScriptAccesorii::Cuprinde(double x, double y) {
    // The face is not asked here, so in a run the calls of both faces widen the box; a measuring
    // replay has already left out the other face.
    if (FExecuteCache && !FDoarMasoara) return;
    FCutie = {std::min(FCutie.MinX, float(x)), std::min(FCutie.MinY, float(y)), std::max(FCutie.MaxX, float(x)),
              std::max(FCutie.MaxY, float(y))};
}

QVariant TScriptAccesorii::Line(const TApel& apel) {
    const QPointF start(apel.Cota(0), apel.Cota(1)), sfarsit(apel.Cota(2), apel.Cota(3));
    // Measured before the offset is added, since Incadreaza works out the offset from this box.
    Cuprinde(start.x(), start.y());
    Cuprinde(sfarsit.x(), sfarsit.y());
    const QPointF origine(FDepXTotal, FDepYTotal);
    if (SeDeseneaza()) FKSCanvas->Line(start + origine, sfarsit + origine);
    return {};
}

QVariant TScriptAccesorii::Polygon(const TApel& apel) {
    TArrayOfTPointF puncte;
    // Takes the arguments in pairs; an odd one at the end is ignored.
    for (int i = 0; i + 1 < apel.Params.size(); i += 2) {
        Cuprinde(apel.Cota(i), apel.Cota(i + 1));
        puncte.push_back({apel.Cota(i) + FDepXTotal, apel.Cota(i + 1) + FDepYTotal});
    }
    if (SeDeseneaza()) FKSCanvas->PolygonF(puncte);
    return {};
}

QVariant TScriptAccesorii::Circle(const TApel& apel) {
    const double x = apel.Cota(0), y = apel.Cota(1), raza = apel.Cota(2);
    // Two opposite corners of the square around the circle are enough for the box.
    Cuprinde(x - raza, y - raza);
    Cuprinde(x + raza, y + raza);
    if (SeDeseneaza())
        FKSCanvas->Ellipse(RoundSigur(x - raza) + FDepXTotal, RoundSigur(y - raza) + FDepYTotal,
                           RoundSigur(x + raza) + FDepXTotal, RoundSigur(y + raza) + FDepYTotal);
    return {};
}

QVariant TScriptAccesorii::Rectangle(const TApel& apel) {
    double x1 = apel.Cota(0), y1 = apel.Cota(1), x2 = apel.Cota(2), y2 = apel.Cota(3);
    Cuprinde(x1, y1);
    Cuprinde(x2, y2);
    // The box is measured before the edges are moved, so the extra pixel does not enter the scale.
    if (!SeDeseneaza()) return {};
    // The canvas leaves out a box's right and bottom edge.
    (x1 > x2 ? x1 : x2) += 1;
    (y1 > y2 ? y1 : y2) += 1;
    // Corners at 10 and 50 are passed as 10 and 51, which puts the far edge at 50. The larger
    // coordinate gets the extra pixel, so the corners may come in either order.
    FKSCanvas->Rectangle(RoundSigur(x1) + FDepXTotal, RoundSigur(y1) + FDepYTotal, RoundSigur(x2) + FDepXTotal,
                         RoundSigur(y2) + FDepYTotal);
    return {};
}

QVariant TScriptAccesorii::Brush(const TApel& apel) {
    if (!SeDeseneaza()) return {};
    static const QHash<QString, TBrushStyle> stiluri = {
        {u"CLEAR"_s, bsClear}, {u"SOLID"_s, bsSolid}, {u"CROSS"_s, bsCross}};
    const QString nume = apel.Text(0).toUpper();
    // Done for each call that draws, so an earlier picture does not stay in the brush when a
    // colour or style follows, or when the new picture is not found.
    FKSCanvas->ResetBrushBitmap();
    if (nume == u"BITMAP"_s) {
        TVariabile_NV& variabile = *FNVEng->VarNV();
        const QString cale = CaleImagine(apel.Text(1));
        // A missing picture is no fault here; the brush just remains without one.
        if (!variabile.FccDateCache || !variabile.FccDateCache->FileExists2(cale)) return {};
        QByteArray continut = variabile.FccDateCache->OpenFile(cale);
        // The buffer reads from the array without copying it, so the array must outlive it.
        QBuffer flux(&continut);
        flux.open(QIODevice::ReadOnly);
        FKSCanvas->SetBrushBitmap(CreateBitmapFromStream(*variabile.FKSGraphicsGlobal, flux), apel.Text(1));
    } else if (stiluri.contains(nume)) {
        FKSCanvas->FKSBrush.SetStyle(stiluri[nume]);
    } else if (const auto culoare = Culoare(nume, CuloarePensula)) {
        FKSCanvas->FKSBrush.SetColor(*culoare);
    }
    return {};
}

QVariant TScriptAccesorii::Pen(const TApel& apel) {
    const auto culoare = Culoare(apel.Text(0), CuloareCreion);
    if (culoare && SeDeseneaza()) FKSCanvas->FKSPen.SetColor(*culoare);
    return {};
}

QVariant TScriptAccesorii::TextOut(const TApel& apel) {
    // The size of a text can only be asked from a canvas; without one the text does not count in
    // the box.
    if (!AreCanvas()) return {};
    const double x = apel.Cota(0), y = apel.Cota(1);
    const QString text = apel.Text(2);
    Cuprinde(x, y);
    Cuprinde(x + FKSCanvas->TextWidth(text), y + FKSCanvas->TextHeight(text));
    if (SeDeseneaza()) FKSCanvas->TextOut(RoundSigur(x) + FDepXTotal, RoundSigur(y) + FDepYTotal, text);
    return {};
}

QVariant TScriptAccesorii::Font(const TApel& apel) {
    // Does not use SeDeseneaza, because the font must also be set while measuring, or TextOut
    // would measure with the wrong one.
    if (!AreCanvas() || !FataTrece()) return {};
    TVCLFontEml& font = FKSCanvas->FKSFont;
    // Size 0 keeps the present size. Others follow the zoom, so that text shrinks with the
    // drawing: 12 at zoom 0.5 becomes 6.
    if (apel.Intreg(0) != 0) font.SetSize(RoundSigur(apel.Cota(0)));
    if (!apel.Text(1).isEmpty()) font.SetName(apel.Text(1));
    // Only names are accepted here, not colour values as for the pen and brush.
    if (const auto culoare = CuloareCreion(apel.Text(2).toUpper())) font.SetColor(*culoare);

    const QString cerut = apel.Text(3).toUpper();
    // An empty text keeps the style, while one without any known word, such as "NORMAL", clears
    // it.
    if (cerut.isEmpty()) return {};
    static const std::pair<QString, TFontStyle> cuvinte[] = {
        {u"BOLD"_s, fsBold}, {u"ITALIC"_s, fsItalic}, {u"UNDERLINE"_s, fsUnderline}, {u"STRIKEOUT"_s, fsStrikeOut}};
    // The words are looked for anywhere in the text, so "Bold, Italic" sets both.
    TSet<TFontStyle> stil;
    for (const auto& [cuvant, membru] : cuvinte)
        if (cerut.contains(cuvant)) stil.Include(membru);
    font.SetStyle(stil);
    return {};
}

QVariant TScriptAccesorii::DrawImage(const TApel& apel) {
    const QPoint colt1(RoundSigur(apel.Cota(0)), RoundSigur(apel.Cota(1)));
    const QPoint colt2(RoundSigur(apel.Cota(2)), RoundSigur(apel.Cota(3)));
    Cuprinde(colt1.x(), colt1.y());
    Cuprinde(colt2.x(), colt2.y());
    if (!SeDeseneaza()) return {};

    const TFolderCache* fisiere = FNVEng->VarNV()->FccDateCache.get();
    // Unlike NV_Brush, this stops the script or the replay.
    if (!fisiere) throw Exception(u"File not found!"_s);
    QByteArray continut = fisiere->OpenFile(CaleImagine(apel.Text(4)));
    // Pictures are drawn only through the painter of a GDI canvas; others leave them out.
    if (FKSCanvas->FLibDrawType != ldtGdi || !FKSCanvas->Painter()) return {};
    QBuffer flux(&continut);
    flux.open(QIODevice::ReadOnly);
    const QRect loc(colt1 + QPoint(FDepXTotal, FDepYTotal), QSize(colt2.x() - colt1.x(), colt2.y() - colt1.y()));
    DeseneazaImagineDinStream(flux, *FKSCanvas->Painter(), loc, apel.Logic(5));
    return {};
}

QVariant TScriptAccesorii::Side(const TApel& apel) {
    using enum TTipFiltruInternDesenAcc;
    const QString fata = apel.Text(0).toUpper();
    // Any other text, the empty one included, makes the following calls belong to both faces.
    FFiltruDesenCurent = fata == u"INT"_s ? Int : fata == u"EXT"_s ? Ext : Nedefinit;
    return {};
}

// ---- Articles ----

QVariant TScriptAccesorii::AddCutItem(const TApel& apel) {
    // While measuring, or when nobody receives the articles, nothing is added and the script gets
    // 1 as the result.
    if (FDoarMasoara || !FAddCutItem) return 1.0;
    // NV_AddCutItem passes a Boolean here and NV_AddCutItem2 a text. Both share this body, and the
    // type of the value tells them apart: True becomes "X", False an empty text, and a text goes
    // on unchanged.
    const bool marcaLogica = apel.Params.value(10).typeId() == QMetaType::Bool;
    const QString optimizare = !marcaLogica ? apel.Text(10) : apel.Logic(10) ? u"X"_s : QString();
    // The values are matched by position, so their order must follow the fields of
    // TPiesaAccScript.
    return FAddCutItem({apel.Loc, apel.Text(0), apel.Real(1), apel.Real(2), apel.Intreg(3), apel.Text(4), apel.Real(5),
                        apel.Real(6), apel.Text(7), apel.Text(8), apel.Text(9), optimizare, apel.Real(11),
                        apel.Logic(12)});
}

QVariant TScriptAccesorii::AddWeldingFrame(const TApel& apel) {
    if (!FDoarMasoara && FAddWeldingFrame)
        FAddWeldingFrame(
            {apel.Loc, apel.Real(0), apel.Real(1), apel.Text(2), apel.Text(3), apel.Text(4), apel.Intreg(5)});
    return {};
}

QVariant TScriptAccesorii::AddItem(const TApel& apel) {
    if (FDoarMasoara || !FAddItem) return 1.0;
    // X counts only when Y was given too; with six arguments both are 0.
    const bool cuDimensiuni = apel.Params.size() >= 7;
    return FAddItem({apel.Loc, apel.Text(0), apel.Real(1), apel.Text(2), apel.Text(3), apel.Text(4),
                     cuDimensiuni ? apel.Intreg(5) : 0, apel.Intreg(6), apel.Intreg(7)});
}
