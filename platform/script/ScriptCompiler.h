// Turns the tree of a script into a program. Names are settled here, once: to a register, a global, a constant or
// something that the host registered.
#pragma once

#include "platform/script/ScriptParser.h"
#include "platform/script/ScriptProgram.h"

#include <QHash>
#include <unordered_map>

class ScriptCompiler {
public:
    using TUnits = std::function<std::optional<QString>(const QString& name)>;
    // strict: the first warning is an error.
    ScriptCompiler(const ScriptNamesInScope& names, const TUnits& units, bool strict);
    ~ScriptCompiler();

    std::shared_ptr<ScriptProgram> Program(const QString& text);
    // A program whose Main returns the value of the expression. It uses the globals and routines of outer, if any.
    std::shared_ptr<ScriptProgram> Expression(const QString& text, const ScriptProgram* outer);

private:
    // What a name means at some place.
    struct TSymbol {
        enum EKind : quint8 {
            sNone,
            sLocal,
            sGlobal,
            sConstant,
            sHost,
            sRoutine,
            sFunction,
            sClass,
            sType
        } Kind = sNone;
        bool ReadOnly = false;
        bool ByRef = false; // a var parameter: its register stands for the variable
        int Index = -1;     // register, global, registered variable or routine
        int Level = 0;      // of the routine that has the local
        const ScriptTypeInfo* Type = nullptr;
        const ScriptValue* Value = nullptr;
        const ScriptFunction* Function = nullptr;
        const ScriptClassBase* Class = nullptr;

        bool IsVariable() const { return Kind == sLocal || Kind == sGlobal || Kind == sHost; }
    };
    using TNames = std::unordered_map<int, TSymbol>;

    // Where a value is while code is made for what uses it.
    struct TOperand {
        enum EKind : quint8 { Value, Variable, Temp } Kind = Value;
        int Register = -1;
        const ScriptValue* Constant = nullptr;
        const ScriptTypeInfo* Type = nullptr; // as declared; null when unknown
    };

    // Something that can be assigned to, with what finds it already computed.
    struct TPlace {
        enum EKind : quint8 { Element, TempElement, Member } Kind = Element;
        int Base = -1;  // Element: the container; Member: the object, arguments behind it
        int First = -1; // Element: the first index
        int Count = 0;  // of indexes or arguments
        int Name = -1;  // of the member
        int Place = 0;
        bool Quiet = false; // a member that cannot be written is left alone
    };

    struct TWith {
        int Register;
        const ScriptClassBase* Class; // null when unknown until the script runs
    };
    struct TControl { // what "break", "continue" and "exit" leave
        bool Loop;
        std::vector<int> Breaks, Continues; // jumps to be directed when the end is known
        int Register = -1;                  // of a "finally"
        std::vector<int> Runs;
    };
    struct TScope { // the routine whose code is being made
        TScope* Outer = nullptr;
        int Routine = -1; // -1: main blocks and first values, whose registers are the globals; -2: an expression
        int Level = 0;
        int Unit = 0;
        int Result = -1;
        bool HasNested = false;
        TNames Names;
        int Top = 0, Size = 0; // registers in use, registers needed
        std::vector<TWith> Withs;
        std::vector<TControl> Controls;
        std::vector<int> Exits;  // of a main block
        std::vector<int> Caught; // registers with message and class of the error, one pair for each "except" around
    };
    struct TUnit {
        ScriptNode* Tree = nullptr;
        std::vector<int> Uses;
        std::vector<int> Sought; // where its names are sought: itself, its units, theirs
        TNames Names;
    };
    struct TRoutine {
        ScriptNode *Head = nullptr, *Body = nullptr;
    };

    // Units and declarations (ScriptCompiler.cpp)
    int AddSource(const QString& name, const QString& text);
    void LoadUnits(int unit);
    void DeclareGlobals(int unit);
    int DeclareRoutine(ScriptNode* node, int unit, int level, TNames& names);
    void CompileFirstValues(int unit);
    void CompileDefaults(ScriptNode* node);
    void CompileMains();
    void CompileRoutine(int routine, TScope* outer);
    void CompileLocals(ScriptNode* declarations, TScope& scope);
    void FirstValueOf(const ScriptNode* declared, const ScriptTypeInfo& type, int into, int place);
    void FirstBounds(const TScope& scope);
    const ScriptTypeInfo* TypeOf(const ScriptNode* type);
    const ScriptTypeInfo* Keep(const ScriptTypeInfo& type) { return &FTypes.emplace_back(type); }
    std::shared_ptr<ScriptProgram> Finish();

    // Names
    TSymbol Find(int name, bool call);
    TSymbol FindGlobal(int name, bool call);
    TSymbol FindHost(int name, bool call);
    TSymbol FindInOuter(int name, bool call); // of an expression
    const ScriptClassBase* ClassOf(const ScriptTypeInfo* type) const;
    const ScriptFunction* MemberOf(const ScriptClassBase* scriptClass, int name) const;
    int FunctionImport(const ScriptFunction* function, const ScriptClassBase* scriptClass = nullptr);
    int MemberSite(int name);

    // Code
    int Emit(ScriptOp op, int t, int a, int b, int c, int place);
    int EmitLong(ScriptOp op, int t, int a, int d, int place);
    int EmitJump(ScriptOp op, int t, int a, int b, int place); // two instructions; the second one is to be directed
    void Direct(int jump, int to) {
        FProgram->Code[std::size_t(jump)].D = to - jump - 1;
        FLabel = std::max(FLabel, to);
    }
    void Direct(const std::vector<int>& jumps, int to) {
        for (int jump : jumps) Direct(jump, to);
    }
    int Here() const { return int(FProgram->Code.size()); }
    int Temp(int place);
    int Constant(const ScriptValue& value);
    void Put(const TOperand& value, int into, int place); // Register(into) = value, unconverted
    int Register(const TOperand& value, int place);       // loads constants into a temporary
    void Convert(int reg, const TOperand& value, const ScriptTypeInfo* type, int from, int place);
    [[noreturn]] void Fail(int place, const QString& message) const;
    void Warn(int place, const QString& message);
    void CheckCount(const QString& name, int count, int required, int most, int place) const; // of a call's arguments
    void CheckTypes(ScriptType to, const ScriptTypeInfo* from, int place);
    void CheckNesting(int place) const;

    // Statements (ScriptStatements.cpp)
    void Statement(ScriptNode* node);
    void Assign(ScriptNode* node);
    void AssignVariable(const TSymbol& symbol, ScriptNode* value, int place);
    void StoreName(ScriptNode* target, int value);
    bool Append(const TSymbol& symbol, ScriptNode* target, ScriptNode* value, int place);
    void If(ScriptNode* node);
    void Case(ScriptNode* node);
    void While(ScriptNode* node);
    void Repeat(ScriptNode* node);
    void For(ScriptNode* node);
    void With(ScriptNode* node);
    void Try(ScriptNode* node);
    void Leave(ScriptNode* node); // break, continue, exit
    void RunFinally(TControl& control, int place);

    // Expressions (ScriptExpressions.cpp). into: the register that shall hold the result, -1: anywhere. Temporaries are
    // a stack: a result in one lies on top of those that were in use before. Only the last instruction writes to into.
    using TNodes = std::vector<ScriptNode*>;
    TOperand Evaluate(ScriptNode* node, int into = -1);
    void EvaluateTo(ScriptNode* node, int into); // unconverted
    TOperand Read(const TSymbol& symbol, int into, int place);
    TOperand Deliver(int from, int mark, int into, const ScriptTypeInfo* type, int place);
    TOperand Unary(ScriptNode* node, int into);
    TOperand Binary(ScriptNode* node, int into);
    TOperand Operate(ScriptNode* node, TOperand left, int mark, int into);
    TOperand Decide(ScriptNode* node, TOperand left, int mark); // and, or
    // The sum of first and the right operands of chain[from - 1], chain[from - 2] ... appendTo: a register that stands for
    // the variable that is first and gets the sum.
    TOperand Sum(const TNodes& chain, std::size_t from, std::size_t count, TOperand first, int mark, int into,
                 int appendTo = -1);
    TOperand List(ScriptNode* node, int into);
    TOperand Index(ScriptNode* node, int into);
    std::optional<ScriptValue> Fold(ScriptNode* node); // the value of a constant expression
    void Jump(ScriptNode* condition, bool when, std::vector<int>& jumps);
    bool IsBoolean(ScriptNode* node);
    bool IsText(ScriptNode* node);
    enum ERuns : quint8 { Unknown, Nothing, Code, References }; // what evaluating may run or change
    ERuns Runs(ScriptNode* node);
    ERuns RunsCall(ScriptNode* node);
    bool MayChange(const TOperand& variable, ScriptNode* by);

    // Calls and targets (ScriptCalls.cpp)
    struct TArgument { // an element or member given to a var parameter: its copy, written back after the call
        ScriptNode* Node;
        TPlace Place;
        int Copy;
    };
    static TNodes NodesOf(ScriptNode* first);
    TOperand Named(int name, const TNodes& args, bool call, int place, int into);
    TOperand NamedWith(int name, const TNodes& args, bool call, int place);
    bool MayBeMember(int name) const; // of an object named by "with"
    TOperand Call(ScriptNode* node, int into);
    TOperand CallSymbol(const TSymbol& symbol, int name, const TNodes& args, int place, int into);
    TOperand CallRoutine(int routine, const TNodes& args, int place, int into);
    TOperand CallFunction(const ScriptFunction* function, const ScriptClassBase* constructed, const TNodes& args,
                          int place, int into);
    TOperand ConvertTo(const TSymbol& type, const TNodes& args, int place, int into);
    TOperand Member(ScriptNode* object, int name, const TNodes& args, bool call, int place, int into);
    TOperand WithMember(const TWith& with, int name, const TNodes& args, bool call, int place, int into);
    TOperand CallMember(int base, int mark, const ScriptClassBase* scriptClass, int name, const TNodes& args, bool call,
                        int place, int into);
    void EmitRoutineCall(int routine, int base, int count, int place); // arguments are there; adds defaults
    const ScriptRoutineCode& RoutineAt(int routine) const;
    struct TParam { // what a routine declares for an argument
        ScriptType Type = stVariant;
        quint8 Conv = cvNone;
        bool ByRef = false;
    };
    using TParams = std::function<TParam(int)>;
    static TParams ParamsOf(const ScriptFunction* function); // null: anything goes
    TParams ParamsOf(int routine) const;
    std::vector<TArgument> TakeOut(const TNodes& args, const TParams& params);
    void PutBack(const std::vector<TArgument>& taken);
    // Code that follows the instructions since "from" also when they raise; "way" is a register below theirs.
    void AlsoAfterError(int from, int way, int place, const std::function<void()>& code);
    // Evaluates them into the next registers; their number. What a host function gets is only lent to it.
    enum ELend : quint8 { LendNothing, LendConstants, LendVariables };
    int Arguments(const TNodes& args, const TParams& params, const std::vector<TArgument>& taken = {},
                  ELend lend = LendNothing);

    std::optional<TSymbol> VariableOf(ScriptNode* node); // when the expression is a plain variable that may change
    void Refer(const TSymbol& symbol, int into, int place);
    bool IsRegister(const TSymbol& symbol) const; // of the running frame
    TPlace Locate(ScriptNode* node);
    void Load(const TPlace& place, int into);
    void Store(const TPlace& place, int value); // value: a temporary, taken
    void StoreVariable(const TSymbol& symbol, int value, int place);

    const ScriptNamesInScope& FNames;
    const TUnits& FUnitSource;
    bool FStrict;
    const ScriptProgram* FOuter = nullptr;
    std::shared_ptr<ScriptProgram> FProgram;
    ScriptTree FTree;
    std::deque<ScriptTypeInfo> FTypes;
    std::vector<TUnit> FUnits;
    std::vector<int> FOrder; // units as they run, the main text last
    std::vector<TRoutine> FRoutines;
    std::unordered_map<int, TSymbol> FHosts[2];
    std::unordered_map<const ScriptFunction*, int> FFunctionImports;
    std::unordered_map<int, int> FVariableImports;
    QHash<QString, int> FTextConstants;
    std::unordered_map<quint64, int> FNumberConstants[8];
    TScope* FScope = nullptr;
    int FUnit = 0;
    int FLabel = 0; // the last place that a jump goes to: what stands before it is not the only way there
};
