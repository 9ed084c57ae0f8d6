// The administration program on real servers, and a plant's first day from its settings to the supervisor's figures.
#include "KSComponents/text/TexteCifrate.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/GrilaFerestre.h"
#include "production/clientcore/desktop/GroupGrid.h"
#include "tests/production/client/FereastraProba.h"
#include "tests/production/supervision/ProbaFerestre.h"

#include <QColorDialog>
#include <QDateEdit>
#include <QDirIterator>
#include <QPlainTextEdit>
#include <QScopeGuard>
#include <QSpinBox>
#include <QToolButton>

namespace {

// The tests drive the real windows by control name and compare what the database then holds.
// Answers to dialogs are queued in Raspunsuri before the action that opens them, and messages
// gather until IaMesajele reads them, which also empties them. A test therefore has to read each
// message it causes before the next check.
class Administrarea : public testing::TestWithParam<QString>, public TProbaFerestre {
protected:
    // The window goes first, so that whatever it says while closing is still counted. After that,
    // an answer that no dialog used or a message that nobody read fails the test.
    void TearDown() override {
        F.reset();
        EXPECT_TRUE(Raspunsuri.empty());
        EXPECT_EQ(IaMesajele(), QString());
    }

    // The search climbs from the grid's parent outwards and clicks the first button that bears the
    // sign, so the nearest navigator wins when a page has several. If none is found nothing is
    // clicked and nothing fails here.
    void Navigator(const QString& grid, const QString& semn) {
        for (QWidget* panou = Control(grid).parentWidget(); panou; panou = panou->parentWidget())
            for (QToolButton* buton : panou->findChildren<QToolButton*>())
                if (buton->text() == semn) return Click(*buton, buton->rect().center());
    }
    // The cells are filled in the order given and the row is left unsaved. The caller decides
    // whether a button, a change of tab or closing stores it.
    void AdaugaRand(const QString& grid, std::initializer_list<std::pair<QString, QString>> celule) {
        // This puts the focus outside the grid, so the check after the click shows that + itself
        // moves it there.
        Tasteaza(u"edtUser"_s, Proba.Setari.UserN);
        Navigator(grid, u"+"_s);
        EXPECT_TRUE(Grid(grid).hasFocus());
        // A new row must start in the column that identifies it, UserName for users or Cod for
        // posts, so that typing can begin at once.
        EXPECT_TRUE(QStringList({u"UserName"_s, u"Cod"_s})
                        .contains(Grid(grid).SelectedField()->FieldName(), Qt::CaseInsensitive));
        for (const auto& [coloana, text] : celule) ScrieInCelula(Grid(grid), coloana, text);
    }
    void ApasaPunctele(TDBGrid& grid) { // of the focused cell
        Activeaza();
        const QRect celula = grid.CellRect(grid.SelectedIndex(), grid.DataSet()->RecNo());
        // The button with the dots sits at the right edge of the cell, so the click lands 8 pixels
        // inside that edge at half height.
        Click(*grid.viewport(), {celula.right() - 8, celula.center().y()});
    }

    TFereastraProba Statie{GetParam()};
    // This refers into Statie, so it has to be declared after it. The workstation and the
    // administration program thereby work on the same database.
    TProbaProductie& Proba = Statie.Proba;
};
INSTANTIATE_TEST_SUITE_P(Servere, Administrarea, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(Administrarea, APlantIsSetUpWorksAndIsWatched) {
    // Default settings replace those that the fixture has prepared, so the program starts like on
    // a new machine and has no connection to use.
    TSetariConexiune().Scrie(false);
    ASSERT_TRUE(Porneste<TFormNVTalvik_Admin>());
    EXPECT_EQ(IaMesajele(), u"Conexiunea la baza de date nu este încă setată."_s);
    EXPECT_FALSE(Control(u"dbgUtilizatori"_s).isEnabled());
    Apasa(GetParam() == u"MySQL"_s ? u"rbtnServer0"_s : u"rbtnServer2"_s);
    Tasteaza(u"edtNumeServer"_s, Proba.Setari.HostN);
    Tasteaza(u"edtPort"_s, Proba.Setari.PortList);
    Tasteaza(u"edtUser"_s, Proba.Setari.UserN);
    Tasteaza(u"edtParola"_s, Proba.Setari.Password);
    Tasteaza(u"edtBazaDateNilvo"_s, Proba.Setari.Database);
    // No save button is pressed before this. Closing must store the connection, as the next start
    // logs in through it.
    ASSERT_TRUE(Inchide());

    // His own password, a post at which a read is worth 45 minutes, and a user.
    ASSERT_TRUE(Administrare());
    // Celula finds the row by UserName and makes it the current one; the write that follows goes
    // to that row.
    Celula(Grid(u"dbgUtilizatori"_s), u"Parola"_s, u"UserName"_s, u"Admin"_s);
    ScrieInCelula(Grid(u"dbgUtilizatori"_s), u"Parola"_s, u"cheia-mea"_s);
    AdaugaRand(u"dbgUtilizatori"_s,
               {{u"UserName"_s, u"dora"_s}, {u"Parola"_s, u"taina7"_s}, {u"PrefixLogin"_s, u"DORA"_s}});
    AdaugaRand(u"dbgPosturi"_s, {{u"Cod"_s, u"9"_s}, {u"Nume"_s, u"Ambalare"_s}, {u"MinuteManopera"_s, u"45"_s}});
    // The list box belongs to the current row, which is still the new post 9, so the choice has to
    // be made before another row is entered.
    Alege(u"dbcbxTipCitiri"_s, u"1"_s);
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Nume, TipCitiri, MinuteManopera FROM {P}Posturi WHERE Cod=9"_s),
              u"Ambalare|1|45"_s);
    // The password has six characters but eight dots are shown, so the grid does not give its
    // length away.
    EXPECT_EQ(Randuri(Grid(u"dbgUtilizatori"_s), {u"UserName"_s, u"Parola"_s}).section(u'\n', 2, 2),
              u"dora|••••••••"_s);
    EXPECT_TRUE(EsteParolaInHash(Proba.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE UserName='dora'"_s)));
    ASSERT_TRUE(Inchide());
    // Without an argument the former password is tried, which must no longer open anything.
    EXPECT_FALSE(Administrare());
    EXPECT_EQ(IaMesajele(), u"Utilizator sau parolă incorectă!"_s);
    EXPECT_TRUE(Administrare(u"cheia-mea"_s));
    ASSERT_TRUE(Inchide());

    // She scans three of the four windows of offer 101.
    Statie.Deschide(9);
    // The first code is the login: the prefix DORA followed by the password. The others are
    // windows 1, 3 and 4, so window 2 stays unread for the checks below.
    for (const QString& cod : {u"DORAtaina7"_s, u"010100010001"_s, u"010100030001"_s, u"010100040001"_s})
        Statie.Scaneaza(cod);
    Statie.Inchide();

    ASSERT_TRUE(Consola());
    Fila(u"tsSetari"_s);
    // Naming post 9 as a final one is what gives the list of offers its FinalFer9 column.
    Tasteaza(u"MemoPosturiFinalFer"_s, u"9"_s);
    Fila(u"tsOferte"_s);
    Alege(u"cboxPerioadaOf"_s, QString::number(Proba.Azi.Year()));
    EXPECT_EQ(Grid(u"dbgfOferte"_s).FindColumn(u"FinalFer9"_s)->Title(), u"Ambalare (FinalFer9)"_s);
    EXPECT_EQ(Grid(u"dbgfOferte"_s).FindColumn(u"FinalFer9"_s)->Index(), 1); // beside the file's name
    // Offer 101 has four windows and three were read at the final post.
    Celula(Grid(u"dbgfOferte"_s), u"FinalFer9"_s, u"CodUnicOferta"_s, u"101"_s);
    EXPECT_EQ(Grid(u"dbgfOferte"_s).SelectedField()->AsInteger(), 1); // is left
    // Her post was given no colour.
    auto& imagini = Control<TGrilaFerestre>(u"dgDesenFer"_s);
    // The pixel is taken 6 from the left and 30 above the bottom of the picture, where the post's
    // colour shows. A post without a colour has to appear in this grey.
    EXPECT_EQ(imagini.viewport()->grab().toImage().pixelColor(imagini.CellRect(2).bottomLeft() + QPoint(6, -30)),
              QColor(0xc0, 0xc0, 0xc0));
    Fila(u"tsListaSimpla"_s);
    // The second line is the window that was not scanned, hence NO between the names.
    EXPECT_EQ(Randuri(Grid(u"dbgListaFer"_s), {u"Post9"_s}), u"dora\nNO\ndora\ndora"_s);

    Fila(u"tsFerestreCitite"_s);
    // The hours have to run to the end of the day, or reads made a moment ago could fall outside
    // them.
    Control<QTimeEdit>(u"dtpOraEnd"_s).setTime({23, 59});
    Apasa(u"btnRefresh"_s);
    const auto& citiri = Control<TGroupGrid>(u"cxgFerestreCitite"_s);
    EXPECT_EQ(citiri.Lines().value(0).section(u'|', 9, 9), u"Ambalare"_s);
    EXPECT_EQ(citiri.Lines().value(1), u"dora|||||||||3|"_s);
    Apasa(u"rbtnContorizare0"_s);
    Apasa(u"btnRefresh"_s);
    // The other way of counting gives hours of work: 3 reads of 45 minutes are 135 minutes, or
    // 2.25 hours.
    EXPECT_DOUBLE_EQ(citiri.DataSet()->FieldByName(u"Post9"_s).AsFloat(), 2.25);
    ASSERT_TRUE(Inchide());

    // No password stands in the log, the users' table or any file of settings.
    QString scris = Proba.Randuri(u"SELECT * FROM {P}log_{Y}"_s) + Proba.Randuri(u"SELECT * FROM {P}Utilizatori"_s);
    // The walk starts one folder above the user's settings and goes through all folders below it,
    // so a file written beside them is read as well.
    for (QDirIterator fisier(FolderSetari(rdUtilizator) + u".."_s, QDir::Files, QDirIterator::Subdirectories);
         fisier.hasNext();)
        if (QFile continut(fisier.next()); continut.open(QIODevice::ReadOnly))
            scris += QString::fromUtf8(continut.readAll());
    // Without this the checks below would also pass on an empty text. The name of a changed
    // setting shows that something was really collected.
    ASSERT_TRUE(scris.contains(u"MemoPosturiFinal"_s));
    for (const QString& parola : {u"cheia-mea"_s, u"taina7"_s, u"admin1"_s, Proba.Setari.Password})
        EXPECT_FALSE(scris.contains(parola)) << parola.toStdString();
}

TEST_P(Administrarea, EnterPressesTheLoginsFocusedButton) {
    // Two starts leave one message in total: btnAbandon says nothing, while btnOK sends the login
    // and has it refused. Porneste returns true even then, so its result does not tell whether the
    // login succeeded.
    for (const auto& [buton, deschisa] : {std::pair(u"btnAbandon"_s, false), {u"btnOK"_s, true}}) {
        Raspunsuri.push_back(EnterPe(buton));
        EXPECT_EQ(Porneste<TFormNVTalvik_Admin>(), deschisa) << buton.toStdString();
    }
    EXPECT_EQ(IaMesajele(), u"Utilizator sau parolă incorectă!"_s);
}

TEST_P(Administrarea, WithoutTheLoginNothingOpensAndNothingIsChanged) {
    // From here the program works on this second database, which is why the queries below go
    // through veche and not through Proba.
    TProbaProductie veche(GetParam(), true);
    veche.Executa(u"ALTER TABLE {P}Posturi DROP COLUMN BlocarePeUtilizator"_s);
    // The password is stored in plain form here, as an old database would have it, to see it
    // replaced by a hash at the first good login.
    veche.Executa(u"UPDATE {P}Utilizatori SET Parola='Veche' WHERE ID=1"_s);
    // This counts the separators in one row, which is one less than the number of columns. Only
    // the difference between two counts matters.
    const auto coloane = [&] { return veche.Randuri(u"SELECT * FROM {P}Posturi WHERE Cod=2"_s).count(u'|'); };
    const qsizetype laInceput = coloane();
    // "veche" differs from the stored "Veche" in one capital letter, so a password kept in plain
    // form is compared with regard to case too.
    for (const QString& parola : {u""_s, u"veche"_s}) {
        EXPECT_FALSE(Administrare(parola));
        EXPECT_FALSE(F->isVisible());
        EXPECT_FALSE(Grid(u"dbgUtilizatori"_s).DataSet()->Active());
        EXPECT_EQ(IaMesajele(), u"Utilizator sau parolă incorectă!"_s);
    }
    // A refused login must not touch the tables, so the dropped column is still missing.
    EXPECT_EQ(coloane(), laInceput);

    // The right one also brings the table and the password's stored form up to date.
    ASSERT_TRUE(Administrare(u"Veche"_s));
    EXPECT_EQ(coloane(), laInceput + 1);
    EXPECT_TRUE(EsteParolaInHash(veche.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE ID=1"_s)));

    // A new column of the summaries is made by the button, not by its row.
    Fila(u"tsCampuriComenzi"_s);
    TDBGrid& campuri = Grid(u"dbgCampuriComenzi"_s);
    ScrieInCelula(campuri, u"Nume"_s, u"Vopsit"_s);
    Celula(campuri, u"Tip"_s);
    Type(u"I"_s);
    Press(Qt::Key_I, {}, u"I"_s);
    Apasa(u"btnAplica"_s);
    EXPECT_EQ(veche.Randuri(u"SELECT Nume, Tip FROM {P}CentrComenzi_Campuri"_s), u"Vopsit|Integer"_s);
    // The query works only if the column now exists in the table. It gives 0 because COUNT of a
    // column skips nulls.
    EXPECT_EQ(veche.Randuri(u"SELECT COUNT(Vopsit) FROM {P}CentrComenzi"_s), u"0"_s);

    // With the Admin row gone the answer is the same as for a wrong password, and the login stays
    // shut.
    veche.Executa(u"DELETE FROM {P}Utilizatori WHERE ID=1"_s);
    EXPECT_FALSE(Administrare());
    EXPECT_EQ(IaMesajele(), u"Utilizator sau parolă incorectă!"_s);

    veche.Executa(u"DROP TABLE {P}Posturi"_s);
    // Without the posts table the program still starts, so that the connection can be corrected,
    // but it names the database as invalid and must not open the SQL window.
    ASSERT_TRUE(Porneste<TFormNVTalvik_Admin>());
    EXPECT_EQ(IaMesajele(), u"Bază de date NVTalvik invalidă: "_s + veche.Setari.Database);
    AcordSQL();
    EXPECT_FALSE(F->findChild<QWidget*>(u"FormSQL"_s));
}

TEST_P(Administrarea, ARefusedRowIsToldAndStaysAsItWasTyped) {
    ASSERT_TRUE(Administrare());
    // "ana" is already a user, so this row can be stored only after it gets another name.
    AdaugaRand(u"dbgUtilizatori"_s, {{u"UserName"_s, u"ana"_s}, {u"Parola"_s, u"alta"_s}, {u"Nume"_s, u"Ana Doi"_s}});
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Utilizatori: În coloana \"Utilizator\" există deja \"ana\"."_s);
    // No answer is queued for the question, so it counts as a no and the window stays open with
    // the row in it.
    EXPECT_FALSE(Inchide());
    EXPECT_TRUE(IaMesajele().endsWith(u"Închideți fără a salva?"_s));

    // The name is corrected in the same row. Closing then stores it without a question.
    ScrieInCelula(Grid(u"dbgUtilizatori"_s), u"UserName"_s, u"ana2"_s);
    EXPECT_TRUE(Inchide());
    EXPECT_EQ(Proba.Randuri(u"SELECT UserName FROM {P}Utilizatori WHERE Nume='Ana Doi'"_s), u"ana2"_s);
    // The password was typed before the refusal and not again afterwards, so this shows that the
    // refused row kept it.
    EXPECT_TRUE(ParolaEste(u"alta"_s, Proba.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE UserName='ana2'"_s)));
}

TEST_P(Administrarea, AtClosingEveryListIsStoredAndTheRefusedOnesAreNamed) {
    // Status 500 brings the offers into the list of failed exports, which would otherwise offer no
    // row to type in.
    Proba.Executa(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=500"_s);
    ASSERT_TRUE(Administrare());
    Fila(u"tsEroriExport"_s);
    Apasa(u"btnKemraSarnix"_s);
    Celula(Grid(u"dbgfErrExportWndCode"_s), u"ExportKemraSarnix"_s);
    // The text is left in the cell without Enter, and it is the change of tab that tries to store
    // it.
    Type(u"gata"_s);
    Fila(u"tsSetari"_s);
    EXPECT_EQ(IaMesajele(), u"\"gata\" nu este un număr potrivit aici."_s);
    AdaugaRand(u"dbgUtilizatori"_s, {{u"UserName"_s, u"ana"_s}});
    Celula(Grid(u"dbgPosturi"_s), u"Nume"_s, u"Cod"_s, u"2"_s);
    ScrieInCelula(Grid(u"dbgPosturi"_s), u"Nume"_s, u"Sudura noua"_s);
    // This accepts the question at closing, so the window closes although two lists were refused.
    Raspunsuri.push_back(Accepta);
    EXPECT_TRUE(Inchide());
    // The refused lists are named together in one question. The posts are not among them, because
    // their change was stored in the same pass, as the query below shows.
    EXPECT_EQ(IaMesajele(), u"Utilizatori: În coloana \"Utilizator\" există deja \"ana\".\n"
                            "Comenzi cu eroare la export: \"gata\" nu este un număr potrivit aici.\n\n"
                            "Închideți fără a salva?"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Nume FROM {P}Posturi WHERE Cod=2"_s), u"Sudura noua"_s);
}

TEST_P(Administrarea, RowsWithoutACodeAreRefused) {
    // The three counts are taken in one query at the start and again at the end, so a row that
    // slipped into any of these tables shows up.
    const auto randuri = [&] {
        return Proba.Randuri(u"SELECT (SELECT COUNT(*) FROM {P}Posturi), (SELECT COUNT(*) FROM {P}ConfigGestMob), "
                             "(SELECT COUNT(*) FROM {P}Utilizatori)"_s);
    };
    const QString laInceput = randuri();
    ASSERT_TRUE(Administrare());
    Navigator(u"dbgPosturi"_s, u"+"_s);
    Apasa(u"btnSalveaza"_s); // nothing was typed: there is no new row
    EXPECT_EQ(Grid(u"dbgPosturi"_s).DataSet()->State(), dsBrowse);
    AdaugaRand(u"dbgPosturi"_s, {{u"Nume"_s, u"Fără cod"_s}});
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Posturi de lucru: Completați coloana \"Cod\"."_s);
    // Escape gives up the text in the cell and Cancel the unsaved row, so the next attempt begins
    // without either.
    Press(Qt::Key_Escape);
    Grid(u"dbgPosturi"_s).DataSet()->Cancel();
    // These rows do have a code, but one that no post may have. The first test shows that 9 is
    // accepted.
    for (const QString& cod : {u"99"_s, u"0"_s, u"-1"_s}) {
        AdaugaRand(u"dbgPosturi"_s, {{u"Cod"_s, cod}, {u"Nume"_s, u"Fără coloane"_s}});
        Apasa(u"btnSalveaza"_s);
        EXPECT_EQ(IaMesajele(), u"Posturi de lucru: Postul %1 nu există!"_s.arg(cod));
        Press(Qt::Key_Escape);
        Grid(u"dbgPosturi"_s).DataSet()->Cancel();
    }
    AdaugaRand(u"dbgUtilizatori"_s, {{u"Nume"_s, u"Fără utilizator"_s}});
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Utilizatori: Completați coloana \"Utilizator\"."_s);
    Grid(u"dbgUtilizatori"_s).DataSet()->Cancel();

    Fila(u"tsGestMob"_s);
    TDBGrid& configuratii = Grid(u"dbgConfigGestMob"_s);
    Activeaza();
    configuratii.setFocus();
    Press(Qt::Key_Insert);
    // A code of blanks counts as empty.
    ScrieInCelula(configuratii, u"Cod"_s, u" "_s);
    ScrieInCelula(configuratii, u"Denumire"_s, u"Fără cod"_s);
    // Moving down leaves the row, and that tries to store it. The message comes from the grid
    // itself here and has no list name in front, unlike the ones told by a save button.
    Press(Qt::Key_Down);
    EXPECT_EQ(IaMesajele(), u"Completați coloana \"Cod\"."_s);
    configuratii.DataSet()->Cancel();
    EXPECT_EQ(randuri(), laInceput);
}

TEST_P(Administrarea, LeavingATabStoresWhatWasTyped) {
    // The table is emptied so that the grid opens without rows, and the Down key below has to
    // begin the first one.
    Proba.Executa(u"DELETE FROM {P}ConfigGestMob"_s);
    const auto configuratii = [&] {
        return Proba.Randuri(u"SELECT Cod, Denumire, InregLocatie, Post FROM {P}ConfigGestMob"_s);
    };
    ASSERT_TRUE(Administrare());
    Fila(u"tsGestMob"_s);
    TDBGrid& grid = Grid(u"dbgConfigGestMob"_s);
    Activeaza();
    grid.setFocus();
    Press(Qt::Key_Down);
    ScrieInCelula(grid, u"Cod"_s, u"1"_s);
    ScrieInCelula(grid, u"Denumire"_s, u"Livrare"_s);
    // Space ticks the box, which is stored as X.
    Celula(grid, u"InregLocatie"_s), Press(Qt::Key_Space);
    Celula(grid, u"Post"_s), Type(u"3"_s);
    // The 3 was typed without Enter and the row was not left. Changing the tab has to store both
    // the cell and the row.
    Fila(u"tsServere"_s);
    EXPECT_EQ(configuratii(), u"1|Livrare|X|3"_s);

    // What is refused is told once, and waits as it was typed.
    for (const auto& [post, refuz] :
         {std::pair(u"99"_s, u"Postul 99 nu există!"_s), {u"abc"_s, u"\"abc\" nu este un număr potrivit aici."_s}}) {
        Fila(u"tsGestMob"_s);
        Celula(grid, u"Post"_s), Type(post);
        Fila(u"tsServere"_s);
        EXPECT_EQ(IaMesajele(), u"Setări GestMob: "_s + refuz);
        // Going on to a further tab must not repeat the refusal, though the row is still unsaved.
        Fila(u"tsLog"_s);
        EXPECT_EQ(IaMesajele(), QString());
    }
    Fila(u"tsGestMob"_s);
    Activeaza();
    // The refused text still stands in the cell. Ctrl+A selects it and the 2 replaces it, so the
    // row can be stored when the tab is left.
    Press(Qt::Key_A, Qt::ControlModifier), Type(u"2"_s);
    Fila(u"tsSetari"_s);
    EXPECT_EQ(configuratii(), u"1|Livrare|X|2"_s);

    // The same holds for a grid on another tab and for a row that already existed.
    Celula(Grid(u"dbgPosturi"_s), u"Nume"_s, u"Cod"_s, u"2"_s), Type(u"Sudura noua"_s);
    Fila(u"tsLog"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Nume FROM {P}Posturi WHERE Cod=2"_s), u"Sudura noua"_s);
}

// Without him nobody gets into administration or the workstations' settings again; of two, the other's password might count.
TEST_P(Administrarea, AdminCanBeNeitherDeletedNorRenamedNorMadeTwice) {
    // The row is looked up by its ID and not by name, so a rename would show in the result.
    const auto admini = [&] { return Proba.Randuri(u"SELECT UserName FROM {P}Utilizatori WHERE ID=1"_s); };
    const QString refuz = u"Utilizatorul Admin nu poate fi șters sau redenumit."_s;
    ASSERT_TRUE(Administrare());
    TDBGrid& utilizatori = Grid(u"dbgUtilizatori"_s);
    Celula(utilizatori, u"UserName"_s, u"UserName"_s, u"Admin"_s);
    // The answer is yes, so it is the program and not the user that stops the deletion.
    Raspunsuri.push_back(Accepta);
    Navigator(u"dbgUtilizatori"_s, u"−"_s);
    // The question and the refusal are told one after the other, which is why both stand in the
    // text.
    EXPECT_EQ(IaMesajele(), u"Ștergeți rândul curent?\n"_s + refuz);
    // The save is refused and the row stays in editing, so the next name is written over this one.
    ScrieInCelula(utilizatori, u"UserName"_s, u"sef"_s);
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Utilizatori: "_s + refuz);
    EXPECT_EQ(admini(), u"Admin"_s);
    ScrieInCelula(utilizatori, u"UserName"_s, u"ADMIN"_s); // is the same
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(admini(), u"ADMIN"_s);
    // The stored name is "ADMIN" by now, so "admin" is refused only because names are compared
    // without regard to case.
    AdaugaRand(u"dbgUtilizatori"_s, {{u"UserName"_s, u"admin"_s}});
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Utilizatori: În coloana \"Utilizator\" există deja \"admin\"."_s);
    utilizatori.DataSet()->Cancel();
    Celula(utilizatori, u"UserName"_s, u"UserName"_s, u"ana"_s);
    // The second way to a double Admin is to rename somebody else, and it has to be refused like a
    // new row.
    ScrieInCelula(utilizatori, u"UserName"_s, u"Admin"_s);
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(IaMesajele(), u"Utilizatori: În coloana \"Utilizator\" există deja \"Admin\"."_s);
    utilizatori.DataSet()->Cancel();

    // Another one is deleted as before.
    Celula(utilizatori, u"UserName"_s, u"UserName"_s, u"vechi"_s);
    Raspunsuri.push_back(Accepta);
    Navigator(u"dbgUtilizatori"_s, u"−"_s);
    EXPECT_EQ(IaMesajele(), u"Ștergeți rândul curent?"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT UserName FROM {P}Utilizatori WHERE UserName='vechi'"_s), QString());
}

TEST_P(Administrarea, ANameThatIsNoColumnNameIsRefused) {
    TProbaProductie veche(GetParam(), true);
    ASSERT_TRUE(Administrare());
    Fila(u"tsCampuriComenzi"_s);
    TDBGrid& campuri = Grid(u"dbgCampuriComenzi"_s);
    // Among these are a name with a blank, one that begins with a digit, an SQL keyword and one
    // with further SQL behind it. The refused row stays open, and the next name is written over
    // it.
    for (const QString& nume : {u"Data livrare"_s, u"2x"_s, u"Order"_s, u"numar"_s, u"X; DROP TABLE Y"_s}) {
        ScrieInCelula(campuri, u"Nume"_s, nume);
        Apasa(u"btnAplica"_s);
        EXPECT_TRUE(IaMesajele().endsWith(u"\"%1\" nu poate fi numele unei coloane."_s.arg(nume)))
            << nume.toStdString();
    }
    campuri.DataSet()->Cancel();
    // One that an earlier release has stored keeps no other from being made.
    veche.Executa(u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Tip) VALUES (1, 'Data livrare', 'Integer'), "
                  "(2, 'Vopsit', 'Integer')"_s);
    // The first of the two stored names is refused and told, yet the pass goes on to the second.
    Apasa(u"btnAplica"_s);
    EXPECT_EQ(IaMesajele(), u"\"Data livrare\" nu poate fi numele unei coloane."_s);
    // This query would fail if the column Vopsit had not been made.
    EXPECT_EQ(veche.Randuri(u"SELECT COUNT(Vopsit) FROM {P}CentrComenzi"_s), u"0"_s);
}

TEST_P(Administrarea, ATextInANumberIsRefusedInTheUsersLanguage) {
    ASSERT_TRUE(Administrare());
    ScrieInCelula(Grid(u"dbgPosturi"_s), u"MinuteLogout"_s, u"abc"_s);
    // The message comes before any save button is pressed, so the number is checked when the cell
    // is written.
    EXPECT_EQ(IaMesajele(), u"\"abc\" nu este un număr potrivit aici."_s);
    Press(Qt::Key_Escape);
    Grid(u"dbgPosturi"_s).DataSet()->Cancel();
}

TEST_P(Administrarea, YesAndNoAreCheckBoxesThatKeepWhatIsStored) {
    // N and D are texts that the check boxes never write themselves; they have to survive as long
    // as nobody touches their cells.
    Proba.Executa(u"UPDATE {P}Posturi SET BifeazaCicluProd='N', BlocareRescanare='D' WHERE Cod=1"_s);
    const auto stocate = [&] {
        return Proba.Randuri(u"SELECT BifeazaFerSauAccPerComanda, BifeazaCicluProd, BlocareRescanare FROM {P}Posturi "
                             "WHERE Cod=1"_s);
    };
    ASSERT_TRUE(Administrare());
    TDBGrid& posturi = Grid(u"dbgPosturi"_s);
    Celula(posturi, u"BifeazaFerSauAccPerComanda"_s, u"Cod"_s, u"1"_s);
    // Typed letters must not reach a check box column, so the empty value stays empty after
    // saving.
    Type(u"No"_s), Press(Qt::Key_Return);
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(stocate(), u"|N|D"_s);
    Celula(posturi, u"BifeazaFerSauAccPerComanda"_s, u"Cod"_s, u"1"_s);
    Press(Qt::Key_Space);
    Celula(posturi, u"BifeazaCicluProd"_s);
    // A box counts as ticked whenever its column holds a text, even N. Space therefore clears it,
    // and the value goes from N to empty.
    Press(Qt::Key_Space); // meant yes
    Apasa(u"btnSalveaza"_s);
    // The row was saved twice, and D, whose cell was never touched, is still D.
    EXPECT_EQ(stocate(), u"X||D"_s);
}

TEST_P(Administrarea, TheWheelChangesNoValue) {
    ASSERT_TRUE(Administrare());
    TDBGrid& posturi = Grid(u"dbgPosturi"_s);
    // A row has to be current before the wheel is turned, or the list box would have no value to
    // change.
    Celula(posturi, u"Nume"_s, u"Cod"_s, u"2"_s);
    Rotita(u"dbcbxTipCitiri"_s);
    // The state tells more than the value would: the row has not even gone into editing.
    EXPECT_EQ(posturi.DataSet()->State(), dsBrowse);
    Fila(u"tsServere"_s);
    for (const QString& nume : {u"edtPortGestMobSrv"_s, u"edtTimeoutClientSrv"_s}) {
        auto& numar = Control<QSpinBox>(nume);
        // QSpinBox clamps a value to its range, so 500 must lie inside the range of both fields
        // for the comparison below to hold.
        numar.setValue(500);
        Rotita(nume);
        EXPECT_EQ(numar.value(), 500) << nume.toStdString();
    }

    ASSERT_TRUE(Consola());
    Fila(u"tsFerestreCitite"_s);
    Rotita(u"dtpDataStart"_s), Rotita(u"dtpOraEnd"_s);
    EXPECT_EQ(Control<QDateEdit>(u"dtpDataStart"_s).date(), QDate::currentDate());
    EXPECT_EQ(Control<QTimeEdit>(u"dtpOraEnd"_s).time(), QTime(23, 59));
}

TEST_P(Administrarea, APasswordChangesOnlyWhenOneIsTyped) {
    const auto stocata = [&] { return Proba.Randuri(u"SELECT Parola FROM {P}Utilizatori WHERE UserName='ana'"_s); };
    ASSERT_TRUE(Administrare());
    TDBGrid& utilizatori = Grid(u"dbgUtilizatori"_s);
    Apasa(u"btnSalveaza"_s); // the rows are read again
    Celula(utilizatori, u"Parola"_s, u"UserName"_s, u"ana"_s);
    ScrieInCelula(utilizatori, u"Parola"_s, u"noua"_s);
    Apasa(u"btnSalveaza"_s);
    const QString noua = stocata();
    EXPECT_TRUE(EsteParolaInHash(noua) && ParolaEste(u"noua"_s, noua));

    Celula(utilizatori, u"Parola"_s, u"UserName"_s, u"ana"_s);
    // The cell is opened and left without typing. The changed name then forces the row to be
    // stored, and the hash must stay the same to the last character.
    Press(Qt::Key_F2), Press(Qt::Key_Return);
    ScrieInCelula(utilizatori, u"Nume"_s, u"Ana Pop"_s);
    Apasa(u"btnSalveaza"_s);
    EXPECT_EQ(stocata(), noua);

    // It is deleted only after a question.
    for (const bool da : {false, true}) {
        // The first round has no answer queued, so the question counts as a no and the hash stays.
        // In the second round it is accepted and the stored password becomes empty.
        if (da) Raspunsuri.push_back(Accepta);
        Celula(utilizatori, u"Parola"_s, u"UserName"_s, u"ana"_s);
        // A letter typed and deleted leaves an emptied cell that was really edited. That is what
        // sets it apart from the mere opening and closing above.
        Type(u"x"_s), Press(Qt::Key_Backspace), Press(Qt::Key_Return);
        EXPECT_EQ(IaMesajele(), u"Ștergeți parola utilizatorului ana?"_s);
        Apasa(u"btnSalveaza"_s);
        EXPECT_EQ(stocata(), da ? QString() : noua);
    }
}

TEST_P(Administrarea, APostsColourAndTextsAreEditedInDialogs) {
    ASSERT_TRUE(Administrare());
    TDBGrid& posturi = Grid(u"dbgPosturi"_s);
    // The column stores numbers, but the grid shows the words for them.
    EXPECT_EQ(Randuri(posturi, {u"TipCitiri"_s}).section(u'\n', 0, 2), u"Profile\nRame\nFerestre"_s);
    Celula(posturi, u"Culoare"_s, u"Cod"_s, u"2"_s);
    // The answer acts while the dialog is open, so it has to be queued before the click that opens
    // the dialog.
    Raspunsuri.push_back([](QWidget& dialog) {
        static_cast<QColorDialog&>(dialog).setCurrentColor({1, 2, 3});
        static_cast<QColorDialog&>(dialog).accept();
    });
    ApasaPunctele(posturi);
    Celula(posturi, u"CoduriManopere"_s);
    // Return starts a new line in this dialog and does not close it. The break is stored as \r\n.
    Raspunsuri.push_back([](QWidget& dialog) { Type(u"M1"_s), Press(Qt::Key_Return), Type(u"M2"_s), Accepta(dialog); });
    ApasaPunctele(posturi);
    // The next two dialogs are left by closing and by btnAnuleaza, and the text typed into them
    // must be dropped both times.
    Raspunsuri.push_back([](QWidget& dialog) { Type(u"nu"_s), dialog.close(); });
    ApasaPunctele(posturi);
    Raspunsuri.push_back([](QWidget& dialog) { Type(u"nici"_s), EnterPe(u"btnAnuleaza"_s)(dialog); });
    ApasaPunctele(posturi);
    // The memo belongs to the current post, which is still 2, so its text must be typed before the
    // move to post 8.
    Tasteaza(u"dbmUtilizatoriPermisi"_s, u"ion"_s);
    Celula(posturi, u"Nume"_s, u"Cod"_s, u"8"_s);
    Raspunsuri.push_back(Accepta);
    Navigator(u"dbgPosturi"_s, u"−"_s);
    EXPECT_EQ(IaMesajele(), u"Ștergeți rândul curent?"_s);
    // Red is in the lowest byte of the stored colour: 1 + 2*256 + 3*65536 = 197121. Post 1 is
    // queried to show that it kept its values, and post 8 gives no line because it was deleted.
    EXPECT_EQ(Proba
                  .Randuri(u"SELECT Cod, Culoare, CoduriManopere, UtilizatoriPermisi FROM {P}Posturi "
                           "WHERE Cod IN (1, 2, 8) ORDER BY Cod"_s)
                  .toStdString(),
              "1|13148280|M01|\n2|197121|M1\r\nM2|ion");
}

TEST_P(Administrarea, AFailedExportIsListedAndQueuedAgain) {
    Proba.Executa(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=500"_s);
    // Status 200 is no failure, so this offer must stay out of the list; it is the fourth number
    // in the checks below.
    Proba.Executa(u"INSERT INTO {P}IDUnicOferta (IDUnicOferta, ExportKemraSarnix) VALUES ('Z', 200)"_s);
    const auto stari = [&] {
        return Proba.Randuri(u"SELECT ExportKemraSarnix FROM {P}IDUnicOferta ORDER BY IDUnicOferta"_s);
    };
    ASSERT_TRUE(Administrare());
    Fila(u"tsEroriExport"_s);
    Apasa(u"btnKemraSarnix"_s);
    TDBGrid& lista = Grid(u"dbgfErrExportWndCode"_s);
    const QString identificatori = Randuri(lista, {u"IDUnicOferta"_s});
    // Two line breaks make three rows: the offers with 500 and not the one with 200.
    EXPECT_EQ(identificatori.count(u'\n'), 2);
    EXPECT_TRUE(Randuri(lista, {u"CodUnicOferta"_s, u"NumeFisier"_s}).contains(u"101|Oferta 101"_s))
        << Randuri(lista, {u"CodUnicOferta"_s, u"NumeFisier"_s}).toStdString();

    // Only the status can be changed.
    ScrieInCelula(lista, u"IDUnicOferta"_s, u"x"_s);
    // The current column is the identifier, so neither copying down, inserting nor deleting may do
    // anything here.
    Press(Qt::Key_F12), Press(Qt::Key_Insert), Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(Randuri(lista, {u"IDUnicOferta"_s}), identificatori);
    EXPECT_EQ(lista.DataSet()->State(), dsBrowse);

    Celula(lista, u"ExportKemraSarnix"_s, u"IDUnicOferta"_s, identificatori.section(u'\n', 0, 0));
    ScrieInCelula(lista, u"ExportKemraSarnix"_s, u"0"_s);
    EXPECT_EQ(stari(), u"0\n500\n500\n200"_s);
    // F12 copies the status to the row below, stores it and moves there. The second row follows
    // the first with 0.
    Press(Qt::Key_F12);
    EXPECT_EQ(stari(), u"0\n0\n500\n200"_s);
    // The 1 goes into the second row and is copied to the third. F12 has to store the open cell
    // first, or the second row would keep 0.
    Type(u"1"_s), Press(Qt::Key_F12); // a number that no Enter has stored yet
    EXPECT_EQ(stari(), u"0\n1\n1\n200"_s);
    ScrieInCelula(lista, u"ExportKemraSarnix"_s, u"500"_s);
    Apasa(u"btnKemraSarnix"_s);
    // After 0, 1 and 500 only the third row still counts as failed, so it alone is listed again.
    EXPECT_EQ(Randuri(lista, {u"IDUnicOferta"_s}), identificatori.section(u'\n', 2));

    // Ordered by the status the typed row moves up; the number still goes to the row that was seen below it.
    Proba.Executa(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=500"_s);
    Apasa(u"btnKemraSarnix"_s);
    lista.DataSet()->SetIndexFieldNames(u"ExportKemraSarnix"_s);
    // The order is read before anything is typed, as all four rows have the same status and their
    // order cannot be foreseen.
    const QStringList vazute = Randuri(lista, {u"IDUnicOferta"_s}).split(u'\n');
    Celula(lista, u"ExportKemraSarnix"_s, u"IDUnicOferta"_s, vazute[1]);
    Type(u"0"_s), Press(Qt::Key_F12);
    // The typed 0 sorts the second row to the top, where the former first row would now be the one
    // below it. The copy must still reach the third row, so 2 and 3 stand at 0 before 1 and 4.
    EXPECT_EQ(Randuri(lista, {u"IDUnicOferta"_s, u"ExportKemraSarnix"_s}),
              u"%2|0\n%3|0\n%1|500\n%4|500"_s.arg(vazute[0], vazute[1], vazute[2], vazute[3]));
}

TEST_P(Administrarea, ARowThatSomebodyDeletedIsToldInTheUsersLanguage) {
    Proba.Executa(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=500"_s);
    ASSERT_TRUE(Administrare());
    TDBGrid& utilizatori = Grid(u"dbgUtilizatori"_s);
    Celula(utilizatori, u"Nume"_s, u"UserName"_s, u"vechi"_s);
    // The row is deleted directly in the database while the grid still shows it, as if somebody at
    // another machine had done it.
    Proba.Executa(u"DELETE FROM {P}Utilizatori WHERE UserName='vechi'"_s);
    Raspunsuri.push_back(Accepta);
    Navigator(u"dbgUtilizatori"_s, u"−"_s);
    EXPECT_EQ(IaMesajele(), u"Ștergeți rândul curent?\nAltcineva a mutat sau a șters rândul între timp."_s);

    Fila(u"tsEroriExport"_s);
    Apasa(u"btnKemraSarnix"_s);
    TDBGrid& lista = Grid(u"dbgfErrExportWndCode"_s);
    Celula(lista, u"ExportKemraSarnix"_s);
    Proba.Executa(u"DELETE FROM {P}IDUnicOferta"_s);
    // Down leaves the row and tries to store it, but its record is gone.
    Type(u"0"_s), Press(Qt::Key_Down);
    EXPECT_EQ(IaMesajele(), u"Altcineva a mutat sau a șters rândul între timp. "
                            "Apăsați Escape în el pentru a renunța la ce ați scris."_s);
    Activeaza();
    // Escape drops the typed 0 and the row shows 500 again, though the table no longer holds it.
    // Without this way out the row could not be left.
    Press(Qt::Key_Escape);
    EXPECT_EQ(lista.DataSet()->State(), dsBrowse);
    EXPECT_EQ(lista.DataSet()->FieldByName(u"ExportKemraSarnix"_s).AsInteger(), 500);
}

TEST_P(Administrarea, TheLogIsFilteredByTheServerAndKeepsItsFilterFromYearToYear) {
    // Each year has its own log table. The doubled quote is SQL for a single one, so the stored
    // name is o'neil, and the later day has to come first in the list.
    for (const auto& [an, user, zi] : {std::tuple(u"{Y}"_s, u"ana"_s, 1),
                                       {u"{Y}"_s, u"o''neil"_s, 2},
                                       {u"{Y-1}"_s, u"ana"_s, 1},
                                       {u"{Y-1}"_s, u"o''neil jr"_s, 2}})
        Proba.Executa(
            u"INSERT INTO {P}log_%1 (Data, AppName, UserName, UserNameSecundar, IDUnicOferta, Obiect, CodBare, "
            "Actiune, MemoryUsedKB) VALUES ('%1-01-0%3', '', '%2', '', '', '', '', '', 0)"_s.arg(an, user)
                .arg(zi));
    ASSERT_TRUE(Administrare());
    Fila(u"tsLog"_s);
    TDBGrid& log = Grid(u"dbgfLog"_s);
    EXPECT_EQ(Randuri(log, {u"UserName"_s}), u"o'neil\nana"_s);
    // The row is deleted behind the program's back, so its absence after the refresh shows that
    // the table was read again.
    Proba.Executa(u"DELETE FROM {P}log_{Y} WHERE UserName='ana'"_s);
    Apasa(u"btnRefreshLog"_s);
    EXPECT_EQ(Randuri(log, {u"UserName"_s}), u"o'neil"_s);
    Control<TDBGridFilter>(u"dbgfLog"_s).Focus_edtCondJ(u"UserName"_s);
    // The condition holds a quote, which would break the query if it were put into the SQL as it
    // stands.
    Type(u"o'n"_s), Press(Qt::Key_Return);
    EXPECT_EQ(Randuri(log, {u"UserName"_s}), u"o'neil"_s);
    // Only the year is changed. That ana of the year before does not appear shows that the
    // condition still applies.
    Alege(u"cbxAnLog"_s, QString::number(Proba.Azi.Year() - 1));
    EXPECT_EQ(Randuri(log, {u"UserName"_s}), u"o'neil jr"_s);

    AcordSQL();
    Control<QPlainTextEdit>(u"MemoSQL"_s).setPlainText(u"SELECT 1"_s);
    Control(u"FormSQL"_s).close();
    // The second request must bring back the same window with its text, and not create another one
    // beside it.
    AcordSQL();
    EXPECT_EQ(F->findChildren<QWidget*>(u"FormSQL"_s).size(), 1);
    EXPECT_EQ(Control<QPlainTextEdit>(u"MemoSQL"_s).toPlainText(), u"SELECT 1"_s);
}

TEST_P(Administrarea, TheServersSettingsGoToTheMachineAndTheWebServerIsRestarted) {
    // A service manager that notes what it is told, and knows no service once the file "lipsa" exists.
    const QTemporaryDir folder;
    QFile manager(folder.filePath(u"systemctl"_s)), primite(folder.filePath(u"primite"_s));
    ASSERT_TRUE(manager.open(QIODevice::WriteOnly));
    // The script goes to its own folder first, so it finds its files wherever it is started from.
    // It appends its arguments to "primite", or prints "not found" and exits with 5 once "lipsa"
    // is there.
    manager.write("#!/bin/sh\ncd ${0%/*}\n[ -e lipsa ] && echo not found && exit 5\necho $* >>primite\n");
    manager.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    // Closing writes out what is buffered, and Linux does not execute a file that is still open
    // for writing.
    manager.close();
    // The old PATH is captured before it is changed, and it comes back even if an ASSERT leaves
    // the test early.
    const auto refa = qScopeGuard([cale = qgetenv("PATH")] { qputenv("PATH", cale); });
    // The folder goes to the front, so this systemctl is found before the real one.
    qputenv("PATH", QFile::encodeName(folder.path()) + ':' + qgetenv("PATH"));

    ASSERT_TRUE(Administrare());
    Fila(u"tsServere"_s);
    Tasteaza(u"edtPortWebServer"_s, u"8080\n"_s);
    Tasteaza(u"edtTimeoutClientSrv"_s, u"1381\n"_s); // its last digit is refused
    Tasteaza(u"MemoPrefixeLocatii"_s, u"LOC\nR"_s);
    Tasteaza(u"MemoWhiteIPList"_s, u" 10.0.0.1 "_s);
    Apasa(u"rgAfisProdLiv3"_s), Apasa(u"rgCodUnicitate1"_s), Apasa(u"cbxDoarCodBareToc"_s);
    // The save button is not pressed, so restarting has to store the settings first for the server
    // to start with them.
    Apasa(u"btnRepornesteWebServer"_s);
    TSetariConexiune masina;
    masina.Citeste(true);
    EXPECT_EQ(masina.PortWebServer, 8080);
    // 1381 was typed, but the field took no more than 138.
    EXPECT_EQ(masina.ClientSrv_SessionTimeout, 138);
    EXPECT_EQ(masina.PrefixeLocatii.ToQStringList(), (QStringList{u"LOC"_s, u"R"_s}));
    // The blanks typed around the address are gone.
    EXPECT_EQ(masina.ClientSrv_WhiteIPList, u"10.0.0.1"_s);
    EXPECT_EQ(masina.AfisProdLiv, TAfisProdLivrare::CodUnicOferta);
    EXPECT_EQ(masina.CodUnicitateGestMob, TCodUnicitateGestMob::CodUnicOferta);
    EXPECT_TRUE(masina.LaFerUsaDoarCodBareTocGestMobSrv);
    ASSERT_TRUE(primite.open(QIODevice::ReadOnly));
    // The order counts: the service is stopped before it is started again.
    EXPECT_EQ(primite.readAll(), "stop NVTalvik_WebServer\nstart NVTalvik_WebServer\n");
    // Only the existence of the copy matters to the script; its content is never read.
    primite.copy(folder.filePath(u"lipsa"_s));
    Apasa(u"btnRepornesteWebServer"_s);
    // The message joins the command that failed with what it printed, and nothing is told about a
    // start.
    EXPECT_EQ(IaMesajele(), u"systemctl stop NVTalvik_WebServer: not found"_s);

    // A machine's key that cannot be written; PostgreSQL's own port is spelled out.
    for (QDirIterator cheie(FolderSetari(rdMasina), {u"*.ini"_s}, QDir::Files, QDirIterator::Subdirectories);
         cheie.hasNext();) {
        const QString fisier = cheie.next();
        // A folder in place of the file cannot be opened for writing by anybody, while mere file
        // permissions would not stop root.
        ASSERT_TRUE(QFile::remove(fisier) && QDir().mkdir(fisier));
    }
    Fila(u"tsSetari"_s);
    Apasa(u"rbtnServer2"_s);
    // The list may hold several ports, and 0 stands for the server's usual one. It is stored as
    // 5432 next to the 7000 that was typed.
    Tasteaza(u"edtPort"_s, u"7000,0"_s);
    Fila(u"tsServere"_s);
    Apasa(u"btnSalveazaServere"_s);
    EXPECT_EQ(IaMesajele(), u"Eroare la salvare. Incercati sa porniti aplicatia cu drepturi de administrator."_s);
    // The failed save must not reset what stands in the fields.
    EXPECT_EQ(Control<QSpinBox>(u"edtPortWebServer"_s).value(), 8080);
    // The user's own settings are stored even though those of the machine could not be.
    EXPECT_EQ(TRegistru(rdUtilizator, CheieSetariNVTalvik).ReadString(u"PortNumStr"_s, {}), u"7000,5432"_s);
}

} // namespace
