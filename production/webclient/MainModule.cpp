// The life of a browser's session, and its cookies.
#include "production/webclient/MainModule.h"

#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/IDUnic.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/service/Service.h"
#include "platform/web/WebGrid.h"
#include "production/clientcore/ModulSesiune.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/webclient/LoginForm.h"
#include "production/webclient/ServerModule.h"

#include <QDir>

namespace ClientSrv {
namespace {

constexpr int ZileCookie = 1000;

QString NumeCookie(const QString& nume) { return u"NVTalvik_ClientSrv_"_s + nume; }

// The names stand in the order of TCookie, whose value is the index: PrinterSrv is 6 and gives
// NVTalvik_ClientSrv_PrinterSrv. A new cookie needs its place in both lists, or the ones behind it
// would read each other's values.
QString NumeCookie(TCookie cookie) {
    static const QString nume[] = {u"Theme"_s,  u"Lang"_s,    u"CodConfig"_s,  u"FullScr"_s,
                                   u"Statie"_s, u"Locatie"_s, u"PrinterSrv"_s, u"PrintDocXAuto"_s};
    return NumeCookie(nume[int(cookie)]);
}

// Document 2 gives NVTalvik_ClientSrv_Doc2PrnName.
QString CookieImprimanta(int nrDoc) { return NumeCookie(u"Doc%1PrnName"_s.arg(nrDoc)); }

} // namespace

// The unique name keeps the sessions' folders apart. mkpath also makes the common temporary folder
// when it does not exist yet.
TUniMainModule::TUniMainModule()
    : TWebSession(u"crisp"_s), FdmTalvikC(CreeazaModulDate()),
      FSessionFolder(FolderTemporar() + GenereazaIDUnic() + u'/') {
    QDir().mkpath(FSessionFolder);
}

TUniMainModule::~TUniMainModule() {
    // The pages refer to this session and its data module, and the main page still uses the data
    // module in its destructor. Left to the base class they would go too late, after FdmTalvikC.
    DropPages();
    // An exception must not leave a destructor, as that would end the whole service and with it
    // the other sessions. A folder that cannot be removed is only reported.
    try {
        StergeFolder(FSessionFolder, true);
    } catch (const Exception& e) {
        ReportCrash(e);
    }
}

void TUniMainModule::AfterWork() { ElibereazaConexiunea(*FdmTalvikC); }
void TUniMainModule::Rest() { InchideConexiunea(*FdmTalvikC); }
void TUniMainModule::Wake() { RedeschideConexiunea(*FdmTalvikC); }

void TUniMainModule::OpenFirstPage() { Open(std::make_unique<TLoginForm>(*this)); }

const TNVTrsStringsV2& TUniMainModule::TS() const { return FdmTalvikC->TS(); }

QString TUniMainModule::Valoare(TCookie cookie) const { return Cookie(NumeCookie(cookie)); }
void TUniMainModule::Scrie(TCookie cookie, const QString& valoare) {
    SetCookie(NumeCookie(cookie), valoare, ZileCookie);
}
QString TUniMainModule::Imprimanta(int nrDoc) const { return Cookie(CookieImprimanta(nrDoc)); }
void TUniMainModule::ScrieImprimanta(int nrDoc, const QString& nume) {
    SetCookie(CookieImprimanta(nrDoc), nume, ZileCookie);
}

QString TUniMainModule::GazdaAgent() const {
    const QString gazda = Valoare(TCookie::PrinterSrv);
    // Without a choice the agent is looked for on the browser's own machine, since it is the page
    // that gets this name.
    return gazda.isEmpty() ? u"localhost"_s : gazda;
}

void TUniMainModule::SetLimba(const QString& langASCII) {
    // The language changes first, because Translate asks the data module: announced earlier, the
    // captions would come out in the old one.
    FdmTalvikC->SetLimbaCunoscuta(langASCII);
    LanguageChanged();
}

void TUniMainModule::TraduceColoana(TWebColumn& coloana) const {
    // The title comes from the field's name, so columns of the same field read alike in all grids
    // that use this.
    coloana.Title = TitluColoana(coloana.Field, FdmTalvikC->TrsEngV2());
}

QString TUniMainModule::Translate(const QString& caption) { return FdmTalvikC->TrsEngV2().TranslateText(caption); }

} // namespace ClientSrv
