// Edits of a dataset: new, changed and deleted rows, the values on their way, calculated fields and the change log.
#include "platform/data/DataSetPrivate.h"

#include <algorithm>

// ---- Beginning and ending an edit ------------------------------------------------------------------------------------

void TDataSet::CheckWritable() const {
    CheckOpen();
    if (FReadOnly) Fail(DatabaseTexts::ReadOnly);
}

void TDataSet::Edit() {
    CheckWritable();
    // A second Edit during an edit or insertion returns here, so values already written are kept.
    if (FState != dsBrowse) return;
    // Without a current row there is nothing to change, so the edit becomes an insertion.
    if (FRow == NoRow) return Append();
    DropEdit();
    FState = dsEdit;
    TellState();
}

void TDataSet::Append() { BeginInsert(false); }

// A place before the current row is asked for only while no order is set; with an order in force
// the call ends up the same as Append.
void TDataSet::Insert() { BeginInsert(FOrder.empty()); }

void TDataSet::BeginInsert(bool before) {
    CheckWritable();
    // Stores or drops a pending edit first. If that throws, the insertion does not begin and the
    // old edit stays.
    EndEdit();
    DropEdit();
    FInsertBefore = before && FRow != NoRow;
    // Kept for Append too, as Cancel returns to this row.
    FRowBefore = FRow;
    FRow = NoRow;
    FBof = FEof = false;
    FState = dsInsert;
    // The key of the master link belongs to the leading fields of FOrder, so a new detail row
    // starts with its master's values. They go straight into FEdit and leave FModified false: a
    // row in which nothing else was written is cancelled by EndEdit, not stored.
    for (std::size_t i = 0; i < FLink.Key.size(); ++i) {
        const int column = FOrder[i].Column;
        if (!IsNull(FLink.Key[i]))
            FEdit->Set(column, ConvertCell(FLink.Key[i], FStructure[column].DataType, FStructure[column]));
    }
    InitNewRow();
    TellState();
    Call(AfterInsert);
    Scrolled();
}

// Goes around Write, so neither FModified nor OnChange is touched. A row that has just initial
// values still counts as unmodified for EndEdit.
void TDataSet::SetInitial(int field, const QVariant& value) {
    if (FState != dsInsert) Fail(DatabaseTexts::NotEditing);
    FEdit->Set(field, VariantInCell(value, FStructure[field]));
}

void TDataSet::NumberNewRow(int field) { FShared->NumberNewRow(field, *FEdit); }

// Cuts trailing blanks from the written texts of sized fields; memos keep theirs. "AB  " has size
// 4, the loop stops at 2 and "AB" is set. A text of blanks alone becomes an empty text, not Null.
void TDataSet::TrimWrittenTexts() {
    for (int field : FEdit->Columns()) {
        const QString* text = std::get_if<QString>(&FEdit->Cell(field));
        if (!text || !text->endsWith(u' ') || FStructure[field].Size <= 0 || IsMemoType(FStructure[field].DataType))
            continue;
        qsizetype size = text->size();
        while (size > 0 && (*text)[size - 1] == u' ') --size;
        FEdit->Set(field, text->left(size));
    }
}

void TDataSet::DropEdit() {
    FEdit->Clear();
    FModified = false;
    // The calculated values of an edit lie in FEdit and have just been cleared with it, so they
    // must not count as good any longer.
    if (FCalculated) FCalculated->EditGood = false;
}

void TDataSet::EndEdit() {
    if (FState != dsEdit && FState != dsInsert) return;
    // While Post runs, a handler that moves the cursor arrives here and fails, instead of storing
    // the same edit a second time.
    if (FPosting) Fail(DatabaseTexts::Posting);
    // Has to run before FModified is read, since a value written by it may be what sets the flag.
    CollectTyped();
    if (FModified)
        Post();
    else
        Cancel();
}

void TDataSet::Cancel() {
    if (FState != dsEdit && FState != dsInsert) return;
    const bool inserting = FState == dsInsert;
    DropEdit();
    FState = dsBrowse;
    if (inserting) {
        // The row may have been deleted or have left the view during the insertion; then the
        // cursor goes to the first row.
        if (FRowBefore != NoRow && InView(FRowBefore))
            StandOnRow(FRowBefore);
        else
            StandOnFirst();
    }
    const bool left = !inserting && !InView(FRow); // another cursor has changed the row meanwhile
    if (left) StandAfter(FRow, false);
    TellState();
    if (inserting || left)
        Scrolled();
    else
        TellData();
}

// ---- Storing ---------------------------------------------------------------------------------------------------------

void TDataSet::Post() {
    CheckOpen();
    if (FState == dsBrowse) Fail(DatabaseTexts::NotEditing);
    if (FPosting) Fail(DatabaseTexts::Posting);
    // Clears the flag on each way out of the block below, be it a return or an exception. The
    // block ends before the listeners are told, so that they can edit and move again.
    struct TPosting {
        bool& Flag;
        explicit TPosting(bool& flag) : Flag(flag) { Flag = true; }
        ~TPosting() { Flag = false; }
    };
    bool moved = false;
    {
        TPosting posting(FPosting);
        CollectTyped();
        Call(BeforePost);
        // Cancel does not look at FPosting, so BeforePost may call it; the state then shows that
        // nothing is left to store.
        if (FState != dsEdit && FState != dsInsert) return; // the handler has cancelled
        BeforeStore();
        try {
            moved = Store();
        } catch (const EDatabaseError& e) {
            // The handler is copied, so it outlives its own call even if it replaces OnPostError.
            // Any answer but daAbort rethrows the original exception.
            if (const auto handler = OnPostError; handler && handler(*this, e) == daAbort) throw EAbort(e.Message());
            throw;
        }
    }
    TellState();
    if (moved)
        Scrolled();
    else if (!FSources.empty()) {
        TellDetails();
        TellData();
    }
}

// Checks the edit and gives it to the rows. Whether another row is current now, because this one has left the view.
bool TDataSet::Store() {
    const bool inserting = FState == dsInsert;
    for (int field : FRequired) {
        // ValueOf takes the stored value where the edit has none, so a required field that was not
        // touched passes if its row already holds a value.
        if (IsNull(ValueOf(field))) Fail(DatabaseTexts::FieldRequired, FStructure[field].Name);
    }
    const auto& written = FEdit->Columns();
    const int columns = FRows->ColumnCount();
    // FEdit also holds calculated fields, whose places follow the stored columns. With 5 stored
    // columns, an edit that has written just place 6 changes no row, and logging and telling are
    // skipped.
    const bool changes =
        inserting || std::any_of(written.begin(), written.end(), [columns](int column) { return column < columns; });
    TRow row = FRow;
    if (changes) {
        CheckKeys(row, *FEdit);
        TRowChange change(*this, inserting ? usInserted : usModified, GetBookmark(), true);
        // Must come before the rows change: a running change reads old values from the rows and
        // new ones from FEdit. If it throws, rows and edit are still as they were.
        WriteChange(change);
        if (!inserting)
            FShared->Change(row, *FEdit);
        else if (FInsertBefore && FRows->Contains(FRowBefore))
            row = FShared->InsertBefore(FRowBefore, *FEdit);
        else
            row = FShared->Append(*FEdit);
    }
    if (FCalculated) FCalculated->Forget(row);
    DropEdit();
    FState = dsBrowse;
    const bool inView = !FView->IsView() || InView(row);
    if (inView && inserting)
        StandOnRow(row);
    else if (!inView)
        StandAfter(row, inserting);
    if (changes) FShared->TellChanged(row, this);
    return !inView;
}

void TDataSet::Delete() {
    CheckWritable();
    if (FState == dsInsert) return Cancel();
    if (FRow == NoRow) Fail(DatabaseTexts::EmptyDataSet);
    if (FPosting) Fail(DatabaseTexts::Posting);
    const bool editing = FState == dsEdit;
    DropEdit();
    FState = dsBrowse;
    // Takes the bookmark while the row is still current and exists, since the cursor moves on
    // below.
    TRowChange change(*this, usDeleted, GetBookmark(), true);
    const TRow row = FRow;
    const bool inView = InView(row); // while another cursor may have changed it during the edit
    // A row already out of the view is placed by its values, so this must happen before they are
    // deleted. A row in the view is handled after the deletion, when the view knows where it
    // stood.
    if (!inView) StandAfter(row, false);
    WriteChange(change);
    FShared->Delete(row);
    if (FCalculated) FCalculated->Forget(row);
    if (inView) StandAfter(row, false);
    FShared->TellChanged(row, this);
    if (editing) TellState();
    Scrolled();
}

// Empty here. Store calls it before the rows change, so an exception from it would leave rows and
// edit whole.
void TDataSet::CheckKeys(TRow, const TRowEdit&) const {}

void TDataSet::WriteChange(TRowChange&) {}

void TDataSet::ReloadRow(TBookmark row, const QVariantList& values) {
    // A closed dataset or a row deleted meanwhile is passed over silently.
    if (!Active() || !FShared->Contains(row)) return;
    TRowEdit edit(FRows->ColumnCount());
    // Values go by column place. With 3 values for 5 columns, places 0 to 2 are set and the other
    // two keep what they hold.
    for (int i = 0; i < std::min(FRows->ColumnCount(), int(values.size())); ++i)
        edit.Set(i, VariantInCell(values[i], FStructure[i]));
    FShared->Change(row.Row(), edit, false);
    FShared->TellChanged(row.Row(), nullptr);
}

// ---- Changes by other cursors ----------------------------------------------------------------------------------------

void TDataSet::RowChanged(TRow row) {
    if (FCalculated) FCalculated->Forget(row);
    if (FRow == NoRow && FState == dsBrowse && FView->Count() > 0) { // the first row in an empty view
        StandOnFirst();
        return Scrolled();
    }
    // The cursor stays, but what is shown may differ. An insertion also ends here, since its FRow
    // is NoRow, and goes on undisturbed.
    if (row != FRow) return TellData();
    const bool exists = FRows->Contains(row);
    // An edited row keeps the cursor even if it no longer fits the view; Cancel or Store moves the
    // cursor later. Only its deletion ends the edit here.
    if (exists && (FState == dsEdit || InView(row))) return TellData();
    const bool editing = FState == dsEdit;
    DropEdit();
    FState = dsBrowse;
    StandAfter(row, false);
    if (editing) TellState();
    Scrolled();
}

void TDataSet::RowsReplaced() {
    DropEdit();
    // The cache goes by row number, and after a replacement a number may stand for other values.
    FCalculated.reset();
    FState = dsBrowse;
    if (FRow != NoRow && InView(FRow))
        StandOnRow(FRow);
    else
        StandOnFirst();
    TellState();
    Scrolled();
}

// ---- Values ----------------------------------------------------------------------------------------------------------

bool TDataSet::IsWritten(int field) const { return FState >= dsEdit && FEdit->Has(field); }

// A written value hides the stored one. If 12 is written over a stored 10, this gives 12 while the
// column still holds 10 until Store.
TCell TDataSet::ValueOf(int field) const {
    if (FStructure[field].Calculated) return CalculatedValue(field);
    return IsWritten(field) ? FEdit->Cell(field) : FRows->Column(field).Cell(FRow);
}

void TDataSet::Write(TField& field, TCell value) {
    if (field.FDef.Calculated) return WriteCalculated(field, std::move(value));
    if (FState < dsEdit) Fail(FState == dsInactive ? DatabaseTexts::Closed : DatabaseTexts::NotEditing);
    if (field.FReadOnly) Fail(DatabaseTexts::FieldReadOnly, field.FieldName());
    const int place = field.FIndex;
    if (FEdit->Has(place)) {
        // Compared with the edit, not with the row: writing 5, 7 and 5 over a stored 5 skips the
        // first and keeps the other two, and FModified stays set.
        if (FEdit->Cell(place) == value) return;
    } else if (FRow == NoRow) {
        if (IsNull(value)) return;
    } else {
        const TColumn& column = FRows->Column(place);
        // Null is compared apart, so that CompareWith is reached just when both sides have a
        // value.
        if (IsNull(value) == column.IsNull(FRow) && (IsNull(value) || column.CompareWith(FRow, value) == 0)) return;
    }
    FEdit->Set(place, std::move(value));
    FModified = true;
    // Calculated fields may depend on this value, so their next read runs OnCalcFields again.
    if (FCalculated) FCalculated->EditGood = false;
    if (const auto handler = field.OnChange) handler(field);
    TellData(&field);
}

// ---- Calculated fields -----------------------------------------------------------------------------------------------

// Runs OnCalcFields for the current row if that has not been done since the row changed.
TCell TDataSet::CalculatedValue(int field) const {
    TDataSet& self = const_cast<TDataSet&>(*this); // the values are a cache
    const int stored = FRows->ColumnCount();
    if (!FCalculated) {
        self.FCalculated = std::make_unique<TCalculated>();
        // Calculated fields have the places after the stored columns: with 5 of those, place 6 is
        // Columns[1].
        for (int i = stored; i < FieldCount(); ++i)
            FCalculated->Columns.push_back(std::make_unique<TColumn>(FStructure[i].DataType));
    }
    TCalculated& calculated = *FCalculated;
    const bool editing = FState >= dsEdit;
    if (!editing && FRow == NoRow) return {};
    // Grows on demand. Reading row 41 makes 42 entries, the new ones false, that is, not yet
    // calculated.
    if (!editing && FRow >= calculated.Rows.size()) calculated.Rows.resize(std::size_t(FRow) + 1);
    const bool good = editing ? calculated.EditGood : calculated.Rows[FRow];
    // OnCalcFields may itself read a calculated field. Running keeps that from recursing; the read
    // gives what has been set so far.
    if (!good && !calculated.Running) {
        // Cleared first, so that a field which the handler leaves out becomes Null and does not
        // keep its former value.
        for (int i = stored; i < FieldCount(); ++i) {
            if (editing)
                FEdit->Set(i, {});
            else
                calculated.Columns[std::size_t(i - stored)]->SetNull(FRow);
        }
        calculated.Running = true;
        try {
            self.Call(OnCalcFields);
        } catch (...) {
            // The values are not marked good, so the next read tries again.
            calculated.Running = false;
            throw;
        }
        calculated.Running = false;
        if (editing)
            calculated.EditGood = true;
        else
            calculated.Rows[FRow] = true;
    }
    return editing ? FEdit->Cell(field) : calculated.Columns[std::size_t(field - stored)]->Cell(FRow);
}

void TDataSet::WriteCalculated(TField& field, TCell value) {
    // Calculated fields can be set just while OnCalcFields runs.
    if (!FCalculated || !FCalculated->Running) Fail(DatabaseTexts::FieldReadOnly, field.FieldName());
    if (FState >= dsEdit)
        FEdit->Set(field.FIndex, std::move(value));
    else
        FCalculated->Columns[std::size_t(field.FIndex - FRows->ColumnCount())]->SetCell(FRow, value);
}

// ---- The change log --------------------------------------------------------------------------------------------------

bool TDataSet::LogsChanges() const { return FShared ? FShared->Logs() : FLogging; }

void TDataSet::SetLogsChanges(bool v) {
    // Remembered for the time without shared rows; once there are any, LogsChanges asks them
    // instead.
    FLogging = v;
    if (FShared) FShared->SetLogs(v);
}

int TDataSet::LoggedCount() const { return FShared ? FShared->LoggedCount() : 0; }

TUpdateStatus TDataSet::RowStatus() const { return FShared && FRow != NoRow ? FShared->Status(FRow) : usUnmodified; }

std::vector<TRowChange> TDataSet::LoggedChanges() {
    std::vector<TRowChange> changes;
    if (!FShared) return changes;
    // These changes are not running ones, so their values come from the rows and the log. They
    // refer to this dataset and must not outlive it.
    for (TRow row : FShared->LoggedRows())
        changes.push_back({*this, FShared->Status(row), FShared->Bookmark(row), false});
    return changes;
}

void TDataSet::AcceptChanges() {
    if (FShared) FShared->Merge();
}

void TDataSet::RevertChanges() {
    if (!FShared) return;
    // The edit is dropped, not posted, or it would become one more change to revert.
    DropEdit();
    FState = dsBrowse;
    FShared->Revert();
    RowsReplaced();
    FShared->TellReplaced(this);
}

// ---- One changed row -------------------------------------------------------------------------------------------------

bool TRowChange::Changed(int field) const {
    const TDataSet& ds = *FDataSet;
    if (FStatus == usDeleted || field >= ds.FRows->ColumnCount()) return false;
    // A new row has no old values to compare with, so each field that is not Null counts as
    // changed.
    if (FStatus == usInserted) return !IsNull(FRunning ? ds.ValueOf(field) : ds.FRows->Column(field).Cell(FRow.Row()));
    // During Store a field counts once it is written, even with its old value; a logged change
    // compares the values themselves.
    return FRunning ? ds.IsWritten(field)
                    : ds.FShared->OldCell(FRow.Row(), field) != ds.FRows->Column(field).Cell(FRow.Row());
}

QVariant TRowChange::OldValue(int field) const {
    const TDataSet& ds = *FDataSet;
    if (FStatus == usInserted || field >= ds.FRows->ColumnCount()) return {};
    // While Store or Delete runs, the rows still hold the old values; later the log has to supply
    // them.
    const TCell cell = FRunning ? ds.FRows->Column(field).Cell(FRow.Row()) : ds.FShared->OldCell(FRow.Row(), field);
    return CellInVariant(cell, ds.FStructure[field].DataType);
}

QVariant TRowChange::NewValue(int field) const {
    const TDataSet& ds = *FDataSet;
    if (FStatus == usDeleted) return {};
    const TCell cell = FRunning ? ds.ValueOf(field) : ds.FRows->Column(field).Cell(FRow.Row());
    return CellInVariant(cell, ds.FStructure[field].DataType);
}

void TRowChange::SetNewValue(int field, const QVariant& value) {
    TDataSet& ds = *FDataSet;
    if (FStatus == usDeleted) return;
    if (FRunning) {
        // Store reads FEdit after WriteChange, so a value set here is stored with the rest of the
        // row.
        ds.FEdit->Set(field, VariantInCell(value, ds.FStructure[field]));
        return;
    }
    // The row is already stored, so an edit of this single field goes straight to it and leaves
    // the others alone.
    TRowEdit edit(ds.FRows->ColumnCount());
    edit.Set(field, VariantInCell(value, ds.FStructure[field]));
    ds.FShared->Change(FRow.Row(), edit, false);
}
