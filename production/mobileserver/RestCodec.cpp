// The address is split before it is decoded, so that an encoded slash stays inside its value.
#include "production/mobileserver/RestCodec.h"

#include "platform/base/Formate.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace GestMobSrv {
namespace {

// Translates between HTTP messages and the calls of a REST protocol, in both directions. Decode
// takes session and credentials from the headers, class, method and leading parameters from the
// path, and further parameters from the body, and marks the call as a method, the closing of a
// session or malformed. The other functions build responses: values, errors, refusals, and the
// session header that a later request brings back. Nothing is kept between calls, so session
// lifetime is left to the caller.
std::optional<QString> SessionOf(const QByteArray& pragma) {
    const QByteArray name = "dssession=";
    // From "dssession=12,dssessionexpires=900" this takes 12. The equals sign in the name keeps
    // the second item from matching, and an empty identifier is passed over.
    for (const QByteArray& item : pragma.split(','))
        if (const QByteArray pair = item.trimmed(); pair.startsWith(name) && pair != name)
            return QString::fromLatin1(pair.mid(name.size()));
    return {};
}

std::optional<TRestCall::TCredentials> CredentialsOf(const QByteArray& authorization) {
    const QByteArray scheme = "basic ";
    // The scheme's name is matched in any case. Without a colon in the decoded pair the whole text
    // is the user and the password is empty.
    if (authorization.left(scheme.size()).toLower() != scheme) return {};
    const QString pair = QString::fromUtf8(QByteArray::fromBase64(authorization.mid(scheme.size())));
    return TRestCall::TCredentials{pair.section(u':', 0, 0), pair.section(u':', 1)}; // a password may hold colons
}

// Nothing for a verb that the protocol lacks.
std::optional<QString> MethodOf(const QByteArray& verb, const QString& name) {
    static const QHash<QByteArray, QString> prefixes{
        {"GET", {}}, {"POST", u"update"_s}, {"PUT", u"accept"_s}, {"DELETE", u"cancel"_s}};
    if (!prefixes.contains(verb)) return {};
    // Quotes switch the prefix off: PUT with Scan calls acceptScan, but with "Scan" in quotes it
    // calls Scan. The length test keeps a single quote sign from counting as both ends.
    const bool quoted = name.size() >= 2 && name.startsWith(u'"') && name.endsWith(u'"');
    return quoted ? name.mid(1).chopped(1) : prefixes[verb] + name;
}

// One JSON value, or {"_parameters":[…]}. Nothing when it is no JSON, or holds objects or arrays: no method takes those.
std::optional<QStringList> ParametersOf(const QByteArray& body) {
    // The brackets let a bare value such as 5 be parsed, and turn an empty body into an empty
    // array, which means no parameters. A body of "1,2" gives two elements and is refused.
    const QJsonDocument document = QJsonDocument::fromJson('[' + body + ']');
    if (!document.isArray() || document.array().size() > 1) return {};
    const QJsonValue many = document[0][u"_parameters"_s];
    QStringList texts;
    for (const QJsonValue& value : many.isArray() ? many.toArray() : document.array()) {
        if (value.isObject() || value.isArray()) return {};
        // Numbers take their own way into text; true becomes "true" and null an empty text.
        texts << (value.isDouble() ? FloatInText(value.toDouble()) : value.toVariant().toString());
    }
    return texts;
}

THttpServerResponse Json(int status, const QString& name, const QJsonValue& value) {
    return {status,
            "application/json",
            QJsonDocument(QJsonObject{{name, value}}).toJson(QJsonDocument::Compact),
            {{"Cache-Control", "no-store"}}}; // a scan is a GET, and must reach the server each time
}

} // namespace

TRestCall TRestCodec::Decode(const THttpServerRequest& request) {
    TRestCall call;
    const QByteArray root = "/datasnap/rest/";
    // Any other path returns the call as it was constructed, with no field filled.
    if (!request.Path.startsWith(root)) return call;
    call.SessionId = SessionOf(request.Headers.value("pragma"));
    call.Credentials = CredentialsOf(request.Headers.value("authorization"));

    QStringList segments;
    // A path ending in C/M/a%2Fb gives C, M and "a/b", as the split comes before the decoding.
    for (const QByteArray& segment : request.Path.mid(root.size()).split('/'))
        segments << QString::fromUtf8(QByteArray::fromPercentEncoding(segment));
    call.ClassName = segments.value(0);
    const std::optional<QString> method = MethodOf(request.Method, segments.value(1));
    const std::optional<QStringList> inBody = ParametersOf(request.Body);
    // Tested first, so that a session can be closed whatever the verb or body.
    if (call.ClassName == u"CloseSession"_s) {
        call.Kind = TRestCall::CloseSession;
    } else if (!method || !inBody) {
        call.Kind = TRestCall::Malformed;
    } else {
        call.Kind = TRestCall::Method;
        call.MethodName = *method;
        call.Parameters = segments.mid(2);
        // A slash at the end of the path leaves an empty last segment, which would shift the
        // values of the body by one. C/M/a/ with the body 5 gives a and 5. Without values in the
        // body the empty segment stays, as an empty parameter.
        if (!inBody->isEmpty() && !call.Parameters.isEmpty() && call.Parameters.last().isEmpty())
            call.Parameters.removeLast();
        call.Parameters << *inBody;
    }
    return call;
}

THttpServerResponse TRestCodec::Result(const QVariantList& outputs) {
    QJsonArray values;
    for (const QVariant& output : outputs) {
        // Compared by meta type, as TDateTime is no built-in type of QVariant. It travels as text
        // down to the millisecond.
        if (output.metaType() == QMetaType::fromType<TDateTime>())
            values << FormatDateTime(u"yyyy-mm-dd hh:nn:ss.zzz"_s, TDateTime::FromVariant(output));
        else if (output.typeId() == QMetaType::QString)
            values << output.toString(); // an empty text is no null
        else
            values << QJsonValue::fromVariant(output);
    }
    return Json(200, u"result"_s, values);
}

THttpServerResponse TRestCodec::Error(const QString& text) { return Json(500, u"error"_s, text); }

THttpServerResponse TRestCodec::InSession(THttpServerResponse response, const QString& id,
                                          std::chrono::milliseconds expires) {
    // Written in the form that SessionOf reads, with the lifetime in milliseconds.
    response.Headers.emplace_back("Pragma", "dssession=" + id.toLatin1() +
                                                ",dssessionexpires=" + QByteArray::number(qint64(expires.count())));
    return response;
}

THttpServerResponse TRestCodec::CredentialsNeeded() {
    return {.Status = 401, .Headers = {{"WWW-Authenticate", "Basic realm=\"REST\""}}};
}

// Has no body, unlike SessionExpired, which has the same status.
THttpServerResponse TRestCodec::CredentialsWrong() { return {403}; }

THttpServerResponse TRestCodec::SessionExpired() { return Json(403, u"SessionExpired"_s, u"Session has expired"_s); }

} // namespace GestMobSrv
