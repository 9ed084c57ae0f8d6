// Pictures from streams, fields and the data folder: the right kind and size, or nothing.
#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/files/ArhivaZip.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DataSet.h"
#include "platform/graphics/EmfPaintDevice.h"

#include "tests/support/TestPictures.h"
#include <QBuffer>
#include <QImage>
#include <QPainter>

#include <gtest/gtest.h>

namespace {

TKSGraphicsGlobal& G() {
    static TKSGraphicsGlobal g;
    return g;
}

QByteArray Scrisa(const char* extensie) { return TestPicture(extensie, 40, 20); }
QByteArray Metafila() { return TestMetafile(40, 20, 40); }

class TPoze : public TDataSet { // one new row with the field "Poza"
public:
    // The field has to be defined before Open, because FetchRows hands FCampuri over while the
    // dataset opens. Append then leaves a new row in which Camp() can be written.
    explicit TPoze(TFieldType tip, int marime = 0) {
        FCampuri.Add(u"Poza"_s, tip, marime);
        Open();
        Append();
    }
    TField& Camp() { return Fields(0); }

protected:
    void FetchRows() override { SetRows({FCampuri, TRows(FCampuri), {}}); }

private:
    TFieldDefs FCampuri;
};

const std::pair Nimic(tiNimic, QSize(0, 0));

const QByteArray Desen = "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n-100\n20\n50\n11\n100\n21\n50\n"
                         "0\nLINE\n10\n-100\n20\n-50\n11\n100\n21\n-50\n0\nENDSEC\n0\nEOF\n";

// Three junk bytes stand before the picture and are skipped by seek, so a loader that went back to
// the start of the stream would fail. The image begins as 1 x 1: a failed load that left it alone
// would not match the 0 x 0 of Nimic. Width and height 0 ask for the picture's own size.
std::pair<TTipImagine, QSize> Incarcata(const QByteArray& bytes, int latime = 0, int inaltime = 0) {
    QBuffer flux;
    flux.setData("..." + bytes);
    flux.open(QIODevice::ReadOnly);
    flux.seek(3);
    QImage imagine(1, 1, QImage::Format_RGB32);
    TTipImagine tip = LoadBitmapFromStream(G(), imagine, flux, latime, inaltime);
    return {tip, imagine.size()};
}

} // namespace

TEST(ImaginiFlux, EveryKindIsReadWholeOrNotAtAll) {
    struct {
        QByteArray bytes;
        TTipImagine tip;
        QSize marime, inCutie; // its own size; with room for 100 x 100
    } cazuri[] = {
        {Scrisa("png"), tiPNG, {40, 20}, {40, 20}},
        {Scrisa("jpg"), tiJPEG, {40, 20}, {40, 20}},
        {Scrisa("bmp"), tiBitmap, {40, 20}, {40, 20}},
        {QByteArray("\1\0\0\1\0\0\0\0", 8) + Scrisa("bmp"), tiBitmap, {40, 20}, {40, 20}},
        {Metafila(), tiMetafila, {40, 20}, {100, 50}},
        {Desen, tiDXF, {300, 151}, {100, 100}},
    };
    for (auto& c : cazuri) {
        EXPECT_EQ(Incarcata(c.bytes), std::pair(c.tip, c.marime)) << c.tip;
        // In a box of 100 x 100 the raster pictures keep their 40 x 20, the metafile grows in
        // proportion to 100 x 50, and the drawing takes the whole box.
        EXPECT_EQ(Incarcata(c.bytes, 100, 100), std::pair(c.tip, c.inCutie)) << c.tip;
        // Half of the bytes must give nothing, not a picture whose lower part is missing.
        EXPECT_EQ(Incarcata(c.bytes.left(c.bytes.size() / 2)), Nimic) << c.tip;
    }
    EXPECT_EQ(Incarcata("PK\3\4 an archive"), Nimic);
    EXPECT_EQ(Incarcata({}), Nimic);

    QBuffer flux;
    flux.setData(Scrisa("png"));
    flux.open(QIODevice::ReadOnly);
    // The result has exactly the size asked for, although 33 x 77 does not have the proportions of
    // 40 x 20.
    EXPECT_EQ(CreateBitmapFromStream(G(), flux, 33, 77).size(), QSize(33, 77));
    EXPECT_TRUE(CreateBitmapFromFile(G(), u"/no/such/file.png"_s).isNull());
}

TEST(ImaginiFlux, DrawingsStandInTheMiddle) {
    QBuffer flux;
    flux.setData(Desen);
    flux.open(QIODevice::ReadOnly);
    QImage i;
    LoadBitmapFromStream(G(), i, flux, 102, 102); // 200 mm wide: half a pixel a millimetre
    auto negru = [&](int x, int y) { return qGray(i.pixel(x, y)) < 128; };
    // The middle of 102 pixels is 51 and 50 mm are 25 pixels, so the two lines lie in rows 51 - 25
    // = 26 and 51 + 25 = 76.
    EXPECT_TRUE(negru(50, 26) && negru(50, 76) && negru(3, 26) && negru(97, 76));
    EXPECT_FALSE(negru(50, 50));
}

TEST(ImaginiCamp, BlobsHoldPicturesOrAnArchiveOfABitmap) {
    TPoze ds(ftBlob);
    TField& camp = ds.Camp();
    // Both ways of loading a field must agree, and the kind is tiNimic exactly when the image is
    // null. No reader is passed, since a blob holds the picture itself; even an empty blob does
    // not fall back to the default name.
    auto tip = [&](const QByteArray& bytes) {
        camp.SetAsBytes(bytes);
        QImage i;
        TTipImagine t = LoadBitmapFromField(G(), i, &camp, 0, 0, u"unused.png"_s, {});
        EXPECT_EQ(t == tiNimic, i.isNull());
        EXPECT_EQ(CreateBitmapFromField(G(), camp), i);
        return t;
    };
    EXPECT_EQ(tip(Scrisa("png")), tiPNG);
    // The kind reported is that of the container, tiZIP, not tiBitmap. Any other picture inside an
    // archive, like the PNG below, is refused.
    EXPECT_EQ(tip(ArhiveazaStreamZip(Scrisa("bmp"))), tiZIP);
    EXPECT_EQ(tip(ArhiveazaStreamZip(Scrisa("png"))), tiNimic);
    EXPECT_EQ(tip("PK\3\4 damaged"), tiNimic);
    EXPECT_EQ(tip({}), tiNimic);

    camp.SetAsBytes(QByteArray("\1\0\0\1\0\0\0\0", 8) + Scrisa("bmp"));
    // The eight bytes in front of the bitmap are dropped, so the stream starts with the bitmap
    // itself.
    EXPECT_EQ(CreateImageStreamFromField(camp), Scrisa("bmp"));
}

TEST(ImaginiCamp, TextsNameAFileBelowImagesOnly) {
    TPoze ds(ftWideString, 100);
    QStringList cerute;
    // Each name asked for is recorded, which lets the end of the test prove what was never asked
    // for.
    auto citeste = [&](const QString& nume) -> std::optional<QByteArray> {
        cerute.append(nume);
        return nume.endsWith(u"lipsa.png"_s) ? std::nullopt : std::optional(Scrisa("png"));
    };
    auto tip = [&](const QString& nume) {
        ds.Camp().SetAsString(nume);
        QImage i;
        return LoadBitmapFromField(G(), i, &ds.Camp(), 0, 0, u"implicita.png"_s, citeste);
    };
    EXPECT_EQ(tip(u"Accesorii\\Maner.png"_s), tiPNG);
    // An empty text stands for the default name, but a name whose file is missing does not fall
    // back to it.
    EXPECT_EQ(tip(u""_s), tiPNG);
    EXPECT_EQ(tip(u"lipsa.png"_s), tiNimic);
    // Names that could leave the Images folder are refused before the reader is called. The second
    // one goes down one folder and up two, so it would end above Images.
    for (const char* nume : {"..\\secret.png", "a\\..\\..\\b.png", "C:\\x.png", "\\x.png", "/etc/x.png"})
        EXPECT_EQ(tip(nume), tiNimic) << nume;
    EXPECT_EQ(cerute,
              QStringList({u"Images\\Accesorii\\Maner.png"_s, u"Images\\implicita.png"_s, u"Images\\lipsa.png"_s}));
}

TEST(ImaginiDesen, KeepTheirProportionsAtTheTopLeft) {
    QImage lata(400, 100, QImage::Format_RGB32);
    lata.fill(Qt::red);
    QBuffer flux;
    flux.open(QIODevice::ReadWrite);
    SalveazaImagine(lata, flux, u"png"_s);
    auto desenata = [&](bool proportii) {
        QImage i(200, 200, QImage::Format_RGB32);
        i.fill(Qt::white);
        QPainter p(&i);
        flux.seek(0);
        // The stream was left at its end by the writing or the previous drawing, hence the seek
        // before each call.
        DeseneazaImagineDinStream(flux, p, {0, 0, 200, 200}, proportii, 17, 5);
        p.end();
        QRect r;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 200; ++x)
                if (i.pixel(x, y) != 0xFFFFFFFF) r |= QRect(x, y, 1, 1);
        return r;
    };
    // The margin of 5 applies on every side and the 17 is added at the top only: 5 + 17 = 22, and
    // 199 - 5 = 194.
    EXPECT_EQ(desenata(false), QRect(QPoint(5, 22), QPoint(194, 194)));
    QRect r = desenata(true);
    EXPECT_EQ(r.topLeft(), QPoint(5, 22));
    EXPECT_EQ(r.right(), 194);
    // The width left is 190, so a picture of 400 x 100 becomes 47.5 high and ends near row 22 + 47
    // = 69.
    EXPECT_NEAR(r.bottom(), 69, 1);
}

TEST(ImaginiDesen, TurnClockwise) {
    QImage i(300, 100, QImage::Format_RGB32);
    i.fill(Qt::white);
    for (int x = 0; x < 300; ++x) i.setPixel(x, 0, 0xFFFF0000); // a red top edge
    QImage sfert = RotesteBitmap90(i);
    EXPECT_EQ(sfert.size(), QSize(100, 300));
    // A clockwise quarter turn brings the top edge to the right, column 99.
    EXPECT_EQ(sfert.pixel(99, 5), 0xFFFF0000);
    EXPECT_EQ(sfert.pixel(0, 5), 0xFFFFFFFF);

    i.fill(Qt::blue);
    QImage oblica = RotesteBitmap(i, 30);
    EXPECT_NEAR(oblica.width(), 300 * 0.866 + 100 * 0.5, 2);
    EXPECT_EQ(qAlpha(oblica.pixel(oblica.width() - 1, 0)), 0) << "its corners are transparent";
    EXPECT_EQ(oblica.pixel(oblica.width() / 2, oblica.height() / 2), 0xFF0000FF);
    // This point is covered only if the turn was clockwise; after a turn by 30 degrees the other
    // way it would lie outside the picture.
    EXPECT_EQ(oblica.pixel(60, 30), 0xFF0000FF) << "the left end rose";
    EXPECT_TRUE(RotesteBitmap(QImage(), 30).isNull());

    i.setPixel(0, 0, 0xFFFFFFFF);
    // One step away from pure white in a single channel is enough to stay opaque.
    i.setPixel(1, 0, 0xFFFFFEFF);
    EXPECT_EQ(qAlpha(AlbTransparent(i).pixel(0, 0)), 0);
    EXPECT_EQ(AlbTransparent(i).pixel(1, 0), 0xFFFFFEFF);
}
