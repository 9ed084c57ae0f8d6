// The two servers of this process, the delivery pages' and the handhelds', with the ports, the time-out and the transport
// credentials of the machine's settings.
#pragma once

#include "platform/web/WebServer.h"
#include "production/mobileserver/DSServer.h"

namespace GestMobSrv {

TWebServerSettings SetariServerWeb(); // throws for a port or a time-out outside its range
TSetariDSServer SetariDSServer();

class TUniServerModule : public TWebServer {
public:
    // Listens at once; throws when it cannot.
    explicit TUniServerModule(TWebServerSettings web = SetariServerWeb(), TSetariDSServer terminale = SetariDSServer());

    TDataModuleDSServer FDSServer;
};

} // namespace GestMobSrv
