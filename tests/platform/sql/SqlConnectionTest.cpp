// Connections to real servers: settings, transactions, and what happens when a session is lost.
#include "platform/sql/SqlConnection.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlSession.h"
#include "tests/support/TestServers.h"

#include <QDir>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <barrier>
#include <future>
#include <gmock/gmock.h>

namespace {

// Gives the first column of the first row in the result's order, converted by the type of its
// field. A result without rows gives an invalid variant, whose toInt is 0, so tests that expect 0
// usually ask for COUNT(*), which always has a row.
QVariant ValueOf(TSqlConnection& con, const QString& sql, const QVariantList& pairs = {}) {
    const TDataPacket rows = con.Select(sql, pairs);
    if (rows.Rows.Count() == 0) return {};
    return CellInVariant(rows.Rows.Column(0).Cell(rows.Rows.InOrder().front()), rows.Fields[0].DataType);
}

// Runs each test once per kind of server, with a connection already open to a new test database.
// Tests can therefore create a table named t without minding what others have left.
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
    con.Execute(u"CREATE TABLE t (a VARCHAR(100), n INTEGER, f DOUBLE PRECISION)"_s);
    // Quotes, a backslash, an emoji, comment signs and the placeholder styles of several drivers
    // in one text: none of them may be taken as SQL once the value is bound.
    const QString text = QString::fromUtf8("it's \\ \"ș\" 😀 -- :x /* '' ? $1 %s");
    // A name used twice is one parameter; numbers, quotes, comments and casts stand side by side.
    EXPECT_EQ(
        con.Execute(u"INSERT INTO t (a, n, f) VALUES (:1, :10, :F) -- :z"_s, {u"1"_s, text, u"10"_s, -7, u"F"_s, 0.1}),
        1);
    // With n = -7 the term 5-:2 is 5 - (-7) = 12. Put in as bare text it would read 5--7, and
    // where two dashes start a comment the rest of the statement would be lost.
    EXPECT_EQ(ValueOf(con, u"SELECT a FROM t WHERE a=:1 AND (a=:1 OR :1 IS NULL) AND n=:2 AND f=:3 AND 5-:2=12"_s,
                      {u"1"_s, text, u"2"_s, -7, u"3"_s, 0.1}),
              QVariant(text));
    // Inside quotes :1 is plain text and asks for no parameter.
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t WHERE a=':1'"_s).toInt(), 0);
    // An injection stays a text, and a parameter without a value is Null.
    EXPECT_EQ(con.Execute(u"DELETE FROM t WHERE a=:1"_s, {u"1"_s, u"x' OR '1'='1"_s}), 0);
    // Where a backslash escapes the next character, doubling the quote alone would not do: the
    // backslash would take the first quote and the second would end the text.
    EXPECT_EQ(con.Execute(u"DELETE FROM t WHERE a=:1"_s, {u"1"_s, u"\\' OR 1=1 -- "_s}), 0);
    EXPECT_EQ(con.Execute(u"UPDATE t SET a=:1"_s), 1);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t WHERE a IS NULL"_s).toInt(), 1);
}

TEST_P(SqlConnection, Transactions) {
    con.Execute(u"CREATE TABLE t (a INTEGER PRIMARY KEY)"_s);
    // The exception must come out with its own type, after the insert has been rolled back.
    EXPECT_THROW(con.AllOrNothing([&] {
        con.Execute(u"INSERT INTO t VALUES (1)"_s);
        throw EMesajUtilizator(u"given up"_s);
    }),
                 EMesajUtilizator);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 0);

    // MySQL commits by itself at CREATE TABLE, so no transaction is left and closing the
    // connection loses nothing. On the other servers the disconnect throws away open work, and
    // AllOrNothing has to report that.
    const auto disconnect = [&] {
        con.AllOrNothing([&] {
            con.Execute(u"INSERT INTO t VALUES (1)"_s);
            con.Execute(u"CREATE TABLE t2 (a INTEGER)"_s);
            EXPECT_EQ(con.InTransaction(), GetParam() != u"MySQL"_s);
            con.Disconnect(); // rolls back what MySQL has not committed
        });
    };
    if (GetParam() == u"MySQL"_s)
        disconnect();
    else
        EXPECT_THROW(disconnect(), ESqlError);
    con.Connect();
    // MySQL has kept both t and t2; elsewhere t2 went with the rolled back transaction.
    EXPECT_EQ(con.GetTableNames().size(), GetParam() == u"MySQL"_s ? 2 : 1);

    // Work behind a savepoint leaves no trace, and the transaction goes on.
    con.Execute(u"DELETE FROM t"_s);
    // The inner call works behind a savepoint. Its second insert repeats key 1 and fails, which
    // also takes back the 2, while the outer call goes on to 3. What is stored is 1 + 3 = 4.
    con.AllOrNothing([&] {
        con.Execute(u"INSERT INTO t VALUES (1)"_s);
        EXPECT_THROW(con.AllOrNothing([&] {
            con.Execute(u"INSERT INTO t VALUES (2)"_s);
            con.Execute(u"INSERT INTO t VALUES (1)"_s);
        }),
                     ESqlError);
        con.Execute(u"INSERT INTO t VALUES (3)"_s);
    });
    EXPECT_EQ(ValueOf(con, u"SELECT SUM(a) FROM t"_s).toInt(), 4);
}

TEST_P(SqlConnection, ErrorsAreToldByTheirKind) {
    con.Execute(u"CREATE TABLE t (a INTEGER PRIMARY KEY)"_s);
    con.Execute(u"INSERT INTO t VALUES (1)"_s);
    // Gives the kind of the error as a number, or -1 if the statement went through. The statements
    // run outside a transaction, since PostgreSQL would refuse whatever follows a failed one
    // inside it.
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
    other.SetPassword(u"very secret"_s);
    // SQLite checks no password, so only the other servers are expected to refuse this connection.
    // Their message must not repeat the password that was tried.
    if (GetParam() != u"SQLite"_s) {
        try {
            other.Connect();
            ADD_FAILURE();
        } catch (const ESqlError& e) {
            EXPECT_FALSE(e.Message().contains(u"secret"_s));
        }
    }
    EXPECT_FALSE(TSqlConnection().Connected());
    EXPECT_THROW(TSqlConnection().Execute(u"SELECT 1"_s), EDatabaseError);
}

TEST_P(SqlConnection, MonitorTellsStatementsWithoutValues) {
    QTemporaryDir folder;
    // The log goes to a folder of this test. Setting the program log to null further down takes it
    // out of use before the file is read.
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(folder.path() + '/', "log"));
    {
        // The monitor lives only in this block. SELECT 2 runs after it is gone and must therefore
        // be missing from the log.
        TSqlMonitor monitor(u"Monitor_Test"_s);
        monitor.SetActive(true);
        con.Select(u"SELECT 1 WHERE 'a'=:Parola"_s, {u"Parola"_s, u"secret"_s});
        // A statement that fails is logged too, again with the name of the parameter and not its
        // value.
        EXPECT_THROW(con.Execute(u"UPDATE missing SET a=:Parola"_s, {u"Parola"_s, u"secret"_s}), ESqlError);
    }
    con.Select(u"SELECT 2"_s);
    TNVLog::SetLogProgram(nullptr);
    // The log chooses its own file name, so the first file found in the folder is taken.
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
    // DATETIME() of SQLite gives UTC by itself, yet the row it fills is compared with the local
    // clock below.
    const QString now = GetParam() == u"SQLite"_s ? "DATETIME()" : "NOW()";
    const QString type = GetParam() == u"PostgreSQL"_s ? "TIMESTAMP WITH TIME ZONE" : "DATETIME";
    con.Execute(u"CREATE TABLE t (n INTEGER, d "_s + type + u")"_s);
    // A day is 1 and has 86400 seconds, so the two moments lie 2 seconds before and 2 seconds
    // after now.
    const TDateTime before = TDateTime::Now() - 2.0 / 86400, after = before + 4.0 / 86400;
    con.Execute(u"INSERT INTO t VALUES (1, :1)"_s, {u"1"_s, before});
    con.Execute(u"INSERT INTO t VALUES (2, "_s + now + u")"_s);
    con.Execute(u"INSERT INTO t VALUES (3, :1)"_s, {u"1"_s, after});
    // Rows 1 and 3 hold the limits themselves and are shut out by the strict comparisons. Only the
    // row with the server's clock lies between them, so a session in another time zone would find
    // nothing.
    EXPECT_EQ(ValueOf(con, u"SELECT n FROM t WHERE d>:1 AND d<:2"_s, {u"1"_s, before, u"2"_s, after}).toInt(), 2);
    const TDateTime server = TDateTime::FromVariant(ValueOf(con, u"SELECT d FROM t WHERE n=2"_s));
    // About 2 seconds are expected. The tolerance of 1.5 allows for a server that cuts off
    // fractions and for the time the statements take.
    EXPECT_NEAR(server - before, 2.0 / 86400, 1.5 / 86400);
    // As a literal of a statement, summer and winter.
    for (const char* text : {"2024-02-29 10:11:12", "2024-07-01 00:00:00"}) {
        // The moment stands in the statement as text, so the server reads it in the zone of its
        // session. One date in winter and one in summer show up an offset that is fixed for the
        // whole year.
        con.Execute(u"UPDATE t SET d='%1'"_s.arg(text));
        EXPECT_EQ(ValueOf(con, u"SELECT d FROM t"_s), QVariant(CellInDateTime(QString(text), ftWideString)));
    }
}

TEST_P(SqlConnection, MetadataIgnoresPrefixes) {
    QString table = u"Posturi"_s;
    if (GetParam() == u"PostgreSQL"_s) {
        // The session works in one schema and the table is made in the other, so the calls below
        // find it only if they heed the prefix in the name.
        con.Execute(u"CREATE SCHEMA nilvo"_s);
        con.Execute(u"CREATE SCHEMA nvtalvik"_s);
        con.Disconnect();
        con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
        // The comma, the blanks and the quotes have to survive the way into the connection
        // settings.
        con.SetSpecificOption(u"ApplicationName"_s, u"Nilvo 17.1, O'Hara's PC"_s);
        con.Connect();
        EXPECT_EQ(ValueOf(con, u"SHOW application_name"_s).toString(), "Nilvo 17.1, O'Hara's PC");
        con.Execute(u"CREATE TABLE Clienti (a INTEGER)"_s);
        // PostgreSQL turns unquoted names into lower case. For the same reason the names are
        // lowered before they are compared further down.
        EXPECT_EQ(con.GetTableNames(), QStringList("clienti"));
        table = u"nvtalvik.Posturi"_s;
    } else if (GetParam() == u"MySQL"_s) {
        table = con.Database() + u".Posturi"_s;
    }
    con.Execute(u"CREATE TABLE "_s + table +
                u" (Cod INTEGER NOT NULL, Nume VARCHAR(20) DEFAULT 'x', PRIMARY KEY (Cod))"_s);
    con.Execute(u"CREATE UNIQUE INDEX Posturi_Nume ON "_s + table + u" (Nume, Cod)"_s);
    const QString in = GetParam() == u"PostgreSQL"_s ? u"nvtalvik"_s
                       : GetParam() == u"MySQL"_s    ? con.Database()
                                                     : u""_s;
    EXPECT_EQ(con.GetTableNames(in).join(',').toLower(), "posturi");
    EXPECT_THAT(con.GetIndexNames(table).join(',').toLower().toStdString(), testing::HasSubstr("posturi_nume"));
    // The primary key comes first, then the unique index, with its columns in the order of the
    // index and not of the table: Nume before Cod.
    ASSERT_EQ(con.GetKeys(table).size(), 2u);
    EXPECT_EQ(con.GetKeys(table)[0].join(',').toLower(), "cod");
    EXPECT_EQ(con.GetKeys(table)[1].join(',').toLower(), "nume,cod");
    EXPECT_EQ(con.GetColumns(table).size(), 2u);
    EXPECT_FALSE(con.GetColumns(table)[0].Nullable);
    con.Execute(u"ALTER TABLE "_s + table + u" ADD Nou INTEGER"_s); // what was read before is forgotten
    EXPECT_EQ(con.GetColumns(table).size(), 3u);
    // A table that does not exist gives an empty list and no exception.
    EXPECT_TRUE(con.GetColumns(u"missing"_s).empty());
    EXPECT_FALSE(con.GetDatabaseNames().isEmpty());
    EXPECT_FALSE(con.GetSchemas().empty());
    EXPECT_TRUE(con.GetProcedureNames().isEmpty());
}

// ---- Lost sessions ---------------------------------------------------------------------------------------------------

class SqlConnectionLost : public SqlConnection {
protected:
    // The handlers are set after the first connect, so connects counts reconnects only.
    void SetUp() override {
        SqlConnection::SetUp();
        con.Execute(u"CREATE TABLE t (a INTEGER)"_s);
        con.AfterConnect = [this] { ++connects; };
        con.OnConnectionLost = [this](const ESqlError& e) {
            EXPECT_EQ(e.Kind(), skConnectionLost);
            ++losses;
            return answer;
        };
    }
    // Ends the session of con from a second connection, as an administrator or a restart would.
    // The client is not told: con finds out at its next statement or commit, which is where the
    // tests expect the loss to show.
    void EndSession() {
        const bool mysql = GetParam() == u"MySQL"_s;
        const QString id = ValueOf(con, mysql ? "SELECT CONNECTION_ID()" : "SELECT pg_backend_pid()").toString();
        TSqlConnection other;
        other.AssignSettings(con);
        other.Connect();
        other.Execute((mysql ? "KILL " : "SELECT pg_terminate_backend(") + id + (mysql ? "" : ")"));
    }
    int connects = 0, losses = 0;
    // What OnConnectionLost replies: by default to reconnect and repeat the statement. A test can
    // change it before it ends the session.
    TRetryMode answer = rmReconnectExecute;
};
// SQLite is left out, as it has no server session that could be ended.
INSTANTIATE_TEST_SUITE_P(Servers, SqlConnectionLost, testing::Values("MySQL", "PostgreSQL"), TestServerName);

TEST_P(SqlConnectionLost, StatementIsRepeated) {
    EndSession();
    // The statement meets the dead session, con reconnects and sends it again. The count of 1
    // below shows that it took effect once.
    EXPECT_EQ(con.Execute(u"INSERT INTO t VALUES (1)"_s), 1);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 1);
    EXPECT_EQ(connects, 1);
    EXPECT_EQ(losses, 1);
}

TEST_P(SqlConnectionLost, TransactionIsNeverContinued) {
    // The first insert died with the old session. Repeating only the second on a new one would
    // store half of the work, so the error is raised although the handler asks for a repeat. The
    // connection itself is open again afterwards.
    EXPECT_THROW(con.AllOrNothing([&] {
        con.Execute(u"INSERT INTO t VALUES (1)"_s);
        EndSession();
        con.Execute(u"INSERT INTO t VALUES (2)"_s);
    }),
                 ESqlError);
    EXPECT_TRUE(con.Connected());
    EXPECT_FALSE(con.InTransaction());
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 0);

    const auto lostAtCommit = [&] {
        con.Execute(u"INSERT INTO t VALUES (1)"_s);
        EndSession();
    };
    EXPECT_THROW(con.AllOrNothing(lostAtCommit), ESqlError); // never a success that did not happen
    // When the session is lost at the commit, nobody can tell from the connection whether the work
    // was stored. The second argument is asked instead: false leads to the error, true counts as
    // success.
    EXPECT_THROW(con.AllOrNothing(lostAtCommit, [] { return false; }), ESqlError);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 0);
    // Here too the insert is lost. AllOrNothing takes the caller's word and does not check it.
    EXPECT_NO_THROW(con.AllOrNothing(lostAtCommit, [] { return true; })); // the caller has found it stored
}

// Code on the way may take the loss for an error of one statement and go on.
TEST_P(SqlConnectionLost, WhoeverCatchesTheLossTheOutermostCallRaises) {
    const auto insert = [&] { con.Execute(u"INSERT INTO t VALUES (2)"_s); };
    const auto reopen = [&] {
        con.SetConnected(false);
        con.SetConnected(true);
    };
    // Ways to hide the loss from the outer call: catching it from one statement, from a nested
    // call, or inside a nested call; catching it and then reopening by hand; and reopening without
    // having noticed it.
    const std::function<void()> cases[] = {
        [&] { EXPECT_THROW(insert(), ESqlError); },
        [&] { EXPECT_THROW(con.AllOrNothing(insert), ESqlError); },
        [&] { EXPECT_THROW(con.AllOrNothing([&] { EXPECT_THROW(insert(), ESqlError); }), ESqlError); },
        [&] {
            // The handler runs a statement of its own on the new session. That has to work even
            // though the transaction around it is lost. It stays set for the case that follows.
            con.AfterConnect = [&] { EXPECT_EQ(ValueOf(con, u"SELECT 7"_s).toInt(), 7); };
            EXPECT_THROW(insert(), ESqlError);
            reopen();
        },
        reopen,
    };
    for (const auto& loss : cases) {
        // The distance from the start of the array is the number of the case.
        SCOPED_TRACE(&loss - cases);
        const auto work = [&] {
            con.Execute(u"INSERT INTO t VALUES (1)"_s);
            EndSession();
            loss();
            // The transaction still counts as open although its session is gone. This keeps later
            // statements out: on the new session they would run without a transaction and be
            // stored on their own.
            EXPECT_TRUE(con.InTransaction());
            EXPECT_THROW(insert(), ESqlError);
            EXPECT_THROW(con.AllOrNothing(insert), ESqlError);
        };
        // The work returns normally, with its errors caught, and yet the outermost call must
        // raise. Otherwise the caller would take lost rows for stored ones.
        EXPECT_THROW(con.AllOrNothing(work), ESqlError);
        EXPECT_TRUE(con.Connected());
        EXPECT_FALSE(con.InTransaction());
        EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 0);
    }
    // Once the error has been raised the connection is usable again, without a reopening by the
    // caller.
    con.AllOrNothing(insert);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 1);
}

TEST_P(SqlConnectionLost, AStatementThatEndsEachSessionIsGivenUp) {
    // The statement ends its own session and the handler keeps asking for a repeat, so there must
    // be an end to the attempts. Afterwards the connection is open and works.
    EXPECT_THROW(con.Execute(GetParam() == u"MySQL"_s ? "KILL CONNECTION_ID()"
                                                      : "SELECT pg_terminate_backend(pg_backend_pid())"),
                 ESqlError);
    EXPECT_TRUE(con.Connected());
    EXPECT_EQ(con.Execute(u"INSERT INTO t VALUES (1)"_s), 1);
}

TEST_P(SqlConnectionLost, WithoutReconnectTheErrorIsRaised) {
    answer = rmRaise;
    EndSession();
    EXPECT_THROW(con.Execute(u"INSERT INTO t VALUES (1)"_s), ESqlError);
    EXPECT_FALSE(con.Connected());
    EXPECT_THROW(con.Execute(u"INSERT INTO t VALUES (1)"_s), ESqlError); // asks again: it was open before
    EXPECT_EQ(losses, 2);
    // Opening by hand works after a refused reconnect and does not depend on the handler's answer.
    con.SetConnected(true);
    EXPECT_EQ(con.Execute(u"INSERT INTO t VALUES (1)"_s), 1);
}

TEST_P(SqlConnectionLost, AsksUntilTheServerIsBack) {
    con.Execute(u"INSERT INTO t VALUES (1)"_s);
    StopTestServer(GetParam());
    // Replaces the fixture's handler. The first two calls leave the server down, so the reconnect
    // fails and the handler is asked again; the third starts the server. The row inserted before
    // the stop must then be found.
    con.OnConnectionLost = [this](const ESqlError&) {
        if (++losses == 3) StartTestServer(GetParam());
        return rmReconnectExecute;
    };
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t"_s).toInt(), 1);
    EXPECT_EQ(losses, 3);
}

// Two orders of the same day wait for each other; the server rolls one of them back as a whole.
TEST(SqlConnectionMySQL, ADeadlockEndsTheTransactionForGood) {
    const TTestDatabase db = NewTestDatabase(u"MySQL"_s);
    TSqlConnection con;
    db.Assign(con);
    con.Connect();
    con.Execute(u"CREATE TABLE t (a INTEGER PRIMARY KEY, b INTEGER)"_s);
    con.Execute(u"INSERT INTO t VALUES (1, 0), (2, 0)"_s);
    // Makes sure that each side holds its first row before it asks for the other's. con has row 1
    // and wants 2, heavy has row 2 and wants 1, so neither can go on.
    std::barrier both(2);
    auto other = std::async(std::launch::async, [&] {
        TSqlConnection heavy; // the server gives up the one that has changed less
        db.Assign(heavy);
        heavy.Connect();
        heavy.AllOrNothing([&] {
            // Fifty new rows make this transaction the larger one, so that the server chooses con
            // to give way and the test has a fixed outcome.
            for (int i = 10; i < 60; ++i) heavy.Execute(u"INSERT INTO t VALUES (:1, 0)"_s, {u"1"_s, i});
            heavy.Execute(u"UPDATE t SET b=1 WHERE a=2"_s);
            both.arrive_and_wait();
            heavy.Execute(u"UPDATE t SET b=1 WHERE a=1"_s);
        });
    });
    try {
        con.AllOrNothing([&] {
            con.Execute(u"UPDATE t SET b=5 WHERE a=1"_s);
            both.arrive_and_wait();
            EXPECT_THROW(con.Execute(u"UPDATE t SET b=5 WHERE a=2"_s), ESqlError);
            // The server has already rolled back the whole transaction. If this insert were let
            // through, it would run outside of it and stay, so it must be refused.
            EXPECT_THROW(con.Execute(u"INSERT INTO t VALUES (3, 5)"_s), ESqlError);
        });
        ADD_FAILURE();
    } catch (const ESqlError& e) {
        // The work caught both errors, but the outermost call still raises, with the kind of the
        // deadlock and not of what followed it.
        EXPECT_EQ(e.Kind(), skLocked); // callers may try it all again
    }
    // Waits for the other thread and passes on an exception it may have ended with.
    other.get();
    // Neither the update of row 1 nor the row 3 may be left.
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t WHERE b=5"_s).toInt(), 0);
}

// Tables of older releases have columns that take no emoji.
TEST(SqlConnectionMySQL, ATextThatAColumnDoesNotTakeNamesTheField) {
    TSqlConnection con;
    NewTestDatabase(u"MySQL"_s).Assign(con);
    con.Connect();
    // This character set of MySQL holds at most three bytes for a character, and the emoji needs
    // four.
    con.Execute(u"CREATE TABLE t (A INTEGER, Observatii VARCHAR(50) CHARACTER SET utf8)"_s);
    const QString emoji = QString::fromUtf8("\U0001F600");
    // The INSERT does not name its columns, so the name in the message cannot come from the text
    // of the statement.
    for (const QString& sql : {u"INSERT INTO t VALUES (1, :E)"_s, u"UPDATE t SET Observatii=:E"_s}) {
        // Gives the UPDATE a row to change.
        con.Execute(u"INSERT INTO t VALUES (1, '')"_s);
        try {
            con.Execute(sql, {u"E"_s, emoji});
            ADD_FAILURE();
        } catch (const ESqlError& e) {
            EXPECT_TRUE(e.Message().startsWith(u"Field 'Observatii' "_s)) << e.what();
        }
    }
}

TEST(SqlConnectionMySQL, AStatementAboveThePacketLimitIsRefusedUnsent) {
    TSqlConnection con, admin;
    const TTestDatabase db = NewTestDatabase(u"MySQL"_s);
    for (TSqlConnection* c : {&admin, &con}) db.Assign(*c);
    admin.Connect();
    const QVariant usual = ValueOf(admin, u"SELECT @@GLOBAL.max_allowed_packet"_s);
    // The limit is global and would outlast the test, so it is put back however the test ends.
    // admin is declared earlier and therefore still exists when this runs.
    const auto restore = qScopeGuard([&] {
        admin.Execute(u"SET GLOBAL max_allowed_packet=:1"_s, {u"1"_s, usual.toLongLong()});
    });
    for (const int limit : {65536, 1 << 20}) {
        SCOPED_TRACE(limit);
        admin.Execute(u"SET GLOBAL max_allowed_packet=:1"_s, {u"1"_s, limit});
        // A session takes over the global limit when it connects, so con has to be opened anew for
        // each value.
        con.Disconnect();
        con.Connect();
        // A server drops the session when it gets a packet that is too large. If this handler is
        // called, the statement was sent after all.
        con.OnConnectionLost = [](const ESqlError&) {
            ADD_FAILURE();
            return rmRaise;
        };
        con.Execute(u"CREATE OR REPLACE TABLE t (n INTEGER, a LONGTEXT)"_s);
        const QString insert = u"INSERT INTO t VALUES (:1, :2)"_s;
        // The length of the final statement without the long text: 29 characters, less 4 for the
        // two placeholders, plus 1 digit and 2 quotes, makes 28.
        const int others = int(insert.size()) - 4 + 1 + 2; // the number and two quotes
        con.AllOrNothing([&] {
            // One byte more tells the server that this is a statement; the limit itself is too much for it.
            EXPECT_EQ(con.Execute(insert, {u"1"_s, 1, u"2"_s, QString(limit - 2 - others, 'x')}), 1);
            // For 65536 the text above has 65506 characters and the statement 65534, which with
            // the leading byte is 65535 and passes. One character more reaches 65536 and is
            // refused.
            EXPECT_THROW(con.Execute(insert, {u"1"_s, 2, u"2"_s, QString(limit - 1 - others, 'x')}), ESqlError);
            EXPECT_THROW(con.Execute(insert, {u"1"_s, 2, u"2"_s, QString(5 * limit, 'x')}), ESqlError);
            // Session and transaction have survived both refusals, so rows 1 and 3 are stored and
            // their sum is 4.
            EXPECT_EQ(con.Execute(insert, {u"1"_s, 3, u"2"_s, u"ș"_s}), 1);
        });
        EXPECT_EQ(ValueOf(con, u"SELECT SUM(n) FROM t"_s).toInt(), 4);
    }
    // Rows that fit one by one are sent so.
    TSqlCommand rows(&con);
    // con still has the limit of the last round, 1048576 bytes. Nine rows of 400000 characters
    // come to over 3.6 million, too much for one statement, so they have to be split and the
    // counts added up to 9.
    rows.SetSQLText(u"INSERT INTO t VALUES (:1, :2)"_s);
    rows.Params().SetValueCount(9);
    for (int i = 0; i < 9; ++i) {
        rows.Params()[0].SetValueAt(i, 100);
        rows.Params()[1].SetValueAt(i, QString(400000, 'x'));
    }
    EXPECT_EQ(rows.Execute(), 9);
    EXPECT_EQ(ValueOf(con, u"SELECT COUNT(*) FROM t WHERE n=100 AND LENGTH(a)=400000"_s).toInt(), 9);
}

TEST(SqlServerTexts, DriverTellsWhyItCannotConnect) {
    TSqlConnection con;
    con.SetProviderName(u"SQL Server"_s);
    con.SetServer(u"127.0.0.1"_s);
    // No database server is expected to listen on port 1, so the attempt fails at once and needs
    // no real SQL Server.
    con.SetPort(1);
    con.SetPassword(u"secret"_s);
    try {
        con.Connect();
        ADD_FAILURE();
    } catch (const ESqlError& e) {
        EXPECT_EQ(e.Kind(), skConnectionLost) << qPrintable(e.Code() + e.Message());
        EXPECT_FALSE(e.Message().contains(u"secret"_s));
    }
    EXPECT_FALSE(con.Connected());
}

// Keys are columns of 8-bit characters: a Unicode value beside them costs the index, a cast that is too short the text.
TEST(SqlServerTexts, TextsFitTheirColumns) {
    // 8001 characters are one more than the cast can hold, and such a text must go uncast or it
    // would be cut.
    const QString lung(8001, 'x'), cast = u"CAST(? AS VARCHAR(8000))"_s;
    // A text is cast if its characters are taken as 8-bit ones and it is short enough, whatever
    // the declared field type: călcâi is cast, while roșu, with its comma below the s, is not.
    // Numbers and Null stay plain.
    const struct {
        TCell Cell;
        TFieldType Type;
        QString Text;
    } cases[] = {
        {u"010100030001"_s, ftWideString, cast},
        {u"geam spart, roșu"_s, ftWideString, u"?"_s},
        {u"călcâi"_s, ftString, cast},
        {lung, ftString, u"?"_s},
        {lung, ftWideString, u"?"_s},
        {qint64(7), ftInteger, u"?"_s},
        {TCell(), ftWideString, u"?"_s},
    };
    for (const auto& c : cases) EXPECT_EQ(SQLServerPlaceholder(c.Cell, c.Type), c.Text) << c.Type;
}

TEST(SqlServerTexts, ConnectionTextQuotesValues) {
    TSqlSettings s;
    s.Server = u"srv"_s;
    s.Database = u"nilvo"_s;
    s.UserName = u"u"_s;
    // Inside braces a semicolon and an equals sign are harmless, but a closing brace has to be
    // doubled: a;b}=c becomes {a;b}}=c}.
    s.Password = u"a;b}=c"_s;
    s.Options[u"applicationname"_s] = u"Nilvo 17, PC"_s;
    s.Options[u"encrypt"_s] = u"True"_s;
    // No port was set, so the standard 1433 appears, and the options come out under the driver's
    // own names: applicationname as APP, encrypt=True as Encryption=require.
    EXPECT_EQ(SQLServerConnectionText(s),
              "DRIVER={FreeTDS};SERVER={srv};PORT=1433;DATABASE={nilvo};UID={u};PWD={a;b}}=c};TDS_Version=7.4;"
              "ClientCharset=UTF-8;APP={Nilvo 17, PC};Encryption=require;");
}

} // namespace
