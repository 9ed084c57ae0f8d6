// The registry values behind the local settings. Their names are those of the controls that once showed them.
#include "production/client/settings/SetariLocale.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/text/Conversii.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/settings/Registru.h"
#include "production/client/satellites/Sateliti.h"
#include "production/clientcore/Post.h"

#include <variant>

namespace {

using S = TSetariLocale;

// Pairs a registry value name with the member it fills. The kind of member pointer held in Camp
// decides which overload of CitesteValoare or ScrieValoare runs, so a member of a fourth type
// needs a new alternative here and one more overload of both.
struct TValoare {
    const char* Nume;
    std::variant<int S::*, bool S::*, QString S::*> Camp;
};

// Citeste and Scrie both walk this table, so a row added here is loaded and saved without further
// code. The names are the stored keys: after renaming one, the value kept under the old name is no
// longer read.
const TValoare Valori[] = {
    {"rgrpEtichetaTextAuto", &S::EtichetaText},
    {"dscboxPrinterPort", &S::PortEticheta},
    {"cbxEticImprImplicita", &S::EticImprImplicita},
    {"dscboxInputPort", &S::PortCititor},
    {"cdsTexteSup", &S::TexteSup},
    {"edtFisierSunetOK", &S::FisierSunetOK},
    {"edtCaleFisierBarcodeTXT", &S::CaleFisierBarcodeTXT},
    {"cbxPrintDocXAuto", &S::PrintDocXAuto},
    {"rbtnTabel_Camp", &S::TabelDinCampuri},
    {"cbxTabel_TermFer", &S::TabelCuTermopane},
    {"edtBufferFerIntrePosturi_NrPost", &S::BufferNrPost},
    {"edtBufferFerIntrePosturi_Statie", &S::BufferStatie},
    {"edtPrefixSetareText", &S::PrefixModifText20},
    {"rbtnCentrComenzi", &S::CentrComenzi},
    {"cbxVerifSiPostSecLaContorCitiri", &S::VerificaSiPostSecundar},
    {"cbxVerifPerStatieLaContorCitiri", &S::VerificaPerStatie},
    {"TTipTotalCitiri", &S::TipTotalCitiri},
    {"cbxDoiUtilizatoriSimultan", &S::DoiUtilizatoriSimultan},
    {"Lang", &S::Limba},
};

// The index counts from 0 and the names from 1: PrinterDoc[0] is kept under cbxPrinterDoc1,
// PrinterDoc[2] under cbxPrinterDoc3.
QString NumePrinterDoc(std::size_t i) { return u"cbxPrinterDoc%1"_s.arg(i + 1); }
const QString Coeficient = u"edtCoefMulAfisCitiri"_s;

// v is both the fallback and the target, so its value on entry stands when the registry has none.
void CitesteValoare(const TRegistru& r, const QString& nume, int& v) { v = r.ReadInteger(nume, v); }
void CitesteValoare(const TRegistru& r, const QString& nume, bool& v) { v = r.ReadBool(nume, v); }
void CitesteValoare(const TRegistru& r, const QString& nume, QString& v) { v = r.ReadString(nume, v); }
void ScrieValoare(TRegistru& r, const QString& nume, int v) { r.WriteInteger(nume, v); }
void ScrieValoare(TRegistru& r, const QString& nume, bool v) { r.WriteBool(nume, v); }
void ScrieValoare(TRegistru& r, const QString& nume, const QString& v) { r.WriteString(nume, v); }

} // namespace

// Starts from a fresh object, so that the fallbacks are the initializers in the struct and not
// what an earlier read left. The corrections come after the loop because they test loaded values.
void TSetariLocale::Citeste(const TRegistru& registru) {
    *this = {};
    for (const TValoare& v : Valori)
        std::visit([&](auto camp) { CitesteValoare(registru, QLatin1String(v.Nume), this->*camp); }, v.Camp);
    if (PortCititor.isEmpty()) PortCititor = TipTastatura;
    // A stored 4 or -1 becomes 0, no label.
    if (EtichetaText < 0 || EtichetaText > 3) EtichetaText = 0;
    for (std::size_t i = 0; i < PrinterDoc.size(); ++i) PrinterDoc[i] = registru.ReadString(NumePrinterDoc(i), {});
    CoefMulAfisCitiri = TextPunctInFloat(registru.ReadString(Coeficient, u"1"_s));
    for (const TTipSatelit& tip : Sateliti())
        if (tip.Comutator && registru.ReadBool(QLatin1String(tip.Comutator), tip.Implicit))
            Ferestre.insert(QLatin1String(tip.Comutator));
    // The check per station and this window exclude each other. With both stored as on, the check
    // wins and the window stays closed.
    if (VerificaPerStatie) Ferestre.remove(u"cbxTabelTipContorCitiri"_s);
    // The struct's default is 0, so with nothing stored the post before this one is post 1.
    BufferNrPost = std::max(BufferNrPost, 1);
}

void TSetariLocale::Scrie(TRegistru& registru) const {
    for (const TValoare& v : Valori)
        std::visit([&](auto camp) { ScrieValoare(registru, QLatin1String(v.Nume), this->*camp); }, v.Camp);
    for (std::size_t i = 0; i < PrinterDoc.size(); ++i) registru.WriteString(NumePrinterDoc(i), PrinterDoc[i]);
    // Written with a point whatever the regional settings are, as Citeste parses it with a point.
    registru.WriteString(Coeficient, FloatInText(CoefMulAfisCitiri, QChar(u'.')));
    // Toggles that are off are written too. Were they left out, the next read would fall back to
    // Implicit and could open a window that the user had closed.
    for (const TTipSatelit& tip : Sateliti())
        if (tip.Comutator)
            registru.WriteBool(QLatin1String(tip.Comutator), Ferestre.contains(QLatin1String(tip.Comutator)));
}

// The columns are created before the text is loaded, so the caller gets a usable table even when
// loading raises; that error ends in the log.
void CreeazaTexteSup(TKSClientDataSet& cds, const QString& hex) {
    CreeazaTabelTexteSup(cds);
    try {
        IncarcaCDSDinHexAdaptat(cds, hex);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(u"cdsTexteSup: "_s + e.Message());
    }
}
