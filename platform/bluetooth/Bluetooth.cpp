// The computer's Bluetooth through Qt Connectivity. That library works by events, so each call runs an event loop in the
// calling thread until it is done.
#include "platform/bluetooth/Bluetooth.h"

#include <QBluetoothDeviceDiscoveryAgent>
#include <QBluetoothLocalDevice>
#include <QBluetoothSocket>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>

namespace {

using namespace std::chrono_literals;

constexpr auto SearchTime = 3s, ConnectTime = 20s;

template <class TDone>
void RunUntil(std::chrono::milliseconds timeout, TDone done) {
    const QDeadlineTimer deadline(timeout);
    QEventLoop loop;
    QTimer tick; // wakes the loop, which would otherwise sleep until the next event
    tick.start(20ms);
    while (!done() && !deadline.hasExpired()) loop.processEvents(QEventLoop::WaitForMoreEvents);
}

class TSerialPortSocket : public IBluetoothSocket {
public:
    TSerialPortSocket(const QString& address, const std::stop_token& stop) {
        FSocket.setPreferredSecurityFlags(QBluetooth::Security::NoSecurity);
        FSocket.connectToService(QBluetoothAddress(address),
                                 QBluetoothUuid(QBluetoothUuid::ServiceClassUuid::SerialPort));
        RunUntil(ConnectTime, [&] {
            return Connected() || FSocket.error() != QBluetoothSocket::SocketError::NoSocketError ||
                   stop.stop_requested();
        });
        CheckConnected();
    }

    void Send(const QByteArray& bytes) override {
        CheckConnected();
        if (FSocket.write(bytes) != bytes.size()) throw EBluetoothError(FSocket.errorString());
        RunUntil(200ms, [this] { return FSocket.bytesToWrite() == 0 || !Connected(); });
        CheckConnected();
    }

    QByteArray Receive(std::chrono::milliseconds timeout) override {
        RunUntil(timeout, [this] { return FSocket.bytesAvailable() > 0 || !Connected(); });
        if (FSocket.bytesAvailable() > 0) return FSocket.readAll();
        CheckConnected();
        return {};
    }

private:
    bool Connected() const { return FSocket.state() == QBluetoothSocket::SocketState::ConnectedState; }
    void CheckConnected() const {
        if (!Connected()) throw EBluetoothError(u"Bluetooth: not connected. "_s + FSocket.errorString());
    }

    QBluetoothSocket FSocket{QBluetoothServiceInfo::RfcommProtocol};
};

class TSystemBluetooth : public IBluetooth {
public:
    bool Available() const override {
        const QBluetoothLocalDevice radio;
        return radio.isValid() && radio.hostMode() != QBluetoothLocalDevice::HostPoweredOff;
    }

    // The library has no list of paired devices, but a search begins with those that the system knows.
    std::vector<TBluetoothDevice> PairedDevices(std::stop_token stop) override {
        QBluetoothDeviceDiscoveryAgent search;
        search.start(QBluetoothDeviceDiscoveryAgent::ClassicMethod);
        RunUntil(SearchTime, [&] { return !search.isActive() || stop.stop_requested(); });
        search.stop();

        const QBluetoothLocalDevice radio;
        std::vector<TBluetoothDevice> devices;
        for (const QBluetoothDeviceInfo& device : search.discoveredDevices())
            devices.push_back({device.name(), device.address().toString(),
                               radio.pairingStatus(device.address()) != QBluetoothLocalDevice::Unpaired});
        return devices;
    }

    std::unique_ptr<IBluetoothSocket> ConnectSerialPort(const TBluetoothDevice& device, std::stop_token stop) override {
        return std::make_unique<TSerialPortSocket>(device.Address, stop);
    }
};

} // namespace

std::unique_ptr<IBluetooth> SystemBluetooth() { return std::make_unique<TSystemBluetooth>(); }
