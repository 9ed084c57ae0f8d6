// The words that the definitions of the local tables share, beyond those of DefinitieTabel.h.
#pragma once

#include "design/localtables/TabeleLocale.h"
#include "platform/base/Check.h"
#include "platform/data/DataSet.h"
#include "platform/sql/SqlConnection.h"

namespace TabelLocal {

using namespace Coloana;
using namespace Pas;

inline constexpr bool NotNull = true, ImplicitGol = true;
inline constexpr int ZeceMB = 10485760, OSutaMB = 104857600, DoiGB = 2147483647;

// The columns from one to another, both included.
inline TColoane ColoaneleDintre(const TColoane& coloane, const QString& deLa, const QString& panaLa) {
    const auto prima = std::ranges::find(coloane, deLa, &TColoana::Nume),
               ultima = std::ranges::find(coloane, panaLa, &TColoana::Nume);
    NV_CHECK(prima <= ultima && ultima != coloane.end());
    return {prima, ultima + 1};
}

inline TIndexTabel IndexPe(const QString& coloana) { return {coloana, coloana}; }
inline TIndexTabel IndexUnic(const QString& nume, const QString& coloane = {}) {
    return {nume, coloane.isEmpty() ? nume : coloane, true};
}
// On an auto-number: MySQL has it from TDefinitieTabel::CheieMySQL, SQLite as its primary key.
inline TIndexTabel IndexAutonumar(const QString& coloana) {
    return {.Nume = coloana, .Coloane = coloana, .FaraMySQL = true, .FaraSQLite = true};
}
// The same, but unique; MySQL gets this one in its creating statement.
inline TIndexTabel IndexAutonumarUnic(const QString& coloana) {
    return {.Nume = coloana, .Coloane = coloana, .Unic = true, .FaraSQLite = true};
}

// For databases whose recorded version lies in this range, both ends included.
inline TPasActualizare LaVersiunile(int deLa, int panaLa, TPasiActualizare pasi) {
    return Daca([=](const TStareActualizare& stare) { return stare.Versiune >= deLa && stare.Versiune <= panaLa; },
                std::move(pasi));
}

// Runs the steps when the table has the column and the test holds for it.
inline TPasActualizare DacaColoana(const QString& coloana, std::function<bool(const TField&)> test,
                                   TPasiActualizare pasi) {
    return Daca(
        [=](const TStareActualizare& stare) {
            const TField* camp = stare.Sonda.FindField(coloana);
            return camp && test(*camp);
        },
        std::move(pasi));
}

// SQL Server changes no column that has an index: the index goes first and comes back afterwards.
inline TPasiActualizare SubIndex(const TPasActualizare& schimbare, const TIndexTabel& index) {
    return {DoarPe(svSQLServer, {StergeIndex(index.Nume)}), schimbare, DoarPe(svSQLServer, {Indexeaza(index)})};
}

// Changes an indexed text column that has another size.
inline TPasActualizare Redimensioneaza(const QString& coloana, const TTipColoana& tip, const TIndexTabel& index,
                                       bool notNull = false) {
    return DacaColoana(
        coloana, [marime = tip.Marime](const TField& camp) { return camp.Size() != marime; },
        SubIndex(Schimba(coloana, tip, notNull), index));
}

// Before these versions orders and movements named their client by seller and number.
inline TPasActualizare InlocuiesteVanzatorul(int inainteDeVersiunea) {
    return LaVersiunile(
        1, inainteDeVersiunea - 1,
        {DacaExista(u"Vanzator"_s, {Sterge(u"CodClient"_s), AdaugaFiecare(u"IDUnicClient, IDUnicOferta"_s, Varchar(20)),
                                    Sterge(u"Vanzator"_s)})});
}

} // namespace TabelLocal
