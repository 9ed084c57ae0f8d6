// Paints the placeholders and the catalogue's pictures.
#include "samples/Pictures.h"

#include "platform/graphics/EmfPaintDevice.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

namespace {

// Picture fills a white ground of the given size, lets the caller's function draw on it and
// returns the encoded bytes. "EMF" is recorded as a metafile; any other format name goes to Qt's
// image writer. The three public functions differ only in size, format and what they draw.
QByteArray Picture(const QString& format, QSize size, const std::function<void(QPainter&)>& paint) {
    const auto paintOn = [&](QPaintDevice& device) {
        QPainter painter(&device);
        painter.fillRect(QRect({}, size), Qt::white);
        paint(painter);
    };
    if (format == u"EMF"_s) {
        EmfPaintDevice metafile(size.width(), size.height());
        paintOn(metafile);
        return metafile.Data();
    }
    QImage image(size, QImage::Format_RGB32);
    paintOn(image);
    QBuffer buffer;
    image.save(&buffer, qPrintable(format));
    return buffer.data();
}

} // namespace

QByteArray Placeholder(const QString& format, QSize size, const QString& caption) {
    return Picture(format, size, [&](QPainter& p) {
        const QRect frame = QRect({}, size).adjusted(8, 8, -8, -8);
        p.drawRect(frame);
        p.drawText(frame, Qt::AlignCenter, caption);
    });
}

QByteArray GlassPicture() {
    return Picture(u"PNG"_s, {64, 64}, [](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        p.fillRect(0, 0, 64, 64, QColor(0xdfe9ee));
        p.setPen(QColor(0xc3d3dc));
        // Each line moves 64 to the right while it falls 64, so the loop starts at -64 to cover
        // the lower left half too: the line from (-34, 0) leaves the pane at (30, 64).
        for (int i = -64; i < 64; i += 6) p.drawLine(i, 0, i + 64, 64);
    });
}

QByteArray KeyPicture() {
    return Picture(u"PNG"_s, {300, 140}, [](QPainter& p) {
        p.setRenderHint(QPainter::Antialiasing);
        p.setPen(QPen(QColor(0x8a8f94), 18));
        p.drawEllipse(QPoint(65, 70), 38, 38);
        p.drawLine(112, 70, 270, 70);
        for (const int tooth : {230, 270}) p.drawLine(tooth, 70, tooth, 98);
    });
}
