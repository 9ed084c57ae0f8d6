// Compiling the statements of a script.
#include "platform/script/ScriptCompiler.h"

// Compiles statements by walking their tree nodes and emitting instructions for a register
// machine. Statement picks the method by the kind of node, and those methods call it again for
// nested statements. A jump whose target is not known yet is emitted first, kept in a list and
// aimed by Direct once the code has reached that place. Loops and try-finally bodies keep an entry
// in FScope->Controls while they are compiled, and Leave walks these entries for break, continue
// and exit. Temporary registers taken on the way are given back when Statement resets FScope->Top.
void ScriptCompiler::Statement(ScriptNode* node) {
    if (!node) return;
    CheckNesting(node->Place);
    int mark = FScope->Top;
    switch (node->Kind) {
    case nBlock:
        for (ScriptNode* statement = node->A; statement; statement = statement->Next) Statement(statement);
        break;
    case nAssign: Assign(node); break;
    case nEvaluate: Evaluate(node->A); break;
    case nBreak:
    case nContinue:
    case nExit: Leave(node); break;
    case nIf: If(node); break;
    case nCase: Case(node); break;
    case nWhile: While(node); break;
    case nRepeat: Repeat(node); break;
    case nFor: For(node); break;
    case nWith: With(node); break;
    case nTry: Try(node); break;
    default: Fail(node->Place, u"Expression expected"_s);
    }
    FScope->Top = mark;
}

// ---- Assignments

void ScriptCompiler::Assign(ScriptNode* node) {
    ScriptNode* target = node->A;
    // Within a "with" even a plain name may mean a member, so this direct way is open only when no
    // "with" surrounds the assignment.
    if (target->Kind == nName && FScope->Withs.empty()) {
        TSymbol symbol = Find(target->Name, false);
        if (symbol.Kind == TSymbol::sNone)
            Fail(target->Place, u"Undeclared identifier: %1"_s.arg(FTree.Spelling(target->Name)));
        if (!symbol.IsVariable() || symbol.ReadOnly)
            Fail(target->Place, u"Cannot assign to %1"_s.arg(FTree.Spelling(target->Name)));
        if (!Append(symbol, target, node->B, node->Place)) AssignVariable(symbol, node->B, node->Place);
        return;
    }
    // The right side is compiled before the target is located: in "A[F] := G", G runs before F.
    int value = Temp(node->Place);
    EvaluateTo(node->B, value);
    if (target->Kind == nName) return StoreName(target, value);
    Store(Locate(target), value);
}

void ScriptCompiler::AssignVariable(const TSymbol& symbol, ScriptNode* value, int place) {
    int mark = FScope->Top, from = Here();
    // A register variable without bounds is offered to Evaluate as the place for the result; Put
    // covers the case that the result ended up elsewhere. Any other variable is computed in a
    // temporary first and changes only in StoreVariable, after the whole value is there.
    if (IsRegister(symbol) && !(symbol.Type && symbol.Type->HasBounds())) {
        TOperand result = Evaluate(value, symbol.Index);
        if (symbol.Type) CheckTypes(symbol.Type->Type, result.Type, place);
        Put(result, symbol.Index, place);
        Convert(symbol.Index, result, symbol.Type, from, place);
    } else {
        int temp = Temp(place);
        TOperand result = Evaluate(value, temp);
        if (symbol.Type) CheckTypes(symbol.Type->Type, result.Type, place);
        Put(result, temp, place);
        StoreVariable(symbol, temp, place);
    }
    FScope->Top = mark;
}

// A name in a "with" statement: a member of one of the objects or a variable. What the objects are may show only when the
// script runs.
void ScriptCompiler::StoreName(ScriptNode* target, int value) {
    TSymbol symbol = Find(target->Name, false);
    const std::vector<TWith> withs = FScope->Withs;
    std::vector<int> ends;
    // opSetMember is told only the register of the object, so the value has to lie in the register
    // right after it.
    auto storeMember = [&](const TWith& with) {
        int base = Temp(target->Place), last = Temp(target->Place);
        Emit(opMove, 0, base, with.Register, 0, target->Place);
        Emit(opTake, 0, last, value, 0, target->Place);
        Emit(opSetMember, 0, base, MemberSite(target->Name), 0, target->Place);
        FScope->Top = base;
    };
    // Innermost object first, so its members hide those of outer objects and variables. A known
    // class is asked while compiling: a miss costs no code, a hit ends the search.
    for (auto with = withs.rbegin(); with != withs.rend(); ++with) {
        if (with->Class && !MemberOf(with->Class, target->Name)) continue;
        if (with->Class) {
            storeMember(*with);
            Direct(ends, Here());
            return;
        }
        if (symbol.Kind == TSymbol::sNone && with + 1 == withs.rend()) break;
        // With an unknown class the code itself asks for the member. On a miss it goes on to the
        // next candidate, on a hit it stores and jumps behind all the others.
        int has = Temp(target->Place);
        Emit(opHasMember, 0, has, with->Register, MemberSite(target->Name), target->Place);
        int no = EmitLong(opJumpFalse, 0, has, 0, target->Place);
        storeMember(*with);
        ends.push_back(EmitLong(opJump, 0, 0, 0, target->Place));
        Direct(no, Here());
    }
    if (symbol.Kind == TSymbol::sNone) {
        if (withs.empty()) Fail(target->Place, u"Undeclared identifier: %1"_s.arg(FTree.Spelling(target->Name)));
        storeMember(withs.back());
    } else if (!symbol.IsVariable() || symbol.ReadOnly) {
        Fail(target->Place, u"Cannot assign to %1"_s.arg(FTree.Spelling(target->Name)));
    } else {
        StoreVariable(symbol, value, target->Place);
    }
    Direct(ends, Here());
}

// "S := S + ..." on a variable that is no register: the text grows where it is instead of being copied there and back.
bool ScriptCompiler::Append(const TSymbol& symbol, ScriptNode* target, ScriptNode* value, int place) {
    // Every refusal comes before the first Temp or Emit, so after false Assign can compile the
    // statement the ordinary way.
    if (IsRegister(symbol) || !symbol.Type || (symbol.Type->Type != stString && symbol.Type->Type != stVariant))
        return false;
    std::vector<ScriptNode*> chain;
    bool text = symbol.Type->Type == stString;
    // Sums lean to the left: "S := S + A + B" is (S + A) + B, so the chain receives the node of B,
    // then that of A, and value ends at S. An operand that runs something could see or change the
    // variable while it grows, hence the refusal.
    for (; value->Kind == nBinary && value->Word == wPlus; value = value->A) {
        if (Runs(value->B) != Nothing) return false;
        text = text || IsText(value->B);
        chain.push_back(value);
    }
    // A Variant needs at least one operand known to be text, since "V := V + 1" may be an addition
    // of numbers.
    if (!text || chain.empty() || chain.size() > 200 || value->Kind != nName || value->Name != target->Name)
        return false;
    int reference = Temp(place);
    Refer(symbol, reference, place);
    Sum(chain, chain.size(), chain.size(), {}, reference + 1, -1, reference);
    return true;
}

// ---- Branches and loops

void ScriptCompiler::If(ScriptNode* node) {
    std::vector<int> ends;
    // "else if" is followed in this loop rather than by recursion, so a long chain does not count
    // as deep nesting.
    for (; node; node = node->C) {
        if (node->Kind != nIf) {
            Statement(node);
            break;
        }
        std::vector<int> no;
        int mark = FScope->Top;
        Jump(node->A, false, no);
        FScope->Top = mark;
        Statement(node->B);
        // Without an else part the code already stands at the end, and no jump is needed.
        if (node->C) ends.push_back(EmitLong(opJump, 0, 0, 0, node->Place));
        Direct(no, Here());
    }
    Direct(ends, Here());
}

void ScriptCompiler::Case(ScriptNode* node) {
    // The selector is evaluated once and keeps its register through all comparisons. Items are
    // tested in order and the first hit wins: for 2, "1: A; 2: B; 2: C" runs only B.
    int chosen = Temp(node->Place);
    EvaluateTo(node->A, chosen);
    std::vector<int> ends;
    for (ScriptNode* item = node->B; item; item = item->Next) {
        std::vector<int> hits;
        int mark = FScope->Top;
        for (ScriptNode* value = item->A; value; value = value->Next) {
            if (value->Kind == nRange) {
                int low = Temp(value->Place), high = Temp(value->Place);
                EvaluateTo(value->A, low);
                EvaluateTo(value->B, high);
                Emit(opRange, 0, low, 0, 0, value->Place);
                Emit(opList, 0, low, 1, 0, value->Place);
                Emit(opIn, 0, low, chosen, low, value->Place);
                hits.push_back(EmitLong(opJumpTrue, 0, low, 0, value->Place));
            } else {
                TOperand operand = Evaluate(value);
                // 0x10000 is one more than the largest constant number that opJumpEqualK is given
                // here, so a value that is no constant takes the same way as a constant with too
                // high a number: through a register.
                int constant = operand.Kind == TOperand::Value ? Constant(*operand.Constant) : 0x10000;
                if (constant <= 0xffff)
                    hits.push_back(EmitJump(opJumpEqualK, 1, chosen, constant, value->Place));
                else
                    hits.push_back(EmitJump(opJumpEqual, 1, chosen, Register(operand, value->Place), value->Place));
            }
            FScope->Top = mark;
        }
        // Reached when no value of this item matched; it leads past the item's statement to the
        // next item or the else part.
        int next = EmitLong(opJump, 0, 0, 0, item->Place);
        Direct(hits, Here());
        Statement(item->B);
        ends.push_back(EmitLong(opJump, 0, 0, 0, item->Place));
        Direct(next, Here());
    }
    Statement(node->C);
    Direct(ends, Here());
}

void ScriptCompiler::While(ScriptNode* node) {
    // The condition stands at the top and is evaluated again for each turn. Continue leads to the
    // opLoop at the bottom, which goes back to it.
    int start = Here(), mark = FScope->Top;
    std::vector<int> ends;
    Jump(node->A, false, ends);
    FScope->Top = mark;
    FScope->Controls.push_back({true, {}, {}, -1, {}});
    Statement(node->B);
    TControl control = std::move(FScope->Controls.back());
    FScope->Controls.pop_back();
    Direct(control.Continues, Here());
    Direct(EmitLong(opLoop, 0, 0, 0, node->Place), start);
    Direct(ends, Here());
    Direct(control.Breaks, Here());
}

void ScriptCompiler::Repeat(ScriptNode* node) {
    int start = Here();
    FScope->Controls.push_back({true, {}, {}, -1, {}});
    Statement(node->A);
    TControl control = std::move(FScope->Controls.back());
    FScope->Controls.pop_back();
    // Continue lands before the condition, so it still tests "until" and does not start another
    // turn unasked.
    Direct(control.Continues, Here());
    std::vector<int> ends;
    Jump(node->B, true, ends);
    Direct(EmitLong(opLoop, 0, 0, 0, node->Place), start);
    Direct(ends, Here());
    Direct(control.Breaks, Here());
}

void ScriptCompiler::For(ScriptNode* node) {
    ScriptNode* name = node->A;
    TSymbol variable = Find(name->Name, false);
    if (variable.Kind == TSymbol::sNone)
        Fail(name->Place, u"Undeclared identifier: %1"_s.arg(FTree.Spelling(name->Name)));
    if (!variable.IsVariable() || variable.ReadOnly)
        Fail(name->Place, u"Cannot assign to %1"_s.arg(FTree.Spelling(name->Name)));

    // A whole number in a register is counted where it is; any other variable gets a copy of the counter for each turn.
    quint8 conv = variable.Type ? variable.Type->Conv : quint8(cvNone);
    bool direct = IsRegister(variable) && (conv == cvInt || conv == cvReal || conv == cvNone);
    // Start and limit are both evaluated once, before the variable is touched: with I = 5, "for I
    // := 1 to I" has the limit 5.
    int counter = Temp(node->Place), limit = Temp(node->Place);
    EvaluateTo(node->B, counter);
    EvaluateTo(node->C, limit);
    const bool characters = variable.Type && variable.Type->Type == stChar; // counted by their codes
    const auto toCode = [&](int reg) {
        if (characters) Emit(opCharacter, 1, reg, 0, 0, node->Place);
    };
    toCode(counter);
    toCode(limit);
    if (direct) {
        Emit(opTake, 0, variable.Index, counter, 0, node->Place);
        counter = variable.Index;
    }
    // Gives a variable that is not counted in place its copy of the counter, turned back from a
    // code into a character if need be. The counter itself stays a number.
    auto store = [&] {
        if (direct) return;
        int copy = Temp(node->Place);
        Emit(opMove, 0, copy, counter, 0, node->Place);
        if (characters) Emit(opCharacter, 0, copy, 0, 0, node->Place);
        StoreVariable(variable, copy, node->Place);
        FScope->Top = copy;
    };
    int none = EmitJump(opForPrepare, node->Flag, counter, limit, node->Place);
    int start = Here();
    store();
    FScope->Controls.push_back({true, {}, {}, -1, {}});
    Statement(node->D);
    TControl control = std::move(FScope->Controls.back());
    FScope->Controls.pop_back();
    Direct(control.Continues, Here());
    // The body may have assigned to the variable, so the counter is read back from it before
    // opForLoop goes on counting. Continue lands here too and must not skip this.
    if (!direct) {
        int mark = FScope->Top;
        Put(Read(variable, counter, node->Place), counter, node->Place);
        toCode(counter);
        FScope->Top = mark;
    }
    Direct(EmitJump(opForLoop, node->Flag, counter, limit, node->Place), start);
    // A loop without turns and one that has run out meet here and both store the counter. Break
    // lands behind the store, so the variable keeps the value it had at that moment.
    Direct(none, Here());
    store();
    Direct(control.Breaks, Here());
}

void ScriptCompiler::With(ScriptNode* node) {
    std::size_t before = FScope->Withs.size();
    // Each object is pushed before the next is compiled, so in "with A, B do" B may be a member of
    // A. The registers stay taken through the body, which reads the objects from there instead of
    // evaluating them again.
    for (ScriptNode* object = node->A; object; object = object->Next) {
        int reg = Temp(object->Place);
        TOperand value = Evaluate(object, reg);
        Put(value, reg, object->Place);
        FScope->Withs.push_back({reg, ClassOf(value.Type)});
    }
    Statement(node->B);
    FScope->Withs.resize(before);
}

// ---- Leaving

void ScriptCompiler::RunFinally(TControl& control, int place) {
    // The finally block is not compiled yet; Try aims all the jumps in Runs at it later.
    control.Runs.push_back(EmitLong(opFinally, 0, control.Register, 0, place));
}

void ScriptCompiler::Leave(ScriptNode* node) {
    std::vector<TControl>& controls = FScope->Controls;
    // From the inside out: every finally block on the way is run, the inner ones first. Break and
    // continue stop at the nearest loop, while exit passes all loops. In a loop within
    // try-finally, break runs no finally block, but exit does.
    for (std::size_t i = controls.size(); i-- > 0;) {
        if (!controls[i].Loop) {
            RunFinally(controls[i], node->Place);
        } else if (node->Kind != nExit) {
            int jump = EmitLong(opJump, 0, 0, 0, node->Place);
            (node->Kind == nBreak ? controls[i].Breaks : controls[i].Continues).push_back(jump);
            return;
        }
    }
    if (node->Kind != nExit)
        Fail(node->Place, u"'%1' outside a loop"_s.arg(node->Kind == nBreak ? u"break"_s : u"continue"_s));
    // The main program has nothing to return from, so its exits are collected as jumps. A routine
    // returns at once, with its result register if it has one.
    if (FScope->Routine < 0)
        FScope->Exits.push_back(EmitLong(opJump, 0, 0, 0, node->Place));
    else
        Emit(opReturn, FScope->Result >= 0, std::max(FScope->Result, 0), 0, 0, node->Place);
}

void ScriptCompiler::Try(ScriptNode* node) {
    int reg = Temp(node->Place);
    if (!node->Flag) Temp(node->Place); // message and class
    if (node->Flag) FScope->Controls.push_back({false, {}, {}, reg, {}});
    int from = Here();
    Statement(node->A);
    // The protected range ends before the opFinally of the normal way. The entry in Controls is
    // gone by then as well, so an exit inside the finally block does not run that same block
    // again.
    int to = Here(), end;
    TControl control;
    if (node->Flag) {
        control = std::move(FScope->Controls.back());
        FScope->Controls.pop_back();
        RunFinally(control, node->Place);
    }
    end = EmitLong(opJump, 0, 0, 0, node->Place);
    // Tries within the body have added their entries already, so inner ranges stand before the
    // outer ones that enclose them.
    FProgram->Tries.push_back({from, to, Here(), quint16(reg), node->Flag});
    Direct(control.Runs, Here());
    if (node->Flag) {
        Statement(node->B);
        Emit(opEndFinally, 0, reg, 0, 0, node->Place);
    } else {
        Emit(opCaught, 0, reg, 0, 0, node->Place);
        // Caught names the register of the exception only while the handler is compiled; nested
        // handlers stack up, the innermost last.
        FScope->Caught.push_back(reg);
        Statement(node->B);
        FScope->Caught.pop_back();
    }
    Direct(end, Here());
}
