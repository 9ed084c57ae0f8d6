// The file of a metafile: its header, which tells the size, and its entry to the player.
#include "platform/graphics/EmfPicture.h"

#include "platform/base/NVLog.h"
#include "platform/graphics/EmfPlayer.h"

#include <QPainter>
#include <atomic>

namespace {
// Checks the header of a metafile, works out its frame in pixels and stretches that frame over a
// target. Load takes everything it needs from the first 88 bytes and keeps the whole file in a
// TFile that copies of the picture share. Play builds one transform from frame to painter and
// leaves the records to an EmfPlayer; ToImage is Play on a white image.
constexpr double LargestSize = 1e6; // pixels
constexpr qint64 LargestImage = 64 << 20;
constexpr quint32 ShortestHeader = 88;

void Report(const QString& name, const QString& what) {
    TNVLog::ScrieInLog(u"Metafile %1: %2"_s.arg(name.isEmpty() ? u"(without name)"_s : name, what));
}
} // namespace

// After Load only Reported changes, which is why it alone is atomic.
struct EmfPicture::TFile {
    QByteArray Bytes;
    QString Name;
    QRectF Frame; // what is shown, in the pixels of the device that it was made for
    QSizeF PixelsPerMm;
    std::atomic<bool> Reported = false;
};

std::optional<EmfPicture> EmfPicture::Load(const QByteArray& bytes, const QString& name) {
    // The view is cut to the bytes that exist, so a short file fails the size test before a field
    // is read.
    const EmfRecord r(emrHeader, QByteArrayView(bytes).first(std::min<qsizetype>(bytes.size(), ShortestHeader)));
    if (r.Size() < ShortestHeader || r.U32(0) != emrHeader || r.U32(4) < ShortestHeader || r.U32(40) != EmfSignature) {
        Report(name, u"not loaded, its first record is no metafile header"_s);
        return {};
    }
    auto file = std::make_shared<TFile>();
    file->Bytes = bytes;
    file->Name = name;
    QSizeF pixels(r.I32(72), r.I32(76)), mm(r.I32(80), r.I32(84));
    if (pixels.width() > 0 && pixels.height() > 0 && mm.width() > 0 && mm.height() > 0) {
        file->PixelsPerMm = QSizeF(pixels.width() / mm.width(), pixels.height() / mm.height());
        // The frame is written in whole 0.01 mm; a size that this rounding can have moved is taken back to whole pixels.
        auto size = [](double hundredths, double pixelsPerMm) {
            // 800 pixels at 96 dpi are written as 21167 hundredths, which gives 800.013 here; half
            // a hundredth is 0.019 pixels, so the result is 800.
            double n = hundredths * pixelsPerMm / 100, whole = std::round(n);
            return std::abs(n - whole) <= pixelsPerMm / 200 + 1e-9 ? whole : n;
        };
        QRectF frame = r.Rect(24);
        file->Frame =
            QRectF(frame.x() * file->PixelsPerMm.width() / 100, frame.y() * file->PixelsPerMm.height() / 100,
                   size(frame.width(), file->PixelsPerMm.width()), size(frame.height(), file->PixelsPerMm.height()));
    } else {
        file->PixelsPerMm = QSizeF(96 / 25.4, 96 / 25.4);
    }
    // Frame is still empty here when the device sizes were unusable; the bounds stand in for it.
    if (file->Frame.width() <= 0 || file->Frame.height() <= 0)
        file->Frame = r.Rect(8).adjusted(0, 0, 1, 1); // inclusive
    // At least 1, because Play divides by both sides.
    file->Frame.setWidth(std::clamp(file->Frame.width(), 1., LargestSize));
    file->Frame.setHeight(std::clamp(file->Frame.height(), 1., LargestSize));
    EmfPicture picture;
    picture.FFile = std::move(file);
    return picture;
}

QSize EmfPicture::Size() const { return FFile->Frame.size().toSize(); }

void EmfPicture::Play(QPainter& painter, const QRectF& target) const {
    const QRectF& frame = FFile->Frame;
    if (!painter.isActive() || !(target.width() > 0 && target.height() > 0)) return;
    // Applied from left to right. The painter's own transform is included because the player
    // resets it. With a frame of 400 at x 10 and a target of 200 at x 50, x 210 becomes 200, 100,
    // then 150.
    QTransform toTarget = QTransform::fromTranslate(-frame.x(), -frame.y()) *
                          QTransform::fromScale(target.width() / frame.width(), target.height() / frame.height()) *
                          QTransform::fromTranslate(target.x(), target.y()) * painter.combinedTransform();
    QString damage = EmfPlayer(painter, toTarget, FFile->PixelsPerMm).Play(FFile->Bytes);
    // The exchange lets one thread win, so a picture played by several is logged once.
    if (!damage.isEmpty() && !FFile->Reported.exchange(true)) Report(FFile->Name, damage);
}

QImage EmfPicture::ToImage(QSize size) const {
    // The product is taken in 64 bits, since two large sides would overflow an int.
    if (size.isEmpty() || qint64(size.width()) * size.height() > LargestImage) return {};
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    Play(painter, QRectF(QPointF(0, 0), size));
    return image;
}
