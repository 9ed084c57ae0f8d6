// One browser tab's visit to a web application: its pages, its cookies, its message boxes. A program derives its own session,
// which holds the data module. Made, used and destroyed on the session's own thread.
#pragma once

#include "platform/net/HttpServer.h"
#include "platform/service/Sessions.h"
#include "platform/web/WebPage.h"

QStringList WebThemes(); // sorted; pages/page.css has their colours

class TWebSession : public TSession {
public:
    ~TWebSession() override;

    template <class TPage>
    TPage& Open(std::unique_ptr<TPage> page) { // on top of the others
        TPage& opened = *page;
        Push(std::move(page));
        return opened;
    }
    void ShowMessage(const QString& text); // in a box; what an event's handler throws is shown so too

    void Download(const QString& fileName, const QByteArray& contents); // the browser saves it

    const QString& RemoteAddress() const { return FRemoteAddress; }
    QString Cookie(const QString& name) const { return FCookies.value(name); }
    bool HasCookie(const QString& name) const { return FCookies.contains(name); }
    void SetCookie(const QString& name, const QString& value, int days); // 0 days: until the browser closes

    const QString& Theme() const { return FTheme; }
    void SetTheme(const QString& theme);           // an unknown one changes nothing
    void LanguageChanged() { FTextsSent = false; } // the captions of all pages are translated anew
    virtual QString Translate(const QString& caption) = 0;

    // Takes one request of the browser. A request that comes again, because its answer was lost, gets that answer and does
    // nothing. "captions": all that the program's HTML marks for translation.
    THttpServerResponse Answer(const THttpServerRequest& request, const QJsonObject& event,
                               const QStringList& captions);
    bool Failed() const { return FFailed; } // it has no page to show, and the browser will ask for a new session

protected:
    explicit TWebSession(const QString& theme) : FTheme(theme) {}
    // Called whenever there is no page. What it throws is shown in place of one.
    virtual void OpenFirstPage() = 0;
    void DropPages(); // for destructors: pages go before what they stand on

private:
    void Push(std::unique_ptr<TWebPage> page);
    void Guarded(const std::function<void()>& work);
    void Handle(const QJsonObject& event);
    bool RemoveClosedPages(); // whether there were any

    std::vector<std::unique_ptr<TWebPage>> FPages;
    int FLastPageId = 0;
    QString FRemoteAddress, FTheme;
    QHash<QString, QString> FCookies;
    QJsonArray FMessages, FDownloads;
    bool FTextsSent = false, FFailed = false;
    qint64 FLastNumber = -1;
    THttpServerResponse FResponse; // to the request of that number
};
