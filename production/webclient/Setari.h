// The Admin's settings page. Its tabs edit what lives in four places: the configurations and the posts in their tables, this
// browser's choices in its cookies, and the settings of all browsers in the settings table.
#pragma once

#include "platform/web/WebGrid.h"
#include "production/webclient/AjustareDocumente.h"

class TDataModuleTalvikClient;

namespace ClientSrv {

// The tab of the configurations: their grid, and the fields of the current one.
class TTabConfiguratii : public TWebPart {
public:
    TTabConfiguratii(TWebPage& pagina, TUniMainModule& sesiune);

private:
    void Render() override;
    void Scrie(const QString& camp, const QString& text);
    void IncarcaSunet(const QJsonObject& args);

    TUniMainModule& FSesiune;
    TDataSet& FConfiguratii;
    TWebGrid dbgConfigClient;
};

class TfrmSetari : public TWebPage {
public:
    explicit TfrmSetari(TUniMainModule& sesiune); // closing it by its button stores what was changed

private:
    void ArataSetarileLocale();
    void ArataSetarileServerului();
    void ArataImprimantele(const QString& listaHex);
    void Salveaza();
    void SalveazaSetarileLocale();
    void SalveazaSetarileServerului();

    TUniMainModule& FSesiune;
    TDataModuleTalvikClient& FdmTalvikC;
    TTabConfiguratii tabConfiguratii;
    TTabAjustareDoc tabAjustareDoc;
    bool FAgentulARaspuns = false;
};

} // namespace ClientSrv
