// From a filter's text to its tree of nodes, in one pass of recursive descent over this grammar:
//
//   filter     = [ or-part ]
//   or-part    = and-part { OR and-part }        and-part = not-part { AND not-part }
//   not-part   = NOT not-part | test             test     = value [ comparison ]
//   comparison = ( = <> != < > <= >= ) value | IS [ NOT ] NULL | [ NOT ] LIKE value [ ESCAPE text ]
//              | [ NOT ] IN ( value { , value } ) | [ NOT ] BETWEEN value AND value
//   value      = product { ( + - || ) product }  product  = factor { ( * / ) factor }
//   factor     = [ - | + ] factor | field | text | number | TRUE | FALSE | NULL | function ( values ) | ( or-part )
//   field      = name | [any characters] | "any characters", behind aliases with "." or not
//   text       = [ N ] 'characters', '' for one quote
//
// The fields' types are known here, so a constant takes the type of what it is compared with, and parts without fields
// are replaced by their value, before the first row is seen.
#include "platform/data/FilterProgram.h"

#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"

#include <QHash>
#include <algorithm>
#include <cmath>

namespace {

// Counted by TLevel in ParseNot, in ParseFactor for signs and parentheses, and in ParseFunction.
// Long chains of AND, OR or + do not add to it, because their parts become siblings under one
// node.
constexpr int MaxNesting = 200;
// In characters, tested before the first token is read. Nodes and constants are addressed by int,
// and this bound keeps their number far below what an int can hold.
constexpr qsizetype MaxLength = 10'000'000;

// At counts from 0, and Fail adds 1 for the message. At the end of the text it points behind the
// last character.
struct TToken {
    enum TKind { End, Word, QuotedName, Text, Number, Symbol } Kind = End;
    qsizetype At = 0; // its first character
    QString Content;  // without quotes; of a number with "."
};

// Arguments lists the types in order, and its length is the largest number of values. With
// Required 2 and three types, SUBSTRING takes two or three values.
struct TFunctionRule {
    const char16_t* Name;
    TFilterFunction Function;
    TFieldType Result;
    size_t Required; // number of arguments that cannot be left out
    std::vector<TFieldType> Arguments;
};

// The argument types serve to adapt constants, so LENGTH(5) measures the text "5". An argument
// that depends on a row goes into the tree with the type it has.
const std::vector<TFunctionRule> FunctionRules = {
    {u"LOWER", ffLower, ftWideMemo, 1, {ftWideMemo}},
    {u"UPPER", ffUpper, ftWideMemo, 1, {ftWideMemo}},
    {u"TRIM", ffTrim, ftWideMemo, 1, {ftWideMemo}},
    {u"TRIMLEFT", ffTrimLeft, ftWideMemo, 1, {ftWideMemo}},
    {u"TRIMRIGHT", ffTrimRight, ftWideMemo, 1, {ftWideMemo}},
    {u"SUBSTRING", ffSubstring, ftWideMemo, 2, {ftWideMemo, ftFloat, ftFloat}},
    {u"LENGTH", ffLength, ftLargeint, 1, {ftWideMemo}},
    {u"YEAR", ffYear, ftLargeint, 1, {ftDateTime}},
    {u"MONTH", ffMonth, ftLargeint, 1, {ftDateTime}},
    {u"DAY", ffDay, ftLargeint, 1, {ftDateTime}},
    {u"HOUR", ffHour, ftLargeint, 1, {ftDateTime}},
    {u"MINUTE", ffMinute, ftLargeint, 1, {ftDateTime}},
    {u"SECOND", ffSecond, ftLargeint, 1, {ftDateTime}},
    {u"DATE", ffDate, ftDate, 1, {ftDateTime}},
    {u"TIME", ffTime, ftTime, 1, {ftDateTime}},
    {u"GETDATE", ffGetDate, ftDateTime, 0, {}},
};

struct TRelationRule {
    const char16_t* Sign;
    TRelation Relation;
    TRelation Mirrored; // with the sides exchanged
};

// The order of the signs does not matter: Advance has already read "<=" as one token, so "<"
// cannot match its beginning.
constexpr TRelationRule RelationRules[] = {
    {u"=", rlEqual, rlEqual},
    {u"<>", rlNotEqual, rlNotEqual},
    {u"!=", rlNotEqual, rlNotEqual},
    {u"<", rlLess, rlGreater},
    {u">", rlGreater, rlLess},
    {u"<=", rlLessOrEqual, rlGreaterOrEqual},
    {u">=", rlGreaterOrEqual, rlLessOrEqual},
};

// The Parse methods look at FToken, return the index of the node that stands for their part in
// FProgram.Nodes, and leave FToken on the first token behind that part. Children are added before
// their parent, so a part is a run of nodes at the end of the array until something follows it.
// Cutting and replacing rest on this.
class TFilterParser {
public:
    TFilterParser(const QString& text, const TFieldDefs& fields) : FText(text), FFields(fields) {}

    // Good for one call, because the program is moved out at the end.
    TFilterProgram Run() {
        if (FText.size() > MaxLength) Fail(u"text too long"_s, MaxLength);
        Advance();
        // An empty or blank text gives a default program and no error.
        if (FToken.Kind == TToken::End) return {};
        FProgram.Root = ParseOr();
        // Parentheses need ParseOr to accept plain values too, so it is here that a text such as
        // "Price + 1" is refused as a whole filter.
        RequireCondition(FProgram.Root, 0);
        // A test takes one comparison at most, so in "a < b < c" the second "<" is left over and
        // reported here.
        if (FToken.Kind != TToken::End) Fail(u"'%1' not expected"_s.arg(FToken.Content), FToken.At);
        return std::move(FProgram);
    }

private:
    const QString& FText;
    const TFieldDefs& FFields;
    TFilterProgram FProgram;
    TToken FToken;       // the one being looked at
    qsizetype FNext = 0; // behind it
    int FNesting = 0;
    // With a decimal comma, "x = 1,5" compares with 1.5, while "x IN (1,5)" lists 1 and 5.
    bool FInList = false; // between the parentheses of IN or a function "," only separates
    // Field places by name as written, so that a long filter searches the definitions once for
    // each spelling.
    QHash<QString, int> FKnownFields;

    [[noreturn]] void Fail(const QString& what, qsizetype at) const {
        throw EDatabaseError(u"Filter: %1 at character %2"_s.arg(what).arg(at + 1));
    }

    // Counts one level of recursion, so that a hostile text cannot exhaust the stack here or where the tree is walked.
    class TLevel {
    public:
        // When Fail throws here, the destructor does not run and the count stays raised. That has
        // no effect, since the error ends the parser's work as well.
        explicit TLevel(TFilterParser& parser) : FParser(parser) {
            if (++parser.FNesting > MaxNesting) parser.Fail(u"nested too deeply"_s, parser.FToken.At);
        }
        ~TLevel() { --FParser.FNesting; }

    private:
        TFilterParser& FParser;
    };

    // ---- Tokens ----

    QChar At(qsizetype i) const { return i < FText.size() ? FText[i] : QChar(); }
    // ASCII digits alone. QChar::isDigit would also accept the digits of other scripts.
    static bool IsDigit(QChar c) { return c >= u'0' && c <= u'9'; }
    static bool StartsName(QChar c) { return c.isLetter() || c == u'_'; }

    // Control characters count as blanks. Whatever no other branch claims becomes a symbol of one
    // character, so FNext moves on with every token, and the parser refuses the sign where it does
    // not fit.
    void Advance() {
        while (FNext < FText.size() && (FText[FNext].isSpace() || FText[FNext] < u' ')) ++FNext;
        FToken = {TToken::End, FNext, {}};
        if (FNext == FText.size()) return;
        const QChar c = FText[FNext];
        if (c == u'\'') {
            ReadQuoted(TToken::Text, u'\'');
        } else if (c.toUpper() == u'N' && At(FNext + 1) == u'\'') {
            // Steps over the N, since ReadQuoted expects FNext on the opening quote. This branch
            // has to come before the one for names, because N starts a name as well.
            ++FNext;
            ReadQuoted(TToken::Text, u'\'');
        } else if (c == u'"') {
            ReadQuoted(TToken::QuotedName, u'"');
        } else if (c == u'[') {
            ReadQuoted(TToken::QuotedName, u']');
        } else if (IsDigit(c) || (c == u'.' && IsDigit(At(FNext + 1)))) {
            ReadNumber();
        } else if (StartsName(c)) {
            // "." does not belong to a name, so "t.Price" gives three tokens and ParseName sees
            // the alias by itself.
            const qsizetype from = FNext;
            while (StartsName(At(FNext)) || IsDigit(At(FNext)) || At(FNext) == u'$' || At(FNext) == u'#') ++FNext;
            FToken.Kind = TToken::Word;
            FToken.Content = FText.mid(from, FNext - from);
        } else {
            static const QStringList pairs = {u"<>"_s, u"!="_s, u"<="_s, u">="_s, u"||"_s};
            FToken.Kind = TToken::Symbol;
            // In "a<=1" the next two characters are a known pair and make one token. In "a<-1"
            // they are not, so "<" stands alone and "-" becomes the sign of the value.
            FToken.Content = FText.mid(FNext, pairs.contains(FText.mid(FNext, 2)) ? 2 : 1);
            FNext += FToken.Content.size();
        }
    }

    // For 'it''s' the first round takes "it", sees a second quote behind the closing one and adds
    // a single quote. The next round takes "s" and returns it's. Names have no such doubling: the
    // first closing sign ends them. A missing end is reported at the token's start, not at the end
    // of the text.
    void ReadQuoted(TToken::TKind kind, QChar end) {
        FToken.Kind = kind;
        for (++FNext;;) {
            const qsizetype quote = FText.indexOf(end, FNext);
            if (quote < 0) Fail(u"text without closing %1"_s.arg(end), FToken.At);
            FToken.Content += QStringView(FText).mid(FNext, quote - FNext);
            FNext = quote + 1;
            if (kind != TToken::Text || At(FNext) != end) return;
            FToken.Content += end; // a doubled quote is one of the text's own
            ++FNext;
        }
    }

    void ReadNumber() {
        const auto digits = [this] {
            const qsizetype from = FNext;
            while (IsDigit(At(FNext))) ++FNext;
            return QStringView(FText).mid(from, FNext - from);
        };
        FToken.Kind = TToken::Number;
        FToken.Content += digits();
        // The local sign needs a digit behind it and must stand outside a list. A "." is taken
        // without these conditions. Either way Content gets ".", so the conversion later does not
        // depend on local settings.
        const bool localSeparator =
            !FInList && At(FNext) == FormatSettings().DecimalSeparator && IsDigit(At(FNext + 1));
        if (At(FNext) == u'.' || localSeparator) {
            ++FNext;
            FToken.Content += u'.';
            FToken.Content += digits();
        }
        // The bool also counts as 0 or 1 characters. In "2E-3" it is 1, so the digit is looked for
        // two places behind E. In "2E" no digit follows, and E is left as a word of its own.
        const bool sign = At(FNext + 1) == u'+' || At(FNext + 1) == u'-';
        if (At(FNext).toUpper() == u'E' && IsDigit(At(FNext + 1 + sign))) {
            FToken.Content += QStringView(FText).mid(FNext, 1 + sign);
            FNext += 1 + sign;
            FToken.Content += digits();
        }
    }

    bool IsSymbol(QStringView sign) const { return FToken.Kind == TToken::Symbol && FToken.Content == sign; }
    // A quoted name does not match, so fields called [And] or "Not" can be used beside the
    // keywords.
    bool IsWord(QStringView word) const {
        return FToken.Kind == TToken::Word && !FToken.Content.compare(word, Qt::CaseInsensitive);
    }
    bool TakeWord(QStringView word) {
        const bool found = IsWord(word);
        if (found) Advance();
        return found;
    }
    void Expect(QStringView sign) {
        if (!IsSymbol(sign)) Fail(u"'%1' expected"_s.arg(sign), FToken.At);
        Advance();
    }

    // ---- Nodes ----

    struct TMark { // the arrays' ends before a part of the text; what was added since can be cut off again
        size_t Nodes, Constants;
    };
    // To be taken before the first token of a part is parsed, so that Cut removes that part and
    // nothing older.
    TMark Mark() const { return {FProgram.Nodes.size(), FProgram.Constants.size()}; }
    // Indexes of nodes and constants from the mark on are void afterwards, so what is still needed
    // has to be copied first. Patterns and sets are not cut, and their indexes stay valid.
    void Cut(TMark mark) {
        FProgram.Nodes.resize(mark.Nodes);
        FProgram.Constants.resize(mark.Constants);
    }

    // The reference lasts until the next Add, which may move the array. Keep the index across
    // calls that parse or add.
    TFilterNode& Node(int i) { return FProgram.Nodes[size_t(i)]; }
    TFieldType TypeOf(int i) { return TFieldType(Node(i).Type); }
    bool IsConstant(int i) { return Node(i).Node == nkConstant; }
    // Tells the word NULL, and a blank text that Adapt turned into it, from a calculation that
    // gave no result. The latter keeps a type, and comparisons treat the two differently.
    bool IsNullWord(int i) { return IsConstant(i) && TypeOf(i) == ftUnknown; }

    int Add(const TFilterNode& node) {
        FProgram.Nodes.push_back(node);
        return int(FProgram.Nodes.size()) - 1;
    }
    int AddConstant(const TTypedCell& value) {
        FProgram.Constants.push_back(value.Cell);
        return Add({.Node = nkConstant, .Type = quint8(value.Type), .Index = int(FProgram.Constants.size()) - 1});
    }
    int AddBoolean(bool value) { return AddConstant({qint64(value), ftBoolean}); }
    // A copy, so it outlives a Cut of the node it came from.
    TTypedCell ConstantValue(int i) { return {FProgram.Constants[size_t(Node(i).Index)], TypeOf(i)}; }

    // Puts a node above its children, which are everything since the mark. Above constants alone it becomes a constant.
    int AddAbove(TMark mark, TFilterNode node, const std::vector<int>& children) {
        // Stays true without children, so GETDATE() is evaluated here too: its value is the moment
        // of compiling, the same for all rows.
        bool constant = true;
        for (size_t i = 0; i < children.size(); ++i) {
            // Siblings form a chain from First through Next, ended by -1. A node can therefore
            // stand under one parent only.
            Node(children[i]).Next = i + 1 < children.size() ? children[i + 1] : -1;
            constant = constant && IsConstant(children[i]);
        }
        node.First = children.empty() ? -1 : children[0];
        const int top = Add(node);
        if (!constant) return top;
        try {
            // No row is needed, as there are only constants below. For "2*3+1" the product becomes
            // the constant 6 first, then the sum becomes 7. The value must be taken before the
            // cut, which removes the nodes it is calculated from.
            const TTypedCell value = EvaluateFilter(FProgram, top, nullptr);
            Cut(mark);
            return AddConstant(value);
        } catch (const EConvertError&) {
            // FToken already stands behind the part that failed, hence "before" in the message.
            Fail(u"text that is no number before"_s, FToken.At);
        }
    }

    // For a part whose result is known without a row. It remains an ordinary condition that AND,
    // OR and NOT can take up.
    int Replace(TMark mark, bool value) {
        Cut(mark);
        return AddBoolean(value);
    }

    // A condition is true or false with no third state. "NOT (x < NULL)" negates a constant false,
    // where SQL would leave the result unknown.
    int Negate(TMark mark, int node) { return AddAbove(mark, {.Node = nkNot, .Type = ftBoolean}, {node}); }

    // Goes by type alone, so a Boolean field is a condition by itself, as in "Active AND x = 1".
    void RequireCondition(int node, qsizetype at) {
        if (TypeOf(node) != ftBoolean) Fail(u"comparison expected"_s, at);
    }

    // Gives a constant the type of the value that it meets. An empty text has no counterpart among numbers, dates and
    // Booleans: there it stands for NULL, as in a field that it is written to.
    void Adapt(int constant, const TFieldDef& to, qsizetype at) {
        if (!IsConstant(constant) || IsNullWord(constant) || to.DataType == ftUnknown) return;
        const TTypedCell value = ConstantValue(constant);
        const QVariant variant = CellInVariant(value.Cell, value.Type);
        const QString text = CellInText(value.Cell, value.Type);
        const bool isBlankText = std::holds_alternative<QString>(value.Cell) && text.trimmed().isEmpty();
        TTypedCell adapted;
        // Compared with text, a number becomes text: for a text field, 5 is sought as "5".
        if (GroupOf(to.DataType) == vgText) {
            adapted = {KindOf(to.DataType) == ckText ? VariantInKey(variant, to).value_or(text) : TCell(text),
                       ftWideMemo};
        } else if (!isBlankText) {
            // No key means that the target type cannot hold the value. For numbers a second try as
            // ftFloat follows, so that "x < 2.5" works on a whole-number field; after that it is
            // an error.
            std::optional<TCell> key = VariantInKey(variant, to);
            adapted.Type = to.DataType;
            if (!key && GroupOf(to.DataType) == vgNumber) { // no row holds 2.5, but rows are less and greater
                adapted.Type = ftFloat;
                key = VariantInKey(variant, DefOf(ftFloat));
            }
            if (!key) {
                const QString kind = GroupOf(to.DataType) == vgDate ? u"date"_s : u"number"_s;
                Fail(u"'%1' is no %2"_s.arg(text.left(100), kind), at);
            }
            adapted.Cell = *key;
        }
        // Changed in place, so the node keeps its index and its sign. For a blank text, adapted is
        // still empty here, and the constant becomes NULL.
        Node(constant).Type = quint8(adapted.Type);
        FProgram.Constants[size_t(Node(constant).Index)] = adapted.Cell;
    }

    static TFieldDef DefOf(TFieldType type) { return {QString(), type}; }

    // "Exact" serves equality. Other comparisons must not round the constant to days or decimals: every time of the day is
    // greater than the day itself.
    void AdaptTo(int other, int constant, qsizetype at, bool exact) {
        // A field brings its full definition, other values just their type. As for rounding: with
        // two decimals, "<= 1.239" would become "<= 1.24" and let 1.24 pass.
        TFieldDef to = Node(other).Node == nkField ? FFields[Node(other).Field] : DefOf(TypeOf(other));
        if (!exact && to.DataType == ftDate) to.DataType = ftDateTime;
        if (!exact && to.DataType == ftBCD) to.DataType = ftFloat;
        Adapt(constant, to, at);
    }

    // ---- Conditions ----

    int ParseOr() {
        // AND is parsed inside the parts of OR and so binds tighter: "a=1 OR b=2 AND c=3" is an OR
        // of a=1 and the AND of the other two.
        return ParseChain(u"OR", nkOr, [this] { return ParseChain(u"AND", nkAnd, [this] { return ParseNot(); }); });
    }

    template <class TPart>
    int ParseChain(QStringView word, TFilterNodeKind kind, TPart part) {
        const TMark mark = Mark();
        std::vector<int> parts;
        do {
            const qsizetype at = FToken.At;
            parts.push_back(part());
            // A part has to be a condition only if it is really joined. A lone part may be any
            // value, which "(a + 1) * 2" needs, since parentheses come through here as well.
            if (IsWord(word) || parts.size() > 1) RequireCondition(parts.back(), at);
        } while (TakeWord(word));
        return parts.size() == 1 ? parts[0] : AddAbove(mark, {.Node = kind, .Type = ftBoolean}, parts);
    }

    int ParseNot() {
        // NOT stands above the comparison, so "NOT a = 1" negates the whole test and not the value
        // a.
        if (!IsWord(u"NOT")) return ParseTest();
        const TLevel level(*this);
        const TMark mark = Mark();
        Advance();
        const qsizetype at = FToken.At;
        const int node = ParseNot();
        RequireCondition(node, at);
        return Negate(mark, node);
    }

    int ParseTest() {
        // Taken before the left value, because a comparison may replace both of its sides.
        const TMark mark = Mark();
        const int left = ParseSum();
        for (const TRelationRule& rule : RelationRules) {
            if (!IsSymbol(rule.Sign)) continue;
            Advance();
            const qsizetype at = FToken.At;
            const int right = ParseSum();
            // A lone constant goes to the right, where AddComparison looks for it: "5 < Price"
            // becomes "Price > 5".
            return IsConstant(left) && !IsConstant(right) ? AddComparison(mark, rule.Mirrored, right, left, at)
                                                          : AddComparison(mark, rule.Relation, left, right, at);
        }
        if (TakeWord(u"IS")) {
            const bool negated = TakeWord(u"NOT");
            if (!TakeWord(u"NULL")) Fail(u"NULL expected"_s, FToken.At);
            return AddNullTest(mark, left, negated);
        }
        const bool negated = TakeWord(u"NOT");
        // Without a comparison the value itself is the result. Whether that will do is decided by
        // the callers through RequireCondition.
        int node = left;
        if (TakeWord(u"LIKE"))
            node = ParseLike(mark, left);
        else if (TakeWord(u"IN"))
            node = ParseIn(mark, left);
        else if (TakeWord(u"BETWEEN"))
            node = ParseBetween(mark, left);
        else if (negated)
            Fail(u"LIKE, IN or BETWEEN expected"_s, FToken.At);
        return negated ? Negate(mark, node) : node;
    }

    int AddNullTest(TMark mark, int value, bool negated) {
        const int node = AddAbove(mark, {.Node = nkIsNull, .Type = ftBoolean}, {value});
        return negated ? Negate(mark, node) : node;
    }

    int AddComparison(TMark mark, TRelation relation, int left, int right, qsizetype at) {
        // Must come before the tests for NULL, since adapting may produce one: on a number field
        // "x = ''" turns into "x IS NULL", and "x < ''" into constant false.
        AdaptTo(left, right, at, relation == rlEqual || relation == rlNotEqual);
        if (IsNullWord(left) || IsNullWord(right)) { // "= NULL" asks what IS NULL asks
            if (relation != rlEqual && relation != rlNotEqual) return Replace(mark, false);
            return AddNullTest(mark, IsNullWord(right) ? left : right, relation == rlNotEqual);
        }
        const TCellKind kind = KindOf(TypeOf(left));
        // The short form below is for a field against a constant. Other values, and kinds ckNone
        // and ckBytes, get the general node with two children.
        if (Node(left).Node != nkField || !IsConstant(right) || kind == ckNone || kind == ckBytes)
            return AddAbove(mark, {.Node = nkCompare, .Type = ftBoolean, .What = relation}, {left, right});
        // Field and constant are copied because the cut removes both. One node without children
        // then replaces them: "Price >= 10" keeps the field's place, the relation and the index of
        // the 10.
        const TFilterNode field = Node(left);
        const TTypedCell constant = ConstantValue(right);
        // False for "<>" as well, unlike the word NULL, which was dealt with above.
        if (IsNull(constant.Cell)) return Replace(mark, false); // the result of a calculation without result
        Cut(mark);
        FProgram.Constants.push_back(constant.Cell);
        return Add({.Node = nkFieldCompare,
                    .Type = ftBoolean,
                    .What = relation,
                    .FieldType = field.Type,
                    .Field = field.Field,
                    .Index = int(FProgram.Constants.size()) - 1});
    }

    int ParseLike(TMark mark, int left) {
        const int pattern = ParseSum();
        QChar escape;
        if (TakeWord(u"ESCAPE")) {
            if (FToken.Kind != TToken::Text || FToken.Content.size() != 1)
                Fail(u"one character between quotes expected"_s, FToken.At);
            escape = FToken.Content[0];
            Advance();
        }
        // A pattern that depends on the row cannot be compiled here. Index then carries the code
        // of the escape character, 0 if there is none.
        if (!IsConstant(pattern))
            return AddAbove(mark, {.Node = nkLikeValue, .Type = ftBoolean, .Index = escape.unicode()}, {left, pattern});
        const TTypedCell text = ConstantValue(pattern);
        // ParseTest negates afterwards, so "x NOT LIKE NULL" becomes constant true.
        if (IsNull(text.Cell)) return Replace(mark, false);
        FProgram.Patterns.push_back(CompileLikePattern(CellInText(text.Cell, text.Type), escape));
        return AddAbove(mark, {.Node = nkLike, .Type = ftBoolean, .Index = int(FProgram.Patterns.size()) - 1}, {left});
    }

    // The constants become a set; what else the list holds is compared row by row.
    int ParseIn(TMark mark, int left) {
        // The left value comes first, followed by those elements that are not constant.
        std::vector<int> children = {left};
        TFilterSet set;
        TTypedCell last;
        int constants = 0;
        ParseList(false, [&] {
            const TMark element = Mark();
            const qsizetype at = FToken.At;
            const int value = ParseSum();
            AdaptTo(left, value, at, true);
            if (!IsConstant(value)) return children.push_back(value);
            last = ConstantValue(value);
            // The set holds the constant from here on, so its node can go. The mark was taken at
            // this element, and earlier elements stay untouched.
            Cut(element);
            ++constants;
            // Numbers are kept apart by kind. On a whole-number field, IN (1, 2.5) puts 1 among
            // Wholes and 2.5, which was adapted to ftFloat, among Reals.
            if (last.Type == ftUnknown)
                set.Null = true;
            else if (const QString* text = std::get_if<QString>(&last.Cell))
                set.Texts.insert(*text);
            else if (const qint64* whole = std::get_if<qint64>(&last.Cell))
                set.Wholes.push_back(*whole);
            else if (const double* real = std::get_if<double>(&last.Cell))
                set.Reals.push_back(*real);
        });
        // "x IN (7)" becomes "x = 7" and can get the short form, while "x IN (NULL)" becomes "x IS
        // NULL". Position 0 is enough, as the constant has been adapted once already.
        if (children.size() == 1 && constants == 1) return AddComparison(mark, rlEqual, left, AddConstant(last), 0);
        // The numbers leave in ascending order; duplicates remain.
        std::sort(set.Wholes.begin(), set.Wholes.end());
        std::sort(set.Reals.begin(), set.Reals.end());
        FProgram.Sets.push_back(std::move(set));
        return AddAbove(mark, {.Node = nkIn, .Type = ftBoolean, .Index = int(FProgram.Sets.size()) - 1}, children);
    }

    int ParseBetween(TMark mark, int left) {
        const auto bound = [&] {
            const qsizetype at = FToken.At;
            // A bound is parsed as a sum, which stops at AND. In "x BETWEEN 1 AND 5 AND y = 2" the
            // first AND is taken below, and the second is left to ParseChain.
            const int value = ParseSum();
            AdaptTo(left, value, at, false);
            return value;
        };
        const int low = bound();
        if (!TakeWord(u"AND")) Fail(u"AND expected"_s, FToken.At);
        const int high = bound();
        return AddAbove(mark, {.Node = nkBetween, .Type = ftBoolean}, {left, low, high});
    }

    // ---- Values ----

    int ParseSum() {
        return ParseJoined({u"+", u"-", u"||"}, [this] {
            return ParseJoined({u"*", u"/"}, [this] { return ParseFactor(); });
        });
    }

    template <class TPart>
    int ParseJoined(std::initializer_list<QStringView> signs, TPart part) {
        const TMark mark = Mark();
        std::vector<int> parts = {part()};
        TFieldType type = TypeOf(parts[0]);
        while (std::any_of(signs.begin(), signs.end(), [this](QStringView sign) { return IsSymbol(sign); })) {
            const char sign = FToken.Content[0].toLatin1();
            Advance();
            const int node = part();
            // The sign is kept at the part behind it, so "7 - 2 + 1" is 7, then 2 with "-", then 1
            // with "+". It is set after the part is complete, because folding constants makes a
            // new node. Products use the same kind of node with "*" and "/".
            Node(node).Sign = sign;
            type = TypeOfJoined(sign, type, TypeOf(node));
            parts.push_back(node);
        }
        return parts.size() == 1 ? parts[0] : AddAbove(mark, {.Node = nkSum, .Type = quint8(type)}, parts);
    }

    int ParseFactor() {
        // A copy, because Advance overwrites FToken.
        const TToken token = FToken;
        switch (token.Kind) {
        case TToken::Text: Advance(); return AddConstant({token.Content, ftWideMemo});
        case TToken::Number: Advance(); return AddNumber(token);
        case TToken::Word:
        case TToken::QuotedName: return ParseName();
        default: break;
        }
        const TLevel level(*this);
        const TMark mark = Mark();
        if (IsSymbol(u"-") || IsSymbol(u"+")) {
            Advance();
            const int node = ParseFactor();
            // "-5" is folded into a constant, so "x > -5" can still get the short form.
            return token.Content == u"+" ? node : AddAbove(mark, {.Node = nkNegative, .Type = ftFloat}, {node});
        }
        if (!IsSymbol(u"(")) Fail(u"value expected"_s, token.At);
        Advance();
        const int node = ParseOr();
        Expect(u")");
        return node;
    }

    int AddNumber(const TToken& token) {
        // Whole numbers stay exact this way. Those with a decimal part, or too big for 64 bits,
        // are read as floating point.
        if (const auto whole = TextInIntreg64(token.Content)) return AddConstant({*whole, ftLargeint});
        const auto real = TextInFloat(token.Content, FormatInvariant());
        if (!real) Fail(u"number out of range"_s, token.At);
        return AddConstant({*real, ftFloat});
    }

    int ParseName() {
        TToken name = FToken;
        Advance();
        // Quoted names skip this block, so [Null] is a field. An unquoted name before "(" is taken
        // for a function, even if a field has the same name.
        if (name.Kind == TToken::Word) {
            if (IsSymbol(u"(")) return ParseFunction(name);
            if (!name.Content.compare(u"TRUE", Qt::CaseInsensitive)) return AddBoolean(true);
            if (!name.Content.compare(u"FALSE", Qt::CaseInsensitive)) return AddBoolean(false);
            if (!name.Content.compare(u"NULL", Qt::CaseInsensitive)) return AddConstant({});
        }
        // The last name counts: "a.b.Price" looks for Price, and the aliases are not checked.
        while (IsSymbol(u".")) { // what stood before it was an alias
            Advance();
            name = FToken;
            if (name.Kind != TToken::Word && name.Kind != TToken::QuotedName) Fail(u"field expected"_s, name.At);
            Advance();
        }
        auto field = FKnownFields.constFind(name.Content);
        if (field == FKnownFields.cend()) field = FKnownFields.insert(name.Content, FFields.IndexOf(name.Content));
        if (*field < 0) Fail(u"unknown field '%1'"_s.arg(name.Content), name.At);
        const TFieldDef& def = FFields[*field];
        if (def.Calculated) Fail(u"calculated field '%1'"_s.arg(name.Content), name.At);
        return Add({.Node = nkField, .Type = quint8(def.DataType), .Field = *field});
    }

    int ParseFunction(const TToken& name) {
        const TLevel level(*this);
        const TMark mark = Mark();
        const auto rule = std::find_if(FunctionRules.begin(), FunctionRules.end(), [&](const TFunctionRule& r) {
            return !name.Content.compare(QStringView(r.Name), Qt::CaseInsensitive);
        });
        if (rule == FunctionRules.end()) Fail(u"unknown function '%1'"_s.arg(name.Content), name.At);
        std::vector<int> arguments;
        ParseList(rule->Required == 0, [&] {
            const qsizetype at = FToken.At;
            // Tested before the value is parsed, which also keeps the index into the rule's types
            // within range below.
            if (arguments.size() == rule->Arguments.size()) Fail(u"too many values"_s, at);
            arguments.push_back(ParseSum());
            Adapt(arguments.back(), DefOf(rule->Arguments[arguments.size() - 1]), at);
        });
        if (arguments.size() < rule->Required) Fail(u"too few values"_s, name.At);
        return AddAbove(mark, {.Node = nkFunction, .Type = quint8(rule->Result), .What = rule->Function}, arguments);
    }

    // "(" element { "," element } ")"
    template <class TElement>
    void ParseList(bool canBeEmpty, TElement element) {
        // The flag is set before "(" is passed, because passing it reads the first element. The
        // former value is kept for nested lists: a function inside IN must leave the flag on.
        const bool outer = std::exchange(FInList, true);
        Expect(u"(");
        if (!canBeEmpty || !IsSymbol(u")")) {
            element();
            while (IsSymbol(u",")) {
                Advance();
                element();
            }
        }
        if (IsSymbol(u")")) FInList = outer; // before the next token is read
        Expect(u")");
    }
};

} // namespace

// The parser refers to both arguments without copying them. As a temporary it ends with this
// statement, while they still exist.
TFilterProgram ParseFilter(const QString& text, const TFieldDefs& fields) { return TFilterParser(text, fields).Run(); }
