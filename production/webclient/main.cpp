// NVTalvik_ClientSrv: the service that makes any browser in the plant a workstation.
#include "platform/service/Service.h"
#include "production/webclient/ServerModule.h"

int main(int argc, char** argv) {
    return RunService(argc, argv, u"NVTalvikClientSrv"_s, [] {
        const ClientSrv::TUniServerModule server;
        WaitUntilTerminated();
    });
}
