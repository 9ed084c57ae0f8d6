// The rows of a table as a value: typed columns, which rows are there and the order in which they came in. A copy shares
// the columns until one side writes into them; copies may live in different threads.
#pragma once

#include "platform/data/Column.h"

#include <QSharedDataPointer>
#include <vector>

class TRows {
public:
    TRows() = default;
    explicit TRows(const TFieldDefs& fields); // an empty column for each stored field
    // The same rows with the columns of another structure: for each of its stored fields the place of the column that it takes
    // over, which must have its type, or -1 for an empty one.
    TRows WithColumns(const TFieldDefs& fields, const std::vector<int>& from) const;

    int ColumnCount() const { return int(FColumns.size()); }
    const TColumn& Column(int i) const { return *FColumns[std::size_t(i)]; }
    // For writing. A reference stays good until the rows are copied: a loader takes those of all columns once.
    TColumn& Writable(int i) { return *FColumns[std::size_t(i)]; }

    int Count() const { return FCount; }
    bool Contains(TRow row) const { return row < FSize && (FPlaces.empty() || FPlaces[row] > 0); }

    // A new row of Nulls behind all others; its cells are written through the columns.
    TRow Append();
    TRow InsertBetween(TRow previous, TRow next); // two neighbours in order; NoRow before the first
    void Delete(TRow row);                        // its cells become Null, its place is used again later
    void Clear();
    void Hide(TRow row); // takes it out and keeps its cells; then either Show or Delete
    void Show(TRow row);
    TRows Compacted() const { return Copied(InOrder()); } // without free places; hidden ones are left out
    TRows Copied(const std::vector<TRow>& rows) const;    // these rows alone, in this order

    // Rows compare by these numbers in the order in which they came in.
    qint64 Place(TRow row) const { return FPlaces.empty() ? PlaceOfUntouched(row) : FPlaces[row]; }
    bool MostlyHoles() const { return FSize > 2 * TRow(FCount) + 64; }
    std::vector<TRow> InOrder() const; // all rows in that order

    // Tells a row from another one that had the same place before it.
    quint32 Serial(TRow row) const { return FSerials.empty() ? FFirstSerial : FSerials[row]; }

    qint64 NextAutoInc = 1; // what the next new row gets in an ftAutoInc field

    qsizetype MemorySize() const; // bytes, roughly; shared columns count fully

private:
    static constexpr int Gap = 30; // bits of room between neighbours for rows inserted later
    static qint64 PlaceOfUntouched(TRow row) { return (qint64(row) + 1) << Gap; }
    void TouchPlaces();

    std::vector<QSharedDataPointer<TColumn>> FColumns;
    TRow FSize = 0; // places in use, deleted rows included
    int FCount = 0;
    std::vector<qint64>
        FPlaces; // empty while no row was deleted or inserted between others; 0 = no row, below 0 hidden
    std::vector<quint32> FSerials; // empty while no place was used twice
    quint32 FFirstSerial = 0;
    qint64 FLastPlace = 0; // number of the row that came last
    std::vector<TRow> FFree;
};
