// Stored documents: metafiles and raster pictures alike, whole or not there at
// all.
#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <gtest/gtest.h>

namespace {

QByteArray
Scrisa(const char *extensie) { // noise, so that half a file is half a picture
  QImage i(40, 30, QImage::Format_RGB32);
  quint32 n = 1;
  for (int y = 0; y < 30; ++y)
    for (int x = 0; x < 40; ++x)
      i.setPixel(x, y, 0xFF000000 | (n = n * 1664525 + 1013904223) >> 8);
  QBuffer b;
  b.open(QIODevice::WriteOnly);
  SalveazaImagine(i, b, extensie);
  return b.data();
}

QByteArray Metafila() {
  EmfPaintDevice emf(40, 30);
  QPainter p(&emf);
  p.fillRect(0, 0, 20, 30, Qt::red);
  p.end();
  return emf.Data();
}

} // namespace

TEST(ImagineDocument, IsWholeOrNotThere) {
  for (QByteArray bytes : {Scrisa("png"), Scrisa("jpg"), Metafila()}) {
    auto document = TImagineDocument::Load(bytes);
    ASSERT_TRUE(document);
    EXPECT_EQ(document->Size(), QSize(40, 30));
    EXPECT_EQ(document->EsteMetafila(), bytes.startsWith('\1'));
    for (int parti : {2, 10})
      EXPECT_FALSE(TImagineDocument::Load(
          bytes.left(bytes.size() - bytes.size() / parti)))
          << parti;
  }
  EXPECT_FALSE(TImagineDocument::Load(Scrisa("bmp")));
  EXPECT_FALSE(TImagineDocument::Load({}));

  QImage pagina(100, 100, QImage::Format_RGB32);
  pagina.fill(Qt::white);
  QPainter p(&pagina);
  TImagineDocument::Load(Metafila())->Draw(p, QRectF(10, 10, 80, 60));
  p.end();
  EXPECT_EQ(pagina.pixel(30, 40), 0xFFFF0000);
  EXPECT_EQ(pagina.pixel(70, 40), 0xFFFFFFFF);
}
