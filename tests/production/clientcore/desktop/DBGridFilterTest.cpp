// The filter panel as a user works with it, on a table in memory.
#include "production/clientcore/desktop/DBGridFilter.h"

#include "platform/base/Formate.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "platform/sql/SqlError.h"
#include "production/clientcore/desktop/ColumnChooser.h"
#include "tests/platform/data/Support.h"
#include "tests/support/WindowEvents.h"

#include <QImage>
#include <QListWidget>
#include <QMenu>
#include <QPushButton>
#include <QScopeGuard>
#include <gtest/gtest.h>

namespace {

// Gives each test a fresh table of four rows and an open, active panel. Ds is declared before
// Panel and so outlives it, which matters because the panel is given a pointer to it. Errors
// gathers the messages that reach the event error handler, so a test can count refusals.
class GridFilter : public testing::Test {
protected:
    GridFilter() {
        SetEventErrorHandler([this](const Exception& e) { Errors += e.Message(); });
        Create(Ds, "N:I Name:W20 D:DT Flag:W1 Note:WM");
        // "Ana" stands in rows 1 and 3, which gives the tests a duplicate to filter, sort and
        // search. Row i is dated the 28th of month i, and the odd rows carry the flag.
        const char* names[] = {"Ana", "Barbu", "Ana", "Călin"};
        for (int i = 1; i <= 4; ++i)
            Add(Ds, {i, names[i - 1], TDateTime::FromDate(2025, i, 28), i % 2 ? "X" : "", u"Note"_s});
        Ds.First();
        // Size, data and showing come before the tests, since they click at real positions; the
        // pending events are run so that the layout has settled.
        Panel.resize(900, 300);
        Panel.SetCDS(&Ds);
        ShowActive(Panel);
        Panel.Open();
        QApplication::processEvents();
    }
    // The handler captured this fixture, so it is taken away before the members are destroyed.
    ~GridFilter() override { SetEventErrorHandler({}); }

    // Clicks the middle of the title as a mouse would, through the viewport. The field must have a
    // column in the grid, because the result of FindColumn is used at once.
    void ClickTitle(const char* field, Qt::KeyboardModifiers keys = {}) {
        const int column = Panel.DBGrid().FindColumn(field)->Index();
        Click(*Panel.DBGrid().viewport(), Panel.DBGrid().TitleRect(column).center(), keys);
    }
    // Buttons that are hidden do not count, so a null result also means "not on the screen". With
    // several of the same caption the first one found is returned.
    QPushButton* ButtonWith(const QString& text) const {
        for (QPushButton* b : Panel.findChildren<QPushButton*>()) {
            if (b->text() == text && b->isVisible()) return b;
        }
        return nullptr;
    }
    // The values come in the dataset's present order, so this shows the effect of sorting as well
    // as of filtering.
    QString Rows() { return Column(Ds, "N"); }

    TClientDataSet Ds;
    TDBGridFilter Panel;
    QStringList Errors;
};

TEST_F(GridFilter, FiltersWhatIsTypedAndEscapeClearsIt) {
    // The name is given in lower case although the field is "Name": the case of field names does
    // not matter here.
    Panel.Focus_edtCondJ(u"name"_s);
    Type(u"AN"_s);
    EXPECT_EQ(Rows(), "1,2,3,4"); // not yet
    Press(Qt::Key_Return);
    EXPECT_EQ(Rows(), "1,3");
    // No name ends in "an", so the same text that found rows 1 and 3 now finds nothing.
    ButtonWith(u"avand inclus"_s)->click(); // the next kind of comparison, and the editor has the focus again
    Press(Qt::Key_Return);
    EXPECT_EQ(Rows(), "");
    Press(Qt::Key_Escape);
    EXPECT_EQ(Rows(), "1,2,3,4");
    // Escape emptied the text but did not turn the kind of comparison back.
    EXPECT_TRUE(ButtonWith(u"terminadu-se cu"_s));

    Panel.SetInstantFilter(true);
    ASSERT_TRUE(Panel.FocusPePrimaCasuteDeFiltru());
    // Up leads to the first editor of the pair. "2" there alone means N = 2; with "3" in the
    // second editor it becomes the range 2 to 3.
    Press(Qt::Key_Up);
    Type(u"2"_s);
    EXPECT_EQ(Rows(), "2");
    Press(Qt::Key_Down);
    Type(u"3"_s);
    EXPECT_EQ(Rows(), "2,3");
    // The extra condition is joined to the typed one: of rows 2 and 3 just row 3 is an "Ana".
    Panel.SetFiltruSuplimentar(u"Name='Ana'"_s);
    EXPECT_EQ(Rows(), "3");
    Panel.SeteazaFiltreSuplimentare(u""_s, u"no such field=1"_s); // refused: told, and the old filter stays
    EXPECT_EQ(Errors.size(), 1);
    EXPECT_EQ(Rows(), "3");
}

TEST_F(GridFilter, EditorsFollowTheirColumns) {
    // Finds the editor by what was typed into it, so a null result means that the text is gone.
    // The cast gives both returns the same type, which the lambda needs to deduce its own.
    const auto edit = [&] {
        for (QLineEdit* e : Panel.findChildren<QLineEdit*>()) {
            if (e->text() == u"ana"_s) return e;
        }
        return static_cast<QLineEdit*>(nullptr);
    };
    Panel.Focus_edtCondJ(u"Name"_s);
    Type(u"ana"_s);
    // Both positions are mapped to the panel, since editor and grid have different parents and
    // their own coordinates would not compare.
    const auto left = [&] { return edit()->mapTo(&Panel, QPoint()).x(); };
    const auto titleLeft = [&] {
        TKSDBGrid& grid = Panel.DBGrid();
        return grid.viewport()->mapTo(&Panel, grid.TitleRect(grid.FindColumn(u"Name"_s)->Index()).topLeft()).x();
    };
    EXPECT_NEAR(left(), titleLeft(), 3);
    // N stands to the left of Name, so widening it pushes the Name title, and its editor, to the
    // right.
    Panel.DBGrid().FindColumn(u"N"_s)->SetWidth(200);
    QApplication::processEvents();
    EXPECT_NEAR(left(), titleLeft(), 3);
    Panel.DBGrid().FindColumn(u"Name"_s)->SetIndex(3);
    QApplication::processEvents();
    EXPECT_NEAR(left(), titleLeft(), 3);
    // After the move the text must still filter by Name, not by the column that took its old
    // place.
    Panel.AplicaFiltru();
    EXPECT_EQ(Rows(), "1,3");
    // Hiding the column hides the editor without emptying it; the lookup by text still has to
    // succeed here.
    Panel.DBGrid().FindColumn(u"Name"_s)->SetVisible(false);
    QApplication::processEvents();
    EXPECT_FALSE(edit()->isVisible());
    Panel.Open2(false); // open already: what was typed stays
    EXPECT_TRUE(edit());
    // Closing and opening again, unlike opening what is open already, starts with empty editors.
    Panel.Close();
    Ds.CreateDataSet();
    Panel.Open();
    EXPECT_FALSE(edit());
}

TEST_F(GridFilter, OwnersFilterOnTheServer) {
    QString filter, params, told;
    // With local filtering off the panel hands the conditions to InainteDeFiltrare and leaves the
    // dataset alone, which is why all four rows are still there below.
    Panel.SetFiltrareLocalaPeCDS(false);
    Panel.SetTableSQLAlias(u"O"_s);
    Panel.InainteDeFiltrare = [&](TDBGridFilter&, const QString& literal, const QString& withParams,
                                  const QVariantList& param, bool&) {
        told = literal;
        filter = withParams;
        // A cancelled filter can come with an empty list; value() then gives an empty QVariant
        // where at() would fail.
        params = u"%1=%2"_s.arg(param.value(0).toString(), param.value(1).toString());
    };
    Panel.Focus_edtCondJ(u"Name"_s);
    Type(u"Ana"_s);
    Press(Qt::Key_Return);
    EXPECT_EQ(filter, "(LOWER(O.Name) LIKE :1000)");
    EXPECT_EQ(params, "1000=%ana%");
    // The literal already carries the N prefix when the owner gets it, while the parameter holds
    // the bare text.
    EXPECT_EQ(told, "(LOWER(O.Name) LIKE N'%ana%')");
    EXPECT_EQ(Rows(), "1,2,3,4");

    // Only a filter that the server may have refused is cancelled.
    const auto fail = [&](TSqlErrorKind kind) {
        // Imitates a query that fails after the dataset was closed. The error must pass through
        // CitesteDePeServer to the caller, whatever happens to the filter.
        Panel.CitesteDePeServer([&] { Ds.Close(), throw ESqlError(kind, {}, u"no rows"_s); });
    };
    // A lost connection says nothing about the filter, so the owner is not asked to drop it.
    EXPECT_THROW(fail(skConnectionLost), ESqlError);
    EXPECT_EQ(filter, "(LOWER(O.Name) LIKE :1000)");
    // Here the handler is called again with an empty filter, which replaces the text kept above.
    EXPECT_THROW(fail(skOther), ESqlError);
    EXPECT_EQ(filter, "");
}

TEST_F(GridFilter, MonthsFillBothDates) {
    // Month 2 becomes a range over the whole of February, which holds row 2 alone.
    Panel.SeteazaData(2, 2025, u"D"_s);
    EXPECT_EQ(Rows(), "2");
    Panel.DeseteazaData(u"D"_s);
    EXPECT_EQ(Rows(), "1,2,3,4");
    // A date typed into one editor is taken over by the empty other one.
    std::vector<TDateEdit*> dates;
    // Date editors are line edits too, so the cast picks them out. The checks below rely on the
    // first one found being the lower bound.
    for (QLineEdit* e : Panel.findChildren<QLineEdit*>()) {
        if (auto* date = dynamic_cast<TDateEdit*>(e)) dates.push_back(date);
    }
    ASSERT_EQ(dates.size(), 2);
    dates[0]->SetDate(TDateTime::FromDate(2025, 3, 28));
    EXPECT_EQ(dates[1]->Date(), dates[0]->Date());
    // Both editors are filled by now, so a change in one no longer touches the other. The range 28
    // March to 28 April takes in both end days, hence rows 3 and 4.
    dates[1]->SetDate(TDateTime::FromDate(2025, 4, 28));
    EXPECT_EQ(dates[0]->Date(), TDateTime::FromDate(2025, 3, 28));
    Panel.AplicaFiltru();
    EXPECT_EQ(Rows(), "3,4");
}

// Year first, "2025-03-2" is a date on the way to "2025-03-28".
TEST_F(GridFilter, TheOtherDateFollowsUntilTheTypingEnds) {
    const TFormatSettings before = FormatSettings();
    // A failed ASSERT leaves the function at once, so a plain call at the end could be skipped and
    // the changed format would spoil other tests.
    const auto restore = qScopeGuard([&] { SetFormatSettings(before); });
    TFormatSettings yearFirst = before;
    yearFirst.ShortDateFormat = u"yyyy-mm-dd"_s;
    SetFormatSettings(yearFirst);
    // A date column gets the focus in its second editor; Up then leads to the first.
    Panel.Focus_edtCondJ(u"D"_s);
    auto* to = dynamic_cast<TDateEdit*>(QApplication::focusWidget());
    ASSERT_TRUE(to);
    Press(Qt::Key_Up);
    auto* from = dynamic_cast<TDateEdit*>(QApplication::focusWidget());
    ASSERT_TRUE(from && from != to);
    // At "2025-03-2" the other editor already holds 2 March. If that counted as its own date it
    // would stay there and never reach the 28th.
    Type(u"2025-03-28"_s);
    EXPECT_EQ(to->text(), "2025-03-28");
    // Return ends the typing and with it the following. Backspace and "1" then turn 28 into 21 in
    // the first editor alone.
    Press(Qt::Key_Return), Press(Qt::Key_Up);
    Press(Qt::Key_Backspace), Type(u"1"_s); // now each has a date of its own
    EXPECT_EQ(from->text(), "2025-03-21");
    EXPECT_EQ(to->text(), "2025-03-28");
}

TEST_F(GridFilter, ARefreshFiltersAsTheEditorsSay) {
    Panel.Focus_edtCondJ(u"Name"_s);
    Type(u"ana"_s);
    // Nobody pressed Return: a refresh reads the editors themselves, not the filter last applied.
    Panel.ReaplicaFiltru();
    EXPECT_EQ(Rows(), "1,3");
    Press(Qt::Key_A, Qt::ControlModifier), Press(Qt::Key_Delete);
    Panel.ReaplicaFiltru();
    EXPECT_EQ(Rows(), "1,2,3,4");
    // Each click changes the caption, so the next round looks for the one just reached. No row has
    // an empty name, hence no rows afterwards.
    for (const QString& kind : {u"avand inclus"_s, u"terminadu-se cu"_s, u"diferit de"_s})
        ButtonWith(kind)->click(); // up to "empty"
    Panel.ReaplicaFiltru();
    EXPECT_EQ(Rows(), "");
    Panel.AnuleazaFiltru(); // leaves the button as it is
    // The button still stands on "empty", yet a cancelled condition must not come back with the
    // next refresh.
    Panel.ReaplicaFiltru();
    EXPECT_EQ(Rows(), "1,2,3,4");
}

TEST_F(GridFilter, AnExpressionOfOnesOwnTakesThePlaceOfTheEditors) {
    Panel.SetFiltruAvansat(true);
    Panel.Focus_edtCondJ(u"Name"_s);
    Type(u"barbu"_s);
    Press(Qt::Key_Return);
    QLineEdit* line = nullptr;
    // The line has no name to look for, but it shows the dataset's filter. The lookup therefore
    // needs a filter in force, which "barbu" has provided.
    for (QLineEdit* e : Panel.findChildren<QLineEdit*>()) {
        if (e->text() == Ds.Filter()) line = e; // which shows what the editors made
    }
    ASSERT_TRUE(line);
    line->setFocus();
    // Everything is selected so that typing replaces the old expression instead of adding to it.
    line->selectAll();
    Type(u"N>2"_s);
    Press(Qt::Key_Return);
    // "barbu" is still a condition for row 2 only; joined with N>2 it would leave nothing, so rows
    // 3 and 4 prove that the line stands alone.
    EXPECT_EQ(Rows(), "3,4");
    Press(Qt::Key_Escape);
    EXPECT_EQ(Rows(), "1,2,3,4");
}

TEST_F(GridFilter, TitlesSort) {
    ClickTitle("Name");
    EXPECT_EQ(Rows(), "1,3,2,4");
    // Sorted by name, the first row is "Ana" number 1, and the search must stop at the other
    // "Ana", number 3.
    Ds.First();
    for (QAction* action : Panel.findChild<QMenu*>()->actions()) {
        if (action->text().startsWith(u"Caută"_s)) action->trigger(); // the next duplicate
    }
    EXPECT_EQ(Ds.FieldByName(u"N"_s).AsInteger(), 3);
    // Ctrl adds a field to the order. A plain click replaces the whole order, and a second one on
    // the same title removes it.
    ClickTitle("N", Qt::ControlModifier);
    EXPECT_EQ(Panel.IndexFieldNames(), "Name;N");
    ClickTitle("Flag");
    EXPECT_EQ(Panel.IndexFieldNames(), "Flag");
    ClickTitle("Flag");
    EXPECT_EQ(Panel.IndexFieldNames(), "");
    ClickTitle("Note"); // memos of a table in memory do not sort
    EXPECT_EQ(Panel.IndexFieldNames(), "");
}

TEST_F(GridFilter, TheSortMarkTakesAFontOfAnyUnit) {
    QFont font = Panel.font();
    // A font set in pixels has a point size of -1, and Qt prints a warning when such a size is
    // used to make another font.
    font.setPixelSize(20);
    Panel.setFont(font);
    Panel.SetIndexFieldNames(u"Name;N"_s);
    // Static because a message handler is a plain function pointer, so the lambda cannot capture
    // anything.
    static QStringList warnings;
    const auto before =
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& text) { warnings += text; });
    // Grabbing forces the painting to happen now, while the handler listens; the old handler
    // returns before the check is made.
    Panel.grab();
    qInstallMessageHandler(before);
    EXPECT_EQ(warnings.join('|').toStdString(), "");
}

TEST_F(GridFilter, UsersChooseColumnsAndHiddenOnesAreKeptAsText) {
    // A column hidden by the program is not offered to the user: the list has four entries for
    // five fields.
    Panel.HideColumn(u"note"_s);
    Panel.DBGrid().FindColumn(u"Flag"_s)->SetTitle(u"Livrare"_s);
    Panel.AlegeColoane();
    auto* list = Panel.findChild<QListWidget*>();
    EXPECT_EQ(list->count(), 4);
    EXPECT_EQ(list->findItems(u"Livrare"_s, Qt::MatchExactly).size(), 1);
    Type(u"na"_s); // finds "Name"
    ASSERT_EQ(list->count(), 1);
    list->item(0)->setCheckState(Qt::Unchecked);
    // The mark was already removed in the list, but cancelling must leave the grid and the stored
    // text untouched.
    ButtonWith(u"Anulează"_s)->click();
    EXPECT_EQ(Panel.GetUserHidenColumns(), "");
    Panel.AlegeColoane();
    // The two are picked by position, so the checks count hidden and visible columns and do not
    // name them.
    list->item(0)->setCheckState(Qt::Unchecked);
    list->item(2)->setCheckState(Qt::Unchecked);
    ButtonWith(u"OK"_s)->click();
    const QString hidden = Panel.GetUserHidenColumns();
    EXPECT_EQ(hidden.split(',').size(), 2);
    const auto visible = [&] {
        QString names;
        for (int i = 0; i < Panel.DBGrid().ColumnCount(); ++i)
            names += Panel.DBGrid().Column(i).Visible() ? Panel.DBGrid().Column(i).FieldName() + ' ' : QString();
        return names;
    };
    const QString left = visible();
    EXPECT_EQ(left.split(' ', Qt::SkipEmptyParts).size(), 2);
    // An empty text shows what the user had hidden. Note stays away, because the program hid it.
    Panel.SetUserHidenColumns(u""_s);
    EXPECT_EQ(visible(), "N Name D Flag ");
    Panel.Open();
    Panel.SetUserHidenColumns(hidden);
    EXPECT_EQ(visible(), left);
}

TEST_F(GridFilter, AFilterWaitsWhileItsColumnIsHidden) {
    // Works through the window as a user does. Typing narrows the list to Name, so item 0 is that
    // column, and the returned rows show what OK alone did to the filter.
    const auto choose = [&](Qt::CheckState state) {
        Panel.AlegeColoane();
        Type(u"name"_s);
        Panel.findChild<QListWidget*>()->item(0)->setCheckState(state);
        ButtonWith(u"OK"_s)->click();
        return Rows();
    };
    Panel.Focus_edtCondJ(u"Name"_s);
    Type(u"ana"_s), Press(Qt::Key_Return);
    EXPECT_EQ(Rows(), "1,3");
    // Nobody could see or clear a filter on a hidden column, so it stops working.
    EXPECT_EQ(choose(Qt::Unchecked), "1,2,3,4");
    // Neither opening again nor a refresh may bring it back or throw its text away; showing the
    // column puts "ana" in force once more.
    Panel.Open(), Panel.ReaplicaFiltru();
    EXPECT_EQ(Rows(), "1,2,3,4");
    EXPECT_EQ(choose(Qt::Checked), "1,3");
}

TEST_F(GridFilter, MarksFlagsAndFullLists) {
    TKSDBGrid& grid = Panel.DBGrid();
    const QImage screen = grid.viewport()->grab().toImage();
    const int column = grid.FindColumn(u"Flag"_s)->Index();
    // Looks 7 pixels inside the right edge of the cell, halfway down. Row 3 has an "X" and must
    // show the blue mark there; row 4 has none.
    const auto corner = [&](int recNo) {
        return screen.pixelColor(grid.CellRect(column, recNo).center() +
                                 QPoint(grid.Column(column).Width() / 2 - 7, 0));
    };
    EXPECT_EQ(corner(3), QColor(Qt::blue));
    EXPECT_NE(corner(4), QColor(Qt::blue));

    // The warning comes when the row count reaches the limit: four rows warn at 4 but not at 5,
    // and 0 means no limit.
    const auto warned = [&](int most) {
        Panel.SetNrArticoleMax(most);
        Panel.VerificaArticoleMax();
        return Panel.findChild<QWidget*>(u"max"_s)->isVisible();
    };
    EXPECT_TRUE(warned(4));
    auto& number = *Panel.findChild<QWidget*>(u"max"_s)->findChild<QLineEdit*>();
    for (const QString& text : {u"2000"_s, u"2000000"_s}) {
        number.setText(text);
        QApplication::processEvents();
        // The position nearest to the left edge is 0 only while the text is not scrolled, so both
        // the short and the long number must fit the field.
        EXPECT_EQ(number.cursorPositionAt({3, 5}), 0) << "its first digits are scrolled away: " << text.toStdString();
    }
    EXPECT_FALSE(warned(5));
    EXPECT_FALSE(warned(0));
}

TEST_F(GridFilter, EditingIsSwitchedInModes) {
    TKSDBGrid& grid = Panel.DBGrid();
    EXPECT_TRUE(grid.ReadOnly());
    Panel.EnableEditing();
    // The three modes differ in pairs of settings. Here cells can be changed, so whole rows are
    // not selected.
    EXPECT_TRUE(!grid.ReadOnly() && grid.Options().Contains(goEditing) && !grid.Options().Contains(goRowSelect));
    Panel.DisableEditing(true);
    EXPECT_TRUE(grid.ReadOnly() && !grid.Options().Contains(goEditing) && grid.Options().Contains(goRowSelect));
    Panel.DisableEditingWithInstantFilter(true);
    // Cells can be entered but not changed. The filter button is gone, as filtering now follows
    // the typing.
    EXPECT_TRUE(grid.ReadOnly() && grid.Options().Contains(goEditing) && !grid.Options().Contains(goRowSelect));
    EXPECT_FALSE(ButtonWith(u"Filtrează"_s));
    EXPECT_FALSE(Panel.SetariRefacute());
    // The mark holds until the next Open, which resets it.
    Panel.SetSetariRefacute(true);
    EXPECT_TRUE(Panel.SetariRefacute());
    Panel.Open();
    EXPECT_FALSE(Panel.SetariRefacute());
}

} // namespace
