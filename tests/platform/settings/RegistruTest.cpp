// The settings store.
#include "platform/settings/Registru.h"

#include "platform/base/Exception.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

// Both roots of the store are sent to folders inside a temporary one through environment
// variables. The folders are not created here, so a first write has to make what it needs.
class Registru : public testing::Test {
protected:
    QTemporaryDir Folder;
    void SetUp() override {
        qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.filePath(u"machine"_s)));
        qputenv("NVTALVIK_USER_SETTINGS", QFile::encodeName(Folder.filePath(u"user"_s)));
    }
    void TearDown() override {
        qunsetenv("NVTALVIK_MACHINE_SETTINGS");
        qunsetenv("NVTALVIK_USER_SETTINGS");
    }
};

TEST_F(Registru, KeysHoldValuesWhateverTheirLetterCase) {
    // Opened before anything is stored, so it must notice what the second object writes later
    // under a differently spelled path.
    TRegistru cheie(rdMasina, u"\\SOFTWARE\\Corvano\\NVTalvik"_s);
    EXPECT_EQ(cheie.ReadString(u"HostName"_s, u"localhost"_s), "localhost");
    TRegistru acelasi(rdMasina, u"\\Software\\Corvano\\nvtalvik"_s);
    acelasi.WriteString(u"HostName"_s, u"db ș"_s);
    acelasi.WriteInteger(u"PortNum"_s, 3306);
    acelasi.WriteBool(u"Activ"_s, true);
    EXPECT_EQ(cheie.ReadString(u"hostname"_s, u""_s), "db ș"); // seen at once by who had it open
    EXPECT_EQ(cheie.ReadInteger(u"PortNum"_s, 0), 3306);
    EXPECT_TRUE(cheie.ReadBool(u"Activ"_s, false));
    // Names come back in the order they were written and in the spelling of the writer, although
    // lookups ignore letter case.
    EXPECT_EQ(cheie.ReadSection(), QStringList({u"HostName"_s, u"PortNum"_s, u"Activ"_s}));
    cheie.DeleteKey(u"PortNum"_s);
    EXPECT_FALSE(acelasi.ValueExists(u"PortNum"_s));

    // Another key and the other root are other places.
    EXPECT_FALSE(TRegistru(rdMasina, u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s).ValueExists(u"HostName"_s));
    EXPECT_FALSE(TRegistru(rdUtilizator, u"\\Software\\Corvano\\NVTalvik"_s).ValueExists(u"HostName"_s));
}

TEST_F(Registru, WritersAtTheSameTimeLoseNothing) {
    std::vector<std::thread> fire;
    for (int f = 0; f < 4; ++f)
        fire.emplace_back([f] {
            TRegistru cheie(rdUtilizator, u"\\Software\\Test"_s);
            // Four threads with ten names each make 40 different values in one key. A writer that
            // saved an older reading of the file would wipe out the values of another.
            for (int i = 0; i < 10; ++i) cheie.WriteInteger(u"v%1_%2"_s.arg(f).arg(i), i);
        });
    for (std::thread& fir : fire) fir.join();
    EXPECT_EQ(TRegistru(rdUtilizator, u"\\Software\\Test"_s).ReadSection().size(), 40);
}

TEST_F(Registru, WhoMayWriteInTheFolderMayWriteEverySettingInIt) {
    // Gives the permission bits without the file type. A path that cannot be read is reported and
    // counts as 0, because the structure starts zeroed.
    const auto drepturi = [this](const QString& cale) {
        struct stat s {};
        EXPECT_EQ(::stat(QFile::encodeName(Folder.filePath(cale)).constData(), &s), 0) << cale.toStdString();
        return s.st_mode & 07777;
    };
    // Radacina is the mode given to the root, the other two hold the bits expected below it. With
    // 02770 the group's write right and the set-group-ID bit are handed down to new folders; with
    // 0755 neither is.
    const struct { mode_t Radacina, Folder, Fisier; } cazuri[] = {{02770, 02770, 060}, {0755, 0, 0}};
    for (const auto& c : cazuri) {
        QDir(Folder.filePath(u"machine"_s)).removeRecursively();
        ASSERT_EQ(::mkdir(QFile::encodeName(Folder.filePath(u"machine"_s)).constData(), 0700), 0);
        // The mode passed to mkdir is reduced by the process's umask, so chmod sets the exact one.
        ASSERT_EQ(::chmod(QFile::encodeName(Folder.filePath(u"machine"_s)).constData(), c.Radacina), 0);
        TRegistru(rdMasina, u"\\SOFTWARE\\Corvano\\NVTalvik"_s).WriteBool(u"a"_s, true);
        for (const QString& folder : {u"machine/software"_s, u"machine/software/corvano"_s})
            EXPECT_EQ(drepturi(folder) & 02020, c.Folder & 02020) << c.Radacina;
        // Only the group's write bit is compared here, as set-group-ID matters for folders: it
        // passes their group on to what is created in them.
        EXPECT_EQ(drepturi(u"machine/software/corvano/nvtalvik.ini"_s) & 020, c.Fisier & 020) << c.Radacina;
    }
}

TEST_F(Registru, ARefusedWriteIsToldAndNotKept) {
    QFile inCale(Folder.filePath(u"machine"_s)); // a file where the folder should be
    ASSERT_TRUE(inCale.open(QIODevice::WriteOnly));
    TRegistru cheie(rdMasina, u"\\Software\\Test"_s);
    // The folder cannot be made because a file has its name. The value must not stay in memory
    // either, or the program would show a setting that is gone after the next start.
    EXPECT_THROW(cheie.WriteString(u"a"_s, u"b"_s), Exception);
    EXPECT_EQ(cheie.ReadString(u"a"_s, u"?"_s), "?");
}
