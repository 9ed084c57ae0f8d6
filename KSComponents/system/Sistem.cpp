// Process and machine, each question asked of the operating system itself.
#include "KSComponents/system/Sistem.h"

#include "platform/base/Cai.h"

#include <QFileInfo>
#include <QSysInfo>
#include <chrono>

#ifdef Q_OS_WIN
#include <windows.h>

#include <tlhelp32.h>
#else
#include <QDir>
#include <QFile>
#include <pwd.h>
#include <sys/mman.h>
#include <unistd.h>
#endif

QByteArray MemorieNescrisa(qsizetype marime) {
    QByteArray bytes(marime, Qt::Uninitialized);
#ifdef MADV_HUGEPAGE
    constexpr quintptr pagina = 2 << 20;
    const quintptr inceput = (quintptr(bytes.data()) + pagina - 1) & ~(pagina - 1);
    const quintptr sfarsit = quintptr(bytes.data()) + quintptr(marime);
    if (inceput < sfarsit) madvise(reinterpret_cast<void*>(inceput), sfarsit - inceput, MADV_HUGEPAGE);
#endif
    return bytes;
}

QString NumeCalculator() { return QSysInfo::machineHostName(); }

#ifdef Q_OS_WIN

QString NumeUtilizatorWindows() {
    wchar_t nume[257];
    DWORD marime = 257;
    return GetUserNameW(nume, &marime) ? QString::fromWCharArray(nume) : QString();
}

bool FereastraExista(const QString& clasa, const QString& titlu) {
    return FindWindowW(clasa.toStdWString().c_str(), titlu.toStdWString().c_str()) != nullptr;
}

bool ProgramInExecutie(const QString& cale) {
    const QString cautat = QFileInfo(cale).canonicalFilePath();
    if (cautat.isEmpty()) return false;
    const HANDLE lista = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
    if (lista == INVALID_HANDLE_VALUE) return false;
    PROCESSENTRY32W p{};
    p.dwSize = sizeof p;
    bool gasit = false;
    for (BOOL este = Process32FirstW(lista, &p); este && !gasit; este = Process32NextW(lista, &p)) {
        if (p.th32ProcessID == GetCurrentProcessId()) continue;
        const HANDLE proces = OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION, FALSE, p.th32ProcessID);
        if (!proces) continue;
        wchar_t nume[32768];
        DWORD marime = 32768;
        gasit = QueryFullProcessImageNameW(proces, 0, nume, &marime) &&
                QFileInfo(QString::fromWCharArray(nume)).canonicalFilePath().compare(cautat, Qt::CaseInsensitive) == 0;
        CloseHandle(proces);
    }
    CloseHandle(lista);
    return gasit;
}

#else

QString NumeUtilizatorWindows() {
    struct passwd utilizator {};
    struct passwd* gasit = nullptr;
    char tampon[4096];
    getpwuid_r(geteuid(), &utilizator, tampon, sizeof tampon, &gasit);
    return gasit ? QString::fromLocal8Bit(gasit->pw_name) : QString();
}

bool FereastraExista(const QString&, const QString&) { return false; }

bool ProgramInExecutie(const QString& cale) {
    const QString cautat = QFileInfo(CalePeDisc(cale)).canonicalFilePath();
    if (cautat.isEmpty()) return false;
    const QString propriu = QString::number(getpid());
    for (const QString& proces : QDir(u"/proc"_s).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (!proces[0].isDigit() || proces == propriu) continue;
        const QString folder = u"/proc/"_s + proces;
        QString program = QFile::symLinkTarget(folder + u"/exe"_s);
        if (program.isEmpty()) { // another user's process tells only how it was called
            QFile apel(folder + u"/cmdline"_s);
            if (apel.open(QIODevice::ReadOnly)) program = QFile::decodeName(apel.readAll().constData());
            if (!program.startsWith(u'/')) continue;
        }
        if (QFileInfo(program).canonicalFilePath() == cautat) return true;
    }
    return false;
}

#endif

TProfilTiming& ProfilTiming() {
    static TProfilTiming contoare;
    return contoare;
}

qint64 ProfilTimingStart() {
    const auto acum = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::nanoseconds>(acum).count();
}

void ProfilTimingAdaugaConsum(qint64 start) {
    ProfilTiming().TimpConsum += ProfilTimingStart() - start;
    ++ProfilTiming().NrConsum;
}
