// Bindings of Qt's ordinary controls, and the row buttons.
#include "platform/desktop/FieldControls.h"

#include "platform/data/DataSet.h"
#include "platform/desktop/ControlTexts.h"
#include "platform/desktop/EventErrors.h"
#include "platform/desktop/FieldBinding.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QToolButton>

// Makes the binding of each kind of control from three lambdas (show, write, read-only) and
// connects the control's change signals to UserChanged; the binding decides when to write, except
// that a check box stores at every click. The navigator works from the table ButtonRules, which
// holds sign, hint, action and enabling test of each button. TDBNavigator makes the buttons from
// it, while TNavigatorLink listens to the data source, greys them and runs their actions inside
// Attempt.
TFieldBinding* BindToField(QLineEdit& control, TDataSource& source, const QString& fieldName) {
    QLineEdit* edit = &control;
    auto* binding = new TFieldBinding(control, source, fieldName,
                                      {[edit](const TField* field) {
                                           const QString text = field ? TextForEditing(*field) : QString();
                                           // setText moves the cursor to the end and clears the
                                           // undo history, so an equal text is left alone.
                                           if (text != edit->text()) edit->setText(text);
                                           // Only a text field with a size, memos excepted, limits
                                           // the input: size 20 allows 20 characters, while a
                                           // number gets 32767, the default of QLineEdit.
                                           const bool sized = field && KindOf(field->DataType()) == ckText &&
                                                              field->Size() > 0 && !IsMemoType(field->DataType());
                                           const int length = sized ? field->Size() : 32767;
                                           // Setting it moves the cursor.
                                           if (length != edit->maxLength()) edit->setMaxLength(length);
                                       },
                                       [edit](TField& field) { WriteEditedText(field, edit->text()); },
                                       [edit](bool readOnly) { edit->setReadOnly(readOnly); }});
    // textEdited comes only from editing by the user, not from the setText in Show.
    QObject::connect(edit, &QLineEdit::textEdited, binding, [binding] { binding->UserChanged(); });
    return binding;
}

TFieldBinding* BindToField(QPlainTextEdit& control, TDataSource& source, const QString& fieldName) {
    QPlainTextEdit* edit = &control;
    auto* binding = new TFieldBinding(
        control, source, fieldName,
        {[edit](const TField* field) {
             QString text = field ? field->AsString() : QString();
             // The control gives its lines back with \n alone. Unconverted, a text of several
             // lines would differ at each comparison and be set anew, which loses the cursor's
             // place.
             text.replace(u"\r\n"_s, u"\n"_s);
             if (text != edit->toPlainText()) edit->setPlainText(text);
         },
         // Lines end as in every stored text of the system.
         [edit](TField& field) { field.SetAsString(edit->toPlainText().replace(u"\n"_s, u"\r\n"_s)); },
         [edit](bool readOnly) { edit->setReadOnly(readOnly); }});
    // textChanged also follows the setPlainText in Show; UserChanged ignores it then because
    // FShowing is set.
    QObject::connect(edit, &QPlainTextEdit::textChanged, binding, [binding] { binding->UserChanged(); });
    return binding;
}

TFieldBinding* BindToField(QComboBox& control, TDataSource& source, const QString& fieldName) {
    QComboBox* combo = &control;
    const auto valueOf = [combo](int i) {
        const QVariant data = combo->itemData(i);
        return data.isValid() ? data.toString() : combo->itemText(i);
    };
    auto* binding = new TFieldBinding(control, source, fieldName,
                                      {[combo, valueOf](const TField* field) {
                                           const QString value = field ? field->AsString() : QString();
                                           int found = -1;
                                           // Without a field the loop ends at once, so an item
                                           // with an empty value is not taken for "no value". Of
                                           // several items with the same value the first wins.
                                           for (int i = 0; i < combo->count() && found < 0 && field; ++i) {
                                               if (valueOf(i) == value) found = i;
                                           }
                                           // An index of -1 clears the choice. An editable box
                                           // then gets the value itself as text, so a value
                                           // outside the list stays visible; a fixed list shows
                                           // nothing.
                                           combo->setCurrentIndex(found);
                                           if (combo->isEditable() && found < 0) combo->setEditText(value);
                                       },
                                       [combo, valueOf](TField& field) {
                                           const int i = combo->currentIndex();
                                           // Typing in an editable box can leave the index on the
                                           // item chosen before, so the index counts only while
                                           // the text is still that item's. With an item "Da" that
                                           // has the data "1", typing on to "Dar" writes "Dar" and
                                           // not "1".
                                           const bool chosen = i >= 0 && (!combo->isEditable() ||
                                                                          combo->currentText() == combo->itemText(i));
                                           WriteEditedText(field, chosen ? valueOf(i) : combo->currentText());
                                       },
                                       [combo](bool readOnly) { combo->setEnabled(!readOnly); }});
    QObject::connect(combo, &QComboBox::activated, binding, [binding] { binding->UserChanged(); });
    // Follows the setEditText in Show as well, where FShowing keeps it from counting as input;
    // activated comes from the user alone.
    QObject::connect(combo, &QComboBox::editTextChanged, binding, [binding] { binding->UserChanged(); });
    return binding;
}

TFieldBinding* BindToField(QCheckBox& control, TDataSource& source, const QString& fieldName, const QString& checked,
                           const QString& unchecked) {
    QCheckBox* box = &control;
    auto* binding = new TFieldBinding(
        control, source, fieldName,
        {[box, checked](const TField* field) {
             // In a text field only the exact text ticks the box: with "X" as checked, a stored
             // "x" shows unticked. No field or no row shows unticked too.
             box->setChecked(field &&
                             (field->DataType() == ftBoolean ? field->AsBoolean() : field->AsString() == checked));
         },
         [box, checked, unchecked](TField& field) {
             if (field.DataType() == ftBoolean)
                 field.SetAsBoolean(box->isChecked());
             else
                 field.SetAsString(box->isChecked() ? checked : unchecked);
         },
         [box](bool readOnly) { box->setEnabled(!readOnly); }});
    QObject::connect(box, &QCheckBox::clicked, binding, [binding] {
        // If the dataset refuses the edit, UserChanged has already put the old tick back and
        // cleared FTyped, so the Store after it does nothing.
        binding->UserChanged();
        Attempt([binding] { binding->Store(); }); // a click is whole
    });
    return binding;
}

// ---- The navigator ---------------------------------------------------------------------------------------------------

namespace {

// Run and Enabled are plain function pointers: the table's lambdas capture nothing and get the
// dataset at each call.
struct TButtonRule {
    TNavigatorButton Button;
    const char16_t* Sign;
    const char16_t* Hint;
    void (*Run)(TDataSet&);
    bool (*Enabled)(const TDataSet&);
};

bool Editing(const TDataSet& ds) { return ds.State() == dsEdit || ds.State() == dsInsert; }

// The order here is the order of the buttons on screen. Row numbers count from 1: in row 1 of 3
// the first two rules are off and the next two on; in row 3 it is the other way round.
const TButtonRule ButtonRules[] = {
    {nbFirst, u"|◀", u"Primul rând", [](TDataSet& ds) { ds.First(); },
     [](const TDataSet& ds) { return ds.RecNo() > 1; }},
    {nbPrior, u"◀", u"Rândul anterior", [](TDataSet& ds) { ds.Prior(); },
     [](const TDataSet& ds) { return ds.RecNo() > 1; }},
    {nbNext, u"▶", u"Rândul următor", [](TDataSet& ds) { ds.Next(); },
     [](const TDataSet& ds) { return ds.RecNo() < ds.RecordCount(); }},
    {nbLast, u"▶|", u"Ultimul rând", [](TDataSet& ds) { ds.Last(); },
     [](const TDataSet& ds) { return ds.RecNo() < ds.RecordCount(); }},
    {nbInsert, u"+", u"Rând nou", [](TDataSet& ds) { ds.Insert(); }, [](const TDataSet& ds) { return !ds.ReadOnly(); }},
    {nbDelete, u"−", u"Șterge rândul", [](TDataSet& ds) { ds.Delete(); },
     [](const TDataSet& ds) { return !ds.ReadOnly() && !ds.IsEmpty(); }},
    {nbPost, u"✓", u"Salvează rândul", [](TDataSet& ds) { ds.Post(); }, Editing},
    {nbCancel, u"✕", u"Renunță la modificări", [](TDataSet& ds) { ds.Cancel(); }, Editing},
    {nbRefresh, u"⟳", u"Reîmprospătează", [](TDataSet& ds) { ds.Refresh(); }, [](const TDataSet&) { return true; }},
};

// A child of its navigator, and so deleted with it. It reaches the navigator through parent(),
// which the constructor sets.
class TNavigatorLink : public QObject, private IDataListener {
public:
    TNavigatorLink(TDBNavigator& owner, TDataSource& source) : QObject(&owner), FSource(&source) {
        source.AddListener(this);
    }
    ~TNavigatorLink() override {
        // After SourceGone there is no source left to sign off from.
        if (FSource) FSource->RemoveListener(this);
    }

    // Keeps the address of the rule for good, so the rule must outlive the link, as the entries of
    // ButtonRules do.
    void Add(const TButtonRule& rule, QToolButton* button) {
        FButtons.push_back({&rule, button});
        connect(button, &QToolButton::clicked, this, [this, &rule] {
            TDataSet* ds = FSource ? FSource->DataSet() : nullptr;
            if (!ds || !ds->Active()) return;
            // A row still in insert state has not been posted, so dropping it asks nothing.
            if (rule.Button == nbDelete && ds->State() != dsInsert && !ConfirmDelete(qobject_cast<QWidget*>(parent())))
                return;
            const auto& navigator = *static_cast<TDBNavigator*>(parent());
            // The focus moves only after an Insert that did not raise; after an error it stays
            // where it was.
            if (Attempt([&] { rule.Run(*ds); }) && rule.Button == nbInsert && navigator.FocusAfterInsert)
                navigator.FocusAfterInsert->setFocus();
        });
    }

    void Refresh() {
        const TDataSet* ds = FSource ? FSource->DataSet() : nullptr;
        // Enabled is asked only for an open dataset. Without one, all buttons are grey.
        for (const auto& [rule, button] : FButtons) button->setEnabled(ds && ds->Active() && rule->Enabled(*ds));
    }

private:
    void DataChange(TField*) override { Refresh(); }
    void StateChange() override { Refresh(); }
    void SourceGone() override {
        // Cleared before Refresh, which then finds no dataset and greys the buttons.
        FSource = nullptr;
        Refresh();
    }

    TDataSource* FSource;
    std::vector<std::pair<const TButtonRule*, QToolButton*>> FButtons;
};

} // namespace

// Waits until the user answers. Whatever is not Yes counts as no, closing the box included.
bool ConfirmDelete(QWidget* over) {
    QMessageBox box(QMessageBox::Question, {}, ControlText(u"Ștergeți rândul curent?"_s),
                    QMessageBox::Yes | QMessageBox::No, over);
    // Set by hand, since the standard buttons would otherwise bring Qt's own texts.
    box.button(QMessageBox::Yes)->setText(ControlText(u"Da"_s));
    box.button(QMessageBox::No)->setText(ControlText(u"Nu"_s));
    return box.exec() == QMessageBox::Yes;
}

TDBNavigator::TDBNavigator(QWidget* parent, TDataSource& source, TSet<TNavigatorButton> buttons) : QWidget(parent) {
    auto* link = new TNavigatorLink(*this, source);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(2);
    for (const TButtonRule& rule : ButtonRules) {
        // The set decides which buttons appear, not their order.
        if (!buttons.Contains(rule.Button)) continue;
        auto* button = new QToolButton(this);
        // The name contains the number of the enum value: nbInsert becomes btnNavigator4. A new
        // value in the middle of the enum would rename the buttons after it.
        button->setObjectName(u"btnNavigator%1"_s.arg(rule.Button)); // a named control's hint is translated
        button->setText(QString::fromUtf16(rule.Sign));
        button->setToolTip(QString::fromUtf16(rule.Hint));
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus); // an editor keeps what is being typed
        row->addWidget(button);
        link->Add(rule, button);
    }
    row->addStretch();
    // When the link joined the source it had no buttons yet, so their first state is set here.
    link->Refresh();
}
