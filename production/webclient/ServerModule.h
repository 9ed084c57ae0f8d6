// The web workstation's server: one per process, with the port, the time-out and the white list of the machine's settings.
#pragma once

#include "platform/web/WebServer.h"

namespace ClientSrv {

TWebServerSettings SetariServer();
QString FolderPublic();   // the uploaded sounds; ends in "/", as the next one
QString FolderTemporar(); // holds a folder for each session

class TUniServerModule : public TWebServer {
public:
    explicit TUniServerModule(TWebServerSettings setari = SetariServer()); // listens at once; throws when it cannot
};

} // namespace ClientSrv
