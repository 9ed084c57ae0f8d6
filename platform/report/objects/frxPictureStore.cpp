// Remembers decoded pictures and counts their memory.
#include "platform/report/objects/frxPictureStore.h"

#include "platform/graphics/ColorQt.h"
#include "platform/report/frxLimits.h"

// Answers repeated requests from two hash tables, one keyed by the file's bytes, the other by
// source picture and colour. Each miss adds its sizes to one running total through Count, which
// throws once the limit is passed. Clear empties both tables and the total together, since the
// total stands for what they hold.
TfrxPicture TfrxPictureStore::Load(const QByteArray& bytes) {
    if (const auto known = FLoaded.constFind(bytes); known != FLoaded.cend()) return *known;
    Count(bytes.size());
    const TfrxPicture picture = TfrxPicture::Load(bytes);
    Count(picture.DecodedBytes());
    return FLoaded[bytes] = picture;
}

TfrxPicture TfrxPictureStore::WithoutColor(const TfrxPicture& picture, TColor color) {
    const std::pair key(picture.Key(), color);
    if (const auto known = FCutOuts.constFind(key); known != FCutOuts.cend()) return known->Result;
    // Counted before the conversion, at 4 bytes a pixel: 1000 by 500 pixels add 2,000,000, and a
    // picture that passes the limit is not converted.
    Count(qint64(picture.Size().width()) * picture.Size().height() * qint64(sizeof(QRgb)));
    QImage image = picture.Image().convertToFormat(QImage::Format_ARGB32);
    const QRgb gone = QColorDinTColor(color).rgb();
    for (int y = 0; y < image.height(); ++y) {
        auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
        std::replace(line, line + image.width(), gone, QRgb(0));
    }
    return FCutOuts.insert(key, {picture, TfrxPicture(image)})->Result;
}

void TfrxPictureStore::Clear() {
    FLoaded.clear();
    FCutOuts.clear();
    FBytes = 0;
}

void TfrxPictureStore::Count(qint64 bytes) {
    if ((FBytes += bytes) > FLimits.Bytes) throw EfrxStopped(u"too many large pictures"_s);
}
