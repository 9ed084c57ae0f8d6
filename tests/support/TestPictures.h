// Small pictures for tests, as bytes.
#pragma once

#include "platform/graphics/EmfPaintDevice.h"
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

// A picture of noise, so that half a file is half a picture.
inline QByteArray TestPicture(const char* extension, int width, int height) {
    QImage i(width, height, QImage::Format_RGB32);
    quint32 n = 1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) i.setPixel(x, y, 0xFF000000 | (n = n * 1664525 + 1013904223) >> 8);
    QBuffer b;
    b.open(QIODevice::WriteOnly);
    SalveazaImagine(i, b, extension);
    return b.data();
}

// A metafile whose left part is red.
inline QByteArray TestMetafile(int width, int height, int red) {
    EmfPaintDevice emf(width, height);
    QPainter p(&emf);
    p.fillRect(0, 0, red, height, Qt::red);
    p.end();
    return emf.Data();
}
