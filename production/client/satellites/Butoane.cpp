// Builds the rows of large buttons that choose a document, a picture or a table.
#include "production/client/satellites/Butoane.h"

#include <QButtonGroup>
#include <QToolButton>
#include <QVBoxLayout>

// Gives push buttons a roomier size hint and builds columns of numbered, checkable tool buttons.
// The width hint grows by 28 and is at least 110, the height at least 40, while a minimum height
// of 28 lets a layout squeeze them.
QSize TButonMare::sizeHint() const {
    const QSize s = QPushButton::sizeHint();
    return {std::max(s.width() + 28, 110), std::max(s.height(), 40)};
}
QSize TButonMare::minimumSizeHint() const { return {QPushButton::minimumSizeHint().width(), 28}; }

QVBoxLayout* ButoaneNumerotate(QButtonGroup& grup, const QString& prefix, int primul, int ultimul, int latura) {
    auto* coloana = new QVBoxLayout;
    coloana->setContentsMargins(4, 4, 4, 4);
    coloana->setSpacing(2);
    for (int i = primul; i <= ultimul; ++i) {
        auto* buton = new QToolButton;
        buton->setObjectName(prefix + QString::number(i));
        buton->setText(QString::number(i));
        buton->setCheckable(true);
        buton->setFocusPolicy(Qt::NoFocus);
        buton->setMinimumSize(latura, 18);
        buton->setMaximumSize(latura, latura);
        buton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        // The number is also the group id, so button(3) and idClicked(3) mean the button with the
        // text 3.
        grup.addButton(buton, i);
        coloana->addWidget(buton, 1);
    }
    // Takes the height left over once the buttons have reached their maximum.
    coloana->addStretch();
    return coloana;
}
