// Reads the exporter's INI file, and keeps the endpoint's key protected in it.
#include "production/exporter/service/SetariExport.h"

#include "KSComponents/files/DPAPI.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/service/Service.h"
#include "platform/settings/MemIniFile.h"
#include "platform/settings/ProtectieDate.h"

#include <QFile>

namespace {

// Finds the settings file, reads the general and the server settings from it, and keeps the
// endpoint's key protected there. Both readers call VerificaModelIni first and open the file anew,
// so a later call sees an edited file. The key goes through CitesteCheia, which may write the file
// through ScrieCheia.
const QString Server = u"Server"_s, CheieInClar = u"Header_Field_X_Vexa_APIKey"_s,
              CheieProtejata = u"Header_Field_X_Vexa_APIKey_ENCODED"_s;

// Returns the path of the INI file.
QString VerificaModelIni() {
    const QString baza = ServiceFolder() + u"NVTalvik_ExportWndDB"_s;
    const QString ini = baza + u".ini"_s, model = baza + u".model.ini"_s;
    // An existing file is left as it is. The model is renamed, and copied only when the renaming
    // fails.
    if (!QFile::exists(ini) && QFile::exists(model) && !QFile::rename(model, ini)) CopiazaFisier(model, ini);
    return ini;
}

void ScrieCheia(TMemIniFile& ini, const QString& cheie) {
    ini.WriteString(Server, CheieProtejata, BytesInHex(TDPAPI::EncryptString(cheie)));
    // CitesteCheia prefers the entry in the clear, so it must be emptied; otherwise each read
    // would take it again and rewrite the file.
    ini.WriteString(Server, CheieInClar, {});
    ini.UpdateFile();
}

// Returns an empty text for what cannot be a header's value, as under a wrong phrase.
QString CheieDinFormaVeche(const QString& hex) {
    // Four hex digits make one UTF-16 unit, so "0041" can pass and "004" cannot. The round trip
    // through bytes refuses characters that are not hex digits.
    if (hex.size() % 4 != 0 || BytesInHex(HexInBytes(hex)) != hex.toUpper()) return {};
    const QString cheie = TextUTF16DinHexXOR(hex, FrazaInstalare(u"ParolaCheieExport"_s));
    return std::ranges::all_of(cheie, [](QChar c) { return c.isPrint() && c.unicode() < 0x100; }) ? cheie : QString();
}

QString CitesteCheia(TMemIniFile& ini) {
    QString cheie = ini.ReadString(Server, CheieInClar, {});
    if (const QString hex = ini.ReadString(Server, CheieProtejata, {}); cheie.isEmpty() && !hex.isEmpty()) {
        try {
            // Bytes with the protection mark need no rewriting, so this path returns at once. If
            // decrypting throws, the key stays empty and the stored entry is left untouched.
            if (const QByteArray bytes = HexInBytes(hex); AreMarcajProtectie(bytes))
                return TDPAPI::DecryptString(bytes);
            cheie = CheieDinFormaVeche(hex);
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(CheieProtejata + u": "_s + e.Message());
        }
    }
    if (!cheie.isEmpty()) ScrieCheia(ini, cheie);
    return cheie;
}

} // namespace

TSetariGeneraleExport CitesteSetariGeneraleExport() {
    const TMemIniFile ini(VerificaModelIni());
    const auto citeste = [&](const QString& cheie) { return ini.ReadString(u"General"_s, cheie, {}); };
    TSetariGeneraleExport setari{citeste(u"RootPath"_s), {}};
    // The numbering must have no gaps: with Container1 and Container3 set, Container2 reads as
    // empty and the list ends after one name.
    for (QString nume; !(nume = citeste(u"Container%1"_s.arg(setari.Containere.size() + 1))).isEmpty();)
        setari.Containere << nume;
    return setari;
}

TSetariServerExport CitesteSetariServerExport() {
    TMemIniFile ini(VerificaModelIni());
    return {ini.ReadString(Server, u"URL"_s, {}), CitesteCheia(ini)};
}
