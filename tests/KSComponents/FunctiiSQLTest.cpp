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
        {ftString, true, 255, "VARCHAR(255) CHARACTER SET utf8mb4", "VARCHAR(255)", "VARCHAR(255)", "VARCHAR(255)"},
        {ftString, false, 8, "CHAR(8) CHARACTER SET utf8", "VARCHAR(8)", "VARCHAR(8)", "VARCHAR(8)"},
        {ftWideString, true, 256, "TEXT CHARACTER SET utf8mb4", "NVARCHAR(256)", "VARCHAR(256)", "VARCHAR(256)"},
        {ftWideString, true, 5000, "TEXT CHARACTER SET utf8mb4", "NVARCHAR(MAX)", "VARCHAR(5000)", "VARCHAR(5000)"},
        {ftString, true, 5001, "TEXT CHARACTER SET utf8mb4", "VARCHAR(5001)", "TEXT", "TEXT"},
        {ftMemo, true, 8000, "TEXT CHARACTER SET utf8mb4", "VARCHAR(8000)", "TEXT", "TEXT"},
        {ftMemo, true, 8001, "TEXT CHARACTER SET utf8mb4", "VARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideMemo, true, 4000, "TEXT CHARACTER SET utf8mb4", "NVARCHAR(4000)", "TEXT", "TEXT"},
        {ftWideMemo, true, 65536, "MEDIUMTEXT CHARACTER SET utf8mb4", "NVARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideMemo, true, 16777216, "LONGTEXT CHARACTER SET utf8mb4", "NVARCHAR(MAX)", "TEXT", "TEXT"},
        {ftWideString, true, 0, "LONGTEXT CHARACTER SET utf8mb4", "NVARCHAR(MAX)", "TEXT", "TEXT"},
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
    // The last argument is the number of decimals. It shows only in the row with ten digits, as
    // DECIMAL(10,3); a size of 2 cannot hold three decimals, and that row expects a floating type.
    for (const auto& c : cazuri) {
        EXPECT_EQ(TipCampSQL(u"MySQL"_s, c.Tip, c.VarChar, c.N, 3), c.MySQL);
        EXPECT_EQ(TipCampSQL(u"SQL Server"_s, c.Tip, c.VarChar, c.N, 3), c.SQLServer);
        EXPECT_EQ(TipCampSQL(u"PostgreSQL"_s, c.Tip, c.VarChar, c.N, 3), c.PostgreSQL);
        EXPECT_EQ(TipCampSQL(u"SQLite"_s, c.Tip, c.VarChar, c.N, 3), c.SQLite);
    }
    EXPECT_EQ(TipCampSQL(u"Oracle"_s, ftInteger, true, 0), "");
}

TEST(TexteSQL, SQLServer) {
    // The table name has three parts. Statements on the table use it whole, index names take only
    // the last part, and the query for default constraints takes the database from the first.
    const QString tip = u"SQL Server"_s, tabel = u"N_nvtalvik.dbo.Posturi"_s;
    // Two fields give two statements. A NOT NULL column can only join a table that already has
    // rows if it brings a default, so the text field gets '' and the number '0' although the
    // caller named neither.
    EXPECT_EQ(TexteAdaugaCampuriSQL(tip, tabel,
                                    {CampDeAdaugatSQL(u"A"_s, ftWideString, true, 20, true),
                                     CampDeAdaugatSQL(u"B"_s, ftInteger, true, 0, true)}),
              QStringList({u"ALTER TABLE N_nvtalvik.dbo.Posturi\r\nADD A NVARCHAR(20) NOT NULL DEFAULT ''"_s,
                           u"ALTER TABLE N_nvtalvik.dbo.Posturi\r\nADD B INTEGER NOT NULL DEFAULT '0'"_s}));
    // ALTER COLUMN cannot carry a default on SQL Server, so the default follows as a constraint of
    // its own, named after the field. The quote inside d'x is doubled to keep the literal whole.
    EXPECT_EQ(TexteModificaCampSQL(tip, u"Stoc"_s, CampDeAdaugatSQL(u"A"_s, ftString, true, 20, true, true, u"d'x"_s)),
              QStringList({u"ALTER TABLE Stoc ALTER COLUMN A VARCHAR(20) NOT NULL"_s,
                           u"ALTER TABLE Stoc ADD CONSTRAINT A_def DEFAULT 'd''x' FOR A"_s}));
    // The index name is built from the bare table name and the given name: Posturi and Cod become
    // Posturi_Cod. The schema and database stay out of it.
    EXPECT_EQ(TextCreazaIndexSQL(tip, tabel, u"Cod"_s, u"Cod, Nume"_s, true),
              "CREATE UNIQUE INDEX Posturi_Cod ON N_nvtalvik.dbo.Posturi (Cod, Nume);");
    EXPECT_EQ(TextStergeIndexSQL(tip, tabel, u"Cod"_s), "DROP INDEX Posturi_Cod ON N_nvtalvik.dbo.Posturi");
    // SQL Server refuses to drop a column while a default constraint hangs on it, so the text must
    // deal with the constraint first and end with the DROP COLUMN.
    EXPECT_TRUE(
        TextStergeCampSQL(tip, tabel, u"A"_s).endsWith(u"; ALTER TABLE N_nvtalvik.dbo.Posturi DROP COLUMN A"_s));
    EXPECT_TRUE(TextStergeCampSQL(tip, tabel, u"A"_s).contains(u"N_nvtalvik.sys.default_constraints"_s));
    // Types are compared without regard to case, and IDENTITY is left out of the comparison.
    // NVARCHAR and VARCHAR of the same length still differ.
    EXPECT_TRUE(TipuriSQLEgale(u"NVARCHAR(MAX)"_s, u"nvarchar(MAX)"_s));
    EXPECT_TRUE(TipuriSQLEgale(u"BIGINT IDENTITY"_s, u"bigint"_s));
    EXPECT_FALSE(TipuriSQLEgale(u"NVARCHAR(20)"_s, u"varchar(20)"_s));
    // The number of rows comes before the offset: 10, 20 means ten rows after skipping twenty. The
    // inner SELECT is wrapped so that the order applies to its whole result.
    EXPECT_EQ(SQLSelectOrdonatPaginat(tip, u"SELECT 1"_s, u"A"_s, 10, 20),
              "SELECT * FROM (\r\nSELECT 1\r\n) NV_PG ORDER BY A\r\nOFFSET 20 ROWS FETCH NEXT 10 ROWS ONLY");
    // Names go into the statements without quotes, so an empty name or one with a space, quote,
    // semicolon or bracket must raise an exception before any text is returned.
    for (const char* nume : {"", "a b", "a;DROP TABLE x", "a'", "a)"}) {
        EXPECT_THROW(TextStergeCampSQL(tip, u"Stoc"_s, nume), EDatabaseError);
        EXPECT_THROW(TextCreazaIndexSQL(tip, nume, u"Cod"_s, u"Cod"_s, false), EDatabaseError);
    }
}

// ---- On real servers -------------------------------------------------------------------------------------------------

class FunctiiSQL : public testing::TestWithParam<QString> {
protected:
    // The tests create their tables without dropping older ones, so they rely on getting a
    // database that does not hold those names yet.
    void SetUp() override {
        NewTestDatabase(tip).Assign(con);
        con.Connect();
    }
    // Each entry of coloane is a whole column definition, name and type together, and goes into
    // the statement as it stands.
    void Creaza(const QString& tabel, const QStringList& coloane) {
        con.Execute(u"CREATE TABLE "_s + tabel + u" ("_s + coloane.join(u", "_s) + u")"_s);
    }
    // The condition 1=2 returns no rows but still describes the columns. The returned query is the
    // shared member, so after a change of structure a test calls this again to see the new
    // columns, or uses sonda directly to keep the older picture.
    TSqlQuery& Sonda(const QString& tabel) {
        sonda.SetSQLText(u"SELECT * FROM "_s + tabel + u" WHERE 1=2"_s);
        sonda.Open();
        return sonda;
    }
    // Joins all values of all rows with single spaces, row after row. A Null adds an empty entry,
    // so it shows up as two neighbouring spaces or as a space at the end.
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
    // Declared after con because it holds its address: members are destroyed in reverse order, so
    // the query goes while its connection still exists.
    TSqlQuery sonda{&con};
};
// Runs every TEST_P of this class once for each kind that TestServerKinds returns; the kind
// arrives in tip.
INSTANTIATE_TEST_SUITE_P(Servers, FunctiiSQL, testing::ValuesIn(TestServerKinds()), TestServerName);

TEST_P(FunctiiSQL, AdaugaCampuri) {
    Creaza(u"t"_s, {u"ID INTEGER"_s});
    con.Execute(u"INSERT INTO t VALUES (1), (2)"_s);
    // One description may name several fields of the same type. The empty part between the two
    // semicolons must not become a field.
    const auto camp = CampDeAdaugatSQL(u"A;;B"_s, ftWideString, true, 10, true);
    // The last argument is written into the rows that already exist. Its quote checks that the
    // value survives the trip into the statement.
    EXPECT_TRUE(AdaugaCampSQL(Sonda(u"t"_s), con, u"t"_s, camp, QVariant(u"x'y"_s)));
    EXPECT_EQ(Valori(u"SELECT A, B FROM t"_s), "x'y x'y x'y x'y");
    // A fresh probe already shows both fields, so nothing is left to add and the result is false.
    EXPECT_FALSE(AdaugaCampSQL(Sonda(u"t"_s), con, u"t"_s, camp, QVariant(u"z"_s)));

    // Another program was quicker with one of them, and a transaction is open.
    Sonda(u"t"_s);
    // The probe was opened before this statement, so its field list does not know D.
    con.Execute(u"ALTER TABLE t ADD D INTEGER"_s);
    con.AllOrNothing([&] {
        // Takes sonda and not Sonda(), which would reopen it and reveal D. C is added, D is found
        // to exist already, and the result is still true.
        EXPECT_TRUE(AdaugaCampSQL(sonda, con, u"t"_s, CampDeAdaugatSQL(u"C;D"_s, ftInteger, true, 0)));
        // Shows that the transaction is still usable. On PostgreSQL one failed statement would
        // block all later ones until a rollback.
        con.Execute(u"UPDATE t SET C=1"_s);
    });
    // Two rows of 1 and Null give the entries 1, empty, 1, empty, which join to "1  1 ".
    EXPECT_EQ(Valori(u"SELECT C, D FROM t"_s), "1  1 ");

    // ID exists already and must be passed over. N has no default of its own and gets 0, while P
    // brings 1.5.
    const std::vector<TCampDeAdaugatSQL> lipsa = {CampDeAdaugatSQL(u"ID"_s, ftInteger, true, 0),
                                                  CampDeAdaugatSQL(u"N"_s, ftInteger, true, 0, true),
                                                  CampDeAdaugatSQL(u"Z"_s, ftDateTime, true, 0),
                                                  CampDeAdaugatSQL(u"P"_s, ftFloat, true, 8, true, true, u"1.5"_s)};
    EXPECT_TRUE(AdaugaCampuriLipsaSQL(Sonda(u"t"_s), con, lipsa, u"t"_s));
    EXPECT_EQ(Valori(u"SELECT N, P FROM t WHERE ID=1"_s), "0 1.5");
    // A second run with a fresh probe finds nothing missing, so the same list can be applied at
    // each upgrade.
    EXPECT_FALSE(AdaugaCampuriLipsaSQL(Sonda(u"t"_s), con, lipsa, u"t"_s));
    EXPECT_TRUE(StergeCampSQL(Sonda(u"t"_s), con, u"t"_s, u"N"_s));
    EXPECT_FALSE(StergeCampSQL(Sonda(u"t"_s), con, u"t"_s, u"N"_s));
}

TEST_P(FunctiiSQL, ModificaDoarCeDifera) {
    // Tip is the type a column is declared with, Citit the type the server reports for it. They
    // differ where the declaration loses the distinction: a boolean is stored as VARCHAR(1) and
    // comes back as a text of length 1.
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
        coloane << u"C%1 %2"_s.arg(coloane.size()).arg(TipCampSQL(tip, fel.Tip, true, fel.N));
    // Builds the table from coloane as it is at the time of the call, because the lambda captures
    // it by reference. There are no indexes here, so the mode for indexes alone has nothing to do.
    const TCreareTabelSQL creare = [&](const QString& tabel, bool, TModCreareTabelSQL mod, TSqlConnection&) {
        if (mod != mctsqlIndex) Creaza(tabel, coloane);
    };
    Creaza(u"t"_s, coloane);
    Sonda(u"t"_s);
    const std::vector<TSqlColumn> declarate = con.GetColumns(u"t"_s);
    for (int i = 0; i < coloane.size(); ++i) {
        const auto& fel = feluri[i];
        const QString nume = u"C%1"_s.arg(i);
        // The column was created from this very description, so a true here would mean that a
        // table is altered again at each upgrade.
        EXPECT_FALSE(ModifyFieldOnlyToSQL(&sonda, con, u"t"_s, CampDeAdaugatSQL(nume, fel.Tip, true, fel.N), creare))
            << i;
        // Lists and statements see the same type.
        const bool mysqlText = tip == u"MySQL"_s && fel.N == 300;
        const bool liteInt = tip == u"SQLite"_s && fel.Tip == ftLargeint;
        // Two servers store something other than what was asked: 300 characters become TEXT on
        // MySQL and read as a memo, and SQLite declares a 64-bit number as INTEGER.
        const TFieldType citit = mysqlText ? ftWideMemo : liteInt ? ftInteger : fel.Citit;
        EXPECT_EQ(declarate[size_t(i)].DataType, citit) << i;
        EXPECT_EQ(sonda.Fields(i).DataType(), citit) << i;
        EXPECT_EQ(sonda.Fields(i).Size(), declarate[size_t(i)].Size) << i;
    }
    // A wider text, a number that becomes a text.
    for (const auto& camp :
         {CampDeAdaugatSQL(u"C0"_s, ftWideString, true, 50), CampDeAdaugatSQL(u"C6"_s, ftWideString, true, 10)}) {
        // The list must change before the call, since creare may build the new table from it. The
        // digits after the C are the position: C6 replaces entry 6.
        coloane[camp.FieldN.mid(1).toInt()] = camp.FieldN + ' ' + TipCampSQL(tip, camp.FieldT, true, camp.FieldS);
        EXPECT_TRUE(ModifyFieldOnlyToSQL(&Sonda(u"t"_s), con, u"t"_s, camp, creare));
        EXPECT_FALSE(ModifyFieldOnlyToSQL(&Sonda(u"t"_s), con, u"t"_s, camp, creare));
        // Without a probe there is no present type to compare with, so the change is carried out
        // and reported even though the column already fits.
        EXPECT_TRUE(ModifyFieldOnlyToSQL(nullptr, con, u"t"_s, camp, creare));
    }
    // A field that the probe does not have is no error: the result is false and nothing is
    // created.
    EXPECT_FALSE(ModifyFieldOnlyToSQL(&Sonda(u"t"_s), con, u"t"_s, CampDeAdaugatSQL(u"Lipsa"_s, ftInteger, true, 0)));
}

TEST_P(FunctiiSQL, Indecsi) {
    QString tabel = u"Posturi"_s;
    // On PostgreSQL the table lives in a schema of its own, so the calls below also have to handle
    // a qualified name.
    if (tip == u"PostgreSQL"_s) {
        con.Execute(u"CREATE SCHEMA nvtalvik"_s);
        tabel = u"nvtalvik.Posturi"_s;
    }
    Creaza(tabel, {u"Cod INTEGER"_s, u"Nume VARCHAR(20)"_s});
    EXPECT_TRUE(CreazaIndexSQL(con, tabel, u"Cod"_s, u"Cod, Nume"_s, true));
    // The name differs from the existing index only in case, so it counts as present, although the
    // columns asked for are others.
    EXPECT_FALSE(CreazaIndexSQL(con, tabel, u"COD"_s, u"Cod"_s, true));
    TStringList indecsi;
    ListaIndecsiSQL(con, tabel, indecsi);
    // Index names belong to their table on MySQL, which therefore uses the given name alone.
    // Elsewhere the table name comes first.
    EXPECT_GE(indecsi.IndexOf(tip == u"MySQL"_s ? "Cod" : "Posturi_Cod"), 0);
    EXPECT_TRUE(IndexExistaSQL(con, tabel, u"Cod"_s, &indecsi));
    // The index is in the list, yet the last argument asks for it to be made anew, so the result
    // is true.
    EXPECT_TRUE(CreazaIndexSQL(con, tabel, u"Cod"_s, u"Cod"_s, false, &indecsi, true));
    EXPECT_TRUE(StergeIndexSQL(con, tabel, u"Cod"_s));
    EXPECT_FALSE(StergeIndexSQL(con, tabel, u"Cod"_s));

    TStringList tabele;
    ListaTabeleSQL(con, tip == u"PostgreSQL"_s ? u"nvtalvik"_s : QString(), u"p."_s, tabele);
    // The third argument of ListaTabeleSQL is put before each name. PostgreSQL keeps unquoted
    // names in lower case, so the match may not depend on case.
    EXPECT_GE(tabele.IndexOf(u"p.POSTURI"_s), 0);
    EXPECT_FALSE(ProceduraExistaSQL(con, u"usp"_s));
    // An SQLite database is a file, with no server to ask about other databases.
    if (tip == u"SQLite"_s) return;
    EXPECT_TRUE(BazaDeDateExistaSQL(con, con.Database().toUpper()));
    EXPECT_FALSE(BazaDeDateExistaSQL(con, u"lipsa"_s));
    // Only the PostgreSQL branch above created the schema, so only there may it be found.
    EXPECT_EQ(SchemaExistaSQL(con, con.Database(), u"NVTalvik"_s), tip == u"PostgreSQL"_s);
}

TEST_P(FunctiiSQL, TexteleMerg) {
    Creaza(u"t"_s, {u"A VARCHAR(10)"_s, u"N INTEGER"_s});
    con.Execute(u"INSERT INTO t VALUES ('x', 1), ('y', 2), ('z', 3)"_s);
    // A text is joined to a number, which some servers accept only after a conversion.
    EXPECT_EQ(Valori(u"SELECT "_s + ConcatenareSQL(u"A"_s, u"N"_s, tip) + u" FROM t ORDER BY N"_s), "x1 y2 z3");
    // The whole union has to be counted: three rows from each half make 6. Counting only one half
    // would give 3.
    EXPECT_EQ(Valori(SQLSelectNumarTotal(u"SELECT 1 AS NV_X FROM t UNION ALL SELECT 1 FROM t"_s)), "6");
    // One row after skipping two of x, y, z leaves z.
    EXPECT_EQ(Valori(SQLSelectOrdonatPaginat(tip, u"SELECT A FROM t"_s, u"A"_s, 1, 2)), "z");
}

// A table in memory with these fields.
class TInMemorie : public TDataSet {
public:
    // To be filled before Open, because FetchRows builds the empty row set from it.
    TFieldDefs Campuri;

protected:
    void FetchRows() override { SetRows({Campuri, TRows(Campuri), {}}); }
};

TEST_P(FunctiiSQL, ParametriDinCampuri) {
    TInMemorie cds;
    // Read by the same index as tipuri. The values are chosen to expose losses: a letter outside
    // Latin-1, a number beyond 32 bits, a leap day and bytes with a zero in the middle, whose
    // length is given because a plain literal would end there.
    const QVariantList valori = {u"text ș"_s,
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
        cds.Campuri.Add(u"F%1"_s.arg(i), tipuri[i], tipuri[i] == ftWideString ? 20 : 0);
        coloane << u"F%1 %2"_s.arg(i).arg(TipCampSQL(tip, tipuri[i], true, cds.Campuri[i].Size));
        locuri << u":F%1"_s.arg(i);
    }
    cds.Open();
    cds.Append();
    for (int i = 0; i < valori.size(); ++i) cds.Fields(i).SetValue(valori[i]);
    cds.Post();
    cds.Append();
    cds.FieldByName(u"F0"_s).SetAsString(u""_s); // the others are Null
    cds.Post();
    Creaza(u"t"_s, coloane);
    TSqlQuery q(&con);
    q.SetSQLText(u"INSERT INTO t VALUES ("_s + locuri.join(',') + u")"_s);
    for (cds.First(); !cds.Eof(); cds.Next()) {
        // The second row sets the same parameter names again, so nothing of the first row may
        // remain in them; the Nulls checked below depend on it.
        for (int i = 0; i < valori.size(); ++i) AdaugaParamDinCamp(q.Params(), u"F%1"_s.arg(i), cds.Fields(i));
        EXPECT_EQ(q.Execute(), 1);
    }
    q.SetSQLText(u"SELECT * FROM t ORDER BY F2 DESC"_s);
    q.Open();
    q.Locate(u"F2"_s, 7);
    for (int i = 0; i < valori.size(); ++i) {
        // The column is a VARCHAR(1), so its raw value is a text and cannot equal the bool that
        // was written.
        if (tipuri[i] == ftBoolean)
            EXPECT_TRUE(q.Fields(i).AsBoolean());
        else
            EXPECT_EQ(q.Fields(i).Value(), valori[i]) << i;
    }
    q.Locate(u"F2"_s, QVariant());
    // Starts at 1 because F0 holds an empty text, which must stay distinct from Null.
    for (int i = 1; i < valori.size(); ++i) EXPECT_TRUE(q.Fields(i).IsNull()) << i;
    EXPECT_FALSE(q.Fields(0).IsNull());

    TSqlParams p;
    // A date in 1900 is written as Null and the first day of 1901 is kept. An empty blob is
    // written as Null too.
    AdaugaParamData(p, u"d"_s, TDateTime::FromDate(1900, 12, 31));
    AdaugaParamDataOra(p, u"z"_s, TDateTime::FromDate(1901, 1, 1));
    AdaugaParamBlob(p, u"b"_s, {});
    EXPECT_TRUE(p[0].IsNull());
    EXPECT_FALSE(p[1].IsNull());
    EXPECT_TRUE(p[2].IsNull());
}

TEST(FunctiiSQLite, RefacereaPastreazaRandurileSauNimic) {
    TSqlConnection con;
    NewTestDatabase(u"SQLite"_s).Assign(con);
    con.Connect();
    bool stricat = false;
    // The recreate flag decides the width of Cod: 20 when the table is first made, 50 when it is
    // rebuilt. That is how the rebuild brings the wider column.
    const TCreareTabelSQL creare = [&](const QString& tabel, bool recreate, TModCreareTabelSQL mod, TSqlConnection& c) {
        if (mod != mctsqlIndex)
            c.Execute(
                u"CREATE TABLE %1 (ID INTEGER PRIMARY KEY AUTOINCREMENT, Cod VARCHAR(%2), Nou INTEGER)"_s.arg(tabel)
                    .arg(recreate ? 50 : 20));
        if (mod == mctsqlCampuri) return;
        CreazaIndexSQL(c, tabel, u"Cod"_s, u"Cod"_s, true, nullptr, recreate);
        // Stops after the table and its first index exist, so a failure leaves the most behind to
        // be undone.
        if (stricat) throw EDatabaseError(u"stopped half way"_s);
        CreazaIndexSQL(c, tabel, u"Nou"_s, u"Nou"_s, false, nullptr, recreate);
    };
    creare(u"t"_s, false, mctsqlComplet, con);
    // The recursive query counts from 1 to 1000. Row i gets ID i, Cod 'c' followed by i, and Nou
    // i, so each row can later be checked against itself.
    con.Execute(u"WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<1000) INSERT INTO t SELECT i, "
                "'c' || i, i FROM n"_s);
    TSqlQuery sonda(&con);
    sonda.SetSQLText(u"SELECT * FROM t WHERE 1=2"_s);
    sonda.Open();
    const auto camp = CampDeAdaugatSQL(u"Cod"_s, ftWideString, true, 50);
    stricat = true;
    EXPECT_THROW(ModifyFieldOnlyToSQL(&sonda, con, u"t"_s, camp, creare), EDatabaseError);
    // The exception is caught inside the outer transaction, which then commits. The failed rebuild
    // must therefore undo its own work and not rely on the outer rollback.
    con.AllOrNothing([&] { EXPECT_THROW(ModifyFieldOnlyToSQL(&sonda, con, u"t"_s, camp, creare), EDatabaseError); });
    EXPECT_EQ(con.GetColumns(u"t"_s)[1].Size, 20);
    // No half-built table may remain beside t.
    EXPECT_EQ(con.GetTableNames(), QStringList("t"));
    stricat = false;
    EXPECT_TRUE(ModifyFieldOnlyToSQL(&sonda, con, u"t"_s, camp, creare));
    EXPECT_EQ(sonda.FieldByName(u"Cod"_s).Size(), 50); // the probe sees the new table
    // Matches only rows whose Cod still belongs to their ID, so a count of 1000 proves that none
    // was lost or mixed up.
    EXPECT_EQ(con.Execute(u"UPDATE t SET Nou=Nou+1 WHERE Cod='c'||ID"_s), 1000);
    EXPECT_EQ(con.GetIndexNames(u"t"_s).size(), 2);
    // SQLite cannot alter the type of a column in place. With no routine to build the new table,
    // the call must raise an exception that names the table.
    try {
        ModifyFieldOnlyToSQL(nullptr, con, u"t"_s, camp);
        ADD_FAILURE();
    } catch (const EDatabaseError& e) {
        EXPECT_EQ(e.Message(), "ModifyFieldOnlyToSQL for SQLite table \"t\"");
    }
}

} // namespace
