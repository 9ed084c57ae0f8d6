// The tracking window at a workstation and its list of remaining windows: filters, what they show, the layouts they keep.
#include "production/client/satellites/FormUrmarire.h"

#include "platform/desktop/DBGrid.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/client/satellites/FormTabFerRamase.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/GrilaFerestre.h"
#include "production/clientcore/desktop/GroupGrid.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/WindowEvents.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// Runs the tracking window and the list of remaining windows at post 3 against a test database,
// and checks the rows and layouts they show. The fixture logs a user in, directs the settings to a
// temporary folder and opens the tracking window; Deschide closes and reopens it, so what is
// stored on closing can be read back. Tests change filters or scan a code through the shared data
// module, then compare the visible offers with Oferte. The last test needs no database and checks
// how the drawing grid arranges its cells.
class FormUrmarire : public testing::Test {
protected:
    FormUrmarire() {
        // Exceptions that reach the event error handler become test failures instead of going
        // unnoticed.
        SetEventErrorHandler([](const Exception& e) { ADD_FAILURE() << e.Message().toStdString(); });
        DirSalvareSetari() = Folder.path() + '/';
        NumeFisierSalvareSetari() = u"NVTalvikClient.INI"_s;
        dm->LoginNVTalvik(u"ANAparola1"_s, true);
        Deschide();
    }
    ~FormUrmarire() override {
        // The window goes first, because it stores its layout on closing and the folder must still
        // be set then.
        f.reset();
        DirSalvareSetari().clear();
    }
    void Deschide() {
        // Without this reset the new window would be built before the old one is destroyed, and
        // would read its layout before the old one had stored it.
        f.reset();
        f = std::make_unique<TFormUrmarire>(legaturi);
        f->resize(1200, 700);
        f->show();
        f->Porneste();
    }
    template <class T>
    T& Control(const char* nume) const {
        return *static_cast<T*>(f->findChild<QWidget*>(nume));
    }
    std::string Oferte() const {
        QStringList coduri;
        TDataSet* ds = Control<TDBGridFilter>("dbgfOferte").CDS();
        // Walks the rows left by the filter in display order, so the result checks sorting as well
        // as filtering. The dataset stays on the last row visited.
        for (TBookmark b : ds->VisibleRows()) {
            ds->GotoBookmark(b);
            coduri << ds->FieldByName(u"CodUnicOferta"_s).AsString();
        }
        return coduri.join(' ').toStdString();
    }

    TProbaProductie Proba{u"MySQL"_s};
    QTemporaryDir Folder;
    std::unique_ptr<TDataModuleTalvikClient> dm = Proba.Post(3);
    // Holds a reference to *dm, so dm must be declared before it. Each line names one post: "3"
    // gives the column FinalFer3.
    TLegaturiSateliti legaturi{.dmTalvikC = *dm, .PosturiFinalFer = u"3\r\n8"_s, .PosturiFinalAcc = u"7"_s};
    std::unique_ptr<TFormUrmarire> f;
};

TEST_F(FormUrmarire, FiltersExcludeOneAnother) {
    auto& perioada = Control<QComboBox>("cboxPerioadaOf");
    auto& data = Control<TDateEdit>("dtpDataProductie");
    auto& ciclu = Control<QLineEdit>("edtCodCicluProd");
    EXPECT_EQ(perioada.currentIndex(), 1);
    // Only a number other than zero counts as a cycle: "0" and "abc" leave the period and the date
    // free, "12" disables both.
    for (const auto& [text, liber] : {std::pair("0", true), std::pair("12", false), std::pair("abc", true)}) {
        ciclu.setText(text);
        EXPECT_EQ(perioada.isEnabled(), liber) << text;
        EXPECT_EQ(data.isEnabled(), liber) << text;
    }
    Control<QCheckBox>("cbxDoarComandCurenta").click();
    data.SetDate(Proba.Azi.Date());
    EXPECT_EQ(perioada.currentIndex(), 0);
    EXPECT_EQ(Oferte(), "103 101");
    perioada.setCurrentText(QString::number(Proba.Azi.Year()));
    // Qt emits activated only for a choice by the user, not for setCurrentText, so the signal is
    // sent by hand.
    perioada.activated(perioada.currentIndex());
    EXPECT_TRUE(data.Date().IsZero());
    EXPECT_EQ(Oferte(), "103 102 101");
    ciclu.setFocus();
    ciclu.setText(u"301"_s);
    ciclu.returnPressed();
    EXPECT_EQ(Oferte(), "103 101");
}

TEST_F(FormUrmarire, FollowsTheScannedElement) {
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    f->SincronizeazaUrmarire();
    EXPECT_EQ(Oferte(), "101");
    EXPECT_EQ(Control<QLineEdit>("edtCodCicluProd").text(), "301");
    EXPECT_EQ(Control<TDateEdit>("dtpDataProductie").Date(), Proba.Azi.Date());

    TDBGrid& oferte = Control<TDBGridFilter>("dbgfOferte").DBGrid();
    EXPECT_EQ(oferte.FindColumn(u"FinalFer3"_s)->Title(), "Asamblare (FinalFer3)");
    TDBGrid& posturi = Control<TDBGrid>("dbgPosturiFer");
    EXPECT_EQ(posturi.FindColumn(u"Post8"_s)->Title(), "Livrare");
    EXPECT_FALSE(posturi.FindColumn(u"NrCrt"_s)->Visible());
    EXPECT_EQ(posturi.DataSet()->RecordCount(), 1);
    EXPECT_EQ(posturi.DataSet()->FieldByName(u"CodUnicElement"_s).AsInteger(), 3);

    auto& ferestre = Control<TGrilaFerestre>("dgDesenFer");
    EXPECT_EQ(ferestre.Count(), 4);
    // Cells count from 0, so element 3 is cell 2, and the click on cell 3 below moves the table to
    // element 4.
    EXPECT_EQ(ferestre.Selected(), 2);
    Click(*ferestre.viewport(), ferestre.CellRect(3).center());
    EXPECT_EQ(posturi.DataSet()->FieldByName(u"CodUnicElement"_s).AsInteger(), 4);

    // A code that is nothing empties the filters.
    dm->ReseteazaCodBareGasit();
    f->SincronizeazaUrmarire();
    EXPECT_EQ(Control<QLineEdit>("edtCodCicluProd").text(), "");
    EXPECT_EQ(Oferte(), "");
    EXPECT_EQ(ferestre.Count(), 0);
}

TEST_F(FormUrmarire, KeepsItsColumns) {
    // Looks the controls up on every call, because Deschide replaces the window and pointers from
    // before would dangle.
    const auto arata = [this] {
        Control<QCheckBox>("cbxDoarComandCurenta").setChecked(false);
        auto& perioada = Control<QComboBox>("cboxPerioadaOf");
        perioada.setCurrentText(QString::number(Proba.Azi.Year()));
        f->Reimprospateaza();
    };
    arata();
    Control<TDBGrid>("dbgPosturiFer").FindColumn(u"Post8"_s)->SetWidth(143);
    Control<TDBGridFilter>("dbgfOferte").DBGrid().FindColumn(u"FinalFer3"_s)->SetWidth(87);
    Deschide();
    arata();
    EXPECT_EQ(Control<TDBGrid>("dbgPosturiFer").FindColumn(u"Post8"_s)->Width(), 143);
    EXPECT_EQ(Control<TDBGridFilter>("dbgfOferte").DBGrid().FindColumn(u"FinalFer3"_s)->Width(), 87);

    TRegistru reg(rdUtilizator, u"\\Proba"_s);
    // A stored width must survive being read into the grid and written out again, with the event
    // loop run in between.
    reg.WriteInteger(u"Urmarire_dbgfOferte_2_Width"_s, 333);
    f->CitesteSetari(reg);
    QApplication::processEvents();
    f->ScrieSetari(reg);
    EXPECT_EQ(reg.ReadInteger(u"Urmarire_dbgfOferte_2_Width"_s, 0), 333);
}

// The condition goes to the server once; columns that only the list has can be filtered too.
TEST_F(FormUrmarire, TheFilterRowFiltersOnTheServer) {
    Control<QCheckBox>("cbxDoarComandCurenta").setChecked(false);
    Control<QComboBox>("cboxPerioadaOf").setCurrentText(QString::number(Proba.Azi.Year()));
    f->Reimprospateaza();
    auto& filtru = Control<TDBGridFilter>("dbgfOferte");
    // Typed keys go to the widget with the focus, so the window has to be active before the filter
    // cell is focused.
    ShowActive(*f);
    filtru.Focus_edtCondJ(u"FinalFer3"_s);
    Type(u"4"_s);
    Press(Qt::Key_Return);
    EXPECT_EQ(Oferte(), "101");
    // This changes post 3 for all windows, yet applying the unchanged condition must still give
    // offer 101.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana'"_s);
    filtru.AplicaFiltru(); // the same one again
    EXPECT_EQ(Oferte(), "101");
    filtru.AnuleazaFiltru();
    EXPECT_EQ(Oferte(), "103 102 101");
}

TEST_F(FormUrmarire, RemainingWindowsFollowTheReads) {
    f.reset();
    const auto deschide = [this] {
        auto ramase = std::make_unique<TFormTabFerRamase>(legaturi);
        ramase->resize(900, 400);
        ramase->show();
        ramase->Porneste();
        return ramase;
    };
    const auto grid = [](const TFormTabFerRamase& ramase) {
        return static_cast<TGroupGrid*>(ramase.findChild<QWidget*>(u"cxGridFerRamase"_s));
    };
    dm->FormTabFerRamaseVizibil = true;
    auto ramase = deschide();
    // One title line and seven windows.
    EXPECT_EQ(grid(*ramase)->Lines().size(), 1 + 7); // one of last year
    auto coloane = grid(*ramase)->Columns();
    coloane[0].GroupIndex = 0;
    grid(*ramase)->SetColumns(coloane);

    // As the main window does: the screen is cleared, then the element shown.
    ramase->Reseteaza();
    EXPECT_EQ(grid(*ramase)->DataSet(), nullptr);
    dm->VerificaCodBare_FiindLogat(u"010100030001"_s);
    ramase->ElementGasit();
    ramase->DupaCod();
    // Ten lines now: grouping adds three group lines, and the scanned window has left the seven.
    EXPECT_EQ(grid(*ramase)->Lines().size(), 1 + 3 + 6); // titles, groups, windows
    ramase.reset();
    ramase = deschide();
    EXPECT_EQ(grid(*ramase)->Columns()[0].GroupIndex, 0);
}

TEST(GrilaFerestre, ColumnsAsFit) {
    TGrilaFerestre grila({150, 120});
    grila.show();
    const auto latime = [&](int w) {
        // Adds the difference between widget and viewport, so that w is the width in which the
        // cells really have to fit.
        grila.resize(w + grila.width() - grila.viewport()->width(), 200);
        QApplication::processEvents();
    };
    grila.SetCount(5);
    latime(320);
    // Two cells of 150 fit into 320 and a third would need 450, so five cells take three rows. At
    // 90 not even one fits, but one column remains.
    EXPECT_EQ(grila.ColumnCount(), 2);
    EXPECT_EQ(grila.RowCount(), 3);
    latime(90);
    EXPECT_EQ(grila.ColumnCount(), 1);
    grila.Select(4);
    // Selecting the last cell scrolls just far enough to bring its lower edge to the bottom of the
    // viewport.
    EXPECT_EQ(grila.CellRect(4).bottom(), grila.viewport()->rect().bottom());
    int ales = -1;
    grila.OnSelectCell = [&](int i) { ales = i; };
    Click(*grila.viewport(), grila.CellRect(3).center());
    EXPECT_EQ(ales, 3);
}

} // namespace
