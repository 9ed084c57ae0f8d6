// Makes the named controls and sets the programs' style.
#include "production/clientcore/desktop/Controale.h"

#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"

#include <QApplication>
#include <QFileInfo>
#include <QGroupBox>
#include <QLineEdit>
#include <QSpinBox>

// Calm greys, so that the colours of login and messages are what one sees.
void AplicaStilul() {
    QApplication::setStyle(u"Fusion"_s);
    // The palette derives its other colours from this one button grey, so just the highlight is
    // set by hand.
    QPalette paleta(QColor(0xf0, 0xf0, 0xf0));
    paleta.setColor(QPalette::Highlight, QColor(0x2f, 0x6f, 0xa8));
    QApplication::setPalette(paleta);
    QFont font = QApplication::font();
    // A font sized in pixels reports -1 as its point size, so code that derives a smaller font has
    // to start from pixels.
    font.setPixelSize(14);
    QApplication::setFont(font);
}

QString TextVersiune(const TNVTrsStringsV2& rs) {
    const QDateTime data = QFileInfo(QCoreApplication::applicationFilePath()).lastModified();
    if (!data.isValid()) return {};
    const TFormatSettings& format = FormatSettings();
    return rs.rsVersiune + u' ' +
           FormatDateTime(format.ShortDateFormat + u' ' + format.LongTimeFormat, TDateTime::FromQDateTime(data));
}

QGroupBox* Grup(const char* nume, const QString& titlu) { return Denumit(new QGroupBox(titlu), nume); }

QLineEdit* CasetaText(const char* nume, int lungime) {
    auto* caseta = Denumit(new QLineEdit, nume);
    // Zero must be skipped: as a maximum length it would let nothing be typed.
    if (lungime) caseta->setMaxLength(lungime);
    return caseta;
}

QSpinBox* Numar(const char* nume, int minim, int maxim) {
    auto* numar = Denumit(new QSpinBox, nume);
    // A new spin box stands at 0; with a range of 5 to 10 this moves its value to 5.
    numar->setRange(minim, maxim);
    return numar;
}
