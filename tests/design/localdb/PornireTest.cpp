// The start-up of the local database on real servers: new, old, foreign and half-made databases.
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/localdb/settings/StringLists.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/sql/SqlText.h"
#include "tests/design/localdb/BazaDeProba.h"

#include <QMutex>
#include <QRegularExpression>
#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Starts the engine on a database prepared through a connection of the tests' own, Con, and checks
// through that connection what the start left behind. In a typical scenario a first start makes
// the tables, the test then ages, breaks or fills them, CereActualizarea puts the version mark
// back so that the next start upgrades, and rows, columns, indexes and the engine's log are
// compared at the end. FaBazaVeche and VerificaBazaActualizata belong together as the state before
// and after an upgrade. Several tests add one more start, which must find nothing left to change.
const QString CitesteMarcajul = u"SELECT ValInt FROM SetariDateLoc WHERE Categorie='ServerDBVer'"_s;
// 17042 is one below the 17043 that a completed start leaves, so the next start takes the database
// for an older one and goes through its tables again. A test that has already started the engine
// once needs this before it can expect an upgrade.
const QString CereActualizarea = u"UPDATE SetariDateLoc SET ValInt=17042 WHERE Categorie='ServerDBVer'"_s;

// Con does not depend on the engine: the helpers go on using it after Motor.reset(). GetParam() is
// the name of the provider under test, and a start counts as successful only if the module is
// connected to that one.
class Pornire : public TBazaDeProba {
protected:
    // Collects the statements in the order in which the start runs them. An empty list means that
    // no table was altered; it says nothing about rows that were written.
    QStringList SchimbarileUneiPorniri() {
        QStringList schimbari;
        Porneste([&](const QString& sql) {
            if (TSqlText(sql).ChangesStructure()) schimbari << sql;
        });
        return schimbari;
    }

    // Starts again and again; each start dies at the first writing statement of a kind that no earlier one has reached.
    // Returns how many died.
    int PornesteCuIntreruperi(const std::function<QString(const QString&)>& felul = std::identity()) {
        // Has no base class, so a handler for Exception or std::exception on the way does not
        // swallow it. Other exceptions pass the catch below and fail the test.
        struct TMoarte {};
        Motor.reset();
        // The loop connects modules of its own. With the engine's local database switched on, a
        // complete start could have made the tables before the first interruption.
        const TTestEngine motor(Plant, {.LocalDatabase = false});
        // Lives outside the loop because it carries the progress from one start to the next;
        // inside, each start would die at the same first statement.
        QSet<QString> atinse;
        for (int morti = 0;; ++morti) {
            bool mort = false;
            const auto modul = ModulNou();
            modul->ucDL.BeforeExecute = [&](const QString& sql) {
                const QString verb = TSqlText(sql).FirstWord();
                const bool scrie = verb != u"SELECT"_s && verb != u"PRAGMA"_s;
                if (scrie && !atinse.contains(felul(sql))) mort = true, atinse.insert(felul(sql));
                // Once dead, the module gets no further statement through, not even a SELECT or
                // something that it runs while the exception unwinds. A program that was really
                // killed could not tidy up either.
                if (mort) throw TMoarte();
            };
            try {
                modul->Conecteaza(*motor);
                // Reached only by the start that was not interrupted. The provider is compared
                // because a start can also succeed by giving way to the local file.
                EXPECT_EQ(modul->ucDL.ProviderName(), GetParam());
                EXPECT_TRUE(modul->ucDL.Connected());
                return morti;
            } catch (const TMoarte&) {
            }
        }
    }

    // The state that a complete first start must leave, whether it ran undisturbed, was
    // interrupted or ran beside others. In the expected rows a dash is a column without a value,
    // whereas empty text leaves nothing between the bars.
    void VerificaBazaNoua() {
        EXPECT_EQ(Con.GetTableNames().size(), 45);
        EXPECT_THAT(Citeste(u"SELECT Ver FROM NV_Ver"_s), ElementsAre("17001089"));
        EXPECT_THAT(
            Citeste(
                u"SELECT Categorie, Denumire, ValStr, ValInt, ValBool FROM SetariDateLoc ORDER BY Categorie, Denumire"_s),
            ElementsAre("MySQL|CurrentENGINE|InnoDB|-|-", "MySQL|DefaultENGINE|InnoDB|-|-",
                        "ServerDBVer|Value|-|17043|-", "Unicode|TransformareOK|-|-|X"));
        EXPECT_THAT(Citeste(u"SELECT Cod FROM ResturiOpti"_s), ElementsAre("0"));
        // The tables of offers carry a period in their name, so the name is computed from the
        // current date. A fixed one would stop matching when the period changes.
        EXPECT_EQ(Con.GetIndexNames(TDateLoc::NumeTabelOferte(Acum())).size(), 5);
        EXPECT_EQ(Coloane(u"SetariMasini"_s).size(), 194);
        EXPECT_EQ(Coloane(TDateLoc::NumeTabelOferte2(Acum())).size(), 34);
        // The storage engine is a notion of MySQL, and its ENGINE column in information_schema
        // does not exist on the other servers. DATABASE() keeps the tables of other databases out
        // of the answer.
        if (GetParam() != u"MySQL"_s) return;
        EXPECT_THAT(Citeste(u"SELECT DISTINCT ENGINE FROM information_schema.TABLES WHERE TABLE_SCHEMA=DATABASE()"_s),
                    ElementsAre("InnoDB"));
    }

    // The last argument is pasted directly behind the table name, so it may bring its own column
    // list or several rows. The indexes go with the dropped table, and an upgrade has to make them
    // anew. Both arguments of the CREATE are filled in at one pass, so a percent sign within the
    // columns is not replaced again.
    void Inlocuieste(const QString& tabel, const QString& coloane, const QString& rand) {
        Executa({u"DROP TABLE IF EXISTS "_s + tabel, u"CREATE TABLE %1 (%2)"_s.arg(tabel, coloane),
                 u"INSERT INTO %1 %2"_s.arg(tabel, rand)});
    }

    // The result goes into the text of CREATE TABLE, so it has to be a type name that the server
    // under test knows.
    QString TipDataOra() const { return PeSQLite() || GetParam() == u"MySQL"_s ? u"DATETIME"_s : u"TIMESTAMP"_s; }

    // Tables as the first versions made them, with a row in each.
    void FaBazaVeche() {
        // A full start comes first, so the tables that are not replaced below are complete and
        // current. The engine is let go before its tables are dropped beneath it.
        Porneste();
        Motor.reset();
        const QString data = TipDataOra();
        // There is no CreatIn, DataCreareMin or Salvari yet. Both the identifier and DataCreare
        // carry the 4th of March 2019, from which the upgrade has to arrive at 20190304.
        Inlocuieste(
            OferteVechi,
            u"IDUnicOferta VARCHAR(20), CreatDe VARCHAR(20), InregistratDe VARCHAR(20), Nume VARCHAR(30), DataCreare %1, AlAltuia INTEGER"_s
                .arg(data),
            u"VALUES('20190304000000000aa0', 'ana', NULL, 'Pop', '2019-03-04 10:00:00', 7)"_s);
        Inlocuieste(TDateLoc::NumeTabelOferte2DinOferte(OferteVechi),
                    u"IDUnicOferta VARCHAR(20), FisierVechi10 INTEGER"_s, u"VALUES('a', 1)"_s);
        // After the upgrade DataMontaj must equal the delivery date, and the end of execution,
        // 2019-04-30, must have become the month 201904.
        Inlocuieste(ComenziExVechi,
                    u"CodUnic INTEGER, IDUnicOferta VARCHAR(20), DataLivrare %1, DataIncheiereExec %1"_s.arg(data),
                    u"VALUES(5, 'a', '2019-05-01 00:00:00', '2019-04-30 12:00:00')"_s);
        // The row fills three of the eleven columns and the others stay NULL. Its 12 has to
        // survive as it is, while the 30 must turn up again under the name
        // Deb_ExcludeDomeniuUnghi_U1_2.
        Inlocuieste(u"SetariMasini"_s,
                    u"DenumireDoc VARCHAR(70), Grupe VARCHAR(100), ExNereg VARCHAR(1), ExDomeniu VARCHAR(1), "
                    u"Domeniu1 INTEGER, Domeniu2 INTEGER, FormatCNC VARCHAR(100), NrExportCNC INTEGER, "
                    u"LocSalvareCNC VARCHAR(200), swMaiMulteLungBara VARCHAR(1), "
                    u"Deb_ExcludeDomeniuUnghi_U1 INTEGER"_s,
                    u"(DenumireDoc, NrExportCNC, Deb_ExcludeDomeniuUnghi_U1) VALUES('Hala', 12, 30)"_s);
        // With the numbered table gone, the row that is later found in StocProfile01 can only have
        // come from the StocProfile made next.
        Con.Execute(u"DROP TABLE StocProfile01"_s);
        Inlocuieste(u"StocProfile"_s, u"Cod VARCHAR(30), Culoare VARCHAR(50), Lung INTEGER, Bara VARCHAR(1)"_s,
                    u"VALUES('T60', 'Alb', 6000, 'X')"_s);
        Inlocuieste(u"SetariOptiProfile01"_s, u"Cod VARCHAR(20), Culoare VARCHAR(50), ConsPierdTotala INTEGER"_s,
                    u"VALUES('T60', 'Alb', 3)"_s);
        // The upgraded table has an ID put together from the text of the date and CodUnic:
        // 2019-03-04 10:00:00 followed by 42 gives 2019-03-04 10:00:0042.
        Inlocuieste(TDateLoc::NumeTabelMiscari(Acum(-21)), u"DataOperare %1, CodUnic INTEGER"_s.arg(data),
                    u"VALUES('2019-03-04 10:00:00', 42)"_s);
        Inlocuieste(u"DepozitZonal"_s, u"Cod VARCHAR(20), Denumire VARCHAR(50)"_s, u"VALUES('N', 'Nord')"_s);
        // Here single columns go and the rest of the table stays. The hinge setting starts as a
        // row of SetariDateLoc and is expected in SetariMasini afterwards. The version mark has to
        // be lowered too, because the start above has already brought it up to date.
        Executa(
            {u"ALTER TABLE UsersList DROP COLUMN R7"_s, u"ALTER TABLE UsersList DROP COLUMN R43"_s,
             u"ALTER TABLE UsersList DROP COLUMN R44"_s,
             u"INSERT INTO SetariDateLoc (Categorie, Denumire, ValStr) VALUES('SetariCNCSudura', 'GauriBalamale', '10,20')"_s,
             CereActualizarea});
        // The digits after OK are counted from 0. Digit 7 is 1 for ana and 0 for ion, and so R7
        // comes back as X for ana and without a value for ion. R43 ends up as R0 is here: empty
        // for ana, X for ion. The text is enciphered with the installation's phrase, which the
        // engine needs to read it.
        for (const auto& [nume, drepturi] : {std::pair{u"ana"_s, u"OK00000001"_s}, {u"ion"_s, u"OK11111110"_s}}) {
            Con.Execute(u"INSERT INTO UsersList (UserName, Rights, R0) VALUES(:nume, :drepturi, :r0)"_s,
                        {u"nume"_s, nume, u"drepturi"_s,
                         XORTextUTF16Cheie(drepturi, FrazaInstalare(u"DrepturiUtilizatori"_s)), u"r0"_s,
                         nume == u"ion"_s ? u"X"_s : u""_s});
        }
    }

    // Each expected row is traced to a row written by FaBazaVeche, so the two have to be changed
    // together. It also holds after an interrupted upgrade and after five programs upgraded at
    // once.
    void VerificaBazaActualizata() {
        // The table argument may end in a WHERE clause. A row that misses the condition is absent
        // from the answer, so one comparison checks the condition and the listed columns together.
        const auto verifica = [this](const QString& coloane, const QString& tabel, const Linii& asteptat) {
            EXPECT_EQ(Citeste(u"SELECT %1 FROM %2 ORDER BY 1"_s.arg(coloane, tabel)), asteptat) << qPrintable(tabel);
        };
        // The condition also fails when DataCreareMin is still NULL, since a comparison with NULL
        // is never true in SQL.
        verifica(u"CreatIn, CreatDe, InregistratDe, Nume, AlAltuia, Salvari, AreFeronerieDeUsa"_s,
                 OferteVechi + u" WHERE DataCreareMin=DataCreare"_s, {"20190304|ana||Pop|7||"});
        verifica(u"CodUnic, IncheiereExec, ScazutDinStoc"_s, ComenziExVechi + u" WHERE DataMontaj=DataLivrare"_s,
                 {"5|201904|"});
        // 12 is the old export number, 10,20 comes from the row of SetariDateLoc and 30 from the
        // old U1 column. The 180 beside it was not in the old table; the upgrade has to supply it.
        verifica(
            u"NrExportCNC, NrStoc, OptiPrToc, Doar45Grade, GauriBalamale, GauriBalamaleJosCcv, Deb_ExcludeDomeniuUnghi_U1_2, Deb_ExcludeDomeniuUnghi_U2_2"_s,
            u"SetariMasini WHERE Deb_GrosimeDisc=3"_s, {"12|1|X||10,20|-|30|180"});
        verifica(u"ID, Cod, Lung, CulBaza, CulAplInt, SufixCod"_s, u"StocProfile01"_s, {"1|T60|6000|Alb||"});
        verifica(u"Cod, CulBaza, swDenProfilDinStoc, LimitaVechimeRest, NrBareOdata"_s, u"SetariOptiProfile01"_s,
                 {"T60|Alb|X|100|0"});
        verifica(u"ID"_s, TDateLoc::NumeTabelMiscari(Acum(-21)), {"2019-03-04 10:00:0042"});
        verifica(u"Cod, Vizibil"_s, u"DepozitZonal"_s, {"N|X"});
        verifica(u"UserName, R7, R43, R44"_s, u"UsersList"_s, {"ana|X||X", "ion|-|X|X"});
        // The mark must be back at 17043, and no row of the category ActualizareNeterminata may
        // remain once the upgrade is through.
        EXPECT_THAT(Citeste(CitesteMarcajul), ElementsAre("17043"));
        EXPECT_THAT(Citeste(u"SELECT Denumire FROM SetariDateLoc WHERE Categorie='ActualizareNeterminata'"_s),
                    IsEmpty());

        // The two tables must agree in their columns, whatever the order. A column added to one of
        // them has to be added to the other as well.
        EXPECT_THAT(Coloane(u"SetariMasini"_s), testing::UnorderedElementsAreArray(Coloane(u"SetariMasiniCuVar"_s)));
        // Two fewer than the 34 that VerificaBazaNoua expects of a newly made table of this kind.
        EXPECT_EQ(Coloane(TDateLoc::NumeTabelOferte2DinOferte(OferteVechi)).size(), 32);
        // Coloane gives the names in lower case, so a name with capitals would never be found and
        // the check would pass for nothing.
        EXPECT_FALSE(Coloane(u"SetariOptiProfile01"_s).contains(u"conspierdtotala"_s));
        EXPECT_TRUE(IndexExistaSQL(Con, OferteVechi, u"CreatIn"_s));
        EXPECT_TRUE(IndexExistaSQL(Con, u"StocProfile01"_s, u"Cod"_s));
        // Existing columns are widened as well: the old table had 30 characters for Nume and 20
        // for CreatDe.
        TSqlQuery sonda(&Con);
        sonda.Open(u"SELECT Nume, CreatDe FROM "_s + OferteVechi);
        EXPECT_EQ(sonda.Fields(0).Size(), 100);
        EXPECT_EQ(sonda.Fields(1).Size(), 70);
    }

    // Writes a table in the file format that came before the database, under the name that the
    // start looks for in the local folder. A row may have fewer values than there are fields.
    void ScrieTabelVechi(const QString& tabel, const std::vector<TFieldDef>& campuri,
                         const std::vector<QVariantList>& randuri) {
        TKSClientDataSet fisier;
        for (const TFieldDef& camp : campuri) fisier.FieldDefs().Add(camp);
        fisier.CreateDataSet();
        for (const QVariantList& rand : randuri) Adauga(fisier, rand);
        fisier.SaveToFile(FolderLocal() + tabel + u".cds"_s);
    }
    bool AreFisier(const QString& tabel) const { return QFile::exists(FolderLocal() + tabel + u".cds"_s); }

    // The offers are three years old and the orders ten. The orders are still within reach at 120
    // months; TablesBeyondALongGapAreLeftAlone shows that a table of 132 months is not.
    const QString OferteVechi = TDateLoc::NumeTabelOferte(Acum(-36)),
                  ComenziExVechi = TDateLoc::NumeTabelComenziEx(Acum(-120));
};
// GoogleTest runs a TEST_P only for the parameters of an instantiation, so the fixture needs one
// before any of the tests below can run.
PE_TOATE_SERVERELE(Pornire);

TEST_P(Pornire, ANewDatabaseGetsAllTablesAndASecondStartChangesNone) {
    const QStringList schimbari = SchimbarileUneiPorniri();
    VerificaBazaNoua();
    EXPECT_THAT(schimbari.filter(QRegularExpression(u"^(ALTER|DROP)"_s)),
                IsEmpty()); // the pass finds new tables up to date
    EXPECT_EQ(Engine().VarNV()->sDateLocalePeServerX, GetParam());
    EXPECT_THAT(Engine().Log, IsEmpty());

    // One extra field of each type, with lengths that do not always suit the type. The next start
    // must add columns for them and the one after that must not: a column that reads back
    // differently from its definition would be altered again at each start.
    Con.Execute(
        u"INSERT INTO CampuriSupOfCom (Nume, Tip, Lungime, VizibilInOferte, VizibilInComenzi, DataSiUserModif) VALUES "
        u"('A', 'String', 10, 'X', 'X', 'X'), ('B', 'Decimal', 12, 'X', '', ''), ('C', 'Boolean', 1, 'X', '', ''), "
        u"('D', 'Date', 0, 'X', '', ''), "
        u"('E', 'Binary', 100, 'X', '', ''), ('F', 'Integer', 4, 'X', '', ''), ('G', 'Decimal', 2, 'X', '', ''), ('H', 'DateTime', 8, 'X', '', '')"_s);
    EXPECT_FALSE(SchimbarileUneiPorniri().isEmpty());
    EXPECT_THAT(SchimbarileUneiPorniri(), IsEmpty());
    // Even a full pass over the tables must recognise them as current, extra columns included.
    Con.Execute(CereActualizarea);
    EXPECT_THAT(SchimbarileUneiPorniri(), IsEmpty());
}

TEST_P(Pornire, AFirstStartInterruptedAtEveryStatementIsCompleted) {
    // A new database has 45 tables, each with a CREATE statement of its own, and further
    // statements fill in the first rows. So there must be more than 45 deaths.
    EXPECT_GT(PornesteCuIntreruperi(), 45);
    VerificaBazaNoua();
    EXPECT_THAT(SchimbarileUneiPorniri(), IsEmpty());
}

TEST_P(Pornire, OldTablesAreUpgradedWithTheirRows) {
    FaBazaVeche();
    const TDateLoc& modul = Porneste();
    VerificaBazaActualizata();
    // The old tables are visited during the upgrade, but the module must end on the tables of the
    // current period and not on the last one it upgraded.
    EXPECT_EQ(modul.FsNumeTabelOferte, TDateLoc::NumeTabelOferte(Acum()));
    EXPECT_EQ(modul.FsNumeTabelOptimizari, TDateLoc::NumeTabelOptimizari(Acum()));
    EXPECT_EQ(Engine().StrLists()->ListaCodDen_DepozitZonal.IntoarceDenumire(u"N"_s), u"Nord"_s);
    Con.Execute(CereActualizarea);
    EXPECT_THAT(SchimbarileUneiPorniri(), IsEmpty());
}

// Clients were once known by their seller and a number. The end of the date fills these up to an identifier of 20 characters.
TEST_P(Pornire, ClientsOfTheFirstVersionsGetAnIdentifier) {
    Porneste();
    Motor.reset();
    // Row a gives AB and 123, five characters, and takes the last 15 of its date, -05-12 10:20:30.
    // Row b has no date and stays at CD123. In row c the seller has 18 characters and the number
    // 2, which leaves no room for the date. The last row has its identifier already and must keep
    // it, although its date would make a longer one.
    Inlocuieste(u"Clienti"_s,
                u"Nume1 VARCHAR(50), Vanzator VARCHAR(20), CodClient INTEGER, DataCreare %1, IDUnicClient VARCHAR(20), "
                "CreatDe VARCHAR(70)"_s.arg(TipDataOra()),
                u"VALUES('a', 'AB', 123, '2003-05-12 10:20:30', NULL, NULL), ('b', 'CD', 123, NULL, NULL, NULL), "
                "('c', 'filiala din Brasov', 42, '2003-05-12 10:20:30', NULL, NULL), "
                "('an earlier, interrupted run', 'AB', 7, '2003-05-12 10:20:30', 'AB7', 'ana')"_s);
    // Called directly for this one table while no engine runs, so that nothing else has touched
    // the rows before they are read.
    ActualizeazaTabel(TabelLocal::Clienti(), Con, u"Clienti"_s, {}, 3002002);
    EXPECT_THAT(Citeste(u"SELECT Nume1, IDUnicClient, CreatDe FROM Clienti ORDER BY Nume1"_s),
                ElementsAre("a|AB123-05-12 10:20:30|AB", "an earlier, interrupted run|AB7|ana", "b|CD123|CD",
                            "c|filiala din Brasov42|filiala din Brasov"));
    // The seller has moved to CreatDe, and its old column is dropped.
    EXPECT_FALSE(Coloane(u"Clienti"_s).contains(u"vanzator"_s));
}

TEST_P(Pornire, AnInterruptedUpgradeIsCompleted) {
    FaBazaVeche();
    // Of the hundreds of columns that are added, and of those filled with a constant, the first of each table.
    const QRegularExpression coloana(uR"(\s(ADD |SET \w+=:valoare).*)"_s,
                                     QRegularExpression::DotMatchesEverythingOption);
    // The argument is a copy, so the cutting does not reach the statement that is run. ALTER TABLE
    // Stoc ADD NrCrt INTEGER becomes ALTER TABLE Stoc, and the next column of that table is no new
    // kind. An UPDATE that computes its value keeps its whole text and is interrupted separately.
    EXPECT_GT(PornesteCuIntreruperi([&](QString sql) { return sql.remove(coloana); }), 30);
    VerificaBazaActualizata();
}

TEST_P(Pornire, TablesBeyondALongGapAreLeftAlone) {
    Porneste();
    // The flag says whether the upgrade must reach the table. The pairs lie on both sides of the
    // limit: for the movements even next month's table is taken, while one of 22 months back is
    // left.
    const std::pair<QString, bool> tabele[] = {
        {TDateLoc::NumeTabelOptimizari(Acum(-5)), true},   {TDateLoc::NumeTabelOptimizari(Acum(-11)), false},
        {TDateLoc::NumeTabelMiscari(Acum(1)), true},       {TDateLoc::NumeTabelMiscari(Acum(-22)), false},
        {TDateLoc::NumeTabelComenziEx(Acum(-132)), false}, {TDateLoc::NumeTabelOferte(Acum(-612)), false}};
    for (const auto& [tabel, atins] : tabele)
        Con.Execute(u"CREATE TABLE %1 (CodUnic INTEGER, DataOperare DATE)"_s.arg(tabel));
    Con.Execute(CereActualizarea);
    Porneste();
    // The tables were made with two columns, so more than two show that the upgrade has been
    // there.
    for (const auto& [tabel, atins] : tabele) EXPECT_EQ(Coloane(tabel).size() > 2, atins) << qPrintable(tabel);
}

TEST_P(Pornire, UpgradesKeepTheDefaultSettingsAndArticlesWithoutAColour) {
    Porneste();
    // The row without a name holds the default settings. It must survive although DenumireDoc gets
    // an index.
    Inlocuieste(u"SetariMasini"_s, u"DenumireDoc VARCHAR(70), NrExportCNC INTEGER"_s,
                u"VALUES(NULL, 12), ('Hala', 13)"_s);
    Inlocuieste(
        u"Stoc"_s,
        u"NrCrt INTEGER, Cod VARCHAR(50), CodCuloare VARCHAR(20), Culoare VARCHAR(100), Denumire VARCHAR(100)"_s,
        u"VALUES(1, 'A', NULL, 'x', 'x'), (2, NULL, 'w', 'x', 'x')"_s);
    Con.Execute(CereActualizarea);
    // 13 is the 12 of the unnamed row counted up by one.
    EXPECT_EQ(Porneste().IntoarceSiIncrementeaza_NumarFisierCNC_utSetariCNCDeb({}), 13);
    // The missing colour of the first article has become empty text, and the row without a code is
    // gone.
    EXPECT_THAT(Citeste(u"SELECT NrCrt, Cod, CodCuloare FROM Stoc"_s), ElementsAre("1|A|"));
    EXPECT_TRUE(IndexExistaSQL(Con, u"Stoc"_s, u"Cod_Unic"_s));
    EXPECT_TRUE(IndexExistaSQL(Con, u"SetariMasini"_s, u"DenumireDoc"_s));

    // Beside one that has the empty text already.
    Inlocuieste(
        u"Stoc"_s,
        u"NrCrt INTEGER, Cod VARCHAR(50), CodCuloare VARCHAR(20), Culoare VARCHAR(100), Denumire VARCHAR(100)"_s,
        u"VALUES(1, 'A', NULL, 'x', 'x'), (2, 'A', '', 'x', 'x')"_s);
    // A unique index lets both rows in because NULL and empty text differ. Once the upgrade turns
    // NULL into empty text they have the same key, and it has to cope with that without losing a
    // row.
    CreazaIndexSQL(Con, u"Stoc"_s, u"Cod_Unic"_s, u"Cod, CodCuloare"_s, true);
    Con.Execute(CereActualizarea);
    Porneste();
    EXPECT_EQ(Citeste(u"SELECT Cod FROM Stoc WHERE CodCuloare=''"_s).size(), 2u);
    EXPECT_THAT(Engine().Log, testing::Contains(testing::ResultOf(
                                  [](const QString& text) { return text.contains(u"\"A\", \"\""_s); }, true)));
}

// On a new database, on an older one and in a new year.
TEST_P(Pornire, ProgramsThatStartTogetherAllStart) {
    const auto pornesteImpreuna = [this] {
        // The lock and the list are declared outside the block below, so they outlive the threads
        // that use them.
        QMutex lacat;
        QStringList erori;
        {
            // A jthread joins in its destructor, so the closing brace waits for all five starts
            // and the list is read only after that.
            std::vector<std::jthread> programe;
            for (int i = 0; i < 5; ++i)
                programe.emplace_back([&] {
                    QStringList ale;
                    // An exception that left the thread's function would end the whole test
                    // program, so it is turned into an entry of the list.
                    try {
                        const auto motor = MotorNou();
                        ale = (*motor)->Log;
                        // Giving way to the local file raises no exception, so it has to be looked
                        // for.
                        if ((*motor)->DateLoc()->ucDL.ProviderName() != GetParam()) ale << u"on the local file"_s;
                    } catch (const Exception& e) {
                        ale << e.Message();
                    }
                    // Held only while the thread's own list is appended. Taken earlier, it would
                    // make the programs start one after another.
                    const QMutexLocker incuiat(&lacat);
                    erori += ale;
                });
        }
        EXPECT_THAT(erori, IsEmpty());
    };
    pornesteImpreuna();
    VerificaBazaNoua();
    // As on the first start of a new year: the tables of the current period are missing while the
    // version mark says that everything is up to date.
    for (const QString& tabel : {TDateLoc::NumeTabelOferte(Acum()), TDateLoc::NumeTabelOferte2(Acum()),
                                 TDateLoc::NumeTabelComenziEx(Acum()), TDateLoc::NumeTabelElemente(Acum())})
        Con.Execute(u"DROP TABLE "_s + tabel);
    pornesteImpreuna();
    VerificaBazaNoua();
    Motor.reset();
    FaBazaVeche();
    pornesteImpreuna();
    VerificaBazaActualizata();
}

TEST_P(Pornire, APasswordThatAnEarlierVersionTookIsNoLongerPending) {
    Porneste();
    // For ana the new password equals the current one, so it has been taken and must be cleared.
    // For ion it differs and stays pending. The version mark is not lowered before the next start,
    // so this does not depend on an upgrade.
    for (const auto& [nume, noua] : {std::pair{u"ana"_s, QByteArray("1234")}, {u"ion"_s, QByteArray("5678")}})
        Con.Execute(u"INSERT INTO UsersList (UserName, Password, NewPassword) VALUES(:u, :p, :n)"_s,
                    {u"u"_s, nume, u"p"_s, QByteArray("1234"), u"n"_s, noua});
    Porneste();
    EXPECT_THAT(Citeste(u"SELECT UserName FROM UsersList WHERE NewPassword IS NOT NULL"_s), ElementsAre("ion"));
}

TEST_P(Pornire, DuplicateArticlesAreReportedAndKept) {
    Porneste();
    // The unique index would refuse the second A in w.
    StergeIndexSQL(Con, u"Stoc"_s, u"Cod_Unic"_s);
    Executa({u"INSERT INTO Stoc (Cod, CodCuloare, NrCrt) VALUES ('A', 'w', 1), ('A', 'w', 2), ('B', 'w', 3)"_s,
             CereActualizarea});
    Porneste();
    // One message for the table with one line for each double key: A in w appears once although
    // two rows have it, and B does not appear.
    EXPECT_THAT(Engine().Log,
                ElementsAre(u"In tabelul Stoc sunt articole duble dupa cheia: Cod, CodCuloare\r\n\"A\", \"w\""_s));
    EXPECT_EQ(Citeste(u"SELECT Cod FROM Stoc"_s).size(), 3u);

    // With the double gone, the next upgrade can make the index that it had to leave out.
    Executa({u"DELETE FROM Stoc WHERE NrCrt=2"_s, CereActualizarea});
    Porneste();
    EXPECT_TRUE(IndexExistaSQL(Con, u"Stoc"_s, u"Cod_Unic"_s));
}

TEST_P(Pornire, CreatingATableLowersNewerVersions) {
    Porneste();
    // Both versions are now above this program's own, 17001089 and 17043, as if a newer program
    // had been at work.
    Executa({u"UPDATE NV_Ver SET Ver=17002000"_s,
             u"UPDATE SetariDateLoc SET ValInt=17050 WHERE Categorie='ServerDBVer'"_s});
    TDateLoc& modul = Porneste();
    // Starting alone does not touch the newer mark.
    EXPECT_THAT(Citeste(CitesteMarcajul), ElementsAre("17050"));
    // The table created here has only the structure that this program knows, so both versions must
    // fall back to its own.
    modul.SeteazaTabel_StocProfile(2);
    EXPECT_THAT(Citeste(CitesteMarcajul), ElementsAre("17043"));
    EXPECT_THAT(Citeste(u"SELECT Ver FROM NV_Ver"_s), ElementsAre("17001089"));
}

TEST_P(Pornire, OtherMajorVersionsAndOtherDatabasesAreRefused) {
    Porneste();
    // One major version above 17 and one below it. Only for 18 is the program too old, which is
    // why the number of such messages is compared with a condition that counts as 1 or 0.
    for (const int versiune : {18000005, 16000005}) {
        Con.Execute(u"UPDATE NV_Ver SET Ver=%1"_s.arg(versiune));
        const TDateLoc& modul = Porneste();
        EXPECT_EQ(Engine().Log.filter(u"este prea veche"_s).size(), versiune > 17000000);
        // With a server there is still the local file to fall back on. When the refused database
        // is that file itself, nothing remains and the engine has to close.
        EXPECT_EQ(Engine().Log.contains(u"Programul va porni cu datele locale de pe acest calculator!"_s), !PeSQLite());
        EXPECT_EQ(Engine().swNVEngineSeInchideFortat(), PeSQLite());
        EXPECT_EQ(modul.ucDL.Kind(), svSQLite);
        // A refused database must stay as it was, down to its version.
        EXPECT_THAT(Citeste(u"SELECT Ver FROM NV_Ver"_s), ElementsAre(std::to_string(versiune)));
    }
    // The major version fits now, but a table that belongs to the program is missing. In this case
    // there is no way round to the local file, even on a server: the module stays unconnected.
    Executa({u"UPDATE NV_Ver SET Ver=17000000"_s, u"DROP TABLE Clienti"_s});
    EXPECT_FALSE(Porneste().ucDL.Connected());
    EXPECT_THAT(Engine().Log,
                ElementsAre(u"Baza de date %1 nu este o bază de date Nilvo validă!"_s.arg(Baza.Database)));
    EXPECT_TRUE(Engine().swNVEngineSeInchideFortat());
}

TEST_P(Pornire, TemporaryOffersOfAServerLastTenDays) {
    Porneste();
    // One day on each side of the limit. In the local file neither offer survives the start.
    for (const int zile : {9, 11}) {
        Con.Execute(
            u"INSERT INTO Oferte_Temp (CreatIn, CreatDe, InregistratDe, IDUnicClient, Salvari, IDUnicOferta, DataCreare) VALUES(0, '', '', '', '', :id, :data)"_s,
            {u"id"_s, QString::number(zile), u"data"_s, Acum() - zile});
    }
    Porneste();
    EXPECT_EQ(Citeste(u"SELECT IDUnicOferta FROM Oferte_Temp"_s), PeSQLite() ? Linii{} : Linii{"9"});
}

TEST_P(Pornire, TheFilesOfOlderVersionsMoveIntoTablesOrStay) {
    // Only the current offers can be reached: the others are 24 months old and no file exists for
    // the year between.
    const QString oferte = TDateLoc::NumeTabelOferte(Acum()), dupaGol = TDateLoc::NumeTabelOferte(Acum(-24)),
                  miscari = TDateLoc::NumeTabelMiscari(Acum(-10));
    // The offer's row holds just the path of this file. Its content has to arrive in the second
    // table of offers, as the check of Fisier shows.
    ScrieFisier(Plant.Root() + u"a.cfu"_s, "comanda");
    for (const QString& tabel : {oferte, dupaGol}) {
        ScrieTabelVechi(
            tabel,
            {{u"IDUnicOferta"_s, ftString, 20}, {u"Nume"_s, ftWideString, 30}, {u"CaleFisier"_s, ftWideString, 300}},
            {{u"20190304a"_s, u"Pop"_s, Plant.Root() + u"a.cfu"_s}, {u"20190305b"_s}});
    }
    // The identifiers are neither in order nor without gaps. They must be kept, and numbering must
    // go on after the highest: 9 is followed by 10.
    ScrieTabelVechi(u"StocProfile02"_s, {{u"ID"_s, ftInteger}, {u"Cod"_s, ftString, 30}}, {{9, u"B"_s}, {4, u"A"_s}});
    // The table's key is made of date and CodUnic, so two equal rows collide.
    ScrieTabelVechi(miscari, {{u"CodUnic"_s, ftInteger}, {u"DataOperare"_s, ftDateTime}},
                    {{1, Acum().Date()}, {1, Acum().Date()}});
    ScrieFisier(FolderLocal() + u"Rest.cds"_s, "x");
    Porneste();

    // CreatIn comes from the first eight characters of the identifier: 20190304a gives 20190304.
    EXPECT_THAT(Citeste(u"SELECT CreatIn, Nume, CreatDe FROM %1 ORDER BY 1"_s.arg(oferte)),
                ElementsAre("20190304|Pop|", "20190305||"));
    EXPECT_EQ(Engine().DateLoc()->SalveazaInStreamCampuriDinOferte2(TDateLoc::NumeTabelOferte2(Acum()), u"20190304a"_s,
                                                                    u"Fisier"_s),
              QByteArrayList{"comanda"});
    Con.Execute(u"INSERT INTO StocProfile02 (Cod) VALUES('C')"_s);
    EXPECT_THAT(Citeste(u"SELECT ID, Cod FROM StocProfile02 ORDER BY 1"_s), ElementsAre("4|A", "9|B", "10|C"));
    EXPECT_FALSE(AreFisier(oferte) || AreFisier(u"StocProfile02"_s));
    EXPECT_EQ(AreFisier(u"Rest"_s), !PeSQLite());

    // The movements break their table's key; the older offers lie beyond a year without a file.
    EXPECT_THAT(Citeste(u"SELECT CodUnic FROM "_s + miscari), IsEmpty());
    // The failure is reported once and leaves no part of the rows in the table, and the file stays
    // where it was.
    EXPECT_EQ(Engine().Log.filter(miscari + u".cds"_s).size(), 1);
    EXPECT_TRUE(AreFisier(miscari) && AreFisier(dupaGol));
}

TEST_P(Pornire, AnOlderServerDatabaseIsConvertedOnce) {
    if (PeSQLite()) GTEST_SKIP() << "only servers are converted";
    Porneste();
    // Without the Unicode mark the text columns count as not yet converted. The letter outside
    // ASCII shows whether the conversion keeps the text.
    Executa({u"DELETE FROM SetariDateLoc WHERE Categorie='Unicode'"_s,
             u"UPDATE SetariDateLoc SET ValStr='MyISAM' WHERE Denumire='CurrentENGINE'"_s,
             u"INSERT INTO Clienti (IDUnicClient, Nume1) VALUES('c', 'Ștefan')"_s});
    const QStringList schimbari = SchimbarileUneiPorniri();
    // The spaces around the names keep a longer column name from matching. Names of clients are
    // converted, IDUnicOferta is not.
    EXPECT_FALSE(schimbari.filter(u" Nume1 "_s, Qt::CaseInsensitive).isEmpty());
    EXPECT_THAT(schimbari.filter(u" IDUnicOferta "_s, Qt::CaseInsensitive), IsEmpty());
    EXPECT_EQ(Engine().DateLoc()->FMySQLEngineChanged, GetParam() == u"MySQL"_s);
    EXPECT_THAT(Citeste(u"SELECT Nume1 FROM Clienti"_s), ElementsAre("Ștefan"));
    EXPECT_THAT(SchimbarileUneiPorniri(), IsEmpty());
}

TEST_P(Pornire, LocalINIAndThePasswordFileOfTheContainerNameTheServer) {
    // The general section names another server type on purpose, so a connection to the right
    // server proves that the container's own section was used. The port is filled in by a second
    // arg because it is a number.
    ScrieFisier(
        Plant.Root() + u"Local.INI"_s,
        u"[ConectareDateLocale]\nPerContainer=1\nServerType=SQLServer\n[ConectareDateLocaleProba]\nServerType=%1\nDataBase=%2\nHostName=%3\nUserName=%4\nPortNum=1,%5\n"_s
            .arg(Baza.ProviderName, Baza.Database, Baza.Server, Baza.UserName)
            .arg(Baza.Port)
            .toUtf8());
    // The phrase has to be set before the engine starts, and the password file is enciphered with
    // the same one.
    SetFrazaInstalare(u"ParolaDateLocale"_s, u"fraza veche"_s);
    ScrieFisier(Plant.Root() + u"LocalProba.psw"_s, XORTextUTF16Cheie(Baza.Password, u"fraza veche"_s));
    const TTestEngine motor(Plant);
    EXPECT_THAT(motor->Log, IsEmpty());
    EXPECT_EQ(motor->DateLoc()->ucDL.ProviderName(), GetParam());
    EXPECT_EQ(TDateLoc::ParolaServer(Plant.Root(), u"Proba"_s), Baza.Password);
    EXPECT_EQ(motor->DateLoc()->StareCriptareConexiune(), PeSQLite() ? QString() : u"necriptat"_s);
    // The difference is in days, so 60.0 / 86400 is one minute.
    EXPECT_NEAR(motor->DateLoc()->DataDePeServer() - Acum(), 0, 60.0 / 86400);
}

TEST_P(Pornire, ALostServerIsFoundAgainAndAnAbsentOneGivesWayToTheFile) {
    if (PeSQLite()) GTEST_SKIP() << "a file has no connection to lose";
    TDateLoc& modul = Porneste();
    // The first engine stays connected while its server goes down; the second one starts without
    // any server.
    StopTestServer(GetParam());
    const auto peFisier = MotorNou();
    StartTestServer(GetParam());
    EXPECT_EQ((*peFisier)->VarNV()->sDateLocalePeServerX, u"SQLite"_s);
    // value(1) gives an empty text if there is no second message, where an index out of range
    // would stop the program.
    EXPECT_EQ((*peFisier)->Log.value(1), u"Programul va porni cu datele locale de pe acest calculator!"_s);
    // The first module's connection went down with the server, so this query works only if the
    // module connects again by itself.
    EXPECT_EQ(modul.NumaraRanduriSQL(u"SELECT COUNT(*) FROM NV_Ver"_s), 1);

    int intrebari = 0; // the service is stopped during the second attempt
    // The first question is answered with no and the second with yes, so the module gives up
    // waiting for the server and passes the error on.
    Engine().ServiceTerminated = [&] { return ++intrebari > 1; };
    StopTestServer(GetParam());
    EXPECT_THROW(modul.DataDePeServer(), ESqlError);
    StartTestServer(GetParam());
    // Must be cleared while the counter still exists, because the function refers to it. It would
    // also end the next wait at once.
    Engine().ServiceTerminated = {};
    EXPECT_NO_THROW(modul.DataDePeServer());
}

} // namespace
