// Starts and stops a service as the service manager would.
#include "tests/support/browser/TestService.h"

#include "platform/base/Check.h"

#include <QDeadlineTimer>
#include <QDirIterator>
#include <arpa/inet.h>
#include <csignal>
#include <sys/prctl.h>
#include <unistd.h>

// Runs a program as a child process and takes it as ready once its loopback port accepts a
// connection. Start tries ConnectTo until that happens, Stop asks the program to end, and Kill,
// which the destructor also uses, forces it. The temporary folder belongs to the object, so files
// written there outlast one run and are found by the next Start.
static sockaddr_in Local(int port) { return {AF_INET, htons(quint16(port)), {htonl(INADDR_LOOPBACK)}, {}}; }

int FreePort() {
    const int probe = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address = Local(0);
    socklen_t size = sizeof address;
    NV_CHECK(bind(probe, reinterpret_cast<sockaddr*>(&address), size) == 0);
    // bind() with port 0 lets the kernel choose, so the choice has to be read back.
    getsockname(probe, reinterpret_cast<sockaddr*>(&address), &size);
    close(probe);
    return ntohs(address.sin_port);
}

int ConnectTo(int port) {
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = Local(port);
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return connection;
    close(connection);
    return -1;
}

TTestService::TTestService(const QString& program, int port) : FProgram(program), FPort(port) {
    FProcess.setProcessChannelMode(QProcess::ForwardedChannels);
    // Runs in the child before the program: when the thread that started it dies, the kernel kills
    // the service too.
    FProcess.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
}

TTestService::~TTestService() { Kill(); }

void TTestService::Start() {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"STATE_DIRECTORY"_s, FFolder.path());
    FProcess.setProcessEnvironment(environment);
    FProcess.start(FProgram, {});
    if (FPort == 0 && FProcess.waitForStarted()) return;
    // The 20 ms wait is both the pause between attempts and the check that ends the loop early
    // when the program exits.
    for (const QDeadlineTimer end(30'000); !end.hasExpired() && !FProcess.waitForFinished(20);)
        if (const int connection = ConnectTo(FPort); connection >= 0) return void(close(connection));
    throw Exception(FProgram + u" does not listen"_s);
}

int TTestService::Stop() {
    FProcess.terminate();
    // Death by a signal, an unhandled SIGTERM included, gives -1, and so does outlasting the
    // default wait of 30 s.
    return FProcess.waitForFinished() && FProcess.exitStatus() == QProcess::NormalExit ? FProcess.exitCode() : -1;
}

void TTestService::Kill() {
    FProcess.kill();
    FProcess.waitForFinished();
}

QByteArray TTestService::Written() const {
    QByteArray all;
    // Contents are joined without names or separators, and a file that cannot be opened is
    // skipped.
    for (QDirIterator files(FFolder.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        if (QFile file(files.next()); file.open(QIODevice::ReadOnly)) all += file.readAll();
    return all;
}
