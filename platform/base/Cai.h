// Paths and file names as stored data writes them: with "\" and without regard to letter case. Texts keep that form;
// only the moment of opening a file translates it.
#pragma once

#include <QString>

// The path for the file system. "\" becomes the platform's separator; where letter case matters, each part that does not
// exist as written is replaced by an existing one that differs only in case. Parts that do not exist stay as they are.
QString CalePeDisc(const QString& cale);

// For names that come from orders, catalogues or clients and are joined to a folder: true when the joined path cannot
// leave that folder. The caller refuses others.
bool EsteCaleSigura(const QString& cale);

// The folder part up to the last "/", "\" or ":", ending in "\" ("A/B\c" -> "A/B\", "C:c" -> "C:\"); empty without any.
QString ExtrageCaleFisier(const QString& cale);
QString ExtrageNumeFisier(const QString& cale);      // what follows that separator
QString NumeFisierFaraExtensie(const QString& cale); // the same without the part from its last "." on

// The name with "_" for every character that a file name cannot hold on some system; "---" for an empty one.
QString NumeFisierValid(const QString& nume);
