// The rows of a SELECT as a dataset, or any other statement run at once.
#pragma once

#include "platform/sql/SqlDataSet.h"

// Changing the text closes the dataset; parameters of the same name keep type and value.
class TSqlQuery : public TSqlDataSet {
public:
    explicit TSqlQuery(TSqlConnection* connection = nullptr) { SetConnection(connection); }

    TStringList& SQL() { return FStatement.Lines(); } // seen at the next Open, Execute or Params
    QString SQLText() const { return FStatement.Text(); }
    void SetSQLText(const QString& text);

    using TSqlDataSet::Open;
    // Opens on this text. The list holds names and values of its parameters in turn.
    void Open(const QString& sql, const QVariantList& perechi = {});

    int Execute(); // without a result; answers the number of rows changed
    int RowsAffected() const { return FRowsAffected; }

private:
    int FRowsAffected = 0;
};
