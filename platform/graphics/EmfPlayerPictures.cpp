// The bitmaps of a metafile, which lie in its records as headers and bits of bitmap files.
#include "platform/graphics/EmfPlayer.h"
#include "platform/graphics/Imagini.h"

#include <QPainter>
#include <cstring>

namespace {
constexpr qint64 LargestPicture = 64 << 20; // pixels
}

// The description gives the places and lengths of header and bits. `lines`: how many of the picture's lines the record
// holds, 0 all. Translucent: 32-bit pixels whose fourth byte is their opacity, the colours multiplied by it.
QImage EmfPlayer::ReadDib(const EmfRecord& r, quint32 description, bool translucent, quint32 lines) {
    QByteArray header = r.Bytes(r.U32(description), r.U32(description + 4)).toByteArray();
    QByteArrayView bits = r.Bytes(r.U32(description + 8), r.U32(description + 12));
    const EmfRecord h(0, header);
    const bool old = h.U32(0) < 40; // with 16-bit sizes
    qint64 width = old ? quint16(h.I16(4)) : h.I32(4), height = old ? quint16(h.I16(6)) : h.I32(8);
    const int depth = old ? h.I16(10) : h.I16(14);
    const quint32 packing = old ? 0 : h.U32(16);
    if (lines > 0 && lines < std::abs(height) && !old) {
        height = height < 0 ? -qint64(lines) : qint64(lines);
        qToLittleEndian(qint32(height), header.data() + 8);
    }
    const qint64 rows = std::abs(height), rowBytes = (width * depth + 31) / 32 * 4;
    if (width <= 0 || rows == 0 || width > LargestPicture / rows)
        throw EEmfRecord(u"a picture of %1 × %2"_s.arg(width).arg(height));
    if ((packing == 0 || packing == 3) && (depth <= 0 || rowBytes * rows > bits.size()))
        throw EEmfRecord(u"a picture whose bits are cut short"_s);
    FPixelsLeft -= width * rows;
    if (FPixelsLeft < 0) throw EEmfRecord(u"too many pictures"_s);

    if (translucent && depth == 32 && packing == 0) {
        QImage image(int(width), int(rows), QImage::Format_ARGB32_Premultiplied);
        for (int y = 0; y < rows; ++y)
            std::memcpy(image.scanLine(int(height > 0 ? rows - 1 - y : y)), bits.data() + y * rowBytes,
                        size_t(rowBytes));
        return image;
    }
    QByteArray file(14, 0); // the head of a bitmap file: "BM", its length, where the bits begin
    file[0] = 'B';
    file[1] = 'M';
    qToLittleEndian(quint32(14 + header.size() + bits.size()), file.data() + 2);
    qToLittleEndian(quint32(14 + header.size()), file.data() + 10);
    QImage image = CitesteImagineRaster(file + header + bits.toByteArray());
    if (image.isNull()) throw EEmfRecord(u"a picture that cannot be read"_s);
    return image;
}

void EmfPlayer::Picture(const EmfRecord& r) {
    if (r.Type() == emrStretchDIBits || r.Type() == emrSetDIBitsToDevice) {
        const bool stretched = r.Type() == emrStretchDIBits;
        QRectF source(r.Point(32), QSizeF(r.I32(40), r.I32(44)));
        QRectF target(r.Point(24), stretched ? QSizeF(r.I32(72), r.I32(76)) : source.size());
        quint32 first = stretched ? 0 : r.U32(68), lines = stretched ? 0 : r.U32(72);
        QImage image = ReadDib(r, 48, false, lines);
        // Where the lines run upwards, the source and the first line count from the bottom.
        const EmfRecord header(0, r.Bytes(r.U32(48), 12));
        qint32 height = header.U32(0) < 40 ? header.I16(6) : header.I32(8);
        double top = first;
        if (height > 0) {
            source.moveTop(height - source.y() - source.height());
            top = double(height) - first - image.height();
        }
        return DrawPicture(target, image, source.translated(0, -top), stretched ? r.U32(68) : picCopy, 1);
    }

    QRectF target(r.Point(24), QSizeF(r.I32(32), r.I32(36)));
    const bool blend = r.Type() == emrAlphaBlend;
    if (r.U32(88) == 0)
        return blend ? void() : DrawPicture(target, {}, {}, r.U32(40), 1); // no picture: the brush or a colour
    QImage image = ReadDib(r, 84, blend && r.U8(43) != 0);
    QRectF source(r.Point(44), r.Type() == emrBitBlt ? target.size() : QSizeF(r.I32(100), r.I32(104)));
    DrawPicture(target, image, source, blend ? quint32(picCopy) : r.U32(40), blend ? r.U8(42) / 255. : 1);
}

// Target in logical coordinates, source in the picture's pixels; a negative size mirrors.
void EmfPlayer::DrawPicture(QRectF target, const QImage& image, QRectF source, quint32 operation, double opacity) {
    FPainter.save();
    FPainter.setRenderHint(QPainter::Antialiasing, false); // neighbouring strips of one picture must not show a seam
    FPainter.setRenderHint(QPainter::SmoothPixmapTransform);
    auto combine = [this](QPainter::CompositionMode mode) {
        if (FCombinesPixels) FPainter.setCompositionMode(mode);
    };
    QPainterPath area = LogicalRect(target.normalized());
    switch (operation) {
    case picBlack: FPainter.fillPath(area, Qt::black); break;
    case picWhite: FPainter.fillPath(area, Qt::white); break;
    case picInvert:
        combine(QPainter::RasterOp_NotDestination);
        FPainter.fillPath(area, Qt::black);
        break;
    case picBrush: {
        quint32 former = std::exchange(FState.RasterOperation, quint32(ropCopy));
        Paint(area, true, false);
        FState.RasterOperation = former;
        break;
    }
    default:
        if (image.isNull() || source.width() == 0 || source.height() == 0) break;
        if (operation == picAnd) combine(QPainter::RasterOp_SourceAndDestination);
        if (operation == picOr) combine(QPainter::RasterOp_SourceOrDestination);
        QTransform t = QTransform::fromTranslate(-source.x(), -source.y()) *
                       QTransform::fromScale(target.width() / source.width(), target.height() / source.height()) *
                       QTransform::fromTranslate(target.x(), target.y()) * FToTarget;
        QRectF part = source.normalized() & QRectF(image.rect());
        if (part.isEmpty()) break;
        FPainter.setOpacity(FPainter.opacity() * opacity);
        if (t.type() > QTransform::TxScale) {
            FPainter.setTransform(t);
            FPainter.drawImage(part, image, part);
        } else if (t.m11() > 0 && t.m22() > 0) {
            FPainter.drawImage(t.mapRect(part), image, part);
        } else { // mirrored beforehand: the painter blurs what it mirrors itself
            FPainter.drawImage(t.mapRect(part), image.copy(part.toAlignedRect()).mirrored(t.m11() < 0, t.m22() < 0));
        }
    }
    FPainter.restore();
}
