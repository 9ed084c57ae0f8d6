// Opens a statement as a dataset, and knows which of its fields are columns of the table behind it.
#include "platform/sql/SqlDataSet.h"

#include "platform/base/TextRules.h"
#include "platform/data/DataPacket.h"
#include "platform/sql/SqlCatalogue.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlReader.h"

#include <algorithm>

void TSqlDataSet::SetConnection(TSqlConnection* c) {
    if (c == FConnection) return;
    Close();
    FConnection = c;
}

TSqlParams& TSqlDataSet::Params() {
    if (SourceChanged()) Close();
    return FStatement.Params(FConnection);
}

// Read begins with this, so what follows there may use FConnection without asking whether it is
// set.
void TSqlDataSet::Prepare() {
    if (!FConnection) throw EDatabaseError(Name() + u": the dataset has no connection"_s);
    if (FStatement.IsEmpty()) throw EDatabaseError(Name() + u": the dataset has no SQL text or table name"_s);
    FStatement.Read(FConnection);
    FPrepared = true;
}

void TSqlDataSet::SetFieldType(const QString& field, TFieldType t, int size) {
    // Makes JudgeFields walk the fields again, even when the next result has the same shape and
    // Read returns early.
    FShapeJudged = false;
    // Drops the earlier setting first, so a field has at most one; with ftUnknown nothing is added
    // and the declared type counts again.
    std::erase_if(FFieldTypes, [&](const TFieldDef& def) { return SameName(def.Name, field); });
    if (t != ftUnknown) FFieldTypes.push_back({field, t, size, 0, false, false});
}

// ---- Reading ---------------------------------------------------------------------------------------------------------

TDataPacket TSqlDataSet::Read() {
    Prepare();
    FOpened = FStatement.Lines();
    TSqlReader reader(FFieldTypes);
    FConnection->Run(FStatement.Read(FConnection), FStatement.Params(FConnection), &reader);
    TDataPacket rows = reader.Finish();
    if (rows.Fields.Count() == 0) throw EDatabaseError(Name() + u": the statement gives no rows"_s);

    // Only the bare name is compared: for "nvtalvik.Posturi" it is "Posturi".
    const QString target = SplitSqlName(FConnection->Kind(), TargetTable()).Name;
    // FOrigins depends on the shape and the table, so it stands while both are the same. FShape
    // keeps the old shape alive, so a new one cannot turn up at its address.
    if (reader.Shape() == FShape && target == FOriginsFor) return rows;
    FShape = reader.Shape();
    FOriginsFor = target;
    FShapeJudged = false;
    FOrigins.clear();
    for (const TSqlResultColumn& column : FShape->Columns) {
        // FieldOf searches what this loop has found so far: SELECT Id, Id AS Second gives "Id" and
        // then an empty origin, which JudgeFields makes read-only.
        const bool own = !target.isEmpty() && SameName(SplitSqlName(FConnection->Kind(), column.Table).Name, target) &&
                         FieldOf(column.Origin) < 0; // a column selected twice is written by its first field
        FOrigins.push_back(own ? column.Origin : QString());
    }
    return rows;
}

void TSqlDataSet::FetchRows() {
    SetRows(Read());
    JudgeFields();
}

void TSqlDataSet::Refresh() {
    if (!Active()) Fail(DatabaseTexts::Closed);
    EndEdit();
    bool unique = false;
    // Worked out before Read, which may replace FOrigins. Without a row KeyNames does not look for
    // Nulls in the key.
    const QString key = KeyNames(nullptr, unique).join(u';');
    ReplaceRows(Read(), key);
    JudgeFields();
}

// Field settings stay over closing and opening, so each field is judged once for a statement.
void TSqlDataSet::JudgeFields() {
    const QString statement = TargetTable() + u'\n' + FStatement.Text();
    if (statement != FJudgedFor)
        FJudged.clear();
    else if (FShapeJudged)
        return;
    FJudgedFor = statement;
    FShapeJudged = true;
    for (int i = 0; i < int(FOrigins.size()); ++i) {
        TField& field = Fields(i);
        // An entry remembers the type a field had when it was judged. While that stays the same
        // the field is passed over, so a SetReadOnly(false) from outside outlives closing and
        // opening; a new type, table or text judges it again.
        TFieldType& judged = FJudged[field.FieldName().toLower()];
        if (judged == field.DataType()) continue;
        judged = field.DataType();
        field.SetReadOnly(FOrigins[std::size_t(i)].isEmpty());
    }
}

QString TSqlDataSet::TargetTable() {
    if (!FUpdatingTable.isEmpty()) return FUpdatingTable;
    const QString table = Table();
    return table.isEmpty() ? FStatement.Read(FConnection).OnlyTable() : table;
}

void TSqlDataSet::SetUpdatingTable(const QString& tabel) { FUpdatingTable = tabel; }

int TSqlDataSet::FieldOf(const QString& column) const {
    const auto found =
        std::find_if(FOrigins.begin(), FOrigins.end(), [&](const QString& o) { return SameName(o, column); });
    return found == FOrigins.end() ? -1 : int(found - FOrigins.begin());
}

// ---- New rows --------------------------------------------------------------------------------------------------------

namespace {
// A constant in the server's spelling: 'x'::character varying, ((0)), N'x'. Nothing for expressions, which the server
// computes itself for a column that is left out.
QVariant ConstantOf(QString text, TFieldType type) {
    // Each round takes off one pair: ((0)) becomes (0), then 0.
    text = text.trimmed();
    while (text.startsWith(u'(') && text.endsWith(u')')) text = text.mid(1, text.size() - 2).trimmed();
    if (text.startsWith(u"N'"_s)) text.remove(0, 1);
    if (text.startsWith(u'\'')) {
        // The last quote ends the text, so a cast behind it falls away: 'x'::character varying
        // gives x, and 'it''s' gives it's. A lone quote, where end is 0, gives nothing.
        const qsizetype end = text.lastIndexOf(u'\'');
        return end > 0 ? text.mid(1, end - 1).replace(u"''"_s, u"'"_s) : QVariant();
    }
    bool number = false;
    text.toDouble(&number);
    if (number) return text;
    // MySQL tells texts without quotes.
    const bool plain = KindOf(type) == ckText && !text.isEmpty() && !text.contains(u'(') &&
                       text.compare(u"NULL", Qt::CaseInsensitive) != 0;
    return plain ? QVariant(text) : QVariant();
}
} // namespace

void TSqlDataSet::InitNewRow() {
    if (!FDefaultValues || !FConnection) return;
    const QString table = TargetTable();
    if (table.isEmpty()) return;
    for (const TSqlColumn& column : FConnection->GetColumns(table)) {
        const int field = FieldOf(column.Name);
        const QVariant value = ConstantOf(column.Default, column.DataType);
        // A value the row already has is kept, and a column that is not among the fields is passed
        // over.
        if (field >= 0 && value.isValid() && Fields(field).IsNull()) SetInitial(field, value);
    }
}

// ---- When changes are written ----------------------------------------------------------------------------------------

void TSqlDataSet::SetLocalUpdates(bool v) {
    EndEdit(); // by the rule under which it began
    FLocalUpdates = v;
}

void TSqlDataSet::SetCachedUpdates(bool v) {
    if (v == FCachedUpdates) return;
    EndEdit();
    // Must come before the flag changes, since CancelUpdates does nothing once FCachedUpdates is
    // off.
    if (!v) CancelUpdates();
    FCachedUpdates = v;
    SetLogsChanges(v);
}

void TSqlDataSet::WriteChange(TRowChange& change) {
    if (FLocalUpdates || FCachedUpdates) return;
    const TNumber number = Write(change);
    // Field is -1 when the server gave no number; otherwise the change takes over the generated
    // one.
    if (number.Field >= 0) change.SetNewValue(number.Field, number.Value);
}

void TSqlDataSet::ApplyUpdates() {
    EndEdit();
    std::vector<TRowChange> changes = LoggedChanges();
    if (changes.empty()) return;
    std::vector<TNumber> numbers;
    FConnection->AllOrNothing([&] {
        // Keeps numbers[i] paired with changes[i] should the work start over.
        numbers.clear();
        for (const TRowChange& change : changes) numbers.push_back(Write(change));
    });
    // Numbers go into the changes only after AllOrNothing has returned: when it raises, neither
    // this nor AcceptChanges is reached, and the changes stay pending.
    for (std::size_t i = 0; i < changes.size(); ++i) {
        if (numbers[i].Field >= 0) changes[i].SetNewValue(numbers[i].Field, numbers[i].Value);
    }
    AcceptChanges();
}

void TSqlDataSet::CancelUpdates() {
    if (FCachedUpdates && UpdatesPending()) RevertChanges();
}
