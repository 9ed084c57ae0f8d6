// What a painter records as a metafile plays back as it would have been drawn directly.
#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/EmfPicture.h"

#include <QPainter>
#include <QPainterPath>
#include <gtest/gtest.h>

namespace {
// Draws one scene directly on an image and once more through a recorded metafile, then counts the
// pixels that differ. DrawScene and the playback both use the coordinates of a 300 × 200 picture,
// and Drawn scales them to the image it is asked for, so one comparison serves several sizes. The
// device has no data to give while a painter is still active on it, hence the inner blocks around
// the painters. The second test checks the stored size and that a new painter on the same device
// adds to the picture.
constexpr QSize Size(300, 200);

void DrawScene(QPainter& p) {
    QFont font(u"Arial"_s);
    font.setPixelSize(16);
    // Hinting fits letters to the pixel grid, which would place them differently at each size.
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setKerning(false);
    p.setFont(font);
    p.drawRect(0, 0, 299, 199);
    p.setPen(QPen(Qt::blue, 1, Qt::DotLine));
    p.drawLine(10, 15, 120, 15);
    p.setPen(QPen(Qt::darkGreen, 3, Qt::DashLine, Qt::FlatCap));
    p.drawLine(10, 22, 120, 40);

    QPainterPath hole;
    hole.addRect(20, 50, 60, 40);
    hole.addRect(35, 60, 20, 15);
    p.setPen(Qt::red);
    p.setBrush(QColor(255, 230, 150));
    p.drawPath(hole);
    p.setBrush(Qt::NoBrush);
    p.setPen(QPen(Qt::black, 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    p.drawEllipse(100, 50, 60, 40);
    // Inverts what lies below, whatever the fill colour; the mode has to be set back or the rest
    // of the scene would invert too.
    p.setCompositionMode(QPainter::RasterOp_NotDestination);
    p.fillRect(90, 60, 50, 20, Qt::black);
    p.setCompositionMode(QPainter::CompositionMode_SourceOver);

    p.setPen(Qt::black);
    p.save();
    p.setClipRect(180, 10, 60, 12);
    p.drawText(180, 24, u"Clipped text"_s);
    p.restore();
    p.save();
    QPainterPath circle;
    circle.addEllipse(180, 50, 50, 50);
    // The circle is cut with this rectangle, so cyan may appear only where both overlap, within
    // 200 to 230 across and 60 to 100 down.
    p.setClipRect(200, 60, 40, 40);
    p.setClipPath(circle, Qt::IntersectClip);
    p.fillRect(170, 40, 100, 80, Qt::cyan);
    p.restore();
    p.save();
    p.translate(280, 150);
    p.rotate(-90);
    p.drawText(0, 0, u"1234,5 m²"_s);
    p.restore();

    font.setUnderline(true);
    font.setBold(true);
    p.setFont(font);
    p.drawText(20, 120, u"Fereastră 1200 × 1400"_s);
    QImage translucent(60, 40, QImage::Format_ARGB32_Premultiplied);
    translucent.fill(QColor(255, 0, 0, 100));
    p.drawImage(120, 100, translucent);
    QImage picture(32, 32, QImage::Format_RGB32);
    // Red grows by column and green by row, up to 31 * 8 = 248, so that a flipped or turned
    // picture looks different.
    for (int i = 0; i < 32 * 32; ++i) picture.setPixel(i % 32, i / 32, qRgb(i % 32 * 8, i / 32 * 8, 128));
    p.drawImage(20, 135, picture);
    p.save();
    p.translate(90, 150);
    p.rotate(30);
    p.drawImage(0, 0, picture);
    p.restore();
    p.fillRect(190, 150, 40, 20, QColor(0, 0, 255, 60));
    // Not undone, so it also doubles whatever is drawn after it: the point 75, 95 lands on 150,
    // 190.
    p.scale(2, 2);
    p.setPen(Qt::darkRed);
    p.drawPolyline(QPolygon{{75, 95}, {85, 85}, {95, 95}});
}

QImage Drawn(QSize size, bool smooth, const std::function<void(QPainter&)>& draw) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing, smooth);
    p.scale(size.width() / double(Size.width()), size.height() / double(Size.height()));
    draw(p);
    return image;
}

// Pixels out of a thousand whose colours clearly differ.
double Difference(const QImage& a, const QImage& b) {
    int different = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x) {
            QColor c = a.pixelColor(x, y), d = b.pixelColor(x, y);
            // White against pure red sums to 510 and counts; two greys 40 apart in each channel
            // sum to 120 and do not.
            different +=
                std::abs(c.red() - d.red()) + std::abs(c.green() - d.green()) + std::abs(c.blue() - d.blue()) > 150;
        }
    return different * 1000. / (a.width() * a.height());
}
} // namespace

TEST(EmfPaintDevice, PlaysBackWhatWasDrawn) {
    EmfPaintDevice device(Size.width(), Size.height());
    {
        QPainter p(&device);
        DrawScene(p);
        EXPECT_TRUE(device.Data().isEmpty());
    }
    auto picture = EmfPicture::Load(device.Data());
    ASSERT_TRUE(picture);
    auto play = [&](QPainter& p) { picture->Play(p, QRectF(QPointF(0, 0), Size)); };
    EXPECT_LT(Difference(Drawn(Size, false, DrawScene), Drawn(Size, false, play)), 3);
    // Four times as large it is drawn again, not magnified.
    EXPECT_LT(Difference(Drawn(Size * 4, true, DrawScene), Drawn(Size * 4, true, play)), 3);
    // The counter-check: the small picture blown up by its pixels must differ clearly, or the
    // limit of 3 would prove little.
    EXPECT_GT(Difference(Drawn(Size * 4, true, DrawScene), Drawn(Size, true, play).scaled(Size * 4)), 20);
}

TEST(EmfPaintDevice, KeepsItsSizeAndGoesOnWithTheNextPainter) {
    for (int dpi : {96, 300, 600})
        for (QSize size : {QSize(100, 100), QSize(1123, 794), QSize(1, 30000)})
            EXPECT_EQ(EmfPicture::Load(EmfPaintDevice(size.width(), size.height(), dpi).Data())->Size(), size);

    EmfPaintDevice device(20, 10);
    {
        QPainter p(&device);
        p.setClipRect(0, 0, 5, 10);
        p.fillRect(0, 0, 20, 10, Qt::red);
    }
    {
        QPainter p(&device);
        // The clip of the first painter no longer holds, and the fill runs to x = 40, past the
        // device's edge at 20.
        p.fillRect(10, 0, 30, 10, Qt::blue);
    }
    QImage target(40, 10, QImage::Format_RGB32);
    target.fill(Qt::white);
    QPainter p(&target);
    EmfPicture::Load(device.Data())->Play(p, QRectF(0, 0, 20, 10));
    EXPECT_EQ(target.pixelColor(4, 5), Qt::red);
    EXPECT_EQ(target.pixelColor(5, 5), Qt::white);
    EXPECT_EQ(target.pixelColor(10, 5), Qt::blue);
    EXPECT_EQ(target.pixelColor(25, 5), Qt::white); // beside the device
}
