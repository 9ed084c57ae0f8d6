// The service manager is spoken to through its command, which returns when its job is done.
#include "platform/service/ServiceManager.h"

#include "platform/base/Exception.h"

#include <QProcess>

static void TellManager(const QString& verb, const QString& name) {
    constexpr int patience = 100'000; // ms; the manager itself gives up on a service after 90 seconds
    QProcess command;
    command.setProcessChannelMode(QProcess::MergedChannels);
    command.start(u"systemctl"_s, {verb, name});
    const bool ended = command.waitForFinished(patience);
    if (ended && command.exitStatus() == QProcess::NormalExit && command.exitCode() == 0) return;
    const QString answer = ended ? QString::fromLocal8Bit(command.readAll()).trimmed() : command.errorString();
    throw EDoNotSendException(u"systemctl %1 %2: %3"_s.arg(verb, name, answer));
}

void RestartService(const QString& name) {
    TellManager(u"stop"_s, name);
    TellManager(u"start"_s, name);
}
