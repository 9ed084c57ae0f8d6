// A stand-in for the production cockpit: an HTTPS server with a certificate of its own, which keeps what it is sent.
#pragma once

#include "platform/net/HttpServer.h"

#include <atomic>
#include <mutex>

// Any thread may use it. A client trusts it when SSL_CERT_FILE names its certificate.
class TSampleEndpoint {
public:
    // Makes key and certificate in the folder, with openssl. With the switch each body goes into a file there too.
    explicit TSampleEndpoint(const QString& folder, int port = 0, bool keepsFiles = false);

    std::atomic<int> Status = 200; // of its answers; 0: it never answers
    const QString CertificateFile;

    QString Url() const;
    std::vector<THttpServerRequest> Requests() const;

private:
    mutable std::mutex FLock;
    std::vector<THttpServerRequest> FRequests;
    std::vector<THttpReply> FUnanswered;
    std::unique_ptr<THttpServer> FServer;
};
