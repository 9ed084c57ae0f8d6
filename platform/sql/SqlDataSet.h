// Rows of a database as a full dataset: read completely, edited in memory, written back by key.
#pragma once

#include "platform/data/DataSet.h"
#include "platform/sql/SqlStatement.h"

#include <QHash>
#include <optional>

struct TSqlResultShape;

// What query and table share. Does not own the connection. Field types and sizes are those that the database declares.
class TSqlDataSet : public TDataSet {
public:
    TSqlConnection* Connection() const { return FConnection; }
    void SetConnection(TSqlConnection* c);
    TSqlParams& Params();
    void Prepare(); // checks that there is something to open
    bool Prepared() const { return FPrepared && !FStatement.Changed(); }
    // Reads this column as that type from the next opening on; ftUnknown: as declared.
    void SetFieldType(const QString& field, TFieldType t, int size = 0);
    void Refresh() override; // runs the statement again; returns to the same row, else to the same record number

    // Where edits go. Unless given: the only table after FROM, its primary key, else a unique index whose columns are all
    // there. A key that holds Null tells no row from others and gives way to the next one; without any, all columns but blobs
    // count. A write that does not meet exactly one row raises and changes nothing. Without table the dataset is read-only,
    // unless local updates are on or a statement is set. Fields that are no columns of the table start read-only;
    // SetReadOnly(false) opens them for edits that stay in memory.
    QString KeyFields() const { return FKeyFields; } // "A;B"
    void SetKeyFields(const QString& fields) { FKeyFields = fields; }
    QString UpdatingTable() const { return FUpdatingTable; }
    void SetUpdatingTable(const QString& tabel);
    void SetKeySequence(const QString& name) { FKeySequence = name; } // PostgreSQL, for a key column that names none
    void SetDefaultValues(bool v) { FDefaultValues = v; }             // a new row starts with the columns' defaults
    // Statements that take the place of the generated ones. Parameters named like fields get the new values, with "OLD_" in
    // front the former ones. An empty text writes nothing, and the post succeeds; nullopt brings the generated one back.
    void SetSQLUpdate(std::optional<QString> sql) { FSQLUpdate = std::move(sql); }
    void SetSQLInsert(std::optional<QString> sql) { FSQLInsert = std::move(sql); }
    void SetSQLDelete(std::optional<QString> sql) { FSQLDelete = std::move(sql); }

    // Local updates: edits change only the rows in memory, now and later; not for use together with cached ones.
    bool LocalUpdates() const { return FLocalUpdates; }
    void SetLocalUpdates(bool v);
    // Cached updates: edits wait for ApplyUpdates, which writes them in the order of their first change, all or none. An
    // error leaves them pending. CancelUpdates, closing, and switching the mode off drop them and bring the rows back.
    bool CachedUpdates() const { return FCachedUpdates; }
    void SetCachedUpdates(bool v);
    void ApplyUpdates();
    void CancelUpdates();
    bool UpdatesPending() const { return LoggedCount() > 0; }
    TUpdateStatus UpdateStatus() const { return RowStatus(); } // of the current row

protected:
    TSqlDataSet() = default;

    void FetchRows() override;
    bool SourceChanged() const override { return !(FStatement.Lines() == FOpened); }
    void InitNewRow() override;
    void WriteChange(TRowChange& change) override;
    virtual QString Table() const { return {}; } // whose rows these are, when the class knows it

    TSqlStatement FStatement;

private:
    struct TNumber { // that the server gave a new row
        int Field = -1;
        qint64 Value = 0;
    };
    TDataPacket Read();
    void JudgeFields();
    QString TargetTable();
    int FieldOf(const QString& column) const;
    // The fields that tell a row from all others; none: all columns. "row": that one, whose key may hold Null.
    QStringList KeyNames(const TRowChange* row, bool& unique);
    TNumber Write(const TRowChange& change);
    void WriteGiven(const TRowChange& change, const QString& sql);
    TNumber WriteNewRow(const TRowChange& change, const QString& table);
    void WriteByKey(const TRowChange& change, const QString& table);

    TSqlConnection* FConnection = nullptr;
    TStringList FOpened; // the text whose rows are here
    QString FKeyFields, FUpdatingTable, FKeySequence;
    std::optional<QString> FSQLUpdate, FSQLInsert, FSQLDelete;
    std::vector<TFieldDef> FFieldTypes;
    std::vector<QString> FOrigins;      // by field: its column in the updating table, or empty
    QHash<QString, TFieldType> FJudged; // fields that were made read-only or writable for this statement
    QString FJudgedFor;
    std::shared_ptr<const TSqlResultShape> FShape; // of the last result; with FOriginsFor, what FOrigins was found for
    QString FOriginsFor;
    bool FShapeJudged = false;
    bool FPrepared = false;
    bool FDefaultValues = false;
    bool FLocalUpdates = false;
    bool FCachedUpdates = false;
};
