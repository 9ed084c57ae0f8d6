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
    EXPECT_EQ(XORTextUTF16InHex("Aș", "key"), "6B247B72");
    EXPECT_EQ(TextUTF16DinHexXOR("6B247B72", "key"), "Aș");
    EXPECT_EQ(XORTextUTF16InHex("A", "ș"), XORTextUTF16InHex("A", "?"));
    EXPECT_EQ(XORTextUTF16InHex("A", ""), "0041");
    EXPECT_EQ(TextUTF16DinXOR({}, "key"), "");

    EXPECT_EQ(CripteazaTextBase64("sk-abc", "pass"), "bvezaq6D");
    const QString lung = "ZeTmc7SY/UGNzrF1gi7rby79UAJWEqZNWcQBbL3lfe8f88D7Dzqe2w==";
    EXPECT_EQ(CripteazaTextBase64(QString(40, 'x'), "pass"), lung);
    EXPECT_EQ(DecripteazaTextBase64(lung, "pass"), QString(40, 'x'));
    EXPECT_THROW(DecripteazaTextBase64(lung, "other"), EConvertError);
    EXPECT_THROW(DecripteazaTextBase64("not base64!", "pass"), EConvertError);
}

TEST(TexteCifrate, Hex) {
    EXPECT_EQ(BytesInHex(QByteArray("\x0A\xFF\x00", 3)), "0AFF00");
    EXPECT_EQ(HexInBytes("0aFF"), QByteArray("\x0A\xFF"));
    EXPECT_EQ(HexInBytes("0AxxFF"), QByteArray("\x0A\0\0", 3));
    EXPECT_EQ(HexInBytes("0A1"), QByteArray("\x0A"));
    EXPECT_EQ(HexInBytes("șș"), QByteArray("\0", 1));
}

TEST(TexteCifrate, PasswordsInTheirOneWayForm) {
    const QString stocat = ParolaInHash("Parolă 1");
    EXPECT_EQ(stocat.size(), 49);
    EXPECT_NE(stocat, ParolaInHash("Parolă 1"));
    const struct {
        QString Parola;
        QString Stocat;
        bool Corect;
    } cazuri[] = {
        {"Parolă 1", stocat, true},
        {"parolă 1", stocat, false},
        {"", stocat, false},
        {"Parolă 1", stocat.left(48), false},
        {stocat, stocat, false}, // what is stored opens nothing
        {"old", "old", true},
        {"old", "Old", false},
        {"old", "old ", false},
        {"", "", true},
        {"x", "", false},
        // Stored by an earlier release: the costs of this form stay as they are.
        {"Parolă 1", "$1$0D3h+uT2yQhK8cI1KLAHPFYW6YBbn9T+Uvbrwcj4/Ig6dA", true},
    };
    for (const auto& caz : cazuri)
        EXPECT_EQ(ParolaEste(caz.Parola, caz.Stocat), caz.Corect) << caz.Parola.toStdString();
    EXPECT_EQ(ParolaInHash(""), "");
}

class DPAPI : public testing::Test {
protected:
    QTemporaryDir Folder;
    QString Fisier = Folder.filePath("Local.psw");

    void SetUp() override {
        Masina("machine");
        QDir(Folder.path()).mkpath("log");
        TNVLog::SetLogProgram(std::make_unique<TNVLog>(Folder.filePath("log"), "x"));
    }
    void TearDown() override {
        TNVLog::SetLogProgram(nullptr);
        qunsetenv("NVTALVIK_MACHINE_SETTINGS");
    }
    void Masina(const char* nume) { qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.filePath(nume))); }
    void Scrie(const QByteArray& continut) {
        QFile f(Fisier);
        ASSERT_TRUE(f.open(QIODevice::WriteOnly));
        f.write(continut);
    }
    QByteArray Citeste(const QString& nume) {
        QFile f(nume);
        return f.open(QIODevice::ReadOnly) ? f.readAll() : QByteArray();
    }
    QByteArray Log() {
        QByteArray tot;
        for (const QFileInfo& f : QDir(Folder.filePath("log")).entryInfoList(QDir::Files)) tot += Citeste(f.filePath());
        return tot;
    }
};

TEST_F(DPAPI, OldPasswordFilesAreReadAndRewritten) {
    const QByteArray vechi = XORTextUTF16Cheie("Parolă€", "0123456789");
    QByteArray schimbat = XORTextUTF16Cheie("Parolă€", ""); // low byte first
    for (int i = 0; i < schimbat.size(); i += 2) std::swap(schimbat[i], schimbat[i + 1]);
    const char* cheie = "0123456789";
    for (int i = 0; i < schimbat.size(); ++i) schimbat[i] = char(schimbat[i] ^ cheie[i % 10]);

    for (const QByteArray& continut : {vechi, schimbat}) {
        Scrie(continut);
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, cheie), "Parolă€");
        EXPECT_TRUE(Citeste(Fisier).startsWith("KSP1"));
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, "no longer asked"), "Parolă€");
    }
    EXPECT_EQ(Log(), "");
}

TEST_F(DPAPI, AFileOfNeitherFormStaysAsItIs) {
    TDPAPI::EncryptStringToFile("secret", Fisier);
    const QByteArray deAici = Citeste(Fisier);
    Masina("another");
    TDPAPI::EncryptString("makes the other key");
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, "key"), "");
    EXPECT_EQ(Citeste(Fisier), deAici);
    EXPECT_EQ(Log().count("Local.psw"), 1);

    for (const QByteArray& strain : {XORTextUTF16Cheie("Password", "right key"), QByteArray("odd")}) {
        Scrie(strain);
        EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, "wrong key"), "");
        EXPECT_EQ(Citeste(Fisier), strain);
    }
    EXPECT_FALSE(Log().contains("wrong key"));

    Scrie({});
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, "key"), "");
    QFile::remove(Fisier);
    EXPECT_EQ(TDPAPI::DecryptStringFromFileCompat(Fisier, "key"), "");
    EXPECT_FALSE(QFile::exists(Fisier));
}

TEST_F(DPAPI, TextsAndTheirErrors) {
    EXPECT_EQ(TDPAPI::DecryptString(TDPAPI::EncryptString("ș😀")), "ș😀");
    EXPECT_EQ(TDPAPI::EncryptString(""), QByteArray());
    EXPECT_EQ(TDPAPI::DecryptString({}), "");
    EXPECT_THROW(TDPAPI::DecryptString("KSP1 nonsense"), Exception);

    // Without a place for the key nothing is written, least of all the clear text.
    QFile inCale(Folder.filePath("blocked"));
    ASSERT_TRUE(inCale.open(QIODevice::WriteOnly));
    Masina("blocked");
    EXPECT_THROW(TDPAPI::EncryptStringToFile("secret", Fisier), Exception);
    EXPECT_FALSE(QFile::exists(Fisier));
}
