// One open connection to a server: what differs between the servers stands in one class for each, and TSqlConnection alone
// uses them. SQLite, MariaDB and PostgreSQL are spoken to through their own client libraries: Qt's drivers take several
// microseconds for each date, and lists of production have twenty dates a row. SQL Server goes through Qt SQL.
#pragma once

#include "platform/sql/SqlColumn.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlParams.h"

#include <QHash>
#include <functional>
#include <map>
#include <memory>

class TSqlReader;
class TSqlText;
struct TSqlResultColumn;
struct TSqlResultShape;

struct TSqlSettings {
    QString ProviderName = u"SQLite"_s;
    QString Server, Database, UserName, Password;
    int Port = 0; // 0: the server's default
    bool ReadUncommitted = false;
    std::map<QString, QString> Options; // by name in lower case

    QString Option(const char* name) const;
    bool IsOn(const char* name) const; // "True"
};

// What stands at the parameters of a statement while it runs.
struct TSqlValues {
    std::vector<const TSqlParam*> Params; // by place in TSqlText::Params; null reads as Null
    int First = 0;                        // of the value sets
    int Rows = 1;

    const TCell& Cell(int param, int row) const;
    TFieldType Type(int param) const {
        return Params[std::size_t(param)] ? Params[std::size_t(param)]->DataType() : ftUnknown;
    }
};

class TSqlSession {
public:
    static std::unique_ptr<TSqlSession> Open(const TSqlSettings& settings); // ESqlError
    virtual ~TSqlSession() = default;

    // Answers the number of rows that the statement changed; those that it gives go to the reader, if any.
    virtual qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) = 0;
    virtual qint64 LastInsertId() { return 0; } // where no statement can ask for it

    virtual bool InTransaction() const = 0; // as the server sees it: some statements and errors end one
    virtual void Begin();
    virtual void Commit();
    virtual void Rollback();
    void RunText(const QString& sql);

    TSqlServerKind Kind() const { return FKind; }

protected:
    explicit TSqlSession(TSqlServerKind kind) : FKind(kind) {}

    static constexpr int AbsenceSeconds = 15, ProbeSeconds = 5;
    // From now on the socket's connection ends when the server's computer has not answered for AbsenceSeconds, and the
    // statement that waits for it fails. A computer answers also while its server works on a long statement.
    static void WatchNetwork(int socket);

    // The shape of a result whose columns the server describes by these bytes. Working out a hundred columns takes longer
    // than reading their one row, so "columns" is called only for a description not met lately.
    std::shared_ptr<const TSqlResultShape> Shape(const QByteArray& description,
                                                 const std::function<std::vector<TSqlResultColumn>()>& columns);

private:
    const TSqlServerKind FKind;
    QHash<QByteArray, std::shared_ptr<const TSqlResultShape>> FShapes;
};

// The code of a statement that is longer than the server takes. Only MySQL has such a limit; nothing was sent.
inline const QString StatementTooLong = u"1153"_s;

TSqlErrorKind SqlErrorKind(TSqlServerKind server, const QString& code, const QString& message);

// How all servers take and give a moment: "yyyy-mm-dd hh:nn:ss", ".zzz" only when it is not 0; a day or a time alone by type.
QString DateForSql(double days, TFieldType type);
// The value as text, for servers that find its type themselves.
QString CellForSql(const TCell& cell, TFieldType type);

std::unique_ptr<TSqlSession> OpenSQLite(const TSqlSettings& settings);
std::unique_ptr<TSqlSession> OpenMySQL(const TSqlSettings& settings);
std::unique_ptr<TSqlSession> OpenPostgreSQL(const TSqlSettings& settings);
std::unique_ptr<TSqlSession> OpenSQLServer(const TSqlSettings& settings);
QString SQLServerConnectionText(const TSqlSettings& settings); // holds the password
// What stands for a value in a statement to SQL Server.
QString SQLServerPlaceholder(const TCell& cell, TFieldType type);
