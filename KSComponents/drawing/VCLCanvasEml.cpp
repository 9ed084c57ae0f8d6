// The canvas itself: its targets, its texts, its pictures. Lines and shapes are in VCLCanvasEmlForme.cpp.
#include "KSComponents/drawing/VCLCanvasEml.h"

#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/VCLCanvasEmlTinta.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/graphics/ColorQt.h"
#include "platform/graphics/Imagini.h"

#include <QFileInfo>
#include <QPaintEngine>
#include <QSaveFile>
#include <cmath>

// Binds a canvas to its target and puts texts, pictures and brush pictures on it. The constructors
// go through the private one, which settles resolutions and draw type; the target itself lives in
// a TTinta that a canvas shares with its layers. The text methods flatten, measure and align, then
// leave the drawing to ScrieText, which writes to the DXF drawing or paints. WriteToCanvas ends
// the work for canvas and layers alike, because it clears the painter they share.
std::atomic<TLibDrawType> TVCLCanvasEml::FLibDrawTypeDefault = ldtGdi;

// Targets

void TVCLCanvasEml::TTinta::Ia(QPainter& painter) {
    // Painter is set only from an active painter, so a non-null one can be drawn on. The save()
    // below is paired with the restore() in DaInapoi.
    if (!painter.isActive()) return;
    Painter = &painter;
    auto tip = painter.paintEngine()->type();
    Raster = tip == QPaintEngine::Raster;
    Inverseaza = Raster || tip == QPaintEngine::User;
    painter.save();
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

// QPainter cannot paint on indexed pictures, so the caller's own QImage is replaced by a 32-bit
// one. That has to happen before the painter opens on it.
void TVCLCanvasEml::TTinta::IaImaginea(QImage& imagine) {
    if (imagine.isNull()) return;
    if (imagine.format() == QImage::Format_Indexed8) imagine = imagine.convertToFormat(QImage::Format_ARGB32);
    PainterPropriu = std::make_unique<QPainter>(&imagine);
    Imagine = imagine.rect();
    Ia(*PainterPropriu);
}

// Restores before dropping the painter, since Painter may point at PainterPropriu. The null
// pointer makes a second call harmless and stops the layers that share this target.
void TVCLCanvasEml::TTinta::DaInapoi() {
    if (Painter && Painter->isActive()) Painter->restore();
    Painter = nullptr;
    PainterPropriu.reset();
}

// Without a DPI the drawing takes the resolution of its fonts. With 300 given on a 96 dpi target,
// FCanvasDPI is 300 while FRezolutieFont stays 96.
TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, std::shared_ptr<TTinta> tinta, int rezolutie, int DPI,
                             TLibDrawType lib)
    : FCanvasDPI(DPI > 0 ? DPI : rezolutie), FLibDrawType(lib == ldtDefault ? FLibDrawTypeDefault.load() : lib), FG(G),
      FTinta(std::move(tinta)), FRezolutieFont(rezolutie) {
    // The process-wide default may itself have been set to ldtDefault; this keeps FLibDrawType a
    // real kind.
    if (FLibDrawType == ldtDefault) FLibDrawType = ldtGdi;
}

static int RezolutiaPainterului(const QPainter& painter) {
    int DPI = painter.device() ? painter.device()->logicalDpiY() : 0;
    return DPI > 0 ? DPI : 96;
}

TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, QPainter& painter, const QRect& rect, int DPI, TLibDrawType lib)
    : TVCLCanvasEml(G, std::make_shared<TTinta>(), RezolutiaPainterului(painter), DPI, lib) {
    FTinta->Ia(painter);
    FRect = rect;
}

TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, QImage& imagine, int DPI, TLibDrawType lib)
    : TVCLCanvasEml(G, std::make_shared<TTinta>(), 96, DPI, lib) {
    FTinta->IaImaginea(imagine);
    FRect = imagine.rect();
}

// The picture belongs to the shared target, so a layer that outlives this canvas still finds it.
// An invalid size gives a null picture and no painter, which leaves a canvas that only measures.
TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, QSize dimensiune, int DPI, TLibDrawType lib)
    : TVCLCanvasEml(G, std::make_shared<TTinta>(), 96, DPI, lib) {
    FTinta->ImagineProprie = QImage(dimensiune, QImage::Format_ARGB32_Premultiplied);
    FTinta->ImagineProprie.fill(Qt::white);
    FTinta->IaImaginea(FTinta->ImagineProprie);
    FRect = FTinta->Imagine;
}

TVCLCanvasEml::TVCLCanvasEml(TKSGraphicsGlobal& G, int DPI)
    : TVCLCanvasEml(G, std::make_shared<TTinta>(), 96, DPI, ldtDefault) {}

// The draw type passed on is already settled, so a later change of FLibDrawTypeDefault does not
// part a layer from its base. Scale, rectangle and background are copies: later changes on either
// side stay there.
TVCLCanvasEml::TVCLCanvasEml(TVCLCanvasEml& baza)
    : TVCLCanvasEml(baza.FG, baza.FTinta, baza.FRezolutieFont, baza.FCanvasDPI, baza.FLibDrawType) {
    FFontScale = baza.FFontScale;
    FRect = baza.FRect;
    FCuloareFundal = baza.FCuloareFundal;
    FStrat = true;
}

TVCLCanvasEml::~TVCLCanvasEml() { WriteToCanvas(); }

void TVCLCanvasEml::WriteToCanvas() {
    if (!FStrat) FTinta->DaInapoi();
}

bool TVCLCanvasEml::EsteDXF() const { return FTinta->DXF != nullptr; }
bool TVCLCanvasEml::PoateDesena() const { return FTinta->Painter; }
QPainter* TVCLCanvasEml::Painter() const { return FTinta->Painter; }

// Only the pairs DXF canvas with "dxf" and own picture with another extension can be saved. A
// canvas on the caller's painter or picture raises whatever the extension, as ImagineProprie is
// null there.
void TVCLCanvasEml::SaveToStream(QIODevice& iesire, const QString& extensie) {
    bool dxf = extensie.endsWith(u"dxf", Qt::CaseInsensitive);
    if (EsteDXF() && dxf)
        FTinta->DXF->Salveaza(iesire);
    else if (!FTinta->ImagineProprie.isNull() && !dxf)
        SalveazaImagine(FTinta->ImagineProprie, iesire, extensie);
    else
        throw Exception(u"This drawing cannot be saved as \"%1\"."_s.arg(extensie));
}

void TVCLCanvasEml::SaveToFile(const QString& fisier) {
    QSaveFile iesire(CalePeDisc(fisier)); // a failed write leaves the former file
    if (!iesire.open(QIODevice::WriteOnly)) throw Exception(fisier + u": "_s + iesire.errorString());
    // If this raises, the QSaveFile goes away without commit() and the former file stays. Write
    // errors that went unnoticed here surface in commit().
    SaveToStream(iesire, QFileInfo(fisier).suffix());
    if (!iesire.commit()) throw Exception(fisier + u": "_s + iesire.errorString());
}

QImage TVCLCanvasEml::Imagine() const { return FTinta->ImagineProprie.copy(); } // the painter writes into the original

// The colour is remembered even without a painter. On a picture the whole picture is filled and
// FRect plays no part.
void TVCLCanvasEml::ClearBackground(TColor culoare) {
    FCuloareFundal = culoare;
    if (!FTinta->Painter) return;
    QPainter& p = *FTinta->Painter;
    // Source replaces the pixels, so a translucent colour does not mix with what was there. The
    // mode must go back afterwards, because later drawing counts on SourceOver.
    if (!FTinta->Imagine.isNull()) p.setCompositionMode(QPainter::CompositionMode_Source);
    p.fillRect(FTinta->Imagine.isNull() ? FRect : FTinta->Imagine, QColorDinTColor(culoare));
    p.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

// Sizes and texts

void TVCLCanvasEml::SetCanvasDPI(int DPI) {
    if (DPI > 0) FCanvasDPI = FRezolutieFont = DPI;
}

double TVCLCanvasEml::FontSizeMul(double size) const { return FCanvasDPI <= 96 ? size * FFontScale : size; }

// The pair "\r\n" goes first, so that it becomes one blank and not two. Measuring and drawing both
// use this form, which keeps widths and boxes in step.
static QString PeUnRand(QString text) {
    if (text.contains(u'\n') || text.contains(u'\r'))
        text.replace(u"\r\n"_s, u" "_s).replace(u'\n', u' ').replace(u'\r', u' ');
    return text;
}

int TVCLCanvasEml::TextWidth(const QString& text) const {
    return FG.TextSize(FKSFont.Font(), FRezolutieFont, PeUnRand(text)).width();
}

// Measures an empty text, so the height depends on the font alone.
int TVCLCanvasEml::TextHeight(const QString&) const { return FG.TextSize(FKSFont.Font(), FRezolutieFont, {}).height(); }

// The text with its top left corner at loc; turned, it runs upwards from there. The box behind it is filled first.
void TVCLCanvasEml::ScrieText(const QRect& cutie, const QPoint& loc, const QString& text, bool rotit) {
    int ascent = FG.Ascent(FKSFont.Font(), FRezolutieFont);
    if (EsteDXF()) {
        // loc is the top left corner but the text hangs on its baseline, one ascent further down.
        // Turned, the letters' tops face left, so the baseline lies one ascent to the right.
        QPointF baza = rotit ? QPointF(loc.x() + ascent, loc.y()) : QPointF(loc.x(), loc.y() + ascent);
        // Points to pixels: size 10 at 96 dpi gives an em of 13.33 pixels.
        FTinta->DXF->Text(*this, baza, double(FKSFont.Size()) * FRezolutieFont / 72, rotit ? 90 : 0, text);
        return;
    }
    if (!FTinta->Painter) return;
    QPainter& p = *FTinta->Painter;
    // The box takes the brush's plain colour, even while a picture brush is set.
    if (FKSBrush.Style() == bsSolid)
        p.fillRect(cutie, QColorDinTColor(FKSBrush.Color(), FLibDrawType == ldtImage32 ? FKSBrush.Alpha() : 255));
    p.setFont(FG.Font(FKSFont.Font(), FRezolutieFont));
    p.setPen(QColorDinTColor(FKSFont.Color()));
    if (rotit) {
        QTransform inainte = p.worldTransform();
        p.translate(loc);
        // After this turn the text's x axis runs up the page and its y axis to the right, so the
        // same ascent as below reaches the baseline.
        p.rotate(-90);
        p.drawText(0, ascent, text);
        p.setWorldTransform(inainte);
    } else {
        p.drawText(loc.x(), loc.y() + ascent, text);
    }
}

void TVCLCanvasEml::TextOut(int x, int y, const QString& text) {
    if (!SePoateDesena(QPointF(x, y))) return;
    QString rand = PeUnRand(text);
    QSize s = FG.TextSize(FKSFont.Font(), FRezolutieFont, rand);
    if (FTextAlign == taRight) x -= s.width();
    if (FTextAlign == taCenter) x -= s.width() / 2;
    ScrieText({QPoint(x, y), s}, {x, y}, rand, false);
}

void TVCLCanvasEml::AfiseazaTextRotit90(int x, int y, const QString& text, bool swCoordonateCentru) {
    if (!SePoateDesena(QPointF(x, y))) return;
    QString rand = PeUnRand(text);
    QSize s = FG.TextSize(FKSFont.Font(), FRezolutieFont, rand).transposed();
    // For a text 40 wide and 16 high around (100, 100), the transposed size is 16 by 40. The lower
    // left corner becomes (92, 120) and the box starts at (92, 80).
    if (swCoordonateCentru) x -= s.width() / 2, y += s.height() / 2;
    ScrieText({QPoint(x, y - s.height()), s}, {x, y}, rand, true);
}

void TVCLCanvasEml::CanvasTextRect(const QRect& rect, int x, int y, const QString& text) {
    if (!SePoateDesena(QPointF(x, y))) return;
    QString rand = PeUnRand(text);
    if (FTextAlign == taRight) x -= TextWidth(rand);
    if (FTextAlign == taCenter) x -= TextWidth(rand) / 2;
    if (FTinta->Painter) {
        FTinta->Painter->save();
        // Intersecting keeps a clip the caller has set, and save() and restore() end this one with
        // the text. A DXF canvas has no painter, so there the text is written whole.
        FTinta->Painter->setClipRect(rect, Qt::IntersectClip);
    }
    ScrieText(rect, {x, y}, rand, false);
    if (FTinta->Painter) FTinta->Painter->restore();
}

// Pictures

void TVCLCanvasEml::StretchDraw(const QRectF& destinatie, const QImage& imagine, const QRectF& sursa) {
    if (!FTinta->Painter || !SePoateDesena(destinatie.topLeft()) || !SePoateDesena(destinatie.bottomRight())) return;
    QRectF parte = sursa.isNull() ? QRectF(imagine.rect()) : sursa & QRectF(imagine.rect());
    DeseneazaImagineScalata(*FTinta->Painter, destinatie, imagine, parte);
}

void TVCLCanvasEml::SetBrushBitmap(const QImage& imagine, const QString& nume) {
    // In the form that the painter tiles without converting it for every shape.
    FUltimaImagineBrush = imagine.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    FLastBrushBitmapName = nume;
    SetLastBrushBitmap();
}

// Resetting first means that a null picture leaves no picture, with colour and style as they were.
// The style must be solid, as shapes test for hatches and bsClear before they take the picture.
// The fields are written directly because SetStyle would drop a picture.
void TVCLCanvasEml::SetLastBrushBitmap() {
    ResetBrushBitmap();
    if (FUltimaImagineBrush.isNull()) return;
    FKSBrush.FStyle = bsSolid;
    FKSBrush.FImagine = FUltimaImagineBrush;
    FKSBrush.FOrigineImagine = {};
}

// Call it after SetBrushBitmap or SetLastBrushBitmap, which put the origin back to (0, 0).
void TVCLCanvasEml::SetBrushImage32Offset(int x, int y) { FKSBrush.FOrigineImagine = {x, y}; }
void TVCLCanvasEml::ResetBrushBitmap() { FKSBrush.FImagine = {}; }
