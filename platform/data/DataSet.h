// What every caller sees of rows, wherever they come from: fields by name, a current row, edits, search, a filter, an
// order, events. A dataset and all that hangs on it belong to one thread.
#pragma once

#include "platform/base/ScriptVisible.h"
#include "platform/base/Set.h"
#include "platform/data/Bookmark.h"
#include "platform/data/DatabaseError.h"
#include "platform/data/Field.h"
#include "platform/data/RowChange.h"
#include "platform/data/RowCursor.h"

#include <QVariant>
#include <functional>
#include <memory>
#include <vector>

class TDataSource;
class TFilter;
class TRowEdit;
class TRowOrder;
class TRows;
class TRowView;
class TSharedRows;
struct TDataPacket;
struct TOrderField;

enum TDataSetState { dsInactive, dsBrowse, dsEdit, dsInsert };
enum TLocateOption { loCaseInsensitive, loPartialKey };
enum TDataAction { daFail, daAbort };

class TDataSet : public ScriptVisible, private IRowCursor {
public:
    ~TDataSet() override;
    TDataSet(const TDataSet&) = delete;
    TDataSet& operator=(const TDataSet&) = delete;

    const QString& Name() const { return FName; } // component name, for messages and look-ups
    void SetName(const QString& v) { FName = v; }

    bool Active() const { return FState != dsInactive; }
    void SetActive(bool v);
    void Open();
    void Close();           // discards a running edit; who wants it saved posts first
    virtual void Refresh(); // keeps the current row when it still exists
    TDataSetState State() const { return FState; }
    bool Modified() const { return FModified; } // the running edit wrote something
    bool ReadOnly() const { return FReadOnly; }
    void SetReadOnly(bool v) { FReadOnly = v; }

    // Field names are found without regard to case. Calculated fields stand behind the others.
    int FieldCount() const { return int(FFields.size()); }
    TField& Fields(int i) const;
    TField* FindField(const QString& name) const;   // null when absent
    TField& FieldByName(const QString& name) const; // EDatabaseError when absent
    // Changes whenever the fields may have changed, and no two datasets share one: tells whether kept fields are good.
    quint64 StructureStamp() const { return FStructureStamp; }

    // Moving. Every move, search, Append, Insert, change of filter or order and Refresh first ends a running edit: a
    // modified row is posted, an unmodified one dropped.
    void First();
    void Last();
    void Next();       // on the last row: it stays current, Eof
    void Prior();      // on the first row: it stays current, Bof
    int MoveBy(int n); // rows really moved
    bool Bof() const { return FBof; }
    bool Eof() const { return FEof; }
    bool IsEmpty() const;       // no row to read: neither in the view nor just being inserted
    int RecordCount() const;    // rows of the view, without an unposted new one
    int RecNo() const;          // from 1; 0 without a row or on an unposted new one
    void SetRecNo(int n);       // outside the view: its nearest end
    int NewRecNo() const;       // where an unposted new row stands among the others, from 1; 0 without one
    int GetRecordIndex() const; // from 0; -1 when closed
    void SetRecordIndex(int n);

    // Editing.
    void Edit();   // in an empty view: Append
    void Append(); // a row of Nulls; a detail's fields take the master's values
    void Insert(); // without an order the new row comes before the current one, else as Append
    void Post();   // an error keeps state and values: correct and post again, or cancel
    void Cancel();
    void Delete(); // the next row becomes current; after the last one the row before it, with Eof

    // Searching. Both answer whether a row was found; when not, the cursor stays where it was.
    // Locate: the first row of the view whose named fields ("A;B") equal the values. A missing field finds nothing.
    bool Locate(const QString& fields, const QVariantList& values, TSet<TLocateOption> options = {});
    bool Locate(const QString& fields, std::initializer_list<QVariant> values, TSet<TLocateOption> options = {});
    bool Locate(const QString& field, const QVariant& value,
                TSet<TLocateOption> options = {}); // a list counts as the list of values
    // FindKey: by all or the first fields of the current order.
    bool FindKey(const QVariantList& values);

    // The view: rows that pass the filter (see Filter.h) and belong to the master's row, in order. A text that is refused
    // raises and changes nothing. Setting filter or switch goes to the first row, also with the value it had.
    QString Filter() const { return FFilterText; }
    void SetFilter(const QString& text);
    bool Filtered() const { return FFiltered; }
    void SetFiltered(bool v);
    QString IndexFieldNames() const { return FIndexFieldNames; } // "A;B;C", empty: the order in which rows came in
    virtual void SetIndexFieldNames(const QString& fields);      // keeps the current row

    TBookmark GetBookmark() const;         // of the current row; none in an empty view and on an unposted new row
    bool BookmarkValid(TBookmark b) const; // the row is there and in the view
    void GotoBookmark(TBookmark b);        // EDatabaseError when it is not
    // For loops that change rows of their own view: for (TBookmark b : ds.VisibleRows()) { ds.GotoBookmark(b); ... }
    std::vector<TBookmark> VisibleRows() const;
    // Any row without moving the cursor. REQUIRES a bookmark of a row that is there.
    TRowView Row(TBookmark b) const;

    // Silences only data sources; nested. At the last EnableControls they get one change.
    void DisableControls() { ++FControlsDisabled; }
    void EnableControls();
    bool ControlsDisabled() const { return FControlsDisabled > 0; }

    // Detail of another dataset: the view holds the rows whose first order fields equal the master's current values of
    // the master fields ("A;B"). An empty master gives none, a closed one or no source all rows.
    void SetMasterSource(TDataSource* source);
    TDataSource* MasterSource() const { return FMasterSource; }
    QString MasterFields() const { return FMasterFields; }
    void SetMasterFields(const QString& fields);

    // Handlers are replaced, removed and called by hand at any time, also from inside themselves. AfterScroll runs after
    // Open, every move, search or change of view that succeeded, Append, Delete and Cancel of a new row, also while
    // controls are disabled; it may move other datasets, not its own. OnCalcFields may write only calculated fields.
    std::function<void(TDataSet&)> BeforePost, AfterInsert, AfterScroll, OnCalcFields;
    std::function<TDataAction(TDataSet&, const EDatabaseError&)> OnPostError; // daAbort: EAbort leaves Post instead

protected:
    TDataSet();

    // --- What a class of datasets supplies. ---

    // For Open: gets the rows and gives them to SetRows. When it raises, the dataset stays closed.
    virtual void FetchRows() = 0;
    virtual void RowsReleased() {} // after Close
    // Whether the rows of an open dataset come from elsewhere now: Open then closes it and gets them anew.
    virtual bool SourceChanged() const { return false; }
    // A subclass's own criteria, asked beside the filter text while Filtered. It must not raise, and the subclass calls
    // CriteriaChanged when the answers may have changed.
    virtual bool RowPasses(const TRowView& row) const;
    // A new row before AfterInsert: default values, written with SetInitial.
    virtual void InitNewRow() {}
    // After BeforePost, before any check: last changes of what the running edit wrote.
    virtual void BeforeStore() {}
    // Before a row is stored; "row" is ~0 for a new one. Raises when its values break a rule between rows.
    virtual void CheckKeys(quint32 row, const TRowEdit& values) const;
    // The current order for a table with these fields; EDatabaseError for an unknown one.
    virtual std::vector<TOrderField> FindOrder(const TFieldDefs& structure) const;
    // A post or delete that passed all checks, before the rows take it. What it raises leaves the edit open and the rows
    // as they were. Not called for an edit that changed nothing.
    virtual void WriteChange(TRowChange& change);

    // --- What the engine does for them. ---

    // Replaces all rows and the structure and goes to the first row; opens a closed dataset. Within FetchRows it leaves
    // the events to Open. Field objects and their settings stay where name and type stay; an order or filter that does not
    // fit the new fields is refused by Open, elsewhere dropped and logged. Calculated definitions may stand at the end.
    void SetRows(TDataPacket rows);
    // For Refresh of an open dataset: the cursor returns to the row with the same key, else to the same record number.
    void ReplaceRows(TDataPacket rows, const QString& keyFields);
    TDataPacket CopyRows() const; // all rows, sharing the columns

    const TFieldDefs& Structure() const { return FStructure; } // of the fields, calculated ones at the end
    const TRows& Rows() const;                                 // REQUIRES an open dataset
    void CriteriaChanged();                                    // makes the view anew and goes to its first row
    // Within InitNewRow: also into read-only fields, without event, and it does not count as Modified.
    void SetInitial(int field, const QVariant& value);
    // Within WriteChange: the next number of an ftAutoInc field, unless a value was written.
    void NumberNewRow(int field);
    // Within BeforeStore: cuts the blanks at the end of sized texts that the edit wrote.
    void TrimWrittenTexts();
    // New values for one row that was read again from its source: no edit, no event but data changes, not logged.
    void ReloadRow(TBookmark row, const QVariantList& values); // by field places
    [[noreturn]] void Fail(const char* text, const QString& first = {}, const QString& second = {}) const;

    // The log of changes: the first state of every row changed, deleted or added since it was last accepted. It belongs to
    // the rows, clones share it.
    bool LogsChanges() const;
    void SetLogsChanges(bool v); // switching off accepts
    int LoggedCount() const;
    TUpdateStatus RowStatus() const;         // of the current row
    std::vector<TRowChange> LoggedChanges(); // in the order of the first change of each row
    void AcceptChanges();
    void RevertChanges();

    // --- For TClientDataSet: orders beyond IndexFieldNames, and clones. ---
    void UseOrder(const QString& indexFieldNames, std::vector<TOrderField> fields); // keeps the current row
    const std::vector<TOrderField>& OrderInUse() const { return FOrder; }
    std::vector<TOrderField> OrderOf(const QString& fields, const TFieldDefs& structure) const;
    void ShareRows(TDataSet& source, TFieldDefs structure); // REQUIRES this one closed; opens it on the source's rows
    TSharedRows& Shared() const { return *FShared; }        // REQUIRES an open dataset
    void EmptyRows();
    void EndEdit(); // posts a modified row, drops an unmodified one

private:
    friend class TDataSource;
    friend class TField;
    friend class TRowChange;
    friend class TRowLook;
    struct TFieldList; // fields named in one text, looked up once
    struct TCalculated;
    struct TMasterLink { // how a master restricts the view
        bool Linked = false;
        bool Empty = false;     // to nothing
        std::vector<TCell> Key; // to the rows whose first order fields have these values
        friend bool operator==(const TMasterLink&, const TMasterLink&) = default;
    };

    // As told by the shared rows.
    void RowChanged(quint32 row) override;
    void RowsReplaced() override;

    // Structure.
    void StandOn(std::shared_ptr<TSharedRows> rows, TFieldDefs structure, bool strict);
    void LeaveRows();
    void TakeStructure(TFieldDefs structure);
    const TFieldList& FieldList(const QString& names) const;
    void CheckOpen() const;
    void Opened(); // the events of Open

    // The view and the cursor in it.
    void MakeView();
    void RemakeView(quint32 row); // and stands on that row if it is there, else on the first one
    std::vector<quint32> Candidates(bool& sorted) const;
    bool Accepts(quint32 row) const;
    bool InView(quint32 row) const;
    TMasterLink ReadMaster(const std::vector<TOrderField>& order, const TFieldDefs& structure) const;
    void MasterMoved(bool silent = false);
    void StandAt(int leaf, int at);
    void StandOnFirst();
    void StandOnNumber(int number);
    void StandOnRow(quint32 row);
    void StandAfter(quint32 row, bool isNew); // one that is not in the view; else on the last one, with Eof
    bool Step(int direction);
    quint32 FindRow(const TFieldList& fields, const QVariantList& values, TSet<TLocateOption> options) const;

    // Editing.
    void CheckWritable() const;
    void BeginInsert(bool before);
    bool Store();
    void DropEdit();
    void Write(TField& field, TCell value);
    bool IsWritten(int field) const;
    TCell ValueOf(int field) const;
    TCell CalculatedValue(int field) const;
    void WriteCalculated(TField& field, TCell value);

    // Events.
    void Scrolled();
    void Call(const std::function<void(TDataSet&)>& handler);
    void CollectTyped();
    void TellData(TField* field = nullptr);
    void TellState();
    void TellDetails();

    QString FName;
    TDataSetState FState = dsInactive;
    bool FModified = false;
    bool FReadOnly = false;
    bool FBof = true;
    bool FEof = true;
    bool FFiltered = false;
    bool FFetching = false;
    bool FScrolling = false; // AfterScroll runs: moves that its handler makes don't call it again
    bool FPosting = false;
    bool FLogging = false; // while closed
    int FControlsDisabled = 0;
    TDataSetState FStateTold = dsInactive; // to the data sources

    const TRows* FRows = nullptr;     // those of FShared
    quint32 FRow = ~quint32(0);       // the row that fields read; none in an empty view and on a new row
    quint32 FRowBefore = ~quint32(0); // current before the new row
    bool FInsertBefore = false;       // the new row comes before it
    std::unique_ptr<TRowEdit> FEdit;  // what the running edit wrote
    std::unique_ptr<TCalculated> FCalculated;
    std::shared_ptr<TSharedRows> FShared;
    std::shared_ptr<const TRowOrder> FView;
    mutable int FLeaf = 0, FAt = 0; // where FRow stands in FView, good while its version is
    mutable quint64 FPlaceVersion = 0;

    TFieldDefs FStructure;
    quint64 FStructureStamp = 0;
    std::vector<std::unique_ptr<TField>> FFields;
    std::vector<quint16> FNames; // hash table of the fields by name
    std::vector<int> FRequired;
    mutable std::vector<TFieldList> FFieldLists;

    QString FFilterText;
    std::unique_ptr<TFilter> FFilter;
    QString FIndexFieldNames;
    std::vector<TOrderField> FOrder;

    std::vector<TDataSource*> FSources;
    TDataSource* FMasterSource = nullptr;
    QString FMasterFields;
    TMasterLink FLink;
};

// Disables the controls of a dataset for a block of code.
class TControlsLock {
public:
    explicit TControlsLock(TDataSet& ds) : FDataSet(ds) { ds.DisableControls(); }
    ~TControlsLock() { FDataSet.EnableControls(); }
    TControlsLock(const TControlsLock&) = delete;
    TControlsLock& operator=(const TControlsLock&) = delete;

private:
    TDataSet& FDataSet;
};

// While one lives, fields read another row of the view, as stored: for showing rows beside the current one. The cursor and a
// running edit stay as they are and nobody is told. REQUIRES 1 <= recNo <= RecordCount, and nothing but reading meanwhile.
class TRowLook {
public:
    TRowLook(TDataSet& ds, int recNo);
    ~TRowLook();
    TRowLook(const TRowLook&) = delete;
    TRowLook& operator=(const TRowLook&) = delete;

private:
    TDataSet& FDataSet;
    const TDataSetState FState;
    const quint32 FRow;
    const int FLeaf, FAt;
    const quint64 FPlaceVersion;
};
