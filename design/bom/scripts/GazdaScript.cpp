// Makes the scripts of all hosts. ModululScript is the one place that tells them the system's classes and functions.
#include "design/bom/scripts/GazdaScript.h"

#include "containers/TraducereDate.h"
#include "design/definitions/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "platform/base/StringList.h"
#include "platform/script/Script.h"

#include <mutex>

namespace {

struct TModulValori {};

// Registers, once for the process, what every script of a user sees.
void ModululScript() { AddScriptModule<TModulValori>(&TFuncScriptVal::Inregistreaza); }

} // namespace

std::unique_ptr<Script> CreeazaScript() {
    static std::once_flag inregistrat;
    std::call_once(inregistrat, ModululScript);

    auto script = std::make_unique<Script>();
    script->SetLimits({.Time = std::chrono::seconds(60)});
    return script;
}

QStringList LiniiScriptTraduse(TNVEngine& NVEng, const QString& text, bool toateLiniile) {
    TStringList lista;
    lista.SetText(text);
    QStringList linii = lista.ToQStringList();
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

bool RezultatLogic(const QVariant& valoare) {
    try {
        return valoare.isValid() && ScriptValue(valoare).ToBool();
    } catch (const EConvertError&) {
        return true;
    }
}

QString RezultatText(const QVariant& valoare) { return valoare.isValid() ? ScriptValue(valoare).ToText() : QString(); }
