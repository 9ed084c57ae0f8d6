// The host's view of a script: everything is done by the machine behind it.
#include "platform/script/Script.h"

#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptMachine.h"

// ---- Errors

EScript::EScript(const QString& message, const QString& unit, int line, int column)
    : Exception(message), FUnit(unit), FLine(line), FColumn(column) {}

QString EScript::ClassName() const { return u"EScript"_s; }
QString EScript::Position() const { return FLine > 0 ? u"%1:%2"_s.arg(FLine).arg(FColumn) : QString(); }
QString EScriptStopped::ClassName() const { return u"EScriptStopped"_s; }

// ---- Calls of host functions

const QString& ScriptCall::Name() const { return FFunction.Upper; }
void* ScriptCall::ModuleObject(const std::type_info& type) const {
    // The machine of the calling script is asked, so the object belongs to that script, and the
    // type has to be the one named in Module<M>, which casts the pointer back without a check.
    return FCaller.FMachine->ModuleObject(FFunction.Module, type);
}

QString ScriptCall::Unit() const {
    QString unit;
    // CallPlace fills the unit and returns the place in it, which is not needed here. Position
    // makes the same call and drops the unit.
    FCaller.FMachine->CallPlace(unit);
    return unit;
}

QString ScriptCall::Position() const {
    QString unit;
    ScriptSource::TPlace place = FCaller.FMachine->CallPlace(unit);
    return place.Line > 0 ? u"%1:%2"_s.arg(place.Line).arg(place.Column) : QString();
}

// ---- Scripts

Script::Script() {
    // The declarations are prepared before the machine is made, which is handed the script's own
    // names along with the script.
    ScriptNamesInScope::Prepare();
    FMachine = std::make_unique<ScriptMachine>(*this, *FNames);
}
// Defined here, where ScriptMachine is a complete type: the header only declares it, and
// unique_ptr could not delete it there.
Script::~Script() = default;

void Script::Clear() {
    // The machine goes first. It raises when the script is running, and the names are then still
    // untouched. They are emptied in place, so FNames stays the object that the machine was given.
    FMachine->Clear();
    *FNames = TNames();
}

void Script::SetUnits(std::function<std::optional<QString>(const QString& name)> source) {
    FMachine->Units = std::move(source);
}
void Script::SetValues(std::function<std::optional<ScriptValue>(const QString& name)> source) {
    FMachine->Values = std::move(source);
}
void Script::SetFormats(const TFormatSettings& formats) { FMachine->Formats = formats; }
const TFormatSettings& Script::Formats() const { return FMachine->Formats; }
void Script::SetMaskFloatErrors(bool mask) { FMachine->MaskFloatErrors = mask; }
void Script::SetStrict(bool strict) { FMachine->Strict = strict; }
void Script::SetLimits(const ScriptLimits& limits) { FMachine->Limits = limits; }
void Script::Cancel() { FMachine->Cancel(); }

void Script::Compile(const QString& text) { FMachine->Compile(text); }
const QStringList& Script::Warnings() const { return FMachine->Warnings; }
void Script::Run() { FMachine->Run(); }
ScriptValue Script::Call(const QString& name, const std::vector<ScriptValue>& args) {
    return FMachine->Call(name, args);
}
ScriptValue Script::Call(const ScriptRoutine& routine, const std::vector<ScriptValue>& args) {
    return FMachine->Call(routine, args);
}
ScriptValue Script::Evaluate(const QString& expression) { return FMachine->Evaluate(expression); }

const ScriptRoutine* Script::Find(const QString& name, bool ownOnly) const { return FMachine->Find(name, ownOnly); }
ScriptValue Script::Var(const QString& name) { return FMachine->Var(name); }
void Script::SetVar(const QString& name, const ScriptValue& value) { FMachine->SetVar(name, value); }
ScriptType Script::VarType(const QString& name) const { return FMachine->VarType(name); }
void Script::Replace(const QString& className, const QString& member, ScriptHandler handler) {
    FMachine->Replace(className, member, std::move(handler));
}

QString Script::FailUnit() const { return FMachine->FailUnit; }
QString Script::FailPosition() const { return FMachine->FailPosition; }
