// Links a code (an NFC tag, another label) with the window found.
#pragma once

#include "production/client/satellites/Satelit.h"

class QLineEdit;

class TFormWndCode : public TFormSatelit {
public:
    explicit TFormWndCode(const TLegaturiSateliti& legaturi);
    void DupaCod() override; // the code waiting to be linked; the colour tells how far it is
    void Reseteaza() override;

private:
    void SalveazaValoarea();

    QLineEdit* edtWndCode;
};
