// What hosts tell scripts: functions, classes, constants and variables, each by a declaration in the script language.
#pragma once

#include "platform/script/ScriptClass.h"

#include <memory>
#include <optional>

// The kind of a declared type.
enum ScriptType {
    stNone,
    stInteger,
    stInt64,
    stFloat,
    stDateTime,
    stBoolean,
    stChar,
    stString,
    stVariant,
    stArray,
    stClass
};

struct ScriptParam {
    QString Name;
    ScriptType Type = stVariant;
    bool ByRef = false;
    std::optional<ScriptValue> Default;
};

// What one may know of a function or procedure before calling it.
struct ScriptRoutine {
    QString Name; // as declared
    std::vector<ScriptParam> Params;
    int Required = 0;              // parameters without default
    ScriptType Result = stNone;    // of a procedure: stNone; of a function declared without a type: stVariant
    QString Category, Description; // of host functions, for lists that a user chooses from
};

// Names are registered at any time but while the script runs; registering one again replaces it. A declaration that
// does not parse raises EScript. Types and ancestors that nobody registers are tolerated: Variant, no ancestor.
class ScriptRegistry {
public:
    ScriptRegistry(const ScriptRegistry&) = delete;
    ScriptRegistry& operator=(const ScriptRegistry&) = delete;

    // "function NV_Param(Str: String; Index: Integer; Separator: Char = ','): String", "procedure NV_Side(Side: String)"
    void AddFunction(const QString& declaration, ScriptHandler handler, const QString& category = {},
                     const QString& description = {});

    // Makes T, which derives from ScriptVisible, known as a class. Its members are added to what it returns.
    template <class T>
    ScriptClass<T>& AddClass(const QString& name, const QString& ancestor) {
        return static_cast<ScriptClass<T>&>(AddClass(std::make_unique<ScriptClass<T>>(name, ancestor)));
    }

    // For a class that tells by itself which objects it holds.
    ScriptClassBase& AddClass(std::unique_ptr<ScriptClassBase> scriptClass);

    void
    AddEnum(const QString& declaration); // "TFontStyles = set of (fsBold, fsItalic)", "TFillType = (ftBrush, ftGlass)"
    void AddConst(const QString& declaration, const ScriptValue& value); // "NVScriptCode: String"
    void AddVariable(const QString& declaration,
                     const ScriptValue& value = {}); // "Val: TFuncScriptVal"; Null: first value

    struct TNames;

protected:
    ScriptRegistry();
    ~ScriptRegistry();
    std::unique_ptr<TNames> FNames;

private:
    friend class ScriptNamesInScope;
};

// Registers the functions and classes of M for every Script of the process: declare runs once, now. Each Script makes
// its own M when one of the module's functions asks for it first, and frees it with itself. M's constructor takes the
// Script or nothing.
// REQUIRES: called at start, before other threads use scripts
template <class M>
void AddScriptModule(void (*declare)(ScriptRegistry&));

struct ScriptModule {
    const std::type_info& Type;
    std::shared_ptr<void> (*Make)(Script& script);
};
void AddScriptModule(const ScriptModule& module, void (*declare)(ScriptRegistry&));

template <class M>
void AddScriptModule(void (*declare)(ScriptRegistry&)) {
    AddScriptModule({typeid(M),
                     [](Script& script) -> std::shared_ptr<void> {
                         if constexpr (std::is_constructible_v<M, Script&>)
                             return std::make_shared<M>(script);
                         else
                             return (void)script, std::make_shared<M>();
                     }},
                    declare);
}
