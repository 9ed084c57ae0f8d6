// The reader of the laser meter against both meters, played by the test at the other end of a socket pair.
#include "design/editing/creation/TelemetruLaser.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

// One end of the socket pair, used by the reader through TRadio and by the test as the meter. It
// doesn't own the descriptor: the fixture closes both, so these objects can be made and dropped
// freely.
class TEnd : public IBluetoothSocket {
public:
    explicit TEnd(int socket) : FSocket(socket) {}
    void Send(const QByteArray& bytes) override {
        // Without MSG_NOSIGNAL, sending after the other end has closed would raise SIGPIPE and end
        // the whole test program instead of giving an error.
        if (send(FSocket, bytes.data(), size_t(bytes.size()), MSG_NOSIGNAL) < 0) throw EBluetoothError(u"lost"_s);
    }
    QByteArray Receive(std::chrono::milliseconds timeout) override {
        pollfd wanted{FSocket, POLLIN, 0};
        // An empty answer means that nothing came in time. A closed connection is different: read
        // then returns 0, which is thrown as an error below.
        if (poll(&wanted, 1, int(timeout.count())) <= 0) return {};
        char bytes[256];
        const ssize_t count = read(FSocket, bytes, sizeof bytes);
        if (count <= 0) throw EBluetoothError(u"lost"_s);
        return {bytes, count};
    }

private:
    int FSocket;
};

struct TRadio : IBluetooth {
    TRadio(const QString& device, int socket) : Device(device), Socket(socket) {}
    bool Available() const override { return true; }
    std::vector<TBluetoothDevice> PairedDevices(std::stop_token) override {
        // The wanted device comes second, so the reader has to look for it by name and can't just
        // take the first.
        return {{u"other"_s, {}, true}, {Device, {}, true}};
    }
    std::unique_ptr<IBluetoothSocket> ConnectSerialPort(const TBluetoothDevice&, std::stop_token) override {
        // Every connection is a new object on the same descriptor, so a reading can be started
        // again after one was cancelled.
        return std::make_unique<TEnd>(Socket);
    }
    QString Device;
    int Socket;
};

struct Laser : testing::Test {
    Laser() { EXPECT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, Ends), 0); } // pieces arrive as they were sent
    ~Laser() override {
        // The reader's thread uses the socket, so it must have ended before the descriptors are
        // closed. Left to the member's own destruction, that would happen after this body.
        Reader.reset();
        close(Ends[0]), close(Ends[1]);
    }
    // The name is what the reader is asked for, and the paired one is what the radio offers; they
    // differ where a test wants no match.
    void Start(const QString& name, const QString& paired = {}) {
        Reader = std::make_unique<TTelemetruLaser>(name,
                                                   std::make_unique<TRadio>(paired.isEmpty() ? name : paired, Ends[0]));
        Reader->OnReceive = [this](const std::vector<int>& mm) {
            // Readings must arrive in the main thread, although they are taken from the socket in
            // another.
            EXPECT_EQ(QThread::currentThread(), qApp->thread());
            Readings.push_back(mm);
        };
        Reader->StartReading();
    }
    // Runs the event loop while waiting, because the readings are delivered through it. The
    // condition is checked once more at the end, so something that arrives just at the deadline
    // still counts.
    bool Wait(std::chrono::milliseconds most, const std::function<bool()>& done) {
        for (const QDeadlineTimer end(most); !done() && !end.hasExpired(); QThread::msleep(5))
            QCoreApplication::processEvents();
        return done();
    }
    bool Delivered(std::chrono::milliseconds most = 10s) {
        return Wait(most, [this] { return !Readings.empty(); });
    }
    TEnd Meter() { return TEnd(Ends[1]); }

    int Ends[2]{};
    std::unique_ptr<TTelemetruLaser> Reader;
    std::vector<std::vector<int>> Readings;
};

// A measurement with two lengths in metres at bytes 14 and 18, zeros elsewhere, and the checksum
// of all before it as the last byte. Frame(2.5f, 1.5f) has to be read as 2500 and 1500 mm.
QByteArray Frame(float first, float second, int size = 36) {
    QByteArray frame(size - 1, '\0');
    memcpy(frame.data() + 14, &first, 4);
    memcpy(frame.data() + 18, &second, 4);
    return frame + char(CRC8Telemetru(frame));
}

TEST_F(Laser, TakesOnlyAWholeFrameWithItsChecksum) {
    // Frame uses the same function for its checksum, so a mistake in it would go unnoticed without
    // a known value.
    EXPECT_EQ(CRC8Telemetru("123456789"), 0xF4);
    Start(u"Bosch GLM50"_s);
    QByteArray damaged = Frame(1, 1);
    // The changed bit belongs to the second length, which stays a plausible number, so nothing but
    // the checksum gives the damage away.
    damaged[20] = char(damaged[20] ^ 1);
    for (const QByteArray& answer : {Frame(1, 1, 35), Frame(1, 1, 37), damaged, Frame(1, 0), Frame(1, 1).left(20),
                                     Frame(1, 1).mid(20), Frame(2.5f, 1.5f)}) {
        // The reader must ask again after each answer that it refuses. Waiting for the request
        // also keeps the answers in step with the questions.
        ASSERT_EQ(Meter().Receive(10s).toHex().toUpper(), "C0500220020C");
        Meter().Send(answer);
    }
    ASSERT_TRUE(Delivered());
    EXPECT_EQ(Readings, (std::vector<std::vector<int>>{{2500, 1500}}));
    EXPECT_FALSE(Reader->Reading());
    EXPECT_TRUE(Reader->BluetoothDeviceAvailable());
}

TEST_F(Laser, TakesOnlyATextOfTwoNumbersInOnePiece) {
    Start(u"DISTO D2"_s);
    // One number, three numbers, and two texts in pieces. "1234 5" alone would pass as two
    // numbers, but the "67" that follows shows that it was a beginning.
    for (const QByteArrayList& pieces : {QByteArrayList{"1234"}, {"1 2 3"}, {"1234 5", "67"}, {"12", "34 567"}}) {
        for (const QByteArray& piece : pieces) Meter().Send(piece);
        EXPECT_FALSE(Delivered(400ms)) << pieces[0].toStdString();
    }
    // On a busy machine the reader may take a text for the rest of the one before.
    for (int attempt = 0; attempt < 10 && Readings.empty(); ++attempt) {
        // Letters before the numbers and a line end after them do no harm.
        Meter().Send("mm 1234 567\r\n");
        Delivered(1s);
    }
    EXPECT_EQ(Readings, (std::vector<std::vector<int>>{{1234, 567}}));
    EXPECT_TRUE(Meter().Receive(0ms).isEmpty()) << "nothing is sent to this meter";
}

TEST_F(Laser, ACancelledReadingDeliversNothingAndTheThreadEndsPromptly) {
    Start(u"BOSCH"_s);
    // The request shows that the reader is connected and waits for the answer.
    ASSERT_FALSE(Meter().Receive(10s).isEmpty());
    EXPECT_TRUE(Reader->Reading());
    Meter().Send(Frame(1, 2));
    // No events are processed during this sleep, so a reading that has been taken can't be
    // delivered before it is cancelled.
    QThread::msleep(100); // the measurement is on its way
    Reader->CancelReading();
    EXPECT_FALSE(Delivered(200ms));

    Reader->StartReading();
    ASSERT_FALSE(Meter().Receive(10s).isEmpty()); // it now waits five seconds for the answer
    QElapsedTimer timer;
    timer.start();
    Reader.reset();
    // Well below the five seconds, so the wait itself has to be broken off when the reader is
    // destroyed.
    EXPECT_LT(timer.elapsed(), 1500);
}

TEST_F(Laser, OtherNamesGiveNoReading) {
    // The names differ in case alone, which is enough for no match.
    Start(u"BOSCH"_s, u"bosch"_s);
    EXPECT_TRUE(Meter().Receive(200ms).isEmpty());
    EXPECT_FALSE(Reader->BluetoothDeviceAvailable());
    Start(u"My BOSCH"_s);
    // This would be a valid text for the other meter. Under a name that merely contains a known
    // one it must be left unread, and no request may be sent.
    Meter().Send("1 2");
    EXPECT_FALSE(Delivered(300ms));
    EXPECT_TRUE(Meter().Receive(0ms).isEmpty());
}

} // namespace
