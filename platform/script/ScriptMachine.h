// Runs programs. One machine belongs to one Script and holds its program's globals, its stack and the objects it made.
//
// Frames lie on a stack of blocks that never move, so references to variables stay good. The first block begins with the
// globals and the registers of the main blocks. Calls between routines stay inside Loop; only a host function that calls
// the script again makes a second Loop on the thread's own stack.
#pragma once

#include "platform/script/Script.h"
#include "platform/script/ScriptProgram.h"

#include <QHash>
#include <atomic>
#include <exception>
#include <typeindex>
#include <unordered_map>

class ScriptMachine : public ScriptContext {
public:
    ScriptMachine(Script& owner, ScriptRegistry::TNames& names);
    ~ScriptMachine();
    static ScriptMachine& Of(Script& script) { return *script.FMachine; }

    // What Script offers; see there.
    void Clear();
    void Compile(const QString& text);
    void Run();
    ScriptValue Call(const QString& name, const std::vector<ScriptValue>& args);
    ScriptValue Call(const ScriptRoutine& routine, const std::vector<ScriptValue>& args);
    ScriptValue Evaluate(const QString& expression);
    const ScriptRoutine* Find(const QString& name, bool ownOnly);
    ScriptValue Var(const QString& name);
    void SetVar(const QString& name, const ScriptValue& value);
    ScriptType VarType(const QString& name) const;
    void Replace(const QString& className, const QString& member, ScriptHandler handler);
    void Cancel() { FCancelled = true; }
    void CheckResting() const; // raises an Exception while the script runs

    std::function<std::optional<QString>(const QString&)> Units;
    std::function<std::optional<ScriptValue>(const QString&)> Values;
    ScriptLimits Limits;
    bool Strict = false;
    QStringList Warnings;
    QString FailUnit, FailPosition;

    // For ScriptCall and the functions of the language.
    void* ModuleObject(const ScriptModule* module, const std::type_info& type);
    ScriptSource::TPlace CallPlace(QString& unit) const; // line 0 when the host called
    QString ClassNameOf(const ScriptVisible* object);
    void Free(const ScriptVisible* object); // when the script made it
    // An object that stands for a part of another one, such as the lines of a query: made once, kept until Clear.
    ScriptVisible* PartOf(const ScriptVisible& whole, const std::function<std::shared_ptr<ScriptVisible>()>& make);
    static ScriptValue& Target(ScriptValue& v) { return v.FKind == ScriptValue::kVariable ? *v.FRef : v; }

private:
    struct TSite { // where a program uses a member: what it was last time
        const std::type_info* Type = nullptr;
        const ScriptFunction* Member = nullptr;
    };
    struct TBound { // a program with what it needs of this script
        std::shared_ptr<const ScriptProgram> Program;
        const ScriptIns* Code = nullptr;
        const ScriptValue* Constants = nullptr;
        ScriptValue* Globals = nullptr;
        TBound* Callee = nullptr; // whose routines it calls
        std::vector<const ScriptFunction*> Functions;
        std::vector<ScriptVariable*> Variables;
        std::vector<TSite> Sites;
    };
    struct TFrame {
        ScriptValue* Base; // its registers
        int Size;
        int Globals; // the first ones, when these are the program's globals
        int Up;      // the frame of the routine around this one
        TBound* Bound;
        const ScriptIns* Return; // null: back to the host
        ScriptValue* Top;        // where the next frame may begin, unless it begins among this one's registers
        ScriptValue* Limit;      // end of the block; null: the next frame must begin at Top
        int Block;
    };
    struct TBlock {
        std::unique_ptr<ScriptValue[]> Values;
        int Size;
    };
    struct TReplacement {
        QString Class, Member;
        ScriptHandler Handler;
        std::vector<std::pair<const ScriptFunction*, std::unique_ptr<ScriptFunction>>> Copies; // with that handler
    };

    // Programs
    void Bind(std::shared_ptr<const ScriptProgram> program);
    void Connect(TBound& bound); // looks the registered names up
    void Unbind();
    void ConnectAgain(); // after registrations
    const ScriptFunction* Effective(const ScriptFunction* function, const ScriptClassBase* owner,
                                    const ScriptClassBase* asked);

    // Running
    void BeginRun(); // of what the host asks for, unless it runs within another run
    TFrame& PushFrame(TBound& bound, int size);
    void PopFrame();
    void PlaceFrame(const ScriptRoutineCode& routine, ScriptValue*& base,
                    TFrame& frame);               // one that does not fit in place
    ScriptValue* FindPlace(int size, int& block); // at or behind the top of the running frame
    void GrowFrames();
    void RunMain(int entry);
    ScriptValue Execute(const ScriptIns* entry); // of the frame just pushed
    ScriptValue Loop();
    void Recover(std::exception_ptr error, std::size_t entry); // goes on at a handler, or leaves with the error
    [[noreturn]] void RaiseAgain(const ScriptValue* finally);
    ScriptValue CallRoutine(int routine, const std::vector<ScriptValue>& args);
    ScriptValue CallFunction(const ScriptFunction& function, const std::vector<ScriptValue>& args);

    // Limits
    void Poll();
    void FindRoom(qint64 bytes) override;
    qint64 Held(bool exact) const;
    [[noreturn]] void Stop(const char* reason);

    // Instructions that take longer
    void CallHost(ScriptIns i, ScriptValue* registers);
    ScriptValue Invoke(const ScriptFunction& function, const ScriptHandler& handler, ScriptValue* args, int count,
                       ScriptVisible* self);
    ScriptValue Answer(const ScriptFunction& function, const ScriptHandler& handler, ScriptValue* args, int count,
                       ScriptVisible* self);
    ScriptValue Construct(const ScriptFunction& function, ScriptCall& call);
    void Concat(const ScriptIns* i, ScriptValue* registers, const ScriptValue* constants);
    void GetMember(ScriptIns i, ScriptValue* registers);
    void SetMember(ScriptIns i, ScriptValue* registers);
    ScriptValue ReadMember(const ScriptFunction& member, ScriptVisible* self, ScriptValue* args, int count, bool call);
    ScriptVisible& ObjectFor(const ScriptValue& value, int site); // raises "Object is nil"
    ScriptValue Letter(const ScriptValue& text, const ScriptValue& index);
    ScriptValue GetItem(const ScriptValue& container, const ScriptValue* indexes, int count);
    void SetItem(ScriptValue& container, const ScriptValue* indexes, int count, ScriptValue&& value, bool objectOnly);
    void SetDefault(const ScriptValue& object, const ScriptValue* indexes, int count, ScriptValue&& value);
    void MakeList(ScriptValue* items, int count); // the list takes the place of the first
    void MakeArray(ScriptValue* bounds, int dimensions, quint8 elem);
    ScriptValue ReportValue(const QString& name);
    const ScriptFunction* MemberOf(const ScriptVisible& object, QStringView name);
    const ScriptFunction* DefaultOf(const ScriptVisible& object);
    const ScriptFunction* MemberAt(int site, const ScriptVisible& object);
    const std::vector<const ScriptClassBase*>& ClassesOf(const ScriptVisible& object);
    bool IsInstance(const ScriptValue& value, QStringView className);

    static bool Keeps(quint16 kept, const ScriptValue& v) { return kept >> v.FKind & 1; }
    static const ScriptValue& Target(const ScriptValue& v) { return v.FKind == ScriptValue::kVariable ? *v.FRef : v; }
    static void Raw(ScriptValue& to, const ScriptValue& from) { // a copy, kVariable as it is
        bool shared = from.FKind >= ScriptValue::kText;
        if (shared) from.Share();
        if (to.FKind >= ScriptValue::kText) to.Release();
        to.FInt = from.FInt;
        to.FKind = from.FKind;
        to.FNote = shared ? 0 : from.FNote;
    }
    static void Refer(ScriptValue& to, ScriptValue& variable, quint8 conv) {
        if (to.FKind >= ScriptValue::kText) to.Release();
        to.FRef = &variable;
        to.FKind = ScriptValue::kVariable;
        to.FNote = conv;
    }
    static void Lend(ScriptValue& to, const ScriptValue& from, quint8 note) {
        if (to.FKind >= ScriptValue::kText) to.Release();
        to.FInt = from.FInt;
        to.FKind = from.FKind;
        to.FNote = from.FKind >= ScriptValue::kText ? note : 0;
    }
    static void Clean(ScriptValue* from, ScriptValue* to) {
        for (; from < to; ++from) {
            if (from->FKind < ScriptValue::kText) continue;
            from->Release();
            from->FKind = ScriptValue::kNull;
        }
    }

    Script& FOwner;
    ScriptRegistry::TNames& FRegistry;
    ScriptNamesInScope FNames;
    std::unique_ptr<TBound> FMain;
    QHash<QString, std::shared_ptr<TBound>> FExpressions;
    std::unordered_map<int, std::unique_ptr<ScriptRoutine>> FRoutines; // as Find gave them
    std::unordered_map<const ScriptRoutine*, int> FRoutineNumbers;
    qsizetype FConnected = 0; // length of the signatures when names were looked up
    TSite FDefault;           // the default property used last
    std::vector<std::unique_ptr<TReplacement>> FReplacements;
    std::vector<std::unique_ptr<TReplacement>> FReplacedBefore; // may be running still
    std::unordered_map<std::type_index, std::vector<const ScriptClassBase*>> FClasses;
    std::vector<std::pair<const ScriptModule*, std::shared_ptr<void>>> FModules;
    std::unordered_map<const ScriptVisible*, std::shared_ptr<ScriptVisible>> FObjects; // made by the script
    std::unordered_map<quint64, std::shared_ptr<ScriptVisible>> FParts;                // by the handle of the whole

    std::vector<TBlock> FStack;
    ScriptValue FLetters[128];      // texts of one letter, made when first needed
    std::vector<TFrame> FFrames;    // FFrame points into it
    TFrame* FFrame = nullptr;       // the running one; FFrames.data() is below all
    const ScriptIns* FIp = nullptr; // behind the instruction that may fail or call out
    bool FInHost = false;
    int FHostCalls = 0;

    qint64 FSteps = 0, FInterval = 0;
    std::chrono::steady_clock::time_point FDeadline;
    std::atomic<bool> FCancelled{false};

    struct TError { // and where it arose
        std::exception_ptr Error;
        QString Unit, Position;
        QString Text, Class;
    };
    TError FError;                                           // the last one
    std::unordered_map<const ScriptValue*, TError> FPending; // on their way, by the register of the "finally" part
};
