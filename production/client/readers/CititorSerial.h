// A reader on a serial or USB port, line by line.
#pragma once

#include <QSerialPort>
#include <QTimer>
#include <functional>

// 9600 baud, 8 data bits, no parity, one stop bit, no flow control. Lines end with CR, LF or both and come without blanks
// around them; empty ones do not come. Everything happens on the main thread.
class TCititorSerial {
public:
    TCititorSerial();

    static bool Exista(const QString& port);
    void Deschide(const QString& port); // its name or device path; raises Exception when it cannot be opened
    void Goleste();                     // forgets what has come and OnLinie has not been told

    std::function<void(const QString& linie)> OnLinie;
    // The port was lost, with the reason: it is tried again until it is back, with an empty text.
    std::function<void(const QString& eroare)> OnStare;

private:
    bool Incearca();
    void Primeste();
    void PierdePortul(QSerialPort::SerialPortError eroare);

    QSerialPort FPort;
    QByteArray FPrimit;
    QTimer FReincercare;
};
