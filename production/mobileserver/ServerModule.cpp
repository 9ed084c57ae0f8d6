// Reads the servers' settings itself, at every start.
#include "production/mobileserver/ServerModule.h"

#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/SetariConexiune.h"
#include "production/mobileserver/MainModule.h"

namespace GestMobSrv {

// Turns the machine's registry values into the settings of both servers and starts them from
// these. Each settings function opens the key anew and names a fallback for every value it reads.
// As both are default arguments of the module's constructor, a rejected port or time-out throws
// before a server exists.
TWebServerSettings SetariServerWeb() {
    const TRegistru registru(rdMasina, CheieSetariNVTalvik);
    TWebServerSettings setari{.Title = u"NVTalvik GestMobSrv "_s + VersiuneProgramText(), .Pages = u"mobileserver"_s};
    setari.Http.Port = registru.ReadInteger(u"PortGestMobSrv"_s, 57000);
    if (setari.Http.Port > 65535) throw EDoNotSendException(u"PortGestMobSrv is above 65535."_s);
    setari.Http.AllowedAddresses = RanduriInListaStringuri(registru.ReadString(u"GestMobSrv_WhiteIPList"_s, {}));
    setari.SessionTimeout = std::chrono::minutes(registru.ReadInteger(u"GestMobSrv_SessionTimeout"_s, 10));
    // The limit counts milliseconds: 35791 minutes are 2,147,460,000 and still fit 32 signed bits,
    // 35792 are 2,147,520,000 and do not.
    if (!std::in_range<qint32>(setari.SessionTimeout.count()))
        throw EDoNotSendException(u"GestMobSrv_SessionTimeout is above 35791 minutes."_s);
    return setari;
}

TSetariDSServer SetariDSServer() {
    const TRegistru registru(rdMasina, CheieSetariNVTalvik);
    TSetariDSServer setari;
    // The structure's own initial value is the fallback.
    setari.Port = registru.ReadInteger(u"GestMobSrv_TransportPort"_s, setari.Port);
    setari.PrefixUtilizator = registru.ReadString(u"GestMobSrv_TransportUser"_s, setari.PrefixUtilizator);
    setari.Parola = registru.ReadString(u"GestMobSrv_TransportPassword"_s, setari.Parola);
    return setari;
}

// The base is built before the member and destroyed after it.
TUniServerModule::TUniServerModule(TWebServerSettings web, TSetariDSServer terminale)
    : TWebServer(std::move(web), [] { return std::make_unique<TUniMainModule>(); }), FDSServer(std::move(terminale)) {}

} // namespace GestMobSrv
