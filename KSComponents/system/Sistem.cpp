// Process and machine, each question asked of the operating system itself.
#include "KSComponents/system/Sistem.h"

#include "platform/base/Cai.h"

#include <QFileInfo>
#include <QSysInfo>
#include <chrono>

#include <QDir>
#include <QFile>
#include <pwd.h>
#include <sys/mman.h>
#include <unistd.h>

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
