// Three fields and the keys that lead from one to the next.
#include "production/supervision/Login.h"

#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/supervision/Asezare.h"

#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

TFormLogin::TFormLogin(QWidget* parinte, TNVTrsEngineV2& trs, const QStringList& limbi)
    : QDialog(parinte, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint), edtUser(CasetaText("edtUser")),
      edtParola(CasetaText("edtParola")) {
    setObjectName(u"FormLogin"_s);
    setWindowTitle(u"Nilvo"_s);
    edtUser->setMinimumWidth(220);
    edtParola->setEchoMode(QLineEdit::Password);
    auto* cbxLimba = Denumit(new QComboBox, "cbxLimba");
    cbxLimba->setMaxVisibleItems(50);
    cbxLimba->addItems(limbi);
    cbxLimba->setCurrentText(trs.GetLangUnicodeName());
    LaAlegere(*cbxLimba, [this, cbxLimba, &trs] {
        if (cbxLimbaMainFormChange) cbxLimbaMainFormChange(cbxLimba->currentText());
        TraduceFereastra(*this, trs);
    });

    auto* campuri = new QFormLayout(this);
    campuri->setSizeConstraint(QLayout::SetFixedSize);
    campuri->addRow(Eticheta("lblUser", u"Utilizator"_s), edtUser);
    campuri->addRow(Eticheta("lblParola", u"Parolă"_s), edtParola);
    campuri->addRow(Eticheta("lblLimba", u"Limbă"_s), cbxLimba);
    QPushButton *btnOK = Buton("btnOK", u"OK"_s, [this] { accept(); }),
                *btnAbandon = Buton("btnAbandon", u"Abandon"_s, [this] { reject(); });
    for (QPushButton* buton : {btnOK, btnAbandon}) buton->setAutoDefault(true); // Enter presses the one with the focus
    campuri->addRow(InRand({{btnOK, 1}, {btnAbandon, 1}}));
    TraduceFereastra(*this, trs);
}

void TFormLogin::showEvent(QShowEvent* eveniment) {
    QDialog::showEvent(eveniment);
    if (eveniment->spontaneous()) return;
    edtParola->clear();
    edtUser->setFocus();
}

void TFormLogin::keyPressEvent(QKeyEvent* tasta) {
    const bool enter = tasta->key() == Qt::Key_Return || tasta->key() == Qt::Key_Enter;
    if (focusWidget() == edtUser && (enter || tasta->key() == Qt::Key_Down))
        edtParola->setFocus();
    else if (focusWidget() == edtParola && enter)
        accept();
    else if (focusWidget() == edtParola && tasta->key() == Qt::Key_Up)
        edtUser->setFocus();
}
