// The satellite that lists the windows that this post has not read yet, to be grouped and summed as its user likes.
#pragma once

#include "platform/data/DataSource.h"
#include "production/client/satellites/Satelit.h"

class TGroupGrid;

class TFormTabFerRamase : public TFormSatelit {
public:
    explicit TFormTabFerRamase(const TLegaturiSateliti& legaturi);
    ~TFormTabFerRamase() override;
    void Porneste() override;
    void ElementGasit() override { Afiseaza(); }
    void Reseteaza() override { InchideTabel(); }
    void DupaCod() override { Afiseaza(); }

    void Afiseaza();
    void InchideTabel(); // stores the layout and shows nothing

private:
    TDataSource dsFerestre;
    TGroupGrid* cxGridFerRamase;
    bool FRestaurat = false; // the grid shows the list as the user left it
};
