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

// Saves layouts of grids, filter panels and windows, disturbs them and checks what comes back. The
// fixture points the global settings folder at a temporary one, and some tests edit the saved file
// by hand to bring in stale, odd or impossible values. Restoring is then expected to drop or
// correct these rather than apply them. The dataset has a long text, a one-character text and a
// blob, because default widths and sorting depend on the field.
class SalvareSetari : public testing::Test {
protected:
    SalvareSetari() {
        DirSalvareSetari() = Folder.path() + '/';
        NumeFisierSalvareSetari() = u"Proba.INI"_s;
        ds.FieldDefs().Add(u"Cod"_s, ftString, 10);
        ds.FieldDefs().Add(u"Denumire"_s, ftString, 100);
        ds.FieldDefs().Add(u"Semn"_s, ftString, 1);
        ds.FieldDefs().Add(u"Poza"_s, ftBlob);
        ds.CreateDataSet();
        grid.setObjectName("grid");
        grid.resize(900, 300);
        grid.SetDataSource(&sursa);
        // The tests compare widths with the viewport, which must be laid out by then.
        grid.show(); // only then it has its size
    }
    ~SalvareSetari() override {
        grid.SetDataSource(nullptr);
        // The folder is global and would otherwise still name the temporary one after its removal.
        DirSalvareSetari().clear();
    }
    static S Coloane(const TDBGrid& g) {
        QStringList text;
        for (int i = 0; i < g.ColumnCount(); ++i)
            if (g.Column(i).Visible()) text << g.Column(i).FieldName() + ' ' + QString::number(g.Column(i).Width());
        return text.join(u", "_s).toStdString();
    }
    // Each call reads the file anew, so changes made by the code under test are seen.
    TMemIniFile Ini() const { return TMemIniFile(Folder.filePath(u"Proba.INI.ini"_s)); }

    QTemporaryDir Folder;
    TKSClientDataSet ds;
    TDataSource sursa{&ds};
    TDBGrid grid;
};

TEST_F(SalvareSetari, ColumnsComeBackAndAbsentOnesKeepTheirPlace) {
    grid.ClearColumns();
    grid.AddColumn(u"Denumire"_s).SetWidth(210);
    grid.AddColumn(u"Cod"_s).SetWidth(60);
    grid.AddColumn(u"Semn"_s).SetWidth(5);
    SalveazaColoaneGrid(grid, u"S"_s);
    grid.ClearColumns();
    grid.AddColumn(u"Cod"_s).SetWidth(70);
    grid.AddColumn(u"Semn"_s).SetWidth(5);
    // Denumire is not in the grid now, but its saved place and width 210 must survive this second
    // saving.
    SalveazaColoaneGrid(grid, u"S"_s); // "Denumire" is still first in the file

    TMemIniFile ini = Ini();
    EXPECT_EQ(ini.ReadString(u"S"_s, u"gridColumn0FieldName"_s, u""_s), "Denumire");
    ini.WriteString(u"S"_s, u"gridColumn3FieldName"_s, u"Disparut"_s);
    ini.WriteString(u"S"_s, u"gridColumn4FieldName"_s, u"POZA"_s);
    ini.WriteInteger(u"S"_s, u"gridColumn4Width"_s, 5000); // wider than the grid
    // Restoring reads the file and not this object, so the edits must be written out first.
    ini.UpdateFile();
    RestaureazaColoaneGrid(grid, u"S"_s);
    // The unknown field is dropped, POZA is matched without regard to case, and its 5000 is cut to
    // the viewport less 80.
    EXPECT_EQ(Coloane(grid), "Denumire 210, Cod 70, Semn 5, Poza " + std::to_string(grid.viewport()->width() - 80));

    ini.WriteInteger(u"S"_s, u"gridColumn0Width"_s, 5); // too narrow for a text
    ini.UpdateFile();
    RestaureazaColoaneGrid(grid, u"S"_s);
    // The same width 5 was accepted for Semn, which holds a single character.
    EXPECT_EQ(grid.Column(0).Width(), LatimeImplicitaColoana(grid, ds.FindField(u"Denumire"_s)));

    // A field that came later stands behind its neighbour of the dataset.
    grid.ClearColumns();
    for (const QString& camp : {u"Semn"_s, u"Cod"_s, u"Poza"_s}) grid.AddColumn(camp).SetWidth(60);
    SalveazaColoaneGrid(grid, u"noua"_s);
    RestaureazaColoaneGrid(grid, u"noua"_s);
    // The file has Semn, Cod, Poza; Denumire follows Cod in the dataset and so lands at 2.
    EXPECT_EQ(grid.FindColumn(u"Denumire"_s)->Index(), 2);

    RestaureazaColoaneGrid(grid, u"alta"_s); // nothing saved: all fields in their order
    EXPECT_TRUE(Coloane(grid).starts_with("Cod "));
    EXPECT_EQ(grid.ColumnCount(), 4);

    DirSalvareSetari().clear();
    grid.ClearColumns();
    grid.AddColumn(u"Cod"_s);
    SalveazaColoaneGrid(grid, u"S"_s);
    RestaureazaColoaneGrid(grid, u"S"_s);
    // Without a settings folder the grid is left alone; it does not even get the missing fields,
    // as it did above when a section was absent.
    EXPECT_EQ(grid.ColumnCount(), 1);
}

TEST_F(SalvareSetari, DefaultWidthsFollowFieldAndGrid) {
    const struct { int Grid, Latime; } cazuri[] = {{1200, 300}, {600, 200}, {90, 30}, {20, 5}};
    for (const auto& c : cazuri) {
        // The frame's share is added, so that the viewport itself gets the width of the case.
        grid.resize(c.Grid + grid.width() - grid.viewport()->width(), 300);
        // A long text takes a third of the grid, 600 giving 200 and 90 giving 30, but stops at 300
        // where 1200 would give 400.
        EXPECT_EQ(LatimeImplicitaColoana(grid, ds.FindField(u"Denumire"_s)), c.Latime) << c.Grid;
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
    // The two sizes leave a few pixels of the 1000 for the handle, hence the tolerance of 5 below.
    splitter.setSizes({420, 575});
    SalveazaColoaneGridEx(*inPanou, u"S"_s, u"altul.ini"_s, true, false);
    splitter.setSizes({600, 395});
    RestaureazaColoaneGridEx(*inPanou, u"S"_s, u"altul.ini"_s, true, false, true);
    // The grid lies in a layout that sets its size, so the saved width has to be given back to the
    // panel in the splitter.
    EXPECT_NEAR(panou->width(), 420, 5);
    RestaureazaColoaneGridEx(*inPanou, u"nimic"_s, u"altul.ini"_s, true, false, true);
    // With no saved section the panel gets a default width instead of keeping its 600.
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
    // Saving before the first restore writes nothing, so settings not yet read cannot be
    // overwritten by the defaults of a new panel.
    EXPECT_TRUE(Ini().ReadSections().isEmpty());

    RestaureazaSetariDBGridFilter(filtru);
    filtru.OrderBy(u"Denumire;Cod"_s);
    filtru.SetUserHidenColumns(u"Semn"_s);
    filtru.SetFilterVisible(false);
    SalveazaSetariDBGridFilter(filtru);
    filtru.OrderBy(u""_s);
    filtru.SetUserHidenColumns(u""_s);
    filtru.SetFilterVisible(true);
    RestaureazaSetariDBGridFilter(filtru);
    EXPECT_EQ(filtru.IndexFieldNames(), "Denumire;Cod");
    EXPECT_EQ(filtru.GetUserHidenColumns(), "Semn");
    EXPECT_FALSE(filtru.FilterVisible());

    // The first names a field that is not there, the second a blob beside a good field; either way
    // the whole order is refused and the earlier one stays.
    for (const char* ordine : {"Disparut", "Cod;Poza"}) { // cannot be sorted by
        TMemIniFile ini = Ini();
        ini.WriteString(u"filtru"_s, u"filtruColOrdonare"_s, ordine);
        ini.UpdateFile();
        RestaureazaSetariDBGridFilter(filtru);
        EXPECT_EQ(filtru.IndexFieldNames(), "Denumire;Cod") << ordine;
    }
    // The dataset belongs to the fixture and outlives this panel, so the two are parted first.
    filtru.SetCDS(nullptr);
}

TEST_F(SalvareSetari, WindowsComeBackWhereTheyCanBeSeen) {
    const QString fisier = Folder.filePath(u"ferestre.ini"_s);
    const QSize ecran = QGuiApplication::primaryScreen()->size();
    QWidget forma;
    forma.setObjectName("F");
    forma.setGeometry(40, 50, 320, 240);
    SalveazaPozitieForma(forma, u"S"_s, fisier);
    // Moved away first, so that the check cannot pass without a real restore.
    forma.setGeometry(0, 0, 100, 100);
    RestaureazaPozitieForma(forma, u"S"_s, fisier);
    EXPECT_EQ(QRect(forma.pos(), forma.size()), QRect(40, 50, 320, 240));

    TMemIniFile ini(fisier);
    ini.WriteInteger(u"S"_s, u"FLeft"_s, 30000);
    // This form takes the object itself, so the changed value counts without UpdateFile.
    RestaureazaPozitieFormaIni(forma, u"S"_s, ini);
    // Each direction is judged by itself: the impossible left edge is replaced by a centred one,
    // while the top stays at 50.
    EXPECT_EQ(forma.x(), (ecran.width() - 320) / 2);
    EXPECT_EQ(forma.y(), 50);
    ini.WriteInteger(u"S"_s, u"FWindowState"_s, 1); // minimised: comes back in full view
    RestaureazaPozitieFormaIni(forma, u"S"_s, ini);
    EXPECT_TRUE(forma.isMaximized());
}

} // namespace
