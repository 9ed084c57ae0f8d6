// A picture of a template or a data field, raster or metafile. A value with cheap copies.
#pragma once

#include "platform/graphics/EmfPicture.h"

class TfrxPicture {
public:
    TfrxPicture() = default;
    explicit TfrxPicture(const QImage& image) : FImage(image) {}
    // The bytes of a picture file, also behind the class name that templates put first. Empty when they are no picture;
    // raises Exception for one that is too large.
    static TfrxPicture Load(const QByteArray& bytes);

    bool IsEmpty() const { return FImage.isNull() && !FMetafile; }
    QSize Size() const { return FMetafile ? FMetafile->Size() : FImage.size(); }
    qint64 DecodedBytes() const { return FImage.sizeInBytes(); }
    qint64 Key() const; // the same for copies of one picture, as long as one of them lives
    QImage Image() const;
    QByteArray Bytes() const; // that Load reads
    void Draw(QPainter& canvas, const QRectF& target) const;

private:
    QImage FImage;
    std::optional<EmfPicture> FMetafile;
    QByteArray FBytes; // as loaded
};
