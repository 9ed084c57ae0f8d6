// Connections to real servers: settings, transactions, and what happens when a session is lost.
#include "platform/sql/SqlConnection.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"
#include "platform/sql/SqlSession.h"
#include "tests/support/TestServers.h"

#include <QDir>
#include <QTemporaryDir>
#include <gmock/gmock.h>

namespace {

QVariant ValueOf(TSqlConnection& con, const QString& sql, const QVariantList& pairs = {}) {
    const TDataPacket rows = con.Select(sql, pairs);
    if (rows.Rows.Count() == 0) return {};
    return CellInVariant(rows.Rows.Column(0).Cell(rows.Rows.InOrder().front()), rows.Fields[0].DataType);
}

class SqlConnection : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        NewTestDatabase(GetParam()).Assign(con);
        con.Connect();
    }
    TSqlConnection con;
};
INSTANTIATE_TEST_SUITE_P(Servers, SqlConnection, testing::ValuesIn(TestServerKinds()), TestServerName);

TEST_P(SqlConnection, ParametersArriveAsTheyAre) {
    con.Execute("CREATE TABLE t (a VARCHAR(100), n INTEGER, f DOUBLE PRECISION)");
    const QString text = QString::fromUtf8("it's \\ \"ș\" 😀 -- :x /* '' ? $1 %s");
    // A name used twice is one parameter; numbers, quotes, comments and casts stand side by side.
    EXPECT_EQ(con.Execute("INSERT INTO t (a, n, f) VALUES (:1, :10, :F) -- :z", {"1", text, "10", -7, "F", 0.1}), 1);
    EXPECT_EQ(ValueOf(con, "SELECT a FROM t WHERE a=:1 AND (a=:1 OR :1 IS NULL) AND n=:2 AND f=:3 AND 5-:2=12",
                      {"1", text, "2", -7, "3", 0.1}),
              QVariant(text));
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t WHERE a=':1'").toInt(), 0);
    // An injection stays a text, and a parameter without a value is Null.
    EXPECT_EQ(con.Execute("DELETE FROM t WHERE a=:1", {"1", "x' OR '1'='1"}), 0);
    EXPECT_EQ(con.Execute("DELETE FROM t WHERE a=:1", {"1", "\\' OR 1=1 -- "}), 0);
    EXPECT_EQ(con.Execute("UPDATE t SET a=:1"), 1);
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t WHERE a IS NULL").toInt(), 1);
}

TEST_P(SqlConnection, Transactions) {
    con.Execute("CREATE TABLE t (a INTEGER PRIMARY KEY)");
    EXPECT_THROW(con.AllOrNothing([&] {
        con.Execute("INSERT INTO t VALUES (1)");
        throw EMesajUtilizator("given up");
    }),
                 EMesajUtilizator);
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t").toInt(), 0);

    con.AllOrNothing([&] {
        con.Execute("INSERT INTO t VALUES (1)");
        con.Execute("CREATE TABLE t2 (a INTEGER)");
        EXPECT_EQ(con.InTransaction(), GetParam() != "MySQL");
        con.Disconnect(); // rolls back what MySQL has not committed
    });
    con.Connect();
    EXPECT_EQ(con.GetTableNames().size(), GetParam() == "MySQL" ? 2 : 1);

    // Work behind a savepoint leaves no trace, and the transaction goes on.
    con.Execute("DELETE FROM t");
    con.AllOrNothing([&] {
        con.Execute("INSERT INTO t VALUES (1)");
        EXPECT_THROW(con.AllOrNothing([&] {
            con.Execute("INSERT INTO t VALUES (2)");
            con.Execute("INSERT INTO t VALUES (1)");
        }),
                     ESqlError);
        con.Execute("INSERT INTO t VALUES (3)");
    });
    EXPECT_EQ(ValueOf(con, "SELECT SUM(a) FROM t").toInt(), 4);
}

TEST_P(SqlConnection, ErrorsAreToldByTheirKind) {
    con.Execute("CREATE TABLE t (a INTEGER PRIMARY KEY)");
    con.Execute("INSERT INTO t VALUES (1)");
    const auto kindOf = [&](const char* sql) {
        try {
            con.Execute(sql);
        } catch (const ESqlError& e) {
            EXPECT_FALSE(e.Message().isEmpty());
            EXPECT_FALSE(e.Code().isEmpty());
            return int(e.Kind());
        }
        return -1;
    };
    EXPECT_EQ(kindOf("INSERT INTO t VALUES (1)"), skKeyViolation);
    EXPECT_EQ(kindOf("ALTER TABLE t ADD a INTEGER"), skDuplicateColumn);
    EXPECT_EQ(kindOf("SELECT * FROM missing"), skOther);

    TSqlConnection other;
    other.AssignSettings(con);
    other.SetPassword("very secret");
    if (GetParam() != "SQLite") {
        try {
            other.Connect();
            ADD_FAILURE();
        } catch (const ESqlError& e) {
            EXPECT_FALSE(e.Message().contains("secret"));
        }
    }
    EXPECT_FALSE(TSqlConnection().Connected());
    EXPECT_THROW(TSqlConnection().Execute("SELECT 1"), EDatabaseError);
}

TEST_P(SqlConnection, MonitorTellsStatementsWithoutValues) {
    QTemporaryDir folder;
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(folder.path() + '/', "log"));
    {
        TSqlMonitor monitor("Monitor_Test");
        monitor.SetActive(true);
        con.Select("SELECT 1 WHERE 'a'=:Parola", {"Parola", "secret"});
        EXPECT_THROW(con.Execute("UPDATE missing SET a=:Parola", {"Parola", "secret"}), ESqlError);
    }
    con.Select("SELECT 2");
    TNVLog::SetLogProgram(nullptr);
    QFile log(folder.filePath(QDir(folder.path()).entryList(QDir::Files).value(0)));
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    const std::string text = log.readAll().toStdString();
    EXPECT_THAT(text, testing::HasSubstr("Monitor_Test: "));
    EXPECT_THAT(text, testing::HasSubstr("SELECT 1 WHERE 'a'=:Parola"));
    EXPECT_THAT(text, testing::HasSubstr("UPDATE missing"));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("secret")));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("SELECT 2")));
}

TEST_P(SqlConnection, DatesAreLocalTime) {
    const QString now = GetParam() == "SQLite" ? "DATETIME()" : "NOW()";
    const QString type = GetParam() == "PostgreSQL" ? "TIMESTAMP WITH TIME ZONE" : "DATETIME";
    con.Execute("CREATE TABLE t (n INTEGER, d " + type + ")");
    const TDateTime before = TDateTime::Now() - 2.0 / 86400, after = before + 4.0 / 86400;
    con.Execute("INSERT INTO t VALUES (1, :1)", {"1", before});
    con.Execute("INSERT INTO t VALUES (2, " + now + ")");
    con.Execute("INSERT INTO t VALUES (3, :1)", {"1", after});
    EXPECT_EQ(ValueOf(con, "SELECT n FROM t WHERE d>:1 AND d<:2", {"1", before, "2", after}).toInt(), 2);
    const TDateTime server = TDateTime::FromVariant(ValueOf(con, "SELECT d FROM t WHERE n=2"));
    EXPECT_NEAR(server - before, 2.0 / 86400, 1.5 / 86400);
    // As a literal of a statement, summer and winter.
    for (const char* text : {"2024-02-29 10:11:12", "2024-07-01 00:00:00"}) {
        con.Execute(QString("UPDATE t SET d='%1'").arg(text));
        EXPECT_EQ(ValueOf(con, "SELECT d FROM t"), QVariant(CellInDateTime(QString(text), ftWideString)));
    }
}

TEST_P(SqlConnection, MetadataIgnoresPrefixes) {
    QString table = "Posturi";
    if (GetParam() == "PostgreSQL") {
        con.Execute("CREATE SCHEMA nilvo");
        con.Execute("CREATE SCHEMA nvtalvik");
        con.Disconnect();
        con.SetSpecificOption("Schema", "nilvo");
        con.SetSpecificOption("ApplicationName", "Nilvo 17.1, O'Hara's PC");
        con.Connect();
        EXPECT_EQ(ValueOf(con, "SHOW application_name").toString(), "Nilvo 17.1, O'Hara's PC");
        con.Execute("CREATE TABLE Clienti (a INTEGER)");
        EXPECT_EQ(con.GetTableNames(), QStringList("clienti"));
        table = "nvtalvik.Posturi";
    } else if (GetParam() == "MySQL") {
        table = con.Database() + ".Posturi";
    }
    con.Execute("CREATE TABLE " + table + " (Cod INTEGER NOT NULL, Nume VARCHAR(20) DEFAULT 'x', PRIMARY KEY (Cod))");
    con.Execute("CREATE UNIQUE INDEX Posturi_Nume ON " + table + " (Nume, Cod)");
    const QString in = GetParam() == "PostgreSQL" ? "nvtalvik" : GetParam() == "MySQL" ? con.Database() : "";
    EXPECT_EQ(con.GetTableNames(in).join(',').toLower(), "posturi");
    EXPECT_THAT(con.GetIndexNames(table).join(',').toLower().toStdString(), testing::HasSubstr("posturi_nume"));
    ASSERT_EQ(con.GetKeys(table).size(), 2u);
    EXPECT_EQ(con.GetKeys(table)[0].join(',').toLower(), "cod");
    EXPECT_EQ(con.GetKeys(table)[1].join(',').toLower(), "nume,cod");
    EXPECT_EQ(con.GetColumns(table).size(), 2u);
    EXPECT_FALSE(con.GetColumns(table)[0].Nullable);
    con.Execute("ALTER TABLE " + table + " ADD Nou INTEGER"); // what was read before is forgotten
    EXPECT_EQ(con.GetColumns(table).size(), 3u);
    EXPECT_TRUE(con.GetColumns("missing").empty());
    EXPECT_FALSE(con.GetDatabaseNames().isEmpty());
    EXPECT_FALSE(con.GetSchemas().empty());
    EXPECT_TRUE(con.GetProcedureNames().isEmpty());
}

// ---- Lost sessions ---------------------------------------------------------------------------------------------------

class SqlConnectionLost : public SqlConnection {
protected:
    void SetUp() override {
        SqlConnection::SetUp();
        con.Execute("CREATE TABLE t (a INTEGER)");
        con.AfterConnect = [this] { ++connects; };
        con.OnConnectionLost = [this](const ESqlError& e) {
            EXPECT_EQ(e.Kind(), skConnectionLost);
            ++losses;
            return answer;
        };
    }
    void EndSession() {
        const bool mysql = GetParam() == "MySQL";
        const QString id = ValueOf(con, mysql ? "SELECT CONNECTION_ID()" : "SELECT pg_backend_pid()").toString();
        TSqlConnection other;
        other.AssignSettings(con);
        other.Connect();
        other.Execute((mysql ? "KILL " : "SELECT pg_terminate_backend(") + id + (mysql ? "" : ")"));
    }
    int connects = 0, losses = 0;
    TRetryMode answer = rmReconnectExecute;
};
INSTANTIATE_TEST_SUITE_P(Servers, SqlConnectionLost, testing::Values("MySQL", "PostgreSQL"), TestServerName);

TEST_P(SqlConnectionLost, StatementIsRepeated) {
    EndSession();
    EXPECT_EQ(con.Execute("INSERT INTO t VALUES (1)"), 1);
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t").toInt(), 1);
    EXPECT_EQ(connects, 1);
    EXPECT_EQ(losses, 1);
}

TEST_P(SqlConnectionLost, TransactionIsNeverContinued) {
    EXPECT_THROW(con.AllOrNothing([&] {
        con.Execute("INSERT INTO t VALUES (1)");
        EndSession();
        con.Execute("INSERT INTO t VALUES (2)");
    }),
                 ESqlError);
    EXPECT_TRUE(con.Connected());
    EXPECT_FALSE(con.InTransaction());
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t").toInt(), 0);

    const auto lostAtCommit = [&] {
        con.Execute("INSERT INTO t VALUES (1)");
        EndSession();
    };
    EXPECT_THROW(con.AllOrNothing(lostAtCommit), ESqlError); // never a success that did not happen
    EXPECT_THROW(con.AllOrNothing(lostAtCommit, [] { return false; }), ESqlError);
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t").toInt(), 0);
    EXPECT_NO_THROW(con.AllOrNothing(lostAtCommit, [] { return true; })); // the caller has found it stored
}

TEST_P(SqlConnectionLost, WithoutReconnectTheErrorIsRaised) {
    answer = rmRaise;
    EndSession();
    EXPECT_THROW(con.Execute("INSERT INTO t VALUES (1)"), ESqlError);
    EXPECT_FALSE(con.Connected());
    EXPECT_THROW(con.Execute("INSERT INTO t VALUES (1)"), ESqlError); // asks again: it was open before
    EXPECT_EQ(losses, 2);
    con.SetConnected(true);
    EXPECT_EQ(con.Execute("INSERT INTO t VALUES (1)"), 1);
}

TEST_P(SqlConnectionLost, AsksUntilTheServerIsBack) {
    con.Execute("INSERT INTO t VALUES (1)");
    StopTestServer(GetParam());
    con.OnConnectionLost = [this](const ESqlError&) {
        if (++losses == 3) StartTestServer(GetParam());
        return rmReconnectExecute;
    };
    EXPECT_EQ(ValueOf(con, "SELECT COUNT(*) FROM t").toInt(), 1);
    EXPECT_EQ(losses, 3);
}

TEST(SqlServerTexts, DriverTellsWhyItCannotConnect) {
    TSqlConnection con;
    con.SetProviderName("SQL Server");
    con.SetServer("127.0.0.1");
    con.SetPort(1);
    con.SetPassword("secret");
    try {
        con.Connect();
        ADD_FAILURE();
    } catch (const ESqlError& e) {
        EXPECT_EQ(e.Kind(), skConnectionLost) << qPrintable(e.Code() + e.Message());
        EXPECT_FALSE(e.Message().contains("secret"));
    }
    EXPECT_FALSE(con.Connected());
}

// Keys are columns of 8-bit characters: a Unicode value beside them costs the index, a cast that is too short the text.
TEST(SqlServerTexts, TextsFitTheirColumns) {
    const QString lung(8001, 'x'), cast = "CAST(? AS VARCHAR(8000))";
    const struct {
        TCell Cell;
        TFieldType Type;
        QString Text;
    } cases[] = {
        {QString("010100030001"), ftWideString, cast},
        {QString("geam spart, roșu"), ftWideString, "?"},
        {QString("călcâi"), ftString, cast},
        {lung, ftString, "?"},
        {lung, ftWideString, "?"},
        {qint64(7), ftInteger, "?"},
        {TCell(), ftWideString, "?"},
    };
    for (const auto& c : cases) EXPECT_EQ(SQLServerPlaceholder(c.Cell, c.Type), c.Text) << c.Type;
}

TEST(SqlServerTexts, ConnectionTextQuotesValues) {
    TSqlSettings s;
    s.Server = "srv";
    s.Database = "nilvo";
    s.UserName = "u";
    s.Password = "a;b}=c";
    s.Options["applicationname"] = "Nilvo 17, PC";
    s.Options["encrypt"] = "True";
    EXPECT_EQ(SQLServerConnectionText(s),
              "DRIVER={FreeTDS};SERVER={srv};PORT=1433;DATABASE={nilvo};UID={u};PWD={a;b}}=c};TDS_Version=7.4;"
              "ClientCharset=UTF-8;APP={Nilvo 17, PC};Encryption=require;");
}

} // namespace
