// One connection to one of four database servers, with its transactions, what the server tells about its tables, and the
// rule for a connection that is lost in the middle of work.
#pragma once

#include "platform/sql/SqlColumn.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlMonitor.h"

#include <QVariant>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

class TSqlParams;
class TSqlReader;
class TSqlSession;
class TSqlText;
struct TDataPacket;
struct TSqlSettings;

enum TRetryMode { rmRaise, rmReconnectExecute };

// Belongs to the thread that connects it. Two connections of one thread are independent.
class TSqlConnection {
public:
    TSqlConnection();
    ~TSqlConnection();
    TSqlConnection(const TSqlConnection&) = delete;
    TSqlConnection& operator=(const TSqlConnection&) = delete;

    // Settings take effect at the next connect.
    QString ProviderName() const; // "SQLite" at start, "MySQL", "PostgreSQL", "SQL Server"
    void SetProviderName(const QString& v);
    TSqlServerKind Kind() const; // of that name
    QString Server() const;
    void SetServer(const QString& v);
    QString Database() const; // SQLite: the file's path; a missing file is created
    void SetDatabase(const QString& v);
    QString UserName() const;
    void SetUserName(const QString& v);
    void SetPassword(const QString& v);
    int Port() const; // 0: the server's default
    void SetPort(int v);
    // "ApplicationName" (PostgreSQL, SQL Server), "Schema" (PostgreSQL's search path), "LockTimeout" in milliseconds,
    // "Encrypt", "TrustServerCertificate" (SQL Server), "SSL", "SSLMode", "SSLCACert", "SSLTrustServerCert" (MySQL,
    // PostgreSQL). Others are ignored with a line in the log.
    void SetSpecificOption(const QString& name, const QString& value);
    void SetReadUncommitted(bool v); // SQL Server, on an open connection at once; others ignore it
    void AssignSettings(const TSqlConnection& other);

    bool Connected() const { return bool(FSession); }
    void SetConnected(bool v); // switching off never raises and rolls an open transaction back
    void Connect();            // ESqlError with the server's text
    void Disconnect() { SetConnected(false); }

    // Runs a statement; answers the number of rows that it changed. The list holds names and values of its parameters in turn.
    int Execute(const QString& sql, const QVariantList& perechi = {});

    // All that "work" does or nothing: in a transaction of its own, or behind a savepoint of the one that is open. MySQL ends
    // a transaction at every CREATE, ALTER or DROP. A transaction that is lost on the way, with its connection or because
    // the server rolled it back, refuses every further statement, and the outermost call raises even when "work" has caught
    // the error. A connection lost at COMMIT raises, although the server may have stored everything before it died;
    // "wasStored" can look that up on the restored connection, and true makes it a success.
    void AllOrNothing(const std::function<void()>& work, const std::function<bool()>& wasStored = {});
    bool InTransaction() const; // true also in a lost one, until its AllOrNothing has ended

    // What exists. Names come without schema; a table may be given with its prefix ("nvtalvik.Posturi").
    QStringList GetTableNames(const QString& schemaSauBazaDeDate = {}); // user tables
    QStringList GetDatabaseNames();
    std::vector<std::pair<QString, QString>> GetSchemas(); // database, schema
    QStringList GetIndexNames(const QString& tabel);
    QStringList GetProcedureNames(const QString& schema = {});
    std::vector<TSqlColumn> GetColumns(const QString& tabel); // as declared; empty for an unknown table

    std::function<void()> BeforeConnect, AfterConnect;     // BeforeConnect: port knocking
    std::function<void(const QString& sql)> BeforeExecute; // sees every statement; what it raises stops that statement
    // A statement found the connection gone. The handler may wait or ask the user; without one the error is raised.
    // rmReconnectExecute connects, asking again while that fails, and repeats the statement; one that ends every new
    // connection too is given up. What ran in a transaction is never repeated, since its first half is lost: the connection
    // is restored and the error raised.
    std::function<TRetryMode(const ESqlError&)> OnConnectionLost;

    // --- For the other classes of this folder. ---

    // Runs the statement once for each value set of its parameters, all or none; rows go to the reader.
    qint64 Run(const TSqlText& sql, const TSqlParams& params, TSqlReader* reader = nullptr);
    TDataPacket Select(const QString& sql, const QVariantList& perechi = {});
    qint64 LastInsertId();
    // "work" is repeated as one statement when the connection was lost.
    void Retrying(const std::function<void()>& work);
    // GetColumns without a copy.
    const std::vector<TSqlColumn>& Columns(const QString& tabel) { return Table(tabel).Columns; }
    // Columns of each unique key, the primary key first.
    const std::vector<QStringList>& GetKeys(const QString& tabel);

private:
    struct TTable {
        std::vector<TSqlColumn> Columns;
        std::vector<QStringList> Keys;
    };
    TDataPacket Ask(int question, const QString& schema = {}, const QString& name = {}); // the catalogue
    QStringList Names(int question, const QString& schema, const QString& name = {});
    const TTable& Table(const QString& name);
    TSqlSession& Session();
    template <class T>
    void OnServer(const T& statement, const TSqlText* sql = nullptr);
    bool HasTransaction() const;
    void Rollback();
    void BehindSavepoint(const std::function<void()>& work);
    void Lost(const ESqlError& error);
    void RunSets(const TSqlText& sql, const TSqlParams& params, TSqlReader* reader, qint64& changed);

    std::unique_ptr<TSqlSettings> FSettings;
    std::unique_ptr<TSqlSession> FSession;
    std::map<QString, TTable> FTables; // by name in lower case; until a statement changes tables
    Qt::HANDLE FThread = nullptr;      // the one that connected
    bool FLost = false;                // closed by a loss, not by Disconnect
    bool FRetrying = false;            // inside Retrying: the outermost call repeats
    int FSavepoints = 0;
    int FTransactions = 0;                     // AllOrNothing calls that have begun one; more than one only on MySQL
    std::optional<ESqlError> FTransactionLost; // why the open one cannot succeed any more
};
