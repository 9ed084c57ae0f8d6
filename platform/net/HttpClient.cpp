// The HTTP client on libcurl's easy interface: one handle for each request, nothing kept between them.
#include "platform/net/HttpClient.h"

#include <QElapsedTimer>
#include <QUrl>
#include <curl/curl.h>
#include <memory>

// Turns each call of THttpClient into one TRequest on the stack, which sets up a curl handle,
// sends, and collects the response. The constructor sets what all requests share, then the caller
// adds redirections, a body or a form, and Run comes last. While curl_easy_perform blocks, the
// installed handlers put headers and body into FResponse and watch size, silence and cancelling. A
// handler that ends the transfer leaves its reason in FStopReason, which Run raises as EHttpError.
// Header searches what TakeHeader stored; the first match wins.
QString THttpResponse::Header(const QString& name) const {
    for (const auto& [key, value] : Headers)
        if (key.compare(name, Qt::CaseInsensitive) == 0) return value;
    return {};
}

namespace {

// One deleter for the three kinds of curl objects; the pointer's type picks the overload.
struct TCurlRelease {
    void operator()(CURL* handle) const { curl_easy_cleanup(handle); }
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    void operator()(curl_mime* form) const { curl_mime_free(form); }
};

CURL* NewHandle() {
    // Runs once in the process, also when several threads come here first. Its result is kept, so
    // a failed start fails every later request too.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    CURL* handle = started == CURLE_OK ? curl_easy_init() : nullptr;
    if (!handle) throw EHttpError(u"The HTTP client could not be started."_s);
    return handle;
}

// One request, a GET until it is given a body.
class TRequest {
public:
    TRequest(const THttpClient& client, const QString& url, const THttpPairs& headers)
        : FClient(client), FUrl(url), FHandle(NewHandle()) {
        // curl copies string options, so the temporary may go at the end of the line.
        // CURLOPT_POSTFIELDS is the exception, see SetBody.
        Set(CURLOPT_URL, url.trimmed().toUtf8().constData());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1)); // later versions send no status text
        Set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_2));
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_CONNECTTIMEOUT_MS, long(client.ConnectionTimeout));
        Set(CURLOPT_ERRORBUFFER, FCurlError);
        if (!client.UserAgent.isEmpty()) Set(CURLOPT_USERAGENT, client.UserAgent.toUtf8().constData());
        const QString authorities = client.CAFile.isEmpty() ? qEnvironmentVariable("SSL_CERT_FILE") : client.CAFile;
        if (!authorities.isEmpty()) Set(CURLOPT_CAINFO, authorities.toLocal8Bit().constData());
        InstallHandlers();
        AddHeader(u"Expect"_s, {}); // a large body is sent at once, without asking first
        for (const auto& [name, value] : headers) AddHeader(name, value);
    }

    void FollowRedirections() {
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 5L);
        // A request that began encrypted must not be led on to plain http.
        if (FUrl.trimmed().startsWith(u"https:"_s, Qt::CaseInsensitive)) Set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
    }

    // The body must outlive the request.
    void SetBody(const QByteArray& body, const QString& defaultContentType) {
        // The size is stated so that a zero byte does not end the body. curl keeps only the
        // pointer to the data.
        Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        Set(CURLOPT_POSTFIELDS, body.constData());
        // A content type among the caller's headers wins. An empty default still matters: it makes
        // the line "Content-Type:", which stops curl from adding its own form type.
        if (!FHasContentType) AddHeader(u"Content-Type"_s, defaultContentType);
    }

    void SetForm(const THttpPairs& fields, const THttpUpload& file) {
        FForm.reset(curl_mime_init(FHandle.get()));
        for (const auto& [name, value] : fields) AddPart(name, value.toUtf8());
        curl_mimepart* part = AddPart(file.FieldName, file.Content);
        curl_mime_filename(part, file.FileName.toUtf8().constData());
        if (!file.ContentType.isEmpty()) curl_mime_type(part, file.ContentType.toUtf8().constData());
        Set(CURLOPT_MIMEPOST, FForm.get());
    }

    THttpResponse Run() {
        // Set only now, because SetBody may still have added a header.
        Set(CURLOPT_HTTPHEADER, FHeaders.get());
        CURLcode result = Perform();
        // The certificate is checked in the handshake, before a body goes out, so the second
        // attempt does not post it twice. Both checks go off: the chain of authorities and the
        // host name.
        if (result == CURLE_PEER_FAILED_VERIFICATION && FClient.AcceptCertificate && FClient.AcceptCertificate(FUrl)) {
            Set(CURLOPT_SSL_VERIFYPEER, 0L);
            Set(CURLOPT_SSL_VERIFYHOST, 0L);
            result = Perform();
        }
        // Asked before the result, since curl reports a transfer ended by a handler only as a
        // write error or an aborted callback.
        if (!FStopReason.isEmpty()) throw EHttpError(FStopReason);
        if (result != CURLE_OK)
            throw EHttpError(QString::fromUtf8(*FCurlError ? FCurlError : curl_easy_strerror(result)));
        long status = 0;
        curl_easy_getinfo(FHandle.get(), CURLINFO_RESPONSE_CODE, &status);
        FResponse.StatusCode = int(status);
        // The response is moved out, so a request runs once.
        return std::move(FResponse);
    }

private:
    template <class T>
    void Set(CURLoption option, T value) {
        // curl_easy_setopt takes variable arguments and converts nothing: numbers must arrive as
        // long, those of the _LARGE options as curl_off_t. Hence 1L and the casts at the callers.
        const CURLcode result = curl_easy_setopt(FHandle.get(), option, value);
        if (result != CURLE_OK) throw EHttpError(QString::fromUtf8(curl_easy_strerror(result)));
    }

    // An empty value sends no such header.
    void AddHeader(const QString& name, const QString& value) {
        // Trimming turns "Expect: " into "Expect:", the form by which curl leaves a header out.
        // Line breaks at the ends go as well; one inside would begin another header and is
        // refused.
        const QByteArray line = (name + u": "_s + value).trimmed().toUtf8();
        if (line.contains('\r') || line.contains('\n')) throw EHttpError(u"A request header holds a line break."_s);
        if (name.compare(u"Content-Type"_s, Qt::CaseInsensitive) == 0) FHasContentType = true;
        // The list changes hands: release gives it up, curl appends a copy of the line and returns
        // the head, reset takes that over.
        FHeaders.reset(curl_slist_append(FHeaders.release(), line.constData()));
    }

    curl_mimepart* AddPart(const QString& name, const QByteArray& content) {
        curl_mimepart* part = curl_mime_addpart(FForm.get());
        curl_mime_name(part, name.toUtf8().constData());
        // curl copies the content, and the size lets it hold zero bytes.
        curl_mime_data(part, content.constData(), std::size_t(content.size()));
        return part;
    }

    void InstallHandlers() {
        Set(CURLOPT_WRITEDATA, this);
        // The plus makes a plain function pointer of the lambda, which variable arguments need.
        // Returning less than was offered ends the transfer.
        Set(
            CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
                return static_cast<TRequest*>(self)->TakeBody(data, qsizetype(size)) ? size : 0;
            });
        Set(CURLOPT_HEADERDATA, this);
        Set(
            CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
                static_cast<TRequest*>(self)->TakeHeader(QString::fromUtf8(data, qsizetype(size)).trimmed());
                return size;
            });
        Set(CURLOPT_PREREQDATA, this);
        Set(
            CURLOPT_PREREQFUNCTION, +[](void* self, char*, char*, int, int) {
                static_cast<TRequest*>(self)->FSilence.start(); // connected: from now on the response time-out counts
                return int(CURL_PREREQFUNC_OK);
            });
        // Despite its name this switches the progress handler on; without it neither cancelling
        // nor the response time-out would work.
        Set(CURLOPT_NOPROGRESS, 0L);
        Set(CURLOPT_XFERINFODATA, this);
        Set(
            CURLOPT_XFERINFOFUNCTION, +[](void* self, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent) {
                return static_cast<TRequest*>(self)->GoesOn(received + sent) ? 0 : 1;
            });
    }

    CURLcode Perform() {
        // The second attempt after a refused certificate must not inherit headers, error text or a
        // running clock from the first.
        FResponse = {};
        FCurlError[0] = 0;
        FSilence.invalidate();
        return curl_easy_perform(FHandle.get());
    }

    bool TakeBody(const char* data, qsizetype size) {
        // Tested before appending, so the body never grows past the limit; one of exactly that
        // size still passes.
        if (FResponse.Body.size() + size > FClient.MaxResponseSize)
            FStopReason = u"The response is larger than %1 bytes."_s.arg(FClient.MaxResponseSize);
        else
            FResponse.Body.append(data, size);
        return FStopReason.isEmpty();
    }

    void TakeHeader(const QString& line) {
        if (line.startsWith(u"HTTP/"_s)) { // each response of a chain begins so; the last one counts
            FResponse.Headers.clear();
            FResponse.StatusText = line.section(u' ', 2);
        } else if (line.contains(u':')) {
            FResponse.Headers.emplace_back(line.section(u':', 0, 0), line.section(u':', 1).trimmed());
        }
    }

    bool GoesOn(qint64 transferred) {
        // Any change of the total restarts the clock, so a slow but steady transfer goes on for as
        // long as it needs. Before the connection stands the clock is invalid and only the
        // connection time-out counts.
        if (std::exchange(FTransferred, transferred) != transferred) FSilence.start();
        if (FClient.Cancelled && FClient.Cancelled())
            FStopReason = u"The request was cancelled."_s;
        else if (FClient.ResponseTimeout > 0 && FSilence.isValid() && FSilence.hasExpired(FClient.ResponseTimeout))
            FStopReason = u"The server did not answer within %1 ms."_s.arg(FClient.ResponseTimeout);
        return FStopReason.isEmpty();
    }

    const THttpClient& FClient;
    const QString FUrl;
    THttpResponse FResponse;
    QString FStopReason; // why a handler ended the transfer
    QElapsedTimer FSilence;
    qint64 FTransferred = 0;
    bool FHasContentType = false;
    // Members are destroyed in reverse order, so the handle is closed while the header list and
    // this buffer, both of which it points to, still exist.
    char FCurlError[CURL_ERROR_SIZE] = {};
    std::unique_ptr<curl_slist, TCurlRelease> FHeaders;
    std::unique_ptr<CURL, TCurlRelease> FHandle;
    std::unique_ptr<curl_mime, TCurlRelease> FForm;
};

} // namespace

THttpResponse THttpClient::Get(const QString& url, const THttpPairs& headers) const {
    TRequest request(*this, url, headers);
    if (headers.empty()) request.FollowRedirections();
    return request.Run();
}

THttpResponse THttpClient::Post(const QString& url, const QByteArray& body, const THttpPairs& headers) const {
    TRequest request(*this, url, headers);
    request.SetBody(body, {});
    return request.Run();
}

THttpResponse THttpClient::PostForm(const QString& url, const THttpPairs& fields, const THttpPairs& headers) const {
    QByteArrayList encoded;
    for (const auto& [name, value] : fields)
        encoded << QUrl::toPercentEncoding(name) + '=' + QUrl::toPercentEncoding(value);
    // Names and values are encoded first, so the only bare "=" and "&" are separators: "a b" with
    // "x&y" gives "a%20b=x%26y". The body is declared before the request and so outlives it.
    const QByteArray body = encoded.join('&');
    TRequest request(*this, url, headers);
    request.SetBody(body, u"application/x-www-form-urlencoded; charset=utf-8"_s);
    return request.Run();
}

THttpResponse THttpClient::PostMultipart(const QString& url, const THttpPairs& fields, const THttpUpload& file) const {
    // No headers are passed: curl writes the content type itself, with the boundary between the
    // parts.
    TRequest request(*this, url, {});
    request.SetForm(fields, file);
    return request.Run();
}
