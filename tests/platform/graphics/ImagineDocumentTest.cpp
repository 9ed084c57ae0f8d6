// Stored documents: metafiles and raster pictures alike, whole or not there at
// all.
#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/Imagini.h"

#include "tests/support/TestPictures.h"
#include <QBuffer>
#include <QImage>
#include <QPainter>

#include <gtest/gtest.h>

namespace {

// The fixed 40 by 30 is what lets one size check below serve pictures and metafile alike.
QByteArray Scrisa(const char* extensie) { return TestPicture(extensie, 40, 30); }
QByteArray Metafila() { return TestMetafile(40, 30, 20); }

} // namespace

TEST(ImagineDocument, IsWholeOrNotThere) {
    for (QByteArray bytes : {Scrisa("png"), Scrisa("jpg"), Metafila()}) {
        auto document = TImagineDocument::Load(bytes);
        ASSERT_TRUE(document);
        EXPECT_EQ(document->Size(), QSize(40, 30));
        // An enhanced metafile begins with the byte 1, while PNG begins with 0x89 and JPEG with
        // 0xFF, so the first byte tells what to expect.
        EXPECT_EQ(document->EsteMetafila(), bytes.startsWith('\1'));
        // Dividing by 2 cuts off the second half, by 10 only the last tenth, so damage near the
        // end must be noticed too.
        for (int parti : {2, 10})
            EXPECT_FALSE(TImagineDocument::Load(bytes.left(bytes.size() - bytes.size() / parti))) << parti;
    }
    EXPECT_FALSE(TImagineDocument::Load(Scrisa("bmp")));
    EXPECT_FALSE(TImagineDocument::Load({}));

    QImage pagina(100, 100, QImage::Format_RGB32);
    pagina.fill(Qt::white);
    QPainter p(&pagina);
    // The 40 by 30 picture fills 80 by 60 from (10, 10), a scale of 2: page point (30, 40) shows
    // picture point (10, 15), and (70, 40) shows (30, 15).
    TImagineDocument::Load(Metafila())->Draw(p, QRectF(10, 10, 80, 60));
    p.end();
    EXPECT_EQ(pagina.pixel(30, 40), 0xFFFF0000);
    EXPECT_EQ(pagina.pixel(70, 40), 0xFFFFFFFF);
}
