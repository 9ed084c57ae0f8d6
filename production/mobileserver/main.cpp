// NVTalvik_GestMobSrv: the service that answers the plant's handheld scanners and serves the pages on which deliveries are
// planned.
#include "design/definitions/engine/VersiuneProgram.h"
#include "platform/service/Service.h"
#include "production/mobileserver/ServerModule.h"

int main(int argc, char** argv) {
    SetVersiuneProgram({17, 1, 84});
    return RunService(argc, argv, u"NVTalvikGestMobSrv"_s, [] {
        const GestMobSrv::TUniServerModule server;
        WaitUntilTerminated();
    });
}
