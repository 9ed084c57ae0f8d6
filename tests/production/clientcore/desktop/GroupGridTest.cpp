// The grouping grid: order, groups, sums and search, and its layout from one run to the next.
#include "production/clientcore/desktop/GroupGrid.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"
#include "tests/support/WindowEvents.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QTreeView>
#include <gtest/gtest.h>

namespace {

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
        Tabel.Fields(1).SetValue(ciclu);
        Tabel.Fields(2).SetValue(metri);
        Tabel.Post();
    }
    std::string Linii() const { return Grid.Lines().mid(1).join(u" / "_s).toStdString(); }
    void
    Schimba(const std::function<void(TGroupGridColumn& comanda, TGroupGridColumn& ciclu, TGroupGridColumn& metri)>& f) {
        auto c = Grid.Columns();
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
    EXPECT_EQ(Linii(), "Alfa|10|2 / alfa|2|4 / beta|2|1.5 / Gama||");
    Schimba([](auto&, auto& ciclu, auto& metri) {
        ciclu.GroupIndex = 0, ciclu.SortOrder = soDescending;
        metri.GroupFooter.Kind = skSum;
        metri.Footer = {skAverage, u"0.00"_s};
    });
    Grid.SetFooterVisible(true);
    EXPECT_EQ(Linii(),
              "Ciclu: 10  (1) / Alfa|2 / |2 / Ciclu: 2  (2) / alfa|4 / beta|1.5 / |5.5 / Ciclu:   (1) / Gama| / | / "
              "|2.50");
    Grid.SetFilter(u"comanda"_s, u"ALF"_s);
    EXPECT_EQ(Linii(), "Ciclu: 10  (1) / Alfa|2 / |2 / Ciclu: 2  (1) / alfa|4 / |4 / |3.00");

    // New rows come by themselves; a closed table shows nothing.
    Adauga("Alfa 2", 10, 1);
    EXPECT_EQ(Linii().substr(0, 37), "Ciclu: 10  (2) / Alfa|2 / Alfa 2|1 / ");
    Tabel.Close();
    EXPECT_EQ(Linii(), "|");
    EXPECT_EQ(Grid.Columns().size(), 3u);
}

// Lists are read anew after every scan.
TEST_F(GroupGrid, AClosedGroupStaysClosed) {
    Schimba([](auto&, auto& ciclu, auto&) { ciclu.GroupIndex = 0; });
    ShowActive(Grid);
    auto& arbore = *Grid.findChild<QTreeView*>();
    const auto grupa = [&](int i) { return arbore.model()->index(i, 0); };
    Click(*arbore.viewport(), {20, arbore.visualRect(grupa(1).siblingAtColumn(2)).center().y()});
    EXPECT_FALSE(arbore.isExpanded(grupa(1)));
    Adauga("Alta", 1, 1); // its group comes before
    Grid.Lines();
    EXPECT_TRUE(arbore.isExpanded(grupa(1)));
    EXPECT_FALSE(arbore.isExpanded(grupa(2)));
}

TEST_F(GroupGrid, KeepsItsLayout) {
    QTemporaryDir folder;
    const QString fisier = folder.filePath(u"grid.ini"_s);
    Schimba([](auto& comanda, auto& ciclu, auto& metri) {
        std::swap(comanda, metri); // the order on the screen
        comanda.Width = 111;
        ciclu.Visible = false;
        metri.GroupIndex = 0;
    });
    Grid.SetFooterVisible(true);
    SalveazaSetariCXGrid(Grid, u"S"_s, fisier, true, false);
    EXPECT_EQ(TMemIniFile(fisier).ReadInteger(u"S"_s, u"cxGridDBTableView1Column.Metri.Width"_s, 0), 111);

    TGroupGrid alta;
    alta.setObjectName("cxGrid");
    alta.resize(200, 100);
    alta.SetDataSource(&Sursa);
    CitesteSetariCXGrid(alta, u"S"_s, fisier, true, false);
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
    EXPECT_EQ(alta.DefaultWidth(nullptr), 60);
}

} // namespace
