// Stored documents and pictures, made ready for a browser at the size in which it shows them.
#pragma once

#include "KSComponents/drawing/KSDefs.h"

#include <QByteArray>

class QJsonObject;

namespace ClientSrv {

// A metafile, PNG or JPEG as a JPEG. With a height of 0 or less the picture gets the margins, which are percentages, and a
// metafile the width; otherwise it is centred in a box of these proportions, 5 pixels from its edges, and a metafile gets this
// size. Other bytes come back as they are; nothing for a damaged picture or fewer than 4 bytes. Any thread.
QByteArray ConvertesteImagineInJPEG(const QByteArray& sursa, int latime, int inaltime, const TNVBorder& margini);

QString AdresaImagine(const QByteArray& imagine); // holds the picture itself; empty for none

// The address of a stored picture for a page that fits it into its place. The arguments are those of the conversion, which is
// spared a whole PNG or JPEG of modest size that needs no margins: the browser shows that one just as well as it is.
QString AdresaImagineStocata(const QByteArray& sursa, int latime, int inaltime, const TNVBorder& margini);

// The size of an element of the page, as its event "size" tells it.
struct TMarimeInPagina {
    int Latime = 0, Inaltime = 0; // CSS pixels
    double devicePixelRatio = 1;

    static TMarimeInPagina Din(const QJsonObject& args); // kept within what a screen can have
    int Pixeli(int css) const { return int(css * devicePixelRatio); }
};
inline constexpr int LatimeBaraDerulare = 20; // CSS pixels that a document leaves free beside it

} // namespace ClientSrv
