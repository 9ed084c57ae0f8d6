// Walks the tables of CheiSetari.cpp: from a store into the fields, and back.
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/localdb/settings/CheiSetari.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "platform/settings/MemIniFile.h"

namespace {

// Moves setting values between the fields of TValoriSetari and a store: a settings dataset, an INI
// file, or this empty source that yields the defaults. Citeste and Scrie walk the sections and
// keys, and std::visit turns each key's member pointer into its real type. InFormaStocata reduces
// that type to bool, int, double or text, and the overloads of CitesteSetarea and ScrieSetarea
// deal with the particular store. Saving compares against TValoriCitite, so Retine has to record
// the values after a store is read or saved.
struct TFaraSursa {}; // holds no key

template <class T>
T CitesteSetarea(const TFaraSursa&, const QString&, const QString&, const T& implicit) {
    return implicit;
}

template <class T>
T CitesteSetarea(const TMemIniFile& ini, const QString& sectiune, const QString& cheie, const T& implicit) {
    if constexpr (std::is_same_v<T, bool>) return ini.ReadBool(sectiune, cheie, implicit);
    if constexpr (std::is_same_v<T, int>) return ini.ReadInteger(sectiune, cheie, implicit);
    // Read as text, so a missing key and a text that is no number both give the default.
    if constexpr (std::is_same_v<T, double>) return TextInFloat(ini.ReadString(sectiune, cheie, {})).value_or(implicit);
    if constexpr (std::is_same_v<T, QString>) return ini.ReadString(sectiune, cheie, implicit);
}

template <class T>
void ScrieSetarea(TMemIniFile& ini, const QString& sectiune, const QString& cheie, const T& valoare) {
    if constexpr (std::is_same_v<T, bool>) ini.WriteBool(sectiune, cheie, valoare);
    if constexpr (std::is_same_v<T, int>) ini.WriteInteger(sectiune, cheie, valoare);
    // Must stay the counterpart of TextInFloat, which reads this text back.
    if constexpr (std::is_same_v<T, double>) ini.WriteString(sectiune, cheie, FloatInText(valoare));
    if constexpr (std::is_same_v<T, QString>) ini.WriteString(sectiune, cheie, valoare);
}

// The value of a field as the stores hold it.
template <class T>
auto InFormaStocata(const T& camp) {
    // The else branches are needed: the return type is deduced, so only one return may remain for
    // each type.
    if constexpr (std::is_enum_v<T>)
        return int(camp);
    else if constexpr (std::is_same_v<T, TStringList>)
        return camp.Text();
    else
        return camp;
}

void AplicaRegula(QString& text, TCheieSetare::TRegula regula) {
    if (regula == TCheieSetare::FaraSpatii) text = TrimText(text).toString();
    if (regula == TCheieSetare::Folder && !text.isEmpty() && !text.endsWith(u'\\')) text += u'\\';
}

template <class T, class TSursa>
void CitesteCampul(T& camp, const QString& sectiune, const TCheieSetare& cheie, const TSursa& sursa) {
    using TStocat = decltype(InFormaStocata(camp));
    const TStocat implicit = cheie.Implicit.value<TStocat>();
    const TStocat valoare = CitesteSetarea(sursa, sectiune, cheie.Cheie, implicit);
    if constexpr (std::is_same_v<T, TStringList>) {
        camp.SetText(valoare);
    } else if constexpr (std::is_same_v<T, QString>) {
        // For keys without this rule an empty stored text is a value of its own and is kept. The
        // rule is then applied to defaults too.
        camp = valoare.isEmpty() && cheie.Regula == TCheieSetare::GolEsteImplicit ? implicit : valoare;
        AplicaRegula(camp, cheie.Regula);
    } else {
        camp = T(valoare);
    }
}

template <class TSursa>
void Citeste(TValoriSetari& valori, const TSectiuniSetari& sectiuni, const TSursa& sursa) {
    for (const TSectiuneSetari& sectiune : sectiuni)
        for (const TCheieSetare& cheie : sectiune.Chei)
            std::visit([&](auto camp) { CitesteCampul(valori.*camp, sectiune.Nume, cheie, sursa); }, cheie.Camp);
}

template <class TTinta>
void Scrie(TValoriSetari& valori, const TSectiuniSetari& sectiuni, TTinta& tinta, const TValoriCitite& citite,
           const void* depozit) {
    for (const TSectiuneSetari& sectiune : sectiuni) {
        for (const TCheieSetare& cheie : sectiune.Chei) {
            // Skipped before the rule is applied, so saving leaves these fields as they are.
            if (cheie.Regula == TCheieSetare::DoarCitire) continue;
            // Applied before the comparison: a folder that only lacks its final backslash then
            // equals the value read and is not written.
            if (const auto* text = std::get_if<QString TValoriSetari::*>(&cheie.Camp))
                AplicaRegula(valori.**text, cheie.Regula);
            std::visit(
                [&](auto camp) {
                    // The same form in which Retine records values; a different one would make
                    // unchanged keys look changed.
                    const auto valoare = InFormaStocata(valori.*camp);
                    if (citite.Schimbata(depozit, sectiune.Nume, cheie.Cheie, valoare))
                        ScrieSetarea(tinta, sectiune.Nume, cheie.Cheie, valoare);
                },
                cheie.Camp);
        }
    }
}

} // namespace

void PuneValorileImplicite(TValoriSetari& valori, const TSectiuniSetari& sectiuni) {
    // Goes through the ordinary reading, so defaults get the same conversions and rules as stored
    // values.
    Citeste(valori, sectiuni, TFaraSursa{});
}
void CitesteCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, const TSetariDateCDS& sursa) {
    Citeste(valori, sectiuni, sursa);
}
void CitesteCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, const TMemIniFile& sursa) {
    Citeste(valori, sectiuni, sursa);
}
void ScrieCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, TSetariDateCDS& tinta,
                 const TValoriCitite& citite, const void* depozit) {
    Scrie(valori, sectiuni, tinta, citite, depozit);
}
void ScrieCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, TMemIniFile& tinta,
                 const TValoriCitite& citite, const void* depozit) {
    Scrie(valori, sectiuni, tinta, citite, depozit);
}

// Scrie does not record what it writes. Call this after saving too, with the same depozit, or the
// changed keys are written again at the next save.
void TValoriCitite::Retine(const void* depozit, const TValoriSetari& valori, const TSectiuniSetari& sectiuni) {
    for (const TSectiuneSetari& sectiune : sectiuni)
        for (const TCheieSetare& cheie : sectiune.Chei)
            std::visit([&](auto camp) { Retine(depozit, sectiune.Nume, cheie.Cheie, InFormaStocata(valori.*camp)); },
                       cheie.Camp);
}

// Sections with the same name are not merged; they stay separate entries and are walked one after
// the other.
TSectiuniSetari operator+(TSectiuniSetari sectiuni, const TSectiuniSetari& altele) {
    sectiuni.insert(sectiuni.end(), altele.begin(), altele.end());
    return sectiuni;
}

QString DescifreazaSecretul(const QString& numeFraza, const std::function<QString(const QString&)>& descifreaza) {
    try {
        // Fetching the pass phrase is inside the try as well, so a failure there also ends in an
        // empty result.
        return descifreaza(FrazaInstalare(numeFraza));
    } catch (const Exception& e) {
        // The log gets the name of the phrase and the class of the exception, not the exception's
        // message.
        TNVLog::ScrieInLog(
            u"A stored secret cannot be read with the pass phrase %1: %2"_s.arg(numeFraza, e.ClassName()));
        return {};
    }
}
