// The connection and who is logged in, on the sample plant.
#include "containers/NVTrsEngineV2.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/FunctiiNVTalvik.h"
#include "tests/production/ProbaProductie.h"

#include <QFile>
#include <gmock/gmock.h>

namespace {
// Runs connecting, stored settings, logins, delivery dispositions and sheet columns against a
// sample plant, once for each server that ServereProductie returns. In a test the plant is set up
// before the connection is built; Conecteaza then opens the user list that Login hands on.
// Outcomes are read from the connection's own fields or, going round it, from the tables through
// Proba. Tests that stop the server or add columns put that back at their end.
class Conexiune : public testing::TestWithParam<QString> {
protected:
    // An ASSERT that fails in here leaves this helper but not the test that called it, so later
    // failures may merely follow from the first.
    void Conecteaza() {
        ASSERT_EQ(Conn.EroareSetari(), "");
        ASSERT_EQ(Conn.Connect(), "");
        Utilizatori.SetSQLText(u"SELECT * FROM "_s + Conn.TblNames().Utilizatori);
        Utilizatori.Open();
    }
    // Gives "-" for a refused code, otherwise the first user, a plus and the second: "ana+" is ana
    // by herself. Utilizatori must be open by then.
    QString Login(const QString& cod, bool doi = false) {
        const bool reusit = Conn.LoginNVTalvik(Utilizatori, cod, true, doi);
        return reusit ? Conn.UserNameTalvik + '+' + Conn.UserNameTalvikSecundar : u"-"_s;
    }

    // The order of these members matters, as they are built from top to bottom and destroyed in
    // reverse: Conn takes Traduceri, and Utilizatori takes what Conn.ucDL() returns.
    TProbaProductie Proba{GetParam()};
    TNVTrsEngineV2 Traduceri{{}, u"Romana"_s};
    TNVConnection Conn{false, Traduceri};
    TSqlQuery Utilizatori{&Conn.ucDL()};
};
INSTANTIATE_TEST_SUITE_P(Servere, Conexiune, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Conexiune, FindsTheProductionTablesAndTheNumberOfPosts) {
    Conecteaza();
    EXPECT_EQ(Conn.NrMaxPosturi(), 10);
    EXPECT_EQ(Conn.NrMaxPosturi(), 10);
    EXPECT_TRUE(Conn.TableExists_Talvik(Conn.TblNames().Posturi));
    EXPECT_FALSE(Conn.TableExists_Talvik(u"Posturi"_s)); // only by its qualified name
    EXPECT_TRUE(Conn.TableExists_DL(u"UsersList"_s));
    EXPECT_FALSE(Conn.TableExists_DL(u"Posturi"_s));
    EXPECT_LT(std::abs(Conn.DataDePeServer() - TDateTime::Now()), 1.0 / 24);

    // Written before the second Connect and saved after it: the single row "c" shows that
    // connecting again neither drops the pending value nor leaves a second row.
    Conn.SetariNVTalvik()->WriteValStr(u"a"_s, u"b"_s, u"c"_s);
    EXPECT_EQ(Conn.Connect(), ""); // again
    Conn.SetariNVTalvik()->SalveazaSetari();
    EXPECT_EQ(Proba.Randuri(u"SELECT ValStr FROM {P}SetariNVTalvik"_s), "c");
}

TEST_P(Conexiune, SettingsThatCannotBeReadAreToldWithTheReason) {
    const QString cheie = FolderSetari(rdMasina) + u"machine.key"_s;
    ASSERT_TRUE(QFile::remove(cheie)); // as for a user outside the services' group
    // Conn was built while the key still existed, so another connection, built after the removal,
    // has to meet the missing file.
    const QStringList linii = TNVConnection(false, Traduceri).EroareSetari().split(u'\n');
    ASSERT_EQ(linii.size(), 2);
    EXPECT_EQ(linii[0], "Eroare la citire din Registry.");
    EXPECT_THAT(linii[1].toStdString(), testing::HasSubstr(cheie.toStdString()));
    EXPECT_THAT(linii[1].toStdString(), testing::HasSubstr("No such file"));
}

TEST_P(Conexiune, AConnectionWhosePasswordCannotBeSealedIsNotStored) {
    QFile cheie(FolderSetari(rdMasina) + u"machine.key"_s);
    ASSERT_TRUE(cheie.resize(0)); // fails as for a user outside the services' group
    const QString server = Conn.Setari.HostN;
    Conn.Setari.HostN = u"other"_s;
    EXPECT_THROW(Conn.SaveSettings(false), Exception);
    // The new host lives on in Conn alone; a connection built afresh must still find the old one
    // stored.
    EXPECT_EQ(TNVConnection(false, Traduceri).Setari.HostN, server);
}

TEST_P(Conexiune, CodesLogUsersIn) {
    Conecteaza();
    Proba.Executa(u"INSERT INTO {P}Utilizatori (ID, UserName, PrefixLogin) VALUES (12, 'gol', 'GOL')"_s);
    // A code is PrefixLogin and password, or USER, five digits of the ID and password.
    // USER00003parola2 gives ID 3 with parola2, so ion; the same ID with parola1 is refused.
    // Letter case counts in ANA but not in USER.
    for (const auto& [cod, cine] : std::initializer_list<std::pair<const char*, const char*>>{
             {"ANAparola1", "ana+"},
             {"anaparola1", "-"},
             {"ANAparola2", "-"},
             {"ANA", "-"},
             {"USER00003parola2", "ion+"},
             {"user00003parola2", "ion+"},
             {"USER00002parola1", "ana+"},
             {"USER00003parola1", "-"},
             {"USERabcdeparola2", "-"},
             {"GOL", "-"}, // nobody logs in without a password
             {"USER00012", "-"},
             {"USER00001", "-"},
             {"010100010001", "-"},
         })
        EXPECT_EQ(Login(cod), cine) << cod;
    // The last code accepted above was USER00002parola1; the six refused after it must leave ana's
    // flag standing.
    EXPECT_TRUE(Conn.swAnulareCitireProprie); // ana's
    Login(u"USER00003parola2"_s);
    EXPECT_FALSE(Conn.swAnulareCitireProprie);
}

TEST_P(Conexiune, TwoUsersWorkTogetherUntilAThirdComes) {
    Conecteaza();
    EXPECT_EQ(Login(u"ANAparola1"_s, true), "ana+");
    EXPECT_EQ(Login(u"ANAparola1"_s, true), "ana+");
    EXPECT_EQ(Login(u"USER00003parola2"_s, true), "ana+ion");
    // With both places taken, a third user starts a new pair instead of replacing the second.
    EXPECT_EQ(Login(u"VECclar3"_s, true), "vechi+");
    EXPECT_EQ(Login(u"ANAparola1"_s, false), "ana+");
}

TEST_P(Conexiune, APasswordInTheClearIsReplacedAtItsFirstUse) {
    Conecteaza();
    EXPECT_EQ(Login(u"VECclar"_s), "-");
    EXPECT_EQ(Proba.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE ID=4"_s), "clar3");
    EXPECT_EQ(Login(u"VECclar3"_s), "vechi+");
    EXPECT_FALSE(Proba.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE ID=4"_s).contains(u"clar3"_s));
    // This login meets the rewritten password, which must still match the same typed code.
    EXPECT_EQ(Login(u"VECclar3"_s), "vechi+");
}

TEST_P(Conexiune, DesignUsersBringTheirRights) {
    Conecteaza();
    TSqlQuery useri(&Conn.ucDL());
    useri.SetSQLText(u"SELECT * FROM UsersList"_s);
    useri.Open();
    EXPECT_EQ(Conn.LoginNV(useri, u"maria"_s, u"maria2"_s), mlUserParolaGresita);
    EXPECT_EQ(Conn.UserNameNV, "");
    EXPECT_EQ(Conn.LoginNV(useri, u"maria"_s, u"maria1"_s), mlOK);
    EXPECT_EQ(Conn.RightsNV, (std::vector{2, 10}));
    EXPECT_EQ(Conn.FiltruObligOferte, "O.SerieProfile='Sigma 60'");
}

TEST_P(Conexiune, DeliveryDispositionsAreMadeOnce) {
    Conecteaza();
    Conn.UserNameNV = u"livrare"_s;
    EXPECT_FALSE(Conn.AdaugaDispozitieLivrare(15));
    EXPECT_TRUE(Conn.AdaugaDispozitieLivrare(20));
    // True is for the call that adds the row; the one row read back below shows that the
    // repetition added no other.
    EXPECT_FALSE(Conn.AdaugaDispozitieLivrare(20));
    EXPECT_EQ(Proba.Randuri(u"SELECT CreatDe, CreatIn FROM {P}DispLivrare WHERE Numar=20"_s),
              u"livrare|"_s + FormatDateTime(u"yyyymmdd"_s, Conn.DataDePeServer()));
}

TEST_P(Conexiune, SummarySheetsGetTheColumnsOfTheirList) {
    Conecteaza();
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Tip, Lungime, Contor_TabelSursa, Contor_Tip, "
                  "RetineCineAModificat) VALUES (2, 'Nota', 'string', 30, '', '', 'X'), (1, 'Asamblate', '', 0, "
                  "'Ferestre', 'NumarCititePerTotal', ''), (3, 'Ciudat', 'Float', 0, '', '', '')"_s);
    const TNVTalvikTableNames& nume = Conn.TblNames();
    // Lists in lower case what follows the column Ordine, with the size after wide strings only.
    // Were Ordine not found, indexOf would give -1 and mid(0) the whole list.
    const auto coloane = [&] {
        QStringList noi;
        for (const TSqlColumn& c : Proba.Con.GetColumns(nume.CentrComenzi))
            noi << c.Name.toLower() + (c.DataType == ftWideString ? QString::number(c.Size) : QString());
        return noi.mid(noi.indexOf("ordine") + 1).join(' ');
    };
    Conn.ActualizeazaCampuriCentralizator(nume.CentrComenzi_Campuri, nume.CentrComenzi);
    // The columns follow Ordine, not the order of insertion. Asamblate, a counter, brings a Total
    // column; Nota, marked X, brings NotaModificat and NotaModificatData; Ciudat, of type Float,
    // brings none.
    EXPECT_EQ(coloane(), "asamblate asamblatetotal nota30 notamodificat20 notamodificatdata");

    Proba.Executa(u"UPDATE {P}CentrComenzi_Campuri SET Lungime=50 WHERE Nume='Nota'"_s);
    // The first pass widens Nota from 30 to 50; the second must change nothing more.
    for (int i = 0; i < 2; ++i) Conn.ActualizeazaCampuriCentralizator(nume.CentrComenzi_Campuri, nume.CentrComenzi);
    Proba.Con.Connect();
    Proba.Con.SetConnected(false), Proba.Con.Connect(); // forgets what it knew of the table
    EXPECT_EQ(coloane(), "asamblate asamblatetotal nota50 notamodificat20 notamodificatdata");

    // What the programs keep there themselves is no user's column.
    const auto tipuri = [&](const QString& tabel) {
        QStringList text;
        for (const TSqlColumn& c : Proba.Con.GetColumns(tabel)) text << c.Name + u' ' + c.TypeText;
        return text;
    };
    // Here numar in small letters must be refused just as Numar is.
    const std::tuple<QString, QString, QStringList> feluri[] = {
        {nume.CentrComenzi_Campuri, nume.CentrComenzi, {u"numar"_s, u"CodUnicComanda"_s, u"NumeFisier"_s, u"Ordine"_s}},
        {nume.CentrCicluriProd_Campuri, nume.CentrCicluriProd, {u"Numar"_s, u"CodCicluProd"_s}}};
    for (const auto& [campuri, tabel, proprii] : feluri) {
        const QStringList inainte = tipuri(tabel);
        for (const QString& camp : proprii) {
            Proba.Executa(u"DELETE FROM "_s + campuri);
            Proba.Executa(
                u"INSERT INTO %1 (Ordine, Nume, Tip, Lungime) VALUES (1, '%2', 'String', 40)"_s.arg(campuri, camp));
            EXPECT_THROW(Conn.ActualizeazaCampuriCentralizator(campuri, tabel), EDoNotSendException)
                << camp.toStdString();
        }
        Proba.Con.SetConnected(false), Proba.Con.Connect();
        EXPECT_EQ(tipuri(tabel), inainte);
    }
    // Takes off the five columns added above, so that the table ends as it began.
    for (const char* c : {"Asamblate", "AsamblateTotal", "Nota", "NotaModificat", "NotaModificatData"})
        Proba.Executa(u"ALTER TABLE {P}CentrComenzi DROP COLUMN "_s + c);
}

TEST_P(Conexiune, ALostConnectionComesBackUnlessTheProgramStops) {
    Conecteaza();
    int intrebari = 0;
    // Plays the operator: the server is started before the answer, so that the reconnection after
    // it finds a running server.
    Conn.MessageDlg = [&](const QString& text, TTipDialog) {
        EXPECT_EQ(text, "Eroare de comunicare cu server-ul!\r\nSe va încerca reconectarea.");
        ++intrebari;
        StartTestServer(GetParam());
        return true;
    };
    StopTestServer(GetParam());
    Conn.DataDePeServer(); // silently at first, then the operator is asked
    EXPECT_EQ(intrebari, 1);

    // Half a transaction is lost: whoever ran it must hear of it, also from a question in its middle.
    EXPECT_THROW(Conn.ucDL().AllOrNothing([&] {
        StopTestServer(GetParam());
        Conn.TableExists_DL(u"UsersList"_s, true);
    }),
                 Exception);
    // The operator was asked and the connection restored, yet the exception had to come: going on
    // would have stored the second half alone.
    EXPECT_EQ(intrebari, 2);
    EXPECT_TRUE(Conn.TableExists_DL(u"UsersList"_s, true));

    StopTestServer(GetParam());
    // A program that is stopping must not ask, so the count stays at 2. The handler therefore does
    // not start the server, and the last line has to.
    Conn.ServiceTerminated = [] { return true; };
    EXPECT_THROW(Conn.DataDePeServer(), Exception);
    EXPECT_EQ(intrebari, 2);
    StartTestServer(GetParam());
}
} // namespace
