// Ciphers of the product family (plain exclusive-or, kept for their readers), password hashing and hexadecimal digits.
#include "KSComponents/text/TexteCifrate.h"

#include "platform/base/Exception.h"

#include <QCryptographicHash>
#include <array>
#include <sodium.h>

namespace {

// Turns texts and passwords into enciphered, hashed or hexadecimal forms and checks or restores
// them. The exclusive-or steps work in place and undo themselves, so both directions of a cipher
// share one step and need the same key. The UTF-16 pair repeats the key itself, the Base64 pair
// uses a stream of digests. For passwords a key is derived from a random salt and stored behind
// it; a later check takes the salt out of the stored text and derives again.
void CombinaCuCheia(QByteArray& bytes, const QString& cheie) {
    // Also keeps the loop below from reading a byte of an empty array.
    if (cheie.isEmpty()) return;
    QByteArray octeti;
    for (QChar c : cheie) octeti += c.unicode() > 255 ? '?' : char(c.unicode());
    char* b = bytes.data();
    // k returns to 0 after the last key byte: under "AB" the bytes 0, 2 and 4 meet "A", the bytes
    // 1 and 3 "B".
    for (qsizetype i = 0, k = 0; i < bytes.size(); ++i, k = k + 1 == octeti.size() ? 0 : k + 1) b[i] ^= octeti.at(k);
}

// One digest covers 32 bytes: a text of 40 bytes uses the whole digest for n = 0 and 8 bytes of
// the one for n = 1. An empty key still gives a stream.
void CombinaCuSirul(QByteArray& bytes, const QString& cheie) {
    char* b = bytes.data();
    for (qsizetype loc = 0, n = 0; loc < bytes.size(); ++n) {
        const QByteArray rezumat =
            QCryptographicHash::hash((cheie + u':' + QString::number(n)).toUtf8(), QCryptographicHash::Sha256);
        for (qsizetype i = 0; i < rezumat.size() && loc < bytes.size(); ++i) b[loc++] ^= rezumat.at(i);
    }
}

// The form "$1$" is salt and key under these costs; others need another mark. A login by code tries every user of its
// prefix, so one try must stay below some 20 ms.
const QString MarcajHash = u"$1$"_s;
// 16 + 18 = 34 bytes make 46 Base64 characters without padding, 49 with the mark.
constexpr int MarimeSare = crypto_pwhash_SALTBYTES, MarimeCheie = 18;
constexpr unsigned long long Treceri = 5;
constexpr std::size_t Memorie = 7 << 20;
// ParolaEste cuts the stored bytes at this length, so a library with another salt size must not
// compile.
static_assert(MarimeSare == 16);

// The same password and salt give the same key under the same costs. A failure raises, so that a
// key still filled with zeros never reaches a comparison.
QByteArray CheieDinParola(const QString& parola, const QByteArray& sare) {
    const QByteArray text = parola.toUtf8();
    QByteArray cheie(MarimeCheie, '\0');
    // sodium_init answers 1 when the library is already set up; below 0 alone is a failure.
    if (sodium_init() < 0 ||
        crypto_pwhash(reinterpret_cast<unsigned char*>(cheie.data()), MarimeCheie, text.constData(), text.size(),
                      reinterpret_cast<const unsigned char*>(sare.constData()), Treceri, Memorie,
                      crypto_pwhash_ALG_ARGON2ID13) != 0)
        throw Exception(u"The password cannot be checked: not enough memory"_s);
    return cheie;
}

constexpr std::array<qint8, 128> CifreHex = [] {
    std::array<qint8, 128> cifre{};
    // 0 is a valid digit, so characters that are no digit need a value of their own.
    cifre.fill(-1);
    for (int i = 0; i < 10; ++i) cifre['0' + i] = qint8(i);
    for (int i = 0; i < 6; ++i) cifre['A' + i] = cifre['a' + i] = qint8(10 + i);
    return cifre;
}();

int CifraHex(char16_t c) { return c < 128 ? CifreHex[c] : -1; }

} // namespace

QByteArray XORTextUTF16Cheie(const QString& text, const QString& cheie) {
    QByteArray bytes(text.size() * 2, Qt::Uninitialized);
    char* b = bytes.data();
    for (QChar c : text) {
        *b++ = char(c.unicode() >> 8);
        *b++ = char(c.unicode());
    }
    CombinaCuCheia(bytes, cheie);
    return bytes;
}

QString TextUTF16DinXOR(const QByteArray& bytes, const QString& cheie) {
    QByteArray clar = bytes;
    CombinaCuCheia(clar, cheie);
    // An odd last byte is dropped: five bytes give two characters.
    QString text(clar.size() / 2, Qt::Uninitialized);
    // QChar takes the low byte first, hence the order of the indices: the bytes 01 02 give U+0102.
    for (qsizetype i = 0; i < text.size(); ++i) text[i] = QChar(uchar(clar[2 * i + 1]), uchar(clar[2 * i]));
    return text;
}

QString XORTextUTF16InHex(const QString& text, const QString& cheie) {
    return BytesInHex(XORTextUTF16Cheie(text, cheie));
}

QString TextUTF16DinHexXOR(const QString& hex, const QString& cheie) { return TextUTF16DinXOR(HexInBytes(hex), cheie); }

QString CripteazaTextBase64(const QString& text, const QString& cheie) {
    QByteArray bytes = text.toUtf8();
    CombinaCuSirul(bytes, cheie);
    return QString::fromLatin1(bytes.toBase64());
}

QString DecripteazaTextBase64(const QString& text, const QString& cheie) {
    const auto bytes = QByteArray::fromBase64Encoding(text.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    if (!bytes) throw EConvertError(u"The enciphered text is not Base64"_s);
    QByteArray clar = *bytes;
    CombinaCuSirul(clar, cheie);
    // The stored form carries no check value; a wrong key is recognised by bytes that are not
    // UTF-8.
    if (!QByteArrayView(clar).isValidUtf8()) throw EConvertError(u"The key does not fit the enciphered text"_s);
    return QString::fromUtf8(clar);
}

QString ParolaInHash(const QString& parola) {
    // ParolaEste matches this empty form with an empty password.
    if (parola.isEmpty()) return {};
    QByteArray sare(MarimeSare, '\0');
    if (sodium_init() < 0) throw Exception(u"There is no random source"_s);
    randombytes_buf(sare.data(), MarimeSare);
    const QByteArray hash = sare + CheieDinParola(parola, sare);
    return MarcajHash + QString::fromLatin1(hash.toBase64(QByteArray::OmitTrailingEquals));
}

bool EsteParolaInHash(const QString& stocat) { return stocat.startsWith(MarcajHash); }

bool ParolaEste(const QString& parola, const QString& stocat) {
    // Two empty texts match; an empty one never matches one that is not.
    if (parola.isEmpty() || stocat.isEmpty()) return parola.isEmpty() && stocat.isEmpty();
    if (!EsteParolaInHash(stocat)) {
        const QByteArray a = parola.toUtf8(), b = stocat.toUtf8();
        // The sizes come first, because sodium_memcmp reads a.size() bytes from both.
        return a.size() == b.size() && sodium_memcmp(a.constData(), b.constData(), a.size()) == 0;
    }
    const QByteArray hash = QByteArray::fromBase64(stocat.mid(MarcajHash.size()).toLatin1());
    // Shorter or longer data would make the cut below and the comparison read at wrong places.
    if (hash.size() != MarimeSare + MarimeCheie) return false;
    const QByteArray cheie = CheieDinParola(parola, hash.first(MarimeSare));
    return sodium_memcmp(cheie.constData(), hash.constData() + MarimeSare, MarimeCheie) == 0;
}

QString BytesInHex(const QByteArray& bytes) {
    QString hex(bytes.size() * 2, Qt::Uninitialized);
    QChar* h = hex.data();
    for (char b : bytes) {
        *h++ = u"0123456789ABCDEF"[uchar(b) >> 4];
        *h++ = u"0123456789ABCDEF"[uchar(b) & 15];
    }
    return hex;
}

QByteArray HexInBytes(const QString& hex) {
    QByteArray bytes(hex.size() / 2, '\0');
    const char16_t* h = QStringView(hex).utf16();
    for (char& b : bytes) {
        const int sus = CifraHex(h[0]), jos = CifraHex(h[1]);
        // The bytes start as 0, so stopping here leaves this one and the rest at 0.
        if (sus < 0 || jos < 0) break;
        // "3F" gives 3 << 4 | 15, which is 63.
        b = char(sus << 4 | jos);
        h += 2;
    }
    return bytes;
}
