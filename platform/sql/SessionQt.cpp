// Runs statements through Qt SQL.
#include "platform/sql/SessionQt.h"

#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlText.h"

#include <QSqlError>
#include <QSqlQuery>
#include <QSqlRecord>
#include <atomic>

// Gives sessions on Qt's drivers their connection, transactions and one way to run a statement.
// The constructor only registers the connection; a derived class sets it up and calls Open, turns
// cells into variants and describes the result's columns. Run builds the text and the list of
// values in one walk, so that placeholders and values keep the same order, then feeds the rows to
// the reader. Failures end in Fail, which throws ESqlError.
TQtSession::TQtSession(TSqlServerKind kind, const char* driver) : TSqlSession(kind) {
    static std::atomic<int> number = 0; // Qt knows connections by name
    FName = QStringLiteral("sql %1").arg(++number);
    FDatabase = QSqlDatabase::addDatabase(QString::fromLatin1(driver), FName);
}

TQtSession::~TQtSession() {
    FDatabase.close();
    // The member must drop its handle before the name is removed, or Qt still counts the
    // connection as in use.
    FDatabase = QSqlDatabase();
    QSqlDatabase::removeDatabase(FName);
}

void TQtSession::Open() {
    if (!FDatabase.open()) Fail(FDatabase.lastError());
}

void TQtSession::Fail(const QSqlError& error) const {
    const QString code = error.nativeErrorCode(), message = error.databaseText();
    TSqlErrorKind kind = skOther;
    for (const QString& part : code.split(u';')) { // SQL Server may report several
        // An empty code still gives one empty part, so the message is classified even then.
        kind = SqlErrorKind(Kind(), part.trimmed(), message);
        if (kind != skOther) break;
    }
    throw ESqlError(kind, code, message.isEmpty() ? error.driverText() : message);
}

void TQtSession::Begin() {
    if (!FDatabase.transaction()) Fail(FDatabase.lastError());
}
void TQtSession::Commit() {
    if (!FDatabase.commit()) Fail(FDatabase.lastError());
}
void TQtSession::Rollback() {
    if (!FDatabase.rollback()) Fail(FDatabase.lastError());
}

QString TQtSession::Placeholder(TFieldType) const { return QStringLiteral("?"); }

qint64 TQtSession::Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) {
    QSqlQuery query(FDatabase);
    query.setForwardOnly(true);
    QVariantList bound;
    QString text;
    sql.Walk(
        values.Rows, [&](QStringView part) { text += part; },
        [&](int param, int row) {
            const TFieldType type = values.Type(param);
            text += Placeholder(type);
            bound.push_back(ValueFor(values.Cell(param, row), type));
        });
    if (bound.isEmpty()) {
        if (!query.exec(text)) Fail(query.lastError());
    } else {
        if (!query.prepare(text)) Fail(query.lastError());
        for (const QVariant& value : bound) query.addBindValue(value);
        if (!query.exec()) Fail(query.lastError());
    }
    // Kept here because the query ends with this call; without an id it becomes 0.
    FLastInsertId = query.lastInsertId().toLongLong();
    if (!reader || !query.isSelect()) return query.numRowsAffected();

    // next() is false at the end and after a failure alike; the error tells them apart. ColumnsOf
    // needs this first row, and an empty result still gets its columns.
    bool more = query.next();
    if (!more && query.lastError().isValid()) Fail(query.lastError());
    const std::vector<TSqlResultColumn> fields = ColumnsOf(sql, query);
    reader->Begin(Kind(), fields);
    const int columns = int(fields.size());
    for (; more && !reader->MustRepeat(); more = query.next()) {
        const TRow row = reader->Append();
        for (int c = 0; c < columns; ++c) reader->ReadVariant(c, row, query.value(c));
    }
    if (query.lastError().isValid()) Fail(query.lastError());
    return query.numRowsAffected();
}
