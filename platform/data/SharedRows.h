// The live table below the datasets: rows on which several cursors may stand, the orders in which they are walked and
// searched, and the log of changes. Every change goes through here and leaves all orders up to date.
#pragma once

#include "platform/data/RowChange.h"
#include "platform/data/RowOrder.h"

#include <unordered_map>

class IRowCursor;

// The values that an edit wrote, by column.
class TRowEdit {
public:
    explicit TRowEdit(int columns) : FCount(std::size_t(columns)) {}

    bool Has(int column) const { return !FColumns.empty() && FWritten[std::size_t(column)]; }
    const TCell& Cell(int column) const { return FCells[std::size_t(column)]; }
    void Set(int column, TCell value) {
        if (FCells.empty()) { // most tables are only read
            FCells.resize(FCount);
            FWritten.resize(FCount);
        }
        if (!FWritten[std::size_t(column)]) {
            FWritten[std::size_t(column)] = true;
            FColumns.push_back(column);
        }
        FCells[std::size_t(column)] = std::move(value);
    }
    const std::vector<int>& Columns() const { return FColumns; } // those written
    void Clear() {
        for (int column : FColumns) FWritten[std::size_t(column)] = false;
        FColumns.clear();
    }

private:
    std::size_t FCount;
    std::vector<TCell> FCells;
    std::vector<char> FWritten;
    std::vector<int> FColumns;
};

class TSharedRows {
public:
    explicit TSharedRows(TRows rows);
    TSharedRows(const TSharedRows&) = delete;
    TSharedRows& operator=(const TSharedRows&) = delete;

    const TRows& Rows() const { return FRows; }
    TRows Copy() const; // shares the columns; without deleted rows that only the log still holds
    TBookmark Bookmark(TRow row) const { return {row, FRows.Serial(row)}; }
    bool Contains(TBookmark b) const { return FRows.Contains(b.Row()) && FRows.Serial(b.Row()) == b.Serial(); }

    void Attach(IRowCursor* cursor) { FCursors.push_back(cursor); }
    void Detach(IRowCursor* cursor);

    // Changes. Values stand by column and are of the columns' kinds; columns behind the last one (calculated fields) are
    // passed over. Afterwards the cursor that made the change tells the others, once it is in order itself.
    TRow Append(const TRowEdit& values);
    TRow InsertBefore(TRow next, const TRowEdit& values); // in the order in which rows came in
    void Change(TRow row, const TRowEdit& values, bool logged = true);
    void Delete(TRow row);
    void Clear();                                    // the log too
    void NumberNewRow(int column, TRowEdit& values); // the next number of an ftAutoInc column, unless one is given
    void TellChanged(TRow row, IRowCursor* by);
    void TellReplaced(IRowCursor* by); // after Clear and Revert

    // Orders of all rows are made when first used and remembered. One that nobody holds goes once it has cost more upkeep
    // than making it anew.
    std::shared_ptr<const TRowOrder> Order(const TOrderFields& fields);
    // The order that serves best for searching these columns: its first "Leading" fields are among them. One for all of
    // them is made once searches repeat; until then there may be none.
    struct TSearchOrder {
        std::shared_ptr<const TRowOrder> Order;
        int Leading = 0;
    };
    TSearchOrder OrderForSearch(const std::vector<int>& columns, bool ignoreCase = false);
    // The rows of a view as an order of its own; kept up to date by "accepts", which must not raise, while somebody else
    // holds it.
    std::shared_ptr<const TRowOrder> View(const TOrderFields& fields, std::function<bool(TRow)> accepts,
                                          std::vector<TRow> rows, bool sorted);

    // Whether another row has the values that "row" would have in these fields after the edit. NoRow: a new row.
    bool KeyRepeats(const TOrderFields& fields, TRow row, const TRowEdit& values);
    bool HasRepeatedKeys(const TOrderFields& fields);

    // The log: the first state of every row changed, deleted or added since the last merge.
    bool Logs() const { return FLogs; }
    void SetLogs(bool v); // switching off merges
    int LoggedCount() const { return FLoggedCount; }
    TUpdateStatus Status(TRow row) const { return row < FLog.size() ? TUpdateStatus(FLog[row] & 3) : usUnmodified; }
    std::vector<TRow> LoggedRows() const;      // in the order of their first change
    TCell OldCell(TRow row, int column) const; // as before the first change
    void Merge();
    void Revert();

private:
    struct TKept {
        std::shared_ptr<TRowOrder> Order;
        int Upkeep = 0; // changes since it was last asked for
    };
    struct TWish {
        std::vector<int> Columns;
        bool IgnoreCase;
        int Searches;
    };

    TRow Added(TRow row, const TRowEdit& values);
    void Write(TRow row, const TRowEdit& values);
    void Note(TRow row, TUpdateStatus status);
    void DropIdleOrders();
    void RebuildOrders();

    TRows FRows;
    std::vector<TKept> FOrders; // the first one: in the order in which rows came in
    std::vector<TWish> FWishes;
    std::vector<IRowCursor*> FCursors;

    bool FLogs = false;
    int FLoggedCount = 0;
    quint64 FLastNote = 0;
    std::vector<quint64> FLog; // by row: number of its first change, and its status in the lowest two bits
    std::unordered_map<TRow, std::vector<std::pair<int, TCell>>> FOldCells; // of rows that were changed
};
