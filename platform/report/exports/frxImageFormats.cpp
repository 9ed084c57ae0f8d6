// The three kinds of picture files.
#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/Imagini.h"
#include "platform/report/exports/frxEMFExportKS.h"
#include "platform/report/exports/frxJPEGExport.h"
#include "platform/report/exports/frxPNGExportKS.h"
#include "platform/report/frxResources.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

namespace {
// Turns a page picture into the bytes of one file format. PNG and JPEG encode the finished bitmap
// through FileOf, which writes to memory, while EMF replays the drawing into a metafile and so
// needs no bitmap. Each constructor sets the extension and the file dialog's filter text.
QByteArray FileOf(const QImage& image, const QString& extension, int quality) {
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    SalveazaImagine(image, file, extension, quality);
    return file.data();
}
} // namespace

TfrxPNGExportKS::TfrxPNGExportKS() {
    DefaultExt = u"png"_s;
    FilterDesc = frxResources(u"PNGexportFilter"_s);
}

QString TfrxPNGExportKS::GetDescription() { return frxResources(u"PNGexport"_s); }

// Only the low byte of the level counts, capped at 9: 6 stays 6, 12 gives 9, 256 gives 0.
QByteArray TfrxPNGExportKS::Encode() { return FileOf(Bitmap(), u"png"_s, std::min(CompresionLevel & 255, 9)); }

TfrxJPEGExport::TfrxJPEGExport() {
    DefaultExt = u"jpg"_s;
    FilterDesc = u"JPEG image (*.jpg)"_s;
}

QByteArray TfrxJPEGExport::Encode() { return FileOf(Bitmap(), u"jpg"_s, JPEGQuality); }

TfrxEMFExportKS::TfrxEMFExportKS() {
    DefaultExt = u"emf"_s;
    FilterDesc = u"EMF file"_s;
}

QString TfrxEMFExportKS::GetDescription() { return u"EMF export"_s; }

QSize TfrxEMFExportKS::SizeLimit() const {
    // Lifts the limit on the width only.
    return {std::numeric_limits<int>::max(), TfrxCustomImageExportKS::SizeLimit().height()};
}

QByteArray TfrxEMFExportKS::Encode() {
    EmfPaintDevice metafile(PictureSize().width(), PictureSize().height());
    {
        // The block ends the painter before the metafile's data is read.
        QPainter canvas(&metafile);
        Paint(canvas);
    }
    return metafile.Data();
}
