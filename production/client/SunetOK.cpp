// Plays through the system: its own player on Windows, elsewhere one of the players that come with a desktop.
#include "production/client/SunetOK.h"

#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

#ifdef Q_OS_WIN
#include <windows.h>
// after windows.h
#include <mmsystem.h>
#endif

bool TSunetOK::Deschide(const QString& fisier) {
    FFisier.clear();
    const QFileInfo info(fisier);
    if (!info.isFile()) return true;
    if (!info.isReadable()) return false;
#ifndef Q_OS_WIN
    for (const char* program : {"pw-play", "paplay", "aplay"})
        if (FProgram = QStandardPaths::findExecutable(QLatin1String(program)); !FProgram.isEmpty()) break;
    if (FProgram.isEmpty()) return false;
#endif
    FFisier = info.absoluteFilePath();
    return true;
}

void TSunetOK::Reda() const {
    if (FFisier.isEmpty()) return;
#ifdef Q_OS_WIN
    PlaySoundW(reinterpret_cast<const wchar_t*>(FFisier.utf16()), nullptr, SND_FILENAME | SND_ASYNC | SND_NODEFAULT);
#else
    QProcess process;
    process.setProgram(FProgram);
    process.setArguments({FFisier});
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.startDetached();
#endif
}
