// The script module: what every script of a user sees beside the language itself, be it that of a report, an accessory, a
// glass unit or the function library. ClaseModel.cpp tells scripts the window model, Functii*.cpp the "NV_" functions.
#pragma once

#include "containers/DataSetInExcel.h"
#include "platform/script/ScriptCall.h"

#include <memory>
#include <vector>

class ScriptRegistry;
class TComandaCFU;
class TfrxReport;
class TKSClientDataSet;
class TNVEngine;

// One for each script, made at its first call and freed with it. Scripts are trusted: they may write files and run SQL.
class TFunctions {
public:
    explicit TFunctions(Script& script);
    ~TFunctions();

    // Makes the module known to all scripts of the process. Further calls do nothing.
    static void Inregistreaza();
    // A program with windows installs the dialog that asks where to save a spreadsheet. Without one nothing is saved.
    static void SetAlegeFisier(TAlegeFisier alege);
    static const TAlegeFisier& AlegeFisier();

    static TFunctions& Of(ScriptCall& apel) { return apel.Module<TFunctions>(); }

    // The objects that the script's variables "NVEngine", "NVParentReport" and "ComandaSel" name by their handles.
    TNVEngine& NVEngine() const;      // throws when the script names none, or one that is gone
    TfrxReport& ParentReport() const; // likewise
    TComandaCFU* ComandaSel() const;  // null then

    // Opens a table of the data folder. The same file under the same instance name gives the same object again.
    TKSClientDataSet& OpenTable(const QString& fisier, const QString& numeIntern);
    void ClearUsedScriptTables() { FUsedScriptTables.clear(); }
    QString UsedScriptTablesList() const; // three lines for each file opened since: sub-folder, name, date

private:
    struct TTabelDeschis {
        QString Fisier;
        std::unique_ptr<TKSClientDataSet> Tabel;
    };
    ScriptVisible* Context(const QString& variabila) const;

    Script& FScript;
    std::vector<TTabelDeschis> FScriptTables;
    std::vector<TKSClientDataSet*> FUsedScriptTables; // at most one for each file
};

// One row of the function tables.
struct TFunctieScript {
    QString Declaratie;
    ScriptHandler Raspuns;
    QString Descriere = u" "_s; // shown to who writes scripts
};
void AdaugaFunctii(ScriptRegistry& registru, const QString& categorie, std::initializer_list<TFunctieScript> functii);

void InregistreazaClaseModel(ScriptRegistry& registru);
void InregistreazaFunctiiValori(ScriptRegistry& registru);  // numbers, dates, texts, files
void InregistreazaFunctiiTabele(ScriptRegistry& registru);  // report tables, queries, tables from files
void InregistreazaFunctiiMotor(ScriptRegistry& registru);   // what the engine and the order know; messages
void InregistreazaFunctiiImagini(ScriptRegistry& registru); // pictures, the accessory being configured
