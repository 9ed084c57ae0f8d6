// Cuts the text of a script into words, one at a time.
#pragma once

#include "platform/script/ScriptValue.h"

#include <vector>

enum ScriptWord : quint8 {
    // Operands
    wName,
    wNumber,
    wText,
    wReportValue,
    // Marks; those of more than one character first
    wAssign,
    wRange,
    wNotEqual,
    wLessEqual,
    wGreaterEqual,
    wSemicolon,
    wColon,
    wComma,
    wDot,
    wLeft,
    wRight,
    wLeftSquare,
    wRightSquare,
    wEqual,
    wLess,
    wGreater,
    wPlus,
    wMinus,
    wTimes,
    wSlash,
    wAt,
    // Reserved words, in the order of the table in ScriptLexer.cpp
    wAnd,
    wArray,
    wBegin,
    wBreak,
    wCase,
    wConst,
    wContinue,
    wDiv,
    wDo,
    wDownto,
    wElse,
    wEnd,
    wExcept,
    wExit,
    wFinally,
    wFor,
    wFunction,
    wIf,
    wIn,
    wIs,
    wMod,
    wNot,
    wOf,
    wOr,
    wProcedure,
    wProgram,
    wRepeat,
    wShl,
    wShr,
    wThen,
    wTo,
    wTry,
    wUntil,
    wUses,
    wVar,
    wWhile,
    wWith,
    wXor,
    wOther, // a character that begins nothing
    wFault, // Value holds the message
    wFinish // the end of the text
};

struct ScriptToken {
    ScriptWord Word = wFinish;
    int Start = 0, End = 0; // in the text
    ScriptValue Value;      // of a number or text; of a report value the name between the marks
};

class ScriptLexer {
public:
    explicit ScriptLexer(QStringView text) : FText(text) {}

    // The next word. After a dot reserved words are names; where an operand is due, "<" opens a report value.
    ScriptToken Next();
    void SkipLine(); // the rest of the line that the last word stands in

    static QString Spelling(ScriptWord word); // of marks and reserved words, for messages

private:
    void SkipBlanks();
    bool StartsCode() const;
    char16_t At(qsizetype i) const { return i < FText.size() ? FText[i].unicode() : u'\0'; }
    void ReadName(ScriptToken& token);
    void ReadNumber(ScriptToken& token);
    void ReadText(ScriptToken& token);
    void ReadReportValue(ScriptToken& token);

    QStringView FText;
    qsizetype FPlace = 0;
    ScriptWord FLast = wSemicolon;
};
