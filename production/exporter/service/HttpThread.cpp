// Carries out the kinds of request, and reads the message at the end of a response.
#include "production/exporter/service/HttpThread.h"

#include "containers/FisierPartajat.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"

#include <QScopeGuard>
#include <QThread>

namespace {

constexpr int PauzaIntreIncercariMs = 1000, ReincercariGet = 3;
constexpr qsizetype CoadaCitita = 1000, RaspunsMaximCuParametri = 1 << 20; // bytes

// Never goes back to false. It affects only requests that allow the fallback, and is atomic
// because executors may run in several threads.
std::atomic<bool> DirectPeHttp = false; // a fallback has worked in this process

// Returns the address with "http://" for its "https://"; nothing for any other.
std::optional<QString> InClar(const QString& url) {
    const QString https = u"https://"_s;
    // Skips leading blanks and control characters, so an address with spaces in front is
    // recognised too.
    const QString adresa = url.mid(std::ranges::find_if(url, [](QChar c) { return c > u' '; }) - url.begin());
    if (!adresa.startsWith(https, Qt::CaseInsensitive)) return {};
    return u"http://"_s + adresa.mid(https.size());
}

// Returns whether the request was allowed to change to http, and has.
bool TreciPeHttp(TExecHttpParametrs& cerere) {
    // A refusal leaves the request unchanged. After a change the address no longer begins with
    // https, so a second call returns false.
    const std::optional<QString> url = InClar(cerere.URL);
    if (!cerere.AllowHttpFallback || !url) return false;
    cerere.URL = *url;
    cerere.URLBase = InClar(cerere.URLBase).value_or(cerere.URLBase);
    return cerere.UsedHttpFallback = true;
}

THttpPairs Campuri(const QStringList& linii) {
    THttpPairs campuri;
    // Splits at the first equals sign only: "a=b=c" gives the name "a" and the value "b=c".
    for (const QString& linie : linii) campuri.emplace_back(linie.section(u'=', 0, 0), linie.section(u'=', 1));
    return campuri;
}

THttpUpload DeIncarcat(const TExecHttpParametrs& cerere) {
    THttpUpload parte{cerere.SendFile_Param, cerere.SendFile_FileName, cerere.SendFile_ContentType, {}};
    if (cerere.TransmisionType == ttPostBodyAndStream) {
        NV_CHECK(cerere.SendFile_Stream);
        // Rewound because a repeated run would otherwise start at the end of the stream and upload
        // nothing. A sequential device cannot seek and is read from where it stands.
        if (!cerere.SendFile_Stream->isSequential()) cerere.SendFile_Stream->seek(0);
        parte.Content = cerere.SendFile_Stream->readAll();
    } else {
        const QString fisier = cerere.SendFile_PartFileName.isEmpty() ? parte.FileName : cerere.SendFile_PartFileName;
        parte.FileName = ExtrageNumeFisier(fisier);
        parte.Content = CitesteFisierPartajat(CalePeDisc(fisier)).Continut;
    }
    return parte;
}

} // namespace

QString TExecHttpParametrs::CompleteURL() const {
    // The command is left off when the address already ends with it or carries a query: "host/a"
    // with "x" gives "host/a/x", while "host/a?b=1" stays as it is.
    return ComandaPHP.isEmpty() || URL.endsWith(ComandaPHP) || URL.contains(u'?') ? URL : URL + u'/' + ComandaPHP;
}

void TExecHttpParametrs::ExtrageMesaj() {
    MsgID = -1;
    // The body of a download is the file itself, so no message is looked for in it.
    if (TransmisionType == ttPostBodyToDownloadFile || TransmisionType == ttGetFile) {
        if (Msg.isEmpty() && ResponseStatusCode200) MsgID = 0;
        return;
    }
    if (ResponseStream.isEmpty()) {
        Msg = CommunicationErr ? Msg + u" ("_s + CompleteURL() + u')'
                               : u"The server returned an empty content from "_s + ComandaPHP;
        return;
    }
    const QByteArray coada = ResponseStream.right(CoadaCitita);
    const qsizetype sfarsit = coada.lastIndexOf('\n');
    // Turns the newline's place in the tail into one in the whole response: with 1500 bytes and a
    // newline at 900 of the last 1000, it is 500 + 900 = 1400. Without a newline in the tail it is
    // 0, and no parameters are read.
    const qsizetype inainte = sfarsit < 0 ? 0 : ResponseStream.size() - coada.size() + sfarsit;
    Msg = QString::fromUtf8(coada.mid(sfarsit + 1));
    ResponseParams.clear();
    if (inainte > 0 && ResponseStream.size() < RaspunsMaximCuParametri)
        ResponseParams = QString::fromUtf8(ResponseStream.left(inainte)).remove(u'\r').split(u'\n');
    bool esteNumar = false;
    // "200 OK" gives 200; if the first three characters are no number, MsgID stays -1.
    if (const int numar = Msg.left(3).toInt(&esteNumar); esteNumar) MsgID = numar;
}

TExecHttp::TExecHttp(TExecHttpParametrs& parametri) : FExecParam(parametri) {
    FHTTPClient.UserAgent = u"Nilvo"_s;
    FHTTPClient.Cancelled = [&parametri] { return parametri.Cancel.load(); };
    // Without a handler the certificate is refused. The address is read when the question comes,
    // so it is the current one.
    FHTTPClient.AcceptCertificate = [&parametri](const QString&) {
        return AcceptaCertificat && AcceptaCertificat(parametri.CompleteURL());
    };
}

void TExecHttp::Execute() {
    // The guard sets the flag even when OnEnd throws.
    const auto laSfarsit = qScopeGuard([this] { FFinished = true; });
    do {
        ExecutaCuFallback();
        // Cleared before OnEnd, so each further run needs a new request from it; without OnEnd
        // there is one run.
        FExecParam.Retry = false;
        if (FExecParam.OnEnd) FExecParam.OnEnd(FExecParam);
    } while (FExecParam.Retry && !FExecParam.Cancel);
}

void TExecHttp::ExecutaCuFallback() {
    if (DirectPeHttp) TreciPeHttp(FExecParam);
    // Any response ends the attempt, even an error status; only a missing one leads to http. A
    // request already changed above is not tried twice.
    if (ExecutaCerere() || FExecParam.UsedHttpFallback || FExecParam.Cancel) return;
    if (TreciPeHttp(FExecParam) && ExecutaCerere()) DirectPeHttp = true;
}

// Returns whether a response came, whatever its status.
bool TExecHttp::ExecutaCerere() {
    TExecHttpParametrs& cerere = FExecParam;
    FHTTPClient.ResponseTimeout = cerere.ReadTimeOut;
    cerere.ResponseStream.clear();
    cerere.Msg.clear();
    cerere.MsgID = -1;
    try {
        const THttpResponse raspuns = Trimite();
        cerere.ResponseStream = raspuns.Body;
        cerere.StatusCode = raspuns.StatusCode;
        cerere.StatusText = raspuns.StatusText;
        cerere.ResponseStatusCode200 = raspuns.StatusCode == 200;
        cerere.CommunicationErr = !cerere.ResponseStatusCode200;
        if (cerere.CommunicationErr) cerere.Msg = QString::number(raspuns.StatusCode) + u' ' + raspuns.StatusText;
        return true;
    } catch (const Exception& e) {
        cerere.Msg = e.Message();
        cerere.CommunicationErr = true;
        return false;
    }
}

THttpResponse TExecHttp::Trimite() {
    const TExecHttpParametrs& cerere = FExecParam;
    const QString url = cerere.CompleteURL();
    switch (cerere.TransmisionType) {
    case ttPostBodyStream: return FHTTPClient.Post(url, cerere.BodyStream, cerere.Headers);
    case ttPostBody: return FHTTPClient.PostForm(url, Campuri(cerere.Body), cerere.Headers);
    case ttPostBodyAndFile:
    case ttPostBodyAndStream: return FHTTPClient.PostMultipart(url, Campuri(cerere.Body), DeIncarcat(cerere));
    case ttPostBodyToDownloadFile:
        return Descarca(cerere.DownloadRetryCount, [&] { return FHTTPClient.PostForm(url, Campuri(cerere.Body)); });
    case ttGetFile: return Descarca(ReincercariGet, [&] { return FHTTPClient.Get(cerere.URL); });
    case ttNo: break;
    }
    // ExecutaCerere catches this and reports it as a communication error.
    throw Exception(u"The request has no kind of transmission."_s);
}

THttpResponse TExecHttp::Descarca(int reincercari, const std::function<THttpResponse()>& cerere) {
    // The count is of further attempts, so 3 allows four in all, with a pause of one second
    // between them. Only EHttpError is retried; a response that is returned ends the loop whatever
    // its status.
    for (;; --reincercari) {
        try {
            THttpResponse raspuns = cerere();
            FExecParam.ResponseMD5 = raspuns.Header(u"NilvoMD5"_s);
            return raspuns;
        } catch (const EHttpError&) {
            if (reincercari <= 0 || FExecParam.Cancel) throw;
        }
        QThread::msleep(PauzaIntreIncercariMs);
    }
}
