// Stored secrets as texts: the protected form of platform/settings, and password files that older programs left.
#pragma once

#include <QByteArray>
#include <QString>

class TDPAPI {
public:
    // Empty for empty. Both raise Exception; a secret that cannot be protected must not be stored in clear instead.
    static QByteArray EncryptString(const QString& text);
    static QString DecryptString(const QByteArray& bytes);

    static void EncryptStringToFile(const QString& text, const QString& fisier); // replaces the file

    // The protected text of the file; empty when it is missing or empty. A file in the older form (XORTextUTF16Cheie
    // under the old key) is read and rewritten in the protected form. One that reads in neither form stays as it is:
    // empty text, log line.
    static QString DecryptStringFromFileCompat(const QString& fisier, const QString& cheieVeche);
};
