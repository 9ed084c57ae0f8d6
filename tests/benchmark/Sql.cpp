// Reading a list of 100,000 rows into a query: the time that users wait for it, beside what Qt's drivers take to hand out
// the values alone.
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "tests/support/TestServers.h"

#include <QSqlDatabase>
#include <QSqlQuery>
#include <benchmark/benchmark.h>

namespace {

// Times the reading of a large table through TSqlQuery and through Qt's own drivers, and the
// reading and editing of a single row. READ registers the same six benchmarks for each kind of
// server. They all get their database from Filled, which creates and fills it at the first
// request, before the timed loop. OpenQuery and QtDriver send the same SELECT, made by Text, so
// their times can be set side by side; OneRow works on a small table of its own in the same
// database.
constexpr int Rows = 100000;

// An orders list: 12 columns, one of them a date. "dates": the 20 dates of a production list instead of one.
struct TFilled {
    TTestDatabase Database;
    explicit TFilled(const QString& kind) : Database(NewTestDatabase(kind)) {
        TSqlConnection con;
        Database.Assign(con);
        con.Connect();
        const bool pg = kind == u"PostgreSQL"_s;
        QString columns;
        // The table has all 20 date columns in every case; Text decides whether a query reads one
        // or all of them.
        for (int i = 1; i <= 20; ++i)
            columns += u", Post%1Data %2"_s.arg(i).arg(pg ? "TIMESTAMP WITH TIME ZONE" : "DATETIME");
        con.Execute(
            u"CREATE TABLE t (IDUnicOferta VARCHAR(20), CodUnic INTEGER, Cod VARCHAR(30), Denumire VARCHAR(100), Lung "_s +
            QString(pg ? "DOUBLE PRECISION" : "DOUBLE") +
            u", Lat NUMERIC(10,2), Buc INTEGER, Culoare VARCHAR(50), Livrat VARCHAR(1), Obs VARCHAR(200), Nota TEXT"_s +
            columns + u")"_s);
        con.AllOrNothing([&] {
            // Each INSERT carries 500 rows, so Rows must be a multiple of 500: 100000 makes 200
            // statements. With 100200 the last one would write 300 rows too many, and OpenQuery
            // would report a wrong count.
            for (int i = 0; i < Rows; i += 500) {
                QStringList rows;
                for (int j = i; j < i + 500; ++j) {
                    // Twenty rows in a row share one IDUnicOferta. Row 41, for example, gets
                    // 2024022900000002, since 41 / 20 is 2, then Cod F0041, Lat 51.25, Buc 6 and
                    // RAL 1. Livrat is X in every third row, and Obs is filled in every tenth, so
                    // the list also has empty and null values; Nota is null throughout.
                    rows.push_back(
                        u"('20240229%1', %2, 'F%3', 'Denumire articol %4', %5, %6, %7, 'RAL %8', %9, %10, NULL"_s
                            .arg(j / 20, 8, 10, QChar('0'))
                            .arg(j)
                            .arg(j % 500, 4, 10, QChar('0'))
                            .arg(j % 3000)
                            .arg(j * 0.37)
                            .arg((j % 977) * 1.25)
                            .arg(j % 7)
                            .arg(j % 40)
                            .arg(j % 3 ? "''" : "'X'")
                            .arg(j % 10 ? u"NULL"_s : u"'obs %1'"_s.arg(j)));
                    // The day runs from 1 to 28, valid in February, and the seconds from 10 to 29,
                    // so they need no padding. Row 41 has 14 February in all its dates.
                    for (int d = 0; d < 20; ++d)
                        rows.back() += u", '2024-02-%1 10:11:%2'"_s.arg(1 + j % 28, 2, 10, QChar('0')).arg(10 + d);
                    rows.back() += u')';
                }
                con.Execute(u"INSERT INTO t VALUES "_s + rows.join(','));
            }
        });
    }
};

const TFilled& Filled(const QString& kind) {
    static std::map<QString, std::unique_ptr<TFilled>> all;
    // A reference to the place in the map, so the assignment below stores into it. If the filling
    // throws, the place stays null and the next benchmark of this kind tries again.
    auto& filled = all[kind];
    if (!filled) filled = std::make_unique<TFilled>(kind);
    return *filled;
}

QString Text(bool dates) {
    QString columns = u"IDUnicOferta, CodUnic, Cod, Denumire, Lung, Lat, Buc, Culoare, Livrat, Obs, Nota, Post1Data"_s;
    // Adds Post2Data to Post20Data, 19 columns: 12 become 31, the number that QtDriver reads. Both
    // must change together.
    for (int i = 2; dates && i <= 20; ++i) columns += u", Post%1Data"_s.arg(i);
    return u"SELECT "_s + columns + u" FROM t"_s;
}

void OpenQuery(benchmark::State& state, const char* kind, bool dates) {
    TSqlConnection con;
    Filled(kind).Database.Assign(con);
    con.Connect();
    TSqlQuery query(&con);
    query.SetSQLText(Text(dates));
    for (auto _ : state) {
        query.Open();
        // Catches a query that opens with only part of the rows, whose short time would mislead.
        if (query.RecordCount() != Rows) state.SkipWithError("rows are missing");
        query.Close();
    }
}

void QtDriver(benchmark::State& state, const char* kind, bool dates) {
    const TTestDatabase& d = Filled(kind).Database;
    const QString name = u"benchmark"_s;
    {
        // The inner block makes db go out of scope before removeDatabase, which Qt requires: a
        // connection must not be removed while an object still uses it.
        QSqlDatabase db = QSqlDatabase::addDatabase(d.ProviderName == u"SQLite"_s  ? "QSQLITE"
                                                    : d.ProviderName == u"MySQL"_s ? "QMYSQL"
                                                                                   : "QPSQL",
                                                    name);
        db.setHostName(d.Server);
        db.setPort(d.Port);
        db.setDatabaseName(d.Database);
        db.setUserName(d.UserName);
        db.setPassword(d.Password);
        if (!db.open()) state.SkipWithError("no connection");
        const int columns = dates ? 31 : 12;
        for (auto _ : state) {
            QSqlQuery query(db);
            // The driver need not keep rows already passed, so this is the leanest way through the
            // result.
            query.setForwardOnly(true);
            query.exec(Text(dates));
            while (query.next()) {
                // Asking for every value matters: the conversion to QVariant is part of what is
                // compared, 1.2 million values for 12 columns.
                for (int c = 0; c < columns; ++c) benchmark::DoNotOptimize(query.value(c));
            }
        }
    }
    QSqlDatabase::removeDatabase(name);
}

// What the programs do most: read one order by its key; change a value of it.
void OneRow(benchmark::State& state, const char* kind, bool edited) {
    TSqlConnection con;
    Filled(kind).Database.Assign(con);
    con.Connect();
    // The benchmark library may call this function several times, and the read and edit variants
    // share one database. So the table may exist already, and its rows must go first, or the
    // INSERT would break the primary key.
    con.Execute(u"CREATE TABLE IF NOT EXISTS o (Cod INTEGER PRIMARY KEY, Nume VARCHAR(50), Buc INTEGER)"_s);
    con.Execute(u"DELETE FROM o"_s);
    con.Execute(u"INSERT INTO o VALUES (1, 'x', 0), (2, 'y', 0)"_s);
    TSqlQuery query(&con);
    query.SetSQLText(u"SELECT * FROM o WHERE Cod=:1"_s);
    query.Params()[0].SetAsInteger(2);
    query.Open();
    // Counts up, so that each Post has a value that differs from the one before.
    int n = 0;
    for (auto _ : state) {
        if (edited) {
            query.Edit();
            query.FieldByName(u"Buc"_s).SetAsInteger(++n);
            query.Post();
        } else {
            query.Close();
            query.Open();
        }
    }
}

// The argument serves both as part of the benchmark's name and, by #, as the text given to the
// function: READ(MySQL) makes MySQL_20_dates with the kind "MySQL". The last line has no
// semicolon, as the use supplies it.
#define READ(kind)                                                                                                     \
    BENCHMARK_CAPTURE(OpenQuery, kind, #kind, false)->Unit(benchmark::kMillisecond);                                   \
    BENCHMARK_CAPTURE(QtDriver, kind, #kind, false)->Unit(benchmark::kMillisecond);                                    \
    BENCHMARK_CAPTURE(OpenQuery, kind##_20_dates, #kind, true)->Unit(benchmark::kMillisecond);                         \
    BENCHMARK_CAPTURE(QtDriver, kind##_20_dates, #kind, true)->Unit(benchmark::kMillisecond);                          \
    BENCHMARK_CAPTURE(OneRow, kind##_read, #kind, false)->Unit(benchmark::kMicrosecond);                               \
    BENCHMARK_CAPTURE(OneRow, kind##_edit, #kind, true)->Unit(benchmark::kMicrosecond)
READ(SQLite);
READ(MySQL);
READ(PostgreSQL);

} // namespace
