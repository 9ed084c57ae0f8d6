// A blocking HTTP client: one call sends one request and returns the whole response, in the caller's thread.
#pragma once

#include "platform/base/Exception.h"

#include <QByteArray>
#include <QString>
#include <functional>
#include <utility>
#include <vector>

// No response came: no connection, a time-out, a refused certificate, a cancelled or oversized transfer. A status other
// than 200 is a response, not an error. The message holds neither headers nor bodies.
NV_EXCEPTION(EHttpError, EDoNotSendException);

using THttpPairs = std::vector<std::pair<QString, QString>>; // names and values of headers or form fields

struct THttpResponse {
    int StatusCode = 0;
    QString StatusText;
    THttpPairs Headers;
    QByteArray Body;

    QString Header(const QString& name) const; // in any letter case; empty when absent
};

// The file of a multipart form.
struct THttpUpload {
    QString FieldName, FileName, ContentType;
    QByteArray Content;
};

// Speaks "http" and "https" (TLS 1.2 or newer) only, and takes a proxy from the environment. Only a GET without headers of
// the caller's follows redirections, so that keys and bodies reach no other address. One thread at a time.
class THttpClient {
public:
    QString UserAgent;
    int ConnectionTimeout = 20000;       // ms
    int ResponseTimeout = 60000;         // ms in which nothing is sent or received
    qint64 MaxResponseSize = 1024 << 20; // bytes
    QString CAFile;                      // the authorities to trust; empty: SSL_CERT_FILE, else the system's
    std::function<bool()> Cancelled;     // asked while waiting; true ends the request with EHttpError
    // Asked with the address when the server's certificate fails validation; true accepts it for this request only.
    std::function<bool(const QString& url)> AcceptCertificate;

    THttpResponse Get(const QString& url, const THttpPairs& headers = {}) const;
    THttpResponse Post(const QString& url, const QByteArray& body, const THttpPairs& headers = {}) const;
    THttpResponse PostForm(const QString& url, const THttpPairs& fields, const THttpPairs& headers = {}) const;
    THttpResponse PostMultipart(const QString& url, const THttpPairs& fields, const THttpUpload& file) const;
};
