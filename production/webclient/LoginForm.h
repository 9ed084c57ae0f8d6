// The first page of a session: theme, language and configuration of the workstation, and the login by a scanned code.
#pragma once

#include "platform/web/WebPage.h"

class TDataModuleTalvikClient;

namespace ClientSrv {

class TUniMainModule;

class TLoginForm : public TWebPage {
public:
    explicit TLoginForm(TUniMainModule& sesiune); // throws when the session has no database

private:
    void AplicaCookies();
    void AlegeLimba(const QString& langASCII);
    void ConfiguratiaAleasa();
    void PrimesteCod(const QString& cod);

    TUniMainModule& FSesiune;
    TDataModuleTalvikClient& FdmTalvikC;
};

} // namespace ClientSrv
