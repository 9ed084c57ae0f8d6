// The addresses: "/" is one document with all pages as templates, "/web/…" and "/app/…" are the shared and the program's own
// scripts and styles, "/files/…" the public folder; "/session", "/event", "/look" and "/leave" are what pages/session.js posts.
#include "platform/web/WebServer.h"

#include "platform/web/WebSession.h"

#include <QDir>
#include <QJsonDocument>
#include <QRegularExpression>

namespace {

QByteArray SoundType(const QString& name) {
    static const QHash<QString, QByteArray> types = {{u"wav"_s, "audio/wav"}, {u"mp3"_s, "audio/mpeg"},
                                                     {u"ogg"_s, "audio/ogg"}, {u"m4a"_s, "audio/mp4"},
                                                     {u"aac"_s, "audio/aac"}, {u"flac"_s, "audio/flac"}};
    // Only the last suffix counts, in any letter case: "Alarm.WAV" gives "audio/wav". An unknown
    // one gives an empty type, which is how IsSoundFile refuses it.
    return types.value(QFileInfo(name).suffix().toLower());
}

// A file that cannot be opened looks like an empty one to the callers.
QByteArray Contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Works on its own copy, so the responses kept in FFiles stay without these headers. "no-cache"
// lets a browser keep a file but makes it ask again before each use.
THttpServerResponse Secured(THttpServerResponse response) {
    // The sockets are those of print agents, on any workstation.
    response.Headers.emplace_back("Content-Security-Policy",
                                  "default-src 'self'; img-src 'self' data:; style-src 'self' 'unsafe-inline'; "
                                  "connect-src 'self' ws:; frame-src blob:; frame-ancestors 'none'");
    response.Headers.emplace_back("X-Content-Type-Options", "nosniff");
    response.Headers.emplace_back("Cache-Control", "no-cache");
    return response;
}

} // namespace

bool IsSoundFile(const QString& name) { return !SoundType(name).isEmpty(); }

TWebServer::TWebServer(TWebServerSettings settings, TMakeSession makeSession)
    : FSettings(std::move(settings)), FMakeSession(std::move(makeSession)),
      FSessions(FSettings.MostSessions, FSettings.SessionTimeout) {
    // Comes before the HTTP server is made, because requests read FFiles and FCaptions, which do
    // not change afterwards.
    ReadPages();
    FHttp = std::make_unique<THttpServer>(
        FSettings.Http, [this](THttpServerRequest request, THttpReply reply) { Receive(std::move(request), reply); });
}

void TWebServer::ReadPages() {
    QString templates, styles;
    // The shared folder comes first, then the program's. Sorting by name fixes the order of the
    // style links, and with it which of two equally specific rules wins.
    for (const auto& [folder, address] : {std::pair(u":/web"_s, u"/web/"_s), {u":/"_s + FSettings.Pages, u"/app/"_s}})
        for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files, QDir::Name)) {
            const QByteArray contents = Contents(file.filePath());
            const QString path = address + file.fileName();
            if (file.suffix() == u"js"_s) FFiles[path.toUtf8()] = {200, "text/javascript; charset=utf-8", contents};
            if (file.suffix() == u"css"_s) FFiles[path.toUtf8()] = {200, "text/css; charset=utf-8", contents};
            if (file.suffix() == u"css"_s && address == u"/app/"_s)
                styles += u"<link rel=\"stylesheet\" href=\"%1\">"_s.arg(path);
            // An index page is the frame around the templates and never becomes one itself.
            if (file.suffix() != u"html"_s || file.baseName() == u"index"_s) continue;
            // "login.html" in the program's folder gets data-script="/app/login.js" if that script
            // lies beside it, otherwise an empty one.
            const QString script = file.baseName() + u".js"_s;
            templates += u"<template data-page=\"%1\" data-script=\"%2\">%3</template>\n"_s.arg(
                file.baseName(), file.dir().exists(script) ? address + script : QString(), QString::fromUtf8(contents));
        }
    // All four texts go in with one call of arg, which replaces in a single pass. Chained calls
    // would also replace a "%1" that happens to stand in a page's own text.
    const QString index =
        QString::fromUtf8(Contents(u":/web/index.html"_s))
            .arg(FSettings.Title.toHtmlEscaped(), styles, templates, QString::number(FSettings.Http.LargestBody));
    FFiles["/"] = {200, "text/html; charset=utf-8", index.toUtf8()};

    // Finds the text right after a tag with a bare data-t attribute, up to the next tag: "<b
    // data-t>Save</b>" gives "Save". An attribute such as data-title does not match. White space
    // is simplified, so a caption may be broken over several lines in the HTML.
    static const QRegularExpression caption(u"\\sdata-t(?:\\s[^>]*)?>([^<]+)<"_s);
    for (auto found = caption.globalMatch(index); found.hasNext();) FCaptions << found.next().captured(1).simplified();
    FCaptions.removeDuplicates();
}

THttpServerResponse TWebServer::File(const QByteArray& path) const {
    if (const auto known = FFiles.constFind(path); known != FFiles.cend()) return *known;
    const QByteArray folder = "/files/";
    if (!path.startsWith(folder) || FSettings.PublicFolder.isEmpty()) return {404};
    // Decoded before the checks below, so that a slash written as "%2F" counts as a slash too.
    // "/files/beep%20one.wav" becomes "beep one.wav".
    const QString name = QString::fromUtf8(QByteArray::fromPercentEncoding(path.mid(folder.size())));
    const bool plain = !name.contains(u'/') && !name.contains(QChar(0));
    // Only files directly in the public folder are served. A folder whose name ends like a sound's
    // fails at isFile.
    if (!plain || !IsSoundFile(name) || !QFileInfo(FSettings.PublicFolder + name).isFile()) return {404};
    return {200, SoundType(name), Contents(FSettings.PublicFolder + name)};
}

void TWebServer::Receive(THttpServerRequest request, const THttpReply& reply) {
    if (request.Method == "GET") return reply(Secured(File(request.Path)));
    // A browser lets another site's page add a header only after asking, and that question is never answered here.
    if (request.Method != "POST" || !request.Headers.contains("x-session")) return reply({403});
    const QString id = QString::fromLatin1(request.Headers["x-session"]);
    if (request.Path == "/session") {
        // Both limits answer 503: this one for a single address, and below it the one for all
        // sessions, where Open returns nothing.
        if (FSessions.CountOf(request.RemoteAddress) >= FSettings.MostSessionsPerAddress) return reply({503});
        const std::optional<QString> opened =
            FSessions.Open([this]() -> std::unique_ptr<TSession> { return FMakeSession(); }, request.RemoteAddress);
        reply(opened ? Secured({200, "text/plain", opened->toLatin1()}) : THttpServerResponse{503});
    } else if (request.Path == "/leave") {
        FSessions.Close(id);
        reply({204});
    } else if (request.Path == "/event" || request.Path == "/look") {
        Event(id, std::move(request), reply);
    } else {
        reply({404});
    }
}

void TWebServer::Event(const QString& id, THttpServerRequest request, const THttpReply& reply) {
    // Must be read before the request is moved into the work below.
    const TSessions::TUse use = request.Path == "/look" ? TSessions::Look : TSessions::Use;
    // Runs on the session's thread, perhaps after this method has returned, so it holds its own
    // id, reply and request.
    const auto work = [this, id, reply, request = std::move(request)](TSession& session) {
        const QJsonDocument event = QJsonDocument::fromJson(request.Body);
        // The session does not see such a request, so its last number stays as it was.
        if (!event.isObject()) return reply({400});
        // The cast holds because FMakeSession, the one source of sessions here, returns a
        // TWebSession.
        auto& own = static_cast<TWebSession&>(session);
        reply(Secured(own.Answer(request, event.object(), FCaptions)));
        // Closed only after the reply, which carries the message that tells why there is no page.
        if (own.Failed()) FSessions.Close(id);
    };
    // When the work was not taken, 503 says that the session still exists and 410 that it is gone.
    if (!FSessions.Post(id, work, use)) reply({FSessions.Exists(id) ? 503 : 410});
}
