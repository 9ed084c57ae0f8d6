// Reads the server's three settings itself: the connection's password is none of its business.
#include "production/webclient/ServerModule.h"

#include "KSComponents/files/Fisiere.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/service/Service.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/SetariConexiune.h"
#include "production/webclient/MainModule.h"

#include <QDir>

namespace ClientSrv {

// Callers append a file or folder name directly, so the closing slash is part of the result here
// and below.
QString FolderPublic() { return ServiceFolder() + u"files/"_s; }
QString FolderTemporar() { return ServiceFolder() + u"temp/"_s; }

TWebServerSettings SetariServer() {
    const TRegistru registru(rdMasina, CheieSetariNVTalvik);
    TWebServerSettings setari{
        .Title = u"NVTalvik ClientSrv"_s, .Pages = u"webclient"_s, .PublicFolder = FolderPublic()};
    setari.SessionTimeout =
        std::chrono::minutes(std::clamp(registru.ReadInteger(u"ClientSrv_SessionTimeout"_s, 60), 1, 1380));
    setari.Http.Port = registru.ReadInteger(u"ClientSrv_Port"_s, 56000);
    // Base64 makes 4 bytes of 3, so 4 MB become about 5.3 MB; the rest of the 6 MB is left for
    // what surrounds the content.
    setari.Http.LargestBody = 6 << 20; // an uploaded sound of 4 MB, as text
    // One address on each line. Trimming also removes a carriage return, and an absent setting
    // gives a single empty line, which is skipped.
    for (const QString& linie : registru.ReadString(u"ClientSrv_WhiteIPList"_s, {}).split(u'\n'))
        if (!linie.trimmed().isEmpty()) setari.Http.AllowedAddresses << linie.trimmed();
    return setari;
}

// The folders are listed as an argument, before the base class starts to listen. A session that
// begins afterwards cannot have its folder in the list.
TUniServerModule::TUniServerModule(TWebServerSettings setari)
    : TUniServerModule(std::move(setari),
                       QDir(FolderTemporar()).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {}

TUniServerModule::TUniServerModule(TWebServerSettings setari, const QStringList& foldereRamase)
    : TWebServer(std::move(setari), [] { return std::make_unique<TUniMainModule>(); }) {
    // Only now, when no other process has the port, are they nobody's.
    for (const QString& folder : foldereRamase) {
        // Caught for each folder, so one that is still locked neither keeps the others nor stops
        // the server from starting.
        try {
            StergeFolder(FolderTemporar() + folder + u'/', true);
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(e.Message());
        }
    }
}

} // namespace ClientSrv
