// What a browser may do and what not, and many of them at once; the server runs in this process.
#include "production/webclient/FormaXML.h"
#include "production/webclient/MainForm.h"
#include "production/webclient/ServerModule.h"
#include "samples/TableFiles.h"
#include "tests/production/webclient/ProbaWeb.h"
#include "tests/support/browser/TestTab.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QScopedValueRollback>
#include <thread>

using namespace ClientSrv;

namespace {

// Starts the real web server on a sample database and drives it with simulated browser tabs. A
// test first changes tables or settings, then creates TUniServerModule, then opens tabs that log
// in by scanning an operator's code and send events to named parts of the page. Results are read
// from three sides: what the page was told, the HTTP status, and the rows or connections in the
// database. This cookie selects the configuration "WEB"; a tab without it has no post.
const QByteArray Web = "NVTalvik_ClientSrv_CodConfig=WEB";

// The code goes to page 0 instead of tab.PageId(), so the same call serves the login page and the
// main page. It returns the server's verdict, such as "acceptat", "refuzat" or "logat".
QString Scaneaza(TTestTab& tab, const QString& cod) {
    tab.SendTo(0, {}, u"newbarcode"_s, {{u"barcode"_s, cod}});
    return tab.Told({}, u"cod"_s).toString();
}

// Asks every 20 ms for at most 20 seconds. The condition is evaluated once more for the result,
// also after it has held, so it must bear being repeated and must not hold for a moment only.
template <class TConditie>
bool Asteapta(const TConditie& conditie) {
    for (const QDeadlineTimer sfarsit(20'000); !conditie() && !sfarsit.hasExpired();)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return conditie();
}

class Sesiuni : public testing::Test, protected TProbaWeb {
protected:
    // systemd names a service's state folder in this variable. Here it points to a fresh folder
    // for each test, and it must be set before the test creates its server.
    Sesiuni() { qputenv("STATE_DIRECTORY", QFile::encodeName(Folder.path())); }
    // This runs before Folder is deleted, so the variable does not outlive the folder it names.
    ~Sesiuni() override { qunsetenv("STATE_DIRECTORY"); }

    QTemporaryDir Folder;
};

TEST_F(Sesiuni, NothingWorksBeforeTheLoginAndTheSettingsOnlyForAdmin) {
    PermiteAdmin();
    Proba.Executa(u"UPDATE {P}Posturi SET UtilizatoriPermisi='ana'"_s); // and Admin, who else could not come back
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    // Tried on the open login page and on the next page number, which the server has not given out
    // yet.
    for (const int pagina : {tab.PageId(), tab.PageId() + 1}) {
        tab.SendTo(pagina, {}, u"newbarcode"_s, {{u"barcode"_s, u"010100030001"_s}});
        tab.SendTo(pagina, {}, u"btnSetari"_s);
        tab.SendTo(pagina, u"tabConfiguratii"_s, u"sterge"_s);
        EXPECT_EQ(tab.PageName(), u"login"_s);
    }

    Scaneaza(tab, u"ANAparola1"_s);
    // Kept to send a scan to this page after its operator has logged out.
    const int aAnei = tab.PageId();
    // The browser claims to be the administrator. The value must not be taken over, or the next
    // two events would open the settings and delete a configuration.
    tab.Send({}, u"esteAdmin"_s, {{u"value"_s, true}});
    tab.Send({}, u"btnSetari"_s);
    tab.Send(u"tabConfiguratii"_s, u"sterge"_s);
    EXPECT_EQ(tab.PageName(), u"main"_s);
    tab.Send({}, u"btnLogout"_s);
    tab.SendTo(aAnei, {}, u"newbarcode"_s, {{u"barcode"_s, u"010100030001"_s}});
    // No scan was recorded, neither before the login nor after the logout, and all three
    // configurations are still there.
    EXPECT_EQ(Citiri(), u""_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT COUNT(*) FROM {P}ConfigClient"_s), u"3"_s);

    Scaneaza(tab, u"ADMsef12345"_s);
    // The same event now works, which shows that it was refused above for lack of rights and not
    // for a wrong name.
    tab.Send({}, u"btnSetari"_s);
    EXPECT_EQ(tab.PageName(), u"setari"_s);
}

TEST_F(Sesiuni, AnUploadStaysInThePublicFolderAndOnlySoundsLeaveIt) {
    PermiteAdmin();
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ADMsef12345"_s);
    tab.Send({}, u"btnSetari"_s);
    // The content is Base64 for "RIFF", the four bytes that are fetched again below.
    const auto incarca = [&](const QString& nume) {
        tab.Send(u"tabConfiguratii"_s, u"upload"_s, {{u"name"_s, nume}, {u"content"_s, u"UklGRg=="_s}});
    };
    incarca(u"../../bip.wav"_s);
    incarca(u"pagina.html"_s);
    // The path is cut from the first name and the file is kept as bip.wav. The page is refused
    // with a message.
    EXPECT_EQ(tab.Messages.size(), 1);
    EXPECT_EQ(QDir(FolderPublic()).entryList(QDir::Files), QStringList{u"bip.wav"_s});

    // A real sound is put into the neighbouring folder, so that a 404 for it below means a refusal
    // and not a missing file.
    QFile::copy(FolderPublic() + u"bip.wav"_s, FolderTemporar() + u"alt.wav"_s);
    TTestConnection browser(Port);
    EXPECT_EQ(browser.Get("/files/bip.wav").Body, "RIFF");
    // The way up is tried plain, with encoded slashes and with encoded dots; then come a folder
    // without a file name, the program's own pages as a starting point, and a name with a zero
    // byte.
    for (const char* cale : {"/files/../temp/alt.wav", "/files/..%2Ftemp%2Falt.wav", "/files/%2E%2E/temp/alt.wav",
                             "/temp/alt.wav", "/files/", "/web/../../etc/passwd", "/files/bip.wav%00.txt"})
        EXPECT_EQ(browser.Get(cale).Status, 404) << cale;
}

TEST_F(Sesiuni, AnAddressOffTheWhiteListIsRefused) {
    for (const auto& [lista, stare] :
         {std::pair(u"10.1.2.3\r\n127.0.0.11"_s, 403), {u"10.1.2.3\r\n127.0.0.1\r\n"_s, 200}}) {
        // Written before the server is created; each round has a server of its own.
        Masina().WriteString(u"ClientSrv_WhiteIPList"_s, lista);
        const TUniServerModule server;
        EXPECT_EQ(TTestConnection(Port).Get("/").Status, stare);
        EXPECT_EQ(TTestConnection(Port).Post("/session", "X-Session: -\r\n").Status, stare);
    }
}

TEST_F(Sesiuni, AScanWhoseAnswerWasLostCountsOnce) {
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ANAparola1"_s);
    Scaneaza(tab, u"010100030001"_s);
    // Sends the last request again, as a browser does when no answer came. The server has to give
    // the old answer again and not handle the code a second time, which would show as a rescan and
    // as a second row in the log.
    tab.Repeat();
    EXPECT_EQ(tab.Told({}, u"cod"_s), u"acceptat"_s);
    EXPECT_EQ(tab.Value({}, u"cuMesajMare"_s), false) << "no rescan";
    EXPECT_EQ(Citiri(), u"010100030001"_s);
}

TEST_F(Sesiuni, TheSettingsWorkAfterAFailedCodeAndPreviewEveryDocument) {
    PermiteAdmin();
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ADMsef12345"_s);
    EXPECT_EQ(Scaneaza(tab, u"DOCx"_s), u"refuzat"_s); // closes the connection
    tab.Send({}, u"btnSetari"_s);
    EXPECT_EQ(tab.Value(u"dbgConfigClient"_s, u"rows"_s).toArray().size(), 3);
    const QString documente = u"tabAjustareDoc"_s;
    // The preview is drawn for the size that the browser reports, so this comes before the first
    // look at the picture.
    tab.Send(documente, u"size"_s, {{u"width"_s, 400}, {u"height"_s, 300}});
    EXPECT_FALSE(tab.Value(documente, u"imagine"_s).toString().isEmpty());
    // Three kinds with nine documents each: all 27 must be drawn without a message to the user.
    for (int fel = 0; fel < 3; ++fel) {
        tab.Send(documente, u"fel"_s, {{u"index"_s, fel}});
        for (int nr = 1; nr <= 9; ++nr) {
            tab.Send(documente, u"nrDoc"_s, {{u"index"_s, nr}});
            EXPECT_EQ(tab.Messages, QStringList()) << fel << ' ' << nr;
        }
    }
    tab.Send({}, u"inchide"_s);
    // Closing the settings stores the choices as cookies, which is why the head of the answer is
    // searched.
    EXPECT_TRUE(tab.Last.Head.contains("_PrinterSrv=localhost"));
    EXPECT_FALSE(tab.Last.Head.contains("PrnName")) << "without an agent the printers stay";
    EXPECT_EQ(tab.PageName(), u"main"_s);
    EXPECT_EQ(tab.Messages, QStringList());
}

TEST_F(Sesiuni, TheTrackingPanelWorksAfterAFailedCode) {
    Proba.Executa(u"UPDATE {P}ConfigClient SET Urmarire_ListaOf='X'"_s);
    SeteazaForma({tpUrmarire, tpText});
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    const auto oferte = [&] { return tab.Value(u"dbgfOferte"_s, u"rows"_s).toArray().size(); };
    Scaneaza(tab, u"ANAparola1"_s);
    Scaneaza(tab, u"010100030001"_s);
    EXPECT_EQ(oferte(), 1);
    EXPECT_EQ(Scaneaza(tab, u"DOCx"_s), u"refuzat"_s); // closes the connection
    // Deleted behind the server's back, so the count can fall to 0 only if the list is really read
    // again, over a new connection.
    Proba.Executa(u"DELETE FROM Oferte_{Y} WHERE CodUnicOferta=101"_s);
    tab.Send(u"urmarire"_s, u"reimprospateaza"_s);
    EXPECT_EQ(oferte(), 0);
}

TEST_F(Sesiuni, ATableSortedByOneOfItsColumnsGivesWayToOneWithout) {
    Proba.Executa(u"UPDATE {P}Posturi SET NrTabPr='1' WHERE Cod=3"_s);
    // The windows other than 010100030001 get a table whose only column is Altul. The sorting by
    // Cod_Mag chosen below then names a column that the next table lacks.
    Proba.Executa(u"UPDATE {P}profile2_{W} SET Tab1=:T WHERE CodBare<>'010100030001'"_s,
                  {u"T"_s, NestedTable(u";Altul:W5;x"_s)});
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    // The first row's first value; index 0 of a row holds its key.
    const auto prima = [&] { return tab.Value(u"dbgTabel"_s, u"rows"_s)[0][1].toString(); };
    Scaneaza(tab, u"ANAparola1"_s);
    Scaneaza(tab, u"010100030001"_s);
    EXPECT_EQ(prima(), u"T60"_s);
    tab.Send(u"dbgTabel"_s, u"sort"_s, {{u"field"_s, u"Cod_Mag"_s}});
    EXPECT_EQ(prima(), u"B60"_s);
    EXPECT_EQ(Scaneaza(tab, u"010100010001"_s), u"acceptat"_s);
    EXPECT_EQ(prima(), u"x"_s);
}

TEST_F(Sesiuni, EachCodePutsOffTheIdleLogOff) {
    using namespace std::chrono_literals;
    Proba.Executa(u"UPDATE {P}Posturi SET MinuteLogout=2 WHERE Cod=3"_s);
    // A minute lasts one second here, so the log-off comes after two. Declared before the server,
    // it is restored only after the server has gone.
    const QScopedValueRollback<std::chrono::milliseconds> grabit(TMainForm::Minut, 1s);
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ANAparola1"_s);
    // Six waits of 400 ms make 2.4 seconds, more than the two allowed. She stays logged in only
    // because each code starts the time anew.
    for (int i = 0; i < 6; ++i) {
        std::this_thread::sleep_for(400ms);
        EXPECT_EQ(Scaneaza(tab, u"PGUP"_s), u"acceptat"_s);
    }
    ASSERT_TRUE(Asteapta([&] { return tab.Look() == 200 && tab.PageName() == u"login"_s; }));
    Scaneaza(tab, u"VECclar3"_s);
    EXPECT_FALSE(tab.Value({}, u"lblNumeUser"_s).toString().contains(u"ana"_s))
        << "two may work here, but she has left";
    // Longer than the two seconds and without a Look(), so the log-off shows only with the next
    // scan. Ana must then stand alone, not beside the one before her.
    std::this_thread::sleep_for(2200ms);
    Scaneaza(tab, u"ANAparola1"_s); // the first that the server hears after the log-off
    EXPECT_EQ(tab.Value({}, u"lblNumeUser"_s).toString(), u"User: ana (Ana)"_s);
}

// The server's own post, of a workstation on the same machine, is none of theirs.
TEST_F(Sesiuni, ABrowserWithoutAConfigurationHasNoPost) {
    TRegistru(rdUtilizator, u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s).WriteInteger(u"NrPost"_s, 3);
    const TUniServerModule server;
    TTestTab tab(Port);
    Scaneaza(tab, u"ANAparola1"_s);
    EXPECT_EQ(tab.Value({}, u"lblPost"_s), u"Set the number of the post!"_s);
    Scaneaza(tab, u"010100030001"_s);
    EXPECT_EQ(tab.Messages, QStringList{u"Set the number of the post!"_s});
    EXPECT_EQ(Citiri(), QString());
}

TEST_F(Sesiuni, AUserAddedAMomentAgoTakesOver) {
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ANAparola1"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='NOU', Parola='taina77' WHERE UserName='vechi'"_s);
    // The table is read again at each login: the new code works though the server was already
    // running, and below a deleted user's code is refused.
    EXPECT_EQ(Scaneaza(tab, u"NOUtaina77"_s), u"logat"_s);
    Proba.Executa(u"DELETE FROM {P}Utilizatori WHERE UserName='ana'"_s);
    EXPECT_EQ(Scaneaza(tab, u"ANAparola1"_s), u"refuzat"_s);
    // The code that was scanned contains the password, so neither column of the log may show it.
    EXPECT_FALSE(Proba.Randuri(u"SELECT CodBare, Text FROM {P}log_{Y}"_s).contains(u"taina"_s));
}

TEST_F(Sesiuni, WhoTakesOverSeesHisOwnCounters) {
    const TUniServerModule server;
    TTestTab tab(Port, Web + "; NVTalvik_ClientSrv_Lang=Romana");
    Scaneaza(tab, u"ANAparola1"_s);
    Scaneaza(tab, u"010100030001"_s);
    const QString aleAnei = u"Ferestre: 1/zi, 1/lună"_s;
    // The order matters, as each scan builds on the one before. A first scan puts the newcomer
    // beside the operator, whose counters stay; a second scan of the same code takes over. So his
    // 0 appears on his second scan, and her 1 on her second.
    for (const auto& [cod, contoare] : {std::pair(u"USER00003parola2"_s, aleAnei), // works beside her
                                        {u"USER00003parola2"_s, u"Ferestre: 0/zi, 0/lună"_s},
                                        {u"ANAparola1"_s, u"Ferestre: 0/zi, 0/lună"_s},
                                        {u"ANAparola1"_s, aleAnei}}) {
        Scaneaza(tab, cod);
        EXPECT_EQ(tab.Value({}, u"lblNrFerAzi"_s).toString(), contoare);
    }
}

TEST_F(Sesiuni, AConfigurationsCodeIsTakenOnce) {
    PermiteAdmin();
    const TUniServerModule server;
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ADMsef12345"_s);
    tab.Send({}, u"btnSetari"_s);
    const QJsonValue rand = tab.Value(u"dbgConfigClient"_s, u"rows"_s)[0];
    // The first row may itself be WEB or ALT. Giving it its own code again would be no duplicate,
    // so that one is left out.
    for (const QString& cod : {u"WEB"_s, u"ALT"_s})
        if (rand[1].toString() != cod) {
            tab.Send(u"dbgConfigClient"_s, u"edit"_s, {{u"row"_s, rand[0]}, {u"field"_s, u"Cod"_s}, {u"text"_s, cod}});
            EXPECT_EQ(tab.Messages, QStringList{u"This code exists already. Choose another one."_s});
        }
}

TEST_F(Sesiuni, WhatAKilledServiceLeftBehindGoes) {
    // Laid down before the server starts, like the folder of a session that was never closed.
    QDir().mkpath(FolderTemporar() + u"abc"_s);
    QFile ramas(FolderTemporar() + u"abc/Opti.pdf"_s);
    ASSERT_TRUE(ramas.open(QIODevice::WriteOnly));
    const TUniServerModule server;
    const TTestTab tab(Port, Web);
    EXPECT_FALSE(QFileInfo::exists(FolderTemporar() + u"abc"_s));
    // The one folder left belongs to the open tab.
    EXPECT_EQ(QDir(FolderTemporar()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 1);
    // The second server must fail before it clears the folder, or it would delete what the running
    // one's session uses.
    EXPECT_THROW(TUniServerModule(), Exception); // the port is taken
    EXPECT_EQ(QDir(FolderTemporar()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 1);
}

// More than PostgreSQL takes as it is delivered.
TEST_F(Sesiuni, SessionsWithoutAnOperatorHoldNoConnection) {
    const TUniServerModule server;
    TTestTab logat(Port, Web);
    Scaneaza(logat, u"ANAparola1"_s);
    // The operator's own connection is in this number; the sessions opened below must add none.
    const int inainte = Proba.Conexiuni();
    for (int i = 0; i < 200; ++i) EXPECT_EQ(TTestConnection(Port).Post("/session", "X-Session: -\r\n").Status, 200);
    TTestTab pagina(Port, Web);
    EXPECT_EQ(pagina.PageName(), u"login"_s);
    // Waited for, as a connection may still be closing when the answer is already here.
    EXPECT_TRUE(Asteapta([&] { return Proba.Conexiuni() == inainte; })) << Proba.Conexiuni();

    EXPECT_EQ(Scaneaza(logat, u"DOCx"_s), u"refuzat"_s); // closes the connection
    // The next code opens the connection again without a new login.
    EXPECT_EQ(Scaneaza(logat, u"010100030001"_s), u"acceptat"_s);
    Scaneaza(pagina, u"VECclar3"_s);
    EXPECT_EQ(pagina.PageName(), u"main"_s);
    pagina.Send({}, u"btnLogout"_s);
    EXPECT_EQ(pagina.PageName(), u"login"_s);
    EXPECT_TRUE(Asteapta([&] { return Proba.Conexiuni() == inainte; })) << Proba.Conexiuni();
}

TEST_F(Sesiuni, ASilentBrowserHoldsNoConnectionAndGoesOn) {
    using namespace std::chrono_literals;
    const QScopedValueRollback<std::chrono::milliseconds> grabit(TSessions::RestAfter, 1s);
    const TUniServerModule server;
    // Taken before the login, so the operator's connection counts as one more, and the number must
    // fall back once the tab has been silent for a second.
    const int inainte = Proba.Conexiuni();
    TTestTab tab(Port, Web);
    Scaneaza(tab, u"ANAparola1"_s);
    EXPECT_EQ(Scaneaza(tab, u"010100030001"_s), u"acceptat"_s);
    EXPECT_EQ(Proba.Conexiuni(), inainte + 1);
    EXPECT_TRUE(Asteapta([&] { return Proba.Conexiuni() == inainte; })) << Proba.Conexiuni();
    EXPECT_EQ(Scaneaza(tab, u"LOCA1"_s), u"acceptat"_s); // the window still stands open
    EXPECT_EQ(Proba.Randuri(u"SELECT CodUnicElement FROM {P}ferestre_{Y} WHERE Locatie='A1'"_s), u"3"_s);
}

TEST_F(Sesiuni, WithoutADatabaseTheFirstPageSaysSo) {
    const TUniServerModule server;
    // Stopped only after the server has started, so the failure meets the first page and not the
    // start.
    StopTestServer(u"PostgreSQL"_s);
    const TTestTab fara(Port);
    EXPECT_EQ(fara.PageName(), u""_s);
    EXPECT_EQ(fara.Messages.size(), 1);
    StartTestServer(u"PostgreSQL"_s);
    // A new session works with the same server; it need not be started again.
    EXPECT_EQ(TTestTab(Port).PageName(), u"login"_s);
}

TEST_F(Sesiuni, ASessionThatTimesOutGivesBackThreadConnectionAndFolder) {
    TRegistru(rdMasina, CheieSetariNVTalvik).WriteInteger(u"ClientSrv_SessionTimeout"_s, 1380);
    TWebServerSettings setari = SetariServer();
    EXPECT_EQ(setari.SessionTimeout, std::chrono::minutes(1380)); // the longest that can be set
    // The setting was read back uncut, 1380 minutes being 23 hours; for the wait below the time is
    // shortened by hand.
    setari.SessionTimeout = std::chrono::seconds(2);
    const TUniServerModule server(setari);
    // The threads of this process, the connections to the database and the folders of sessions, in
    // this order.
    const auto ocupate = [this] {
        return std::array{int(QDir(u"/proc/self/task"_s).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size()),
                          Proba.Conexiuni(),
                          int(QDir(FolderTemporar()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).size())};
    };
    TTestTab(Port).Look(); // starts what the libraries keep for good
    ASSERT_TRUE(Asteapta([&] { return server.SessionCount() == 0; }));
    // A session leaves the count before its thread and connection are surely gone, so the starting
    // numbers are taken a little later.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    const auto inainte = ocupate();

    TTestTab tab(Port, Web);
    EXPECT_NE(ocupate(), inainte);
    // Look() runs every 20 ms here. If it counted as use, the session would never reach the 410
    // that tells it has ended.
    EXPECT_TRUE(Asteapta([&] { return tab.Look() == 410; })) << "looking is no use of it";
    // Fewer when a thread of a library has ended meanwhile.
    const auto nuMaiMulte = [&] { return std::ranges::equal(ocupate(), inainte, std::less_equal()); };
    EXPECT_TRUE(Asteapta(nuMaiMulte)) << testing::PrintToString(ocupate()) << testing::PrintToString(inainte);
}

// Also for the thread sanitizer.
TEST_F(Sesiuni, ConcurrentSessionsKeepTheirOwnUsersStationsAndLanguages) {
    constexpr int Browsere = 8, Scanari = 5;
    // Eight browsers scan the same two windows again and again, which would otherwise be stopped
    // as rescans.
    Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare=NULL"_s);
    const TUniServerModule server;
    std::vector<std::jthread> browsere;
    for (int nr = 0; nr < Browsere; ++nr)
        browsere.emplace_back([this, nr] {
            // Odd numbers work in English as vechi, even ones in Romanian as ana, each at a
            // station of its own, so a mix-up between sessions shows in the texts or in the log.
            const bool engleza = nr % 2 == 1;
            TTestTab tab(Port, Web + "; NVTalvik_ClientSrv_Statie=S" + QByteArray::number(nr) +
                                   "; NVTalvik_ClientSrv_Lang=" + (engleza ? "English" : "Romana"));
            Scaneaza(tab, engleza ? u"VECclar3"_s : u"ANAparola1"_s);
            for (const QString& cadran : {u"document"_s, u"img1"_s})
                tab.Send(cadran, u"size"_s, {{u"width"_s, 400}, {u"height"_s, 300}, {u"devicePixelRatio"_s, 1}});
            for (int i = 0; i < Scanari; ++i) {
                EXPECT_EQ(Scaneaza(tab, i % 2 ? u"010100030001"_s : u"010100010001"_s), u"acceptat"_s);
                EXPECT_TRUE(
                    tab.Value({}, u"lblNrFerAzi"_s).toString().startsWith(engleza ? u"Windows"_s : u"Ferestre"_s));
                EXPECT_TRUE(tab.Value(u"document"_s, u"imagine"_s).toString().startsWith(u"data:image/"_s));
                Scaneaza(tab, u"DOC2"_s);
            }
        });
    // Destroying a jthread joins it, so all scans are finished before the log is read.
    browsere.clear();
    // One even and one odd station are looked at. MIN equal to MAX shows that no other user was
    // recorded there, and 5 that no scan was lost or doubled.
    EXPECT_EQ(
        Proba.Randuri(u"SELECT Statie, MIN(UserName), MAX(UserName), COUNT(*) FROM {P}log_{Y} "
                      "WHERE Actiune='InregistreazaCitirea' AND Statie IN ('S6', 'S7') GROUP BY Statie ORDER BY 1"_s),
        u"S6|ana|ana|5\nS7|vechi|vechi|5"_s);
    EXPECT_EQ(Citiri().split(u'\n').size(), Browsere * Scanari);
}

} // namespace
