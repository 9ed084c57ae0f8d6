// The users' script language: one Script is one program with its variables, be it a library of functions, the script of
// a glass unit or that of a report.
//
//     script.AddFunction("function NV_AddItem(Code: String; Quantity: Double): Double", [this](ScriptCall& c) {
//         return FAddItem ? FAddItem(c.Unit(), c.Position(), c[0].ToText(), c[1].ToDouble()) : 0.0;
//     });
//     script.AddVariable("FinalPrice: Double");
//     script.Compile(text); // EScript tells what is wrong and where
//     script.Run();
//     price = script.Var("FinalPrice").ToDouble();
#pragma once

#include "platform/script/EScript.h"
#include "platform/script/ScriptRegistry.h"

#include <chrono>

// 0: none. Shared by calls within calls; what is passed ends in EScriptStopped, the depth in an ordinary error.
struct ScriptLimits {
    qint64 Steps = 0;                  // loop turns and routine calls; work on long texts and arrays counts as more
    int Depth = 1000;                  // routine calls within routine calls
    qint64 Bytes = 256 << 20;          // held in texts and arrays
    std::chrono::milliseconds Time{0}; // from the outermost Run, Call or Evaluate on
};

// A Script and the objects it holds belong to one thread; only Cancel may come from another. A host function may call
// the same Script again: each call has its own locals, globals are shared. Compiling or clearing a script that runs
// raises an Exception.
//
// Errors: EScript for faults of the script; an exception of a host function arrives unchanged. Variables stay readable.
class Script : public ScriptRegistry {
public:
    Script();
    ~Script();

    void Clear(); // program, variables, own registrations; modules, replacements and settings stay

    // The text of a unit named in "uses", without regard to case; nothing: there is none.
    void SetUnits(std::function<std::optional<QString>(const QString& name)> source);
    // The value behind <Name> in a script; the name comes as it stands between the marks.
    void SetValues(std::function<std::optional<ScriptValue>(const QString& name)> source);
    void SetFormats(const TFormatSettings& formats); // the program-wide ones at start
    const TFormatSettings& Formats() const;
    void SetMaskFloatErrors(bool mask); // 1 / 0 is infinite instead of an error
    void SetStrict(bool strict);        // the first warning of a compilation becomes an error
    void SetLimits(const ScriptLimits& limits);
    void Cancel(); // ends what runs now; nothing when the script rests

    // Makes the text the program, with constants and first values computed. After an error there is no program.
    void Compile(const QString& text);
    const QStringList& Warnings() const; // of the last compilation: "12:5 Unknown type: TFoo"
    void Run();                          // the main blocks of the units, then that of the text

    // A routine of the program or a registered function. An unknown name is an EScript, wrong counts are too.
    ScriptValue Call(const QString& name, const std::vector<ScriptValue>& args = {});
    ScriptValue Call(const ScriptRoutine& routine, const std::vector<ScriptValue>& args = {}); // as Find gave it
    ScriptValue Evaluate(const QString& expression); // sees the program's names; compiled once per text

    // A routine by name, null when there is none; valid until the next Compile or Clear. ownOnly: of the program alone.
    const ScriptRoutine* Find(const QString& name, bool ownOnly) const;

    // A variable, a constant or the result of a routine without parameters. Null when there is none.
    ScriptValue Var(const QString& name);
    // Converts as an assignment does. Every variable of that name gets the value: that of the text, those of its units
    // and the registered one, which is added when there is none at all. EScript when the name is a constant or routine.
    void SetVar(const QString& name, const ScriptValue& value);
    ScriptType VarType(const QString& name) const; // as declared; stNone when there is none; runs nothing

    // From now on handler answers the calls of a function (className '') or of all members of that name, in this Script
    // alone; what is registered later included. Nothing happens when nobody calls it.
    void Replace(const QString& className, const QString& member, ScriptHandler handler);

    // The innermost script line that the last error left; '' when there was none.
    QString FailUnit() const;
    QString FailPosition() const;

private:
    friend class ScriptCall;
    friend class ScriptMachine;
    std::unique_ptr<class ScriptMachine> FMachine;
};
