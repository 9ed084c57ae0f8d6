// Carries out changes of the rows: columns, orders, log, and word to the other cursors.
#include "platform/data/SharedRows.h"

#include "platform/data/RowCursor.h"

#include <algorithm>

namespace {
constexpr int SearchesBeforeOrder = 3; // sorting costs about as much as some searches through all rows
constexpr int SmallTable = 32;         // not worth an order for searching
} // namespace

// The order refers to the member FRows, so it is built after the rows have moved there. It stays
// in front of FOrders for good: InsertBefore looks there for neighbours, and DropIdleOrders spares
// it.
TSharedRows::TSharedRows(TRows rows) : FRows(std::move(rows)) {
    FOrders.push_back({std::make_shared<TRowOrder>(FRows, TOrderFields())});
    FOrders.front().Order->Build(FRows.InOrder(), true);
}

TRows TSharedRows::Copy() const {
    // Rows that only the log holds, and a table of holes, would be carried along for ever.
    const bool hidden = std::any_of(FLog.begin(), FLog.end(), [](quint64 note) { return (note & 3) == usDeleted; });
    // With 100 rows, a table counts as full of holes from 265 places on. Compacting gives rows new
    // numbers and a new serial, so bookmarks of this table do not fit such a copy; a plain copy
    // keeps both.
    return hidden || FRows.MostlyHoles() ? FRows.Compacted() : FRows;
}

void TSharedRows::Detach(IRowCursor* cursor) { std::erase(FCursors, cursor); }

// ---- Changes ---------------------------------------------------------------------------------------------------------

void TSharedRows::Write(TRow row, const TRowEdit& values) {
    const int columns = FRows.ColumnCount();
    for (int column : values.Columns()) {
        if (column < columns) FRows.Writable(column).SetCell(row, values.Cell(column));
    }
}

TRow TSharedRows::Append(const TRowEdit& values) { return Added(FRows.Append(), values); }

TRow TSharedRows::InsertBefore(TRow next, const TRowEdit& values) {
    const TRowOrder& natural = *FOrders.front().Order;
    const TRowOrder::TPlace place = natural.Find(next);
    // When "next" is not in the table, the new row goes to the end.
    if (place == natural.End()) return Append(values);
    const TRow previous = place == natural.Begin() ? NoRow : natural.Row(natural.Prior(place));
    return Added(FRows.InsertBetween(previous, next), values);
}

// The cells must be written before the orders are asked, because both Accepts and the place in an
// order depend on them. Idle orders go first, so that no work is spent on them.
TRow TSharedRows::Added(TRow row, const TRowEdit& values) {
    Write(row, values);
    DropIdleOrders();
    for (TKept& kept : FOrders) {
        if (kept.Order->Accepts(row)) kept.Order->Insert(row);
    }
    if (FLogs) Note(row, usInserted);
    return row;
}

// An order finds a row by its values. So the row leaves the orders whose columns are written while
// the old values still stand, then the cells are written, and then it enters them again under the
// new values.
void TSharedRows::Change(TRow row, const TRowEdit& values, bool logged) {
    // A row added since the last merge has no earlier state to keep, and it must remain
    // usInserted.
    if (logged && FLogs && Status(row) != usInserted) {
        auto& old = FOldCells[row];
        const bool first = old.empty();
        for (int column : values.Columns()) {
            if (column >= FRows.ColumnCount()) continue;
            // The columns of one edit are distinct, so on the first change of a row there is
            // nothing to look for. Later only columns not yet kept are added: a cell that goes
            // from 5 to 7 to 9 keeps 5.
            if (first ||
                std::none_of(old.begin(), old.end(), [column](const auto& cell) { return cell.first == column; })) {
                old.emplace_back(column, FRows.Column(column).Cell(row));
            }
        }
        Note(row, usModified);
    }
    // Must come before "moves" is made, which goes by index into FOrders: dropping an order later
    // would shift the indexes.
    DropIdleOrders();
    std::vector<char> moves(FOrders.size());
    for (std::size_t i = 0; i < FOrders.size(); ++i) {
        TRowOrder& order = *FOrders[i].Order;
        const auto& columns = values.Columns();
        moves[i] =
            std::any_of(columns.begin(), columns.end(), [&order](int column) { return order.DependsOn(column); });
        if (moves[i]) order.Remove(row);
    }
    Write(row, values);
    for (std::size_t i = 0; i < FOrders.size(); ++i) {
        TRowOrder& order = *FOrders[i].Order;
        if (moves[i]) {
            if (order.Accepts(row)) order.Insert(row);
        } else if (order.IsView()) {
            // The view's sort columns were not written, so the row is still found at its place.
            // But "accepts" may look at other columns, so the row may have to enter or leave the
            // view.
            const bool there = order.Find(row) != order.End();
            const bool accepted = order.Accepts(row);
            if (there && !accepted) order.Remove(row);
            if (!there && accepted) order.Insert(row);
        }
    }
}

// The row leaves the orders first, while its cells can still lead to it; views that do not hold it
// are unaffected. A logged row is only hidden, so that Revert can show it again and OldCell can
// read it.
void TSharedRows::Delete(TRow row) {
    DropIdleOrders();
    for (TKept& kept : FOrders) kept.Order->Remove(row);
    if (FLogs && Status(row) != usInserted) {
        Note(row, usDeleted);
        FRows.Hide(row);
    } else {
        if (Status(row) == usInserted) { // added and deleted again: nothing happened
            // A note of 0 means not logged. It must be cleared, since the place may go to another
            // row later.
            FLog[row] = 0;
            --FLoggedCount;
        }
        FRows.Delete(row);
    }
}

// Since the log goes as well, Revert cannot bring these rows back. Whether changes are logged
// stays as it was.
void TSharedRows::Clear() {
    FRows.Clear();
    FLog.clear();
    FOldCells.clear();
    FLoggedCount = 0;
    RebuildOrders();
}

void TSharedRows::NumberNewRow(int column, TRowEdit& values) {
    // A cell that holds anything but a qint64 counts as not given and is overwritten. With 5 as
    // the next number, a given 9 makes it 10, while a given 3 leaves it at 5.
    const qint64* given = values.Has(column) ? std::get_if<qint64>(&values.Cell(column)) : nullptr;
    if (given) {
        FRows.NextAutoInc = std::max(FRows.NextAutoInc, *given + 1);
    } else {
        values.Set(column, FRows.NextAutoInc++);
    }
}

void TSharedRows::TellChanged(TRow row, IRowCursor* by) {
    if (FCursors.size() == 1 && FCursors.front() == by) return;
    const std::vector<IRowCursor*> cursors = FCursors; // what they do may end some of them
    for (IRowCursor* cursor : cursors) {
        // An earlier cursor in this round may have detached this one, and its pointer may no
        // longer be good; so it is looked up in the live list before the call. Cursors attached
        // during the round are not told.
        if (cursor != by && std::find(FCursors.begin(), FCursors.end(), cursor) != FCursors.end())
            cursor->RowChanged(row);
    }
}

void TSharedRows::TellReplaced(IRowCursor* by) {
    const std::vector<IRowCursor*> cursors = FCursors;
    for (IRowCursor* cursor : cursors) {
        if (cursor != by && std::find(FCursors.begin(), FCursors.end(), cursor) != FCursors.end())
            cursor->RowsReplaced();
    }
}

// ---- Orders ----------------------------------------------------------------------------------------------------------

// Called before a change: views whose cursor has let them go must not be asked any more.
void TSharedRows::DropIdleOrders() {
    if (FOrders.size() == 1) return;
    std::erase_if(FOrders, [this](TKept& kept) {
        // A use count of 1 means that only FOrders still holds it.
        if (&kept == &FOrders.front() || kept.Order.use_count() > 1) return false;
        // An idle view goes at once, because Order never hands out views again. Another order may
        // be wanted later: with 5000 rows it goes at the 6001st call since its last use that finds
        // it idle.
        return kept.Order->IsView() || ++kept.Upkeep > kept.Order->Count() + 1000;
    });
}

// The order objects stay the same and are only filled again, so cursors that hold one need not
// fetch another. An order without fields gets its rows already sorted, as InOrder delivers them.
void TSharedRows::RebuildOrders() {
    DropIdleOrders();
    const std::vector<TRow> rows = FRows.InOrder();
    for (TKept& kept : FOrders) {
        std::vector<TRow> accepted = rows;
        if (kept.Order->IsView()) std::erase_if(accepted, [&kept](TRow row) { return !kept.Order->Accepts(row); });
        kept.Order->Build(std::move(accepted), kept.Order->Fields().empty());
    }
}

std::shared_ptr<const TRowOrder> TSharedRows::Order(const TOrderFields& fields) {
    for (TKept& kept : FOrders) {
        // A view may lack rows, so it never stands in for an order of all rows. Without fields
        // this finds the natural order in front.
        if (kept.Order->IsView() || kept.Order->Fields() != fields) continue;
        kept.Upkeep = 0;
        return kept.Order;
    }
    auto order = std::make_shared<TRowOrder>(FRows, fields);
    order->Build(FRows.InOrder(), false);
    DropIdleOrders();
    FOrders.push_back({order});
    return order;
}

// Counts for each order how many of its first fields are among the columns, in whatever sequence.
// For columns 2 and 5, an order by 2, 7 counts 1, one by 5, 2 counts 2, and one by 7, 2 counts 0.
// On a tie the earlier order stays.
TSharedRows::TSearchOrder TSharedRows::OrderForSearch(const std::vector<int>& columns, bool ignoreCase) {
    if (FRows.Count() <= SmallTable) return {};
    TKept* best = nullptr;
    int leading = 0;
    for (TKept& kept : FOrders) {
        if (kept.Order->IsView()) continue;
        int fits = 0;
        for (const TOrderField& field : kept.Order->Fields()) {
            if (field.IgnoreCase != ignoreCase ||
                std::find(columns.begin(), columns.end(), field.Column) == columns.end())
                break;
            ++fits;
        }
        if (fits <= leading) continue;
        best = &kept;
        leading = fits;
    }
    // No order covers all columns yet, so the search is counted as a wish. The first two searches
    // make do with the best order there is, if any; the third one makes a full order.
    if (leading < int(columns.size())) {
        auto wish = std::find_if(FWishes.begin(), FWishes.end(),
                                 [&](const TWish& w) { return w.Columns == columns && w.IgnoreCase == ignoreCase; });
        if (wish == FWishes.end()) {
            // At most 16 wishes are remembered; the one that was added first gives way.
            if (FWishes.size() >= 16) FWishes.erase(FWishes.begin());
            wish = FWishes.insert(FWishes.end(), {columns, ignoreCase, 0});
        }
        if (++wish->Searches >= SearchesBeforeOrder) {
            FWishes.erase(wish);
            TOrderFields fields;
            for (int column : columns) fields.push_back({column, false, ignoreCase});
            // Order may add to FOrders and so move its elements; "best" must not be used after
            // this call.
            return {Order(fields), int(columns.size())};
        }
    }
    if (!best) return {};
    best->Upkeep = 0;
    return {best->Order, leading};
}

std::shared_ptr<const TRowOrder> TSharedRows::View(const TOrderFields& fields, std::function<bool(TRow)> accepts,
                                                   std::vector<TRow> rows, bool sorted) {
    // "rows" must already be those that "accepts" lets through, as Build does not ask it. The
    // caller has to hold the result: otherwise the next change drops the view.
    auto order = std::make_shared<TRowOrder>(FRows, fields, std::move(accepts));
    order->Build(std::move(rows), sorted);
    DropIdleOrders();
    FOrders.push_back({order});
    return order;
}

// ---- Unique keys -----------------------------------------------------------------------------------------------------

bool TSharedRows::KeyRepeats(const TOrderFields& fields, TRow row, const TRowEdit& values) {
    std::vector<TCell> cells;
    // An existing row whose key fields are not written cannot start to repeat a key, so the search
    // is spared. A new row is always looked up.
    bool changed = row == NoRow;
    for (const TOrderField& field : fields) {
        const bool written = values.Has(field.Column);
        changed = changed || written;
        cells.push_back(written        ? values.Cell(field.Column)
                        : row == NoRow ? TCell()
                                       : FRows.Column(field.Column).Cell(row));
    }
    if (!changed) return false;
    const auto order = Order(fields);
    // The key only points into "cells", which must stay alive and unchanged during the search.
    const TOrderKey key{cells.data(), int(cells.size())};
    // Rows with equal keys stand next to each other, so the walk ends at the first that does not
    // match. The row itself may be among them with its present values and is passed over.
    for (auto place = order->LowerBound(key); place != order->End() && order->Matches(order->Row(place), key);
         place = order->Next(place)) {
        if (order->Row(place) != row) return true;
    }
    return false;
}

bool TSharedRows::HasRepeatedKeys(const TOrderFields& fields) {
    // In this order equal keys are neighbours, so comparing each row with the one before it finds
    // every repetition in a single pass.
    const auto order = Order(fields);
    TRow previous = NoRow;
    for (auto place = order->Begin(); place != order->End(); place = order->Next(place)) {
        const TRow row = order->Row(place);
        if (previous != NoRow && order->HaveEqualFields(previous, row)) return true;
        previous = row;
    }
    return false;
}

// ---- The log ---------------------------------------------------------------------------------------------------------

void TSharedRows::Note(TRow row, TUpdateStatus status) {
    if (row >= FLog.size()) FLog.resize(std::size_t(row) + 1);
    quint64& note = FLog[row];
    // The number is given once and stays, while the status is replaced: the third row logged gets
    // 3 << 2, which is 12, plus its status, and keeps the 12 when it is deleted after a change.
    if (note == 0) {
        note = ++FLastNote << 2;
        ++FLoggedCount;
    }
    note = (note & ~quint64(3)) | status;
}

void TSharedRows::SetLogs(bool v) {
    // Without the log nothing would free the hidden rows any more, so they are settled first.
    if (FLogs && !v) Merge();
    FLogs = v;
}

std::vector<TRow> TSharedRows::LoggedRows() const {
    std::vector<TRow> rows;
    for (TRow row = 0; row < FLog.size(); ++row) {
        if (FLog[row] != 0) rows.push_back(row);
    }
    // The scan above goes by row number, which says nothing about the time of the change; the
    // number above the status bits does.
    std::sort(rows.begin(), rows.end(), [this](TRow a, TRow b) { return FLog[a] >> 2 < FLog[b] >> 2; });
    return rows;
}

TCell TSharedRows::OldCell(TRow row, int column) const {
    if (Status(row) == usInserted) return {};
    if (const auto found = FOldCells.find(row); found != FOldCells.end()) {
        for (const auto& [changed, cell] : found->second) {
            if (changed == column) return cell;
        }
    }
    // A cell without a kept value was not changed since the last merge, so the present one is the
    // old one. This holds for deleted rows too, as hiding keeps their cells.
    return FRows.Column(column).Cell(row);
}

// Accepts the changes for good: hidden rows lose their cells and free their places. The orders
// need no update, since Delete already took these rows out of them.
void TSharedRows::Merge() {
    for (TRow row = 0; row < FLog.size(); ++row) {
        if (Status(row) == usDeleted) FRows.Delete(row);
    }
    FLog.clear();
    FOldCells.clear();
    FLoggedCount = 0;
}

// Puts old cells back first, also into hidden rows, then shows the deleted rows and removes the
// added ones. This bypasses the orders, so they are all filled again at the end. NextAutoInc is
// not turned back.
void TSharedRows::Revert() {
    if (FLoggedCount == 0) return;
    for (const auto& [row, cells] : FOldCells) {
        for (const auto& [column, cell] : cells) FRows.Writable(column).SetCell(row, cell);
    }
    for (TRow row = 0; row < FLog.size(); ++row) {
        if (Status(row) == usDeleted) FRows.Show(row);
        // Rows added and deleted again have a note of 0, so none is deleted twice here.
        if (Status(row) == usInserted) FRows.Delete(row);
    }
    FLog.clear();
    FOldCells.clear();
    FLoggedCount = 0;
    RebuildOrders();
}
