// A browser's tab without the browser: it speaks to a TWebServer as pages/session.js does, and may say what no page would.
#pragma once

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>
#include <QStringList>

struct TTestAnswer {
    int Status = 0; // 0: the connection ended without an answer
    QByteArray Head, Body;
};

// One connection to a port of this machine.
class TTestConnection {
public:
    explicit TTestConnection(int port);
    ~TTestConnection();
    TTestConnection(const TTestConnection&) = delete;
    TTestConnection& operator=(const TTestConnection&) = delete;

    void Write(const QByteArray& bytes);
    TTestAnswer Read(); // waits for half a minute at most
    TTestAnswer Get(const QByteArray& path);
    TTestAnswer Post(const QByteArray& path, const QByteArray& headers, const QByteArray& body = {});

private:
    const int FSocket;
};

class TTestTab {
public:
    explicit TTestTab(int port,
                      const QByteArray& cookies = {}); // "a=1; b=2"; starts a session and takes its first page

    int Send(const QString& part, const QString& name, const QJsonObject& args = {}); // to the topmost page; the status
    // Page 0: to the one that is on top when the event is handled.
    int SendTo(int page, const QString& part, const QString& name, const QJsonObject& args = {});
    int Repeat(); // the last request, as after a lost answer
    int Look();

    QString PageName() const { return FPageName; } // of the topmost one; empty when there is none
    int PageId() const { return FPageId; }
    QJsonValue Value(const QString& part, const QString& key) const {
        return FValues.value(part + u'/' + key, QJsonValue::Undefined);
    }
    QJsonValue Told(const QString& part, const QString& key) const {
        return FTold[part + u'/' + key];
    }                     // in the last answer
    QStringList Messages; // of the last answer
    TTestAnswer Last;
    QByteArray SessionId;

private:
    TTestConnection FConnection;
    const QByteArray FCookies;
    QByteArray FPath, FBody;
    int FNumber = 0, FPageId = 0;
    QString FPageName;
    QHash<QString, QJsonValue> FValues;
    QJsonObject FTold;
};
