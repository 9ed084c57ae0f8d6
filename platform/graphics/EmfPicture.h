// Enhanced metafiles (EMF), the form in which documents, window pictures and report pages are stored: reading them.
// Their records are played on a QPainter as vectors. Writing is EmfPaintDevice.h.
#pragma once

#include <QByteArray>
#include <QImage>
#include <QRectF>
#include <QSize>
#include <QString>
#include <memory>
#include <optional>

class QPainter;

// An immutable picture, cheap to copy; several threads may play one at a time.
// Files come from outside: what is damaged is left out, nothing raises, and the program's log gets one line per picture.
class EmfPicture {
public:
    // Nothing when the bytes are no metafile. The name (a file, a table's field) tells the log which picture it was.
    static std::optional<EmfPicture> Load(const QByteArray& bytes, const QString& name = {});

    QSize Size() const; // pixels at the resolution it was made for, at least 1 × 1
    void Play(QPainter& painter,
              const QRectF& target) const; // stretched into the target; the painter is left as it was
    QImage ToImage(QSize size) const; // on white, antialiased; null for an empty size or one above 64 million pixels

private:
    EmfPicture() = default;
    struct TFile;
    std::shared_ptr<TFile> FFile;
};
