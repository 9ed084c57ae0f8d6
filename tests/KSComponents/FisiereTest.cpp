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

class Fisiere : public testing::Test {
protected:
    QTemporaryDir Folder;
    QString Cale(const QString& nume) { return Folder.path() + "/" + nume; }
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
    Scrie("a.cds", mare);
    Scrie("b.cds", "old");
    const QDateTime ieri = QDateTime::currentDateTime().addDays(-1);
    {
        QFile sursa(Cale("a.cds"));
        ASSERT_TRUE(sursa.open(QIODevice::ReadWrite) && sursa.setFileTime(ieri, QFileDevice::FileModificationTime));
    }
    EXPECT_FALSE(CopiazaFisier(Cale("missing"), Cale("b.cds")));
    EXPECT_FALSE(CopiazaFisier(Folder.path(), Cale("b.cds")));
    EXPECT_EQ(Citeste("b.cds"), "old");
    EXPECT_TRUE(CopiazaFisier(Cale("A.CDS"), Folder.path() + "\\B.cds"));
    EXPECT_EQ(Citeste("b.cds"), mare.toStdString());
    EXPECT_EQ(QFileInfo(Cale("b.cds")).lastModified(), ieri);
    EXPECT_FALSE(CopiazaFisier(Cale("a.cds"), Cale("missing/b.cds")));
    EXPECT_EQ(QDir(Folder.path()).entryList(QDir::Files).size(), 2); // no half file left behind
}

TEST_F(Fisiere, StergeFolderStaysInsideTheFolder) {
    QDir(Folder.path()).mkpath("outside");
    QDir(Folder.path()).mkpath("session/a/b");
    Scrie("outside/kept.txt");
    Scrie("session/1.txt");
    Scrie("session/a/b/2.txt");
    QFile::setPermissions(Cale("session/1.txt"), QFileDevice::ReadOwner);
    ASSERT_TRUE(QFile::link(Cale("outside"), Cale("session/a/link")));
    ASSERT_TRUE(QFile::link(Cale("nowhere"), Cale("session/broken")));
#ifndef Q_OS_WIN
    Scrie("session/a/..\\..\\outside\\kept.txt"); // a file name here, a path elsewhere
#endif
    StergeFolder(Cale("session") + "\\", false);
    EXPECT_TRUE(QDir(Cale("session")).isEmpty());
    EXPECT_EQ(Citeste("outside/kept.txt"), "x");
    Scrie("session/3.txt");
    StergeFolder(Cale("SESSION/"), true);
    EXPECT_FALSE(QFileInfo::exists(Cale("session")));
    StergeFolder(Cale("session"), true); // gone already

    ASSERT_TRUE(QFile::link(Cale("outside"), Cale("link")));
    StergeFolder(Cale("link"), true);
    EXPECT_FALSE(QFileInfo(Cale("link")).isSymLink());
    EXPECT_EQ(Citeste("outside/kept.txt"), "x");
}

TEST_F(Fisiere, StergeFisierTellsWhatStays) {
    Scrie("a.txt");
    StergeFisier(Cale("A.TXT"));
    StergeFisier(Cale("a.txt")); // a missing file is no error
    EXPECT_EQ(Citeste("a.txt"), "(none)");
    QDir(Folder.path()).mkpath("a.txt");
    try {
        StergeFisier(Cale("a.txt"));
        ADD_FAILURE();
    } catch (const Exception& e) {
        EXPECT_TRUE(
            QRegularExpression("^File 'a.txt' can not be deleted.\r\nError code \\d+$").match(e.Message()).hasMatch())
            << e.what();
    }
}

TEST_F(Fisiere, TextsAreWrittenAsANSI) {
    ScrieTextInFisier("ușă\r\n", Cale("t.txt"));
    ScrieTextInFisier("2", Cale("T.txt"), true);
    EXPECT_EQ(Citeste("t.txt"), "u\xBA\xE3\r\n2");
    ScrieTextInFisier("3", Cale("t.txt"), true, 6); // not larger than the limit
    EXPECT_EQ(Citeste("t.txt"), "u\xBA\xE3\r\n23");
    ScrieTextInFisier("4", Cale("t.txt"), true, 6);
    EXPECT_EQ(Citeste("t.txt"), "4");
    ScrieTextInFisier("5", Cale("t.txt"));
    EXPECT_EQ(Citeste("t.txt"), "5");

    AdaugaLinieInFisierLog("first", Cale("x.log"));
    AdaugaLinieInFisierLog("second", Cale("x.log"), false);
    EXPECT_TRUE(QRegularExpression("^\\d{4}-\\d\\d-\\d\\d \\d\\d:\\d\\d:\\d\\d\\.\\d{3} first\r\n[^\r\n]* second\r\n$")
                    .match(QString::fromStdString(Citeste("x.log")))
                    .hasMatch())
        << Citeste("x.log");
}

// A file that another program holds for a moment is waited for.
TEST_F(Fisiere, OpeningIsTriedAgain) {
    QDir(Folder.path()).mkpath("text.txt"); // a folder in the way stands for the lock
    QDir(Folder.path()).mkpath("set.ini");
    std::thread altul([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(700));
        QDir(Folder.path()).rmdir("text.txt");
        QDir(Folder.path()).rmdir("set.ini");
        Scrie("set.ini", "[S]\r\nk=v\r\n");
    });
    std::thread ini([this] { EXPECT_EQ(DeschideIniCuReincercare(Cale("set.ini"))->ReadString("S", "k", ""), "v"); });
    EXPECT_NO_THROW(ScrieTextInFisier("x", Cale("text.txt")));
    altul.join();
    ini.join();
    EXPECT_EQ(Citeste("text.txt"), "x");
}
