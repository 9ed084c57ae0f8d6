// MySQL and MariaDB, through their client library: values are written into the statement, quoted by the library; rows are
// read while they arrive.
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <mysql.h>
#include <span>

namespace {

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
    }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        QByteArray text;
        text.reserve(sql.Text().size() + 64);
        sql.Walk(
            values.Rows, [&](QStringView part) { text += part.toUtf8(); },
            [&](int param, int row) { Write(text, values.Cell(param, row), values.Type(param)); });
        if (mysql_real_query(FCon.get(), text.constData(), static_cast<unsigned long>(text.size())) != 0) Fail();
        qint64 affected = 0;
        // A procedure answers several results; the first rows count.
        for (int next = 0; next == 0; next = mysql_next_result(FCon.get())) {
            if (mysql_field_count(FCon.get()) == 0) {
                affected += qint64(mysql_affected_rows(FCon.get()));
                continue;
            }
            const std::unique_ptr<MYSQL_RES, decltype(&mysql_free_result)> result(mysql_use_result(FCon.get()),
                                                                                  &mysql_free_result);
            if (!result) Fail();
            if (reader) Read(result.get(), *reader);
            reader = nullptr;
        }
        if (mysql_errno(FCon.get()) != 0) Fail();
        return affected;
    }

    qint64 LastInsertId() override { return qint64(mysql_insert_id(FCon.get())); }
    bool InTransaction() const override { return FCon->server_status & SERVER_STATUS_IN_TRANS; }

private:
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

    void Read(MYSQL_RES* result, TSqlReader& reader) {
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
        while (const MYSQL_ROW values = mysql_fetch_row(result)) {
            const unsigned long* sizes = mysql_fetch_lengths(result);
            const TRow row = reader.Append();
            for (int c = 0; c < columns; ++c) {
                if (values[c]) reader.ReadText(c, row, values[c], qsizetype(sizes[c]));
            }
        }
        if (mysql_errno(FCon.get()) != 0) Fail(); // the connection broke on the way
    }

    [[noreturn]] void Fail() {
        const QString code = QString::number(mysql_errno(FCon.get()));
        const QString message = QString::fromUtf8(mysql_error(FCon.get()));
        // An error does not tell whether it has ended the transaction; the answer to a ping does.
        if (InTransaction()) mysql_ping(FCon.get());
        throw ESqlError(SqlErrorKind(svMySQL, code, message), code, message);
    }

    std::unique_ptr<MYSQL, decltype(&mysql_close)> FCon;
};

} // namespace

std::unique_ptr<TSqlSession> OpenMySQL(const TSqlSettings& settings) {
    return std::make_unique<TMySQLSession>(settings);
}
