// The values of one field in all rows: a typed array without memory of its own per number; equal texts are kept once.
// Cells never written are Null and take no place behind the last written one, so an unused column costs nothing.
#pragma once

#include "platform/data/Cell.h"

#include <QSharedData>
#include <memory>
#include <vector>

using TRow = quint32; // a row's place in all columns; it stays as long as the row lives
inline constexpr TRow NoRow = ~TRow(0);

class TColumn : public QSharedData {
public:
    explicit TColumn(TFieldType type);
    TColumn(const TColumn& other);
    ~TColumn();

    TFieldType Type() const { return FType; }
    TCellKind Kind() const { return FKind; }

    // Reading. Only the method of the column's kind gives its value; Null is 0 or empty.
    bool IsNull(TRow row) const {
        return FKind == ckText || FKind == ckBytes
                   ? Id(row) == 0
                   : row / 64 >= FWritten.size() || !(FWritten[row / 64] >> (row % 64) & 1);
    }
    qint64 Whole(TRow row) const { return row < FWhole.size() ? FWhole[row] : row < FLarge.size() ? FLarge[row] : 0; }
    double Real(TRow row) const { return row < FReal.size() ? FReal[row] : 0; }
    const QString& Text(TRow row) const;
    const QByteArray& Bytes(TRow row) const;
    TCell Cell(TRow row) const;

    // Writing. REQUIRES the method of the column's kind and a value in the range of its type.
    void SetNull(TRow row);
    void SetWhole(TRow row, qint64 value);
    void SetReal(TRow row, double value);
    void SetText(TRow row, const QString& value);
    void SetBytes(TRow row, const QByteArray& value);
    void SetCell(TRow row, const TCell& value);

    int Compare(TRow a, TRow b, bool ignoreCase = false) const; // as CompareCells
    int CompareWith(TRow row, const TCell& value, bool ignoreCase = false) const;

    void Clear();                 // every cell Null
    qsizetype MemorySize() const; // bytes, roughly

private:
    struct TPool; // the texts or byte strings, each once
    quint32 Id(TRow row) const { return row < FIds.size() ? FIds[row] : 0; }

    TFieldType FType;
    TCellKind FKind;
    std::vector<quint64> FWritten; // numbers: one bit per row, set when not Null
    std::vector<qint32> FWhole;    // types up to 32 bits
    std::vector<qint64> FLarge;
    std::vector<double> FReal;
    std::vector<quint32> FIds; // texts and bytes: place in the pool, 0 = Null
    std::unique_ptr<TPool> FPool;
};
