// Bytes of the port into lines; a reader that is unplugged and plugged in again goes on working.
#include "production/client/readers/CititorSerial.h"

#include "KSComponents/text/Texte.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <QFile>
#include <QSerialPortInfo>

namespace {
constexpr int LungimeMaxima = 8192; // of a line; a port that sends more without any end is no reader
}

TCititorSerial::TCititorSerial() {
    FPort.setBaudRate(QSerialPort::Baud9600);
    FReincercare.setInterval(2000);
    QObject::connect(&FPort, &QIODevice::readyRead, &FPort, [this] { Primeste(); });
    QObject::connect(&FPort, &QSerialPort::errorOccurred, &FPort, [this](auto eroare) { PierdePortul(eroare); });
    QObject::connect(&FReincercare, &QTimer::timeout, &FPort, [this] {
        if (!Incearca()) return;
        FReincercare.stop();
        if (OnStare) OnStare({});
    });
}

bool TCititorSerial::Incearca() {
    if (!FPort.open(QIODevice::ReadWrite)) return false;
    FPort.setDataTerminalReady(true);
    FPort.setRequestToSend(true);
    return true;
}

bool TCititorSerial::Exista(const QString& port) { return QFile::exists(port) || !QSerialPortInfo(port).isNull(); }

void TCititorSerial::Deschide(const QString& port) {
    FPort.setPortName(port);
    if (!Incearca()) throw EDoNotSendException(port + u": "_s + FPort.errorString());
}

void TCititorSerial::Goleste() {
    FPrimit.clear();
    if (FPort.isOpen()) FPort.clear(QSerialPort::Input);
}

void TCititorSerial::Primeste() {
    for (;;) {
        // Anew after each line: the port does not tell of what came while a dialog of the last one was open.
        if (FPort.isOpen()) FPrimit += FPort.readAll();
        const auto sfarsit =
            std::find_if(FPrimit.begin(), FPrimit.end(), [](char c) { return c == '\r' || c == '\n'; });
        if (sfarsit == FPrimit.end()) break;
        const QString linie = TrimText(ANSIInText(FPrimit.left(sfarsit - FPrimit.begin()))).toString();
        FPrimit.remove(0, sfarsit - FPrimit.begin() + 1);
        if (!linie.isEmpty() && OnLinie) OnLinie(linie);
    }
    if (FPrimit.size() > LungimeMaxima) FPrimit.clear();
}

void TCititorSerial::PierdePortul(QSerialPort::SerialPortError eroare) {
    // An unplugged device reads as an end of file, which counts as either.
    if ((eroare != QSerialPort::ResourceError && eroare != QSerialPort::ReadError) || !FPort.isOpen()) return;
    const QString text = FPort.portName() + u": "_s + FPort.errorString();
    FPort.close();
    FPrimit.clear();
    FReincercare.start();
    if (OnStare) OnStare(text);
}
