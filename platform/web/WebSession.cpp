// One turn of a session: the event goes to the topmost page, closed pages leave, and the answer carries what has changed.
#include "platform/web/WebSession.h"

#include "platform/service/Service.h"

#include <QJsonDocument>
#include <QMimeDatabase>

QStringList WebThemes() { return {u"classic"_s, u"crisp"_s, u"graphite"_s, u"gray"_s, u"neptune"_s, u"triton"_s}; }

// For a derived session this is late: its own members are destroyed by now. One whose pages use
// such members calls DropPages in its own destructor.
TWebSession::~TWebSession() { DropPages(); }

void TWebSession::DropPages() {
    while (!FPages.empty()) FPages.pop_back();
}

void TWebSession::Push(std::unique_ptr<TWebPage> page) {
    // Ids are not used twice in a session, so a late event for a closed page cannot match a newer
    // one.
    page->FId = ++FLastPageId;
    FPages.push_back(std::move(page));
}

void TWebSession::ShowMessage(const QString& text) { FMessages.append(text); }

void TWebSession::Download(const QString& fileName, const QByteArray& contents) {
    const QString type = QMimeDatabase().mimeTypeForFile(fileName, QMimeDatabase::MatchExtension).name();
    FDownloads.append(
        QJsonObject{{u"name"_s, fileName}, {u"type"_s, type}, {u"base64"_s, QString::fromLatin1(contents.toBase64())}});
}

void TWebSession::SetCookie(const QString& name, const QString& value, int days) {
    // Cookie() thus gives the new value within the same event, before the browser has it.
    FCookies[name] = value;
    QByteArray line =
        name.toUtf8().toPercentEncoding() + '=' + value.toUtf8().toPercentEncoding("|=") + "; Path=/; SameSite=Lax";
    // 30 days give 2592000 seconds. The product is made in 64 bits, since an int would overflow
    // from 24856 days.
    if (days > 0) line += "; Max-Age=" + QByteArray::number(qint64(days) * 86400);
    // Answer replaces FResponse before it handles an event, so a cookie set outside of one is
    // lost.
    FResponse.Headers.emplace_back("Set-Cookie", line);
}

void TWebSession::SetTheme(const QString& theme) {
    if (WebThemes().contains(theme)) FTheme = theme;
}

void TWebSession::Guarded(const std::function<void()>& work) {
    try {
        work();
    } catch (const std::exception& e) {
        ReportCrash(e);
        ShowMessage(QString::fromUtf8(e.what()));
    }
}

bool TWebSession::RemoveClosedPages() {
    bool removed = false;
    // Takes pages off the top until no closed one is left. With A, B and C open and B closed, C
    // goes first without its AfterClose, then B, whose AfterClose runs with A on top.
    while (std::any_of(FPages.begin(), FPages.end(), [](const auto& page) { return page->FClosed; })) {
        const std::unique_ptr<TWebPage> page = std::move(FPages.back());
        FPages.pop_back();
        // Nothing returns to a page that is leaving too.
        const bool belowStays = std::none_of(FPages.begin(), FPages.end(), [](const auto& p) { return p->FClosed; });
        if (page->FClosed && belowStays && page->AfterClose) Guarded(page->AfterClose);
        removed = true;
    }
    return removed;
}

void TWebSession::Handle(const QJsonObject& event) {
    // Goes by index because a Tick may open a page, which can move the vector's contents.
    for (std::size_t i = 0; i < FPages.size(); ++i) Guarded([&] { FPages[i]->Tick(); });
    bool changed = RemoveClosedPages();
    const auto openFirst = [&] {
        Guarded([this] { OpenFirstPage(); });
        // Set when OpenFirstPage threw or opened nothing; the server then closes the session after
        // this answer.
        FFailed = FPages.empty();
        changed = true;
    };
    if (FPages.empty()) openFirst();
    // An event of a page that is covered or gone was under way when that happened. One that names no page is for the topmost.
    if (!FPages.empty() && event.contains(u"name"_s) &&
        event[u"page"_s].toInt(FPages.back()->FId) == FPages.back()->FId) {
        Guarded([&] {
            FPages.back()->Dispatch(event[u"part"_s].toString(), event[u"name"_s].toString(),
                                    event[u"args"_s].toObject());
        });
        RemoveClosedPages();
        changed = true;
        if (FPages.empty()) openFirst();
    }
    // Covered pages are not rendered. One that is uncovered catches up here, since removing pages
    // counts as a change.
    if (changed && !FPages.empty()) Guarded([this] { FPages.back()->RenderParts(); });
}

THttpServerResponse TWebSession::Answer(const THttpServerRequest& request, const QJsonObject& event,
                                        const QStringList& captions) {
    const qint64 number = event[u"number"_s].toInteger();
    // After number 7, another 7 gets the stored answer again, a 6 gets 409 and an 8 is handled.
    if (number == FLastNumber) return FResponse;
    if (number < FLastNumber) return {409};
    FLastNumber = number;
    FResponse = {200, "application/json"};
    FRemoteAddress = request.RemoteAddress;
    FCookies = request.Cookies;
    Handle(event);

    QJsonArray pages;
    // Every open page is listed from the bottom up, even without changes, so the answer shows the
    // whole stack.
    for (const auto& page : FPages) pages.append(page->TakeChanges());
    QJsonObject answer{{u"pages"_s, pages}, {u"theme"_s, FTheme}, {u"messages"_s, std::exchange(FMessages, {})}};
    if (!FDownloads.isEmpty()) answer[u"downloads"_s] = std::exchange(FDownloads, {});
    // Sent with the first answer, and again after LanguageChanged.
    if (!std::exchange(FTextsSent, true)) {
        QJsonObject texts;
        for (const QString& caption : captions) texts[caption] = Translate(caption);
        answer[u"texts"_s] = texts;
    }
    FResponse.Body = QJsonDocument(answer).toJson(QJsonDocument::Compact);
    return FResponse;
}
