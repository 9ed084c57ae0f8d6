// Compiling the expressions of a script: operators, conditions, indexes.
#include "platform/script/ScriptCompiler.h"

namespace {
// Shared by address: operands point at these objects, and Unary tests for &IntegerType itself, so
// an equal copy made elsewhere would count as another type there.
const ScriptTypeInfo IntegerType{stInteger, cvInt, {}}, FloatType{stFloat, cvReal, {}},
    BooleanType{stBoolean, cvBool, {}}, TextType{stString, cvText, {}};

// One row serves both ways of working out an operator: Compute for constants while compiling, and
// the two instructions for the run. WithConstant takes the index of a constant in place of the
// right register.
struct TOperator {
    ScriptWord Word;
    ScriptOp Op, WithConstant; // opMove: no such instruction
    ScriptValue (*Compute)(const ScriptValue&, const ScriptValue&, ScriptContext&);
};
// ScriptOps::Add writes its result through a parameter, so it needs this wrapper to fit the
// signature of TOperator::Compute.
ScriptValue Plus(const ScriptValue& a, const ScriptValue& b, ScriptContext& c) {
    ScriptValue sum;
    ScriptOps::Add(sum, a, b, c);
    return sum;
}
// Relations and the words and, or, in and is have no row. OperatorOf gives nullptr for them, so
// Compute declines them and a constant comparison such as 1 < 2 is still worked out by the run.
constexpr TOperator Operators[] = {{wPlus, opAdd, opAddK, Plus},
                                   {wMinus, opSubtract, opSubtractK, ScriptOps::Subtract},
                                   {wTimes, opMultiply, opMultiplyK, ScriptOps::Multiply},
                                   {wSlash, opDivide, opDivideK, ScriptOps::Divide},
                                   {wDiv, opDivideWhole, opDivideWholeK, ScriptOps::DivideWhole},
                                   {wMod, opModulo, opModuloK, ScriptOps::Modulo},
                                   {wShl, opShiftLeft, opMove, ScriptOps::ShiftLeft},
                                   {wShr, opShiftRight, opMove, ScriptOps::ShiftRight},
                                   {wXor, opXor, opMove, ScriptOps::Xor}};

const TOperator* OperatorOf(ScriptWord word) {
    for (const TOperator& o : Operators)
        if (o.Word == word) return &o;
    return nullptr;
}

// An empty result means that the word is no relation. Jump uses the values as indexes into its
// tables, so these must keep the order of ScriptRelation.
std::optional<ScriptRelation> RelationOf(ScriptWord word) {
    switch (word) {
    case wEqual: return rEqual;
    case wNotEqual: return rNotEqual;
    case wLess: return rLess;
    case wLessEqual: return rLessEqual;
    case wGreater: return rGreater;
    case wGreaterEqual: return rGreaterEqual;
    default: return {};
    }
}

// Works out an operator between two constants while the script is compiled: between numbers, and texts that are joined.
// What others give may depend on the run, so they are left to it, and so is a constant whose calculation fails.
std::optional<ScriptValue> Compute(ScriptWord word, const ScriptValue& a, const ScriptValue& b) {
    auto number = [](const ScriptValue& v) { return v.Kind() == ScriptValue::kInt || v.Kind() == ScriptValue::kReal; };
    bool texts = word == wPlus && a.Kind() == ScriptValue::kText && b.Kind() == ScriptValue::kText;
    const TOperator* o = OperatorOf(word);
    // A text and a number are not joined here: 'a' + 1 gives no value and becomes an instruction.
    if (!o || (!texts && !(number(a) && number(b)))) return {};
    ScriptPlainContext context;
    try {
        return o->Compute(a, b, context);
    } catch (const Exception&) {
        return {}; // the error belongs to the run
    }
}
} // namespace

// The register "into" is only a wish: a constant or a variable comes back as such, without being
// moved there. Callers that need the value in a certain register use EvaluateTo. Temporary
// registers taken on the way stay taken until the caller lowers FScope->Top.
ScriptCompiler::TOperand ScriptCompiler::Evaluate(ScriptNode* node, int into) {
    CheckNesting(node->Place);
    switch (node->Kind) {
    case nValue:
        return {TOperand::Value, -1, node->Value,
                node->Value->Kind() == ScriptValue::kText   ? &TextType
                : node->Value->Kind() == ScriptValue::kReal ? &FloatType
                                                            : &IntegerType};
    case nName: return Named(node->Name, {}, false, node->Place, into);
    case nReportValue: {
        int reg = into >= 0 ? into : Temp(node->Place);
        EmitLong(opReportValue, 0, reg, Constant(*node->Value), node->Place);
        return {TOperand::Temp, reg};
    }
    case nList: return List(node, into);
    case nMember: return Member(node->A, node->Name, {}, false, node->Place, into);
    case nIndex: return Index(node, into);
    case nCall: return Call(node, into);
    case nUnary: return Unary(node, into);
    case nBinary: return Binary(node, into);
    case nAddress: {
        TSymbol symbol = Find(node->Name, true);
        if (symbol.Kind != TSymbol::sRoutine && symbol.Kind != TSymbol::sFunction)
            Fail(node->Place, u"Undeclared identifier: %1"_s.arg(FTree.Spelling(node->Name)));
        // The address of a routine is its name as a text constant, in the spelling of its
        // declaration and not that of the expression.
        const QString& name =
            symbol.Kind == TSymbol::sRoutine ? RoutineAt(symbol.Index).Name : symbol.Function->Routine.Name;
        return {TOperand::Value, -1, FTree.Keep(name), &TextType};
    }
    default: Fail(node->Place, u"Expression expected"_s);
    }
}

// The register "into" must already be taken by the caller. Otherwise the temporaries of the
// expression could land on it, and resetting Top would leave the result in a free register.
void ScriptCompiler::EvaluateTo(ScriptNode* node, int into) {
    int mark = FScope->Top;
    Put(Evaluate(node, into), into, node->Place);
    FScope->Top = mark;
}

// Frees the temporary registers above "mark" and moves the result, which stands in one of them, to the register "into"
// or to a new one.
ScriptCompiler::TOperand ScriptCompiler::Deliver(int from, int mark, int into, const ScriptTypeInfo* type, int place) {
    FScope->Top = mark;
    // Temp hands out the register at Top, so with "into" negative the result lands at "mark". If
    // it already stands there, as after List, no move is emitted.
    int to = into >= 0 ? into : Temp(place);
    if (from != to) Emit(opTake, 0, to, from, 0, place);
    return {TOperand::Temp, to, nullptr, type};
}

ScriptCompiler::TOperand ScriptCompiler::Read(const TSymbol& symbol, int into, int place) {
    if (symbol.Kind == TSymbol::sConstant) return {TOperand::Value, -1, symbol.Value, symbol.Type};
    // The variable is not copied but read later, by the instruction that uses it. Callers that
    // evaluate something else in between must ask MayChange first.
    if (IsRegister(symbol)) return {TOperand::Variable, symbol.Index, nullptr, symbol.Type};
    int reg = into >= 0 ? into : Temp(place);
    // A local of this level that is not a register holds a reference, so its value is fetched
    // through it.
    if (symbol.Kind == TSymbol::sLocal && symbol.Level == FScope->Level) {
        Emit(opGetReference, 0, reg, symbol.Index, 0, place);
    } else if (symbol.Kind == TSymbol::sLocal) {
        // The instruction gets the number of levels to go out: from level 3 to a variable of level
        // 1 that is 2. For a parameter by reference this yields only the reference, which the next
        // instruction replaces by the value in the same register.
        Emit(opGetOuter, FScope->Level - symbol.Level, reg, symbol.Index, 0, place);
        if (symbol.ByRef) Emit(opGetReference, 0, reg, reg, 0, place);
    } else {
        EmitLong(symbol.Kind == TSymbol::sHost ? opGetHost : opGetGlobal, 0, reg, symbol.Index, place);
    }
    return {TOperand::Temp, reg, nullptr, symbol.Type};
}

// ---- Operators

ScriptCompiler::TOperand ScriptCompiler::Unary(ScriptNode* node, int into) {
    int mark = FScope->Top;
    TOperand value = Evaluate(node->A);
    // A plus sign emits nothing and does not check the type of its operand.
    if (node->Word == wPlus) return value;
    if (value.Kind == TOperand::Value && node->Word == wMinus)
        if (std::optional<ScriptValue> negative = Compute(wMinus, 0, *value.Constant)) {
            // 0 - 0.0 is +0.0, so the subtraction would lose the sign of a negated real zero; -0.0
            // is put in its place.
            bool zero = value.Constant->Kind() == ScriptValue::kReal && value.Constant->ToDouble() == 0;
            return {TOperand::Value, -1, FTree.Keep(zero ? ScriptValue(-0.0) : *negative), value.Type};
        }
    int reg = Register(value, node->Place);
    // The operand's register is freed before the result gets one, so both may be the same. The
    // instruction is emitted with both numbers, and nothing comes between.
    FScope->Top = mark;
    int to = into >= 0 ? into : Temp(node->Place);
    Emit(node->Word == wNot ? opNot : opNegate, 0, to, reg, 0, node->Place);
    // The type after "not" is known only for an integer, which stays an integer; otherwise it is
    // left open.
    return {TOperand::Temp, to, nullptr, node->Word == wNot && value.Type != &IntegerType ? nullptr : value.Type};
}

// All operators bind from the left, so a long expression leans to the left: it is walked in a loop.
ScriptCompiler::TOperand ScriptCompiler::Binary(ScriptNode* node, int into) {
    TNodes chain;
    int mark = FScope->Top;
    // The outermost operator comes first in the chain, so it is worked off from the end: a + b - c
    // gives [-, +], and the loop starts with a and the plus.
    for (; node->Kind == nBinary; node = node->A) chain.push_back(node);
    TOperand value = Evaluate(node);
    for (std::size_t i = chain.size(); i > 0;) {
        ScriptNode* next = chain[i - 1];
        std::size_t sums = 0;
        bool text = value.Type && value.Type->Type == stString;
        // Counts the pluses that follow one another and notes whether an operand looks like a
        // text. With s + 'x' + n, sums is 2 and Sum joins three parts with one instruction group.
        // Past 200 pluses the result so far becomes the first part of the next group.
        for (; sums < std::min<std::size_t>(i, 200) && chain[i - 1 - sums]->Word == wPlus; ++sums)
            text = text || IsText(chain[i - 1 - sums]->B);
        // Two constants are left to Operate, which folds them: 'a' + 'b' needs no code.
        bool constants = value.Kind == TOperand::Value && next->B->Kind == nValue;
        // A single plus goes to Sum only if the left side is a temporary or a variable that the
        // right side may change; otherwise the plain addition of Operate will do.
        if (text && !constants && sums > 0 && (sums > 1 || value.Kind == TOperand::Temp || MayChange(value, next->B))) {
            // Only the last step may write to "into". If that register belongs to a variable which
            // a later operand still reads, an intermediate result there would destroy it.
            value = Sum(chain, i, sums, value, mark, i == sums ? into : -1);
            i -= sums;
        } else {
            value = next->Word == wAnd || next->Word == wOr ? Decide(next, value, mark)
                                                            : Operate(next, value, mark, i == 1 ? into : -1);
            --i;
        }
    }
    return value;
}

ScriptCompiler::TOperand ScriptCompiler::Operate(ScriptNode* node, TOperand left, int mark, int into) {
    int place = node->Place;
    if (node->Word == wIs) {
        TSymbol symbol = node->B->Kind == nName ? Find(node->B->Name, false) : TSymbol();
        // A name that is not found is accepted here, because the instruction receives the class by
        // its spelling and looks at it during the run; a name that means something else is
        // refused.
        if (node->B->Kind != nName || (symbol.Kind != TSymbol::sClass && symbol.Kind != TSymbol::sNone))
            Fail(node->B->Place, u"'class' expected"_s);
        int object = Register(left, place), name = Constant(FTree.Spelling(node->B->Name));
        FScope->Top = mark;
        int to = into >= 0 ? into : Temp(place);
        Emit(opIs, 0, to, object, name, place);
        return {TOperand::Temp, to, nullptr, &BooleanType};
    }

    // In x + F(x), where F takes x by reference, the addition would see the changed x. Copying it
    // first keeps the value that x had when its turn came.
    if (MayChange(left, node->B)) {
        int copy = Temp(place);
        Put(left, copy, place);
        left = {TOperand::Temp, copy, nullptr, left.Type};
    }
    TOperand right = Evaluate(node->B);
    if (left.Kind == TOperand::Value && right.Kind == TOperand::Value) {
        // If Compute gives nothing, for example because the calculation threw an exception, the
        // code below emits the operation for the run.
        if (std::optional<ScriptValue> value = Compute(node->Word, *left.Constant, *right.Constant)) {
            const ScriptTypeInfo* type = value->Kind() == ScriptValue::kText  ? &TextType
                                         : value->Kind() == ScriptValue::kInt ? &IntegerType
                                                                              : &FloatType;
            return {TOperand::Value, -1, FTree.Keep(*value), type};
        }
    }

    const TOperator* o = OperatorOf(node->Word);
    // 0x10000 stands for "no usable constant", as it is just above the largest index that fits the
    // operand, 0xffff. A constant with a larger index is loaded into a register like any other
    // value.
    int a = Register(left, place), constant = o && o->WithConstant != opMove && right.Kind == TOperand::Value
                                                  ? Constant(*right.Constant)
                                                  : 0x10000;
    int b = constant <= 0xffff ? constant : Register(right, place);
    // Both operands have been placed by now, so their temporaries can be given up and the result
    // may reuse one of them.
    FScope->Top = mark;
    int to = into >= 0 ? into : Temp(place);
    if (std::optional<ScriptRelation> relation = RelationOf(node->Word)) {
        Emit(opCompare, *relation, to, a, b, place);
        return {TOperand::Temp, to, nullptr, &BooleanType};
    }
    if (node->Word == wIn) {
        Emit(opIn, 0, to, a, b, place);
        return {TOperand::Temp, to, nullptr, &BooleanType};
    }
    // "o" is not null only if the word has a row in Operators. Relations, in and is have returned
    // above, and Binary sends and and or to Decide, so a new operator needs a row or a branch of
    // its own.
    Emit(constant <= 0xffff ? o->WithConstant : o->Op, 0, to, a, b, place);
    // Group 1 is whole numbers, 2 is floating point, and 0 is anything else or unknown.
    auto group = [](const TOperand& v) {
        return !v.Type ? 0 : v.Type->Type == stInteger || v.Type->Type == stInt64 ? 1 : v.Type->Type == stFloat ? 2 : 0;
    };
    int x = group(left), y = group(right);
    // A slash between two whole numbers still gives a float: 4 / 2 has FloatType, while 4 * 2 has
    // IntegerType. One unknown side leaves the type open.
    const ScriptTypeInfo* type = x == 0 || y == 0                           ? nullptr
                                 : node->Word == wSlash || x == 2 || y == 2 ? &FloatType
                                                                            : &IntegerType;
    return {TOperand::Temp, to, nullptr, type};
}

// Both ways through the code leave the result in the register of the left side: the skip keeps the
// left value, the other way overwrites it with the outcome of opAnd or opOr.
ScriptCompiler::TOperand ScriptCompiler::Decide(ScriptNode* node, TOperand left, int mark) {
    int place = node->Place;
    // A constant or variable is copied first, as the result is written over the left side and must
    // not change the variable itself.
    if (left.Kind != TOperand::Temp) {
        int copy = Temp(place);
        Put(left, copy, place);
        left.Register = copy;
    }
    // Keeps the left value and frees what lies above it for the right side.
    FScope->Top = left.Register + 1;
    int skip = EmitLong(opSkip, node->Word == wOr, left.Register, 0, place);
    int right = Register(Evaluate(node->B), place);
    Emit(node->Word == wOr ? opOr : opAnd, 0, left.Register, left.Register, right, place);
    // The target of the skip is known only now. It lies behind opAnd or opOr, so a skipped right
    // side is neither evaluated nor combined.
    Direct(skip, Here());
    return Deliver(left.Register, mark, -1, nullptr, place);
}

// Joins "count" operands, beginning at chain[from - 1] and going towards the chain's front. If
// "appendTo" is a register, the text is added to what it holds and "first" is ignored; otherwise
// "first" is the first part.
ScriptCompiler::TOperand ScriptCompiler::Sum(const TNodes& chain, std::size_t from, std::size_t count, TOperand first,
                                             int mark, int into, int appendTo) {
    struct TPart {
        TOperand Value;
        int Place;
    };
    std::vector<TPart> parts;
    int place = chain[from - 1]->Place;
    // A variable is read when its turn comes: one that a later operand may change is copied.
    auto add = [&](TOperand value, std::size_t next, int at) {
        bool changes = false;
        // Only operands still to be evaluated matter, hence the start at "next". For "first" that
        // is 0, for operand i it is i + 1.
        for (std::size_t i = next; i < count && !changes; ++i) changes = MayChange(value, chain[from - 1 - i]->B);
        if (changes) {
            int copy = Temp(at);
            Put(value, copy, at);
            value = {TOperand::Temp, copy};
        }
        parts.push_back({value, at});
    };
    if (appendTo < 0) add(first, 0, place);
    for (std::size_t i = 0; i < count; ++i) {
        ScriptNode* node = chain[from - 1 - i];
        add(Evaluate(node->B), i + 1, node->Place);
    }
    // The parts still name registers above the mark. That holds because from here on only the
    // group of opConcat is emitted and no further operand is evaluated.
    FScope->Top = mark;
    int to = appendTo >= 0 ? appendTo : into >= 0 ? into : Temp(place);
    // 1 adds to the target, 2 says that the first part is a temporary, and 0 stands for the rest.
    int way = appendTo >= 0 ? 1 : parts.front().Value.Kind == TOperand::Temp ? 2 : 0;
    // The head carries the number of parts and is followed by exactly that many opConcat entries,
    // marked 1 for a constant and 0 for a register. Nothing may be emitted between them.
    Emit(opConcat, int(parts.size()), to, way, 0, place);
    for (const TPart& part : parts) {
        if (part.Value.Kind == TOperand::Value)
            EmitLong(opConcat, 1, 0, Constant(*part.Value.Constant), part.Place);
        else
            Emit(opConcat, 0, part.Value.Register, 0, 0, part.Place);
    }
    return {TOperand::Temp, to, nullptr, &TextType};
}

// Finds the constant value of an expression without emitting code, so a caller can try it and
// still compile the expression normally. An empty result means that it must be left to the run.
std::optional<ScriptValue> ScriptCompiler::Fold(ScriptNode* node) {
    TNodes chain;
    // "not" ends the descent and is not a value or name, so an expression containing it on this
    // path is not folded.
    for (; node->Kind == nBinary || (node->Kind == nUnary && node->Word != wNot); node = node->A) chain.push_back(node);
    std::optional<ScriptValue> value;
    if (node->Kind == nValue)
        value = *node->Value;
    else if (node->Kind == nName) {
        TSymbol symbol = Find(node->Name, false);
        if (symbol.Kind == TSymbol::sConstant) value = *symbol.Value;
    }
    // Works from the innermost operator outwards and stops at the first one without a value. For 2
    // * 3 + n, with n a variable, 6 is found and then dropped.
    for (std::size_t i = chain.size(); i-- > 0 && value;) {
        if (chain[i]->Kind == nUnary) {
            if (chain[i]->Word == wMinus) value = Compute(wMinus, 0, *value);
            continue;
        }
        CheckNesting(chain[i]->Place);
        std::optional<ScriptValue> right = Fold(chain[i]->B);
        value = right ? Compute(chain[i]->Word, *value, *right) : std::nullopt;
    }
    return value;
}

// ---- Lists and indexes

ScriptCompiler::TOperand ScriptCompiler::List(ScriptNode* node, int into) {
    int mark = FScope->Top, count = 0;
    bool constant = true;
    std::vector<ScriptValue> values;
    ScriptPlainContext context;
    // First tries to make the whole list a constant. An empty list passes at once. The loop stops
    // at 10000 items, and the test below then builds the list during the run, so 9999 is the
    // largest constant list.
    for (ScriptNode* item = node->A; item && constant && values.size() < 10000; item = item->Next) {
        // A single item serves as both bounds here, so one test covers items and ranges.
        std::optional<ScriptValue> low = Fold(item->Kind == nRange ? item->A : item);
        std::optional<ScriptValue> high = item->Kind == nRange ? Fold(item->B) : low;
        constant = low && high;
        if (constant) values.push_back(item->Kind == nRange ? ScriptOps::NewRange(*low, *high, context) : *low);
    }
    if (constant && values.size() < 10000) return {TOperand::Value, -1, FTree.Keep(ScriptValue(std::move(values)))};

    // The items must stand in consecutive registers from "mark" on, since opList is told only the
    // first register and the count.
    for (ScriptNode* item = node->A; item; item = item->Next, ++count) {
        int reg = Temp(item->Place);
        if (item->Kind != nRange) {
            EvaluateTo(item, reg);
            continue;
        }
        // This is the register right after "reg", where opRange expects the upper bound. With reg
        // 5 the bounds are in 5 and 6; the range replaces 5, and 6 is freed for the next item.
        int high = Temp(item->Place);
        EvaluateTo(item->A, reg);
        EvaluateTo(item->B, high);
        Emit(opRange, 0, reg, 0, 0, item->Place);
        FScope->Top = high;
    }
    Emit(opList, 0, mark, count, 0, node->Place);
    return Deliver(mark, mark, into, nullptr, node->Place);
}

ScriptCompiler::TOperand ScriptCompiler::Index(ScriptNode* node, int into) {
    int mark = FScope->Top, place = node->Place;
    TNodes levels, indexes;
    // a[i][j, k] and a[i, j, k] become the same list i, j, k. The levels are gathered from the
    // outside, so they are read backwards to restore the order of the source.
    for (; node->Kind == nIndex; node = node->A) levels.push_back(node);
    for (std::size_t i = levels.size(); i-- > 0;)
        for (ScriptNode* index = levels[i]->B; index; index = index->Next) indexes.push_back(index);
    if (indexes.size() > 250) Fail(place, u"Nested too deeply"_s);
    // The indexes of a property are its arguments.
    if (node->Kind == nMember) return Member(node->A, node->Name, indexes, false, node->Place, into);
    if (node->Kind == nName && MayBeMember(node->Name)) return Named(node->Name, indexes, false, node->Place, into);

    int container;
    std::optional<TSymbol> variable = VariableOf(node);
    // A variable outside the registers is handed over by Refer instead of being read as a value.
    if (variable && !IsRegister(*variable)) {
        container = Temp(place);
        Refer(*variable, container, place);
    } else {
        container = Register(Evaluate(node), place);
    }
    int first;
    if (indexes.size() == 1) {
        TOperand index = Evaluate(indexes[0]);
        if (index.Kind == TOperand::Value) // for an object's default property the same as a call
            EmitLong(opLendConstant, 0, first = Temp(place), Constant(*index.Constant), place);
        else
            first = index.Register;
    } else {
        // Several indexes need neighbouring registers, as opGetItem gets just the first and the
        // count. A single one may stay where it is, even in a variable's own register.
        first = FScope->Top;
        for (ScriptNode* index : indexes) EvaluateTo(index, Temp(place));
    }
    FScope->Top = mark;
    int to = into >= 0 ? into : Temp(place);
    Emit(opGetItem, int(indexes.size()), to, container, first, place);
    return {TOperand::Temp, to};
}

// ---- Conditions

void ScriptCompiler::Jump(ScriptNode* node, bool when, std::vector<int>& jumps) {
    CheckNesting(node->Place);
    int mark = FScope->Top, place = node->Place;
    // Turning "when" round is right only for a Boolean, because "not" of an integer gives an
    // integer. Other operands are evaluated below.
    if (node->Kind == nUnary && node->Word == wNot && IsBoolean(node->A)) return Jump(node->A, !when, jumps);
    if (node->Kind == nBinary && (node->Word == wAnd || node->Word == wOr) && IsBoolean(node->A)) {
        bool deciding = node->Word == wOr; // the value of the left side that settles it
        // For "a or b" with when = true, either side may jump to the target. With when = false, a
        // true "a" jumps past the test of "b", and only a false "b" reaches the target.
        if (when == deciding) {
            Jump(node->A, when, jumps);
            return Jump(node->B, when, jumps);
        }
        std::vector<int> past;
        Jump(node->A, deciding, past);
        Jump(node->B, when, jumps);
        return Direct(past, Here());
    }
    std::optional<ScriptRelation> relation = node->Kind == nBinary ? RelationOf(node->Word) : std::nullopt;
    if (!relation) {
        TOperand value = Evaluate(node);
        if (value.Kind == TOperand::Value && value.Constant->Kind() == ScriptValue::kBool) { // "while True do"
            // A constant condition becomes a plain jump or no code at all.
            if (value.Constant->ToBool() == when) jumps.push_back(EmitLong(opJump, 0, 0, 0, place));
            return;
        }
        jumps.push_back(EmitLong(when ? opJumpTrue : opJumpFalse, 0, Register(value, place), 0, place));
        FScope->Top = mark;
        return;
    }

    TOperand left = Evaluate(node->A);
    if (MayChange(left, node->B)) {
        int copy = Temp(place);
        Put(left, copy, place);
        left = {TOperand::Temp, copy};
    }
    TOperand right = Evaluate(node->B);
    // Indexed by relation, gives the one that holds when the sides are exchanged: 3 < x becomes x
    // > 3. Equality stays as it is.
    static constexpr ScriptRelation turned[] = {rEqual, rNotEqual, rGreater, rGreaterEqual, rLess, rLessEqual};
    if (left.Kind == TOperand::Value) {
        // The instructions with a constant take it on the right.
        std::swap(left, right);
        relation = turned[*relation];
    }
    // a <> b jumping on true is a = b jumping on false. After this line rNotEqual no longer
    // occurs, and its entry in "ops" is a mere filler.
    if (*relation == rNotEqual) relation = rEqual, when = !when;
    int a = Register(left, place), constant = right.Kind == TOperand::Value ? Constant(*right.Constant) : 0x10000;
    if (constant <= 0xffff) {
        static constexpr ScriptOp ops[] = {opJumpEqualK,     opJumpEqualK,   opJumpLessK,
                                           opJumpLessEqualK, opJumpGreaterK, opJumpGreaterEqualK};
        jumps.push_back(EmitJump(ops[*relation], when, a, constant, place));
    } else {
        int b = Register(right, place);
        // Between registers there are only instructions for equal, less and less or equal, so a >
        // b is emitted as b < a. Both sides have been evaluated already, so their order of
        // evaluation does not change.
        if (*relation == rGreater || *relation == rGreaterEqual) std::swap(a, b), relation = turned[*relation];
        ScriptOp op = *relation == rEqual ? opJumpEqual : *relation == rLess ? opJumpLess : opJumpLessEqual;
        jumps.push_back(EmitJump(op, when, a, b, place));
    }
    FScope->Top = mark;
}

// The value of the expression is certain to be a Boolean.
bool ScriptCompiler::IsBoolean(ScriptNode* node) {
    // Zero in node->Boolean means not yet examined, so No must not be 0. The stored answer keeps
    // repeated questions from walking the same tree again.
    enum { No = 1, Yes };
    TNodes chain;
    bool boolean = false;
    for (;; node = node->A) {
        if (node->Boolean) {
            boolean = node->Boolean == Yes;
            break;
        }
        chain.push_back(node);
        bool through = (node->Kind == nUnary && node->Word == wNot) ||
                       (node->Kind == nBinary && (node->Word == wAnd || node->Word == wOr || node->Word == wXor));
        if (through) continue;
        if (node->Kind == nBinary) boolean = RelationOf(node->Word) || node->Word == wIn || node->Word == wIs;
        if (node->Kind == nName) {
            TSymbol symbol = Find(node->Name, false);
            // Inside a "with" the name might be a member of its object, so even a Boolean constant
            // is not certain there.
            boolean = symbol.Kind == TSymbol::sConstant && symbol.Value->Kind() == ScriptValue::kBool &&
                      FScope->Withs.empty();
        }
        break;
    }
    // Goes back up and stores the answer at each node. For and, or and xor the right side must be
    // Boolean too: (a < b) and n, with n a variable, gives No.
    for (std::size_t i = chain.size(); i-- > 0;) {
        ScriptNode* n = chain[i];
        if (n->Kind == nBinary && (n->Word == wAnd || n->Word == wOr || n->Word == wXor) && boolean) {
            CheckNesting(n->Place);
            boolean = IsBoolean(n->B);
        }
        n->Boolean = boolean ? Yes : No;
    }
    return boolean;
}

// A guess from the declarations: sums of texts are made in one go.
bool ScriptCompiler::IsText(ScriptNode* node) {
    if (node->Kind == nValue) return node->Value->Kind() == ScriptValue::kText;
    bool call = node->Kind == nCall && node->A->Kind == nName;
    if (!call && node->Kind != nName) return false;
    // A call is recognised only by a plain name; the result of a method call is not taken for a
    // text.
    TSymbol symbol = Find(call ? node->A->Name : node->Name, call);
    if (symbol.Kind == TSymbol::sRoutine) return RoutineAt(symbol.Index).Type.Type == stString;
    return symbol.Type && (symbol.Type->Type == stString || symbol.Type->Type == stChar) &&
           symbol.Kind != TSymbol::sType;
}

// ---- What evaluating runs

ScriptCompiler::ERuns ScriptCompiler::Runs(ScriptNode* node) {
    TNodes chain;
    ERuns runs = Nothing;
    for (; node; node = node->A) { // down the left side
        if (node->Runs) {
            runs = ERuns(node->Runs);
            break;
        }
        chain.push_back(node);
        // The descent ends here because "A" of a call is the called name, which RunsCall judges,
        // and "A" of a list is its first item.
        if (node->Kind == nCall || node->Kind == nName || node->Kind == nList) break;
    }
    for (std::size_t i = chain.size(); i-- > 0;) {
        ScriptNode* n = chain[i];
        CheckNesting(n->Place);
        ERuns own = Nothing;
        switch (n->Kind) {
        case nCall: own = RunsCall(n); break;
        case nName: {
            TSymbol symbol = Find(n->Name, false);
            // A routine's name without parentheses counts as a call.
            bool runs =
                symbol.Kind == TSymbol::sRoutine || (symbol.Kind == TSymbol::sFunction && !symbol.Function->BuiltIn);
            if (runs || !FScope->Withs.empty()) own = Code;
            break;
        }
        case nReportValue:
        case nMember: own = Code; break;
        case nBinary:
        case nRange: own = Runs(n->B); break;
        case nIndex:
        case nList:
            for (ScriptNode* item = n->Kind == nIndex ? n->B : n->A; item; item = item->Next)
                own = std::max(own, Runs(item));
            break;
        default: break;
        }
        runs = std::max(runs, own);
        // Stores the strongest effect of the node and everything to its left, which later
        // questions reuse.
        n->Runs = runs;
    }
    return runs;
}

ScriptCompiler::ERuns ScriptCompiler::RunsCall(ScriptNode* node) {
    ERuns runs = Nothing;
    for (ScriptNode* arg = node->B; arg; arg = arg->Next) runs = std::max(runs, Runs(arg));
    // What is called cannot be told from a name here, so the strongest effect is assumed.
    if (node->A->Kind != nName || !FScope->Withs.empty()) return References;
    TSymbol symbol = Find(node->A->Name, true);
    if (symbol.Kind == TSymbol::sRoutine) {
        runs = std::max(runs, Code);
        for (const ScriptRoutineCode::TParam& param : RoutineAt(symbol.Index).Params)
            if (param.ByRef) runs = References;
    } else if (symbol.Kind == TSymbol::sFunction) {
        // A built-in function adds nothing of its own; its arguments and parameters by reference
        // still count.
        if (!symbol.Function->BuiltIn) runs = std::max(runs, Code);
        for (const ScriptParam& param : symbol.Function->Routine.Params)
            if (param.ByRef) runs = References;
    }
    return runs;
}

// The operand is a variable, read in place, and evaluating that may change it first.
bool ScriptCompiler::MayChange(const TOperand& variable, ScriptNode* by) {
    if (variable.Kind != TOperand::Variable) return false;
    ERuns runs = Runs(by);
    // Code that runs can reach a variable without a reference only in the main part, where Routine
    // is -1, or where nested routines exist. Elsewhere the variable keeps its value and the copy
    // is saved.
    bool reachable = FScope->Routine == -1 || FScope->HasNested;
    return runs == References || (runs == Code && reachable);
}
