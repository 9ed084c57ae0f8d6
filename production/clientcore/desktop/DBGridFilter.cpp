// The filter panel: its editors above the columns, what they do to the dataset, order and choice of columns.
#include "production/clientcore/desktop/DBGridFilter.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/NVLog.h"
#include "platform/data/ClientDataSet.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "platform/sql/SqlDataSet.h"
#include "platform/sql/SqlError.h"
#include "production/clientcore/desktop/ColumnChooser.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QPainter>
#include <QPointer>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QStyle>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

// The two editors of a column. They belong to its field, so that they follow the column wherever the user moves it.
struct TEditors {
    QString FieldName;
    TColumnEditors Kind;
    // True for every type but ftDate. It matters for date columns alone, whose editors are made
    // anew when it changes.
    bool WithTime;
    QLineEdit* First; // date columns: a TDateEdit
    QLineEdit* Second;
    QPushButton* Button; // of texts: the kind of comparison
    TTextCondition Condition = tcContains;

    // The cast is unchecked, so call this just for entries whose Kind is ceDate.
    static TDateTime DateOf(const QLineEdit* edit) { return static_cast<const TDateEdit*>(edit)->Date(); }
    // The kind of comparison stays as it is. That is why cancelling must also tell
    // MakeColumnFilter to leave out "empty" and "not empty", which filter without any text.
    void Clear() const {
        First->clear();
        Second->clear();
    }
};

// "Nume; Data;" gives Nume and Data.
QStringList OrderFields(const QString& text) {
    QStringList fields;
    for (const QString& part : text.split(u';', Qt::SkipEmptyParts)) fields += part.trimmed();
    return fields;
}

QString JoinFilters(const QString& a, const QString& b) {
    // If one side is empty, the sum is simply the other one. Otherwise both are bracketed, so that
    // an "or" inside keeps its meaning: "x=1 or x=2" with "y=3" becomes (x=1 or x=2) and (y=3).
    return a.isEmpty() || b.isEmpty() ? a + b : u'(' + a + u") and ("_s + b + u')';
}

constexpr int Gap = 2;

} // namespace

// Holds the widgets and state behind the public class. Typing reaches Changed, Enter and the
// button reach Apply, and both lead to Filter, which turns the editors into a condition, offers it
// to the owner's handler and then filters the dataset if that is still wanted. The grid reports
// new column positions through OnResetFilterPositions, and PlaceEditors follows them. Being a
// QObject, it can receive the widgets' signals and watch their keys.
struct TDBGridFilter::TPrivate : public QObject {
    explicit TPrivate(TDBGridFilter& owner) : Owner(owner) {}

    TDBGridFilter& Owner;
    TDataSource Source;
    QWidget* Panel = nullptr; // above the grid
    QWidget* Strip = nullptr; // the part of it that shows the editors
    QToolButton* MenuButton = nullptr;
    QPushButton* FilterButton = nullptr;
    QLineEdit* AdvancedLine = nullptr;
    QWidget* MaxBox = nullptr;
    QLabel* MaxLabel = nullptr;
    QLineEdit* MaxEdit = nullptr;
    TKSDBGrid* Grid = nullptr;
    TColumnChooser* Chooser = nullptr;
    // The entries hold plain pointers; the widgets belong to Strip as their parent. MakeEditors
    // replaces the whole list, so a pointer or iterator to an entry must not be kept across a call
    // that may lead there.
    std::vector<TEditors> Editors;

    // Active tells that Open succeeded since the last Close, not that the dataset is open now;
    // code that needs rows asks OpenDataSet.
    bool Active = false, ColumnsRebuild = true, DeleteNames = false, SettingsRestored = false;
    bool Simple = false, Advanced = false, Instant = false, Local = true, SQLFormat = false;
    bool Quiet = false;              // editors are being set by the program
    bool Cancelled = false;          // since then nothing was typed or filtered
    QPointer<const QLineEdit> Typed; // a date being typed, which the column's other editor follows
    // Literal is the condition last built from the editors. The two extra ones come from the owner
    // and are joined to it in FilterLocally alone, so handlers are not given them.
    QString Alias, ServerKind, Literal, Extra1, Extra2;

    struct TChoice {
        QString FieldName;
        bool Visible;
    };
    // Filled by ApplyVisibility when it first meets a column; columns in HiddenForGood are left
    // out.
    std::vector<TChoice> Choices; // of the user
    QStringList HiddenForGood;

    // ---- The panel ----

    TDataSet* OpenDataSet() const {
        TDataSet* ds = Source.DataSet();
        return ds && ds->Active() ? ds : nullptr;
    }

    int EditorHeight() const { return Owner.fontMetrics().height() + 6; }

    void Build() {
        auto* column = new QVBoxLayout(&Owner);
        column->setContentsMargins(0, 0, 0, 0);
        column->setSpacing(0);
        Panel = new QWidget(&Owner);
        Strip = new QWidget(Panel);
        MenuButton = new QToolButton(Panel);
        FilterButton = new QPushButton(u"Filtrează"_s, Panel);
        FilterButton->setObjectName(u"btnFiltreaza"_s);
        AdvancedLine = new QLineEdit(Panel);
        Grid = new TKSDBGrid(&Owner);
        column->addWidget(Panel);
        column->addWidget(Grid, 1);
        Owner.setFocusProxy(Grid);

        // The yellow ground of a used editor hangs on the "filled" property, which MakeEdit keeps
        // up to date.
        Panel->setStyleSheet(
            u"QLineEdit { border: 1px solid #b8bfc6; border-radius: 2px; padding: 0 2px; background: palette(base); }"
            "QLineEdit:focus { border-color: palette(highlight); }"
            "QLineEdit[filled=\"true\"] { background: #fff3c4; color: black; }"
            "QPushButton[flat=\"true\"] { border: none; color: #4a5560; text-align: left; padding-left: 3px; }"
            "QPushButton[flat=\"true\"]:hover { color: palette(highlight); }"
            "QToolButton { border: none; } QToolButton::menu-indicator { image: none; }"_s);
        MenuButton->setText(u"≡"_s);
        MenuButton->setFocusPolicy(Qt::NoFocus);
        MenuButton->setPopupMode(QToolButton::InstantPopup);
        auto* menu = new QMenu(MenuButton);
        MenuButton->setMenu(menu);
        menu->addAction(u"Anulează filtrul"_s, this, [this] { Attempt([this] { Owner.AnuleazaFiltru(); }); })
            ->setObjectName(u"mnuAnuleazaFiltrul"_s);
        menu->addAction(u"Coloane"_s, this, [this] { Owner.AlegeColoane(); })->setObjectName(u"mnuColoane"_s);
        menu->addSeparator();
        menu->addAction(u"Caută urmatoarea dublură în sortarea curentă"_s, this,
                        [this] { Attempt([this] { GoToNextDuplicate(); }); })
            ->setObjectName(u"mnuDublura"_s);
        connect(FilterButton, &QPushButton::clicked, this, [this] { Apply(); });
        AdvancedLine->installEventFilter(this);

        MaxBox = new QWidget(Panel);
        MaxBox->hide();
        MaxBox->setObjectName(u"max"_s);
        MaxBox->setStyleSheet(u"#max { background: #d32f2f; border-radius: 2px; }"
                              "#max QLabel { color: white; font-weight: bold; }"
                              "#max QLineEdit { background: transparent; color: white; border: none;"
                              " font-weight: bold; }"_s);
        auto* row = new QHBoxLayout(MaxBox);
        row->setContentsMargins(5, 0, 2, 0);
        row->setSpacing(2);
        MaxLabel = new QLabel(u"Max."_s, MaxBox);
        MaxEdit = new QLineEdit(u"0"_s, MaxBox);
        row->addWidget(MaxLabel);
        row->addWidget(MaxEdit, 1);
        connect(MaxEdit, &QLineEdit::textChanged, this, [this] { Arrange(); });
        connect(MaxEdit, &QLineEdit::returnPressed, this, [this] {
            bool whole = false;
            const int typed = TextOf(MaxEdit).toInt(&whole);
            // On Enter, a text that is no whole number becomes 1 in the box. Until then
            // NrArticoleMax reads such a text as 100. The value is written back before the
            // callback, which may ask for it.
            Owner.SetNrArticoleMax(whole ? typed : 1);
            if (Owner.DupaSchimbareArticoleMax) Attempt([this] { Owner.DupaSchimbareArticoleMax(); });
        });

        Grid->SetReadOnly(true);
        Grid->SetDataSource(&Source);
        // Nothing is made before Open has run, as Open builds the editors itself once its columns
        // stand.
        Grid->OnResetFilterPositions = [this] {
            if (Active && OpenDataSet()) MakeEditors(); // other columns may have come since it was opened here
            PlaceEditors();
        };
        Grid->OnKSDrawTitleCell = [this](const TGridCell& cell) { DrawSortMark(cell); };
        Grid->OnTitleClick = [this](TGridColumn& c, Qt::KeyboardModifiers keys) { SortBy(c, keys); };
        Arrange();
    }

    static QString TextOf(const QLineEdit* edit) { return edit->text().trimmed(); }

    // Heights follow the font; the red box and the button share the right end.
    void Arrange() {
        // With a font height of 16 a line is 22 high: the simple panel takes 2 + 24 = 26, the one
        // with two rows 50, and the advanced line adds 24 more.
        const int line = EditorHeight(), rows = Simple ? 1 : 2;
        const int editors = Gap + rows * (line + Gap);
        Panel->setFixedHeight(editors + (Advanced ? line + Gap : 0));
        // isHidden asks whether the box itself was hidden. isVisible would also be false while the
        // window is not yet shown, and the box would then get no room.
        const bool button = !Simple && !Instant, box = !MaxBox->isHidden();
        FilterButton->setVisible(button);
        MenuButton->setVisible(!Simple);
        AdvancedLine->setVisible(Advanced);
        const int width = Owner.fontMetrics().horizontalAdvance(FilterButton->text()) + 24;
        // Button and box share one width, the largest that either needs and at least 84; with
        // neither of them the editors get the whole line.
        const int right = button || box ? std::max({width, 84, box ? MaxBoxWidth() + Gap : 0}) : 0;
        const int left = Panel->width() - right;
        const int menu = Grid->frameWidth() + 16;
        MenuButton->setGeometry(0, Gap, menu, editors - 2 * Gap);
        Strip->setGeometry(menu, 0, left - menu, editors);
        const bool stacked = button && box;
        MaxBox->setGeometry(left + Gap, Gap, right - Gap, line);
        FilterButton->setGeometry(left + Gap, stacked ? line + 2 * Gap : Gap, right - Gap,
                                  stacked ? line : editors - 2 * Gap);
        AdvancedLine->setGeometry(0, editors, Panel->width(), line);
        // Frame and scroll bar already take part of that width. With 90 wanted, a grid of 600 and
        // a viewport of 580, just 70 more are kept free.
        Grid->SetRoomAtRight(std::max(0, right - (Grid->width() - Grid->viewport()->width())));
        PlaceEditors();
    }

    // With room for the whole number and the cursor behind it.
    int MaxBoxWidth() const {
        // The bold font comes from the style sheet and is in force after polishing; measured
        // earlier, the number could come out too narrow.
        MaxEdit->ensurePolished();
        MaxEdit->setMinimumWidth(MaxEdit->fontMetrics().horizontalAdvance(MaxEdit->text()) + 12);
        return MaxBox->minimumSizeHint().width();
    }

    void PlaceEditors() {
        const int line = EditorHeight();
        // Title rectangles count from the grid's viewport, the editors from Strip. If the viewport
        // starts at 1 and Strip at 17, the shift is -16, and a title at 40 puts its editor at 40 -
        // 16 + 1 = 25.
        const int shift = Grid->viewport()->mapTo(&Owner, QPoint()).x() - Strip->mapTo(&Owner, QPoint()).x();
        for (const TEditors& e : Editors) {
            const TGridColumn* column = Grid->FindColumn(e.FieldName);
            const QRect title = column ? Grid->TitleRect(column->Index()) : QRect();
            const TField* field = column ? column->Field() : nullptr;
            // Calculated fields have editors in the list too, but these stay hidden, as do those
            // of a column without a title rectangle.
            const bool shown = !title.isEmpty() && field && !field->IsCalculated();
            const auto place = [&](QWidget* w, bool visible, int row) {
                w->setGeometry(title.left() + shift + 1, Gap + row * (line + Gap), title.width() - 3, line);
                w->setVisible(shown && visible);
            };
            // Simple mode shows the first editor for every kind. Otherwise whole numbers and dates
            // show both, while fractions and texts show the second alone, with the button above it
            // for texts. Filter reads the editors by the same division.
            const bool twoValues = e.Kind == ceWhole || e.Kind == ceDate;
            place(e.First, Simple || twoValues, 0);
            place(e.Second, !Simple && e.Condition != tcEmpty && e.Condition != tcNotEmpty, 1);
            place(e.Button, !Simple && e.Kind == ceText, 0);
        }
    }

    // ---- Editors ----

    TEditors* EditorsOf(const QString& fieldName) {
        // The result points into Editors and is valid until MakeEditors runs.
        for (TEditors& e : Editors) {
            if (e.FieldName.compare(fieldName, Qt::CaseInsensitive) == 0) return &e;
        }
        return nullptr;
    }

    // Editors whose field is still of their kind stay, with what was typed.
    void MakeEditors() {
        std::vector<TEditors> made;
        for (int i = 0; i < Grid->ColumnCount(); ++i) {
            const TField* field = Grid->Column(i).Field();
            if (!field) continue;
            const TColumnEditors kind = EditorsFor(field->DataType());
            const bool withTime = field->DataType() != ftDate;
            TEditors* known = EditorsOf(field->FieldName());
            if (known && known->Kind == kind && (kind != ceDate || known->WithTime == withTime)) {
                made.push_back(*known);
                // An empty name marks the entry as taken over, so that the loop below spares its
                // widgets. A second column of the same field no longer finds it and gets editors
                // of its own.
                known->FieldName.clear();
                continue;
            }
            made.push_back({field->FieldName(), kind, withTime, MakeEdit(kind, withTime), MakeEdit(kind, withTime),
                            new QPushButton(Strip)});
            QPushButton* button = made.back().Button;
            button->setFlat(true);
            button->setFocusPolicy(Qt::NoFocus);
            ShowCondition(made.back());
            connect(button, &QPushButton::clicked, this, [this, button] { NextCondition(button); });
        }
        for (const TEditors& e : Editors) {
            // What still has a name was not taken over. Deletion waits for the event loop, because
            // a signal of one of these widgets may have led here; hiding takes effect at once.
            if (e.FieldName.isEmpty()) continue;
            for (QWidget* w :
                 {static_cast<QWidget*>(e.First), static_cast<QWidget*>(e.Second), static_cast<QWidget*>(e.Button)})
                w->deleteLater(), w->hide();
        }
        Editors = std::move(made);
    }

    QLineEdit* MakeEdit(TColumnEditors kind, bool withTime) {
        QLineEdit* edit = kind == ceDate ? new TDateEdit(Strip, withTime) : new QLineEdit(Strip);
        edit->installEventFilter(this);
        connect(edit, &QLineEdit::textChanged, this, [edit](const QString& text) {
            // Goes on just when the text turns from empty to filled or back. A style sheet does
            // not notice a changed property by itself, so the editor is then unpolished and
            // polished again.
            if (edit->property("filled").toBool() == !text.isEmpty()) return;
            edit->setProperty("filled", !text.isEmpty());
            edit->style()->unpolish(edit);
            edit->style()->polish(edit);
        });
        // textEdited comes from the user's typing and not from setText. Date editors report
        // through OnChange instead, and Changed ignores what arrives while Quiet is set.
        if (kind == ceDate)
            static_cast<TDateEdit*>(edit)->OnChange = [this, edit] { Changed(edit); };
        else
            connect(edit, &QLineEdit::textEdited, this, [this, edit] { Changed(edit); });
        // Leaving the editor or pressing Enter ends the typing, and from then on the other date no
        // longer follows.
        connect(edit, &QLineEdit::editingFinished, this, [this] { Typed.clear(); });
        return edit;
    }

    static void ShowCondition(const TEditors& e) {
        e.Button->setText(TraduceTextGeneral(TextConditionCaption(e.Condition)));
        e.Button->setToolTip(e.Button->text());
    }

    void NextCondition(const QPushButton* button) {
        const auto e = std::ranges::find(Editors, button, &TEditors::Button);
        if (e == Editors.end()) return;
        e->Condition = NextTextCondition(e->Condition);
        Cancelled = false;
        ShowCondition(*e);
        // Taken out of the entry now, since e may dangle after PlaceEditors. The widget itself
        // lasts at least until control is back in the event loop, even if its entry is dropped.
        QLineEdit* second = e->Second;
        PlaceEditors(); // may make the list of editors anew
        // Under "empty" and "not empty" the second editor is hidden, and the focus stays where it
        // is.
        if (second->isVisible()) second->setFocus();
        if (Instant) Apply();
    }

    void Changed(const QLineEdit* edit) {
        if (Quiet) return;
        Cancelled = false;
        for (const TEditors& e : Editors) {
            if ((edit != e.First && edit != e.Second) || e.Kind != ceDate || Simple) continue;
            QLineEdit* other = edit == e.First ? e.Second : e.First;
            // A date entered beside an empty one is copied to it, which gives a filter for that
            // single day. While the same date is still being typed the copy follows each change,
            // and afterwards either end can be altered alone to make a range.
            const bool free = !TEditors::DateOf(edit).IsZero() && TEditors::DateOf(other).IsZero();
            if (!free && edit != Typed) continue;
            Typed = edit->isModified() ? edit : nullptr; // not one picked from the calendar
            // Without this, setting the other date could come back here as a change by the user
            // and copy in the opposite direction.
            const QScopedValueRollback quiet(Quiet, true);
            static_cast<TDateEdit*>(other)->SetDate(TEditors::DateOf(edit));
        }
        // Stands after the loop, since filtering may replace the list that the loop walks through.
        if (Instant) Apply();
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::FocusIn) ShowEditor(static_cast<QWidget*>(watched));
        if (event->type() != QEvent::KeyPress) return false;
        const auto* press = static_cast<QKeyEvent*>(event);
        const int key = press->key();
        const bool enter = key == Qt::Key_Return || key == Qt::Key_Enter;
        // Cleared before the key is handled, so the typing is over by the time the filter is
        // applied.
        if (enter) Typed.clear();
        if (key == Qt::Key_Escape) return Attempt([this] { Owner.AnuleazaFiltru(); }), true;
        // Enter is swallowed here; other keys go on to the line itself, and none of the moves
        // between column editors concern it.
        if (watched == AdvancedLine) return enter && (ApplyAdvanced(), true);
        if (press->modifiers().testFlag(Qt::AltModifier)) return false;
        for (const TEditors& e : Editors) {
            // Enter and Down lead from the first editor to the second. Where that is hidden, as in
            // simple mode, Enter filters and Down enters the grid. Branches that filter return at
            // once, because Editors may have been replaced in the meantime.
            if (watched == e.First && (enter || key == Qt::Key_Down)) {
                if (e.Second->isVisible())
                    e.Second->setFocus();
                else if (enter)
                    Apply();
                else
                    Grid->setFocus();
                return true;
            }
            if (watched != e.Second) continue;
            if (enter) return Apply(), true;
            if (key == Qt::Key_Down) return Grid->setFocus(), true;
            if (key == Qt::Key_Up) {
                // Up is swallowed even when there is no editor above to go to.
                if (e.First->isVisible()) e.First->setFocus();
                return true;
            }
        }
        return false;
    }

    // Tab may reach an editor whose column is scrolled away.
    void ShowEditor(const QWidget* editor) {
        // While a closed list hides its editors, the focus moves from one to the next: the list would scroll along.
        if (editor->parentWidget() != Strip || !OpenDataSet()) return;
        QScrollBar* bar = Grid->horizontalScrollBar();
        // An editor ending at 620 in a strip of 600 moves the bar by 20 + 2, so that a small gap
        // remains behind it.
        if (editor->geometry().right() > Strip->width())
            bar->setValue(bar->value() + editor->geometry().right() - Strip->width() + Gap);
        if (editor->x() < 0) bar->setValue(bar->value() + editor->x() - Gap);
    }

    // ---- Filtering ----

    void Apply() {
        Attempt([this] { Filter(false); });
    }

    void Filter(bool cancelling) {
        TDataSet* ds = OpenDataSet();
        // Cancelling goes on without open rows: the handler must still hear that the condition is
        // gone, and CitesteDePeServer relies on this after a failed read.
        if (!ds && !cancelling) return;
        // A row still being edited is posted before the filter can move away from it.
        if (ds) PostDacaEditare(*ds);
        Cancelled = cancelling;
        std::vector<TColumnCondition> columns;
        for (int i = 0; i < Grid->ColumnCount(); ++i) {
            const TField* field = Grid->Column(i).Field();
            const TEditors* e = field ? EditorsOf(field->FieldName()) : nullptr;
            if (!e || !Grid->Column(i).Visible()) continue; // nobody sees a hidden column's filter
            TColumnCondition& c = columns.emplace_back();
            c.FieldName = field->FieldName();
            c.DataType = field->DataType();
            // In simple mode one editor stands for both ends: 5 becomes the range from 5 to 5, a
            // date becomes that whole day, and a text arrives as the second one, which is the one
            // that counts.
            const QLineEdit* second = Simple ? e->First : e->Second;
            if (e->Kind == ceDate) {
                c.FirstDate = TEditors::DateOf(e->First);
                c.SecondDate = TEditors::DateOf(second);
            } else {
                c.First = TextOf(e->First);
                c.Second = TextOf(second);
            }
            c.TextCondition = e->Condition;
            c.KeepCase = IsMemoType(field->DataType()) && dynamic_cast<const TClientDataSet*>(ds);
        }
        // The alias and the SQL form of dates are used when rows are filtered elsewhere than in
        // the dataset, or when the owner asked for that form.
        const TColumnFilter filter = MakeColumnFilter(columns, {Alias, !Local || SQLFormat, cancelling});
        Literal = filter.Literal;
        // SQLite has no N'…' texts, so it gets the literal unchanged.
        const QString told = ServerKind == u"SQLite"_s ? Literal : WithNationalTexts(Literal);
        bool filterDataSet = true;
        // Works on a copy of the callback, which stays valid even if the owner assigns another one
        // while it runs. The selection is dropped first, as the rows may be exchanged.
        if (const auto handler = Owner.InainteDeFiltrare) {
            Grid->ClearSelection();
            handler(Owner, told, filter.WithParams, filter.Parameters, filterDataSet);
        }
        ds = OpenDataSet(); // the handler may have opened other rows
        // If the rows are not to be filtered here, a filter left over from earlier is switched
        // off, or it would go on hiding some of them.
        if (ds && filterDataSet && Local)
            FilterLocally();
        else if (ds && ds->Filtered())
            ds->SetFiltered(false);
        if (const auto handler = Owner.DupaFiltrare) handler(Owner, told, filter.WithParams, filter.Parameters);
    }

    void FilterLocally() {
        // Uses the Literal of the last filtering and does not read the editors, so new extra
        // conditions do not bring in text that was typed but not yet applied.
        TDataSet* ds = OpenDataSet();
        if (!ds || !Local) return;
        SetDataSetFilter(*ds, JoinFilters(JoinFilters(Literal, Extra1), Extra2));
        // Read back from the dataset, so that after a refused text the line shows the filter that
        // is really set.
        AdvancedLine->setText(ds->Filter());
    }

    // A text that the dataset refuses changes nothing; the user is told why.
    void SetDataSetFilter(TDataSet& ds, const QString& text) {
        const TBookmark row = ds.GetBookmark();
        if (!ds.Filtered() || ds.Filter() != text) { // owners read much anew when the row changes
            const TControlsLock lock(ds);
            Attempt([&] {
                ds.SetFilter(text);
                if (!ds.Filtered()) ds.SetFiltered(true);
            });
            // The old row may have been filtered out; the cursor returns to it just if it is still
            // there.
            if (ds.BookmarkValid(row)) ds.GotoBookmark(row);
        }
        Grid->ClearSelection();
        Grid->ShowCurrentRow();
    }

    void ApplyAdvanced() {
        Attempt([this] {
            // Saved first, because cancelling goes through FilterLocally, which overwrites the
            // line. The text then becomes the dataset's filter as it stands, without being joined
            // to anything.
            const QString text = AdvancedLine->text();
            Owner.AnuleazaFiltru();
            AdvancedLine->setText(text);
            if (TDataSet* ds = OpenDataSet()) SetDataSetFilter(*ds, text);
        });
    }

    // ---- Order ----

    void SortBy(const TGridColumn& column, Qt::KeyboardModifiers keys) {
        const TDataSet* ds = OpenDataSet();
        const TField* field = column.Field();
        if (!ds || ds->IsEmpty() || !field || field->IsCalculated()) return;
        // A blob can be sorted on when the dataset is an SQL one or the owner supplies its own
        // ordering; otherwise the click does nothing.
        if (field->IsBlob() && !Owner.uDS() && !Owner.OnOrderDataSet) return;
        const QString name = field->FieldName(), now = Owner.IndexFieldNames();
        // With Ctrl the field is added behind the present order: Nume and then Data gives
        // "Nume;Data". A field already in it changes nothing.
        if (keys.testFlag(Qt::ControlModifier) && !now.isEmpty()) {
            if (!OrderFields(now).contains(name, Qt::CaseInsensitive)) Owner.SetIndexFieldNames(now + u';' + name);
        } else {
            // A click on the sole sort field removes the order. If the order is "Nume;Data", a
            // click on Nume leaves Nume alone, since the whole text is compared.
            Owner.SetIndexFieldNames(now.compare(name, Qt::CaseInsensitive) == 0 ? QString() : name);
        }
    }

    void DrawSortMark(const TGridCell& cell) const {
        const QStringList fields = OrderFields(Owner.IndexFieldNames());
        qsizetype place = 0;
        // The place in the order is also the number drawn, counted from 1. A column outside the
        // order runs to the end of the list and gets no mark.
        while (place < fields.size() && fields[place].compare(cell.Column.FieldName(), Qt::CaseInsensitive) != 0)
            ++place;
        if (place == fields.size()) return;
        QPainter& painter = cell.Painter;
        const QColor colour = Owner.palette().color(QPalette::Highlight);
        const QRectF title(cell.Rect);
        const double x = title.right() - 9, y = title.center().y();
        const QString number = QString::number(place + 1);
        QFont font = painter.font();
        font.setPixelSize(std::max(qRound(painter.fontInfo().pixelSize() * 0.8), 1)); // it may have no size in points
        painter.setFont(font);
        const int width = painter.fontMetrics().horizontalAdvance(number);
        painter.setPen(colour);
        // x is the middle of the triangle, which reaches 4 to each side. The number ends 6 before
        // the middle, so 2 remain between them.
        painter.drawText(QRectF(x - 7 - width, title.top(), width + 1, title.height()), Qt::AlignCenter, number);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(colour);
        painter.drawPolygon(QPolygonF({{x - 4, y + 2.5}, {x + 4, y + 2.5}, {x, y - 3}}));
    }

    // Goes to the next row whose sort fields equal those of the row before it, else to the last one.
    void GoToNextDuplicate() {
        TDataSet* ds = OpenDataSet();
        if (!ds || ds->IsEmpty()) return;
        PostDacaEditare(*ds);
        std::vector<const TField*> fields;
        // Names that match no field are passed over. Without sort fields the keys are all empty
        // and equal, so the search stops on the very next row.
        for (const QString& name : OrderFields(ds->IndexFieldNames())) {
            if (const TField* field = ds->FindField(name)) fields.push_back(field);
        }
        const auto keyOf = [&](int recNo) {
            const TRowLook look(*ds, recNo);
            QStringList key;
            for (const TField* field : fields) key += field->AsString();
            return key;
        };
        int recNo = ds->RecNo();
        QStringList key = keyOf(recNo);
        // With keys A, B, B, C and the cursor on row 1, row 2 differs and becomes the new key, row
        // 3 equals it, and the search ends there. The cursor itself is moved once, at the end.
        while (recNo < ds->RecordCount()) {
            QStringList next = keyOf(++recNo);
            if (next == key) break;
            key = std::move(next);
        }
        ds->SetRecNo(recNo);
    }

    // ---- Choice of columns ----

    bool IsHiddenForGood(const QString& fieldName) const {
        return HiddenForGood.contains(fieldName, Qt::CaseInsensitive);
    }

    TChoice* ChoiceOf(const QString& fieldName) {
        for (TChoice& c : Choices) {
            if (c.FieldName.compare(fieldName, Qt::CaseInsensitive) == 0) return &c;
        }
        return nullptr;
    }

    void ApplyVisibility() {
        for (int i = 0; i < Grid->ColumnCount(); ++i) {
            TGridColumn& column = Grid->Column(i);
            // Columns hidden by the program come first, then the user's choice. A column met for
            // the first time keeps its present state, which is recorded as its choice.
            if (IsHiddenForGood(column.FieldName()))
                column.SetVisible(false);
            else if (const TChoice* choice = ChoiceOf(column.FieldName()))
                column.SetVisible(choice->Visible);
            else
                Choices.push_back({column.FieldName(), column.Visible()});
        }
    }

    // ---- Opening ----

    void Open() {
        SettingsRestored = false;
        TDataSet* ds = Source.DataSet();
        if (!ds) return;
        if (auto* table = dynamic_cast<TClientDataSet*>(ds); table && !ds->Active() && !table->IndexName().isEmpty())
            table->SetIndexName({});
        // Stands outside the try block, so a failure to open reaches the caller and leaves Active
        // as it was.
        ds->Open();
        const bool wasActive = std::exchange(Active, true);
        // From here on a missing filter row is better than a missing list.
        try {
            if (ColumnsRebuild) Grid->RebuildColumns();
            for (int i = 0; i < Grid->ColumnCount() && DeleteNames; ++i) {
                Grid->Column(i).SetTitle({});
                if (TField* field = Grid->Column(i).Field()) field->SetDisplayLabel({});
            }
            // Must precede the filtering below, which leaves out the conditions of hidden columns.
            ApplyVisibility();
            const QScopedValueRollback quiet(Quiet, true);
            MakeEditors();
            // On the first opening since Close the editors start empty and the filter is run once.
            // When opened again while active, they keep what was typed, and the owner can call
            // ReaplicaFiltru.
            if (!wasActive) {
                for (TEditors& e : Editors) {
                    e.Clear();
                    e.Condition = tcContains;
                    ShowCondition(e);
                }
                Filter(false);
            }
            PlaceEditors();
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(Owner.objectName() + u": "_s + e.Message());
        }
    }
};

// ---- The class -------------------------------------------------------------------------------------------------------

TDBGridFilter::TDBGridFilter(QWidget* parent) : QWidget(parent), d(std::make_unique<TPrivate>(*this)) { d->Build(); }

TDBGridFilter::~TDBGridFilter() {
    delete d->Grid; // before its data source
}

TKSDBGrid& TDBGridFilter::DBGrid() const { return *d->Grid; }
TDataSet* TDBGridFilter::CDS() const { return d->Source.DataSet(); }
void TDBGridFilter::SetCDS(TDataSet* ds) { d->Source.SetDataSet(ds); }
TSqlDataSet* TDBGridFilter::uDS() const { return dynamic_cast<TSqlDataSet*>(CDS()); }

void TDBGridFilter::Open() { d->Open(); }

void TDBGridFilter::Open2(bool withColumnsRebuild) {
    // The choice is kept and also holds for later calls of Open.
    d->ColumnsRebuild = withColumnsRebuild;
    Open();
}

void TDBGridFilter::Close() {
    d->SettingsRestored = d->Active = false;
    if (CDS()) CDS()->Close();
}

bool TDBGridFilter::Active() const { return d->Active; }
void TDBGridFilter::SetActive(bool v) { v ? Open() : Close(); }
bool TDBGridFilter::OpenWithColumnsRebuild() const { return d->ColumnsRebuild; }
void TDBGridFilter::SetOpenWithColumnsRebuild(bool v) { d->ColumnsRebuild = v; }
void TDBGridFilter::SetDeleteColumnNames(bool v) { d->DeleteNames = v; }
bool TDBGridFilter::SetariRefacute() const { return d->SettingsRestored && d->Active; }
// Has no effect while closed, and Open resets it, so it has to be set again after each opening.
void TDBGridFilter::SetSetariRefacute(bool v) { d->SettingsRestored = v && d->Active; }

void TDBGridFilter::resizeEvent(QResizeEvent*) {
    // Gives panel and grid their new sizes now; Arrange reads both widths and would otherwise work
    // with the old ones.
    layout()->activate();
    d->Arrange();
    d->Chooser ? d->Chooser->setGeometry(rect()) : void();
}

void TDBGridFilter::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    // Font changes can arrive while Build is still at work and the grid does not exist yet.
    if (event->type() == QEvent::FontChange && d && d->Grid) d->Arrange();
    if (event->type() == QEvent::LanguageChange) std::ranges::for_each(d->Editors, TPrivate::ShowCondition);
}

// ---- Filter ----------------------------------------------------------------------------------------------------------

bool TDBGridFilter::FilterVisible() const { return !d->Panel->isHidden(); }
void TDBGridFilter::SetFilterVisible(bool v) { d->Panel->setVisible(v); }

void TDBGridFilter::SetOnlySimpleFilter(bool v) {
    // The rows stay as they were filtered; the new mode counts from the next filtering on.
    d->Simple = v;
    d->Arrange();
}

void TDBGridFilter::SetFiltruAvansat(bool v) {
    d->Advanced = v;
    d->Arrange();
}

void TDBGridFilter::SetInstantFilter(bool v) {
    d->Instant = v;
    d->Arrange();
}

void TDBGridFilter::SetButtonFilterText(const QString& v) {
    d->FilterButton->setText(v);
    d->Arrange();
}

// Errors go to the caller from here, whereas the button and the keys run the same work inside
// Attempt.
void TDBGridFilter::AplicaFiltru() { d->Filter(false); }
// After a cancel with nothing typed since, this cancels again, so that a button still showing
// "empty" does not begin to filter.
void TDBGridFilter::ReaplicaFiltru() { d->Filter(d->Cancelled); }

void TDBGridFilter::AnuleazaFiltru() {
    {
        // Without Quiet an instant filter could run for single editors while others still hold
        // their text. It ends before the one filtering below.
        const QScopedValueRollback quiet(d->Quiet, true);
        for (const TEditors& e : d->Editors) e.Clear();
    }
    d->Filter(true);
}

void TDBGridFilter::CitesteDePeServer(const std::function<void()>& citeste) {
    try {
        citeste();
    } catch (const EDatabaseError& e) {
        // If no rows are open after the error, the condition may be what the server refused, so it
        // is cancelled and the handler gets a chance to read without it. After a lost connection
        // the filter is not to blame, and what was typed stays. The first error is then passed on,
        // unless cancelling raises one of its own.
        if (!d->OpenDataSet() && !EsteConexiunePierduta(e)) AnuleazaFiltru();
        throw;
    }
}

bool TDBGridFilter::FiltrareLocalaPeCDS() const { return d->Local; }
void TDBGridFilter::SetFiltrareLocalaPeCDS(bool v) { d->Local = v; }
void TDBGridFilter::SetFiltrareFormatSQL(bool v) { d->SQLFormat = v; }
void TDBGridFilter::SetTableSQLAlias(const QString& v) { d->Alias = v; }
void TDBGridFilter::SetTipServerSQL(const QString& v) { d->ServerKind = v; }

QString TDBGridFilter::FiltruSuplimentar() const { return d->Extra1; }
void TDBGridFilter::SetFiltruSuplimentar(const QString& v) { SeteazaFiltreSuplimentare(v, d->Extra2); }
QString TDBGridFilter::FiltruSuplimentar2() const { return d->Extra2; }
void TDBGridFilter::SetFiltruSuplimentar2(const QString& v) { SeteazaFiltreSuplimentare(d->Extra1, v); }

// Setting both at once filters a single time. If the dataset is closed or not filtered locally,
// the values are just kept until a later local filtering.
void TDBGridFilter::SeteazaFiltreSuplimentare(const QString& filtru1, const QString& filtru2) {
    d->Extra1 = filtru1;
    d->Extra2 = filtru2;
    d->FilterLocally();
}

void TDBGridFilter::SeteazaData(int luna, int an, const QString& fieldName) {
    const TEditors* e = d->EditorsOf(fieldName);
    if (!d->OpenDataSet() || !e || e->Kind != ceDate) return;
    // For month 2 of 2024 the editors get 1 and 29 February: one month on, less one day.
    const TDateTime first = TDateTime::FromDate(an, luna, 1);
    {
        // Keeps the second date from following the first, and an instant filter from running
        // between the two.
        const QScopedValueRollback quiet(d->Quiet, true);
        static_cast<TDateEdit*>(e->First)->SetDate(first);
        static_cast<TDateEdit*>(e->Second)->SetDate(first.AddMonths(1) - 1);
    }
    AplicaFiltru();
}

void TDBGridFilter::DeseteazaData(const QString& fieldName) {
    const TEditors* e = d->EditorsOf(fieldName);
    if (!e) return;
    {
        const QScopedValueRollback quiet(d->Quiet, true);
        e->Clear();
    }
    AplicaFiltru();
}

// ---- Largest number of rows ------------------------------------------------------------------------------------------

int TDBGridFilter::NrArticoleMax() const {
    // Unreadable text counts as 100; zero or less turns the warning of VerificaArticoleMax off.
    bool whole = false;
    const int v = d->MaxEdit->text().trimmed().toInt(&whole);
    return whole ? v : 100;
}

void TDBGridFilter::SetNrArticoleMax(int v) { d->MaxEdit->setText(QString::number(v)); }
void TDBGridFilter::SetArticoleMaxText(const QString& v) { d->MaxLabel->setText(v); }

void TDBGridFilter::VerificaArticoleMax() {
    const TDataSet* ds = d->OpenDataSet();
    // As many rows as the limit suggests that the reading was cut off there: with a limit of 100,
    // the box appears at 100 rows and not at 99.
    d->MaxBox->setVisible(ds && NrArticoleMax() > 0 && ds->RecordCount() >= NrArticoleMax());
    d->Arrange();
}

// ---- Order -----------------------------------------------------------------------------------------------------------

QString TDBGridFilter::IndexFieldNames() const { return CDS() ? CDS()->IndexFieldNames() : QString(); }

void TDBGridFilter::SetIndexFieldNames(const QString& fields) {
    TDataSet* ds = CDS();
    if (!ds) return;
    TSqlDataSet* table = uDS();
    // An order that contains a blob goes to the owner's handler as a whole, once, and the table's
    // own order is emptied. Any other order is set on the dataset directly.
    if (table && OnOrderDataSet) {
        for (const QString& name : OrderFields(fields)) {
            const TField* field = table->FindField(name);
            if (!field || !field->IsBlob()) continue;
            OnOrderDataSet(*this, *table, fields);
            table->SetIndexFieldNames({});
            return;
        }
    }
    ds->SetIndexFieldNames(fields);
    // The sort marks are drawn with the titles, so these need painting again.
    d->Grid->viewport()->update();
}

QString TDBGridFilter::IndexName() const {
    const auto* table = dynamic_cast<const TClientDataSet*>(CDS());
    return table ? table->IndexName() : QString();
}

void TDBGridFilter::SetIndexName(const QString& v) {
    if (auto* table = dynamic_cast<TClientDataSet*>(CDS())) table->SetIndexName(v);
}

// ---- Columns ---------------------------------------------------------------------------------------------------------

void TDBGridFilter::HideColumn(const QString& colName) {
    d->HiddenForGood += colName;
    // Removed from the choices too, so that the chooser does not offer the column and
    // GetUserHidenColumns does not name it. The kept name hides it again at later openings.
    std::erase_if(d->Choices, [&](const auto& c) { return d->IsHiddenForGood(c.FieldName); });
    if (TGridColumn* column = d->Grid->FindColumn(colName)) column->SetVisible(false);
}

QString TDBGridFilter::GetUserHidenColumns() const {
    QStringList names;
    for (const auto& c : d->Choices) {
        if (!c.Visible) names += c.FieldName;
    }
    return names.join(u',');
}

void TDBGridFilter::SetUserHidenColumns(const QString& list) {
    const QStringList names = list.split(u',');
    // Known columns missing from the list become visible, and an empty list shows them all.
    // Columns are known after an opening, so before the first one this has nothing to work on.
    for (auto& c : d->Choices) c.Visible = !names.contains(c.FieldName, Qt::CaseInsensitive);
    d->ApplyVisibility();
}

void TDBGridFilter::AlegeColoane() {
    if (!d->Chooser) {
        d->Chooser = new TColumnChooser(this);
        d->Chooser->OnChosen = [this](const std::vector<TColumnChoice>& columns) {
            for (const TColumnChoice& column : columns) {
                // Looked up by name, since the choices may have changed while the chooser was
                // open.
                if (auto* choice = d->ChoiceOf(column.FieldName)) choice->Visible = column.Visible;
            }
            d->ApplyVisibility();
            // Hiding a column takes its condition out of the filter and showing it brings that
            // back, so the rows must be filtered again; a cancelled filter stays cancelled.
            Attempt([this] { ReaplicaFiltru(); });
        };
    }
    std::vector<TColumnChoice> columns;
    for (const auto& c : d->Choices) {
        const TGridColumn* column = d->Grid->FindColumn(c.FieldName);
        const bool titled = column && column->Title() != column->FieldName(); // by the program, as with a post's name
        columns.push_back({c.FieldName, titled ? column->Title() : TraduceNumeCamp(c.FieldName), c.Visible});
    }
    d->Chooser->Choose(columns);
}

// ---- Editing and focus -----------------------------------------------------------------------------------------------

void TDBGridFilter::EnableEditing() {
    // Selection by whole rows is taken out as editing comes in, so that single cells can be
    // entered.
    d->Grid->SetOptions(d->Grid->Options() + TSet<TGridOption>{goEditing, goRowLines} - TSet<TGridOption>{goRowSelect});
    d->Grid->SetReadOnly(false);
}

void TDBGridFilter::DisableEditing(bool showRowSelection) {
    TSet<TGridOption> options = d->Grid->Options() - TSet<TGridOption>{goEditing};
    if (showRowSelection) options = options + TSet<TGridOption>{goRowLines, goRowSelect, goAlwaysShowSelection};
    d->Grid->SetOptions(options);
    d->Grid->SetReadOnly(true);
}

void TDBGridFilter::DisableEditingWithInstantFilter(bool allowCopy) {
    DisableEditing(true);
    // For copying, cells can be entered again and whole rows are no longer selected, while the
    // read-only state set just before stays in force.
    if (allowCopy)
        d->Grid->SetOptions(d->Grid->Options() + TSet<TGridOption>{goEditing} -
                            TSet<TGridOption>{goRowLines, goRowSelect});
    SetInstantFilter(true);
}

bool TDBGridFilter::FocusPePrimaCasuteDeFiltru() {
    if (!d->OpenDataSet() || d->Grid->ColumnCount() == 0) return false;
    const TEditors* e = d->EditorsOf(d->Grid->Column(0).FieldName());
    // Callers learn by false that the focus did not move: for a date column, in simple mode, or
    // under a condition that needs no text.
    if (!e || e->Kind == ceDate || !e->Second->isVisible()) return false;
    e->Second->setFocus();
    return true;
}

void TDBGridFilter::Focus_edtCondJ(const QString& fieldName) {
    const TEditors* e = d->EditorsOf(fieldName);
    if (d->OpenDataSet() && e && e->Second->isVisible()) e->Second->setFocus();
}
