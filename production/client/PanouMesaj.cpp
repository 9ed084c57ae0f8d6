// Draws the message as large as its place allows.
#include "production/client/PanouMesaj.h"

#include "platform/graphics/ColorQt.h"

#include <QLayout>
#include <QPainter>

namespace {
constexpr int InaltimeJos = 70;
constexpr int Margine = 12;
constexpr int FontNormal = 27; // pixels; more where a whole screen is free, less for long texts
constexpr int FontMinim = 13;
constexpr int Asezare = Qt::AlignCenter | Qt::TextWordWrap;

// White stays readable on all message colours but the bright ones. The colour of the window's own face is rest, not a message.
QColor CuloareText(TColor culoare) {
    if (culoare == clBtnFace) return {0x84, 0x8c, 0x94};
    const QColor fundal = QColorDinTColor(culoare);
    const double luminozitate = 0.299 * fundal.red() + 0.587 * fundal.green() + 0.114 * fundal.blue();
    return luminozitate > 110 ? QColor(0x1f, 0x29, 0x33) : QColor(Qt::white);
}
} // namespace

TPanouMesaj::TPanouMesaj(QWidget* parinte) : QWidget(parinte) {
    setObjectName(u"pnlMesajMare"_s);
    hide();
}

void TPanouMesaj::Arata(const QString& text, TColor fundal, bool inParteaDeJos) {
    FText = text;
    FFundal = fundal;
    FInParteaDeJos = inParteaDeJos;
    FaLoc(inParteaDeJos ? InaltimeJos : 0);
    Asaza();
    show();
    update();
}

void TPanouMesaj::FaLoc(int inaltime) { parentWidget()->layout()->setContentsMargins(0, 0, 0, inaltime); }

void TPanouMesaj::hideEvent(QHideEvent*) {
    if (isHidden()) FaLoc(0); // else it is the window that was hidden
}

void TPanouMesaj::Asaza() {
    QRect loc = parentWidget()->rect();
    if (FInParteaDeJos) loc.setTop(loc.bottom() + 1 - std::min(InaltimeJos, loc.height()));
    setGeometry(loc);
}

void TPanouMesaj::paintEvent(QPaintEvent*) {
    QPainter p(this);
    p.fillRect(rect(), QColorDinTColor(FFundal));
    p.setPen(CuloareText(FFundal));

    const QRect loc = rect().adjusted(Margine, Margine / 2, -Margine, -Margine / 2);
    QFont font;
    font.setFamilies({u"Arial"_s, u"Liberation Sans"_s, u"DejaVu Sans"_s});
    int marime = std::max(FontNormal, height() / 12);
    for (;; marime = marime * 9 / 10) {
        font.setPixelSize(marime);
        const QRect ocupat = QFontMetrics(font).boundingRect(loc, Asezare, FText);
        if (marime <= FontMinim || (ocupat.height() <= loc.height() && ocupat.width() <= loc.width())) break;
    }
    p.setFont(font);
    p.drawText(loc, Asezare, FText);
}
