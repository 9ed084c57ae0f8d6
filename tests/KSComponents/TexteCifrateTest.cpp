// Hexadecimal texts, one-way passwords and enciphered texts.
#include "KSComponents/text/TexteCifrate.h"

#include "KSComponents/files/DPAPI.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

TEST(TexteCifrate, FormsThatOtherProgramsRead) {
    // Each character gives two bytes, the high one first, and the key runs along byte by byte and
    // starts again at its end. "A" is 00 41, and with "k" and "e" that gives 6B 24; ș is 02 19,
    // and with "y" and again "k" 7B 72.
    EXPECT_EQ(XORTextUTF16InHex(u"Aș"_s, u"key"_s), "6B247B72");
    EXPECT_EQ(TextUTF16DinHexXOR(u"6B247B72"_s, u"key"_s), "Aș");
    // A key letter such as ș counts as "?", so different keys can give the same result.
    EXPECT_EQ(XORTextUTF16InHex(u"A"_s, u"ș"_s), XORTextUTF16InHex(u"A"_s, u"?"_s));
    EXPECT_EQ(XORTextUTF16InHex(u"A"_s, u""_s), "0041");
    EXPECT_EQ(TextUTF16DinXOR({}, u"key"_s), "");

    // The same text and password always give the same result, one byte for each of these
    // characters: six become the 8 characters of Base64 here. The expected texts are fixed because
    // other programs have to read them.
    EXPECT_EQ(CripteazaTextBase64(u"sk-abc"_s, u"pass"_s), "bvezaq6D");
    const QString lung = u"ZeTmc7SY/UGNzrF1gi7rby79UAJWEqZNWcQBbL3lfe8f88D7Dzqe2w=="_s;
    EXPECT_EQ(CripteazaTextBase64(QString(40, 'x'), u"pass"_s), lung);
    EXPECT_EQ(DecripteazaTextBase64(lung, u"pass"_s), QString(40, 'x'));
    // A wrong password and a text that is no Base64 raise the same exception, so a caller cannot
    // tell them apart by its type.
    EXPECT_THROW(DecripteazaTextBase64(lung, u"other"_s), EConvertError);
    EXPECT_THROW(DecripteazaTextBase64(u"not base64!"_s, u"pass"_s), EConvertError);
}

TEST(TexteCifrate, Hex) {
    // The length is given because the text would otherwise end at its zero byte.
    EXPECT_EQ(BytesInHex(QByteArray("\x0A\xFF\x00", 3)), "0AFF00");
    EXPECT_EQ(HexInBytes(u"0aFF"_s), QByteArray("\x0A\xFF"));
    // The length of the result comes from the text, six digits for three bytes. Reading stops at
    // the first pair that is not hexadecimal, so the rest stays zero and the FF behind it is not
    // read.
    EXPECT_EQ(HexInBytes(u"0AxxFF"_s), QByteArray("\x0A\0\0", 3));
    // A single digit left at the end is dropped.
    EXPECT_EQ(HexInBytes(u"0A1"_s), QByteArray("\x0A"));
    EXPECT_EQ(HexInBytes(u"șș"_s), QByteArray("\0", 1));
}

TEST(TexteCifrate, PasswordsInTheirOneWayForm) {
    const QString stocat = ParolaInHash(u"Parolă 1"_s);
    EXPECT_EQ(stocat.size(), 49);
    // The same password gives a different text each time, so stored forms cannot be compared with
    // each other, only through ParolaEste.
    EXPECT_NE(stocat, ParolaInHash(u"Parolă 1"_s));
    // A stored text that lacks the one-way form is compared as it stands, with its case and its
    // blanks. One that has the form is never accepted as its own password, and losing a single
    // character makes it useless.
    const struct {
        QString Parola;
        QString Stocat;
        bool Corect;
    } cazuri[] = {
        {u"Parolă 1"_s, stocat, true},
        {u"parolă 1"_s, stocat, false},
        {u""_s, stocat, false},
        {u"Parolă 1"_s, stocat.left(48), false},
        {stocat, stocat, false}, // what is stored opens nothing
        {u"old"_s, u"old"_s, true},
        {u"old"_s, u"Old"_s, false},
        {u"old"_s, u"old "_s, false},
        {u""_s, u""_s, true},
        {u"x"_s, u""_s, false},
        // Stored by an earlier release: the costs of this form stay as they are.
        {u"Parolă 1"_s, u"$1$0D3h+uT2yQhK8cI1KLAHPFYW6YBbn9T+Uvbrwcj4/Ig6dA"_s, true},
    };
    for (const auto& caz : cazuri)
        EXPECT_EQ(ParolaEste(caz.Parola, caz.Stocat), caz.Corect) << caz.Parola.toStdString();
    EXPECT_EQ(ParolaInHash(u""_s), "");
}

// Each test gets its own folder with the password file, the log and the place of the machine's
// key, so nothing of the real machine is read or changed.
class DPAPI : public testing::Test {
protected:
    QTemporaryDir Folder;
    // Has to stay below Folder, whose path it uses when it is initialised.
    QString Fisier = Folder.filePath(u"Local.psw"_s);

    void SetUp() override {
        Masina("machine");
        QDir(Folder.path()).mkpath(u"log"_s);
        TNVLog::SetLogProgram(std::make_unique<TNVLog>(Folder.filePath(u"log"_s), "x"));
    }
    // The log and the environment variable belong to the whole process. They are reset here,
    // before the folder disappears with the fixture, so that later tests do not use a path that is
    // gone.
    void TearDown() override {
        TNVLog::SetLogProgram(nullptr);
        qunsetenv("NVTALVIK_MACHINE_SETTINGS");
    }
    // Another name gives another place for the key, so one process can play several machines.
    void Masina(const char* nume) { qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.filePath(nume))); }
    void Scrie(const QByteArray& continut) {
        QFile f(Fisier);
        ASSERT_TRUE(f.open(QIODevice::WriteOnly));
        f.write(continut);
    }
    // A file that cannot be opened reads as empty, so a check for missing content cannot tell it
    // from an empty file.
    QByteArray Citeste(const QString& nume) {
        QFile f(nume);
        return f.open(QIODevice::ReadOnly) ? f.readAll() : QByteArray();
    }
    QByteArray Log() {
        QByteArray tot;
        for (const QFileInfo& f : QDir(Folder.filePath(u"log"_s)).entryInfoList(QDir::Files))
            tot += Citeste(f.filePath());
        return tot;
    }
};

TEST_F(DPAPI, OldPasswordFilesAreReadAndRewritten) {
    const QByteArray vechi = XORTextUTF16Cheie(u"Parolă€"_s, u"0123456789"_s);
    // The second old form has the low byte first. The bytes are swapped in pairs before the key is
    // laid over them; the other way round, the key's bytes would change places too.
    QByteArray schimbat = XORTextUTF16Cheie(u"Parolă€"_s, u""_s); // low byte first
    for (int i = 0; i < schimbat.size(); i += 2) std::swap(schimbat[i], schimbat[i + 1]);
    const char* cheie = "0123456789";
    for (int i = 0; i < schimbat.size(); ++i) schimbat[i] = char(schimbat[i] ^ cheie[i % 10]);

    for (const QByteArray& continut : {vechi, schimbat}) {
        Scrie(continut);
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, cheie), "Parolă€");
        // The first reading replaces the old content with the new form, so the second one succeeds
        // although its key is a different one.
        EXPECT_TRUE(Citeste(Fisier).startsWith("KSP1"));
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, u"no longer asked"_s), "Parolă€");
    }
    EXPECT_EQ(Log(), "");
}

TEST_F(DPAPI, AFileOfNeitherFormStaysAsItIs) {
    TDPAPI::EncryptStringToFile(u"secret"_s, Fisier);
    const QByteArray deAici = Citeste(Fisier);
    Masina("another");
    // The second machine needs a key of its own; the failure below then comes from a key that does
    // not fit and not from one that is missing.
    TDPAPI::EncryptString(u"makes the other key"_s);
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, u"key"_s), "");
    EXPECT_EQ(Citeste(Fisier), deAici);
    // The failure returns an empty text, so the single entry in the log is what tells it from an
    // empty password.
    EXPECT_EQ(Log().count("Local.psw"), 1);

    // The first has the old form but another key, the second an odd number of bytes, which cannot
    // be UTF-16. Neither may be rewritten, or the content would be lost for the right key.
    for (const QByteArray& strain : {XORTextUTF16Cheie(u"Password"_s, u"right key"_s), QByteArray("odd")}) {
        Scrie(strain);
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, u"wrong key"_s), "");
        EXPECT_EQ(Citeste(Fisier), strain);
    }
    EXPECT_FALSE(Log().contains("wrong key"));

    Scrie({});
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, u"key"_s), "");
    QFile::remove(Fisier);
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, u"key"_s), "");
    // Asking for a password may not create the file.
    EXPECT_FALSE(QFile::exists(Fisier));
}

TEST_F(DPAPI, TextsAndTheirErrors) {
    EXPECT_EQ(TDPAPI::DecryptString(TDPAPI::EncryptString(u"ș😀"_s)), "ș😀");
    EXPECT_EQ(TDPAPI::EncryptString(u""_s), QByteArray());
    EXPECT_EQ(TDPAPI::DecryptString({}), "");
    EXPECT_THROW(TDPAPI::DecryptString("KSP1 nonsense"), Exception);

    // Without a place for the key nothing is written, least of all the clear text.
    QFile inCale(Folder.filePath(u"blocked"_s));
    // A file now stands where the folder for the key would have to be, so no key can be stored
    // there.
    ASSERT_TRUE(inCale.open(QIODevice::WriteOnly));
    Masina("blocked");
    EXPECT_THROW(TDPAPI::EncryptStringToFile(u"secret"_s, Fisier), Exception);
    EXPECT_FALSE(QFile::exists(Fisier));
}
