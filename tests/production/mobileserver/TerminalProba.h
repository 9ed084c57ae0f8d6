// A handheld for tests and measurements: one connection, credentials at its first call, the session's id afterwards.
#pragma once

#include "tests/support/browser/TestTab.h"

#include <QJsonDocument>
#include <optional>

class TTerminalProba {
public:
    TTerminalProba(int port, const QByteArray& dispozitiv)
        : Acreditare("ToynekUfffej7" + dispozitiv + ":Q4rax:51mKw3"), FConexiune(port) {}

    QByteArray Acreditare, Sesiune;
    TTestAnswer Ultimul;

    int Cere(const QByteArray& adresa) { // returns the status
        QByteArray antet;
        if (!Acreditare.isEmpty()) antet = "Authorization: Basic " + Acreditare.toBase64() + "\r\n";
        if (!Sesiune.isEmpty()) antet = "Pragma: dssession=" + Sesiune + "\r\n";
        FConexiune.Write("GET /datasnap/rest/" + adresa + " HTTP/1.1\r\nHost: x\r\n" + antet + "\r\n");
        Ultimul = FConexiune.Read();
        if (const QByteArray marca = "dssession="; Ultimul.Head.contains(marca))
            Sesiune = Ultimul.Head.mid(Ultimul.Head.indexOf(marca) + marca.size()).split(',').first();
        return Ultimul.Status;
    }

    // The outputs joined by "|", a line break as "¶" and a time as "@"; a failure as its status and its text.
    QString operator()(const char* metoda, const std::optional<QString>& parametru = {}) {
        Cere("TDataSnapTalvikMobile/" + QByteArray(metoda) +
             (parametru ? '/' + parametru->toUtf8().toPercentEncoding() : QByteArray()));
        const QJsonDocument raspuns = QJsonDocument::fromJson(Ultimul.Body);
        if (Ultimul.Status != 200) return QString::number(Ultimul.Status) + u' ' + raspuns[u"error"_s].toString();
        QStringList iesiri;
        for (const QJsonValue& iesire : raspuns[u"result"_s].toArray()) {
            const QString text = iesire.isNull() ? u"null"_s : iesire.toVariant().toString();
            const bool ora = text.size() == 23 && QDateTime::fromString(text, u"yyyy-MM-dd hh:mm:ss.zzz"_s).isValid();
            iesiri << (ora ? u"@"_s : text);
        }
        return iesiri.join(u'|').replace(u"\r\n"_s, u"¶"_s);
    }

private:
    TTestConnection FConexiune;
};
