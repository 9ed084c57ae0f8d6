// Serves a web application: its pages, scripts and styles from the program itself, the files of its public folder, and the
// events of its sessions.
//
// A session's id lives only in the tab that asked for it and travels in a header, never in a cookie or an address. Another
// site's page therefore can neither start a session nor speak in one.
#pragma once

#include "platform/net/HttpServer.h"
#include "platform/service/Sessions.h"

class TWebSession;

struct TWebServerSettings {
    THttpServerSettings Http{};
    QString Title{};
    QString Pages{};        // the prefix that the program gave to nv_pages
    QString PublicFolder{}; // its sounds are served under "files/"; ends in "/"; empty: none
    int MostSessions = 1000;
    int MostSessionsPerAddress = 250; // anybody may start one, before any login
    std::chrono::milliseconds SessionTimeout = std::chrono::minutes(10);
};

bool IsSoundFile(const QString& name); // of a kind that the public folder serves

class TWebServer {
public:
    using TMakeSession = std::function<std::unique_ptr<TWebSession>()>; // runs on the new session's thread

    TWebServer(TWebServerSettings settings, TMakeSession makeSession); // throws as THttpServer does
    int Port() const { return FHttp->Port(); }
    int SessionCount() const { return FSessions.Count(); }

private:
    void ReadPages();
    void Receive(THttpServerRequest request, const THttpReply& reply);
    THttpServerResponse File(const QByteArray& path) const;
    void Event(const QString& id, THttpServerRequest request, const THttpReply& reply);

    const TWebServerSettings FSettings;
    const TMakeSession FMakeSession;
    QHash<QByteArray, THttpServerResponse> FFiles; // by their paths
    QStringList FCaptions;
    TSessions FSessions;
    std::unique_ptr<THttpServer> FHttp; // last: it stops first
};
