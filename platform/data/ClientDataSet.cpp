// The table in memory: its definitions, named indexes, clones, and its way to files and back.
#include "platform/data/ClientDataSet.h"

#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "platform/data/DataPacket.h"
#include "platform/data/SharedRows.h"

#include <QFile>
#include <QSaveFile>
#include <QSet>
#include <algorithm>

// Turns whole tables into open ones and back, and resolves index definitions into orders of column
// numbers. Loading from a file, a stream or another table ends in SetContents, which hands the
// packet to SetRows; CloneCursor shares the source's rows through ShareRows instead. FIndexDefs
// holds the named definitions, while FAlwaysUnique pairs some of those names with resolved orders
// that CheckKeys tests even when another order is current. Such column numbers fit one structure
// only, so they are cleared, copied or resolved again whenever the structure is replaced.
struct TClientDataSet::TUniqueIndex {
    QString Name;
    TOrderFields Order;
};

TClientDataSet::TClientDataSet() { SetLogsChanges(true); }

TClientDataSet::~TClientDataSet() = default;

// ---- Structure and contents ------------------------------------------------------------------------------------------

void TClientDataSet::CreateDataSet() {
    if (FFieldDefs.StoredCount() == 0) Fail(DatabaseTexts::NoFields);
    // Names are compared case-folded, so "Id" and "ID" count as the same field.
    QSet<QString> names;
    for (const TFieldDef& def : FFieldDefs) {
        const QString name = def.Name.toCaseFolded();
        if (names.contains(name)) Fail(DatabaseTexts::DuplicateField, def.Name);
        names.insert(name);
    }
    // Closed only after the checks, so a refused definition leaves the open table as it was.
    Close();
    // These orders hold column numbers of the former structure. The definitions themselves stay in
    // FIndexDefs and are then enforced only while current.
    FAlwaysUnique.clear();
    SetRows({FFieldDefs, TRows(FFieldDefs), {}});
}

void TClientDataSet::EmptyDataSet() { EmptyRows(); }

TDataPacket TClientDataSet::Contents() const { return CopyRows(); }

// Merges the object's own calculated fields into the arriving structure, fits the indexes to it
// and opens the rows. A field in the packet wins over a calculated one of the same name.
void TClientDataSet::SetContents(TDataPacket contents) {
    TFieldDefs fields = std::move(contents.Fields);
    for (const TFieldDef& def : FFieldDefs) { // calculated fields belong to this object
        if (def.Calculated && fields.IndexOf(def.Name) < 0) fields.Add(def);
    }
    // Runs backwards because Delete(i) moves the later definitions down by one.
    for (int i = FIndexDefs.Count() - 1; i >= 0; --i) {
        const auto unique = std::find_if(FAlwaysUnique.begin(), FAlwaysUnique.end(),
                                         [&](const TUniqueIndex& u) { return SameName(u.Name, FIndexDefs[i].Name); });
        try {
            // Resolved even for indexes that are not in FAlwaysUnique, since the exception is what
            // shows that a field is gone. For the others the new order is kept, as the same field
            // may stand in another column now.
            const TOrderFields order = IndexOrder(FIndexDefs[i], fields);
            if (unique != FAlwaysUnique.end()) unique->Order = order;
        } catch (const EDatabaseError& e) { // a field is missing now
            TNVLog::ScrieInLog(e.Message());
            if (unique != FAlwaysUnique.end()) FAlwaysUnique.erase(unique);
            FIndexDefs.Delete(i);
        }
    }
    // A copy, because FFieldDefs needs the list too. FFieldDefs is replaced last, once SetRows has
    // returned.
    contents.Fields = fields;
    SetRows(std::move(contents));
    FFieldDefs = std::move(fields);
}

void TClientDataSet::TakeContents(TClientDataSet& from) {
    if (&from == this) return;
    TDataPacket contents = from.Contents();
    // Closing first gives up the other side's share of the columns, so later writes here need not
    // copy them unless a clone still holds the rows.
    from.Close();
    SetContents(std::move(contents));
}

// Index definitions are always taken from the source, even with "keepSettings"; "reset" wins when
// both flags are set. The settings are made while this cursor is closed, so the index setters only
// note names and resolve no columns.
void TClientDataSet::CloneCursor(TClientDataSet& source, bool reset, bool keepSettings) {
    if (&source == this) return;
    if (!source.Active()) source.Fail(DatabaseTexts::Closed);
    Close();
    FIndexDefs = source.FIndexDefs;
    FAlwaysUnique = source.FAlwaysUnique;
    if (reset || !keepSettings) {
        SetIndexName(reset ? QString() : source.FIndexName);
        // Called only without an index name, because SetIndexFieldNames clears FIndexName and
        // would undo the line above.
        if (FIndexName.isEmpty()) SetIndexFieldNames(reset ? QString() : source.IndexFieldNames());
        SetFilter(reset ? QString() : source.Filter());
        SetFiltered(!reset && source.Filtered());
        SetMasterFields(reset ? QString() : source.MasterFields());
        SetMasterSource(reset ? nullptr : source.MasterSource());
    }
    // The source's stored fields come first and this object's calculated ones behind them; the
    // source's calculated fields are not taken over.
    TFieldDefs fields;
    for (const TFieldDef& def : source.Structure()) {
        if (!def.Calculated) fields.Add(def);
    }
    for (const TFieldDef& def : FFieldDefs) {
        if (def.Calculated && fields.IndexOf(def.Name) < 0) fields.Add(def);
    }
    ShareRows(source, fields);
    FFieldDefs = std::move(fields);
}

int TClientDataSet::ApplyUpdates(int) {
    MergeChangeLog();
    return 0;
}

void TClientDataSet::WriteChange(TRowChange& change) {
    if (change.Status() != usInserted) return;
    // ColumnCount covers the stored columns only; calculated fields stand behind them in
    // Structure() and have no cells.
    for (int i = 0; i < Rows().ColumnCount(); ++i) {
        if (Structure()[i].DataType == ftAutoInc) NumberNewRow(i);
    }
}

// ---- Indexes ---------------------------------------------------------------------------------------------------------

std::vector<TOrderField> TClientDataSet::IndexOrder(const TIndexDef& def, const TFieldDefs& structure) const {
    const auto namedIn = [&structure](const QString& fields, int column) {
        const QStringList names = fields.split(u';', Qt::SkipEmptyParts);
        return std::any_of(names.begin(), names.end(),
                           [&](const QString& name) { return structure.IndexOf(name.trimmed()) == column; });
    };
    std::vector<TOrderField> order = OrderOf(def.Fields, structure);
    for (TOrderField& field : order) {
        field.Descending = def.Options.Contains(ixDescending) || namedIn(def.DescFields, field.Column);
        field.IgnoreCase = def.Options.Contains(ixCaseInsensitive) || namedIn(def.CaseInsFields, field.Column);
    }
    return order;
}

// A name without a definition gives an empty order rather than an error, so an index name may be
// set before its index exists.
std::vector<TOrderField> TClientDataSet::FindOrder(const TFieldDefs& structure) const {
    if (FIndexName.isEmpty()) return TDataSet::FindOrder(structure);
    const int index = FIndexDefs.IndexOf(FIndexName);
    return index < 0 ? std::vector<TOrderField>() : IndexOrder(FIndexDefs[index], structure);
}

void TClientDataSet::AddIndex(const QString& name, const QString& fields, TSet<TIndexOption> options,
                              const QString& descFields, const QString& caseInsFields, int) {
    if (FIndexDefs.IndexOf(name) >= 0) Fail(DatabaseTexts::IndexExists, name);
    const TIndexDef def{name, fields, descFields, caseInsFields, options};
    TOrderFields order;
    if (Active()) {
        order = IndexOrder(def, Structure());
        // The row being edited must be in the table before its keys are compared. The order is
        // resolved earlier, so a missing field throws while the edit is still open.
        EndEdit();
        if (def.IsUnique() && Shared().HasRepeatedKeys(order))
            throw EDatabaseError(QLatin1String(DatabaseTexts::KeyViolation));
    }
    // Reached only after the test for repeated keys, so a refused index leaves no definition
    // behind.
    FIndexDefs.Add(def);
    // An index added while the table is closed gets no entry here and is enforced only while it is
    // the current order.
    if (Active() && def.IsUnique()) FAlwaysUnique.push_back({name, order});
    if (Active() && SameName(name, FIndexName)) UseOrder({}, order);
}

void TClientDataSet::DeleteIndex(const QString& name) {
    const int index = FIndexDefs.IndexOf(name);
    if (index < 0) Fail(DatabaseTexts::IndexNotFound, name);
    FIndexDefs.Delete(index);
    std::erase_if(FAlwaysUnique, [&name](const TUniqueIndex& u) { return SameName(u.Name, name); });
    if (SameName(name, FIndexName)) SetIndexName({});
}

// Resolves the order before ending the edit and changing the name, so a missing field leaves both
// as they were. An unknown name is kept, with an empty order.
void TClientDataSet::SetIndexName(const QString& name) {
    const int index = name.isEmpty() ? -1 : FIndexDefs.IndexOf(name);
    TOrderFields order;
    if (Active() && index >= 0) order = IndexOrder(FIndexDefs[index], Structure());
    EndEdit();
    FIndexName = name;
    UseOrder({}, std::move(order));
}

void TClientDataSet::SetIndexFieldNames(const QString& fields) {
    TOrderFields order;
    if (Active()) order = OrderOf(fields, Structure());
    EndEdit();
    FIndexName.clear();
    UseOrder(fields, std::move(order));
}

// Tests the current order if its definition is unique, then the orders in FAlwaysUnique. The
// current one is skipped in the second step, as it was tested already.
void TClientDataSet::CheckKeys(quint32 row, const TRowEdit& values) const {
    const auto check = [&](const TOrderFields& order) {
        if (Shared().KeyRepeats(order, row, values)) throw EDatabaseError(QLatin1String(DatabaseTexts::KeyViolation));
    };
    const int current = FIndexName.isEmpty() ? -1 : FIndexDefs.IndexOf(FIndexName);
    if (current >= 0 && FIndexDefs[current].IsUnique()) check(OrderInUse());
    for (const TUniqueIndex& unique : FAlwaysUnique) {
        if (!SameName(unique.Name, FIndexName)) check(unique.Order);
    }
}

// ---- Files -----------------------------------------------------------------------------------------------------------

void TClientDataSet::FetchRows() {
    if (FFileName.isEmpty()) Fail(DatabaseTexts::MissingData);
    ReadFile(FFileName);
}

void TClientDataSet::LoadFromStream(QIODevice& from) {
    Close();
    TDataPacket contents;
    CitesteDataPacket(from, contents);
    SetContents(std::move(contents));
}

void TClientDataSet::LoadFromFile(const QString& path) {
    Close();
    if (path.isEmpty() && FFileName.isEmpty()) Fail(DatabaseTexts::MissingData);
    ReadFile(path.isEmpty() ? FFileName : path);
}

void TClientDataSet::ReadFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw EDatabaseError(path + u": "_s + file.errorString());
    TDataPacket contents;
    try {
        // Read into a local packet, so SetContents gets only tables that were read to the end. The
        // reader knows a device but no path, hence the path is put before its message.
        CitesteDataPacket(file, contents);
    } catch (const EDatabaseError& e) {
        throw EDatabaseError(path + u": "_s + e.Message());
    }
    SetContents(std::move(contents));
}

void TClientDataSet::SaveToStream(QIODevice& to) {
    // Puts the row being edited into the table, so that it is saved too.
    EndEdit();
    ScrieDataPacket(to, Contents());
}

void TClientDataSet::SaveToFile(const QString& path) {
    const QString target = path.isEmpty() ? FFileName : path;
    if (target.isEmpty()) Fail(DatabaseTexts::MissingData);
    QSaveFile file(target); // beside the target, then in its place
    if (!file.open(QIODevice::WriteOnly)) throw EDatabaseError(target + u": "_s + file.errorString());
    // If this throws, "file" is destroyed without a commit and the target keeps its former
    // contents.
    SaveToStream(file);
    if (!file.commit()) throw EDatabaseError(target + u": "_s + file.errorString());
}
