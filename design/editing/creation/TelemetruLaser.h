// The reader of a hand-held laser distance meter that is paired over Bluetooth. The settings own it; the creation of windows
// asks it for the outer size. A name that begins with "BOSCH" or "DISTO" chooses the protocol.
#pragma once

#include "platform/bluetooth/Bluetooth.h"

#include <QString>
#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

class QObject;

// It reads on a thread of its own and delivers on the thread that created it, which must run an event loop. No error reaches
// the caller. Destroying it ends its reading and waits for that; OnReceive must not do so.
class TTelemetruLaser {
public:
    explicit TTelemetruLaser(const QString& ADeviceName, std::unique_ptr<IBluetooth> ABluetooth = SystemBluetooth());
    ~TTelemetruLaser();

    const QString& DeviceName() const { return FDeviceName; } // as it is paired

    bool BluetoothAvailable() const { return FBluetoothManager->Available(); }
    bool BluetoothDeviceAvailable() const { return FDeviceFound && BluetoothAvailable(); }

    // Asks for one measurement. The request is dropped when Bluetooth is off or the device is not paired.
    void StartReading();
    void CancelReading();
    bool Reading() const; // it is waiting for the meter

    std::function<void(const std::vector<int>& mm)> OnReceive; // gets the two distances of a measurement

private:
    // The reader's thread.
    void Execute();
    bool AsteaptaCererea();
    bool AlegeAparatul();
    bool Continua() const { return Reading() && !FStop.stop_requested(); }
    void CitestePanaLaMasuratoare();
    std::vector<int> Masoara();
    bool Conecteaza();
    bool Trimite(const QByteArray& cerere);
    QByteArray Primeste(std::chrono::milliseconds asteptare);
    std::vector<int> CitesteText();
    void Preda(const std::vector<int>& mm);

    const QString FDeviceName;
    const std::unique_ptr<IBluetooth> FBluetoothManager;
    const std::unique_ptr<QObject> FDestinatar; // lives on the creating thread and receives the deliveries
    std::atomic<bool> FDeviceFound = false;

    mutable std::mutex FLacat; // guards the three switches
    std::condition_variable_any FSchimbare;
    bool FStartRead = false, FReading = false;
    bool FAnulata = false; // the request that the thread has taken was cancelled

    // Only the reader's thread uses these.
    std::stop_token FStop;
    std::optional<TBluetoothDevice> FDevice;
    std::unique_ptr<IBluetoothSocket> FSocket;

    std::jthread FFir; // last, so that it ends before all else
};

quint8 CRC8Telemetru(const QByteArray& bytes); // the checksum of the byte frames
