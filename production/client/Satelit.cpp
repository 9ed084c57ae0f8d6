// Errors of what a satellite does by itself.
#include "production/client/Satelit.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

// Runs f and turns a caught exception into false: its text goes to the log first, then to
// legaturi.Mesaj if that is set. Nothing is rethrown.
bool TFormSatelit::ExecutaCuMesaj(const TLegaturiSateliti& legaturi, const std::function<void()>& f) {
    QString eroare;
    try {
        f();
        return true;
    } catch (const Exception& e) {
        eroare = e.Message();
    } catch (const std::exception& e) {
        eroare = QString::fromLocal8Bit(e.what());
    }
    TNVLog::ScrieInLog(eroare);
    if (legaturi.Mesaj) legaturi.Mesaj(eroare, TTipDialog::Eroare);
    return false;
}
