// Makes the scripts of all hosts, and reads their variables. The system's classes and functions come from TFunctions.
#include "design/bom/scripts/GazdaScript.h"

#include "KSComponents/text/Mesaje.h"
#include "containers/TraducereDate.h"
#include "design/bom/Legaturi.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/bom/scripts/ScriptDebitare.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/engine/NVEngine.h"
#include "design/reports/script/Functions.h"
#include "platform/base/StringList.h"
#include "platform/script/Script.h"

std::unique_ptr<Script> CreeazaScript() {
    TFunctions::Inregistreaza();
    auto script = std::make_unique<Script>();
    // Passing this limit ends the run with the error that EsteOprire recognises, which lets a host
    // remember the text and not start it again.
    script->SetLimits({.Time = std::chrono::seconds(60)});
    return script;
}

// A host may not exist yet, hence the test before each call. A further host that remembers stopped
// scripts has to be added here, or it would go on answering with its old error.
void UitaScripturileOprite(TNVEngine& NVEng) {
    if (NVEng.Legaturi()) NVEng.Legaturi()->ScriptFunc().UitaOpririle();
    if (NVEng.ScriptAcc()) NVEng.ScriptAcc()->UitaOpririle();
    if (NVEng.ScriptDeb()) NVEng.ScriptDeb()->UitaOpririle();
    if (NVEng.ScriptTerm()) NVEng.ScriptTerm()->UitaOpririle();
}

QStringList LiniiScriptTraduse(TNVEngine& NVEng, const QString& text, bool toateLiniile) {
    TStringList lista;
    lista.SetText(text);
    QStringList linii = lista.ToQStringList();
    // Without a translator the lines are returned as they were split.
    if (const TTraducereDate* traducator = NVEng.TradDate()) traducator->TraduceTrsTextScript(linii, toateLiniile);
    return linii;
}

QString TextScriptTradus(TNVEngine& NVEng, const QString& text, bool toateLiniile) {
    return LiniiScriptTraduse(NVEng, text, toateLiniile).join(u'\n');
}

QString IdentitateScript(const TNVEngine& NVEng) { return QString::number(NVEng.ScriptHandle()); }

double NumarDinScript(Script& script, const QString& nume) {
    const ScriptValue valoare = script.Var(nume);
    return valoare.IsNull() ? 0 : valoare.ToDouble();
}

QString TextDinScript(Script& script, const QString& nume) {
    const ScriptValue valoare = script.Var(nume);
    return valoare.IsNull() ? QString() : valoare.ToText();
}

// Null is sorted out before the conversion, so the catch below sees only values that exist but
// cannot be read as a condition; those count as true.
bool RezultatLogic(const QVariant& valoare) {
    try {
        return valoare.isValid() && ScriptValue(valoare).ToBool();
    } catch (const EConvertError&) {
        return true;
    }
}

QString RezultatText(const QVariant& valoare) { return valoare.isValid() ? ScriptValue(valoare).ToText() : QString(); }

TMesajeScript MesajeleErorii(const EScript& eroare) {
    // The warning stays empty here; a host that wants it reads it from the script's variables
    // afterwards.
    TMesajeScript mesaje{eroare.Message(), eroare.Position(), eroare.Unit(), {}};
    TraduceMesajSiStergeDetalii(mesaje.ErrorMsg, mesaje.ErrorPos, mesaje.ErrorUnit);
    return mesaje;
}

// The cast to a pointer yields null for other errors instead of throwing. It needs the original
// object, so the error must be caught and passed by reference.
bool EsteOprire(const EScript& eroare) { return dynamic_cast<const EScriptStopped*>(&eroare); }

bool ArataEroareaDesenului(TNVEngine& NVEng, const TMesajeScript& mesaje) {
    if (mesaje.ErrorMsg.isEmpty()) return false;
    // The three texts go in with one call, so a "%2" inside the error message is not taken for a
    // placeholder.
    NVEng.ShowMessage(u"Drawing Script: %1 (line %2 in %3)"_s.arg(mesaje.ErrorMsg, mesaje.ErrorPos, mesaje.ErrorUnit));
    return true;
}
