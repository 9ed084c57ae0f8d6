// A script as its grammar cuts it up: a tree that lives from the parser to the end of the compilation.
#pragma once

#include "platform/script/EScript.h"
#include "platform/script/ScriptLexer.h"
#include "platform/script/ScriptNames.h"

#include <deque>
#include <memory>

// One text, the main one or a unit. Places within a program are numbered through all its texts: Base + offset.
struct ScriptSource {
    ScriptSource(const QString& unit, const QString& text, int base);

    struct TPlace {
        int Line, Column; // from 1
    };
    TPlace Place(int place) const;
    [[noreturn]] void Fail(int place, const QString& message) const;

    QString Unit; // '' for the main text
    QString Text;
    int Base;
    std::vector<int> Lines; // offsets at which lines start
};

enum ScriptNodeKind : quint8 {
    // Expressions
    nValue,       // Value
    nName,        // Name
    nReportValue, // Value: the name
    nList,        // [A, ...]
    nRange,       // A .. B
    nMember,      // A.Name
    nIndex,       // A[B, ...]
    nCall,        // A(B, ...)
    nUnary,       // Word A
    nBinary,      // A Word B
    nAddress,     // @Name
    // Statements
    nBlock,    // A, ...
    nAssign,   // A := B
    nEvaluate, // A, for what it does
    nBreak,
    nContinue,
    nExit,
    nIf,       // A then B else C
    nCase,     // A of B, ... else C
    nCaseItem, // A, ...: B
    nWhile,    // A do B
    nRepeat,   // A until B
    nFor,      // A := B to C do D; Flag: downto
    nWith,     // A, ... do B
    nTry,      // A except B; Flag: finally
    // Declarations
    nType,    // Name, or Flag: array [B, ...] of A
    nDeclare, // Name: A = B; Flag: const
    nParam,   // Name: A = B; Flag: var
    nRoutine, // Name (A, ...): B; declarations C, ...; block D. Flag: function. Without D: forward
    nProgram  // uses A, ...; declarations C, ...; block D
};

struct ScriptNode {
    ScriptNodeKind Kind;
    ScriptWord Word = wFinish;
    bool Flag = false;
    quint8 Runs = 0, Boolean = 0; // notes of the compiler
    int Place = 0;
    int Name = -1; // number in ScriptTree::Names
    ScriptNode *A = nullptr, *B = nullptr, *C = nullptr, *D = nullptr;
    ScriptNode* Next = nullptr; // in the list that holds this node
    const ScriptValue* Value = nullptr;
};

class ScriptTree {
public:
    ScriptNode* Add(ScriptNodeKind kind, int place) {
        if (FUsed == BlockSize) {
            FBlocks.push_back(std::make_unique<ScriptNode[]>(BlockSize));
            FUsed = 0;
        }
        ScriptNode* node = &FBlocks.back()[std::size_t(FUsed++)];
        node->Kind = kind;
        node->Place = place;
        return node;
    }
    const ScriptValue* Keep(const ScriptValue& value) { return &FValues.emplace_back(value); }
    int NameNumber(QStringView name);
    const QString& Spelling(int name) const { return FNames.begin()[name].Name; } // as first written

private:
    static constexpr int BlockSize = 512;
    std::vector<std::unique_ptr<ScriptNode[]>> FBlocks;
    int FUsed = BlockSize;
    std::deque<ScriptValue> FValues;
    ScriptNameMap<int> FNames;
};
