// Reads the grammar of the script language into a tree; also the declarations by which hosts register names.
#pragma once

#include "platform/script/ScriptTree.h"

// Faults are EScript with the place of the word that does not fit.
class ScriptParser {
public:
    ScriptParser(const ScriptSource& source, ScriptTree& tree);

    ScriptNode* Program();
    ScriptNode* WholeExpression(); // nothing may follow it

    // Declarations of hosts.
    ScriptNode* HostRoutine();                 // "function F(A: Integer = 1): String", "constructor Create"
    ScriptNode* HostVariable(bool& isDefault); // "Width: Double", "default Items[Index: Integer]: TItem": nRoutine
    std::vector<QString> HostEnum(QString& name, bool& isSet); // "T = (a, b)", "T = set of (a, b)"

private:
    // Words
    void Advance();
    bool Is(ScriptWord word) const { return FToken.Word == word; }
    bool IsName(QStringView name) const;
    bool Accept(ScriptWord word);
    void Expect(ScriptWord word);
    int Name();
    int Place() const { return FSource.Base + FToken.Start; }
    [[noreturn]] void FailHere(const QString& message) const;
    [[noreturn]] void Unexpected(const QString& expected) const;
    void CheckNesting() const;
    ScriptNode* Add(ScriptNodeKind kind) { return FTree.Add(kind, Place()); }

    // Declarations
    ScriptNode* Uses();
    ScriptNode* Declarations();
    void Constants(ScriptNode**& end);
    void Variables(ScriptNode**& end);
    ScriptNode* Routine();
    ScriptNode* RoutineHead(bool function);
    ScriptNode* Params(ScriptWord close);
    ScriptNode* Type();
    ScriptNode* Dimensions();

    // Statements. orElse: an "else" may follow, so an empty statement may stand before it.
    ScriptNode* Block();
    ScriptNode* Statements();
    ScriptNode* Statement(bool orElse);
    ScriptNode* SimpleStatement();
    ScriptNode* If(bool orElse);
    ScriptNode* Case();
    ScriptNode* For(bool orElse);
    ScriptNode* With(bool orElse);
    ScriptNode* Try();

    // Expressions
    ScriptNode* Expression();
    ScriptNode* Simple();
    ScriptNode* Term();
    ScriptNode* Factor();
    ScriptNode* Designator();
    ScriptNode* Primary();
    ScriptNode* Items(ScriptWord close); // expressions and ranges up to that word
    ScriptNode* Arguments(ScriptWord close);
    ScriptNode* Binary(ScriptNode* left, ScriptNode* (ScriptParser::*right)());

    const ScriptSource& FSource;
    ScriptTree& FTree;
    ScriptLexer FLexer;
    ScriptToken FToken;
};
