// Compiling calls, members of objects, and the variables, elements and members that can be assigned to.
#include "platform/script/ScriptCompiler.h"

// Turns calls, member accesses and assignments into instructions on numbered registers. A name is
// first looked for in the enclosing "with" objects, then among the declarations, and ends in a
// routine call, a host call, a member call or a plain read. Arguments lie in consecutive registers
// from a base, and the result comes back in a register of that group, from where Deliver passes it
// on. Elements and properties given to var parameters are copied before the call by TakeOut and
// written back by PutBack. Locate, Load and Store share one description of a target, so its object
// and indexes are computed once. FScope->Top is the first free register; methods lower it to
// release temporaries, so the order in which registers are taken matters throughout.
ScriptCompiler::TParams ScriptCompiler::ParamsOf(const ScriptFunction* function) {
    return [function](int i) -> TParam {
        // No function, or an argument beyond the declared ones, gives an empty parameter: no
        // conversion and no reference. Wrong counts are reported by CheckCount, not here.
        if (!function || i >= function->Count()) return {};
        const ScriptParam& param = function->Routine.Params[std::size_t(i)];
        return {param.Type, function->Convs[std::size_t(i)], param.ByRef};
    };
}

ScriptCompiler::TParams ScriptCompiler::ParamsOf(int routine) const {
    return [this, routine](int i) -> TParam {
        const std::vector<ScriptRoutineCode::TParam>& params = RoutineAt(routine).Params;
        if (i >= int(params.size())) return {};
        const ScriptRoutineCode::TParam& param = params[std::size_t(i)];
        return {param.Type.Type, param.Type.Conv, param.ByRef};
    };
}

ScriptCompiler::TNodes ScriptCompiler::NodesOf(ScriptNode* first) {
    TNodes nodes;
    for (; first; first = first->Next) nodes.push_back(first);
    return nodes;
}

const ScriptRoutineCode& ScriptCompiler::RoutineAt(int routine) const {
    // With an outer program, routine numbers count in that program and not in the one being made.
    return (FOuter ? FOuter->Routines : FProgram->Routines)[std::size_t(routine)];
}

// ---- Names

// What a name gives: call: with parentheses; otherwise args are indexes.
ScriptCompiler::TOperand ScriptCompiler::Named(int name, const TNodes& args, bool call, int place, int into) {
    // From the innermost "with" outwards. A known class without the member is passed over; the
    // first unknown class hands the whole decision to NamedWith, since only the running script can
    // tell.
    for (auto with = FScope->Withs.rbegin(); with != FScope->Withs.rend(); ++with) {
        if (!with->Class) return NamedWith(name, args, call, place);
        if (MemberOf(with->Class, name)) return WithMember(*with, name, args, call, place, into);
    }
    TSymbol symbol = Find(name, call);
    if (symbol.Kind == TSymbol::sNone) {
        const QString& spelling = FTree.Spelling(name);
        bool message = SameName(spelling, u"ExceptionMessage");
        if (!call && (message || SameName(spelling, u"ExceptionClassName"))) {
            // Inside a handler the message and the class name lie in neighbouring registers: with
            // 7 as the last of Caught, the message is in 7 and the class name in 8. Elsewhere
            // opCaught fills two fresh registers in the same order.
            if (!FScope->Caught.empty()) return {TOperand::Variable, FScope->Caught.back() + !message};
            int reg = Temp(place), next = Temp(place);
            Emit(opCaught, 0, reg, 0, 0, place);
            return Deliver(message ? reg : next, reg, into, nullptr, place);
        }
        // All these objects have known classes without the member. The innermost is asked
        // nevertheless, which gives a warning now and leaves the answer to the run; without any
        // "with" the name is an error.
        if (!FScope->Withs.empty()) return WithMember(FScope->Withs.back(), name, args, call, place, into);
        Fail(place, u"Undeclared identifier: %1"_s.arg(spelling));
    }
    return CallSymbol(symbol, name, args, place, into);
}

// Inside "with" on an object whose class shows only when the script runs: it is asked then whether it has the member. The
// arguments are computed once, before that.
ScriptCompiler::TOperand ScriptCompiler::NamedWith(int name, const TNodes& args, bool call, int place) {
    TSymbol symbol = Find(name, call);
    // The layout for all branches below: the result, then the base for the object, then the
    // arguments from base + 1 on. Each branch leaves its value in the same result register.
    int result = Temp(place), base = Temp(place);
    std::vector<int> ends;
    TParams params =
        call && symbol.Kind == TSymbol::sRoutine ? ParamsOf(symbol.Index) : ParamsOf(call ? symbol.Function : nullptr);
    int count = Arguments(args, params);
    int top = FScope->Top;

    const std::vector<TWith> withs = FScope->Withs;
    auto member = [&](const TWith& with) {
        Emit(opMove, 0, base, with.Register, 0, place);
        Emit(opGetMember, call, base, MemberSite(name), count, place);
        Emit(opTake, 0, result, base, 0, place);
    };
    auto finish = [&] {
        Direct(ends, Here());
        FScope->Top = result + 1;
        return TOperand{TOperand::Temp, result};
    };
    for (auto with = withs.rbegin(); with != withs.rend(); ++with) {
        // A known class that has the member settles the matter without a test, and so does the
        // outermost object when the name is not declared, as nothing else is left to try. For an
        // undeclared name in two objects of unknown class, the inner one gets opHasMember and the
        // outer one a plain opGetMember.
        if (with->Class && !MemberOf(with->Class, name)) continue;
        if (with->Class || (symbol.Kind == TSymbol::sNone && with + 1 == withs.rend())) {
            member(*with);
            return finish();
        }
        int has = Temp(place);
        Emit(opHasMember, 0, has, with->Register, MemberSite(name), place);
        // The target is not known yet; Direct sets it once the code for this object is written.
        // The jumps at the ends of the branches are collected in ends and directed together by
        // finish.
        int no = EmitLong(opJumpFalse, 0, has, 0, place);
        member(*with);
        ends.push_back(EmitLong(opJump, 0, 0, 0, place));
        Direct(no, Here());
        // Every branch starts with the same registers in use, since only one of them runs and all
        // of them expect the arguments at base + 1.
        FScope->Top = top;
    }
    if (symbol.Kind == TSymbol::sNone) {
        // Reached when the outermost object has a known class without the member and the name is
        // not declared. The innermost object is then asked without a test.
        member(withs.back());
    } else if (call && symbol.Kind == TSymbol::sRoutine) {
        // The arguments start at base + 1, which makes that register the base of the call and the
        // place of its result; the object's register before it stays unused.
        EmitRoutineCall(symbol.Index, base + 1, count, place);
        Emit(opTake, 0, result, base + 1, 0, place);
    } else if (call && symbol.Kind == TSymbol::sFunction) {
        const ScriptFunction& f = *symbol.Function;
        CheckCount(f.Routine.Name, count, f.Routine.Required, f.Count(), place);
        while (FScope->Top < base + 1 + std::max(1, f.Count())) Temp(place);
        Emit(opCallHost, f.Count(), base + 1, FunctionImport(&f), count, place);
        Emit(opTake, 0, result, base + 1, 0, place);
    } else {
        TOperand value = CallSymbol(symbol, name, call ? args : TNodes(), place, -1);
        // Without parentheses the arguments are indexes: the variable or value is read first, then
        // the element is taken with the indexes already computed at base + 1.
        if (call || count == 0) {
            Put(value, result, place);
        } else {
            Emit(opGetItem, count, result, Register(value, place), base + 1, place);
        }
    }
    return finish();
}

ScriptCompiler::TOperand ScriptCompiler::Call(ScriptNode* node, int into) {
    TNodes args = NodesOf(node->B);
    if (node->A->Kind == nName) return Named(node->A->Name, args, true, node->A->Place, into);
    if (node->A->Kind == nMember) return Member(node->A->A, node->A->Name, args, true, node->A->Place, into);
    // Only a name or a member can be called, so a parenthesis after anything else is an error.
    Fail(node->Place, u"';' expected but '(' found"_s);
}

ScriptCompiler::TOperand ScriptCompiler::CallSymbol(const TSymbol& symbol, int name, const TNodes& args, int place,
                                                    int into) {
    switch (symbol.Kind) {
    case TSymbol::sRoutine: return CallRoutine(symbol.Index, args, place, into);
    case TSymbol::sFunction: return CallFunction(symbol.Function, nullptr, args, place, into);
    case TSymbol::sClass:
    case TSymbol::sType:
        if (args.size() != 1) Fail(place, u"Not enough parameters: %1"_s.arg(FTree.Spelling(name)));
        return ConvertTo(symbol, args, place, into);
    default: return Read(symbol, into, place);
    }
}

ScriptCompiler::TOperand ScriptCompiler::ConvertTo(const TSymbol& type, const TNodes& args, int place, int into) {
    int mark = FScope->Top, reg = Temp(place);
    EvaluateTo(args[0], reg);
    if (type.Type->Type == stChar) Emit(opCharacter, 0, reg, 0, 0, place);
    // Runs on the register that holds the value, before the rounding below, which therefore sees a
    // converted value.
    if (type.Type->Conv) Emit(opConvert, type.Type->Conv, reg, 0, 0, place);
    if (type.Type->Type == stInteger || type.Type->Type == stInt64) // rounds
        Emit(opDivideWholeK, 0, reg, reg, Constant(1), place);
    return Deliver(reg, mark, into, type.Type, place);
}

// ---- Calls

void ScriptCompiler::CheckCount(const QString& name, int count, int required, int most, int place) const {
    // Both bounds are allowed: with 1 required and 3 at most, calls with 0 or 4 arguments fail.
    if (count < required) Fail(place, u"Not enough parameters: %1"_s.arg(name));
    if (count > most) Fail(place, u"Too many parameters: %1"_s.arg(name));
}

int ScriptCompiler::Arguments(const TNodes& args, const TParams& params, const std::vector<TArgument>& taken,
                              ELend lend) {
    if (args.size() > 250) Fail(args.back()->Place, u"Too many parameters"_s);
    for (std::size_t i = 0; i < args.size(); ++i) {
        // Argument i has to end up in the i-th register from the start, because the calls find
        // their arguments by position. For that reason Top is set back to reg + 1 after each one,
        // whatever temporaries its evaluation took.
        int reg = Temp(args[i]->Place);
        TParam param = params(int(i));
        if (param.ByRef) {
            // TakeOut has already copied this element or property. The routine gets a reference to
            // the copy, and the caller writes the copy back later.
            auto copy = std::find_if(taken.begin(), taken.end(), [&](const TArgument& a) { return a.Node == args[i]; });
            if (copy != taken.end()) {
                Emit(opReferLocal, 0, reg, copy->Copy, 0, args[i]->Place);
                continue;
            }
            // Anything else than a variable falls through and is passed as a value, so a change
            // made to it by the routine is lost.
            if (std::optional<TSymbol> variable = VariableOf(args[i])) {
                Refer(*variable, reg, args[i]->Place);
                // The routine finds what it declares, whatever the variable held.
                if (KindsKept(param.Conv) != 0xffff && (!variable->Type || variable->Type->Conv != param.Conv))
                    Emit(opConvert, param.Conv, reg, 0, 0, args[i]->Place);
                continue;
            }
        }
        TOperand value = Evaluate(args[i], reg);
        CheckTypes(param.Type, value.Type, args[i]->Place);
        // A variable can be lent only when nothing changes it until the call.
        bool lends = lend == LendVariables && value.Kind == TOperand::Variable &&
                     std::all_of(args.begin() + std::ptrdiff_t(i) + 1, args.end(),
                                 [this](ScriptNode* later) { return Runs(later) == Nothing; });
        if (value.Kind == TOperand::Value && lend != LendNothing)
            EmitLong(opLendConstant, 0, reg, Constant(*value.Constant), args[i]->Place);
        else if (lends)
            Emit(opLendVariable, 0, reg, value.Register, 0, args[i]->Place);
        else
            Put(value, reg, args[i]->Place);
        FScope->Top = reg + 1;
    }
    return int(args.size());
}

std::vector<ScriptCompiler::TArgument> ScriptCompiler::TakeOut(const TNodes& args, const TParams& params) {
    std::vector<TArgument> taken;
    for (std::size_t i = 0; i < args.size(); ++i) {
        // Plain variables are passed by reference in Arguments and need no copy. Elements and
        // members have no register to refer to, so their place is computed here, before the
        // arguments, and kept for the way back.
        if (!params(int(i)).ByRef || (args[i]->Kind != nIndex && args[i]->Kind != nMember)) continue;
        TPlace place = Locate(args[i]);
        if (place.Kind == TPlace::TempElement) continue; // nobody would see the change
        // Passed on to opSetMember by Store, which tells this writing back from an assignment that
        // stands in the script.
        place.Quiet = true;
        int copy = Temp(args[i]->Place);
        Load(place, copy);
        taken.push_back({args[i], place, copy});
    }
    return taken;
}

void ScriptCompiler::PutBack(const std::vector<TArgument>& taken) {
    // In the order of the arguments: when the same element is passed twice, the value of the later
    // parameter stays.
    for (const TArgument& argument : taken) Store(argument.Place, argument.Copy);
}

// Writes the same code twice: once for the normal way, which then jumps over the rest, and once as
// the handler for errors between from and to, after which opEndFinally ends the handler. The
// callback runs twice while compiling, so it has to emit the same instructions both times. The
// first copy lies outside the guarded range, so an error in it does not start the second.
void ScriptCompiler::AlsoAfterError(int from, int way, int place, const std::function<void()>& code) {
    const int to = Here();
    code();
    const int end = EmitLong(opJump, 0, 0, 0, place);
    FProgram->Tries.push_back({from, to, Here(), quint16(way), true});
    code();
    Emit(opEndFinally, 0, way, 0, 0, place);
    Direct(end, Here());
}

void ScriptCompiler::EmitRoutineCall(int routine, int base, int count, int place) {
    const ScriptRoutineCode& code = RoutineAt(routine);
    CheckCount(code.Name, count, code.Required, int(code.Params.size()), place);
    // Temporaries above the arguments are released, so that the defaults for missing parameters
    // follow directly. With 1 argument and 3 parameters, base + 1 and base + 2 are filled here.
    FScope->Top = base + count;
    for (std::size_t i = std::size_t(count); i < code.Params.size(); ++i) {
        const ScriptRoutineCode::TParam& param = code.Params[i];
        int reg = Temp(place);
        TSymbol global;
        global.Kind = TSymbol::sGlobal;
        global.Index = param.Global;
        // A default is either kept in a global variable and read at each call, or a constant. A
        // constant of the outer program is put as a value, since its number means nothing among
        // the constants of this one.
        if (param.Global >= 0)
            Put(Read(global, reg, place), reg, place);
        else if (FOuter)
            Put({TOperand::Value, -1, &FOuter->Constants[std::size_t(param.Constant)]}, reg, place);
        else
            EmitLong(opLoad, 0, reg, param.Constant, place);
    }
    // A routine without parameters has taken no register yet, but its result still comes back in
    // base.
    if (FScope->Top == base) Temp(place); // for the result
    // The operand tells how the routine's surroundings are reached: 0 when it is not nested. From
    // level 2, a routine nested in the current one, at level 3, gives 1, and one at the same level
    // 2 gives 2.
    EmitLong(opCall, code.Level == 1 ? 0 : FScope->Level - code.Level + 2, base, routine, place);
}

ScriptCompiler::TOperand ScriptCompiler::CallRoutine(int routine, const TNodes& args, int place, int into) {
    TParams params = ParamsOf(routine);
    int mark = FScope->Top;
    std::vector<TArgument> taken = TakeOut(args, params);
    struct TOpenArray { // an argument that counts from 0 during the call
        int Index, Low, Variable;
    };
    // Low keeps the array's lower bound during the call. Variable keeps the reference of a var
    // parameter, because the argument registers no longer hold it afterwards; arrays passed by
    // value have -1 and are not set back.
    std::vector<TOpenArray> arrays;
    // Bounded by both counts, since surplus arguments are reported only later, in EmitRoutineCall.
    for (std::size_t i = 0; i < std::min(args.size(), RoutineAt(routine).Params.size()); ++i)
        if (const ScriptRoutineCode::TParam& param = RoutineAt(routine).Params[i]; param.Type.Open)
            arrays.push_back({int(i), Temp(place), param.ByRef ? Temp(place) : -1});
    // What the routine has stored into an element stays there when it raises; a property is written only after its end.
    const auto properties = std::stable_partition(taken.begin(), taken.end(),
                                                  [](const TArgument& a) { return a.Place.Kind == TPlace::Element; });
    const bool restores =
        properties != taken.begin() ||
        std::any_of(arrays.begin(), arrays.end(), [](const TOpenArray& a) { return a.Variable >= 0; });
    // Taken before base, like all registers that have to survive the call: the arguments must be
    // the topmost group.
    const int way = restores ? Temp(place) : -1;

    int base = FScope->Top, count = Arguments(args, params, taken);
    for (const TOpenArray& a : arrays) {
        // Low starts as 0 and opSwapLow exchanges it with the array's own bound. An array from 5
        // has 0 during the call while Low holds 5, and the second exchange restores it.
        EmitLong(opLoad, 0, a.Low, Constant(0), place);
        if (a.Variable >= 0) Emit(opMove, 0, a.Variable, base + a.Index, 0, place);
        Emit(opSwapLow, 0, base + a.Index, a.Low, 0, place);
    }
    // The guarded range starts after the exchange. If it began earlier, an error before it would
    // make the handler exchange bounds that had not been changed yet.
    const int from = Here();
    EmitRoutineCall(routine, base, count, place);
    FScope->Top = base + 1;
    if (restores)
        AlsoAfterError(from, way, place, [&] {
            for (const TOpenArray& a : arrays)
                if (a.Variable >= 0) Emit(opSwapLow, 0, a.Variable, a.Low, 0, place);
            PutBack({taken.begin(), properties});
        });
    // Stands after the guarded range and its handler, so it is reached only when the routine has
    // ended normally.
    PutBack({properties, taken.end()});
    const ScriptRoutineCode& code = RoutineAt(routine);
    return Deliver(base, mark, into, code.Function ? Keep(code.Type) : nullptr, place);
}

ScriptCompiler::TOperand ScriptCompiler::CallFunction(const ScriptFunction* function,
                                                      const ScriptClassBase* constructed, const TNodes& args, int place,
                                                      int into) {
    const ScriptFunction& f = *function;
    TParams params = ParamsOf(function);
    CheckCount(f.Routine.Name, int(args.size()), f.Routine.Required, f.Count(), place);
    int mark = FScope->Top;
    std::vector<TArgument> taken = TakeOut(args, params);
    bool changes =
        std::any_of(f.Routine.Params.begin(), f.Routine.Params.end(), [](const ScriptParam& p) { return p.ByRef; });
    // Variables are lent only to built-in functions without var parameters. Other host functions
    // may call the script again, which could change a variable they are still reading; constants
    // cannot change and are lent in either case.
    int base = FScope->Top,
        count = Arguments(args, params, taken, f.BuiltIn && !changes ? LendVariables : LendConstants);
    while (FScope->Top < base + std::max(1, f.Count())) Temp(place); // the machine adds defaults and result
    // The first operand is the declared count and the last one the given count; the registers
    // between them were reserved above.
    Emit(opCallHost, f.Count(), base, FunctionImport(function, constructed), count, place);
    FScope->Top = base + 1;
    PutBack(taken);
    return Deliver(base, mark, into, f.Routine.Result == stNone && !constructed ? nullptr : &f.Result, place);
}

// ---- Members

ScriptCompiler::TOperand ScriptCompiler::Member(ScriptNode* object, int name, const TNodes& args, bool call, int place,
                                                int into) {
    int mark = FScope->Top;
    if (object->Kind == nName) {
        TSymbol symbol = Find(object->Name, false);
        // A class name before the dot can only mean a constructor, so the member must have Make.
        // No object is computed, and the arguments start where it would have been.
        if (symbol.Kind == TSymbol::sClass) { // a constructor
            const ScriptFunction* constructor = MemberOf(symbol.Class, name);
            if (!constructor || !constructor->Make)
                Fail(place, u"Unknown member: %1.%2"_s.arg(symbol.Class->Name(), FTree.Spelling(name)));
            return CallFunction(constructor, symbol.Class, args, place, into);
        }
    }
    int base = Temp(place);
    TOperand value = Evaluate(object, base);
    // Evaluate may answer with a variable or a constant instead of filling base. Put makes sure
    // that the object is in base, where CallMember expects it.
    Put(value, base, place);
    FScope->Top = base + 1;
    return CallMember(base, mark, ClassOf(value.Type), name, args, call, place, into);
}

ScriptCompiler::TOperand ScriptCompiler::WithMember(const TWith& with, int name, const TNodes& args, bool call,
                                                    int place, int into) {
    int mark = FScope->Top, base = Temp(place);
    // A copy, because the result of the call replaces the object in base, while the "with" needs
    // its register for the names that follow.
    Emit(opMove, 0, base, with.Register, 0, place);
    return CallMember(base, mark, with.Class, name, args, call, place, into);
}

// The object is in R[base], the topmost register in use.
ScriptCompiler::TOperand ScriptCompiler::CallMember(int base, int mark, const ScriptClassBase* scriptClass, int name,
                                                    const TNodes& args, bool call, int place, int into) {
    const ScriptFunction* member = scriptClass ? MemberOf(scriptClass, name) : nullptr;
    // Only a warning: the instruction holds the name and the object is asked when the script runs.
    // A member found here serves for the types of parameters and result alone.
    if (scriptClass && !member) Warn(place, u"Unknown member: %1.%2"_s.arg(scriptClass->Name(), FTree.Spelling(name)));
    TParams params = ParamsOf(member);
    std::vector<TArgument> taken = TakeOut(args, params);
    // The copies made by TakeOut lie above the object, but the arguments have to follow it
    // directly. The object is therefore moved to a new register on top.
    if (!taken.empty()) {
        int next = Temp(place);
        Emit(opTake, 0, next, base, 0, place);
        base = next;
    }
    int count = Arguments(args, params, taken, LendConstants);
    Emit(opGetMember, call, base, MemberSite(name), count, place);
    FScope->Top = base + 1;
    PutBack(taken);
    return Deliver(base, mark, into, member ? &member->Result : nullptr, place);
}

// ---- Targets

bool ScriptCompiler::IsRegister(const TSymbol& symbol) const {
    // A local of an outer level lies in other registers, and a var parameter's register holds a
    // reference instead of the value. Globals count as registers only in code outside routines.
    if (symbol.Kind == TSymbol::sLocal) return symbol.Level == FScope->Level && !symbol.ByRef;
    return symbol.Kind == TSymbol::sGlobal && FScope->Routine == -1;
}

bool ScriptCompiler::MayBeMember(int name) const {
    return std::any_of(FScope->Withs.begin(), FScope->Withs.end(),
                       [&](const TWith& with) { return !with.Class || MemberOf(with.Class, name); });
}

std::optional<ScriptCompiler::TSymbol> ScriptCompiler::VariableOf(ScriptNode* node) {
    // A name that an enclosing "with" might answer is refused even if a variable has it, since an
    // object of unknown class could turn out to have the member.
    if (node->Kind != nName || MayBeMember(node->Name)) return {};
    TSymbol symbol = Find(node->Name, false);
    if (!symbol.IsVariable() || symbol.ReadOnly) return {};
    return symbol;
}

void ScriptCompiler::Refer(const TSymbol& symbol, int into, int place) {
    int conv = symbol.Type ? symbol.Type->Conv : quint8(cvNone);
    if (symbol.Kind == TSymbol::sHost)
        EmitLong(opReferHost, conv, into, symbol.Index, place);
    else if (IsRegister(symbol))
        Emit(opReferLocal, conv, into, symbol.Index, 0, place);
    else if (symbol.Kind == TSymbol::sGlobal)
        EmitLong(opReferGlobal, conv, into, symbol.Index, place);
    else if (symbol.Level == FScope->Level)
        Emit(opMove, 0, into, symbol.Index, 0, place); // a var parameter passed on
    else if (symbol.ByRef)
        Emit(opGetOuter, FScope->Level - symbol.Level, into, symbol.Index, 0, place);
    else
        Emit(opReferOuter, FScope->Level - symbol.Level, into, symbol.Index, conv, place);
}

ScriptCompiler::TPlace ScriptCompiler::Locate(ScriptNode* node) {
    TPlace place;
    place.Place = node->Place;
    TNodes levels, indexes;
    ScriptNode* root = node;
    // Walking from the outside in meets the last brackets first. For A[i][j, k] levels holds the
    // node with j and k, then the one with i; reading it backwards gives i, j, k, the order in
    // which the indexes apply.
    for (; root->Kind == nIndex; root = root->A) levels.push_back(root);
    for (std::size_t i = levels.size(); i-- > 0;)
        for (ScriptNode* index = levels[i]->B; index; index = index->Next) indexes.push_back(index);
    if (indexes.size() > 250) Fail(node->Place, u"Nested too deeply"_s);

    // Obj.Name, Obj.Name[i], Obj.Name(i)
    ScriptNode* member = root->Kind == nCall && root->A->Kind == nMember ? root->A : root;
    // Obj.Name(i) counts as a property with an index, but Obj.Name(i)[j] does not: there the call
    // is evaluated and the element belongs to its result, a TempElement.
    if (member->Kind == nMember && (member == root || indexes.empty())) {
        if (member != root) indexes = NodesOf(root->B);
        place.Kind = TPlace::Member;
        place.Name = member->Name;
        place.Base = Temp(node->Place);
        EvaluateTo(member->A, place.Base);
        // No parameters are known here, so the indexes stay unconverted. They follow Base
        // directly, which Load and Store rely on.
        place.Count = Arguments(indexes, ParamsOf(nullptr));
        return place;
    }
    if (indexes.empty())
        Fail(node->Place,
             u"Cannot assign to %1"_s.arg(root->Kind == nCall && root->A->Kind == nName ? FTree.Spelling(root->A->Name)
                                                                                        : u"this"_s));

    std::optional<TSymbol> variable = VariableOf(root);
    if (root->Kind == nName && !variable) {
        // A member of an object named by "with"?
        for (auto with = FScope->Withs.rbegin(); with != FScope->Withs.rend(); ++with) {
            // An object of known class is chosen when it has the member. One of unknown class is
            // chosen only when the name is not declared; a declared name keeps its meaning.
            if (with->Class ? !MemberOf(with->Class, root->Name) : Find(root->Name, false).Kind != TSymbol::sNone)
                continue;
            place.Kind = TPlace::Member;
            place.Name = root->Name;
            place.Base = Temp(node->Place);
            Emit(opMove, 0, place.Base, with->Register, 0, node->Place);
            place.Count = Arguments(indexes, ParamsOf(nullptr));
            return place;
        }
        TSymbol symbol = Find(root->Name, false);
        if (symbol.IsVariable()) {
            // VariableOf gives nothing for a constant variable, so it is told apart here to be
            // refused with its name.
            if (symbol.ReadOnly) Fail(root->Place, u"Cannot assign to %1"_s.arg(FTree.Spelling(root->Name)));
            variable = symbol;
        }
    }
    place.Kind = variable ? TPlace::Element : TPlace::TempElement;
    // A register can be changed in place. Other variables are reached by a reference in Base, and
    // the value of an expression is simply computed into it.
    if (variable && IsRegister(*variable)) {
        place.Base = variable->Index;
    } else {
        place.Base = Temp(node->Place);
        if (variable)
            Refer(*variable, place.Base, node->Place);
        else
            EvaluateTo(root, place.Base);
    }
    place.First = FScope->Top;
    place.Count = Arguments(indexes, ParamsOf(nullptr));
    return place;
}

void ScriptCompiler::Load(const TPlace& place, int into) {
    int mark = FScope->Top;
    if (place.Kind != TPlace::Member) {
        Emit(opGetItem, place.Count, into, place.Base, place.First, place.Place);
        return;
    }
    // Object and arguments are copied to fresh registers because opGetMember overwrites its base
    // with the result, while the place is needed again when the value is stored.
    int base = Temp(place.Place);
    Emit(opMove, 0, base, place.Base, 0, place.Place);
    for (int i = 1; i <= place.Count; ++i) Emit(opMove, 0, Temp(place.Place), place.Base + i, 0, place.Place);
    Emit(opGetMember, 0, base, MemberSite(place.Name), place.Count, place.Place);
    Emit(opTake, 0, into, base, 0, place.Place);
    FScope->Top = mark;
}

void ScriptCompiler::Store(const TPlace& place, int value) {
    int mark = FScope->Top;
    if (place.Kind != TPlace::Member) {
        Emit(place.Kind == TPlace::Element ? opSetItem : opSetObjectItem, place.Count, place.Base, value, place.First,
             place.Place);
        return;
    }
    int base = place.Base;
    // With Base 5 and 2 arguments the value belongs in register 8. If 8 is not the next free one,
    // the whole group moves to the top first; it is taken rather than copied, so the place is used
    // up by this.
    if (mark != base + place.Count + 1) { // the new value has to follow the arguments
        base = Temp(place.Place);
        Emit(opTake, 0, base, place.Base, 0, place.Place);
        for (int i = 1; i <= place.Count; ++i) Emit(opTake, 0, Temp(place.Place), place.Base + i, 0, place.Place);
    }
    Emit(opTake, 0, Temp(place.Place), value, 0, place.Place);
    Emit(opSetMember, place.Quiet, base, MemberSite(place.Name), place.Count, place.Place);
    FScope->Top = mark;
}

void ScriptCompiler::StoreVariable(const TSymbol& symbol, int value, int place) {
    int conv = symbol.Type ? symbol.Type->Conv : quint8(cvNone);
    if (symbol.Type && symbol.Type->HasBounds()) {
        // The bounds are checked by opSetBounded, which works through a reference, so every kind
        // of variable takes this way when its type has bounds.
        int reference = Temp(place);
        Refer(symbol, reference, place);
        Emit(opSetBounded, conv, reference, value, 0, place);
        FScope->Top = reference;
    } else if (IsRegister(symbol))
        Emit(opTake, conv, symbol.Index, value, 0, place);
    else if (symbol.Kind == TSymbol::sHost)
        EmitLong(opSetHost, conv, value, symbol.Index, place);
    else if (symbol.Kind == TSymbol::sGlobal)
        EmitLong(opSetGlobal, conv, value, symbol.Index, place);
    else if (symbol.Level == FScope->Level)
        Emit(opSetReference, conv, symbol.Index, value, 0, place);
    else if (!symbol.ByRef)
        Emit(opSetOuter, FScope->Level - symbol.Level, value, symbol.Index, conv, place);
    else {
        // A var parameter of an outer routine: its register there holds a reference, which has to
        // be fetched before the value can be written through it.
        int reference = Temp(place);
        Emit(opGetOuter, FScope->Level - symbol.Level, reference, symbol.Index, 0, place);
        Emit(opSetReference, conv, reference, value, 0, place);
        FScope->Top = reference;
    }
}
