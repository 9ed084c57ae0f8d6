// The production tables on real servers: made once, upgraded from older shapes, left alone when they are up to date.
#include "production/exporter/ModulDateNVTalvik.h"

#include "KSComponents/data/FunctiiSQL.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "production/exporter/TabeleNVTalvik.h"
#include "tests/support/TestServers.h"

#include <gtest/gtest.h>
#include <semaphore>
#include <thread>

namespace {
// Stands in for the program around TDateNVTalvik: it hands out the connection, settings and texts,
// and merely records messages and the request to close, so that tests can look at them. Setari is
// built on Tabel and Tabel on Con; declared in this order, they are destroyed the other way round.
struct TGazda : IGazdaDateNVTalvik {
    TSqlConnection Con;
    std::unique_ptr<TSqlTable> Tabel;
    std::unique_ptr<TSetariDateCDS> Setari;
    TNVTrsStringsV2 Texte;
    QStringList Mesaje;
    bool Inchis = false;

    TSqlConnection& DateLocale() override { return Con; }
    TSetariDateCDS& SetariDateLoc() override { return *Setari; }
    const TNVTrsStringsV2& RS() override { return Texte; }
    void ShowMessage(const QString& text) override { Mesaje << text; }
    void InchideFortat() override { Inchis = true; }
};

// Runs its tests on both server types, each time in a new database that holds just the settings
// table. The production database is not made here, because one test needs it absent; the others
// call CreeazaBazaDeProductie before they construct a TDateNVTalvik, whose constructor does the
// making and upgrading.
class DateNVTalvik : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        Baza = NewTestDatabase(GetParam());
        Baza.Assign(Gazda.Con);
        Gazda.Con.Connect();
        Gazda.Con.Execute(
            u"CREATE TABLE SetariDateLoc (Categorie VARCHAR(100), Denumire VARCHAR(100), ValStr VARCHAR(100),"
            " ValAnsiStr VARCHAR(100), ValInt INTEGER, ValFloat FLOAT, ValBool VARCHAR(1))"_s);
        // Three posts to begin with. Tests that need more change this row before they construct
        // the next TDateNVTalvik.
        Gazda.Con.Execute(u"INSERT INTO SetariDateLoc (Categorie, Denumire, ValInt) VALUES"
                          " ('NVTalvik', 'NVTalvik_NrMAX_Posturi', 3)"_s);
        // The table needs its connection and name before the settings are built on it, and
        // SetariDateLoc must already exist by then.
        Gazda.Tabel = std::make_unique<TSqlTable>();
        Gazda.Tabel->SetConnection(&Gazda.Con);
        Gazda.Tabel->SetTableName(u"SetariDateLoc"_s);
        Gazda.Setari = std::make_unique<TSetariDateCDS>(*Gazda.Tabel);
    }

    // On PostgreSQL the production tables live in a schema of the same database, on MySQL in a
    // second database whose name is the first one's with _nvtalvik added.
    void CreeazaBazaDeProductie() {
        Gazda.Con.Execute(GetParam() == u"PostgreSQL"_s ? u"CREATE SCHEMA nvtalvik"_s
                                                        : u"CREATE DATABASE "_s + Baza.Database + u"_nvtalvik"_s);
    }
    // Gives the first field of the first row. Without rows the result is a null QVariant, which
    // toInt() turns into 0 and toString() into an empty text, so a caller that converts cannot
    // tell a missing row from a NULL.
    QVariant Valoare(const QString& sql) {
        TSqlQuery uq(&Gazda.Con);
        uq.SetSQLText(sql);
        uq.Open();
        return uq.IsEmpty() ? QVariant() : uq.Fields(0).Value();
    }
    // Puts a table's columns and indexes into one text, so that two moments can be compared with a
    // single equality. Columns stay in the order the server gives, so a moved column counts as a
    // difference; indexes are sorted, so their order does not.
    QString Structura(const QString& tabel) {
        QStringList coloane;
        for (const TSqlColumn& c : Gazda.Con.GetColumns(tabel)) coloane << c.Name.toLower() + ' ' + c.TypeText;
        TStringList indecsi;
        ListaIndecsiSQL(Gazda.Con, tabel, indecsi);
        indecsi.Sort();
        return coloane.join('\n') + u"\n"_s + indecsi.Text();
    }

    TTestDatabase Baza;
    TGazda Gazda;
};
INSTANTIATE_TEST_SUITE_P(Servere, DateNVTalvik, testing::Values("MySQL", "PostgreSQL"), TestServerName);

TEST_P(DateNVTalvik, WithoutAProductionDatabaseNothingIsMade) {
    // The whole list of tables is kept, so a stray table of whatever name would show.
    const QStringList inainte = Gazda.Con.GetTableNames();
    TDateNVTalvik date(Gazda);
    EXPECT_FALSE(date.BazaTalvikExista());
    EXPECT_FALSE(date.OfertaExista(u"A"_s));
    EXPECT_EQ(Gazda.Con.GetTableNames(), inainte);
}

TEST_P(DateNVTalvik, MakesEveryTableOnceAndLeavesThemAlone) {
    CreeazaBazaDeProductie();
    QMap<QString, QString> structuri;
    // Connection 0 makes the tables, connection 1 finds them up to date, and connection 2 finds
    // the version set back at the end of pass 1 and goes through the upgrade steps over tables
    // that already have the new shape.
    for (int conectare = 0; conectare < 3; ++conectare) {
        TDateNVTalvik date(Gazda);
        EXPECT_TRUE(date.BazaTalvikExista()) << conectare << Gazda.Mesaje.join('\n').toStdString();
        // The date comes from the server because it decides the year and week in the table names;
        // a test machine in another time zone could otherwise look for different tables.
        const TDateTime azi = date.DataDePeServer();
        for (const TTabelNVTalvik& t : TabeleNVTalvik()) {
            // Nume is a pointer to a member of the names structure, so this picks the name that
            // belongs to this definition. Yearly and weekly tables then get their period added.
            QString nume = date.TblNames().*t.Nume;
            if (t.Perioada == TTabelNVTalvik::An) nume = NumeTabelAn(nume, azi);
            if (t.Perioada == TTabelNVTalvik::Saptamana) nume = NumeTabelSaptamana(nume, azi);
            EXPECT_TRUE(date.TableExists(nume)) << nume.toStdString();
            // The second connection must not touch what the first one made.
            const QString structura = Structura(nume);
            // The first pass stores the structure and so compares it with itself; the later two
            // passes are compared with that first one.
            if (conectare == 0) structuri[nume] = structura;
            EXPECT_EQ(structura, structuri[nume]) << nume.toStdString();
        }
        if (conectare == 1) { // as if another program had made it older: every step runs again over new tables
            Gazda.Con.Execute(u"UPDATE "_s + date.TblNames().NV_Ver + u" SET Ver=17000000"_s);
            // The version is kept in two places, in NV_Ver and in the settings, and both are set
            // back.
            Gazda.Con.Execute(u"UPDATE SetariDateLoc SET ValInt=17000 WHERE Categorie='ServerTalvikDBVer'"_s);
            // The settings were changed by plain SQL behind the object's back, so it has to read
            // them again before the next connection uses them.
            Gazda.Setari->ReimprospateazaDacaEstePeServer();
        }
        // Pass 1 reads back the 17000000 it has just written. Pass 2 expects 17001089 again, which
        // shows that the upgrade really ran to its end.
        EXPECT_EQ(Valoare(u"SELECT Ver FROM "_s + date.TblNames().NV_Ver).toInt(),
                  conectare == 1 ? 17000000 : 17001089);
        // One user after each pass: running the steps again must not add a second.
        EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM "_s + date.TblNames().Utilizatori).toInt(), 1);
        // No such setting exists, so the default given as the last argument comes back.
        EXPECT_EQ(date.SetariNVTalvik()->ReadValInt(u"a"_s, u"b"_s, 7), 7);
    }
    EXPECT_TRUE(structuri.firstKey().contains(u"nvtalvik"_s));
}

TEST_P(DateNVTalvik, BringsOlderTablesUpToDateAndKeepsTheirRows) {
    CreeazaBazaDeProductie();
    // The names are worked out without a TDateNVTalvik, since constructing one would already make
    // the tables in their new shape.
    TNVTalvikTableNames nume;
    CompleteazaNumeTabeleTalvik(nume, LocDateTalvik(GetParam(), Baza.Database).Prefix);
    const int an = TDateTime::Now().Year();
    TSqlConnection& con = Gazda.Con;
    con.Execute(u"CREATE TABLE "_s + nume.NV_Ver + u" (Ver INTEGER)"_s);
    con.Execute(u"INSERT INTO "_s + nume.NV_Ver + u" (Ver) VALUES (16000000)"_s);
    con.Execute(u"CREATE TABLE "_s + nume.Posturi +
                u" (Cod INTEGER, Nume VARCHAR(50), BlocareRescanareRama VARCHAR(1), TipContorCitiri INTEGER)"_s);
    // The three rows cover a set mark, an empty one and a NULL, along with different values of
    // TipContorCitiri.
    con.Execute(u"INSERT INTO "_s + nume.Posturi + u" VALUES (1, 'a', 'X', 1), (2, 'b', '', 4), (3, 'c', NULL, 5)"_s);
    con.Execute(u"CREATE TABLE "_s + nume.Utilizatori +
                u" (ID INTEGER, UserName VARCHAR(20), ExportKemraSarnix INTEGER)"_s);
    // Windows of this year, of two years ago and of fourteen years ago: a gap of more than eleven years ends the walk.
    const QList<int> ani = {an, an - 2, an - 14};
    for (int a : ani) {
        con.Execute(QString(u"CREATE TABLE %1_%2 (IDUnicOferta VARCHAR(20) NOT NULL, CodUnicElement INTEGER NOT NULL, "
                            "Culoare VARCHAR(10) NOT NULL, NrFisiereCNC VARCHAR(30), NrFer INTEGER, "
                            "NrBucataFereastra INTEGER, CodUnicComanda INTEGER)"_s)
                        .arg(nume.ferestre)
                        .arg(a));
        // Names just three columns; the others stay NULL, as the old shape allows, and the upgrade
        // has to cope with that.
        con.Execute(
            u"INSERT INTO %1_%2 (IDUnicOferta, CodUnicElement, Culoare) VALUES ('A', 1, 'Alb')"_s.arg(nume.ferestre)
                .arg(a));
    }

    // Glass units from before locations and deliveries.
    const QString termopane = u"%1_%2"_s.arg(nume.termopane).arg(an);
    con.Execute(u"CREATE TABLE "_s + termopane +
                u" (CodBare VARCHAR(12), IDUnicOferta VARCHAR(20), CodUnicElement INTEGER, NrTermopan INTEGER)"_s);
    con.Execute(u"INSERT INTO "_s + termopane + u" VALUES ('T01010003001', 'A', 3, 1)"_s);

    EXPECT_FALSE(TDateNVTalvik(Gazda).BazaTalvikExista()); // upgraded on the spot, usable from the next connection on
    // A second object is needed because the first one, which did the upgrade in its constructor,
    // reports the database as not usable.
    TDateNVTalvik date(Gazda);
    EXPECT_TRUE(date.BazaTalvikExista());

    TSqlQuery uq(&con);
    uq.SetSQLText(u"SELECT Cod, BlocareRescanare, TipCitiri FROM "_s + nume.Posturi + u" ORDER BY Cod"_s);
    uq.Open();
    QStringList randuri;
    for (; !uq.Eof(); uq.Next())
        randuri << uq.Fields(0).AsString() + uq.Fields(1).AsString().trimmed() + uq.Fields(2).AsString();
    // Each group is Cod, BlocareRescanare and TipCitiri run together. Row 1 had X and 1 and
    // becomes 1, X, 2; rows 2 and 3 had no mark and keep their 4 and 5, which gives 24 and 35.
    EXPECT_EQ(randuri.join(' '), "1X2 24 35");
    // Compares without regard to case, because PostgreSQL folds unquoted names to lower case.
    const auto are = [&](const QString& tabel, const QString& coloana) {
        for (const TSqlColumn& c : con.GetColumns(tabel))
            if (c.Name.compare(coloana, Qt::CaseInsensitive) == 0) return true;
        return false;
    };
    // The old columns must be gone once their values have been carried over.
    EXPECT_FALSE(are(nume.Posturi, u"TipContorCitiri"_s));
    EXPECT_FALSE(are(nume.Posturi, u"BlocareRescanareRama"_s));
    EXPECT_FALSE(are(nume.Utilizatori, u"ExportKemraSarnix"_s));
    for (int a : ani) {
        const QString tabel = date.NumeTabelFerestreAn(a);
        // True for this year and for two years ago. The table of fourteen years ago lies beyond a
        // gap of twelve years, so the walk never reaches it and it keeps its old shape.
        EXPECT_EQ(are(tabel, u"Post3Statie"_s), a > an - 10) << a;
        // The untouched table has no Post2, so the queries below would fail on it.
        if (a == an - 14) continue;
        // The row was there before the column, so this checks that existing rows are filled with
        // NO and not left NULL.
        EXPECT_EQ(Valoare(u"SELECT Post2 FROM "_s + tabel).toString(), "NO");
        EXPECT_EQ(Valoare(u"SELECT Culoare FROM "_s + tabel).toString(), "Alb");
        EXPECT_TRUE(date.TableExists(u"%1_%2"_s.arg(nume.log).arg(a)));
    }

    for (const char* coloana : {"Locatie", "LocatiiTrecute", "NrDispLivrare", "Post3Statie"})
        EXPECT_TRUE(are(termopane, coloana)) << coloana;

    // More posts and questions: their columns come with the next connection.
    con.Execute(u"INSERT INTO "_s + nume.IntrebariFormular + u" (Numar, Lungime) VALUES (7, 40), (8, 0), (NULL, 5)"_s);
    // Question 7 has a length and gets a column. Question 8 has length 0 and gets none, and the
    // row without a number must not upset the walk through the questions.
    TDateNVTalvik cuIntrebari(Gazda);
    EXPECT_TRUE(are(date.NumeTabelFerestreAn(an), u"Raspuns7"_s));
    EXPECT_FALSE(are(date.NumeTabelFerestreAn(an), u"Raspuns8"_s));
    con.Execute(u"UPDATE "_s + nume.IntrebariFormular + u" SET Lungime=90 WHERE Numar=7"_s); // and wider ones
    TDateNVTalvik cuRaspunsuriLungi(Gazda);
    // Ninety characters do not fit a column made for 40, so this write succeeds in full only if
    // the last connection widened it.
    con.Execute(u"UPDATE %1 SET Raspuns7='%2'"_s.arg(date.NumeTabelFerestreAn(an), QString(90, u'r')));
    EXPECT_EQ(Valoare(u"SELECT Raspuns7 FROM "_s + date.NumeTabelFerestreAn(an)).toString().size(), 90);
    con.Execute(u"UPDATE SetariDateLoc SET ValInt=5 WHERE Denumire='NVTalvik_NrMAX_Posturi'"_s);
    // Without this the settings object could still answer with three posts, and the next
    // connection would have no reason to add columns.
    Gazda.Setari->ReimprospateazaDacaEstePeServer();
    TDateNVTalvik cuMaiMultePosturi(Gazda);
    EXPECT_TRUE(are(date.NumeTabelFerestreAn(an), u"Post5Secundar"_s));
    // Columns added for new posts also get NO in rows that are already there.
    EXPECT_EQ(Valoare(u"SELECT Post5 FROM "_s + date.NumeTabelFerestreAn(an)).toString(), "NO");
}

// A year's table without its indexes would be read from end to end at every code, all year long.
TEST_P(DateNVTalvik, ATableComesWithItsIndexesOrNotAtAll) {
    // Index B names a column that the table does not have, so making it must fail after the table
    // itself could have been made.
    TDefinitieTabel def{.Coloane = {{u"A"_s, Coloana::Intreg()}}, .Indecsi = {{u"A"_s, u"A"_s}, {u"B"_s, u"Lipsa"_s}}};
    EXPECT_THROW(CreeazaTabel(def, Gazda.Con, u"proba"_s, u"InnoDB"_s), ESqlError);
    EXPECT_FALSE(Gazda.Con.GetTableNames().contains("proba"));
    def.Indecsi[1] = {u"B"_s, u"A"_s, true};
    // The same name is used again, which works only because the failed attempt left no table
    // behind.
    CreeazaTabel(def, Gazda.Con, u"proba"_s, u"InnoDB"_s);
    TStringList indecsi;
    ListaIndecsiSQL(Gazda.Con, u"proba"_s, indecsi);
    EXPECT_EQ(indecsi.Count(), 2);
}

// Two indexes a post are more than MySQL takes for one table; the columns come all the same.
TEST_P(DateNVTalvik, ManyPosts) {
    CreeazaBazaDeProductie();
    // Has to come before the constructor, which reads the number of posts and shapes the tables by
    // it. MySQL's InnoDB takes 64 secondary indexes a table; thirty posts at two each ask for 60
    // before the table's own are counted.
    Gazda.Setari->WriteValInt(u"NVTalvik"_s, u"NVTalvik_NrMAX_Posturi"_s, 30);
    TDateNVTalvik date(Gazda);
    // The query fails if Post30 does not exist; 0 means that the column is there and the table has
    // no rows.
    EXPECT_EQ(Valoare(u"SELECT COUNT(Post30) FROM "_s + NumeTabelAn(date.TblNames().ferestre, date.DataDePeServer())),
              0);
}

// Long texts hold emoji, and on MySQL there is still room for a large plant's posts.
TEST_P(DateNVTalvik, ARowHoldsEmojiAndManyPosts) {
    // The emoji takes four bytes in UTF-8, more than MySQL's three-byte character set can store.
    const QString emoji = QString::fromUtf8("geam spart \U0001F600");
    TContextTabele context;
    context.NrMaxPosturi = 33;
    TDefinitieTabel def = TabelNVTalvik(&TNVTalvikTableNames::accesorii).Definitie(context);
    // Leaves the width of the row as the only thing tried here: with 33 posts at two indexes each,
    // the 66 indexes would pass MySQL's limit first.
    def.Indecsi.clear();
    CreeazaTabel(def, Gazda.Con, u"accesorii"_s, u"InnoDB"_s);
    def = TabelNVTalvik(&TNVTalvikTableNames::ferestre).Definitie(context);
    def.Indecsi.clear();
    CreeazaTabel(def, Gazda.Con, u"ferestre"_s, u"InnoDB"_s);
    // A table made from a SELECT takes over the column types, and with just these three columns
    // the insert need not fill the many others of ferestre.
    Gazda.Con.Execute(u"CREATE TABLE proba AS SELECT NumeFisier, SerieProfile, Defect_info FROM ferestre"_s);
    Gazda.Con.Execute(u"INSERT INTO proba VALUES (:E, :E, :E)"_s, {u"E"_s, emoji});
    for (const char* coloana : {"NumeFisier", "SerieProfile", "Defect_info"})
        EXPECT_EQ(Valoare(u"SELECT %1 FROM proba"_s.arg(QLatin1String(coloana))).toString(), emoji) << coloana;
}

TEST_P(DateNVTalvik, DatabasesOfOtherVersionsAreRefused) {
    CreeazaBazaDeProductie();
    TNVTalvikTableNames nume;
    CompleteazaNumeTabeleTalvik(nume, LocDateTalvik(GetParam(), Baza.Database).Prefix);
    Gazda.Con.Execute(u"CREATE TABLE "_s + nume.NV_Ver + u" (Ver INTEGER)"_s);
    Gazda.Con.Execute(u"CREATE TABLE "_s + nume.Posturi + u" (Cod INTEGER)"_s);
    // The version packs three numbers as major times a million, minor times a thousand and patch:
    // 18000000 is shown as 18.0.0, and 17001089 stands for 17.1.89.
    Gazda.Con.Execute(u"INSERT INTO "_s + nume.NV_Ver + u" (Ver) VALUES (18000000)"_s);
    {
        TDateNVTalvik date(Gazda);
        EXPECT_FALSE(date.BazaTalvikExista());
        EXPECT_TRUE(Gazda.Mesaje.join('\n').contains(u"18.0.0"_s));
        EXPECT_FALSE(date.TableExists(nume.Utilizatori, true)); // a newer program makes them in their newer shape
    }
    // Messages pile up in the host, so the old ones are cleared lest a later check match them.
    Gazda.Mesaje.clear();
    // A later release of the same major version; the design database has been put back from an older copy.
    Gazda.Con.Execute(u"UPDATE "_s + nume.NV_Ver + u" SET Ver=17002000"_s);
    // 17002000 is above the 17001089 that this program writes, but the major number is the same.
    // The database is used, and its version must not be lowered.
    EXPECT_TRUE(TDateNVTalvik(Gazda).BazaTalvikExista());
    EXPECT_EQ(Valoare(u"SELECT Ver FROM "_s + nume.NV_Ver).toInt(), 17002000);

    Gazda.Con.Execute(u"UPDATE "_s + nume.NV_Ver + u" SET Ver=4001000"_s);
    // A database of major version 4 is too far back: the constructor asks the host to close and
    // leaves a message, and the version stays as it was, so nothing counts as upgraded.
    TDateNVTalvik date(Gazda);
    EXPECT_TRUE(Gazda.Inchis);
    EXPECT_TRUE(Gazda.Mesaje.join('\n').contains(u"4.2.19"_s));
    EXPECT_EQ(Valoare(u"SELECT Ver FROM "_s + nume.NV_Ver).toInt(), 4001000);
}

TEST_P(DateNVTalvik, LastYearsBarCodesAreFoundBeforeTheNewYearHasTables) {
    CreeazaBazaDeProductie();
    TDateNVTalvik date(Gazda);
    const TDateTime azi = date.DataDePeServer(), anulTrecut = azi.AddMonths(-12);
    // The insert below needs last year's tables to exist, and this call has to see to that.
    date.SeteazaNumeTabele_An(anulTrecut);
    Gazda.Con.Execute(u"INSERT INTO %1 (IDUnicOferta, CodUnicElement, NrUnicProfil, NrFisierCNC, CodBare,"
                      " NumeFisProfile2) VALUES ('A', 1, 1, 7, '010100010001', '')"_s.arg(
                          NumeTabelAn(date.TblNames().profile, anulTrecut)));
    // Now the state is that of a new year before its first export: last year's profiles are there,
    // this year's table is not.
    date.DropTable(NumeTabelAn(date.TblNames().profile, azi));
    // The absent table must not end the search with an error; the one code comes from last year's
    // table.
    EXPECT_EQ(date.CompleteazaCoduriBareCuFiltru(u"NrFisierCNC=7"_s), QStringList(u"010100010001"_s));
}

TEST_P(DateNVTalvik, TakesAnOrderOutOfProductionWhole) {
    CreeazaBazaDeProductie();
    TDateNVTalvik date(Gazda);
    const TDateTime azi = date.DataDePeServer();
    // The week's table name without the database prefix. It is stored in the window's row, while
    // ferestre2 holds the full name used in SQL.
    const QString saptamana = NumeTabelSaptamana(u"ferestre2"_s, azi);
    const QString ferestre = NumeTabelAn(date.TblNames().ferestre, azi),
                  ferestre2 = NumeTabelSaptamana(date.TblNames().ferestre2, azi);
    // Two orders with the same contents, so that whatever is taken out for A can be checked
    // against B, which must stay whole.
    for (const QString id : {"A", "B"}) {
        Gazda.Con.Execute(u"INSERT INTO "_s + date.TblNames().IDUnicOferta + u" (IDUnicOferta) VALUES (:id)"_s,
                          {u"id"_s, id});
        Gazda.Con.Execute(u"INSERT INTO "_s + date.TblNames().ExportWndCode + u" (IDUnicOferta) VALUES (:id)"_s,
                          {u"id"_s, id});
        Gazda.Con.Execute(u"INSERT INTO "_s + ferestre2 +
                              u" (IDUnicOferta, CodUnicElement, Text1, Doc1) VALUES (:id, 1, 't', :doc)"_s,
                          {u"id"_s, id, u"doc"_s, QByteArray("foaie")});
        Gazda.Con.Execute(u"INSERT INTO "_s + ferestre +
                              u" (IDUnicOferta, CodUnicElement, NrFer, NrBucataFereastra, NrBucatiTotal, NrFisiereCNC,"
                              " CodUnicComanda, CodCicluProd, Denumire, SerieProfile, Culoare, Tip, FormaNereg,"
                              " NumeFisFerestre2, Post1, Post1Secundar, Post2, Post2Secundar, Post3, Post3Secundar)"
                              " VALUES (:id, 1, 1, 1, 1, '', 201, 0, '', '', '', '', '', :sapt,"
                              " 'NO', 'NO', 'NO', 'NO', 'NO', 'NO')"_s,
                          {u"id"_s, id, u"sapt"_s, saptamana});
    }
    // Both windows belong to order 201, the second in the list; 200 matches no row. The cycle
    // number 301 is then written to the windows.
    date.MarcheazaCicluProdLaComenzi(301, u"200, 201"_s);
    EXPECT_EQ(Valoare(u"SELECT CodCicluProd FROM "_s + ferestre).toInt(), 301);

    EXPECT_TRUE(date.OfertaExista(u"A"_s));
    // A read at a saw holds the cutting file's first profile, then it marks the window.
    const QString profile = NumeTabelAn(date.TblNames().profile, azi);
    Gazda.Con.Execute(u"INSERT INTO "_s + profile +
                      u" (IDUnicOferta, CodUnicElement, NrUnicProfil, NrFisierCNC, CodBare, NumeFisProfile2)"
                      " VALUES ('A', 1, 1, 7, '010100010001', '')"_s);
    // Starts at zero, so acquire() below waits until the saw's transaction holds its lock.
    std::binary_semaphore tineProfilul{0};
    std::jthread ferastrau([&] {
        // The saw needs a connection of its own: locks stand between transactions, and the thread
        // must not share the main one.
        TSqlConnection con;
        Baza.Assign(con);
        con.Connect();
        EXPECT_NO_THROW(con.AllOrNothing([&] {
            // Changes no value but locks the profile rows until AllOrNothing ends. The window is
            // touched only later, so the order of locks is profile, then window. If the removal
            // locked them the other way round, each side could wait for the other and the server
            // would break off one of them.
            con.Execute(u"UPDATE %1 SET NrOpti=NrOpti"_s.arg(profile));
            tineProfilul.release();
            std::this_thread::sleep_for(std::chrono::milliseconds(200)); // the order is being taken out now
            con.Execute(u"UPDATE %1 SET Post1='ana' WHERE IDUnicOferta='A'"_s.arg(ferestre));
        }));
    });
    tineProfilul.acquire();
    EXPECT_NO_THROW(date.StergeOfertaDinTALVIK(u"A"_s, azi));
    // The saw's transaction must be over before the rows are counted.
    ferastrau.join();
    EXPECT_FALSE(date.OfertaExista(u"A"_s));
    // One row left in each table, and it is B's: A is gone from the yearly and weekly tables as
    // well as from the two lists.
    for (const QString& tabel : {ferestre, ferestre2, date.TblNames().IDUnicOferta, date.TblNames().ExportWndCode}) {
        EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM "_s + tabel).toInt(), 1) << tabel.toStdString();
        EXPECT_EQ(Valoare(u"SELECT IDUnicOferta FROM "_s + tabel).toString(), "B");
    }

    // Emptying goes back over a gap of ten weeks, not over one of eleven.
    const auto saptamanaVeche = [&](int cuCateInUrma) {
        return NumeTabelSaptamana(date.TblNames().ferestre2, azi - 7 * cuCateInUrma);
    };
    // Week 0 exists. Between it and week 11 the ten weeks 1 to 10 have no table, between 11 and 23
    // the eleven weeks 12 to 22. Both copies hold B's row with its document.
    for (int inUrma : {11, 23})
        Gazda.Con.Execute(u"CREATE TABLE %1 AS SELECT * FROM %2"_s.arg(saptamanaVeche(inUrma), ferestre2));
    TDateNVTalvik(Gazda).GolesteDatePostProductie(azi);
    EXPECT_EQ(Valoare(u"SELECT COUNT(Doc1) FROM "_s + saptamanaVeche(11)).toInt(), 0);
    EXPECT_EQ(Valoare(u"SELECT COUNT(Doc1) FROM "_s + saptamanaVeche(23)).toInt(), 1);
    // In the current week too the document is emptied, but the row and its text stay.
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM "_s + ferestre2 + u" WHERE Text1='t' AND Doc1 IS NULL"_s).toInt(), 1);
}
} // namespace
