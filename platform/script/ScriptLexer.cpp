// Words, numbers, texts, comments: the lowest level of the script language.
#include "platform/script/ScriptLexer.h"

#include "platform/script/ScriptNames.h"
#include "platform/script/ScriptOps.h"

namespace {
// Must stay sorted for the binary search, and in the order of ScriptWord from wAnd to wXor,
// because the position is added to wAnd: "array" at 1 becomes wAnd + 1.
constexpr QStringView Reserved[] = {
    u"and",  u"array", u"begin",  u"break", u"case",      u"const",   u"continue", u"div", u"do",  u"downto",
    u"else", u"end",   u"except", u"exit",  u"finally",   u"for",     u"function", u"if",  u"in",  u"is",
    u"mod",  u"not",   u"of",     u"or",    u"procedure", u"program", u"repeat",   u"shl", u"shr", u"then",
    u"to",   u"try",   u"until",  u"uses",  u"var",       u"while",   u"with",     u"xor"};
// In the order of ScriptWord from wAssign to wAt. The marks of two characters come first, since
// Next takes the first that fits: with ":" ahead, ":=" would be read as two marks.
constexpr QStringView Marks[] = {u":=", u"..", u"<>", u"<=", u">=", u";", u":", u",", u".", u"(", u")",
                                 u"[",  u"]",  u"=",  u"<",  u">",  u"+", u"-", u"*", u"/", u"@"};

bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
bool IsHex(char16_t c) { return IsDigit(c) || ((c | 32) >= 'a' && (c | 32) <= 'f'); }
bool StartsName(char16_t c) {
    // The bit 32 turns capitals into small letters, and what lies below 'a' wraps to a large
    // number, so one comparison does. Surrogates pass because half a pair cannot be classified by
    // itself.
    return unsigned((c | 32) - 'a') < 26 || c == '_' || (c >= 128 && (QChar(c).isLetter() || QChar(c).isSurrogate()));
}
bool GoesOnName(char16_t c) { return StartsName(c) || IsDigit(c) || (c >= 128 && QChar(c).isMark()); }

ScriptWord ReservedWord(QStringView name) {
    // The shortest reserved words have 2 letters, the longest, "procedure", has 9. A longer one in
    // the table needs a higher limit here.
    if (name.size() < 2 || name.size() > 9) return wName;
    const auto* found =
        std::lower_bound(std::begin(Reserved), std::end(Reserved), name,
                         [](QStringView a, QStringView b) { return a.compare(b, Qt::CaseInsensitive) < 0; });
    return found != std::end(Reserved) && SameName(*found, name) ? ScriptWord(wAnd + (found - Reserved)) : wName;
}
} // namespace

QString ScriptLexer::Spelling(ScriptWord word) {
    if (word >= wAnd && word <= wXor) return Reserved[word - wAnd].toString();
    if (word >= wAssign && word <= wAt) return Marks[word - wAssign].toString();
    return word == wFinish ? u"end of text"_s : u"name"_s;
}

// A character by its code: #13, #$0D
bool ScriptLexer::StartsCode() const {
    return At(FPlace) == '#' && (IsDigit(At(FPlace + 1)) || (At(FPlace + 1) == '$' && IsHex(At(FPlace + 2))));
}

void ScriptLexer::SkipLine() {
    while (FPlace < FText.size() && At(FPlace) != '\n' && At(FPlace) != '\r') ++FPlace;
}

void ScriptLexer::SkipBlanks() {
    for (;;) {
        char16_t c = At(FPlace), next = At(FPlace + 1);
        qsizetype end;
        // Comes before the test for blanks, because what At gives past the end could pass for one
        // and the loop would not stop.
        if (FPlace >= FText.size()) return;
        if (c <= ' ' || c == 0xa0 || c == 0xfeff) {
            ++FPlace;
            continue;
        }
        if (c == '/' && next == '/') {
            SkipLine();
            continue;
        }
        // Comments do not nest: the first closing mark ends them. The search for "*)" starts
        // behind the opening, so "(*)" does not close itself. A comment that is never closed runs
        // to the end of the text without a fault.
        if (c == '{')
            end = FText.indexOf(u'}', FPlace), end = end < 0 ? end : end + 1;
        else if (c == '(' && next == '*')
            end = FText.indexOf(u"*)", FPlace + 2), end = end < 0 ? end : end + 2;
        else
            return;
        FPlace = end < 0 ? FText.size() : end;
    }
}

ScriptToken ScriptLexer::Next() {
    SkipBlanks();
    ScriptToken token;
    token.Start = int(FPlace);
    char16_t c = At(FPlace);
    // Tells the two uses of "<" apart. After a name, a literal or a closing bracket it compares,
    // as in a < b; elsewhere it opens a report value, as in x := <Total>. This needs the operands
    // to come first in ScriptWord, up to wReportValue.
    bool afterOperand = FLast <= wReportValue || FLast == wRight || FLast == wRightSquare;

    if (FPlace >= FText.size())
        token.Word = wFinish;
    else if (StartsName(c))
        ReadName(token);
    else if (IsDigit(c) || (c == '$' && IsHex(At(FPlace + 1))))
        ReadNumber(token);
    else if (c == '\'' || StartsCode())
        ReadText(token);
    else if (c == '<' && !afterOperand)
        ReadReportValue(token);
    else {
        token.Word = wOther;
        for (const QStringView& mark : Marks) {
            if (c != mark[0].unicode() || (mark.size() > 1 && At(FPlace + 1) != mark[1].unicode())) continue;
            token.Word = ScriptWord(wAssign + (&mark - Marks));
            FPlace += mark.size();
            break;
        }
        // An unknown character is consumed too, or the next call would meet it again.
        if (token.Word == wOther) ++FPlace;
    }
    token.End = int(FPlace);
    FLast = token.Word;
    return token;
}

void ScriptLexer::ReadName(ScriptToken& token) {
    while (GoesOnName(At(FPlace))) ++FPlace;
    // After a dot a reserved word is a plain name, so members may be called End or To.
    token.Word = FLast == wDot ? wName : ReservedWord(FText.sliced(token.Start, FPlace - token.Start));
}

void ScriptLexer::ReadNumber(ScriptToken& token) {
    if (At(FPlace) == '$') {
        for (++FPlace; IsHex(At(FPlace));) ++FPlace;
    } else {
        while (IsDigit(At(FPlace))) ++FPlace;
        // The dot belongs to the number just when a digit follows, so "1..5" gives 1, ".." and 5.
        // Likewise an "e" without digits behind it is left for the next token.
        if (At(FPlace) == '.' && IsDigit(At(FPlace + 1)))
            for (++FPlace; IsDigit(At(FPlace));) ++FPlace;
        if ((At(FPlace) | 32) == 'e') {
            qsizetype digits = FPlace + (At(FPlace + 1) == '+' || At(FPlace + 1) == '-' ? 2 : 1);
            if (IsDigit(At(digits)))
                for (FPlace = digits; IsDigit(At(FPlace));) ++FPlace;
        }
    }
    ScriptOps::TNumber number;
    if (ScriptOps::ReadNumber(FText.sliced(token.Start, FPlace - token.Start), FormatInvariant(), number)) {
        token.Word = wNumber;
        token.Value = number.Whole ? ScriptValue(number.I) : ScriptValue(number.D);
    } else {
        token.Word = wFault;
        token.Value = u"Number too large"_s;
    }
}

// Pieces in quotes and character codes that touch form one text.
void ScriptLexer::ReadText(ScriptToken& token) {
    QString text;
    for (;;) {
        if (At(FPlace) == '\'') {
            // from marks the start of the piece not yet copied. In 'it''s' the first piece is it;
            // the second quote then starts the next piece, which becomes 's.
            for (qsizetype from = ++FPlace;; ++FPlace) {
                char16_t c = At(FPlace);
                if (FPlace >= FText.size() || c == '\n' || c == '\r') {
                    token.Word = wFault;
                    token.Value = u"Text not closed"_s;
                    return;
                }
                if (c != '\'') continue;
                text += FText.sliced(from, FPlace - from);
                if (At(FPlace + 1) != '\'') break;
                from = ++FPlace; // a doubled quote stands for one
            }
            ++FPlace;
        } else if (StartsCode()) {
            bool hex = At(++FPlace) == '$';
            if (hex) ++FPlace;
            uint code = 0;
            for (; hex ? IsHex(At(FPlace)) : IsDigit(At(FPlace)); ++FPlace) {
                char16_t c = At(FPlace);
                // Capped at each digit, so that a long row of digits cannot overflow; anything
                // above the last Unicode character ends as the replacement character. #65#$42
                // gives AB.
                code = std::min(code * (hex ? 16 : 10) + uint(IsDigit(c) ? c - '0' : (c | 32) - 'a' + 10), 0x110000u);
            }
            if (code > 0x10ffff) code = QChar::ReplacementCharacter;
            text += QChar::fromUcs4(code);
        } else {
            break;
        }
    }
    token.Word = wText;
    token.Value = text;
}

// A ">" inside double quotes does not close the value, and the quotes stay in it. Without a
// closing ">" on the same line the rest of the text is skipped, so wFinish follows the fault.
void ScriptLexer::ReadReportValue(ScriptToken& token) {
    bool quoted = false;
    for (qsizetype i = FPlace + 1; i < FText.size() && At(i) != '\n' && At(i) != '\r'; ++i) {
        if (At(i) == '"') quoted = !quoted;
        if (quoted || At(i) != '>') continue;
        token.Word = wReportValue;
        token.Value = FText.sliced(FPlace + 1, i - FPlace - 1).toString();
        FPlace = i + 1;
        return;
    }
    token.Word = wFault;
    token.Value = u"Text not closed"_s;
    FPlace = FText.size();
}
