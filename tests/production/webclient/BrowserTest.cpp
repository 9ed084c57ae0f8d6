// The real program on a real database, worked in Chromium by keys and clicks.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "KSComponents/text/Limbi.h"
#include "production/webclient/FormaXML.h"
#include "samples/TableFiles.h"
#include "tests/production/webclient/ProbaWeb.h"
#include "tests/support/browser/TestBrowser.h"

#include <QBuffer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPainter>
#include <QPdfWriter>

using namespace ClientSrv;

namespace {

// Each test runs the service as a process of its own and works its pages through B, then reads the
// result from the page and from the database through Proba. A test begins at the login card in
// Romanian, logs in with Intra and sends codes with Scaneaza. Changes to the configuration are
// made before the page is opened or the user logs in.
class InBrowser : public testing::Test, protected TProbaWeb {
protected:
    void SetUp() override {
        Serviciu.Start();
        B.Open(Port);
        // The tests compare Romanian texts, so the language is set before anything else.
        B.Choose(u"#cbxLimba"_s, NumeLimbaNativ(u"Romana"_s));
        B.WaitForText(u".card"_s, u"Limbă"_s);
    }
    // The service must end with exit code 0, and the passwords typed in the tests must not stand
    // in what it wrote, in whatever case. A test that kills the service has to start it again
    // before it ends.
    void TearDown() override {
        EXPECT_EQ(Serviciu.Stop(), 0);
        for (const char* parola : {"parola1", "sef12345"}) EXPECT_FALSE(Serviciu.Written().toLower().contains(parola));
    }

    // One scanned code carries the user's three letters followed directly by the password. The
    // login page must be open. The name label exists only on the main page, so waiting for it
    // means that the login is complete.
    void Intra(const QString& cod = u"ANAparola1"_s) {
        B.Choose(u"#cbxDenConfig"_s, u"Ecran web"_s);
        B.Scan(cod);
        B.WaitFor(u"#lblNumeUser"_s);
    }
    void Iesi() {
        B.Click(u"#btnLogout"_s);
        B.WaitFor(u"#cbxDenConfig"_s);
    }
    // The input field carries the outcome in data-stare: acceptat, refuzat, or citire while a code
    // has had no answer yet. Returning after this state appears lets the caller read the database
    // at once.
    void Scaneaza(const QString& cod, const QString& stare = u"acceptat"_s) {
        B.Scan(cod);
        B.WaitFor(u"#edtInput[data-stare=%1]"_s.arg(stare));
    }
    // The name is pasted into the script as it is, so a path such as dataset.stare works too. The
    // value always comes back as text; sizes need toInt.
    QString Proprietate(const QString& selector, const QString& nume) {
        return B.Run(u"return String(await page.$eval(%1, (e) => e.%2));"_s.arg(B.Quoted(selector), nume)).toString();
    }
    // Takes a JavaScript expression that is evaluated in the page again and again until it is
    // true.
    void Asteapta(const QString& conditie) { B.Run(u"await page.waitForFunction(() => %1);"_s.arg(conditie)); }
    // Rows are counted from 0 here and from 1 by nth-child, so row 1 becomes nth-child(2). The
    // column is the number in the field name, not the place on the screen, and stays valid when
    // columns are hidden.
    static QString Celula(const QString& grid, int rand, int coloana) {
        return u"[data-grid=%1] .tabulator-row:nth-child(%2) [tabulator-field=c%3]"_s.arg(grid).arg(rand + 1).arg(
            coloana);
    }
    static QString Titlu(const QString& grid, const QString& text) {
        return u"[data-grid=%1] .tabulator-col:has-text('%2')"_s.arg(grid, text);
    }
    // The input exists only after the click has opened the cell's editor. Enter stores the text,
    // and the last wait makes sure the cell shows it before the next cell is opened.
    void ScrieInCelula(const QString& celula, const QString& text) {
        B.Click(celula);
        B.Run(u"await page.locator(%1).fill(%2);"_s.arg(B.Quoted(celula + u" input"_s), B.Quoted(text)));
        B.Type(u"\n"_s);
        B.WaitForText(celula, text);
    }

    // Declared before the browser, so the browser is closed first at the end.
    TTestService Serviciu{QStringLiteral(NV_PROGRAM), Port};
    TTestBrowser B;
};

TEST_F(InBrowser, AnOperatorLogsInScansCancelsAndLeaves) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrTabPr='1' WHERE Cod=3"_s);
    B.Open(Port);
    B.WaitFor(u"#cbxDenConfig"_s);
    // A wrong password is refused on the login page, and the right code can follow without any
    // other step.
    B.Scan(u"ANAgresit"_s);
    B.WaitFor(u"#edtInput[data-stare=refuzat]"_s);
    B.Screenshots(u"login"_s);
    Intra();
    B.WaitForText(u"#lblNumeUser"_s, u"ana (Ana)"_s);
    B.WaitUntilGone(u"#btnSetari"_s);

    // In these window codes the middle group of four digits is the number of the element: 0101
    // 0003 0001 is element 3.
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Fereastra(3), u"ana"_s);
    B.WaitFor(u"[data-part=document] img"_s);
    B.WaitFor(u"[data-part=img1] img"_s);
    B.WaitForText(u"[data-grid=dbgTabel]"_s, u"T60"_s);
    B.WaitForText(u"#lblNrFerAzi"_s, u"Ferestre: 1/zi, 1/lună"_s);
    B.Screenshots(u"implicit"_s);

    const QString primul = Proprietate(u"[data-part=document] img"_s, u"src"_s);
    Scaneaza(u"DOC2"_s);
    // Codes count documents from 1 and the page from 0, so DOC2 presses the button with index 1.
    // The different image source shows that the picture changed too, not just the button.
    B.WaitFor(u"[data-part=document] [data-index='1'][aria-pressed=true]"_s);
    EXPECT_NE(Proprietate(u"[data-part=document] img"_s, u"src"_s), primul);

    // What follows LOC is stored as the location of the window scanned last, together with the
    // user.
    Scaneaza(u"LOCRaft 7"_s);
    EXPECT_EQ(Fereastra(3, u"Locatie, Locatie_user"_s), u"Raft 7|ana"_s);
    Scaneaza(u"CANCEL"_s);
    B.WaitForText(u"#pnlMesajMare"_s, u"Fereastra 2 - ANULAT"_s);
    // NO stands for a window that nobody has recorded at this post; cancelling must bring it back
    // to that.
    EXPECT_EQ(Fereastra(3), u"NO"_s);
    Scaneaza(u"019999999999"_s, u"refuzat"_s);
    B.WaitForText(u"#pnlMesajMare"_s, u"Cod bare negăsit!"_s);
    B.Screenshots(u"negasit"_s);

    B.Scan(u"LOGOFF"_s);
    B.WaitFor(u"#cbxDenConfig"_s);
    // After logging off, a window code must be refused and leave the database as it was.
    Scaneaza(u"010100010001"_s, u"refuzat"_s);
    EXPECT_EQ(Fereastra(1), u"NO"_s);
    // The chosen configuration is remembered in a cookie; the password must not be in any.
    EXPECT_EQ(B.Cookie(u"NVTalvik_ClientSrv_CodConfig"_s), u"WEB"_s);
    EXPECT_FALSE(B.Run(u"return JSON.stringify(await context.cookies());"_s).toString().contains(u"parola1"_s));
}

// The field is red, and the reason stands below the documents.
TEST_F(InBrowser, WhatIsNotDoneNeverLooksDone) {
    Intra();
    const auto refuzat = [this](const QString& cod, const QString& motiv) {
        Scaneaza(cod, u"refuzat"_s);
        B.WaitForText(u"#pnlMesajJos"_s, motiv);
    };
    // Nothing has been scanned since the login, so there is nothing to cancel.
    refuzat(u"CANCEL"_s, u"Scanați întâi un element!"_s);
    Scaneaza(u"010100030001"_s);
    B.WaitUntilGone(u"#pnlMesajJos"_s);
    // No print agent runs in this test. The refusal must leave the document on the screen.
    refuzat(u"PRINTDOC1"_s, u"Programul de tipărire nu răspunde!"_s);
    B.WaitFor(u"[data-part=document] img"_s);
    B.Screenshots(u"refuzat"_s);
    Scaneaza(u"DOC2"_s);
    B.WaitUntilGone(u"#pnlMesajJos"_s);
    // Written straight to the database, as if another user had reported the defect meanwhile. The
    // scan must name that user and record nothing.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user='ion', Defect_info='spart' WHERE CodUnicElement=4"_s);
    refuzat(u"010100040001"_s, u"DEFECT - ion"_s);
    EXPECT_EQ(Fereastra(4), u"NO"_s);
}

TEST_F(InBrowser, CodesArriveWholeOnceAndInOrder) {
    Intra();
    // Notes the code of each scan request that leaves the page. The listener must be in place
    // before the first key, and what is put in kept is still there for later calls of Run.
    B.Run(uR"(kept.coduri = [];
              page.on("request", (r) => r.url().endsWith("/event") && r.postDataJSON().name === "newbarcode" &&
                                        kept.coduri.push(r.postDataJSON().args.barcode));)"_s);
    QStringList trimise;
    // With the page's clock stopped, no pause between keys can end a code, however slowly the test
    // machine sends them.
    B.StopClock();
    for (const int ms : {0, 5, 30}) {
        // Two codes for each speed, one of digits and one with mixed case and a dash: 5 ms gives
        // 019900000005 and T019900Ab-5.
        trimise << u"0199000000%1"_s.arg(ms, 2, 10, QChar(u'0')) << u"T019900Ab-%1"_s.arg(ms);
        B.SendKeys(trimise.last(2).join(u'\n') + u'\n', ms);
    }
    B.SendKeys(u"010100030001"_s); // a reader that sends no Enter
    // The last code has no Enter, so only the running clock can end it.
    B.StartClock();
    B.WaitFor(u"#edtInput[data-stare=acceptat]"_s);
    EXPECT_EQ(B.Run(u"return kept.coduri;"_s).toVariant().toStringList(), trimise << u"010100030001"_s);
    // Three speeds with two unknown codes each make six entries.
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}log_{Y} WHERE Actiune='CodBareNegasit'"_s), u"6"_s);
    EXPECT_EQ(Citiri(), u"010100030001"_s);
}

// The page that is there when a code is scanned may have gone when its turn comes.
TEST_F(InBrowser, CodesOutliveThePageOnWhichTheyAreScanned) {
    B.Choose(u"#cbxDenConfig"_s, u"Ecran web"_s);
    // Holds back the first request, which is the login, so that keys can be sent while the login
    // page is still waiting.
    B.Run(u"await page.route('**/event', (login) => (kept.login = login), {times: 1});"_s);
    B.StopClock();
    B.SendKeys(u"ANAparola1\n0101"_s, 30);
    // The loop waits until the request has been caught; only then can it be let through.
    B.Run(u"while (!kept.login) await page.waitForTimeout(10); await kept.login.continue();"_s);
    B.WaitFor(u"#lblNumeUser"_s); // the main page opens in the middle of the window's code
    B.SendKeys(u"00030001\n"_s, 30);
    B.WaitForText(u"#edtInput[data-stare=acceptat]"_s, u"010100030001"_s);
    // Had the two halves been taken as separate codes, they would be logged here as not found.
    EXPECT_EQ(Proba.Randuri(u"SELECT CodBare FROM {P}log_{Y} WHERE Actiune='CodBareNegasit'"_s), QString());

    B.Run(u"await context.setOffline(true);"_s);
    // Scanned without a connection: one user leaves, another logs in and scans two windows. The
    // codes must wait and then run in this order.
    for (const QString& cod : {u"LOGOFF"_s, u"VECclar3"_s, u"010100040001"_s, u"010100010001"_s}) B.Scan(cod);
    B.StartClock();
    B.WaitForText(u"#trouble"_s, u"Serverul nu răspunde"_s);
    B.Run(u"await context.setOffline(false);"_s);
    B.WaitForText(u"#edtInput[data-stare=acceptat]"_s, u"010100010001"_s);
    // The last two readings belong to the second user, which proves that the logoff and login were
    // carried out before them.
    EXPECT_EQ(Proba.Randuri(u"SELECT CodBare, UserName FROM {P}log_{Y} WHERE Actiune='InregistreazaCitirea'"_s),
              u"010100030001|ana\n010100040001|vechi\n010100010001|vechi"_s);
}

TEST_F(InBrowser, TheNextCodeClosesAMessage) {
    // Only one user may work at this post, so the first badge brings up a message. The second one
    // must get through without anyone closing it.
    Proba.Executa(u"UPDATE {P}Posturi SET UtilizatoriPermisi='ana' WHERE Cod=3"_s);
    B.Choose(u"#cbxDenConfig"_s, u"Ecran web"_s);
    B.Scan(u"VECclar3"_s);
    B.WaitFor(u"#message"_s);
    B.Scan(u"ANAparola1"_s);
    B.WaitForText(u"#lblNumeUser"_s, u"ana"_s);
    B.WaitUntilGone(u"#message"_s);
}

TEST_F(InBrowser, AnOpenListIsWorkedByKeysAndAScanOverItLogsIn) {
    B.Click(u"#cbxDenConfig"_s);
    B.Run(u"await page.keyboard.press('End'); await page.keyboard.press('Enter');"_s); // "Ecran web"
    // The list is open again while the badge is scanned, and its letters could pick another entry.
    // Reaching post 3 shows that they went to the login and the choice was kept.
    B.Click(u"#cbxDenConfig"_s);
    B.Scan(u"ANAparola1"_s);
    B.WaitForText(u"#lblPost"_s, u"Post 3: Asamblare"_s);
}

TEST_F(InBrowser, LongCodesShowWholeInNarrowWindowsToo) {
    Intra();
    for (const int latime : {1024, 700, 400}) {
        B.Resize({latime, 800});
        // The code is unknown, so it is refused, but it stays in the field and can be measured.
        Scaneaza(u"T0199000300001"_s, u"refuzat"_s);
        const QString camp = u"#edtInput"_s;
        // A scroll size no larger than the visible size means that nothing is cut off. Both
        // directions are checked, since a code could overflow sideways or by wrapping into more
        // lines.
        EXPECT_LE(Proprietate(camp, u"scrollWidth"_s).toInt(), Proprietate(camp, u"clientWidth"_s).toInt()) << latime;
        EXPECT_LE(Proprietate(camp, u"scrollHeight"_s).toInt(), Proprietate(camp, u"clientHeight"_s).toInt()) << latime;
    }
}

// At a typist's speed nothing but Enter ends a code; a scanner's code counts alone.
TEST_F(InBrowser, CodesAreTypedByHandAndAStrayKeyHarmsNoScan) {
    B.Choose(u"#cbxDenConfig"_s, u"Ecran web"_s);
    B.StopClock();
    // At 120 ms a key the code counts as typed by hand, so it is still being read when the last
    // letter is in.
    B.SendKeys(u"ANAparola1"_s, 120);
    EXPECT_EQ(Proprietate(u"#edtInput"_s, u"dataset.stare"_s), u"citire"_s);
    B.SendKeys(u"\n"_s);
    B.WaitForText(u"#lblPost"_s, u"Post 3: Asamblare"_s);

    // A stray letter before logging out must not be carried over to the front of the next badge.
    B.SendKeys(u"x"_s, 120);
    Iesi();
    B.SendKeys(u"ANAparola1\n"_s, 120);
    B.WaitForText(u"#lblPost"_s, u"Post 3: Asamblare"_s);

    // The slow x is followed by a fast code. The two must not be joined: the x is dropped, and the
    // window is accepted once the clock runs.
    B.SendKeys(u"x"_s, 120);
    B.SendKeys(u"010100030001"_s); // without Enter
    B.StartClock();
    B.WaitFor(u"#edtInput[data-stare=acceptat]"_s);
    EXPECT_EQ(Fereastra(3), u"ana"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT CodBare FROM {P}log_{Y} WHERE Actiune='CodBareNegasit'"_s), QString());
}

TEST_F(InBrowser, ThePanelsThatWriteStoreWhatIsTyped) {
    // The panels are set before the page is opened and the user logs in, so that the main page is
    // built with them.
    SeteazaForma({tpModifLocatie, tpWndCode, tpModifText20});
    B.Open(Port);
    Intra();
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Proprietate(u"[data-part=locatie] textarea"_s, u"value"_s), u"R1"_s);
    B.Fill(u"[data-part=locatie] textarea"_s, u"Șopron"_s);
    // Typing in the panel must take away the accepted state that the scan left, before the text is
    // stored.
    B.WaitUntilGone(u"#edtInput[data-stare=acceptat]"_s);
    B.Click(u"[data-part=locatie] button"_s);
    B.Fill(u"[data-part=text20] textarea"_s, u"Atenție la prag"_s);
    B.Click(u"[data-click=peOferta]"_s);

    B.Run(u"await page.dragAndDrop('.splitter', '[data-part=wndCode]');"_s); // away from the text beside it
    // After this code the panel waits for the next one and takes it as the value, not as an
    // element to look up. The third code stores it, with its upper and lower case letters kept.
    Scaneaza(u"WNDCODEREAD"_s);
    B.WaitFor(u"[data-part=wndCode][data-stare=wcrRead]"_s);
    Scaneaza(u"04a1B2c3"_s);
    Scaneaza(u"WNDCODEOK"_s);
    B.WaitFor(u"[data-part=wndCode][data-stare=wcrOK]"_s);
    B.Screenshots(u"panouri-scriere"_s);
    EXPECT_EQ(Fereastra(3, u"Locatie, WndCode"_s), u"Șopron|04a1B2c3"_s);
    // The text was stored for the whole offer, hence four rows. The pattern allows for something
    // in front of the typed text.
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}ferestre2_{W} WHERE Text20 LIKE '%Atenție la prag'"_s), u"4"_s);
}

TEST_F(InBrowser, ThePanelsThatShowFollowTheScanAndShowNamesAsText) {
    // The names contain markup that would run or load something if it were put in the page as
    // HTML. Post5 is filled for elements 1 and 4 so that they appear in the buffer.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Denumire='<script>x()</script><img src=x>', Post5='ion', Post5Data=Data "
                  "WHERE CodUnicOferta=101 AND CodUnicElement IN (1, 4)"_s);
    Proba.Executa(
        u"UPDATE {P}ConfigClient SET Urmarire_ListaOf='X', Urmarire_ListaDesenFer='X', Urmarire_DetaliiFer='X', "
        "Urmarire_ListaAcc='X'"_s);
    // The panel types of one form, and for each selector a text that must show up in it after the
    // scan.
    struct TCaz {
        std::vector<int> Tipuri;
        std::vector<std::array<QString, 2>> Texte;
    };
    const TCaz cazuri[] = {
        {{tpText, tpImagine2, tpTabTermFer},
         {{u"[data-part=text]"_s, u"Text fereastra 2"_s}, {u"[data-grid=dbgTabelTermFer]"_s, u"24 Clar"_s}}},
        {{tpTabBuffer, tpTabFerRamase},
         {{u"[data-grid=dbgTabBuffer]"_s, u"<script>x()</script>"_s},
          {u"[data-grid=dbgTabFerRamase]"_s, u"Oferta 103"_s}}},
        {{tpTabContorCitiri, tpFormular}, {{u"[data-grid=dbgTabContorCitiri]"_s, u"ana"_s}}},
        {{tpUrmarire, tpImagine1},
         {{u"[data-grid=dbgfOferte]"_s, u"Oferta 101"_s}, {u"[data-grid=dbgAccesorii]"_s, u"Cheie"_s}}}};
    for (const TCaz& caz : cazuri) {
        SeteazaForma(caz.Tipuri);
        // The form is rebuilt for each case by opening the page and logging in again.
        B.Open(Port);
        Intra();
        Scaneaza(u"010100030001"_s);
        B.Screenshots(u"panouri-%1"_s.arg(caz.Tipuri.front()));
        for (const auto& [selector, text] : caz.Texte) B.WaitForText(selector, text);
        // Gives window 3 back, since the next case scans it again.
        Scaneaza(u"CANCEL"_s);
    }
    // Puts the focus into a date field, which takes digits. The scan that follows must still be
    // read as a code.
    B.Run(
        u"await page.evaluate(() => { const data = document.querySelector('[type=date]'); data.disabled = false; data.focus(); });"_s);
    Scaneaza(u"010100040001"_s); // is no date
    Scaneaza(u"CANCEL"_s);
    // The name is shown letter by letter, tags included.
    B.WaitForText(u"#pnlMesajMare"_s, u"<script>x()</script><img src=x> - ANULAT"_s);
}

TEST_F(InBrowser, TheAccessoriesAndTheReportShowAndTheReportLeavesTheScannerAlone) {
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    {
        QPdfWriter scriitor(&pdf);
        QPainter(&scriitor).drawText(500, 500, u"Optimizare 7: 12 bare"_s);
    }
    // The table's name depends on the current date and the test may have to create it, so it is
    // dropped at the end.
    const QString optimizari = TDataModuleTalvikClient::NumeTabelOptimizari(TDateTime::Now());
    Proba.Executa(
        u"CREATE TABLE IF NOT EXISTS %1 (NrFisierCNC INTEGER, NrOpti INTEGER, Opti_NDR BYTEA)"_s.arg(optimizari));
    Proba.Executa(u"INSERT INTO %1 (NrFisierCNC, NrOpti, Opti_NDR) VALUES (7, 1, :R)"_s.arg(optimizari),
                  {u"R"_s, ArhiveazaStreamZip(pdf.data())});
    Proba.Executa(u"UPDATE {P}Posturi SET NrTabPr='1,3' WHERE Cod=3"_s);
    Proba.Executa(u"UPDATE {P}profile2_{W} SET Tab3=:T"_s,
                  {u"T"_s, NestedTable(u";Cod_Mag:W50,Denumire:W50,Cantitate:F;GLF,Glaf exterior,1.5;PLS,Plasă,2"_s)});
    SeteazaForma({tpTab3Acc, tpRaportOpti});
    B.Open(Port);
    Intra();
    Scaneaza(u"010100030001"_s);
    // Row and column are counted from 0: the second accessory and its second column, Denumire.
    B.WaitForText(Celula(u"dbgTabel3Acc"_s, 1, 1), u"Plasă"_s);
    B.WaitFor(u"#uURLfOptiPDF[src^=blob]"_s);
    B.Run(
        u"while (!page.frames().some((f) => f.url().startsWith('chrome-extension:'))) await page.waitForTimeout(50);"_s); // the viewer
    B.Screenshots(u"raport"_s);

    // The click gives the viewer the focus. The scan after it must still reach the page: window 4
    // is recorded, and the old report is cleared.
    B.Click(u"#uURLfOptiPDF"_s);
    B.Run(u"await page.waitForTimeout(500);"_s);
    B.Scan(u"010100040001"_s); // of a cutting file without a report
    B.WaitFor(u"#uURLfOptiPDF[src='about:blank']"_s);
    EXPECT_EQ(Fereastra(4), u"ana"_s);
    Proba.Executa(u"DROP TABLE "_s + optimizari);
}

TEST_F(InBrowser, TheBufferIsSortedTrimmedAndMarkedAndTheDocumentTurned) {
    // Each window is finished as many minutes after Data as its element number, so the rows have a
    // fixed order by time.
    const QString sudate =
        u"UPDATE {P}ferestre_{Y} SET Post5='ion', Post5Data=Data + INTERVAL '1 minute' * CodUnicElement "
        "WHERE CodUnicOferta=101 AND CodUnicElement IN (%1)"_s;
    const QString grid = u"dbgTabBuffer"_s;
    Proba.Executa(sudate.arg(u"1, 3, 4"_s)); // the third one is scanned now
    Proba.Executa(u"UPDATE {P}ferestre2_{W} SET Text20='7'"_s);
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Denumire='Balcon' WHERE CodUnicOferta=101 AND CodUnicElement=4"_s);
    B.Open(Port);
    Intra();
    Scaneaza(u"010100030001"_s);
    // Window 3 leaves the buffer when it is scanned, so window 1 is in row 0 and window 4, named
    // Balcon, in row 1.
    B.WaitForText(Celula(grid, 1, 1), u"Balcon"_s);
    B.WaitForText(Celula(grid, 0, 3), u"7"_s); // no box, short as it is
    B.WaitFor(Titlu(grid, u"Fișier"_s));
    B.Click(Titlu(grid, u"Denumire"_s));
    // Sorted by name, Balcon moves from the second row to the first.
    B.WaitForText(Celula(grid, 0, 1), u"Balcon"_s);

    B.Run(u"await page.click(%1, {button: 'right'});"_s.arg(B.Quoted(Titlu(grid, u"Denumire"_s))));
    B.Click(u".tabulator-menu-item:has-text('Fișier')"_s);
    B.WaitUntilGone(Titlu(grid, u"Fișier"_s));

    B.Click(Celula(grid, 0, 1));
    B.Click(u"[data-click=marcheaza]"_s);
    B.WaitUntilGone(Celula(grid, 1, 1));
    // The marked window is recorded under the user auto; the row that was not selected keeps NO.
    EXPECT_EQ(Fereastra(4) + u' ' + Fereastra(1), u"auto NO"_s);
    // Window 2 is finished only now, so the second row can come only from the refresh.
    Proba.Executa(sudate.arg(2));
    B.Click(u"[data-click=reimprospateaza]"_s);
    B.WaitFor(Celula(grid, 1, 1));

    const QString document = u"document.querySelector('.document')"_s;
    Scaneaza(u"PGDOWN"_s);
    // A page down moves by the visible height less 30 pixels, so some of the old view stays: a
    // view of 600 scrolls to 570.
    Asteapta(u"%1.scrollTop === %1.clientHeight - 30"_s.arg(document));
    Scaneaza(u"PGUP"_s);
    Asteapta(document + u".scrollTop === 0"_s);

    B.Open(Port); // another session
    Intra();
    Scaneaza(u"010100010001"_s);
    // The visible title is awaited first. Before the grid is built, the hidden column would be
    // missing in any case and the next check would prove nothing.
    B.WaitFor(Titlu(grid, u"Denumire"_s));
    B.WaitUntilGone(Titlu(grid, u"Fișier"_s));
}

TEST_F(InBrowser, ANewConfigurationGetsASoundAndAPostItsTexts) {
    PermiteAdmin();
    Intra(u"ADMsef12345"_s);
    B.Click(u"#btnSetari"_s);
    B.Click(u"[data-click=adauga]"_s);
    // Row 3 is the new one. Its columns take the code, the name and the number of the post.
    for (const auto& [coloana, text] : {std::pair(0, u"NOU"_s), {1, u"Zona nouă"_s}, {2, u"3"_s}})
        ScrieInCelula(Celula(u"dbgConfigClient"_s, 3, coloana), text);
    const auto incarca = [this](int octeti) {
        B.Run(
            u"await page.setInputFiles('#fisier', {name: 'bip ș.wav', mimeType: 'audio/wav', buffer: Buffer.alloc(%1)});"_s
                .arg(octeti));
    };
    // 5 MiB is refused and 4 MiB is taken, so the limit lies from 4 up to below 5. The name with a
    // space and a letter outside ASCII is part of the test.
    incarca(5 << 20);
    B.WaitForText(u"#message"_s, u"prea mare"_s);
    B.Click(u"#message button"_s);
    incarca(4 << 20);
    // The field is filled when the upload is through; leaving earlier could lose the sound.
    Asteapta(u"document.querySelector('#FisierSunetOK').value"_s);

    B.Click(u"[data-tab=tabAjustareDoc]"_s);
    B.Click(u"[data-grid=dbgPosturi] .tabulator-row:has-text('Asamblare') .tabulator-cell >> nth=0"_s);
    B.Click(u"[data-tab=tabTexteSup]"_s);
    B.Click(u"[data-click=adaugaText]"_s);
    ScrieInCelula(Celula(u"dbgTexteSup"_s, 0, 0), u"2"_s);
    B.Click(Celula(u"dbgTexteSup"_s, 0, 1));
    // This column is edited by choosing from a list, so ScrieInCelula cannot fill it.
    B.Click(u".tabulator-edit-list-item:has-text('time')"_s);
    ScrieInCelula(Celula(u"dbgTexteSup"_s, 0, 2), u"40"_s);
    B.Click(u"[data-click=salveazaTexte]"_s);
    B.Screenshots(u"setari-texte"_s);
    B.Click(u"#btnInchide"_s);
    Iesi();
    // Reads the post anew from the database, so the check covers what was stored and not what the
    // page shows.
    const auto post = Proba.Post(3);
    const TDataSet& texte = *post->Post.cdsTexteSup;
    ASSERT_EQ(texte.RecordCount(), 1);
    EXPECT_EQ(u"%1 %2 %3"_s.arg(texte.Fields(0).AsString(), texte.Fields(1).AsString(), texte.Fields(2).AsString()),
              u"2 time 40"_s);

    // Playing is replaced by noting the address of the sound. It must be an ordinary function,
    // since in an arrow function this would not be the audio element.
    B.Run(
        u"await page.evaluate(() => { HTMLAudioElement.prototype.play = async function () { window.sunet = this.src; }; });"_s);
    B.Choose(u"#cbxDenConfig"_s, u"Zona nouă"_s);
    B.Scan(u"ANAparola1"_s);
    B.WaitFor(u"#lblNumeUser"_s);
    Scaneaza(u"019999999999"_s, u"refuzat"_s);
    // A refused scan must not play the sound for an accepted one.
    Asteapta(u"!window.sunet"_s);
    Scaneaza(u"010100030001"_s);
    // The whole file must come back: 4 << 20 is 4194304 bytes.
    EXPECT_EQ(B.Run(u"return page.evaluate(async () => (await (await fetch(window.sunet)).blob()).size);"_s), 4 << 20);
}

TEST_F(InBrowser, ALayoutAndSettingsAreThereAfterTheNextLogin) {
    PermiteAdmin();
    Intra(u"ADMsef12345"_s);
    B.Click(u"#btnSetari"_s);
    B.Click(u"[data-grid=dbgConfigClient] .tabulator-row:has-text('Ecran web') .tabulator-cell >> nth=0"_s);
    B.WaitFor(u"#DoiUtilizatoriSimultan:checked"_s);
    B.Screenshots(u"setari"_s);
    B.Click(u"#btnModifica"_s);
    B.Click(u"#btnVertical"_s);
    // Splitting the form gives a side panel and a centre panel. The side one has a region and a
    // size, here a quarter of the height at the top.
    B.Click(u"#arbore button:has-text('SidePanel')"_s);
    B.Choose(u"#cbxPanelType"_s, u"Text"_s);
    B.Choose(u"#cbxRegion"_s, u"Sus"_s);
    B.Fill(u"#edtMarime"_s, u"25"_s);
    B.Click(u"#arbore button:has-text('CenterPanel')"_s);
    // The centre has no region to choose. Its list being gone shows that the other panel is now
    // selected and the next choice goes there.
    B.WaitUntilGone(u"#cbxRegion"_s);
    B.Choose(u"#cbxPanelType"_s, u"Document"_s);
    B.WaitForText(u"#pnlBaza"_s, u"Document"_s);
    B.Screenshots(u"editor"_s);
    B.Click(u"#btnOK"_s);

    B.Click(u"[data-tab=tabAjustareDoc]"_s);
    B.Click(u"[data-grid=dbgPosturi] .tabulator-row:has-text('Asamblare') .tabulator-cell >> nth=0"_s);
    // The values below belong to the current post, so its row must be current before they are
    // typed.
    B.WaitFor(u"[data-grid=dbgPosturi] .current:has-text('Asamblare')"_s);
    B.Fill(u"#edtSus"_s, u"12"_s);
    B.Click(u"#btnAplica"_s);
    B.Screenshots(u"setari-documente"_s);
    B.Click(u"[data-tab=tabSetariGeneraleLoc]"_s);
    // The semicolon and the letters outside ASCII must survive being stored and read back in
    // another session.
    B.Fill(u"#edtStatie"_s, u"Masă 2; nouă"_s);
    B.Screenshots(u"setari-locale"_s);
    B.Click(u"[data-tab=tabSetariGeneraleSrv]"_s);
    B.Fill(u"#edtCoeficient"_s, u"2.5"_s);
    B.Screenshots(u"setari-server"_s);
    B.Click(u"#btnInchide"_s);
    Iesi();

    B.Open(Port); // another session
    B.WaitForText(u"#cbxDenConfig"_s, u"Ecran web"_s);
    B.Scan(u"ANAparola1"_s);
    B.WaitFor(u"#lblNumeUser"_s);
    Scaneaza(u"010100030001"_s);
    B.WaitForText(u"[data-part=text]"_s, u"Text fereastra 2"_s);
    B.WaitFor(u"[data-part=document] img"_s);
    // The text panel was given 25 percent, so four times its height is about that of the form: 200
    // of 800. After multiplying, a tolerance of 8 allows two pixels in the panel.
    EXPECT_NEAR(Proprietate(u"[data-part=text]"_s, u"offsetHeight"_s).toInt() * 4,
                Proprietate(u"#pnlFormaXML"_s, u"offsetHeight"_s).toInt(), 8);
    EXPECT_EQ(Fereastra(3, u"Post3Statie"_s), u"Masă 2; nouă"_s);
    EXPECT_EQ(Proba.Post(3)->CoefMulAfisCitiri, 2.5);
    // The 12 typed for the top is stored as the third of the four borders, and no other post has
    // been changed.
    EXPECT_EQ(Proba.Randuri(u"SELECT Cod, DocFerBorder FROM {P}Posturi WHERE DocFerBorder<>''"_s), u"3|0 0 12 0"_s);
}

TEST_F(InBrowser, DocumentsGoToThePrintAgent) {
    // The agent's port is fixed, so it gets an address of its own.
    const QString gazda = u"127.1.%1.%2"_s.arg(Port / 256).arg(Port % 256);
    // Stands in for the print agent. Asked for its settings, it sends the printer names as
    // hexadecimal UTF-16, one to a line; any other message is kept as the print job. Both promises
    // are made before the login, so no connection is missed, and the cookie tells the page where
    // the agent is.
    B.Run(uR"(const { wsServer } = (await import("playwright-core/lib/utilsBundle")).default;
              kept.agent = new wsServer({ host: "%1", port: 56001 });
              kept.conectat = new Promise((gata) => kept.agent.on("connection", gata));
              kept.tiparit = new Promise((gata) => kept.agent.on("connection", (socket) => socket.on("message", (text) => {
                  const PrnList = Buffer.from("Birou\r\nEtichete ș\r\n", "utf16le").toString("hex").toUpperCase();
                  if (JSON.parse(text).action === "GetSettings") socket.send(JSON.stringify({ action: "settings", PrnList }));
                  else gata(String(text));
              })));
              await context.addCookies([{ name: "NVTalvik_ClientSrv_PrinterSrv", value: "%1", url: page.url() }]);)"_s
              .arg(gazda));
    PermiteAdmin();
    Intra(u"ADMsef12345"_s);
    // The printers can be listed in the settings only after the agent has been reached.
    B.Run(u"await kept.conectat;"_s);
    B.Click(u"#btnSetari"_s);
    B.Click(u"[data-tab=tabSetariGeneraleLoc]"_s);
    B.Choose(u"#cbxImprimanta2"_s, u"Etichete ș"_s);
    B.Click(u"#btnInchide"_s);
    B.WaitUntilGone(u"#btnInchide"_s);

    Scaneaza(u"010100010001"_s);
    Scaneaza(u"PRINTDOC2"_s);
    Scaneaza(u"PRINTDOC7"_s, u"refuzat"_s);
    B.WaitForText(u"#pnlMesajJos"_s, u"Elementul nu are documentul 7!"_s);
    const QJsonObject mesaj =
        QJsonDocument::fromJson(B.Run(u"return await kept.tiparit;"_s).toString().toUtf8()).object();
    EXPECT_EQ(mesaj[u"action"_s], u"print"_s);
    // PRINTDOC2 asks for the second document, which has index 1.
    EXPECT_EQ(mesaj[u"docIndex"_s], 1);
    EXPECT_EQ(mesaj[u"NrBucatiTotal"_s], 2);
    // The chosen printer's name in UTF-16 with the low byte first: E is 4500 and the final ș,
    // U+0219, is 1902.
    EXPECT_EQ(mesaj[u"PrnName"_s], u"4500740069006300680065007400650020001902"_s);
    EXPECT_TRUE(mesaj[u"doc"_s].toString().startsWith(u"FFD8"_s)) << "the stored JPEG";
    // Open connections are ended as well, so that closing the server leaves nothing behind.
    B.Run(u"kept.agent.clients.forEach((socket) => socket.terminate()); kept.agent.close();"_s);
}

TEST_F(InBrowser, AScanWithoutDatabaseOrServerNeverLooksAccepted) {
    Intra();
    Scaneaza(u"010100010001"_s);
    StopTestServer(u"PostgreSQL"_s);
    Scaneaza(u"010100030001"_s, u"refuzat"_s);
    B.WaitFor(u"#pnlMesajMare"_s);
    B.Screenshots(u"fara-baza"_s);
    StartTestServer(u"PostgreSQL"_s);
    // The test's own connection broke when the server stopped and must be renewed before the table
    // is read.
    Proba.Con.Disconnect(), Proba.Con.Connect();
    EXPECT_EQ(Fereastra(3), u"NO"_s);
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Fereastra(3), u"ana"_s);

    Serviciu.Kill();
    // Without an answer the field stays at citire; it must turn neither accepted nor refused.
    Scaneaza(u"010100040001"_s, u"citire"_s);
    B.WaitForText(u"#trouble"_s, u"Serverul nu răspunde"_s);
    B.Screenshots(u"fara-server"_s);
    Serviciu.Start();
    B.WaitForText(u"#message"_s, u"Ultima acțiune nu a primit răspuns"_s);
    B.Click(u"#message button"_s);
    // The scan was lost with the service, so the user is told and the window must be scanned again
    // after a new login.
    EXPECT_EQ(Fereastra(4), u"NO"_s);
    Intra();
    Scaneaza(u"010100040001"_s);
    EXPECT_EQ(Fereastra(4), u"ana"_s);

    Serviciu.Kill();
    // All three are sent to a service that is not running, so three actions are reported as
    // unanswered.
    for (const QString& cod : {u"CANCEL"_s, u"010100010001"_s, u"010100030001"_s}) Scaneaza(cod, u"citire"_s);
    Serviciu.Start();
    B.WaitFor(u"#cbxDenConfig"_s);
    // This code gets an answer, a refusal, so it does not raise the count of three.
    Scaneaza(u"010100030001"_s, u"refuzat"_s); // nobody is logged in
    B.WaitForText(u"#message"_s, u"Acțiuni fără răspuns, care trebuie repetate: 3"_s);
    B.Scan(u"ANAparola1"_s);
    B.WaitFor(u"#lblNumeUser"_s);
    B.WaitUntilGone(u"#message"_s);

    // The first badge is refused with a message, the second one is lost with the session.
    Iesi();
    Proba.Executa(u"UPDATE {P}Posturi SET UtilizatoriPermisi='ana' WHERE Cod=3"_s);
    // Lets the first badge reach the service and answers the second with status 410, which the
    // page treats as a lost session. The route serves two requests and then ends.
    B.Run(uR"(await page.route("**/event", (badge) => badge.request().postData().includes("VECclar3") ? badge.continue()
                                                          : badge.fulfill({ status: 410 }), { times: 2 });)"_s);
    B.SendKeys(u"VECclar3\nANAparola1\n"_s);
    // Both reasons must be readable at once; the later message may not replace the earlier one.
    B.WaitForText(u"#message"_s, u"Ultima acțiune nu a primit răspuns"_s);
    B.WaitForText(u"#message"_s, u"Nu aveți dreptul de a folosi acest post"_s);
}

TEST_F(InBrowser, LanguageAndThemeAreTheBrowsersOwn) {
    B.Choose(u"#cbxLimba"_s, u"English"_s);
    B.Choose(u"#cbxTheme"_s, u"graphite"_s);
    B.WaitForText(u".card"_s, u"Language"_s);
    // Opening the page again must keep the language and the theme that were chosen before any user
    // logged in.
    B.Open(Port);
    B.WaitFor(u"html[data-theme=graphite] .card"_s);
    Intra();
    Scaneaza(u"010100030001"_s);
    // The text is put together after the scan, so it must follow the chosen language too.
    B.WaitForText(u"#lblNrFerAzi"_s, u"Windows: 1/day"_s);
    B.Screenshots(u"graphite"_s);
}

} // namespace
