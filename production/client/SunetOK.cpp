// Plays through one of the players that come with a desktop.
#include "production/client/SunetOK.h"

#include "design/definitions/engine/LegaturiProces.h"

#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

// Finds a sound file and a program to play it, then starts that program for each sound. FFisier
// links the two methods: Deschide empties it first and fills it only once file and player are both
// found, so after an early return Reda stays silent instead of playing the previous file.
QString TSunetOK::Deschide(const QString& fisier) {
    FFisier.clear();
    const QFileInfo info(fisier);
    if (!info.isFile()) return {};
    if (!info.isReadable()) return TraduceTextGeneral(u"%1: fișierul nu se poate citi"_s).arg(fisier);
    for (const char* program : {"pw-play", "paplay", "aplay"})
        if (FProgram = QStandardPaths::findExecutable(QLatin1String(program)); !FProgram.isEmpty()) break;
    if (FProgram.isEmpty())
        return TraduceTextGeneral(u"%1: lipsește un program de redare (pw-play, paplay, aplay)"_s).arg(fisier);
    FFisier = info.absoluteFilePath();
    return {};
}

void TSunetOK::Reda() const {
    if (FFisier.isEmpty()) return;
    QProcess process;
    process.setProgram(FProgram);
    process.setArguments({FFisier});
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    // Detached, the player outlives the local QProcess.
    process.startDetached();
}
