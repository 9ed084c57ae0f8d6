// A plain HTTP server on a free local port for the time of a test: it answers every request as the test tells it.
#pragma once

#include <QByteArray>
#include <QString>
#include <arpa/inet.h>
#include <functional>
#include <mutex>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

// Listens on a loopback port that the system picks and serves clients one after another on a
// thread of its own. Each connection carries one request: it is read whole, recorded, passed to
// the test's function, answered and closed. The test's thread reads the record under a lock while
// the server runs.
class TTestHttpServer {
public:
    // Gets the whole request and returns the whole response; for an empty one the server keeps silent until the client leaves.
    // Runs on the server's thread.
    using TAnswer = std::function<QByteArray(const QByteArray& request)>;

    explicit TTestHttpServer(TAnswer answer) : FAnswer(std::move(answer)), FSocket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* generic = reinterpret_cast<sockaddr*>(&address);
        // Port 0 in the address lets the system choose; getsockname then tells which. After a
        // failure FPort stays 0 and the thread ends at its first accept.
        if (bind(FSocket, generic, size) == 0 && listen(FSocket, 4) == 0 && getsockname(FSocket, generic, &size) == 0)
            FPort = ntohs(address.sin_port);
        FThread = std::thread([this] {
            for (int client; (client = accept(FSocket, nullptr, nullptr)) >= 0; close(client)) Serve(client);
        });
    }
    ~TTestHttpServer() {
        // Wakes the thread out of accept, which then fails and ends the loop; without it join
        // would wait forever.
        shutdown(FSocket, SHUT_RDWR);
        FThread.join();
        close(FSocket);
    }

    int Port() const { return FPort; }
    QString Url(const QString& path = u"/"_s) const { return u"http://127.0.0.1:%1%2"_s.arg(FPort).arg(path); }
    QByteArrayList Requests() const {
        const std::scoped_lock lock(FLock);
        return FRequests;
    }

    // Extra headers must each end with "\r\n", as "Location: /x\r\n".
    static QByteArray Response(const QByteArray& status, const QByteArray& body = {}, const QByteArray& headers = {}) {
        return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + QByteArray::number(body.size()) +
               "\r\n\r\n" + body;
    }

private:
    static bool IsComplete(const QByteArray& request) {
        const qsizetype body = request.indexOf("\r\n\r\n"), length = request.indexOf("Content-Length: ");
        if (body < 0) return false;
        // 4 is the blank line's length, 16 that of "Content-Length: ". With the headers' end at 34
        // and a length of 5, 43 bytes are complete.
        return length < 0 || request.size() >= body + 4 + atoi(request.constData() + length + 16);
    }

    void Serve(int client) {
        QByteArray request;
        char buffer[16384];
        for (ssize_t got; !IsComplete(request) && (got = recv(client, buffer, sizeof buffer, 0)) > 0;)
            request.append(buffer, got);
        {
            // Released before FAnswer runs, so that the function may call Requests() itself.
            const std::scoped_lock lock(FLock);
            FRequests << request;
        }
        const QByteArray response = FAnswer(request);
        if (response.isEmpty()) recv(client, buffer, 1, 0);
        // Without MSG_NOSIGNAL a client that has left could end the test program by SIGPIPE.
        send(client, response.constData(), std::size_t(response.size()), MSG_NOSIGNAL);
    }

    const TAnswer FAnswer;
    const int FSocket;
    int FPort = 0;
    mutable std::mutex FLock;
    QByteArrayList FRequests;
    std::thread FThread;
};
