// The rows of one database table, all or those that pass a condition of the server.
#pragma once

#include "platform/sql/SqlDataSet.h"

// Changing name or condition closes the dataset.
class TSqlTable : public TSqlDataSet {
public:
    explicit TSqlTable(TSqlConnection* connection = nullptr) { SetConnection(connection); }

    QString TableName() const { return FTableName; }
    void SetTableName(const QString& name);
    QString FilterSQL() const { return FFilterSQL; } // what stands after WHERE; its parameters are in Params
    void SetFilterSQL(const QString& where);

protected:
    QString Table() const override { return FTableName; }

private:
    void Compose();

    QString FTableName, FFilterSQL;
};
