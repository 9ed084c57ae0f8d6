// Templates come from outside. What one run may take, and the error that ends it.
#pragma once

#include "platform/script/EScript.h"

#include <chrono>

struct TfrxLimits {
    std::chrono::milliseconds Time = std::chrono::minutes(5); // of laying out the pages
    qint64 Bytes = qint64(2) << 30;                           // of decoded pictures, and as much of printed texts
};

// Ends the run; any other error only spoils one object. No script can catch it, since the layout is left half done.
class EfrxStopped : public EScriptStopped {
public:
    explicit EfrxStopped(const QString& message) : EScriptStopped(message, {}, 0, 0) {}
};
