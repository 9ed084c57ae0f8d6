// Every login page starts with a new data module: nothing of a user stays behind after the logout.
#include "production/mobileserver/MainModule.h"

#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/web/WebGrid.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/mobileserver/DispLivBaza.h"
#include "production/mobileserver/LoginForm.h"

namespace GestMobSrv {

// Owns what one browser session works with: the data module and, built upon it, the dispositions'
// datasets. Opening the first page replaces both and shows the login. The hooks for the end of
// work, rest and waking pass on to the connection, and do nothing while there is no data module.
TUniMainModule::TUniMainModule() : TWebSession(u"neptune"_s) {}
// The pages refer to the members of this class, which are destroyed before the base class, so they
// must go first.
TUniMainModule::~TUniMainModule() { DropPages(); }

void TUniMainModule::AfterWork() {
    if (FdmTalvikC) ElibereazaConexiunea(*FdmTalvikC);
}

void TUniMainModule::Rest() {
    if (FdmTalvikC) InchideConexiunea(*FdmTalvikC);
}

void TUniMainModule::Wake() {
    if (FdmTalvikC) RedeschideConexiunea(*FdmTalvikC);
}

void TUniMainModule::OpenFirstPage() {
    // The old datasets were built on the old data module, so they go before it is replaced.
    FDispLivBaza.reset();
    FdmTalvikC = CreeazaModulDate();
    FDispLivBaza = std::make_unique<TDispLivBaza>(*FdmTalvikC);
    Open(std::make_unique<TUniLoginForm1>(*this));
}

const TNVTrsStringsV2& TUniMainModule::TS() const { return FdmTalvikC->TS(); }

QString TUniMainModule::Translate(const QString& caption) {
    // Without a data module the caption comes back untranslated.
    return FdmTalvikC ? FdmTalvikC->TrsEngV2().TranslateText(caption) : caption;
}

void TUniMainModule::TraduceColoana(TWebColumn& coloana) const {
    coloana.Title = TitluColoana(coloana.Field, FdmTalvikC->TrsEngV2());
}

void TUniMainModule::Intreaba(TWebDialog::TKind fel, const QString& titlu, const QString& eticheta,
                              std::function<void(const QString&)> laOK) {
    Open(std::make_unique<TWebDialog>(*this, fel, Translate(titlu), eticheta, std::move(laOK)));
}

} // namespace GestMobSrv
