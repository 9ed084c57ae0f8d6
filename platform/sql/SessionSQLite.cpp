// The local file. SQLite keeps a type with every value and takes a column's declared type as a hint only.
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <sqlite3.h>

namespace {

using TStatement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

// Runs statements on a SQLite file through the library's C interface. Run numbers the
// placeholders, then prepares, binds and steps the statements of the text one after another, so
// earlier ones have already run when a later one fails. Step describes the columns once the first
// step is done and passes the rows on, each value read by the type it has itself. Where a column
// declares no type, TypeOfValue takes that of the value in the first row. Fail reads the error
// from the connection, so it has to come before another call replaces it.
TFieldType TypeOfValue(sqlite3_stmt* statement, int column) {
    switch (sqlite3_column_type(statement, column)) {
    case SQLITE_INTEGER: return ftLargeint;
    case SQLITE_FLOAT: return ftFloat;
    case SQLITE_BLOB: return ftBlob;
    // Texts come here, and nulls too: a null in the first row says nothing about the column.
    default: return ftWideString;
    }
}

class TSQLiteSession final : public TSqlSession {
public:
    explicit TSQLiteSession(const TSqlSettings& s) : TSqlSession(svSQLite), FFile(nullptr, &sqlite3_close_v2) {
        sqlite3* file = nullptr;
        const int result = sqlite3_open_v2(s.Database.toUtf8().constData(), &file,
                                           SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
        // Taken over before the check, because SQLite normally gives a handle even when opening
        // fails: Fail reads the message from it, and the pointer closes it.
        FFile.reset(file);
        if (result != SQLITE_OK) Fail();
        sqlite3_extended_result_codes(file, 1);
        sqlite3_busy_timeout(file, 5000); // other programs write to the file too
        RunText(u"PRAGMA synchronous=NORMAL"_s);
    }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        // DATETIME() answers the time of Greenwich; all other dates here are local.
        if (sql.Calls("DATETIME"))
            return Run(sql.WithCall("DATETIME", u"DATETIME('now','localtime')"_s), values, reader);

        // "?7" stands for the seventh value wherever it is used.
        QByteArray text;
        text.reserve(sql.Text().size() + 64);
        // With 3 parameters in a row, parameter 0 of row 2 gets 2 * 3 + 0 + 1 = 7, written "?7".
        // Bind is given the same sum below, so the two must stay alike.
        const int params = int(sql.Params().size());
        sql.Walk(
            values.Rows, [&](QStringView part) { text += part.toUtf8(); },
            [&](int param, int row) { text += '?' + QByteArray::number(row * params + param + 1); });

        // sqlite3_changes keeps its count until the next change: after a DELETE of 3 rows, a
        // SELECT would still report 3. An unchanged total tells that nothing was written, and Run
        // then answers 0.
        const int before = sqlite3_total_changes(FFile.get());
        for (const char* rest = text.constData(); *rest;) { // the text may hold several statements
            sqlite3_stmt* next = nullptr;
            // Moves rest behind the statement just prepared, which is how the loop gets on and
            // ends at the closing zero.
            if (sqlite3_prepare_v2(FFile.get(), rest, -1, &next, &rest) != SQLITE_OK) Fail();
            const TStatement statement(next, &sqlite3_finalize);
            // Blanks or a comment after the last semicolon prepare well but give no statement.
            if (!next) continue;
            for (int row = 0; row < values.Rows; ++row) {
                for (int param = 0; param < params; ++param)
                    Bind(next, row * params + param + 1, values.Cell(param, row), values.Type(param));
            }
            Step(next, sql, reader);
        }
        return sqlite3_total_changes(FFile.get()) == before ? 0 : sqlite3_changes(FFile.get());
    }

    qint64 LastInsertId() override { return sqlite3_last_insert_rowid(FFile.get()); }
    // Asked of SQLite and not kept in a flag, because some errors make it roll back on its own.
    bool InTransaction() const override { return !sqlite3_get_autocommit(FFile.get()); }

private:
    void Bind(sqlite3_stmt* statement, int place, const TCell& cell, TFieldType type) {
        int result = SQLITE_OK;
        const QByteArray* bytes = std::get_if<QByteArray>(&cell);
        if (IsNull(cell)) {
            result = sqlite3_bind_null(statement, place);
        } else if (bytes) {
            result = sqlite3_bind_blob64(statement, place, bytes->constData(), sqlite3_uint64(bytes->size()),
                                         SQLITE_TRANSIENT);
        } else if (cell.index() == 3 || type == ftBoolean || IsDateType(type)) {
            // Dates are texts here, in the form that DATETIME() writes, so that they compare.
            const QByteArray value = CellForSql(cell, type).toUtf8();
            // The text ends with this branch, before the statement is stepped, so SQLite must make
            // its own copy.
            result = sqlite3_bind_text64(statement, place, value.constData(), sqlite3_uint64(value.size()),
                                         SQLITE_TRANSIENT, SQLITE_UTF8);
        } else if (cell.index() == 1) {
            result = sqlite3_bind_int64(statement, place, std::get<qint64>(cell));
        } else {
            result = sqlite3_bind_double(statement, place, std::get<double>(cell));
        }
        // A statement of several uses only some of the values.
        if (result != SQLITE_OK && result != SQLITE_RANGE) Fail();
    }

    void Step(sqlite3_stmt* statement, const TSqlText& sql, TSqlReader* reader) {
        // The first step comes before Begin, so that ColumnsOf can look at a real value. A result
        // without rows still gets its columns.
        int result = sqlite3_step(statement);
        const int columns = sqlite3_column_count(statement);
        if (reader && columns > 0) {
            reader->Begin(svSQLite, ColumnsOf(statement, sql, result == SQLITE_ROW));
            for (; result == SQLITE_ROW && !reader->MustRepeat(); result = sqlite3_step(statement)) {
                const TRow row = reader->Append();
                for (int c = 0; c < columns; ++c) Read(statement, c, row, *reader);
            }
            // When the reader asks for a repeat, the other rows stay unread and Run finalizes the
            // statement.
            if (reader->MustRepeat()) return;
        }
        while (result == SQLITE_ROW) result = sqlite3_step(statement);
        // Rows that nobody took have been stepped through above, so anything but SQLITE_DONE is an
        // error.
        if (result != SQLITE_DONE) Fail();
    }

    static void Read(sqlite3_stmt* statement, int c, TRow row, TSqlReader& reader) {
        switch (sqlite3_column_type(statement, c)) {
        case SQLITE_NULL: return;
        case SQLITE_INTEGER: return reader.ReadWhole(c, row, sqlite3_column_int64(statement, c));
        case SQLITE_FLOAT: return reader.ReadReal(c, row, sqlite3_column_double(statement, c));
        case SQLITE_BLOB: {
            // SQLite answers a null pointer for an empty blob; the reader gets "" with length 0 in
            // its place.
            const void* bytes = sqlite3_column_blob(statement, c);
            return reader.ReadText(c, row, bytes ? static_cast<const char*>(bytes) : "",
                                   sqlite3_column_bytes(statement, c));
        }
        default: {
            // Fetched before its length, since this call may convert the value and the length must
            // be that of the converted text.
            const unsigned char* text = sqlite3_column_text(statement, c);
            reader.ReadText(c, row, reinterpret_cast<const char*>(text), sqlite3_column_bytes(statement, c));
        }
        }
    }

    std::vector<TSqlResultColumn> ColumnsOf(sqlite3_stmt* statement, const TSqlText& sql, bool hasRow) {
        std::vector<TSqlResultColumn> fields{std::size_t(sqlite3_column_count(statement))};
        for (int c = 0; c < int(fields.size()); ++c) {
            TSqlResultColumn& field = fields[std::size_t(c)];
            TSqlColumn& column = field.Column;
            column.Name = QString::fromUtf8(sqlite3_column_name(statement, c));
            const char* type = sqlite3_column_decltype(statement, c);
            // Table and origin are null for an expression. Both calls need an SQLite built with
            // column metadata.
            const char* table = sqlite3_column_table_name(statement, c);
            const char* origin = sqlite3_column_origin_name(statement, c);
            if (table && origin) {
                field.Table = QString::fromUtf8(table);
                field.Origin = QString::fromUtf8(origin);
                // SQLite numbers a single key of exactly this type.
                int key = 0, numbered = 0;
                sqlite3_table_column_metadata(FFile.get(), sqlite3_column_database_name(statement, c), table, origin,
                                              nullptr, nullptr, nullptr, &key, &numbered);
                // An "id INTEGER PRIMARY KEY" counts as numbered even without AUTOINCREMENT; "INT"
                // or a key of two columns does not. IsOnlyKey comes last, so its query runs just
                // for columns that pass the other tests.
                column.AutoIncrement = numbered || (key && type && qstricmp(type, "INTEGER") == 0 && IsOnlyKey(table));
            }
            if (type && *type) {
                field.Declared = true;
                column.TypeText = QString::fromUtf8(type);
                ReadSqlType(svSQLite, column);
            } else {
                column.DataType = hasRow ? TypeOfValue(statement, c) : ftWideString;
            }
            // What is no SELECT cannot run a second time to find a larger type.
            if (KindOf(column.DataType) == ckWhole && sql.FirstWord() != u"SELECT") column.DataType = ftLargeint;
        }
        return fields;
    }

    bool IsOnlyKey(const char* table) {
        sqlite3_stmt* statement = nullptr;
        // pk is a column's place in the primary key, from 1, or 0 outside it, so a key of two
        // columns counts 2. The table goes in as a value and needs no quotes. A failure answers
        // false.
        sqlite3_prepare_v2(FFile.get(), "SELECT COUNT(*) FROM pragma_table_info(?) WHERE pk > 0", -1, &statement,
                           nullptr);
        const TStatement closed(statement, &sqlite3_finalize);
        sqlite3_bind_text(statement, 1, table, -1, SQLITE_TRANSIENT);
        return sqlite3_step(statement) == SQLITE_ROW && sqlite3_column_int(statement, 0) == 1;
    }

    [[noreturn]] void Fail() {
        const QString code = QString::number(sqlite3_extended_errcode(FFile.get()));
        const QString message = QString::fromUtf8(sqlite3_errmsg(FFile.get()));
        throw ESqlError(SqlErrorKind(svSQLite, code, message), code, message);
    }

    std::unique_ptr<sqlite3, decltype(&sqlite3_close_v2)> FFile;
};

} // namespace

std::unique_ptr<TSqlSession> OpenSQLite(const TSqlSettings& settings) {
    return std::make_unique<TSQLiteSession>(settings);
}
