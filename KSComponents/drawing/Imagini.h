// Pictures of every kind that the system meets, as QImage. A null picture stands for "none".
//
// They come from outside (blobs, data folder, order files): damaged, truncated and unknown ones answer null or tiNimic
// and leave one line in the log; nothing here raises.
#pragma once

#include "platform/graphics/Imagini.h"

#include <QString>
#include <functional>

class QRect;
class TField;
class TKSGraphicsGlobal;

// Reads a file of the data folder by its sub-path, e.g. "Images\Usa.png"; nothing when it is missing.
using TCitesteFisier = std::function<std::optional<QByteArray>(const QString&)>;

// The picture whatever its format, from the device's position on; with both sizes above 0 scaled to exactly that size.
QImage CreateBitmapFromStream(TKSGraphicsGlobal& G, QIODevice& flux, int latime = 0, int inaltime = 0);
QImage CreateBitmapFromFile(TKSGraphicsGlobal& G, const QString& fisier, int latime = 0, int inaltime = 0);
QImage CreateBitmapFromField(TKSGraphicsGlobal& G, const TField& camp); // of a blob field, also from a ZIP
QByteArray CreateImageStreamFromField(const TField& camp);              // the bytes without the graphic header

// Fills the bitmap and tells its kind. The sizes bound drawings and metafiles; other pictures keep their own size.
TTipImagine LoadBitmapFromStream(TKSGraphicsGlobal& G, QImage& bitmap, QIODevice& flux, int latime = 0,
                                 int inaltime = 0);

// The same from a blob field (also a ZIP of a Windows bitmap) or from the file below "Images\" that a text field names;
// an empty or missing field takes fisierImplicit.
TTipImagine LoadBitmapFromField(TKSGraphicsGlobal& G, QImage& bitmap, const TField* camp, int latime, int inaltime,
                                const QString& fisierImplicit, const TCitesteFisier& citeste);

// Draws a metafile, PNG or JPEG into the rectangle less the margin on every side and less the offset at the top:
// filled, or undistorted at the top left of that area. Anything else draws nothing.
void DeseneazaImagineDinStream(QIODevice& flux, QPainter& painter, const QRect& rect, bool pastreazaProportiile,
                               int deplasareSus = 0, int margine = 0);

QImage RotesteBitmap90(const QImage& imagine);             // clockwise: the top edge becomes the right edge
QImage RotesteBitmap(const QImage& imagine, double grade); // clockwise, in a transparent picture large enough for it
QImage AlbTransparent(const QImage& imagine);              // pure white made transparent

// A sub-path below "Images\": not empty, no "..", no ":", not starting with a separator.
bool NumeImagineValid(const QString& nume);
