// The compiled form of a filter text: a tree of small nodes in one array, children before their parent.
// FilterParser.cpp builds it, Filter.cpp runs it.
#pragma once

#include "platform/data/Cell.h"

#include <QSet>
#include <vector>

class TRowView;

enum TFilterNodeKind : quint8 {
    // Conditions
    nkFieldCompare, // Field against the constant at Index, which is of the field's kind or a real number for a whole one
    nkCompare,      // two children
    nkBetween,      // three children
    nkIn,           // the value, then the elements that are no constants; the others stand in Sets at Index
    nkLike,         // one child; the pattern stands in Patterns at Index
    nkLikeValue,    // two children; Index = code of the escape character, 0 for none
    nkIsNull,       // one child
    nkNot,          // one child
    nkAnd,          // children
    nkOr,           // children
    // Values
    nkConstant, // Index in Constants
    nkField,    // Field
    nkSum,      // children, each but the first with its sign in What: + - * / |
    nkNegative, // one child
    nkFunction, // children = arguments
};

enum TRelation : quint8 { rlEqual, rlNotEqual, rlLess, rlGreater, rlLessOrEqual, rlGreaterOrEqual };

enum TFilterFunction : quint8 {
    ffLower,
    ffUpper,
    ffTrim,
    ffTrimLeft,
    ffTrimRight,
    ffSubstring,
    ffLength,
    ffYear,
    ffMonth,
    ffDay,
    ffHour,
    ffMinute,
    ffSecond,
    ffDate,
    ffTime,
    ffGetDate,
};

struct TFilterNode {
    TFilterNodeKind Node = nkConstant;
    quint8 Type = ftUnknown;      // TFieldType of the node's value; a constant without one is the word NULL
    quint8 What = 0;              // relation or function
    char Sign = 0;                // how the node joins its elder siblings in an nkSum
    quint8 FieldType = ftUnknown; // TFieldType of an nkFieldCompare's field
    int First = -1;               // first child
    int Next = -1;                // the parent's next child
    int Field = -1;
    int Index = -1;
};

// One sign of a LIKE pattern: a character, "_" or "%".
struct TLikeSign {
    enum TMeaning : quint8 { Itself, AnyOne, AnyMany } Meaning;
    QChar Character;
};
using TLikePattern = std::vector<TLikeSign>;

struct TFilterSet {
    QSet<QString> Texts;
    std::vector<qint64> Wholes; // sorted; also Booleans
    std::vector<double> Reals;  // sorted; also dates
    bool Null = false;          // the list holds the word NULL
};

struct TFilterProgram {
    std::vector<TFilterNode> Nodes;
    std::vector<TCell> Constants;
    std::vector<TLikePattern> Patterns;
    std::vector<TFilterSet> Sets;
    int Root = -1; // -1: every row passes
};

// The groups of types in which values compare. Of two values that differ the later group decides.
enum TValueGroup { vgNull, vgText, vgNumber, vgBoolean, vgDate };
TValueGroup GroupOf(TFieldType type);

TFilterProgram ParseFilter(const QString& text, const TFieldDefs& fields); // EDatabaseError

// One node for one row; constant trees need no row. Raises where a value cannot be converted.
TTypedCell EvaluateFilter(const TFilterProgram& program, int node, const TRowView* row);

TFieldType TypeOfJoined(char sign, TFieldType a, TFieldType b);     // the type of a + b
TLikePattern CompileLikePattern(const QString& text, QChar escape); // character 0: none
