// MySQL and MariaDB, through their client library: values are written into the statement, quoted by the library; rows are
// read while they arrive, as texts. Only results with FLOAT columns come in the binary form: as a text the server gives a
// FLOAT six digits, and 12345.67 would read as 12345.7.
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <charconv>
#include <mutex>
#include <mysql.h>
#include <span>

namespace {

// The statements whose results are known to hold a FLOAT. Sessions share them: each new one would have to find out by
// reading a result in vain.
class TStatementsWithFloats {
public:
    bool Contains(const TSqlText& sql) {
        const std::size_t beginning = Beginning(sql);
        const std::lock_guard lock(FLock);
        return FKnown.contains(beginning);
    }
    void Insert(const TSqlText& sql) {
        constexpr int Most = 10000;
        const std::lock_guard lock(FLock);
        if (FKnown.size() >= Most) FKnown.clear();
        FKnown.insert(Beginning(sql));
    }

private:
    // The columns stand before the conditions. These may hold thousands of values, and others each time. A statement that
    // is taken for another one is only read in the other form.
    static std::size_t Beginning(const TSqlText& sql) {
        const QStringView text = sql.Text();
        return qHash(text.left(text.indexOf(u"WHERE")));
    }

    std::mutex FLock;
    QSet<std::size_t> FKnown;
} StatementsWithFloats;

bool HasFloats(MYSQL_RES* result) {
    const std::span fields(mysql_fetch_fields(result), mysql_num_fields(result));
    return std::ranges::any_of(fields, [](const MYSQL_FIELD& f) { return f.type == MYSQL_TYPE_FLOAT; });
}

// A FLOAT as it was written: the shortest number that the column holds as this value.
double DoubleOfFloat(float value) {
    char text[32];
    const char* end = std::to_chars(text, text + sizeof text, value).ptr;
    double number = value;
    std::from_chars(text, end, number);
    return number;
}

// One column of a binary row.
struct TBinaryValue {
    unsigned long Size = 0;
    my_bool Null = 0, Cut = 0;
    float Float = 0;
    double Double = 0;
    MYSQL_TIME Moment = {};
    QByteArray Text = QByteArray(256, Qt::Uninitialized);

    // Everything but the types below comes as in a text row.
    void Bind(MYSQL_BIND& bind, enum_field_types type) {
        bind = {};
        bind.length = &Size;
        bind.is_null = &Null;
        bind.error = &Cut;
        bind.buffer_type = type;
        switch (type) {
        case MYSQL_TYPE_FLOAT: bind.buffer = &Float; break;
        case MYSQL_TYPE_DOUBLE: bind.buffer = &Double; break;
        case MYSQL_TYPE_DATE:
        case MYSQL_TYPE_DATETIME:
        case MYSQL_TYPE_TIMESTAMP:
            bind.buffer = &Moment;
            bind.buffer_length = sizeof Moment;
            break;
        default:
            bind.buffer_type = MYSQL_TYPE_STRING;
            bind.buffer = Text.data();
            bind.buffer_length = static_cast<unsigned long>(Text.size());
        }
    }
};

// "yyyy-mm-dd hh:nn:ss.zzz", as in a text row.
qsizetype WriteMoment(const MYSQL_TIME& t, bool dateOnly, char (&text)[32]) {
    char* at = text;
    const auto digits = [&at](unsigned long number, int count) {
        for (int i = count - 1; i >= 0; --i, number /= 10) at[i] = char('0' + number % 10);
        at += count;
    };
    digits(t.year, 4), *at++ = '-', digits(t.month, 2), *at++ = '-', digits(t.day, 2);
    if (dateOnly) return at - text;
    *at++ = ' ', digits(t.hour, 2), *at++ = ':', digits(t.minute, 2), *at++ = ':', digits(t.second, 2);
    if (t.second_part != 0) *at++ = '.', digits(t.second_part, 6);
    return at - text;
}

// A query may run a second time; a procedure, or an INSERT that answers rows, must not.
bool IsQuery(const TSqlText& sql) {
    const QString word = sql.FirstWord();
    return word == u"SELECT" || word == u"(" || word == u"WITH";
}

// The type of a result's column as its table would declare it. Texts are measured in bytes of up to four a character.
QString TypeText(const MYSQL_FIELD& field) {
    constexpr unsigned int Binary = 63; // the character set of bytes
    const bool bytes = field.charsetnr == Binary;
    const auto text = [](const char* name, unsigned long n) { return u"%1(%2)"_s.arg(QLatin1String(name)).arg(n); };
    switch (field.type) {
    case MYSQL_TYPE_TINY: return text("tinyint", field.length);
    case MYSQL_TYPE_SHORT: return u"smallint"_s;
    case MYSQL_TYPE_YEAR: return u"year"_s;
    case MYSQL_TYPE_INT24:
    case MYSQL_TYPE_LONG: return u"int"_s;
    case MYSQL_TYPE_LONGLONG: return u"bigint"_s;
    case MYSQL_TYPE_FLOAT:
    case MYSQL_TYPE_DOUBLE: return u"double"_s;
    case MYSQL_TYPE_DECIMAL:
    case MYSQL_TYPE_NEWDECIMAL: {
        // The length counts a sign and the point too.
        const unsigned long digits =
            field.length - (field.flags & UNSIGNED_FLAG ? 0 : 1) - (field.decimals > 0 ? 1 : 0);
        return u"decimal(%1,%2)"_s.arg(digits).arg(field.decimals);
    }
    case MYSQL_TYPE_DATE:
    case MYSQL_TYPE_NEWDATE: return u"date"_s;
    case MYSQL_TYPE_TIME: return u"time"_s;
    case MYSQL_TYPE_DATETIME:
    case MYSQL_TYPE_TIMESTAMP: return u"datetime"_s;
    case MYSQL_TYPE_BIT: return u"bit"_s;
    case MYSQL_TYPE_STRING:
    case MYSQL_TYPE_VAR_STRING:
    case MYSQL_TYPE_VARCHAR: return bytes ? text("varbinary", field.length) : text("varchar", field.length / 4);
    case MYSQL_TYPE_TINY_BLOB:
    case MYSQL_TYPE_MEDIUM_BLOB:
    case MYSQL_TYPE_LONG_BLOB:
    case MYSQL_TYPE_BLOB: return bytes ? u"blob"_s : u"text"_s;
    default: return {};
    }
}

class TMySQLSession final : public TSqlSession {
public:
    explicit TMySQLSession(const TSqlSettings& s) : TSqlSession(svMySQL), FCon(mysql_init(nullptr), &mysql_close) {
        const unsigned int seconds = 15;
        mysql_options(FCon.get(), MYSQL_OPT_CONNECT_TIMEOUT, &seconds);
        mysql_options(FCon.get(), MYSQL_SET_CHARSET_NAME, "utf8mb4");
        if (s.IsOn("SSL")) {
            const QByteArray file = s.Option("SSLCACert").toUtf8();
            const my_bool yes = 1, check = !s.IsOn("SSLTrustServerCert") && !file.isEmpty();
            mysql_options(FCon.get(), MYSQL_OPT_SSL_ENFORCE, &yes);
            if (!file.isEmpty()) mysql_options(FCon.get(), MYSQL_OPT_SSL_CA, file.constData());
            mysql_options(FCon.get(), MYSQL_OPT_SSL_VERIFY_SERVER_CERT, &check);
        }
        // "localhost" with a port means the port, not the local socket.
        if (const unsigned int tcp = MYSQL_PROTOCOL_TCP; s.Port > 0)
            mysql_options(FCon.get(), MYSQL_OPT_PROTOCOL, &tcp);
        // An UPDATE counts the rows that it found, as on the other servers, also when nothing in them changes.
        if (!mysql_real_connect(FCon.get(), s.Server.toUtf8().constData(), s.UserName.toUtf8().constData(),
                                s.Password.toUtf8().constData(), s.Database.toUtf8().constData(), unsigned(s.Port),
                                nullptr, CLIENT_FOUND_ROWS | CLIENT_MULTI_RESULTS))
            Fail();
        WatchNetwork(mysql_get_socket(FCon.get()));
    }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        QByteArray text;
        text.reserve(sql.Text().size() + 64);
        sql.Walk(
            values.Rows, [&](QStringView part) { text += part.toUtf8(); },
            [&](int param, int row) { Write(text, values.Cell(param, row), values.Type(param)); });
        CheckLength(text);
        if (reader && StatementsWithFloats.Contains(sql)) {
            ReadBinary(text, *reader);
            return 0;
        }
        if (mysql_real_query(FCon.get(), text.constData(), static_cast<unsigned long>(text.size())) != 0) Fail();
        qint64 affected = 0;
        // A procedure answers several results; the first rows count.
        for (int next = 0; next == 0; next = mysql_next_result(FCon.get())) {
            if (mysql_field_count(FCon.get()) == 0) {
                affected += qint64(mysql_affected_rows(FCon.get()));
                continue;
            }
            TResult result(mysql_use_result(FCon.get()), &mysql_free_result);
            if (!result) Fail();
            if (reader && HasFloats(result.get()) && IsQuery(sql)) {
                StatementsWithFloats.Insert(sql);
                result.reset();
                ReadBinary(text, *reader);
                return 0;
            }
            if (reader) Read(result.get(), *reader);
            reader = nullptr;
        }
        if (mysql_errno(FCon.get()) != 0) Fail();
        return affected;
    }

    qint64 LastInsertId() override { return qint64(mysql_insert_id(FCon.get())); }
    bool InTransaction() const override { return FCon->server_status & SERVER_STATUS_IN_TRANS; }

private:
    using TResult = std::unique_ptr<MYSQL_RES, decltype(&mysql_free_result)>;

    // The server answers a statement above its limit by closing the connection, as if that were lost.
    void CheckLength(const QByteArray& text) {
        constexpr qsizetype AlwaysTaken = 16000;
        if (text.size() <= AlwaysTaken) return;
        if (FLongest == 0) {
            if (mysql_query(FCon.get(), "SELECT GREATEST(@@max_allowed_packet, @@net_buffer_length)") != 0) Fail();
            const TResult result(mysql_store_result(FCon.get()), &mysql_free_result);
            const MYSQL_ROW row = result ? mysql_fetch_row(result.get()) : nullptr;
            if (!row || !row[0]) Fail();
            FLongest = QByteArray(row[0]).toLongLong();
        }
        if (text.size() + 1 >= FLongest) // one byte tells that it is a statement
            throw ESqlError(
                skOther, StatementTooLong,
                u"The statement is longer than the server's max_allowed_packet of %1 bytes"_s.arg(FLongest));
    }

    void Write(QByteArray& text, const TCell& cell, TFieldType type) {
        const auto quoted = [&](const QByteArray& value) {
            const qsizetype from = text.size();
            text.resize(from + 2 * value.size() + 2);
            text[from] = '\'';
            const unsigned long size = mysql_real_escape_string(FCon.get(), text.data() + from + 1, value.constData(),
                                                                static_cast<unsigned long>(value.size()));
            text.resize(from + 1 + qsizetype(size));
            text += '\'';
        };
        if (IsNull(cell)) {
            text += "NULL";
        } else if (const QByteArray* bytes = std::get_if<QByteArray>(&cell)) {
            text += "_binary";
            quoted(*bytes);
        } else if (cell.index() == 3 || type == ftBoolean || IsDateType(type)) {
            quoted(CellForSql(cell, type).toUtf8());
        } else {
            // In parentheses, so that "a-:1" never becomes a comment.
            const QByteArray number = CellForSql(cell, type).toLatin1();
            text += number.startsWith('-') ? '(' + number + ')' : number;
        }
    }

    static std::vector<TSqlResultColumn> ColumnsOf(const MYSQL_FIELD* declared, int columns) {
        std::vector<TSqlResultColumn> fields{std::size_t(columns)};
        for (int c = 0; c < columns; ++c) {
            TSqlResultColumn& field = fields[std::size_t(c)];
            field.Column.Name = QString::fromUtf8(declared[c].name);
            field.Column.TypeText = TypeText(declared[c]);
            field.Table = QString::fromUtf8(declared[c].org_table);
            field.Origin = QString::fromUtf8(declared[c].org_name);
            field.Declared = !field.Table.isEmpty() && !field.Origin.isEmpty();
            field.Column.AutoIncrement = field.Declared && declared[c].flags & AUTO_INCREMENT_FLAG;
            ReadSqlType(svMySQL, field.Column);
        }
        return fields;
    }

    void Begin(MYSQL_RES* result, TSqlReader& reader) {
        const int columns = int(mysql_num_fields(result));
        const MYSQL_FIELD* declared = mysql_fetch_fields(result);
        QByteArray description;
        description.reserve(100 * columns);
        for (const MYSQL_FIELD& f : std::span(declared, std::size_t(columns))) {
            const quint32 numbers[] = {f.type,      quint32(f.length), f.decimals,        f.flags,
                                       f.charsetnr, f.name_length,     f.org_name_length, f.org_table_length};
            description.append(reinterpret_cast<const char*>(numbers), sizeof numbers);
            description.append(f.name, f.name_length)
                .append(f.org_name, f.org_name_length)
                .append(f.org_table, f.org_table_length);
        }
        reader.Begin(Shape(description, [&] { return ColumnsOf(declared, columns); }));
    }

    void Read(MYSQL_RES* result, TSqlReader& reader) {
        Begin(result, reader);
        const int columns = int(mysql_num_fields(result));
        while (const MYSQL_ROW values = mysql_fetch_row(result)) {
            const unsigned long* sizes = mysql_fetch_lengths(result);
            const TRow row = reader.Append();
            for (int c = 0; c < columns; ++c) {
                if (values[c]) reader.ReadText(c, row, values[c], qsizetype(sizes[c]));
            }
        }
        if (mysql_errno(FCon.get()) != 0) Fail(); // the connection broke on the way
    }

    void ReadBinary(const QByteArray& text, TSqlReader& reader) {
        const std::unique_ptr<MYSQL_STMT, decltype(&mysql_stmt_close)> statement(mysql_stmt_init(FCon.get()),
                                                                                 &mysql_stmt_close);
        const auto check = [&](bool good) {
            if (!good) Fail(mysql_stmt_errno(statement.get()), mysql_stmt_error(statement.get()));
        };
        // Prepares and runs in one go where the server can, else one after the other.
        check(mariadb_stmt_execute_direct(statement.get(), text.constData(), std::size_t(text.size())) == 0);
        const TResult result(mysql_stmt_result_metadata(statement.get()), &mysql_free_result);
        check(bool(result));
        Begin(result.get(), reader);

        const std::span fields(mysql_fetch_fields(result.get()), mysql_num_fields(result.get()));
        std::vector<TBinaryValue> values(fields.size());
        std::vector<MYSQL_BIND> binds(fields.size());
        for (std::size_t c = 0; c < fields.size(); ++c) values[c].Bind(binds[c], fields[c].type);
        check(mysql_stmt_bind_result(statement.get(), binds.data()) == 0);
        for (int fetched = mysql_stmt_fetch(statement.get()); fetched != MYSQL_NO_DATA;
             fetched = mysql_stmt_fetch(statement.get())) {
            check(fetched == 0 || fetched == MYSQL_DATA_TRUNCATED);
            const TRow row = reader.Append();
            bool grown = false;
            for (std::size_t c = 0; c < fields.size(); ++c) {
                if (values[c].Null) continue;
                if (binds[c].buffer_type == MYSQL_TYPE_STRING && values[c].Size > binds[c].buffer_length) {
                    values[c].Text.resize(qsizetype(values[c].Size));
                    values[c].Bind(binds[c], MYSQL_TYPE_STRING);
                    check(mysql_stmt_fetch_column(statement.get(), &binds[c], unsigned(c), 0) == 0);
                    grown = true;
                }
                ReadBinaryValue(int(c), row, binds[c].buffer_type, values[c], reader);
            }
            // Not before the row's last value: the library would lose its place in the row.
            if (grown) check(mysql_stmt_bind_result(statement.get(), binds.data()) == 0);
        }
    }

    static void ReadBinaryValue(int column, TRow row, enum_field_types type, const TBinaryValue& value,
                                TSqlReader& reader) {
        char text[32];
        switch (type) {
        case MYSQL_TYPE_FLOAT: return reader.ReadReal(column, row, DoubleOfFloat(value.Float));
        case MYSQL_TYPE_DOUBLE: return reader.ReadReal(column, row, value.Double);
        case MYSQL_TYPE_STRING: return reader.ReadText(column, row, value.Text.constData(), qsizetype(value.Size));
        default: reader.ReadText(column, row, text, WriteMoment(value.Moment, type == MYSQL_TYPE_DATE, text));
        }
    }

    // Whether the server answers this error by undoing the whole transaction, not only the statement.
    bool RolledBack(unsigned int error) {
        constexpr unsigned int Deadlock = 1213, LocksFull = 1206, RowChanged = 1020, LockTimeout = 1205;
        if (error != LockTimeout) return error == Deadlock || error == LocksFull || error == RowChanged;
        if (mysql_query(FCon.get(), "SELECT @@innodb_rollback_on_timeout") != 0) return false;
        const TResult result(mysql_store_result(FCon.get()), &mysql_free_result);
        const MYSQL_ROW row = result ? mysql_fetch_row(result.get()) : nullptr;
        return row && row[0] && *row[0] == '1';
    }

    // Columns in the server's older character set, as tables of older releases have them, take no emoji.
    static QString Plain(const QString& message) {
        static const QRegularExpression refused(u"^Incorrect string value: .*`([^`]+)` at row"_s);
        const QRegularExpressionMatch found = refused.match(message);
        return found.hasMatch()
                   ? u"Field '%1' cannot hold a sign of this text, such as an emoji"_s.arg(found.captured(1))
                   : message;
    }

    [[noreturn]] void Fail() { Fail(mysql_errno(FCon.get()), mysql_error(FCon.get())); }

    [[noreturn]] void Fail(unsigned int number, const char* text) {
        const QString code = QString::number(number);
        const QString message = QString::fromUtf8(text);
        // An error does not tell whether it has ended the transaction; the answer to a ping does. After a rollback of its
        // own the server has begun another transaction in place of the first, which must not go on.
        if (InTransaction()) RolledBack(number) ? mysql_query(FCon.get(), "ROLLBACK") : mysql_ping(FCon.get());
        throw ESqlError(SqlErrorKind(svMySQL, code, message), code, Plain(message));
    }

    std::unique_ptr<MYSQL, decltype(&mysql_close)> FCon;
    qint64 FLongest = 0; // statement that the server takes; 0 until one may be too long
};

} // namespace

std::unique_ptr<TSqlSession> OpenMySQL(const TSqlSettings& settings) {
    return std::make_unique<TMySQLSession>(settings);
}
