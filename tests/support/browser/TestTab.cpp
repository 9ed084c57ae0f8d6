// Plain HTTP on a socket, so that a test decides every byte.
#include "tests/support/browser/TestTab.h"

#include "tests/support/browser/TestService.h"

#include <QJsonDocument>
#include <sys/socket.h>
#include <unistd.h>

// Sends hand-written HTTP requests over one socket and keeps what the answers say about a
// session's pages. Send, SendTo and Look only store a path and a JSON body; Repeat posts them and
// renews the tab's state from the answer. Calling Repeat alone therefore sends the same request
// again, number included.
TTestConnection::TTestConnection(int port) : FSocket(ConnectTo(port)) {
    const timeval patience{120, 0}; // s; a program under a sanitizer is slow
    setsockopt(FSocket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
}

TTestConnection::~TTestConnection() { close(FSocket); }

void TTestConnection::Write(const QByteArray& bytes) { send(FSocket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

TTestAnswer TTestConnection::Read() {
    QByteArray received;
    // False on a closed connection, an error or a timeout alike; Read then returns an empty answer
    // with status 0.
    const auto more = [&] {
        char buffer[65536];
        const ssize_t count = recv(FSocket, buffer, sizeof buffer, 0);
        received.append(buffer, std::max<ssize_t>(count, 0));
        return count > 0;
    };
    while (!received.contains("\r\n\r\n"))
        if (!more()) return {};
    const QByteArray head = received.left(received.indexOf("\r\n\r\n") + 4);
    qsizetype length = 0;
    // Lower case because header names may come in any case; trimmed() also drops the '\r' that
    // splitting at '\n' leaves. Without this header the length stays 0.
    for (const QByteArray& line : head.toLower().split('\n'))
        if (const QByteArray name = "content-length:"; line.startsWith(name))
            length = line.mid(name.size()).trimmed().toInt();
    // The first reads may already hold part of the body: with a head of 80 bytes and a length of
    // 20, reading goes on until 100 bytes are there.
    while (received.size() < head.size() + length)
        if (!more()) return {};
    // "HTTP/1.1 200 OK" split at spaces has the status at index 1.
    return {head.split(' ').value(1).toInt(), head, received.mid(head.size())};
}

TTestAnswer TTestConnection::Get(const QByteArray& path) {
    Write("GET " + path + " HTTP/1.1\r\nHost: localhost\r\n\r\n");
    return Read();
}

// Each line in headers must end with "\r\n", as the blank line before the body follows directly.
TTestAnswer TTestConnection::Post(const QByteArray& path, const QByteArray& headers, const QByteArray& body) {
    Write("POST " + path + " HTTP/1.1\r\nHost: localhost\r\nContent-Length: " + QByteArray::number(body.size()) +
          "\r\n" + headers + "\r\n" + body);
    return Read();
}

TTestTab::TTestTab(int port, const QByteArray& cookies) : FConnection(port), FCookies(cookies) {
    // Must come before Look(), since Repeat() sends the id with each request.
    SessionId = FConnection.Post("/session", "X-Session: -\r\n").Body;
    Look();
}

int TTestTab::Send(const QString& part, const QString& name, const QJsonObject& args) {
    return SendTo(FPageId, part, name, args);
}

int TTestTab::SendTo(int page, const QString& part, const QString& name, const QJsonObject& args) {
    QJsonObject event{{u"number"_s, ++FNumber}, {u"part"_s, part}, {u"name"_s, name}, {u"args"_s, args}};
    if (page != 0) event[u"page"_s] = page;
    FPath = "/event";
    FBody = QJsonDocument(event).toJson(QJsonDocument::Compact);
    return Repeat();
}

int TTestTab::Look() {
    FPath = "/look";
    // Looks and events share one counter: the constructor's look is 1, the first event after it 2.
    FBody = "{\"number\":" + QByteArray::number(++FNumber) + '}';
    return Repeat();
}

int TTestTab::Repeat() {
    Last = FConnection.Post(FPath, "X-Session: " + SessionId + "\r\nCookie: " + FCookies + "\r\n", FBody);
    const QJsonObject answer = QJsonDocument::fromJson(Last.Body).object();
    const QJsonArray pages = answer[u"pages"_s].toArray();
    // The last page in the list is the topmost. With no pages, or an answer that is not JSON, the
    // id becomes 0 and the name empty.
    const QJsonObject top = pages.isEmpty() ? QJsonObject() : pages.last().toObject();
    FPageId = top[u"id"_s].toInt();
    FPageName = top[u"name"_s].toString();
    Messages = answer[u"messages"_s].toVariant().toStringList();
    FTold = {};
    for (const QJsonValue part : top[u"parts"_s].toArray()) {
        const QString prefix = part[u"name"_s].toString() + u'/';
        const QJsonObject values = part[u"values"_s].toObject();
        // Values add to or overwrite those of earlier answers, under keys such as "part/key",
        // while FTold starts empty each time.
        for (auto value = values.begin(); value != values.end(); ++value) FValues[prefix + value.key()] = *value;
        for (const QJsonValue told : part[u"told"_s].toArray()) FTold[prefix + told[0].toString()] = told[1];
    }
    return Last.Status;
}
