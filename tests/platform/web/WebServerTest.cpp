// A web application of one page, and browsers that mean harm.
#include "platform/web/WebServer.h"

#include "platform/base/Exception.h"
#include "platform/web/WebSession.h"
#include "tests/support/browser/TestTab.h"

#include <future>
#include <gtest/gtest.h>
#include <list>
#include <malloc.h>
#include <thread>

namespace {

class TCounterPage : public TWebPage {
public:
    explicit TCounterPage(TWebSession& session) : TWebPage(session, u"counter"_s) {
        // The count starts at zero and lives in the page, so a first event answers 1 and each
        // session counts for itself.
        On(u"count"_s, [this] { Set(u"count"_s, ++FCount); });
        // One picture is 100,000 UTF-16 characters, about 200 kB. The letter moves on with each
        // event, so successive values differ.
        On(u"draw"_s, [this] { Set(u"picture"_s, QString(100'000, QChar(u'a' + ++FCount % 26))); });
        On(u"fail"_s, [] { throw EDoNotSendException(u"no"_s); });
    }

private:
    int FCount = 0;
};

class TCounterSession : public TWebSession {
public:
    TCounterSession() : TWebSession(u"crisp"_s) {}

private:
    void OpenFirstPage() override { Open(std::make_unique<TCounterPage>(*this)); }
    QString Translate(const QString& caption) override { return caption; }
};

// The settings are taken by value, so a test can pass its own limits while Pages is set here for
// all. The factory makes a new session object at each call.
TWebServer Server(TWebServerSettings settings = {}) {
    settings.Pages = u"none"_s;
    return {settings, [] { return std::make_unique<TCounterSession>(); }};
}

// Asking also counts, so the result is the number of count events the page has run, this one
// included. Tests use it to prove that earlier requests changed nothing.
int Count(TTestTab& tab) {
    tab.Send({}, u"count"_s);
    return tab.Value({}, u"count"_s).toInt();
}

TEST(WebServer, EventsRunOnceInTheirOwnSessionAndErrorsAreShown) {
    const TWebServer server = Server();
    TTestTab first(server.Port()), second(server.Port());
    EXPECT_EQ(Count(first), 1);
    // Had the repeated event run again, the last check of this test would see 3 instead of 2.
    first.Repeat();
    first.Send({}, u"fail"_s);
    EXPECT_EQ(first.Messages, QStringList{u"no"_s});
    EXPECT_EQ(Count(second), 1);
    EXPECT_EQ(Count(first), 2);
}

TEST(WebServer, APageKeepsOnlyTheLastOfItsPictures) {
    const TWebServer server = Server();
    TTestTab tab(server.Port());
    // Large blocks that malloc maps separately are missing from uordblks, so hblkhd is added. The
    // server runs in this process, so its memory is included.
    const auto inUse = [] {
        const struct mallinfo2 memory = mallinfo2();
        return (memory.uordblks + memory.hblkhd) >> 20; // MB
    };
    const size_t before = inUse();
    // If all pictures were kept, 300 of them would take about 60 MB, far above the 5 MB allowed
    // below.
    for (int i = 0; i < 300; ++i) tab.Send({}, u"draw"_s);
    EXPECT_LE(inUse(), before + 5);
}

TEST(WebServer, OnlyTheTabThatHoldsTheIdSpeaksInASession) {
    const TWebServer server = Server();
    TTestTab tab(server.Port());
    // The second tab lives only for this statement; its id is copied out to be compared position
    // by position.
    const QByteArray other = TTestTab(server.Port()).SessionId;
    int differing = 0;
    for (qsizetype i = 0; i < other.size(); ++i) differing += other[i] != tab.SessionId[i];
    EXPECT_GE(differing, 20);
    EXPECT_FALSE(tab.Last.Head.contains(tab.SessionId)) << "a cookie would go along with other sites' requests";

    // This event would raise the counter if it were accepted, so the final count of 1 shows that
    // none of the attempts ran.
    const QByteArray event = R"({"number":50,"page":1,"part":"","name":"count"})";
    const auto status = [&](const QByteArray& headers) {
        return TTestConnection(server.Port()).Post("/event", headers, event).Status;
    };
    // The right id in a cookie is refused with 403, since only the header counts. A header with an
    // id one character short names no session and gets 410.
    EXPECT_EQ(status("Cookie: X-Session=" + tab.SessionId + "\r\n"), 403);
    EXPECT_EQ(status("X-Session: " + tab.SessionId.chopped(1) + "\r\n"), 410);
    // A browser asks this way before a page of another origin may send the X-Session header. The
    // refusal keeps it from sending the event itself.
    TTestConnection asking(server.Port());
    asking.Write(
        "OPTIONS /event HTTP/1.1\r\nHost: a\r\nOrigin: http://b\r\nAccess-Control-Request-Headers: x-session\r\n\r\n");
    EXPECT_EQ(asking.Read().Status, 403);
    EXPECT_EQ(Count(tab), 1);
}

TEST(WebServer, BadRequestsCostNobodyElseTheService) {
    TWebServerSettings settings;
    settings.Http.LargestBody = 1000;
    const TWebServer server = Server(settings);
    TTestTab tab(server.Port());
    // The list keeps all these connections open, and so unfinished, until the test ends.
    std::list<TTestConnection> endless;
    // Odd ones stop within the request line. Even ones announce 900 bytes, which is below the
    // limit of 1000, and send just one.
    for (int i = 0; i < 100; ++i)
        endless.emplace_back(server.Port())
            .Write(i % 2 ? "GET / HT" : "POST /event HTTP/1.1\r\nHost: a\r\nContent-Length: 900\r\n\r\n{");

    const QByteArray post = "POST /event HTTP/1.1\r\nHost: a\r\nX-Session: " + tab.SessionId + "\r\n";
    // The chunked body announces no total length: its 0x800 bytes, 2048, pass the limit of 1000
    // only as they are counted.
    for (const QByteArray& request : QByteArrayList{
             post + "Content-Length: 99999999999\r\n\r\n", post + "Content-Length: -1\r\n\r\n",
             post + "Content-Length: 3\r\n\r\n[[[",
             post + "Transfer-Encoding: chunked\r\n\r\n800\r\n" + QByteArray(0x800, ' ') + "\r\n0\r\n\r\n",
             "GET /" + QByteArray(1 << 20, 'a') + " HTTP/1.1\r\n\r\n", QByteArray(200, '\xff') + "\r\n\r\n"}) {
        TTestConnection connection(server.Port());
        connection.Write(request);
        const int status = connection.Read().Status;
        // Both an error status and 0, a connection closed without a reply, are accepted.
        EXPECT_TRUE(status == 0 || status >= 400) << status << request.left(120).data();
    }
    EXPECT_EQ(Count(tab), 1);
}

TEST(WebServer, OneMachineGetsOnlyItsShareOfSessionsAndMemory) {
    TWebServerSettings settings{.MostSessionsPerAddress = 2};
    settings.Http.LargestBody = 1000;
    const TWebServer server = Server(settings);
    TTestTab tab(server.Port());
    // The tab already holds one of the two sessions, so one more is granted and the next gets 503.
    for (const int status : {200, 503})
        EXPECT_EQ(TTestConnection(server.Port()).Post("/session", "X-Session: -\r\n").Status, status);
    for (int i = 1; i <= 200; ++i) ASSERT_EQ(Count(tab), i) << "what is answered counts no more";

    std::list<TTestConnection> unfinished;
    // Each body is within the limit of 1000 and lacks one byte, so none can be answered yet. Only
    // their sum, 8991 bytes, can exceed a share.
    for (int i = 0; i < 9; ++i)
        unfinished.emplace_back(server.Port())
            .Write("POST /event HTTP/1.1\r\nHost: a\r\nContent-Length: 1000\r\n\r\n" + QByteArray(999, ' '));
    // The pause lets the server take in all the bodies before any is completed; an early answer
    // would free its part of the share.
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    int cutOff = 0;
    for (TTestConnection& connection : unfinished) connection.Write(" ");
    for (TTestConnection& connection : unfinished) cutOff += connection.Read().Status == 0;
    EXPECT_GE(cutOff, 1);
}

TEST(WebServer, OneMachineGetsOnlyItsShareOfWaitingRequests) {
    std::promise<THttpReply> first;
    // The handler keeps the reply instead of calling it, so the request goes on waiting. A promise
    // can be set only once, so the refused second request must not get here.
    const THttpServer server({.MostRequestsPerAddress = 1},
                             [&](THttpServerRequest, THttpReply reply) { first.set_value(reply); });
    TTestConnection waiting(server.Port());
    waiting.Write("GET / HTTP/1.1\r\nHost: a\r\n\r\n");
    // This blocks until the handler has the first request; without it the second could arrive
    // first and take the only place.
    const THttpReply reply = first.get_future().get();
    EXPECT_EQ(TTestConnection(server.Port()).Get("/").Status, 503);
    reply({204});
    EXPECT_EQ(waiting.Read().Status, 204);
}

TEST(WebServer, ARequestThatNeverEndsIsCutOffAndSessionsAreLimited) {
    TWebServerSettings settings{.MostSessions = 1};
    settings.Http.RequestTime = std::chrono::seconds(1);
    const TWebServer server = Server(settings);
    EXPECT_EQ(TTestConnection(server.Port()).Post("/session", "X-Session: -\r\n").Status, 200);
    EXPECT_EQ(TTestConnection(server.Port()).Post("/session", "X-Session: -\r\n").Status, 503);

    TTestConnection slow(server.Port());
    slow.Write("GET / HTTP/1.1\r\nHost: a\r\n");
    // Twenty pauses of 200 ms make 4 seconds, yet each is shorter than RequestTime. Only a limit
    // on the whole request, not on silence, ends this one.
    for (int i = 0; i < 20; ++i) { // never idle
        slow.Write("A: b\r\n");
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
    // This completes the request, so a server that was still listening would answer it and the
    // status would not be 0.
    slow.Write("\r\n");
    EXPECT_EQ(slow.Read().Status, 0);
}

} // namespace
