// Pictures of every kind, loaded into a QImage, turned and drawn.
#include "KSComponents/drawing/Imagini.h"

#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/files/ArhivaZip.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/data/Field.h"

#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QPainter>
#include <cmath>

namespace {

constexpr int LatimeMaxima = 30000; // pixels
// Limits the area as well as the sides: 8000 x 8000 just passes, while 30000 x 30000 respects the
// side limit and is still refused. At four bytes a pixel this is 256 MB.
constexpr double PixeliMaximi = 64e6;

bool SePoateAloca(QSize s) {
    return !s.isEmpty() && s.width() <= LatimeMaxima && s.height() <= LatimeMaxima &&
           double(s.width()) * s.height() <= PixeliMaximi;
}

// The whole drawing in the middle of a white picture; without both sizes 300 pixels wide with the drawing's ratio.
QImage DesenDXF(TKSGraphicsGlobal& G, const QByteArray& text, int latime, int inaltime) {
    if (!text.right(20).trimmed().endsWith("EOF")) return {}; // cut off on its way
    QBuffer flux;
    // The data must be set before the buffer is opened, because QBuffer ignores setData on an open
    // device.
    flux.setData(text);
    flux.open(QIODevice::ReadOnly);
    TNVDXF desen;
    desen.AddFromStream(flux, {});
    if (desen.Count() == 0) return {};

    TRectDXF l = desen.GetLimits();
    // A drawing of one horizontal or vertical line has no extent in one direction; the tiny
    // minimum keeps the divisions below from dividing by zero.
    double W = std::max(l.Width(), 1e-6), H = std::max(l.Height(), 1e-6);
    if (latime <= 0 || inaltime <= 0) {
        latime = 300;
        // The 2 pixels are an edge of one on each side. A drawing of 100 x 50 gets 298 * 50 / 100
        // + 2 = 151 rows. Clamping comes before the conversion, since the ratio of a very narrow
        // drawing can exceed the range of int.
        inaltime = int(std::clamp(std::round((latime - 2) * H / W) + 2, 3.0, double(LatimeMaxima)));
    }
    if (!SePoateAloca({latime, inaltime})) return {};
    QImage imagine(latime, inaltime, QImage::Format_RGB32);
    imagine.fill(Qt::white);
    // The smaller ratio lets the whole drawing fit in both directions; for 100 x 50 in 300 x 151
    // both are 2.98.
    double scara = std::min((latime - 2) / W, (inaltime - 2) / H); // pixels per millimetre
    TVCLCanvasEml canvas(G, imagine);
    // These are the pixels where the drawing's origin lands. The centre is subtracted across but
    // added downwards, because pixel rows grow down while the drawing's Y grows up. With X from 0
    // to 100 at scale 2.98 in 300 pixels, the origin lies at 150 - 149 = 1.
    desen.Draw(canvas, int(std::lround(latime / 2.0 - (l.Left + l.Right) / 2 * scara)),
               int(std::lround(inaltime / 2.0 + (l.Top + l.Bottom) / 2 * scara)), scara, 25.4);
    return imagine;
}

QImage DesenMetafila(const QByteArray& bytes, int latime, int inaltime) {
    auto document = TImagineDocument::Load(bytes);
    if (!document) return {};
    QSize s = document->Size();
    // The size is the largest one of the same ratio within the request, so one side may come out
    // smaller than asked. An extreme ratio can round a side to 0, as 1000 x 1 fitted into 100 x
    // 100 does; expandedTo keeps one pixel, or SePoateAloca would refuse it.
    if (latime > 0 && inaltime > 0) s = s.scaled(latime, inaltime, Qt::KeepAspectRatio).expandedTo({1, 1});
    if (!SePoateAloca(s)) return {};
    QImage imagine(s, QImage::Format_RGB32);
    // A new QImage holds undefined pixels, and the metafile need not paint all of them.
    imagine.fill(Qt::white);
    QPainter p(&imagine);
    p.setRenderHint(QPainter::Antialiasing);
    document->Draw(p, imagine.rect());
    return imagine;
}

struct TIncarcata {
    QImage Imagine;
    TTipImagine Tip = tiNimic;
};

// Reads a picture of any kind. Without one the result is empty, and a line in the log tells of bytes that cannot be
// read.
TIncarcata Incarca(TKSGraphicsGlobal& G, const QByteArray& bytes, int latime, int inaltime, const QString& nume) {
    TTipImagine tip = TipImagine(bytes);
    QImage imagine;
    if (tip == tiDXF)
        imagine = DesenDXF(G, FaraAntetGrafic(bytes), latime, inaltime);
    else if (tip == tiMetafila)
        imagine = DesenMetafila(bytes, latime, inaltime);
    else
        imagine = CitesteImagineRaster(bytes);
    // Bytes whose kind was not recognised may still be read by the raster reader; they are then
    // reported as tiBitmap, so that tiNimic goes only with a null picture.
    if (!imagine.isNull()) return {imagine, tip == tiNimic ? tiBitmap : tip};
    // Empty input counts as having no picture and leaves no line in the log.
    if (!bytes.isEmpty()) TNVLog::ScrieInLog(u"Picture cannot be read: %1"_s.arg(nume));
    return {};
}

QString NumeCamp(const TField& camp) { return u"field "_s + camp.FieldName(); }

// A blob's picture; a ZIP holds it as a Windows bitmap.
TIncarcata IncarcaBlob(TKSGraphicsGlobal& G, const TField& camp, int latime, int inaltime) {
    QByteArray bytes = camp.AsBytes();
    // Everything that does not start with the ZIP mark takes the ordinary way. For an archive the
    // requested sizes are not used: its bitmap keeps its own size.
    if (!bytes.startsWith("PK")) return Incarca(G, bytes, latime, inaltime, NumeCamp(camp));
    // Unpacking can raise on a damaged archive. The exception ends here as a log line, which keeps
    // the promise that loading does not raise.
    try {
        auto intrare = DezarhiveazaPrimulFisierZip(bytes);
        if (intrare && TipImagine(intrare->Continut) == tiBitmap)
            if (QImage imagine = CitesteImagineRaster(intrare->Continut); !imagine.isNull()) return {imagine, tiZIP};
        TNVLog::ScrieInLog(u"No bitmap in the archive of %1"_s.arg(NumeCamp(camp)));
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(NumeCamp(camp) + u": "_s + e.Message());
    }
    return {};
}

QImage Scalata(const QImage& imagine, int latime, int inaltime) {
    // With a size missing or already matching, the picture is returned as it is.
    if (imagine.isNull() || latime <= 0 || inaltime <= 0 || imagine.size() == QSize(latime, inaltime)) return imagine;
    return imagine.scaled(latime, inaltime, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

} // namespace

// Loading

TTipImagine LoadBitmapFromStream(TKSGraphicsGlobal& G, QImage& bitmap, QIODevice& flux, int latime, int inaltime) {
    auto* fisier = qobject_cast<QFile*>(&flux);
    TIncarcata i = Incarca(G, flux.readAll(), latime, inaltime, fisier ? fisier->fileName() : u"stream"_s);
    bitmap = i.Imagine;
    return i.Tip;
}

QImage CreateBitmapFromStream(TKSGraphicsGlobal& G, QIODevice& flux, int latime, int inaltime) {
    QImage imagine;
    LoadBitmapFromStream(G, imagine, flux, latime, inaltime);
    // This step makes the size exact. A square metafile asked for at 200 x 100 arrives as 100 x
    // 100 and is stretched here, while a DXF drawing already has the requested size.
    return Scalata(imagine, latime, inaltime);
}

QImage CreateBitmapFromFile(TKSGraphicsGlobal& G, const QString& fisier, int latime, int inaltime) {
    QFile f(CalePeDisc(fisier));
    if (f.open(QIODevice::ReadOnly)) return CreateBitmapFromStream(G, f, latime, inaltime);
    TNVLog::ScrieInLog(u"Picture cannot be opened: %1: %2"_s.arg(fisier, f.errorString()));
    return {};
}

QImage CreateBitmapFromField(TKSGraphicsGlobal& G, const TField& camp) {
    return camp.IsBlob() ? IncarcaBlob(G, camp, 0, 0).Imagine : QImage();
}

QByteArray CreateImageStreamFromField(const TField& camp) {
    return camp.IsBlob() ? FaraAntetGrafic(camp.AsBytes()) : QByteArray();
}

bool NumeImagineValid(const QString& nume) {
    // ".." is refused anywhere in the name, so "a..b.png" fails as well as "..\b.png";
    // "flags\b.png" passes.
    return !nume.isEmpty() && !nume.contains(u".."_s) && !nume.contains(u':') && !nume.startsWith(u'\\') &&
           !nume.startsWith(u'/');
}

TTipImagine LoadBitmapFromField(TKSGraphicsGlobal& G, QImage& bitmap, const TField* camp, int latime, int inaltime,
                                const QString& fisierImplicit, const TCitesteFisier& citeste) {
    TIncarcata i;
    bool text =
        camp && (camp->DataType() == ftString || camp->DataType() == ftWideString || camp->DataType() == ftWideMemo);
    if (camp && !text) {
        // A blob without a readable picture does not fall back to fisierImplicit; only the text
        // branch and a null field do. A field that is neither text nor blob gives no picture.
        if (camp->IsBlob()) i = IncarcaBlob(G, *camp, latime, inaltime);
    } else {
        QString nume = camp ? camp->AsString() : QString();
        if (nume.isEmpty()) nume = fisierImplicit;
        // The default name has to pass the same check as one from the field.
        if (citeste && NumeImagineValid(nume)) {
            QString cale = u"Images\\"_s + nume;
            if (auto bytes = citeste(cale)) i = Incarca(G, *bytes, latime, inaltime, cale);
        }
    }
    // Assigned on failure too, so the caller's earlier picture is replaced by a null one.
    bitmap = i.Imagine;
    return i.Tip;
}

// Drawing and turning

void DeseneazaImagineDinStream(QIODevice& flux, QPainter& painter, const QRect& rect, bool pastreazaProportiile,
                               int deplasareSus, int margine) {
    QByteArray bytes = flux.readAll();
    // The offset shortens the area instead of moving it: 100 x 50 with margin 5 and offset 10
    // leaves 90 x 30, starting at 5, 15.
    QRectF tinta = QRectF(rect).adjusted(margine, margine + deplasareSus, -margine, -margine);
    if (bytes.isEmpty() || tinta.width() <= 0 || tinta.height() <= 0) return;
    auto document = TImagineDocument::Load(bytes);
    if (!document) return TNVLog::ScrieInLog(u"Picture cannot be drawn: it is damaged or of another kind"_s);
    // setSize keeps the top left corner, so a 200 x 100 picture in an area of 90 x 30 takes the
    // left 60 x 30.
    if (pastreazaProportiile) tinta.setSize(QSizeF(document->Size()).scaled(tinta.size(), Qt::KeepAspectRatio));
    document->Draw(painter, tinta);
}

QImage RotesteBitmap90(const QImage& imagine) { return imagine.transformed(QTransform().rotate(90)); }

QImage RotesteBitmap(const QImage& imagine, double grade) {
    if (imagine.isNull() || !std::isfinite(grade)) return imagine;
    // The format needs an alpha channel, since the corners that the turned picture leaves
    // uncovered are to be transparent.
    return imagine.convertToFormat(QImage::Format_ARGB32_Premultiplied)
        .transformed(QTransform().rotate(grade), Qt::SmoothTransformation);
}

QImage AlbTransparent(const QImage& imagine) {
    QImage r = imagine.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < r.height(); ++y) {
        auto* rand = reinterpret_cast<QRgb*>(r.scanLine(y));
        // Only opaque, exact white matches; a pixel of 254, 255, 255 stays, so softened edges keep
        // their light fringe.
        std::replace(rand, rand + r.width(), qRgb(255, 255, 255), qRgba(0, 0, 0, 0));
    }
    return r;
}
