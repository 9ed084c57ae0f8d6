// The summary sheets of orders or production cycles, as the settings choose.
#pragma once

#include "production/client/satellites/Satelit.h"

class TFrameCentr;

class TFormCentralizator : public TFormSatelit {
public:
    explicit TFormCentralizator(const TLegaturiSateliti& legaturi);
    ~TFormCentralizator() override; // stores what was typed
    void ScrieSetari(TRegistru& registru) const override;
    void Porneste() override;
    void SalveazaModificarile() override;
    void DupaLogin() override;

private:
    TFrameCentr* FCentr;
    bool FInitializat = false;
};
