// Seals and opens stored secrets. Nothing here ever puts a secret or a key into an error text.
#include "platform/settings/ProtectieDate.h"

#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"

#include <QDir>
#include <QFile>

#include <cerrno>
#include <fcntl.h>
#include <sodium.h>
#include <sys/stat.h>
#include <unistd.h>

// The protected form: this mark, a random nonce, the sealed bytes.
static const QByteArray Marcaj("KSP1");
// Where the sealed bytes begin: 4 bytes of mark and 24 of nonce make 28. The 4 must stay equal to
// the length of Marcaj.
constexpr qsizetype Antet = 4 + crypto_secretbox_NONCEBYTES;

namespace {

// The key is wiped whenever it goes out of scope, also when an exception is thrown. sodium_memzero
// is used because a plain memset before the end of an object's life may be optimized away.
struct TCheie {
    unsigned char Bytes[crypto_secretbox_KEYBYTES];
    ~TCheie() { sodium_memzero(Bytes, sizeof Bytes); }
};

// Makes the key unless there is one. Whoever comes second finds the whole key of the first: it gets its name only when it
// is complete.
void CreeazaCheia(const QString& folder, const QByteArray& fisier) {
    // A failure here shows in the open below, whose error is then reported.
    QDir().mkpath(folder);
    struct stat s {};
    // A random ending together with O_EXCL keeps two processes from writing into the same
    // temporary file.
    const QByteArray provizoriu = fisier + '.' + QByteArray::number(randombytes_random());
    const int f = ::open(provizoriu.constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    bool scris = false;
    if (f >= 0) {
        TCheie cheie;
        randombytes_buf(cheie.Bytes, sizeof cheie.Bytes);
        // The group of the settings folder is that of the system's services.
        scris = ::write(f, cheie.Bytes, sizeof cheie.Bytes) == ssize_t(sizeof cheie.Bytes) &&
                ::stat(QFile::encodeName(folder).constData(), &s) == 0 && ::fchown(f, uid_t(-1), s.st_gid) == 0 &&
                ::fchmod(f, 0640) == 0 && ::fsync(f) == 0 &&
                (::link(provizoriu.constData(), fisier.constData()) == 0 || errno == EEXIST);
    }
    // Taken before close and unlink, which may change errno.
    const QString eroare = scris ? QString() : qt_error_string(errno);
    if (f >= 0) {
        ::close(f);
        ::unlink(provizoriu.constData());
    }
    if (!scris) throw Exception(u"%1: the machine's key cannot be made: %2"_s.arg(QFile::decodeName(fisier), eroare));
}

void CitesteCheia(TCheie& cheie, bool creeaza) {
    // Runs once per process, even with several threads. sodium_init returns 1 when the library was
    // ready already, which is also fine.
    static const bool pregatit = sodium_init() >= 0;
    if (!pregatit) throw Exception(u"The data protection cannot start"_s);

    const QString folder = FolderSetari(rdMasina);
    const QByteArray fisier = QFile::encodeName(folder + u"machine.key"_s);
    int f = ::open(fisier.constData(), O_RDONLY | O_CLOEXEC);
    // Only a missing file leads to a new key; any other error is reported. Opening old data never
    // makes one, since a new key could not open it.
    if (f < 0 && errno == ENOENT && creeaza) {
        CreeazaCheia(folder, fisier);
        // Opened by its final name, so that whoever lost the race reads the winner's key.
        f = ::open(fisier.constData(), O_RDONLY | O_CLOEXEC);
    }
    if (f < 0)
        throw Exception(
            u"%1: the machine's key cannot be read: %2"_s.arg(QFile::decodeName(fisier), qt_error_string(errno)));
    const ssize_t citit = ::read(f, cheie.Bytes, sizeof cheie.Bytes);
    ::close(f);
    if (citit != ssize_t(sizeof cheie.Bytes))
        throw Exception(u"%1: the machine's key is damaged"_s.arg(QFile::decodeName(fisier)));
}

} // namespace

QByteArray ProtejeazaDate(const QByteArray& date) {
    if (date.isEmpty()) return {};
    TCheie cheie;
    CitesteCheia(cheie, true);
    QByteArray protejate = Marcaj;
    // A secret of 10 bytes takes 28 + 16 + 10 = 54 bytes.
    protejate.resize(Antet + crypto_secretbox_MACBYTES + date.size());
    auto* bytes = reinterpret_cast<unsigned char*>(protejate.data());
    // A fresh nonce for each call: the same key must never seal two texts with the same one. It is
    // stored openly because opening needs it.
    randombytes_buf(bytes + Marcaj.size(), crypto_secretbox_NONCEBYTES);
    crypto_secretbox_easy(bytes + Antet, reinterpret_cast<const unsigned char*>(date.constData()), date.size(),
                          bytes + Marcaj.size(), cheie.Bytes);
    return protejate;
}

QByteArray DesprotejeazaDate(const QByteArray& date) {
    if (date.isEmpty()) return {};
    TCheie cheie;
    CitesteCheia(cheie, false);
    const auto* bytes = reinterpret_cast<const unsigned char*>(date.constData());
    // Negative when the data is too short to hold mark, nonce and authentication code; 54 bytes
    // give back 10.
    const qsizetype marime = date.size() - Antet - qsizetype(crypto_secretbox_MACBYTES);
    QByteArray text(std::max<qsizetype>(marime, 0), Qt::Uninitialized);
    // The length and the mark are tested first, so the library gets only data with room for all
    // parts. It refuses when the authentication code does not match.
    if (marime < 0 || !date.startsWith(Marcaj) ||
        crypto_secretbox_open_easy(reinterpret_cast<unsigned char*>(text.data()), bytes + Antet, date.size() - Antet,
                                   bytes + Marcaj.size(), cheie.Bytes) != 0)
        throw Exception(u"The protected data was changed or comes from another machine"_s);
    return text;
}

// Looks at the mark alone; whether the data can be opened shows only in DesprotejeazaDate.
bool AreMarcajProtectie(const QByteArray& date) { return date.startsWith(Marcaj); }
