// Turns what a server answers into the typed columns of a dataset, without a variant in between where the server's text
// form is at hand.
#pragma once

#include "platform/data/DataPacket.h"
#include "platform/sql/SqlColumn.h"

struct TSqlResultColumn {
    TSqlColumn Column;     // Name is the result's; DataType ftUnknown: the first value decides
    bool Declared = false; // else an expression: its size is that of the longest value
    QString Table, Origin; // the table's column behind it, when there is one
};

// The columns of a result, made ready for reading. Results with the same columns can share one.
struct TSqlResultShape {
    TSqlResultShape(TSqlServerKind server, std::vector<TSqlResultColumn> columns);

    std::vector<TSqlResultColumn> Columns; // no two of one name
    std::vector<bool> Padded;              // blanks at the end of this column's values are the server's
};

class TSqlReader {
public:
    // "types": fields to be read as another type than their column's.
    explicit TSqlReader(std::vector<TFieldDef> types = {}) : FTypes(std::move(types)) {}

    // Called once for every attempt: forgets what was read before.
    void Begin(std::shared_ptr<const TSqlResultShape> shape);
    void Begin(TSqlServerKind server, std::vector<TSqlResultColumn> columns) {
        Begin(std::make_shared<TSqlResultShape>(server, std::move(columns)));
    }
    TRow Append() { return FPacket.Rows.Append(); }
    // The server's text form: numbers with ".", dates "yyyy-mm-dd hh:nn:ss", texts in UTF-8, the bytes of a blob.
    void ReadText(int column, TRow row, const char* value, qsizetype size);
    void ReadWhole(int column, TRow row, qint64 value);
    void ReadReal(int column, TRow row, double value);
    void ReadVariant(int column, TRow row, const QVariant& value);
    // A value did not fit the type that its column declares or began with, as happens on SQLite. The statement must run
    // again: the next Begin takes a larger type.
    bool MustRepeat() const { return FMustRepeat; }
    TDataPacket Finish();

    const std::shared_ptr<const TSqlResultShape>& Shape() const { return FShape; }

private:
    struct TTarget {
        TColumn* Column;
        TFieldDef Def;
        TFieldType From; // the type of the values that come
        bool Plain;      // they are stored as they are
        bool Padded;     // blanks at the end are the server's
        bool Declared;
        qsizetype Longest = 0;
        bool Told = false;
        QByteArray Last; // equal values often follow one another
        QString LastText;
    };
    void StoreText(TTarget& to, TRow row, const QString& value);
    void StoreOther(TTarget& to, TRow row, const QString& value);
    void StoreWhole(TTarget& to, TRow row, qint64 value);
    void StoreReal(TTarget& to, TRow row, double value);
    void Convert(TTarget& to, TRow row, const TCell& value, TFieldType from);
    void Grow(const TTarget& to, TFieldType type);

    std::vector<TFieldDef> FTypes;
    std::shared_ptr<const TSqlResultShape> FShape;
    std::vector<TTarget> FTargets;
    std::vector<TFieldType> FGrown; // ftUnknown: as declared
    TDataPacket FPacket;
    bool FMustRepeat = false;
};
