// What a host function learns of the call that it answers.
#pragma once

#include "platform/script/ScriptValue.h"

#include <functional>
#include <typeinfo>

class Script;
struct ScriptFunction;
struct ScriptPlace;

// Lives only as long as the call; keep texts, not the ScriptCall.
class ScriptCall {
public:
    const QString& Name() const;         // upper case: "NV_ADDITEM"
    int Count() const { return FCount; } // all declared parameters, defaults filled in; for a setter the new value too

    // Converted by the parameter's declared type. What is assigned to a var parameter reaches the script's variable.
    // REQUIRES: 0 <= index < Count()
    ScriptValue& operator[](int index) {
        ScriptValue& v = FArgs[index];
        return v.FKind == ScriptValue::kVariable ? *v.FRef : v;
    }

    // The object of a method or property; null when it is no T. A function has none.
    template <class T>
    T* Instance() const {
        return dynamic_cast<T*>(FInstance);
    }

    // The calling script's own instance of the module that registered this function, made at the first call.
    // REQUIRES: registered by AddScriptModule<M>
    template <class M>
    M& Module() const {
        return *static_cast<M*>(ModuleObject(typeid(M)));
    }

    Script& Caller() const { return FCaller; }
    QString Unit() const;     // the unit that holds the call; '' for the main text and for calls by the host
    QString Position() const; // "12:5"; '' for calls by the host

private:
    friend class ScriptMachine;
    template <class T>
    friend class ScriptClass;
    ScriptCall(Script& caller, const ScriptFunction& function, ScriptValue* args, int count, ScriptVisible* instance)
        : FCaller(caller), FFunction(function), FArgs(args), FCount(count), FInstance(instance) {}
    void* ModuleObject(const std::type_info& type) const;

    Script& FCaller;
    const ScriptFunction& FFunction;
    ScriptValue* FArgs;
    int FCount;
    ScriptVisible* FInstance;
};

using ScriptHandler = std::function<ScriptValue(ScriptCall&)>;
