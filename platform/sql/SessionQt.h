// A session over one of Qt's database drivers.
#pragma once

#include "platform/sql/SqlSession.h"

#include <QSqlDatabase>

class QSqlError;
class QSqlQuery;
struct TSqlResultColumn;

class TQtSession : public TSqlSession {
public:
    ~TQtSession() override;

    qint64 Run(const TSqlText& sql, const TSqlValues& values, TSqlReader* reader) override;
    qint64 LastInsertId() override { return FLastInsertId; }
    void Begin() override;
    void Commit() override;
    void Rollback() override;

protected:
    TQtSession(TSqlServerKind kind, const char* driver);
    QSqlDatabase& Database() { return FDatabase; }
    void Open();
    [[noreturn]] void Fail(const QSqlError& error) const;

    // The text that the driver gets, "?" at each parameter.
    virtual QString Placeholder(TFieldType type) const;
    virtual QVariant ValueFor(const TCell& cell, TFieldType type) const = 0;
    // Types and origins of a result's columns; "query" stands on the first row, if there is one.
    virtual std::vector<TSqlResultColumn> ColumnsOf(const TSqlText& sql, const QSqlQuery& query) = 0;

private:
    QString FName;
    QSqlDatabase FDatabase;
    qint64 FLastInsertId = 0;
};
