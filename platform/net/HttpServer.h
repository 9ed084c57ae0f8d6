// An HTTP server on libmicrohttpd. One thread receives all requests; each goes to the handler when it is complete and is
// answered later, from any thread, without holding one meanwhile.
#pragma once

#include <QByteArray>
#include <QHash>
#include <QStringList>
#include <chrono>
#include <functional>
#include <memory>
#include <vector>

struct THttpServerRequest {
    QByteArray Method;
    QByteArray Path;                       // as it was sent, still percent-encoded, without the query
    QHash<QByteArray, QByteArray> Headers; // by their names in lower case
    QHash<QString, QString> Cookies;       // percent-decoded
    QByteArray Body;
    QString RemoteAddress;
};

struct THttpServerResponse {
    int Status = 200;
    QByteArray ContentType{}, Body{};
    std::vector<std::pair<QByteArray, QByteArray>> Headers{};
};

// Answers one request; only the first call counts. A request whose last copy of this is destroyed unanswered gets 503.
using THttpReply = std::function<void(THttpServerResponse)>;

struct THttpServerSettings {
    int Port = 0; // 0: any free one
    int MostConnections = 2000;
    int MostPerAddress = 500; // connections, so that one machine cannot take them all
    int MostRequests = 200;   // that wait for their answers; more get 503
    int MostRequestsPerAddress = 150;
    qsizetype LargestBody = 1 << 20; // a larger one gets 413; one machine may be sending eight such at once
    std::chrono::milliseconds RequestTime =
        std::chrono::seconds(60);          // a connection that completes no request in it is closed
    QStringList AllowedAddresses{};        // others get 403; empty: all
    QByteArray KeyPem{}, CertificatePem{}; // with them it speaks HTTPS
};

class THttpServer {
public:
    // The handler runs on the server's thread and must not wait for anything; what it throws gives 500.
    using THandler = std::function<void(THttpServerRequest, THttpReply)>;

    // Listens on all addresses of the machine. Throws EDoNotSendException when the port cannot be had.
    THttpServer(THttpServerSettings settings, THandler handler);
    ~THttpServer(); // requests that wait get 503; their replies may still be called and do nothing
    int Port() const;

private:
    struct TState;
    const std::shared_ptr<TState> FState;
};
