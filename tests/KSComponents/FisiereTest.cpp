// Copying, deleting and finding files and folders.
#include "KSComponents/files/Fisiere.h"

#include "platform/base/Exception.h"
#include "platform/settings/MemIniFile.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

// Files and folders are copied, deleted, written and opened inside a temporary folder that each
// test gets afresh and that is removed with the fixture. Cale turns a name into a full path, Scrie
// prepares a file and Citeste gives its bytes, or "(none)" if it cannot be opened, so a missing
// file can be compared like a text. Many calls deliberately use another case or a backslash,
// because the functions must still find the existing file.
class Fisiere : public testing::Test {
protected:
    QTemporaryDir Folder;
    QString Cale(const QString& nume) { return Folder.path() + u"/"_s + nume; }
    void Scrie(const QString& nume, const QByteArray& continut = "x") {
        QFile fisier(Cale(nume));
        ASSERT_TRUE(fisier.open(QIODevice::WriteOnly)) << nume.toStdString();
        fisier.write(continut);
    }
    std::string Citeste(const QString& nume) {
        QFile fisier(Cale(nume));
        return fisier.open(QIODevice::ReadOnly) ? fisier.readAll().toStdString() : "(none)";
    }
};

TEST_F(Fisiere, CopiazaFisierReplacesTheTargetOnlyByAWholeOne) {
    const QByteArray mare(3'000'000, 'm');
    Scrie(u"a.cds"_s, mare);
    Scrie(u"b.cds"_s, "old");
    // An older time shows that the copy takes over the time of its source; a time of today could
    // come from the copying itself.
    const QDateTime ieri = QDateTime::currentDateTime().addDays(-1);
    {
        // The file has to be open for its time to be set, and the block closes it before the
        // copying starts.
        QFile sursa(Cale(u"a.cds"_s));
        ASSERT_TRUE(sursa.open(QIODevice::ReadWrite) && sursa.setFileTime(ieri, QFileDevice::FileModificationTime));
    }
    EXPECT_FALSE(CopiazaFisier(Cale(u"missing"_s), Cale(u"b.cds"_s)));
    EXPECT_FALSE(CopiazaFisier(Folder.path(), Cale(u"b.cds"_s)));
    // Neither a missing source nor a folder as source may touch the target.
    EXPECT_EQ(Citeste(u"b.cds"_s), "old");
    EXPECT_TRUE(CopiazaFisier(Cale(u"A.CDS"_s), Folder.path() + u"\\B.cds"_s));
    EXPECT_EQ(Citeste(u"b.cds"_s), mare.toStdString());
    EXPECT_EQ(QFileInfo(Cale(u"b.cds"_s)).lastModified(), ieri);
    EXPECT_FALSE(CopiazaFisier(Cale(u"a.cds"_s), Cale(u"missing/b.cds"_s)));
    // Two files also prove that "B.cds" replaced b.cds and did not become a third one beside it.
    EXPECT_EQ(QDir(Folder.path()).entryList(QDir::Files).size(), 2); // no half file left behind
}

TEST_F(Fisiere, StergeFolderStaysInsideTheFolder) {
    QDir(Folder.path()).mkpath(u"outside"_s);
    QDir(Folder.path()).mkpath(u"session/a/b"_s);
    Scrie(u"outside/kept.txt"_s);
    Scrie(u"session/1.txt"_s);
    Scrie(u"session/a/b/2.txt"_s);
    QFile::setPermissions(Cale(u"session/1.txt"_s), QFileDevice::ReadOwner);
    // The link points out of the folder to be emptied: it has to be removed itself, without
    // deleting what it leads to.
    ASSERT_TRUE(QFile::link(Cale(u"outside"_s), Cale(u"session/a/link"_s)));
    ASSERT_TRUE(QFile::link(Cale(u"nowhere"_s), Cale(u"session/broken"_s)));
    // Were its backslashes read as separators, this name would lead from session/a up to
    // outside/kept.txt and delete that file.
    Scrie(u"session/a/..\\..\\outside\\kept.txt"_s); // a file name here, a path elsewhere
    // With false the folder stays and is just emptied; with true it goes as well.
    StergeFolder(Cale(u"session"_s) + u"\\"_s, false);
    EXPECT_TRUE(QDir(Cale(u"session"_s)).isEmpty());
    EXPECT_EQ(Citeste(u"outside/kept.txt"_s), "x");
    Scrie(u"session/3.txt"_s);
    StergeFolder(Cale(u"SESSION/"_s), true);
    EXPECT_FALSE(QFileInfo::exists(Cale(u"session"_s)));
    StergeFolder(Cale(u"session"_s), true); // gone already

    ASSERT_TRUE(QFile::link(Cale(u"outside"_s), Cale(u"link"_s)));
    StergeFolder(Cale(u"link"_s), true);
    // The link itself is asked about, since exists() would follow it to its target.
    EXPECT_FALSE(QFileInfo(Cale(u"link"_s)).isSymLink());
    EXPECT_EQ(Citeste(u"outside/kept.txt"_s), "x");
}

TEST_F(Fisiere, StergeFisierTellsWhatStays) {
    Scrie(u"a.txt"_s);
    StergeFisier(Cale(u"A.TXT"_s));
    StergeFisier(Cale(u"a.txt"_s)); // a missing file is no error
    EXPECT_EQ(Citeste(u"a.txt"_s), "(none)");
    // A folder under that name makes the deletion fail, which brings up the error text.
    QDir(Folder.path()).mkpath(u"a.txt"_s);
    try {
        StergeFisier(Cale(u"a.txt"_s));
        ADD_FAILURE();
    } catch (const Exception& e) {
        // The message names the file without its folder; the error code may differ between
        // systems, so any digits will do.
        EXPECT_TRUE(QRegularExpression(u"^File 'a.txt' can not be deleted.\r\nError code \\d+$"_s)
                        .match(e.Message())
                        .hasMatch())
            << e.what();
    }
}

TEST_F(Fisiere, TextsAreWrittenAsANSI) {
    ScrieTextInFisier(u"ușă\r\n"_s, Cale(u"t.txt"_s));
    ScrieTextInFisier(u"2"_s, Cale(u"T.txt"_s), true);
    // Each letter takes one byte, which makes six bytes with the line end and the 2. This size
    // matters for the limit below.
    EXPECT_EQ(Citeste(u"t.txt"_s), "u\xBA\xE3\r\n2");
    ScrieTextInFisier(u"3"_s, Cale(u"t.txt"_s), true, 6); // not larger than the limit
    EXPECT_EQ(Citeste(u"t.txt"_s), "u\xBA\xE3\r\n23");
    // The file now has seven bytes, more than the limit of 6, so it is started anew although
    // appending was asked for.
    ScrieTextInFisier(u"4"_s, Cale(u"t.txt"_s), true, 6);
    EXPECT_EQ(Citeste(u"t.txt"_s), "4");
    ScrieTextInFisier(u"5"_s, Cale(u"t.txt"_s));
    EXPECT_EQ(Citeste(u"t.txt"_s), "5");

    AdaugaLinieInFisierLog(u"first"_s, Cale(u"x.log"_s));
    AdaugaLinieInFisierLog(u"second"_s, Cale(u"x.log"_s), false);
    // The first line must carry date and time down to milliseconds. What precedes "second" is left
    // open, apart from line breaks.
    EXPECT_TRUE(
        QRegularExpression(u"^\\d{4}-\\d\\d-\\d\\d \\d\\d:\\d\\d:\\d\\d\\.\\d{3} first\r\n[^\r\n]* second\r\n$"_s)
            .match(QString::fromStdString(Citeste(u"x.log"_s)))
            .hasMatch())
        << Citeste(u"x.log"_s);
}

// A file that another program holds for a moment is waited for.
TEST_F(Fisiere, OpeningIsTriedAgain) {
    QDir(Folder.path()).mkpath(u"text.txt"_s); // a folder in the way stands for the lock
    QDir(Folder.path()).mkpath(u"set.ini"_s);
    // Both obstacles go after 700 ms, so the two calls below must go on trying at least that long.
    std::thread altul([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(700));
        QDir(Folder.path()).rmdir(u"text.txt"_s);
        QDir(Folder.path()).rmdir(u"set.ini"_s);
        Scrie(u"set.ini"_s, "[S]\r\nk=v\r\n");
    });
    // A thread of its own lets both waits run against the same delay.
    std::thread ini(
        [this] { EXPECT_EQ(DeschideIniCuReincercare(Cale(u"set.ini"_s))->ReadString(u"S"_s, u"k"_s, u""_s), "v"); });
    // An exception leaving the test here would destroy threads that are not joined and end the
    // process, so it is caught and reported.
    EXPECT_NO_THROW(ScrieTextInFisier(u"x"_s, Cale(u"text.txt"_s)));
    altul.join();
    ini.join();
    EXPECT_EQ(Citeste(u"text.txt"_s), "x");
}
