// Connects, runs statements, keeps transactions whole, and brings a lost connection back.
#include "platform/sql/SqlConnection.h"

#include "platform/base/NVLog.h"
#include "platform/sql/SqlCatalogue.h"
#include "platform/sql/SqlParams.h"
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <QElapsedTimer>
#include <QScopedValueRollback>
#include <QThread>
#include <algorithm>

namespace {
// Rows and parameters of one INSERT. Servers take more, but not all of them.
constexpr int MaxRows = 1000;
constexpr int MaxParams = 900;

// A statement that has lost its connection is run again on a new one. At this many losses it fails.
constexpr int MaxLosses = 3;

// In lower case, because SetSpecificOption lowers the key before it compares.
constexpr const char* KnownOptions[] = {"applicationname", "schema", "locktimeout", "encrypt", "trustservercertificate",
                                        "ssl", "sslmode", "sslcacert", "ssltrustservercert",
                                        // always in force
                                        "useunicode", "direct", "lockingmode", "synchronous", "forcecreatedatabase"};
} // namespace

// The settings object exists from here on; the accessors below use it without a check.
TSqlConnection::TSqlConnection() : FSettings(std::make_unique<TSqlSettings>()) {}

TSqlConnection::~TSqlConnection() { Disconnect(); }

// ---- Settings --------------------------------------------------------------------------------------------------------

QString TSqlConnection::ProviderName() const { return FSettings->ProviderName; }
void TSqlConnection::SetProviderName(const QString& v) { FSettings->ProviderName = v; }
QString TSqlConnection::Server() const { return FSettings->Server; }
void TSqlConnection::SetServer(const QString& v) { FSettings->Server = v; }
QString TSqlConnection::Database() const { return FSettings->Database; }
void TSqlConnection::SetDatabase(const QString& v) { FSettings->Database = v; }
QString TSqlConnection::UserName() const { return FSettings->UserName; }
void TSqlConnection::SetUserName(const QString& v) { FSettings->UserName = v; }
void TSqlConnection::SetPassword(const QString& v) { FSettings->Password = v; }
int TSqlConnection::Port() const { return FSettings->Port; }
void TSqlConnection::SetPort(int v) { FSettings->Port = v; }

void TSqlConnection::SetSpecificOption(const QString& name, const QString& value) {
    // Only the part after the last dot counts, so "SQLite.Direct" and "Direct" set the same
    // option.
    const QString key = name.section(u'.', -1).toLower(); // "SQLite.Direct"
    if (std::any_of(std::begin(KnownOptions), std::end(KnownOptions),
                    [&](const char* known) { return key == QLatin1String(known); }))
        FSettings->Options[key] = value;
    else
        TNVLog::ScrieInLog(u"Database option without effect: %1"_s.arg(name));
}

void TSqlConnection::SetReadUncommitted(bool v) {
    FSettings->ReadUncommitted = v;
    // Without a session the value is only stored, and Connect applies it once the session is open.
    if (!FSession || Kind() != svSQLServer) return;
    Execute(u"SET TRANSACTION ISOLATION LEVEL READ "_s + (v ? u"UNCOMMITTED"_s : u"COMMITTED"_s));
}

// Copies the values; each connection keeps a settings object of its own.
void TSqlConnection::AssignSettings(const TSqlConnection& other) { *FSettings = *other.FSettings; }

TSqlServerKind TSqlConnection::Kind() const {
    // An open session decides, even if ProviderName has been changed since. Without one, an
    // unknown name raises.
    return FSession ? FSession->Kind() : SqlServerKind(FSettings->ProviderName);
}

// ---- Connecting ------------------------------------------------------------------------------------------------------

void TSqlConnection::SetConnected(bool v) {
    if (v) return Connect();
    // Closing inside AllOrNothing is recorded as a loss. Otherwise later statements of the same
    // work could run on a new connection, outside the transaction, and the work would seem
    // complete.
    if (FTransactions > 0 && HasTransaction() && !FTransactionLost)
        FTransactionLost = ESqlError(skConnectionLost, {}, u"The connection was closed inside a transaction"_s);
    // A failed rollback is only logged, so that the session is closed all the same.
    try {
        Rollback();
    } catch (const ESqlError& e) {
        TNVLog::ScrieInLog(e.Message());
    }
    FSession.reset();
    // Closed on purpose is not lost: the next statement raises instead of reconnecting.
    FLost = false;
    FTables.clear();
}

void TSqlConnection::Connect() {
    if (FSession) return;
    // The handlers below run statements too. These belong to no transaction, also when this connect follows the loss of
    // one.
    const QScopedValueRollback<std::optional<ESqlError>> outside(FTransactionLost, std::nullopt);
    // Both values come back when Connect ends or raises, so the code that began the lost
    // transaction still learns of it.
    const QScopedValueRollback noTransaction(FTransactions, 0);
    // The handler is called through a copy, which stays alive even if the handler replaces itself.
    if (const auto handler = BeforeConnect) handler();
    FSession = TSqlSession::Open(*FSettings);
    FThread = QThread::currentThreadId();
    FLost = false;
    FTables.clear();
    // Needs FSession to be set, since it sends a statement.
    if (FSettings->ReadUncommitted) SetReadUncommitted(true);
    if (const auto handler = AfterConnect) handler();
}

TSqlSession& TSqlConnection::Session() {
    // Checked first: after a loss the session may be gone as well, and "closed" would hide the
    // real cause.
    if (FTransactionLost) throw ESqlError(*FTransactionLost);
    if (!FSession) throw EDatabaseError(u"The database connection is closed"_s);
    if (FThread != QThread::currentThreadId())
        throw EDatabaseError(u"A database connection is used by another thread than its own"_s);
    return *FSession;
}

// Every statement goes through here, so that a transaction lost with one of them is noticed whoever catches the error.
template <class T>
void TSqlConnection::OnServer(const T& statement, const TSqlText* sql) {
    TSqlSession& session = Session();
    // Noted before the statement runs, because afterwards the session may no longer be in the
    // transaction. Only transactions begun by AllOrNothing count here.
    const bool inTransaction = FTransactions > 0 && session.InTransaction();
    try {
        statement(session);
    } catch (const ESqlError& e) {
        // Without transaction now, the server has rolled it back: a deadlock, a full disk. MySQL has committed it before a
        // change of structure, also before one that fails.
        const bool committed = Kind() == svMySQL && sql && sql->ChangesStructure();
        // A statement that fails but leaves the transaction open, such as one with a duplicate
        // key, records nothing. Once a loss is recorded, Session() refuses further statements
        // until AllOrNothing ends.
        if (inTransaction && (e.Kind() == skConnectionLost || (!session.InTransaction() && !committed)))
            FTransactionLost = e;
        throw;
    }
}

// Runs the work again after a lost connection, so the work must be repeatable from its start.
// Nested calls just run theirs and leave the repeating to the outermost one.
void TSqlConnection::Retrying(const std::function<void()>& work) {
    if (FTransactionLost) throw ESqlError(*FTransactionLost);
    if (FRetrying) return work();
    const QScopedValueRollback retrying(FRetrying, true);
    // Must be read before the work. Inside a transaction the earlier statements are gone with the
    // connection, so repeating the last one alone would store half; the error is raised even
    // though Lost has reconnected.
    const bool inTransaction = InTransaction();
    for (int losses = 0;;) {
        const bool wasOpen = !FLost;
        try {
            if (FLost) throw ESqlError(skConnectionLost, {}, u"The connection to the database server is lost"_s);
            return work();
        } catch (const ESqlError& e) {
            if (e.Kind() != skConnectionLost) throw;
            Lost(e);
            // A round that began with FLost set never reached the work and is not counted. The
            // work itself therefore runs at most three times, and its third loss is raised.
            if (inTransaction || (wasOpen && ++losses == MaxLosses)) throw;
        }
    }
}

// Returns with the connection open again, or raises.
void TSqlConnection::Lost(const ESqlError& lost) {
    ESqlError error = lost;
    // Connect returns at once while a session exists, so the dead one has to go first. FLost stays
    // set if this method raises, and the next Retrying then starts by reconnecting.
    FSession.reset();
    FLost = true;
    for (;;) {
        // Asked before each attempt, with the latest error. There is no limit of its own here:
        // attempts go on as long as the handler answers rmReconnectExecute.
        const auto handler = OnConnectionLost;
        if (!handler || handler(error) != rmReconnectExecute) throw error;
        try {
            return Connect();
        } catch (const ESqlError& e) {
            TNVLog::ScrieInLog(e.Message());
            error = e;
        }
    }
}

// ---- Statements ------------------------------------------------------------------------------------------------------

int TSqlConnection::Execute(const QString& sql, const QVariantList& perechi) {
    // The names come from the text, the values from perechi, which holds names and values in turn,
    // as in the call from Ask.
    const auto text = TSqlText::Shared(sql, Kind() == svMySQL);
    TSqlParams params;
    params.TakeNames(text->Params());
    params.AssignPairs(perechi);
    return int(Run(*text, params));
}

TDataPacket TSqlConnection::Select(const QString& sql, const QVariantList& perechi) {
    const auto text = TSqlText::Shared(sql, Kind() == svMySQL);
    TSqlParams params;
    params.TakeNames(text->Params());
    params.AssignPairs(perechi);
    TSqlReader reader;
    Run(*text, params, &reader);
    return reader.Finish();
}

// Goes without Retrying, because the number belongs to the session that did the insert; a new
// session would not know it.
qint64 TSqlConnection::LastInsertId() { return Session().LastInsertId(); }

qint64 TSqlConnection::Run(const TSqlText& sql, const TSqlParams& params, TSqlReader* reader) {
    if (BeforeExecute) BeforeExecute(sql.Text());
    qint64 changed = 0;
    Retrying([&] {
        // A repeated run starts from zero, or rows of the run that was lost would be counted
        // twice.
        changed = 0;
        RunSets(sql, params, reader, changed);
    });
    return changed;
}

void TSqlConnection::RunSets(const TSqlText& sql, const TSqlParams& params, TSqlReader* reader, qint64& changed) {
    TSqlValues values;
    int sets = 1;
    bool none = false;
    // Keeps one entry for each name in the statement's order, null where the caller gave no
    // parameter. The longest list of values sets the count: lists of 1 and 500 values give 500
    // sets. A parameter with no values at all means that nothing runs.
    for (const QString& name : sql.Params()) {
        const TSqlParam* param = params.FindParam(name);
        values.Params.push_back(param);
        if (param) sets = std::max(sets, param->ValueCount());
        none = none || (param && param->ValueCount() == 0);
    }
    if (none) return;

    const auto run = [&] {
        QElapsedTimer time;
        time.start();
        try {
            // The text goes along so that OnServer can recognise a change of structure, which
            // MySQL commits by itself.
            do OnServer([&](TSqlSession& session) { changed += session.Run(sql, values, reader); }, &sql);
            while (reader && reader->MustRepeat());
        } catch (const ESqlError& e) {
            TNVLog::ScrieInLog(e.Message() + u": "_s + sql.Text());
            throw;
        }
        if (TSqlMonitor::Watching()) TSqlMonitor::Tell(sql.Text(), time.nsecsElapsed());
        // The remembered columns and keys may no longer be true.
        if (sql.ChangesStructure()) FTables.clear();
    };
    if (sets == 1) return run();

    // With 7 places a statement takes 900 / 7 = 128 rows, so 1000 sets go out as seven statements
    // of 128 and one of 104. Above 900 places the division gives 0, which is raised to 1.
    int together = sql.TakesManyRows() ? std::clamp(MaxParams / sql.Places(), 1, MaxRows) : 1;
    // If a later part fails, the earlier ones are undone. After a lost connection Run's Retrying
    // repeats all parts from the first, unless a transaction was already open outside.
    AllOrNothing([&] {
        // First moves on only after a part has succeeded, so a part that was too long is tried
        // again from the same set with half the rows, 128 then 64. The smaller number holds for
        // the rest; a single row cannot be split and raises.
        for (values.First = 0; values.First < sets;) {
            values.Rows = std::min(together, sets - values.First);
            try {
                run();
                values.First += values.Rows;
            } catch (const ESqlError& e) {
                if (e.Code() != StatementTooLong || values.Rows == 1) throw;
                together = values.Rows / 2; // it was not sent
            }
        }
    });
}

// ---- Transactions ----------------------------------------------------------------------------------------------------

bool TSqlConnection::HasTransaction() const { return FSession && FSession->InTransaction(); }

// Also true after a loss, until AllOrNothing ends, so that nested work does not begin a
// transaction of its own.
bool TSqlConnection::InTransaction() const { return FTransactionLost || HasTransaction(); }

void TSqlConnection::Rollback() {
    if (!HasTransaction()) return;
    try {
        FSession->Rollback();
    } catch (const ESqlError& e) {
        if (e.Kind() != skConnectionLost) throw;
        FSession.reset(); // the server has rolled back; the next statement brings the connection back
        FLost = true;
    }
}

// The outermost call begins and commits; a call inside a transaction gets a savepoint instead. Any
// exception from the work undoes what it did and is passed on.
void TSqlConnection::AllOrNothing(const std::function<void()>& work, const std::function<bool()>& wasStored) {
    if (InTransaction()) return Retrying([&] { BehindSavepoint(work); });
    // Beginning can be repeated on a new connection, as nothing has been done in the transaction
    // yet.
    Retrying([this] { Session().Begin(); });
    bool committing = false;
    try {
        // Both guards live inside the try block, so they are undone before a handler below runs.
        // That is why wasStored can use the connection again.
        const QScopedValueRollback begun(FTransactions, FTransactions + 1);
        // Forgotten when this call ends, in whatever way.
        const QScopedValueRollback<std::optional<ESqlError>> lost(FTransactionLost, std::nullopt);
        work();
        // The work may have caught the error itself; its transaction is lost all the same.
        if (FTransactionLost) throw ESqlError(*FTransactionLost);
        committing = true;
        // There may be nothing left to commit, for instance after a change of structure on MySQL.
        if (HasTransaction()) Retrying([this] { Session().Commit(); });
    } catch (const ESqlError& e) {
        Rollback();
        // When the connection breaks during the commit, nobody knows whether the server finished
        // it. If the connection is open again, wasStored can look; its yes ends the call normally.
        // Every other failure is raised.
        if (!committing || e.Kind() != skConnectionLost || !Connected() || !wasStored || !wasStored()) throw;
    } catch (...) {
        Rollback();
        throw;
    }
}

void TSqlConnection::BehindSavepoint(const std::function<void()>& work) {
    // The counter gives nested savepoints different names, so an inner rollback cannot hit the
    // outer one.
    const QString name = u"nv_%1"_s.arg(++FSavepoints);
    const bool ms = Kind() == svSQLServer;
    const auto run = [this](const QString& sql) { OnServer([&](TSqlSession& session) { session.RunText(sql); }); };
    run((ms ? u"SAVE TRANSACTION "_s : u"SAVEPOINT "_s) + name);
    try {
        work();
    } catch (...) {
        // With the transaction gone the savepoint is gone too, and a failing rollback here would
        // replace the error that matters.
        if (!FTransactionLost && HasTransaction())
            run((ms ? u"ROLLBACK TRANSACTION "_s : u"ROLLBACK TO SAVEPOINT "_s) + name);
        throw;
    }
    if (FTransactionLost) throw ESqlError(*FTransactionLost);
    // SQL Server has no statement to release a savepoint; it ends with the transaction.
    if (HasTransaction() && !ms) run(u"RELEASE SAVEPOINT "_s + name);
}

// ---- What exists -----------------------------------------------------------------------------------------------------

namespace {
QString TextOf(const TDataPacket& rows, int column, TRow row) {
    return CellInText(rows.Rows.Column(column).Cell(row), rows.Fields[column].DataType);
}

bool IsYes(const TDataPacket& rows, int column, TRow row) {
    const QString text = TextOf(rows, column, row);
    // Depending on the server a flag arrives as a number or as a boolean. Any other text, also an
    // empty one, means no.
    return text == u"1" || text == u"True";
}
} // namespace

// For tables on SQL Server the schema argument is taken as the database: it selects the catalogue,
// and :schema stays Null.
TDataPacket TSqlConnection::Ask(int question, const QString& schema, const QString& name) {
    // On SQL Server the databases have catalogues of their own.
    const bool tables = question == sqTables && Kind() == svSQLServer;
    const TSqlName parts = SplitSqlName(Kind(), name);
    const QString database = tables ? schema : parts.Database;
    const QString sql = CatalogueSql(Kind(), TSqlQuestion(question), Kind() == svSQLServer ? database : QString());
    if (sql.isEmpty()) return {};
    // On MySQL the database goes into :schema: "nvtalvik.Posturi" asks with "nvtalvik" and the
    // bare name "Posturi". PostgreSQL and SQL Server get the name as the caller wrote it.
    const QString in = Kind() == svMySQL && schema.isEmpty() ? database : tables ? QString() : schema;
    const bool bare = Kind() == svMySQL || Kind() == svSQLite;
    return Select(sql, {u"schema"_s, in.isEmpty() ? QVariant() : in, u"name"_s, bare ? parts.Name : name});
}

QStringList TSqlConnection::Names(int question, const QString& schema, const QString& name) {
    // Reads the first column only, so it fits the questions that answer with Name first. A
    // question the server does not know gives an empty list.
    const TDataPacket rows = Ask(question, schema, name);
    QStringList names;
    for (TRow row : rows.Rows.InOrder()) names.push_back(TextOf(rows, 0, row));
    return names;
}

QStringList TSqlConnection::GetTableNames(const QString& schemaSauBazaDeDate) {
    return Names(sqTables, schemaSauBazaDeDate);
}
QStringList TSqlConnection::GetDatabaseNames() { return Names(sqDatabases, {}); }
QStringList TSqlConnection::GetIndexNames(const QString& tabel) { return Names(sqIndexes, {}, tabel); }
QStringList TSqlConnection::GetProcedureNames(const QString& schema) { return Names(sqProcedures, schema); }

std::vector<std::pair<QString, QString>> TSqlConnection::GetSchemas() {
    const TDataPacket rows = Ask(sqSchemas);
    std::vector<std::pair<QString, QString>> schemas;
    for (TRow row : rows.Rows.InOrder()) schemas.emplace_back(TextOf(rows, 0, row), TextOf(rows, 1, row));
    return schemas;
}

const TSqlConnection::TTable& TSqlConnection::Table(const QString& name) {
    // Spellings that differ only in case share one entry.
    const QString key = name.toLower();
    if (const auto known = FTables.find(key); known != FTables.end() && !known->second.Columns.empty())
        return known->second; // another program may create a missing one

    TTable table;
    const TDataPacket columns = Ask(sqColumns, {}, name);
    for (TRow row : columns.Rows.InOrder()) {
        TSqlColumn& column = table.Columns.emplace_back();
        column.Name = TextOf(columns, 0, row);
        column.TypeText = TextOf(columns, 1, row);
        column.Nullable = IsYes(columns, 2, row);
        column.AutoIncrement = IsYes(columns, 3, row);
        column.Default = TextOf(columns, 4, row);
        // Comes last, as it reads TypeText and AutoIncrement of the same column.
        ReadSqlType(Kind(), column);
    }
    const TDataPacket keys = Ask(sqKeys, {}, name);
    QString last;
    for (TRow row : keys.Rows.InOrder()) {
        const QString key = TextOf(keys, 0, row);
        // Rows of one index follow each other, and a new name opens a new list: (A, x), (A, y),
        // (B, z) gives {x, y} and {z}. The test for empty opens the first list even if its index
        // has an empty name.
        if (table.Keys.empty() || key != last) table.Keys.emplace_back();
        table.Keys.back().push_back(TextOf(keys, 2, row));
        last = key;
    }
    // The reference points into FTables and holds until the tables are forgotten: on connecting,
    // closing or a change of structure.
    return FTables[key] = std::move(table);
}

std::vector<TSqlColumn> TSqlConnection::GetColumns(const QString& tabel) { return Table(tabel).Columns; }

// Unlike GetColumns this returns no copy; use the list before running further statements, or copy
// it.
const std::vector<QStringList>& TSqlConnection::GetKeys(const QString& tabel) { return Table(tabel).Keys; }
