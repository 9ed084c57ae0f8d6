// A page in a browser is two halves: a C++ class that holds its state and logic, and a hand-written NAME.html (with NAME.js
// where it needs one) that shows it. Events go up and changed values come down, as JSON; pages/page.js tells how the HTML
// names them. Everything here belongs to its session's thread.
#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <functional>
#include <map>

class TWebPage;
class TWebSession;

// What shows values and takes events under one name: a page itself, a panel or a grid in it.
class TWebPart {
public:
    TWebPart(TWebPage& page,
             const QString& name); // REQUIRES a name that no other part of the page has; outlived by the page
    virtual ~TWebPart();
    TWebPart(const TWebPart&) = delete;
    TWebPart& operator=(const TWebPart&) = delete;

    TWebPage& Page() const { return FPage; }
    const QString& PartName() const { return FName; }

protected:
    using THandler = std::function<void(const QJsonObject& args)>;

    void Set(const QString& key, const QJsonValue& value); // goes down when it has changed
    // A value that the user edits: it must have been set, and then comes up at each change, before the handler of the event
    // named like its key runs. Like all that comes from a browser, it may be anything.
    QJsonValue Value(const QString& key) const;
    QString Text(const QString& key) const { return Value(key).toString(); }
    void Tell(const QString& key,
              const QJsonValue& value = true); // goes down once, always: something for the page to do
    void On(const QString& event, THandler handler);
    void On(const QString& event, std::function<void()> handler);

    virtual void Render() {} // after each event: sets what follows from other objects' state

private:
    friend class TWebPage;
    explicit TWebPart(TWebPage& self) : FPage(self) {}
    void Receive(const QString& event, const QJsonObject& args);

    TWebPage& FPage;
    const QString FName;
    std::map<QString, QJsonValue> FValues; // a QJsonObject would keep the texts that were replaced in it
    QJsonObject FChanged;
    QJsonArray FTold;
    std::map<QString, THandler> FHandlers;
};

// A session's pages are a stack: the topmost one takes the events, and closing it returns to the one below.
class TWebPage : public TWebPart {
public:
    TWebPage(TWebSession& session, const QString& name); // of its HTML file
    ~TWebPage() override;

    TWebSession& Session() const { return FSession; }
    const QString& PageName() const { return FPageName; }
    // The page goes, with all above it, when the running event has ended; then "AfterClose" runs.
    void Close() { FClosed = true; }
    std::function<void()> AfterClose;

protected:
    virtual void Tick() {} // before every event of the session, and every few seconds without one

private:
    friend class TWebPart;
    friend class TWebSession;
    void Dispatch(const QString& part, const QString& event, const QJsonObject& args);
    void RenderParts();
    QJsonObject TakeChanges();

    TWebSession& FSession;
    const QString FPageName;
    int FId = 0;
    bool FClosed = false;
    std::vector<TWebPart*> FParts; // itself first
};
