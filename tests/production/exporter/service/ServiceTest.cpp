// What the exporter does without a database: its settings file, its logs, its loop, and the other kinds of request.
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/FisierPartajat.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "production/exporter/service/ExportBaza.h"
#include "production/exporter/service/HttpThread.h"
#include "production/exporter/service/SetariExport.h"
#include "production/exporter/service/WinService.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/support/TestHttpServer.h"

#include <QBuffer>
#include <QDir>
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

// Tests the exporter where no database is needed: its files, its loop, its HTTP requests and the
// naming of window elements. The fixture points two environment variables at a temporary folder,
// so the code under test reads and writes there while Write and Read look at the same files from
// outside. The loop is driven by functions that the test supplies, and the requests go to a small
// server inside the test.
class ServiceFiles : public testing::Test {
protected:
    ServiceFiles() {
        qputenv("STATE_DIRECTORY", folder.path().toUtf8());
        qputenv("NVTALVIK_MACHINE_SETTINGS", folder.filePath(u"machine"_s).toUtf8());
    }
    void Write(const QString& file, const QByteArray& text) const { ScrieFisierPartajat(folder.filePath(file), text); }
    std::string Read(const QString& file) const {
        return CitesteFisierPartajat(folder.filePath(file)).Continut.toStdString();
    }

    // Removed again with the fixture, and GoogleTest builds a new fixture for each test, so no
    // settings or logs pass from one test to the next.
    const QTemporaryDir folder;
    const QString ini = u"NVTalvik_ExportWndDB.ini"_s;
};

TEST_F(ServiceFiles, TheModelBecomesTheSettingsAndTheKeyLeavesTheClear) {
    Write(u"NVTalvik_ExportWndDB.model.ini"_s,
          "[General]\nContainer1=A\nContainer2=B\nContainer4=D\n[Server]\nHeader_Field_X_Vexa_APIKey=secret-1\n");
    // Container3 is missing, so the list stops at B and Container4 is not taken up.
    EXPECT_EQ(CitesteSetariGeneraleExport().Containere, (QStringList{u"A"_s, u"B"_s}));
    EXPECT_EQ(CitesteSetariServerExport().APIKey, u"secret-1"_s);
    EXPECT_THAT(Read(ini), Not(HasSubstr("secret-1")));
    // The key has to come back from its protected form now, since the ini file does not show it.
    EXPECT_EQ(CitesteSetariServerExport().APIKey, u"secret-1"_s);
}

TEST_F(ServiceFiles, AKeyOfEarlierReleasesIsReadAndProtected) {
    SetFrazaInstalare(u"ParolaCheieExport"_s, u"AB"_s);
    Write(ini, "[Server]\nHeader_Field_X_Vexa_APIKey_ENCODED=41294173\n"); // 00 6B 00 31 under 41 42 41 42
    EXPECT_EQ(CitesteSetariServerExport().APIKey, u"k1"_s);
    EXPECT_THAT(Read(ini), Not(HasSubstr("=41294173")));
    EXPECT_EQ(CitesteSetariServerExport().APIKey, u"k1"_s);

    // A value that is not hexadecimal gives an empty key and no exception.
    Write(ini, "[Server]\nHeader_Field_X_Vexa_APIKey_ENCODED=no key\n");
    EXPECT_EQ(CitesteSetariServerExport().APIKey, QString());
}

TEST_F(ServiceFiles, TheShortLogKeepsItsLast21Lines) {
    for (int line = 1; line <= 22; ++line) TExportWndDB::SalveazaInLog(u"line %1."_s.arg(line));
    const std::string recent = Read(u"LogInstant.log"_s);
    EXPECT_EQ(std::ranges::count(recent, '\n'), 21);
    EXPECT_THAT(recent, Not(HasSubstr("line 1.")));
    EXPECT_THAT(Read(QDir(folder.path()).entryList({u"Log2*.log"_s}).value(0)), HasSubstr(" KB  line 1.\r\n"));
}

TEST_F(ServiceFiles, WithoutAContainerEachCycleEndsAtOnceAndTheNextWaitsHalfAMinute) {
    TExport::SetNVRootPath();
    TExportWndDB service;
    std::vector<std::chrono::milliseconds> waits;
    // Only notes the time, so two waits of half a minute cost the test nothing. The second one
    // makes Terminated true and ends the loop.
    service.Wait = [&](std::chrono::milliseconds time) { waits.push_back(time); };
    service.Terminated = [&] { return waits.size() == 2; };
    service.ServiceExecute();
    EXPECT_THAT(waits, testing::ElementsAre(std::chrono::seconds(30), std::chrono::seconds(30)));
    EXPECT_THAT(Read(u"LogInstant.log"_s), testing::EndsWith("ServiceExecute() end\r\n"));
}

// The second round finds "first" already in Importate and must overwrite it.
TEST_F(ServiceFiles, AnImportedFileReplacesItsNamesake) {
    for (const char* text : {"first", "second"}) {
        Write(u"a.xml"_s, text);
        TExport::MutaFisierInImportate(folder.filePath(u"a.xml"_s));
    }
    EXPECT_EQ(Read(u"Importate/a.xml"_s), "second");
    EXPECT_FALSE(QFile::exists(folder.filePath(u"a.xml"_s)));
}

TEST_F(ServiceFiles, UploadsCarryTheFieldsAndThePart) {
    const TTestHttpServer server([](const QByteArray&) { return TTestHttpServer::Response("200 OK"); });
    Write(u"part.bin"_s, "from the file");
    QByteArray bytes = "from the stream";
    QBuffer stream(&bytes);
    stream.open(QIODevice::ReadOnly);
    // Both sources are set in either round, so the content received shows that the kind of
    // transmission decides between file and stream.
    for (const auto& [kind, content] :
         {std::pair(ttPostBodyAndFile, "from the file"), {ttPostBodyAndStream, "from the stream"}}) {
        TExecHttpParametrs request;
        request.TransmisionType = kind;
        request.URL = server.Url();
        // Split at the first equals sign only: the field is a, its value b=c.
        request.Body = {u"a=b=c"_s};
        request.SendFile_Param = u"upload"_s;
        request.SendFile_FileName = u"whole.bin"_s;
        request.SendFile_PartFileName = folder.filePath(u"part.bin"_s);
        request.SendFile_Stream = &stream;
        TExecHttp(request).Execute();
        EXPECT_TRUE(request.ResponseStatusCode200) << request.Msg.toStdString();
        EXPECT_THAT(server.Requests().last().toStdString(),
                    AllOf(HasSubstr("name=\"a\"\r\n\r\nb=c"), HasSubstr("name=\"upload\""), HasSubstr(content)));
    }
}

TEST(HttpExecutor, ADownloadIsTriedAgainAndItsEndMayAskForAnotherRun) {
    int calls = 0;
    const TTestHttpServer server([&](const QByteArray&) {
        return ++calls == 1 ? QByteArray("no response") : TTestHttpServer::Response("200 OK", "x", "NilvoMD5: 9d\r\n");
    });
    TExecHttpParametrs request;
    request.TransmisionType = ttPostBodyToDownloadFile;
    request.URL = server.Url();
    request.DownloadRetryCount = 1;
    int runs = 0;
    // Retry is true after the first run only. That run takes two requests, the unreadable answer
    // and its one retry, and the second run takes one, which makes the three below.
    request.OnEnd = [&](TExecHttpParametrs& ended) { ended.Retry = ++runs == 1; };
    TExecHttp(request).Execute();
    EXPECT_EQ(server.Requests().size(), 3);
    EXPECT_EQ(request.ResponseMD5, u"9d"_s);
    request.ExtrageMesaj();
    EXPECT_EQ(request.MsgID, 0);
}

// The window that stands alone gives its own position, 1; the panel's last member gives three
// numbers.
TEST(ElementsOfAWindow, AMemberNamesItsWholePanel) {
    const auto order = NewOrder(SharedEngine());
    EXPECT_EQ(TExport::PozitieFerUsaCaElement(AddFixedWindow(*order)), u"1"_s);
    EXPECT_EQ(TExport::PozitieFerUsaCaElement(*AddPanelOfTwo(*order).ListaFerUsi().back()), u"2000,2001,2002"_s);
}

} // namespace
