// Bytes as hexadecimal texts, passwords in their one-way form, and the enciphered texts that other programs of the
// product family read. The latter keep a value from being read at a glance, no more: own secrets take the protected
// form (DPAPI.h).
#pragma once

#include <QByteArray>
#include <QString>

// The UTF-16 units, high byte first, each byte combined by exclusive-or with the key's byte at the same place, over and
// over. A key character gives one byte, above 255 that of "?"; an empty key changes nothing.
QByteArray XORTextUTF16Cheie(const QString& text, const QString& cheie);
QString TextUTF16DinXOR(const QByteArray& bytes, const QString& cheie); // the reverse

QString XORTextUTF16InHex(const QString& text, const QString& cheie);
QString TextUTF16DinHexXOR(const QString& hex, const QString& cheie);

// The UTF-8 bytes under a key stream (the SHA-256 digests of key + ":0", key + ":1" …), as Base64.
QString CripteazaTextBase64(const QString& text, const QString& cheie);
QString DecripteazaTextBase64(const QString& text, const QString& cheie); // EConvertError for no Base64 or a wrong key

// The one-way form of the production users' passwords: 49 characters, different each time; empty for an empty password.
QString ParolaInHash(const QString& parola);
bool EsteParolaInHash(const QString& stocat);
// Whether this is the stored password. A stored text that is not in the one-way form is the password itself (older
// rows).
bool ParolaEste(const QString& parola, const QString& stocat);

QString BytesInHex(const QByteArray& bytes); // two upper-case digits per byte
// Half as many bytes as characters; the first pair that is not hexadecimal and all after it give 0.
QByteArray HexInBytes(const QString& hex);

// The same two under the names that order files use.
inline QString StreamInHex(const QByteArray& bytes) { return BytesInHex(bytes); }
inline QByteArray HexInStream(const QString& hex) { return HexInBytes(hex); }
