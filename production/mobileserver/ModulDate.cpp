// Makes a session's data module and keeps it connected.
#include "production/mobileserver/ModulDate.h"

#include "platform/base/NVLog.h"
#include "platform/service/Service.h"
#include "platform/sql/SqlConnection.h"

#include <QScopeGuard>
#include <mutex>

namespace GestMobSrv {

std::unique_ptr<TDataModuleTalvikClient> CreeazaModulDate() {
    // Nobody is asked after a lost connection: the call fails, and the next one connects anew.
    const auto RaspundeMesaj = [](const QString&, TTipDialog) { return false; };
    auto dm = std::make_unique<TDataModuleTalvikClient>(TSetariCreareModul{
        .MessageDlg = RaspundeMesaj, .LangASCII = {}, .swWebServer = true, .SetariStatie = SetariStatieDeServer()});
    dm->NVConn().ServiceTerminated = ServiceTerminated;
    dm->SetNrPost(1);
    return dm;
}

void Reconecteaza(TDataModuleTalvikClient& dm) {
    if (dm.NVConn().Connected()) return;
    // Connecting reads the rules of the current post. A session works without them, and must do so after an outage too.
    const auto pastreazaPostul = qScopeGuard([&dm, post = dm.Post] { dm.Post = post; });
    dm.VerificaConectareaLaServer();
}

void IncearcaReconectarea(TDataModuleTalvikClient& dm) {
    try {
        Reconecteaza(dm);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

void Tranzactie(TDataModuleTalvikClient& dm, const std::function<void()>& lucru) {
    constexpr int Incercari = 4;
    for (int incercare = 1;; ++incercare) {
        try {
            return dm.NVConn().ucDL().AllOrNothing(lucru);
        } catch (const ESqlError& e) {
            if (e.Kind() != skLocked || incercare == Incercari) throw;
        }
    }
}

void TranzactieLaRand(TDataModuleTalvikClient& dm, const std::function<void()>& lucru) {
    static std::mutex LacatProduse;
    const std::lock_guard lacat(LacatProduse);
    Tranzactie(dm, lucru);
}

QStringList TabeleProduseAn(const TDataModuleTalvikClient& dm, TDateTime data) {
    return {dm.NumeTabelFerestre(data), dm.NumeTabelAccesorii(data), dm.NumeTabelTermopane(data)};
}

} // namespace GestMobSrv
