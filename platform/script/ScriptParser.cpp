// The grammar of the script language, one function a rule.
#include "platform/script/ScriptParser.h"

#include "platform/script/ScriptStack.h"

// Reads the first word at once, because the rules work with one word of lookahead: on entry FToken
// is the first word not yet used, and on return the first one behind what the rule took.
ScriptParser::ScriptParser(const ScriptSource& source, ScriptTree& tree)
    : FSource(source), FTree(tree), FLexer(source.Text) {
    Advance();
}

// ---- Words

void ScriptParser::Advance() {
    FToken = FLexer.Next();
    // A fault of the lexer is raised as soon as the word becomes the lookahead, so no rule ever
    // has to deal with wFault.
    if (FToken.Word == wFault) FailHere(FToken.Value.ToText());
}

// Compares the source text itself. It serves words such as "forward", "set" and "default", which
// the lexer delivers as plain names and which mean something only in certain places.
bool ScriptParser::IsName(QStringView name) const {
    return Is(wName) && SameName(QStringView(FSource.Text).sliced(FToken.Start, FToken.End - FToken.Start), name);
}

bool ScriptParser::Accept(ScriptWord word) {
    if (!Is(word)) return false;
    Advance();
    return true;
}

void ScriptParser::Expect(ScriptWord word) {
    if (!Accept(word)) Unexpected(u'\'' + ScriptLexer::Spelling(word) + u'\'');
}

int ScriptParser::Name() {
    if (!Is(wName)) Unexpected(u"'name'"_s);
    // The spelling is cut out of the source by the bounds in FToken, so this must come before
    // Advance, which replaces them.
    int name = FTree.NameNumber(QStringView(FSource.Text).sliced(FToken.Start, FToken.End - FToken.Start));
    Advance();
    return name;
}

void ScriptParser::FailHere(const QString& message) const { FSource.Fail(Place(), message); }

void ScriptParser::Unexpected(const QString& expected) const {
    // Quotes at most 60 characters, so that a long text constant does not fill the message. At the
    // end of the source the cut is empty, and the spelling of wFinish stands in.
    QString found = FSource.Text.mid(FToken.Start, std::min(FToken.End - FToken.Start, 60));
    if (found.isEmpty()) found = ScriptLexer::Spelling(wFinish);
    FailHere(u"%1 expected but '%2' found"_s.arg(expected, found));
}

// Every recursion of the grammar has to pass through this check, or a deeply nested script ends
// the stack. Routine, Type, Statement, Expression and the prefix branch of Factor call it, which
// covers all the cycles; a new recursive rule must call it too or go through one of these.
void ScriptParser::CheckNesting() const {
    if (ScriptStackLow()) FailHere(u"Nested too deeply"_s);
}

// ---- Programs and declarations

ScriptNode* ScriptParser::Program() {
    // A gets the units, C the declarations and D the main block. D stays null for a source that
    // has declarations only or is empty, which is accepted.
    ScriptNode* program = Add(nProgram);
    if (Is(wOther)) {
        // "#language PascalScript" in the first line
        QStringView first =
            QStringView(FSource.Text).first(FSource.Lines.size() > 1 ? FSource.Lines[1] : FSource.Text.size());
        // Any other line that starts with such a word is left alone here and then fails below, as
        // "'begin'" is expected.
        if (first.startsWith(u"#language", Qt::CaseInsensitive)) {
            if (!first.contains(u"pascal", Qt::CaseInsensitive))
                FailHere(u"Unknown language: %1"_s.arg(first.sliced(9).trimmed()));
            FLexer.SkipLine();
            Advance();
        }
    }
    if (Accept(wProgram)) {
        Name();
        Expect(wSemicolon);
    }
    if (Is(wUses)) program->A = Uses();
    program->C = Declarations();
    if (!Is(wBegin)) {
        if (!Is(wFinish)) Unexpected(u"'begin'"_s);
        return program;
    }
    program->D = Block();
    // What follows the final "end." does not belong to the script and may be anything.
    if (Is(wDot)) return program;
    // Without the dot only one semicolon may follow the last "end", and then the source must be
    // over.
    Accept(wSemicolon);
    if (!Is(wFinish)) Unexpected(u"'.'"_s);
    return program;
}

// For a source that is a single expression. Anything left over is a fault: "1 + 2 3" fails at the
// 3.
ScriptNode* ScriptParser::WholeExpression() {
    ScriptNode* expression = Expression();
    if (!Is(wFinish)) Unexpected(u"'end of text'"_s);
    return expression;
}

ScriptNode* ScriptParser::Uses() {
    // Here and in the other lists, "end" points to the slot that the next node goes into: first
    // the head, then the Next of the last node. So order is kept and the first node needs no
    // special case.
    ScriptNode *first = nullptr, **end = &first;
    do {
        // Steps over "uses" in the first turn and over the comma in later ones.
        Advance();
        ScriptNode* unit = *end = Add(nName);
        end = &unit->Next;
        if (Is(wText))
            unit->Name = FTree.NameNumber(FToken.Value.ToText()), Advance();
        else
            unit->Name = Name();
    } while (Is(wComma));
    Expect(wSemicolon);
    return first;
}

// Sections may come in any order and repeat; all their nodes form one list in source order. The
// first word that opens no section ends it, and the caller decides whether that word is right.
ScriptNode* ScriptParser::Declarations() {
    ScriptNode *first = nullptr, **end = &first;
    for (;;) {
        if (Accept(wConst))
            Constants(end);
        else if (Accept(wVar))
            Variables(end);
        else if (Is(wProcedure) || Is(wFunction))
            end = &(*end = Routine())->Next;
        else
            return first;
    }
}

// Appends to the caller's list by moving its "end". One "const" covers all the declarations that
// follow as long as the next word is a name.
void ScriptParser::Constants(ScriptNode**& end) {
    do {
        ScriptNode* constant = Add(nDeclare);
        constant->Flag = true;
        constant->Name = Name();
        if (Accept(wColon)) constant->A = Type();
        Expect(wEqual);
        constant->B = Expression();
        Expect(wSemicolon);
        end = &(*end = constant)->Next;
    } while (Is(wName));
}

void ScriptParser::Variables(ScriptNode**& end) {
    do {
        ScriptNode** from = end;
        do {
            ScriptNode* variable = Add(nDeclare);
            variable->Name = Name();
            end = &(*end = variable)->Next;
        } while (Accept(wComma));
        Expect(wColon);
        ScriptNode* type = Type();
        ScriptNode* value = Accept(wEqual) ? Expression() : nullptr;
        Expect(wSemicolon);
        // From the first name of this group on, all get the same type and value nodes: in "a, b:
        // Integer = 5" both point to one type and one 5. Whoever changes such a node changes it
        // for the whole group. Earlier groups lie before "from" and are not touched.
        for (ScriptNode* v = *from; v; v = v->Next) v->A = type, v->B = value;
    } while (Is(wName));
}

ScriptNode* ScriptParser::Routine() {
    CheckNesting();
    bool function = Is(wFunction);
    Advance();
    ScriptNode* routine = RoutineHead(function);
    Expect(wSemicolon);
    // A forward declaration keeps C and D null. A routine with a body always has a D, even for an
    // empty "begin end".
    if (IsName(u"forward")) {
        Advance();
    } else {
        routine->C = Declarations();
        routine->D = Block();
    }
    // The semicolon may be left out only where the source ends.
    if (!Is(wFinish)) Expect(wSemicolon);
    return routine;
}

ScriptNode* ScriptParser::RoutineHead(bool function) {
    ScriptNode* routine = Add(nRoutine);
    routine->Flag = function;
    routine->Name = Name();
    if (Accept(wLeft)) routine->A = Params(wRight);
    if (Accept(wColon)) routine->B = Type();
    return routine;
}

// The opening bracket has been taken by the caller; the closing one is taken here. An empty pair
// gives null, just like no brackets at all.
ScriptNode* ScriptParser::Params(ScriptWord close) {
    ScriptNode *first = nullptr, **end = &first;
    while (!Accept(close)) {
        bool byRef = Accept(wVar);
        // "const" is accepted but leaves no trace in the tree; only "var" sets Flag.
        if (!byRef) Accept(wConst);
        ScriptNode** from = end;
        do {
            ScriptNode* param = Add(nParam);
            param->Flag = byRef;
            param->Name = Name();
            end = &(*end = param)->Next;
        } while (Accept(wComma));
        ScriptNode* type = Accept(wColon) ? Type() : nullptr;
        ScriptNode* value = Accept(wEqual) ? Expression() : nullptr;
        // As with variables, the names of one group share their type and value nodes, and both may
        // be null.
        for (ScriptNode* p = *from; p; p = p->Next) p->A = type, p->B = value;
        if (!Is(close)) Expect(wSemicolon);
    }
    return first;
}

ScriptNode* ScriptParser::Type() {
    CheckNesting();
    ScriptNode* type = Add(nType);
    if (!Accept(wArray)) {
        type->Name = Name();
        return type;
    }
    // "array" with neither bounds nor "of" becomes an ordinary named type. Otherwise Flag is set,
    // A is the element type and B the bounds, null for an open array: "array[1..3] of array of
    // Real" has a B outside and none inside.
    bool bare = !Is(wLeftSquare) && !Is(wOf);
    if (bare) { // the type Array: any array
        type->Name = FTree.NameNumber(u"Array");
        return type;
    }
    type->Flag = true;
    if (Accept(wLeftSquare)) type->B = Dimensions();
    Expect(wOf);
    type->A = Type();
    return type;
}

ScriptNode* ScriptParser::Dimensions() {
    ScriptNode* dimensions = Items(wRightSquare);
    if (!dimensions) Unexpected(u"Expression"_s);
    Expect(wRightSquare);
    return dimensions;
}

// ---- Declarations of hosts

ScriptNode* ScriptParser::HostRoutine() {
    bool function = Is(wFunction);
    // "constructor" is a plain name to the lexer. It gives a node with Flag false, as a procedure
    // does.
    if (function || Is(wProcedure) || IsName(u"constructor"))
        Advance();
    else
        Unexpected(u"'function'"_s);
    ScriptNode* routine = RoutineHead(function);
    Accept(wSemicolon);
    if (!Is(wFinish)) Unexpected(u"';'"_s);
    return routine;
}

// The result has the form of a function: what stands in square brackets becomes its parameters,
// and the type its result.
ScriptNode* ScriptParser::HostVariable(bool& isDefault) {
    ScriptNode* variable = Add(nRoutine);
    int name = Name();
    // "default" is a prefix only when another name follows. In "default Items[I: Integer]: T" the
    // name is Items; in "default: T" the variable itself is called default.
    isDefault = Is(wName) && SameName(FTree.Spelling(name), u"default");
    variable->Name = isDefault ? Name() : name;
    variable->Flag = true;
    if (Accept(wLeftSquare)) variable->A = Params(wRightSquare);
    if (Accept(wColon)) variable->B = Type();
    Accept(wSemicolon);
    if (!Is(wFinish)) Unexpected(u"';'"_s);
    return variable;
}

std::vector<QString> ScriptParser::HostEnum(QString& name, bool& isSet) {
    std::vector<QString> members;
    name = FTree.Spelling(Name());
    Expect(wEqual);
    isSet = IsName(u"set");
    // Takes both "Name = (a, b)" and "Name = set of (a, b)".
    if (isSet) Advance(), Expect(wOf);
    Expect(wLeft);
    do members.push_back(FTree.Spelling(Name()));
    while (Accept(wComma));
    Expect(wRight);
    Accept(wSemicolon);
    if (!Is(wFinish)) Unexpected(u"';'"_s);
    return members;
}

// ---- Statements

ScriptNode* ScriptParser::Block() {
    Expect(wBegin);
    ScriptNode* block = Statements();
    if (!Is(wEnd)) Unexpected(u"'end'"_s);
    // The word after the last "end" is looked at only when it is the dot: behind that may stand anything.
    Advance();
    return block;
}

ScriptNode* ScriptParser::Statements() {
    ScriptNode* block = Add(nBlock);
    ScriptNode** end = &block->A;
    for (;;) {
        // An empty statement yields null and is not linked, so ";;" leaves nothing in the block.
        if (ScriptNode* statement = Statement(false)) end = &(*end = statement)->Next;
        if (Accept(wSemicolon)) continue;
        // The closing word is not taken, nor is it matched with the opening one: the caller does
        // that, so "begin ... until" fails in Block.
        if (Is(wEnd) || Is(wUntil) || Is(wExcept) || Is(wFinally) || Is(wFinish)) return block;
        Unexpected(u"';'"_s);
    }
}

// Null for an empty statement.
ScriptNode* ScriptParser::Statement(bool orElse) {
    CheckNesting();
    switch (FToken.Word) {
    case wBegin: return Block();
    case wIf: return If(orElse);
    case wCase: return Case();
    case wFor: return For(orElse);
    case wWith: return With(orElse);
    case wTry: return Try();
    case wWhile: {
        ScriptNode* loop = Add(nWhile);
        Advance();
        loop->A = Expression();
        Expect(wDo);
        loop->B = Statement(orElse);
        return loop;
    }
    case wRepeat: {
        ScriptNode* loop = Add(nRepeat);
        Advance();
        loop->A = Statements();
        Expect(wUntil);
        loop->B = Expression();
        return loop;
    }
    case wBreak:
    case wContinue:
    case wExit: {
        ScriptNode* jump = Add(Is(wBreak) ? nBreak : Is(wContinue) ? nContinue : nExit);
        Advance();
        return jump;
    }
    case wSemicolon:
    case wEnd:
    case wUntil:
    case wExcept:
    case wFinally:
    case wFinish: return nullptr;
    case wElse:
        // orElse tells that an "if" or a case item around this statement may own the "else". Then
        // the statement is empty, as in "if a then else b". It is handed down through the bodies
        // of loops and "with", as these end where the outer statement does.
        if (orElse) return nullptr;
        [[fallthrough]];
    default: return SimpleStatement();
    }
}

ScriptNode* ScriptParser::SimpleStatement() {
    ScriptNode* target = Designator();
    // An assignment is placed at its ":=", a bare expression where its target is placed.
    ScriptNode* statement = FTree.Add(Is(wAssign) ? nAssign : nEvaluate, Is(wAssign) ? Place() : target->Place);
    statement->A = target;
    if (Accept(wAssign)) statement->B = Expression();
    return statement;
}

// A chain of "else if" is read in a loop: a table of prices may be written as one.
ScriptNode* ScriptParser::If(bool orElse) {
    ScriptNode *first = nullptr, **end = &first;
    for (;;) {
        ScriptNode* test = *end = Add(nIf);
        Expect(wIf);
        test->A = Expression();
        Expect(wThen);
        // Always true, as this "if" can take the "else" itself; so an "else" goes to the innermost
        // "if" that is still open.
        test->B = Statement(true);
        if (!Accept(wElse)) return first;
        // The next test hangs in the else slot of this one: "if a then x else if b then y else z"
        // gives a test of a whose C is a test of b whose C is z.
        end = &test->C;
        if (Is(wIf)) continue;
        *end = Statement(orElse);
        return first;
    }
}

ScriptNode* ScriptParser::Case() {
    ScriptNode* choice = Add(nCase);
    ScriptNode** end = &choice->B;
    Expect(wCase);
    choice->A = Expression();
    Expect(wOf);
    while (!Is(wEnd) && !Is(wElse)) {
        ScriptNode* item = Add(nCaseItem);
        // Labels may be ranges, as in "1..3, 7:".
        item->A = Items(wColon);
        if (!item->A) Unexpected(u"Expression"_s);
        Expect(wColon);
        // An "else" right behind the item's statement, without a semicolon, ends the item and
        // opens the else part of the "case", unless an "if" within the item takes it.
        item->B = Statement(true);
        end = &(*end = item)->Next;
        if (!Accept(wSemicolon)) break;
    }
    if (Accept(wElse)) choice->C = Statements();
    Expect(wEnd);
    return choice;
}

ScriptNode* ScriptParser::For(bool orElse) {
    ScriptNode* loop = Add(nFor);
    Expect(wFor);
    loop->A = Add(nName);
    loop->A->Name = Name();
    Expect(wAssign);
    loop->B = Expression();
    // Must be read before Advance steps over "to" or "downto".
    loop->Flag = Is(wDownto);
    if (!loop->Flag && !Is(wTo)) Unexpected(u"'to'"_s);
    Advance();
    loop->C = Expression();
    Expect(wDo);
    loop->D = Statement(orElse);
    return loop;
}

ScriptNode* ScriptParser::With(bool orElse) {
    ScriptNode* with = Add(nWith);
    ScriptNode** end = &with->A;
    do {
        // Steps over "with" first and over each comma later. "with a, b do" is one node with two
        // targets in A.
        Advance();
        end = &(*end = Designator())->Next;
    } while (Is(wComma));
    Expect(wDo);
    with->B = Statement(orElse);
    return with;
}

ScriptNode* ScriptParser::Try() {
    ScriptNode* attempt = Add(nTry);
    Expect(wTry);
    attempt->A = Statements();
    // One "try" has either "finally" or "except". For both, one must be nested in the other, since
    // after the second part only "end" is accepted.
    attempt->Flag = Is(wFinally);
    if (!attempt->Flag && !Is(wExcept)) Unexpected(u"'except'"_s);
    Advance();
    attempt->B = Statements();
    Expect(wEnd);
    return attempt;
}

// ---- Expressions

ScriptNode* ScriptParser::Binary(ScriptNode* left, ScriptNode* (ScriptParser::*right)()) {
    // Called with FToken on the operator. "right" reads the next tighter level only, and the
    // callers loop with the result as the new left side, so equal operators group from the left:
    // "a - b - c" is (a - b) - c.
    ScriptNode* node = Add(nBinary);
    node->Word = FToken.Word;
    Advance();
    node->A = left;
    node->B = (this->*right)();
    return node;
}

// Comparisons bind loosest, so "a = 1 and b = 2" reads as (a = (1 and b)) = 2; such conditions
// need parentheses.
ScriptNode* ScriptParser::Expression() {
    CheckNesting();
    ScriptNode* left = Simple();
    while (Is(wEqual) || Is(wNotEqual) || Is(wLess) || Is(wLessEqual) || Is(wGreater) || Is(wGreaterEqual) || Is(wIn) ||
           Is(wIs))
        left = Binary(left, &ScriptParser::Simple);
    return left;
}

ScriptNode* ScriptParser::Simple() {
    ScriptNode* left;
    if (Is(wPlus) || Is(wMinus)) {
        left = Add(nUnary);
        left->Word = FToken.Word;
        Advance();
        // A sign at the start covers the whole first term: "-a * b + c" is (-(a * b)) + c. A sign
        // further on is read by Factor and covers one factor only.
        left->A = Term();
    } else {
        left = Term();
    }
    while (Is(wPlus) || Is(wMinus) || Is(wOr) || Is(wXor)) left = Binary(left, &ScriptParser::Term);
    return left;
}

ScriptNode* ScriptParser::Term() {
    ScriptNode* left = Factor();
    while (Is(wTimes) || Is(wSlash) || Is(wDiv) || Is(wMod) || Is(wAnd) || Is(wShl) || Is(wShr))
        left = Binary(left, &ScriptParser::Factor);
    return left;
}

ScriptNode* ScriptParser::Factor() {
    if (Is(wNot) || Is(wPlus) || Is(wMinus)) {
        // A row such as "not not not a" recurses here without passing through Expression, so it
        // needs its own check.
        CheckNesting();
        ScriptNode* node = Add(nUnary);
        node->Word = FToken.Word;
        Advance();
        node->A = Factor();
        return node;
    }
    if (Accept(wAt)) {
        ScriptNode* node = Add(nAddress);
        node->Name = Name();
        return node;
    }
    return Designator();
}

// Wraps the value from the inside out: "a.b[1](2)" is a call of an index of a member of a. This is
// a loop, so a long chain takes no stack here.
ScriptNode* ScriptParser::Designator() {
    ScriptNode* value = Primary();
    for (;;) {
        ScriptNode* next;
        if (Is(wDot)) {
            next = Add(nMember);
            Advance();
            next->Name = Name();
        } else if (Is(wLeftSquare)) {
            next = Add(nIndex);
            Advance();
            next->B = Arguments(wRightSquare);
            // An index needs at least one expression, while "f()" is a call whose B is null. "a[1,
            // 2]" is one node with two arguments.
            if (!next->B) Unexpected(u"Expression"_s);
            Expect(wRightSquare);
        } else if (Is(wLeft)) {
            // A call is placed where the thing called is, not at its parenthesis.
            next = FTree.Add(nCall, value->Place);
            Advance();
            next->B = Arguments(wRight);
            Expect(wRight);
        } else {
            return value;
        }
        next->A = value;
        value = next;
    }
}

ScriptNode* ScriptParser::Primary() {
    ScriptNode* node;
    switch (FToken.Word) {
    case wName:
        node = Add(nName);
        node->Name = Name();
        return node;
    case wNumber:
    case wText:
    case wReportValue:
        // An empty one counts as a missing expression and fails below.
        if (Is(wReportValue) && FToken.Value.ToText().isEmpty()) break;
        node = Add(Is(wReportValue) ? nReportValue : nValue);
        node->Value = FTree.Keep(FToken.Value);
        Advance();
        return node;
    // Parentheses leave no node; they show only in the shape of the tree.
    case wLeft:
        Advance();
        node = Expression();
        Expect(wRight);
        return node;
    case wLeftSquare:
        node = Add(nList);
        Advance();
        node->A = Items(wRightSquare);
        Expect(wRightSquare);
        return node;
    default: break;
    }
    Unexpected(u"Expression"_s);
}

// Reads expressions and ranges for lists, case labels and array bounds. "close" is only looked at,
// to tell an empty list, which gives null; the caller takes it. After a comma another item must
// follow.
ScriptNode* ScriptParser::Items(ScriptWord close) {
    ScriptNode *first = nullptr, **end = &first;
    if (Is(close)) return first;
    do {
        ScriptNode* item = Expression();
        if (Is(wRange)) {
            ScriptNode* range = Add(nRange);
            Advance();
            range->A = item;
            range->B = Expression();
            item = range;
        }
        end = &(*end = item)->Next;
    } while (Accept(wComma));
    return first;
}

// Like Items but without ranges: in "a[1..3]" the reading stops at the ".." and the caller misses
// its bracket.
ScriptNode* ScriptParser::Arguments(ScriptWord close) {
    ScriptNode *first = nullptr, **end = &first;
    if (Is(close)) return first;
    do end = &(*end = Expression())->Next;
    while (Accept(wComma));
    return first;
}
