// Keeps a session's data module connected, and the sessions out of each other's way.
#include "production/mobileserver/ModulDate.h"

#include "platform/base/NVLog.h"
#include "platform/sql/SqlConnection.h"

#include <QScopeGuard>
#include <chrono>
#include <condition_variable>
#include <mutex>

namespace GestMobSrv {
namespace {

// A lock that is lost after half a second, so that a session which waits for another program stops nobody else.
class TRandulSesiunilor {
public:
    // Returns the turn's number, for its end.
    quint64 Asteapta() {
        std::unique_lock lacat(FLacat);
        while (FOcupat && TCeas::now() < FTermen) FLiber.wait_until(lacat, TCeas::time_point(FTermen));
        FOcupat = true;
        FTermen = TCeas::now() + CelMult;
        return ++FNumar;
    }
    void Termina(quint64 numar) {
        const std::lock_guard lacat(FLacat);
        if (numar != FNumar) return; // others have passed
        FOcupat = false;
        FLiber.notify_one();
    }

private:
    using TCeas = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds CelMult{500};

    std::mutex FLacat;
    std::condition_variable FLiber;
    bool FOcupat = false;
    quint64 FNumar = 0;
    TCeas::time_point FTermen; // of the running turn
};

} // namespace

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
    static TRandulSesiunilor randul;
    const auto termina = qScopeGuard([numar = randul.Asteapta()] { randul.Termina(numar); });
    Tranzactie(dm, lucru);
}

QStringList TabeleProduseAn(const TDataModuleTalvikClient& dm, TDateTime data) {
    return {dm.NumeTabelFerestre(data), dm.NumeTabelAccesorii(data), dm.NumeTabelTermopane(data)};
}

} // namespace GestMobSrv
