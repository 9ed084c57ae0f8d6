// What the user does to the grid with mouse and keyboard, and the editor inside a cell.
#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/DBGridMeasures.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "platform/desktop/FieldBinding.h"
#include "platform/desktop/FieldControls.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QToolTip>

namespace {

// False when the handler raised. It may be replaced while it runs.
template <class THandler, class... TArgs>
bool Call(const THandler& handler, TArgs&&... args) {
    // The copy keeps the running function alive when the handler assigns a new one to the same
    // member. An empty handler counts as success.
    const THandler running = handler;
    return !running || Attempt([&] { running(args...); });
}

} // namespace

bool TDBGrid::CanEdit() const {
    const TDataSet* ds = OpenDataSet();
    // Row selection shuts out all editing, and with it new rows and Ctrl+Delete, which ask here
    // too.
    return ds && !FReadOnly && !ds->ReadOnly() && FOptions.Contains(goEditing) && !FOptions.Contains(goRowSelect);
}

bool TDBGrid::CellReadOnly(const TGridColumn& column) const {
    const TField* field = column.Field();
    // A column whose field does not exist counts as read-only, so callers that get false may use
    // Field() without testing it.
    return !CanEdit() || column.FReadOnly || !field || field->ReadOnly() || field->IsCalculated();
}

bool TDBGrid::GoToShown(int shown) {
    // Staying on the row does not touch the dataset, so an edit that has begun is not posted.
    if (shown == CurrentShown()) return true;
    // Posting or dropping the row that is left moves others, so the target is named by its bookmark.
    const TBookmark row = RowOf(shown);
    return Attempt([&] { DataSet()->GotoBookmark(row); });
}

TBookmark TDBGrid::RowOf(int shown) const {
    const int recNo = RecNoOf(shown);
    if (recNo == 0) return {};
    // The dataset reads the wanted row only while look lives; the bookmark is taken before it goes
    // out of scope. The dataset must be open.
    const TRowLook look(*DataSet(), recNo);
    return DataSet()->GetBookmark();
}

bool TDBGrid::MoveRows(int n) {
    // Steps past either end stop there: with 30 rows, a page of 10 from row 27 goes to 29. The
    // next one has nowhere to go, so it stores the row and returns false.
    const int from = CurrentShown(), to = std::clamp(from + n, 0, std::max(ShownCount() - 1, 0));
    if (from >= 0 && to != from) return GoToShown(to);
    Attempt([this] { DataSet()->MoveBy(0); }); // at the end of the list the row is only stored
    return false;
}

void TDBGrid::SelectColumn(int column) {
    // Lets callers pass on the -1 of NextVisible. Errors raised by OnColExit or OnColEnter are
    // caught here as well.
    if (column >= 0) Attempt([&] { SetSelectedIndex(column); });
}

// Marks rows as lists do: Ctrl turns one over, Shift marks from the last one on, a plain click starts anew.
void TDBGrid::MarkTo(int shown, Qt::KeyboardModifiers modifiers) {
    if (!FOptions.Contains(goMultiSelect)) return;
    if (modifiers.testFlag(Qt::ShiftModifier) && FMarkStart >= 0) {
        FMarked.clear();
        const auto [from, to] = std::minmax(std::min(FMarkStart, ShownCount() - 1), shown);
        for (int i = from; i <= to; ++i) FMarked.insert(RowOf(i));
    } else {
        const TBookmark row = RowOf(shown);
        if (!modifiers.testFlag(Qt::ControlModifier))
            FMarked.clear();
        else if (!FMarked.remove(row))
            FMarked.insert(row);
        // Steps with Shift leave the start alone, so the next one counts from the same row again.
        FMarkStart = shown;
    }
    // An unposted new row has an empty bookmark and must not stay among the marks.
    FMarked.remove(TBookmark());
    viewport()->update();
}

void TDBGrid::ToggleCheckBox(TGridColumn& column) {
    if (CellReadOnly(column) || ShownCount() == 0) return;
    Attempt([&] {
        // The row must be in edit before its field is set. It is not posted here; that happens
        // when the user leaves the row.
        DataSet()->Edit();
        TField& field = *column.Field();
        const bool checked = !column.IsChecked();
        if (field.DataType() == ftBoolean)
            field.SetAsBoolean(checked);
        else
            field.SetAsString(checked ? column.FCheckValues->first : column.FCheckValues->second);
    });
}

void TDBGrid::DeleteRow() {
    if (!CanEdit() || DataSet()->IsEmpty()) return;
    // An unposted new row is given up without a question.
    const bool ask = FOptions.Contains(goConfirmDelete) && DataSet()->State() != dsInsert;
    if (!ask || ConfirmDelete(this)) Attempt([this] { DataSet()->Delete(); });
}

// The marked rows with their visible columns, ready for a spreadsheet; without marked ones the current cell or row.
void TDBGrid::Copy() const {
    TDataSet* ds = OpenDataSet();
    if (!ds || ds->IsEmpty()) return;
    const auto cellText = [](const TGridColumn& column) {
        if (column.HasCheckBox()) return column.IsChecked() ? u"X"_s : QString();
        // Tabs part the cells of a line, so one inside a text would push the rest into the next
        // column.
        return column.CellText().replace(u'\t', u' ');
    };
    const auto rowText = [&] {
        QStringList cells;
        for (const auto& column : FColumns) {
            if (column->FVisible) cells += cellText(*column);
        }
        return cells.join(u'\t');
    };
    QStringList lines;
    if (!FMarked.isEmpty()) {
        // Goes through the records rather than the marks, so the lines come in the order of the
        // view, without marked rows that the filter hides.
        for (int recNo = 1; recNo <= ds->RecordCount(); ++recNo) {
            const TRowLook look(*ds, recNo);
            if (FMarked.contains(ds->GetBookmark())) lines += rowText();
        }
    } else if (FOptions.Contains(goRowSelect)) {
        lines += rowText();
    } else if (FSelected >= 0) {
        lines += cellText(Column(FSelected));
    }
    // With nothing to copy, the clipboard keeps what it has.
    if (!lines.isEmpty()) QApplication::clipboard()->setText(lines.join(u'\n'));
}

// ---- Mouse -----------------------------------------------------------------------------------------------------------

int TDBGrid::BorderAt(int x) const {
    constexpr int reach = 4;
    // Searched from the right: where two borders are both within reach, the right one wins, so a
    // very narrow column can still be taken and widened.
    for (int i = ColumnCount() - 1; i >= 0; --i) {
        if (Column(i).FVisible && std::abs(x - ColumnLeft(i) - Column(i).Width()) <= reach) return i;
    }
    return -1;
}

void TDBGrid::mousePressEvent(QMouseEvent* event) {
    // When the value is refused the click is dropped and the user stays in the editor.
    if (!CloseEditor(true)) return FEditor->setFocus();
    const int x = event->pos().x(), column = ColumnAt(x), shown = RowAt(event->pos().y());
    FMouse = maNone;
    FMouseX = x;
    if (shown < 0) {
        if (event->button() != Qt::LeftButton) return;
        FMouseColumn = BorderAt(x);
        // Near a border the mouse resizes, even though it is also over a title.
        FMouse = FMouseColumn >= 0 ? maResize : column >= 0 ? maTitle : maNone;
        if (FMouse == maTitle) FMouseColumn = column;
        if (FMouse == maResize) FMouseWidth = Column(FMouseColumn).Width();
        return;
    }
    if (shown >= ShownCount()) return;
    // Noted before anything moves, since afterwards the clicked cell is the selected one and a
    // first click could not be told from a second.
    FCellWasFocused = hasFocus() && shown == CurrentShown() && column == FSelected;
    // FMouse is still maNone here, so after a refused move the release does nothing either.
    if (!GoToShown(shown)) return;
    SelectColumn(column);
    // A right click on a marked row keeps the marks, so that a menu can work on all of them; on an
    // unmarked row it starts anew.
    const bool keepMarks = event->button() == Qt::RightButton && FMarked.contains(FCurrentRow);
    // Asks for the current row again, because posting the row that was left may have moved this
    // one.
    if (!keepMarks) MarkTo(CurrentShown(), event->modifiers());
    FMouse = event->button() == Qt::LeftButton && column >= 0 ? maCell : maNone;
    FMouseColumn = column;
}

void TDBGrid::mouseMoveEvent(QMouseEvent* event) {
    const int x = event->pos().x();
    if (FMouse == maResize) {
        // Reckoned from the press, not from the last move: 100 wide, pressed at 200 and now at
        // 230, gives 130. At 100 it would give 0 and stops at 16.
        Column(FMouseColumn).SetWidth(std::max(16, FMouseWidth + x - FMouseX));
    } else if (FMouse == maTitle && std::abs(x - FMouseX) > QApplication::startDragDistance()) {
        // Until the mouse has gone this far the press still counts as a click on the title.
        FMouse = maMove;
    }
    if (FMouse == maMove) {
        // The gap that is nearest, counted as the column behind it.
        const int over = ColumnAt(x);
        // Over the left half of column 2 the gap is 2, over its right half 3. Left of the columns
        // it is 0, behind the last one ColumnCount().
        FDropAt = over < 0 ? (x < IndicatorWidth() ? 0 : ColumnCount())
                           : over + (x > ColumnLeft(over) + Column(over).Width() / 2);
        viewport()->update();
    }
    const bool border = FMouse == maResize || (FMouse == maNone && RowAt(event->pos().y()) < 0 && BorderAt(x) >= 0);
    viewport()->setCursor(border ? Qt::SplitHCursor : Qt::ArrowCursor);
}

void TDBGrid::mouseReleaseEvent(QMouseEvent* event) {
    // Reset before any handler runs, so that one which opens a dialog does not leave a drag
    // behind.
    const TMouseAction action = std::exchange(FMouse, maNone);
    // The columns may have become fewer since the press.
    if (FMouseColumn < 0 || FMouseColumn >= ColumnCount()) return;
    TGridColumn& column = Column(FMouseColumn);
    if (action == maMove) {
        // The gap is counted with the dragged column still in place. From 1, gap 4 means index 3,
        // while gaps 1 and 2 both leave it where it is.
        const int from = FMouseColumn, to = FDropAt > from ? FDropAt - 1 : FDropAt;
        FDropAt = -1;
        viewport()->update();
        if (to == from) return;
        MoveColumn(from, to);
        // Called after the move, so the handler finds the columns in their new order.
        Call(OnColumnMoved, from, to);
    } else if (action == maTitle) {
        Call(OnTitleClick, column, event->modifiers());
    } else if (action == maCell && ColumnAt(event->pos().x()) == FMouseColumn &&
               RowAt(event->pos().y()) == CurrentShown()) {
        // Reached only when the mouse is released over the current row and the column where it was
        // pressed.
        const QRect cell = InsideOfCell({ColumnLeft(FMouseColumn), RowTop(CurrentShown()), column.Width(), FRowHeight});
        // The button answers only in a cell that was current before the press, and such a click
        // does not reach OnCellClick.
        if (column.FEditButton && FCellWasFocused && EditButtonRect(cell).contains(event->pos())) {
            Call(OnEditButtonClick, column);
            return;
        }
        if (column.HasCheckBox()) {
            // The box can be hit up to 4 pixels outside its edge; a click elsewhere in the cell
            // only selects it.
            if (CheckBoxRect(cell).adjusted(-4, -4, 4, 4).contains(event->pos())) ToggleCheckBox(column);
        } else if (FCellWasFocused && event->modifiers() == Qt::NoModifier && !OnDblClick) {
            OpenEditor(); // which would take the second click of a double one
        }
        Call(OnCellClick, column);
    }
}

void TDBGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    const int shown = RowAt(event->pos().y());
    if (shown < 0) {
        const int border = BorderAt(event->pos().x());
        // Qt sends a double click in place of the second press. Unless it is passed on as one, the
        // release that follows finds no action and the second title click is lost.
        if (border < 0) return mousePressEvent(event); // the second of two quick clicks
        FitColumn(border);
    } else if (shown < ShownCount() && event->button() == Qt::LeftButton && OnDblClick) {
        // Stores what was typed before the handler looks at the row.
        CloseEditor(true);
        Call(OnDblClick);
    }
}

// As wide as the title and the texts on the screen need.
void TDBGrid::FitColumn(int at) {
    TGridColumn& column = Column(at);
    const QFontMetrics metrics = fontMetrics();
    int width = QFontMetrics(TitleFont(font())).horizontalAdvance(column.Title()) + SortMarkWidth;
    // Includes the row that may show only in part at the bottom: from row 10 with 20 full rows,
    // rows 10 to 30 are measured.
    const int first = verticalScrollBar()->value(), last = std::min(first + FullRows(), ShownCount() - 1);
    for (int shown = first; shown <= last; ++shown) {
        const int recNo = RecNoOf(shown);
        if (recNo == 0) continue;
        const TRowLook look(*DataSet(), recNo);
        width = std::max(width, metrics.horizontalAdvance(column.TextOf(column.Field(), 200)));
    }
    column.SetWidth(width + 2 * (CellGutter + CellMargin) + 3);
}

// Shows texts whole where their cell is too narrow.
bool TDBGrid::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QAbstractScrollArea::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int at = ColumnAt(help->pos().x()), shown = RowAt(help->pos().y());
    QString text;
    if (at >= 0 && shown < ShownCount()) {
        const TGridColumn& column = Column(at);
        if (shown < 0) {
            text = column.Title();
        } else if (const int recNo = RecNoOf(shown); recNo > 0 && !column.HasCheckBox()) {
            // The row under the mouse is read just for the tip; the user's current row does not
            // change.
            const TRowLook look(*DataSet(), recNo);
            text = column.TextOf(column.Field(), 2000);
        }
        // A text that fits needs no tip, and an empty one makes Qt hide a tip that is still
        // showing.
        if (fontMetrics().horizontalAdvance(text) <= column.Width() - 2 * (CellGutter + CellMargin)) text.clear();
    }
    // As rich text the tip wraps long lines; escaping keeps a < in the data a plain character.
    const QString shownText = text.isEmpty() ? text : u"<span>"_s + text.toHtmlEscaped() + u"</span>"_s;
    QToolTip::showText(help->globalPos(), shownText, this);
    return true;
}

void TDBGrid::focusInEvent(QFocusEvent* event) {
    if (event->reason() != Qt::MouseFocusReason) CloseEditor(true); // a click does so itself
    viewport()->update();
}

void TDBGrid::focusOutEvent(QFocusEvent*) { viewport()->update(); }

// ---- Keyboard --------------------------------------------------------------------------------------------------------

void TDBGrid::keyPressEvent(QKeyEvent* event) {
    if (OnKeyDown) {
        // Key events arrive accepted, so this is cleared first to tell whether the handler takes
        // the key. A handler that raised also keeps it from the grid.
        event->ignore();
        if (!Call(OnKeyDown, *event) || event->isAccepted()) return event->accept();
    }
    event->accept();
    TDataSet* ds = OpenDataSet();
    // Without an open dataset the key goes on to the parent.
    if (!ds) return event->ignore();
    const bool ctrl = event->modifiers().testFlag(Qt::ControlModifier);
    const bool rowSelect = FOptions.Contains(goRowSelect), editing = ds->State() != dsBrowse;
    const auto walk = [&](int rows) {
        // Set before the first step, so that Shift marks from the row where the walk began.
        if (FMarkStart < 0) FMarkStart = CurrentShown();
        // Noted before the move. MoveRows also returns false when the dataset refuses, but then it
        // is still editing, so the test for dsBrowse below prevents a new row.
        const bool atEnd = rows == 1 && CurrentShown() == ShownCount() - 1;
        if (MoveRows(rows))
            MarkTo(CurrentShown(), event->modifiers() & Qt::ShiftModifier);
        else if (atEnd && CanEdit() && ds->State() == dsBrowse) // a new row below the last one
            Attempt([ds] { ds->Append(); });
    };
    const auto walkTo = [&](bool first) {
        if (FMarkStart < 0) FMarkStart = CurrentShown();
        if (Attempt([&] { first ? ds->First() : ds->Last(); }))
            MarkTo(CurrentShown(), event->modifiers() & Qt::ShiftModifier);
    };
    const auto scroll = [this](int step) {
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + step * horizontalScrollBar()->singleStep());
    };
    switch (event->key()) {
    case Qt::Key_Up: return walk(-1);
    case Qt::Key_Down: return walk(1);
    case Qt::Key_PageUp: return ctrl ? walkTo(true) : walk(-FullRows());
    case Qt::Key_PageDown: return ctrl ? walkTo(false) : walk(FullRows());
    // While whole rows are selected there is no cell to walk to, so the arrows scroll sideways.
    case Qt::Key_Left: return rowSelect ? scroll(-1) : SelectColumn(NextVisible(FSelected, -1));
    case Qt::Key_Right: return rowSelect ? scroll(1) : SelectColumn(NextVisible(FSelected, 1));
    case Qt::Key_Home: return ctrl || rowSelect ? walkTo(true) : SelectColumn(NextVisible(-1, 1));
    case Qt::Key_End: return ctrl || rowSelect ? walkTo(false) : SelectColumn(NextVisible(ColumnCount(), -1));
    case Qt::Key_Insert:
        if (CanEdit() && event->modifiers() == Qt::NoModifier) {
            Attempt([ds] { ds->Insert(); });
            return;
        }
        break;
    case Qt::Key_Delete:
        if (ctrl) return DeleteRow();
        break;
    case Qt::Key_Escape:
        // With no edit under way the key is left to the parent, where it can close a dialog.
        if (editing) {
            Attempt([ds] { ds->Cancel(); });
            return;
        }
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (ctrl && FSelected >= 0 && Column(FSelected).FEditButton) {
            Call(OnEditButtonClick, Column(FSelected));
            return;
        }
        // In a read-only cell Enter is not used up and can reach a dialog's default button; F2
        // does open such a cell, to copy from it.
        if (FSelected >= 0 && !CellReadOnly(Column(FSelected)) && OpenEditor()) return;
        break;
    case Qt::Key_F2:
        if (OpenEditor()) return;
        break;
    case Qt::Key_Space:
        if (ctrl) return MarkTo(CurrentShown(), Qt::ControlModifier);
        if (FSelected >= 0 && Column(FSelected).HasCheckBox() && !rowSelect) return ToggleCheckBox(Column(FSelected));
        break;
    }
    if (event->matches(QKeySequence::Copy)) return Copy();
    if (event->matches(QKeySequence::SelectAll) && FOptions.Contains(goMultiSelect)) return SelectAllRows();
    const QString text = event->text();
    // The character that starts the editing is handed to the editor, so it is not lost. Keys such
    // as Backspace carry no printable text and do not open it.
    if (!ctrl && !text.isEmpty() && text[0].isPrint() && FSelected >= 0 && !CellReadOnly(Column(FSelected)) &&
        OpenEditor(text))
        return;
    event->ignore();
}

// While cells are edited, Tab walks them and leaves the grid behind the last one.
bool TDBGrid::focusNextPrevChild(bool next) {
    if (CanEdit() && FSelected >= 0 && hasFocus()) {
        const int direction = next ? 1 : -1;
        const int column = NextVisible(FSelected, direction);
        if (column >= 0) return SelectColumn(column), true;
        const int shown = CurrentShown() + direction;
        if (shown >= 0 && shown < ShownCount()) {
            // Tab goes on in the first visible column of the next row, Shift+Tab in the last of
            // the one before. True is returned even after a refused move, so the focus stays on
            // the row that needs correcting.
            if (MoveRows(direction)) SelectColumn(NextVisible(next ? -1 : ColumnCount(), direction));
            return true;
        }
    }
    return QAbstractScrollArea::focusNextPrevChild(next);
}

// ---- The editor in a cell --------------------------------------------------------------------------------------------

bool TDBGrid::OpenEditor(const QString& typed) {
    if (FEditor) return true;
    if (!OpenDataSet() || !FOptions.Contains(goEditing) || FOptions.Contains(goRowSelect) || FSelected < 0)
        return false;
    TGridColumn& column = Column(FSelected);
    const TField* field = column.Field();
    const bool readOnly = CellReadOnly(column);
    // Check boxes and pictures have no text to edit. A read-only cell opens only for copying, so
    // it stays shut when the dataset is empty or the column masked.
    if (!field || column.HasCheckBox() || column.HasPicture() || (DataSet()->IsEmpty() && readOnly) ||
        (column.FMasked && readOnly))
        return false;

    // Typing into an empty grid first makes the row that the value will belong to.
    if (DataSet()->IsEmpty() && !Attempt([this] { DataSet()->Append(); })) return false;

    QLineEdit* line = nullptr;
    // A list of values goes before the field's type. The combo box shows the texts and carries the
    // values as data.
    if (!column.FPickValues.isEmpty()) {
        auto* combo = new QComboBox(viewport());
        for (qsizetype i = 0; i < column.FPickValues.size(); ++i)
            combo->addItem(column.FPickTexts.value(i), column.FPickValues[i]);
        FBinding = BindToField(*combo, *FDataSource, column.FFieldName);
        // Choosing an entry finishes the edit; there is no need for Enter.
        connect(combo, &QComboBox::activated, this, [this] { CloseEditor(true); });
        FEditor = combo;
    } else if (IsMemoType(field->DataType())) {
        auto* text = new QPlainTextEdit(viewport());
        FBinding = BindToField(*text, *FDataSource, column.FFieldName);
        FEditor = text;
    } else {
        const bool date = IsDateType(field->DataType()) && field->DataType() != ftTime;
        // The date editor is told whether the field has a time as well; a field with a time alone
        // gets a plain line.
        line = date ? new TDateEdit(viewport(), field->DataType() != ftDate) : new QLineEdit(viewport());
        line->setFrame(false);
        line->setAlignment(column.Alignment() | Qt::AlignVCenter);
        FBinding = BindToField(*line, *FDataSource, column.FFieldName);
        FEditor = line;
    }
    FEditor->removeEventFilter(FBinding); // the grid sees to it itself that what was typed is stored
    FBinding->SetReadOnly(readOnly);
    FEditor->setFont(font());
    FEditor->setAutoFillBackground(true);
    FEditor->installEventFilter(this);
    // The cell is scrolled into view first, as PlaceEditor works from where it then stands.
    ShowCurrentRow();
    ShowSelectedColumn();
    PlaceEditor();
    FEditor->show();
    FEditor->setFocus();
    if (line) {
        if (column.FMasked) {
            line->setEchoMode(QLineEdit::Password);
            // The value of a masked column is not offered for change; typing starts from an empty
            // line.
            line->clear();
        }
        line->selectAll();
        // The old value is selected, so the typed text replaces it. The binding is told explicitly
        // that this was the user's change.
        if (!typed.isEmpty()) line->insert(typed), FBinding->UserChanged();
    } else if (auto* text = qobject_cast<QPlainTextEdit*>(FEditor.data())) {
        // In a memo the typed text is added at the end instead of replacing what is there.
        text->moveCursor(QTextCursor::End);
        if (!typed.isEmpty()) text->insertPlainText(typed);
    } else if (auto* combo = qobject_cast<QComboBox*>(FEditor.data()); typed.isEmpty() && !readOnly) {
        combo->showPopup();
    }
    return true;
}

bool TDBGrid::CloseEditor(bool store) {
    if (!FEditor) return true;
    // A refused value leaves the editor open; callers that must close it call again with false.
    if (store && !Attempt([this] { FBinding->Store(); })) return false;
    QWidget* editor = FEditor;
    const bool focused = editor->hasFocus();
    // Cleared before the focus moves and the editor is hidden, since both raise focus events that
    // can call CloseEditor again; it then finds nothing to close.
    FEditor.clear();
    FBinding = nullptr;
    editor->removeEventFilter(this);
    if (focused) setFocus();
    editor->hide();
    editor->deleteLater(); // one of its own events may be running
    viewport()->update();
    return true;
}

void TDBGrid::PlaceEditor() {
    if (!FEditor || FSelected < 0) return;
    QRect cell(ColumnLeft(FSelected), RowTop(CurrentShown()), Column(FSelected).Width(), FRowHeight);
    cell.adjust(1, 1, -2, -2);
    // In a column scrolled partly off to the left, the editor begins at the indicator instead of
    // covering it.
    cell.setLeft(std::max(cell.left(), IndicatorWidth()));
    if (qobject_cast<QPlainTextEdit*>(FEditor.data())) {
        // A memo gets five rows and at least 280 pixels, whatever its cell has.
        cell.setSize({std::max(cell.width(), 280), FRowHeight * 5});
        // Near the bottom it moves up to stay in view, but not over the titles: 120 high in a
        // viewport of 300, an editor at 250 goes up to 181.
        cell.moveBottom(std::min(cell.bottom(), std::max(FTitleHeight + cell.height(), viewport()->height())));
    }
    if (Column(FSelected).FEditButton) cell.setRight(EditButtonRect(cell).left() - 1);
    FEditor->setGeometry(cell);
    // Behind the titles the editor is hidden, as it lies above the painted grid and would cover
    // them.
    FEditor->setVisible(cell.top() >= FTitleHeight);
}

bool TDBGrid::eventFilter(QObject* watched, QEvent* event) {
    if (watched != FEditor) return QAbstractScrollArea::eventFilter(watched, event);
    if (event->type() == QEvent::FocusOut) {
        // What was typed is stored when the user goes elsewhere. The event is passed on, so the
        // editor still handles its own loss of focus.
        if (!hasFocus() && FocusLeaves(*FEditor, *static_cast<QFocusEvent*>(event))) CloseEditor(true);
        return false;
    }
    if (event->type() != QEvent::KeyPress) return false;
    auto* key = static_cast<QKeyEvent*>(event);
    const bool oneLine = qobject_cast<QLineEdit*>(FEditor.data());
    // Enter on the number pad carries a modifier of its own and counts as plain too.
    const bool plain = (key->modifiers() & ~Qt::KeypadModifier) == Qt::NoModifier;
    switch (key->key()) {
    case Qt::Key_Escape:
        // Takes back only the cell. The focus returns to the grid, where a second Escape cancels
        // the row.
        Attempt([this] { FBinding->Forget(); });
        CloseEditor(false);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // Enter with a modifier stays with the editor.
        if (!plain) return false; // Shift+Enter begins a line in a memo
        CloseEditor(true);
        return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        // Memos and combo boxes need these keys themselves; in a single line they walk the rows.
        if (!oneLine || !plain) return false;
        [[fallthrough]];
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        // The value is stored first, then the grid gets the same key as if it had been pressed
        // there: Down goes to the next row, Tab to the next cell. After a refusal the key is used
        // up and the editor stays.
        if (CloseEditor(true)) QCoreApplication::sendEvent(this, key);
        return true;
    }
    return false;
}
