// What a template's script sees of the report: its classes with their published properties, every object by its name,
// Report and Engine, colours, and the functions Get, Set, Calc and IIF.
#pragma once

#include "platform/report/frxClass.h"

#include <QHash>
#include <QSet>
#include <map>

class Script;
class ScriptVisible;
class TfrxEngine;
class TfrxReport;

class TfrxScriptObjects {
public:
    explicit TfrxScriptObjects(TfrxReport& report);
    ~TfrxScriptObjects();

    void Bind(TfrxEngine& engine); // before each compilation: the objects of the loaded template
    void Unbind();                 // before the objects go

    // What stands for "Font" in Memo1.Font.Color, or for "Memo" in Memo1.Memo.Add; good until Unbind.
    ScriptVisible* Part(TfrxComponent& owner, const QString& name);

private:
    void DeclareFunctions();
    void DeclareEngine();
    void DeclareClasses();
    void DeclareClass(const TfrxClass& row);
    void DeclareMembersOf(const TfrxProp& prop);
    void DeclareObject(const QString& name, const QString& className, ScriptVisible* object);

    TfrxReport& FReport;
    Script& FScript;
    class TfrxPartClass* FPartClass = nullptr;
    QSet<const TfrxClass*> FClasses;
    QSet<QString> FConstants;         // folded names
    QHash<QString, QString> FObjects; // by folded name: the class that it is declared with
    std::map<std::pair<const TfrxComponent*, QString>, std::shared_ptr<ScriptVisible>> FParts;
};
