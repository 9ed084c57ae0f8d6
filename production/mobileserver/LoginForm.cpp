// The password comes up with the login event alone, and is kept nowhere.
#include "production/mobileserver/LoginForm.h"

#include "KSComponents/text/Limbi.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "production/mobileserver/DispLivBaza.h"
#include "production/mobileserver/MainForm.h"
#include "production/mobileserver/MainModule.h"

namespace GestMobSrv {
namespace {

// Builds the login page from the browser's cookies and decides who may go on to the list of
// dispositions. Theme and language act on the session at once and are written back to their
// cookies. The OK button hands user and password to the check, which reconnects if needed, logs in
// and then looks at the user's rights. A message from it keeps the page open; without one the page
// closes and the main form follows.
constexpr int ZileCookie = 1000;
constexpr int DreptModificaDispozitii = 26;
const QString CookieTema = u"NVTalvik_GestMobSrv_Theme"_s, CookieLimba = u"NVTalvik_GestMobSrv_Lang"_s;

} // namespace

TUniLoginForm1::TUniLoginForm1(TUniMainModule& sesiune) : TWebPage(sesiune, u"login"_s), FSesiune(sesiune) {
    // Writing each cookie back with its own value starts its 1000 days anew at every login page.
    for (const QString& cookie : {CookieTema, CookieLimba})
        sesiune.SetCookie(cookie, sesiune.Cookie(cookie), ZileCookie);
    QStringList teme = WebThemes();
    teme.removeAll(u"graphite"_s);
    // The cookie counts only if it names an offered theme; any other name, "graphite" included,
    // becomes an empty string.
    const QString tema = teme.contains(sesiune.Cookie(CookieTema)) ? sesiune.Cookie(CookieTema) : QString();
    sesiune.SetTheme(tema);
    Set(u"teme"_s, QJsonArray::fromStringList(teme));
    Set(u"cbxTheme"_s, tema);
    Set(u"limbi"_s, QJsonArray::fromStringList(sesiune.dmTalvikC().LimbiUnicodeV2()));
    AlegeLimba(sesiune.Cookie(CookieLimba));

    On(u"cbxTheme"_s, [this] {
        FSesiune.SetTheme(Text(u"cbxTheme"_s));
        FSesiune.SetCookie(CookieTema, FSesiune.Theme(), ZileCookie);
    });
    On(u"cbxLimba"_s, [this] {
        AlegeLimba(NumeLimbaASCII(Text(u"cbxLimba"_s)));
        FSesiune.SetCookie(CookieLimba, FSesiune.dmTalvikC().TrsEngV2().LangASCIIName(), ZileCookie);
    });
    On(u"btnOK"_s, [this](const QJsonObject& args) {
        if (const auto refuz = Refuz(args[u"user"_s].toString(), args[u"password"_s].toString()))
            return Set(u"lblMesaj"_s, *refuz);
        Close();
        // Assigned after Close(), so it relies on Close() not running it on the spot. It captures
        // the session rather than the page, which is closed by then.
        AfterClose = [&sesiune = FSesiune] { sesiune.Open(std::make_unique<TfrmMainForm>(sesiune)); };
    });
}

void TUniLoginForm1::AlegeLimba(const QString& langASCII) {
    FSesiune.dmTalvikC().SetLimbaCunoscuta(langASCII);
    FSesiune.LanguageChanged();
    // Shows the language the engine now has, which need not be the one asked for.
    Set(u"cbxLimba"_s, NumeLimbaNativ(FSesiune.dmTalvikC().TrsEngV2().LangASCIIName()));
}

std::optional<QString> TUniLoginForm1::Refuz(const QString& user, const QString& parola) {
    TDataModuleTalvikClient& dm = FSesiune.dmTalvikC();
    IncearcaReconectarea(dm);
    // A failed reconnection was only logged, so the state of the connection has to be checked
    // here.
    if (!dm.NVConn().Connected())
        throw EDoNotSendException(dm.TS().rsConexiuneaLaServerulSQLNuPoateFiFacuta + RandNou +
                                  dm.MesajeCreare().Text());
    switch (dm.LoginNV(user, parola)) {
    case mlOK:
        // The delivery user gets in without the right; everybody else needs it besides a correct
        // password.
        if (user == UtilizatorLivrare || AreDreptul(user, DreptModificaDispozitii, dm.NVConn().RightsNV)) return {};
        dm.NVConn().UserNameNV.clear(); // nobody has come in
        return dm.TS().rsNuAvetiDreptulDeAModificaDispozitiileDeLivrare;
    case mlUserParolaGresita: return dm.TS().rsUtilizatorSauParolaGresita;
    case mlUserDezactivat: return dm.TS().rsContDezactivatTemporar;
    }
    return u"Eroare interna"_s;
}

} // namespace GestMobSrv
