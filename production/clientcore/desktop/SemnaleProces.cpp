// A signal handler may do next to nothing: it writes into a pipe that the event loop watches.
#include "production/clientcore/desktop/SemnaleProces.h"

#include <QCoreApplication>

#include <QSocketNotifier>
#include <csignal>
#include <fcntl.h>
#include <unistd.h>

static int Capete[2];

void InchideLaSemnale() {
    if (pipe(Capete) != 0) return;
    for (int capat : Capete) fcntl(capat, F_SETFD, FD_CLOEXEC);
    auto* notificare = new QSocketNotifier(Capete[0], QSocketNotifier::Read, qApp);
    QObject::connect(notificare, &QSocketNotifier::activated, qApp, [notificare] {
        notificare->setEnabled(false);
        QCoreApplication::quit();
    });
    for (int semnal : {SIGTERM, SIGINT, SIGHUP}) std::signal(semnal, [](int) { (void)!write(Capete[1], "", 1); });
}
