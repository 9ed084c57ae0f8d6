#include "platform/settings/MemIniFile.h"

#include "platform/base/Exception.h"

#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <gtest/gtest.h>

class MemIniFile : public testing::Test {
protected:
    QTemporaryDir Folder;
    QString Cale = Folder.filePath("Local.INI");

    void Scrie(const QByteArray& continut) {
        QFile fisier(Cale);
        ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
        fisier.write(continut);
    }
    std::string Citeste() {
        QFile fisier(Cale);
        return fisier.open(QIODevice::ReadOnly) ? fisier.readAll().toStdString() : "";
    }
};

TEST_F(MemIniFile, ChangesLeaveEverythingElseInItsPlace) {
    Scrie(
        "outside=1\r\n; first\r\n[General]\r\n Nume = a=b \r\nnume=second\r\njunk\r\n;Off=1\r\n\r\n[Alta]\nN=12\nB=2\n"
        "[general]\r\nTarziu=x");
    TMemIniFile ini(Folder.filePath("local.ini"));
    EXPECT_EQ(ini.ReadString("GENERAL", "NUME", "?"), "a=b");
    EXPECT_EQ(ini.ReadString("General", "Tarziu", "?"), "x"); // the section goes on further down
    EXPECT_EQ(ini.ReadString("General", "Off", "?"), "?");
    EXPECT_EQ(ini.ReadString("", "outside", "?"), "?");
    EXPECT_EQ(ini.ReadInteger("Alta", "N", 5), 12);
    EXPECT_EQ(ini.ReadInteger("General", "Nume", 5), 5);
    EXPECT_TRUE(ini.ReadBool("Alta", "B", false));
    EXPECT_TRUE(ini.ReadBool("General", "Nume", true));
    EXPECT_EQ(ini.ReadSections(), QStringList({"General", "Alta"}));
    EXPECT_EQ(ini.ReadSection("General"), QStringList({"Nume", "Tarziu"}));

    ini.WriteString("general", "nume", "c=d");
    ini.WriteInteger("General", "Nou", -3);
    ini.WriteBool("A treia", "Da", true);
    ini.UpdateFile();
    EXPECT_EQ(Citeste(),
              "outside=1\r\n; first\r\n[General]\r\nNume=c=d\r\nnume=second\r\njunk\r\n;Off=1\r\nNou=-3\r\n\r\n"
              "[Alta]\r\nN=12\r\nB=2\r\n[general]\r\nTarziu=x\r\n\r\n[A treia]\r\nDa=1\r\n");

    ini.DeleteKey("General", "NUME"); // the second one must not come to light
    ini.EraseSection("ALTA");
    ini.UpdateFile();
    TMemIniFile din_nou(Cale);
    EXPECT_FALSE(din_nou.ValueExists("General", "Nume"));
    EXPECT_EQ(din_nou.ReadInteger("General", "Nou", 0), -3);
    EXPECT_EQ(din_nou.ReadSections(), QStringList({"General", "A treia"}));
}

TEST_F(MemIniFile, ValuesComeBackAsTheyWere) {
    const QStringList valori = {"", "a=b;c", "if x then\r\n  y\r\n", "[x]", "\nlast\r", "ș and 😀", "no-break\u00A0"};
    TMemIniFile ini(Cale);
    for (int i = 0; i < valori.size(); ++i) ini.WriteString("S\r\n[T]", "v" + QString::number(i), valori[i]);
    ini.UpdateFile();
    TMemIniFile citit(Cale);
    for (int i = 0; i < valori.size(); ++i)
        EXPECT_EQ(citit.ReadString("S\r\n[T]", "v" + QString::number(i), "?"), valori[i]);
    EXPECT_EQ(citit.ReadSections().size(), 1);
    ini.WriteString(" Date X ", " key ", "v"); // names from data may carry blanks
    EXPECT_EQ(ini.ReadString(" Date X ", " key ", "?"), "v");

    for (const char* cheie : {"", " ", "a=b", ";a", "[a"})
        EXPECT_THROW(ini.WriteString("S", cheie, "x"), Exception) << cheie;
}

TEST_F(MemIniFile, KeepsTheEncodingItHad) {
    const QString text = "[S]\r\nk=ş\r\n";
    const QByteArray utf16le = "\xFF\xFE" + QByteArray(QStringEncoder(QStringConverter::Utf16LE).encode(text));
    const QByteArray utf16be = "\xFE\xFF" + QByteArray(QStringEncoder(QStringConverter::Utf16BE).encode(text));
    for (const QByteArray& continut :
         {QByteArray("[S]\r\nk=\xBA\r\n"), "\xEF\xBB\xBF" + text.toUtf8(), utf16le, utf16be}) {
        Scrie(continut);
        TMemIniFile ini(Cale);
        EXPECT_EQ(ini.ReadString("S", "k", ""), "ş");
        ini.WriteString("S", "k", "x");
        ini.UpdateFile();
        EXPECT_NE(Citeste(), continut.toStdString());
        ini.WriteString("S", "k", "ş");
        ini.UpdateFile();
        EXPECT_EQ(Citeste(), continut.toStdString());
    }

    // What ANSI cannot hold turns the file into UTF-8, for good.
    Scrie("[S]\r\nk=\xBA\r\n");
    TMemIniFile ini(Cale);
    ini.WriteString("S", "m", "日");
    ini.UpdateFile();
    EXPECT_EQ(Citeste(), "\xEF\xBB\xBF[S]\r\nk=ş\r\nm=日\r\n");
}

TEST_F(MemIniFile, AFailureIsToldAndLeavesTheFile) {
    EXPECT_THROW(TMemIniFile{Folder.path()}, Exception); // a folder

    TMemIniFile ini(Folder.filePath("missing/x.ini"));
    ini.UpdateFile(); // nothing changed, nothing written
    ini.WriteString("S", "k", "v");
    EXPECT_THROW(ini.UpdateFile(), Exception);

    QFile mare(Cale);
    ASSERT_TRUE(mare.open(QIODevice::WriteOnly) && mare.resize(100 << 20));
    try {
        TMemIniFile citit(Cale);
        ADD_FAILURE();
    } catch (const Exception& e) {
        EXPECT_TRUE(e.Message().contains("Local.INI")) << e.what();
    }
}
