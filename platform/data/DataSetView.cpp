// The rows that a dataset shows, the cursor among them, and searches.
#include "platform/data/DataSetPrivate.h"

#include "platform/base/NVLog.h"

#include <QVarLengthArray>
#include <algorithm>
#include <climits>
#include <cmath>

namespace {
constexpr int SmallView = 32; // walked sooner than an order is looked up
} // namespace

// ---- The view --------------------------------------------------------------------------------------------------------

bool TDataSet::Accepts(TRow row) const {
    if (FLink.Linked) {
        if (FLink.Empty) return false;
        // The link key matches the leading fields of FOrder one by one, so FLink and FOrder have
        // to be changed together.
        for (std::size_t i = 0; i < FLink.Key.size(); ++i) {
            const TOrderField& field = FOrder[i];
            if (FRows->Column(field.Column).CompareWith(row, FLink.Key[i], field.IgnoreCase) != 0) return false;
        }
    }
    if (!FFiltered) return true;
    const TRowView view(*FRows, row);
    return FFilter->Passes(view) && RowPasses(view);
}

namespace {
// The rows of an order that equal the key, at most "limit" of them; nothing when there are more.
std::optional<std::vector<TRow>> RowsOfKey(const TRowOrder& order, const TOrderKey& key,
                                           std::size_t limit = ~std::size_t(0)) {
    std::vector<TRow> rows;
    // Equal rows are neighbours in an order, so the walk ends at the first row that does not
    // match.
    for (auto place = order.LowerBound(key); place != order.End() && order.Matches(order.Row(place), key);
         place = order.Next(place)) {
        // With a limit of 2, two matching rows are returned, while a third gives no result at all.
        // The default limit cannot be reached, so callers without one may use the result
        // unchecked.
        if (rows.size() >= limit) return {};
        rows.push_back(order.Row(place));
    }
    return rows;
}
} // namespace

// The rows among which those of the view are to be found: as few as the orders at hand allow.
std::vector<TRow> TDataSet::Candidates(bool& sorted) const {
    // Tells the caller whether the rows already come in the sequence of FOrder; if not, the view
    // has to sort them.
    sorted = true;
    if (FLink.Linked) {
        if (FLink.Empty) return {};
        // The link key covers the first fields of this very order, so its rows come out sorted.
        return *RowsOfKey(*FShared->Order(FOrder), {FLink.Key.data(), int(FLink.Key.size())});
    }
    if (FFilter->PassesNone()) return {};

    std::vector<int> columns;
    std::vector<const TCell*> values;
    for (const TFilter::TEquality& equality : FFilter->Equalities()) {
        // A filter takes Null for false; an order keeps the two apart.
        if (FStructure[equality.Field].DataType == ftBoolean) continue;
        // For a field compared twice, the first value is enough to find candidates; MakeView
        // applies the whole filter to them afterwards.
        if (std::find(columns.begin(), columns.end(), equality.Field) != columns.end()) continue;
        columns.push_back(equality.Field);
        values.push_back(&equality.Value);
    }
    if (!columns.empty()) {
        const auto search = FShared->OrderForSearch(columns);
        if (search.Order) {
            std::vector<TCell> key;
            // The order has its own sequence of fields, so the values are arranged to follow it.
            // Equalities on "A;B" and an order by B, A give the key (value of B, value of A).
            for (int i = 0; i < search.Leading; ++i) {
                const int column = search.Order->Fields()[std::size_t(i)].Column;
                key.push_back(
                    *values[std::size_t(std::find(columns.begin(), columns.end(), column) - columns.begin())]);
            }
            // Equal rows follow one another as they came in.
            sorted = FOrder.empty() && search.Leading == int(search.Order->Fields().size());
            return *RowsOfKey(*search.Order, {key.data(), int(key.size())});
        }
    }
    // No order helps, so every row is a candidate, in the sequence of FOrder.
    return FShared->Order(FOrder)->Rows();
}

void TDataSet::MakeView() {
    // A place in the old view means nothing in the new one; 0 makes PlaceOf look the row up again.
    FPlaceVersion = 0;
    // Without criteria the order itself serves as the view and no rows are picked out.
    if (!FLink.Linked && !FFiltered) {
        FView = FShared->Order(FOrder);
        return;
    }
    bool sorted = true;
    std::vector<TRow> rows = Candidates(sorted);
    if (FFiltered) {
        FFilter->Narrow(*FRows, rows);
        std::erase_if(rows, [this](TRow row) { return !RowPasses(TRowView(*FRows, row)); });
    }
    // The view gets the finished rows and also Accepts, to judge single rows. Both must apply the
    // same criteria: a condition added to one of them belongs in the other too.
    FView = FShared->View(
        FOrder, [this](TRow row) { return Accepts(row); }, std::move(rows), sorted);
}

void TDataSet::RemakeView(TRow row) {
    MakeView();
    // Keeps the current row if the new view still shows it, otherwise starts at the first.
    if (row != NoRow && InView(row))
        StandOnRow(row);
    else
        StandOnFirst();
}

void TDataSet::CriteriaChanged() {
    if (!Active()) return;
    // The pending edit is stored while the old view still stands; the new view is then made from
    // the stored values.
    EndEdit();
    MakeView();
    StandOnFirst();
    Scrolled();
}

bool TDataSet::InView(TRow row) const {
    // An unfiltered order shows each existing row, so the lookup is needed just for a real view.
    return FRows->Contains(row) && (!FView->IsView() || FView->Find(row) != FView->End());
}

void TDataSet::SetFilter(const QString& text) {
    if (!Active()) {
        // A closed dataset has no structure to compile against, so the text alone is kept.
        FFilterText = text;
        return;
    }
    // Compiled before anything changes: if the text is refused with an exception, the edit and the
    // old filter stay.
    TFilter filter = text.isEmpty() ? TFilter() : TFilter::Compile(text, FStructure);
    EndEdit();
    FFilterText = text;
    *FFilter = std::move(filter);
    // While filtering is off, the new filter waits in FFilter and the view stays as it is.
    if (FFiltered) MakeView();
    StandOnFirst();
    Scrolled();
}

void TDataSet::SetFiltered(bool v) {
    if (Active()) EndEdit();
    const bool changes = v != FFiltered;
    FFiltered = v;
    if (!Active()) return;
    if (changes) MakeView();
    // The cursor goes to the first row even if the setting was the same before.
    StandOnFirst();
    Scrolled();
}

// Turns names separated by semicolons into order fields. "A; B;A" gives A and B: blanks are
// trimmed and a repeated field is dropped, as it could not change the sequence.
std::vector<TOrderField> TDataSet::OrderOf(const QString& fields, const TFieldDefs& structure) const {
    TOrderFields order;
    for (const QString& part : fields.split(u';', Qt::SkipEmptyParts)) {
        const QString name = part.trimmed();
        const int place = structure.IndexOf(name);
        if (place < 0) Fail(DatabaseTexts::FieldNotFound, name);
        // Their values are kept per dataset and made on reading, so the shared orders cannot sort
        // by them.
        if (structure[place].Calculated) Fail(DatabaseTexts::CalculatedField, name);
        if (std::none_of(order.begin(), order.end(), [place](const TOrderField& f) { return f.Column == place; }))
            order.push_back({place});
    }
    return order;
}

std::vector<TOrderField> TDataSet::FindOrder(const TFieldDefs& structure) const {
    return OrderOf(FIndexFieldNames, structure);
}

void TDataSet::SetIndexFieldNames(const QString& fields) {
    // The names are resolved before UseOrder ends the edit, so an unknown one fails with nothing
    // changed.
    UseOrder(fields, Active() ? OrderOf(fields, FStructure) : TOrderFields());
}

void TDataSet::UseOrder(const QString& indexFieldNames, TOrderFields fields) {
    if (Active()) EndEdit();
    FIndexFieldNames = indexFieldNames;
    if (!Active()) return;
    TMasterLink link = ReadMaster(fields, FStructure);
    if (fields != FOrder || link != FLink) {
        // Both are set before the view is remade, since Accepts reads them as a pair.
        FLink = std::move(link);
        FOrder = std::move(fields);
        RemakeView(FRow);
    } else if (FRow != NoRow) {
        // The view is still right, so the cursor just loses its marks for beginning and end.
        StandOnRow(FRow);
    }
    Scrolled();
}

// ---- The cursor ------------------------------------------------------------------------------------------------------

namespace {
// Gives the place of a row, looked up again only if the view's version has changed since leaf and
// at were noted. The three references are the caller's cache and are renewed here.
TRowOrder::TPlace PlaceOf(const TRowOrder& view, TRow row, int& leaf, int& at, quint64& version) {
    if (version != view.Version()) {
        const TRowOrder::TPlace found = view.Find(row);
        leaf = found.Leaf;
        at = found.At;
        version = view.Version();
    }
    return {leaf, at};
}
} // namespace

// Takes over a known place, so that the next step needs no lookup. FBof and FEof are left to the
// caller.
void TDataSet::StandAt(int leaf, int at) {
    FLeaf = leaf;
    FAt = at;
    FPlaceVersion = FView->Version();
    FRow = FView->Row({leaf, at});
}

void TDataSet::StandOnRow(TRow row) {
    FRow = row;
    // The place is not known yet; 0 defers the lookup to the first use that needs it.
    FPlaceVersion = 0;
    FBof = FEof = false;
}

void TDataSet::StandOnFirst() {
    FBof = true;
    // In an empty view both marks are true and there is no current row.
    FEof = FView->Count() == 0;
    if (FEof)
        FRow = NoRow;
    else
        StandAt(0, 0);
}

void TDataSet::StandOnNumber(int number) {
    // Numbers count from 1, places from 0: in a view of 10 rows, 15 becomes 10 and then place 9.
    // The view must not be empty, or the bounds of the clamp would cross.
    const TRowOrder::TPlace place = FView->PlaceOf(std::clamp(number, 1, FView->Count()) - 1);
    StandAt(place.Leaf, place.At);
    FBof = FEof = false;
}

// Puts the cursor behind the place of a row that is no longer shown or not shown yet. The view remembers where the last
// row that left it stood; the place of any other row follows from its values.
void TDataSet::StandAfter(TRow row, bool isNew) {
    if (FView->Count() == 0) return StandOnFirst();
    // A row that is neither new nor the last to leave, and no longer exists, has no values to
    // place it by; the cursor then goes to the beginning.
    const TRowOrder::TPlace place = !isNew && FView->Gone() == row  ? FView->GoneFrom()
                                    : isNew || FRows->Contains(row) ? FView->PlaceAfter(row)
                                                                    : FView->Begin();
    FBof = false;
    FEof = place == FView->End();
    // Behind the last row there is nothing to stand on, so the cursor takes the last row and FEof
    // records the difference.
    const TRowOrder::TPlace at = FEof ? FView->Last() : place;
    StandAt(at.Leaf, at.At);
}

bool TDataSet::Step(int direction) {
    if (FRow == NoRow) return false;
    const TRowOrder::TPlace place = PlaceOf(*FView, FRow, FLeaf, FAt, FPlaceVersion);
    FBof = FEof = false;
    if (direction > 0) {
        const TRowOrder::TPlace next = FView->Next(place);
        // On the last row the cursor stays where it is and FEof is set; the false result says that
        // it has not moved. Loops that run until the end rely on this.
        FEof = next == FView->End();
        if (!FEof) StandAt(next.Leaf, next.At);
        return !FEof;
    }
    FBof = place == FView->Begin();
    if (FBof) return false;
    const TRowOrder::TPlace prior = FView->Prior(place);
    StandAt(prior.Leaf, prior.At);
    return true;
}

void TDataSet::First() {
    CheckOpen();
    EndEdit();
    StandOnFirst();
    Scrolled();
}

void TDataSet::Last() {
    CheckOpen();
    EndEdit();
    // Settles the empty view too: the cursor then has no row and both marks are set.
    StandOnFirst();
    if (FView->Count() > 0) {
        StandOnNumber(FView->Count());
        // Set afterwards, because StandOnNumber clears both marks.
        FEof = true;
    }
    Scrolled();
}

void TDataSet::Next() { MoveBy(1); }

void TDataSet::Prior() { MoveBy(-1); }

int TDataSet::MoveBy(int n) {
    CheckOpen();
    EndEdit();
    int moved = 0;
    if (n == 1 || n == -1) {
        moved = Step(n) ? n : 0;
    } else if (n != 0 && FRow != NoRow) {
        const int from = RecNo();
        // Counted in 64 bits, as a large n would overflow an int. From row 3 with n = -5, to is
        // -2: the cursor goes to row 1, FBof is set and the result is -2.
        const qint64 to = qint64(from) + n;
        StandOnNumber(int(std::clamp<qint64>(to, 1, FView->Count())));
        FBof = to < 1;
        FEof = to > FView->Count();
        moved = RecNo() - from;
    }
    if (moved != 0) Scrolled();
    return moved;
}

// A row being inserted counts as content, although it has no stored row yet.
bool TDataSet::IsEmpty() const { return !Active() || (FState != dsInsert && FRow == NoRow); }

int TDataSet::RecordCount() const { return Active() ? FView->Count() : 0; }

int TDataSet::RecNo() const {
    if (!Active() || FRow == NoRow) return 0;
    const TRowOrder::TPlace place = PlaceOf(*FView, FRow, FLeaf, FAt, FPlaceVersion);
    if (place == FView->End()) return 0; // another cursor has taken the row out of the view during its edit
    return FView->NumberOf(place) + 1;
}

void TDataSet::SetRecNo(int n) {
    CheckOpen();
    EndEdit();
    if (FView->Count() == 0) return;
    StandOnNumber(n);
    Scrolled();
}

int TDataSet::NewRecNo() const {
    if (FState != dsInsert) return 0;
    // In a view of 5 rows, an insertion before the third shows as number 3, an appended row as 6.
    // If the neighbour has left the view, the new row counts as appended.
    const bool before = FInsertBefore && InView(FRowBefore);
    return before ? FView->NumberOf(FView->Find(FRowBefore)) + 1 : FView->Count() + 1;
}

// Stands on another row for the lifetime of this object without telling anybody. recNo counts from
// 1 and must lie within the view.
TRowLook::TRowLook(TDataSet& ds, int recNo)
    : FDataSet(ds), FState(ds.FState), FRow(ds.FRow), FLeaf(ds.FLeaf), FAt(ds.FAt), FPlaceVersion(ds.FPlaceVersion) {
    const TRowOrder::TPlace place = ds.FView->PlaceOf(recNo - 1);
    ds.StandAt(place.Leaf, place.At);
    // In browse state values are read from the row itself; a pending edit belongs to the row that
    // was left.
    ds.FState = dsBrowse;
}

TRowLook::~TRowLook() {
    if (FDataSet.FState != dsBrowse) return; // somebody closed it after all
    FDataSet.FState = FState;
    FDataSet.FRow = FRow;
    FDataSet.FLeaf = FLeaf;
    FDataSet.FAt = FAt;
    // The old version comes back with the old place, so if the view has changed meanwhile, the
    // place is looked up again.
    FDataSet.FPlaceVersion = FPlaceVersion;
}

int TDataSet::GetRecordIndex() const { return RecNo() - 1; }

// Indexes count from 0. Stopping at INT_MAX - 1 keeps the addition from overflowing, and a
// negative index leads to the first row.
void TDataSet::SetRecordIndex(int n) { SetRecNo(std::clamp(n, 0, INT_MAX - 1) + 1); }

TBookmark TDataSet::GetBookmark() const { return Active() && FRow != NoRow ? FShared->Bookmark(FRow) : TBookmark(); }

bool TDataSet::BookmarkValid(TBookmark b) const { return Active() && FShared->Contains(b) && InView(b.Row()); }

void TDataSet::GotoBookmark(TBookmark b) {
    CheckOpen();
    EndEdit();
    // Checked after EndEdit, since storing the edit may take the wanted row out of the view.
    if (!BookmarkValid(b)) Fail(DatabaseTexts::RowNotFound);
    StandOnRow(b.Row());
    Scrolled();
}

std::vector<TBookmark> TDataSet::VisibleRows() const {
    std::vector<TBookmark> rows;
    if (!Active()) return rows;
    rows.reserve(std::size_t(FView->Count()));
    for (auto place = FView->Begin(); place != FView->End(); place = FView->Next(place))
        rows.push_back(FShared->Bookmark(FView->Row(place)));
    return rows;
}

TRowView TDataSet::Row(TBookmark b) const { return TRowView(*FRows, b.Row()); }

// ---- Searching -------------------------------------------------------------------------------------------------------

bool TDataSet::FindKey(const QVariantList& values) {
    CheckOpen();
    EndEdit();
    if (FOrder.empty()) Fail(DatabaseTexts::NoIndex);
    // Fewer values than order fields are allowed; they then stand for the leading ones.
    if (values.isEmpty() || values.size() > qsizetype(FOrder.size())) Fail(DatabaseTexts::KeyCount, FIndexFieldNames);
    QVarLengthArray<TCell, 8> key(values.size());
    for (qsizetype i = 0; i < values.size(); ++i) {
        const TFieldDef& field = FStructure[FOrder[std::size_t(i)].Column];
        auto cell = VariantInKey(values[i], field);
        // A value that cannot be turned into a key of the field's type equals no row, so this is a
        // failed search and not an error.
        if (!cell) return false;
        key[i] = std::move(*cell);
    }
    const TOrderKey search{key.data(), int(key.size())};
    const auto place = FView->FindFirst(search);
    if (!place) return false;
    // The search has already found the place, so it is taken over and need not be looked up again.
    StandAt(place->Leaf, place->At);
    FBof = FEof = false;
    Scrolled();
    return true;
}

bool TDataSet::Locate(const QString& field, const QVariant& value, TSet<TLocateOption> options) {
    // A variant holding a list supplies one value per field; any other is wrapped as the single
    // value.
    return Locate(field, value.typeId() == QMetaType::QVariantList ? value.toList() : QVariantList{value}, options);
}

bool TDataSet::Locate(const QString& fields, std::initializer_list<QVariant> values, TSet<TLocateOption> options) {
    return Locate(fields, QVariantList(values), options);
}

bool TDataSet::Locate(const QString& names, const QVariantList& values, TSet<TLocateOption> options) {
    CheckOpen();
    EndEdit();
    const TFieldList& fields = FieldList(names);
    if (!fields.Missing.isEmpty()) {
        // Told is kept with the field list, so repeated searches with the same list write one line
        // to the log.
        if (!fields.Told) TNVLog::ScrieInLog(DatabaseText("%s: Locate without field '%s'", FName, fields.Missing));
        fields.Told = true;
        return false;
    }
    if (fields.Places.empty() || values.size() != qsizetype(fields.Places.size())) Fail(DatabaseTexts::KeyCount, names);
    const TRow row = FindRow(fields, values, options);
    if (row == NoRow) return false;
    StandOnRow(row);
    Scrolled();
    return true;
}

// The first row of the view whose fields equal the values.
TRow TDataSet::FindRow(const TFieldList& fields, const QVariantList& values, TSet<TLocateOption> options) const {
    const std::size_t count = fields.Places.size();
    const bool ignoreCase = options.Contains(loCaseInsensitive);
    // A partial key concerns the last field alone, and only if that is a text; elsewhere the
    // option has no effect.
    const bool beginning =
        options.Contains(loPartialKey) && KindOf(FStructure[fields.Places.back()].DataType) == ckText;
    QVarLengthArray<TCell, 8> cells(fields.Places.size());
    for (std::size_t i = 0; i < count; ++i) {
        auto cell = VariantInKey(values[qsizetype(i)], FStructure[fields.Places[i]]);
        if (!cell) return NoRow;
        cells[i] = std::move(*cell);
    }

    // The values in the sequence of an order's first fields; its last one must be the text of which only the beginning is given.
    QVarLengthArray<TCell, 8> sorted;
    // Arranges the values for an order, or gives nothing if that order cannot serve. The key
    // points into "sorted", so the next call spoils the one before.
    const auto keyFor = [&](const TOrderFields& order, std::size_t leading) -> std::optional<TOrderKey> {
        sorted.clear();
        if (order.size() < leading) return {};
        for (std::size_t i = 0; i < leading; ++i) {
            const auto found = std::find(fields.Places.begin(), fields.Places.end(), order[i].Column);
            if (found == fields.Places.end() || order[i].IgnoreCase != ignoreCase) return {};
            // A beginning picks neighbouring rows only as the last part of a complete key in an
            // ascending field. With "A;B" and a partial B, an order by A, B serves, but one by B,
            // A does not.
            if (beginning && found + 1 == fields.Places.end() &&
                (i + 1 < leading || leading < count || order[i].Descending))
                return {};
            sorted.push_back(cells[found - fields.Places.begin()]);
        }
        return TOrderKey{sorted.data(), int(leading), beginning && leading == count};
    };
    const auto matches = [&](TRow row) {
        for (std::size_t i = 0; i < count; ++i) {
            const TColumn& column = FRows->Column(fields.Places[i]);
            const TCell& value = cells[i];
            if (beginning && i + 1 == count) {
                const QString* text = std::get_if<QString>(&value);
                // Null begins with the empty text, though Qt denies it.
                if (text && !text->isEmpty() &&
                    !column.Text(row).startsWith(*text, ignoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive))
                    return false;
            } else if (column.CompareWith(row, value, ignoreCase) != 0) {
                return false;
            }
        }
        return true;
    };

    // The view's own order fits, so its first match is also the first row in the view.
    if (const auto key = keyFor(FOrder, count)) {
        const auto place = FView->FindFirst(*key);
        return place ? FView->Row(*place) : NoRow;
    }
    // Looks for another order that leads with some of the fields. For a small view, walking the
    // rows is cheaper than that.
    if (FView->Count() > SmallView) {
        const auto search = FShared->OrderForSearch(fields.Places, ignoreCase);
        const auto key = search.Order ? keyFor(search.Order->Fields(), std::size_t(search.Leading)) : std::nullopt;
        // With many candidates the walk below meets one of them soon.
        const auto rows =
            key ? RowsOfKey(*search.Order, *key, 64 + std::size_t(std::sqrt(FView->Count()))) : std::nullopt;
        if (rows) {
            TRow first = NoRow;
            for (TRow row : *rows) {
                // A key that covers all fields has settled the match; a shorter one leaves the
                // remaining fields to be compared.
                if (search.Leading < int(count) && !matches(row)) continue;
                // The order spans all shared rows, including those that this view does not show.
                if (FView->IsView() && FView->Find(row) == FView->End()) continue;
                // The candidates come in the sequence of the other order, so the one standing
                // first in the view has to be picked by comparison.
                if (first == NoRow || FView->Compare(row, first) < 0) first = row;
            }
            // The list of candidates was complete, so NoRow is final here and no walk is needed.
            return first;
        }
    }
    for (auto place = FView->Begin(); place != FView->End(); place = FView->Next(place)) {
        if (matches(FView->Row(place))) return FView->Row(place);
    }
    return NoRow;
}
