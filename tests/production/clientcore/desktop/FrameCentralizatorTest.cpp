// Summary sheets on the sample plant: members, counters, who may change what.
#include "production/clientcore/desktop/FrameCentralizator.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/base/Exception.h"
#include "platform/desktop/EventErrors.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "tests/production/ProbaProductie.h"

#include <QApplication>
#include <QImage>
#include <gtest/gtest.h>

namespace {
using S = std::string;

// Drives the summary sheet frame against a MySQL test database and compares the grid with what the
// tables hold. The fixture empties the sheet tables, describes three extra columns, brings the
// sheet table in line with them, logs a user in and then opens the frame; the order matters, since
// the frame is opened on the finished columns and rights. FoaieNoua leaves the list on the new
// sheet, and AdaugaComanda then works on that current sheet. F is declared last, so it is
// destroyed before the data module, folder and database it uses.
class Centralizator : public testing::Test {
protected:
    Centralizator() {
        // An exception caught in an event handler would otherwise not reach the test, so it is
        // turned into a failure here.
        SetEventErrorHandler([](const Exception& e) { ADD_FAILURE() << e.Message().toStdString(); });
        Proba.Executa(u"DELETE FROM {P}CentrComenzi_Campuri"_s);
        Proba.Executa(u"DELETE FROM {P}CentrComenzi_Numar"_s);
        Proba.Executa(u"DELETE FROM {P}CentrComenzi"_s);
        // Three kinds of column: Asamblate counts windows marked at post 3, Nota also records who
        // changed it, and Sofer is plain text.
        Proba.Executa(
            u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Descriere, Tip, Lungime, RetineCineAModificat, "
            "Contor_TabelSursa, Contor_Tip, Contor_NrPost) VALUES (1, 'Asamblate', 'Gata', '', 0, '', 'Ferestre', "
            "'NumarCititePerTotal', 3), (2, 'Nota', '', 'String', 50, 'X', '', '', 0), "
            "(3, 'Sofer', '', 'String', 50, '', '', '', 0)"_s);
        // The list holds a counter and the key beside a real column, and leaves Sofer out, so that
        // the rights test can tell them apart.
        Proba.Executa(
            u"UPDATE {P}Utilizatori SET CampuriModifCentrComenzi='nota\nAsamblate\nNumar' WHERE UserName='ana'"_s);
        DirSalvareSetari() = Folder.path() + '/';
        dm = Proba.Post(3);
        const TNVTalvikTableNames& t = dm->NVConn().TblNames();
        dm->NVConn().ActualizeazaCampuriCentralizator(t.CentrComenzi_Campuri, t.CentrComenzi);
        dm->uqCentrComenzi_Campuri->Close();
        EXPECT_TRUE(dm->LoginNVTalvik(u"ANAparola1"_s, true));
        Deschide();
    }
    // The settings folder is a global that outlives the fixture, while the temporary folder is
    // removed with it.
    ~Centralizator() override { DirSalvareSetari().clear(); }

    void Deschide() {
        // The assignment builds the new frame before it destroys an old one, so a test that
        // reopens the frame calls F.reset() first.
        F = std::make_unique<TFrameCentr>();
        F->resize(1000, 600);
        F->show();
        F->Initializare(*dm, TTipCentr::Comezi, Folder.filePath(u"centr.ini"_s));
        F->InitAndOpenListaCentr();
    }
    int FoaieNoua() {
        const int numar = F->AdaugaCentralizator(dm->DataDePeServer());
        EXPECT_TRUE(F->uqListaCentr().Locate(u"Numar"_s, numar));
        return numar;
    }
    S Valoare(const QString& sql) { return Proba.Randuri(sql).toStdString(); }

    TProbaProductie Proba{u"MySQL"_s};
    QTemporaryDir Folder;
    std::unique_ptr<TDataModuleTalvikClient> dm;
    std::unique_ptr<TFrameCentr> F;
};

TEST_F(Centralizator, MembersComeOnceWithTheirCounters) {
    const int unu = FoaieNoua(), doi = FoaieNoua();
    EXPECT_EQ(ValoareCampInt(F->uqListaCentr(), u"Numar"_s), doi);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='ana' WHERE CodUnicComanda=201 AND CodUnicElement IN (1,2,3)"_s);
    // The same order is added twice with a name of 130 characters: one row must remain, with the
    // name cut to 100.
    for (int i = 0; i < 2; ++i) F->AdaugaComanda(201, 101, QString(130, 'x'));
    F->AdaugaComanda(203, 103, u"Oferta 103"_s);
    // Order 201 has three of its four windows marked at post 3, hence 3 and 4; order 203 has none
    // of its two.
    EXPECT_EQ(
        Valoare(u"SELECT Numar, CodUnicComanda, LENGTH(NumeFisier), Asamblate, AsamblateTotal FROM {P}CentrComenzi "
                "ORDER BY CodUnicComanda"_s),
        u"%1|201|100|3|4\n%1|203|10|0|2"_s.arg(doi).toStdString());

    // An order that stands on another sheet is refused, and nothing is left half done.
    F->uqListaCentr().Locate(u"Numar"_s, unu);
    EXPECT_EQ(F->uqCentr().RecordCount(), 0);
    EXPECT_THROW(F->AdaugaComanda(201, 101, u""_s), Exception);
    // The dataset must not stay in insert or edit state after the refusal.
    EXPECT_EQ(F->uqCentr().State(), dsBrowse);
    F->uqListaCentr().Locate(u"Numar"_s, doi);
    EXPECT_EQ(F->uqCentr().RecordCount(), 2);

    // What is complete is green, the rest shows how far it is.
    Proba.Executa(u"UPDATE {P}CentrComenzi SET Asamblate=4 WHERE CodUnicComanda=201"_s);
    F->ReincarcaCentralizator();
    TDBGrid& grid = F->dbgCentr();
    const int coloana = grid.FindColumn(u"Asamblate"_s)->Index();
    EXPECT_EQ(grid.Column(coloana).Title(), "Gata");
    EXPECT_EQ(F->dbgfListaCentr().DBGrid().FindColumn(u"T_Asamblate"_s)->Title(), "Gata");
    const QImage desen = grid.viewport()->grab().toImage();
    const auto culoare = [&](int rand) {
        return desen.pixelColor(grid.CellRect(coloana, rand).topLeft() + QPoint(8, 5));
    };
    F->uqCentr().Locate(u"CodUnicComanda"_s, 201);
    const int gata = F->uqCentr().RecNo();
    EXPECT_EQ(culoare(gata), QColor(0, 128, 0));
    // Two rows are shown, numbered 1 and 2, so 3 - gata is the other one.
    EXPECT_EQ(culoare(3 - gata), QColor(Qt::white));
}

TEST_F(Centralizator, SheetsOlderThanTenMinutesAreComputedAgain) {
    const int numar = FoaieNoua();
    F->AdaugaComanda(201, 101, u"Oferta 101"_s);
    const auto dupa = [&](int minute) {
        Proba.Executa(u"UPDATE {P}CentrComenzi_Numar SET UltimulRefresh=NOW() - INTERVAL %1 MINUTE"_s.arg(minute));
        // A wrong total is planted: if 99 survives, nothing was computed, and if 4 comes back, the
        // sheet was.
        Proba.Executa(u"UPDATE {P}CentrComenzi SET AsamblateTotal=99"_s);
        F->RefreshSauRecalculeazaCentralizator();
        return Valoare(u"SELECT AsamblateTotal FROM {P}CentrComenzi"_s);
    };
    EXPECT_EQ(dupa(9), "99");
    // The young sheet is not computed again, but the frame must still show the 99 written behind
    // its back.
    EXPECT_EQ(F->uqCentr().FieldByName(u"AsamblateTotal"_s).AsInteger(), 99);
    EXPECT_EQ(dupa(11), "4");
    EXPECT_EQ(Valoare(u"SELECT UltimulRefresh > NOW() - INTERVAL 1 MINUTE FROM {P}CentrComenzi_Numar"_s), "1");
    EXPECT_EQ(ValoareCampInt(F->uqListaCentr(), u"Numar"_s), numar);
}

TEST_F(Centralizator, UsersChangeTheirColumnsAndAreRemembered) {
    FoaieNoua();
    F->AdaugaComanda(201, 101, u"Oferta 101"_s);
    const auto editabile = [this] {
        QStringList nume;
        for (int i = 0; i < F->dbgCentr().ColumnCount(); ++i)
            if (!F->dbgCentr().Column(i).ReadOnly()) nume << F->dbgCentr().Column(i).FieldName();
        return nume.join(',').toStdString();
    };
    EXPECT_EQ(editabile(), "Nota"); // neither counters nor keys, whatever the list says
    TSqlQuery& uq = F->uqCentr();
    uq.Edit();
    // Sofer is read-only in the grid, yet the program can still write it through the dataset. No
    // mark is kept for it, so Nota's name and date stay empty.
    uq.FieldByName(u"Sofer"_s).SetAsString(u"Ion"_s);
    uq.Post();
    const QString sql = u"SELECT Sofer, Nota, NotaModificat, NotaModificatData IS NULL FROM {P}CentrComenzi"_s;
    EXPECT_EQ(Valoare(sql), "Ion|||1");
    uq.Edit();
    uq.FieldByName(u"Nota"_s).SetAsString(u"urgent"_s);
    F->uqListaCentr().First(); // leaving the sheet stores it
    F->ReincarcaCentralizator();
    // The user's name and a date now stand beside Nota, as its description asked with
    // RetineCineAModificat.
    EXPECT_EQ(Valoare(sql), "Ion|urgent|ana|0");
    dm->LogOffNVTalvik();
    // Logging off does not by itself show in the columns here; they are worked out again by this
    // call.
    F->RefaceReadOnly_Centr();
    EXPECT_EQ(editabile(), "");

    F->dbgCentr().FindColumn(u"Nota"_s)->SetWidth(123);
    F->SaveSettings();
    F.reset();
    Deschide();
    EXPECT_EQ(F->dbgCentr().FindColumn(u"Nota"_s)->Width(), 123);
}

} // namespace
