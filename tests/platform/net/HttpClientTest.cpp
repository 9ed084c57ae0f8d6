// The HTTP client against servers that the tests start: what it sends, what it returns, and how it fails.
#include "platform/net/HttpClient.h"

#include "tests/support/TestHttpServer.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <gtest/gtest.h>

using Server = TTestHttpServer;

TEST(HttpClient, PostsBodyAndHeadersAndReturnsAnyStatus) {
    // The zero byte inside the answer shows that the body is taken by its length and not as a C
    // string.
    Server server(
        [](const QByteArray&) { return Server::Response("404 Not Here", QByteArray("a\0b", 3), "NilvoMD5: x:y\r\n"); });
    THttpClient client;
    client.UserAgent = u"Nilvo"_s;
    // Two million bytes do not travel in one piece, so the comparison with the end of the request
    // also proves that sending goes on until the body is through.
    const QByteArray body(2'000'000, 'x');
    const THttpResponse response =
        client.Post(server.Url(u"/order"_s), body, {{u"Content-Type"_s, u"application/xml"_s}, {u"Key"_s, u"k"_s}});

    EXPECT_EQ(response.StatusCode, 404);
    EXPECT_EQ(response.StatusText, u"Not Here"_s);
    // The header was sent as NilvoMD5 and is asked for in small letters: names are compared
    // without regard to case. Its value keeps the colon, as only the first one separates.
    EXPECT_EQ(response.Header(u"nilvomd5"_s), u"x:y"_s);
    EXPECT_EQ(response.Body, QByteArray("a\0b", 3));
    // With value(0) a request that never arrived becomes an empty array and a failed check, not a
    // crash.
    const QByteArray request = server.Requests().value(0);
    for (const char* part :
         {"POST /order ", "User-Agent: Nilvo\r\n", "Content-Type: application/xml\r\n", "Key: k\r\n"})
        EXPECT_TRUE(request.contains(part)) << part;
    EXPECT_TRUE(request.endsWith("\r\n\r\n" + body));
}

TEST(HttpClient, EncodesForms) {
    Server server([](const QByteArray&) { return Server::Response("200 OK"); });
    // Names and values are percent-encoded as UTF-8: the space becomes %20, ș becomes %C8%99, &
    // becomes %26 and = becomes %3D. An empty value keeps its equals sign.
    THttpClient().PostForm(server.Url(), {{u"a b"_s, u"ș&="_s}, {u"c"_s, {}}});
    THttpClient().PostMultipart(server.Url(), {{u"id"_s, u"7"_s}}, {u"file"_s, u"a.cfu"_s, u"application/zip"_s, "PK"});

    EXPECT_TRUE(server.Requests().value(0).endsWith("\r\n\r\na%20b=%C8%99%26%3D&c="));
    EXPECT_TRUE(server.Requests().value(1).contains("name=\"id\"\r\n\r\n7\r\n"));
    EXPECT_TRUE(server.Requests().value(1).contains(
        "name=\"file\"; filename=\"a.cfu\"\r\nContent-Type: application/zip\r\n\r\nPK\r\n"));
}

TEST(HttpClient, OnlyAPlainGetFollowsARedirection) {
    // The path tells the two steps apart: anything but /new is sent on to /new.
    Server server([](const QByteArray& request) {
        return request.contains(" /new ")
                   ? Server::Response("200 OK", "here")
                   : Server::Response("307 Moved", {}, "Location: /new\r\nConnection: close\r\n");
    });
    EXPECT_EQ(THttpClient().Get(server.Url()).Body, "here");
    // A request with its own headers, or with a body, gets the 307 itself back, so neither key nor
    // body is passed on to another address.
    EXPECT_EQ(THttpClient().Get(server.Url(), {{u"Key"_s, u"k"_s}}).StatusCode, 307);
    EXPECT_EQ(THttpClient().Post(server.Url(), "secret").StatusCode, 307);
}

TEST(HttpClient, GivesUpOnSilenceCancellationAndSize) {
    Server silent([](const QByteArray&) { return QByteArray(); });
    QElapsedTimer time;
    time.start();
    THttpClient impatient;
    impatient.ResponseTimeout = 200;
    EXPECT_THROW(impatient.Get(silent.Url()), EHttpError);
    THttpClient cancelled;
    // The first request came from the impatient client. The count reaches 2 when this client's own
    // request has arrived, so the cancellation falls into the wait for the answer.
    cancelled.Cancelled = [&] { return silent.Requests().size() == 2; };
    EXPECT_THROW(cancelled.Get(silent.Url()), EHttpError);
    // Both failures together must take under ten seconds, so neither client may sit out a long
    // wait.
    EXPECT_LT(time.elapsed(), 10000);

    Server large([](const QByteArray&) { return Server::Response("200 OK", QByteArray(1001, 'x')); });
    THttpClient modest;
    // The answer is 1001 bytes long, just one more than allowed.
    modest.MaxResponseSize = 1000;
    EXPECT_THROW(modest.Get(large.Url()), EHttpError);
}

TEST(HttpClient, RefusesOtherProtocolsAndForgedHeaders) {
    Server server([](const QByteArray&) { return Server::Response("200 OK"); });
    EXPECT_THROW(THttpClient().Get(u"file:///etc/hostname"_s), EHttpError);
    // The line break in the value would smuggle in a second header. The empty list of requests
    // below shows that it is refused before anything is sent.
    EXPECT_THROW(THttpClient().Get(server.Url(), {{u"Key"_s, u"k\r\nOther: 1"_s}}), EHttpError);
    EXPECT_TRUE(server.Requests().isEmpty());
}

TEST(HttpClient, AcceptsAnUnknownCertificateOnlyForTheRequestThatAsked) {
    const QTemporaryDir folder;
    const QString key = folder.filePath(u"key.pem"_s), certificate = folder.filePath(u"cert.pem"_s);
    QProcess openssl;
    // The fixed arguments are split at spaces, but the two paths are appended whole, so a folder
    // with a space in its name still works. The address in subjectAltName lets the certificate
    // match the host once it is trusted.
    openssl.start(
        u"openssl"_s,
        u"req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=test -addext subjectAltName=IP:127.0.0.1"_s
                .split(u' ')
            << u"-keyout"_s << key << u"-out"_s << certificate);
    ASSERT_TRUE(openssl.waitForFinished());
    // Port 0 lets the system choose a free one; the server prints it behind the word ACCEPT, from
    // where the address is read.
    openssl.start(u"openssl"_s,
                  {u"s_server"_s, u"-www"_s, u"-accept"_s, u"127.0.0.1:0"_s, u"-key"_s, key, u"-cert"_s, certificate});
    QString output;
    while (!output.contains(u"ACCEPT"_s) && openssl.waitForReadyRead()) output += QString::fromUtf8(openssl.readAll());
    const QString url = u"https://"_s + output.section(u"ACCEPT"_s, 1).trimmed();

    THttpClient client;
    EXPECT_THROW(client.Get(url), EHttpError);
    int asked = 0;
    // Says yes to the first question only. The second Get asks again, gets a no and throws, so the
    // consent was not remembered.
    client.AcceptCertificate = [&](const QString& address) { return address == url && ++asked == 1; };
    EXPECT_EQ(client.Get(url).StatusCode, 200);
    EXPECT_THROW(client.Get(url), EHttpError);
    client.CAFile = certificate;
    EXPECT_EQ(client.Get(url).StatusCode, 200);
    // With the certificate as its own authority the last Get has nothing to ask, so the count
    // stays at 2.
    EXPECT_EQ(asked, 2);
    // The server would run on for ever. Waiting after the kill lets it end before its process
    // object and the folder with its key go.
    openssl.kill();
    openssl.waitForFinished();
}
