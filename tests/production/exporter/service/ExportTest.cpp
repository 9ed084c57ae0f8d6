// The exporter on real engines and database servers, against an endpoint of the test's own.
#include "containers/FisierPartajat.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NVLog.h"
#include "production/exporter/ModulDateNVTalvik.h"
#include "production/exporter/service/DocumenteExport.h"
#include "production/exporter/service/ExportBaza.h"
#include "production/exporter/service/HttpThread.h"
#include "samples/Pictures.h"
#include "samples/PlantDatabase.h"
#include "samples/PlantFiles.h"
#include "samples/SampleEndpoint.h"
#include "samples/orders/PlantDocuments.h"
#include "samples/orders/PlantOrders.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/TestHttpServer.h"
#include "tests/support/TestServers.h"

#include <QDeadlineTimer>
#include <QDirIterator>
#include <QProcess>
#include <QRegularExpression>
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

// Takes layout out of a comparison: runs of white space become one blank, then blanks between tags
// go, so an indented element and the same element on one line read alike. Runs of blanks inside
// texts shrink as well.
std::string Compact(QByteArray xml) { return xml.simplified().replace("> <", "><").toStdString(); }

// So that a difference shows as a few lines.
std::string OneElementALine(const QByteArray& xml) {
    return QByteArray::fromStdString(Compact(xml)).replace("><", ">\n<").toStdString();
}

// Puts a whole small plant around the exporter: a folder with its settings files, a database on a
// real server and an HTTPS endpoint that records what it gets and answers with the status a test
// sets. Tests drive the exporter object directly or run the real program, which inherits the same
// environment and reads the same files. The connection con is the test's own, for queueing work
// and looking at results.
class Export : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        // The environment and the settings files must be in place before SetNVRootPath and
        // StartNVEng, which depend on them.
        qputenv("SSL_CERT_FILE", endpoint.CertificateFile.toUtf8());
        qputenv("STATE_DIRECTORY", plant.Programs().toUtf8());
        qputenv("NVTALVIK_MACHINE_SETTINGS", plant.Root().toUtf8() + "machine");
        PointPlantAtServer(plant.Root(), ConnectionSettings(db));
        PointExporterAt(plant.Programs(), plant.Root(), endpoint.Url());
        db.Assign(con);
        // Lets plain names such as Oferte or UsersList be found in the schema nilvo; the
        // production tables are written with their own prefix.
        if (GetParam() == u"PostgreSQL"_s) con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
        // One test stops the server and starts it again. The test's own connection then reconnects
        // and repeats the statement.
        con.OnConnectionLost = [](const ESqlError&) { return rmReconnectExecute; };
        con.Connect();
        // Called from SetUp and not from the constructor, so that the override in a derived
        // fixture is reached. It must come before the start, which fails without a place for the
        // production tables.
        PrepareDatabase();
        TExport::SetNVRootPath();
        exporter = std::make_unique<TExport>();
        ASSERT_TRUE(exporter->StartNVEng()) << exporter->LogIntern().join(u'|').toStdString();
        // The engine knows the prefix only once it has started, so Sql() cannot fill in {P} before
        // this.
        prefix = exporter->NVEng(0).DateNVTalvik()->SQL_DB();
    }

    virtual void PrepareDatabase() { // an empty one, as a plant's administrator makes it
        con.Execute(GetParam() == u"MySQL"_s ? u"CREATE DATABASE %1_nvtalvik"_s.arg(db.Database)
                                             : u"CREATE SCHEMA nvtalvik"_s);
    }

    // Fills in the prefix of the production tables and the current year, so {P}ferestre_{Y} ends
    // in ferestre_2030 in the year 2030. The text is taken by value because replace() changes it
    // in place.
    QString Sql(QString text) const { return text.replace(u"{P}"_s, prefix).replace(u"{Y}"_s, year); }
    // Reads the first field without asking whether there is a row, so the query must give one, as
    // a COUNT does.
    int Number(const QString& sql) {
        TSqlQuery query(&con);
        query.Open(Sql(sql));
        return query.Fields(0).AsInteger();
    }
    int Queued() { return Number(u"SELECT COUNT(*) FROM {P}ExportWndCode"_s); }

    // Registers an order of one window, and queues that window with the code "NFC-3" twice. Returns the order's ID.
    QString QueueOrder() {
        TNVEngine& engine = exporter->NVEng(0);
        engine.BlocheazaCompletCalculareConsum = true;
        const auto order = NewOrder(engine);
        AddFixedWindow(*order);
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        const QString id = engine.FunctiiNV()
                               ->InregistreazaCopieInBazaDeDate(order->Salveaza(), true, {}, nullptr, false)
                               .IDUnicOferta;
        con.Execute(Sql(u"INSERT INTO {P}IDUnicOferta (IDUnicOferta) VALUES (:ID)"_s), {u"ID"_s, id});
        QString columns = u"IDUnicOferta,CodUnicElement,NrFer,WndCode"_s, values = u":ID,1,12015,'NFC-3'"_s;
        // Adds a '0' for each column that takes no NULL, does not number itself and is not already
        // named. The test thus needs no list of the many columns, and a quoted zero suits numbers
        // and texts alike on both servers.
        for (const TSqlColumn& column : con.GetColumns(Sql(u"{P}ferestre_{Y}"_s))) {
            if (column.Nullable || column.AutoIncrement ||
                columns.split(u',').contains(column.Name, Qt::CaseInsensitive))
                continue;
            columns += u',' + column.Name;
            values += u",'0'"_s;
        }
        con.Execute(Sql(u"INSERT INTO {P}ferestre_{Y} (%1) VALUES (%2)"_s.arg(columns, values)), {u"ID"_s, id});
        // Two queue rows for the same window: the tags document is still to name it once, and both
        // rows are to go when it is accepted.
        for (int turn = 0; turn < 2; ++turn)
            con.Execute(
                Sql(u"INSERT INTO {P}ExportWndCode (AnOferta,IDUnicOferta,CodUnicElement) VALUES ({Y},:ID,1)"_s),
                {u"ID"_s, id});
        return id;
    }

    // Joins the contents of the files under the folder, settings and logs included, so a key
    // written in plain text in one of them would be found.
    std::string Written() const { // all that the service's folder holds
        QByteArray all;
        for (QDirIterator files(plant.Programs(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            if (QFile file(files.next()); file.open(QIODevice::ReadOnly)) all += file.readAll();
        return all.toStdString();
    }

    // Runs the real program until the condition holds, then stops or kills it.
    void RunProgramUntil(const std::function<bool()>& done, bool kill) {
        QProcess program;
        program.start(QString::fromUtf8(NV_PROGRAM), {});
        // The condition is asked first, so a program that has done its work is not waited for.
        // waitForFinished serves as the pause of 20 ms and also ends the loop if the program stops
        // by itself; after a minute the loop gives up.
        for (const QDeadlineTimer end(60'000); !done() && !end.hasExpired() && !program.waitForFinished(20);) {
        }
        kill ? program.kill() : program.terminate();
        ASSERT_TRUE(program.waitForFinished());
        // A program asked to stop must end normally with code 0. A killed one cannot, so it is
        // excused.
        EXPECT_TRUE(kill || (program.exitStatus() == QProcess::NormalExit && program.exitCode() == 0));
    }

    // The order of these members matters: endpoint is built from plant, and destruction runs
    // backwards, so the exporter goes first, while its database, endpoint and folder still exist.
    const TTestPlant plant;
    const TTestDatabase db = NewTestDatabase(GetParam());
    const QString year = QString::number(TDateTime::Now().Year());
    TSampleEndpoint endpoint{plant.Root()};
    TSqlConnection con;
    QString prefix;
    std::unique_ptr<TExport> exporter;
};
INSTANTIATE_TEST_SUITE_P(Servers, Export, testing::Values(u"MySQL"_s, u"PostgreSQL"_s), TestServerName);

TEST_P(Export, TheProgramKilledBeforeRecordingSendsTheOrderAgainAndThenTheTags) {
    EXPECT_EQ(exporter->NVEng(0).VarNV()->sDateTalvikPeServerX, GetParam());
    const std::string id = QueueOrder().toStdString();
    endpoint.Status = 0;
    // The kill comes as soon as the endpoint has a request, before the program has recorded an
    // outcome, so both queue rows must still be there.
    RunProgramUntil([&] { return !endpoint.Requests().empty(); }, true);
    EXPECT_EQ(Queued(), 2);
    endpoint.Status = 200;
    RunProgramUntil([&] { return Queued() == 0; }, false);

    const auto requests = endpoint.Requests();
    // The order from the killed run, the same order again from the second run, and then the tags.
    // The checks below therefore look at requests 1 and 2.
    ASSERT_EQ(requests.size(), 3);
    EXPECT_EQ(requests[1].Headers.value("x-vexa-apikey"), "test-key");
    EXPECT_THAT(Compact(requests[1].Body), HasSubstr("<orderId>" + id + "</orderId>"));
    EXPECT_THAT(Compact(requests[2].Body), HasSubstr("<tags><tag><documentId>" + id +
                                                     "</documentId><documentLineId>12</documentLineId><elementId>15"
                                                     "</elementId><tagId>NFC-3</tagId></tag></tags>"));
    // The closing line of the log shows that the second run left through its own shutdown.
    EXPECT_THAT(Written(), HasSubstr("ServiceExecute() end"));
    EXPECT_THAT(Written(), Not(HasSubstr("test-key")));
}

TEST_P(Export, FailuresLoseNothingAndHoldUpNoOtherOrder) {
    const QString damaged = QueueOrder(), good = QueueOrder();
    // Overwrites the stored file of one order so that it can no longer be opened. It is queued
    // first, so the good order gets its turn only if the failure does not end the cycle.
    exporter->NVEng(0).DateLoc()->ucDL.Execute(Sql(u"UPDATE Oferte2_{Y} SET Fisier='PKxx' WHERE IDUnicOferta=:ID"_s),
                                               {u"ID"_s, damaged});
    qunsetenv("SSL_CERT_FILE");
    exporter->ExportaAutomat();
    EXPECT_TRUE(endpoint.Requests().empty()); // it is not trusted
    qputenv("SSL_CERT_FILE", endpoint.CertificateFile.toUtf8());
    // Keeps the case without a usable answer to a second and a half; the value is put back to a
    // minute further down.
    exporter->FReadTimeOut = 1500;
    // The cases build on one another. After 400 and after 0 the order counts as not sent and is
    // tried again; 500 makes it refused. In the last round the endpoint would accept, but the
    // refused order is not offered, so its state stays. The queue holds four rows throughout, two
    // for each order.
    for (const auto& [answer, state] :
         {std::pair(400, seNetrimisa), {0, seNetrimisa}, {500, seRefuzata}, {200, seRefuzata}}) {
        endpoint.Status = answer;
        exporter->ExportaAutomat();
        EXPECT_EQ(exporter->StareExportOferta(good), state) << answer;
        EXPECT_EQ(Queued(), 4) << answer;
    }
    EXPECT_EQ(endpoint.Requests().size(), 3); // a refused order is not sent again
    EXPECT_THAT(Written(), HasSubstr("<orderId>" + good.toStdString()));
    EXPECT_THAT(Written() + exporter->LogIntern().join(u' ').toStdString(), Not(HasSubstr("test-key")));

    exporter->FReadTimeOut = 60000;
    // Clearing the recorded state is what lets a refused order be sent again.
    con.Execute(Sql(u"UPDATE {P}IDUnicOferta SET ExportKemraSarnix=0"_s));
    exporter->ExportaAutomat();
    EXPECT_EQ(exporter->StareExportOferta(good), seAcceptata);
    EXPECT_EQ(exporter->StareExportOferta(damaged), seNetrimisa);
    // The good order's two rows are gone; the two left belong to the damaged one.
    EXPECT_EQ(Queued(), 2);
}

// Each document may wait a minute for its answer, and the service manager kills who takes longer than 90 seconds to end.
TEST_P(Export, AfterAStopNothingMoreIsSent) {
    QueueOrder(), QueueOrder();
    // Asks to stop from the first request on, so the request comes to an end but no further
    // document may follow it.
    exporter->Terminated = [this] { return !endpoint.Requests().empty(); };
    exporter->ExportaAutomat();
    EXPECT_EQ(endpoint.Requests().size(), 1);
    // The answer that was still under way is recorded in spite of the stop; without that, the next
    // cycle would send the same order twice.
    EXPECT_EQ(Number(u"SELECT COUNT(*) FROM {P}IDUnicOferta WHERE ExportKemraSarnix=200"_s), 1); // is not sent again
    EXPECT_EQ(Queued(), 4);

    exporter->Terminated = [] { return false; };
    exporter->ExportaAutomat();
    EXPECT_EQ(endpoint.Requests().size(), 3); // the other order, and the tags of both
    EXPECT_EQ(Queued(), 0);
}

TEST_P(Export, ALostServerOrAChangedContainerEndsTheCycle) {
    QueueOrder();
    StopTestServer(GetParam());
    // The cycle hands the loss on to its caller instead of counting it as one order's failure.
    EXPECT_THROW(exporter->ExportaAutomat(), Exception);
    EXPECT_FALSE(exporter->ConexiuniBDSuntOK());
    EXPECT_FALSE(exporter->StartNVEng()); // and not on the local file
    StartTestServer(GetParam());
    ASSERT_TRUE(exporter->StartNVEng());
    // The same exporter object goes on after the restart. The queue is kept on the server, so
    // nothing had to be queued again.
    exporter->ExportaAutomat();
    EXPECT_EQ(Queued(), 0);

    EXPECT_TRUE(exporter->NoNewDB());
    QFile archive(plant.Archive());
    ASSERT_TRUE(archive.open(QIODevice::Append));
    // The time is put five seconds ahead so that the change shows even where the appended file
    // would otherwise keep the same time stamp.
    archive.setFileTime(QDateTime::currentDateTime().addSecs(5), QFile::FileModificationTime);
    EXPECT_FALSE(exporter->NoNewDB());
}

TEST_P(Export, WithoutProductionTablesItDoesNotStartAndSaysWhy) {
    // Cuts the separator off the end of the prefix, which leaves the bare name of the schema or
    // database.
    const QString place = prefix.chopped(1);
    // PostgreSQL refuses to drop a schema that still holds tables unless CASCADE is given.
    con.Execute((GetParam() == u"MySQL"_s ? u"DROP DATABASE %1"_s : u"DROP SCHEMA %1 CASCADE"_s).arg(place));
    EXPECT_FALSE(exporter->StartNVEng());
    const std::string log = exporter->LogIntern().join(u'|').toStdString();
    EXPECT_THAT(log, HasSubstr("production tables in " + place.toStdString() + " were missing"));
    EXPECT_THAT(log, Not(HasSubstr("NVEngine Started")));

    PrepareDatabase();
    // An empty place is filled and usable in the same start, unlike the older tables below, which
    // take one start for the upgrade and another to run.
    EXPECT_TRUE(exporter->StartNVEng());
    con.Execute(u"UPDATE %1NV_Ver SET Ver=16001000"_s.arg(prefix));
    EXPECT_FALSE(exporter->StartNVEng()) << "older tables are upgraded first";
    EXPECT_TRUE(exporter->StartNVEng());
}

TEST_P(Export, WhatItsFilesLackIsNamedWithTheFile) {
    if (GetParam() != u"MySQL"_s) GTEST_SKIP() << "one server shows it";
    const QString ini = plant.Programs() + u"/NVTalvik_ExportWndDB.ini"_s, local = plant.Root() + u"/Local.INI"_s;
    // The root path is read again each time, because the files have just been changed.
    const auto log = [&] {
        TExport::SetNVRootPath();
        EXPECT_FALSE(exporter->StartNVEng());
        return exporter->LogIntern().join(u'|').toStdString();
    };
    // Each row gives a file, a piece of text in it, what to put instead and what the log must say.
    // Renaming a key makes the setting absent, while RootPath=/missing goes in front of the old
    // path and so turns it into a folder that does not exist.
    for (const auto& [file, line, instead, said] : std::initializer_list<std::array<QString, 4>>{
             {ini, u"Container1="_s, u"Container="_s, u"NVTalvik_ExportWndDB.ini: [General] Container1"_s},
             {ini, u"RootPath="_s, u"RootPath=/missing"_s, u"NVTalvik_ExportWndDB.ini: RootPath"_s},
             {local, u"ServerType="_s, u"Server="_s, u"Local.INI: ServerType"_s},
             {local, u"ServerType="_s, u"ServerType=Other"_s, u"Local.INI: ServerType"_s},
         }) {
        const QByteArray whole = CitesteFisierPartajat(file).Continut;
        // If the text were not there, replace() would change nothing and the case would prove
        // nothing.
        ASSERT_TRUE(whole.contains(line.toUtf8())) << line.toStdString();
        ScrieFisierPartajat(file, QByteArray(whole).replace(line.toUtf8(), instead.toUtf8()));
        EXPECT_THAT(log(), HasSubstr(said.toStdString())) << instead.toStdString();
        // Restores the file before the next row, so that one fault at a time is looked at.
        ScrieFisierPartajat(file, whole);
    }
    TExport::SetNVRootPath();
    EXPECT_TRUE(exporter->StartNVEng());
}

TEST_P(Export, ANewPlantGetsItsFirstWindowOnce) {
    TPlantDatabase(con).AddFirstWindow();
    EXPECT_THROW(TPlantDatabase(con).AddFirstWindow(), Exception);
    const QString today = FormatDateTime(u"yyyymmdd"_s, TDateTime::Now());
    // The joins give 1 only if the profile, its window, the order and the user who made it all
    // exist and belong together. The date is compared as a number, so 5 March 2030 is 20300305.
    EXPECT_EQ(Number(u"SELECT COUNT(*) FROM {P}profile_{Y} P JOIN {P}ferestre_{Y} F ON F.IDUnicOferta=P.IDUnicOferta "
                     "JOIN Oferte_{Y} O ON O.IDUnicOferta=P.IDUnicOferta JOIN UsersList U ON U.UserName=O.CreatDe "
                     "WHERE P.CodBare='000100010001' AND F.Post1='NO' AND O.CreatIn="_s +
                     today),
              1);
}

TEST_P(Export, AHundredCyclesDoNotGrowTheProcess) {
    if (GetParam() != u"MySQL"_s) GTEST_SKIP() << "one server shows it";
    QueueOrder();
    // With this answer the order stays unsent, so each cycle has the same work to do.
    endpoint.Status = 400; // the order stays queued
    qint64 settled = 0;
    for (int cycle = 1; cycle <= 100; ++cycle) {
        TExport another;
        ASSERT_TRUE(another.StartNVEng());
        another.ExportaAutomat();
        another.StopNVEng();
        // Measured after ten cycles, so that what is loaded once and kept does not count as
        // growth.
        if (cycle == 10) settled = MemorieAlocata();
    }
    EXPECT_EQ(endpoint.Requests().size(), 100);
    // The other ninety cycles together may add less than 1 MiB, about 11 KiB each.
    EXPECT_LT(MemorieAlocata() - settled, 1 << 20); // the endpoint keeps what it got
}

// The same surroundings with the sample plant's full database in place of an empty one. The base
// SetUp reaches this override before it starts the engine.
class PlantExport : public Export {
    void PrepareDatabase() override { TPlantDatabase(con).Create(); }
};
INSTANTIATE_TEST_SUITE_P(Servers, PlantExport, testing::Values(u"MySQL"_s, u"PostgreSQL"_s), TestServerName);

TEST_P(PlantExport, TheSampleOrdersGiveTheDocumentsWrittenByHand) {
    RegisterPlantOrders(exporter->NVEng(0));
    const QString ids[] = {u"0105090000000AA1"_s, u"0106090000000AB2"_s, u"0107090000000AC3"_s};
    for (int index = 0; index < 3; ++index) {
        ASSERT_EQ(exporter->CreazaXMLComanda(year.toInt(), year + ids[index]), seAcceptata);
        const QByteArray file = CitesteFisierPartajat(u"%1order%2.xml"_s.arg(NV_DOCUMENTS).arg(index + 1)).Continut;
        // The documents written by hand carry the same placeholders as the SQL texts, and
        // explanatory comments that the exporter does not send. The pattern stops at the first >
        // sign, so such a comment must not contain one.
        QString expected = Sql(QString::fromUtf8(file)).remove(QRegularExpression(u"<!--[^>]*-->"_s));

        // "{kg}" is the weight in the stored order. Those of the first are worked out in the consumption's tests.
        const double byHand[] = {75.432, 68.716, 55.597};
        const auto order = exporter->DeschideComanda(year.toInt(), year + ids[index]);
        for (TObjComanda* position : order->ListaObjComanda()) {
            const double kg = position->GreutateInKgDinConsum(true).Kg;
            EXPECT_GT(kg, 20);
            if (index == 0) {
                // Positions count from 1, the array from 0: position 1 is held against 75.432.
                EXPECT_NEAR(kg, byHand[position->Pozitie() - 1], 0.005);
            }
            // Replaces the first {kg} that is left, four characters long, so the positions must
            // come in the order in which the document lists them.
            expected.replace(expected.indexOf(u"{kg}"_s), 4, FormatFloat(u"0.######"_s, kg));
        }
        // Each order adds one request, so the request with this index is the one just made.
        EXPECT_EQ(OneElementALine(endpoint.Requests().at(index).Body), OneElementALine(expected.toUtf8()));
    }
}

TEST_P(PlantExport, TheSampleOrdersHaveTheCodesOfTheProductionRows) {
    TNVEngine& engine = exporter->NVEng(0);
    RegisterPlantOrders(engine);
    RegisterPlantOrders(engine); // adds nothing
    // Orders 201 and 203 must point to offers 101 and 103.
    EXPECT_EQ(Number(u"SELECT COUNT(*) FROM Comenzi WHERE CodUnic IN (201, 203) AND CodUnicOferta=CodUnic-100"_s), 2);
    EXPECT_EQ(Number(u"SELECT COUNT(*) FROM Oferte_{Y} WHERE ComandaFerma='maria' AND TrecutInProductie='X'"_s), 2);
    EXPECT_TRUE(exporter->DeschideComanda(year.toInt() - 1, u"%1%2"_s.arg(year.toInt() - 1).arg("0310090000000AD4")));

    TSqlQuery rows(&con);
    // One group for each window piece that has frames. Pieces of one position have consecutive
    // codes, so code minus piece number plus 1 is the code of the first: code 4 as piece 2 gives
    // 3. The order's window carries that first code.
    rows.Open(Sql(u"SELECT IDUnicOferta, NrFer, CodUnicElement-NrBucataFereastra+1 AS Primul, COUNT(*) AS Rame "
                  "FROM {P}rame_{Y} GROUP BY IDUnicOferta, NrFer, CodUnicElement, NrBucataFereastra"_s));
    ASSERT_EQ(rows.RecordCount(), 6);
    for (; !rows.Eof(); rows.Next()) {
        const auto order = exporter->DeschideComanda(year.toInt(), rows.Fields(0).AsString());
        const TFereastraUsa* window = order->FereastraUsaDupaPozitie(rows.Fields(1).AsInteger());
        ASSERT_TRUE(window);
        EXPECT_EQ(window->CodUnicElement(), rows.Fields(2).AsInteger());
        // The count of frame rows in a group must equal the number of frames of the window in the
        // order.
        EXPECT_EQ(window->FRame.size(), rows.Fields(3).AsInteger());
    }

    MakeOrderFiles(engine);
    EXPECT_TRUE(QFile::exists(plant.Root() + u"Comanda3.cfu"_s));
    EXPECT_EQ(engine.FunctiiNV()->GetListaFormePredef(u"Sigma 60"_s, u"Standard"_s, false, nullptr, false).size(), 1);
}

TEST_P(PlantExport, TheEngineMakesTheSampleOffersPdfAndTheElementsDocuments) {
    TNVEngine& engine = exporter->NVEng(0);
    RegisterPlantOrders(engine);
    SaveOffer(engine, 102, plant.Root() + u"oferta.pdf"_s);
    EXPECT_TRUE(CitesteFisierPartajat(plant.Root() + u"oferta.pdf"_s).Continut.startsWith("%PDF"));
    EXPECT_EQ(Number(u"SELECT COUNT(*) FROM Oferte_{Y} WHERE CodUnicOferta=102 AND TotalPret>0"_s), 1);

    DrawProductionDocuments(engine, 201);
    // These tables are kept by week, and Sql() knows only {P} and {Y}; Completed() fills in {W}
    // too.
    const auto count = [&](const QString& what) { return Number(TPlantDatabase(con).Completed(u"SELECT "_s + what)); };
    const QString windows = u" FROM {P}ferestre2_{W} WHERE IDUnicOferta LIKE "_s;
    // Empty documents would all be the same. Two of the four windows are pieces of one position.
    EXPECT_EQ(count(u"COUNT(DISTINCT Doc1)"_s + windows + u"'%AA1'"_s), 4);
    // Four windows, but the two pieces of one position share this drawing, so three different ones
    // remain.
    EXPECT_EQ(count(u"COUNT(DISTINCT Doc2)"_s + windows + u"'%AA1'"_s), 3);
    EXPECT_EQ(count(u"COUNT(DISTINCT Doc3)"_s + windows + u"'%AA1'"_s), 3);
    EXPECT_EQ(count(u"COUNT(Doc3)"_s + windows + u"'%AC3'"_s), 0);
    // Each of window 2's three bars and two glass units is marked in its own picture.
    EXPECT_EQ(count(u"COUNT(DISTINCT Img1) FROM {P}profile2_{W} WHERE CodBare LIKE '01010003%'"_s), 3);
    EXPECT_EQ(count(u"COUNT(DISTINCT Doc1) FROM {P}profile2_{W} WHERE CodBare LIKE 'T%'"_s), 2);
    // A picture that was stored whole has as many bytes as the sample it came from.
    EXPECT_EQ(count(u"LENGTH(Img1) FROM {P}accesorii2_{W}"_s), KeyPicture().size());
}

TEST(HttpExecutor, FallsBackOnlyWhenAllowedAndReadsTheMessage) {
    const TTestHttpServer server(
        [](const QByteArray&) { return TTestHttpServer::Response("404 Gone", "a=1\n123 no"); });
    TExecHttpParametrs request;
    request.TransmisionType = ttPostBody;
    // No server is expected on port 1 of this machine, so the connection fails and no status is
    // received.
    request.URL = u"https://127.0.0.1:1"_s;
    TExecHttp(request).Execute();
    EXPECT_TRUE(request.CommunicationErr && request.StatusCode == -1 && !request.UsedHttpFallback);
    request.AllowHttpFallback = true;
    TExecHttp(request).Execute();
    // The fallback rewrites the address in the request itself, even though nothing answers over
    // plain HTTP either.
    EXPECT_EQ(request.URL, u"http://127.0.0.1:1"_s);

    request.URL = server.Url(u"/b"_s);
    request.ComandaPHP = u"c"_s;
    TExecHttp(request).Execute();
    // The command is joined to the address with a slash: /b and c become /b/c.
    EXPECT_TRUE(server.Requests().value(0).startsWith("POST /b/c "));
    EXPECT_EQ(request.Msg, u"404 Gone"_s);
    // Splits the body a=1 and 123 no: the line with an equals sign becomes a parameter, and the
    // number that leads the other line becomes the message's ID.
    request.ExtrageMesaj();
    EXPECT_EQ(request.MsgID, 123);
    EXPECT_EQ(request.ResponseParams, QStringList{u"a=1"_s});
}

TEST(OrderDocument, HoldsLinesSashesAndLoosePieces) {
    const auto order = NewOrder(SharedEngine());
    AddFixedWindow(*order, 1000, 1400, 2);
    AddPanelOfTwo(*order);
    TAccesoriu key;
    key.Denumire = u"Cheie"_s;
    key.UM = u"buc"_s;
    key.Cantitate = 2;
    order->FAccesorii->AddSimple(key, false);
    // The document names its elements by these codes, so they must be given out before it is made.
    order->FFunctiiNV->GenereazaCodUnicElement(*order, false); // windows 1 to 4, connecting profile 5, keys 6 and 7
    const std::string xml = Compact(DocumentComanda(*order).SaveToString(true).toUtf8());
    for (const char* part :
         {"<quantity>2</quantity><orderLineId>1</orderLineId><orderLineDescription>Fereastră01 - 2 buc.<",
          "<width>1000</width><height>1400</height><weight>0</weight>", "<coverFrame><elementId>2</elementId>",
          "<gasketStopLongText>Oscilo-Batant Stânga<", "<longText>24 Clar<", "<componentId>5<", "<orderLineId>acc.6<",
          "<orderLineId>acc.7<"})
        EXPECT_THAT(xml, HasSubstr(part));
    EXPECT_THAT(xml, Not(HasSubstr("<country")));

    // The cases cover blanks at the end, a name with diacritics, a two-letter code in capitals and
    // a three-letter code that passes unchanged. A name that is not recognised gives an empty
    // text, not a guess.
    for (const auto& [text, code] :
         {std::pair("ro ", "rou"), {"România", "rou"}, {"DE", "deu"}, {"wls", "wls"}, {"Germania", ""}})
        EXPECT_EQ(CodTaraISO3(QString::fromUtf8(text)).toStdString(), code);
    EXPECT_EQ(FormateazaGreutateXML(12.5), u"12.5"_s);
}

} // namespace
