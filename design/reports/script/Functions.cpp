// The script module's registration, its way to the engine, and the tables that one script has opened.
#include "design/reports/script/Functions.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"
#include "platform/script/Script.h"

#include <mutex>

namespace {

// Connects running scripts with the program. Inregistreaza adds the module once, with Declara to
// register its classes and functions; a handler then reaches the engine, the report or the order
// through Context, which turns a script variable into an object. OpenTable goes through the engine
// to its file cache, keeps the tables in FScriptTables and notes the open ones in
// FUsedScriptTables for UsedScriptTablesList. The second list only points at objects that the
// first one owns, so clearing it closes nothing.
const QString InstantaComuna = u"Base_019437562904543533234"_s; // of a table opened without an instance name

TAlegeFisier AlegereaFisierului;

void Declara(ScriptRegistry& registru) {
    InregistreazaClaseModel(registru);
    InregistreazaFunctiiValori(registru);
    InregistreazaFunctiiTabele(registru);
    InregistreazaFunctiiMotor(registru);
    InregistreazaFunctiiImagini(registru);
}

} // namespace

void AdaugaFunctii(ScriptRegistry& registru, const QString& categorie, std::initializer_list<TFunctieScript> functii) {
    for (const TFunctieScript& functie : functii)
        registru.AddFunction(functie.Declaratie, functie.Raspuns, categorie, functie.Descriere);
}

TFunctions::TFunctions(Script& script) : FScript(script) {}

TFunctions::~TFunctions() = default;

void TFunctions::Inregistreaza() {
    static std::once_flag inregistrat;
    // Concurrent first calls wait here until one of them has finished; if that one throws, the
    // flag stays unset and the next call tries again.
    std::call_once(inregistrat, [] { AddScriptModule<TFunctions>(Declara); });
}

void TFunctions::SetAlegeFisier(TAlegeFisier alege) { AlegereaFisierului = std::move(alege); }

const TAlegeFisier& TFunctions::AlegeFisier() { return AlegereaFisierului; }

ScriptVisible* TFunctions::Context(const QString& variabila) const {
    const ScriptValue valoare = FScript.Var(variabila);
    return valoare.IsNull() ? nullptr : ScriptVisible::OfHandle(quint64(valoare.ToInt()));
}

TNVEngine& TFunctions::NVEngine() const {
    // A null variable, a handle whose object is gone and an object of another class all end as a
    // null pointer here, so one test covers them.
    auto* motor = dynamic_cast<TNVEngine*>(Context(u"NVEngine"_s));
    if (!motor) throw Exception(u"Object is nil: NVEngine"_s);
    return *motor;
}

TfrxReport& TFunctions::ParentReport() const {
    auto* raport = dynamic_cast<TfrxReport*>(Context(u"NVParentReport"_s));
    if (!raport) throw Exception(u"Object is nil: NVParentReport"_s);
    return *raport;
}

TComandaCFU* TFunctions::ComandaSel() const { return dynamic_cast<TComandaCFU*>(Context(u"ComandaSel"_s)); }

TKSClientDataSet& TFunctions::OpenTable(const QString& fisier, const QString& numeIntern) {
    TFolderCache* cache = NVEngine().VarNV()->FccDateCache.get();
    if (!cache) throw Exception(u"Object is nil: FccDateCache"_s);

    const QString& nume = numeIntern.isEmpty() ? InstantaComuna : numeIntern;
    // Both names must match: one file opened under two instance names gives two objects.
    auto deschis = std::ranges::find_if(FScriptTables, [&](const TTabelDeschis& vechi) {
        return SameName(vechi.Tabel->Name(), nume) && SameName(vechi.Fisier, fisier);
    });
    if (deschis == FScriptTables.end())
        deschis = FScriptTables.insert(deschis, {fisier, std::make_unique<TKSClientDataSet>(nume)});

    TKSClientDataSet& tabel = *deschis->Tabel;
    cache->OpenTable(tabel, fisier);
    const auto acelasiFisier = [&](const TKSClientDataSet* folosit) {
        return SameName(folosit->FCache_SubPath, tabel.FCache_SubPath) &&
               SameName(folosit->FCache_FileName, tabel.FCache_FileName);
    };
    // A table that did not open is not listed, and two instances of one file are listed once,
    // through the first. The tables are separate heap objects, so these pointers stay good when
    // FScriptTables grows.
    if (tabel.Active() && std::ranges::none_of(FUsedScriptTables, acelasiFisier)) FUsedScriptTables.push_back(&tabel);
    return tabel;
}

QString TFunctions::UsedScriptTablesList() const {
    QString lista;
    for (const TKSClientDataSet* tabel : FUsedScriptTables)
        for (const QString& linie :
             {tabel->FCache_SubPath, tabel->FCache_FileName, DataOraInTextSQL(true, tabel->FCache_FileDate)})
            lista += linie + u"\r\n"_s;
    return lista;
}
