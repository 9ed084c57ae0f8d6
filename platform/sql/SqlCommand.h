// Runs a statement that gives no rows, with one set of values or with thousands.
#pragma once

#include "platform/sql/SqlStatement.h"

// Does not own the connection.
class TSqlCommand {
public:
    explicit TSqlCommand(TSqlConnection* connection = nullptr) : FConnection(connection) {}

    TSqlConnection* Connection() const { return FConnection; }
    void SetConnection(TSqlConnection* c) { FConnection = c; }

    TStringList& SQL() { return FStatement.Lines(); }
    QString SQLText() const { return FStatement.Text(); }
    void SetSQLText(const QString& text) { FStatement.SetText(text); }
    TSqlParams& Params() {
        return FStatement.Params(FConnection);
    }               // as soon as the text is set; they keep their values
    void Prepare(); // checks that there is something to run
    bool Prepared() const { return FPrepared && !FStatement.Changed(); }

    // Answers the number of rows changed. Many value sets count as one statement: all or none; 0 sets run nothing.
    int Execute();
    int RowsAffected() const { return FRowsAffected; }

private:
    TSqlConnection* FConnection;
    TSqlStatement FStatement;
    bool FPrepared = false;
    int FRowsAffected = 0;
};
