// Requests are admitted on the HTTP server's thread; the methods run on the thread of their session.
#include "production/mobileserver/DSServer.h"

#include "platform/base/TextRules.h"
#include "platform/service/Service.h"
#include "production/mobileserver/DataSnapTalvikMobile.h"
#include "production/mobileserver/RestCodec.h"

#include <QCryptographicHash>

namespace GestMobSrv {
namespace {

// Admits requests, opens sessions and passes each call to the session that must run it. Primeste
// decodes a request and either uses the session it names or checks its credentials and opens one.
// Executa then posts the call to that session, whose work sends the reply. FDispozitive links a
// device key to its latest session and to the TIncarcateSingure that outlives it. The constant
// bounds both the sessions and the requests of the HTTP server.
constexpr int MaximSesiuni = 1000;

// By their digests, so that the time it takes tells nothing about how much of a guess was right.
bool SecreteEgale(const QString& a, const QString& b) {
    const auto rezumat = [](const QString& text) {
        return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256);
    };
    return rezumat(a) == rezumat(b);
}

// Turns each failure into an error reply. An exception from the method is also reported, and its
// text goes to the handheld.
THttpServerResponse Rezultat(TDataSnapTalvikMobile& mobil, const TRestCall& apel) {
    if (apel.Kind == TRestCall::Malformed) return TRestCodec::Error(u"The request cannot be read"_s);
    if (!SameName(apel.ClassName, u"TDataSnapTalvikMobile"))
        return TRestCodec::Error(apel.ClassName + u" class not found in the server class list"_s);
    try {
        return TRestCodec::Result(mobil.Apeleaza(apel.MethodName, apel.Parameters));
    } catch (const std::exception& e) {
        ReportCrash(e);
        return TRestCodec::Error(QString::fromUtf8(e.what()));
    }
}

} // namespace

// Members are built in the order of their declaration: FSetari takes over the settings, and the
// others read them from there, not from the moved parameter. FHttp comes last, so the sessions
// exist before a request can arrive.
TDataModuleDSServer::TDataModuleDSServer(TSetariDSServer setari)
    : FSetari(std::move(setari)), FSessions(MaximSesiuni, FSetari.SessionTimeout),
      FHttp({.Port = FSetari.Port, .MostRequests = MaximSesiuni},
            [this](const THttpServerRequest& cerere, const THttpReply& raspunde) { Primeste(cerere, raspunde); }) {}

void TDataModuleDSServer::Primeste(const THttpServerRequest& cerere, const THttpReply& raspunde) {
    const TRestCall apel = TRestCodec::Decode(cerere);
    if (apel.Kind == TRestCall::Foreign) return raspunde({404});
    // A session id decides alone. If that session is gone, the reply says that it expired, even
    // when the request also carries credentials.
    if (apel.SessionId) return Executa(*apel.SessionId, apel, raspunde);
    if (!apel.Credentials) return raspunde(TRestCodec::CredentialsNeeded());
    if (!Autentifica(apel.Credentials->User, apel.Credentials->Password))
        return raspunde(TRestCodec::CredentialsWrong());
    // The call that opens the session also runs in it, so a handheld needs no separate request to
    // connect.
    if (const std::optional<QString> sesiune = DeschideSesiunea(apel.Credentials->User))
        return Executa(*sesiune, apel, raspunde);
    raspunde({503});
}

bool TDataModuleDSServer::Autentifica(const QString& user, const QString& parola) const {
    // Both comparisons are made whatever the first one gives. A name shorter than the prefix is
    // compared whole and fails.
    const bool prefixBun = SecreteEgale(user.left(FSetari.PrefixUtilizator.size()), FSetari.PrefixUtilizator);
    return SecreteEgale(parola, FSetari.Parola) && prefixBun;
}

std::optional<QString> TDataModuleDSServer::DeschideSesiunea(const QString& user) {
    const QString cheieDispozitiv = user.mid(FSetari.PrefixUtilizator.size());
    TDispozitiv dispozitiv = FDispozitive.value(cheieDispozitiv);
    // The older session is closed before the new one is opened, which keeps the device at one
    // session at most.
    FSessions.Close(dispozitiv.Sesiune);
    if (!dispozitiv.Incarcate) dispozitiv.Incarcate = std::make_shared<TIncarcateSingure>();
    const std::optional<QString> sesiune = FSessions.Open(
        [incarcate = dispozitiv.Incarcate] { return std::make_unique<TDataSnapTalvikMobile>(incarcate); });
    // The shared Incarcate passes from one session of a device to the next. When no session can be
    // opened, the old entry stays and keeps it. A name that is only the prefix has no device key,
    // so nothing is remembered for it and its earlier sessions are not closed.
    if (sesiune && !cheieDispozitiv.isEmpty()) FDispozitive[cheieDispozitiv] = {*sesiune, dispozitiv.Incarcate};
    return sesiune;
}

void TDataModuleDSServer::Executa(const QString& sesiune, const TRestCall& apel, const THttpReply& raspunde) {
    // The work runs on the session's thread, perhaps after Primeste has returned, so it holds
    // copies of the id, the call and the reply function. It must not touch FDispozitive.
    const auto lucru = [this, sesiune, apel, raspunde](TSession& mobil) {
        if (apel.Kind == TRestCall::CloseSession) {
            FSessions.Close(sesiune);
            return raspunde(TRestCodec::Result({true}));
        }
        raspunde(TRestCodec::InSession(Rezultat(static_cast<TDataSnapTalvikMobile&>(mobil), apel), sesiune,
                                       FSetari.SessionTimeout));
    };
    // A refused post has two meanings: a session that still exists cannot take more work now and
    // gives 503, while one that is gone makes the handheld open another.
    if (!FSessions.Post(sesiune, lucru))
        raspunde(FSessions.Exists(sesiune) ? THttpServerResponse{503} : TRestCodec::SessionExpired());
}

} // namespace GestMobSrv
