// The satellite windows of a workstation, driven by codes as its main window drives them, and the windows that ask.
#include "production/client/satellites/Sateliti.h"
#include "platform/base/Exception.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/WindowEvents.h"

#include <QApplication>
#include <QBuffer>
#include <QComboBox>
#include <QDialog>
#include <QElapsedTimer>
#include <QFrame>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QTimer>
#include <gtest/gtest.h>

namespace {
using S = std::string;

// Runs the satellite windows and the asking dialogs against a test database, checking both what
// they show and what they store. Deschide logs a user in at a post, creates one satellite from the
// program's own table and connects the data module's callbacks to it. Cod then passes a code to
// the data module, whose callbacks reach the satellite, and calls DupaCod afterwards, so the tests
// follow the route of a real scan. Pictures of one solid colour let a single pixel tell which one
// is shown. Modal dialogs block their caller, so LaDialog must be scheduled before the call that
// opens one.
QByteArray Imagine(QColor culoare, QSize marime = {400, 300}) {
    QImage imagine(marime, QImage::Format_RGB32);
    imagine.fill(culoare);
    QBuffer f;
    f.open(QIODevice::WriteOnly);
    imagine.save(&f, "PNG");
    return f.data();
}

class FerestreSatelit : public testing::Test {
protected:
    FerestreSatelit() {
        SetEventErrorHandler([](const Exception& e) { ADD_FAILURE() << e.Message().toStdString(); });
    }
    ~FerestreSatelit() override { DirSalvareSetari().clear(); }

    // A post with its user logged in, and one satellite that hears what happens there.
    void Deschide(int post, const char* nume, TTipCentr centralizator = TTipCentr::Comezi) {
        // The old satellite works with the old data module and links, so it is destroyed before
        // either is replaced.
        s.reset();
        dm = Proba.Post(post);
        ASSERT_TRUE(dm->LoginNVTalvik(u"ANAparola1"_s, true));
        DirSalvareSetari() = Folder.path() + '/';
        NumeFisierSalvareSetari() = u"NVTalvikClient.INI"_s;
        // Made with new because designated initialisers in braces cannot be passed through
        // make_unique. A test that changes a link must do so after Deschide, since each call
        // builds a fresh set.
        legaturi.reset(new TLegaturiSateliti{.dmTalvikC = *dm, .Centralizator = centralizator});
        legaturi->Conecteaza = [this] { dm->VerificaConectareaLaServer(); };
        legaturi->Mesaj = [this](const QString& text, TTipDialog) { Mesaje << text; };
        // The result is used without a check, so the name must be one that Sateliti() contains.
        const auto tip = std::ranges::find_if(Sateliti(), [nume](const TTipSatelit& t) { return S(t.Nume) == nume; });
        s = tip->Creeaza(*legaturi);
        // Vizibil is a pointer to a flag in the data module, null for satellites without one. The
        // flag is raised before Porneste and before any code arrives.
        if (tip->Vizibil) dm.get()->*tip->Vizibil = true;
        s->resize(600, 400);
        s->show();
        s->Porneste();
        // These callbacks look s up when they run, so they reach whichever satellite is open at
        // that moment.
        dm->Proc_FormDiverseAfiseaza = [this] { s->ElementGasit(); };
        dm->Proc_DOC = [this](int nr) { s->ArataDocument(nr); };
        dm->Proc_PRINTDOC = [this](int nr) { s->TiparesteDocument(nr); };
        dm->Proc_ReseteazaAfisari = [this] {
            // The found element is dropped before the satellite clears its screen, so the
            // satellite meets a data module that no longer holds one.
            dm->ReseteazaCodBareGasit();
            s->Reseteaza();
        };
    }
    void Cod(const QString& cod) {
        EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(cod)) << cod.toStdString();
        s->DupaCod();
    }
    template <class T>
    T& Control(const QString& nume) {
        T* c = s->findChild<T*>(nume);
        if (!c) throw std::runtime_error("no control " + nume.toStdString());
        return *c;
    }
    void Apasa(const char* nume) { Control<QAbstractButton>(nume).click(); }
    QColor Mijloc() {
        // Lets pending layout and paint work finish before the window is grabbed.
        QApplication::processEvents();
        return s->grab().toImage().pixelColor(s->rect().center());
    }
    S Valoare(const QString& sql) { return Proba.Randuri(sql).toStdString(); }

    // Members are destroyed in reverse order: the satellite first, then its links, then the data
    // module, and the database last.
    TProbaProductie Proba{u"MySQL"_s};
    QTemporaryDir Folder;
    QStringList Mesaje;
    std::unique_ptr<TDataModuleTalvikClient> dm;
    std::unique_ptr<TLegaturiSateliti> legaturi;
    std::unique_ptr<TFormSatelit> s;
};

// Window documents stand first, those of accessories behind them: what a post shows at each button.
TEST_F(FerestreSatelit, DocumentsFollowElementButtonsAndCodes) {
    // At 900 pixels the pictures are higher than the 400 pixel window, which gives PgDown
    // something to scroll.
    Proba.Executa(u"UPDATE {P}ferestre2_{W} SET Doc1=:a, Doc2=:b"_s,
                  {u"a"_s, Imagine(Qt::red, {400, 900}), u"b"_s, Imagine(Qt::blue, {400, 900})});
    Deschide(3, "FormDocument");
    const auto& preview = *static_cast<TFormPreviewImg*>(&Control<QWidget>(u"FormPreviewImg"_s));
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());
    Cod(u"010100030001"_s);
    EXPECT_EQ(Mijloc(), QColor(Qt::red));
    EXPECT_TRUE(Control<QAbstractButton>(u"sbtnDoc1"_s).isChecked());
    Cod(u"DOC2"_s);
    EXPECT_EQ(Mijloc(), QColor(Qt::blue));
    EXPECT_TRUE(Control<QAbstractButton>(u"sbtnDoc2"_s).isChecked());
    s->PgDown();
    EXPECT_GT(preview.PozitieVerticala(), 0);
    s->PgUp();
    EXPECT_EQ(preview.PozitieVerticala(), 0);
    Apasa("sbtnDoc7"); // the post has no such document
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());
    s->ArataDocument(11);
    Apasa("sbtnDoc1");
    EXPECT_FALSE(preview.MarimeAfisata().isEmpty());
    dm->Proc_ReseteazaAfisari();
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());

    TRegistru registru(rdUtilizator, u"\\SOFTWARE\\Proba"_s);
    // With nothing stored yet, the picture is fitted to the width. A stored zoom switches to
    // piZoom instead, and the 30 written below is raised to 50.
    s->CitesteSetari(registru); // of a new workstation
    EXPECT_EQ(TFormPreviewImg::Potrivire(), piLatime);
    registru.WriteInteger(u"Prev_TrackBarPos_IMG"_s, 30);
    s->CitesteSetari(registru);
    EXPECT_EQ(TFormPreviewImg::Zoom(), 50);
    EXPECT_EQ(TFormPreviewImg::Potrivire(), piZoom);
    TFormPreviewImg::SetZoom(120);
    s->ScrieSetari(registru);
    EXPECT_EQ(registru.ReadInteger(u"Prev_TrackBarPos_IMG"_s, 0), 120);
    // The zoom is static and outlives the window, so it is put back to 100 for the tests that
    // follow.
    TFormPreviewImg::SetZoom(100);
}

TEST_F(FerestreSatelit, PicturesOfTheProfileAndNoneAfterClearing) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrImgPr='1,2,3' WHERE Cod=3"_s);
    Proba.Executa(u"UPDATE {P}profile2_{W} SET Img1=:a, Img2=:b, Img3=:c"_s,
                  {u"a"_s, Imagine(Qt::red), u"b"_s, Imagine(Qt::blue), u"c"_s, Imagine(Qt::green)});
    Deschide(3, "FormImagine1");
    Cod(u"010100030001"_s);
    EXPECT_EQ(Mijloc(), QColor(Qt::red));

    // The first scan registered a read at post 3. Setting it back to 'NO' lets the same code be
    // scanned again after the window is reopened.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='NO'"_s);
    Deschide(3, "FormImagine2");
    Cod(u"010100030001"_s);
    EXPECT_EQ(Mijloc(), QColor(Qt::blue));
    Apasa("sbtnImg3");
    EXPECT_EQ(Mijloc(), QColor(Qt::green));
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(Mijloc(), QColor(Qt::white));
}

// A column keeps the width that the user gave it in this table; other tables have their own.
TEST_F(FerestreSatelit, TablesKeepTheirColumns) {
    // An empty BlocareRescanare lets the test give the same code again and again without resetting
    // the read each time.
    Proba.Executa(u"UPDATE {P}Posturi SET NrTabPr='1', BlocareRescanare='' WHERE Cod=3"_s);
    Deschide(3, "FormTabel");
    auto& grid = static_cast<TDBGrid&>(Control<QWidget>(u"dbgTabel"_s));
    const auto coloane = [&grid] {
        QStringList text;
        for (int i = 0; i < grid.ColumnCount(); ++i)
            text << u"%1 %2"_s.arg(grid.Column(i).FieldName()).arg(grid.Column(i).Width());
        return text.join(u", "_s).toStdString();
    };
    Cod(u"010100030001"_s);
    ASSERT_EQ(grid.ColumnCount(), 2);
    grid.Column(0).SetWidth(133);
    grid.Column(1).SetWidth(77);
    // Moves the second column to the front. Cod_Mag had been given 133 and Cantitate 77, so the
    // layout to be found later is "Cantitate 77, Cod_Mag 133".
    grid.Column(1).SetIndex(0);
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(grid.DataSet(), nullptr);

    // Shows another dataset in the same grid. When the first table returns, its own widths and
    // order must come back, not those of this one.
    legaturi->TabelCuTermopane = true;
    Cod(u"010100030001"_s);
    EXPECT_EQ(grid.DataSet(), dm->uqTermFer.get());
    EXPECT_EQ(grid.DataSet()->RecordCount(), 2);
    legaturi->TabelCuTermopane = false;
    Cod(u"010100030001"_s);
    EXPECT_EQ(coloane(), "Cantitate 77, Cod_Mag 133");
    s.reset(); // stores once more
    Deschide(3, "FormTabel3Acc");
    Cod(u"010100030001"_s); // the post does not show it
    EXPECT_EQ(static_cast<TDBGrid&>(Control<QWidget>(u"dbgTabel"_s)).ColumnCount(), 0);
}

TEST_F(FerestreSatelit, BufferMarksTheSelectedWindowAndCountersShowEveryPost) {
    // Windows 1, 2 and 3 have now passed post 2. Scanning window 3 at post 3 takes it out of the
    // buffer, so two rows remain.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Post2='ion', Post2Data=NOW() WHERE CodUnicComanda=201 AND CodUnicElement IN "
        "(1,2,3)"_s);
    Deschide(3, "FormTabelBuffer");
    dm->BufferFerIntrePosturi_NrPost = 2;
    Cod(u"010100030001"_s); // waits no longer
    const auto& grid = static_cast<TDBGrid&>(Control<QWidget>(u"dbgTabel"_s));
    ASSERT_TRUE(grid.DataSet());
    ASSERT_EQ(grid.DataSet()->RecordCount(), 2);
    // Button1 acts on the current row, so window 2 is the one marked 'auto', leaving one row in
    // the list.
    grid.DataSet()->Locate(u"CodUnicElement"_s, 2);
    Apasa("Button1");
    EXPECT_EQ(Valoare(u"SELECT CodUnicElement FROM {P}ferestre_{Y} WHERE Post3='auto'"_s), "2");
    EXPECT_EQ(grid.DataSet()->RecordCount(), 1);
    // Takes the mark back behind the window's back; the row returns only when Button2 reads the
    // list again.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='NO' WHERE CodUnicElement=2"_s);
    Apasa("Button2");
    EXPECT_EQ(grid.DataSet()->RecordCount(), 2);

    Deschide(3, "FormTabelContorCitiri");
    Cod(u"010100040001"_s);
    const auto& contoare = static_cast<TDBGrid&>(Control<QWidget>(u"dbgTabel"_s));
    ASSERT_TRUE(contoare.DataSet());
    EXPECT_EQ(contoare.DataSet()->RecordCount(), 8);
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(contoare.DataSet(), nullptr);
}

// Questions 3 and 7 are the first and second row; their answers go to columns 3 and 7.
TEST_F(FerestreSatelit, QuestionnaireRegistersTheReadWithItsAnswers) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrIntreb='3,7' WHERE Cod=4"_s);
    // The two answer lists use different line ends, and the first also ends with one, which must
    // not produce an empty answer.
    Proba.Executa(u"INSERT INTO {P}IntrebariFormular (Numar, Intrebare, Raspunsuri, Lungime) VALUES (3, 'Geam?', "
                  "'Curat\r\nMurdar\r\n', 20), (7, 'Maner?', 'Alb\nMaro', 20)"_s);
    for (const char* c : {"Raspuns3", "Raspuns7"})
        if (Valoare(QString(u"SELECT COUNT(*) FROM information_schema.columns WHERE table_name LIKE 'ferestre_%' AND "
                            "column_name='%1'"_s)
                        .arg(c)) == "0")
            Proba.Executa(u"ALTER TABLE {P}ferestre_{Y} ADD %1 VARCHAR(20)"_s.arg(c));
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Raspuns3='Spart' WHERE CodUnicElement=3"_s);
    Deschide(4, "FormFormular");
    const auto verde = [this] {
        return Control<QFrame>(u"pnlOK"_s).palette().color(QPalette::Window) == QColor(0, 128, 0);
    };
    Cod(u"010100030001"_s);
    EXPECT_EQ(Control<QLabel>(u"memo0"_s).text(), "Geam?");
    EXPECT_EQ(Control<QLabel>(u"memo1"_s).text(), "Maner?");
    auto& geam = Control<QListWidget>(u"list0"_s);
    // Curat and Murdar come from the question. The stored Spart is added as a third entry and
    // selected, so opening the form does not lose it.
    ASSERT_EQ(geam.count(), 3); // the stored answer is no longer among the possible ones
    EXPECT_EQ(geam.currentItem()->text(), "Spart");

    EXPECT_FALSE(s->SaRaspunsLaToateIntrebarile());
    Apasa("btnSave");
    // Question 3 already has its stored answer but question 7 has none, so saving only shows the
    // message and the read stays 'NO'.
    EXPECT_EQ(Mesaje.join('|'), "Nu sa răspuns la toate întrebările!");
    EXPECT_FALSE(verde());
    const QString sql =
        u"SELECT Post4, Raspuns3, Raspuns7 FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3"_s;
    EXPECT_EQ(Valoare(sql), "NO|Spart|");
    // Rows count from 0, so this chooses Maro. Both questions are now answered and the panel turns
    // green.
    Control<QListWidget>(u"list1"_s).setCurrentRow(1);
    EXPECT_TRUE(verde());
    // A code that only scrolls also ends in DupaCod, which must not throw away answers that are
    // not saved yet.
    Cod(u"PGDOWN"_s); // looks at the document meanwhile
    EXPECT_TRUE(verde());
    Apasa("btnSave");
    EXPECT_EQ(Valoare(sql), "ana|Spart|Maro");

    Apasa("btnCancel");
    EXPECT_FALSE(s->findChild<QListWidget*>());
    // With no questions on the screen, nothing is left unanswered, so the result is true.
    EXPECT_TRUE(s->SaRaspunsLaToateIntrebarile());
    EXPECT_FALSE(verde());
    Cod(u"010100050000"_s); // an accessory is asked nothing
    EXPECT_FALSE(s->findChild<QListWidget*>());
}

TEST_F(FerestreSatelit, CodesAndTextsAreStoredWithTheWindow) {
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET WndCode=NULL"_s);
    Deschide(3, "FormWndCode");
    Cod(u"010100030001"_s);
    const auto culoare = [this] { return s->palette().color(QPalette::Window); };
    EXPECT_EQ(culoare(), QPalette().color(QPalette::Window));
    // The spaces on both sides must be gone in the table and in the field once the code is stored.
    Control<QLineEdit>(u"edtWndCode"_s).setText(u"  NFC-77 "_s);
    Apasa("btnOK");
    EXPECT_EQ(Valoare(u"SELECT WndCode FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3"_s),
              "NFC-77");
    EXPECT_EQ(Control<QLineEdit>(u"edtWndCode"_s).text(), "NFC-77");
    EXPECT_EQ(culoare(), QColor(0, 255, 0));
    s->Reseteaza();
    EXPECT_EQ(Control<QLineEdit>(u"edtWndCode"_s).text(), "");

    Proba.Executa(u"UPDATE {P}Posturi SET NrTextFer='20' WHERE Cod=8"_s);
    Deschide(8, "FormModifText20");
    // Set after Deschide, which makes new links, and before the code, because the text box is
    // filled when the element is shown.
    legaturi->PrefixModifText20 = u"Atentie: "_s;
    Cod(u"010100030001"_s);
    auto& text = Control<QPlainTextEdit>(u"MemoText"_s);
    EXPECT_EQ(text.toPlainText(), "Atentie: ");
    text.setPlainText(u"maner\nalb"_s);
    Apasa("btnSeteazaPeOferta");
    // One press writes the text to four windows, not just to the scanned one.
    EXPECT_EQ(Valoare(u"SELECT Text20, COUNT(*) FROM {P}ferestre2_{W} WHERE Text20<>'' GROUP BY Text20"_s),
              "maner\nalb|4");
    s->Reseteaza();
    EXPECT_EQ(text.toPlainText(), "");
}

// Ana may note something on the orders, the other user nothing. Neither changes the list of sheets here.
TEST_F(FerestreSatelit, SummarySheetsShowTheirMembersAndFollowTheUser) {
    Proba.Executa(
        u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Tip, Lungime) VALUES (1, 'Nota', 'String', 50)"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET CampuriModifCentrComenzi='Nota' WHERE UserName='ana'"_s);
    for (const char* fel : {"Comenzi", "CicluriProd"})
        Proba.Executa(u"INSERT INTO {P}Centr%1_Numar (Numar, ID) VALUES (1, 'a'), (2, 'b')"_s.arg(fel));
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(1, 201, 101, 'Oferta 101'), (2, 203, 103, 'Oferta 103'), (2, 199, 99, 'Oferta 99')"_s);
    Proba.Executa(u"INSERT INTO {P}CentrCicluriProd (Numar, CodCicluProd) VALUES (2, 7)"_s);
    {
        // The block closes this connection once the field defined above has become a real column,
        // before the satellite opens its own.
        const auto exportator = Proba.Post(3); // brings the column into the table
        const TNVTalvikTableNames& t = exportator->NVConn().TblNames();
        exportator->NVConn().ActualizeazaCampuriCentralizator(t.CentrComenzi_Campuri, t.CentrComenzi);
    }
    const auto membri = [this]() -> TDBGrid& { return static_cast<TDBGrid&>(Control<QWidget>(u"dbgCentr"_s)); };
    const auto coduri = [&](const QString& camp) {
        QStringList text;
        // Walking the rows leaves the dataset at its end, so later steps locate their row again.
        // The codes are sorted because the order of members is not checked.
        TDataSet& ds = *membri().DataSet();
        for (ds.First(); !ds.Eof(); ds.Next()) text << ds.FieldByName(camp).AsString();
        text.sort();
        return text.join(',').toStdString();
    };

    Deschide(3, "FormCentralizator");
    TDBGrid& foi = Control<TDBGridFilter>(u"dbgfListaCentr"_s).DBGrid();
    EXPECT_TRUE(foi.ReadOnly());
    EXPECT_EQ(foi.DataSet()->RecordCount(), 2);
    EXPECT_EQ(coduri(u"CodUnicComanda"_s), "199,203"); // of the last sheet
    // Moving in the list of sheets makes the lower grid load the members of the chosen sheet.
    foi.DataSet()->Locate(u"Numar"_s, 1);
    EXPECT_EQ(coduri(u"CodUnicComanda"_s), "201");
    // The next move in the list has to bring the members even though the connection is down when
    // it starts.
    dm->NVConn().SetConnected(false); // as after an error
    foi.DataSet()->Locate(u"Numar"_s, 2);
    EXPECT_EQ(coduri(u"CodUnicComanda"_s), "199,203");
    dm->NVConn().SetConnected(false);
    Apasa("btnRecalc");
    EXPECT_TRUE(dm->NVConn().Connected());
    const auto sePoateNota = [&] { return !membri().FindColumn(u"Nota"_s)->ReadOnly(); };
    EXPECT_TRUE(sePoateNota());
    membri().DataSet()->Locate(u"CodUnicComanda"_s, 203);
    membri().SetSelectedIndex(membri().FindColumn(u"Nota"_s)->Index());
    // The grid needs the focus for typing. The satellite is then destroyed with the cell still
    // being edited, and the typed text must reach the table all the same.
    ShowActive(*s), membri().setFocus();
    Type(u"gata"_s), s.reset(); // the program ends
    EXPECT_EQ(Valoare(u"SELECT Nota FROM {P}CentrComenzi WHERE CodUnicComanda=203"_s), "gata");

    Deschide(3, "FormCentralizator");
    ASSERT_TRUE(dm->LoginNVTalvik(u"VECclar3"_s, true));
    // Rights are worked out again for the open window, so the column becomes read-only without
    // reopening it.
    s->DupaLogin();
    EXPECT_FALSE(sePoateNota());
    membri().FindColumn(u"NumeFisier"_s)->SetWidth(133);
    TRegistru registru(rdUtilizator, u"\\SOFTWARE\\Proba"_s);
    s->ScrieSetari(registru);

    // Opens the other kind of sheet in between, so the width of 133 found afterwards must have
    // been kept for the orders alone.
    Deschide(3, "FormCentralizator", TTipCentr::Cicluri);
    EXPECT_EQ(coduri(u"CodCicluProd"_s), "7");
    Deschide(3, "FormCentralizator");
    EXPECT_EQ(membri().FindColumn(u"NumeFisier"_s)->Width(), 133);
}

// ---- Windows that ask --------------------------------------------------------------------------------------------------

// Runs when a dialog stands open.
void LaDialog(const std::function<void(QDialog&)>& ce) {
    // The timer fires inside the dialog's own event loop, while its caller is still blocked. If no
    // modal dialog is open yet, the function schedules itself again, so it keeps waiting until one
    // appears.
    QTimer::singleShot(0, qApp, [ce] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (dialog)
            ce(*dialog);
        else
            LaDialog(ce);
    });
}

TEST_F(FerestreSatelit, DefectNoteIsAskedForAndClosingItCountsAsOK) {
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='', TexteDefect=:t WHERE Cod=3"_s,
                  {u"t"_s, u"zgariat\nspart"_s});
    Deschide(3, "FormText");
    int intrebari = 0;
    dm->Proc_DEFECT_Info = [&](bool cuText) {
        ++intrebari;
        return FerestreModale().InfoDefect(nullptr, *legaturi, cuText);
    };
    const QString sql = u"SELECT Defect_info FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3"_s;

    Cod(u"010100030001"_s);
    // Scheduled before the DEFECT code, because that call returns only after the dialog has
    // closed.
    LaDialog([](QDialog& d) { d.close(); });
    Cod(u"DEFECT"_s);
    EXPECT_EQ(Valoare(u"SELECT COUNT(*) FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3 AND "
                      "Defect_user<>''"_s),
              "1")
        << "closing counts as OK";
    // Removes the first defect so that the second round starts from an element without one.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user=NULL, Defect_info=NULL"_s);

    Cod(u"010100030001"_s);
    LaDialog([](QDialog& d) {
        EXPECT_TRUE(d.findChild<QRadioButton*>(u"rbtnFerAccTerm"_s)->isChecked());
        auto* texte = d.findChild<QComboBox*>(u"cbxMesajPredefinit"_s);
        auto* memo = d.findChild<QPlainTextEdit*>(u"Memo1"_s);
        memo->setPlainText(u"colt"_s);
        // Setting the box from code does not emit textActivated, so the choice is signalled by
        // hand. Item 1 is "spart", and it goes on a new line below the "colt" already typed.
        Q_EMIT texte->textActivated(texte->itemText(1));
        EXPECT_EQ(memo->toPlainText(), "colt\nspart");
        d.findChild<QAbstractButton*>(u"btnOK"_s)->click();
    });
    Cod(u"DEFECT"_s);
    EXPECT_EQ(Valoare(sql), "colt\nspart");
    EXPECT_EQ(intrebari, 2);

    // Only what was found can be chosen; without a text to type the group is away.
    dm->FGasitRame.clear();
    dm->FGasitProfileUnice = u"profileunice"_s;
    LaDialog([](QDialog& d) {
        EXPECT_FALSE(d.findChild<QWidget*>(u"gbMesaj"_s)->isVisible());
        EXPECT_FALSE(d.findChild<QWidget*>(u"rbtnRama"_s)->isEnabled());
        d.findChild<QAbstractButton*>(u"rbtnProfil"_s)->click();
        d.accept();
    });
    const auto raspuns = FerestreModale().InfoDefect(nullptr, *legaturi, false);
    ASSERT_TRUE(raspuns);
    EXPECT_EQ(raspuns->Tip, TTipDefect::Profil);
}

TEST(IntarzierePornire, CountsDownOrEndsAtOnce) {
    QElapsedTimer ceas;
    ceas.start();
    LaDialog([](QDialog& d) { EXPECT_EQ(d.findChild<QLabel*>(u"Label1"_s)->text(), "1 secunde"); });
    FerestreModale().IntarzierePornire(1);
    // 950 rather than 1000 leaves some room for timer precision. restart also sets the clock to
    // zero for the second measurement.
    EXPECT_GE(ceas.restart(), 950);
    LaDialog([](QDialog& d) { d.findChild<QAbstractButton*>(u"Button1"_s)->click(); });
    FerestreModale().IntarzierePornire(30);
    // The button has to cut the 30 second delay short; three seconds is a generous limit for a
    // slow machine.
    EXPECT_LT(ceas.elapsed(), 3000);
}

} // namespace
