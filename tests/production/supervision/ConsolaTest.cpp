// The watch console on real servers: who may do what, and what its views show of the small sample plant.
#include "KSComponents/files/ZipMemorie.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FrameCentralizator.h"
#include "production/clientcore/desktop/GrilaFerestre.h"
#include "production/clientcore/desktop/GroupGrid.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "production/supervision/KSDBImage.h"
#include "samples/PlantDatabase.h"
#include "tests/production/ProbaProductie.h"
#include "tests/production/supervision/ProbaFerestre.h"

#include <QCheckBox>
#include <QDateEdit>
#include <QFileDialog>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTreeView>

namespace {

// Drives the watch console's window with clicks and keys on each server and checks both what its
// grids show and what reaches the tables. A test usually changes the sample through Proba, opens
// the window, chooses a tab or period and compares rows as text. Dialogs are answered from the
// queue Raspunsuri, which has to be filled before the step that opens them; with nothing queued, a
// question counts as given up. IaMesajele hands over the collected texts and empties them, so a
// test has to take those it expects before it ends.
class Supravegherea : public testing::TestWithParam<QString>, public TProbaFerestre {
protected:
    // One post on each line. The tests rely on these two through the columns FinalFer3 and
    // FinalFer8 and the choice of posts for unfinished orders.
    void SetUp() override { SetariConsola().WriteString(u"MemoPosturiFinal"_s, u"3\r\n8"_s); }
    // The window goes first, so that a message raised while it closes is still caught by the last
    // check. An answer left in the queue means that an expected dialog did not open.
    void TearDown() override {
        F.reset();
        EXPECT_TRUE(Raspunsuri.empty());
        EXPECT_EQ(IaMesajele(), QString());
    }

    TDBGrid& Oferte() { return Grid(u"dbgfOferte"_s); }
    QString Coduri() { return Randuri(Oferte(), {u"CodUnicOferta"_s}).replace(u'\n', u' '); }
    // Choosing the year by its number leaves last year's offer out, so the sample gives 103, 102
    // and 101, newest first.
    void AnulAcesta() { Alege(u"cboxPerioadaOf"_s, QString::number(Proba.Azi.Year())); }

    // The read of an element at a post, at that time of 10 January.
    void Citit(const QString& tabel, int post, const QString& element, const QString& user, const QString& ora,
               const QString& secundar = u"NO"_s) {
        // The post number fills all three places of %2: post 3 for ana at 06:00 sets Post3='ana',
        // Post3Secundar='NO' and Post3Data to 06:00 that day. The element is a piece of SQL and
        // goes in as it is, while the user names are bound as parameters. NO stands for nobody.
        Proba.Executa(u"UPDATE {P}%1 SET Post%2=:U, Post%2Secundar=:S, Post%2Data='{Y}-01-10 %3' WHERE %4"_s.arg(tabel)
                          .arg(post)
                          .arg(ora, element),
                      {u"U"_s, user, u"S"_s, secundar});
    }
    // Sets the span and clicks no refresh; Numarate does that. The start belongs to the span and
    // the end does not: a read at 06:00 counts, one at 14:00 doesn't.
    void AlegeZiua(const QString& fila) { // 10 January, from 6 to 14 o'clock
        Fila(fila);
        for (const QString& data : {u"dtpDataStart"_s, u"dtpDataEnd"_s})
            Control<QDateEdit>(data).setDate({Proba.Azi.Year(), 1, 10});
        Control<QTimeEdit>(u"dtpOraStart"_s).setTime({6, 0});
        Control<QTimeEdit>(u"dtpOraEnd"_s).setTime({14, 0});
    }
    QString Numarate(const QString& grid) { // "user post=total ..."
        Apasa(u"btnRefresh"_s);
        TDataSet& ds = *Control<TGroupGrid>(grid).DataSet();
        QStringList parti;
        for (ds.First(); !ds.Eof(); ds.Next()) {
            parti << ds.Fields(0).AsString();
            // The position of a field is the number of its post, so field 3 holding 2.5 becomes
            // "3=2.5". Empty fields are skipped, but a zero is written, which tells a post without
            // hours from one without reads.
            for (int post = 1; post < ds.FieldCount(); ++post)
                if (!ds.Fields(post).IsNull()) parti << u"%1=%2"_s.arg(post).arg(ds.Fields(post).AsFloat());
        }
        return parti.join(u' ');
    }

    // Clicks the title, scrolled into view.
    void Titlu(TDBGrid& grid, const QString& coloana, Qt::KeyboardModifiers taste = {}) {
        // Scrolling moves the titles, so the rectangle may be asked for only after this step; a
        // click at the earlier place could hit another column.
        Celula(grid, coloana);
        Click(*grid.viewport(), grid.TitleRect(grid.FindColumn(coloana)->Index()).center(), taste);
    }
    // Looks for the sort arrow by its colour in the last 20 pixels of the title. One pixel of
    // exactly the palette's highlight colour is enough, so anything else painted there in that
    // colour would count as an arrow too.
    static bool CuSageata(TDBGrid& grid, const QString& coloana) {
        const QRect titlu = grid.TitleRect(grid.FindColumn(coloana)->Index());
        const QImage desen = grid.viewport()->grab(titlu.adjusted(titlu.width() - 20, 0, 0, 0)).toImage();
        for (int x = 0; x < desen.width(); ++x)
            for (int y = 0; y < desen.height(); ++y)
                if (desen.pixelColor(x, y) == grid.palette().color(QPalette::Highlight)) return true;
        return false;
    }

    TProbaProductie Proba{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Servere, Supravegherea, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Supravegherea, OpensOnlyAfterAnAcceptedLogin) {
    Proba.Executa(u"UPDATE UsersList SET Dezactivat='X' WHERE UserName='dan'"_s);
    // The answers are used up in this order, one for each attempt. The wrong password and the
    // unknown name have to give the same text, which doesn't reveal which names exist; the
    // disabled account is told apart.
    Raspunsuri = {Login(u"admin"_s, u"gresita"_s), Login(u"nimeni"_s, {}), Login(u"dan"_s, u"dan1"_s)};
    EXPECT_FALSE(Porneste<TFormNVTalvik_Watch>());
    EXPECT_EQ(IaMesajele(),
              u"Utilizator sau parolă incorectă!\nUtilizator sau parolă incorectă!\nCont dezactivat temporar!"_s);
    // After the refusals the window object exists, but it must be neither shown nor have loaded
    // any offers.
    EXPECT_FALSE(F->isVisible());
    EXPECT_FALSE(Oferte().DataSet()->Active());

    ASSERT_TRUE(Consola(u"maria"_s, u"maria1"_s));
    EXPECT_EQ(F->windowTitle(), u"NVTalvik Watch - maria"_s);
}

TEST_P(Supravegherea, TheSQLWindowNeedsEveryRightThatItCouldGetRound) {
    const auto ferestre = [this] { return F->findChildren<QWidget*>(u"FormSQL"_s); };
    // Each right is taken away alone and given back before the next, so each of the three has to
    // block the window by itself. The console is opened again every time, so that the login meets
    // the changed row.
    for (const QString& lipsa : {u"R12"_s, u"R31"_s, u"R43"_s}) {
        Proba.Executa(u"UPDATE UsersList SET %1='' WHERE UserName='admin'"_s.arg(lipsa));
        ASSERT_TRUE(Consola());
        AcordSQL();
        EXPECT_TRUE(ferestre().isEmpty()) << lipsa.toStdString();
        Proba.Executa(u"UPDATE UsersList SET %1='X' WHERE UserName='admin'"_s.arg(lipsa));
    }
    ASSERT_TRUE(Consola());
    // The same chord with another key must not open the window either, even for a user who has
    // every right.
    AcordSQL(Qt::Key_A);
    EXPECT_TRUE(ferestre().isEmpty());
    // Two chords give two windows: the second does not just bring the first to the front.
    AcordSQL(), AcordSQL();
    ASSERT_EQ(ferestre().size(), 2);
    QWidget& sql = *ferestre().last();
    // A condition that no row meets: an empty result has to be reported as a count and not as an
    // error.
    sql.findChild<QPlainTextEdit*>()->setPlainText(u"SELECT UserName FROM UsersList WHERE 1=0"_s);
    Click(*sql.findChild<QWidget*>(u"btnExecuta"_s), {8, 8});
    EXPECT_EQ(sql.findChild<QLabel*>()->text(), u"0 records"_s);
}

TEST_P(Supravegherea, WithoutAConnectionOnlyItsSettingsCanBeCorrected) {
    TSetariConexiune gresite = Proba.Setari;
    gresite.Database = u"lipsa"_s;
    // The wrong name goes into the stored settings before the window opens, as the console
    // connects with what it finds there. It has to open all the same, or nobody could correct the
    // name.
    gresite.Scrie(false);
    ASSERT_TRUE(Porneste<TFormNVTalvik_Watch>());
    EXPECT_TRUE(IaMesajele().contains(u"lipsa"_s));
    EXPECT_FALSE(Control(u"btnRefresh_2"_s).isEnabled());
    Fila(u"tsSetari"_s);
    // Without a connection there is no login that could prove a right, so the chord has to do
    // nothing here.
    AcordSQL();
    EXPECT_FALSE(F->findChild<QWidget*>(u"FormSQL"_s));
    Tasteaza(u"edtBazaDateNilvo"_s, Proba.Setari.Database);
    // Closing stores the corrected name, and the next opening connects with it.
    ASSERT_TRUE(Inchide());
    EXPECT_TRUE(Consola());
}

// The question after the loss is answered with no; every refresh then tries again.
TEST_P(Supravegherea, ARefreshAfterAnOutageReconnectsOrSaysThatItCannot) {
    ASSERT_TRUE(Consola());
    AnulAcesta();
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
    StopTestServer(GetParam());
    // The second attempt shows that a failed refresh doesn't leave the console silent: it tries
    // again and says again that it cannot.
    for (int incercare = 0; incercare < 2; ++incercare) {
        Apasa(u"btnRefresh_2"_s);
        EXPECT_NE(IaMesajele(), QString()) << incercare;
    }
    StartTestServer(GetParam());
    // Deleted once the server is back, so "103 101" can only come from a new read and not from
    // rows kept since before the outage.
    Proba.Executa(u"DELETE FROM Oferte_{Y} WHERE CodUnicOferta=102"_s);
    Apasa(u"btnRefresh_2"_s);
    EXPECT_EQ(Coduri(), u"103 101"_s);
}

TEST_P(Supravegherea, TakesOlderSettingsOverOnceAndKeepsTheUsersOwn) {
    // The older key has its own list of posts, 4, which has to win over what SetUp wrote. Its 99
    // is not among the posts to choose from, and the box then shows 1.
    TRegistru veche(rdUtilizator, u"\\Software\\Corvano\\NVTalvik_Admin 5.0"_s);
    veche.WriteString(u"MemoPosturiFinal"_s, u"4"_s);
    veche.WriteInteger(u"cboxPostFerNescanate"_s, 99);
    ASSERT_TRUE(Consola());
    EXPECT_EQ(Control<QPlainTextEdit>(u"MemoPosturiFinalFer"_s).toPlainText(), u"4"_s);
    EXPECT_EQ(Control<QComboBox>(u"cboxPostFerNescanate"_s).currentText(), u"1"_s);
    AnulAcesta();
    // Offer 101 is chosen first so that its details are loaded before the width of a post's column
    // is changed.
    Celula(Oferte(), u"NumeFisier"_s, u"CodUnicOferta"_s, u"101"_s);
    Oferte().FindColumn(u"NumeFisier"_s)->SetWidth(111);
    Grid(u"dbgPosturiFer"_s).FindColumn(u"Post3"_s)->SetWidth(55);
    Fila(u"tsSetari"_s);
    // The older key still says 4 at the second opening. If it were taken over again, the user's 5
    // would be lost.
    Tasteaza(u"MemoPosturiFinalFer"_s, u"5"_s);
    ASSERT_TRUE(Inchide());

    ASSERT_TRUE(Consola());
    AnulAcesta();
    EXPECT_EQ(Control<QPlainTextEdit>(u"MemoPosturiFinalFer"_s).toPlainText(), u"5"_s);
    EXPECT_EQ(Oferte().FindColumn(u"NumeFisier"_s)->Width(), 111);
    EXPECT_EQ(Grid(u"dbgPosturiFer"_s).FindColumn(u"Post3"_s)->Width(), 55);
}

TEST_P(Supravegherea, TheOptionsAndTheFilterChooseTheOffers) {
    // Leaves 103 with all its windows read at post 3 and none at post 8. Offer 102 has no windows,
    // so it has nothing unfinished at either post: 3 gives 101 alone, 8 gives 103 and 101.
    Citit(u"ferestre_{Y}"_s, 3, u"CodUnicOferta=103"_s, u"ana"_s, u"08:00"_s);
    ASSERT_TRUE(Consola());
    AnulAcesta();
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
    Apasa(u"cbxDoarNefinalizate"_s); // no post is chosen yet
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
    Alege(u"cboxPostFerComNefin"_s, u"3"_s);
    EXPECT_EQ(Coduri(), u"101"_s);
    Alege(u"cboxPostFerComNefin"_s, u"8"_s);
    EXPECT_EQ(Coduri(), u"103 101"_s);
    Apasa(u"cbxDoarDinTalvik"_s); // was checked along
    EXPECT_FALSE(Control<QCheckBox>(u"cbxDoarNefinalizate"_s).isChecked());
    EXPECT_EQ(Coduri(), u"103 102 101"_s);

    // The good value comes first; the negative one and the word have to be refused and leave the 2
    // in force, which the two newest offers show after the refresh.
    for (const QString& maxim : {u"2"_s, u"-1"_s, u"multe"_s}) {
        Raspunsuri.push_back(Scrie(maxim));
        DinMeniu(Oferte(), u"mnuArticoleMax"_s);
    }
    Apasa(u"btnRefresh_2"_s);
    EXPECT_EQ(Coduri(), u"103 102"_s);
    // Offer 101 was beyond the limit of two, so finding it shows that the filter is applied to all
    // offers and the limit to what it leaves.
    Control<TDBGridFilter>(u"dbgfOferte"_s).Focus_edtCondJ(u"NumeFisier"_s);
    Type(u"101"_s), Press(Qt::Key_Return);
    EXPECT_EQ(Coduri(), u"101"_s);
    // Changes 101 into 102 without Return.
    Press(Qt::Key_Backspace), Type(u"2"_s);
    Apasa(u"btnRefresh_2"_s); // filters as the box says now
    EXPECT_EQ(Coduri(), u"102"_s);
}

TEST_P(Supravegherea, NothingTypedIntoTheFilterTakesTheOffersAway) {
    ASSERT_TRUE(Consola());
    AnulAcesta();
    auto& filtru = Control<TDBGridFilter>(u"dbgfOferte"_s);
    // A whole number, a number with decimals and a count. The code typed below is larger than a
    // 32-bit integer can hold (2147483647), so comparing it must end in no rows, not in an error
    // from the server.
    for (const QString& coloana : {u"CodUnicOferta"_s, u"TotalSuprafata"_s, u"FinalFer3"_s}) {
        filtru.Focus_edtCondJ(coloana);
        Type(u"5941234567890"_s), Press(Qt::Key_Return); // a bar code
        EXPECT_EQ(IaMesajele(), QString()) << coloana.toStdString();
        EXPECT_EQ(Coduri(), QString()) << coloana.toStdString();
        Press(Qt::Key_Escape);
        EXPECT_EQ(Coduri(), u"103 102 101"_s) << coloana.toStdString();
    }

    // PostgreSQL refuses a pattern that ends with its escape character.
    if (GetParam() != u"PostgreSQL"_s) return;
    filtru.Focus_edtCondJ(u"Nume"_s);
    const QWidget& caseta = *QApplication::focusWidget();
    // Several columns have such buttons; the one that belongs to the focused box is found by its
    // equal left edge.
    for (QPushButton* fel : filtru.findChildren<QPushButton*>())
        if (fel->isVisible() && fel->x() == caseta.x()) fel->click(); // "ends with"
    Type(u"\\"_s), Press(Qt::Key_Return);
    EXPECT_NE(IaMesajele(), QString());
    // The refused pattern must not be sent again with each refresh, or the list would stay empty
    // for as long as it stood in the box.
    for (int data = 0; data < 2; ++data) {
        Apasa(u"btnRefresh_2"_s);
        EXPECT_EQ(Coduri(), u"103 102 101"_s);
    }
    // Another column can still be filtered after the refusal.
    filtru.Focus_edtCondJ(u"CodUnicOferta"_s);
    Type(u"102"_s), Press(Qt::Key_Return);
    EXPECT_EQ(Coduri(), u"102"_s);
}

//  offer  client  area  delivery
//   103   Zoe     9.25  none
//   102   Vest    10.5  2 October
//   101   ana     none  30 September
TEST_P(Supravegherea, TitlesSortTheOffersByTheirValuesAndARefreshKeepsOrderAndRow) {
    // The values are chosen so that each title gives another order. Compared as text, 10.5 would
    // come before 9.25; compared as numbers, 103 comes before 102. A missing area or date sorts
    // first.
    for (const auto& [oferta, valori] : {std::pair(101, u"Nume='ana', TotalSuprafata=NULL, DataLivrare='{Y}-09-30'"_s),
                                         {102, u"Nume='Vest', TotalSuprafata=10.5, DataLivrare='{Y}-10-02'"_s},
                                         {103, u"Nume='Zoe', TotalSuprafata=9.25, DataLivrare=NULL"_s}})
        Proba.Executa(u"UPDATE Oferte_{Y} SET %1 WHERE CodUnicOferta=%2"_s.arg(valori).arg(oferta));
    ASSERT_TRUE(Consola());
    AnulAcesta();
    TDBGrid& oferte = Oferte();
    const auto aleasa = [&] { return oferte.DataSet()->FieldByName(u"CodUnicOferta"_s).AsInteger(); };
    // Offer 102 stays chosen through all the sorting below, although its row moves.
    Celula(oferte, u"Nume"_s, u"CodUnicOferta"_s, u"102"_s);
    for (const auto& [coloana, ordine] : {std::pair(u"Nume"_s, u"102 103 101"_s), // small letters behind capitals
                                          {u"TotalSuprafata"_s, u"101 103 102"_s},
                                          {u"DataLivrare"_s, u"103 101 102"_s}}) {
        Titlu(oferte, coloana);
        EXPECT_EQ(Coduri(), ordine) << coloana.toStdString();
        EXPECT_TRUE(CuSageata(oferte, coloana)) << coloana.toStdString();
        EXPECT_EQ(aleasa(), 102);
    }
    // A plain click replaces the earlier sort, so its arrow has to go.
    EXPECT_FALSE(CuSageata(oferte, u"TotalSuprafata"_s));

    // Offer 103 had no delivery date and stood first; with 1 December it belongs last. The refresh
    // has to sort the new values and not put the rows back where they were.
    Proba.Executa(u"UPDATE Oferte_{Y} SET DataLivrare='{Y}-12-01' WHERE CodUnicOferta=103"_s);
    Apasa(u"btnRefresh_2"_s);
    EXPECT_EQ(Coduri(), u"101 102 103"_s);
    EXPECT_TRUE(CuSageata(oferte, u"DataLivrare"_s));
    EXPECT_EQ(aleasa(), 102);
    Titlu(oferte, u"DataLivrare"_s); // the second click gives the list its own order back
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
    EXPECT_FALSE(CuSageata(oferte, u"DataLivrare"_s));

    // Now 103 and 102 have the same name, so their order comes from the list itself, newest first,
    // until a second title decides between them.
    Proba.Executa(u"UPDATE Oferte_{Y} SET Nume='Vest' WHERE CodUnicOferta=103"_s);
    Apasa(u"btnRefresh_2"_s);
    Titlu(oferte, u"Nume"_s);
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
    // With Control the delivery is added behind the name: within Vest, 2 October (102) comes
    // before 1 December (103), and ana's 101 stays last.
    Titlu(oferte, u"DataLivrare"_s, Qt::ControlModifier); // a client's offers by their delivery
    EXPECT_EQ(Coduri(), u"102 103 101"_s);
    const int livrare = oferte.FindColumn(u"DataLivrare"_s)->Index();
    // Both halves of the double click have to count. If the second were lost, the order would be
    // 101 102 103 by delivery.
    DoubleClick(*oferte.viewport(), oferte.TitleRect(livrare).center()); // by delivery alone, then by nothing
    EXPECT_EQ(Coduri(), u"103 102 101"_s);
}

TEST_P(Supravegherea, AnOrdersElementsFollowTheChosenWindowAndShowTheirDocuments) {
    // The list of rings has to be switched on in the settings before the console opens.
    SetariConsola().WriteBool(u"cbxRameVizibil"_s, true);
    ASSERT_TRUE(Consola());
    AnulAcesta();
    auto& imagini = Control<TGrilaFerestre>(u"dgDesenFer"_s);
    Celula(Oferte(), u"NumeFisier"_s, u"CodUnicOferta"_s, u"102"_s);
    // Offer 102 has no windows, so the drawings of an offer seen before must not stay. One row
    // further down, 101 brings its four.
    EXPECT_EQ(imagini.Count(), 0);
    Press(Qt::Key_Down);
    ASSERT_EQ(imagini.Count(), 4);
    Click(*imagini.viewport(), imagini.CellRect(2).center());
    Fila(u"tsRame"_s);
    // Only the rings of the clicked window are listed, the first of them without a place. With the
    // filter per window switched off below, all seven of the order appear.
    EXPECT_EQ(Randuri(Grid(u"dbgRame"_s), {u"Locatie"_s}), u"\nC1\nC2"_s);
    EXPECT_FALSE(Grid(u"dbgRame"_s).FindColumn(u"NrRama"_s)->Visible());
    Apasa(u"cbxFiltruPerFer"_s);
    EXPECT_EQ(Grid(u"dbgRame"_s).DataSet()->RecordCount(), 7);

    Fila(u"tsListaSimpla"_s);
    EXPECT_EQ(Control<TKSDBImage>(u"dbImgFereastra"_s).ImageType(), tiPNG);
    QList<bool> afisate;
    // Runs inside the open dialog: it opens two documents in turn and notes whether a picture of
    // some size appears. The second has nothing to show, which the page has to bear.
    Raspunsuri.push_back([&](QWidget& documente) {
        for (const QString& nume : {u"btnDoc2"_s, u"btnDoc3"_s}) {
            Click(*documente.findChild<QWidget*>(nume), {8, 8});
            const auto* pagina = static_cast<TFormPreviewImg*>(documente.findChild<QWidget*>(u"FormPreviewImg"_s));
            afisate << !pagina->MarimeAfisata().isEmpty();
        }
        documente.close();
    });
    Apasa(u"btnDocumenteFer"_s);
    EXPECT_EQ(afisate, (QList{true, false}));

    // The tables of old weeks are removed one day.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NumeFisFerestre2='ferestre2_2001_07'"_s);
    Apasa(u"btnRefresh_2"_s);
    // The windows now name a table that does not exist. The dialog must still open, just without
    // the button for that document.
    Raspunsuri.push_back([](QWidget& documente) {
        EXPECT_FALSE(documente.findChild<QWidget*>(u"btnDoc1"_s));
        documente.close();
    });
    Apasa(u"btnDocumenteFer"_s);
}

TEST_P(Supravegherea, TheSettingsChooseTheDetailListsAndAnAccessoryHasItsDocuments) {
    // One glass unit and one accessory are marked as delivered with the window, so that each of
    // the two excluding options below takes away exactly one row.
    Proba.Executa(u"UPDATE {P}termopane_{Y} SET LivrarePeFer='X' WHERE NrTermopan=1"_s);
    Proba.Executa(u"UPDATE {P}accesorii_{Y} SET LivrarePeFer='X' WHERE CodUnicElement=7"_s);
    ASSERT_TRUE(Consola());
    AnulAcesta();
    Apasa(u"cbxFiltruPerFer"_s);
    // Each call toggles one more setting and the earlier ones stay, so the counts build on each
    // other: glass shown 0/2, accessories too 4/2, then one glass unit less 4/1 and one accessory
    // less 3/1. The offer is chosen again after the change so that its lists are loaded anew. A
    // list that is switched off has a closed data set and counts as 0.
    const auto dupaBifa = [this](const QString& bifa) { // "accessories/glass units" of offer 101
        Fila(u"tsSetari"_s), Apasa(bifa), Fila(u"tsOferte"_s);
        Celula(Oferte(), u"NumeFisier"_s, u"CodUnicOferta"_s, u"101"_s);
        QStringList randuri;
        for (const TDataSet* ds : {Grid(u"dbgAccesorii"_s).DataSet(), Grid(u"dbgTermopane"_s).DataSet()})
            randuri << QString::number(ds->Active() ? ds->RecordCount() : 0);
        return randuri.join(u'/');
    };
    EXPECT_EQ(dupaBifa(u"cbxTermVizibil"_s), u"0/2"_s);
    EXPECT_EQ(dupaBifa(u"cbxAccVizibil"_s), u"4/2"_s);
    EXPECT_EQ(dupaBifa(u"cbxExTermLivratePeFer"_s), u"4/1"_s);
    EXPECT_EQ(dupaBifa(u"cbxExAccLivratePeFer"_s), u"3/1"_s);

    Celula(Grid(u"dbgAccesorii"_s), u"Denumire"_s, u"CodUnicElement"_s, u"5"_s);
    Raspunsuri.push_back([](QWidget& documente) {
        Click(*documente.findChild<QWidget*>(u"btnDoc1"_s), {8, 8});
        const auto* pagina = static_cast<TFormPreviewImg*>(documente.findChild<QWidget*>(u"FormPreviewImg"_s));
        EXPECT_FALSE(pagina->MarimeAfisata().isEmpty());
        documente.close();
    });
    Apasa(u"btnDocumenteAcc"_s);
}

TEST_P(Supravegherea, MarkingAnOrderNeedsTheRightAndLeavesOtherReadsAlone) {
    // One of the four windows already belongs to ion; marking the whole order must leave his read
    // as it is.
    Citit(u"ferestre_{Y}"_s, 8, u"CodUnicOferta=101 AND CodUnicElement=2"_s, u"ion"_s, u"08:00"_s);
    const auto citite = [&] {
        return Proba.Randuri(u"SELECT Post8, Post3 FROM {P}ferestre_{Y} WHERE Post8Data IS NOT NULL "
                             "ORDER BY IDUnicOferta, CodUnicElement"_s);
    };
    // The column matters as well as the row, because it tells which post is meant. The result says
    // whether the menu offered the entry.
    const auto marcheaza = [&](const QString& coloana) {
        AnulAcesta();
        Celula(Oferte(), coloana, u"CodUnicOferta"_s, u"101"_s);
        return DinMeniu(Oferte(), u"mnuMarcheazaComanda"_s);
    };
    const QString intrebare = u"Marcați ca citită toată comanda Oferta 101 la postul Livrare (FinalFer8)?"_s;
    ASSERT_TRUE(Consola(u"maria"_s, u"maria1"_s));
    EXPECT_FALSE(marcheaza(u"FinalFer8"_s));
    // Enables and triggers the entry by force: the right has to be checked by the action itself
    // and not just by the greyed entry.
    QAction* articol = F->findChild<QAction*>(u"mnuMarcheazaComanda"_s);
    articol->setEnabled(true), articol->trigger();
    EXPECT_EQ(citite(), u"ion|NO"_s);

    // Leaves a second user and a station on windows that nobody has read. Marking has to clear
    // both, or the new read would be credited to ion and Statia 1 as well.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post8Secundar='ion', Post8Statie='Statia 1' WHERE Post8='NO'"_s);
    ASSERT_TRUE(Consola());
    // NumeFisier is no post's column, so there is nothing to mark.
    EXPECT_FALSE(marcheaza(u"NumeFisier"_s));
    // No answer is queued, so the question closes without consent and nothing may be written,
    // though the entry itself was offered.
    EXPECT_TRUE(marcheaza(u"FinalFer8"_s)); // the question is given up
    EXPECT_EQ(IaMesajele(), intrebare);
    EXPECT_EQ(citite(), u"ion|NO"_s);
    Raspunsuri.push_back(Accepta);
    EXPECT_TRUE(marcheaza(u"FinalFer8"_s));
    EXPECT_EQ(IaMesajele(), intrebare);
    // The log counts what was really marked: four windows less the one of ion, so 3.
    EXPECT_EQ(Proba.Randuri(u"SELECT UserName, CodUnicOferta, Obiect, Post, Text FROM {P}log_{Y} WHERE "
                            "Actiune='MarcheazaComanda'"_s),
              u"admin|101|Oferta 101|8|Livrare (FinalFer8): 3"_s);
    EXPECT_EQ(citite(), u"admin|NO\nion|NO\nadmin|NO\nadmin|NO"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT DISTINCT Post8Secundar, Post8Statie FROM {P}ferestre_{Y} WHERE Post8='admin'"_s),
              u"NO|"_s);
    // The count of remaining windows has to be right at once, without a click on refresh.
    EXPECT_EQ(Oferte().DataSet()->FieldByName(u"FinalFer8"_s).AsInteger(), 0);
}

TEST_P(Supravegherea, TheExportedOffersSayWhatTheyCount) {
    // Of the four windows of 101 three remain at post 8, which is the 3 looked for in the exported
    // cells.
    Citit(u"ferestre_{Y}"_s, 8, u"CodUnicOferta=101 AND CodUnicElement=2"_s, u"ion"_s, u"08:00"_s);
    Proba.Executa(u"DELETE FROM {P}ferestre_{Y} WHERE CodUnicOferta=103"_s);
    ASSERT_TRUE(Consola());
    AnulAcesta();
    const QTemporaryDir folder;
    // Replaces the queue by the file name and then what may follow it, such as the question about
    // an existing file. The dot in "oferte 1.2" must not be taken for an ending. The bytes of the
    // file come back, or an empty array if it can't be opened.
    const auto exporta = [&](const std::deque<TRaspuns>& peste = {}) {
        Raspunsuri = {Scrie(folder.filePath(u"oferte 1.2"_s))}; // the ending is added
        Raspunsuri.insert(Raspunsuri.end(), peste.begin(), peste.end());
        DinMeniu(Oferte(), u"mnuExcel"_s);
        QFile fisier(folder.filePath(u"oferte 1.2.xlsx"_s));
        return fisier.open(QIODevice::ReadOnly) ? fisier.readAll() : QByteArray();
    };
    const QByteArray prima = exporta();
    // An xlsx file is a zip archive, so the texts are looked for in all its parts put together.
    const TZipMemorie carte(prima);
    QByteArray texte;
    for (int i = 0; i < carte.Count(); ++i) texte += carte.Citeste(i);
    EXPECT_TRUE(texte.contains("(FinalFer8): rămase"));
    EXPECT_TRUE(texte.contains("<v>3</v>"));
    EXPECT_FALSE(texte.contains("1000000"));
    // The longer title is meant for the file; the grid has to keep its own.
    EXPECT_EQ(Oferte().FindColumn(u"FinalFer8"_s)->Title(), u"Livrare (FinalFer8)"_s);

    // Makes the next export different from the first, so that equal bytes prove that the file was
    // not touched.
    Proba.Executa(u"DELETE FROM Oferte_{Y} WHERE CodUnicOferta=102"_s);
    Apasa(u"btnRefresh_2"_s);
    const auto renunta = [](QWidget& dialog) { dialog.close(); };
    // The first closing refuses to overwrite, the second gives up the new name that is then asked
    // for.
    EXPECT_EQ(exporta({renunta, renunta}), prima); // not over that file, and under no other name
    EXPECT_TRUE(IaMesajele().contains(u"oferte 1.2.xlsx"_s));
    EXPECT_NE(exporta({Accepta}), prima);
    // Takes the question about overwriting, which would otherwise fail the check in TearDown.
    IaMesajele();
}

TEST_P(Supravegherea, ReadsAreAddedUpPerUserAndPost) {
    const QString ferestre = u"ferestre_{Y}"_s, din101 = u"CodUnicOferta=101 AND CodUnicElement="_s;
    Proba.Executa(u"UPDATE {P}Posturi SET MinuteManopera=30 WHERE Cod=3"_s);
    Proba.Executa(u"UPDATE {P}Posturi SET TipCitiri=0 WHERE Cod=2"_s);
    // A post beyond those that the console has columns for must not disturb the others.
    Proba.Executa(u"INSERT INTO {P}Posturi (Cod, Nume) VALUES (11, 'Peste maxim')"_s);
    Citit(ferestre, 3, din101 + u'1', u"ana"_s, u"06:00"_s);
    // A read shared by two users counts half for each. At post 3 ana has 1 for the first window,
    // 0.5 for this one and 1 for last year's, so 2.5; ion's 0.5 appears once second users are
    // shown too.
    Citit(ferestre, 3, din101 + u'2', u"ana"_s, u"09:00"_s, u"ion"_s);
    Citit(ferestre, 3, din101 + u'3', u"vechi"_s, u"14:00"_s); // the end does not count
    Citit(ferestre, 2, u"CodUnicOferta=103"_s, u"ion"_s, u"09:00"_s);
    Citit(ferestre, 1, din101 + u'4', u"ion"_s, u"09:00"_s); // a post of profiles
    // A window of last year's table, read this January: the date of the read decides, not the
    // table's year.
    Citit(u"ferestre_{Y-1}"_s, 3, u"1=1"_s, u"ana"_s, u"09:00"_s);
    Citit(u"profileunice_{Y}"_s, 1, u"CodUnicOferta=101 AND IDUnicProfil=1"_s, u"ion"_s, u"09:00"_s);
    ASSERT_TRUE(Consola());

    const QString grid = u"cxgFerestreCitite"_s;
    Fila(u"tsFerestreCitite"_s);
    // Tests the span that the tab proposes by itself, which has to reach to the very end of today,
    // beyond 23:59:00.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Post3='ana', Post3Data=:D WHERE CodUnicOferta=101 AND CodUnicElement=4"_s,
        {u"D"_s, Proba.Azi.Date() + 0.9996}); // 23:59:25 today
    EXPECT_EQ(Numarate(grid), u"ana 3=1"_s);
    // Takes this read back, so that the sums below hold just the reads prepared above.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Post3='NO', Post3Data=NULL WHERE CodUnicOferta=101 AND CodUnicElement=4"_s);
    AlegeZiua(u"tsFerestreCitite"_s);
    EXPECT_EQ(Numarate(grid), u"ana 3=2.5 ion 2=2"_s);
    Apasa(u"cbxSiSecundar"_s);
    EXPECT_EQ(Numarate(grid), u"ana 3=2.5 ion 2=2 3=0.5"_s);
    // Hours: 2.5 reads of 30 minutes are 1.25, ion's half is 0.25. Post 2 has no minutes, so its
    // two reads appear as 0 instead of vanishing.
    Apasa(u"rbtnContorizare0"_s);
    EXPECT_EQ(Numarate(grid), u"ana 3=1.25 ion 2=0 3=0.25"_s);
    Apasa(u"rbtnContorizare2"_s); // no labour codes: reads
    // Small letters and a part of the name are enough. It leaves the two windows of 103; the reads
    // of 101 and of last year fall out.
    Tasteaza(u"edtTaraLivrare"_s, u"aus"_s);
    EXPECT_EQ(Numarate(grid), u"ion 2=2"_s);

    // Three profiles, of which two have labour: 60 minutes for two pieces and 90 for one, at 0.2 a minute.
    AlegeZiua(u"tsProfileCitite"_s);
    EXPECT_EQ(Numarate(u"cxgProfileCitite"_s), u"ion 1=3"_s);
    // The minutes are divided by the pieces: 60/2 + 90/1 = 120, at 0.2 that makes 24, and as hours
    // below it is 2. The profile without labour adds nothing.
    Apasa(u"rbtnContorizare2"_s);
    EXPECT_EQ(Numarate(u"cxgProfileCitite"_s), u"ion 1=24"_s);
    Apasa(u"rbtnContorizare0"_s);
    EXPECT_EQ(Numarate(u"cxgProfileCitite"_s), u"ion 1=2"_s);

    // One file for each counted post; the second is offered in the folder of the first.
    const QTemporaryDir folder;
    QString alDoilea;
    // The first dialog gets a name; the second is asked for the one it proposes and is then
    // closed, so just one file is written.
    Raspunsuri = {Scrie(folder.filePath(u"unu"_s)), [&](QWidget& dialog) {
                      alDoilea = static_cast<QFileDialog&>(dialog).selectedFiles().value(0);
                      dialog.close();
                  }};
    DinMeniu(Control(u"cxgProfileCitite"_s), u"mnuExcelDetaliat"_s);
    EXPECT_TRUE(alDoilea.startsWith(folder.path()) && alDoilea.contains(u"-Profile-2-Sudura"_s))
        << alDoilea.toStdString();
    QFile fisier(folder.filePath(u"unu.xlsx"_s));
    ASSERT_TRUE(fisier.open(QIODevice::ReadOnly));
    const TZipMemorie foaie(fisier.readAll());
    QByteArray texte;
    for (int i = 0; i < foaie.Count(); ++i) texte += foaie.Citeste(i);
    EXPECT_TRUE(texte.contains("1-Debitare") && texte.contains("M01"));

    // A night shift over New Year.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Post3Data='{Y}-01-01 01:00' WHERE CodUnicOferta=101 AND CodUnicElement=1"_s);
    // One read before midnight and one after it, in the tables of two years.
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Post3Data='{Y-1}-12-31 23:00'"_s);
    Fila(u"tsFerestreCitite"_s);
    // The country typed above still filters this tab and would hide both reads.
    Tasteaza(u"edtTaraLivrare"_s, u""_s);
    Apasa(u"rbtnContorizare1"_s);
    // The span runs from 31 December 22:00 to 1 January 06:00. Both reads lie in it and have no
    // second user, so they add up to 2; the reads of 10 January stay out.
    Control<QDateEdit>(u"dtpDataStart"_s).setDate({Proba.Azi.Year() - 1, 12, 31});
    Control<QDateEdit>(u"dtpDataEnd"_s).setDate({Proba.Azi.Year(), 1, 1});
    Control<QTimeEdit>(u"dtpOraStart"_s).setTime({22, 0});
    Control<QTimeEdit>(u"dtpOraEnd"_s).setTime({6, 0});
    EXPECT_EQ(Numarate(grid), u"ana 3=2"_s);
}

//  hours of    Asamblare  Livrare
//  Ion             5
//  ana            10
//  dan             5         10
//  vasile                     5
TEST_P(Supravegherea, ReadsAreSortedAndGroupedByTheirTitles) {
    const QString ferestre = u"ferestre_{Y}"_s, din101 = u"CodUnicOferta=101 AND CodUnicElement="_s;
    // Five hours for each read, so the two reads of ana make 10.
    Proba.Executa(u"UPDATE {P}Posturi SET MinuteManopera=300 WHERE Cod IN (3, 8)"_s);
    for (const auto& [post, element, user] : {std::tuple(3, 1, u"ana"_s),
                                              {3, 2, u"ana"_s},
                                              {3, 3, u"Ion"_s},
                                              {3, 4, u"dan"_s},
                                              {8, 1, u"vasile"_s},
                                              {8, 2, u"dan"_s},
                                              {8, 3, u"dan"_s}})
        Citit(ferestre, post, din101 + QString::number(element), user, u"09:00"_s);
    ASSERT_TRUE(Consola());
    AlegeZiua(u"tsFerestreCitite"_s);
    Apasa(u"rbtnContorizare0"_s), Apasa(u"btnRefresh"_s);
    auto& grid = Control<TGroupGrid>(u"cxgFerestreCitite"_s);
    auto& arbore = *grid.findChild<QTreeView*>();
    QHeaderView& titluri = *arbore.header();
    // Without the empty cells a line such as "Ion 5" does not tell its column; the table above
    // does.
    const auto linii = [&] { // without the titles and the empty cells
        QStringList toate;
        for (const QString& linie : grid.Lines().mid(1))
            toate << linie.split(u'|', Qt::SkipEmptyParts).join(u' ').simplified();
        return toate.join(u" / "_s);
    };
    const auto titlu = [&](int coloana) {
        return QPoint(titluri.sectionViewportPosition(coloana) + titluri.sectionSize(coloana) / 2, 5);
    };
    // An open menu does not return until it is closed, so the choice is queued before the event
    // that opens it and runs while the menu is up. The menu has to be closed at the end, or
    // sendEvent would wait on.
    const auto dinMeniu = [&](int coloana, const QString& articol, const QString& subarticol = {}) {
        QTimer::singleShot(0, &grid, [&] {
            auto* meniu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            for (QAction* a : meniu->actions())
                if (a->text() == articol && subarticol.isEmpty())
                    a->trigger();
                else if (a->text() == articol)
                    for (QAction* b : a->menu()->actions())
                        if (b->text() == subarticol) b->trigger();
            meniu->close();
        });
        QContextMenuEvent cere(QContextMenuEvent::Mouse, titlu(coloana), titluri.mapToGlobal(titlu(coloana)));
        QApplication::sendEvent(titluri.viewport(), &cere);
    };
    const auto ales = [&] { return arbore.currentIndex().siblingAtColumn(0).data().toString(); };
    EXPECT_EQ(linii(), u"Ion 5 / ana 10 / dan 5 10 / vasile 5 / 20 15"_s);
    // Chooses dan, whose row has to stay the current one through sorting and grouping.
    Click(*arbore.viewport(), arbore.visualRect(arbore.model()->index(2, 0)).center());

    const int asamblare = 3, livrare = 8;
    Click(*titluri.viewport(), titlu(0)); // letter case does not count
    EXPECT_EQ(linii(), u"ana 10 / dan 5 10 / Ion 5 / vasile 5 / 20 15"_s);
    // An empty cell sorts before a number. Ion and dan are equal with 5 and stand in the order of
    // the unsorted list, not in that of the sort by name before.
    Click(*titluri.viewport(), titlu(asamblare));
    EXPECT_EQ(linii(), u"vasile 5 / Ion 5 / dan 5 10 / ana 10 / 20 15"_s);
    EXPECT_EQ(titluri.model()->headerData(asamblare, Qt::Horizontal).toString(), u"Asamblare ▲"_s);
    // Turning the direction round does not turn the equal rows: Ion still comes before dan. The
    // line of totals stays at the end.
    Click(*titluri.viewport(), titlu(asamblare));
    EXPECT_EQ(linii(), u"ana 10 / Ion 5 / dan 5 10 / vasile 5 / 20 15"_s);
    EXPECT_EQ(titluri.model()->headerData(asamblare, Qt::Horizontal).toString(), u"Asamblare ▼"_s);
    // Both clicks count, so the result is already the falling order: 10, 5, then the two empty
    // ones.
    DoubleClick(*titluri.viewport(), titlu(livrare)); // up and at once down
    EXPECT_EQ(linii(), u"dan 5 10 / vasile 5 / Ion 5 / ana 10 / 20 15"_s);
    // There is no title at this place, so neither the order nor the chosen row may change.
    DoubleClick(*titluri.viewport(), {titluri.length() + 20, 5}); // beside the last title
    EXPECT_EQ(ales(), u"dan"_s);

    // Each group's line has its value and the number of its rows. The grouped column is no longer
    // shown, so of the totals just 15 is left; inside a group the falling order by Livrare still
    // holds, dan before Ion.
    dinMeniu(asamblare, u"Grupează după această coloană"_s);
    EXPECT_EQ(linii(), u"Asamblare: (1) / vasile 5 / Asamblare: 5 (2) / dan 10 / Ion / Asamblare: 10 (1) / ana / 15"_s);
    EXPECT_EQ(ales(), u"dan"_s);
    // Adds a line with the sum under each group, which the next refresh has to fill with new
    // values.
    dinMeniu(livrare, u"Total"_s, u"Sumă"_s);
    // One more read gives ana 5 hours at Livrare, so her group's sum is 5 and the total rises from
    // 15 to 20. Groups, sums and order have to survive the refresh.
    Citit(ferestre, 8, din101 + u'4', u"ana"_s, u"09:00"_s);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(linii(), u"Asamblare: (1) / vasile 5 / 5 / Asamblare: 5 (2) / dan 10 / Ion / 10 / Asamblare: 10 (1) / "
                       "ana 5 / 5 / 20"_s);
    // The grouped column returns and the order by Livrare is still in force; ana and vasile are
    // equal with 5 and keep the list's order.
    dinMeniu(livrare, u"Fără grupare"_s);
    EXPECT_EQ(linii(), u"dan 5 10 / ana 10 5 / vasile 5 / Ion 5 / 20 20"_s);
}

TEST_P(Supravegherea, EachTabOfReadsCountsItsOwnElementsThroughThePostsFilter) {
    Proba.Executa(u"UPDATE {P}Posturi SET TipCitiri=0 WHERE Cod=4"_s);
    // The condition is put to the accessories: of the four that are read at post 7 three are
    // called Cheie.
    Proba.Executa(u"UPDATE {P}Posturi SET FiltruCitiri=:F WHERE Cod=7"_s, {u"F"_s, u"Denumire='Cheie'"_s});
    Citit(u"rame_{Y}"_s, 4, u"CodUnicOferta=101"_s, u"ana"_s, u"09:00"_s);
    Citit(u"termopane_{Y}"_s, 4, u"NrTermopan=1"_s, u"ion"_s, u"09:00"_s);
    Citit(u"termopane_{Y}"_s, 6, u"1=1"_s, u"ion"_s, u"09:00"_s);
    Citit(u"accesorii_{Y}"_s, 7, u"1=1"_s, u"ana"_s, u"09:00"_s); // three keys and a box
    ASSERT_TRUE(Consola());
    // Rings and glass are both read at post 4, by different users. Each tab has to count its own
    // table: 7 rings of ana in one, 1 glass unit of ion in the other.
    for (const auto& [fel, totaluri] : {std::pair(u"RameCitite"_s, u"ana 4=7"_s),
                                        {u"TermopaneCitite"_s, u"ion 4=1 6=2"_s},
                                        {u"AccesoriiCitite"_s, u"ana 7=3"_s}}) {
        AlegeZiua(u"ts"_s + fel);
        EXPECT_EQ(Numarate(u"cxg"_s + fel), totaluri);
    }
    // A wrong filter is told, with its post, and costs only this one.
    Proba.Executa(u"UPDATE {P}Posturi SET FiltruCitiri='Lipsa=1' WHERE Cod=4"_s);
    AlegeZiua(u"tsTermopaneCitite"_s);
    EXPECT_EQ(Numarate(u"cxgTermopaneCitite"_s), u"ion 6=2"_s);
    // Servers write the name of an unknown column in different cases, so it is looked for without
    // regard to case.
    const QString mesaj = IaMesajele();
    EXPECT_TRUE(mesaj.startsWith(u"Citirile postului 4-"_s) && mesaj.contains(u"lipsa"_s, Qt::CaseInsensitive))
        << mesaj.toStdString();
    // Another tab's reads are not exported: no dialog takes this answer.
    Fila(u"tsRameCitite"_s);
    // The loaded reads belong to the glass tab, so the export on the rings tab must open nothing.
    // The answer then stays in the queue and is taken out below, or TearDown would object.
    Raspunsuri.push_back([](QWidget& dialog) { dialog.close(); });
    DinMeniu(Control(u"cxgRameCitite"_s), u"mnuExcelDetaliat"_s);
    EXPECT_EQ(std::exchange(Raspunsuri, {}).size(), 1u);
}

TEST_P(Supravegherea, AClickChoosesThePartOfADateThatIsTypedNext) {
    ASSERT_TRUE(Consola());
    AlegeZiua(u"tsFerestreCitite"_s);
    const auto scrieIn = [this](const QString& caseta, int loc,
                                const QString& cifre) { // the cursor's place in the text
        auto& text = *Control(caseta).findChild<QLineEdit*>();
        // Moves to the right pixel by pixel until the text field itself reports the wanted cursor
        // place, so the click fits any font.
        int x = 0;
        while (text.cursorPositionAt({x, text.height() / 2}) < loc) ++x;
        Click(text, {x, text.height() / 2});
        Type(cifre);
        Press(Qt::Key_Tab);
    };
    auto& zi = Control<QDateEdit>(u"dtpDataStart"_s);
    // The place of the day is looked up in the display format, since its order differs with the
    // language; one more puts the cursor between its two digits.
    scrieIn(u"dtpDataStart"_s, int(zi.displayFormat().indexOf(u"dd"_s)) + 1, u"28"_s);
    EXPECT_EQ(zi.date().day(), 28);
    // In a text such as 06:00 place 4 lies in the minutes and place 1 in the hours. Typing the
    // minutes first shows that the click chooses the part and not the usual start at the left.
    scrieIn(u"dtpOraStart"_s, 4, u"45"_s);
    scrieIn(u"dtpOraStart"_s, 1, u"13"_s);
    EXPECT_EQ(Control<QTimeEdit>(u"dtpOraStart"_s).time(), QTime(13, 45));
}

TEST_P(Supravegherea, RacksAreTypedOneBelowTheOtherInTheirOwnOrder) {
    // Both windows of 103 are in rack 5, so a window that gets a 5 could jump to them if the list
    // were sorted again at once.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET RastelLivrare='5' WHERE CodUnicOferta=103"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsRasteleLivrare"_s);
    TDBGrid& rastele = Grid(u"dbgfRasteleLivrare"_s);
    Titlu(rastele, u"RastelLivrare"_s);
    // The empty racks sort first, so typing begins there. Each Down stores a row and has to reach
    // the one that stood below it: one more 5 makes three, and the 6 goes to the next window.
    Press(Qt::Key_Home, Qt::ControlModifier);
    Celula(rastele, u"RastelLivrare"_s);
    Type(u"5"_s), Press(Qt::Key_Down), Type(u"6"_s), Press(Qt::Key_Down);
    EXPECT_EQ(Proba.Randuri(u"SELECT RastelLivrare, COUNT(*) FROM {P}ferestre_{Y} WHERE RastelLivrare>0 "
                            "GROUP BY RastelLivrare ORDER BY 1"_s),
              u"5|3\n6|1"_s);

    // The warning counts all rows, whatever the filter shows of them.
    auto& lista = Control<TDBGridFilter>(u"dbgfRasteleLivrare"_s);
    // Six windows are more than 4, so the warning has to show even though the filter leaves a
    // single row.
    lista.SetNrArticoleMax(4);
    lista.Focus_edtCondJ(u"RastelLivrare"_s);
    Type(u"6"_s), Press(Qt::Key_Return);
    EXPECT_EQ(rastele.DataSet()->RecordCount(), 1);
    Apasa(u"btnRefresh"_s);
    EXPECT_TRUE(lista.findChild<QWidget*>(u"max"_s)->isVisible());
}

TEST_P(Supravegherea, ARefreshFiltersTheSummariesAndStaysInTheSheet) {
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, DataExecutie, ID, Obs) VALUES "
                  "(1, '2031-05-06', 'a', 'luni'), (2, '2031-05-07', 'b', 'joi')"_s);
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, Ordine, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(2, 1, 21, 0, ''), (2, 2, 20, 0, '')"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    TDBGrid &lista = Grid(u"dbgfListaCentr"_s), &foaie = Grid(u"dbgCentr"_s);
    Celula(lista, u"Numar"_s, u"Numar"_s, u"2"_s);
    // Stands on the second row of the second summary; a refresh that went back to the top would
    // end on 21.
    Celula(foaie, u"CodUnicComanda"_s, u"CodUnicComanda"_s, u"20"_s);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(foaie.DataSet()->FieldByName(u"CodUnicComanda"_s).AsInteger(), 20);
    Control<TDBGridFilter>(u"dbgfListaCentr"_s).Focus_edtCondJ(u"Obs"_s);
    // No Return follows: the refresh itself has to take over what stands in the box.
    Type(u"luni"_s);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(Randuri(lista, {u"Numar"_s}), u"1"_s);
}

TEST_P(Supravegherea, ANewSummaryTakesTheNextOrdersAlsoWhenTheListIsFiltered) {
    TPlantDatabase(Proba.Con).Insert(u"Comenzi"_s, {u"CodUnic"_s, u"CodUnicOferta"_s, u"NumeFisier"_s},
                                     {{u"30"_s, u"1"_s, u"Oferta 1"_s}, {u"31"_s, u"2"_s, u"Oferta 2"_s}});
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (DataExecutie, ID, Obs) VALUES ('2031-05-06', 'a', 'luni')"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    // The new summary has no remark, so neither filter would show it, and the second leaves the
    // list empty. The order must still go to the summary just made, which is the one with the
    // highest number.
    for (const auto& [filtru, comanda] : {std::pair(u"luni"_s, u"30"_s), {u"no such remark"_s, u"31"_s}}) {
        Control<TDBGridFilter>(u"dbgfListaCentr"_s).Focus_edtCondJ(u"Obs"_s);
        Type(filtru), Press(Qt::Key_Return);
        Raspunsuri.push_back(Accepta);
        Apasa(u"btnCentrNou"_s);
        Celula(Grid(u"dbgfCentrComListaCom"_s), u"CodUnic"_s, u"CodUnic"_s, comanda);
        Apasa(u"btnAdauga"_s);
        EXPECT_EQ(Proba.Randuri(u"SELECT Numar FROM {P}CentrComenzi WHERE CodUnicComanda="_s + comanda),
                  Proba.Randuri(u"SELECT MAX(Numar) FROM {P}CentrComenzi_Numar"_s));
    }
    // One from the start and two new ones: making a summary has to lift the filter that would hide
    // it.
    EXPECT_EQ(Grid(u"dbgfListaCentr"_s).DataSet()->RecordCount(), 3);
}

TEST_P(Supravegherea, TheWindowListsCoverBothYears) {
    // Ten days ago is outside a week but within three months; the 100 days of last year's window
    // need the six months. So the rows are 5, then 7 with the two windows of 103, then 8.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Data=:D WHERE CodUnicOferta=103"_s, {u"D"_s, Proba.Azi - 10});
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Data=:D"_s, {u"D"_s, Proba.Azi - 100});
    Citit(u"ferestre_{Y}"_s, 3, u"CodUnicOferta=101"_s, u"ana"_s, u"08:00"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsFerCuTerm"_s);
    // Offer 101 has four windows, one of them with two glass units.
    for (const auto& [perioada, randuri] : {std::pair(u"o saptamana"_s, 5), {u"3 luni"_s, 7}, {u"6 luni"_s, 8}}) {
        Alege(u"cboxPerioadaFerCuTerm"_s, perioada);
        EXPECT_EQ(Grid(u"dbgfFerCuTerm"_s).DataSet()->RecordCount(), randuri) << perioada.toStdString();
    }
    // The filter ignores case and finds the two windows of 103. It has to outlast a refresh, and
    // once its box is emptied the refresh brings all 8 back.
    Control<TDBGridFilter>(u"dbgfFerCuTerm"_s).Focus_edtCondJ(u"Nume"_s);
    Type(u"vest"_s), Press(Qt::Key_Return);
    EXPECT_EQ(Grid(u"dbgfFerCuTerm"_s).DataSet()->RecordCount(), 2);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(Grid(u"dbgfFerCuTerm"_s).DataSet()->RecordCount(), 2);
    Control<TDBGridFilter>(u"dbgfFerCuTerm"_s).Focus_edtCondJ(u"Nume"_s);
    Press(Qt::Key_A, Qt::ControlModifier), Press(Qt::Key_Delete);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(Grid(u"dbgfFerCuTerm"_s).DataSet()->RecordCount(), 8);

    Fila(u"tsFerNescanate"_s);
    // The windows of 101 are read at post 3, so the two of 103 and the one of last year remain.
    Alege(u"cboxPostFerNescanate"_s, u"3"_s);
    EXPECT_EQ(Randuri(Grid(u"dbgfFerNescanate"_s), {u"Nume"_s}), u"Ana Pop\nSC Vest SRL\nSC Vest SRL"_s);
    Control<TDBGridFilter>(u"dbgfFerNescanate"_s).SetNrArticoleMax(2);
    Apasa(u"btnRefresh"_s);
    EXPECT_EQ(Grid(u"dbgfFerNescanate"_s).DataSet()->RecordCount(), 2);
}

TEST_P(Supravegherea, OnlyTheRackOfOneWindowIsWritten) {
    ASSERT_TRUE(Consola());
    Fila(u"tsRasteleLivrare"_s);
    TDBGrid& rastele = Grid(u"dbgfRasteleLivrare"_s);
    Celula(rastele, u"Denumire"_s, u"CodUnicComanda"_s, u"203"_s);
    // The name is typed in the same way as the rack, but must not be taken.
    ScrieInCelula(rastele, u"Denumire"_s, u"alta"_s);
    ScrieInCelula(rastele, u"RastelLivrare"_s, u"12"_s);
    // Neither moving down nor the keys for deleting may add or remove a window; the state shows
    // that no edit was left open.
    Press(Qt::Key_Down), Press(Qt::Key_Down), Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(rastele.DataSet()->State(), dsBrowse);
    Alege(u"cboxAnRastele"_s, QString::number(Proba.Azi.Year() - 1));
    EXPECT_EQ(Randuri(rastele, {u"CodUnicComanda"_s}), u"199"_s);
    // The rack has to go into the table of the year that is shown.
    ScrieInCelula(rastele, u"RastelLivrare"_s, u"7"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT RastelLivrare FROM {P}ferestre_{Y-1}"_s), u"7"_s);
    // The condition also brings the windows of 203 without a rack, so the result shows that both
    // names are unchanged and that the 12 reached one window alone.
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicComanda, Denumire, RastelLivrare FROM {P}ferestre_{Y} "
                            "WHERE RastelLivrare IS NOT NULL OR CodUnicComanda=203 ORDER BY CodUnicElement"_s),
              u"203|Fereastra 1|12\n203|Fereastra 2|"_s);
}

TEST_P(Supravegherea, ARackOrASummaryThatSomebodyDeletedIsToldInTheUsersLanguage) {
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, DataExecutie, ID) VALUES (1, '2031-05-06', 'a')"_s);
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, Ordine, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(1, 1, 12, 0, '')"_s);
    const QString disparut = u"Altcineva a mutat sau a șters rândul între timp."_s,
                  scris = disparut + u" Apăsați Escape în el pentru a renunța la ce ați scris."_s;
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    Celula(Grid(u"dbgCentr"_s), u"CodUnicComanda"_s);
    // Deleted behind the console's back while its row is still shown. The user's consent then
    // meets a row that no longer exists.
    Proba.Executa(u"DELETE FROM {P}CentrComenzi"_s);
    Raspunsuri.push_back(Accepta);
    Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(IaMesajele(), u"Ștergeți rândul curent?\n"_s + disparut);
    Proba.Executa(u"DELETE FROM {P}CentrComenzi_Numar"_s);
    ScrieInCelula(Grid(u"dbgfListaCentr"_s), u"Obs"_s, u"luni"_s);
    // Leaving the row tries to store the remark. As its summary is gone, the edit stays open, and
    // the text names Escape as the way out.
    Press(Qt::Key_Home, Qt::ControlModifier);
    EXPECT_EQ(IaMesajele(), scris);
    Activeaza();
    Press(Qt::Key_Escape);
    EXPECT_EQ(Grid(u"dbgfListaCentr"_s).DataSet()->State(), dsBrowse);

    Fila(u"tsRasteleLivrare"_s);
    TDBGrid& rastele = Grid(u"dbgfRasteleLivrare"_s);
    Celula(rastele, u"RastelLivrare"_s);
    Proba.Executa(u"DELETE FROM {P}ferestre_{Y}"_s);
    Type(u"7"_s), Press(Qt::Key_Down);
    EXPECT_EQ(IaMesajele(), scris);
    // What can't be stored holds the window open: the question is not answered, which counts as
    // no. The message starts with the name of the tab where the row waits.
    EXPECT_FALSE(Inchide());
    EXPECT_EQ(IaMesajele(), u"Rastele livrare: "_s + scris + u"\n\nÎnchideți fără a salva?"_s);
    Activeaza();
    Press(Qt::Key_Escape);
    EXPECT_EQ(rastele.DataSet()->State(), dsBrowse);
}

TEST_P(Supravegherea, ARackTypedDuringAnOutageIsStoredAfterTheQuestion) {
    ASSERT_TRUE(Consola());
    Fila(u"tsRasteleLivrare"_s);
    TDBGrid& rastele = Grid(u"dbgfRasteleLivrare"_s);
    Celula(rastele, u"RastelLivrare"_s, u"CodUnicComanda"_s, u"203"_s);
    StopTestServer(GetParam());
    // Starts the server while the question is open and then agrees, so the new connection succeeds
    // and the typed rack is stored without being typed again.
    Raspunsuri.push_back([this](QWidget& intrebare) { StartTestServer(GetParam()), Accepta(intrebare); });
    Type(u"7"_s), Press(Qt::Key_Down);
    EXPECT_EQ(IaMesajele(), u"Eroare de comunicare cu server-ul!\r\nSe va încerca reconectarea."_s);
    EXPECT_EQ(rastele.DataSet()->State(), dsBrowse);
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE RastelLivrare='7'"_s), u"1"_s);
}

TEST_P(Supravegherea, SummariesAreEditedOnlyWithTheRight) {
    TPlantDatabase(Proba.Con).Insert(
        u"Comenzi"_s, {u"CodUnic"_s, u"CodUnicOferta"_s, u"NumeFisier"_s, u"CodCicluProd"_s},
        {{u"201"_s, u"101"_s, u"Oferta 101"_s, u"301"_s}, {u"203"_s, u"103"_s, u"Oferta 103"_s, u"301"_s}});
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    TDBGrid& candidati = Grid(u"dbgfCentrComListaCom"_s);
    Apasa(u"btnAdauga"_s); // there is no summary yet
    // Sets another date than the proposed one before accepting, to see that the chosen date is
    // stored.
    Raspunsuri.push_back([](QWidget& dialog) {
        dialog.findChild<QDateEdit*>()->setDate({2031, 5, 6}), Accepta(dialog);
    });
    Apasa(u"btnCentrNou"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}CentrComenzi_Numar WHERE DataExecutie='2031-05-06'"_s), u"1"_s);
    // An order in a summary is no longer a candidate, so 201 is left alone; after the removal
    // below both are offered again.
    Celula(candidati, u"CodUnic"_s, u"CodUnic"_s, u"203"_s);
    Apasa(u"btnAdauga"_s);
    EXPECT_EQ(Randuri(candidati, {u"CodUnic"_s}), u"201"_s);
    // Nothing is queued, so the order has to stay. The question is collected all the same, which
    // is why it appears twice further down.
    Apasa(u"btnSterge"_s); // given up
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicComanda, CodUnicOferta, NumeFisier FROM {P}CentrComenzi"_s),
              u"203|103|Oferta 103"_s);
    Raspunsuri.push_back(Accepta);
    Apasa(u"btnSterge"_s);
    EXPECT_EQ(IaMesajele(), u"Stergeti comanda 203 din centralizator?\nStergeti comanda 203 din centralizator?"_s);
    EXPECT_EQ(candidati.DataSet()->RecordCount(), 2);

    Fila(u"tsCentrCicluri"_s);
    // Four answers for the clicks below: Enter on the cancel button gives up the first new
    // summary, the next is accepted, then come a cycle's number and a text that is no number.
    Raspunsuri = {EnterPe(u"btnAnuleaza"_s), Accepta, Scrie(u"777"_s), Scrie(u"12x"_s)};
    Apasa(u"btnCentrNou"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}CentrCicluriProd_Numar"_s), u"0"_s);
    // The cycle offered in the list, 301, is added by one button and 777 by typing; 12x is refused
    // with a message and adds nothing.
    Apasa(u"btnCentrNou"_s), Apasa(u"btnAdauga"_s), Apasa(u"btnNumar"_s), Apasa(u"btnNumar"_s);
    EXPECT_EQ(IaMesajele(), u"\"12x\" nu este un număr potrivit aici."_s);
    const QString cicluri = u"SELECT CodCicluProd FROM {P}CentrCicluriProd ORDER BY 1"_s;
    EXPECT_EQ(Proba.Randuri(cicluri), u"301\n777"_s);
    ScrieInCelula(Grid(u"dbgfListaCentr"_s), u"Obs"_s, u"luni"_s); // is stored at closing
    ASSERT_TRUE(Inchide());

    ASSERT_TRUE(Consola(u"maria"_s, u"maria1"_s));
    Fila(u"tsCentrCicluri"_s);
    for (const QString& nume : {u"btnCentrNou"_s, u"btnAdauga"_s, u"btnSterge"_s, u"dbgfCentrCicluriLista"_s})
        EXPECT_FALSE(Control(u"tsCentrCicluri"_s).findChild<QWidget*>(nume)->isVisible());
    Celula(Grid(u"dbgCentr"_s), u"Ordine"_s);
    // With the buttons hidden, the keys are another way in: neither deleting a row nor typing a
    // remark may reach the tables of a user without the right.
    Press(Qt::Key_Delete, Qt::ControlModifier);
    ScrieInCelula(Grid(u"dbgfListaCentr"_s), u"Obs"_s, u"nu"_s);
    ASSERT_TRUE(Inchide());
    EXPECT_EQ(Proba.Randuri(cicluri), u"301\n777"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Obs FROM {P}CentrCicluriProd_Numar"_s), u"luni"_s);
}

TEST_P(Supravegherea, EverySummaryOpensInTheOrderOfItsWork) {
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, DataExecutie, ID) VALUES (1, '2031-05-06', 'a'), "
                  "(2, '2031-05-07', 'b')"_s);
    // The places 1, 2 and 10 tell a sort by number from one by text: as text, 10 would come before
    // 2 and the sheet would read 12 11 9.
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, Ordine, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(1, 1, 12, 0, ''), (1, 2, 9, 0, ''), (1, 10, 11, 0, ''), (2, 1, 21, 0, ''), (2, 2, 20, 0, '')"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    TDBGrid &lista = Grid(u"dbgfListaCentr"_s), &foaie = Grid(u"dbgCentr"_s);
    const auto comenzi = [&] { return Randuri(foaie, {u"CodUnicComanda"_s}).replace(u'\n', u' '); };
    Celula(lista, u"Numar"_s, u"Numar"_s, u"1"_s);
    EXPECT_EQ(comenzi(), u"12 9 11"_s);
    Titlu(foaie, u"CodUnicComanda"_s);
    EXPECT_EQ(comenzi(), u"9 11 12"_s);
    // A calculation keeps the order the user chose by the title, while opening another summary
    // below starts again with the order of its work: 21 before 20.
    Apasa(u"btnRecalc"_s);
    EXPECT_EQ(comenzi(), u"9 11 12"_s);
    Celula(lista, u"Numar"_s, u"Numar"_s, u"2"_s);
    EXPECT_EQ(comenzi(), u"21 20"_s);
}

TEST_P(Supravegherea, WhatOthersDoToASummaryMeanwhileIsRespected) {
    TPlantDatabase(Proba.Con).Insert(u"Comenzi"_s, {u"CodUnic"_s, u"CodUnicOferta"_s, u"NumeFisier"_s},
                                     {{u"30"_s, u"1"_s, u"Oferta 1"_s}, {u"31"_s, u"2"_s, u"Oferta 2"_s}});
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, DataExecutie, ID) VALUES (1, '2031-05-06', 'a'), "
                  "(2, '2031-05-07', 'b'), (3, '2031-05-08', 'c')"_s);
    const QString adauga =
        u"INSERT INTO {P}CentrComenzi (Numar, Ordine, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "_s;
    Proba.Executa(adauga + u"(1, 1, 9, 0, ''), (1, 2, 10, 0, ''), (1, 3, 11, 0, ''), (1, 4, 12, 0, '')"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    TDBGrid &lista = Grid(u"dbgfListaCentr"_s), &foaie = Grid(u"dbgCentr"_s);
    const auto comenzi = [&] { return Randuri(foaie, {u"CodUnicComanda"_s}).replace(u'\n', u' '); };
    const auto randuri = [&] {
        return Proba.Randuri(u"SELECT Numar, CodUnicComanda FROM {P}CentrComenzi ORDER BY 2"_s);
    };

    // One that was taken out is gone after the next calculation, and the user stays where he was.
    Celula(lista, u"Numar"_s, u"Numar"_s, u"1"_s);
    Celula(foaie, u"CodUnicComanda"_s, u"CodUnicComanda"_s, u"10"_s);
    Proba.Executa(u"DELETE FROM {P}CentrComenzi WHERE CodUnicComanda=9"_s);
    Apasa(u"btnRecalc"_s);
    EXPECT_EQ(comenzi(), u"10 11 12"_s);
    EXPECT_EQ(foaie.DataSet()->FieldByName(u"CodUnicComanda"_s).AsInteger(), 10);

    // One that was moved stays where it is now.
    Raspunsuri.push_back([&](QWidget& dialog) {
        // While the question is open, another user moves order 10 to summary 2. The consent was
        // given for summary 1, so the order has to leave this sheet and stay in the other.
        Proba.Executa(u"UPDATE {P}CentrComenzi SET Numar=2 WHERE CodUnicComanda=10"_s), Accepta(dialog);
    });
    Apasa(u"btnSterge"_s);
    EXPECT_EQ(IaMesajele(), u"Stergeti comanda 10 din centralizator?"_s);
    EXPECT_EQ(comenzi(), u"11 12"_s);
    EXPECT_EQ(randuri(), u"2|10\n1|11\n1|12"_s);

    // Order 30 is still offered in the list loaded earlier. Adding it has to look at the table
    // again, or it would stand in two summaries.
    Proba.Executa(adauga + u"(2, 2, 30, 0, '')"_s);
    Celula(Grid(u"dbgfCentrComListaCom"_s), u"CodUnic"_s, u"CodUnic"_s, u"30"_s);
    Apasa(u"btnAdauga"_s);
    EXPECT_EQ(IaMesajele(), u"Este deja în centralizatorul 2."_s);

    // No order is left on a summary that is gone.
    const auto sterge = [&](const QString& numar) {
        Celula(lista, u"Numar"_s, u"Numar"_s, numar);
        Raspunsuri.push_back(Accepta);
        Press(Qt::Key_Delete, Qt::ControlModifier);
        return IaMesajele().section(u'\n', 1);
    };
    EXPECT_EQ(sterge(u"1"_s), u"Centralizatorul 1 nu este gol. Scoateți întâi tot din el."_s);
    EXPECT_EQ(sterge(u"3"_s), QString());
    Celula(lista, u"Numar"_s, u"Numar"_s, u"1"_s);
    // Summary 1 is still chosen on the screen. An order added to it now would belong to a summary
    // that does not exist, so 31 must not appear in the table at the end.
    Proba.Executa(u"DELETE FROM {P}CentrComenzi WHERE Numar=1"_s),
        Proba.Executa(u"DELETE FROM {P}CentrComenzi_Numar WHERE Numar=1"_s);
    Celula(Grid(u"dbgfCentrComListaCom"_s), u"CodUnic"_s, u"CodUnic"_s, u"31"_s);
    Apasa(u"btnAdauga"_s);
    EXPECT_EQ(IaMesajele(), u"Centralizatorul 1 a fost șters."_s);
    EXPECT_EQ(randuri(), u"2|10\n2|30"_s);
}

TEST_P(Supravegherea, KeysAddNoRowToSummariesAndRemarksAreStoredWithTheirTab) {
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, DataExecutie, ID) VALUES (1, '2031-05-06', 'a')"_s);
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(1, 9, 0, '')"_s);
    ASSERT_TRUE(Consola());
    Fila(u"tsCentrComenzi"_s);
    for (const QString& nume : {u"dbgfListaCentr"_s, u"dbgCentr"_s}) {
        Celula(Grid(nume), u"Numar"_s);
        // There is a single row, so Down is pressed on the last one, where a grid may start a new
        // row just as with Insert. An edit begun that way would show in the state.
        for (const int tasta : {Qt::Key_Down, Qt::Key_Insert}) {
            Press(tasta);
            EXPECT_EQ(Grid(nume).DataSet()->State(), dsBrowse) << nume.toStdString();
        }
    }
    // A refresh in the middle of a word leaves the cursor there.
    Celula(Grid(u"dbgfListaCentr"_s), u"Obs"_s);
    // The cursor stands between u and i when the calculation comes, so the n typed after it makes
    // "luni". At the end of the word it would give "luin".
    Type(u"lui"_s), Press(Qt::Key_Left);
    Control<TFrameCentr>(u"FrameComenzi"_s).RecalculeazaCentralizator();
    Type(u"n"_s);
    Control<TFrameCentr>(u"FrameComenzi"_s).ReincarcaCentralizator();
    // The second refresh must not end the edit either: Home goes to the start of the text, and the
    // result is "de luni". Changing the tab then stores it.
    Press(Qt::Key_Home), Type(u"de "_s);
    Fila(u"tsCentrCicluri"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Obs FROM {P}CentrComenzi_Numar"_s), u"de luni"_s);

    // The settings are another tab too.
    Fila(u"tsCentrComenzi"_s);
    Celula(Grid(u"dbgfListaCentr"_s), u"Obs"_s), Type(u"joi"_s);
    Fila(u"tsSetari"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Obs FROM {P}CentrComenzi_Numar"_s), u"joi"_s);
    Fila(u"tsUrmarire"_s);

    // One that can't be stored is told when its tab is left, and not again with every other tab.
    Celula(Grid(u"dbgfListaCentr"_s), u"Obs"_s), Type(u"marti"_s);
    // The remark has lost its row, so leaving the tab can't store it. It is told once; moving on
    // to a third tab has to stay silent, or each change of tab would repeat it.
    Proba.Executa(u"DELETE FROM {P}CentrComenzi_Numar"_s);
    Fila(u"tsCentrCicluri"_s);
    EXPECT_TRUE(IaMesajele().startsWith(u"Altcineva a mutat sau a șters rândul între timp."_s));
    Fila(u"tsFerNescanate"_s);
    EXPECT_EQ(IaMesajele(), QString());
}

} // namespace
