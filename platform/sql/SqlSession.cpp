// What the sessions of all servers share: settings, values as text, and what error codes mean.
#include "platform/sql/SqlSession.h"

#include "platform/base/Formate.h"
#include "platform/sql/SqlReader.h"
#include "platform/sql/SqlText.h"

#include <algorithm>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

// Gives the sessions of all servers their common ground: it looks up settings, opens the session
// that fits the provider, hands out parameter values by row, and turns cells into text and error
// codes into kinds. Statements without parameters, such as BEGIN and COMMIT here, go through
// RunText to Run. Shape keeps the columns of earlier results, so the same description need not be
// worked out twice in a session.
QString TSqlSettings::Option(const char* name) const {
    const auto found = Options.find(QString::fromLatin1(name).toLower());
    return found == Options.end() ? QString() : found->second;
}

// A missing option reads as an empty text and is therefore off; "1" or "yes" do not turn it on
// either.
bool TSqlSettings::IsOn(const char* name) const { return Option(name).compare(u"true", Qt::CaseInsensitive) == 0; }

const TCell& TSqlValues::Cell(int param, int row) const {
    static const TCell null;
    // Rows count from First: with First 100, row 5 reads value 105, or the only value of a
    // parameter that has just one. A null pointer in Params reads as a null cell.
    const TSqlParam* p = Params[std::size_t(param)];
    return p ? p->Cell(First + row) : null;
}

std::unique_ptr<TSqlSession> TSqlSession::Open(const TSqlSettings& settings) {
    switch (SqlServerKind(settings.ProviderName)) {
    case svSQLite: return OpenSQLite(settings);
    case svMySQL: return OpenMySQL(settings);
    case svPostgreSQL: return OpenPostgreSQL(settings);
    case svSQLServer: return OpenSQLServer(settings);
    }
    return nullptr;
}

void TSqlSession::RunText(const QString& sql) { Run(*TSqlText::Shared(sql, false), {}, nullptr); }

std::shared_ptr<const TSqlResultShape>
TSqlSession::Shape(const QByteArray& description, const std::function<std::vector<TSqlResultColumn>()>& columns) {
    constexpr int MostShapes = 64;
    // The columns function is called only for an unknown description, so the description must
    // differ whenever the columns would.
    if (const auto known = FShapes.constFind(description); known != FShapes.cend()) return *known;
    // A full store is emptied as a whole. Readers that still hold one of its shapes keep it alive
    // through their shared_ptr.
    if (FShapes.size() >= MostShapes) FShapes.clear();
    return *FShapes.insert(description, std::make_shared<TSqlResultShape>(FKind, columns()));
}

void TSqlSession::WatchNetwork(int socket) {
    // Keep-alive probes notice a dead peer on an idle connection, and the user timeout one that no
    // longer acknowledges what was sent. That timeout counts in milliseconds, hence the factor
    // 1000.
    const int options[][3] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
                              {IPPROTO_TCP, TCP_KEEPIDLE, ProbeSeconds},
                              {IPPROTO_TCP, TCP_KEEPINTVL, ProbeSeconds},
                              {IPPROTO_TCP, TCP_USER_TIMEOUT, AbsenceSeconds * 1000}};
    // A local socket refuses those of the network, and needs none.
    for (const auto& [level, name, value] : options) setsockopt(socket, level, name, &value, sizeof value);
}

void TSqlSession::Begin() { RunText(u"BEGIN"_s); }
void TSqlSession::Commit() { RunText(u"COMMIT"_s); }
void TSqlSession::Rollback() { RunText(u"ROLLBACK"_s); }

// ---- Errors ----------------------------------------------------------------------------------------------------------

namespace {
struct TErrorCode {
    TSqlServerKind Server;
    const char* Code; // "08*": all that begin so
    TSqlErrorKind Kind;
};
// Codes belong to their server and are compared as text. SQLite's extended codes carry the basic
// one in their low byte, 261 being 5 + 256 and 517 being 5 + 512; they are listed one by one
// because a code without a star must match in full.
constexpr TErrorCode ErrorCodes[] = {
    {svMySQL, "2002", skConnectionLost}, // not reached
    {svMySQL, "2003", skConnectionLost},
    {svMySQL, "2006", skConnectionLost},
    {svMySQL, "2013", skConnectionLost},
    {svMySQL, "2055", skConnectionLost},
    {svMySQL, "1053", skConnectionLost}, // the server is shutting down
    {svMySQL, "1927", skConnectionLost}, // the session was ended
    {svMySQL, "4031", skConnectionLost}, // idle for too long
    {svMySQL, "1062", skKeyViolation},
    {svMySQL, "1060", skDuplicateColumn},
    {svMySQL, "1205", skLocked},
    {svMySQL, "1213", skLocked},
    {svPostgreSQL, "08*", skConnectionLost},
    {svPostgreSQL, "57P*", skConnectionLost},
    {svPostgreSQL, "23505", skKeyViolation},
    {svPostgreSQL, "42701", skDuplicateColumn},
    {svPostgreSQL, "55P03", skLocked},
    {svPostgreSQL, "40P01", skLocked},
    {svSQLServer, "08S01", skConnectionLost},
    {svSQLServer, "08003", skConnectionLost},
    {svSQLServer, "08007", skConnectionLost},
    {svSQLServer, "20009", skConnectionLost}, // the driver's: not reached, reading, writing, dead connection
    {svSQLServer, "20004", skConnectionLost},
    {svSQLServer, "20006", skConnectionLost},
    {svSQLServer, "20047", skConnectionLost},
    {svSQLServer, "2601", skKeyViolation},
    {svSQLServer, "2627", skKeyViolation},
    {svSQLServer, "2705", skDuplicateColumn},
    {svSQLServer, "1222", skLocked},
    {svSQLServer, "1205", skLocked},
    {svSQLite, "1555", skKeyViolation},
    {svSQLite, "2067", skKeyViolation},
    {svSQLite, "5", skLocked},
    {svSQLite, "6", skLocked},
    {svSQLite, "261", skLocked},
    {svSQLite, "517", skLocked},
};
} // namespace

TSqlErrorKind SqlErrorKind(TSqlServerKind server, const QString& code, const QString& message) {
    for (const TErrorCode& known : ErrorCodes) {
        if (known.Server != server) continue;
        const QLatin1String text(known.Code);
        // "08*" loses its star and matches every code that begins with 08, such as 08006; "5"
        // matches only "5" and not "517".
        if (text.endsWith(u'*') ? code.startsWith(text.chopped(1)) : code == text) return known.Kind;
    }
    // SQLite has one code for everything that is wrong in a statement.
    if (server == svSQLite && message.contains(u"duplicate column"_s, Qt::CaseInsensitive)) return skDuplicateColumn;
    // A code that the table does not list is no failure here; the caller gets skOther.
    return skOther;
}

// ---- Values ----------------------------------------------------------------------------------------------------------

QString DateForSql(double days, TFieldType type) {
    const TDateTime::TParti p = TDateTime::FromDouble(days).Parti();
    char text[80];
    int size = 0;
    // ftDate gives "2024-03-05", ftTime "14:30:00", and other types both parts with a blank
    // between.
    if (type != ftTime) size = std::snprintf(text, sizeof text, "%04d-%02d-%02d", p.Year, p.Month, p.Day);
    // size is still 0 only when no date was written, and then the blank before the time is left
    // out.
    if (type != ftDate)
        size += std::snprintf(text + size, 30, size ? " %02d:%02d:%02d" : "%02d:%02d:%02d", p.Hour, p.Minute, p.Second);
    // Milliseconds appear only when there are some, always with three digits: 7 becomes ".007".
    if (type != ftDate && p.MSec != 0) size += std::snprintf(text + size, 15, ".%03d", p.MSec);
    return QString::fromLatin1(text, size);
}

QString CellForSql(const TCell& cell, TFieldType type) {
    switch (cell.index()) {
    case 1:
        // The flags of this system's tables.
        if (type == ftBoolean) return std::get<qint64>(cell) ? u"X"_s : u""_s;
        return QString::number(std::get<qint64>(cell));
    case 2:
        if (IsDateType(type)) return DateForSql(std::get<double>(cell), type);
        // The shortest digits that read back as the same double, with a point whatever the locale:
        // 0.1 stays "0.1".
        return QString::number(std::get<double>(cell), 'g', QLocale::FloatingPointShortest);
    case 3: return std::get<QString>(cell);
    }
    // Null and the kinds not handled above give a null string, which differs from the empty but
    // not null text of a false flag.
    return {};
}
