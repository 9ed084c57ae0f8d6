// Codes at a workstation, from the scan to the rows: what each kind of element marks, what each command does, what a post
// refuses, and what is left when the server goes away in between.
#include "KSComponents/files/ArhivaZip.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/SummerTime.h"

#include <QElapsedTimer>
#include <QTemporaryDir>
#include <atomic>
#include <gtest/gtest.h>
#include <semaphore>
#include <thread>

namespace {
using S = std::string;

// Another device, with a thread of its own as in the servers: it may have to wait for the test's own scan.
class TAltDispozitiv {
public:
    explicit TAltDispozitiv(const std::function<std::unique_ptr<TDataModuleTalvikClient>()>& creeaza)
        : FFir([this, &creeaza](const std::stop_token& oprit) {
              for (const auto dm = creeaza();;) {
                  FGata.release();
                  FDeLucru.acquire();
                  if (oprit.stop_requested()) return;
                  for (const QString& cod : FCoduri) EXPECT_NO_THROW(dm->VerificaCodBare_FiindLogat(cod));
              }
          }) {
        Asteapta();
    }
    ~TAltDispozitiv() {
        Asteapta();
        FFir.request_stop();
        FDeLucru.release();
    }
    void IncepeScanarea(const QStringList& coduri) {
        Asteapta();
        FCoduri = coduri;
        FLucreaza = true;
        FDeLucru.release();
    }
    void Asteapta() { // until it has scanned them all
        if (std::exchange(FLucreaza, false)) FGata.acquire();
    }

private:
    QStringList FCoduri;
    bool FLucreaza = true;
    std::binary_semaphore FDeLucru{0}, FGata{0};
    std::jthread FFir;
};

class Citiri : public testing::TestWithParam<QString> {
protected:
    std::unique_ptr<TDataModuleTalvikClient> Logat(int post, const QString& cod = u"ANAparola1"_s) {
        auto dm = Proba.Logat(post, cod);
        Proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
        return dm;
    }
    // Which rows of a table this post has marked: keys of the rows and who read them.
    S Marcate(const QString& tabel, int post, const QString& cheie = u"CodUnicElement"_s) {
        return Proba
            .Randuri(QString(u"SELECT %1, Post%2, Post%2Secundar FROM {P}%3 WHERE Post%2<>'NO' ORDER BY "
                             "IDUnicOferta, CodUnicElement, %1"_s)
                         .arg(cheie)
                         .arg(post)
                         .arg(tabel))
            .replace('\n', ' ')
            .toStdString();
    }
    S Log() {
        return Proba.Randuri(u"SELECT Actiune, Msg, CodBare, Obiect FROM {P}log_{Y} ORDER BY Data"_s).toStdString();
    }
    S Valoare(const QString& sql) { return Proba.Randuri(sql).toStdString(); }
    // From now on a second passes on the server before each change. PostgreSQL has one time for a whole transaction.
    void IncetinesteServerul(TDataModuleTalvikClient& dm) {
        TSqlConnection& con = dm.NVConn().ucDL();
        if (con.Kind() != svMySQL) return;
        con.BeforeExecute = [&con](const QString& sql) {
            if (sql.startsWith(u"UPDATE"_s)) con.Execute(u"SET timestamp=UNIX_TIMESTAMP()+1"_s);
        };
    }
    // How the first statement of a read in a cutting file begins.
    static QString BlocareaFisierului() {
        return GetParam() == u"PostgreSQL"_s ? u"SELECT pg_advisory_xact_lock"_s : u"UPDATE"_s;
    }
    // Runs "lucru" once, before the next statement of "dm" that begins so.
    static void InainteDe(TDataModuleTalvikClient& dm, const QString& inceput, std::function<void()> lucru) {
        dm.NVConn().ucDL().BeforeExecute = [=](const QString& sql) mutable {
            if (sql.startsWith(inceput) && lucru) std::exchange(lucru, {})();
        };
    }

    TProbaProductie Proba{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Servere, Citiri, testing::ValuesIn(ServereProductie()), TestServerName);

// Every kind of code marks its own rows, and no others.
TEST_P(Citiri, EachKindOfElementMarksItsRows) {
    struct {
        int Post;
        const char* Cod;
        const char* Tabel;
        const char* Cheie;
        S Marcate;
    } const cazuri[] = {
        {3, "010100030001", "ferestre_{Y}", "CodUnicElement", "3|ana|NO"},
        {2, "010100030005", "rame_{Y}", "NrRama", "1|ana|NO"},
        {1, "010100030005", "profileunice_{Y}", "IDUnicProfil", "5|ana|NO"},
        {6, "T0101000300002", "termopane_{Y}", "NrTermopan", "2|ana|NO"},
        {7, "010100050000", "accesorii_{Y}", "CodUnicElement", "5|ana|NO"},
        {8, "009900010001", "ferestre_{Y-1}", "CodUnicElement", "1|ana|NO"},
    };
    for (const auto& c : cazuri) {
        auto dm = Logat(c.Post);
        int sunete = 0;
        dm->Proc_ExecutaSunetOK = [&] { ++sunete; };
        EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(c.Cod)) << c.Cod;
        EXPECT_EQ(sunete, 1) << c.Cod;
        EXPECT_EQ(Marcate(c.Tabel, c.Post, c.Cheie), c.Marcate) << c.Cod;
        EXPECT_TRUE(Log().starts_with("InregistreazaCitirea|OK|" + S(c.Cod))) << Log();
        EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}%1 WHERE Post%2Statie='Statia 1' AND Post%2Data IS NOT NULL"_s
                              .arg(c.Tabel)
                              .arg(c.Post)),
                  "1")
            << c.Cod;
    }
    // The other tables of the same element stayed as they were.
    EXPECT_EQ(Marcate(u"rame_{Y}"_s, 3), "");
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 2), "");
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 6), "");
}

TEST_P(Citiri, CodesThatAreNoElement) {
    auto dm = Logat(3);
    struct {
        const char* Cod;
        const char* Msg;
    } const cazuri[] = {{"123456", "too short"}, {"1234567", "not found"}, {"010100039999", "not found"}};
    for (const auto& c : cazuri) {
        EXPECT_FALSE(dm->VerificaCodBare_FiindLogat(c.Cod)) << c.Cod;
        EXPECT_TRUE(dm->pnlMesajMare.Visible);
        EXPECT_EQ(dm->pnlMesajMare.Text, "Cod bare negăsit!");
        dm->LogCodBareNegasit(c.Cod);
        EXPECT_EQ(Valoare(u"SELECT Msg, MsgColor FROM {P}log_{Y} WHERE CodBare='%1'"_s.arg(c.Cod)), c.Msg + S("|RED"));
    }
    // A longer code whose first 12 characters are a profile's finds that profile.
    EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(u"010100030001-A5-99"_s));
    EXPECT_EQ(dm->CodBare(), "010100030001");
    dm->LogCodBareNegasit(u"ANAparola2"_s);
    dm->LogCodBareNegasit(u"USER00003secret"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='NOU', Parola='x' WHERE UserName='vechi'"_s); // a moment ago
    dm->LogCodBareNegasit(u"NOUsecret"_s);
    const S log = Proba.Randuri(u"SELECT CodBare, Text FROM {P}log_{Y}"_s).toStdString();
    EXPECT_EQ(log.find("parola"), S::npos) << log;
    EXPECT_EQ(log.find("secret"), S::npos) << log;
}

// One post setting widens a read to the cycle, the order or the cutting file.
TEST_P(Citiri, ScopesOfARead) {
    // Of the profiles only the one that is read has a cycle of its own.
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET CodCicluProd=0"_s);
    struct {
        const char* Setare;
        int Post;
        const char* Cod;
        const char* Tabel;
        S Marcate;
    } const cazuri[] = {
        {"BifeazaCicluProd='X'", 5, "010100030005", "profileunice_{Y}", "3|ana|NO"},
        {"BifeazaCicluProd='X'", 5, "010100030001", "ferestre_{Y}",
         "1|ana|NO 2|ana|NO 3|ana|NO 4|ana|NO 1|ana|NO 2|ana|NO"},
        {"BifeazaCicluProd='', BifeazaFerSauAccPerComanda='X'", 5, "010100030001", "ferestre_{Y}",
         "1|ana|NO 2|ana|NO 3|ana|NO 4|ana|NO"},
        {"BifeazaInOptimizare='X'", 1, "010100030005", "profileunice_{Y}", "1|ana|NO 3|ana|NO 3|ana|NO"},
        {"BifeazaInOptimizare='X'", 1, "010100030009", "profileunice_{Y}", "3|ana|NO"},
    };
    for (const auto& c : cazuri) {
        for (const QString tabel : {"ferestre_{Y}", "profileunice_{Y}"})
            Proba.Executa(u"UPDATE {P}%1 SET Post1='NO', Post5='NO'"_s.arg(tabel));
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=%2"_s.arg(c.Setare).arg(c.Post));
        Logat(c.Post)->VerificaCodBare_FiindLogat(c.Cod);
        EXPECT_EQ(Marcate(c.Tabel, c.Post), c.Marcate) << c.Setare << ' ' << c.Cod;
    }
}

TEST_P(Citiri, PostsOfTheChainAndLocations) {
    // Somebody has read window 2 at post 2 already: a read of the whole order leaves that as it is.
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaFerSauAccPerComanda='X' WHERE Cod=3"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post2='ion' WHERE CodUnicElement=2"_s);
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET DataLocatie='2026-01-02 03:04:05', Locatie_user='ion' WHERE CodUnicElement=3"_s);
    auto dm = Logat(3);
    dm->ListaPosturiAuto = {7, 2, 3, 5}; // in the order of the plant, not of the numbers
    dm->SetLocatie(u"Raft 9"_s);
    dm->VerificaCodBare_FiindLogat(u"010100010001"_s);
    EXPECT_EQ(
        Valoare(u"SELECT CodUnicElement, Post7, Post2, Post3, Post5, Locatie, LocatiiTrecute FROM {P}ferestre_{Y} "
                "WHERE CodUnicComanda=201 ORDER BY CodUnicElement"_s),
        "1|[auto]|[auto]|ana|NO|Raft 9|\n2|[auto]|ion|ana|NO|Raft 9|\n"
        "3|[auto]|[auto]|ana|NO|Raft 9|2026.01.02 03:04:05 R1 (ion)\n4|[auto]|[auto]|ana|NO|Raft 9|");

    // A location scanned by itself: each row keeps a history of its own.
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaFerSauAccPerComanda='' WHERE Cod=3"_s);
    dm->CitesteSetariPost();
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    dm->VerificaCodBare_FiindLogat(u"LOCRaft x"_s);
    EXPECT_EQ(
        Valoare(u"SELECT Locatie, Locatie_user FROM {P}ferestre_{Y} WHERE CodUnicElement=3 AND CodUnicComanda=201"_s),
        "Raft x|ana");
    EXPECT_EQ(dm->GetLocatieElementCitit(), "Raft x");
    dm->VerificaCodBare_FiindLogat(u"LOCHala 2, raftul din stanga"_s);
    EXPECT_TRUE(dm->CodRefuzat());
    EXPECT_EQ(dm->pnlMesajMare.Text, "Locația poate avea cel mult 20 caractere");
    EXPECT_EQ(dm->GetLocatieElementCitit(), "Raft x");
    EXPECT_EQ(dm->LocatiiCcv(), "C1, C2");
    EXPECT_EQ(dm->LocatiiBndStulp(), "Raft 9"); // set by the read of the whole order

    // The cutting post marks what was cut before a profile; a location is that profile's alone.
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Locatie=NULL"_s);
    auto debitare = Logat(1);
    debitare->VerificaCodBare_FiindLogat(u"010100030005"_s);
    debitare->VerificaCodBare_FiindLogat(u"LOCCarucior 1"_s);
    debitare->SetLocatie(u"Fierastrau"_s); // a second scan tells where the profile is now
    debitare->ListaPosturiAuto = {2, 1};
    debitare->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(Valoare(u"SELECT CodBare, Locatie, RIGHT(LocatiiTrecute, 16), Post2 FROM {P}profileunice_{Y} WHERE "
                      "Locatie<>''"_s),
              "010100030005|Fierastrau|Carucior 1 (ana)|[auto]");
}

// A profile whose window or accessory is not in production is read, and taken back, by itself.
TEST_P(Citiri, AProfileAlone) {
    Proba.Executa(u"DELETE FROM {P}ferestre_{Y} WHERE CodUnicElement=3"_s);
    auto dm = Logat(1);
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"IDUnicProfil"_s), "5|ana|NO");
    dm->NVConn().swAnulareCitireProprie = true;
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(dm->pnlMesajMare.Text, "Cercevea 60 - ANULAT");
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"IDUnicProfil"_s), "");
}

TEST_P(Citiri, LocationsOfSashesAndBarsBelongToTheWindow) {
    Proba.Executa(u"UPDATE {P}rame_{Y} SET Locatie=NULL WHERE NrRama=1"_s);
    Proba.Executa(u"DELETE FROM {P}profileunice_{Y} WHERE CodBare='010100030001'"_s);
    auto dm = Logat(3);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(dm->LocatiiCcv(), u", C2"_s); // the place in the list tells the sash
    EXPECT_EQ(dm->LocatiiBndStulp(), u"S1"_s);
}

// The code finds all accessories of the order; the one that is shown and checked is the one that is marked.
TEST_P(Citiri, TheCodeOfAllAccessories) {
    Proba.Executa(u"UPDATE {P}profile_{Y} SET CodBare='01010000ACC0', CodUnicElement=6 WHERE CodUnicElement=5"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET Defect_user='ion' WHERE CodUnicElement=5"_s);
    for (const QString& documente : {u""_s, u"1"_s}) {
        Proba.Executa(u"UPDATE {P}accesorii_{Y} SET Post7='NO'"_s);
        Proba.Executa(u"UPDATE {P}Posturi SET NrDocAcc=:d WHERE Cod=7"_s, {u"d"_s, documente});
        auto dm = Logat(7);
        dm->VerificaCodBare_FiindLogat(u"01010000ACC0"_s);
        EXPECT_EQ(dm->uqFerAccTerm->FieldByName(u"CodUnicElement"_s).AsInteger(), 6);
        EXPECT_FALSE(dm->pnlMesajMare.Visible);
        EXPECT_EQ(Marcate(u"accesorii_{Y}"_s, 7), "6|ana|NO");
    }
}

// Each kind of row refuses its own second read, and only that.
TEST_P(Citiri, SecondReadsOfRingsAndProfiles) {
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='X'"_s);
    struct {
        int Post;
        QString Pregatire, Tabel, Cheie;
        S Marcate;
    } const cazuri[] = {
        {2, {}, u"rame_{Y}"_s, u"NrRama"_s, "1|ana|NO 2|ion|NO"},
        {1, u"DELETE FROM {P}ferestre_{Y} WHERE CodUnicElement=3"_s, u"profileunice_{Y}"_s, u"IDUnicProfil"_s,
         "5|ana|NO 9|ion|NO"},
    };
    for (const auto& c : cazuri) {
        if (!c.Pregatire.isEmpty()) Proba.Executa(c.Pregatire);
        Logat(c.Post)->VerificaCodBare_FiindLogat(u"010100030005"_s);
        auto ion = Logat(c.Post, u"USER00003parola2"_s);
        ion->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(ion->pnlMesajMare.Text, u"Rescanare blocată. Scanat anterior de ana"_s) << c.Post;
        ion->VerificaCodBare_FiindLogat(u"010100030009"_s);
        EXPECT_EQ(Marcate(c.Tabel, c.Post, c.Cheie), c.Marcate);
    }
}

// Only a scan that would mark nothing new is refused. What was read before keeps its reader.
TEST_P(Citiri, ASecondReadMarksWhatIsLeft) {
    struct {
        const char* Setare;
        QStringList Coduri; // Ana scans the first one, Ion the others
        QString Tabel, Cheie;
        S Marcate;
    } const cazuri[] = {
        {"TipCitiri=1, TipCitiri2=2",
         {u"010100030001"_s, u"010100030005"_s, u"010100030009"_s},
         u"rame_{Y}"_s,
         u"NrRama"_s,
         "0|ana|NO 1|ion|NO 2|ion|NO"},
        {"TipCitiri=1, TipCitiri2=3",
         {u"010100030001"_s, u"010100030005"_s, u"010100030009"_s},
         u"profileunice_{Y}"_s,
         u"IDUnicProfil"_s,
         "1|ana|NO 5|ion|NO 9|ion|NO"},
        {"TipCitiri=0, TipCitiri2=0",
         {u"010100030001"_s, u"010100030005"_s},
         u"rame_{Y}"_s,
         u"NrRama"_s,
         "0|ana|NO 1|ion|NO"},
        {"TipCitiri=3, BifeazaInOptimizare='X'",
         {u"010100030001"_s, u"010100030005"_s},
         u"profileunice_{Y}"_s,
         u"CodBare"_s,
         "010100010001|ana|NO 010100030001|ana|NO 010100030005|ion|NO"},
    };
    for (const char* const blocare :
         {"BlocareRescanare='X', BlocarePeUtilizator=''", "BlocareRescanare='', BlocarePeUtilizator='X'"})
        for (const auto& c : cazuri) {
            for (const QString& tabel : {u"ferestre"_s, u"rame"_s, u"profileunice"_s})
                Proba.Executa(u"UPDATE {P}%1_{Y} SET Post8='NO'"_s.arg(tabel));
            Proba.Executa(u"UPDATE {P}Posturi SET TipCitiri2=0, BifeazaInOptimizare='' WHERE Cod=8"_s);
            Proba.Executa(u"UPDATE {P}Posturi SET %1, %2 WHERE Cod=8"_s.arg(c.Setare, blocare));
            Logat(8)->VerificaCodBare_FiindLogat(c.Coduri[0]);
            auto ion = Logat(8, u"USER00003parola2"_s);
            for (const QString& cod : c.Coduri.mid(1)) {
                ion->VerificaCodBare_FiindLogat(cod);
                EXPECT_FALSE(ion->pnlMesajMare.Visible) << c.Setare << ' ' << ion->pnlMesajMare.Text.toStdString();
            }
            EXPECT_EQ(Marcate(c.Tabel, 8, c.Cheie), c.Marcate) << c.Setare;
            if (c.Tabel != u"profileunice_{Y}"_s) { // the window is read with the first of them
                EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 8), "3|ana|NO") << c.Setare;
            }
            ion->VerificaCodBare_FiindLogat(c.Coduri[0]);
            EXPECT_TRUE(ion->pnlMesajMare.Text.endsWith(u" ana"_s))
                << c.Setare << ' ' << ion->pnlMesajMare.Text.toStdString();
            EXPECT_EQ(Marcate(c.Tabel, 8, c.Cheie), c.Marcate) << c.Setare;
        }
}

// What a defective element's own scan would not mark, a neighbour's doesn't either. The second window and the second profile
// are defective; the third ones are scanned.
TEST_P(Citiri, ANeighboursScanLeavesDefectiveElements) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user='ion' WHERE CodUnicElement=2"_s);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Defect_user='ion' WHERE CodBare='010100030001'"_s);
    struct {
        int Post;
        const char* Setare;
        S Ferestre, Profile;
    } const cazuri[] = {
        {5, "BifeazaCicluProd='', BifeazaFerSauAccPerComanda='X'", "1 3 4",
         "010100010001 010100030005 010100030009 "
         "010100040001"},
        {5, "BifeazaCicluProd='X'", "1 3 4 1", "010100010001 010100030005 010100030009 010100040001 010300010001"},
        {1, "BifeazaInOptimizare='X'", "", "010100010001 010100030005"},
    };
    for (const auto& c : cazuri) {
        for (const QString tabel : {"ferestre", "profileunice"})
            Proba.Executa(u"UPDATE {P}%1_{Y} SET Post1='NO', Post5='NO'"_s.arg(tabel));
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=%2"_s.arg(c.Setare).arg(c.Post));
        Logat(c.Post)->VerificaCodBare_FiindLogat(u"010100030005"_s);
        const auto citite = [&](const QString& coloana, const QString& tabel) {
            return Proba
                .Randuri(u"SELECT %1 FROM {P}%2_{Y} WHERE Post%3='ana' ORDER BY IDUnicOferta, %1"_s.arg(coloana, tabel)
                             .arg(c.Post))
                .replace('\n', ' ')
                .toStdString();
        };
        EXPECT_EQ(citite(u"CodUnicElement"_s, u"ferestre"_s), c.Ferestre) << c.Setare;
        EXPECT_EQ(citite(u"CodBare"_s, u"profileunice"_s), c.Profile) << c.Setare;
    }
}

// An offer can have several firm orders; windows 1 and 2 are in another one than 3 and 4.
TEST_P(Citiri, AWholeOrderIsThatOfTheScannedWindow) {
    for (const QString tabel : {"ferestre", "profileunice"})
        Proba.Executa(
            u"UPDATE {P}%1_{Y} SET CodUnicComanda=202 WHERE CodUnicComanda=201 AND CodUnicElement<3"_s.arg(tabel));
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaCicluProd='', BifeazaFerSauAccPerComanda='X' WHERE Cod=5"_s);
    auto dm = Logat(5);
    dm->VerificaCodBare_FiindLogat(u"010100010001"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 5), "1|ana|NO 2|ana|NO");
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 5), "1|ana|NO");
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 5), "1|ana|NO 2|ana|NO 3|ana|NO 4|ana|NO");
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 5), "1|ana|NO 2|ana|NO");
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 5), "1|ana|NO");
}

// Scans at posts 3, 5 and 8 of a chain; "c3" cancels at post 3. Second reads are refused.
TEST_P(Citiri, ACancelTakesBackTheMarksOfTheChain) {
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='X', BifeazaCicluProd='', TipCitiri=0"_s);
    struct {
        const char* Scanari;
        S Posturi; // 3, 5, 8
    } const cazuri[] = {
        {"8", "[auto]|[auto]|ana"},  {"8 c8", "NO|NO|NO"},
        {"8 c8 3", "ana|NO|NO"},     {"8 3", "ana|[auto]|ana"},
        {"8 3 c8", "ana|NO|NO"},     {"5 8 c8", "[auto]|ana|NO"},
        {"8 5 c5", "[auto]|NO|ana"}, {"5 c5 8", "[auto]|[auto]|ana"},
    };
    std::map<int, std::unique_ptr<TDataModuleTalvikClient>> posturi;
    for (const int p : {3, 5, 8}) {
        posturi[p] = Logat(p);
        posturi[p]->ListaPosturiAuto = {99, 3, 5, 8}; // the plant has no post 99
    }
    for (const auto& c : cazuri) {
        for (const QString tabel : {"ferestre", "rame", "profileunice"})
            Proba.Executa(u"UPDATE {P}%1_{Y} SET Post3='NO', Post5='NO', Post8='NO'"_s.arg(tabel));
        for (const QString& pas : QString(c.Scanari).split(' ')) {
            auto& dm = *posturi[pas.right(1).toInt()];
            if (!pas.startsWith('c')) dm.VerificaCodBare_FiindLogat(u"010100030005"_s);
            if (pas.startsWith('c')) dm.AnuleazaCitirea();
        }
        for (const QString rand :
             {"ferestre_{Y} WHERE CodUnicElement=3", "rame_{Y} WHERE NrRama=1 AND CodUnicElement=3",
              "profileunice_{Y} WHERE CodBare='010100030005'"})
            EXPECT_EQ(Valoare(u"SELECT Post3, Post5, Post8 FROM {P}"_s + rand), c.Posturi)
                << c.Scanari << ' ' << rand.toStdString();
    }
}

// Each row has a past of its own: of window 3's rings only the first was read at post 3, and of the order's windows the second.
TEST_P(Citiri, TheChainIsThatOfEachRow) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ion' WHERE CodUnicElement=3"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3Secundar='vechi', Post3Data='2020-01-01'"_s); // of a cancelled read
    Proba.Executa(u"UPDATE {P}Posturi SET TipCitiri=0, BifeazaFerSauAccPerComanda='X' WHERE Cod=8"_s);
    auto dm = Logat(8);
    dm->ListaPosturiAuto = {3, 8};
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 3), "1|[auto]|NO 2|[auto]|NO 3|ion|vechi 4|[auto]|NO");
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE Post3='[auto]' AND Post3Data=Post8Data"_s), "3");
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaFerSauAccPerComanda='' WHERE Cod=8"_s);
    dm->CitesteSetariPost();
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(Marcate(u"rame_{Y}"_s, 3, u"NrRama"_s), "1|[auto]|NO");
}

// Ana has read windows 3 and 4. When window 3 is scanned again, only its read is refused.
TEST_P(Citiri, CommandsWorkOnAnElementWhoseSecondReadIsRefused) {
    Proba.Executa(u"UPDATE {P}Utilizatori SET AnulareCitireProprie='X'"_s);
    const QString ana = u"ANAparola1"_s, ion = u"USER00003parola2"_s;
    struct {
        QString Cine;
        const char* Comenzi;
        S Rand; // Post8, Defect_user, Locatie
    } const cazuri[] = {
        {ana, "CANCEL", "NO||R1"},
        {ana, "DEFECT1", "ana|ana|R1"},
        {ana, "DEFECT1 010100030001 NOTDEFECT", "ana||R1"},
        {ana, "LOCRaft2", "ana||Raft2"},
        {ion, "DEFECT1", "ana|ion|R1"},
        {ion, "LOCRaft2", "ana||Raft2"},
        {ion, "CANCEL", "ana||R1"}, // not his
    };
    for (const char* const blocare :
         {"BlocareRescanare='X', BlocarePeUtilizator=''", "BlocareRescanare='', BlocarePeUtilizator='X'"})
        for (const auto& c : cazuri) {
            Proba.Executa(u"UPDATE {P}Posturi SET TexteDefect='spart', %1 WHERE Cod=8"_s.arg(blocare));
            Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='NO', Defect_user=NULL, Locatie='R1'"_s);
            auto citeste = Logat(8);
            for (const QString cod : {"010100030001", "010100040001"}) citeste->VerificaCodBare_FiindLogat(cod);
            auto dm = Logat(8, c.Cine);
            dm->Proc_ReseteazaAfisari = [&dm] { dm->ReseteazaCodBareGasit(); }; // as the screens do
            dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
            for (const QString& cod : QString(c.Comenzi).split(' ')) dm->VerificaCodBare_FiindLogat(cod);
            EXPECT_FALSE(dm->pnlMesajMare.Visible && dm->pnlMesajMare.Text.contains(u"blocată"_s)) << c.Comenzi;
            EXPECT_EQ(Valoare(u"SELECT Post8, Defect_user, Locatie FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND "
                              "CodUnicElement=3"_s),
                      c.Rand)
                << blocare << ' ' << c.Comenzi;
            EXPECT_EQ(Valoare(u"SELECT Post8 FROM {P}ferestre_{Y} WHERE CodUnicElement=4"_s), "ana");
        }

    // Of a whole order, too, everybody cancels what is theirs.
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaFerSauAccPerComanda='X' WHERE Cod=8"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='NO', Defect_user=NULL"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8='ana', Post8Secundar='NO' WHERE CodUnicElement=4"_s);
    auto dm = Logat(8, ion);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 8), "1|ion|NO 2|ion|NO 3|ion|NO 4|ana|NO");
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 8), "4|ana|NO");
}

// Everything is read at post 5, order 203 in a cycle of its own; then a sash of window 3 of order 201 is cancelled.
TEST_P(Citiri, WhatACancelReaches) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET CodCicluProd=302 WHERE CodUnicComanda=203 OR CodUnicElement=4"_s);
    struct {
        QString Cine, Setare;
        S Ferestre, Rame, Profile; // the rows that are unread afterwards
    } const cazuri[] = {
        {u"USER00003parola2"_s, u"BifeazaCicluProd=''"_s, "", "", ""}, // has no right to
        {u"ANAparola1"_s, u"BifeazaCicluProd=''"_s, "201|3", "3|1", "3|5"},
        {u"ANAparola1"_s, u"BifeazaCicluProd='X'"_s, "201|1\n201|2\n201|3", "", "1|1\n1|1\n3|1\n3|5\n3|9\n4|1"},
        {u"ANAparola1"_s, u"BifeazaCicluProd='', BifeazaFerSauAccPerComanda='X'"_s, "201|1\n201|2\n201|3\n201|4", "",
         "1|1\n3|1\n3|5\n3|9\n4|1"},
    };
    for (const auto& c : cazuri) {
        for (const QString& tabel : {u"ferestre"_s, u"rame"_s, u"profileunice"_s})
            Proba.Executa(u"UPDATE {P}%1_{Y} SET Post5='ana'"_s.arg(tabel));
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=5"_s.arg(c.Setare));
        auto dm = Logat(5, c.Cine);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        const auto necitite = [&](const QString& coloane, const QString& tabel) {
            return Valoare(u"SELECT %1 FROM {P}%2_{Y} WHERE Post5='NO' ORDER BY %1"_s.arg(coloane, tabel));
        };
        EXPECT_EQ(necitite(u"CodUnicComanda, CodUnicElement"_s, u"ferestre"_s), c.Ferestre);
        EXPECT_EQ(necitite(u"CodUnicElement, NrRama"_s, u"rame"_s), c.Rame);
        EXPECT_EQ(necitite(u"CodUnicElement, IDUnicProfil"_s, u"profileunice"_s), c.Profile);
        EXPECT_EQ(dm->CodRefuzat(), c.Ferestre.empty());
    }
}

// Ion has read the first profile of the cutting file and that of order 203; then the file's third one is read and cancelled.
TEST_P(Citiri, ACancelAtAProfilePostTakesBackWhatItsReadHadMarked) {
    struct {
        const char* Setare;
        S Citite, Ramase;
    } const cazuri[] = {
        {"BifeazaCicluProd='X'", "1|ana|NO 3|ana|NO 3|ana|NO 3|ana|NO 4|ana|NO 1|ana|NO", ""},
        {"BifeazaCicluProd='', BifeazaFerSauAccPerComanda='X'", "1|ana|NO 3|ana|NO 3|ana|NO 3|ana|NO 4|ana|NO 1|ion|NO",
         "1|ion|NO"},
        {"BifeazaFerSauAccPerComanda='', BifeazaInOptimizare='X'", "1|ion|NO 3|ana|NO 3|ana|NO 1|ion|NO",
         "1|ion|NO 1|ion|NO"},
    };
    for (const auto& c : cazuri) {
        Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
        Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion', Post1Data=:D WHERE CodUnicElement=1"_s,
                      {u"D"_s, Proba.Azi - 1});
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=1"_s.arg(c.Setare));
        auto dm = Logat(1);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1), c.Citite) << c.Setare;
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1), c.Ramase) << c.Setare;
    }
}

// Scans of the first three profiles of a cutting file, by their numbers in it; "C" cancels the last one.
//   x y z  the same three, scanned by a second handheld with Ana's login; "c" cancels its last scan
//   I A    the badges of Ion, who may not cancel, and of Ana, who may
//   w a    the unread ones are marked: by Ana at the supervisors' console, or by a later post of the chain
//   t      the clock is set back by an hour
//   b      Ion reads the second one, then the clock is set back by an hour
//   v      Ana's reads of the first two come after so many others that their times are a minute ahead
// On MySQL most of a case's scans fall into one second.
TEST_P(Citiri, CancelsInACuttingFile) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    const char* const coduri[] = {"", "010100010001", "010100030001", "010100030005", "010100030009"};
    struct {
        const char* Scanari;
        S Citite;
    } const cazuri[] = {
        {"3C", ""},
        {"13C", "1|ana|NO"},
        {"313C", "1|ana|NO"},         // scanned after it had been read through a higher one
        {"32C", "1|ana|NO 3|ana|NO"}, // it was read through a higher one, which was cut, like those before it
        {"32C3", "1|ana|NO 2|ana|NO 3|ana|NO"},
        {"32C3C", ""},
        {"131C", "2|ana|NO 3|ana|NO"},
        {"133C", "1|ana|NO"},
        {"232C", "1|ana|NO 3|ana|NO"}, // the third one stands, so the first one was cut too
        {"x33C", "1|ana|NO"},
        {"1z3C", "1|ana|NO"},
        {"1y32C", "1|ana|NO 3|ana|NO"},
        {"z12C", "1|ana|NO 3|ana|NO"},
        {"I3AC", "1|ion|NO 2|ion|NO 3|ion|NO"}, // it is not hers
        {"1I3AC", "1|ana|NO 2|ion|NO 3|ion|NO"},
        {"xI3A3C", "1|ana|NO"},
        {"b133C", "1|ana|NO 2|ion|NO"},
        {"343C", "9001|ana|NO"},
        {"v33C", "1|ana|NO 2|ana|NO"},
        // What other scans have marked stays, also where they have marked again what was cancelled.
        {"3ycyC", "1|ana|NO 2|ana|NO"},
        {"2yczC", "1|ana|NO 3|ana|NO"},
        {"2ycxC", "1|ana|NO"},
        {"31C2C32C", "1|ana|NO 3|ana|NO"},
        {"w3C", "1|ana|NO 2|ana|NO"},
        // Whoever scans first: what a cancelled scan had marked stays with a later one further on, and goes with that one.
        {"z2c", "1|ana|NO 2|ana|NO"},
        {"z2c2C", ""},
        {"yI3c", "1|ion|NO 3|ion|NO"},
        {"y3c3C", ""},
        {"y3cxc", "3|ana|NO"},
        {"z12c1C", "2|ana|NO"},
        {"ywc", "3|ana|NO"}, // neither the console's mark nor that of a later post says anything about the others
        {"yac", "3|[auto]|NO"},
        {"yt3c", "1|ana|NO 3|ana|NO"},
        // All that scans of the profile have marked goes, not only the first or the last one.
        {"32C33C", ""},
        {"3yczzc", ""},
    };
    auto alDoilea = Logat(1);
    for (const auto& c : cazuri) {
        Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO', Post1Data=NULL"_s);
        auto dm = Logat(1);
        for (const char* s = c.Scanari; *s; ++s)
            if (*s == 'I' || *s == 'A')
                dm->LoginNVTalvik(*s == 'I' ? u"USER00003parola2"_s : u"ANAparola1"_s, false);
            else if (*s == 'b')
                Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion', Post1Data=:D WHERE CodBare=:C"_s,
                              {u"D"_s, Proba.Azi + 1 / 24.0, u"C"_s, coduri[2]});
            else if (*s == 'v')
                for (int i : {1, 2})
                    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ana', Post1Statie='Statia 1', "
                                  "Post1Data=NOW() + INTERVAL '%1' SECOND WHERE CodBare='%2'"_s.arg(59 + i)
                                      .arg(coduri[i]));
            else if (*s == 'w' || *s == 'a')
                Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1=:U, Post1Secundar='NO', Post1Data=NOW(), "
                              "Post1Statie=:S WHERE Post1='NO' AND CodBare<=:C"_s,
                              {u"U"_s, *s == 'w' ? u"ana"_s : u"[auto]"_s, u"S"_s,
                               *s == 'w' ? QVariant() : u"Statia 1"_s, u"C"_s, coduri[3]});
            else if (*s == 't')
                for (const QString& ora : {u"profileunice_{Y} SET Post1Data=Post1Data"_s, u"log_{Y} SET Data=Data"_s})
                    Proba.Executa(u"UPDATE {P}"_s + ora + u" + INTERVAL '1' HOUR"_s);
            else if (*s == 'c')
                alDoilea->VerificaCodBare_FiindLogat(u"CANCEL"_s);
            else if (*s >= 'x')
                alDoilea->VerificaCodBare_FiindLogat(coduri[*s - 'x' + 1]);
            else
                dm->VerificaCodBare_FiindLogat(*s == 'C' ? "CANCEL" : coduri[*s - '0']);
        EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"NrUnicProfil"_s), c.Citite) << c.Scanari;
    }

    // Other programs read in the same second: Ion the first profile, then Ana all, while a scan here marks only the window.
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
    Proba.Executa(u"UPDATE {P}Posturi SET TipCitiri=0 WHERE Cod=1"_s);
    auto dm = Logat(1);
    dm->VerificaCodBare_FiindLogat(coduri[3]);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion' WHERE CodBare='%1'"_s.arg(coduri[1]));
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"NrUnicProfil"_s), "1|ion|NO");
    // A read that they have cancelled leaves its time behind. The next one gets a later time.
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1Data=NOW() + INTERVAL '20' SECOND WHERE Post1='NO'"_s);
    for (int i : {3, 2}) dm->VerificaCodBare_FiindLogat(coduri[i]);
    EXPECT_EQ(
        Valoare(
            u"SELECT COUNT(*) FROM {P}profileunice_{Y} WHERE Post1='ana' AND Post1Data>NOW() + INTERVAL '15' SECOND"_s),
        "2");
    Proba.Executa(
        u"UPDATE {P}profileunice_{Y} SET Post1='ana', Post1Statie='Statia 1', Post1Data=(SELECT MAX(Data) FROM "
        "{P}log_{Y} WHERE CodBare='%1') WHERE Post1<>'NO'"_s.arg(coduri[3]));
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"NrUnicProfil"_s), "1|ana|NO 3|ana|NO");
    // Ana marks the first one at the console in the very second in which she reads at a station without a name.
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
    dm->SetNumeStatie({});
    dm->VerificaCodBare_FiindLogat(coduri[3]);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1Statie=NULL WHERE CodBare='%1'"_s.arg(coduri[1]));
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"NrUnicProfil"_s), "1|ana|NO");
}

// While one device scans a profile of the file, another one scans and cancels too: before the first one holds the file, or
// after that, and then it has to wait. Digits are the file's profiles, "C" cancels the last one.
TEST_P(Citiri, CancelsBesideAnotherStation) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    const QString coduri[] = {u"010100010001"_s, u"010100030001"_s, u"010100030005"_s};
    const auto codurile = [&](const S& scanari) {
        QStringList lista;
        for (const char c : scanari) lista << (c == 'C' ? u"CANCEL"_s : coduri[c - '1']);
        return lista;
    };
    struct {
        S Intai, Intre;  // scans of the other device: before, and during the first one's first scan
        S Scanari;       // of the first device
        S Inainte, Dupa; // the profiles that are read in the end
    } const cazuri[] = {
        {"", "2", "3C", "12", "12"},      {"", "2", "33C", "12", "12"},
        {"", "3", "2C", "13", "13"},      {"", "3", "22C", "13", "13"},
        {"", "2", "22C", "", ""},         {"3", "", "3C", "", ""},
        {"2", "C", "3C", "", ""},         {"2", "C", "33C", "", ""},
        {"21C", "2C1", "3C", "1", "1"},   // as many are unread as before, but not the same
        {"121", "C1", "33C", "12", "12"}, // an earlier one is cancelled and read again
        {"31C", "3C", "3", "123", ""},    // the scanned one was read before
        {"31C", "3C", "2", "12", "12"},
    };
    const QString citite = u"SELECT NrUnicProfil FROM {P}profileunice_{Y} WHERE Post1<>'NO' ORDER BY NrUnicProfil"_s;
    const QString ana = u"ANAparola1"_s, ion = u"USER00003parola2"_s; // Ion may not cancel
    struct {
        QString Cine, Statie, Opti; // the optimisation of the second profile: older rows have none
    } const dispozitive[] = {{ana, u"Statia 1"_s, u"1"_s},
                             {ana, u"Statia 2"_s, u"1"_s},
                             {ion, u"Statia 1"_s, u"1"_s},
                             {ana, u"Statia 1"_s, u"NULL"_s}};
    for (const auto& [cine, statie, opti] : dispozitive) {
        Proba.Executa(u"UPDATE {P}profile_{Y} SET NrOpti=%1 WHERE CodBare='%2'"_s.arg(opti, coduri[1]));
        TAltDispozitiv altul([&] {
            auto dm = Proba.Logat(1, cine);
            dm->SetNumeStatie(statie);
            return dm;
        });
        auto dm = Logat(1);
        for (const auto& c : cazuri)
            for (const bool inainte : {true, false}) {
                if (cine == ion && (c.Intai + c.Intre).find('C') != S::npos) continue;
                Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO', Post1Data=NULL, Post1Statie=NULL"_s);
                Proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
                altul.IncepeScanarea(codurile(c.Intai));
                altul.Asteapta();
                InainteDe(*dm, inainte ? BlocareaFisierului() : u"SELECT COUNT(*), (SELECT MAX"_s, [&] {
                    altul.IncepeScanarea(codurile(c.Intre));
                    if (inainte)
                        altul.Asteapta();
                    else
                        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // enough, if it didn't have to wait
                });
                for (const QString& cod : codurile(c.Scanari)) {
                    dm->VerificaCodBare_FiindLogat(cod);
                    altul.Asteapta();
                }
                EXPECT_EQ(Proba.Randuri(citite).remove('\n').toStdString(), inainte ? c.Inainte : c.Dupa)
                    << cine.toStdString() << ' ' << statie.toStdString() << ' ' << c.Intai << ' ' << c.Intre << ' '
                    << c.Scanari << ' ' << inainte;
            }
    }
}

// They have nothing in common, whether their rows hold 0 or no number.
TEST_P(Citiri, ProfilesInNoCuttingFile) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    Proba.Executa(u"UPDATE {P}profile_{Y} SET NrFisierCNC=0, NrUnicProfil=0, NrOpti=0"_s);
    for (const QString& numar : {u"0"_s, u"NULL"_s}) {
        Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO', NrFisierCNC=%1, NrUnicProfil=%1"_s.arg(numar));
        auto dm = Logat(1);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1, u"IDUnicProfil"_s), "5|ana|NO") << numar.toStdString();
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1), "") << numar.toStdString();
    }
}

// Another saw has a file of the same number: the profile of window 4 is its first, that of order 203 its second.
TEST_P(Citiri, TwoCuttingFilesOfTheSameNumber) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    Proba.Executa(u"UPDATE {P}profile_{Y} SET NrFisierCNC=7, NrOpti=2 WHERE NrFisierCNC=8"_s);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET NrFisierCNC=7 WHERE NrFisierCNC=8"_s);
    const auto citite = [&] { return Marcate(u"profileunice_{Y}"_s, 1, u"CodBare"_s); };
    const S alDoilea = "010100040001|ana|NO 010300010001|ana|NO",
            toate = "010100010001|ana|NO 010100030001|ana|NO 010100030005|ana|NO " + alDoilea;
    auto dm = Logat(1);
    dm->VerificaCodBare_FiindLogat(u"010300010001"_s);
    EXPECT_EQ(citite(), alDoilea);
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(citite(), toate);
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(citite(), alDoilea);

    // Plants that have been updated lack the optimisation of older profiles: the file's number has to do.
    Proba.Executa(u"UPDATE {P}profile_{Y} SET NrOpti=NULL"_s);
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
    dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(citite(), toate);
}

// Last month's first optimisation has a cutting file of the same number as this month's. The months' tables list the orders
// that were cut; an older one, which can't, has such a file too.
TEST_P(Citiri, CuttingFilesOfTwoMonthsWithTheSameNumbers) {
    TProbaProductie proba(GetParam(), true);
    const TDateTime azi = TDateTime::Now();
    const QString luna = TDataModuleTalvikClient::NumeTabelOptimizari(azi),
                  lunaTrecuta = TDataModuleTalvikClient::NumeTabelOptimizari(azi.AddMonths(-1));
    proba.Executa(u"CREATE TABLE %1 AS SELECT * FROM %2 WHERE 1=0"_s.arg(lunaTrecuta, luna));
    const QString lunaVeche = TDataModuleTalvikClient::NumeTabelOptimizari(azi.AddMonths(-2));
    proba.Executa(u"CREATE TABLE %1 AS SELECT NrOpti, NrFisierCNC, Opti_NDR FROM %2 WHERE 1=0"_s.arg(lunaVeche, luna));
    proba.Executa(u"INSERT INTO %1 (NrOpti, NrFisierCNC) VALUES (1, 7)"_s.arg(lunaVeche));
    proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET CodUnicOferta=103 WHERE NrFisierCNC=8"_s);
    for (const QString& tabel : {u"profile"_s, u"profileunice"_s})
        proba.Executa(u"UPDATE {P}%1_{Y} SET NrFisierCNC=7 WHERE NrFisierCNC=8"_s.arg(tabel));

    const QString din101 = u"010100010001 010100030001 010100030005"_s, din103 = u"010100040001 010300010001"_s,
                  toate = u"010100010001 010100030001 010100030005 010100040001 010300010001"_s;
    struct {
        const char *Luna, *LunaTrecuta;
        QString Cod, Citite;
    } const cazuri[] = {
        {"|101|103|", "|102|", u"010100030005"_s, toate},  // one file
        {"|101|", "|103|", u"010100030005"_s, din101},     // two
        {"|101|", "|103|", u"010300010001"_s, din103},     // from the other side
        {"|101|", "|102|103|", u"010100030005"_s, din101}, // with a third order
        {"", "|103|", u"010100030005"_s, din101},          // the scanned profile's month lists no orders
        // An order that was cut in both: nothing tells which of its profiles are whose.
        {"|101|103|", "|103|", u"010100030005"_s, din101},
        {"|101|103|", "|103|", u"010300010001"_s, u"010300010001"_s},
        {"|101|103|", "|101|103|", u"010100030005"_s, u"010100030005"_s},
        // The file's first profile.
        {"|101|", "|103|", u"010100010001"_s, u"010100010001"_s},
    };
    auto dm = proba.Logat(1);
    const auto citite = [&] {
        return proba.Randuri(u"SELECT CodBare FROM {P}profileunice_{Y} WHERE Post1<>'NO' ORDER BY CodBare"_s)
            .replace('\n', ' ');
    };
    for (const auto& c : cazuri) {
        for (const auto& [tabel, oferte] : {std::pair(luna, c.Luna), {lunaTrecuta, c.LunaTrecuta}}) {
            proba.Executa(u"DELETE FROM "_s + tabel);
            proba.Executa(
                u"INSERT INTO %1 (NrOpti, NrFisierCNC, CoduriUniceOferta, Opti_NDR) VALUES (1, 7, '%2', :R)"_s.arg(
                    tabel, oferte),
                {u"R"_s, ArhiveazaStreamZip(oferte)});
        }
        for (const int scanari : {1, 2}) {
            proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
            for (int i = 0; i < scanari; ++i) dm->VerificaCodBare_FiindLogat(c.Cod);
            EXPECT_EQ(citite(), c.Citite) << c.Luna << c.LunaTrecuta << scanari;
            // The same user had read the others earlier: they stay.
            proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ana', Post1Statie='Statia 1', Post1Data=:D WHERE "
                          "Post1='NO' AND NrUnicProfil<9000"_s,
                          {u"D"_s, azi - 1});
            dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
            QStringList celelalte = toate.split(' ');
            celelalte.removeIf([&](const QString& cod) { return c.Citite.contains(cod); });
            EXPECT_EQ(citite(), celelalte.join(' ')) << c.Luna << c.LunaTrecuta << scanari;
        }
    }

    // A later scan in the other file says nothing about what a cancelled one had marked.
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
    for (const QString& cod : {u"010100030001"_s, u"010300010001"_s, u"010100030001"_s, u"CANCEL"_s})
        dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(citite(), din103);

    // Profiles that are scanned one by one, in the order of the saw, need no look at the lists.
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion' WHERE CodUnicOferta=103"_s);
    int intrebari = 0;
    dm->NVConn().ucDL().BeforeExecute = [&](const QString& sql) { intrebari += sql.contains(luna); };
    for (const QString& cod : din101.split(' ')) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(intrebari, 0);
    dm->NVConn().ucDL().BeforeExecute = nullptr;

    // Somebody else reads the scanned profile at that moment, while one of the other file is unread.
    auto altul = proba.Logat(1);
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO' WHERE CodUnicOferta=101 OR CodBare='010100040001'"_s);
    InainteDe(*dm, BlocareaFisierului(), [&] { altul->VerificaCodBare_FiindLogat(u"010100030005"_s); });
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(citite(), din101 + u" 010300010001"_s);

    // The cutting report is that of the profile's own file.
    const QTemporaryDir folder;
    QFile raport(folder.filePath(u"Opti.pdf"_s));
    dm->VerificaCodBare_FiindLogat(u"010300010001"_s);
    EXPECT_TRUE(dm->SalveazaRaportOpti(raport.fileName()));
    ASSERT_TRUE(raport.open(QIODevice::ReadOnly));
    EXPECT_EQ(raport.readAll(), "|103|");

    // A table is removed while the station is at work, and another starts without it. Handhelds scan in a transaction.
    proba.Executa(u"DROP TABLE "_s + lunaVeche);
    for (int i = 0; i < 2; ++i, dm = proba.Logat(1)) {
        proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO'"_s);
        dm->NVConn().ucDL().AllOrNothing([&] { dm->VerificaCodBare_FiindLogat(u"010100030005"_s); });
        EXPECT_EQ(citite(), din101);
    }

    // That was last year, as the log knows.
    proba.Executa(u"INSERT INTO {P}log_{Y-1} SELECT * FROM {P}log_{Y}"_s);
    proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
    dm = proba.Logat(1);
    for (const QString& cod : {u"010100030005"_s, u"CANCEL"_s}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(citite(), "");

    // Last year's log has been made by an older version, which knew no posts; then there is no log at all.
    for (const QString& sql :
         {u"ALTER TABLE {P}log_{Y-1} DROP COLUMN Post"_s, u"DROP TABLE {P}log_{Y-1}, {P}log_{Y}"_s}) {
        proba.Executa(sql);
        dm = proba.Logat(1);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(citite(), din101);
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        EXPECT_EQ(citite(), "") << sql.toStdString();
    }

    // A copy of an order can keep its code, and its windows their numbers: the profile of the other order stays unread.
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='NO', CodUnicOferta=103"_s);
    proba.Executa(u"UPDATE %1 SET CoduriUniceOferta='|103|'"_s.arg(luna));
    dm->VerificaCodBare_FiindLogat(u"010300010001"_s);
    EXPECT_EQ(citite(), u"010300010001"_s);

    // Nor does a second scan mark it, where both have one bar code.
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion' WHERE CodBare<>'010100040001'"_s);
    proba.Executa(u"UPDATE {P}profileunice_{Y} SET CodBare='010300010001' WHERE CodBare='010100040001'"_s);
    dm->VerificaCodBare_FiindLogat(u"010300010001"_s);
    EXPECT_EQ(proba.Randuri(u"SELECT COUNT(*) FROM {P}profileunice_{Y} WHERE Post1='NO'"_s), "1");
}

// The second of the file's three profiles belongs to an order of last year.
TEST_P(Citiri, ACuttingFileOfTwoYears) {
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
    for (const QString& tabel : {u"profile"_s, u"profileunice"_s}) {
        const QString alDoilea = u" FROM {P}%1_{Y} WHERE CodBare='010100030001'"_s.arg(tabel);
        Proba.Executa(u"INSERT INTO {P}%1_{Y-1} SELECT *"_s.arg(tabel) + alDoilea);
        Proba.Executa(u"DELETE"_s + alDoilea);
    }
    const auto citite = [&] {
        return Marcate(u"profileunice_{Y-1}"_s, 1, u"NrUnicProfil"_s) + " / " +
               Marcate(u"profileunice_{Y}"_s, 1, u"NrUnicProfil"_s);
    };
    auto dm = Logat(1);
    IncetinesteServerul(*dm);
    for (const int scanari : {1, 2}) { // a read is also cancelled after a later scan
        for (int i = 0; i < scanari; ++i) dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(citite(), "2|ana|NO / 1|ana|NO 3|ana|NO");
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        EXPECT_EQ(citite(), " / ") << scanari;
    }
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(citite(), "2|ana|NO / 1|ana|NO");
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(citite(), " / ");

    // The third one is cancelled, the second one stands, and the first one with it.
    for (const QString& cod : {u"010100030005"_s, u"010100030001"_s, u"010100030005"_s, u"CANCEL"_s})
        dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(citite(), "2|ana|NO / 1|ana|NO");
    for (const QString& cod : {u"010100030001"_s, u"CANCEL"_s}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(citite(), " / ");

    // Two reads at once, each in a table of its own.
    Proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1='ion' WHERE CodBare='010100010001'"_s);
    Logat(1)->VerificaCodBare_FiindLogat(u"010100030001"_s);
    dm = Logat(1);
    for (const QString& cod : {u"010100030005"_s, u"010100030005"_s, u"CANCEL"_s}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(citite(), "2|ana|NO / 1|ion|NO");
    for (const QString& tabel : {u"profileunice_{Y-1}"_s, u"profileunice_{Y}"_s})
        Proba.Executa(u"UPDATE {P}%1 SET Post1='NO'"_s.arg(tabel));

    // Last year there was another file of the same number, from another optimisation or from one of the same number.
    for (const QString& alta : {u"profile_{Y-1} SET NrOpti=2"_s, u"profileunice_{Y-1} SET Data='{Y-1}-01-08'"_s}) {
        Proba.Executa(u"UPDATE {P}profile_{Y-1} SET NrOpti=1"_s);
        Proba.Executa(u"UPDATE {P}"_s + alta);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        EXPECT_EQ(citite(), " / 1|ana|NO 3|ana|NO");
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    }
}

// Around New Year a cycle holds windows of both years, whichever of them is scanned.
TEST_P(Citiri, ACycleOfTwoYears) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET CodCicluProd=301, Locatie='R9'"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET CodCicluProd=302 WHERE CodUnicElement<>3"_s);
    for (const QString& cod : {u"010100030001"_s, u"009900010001"_s}) {
        auto dm = Logat(5);
        dm->SetLocatie(u"S5"_s);
        IncetinesteServerul(*dm);
        dm->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 5), "3|ana|NO") << cod.toStdString();
        EXPECT_EQ(Marcate(u"ferestre_{Y-1}"_s, 5), "1|ana|NO") << cod.toStdString();
        EXPECT_EQ(
            Valoare(u"SELECT COUNT(*) FROM (SELECT Post5Data FROM {P}ferestre_{Y} WHERE Post5='ana' UNION SELECT "
                    "Post5Data FROM {P}ferestre_{Y-1} WHERE Post5='ana' UNION SELECT Data FROM {P}log_{Y}) Ore"_s),
            "1");
        const QString locatii = u"SELECT Locatie, LocatiiTrecute FROM {P}ferestre_{Y-1}"_s;
        EXPECT_EQ(Valoare(locatii), "S5|R9 ()") << cod.toStdString();
        dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
        EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 5) + Marcate(u"ferestre_{Y-1}"_s, 5), "") << cod.toStdString();
        EXPECT_EQ(Valoare(locatii), "R9|") << cod.toStdString();
    }
}

TEST_P(Citiri, ADefectCoversWhatWasChosenAndStopsReads) {
    struct {
        TTipDefect Tip;
        S Rame, Profile;
    } const cazuri[] = {
        {TTipDefect::FerAccTerm, "", ""}, {TTipDefect::Rama, "3|1", ""}, {TTipDefect::Profil, "", "3|5"}};
    for (const auto& c : cazuri) {
        for (const QString& tabel : {u"ferestre"_s, u"rame"_s, u"profileunice"_s})
            Proba.Executa(u"UPDATE {P}%1_{Y} SET Defect_user=NULL"_s.arg(tabel));
        auto dm = Logat(3);
        dm->Proc_DEFECT_Info = [&](bool) {
            return std::optional(TDataModuleTalvikClient::TInfoDefect{c.Tip, u"rupt"_s});
        };
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='NO'"_s);
        dm->VerificaCodBare_FiindLogat(u"010100030005"_s);
        dm->VerificaCodBare_FiindLogat(u"DEFECT"_s);
        EXPECT_EQ(Valoare(u"SELECT CodUnicElement, NrRama FROM {P}rame_{Y} WHERE Defect_user='ana'"_s), c.Rame);
        EXPECT_EQ(Valoare(u"SELECT CodUnicElement, IDUnicProfil FROM {P}profileunice_{Y} WHERE Defect_user='ana'"_s),
                  c.Profile);
    }
    Logat(8)->VerificaCodBare_FiindLogat(u"010100030005"_s);
    Logat(1)->VerificaCodBare_FiindLogat(u"010100030005"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 8), "");
    EXPECT_EQ(Marcate(u"profileunice_{Y}"_s, 1), "");
}

// Also when other codes came between the element's and its answers.
TEST_P(Citiri, AReadPrintsAndTellsOtherProgramsItsCode) {
    QTemporaryDir folder;
    auto dm = Logat(4);
    dm->CaleFisierBarcodeTXT = folder.path();
    dm->PrintDocXAuto = 2;
    std::vector<int> tiparite;
    dm->Proc_PRINTDOC = [&](int n) { tiparite.push_back(n); };
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    dm->VerificaCodBare_FiindLogat(u"DOC2"_s);
    EXPECT_TRUE(tiparite.empty());
    dm->SalveazaRaspunsuri({u"Da"_s, u"-"_s});
    EXPECT_EQ(tiparite, std::vector{2});
    QFile fisier(folder.filePath(u"Barcode.txt"_s));
    ASSERT_TRUE(fisier.open(QIODevice::ReadOnly));
    EXPECT_EQ(fisier.readAll(), "010100030001");

    // The read stands when neither works. The operator is told, and doesn't wait.
    dm->SalveazaRaspunsuri({u"Da"_s, u"-"_s});
    EXPECT_FALSE(dm->pnlMesajMare.Visible);
    dm->Proc_PRINTDOC = [](int) { throw EMesajUtilizator(u"fara hartie"_s); };
    for (const QString& text : {u"fara hartie"_s, folder.filePath(u"lipsa/Barcode.txt"_s)}) {
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post4='NO'"_s);
        QElapsedTimer ceas;
        ceas.start();
        dm->SalveazaRaspunsuri({u"Da"_s, u"-"_s});
        EXPECT_LT(ceas.elapsed(), 900);
        EXPECT_FALSE(dm->CodRefuzat());
        EXPECT_TRUE(dm->pnlMesajMare.Text.contains(text)) << dm->pnlMesajMare.Text.toStdString();
        EXPECT_NE(dm->pnlMesajMare.OutColor, cmRosu);
        EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 4), "3|ana|NO");
        dm->CaleFisierBarcodeTXT = folder.filePath(u"lipsa"_s);
    }
}

// Sessions of one server share process, computer and often the post.
TEST(CitiriFaraServer, AnotherSessionsReadDoesNotVouchForALostOne) {
    TProbaProductie proba(u"PostgreSQL"_s, true);
    auto ana = proba.Logat(8);
    ana->VerificaCodBare_FiindLogat(u"010100010001"_s);
    proba.Logat(8, u"USER00003parola2"_s)->VerificaCodBare_FiindLogat(u"010100030001"_s);
    proba.Executa(u"CREATE FUNCTION moare() RETURNS trigger LANGUAGE plpgsql AS "
                  "'BEGIN PERFORM pg_terminate_backend(pg_backend_pid()); PERFORM pg_sleep(5); RETURN NULL; END'"_s);
    proba.Executa(u"CREATE CONSTRAINT TRIGGER la_commit AFTER INSERT ON {P}log_{Y} INITIALLY DEFERRED "
                  "FOR EACH ROW EXECUTE FUNCTION moare()"_s);
    EXPECT_THROW(ana->VerificaCodBare_FiindLogat(u"010100030001"_s), ESqlError);
    EXPECT_THROW(ana->VerificaCodBare_FiindLogat(u"010100010001"_s), ESqlError); // nor does its own earlier read
}

// The exporter makes a week's tables when the workstations are at work already.
TEST_P(Citiri, TextsOfATableThatWasMadeAMomentAgo) {
    TProbaProductie proba(GetParam(), true);
    proba.Executa(u"UPDATE {P}Posturi SET NrTextFer='1' WHERE Cod=8"_s);
    proba.Executa(u"CREATE TABLE {P}pastrate AS SELECT * FROM {P}ferestre2_{W}"_s);
    proba.Executa(u"DROP TABLE {P}ferestre2_{W}"_s);
    auto dm = proba.Post(8);
    dm->LoginNVTalvik(u"ANAparola1"_s, true);
    proba.Executa(u"CREATE TABLE {P}ferestre2_{W} AS SELECT * FROM {P}pastrate"_s);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    ASSERT_TRUE(dm->uqFerAccTerm->FindField(u"Text1"_s));
    EXPECT_EQ(dm->uqFerAccTerm->FieldByName(u"Text1"_s).AsString(), "Text fereastra 2");
}

// And a year's, on the first working day.
TEST_P(Citiri, AnElementOfAYearWhoseTablesWereMadeAMomentAgo) {
    TProbaProductie proba(GetParam(), true);
    proba.Executa(u"CREATE TABLE {P}pastrate AS SELECT * FROM {P}profile_{Y}"_s);
    proba.Executa(u"DROP TABLE {P}profile_{Y}"_s);
    auto dm = proba.Logat(8);
    proba.Executa(u"CREATE TABLE {P}profile_{Y} AS SELECT * FROM {P}pastrate"_s);
    EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(u"010100030001"_s));
    EXPECT_EQ(proba.Randuri(u"SELECT Post8 FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 AND CodUnicElement=3"_s),
              u"ana"_s);
}

// And a month's, with its first cutting file.
TEST_P(Citiri, TheCuttingReportOfAMonthWhoseTableWasMadeAMomentAgo) {
    TProbaProductie proba(GetParam(), true);
    const QString luna = TDataModuleTalvikClient::NumeTabelOptimizari(TDateTime::Now());
    proba.Executa(u"ALTER TABLE %1 RENAME TO pastrat"_s.arg(luna));
    auto dm = proba.Logat(8);
    proba.Executa(u"ALTER TABLE pastrat RENAME TO "_s + luna);
    proba.Executa(u"INSERT INTO %1 (NrOpti, NrFisierCNC, Opti_NDR) VALUES (1, 7, :R)"_s.arg(luna),
                  {u"R"_s, ArhiveazaStreamZip("bare")});
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    const QTemporaryDir folder;
    EXPECT_TRUE(dm->SalveazaRaportOpti(folder.filePath(u"Opti.pdf"_s)));
}

TEST(CitiriFaraServer, LogTimesOfTheHourThatComesTwice) {
    TProbaProductie proba(u"PostgreSQL"_s);
    for (const int minutePanaLaSfarsit : {30, -30}) {
        const TSummerTimeEnds zona(minutePanaLaSfarsit);
        auto dm = proba.Logat(8);
        dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
        EXPECT_EQ(proba.Randuri(u"SELECT Actiune, ABS(EXTRACT(EPOCH FROM Data-NOW()))<600 FROM {P}log_{Y} ORDER BY "
                                "Actiune"_s),
                  u"InregistreazaCitirea|True\nLogin|True"_s)
            << minutePanaLaSfarsit;
        EXPECT_EQ(proba.Randuri(u"SELECT ABS(EXTRACT(EPOCH FROM Post8Data-NOW()))<600 FROM {P}ferestre_{Y} WHERE "
                                "Post8='ana'"_s),
                  u"True"_s)
            << minutePanaLaSfarsit;

        // A read in a cutting file is cancelled almost an hour later. What another one stands for gets that one's very time.
        proba.Executa(u"UPDATE {P}Posturi SET BifeazaInOptimizare='X' WHERE Cod=1"_s);
        dm = proba.Logat(1);
        for (const QString& cod : {u"010100030005"_s, u"010100030001"_s}) dm->VerificaCodBare_FiindLogat(cod);
        proba.Executa(u"UPDATE {P}log_{Y} SET Data=Data-INTERVAL '59 minutes'"_s);
        proba.Executa(u"UPDATE {P}profileunice_{Y} SET Post1Data=Post1Data-INTERVAL '59 minutes'"_s);
        for (const QString& cod : {u"010100030005"_s, u"CANCEL"_s}) dm->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(
            proba.Randuri(u"SELECT COUNT(*), COUNT(DISTINCT Post1Data) FROM {P}profileunice_{Y} WHERE Post1<>'NO'"_s),
            "2|1")
            << minutePanaLaSfarsit;
        for (const QString& cod : {u"010100030001"_s, u"CANCEL"_s}) dm->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(proba.Randuri(u"SELECT CodBare FROM {P}profileunice_{Y} WHERE Post1<>'NO'"_s), "")
            << minutePanaLaSfarsit;
        proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
    }
}

TEST_P(Citiri, APostRefusesASecondRead) {
    struct {
        const char* Setare;
        const char* Cine;
        S User, Text;
        bool Scris;
    } const cazuri[] = {
        {"BlocareRescanare='X'", "USER00003parola2", "ana", "Rescanare blocată. Scanat anterior de ana", false},
        {"BlocareRescanare='X'", "ANAparola1", "ana", "Rescanare blocată. Scanat anterior de ana", false},
        {"BlocareRescanare='', BlocarePeUtilizator='X'", "USER00003parola2", "ana", "Înregistrare blocată pe ana",
         false},
        {"BlocareRescanare='', BlocarePeUtilizator='X'", "ANAparola1", "ana", "", true},
        {"BlocareRescanare='', BlocarePeUtilizator=''", "USER00003parola2", "ion", "", true},
    };
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='' WHERE Cod=8"_s);
    Logat(8)->VerificaCodBare_FiindLogat(u"010100030001"_s);
    for (const auto& c : cazuri) {
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=8"_s.arg(c.Setare));
        auto dm = Logat(8, c.Cine);
        dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
        EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 8), "3|" + c.User + "|NO") << c.Setare;
        EXPECT_EQ(dm->pnlMesajMare.Visible ? dm->pnlMesajMare.Text.toStdString() : "", c.Text);
        EXPECT_EQ(Log().empty(), !c.Scris) << c.Setare << Log();
    }
}

// A post with questions waits for the answers.
TEST_P(Citiri, AnswersAreStoredWithTheRead) {
    auto dm = Logat(4);
    EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(u"010100030001"_s));
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 4), "");
    int rezultate = 0;
    dm->Proc_CANCEL = [&] { ++rezultate; };
    dm->SalveazaRaspunsuri({u"Da"_s, u"zgarietura"_s});
    EXPECT_EQ(dm->NrCitiriPostCurent().CititeAzi, 1);
    EXPECT_EQ(rezultate, 1);
    EXPECT_EQ(Valoare(u"SELECT Post4, Raspuns1, Raspuns2 FROM {P}ferestre_{Y} WHERE CodUnicElement=3"_s),
              "ana|Da|zgarietura");

    // A question of length 0 is asked, but its answer has no column.
    Proba.Executa(u"INSERT INTO {P}IntrebariFormular (Numar, Intrebare, Lungime) VALUES (9, 'Curat?', 0)"_s);
    Proba.Executa(u"UPDATE {P}Posturi SET NrIntreb='9,1' WHERE Cod=4"_s);
    auto cuTrei = Logat(4);
    cuTrei->VerificaCodBare_FiindLogat(u"010100040001"_s);
    cuTrei->SalveazaRaspunsuri({u"Da"_s, u"Nu"_s});
    EXPECT_EQ(Valoare(u"SELECT Post4, Raspuns1 FROM {P}ferestre_{Y} WHERE CodUnicElement=4"_s), "ana|Nu");

    // A read of the whole order or cycle has the answers of one window.
    for (const char* const setare : {"BifeazaFerSauAccPerComanda='X'", "BifeazaCicluProd='X'"}) {
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post4='NO', Raspuns1=NULL"_s);
        Proba.Executa(u"UPDATE {P}Posturi SET %1 WHERE Cod=4"_s.arg(setare));
        auto dm = Logat(4);
        dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
        dm->SalveazaRaspunsuri({u"Da"_s, u"Curat"_s});
        EXPECT_EQ(Valoare(u"SELECT CodUnicElement, Raspuns1 FROM {P}ferestre_{Y} WHERE Raspuns1<>''"_s), "3|Curat");
        EXPECT_GE(Valoare(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE Post4='ana'"_s), "4");
    }

    // A read that comes too late leaves the first one's answers.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post4='NO'"_s);
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaCicluProd='', BifeazaFerSauAccPerComanda='', BlocareRescanare='X'"_s);
    auto ana = Logat(4), ion = Logat(4, u"USER00003parola2"_s);
    for (auto* operatorul : {ana.get(), ion.get()}) operatorul->VerificaCodBare_FiindLogat(u"010100030001"_s);
    ion->SalveazaRaspunsuri({u"Da"_s, u"Spart"_s});
    ana->SalveazaRaspunsuri({u"Da"_s, u"Curat"_s});
    EXPECT_EQ(ana->pnlMesajMare.Text, u"Rescanare blocată. Scanat anterior de ion"_s);
    EXPECT_EQ(Valoare(u"SELECT Post4, Raspuns1 FROM {P}ferestre_{Y} WHERE Post4<>'NO'"_s), "ion|Spart");

    // The questions are those of windows: nothing else waits for them.
    Proba.Executa(u"UPDATE {P}Posturi SET NrIntreb='1'"_s);
    for (const auto& [post, cod] : {std::pair(6, u"T0101000300001"_s), {7, u"010100050000"_s}}) {
        auto faraIntrebari = Logat(post);
        faraIntrebari->VerificaCodBare_FiindLogat(cod);
        EXPECT_FALSE(faraIntrebari->CodRefuzat());
    }
    EXPECT_EQ(Marcate(u"termopane_{Y}"_s, 6, u"NrTermopan"_s), "1|ana|NO");
    EXPECT_EQ(Marcate(u"accesorii_{Y}"_s, 7), "5|ana|NO");
}

// Command codes after a scan: what they call, what the panel says, what the row holds.
TEST_P(Citiri, CommandCodes) {
    Proba.Executa(u"UPDATE {P}Posturi SET TexteDefect=:t WHERE Cod=3"_s, {u"t"_s, u"zgariat\nspart\nstramb"_s});
    struct {
        const char* Comenzi;
        S Chemate, Panou, Rand; // Post3, Defect_user, Defect_info, Defect_user_cancel, Defect_user_ok
    } const cazuri[] = {
        {"DOC3 doc07 PRINTDOC2 PGUP PGDOWN", "D3 D7 P2 U J ", "", "ana||||"},
        {"CANCEL", "R C ", "Fereastra 2 - ANULAT", "NO||||"},
        {"DEFECT2", "R C ", "Fereastra 2 - DEFECT\r\nspart", "ana|ana|spart||"},
        {"DEFECT7", "?1 R C ", "Fereastra 2 - DEFECT\r\ntext scris", "ana|ana|text scris||"},
        {"DEFECT1 CANCEL", "R C ", "Scanați întâi un element!", "ana|ana|zgariat||"}, // closed: needs a new scan
        {"DEFECT1 010100030001 NOTDEFECT", "R C ?0 R C ", "Fereastra 2 - OK", "ana|||ana|"},
        {"DEFECT1 010100030001 CORRECTED", "R C ?0 R C ", "Fereastra 2 - CORECTAT", "ana||zgariat||ana"},
    };
    for (const auto& c : cazuri) {
        Proba.Executa(
            u"UPDATE {P}ferestre_{Y} SET Post3='NO', Defect_user=NULL, Defect_info=NULL, Defect_user_cancel=NULL, "
            "Defect_user_ok=NULL"_s);
        auto dm = Logat(3);
        dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
        S chemate;
        dm->Proc_DOC = [&](int n) { chemate += "D" + std::to_string(n) + " "; };
        dm->Proc_PRINTDOC = [&](int n) { chemate += "P" + std::to_string(n) + " "; };
        dm->Proc_PGUP = [&] { chemate += "U "; };
        dm->Proc_PGDOWN = [&] { chemate += "J "; };
        dm->Proc_CANCEL = [&] { chemate += "C "; };
        dm->Proc_ReseteazaAfisari = [&] { chemate += "R "; };
        dm->Proc_DEFECT_Info = [&](bool cuText) -> std::optional<TDataModuleTalvikClient::TInfoDefect> {
            chemate += cuText ? "?1 " : "?0 ";
            return TDataModuleTalvikClient::TInfoDefect{TTipDefect::FerAccTerm, cuText ? "text scris" : ""};
        };
        for (const QString& cod : QString(c.Comenzi).split(' ')) dm->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(chemate, c.Chemate) << c.Comenzi;
        EXPECT_EQ(dm->pnlMesajMare.Visible ? dm->pnlMesajMare.Text.toStdString() : "", c.Panou) << c.Comenzi;
        EXPECT_EQ(
            Valoare(u"SELECT Post3, Defect_user, Defect_info, Defect_user_cancel, Defect_user_ok FROM {P}ferestre_{Y} "
                    "WHERE CodUnicElement=3 AND CodUnicComanda=201"_s),
            c.Rand)
            << c.Comenzi;
    }
    auto dm = Logat(3);
    EXPECT_THROW(dm->VerificaCodBare_FiindLogat(u"DOCA"_s), EConvertError);
    EXPECT_THROW(dm->VerificaCodBare_FiindLogat(u"PRINTDOC"_s), EConvertError);
}

// What is not done is never answered as done: the operator reads why, below the documents, and the element stays open.
TEST_P(Citiri, RefusalsTellTheirReason) {
    const int preaMare = Proba.Post(3)->NVConn().NrMaxPosturi() + 1;
    const S faraPost = "Postul " + std::to_string(preaMare) + " nu există!";
    const QString ana = u"ANAparola1"_s, ion = u"USER00003parola2"_s; // Ion may not cancel
    const QString defect = u"UPDATE {P}%1_{Y} SET Defect_user='%2', Defect_info='spart' WHERE CodUnicElement=3"_s;
    struct {
        QString Cine;
        int Post;
        QString Pregatire;
        const char* Coduri; // the last one is refused
        S Motiv;
        bool CuElement = true;
    } const cazuri[] = {
        {ana, preaMare, {}, "010100030001", faraPost},
        {ana, preaMare, {}, "010100030001 CANCEL", faraPost},
        {ana, 2, {}, "T0101000300001", "La acest post se citesc doar: Rame"},
        {ana, 2, {}, "010100050000", "La acest post se citesc doar: Rame"},
        {ana, 1, {}, "010100050000", "La acest post se citesc doar: Profile"},
        {ana, 1, u"UPDATE {P}Posturi SET TipCitiri2=2 WHERE Cod=1"_s, "010100050000",
         "La acest post se citesc doar: Profile, Rame"},
        {ana, 8, defect.arg(u"ferestre"_s, u"ion"_s), "010100030001", "DEFECT - ion - "},
        {ana, 1, defect.arg(u"profileunice"_s, u"ion"_s), "010100030001", "DEFECT - ion - "},
        {ion, 8, {}, "010100030001 CANCEL", "Nu aveți dreptul!"},
        {ana, 8, defect.arg(u"ferestre"_s, u"ion"_s), "010100030001 DEFECT", "Nu aveți dreptul!"},
        {ana, 8, u"UPDATE {P}Posturi SET TipCitiri=NULL WHERE Cod=8"_s, "010100030001 LOCR5",
         "La acest post nu se setează locații!"},
        {ana, 8, {}, "CANCEL", "Scanați întâi un element!", false},
        {ana, 8, {}, "DEFECT", "Scanați întâi un element!", false},
        {ana, 8, {}, "NOTDEFECT", "Scanați întâi un element!", false},
        {ana, 8, {}, "LOCR5", "Scanați întâi un element!", false},
        {ana, 8, {}, "DOC1", "Scanați întâi un element!", false},
        {ana, 8, {}, "PRINTDOC1", "Scanați întâi un element!", false},
        {ana, 8, {}, "WNDCODEREAD", "Scanați întâi un element!", false},
        {ana, 6, {}, "T0101000300001 WNDCODEREAD Nfc-77 WNDCODEOK", "Doar unei ferestre i se poate asocia un cod!"},
        {ana, 7, {}, "010100050000 WNDCODEREAD Nfc-77 WNDCODEOK", "Doar unei ferestre i se poate asocia un cod!"},
        {ana, 8, u"DELETE FROM {P}ferestre_{Y} WHERE CodUnicElement=1"_s, "010300010001", "", false},
    };
    for (const auto& c : cazuri) {
        SCOPED_TRACE(S(c.Coduri) + ' ' + c.Motiv);
        TProbaProductie proba(GetParam());
        if (!c.Pregatire.isEmpty()) proba.Executa(c.Pregatire);
        if (c.Motiv.empty()) proba.Executa(u"DELETE FROM {P}profileunice_{Y}"_s); // printed, but not in production
        auto dm = proba.Logat(c.Post, c.Cine);
        int sunete = 0;
        for (const QString& cod : QString(c.Coduri).split(' ')) {
            sunete = 0;
            dm->Proc_ExecutaSunetOK = [&] { ++sunete; };
            EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(cod));
        }
        EXPECT_TRUE(dm->CodRefuzat());
        EXPECT_EQ(sunete, 0);
        const TpnlMesajMare& m = dm->pnlMesajMare;
        EXPECT_TRUE(m.Visible && m.InParteaDeJos && m.OutColor == cmRosu);
        const S motiv = c.Motiv.empty() ? "Cod bare negăsit!" : c.Motiv;
        EXPECT_TRUE(m.Text.toStdString().starts_with(motiv)) << m.Text.toStdString();
        EXPECT_EQ(dm->ElementDeschis(), c.CuElement);
        dm->VerificaCodBare_FiindLogat(u"PGUP"_s);
        EXPECT_FALSE(dm->CodRefuzat());
    }
}

TEST_P(Citiri, DefectsOfOthersAndGlassUnits) {
    // ion may clear only his own defects.
    Proba.Executa(u"UPDATE {P}Utilizatori SET AnulareDoarDefectPropriu='X' WHERE UserName='ion'"_s);
    auto ana = Logat(6);
    ana->Proc_DEFECT_Info = [](bool) {
        return std::optional(TDataModuleTalvikClient::TInfoDefect{TTipDefect::FerAccTerm, u"ciobit"_s});
    };
    ana->VerificaCodBare_FiindLogat(u"T0101000300002"_s);
    ana->VerificaCodBare_FiindLogat(u"DEFECT"_s);
    const QString defecte = u"SELECT NrTermopan, Defect_user FROM {P}termopane_{Y} WHERE Defect_user<>''"_s;
    EXPECT_EQ(Valoare(defecte), "2|ana"); // the other unit of the window is whole
    Proba.Executa(u"UPDATE {P}Posturi SET UtilizatoriPermisi='' WHERE Cod=6"_s);
    auto ion = Logat(6, u"USER00003parola2"_s);
    ion->VerificaCodBare_FiindLogat(u"T0101000300002"_s);
    EXPECT_TRUE(ion->pnlMesajMare.Text.contains(u"ciobit"_s));
    ion->VerificaCodBare_FiindLogat(u"NOTDEFECT"_s);
    EXPECT_EQ(Valoare(defecte), "2|ana");

    // Who gives the question up marks nothing.
    ion->Proc_DEFECT_Info = [](bool) { return std::nullopt; };
    ion->VerificaCodBare_FiindLogat(u"T0101000300001"_s);
    ion->VerificaCodBare_FiindLogat(u"DEFECT"_s);
    EXPECT_EQ(Valoare(defecte), "2|ana");
}

TEST_P(Citiri, ACodeIsLinkedToAWindow) {
    Proba.Executa(u"DELETE FROM {P}ExportWndCode"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET WndCode=NULL"_s);
    auto dm = Logat(3);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(dm->WndCodeReading(), TWndCodeReading::wcrNo);
    for (const QString cod : {"WNDCODEREAD", "CANCEL", "Nfc-77", "WNDCODEOK"}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(dm->WndCodeReading(), TWndCodeReading::wcrOK);
    EXPECT_EQ(Valoare(u"SELECT WndCode, Post3 FROM {P}ferestre_{Y} WHERE CodUnicElement=3 AND CodUnicComanda=201"_s),
              "Nfc-77|ana");
    EXPECT_EQ(Valoare(u"SELECT AnOferta, CodUnicElement FROM {P}ExportWndCode"_s),
              Proba.Completat(u"{Y}|3"_s).toStdString());

    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    EXPECT_EQ(dm->TempWndCode(), "Nfc-77");
    for (const QString cod : {"WNDCODEREAD", "altul", "WNDCODECANCEL"}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(dm->TempWndCode(), "Nfc-77");
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}ExportWndCode"_s), "1");

    // Without a found window nothing is stored, and nothing looks as if it were.
    dm->ReseteazaCodBareGasit();
    for (const QString cod : {"WNDCODEREAD", "pierdut", "WNDCODEOK"}) dm->VerificaCodBare_FiindLogat(cod);
    EXPECT_EQ(dm->WndCodeReading(), TWndCodeReading::wcrNo);
}

// Who goes on without linking the scanned tag loses only that.
TEST_P(Citiri, AnotherElementIsReadWhileACodeIsAwaited) {
    Proba.Executa(u"DELETE FROM {P}ExportWndCode"_s);
    struct {
        const char *Cod, *Citit; // what post 8 has read then
    } const cazuri[] = {
        {"010100040001", "ferestre_{Y} WHERE CodUnicElement=4"},
        {"010100040001-A5-99", "ferestre_{Y} WHERE CodUnicElement=4"},
        {"009900010001", "ferestre_{Y-1} WHERE CodUnicElement=1"},
        {"T0101000300002", "termopane_{Y} WHERE NrTermopan=2"},
        {"010100050000", "accesorii_{Y} WHERE CodUnicElement=5"},
    };
    for (const auto& c : cazuri) {
        auto dm = Logat(8);
        for (const QString cod : {"010100030001", "WNDCODEREAD", "Nfc-78", c.Cod}) dm->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(Valoare(u"SELECT Post8 FROM {P}"_s + c.Citit), "ana") << c.Cod;
        EXPECT_NE(dm->WndCodeReading(), TWndCodeReading::wcrRead);
        EXPECT_EQ(dm->pnlMesajMare.Text, u"Codul nou nu a fost asociat cu Fereastra 2"_s);
        EXPECT_TRUE(dm->pnlMesajMare.Visible && dm->pnlMesajMare.InParteaDeJos);
        EXPECT_NE(dm->TempWndCode(), "Nfc-78");
        dm->VerificaCodBare_FiindLogat(c.Cod);
        EXPECT_FALSE(dm->pnlMesajMare.Visible);
    }
    // Nor does it wait for the next user.
    auto dm = Logat(8);
    for (const QString cod : {"010100030001", "WNDCODEREAD", "Nfc-78"}) dm->VerificaCodBare_FiindLogat(cod);
    dm->LogOffNVTalvik();
    EXPECT_NE(dm->WndCodeReading(), TWndCodeReading::wcrRead);
    dm->LoginNVTalvik(u"USER00003parola2"_s, true);
    EXPECT_FALSE(dm->VerificaCodBare_FiindLogat(u"WNDCODEOK"_s));
    for (const QString cod : {"010100030001", "WNDCODEREAD"}) dm->VerificaCodBare_FiindLogat(cod);
    dm->LoginNVTalvik(u"ANAparola1"_s, true); // takes over without a log-off
    EXPECT_NE(dm->WndCodeReading(), TWndCodeReading::wcrRead);
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}ExportWndCode"_s), "0");
}

// Window 1 was nowhere, window 3 was put into R1, by ion or before anybody wrote down when.
TEST_P(Citiri, ACancelTakesBackTheLocationOfItsRead) {
    const QString locatii = u"SELECT Locatie, Locatie_user, DataLocatie, LocatiiTrecute FROM {P}ferestre_{Y} WHERE "
                            "CodUnicComanda=201 AND CodUnicElement IN (1, 3) ORDER BY CodUnicElement"_s;
    for (const QString& data : {u"'2026-01-02 03:04:05'"_s, u"NULL"_s}) {
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie='R1', Locatie_user='ion', DataLocatie=%1 WHERE "
                      "CodUnicElement=3"_s.arg(data));
        const S inainte = Valoare(locatii);
        auto dm = Logat(3);
        dm->SetLocatie(u"Raft (9)"_s);
        for (const QString scanari : {"010100010001 CANCEL 010100030001 CANCEL",
                                      "010100010001 010100010001 CANCEL 010100030001 010100030001 CANCEL"}) {
            for (const QString& cod : scanari.split(' ')) dm->VerificaCodBare_FiindLogat(cod);
            EXPECT_EQ(Valoare(locatii), inainte) << scanari.toStdString();
        }
        // What was read here at another post stays, and so does what LOC has set since.
        for (const QString cod : {"010100010001", "010100030001"}) dm->VerificaCodBare_FiindLogat(cod);
        auto livrare = Logat(8);
        livrare->SetLocatie(u"Raft (9)"_s);
        for (const QString cod : {"010100010001", "CANCEL", "010100030001", "LOCPoarta", "CANCEL"})
            livrare->VerificaCodBare_FiindLogat(cod);
        EXPECT_EQ(Valoare(u"SELECT Locatie, Locatie_user FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND "
                          "CodUnicElement IN (1, 3) ORDER BY CodUnicElement"_s),
                  "Raft (9)|ana\nPoarta|ana");
        EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE LocatiiTrecute LIKE '%1899%'"_s), "0");
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Locatie=NULL, Locatie_user=NULL, DataLocatie=NULL, "
                      "LocatiiTrecute=NULL"_s);
    }
}

TEST_P(Citiri, AReadThatIsRefusedAsLockedIsTriedAgain) {
    auto dm = Logat(3);
    int refuzuri = 0;
    dm->NVConn().ucDL().BeforeExecute = [&](const QString& sql) { // its log row comes after its marks
        if (sql.startsWith(u"INSERT"_s) && refuzuri++ < 2) throw ESqlError(skLocked, {}, u"Deadlock"_s);
    };
    EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(u"010100030001"_s));
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 3), "3|ana|NO");
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}log_{Y}"_s), "1");
    EXPECT_EQ(refuzuri, 3);
    refuzuri = 0; // so is its cancel
    dm->VerificaCodBare_FiindLogat(u"CANCEL"_s);
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 3), "");
    EXPECT_EQ(refuzuri, 3);
}

// Its log row finds the connection broken, after its marks. Where several scans are one transaction, all are lost.
TEST_P(Citiri, AReadWhoseConnectionBreaksIsWrittenOnceMore) {
    for (const bool inTranzactie : {false, true}) {
        auto dm = Logat(3);
        InainteDe(*dm, u"INSERT"_s, [] { StopTestServer(GetParam()), StartTestServer(GetParam()); });
        const auto scaneaza = [&] { dm->VerificaCodBare_FiindLogat(u"010100030001"_s); };
        if (inTranzactie)
            EXPECT_THROW(dm->NVConn().ucDL().AllOrNothing(scaneaza), ESqlError);
        else
            scaneaza();
        Proba.Con.SetConnected(false), Proba.Con.SetConnected(true);
        EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 3), inTranzactie ? "" : "3|ana|NO");
        EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}log_{Y}"_s), inTranzactie ? "0" : "1");
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='NO'"_s);
        Proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
    }
}

// INFO and ADMIN look at elements without marking them; the file for other programs is written all the same.
TEST_P(Citiri, ReadsThatMarkNothing) {
    QTemporaryDir folder;
    auto dm = Logat(3);
    dm->CaleFisierBarcodeTXT = folder.path();
    dm->NVConn().UserNameTalvik = u"Admin"_s;
    EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(u"010100030001"_s));
    EXPECT_EQ(Marcate(u"ferestre_{Y}"_s, 3), "");
    EXPECT_EQ(Log(), "");
    QFile fisier(folder.filePath(u"Barcode.txt"_s));
    ASSERT_TRUE(fisier.open(QIODevice::ReadOnly));
    EXPECT_EQ(fisier.readAll(), "010100030001");
}

// The server goes away and comes back while an operator scans without a pause, so that it happens between look-ups, in the
// middle of a read's transaction and at its end. What the operator was told to be done is stored once, what was refused
// is not stored at all.
TEST(CitiriFaraServer, ScansSurviveAServerThatComesAndGoes) {
    for (const QString& server : ServereProductie()) {
        TProbaProductie proba(server);
        TSetariCreareModul setari;
        int intrebari = 0;
        setari.MessageDlg = [&](const QString&, TTipDialog) { return ++intrebari, true; }; // tries again at once
        auto dm = proba.Post(8, std::move(setari));
        dm->LoginNVTalvik(u"ANAparola1"_s, true);
        proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
        proba.Con.SetConnected(false);

        const QStringList coduri = {u"010100010001"_s, u"010100030001"_s, u"010100040001"_s};
        QMap<QString, int> facute;
        QString cod;
        dm->Proc_ExecutaSunetOK = [&] { ++facute[cod]; };
        int refuzate = 0;
        std::atomic<bool> gata = false;
        std::thread pana([&] {
            for (int i = 0; i < 6; ++i) {
                std::this_thread::sleep_for(std::chrono::milliseconds(150 + 37 * i));
                StopTestServer(server);
                StartTestServer(server);
            }
            gata = true;
        });
        int ramase = 6; // scans once the server stays: each code twice, since the first may meet the lost connection
        for (int i = 0; ramase > 0; ++i) {
            if (gata) --ramase;
            cod = coduri[i % 3];
            try {
                EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(cod));
            } catch (const Exception&) {
                ++refuzate;
                try {
                    dm->VerificaConectareaLaServer();
                } catch (const Exception&) {
                }
            }
        }
        pana.join();
        proba.Con.SetConnected(true);
        for (const QString& c : coduri) {
            EXPECT_GT(facute[c], 0);
            EXPECT_EQ(
                proba.Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE Actiune='InregistreazaCitirea' AND CodBare='"_s +
                              c + u"'"_s),
                QString::number(facute[c]))
                << server.toStdString() << ' ' << c.toStdString() << ", refused " << refuzate;
        }
        EXPECT_EQ(proba.Randuri(u"SELECT Post8 FROM {P}ferestre_{Y} WHERE CodUnicElement=3 AND CodUnicComanda=201"_s),
                  "ana");
    }
}
} // namespace
