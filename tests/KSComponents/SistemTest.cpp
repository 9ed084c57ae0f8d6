// What the system asks of its process and machine.
#include "KSComponents/system/Sistem.h"

#include "KSComponents/system/Porturi.h"
#include "KSComponents/text/IDUnic.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QRegularExpression>
#include <QSet>
#include <gtest/gtest.h>
#include <thread>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

TEST(IDUnic, NeverTwiceInOneProcess) {
    // Two threads take the current time and the third passes this fixed moment for all its
    // identifiers.
    const TDateTime moment = TDateTime::FromDateAndTime(2024, 2, 29, 23, 59, 59, 990);
    std::vector<QStringList> liste(3);
    std::vector<std::thread> fire;
    for (int f = 0; f < 3; ++f)
        fire.emplace_back([&, f] {
            // Each thread writes only to its own list, so the lists need no lock. They are read
            // after the join.
            for (int i = 0; i < 10000; ++i) liste[f] += GenereazaIDUnic(f == 2 ? moment : TDateTime());
        });
    for (std::thread& fir : fire) fir.join();

    // Only the first identifier is sure to carry the given moment. The ending allows 25 * 25 * 9 =
    // 5625 forms, fewer than the 10,000 asked for, so the time in front has to move on.
    EXPECT_TRUE(liste[2][0].startsWith(u"20240229235959990"_s)) << liste[2][0].toStdString();
    const QRegularExpression forma(u"^\\d{17}[a-y]{2}[0-8]$"_s);
    QSet<QString> toate;
    for (const QStringList& lista : liste) {
        for (const QString& id : lista) {
            ASSERT_TRUE(forma.match(id).hasMatch()) << id.toStdString();
            toate.insert(id);
        }
    }
    EXPECT_EQ(toate.size(), 30000);
}

TEST(IDUnic, TextAleatoriu) {
    const QString text = TextAleatoriu(20000);
    EXPECT_EQ(text.size(), 20000);
    // With 20,000 characters drawn from 94, it is practically certain that both the lowest and the
    // highest occur, so the exact borders can be tested.
    const auto [minim, maxim] = std::minmax_element(text.begin(), text.end());
    EXPECT_EQ(*minim, QChar(33));
    EXPECT_EQ(*maxim, QChar(126));
    EXPECT_NE(text, TextAleatoriu(20000));
    EXPECT_EQ(TextAleatoriu(0), "");
}

TEST(Sistem, ProgramInExecutieSeesOtherProcesses) {
    const QString propriu = QCoreApplication::applicationFilePath();
    EXPECT_FALSE(ProgramInExecutie(propriu)); // this one does not count
    EXPECT_FALSE(ProgramInExecutie(u"/nowhere/program"_s));
    QProcess altul;
    // The test program starts itself again with just the one disabled test, which waits for input
    // and so keeps the process alive for as long as it is needed.
    altul.start(propriu, {u"--gtest_filter=Sistem.WaitsForItsInput"_s, u"--gtest_also_run_disabled_tests"_s});
    // The first output shows that the other process really runs this program; asking earlier could
    // come before that.
    ASSERT_TRUE(altul.waitForReadyRead());
    EXPECT_TRUE(ProgramInExecutie(propriu));
    // The end of its input lets getchar return, and the process ends by itself.
    altul.closeWriteChannel();
    altul.waitForFinished();
    EXPECT_FALSE(ProgramInExecutie(propriu));
    EXPECT_FALSE(NumeCalculator().isEmpty());
    EXPECT_FALSE(NumeUtilizatorWindows().isEmpty());
}

// Disabled, so that a normal run does not stop here waiting for the keyboard.
TEST(Sistem, DISABLED_WaitsForItsInput) { // the other process of the test above
    getchar();
}

TEST(Sistem, ProfilTimingAddsUp) {
    const qint64 start = ProfilTimingStart();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    ProfilTimingAdaugaConsum(start);
    // The same start is added a second time, so at least 5 ms count twice: 10,000,000 in
    // nanoseconds. The exact count of 2 holds only while nothing else in this process has added to
    // these totals.
    ProfilTimingAdaugaConsum(start);
    EXPECT_EQ(ProfilTiming().NrConsum, 2);
    EXPECT_GE(ProfilTiming().TimpConsum, 10'000'000);
}

TEST(Porturi, ParseazaPorturi) {
    const TPorturi toate = ParseazaPorturi(u"7000, 7001,3306"_s);
    // The last number is the port itself; those before it are the ports to knock on, in their
    // order.
    EXPECT_EQ(toate.Port, 3306);
    EXPECT_EQ(toate.DeBatut, std::vector<int>({7000, 7001}));
    for (const char* text : {"", "x"}) {
        EXPECT_EQ(ParseazaPorturi(text).Port, 0);
        EXPECT_TRUE(ParseazaPorturi(text).DeBatut.empty());
    }
}

namespace {
// Listens on a free port of this machine. The port in the address stays 0, so the system picks
// one, and getsockname then tells which.
struct TAscultator {
    int Soclu = ::socket(AF_INET, SOCK_STREAM, 0);
    int Port = 0;
    explicit TAscultator(int coada) {
        sockaddr_in adresa{};
        adresa.sin_family = AF_INET;
        adresa.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t marime = sizeof adresa;
        EXPECT_EQ(::bind(Soclu, reinterpret_cast<sockaddr*>(&adresa), marime), 0);
        EXPECT_EQ(::listen(Soclu, coada), 0);
        ::getsockname(Soclu, reinterpret_cast<sockaddr*>(&adresa), &marime);
        Port = ntohs(adresa.sin_port);
    }
    ~TAscultator() { ::close(Soclu); }
    // Waits up to a second for a connection and takes it out of the queue, so each call answers
    // for one knock.
    bool Batut() {
        pollfd p{Soclu, POLLIN, 0};
        if (::poll(&p, 1, 1000) != 1) return false;
        ::close(::accept(Soclu, nullptr, nullptr));
        return true;
    }
};
} // namespace

TEST(Porturi, EveryPortIsKnockedAndNoneHoldsUp) {
    TAscultator a(5), b(5);
    // b stands last on purpose: it is reached only if the refused port and the two impossible
    // numbers do not end the round.
    BatePorturi(u"127.0.0.1"_s, {a.Port, 1, 0, 70000, b.Port}); // 1 refuses, the next two are no ports
    EXPECT_TRUE(a.Batut());
    EXPECT_TRUE(b.Batut());
    // A host that cannot be found may neither throw nor fail.
    BatePorturi(u"no.such.host.invalid"_s, {1});

    // A listener with a full queue drops what comes, as a firewall does.
    TAscultator plin(0);
    std::vector<int> socluri;
    for (int i = 0; i < 3; ++i) {
        // Non-blocking, because the connections that no longer fit in the queue would otherwise
        // hold up the test itself.
        socluri.push_back(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
        sockaddr_in adresa{};
        adresa.sin_family = AF_INET;
        adresa.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        adresa.sin_port = htons(quint16(plin.Port));
        ::connect(socluri.back(), reinterpret_cast<sockaddr*>(&adresa), sizeof adresa);
    }
    QElapsedTimer ceas;
    ceas.start();
    BatePorturi(u"127.0.0.1"_s, {plin.Port, plin.Port, plin.Port});
    // Three knocks without an answer take about 100 ms each. The lower limit shows that each was
    // given its time, the upper one that none waited for the system's own much longer limit.
    EXPECT_GE(ceas.elapsed(), 295);
    EXPECT_LT(ceas.elapsed(), 900);
    // Closed only after the measurement, so the queue stays full during the knocks.
    for (int s : socluri) ::close(s);
}
