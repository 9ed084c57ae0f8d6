// A complete request's connection is suspended until its reply comes. What both threads touch stands behind one lock.
#include "platform/net/HttpServer.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <algorithm>
#include <arpa/inet.h>
#include <condition_variable>
#include <microhttpd.h>
#include <set>
#include <thread>

namespace {

using TClock = std::chrono::steady_clock;
// Bounds what one address can make the server hold in unfinished requests: with a largest body of
// 10 MB, 80 MB over all its connections.
constexpr int LargestBodiesPerAddress = 8;

// One request with its answer.
struct TExchange {
    // Moved to the handler by Hand; empty of use to this code from then on.
    THttpServerRequest Request;
    QString Address;        // stays when the request has gone to the handler
    qsizetype Received = 0; // bytes of its body
    // The library calls Receive several times for one request; this tells the first call, which
    // brings only the head.
    bool Begun = false;
    MHD_Connection* Suspended = nullptr; // while it waits for the answer
    // Set by Resume, sent by the next call of Receive.
    std::optional<THttpServerResponse> Response;
};

QString AddressOf(MHD_Connection* connection) {
    const sockaddr* address = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr;
    char text[INET6_ADDRSTRLEN] = "";
    if (address->sa_family == AF_INET)
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(address)->sin_addr, text, sizeof text);
    else
        inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr, text, sizeof text);
    // A socket for both IP versions shows IPv4 clients with this prefix. Without it the same
    // client looks alike in either mode, for the allowed addresses and for the counts.
    const QString written = QString::fromLatin1(text), mapped = u"::ffff:"_s;
    return written.startsWith(mapped) ? written.mid(mapped.size()) : written;
}

void ReadHead(MHD_Connection* connection, const char* method, THttpServerRequest& request) {
    request.Method = method;
    request.RemoteAddress = AddressOf(connection);
    const auto take = [](void* to, MHD_ValueKind kind, const char* name, const char* value) {
        // Header names are kept in lower case, so look them up that way, as Receive does with
        // "content-length". MHD_YES asks for the next entry.
        auto& request = *static_cast<THttpServerRequest*>(to);
        if (kind == MHD_HEADER_KIND)
            request.Headers.insert(QByteArray(name).toLower(), value);
        else
            request.Cookies.insert(QString::fromUtf8(name), QString::fromUtf8(QByteArray::fromPercentEncoding(value)));
        return MHD_YES;
    };
    MHD_get_connection_values(connection, MHD_ValueKind(MHD_HEADER_KIND | MHD_COOKIE_KIND), take, &request);
}

MHD_Result Send(MHD_Connection* connection, const THttpServerResponse& answer) {
    // The library copies the body, since the answer may be gone before the last byte is sent.
    MHD_Response* response = MHD_create_response_from_buffer(
        std::size_t(answer.Body.size()), const_cast<char*>(answer.Body.constData()), MHD_RESPMEM_MUST_COPY);
    if (!response) return MHD_NO;
    if (!answer.ContentType.isEmpty())
        MHD_add_response_header(response, "Content-Type", answer.ContentType.constData());
    for (const auto& [name, value] : answer.Headers)
        MHD_add_response_header(response, name.constData(), value.constData());
    const MHD_Result result = MHD_queue_response(connection, unsigned(answer.Status), response);
    // Gives up only this function's hold; a queued response stays with the library until it is
    // sent.
    MHD_destroy_response(response);
    return result;
}

} // namespace

// What the server's threads share. The library's thread runs Receive, End and Note; replies may
// come from whatever thread the handler uses; Watch closes overdue connections. Each reply holds
// the state by shared pointer, so one that comes after the server's end still finds it, with
// Waiting empty, and does nothing.
struct THttpServer::TState : std::enable_shared_from_this<TState> {
    THttpServerSettings Settings;
    THandler Handler;
    MHD_Daemon* Daemon = nullptr;
    std::thread Watch;

    std::mutex Lock;
    std::condition_variable Stop;
    bool Stopping = false;
    // Suspended exchanges without an answer. Whoever takes one out answers it, so each gets one
    // answer.
    std::set<std::shared_ptr<TExchange>> Waiting;
    struct TConnection {
        int Socket;
        TClock::time_point Deadline; // for its next complete request
    };
    QHash<MHD_Connection*, TConnection> Connections;
    QHash<QString, qsizetype> Received; // of the requests under way, by address; only the library's thread touches it

    // Called with the head, then with each piece of the body, then with size 0 when the request is
    // complete, and again with size 0 once it is resumed. MHD_NO closes the connection without an
    // answer.
    MHD_Result Receive(MHD_Connection* connection, const char* method, const char* data, std::size_t& size,
                       const std::shared_ptr<TExchange>& exchange) {
        THttpServerRequest& request = exchange->Request;
        if (!std::exchange(exchange->Begun, true)) {
            ReadHead(connection, method, request);
            exchange->Address = request.RemoteAddress;
            // An empty list admits every address. Both refusals here come before any of the body
            // is stored.
            if (!Settings.AllowedAddresses.isEmpty() && !Settings.AllowedAddresses.contains(request.RemoteAddress))
                return Send(connection, {403, "text/plain", "Access denied."});
            if (request.Headers.value("content-length").toLongLong() > Settings.LargestBody)
                return Send(connection, {413});
            return MHD_YES;
        }
        if (size > 0) {
            if (request.Body.size() + qsizetype(size) > Settings.LargestBody) return MHD_NO; // it had stated no length
            // Counted before the test for the address and in step with the total there: End takes
            // off exactly this number, also after a refusal.
            exchange->Received += qsizetype(size);
            if ((Received[exchange->Address] += qsizetype(size)) > LargestBodiesPerAddress * Settings.LargestBody)
                return MHD_NO;
            // Setting the size to 0 tells the library that the whole piece was taken.
            request.Body.append(data, qsizetype(std::exchange(size, 0)));
            return MHD_YES;
        }
        {
            // The lock spans the tests, the entry in Waiting and the suspension, so that neither
            // an answer nor the server's end can resume a connection that is not suspended yet.
            const std::lock_guard lock(Lock);
            if (exchange->Response) return Send(connection, *exchange->Response);
            if (Stopping || TooManyWait(exchange->Address)) return Send(connection, {503});
            exchange->Suspended = connection;
            Waiting.insert(exchange);
            // While the handler works the client is not the one who is late; Resume sets a new
            // deadline.
            Connections[connection].Deadline = TClock::time_point::max();
            MHD_suspend_connection(connection);
        }
        // Outside the lock: the handler may reply at once, and Answer takes the same lock, which
        // cannot be taken twice.
        Hand(exchange);
        return MHD_YES;
    }

    bool TooManyWait(const QString& address) const { // REQUIRES the lock
        const auto isOwn = [&](const auto& exchange) { return exchange->Address == address; };
        // The new request is not among the waiting yet, hence >=: with a limit of 100, the 101st
        // gets the 503.
        return int(Waiting.size()) >= Settings.MostRequests ||
               std::ranges::count_if(Waiting, isOwn) >= Settings.MostRequestsPerAddress;
    }

    void End(const TExchange& exchange) {
        // Addresses with nothing under way are dropped, so the table does not grow with every
        // client ever seen.
        if ((Received[exchange.Address] -= exchange.Received) == 0) Received.remove(exchange.Address);
    }

    void Hand(const std::shared_ptr<TExchange>& exchange) {
        const auto self = shared_from_this();
        // Holds no object, only a deleter, which runs when the last copy of the reply is gone. A
        // handler that drops its reply without calling it thus still answers with 503; after a
        // real answer the deleter finds nothing to do.
        const std::shared_ptr<void> unanswered(nullptr, [self, exchange](void*) { self->Answer(exchange, {503}); });
        const THttpReply reply = [self, exchange, unanswered](THttpServerResponse response) {
            self->Answer(exchange, std::move(response));
        };
        try {
            Handler(std::move(exchange->Request), reply);
        } catch (const std::exception& e) {
            TNVLog::ScrieInLog(QString::fromUtf8(e.what()));
            // Without effect if the handler had replied before it threw.
            reply({500});
        }
    }

    void Answer(const std::shared_ptr<TExchange>& exchange, THttpServerResponse response) {
        const std::lock_guard lock(Lock);
        if (Waiting.erase(exchange)) Resume(*exchange, std::move(response));
    }

    void Resume(TExchange& exchange, THttpServerResponse response) { // REQUIRES the lock
        exchange.Response = std::move(response);
        // The time starts anew here and covers sending this answer as well as receiving the next
        // request.
        Connections[exchange.Suspended].Deadline = TClock::now() + Settings.RequestTime;
        MHD_resume_connection(exchange.Suspended);
    }

    void Note(MHD_Connection* connection, bool opened) {
        const std::lock_guard lock(Lock);
        if (opened)
            Connections[connection] = {
                MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd,
                TClock::now() + Settings.RequestTime};
        else
            Connections.remove(connection);
    }

    // The library's own time-out starts anew with every byte, so it never ends a request that trickles.
    void CloseOverdueConnections() {
        // Waiting releases the lock. With a request time of 30 s it looks every 3 s, so a
        // connection ends about 30 to 33 s after its time began. The socket is only shut down: the
        // library owns it, notices the end and closes it, and Note removes the entry.
        std::unique_lock lock(Lock);
        while (!Stop.wait_for(lock, Settings.RequestTime / 10, [this] { return Stopping; }))
            for (const TConnection& connection : std::as_const(Connections))
                if (TClock::now() > connection.Deadline) shutdown(connection.Socket, SHUT_RDWR);
    }

    MHD_Daemon* Start(unsigned family) {
        using TShared = std::shared_ptr<TExchange>;
        // Runs before the head is parsed; what it returns is handed to the later calls as the
        // request's own state. The path is cut at the question mark: "/a?b=1" gives "/a".
        const auto begin = +[](void*, const char* address, MHD_Connection*) -> void* {
            auto* exchange = new TShared(std::make_shared<TExchange>());
            (*exchange)->Request.Path = QByteArray(address, qsizetype(std::strcspn(address, "?")));
            return exchange;
        };
        const MHD_AccessHandlerCallback receive = [](void* state, MHD_Connection* connection, const char*,
                                                     const char* method, const char*, const char* data,
                                                     std::size_t* size, void** exchange) {
            return static_cast<TState*>(state)->Receive(connection, method, data, *size,
                                                        *static_cast<TShared*>(*exchange));
        };
        const MHD_RequestCompletedCallback end = [](void* state, MHD_Connection*, void** exchange,
                                                    MHD_RequestTerminationCode) {
            // Deletes only the library's hold on the exchange; a handler's reply may still keep it
            // alive.
            const std::unique_ptr<TShared> ended(static_cast<TShared*>(std::exchange(*exchange, nullptr)));
            if (ended) static_cast<TState*>(state)->End(**ended);
        };
        const MHD_NotifyConnectionCallback note = [](void* state, MHD_Connection* connection, void**,
                                                     MHD_ConnectionNotificationCode code) {
            static_cast<TState*>(state)->Note(connection, code == MHD_CONNECTION_NOTIFY_STARTED);
        };
        constexpr std::size_t LargestHead = 128 * 1024;
        const bool secure = !Settings.KeyPem.isEmpty();
        // Without a key the list ends at its first entry, and the certificate is not looked at.
        MHD_OptionItem tls[] = {{secure ? MHD_OPTION_HTTPS_MEM_KEY : MHD_OPTION_END, 0, Settings.KeyPem.data()},
                                {MHD_OPTION_HTTPS_MEM_CERT, 0, Settings.CertificatePem.data()},
                                {MHD_OPTION_END, 0, nullptr}};
        // clang-format off
        return MHD_start_daemon(MHD_USE_AUTO_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME | family | (secure ? MHD_USE_TLS : 0),
                                quint16(Settings.Port),
                                nullptr, nullptr, receive, this,
                                MHD_OPTION_URI_LOG_CALLBACK, begin, nullptr,
                                MHD_OPTION_NOTIFY_COMPLETED, end, this,
                                MHD_OPTION_NOTIFY_CONNECTION, note, this,
                                MHD_OPTION_CONNECTION_LIMIT, unsigned(Settings.MostConnections),
                                MHD_OPTION_PER_IP_CONNECTION_LIMIT, unsigned(Settings.MostPerAddress),
                                MHD_OPTION_CONNECTION_MEMORY_LIMIT, LargestHead,
                                MHD_OPTION_ARRAY, tls,
                                MHD_OPTION_END);
        // clang-format on
    }
};

THttpServer::THttpServer(THttpServerSettings settings, THandler handler) : FState(std::make_shared<TState>()) {
    TState& state = *FState;
    state.Settings = std::move(settings);
    state.Handler = std::move(handler);
    // Tested here because the cast to 16 bits would turn 65536 into 0, which lets the system
    // choose a port.
    if (const int port = state.Settings.Port; port >= 0 && port <= 65535) {
        state.Daemon = state.Start(MHD_USE_DUAL_STACK);
        if (!state.Daemon) state.Daemon = state.Start(0); // a machine without IPv6
    }
    if (!state.Daemon) throw EDoNotSendException(u"Port %1 cannot be listened on."_s.arg(state.Settings.Port));
    // Started last, so that a failed start throws with no thread running. The reference holds
    // because the destructor joins the thread before it lets go of the state.
    state.Watch = std::thread([&state] { state.CloseOverdueConnections(); });
}

THttpServer::~THttpServer() {
    {
        const std::lock_guard lock(FState->Lock);
        FState->Stopping = true;
        // Suspended connections must be resumed before the daemon is stopped. Emptying Waiting
        // also makes late replies fall through, and Stopping keeps new requests from being
        // suspended.
        for (const auto& exchange : std::exchange(FState->Waiting, {})) FState->Resume(*exchange, {503});
    }
    FState->Stop.notify_one();
    // Joined before the daemon stops, so that the watch does not touch sockets the library is
    // closing.
    FState->Watch.join();
    MHD_stop_daemon(FState->Daemon);
}

// Asked of the daemon, not of the settings: with port 0 only it knows which one the system chose.
int THttpServer::Port() const { return MHD_get_daemon_info(FState->Daemon, MHD_DAEMON_INFO_BIND_PORT)->port; }
