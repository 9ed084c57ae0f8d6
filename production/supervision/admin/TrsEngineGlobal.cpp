// Keeps the process's translation engine.
#include "production/supervision/admin/TrsEngineGlobal.h"

#include "platform/base/Check.h"

// Keeps the one engine in a file-level pointer; creating again or releasing destroys the current
// one, so references obtained earlier must not be used afterwards.
static std::unique_ptr<TNVTrsEngineV2> Motor;

TNVTrsEngineV2& CreeazaTrsEngineGlobal(const QString& folderTraduceri, const QString& limba) {
    Motor = std::make_unique<TNVTrsEngineV2>(folderTraduceri, limba);
    return *Motor;
}

void ElibereazaTrsEngineGlobal() { Motor.reset(); }

TNVTrsEngineV2& TrsEngineGlobal() {
    NV_CHECK(Motor);
    return *Motor;
}
