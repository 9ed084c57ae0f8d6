// Helpers of the desktop windows.
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"

#include "platform/desktop/GridColumn.h"
#include "platform/graphics/ColorQt.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QPainter>
#include <QPalette>
#include <QSignalBlocker>

// Moves the focus, selects combo box items, sets check marks and paints the text of grid cells.
// The functions keep no state between calls. Where a change must stay silent, a QSignalBlocker
// holds the control's signals back until the function returns; the one selection that counts as a
// user's choice emits the signal itself.
void FocuseazaDacaVizibil(QWidget* control) {
    if (!control) return;
    const QWidget* taker = control;
    while (taker->focusProxy()) taker = taker->focusProxy();
    // Qt passes the focus on to the proxy, so the policy that counts is that of the last widget in
    // the chain.
    if (control->isVisible() && control->isEnabled() && taker->focusPolicy() != Qt::NoFocus) control->setFocus();
}

void SelecteazaInComboDupaText(QComboBox& combo, const QString& text) {
    if (combo.count() > 0) {
        const QSignalBlocker quiet(combo);
        // Without a match findText gives -1, which becomes item 0. The blocker ends with this
        // block, so that the signal below gets through.
        combo.setCurrentIndex(std::max(0, combo.findText(text, Qt::MatchFixedString)));
    }
    combo.update(); // which it does at its own signal
    Q_EMIT combo.activated(combo.currentIndex());
}

bool SelecteazaInKSComboDupaText(QComboBox& combo, const QString& text, int implicit) {
    const QSignalBlocker quiet(combo);
    const int found = combo.findText(text, Qt::MatchFixedString);
    combo.setCurrentIndex(found >= 0 ? found : implicit);
    // The hint is emptied in the other cases, lest one from an earlier call remain.
    combo.setPlaceholderText(found < 0 && implicit == -1 ? text : QString());
    combo.update();
    return combo.currentIndex() >= 0;
}

void SeteazaCheckFaraClick(QCheckBox& check, bool bifat) {
    const QSignalBlocker quiet(check);
    check.setChecked(bifat);
}

void DeseneazaTextInCelulaGrid(QPainter& painter, const QRect& celula, bool selectata, TTextAlign aliniere,
                               QString text, TColor font, TColor fundal) {
    text = OnOneLine(std::move(text));

    // On a desktop whose tables are white the colours are the system's own, else the theme's.
    const QPalette palette = QApplication::palette();
    const bool ownTheme = palette.color(QPalette::Base) != QColorDinTColor(clWindow);
    QColor textColor, background;
    if (fundal != -1) background = QColorDinTColor(fundal);
    if (font != -1) {
        textColor = QColorDinTColor(font);
    } else {
        textColor = ownTheme ? palette.color(selectata ? QPalette::HighlightedText : QPalette::Text)
                             : QColorDinTColor(clWindowText);
        if (fundal == -1)
            background = ownTheme ? palette.color(selectata ? QPalette::Highlight : QPalette::Base)
                                  : QColorDinTColor(selectata ? clGradientActiveCaption : clWindow);
    }

    const QFontMetrics metrics = painter.fontMetrics();
    // The right edge is left plus width, since QRect::right() is one less. For a cell at 10, 100
    // wide, and a text of 40, x becomes 67 at the right, 40 in the centre and 12 at the left.
    const int width = metrics.horizontalAdvance(text), left = celula.left(), right = left + celula.width();
    const int x = aliniere == taRight    ? right - 3 - width
                  : aliniere == taCenter ? (left + right - width) / 2
                                         : left + 2;
    const int y = (2 * celula.top() + celula.height() - metrics.height()) / 2;
    const QRect inner = celula.adjusted(0, 1, 0, -1);
    painter.save();
    painter.setClipRect(inner, Qt::IntersectClip);
    if (background.isValid()) painter.fillRect(inner, background);
    painter.setPen(textColor);
    painter.drawText(x, y + metrics.ascent(), text);
    painter.restore();
}
