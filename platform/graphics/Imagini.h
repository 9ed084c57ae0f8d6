// Pictures as files and database fields hold them: telling their kind, showing stored documents, writing.
#pragma once

#include "platform/base/Exception.h"

#include <QByteArray>
#include <QSize>
#include <memory>
#include <optional>

class QIODevice;
class QImage;
class QPainter;
class QRectF;

enum TTipImagine { tiNimic = 0, tiPNG = 1, tiDXF = 2, tiMetafila = 3, tiJPEG = 4, tiBitmap = 5, tiZIP = 6 };

// Told by the first bytes alone; tiNimic when they are unknown. The header that older programs put before a bitmap in a
// graphic field is looked through.
TTipImagine TipImagine(const QByteArray& bytes);
QByteArray FaraAntetGrafic(const QByteArray& bytes); // the bytes behind that header; all of them when there is none

// A raster picture from outside: PNG, JPEG, BMP or GIF, at most 256 MB decoded. Null when it is damaged or anything
// else.
QImage CitesteImagineRaster(const QByteArray& bytes);

// A stored picture, vector or raster. Cheap to copy.
class TImagineDocument {
public:
    static std::optional<TImagineDocument> Load(const QByteArray& bytes); // metafile, PNG or JPEG; nothing else

    bool EsteMetafila() const;
    QSize Size() const;                                      // pixels; a metafile's own size
    void Draw(QPainter& painter, const QRectF& tinta) const; // stretched into the target, smoothly

private:
    struct TContinut;
    explicit TImagineDocument(std::shared_ptr<const TContinut> continut);
    std::shared_ptr<const TContinut> FContinut;
};

// A part of a picture stretched into the target, smoothly also where it shrinks much.
void DeseneazaImagineScalata(QPainter& painter, const QRectF& tinta, const QImage& imagine, const QRectF& parte);

// A picture could not be written.
class EGdipError : public Exception {
public:
    EGdipError(int status, const QString& text) : Exception(text), FStatus(status) {}
    int Status() const { return FStatus; }
    QString ClassName() const override { return u"EGdipError"_s; }

private:
    int FStatus;
};

// Writes by extension, without regard to case and with or without its point: "png", "jpg", "jpeg", "bmp" (24 bits; 1
// bit for monochrome pictures). Quality: JPEG 1 to 100, 90 when -1; PNG the compression level 0 to 9, 7 when -1. JPEG
// and BMP lay transparent pictures on white. Raises EGdipError for another extension, a null picture or a failed write.
void SalveazaImagine(const QImage& imagine, QIODevice& iesire, const QString& extensie, int calitate = -1);
