// A session that connects without an operator first waits for a place. The place belongs to its thread, which no other session
// uses, so that it is free again when the thread ends.
#include "production/clientcore/ModulSesiune.h"

#include "platform/base/NVLog.h"
#include "platform/service/Service.h"
#include "platform/sql/SqlConnection.h"

#include <QSemaphore>

namespace {

QSemaphore Locuri(10);
constexpr int CelMult = 5000; // ms; who gets no place in this time connects without one
thread_local std::unique_ptr<QSemaphoreReleaser> LoculSesiunii;

void AsteaptaLoc() {
    if (!LoculSesiunii && Locuri.tryAcquire(1, CelMult)) LoculSesiunii = std::make_unique<QSemaphoreReleaser>(Locuri);
}

bool FaraOperator(const TNVConnection& con) { return con.UserNameTalvik.isEmpty() && con.UserNameNV.isEmpty(); }

} // namespace

std::unique_ptr<TDataModuleTalvikClient> CreeazaModulDate() {
    AsteaptaLoc();
    // Nobody is asked after a lost connection: the call fails, and the next one connects anew.
    auto dm = std::make_unique<TDataModuleTalvikClient>(
        TSetariCreareModul{.MessageDlg = [](const QString&, TTipDialog) { return false; },
                           .LangASCII = {},
                           .swWebServer = true,
                           .SetariStatie = SetariStatieDeServer()});
    TNVConnection& con = dm->NVConn();
    con.ServiceTerminated = ServiceTerminated;
    con.ucDL().BeforeConnect = [&con, bate = con.ucDL().BeforeConnect] {
        if (FaraOperator(con)) AsteaptaLoc();
        bate();
    };
    // Until a configuration is chosen. The rules read so far are those of a workstation with its settings in this account.
    dm->SetNrPost(1);
    dm->Post.Initializare();
    return dm;
}

void ElibereazaConexiunea(TDataModuleTalvikClient& dm) {
    if (FaraOperator(dm.NVConn())) dm.NVConn().SetConnected(false);
    LoculSesiunii.reset();
}

void InchideConexiunea(TDataModuleTalvikClient& dm) { dm.NVConn().SetConnected(false); }

void RedeschideConexiunea(TDataModuleTalvikClient& dm) {
    if (FaraOperator(dm.NVConn())) return;
    try {
        dm.NVConn().SetConnected(true);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}
