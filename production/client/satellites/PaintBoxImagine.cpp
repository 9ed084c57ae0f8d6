// Paints one picture as large as its place allows.
#include "production/client/satellites/PaintBoxImagine.h"

#include "KSComponents/drawing/Imagini.h"

#include <QBuffer>
#include <QPainter>

// Keeps the encoded bytes of a picture and a pixmap rendered from them. SetImagine drops the
// pixmap and the next paint renders it anew; later paints only copy it while the box keeps its
// size in device pixels.
TPaintBoxImagine::TPaintBoxImagine() { setMinimumSize(40, 40); }

void TPaintBoxImagine::SetImagine(QIODevice* flux) {
    FImagine = flux ? flux->readAll() : QByteArray();
    FDesenata = {};
    update();
}

void TPaintBoxImagine::paintEvent(QPaintEvent*) {
    // Counted in device pixels: a box of 100 x 80 at ratio 1.5 needs a pixmap of 150 x 120.
    const QSize pixeli = size() * devicePixelRatioF();
    if (FDesenata.size() != pixeli) {
        constexpr int Margine = 15;
        FDesenata = QPixmap(pixeli);
        FDesenata.setDevicePixelRatio(devicePixelRatioF());
        FDesenata.fill(palette().color(QPalette::Base));
        QPainter p(&FDesenata);
        p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        QBuffer flux(&FImagine);
        flux.open(QIODevice::ReadOnly);
        if (!FImagine.isEmpty()) DeseneazaImagineDinStream(flux, p, rect(), true, 0, Margine);
    }
    QPainter(this).drawPixmap(0, 0, FDesenata);
}
