// The grid as a user meets it: real clicks and keys on a table in memory.
#include "platform/desktop/DBGrid.h"

#include "platform/data/ClientDataSet.h"
#include "platform/data/Filter.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "tests/platform/data/Support.h"
#include "tests/support/WindowEvents.h"

#include <QAbstractButton>
#include <QBuffer>
#include <QClipboard>
#include <QImage>
#include <QLineEdit>
#include <QMessageBox>
#include <QPainter>
#include <QScrollBar>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

class Grid : public testing::Test {
protected:
    // Errors raised in event handlers are gathered as texts, so a test can count them. The fields
    // give the column numbers used below: N 0, Name 1, Flag 2, Price 3, Note 4.
    Grid() {
        SetEventErrorHandler([this](const Exception& e) { Errors += e.Message(); });
        Create(Ds, "N:I Name:W20 Flag:W1 Price:F Note:WM");
    }
    // The handler holds a pointer to this fixture and has to go before it does.
    ~Grid() override { SetEventErrorHandler({}); }

    // Row i has the number i, the name "row i" and the price i / 2. Adding leaves the cursor on
    // the last row, hence the First.
    void Fill(int count) {
        for (int i = 1; i <= count; ++i) Add(Ds, {i, u"row %1"_s.arg(i), u""_s, i / 2.0, u""_s});
        Ds.First();
    }
    // Tests that set up columns beforehand have already given View its source; setting the same
    // one again here keeps their columns.
    void Show(int height = 300) {
        View.resize(700, height);
        View.SetDataSource(&Source);
        ShowActive(View);
        View.setFocus();
    }
    // In coordinates of the viewport, which is also where ClickCell sends its clicks. Columns
    // count from 0, rows from 1.
    QPoint At(int column, int recNo) const { return View.CellRect(column, recNo).center(); }
    void ClickCell(int column, int recNo, Qt::KeyboardModifiers keys = {}) {
        Click(*View.viewport(), At(column, recNo), keys);
    }
    // Presses that button of the box that the next step opens.
    static void AnswerBox(QMessageBox::StandardButton button) {
        // Has to be called before the key that opens the box: the box blocks its caller, and the
        // timer fires inside the box's own event loop. Without a box nothing is pressed.
        QTimer::singleShot(0, [button] {
            if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) box->button(button)->click();
        });
    }

    // Members are destroyed from the last to the first, so View goes before the source and the
    // dataset it shows.
    TClientDataSet Ds;
    TDataSource Source{&Ds};
    TDBGrid View;
    QStringList Errors;
};

TEST_F(Grid, ReadsOnlyTheRowsOnTheScreenAndLeavesTheCursorAlone) {
    Fill(20000);
    int scrolls = 0, drawn = 0;
    QStringList names;
    Ds.AfterScroll = [&](TDataSet&) { ++scrolls; };
    // While a cell is drawn, the fields of Ds give the values of the drawn row, not of the current
    // one. The tests read the screen this way.
    View.OnDrawColumnCell = [&](const TGridCell& cell) {
        ++drawn;
        if (cell.Column.FieldName() == u"Name"_s) names += Ds.FieldByName(u"Name"_s).AsString();
    };
    Show();
    Ds.SetRecNo(10000);
    Ds.Edit();
    Ds.FieldByName(u"Name"_s).SetAsString(u"being typed"_s);
    // Reset after SetRecNo, whose own move is not what is being counted. From here on a scroll
    // would be one caused by painting.
    scrolls = drawn = 0;
    names.clear();
    View.viewport()->repaint();
    // The table has 20,000 * 5 = 100,000 cells; fewer than 100 drawn shows that the rest are left
    // unread.
    EXPECT_LT(drawn, 100);
    // The current row is drawn from its edit buffer, so the stored "row 10000" does not appear
    // while its neighbour does.
    EXPECT_TRUE(names.contains("being typed"));
    EXPECT_FALSE(names.contains("row 10000"));
    EXPECT_TRUE(names.contains("row 9999"));

    // Scrolling moves nothing, a new current row comes into view.
    View.verticalScrollBar()->setValue(500);
    names.clear();
    View.viewport()->repaint();
    // The scroll bar counts rows from 0, so the value 500 puts row 501 at the top. The edit and
    // the current row, now out of sight, stay as they were.
    EXPECT_EQ(names.value(0), "row 501");
    EXPECT_EQ(Ds.State(), dsEdit);
    EXPECT_EQ(Ds.RecNo(), 10000);
    EXPECT_EQ(scrolls, 0);
    // Next posts the open edit and moves to 10001, which brings the view back from row 501.
    Ds.Next();
    names.clear();
    View.viewport()->repaint();
    EXPECT_TRUE(names.contains("row 10001"));
    EXPECT_TRUE(names.contains("being typed")); // posted by the move
}

TEST_F(Grid, FollowsClicksAndKeys) {
    Fill(30);
    Show();
    QStringList events;
    View.OnCellClick = [&](TGridColumn& column) { events += column.FieldName() + QString::number(Ds.RecNo()); };
    View.OnColExit = [&] { events += u"exit"_s; };
    ClickCell(1, 5);
    // The column is left before the click is told, and by then the dataset already stands on row
    // 5.
    EXPECT_EQ(events, (QStringList{u"exit"_s, u"Name5"_s}));
    EXPECT_EQ(View.SelectedField(), Ds.FindField(u"Name"_s));
    const struct {
        int Key;
        Qt::KeyboardModifiers Modifiers;
        int RecNo, Column;
    } steps[] = {{Qt::Key_Down, {}, 6, 1},
                 {Qt::Key_Up, {}, 5, 1},
                 {Qt::Key_Right, {}, 5, 2},
                 {Qt::Key_End, {}, 5, 4},
                 {Qt::Key_Tab, {}, 6, 0}, // behind the last cell comes the next row
                 {Qt::Key_End, Qt::ControlModifier, 30, 0},
                 {Qt::Key_Home, Qt::ControlModifier, 1, 0}};
    // Each step starts where the one before ended, so the steps cannot be reordered or run singly.
    for (const auto& step : steps) {
        Press(step.Key, step.Modifiers);
        EXPECT_EQ(Ds.RecNo(), step.RecNo) << step.Key;
        EXPECT_EQ(View.SelectedIndex(), step.Column) << step.Key;
    }
    // A handler that accepts a key keeps it.
    View.OnKeyDown = [](QKeyEvent& event) { event.setAccepted(event.key() == Qt::Key_Down); };
    Press(Qt::Key_Down);
    EXPECT_EQ(Ds.RecNo(), 1);
    Press(Qt::Key_Right);
    EXPECT_EQ(View.SelectedIndex(), 1);
}

// A value passes three stages: typed in the editor, written to the field by Enter, posted when the
// row is left. Escape undoes the innermost stage that is open.
TEST_F(Grid, EditsCellsThroughTheStatesOfTheDataset) {
    Fill(3);
    Show();
    ClickCell(1, 1);
    // Typing opens the editor and puts the dataset into dsEdit at once, although the field has not
    // changed yet.
    Type(u"new"_s);
    EXPECT_EQ(Ds.State(), dsEdit);
    EXPECT_EQ(Ds.FieldByName(u"Name"_s).AsString(), "row 1"); // still only typed
    Press(Qt::Key_Return);
    EXPECT_EQ(Ds.FieldByName(u"Name"_s).AsString(), "new");
    EXPECT_EQ(Ds.State(), dsEdit);
    Press(Qt::Key_Escape); // takes the whole row back
    EXPECT_EQ(Ds.State(), dsBrowse);
    EXPECT_EQ(Ds.FieldByName(u"Name"_s).AsString(), "row 1");

    Press(Qt::Key_F2);
    Type(u"x"_s);
    Press(Qt::Key_Escape); // the cell alone, and with it an edit that changed nothing
    EXPECT_EQ(Ds.State(), dsBrowse);

    Type(u"posted"_s);
    // Typing on a cell replaces its text, so the name is "posted" and not "row 1posted". The click
    // carries it through both remaining stages.
    ClickCell(3, 2); // leaving the row posts what was typed
    EXPECT_EQ(Ds.State(), dsBrowse);
    EXPECT_EQ(Column(Ds, "Name"), "posted,row 2,row 3");
    EXPECT_TRUE(Errors.isEmpty());
}

// Storing a row moves it in the order: the next one is still that which was seen beside it.
TEST_F(Grid, AnEditedRowIsLeftForTheNextOneThatWasSeen) {
    // The rows start as 1, 2, 3, 4, 5 in the order of Name and N. With "5" row 1 moves behind row
    // 3, giving 2, 3, 1, 4, 5; Down still goes to 2, the row that stood below it, and not to 4,
    // the one below its new place.
    for (const auto& [n, name] : {std::pair(1, ""), {2, ""}, {3, ""}, {4, "5"}, {5, "7"}})
        Add(Ds, {n, name, "", 0, ""});
    Ds.SetIndexFieldNames(u"Name;N"_s);
    Ds.First();
    Show();
    const auto current = [&] { return Ds.FieldByName(u"N"_s).AsInteger(); };
    // Puts each name at the place N - 1, so the text reads the same however the index moves the
    // rows.
    const auto names = [&] { // by number
        QStringList all(Ds.RecordCount());
        for (TBookmark b : Ds.VisibleRows()) all[Ds.Row(b).AsString(0).toInt() - 1] = Ds.Row(b).AsString(1);
        return all.join(u',');
    };
    ClickCell(1, 1);
    Type(u"5"_s), Press(Qt::Key_Down);
    EXPECT_EQ(current(), 2);
    Type(u"6"_s), Press(Qt::Key_Down);
    EXPECT_EQ(current(), 3);
    EXPECT_EQ(names(), "5,6,,5,7");
    // Enter and Post store row 3 as "8", which makes it the last, but the cursor stays with it.
    // The next Up then goes by this new order and finds row 5 with "7" above.
    Type(u"8"_s), Press(Qt::Key_Return); // an Enter alone leaves nothing
    Ds.Post();
    EXPECT_EQ(current(), 3);
    EXPECT_EQ(Ds.RecNo(), 5);
    Type(u"1"_s), Press(Qt::Key_Up); // above the last row stands "7"
    EXPECT_EQ(current(), 5);
    // Row 5 was last when Down was pressed, so a new row begins, although "0" moves row 5 itself
    // to the top.
    Type(u"0"_s), Press(Qt::Key_Down); // below the last row begins a new one
    EXPECT_EQ(Ds.State(), dsInsert);
    EXPECT_EQ(names(), "5,6,1,5,0");
}

// Leaving the cell has to convert "abc" to a number, which fails. The click is then dropped as a
// whole: one message, the same row, and the editor still open with the wrong text to correct.
TEST_F(Grid, KeepsTheRowWhileAValueIsWrong) {
    Fill(3);
    Show();
    ClickCell(3, 1);
    Type(u"abc"_s);
    ClickCell(1, 3);
    EXPECT_EQ(Errors.size(), 1); // told once
    EXPECT_EQ(Ds.RecNo(), 1);
    auto* editor = View.findChild<QLineEdit*>();
    ASSERT_TRUE(editor && editor->hasFocus());
    EXPECT_EQ(editor->text(), "abc");
    // Selected first, so that the new text replaces "abc" instead of being added to it.
    editor->selectAll();
    Type(u"2.5"_s);
    Press(Qt::Key_Down);
    // Column walks the cursor through the table, so it comes after the checks that depend on the
    // current row.
    EXPECT_EQ(Column(Ds, "Price"), "2.5,1,1.5");
}

TEST_F(Grid, ReadOnlyIsSwitchedAtRunTime) {
    Fill(2);
    Show();
    ClickCell(1, 1);
    View.SetReadOnly(true);
    // In a read-only grid typing must not even begin an edit; the state tells, not just the value.
    Type(u"x"_s);
    EXPECT_EQ(Ds.State(), dsBrowse);
    Press(Qt::Key_F2); // to copy from
    auto* editor = View.findChild<QLineEdit*>();
    ASSERT_TRUE(editor && editor->isReadOnly());
    // The editor stays open through these switches and follows them. Either flag is enough to lock
    // it: the grid's or that of its column.
    View.SetReadOnly(false);
    EXPECT_FALSE(editor->isReadOnly());
    View.Column(1).SetReadOnly(true);
    EXPECT_TRUE(editor->isReadOnly());
    Press(Qt::Key_Escape);
    // Column 0 has no flag of its own and the grid's is off again, so it takes the 7 although
    // column 1 is still locked.
    Press(Qt::Key_Left);
    Type(u"7"_s);
    Press(Qt::Key_Return);
    EXPECT_EQ(Ds.FieldByName(u"N"_s).AsInteger(), 7);
    View.SetReadOnly(true);
    // No answer is prepared for a box here, because a read-only grid should not get as far as
    // asking.
    Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(Ds.RecordCount(), 2);
}

TEST_F(Grid, NewRowsStandWhereTheyWillBeAndRowsAreDeletedAfterAQuestion) {
    Fill(3);
    Show();
    QStringList shown;
    View.OnDrawColumnCell = [&](const TGridCell& cell) {
        if (cell.Column.FieldName() == u"N"_s) shown += Ds.FieldByName(u"N"_s).AsString();
    };
    // Cleared first, because the keys pressed in between may have painted and added to the list.
    // The number of the new row is still NULL and reads as an empty text.
    const auto rows = [&] {
        shown.clear();
        View.viewport()->repaint();
        return shown.join(u',');
    };
    ClickCell(0, 2);
    Press(Qt::Key_Insert);
    // Insert opens the new row before the current row 2, not at the end.
    EXPECT_EQ(rows(), "1,,2,3");
    Type(u"9"_s);
    EXPECT_EQ(Ds.State(), dsInsert);
    // Leaving a new row with something typed posts it, and it keeps its place between 1 and 2.
    Press(Qt::Key_Down);
    EXPECT_EQ(rows(), "1,9,2,3");
    Press(Qt::Key_End, Qt::ControlModifier);
    Press(Qt::Key_Down); // below the last row begins a new one, which vanishes when nothing is typed
    EXPECT_EQ(rows(), "1,9,2,3,");
    Press(Qt::Key_Up);
    EXPECT_EQ(rows(), "1,9,2,3");

    Ds.First();
    AnswerBox(QMessageBox::No);
    Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(rows(), "1,9,2,3");
    // The box took the activation, so the grid's window is made active again before the next key.
    ShowActive(View);
    AnswerBox(QMessageBox::Yes);
    Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(rows(), "9,2,3");
}

TEST_F(Grid, OffersCheckBoxesPickListsAndMaskedTexts) {
    Fill(2);
    // The columns come with the source, so it is set before FindColumn and not left to Show.
    View.SetDataSource(&Source);
    View.FindColumn(u"Flag"_s)->SetCheckBox();
    View.FindColumn(u"N"_s)->SetPickList({u"1"_s, u"2"_s}, {u"Ferestre"_s, u"Rame"_s});
    View.FindColumn(u"Name"_s)->SetMasked(true);
    Show();
    EXPECT_EQ(View.FindColumn(u"N"_s)->CellText(), "Ferestre");
    EXPECT_FALSE(View.FindColumn(u"Name"_s)->CellText().contains(u"row"_s));
    // A single click does both: it makes row 2 current and checks the box, where 'X' stands for
    // checked and the empty text for not.
    ClickCell(2, 2);
    EXPECT_EQ(Ds.RecNo(), 2);
    EXPECT_EQ(Ds.FieldByName(u"Flag"_s).AsString(), "X");
    Press(Qt::Key_Space);
    EXPECT_EQ(Ds.FieldByName(u"Flag"_s).AsString(), "");
    for (const QString& text : {u"N"_s, u" "_s}) { // any text counts as checked
        Ds.Edit();
        Ds.FieldByName(u"Flag"_s).SetAsString(text);
        ClickCell(2, 2);
        EXPECT_EQ(Ds.FieldByName(u"Flag"_s).AsString(), "");
    }
    Press(Qt::Key_Left);
    Press(Qt::Key_F2);
    ASSERT_TRUE(View.findChild<QLineEdit*>());
    // The editor of a masked column opens empty, so the old text is not shown. Enter without
    // typing must therefore leave the field alone, or it would wipe out "row 2".
    EXPECT_EQ(View.findChild<QLineEdit*>()->text(), "");
    Press(Qt::Key_Return); // nothing typed, nothing changed
    EXPECT_EQ(Ds.FieldByName(u"Name"_s).AsString(), "row 2");
    Press(Qt::Key_Left);
    Press(Qt::Key_F2); // opens the list
    // From 2 up to 1 in the list: the field gets the value 1 while the cell shows its caption.
    // Closing the list gives the focus back to the grid.
    Press(Qt::Key_Up);
    Press(Qt::Key_Return);
    EXPECT_EQ(View.FindColumn(u"N"_s)->CellText(), "Ferestre");
    EXPECT_EQ(Ds.FieldByName(u"N"_s).AsInteger(), 1);
    EXPECT_TRUE(View.hasFocus());
}

TEST_F(Grid, ColumnsAreMovedResizedAndKeptWhenTheDatasetOpensAgain) {
    Fill(2);
    Show();
    QString told;
    View.OnColumnMoved = [&](int from, int to) { told = u"moved %1 %2"_s.arg(from).arg(to); };
    View.OnTitleClick = [&](TGridColumn& column, Qt::KeyboardModifiers) { told = u"click "_s + column.FieldName(); };
    // Two letters are enough to tell the fields apart: "N" is the number, "No" the note.
    const auto order = [&] {
        QString names;
        for (int i = 0; i < View.ColumnCount(); ++i) names += View.Column(i).FieldName().left(2) + u' ';
        return names.trimmed();
    };
    QWidget& area = *View.viewport();
    Click(area, View.TitleRect(1).center());
    EXPECT_EQ(told, "click Name");
    // Released five pixels past the middle of the third title, so N lands behind Flag. A drag
    // tells of the move, not of a title click.
    Drag(area, View.TitleRect(0).center(), View.TitleRect(2).center() + QPoint(5, 0));
    EXPECT_EQ(told, "moved 0 2");
    EXPECT_EQ(order(), "Na Fl N Pr No");
    const int width = View.Column(0).Width();
    // The right edge of a title is the handle for its width; a drag from there resizes and does
    // not move.
    const QPoint border(View.TitleRect(0).right(), 5);
    Drag(area, border, border + QPoint(40, 0));
    EXPECT_EQ(View.Column(0).Width(), width + 40);
    // A hidden column keeps its number but takes no room: the title of column 2 begins where that
    // of column 0 ends.
    View.Column(1).SetVisible(false);
    EXPECT_TRUE(View.TitleRect(1).isEmpty());
    EXPECT_EQ(View.TitleRect(2).left(), View.TitleRect(0).right() + 1);

    // Columns are matched by field name when the dataset opens again: N goes with its field, More
    // joins at the end, and the rest keep their order, width and visibility.
    Ds.Close();
    Ds.FieldDefs().Delete(0);
    Ds.FieldDefs().Add(u"More"_s, ftInteger);
    Ds.CreateDataSet();
    EXPECT_EQ(order(), "Na Fl Pr No Mo");
    EXPECT_EQ(View.Column(0).Width(), width + 40);
    EXPECT_FALSE(View.Column(1).Visible());

    // Columns of the program's own stay as they are, also without a field.
    View.ClearColumns();
    // Columns added by the program are not filled up from the dataset, and "Gone", which has no
    // field, must still be paintable.
    View.AddColumn(u"More"_s);
    View.AddColumn(u"Gone"_s);
    Ds.Close();
    Ds.CreateDataSet();
    EXPECT_EQ(order(), "Mo Go");
    View.viewport()->repaint();
}

TEST_F(Grid, MarksRowsThatStayMarkedWhenTheOrderChanges) {
    Fill(6);
    View.SetOption(goMultiSelect, true);
    Show();
    const auto marked = [&] {
        QString rows;
        for (TBookmark b : View.SelectedRows()) rows += Ds.Row(b).AsString(0);
        return rows;
    };
    // A plain click marks nothing but sets the start of a range: Shift on row 4 marks 2 to 4, and
    // Ctrl on row 3 takes that one out again.
    ClickCell(1, 2);
    EXPECT_EQ(marked(), "");
    ClickCell(1, 4, Qt::ShiftModifier);
    EXPECT_EQ(marked(), "234");
    ClickCell(1, 3, Qt::ControlModifier);
    EXPECT_EQ(marked(), "24");
    Ds.AddIndex(u"down"_s, u"N"_s, {ixDescending});
    Ds.SetIndexName(u"down"_s);
    // The marks hold to rows, not to positions, and are listed in the order of the view:
    // descending, so 4 comes before 2.
    EXPECT_EQ(marked(), "42");
    Press(Qt::Key_C, Qt::ControlModifier);
    // Tabs stand between cells and a line break between rows; Flag and Note are empty here, hence
    // the double and the trailing tabs.
    EXPECT_EQ(QApplication::clipboard()->text(), "4\trow 4\t\t2\t\n2\trow 2\t\t1\t");
    Ds.SetFilter(u"N<>4"_s);
    Ds.SetFiltered(true);
    // A marked row that the filter hides is no longer among the selected ones.
    EXPECT_EQ(marked(), "2");
    Press(Qt::Key_Down);
    EXPECT_EQ(marked(), "");
}

TEST_F(Grid, DrawsPicturesAndOutlivesHandlersThatRaise) {
    QImage red(8, 8, QImage::Format_RGB32);
    red.fill(Qt::red);
    QBuffer png;
    png.open(QIODevice::WriteOnly);
    red.save(&png, "PNG");
    TClientDataSet pictures;
    pictures.FieldDefs().Add(u"Img"_s, ftGraphic);
    pictures.CreateDataSet();
    Add(pictures, {png.data()});
    // Bytes that are no image must not stop the drawing of the table.
    Add(pictures, {QByteArray("no picture")});
    Source.SetDataSet(&pictures);
    // Raises for the cells drawn, yet the picture must appear. Errors stays empty, because a
    // message per cell and repaint would flood the user.
    View.OnDrawColumnCell = [](const TGridCell&) { throw EDatabaseError(u"in the handler"_s); };
    Show();
    const QImage screen = View.viewport()->grab().toImage();
    EXPECT_EQ(screen.pixelColor(At(0, 1)), QColor(Qt::red));
    EXPECT_TRUE(Errors.isEmpty()); // told to the log, not at every redraw
}

// Both objects are on the heap so that the test can choose when they end. The dataset goes first,
// with an editor open on it; painting, a key and a click then have to manage without it. The
// source follows, and DataSet must answer nullptr and not a dangling pointer.
TEST_F(Grid, OutlivesItsDatasetAndItsDataSource) {
    auto ds = std::make_unique<TClientDataSet>();
    Create(*ds, "N:I");
    Add(*ds, {1});
    auto source = std::make_unique<TDataSource>(ds.get());
    View.resize(300, 200);
    View.SetDataSource(source.get());
    ShowActive(View);
    View.setFocus();
    Press(Qt::Key_F2);
    ds.reset();
    View.viewport()->repaint();
    Press(Qt::Key_Down);
    Click(*View.viewport(), {60, 40});
    source.reset();
    EXPECT_EQ(View.DataSet(), nullptr);
    Press(Qt::Key_Down);
    View.viewport()->repaint();
}

} // namespace
