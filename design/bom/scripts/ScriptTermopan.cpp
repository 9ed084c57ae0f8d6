// Compiles and runs the scripts of glass units. The names registered here are a contract with the plant's scripts.
#include "design/bom/scripts/ScriptTermopan.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"
#include "platform/script/Script.h"

#include <QScopedValueRollback>

namespace {

// Hands the data of one glass unit to a plant script as global variables, runs it and reads the
// answer back from globals of the same script. ScriptNou builds an engine with the registered
// names, Program compiles it once per code and keeps it, and Execute refills the registered
// variables before each run. The functions offered to scripts find the current unit through FDate
// and FcdsTerm, which Execute sets for the length of a run. ScriptVar and ScriptVarDouble read the
// script that FScriptEng still points to afterwards.
struct TVariabilaScript {
    QString Nume;
    ScriptValue Valoare; // its kind gives the variable's type
};

// One list serves both declaration and filling, so the two cannot drift apart. The C++ type of
// each value fixes the script type: FinalPrice must stay 0.0, since a plain 0 would declare an
// Integer. The result variables stand here too, so that a kept script starts each run with them
// cleared.
std::vector<TVariabilaScript> Variabile(const TDateScriptTermopan& d) {
    return {
        {u"GlazingCode"_s, d.GlazingCode},
        {u"GlazingName"_s, d.GlazingName},
        {u"GlazingThickness"_s, d.GlazingThickness},
        {u"Price"_s, d.Price},
        {u"PriceOfMaterials"_s, d.PriceOfMaterials},
        {u"LossPercent"_s, d.LossPercent},
        {u"Width"_s, d.Width},
        {u"Height"_s, d.Height},
        {u"Shape"_s, d.Shape},
        {u"HasArc"_s, d.HasArch},
        {u"HasArch"_s, d.HasArch},
        {u"MinSurface"_s, d.SuprafataMinima},
        {u"Weight"_s, d.Weight},
        {u"CanSpin"_s, d.CanSpin},
        {u"LeftPrCode"_s, d.LeftPrCode},
        {u"RightPrCode"_s, d.RightPrCode},
        {u"TopPrCode"_s, d.TopPrCode},
        {u"BottomPrCode"_s, d.BottomPrCode},
        {u"ProfileSeries"_s, d.ProfileSeries},
        {u"SalesAreas"_s, d.SalesAreas},
        {u"CreationSalesAreas"_s, d.CreationSalesAreas},
        {u"PriceFormattingSet"_s, d.PriceFormattingSet},
        {u"HasInternalSashBars"_s, d.HasInternalSashBars},
        {u"HasAppliedSashBars"_s, d.HasAppliedSashBars},
        {u"FinalPrice"_s, 0.0},
        {u"SquareRemark"_s, d.SquareRemark},
        {u"WarningMsg"_s, QString()},
        {u"ErrorMsg"_s, QString()},
        {u"BlockSaveMsg"_s, QString()},
        {u"BlockReportsMsg"_s, QString()},
        {u"ReportsMsg"_s, QString()},
    };
}

// For example, the int Width gives "Width: Integer". Any kind not listed is declared as String.
QString Declaratie(const TVariabilaScript& variabila) {
    switch (variabila.Valoare.Kind()) {
    case ScriptValue::kBool: return variabila.Nume + u": Boolean"_s;
    case ScriptValue::kInt: return variabila.Nume + u": Integer"_s;
    case ScriptValue::kReal: return variabila.Nume + u": Double"_s;
    default: return variabila.Nume + u": String"_s;
    }
}

// ErrorMsg is left out on purpose: this also runs after a fault, and reading it here would
// overwrite the message of the exception.
void CitesteRezultatul(Script& script, TRezultatScriptTermopan& rezultat) {
    rezultat.FinalPrice = NumarDinScript(script, u"FinalPrice"_s);
    rezultat.SquareRemark = TextDinScript(script, u"SquareRemark"_s);
    rezultat.WarningMsg = TextDinScript(script, u"WarningMsg"_s);
    rezultat.BlockSaveMsg = TextDinScript(script, u"BlockSaveMsg"_s);
    rezultat.BlockReportsMsg = TextDinScript(script, u"BlockReportsMsg"_s);
    rezultat.ReportsMsg = TextDinScript(script, u"ReportsMsg"_s);
}

} // namespace

TScriptTermopan::TScriptTermopan(TNVEngine& NVEngine) : FNVEng(&NVEngine) {}

// Defined here because the header only forward-declares Script, and the unique_ptr members need
// the complete type to delete it.
TScriptTermopan::~TScriptTermopan() = default;

// The functions capture this and look up FDate and FcdsTerm when called, so one compiled script
// serves any unit, but it must not outlive this object.
std::unique_ptr<Script> TScriptTermopan::ScriptNou(const QString& cod) {
    auto script = CreeazaScript();
    script->AddFunction(u"function NV_AddItem(Code: String; Quantity: Double): Double"_s, [this](ScriptCall& c) {
        if (!FDate || !FDate->ProcAddItem) return ScriptValue(0.0);
        return ScriptValue(FDate->ProcAddItem(c.Unit(), c.Position(), c[0].ToText(), c[1].ToDouble()));
    });
    script->AddFunction(u"function GlassTableField(AFieldN: String): Variant"_s, [this](ScriptCall& c) {
        return FcdsTerm ? ScriptValue(FcdsTerm->FieldByName(c[0].ToText()).Value()) : ScriptValue();
    });
    script->AddFunction(u"function ConvertToBaseCurrency(AValue: Double; const ACurrency: String): Double"_s,
                        [this](ScriptCall& c) { return ScriptValue(InValutaDeBaza(c[0].ToDouble(), c[1].ToText())); });
    script->AddConst(u"NVScriptCode: String"_s, cod);
    script->AddVariable(u"NVEngine: Variant"_s, IdentitateScript(*FNVEng));
    // Empty data is enough here, as only the kinds of the values matter for the declarations.
    for (const TVariabilaScript& variabila : Variabile({})) script->AddVariable(Declaratie(variabila));
    return script;
}

// The caller's conversion comes first, then the catalogue's currency table towards the first
// currency of the list. With an empty list the amount comes back unchanged.
double TScriptTermopan::InValutaDeBaza(double valoare, const QString& valuta) const {
    if (FDate && FDate->ProcConvertToBaseCurrency) return FDate->ProcConvertToBaseCurrency(valoare, valuta);
    const TStringList& valute = FNVEng->StrLists()->ListaValute;
    if (!valute.IsEmpty())
        FNVEng->FunctiiNV()->ConversieValuta(FNVEng->TabConsDeb()->cdsValutaEx, valuta, valoare, valute[0]);
    return valoare;
}

// Raises EScript when the script does not compile; it is not kept then.
Script& TScriptTermopan::Program(const TDataSet& cdsScript) {
    const QString cod = ValoareCampText(cdsScript, u"Cod"_s);
    // Codes that differ only in case share one compiled script.
    const QString cheie = cod.toUpper();
    if (const auto gasit = FCache.find(cheie); gasit != FCache.end()) return *gasit->second;

    auto script = ScriptNou(cod);
    script->Compile(TextScriptTradus(*FNVEng, ValoareCampText(cdsScript, u"Script"_s), false));
    // Stored only after Compile has succeeded, so a script with an error is tried again at the
    // next call. A text changed under the same code is not noticed before ResetCache.
    return *(FCache[cheie] = std::move(script));
}

TRezultatScriptTermopan TScriptTermopan::Execute(const TDataSet& cdsScript, const TDataSet* cdsTermopan,
                                                 const TDateScriptTermopan& Date) {
    // Both pointers get their former values back on every way out, also when an exception passes
    // through.
    const QScopedValueRollback date(FDate, &Date);
    const QScopedValueRollback tabel(FcdsTerm, cdsTermopan);

    TRezultatScriptTermopan rezultat;
    // Set beforehand, so that a script that does not compile or is not run again leaves the unit's
    // remark as it was.
    rezultat.SquareRemark = Date.SquareRemark;
    // Cleared first: if compiling fails, ScriptVar then gives Null and not a value of the script
    // before.
    Script* script = FScriptEng = nullptr;
    try {
        script = FScriptEng = &Program(cdsScript);
        // A script that once passed a limit is not started again; its stored error is returned
        // until UitaOpririle or ResetCache.
        if (const auto oprit = FOprite.find(script); oprit != FOprite.end()) {
            std::tie(rezultat.ErrorMsg, rezultat.ErrorPos) = oprit->second;
            return rezultat;
        }
        for (const TVariabilaScript& variabila : Variabile(Date)) script->SetVar(variabila.Nume, variabila.Valoare);
        script->Run();
        rezultat.ErrorMsg = TextDinScript(*script, u"ErrorMsg"_s);
    } catch (const EScript& e) {
        rezultat.ErrorMsg = e.Message();
        rezultat.ErrorPos = e.Position();
        TraduceMesajSiStergeDetaliu(rezultat.ErrorMsg, rezultat.ErrorPos);
        // Without a script the fault came from compiling, and there is nothing to mark as stopped.
        if (script && EsteOprire(e)) FOprite[script] = {rezultat.ErrorMsg, rezultat.ErrorPos};
    }
    if (script) CitesteRezultatul(*script, rezultat);
    return rezultat;
}

// FScriptEng points into FCache and FOprite is keyed by the addresses of its scripts, so all three
// go together. Must not be called during a run, as Execute still uses its script afterwards.
void TScriptTermopan::ResetCache() {
    FScriptEng = nullptr;
    FOprite.clear();
    FCache.clear();
}

QVariant TScriptTermopan::ScriptVar(const QString& AVarName) {
    return FScriptEng ? FScriptEng->Var(AVarName).ToVariant() : QVariant();
}

double TScriptTermopan::ScriptVarDouble(const QString& AVarName) {
    return FScriptEng ? NumarDinScript(*FScriptEng, AVarName) : 0;
}

// Created at the first call and kept outside FCache, so ResetCache does not touch it.
Script& TScriptTermopan::ScriptEngForEditor() {
    if (!FScriptEngEditor) FScriptEngEditor = ScriptNou({});
    return *FScriptEngEditor;
}
