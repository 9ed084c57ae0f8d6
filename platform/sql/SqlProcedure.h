// Calls a stored procedure of the server.
#pragma once

#include "platform/sql/SqlColumn.h"
#include "platform/sql/SqlParams.h"

class TSqlConnection;

// A parameter of a procedure as the server declares it.
struct TSqlProcedureParam {
    QString Name; // without SQL Server's "@"
    bool In, Out;
    QString TypeText;
};
// The statements of one call: the last one gives the outputs as a row, if there are any. On PostgreSQL a function is
// selected from, and "function" tells it.
QStringList ProcedureCallSql(TSqlServerKind server, const QString& name, const std::vector<TSqlProcedureParam>& params,
                             bool function = false);

// Does not own the connection.
class TSqlProcedure {
public:
    explicit TSqlProcedure(TSqlConnection* connection = nullptr) : FConnection(connection) {}

    TSqlConnection* Connection() const { return FConnection; }
    void SetConnection(TSqlConnection* c);
    QString StoredProcName() const { return FName; }
    void SetStoredProcName(const QString& name);
    bool Prepared() const { return FPrepared; }
    void Prepare(); // reads the parameters from the server's catalogue; EDatabaseError for an unknown procedure
    TSqlParams& Params() { return FParams; }
    void ExecProc(); // takes the inputs from Params and puts the outputs there

private:
    TSqlConnection* FConnection;
    QString FName;
    TSqlParams FParams;
    std::vector<TSqlProcedureParam> FDeclared;
    bool FPrepared = false;
    bool FFunction = false;
};
