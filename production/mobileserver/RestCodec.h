// The wire form of the handhelds' calls, and the only place that knows it: GET /datasnap/rest/CLASS/METHOD/IN1/IN2…, Basic
// log-in, the session in the header Pragma, answers in JSON.
#pragma once

#include "platform/net/HttpServer.h"

#include <QVariantList>
#include <optional>

namespace GestMobSrv {

struct TRestCall {
    enum TKind { Method, CloseSession, Malformed, Foreign }; // Foreign: an address outside the protocol
    struct TCredentials {
        QString User, Password;
    };

    TKind Kind = Foreign;
    QString ClassName, MethodName;
    QStringList Parameters; // an address that ends in a slash gives an empty one more
    std::optional<QString> SessionId;
    std::optional<TCredentials> Credentials; // empty ones for a header that cannot be read
};

class TRestCodec {
public:
    static TRestCall Decode(const THttpServerRequest& request); // any bytes; never throws

    static THttpServerResponse Result(const QVariantList& outputs); // texts, integers, Booleans and TDateTime
    static THttpServerResponse Error(const QString& text);
    static THttpServerResponse InSession(THttpServerResponse response, const QString& id,
                                         std::chrono::milliseconds expires);
    static THttpServerResponse CredentialsNeeded();
    static THttpServerResponse CredentialsWrong();
    static THttpServerResponse SessionExpired();
};

} // namespace GestMobSrv
