// The host of the plant's function library, "ScriptFunctii.txt": link texts and the link engine call its functions,
// and they add articles, call rules and read tables through what is registered here.
#pragma once

#include "platform/base/StringList.h"

#include <QHash>
#include <QVariant>

#include <functional>
#include <memory>

class Script;
class TCustomComandaCFU;
class TFuncScriptVal;
class TMemIniFile;
class TNVEngine;
struct ScriptRoutine;

// The catalogue table that holds a script's article. Scripts pass the number.
enum class TTipTabelScriptFunctii {
    Profile,
    Placare, // profiles in cladding colours
    Feronerie,
    Geam,
    Manopera,
    ManoperaMontaj,
    Accesorii,
    CompAccesorii,
    Montaj
};

// An article as a script names it.
struct TArticolDinScript {
    QString Code{}; // "code" or "code;variant"
    TTipTabelScriptFunctii SourceTable = TTipTabelScriptFunctii::Profile;
    QString BaseColor{}, IntApplColor{}, ExtApplColor{}, RabbetApplColor{};
};

// The arguments of NV_AddItem.
struct TConsumDinScript {
    TArticolDinScript Articol{};
    double Length = 0, Quantity = 0; // mm, 0 for none
    double Price = 0;                // 0: the catalogue's
    QString Description{};           // empty: the catalogue's name
};

// The arguments of NV_AddCutItem.
struct TPiesaDinScript {
    TArticolDinScript Articol{};
    double Length = 0, NumberOfPieces = 1;
    int NumberOfCutedPieces = 0;
    double Angle1 = 90, Angle2 = 90;
    QString OptimizationNeeded{}, Positioning{};
    double LengthAdjustment = 0;
};

using TProcAdaugaArticolConsumFunctii = std::function<double(const TConsumDinScript&)>;
using TProcAdaugaArticolDebitareFunctii = std::function<double(const TPiesaDinScript&)>;
using TProcExecutaFunctie = std::function<bool(const QString& Nume, const QStringList& Param)>;

// What a library function gave and said.
struct TRezultatFunctieScript {
    QVariant Rezultat = true; // also of a procedure, and of a function that failed
    QString MsgBlockSave, MsgBlockReports, MsgErr, MsgWarn, MsgReports;
};

// Owned by the link engine. A function may be called while another one runs.
class TScriptFunctii {
public:
    explicit TScriptFunctii(TNVEngine& NVEngine); // compiles the library when the engine has a catalogue
    ~TScriptFunctii();
    TScriptFunctii(const TScriptFunctii&) = delete;
    TScriptFunctii& operator=(const TScriptFunctii&) = delete;

    // Set around a call. Without a call-back the script's function does nothing.
    TProcAdaugaArticolConsumFunctii FAddItem;
    TProcAdaugaArticolDebitareFunctii FAddCutItem;
    TProcExecutaFunctie FExecutaFunctie;
    TCustomComandaCFU* FCFU = nullptr;

    struct TEroareCompilare {
        QString ErrorMsg, ErrorPos;
    };
    TEroareCompilare Compile(); // reads the library and its three lists of names again

    // Runs one function. Whatever goes wrong comes back in MsgErr.
    TRezultatFunctieScript Execute(const QString& AFunctionName, const QStringList& AParams,
                                   TFuncScriptVal* AFuncScriptVal);

    bool ExistaFunctie(const QString& ANume) const;
    // The name stands in the list of cutting functions, of steel functions, of conditions.
    bool EsteFunctieDebitare(const QString& ANumeF) const { return FFunctiiDebitare.IndexOf(ANumeF) >= 0; }
    bool EsteFunctieOtel(const QString& ANumeF) const { return FFunctiiOtel.IndexOf(ANumeF) >= 0; }
    bool EsteFunctiePlusIf(const QString& ANumeF) const { return FFunctiiPlusIf.IndexOf(ANumeF) >= 0; }

    void NV_ClearPersistentVal() { FPersistentVal.clear(); } // forgets what scripts keep between calls
    void UitaOpririle() { FOprite.clear(); }                 // see UitaScripturileOprite
    // Renames a quoted article code in the library's file; the compiled library stays.
    void ModificaCodInScript(const QString& CodV, const QString& CodN);

    QVariant ScriptVar(const QString& AVarName);
    double ScriptVarDouble(const QString& AVarName); // 0 for Null
    Script& ScriptEng() { return *FScriptEng; }

private:
    void Inregistreaza();
    void InregistreazaArticolele();
    void InregistreazaTabelele();
    void InregistreazaValorile();
    void InregistreazaAccesoriile();
    void IncarcaListele(const QStringList& biblioteca);
    void Ruleaza(const ScriptRoutine& functie, const QStringList& param, TRezultatFunctieScript& rezultat);
    void SalveazaValorileDispozitivului();

    TNVEngine* FNVEng;
    std::unique_ptr<Script> FScriptEng;
    TFuncScriptVal* FFuncScriptVal = nullptr; // of the running call
    int FNrApeluri = 0;                       // running ones
    TStringList FFunctiiDebitare, FFunctiiOtel, FFunctiiPlusIf;
    QHash<QString, QVariant> FPersistentVal;
    QHash<const ScriptRoutine*, QString> FOprite; // functions that passed a limit, with their errors
    std::unique_ptr<TMemIniFile> FDevicePersistentVal;
    QStringList FCheiSchimbate; // of that file
};
