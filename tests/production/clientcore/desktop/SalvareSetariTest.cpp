// Layouts of grids and windows, from one run to the next.
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QGuiApplication>
#include <QScreen>
#include <QSplitter>
#include <QTemporaryDir>
#include <QVBoxLayout>
#include <gtest/gtest.h>

namespace {
using S = std::string;

class SalvareSetari : public testing::Test {
protected:
    SalvareSetari() {
        DirSalvareSetari() = Folder.path() + '/';
        NumeFisierSalvareSetari() = "Proba.INI";
        ds.FieldDefs().Add("Cod", ftString, 10);
        ds.FieldDefs().Add("Denumire", ftString, 100);
        ds.FieldDefs().Add("Semn", ftString, 1);
        ds.FieldDefs().Add("Poza", ftBlob);
        ds.CreateDataSet();
        grid.setObjectName("grid");
        grid.resize(900, 300);
        grid.SetDataSource(&sursa);
        grid.show(); // only then it has its size
    }
    ~SalvareSetari() override {
        grid.SetDataSource(nullptr);
        DirSalvareSetari().clear();
    }
    static S Coloane(const TDBGrid& g) {
        QStringList text;
        for (int i = 0; i < g.ColumnCount(); ++i)
            if (g.Column(i).Visible()) text << g.Column(i).FieldName() + ' ' + QString::number(g.Column(i).Width());
        return text.join(", ").toStdString();
    }
    TMemIniFile Ini() const { return TMemIniFile(Folder.filePath("Proba.INI.ini")); }

    QTemporaryDir Folder;
    TKSClientDataSet ds;
    TDataSource sursa{&ds};
    TDBGrid grid;
};

TEST_F(SalvareSetari, ColumnsComeBackAndAbsentOnesKeepTheirPlace) {
    grid.ClearColumns();
    grid.AddColumn("Denumire").SetWidth(210);
    grid.AddColumn("Cod").SetWidth(60);
    grid.AddColumn("Semn").SetWidth(5);
    SalveazaColoaneGrid(grid, "S");
    grid.ClearColumns();
    grid.AddColumn("Cod").SetWidth(70);
    grid.AddColumn("Semn").SetWidth(5);
    SalveazaColoaneGrid(grid, "S"); // "Denumire" is still first in the file

    TMemIniFile ini = Ini();
    EXPECT_EQ(ini.ReadString("S", "gridColumn0FieldName", ""), "Denumire");
    ini.WriteString("S", "gridColumn3FieldName", "Disparut");
    ini.WriteString("S", "gridColumn4FieldName", "POZA");
    ini.WriteInteger("S", "gridColumn4Width", 5000); // wider than the grid
    ini.UpdateFile();
    RestaureazaColoaneGrid(grid, "S");
    EXPECT_EQ(Coloane(grid), "Denumire 210, Cod 70, Semn 5, Poza " + std::to_string(grid.viewport()->width() - 80));

    ini.WriteInteger("S", "gridColumn0Width", 5); // too narrow for a text
    ini.UpdateFile();
    RestaureazaColoaneGrid(grid, "S");
    EXPECT_EQ(grid.Column(0).Width(), LatimeImplicitaColoana(grid, ds.FindField("Denumire")));
    RestaureazaColoaneGrid(grid, "alta"); // nothing saved: all fields in their order
    EXPECT_TRUE(Coloane(grid).starts_with("Cod "));
    EXPECT_EQ(grid.ColumnCount(), 4);

    DirSalvareSetari().clear();
    grid.ClearColumns();
    grid.AddColumn("Cod");
    SalveazaColoaneGrid(grid, "S");
    RestaureazaColoaneGrid(grid, "S");
    EXPECT_EQ(grid.ColumnCount(), 1);
}

TEST_F(SalvareSetari, DefaultWidthsFollowFieldAndGrid) {
    const struct { int Grid, Latime; } cazuri[] = {{1200, 300}, {600, 200}, {90, 30}, {20, 5}};
    for (const auto& c : cazuri) {
        grid.resize(c.Grid + grid.width() - grid.viewport()->width(), 300);
        EXPECT_EQ(LatimeImplicitaColoana(grid, ds.FindField("Denumire")), c.Latime) << c.Grid;
    }
}

TEST_F(SalvareSetari, SizesAreThoseOfThePanelBesideASplitter) {
    QSplitter splitter;
    auto* panou = new QWidget;
    auto* inPanou = new TDBGrid(panou);
    inPanou->setObjectName("mic");
    (new QVBoxLayout(panou))->addWidget(inPanou);
    splitter.addWidget(panou);
    splitter.addWidget(new QWidget);
    splitter.resize(1000, 400);
    splitter.show();
    inPanou->SetDataSource(&sursa);
    splitter.setSizes({420, 575});
    SalveazaColoaneGridEx(*inPanou, "S", "altul.ini", true, false);
    splitter.setSizes({600, 395});
    RestaureazaColoaneGridEx(*inPanou, "S", "altul.ini", true, false, true);
    EXPECT_NEAR(panou->width(), 420, 5);
    RestaureazaColoaneGridEx(*inPanou, "nimic", "altul.ini", true, false, true);
    EXPECT_NEAR(panou->width(), 300, 5);
    inPanou->SetDataSource(nullptr);
}

TEST_F(SalvareSetari, FilterPanelsKeepOrderAndHiddenColumns) {
    TDBGridFilter filtru;
    filtru.setObjectName("filtru");
    filtru.resize(900, 300);
    filtru.SetCDS(&ds);
    filtru.Open();
    SalveazaSetariDBGridFilter(filtru); // was never restored
    EXPECT_TRUE(Ini().ReadSections().isEmpty());

    RestaureazaSetariDBGridFilter(filtru);
    filtru.OrderBy("Denumire;Cod");
    filtru.SetUserHidenColumns("Semn");
    filtru.SetFilterVisible(false);
    SalveazaSetariDBGridFilter(filtru);
    filtru.OrderBy("");
    filtru.SetUserHidenColumns("");
    filtru.SetFilterVisible(true);
    RestaureazaSetariDBGridFilter(filtru);
    EXPECT_EQ(filtru.IndexFieldNames(), "Denumire;Cod");
    EXPECT_EQ(filtru.GetUserHidenColumns(), "Semn");
    EXPECT_FALSE(filtru.FilterVisible());

    for (const char* ordine : {"Disparut", "Cod;Poza"}) { // cannot be sorted by
        TMemIniFile ini = Ini();
        ini.WriteString("filtru", "filtruColOrdonare", ordine);
        ini.UpdateFile();
        RestaureazaSetariDBGridFilter(filtru);
        EXPECT_EQ(filtru.IndexFieldNames(), "Denumire;Cod") << ordine;
    }
    filtru.SetCDS(nullptr);
}

TEST_F(SalvareSetari, WindowsComeBackWhereTheyCanBeSeen) {
    const QString fisier = Folder.filePath("ferestre.ini");
    const QSize ecran = QGuiApplication::primaryScreen()->size();
    QWidget forma;
    forma.setObjectName("F");
    forma.setGeometry(40, 50, 320, 240);
    SalveazaPozitieForma(forma, "S", fisier);
    forma.setGeometry(0, 0, 100, 100);
    RestaureazaPozitieForma(forma, "S", fisier);
    EXPECT_EQ(QRect(forma.pos(), forma.size()), QRect(40, 50, 320, 240));

    TMemIniFile ini(fisier);
    ini.WriteInteger("S", "FLeft", 30000);
    RestaureazaPozitieFormaIni(forma, "S", ini);
    EXPECT_EQ(forma.x(), (ecran.width() - 320) / 2);
    EXPECT_EQ(forma.y(), 50);
    ini.WriteInteger("S", "FWindowState", 1); // minimised: comes back in full view
    RestaureazaPozitieFormaIni(forma, "S", ini);
    EXPECT_TRUE(forma.isMaximized());
}

} // namespace
