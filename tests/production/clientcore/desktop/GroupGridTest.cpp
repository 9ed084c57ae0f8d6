// The grouping grid: order, groups, sums and search, and its layout from one run to the next.
#include "production/clientcore/desktop/GroupGrid.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"
#include "tests/support/WindowEvents.h"

#include <QApplication>
#include <QHeaderView>
#include <QMenu>
#include <QTemporaryDir>
#include <QTimer>
#include <QTreeView>
#include <gtest/gtest.h>

namespace {

// Feeds the grouping grid from a small in-memory table and compares the lines it shows, as text,
// after sorting, grouping, filtering and restoring a layout. Schimba takes a copy of the columns,
// lets a test edit it and sets it back, and Linii then reads the outcome without the leading line.
// Several tests work the inner QTreeView and its header menus instead, as a user would. The four
// rows are chosen for their edges: two names that differ only in case, a repeated number and a row
// with empty values.
class GroupGrid : public testing::Test {
protected:
    GroupGrid() {
        Tabel.FieldDefs().Add(u"Comanda"_s, ftWideString, 100);
        Tabel.FieldDefs().Add(u"Ciclu"_s, ftInteger);
        Tabel.FieldDefs().Add(u"Metri"_s, ftFloat);
        Tabel.CreateDataSet();
        Adauga("beta", 2, 1.5);
        Adauga("Alfa", 10, 2);
        Adauga("alfa", 2, 4);
        Adauga("Gama", {}, {});
        Grid.setObjectName("cxGrid");
        Grid.resize(600, 300);
        Grid.SetDataSource(&Sursa);
    }
    void Adauga(const char* comanda, const QVariant& ciclu, const QVariant& metri) {
        Tabel.Append();
        Tabel.Fields(0).SetAsString(comanda);
        // An empty QVariant leaves the field without a value, which is how the Gama row gets its
        // blanks.
        Tabel.Fields(1).SetValue(ciclu);
        Tabel.Fields(2).SetValue(metri);
        Tabel.Post();
    }
    std::string Linii() const { return Grid.Lines().mid(1).join(u" / "_s).toStdString(); }
    void
    Schimba(const std::function<void(TGroupGridColumn& comanda, TGroupGridColumn& ciclu, TGroupGridColumn& metri)>& f) {
        auto c = Grid.Columns();
        // The three references stand for positions, not fields: after a reordering the names no
        // longer match what they hold.
        f(c[0], c[1], c[2]);
        Grid.SetColumns(c);
    }

    TKSClientDataSet Tabel;
    TDataSource Sursa{&Tabel};
    TGroupGrid Grid;
};

TEST_F(GroupGrid, SortsGroupsAndSums) {
    EXPECT_EQ(Linii(), "beta|2|1.5 / Alfa|10|2 / alfa|2|4 / Gama||");
    Schimba([](auto& comanda, auto&, auto&) { comanda.SortIndex = 0, comanda.SortOrder = soAscending; });
    // Case is ignored, so Alfa and alfa count as equal and keep the order of the table.
    EXPECT_EQ(Linii(), "Alfa|10|2 / alfa|2|4 / beta|2|1.5 / Gama||");
    Schimba([](auto&, auto& ciclu, auto& metri) {
        ciclu.GroupIndex = 0, ciclu.SortOrder = soDescending;
        metri.GroupFooter.Kind = skSum;
        metri.Footer = {skAverage, u"0.00"_s};
    });
    Grid.SetFooterVisible(true);
    // The group of 2 sums 4 + 1.5 = 5.5. The footer averages (1.5 + 2 + 4) / 3 = 2.50, so the row
    // without a value is not counted, and the sum of its group stays blank.
    EXPECT_EQ(Linii(),
              "Ciclu: 10  (1) / Alfa|2 / |2 / Ciclu: 2  (2) / alfa|4 / beta|1.5 / |5.5 / Ciclu:   (1) / Gama| / | / "
              "|2.50");
    Grid.SetFilter(u"comanda"_s, u"ALF"_s);
    // Sums and averages follow the filter: (2 + 4) / 2 = 3.00. Neither the field name nor the text
    // needs the right case.
    EXPECT_EQ(Linii(), "Ciclu: 10  (1) / Alfa|2 / |2 / Ciclu: 2  (1) / alfa|4 / |4 / |3.00");

    // New rows come by themselves; a closed table shows nothing.
    Adauga("Alfa 2", 10, 1);
    EXPECT_EQ(Linii().substr(0, 37), "Ciclu: 10  (2) / Alfa|2 / Alfa 2|1 / ");
    Tabel.Close();
    // What remains is the footer, blank, with a place for each of the two columns not used for
    // grouping.
    EXPECT_EQ(Linii(), "|");
    EXPECT_EQ(Grid.Columns().size(), 3u);
}

// Lists are read anew after every scan.
TEST_F(GroupGrid, AClosedGroupStaysClosed) {
    Schimba([](auto&, auto& ciclu, auto&) { ciclu.GroupIndex = 0; });
    ShowActive(Grid);
    auto& arbore = *Grid.findChild<QTreeView*>();
    // Indexes are asked for anew each time, since a QModelIndex must not be kept across a rebuild
    // of the model.
    const auto grupa = [&](int i) { return arbore.model()->index(i, 0); };
    Click(*arbore.viewport(), {20, arbore.visualRect(grupa(1).siblingAtColumn(2)).center().y()});
    EXPECT_FALSE(arbore.isExpanded(grupa(1)));
    Adauga("Alta", 1, 1); // its group comes before
    // The lines themselves are not needed; the call has the grid take in the new row before the
    // tree is examined.
    Grid.Lines();
    EXPECT_TRUE(arbore.isExpanded(grupa(1)));
    // The closed group moved from place 1 to 2, so the state must be kept by the group's value and
    // not by its position.
    EXPECT_FALSE(arbore.isExpanded(grupa(2)));
}

TEST_F(GroupGrid, FilterListsOfferTheColumnsValues) {
    ShowActive(Grid);
    QHeaderView& titluri = *Grid.findChild<QTreeView*>()->header();
    // Opens the column's list, picks an entry and returns all entries.
    const auto alege = [&](int coloana, const QString& valoare) {
        QStringList lista;
        // The menu holds up the emit below until it is closed, so the choice is queued beforehand
        // and runs from the menu's own event loop.
        QTimer::singleShot(0, &Grid, [&] {
            auto* meniu = Grid.findChild<QMenu*>();
            for (QAction* intrare : meniu->findChild<QMenu*>()->actions()) {
                lista << intrare->text();
                if (intrare->text() == valoare) intrare->trigger();
            }
            meniu->close();
        });
        Q_EMIT titluri.customContextMenuRequested({titluri.sectionViewportPosition(coloana) + 5, 5});
        return lista;
    };
    Adauga("Alfa 2", 2, 1);
    Grid.Lines();
    // Values that differ only in case share one entry, so alfa is missing from the list.
    EXPECT_EQ(alege(0, u"Alfa"_s).join(u'|'), u"(Toate)|Alfa|Alfa 2|beta|Gama"_s);
    // A picked entry matches the whole value: Alfa 2 stays out, although a text given to SetFilter
    // would let it in.
    EXPECT_EQ(Linii(), "Alfa|10|2 / alfa|2|4");
    // Entries add up, so column 0 now lets both Alfa and Gama through.
    alege(0, u"Gama"_s);
    // The list still offers 2 and 10, which the filter on the other column allows for Alfa, and
    // sorts them as numbers. Choosing the blanks leaves Gama, the one row that passes both
    // columns.
    EXPECT_EQ(alege(1, u"(Goale)"_s).join(u'|'), u"(Toate)|(Goale)|2|10"_s);
    EXPECT_EQ(Linii(), "Gama||");
    alege(1, u"(Toate)"_s);
    // Alfa was ticked by the first choice, so picking it again removes it and Gama alone remains
    // of the two.
    alege(0, u"Alfa"_s); // the tick goes
    EXPECT_EQ(Linii(), "Gama||");

    for (int i = 0; i < 30; ++i) Adauga("Gama", i, 1);
    Grid.Lines();
    // Thirty different numbers are there, but the list stops at twenty entries after "(Toate)".
    EXPECT_EQ(alege(1, {}).size(), 1 + 20);
}

TEST_F(GroupGrid, AFilterWaitsWhileItsColumnHasNoTitle) {
    Grid.SetFilter(u"Ciclu"_s, u"2"_s);
    Schimba([](auto&, auto&, auto& metri) { metri.Footer.Kind = skSum; });
    Grid.SetFooterVisible(true);
    EXPECT_EQ(Linii(), "beta|2|1.5 / alfa|2|4 / ||5.5");
    Schimba([](auto&, auto& ciclu, auto&) { ciclu.Visible = false; });
    // With the column hidden all four rows are back and the sum is 1.5 + 2 + 4 = 7.5.
    EXPECT_EQ(Linii(), "beta|1.5 / Alfa|2 / alfa|4 / Gama| / |7.5");
    Schimba([](auto&, auto& ciclu, auto&) { ciclu.Visible = true, ciclu.GroupIndex = 0; });
    // A column used for grouping has no title either, so the filter still waits and the sum stays
    // 7.5.
    EXPECT_TRUE(QString::fromStdString(Linii()).endsWith(u"|7.5"_s));
    Schimba([](auto&, auto& ciclu, auto&) { ciclu.GroupIndex = -1; });
    // The filter was kept all along and acts again without another SetFilter.
    EXPECT_EQ(Linii(), "beta|2|1.5 / alfa|2|4 / ||5.5");
}

// Also where the line that names the grouping columns is hidden.
TEST_F(GroupGrid, GroupingIsEndedByTheTitlesMenu) {
    ShowActive(Grid);
    Grid.SetGroupBoxVisible(false);
    const QString laInceput = QString::fromStdString(Linii());
    QHeaderView& titluri = *Grid.findChild<QTreeView*>()->header();
    const auto alege = [&](int coloana, const QString& articol) {
        bool gasit = false;
        // Queued before the signal for the same reason as in the filter lists: the menu blocks
        // until this closes it.
        QTimer::singleShot(0, &Grid, [&] {
            auto* meniu = Grid.findChild<QMenu*>();
            for (QAction* intrare : meniu->actions())
                if (intrare->text() == articol) gasit = true, intrare->trigger();
            meniu->close();
        });
        Q_EMIT titluri.customContextMenuRequested({titluri.sectionViewportPosition(coloana) + 5, 5});
        return gasit;
    };
    // Nothing is grouped yet, so the entry must not be offered at all.
    EXPECT_FALSE(alege(0, u"Fără grupare"_s));
    for (int coloana : {0, 1}) EXPECT_TRUE(alege(coloana, u"Grupează după această coloană"_s));
    EXPECT_NE(Linii(), laInceput.toStdString());
    // Asked on column 2, which is not grouped itself, it ends the grouping by both others at once.
    EXPECT_TRUE(alege(2, u"Fără grupare"_s));
    EXPECT_EQ(Linii(), laInceput.toStdString());
}

TEST_F(GroupGrid, ADraggedWidthOutlivesNewRows) {
    Grid.findChild<QTreeView*>()->header()->resizeSection(1, 123);
    Adauga("Alta", 1, 1);
    Grid.Lines();
    EXPECT_EQ(Grid.Columns()[1].Width, 123);
}

TEST_F(GroupGrid, KeepsAndObeysTheViewOptionsAndTheOrderBySums) {
    QTemporaryDir folder;
    const QString fisier = folder.filePath(u"grid.ini"_s);
    Schimba([](auto&, auto& ciclu, auto& metri) {
        ciclu.GroupIndex = 0, ciclu.SortOrder = soDescending;
        metri.GroupFooter.Kind = skSum, metri.SortByGroupFooterSummary = true;
    });
    // At the top level stand three groups and, beside each rather than inside it, its sum.
    EXPECT_EQ(Grid.findChild<QTreeView*>()->model()->rowCount(), 6) << "the sums stay when the groups are closed";
    Grid.SetOptionsView({glNone, gfInvisible, false, 40, grsFlat});
    SalveazaSetariCXGrid(Grid, u"S"_s, fisier, false, false);
    EXPECT_EQ(TMemIniFile(fisier).ReadInteger(u"S"_s, u"cxGridDBTableView1.OptionsView.GroupRowHeight"_s, 0), 40);

    // Options and columns are thrown away first, so that what is checked below can come only from
    // the file.
    Grid.SetOptionsView({});
    Grid.SetColumns({});
    CitesteSetariCXGrid(Grid, u"S"_s, fisier, false, false);
    // Groups follow their sums downwards, 5.5 before 2 and the blank last; by their own values 10
    // would come first. The sums are hidden by gfInvisible but still decide the order.
    EXPECT_EQ(Linii(), "Ciclu: 2  (2) / beta|1.5 / alfa|4 / Ciclu: 10  (1) / Alfa|2 / Ciclu:   (1) / Gama|");
    EXPECT_EQ(Grid.OptionsView().GridLines, glNone);
    EXPECT_EQ(Grid.OptionsView().GroupRowStyle, grsFlat);
    EXPECT_FALSE(Grid.OptionsView().GroupFooterMultiSummaries);
    const auto& arbore = *Grid.findChild<QTreeView*>();
    EXPECT_EQ(arbore.visualRect(arbore.model()->index(0, 0)).height(), 40);
}

TEST_F(GroupGrid, KeepsItsLayout) {
    QTemporaryDir folder;
    const QString fisier = folder.filePath(u"grid.ini"_s);
    Schimba([](auto& comanda, auto& ciclu, auto& metri) {
        // The swap exchanges the contents behind the references, so from here on comanda holds
        // Metri and metri holds Comanda. The width 111 therefore goes to Metri, and the grouping
        // to Comanda.
        std::swap(comanda, metri); // the order on the screen
        comanda.Width = 111;
        ciclu.Visible = false;
        metri.GroupIndex = 0;
    });
    Grid.SetFooterVisible(true);
    SalveazaSetariCXGrid(Grid, u"S"_s, fisier, true, false);
    EXPECT_EQ(TMemIniFile(fisier).ReadInteger(u"S"_s, u"cxGridDBTableView1Column.Metri.Width"_s, 0), 111);

    TGroupGrid alta;
    // The keys in the file begin with the object name, so the second grid needs the same one to
    // find them.
    alta.setObjectName("cxGrid");
    alta.resize(200, 100);
    alta.SetDataSource(&Sursa);
    CitesteSetariCXGrid(alta, u"S"_s, fisier, true, false);
    // The grid's own size was saved too, so 200 becomes the 600 of the first grid.
    EXPECT_EQ(alta.width(), 600);
    EXPECT_TRUE(alta.FooterVisible());
    const auto c = alta.Columns();
    ASSERT_EQ(c.size(), 3u);
    EXPECT_EQ(c[0].FieldName, "Metri");
    EXPECT_EQ(c[0].Width, 111);
    EXPECT_FALSE(c[1].Visible);
    EXPECT_EQ(c[2].GroupIndex, 0);

    // A file that knows nothing: widths as the fields need them.
    CitesteSetariCXGrid(alta, u"Alta"_s, fisier, false, false);
    EXPECT_EQ(alta.Columns()[0].Width, 300);
    EXPECT_LT(alta.Columns()[1].Width, 100);
    alta.resize(90, 100);
    EXPECT_EQ(alta.DefaultWidth(Tabel.FindField(u"Comanda"_s)), 60);
    // Without a field the width is the same 60 that a long text gets in this narrow grid.
    EXPECT_EQ(alta.DefaultWidth(nullptr), 60);
}

} // namespace
