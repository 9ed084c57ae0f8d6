// A stored document as one thing to measure and to draw, be it a metafile or a raster picture.
#include "platform/graphics/EmfPicture.h"
#include "platform/graphics/Imagini.h"

#include <QImage>
#include <QPainter>
#include <QtEndian>

// A metafile tells its length at byte 48.
static bool Intreaga(const QByteArray& metafila) {
    // The size test comes first so that bytes 48 to 51 exist before they are read. Bytes behind
    // the stated length are accepted; a stated length beyond the end means a cut-off file.
    return metafila.size() >= 88 && qFromLittleEndian<quint32>(metafila.constData() + 48) <= quint64(metafila.size());
}

// Once Load has succeeded exactly one of the two is filled. The methods ask for Metafila first and
// otherwise take Raster.
struct TImagineDocument::TContinut {
    std::optional<EmfPicture> Metafila;
    QImage Raster;
};

TImagineDocument::TImagineDocument(std::shared_ptr<const TContinut> continut) : FContinut(std::move(continut)) {}

std::optional<TImagineDocument> TImagineDocument::Load(const QByteArray& bytes) {
    auto continut = std::make_shared<TContinut>();
    TTipImagine tip = TipImagine(bytes);
    // The length counts from the metafile's own start, so the header is taken off before the test.
    // A cut-off metafile is not tried as a raster: both members stay empty and Load returns
    // nothing.
    if (QByteArray metafila = FaraAntetGrafic(bytes); tip == tiMetafila && Intreaga(metafila))
        continut->Metafila = EmfPicture::Load(metafila);
    else if (tip == tiPNG || tip == tiJPEG)
        continut->Raster = CitesteImagineRaster(bytes);
    if (!continut->Metafila && continut->Raster.isNull()) return std::nullopt;
    return TImagineDocument(std::move(continut));
}

bool TImagineDocument::EsteMetafila() const { return FContinut->Metafila.has_value(); }
QSize TImagineDocument::Size() const { return EsteMetafila() ? FContinut->Metafila->Size() : FContinut->Raster.size(); }

void TImagineDocument::Draw(QPainter& painter, const QRectF& tinta) const {
    if (EsteMetafila()) return FContinut->Metafila->Play(painter, tinta);
    DeseneazaImagineScalata(painter, tinta, FContinut->Raster, FContinut->Raster.rect());
}
