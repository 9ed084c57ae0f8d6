// What a column of the grid knows about its cells.
#include "platform/desktop/GridColumn.h"

#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"

// Answers for one column what its cells show and how they look. For title, width and alignment a
// value set by the program wins; otherwise the answer comes from the field, which is looked up by
// name at each call, so no pointer to it is kept while the dataset closes and opens. Setters store
// their value and then tell the grid: that its columns or the read-only state changed, or just to
// repaint.
QString OnOneLine(QString text) {
    // The pair goes first, or its \r would stay behind: "a\r\nb" becomes "a, b".
    if (text.contains(u'\n')) text.replace(u"\r\n"_s, u", "_s).replace(u'\n', u", "_s);
    return text;
}

TField* TGridColumn::Field() const {
    const TDataSet* ds = FGrid.DataSet();
    return ds && ds->Active() ? ds->FindField(FFieldName) : nullptr;
}

int TGridColumn::Index() const {
    int i = 0;
    while (&FGrid.Column(i) != this) ++i;
    return i;
}

void TGridColumn::SetIndex(int place) { FGrid.MoveColumn(Index(), place); }

QString TGridColumn::Title() const {
    if (FTitle) return *FTitle;
    const TField* field = Field();
    return field ? field->DisplayLabel() : FFieldName;
}

void TGridColumn::SetTitle(const QString& v) {
    FTitle = v;
    // Makes Width ask the grid again now that the title is another.
    FDefaultWidth = 0;
    FGrid.ColumnsChanged();
}

int TGridColumn::Width() const {
    if (FWidth > 0) return FWidth;
    // Without a field nothing is remembered and 80 is returned, so the real default is still
    // worked out once the dataset is open.
    if (FDefaultWidth == 0 && Field()) FDefaultWidth = FGrid.DefaultWidth(FFieldName);
    return FDefaultWidth > 0 ? FDefaultWidth : 80;
}

void TGridColumn::SetWidth(int v) {
    // At least 5, because 0 in FWidth means that no width was set.
    FWidth = std::max(v, 5);
    FGrid.ColumnsChanged();
}

void TGridColumn::SetVisible(bool v) {
    if (v == FVisible) return;
    FVisible = v;
    FGrid.ColumnsChanged();
}

Qt::Alignment TGridColumn::Alignment() const {
    if (FAlignment) return *FAlignment;
    const TField* field = Field();
    // With a pick list the cells show texts, so even a number field stands left.
    if (!field || !FPickValues.isEmpty()) return Qt::AlignLeft;
    const TCellKind kind = KindOf(field->DataType());
    return (kind == ckWhole || kind == ckReal) && !IsDateType(field->DataType()) ? Qt::AlignRight : Qt::AlignLeft;
}

void TGridColumn::SetAlignment(Qt::Alignment v) {
    FAlignment = v;
    FGrid.viewport()->update();
}

void TGridColumn::SetReadOnly(bool v) {
    FReadOnly = v;
    FGrid.ReadOnlyChanged();
}

void TGridColumn::SetEditButton(bool v) {
    FEditButton = v;
    FGrid.viewport()->update();
}

void TGridColumn::SetPickList(const QStringList& values, const QStringList& shownTexts) {
    FPickValues = values;
    FPickTexts = shownTexts.isEmpty() ? values : shownTexts;
    FGrid.viewport()->update();
}

void TGridColumn::SetCheckBox(const QString& checked, const QString& unchecked) {
    FCheckValues = {checked, unchecked};
    FGrid.viewport()->update();
}

void TGridColumn::SetMasked(bool v) {
    FMasked = v;
    FGrid.viewport()->update();
}

bool TGridColumn::HasCheckBox() const {
    if (FCheckValues) return true;
    const TField* field = Field();
    // A pick list takes the place of a boolean's own box, but not of one asked for by SetCheckBox.
    return field && field->DataType() == ftBoolean && FPickValues.isEmpty();
}

bool TGridColumn::HasPicture() const {
    const TField* field = Field();
    return field && (field->DataType() == ftGraphic || field->DataType() == ftBlob);
}

bool TGridColumn::IsChecked() const {
    const TField* field = Field();
    if (!field) return false;
    if (field->DataType() == ftBoolean) return field->AsBoolean();
    if (!FCheckValues) return false;
    const QString value = field->AsString();
    return FCheckValues->second.isEmpty() ? !value.isEmpty() : value == FCheckValues->first;
}

QString TGridColumn::CellText() const { return TextOf(Field(), -1); }

QString TGridColumn::TextOf(const TField* field, int most) const {
    if (!field || (KindOf(field->DataType()) == ckBytes)) return {};
    // Eight dots whatever the length, so the cell does not give it away; an empty value shows
    // none.
    if (FMasked) return QString(field->IsNull() || field->AsString().isEmpty() ? 0 : 8, QChar(0x2022));
    if (!FPickValues.isEmpty()) {
        // A value outside the list, or one beyond the end of a shorter list of texts, falls
        // through to the field's display text.
        const qsizetype at = FPickValues.indexOf(field->AsString());
        if (at >= 0 && at < FPickTexts.size()) return FPickTexts[at];
    }
    QString text = field->DisplayText();
    if (most >= 0 && text.size() > most) text.truncate(most);
    return OnOneLine(std::move(text));
}
