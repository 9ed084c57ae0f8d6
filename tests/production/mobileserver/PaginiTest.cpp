// The delivery pages of the real program: in Chromium, and from a tab that says what no page would.
#include "KSComponents/files/ZipMemorie.h"
#include "KSComponents/text/Limbi.h"
#include "tests/production/mobileserver/ProbaServer.h"
#include "tests/support/browser/TestBrowser.h"
#include "tests/support/browser/TestTab.h"

namespace {

// Tests the delivery pages of the running service. Pagini prepares the database, moves this year's
// orders into the current month and then starts the service. InBrowser adds a real browser and
// clicks and types as a user would, with helpers for grid cells, the menu and downloads. The tests
// on Pagini itself speak through TTestTab, which sends page events directly and so can send ones
// that no page offers. Results are read from the page as well as from the tables, as a page may
// show what was not stored.
class Pagini : public testing::Test, protected TProbaServer {
protected:
    Pagini() : TProbaServer(u"PostgreSQL"_s) {
        // This year's orders become this month's, so that they lie in the period with which the editor opens.
        const QString luna = QDate::currentDate().toString(u"yyyyMM"_s);
        // The ID starts with six digits of year and month. The four tables get the same new
        // beginning, since elements find their order by this ID.
        for (const QString& tabel :
             {u"Oferte_{Y}"_s, u"{P}ferestre_{Y}"_s, u"{P}accesorii_{Y}"_s, u"{P}termopane_{Y}"_s})
            Proba.Executa(u"UPDATE %1 SET IDUnicOferta=CONCAT('%2', SUBSTR(IDUnicOferta, 7))"_s.arg(tabel, luna));
        Proba.Executa(u"UPDATE Oferte_{Y} SET CreatIn=%1"_s.arg(luna + u"01"_s));
        Serviciu.Start();
    }
};

// The browser is a member here, so it starts after the service that the base constructor started
// and is closed before that base is destroyed.
class InBrowser : public Pagini {
protected:
    // Finds the cell by a text anywhere in its row, as row numbers change with filters and new
    // entries. Columns are named c0, c1 and so on.
    static QString Celula(const QString& grid, const QString& dinRand, int coloana) {
        return u"[data-grid=%1] .tabulator-row:has-text('%2') [tabulator-field=c%3]"_s.arg(grid, dinRand).arg(coloana);
    }
    void Editeaza(const QString& celula, const QString& text) {
        B.Click(celula);
        B.Type(text + u'\n');
    }
    void DinMeniu(const QString& intrare) {
        B.Click(u"#ummDiverse summary"_s);
        B.Click(u"#ummDiverse [data-click=%1]"_s.arg(intrare));
    }
    // The name of the file that the click downloads, and the XML of its sheet and its texts.
    std::pair<QString, QString> Descarca(const std::function<void()>& apasa) {
        // Has to listen before the click, or a quick download would be missed. The promise is kept
        // for a later Run, because awaiting it here would block the click.
        B.Run(u"kept.download = page.waitForEvent('download')"_s);
        apasa();
        const QJsonValue descarcat =
            B.Run(u"const d = await kept.download; return [d.suggestedFilename(), await d.path()]"_s);
        QFile fisier(descarcat[1].toString());
        EXPECT_TRUE(fisier.open(QIODevice::ReadOnly));
        const TZipMemorie zip(fisier.readAll());
        QString xml;
        for (int i = 0; i < zip.Count(); ++i) xml += QString::fromUtf8(zip.Citeste(i));
        return {descarcat[0].toString(), xml};
    }

    TTestBrowser B;
};

TEST_F(InBrowser, ADispositionIsAddedFilledAndExported) {
    // A name made of markup, which the grid has to show as plain text further down.
    Proba.Executa(
        u"UPDATE {P}ferestre_{Y} SET Denumire='<script>x</script>', Post3Data=NOW() WHERE CodUnicElement=3"_s);
    B.Open(PortWeb);
    B.WaitFor(u"#edtUser:focus"_s);
    EXPECT_EQ(B.Run(u"return page.title()"_s).toString(), u"NVTalvik GestMobSrv 17.1.84"_s);
    // Line feeds move from user to password and then log in. After the refusal the password alone
    // is typed, so the page must have kept the user and put the focus on the password.
    B.Type(u"livrare\ngresit\n"_s);
    B.WaitForText(u"#lblMesaj"_s, u"Utilizator sau parolă incorectă!"_s);
    B.Screenshots(u"livrare-login"_s);
    B.Type(u"livrare1\n"_s);

    for (const auto& [numar, refuz] : {std::pair(u"x"_s, u"Valoare nepotrivită aici: x"_s),
                                       {u"15"_s, u"Dispoziția de livrare numărul 15 există!"_s}}) {
        B.Click(u"#btnAdauga"_s);
        B.WaitFor(u"#edtValoare:focus"_s);
        B.Type(numar + u'\n');
        B.WaitForText(u"#message"_s, refuz);
        B.Click(u"#message button"_s);
    }
    B.Click(u"#btnAdauga"_s);
    B.WaitFor(u"#edtValoare:focus"_s);
    B.Screenshots(u"livrare-dialog"_s);
    B.Type(u"18\n"_s);
    B.WaitForText(u"#edtNrDispLiv"_s, u"18"_s);

    // Usa 3 belongs to order 101. Its leaving shows that the lower grid has followed the
    // selection.
    B.Click(Celula(u"dbgOferte"_s, u"Oferta 103"_s, 2));
    B.WaitUntilGone(Celula(u"dbgFerestre"_s, u"Usa 3"_s, 0));
    // The filter removes the selected order 103, and the selection has to pass to 101, whose
    // windows appear again.
    B.Fill(u"[data-grid=dbgOferte] input[name=NumeFisier]"_s, u"TA 101"_s);
    B.WaitUntilGone(Celula(u"dbgOferte"_s, u"Oferta 103"_s, 2));
    B.WaitFor(Celula(u"dbgFerestre"_s, u"<script>x</script>"_s, 0));
    B.Click(u"#cbxAccesorii"_s);
    B.Click(u"#btnIncludeOfInLiv"_s);
    B.WaitForText(Celula(u"dbgAccesorii"_s, u"Cutie"_s, 1), u"18"_s);
    Editeaza(Celula(u"dbgFerestre"_s, u"Usa 3"_s, 3), u"PK-mână"_s);
    DinMeniu(u"cutia1"_s);
    B.WaitForText(u".dialog"_s, u"Stergeti cutia de componente pentru Oferta 101?"_s);
    B.Click(u".dialog .primary"_s);
    B.WaitUntilGone(Celula(u"dbgAccesorii"_s, u"Cutie"_s, 0));
    // One code per line, so Enter does not close this dialog and the button is needed. 1234 is
    // taken in, and the message names only nimic.
    DinMeniu(u"dupaCodIntern"_s);
    B.WaitFor(u"#memoValoare:focus"_s);
    B.Type(u"1234\nnimic"_s);
    B.Click(u".dialog .primary"_s);
    B.WaitForText(u"#message"_s, u"Nu există codul intern: \"nimic\""_s);
    B.Click(u"#message button"_s);
    B.Run(u"const {x, y} = await page.locator('#pnlSouthOferte > hr').boundingBox(); await page.mouse.move(x + 50, y + "
          u"3);"
          "await page.mouse.down(); await page.mouse.move(x + 50, 383); await page.mouse.up()"_s);

    const auto [nume, elemente] = Descarca([this] { DinMeniu(u"export"_s); });
    EXPECT_EQ(nume, u"DispLiv 18.xls"_s);
    for (const QString& text :
         {u">Usa 3<"_s, u">PK-mână<"_s, u">1234<"_s, u">Oferta 101<"_s, u">Tamplarie<"_s, u">Cheie<"_s})
        EXPECT_TRUE(elemente.contains(text)) << text.toStdString();
    // The cells of texts hold numbers too: their places in the file's list of texts.
    const auto numere = elemente.count(u"<v>18</v>"_s) - elemente.count(u"t=\"s\"><v>18</v>"_s);
    EXPECT_EQ(numere, 7); // disposition 18 at 4 windows and 3 keys
    EXPECT_EQ(B.Cookie(u"SetariForm_frmEditDispLiv"_s), u"PnlSO.H=700|PnlT.H=0|PnlA.H=0|cbxA.C=1|cbxT.C=0|"_s);
    B.Click(u"#cbxTermopane"_s);
    B.Click(u"#ummDiverse summary"_s);
    B.Screenshots(u"livrare-editor"_s);
    B.Click(u"[data-click=inapoi]"_s);

    B.Click(u"[data-grid=dbgDispLiv] .tabulator-row:first-child [tabulator-field=c5]"_s);
    B.Type(u"TR-9\n"_s);
    B.Click(Celula(u"dbgDispLiv"_s, u"TR-9"_s, 6));
    B.WaitForText(Celula(u"dbgDispLiv"_s, u"TR-9"_s, 6), u"☑"_s);
    B.Screenshots(u"livrare-lista"_s);
    B.Fill(u"[data-grid=dbgDispLiv] input[name=Numar]"_s, u"18"_s);
    // The export follows the filter, so the grid has to be down to disposition 18 first.
    B.WaitUntilGone(Celula(u"dbgDispLiv"_s, u"TR-1"_s, 0));
    // The answer is held back until the page has said that it waits.
    B.Run(u"await page.evaluate(() => { const make = URL.createObjectURL;"
          "  URL.createObjectURL = (blob) => { window.savedType = blob.type; return make(blob); }; });"
          "const held = new Promise((release) => (kept.release = release));"
          "await page.route('**/event', async (route) => { await held; await route.continue(); })"_s);
    B.WaitUntilGone(u"#masca"_s);
    const auto [numeLista, lista] = Descarca([this] {
        B.Click(u"[data-click=export]"_s);
        B.WaitFor(u"#masca:visible"_s);
        // Released once the mask is visible; without the hold the answer could come before the
        // mask was ever seen.
        B.Run(u"kept.release()"_s);
    });
    B.WaitUntilGone(u"#masca"_s);
    EXPECT_EQ(B.Run(u"return page.evaluate(() => window.savedType)"_s).toString(),
              u"application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"_s);
    EXPECT_EQ(numeLista, u"Dispozitii livrare.xlsx"_s);
    EXPECT_TRUE(lista.contains(u">TR-9<"_s) && lista.contains(u">Cod transport<"_s) && !lista.contains(u">TR-1<"_s));

    B.Click(u"#btnModifica"_s); // as it was left, but without the filter
    B.WaitFor(u"#pnlTermopane"_s);
    B.WaitFor(Celula(u"dbgOferte"_s, u"Oferta 103"_s, 2));
    B.Click(u"[data-click=inapoi]"_s);
    B.Click(u"[data-click=logout]"_s);
    // The choice has to outlast the page: opened anew, it still speaks English.
    B.Choose(u"#cbxLimba"_s, NumeLimbaNativ(u"English"_s));
    B.WaitForText(u".card"_s, u"Password"_s);
    B.Open(PortWeb);
    B.WaitForText(u".card"_s, u"Password"_s);

    EXPECT_EQ(
        Randuri(u"SELECT Numar, CreatDe, CodTransport, AddFromDevice FROM {P}DispLivrare WHERE Numar>16 ORDER BY 1"_s),
        u"17|livrare||;18|livrare|TR-9|X"_s);
    // The first four rows are order 101, with the package typed at the last; order 103 was never
    // included.
    EXPECT_EQ(Randuri(u"SELECT NrDispLivrare, Pachet FROM {P}ferestre_{Y} ORDER BY IDUnicOferta, CodUnicElement"_s),
              u"18|;18|;18|;18|PK-mână;|;|"_s);
}

TEST_F(InBrowser, OrdersAreFoundByPeriodAndFilterAndTakenInByTheirCode) {
    Proba.Executa(u"UPDATE Oferte_{Y} SET CodIntern='A-1' WHERE CodUnicOferta=101"_s);
    B.Open(PortWeb);
    B.WaitFor(u"#edtUser:focus"_s);
    B.Type(u"livrare\nlivrare1\n"_s);
    B.Click(u"#btnModifica"_s);
    B.WaitForText(u"#edtNrDispLiv"_s, u"17"_s);
    const auto oferta = [](const char* nr) { return Celula(u"dbgOferte"_s, u"Oferta "_s + QLatin1String(nr), 2); };
    // Waits first for the rows that must be there. An empty grid that is still loading would pass
    // the second check at once.
    const auto asteapta = [&](std::initializer_list<const char*> prezente, std::initializer_list<const char*> absente) {
        for (const char* nr : prezente) B.WaitFor(oferta(nr));
        for (const char* nr : absente) B.WaitUntilGone(oferta(nr));
    };
    asteapta({"101", "103"}, {"99"}); // of the last three months
    B.Choose(u"#cbxPerioada"_s, u"2 ani în urmă"_s);
    asteapta({"99", "101", "103"}, {});
    B.WaitUntilGone(u"[data-grid=dbgOferte] .tabulator-cell:has-text('☐'):visible"_s); // empty texts are no marks

    DinMeniu(u"dupaCodUnic"_s);
    B.WaitForText(u".dialog"_s, u"Include mai multe comenzi după Cod Unic Ofertă"_s);
    B.WaitFor(u"#memoValoare:focus"_s);
    B.Type(u"99\nx9"_s);
    B.Click(u".dialog .primary"_s);
    B.WaitForText(u"#message"_s, u"Nu există codul unic de ofertă: \"x9\""_s);
    B.Click(u"#message button"_s);
    EXPECT_EQ(Randuri(u"SELECT DISTINCT NrDispLivrare FROM {P}ferestre_{Y-1}"_s), u"17"_s);
    B.Click(u"#cbxDoarDispCurenta"_s);
    asteapta({"99"}, {"101", "103"});
    B.Click(u"#cbxDoarDispCurenta"_s);
    asteapta({"101"}, {});
    B.Click(u"#cbxFaraDispLivrare"_s);
    asteapta({"101", "103"}, {"99"});

    // The menu entry works on the selected order, so its windows must have arrived before the
    // click.
    B.Click(oferta("101"));
    B.WaitFor(Celula(u"dbgFerestre"_s, u"Usa 3"_s, 0));
    DinMeniu(u"livrata"_s);
    // COUNT of a column skips NULL, so this is the number of delivered windows: 4 for order 101,
    // then 0.
    const QString livrate = u"SELECT COUNT(DataLivrare) FROM {P}ferestre_{Y}"_s;
    const auto marcheazaNelivrata = [&](const QString& cod, const QString& buton) {
        DinMeniu(u"nelivrata"_s);
        B.WaitForText(u".dialog"_s, u"Cod intern"_s);
        B.WaitFor(u"#edtValoare:focus"_s);
        B.Type(cod);
        B.Click(u".dialog "_s + buton);
        B.WaitUntilGone(u".dialog"_s);
    };
    // Cancelling leaves all four delivered, although the code typed is a valid one.
    marcheazaNelivrata(u"A-1"_s, u"button:not(.primary)"_s);
    EXPECT_EQ(Randuri(livrate), u"4"_s);
    marcheazaNelivrata(u"A-2"_s, u".primary"_s);
    B.WaitForText(u"#message"_s, u"Nu există codul intern: \"A-2\""_s);
    B.Click(u"#message button"_s);
    marcheazaNelivrata(u"A-1"_s, u".primary"_s);
    asteapta({"101"}, {});
    EXPECT_EQ(Randuri(livrate), u"0"_s);

    B.Click(u"#ummDiverse summary"_s);
    // The open menu must stay within the window, at both edges, down to a width of 400 pixels.
    for (const int latime : {1920, 1024, 768, 400}) {
        B.Resize({latime, 1024});
        const QJsonValue meniu = B.Run(u"return page.locator('#ummDiverse menu').boundingBox()"_s);
        EXPECT_GE(meniu[u"x"_s].toDouble(), 0) << latime;
        EXPECT_LE(meniu[u"x"_s].toDouble() + meniu[u"width"_s].toDouble(), latime);
    }
}

// Sends the event of the login button with both fields; the password is the user's name followed
// by 1.
void Login(TTestTab& tab, const QString& user) {
    tab.Send({}, u"btnOK"_s, {{u"user"_s, user}, {u"password"_s, user + u'1'}});
}

TEST_F(InBrowser, TheLoginTellsThatTheSessionHasEnded) {
    B.Open(PortWeb);
    B.WaitFor(u"#edtUser:focus"_s);
    EXPECT_EQ(B.Run(u"return page.locator('#lblIncheiata').isVisible()"_s).toBool(), false);
    B.Type(u"livrare\nlivrare1\n"_s);
    B.WaitFor(u"[data-grid=dbgDispLiv]"_s);
    EXPECT_EQ(Serviciu.Stop(), 0); // it forgets its sessions, as it does with those that were idle for long
    Serviciu.Start();
    // The page finds out by itself: nothing is clicked or typed after the restart.
    B.WaitFor(u"#lblIncheiata"_s);
}

TEST_F(Pagini, NobodyGetsInWithoutTheRight) {
    Proba.Executa(u"UPDATE UsersList SET R26='' WHERE UserName='livrare'"_s);
    Proba.Executa(u"UPDATE UsersList SET Dezactivat='X' WHERE UserName='maria'"_s);
    TTestTab tab(PortWeb);
    EXPECT_FALSE(tab.Value({}, u"teme"_s).toArray().contains(u"graphite"_s));
    EXPECT_TRUE(tab.Last.Head.contains("NVTalvik_GestMobSrv_Lang=; Path=/; SameSite=Lax; Max-Age=86400000"));
    for (const auto& [user, mesaj] : {std::pair(u"nimeni"_s, u"Utilizator sau parolă incorectă!"_s),
                                      {u"maria"_s, u"Cont dezactivat temporar!"_s},
                                      {u"dan"_s, u"Nu aveți dreptul de a modifica dispozițiile de livrare!"_s}}) {
        Login(tab, user);
        EXPECT_EQ(tab.Value({}, u"lblMesaj"_s).toString(), mesaj);
        // A refused user also tries the button of the list, on the login page and on the page
        // number after it, in case a page had been opened behind the login.
        for (const int pagina : {tab.PageId(), tab.PageId() + 1}) tab.SendTo(pagina, {}, u"btnAdauga"_s);
        EXPECT_EQ(tab.PageName(), u"login"_s);
    }
    Login(tab, u"livrare"_s);
    ASSERT_EQ(tab.PageName(), u"frmMainForm"_s);
    // The first cell of a row identifies it in an edit. CreatDe is not for editing, so the event
    // changes nothing and livrare stays the author of all dispositions.
    const QJsonValue rand = tab.Value(u"dbgDispLiv"_s, u"rows"_s)[0][0];
    tab.Send(u"dbgDispLiv"_s, u"edit"_s, {{u"row"_s, rand}, {u"field"_s, u"CreatDe"_s}, {u"text"_s, u"dan"_s}});
    EXPECT_EQ(Randuri(u"SELECT DISTINCT CreatDe FROM {P}DispLivrare"_s), u"livrare"_s);

    // Kept to address the list after the logout, when its number must lead nowhere.
    const int lista = tab.PageId();
    tab.Send({}, u"logout"_s);
    tab.SendTo(lista, {}, u"btnModifica"_s);
    EXPECT_EQ(tab.PageName(), u"login"_s);
    Proba.Executa(u"UPDATE UsersList SET R27=NULL"_s);
    Login(tab, u"admin"_s); // who has made none, and may not see those of others
    tab.Send({}, u"btnModifica"_s);
    // With an empty list there is no disposition to open, so the editor does not appear.
    EXPECT_EQ(tab.PageName(), u"frmMainForm"_s);
    EXPECT_EQ(TTestConnection(PortWeb).Post("/session", {}).Status, 403); // as another site's page would ask

    Serviciu.Stop();
    // Written while the service is stopped, so that it is in place at the next start. The test's
    // own address is not on it, and even the first page is refused.
    Registru.WriteString(u"GestMobSrv_WhiteIPList"_s, u"10.1.2.3"_s);
    Serviciu.Start();
    EXPECT_EQ(TTestConnection(PortWeb).Get("/").Status, 403);
}

TEST_F(Pagini, ADeliveredDispositionThatGetsMoreToLoadIsOpenInTheListToo) {
    Proba.Executa(u"UPDATE {P}DispLivrare SET Livrat=NOW(), CreatDe='admin'"_s);
    TTestTab tab(PortWeb);
    Login(tab, u"admin"_s);
    tab.Send({}, u"btnModifica"_s);
    // Loads an order into the first disposition, which must then lose its delivery mark in the
    // list that was read before the change. The second one stays delivered.
    tab.Send({}, u"btnIncludeOfInLiv"_s);
    tab.Send({}, u"inapoi"_s);
    constexpr int Livrat = 5;
    const QJsonValue randuri = tab.Value(u"dbgDispLiv"_s, u"rows"_s);
    EXPECT_EQ(randuri[0][Livrat], u""_s);
    EXPECT_NE(randuri[1][Livrat], u""_s);
}

TEST_F(Pagini, EveryColumnHasATitle) {
    // The cookie sets the language before the first page, so no choice at the login is needed.
    TTestTab tab(PortWeb, "NVTalvik_GestMobSrv_Lang=English");
    const auto verifica = [&](const QString& grid) {
        const QJsonArray coloane = tab.Value(grid, u"columns"_s).toArray();
        EXPECT_FALSE(coloane.isEmpty());
        for (const QJsonValue& coloana : coloane) {
            const QString camp = coloana[u"field"_s].toString();
            // A title equal to the field's name means that no text was found for it. Dealer is
            // exempt, as both may be the same word.
            EXPECT_TRUE(camp == u"Dealer"_s || coloana[u"title"_s] != camp) << camp.toStdString();
        }
    };
    Login(tab, u"livrare"_s);
    verifica(u"dbgDispLiv"_s);
    tab.Send({}, u"btnModifica"_s);
    for (const QString& grid : {u"dbgOferte"_s, u"dbgFerestre"_s, u"dbgAccesorii"_s, u"dbgTermopane"_s}) verifica(grid);
}

TEST_F(Pagini, TheyTellWhenTheDatabaseIsAwayAndWorkAgainAfterwards) {
    // One tab is logged in before the server goes away and one comes while it is gone, since both
    // have to recover.
    TTestTab logat(PortWeb);
    Login(logat, u"livrare"_s);
    StopTestServer(u"PostgreSQL"_s);
    logat.Send({}, u"btnModifica"_s);
    // One message for the whole event, however many tables the editor would open.
    EXPECT_EQ(logat.Messages.size(), 1);
    TTestTab nou(PortWeb);
    Login(nou, u"livrare"_s);
    EXPECT_TRUE(nou.Messages.value(0).startsWith(u"Conexiunea la serverul SQL nu poate fi făcută!"_s));
    StartTestServer(u"PostgreSQL"_s);

    Login(nou, u"livrare"_s);
    // logat goes on without a new login. The exact comparison of Messages also shows that nothing
    // of the outage is repeated.
    for (TTestTab* tab : {&logat, &nou}) {
        tab->Send({}, u"btnModifica"_s);
        EXPECT_EQ(tab->Value(u"dbgOferte"_s, u"rows"_s).toArray().size(), 2);
        tab->Send({}, u"export"_s);
        EXPECT_EQ(tab->Messages, QStringList{u"Dispoziția nu are elemente de exportat."_s});
    }
}

} // namespace
