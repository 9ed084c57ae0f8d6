// Hosts the summary sheets at a workstation and follows the scanned element.
#include "production/client/satellites/FormCentralizator.h"

#include "platform/desktop/EventErrors.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FrameCentralizator.h"

#include <QHBoxLayout>

TFormCentralizator::TFormCentralizator(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), FCentr(new TFrameCentr) {
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->addWidget(FCentr);
    FCentr->Conecteaza = [this] { Legaturi().Conecteaza(); };
}

TFormCentralizator::~TFormCentralizator() {
    Attempt([this] { FCentr->SalveazaModificarile(); });
}

// Without a connection at start the first login after it opens the list.
void TFormCentralizator::Porneste() {
    if (FInitializat || !dmTalvikC().NVConn().Connected()) return;
    FCentr->Initializare(dmTalvikC(), Legaturi().Centralizator, dmTalvikC().FisierIni());
    FCentr->InitAndOpenListaCentr();
    FCentr->dbgfListaCentr().DBGrid().SetReadOnly(true);
    FInitializat = true;
}

void TFormCentralizator::SalveazaModificarile() { FCentr->SalveazaModificarile(); }

void TFormCentralizator::DupaLogin() {
    Porneste();
    if (FInitializat) FCentr->RefaceReadOnly_Centr();
}

void TFormCentralizator::ScrieSetari(TRegistru&) const { FCentr->SaveSettings(); }
