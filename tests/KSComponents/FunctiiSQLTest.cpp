// The routines that create and upgrade tables: their texts for all servers, and their work on real ones.
#include "KSComponents/data/FunctiiSQL.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DataSet.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "tests/support/TestServers.h"

namespace {

// ---- Texts -----------------------------------------------------------------------------------------------------------

TEST(TexteSQL, TipuriDeCampuri) {
    const struct {
        TFieldType Tip;
        bool VarChar;
        int N;
        const char *MySQL, *SQLServer, *PostgreSQL, *SQLite;
    } cazuri[] = {
        {ftString, true, 255, "VARCHAR(255) CHARACTER SET utf8", "VARCHAR(255)", "VARCHAR(255)", "VARCHAR(255)"},
        {ftString, false, 8, "CHAR(8) CHARACTER SET utf8", "VARCHAR(8)", "VARCHAR(8)", "VARCHAR(8)"},
        {ftWideString, true, 256, "TEXT CHARACTER SET utf8", "NVARCHAR(256)", "VARCHAR(256)", "VARCHAR(256)"},
        {ftWideString, true, 5000, "TEXT CHARACTER SET utf8", "NVARCHAR(MAX)", "VARCHAR(5000)", "VARCHAR(5000)"},
        {ftString, true, 5001, "TEXT CHARACTER SET utf8", "VARCHAR(5001)", "TEXT", "TEXT"},
        {ftMemo, true, 8000, "TEXT CHARACTER SET utf8", "VARCHAR(8000)", "TEXT", "TEXT"},
        {ftMemo, true, 8001, "TEXT CHARACTER SET utf8", "VARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideMemo, true, 4000, "TEXT CHARACTER SET utf8", "NVARCHAR(4000)", "TEXT", "TEXT"},
        {ftWideMemo, true, 65536, "MEDIUMTEXT CHARACTER SET utf8", "NVARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideMemo, true, 16777216, "LONGTEXT CHARACTER SET utf8", "NVARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideString, true, 0, "LONGTEXT CHARACTER SET utf8", "NVARCHAR(MAX)", "TEXT", "TEXT"},
        {ftByte, true, 0, "SMALLINT", "SMALLINT", "SMALLINT", "SMALLINT"},
        {ftLargeint, true, 0, "BIGINT", "BIGINT", "BIGINT", "INTEGER"},
        {ftBoolean, true, 0, "VARCHAR(1)", "VARCHAR(1)", "VARCHAR(1)", "VARCHAR(1)"},
        {ftFloat, true, 10, "DECIMAL(10,3)", "DECIMAL(10,3)", "NUMERIC(10,3)", "NUMERIC(10,3)"},
        {ftBCD, true, 2, "FLOAT", "FLOAT", "DOUBLE PRECISION", "REAL"},
        {ftDateTime, true, 0, "DATETIME", "DATETIME", "TIMESTAMP WITH TIME ZONE", "DATETIME"},
        {ftBlob, true, 65535, "BLOB", "VARBINARY(MAX)", "BYTEA", "BLOB"},
        {ftVarBytes, true, 65536, "MEDIUMBLOB", "VARBINARY(MAX)", "BYTEA", "BLOB"},
        {ftBlob, true, 0, "LONGBLOB", "VARBINARY(MAX)", "BYTEA", "BLOB"},
        {ftAutoInc, true, 0, "BIGINT AUTO_INCREMENT", "BIGINT IDENTITY", "BIGSERIAL",
         "INTEGER PRIMARY KEY AUTOINCREMENT"},
        {ftTime, true, 0, "???", "???", "???", "???"},
    };
    for (const auto& c : cazuri) {
        EXPECT_EQ(TipCampSQL("MySQL", c.Tip, c.VarChar, c.N, 3), c.MySQL);
        EXPECT_EQ(TipCampSQL("SQL Server", c.Tip, c.VarChar, c.N, 3), c.SQLServer);
        EXPECT_EQ(TipCampSQL("PostgreSQL", c.Tip, c.VarChar, c.N, 3), c.PostgreSQL);
        EXPECT_EQ(TipCampSQL("SQLite", c.Tip, c.VarChar, c.N, 3), c.SQLite);
    }
    EXPECT_EQ(TipCampSQL("Oracle", ftInteger, true, 0), "");
}

TEST(TexteSQL, SQLServer) {
    const QString tip = "SQL Server", tabel = "N_nvtalvik.dbo.Posturi";
    EXPECT_EQ(TexteAdaugaCampuriSQL(tip, tabel,
                                    {CampDeAdaugatSQL("A", ftWideString, true, 20, true),
                                     CampDeAdaugatSQL("B", ftInteger, true, 0, true)}),
              QStringList({"ALTER TABLE N_nvtalvik.dbo.Posturi\r\nADD A NVARCHAR(20) NOT NULL DEFAULT ''",
                           "ALTER TABLE N_nvtalvik.dbo.Posturi\r\nADD B INTEGER NOT NULL DEFAULT '0'"}));
    EXPECT_EQ(TexteModificaCampSQL(tip, "Stoc", CampDeAdaugatSQL("A", ftString, true, 20, true, true, "d'x")),
              QStringList({"ALTER TABLE Stoc ALTER COLUMN A VARCHAR(20) NOT NULL",
                           "ALTER TABLE Stoc ADD CONSTRAINT A_def DEFAULT 'd''x' FOR A"}));
    EXPECT_EQ(TextCreazaIndexSQL(tip, tabel, "Cod", "Cod, Nume", true),
              "CREATE UNIQUE INDEX Posturi_Cod ON N_nvtalvik.dbo.Posturi (Cod, Nume);");
    EXPECT_EQ(TextStergeIndexSQL(tip, tabel, "Cod"), "DROP INDEX Posturi_Cod ON N_nvtalvik.dbo.Posturi");
    EXPECT_TRUE(TextStergeCampSQL(tip, tabel, "A").endsWith("; ALTER TABLE N_nvtalvik.dbo.Posturi DROP COLUMN A"));
    EXPECT_TRUE(TextStergeCampSQL(tip, tabel, "A").contains("N_nvtalvik.sys.default_constraints"));
    EXPECT_TRUE(TipuriSQLEgale("NVARCHAR(MAX)", "nvarchar(MAX)"));
    EXPECT_TRUE(TipuriSQLEgale("BIGINT IDENTITY", "bigint"));
    EXPECT_FALSE(TipuriSQLEgale("NVARCHAR(20)", "varchar(20)"));
    EXPECT_EQ(SQLSelectOrdonatPaginat(tip, "SELECT 1", "A", 10, 20),
              "SELECT * FROM (\r\nSELECT 1\r\n) NV_PG ORDER BY A\r\nOFFSET 20 ROWS FETCH NEXT 10 ROWS ONLY");
    for (const char* nume : {"", "a b", "a;DROP TABLE x", "a'", "a)"}) {
        EXPECT_THROW(TextStergeCampSQL(tip, "Stoc", nume), EDatabaseError);
        EXPECT_THROW(TextCreazaIndexSQL(tip, nume, "Cod", "Cod", false), EDatabaseError);
    }
}

// ---- On real servers -------------------------------------------------------------------------------------------------

class FunctiiSQL : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        NewTestDatabase(tip).Assign(con);
        con.Connect();
    }
    void Creaza(const QString& tabel, const QStringList& coloane) {
        con.Execute("CREATE TABLE " + tabel + " (" + coloane.join(", ") + ")");
    }
    TSqlQuery& Sonda(const QString& tabel) {
        sonda.SetSQLText("SELECT * FROM " + tabel + " WHERE 1=2");
        sonda.Open();
        return sonda;
    }
    QString Valori(const QString& sql) {
        TSqlQuery q(&con);
        q.SetSQLText(sql);
        QStringList valori;
        for (q.Open(); !q.Eof(); q.Next()) {
            for (int i = 0; i < q.FieldCount(); ++i) valori << q.Fields(i).AsString();
        }
        return valori.join(' ');
    }
    const QString tip = GetParam();
    TSqlConnection con;
    TSqlQuery sonda{&con};
};
INSTANTIATE_TEST_SUITE_P(Servers, FunctiiSQL, testing::ValuesIn(TestServerKinds()), TestServerName);

TEST_P(FunctiiSQL, AdaugaCampuri) {
    Creaza("t", {"ID INTEGER"});
    con.Execute("INSERT INTO t VALUES (1), (2)");
    const auto camp = CampDeAdaugatSQL("A;;B", ftWideString, true, 10, true);
    EXPECT_TRUE(AdaugaCampSQL(Sonda("t"), con, "t", camp, QVariant("x'y")));
    EXPECT_EQ(Valori("SELECT A, B FROM t"), "x'y x'y x'y x'y");
    EXPECT_FALSE(AdaugaCampSQL(Sonda("t"), con, "t", camp, QVariant("z")));

    // Another program was quicker with one of them, and a transaction is open.
    Sonda("t");
    con.Execute("ALTER TABLE t ADD D INTEGER");
    con.AllOrNothing([&] {
        EXPECT_TRUE(AdaugaCampSQL(sonda, con, "t", CampDeAdaugatSQL("C;D", ftInteger, true, 0)));
        con.Execute("UPDATE t SET C=1");
    });
    EXPECT_EQ(Valori("SELECT C, D FROM t"), "1  1 ");

    const std::vector<TCampDeAdaugatSQL> lipsa = {
        CampDeAdaugatSQL("ID", ftInteger, true, 0), CampDeAdaugatSQL("N", ftInteger, true, 0, true),
        CampDeAdaugatSQL("Z", ftDateTime, true, 0), CampDeAdaugatSQL("P", ftFloat, true, 8, true, true, "1.5")};
    EXPECT_TRUE(AdaugaCampuriLipsaSQL(Sonda("t"), con, lipsa, "t"));
    EXPECT_EQ(Valori("SELECT N, P FROM t WHERE ID=1"), "0 1.5");
    EXPECT_FALSE(AdaugaCampuriLipsaSQL(Sonda("t"), con, lipsa, "t"));
    EXPECT_TRUE(StergeCampSQL(Sonda("t"), con, "t", "N"));
    EXPECT_FALSE(StergeCampSQL(Sonda("t"), con, "t", "N"));
}

TEST_P(FunctiiSQL, ModificaDoarCeDifera) {
    const struct {
        TFieldType Tip, Citit;
        int N;
    } feluri[] = {{ftWideString, ftWideString, 20},
                  {ftString, ftWideString, 1},
                  {ftWideString, ftWideString, 300},
                  {ftWideMemo, ftWideMemo, 10485760},
                  {ftMemo, ftWideMemo, 1000},
                  {ftSmallint, ftSmallint, 0},
                  {ftInteger, ftInteger, 0},
                  {ftLargeint, ftLargeint, 0},
                  {ftBoolean, ftWideString, 1},
                  {ftFloat, ftFloat, 0},
                  {ftFloat, ftFloat, 10},
                  {ftDate, ftDate, 0},
                  {ftDateTime, ftDateTime, 0},
                  {ftBlob, ftBlob, 10485760}};
    QStringList coloane;
    for (const auto& fel : feluri)
        coloane << QString("C%1 %2").arg(coloane.size()).arg(TipCampSQL(tip, fel.Tip, true, fel.N));
    const TCreareTabelSQL creare = [&](const QString& tabel, bool, TModCreareTabelSQL mod, TSqlConnection&) {
        if (mod != mctsqlIndex) Creaza(tabel, coloane);
    };
    Creaza("t", coloane);
    Sonda("t");
    const std::vector<TSqlColumn> declarate = con.GetColumns("t");
    for (int i = 0; i < coloane.size(); ++i) {
        const auto& fel = feluri[i];
        const QString nume = QString("C%1").arg(i);
        EXPECT_FALSE(ModifyFieldOnlyToSQL(&sonda, con, "t", CampDeAdaugatSQL(nume, fel.Tip, true, fel.N), creare)) << i;
        // Lists and statements see the same type.
        const bool mysqlText = tip == "MySQL" && fel.N == 300;
        const bool liteInt = tip == "SQLite" && fel.Tip == ftLargeint;
        const TFieldType citit = mysqlText ? ftWideMemo : liteInt ? ftInteger : fel.Citit;
        EXPECT_EQ(declarate[size_t(i)].DataType, citit) << i;
        EXPECT_EQ(sonda.Fields(i).DataType(), citit) << i;
        EXPECT_EQ(sonda.Fields(i).Size(), declarate[size_t(i)].Size) << i;
    }
    // A wider text, a number that becomes a text.
    for (const auto& camp :
         {CampDeAdaugatSQL("C0", ftWideString, true, 50), CampDeAdaugatSQL("C6", ftWideString, true, 10)}) {
        coloane[camp.FieldN.mid(1).toInt()] = camp.FieldN + ' ' + TipCampSQL(tip, camp.FieldT, true, camp.FieldS);
        EXPECT_TRUE(ModifyFieldOnlyToSQL(&Sonda("t"), con, "t", camp, creare));
        EXPECT_FALSE(ModifyFieldOnlyToSQL(&Sonda("t"), con, "t", camp, creare));
        EXPECT_TRUE(ModifyFieldOnlyToSQL(nullptr, con, "t", camp, creare));
    }
    EXPECT_FALSE(ModifyFieldOnlyToSQL(&Sonda("t"), con, "t", CampDeAdaugatSQL("Lipsa", ftInteger, true, 0)));
}

TEST_P(FunctiiSQL, Indecsi) {
    QString tabel = "Posturi";
    if (tip == "PostgreSQL") {
        con.Execute("CREATE SCHEMA nvtalvik");
        tabel = "nvtalvik.Posturi";
    }
    Creaza(tabel, {"Cod INTEGER", "Nume VARCHAR(20)"});
    EXPECT_TRUE(CreazaIndexSQL(con, tabel, "Cod", "Cod, Nume", true));
    EXPECT_FALSE(CreazaIndexSQL(con, tabel, "COD", "Cod", true));
    TStringList indecsi;
    ListaIndecsiSQL(con, tabel, indecsi);
    EXPECT_GE(indecsi.IndexOf(tip == "MySQL" ? "Cod" : "Posturi_Cod"), 0);
    EXPECT_TRUE(IndexExistaSQL(con, tabel, "Cod", &indecsi));
    EXPECT_TRUE(CreazaIndexSQL(con, tabel, "Cod", "Cod", false, &indecsi, true));
    EXPECT_TRUE(StergeIndexSQL(con, tabel, "Cod"));
    EXPECT_FALSE(StergeIndexSQL(con, tabel, "Cod"));

    TStringList tabele;
    ListaTabeleSQL(con, tip == "PostgreSQL" ? "nvtalvik" : QString(), "p.", tabele);
    EXPECT_GE(tabele.IndexOf("p.POSTURI"), 0);
    EXPECT_FALSE(ProceduraExistaSQL(con, "usp"));
    if (tip == "SQLite") return;
    EXPECT_TRUE(BazaDeDateExistaSQL(con, con.Database().toUpper()));
    EXPECT_FALSE(BazaDeDateExistaSQL(con, "lipsa"));
    EXPECT_EQ(SchemaExistaSQL(con, con.Database(), "NVTalvik"), tip == "PostgreSQL");
}

TEST_P(FunctiiSQL, TexteleMerg) {
    Creaza("t", {"A VARCHAR(10)", "N INTEGER"});
    con.Execute("INSERT INTO t VALUES ('x', 1), ('y', 2), ('z', 3)");
    EXPECT_EQ(Valori("SELECT " + ConcatenareSQL("A", "N", tip) + " FROM t ORDER BY N"), "x1 y2 z3");
    EXPECT_EQ(Valori(SQLSelectNumarTotal("SELECT 1 AS NV_X FROM t UNION ALL SELECT 1 FROM t")), "6");
    EXPECT_EQ(Valori(SQLSelectOrdonatPaginat(tip, "SELECT A FROM t", "A", 1, 2)), "z");
}

// A table in memory with these fields.
class TInMemorie : public TDataSet {
public:
    TFieldDefs Campuri;

protected:
    void FetchRows() override { SetRows({Campuri, TRows(Campuri), {}}); }
};

TEST_P(FunctiiSQL, ParametriDinCampuri) {
    TInMemorie cds;
    const QVariantList valori = {"text ș",
                                 QString(3000, u'm'),
                                 7,
                                 qint64(1) << 40,
                                 2.5,
                                 true,
                                 TDateTime::FromDate(2024, 2, 29),
                                 TDateTime::FromDateAndTime(2024, 2, 29, 10, 11, 12),
                                 QByteArray("a\0b", 3)};
    const TFieldType tipuri[] = {ftWideString, ftWideMemo, ftInteger,  ftLargeint, ftFloat,
                                 ftBoolean,    ftDate,     ftDateTime, ftBlob};
    QStringList coloane, locuri;
    for (int i = 0; i < valori.size(); ++i) {
        cds.Campuri.Add(QString("F%1").arg(i), tipuri[i], tipuri[i] == ftWideString ? 20 : 0);
        coloane << QString("F%1 %2").arg(i).arg(TipCampSQL(tip, tipuri[i], true, cds.Campuri[i].Size));
        locuri << QString(":F%1").arg(i);
    }
    cds.Open();
    cds.Append();
    for (int i = 0; i < valori.size(); ++i) cds.Fields(i).SetValue(valori[i]);
    cds.Post();
    cds.Append();
    cds.FieldByName("F0").SetAsString(""); // the others are Null
    cds.Post();
    Creaza("t", coloane);
    TSqlQuery q(&con);
    q.SetSQLText("INSERT INTO t VALUES (" + locuri.join(',') + ")");
    for (cds.First(); !cds.Eof(); cds.Next()) {
        for (int i = 0; i < valori.size(); ++i) AdaugaParamDinCamp(q.Params(), QString("F%1").arg(i), cds.Fields(i));
        EXPECT_EQ(q.Execute(), 1);
    }
    q.SetSQLText("SELECT * FROM t ORDER BY F2 DESC");
    q.Open();
    q.Locate("F2", 7);
    for (int i = 0; i < valori.size(); ++i) {
        if (tipuri[i] == ftBoolean)
            EXPECT_TRUE(q.Fields(i).AsBoolean());
        else
            EXPECT_EQ(q.Fields(i).Value(), valori[i]) << i;
    }
    q.Locate("F2", QVariant());
    for (int i = 1; i < valori.size(); ++i) EXPECT_TRUE(q.Fields(i).IsNull()) << i;
    EXPECT_FALSE(q.Fields(0).IsNull());

    TSqlParams p;
    AdaugaParamData(p, "d", TDateTime::FromDate(1900, 12, 31));
    AdaugaParamDataOra(p, "z", TDateTime::FromDate(1901, 1, 1));
    AdaugaParamBlob(p, "b", {});
    EXPECT_TRUE(p[0].IsNull());
    EXPECT_FALSE(p[1].IsNull());
    EXPECT_TRUE(p[2].IsNull());
}

TEST(FunctiiSQLite, RefacereaPastreazaRandurileSauNimic) {
    TSqlConnection con;
    NewTestDatabase("SQLite").Assign(con);
    con.Connect();
    bool stricat = false;
    const TCreareTabelSQL creare = [&](const QString& tabel, bool recreate, TModCreareTabelSQL mod, TSqlConnection& c) {
        if (mod != mctsqlIndex)
            c.Execute(QString("CREATE TABLE %1 (ID INTEGER PRIMARY KEY AUTOINCREMENT, Cod VARCHAR(%2), Nou INTEGER)")
                          .arg(tabel)
                          .arg(recreate ? 50 : 20));
        if (mod == mctsqlCampuri) return;
        CreazaIndexSQL(c, tabel, "Cod", "Cod", true, nullptr, recreate);
        if (stricat) throw EDatabaseError("stopped half way");
        CreazaIndexSQL(c, tabel, "Nou", "Nou", false, nullptr, recreate);
    };
    creare("t", false, mctsqlComplet, con);
    con.Execute("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<1000) INSERT INTO t SELECT i, "
                "'c' || i, i FROM n");
    TSqlQuery sonda(&con);
    sonda.SetSQLText("SELECT * FROM t WHERE 1=2");
    sonda.Open();
    const auto camp = CampDeAdaugatSQL("Cod", ftWideString, true, 50);
    stricat = true;
    EXPECT_THROW(ModifyFieldOnlyToSQL(&sonda, con, "t", camp, creare), EDatabaseError);
    con.AllOrNothing([&] { EXPECT_THROW(ModifyFieldOnlyToSQL(&sonda, con, "t", camp, creare), EDatabaseError); });
    EXPECT_EQ(con.GetColumns("t")[1].Size, 20);
    EXPECT_EQ(con.GetTableNames(), QStringList("t"));
    stricat = false;
    EXPECT_TRUE(ModifyFieldOnlyToSQL(&sonda, con, "t", camp, creare));
    EXPECT_EQ(sonda.FieldByName("Cod").Size(), 50); // the probe sees the new table
    EXPECT_EQ(con.Execute("UPDATE t SET Nou=Nou+1 WHERE Cod='c'||ID"), 1000);
    EXPECT_EQ(con.GetIndexNames("t").size(), 2);
    try {
        ModifyFieldOnlyToSQL(nullptr, con, "t", camp);
        ADD_FAILURE();
    } catch (const EDatabaseError& e) {
        EXPECT_EQ(e.Message(), "ModifyFieldOnlyToSQL for SQLite table \"t\"");
    }
}

} // namespace
