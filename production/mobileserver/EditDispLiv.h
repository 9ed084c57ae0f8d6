// The editor of the current disposition: the orders of a period above, the elements of the selected order below. The browser
// keeps the heights of its panels, its two boxes and the orders' columns.
#pragma once

#include "platform/web/WebGrid.h"
#include "production/mobileserver/DispLivBaza.h"

namespace GestMobSrv {

class TUniMainModule;

class TfrmEditDispLiv : public TWebPage {
public:
    explicit TfrmEditDispLiv(TUniMainModule& sesiune);

private:
    void PregatesteOfertele();
    void PregatesteElementele(TWebGrid& grid, TDataSet& elemente, const QStringList& coloaneProprii);
    void LeagaMeniul();
    void IncludeComenzi(const QString& titlu, const QString& eticheta,
                        QString (TDispLivBaza::*include)(const QStringList&));
    void StergeCutia(const QString& intrebare, TNrCutieDiverseComp nrCutie);
    void Exporta();

    void IncarcaSetariForma();
    void SalveazaSetariForma();
    void PreiaCasutele(); // the two boxes choose the kinds of elements that take part

    TUniMainModule& FSesiune;
    TDispLivBaza& FBaza;
    TWebGrid FdbgOferte{*this, u"dbgOferte"_s}, FdbgFerestre{*this, u"dbgFerestre"_s},
        FdbgAccesorii{*this, u"dbgAccesorii"_s}, FdbgTermopane{*this, u"dbgTermopane"_s};
};

} // namespace GestMobSrv
