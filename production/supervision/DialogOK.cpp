// Contents above, the two buttons at the lower right.
#include "production/supervision/DialogOK.h"

#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/supervision/Asezare.h"

#include <QPushButton>

TDialogOK::TDialogOK(QWidget* parinte, const char* nume, QLayout* continut, TNVTrsEngineV2& trs) : QDialog(parinte) {
    Denumit(this, nume);
    QPushButton* btnOK = Buton("btnOK", u"OK"_s, [this] { accept(); });
    QPushButton* btnAnuleaza = Buton("btnAnuleaza", u"Anulează"_s, [this] { reject(); });
    btnAnuleaza->setAutoDefault(true); // Enter presses it while it has the focus, and OK else
    setLayout(InColoana({{continut, 1}, InRand({{new QWidget, 1}, btnOK, btnAnuleaza})}));
    btnOK->setDefault(true);
    TraduceFereastra(*this, trs);
}
