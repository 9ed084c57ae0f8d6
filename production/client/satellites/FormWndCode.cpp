// Shows the code that is linked, or about to be linked, to the scanned window.
#include "production/client/satellites/FormWndCode.h"

#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "production/client/satellites/Butoane.h"

#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

// Offers one text field and a save button for the code that goes with the scanned window. The
// button writes the trimmed text through the data module and then calls DupaCod, which is also the
// hook that runs after handled codes. Both paths therefore show what the data module holds, not
// what was typed.
TFormWndCode::TFormWndCode(const TLegaturiSateliti& legaturi) : TFormSatelit(legaturi), edtWndCode(new QLineEdit) {
    setAutoFillBackground(true);
    auto* eticheta = new QLabel(u"Cod fereastră"_s);
    eticheta->setObjectName(u"lblWndCode"_s);
    edtWndCode->setObjectName(u"edtWndCode"_s);
    QFont font = edtWndCode->font();
    font.setPointSize(14);
    edtWndCode->setFont(font);
    auto* btnOK = new TButonMare("btnOK", u"Salvează valoarea"_s);

    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins(14, 12, 14, 12);
    tot->addWidget(eticheta);
    tot->addWidget(edtWndCode);
    tot->addStretch();
    tot->addWidget(btnOK, 0, Qt::AlignRight);
    connect(btnOK, &QPushButton::clicked, this, [this] { Attempt([this] { SalveazaValoarea(); }); });
}

void TFormWndCode::SalveazaValoarea() {
    dmTalvikC().WriteWndCode(edtWndCode->text().trimmed());
    DupaCod();
}

void TFormWndCode::DupaCod() {
    edtWndCode->setText(dmTalvikC().TempWndCode());
    // Starting from the parent's palette drops an earlier colour, so wcrNo brings the plain
    // background back; wcrRead gives yellow, other states lime.
    QPalette culori = parentWidget() ? parentWidget()->palette() : QPalette();
    const auto stare = dmTalvikC().WndCodeReading();
    if (stare != TWndCodeReading::wcrNo)
        culori.setColor(QPalette::Window, QColorDinTColor(stare == TWndCodeReading::wcrRead ? clYellow : clLime));
    setPalette(culori);
}

void TFormWndCode::Reseteaza() { edtWndCode->clear(); }
