// Where the scanned element's order stands: the order with what is left at the final posts, its windows as pictures, the
// chosen window's posts, and its accessories.
#pragma once

#include "platform/web/WebGrid.h"
#include "production/clientcore/NVTalvikWatchBaza.h"
#include "production/webclient/Frame.h"

namespace ClientSrv {

class TFrameUrmarire : public TFrame {
public:
    TFrameUrmarire(TWebPage& pagina, TUniMainModule& sesiune);

    void Sincronizeaza(); // takes cycle and day of the scanned element, and refreshes
    void Refresh();

private:
    void Render() override;
    void PregatesteGriduri();
    void SchimbaCiclul();
    void AlegeFereastra(int nrCrt);
    void DeseneazaFerestrele();

    TNVTalvikWathBaza FBaza;
    TWebGrid dbgfOferte, dbgPosturiFer, dbgAccesorii;
    int FUltimaFereastra = -1;
    bool FDeDesenat = false;
};

} // namespace ClientSrv
