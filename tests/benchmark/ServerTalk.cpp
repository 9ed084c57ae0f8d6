// The linker leads the client libraries' calls that send a statement through here.
#include "tests/benchmark/ServerTalk.h"

#include "platform/base/Check.h"

#include <QScopeGuard>
#include <libpq-fe.h>
#include <mysql.h>

// Records the statements that client libraries send on this thread, and sends such a list again
// over a bare connection. The linker directs the calls of four library functions to the __wrap_
// versions, which copy the text into the list that Recording points to, if there is one, and pass
// the call on through __real_. RecordStatements sets the pointer only while its work runs. As it
// belongs to one thread, the lists need no lock, and statements sent by other threads are not
// recorded.
static thread_local QByteArrayList* Recording = nullptr;

extern "C" {
// The linker binds the __real_ names to the libraries' own functions. decltype keeps the
// signatures equal to those in the headers, and extern "C" keeps the names unmangled, as the
// linker expects them.
decltype(mysql_real_query) __real_mysql_real_query;
decltype(mariadb_stmt_execute_direct) __real_mariadb_stmt_execute_direct;
decltype(PQexec) __real_PQexec;
decltype(PQexecParams) __real_PQexecParams;

int __wrap_mysql_real_query(MYSQL* con, const char* sql, unsigned long size) {
    // The text comes with its size, so it may hold zero bytes. It is copied, as the caller's
    // buffer need not outlive the call.
    if (Recording) Recording->append(QByteArray(sql, qsizetype(size)));
    return __real_mysql_real_query(con, sql, size);
}

int __wrap_mariadb_stmt_execute_direct(MYSQL_STMT* statement, const char* sql, std::size_t size) {
    if (Recording) Recording->append(QByteArray(sql, qsizetype(size)));
    return __real_mariadb_stmt_execute_direct(statement, sql, size);
}

PGresult* __wrap_PQexec(PGconn* con, const char* sql) {
    if (Recording) Recording->append(sql);
    return __real_PQexec(con, sql);
}

PGresult* __wrap_PQexecParams(PGconn* con, const char* sql, int count, const Oid* types, const char* const* values,
                              const int* sizes, const int* formats, int resultFormat) {
    // Only the text is kept, not the values, so Replay can repeat only statements that carry their
    // values in the text.
    if (Recording) Recording->append(sql);
    return __real_PQexecParams(con, sql, count, types, values, sizes, formats, resultFormat);
}
}

QByteArrayList RecordStatements(const std::function<void()>& work) {
    QByteArrayList statements;
    Recording = &statements;
    // Clears the pointer even when the work throws; otherwise it would point to a list that is
    // gone. It sets null, not the former value, so calls must not be nested.
    const auto stop = qScopeGuard([] { Recording = nullptr; });
    work();
    return statements;
}

TBareConnection::TBareConnection(const TSetariConexiune& setari) {
    // Named variables, because the connect calls take bare pointers into these bytes.
    const QByteArray host = setari.HostN.toUtf8(), user = setari.UserN.toUtf8(), password = setari.Password.toUtf8(),
                     database = setari.Database.toUtf8(), port = setari.PortList.toUtf8();
    // One of the two pointers is set and the other stays null; Replay and the destructor choose
    // the library by FMySQL.
    if (setari.ServerType == u"MySQL"_s) {
        FMySQL = mysql_init(nullptr);
        mysql_options(FMySQL, MYSQL_SET_CHARSET_NAME, "utf8mb4");
        NV_CHECK(mysql_real_connect(FMySQL, host, user, password, database, port.toUInt(), nullptr, 0));
    } else {
        // The search path lets recorded statements name their tables without a schema.
        FPostgreSQL = PQsetdbLogin(host, port, "-c search_path=nilvo", nullptr, database, user, password);
        NV_CHECK(PQstatus(FPostgreSQL) == CONNECTION_OK);
    }
}

TBareConnection::~TBareConnection() { FMySQL ? mysql_close(FMySQL) : PQfinish(FPostgreSQL); }

void TBareConnection::Replay(const QByteArrayList& statements) {
    for (const QByteArray& sql : statements) {
        if (FMySQL) {
            NV_CHECK(mysql_real_query(FMySQL, sql, sql.size()) == 0);
            // All rows must be fetched before the connection takes the next statement. A statement
            // without rows gives null here, which mysql_free_result accepts.
            mysql_free_result(mysql_store_result(FMySQL));
        } else {
            // As the programs do: a text with values in it goes by the call that takes one statement only.
            PGresult* result = sql.contains('\'')
                                   ? PQexecParams(FPostgreSQL, sql, 0, nullptr, nullptr, nullptr, nullptr, 0)
                                   : PQexec(FPostgreSQL, sql);
            // Read before PQclear frees the result, and checked after it, so that a failing
            // statement leaves no result behind.
            const ExecStatusType status = PQresultStatus(result);
            PQclear(result);
            NV_CHECK(status == PGRES_COMMAND_OK || status == PGRES_TUPLES_OK);
        }
    }
}
