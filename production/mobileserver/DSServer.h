// The handhelds' server: admits those that know the plant's transport credentials, gives each a session, and keeps at most
// one session for a device.
#pragma once

#include "platform/net/HttpServer.h"
#include "platform/service/Sessions.h"

namespace GestMobSrv {

struct TIncarcateSingure;
struct TRestCall;

struct TSetariDSServer {
    int Port = 57001;
    // A handheld's user name is the prefix and its own device key. The defaults are what handhelds send as delivered.
    QString PrefixUtilizator = u"ToynekUfffej7"_s;
    QString Parola = u"Q4rax:51mKw3"_s;
    std::chrono::milliseconds SessionTimeout = std::chrono::hours(24);
};

class TDataModuleDSServer {
public:
    explicit TDataModuleDSServer(TSetariDSServer setari); // listens at once; throws when it cannot
    int Port() const { return FHttp.Port(); }
    int SessionCount() const { return FSessions.Count(); }

private:
    void Primeste(const THttpServerRequest& cerere, const THttpReply& raspunde);
    bool Autentifica(const QString& user, const QString& parola) const;
    std::optional<QString> DeschideSesiunea(const QString& user); // closes the device's older one
    void Executa(const QString& sesiune, const TRestCall& apel, const THttpReply& raspunde);

    const TSetariDSServer FSetari;
    struct TDispozitiv {
        QString Sesiune;
        std::shared_ptr<TIncarcateSingure> Incarcate;
    };
    QHash<QString, TDispozitiv> FDispozitive; // by device key; only the HTTP server's one thread touches it
    TSessions FSessions;
    THttpServer FHttp; // last: it stops first
};

} // namespace GestMobSrv
