// The keys of the engine's settings as data: for each the section, the field that holds its value and its default. One
// reader and one writer (CitireSetari.cpp) walk these tables for every store.
#pragma once

#include "containers/SetariDateCDS.h"
#include "design/localdb/settings/ValoriSetari.h"

#include <map>
#include <tuple>
#include <variant>

class TMemIniFile;

struct TCheieSetare {
    template <class... T>
    using TUnulDintre = std::variant<T TValoriSetari::*...>;
    // Enumerations are stored as their ordinals, lists as one text.
    using TCamp = TUnulDintre<bool, int, double, QString, TStringList, TPreluareAutomataCurs, TTipViewSide,
                              TTipSortareCulori, TTipSortareProfileLaCreare, TTipInsumFerPtDataLiv>;
    enum TRegula {
        Obisnuita,
        DoarCitire,      // never written
        FaraSpatii,      // trimmed when read and when written
        GolEsteImplicit, // an empty text reads as the default
        Folder,          // ends in "\" unless it is empty
    };

    QString Cheie;
    TCamp Camp;
    QVariant Implicit{}; // Null: false, 0 or the empty text
    TRegula Regula = Obisnuita;
};

struct TSectiuneSetari {
    QString Nume;
    std::vector<TCheieSetare> Chei;
};
using TSectiuniSetari = std::vector<TSectiuneSetari>;
TSectiuniSetari operator+(TSectiuniSetari sectiuni, const TSectiuniSetari& altele);

// What the fields held when a store was last read or saved. Others change the stores meanwhile: saving writes only the keys
// whose fields have another value since then. A key that was not read from that store counts as changed.
class TValoriCitite {
public:
    // The store is told by any address that stays the same for it.
    void Retine(const void* depozit, const QString& sectiune, const QString& cheie, const QVariant& valoare) {
        FValori[{depozit, sectiune, cheie}] = valoare;
    }
    void Retine(const void* depozit, const TValoriSetari& valori, const TSectiuniSetari& sectiuni);
    bool Schimbata(const void* depozit, const QString& sectiune, const QString& cheie, const QVariant& valoare) const {
        const auto citita = FValori.find({depozit, sectiune, cheie});
        return citita == FValori.end() || citita->second != valoare;
    }

private:
    std::map<std::tuple<const void*, QString, QString>, QVariant> FValori;
};

const TSectiuniSetari& CheiCatalog();
const TSectiuniSetari& CheiLocale(); // of the workstation
const TSectiuniSetari& CheiDateLoc();
const TSectiuniSetari& CheiINI();

void PuneValorileImplicite(TValoriSetari& valori, const TSectiuniSetari& sectiuni);
void CitesteCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, const TSetariDateCDS& sursa);
void CitesteCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, const TMemIniFile& sursa);
// Write what has changed since that store was read. The texts with a rule are brought into their form in the fields too.
void ScrieCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, TSetariDateCDS& tinta,
                 const TValoriCitite& citite, const void* depozit);
void ScrieCheile(TValoriSetari& valori, const TSectiuniSetari& sectiuni, TMemIniFile& tinta,
                 const TValoriCitite& citite, const void* depozit);

// One value of a settings table, by its type.
template <class T>
T CitesteSetarea(const TSetariDateCDS& setari, const QString& sectiune, const QString& cheie, const T& implicit) {
    if constexpr (std::is_same_v<T, bool>) return setari.ReadValBool(sectiune, cheie, implicit);
    if constexpr (std::is_same_v<T, int>) return setari.ReadValInt(sectiune, cheie, implicit);
    if constexpr (std::is_same_v<T, double>) return setari.ReadValFloat(sectiune, cheie, implicit);
    if constexpr (std::is_same_v<T, QString>) return setari.ReadValStr(sectiune, cheie, implicit);
}

template <class T>
void ScrieSetarea(TSetariDateCDS& setari, const QString& sectiune, const QString& cheie, const T& valoare) {
    if constexpr (std::is_same_v<T, bool>) setari.WriteValBool(sectiune, cheie, valoare);
    if constexpr (std::is_same_v<T, int>) setari.WriteValInt(sectiune, cheie, valoare);
    if constexpr (std::is_same_v<T, double>) setari.WriteValFloat(sectiune, cheie, valoare);
    if constexpr (std::is_same_v<T, QString>) setari.WriteValStr(sectiune, cheie, valoare);
}

// Returns a stored secret in the clear; empty, with a line in the log, when it cannot be deciphered. A secret that reads so
// is not written again while it stays empty: the right pass phrase would still bring it back.
QString DescifreazaSecretul(const QString& numeFraza, const std::function<QString(const QString& fraza)>& descifreaza);
