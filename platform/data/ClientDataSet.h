// The table in memory: built from definitions, from a file or from a stream; with named indexes, clones and a change log.
#pragma once

#include "platform/data/DataSet.h"
#include "platform/data/IndexDefs.h"

class QIODevice;

// New code uses TKSClientDataSet (KSComponents/data/KSClientDataSet.h).
class TClientDataSet : public TDataSet {
public:
    TClientDataSet();
    ~TClientDataSet() override;

    // Definitions for CreateDataSet; after loading those of the rows. Calculated ones belong to the object, not to its
    // data: they stay through loading and are never saved.
    TFieldDefs& FieldDefs() { return FFieldDefs; }
    TIndexDefs& IndexDefs() { return FIndexDefs; }
    void CreateDataSet(); // an empty table from FieldDefs and IndexDefs, open; order, filter and events stay
    void EmptyDataSet();  // removes all rows; structure, indexes and settings stay

    // Named orders. A unique or primary one refuses rows with equal fields: EDatabaseError "Key violation.". One that
    // CreateDataSet made from IndexDefs does so only while it is the current order.
    void AddIndex(const QString& name, const QString& fields, TSet<TIndexOption> options = {},
                  const QString& descFields = {}, const QString& caseInsFields = {}, int groupingLevel = 0);
    void DeleteIndex(const QString& name);
    // The current order is IndexName or IndexFieldNames: setting one clears the other. A name set before its index exists
    // counts from then on.
    QString IndexName() const { return FIndexName; }
    void SetIndexName(const QString& name);
    void SetIndexFieldNames(const QString& fields) override;

    // Another cursor on the same rows, with its own row, order, filter, master and events. It takes over the source's
    // settings, none with "reset", or keeps its own. The rows live as long as a cursor on them; when the source loads,
    // creates or takes other rows, clones keep the old ones.
    void CloneCursor(TClientDataSet& source, bool reset = false, bool keepSettings = false);
    // Structure and rows change hands, "from" is closed afterwards. This object keeps its name, order, filter, log switch,
    // events and those index definitions whose fields exist.
    void TakeContents(TClientDataSet& from);

    // A whole table as a value: copies share the columns until one side writes. SetContents opens the table; what it keeps
    // is as in TakeContents.
    TDataPacket Contents() const;
    void SetContents(TDataPacket contents);

    bool LogChanges() const { return LogsChanges(); } // on at start; belongs to the rows, clones share it
    void SetLogChanges(bool v) { SetLogsChanges(v); } // switching off merges
    int ChangeCount() const { return LoggedCount(); }
    void MergeChangeLog() { AcceptChanges(); }
    void CancelUpdates() { RevertChanges(); }
    QString ProviderName() const { return FProviderName; }
    void SetProviderName(const QString& v) { FProviderName = v; }
    bool HasProvider() const { return !FProviderName.isEmpty(); }
    int ApplyUpdates(int maxErrors); // no providers exist here: MergeChangeLog, answers 0

    // Files and streams in the product's form (DataPacket.h). An error leaves the table closed.
    void LoadFromStream(QIODevice& from);        // from the current position; stands right behind the table afterwards
    void LoadFromFile(const QString& path = {}); // no path: FileName
    void SaveToStream(QIODevice& to);
    void SaveToFile(const QString& path = {}); // put in its place at the end: no reader meets half a table
    QString FileName() const { return FFileName; }
    void SetFileName(const QString& path) { FFileName = path; }

protected:
    void FetchRows() override; // loads FileName; without one "Missing data"
    void WriteChange(TRowChange& change) override;
    void CheckKeys(quint32 row, const TRowEdit& values) const override;
    std::vector<TOrderField> FindOrder(const TFieldDefs& structure) const override;

private:
    struct TUniqueIndex;
    std::vector<TOrderField> IndexOrder(const TIndexDef& def, const TFieldDefs& structure) const;
    void ReadFile(const QString& path);

    TFieldDefs FFieldDefs;
    TIndexDefs FIndexDefs;
    std::vector<TUniqueIndex> FAlwaysUnique; // those that AddIndex made
    QString FIndexName;
    QString FProviderName;
    QString FFileName;
};
