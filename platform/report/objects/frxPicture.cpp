// Reading and drawing the pictures of reports.
#include "platform/report/objects/frxPicture.h"

#include "platform/base/Cai.h"
#include "platform/graphics/Imagini.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxPictureHolder.h"
#include "platform/report/objects/frxPictureStore.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <QPaintEngine>
#include <QPainter>

namespace {
constexpr qint64 MostPixels = 64'000'000; // what CitesteImagineRaster decodes
// 256 MiB, that is 268,435,456 bytes.
constexpr qint64 LongestFile = 256 << 20;

// Asks for the size only, without decoding the picture. The product is taken in 64 bits, as
// 100,000 x 100,000 would overflow an int. A size that can't be read is -1 x -1, whose product 1
// passes.
void RefuseHuge(QByteArray bytes) {
    QBuffer buffer(&bytes);
    const QSize size = QImageReader(&buffer).size();
    if (qint64(size.width()) * size.height() > MostPixels)
        throw Exception(u"Picture too large: %1 x %2"_s.arg(size.width()).arg(size.height()));
}
} // namespace

// Tries the bytes as a bare picture, then behind a name whose length is in the first byte, then 4
// bytes further: a first byte of 7 gives the starts 0, 8 and 12. A start past the end yields no
// bytes. When no start gives a picture, the result is empty.
TfrxPicture TfrxPicture::Load(const QByteArray& bytes) {
    if (bytes.isEmpty()) return {};
    const qsizetype behindName = 1 + quint8(bytes[0]); // the name is not trusted; some classes put a length behind it
    for (qsizetype start : {qsizetype(0), behindName, behindName + 4}) {
        TfrxPicture picture;
        picture.FBytes = FaraAntetGrafic(bytes.mid(start));
        const TTipImagine kind = TipImagine(picture.FBytes);
        if (kind == tiMetafila)
            picture.FMetafile = EmfPicture::Load(picture.FBytes);
        else
            picture.FImage = CitesteImagineRaster(picture.FBytes);
        if (!picture.IsEmpty()) return picture;
        // Reached only when decoding failed: a known format that is too large raises here, and any
        // other failure goes on to the next start.
        if (kind == tiPNG || kind == tiJPEG || kind == tiBitmap) RefuseHuge(picture.FBytes);
    }
    return {};
}

// A metafile has no cache key, so the address of its bytes serves, negated to keep it apart from
// the keys of images. Copies that share the bytes share the key.
qint64 TfrxPicture::Key() const { return FMetafile ? -qint64(quintptr(FBytes.constData())) : FImage.cacheKey(); }

QImage TfrxPicture::Image() const { return FMetafile ? FMetafile->ToImage(Size()) : FImage; }

// The bytes as loaded come first, so nothing is encoded anew; only an image without them is
// written as PNG. An empty picture gives no bytes.
QByteArray TfrxPicture::Bytes() const {
    if (!FBytes.isEmpty() || FImage.isNull()) return FBytes;
    QBuffer png;
    png.open(QIODevice::WriteOnly);
    SalveazaImagine(FImage, png, u"png"_s);
    return png.data();
}

void TfrxPicture::Draw(QPainter& canvas, const QRectF& target) const {
    if (FMetafile)
        FMetafile->Play(canvas, target);
    else if (FImage.isNull())
        return;
    else if (canvas.paintEngine()->type() == QPaintEngine::Raster)
        DeseneazaImagineScalata(canvas, target, FImage, FImage.rect());
    else
        canvas.drawImage(target, FImage); // whole, so that a document holds it once and in full resolution
}

bool TfrxPictureHolder::LoadPicture(const QByteArray& bytes) {
    Content = {}; // also when loading raises
    // The holder is no component itself, so the cast goes across to the other base of the object
    // and raises if there is none. Without a report the picture is loaded directly, not through
    // the report's store.
    TfrxReport* report = dynamic_cast<const TfrxComponent&>(*this).Report();
    Content = report ? report->Pictures().Load(bytes) : TfrxPicture::Load(bytes);
    return !Content.IsEmpty();
}

bool TfrxPictureHolder::LoadPictureFromStream(QIODevice& from) { return LoadPicture(from.readAll()); }

// Only from a plain file: a pipe would never open, a device never end.
bool TfrxPictureHolder::LoadPictureFromFile(const QString& path) {
    QFile file(CalePeDisc(path));
    // The tests run from left to right, so only a plain file of bearable length is opened. A
    // failure passes empty bytes on, which clears the old picture and returns false.
    const bool opened = QFileInfo(file).isFile() && file.size() <= LongestFile && file.open(QIODevice::ReadOnly);
    return LoadPicture(opened ? file.read(file.size()) : QByteArray());
}

// The setter drops the result of LoadPicture: unreadable data leaves the picture empty, while one
// that is too large raises.
TfrxProp TfrxPictureHolder::PictureProp(const QString& name) {
    return {
        name,
        frxBytes,
        {},
        [](const TfrxComponent& c) { return dynamic_cast<const TfrxPictureHolder&>(c).Content.Bytes(); },
        [](TfrxComponent& c, const QVariant& v) { dynamic_cast<TfrxPictureHolder&>(c).LoadPicture(v.toByteArray()); }};
}
