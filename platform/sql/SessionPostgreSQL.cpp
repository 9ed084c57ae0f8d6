// PostgreSQL, through its client library.
#include "platform/base/NVLog.h"
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlSession.h"
#include "platform/sql/SqlText.h"

#include <QHash>
#include <QTimeZone>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <libpq-fe.h>

namespace {

using TResult = std::unique_ptr<PGresult, decltype(&PQclear)>;

constexpr Oid NumericOid = 1700;
constexpr Oid ByteaOid = 17;

struct TTypeName {
    Oid Type;
    const char* Name;
};
// ColumnOf searches this table for the type of a result's column; a type that is missing here
// leaves TypeText empty. Both kinds of timestamp share one name, and so do both kinds of time, so
// the zone is not told apart.
constexpr TTypeName TypeNames[] = {
    {16, "boolean"},     {ByteaOid, "bytea"}, {19, "varchar"},   {20, "bigint"},          {21, "smallint"},
    {23, "integer"},     {25, "text"},        {26, "oid"},       {114, "json"},           {700, "real"},
    {701, "double"},     {1042, "character"}, {1043, "varchar"}, {1082, "date"},          {1083, "time"},
    {1114, "timestamp"}, {1184, "timestamp"}, {1266, "time"},    {NumericOid, "numeric"},
};

// Returns the offset from UTC that has to stand behind a local time; mostly none. The server stores moments, and takes every
// time of the hour that comes twice, at the end of summer time, for one of the second pass. The pass nearer to now is meant.
QByteArray OffsetOfPass(double days) {
    constexpr std::time_t Hour = 3600;
    const TDateTime::TParti p = TDateTime::FromDouble(days).Parti();
    std::tm wall{}, clock{};
    wall.tm_year = p.Year - 1900, wall.tm_mon = p.Month - 1, wall.tm_mday = p.Day;
    wall.tm_hour = p.Hour, wall.tm_min = p.Minute, wall.tm_sec = p.Second;
    wall.tm_isdst = -1; // either pass
    // mktime picks one of the passes by itself, and the tests below find out which. Take 02:30 in
    // the night when Berlin's clocks go back from 03:00 to 02:00: a moment of the second pass
    // shows 02:30 an hour earlier too and is moved back; one of the first pass shows it again an
    // hour later and stays.
    std::time_t first = std::mktime(&wall);
    const auto isShownAt = [&](std::time_t moment) {
        localtime_r(&moment, &clock);
        return clock.tm_hour == p.Hour && clock.tm_mday == p.Day;
    };
    if (isShownAt(first - Hour))
        first -= Hour;
    else if (!isShownAt(first + Hour))
        return {}; // it comes once
    // Here "first" is the earlier pass and the other one comes an hour later, so half an hour
    // marks the middle. Beyond it the second pass is nearer, which the server assumes without an
    // offset.
    if (std::time(nullptr) > first + Hour / 2) return {};
    localtime_r(&first, &clock);
    // For 7200 seconds east of UTC this gives 120 minutes and the text "+02:00". The sign is taken
    // from tm_gmtoff itself, because abs has removed it here.
    const long minutes = std::abs(clock.tm_gmtoff) / 60;
    char text[40];
    return {text, std::snprintf(text, sizeof text, "%c%02ld:%02ld", clock.tm_gmtoff < 0 ? '-' : '+', minutes / 60,
                                minutes % 60)};
}

struct TTableColumns {
    QString Table;
    struct TColumn {
        QString Name;
        bool AutoIncrement;
    };
    // A hash and not a list, because dropped columns leave gaps in the numbers.
    QHash<int, TColumn> Columns; // by their number in the table
};

// The constructor connects and then sets options of the session on which Write and Read rely. Run
// sends a statement with its values written in, raises ESqlError through Fail when the status is
// an error, and hands rows to the reader through Read. The whole result is in memory by then, so
// the connection is free for the query with which Table looks up where the columns come from.
class TPostgreSQLSession final : public TSqlSession {
public:
    explicit TPostgreSQLSession(const TSqlSettings& s) : TSqlSession(svPostgreSQL), FCon(nullptr, &PQfinish) {
        Connect(s);
        WatchNetwork(PQsocket(FCon.get()));
        // The server watches in the same way, so that what a vanished computer has locked is soon free again.
        RunText(u"SET tcp_keepalives_idle TO %1; SET tcp_keepalives_interval TO %1"_s.arg(ProbeSeconds));
        // The library counts 10000 for each major release, so 120000 is 12.0. Older servers do not
        // know the setting and would answer with an error. It is given in milliseconds, the
        // keepalive settings above in seconds.
        constexpr int FirstWithUserTimeout = 120000;
        if (PQserverVersion(FCon.get()) >= FirstWithUserTimeout)
            RunText(u"SET tcp_user_timeout TO %1"_s.arg(AbsenceSeconds * 1000));
        // Texts of dates, as servers send and statements hold them, mean the time of this computer.
        RunText(u"SET TIME ZONE '"_s + QString::fromLatin1(QTimeZone::systemTimeZoneId()) + u'\'');
        // Write depends on this: a backslash between quotes then stands for itself, and '\x01ff'
        // reaches the cast to bytea unchanged.
        RunText(u"SET standard_conforming_strings TO on"_s);
        // Read passes dates on as the server's texts, so their form must not depend on the
        // server's configuration.
        RunText(u"SET datestyle TO 'ISO, YMD'"_s);
        RunText(u"SET client_min_messages TO 'warning'"_s);
        const QString schema = s.Option("Schema");
        if (!schema.isEmpty()) {
            QString quoted = schema;
            // The whole option is one quoted name: a"b becomes "a""b", and a comma in it does not
            // begin a second schema.
            RunText(u"SET search_path TO \""_s + quoted.replace(u'"', u"\"\""_s) + u'"');
        }
    }

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override {
        const TResult result = Send(sql, values);
        const ExecStatusType status = PQresultStatus(result.get());
        if (status != PGRES_TUPLES_OK && status != PGRES_COMMAND_OK && status != PGRES_EMPTY_QUERY) Fail(result.get());
        if (reader && status == PGRES_TUPLES_OK) Read(result.get(), *reader);
        // Names and numbers of columns may have changed, so the next result looks its tables up
        // again.
        if (sql.ChangesStructure()) FTables.clear();
        // The library gives the count as a text, which is empty for statements that count no rows;
        // toLongLong makes 0 of it. For a SELECT it is the number of rows returned.
        return QByteArray(PQcmdTuples(result.get())).toLongLong();
    }

    bool InTransaction() const override {
        const PGTransactionStatusType status = PQtransactionStatus(FCon.get());
        // A transaction in which a statement failed stays open until it is ended, so it counts as
        // well.
        return status == PQTRANS_INTRANS || status == PQTRANS_INERROR;
    }

    // After an error the server answers COMMIT by rolling back, and calls it a success.
    void Commit() override {
        // This has to be asked before the commit: once the transaction has ended, the status no
        // longer shows that it had failed.
        const bool failed = PQtransactionStatus(FCon.get()) == PQTRANS_INERROR;
        TSqlSession::Commit();
        if (failed)
            throw ESqlError(skOther, u"25P02"_s,
                            u"The transaction was rolled back: one of its statements had failed"_s);
    }

private:
    void Connect(const TSqlSettings& s) {
        std::vector<std::pair<const char*, QByteArray>> options = {
            {"host", s.Server.toUtf8()},       {"port", s.Port > 0 ? QByteArray::number(s.Port) : QByteArray()},
            {"dbname", s.Database.toUtf8()},   {"user", s.UserName.toUtf8()},
            {"password", s.Password.toUtf8()}, {"client_encoding", "UTF8"},
            {"connect_timeout", "15"},         {"application_name", s.Option("ApplicationName").toUtf8()},
        };
        // True as soon as the settings say anything about SSL, "smDisable" included. Otherwise no
        // sslmode is passed and the library's default holds.
        const bool encrypted = s.IsOn("SSL") || !s.Option("SSLMode").isEmpty();
        if (encrypted) {
            const QString mode = s.Option("SSLMode");
            const bool trusting = s.IsOn("SSLTrustServerCert");
            const char* const modes[][2] = {{"smDisable", "disable"},
                                            {"smPrefer", "prefer"},
                                            {"smVerifyCA", "verify-ca"},
                                            {"smVerifyFull", "verify-full"}};
            // Stays when SSLMode is empty or is none of the known names.
            QByteArray sslmode = "require";
            for (const auto& known : modes) {
                if (mode.compare(QLatin1String(known[0]), Qt::CaseInsensitive) == 0) sslmode = known[1];
            }
            if (trusting && sslmode.startsWith("verify")) sslmode = "require";
            options.push_back({"sslmode", sslmode});
            // "require" checks the certificate as soon as there is a file to check it by.
            options.push_back({"sslrootcert", trusting ? QByteArray("/nonexistent") : s.Option("SSLCACert").toUtf8()});
        }
        std::vector<const char*> names, texts;
        // The arrays hold pointers into the byte arrays of "options", which must neither change
        // nor go away before the connection call returns. An empty text, such as the port when
        // s.Port is 0, makes the library use its default.
        for (const auto& [name, text] : options) {
            names.push_back(name);
            texts.push_back(text.constData());
        }
        // The library finds the end of both arrays by these null pointers.
        names.push_back(nullptr);
        texts.push_back(nullptr);
        // The last argument 0 keeps a database name that contains "=" from being read as a
        // connection string. A failed attempt also returns an object; FCon owns it before the
        // status is checked, so the exception below still frees it.
        FCon.reset(PQconnectdbParams(names.data(), texts.data(), 0));
        if (PQstatus(FCon.get()) != CONNECTION_OK)
            throw ESqlError(skOther, {}, QString::fromUtf8(PQerrorMessage(FCon.get())));
        // Without a processor of its own the library writes these messages to the standard error
        // output.
        PQsetNoticeProcessor(
            FCon.get(), [](void*, const char* text) { TNVLog::SalveazaInLog(QString::fromUtf8(text)); }, nullptr);
    }

    // Values are written into the statement, quoted by the library, so that the server reads each as the type that its
    // place asks for. As parameters beside the statement they would need types: ":1 IS NULL" has none.
    TResult Send(const TSqlText& sql, const TSqlValues& values) {
        // Without values the text may hold several statements.
        if (sql.Places() == 0) return {PQexec(FCon.get(), sql.Text().toUtf8().constData()), &PQclear};
        QByteArray text;
        text.reserve(sql.Text().size() + 64);
        sql.Walk(
            values.Rows, [&](QStringView part) { text += part.toUtf8(); },
            [&](int param, int row) { Write(text, values.Cell(param, row), values.Type(param)); });
        // There are no parameters, as Walk has put the values into the text. Unlike PQexec, this
        // call takes a single statement. The last 0 asks for results as text, which Read expects.
        return {PQexecParams(FCon.get(), text.constData(), 0, nullptr, nullptr, nullptr, nullptr, 0), &PQclear};
    }

    void Write(QByteArray& text, const TCell& cell, TFieldType type) {
        if (IsNull(cell)) {
            text += "NULL";
        } else if (const QByteArray* bytes = std::get_if<QByteArray>(&cell)) {
            // Two hexadecimal digits a byte: the bytes 1 and 255 become '\x01ff'::bytea.
            text += "'\\x" + bytes->toHex() + "'::bytea";
        } else if (cell.index() == 2 && !IsDateType(type)) {
            // Index 2 is the double. The parentheses keep a minus sign apart: "a-:1" with -5
            // becomes "a-(-5)", while "a--5" would begin a comment.
            text += '(' + CellForSql(cell, type).toLatin1() + ')';
        } else {
            QByteArray value = CellForSql(cell, type).toUtf8();
            // Only a date together with a time can fall into the hour that comes twice, so plain
            // dates and plain times get no offset.
            if (cell.index() == 2 && type != ftDate && type != ftTime) value += OffsetOfPass(std::get<double>(cell));
            // The statement goes to the library as a C string and would end at the zero.
            if (value.contains('\0')) throw ESqlError(skOther, {}, u"A text with a zero character cannot be stored"_s);
            const qsizetype from = text.size();
            // Room for the opening quote, for each byte doubled, and for the zero that the library
            // puts at the end. For it's, 10 bytes are added; the library writes the 5 of it''s,
            // the text is cut to 6, and the closing quote makes 7.
            text.resize(from + 2 * value.size() + 2);
            text[from] = '\'';
            const std::size_t size = PQescapeStringConn(FCon.get(), text.data() + from + 1, value.constData(),
                                                        std::size_t(value.size()), nullptr);
            text.resize(from + 1 + qsizetype(size));
            text += '\'';
        }
    }

    // The primary message only: the others quote parts of the statement and its values.
    [[noreturn]] void Fail(const PGresult* result) {
        // Both fields are null when the error did not come from the server, as after a broken
        // connection. The code is then empty and the text is the connection's own message.
        const char* state = PQresultErrorField(result, PG_DIAG_SQLSTATE);
        const char* message = PQresultErrorField(result, PG_DIAG_MESSAGE_PRIMARY);
        const QString code = QString::fromLatin1(state ? state : "");
        const QString text = QString::fromUtf8(message ? message : PQerrorMessage(FCon.get()));
        // A lost connection decides the kind of error, whatever code the server may have sent
        // before.
        const bool lost = PQstatus(FCon.get()) != CONNECTION_OK;
        throw ESqlError(lost ? skConnectionLost : SqlErrorKind(svPostgreSQL, code, text), code, text);
    }

    void Read(const PGresult* result, TSqlReader& reader) {
        const int columns = PQnfields(result), rows = PQntuples(result);
        std::vector<Oid> types;
        QByteArray description;
        description.reserve(40 * columns);
        for (int c = 0; c < columns; ++c) {
            types.push_back(PQftype(result, c));
            // Together with the name these are the properties of the result that ColumnOf reads;
            // one that it comes to use in addition belongs here too. The zero after each name
            // parts it from the next column's numbers.
            const quint32 numbers[] = {types.back(), quint32(PQfmod(result, c)), PQftable(result, c),
                                       quint32(PQftablecol(result, c))};
            description.append(reinterpret_cast<const char*>(numbers), sizeof numbers)
                .append(PQfname(result, c))
                .append('\0');
        }
        reader.Begin(Shape(description, [&] {
            std::vector<TSqlResultColumn> fields;
            for (int c = 0; c < columns; ++c) fields.push_back(ColumnOf(result, c));
            return fields;
        }));
        for (int r = 0; r < rows; ++r) {
            const TRow row = reader.Append();
            for (int c = 0; c < columns; ++c) {
                // The library gives an empty text for NULL as well, so only this test tells the
                // two apart. The cell stays as Append made it.
                if (PQgetisnull(result, r, c)) continue;
                const char* value = PQgetvalue(result, r, c);
                if (types[std::size_t(c)] != ByteaOid) {
                    reader.ReadText(c, row, value, PQgetlength(result, r, c));
                    continue;
                }
                std::size_t size = 0;
                // The library allocates these bytes, and they are freed right after ReadText,
                // which must be done with them when it returns.
                unsigned char* bytes = PQunescapeBytea(reinterpret_cast<const unsigned char*>(value), &size);
                reader.ReadText(c, row, reinterpret_cast<const char*>(bytes), qsizetype(size));
                PQfreemem(bytes);
            }
        }
    }

    TSqlResultColumn ColumnOf(const PGresult* result, int c) {
        TSqlResultColumn field;
        field.Column.Name = QString::fromUtf8(PQfname(result, c));
        const Oid type = PQftype(result, c);
        for (const TTypeName& known : TypeNames) {
            if (known.Type == type) field.Column.TypeText = QString::fromLatin1(known.Name);
        }
        // A type without a length has the modifier -1, which becomes -5 and fails the tests below.
        // For numeric(10,2) the server sends 655366; less 4 that is 655362, with 10 in the upper
        // bits and 2 in the lower 16. For varchar(50) it sends 54.
        const int modifier = PQfmod(result, c) - 4; // the header that every value has
        if (type == 19) {
            field.Column.TypeText += u"(63)"_s; // names of the catalogue
        } else if (modifier >= 0 && type == NumericOid) {
            field.Column.TypeText += u"(%1,%2)"_s.arg(modifier >> 16).arg(modifier & 0xffff);
        } else if (modifier >= 0 && (type == 1042 || type == 1043)) {
            field.Column.TypeText += u"(%1)"_s.arg(modifier);
        }
        // A computed column, such as count(*), belongs to no table and skips this block.
        if (const Oid table = PQftable(result, c); table != InvalidOid) {
            const TTableColumns& known = Table(table);
            // A number that the table's list does not have, as for a system column, gives an empty
            // name and no auto-increment.
            const auto column = known.Columns.value(PQftablecol(result, c));
            field.Declared = true;
            field.Table = known.Table;
            field.Origin = column.Name;
            field.Column.AutoIncrement = column.AutoIncrement;
        }
        ReadSqlType(svPostgreSQL, field.Column);
        return field;
    }

    // Asks the server once for a table and then answers from FTables. The reference holds only
    // until FTables is next changed, so use it before another call.
    const TTableColumns& Table(Oid table) {
        const auto known = FTables.constFind(table);
        if (known != FTables.constEnd()) return *known;
        // A column counts as auto-increment when it is an identity column or its default begins
        // with nextval(, as serial columns have it.
        const QByteArray sql = "SELECT c.relname, a.attnum, a.attname, a.attidentity <> '' OR "
                               "COALESCE(pg_get_expr(d.adbin, d.adrelid), '') LIKE 'nextval(%' "
                               "FROM pg_class c JOIN pg_attribute a ON a.attrelid = c.oid "
                               "LEFT JOIN pg_attrdef d ON d.adrelid = c.oid AND d.adnum = a.attnum "
                               "WHERE a.attnum > 0 AND NOT a.attisdropped AND c.oid = " +
                               QByteArray::number(table);
        const TResult result(PQexec(FCon.get(), sql.constData()), &PQclear);
        TTableColumns columns;
        for (int row = 0; row < PQntuples(result.get()); ++row) {
            const auto text = [&](int c) { return QString::fromUtf8(PQgetvalue(result.get(), row, c)); };
            columns.Table = text(0);
            columns.Columns.insert(text(1).toInt(), {text(2), text(3) == u't'});
        }
        return *FTables.insert(table, columns);
    }

    std::unique_ptr<PGconn, decltype(&PQfinish)> FCon;
    // By the table's Oid; filled by Table, emptied by Run.
    QHash<Oid, TTableColumns> FTables;
};

} // namespace

// The session comes back connected and set up; when connecting fails, the constructor's ESqlError
// passes through.
std::unique_ptr<TSqlSession> OpenPostgreSQL(const TSqlSettings& settings) {
    return std::make_unique<TPostgreSQLSession>(settings);
}
