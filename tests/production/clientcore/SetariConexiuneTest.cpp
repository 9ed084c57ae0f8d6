// The shared settings as older programs left them, and as this one stores them.
#include "production/clientcore/SetariConexiune.h"

#include "design/definitions/FrazeInstalare.h"
#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {
const QString Cheie = "\\SOFTWARE\\Corvano\\NVTalvik", CheieClient = "\\Software\\Corvano\\NVTalvik_Client 5.0";

class SetariConexiune : public testing::Test {
protected:
    SetariConexiune() {
        qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.path() + "/machine"));
        qputenv("NVTALVIK_USER_SETTINGS", QFile::encodeName(Folder.path() + "/user"));
    }
    ~SetariConexiune() override {
        qunsetenv("NVTALVIK_MACHINE_SETTINGS");
        qunsetenv("NVTALVIK_USER_SETTINGS");
    }
    static TSetariConexiune Citite(bool server) {
        TSetariConexiune s;
        s.Citeste(server);
        return s;
    }
    QTemporaryDir Folder;
};

TEST_F(SetariConexiune, WhatIsSavedIsReadBackFromItsOwnRoot) {
    TSetariConexiune s;
    s.ServerType = "PostgreSQL";
    s.Password = "păr|ola ☂";
    s.PortList = "7000, 7001, 5433";
    s.PrefixeLocatii = {"R", "S"};
    s.SeriiExceptateCodbareTocGestMob = {"Sigma 60", "Sigma 70"};
    s.AfisProdLiv = TAfisProdLivrare::CodUnicOferta;
    s.LaFerUsaDoarCodBareTocGestMobSrv = true;
    s.Scrie(true);
    s.Password = "alta";
    s.PortWebServer = 1;
    s.Scrie(false); // the connection's values alone

    EXPECT_EQ(Citite(true).Password, "păr|ola ☂");
    const TSetariConexiune client = Citite(false);
    EXPECT_EQ(client.Password, "alta");
    EXPECT_EQ(client.PortWebServer, 51000);
    EXPECT_EQ(client.PortList, "7000, 7001, 5433");
    EXPECT_EQ(client.PrefixeLocatii, s.PrefixeLocatii);
    EXPECT_EQ(client.SeriiExceptateCodbareTocGestMob, s.SeriiExceptateCodbareTocGestMob);
    EXPECT_EQ(client.AfisProdLiv, TAfisProdLivrare::CodUnicOferta);
    EXPECT_TRUE(client.LaFerUsaDoarCodBareTocGestMobSrv);
    EXPECT_EQ(TRegistru(rdMasina, Cheie).ReadInteger("PortNum", 0), 5433);
    EXPECT_FALSE(TRegistru(rdUtilizator, Cheie).ReadString("Parola", {}).contains("alta"));
}

TEST_F(SetariConexiune, TimeoutsKeepWithinTheirLimits) {
    for (const auto& [scris, citit] : {std::pair("0", 1), {"60", 60}, {"5000", 1380}, {"x", 60}}) {
        TRegistru(rdMasina, Cheie).WriteString("ClientSrv_SessionTimeout", scris);
        EXPECT_EQ(Citite(true).ClientSrv_SessionTimeout, citit) << scris;
    }
}

TEST_F(SetariConexiune, ThePortOfOldSettingsIsTheWholeList) {
    TRegistru(rdUtilizator, Cheie).WriteString("PortNum", "5433");
    EXPECT_EQ(Citite(false).PortList, "5433");
}

TEST_F(SetariConexiune, TheClientsOldKeyIsTakenOverOnce) {
    TRegistru veche(rdUtilizator, CheieClient), noua(rdUtilizator, Cheie);
    veche.WriteString("DataBase", "nilvo");
    veche.WriteString("HostName", "server1");
    EXPECT_EQ(Citite(false).HostN, "server1");
    EXPECT_EQ(Citite(false).Database, "nilvo");
    veche.WriteString("HostName", "server2");
    EXPECT_EQ(Citite(false).HostN, "server1");
}

TEST_F(SetariConexiune, PasswordsInTheEarlierFormAreReadWithTheInstallationsByte) {
    SetFrazaInstalare("ParolaConexiune", "3");
    TRegistru setari(rdUtilizator, Cheie);
    setari.WriteString("Parola", "sbqlob2"); // each character xor 3; also valid Base64 but for its length
    EXPECT_EQ(Citite(false).Password, "parola1");
    setari.WriteString("Parola", "sbql"); // valid Base64 as a whole
    EXPECT_EQ(Citite(false).Password, "paro");

    // Protected by another machine: no password at all is better than a wrong one.
    TSetariConexiune s;
    s.Password = "secret";
    s.Scrie(false);
    ASSERT_TRUE(QFile::remove(Folder.path() + "/machine/machine.key"));
    EXPECT_THROW(Citite(false), Exception);
}
} // namespace
