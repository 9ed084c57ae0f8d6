// INI files: read, changed, written back.
#include "platform/settings/MemIniFile.h"

#include "platform/base/Exception.h"

#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// Each test works in a temporary folder of its own. Scrie and Citeste handle the raw bytes of the
// file, going around the class under test, so that line ends, byte order marks and encodings can
// be compared exactly.
class MemIniFile : public testing::Test {
protected:
    // Has to stay above Cale, whose initializer already uses the folder.
    QTemporaryDir Folder;
    QString Cale = Folder.filePath(u"Local.INI"_s);

    // The file is closed when the function returns, so the bytes are on disk before an ini object
    // reads them. A failed ASSERT leaves only this helper, not the test that called it.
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
    // Opened as local.ini though the file is called Local.INI: the existing file has to be found
    // whatever the letter case, and UpdateFile has to write to that one, as Citeste reads Cale.
    TMemIniFile ini(Folder.filePath(u"local.ini"_s));
    // The first of two equal keys counts, blanks around name and value are dropped, and only the
    // first equals sign separates: " Nume = a=b " gives "a=b".
    EXPECT_EQ(ini.ReadString(u"GENERAL"_s, u"NUME"_s, u"?"_s), "a=b");
    EXPECT_EQ(ini.ReadString(u"General"_s, u"Tarziu"_s, u"?"_s), "x"); // the section goes on further down
    EXPECT_EQ(ini.ReadString(u"General"_s, u"Off"_s, u"?"_s), "?");
    EXPECT_EQ(ini.ReadString(u""_s, u"outside"_s, u"?"_s), "?");
    EXPECT_EQ(ini.ReadInteger(u"Alta"_s, u"N"_s, 5), 12);
    // A value that is no number gives the default, and so does one that is no truth value two
    // lines below; 2 counts as true.
    EXPECT_EQ(ini.ReadInteger(u"General"_s, u"Nume"_s, 5), 5);
    EXPECT_TRUE(ini.ReadBool(u"Alta"_s, u"B"_s, false));
    EXPECT_TRUE(ini.ReadBool(u"General"_s, u"Nume"_s, true));
    EXPECT_EQ(ini.ReadSections(), QStringList({u"General"_s, u"Alta"_s}));
    EXPECT_EQ(ini.ReadSection(u"General"_s), QStringList({u"Nume"_s, u"Tarziu"_s}));

    ini.WriteString(u"general"_s, u"nume"_s, u"c=d"_s);
    ini.WriteInteger(u"General"_s, u"Nou"_s, -3);
    ini.WriteBool(u"A treia"_s, u"Da"_s, true);
    ini.UpdateFile();
    // A changed key keeps its line and its spelling but loses the blanks. A new key goes behind
    // the last filled line of the first [General], before the blank line, and a new section goes
    // to the end. Bare line feeds become CR LF throughout.
    EXPECT_EQ(Citeste(),
              "outside=1\r\n; first\r\n[General]\r\nNume=c=d\r\nnume=second\r\njunk\r\n;Off=1\r\nNou=-3\r\n\r\n"
              "[Alta]\r\nN=12\r\nB=2\r\n[general]\r\nTarziu=x\r\n\r\n[A treia]\r\nDa=1\r\n");

    ini.DeleteKey(u"General"_s, u"NUME"_s); // the second one must not come to light
    ini.EraseSection(u"ALTA"_s);
    ini.UpdateFile();
    TMemIniFile din_nou(Cale);
    EXPECT_FALSE(din_nou.ValueExists(u"General"_s, u"Nume"_s));
    EXPECT_EQ(din_nou.ReadInteger(u"General"_s, u"Nou"_s, 0), -3);
    EXPECT_EQ(din_nou.ReadSections(), QStringList({u"General"_s, u"A treia"_s}));
}

TEST_F(MemIniFile, ValuesComeBackAsTheyWere) {
    const QStringList valori = {u""_s,         u"a=b;c"_s,   u"if x then\r\n  y\r\n"_s, u"[x]"_s,
                                u"\nlast\r"_s, u"ș and 😀"_s, u"no-break\u00A0"_s};
    TMemIniFile ini(Cale);
    // The section name holds a line break and a bracket. Written as it stands it would open a
    // second section, which the count of 1 below rules out.
    for (int i = 0; i < valori.size(); ++i) ini.WriteString(u"S\r\n[T]"_s, u"v"_s + QString::number(i), valori[i]);
    ini.UpdateFile();
    TMemIniFile citit(Cale);
    for (int i = 0; i < valori.size(); ++i)
        EXPECT_EQ(citit.ReadString(u"S\r\n[T]"_s, u"v"_s + QString::number(i), u"?"_s), valori[i]);
    EXPECT_EQ(citit.ReadSections().size(), 1);
    ini.WriteString(u" Date X "_s, u" key "_s, u"v"_s); // names from data may carry blanks
    EXPECT_EQ(ini.ReadString(u" Date X "_s, u" key "_s, u"?"_s), "v");

    // Names that would read back as something else, a comment or a section for instance, are
    // refused by WriteString itself, before the file is touched.
    for (const char* cheie : {"", " ", "a=b", ";a", "[a"})
        EXPECT_THROW(ini.WriteString(u"S"_s, cheie, u"x"_s), Exception) << cheie;
}

TEST_F(MemIniFile, KeepsTheEncodingItHad) {
    const QString text = u"[S]\r\nk=ş\r\n"_s;
    const QByteArray utf16le = "\xFF\xFE" + QByteArray(QStringEncoder(QStringConverter::Utf16LE).encode(text));
    const QByteArray utf16be = "\xFE\xFF" + QByteArray(QStringEncoder(QStringConverter::Utf16BE).encode(text));
    // The first content has no byte order mark and is read as ANSI, where the byte BA is ş; the
    // other three are recognised by their marks.
    for (const QByteArray& continut :
         {QByteArray("[S]\r\nk=\xBA\r\n"), "\xEF\xBB\xBF" + text.toUtf8(), utf16le, utf16be}) {
        Scrie(continut);
        TMemIniFile ini(Cale);
        EXPECT_EQ(ini.ReadString(u"S"_s, u"k"_s, u""_s), "ş");
        ini.WriteString(u"S"_s, u"k"_s, u"x"_s);
        ini.UpdateFile();
        // Shows that the first save reached the disk; otherwise the comparison below would hold
        // even if nothing had been written.
        EXPECT_NE(Citeste(), continut.toStdString());
        ini.WriteString(u"S"_s, u"k"_s, u"ş"_s);
        ini.UpdateFile();
        EXPECT_EQ(Citeste(), continut.toStdString());
    }

    // What ANSI cannot hold turns the file into UTF-8, for good.
    Scrie("[S]\r\nk=\xBA\r\n");
    TMemIniFile ini(Cale);
    ini.WriteString(u"S"_s, u"m"_s, u"日"_s);
    ini.UpdateFile();
    // The old ş was one byte and is now two: the whole file is converted, not just the new line.
    EXPECT_EQ(Citeste(), "\xEF\xBB\xBF[S]\r\nk=ş\r\nm=日\r\n");
}

TEST_F(MemIniFile, AFailureIsToldAndLeavesTheFile) {
    EXPECT_THROW(TMemIniFile{Folder.path()}, Exception); // a folder

    // A missing file is no error when opened. Only the write fails, because its folder does not
    // exist either.
    TMemIniFile ini(Folder.filePath(u"missing/x.ini"_s));
    ini.UpdateFile(); // nothing changed, nothing written
    ini.WriteString(u"S"_s, u"k"_s, u"v"_s);
    EXPECT_THROW(ini.UpdateFile(), Exception);

    QFile mare(Cale);
    // Resized to 100 MiB without writing any content. The constructor has to refuse such a file
    // and name it in the message.
    ASSERT_TRUE(mare.open(QIODevice::WriteOnly) && mare.resize(100 << 20));
    try {
        TMemIniFile citit(Cale);
        ADD_FAILURE();
    } catch (const Exception& e) {
        EXPECT_TRUE(e.Message().contains(u"Local.INI"_s)) << e.what();
    }
}
