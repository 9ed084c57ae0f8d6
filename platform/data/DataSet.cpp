// Opening and closing a dataset, its fields, and what it tells the world around it.
#include "platform/data/DataSetPrivate.h"

#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"

#include <algorithm>

// Puts a dataset on a set of shared rows and takes it off again, keeps its field objects, and
// passes changes on to handlers, data sources and detail datasets. Open, SetRows, ReplaceRows and
// ShareRows meet in StandOn, which checks filter, order and master link against the new structure,
// leaves the old rows, then sets up fields, view and cursor in that order. LeaveRows is the way
// back, but leaves FState to its callers. Once the state is set, Scrolled carries the news first
// to details, then to data sources, then to AfterScroll.
TDataSet::TDataSet() : FFilter(std::make_unique<TFilter>()) {}

TDataSet::~TDataSet() {
    LeaveRows();
    FState = dsInactive;
    if (FMasterSource) std::erase(FMasterSource->FDetails, this);
    // Silently: around an object that ends, handlers may already be gone.
    for (TDataSource* source : FSources) {
        // With this pointer cleared, ReadMaster in a detail finds no master and returns an
        // unlinked link, so MasterMoved lifts the restriction on the detail's view.
        source->FDataSet = nullptr;
        for (TDataSet* detail : source->FDetails) detail->MasterMoved(true);
    }
}

void TDataSet::Fail(const char* text, const QString& first, const QString& second) const {
    RaiseDatabaseError(FName, text, first, second);
}

void TDataSet::CheckOpen() const {
    if (FState == dsInactive) Fail(DatabaseTexts::Closed);
}

// ---- Opening and closing ---------------------------------------------------------------------------------------------

void TDataSet::SetActive(bool v) { v ? Open() : Close(); }

void TDataSet::Open() {
    // FFetching turns away an Open that is called again from inside FetchRows.
    if (FFetching || (Active() && !SourceChanged())) return;
    Close();
    FFetching = true;
    try {
        FetchRows();
        // SetRows is what fills FShared. A FetchRows that returns without having called it ends
        // here as an error, not as an empty dataset.
        if (!FShared) Fail(DatabaseTexts::MissingData);
    } catch (...) {
        FFetching = false;
        // Rows may already be in place when the error comes. FState is still dsInactive, so
        // dropping them is enough to be closed again.
        LeaveRows();
        throw;
    }
    FFetching = false;
    Opened();
}

void TDataSet::Opened() {
    FState = dsBrowse;
    TellState();
    Scrolled();
}

void TDataSet::Close() {
    if (!Active()) return;
    LeaveRows();
    // The state changes before details are told: ReadMaster asks the master's Active and must find
    // it closed.
    FState = dsInactive;
    RowsReleased();
    TellDetails();
    TellData();
    TellState();
}

void TDataSet::Refresh() {
    CheckOpen();
    EndEdit();
    RemakeView(FRow);
    Scrolled();
}

void TDataSet::SetRows(TDataPacket rows) {
    auto shared = std::make_shared<TSharedRows>(std::move(rows.Rows));
    // The log switch belongs to the shared rows and these are new ones, so it is carried over
    // before the old ones are left.
    shared->SetLogs(LogsChanges());
    StandOn(std::move(shared), std::move(rows.Fields), FFetching);
    if (!FFetching) Opened();
}

void TDataSet::ShareRows(TDataSet& source, TFieldDefs structure) {
    source.CheckOpen();
    // Both datasets own the same TSharedRows from here on, so the rows outlive whichever of the
    // two closes first.
    StandOn(source.FShared, std::move(structure), false);
    Opened();
}

void TDataSet::ReplaceRows(TDataPacket rows, const QString& keyFields) {
    CheckOpen();
    // Number and key are read while the old rows and fields are still there; StandOn replaces
    // both.
    const int number = RecNo();
    QVariantList key;
    if (number > 0) {
        for (int place : FieldList(keyFields).Places) key.push_back(FFields[std::size_t(place)]->Value());
    }
    auto shared = std::make_shared<TSharedRows>(std::move(rows.Rows));
    shared->SetLogs(LogsChanges());
    StandOn(std::move(shared), std::move(rows.Fields), false);
    FState = dsBrowse;
    const TFieldList& fields = FieldList(keyFields);
    // The sizes differ when the new structure has lost a key field: "A;B" gave two values, but
    // with only A left there is one place, and no search by half a key is made.
    const TRow row = key.isEmpty() || key.size() != qsizetype(fields.Places.size()) ? NoRow : FindRow(fields, key, {});
    if (row != NoRow) {
        StandOnRow(row);
    } else if (number > 1 && FView->Count() > 0) {
        // StandOn already went to the first row, so number 1 needs no step of its own.
        StandOnNumber(number);
    }
    TellState();
    Scrolled();
}

TDataPacket TDataSet::CopyRows() const {
    CheckOpen();
    // Calculated fields have a definition but no column. With five definitions and three columns,
    // the last two definitions are cut off.
    TDataPacket packet{FStructure, FShared->Copy(), {}};
    while (packet.Fields.Count() > packet.Rows.ColumnCount()) packet.Fields.Delete(packet.Fields.Count() - 1);
    return packet;
}

const TRows& TDataSet::Rows() const { return *FRows; }

// Everything that may be refused comes first, so that a dataset never stands half on new rows.
void TDataSet::StandOn(std::shared_ptr<TSharedRows> rows, TFieldDefs structure, bool strict) {
    // Runs one step that may refuse. If the error is not let out, the step's result keeps its
    // empty default and drop forgets the text behind it.
    const auto accept = [&](const auto& make, const auto& drop) {
        try {
            make();
        } catch (const EDatabaseError& e) {
            if (strict) throw;
            TNVLog::ScrieInLog(e.Message());
            drop();
        }
    };
    TFilter filter;
    std::vector<TOrderField> order;
    accept([&] { filter = FFilterText.isEmpty() ? TFilter() : TFilter::Compile(FFilterText, structure); },
           [&] { FFilterText.clear(); });
    accept([&] { order = FindOrder(structure); }, [&] { FIndexFieldNames.clear(); });

    // Takes the new order and structure, as FOrder and FStructure still describe the old rows. It
    // stands outside accept, so a missing master field raises even when strict is false.
    TMasterLink link = ReadMaster(order, structure);

    LeaveRows();
    FShared = std::move(rows);
    FRows = &FShared->Rows();
    FShared->Attach(this);
    TakeStructure(std::move(structure));
    *FFilter = std::move(filter);
    FOrder = std::move(order);
    FLink = std::move(link);
    MakeView();
    StandOnFirst();
}

// May be called without rows. FStructure and FFields stay, so fields can still be found by name on
// a closed dataset.
void TDataSet::LeaveRows() {
    if (FEdit) DropEdit();
    FCalculated.reset();
    FView.reset();
    FRow = FRowBefore = NoRow;
    FBof = FEof = true;
    FRows = nullptr;
    if (!FShared) return;
    // Remembers the log switch, which would otherwise go with the shared rows.
    FLogging = FShared->Logs();
    FShared->Detach(this);
    FShared.reset();
}

void TDataSet::EmptyRows() {
    CheckOpen();
    DropEdit();
    FState = dsBrowse;
    // Clears the rows in place, so FShared, structure and field objects stay as they are.
    FShared->Clear();
    FCalculated.reset();
    StandOnFirst();
    FShared->TellReplaced(this);
    TellState();
    Scrolled();
}

// ---- Fields ----------------------------------------------------------------------------------------------------------

// Field objects stay where name and type stay: callers hold them, and they carry settings.
void TDataSet::TakeStructure(TFieldDefs structure) {
    static std::atomic<quint64> lastStamp{0};
    FStructureStamp = ++lastStamp;
    // Kept lists hold places in the old FFields and would now name the wrong fields.
    FFieldLists.clear();
    FRequired.clear();
    FEdit = std::make_unique<TRowEdit>(structure.Count());
    std::vector<std::unique_ptr<TField>> fields;
    fields.reserve(std::size_t(structure.Count()));
    for (int i = 0; i < structure.Count(); ++i) {
        const TFieldDef& def = structure[i];
        if (def.Required && !def.Calculated) FRequired.push_back(i);
        // Tries the same place first, then the name table, which still describes the old fields.
        TField* known = i < FieldCount() && FFields[std::size_t(i)] && FFields[std::size_t(i)]->FieldName() == def.Name
                            ? FFields[std::size_t(i)].get()
                            : FindField(def.Name);
        if (known && known->DataType() == def.DataType) {
            // FIndex is still the old place, as renumbering waits until after the loop. The move
            // leaves a null there, which FindField skips, so a second definition of the same name
            // gets a field of its own.
            fields.push_back(std::move(FFields[std::size_t(known->FIndex)]));
            known->FDef = def;
        } else {
            fields.emplace_back(new TField(*this, def, i));
        }
    }
    // Fields that were not taken over end here, and pointers to them go bad.
    FFields = std::move(fields);
    FStructure = std::move(structure);

    // A power of two lets size - 1 serve as mask, and twice the field count leaves free slots to
    // end a search. Nine fields need 18 and get 32.
    std::size_t size = 16;
    while (size < 2 * FFields.size()) size *= 2;
    FNames.assign(size, 0);
    for (std::size_t i = 0; i < FFields.size(); ++i) {
        FFields[i]->FIndex = int(i);
        std::size_t at = HashName(FFields[i]->FieldName()) & (size - 1);
        while (FNames[at] != 0) at = (at + 1) & (size - 1);
        // Stores the place plus one, since 0 marks a free slot. Of two equal names the first in
        // the structure is found.
        FNames[at] = quint16(i + 1);
    }
}

TField& TDataSet::Fields(int i) const {
    if (i < 0 || i >= FieldCount()) Fail(DatabaseTexts::FieldNotFound, QString::number(i));
    return *FFields[std::size_t(i)];
}

TField* TDataSet::FindField(const QString& name) const {
    if (FNames.empty()) return nullptr;
    const std::size_t mask = FNames.size() - 1;
    for (std::size_t at = HashName(name) & mask; FNames[at] != 0; at = (at + 1) & mask) {
        TField* field = FFields[std::size_t(FNames[at]) - 1].get();
        if (field && SameName(field->FieldName(), name)) return field;
    }
    return nullptr;
}

TField& TDataSet::FieldByName(const QString& name) const {
    TField* field = FindField(name);
    if (!field) Fail(DatabaseTexts::FieldNotFound, name);
    return *field;
}

// With A and B at places 0 and 2, "A;X;B;Y" gives Places 0 and 2 and Missing "X". The reference
// points into FFieldLists, so it is good only until a call adds another list or the structure
// changes.
const TDataSet::TFieldList& TDataSet::FieldList(const QString& names) const {
    for (const TFieldList& list : FFieldLists) {
        if (list.Names == names) return list;
    }
    // The list added first makes room, however often it is used.
    if (FFieldLists.size() >= 16) FFieldLists.erase(FFieldLists.begin());
    TFieldList& list = FFieldLists.emplace_back();
    list.Names = names;
    for (const QString& part : names.split(u';', Qt::SkipEmptyParts)) {
        const QString name = part.trimmed();
        const TField* field = FindField(name);
        if (field) {
            list.Places.push_back(field->Index());
        } else if (list.Missing.isEmpty()) {
            list.Missing = name;
        }
    }
    return list;
}

// ---- Events ----------------------------------------------------------------------------------------------------------

// The handler may be replaced while it runs.
void TDataSet::Call(const std::function<void(TDataSet&)>& handler) {
    if (!handler) return;
    const auto running = handler;
    running(*this);
}

void TDataSet::Scrolled() {
    if (!FSources.empty()) {
        TellDetails();
        TellData();
    }
    if (!AfterScroll || FScrolling) return;
    // Clears the flag also when the handler raises; otherwise AfterScroll would stay silent from
    // then on.
    struct TRunning {
        bool& Flag;
        explicit TRunning(bool& flag) : Flag(flag) { Flag = true; }
        ~TRunning() { Flag = false; }
    } running(FScrolling);
    Call(AfterScroll);
}

void TDataSet::EnableControls() {
    // A call at 0 is ignored. With two locks running, the first call goes from 2 to 1 and tells
    // nobody.
    if (FControlsDisabled == 0 || --FControlsDisabled > 0) return;
    TellData();
    // A state that left dsBrowse and came back while controls were disabled is not told.
    if (FStateTold != FState) TellState();
}

namespace {
// Calls each source that is still there: what one does may end others.
template <class TCall>
void ForEach(const std::vector<TDataSource*>& sources, const TCall& call) {
    // The copy keeps the loop valid while the list changes, and the look-up in the live list comes
    // before a pointer is used. Sources added meanwhile are not called.
    const std::vector<TDataSource*> copy = sources;
    for (TDataSource* source : copy) {
        if (std::find(sources.begin(), sources.end(), source) != sources.end()) call(*source);
    }
}
} // namespace

void TDataSet::TellData(TField* field) {
    if (FSources.empty() || FControlsDisabled > 0) return;
    ForEach(FSources, [field](TDataSource& source) { source.NotifyData(field); });
}

void TDataSet::TellState() {
    if (FControlsDisabled > 0) return;
    FStateTold = FState;
    if (!FSources.empty()) ForEach(FSources, [](TDataSource& source) { source.NotifyState(); });
}

void TDataSet::CollectTyped() {
    if (!FSources.empty()) ForEach(FSources, [](TDataSource& source) { source.CollectTyped(); });
}

// Pays no heed to FControlsDisabled: details follow their master also while its controls are
// silent.
void TDataSet::TellDetails() {
    if (FSources.empty()) return;
    ForEach(FSources, [](TDataSource& source) {
        const std::vector<TDataSet*> details = source.FDetails;
        for (TDataSet* detail : details) {
            if (std::find(source.FDetails.begin(), source.FDetails.end(), detail) != source.FDetails.end())
                detail->MasterMoved();
        }
    });
}

// ---- Master and detail -----------------------------------------------------------------------------------------------

void TDataSet::SetMasterSource(TDataSource* source) {
    if (source == FMasterSource) return;
    // Walks up the chain of masters before anything is changed. If B is a detail of A, giving A a
    // source on B leads from B back to A and raises.
    for (const TDataSource* s = source; s && s->FDataSet; s = s->FDataSet->FMasterSource) {
        if (s->FDataSet == this) Fail(DatabaseTexts::CircularLink);
    }
    if (FMasterSource) std::erase(FMasterSource->FDetails, this);
    FMasterSource = source;
    if (source) source->FDetails.push_back(this);
    MasterMoved();
}

void TDataSet::SetMasterFields(const QString& fields) {
    const QString before = std::exchange(FMasterFields, fields);
    try {
        // Only a check, its result is dropped: ReadMaster reads FMasterFields, so the new text
        // must be in place first and is put back on an error.
        if (Active()) ReadMaster(FOrder, FStructure);
    } catch (...) {
        FMasterFields = before;
        throw;
    }
    MasterMoved();
}

TDataSet::TMasterLink TDataSet::ReadMaster(const TOrderFields& order, const TFieldDefs& structure) const {
    TMasterLink link;
    const TDataSet* master = FMasterSource ? FMasterSource->FDataSet : nullptr;
    // An unlinked link means no restriction, also when this dataset has no order to match the
    // master's fields against.
    if (!master || !master->Active() || order.empty()) return link;
    const TFieldList& fields = master->FieldList(FMasterFields);
    if (!fields.Missing.isEmpty()) master->Fail(DatabaseTexts::FieldNotFound, fields.Missing);
    link.Linked = !fields.Places.empty();
    link.Empty = link.Linked && master->IsEmpty();
    // Fields are paired by position and surplus ones ignored: master fields "A" with order "X;Y"
    // restrict X alone. A value that gives no key cell for its column leaves the view empty.
    for (std::size_t i = 0; i < std::min(fields.Places.size(), order.size()) && !link.Empty; ++i) {
        const QVariant value = master->FFields[std::size_t(fields.Places[i])]->Value();
        if (auto cell = VariantInKey(value, structure[order[i].Column]))
            link.Key.push_back(std::move(*cell));
        else
            link.Empty = true;
    }
    return link;
}

void TDataSet::MasterMoved(bool silent) {
    if (!Active()) return;
    if (!silent) EndEdit();
    TMasterLink link = ReadMaster(FOrder, FStructure);
    // A master row with the same key values leaves view and cursor alone, though a running edit
    // has already been ended above.
    if (link == FLink) return;
    FLink = std::move(link);
    MakeView();
    if (silent && (FRow != NoRow || FState == dsInsert))
        return; // without master all rows are there, and an edit may run
    StandOnFirst();
    if (!silent) Scrolled();
}

bool TDataSet::RowPasses(const TRowView&) const { return true; }
