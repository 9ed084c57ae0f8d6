// The host of the plant's scripts for glass units: those that price a unit and those that check its size.
#pragma once

#include <QVariant>

#include <functional>
#include <map>
#include <memory>

class Script;
class TDataSet;
class TNVEngine;

using TProcAdaugaArticolConsumTermopan = std::function<double(
    const QString& Caller_SourceUnit, const QString& Caller_SourcePos, const QString& Cod, double Cantitate)>;
using TProcConvertToBaseCurrency = std::function<double(double AValue, const QString& ACurrency)>;

// What a script is told of one glass unit, mostly under the same names.
struct TDateScriptTermopan {
    double Price = 0, PriceOfMaterials = 0, LossPercent = 0;
    int Width = 0, Height = 0, Shape = 0;
    double SuprafataMinima = 0;
    bool HasArch = false;
    double Weight = 0;
    bool CanSpin = false;
    QString GlazingCode{}, GlazingName{};
    int GlazingThickness = 0;
    QString LeftPrCode{}, RightPrCode{}, TopPrCode{}, BottomPrCode{};
    QString ProfileSeries{}, SalesAreas{}, CreationSalesAreas{}, PriceFormattingSet{};
    bool HasInternalSashBars = false, HasAppliedSashBars = false;
    QString SquareRemark{};
    TProcAdaugaArticolConsumTermopan ProcAddItem{};         // empty: NV_AddItem adds nothing
    TProcConvertToBaseCurrency ProcConvertToBaseCurrency{}; // empty: by the catalogue's currency table
};

struct TRezultatScriptTermopan {
    double FinalPrice = 0;
    QString SquareRemark;
    QString ErrorMsg, ErrorPos, WarningMsg, BlockSaveMsg, BlockReportsMsg, ReportsMsg;
};

// Owned by the design engine. Each script is compiled once under its code and keeps its globals between runs.
class TScriptTermopan {
public:
    explicit TScriptTermopan(TNVEngine& NVEngine);
    ~TScriptTermopan();

    // Runs the script on which cdsScript stands for the glass unit on which cdsTermopan stands. Faults of the script
    // come back as messages; exceptions of tables and call-backs pass.
    TRezultatScriptTermopan Execute(const TDataSet& cdsScript, const TDataSet* cdsTermopan,
                                    const TDateScriptTermopan& Date);
    void ResetCache();                       // every script is compiled again
    void UitaOpririle() { FOprite.clear(); } // see UitaScripturileOprite

    // Of the script that ran last.
    QVariant ScriptVar(const QString& AVarName);     // Null when there is none
    double ScriptVarDouble(const QString& AVarName); // 0 for Null
    Script* ScriptEng() { return FScriptEng; }

    Script& ScriptEngForEditor(); // knows the same names, to check a text without running it

private:
    std::unique_ptr<Script> ScriptNou(const QString& cod);
    Script& Program(const TDataSet& cdsScript);
    double InValutaDeBaza(double valoare, const QString& valuta) const;

    TNVEngine* FNVEng;
    std::map<QString, std::unique_ptr<Script>> FCache;            // by code in upper case
    std::map<const Script*, std::pair<QString, QString>> FOprite; // those that passed a limit: error and position
    Script* FScriptEng = nullptr;
    std::unique_ptr<Script> FScriptEngEditor;
    const TDateScriptTermopan* FDate = nullptr; // while a script runs
    const TDataSet* FcdsTerm = nullptr;
};
