// What the registry keeps of the names that hosts register, and how the compiler and the machine look them up.
#pragma once

#include "platform/script/ScriptNames.h"
#include "platform/script/ScriptOps.h"
#include "platform/script/ScriptRegistry.h"

struct ScriptNode;
class ScriptTree;

struct ScriptTypeInfo {
    ScriptType Type = stVariant;
    quint8 Conv = cvNone;
    QString Class;     // the name of a class
    bool Open = false; // an array without bounds: as a parameter it counts from 0, whatever is passed

    bool HasBounds() const { return Conv >= cvArray && !Open; } // its values keep them, whatever list is assigned
};

// A function, method, property or constructor of a host.
struct ScriptFunction {
    ScriptRoutine Routine;
    QString Upper; // the name as handlers get it
    std::vector<quint8> Convs;
    std::vector<quint16> Kept; // KindsKept of each
    ScriptTypeInfo Result;
    bool Property = false; // Params are its indexes
    bool Default = false;  // Obj[i]
    ScriptHandler Handler, Setter;
    ScriptValue (*Direct)(ScriptCall&) = nullptr;                    // the handler, when it is a plain function
    bool HasReferences = false;                                      // among the parameters
    std::function<std::shared_ptr<ScriptVisible>(ScriptCall&)> Make; // of a constructor
    const ScriptModule* Module = nullptr;
    // Of the language itself: its errors are the script's, it never runs other code nor touches variables but those that
    // it gets by reference.
    bool BuiltIn = false;

    int Count() const { return int(Routine.Params.size()); }
    void CheckCount(int count) const; // ScriptFault for a wrong number of arguments
};

struct ScriptVariable {
    QString Name;
    ScriptTypeInfo Type;
    ScriptValue Value;
    bool Const = false;
    bool Fixed = false; // the same in every script that registered the same declarations
};

struct ScriptClassBase::TMembers {
    ScriptNameMap<std::unique_ptr<ScriptFunction>> ByName;
    ScriptFunction* Default = nullptr;
    ScriptRegistry::TNames* Registry = nullptr; // that holds the class
    const ScriptModule* Module = nullptr;
    bool BuiltIn = false;
};

struct ScriptRegistry::TNames {
    ScriptNameMap<std::unique_ptr<ScriptFunction>> Functions;
    ScriptNameMap<std::unique_ptr<ScriptClassBase>> Classes;
    ScriptNameMap<std::unique_ptr<ScriptVariable>> Variables; // and constants
    ScriptNameMap<ScriptTypeInfo> Enums;
    // Every declaration so far: scripts that registered the same ones may share compiled programs, and whoever keeps
    // pointers to what is here looks anew when it has grown.
    QString Signature;
    const ScriptModule* Module = nullptr; // whose names are being registered
    bool BuiltIn = false;
};

// The registered names as one script sees them: its own, then those of the modules.
class ScriptNamesInScope {
public:
    explicit ScriptNamesInScope(ScriptRegistry::TNames& own) : FOwn(own) {}
    static void Prepare(); // the language's own functions and classes are there from then on

    const ScriptFunction* Function(QStringView name) const;
    const ScriptClassBase* Class(QStringView name) const;
    ScriptVariable* Variable(QStringView name) const; // or constant; a module's variable becomes the script's own
    std::optional<ScriptTypeInfo> Type(QStringView name) const; // of the language, an enumeration or a class

    // The member of the class or of an ancestor, null when there is none; '' is the default property. owner: the class
    // that declares it.
    const ScriptFunction* Member(const ScriptClassBase* scriptClass, QStringView name,
                                 const ScriptClassBase** owner = nullptr) const;
    bool Descends(const ScriptClassBase* scriptClass, QStringView ancestor) const;    // or is it
    std::vector<const ScriptClassBase*> ClassesOf(const ScriptVisible* object) const; // the most derived first

    const QString& Signature() const { return FOwn.Signature; }
    static const QString& ModulesSignature();

private:
    const ScriptClassBase* Ancestor(const ScriptClassBase* scriptClass) const;
    ScriptRegistry::TNames& FOwn;
};

// A declared type; an unknown one counts as Variant. REQUIRES: a nType node
ScriptTypeInfo ScriptTypeOf(const ScriptNode* type, const ScriptTree& tree, const ScriptNamesInScope& names);

// The value of an expression that needs nothing but literals and constants known to every script.
std::optional<ScriptValue> ScriptConstantOf(const ScriptNode* expression, const ScriptTree& tree,
                                            const ScriptNamesInScope& names);

void RegisterScriptLibrary(ScriptRegistry& registry); // the functions of the language itself
void RegisterScriptClasses(ScriptRegistry& registry); // its classes
void RegisterScriptDataSets(ScriptRegistry& registry);
