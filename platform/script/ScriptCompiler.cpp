// Compiling a script: its texts, declarations and names. Statements and expressions have sources of their own.
#include "platform/script/ScriptCompiler.h"

#include "platform/script/ScriptStack.h"

#include <limits>

namespace {
// The globals at the start of main's frame stop at this number. Temp lets a frame grow 2000
// further, to 62000, which is still below the 65535 that Emit accepts.
constexpr int MostRegisters = 60000; // in a frame; operands have 16 bits

// The table is static because symbols of untyped constants keep pointers into it.
const ScriptTypeInfo& TypeOfValue(const ScriptValue& value) {
    static const ScriptTypeInfo types[] = {{stVariant, cvNone, {}}, {stBoolean, cvBool, {}},  {stInteger, cvInt, {}},
                                           {stFloat, cvReal, {}},   {stDateTime, cvDate, {}}, {stString, cvText, {}}};
    switch (value.Kind()) {
    case ScriptValue::kBool: return types[1];
    case ScriptValue::kInt: return types[2];
    case ScriptValue::kReal: return types[3];
    case ScriptValue::kDate: return types[4];
    case ScriptValue::kText: return types[5];
    default: return types[0];
    }
}
} // namespace

ScriptCompiler::ScriptCompiler(const ScriptNamesInScope& names, const TUnits& units, bool strict)
    : FNames(names), FUnitSource(units), FStrict(strict), FProgram(std::make_shared<ScriptProgram>()) {}
ScriptCompiler::~ScriptCompiler() = default;

// Works in passes: all units are read, then the global names declared, then code is emitted for
// first values, main blocks and routines. As names come first, a body can call a routine that
// stands further down.
std::shared_ptr<ScriptProgram> ScriptCompiler::Program(const QString& text) {
    AddSource({}, text);
    LoadUnits(0);
    // Finds the order in which a unit looks for names: itself, then the units it uses, the last
    // named first, then the units of those. If main uses A and B, A uses C and B uses D, the order
    // for main is main, B, A, D, C.
    for (std::size_t unit = 0; unit < FUnits.size(); ++unit) {
        std::vector<int>& sought = FUnits[unit].Sought;
        sought = {int(unit)};
        for (std::size_t i = 0; i < sought.size(); ++i) {
            const std::vector<int>& uses = FUnits[std::size_t(sought[i])].Uses;
            for (auto used = uses.rbegin(); used != uses.rend(); ++used)
                if (std::find(sought.begin(), sought.end(), *used) == sought.end()) sought.push_back(*used);
        }
    }

    TScope main;
    FScope = &main;
    for (int unit : FOrder) DeclareGlobals(unit);
    // Globals are the first registers of the main frame, so a global's index is its register there
    // and temporaries start behind them.
    main.Top = main.Size = int(FProgram->Globals.size());
    for (int unit : FOrder) CompileFirstValues(unit);
    Emit(opReturn, 0, 0, 0, 0, 0);
    CompileMains();
    FProgram->MainSize = main.Size;
    FScope = nullptr;
    // The size is read anew in each turn, since compiling a routine may add nested ones. Those
    // have a level above 1 and are skipped: CompileLocals compiles them while the scope around
    // them still exists.
    for (std::size_t i = 0; i < FRoutines.size(); ++i)
        if (FProgram->Routines[i].Level == 1) CompileRoutine(int(i), nullptr);
    return Finish();
}

std::shared_ptr<ScriptProgram> ScriptCompiler::Expression(const QString& text, const ScriptProgram* outer) {
    FOuter = outer;
    AddSource({}, text);
    // Set by hand, as LoadUnits and the search in Program do not run here, yet FindGlobal and
    // Finish read this list.
    FUnits[0].Sought = {0};
    ScriptNode* expression = ScriptParser(FProgram->Sources[0], FTree).WholeExpression();
    TScope scope;
    scope.Routine = -2;
    FScope = &scope;
    FProgram->Main = Here();
    // A constant has no register yet, and opReturn needs one; Register loads it.
    int result = Register(Evaluate(expression), expression->Place);
    Emit(opReturn, 1, result, 0, 0, expression->Place);
    FProgram->MainSize = scope.Size;
    FScope = nullptr;
    return Finish();
}

std::shared_ptr<ScriptProgram> ScriptCompiler::Finish() {
    ScriptProgram& p = *FProgram;
    p.UnitsInOrder = FUnits[0].Sought;
    // Bytes is an estimate, not a measurement: 1000 instructions and 10 constants, for instance,
    // add 12640.
    for (const ScriptSource& source : p.Sources) p.Bytes += 2 * source.Text.size() + 4 * qint64(source.Lines.size());
    p.Code.shrink_to_fit();
    p.Places.shrink_to_fit();
    p.Bytes += qint64(p.Code.size()) * 12 + qint64(p.Constants.size()) * 64 +
               qint64(p.Globals.size() + p.Routines.size()) * 200;
    return FProgram;
}

// ---- Units

int ScriptCompiler::AddSource(const QString& name, const QString& text) {
    std::vector<ScriptSource>& sources = FProgram->Sources;
    // Places count through all sources as one range. The extra 1 keeps the end of a text apart
    // from the start of the next: after a first text of 100 characters the second begins at 101.
    qint64 base = sources.empty() ? 0 : sources.back().Base + sources.back().Text.size() + 1;
    if (base + text.size() >= std::numeric_limits<int>::max()) throw EScript(u"Program too large"_s, name, 1, 1);
    sources.emplace_back(name, text, int(base));
    // Sources, FUnits and Names grow together; a unit's number is its index in all three.
    FUnits.emplace_back();
    FProgram->Names.emplace_back();
    return int(sources.size()) - 1;
}

// A unit enters FOrder after the units it loads: if main (0) uses A (1) and A uses B (2), FOrder
// becomes 2, 1, 0. FUnits is indexed afresh throughout, because AddSource in the recursion can
// move its elements.
void ScriptCompiler::LoadUnits(int unit) {
    FUnits[std::size_t(unit)].Tree = ScriptParser(FProgram->Sources[std::size_t(unit)], FTree).Program();
    for (ScriptNode* used = FUnits[std::size_t(unit)].Tree->A; used; used = used->Next) {
        CheckNesting(used->Place);
        const QString name = FTree.Spelling(used->Name);
        int known = -1;
        // Starts at 1, as unit 0 is the main text without a name. A unit still being loaded is
        // found here too, so units that use one another do not recurse without end.
        for (std::size_t i = 1; i < FProgram->Sources.size(); ++i)
            if (SameName(FProgram->Sources[i].Unit, name)) known = int(i);
        if (known < 0) {
            std::optional<QString> text = FUnitSource ? FUnitSource(name) : std::nullopt;
            if (!text) Fail(used->Place, u"Unit not found: %1"_s.arg(name));
            known = AddSource(name, *text);
            LoadUnits(known);
        }
        FUnits[std::size_t(unit)].Uses.push_back(known);
    }
    FOrder.push_back(unit);
}

// ---- Declarations

const ScriptTypeInfo* ScriptCompiler::TypeOf(const ScriptNode* type) {
    // Goes through array types to the element type, whose name is the one to check. An unknown
    // name is a warning, or an error when strict.
    const ScriptNode* item = type;
    while (item->Flag) item = item->A;
    if (!FNames.Type(FTree.Spelling(item->Name)))
        Warn(item->Place, u"Unknown type: %1"_s.arg(FTree.Spelling(item->Name)));
    return Keep(ScriptTypeOf(type, FTree, FNames));
}

// Emits no code for initial values; that waits for CompileFirstValues, when the names of all units
// are known. The names also go into FProgram->Names, where expressions compiled later find them.
void ScriptCompiler::DeclareGlobals(int unit) {
    FUnit = unit;
    TNames& names = FUnits[std::size_t(unit)].Names;
    ScriptNameMap<ScriptProgram::TName>& published = FProgram->Names[std::size_t(unit)];
    for (ScriptNode* node = FUnits[std::size_t(unit)].Tree->C; node; node = node->Next) {
        const QString& name = FTree.Spelling(node->Name);
        if (node->Kind == nRoutine) {
            int routine = DeclareRoutine(node, unit, 1, names);
            published.At(name) = {ScriptProgram::TName::Routine, routine};
            continue;
        }
        TSymbol symbol;
        symbol.ReadOnly = node->Flag;
        if (node->A) symbol.Type = TypeOf(node->A);
        std::optional<ScriptValue> value = node->Flag ? Fold(node->B) : std::nullopt;
        // KindsKept has one bit for a value kind; shifted down by the kind, the lowest bit tells
        // whether the declared type leaves such a value as it is. Only then is it a constant
        // without a register. Otherwise it becomes a global marked read-only.
        if (value && (!symbol.Type || KindsKept(symbol.Type->Conv) >> value->Kind() & 1)) {
            symbol.Kind = TSymbol::sConstant;
            symbol.Value = FTree.Keep(*value);
            if (!symbol.Type) symbol.Type = &TypeOfValue(*value);
            published.At(name) = {ScriptProgram::TName::Constant, Constant(*value)};
        } else {
            if (FProgram->Globals.size() >= MostRegisters) Fail(node->Place, u"Program too large"_s);
            symbol.Kind = TSymbol::sGlobal;
            symbol.Index = int(FProgram->Globals.size());
            if (!symbol.Type) symbol.Type = Keep({});
            FProgram->Globals.push_back({name, *symbol.Type, node->Flag});
            published.At(name) = {ScriptProgram::TName::Global, symbol.Index};
        }
        // Entered only now, so a constant folded above still sees an earlier meaning of its own
        // name. A second declaration replaces the first.
        names[node->Name] = symbol;
    }
}

// Returns the routine's number. A forward heading and its body share one; a name whose routine
// already has a body gets a new number.
int ScriptCompiler::DeclareRoutine(ScriptNode* node, int unit, int level, TNames& names) {
    TSymbol& symbol = names[node->Name];
    // The body of a routine declared "forward" may leave the parameters out.
    if (symbol.Kind == TSymbol::sRoutine && !FRoutines[std::size_t(symbol.Index)].Body && node->D) {
        TRoutine& known = FRoutines[std::size_t(symbol.Index)];
        known.Body = node;
        // The body repeats neither parameters nor result, so the earlier heading stays in force.
        // Otherwise the table below is made anew from this node.
        if (!node->A && !node->B) return symbol.Index;
        known.Head = node;
    } else {
        symbol = {};
        symbol.Kind = TSymbol::sRoutine;
        symbol.ReadOnly = true;
        symbol.Index = int(FRoutines.size());
        FRoutines.push_back({node, node->D ? node : nullptr});
        FProgram->Routines.emplace_back();
    }
    int index = symbol.Index;
    ScriptRoutineCode code;
    code.Name = FTree.Spelling(node->Name);
    code.Unit = unit;
    code.Level = level;
    code.Function = node->Flag || node->B;
    if (node->B) code.Type = *TypeOf(node->B);
    for (ScriptNode* p = node->A; p; p = p->Next) {
        ScriptRoutineCode::TParam param;
        param.Name = FTree.Spelling(p->Name);
        if (p->A) param.Type = *TypeOf(p->A);
        param.ByRef = p->Flag;
        param.Kept = param.ByRef ? 0xffff : KindsKept(param.Type.Conv);
        if (!p->B) {
            // Counts up to the last parameter without a default: with (A; B = 1; C) it becomes 1
            // at A and 3 at C.
            code.Required = int(code.Params.size()) + 1;
        } else if (std::optional<ScriptValue> value = Fold(p->B)) {
            param.Constant = Constant(*value);
        } else {
            // A default that cannot be computed now gets a nameless global, filled once with the
            // first values. A nested routine's default could need locals of the routine around it,
            // which do not exist then, so this is for level 1 only.
            if (level > 1 || FProgram->Globals.size() >= MostRegisters) Fail(p->B->Place, u"Not a constant"_s);
            param.Global = int(FProgram->Globals.size()); // computed with the first values
            FProgram->Globals.push_back({QString(), param.Type, true});
        }
        code.Params.push_back(std::move(param));
    }
    if (code.Params.size() > 250) Fail(node->Place, u"Too many parameters: %1"_s.arg(code.Name));
    FProgram->Routines[std::size_t(index)] = std::move(code);
    return index;
}

// Emits the code that puts the first value of a declared type into a register of the running frame.
void ScriptCompiler::FirstValueOf(const ScriptNode* declared, const ScriptTypeInfo& type, int into, int place) {
    // The bounds must lie side by side from mark, a low and a high for a dimension, since
    // opNewArray gets only mark and the number of dimensions. For array[1..5] of array[3] the
    // registers hold 1, 5, 0, 2 and dimensions is 2.
    int mark = FScope->Top, dimensions = 0;
    const ScriptNode* item = declared;
    for (; item && item->Flag && item->B; item = item->A) {
        for (ScriptNode* bounds = item->B; bounds; bounds = bounds->Next, ++dimensions) {
            int low = Temp(bounds->Place), high = Temp(bounds->Place);
            if (bounds->Kind == nRange) {
                EvaluateTo(bounds->A, low);
                EvaluateTo(bounds->B, high);
            } else { // array[n]: 0 to n - 1
                Put({TOperand::Value, -1, FTree.Keep(0)}, low, bounds->Place);
                EvaluateTo(bounds, high);
                Emit(opSubtractK, 0, high, high, Constant(1), bounds->Place);
            }
        }
    }
    if (dimensions == 0) {
        EmitLong(opLoad, 0, into, Constant(ScriptOps::FirstValue(type.Conv)), place);
    } else {
        // Takes cvArray off for the dimensions made here, which leaves the conversion of the
        // elements. These are arrays again where inner dimensions have no bounds.
        quint8 elem = type.Conv >= cvArray * dimensions ? quint8(type.Conv - cvArray * dimensions) : 0;
        Emit(opNewArray, elem, mark, dimensions, 0, declared->Place);
        Emit(opTake, 0, into, mark, 0, place);
    }
    FScope->Top = mark;
}

// Emits the code that gives a routine's result and the arguments that it got as values the bounds that it declares.
void ScriptCompiler::FirstBounds(const TScope& scope) {
    const ScriptNode* head = FRoutines[std::size_t(scope.Routine)].Head;
    const ScriptTypeInfo result = FProgram->Routines[std::size_t(scope.Routine)].Type;
    if (scope.Result >= 0 && result.HasBounds()) FirstValueOf(head->B, result, scope.Result, head->Place);
    int i = 0;
    for (const ScriptNode* p = head->A; p; p = p->Next, ++i) {
        const ScriptTypeInfo type = FProgram->Routines[std::size_t(scope.Routine)].Params[std::size_t(i)].Type;
        // An array by reference is the caller's and keeps the bounds that it has.
        if (p->Flag || !type.HasBounds()) continue;
        // Makes an array with the declared bounds, assigns the argument to it through a reference
        // and puts the outcome in the argument's register.
        int declared = Temp(p->Place), reference = Temp(p->Place);
        FirstValueOf(p->A, type, declared, p->Place);
        Emit(opReferLocal, type.Conv, reference, declared, 0, p->Place);
        Emit(opSetBounded, type.Conv, reference, i, 0, p->Place);
        Emit(opTake, 0, i, declared, 0, p->Place);
        FScope->Top = declared;
    }
}

// Goes over the declarations a second time, in their order, so an initial value or a default can
// use the globals above it.
void ScriptCompiler::CompileFirstValues(int unit) {
    FUnit = unit;
    for (ScriptNode* node = FUnits[std::size_t(unit)].Tree->C; node; node = node->Next) {
        if (node->Kind == nRoutine) {
            CompileDefaults(node);
            continue;
        }
        const TSymbol& symbol = FUnits[std::size_t(unit)].Names[node->Name];
        if (symbol.Kind != TSymbol::sGlobal) continue;
        // An array gets its first value, with bounds, even when an initial value follows. Other
        // variables with an initial value are written just once.
        if (!node->B || (node->A && node->A->Flag)) FirstValueOf(node->A, *symbol.Type, symbol.Index, node->Place);
        if (node->B) AssignVariable(symbol, node->B, node->Place);
    }
}

void ScriptCompiler::CompileDefaults(ScriptNode* node) {
    const TSymbol& symbol = FUnits[std::size_t(FUnit)].Names[node->Name];
    // Of a forward heading and its body only one is Head, the node that Params was made from.
    // Going through the other would pair parameters with the wrong entries.
    if (symbol.Kind != TSymbol::sRoutine || FRoutines[std::size_t(symbol.Index)].Head != node) return;
    std::size_t i = 0;
    for (ScriptNode* p = node->A; p; p = p->Next, ++i) {
        int global = FProgram->Routines[std::size_t(symbol.Index)].Params[i].Global;
        if (global >= 0) EvaluateTo(p->B, global);
    }
}

void ScriptCompiler::CompileMains() {
    // The code before this point computes the first values and ends with its own return. Main's
    // block is the last in FOrder and so runs last.
    FProgram->Main = Here();
    for (int unit : FOrder) {
        ScriptNode* block = FUnits[std::size_t(unit)].Tree->D;
        if (!block) continue;
        FUnit = unit;
        Statement(block);
        // An exit leaves only its own block: its jumps lead here, to the next unit's block or to
        // the final return.
        Direct(FScope->Exits, Here());
        FScope->Exits.clear();
    }
    Emit(opReturn, 0, 0, 0, 0, 0);
}

void ScriptCompiler::CompileRoutine(int routine, TScope* outer) {
    // A copy, because nested routines declared in CompileLocals make FRoutines grow and would
    // leave a reference dangling. For the same reason the entry in FProgram->Routines is looked up
    // again after that call.
    const TRoutine source = FRoutines[std::size_t(routine)];
    if (!source.Body) Fail(source.Head->Place, u"Routine without a body: %1"_s.arg(FTree.Spelling(source.Head->Name)));
    CheckNesting(source.Body->Place);
    TScope scope;
    scope.Outer = outer;
    scope.Routine = routine;
    scope.Level = FProgram->Routines[std::size_t(routine)].Level;
    scope.Unit = FUnit = FProgram->Routines[std::size_t(routine)].Unit;
    if (scope.Level > 200) Fail(source.Body->Place, u"Nested too deeply"_s);
    FScope = &scope;

    auto local = [&](int name, int reg, const ScriptTypeInfo* type, bool byRef) {
        TSymbol& symbol = scope.Names[name];
        symbol = {};
        symbol.Kind = TSymbol::sLocal;
        symbol.Index = reg;
        symbol.Level = scope.Level;
        symbol.Type = type;
        symbol.ByRef = byRef;
    };
    const ScriptRoutineCode& head = FProgram->Routines[std::size_t(routine)];
    // The frame holds the parameters, then the result, the locals and the temporaries. For
    // function F(A, B), A is register 0, B is 1, the result 2 and the first local 3.
    scope.Top = int(head.Params.size());
    if (head.Function) {
        scope.Result = scope.Top++;
        const ScriptTypeInfo* type = Keep(head.Type);
        // The result answers to the function's name and to Result. Parameters are entered after
        // this, so one called Result takes the name over.
        local(source.Head->Name, scope.Result, type, false);
        local(FTree.NameNumber(u"Result"), scope.Result, type, false);
        FProgram->Routines[std::size_t(routine)].Result = scope.Result;
    }
    int i = 0;
    for (ScriptNode* p = source.Head->A; p; p = p->Next, ++i) {
        const ScriptRoutineCode::TParam& param = FProgram->Routines[std::size_t(routine)].Params[std::size_t(i)];
        local(p->Name, i, Keep(param.Type), param.ByRef);
    }
    scope.Size = scope.Top;
    CompileLocals(source.Body->C, scope);
    Statement(source.Body->D);
    ScriptRoutineCode& code = FProgram->Routines[std::size_t(routine)];
    // scope.Result is negative in a procedure and would not fit the unsigned operand, so 0 takes
    // its place; code.Function tells whether there is a value.
    Emit(opReturn, code.Function, std::max(scope.Result, 0), 0, 0, source.Body->Place);
    code.Size = std::max(scope.Size, 1); // room for what the caller finds in the first one
    // Nested routines are compiled in the midst of the outer one, which then goes on with its own
    // scope and unit.
    FScope = outer;
    FUnit = outer ? outer->Unit : 0;
}

// Declares all locals, then compiles the nested routines, and only then begins the routine's own
// code at Entry. So nested bodies see the locals declared below them too, and their code does not
// land inside this routine's.
void ScriptCompiler::CompileLocals(ScriptNode* declarations, TScope& scope) {
    // values[k] belongs to register first + k. This holds because the result lies right before the
    // locals and the loop takes a register and adds a value together; another Temp in between
    // would shift the rest.
    int first = scope.Result >= 0 ? scope.Result : scope.Top;
    std::vector<int> nested;
    std::vector<ScriptNode*> computed;
    std::vector<ScriptValue> values;
    if (scope.Result >= 0)
        values.push_back(ScriptOps::FirstValue(FProgram->Routines[std::size_t(scope.Routine)].Type.Conv));
    for (ScriptNode* node = declarations; node; node = node->Next) {
        if (node->Kind == nRoutine) {
            nested.push_back(DeclareRoutine(node, scope.Unit, scope.Level + 1, scope.Names));
            continue;
        }
        TSymbol symbol;
        symbol.ReadOnly = node->Flag;
        symbol.Level = scope.Level;
        symbol.Type = node->A ? TypeOf(node->A) : Keep({});
        std::optional<ScriptValue> value = node->Flag ? Fold(node->B) : std::nullopt;
        if (value && KindsKept(symbol.Type->Conv) >> value->Kind() & 1) {
            symbol.Kind = TSymbol::sConstant;
            symbol.Value = FTree.Keep(*value);
        } else {
            symbol.Kind = TSymbol::sLocal;
            symbol.Index = Temp(node->Place);
            values.push_back(ScriptOps::FirstValue(symbol.Type->Conv));
            if (node->B || (node->A && node->A->Flag && node->A->B)) computed.push_back(node);
        }
        scope.Names[node->Name] = symbol;
    }

    scope.HasNested = !nested.empty();
    // A forward heading and its body give the same number twice, and the routine must be compiled
    // once.
    std::sort(nested.begin(), nested.end());
    nested.erase(std::unique(nested.begin(), nested.end()), nested.end());
    for (int routine : nested) CompileRoutine(routine, &scope);

    FProgram->Routines[std::size_t(scope.Routine)].Entry = Here();
    std::vector<ScriptValue>& constants = FProgram->Constants;
    std::size_t from = constants.size();
    // The values go in as one block and not through Constant, which could give back an older index
    // and break the row that opFirst needs. Where the numbers would not fit 16 bits, single loads
    // do the work.
    if (!values.empty() && from + values.size() < 0xffff) {
        constants.insert(constants.end(), values.begin(), values.end());
        Emit(opFirst, 0, first, int(from), int(values.size()), 0);
    } else {
        for (std::size_t i = 0; i < values.size(); ++i) EmitLong(opLoad, 0, first + int(i), Constant(values[i]), 0);
    }
    FirstBounds(scope);
    // These run after opFirst, which would otherwise overwrite them, and in the order of
    // declaration, so a value can use the locals above it.
    for (ScriptNode* node : computed) {
        TSymbol symbol = scope.Names[node->Name];
        if (node->A && node->A->Flag && node->A->B) FirstValueOf(node->A, *symbol.Type, symbol.Index, node->Place);
        if (node->B) AssignVariable(symbol, node->B, node->Place);
    }
}

// ---- Names

ScriptCompiler::TSymbol ScriptCompiler::Find(int name, bool call) {
    // Searches from the innermost scope outwards. With call set only routines count: inside
    // function F the name F is the result variable, and F(1) passes over it to reach the routine.
    for (TScope* scope = FScope; scope; scope = scope->Outer) {
        auto found = scope->Names.find(name);
        if (found != scope->Names.end() && (!call || found->second.Kind == TSymbol::sRoutine)) return found->second;
    }
    return FindGlobal(name, call);
}

ScriptCompiler::TSymbol ScriptCompiler::FindGlobal(int name, bool call) {
    // An expression sees the program it is compiled against first, then its own unit, then the
    // host's names. Kind is 0 when nothing was found.
    if (FOuter) {
        TSymbol symbol = FindInOuter(name, call);
        if (symbol.Kind) return symbol;
    }
    for (int unit : FUnits[std::size_t(FUnit)].Sought) {
        auto found = FUnits[std::size_t(unit)].Names.find(name);
        if (found != FUnits[std::size_t(unit)].Names.end() && (!call || found->second.Kind == TSymbol::sRoutine))
            return found->second;
    }
    return FindHost(name, call);
}

ScriptCompiler::TSymbol ScriptCompiler::FindInOuter(int name, bool call) {
    TSymbol symbol;
    for (int unit : FOuter->UnitsInOrder) {
        // Sought by spelling, because name numbers belong to one compiler's tree. Value and Type
        // point into the outer program, which must stay alive during this compilation.
        const ScriptProgram::TName* found = FOuter->Names[std::size_t(unit)].Find(FTree.Spelling(name));
        if (!found || (call && found->Kind != ScriptProgram::TName::Routine)) continue;
        symbol.Index = found->Index;
        switch (found->Kind) {
        case ScriptProgram::TName::Routine: symbol.Kind = TSymbol::sRoutine; break;
        case ScriptProgram::TName::Constant:
            symbol.Kind = TSymbol::sConstant;
            symbol.Value = &FOuter->Constants[std::size_t(found->Index)];
            break;
        case ScriptProgram::TName::Global:
            symbol.Kind = TSymbol::sGlobal;
            symbol.Type = &FOuter->Globals[std::size_t(found->Index)].Type;
            break;
        }
        return symbol;
    }
    return symbol;
}

ScriptCompiler::TSymbol ScriptCompiler::FindHost(int name, bool call) {
    // A name is looked up once and kept, even when nothing is found, so a host variable gets a
    // single entry in Variables however often it is used. Calls have a table of their own because
    // they pass over variables.
    auto [place, added] = FHosts[call].try_emplace(name);
    TSymbol& symbol = place->second;
    if (!added) return symbol;
    const QString& spelling = FTree.Spelling(name);
    if (ScriptVariable* variable = call ? nullptr : FNames.Variable(spelling)) {
        symbol.Kind = variable->Fixed ? TSymbol::sConstant : TSymbol::sHost;
        symbol.ReadOnly = variable->Const;
        symbol.Type = Keep(variable->Type);
        // A fixed variable's value is built into the program; others are noted by name and reached
        // by their index in Variables.
        if (variable->Fixed) {
            symbol.Value = FTree.Keep(variable->Value);
        } else {
            symbol.Index = int(FProgram->Variables.size());
            FProgram->Variables.push_back(spelling);
        }
    } else if (const ScriptFunction* function = FNames.Function(spelling)) {
        symbol.Kind = TSymbol::sFunction;
        symbol.Function = function;
        symbol.Type = &function->Result;
    } else if (std::optional<ScriptTypeInfo> type = FNames.Type(spelling)) {
        symbol.Type = Keep(*type);
        symbol.Class = FNames.Class(spelling);
        symbol.Kind = symbol.Class ? TSymbol::sClass : TSymbol::sType;
    }
    return symbol;
}

const ScriptClassBase* ScriptCompiler::ClassOf(const ScriptTypeInfo* type) const {
    return type && type->Type == stClass ? FNames.Class(type->Class) : nullptr;
}

const ScriptFunction* ScriptCompiler::MemberOf(const ScriptClassBase* scriptClass, int name) const {
    return FNames.Member(scriptClass, FTree.Spelling(name));
}

int ScriptCompiler::FunctionImport(const ScriptFunction* function, const ScriptClassBase* scriptClass) {
    // The size passed here is the one before the push, thus the index of the new entry. Later uses
    // of the function share it.
    auto [place, added] = FFunctionImports.try_emplace(function, int(FProgram->Functions.size()));
    if (added) FProgram->Functions.push_back({scriptClass ? scriptClass->Name() : QString(), function->Routine.Name});
    return place->second;
}

int ScriptCompiler::MemberSite(int name) {
    // Not shared, unlike the imports: a name used twice gets two entries.
    FProgram->Members.push_back(FTree.Spelling(name));
    return int(FProgram->Members.size()) - 1;
}

// ---- Code

int ScriptCompiler::Emit(ScriptOp op, int t, int a, int b, int c, int place) {
    // Checked before the casts below would cut the operands to 16 bits. Code and Places grow
    // together, so the place of instruction i is Places[i].
    if (b > 0xffff || c > 0xffff || a > 0xffff || Here() > 50'000'000) Fail(place, u"Program too large"_s);
    ScriptIns ins;
    ins.Op = op, ins.T = quint8(t), ins.A = quint16(a), ins.B = quint16(b), ins.C = quint16(c);
    FProgram->Code.push_back(ins);
    FProgram->Places.push_back(place);
    return Here() - 1;
}

int ScriptCompiler::EmitLong(ScriptOp op, int t, int a, int d, int place) {
    // D takes numbers that may outgrow 16 bits, such as the index of a constant.
    int at = Emit(op, t, a, 0, 0, place);
    FProgram->Code[std::size_t(at)].D = d;
    return at;
}

int ScriptCompiler::EmitJump(ScriptOp op, int t, int a, int b, int place) {
    // The jump follows directly and has no target yet. Its index is returned, not that of this
    // instruction, so the caller can direct it later.
    Emit(op, t, a, b, 0, place);
    return EmitLong(opJump, 0, 0, 0, place);
}

int ScriptCompiler::Temp(int place) {
    // Registers work as a stack: whoever takes them sets Top back when done. Size keeps the
    // highest Top, which the frame must have room for.
    int reg = FScope->Top++;
    if (reg >= MostRegisters + 2000) Fail(place, u"Program too large"_s);
    FScope->Size = std::max(FScope->Size, FScope->Top);
    return reg;
}

int ScriptCompiler::Constant(const ScriptValue& value) {
    std::vector<ScriptValue>& constants = FProgram->Constants;
    int next = int(constants.size());
    if (value.Kind() == ScriptValue::kText) {
        auto known = FTextConstants.constFind(value.ToText());
        if (known != FTextConstants.constEnd()) return *known;
        FTextConstants.insert(value.ToText(), next);
    } else if (value.Kind() != ScriptValue::kArray) {
        // Numbers are compared by their bits within their kind, so the integer 1 and the real 1.0
        // stay apart. -0.0 equals 0 but has its sign bit set and gets an entry of its own. Arrays
        // are not shared at all.
        quint64 bits = 0;
        double real = value.Kind() == ScriptValue::kReal || value.Kind() == ScriptValue::kDate ? value.ToDouble() : 0;
        if (real != 0 || std::signbit(real))
            std::memcpy(&bits, &real, sizeof bits);
        else if (value.Kind() == ScriptValue::kInt || value.Kind() == ScriptValue::kBool)
            bits = quint64(value.ToInt());
        auto [place, added] = FNumberConstants[value.Kind()].try_emplace(bits, next);
        if (!added) return place->second;
    }
    constants.push_back(value);
    return next;
}

void ScriptCompiler::Put(const TOperand& value, int into, int place) {
    // A temporary is used up and can be taken; a variable keeps its value and is copied. A value
    // already in place needs no instruction.
    if (value.Kind == TOperand::Value)
        EmitLong(opLoad, 0, into, Constant(*value.Constant), place);
    else if (value.Register != into)
        Emit(value.Kind == TOperand::Temp ? opTake : opMove, 0, into, value.Register, 0, place);
}

int ScriptCompiler::Register(const TOperand& value, int place) {
    // A variable gives its own register, not a copy, so the caller may only read from it.
    if (value.Kind != TOperand::Value) return value.Register;
    int reg = Temp(place);
    Put(value, reg, place);
    return reg;
}

// Makes the value in the register one of the given type. The code that put it there begins at "from": where its last
// instruction can convert by itself, no other one is added.
void ScriptCompiler::Convert(int reg, const TOperand& value, const ScriptTypeInfo* type, int from, int place) {
    quint8 conv = type ? type->Conv : quint8(cvNone);
    if (KindsKept(conv) == 0xffff) return;
    if (value.Kind == TOperand::Value && KindsKept(conv) >> value.Constant->Kind() & 1) return;
    // If a jump leads to this very point, the value may come from another branch, which a change
    // to the last instruction would leave unconverted. If nothing was emitted since "from", the
    // last instruction belongs to something else.
    if (Here() > from && FLabel != Here()) {
        ScriptIns& last = FProgram->Code.back();
        bool arithmetic = last.Op >= opAdd && last.Op <= opModuloK && (conv == cvInt || conv == cvReal);
        if ((arithmetic || last.Op == opMove || last.Op == opTake) && last.A == reg) {
            last.T = conv;
            return;
        }
    }
    Emit(opConvert, conv, reg, 0, 0, place);
}

void ScriptCompiler::Fail(int place, const QString& message) const { FProgram->SourceAt(place).Fail(place, message); }

void ScriptCompiler::Warn(int place, const QString& message) {
    // Strict turns the warning into an error at the same place. Otherwise the list stops at 1000
    // entries, which read like: Tools 12:5 Unknown type: TFoo. For the main text the unit's name
    // is left out.
    if (FStrict) Fail(place, message);
    if (FProgram->Warnings.size() >= 1000) return;
    const ScriptSource& source = FProgram->SourceAt(place);
    ScriptSource::TPlace at = source.Place(place);
    FProgram->Warnings.append(u"%1%2:%3 %4"_s.arg(source.Unit.isEmpty() ? QString() : source.Unit + u' ')
                                  .arg(at.Line)
                                  .arg(at.Column)
                                  .arg(message));
}

// Warns of what classic compilers refuse.
void ScriptCompiler::CheckTypes(ScriptType to, const ScriptTypeInfo* from, int place) {
    if (!from) return;
    // The numbers are also the index into names below. All classes form one group, so a mismatch
    // between two classes gives no warning here.
    auto group = [](ScriptType type) {
        switch (type) {
        case stInteger:
        case stInt64: return 1;
        case stFloat:
        case stDateTime: return 2;
        case stBoolean: return 3;
        case stChar:
        case stString: return 4;
        case stClass: return 5;
        default: return 0;
        }
    };
    static const char* const names[] = {"Variant", "Integer", "Double", "Boolean", "String", "Object"};
    int target = group(to), source = group(from->Type);
    // Group 0 fits anything. An integer may go into a real, but a real into an integer warns, as
    // target is then 1 and source 2.
    if (target == 0 || source == 0 || target == source || (target == 2 && source == 1)) return;
    Warn(place, u"Incompatible types: '%1' and '%2'"_s.arg(QLatin1String(names[target]), QLatin1String(names[source])));
}

void ScriptCompiler::CheckNesting(int place) const {
    // Compiling recurses as deep as the script nests. This makes a stack that runs low an error
    // with a place, before it overflows.
    if (ScriptStackLow()) Fail(place, u"Nested too deeply"_s);
}
