// Reads and writes the shared settings. Every value is a text in the settings store.
#include "production/clientcore/SetariConexiune.h"

#include "KSComponents/files/DPAPI.h"
#include "KSComponents/system/Porturi.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/settings/ProtectieDate.h"
#include "platform/settings/Registru.h"

#include <variant>

namespace {

const QString CheieVecheClient = u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s;

using S = TSetariConexiune;
using TCamp =
    std::variant<int S::*, bool S::*, QString S::*, TStringList S::*, TAfisProdLivrare S::*, TCodUnicitateGestMob S::*>;

struct TValoare {
    const char* Nume;
    TCamp Camp;
    bool FaraMargini = false; // blanks around the text don't count
};

const TValoare ValoriConexiune[] = {
    {"ServerType", &S::ServerType},
    {"Database", &S::Database},
    {"HostName", &S::HostN},
    {"User", &S::UserN},
};
const TValoare ValoriServere[] = {
    {"PortWebServer", &S::PortWebServer},
    {"PosturiFinal", &S::PosturiFinalWebServer},
    {"PosturiFinalAcc", &S::PosturiFinalAccWebServer},
    {"PortGestMobSrv", &S::PortGestMobSrv},
    {"GestMobSrv_SessionTimeout", &S::GestMobSrv_SessionTimeout},
    {"AfisProdLiv", &S::AfisProdLiv},
    {"CodUnicitateGestMob", &S::CodUnicitateGestMob},
    {"NumarPostGestMobSrv", &S::NumarPostGestMobSrv},
    {"NumarPostRefuzLivrareGestMobSrv", &S::NumarPostRefuzLivrareGestMobSrv},
    {"LaFerUsaDoarCodBareTocGestMobSrv", &S::LaFerUsaDoarCodBareTocGestMobSrv},
    {"SeriiExceptateCodbareTocGestMob", &S::SeriiExceptateCodbareTocGestMob},
    {"PrefixeLocatii", &S::PrefixeLocatii, true},
    {"SufixeLocatii", &S::SufixeLocatii, true},
    {"ClientSrv_Port", &S::ClientSrv_Port},
    {"ClientSrv_SessionTimeout", &S::ClientSrv_SessionTimeout},
    {"ClientSrv_WhiteIPList", &S::ClientSrv_WhiteIPList, true},
};

template <class T>
void CitesteValoare(const TRegistru& registru, const QString& nume, bool faraMargini, T& v) {
    if constexpr (std::is_same_v<T, QString> || std::is_same_v<T, TStringList>) {
        QString text = registru.ReadString(nume, {});
        if (faraMargini) text = TrimText(text).toString();
        if constexpr (std::is_same_v<T, QString>)
            v = text;
        else
            v = ListaDinText(text);
    } else if constexpr (std::is_same_v<T, bool>) {
        v = registru.ReadBool(nume, v);
    } else {
        v = T(registru.ReadInteger(nume, int(v)));
    }
}

template <class T>
void ScrieValoare(TRegistru& registru, const QString& nume, bool faraMargini, const T& v) {
    if constexpr (std::is_same_v<T, QString>)
        registru.WriteString(nume, faraMargini ? TrimText(v).toString() : v);
    else if constexpr (std::is_same_v<T, TStringList>)
        registru.WriteString(nume, TextListaFaraRandNou(v));
    else if constexpr (std::is_same_v<T, bool>)
        registru.WriteBool(nume, v);
    else
        registru.WriteInteger(nume, int(v));
}

// The shop-floor client once had a key of its own.
void PreiaCheiaVeche(TRegistru& registru) {
    const QString nume = u"DataBase"_s;
    const TRegistru veche(rdUtilizator, CheieVecheClient);
    if (veche.ReadString(nume, {}).isEmpty() || !registru.ReadString(nume, {}).isEmpty()) return;
    for (const QString& v : veche.ReadSection()) registru.WriteString(v, veche.ReadString(v, {}));
}

// Earlier releases stored each character combined by exclusive-or with one byte, which the installation's phrases give as a
// decimal number.
QString ParolaDinFormaVeche(QString text) {
    const std::optional<int> octet = TextInIntreg(FrazaInstalare(u"ParolaConexiune"_s));
    if (!octet || *octet < 1 || *octet > 255) throw Exception(u"ParolaConexiune?"_s);
    for (QChar& c : text) c = QChar(char16_t((c.unicode() > 255 ? u'?' : c.unicode()) ^ *octet));
    return text;
}

QString CitesteParola(const QString& stocata) {
    const auto bytes = QByteArray::fromBase64Encoding(stocata.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (bytes) {
        try {
            return TDPAPI::DecryptString(*bytes);
        } catch (const Exception&) {
            if (AreMarcajProtectie(*bytes)) throw; // of another machine
        }
    }
    return ParolaDinFormaVeche(stocata);
}

} // namespace

void TSetariConexiune::Citeste(bool swWebServer) {
    TRegistru registru(swWebServer ? rdMasina : rdUtilizator, CheieSetariNVTalvik);
    if (!swWebServer) PreiaCheiaVeche(registru);
    const auto citeste = [this](const TRegistru& r, const TValoare& v) {
        std::visit([&](auto camp) { CitesteValoare(r, QLatin1String(v.Nume), v.FaraMargini, this->*camp); }, v.Camp);
    };
    for (const TValoare& v : ValoriConexiune) citeste(registru, v);
    const QString parola = registru.ReadString(u"Parola"_s, {});
    Password = parola.isEmpty() ? QString() : CitesteParola(parola);
    PortList = registru.ReadString(u"PortNumStr"_s, QString::number(registru.ReadInteger(u"PortNum"_s, 0)));
    IntarzierePornire = registru.ReadInteger(u"IntarzierePornire"_s, 0);

    const TRegistru masina(rdMasina, CheieSetariNVTalvik);
    for (const TValoare& v : ValoriServere) citeste(masina, v);
    ClientSrv_SessionTimeout = std::clamp(ClientSrv_SessionTimeout, 1, 1380);
}

void TSetariConexiune::Scrie(bool swWebServer) const {
    // Sealed before anything is written: without the machine's key the connection would be stored, its password not.
    const QString parola = QString::fromLatin1(TDPAPI::EncryptString(Password).toBase64());
    TRegistru registru(swWebServer ? rdMasina : rdUtilizator, CheieSetariNVTalvik);
    const auto scrie = [&](const TValoare& v) {
        std::visit([&](auto camp) { ScrieValoare(registru, QLatin1String(v.Nume), v.FaraMargini, this->*camp); },
                   v.Camp);
    };
    for (const TValoare& v : ValoriConexiune) scrie(v);
    registru.WriteString(u"Parola"_s, parola);
    registru.WriteString(u"PortNumStr"_s, PortList);
    registru.WriteInteger(u"PortNum"_s, ParseazaPorturi(PortList).Port);
    registru.WriteInteger(u"IntarzierePornire"_s, IntarzierePornire);
    if (swWebServer)
        for (const TValoare& v : ValoriServere) scrie(v);
}
