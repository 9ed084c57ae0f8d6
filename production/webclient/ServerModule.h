// The web workstation's server: one per process, with the port, the time-out and the white list of the machine's settings.
#pragma once

#include "platform/web/WebServer.h"

namespace ClientSrv {

TWebServerSettings SetariServer();
QString FolderPublic();   // the uploaded sounds; ends in "/", as the next one
QString FolderTemporar(); // holds a folder for each session

class TUniServerModule : public TWebServer {
public:
    // Listens at once; throws when it cannot. Removes what the sessions of a killed service have left behind.
    explicit TUniServerModule(TWebServerSettings setari = SetariServer());

private:
    TUniServerModule(TWebServerSettings setari, const QStringList& foldereRamase);
};

} // namespace ClientSrv
