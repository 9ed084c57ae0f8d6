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
    TColumn& operator=(const TColumn&) = delete;

    TFieldType Type() const { return FType; }
    TCellKind Kind() const { return FKind; }

    // Reading. Only the method of the column's kind gives its value; Null is 0 or empty.
    bool IsNull(TRow row) const {
        if (FKind == ckText || FKind == ckBytes) return Number<quint32>(row) == 0;
        return row >= FSize || !(FWritten[row / 64] >> (row % 64) & 1);
    }
    qint64 Whole(TRow row) const { return FLarge ? Number<qint64>(row) : Number<qint32>(row); }
    double Real(TRow row) const { return Number<double>(row); }
    const QString& Text(TRow row) const { return FTexts[Number<quint32>(row)]; }
    const QByteArray& Bytes(TRow row) const;
    TCell Cell(TRow row) const;

    // Writing. REQUIRES the method of the column's kind and a value that its type can hold.
    void SetNull(TRow row);
    void SetWhole(TRow row, qint64 value);
    void SetReal(TRow row, double value);
    void SetText(TRow row, const QString& value);
    void SetText(TRow row, QStringView value) { SetText(row, value, nullptr); } // a text met before costs no memory
    void SetBytes(TRow row, const QByteArray& value);
    void SetCell(TRow row, const TCell& value);
    static constexpr qsizetype ShortText = 100;                                     // characters
    void RepeatText(TRow row, TRow from) { SetNumber(row, Number<quint32>(from)); } // REQUIRES one up to ShortText
    void Expect(TRow rows) { FExpected = rows; } // memory for so many is taken at once when the first cell is written

    int Compare(TRow a, TRow b, bool ignoreCase = false) const; // as CompareCells
    int CompareWith(TRow row, const TCell& value, bool ignoreCase = false) const;

    qsizetype MemorySize() const; // bytes, roughly

private:
    struct TPool; // texts or byte strings
    void SetText(TRow row, QStringView value, const QString* shared);

    // Numbers as they are; texts and bytes as their number in the pool, 0 for Null.
    template <class T>
    T Number(TRow row) const {
        return row < FSize ? static_cast<const T*>(FCells)[row] : T();
    }
    template <class T>
    void SetNumber(TRow row, T value) {
        if (row >= FSize) Grow(row);
        static_cast<T*>(FCells)[row] = value;
    }
    void SetWritten(TRow row) { FWritten[row / 64] |= quint64(1) << (row % 64); }
    void Grow(TRow row);
    void Release(TRow row);
    void Compact();

    TFieldType FType;
    TCellKind FKind;
    bool FLarge;    // whole numbers of more than 32 bits
    quint8 FWidth;  // bytes of a cell
    TRow FSize = 0; // cells in use; those behind are Null
    TRow FCapacity = 0;
    TRow FExpected = 0;
    void* FCells = nullptr;
    std::vector<quint64> FWritten; // numbers: one bit per row, set when not Null
    const QString* FTexts;         // those of the pool
    std::unique_ptr<TPool> FPool;
};
