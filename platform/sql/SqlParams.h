// The values that travel with a statement, typed and by name.
#pragma once

#include "platform/base/ScriptVisible.h"
#include "platform/data/Cell.h"

#include <QVariant>
#include <deque>
#include <vector>

// One parameter with one value, or with many for an array statement. Writing converts to the parameter's type by the rules
// of fields (Cell.h): EConvertError when that cannot be.
class TSqlParam : public ScriptVisible {
public:
    explicit TSqlParam(const QString& name = {}, TFieldType type = ftUnknown)
        : FName(name), FDataType(type), FTypeGiven(type != ftUnknown) {}

    const QString& Name() const { return FName; }
    TFieldType DataType() const { return FDataType; } // until it is set, that of the value
    void SetDataType(TFieldType t);

    QVariant Value() const { return ValueAt(0); }
    void SetValue(const QVariant& v);
    bool IsNull() const { return ::IsNull(Cell(0)); }
    QString AsString() const { return CellInText(Cell(0), FDataType); }

    // Each sets the type too.
    void SetAsString(const QString& v) { Set(v, ftString); }
    void SetAsWideString(const QString& v) { Set(v, ftWideString); }
    void SetAsMemo(const QString& v) { Set(v, ftWideMemo); }
    void SetAsInteger(int v) { Set(qint64(v), ftInteger); }
    void SetAsLargeInt(qint64 v) { Set(v, ftLargeint); }
    void SetAsFloat(double v) { Set(v, ftFloat); }
    void SetAsBoolean(bool v) { Set(qint64(v), ftBoolean); }
    void SetAsDate(TDateTime v) { Set(v.Date().ToDouble(), ftDate); }
    void SetAsDateTime(TDateTime v) { Set(v.ToDouble(), ftDateTime); }
    void SetAsBlob(const QByteArray& v) { Set(v, ftBlob); }
    void Clear(); // Null, the type stays

    // Array statements. A parameter with one value gives it to every row.
    int ValueCount() const { return int(FCells.size()); }
    void SetValueCount(int n) { FCells.resize(std::size_t(std::max(n, 0))); }
    void SetValueAt(int i, const QVariant& v); // EArgumentOutOfRangeException
    QVariant ValueAt(int i) const { return CellInVariant(Cell(i), FDataType); }

    // For the connections.
    const TCell& Cell(int i) const;
    void Set(TCell cell, TFieldType type);

private:
    QString FName;
    TFieldType FDataType;
    bool FTypeGiven;
    std::vector<TCell> FCells = std::vector<TCell>(1);
};

// A value: it can be built apart and assigned. Names are found without regard to case.
class TSqlParams {
public:
    int Count() const { return int(FParams.size()); }
    TSqlParam& operator[](int i);
    const TSqlParam& operator[](int i) const;
    const TSqlParam* FindParam(const QString& name) const; // null when absent
    TSqlParam* FindParam(const QString& name);
    TSqlParam& ParamByName(const QString& name); // EDatabaseError when absent
    TSqlParam& Add(const QString& name, TFieldType type = ftUnknown);
    void Clear() { FParams.clear(); }

    void AssignValues(const TSqlParams& from); // types and values, by name; others stay
    // Name, value, name, value ...; an odd last element and unknown names are ignored.
    void AssignPairs(const QVariantList& perechi);
    void SetValueCount(int n); // of all

    // The parameters of another text: those of the same name keep type and value.
    void TakeNames(const QStringList& names);

private:
    std::deque<TSqlParam> FParams; // callers keep references while they add
};
