// A plant's first day, from an empty database to the outside endpoint, with all six programs as processes. The test itself
// plays the design product, the people and the handheld.
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "design/definitions/engine/Utilizatori.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"
#include "platform/settings/Registru.h"
#include "production/client/settings/SetariLocale.h"
#include "production/exporter/service/MotorContainer.h"
#include "samples/PlantDatabase.h"
#include "samples/PlantFiles.h"
#include "samples/SampleEndpoint.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/plant/DesktopProgram.h"
#include "tests/production/ProbaProductie.h"
#include "tests/production/mobileserver/TerminalProba.h"
#include "tests/support/browser/TestBrowser.h"
#include "tests/support/browser/TestService.h"

#include <QDeadlineTimer>
#include <QThread>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// Takes one order of two windows through a plant, once for each production server. Each step is a
// method of the fixture, and their order matters, since later steps need the rows, users and ports
// that earlier ones leave. The exporter makes the tables, the administrator adds the user and
// posts, then the order is put in. Post 3 is scanned at the desktop and in a browser, post 8 by
// the handheld. Most outcomes are read back by SQL, and at last the requests that reached the
// endpoint are checked.
const QString Programs = QString::fromUtf8(NV_PROGRAMS);
const QString FirstWindow = u"000100010001"_s, SecondWindow = u"000100020001"_s, Badge = u"DORAtaina7"_s;

// Asks at once and then every 50 ms, for up to two minutes, because the programs work in processes
// of their own. The condition must bear being asked repeatedly.
bool Eventually(const std::function<bool()>& holds) {
    for (const QDeadlineTimer end(120'000); !end.hasExpired(); QThread::msleep(50))
        if (holds()) return true;
    return false;
}

class PlantDay : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        // A process gets its environment when it starts, so these are set before the first
        // program. They also hold for the settings that the test itself writes.
        for (const auto& [variable, folder] : {std::pair("NVTALVIK_MACHINE_SETTINGS", "machine"),
                                               {"NVTALVIK_USER_SETTINGS", "user"},
                                               {"XDG_DATA_HOME", "data"}})
            qputenv(variable, plant.Programs().toUtf8() + folder);
        qputenv("SSL_CERT_FILE", endpoint.CertificateFile.toUtf8());
        db.Assign(con);
        if (GetParam() == u"PostgreSQL"_s) con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
        con.Connect();
        // On MySQL the production tables get a database of their own, named after the test's
        // database; elsewhere a schema in the same one.
        con.Execute(GetParam() == u"MySQL"_s ? u"CREATE DATABASE %1_nvtalvik"_s.arg(db.Database)
                                             : u"CREATE SCHEMA nvtalvik"_s);
        // Made only now, when the connection is open and the place for the tables exists.
        database.emplace(con);
    }

    // Cells come back joined by "|" and rows by line breaks, so a whole result can be compared
    // with one text.
    QString Rows(const QString& sql) { return RanduriSQL(con, database->Completed(sql)); }
    QString Windows(const QString& columns) {
        return Rows(u"SELECT %1 FROM {P}ferestre_{Y} ORDER BY CodUnicElement"_s.arg(columns));
    }
    void Insert(const QString& table, const QString& columns, const QString& row) { // "|" between the cells
        // Placeholders are filled in before the row is split, so a value that contained "|" would
        // become two cells.
        database->Insert(database->Completed(table), columns.split(u'|'), {database->Completed(row).split(u'|')});
    }

    void TheExporterCreatesTheTables() {
        PointPlantAtServer(plant.Root(), ConnectionSettings(db));
        PointExporterAt(exporter.Folder(), plant.Root(), endpoint.Url());
        exporter.Start();
        // Waits until the start is reported before stopping; otherwise the program could be ended
        // before its tables exist.
        ASSERT_TRUE(Eventually([&] { return exporter.Written().contains("NVEngine Started"); }));
        ASSERT_EQ(exporter.Stop(), 0);
        EXPECT_EQ(Rows(u"SELECT UserName FROM {P}Utilizatori"_s), u"Admin"_s);
    }

    void TheAdministratorEntersTheConnection() {
        TDesktopProgram admin(Programs + u"NVTalvik_Admin"_s);
        admin.WaitFor(u"The connection to the database is not set yet"_s);
        admin.Type(u"\n"_s);
        admin.Click(GetParam() == u"MySQL"_s ? u"MySQL server"_s : u"PostgreSQL server"_s);
        admin.Fill(u"edtNumeServer"_s, db.Server);
        // Server, port, user and database are those of this run's test database, so the
        // administration opens the same tables the exporter made.
        admin.Fill(u"edtPort"_s, QString::number(db.Port));
        admin.Fill(u"edtUser"_s, db.UserName);
        admin.Fill(u"edtParola"_s, db.Password);
        admin.Fill(u"edtBazaDateNilvo"_s, db.Database);
        ASSERT_EQ(admin.Close(), 0);
    }

    void TheAdministratorAddsAUserAndSetsTheServersUp() {
        TDesktopProgram admin(Programs + u"NVTalvik_Admin"_s);
        admin.WaitFor(u"Admin"_s);
        // The two Enter keys pass the name and the empty password.
        admin.Type(u"\n\n"_s); // he has no password yet
        admin.WaitFor(u"Workstations"_s);
        admin.Click(u"dbgUtilizatori"_s);
        admin.Click(u"+"_s);
        // Tab goes from cell to cell. The third cell, taina7, is the password, and the badge
        // scanned later is DORA followed by it.
        admin.Type(u"dora\tDora Ilie\ttaina7\tDORA\n"_s);
        // The number is the post's code, which later names the columns Post3 and Post8 of the
        // windows table.
        for (const QString& post : {u"3\tAsamblare\n"_s, u"8\tLivrare\n"_s}) {
            admin.Click(u"dbgPosturi"_s);
            admin.Click(u"+"_s, 1);
            admin.Press(Qt::Key_Home);
            admin.Type(post);
            admin.Click(u"dbcbxTipCitiri"_s);
            admin.Press(Qt::Key_Down); // it reads windows
            admin.Type(u"\n"_s);
        }
        admin.Click(u"btnSalveaza"_s);
        admin.Click(u"Services on the server"_s);
        // The same numbers serve later to open the two pages, so the services must take them from
        // what is saved here.
        admin.Fill(u"edtPortClientSrv"_s, QString::number(browserPort));
        admin.Fill(u"edtPortGestMobSrv"_s, QString::number(deliveryPort));
        admin.Fill(u"edtPostGestMobSrv"_s, u"8"_s);
        admin.Click(u"btnSalveazaServere"_s);
        ASSERT_EQ(admin.Close(), 0);
        // This port is written straight to the machine's settings; it must be there before the
        // handheld's service starts.
        TRegistru(rdMasina, CheieSetariNVTalvik).WriteInteger(u"GestMobSrv_TransportPort"_s, handheldPort);
        // The 1 in the last column is the reading type that one Down key chose.
        EXPECT_EQ(Rows(u"SELECT Cod, Nume, TipCitiri FROM {P}Posturi ORDER BY Cod"_s), u"3|Asamblare|1\n8|Livrare|1"_s);

        // These two rows tie a device to its post: the browser will choose "Ecran web" and so scan
        // for post 3, the handheld takes HH and so scans for post 8.
        Insert(u"{P}ConfigClient"_s, u"Cod|Denumire|Post"_s, u"WEB|Ecran web|3"_s);
        Insert(u"{P}ConfigGestMob"_s, u"Cod|Denumire|Post|InregLocatie|LivrareDupaNumar"_s, u"HH|Terminal|8|X|X"_s);
    }

    // Two windows of one position: offer 1, order 1.
    void AnOrderArrivesFromTheDesignProduct() {
        SetCaleRadacinaNV(plant.Root());
        TMotorContainer design(u"Proba"_s);
        design.Conecteaza();
        const auto order = NewOrder(design.Engine());
        AddFixedWindow(*order, 1000, 1400, 2);
        TDateClient client;
        client.Nume1 = u"Ana Pop"_s;
        order->SetDateClient(client);
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        TFunctiiNV& functions = *design.Engine().FunctiiNV();
        // The number given to the stored offer identifies the order in each later step, up to the
        // endpoint's requests.
        id = functions.InregistreazaCopieInBazaDeDate(order->Salveaza(), true, {}, nullptr, false).IDUnicOferta;
        // One position must go over to production; with none there would be nothing for the plant
        // to make.
        ASSERT_EQ(functions.TreceOfertaInProductie(database->Completed(u"Oferte_{Y}"_s), id).size(), 1);

        // This user signs in at the delivery page and at the console; dora only scans.
        Insert(u"UsersList"_s, u"UserName|Password|R1|R12|R26"_s, u"sef|parola(sef1)|X|X|X"_s);
        Insert(u"{P}IDUnicOferta"_s, u"IDUnicOferta"_s, id);
        // The loop writes one set of rows per window, and the bar code in the two profile tables
        // is what a scan finds it by.
        for (const auto& [element, code] : {std::pair(u"1"_s, FirstWindow), {u"2"_s, SecondWindow}}) {
            Insert(u"{P}ferestre_{Y}"_s,
                   u"IDUnicOferta|CodUnicElement|NrBucataFereastra|PrimulCodUnicElement|NrFer|NrBucatiTotal|"
                   "CodUnicOferta|CodUnicComanda|Denumire|Data|NumeFisFerestre2"_s,
                   u"%1|%2|%2|1|1|2|1|1|Fereastra 1|{D}|ferestre2_{W}"_s.arg(id, element));
            Insert(u"{P}profile_{Y}"_s, u"CodBare|IDUnicOferta|CodUnicElement|NrRama|IDUnicProfil|NumeFisProfile2"_s,
                   u"%1|%2|%3|0|1|profile2_{W}"_s.arg(code, id, element));
            Insert(u"{P}profile2_{W}"_s, u"CodBare"_s, code);
        }
    }

    void TheFirstWindowIsScannedAndLinkedAtTheDesktop() {
        // The desktop client learns its post from the user's settings, so this comes before it
        // starts.
        TRegistru(rdUtilizator, CheieSetariClient).WriteInteger(u"NrPost"_s, 3);
        TDesktopProgram client(Programs + u"NVTalvik_Client"_s, {u"--fereastra"_s});
        client.WaitFor(u"Type by hand"_s);
        client.Type(Badge + u'\n');
        client.WaitFor(u"User: dora"_s); // on a small screen her name goes on in a second line
        client.Type(FirstWindow + u'\n');
        client.WaitFor(u"Fereastra 1"_s);
        // Three scans in a row: the first opens the reading of a tag, the second is the tag, the
        // third confirms it for the window scanned before.
        client.Type(u"WNDCODEREAD\nNFC-41\nWNDCODEOK\n"_s);
        // Only the first window may change; the second still has NO at post 3 and no tag.
        EXPECT_TRUE(Eventually([&] { return Windows(u"Post3, WndCode"_s) == u"dora|NFC-41\nNO|"_s; }));
        ASSERT_EQ(client.Close(), 0);
    }

    void TheSecondIsScannedInABrowser() {
        TTestService service(Programs + u"NVTalvik_ClientSrv"_s, browserPort);
        service.Start();
        TTestBrowser browser;
        browser.Open(browserPort);
        browser.Choose(u"#cbxDenConfig"_s, u"Ecran web"_s);
        browser.Scan(Badge);
        browser.WaitForText(u"#lblNumeUser"_s, u"Dora Ilie"_s);
        browser.Scan(SecondWindow);
        // The page shows the scan as accepted before the table is read, so no polling is needed
        // here.
        browser.WaitFor(u"#edtInput[data-stare=acceptat]"_s);
        EXPECT_EQ(Windows(u"Post3"_s), u"dora\ndora"_s);
        ASSERT_EQ(service.Stop(), 0);
    }

    void AHandheldLoadsThemOnADispositionMadeInTheBrowser() {
        TTestService service(Programs + u"NVTalvik_GestMobSrv"_s, handheldPort);
        service.Start();
        TTestBrowser browser;
        // One service answers at two ports, this one for the browser and handheldPort for the
        // handheld.
        browser.Open(deliveryPort);
        browser.WaitFor(u"#edtUser:focus"_s);
        browser.Type(u"sef\nsef1\n"_s);
        browser.Click(u"#btnAdauga"_s);
        browser.WaitFor(u"#edtValoare:focus"_s);
        // 7 is the number of the new disposition, which the windows and the handheld refer to
        // below.
        browser.Type(u"7\n"_s);
        browser.WaitForText(u"[data-grid=dbgFerestre]"_s, u"Fereastra 1"_s);
        browser.Click(u"#btnIncludeOfInLiv"_s);
        browser.Click(u"[data-click=inapoi]"_s);
        browser.Click(u"[data-grid=dbgDispLiv] .tabulator-row [tabulator-field=c5]"_s);
        browser.Type(u"TR-1\n"_s);
        // The service stores the cell after the keys are typed, so the handheld must wait for the
        // transport code to arrive in the table.
        ASSERT_TRUE(Eventually([&] { return Rows(u"SELECT CodTransport FROM {P}DispLivrare"_s) == u"TR-1"_s; }));

        TTerminalProba handheld(handheldPort, "1");
        ASSERT_EQ(handheld("LoginNVTalvik", Badge), u"true"_s);
        handheld("SetConfigGestMob", u"HH"_s);
        // Each window is scanned first and then its place, R4; both windows must be placed before
        // they are loaded.
        for (const QString& code : {FirstWindow, SecondWindow}) {
            handheld("InregProdFinit_PrelucreazaCodBare", code);
            EXPECT_EQ(handheld("InregProdFinit_PrelucreazaCodBare", u"R4"_s), u"OK|0|@"_s);
        }
        // The disposition number comes from the browser's step, the place from the scans just
        // made.
        EXPECT_EQ(Windows(u"Locatie, NrDispLivrare"_s), u"R4|7\nR4|7"_s);
        EXPECT_TRUE(handheld("Livrare_SetNrDispLivrare2", u"7"_s).endsWith(u"|false|true"_s));
        // The flag near the end of the answer is false while a window is still missing and true
        // after the second.
        EXPECT_TRUE(handheld("Livrare_PrelucreazaCodBare", FirstWindow).endsWith(u"|OK|0|false|@"_s));
        EXPECT_TRUE(handheld("Livrare_PrelucreazaCodBare", SecondWindow).endsWith(u"|0|true|@"_s)); // complete
        EXPECT_EQ(Windows(u"Post8"_s), u"dora\ndora"_s);
        ASSERT_EQ(service.Stop(), 0);
    }

    // The order is in the list; among those with windows left at the delivery post only while it is not finished.
    void TheConsoleShowsTheOrder(bool finished) {
        TDesktopProgram watch(Programs + u"NVTalvik_Watch"_s);
        watch.WaitFor(u"Password"_s);
        watch.Fill(u"edtUser"_s, u"sef\nsef1\n"_s);
        watch.Click(u"Settings"_s);
        // Makes post 8 the final one, so an order counts as finished once its windows have passed
        // there.
        watch.Fill(u"MemoPosturiFinalFer"_s, u"8"_s);
        watch.Click(u"Follow-up"_s);
        watch.WaitFor(u"Ana Pop"_s);
        // One dora is the scan at post 3; the second appears only after the handheld has scanned
        // for post 8.
        watch.WaitFor(finished ? u"Fereastra 1 \\| dora .* \\| dora"_s : u"Fereastra 1 \\| dora"_s);
        watch.Click(u"cboxPostFerComNefin"_s);
        watch.Press(Qt::Key_End);
        watch.Type(u"\n"_s);
        watch.Click(u"cbxDoarNefinalizate"_s);
        watch.Click(u"Refresh"_s);
        // With the filter on, the same order must be there on the first visit and gone on the
        // second.
        EXPECT_EQ(watch.Screen().contains(u"Ana Pop"_s), !finished);
        // Takes the filter off again: if it were kept, the next visit would wait in vain for the
        // finished order at its start.
        watch.Click(u"cbxDoarNefinalizate"_s);
        ASSERT_EQ(watch.Close(), 0);
    }

    void TheEndpointGetsTheOrderAndItsTags() {
        exporter.Start();
        // The table holds what is still to be sent, so an empty one means that the exporter is
        // through with it.
        ASSERT_TRUE(Eventually([&] { return Rows(u"SELECT * FROM {P}ExportWndCode"_s).isEmpty(); }));
        ASSERT_EQ(exporter.Stop(), 0);
        const std::vector<THttpServerRequest> requests = endpoint.Requests();
        // Checked fatally, since the two requests are taken by index below: first the order, then
        // the tag linked at the desktop.
        ASSERT_EQ(requests.size(), 2);
        EXPECT_THAT(requests[0].Body.toStdString(),
                    AllOf(HasSubstr("<orderId>" + id.toStdString()), HasSubstr("<quantity>2<")));
        EXPECT_THAT(requests[1].Body.toStdString(),
                    AllOf(HasSubstr("<documentId>" + id.toStdString()), HasSubstr("<tagId>NFC-41<")));
    }

    // The order of the fields matters: endpoint needs plant, and database, declared after con, is
    // destroyed before it.
    const TTestPlant plant;
    const TTestDatabase db = NewTestDatabase(GetParam());
    TSampleEndpoint endpoint{plant.Root()};
    TSqlConnection con;
    std::optional<TPlantDatabase> database;
    // Picked once per test, so the ports typed into the administration are the ones used to reach
    // the services.
    const int browserPort = FreePort(), deliveryPort = FreePort(), handheldPort = FreePort();
    TTestService exporter{Programs + u"NVTalvik_ExportWndDB"_s, 0};
    QString id; // of the order
};
INSTANTIATE_TEST_SUITE_P(Servers, PlantDay, testing::ValuesIn(ServereProductie()), TestServerName);

TEST_P(PlantDay, AnOrderGoesThroughThePlant) {
    // A failed ASSERT leaves only the method it stands in; this wrapper ends the test too, so no
    // step runs on a plant that an earlier one left unfinished.
    ASSERT_NO_FATAL_FAILURE(TheExporterCreatesTheTables());
    ASSERT_NO_FATAL_FAILURE(TheAdministratorEntersTheConnection());
    ASSERT_NO_FATAL_FAILURE(TheAdministratorAddsAUserAndSetsTheServersUp());
    ASSERT_NO_FATAL_FAILURE(AnOrderArrivesFromTheDesignProduct());
    ASSERT_NO_FATAL_FAILURE(TheFirstWindowIsScannedAndLinkedAtTheDesktop());
    ASSERT_NO_FATAL_FAILURE(TheSecondIsScannedInABrowser());
    // The console is visited before and after the loading, to see the same order first open and
    // then finished.
    ASSERT_NO_FATAL_FAILURE(TheConsoleShowsTheOrder(false));
    ASSERT_NO_FATAL_FAILURE(AHandheldLoadsThemOnADispositionMadeInTheBrowser());
    ASSERT_NO_FATAL_FAILURE(TheConsoleShowsTheOrder(true));
    ASSERT_NO_FATAL_FAILURE(TheEndpointGetsTheOrderAndItsTags());
}

} // namespace
