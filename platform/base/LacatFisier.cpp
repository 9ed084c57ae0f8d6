// Tells abandoned locks from those in use, whatever the machines' clocks show.
#include "platform/base/LacatFisier.h"

#include "platform/base/Literals.h"

#include <QDateTime>
#include <QDeadlineTimer>
#include <QLockFile>
#include <QTemporaryFile>
#include <QThread>

#include <cstdlib>
#include <utility>

static constexpr int Rabdare = 120'000; // ms; a writer needs far less than a second

// QLockFile compares the lock's date with this machine's clock, so it has to be as patient as that one goes wrong.
static int VechimeParasit(const QString& lacat) {
    QTemporaryFile proba(lacat + u".XXXXXX"_s);
    if (!proba.open() || proba.write("x") != 1 || !proba.flush()) return 0; // never
    const QDateTime acolo = proba.fileTime(QFileDevice::FileModificationTime);
    const qint64 diferenta = std::abs(acolo.msecsTo(QDateTime::currentDateTime()));
    return diferenta < 1'000'000'000 ? int(diferenta) + Rabdare : 0;
}

bool IncuieFisier(QLockFile& lacat, int ms) {
    lacat.setStaleLockTime(0); // no lock is old until the clocks have been compared
    bool comparat = false;
    for (const QDeadlineTimer sfarsit(ms); !lacat.tryLock(0); QThread::msleep(5)) {
        if (lacat.error() != QLockFile::LockFailedError || sfarsit.hasExpired()) return false;
        if (!std::exchange(comparat, true)) lacat.setStaleLockTime(VechimeParasit(lacat.fileName()));
    }
    return true;
}
