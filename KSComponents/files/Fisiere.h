// Files and folders as the callers need them: copies that never leave half a file, deleting that tells why it failed,
// small ANSI texts. Paths may be written as stored data writes them (platform/base/Cai.h).
#pragma once

#include <QString>
#include <memory>

class TMemIniFile;

// Copies, always overwriting; false on any error, also for a missing source. The old target stays until the new one is
// complete.
bool CopiazaFisier(const QString& sursa, const QString& tinta);

// Deletes the file, after clearing its attributes when need be. A missing file is no error; one that stays raises
// Exception.
void StergeFisier(const QString& fisier);

// Deletes every file and subfolder, with the flag also the folder itself. Links in it are removed, never
// followed. The first error is raised.
void StergeFolder(const QString& folder, bool siFolderul);

void StergeAtributeFisier(const QString& fisier); // makes it an ordinary file that its owner may write

// Writes the text as ANSI. adauga: behind what the file holds, unless that is larger than a positive limit. Opening is
// tried 4 times, 1000 ms apart, on the calling thread; the last failure raises Exception.
void ScrieTextInFisier(const QString& text, const QString& fisier, bool adauga = false, qint64 limita = 0);

// Appends a line with date and time; a file above 10 MB starts anew when the flag is set. A failure is dropped.
void AdaugaLinieInFisierLog(const QString& text, const QString& fisier, bool cuLimita = true);

// Opens an INI file that other programs may be writing: up to 10 more attempts after random waits of 300 to 599 ms,
// then a last one whose error is raised.
std::unique_ptr<TMemIniFile> DeschideIniCuReincercare(const QString& fisier);
