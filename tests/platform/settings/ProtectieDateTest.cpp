// Secrets sealed to this machine.
#include "platform/settings/ProtectieDate.h"

#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"

#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

// The tests seal and open bytes with a key kept in the machine's settings folder. An environment
// variable points that folder into a temporary one, so switching it with Masina is like moving to
// another machine.
class ProtectieDate : public testing::Test {
protected:
    QTemporaryDir Folder;
    void SetUp() override { Masina("machine"); }
    void TearDown() override { qunsetenv("NVTALVIK_MACHINE_SETTINGS"); }
    void Masina(const char* nume) { qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.filePath(nume))); }
};

TEST_F(ProtectieDate, OnlyUnchangedBytesOfThisMachineOpen) {
    EXPECT_THROW(DesprotejeazaDate("KSP1"), Exception); // no key yet, and reading makes none
    EXPECT_FALSE(QFile::exists(FolderSetari(rdMasina) + u"machine.key"_s));

    // The length is given because the text holds a zero byte: 4 + 1 + 4 = 9.
    const QByteArray secret("pass\0word", 9);
    const QByteArray protejat = ProtejeazaDate(secret);
    EXPECT_TRUE(AreMarcajProtectie(protejat));
    EXPECT_FALSE(protejat.contains("pass"));
    EXPECT_NE(protejat, ProtejeazaDate(secret));
    EXPECT_EQ(DesprotejeazaDate(protejat), secret);
    EXPECT_EQ(ProtejeazaDate({}), QByteArray());
    EXPECT_EQ(DesprotejeazaDate({}), QByteArray());

    // Flips one bit in each byte in turn and cuts the data to each shorter length from 1 up.
    // Length 0 is left out, since empty data opens as empty data.
    for (int i = 0; i < protejat.size(); ++i) {
        QByteArray schimbat = protejat;
        schimbat[i] = char(schimbat[i] ^ 1);
        EXPECT_THROW(DesprotejeazaDate(schimbat), Exception) << i;
        EXPECT_THROW(DesprotejeazaDate(protejat.first(std::max(i, 1))), Exception) << i;
    }

    const auto drepturi = QFileInfo(FolderSetari(rdMasina) + u"machine.key"_s).permissions();
    EXPECT_FALSE(drepturi & (QFileDevice::ReadOther | QFileDevice::WriteOther | QFileDevice::WriteGroup));

    Masina("another");
    // Makes a key in the new folder, so that the failure below comes from a different key and not
    // from a missing one.
    ProtejeazaDate("x");
    EXPECT_THROW(DesprotejeazaDate(protejat), Exception);
}

TEST_F(ProtectieDate, AllWhoStartAtOnceGetTheSameKey) {
    // Sized before the threads start, so the references they hold stay valid; each thread writes
    // to its own element. No key exists yet, so they compete to create it.
    std::vector<QByteArray> protejate(8);
    std::vector<std::thread> fire;
    for (QByteArray& p : protejate) fire.emplace_back([&p] { p = ProtejeazaDate("secret"); });
    for (std::thread& fir : fire) fir.join();
    for (const QByteArray& p : protejate) EXPECT_EQ(DesprotejeazaDate(p), "secret");
}
