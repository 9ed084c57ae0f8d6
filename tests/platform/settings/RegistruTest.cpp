#include "platform/settings/Registru.h"

#include "platform/base/Exception.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

class Registru : public testing::Test {
protected:
    QTemporaryDir Folder;
    void SetUp() override {
        qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.filePath("machine")));
        qputenv("NVTALVIK_USER_SETTINGS", QFile::encodeName(Folder.filePath("user")));
    }
    void TearDown() override {
        qunsetenv("NVTALVIK_MACHINE_SETTINGS");
        qunsetenv("NVTALVIK_USER_SETTINGS");
    }
};

TEST_F(Registru, KeysHoldValuesWhateverTheirLetterCase) {
    TRegistru cheie(rdMasina, "\\SOFTWARE\\Corvano\\NVTalvik");
    EXPECT_EQ(cheie.ReadString("HostName", "localhost"), "localhost");
    TRegistru acelasi(rdMasina, "\\Software\\Corvano\\nvtalvik");
    acelasi.WriteString("HostName", "db ș");
    acelasi.WriteInteger("PortNum", 3306);
    acelasi.WriteBool("Activ", true);
    EXPECT_EQ(cheie.ReadString("hostname", ""), "db ș"); // seen at once by who had it open
    EXPECT_EQ(cheie.ReadInteger("PortNum", 0), 3306);
    EXPECT_TRUE(cheie.ReadBool("Activ", false));
    EXPECT_EQ(cheie.ReadSection(), QStringList({"HostName", "PortNum", "Activ"}));
    cheie.DeleteKey("PortNum");
    EXPECT_FALSE(acelasi.ValueExists("PortNum"));

    // Another key and the other root are other places.
    EXPECT_FALSE(TRegistru(rdMasina, "\\Software\\Corvano\\NVTalvik_Client 5.0").ValueExists("HostName"));
    EXPECT_FALSE(TRegistru(rdUtilizator, "\\Software\\Corvano\\NVTalvik").ValueExists("HostName"));
}

TEST_F(Registru, WritersAtTheSameTimeLoseNothing) {
    std::vector<std::thread> fire;
    for (int f = 0; f < 4; ++f)
        fire.emplace_back([f] {
            TRegistru cheie(rdUtilizator, "\\Software\\Test");
            for (int i = 0; i < 10; ++i) cheie.WriteInteger(QString("v%1_%2").arg(f).arg(i), i);
        });
    for (std::thread& fir : fire) fir.join();
    EXPECT_EQ(TRegistru(rdUtilizator, "\\Software\\Test").ReadSection().size(), 40);
}

TEST_F(Registru, ARefusedWriteIsToldAndNotKept) {
    QFile inCale(Folder.filePath("machine")); // a file where the folder should be
    ASSERT_TRUE(inCale.open(QIODevice::WriteOnly));
    TRegistru cheie(rdMasina, "\\Software\\Test");
    EXPECT_THROW(cheie.WriteString("a", "b"), Exception);
    EXPECT_EQ(cheie.ReadString("a", "?"), "?");
}
