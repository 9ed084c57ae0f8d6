// The shared settings as older programs left them, and as this one stores them.
#include "production/clientcore/SetariConexiune.h"

#include "design/definitions/engine/FrazeInstalare.h"
#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {
// Checks what TSetariConexiune stores and how it reads older settings. Scrie and Citeste take true
// for the server, whose values lie under the machine's root, and false for the client, whose
// connection lies under the user's root. A client also reads the shared values that the server
// saved. The tests write single values through TRegistru to imitate older settings, then read
// everything with Citite.
const QString Cheie = u"\\SOFTWARE\\Corvano\\NVTalvik"_s, CheieClient = u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s;

// Both roots lie in a temporary folder of the test, so the settings of the computer that runs it
// are neither read nor changed.
class SetariConexiune : public testing::Test {
protected:
    SetariConexiune() {
        qputenv("NVTALVIK_MACHINE_SETTINGS", QFile::encodeName(Folder.path() + u"/machine"_s));
        qputenv("NVTALVIK_USER_SETTINGS", QFile::encodeName(Folder.path() + u"/user"_s));
    }
    // The variables go before Folder is removed, so that later tests in this process are not led
    // to a folder that no longer exists.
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
    s.ServerType = u"PostgreSQL"_s;
    s.Password = u"păr|ola ☂"_s;
    s.PortList = u"7000, 7001, 5433"_s;
    s.PrefixeLocatii = {u"R"_s, u"S"_s};
    s.SeriiExceptateCodbareTocGestMob = {u"Sigma 60"_s, u"Sigma 70"_s};
    s.AfisProdLiv = TAfisProdLivrare::CodUnicOferta;
    s.LaFerUsaDoarCodBareTocGestMobSrv = true;
    s.Scrie(true);
    s.Password = u"alta"_s;
    s.PortWebServer = 1;
    s.Scrie(false); // the connection's values alone

    EXPECT_EQ(Citite(true).Password, "păr|ola ☂");
    const TSetariConexiune client = Citite(false);
    EXPECT_EQ(client.Password, "alta");
    // The client's save left out its 1, so the value saved by the server is read.
    EXPECT_EQ(client.PortWebServer, 51000);
    EXPECT_EQ(client.PortList, "7000, 7001, 5433");
    EXPECT_EQ(client.PrefixeLocatii, s.PrefixeLocatii);
    EXPECT_EQ(client.SeriiExceptateCodbareTocGestMob, s.SeriiExceptateCodbareTocGestMob);
    EXPECT_EQ(client.AfisProdLiv, TAfisProdLivrare::CodUnicOferta);
    EXPECT_TRUE(client.LaFerUsaDoarCodBareTocGestMobSrv);
    // One port is also kept by itself beside the list, here 5433, the last one.
    EXPECT_EQ(TRegistru(rdMasina, Cheie).ReadInteger(u"PortNum"_s, 0), 5433);
    // The stored password must not be readable as it was typed.
    EXPECT_FALSE(TRegistru(rdUtilizator, Cheie).ReadString(u"Parola"_s, {}).contains(u"alta"_s));
}

TEST_F(SetariConexiune, TimeoutsKeepWithinTheirLimits) {
    // Numbers are brought within 1 and 1380, so 0 gives 1 and 5000 gives 1380. Text that is no
    // number gives 60.
    for (const auto& [scris, citit] : {std::pair("0", 1), {"60", 60}, {"5000", 1380}, {"x", 60}}) {
        TRegistru(rdMasina, Cheie).WriteString(u"ClientSrv_SessionTimeout"_s, scris);
        EXPECT_EQ(Citite(true).ClientSrv_SessionTimeout, citit) << scris;
    }
}

TEST_F(SetariConexiune, ThePortOfOldSettingsIsTheWholeList) {
    TRegistru(rdUtilizator, Cheie).WriteString(u"PortNum"_s, u"5433"_s);
    EXPECT_EQ(Citite(false).PortList, "5433");
}

TEST_F(SetariConexiune, TheClientsOldKeyIsTakenOverOnce) {
    TRegistru veche(rdUtilizator, CheieClient), noua(rdUtilizator, Cheie);
    veche.WriteString(u"DataBase"_s, u"nilvo"_s);
    veche.WriteString(u"HostName"_s, u"server1"_s);
    // This first read copies the old key into the new one. Later changes to the old key no longer
    // count, so server2 is not seen below.
    EXPECT_EQ(Citite(false).HostN, "server1");
    EXPECT_EQ(Citite(false).Database, "nilvo");
    veche.WriteString(u"HostName"_s, u"server2"_s);
    EXPECT_EQ(Citite(false).HostN, "server1");
}

TEST_F(SetariConexiune, PasswordsInTheEarlierFormAreReadWithTheInstallationsByte) {
    SetFrazaInstalare(u"ParolaConexiune"_s, u"3"_s);
    TRegistru setari(rdUtilizator, Cheie);
    setari.WriteString(u"Parola"_s, u"sbqlob2"_s); // each character xor 3; also valid Base64 but for its length
    EXPECT_EQ(Citite(false).Password, "parola1");
    // Four such characters also pass as Base64, so passing as Base64 cannot by itself decide in
    // which form a password was stored.
    setari.WriteString(u"Parola"_s, u"sbql"_s); // valid Base64 as a whole
    EXPECT_EQ(Citite(false).Password, "paro");

    // Protected by another machine: no password at all is better than a wrong one.
    TSetariConexiune s;
    s.Password = u"secret"_s;
    s.Scrie(false);
    // Scrie has created this key file. Without it the saved password cannot be recovered, and
    // reading must throw.
    ASSERT_TRUE(QFile::remove(Folder.path() + u"/machine/machine.key"_s));
    EXPECT_THROW(Citite(false), Exception);
}
} // namespace
