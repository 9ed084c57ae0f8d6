// Each of the four cases gives the size of the sheet and the picture's place on it; one routine then draws.
#include "production/webclient/ConversieImagini.h"

#include "KSComponents/text/Numere.h"
#include "platform/base/NVLog.h"
#include "platform/graphics/Imagini.h"

#include <QBuffer>
#include <QImage>
#include <QJsonObject>
#include <QPainter>
#include <QSemaphore>
#include <QThread>

namespace ClientSrv {
namespace {

constexpr int MargineCasuta = 5;        // pixels
// Ten minutes.
constexpr int AsteptareLacat = 600'000; // ms
// At four bytes a pixel, a sheet of this size takes 256 MB.
constexpr double CeiMaiMultiPixeli = 64e6;
constexpr qsizetype CeaMaiMareNeconvertita = 1 << 20; // bytes

// A picture takes a processor and many megabytes: no more are converted at once than there are processors.
QSemaphore LacatImagini(QThread::idealThreadCount());

// Both are in pixels of the finished sheet, which Deseneaza creates and fills.
struct TAsezare {
    QSize Foaie;
    QRect Imagine;
};

// All margins are taken from the picture's width, the upper and lower ones divided by 130. For
// 1000 x 1400, a width of 550, Left 10 and Top 13, both margins are 100 and the scale is 550 /
// 1100 = 0.5. The sheet is 550 x 700, with the picture at (50, 50), 500 x 650.
TAsezare MetafilaPeLatime(QSize imagine, int latime, const TNVBorder& margini) {
    const auto pixeli = [&](int margine, double impartitor) {
        return RoundSigur(double(imagine.width()) * margine / impartitor);
    };
    const double stanga = pixeli(margini.Left, 100), dreapta = pixeli(margini.Right, 100),
                 sus = pixeli(margini.Top, 130), jos = pixeli(margini.Bottom, 130);
    const double scara = latime / (imagine.width() + stanga + dreapta);
    const auto scalat = [&](double x) { return RoundSigur(std::trunc(x * scara)); };
    // The height leaves out the upper and lower margins: they take their room from the picture,
    // which is squeezed.
    const int inaltime = scalat(imagine.height());
    return {{latime, inaltime},
            {scalat(stanga), scalat(sus), latime - scalat(stanga + dreapta), inaltime - scalat(sus + jos)}};
}

// The sheet is the box itself. A picture of 1000 x 500 in a box of 210 x 210 has 200 x 200 free,
// becomes 200 x 100 and lands at (5, 55).
TAsezare MetafilaInCasuta(QSize imagine, QSize casuta) {
    const QSizeF liber = casuta - QSize(2 * MargineCasuta, 2 * MargineCasuta);
    const QSizeF marime = QSizeF(imagine).scaled(liber, Qt::KeepAspectRatio), rest = (liber - marime) / 2;
    return {casuta,
            {RoundSigur(rest.width() + MargineCasuta), RoundSigur(rest.height() + MargineCasuta),
             RoundSigur(marime.width()), RoundSigur(marime.height())}};
}

// The picture keeps its pixels and the sheet grows around it. For 800 x 600 with Left 10, Right 5
// and Top 20, the sheet is 920 x 720 and the picture is at (80, 120). Here the upper and lower
// margins are shares of the height.
TAsezare RasterCuMargini(QSize imagine, const TNVBorder& m) {
    const double w = imagine.width(), h = imagine.height();
    return {{RoundSigur(w * (1 + (double(m.Left) + m.Right) / 100)),
             RoundSigur(h * (1 + (double(m.Top) + m.Bottom) / 100))},
            {QPoint(RoundSigur(w * m.Left / 100), RoundSigur(h * m.Top / 100)), imagine}};
}

// Instead of shrinking the picture, enlarges the box until it encloses it, so only the proportions
// of the box count. For 800 x 600 and a square box the interior is 800 x 800, the sheet 810 x 810
// and the picture at (5, 105).
TAsezare RasterInCasuta(QSize imagine, QSize casuta) {
    const QSizeF interior = QSizeF(casuta).scaled(imagine, Qt::KeepAspectRatioByExpanding),
                 rest = (interior - imagine) / 2;
    return {{RoundSigur(interior.width() + 2 * MargineCasuta), RoundSigur(interior.height() + 2 * MargineCasuta)},
            {QPoint(RoundSigur(rest.width() + MargineCasuta), RoundSigur(rest.height() + MargineCasuta)), imagine}};
}

QByteArray Deseneaza(const TImagineDocument& imagine, const TAsezare& asezare) {
    // Checked before the sheet is allocated; the product is taken in double because it could
    // overflow an int.
    if (asezare.Foaie.isEmpty() || double(asezare.Foaie.width()) * asezare.Foaie.height() > CeiMaiMultiPixeli)
        return {};
    QImage foaie(asezare.Foaie, QImage::Format_RGB32);
    // A new QImage holds undefined pixels, and JPEG has no transparency: what the picture leaves
    // open comes out white.
    foaie.fill(Qt::white);
    {
        // The painter ends with this block, before the sheet is encoded.
        QPainter painter(&foaie);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
        imagine.Draw(painter, asezare.Imagine);
    }
    QBuffer jpeg;
    jpeg.open(QIODevice::WriteOnly);
    SalveazaImagine(foaie, jpeg, u"jpg"_s);
    return jpeg.data();
}

// Looks only at the first and last bytes, without decoding. A file cut short lacks its end mark
// and so goes through the conversion.
bool EsteRasterIntreg(const QByteArray& sursa) {
    return (sursa.startsWith("\x89PNG") && sursa.endsWith("IEND\xae\x42\x60\x82")) ||
           (sursa.startsWith("\xff\xd8") && sursa.endsWith("\xff\xd9"));
}

} // namespace

QByteArray ConvertesteImagineInJPEG(const QByteArray& sursa, int latime, int inaltime, const TNVBorder& margini) {
    if (sursa.size() < 4) return {};
    // The length is given for the last mark because its zero bytes would end an ordinary C string
    // after the first byte.
    const bool cunoscuta =
        sursa.startsWith("\x89PNG") || sursa.startsWith('\xff') || sursa.startsWith(QByteArrayView("\1\0\0\0", 4));
    // Unknown bytes don't wait for a place. A known picture that gets none in time is returned
    // unconverted too.
    if (!cunoscuta || !LacatImagini.tryAcquire(1, AsteptareLacat)) return sursa;
    // Created only once the place is taken, it gives it back on every way out, exceptions
    // included.
    const QSemaphoreReleaser elibereaza(LacatImagini);
    const std::optional<TImagineDocument> imagine = TImagineDocument::Load(sursa);
    if (!imagine) return {};
    const QSize marime = imagine->Size(), casuta(latime, inaltime);
    try {
        // A metafile can be drawn at the requested size without loss; a raster keeps its own
        // pixels and leaves the scaling to the browser.
        if (imagine->EsteMetafila())
            return Deseneaza(*imagine, inaltime <= 0 ? MetafilaPeLatime(marime, latime, margini)
                                                     : MetafilaInCasuta(marime, casuta));
        return Deseneaza(*imagine, inaltime <= 0 ? RasterCuMargini(marime, margini) : RasterInCasuta(marime, casuta));
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
        return {};
    }
}

QString AdresaImagine(const QByteArray& imagine) {
    // Browsers tell the kind of a raster picture from its bytes.
    return imagine.isEmpty() ? QString() : u"data:image/jpeg;base64,"_s + QString::fromLatin1(imagine.toBase64());
}

QString AdresaImagineStocata(const QByteArray& sursa, int latime, int inaltime, const TNVBorder& margini) {
    // Margins count only without a height, as in the conversion. A whole PNG of 300 KB with Left
    // 10 and a height of 200 is therefore passed on untouched.
    const bool cuMargini = inaltime <= 0 && (margini.Left || margini.Right || margini.Top || margini.Bottom);
    const bool caAtare = !cuMargini && sursa.size() <= CeaMaiMareNeconvertita && EsteRasterIntreg(sursa);
    return AdresaImagine(caAtare ? sursa : ConvertesteImagineInJPEG(sursa, latime, inaltime, margini));
}

// Missing numbers give a size of 0 and a ratio of 1. With both limits reached, Pixeli gives at
// most 8000 * 4 = 32000.
TMarimeInPagina TMarimeInPagina::Din(const QJsonObject& args) {
    constexpr double CeaMaiMare = 8000;
    const auto css = [&](const QString& nume) { return int(std::clamp(args[nume].toDouble(), 0.0, CeaMaiMare)); };
    return {css(u"width"_s), css(u"height"_s), std::clamp(args[u"devicePixelRatio"_s].toDouble(1), 0.25, 4.0)};
}

} // namespace ClientSrv
