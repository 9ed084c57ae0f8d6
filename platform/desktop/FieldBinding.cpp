// Carries values between a control and the field of the current row.
#include "platform/desktop/FieldBinding.h"

#include "platform/base/Formate.h"
#include "platform/data/DataSet.h"
#include "platform/desktop/ControlTexts.h"
#include "platform/desktop/EventErrors.h"

#include <QApplication>
#include <QFocusEvent>
#include <QWidget>

// Keeps a control and one field in step by means of two flags: FTyped marks input that the field
// does not have yet, FShowing marks changes that Show itself makes. UserChanged sets FTyped and
// puts the dataset into edit state; Store, run at loss of focus or through UpdateData, writes the
// input and shows the field again. While FTyped is set, notices from the dataset leave the control
// alone, unless its state is back at browse.
QString DateForEditing(TDateTime t, bool withTime) {
    const TFormatSettings& f = FormatSettings();
    const bool wholeDay = !withTime || t == t.Date();
    return FormatDateTime(wholeDay ? f.ShortDateFormat : f.ShortDateFormat + u' ' + f.LongTimeFormat, t);
}

QString TextForEditing(const TField& field) {
    if (field.IsNull()) return {};
    const TFieldType type = field.DataType();
    if (KindOf(type) != ckReal) return field.AsString();
    if (!IsDateType(type)) return FloatInText(field.AsFloat(), FormatSettings());
    const TDateTime t = field.AsDateTime();
    return type == ftTime ? FormatDateTime(FormatSettings().LongTimeFormat, t) : DateForEditing(t, type != ftDate);
}

void WriteEditedText(TField& field, const QString& text) {
    if (KindOf(field.DataType()) == ckText) return field.SetAsString(text);
    try {
        field.SetAsString(text.trimmed());
    } catch (const EConvertError&) {
        throw EConvertError(ControlText(IsDateType(field.DataType()) ? u"\"%1\" nu este o dată."_s
                                                                     : u"\"%1\" nu este un număr potrivit aici."_s)
                                .arg(text.trimmed().left(100)));
    }
}

bool FocusLeaves(const QWidget& control, const QFocusEvent& event) {
    if (event.reason() == Qt::PopupFocusReason || event.reason() == Qt::ActiveWindowFocusReason) return false;
    // Walks up from the focused widget, so a child of the control still counts as the control.
    // Without any focused widget the answer is true.
    const QWidget* to = QApplication::focusWidget();
    while (to && to != &control) to = to->parentWidget();
    return !to;
}

TFieldBinding::TFieldBinding(QWidget& control, TDataSource& source, const QString& fieldName, TAccess access)
    : QObject(&control), FSource(&source), FFieldName(fieldName), FAccess(std::move(access)) {
    source.AddListener(this);
    control.installEventFilter(this);
    Show();
}

TFieldBinding::~TFieldBinding() {
    if (FSource) FSource->RemoveListener(this);
}

TField* TFieldBinding::Field() const {
    TDataSet* ds = FSource ? FSource->DataSet() : nullptr;
    return ds && ds->Active() ? ds->FindField(FFieldName) : nullptr;
}

void TFieldBinding::Show() {
    TField* field = Field();
    FShowing = true;
    // An empty dataset has fields but no row, so the control gets null as it does without a field.
    FAccess.Show(field && !field->DataSet().IsEmpty() ? field : nullptr);
    FAccess.SetReadOnly(FReadOnly || !field || field->ReadOnly() || field->IsCalculated() ||
                        field->DataSet().ReadOnly());
    FShowing = false;
}

void TFieldBinding::SetReadOnly(bool v) {
    FReadOnly = v;
    // Show would overwrite waiting input; the new setting then reaches the control with the Show
    // after Store or Forget.
    if (!FTyped) Show();
}

void TFieldBinding::UserChanged() {
    if (FShowing || FTyped) return;
    TField* field = Field();
    FTyped = true; // first, so that what the dataset tells now leaves the control alone
    // When there is no field or Edit raises, the input is dropped and the field's value comes
    // back.
    if (field && Attempt([&] { field->DataSet().Edit(); })) return;
    FTyped = false;
    Show();
}

void TFieldBinding::Store() {
    if (!FTyped) return;
    // If Write raises, FTyped stays set and the control keeps its text, so a later Store tries
    // again.
    if (TField* field = Field()) FAccess.Write(*field);
    FTyped = false;
    Show();
}

void TFieldBinding::Forget() {
    FTyped = false;
    TField* field = Field();
    if (field && field->DataSet().State() == dsEdit && !field->DataSet().Modified()) field->DataSet().Cancel();
    Show();
}

void TFieldBinding::DataChange(TField* field) {
    if (!FTyped && (!field || field == Field())) Show();
}

void TFieldBinding::StateChange() {
    TField* field = Field();
    if (!field || field->DataSet().State() == dsBrowse) FTyped = false; // cancelled
    if (!FTyped) Show();
}

void TFieldBinding::SourceGone() {
    FSource = nullptr;
    FTyped = false;
}

bool TFieldBinding::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusOut &&
        FocusLeaves(*static_cast<QWidget*>(watched), *static_cast<QFocusEvent*>(event)))
        Attempt([this] { Store(); });
    return QObject::eventFilter(watched, event);
}
