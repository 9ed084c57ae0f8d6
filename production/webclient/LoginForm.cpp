// The page is built anew after every logout, so the browser's cookies apply again and never run out.
#include "production/webclient/LoginForm.h"

#include "KSComponents/text/Limbi.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/NVLog.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/MainForm.h"
#include "production/webclient/MainModule.h"

#include <QScopeGuard>

namespace ClientSrv {

// Prepares the login page from the browser's cookies and turns scanned codes into a choice of
// configuration or a login. Problems found while the data module was created, or a missing
// database connection, stop the page from being built. Each choice on the page goes to the session
// or data module first and then into its cookie, so that the next page starts with it. A
// successful login closes this page and opens the main one.
TLoginForm::TLoginForm(TUniMainModule& sesiune)
    : TWebPage(sesiune, u"login"_s), FSesiune(sesiune), FdmTalvikC(sesiune.dmTalvikC()) {
    // The cookies come first because they set the language, in which the connection error below is
    // then given.
    AplicaCookies();
    if (!FdmTalvikC.MesajeCreare().IsEmpty()) throw EDoNotSendException(FdmTalvikC.MesajeCreare().Text());
    try {
        FdmTalvikC.VerificaConectareaLaServer();
    } catch (const Exception& e) {
        // The technical text goes to the log, while the user gets a general, translated message.
        TNVLog::ScrieInLog(e.Message());
        throw EDoNotSendException(sesiune.TS().rsConexiuneaLaServerulSQLNuPoateFiFacuta);
    }

    TConfigClientSrv& config = *FdmTalvikC.ConfigClient();
    // The code has to be set before the name is read for the page, since the name shown is that of
    // the current configuration.
    config.SetCodConfig(sesiune.Valoare(TCookie::CodConfig));
    Set(u"configuratii"_s, QJsonArray::fromStringList(config.ListaDenumiri()));
    Set(u"cbxDenConfig"_s, config.DenConfig());
    // Only a stored "no" switches full screen off; a missing cookie leaves it on.
    Set(u"cbxFullScreen"_s, sesiune.Valoare(TCookie::FullScr) != u"no"_s);
    const QString statie = sesiune.Valoare(TCookie::Statie);
    FdmTalvikC.SetNumeStatie(statie.isEmpty() ? sesiune.RemoteAddress() : statie);
    FdmTalvikC.SetLocatie(sesiune.Valoare(TCookie::Locatie));

    On(u"cbxTheme"_s, [this] {
        FSesiune.SetTheme(Text(u"cbxTheme"_s));
        // The cookie gets the session's theme as it stands after the change, not the text sent by
        // the page.
        FSesiune.Scrie(TCookie::Theme, FSesiune.Theme());
    });
    On(u"cbxLimba"_s, [this] {
        AlegeLimba(NumeLimbaASCII(Text(u"cbxLimba"_s)));
        FSesiune.Scrie(TCookie::Lang, FdmTalvikC.TrsEngV2().LangASCIIName());
    });
    On(u"cbxDenConfig"_s, [this, &config] {
        FdmTalvikC.VerificaConectareaLaServer();
        config.SetDenConfig(Text(u"cbxDenConfig"_s));
        ConfiguratiaAleasa();
    });
    On(u"cbxFullScreen"_s,
       [this] { FSesiune.Scrie(TCookie::FullScr, Value(u"cbxFullScreen"_s).toBool() ? u"yes"_s : u"no"_s); });
    On(u"newbarcode"_s, [this](const QJsonObject& args) { PrimesteCod(args[u"barcode"_s].toString()); });
}

void TLoginForm::AplicaCookies() {
    // The loop needs PrintDocXAuto to be the last cookie and the numbers to have no gaps; one
    // added after it would not be renewed. Only theme and language have defaults for an empty
    // value.
    for (int i = 0; i <= int(TCookie::PrintDocXAuto); ++i) {
        const auto cookie = TCookie(i);
        QString valoare = FSesiune.Valoare(cookie);
        if (valoare.isEmpty() && cookie == TCookie::Theme) valoare = FdmTalvikC.DefaultClientTheme;
        if (valoare.isEmpty() && cookie == TCookie::Lang) valoare = FdmTalvikC.DefaultClientLang;
        FSesiune.Scrie(cookie, valoare);
    }
    FSesiune.SetTheme(FSesiune.Valoare(TCookie::Theme));
    Set(u"teme"_s, QJsonArray::fromStringList(WebThemes()));
    Set(u"cbxTheme"_s, FSesiune.Theme());
    Set(u"limbi"_s, QJsonArray::fromStringList(FdmTalvikC.LimbiUnicodeV2()));
    AlegeLimba(FSesiune.Valoare(TCookie::Lang));
}

void TLoginForm::AlegeLimba(const QString& langASCII) {
    FSesiune.SetLimba(langASCII);
    // Shows the language that the translation engine reports after the change, which need not be
    // the one asked for.
    Set(u"cbxLimba"_s, NumeLimbaNativ(FdmTalvikC.TrsEngV2().LangASCIIName()));
}

void TLoginForm::ConfiguratiaAleasa() {
    const TConfigClientSrv& config = *FdmTalvikC.ConfigClient();
    Set(u"cbxDenConfig"_s, config.DenConfig());
    FSesiune.Scrie(TCookie::CodConfig, config.CodConfig());
}

void TLoginForm::PrimesteCod(const QString& cod) {
    QString stare = u"refuzat"_s; // also when something throws
    // The guard answers on every way out, exceptions included, and holds the state by reference,
    // so it sends the value at the moment of leaving.
    const auto raspunde = qScopeGuard([&] { Tell(u"cod"_s, stare); });
    FdmTalvikC.VerificaConectareaLaServer();
    if (const QString prefix = u"CONF:"_s; cod.startsWith(prefix)) {
        // "CONF:12" selects configuration 12 and ends here with an empty state, without a login
        // attempt.
        FdmTalvikC.ConfigClient()->SetCodConfig(cod.mid(prefix.size()));
        ConfiguratiaAleasa();
        return stare.clear();
    }
    if (!FdmTalvikC.LoginNVTalvik(cod, true)) return;
    Close();
    // The main page opens only once this one has closed. The lambda therefore takes the session
    // and the checkbox's present value, and not the page, which may be gone by then.
    AfterClose = [&sesiune = FSesiune, ecranComplet = Value(u"cbxFullScreen"_s).toBool()] {
        sesiune.Open(std::make_unique<TMainForm>(sesiune, ecranComplet));
    };
}

} // namespace ClientSrv
