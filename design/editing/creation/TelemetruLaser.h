// The reader of a hand-held laser distance meter. The settings own it; the creation of windows asks it for the outer size.
#pragma once

#include <QString>

// Destroying it ends its reading and waits for that.
class TTelemetruLaser {
public:
    explicit TTelemetruLaser(const QString& ADeviceName) : FDeviceName(ADeviceName) {}

    const QString& DeviceName() const { return FDeviceName; } // as it is paired over Bluetooth

private:
    const QString FDeviceName;
};
