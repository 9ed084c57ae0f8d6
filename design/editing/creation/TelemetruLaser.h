// The reader of a hand-held laser distance meter. The settings own it; the creation of windows asks it for the outer size.
#pragma once

#include <QString>
#include <functional>
#include <vector>

// Destroying it ends its reading and waits for that.
class TTelemetruLaser {
public:
    explicit TTelemetruLaser(const QString& ADeviceName) : FDeviceName(ADeviceName) {}

    const QString& DeviceName() const { return FDeviceName; } // as it is paired over Bluetooth

    bool BluetoothAvailable() const;
    bool BluetoothDeviceAvailable() const;
    void StartReading();
    void CancelReading();
    bool Reading() const;

    std::function<void(const std::vector<int>& mm)> OnReceive; // told of each finished measurement

private:
    const QString FDeviceName;
};
