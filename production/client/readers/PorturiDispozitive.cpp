// Finds the ports by opening each one for a moment: a port in use by another program is of no use to this one.
#include "production/client/readers/PorturiDispozitive.h"

#include <QCollator>
#include <QDir>
#include <QSerialPort>
#include <QSerialPortInfo>

namespace {

QStringList InOrdine(QStringList porturi) {
    QCollator ordine(QLocale::c());
    ordine.setNumericMode(true); // COM2 before COM10
    std::sort(porturi.begin(), porturi.end(), ordine);
    return porturi;
}

QStringList Seriale() {
    QStringList porturi;
    for (const QSerialPortInfo& info : QSerialPortInfo::availablePorts()) {
        QSerialPort port(info);
        if (port.open(QIODevice::ReadWrite)) porturi << info.systemLocation();
    }
    return InOrdine(porturi);
}

bool SeDeschide(const QString& cale) {
    return QFile(cale).open(QIODevice::ReadWrite | QIODevice::ExistingOnly | QIODevice::Unbuffered);
}

QStringList Dispozitive(const QString& folder, const QString& masca) {
    QStringList gasite;
    for (const QString& nume : QDir(folder).entryList({masca}, QDir::System))
        if (const QString cale = folder + u'/' + nume; SeDeschide(cale)) gasite << cale;
    return InOrdine(gasite);
}

QStringList Paralele() { return Dispozitive(u"/dev"_s, u"lp*"_s); }

} // namespace

QStringList PorturiCititor() { return Seriale() + Paralele(); }

QStringList PorturiImprimanta() { return Dispozitive(u"/dev/usb"_s, u"lp*"_s) + PorturiCititor(); }
