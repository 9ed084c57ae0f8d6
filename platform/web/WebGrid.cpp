// A row goes down as its key and then one cell for each column: the text, or the text and a colour.
#include "platform/web/WebGrid.h"

#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"
#include "platform/data/Filter.h"
#include "platform/web/WebSession.h"

namespace {
// An unposted new row has the key of no row.
QString KeyOf(TBookmark row) { return u"%1.%2"_s.arg(row.Row()).arg(row.Serial()); }
QString VisibilityName(const TWebColumn& column) { return u"Col.%1.V"_s.arg(column.Field); }

// Red stands in the lowest byte and CSS wants it first: 0x336699 becomes "#996633".
QString CssColor(TColor color) {
    const quint32 bgr = quint32(ColorToRGB(color));
    return QString::asprintf("#%02x%02x%02x", bgr & 0xff, bgr >> 8 & 0xff, bgr >> 16 & 0xff);
}

// Empty for a kind of field that is not filtered.
QString Condition(const TField& field, const QString& value) {
    // Both sides are compared in lower case and the value may stand anywhere: "Ab" looks for
    // "%ab%".
    if (KindOf(field.DataType()) == ckText)
        return u"LOWER(%1) LIKE %2"_s.arg(field.FieldName(), TextInFiltru(u'%' + value.toLower() + u'%'));
    if (KindOf(field.DataType()) == ckBytes || IsDateType(field.DataType()) || field.DataType() == ftBoolean) return {};
    const std::optional<double> number = TextInFloat(value, FormatSettings());
    if (!number) throw EConvertError(u"'%1' is not a valid number"_s.arg(value));
    return field.FieldName() + u'=' + NumarInFiltru(*number);
}
} // namespace

// Works on a copy of the filters and stores it only at the end. A value that is no number throws
// in Condition before the dataset is touched, and "filters" still holds the earlier values. An
// empty value removes the column's filter; the conditions of the other columns are built again and
// joined with AND.
void FiltreazaDataSetDupaColoana(TDataSet& dataSet, QMap<QString, QString>& filters, const QString& field,
                                 const QString& value) {
    QMap<QString, QString> changed = filters;
    value.isEmpty() ? void(changed.remove(field)) : void(changed.insert(field, value));
    QStringList conditions;
    for (const auto& [name, text] : changed.asKeyValueRange()) conditions << Condition(dataSet.FieldByName(name), text);
    // Kinds of field that are not filtered gave an empty condition, which would leave a stray AND
    // in the joined text.
    conditions.removeAll(QString());
    dataSet.SetFilter(conditions.join(u" AND "_s));
    dataSet.SetFiltered(true);
    filters = changed;
}

// In a new row the value is only written and the row stays unposted, so that its other cells can
// be filled in. In any other state the change is posted at once, and a failure in writing or
// posting cancels the edit before the error goes on to the caller.
void WriteCell(TDataSet& dataSet, const QString& field, const QVariant& value) {
    const auto write = [&] {
        TField& written = dataSet.FieldByName(field);
        value.typeId() == QMetaType::QString ? written.SetAsString(value.toString()) : written.SetValue(value);
    };
    if (dataSet.State() == dsInsert) return write();
    try {
        if (dataSet.State() == dsBrowse) dataSet.Edit();
        write();
        dataSet.Post();
    } catch (...) {
        dataSet.Cancel();
        throw;
    }
}

TWebGrid::TWebGrid(TWebPage& page, const QString& name) : TWebPart(page, name) {
    On(u"select"_s, [this](const QJsonObject& args) { GoTo(args); });
    On(u"edit"_s, [this](const QJsonObject& args) { Edit(args); });
    On(u"show"_s, [this](const QJsonObject& args) { Show(args); });
    On(u"sort"_s, [this](const QJsonObject& args) {
        // A request to sort is dropped unless the column allows it and the page has set Sort.
        if (const TWebColumn* column = Column(args); column && column->Sorts && Sort) Sort(column->Field);
    });
    On(u"filter"_s, [this](const QJsonObject& args) { Filter(args); });
    On(u"clearFilters"_s, [this] { ClearFilters(); });
}

void TWebGrid::SetDataSet(TDataSet* dataSet, const QString& cookie) {
    FDataSet = dataSet;
    FCookie = cookie.isEmpty() ? Page().PageName() + u'_' + PartName() : cookie;
    // Without this the columns and field pointers of the previous dataset could pass for those of
    // the new one, if their stamps happened to be equal.
    FStructure = 0;
}

bool TWebGrid::Showing() const { return FDataSet && FDataSet->Active(); }

// Fills FColumns and FFields side by side: the same index means the same column in both, and
// Render and Row count on it. FFields points at the dataset's own fields, so both lists are made
// again when its structure stamp changes. Without an open dataset they stay empty.
void TWebGrid::MakeColumns() {
    FColumns.clear();
    FFields.clear();
    FStructure = Showing() ? FDataSet->StructureStamp() : 0;
    if (!Showing()) return;
    // The cookie reads like "Col.Nume.V=1|Col.Data.V=0|"; a column not named in it keeps the
    // visibility it has.
    const QStringList stored = Page().Session().Cookie(FCookie).split(u'|');
    for (int i = 0; i < (Fields.isEmpty() ? FDataSet->FieldCount() : Fields.size()); ++i) {
        const TField& field = Fields.isEmpty() ? FDataSet->Fields(i) : FDataSet->FieldByName(Fields[i]);
        if (KindOf(field.DataType()) == ckBytes) continue;
        const QString name = Fields.value(i, field.FieldName()); // a server may spell it in lower case
        TWebColumn column{
            .Field = name, .Title = name, .Check = KindOf(field.DataType()) == ckText && field.Size() == 1};
        // Prepare may change the column or leave it out by answering false. The cookie is applied
        // after it, so the user's choice of visibility wins.
        if (Prepare && !Prepare(column)) continue;
        if (stored.contains(VisibilityName(column) + u"=1"_s)) column.Visible = true;
        if (stored.contains(VisibilityName(column) + u"=0"_s)) column.Visible = false;
        FColumns.push_back(column);
        FFields.push_back(&field);
    }
}

QJsonArray TWebGrid::Row(TBookmark row) const {
    QJsonArray cells{KeyOf(row)};
    // The current row, while it is edited or new, shows what the fields hold now; other rows show
    // their stored cells. CellColor is given a stored row, so an edited one gets no colour.
    const bool edited = row == FDataSet->GetBookmark() && FDataSet->State() != dsBrowse;
    for (const TField* field : FFields) {
        const QString text =
            edited ? field->DisplayText() : field->DisplayText(FDataSet->Row(row).Cell(field->Index()));
        const std::optional<TColor> color = CellColor && !edited ? CellColor(FDataSet->Row(row), *field) : std::nullopt;
        cells.append(color ? QJsonValue(QJsonArray{text, CssColor(*color)}) : QJsonValue(text));
    }
    return cells;
}

void TWebGrid::Render() {
    // Also taken when the dataset has been closed, to drop columns whose fields may be gone.
    if (!Showing() || FStructure != FDataSet->StructureStamp()) MakeColumns();
    QJsonArray columns, rows;
    for (std::size_t i = 0; i < FColumns.size(); ++i) {
        const TWebColumn& c = FColumns[i];
        columns.append(
            QJsonObject{{u"field"_s, c.Field},
                        {u"title"_s, c.Title},
                        {u"visible"_s, c.Visible},
                        {u"editable"_s, c.Editable},
                        {u"check"_s, c.Check},
                        {u"lines"_s, c.Lines},
                        {u"choices"_s, QJsonArray::fromStringList(c.Choices)},
                        {u"number"_s, KindOf(FFields[i]->DataType()) != ckText && !IsDateType(FFields[i]->DataType())},
                        {u"sorts"_s, c.Sorts && Sort},
                        {u"filters"_s, c.Filters},
                        {u"date"_s, IsDateType(FFields[i]->DataType())},
                        {u"flex"_s, c.Flex}});
    }
    if (Showing()) {
        for (const TBookmark row : FDataSet->VisibleRows()) rows.append(Row(row));
        // The new row goes last, under the key of an empty bookmark.
        if (FDataSet->State() == dsInsert) rows.append(Row({}));
    }
    QJsonObject filters;
    for (const auto& [field, text] : FFilters.asKeyValueRange()) filters[field] = text;
    Set(u"filters"_s, filters);
    Set(u"columns"_s, columns);
    Set(u"rows"_s, rows);
    Set(u"current"_s, Showing() ? KeyOf(FDataSet->GetBookmark()) : QString());
}

// Answers null for an unknown field, and for every field while the dataset is closed, even if old
// columns are still listed. The pointer leads into FColumns and holds only until MakeColumns runs
// again.
TWebColumn* TWebGrid::Column(const QJsonObject& args) {
    const auto found = std::find_if(FColumns.begin(), FColumns.end(),
                                    [&](const TWebColumn& c) { return c.Field == args[u"field"_s].toString(); });
    return Showing() && found != FColumns.end() ? &*found : nullptr;
}

bool TWebGrid::GoTo(const QJsonObject& args) {
    if (!Showing() || FDataSet->IsEmpty()) return false;
    const QString key = args[u"row"_s].toString();
    // Answered before the bookmark is checked, so the current row is accepted even when it is new
    // and not yet posted.
    if (key == KeyOf(FDataSet->GetBookmark())) return true;
    // "12.3" is row 12 with serial 3. Parts that are no numbers read as 0, and BookmarkValid
    // decides whether such a row exists.
    const TBookmark row(key.section(u'.', 0, 0).toUInt(), key.section(u'.', 1).toUInt());
    if (!FDataSet->BookmarkValid(row)) return false;
    FDataSet->GotoBookmark(row);
    return true;
}

void TWebGrid::Edit(const QJsonObject& args) {
    Tell(u"edited"_s); // whatever becomes of it, the cell shows what the dataset holds
    const TWebColumn* column = Column(args);
    if (!column || !column->Editable) return;
    // The name is copied, so it does not depend on "column" once GoTo and the writing have begun.
    const QString field = column->Field, text = args[u"text"_s].toString();
    if (GoTo(args)) Typed(text, [&] { WriteCell(*FDataSet, field, text); });
}

void TWebGrid::Show(const QJsonObject& args) {
    TWebColumn* column = Column(args);
    if (!column) return;
    column->Visible = args[u"visible"_s].toBool();
    QString stored;
    // The cookie is replaced as a whole, so the state of every listed column is written, not just
    // the changed one.
    for (const TWebColumn& c : FColumns) stored += VisibilityName(c) + (c.Visible ? u"=1|"_s : u"=0|"_s);
    Page().Session().SetCookie(FCookie, stored, 0);
}

void TWebGrid::Filter(const QJsonObject& args) {
    Tell(u"filtered"_s); // the input of a refused value shows the one that holds
    const QString text = args[u"text"_s].toString();
    if (const TWebColumn* column = Column(args); column && column->Filters)
        Typed(text, [&] { FiltreazaDataSetDupaColoana(*FDataSet, FFilters, column->Field, text); });
}

// Turns only a failed conversion into a message for the user that quotes the typed text; other
// errors pass through unchanged.
void TWebGrid::Typed(const QString& text, const std::function<void()>& work) {
    try {
        work();
    } catch (const EConvertError&) {
        throw EMesajUtilizator(Page().Session().Translate(u"Valoare nepotrivită aici: %1"_s).arg(text));
    }
}

void TWebGrid::ClearFilters() {
    // With no filter of the grid's own it leaves the dataset alone, so filtering switched on
    // elsewhere stays on.
    if (!FDataSet || FFilters.isEmpty()) return;
    FFilters.clear();
    FDataSet->SetFiltered(false);
}
