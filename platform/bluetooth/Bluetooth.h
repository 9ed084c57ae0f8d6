// Classic Bluetooth as far as a serial device needs it: the local radio, the devices paired with it, and a byte stream to one
// of them. All calls block.
#pragma once

#include "platform/base/Exception.h"

#include <QByteArray>
#include <QString>
#include <chrono>
#include <memory>
#include <stop_token>
#include <vector>

NV_EXCEPTION(EBluetoothError, EDoNotSendException); // a connection was refused or is lost

struct TBluetoothDevice {
    QString Name, Address;
    bool Paired = false;
};

// A connection, which belongs to the thread that made it. Both calls throw EBluetoothError once it is lost.
class IBluetoothSocket {
public:
    virtual ~IBluetoothSocket() = default;
    virtual void Send(const QByteArray& bytes) = 0;
    virtual QByteArray Receive(std::chrono::milliseconds timeout) = 0; // what has arrived; nothing after the time-out
};

// Any thread may call it. A long call ends early when its token is stopped.
class IBluetooth {
public:
    virtual ~IBluetooth() = default;
    virtual bool Available() const = 0; // there is a local radio, and it is on
    virtual std::vector<TBluetoothDevice> PairedDevices(std::stop_token stop) = 0;
    // Connects, without asking for security, to the device's serial port service. Throws EBluetoothError.
    virtual std::unique_ptr<IBluetoothSocket> ConnectSerialPort(const TBluetoothDevice& device,
                                                                std::stop_token stop) = 0;
};

std::unique_ptr<IBluetooth> SystemBluetooth(); // this computer's; it touches the radio only when asked something
