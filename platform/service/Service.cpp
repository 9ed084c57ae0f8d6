// The process of a service: its signals, its log, and its waiting.
#include "platform/service/Service.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QGuiApplication>
#include <QLoggingCategory>
#include <csignal>
#include <execinfo.h>
#include <fcntl.h>
#include <malloc.h>
#include <poll.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

std::atomic<bool> Terminated = false;
int StopPipe[2] = {-1, -1};
char CrashFile[4096]; // ready beforehand: a handler of signals may not allocate

void OnStopSignal(int) {
    const int error = errno;
    TerminateService();
    errno = error;
}

void OnFatalSignal(int signal) {
    if (const int file = open(CrashFile, O_WRONLY | O_APPEND | O_CREAT, 0600); file >= 0) {
        const char* name = sigabbrev_np(signal);
        for (const char* text : {"Fatal signal ", name, "\n"}) std::ignore = write(file, text, strlen(text));
        void* frames[64];
        backtrace_symbols_fd(frames, backtrace(frames, 64), file);
        close(file);
    }
    raise(signal); // now with its usual effect
}

QString CrashFileName() { return ServiceFolder() + u"CrashReports.txt"_s; }

void Handle(std::initializer_list<int> signals, void (*handler)(int), int flags) {
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = flags;
    for (const int signal : signals) sigaction(signal, &action, nullptr);
}

void HandleSignals() {
    qstrncpy(CrashFile, QFile::encodeName(CrashFileName()).constData(), sizeof CrashFile);
    void* frame;
    backtrace(&frame, 1); // its first call loads a library
    Handle({SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}, OnFatalSignal, SA_RESETHAND | SA_NODEFER);
    Handle({SIGTERM, SIGINT}, OnStopSignal, SA_RESTART);
    Handle({SIGPIPE}, SIG_IGN, 0);
}

// Every session has a connection to its browser and one to the database: the usual limit of 1024 files is too low.
void AllowManyFiles() {
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    limit.rlim_cur = std::max(limit.rlim_cur, std::min<rlim_t>(limit.rlim_max, 16384));
    setrlimit(RLIMIT_NOFILE, &limit);
}

// The allocator would give almost each session's thread an arena of its own, and every arena keeps the most that it ever held.
void ShareArenas() { mallopt(M_ARENA_MAX, 4); }

// Becomes readable, for good, at the stop: the one way to wake waiting threads from a signal's handler.
int StopDescriptor() {
    static const int made = pipe2(StopPipe, O_CLOEXEC | O_NONBLOCK);
    return made == 0 ? StopPipe[0] : -1;
}

} // namespace

int RunService(int argc, char** argv, const QString& name, const std::function<void()>& execute) {
    ShareArenas();
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QLoggingCategory::setFilterRules(u"default.warning=false"_s); // of the desktop that a service doesn't have
    QGuiApplication application(argc, argv);
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(ServiceFolder(), name));
    StopDescriptor();
    HandleSignals();
    AllowManyFiles();
    try {
        execute();
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
        TNVLog::ScrieInLog(QString::fromUtf8(e.what()));
        ReportCrash(e);
        return 1;
    }
}

bool ServiceTerminated() { return Terminated; }

void TerminateService() {
    Terminated = true;
    std::ignore = write(StopPipe[1], "", 1);
}

bool WaitUnlessTerminated(std::chrono::milliseconds time) {
    pollfd stop{StopDescriptor(), POLLIN, 0};
    for (const QDeadlineTimer end(time); !Terminated && !end.hasExpired();) poll(&stop, 1, int(end.remainingTime()));
    return !Terminated;
}

void WaitUntilTerminated() {
    while (WaitUnlessTerminated(std::chrono::hours(1))) {
    }
}

QString ServiceFolder() {
    const QString given = qEnvironmentVariable("STATE_DIRECTORY");
    return (given.isEmpty() ? QCoreApplication::applicationDirPath() : given) + u'/';
}

void ReportCrash(const std::exception& error) {
    if (dynamic_cast<const EMesajUtilizator*>(&error) || dynamic_cast<const EDoNotSendException*>(&error)) return;
    const auto* own = dynamic_cast<const Exception*>(&error);
    const QString kind = own ? own->ClassName() : QString::fromLatin1(typeid(error).name());
    QFile file(CrashFileName());
    if (file.open(QIODevice::Append))
        file.write(LinieLog(kind + u": "_s + QString::fromUtf8(error.what())).toUtf8() + '\n');
}
