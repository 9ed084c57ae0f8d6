// ./run as somebody uses it who has no display: a new plant in a folder of its own, a scan in a browser, and Ctrl+C.
#include "platform/base/Literals.h"
#include "tests/support/browser/TestTab.h"

#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <unistd.h>

namespace {

// The script and all that it starts, in a process group of their own as in a terminal.
class TRun {
public:
    explicit TRun(const QString& folder) {
        QProcessEnvironment variables = QProcessEnvironment::systemEnvironment();
        for (const QString& display : {u"DISPLAY"_s, u"WAYLAND_DISPLAY"_s}) variables.remove(display);
        variables.insert(u"NVTALVIK_DATA"_s, folder);
        variables.insert(u"NVTALVIK_PROGRAMS"_s, QString::fromUtf8(NV_PROGRAMS));
        FProcess.setProcessEnvironment(variables);
        FProcess.setProcessChannelMode(QProcess::MergedChannels);
        FProcess.setChildProcessModifier([] {
            setpgid(0, 0);
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            signal(SIGINT, SIG_DFL); // a test that runs in the background ignores it
        });
        FProcess.start(QString::fromUtf8(NV_RUN), {});
        FProcess.waitForStarted();
        FGroup = pid_t(FProcess.processId());
    }
    ~TRun() {
        if (FProcess.state() != QProcess::NotRunning) PressCtrlC();
    }

    // Returns what it has written until then; all of it when it ends before.
    QString ReadUntil(const QString& text) {
        while (!FWritten.contains(text) && FProcess.waitForReadyRead(120'000))
            FWritten += QString::fromUtf8(FProcess.readAll());
        return FWritten;
    }
    int PressCtrlC() { // returns the exit code
        kill(-FGroup, SIGINT);
        return FProcess.waitForFinished(60'000) ? FProcess.exitCode() : -1;
    }
    bool LeavesNothingBehind() const { return kill(-FGroup, 0) != 0; }

private:
    QProcess FProcess;
    pid_t FGroup = 0;
    QString FWritten;
};

TEST(Run, StartsAPlantThatTakesScansAndEndsCleanly) {
    QTemporaryDir folder;
    QFile::setPermissions(folder.path(),
                          QFile::permissions(folder.path()) | QFile::ExeOther); // for the database's user
    TRun run(folder.path());
    const QString written = run.ReadUntil(u"Ctrl+C ends everything"_s);
    const QString port = QRegularExpression(u"in a browser: +http://localhost:(\\d+)/"_s).match(written).captured(1);
    ASSERT_FALSE(port.isEmpty()) << written.toStdString();

    TTestTab tab(port.toInt(), "NVTalvik_ClientSrv_CodConfig=WEB");
    const auto scan = [&](const QString& code) { tab.Send({}, u"newbarcode"_s, {{u"barcode"_s, code}}); };
    scan(u"ANAparola1"_s);
    ASSERT_EQ(tab.PageName(), u"main"_s);
    scan(u"010100010001"_s);
    EXPECT_EQ(tab.Told({}, u"cod"_s).toString(), u"acceptat"_s);
    EXPECT_EQ(run.PressCtrlC(), 130);
    EXPECT_TRUE(run.LeavesNothingBehind());
    QFile log(folder.filePath(u"server.log"_s));
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    EXPECT_TRUE(log.readAll().trimmed().endsWith("database system is shut down"));
}

} // namespace
