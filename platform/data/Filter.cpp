// Runs compiled filters on rows. Comparisons of a field with a constant, which most filters consist of, read the column's
// own type; everything else goes through cells and their conversions.
#include "platform/data/Filter.h"

#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"
#include "platform/data/FilterProgram.h"

#include <algorithm>
#include <cmath>

namespace {

// Evaluates a filter as a tree whose nodes lie in one array: First leads to a node's first
// operand, Next to the following one, and a negative number ends the chain. Compile takes the tree
// from ParseFilter and keeps it behind a shared pointer. Passes tests one row, while Narrow thins
// a list of rows and reads columns directly where a condition is simple enough. Both otherwise
// rely on TFilterRun, whose Test decides conditions and whose Value works out operands, each
// calling the other. A filter without a program lets every row through.
constexpr qsizetype MaxJoinedText = 10'000'000; // "||" builds nothing longer, however long the memos are

template <class T>
bool Holds(int relation, const T& a, const T& b) {
    switch (relation) {
    case rlEqual: return a == b;
    case rlNotEqual: return a != b;
    case rlLess: return a < b;
    case rlGreater: return a > b;
    case rlLessOrEqual: return a <= b;
    // Stands for rlGreaterOrEqual.
    default: return a >= b;
    }
}

// Two values of any types. A Null text counts as empty, a Null Boolean as false, any other Null compares with nothing.
bool Compares(int relation, const TTypedCell& a, const TTypedCell& b) {
    // The group that comes later in TValueGroup decides how both values are read, so the order of
    // that enumeration is part of the comparison rules.
    const TValueGroup group = std::max(GroupOf(a.Type), GroupOf(b.Type));
    if (group == vgText) return Holds(relation, CellInText(a.Cell, a.Type), CellInText(b.Cell, b.Type));
    if (group == vgBoolean) return Holds(relation, CellInBoolean(a.Cell, a.Type), CellInBoolean(b.Cell, b.Type));
    if (IsNull(a.Cell) || IsNull(b.Cell)) return false;
    if (group == vgDate) return Holds(relation, CellInDateTime(a.Cell, a.Type), CellInDateTime(b.Cell, b.Type));
    const auto* wholeA = std::get_if<qint64>(&a.Cell);
    const auto* wholeB = std::get_if<qint64>(&b.Cell);
    // Whole numbers are compared as such because a double is exact only up to 2^53: as doubles,
    // 9007199254740993 and 9007199254740992 would be equal.
    if (wholeA && wholeB) return Holds(relation, *wholeA, *wholeB);
    return Holds(relation, CellInReal(a.Cell, a.Type), CellInReal(b.Cell, b.Type));
}

bool Contains(const TFilterSet& set, const TTypedCell& value) {
    // The binary search needs Wholes and Reals in ascending order.
    const auto has = [](const auto& sorted, auto number) {
        const auto at = std::lower_bound(sorted.begin(), sorted.end(), number);
        return at != sorted.end() && *at == number;
    };
    // Without a Null in the set, a Null text is still looked up as an empty text and a Null
    // Boolean as 0; any other Null matches neither get_if below and is not found.
    if (IsNull(value.Cell) && set.Null) return true;
    if (GroupOf(value.Type) == vgText) return set.Texts.contains(CellInText(value.Cell, value.Type));
    if (value.Type == ftBoolean) return has(set.Wholes, CellInWhole(value.Cell, value.Type)); // Null is false
    if (const qint64* whole = std::get_if<qint64>(&value.Cell)) return has(set.Wholes, *whole);
    const double* real = std::get_if<double>(&value.Cell);
    return real && has(set.Reals, *real);
}

// Goes back to behind the last "%" when the rest does not fit, so it never takes more than text times pattern steps.
bool IsLike(QStringView text, const TLikePattern& pattern) {
    qsizetype at = 0, retry = 0;
    size_t sign = 0, behindMany = 0;
    while (at < text.size()) {
        // Asked before the characters are compared, since a "%" in the text would otherwise match
        // the sign as a plain character and end its special meaning.
        if (sign < pattern.size() && pattern[sign].Meaning == TLikeSign::AnyMany) {
            behindMany = ++sign;
            retry = at;
        } else if (sign < pattern.size() &&
                   (pattern[sign].Meaning == TLikeSign::AnyOne || pattern[sign].Character == text[at])) {
            ++sign;
            ++at;
        } else if (behindMany > 0) {
            // Lets the last "%" take one more character and starts again behind it. With "abac"
            // and "%ac" the try at 0 fails on "b", the one at 1 fails at once, and the one at 2
            // reaches the end.
            sign = behindMany;
            at = ++retry;
        } else {
            return false;
        }
    }
    // The text is used up, so the rest of the pattern may consist of "%" only: "ab" fits "ab%" but
    // not "ab_".
    return std::all_of(pattern.begin() + qsizetype(sign), pattern.end(),
                       [](const TLikeSign& s) { return s.Meaning == TLikeSign::AnyMany; });
}

TTypedCell Joined(char sign, const TTypedCell& a, const TTypedCell& b) {
    const TFieldType type = TypeOfJoined(sign, a.Type, b.Type);
    if (GroupOf(type) == vgText) {
        const QString left = CellInText(a.Cell, a.Type), right = CellInText(b.Cell, b.Type);
        // A text that would grow too long becomes Null instead of an error.
        if (left.size() + right.size() > MaxJoinedText) return {{}, type};
        return {left + right, type};
    }
    // Stands behind the text branch, where a Null adds nothing and the other text remains. In all
    // other sums one Null makes the result Null.
    if (IsNull(a.Cell) || IsNull(b.Cell)) return {{}, type};
    if (GroupOf(type) == vgDate) {
        // TypeOfJoined gives a date type only when exactly one side is a date, and for '-' only
        // when that side is the first. So the other side is a number of days, and the sign never
        // applies to the date.
        const bool dateFirst = GroupOf(a.Type) == vgDate;
        const double days = dateFirst ? CellInReal(b.Cell, b.Type) : CellInReal(a.Cell, a.Type);
        const TDateTime date = dateFirst ? CellInDateTime(a.Cell, a.Type) : CellInDateTime(b.Cell, b.Type);
        return {(date + (sign == '-' ? -days : days)).ToDouble(), type};
    }
    if (sign == '-' && GroupOf(a.Type) == vgDate && GroupOf(b.Type) == vgDate)
        return {CellInDateTime(a.Cell, a.Type) - CellInDateTime(b.Cell, b.Type), type};
    const double left = CellInReal(a.Cell, a.Type), right = CellInReal(b.Cell, b.Type);
    // Division by zero gives Null, and so does a result that is infinite or NaN, as the last line
    // of this method sees to.
    if (sign == '/' && right == 0) return {{}, type};
    const double result = sign == '+'   ? left + right
                          : sign == '-' ? left - right
                          : sign == '*' ? left * right
                                        : left / right;
    return {std::isfinite(result) ? TCell(result) : TCell(), type};
}

// Evaluates one program for one row. It holds only a reference and a pointer, so making one for
// each row costs little, but program and row must outlive it.
class TFilterRun {
public:
    TFilterRun(const TFilterProgram& program, const TRowView* row) : FProgram(program), FRow(row) {}

    // A comparison whose values cannot be converted does not hold.
    bool Test(int i) const {
        // Each condition catches for itself, so in an "or" the next part still gets its turn after
        // one that failed to convert. Below a "not", such a condition counts as false and the
        // "not" therefore holds.
        try {
            return Decide(Node(i));
        } catch (const Exception&) {
            return false;
        }
    }

    TTypedCell Value(int i) const {
        const TFilterNode& node = Node(i);
        const auto type = TFieldType(node.Type);
        switch (node.Node) {
        case nkConstant: return {Constant(node), type};
        case nkField: return {FRow->Cell(node.Field), type};
        case nkFunction: return {Function(node), type};
        case nkNegative: {
            const TTypedCell value = Value(node.First);
            return {IsNull(value.Cell) ? TCell() : TCell(-CellInReal(value.Cell, value.Type)), type};
        }
        case nkSum: {
            // Works from left to right, with each further operand carrying the sign in front of
            // it: for 10 - 4 + 1 the 4 brings '-' and gives 6, then the 1 brings '+' and gives 7.
            TTypedCell sum = Value(node.First);
            for (int next = Node(node.First).Next; next >= 0; next = Node(next).Next)
                sum = Joined(Node(next).Sign, sum, Value(next));
            return sum;
        }
        // A condition used as a value becomes the whole number 0 or 1.
        default: return {qint64(Test(i)), ftBoolean};
        }
    }

private:
    const TFilterProgram& FProgram;
    const TRowView* FRow; // null where everything is constant

    const TFilterNode& Node(int i) const { return FProgram.Nodes[size_t(i)]; }
    const TCell& Constant(const TFilterNode& node) const { return FProgram.Constants[size_t(node.Index)]; }
    QString Text(int i) const {
        const TTypedCell value = Value(i);
        return CellInText(value.Cell, value.Type);
    }

    bool Decide(const TFilterNode& node) const {
        switch (node.Node) {
        case nkFieldCompare: return FieldHolds(node);
        case nkCompare: return Compares(node.What, Value(node.First), Value(Node(node.First).Next));
        case nkBetween: {
            const int low = Node(node.First).Next;
            // Worked out once for both comparisons. Both ends belong to the range, so 5 passes
            // between 5 and 7, while limits given in reverse order let no number pass.
            const TTypedCell value = Value(node.First);
            return Compares(rlGreaterOrEqual, value, Value(low)) &&
                   Compares(rlLessOrEqual, value, Value(Node(low).Next));
        }
        case nkIn: return IsIn(node);
        case nkLike: return IsLike(Text(node.First), FProgram.Patterns[size_t(node.Index)]);
        // Here the pattern is itself computed, so it is compiled anew at each test, and Index
        // holds the escape character instead of a place in Patterns. A 0 there means no escape.
        case nkLikeValue:
            return IsLike(Text(node.First), CompileLikePattern(Text(Node(node.First).Next), QChar(node.Index)));
        case nkIsNull: return IsNull(Value(node.First).Cell);
        case nkNot: return !Test(node.First);
        case nkAnd:
            for (int i = node.First; i >= 0; i = Node(i).Next)
                if (!Test(i)) return false;
            return true;
        case nkOr:
            for (int i = node.First; i >= 0; i = Node(i).Next)
                if (Test(i)) return true;
            return false;
        case nkConstant: return CellInBoolean(Constant(node), ftBoolean);
        case nkField: return FRow->Whole(node.Field) != 0;
        default: return false; // no other value is a Boolean one
        }
    }

    bool FieldHolds(const TFilterNode& node) const {
        const TCell& constant = Constant(node);
        // Texts are settled before the Null test, because a Null text takes part as an empty one.
        if (const auto* text = std::get_if<QString>(&constant)) return Holds(node.What, FRow->Text(node.Field), *text);
        if (node.FieldType != ftBoolean && FRow->IsNull(node.Field)) return false;
        if (const auto* whole = std::get_if<qint64>(&constant))
            return Holds(node.What, FRow->Whole(node.Field), *whole);
        // What remains is a constant with a fraction or a real field. A whole field is widened for
        // it, so 3 > 2.5 is decided as 3.0 > 2.5.
        const bool wholeField = KindOf(TFieldType(node.FieldType)) == ckWhole;
        return Holds(node.What, wholeField ? double(FRow->Whole(node.Field)) : FRow->Real(node.Field),
                     std::get<double>(constant));
    }

    bool IsIn(const TFilterNode& node) const {
        const TTypedCell value = Value(node.First);
        // One lookup in the set comes first. Only when it finds nothing are the values chained
        // behind the first operand worked out and compared one by one.
        if (Contains(FProgram.Sets[size_t(node.Index)], value)) return true;
        for (int i = Node(node.First).Next; i >= 0; i = Node(i).Next)
            if (Compares(rlEqual, value, Value(i))) return true;
        return false;
    }

    TCell Function(const TFilterNode& node) const;
};

QString Trimmed(const QString& text, bool left, bool right) {
    // The two walks stop where they meet, so a text of blanks alone ends up empty.
    qsizetype from = 0, to = text.size();
    while (left && from < to && text[from].isSpace()) ++from;
    while (right && to > from && text[to - 1].isSpace()) --to;
    return text.mid(from, to - from);
}

TCell TFilterRun::Function(const TFilterNode& node) const {
    // Has to come first, because it returns without reading node.First as the other functions do.
    if (node.What == ffGetDate) return TDateTime::Now().ToDouble();
    const TTypedCell value = Value(node.First);
    // Comes before the Null test, so the length of a Null is 0 and not Null.
    if (node.What == ffLength) return qint64(CellInText(value.Cell, value.Type).size());
    if (IsNull(value.Cell)) return {};
    // Depends on the order of the enumeration: functions in front of ffLength work on text, and
    // what gets past this block works on a date.
    if (node.What < ffLength) {
        const QString text = CellInText(value.Cell, value.Type);
        if (node.What == ffLower) return text.toLower();
        if (node.What == ffUpper) return text.toUpper();
        if (node.What != ffSubstring) return Trimmed(text, node.What != ffTrimRight, node.What != ffTrimLeft);
        // Positions count from 1: of "filter", start 2 and length 3 take mid(1, 3), which is
        // "ilt". Without a length operand the number is negative and the rest of the text is
        // taken.
        const int from = Node(node.First).Next, length = Node(from).Next;
        const auto number = [this](int i) {
            const TTypedCell v = Value(i);
            const double real = CellInReal(v.Cell, v.Type);
            // The limit is applied before the conversion, as a double beyond the range of
            // qsizetype has no defined result there. Zero, negative numbers and NaN give 0.
            return real > 0 ? qsizetype(std::min(real, double(MaxJoinedText))) : 0;
        };
        return text.mid(std::max<qsizetype>(number(from) - 1, 0), length < 0 ? -1 : number(length));
    }
    const TDateTime date = CellInDateTime(value.Cell, value.Type);
    const TDateTime::TParti parts = date.Parti();
    switch (node.What) {
    case ffYear: return qint64(parts.Year);
    case ffMonth: return qint64(parts.Month);
    case ffDay: return qint64(parts.Day);
    case ffHour: return qint64(parts.Hour);
    case ffMinute: return qint64(parts.Minute);
    case ffSecond: return qint64(parts.Second);
    case ffDate: return date.Date().ToDouble();
    default: return std::abs(date.ToDouble() - date.Date().ToDouble()); // the time of day
    }
}

} // namespace

// ---- For the parser --------------------------------------------------------------------------------------------------

TValueGroup GroupOf(TFieldType type) {
    if (type == ftUnknown) return vgNull;
    // Booleans and dates are picked out before KindOf is asked, which would put them among the
    // whole numbers and reals.
    if (type == ftBoolean) return vgBoolean;
    if (IsDateType(type)) return vgDate;
    return KindOf(type) == ckWhole || KindOf(type) == ckReal ? vgNumber : vgText; // bytes compare as their text
}

namespace {
// Condition by condition; comparisons of a field with a constant run along its column.
void NarrowTo(const TFilterProgram& program, int i, const TRows& rows, std::vector<TRow>& list) {
    const TFilterNode& node = program.Nodes[size_t(i)];
    if (node.Node == nkAnd) {
        // Each part thins what the parts before it left over, so their order changes the work but
        // not the result.
        for (int part = node.First; part >= 0; part = program.Nodes[size_t(part)].Next)
            NarrowTo(program, part, rows, list);
        return;
    }
    // Boolean fields stay out of the direct paths because a Null there counts as false, which the
    // row test at the end takes care of.
    const TColumn* column =
        node.Node == nkFieldCompare && node.FieldType != ftBoolean ? &rows.Column(node.Field) : nullptr;
    const TCell* constant = column ? &program.Constants[size_t(node.Index)] : nullptr;
    const int relation = node.What;
    if (column && column->Kind() == ckText) {
        const QString& text = std::get<QString>(*constant);
        std::erase_if(list, [&](TRow row) { return !Holds(relation, column->Text(row), text); });
    } else if (column && column->Kind() == ckReal && std::holds_alternative<double>(*constant)) {
        const double value = std::get<double>(*constant);
        // IsNull is asked only for rows whose value fits, and it then removes those that hold no
        // value at all.
        std::erase_if(list,
                      [&](TRow row) { return !Holds(relation, column->Real(row), value) || column->IsNull(row); });
    } else if (column && column->Kind() == ckWhole && std::holds_alternative<qint64>(*constant)) {
        const qint64 value = std::get<qint64>(*constant);
        std::erase_if(list,
                      [&](TRow row) { return !Holds(relation, column->Whole(row), value) || column->IsNull(row); });
    } else {
        std::erase_if(list, [&](TRow row) {
            const TRowView view(rows, row);
            return !TFilterRun(program, &view).Test(i);
        });
    }
}
} // namespace

TTypedCell EvaluateFilter(const TFilterProgram& program, int node, const TRowView* row) {
    // The row may be null only when no field occurs in the node or below it.
    return TFilterRun(program, row).Value(node);
}

TFieldType TypeOfJoined(char sign, TFieldType a, TFieldType b) {
    const bool dateA = GroupOf(a) == vgDate, dateB = GroupOf(b) == vgDate;
    // '|' stands for "||" and always gives text, while '+' does so only between two texts. A text
    // plus a number is ftFloat, so Joined reads the text as a number; a date minus a date is
    // ftFloat too.
    if (sign == '|' || (sign == '+' && GroupOf(a) == vgText && GroupOf(b) == vgText)) return ftWideMemo;
    return (sign == '+' && dateA != dateB) || (sign == '-' && dateA && !dateB) ? ftDateTime : ftFloat;
}

TLikePattern CompileLikePattern(const QString& text, QChar escape) {
    TLikePattern pattern;
    pattern.reserve(size_t(text.size()));
    for (qsizetype i = 0; i < text.size(); ++i) {
        // With "!" as escape, "50!%" becomes 5, 0 and a plain "%". An escape character at the very
        // end has nothing to protect and is taken like any other sign.
        if (!escape.isNull() && text[i] == escape && i + 1 < text.size()) {
            pattern.push_back({TLikeSign::Itself, text[++i]});
        } else {
            pattern.push_back({text[i] == u'%'   ? TLikeSign::AnyMany
                               : text[i] == u'_' ? TLikeSign::AnyOne
                                                 : TLikeSign::Itself,
                               text[i]});
        }
    }
    return pattern;
}

// ---- The filter ------------------------------------------------------------------------------------------------------

struct TFilter::TProgram : TFilterProgram {
    explicit TProgram(TFilterProgram program) : TFilterProgram(std::move(program)) {
        if (Root >= 0) Collect(Root);
    }

    bool IsConstant(bool value) const {
        // Needs a Root of 0 or more, which Compile makes sure of before it creates a TProgram.
        const TFilterNode& root = Nodes[size_t(Root)];
        return root.Node == nkConstant && (Constants[size_t(root.Index)] == TCell(qint64(value)));
    }

    std::vector<TEquality> Equalities;

private:
    // A Boolean field that is Null passes "= FALSE", but no order holds the two side by side.
    void Collect(int i) {
        const TFilterNode& node = Nodes[size_t(i)];
        // Descends through "and" only, because there each part must hold for a row to pass. An
        // equality below "or" or "not" is no such condition and is left out.
        if (node.Node == nkAnd)
            for (int part = node.First; part >= 0; part = Nodes[size_t(part)].Next) Collect(part);
        if (node.Node != nkFieldCompare || node.What != rlEqual || node.FieldType == ftBoolean) return;
        const TCell& value = Constants[size_t(node.Index)];
        // The column holds whole numbers and the constant is a double, so the pair is not offered
        // as an equality. The row test still checks it.
        const bool isFraction = std::holds_alternative<double>(value) && KindOf(TFieldType(node.FieldType)) == ckWhole;
        if (!isFraction) Equalities.push_back({node.Field, value});
    }
};

TFilter TFilter::Compile(const QString& text, const TFieldDefs& fields) {
    TFilter filter;
    TFilterProgram program = ParseFilter(text, fields);
    // Without a root FProgram stays null, which the other methods read as a filter that passes all
    // rows.
    if (program.Root >= 0) filter.FProgram = std::make_shared<const TProgram>(std::move(program));
    return filter;
}

bool TFilter::Passes(const TRowView& row) const {
    return !FProgram || TFilterRun(*FProgram, &row).Test(FProgram->Root);
}

void TFilter::Narrow(const TRows& rows, std::vector<TRow>& list) const {
    if (FProgram) NarrowTo(*FProgram, FProgram->Root, rows, list);
}

const std::vector<TFilter::TEquality>& TFilter::Equalities() const {
    // Static, so that the returned reference stays valid when there is no program.
    static const std::vector<TEquality> none;
    return FProgram ? FProgram->Equalities : none;
}

// Sees only a root that is itself a constant, so a false answer does not mean that some row fails.
bool TFilter::PassesAll() const { return !FProgram || FProgram->IsConstant(true); }
bool TFilter::PassesNone() const { return FProgram && FProgram->IsConstant(false); }

// Doubling the quotes keeps them inside the literal: it's becomes 'it''s'.
QString TextInFiltru(const QString& text) { return u'\'' + QString(text).replace(u'\'', u"''"_s) + u'\''; }

// Written without the user's number format, so the filter text does not vary with those settings.
// NaN and the infinities become NULL.
QString NumarInFiltru(double v) { return std::isfinite(v) ? FloatInText(v, FormatInvariant()) : u"NULL"_s; }
