// Which rows are there, in which order they came in, and which places are free again.
#include "platform/data/Rows.h"

#include <algorithm>
#include <atomic>
#include <numeric>

namespace {
// Serials are unique in the process, so that a bookmark never names a row of another table or of a later load.
quint32 NewSerial() {
    // Atomic because copies of rows may be appended to in different threads. The increment comes
    // first, so the first serial handed out is 1.
    static std::atomic<quint32> last{0};
    return ++last;
}
} // namespace

TRows::TRows(const TFieldDefs& fields) : FFirstSerial(NewSerial()) {
    FColumns.reserve(std::size_t(fields.Count()));
    for (const TFieldDef& field : fields) {
        if (!field.Calculated) FColumns.emplace_back(new TColumn(field.DataType));
    }
}

// Starts from a whole copy, so places, serials and free places stay as they are and bookmarks into
// these rows still match. Only the columns are exchanged; those taken over are shared, not copied.
TRows TRows::WithColumns(const TFieldDefs& fields, const std::vector<int>& from) const {
    TRows rows = *this;
    rows.FColumns = TRows(fields).FColumns;
    for (std::size_t i = 0; i < rows.FColumns.size(); ++i) {
        if (from[i] >= 0) rows.FColumns[i] = FColumns[std::size_t(from[i])];
    }
    return rows;
}

TRow TRows::Append() {
    // Few free places are not worth the numbers that using them again costs.
    if (FFree.size() > 64 && FFree.size() > FSize / 4) {
        // A free place implies that FPlaces is filled, since Delete calls TouchPlaces before it
        // adds to FFree. With 400 places in use, more than 100 must be free before one is used
        // again.
        const TRow row = FFree.back();
        FFree.pop_back();
        // Until now all rows shared FFirstSerial; it is written out for each so that this row
        // alone can get a new serial.
        if (FSerials.empty()) FSerials.assign(FSize, FFirstSerial);
        FSerials[row] = NewSerial();
        FPlaces[row] = ++FLastPlace << Gap;
        ++FCount;
        return row;
    }
    const TRow row = FSize++;
    ++FLastPlace;
    if (!FPlaces.empty()) FPlaces.push_back(FLastPlace << Gap);
    if (!FSerials.empty()) FSerials.push_back(FFirstSerial);
    ++FCount;
    return row;
}

// Gives every row a number of its own for the order in which they came in.
void TRows::TouchPlaces() {
    if (!FPlaces.empty()) return;
    FPlaces.resize(FSize);
    for (TRow row = 0; row < FSize; ++row) FPlaces[row] = PlaceOfUntouched(row);
}

// Takes the number halfway between the neighbours: between 1 << 30 and 2 << 30 that is 3 << 29.
// Inserting again and again before the same row halves the room, so after 30 such rows the numbers
// are spread anew.
TRow TRows::InsertBetween(TRow previous, TRow next) {
    TouchPlaces();
    // A function, not a value, because the renumbering below may change the place of "previous".
    const auto low = [&] { return previous == NoRow ? 0 : FPlaces[previous]; };
    if (FPlaces[next] - low() < 2) { // no room left between the two
        std::vector<TRow> rows(FSize);
        std::iota(rows.begin(), rows.end(), 0);
        // Sorting by absolute value leaves hidden rows at their rank; they keep their sign below,
        // and free places stay 0.
        std::sort(rows.begin(), rows.end(),
                  [this](TRow a, TRow b) { return std::abs(FPlaces[a]) < std::abs(FPlaces[b]); });
        FLastPlace = 0;
        for (TRow row : rows) {
            if (FPlaces[row] != 0) FPlaces[row] = (++FLastPlace << Gap) * (FPlaces[row] < 0 ? -1 : 1);
        }
    }
    const qint64 place = low() + (FPlaces[next] - low()) / 2;
    const TRow row = Append();
    // Overwrites the place at the end that Append gave the row.
    FPlaces[row] = place;
    return row;
}

// Also takes a hidden row, whose place is below 0 and which Hide has already subtracted from the
// count. REQUIRES a row not yet deleted: otherwise its place would be handed out twice.
void TRows::Delete(TRow row) {
    TouchPlaces();
    for (auto& column : FColumns) {
        // Reading through as_const keeps a shared column from being copied when the cell is Null
        // anyway.
        if (!std::as_const(column)->IsNull(row)) column->SetNull(row);
    }
    if (FPlaces[row] > 0) --FCount;
    FPlaces[row] = 0;
    FFree.push_back(row);
}

void TRows::Hide(TRow row) {
    TouchPlaces();
    FPlaces[row] = -FPlaces[row];
    --FCount;
}

void TRows::Show(TRow row) {
    FPlaces[row] = -FPlaces[row];
    ++FCount;
}

TRows TRows::Copied(const std::vector<TRow>& rows) const {
    TRows to;
    to.FFirstSerial = NewSerial();
    to.NextAutoInc = NextAutoInc;
    for (const auto& column : FColumns) {
        TColumn* copy = new TColumn(column->Type());
        to.FColumns.emplace_back(copy);
        for (std::size_t i = 0; i < rows.size(); ++i) {
            if (!column->IsNull(rows[i])) copy->SetCell(TRow(i), column->Cell(rows[i]));
        }
    }
    to.FSize = TRow(rows.size());
    to.FCount = int(rows.size());
    // Row i stands at (i + 1) << Gap while FPlaces is empty, so the next row appended must get
    // number Count + 1.
    to.FLastPlace = to.FCount;
    return to;
}

void TRows::Clear() {
    // New columns instead of emptied ones: copies that share the old ones keep their cells.
    for (auto& column : FColumns) column = new TColumn(std::as_const(column)->Type());
    FSize = 0;
    FCount = 0;
    FLastPlace = 0;
    FPlaces.clear();
    FSerials.clear();
    FFree.clear();
    FFirstSerial = NewSerial();
}

std::vector<TRow> TRows::InOrder() const {
    std::vector<TRow> rows;
    rows.reserve(std::size_t(FCount));
    for (TRow row = 0; row < FSize; ++row) {
        if (Contains(row)) rows.push_back(row);
    }
    const auto came = [this](TRow a, TRow b) { return Place(a) < Place(b); };
    // Sorting is needed only once rows were inserted between others or places were used again.
    if (!std::is_sorted(rows.begin(), rows.end(), came)) std::sort(rows.begin(), rows.end(), came);
    return rows;
}

qsizetype TRows::MemorySize() const {
    qsizetype size = sizeof(*this) + qsizetype(FPlaces.capacity() * 8 + (FSerials.capacity() + FFree.capacity()) * 4);
    for (const auto& column : FColumns) size += column->MemorySize();
    return size;
}
