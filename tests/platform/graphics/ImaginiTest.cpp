// Stored pictures: recognised by their first bytes, refused when damaged, written as asked.
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <QPainter>
#include <gtest/gtest.h>

namespace {

QImage Model() { // noise, so that half a file is half a picture
    QImage i(40, 30, QImage::Format_RGB32);
    // The fixed start value gives the same noise in each run. The product wraps at 32 bits, and
    // the shift by 8 leaves 24 bits of colour under the opaque alpha byte.
    quint32 n = 1;
    for (int y = 0; y < 30; ++y)
        for (int x = 0; x < 40; ++x) i.setPixel(x, y, 0xFF000000 | (n = n * 1664525 + 1013904223) >> 8);
    return i;
}

// Goes through a memory buffer, so an exception from SalveazaImagine reaches the caller before any
// bytes are returned.
QByteArray Scrisa(const QImage& imagine, const QString& extensie, int calitate = -1) {
    QBuffer b;
    b.open(QIODevice::WriteOnly);
    SalveazaImagine(imagine, b, extensie, calitate);
    return b.data();
}

} // namespace

TEST(Imagini, KindIsToldByTheFirstBytes) {
    // A group code 0 or 999 alone on its line means DXF, even after spaces, but 01 does not.
    // Arrays with zero bytes are given their length, since a plain literal would end at the first
    // zero.
    struct {
        QByteArray bytes;
        TTipImagine tip;
    } cazuri[] = {
        {"0\r\nSECTION", tiDXF},
        {"999\nnote", tiDXF},
        {"  0\r\n", tiDXF},
        {"01\n", tiNimic},
        {Scrisa(Model(), u"png"_s), tiPNG},
        {Scrisa(Model(), u"jpg"_s), tiJPEG},
        {Scrisa(Model(), u"bmp"_s), tiBitmap},
        {QByteArray("\1\0\0\0l", 5), tiMetafila},
        {"PK\3\4", tiZIP},
        {QByteArray(), tiNimic},
        {"GIF89a", tiNimic},
    };
    for (auto& c : cazuri) {
        EXPECT_EQ(TipImagine(c.bytes), c.tip) << c.bytes.left(8).toHex().constData();
        // This header also starts with the byte 1, but its fourth byte differs from the
        // metafile's, so the two must not be confused. With no bytes behind it the kind stays
        // tiNimic.
        QByteArray cuAntet = QByteArray("\1\0\0\1\0\0\0\0", 8) + c.bytes;
        EXPECT_EQ(TipImagine(cuAntet), c.tip) << "behind the header of a graphic field";
    }
}

TEST(Imagini, DamagedRasterPicturesAreNull) {
    for (const char* extensie : {"png", "jpg", "bmp"}) {
        QByteArray bytes = Scrisa(Model(), extensie);
        EXPECT_EQ(CitesteImagineRaster(bytes).size(), QSize(40, 30)) << extensie;
        // The first two lengths cut into the pixels, 20 bytes end inside the headers of PNG and
        // BMP, and 3 bytes are less than a PNG signature.
        for (qsizetype n : {bytes.size() / 2, bytes.size() * 9 / 10, qsizetype(20), qsizetype(3)})
            EXPECT_TRUE(CitesteImagineRaster(bytes.left(n)).isNull()) << extensie << " " << n;
    }
    QByteArray uriasa = Scrisa(Model(), u"bmp"_s); // a small file that promises a picture of 4 GB
    // Width and height of a BMP stand at offsets 18 and 22 as little-endian numbers of four bytes.
    // Both become 0x8000 = 32768, which makes 2^30 pixels, at four bytes each 4 GB.
    uriasa.replace(18, 8, QByteArray("\x00\x80\x00\x00\x00\x80\x00\x00", 8));
    EXPECT_TRUE(CitesteImagineRaster(uriasa).isNull());
    EXPECT_TRUE(CitesteImagineRaster("<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>").isNull());
}

TEST(Imagini, SavedAsTheExtensionSays) {
    QImage imagine(40, 30, QImage::Format_ARGB32);
    imagine.fill(Qt::transparent);
    // The extension counts in any case and with or without its dot. PNG keeps the transparency;
    // JPEG and BMP have to be laid on white.
    EXPECT_EQ(qAlpha(QImage::fromData(Scrisa(imagine, u"PNG"_s)).pixel(5, 5)), 0);
    EXPECT_EQ(QImage::fromData(Scrisa(imagine, u".jpeg"_s)).pixel(5, 5), 0xFFFFFFFF) << "on white";
    EXPECT_EQ(QImage::fromData(Scrisa(imagine, u".Bmp"_s)).pixel(5, 5), 0xFFFFFFFF);
    EXPECT_EQ(Scrisa(imagine, u"bmp"_s)[28], 24) << "bits per pixel";
    // The depth is at offset 28: 14 bytes of file header, then 14 bytes into the next one. A
    // picture of two colours keeps its single bit.
    EXPECT_EQ(Scrisa(imagine.convertToFormat(QImage::Format_Mono), u"bmp"_s)[28], 1);

    EXPECT_LT(Scrisa(Model(), u"jpg"_s, 10).size(), Scrisa(Model(), u"jpg"_s).size());
    // Only seven colours in a repeating pattern, so strong packing has much to gain: the limits
    // below are 270000 bytes for level 0 and 90000 for level 9.
    QImage dungi(300, 300, QImage::Format_RGB32);
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 300; ++x) dungi.setPixel(x, y, x * y % 7 * 0x1F2F3F);
    EXPECT_GT(Scrisa(dungi, u"png"_s, 0).size(), 300 * 300 * 3) << "level 0 packs nothing";
    EXPECT_LT(Scrisa(dungi, u"png"_s, 9).size(), 300 * 300);

    EXPECT_THROW(Scrisa(Model(), u"tiff"_s), EGdipError);
    EXPECT_THROW(Scrisa(QImage(), u"png"_s), EGdipError);
    // A device that refuses writing must end in an exception, not in a picture silently lost.
    QBuffer doarCitire;
    doarCitire.open(QIODevice::ReadOnly);
    for (const char* extensie : {"png", "jpg", "bmp"})
        EXPECT_THROW(SalveazaImagine(Model(), doarCitire, extensie), EGdipError) << extensie;
}

TEST(Imagini, ShrunkPicturesKeepTheMeanOfAllTheirPixels) {
    QImage dungi(400, 400, QImage::Format_RGB32);
    // Columns alternate between black and white. One target pixel covers 20 of them, ten of each,
    // so the mean is 127.5; copying a single source pixel would give 0 or 255.
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x) dungi.setPixel(x, y, x % 2 ? 0xFFFFFFFF : 0xFF000000);
    QImage i(20, 20, QImage::Format_RGB32);
    QPainter p(&i);
    DeseneazaImagineScalata(p, i.rect(), dungi, dungi.rect());
    p.end();
    EXPECT_NEAR(qRed(i.pixel(10, 10)), 127, 3);
}
