// Raster pictures: their kind, reading what is whole, drawing smaller, writing.
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <QImageWriter>
#include <QPaintEngine>
#include <QPainter>
#include <QtEndian>
#include <cmath>

namespace {

constexpr int LimitaMB = 256; // of a decoded picture

quint32 Numar(const QByteArray& bytes, qsizetype loc) {
    return loc + 4 <= bytes.size() ? qFromLittleEndian<quint32>(bytes.constData() + loc) : 0;
}

// The readers fill up what is missing with grey or black. A picture cut off on its way counts as damaged instead.
bool JpegIntreg(const QByteArray& b) {
    for (qsizetype i = 2; i + 4 <= b.size() && uchar(b[i]) == 0xFF;) { // segments up to the picture data
        uchar marcaj = uchar(b[i + 1]);
        if (marcaj == 0xFF)
            ++i;
        else if (marcaj == 0xDA)
            return b.indexOf("\xFF\xD9", i) >= 0;
        else
            i += 2 + qFromBigEndian<quint16>(b.constData() + i + 2);
    }
    return false;
}

bool BitmapIntreg(const QByteArray& b) {
    if (b.size() < 34 || Numar(b, 14) < 40 || Numar(b, 30) != 0)
        return b.size() >= 26; // old or packed: the reader sees
    double latime = std::abs(double(qint32(Numar(b, 18)))), inaltime = std::abs(double(qint32(Numar(b, 22))));
    int biti = qFromLittleEndian<quint16>(b.constData() + 28);
    return double(b.size()) > Numar(b, 10) + std::ceil(latime * biti / 32) * 4 * inaltime - 4;
}

} // namespace

QByteArray FaraAntetGrafic(const QByteArray& bytes) {
    return bytes.size() > 8 && bytes.startsWith(QByteArrayView("\1\0\0\1", 4)) ? bytes.mid(8) : bytes;
}

TTipImagine TipImagine(const QByteArray& cuAntet) {
    QByteArray bytes = FaraAntetGrafic(cuAntet);
    for (const char* inceput : {"0", "999", "  0"}) {
        qsizetype lungime = qstrlen(inceput);
        if (bytes.startsWith(inceput) && bytes.size() > lungime && (bytes[lungime] == '\r' || bytes[lungime] == '\n'))
            return tiDXF;
    }
    if (bytes.startsWith("\x89PNG")) return tiPNG;
    if (bytes.startsWith(QByteArrayView("\1\0\0\0", 4))) return tiMetafila;
    if (bytes.startsWith('\xFF')) return tiJPEG;
    if (bytes.startsWith("BM")) return tiBitmap;
    return bytes.startsWith("PK") ? tiZIP : tiNimic;
}

QImage CitesteImagineRaster(const QByteArray& bytes) {
    QByteArray continut = FaraAntetGrafic(bytes);
    TTipImagine tip = TipImagine(continut);
    const char* format = tip == tiPNG ? "png" : tip == tiJPEG ? "jpeg" : tip == tiBitmap ? "bmp" : "gif";
    if (tip == tiJPEG && !JpegIntreg(continut)) return {};
    if (tip == tiBitmap && !BitmapIntreg(continut)) return {};
    if (tip != tiPNG && tip != tiJPEG && tip != tiBitmap && !continut.startsWith("GIF8")) return {};

    static const bool limitat = (QImageReader::setAllocationLimit(LimitaMB), true);
    Q_UNUSED(limitat);
    QBuffer flux(&continut);
    QImageReader cititor(&flux, format); // only this one: no plug-in gets to see bytes from outside
    cititor.setAutoDetectImageFormat(false);
    QImage imagine = cititor.read();
    // The painter looks colours up unchecked: a pixel may name one that a short table does not have.
    if (imagine.colorCount() > 0) imagine.setColorCount(1 << imagine.depth());
    return imagine;
}

// Drawing and writing

void DeseneazaImagineScalata(QPainter& painter, const QRectF& tinta, const QImage& imagine, const QRectF& parte) {
    if (imagine.isNull() || tinta.isEmpty() || parte.isEmpty()) return;
    bool neted = painter.testRenderHint(QPainter::SmoothPixmapTransform);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // The painter looks at four pixels of the source only; a picture that shrinks to less than half needs them all.
    QSizeF pixeli = painter.deviceTransform().mapRect(tinta).size();
    bool raster = painter.paintEngine()->type() == QPaintEngine::Raster;
    if (raster && pixeli.width() * 2 < parte.width() && pixeli.height() * 2 < parte.height()) {
        QImage mica = imagine.copy(parte.toAlignedRect());
        mica = mica.scaled(pixeli.toSize().expandedTo({1, 1}), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        painter.drawImage(tinta, mica);
    } else {
        painter.drawImage(tinta, imagine, parte);
    }
    painter.setRenderHint(QPainter::SmoothPixmapTransform, neted);
}

static QImage PeAlb(const QImage& imagine) {
    if (!imagine.hasAlphaChannel()) return imagine;
    QImage alba(imagine.size(), QImage::Format_RGB32);
    alba.fill(Qt::white);
    QPainter(&alba).drawImage(QPoint(), imagine);
    return alba;
}

void SalveazaImagine(const QImage& imagine, QIODevice& iesire, const QString& extensie, int calitate) {
    enum { NuSeScrie = 1, ExtensieNecunoscuta = 2 };
    QString ext = extensie.toLower();
    if (ext.startsWith(u'.')) ext.remove(0, 1);

    QImageWriter scriitor(&iesire, ext.toLatin1());
    QImage deScris = imagine;
    if (ext == u"png") {
        int nivel = calitate < 0 ? 7 : std::min(calitate, 9);
        scriitor.setCompression((nivel * 91 + 8) / 9); // the writer counts from 0 to 100
    } else if (ext == u"jpg" || ext == u"jpeg") {
        scriitor.setQuality(calitate < 0 ? 90 : std::clamp(calitate, 1, 100));
        deScris = PeAlb(imagine);
    } else if (ext == u"bmp") {
        if (imagine.depth() != 1) deScris = PeAlb(imagine).convertToFormat(QImage::Format_RGB32);
    } else {
        throw EGdipError(ExtensieNecunoscuta, u"Pictures cannot be saved as \"%1\"."_s.arg(extensie));
    }
    if (!scriitor.write(deScris)) // also a null picture
        throw EGdipError(NuSeScrie, u"The picture cannot be saved: %1"_s.arg(scriitor.errorString()));
}
