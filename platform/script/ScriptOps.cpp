// The language's tables in code: what each operator and each conversion makes of each kind of value.
#include "platform/script/ScriptOps.h"

#include "platform/script/ScriptFormat.h"
#include "platform/script/ScriptNames.h"

#include <QVarLengthArray>
#include <charconv>
#include <limits>

using TValue = ScriptValue;

namespace {
// Append and SetItem hold an array that is put into another one to this limit, through CheckDepth.
constexpr int MaxDepth = 100; // of arrays within arrays
// The first double above the range of qint64. The highest qint64, 2^63 - 1, has no double of its
// own and would round up to this, so Whole compares with "<" and not "<=".
constexpr double TwoTo63 = 9223372036854775808.0;

// Picks between the two meanings of And, Or, Xor and Not: bits for numbers, logic for everything
// else. A Boolean, a text or Null is not numeric here, even where Number could read it.
bool IsNumeric(const TValue& v) {
    return v.Kind() == TValue::kInt || v.Kind() == TValue::kReal || v.Kind() == TValue::kDate;
}
} // namespace

// An array is named by a fixed word because Text calls NotA for arrays; asking Text here would
// recurse without end. Long texts are cut to 200 characters to keep the message readable.
void ScriptOps::NotA(const char* what, const TValue& v) {
    QString text = v.FKind == TValue::kArray ? u"array"_s : Text(v, FormatInvariant());
    if (text.size() > 200) text = text.left(200) + u"..."_s;
    throw EConvertError(u"'%1' is not %2"_s.arg(text, QString::fromLatin1(what)));
}

// ---- Conversions

bool ScriptOps::ReadNumber(QStringView text, const TFormatSettings& formats, TNumber& number) {
    // Answers false instead of raising, so that callers can try another reading or choose their
    // own message. The number is to be used only after true. The sign is taken off first, for the
    // hexadecimal form and the decimal one alike; a sign alone is no number.
    text = text.trimmed();
    bool negative = text.startsWith(u'-');
    if (negative || text.startsWith(u'+')) text = text.sliced(1);
    if (text.isEmpty()) return false;

    // Hexadecimal, at most 16 digits, which fill all 64 bits: "$FF" is 255, "-$10" is -16 and
    // sixteen F give -1.
    if (text.startsWith(u'$')) {
        text = text.sliced(1);
        if (text.isEmpty() || text.size() > 16) return false;
        quint64 i = 0;
        for (QChar c : text) {
            // The "| 32" turns capital letters into small ones, so 'A' and 'a' both give 10. It
            // also turns '@' into the character before 'a', which would pass as 9; the last
            // condition below refuses such a character.
            int digit = c.unicode() <= '9' ? c.unicode() - '0' : (c.unicode() | 32) - 'a' + 10;
            if (c.unicode() > 'f' || digit < 0 || digit > 15 || (c.unicode() > '9' && digit < 10)) return false;
            i = i << 4 | quint64(digit);
        }
        // Negated while still unsigned, where wrapping is defined.
        number.I = qint64(negative ? 0 - i : i);
        number.D = double(number.I);
        return number.Whole = true;
    }

    // The characters are copied one by one because from_chars knows only '.' as decimal point and
    // takes no leading '+'. The loop also keeps out words such as "inf" and "nan", which
    // from_chars would accept.
    QVarLengthArray<char, 64> plain; // as from_chars reads it
    if (negative) plain.append('-');
    bool whole = true;
    for (QChar c : text) {
        char16_t u = c.unicode();
        if (u >= '0' && u <= '9')
            plain.append(char(u));
        else if (u == '.' || c == formats.DecimalSeparator)
            plain.append('.'), whole = false;
        else if (u == 'e' || u == 'E' || u == '-' || u == '+')
            plain.append(char(u)), whole = false;
        else
            return false;
    }
    const char* end = plain.constEnd();
    // Digits too many for a qint64 are no error: they fall through and are read as a double, so
    // 9223372036854775808 comes back with Whole false. "1e3" also counts as not whole, though its
    // value is.
    if (whole) {
        auto [rest, error] = std::from_chars(plain.constBegin(), end, number.I);
        if (error == std::errc() && rest == end) {
            number.D = double(number.I);
            return number.Whole = true;
        }
    }
    auto [rest, error] = std::from_chars(plain.constBegin(), end, number.D);
    number.Whole = false;
    // The whole text must be used up, otherwise "1.2.3" would pass as 1.2.
    return error == std::errc() && rest == end;
}

ScriptOps::TNumber ScriptOps::Number(const TValue& v, const TFormatSettings& formats) {
    switch (v.FKind) {
    case TValue::kNull: return {true, 0, 0};
    case TValue::kBool: return {true, -v.FInt, double(-v.FInt)};
    case TValue::kInt:
    case TValue::kObject: return {true, v.FInt, double(v.FInt)};
    case TValue::kReal:
    case TValue::kDate: return {false, 0, v.FReal};
    case TValue::kVariable: return Number(*v.FRef, formats);
    case TValue::kText: {
        TNumber number;
        if (ReadNumber(TextOf(v), formats, number)) return number;
        break;
    }
    case TValue::kArray: break;
    }
    NotA("a number", v);
}

qint64 ScriptOps::Whole(double d) {
    // With the usual rounding mode halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
    double rounded = std::nearbyint(d);
    // Written as a negated condition so that NaN, for which both comparisons are false, is refused
    // too. Without this check the cast below would be undefined for values out of range.
    if (!(rounded >= -TwoTo63 && rounded < TwoTo63)) NotA("a whole number", TValue(d));
    return qint64(rounded);
}

// Texts are read here rather than by Number so that the error speaks of a whole number. A value
// that is whole already skips the way through double, which would lose digits above 2^53.
qint64 ScriptOps::WholeOf(const TValue& v, const TFormatSettings& formats) {
    TNumber number;
    if (v.FKind == TValue::kText) {
        if (!ReadNumber(TextOf(v), formats, number)) NotA("a whole number", v);
    } else {
        number = Number(v, formats);
    }
    return number.Whole ? number.I : Whole(number.D);
}

// A text counts as a condition when it is empty, True or False in any letter case, or a number:
// "0" is false, "2" is true, and "abc" raises.
bool ScriptOps::Condition(const TValue& v, const TFormatSettings& formats) {
    switch (v.FKind) {
    case TValue::kNull: return false;
    case TValue::kBool:
    case TValue::kInt: return v.FInt != 0;
    case TValue::kReal:
    case TValue::kDate: return v.FReal != 0;
    case TValue::kObject: return !IsNil(v);
    case TValue::kVariable: return Condition(*v.FRef, formats);
    case TValue::kText: {
        const QString& text = TextOf(v);
        if (text.isEmpty() || SameName(text, u"False")) return false;
        if (SameName(text, u"True")) return true;
        TNumber number;
        if (ReadNumber(text, formats, number)) return number.D != 0;
        break;
    }
    case TValue::kArray: break;
    }
    NotA("a Boolean", v);
}

// True and False are spelled the same whatever the formats say, which lets Condition and Assign
// read them back. An array has no text and raises.
QString ScriptOps::Text(const TValue& v, const TFormatSettings& formats) {
    switch (v.FKind) {
    case TValue::kNull: return {};
    case TValue::kBool: return v.FInt ? u"True"_s : u"False"_s;
    case TValue::kInt:
    case TValue::kObject: return QString::number(v.FInt);
    case TValue::kReal: return FloatInText(v.FReal, formats);
    case TValue::kDate: return ScriptFormat::DateAndTime(TDateTime::FromDouble(v.FReal), formats);
    case TValue::kVariable: return Text(*v.FRef, formats);
    case TValue::kText: return TextOf(v);
    case TValue::kArray: break;
    }
    NotA("a text", v);
}

TValue ScriptOps::Date(const TValue& v, const TFormatSettings& formats) {
    if (v.FKind == TValue::kDate) return v;
    TNumber number;
    // A text is tried as a number first and as a written date only after that, so "45000" is taken
    // as a day count. The number is then read once more by Number below.
    if (v.FKind == TValue::kText && !ReadNumber(TextOf(v), formats, number)) {
        if (std::optional<TDateTime> t = ScriptFormat::ReadDateAndTime(TextOf(v), formats)) return *t;
        NotA("a date", v);
    }
    return TDateTime::FromDouble(Number(v, formats).D);
}

// An object value is nil not only with handle 0 but also when its handle leads to no object.
bool ScriptOps::IsNil(const TValue& v) {
    return v.FKind == TValue::kNull || (v.FKind == TValue::kObject && (v.FInt == 0 || !v.Object()));
}

TValue ScriptOps::FirstValue(quint8 conv) {
    // Codes from cvArray up stand for arrays, and what is left after taking cvArray off is the
    // code of the elements. The new array is empty but remembers that code, so SetLength knows
    // what to fill it with.
    if (conv >= cvArray) {
        TValue v{std::vector<TValue>()};
        v.FArray->Elem = quint8(conv - cvArray);
        return v;
    }
    switch (conv) {
    case cvInt: return 0;
    case cvReal: return 0.0;
    case cvDate: return TDateTime();
    case cvBool: return false;
    case cvText: return QString();
    case cvObject: return nullptr;
    default: return {};
    }
}

void ScriptOps::Assign(TValue& v, quint8 conv, ScriptContext& c) {
    // KindsKept gives a mask with one bit for each kind that may stay as it is. The branches below
    // rely on it: they use FArray or TextOf without asking for the kind again.
    if (KindsKept(conv) >> v.FKind & 1) return;
    if (conv >= cvArray) {
        quint8 elem = quint8(conv - cvArray);
        if (v.FArray->Elem == elem) return;
        // Other values may share this array, so it is made the variable's own before its elements
        // change.
        ScriptArray& array = OwnArray(v, c);
        for (TValue& item : array.Items) {
            // Converting can change what an element weighs, for example a text that becomes a
            // number, so the weight is taken before and settled after each one.
            qint64 before = Weight(item);
            Assign(item, elem, c);
            Weigh(array, item, before, c);
        }
        array.Elem = elem;
        return;
    }
    TNumber number;
    switch (conv) {
    case cvInt:
    case cvReal:
        if (v.FKind == TValue::kDate)
            v = v.FReal;
        else if (ReadNumber(TextOf(v), c.Formats, number))
            v = number.Whole ? TValue(number.I) : TValue(number.D);
        break;
    case cvDate: v = TDateTime::FromDouble(Number(v, c.Formats).D); break;
    case cvBool:
        // Only the words True and False turn a text into a Boolean; other texts, "1" among them,
        // stay as they are.
        if (v.FKind != TValue::kText)
            v = Number(v, c.Formats).D != 0;
        else if (SameName(TextOf(v), u"True"))
            v = true;
        else if (SameName(TextOf(v), u"False"))
            v = false;
        break;
    case cvText: v = Text(v, c.Formats); break;
    }
}

// ---- Arithmetic

void ScriptOps::Add(TValue& out, const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kText && b.FKind == TValue::kText) {
        const QString& right = TextOf(b);
        // Room is asked for before anything is allocated, at two bytes a character.
        c.Take(2 * right.size());
        // When the result goes back into the left operand and nobody shares that text, it grows in
        // place. A loop that builds a text piece by piece thus need not copy all of it at each
        // step.
        if (&out == &a && IsOwn(a)) {
            out.FText->S.append(right);
            return;
        }
        const QString& left = TextOf(a);
        c.Take(64 + 2 * left.size());
        QString joined;
        joined.reserve(left.size() + right.size());
        joined.append(left).append(right);
        out = TValue(std::move(joined));
        return;
    }
    // Null with anything gives Null. Two texts were joined above; a text with a number is added as
    // a number, so "2" + 3 is 5 and "abc" + 3 raises.
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) {
        out = TValue();
        return;
    }
    TNumber x = Number(a, c.Formats), y = Number(b, c.Formats);
    qint64 sum;
    // A sum that does not fit goes on in double instead of wrapping: the highest qint64 plus 1
    // gives the Real 9223372036854775808. A date is never Whole, so dates always reach the
    // branches below and the result stays a date.
    if (x.Whole && y.Whole && !__builtin_add_overflow(x.I, y.I, &sum))
        out = sum;
    else if (a.FKind == TValue::kDate)
        out = TDateTime::FromDouble(x.D) + y.D;
    else if (b.FKind == TValue::kDate)
        out = TDateTime::FromDouble(y.D) + x.D;
    else
        out = x.D + y.D;
}

TValue ScriptOps::Subtract(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    TNumber x = Number(a, c.Formats), y = Number(b, c.Formats);
    qint64 difference;
    if (x.Whole && y.Whole && !__builtin_sub_overflow(x.I, y.I, &difference)) return difference;
    // Only a date on the left gives date arithmetic: a date less a date is their difference, a
    // date less a number is an earlier or later date. A number less a date is a plain Real.
    if (a.FKind == TValue::kDate) {
        TDateTime date = TDateTime::FromDouble(x.D);
        return b.FKind == TValue::kDate ? TValue(date - TDateTime::FromDouble(y.D)) : TValue(date - y.D);
    }
    return x.D - y.D;
}

TValue ScriptOps::Multiply(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    TNumber x = Number(a, c.Formats), y = Number(b, c.Formats);
    qint64 product;
    // As with Add, a product that overflows becomes a Real.
    if (x.Whole && y.Whole && !__builtin_mul_overflow(x.I, y.I, &product)) return product;
    return x.D * y.D;
}

TValue ScriptOps::Divide(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    // Always divides as double, so 6 / 3 is the Real 2.0, and integers above 2^53 may lose their
    // last digits.
    double x = Number(a, c.Formats).D, y = Number(b, c.Formats).D;
    if (y != 0) return x / y;
    // With MaskFloatErrors set, a zero divisor gives NaN or an infinity instead of an error. The
    // signs are compared by signbit so that a negative zero counts: 1 / -0.0 is minus infinity.
    if (!c.MaskFloatErrors) throw ScriptFault(u"Floating point division by zero"_s);
    if (x == 0 || std::isnan(x)) return std::numeric_limits<double>::quiet_NaN();
    return std::signbit(x) == std::signbit(y) ? std::numeric_limits<double>::infinity()
                                              : -std::numeric_limits<double>::infinity();
}

TValue ScriptOps::DivideWhole(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    // Both operands are rounded before the division: 7.5 div 2 becomes 8 div 2, which is 4. The
    // quotient is cut towards zero, so -7 div 2 is -3.
    qint64 x = Whole(a, c.Formats), y = Whole(b, c.Formats);
    if (y == 0) throw ScriptFault(u"Division by zero"_s);
    if (y == -1) return Negate(x, c); // the one quotient that may not fit
    return x / y;
}

TValue ScriptOps::Modulo(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    qint64 x = Whole(a, c.Formats), y = Whole(b, c.Formats);
    if (y == 0) throw ScriptFault(u"Division by zero"_s);
    // The lowest qint64 % -1 is undefined in C++, and a remainder by -1 is 0 in any case.
    // Otherwise the sign follows the left operand: -7 mod 2 is -1.
    return y == -1 ? 0 : x % y;
}

TValue ScriptOps::ShiftLeft(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    // Shifts as unsigned, and only the low six bits of the count matter, because C++ leaves counts
    // of 64 and more undefined: 64 shifts by 0 and -1 by 63.
    return qint64(quint64(Whole(a, c.Formats)) << (Whole(b, c.Formats) & 63));
}

TValue ScriptOps::ShiftRight(const TValue& a, const TValue& b, ScriptContext& c) {
    if (a.FKind == TValue::kNull || b.FKind == TValue::kNull) return {};
    // Zeros come in from the left, also for negative numbers: -1 shifted right by 60 is 15.
    return qint64(quint64(Whole(a, c.Formats)) >> (Whole(b, c.Formats) & 63));
}

TValue ScriptOps::And(const TValue& a, const TValue& b, ScriptContext& c) {
    // Bits only when both sides are numeric: 6 and 3 is 2. In the logical form the right side is
    // converted only when the left one does not settle the answer, so a text there that is no
    // condition raises only in that case.
    if (IsNumeric(a) && IsNumeric(b)) return Whole(a, c.Formats) & Whole(b, c.Formats);
    return Condition(a, c.Formats) && Condition(b, c.Formats);
}

TValue ScriptOps::Or(const TValue& a, const TValue& b, ScriptContext& c) {
    if (IsNumeric(a) && IsNumeric(b)) return Whole(a, c.Formats) | Whole(b, c.Formats);
    return Condition(a, c.Formats) || Condition(b, c.Formats);
}

TValue ScriptOps::Xor(const TValue& a, const TValue& b, ScriptContext& c) {
    if (IsNumeric(a) && IsNumeric(b)) return Whole(a, c.Formats) ^ Whole(b, c.Formats);
    // Unlike And and Or, this always needs both conditions, so either side can raise.
    return Condition(a, c.Formats) != Condition(b, c.Formats);
}

TValue ScriptOps::Not(const TValue& a, ScriptContext& c) {
    // For numbers all bits are turned over: not 5 is -6.
    if (IsNumeric(a)) return ~Whole(a, c.Formats);
    return !Condition(a, c.Formats);
}

TValue ScriptOps::Negate(const TValue& a, ScriptContext& c) {
    // A Real is negated directly because 0 - 0.0 would lose the sign of zero. The rest goes
    // through Subtract, which keeps Null as Null and turns the negated lowest qint64 into a Real.
    return a.FKind == TValue::kReal ? -a.FReal : Subtract(0, a, c);
}

// ---- Comparison

bool ScriptOps::Equal(const TValue& a, const TValue& b, ScriptContext& c) {
    TValue::EKind x = a.FKind, y = b.FKind;
    if (x == TValue::kText && y == TValue::kText) {
        const QString &left = TextOf(a), &right = TextOf(b);
        // The work is announced before comparing, since long texts take time. Letter case counts
        // here, and "1" differs from "1.0".
        c.Work(std::min(left.size(), right.size()));
        return left == right;
    }
    // Null equals Null and a nil object, but neither 0 nor an empty text.
    if (x == TValue::kNull || y == TValue::kNull) return IsNil(a) && IsNil(b);
    if (x == TValue::kObject && y == TValue::kObject) return a.FInt == b.FInt || (IsNil(a) && IsNil(b));
    if (x == TValue::kArray || y == TValue::kArray) {
        if (x != y) return false;
        // One shared array equals itself without a walk through its elements. Otherwise the
        // elements are compared in turn and the Range marks must agree; the lower bounds play no
        // part.
        if (a.FArray == b.FArray) return true;
        const std::vector<TValue>&left = a.FArray->Items, &right = b.FArray->Items;
        c.Work(qint64(left.size()) * 8);
        return a.FArray->Range == b.FArray->Range && left.size() == right.size() &&
               std::equal(left.begin(), left.end(), right.begin(),
                          [&](const TValue& i, const TValue& j) { return Equal(i, j, c); });
    }
    if (x == TValue::kBool || y == TValue::kBool) {
        TNumber number; // a text that is no condition differs from both
        for (const TValue* v : {&a, &b})
            if (v->FKind == TValue::kText && !TextOf(*v).isEmpty() && !SameName(TextOf(*v), u"True") &&
                !SameName(TextOf(*v), u"False") && !ReadNumber(TextOf(*v), c.Formats, number))
                return false;
        // Compared as conditions, not as numbers, so True equals 1 as well as -1.
        return Condition(a, c.Formats) == Condition(b, c.Formats);
    }
    TNumber left, right;
    if (x == TValue::kText) {
        if (!ReadNumber(TextOf(a), c.Formats, left)) return false;
    } else {
        left = Number(a, c.Formats);
    }
    if (y == TValue::kText) {
        if (!ReadNumber(TextOf(b), c.Formats, right)) return false;
    } else {
        right = Number(b, c.Formats);
    }
    // If just one side is whole, both are compared as double, so 2 equals 2.0.
    return left.Whole && right.Whole ? left.I == right.I : left.D == right.D;
}

ScriptOps::EOrder ScriptOps::Order(const TValue& a, const TValue& b, ScriptContext& c) {
    TValue::EKind x = a.FKind, y = b.FKind;
    if (x == TValue::kText && y == TValue::kText) {
        const QString &left = TextOf(a), &right = TextOf(b);
        c.Work(std::min(left.size(), right.size()));
        int order = left.compare(right);
        return order < 0 ? oLess : order > 0 ? oGreater : oEqual;
    }
    if (x == TValue::kNull || y == TValue::kNull) {
        if (IsNil(a) && IsNil(b)) return oEqual;
        // Exactly one side is nil here, and nil comes before everything else.
        return IsNil(a) ? oLess : oGreater;
    }
    // False comes before True, although Number makes True -1. The cast needs oLess, oEqual and
    // oGreater to be -1, 0 and 1.
    if (x == TValue::kBool || y == TValue::kBool) return EOrder(Condition(a, c.Formats) - Condition(b, c.Formats));
    TNumber left = Number(a, c.Formats), right = Number(b, c.Formats);
    if (left.Whole && right.Whole) return left.I < right.I ? oLess : left.I > right.I ? oGreater : oEqual;
    // With NaN all three comparisons fail and the answer is oNone, so callers must not take "not
    // less" for "greater or equal".
    return left.D < right.D ? oLess : left.D > right.D ? oGreater : left.D == right.D ? oEqual : oNone;
}

bool ScriptOps::In(const TValue& v, const TValue& set, ScriptContext& c) {
    // Without an array the right side is a set of bits, and one common bit is enough: 2 in 6 is
    // true, 5 in 4 is true, and 0 is in nothing.
    if (set.FKind != TValue::kArray) return (Whole(v, c.Formats) & Whole(set, c.Formats)) != 0;
    c.Work(qint64(set.FArray->Items.size()) * 8);
    for (const TValue& item : set.FArray->Items) {
        const ScriptArray* range = ArrayOf(item);
        // An element that is an ordinary value, or an array without the Range mark, is compared as
        // a whole.
        if (!range || !range->Range) {
            if (Equal(v, item, c)) return true;
            continue;
        }
        // The two elements are the ends that NewRange stored; both belong to the range.
        const TValue &low = range->Items[0], &high = range->Items[1];
        TNumber number; // a text among numbers lies in no range
        // The checks from here on skip a range whose ends cannot be compared with the value. Order
        // would raise for them, yet "abc" in [1..5] has to be false and leave the remaining
        // elements their turn.
        bool text = v.FKind == TValue::kText && (low.FKind != TValue::kText || high.FKind != TValue::kText);
        if (v.FKind == TValue::kNull || v.FKind == TValue::kArray) continue;
        if (text && !ReadNumber(TextOf(v), c.Formats, number)) continue;
        if (v.FKind != TValue::kText && low.FKind == TValue::kText && !ReadNumber(TextOf(low), c.Formats, number))
            continue;
        if (v.FKind != TValue::kText && high.FKind == TValue::kText && !ReadNumber(TextOf(high), c.Formats, number))
            continue;
        EOrder below = Order(low, v, c), above = Order(v, high, c);
        if ((below == oLess || below == oEqual) && (above == oLess || above == oEqual)) return true;
    }
    return false;
}

// ---- Texts and arrays by index

namespace {
[[noreturn]] void OutOfRange(qint64 index) { throw ScriptFault(u"Index out of range: %1"_s.arg(index)); }

// Callers pass the depth the outer array would get, one more than that of the element, before the
// element goes in.
void CheckDepth(int depth) {
    if (depth > MaxDepth) throw ScriptFault(u"Too many arrays within arrays"_s);
}
} // namespace

qint64 ScriptOps::Offset(const ScriptArray& array, const TValue& index, ScriptContext& c) {
    // The lower bound may be any number: with Low 1990 the index 1992 is offset 2. The subtraction
    // is checked because extreme bounds could overflow it, and the message names the index as the
    // script gave it.
    qint64 i = Whole(index, c.Formats), offset;
    if (__builtin_sub_overflow(i, array.Low, &offset) || offset < 0 || offset >= qint64(array.Items.size()))
        OutOfRange(i);
    return offset;
}

const TValue& ScriptOps::Element(const TValue& array, const TValue& index, ScriptContext& c) {
    // The reference points into the array and lasts only until its elements move or the array is
    // released.
    return array.FArray->Items[std::size_t(Offset(*array.FArray, index, c))];
}

TValue ScriptOps::Item(const TValue& v, const TValue& index, ScriptContext& c) {
    // Arrays count from their own Low, texts from 1. A letter comes back as a new text of length
    // one.
    if (v.FKind == TValue::kArray) return Element(v, index, c);
    if (v.FKind != TValue::kText) throw ScriptFault(u"Index out of range: %1"_s.arg(Text(index, c.Formats)));
    qint64 i = Whole(index, c.Formats);
    const QString& text = TextOf(v);
    if (i < 1 || i > text.size()) OutOfRange(i);
    return QString(text[i - 1]);
}

// Copy on write: a sole holder gets its array back, a sharer first gets a copy. The copy is
// shallow, so arrays within it are still shared and need their own call before they are changed.
// The reference is good while the value keeps this array.
ScriptArray& ScriptOps::OwnArray(TValue& v, ScriptContext& c) {
    ScriptArray* shared = v.FArray;
    if (IsOwn(v)) return *shared;
    c.Take(64 + 16 * qint64(shared->Items.size()));
    auto own = std::make_unique<ScriptArray>();
    own->Elem = shared->Elem, own->Depth = shared->Depth, own->Range = shared->Range;
    own->BoundedItems = shared->BoundedItems;
    own->Low = shared->Low, own->Declared = shared->Declared, own->Weight = shared->Weight;
    own->Items = shared->Items;
    // The shared array is let go only when the copy is complete, so a failure before this leaves
    // the value as it was.
    v.Release();
    v.FArray = own.release();
    return *v.FArray;
}

QString& ScriptOps::OwnText(TValue& v, ScriptContext& c) {
    // A text value may have no ScriptText at all; it needs one before it can be written to.
    if (!v.FText) {
        v.FText = new ScriptText;
    } else if (!IsOwn(v)) {
        c.Take(64 + 2 * v.FText->S.size());
        auto own = std::make_unique<ScriptText>();
        own->S = v.FText->S;
        v.Release();
        v.FText = own.release();
    }
    return v.FText->S;
}

// Brings the array's weight and depth up to date after one of its elements was changed. "before": the element's weight
// until then.
void ScriptOps::Weigh(ScriptArray& array, const TValue& item, qint64 before, ScriptContext& c) {
    qint64 grown = Weight(item) - before;
    array.Weight += grown;
    // The depth only rises. After a deep element is replaced by a flat one it is an upper bound,
    // which saves looking through all elements.
    if (item.FKind == TValue::kArray) array.Depth = std::max<quint8>(array.Depth, quint8(item.FArray->Depth + 1));
    if (grown > 0) c.CheckWeight(array.Weight);
}

void ScriptOps::SetItem(TValue& v, const TValue* indexes, int count, TValue&& value, ScriptContext& c) {
    if (v.FKind == TValue::kText && count == 1) {
        qint64 i = Whole(*indexes, c.Formats);
        if (i < 1 || i > TextOf(v).size()) OutOfRange(i);
        // Made before OwnText, because the new value is turned into text while the old one is
        // still untouched. It need not be one letter: a longer text makes the whole longer and an
        // empty one removes the letter.
        QString with = Text(value, c.Formats);
        c.Take(2 * with.size());
        QString& text = OwnText(v, c);
        if (with.size() == 1)
            text[i - 1] = with[0];
        else
            text.replace(i - 1, 1, with);
        return;
    }
    if (v.FKind != TValue::kArray) throw ScriptFault(u"Index out of range: %1"_s.arg(Text(*indexes, c.Formats)));
    // Found before OwnArray, so a wrong index raises without a costly copy.
    qint64 offset = Offset(*v.FArray, *indexes, c);
    ScriptArray& array = OwnArray(v, c);
    TValue& item = array.Items[std::size_t(offset)];
    qint64 before = Weight(item);
    if (count > 1) {
        // For a[1, 2] the element at 1 is the container for the index 2. Each level makes its own
        // array unshared and weighs its element on the way back, so the change in weight climbs to
        // the outermost array.
        SetItem(item, indexes + 1, count - 1, std::move(value), c);
    } else {
        if (value.FKind == TValue::kArray) CheckDepth(value.FArray->Depth + 1);
        if (array.Elem && !(KindsKept(array.Elem) >> value.FKind & 1)) Assign(value, array.Elem, c);
        // The old element still shows the declared bounds of this place, so this must come before
        // it is overwritten.
        if (array.BoundedItems) KeepBounds(value, item, c);
        item = std::move(value);
        value = TValue();
    }
    // Skipped when neither the old nor the new element adds weight, which keeps storing plain
    // numbers quick.
    if (before || item.FKind >= TValue::kText) Weigh(array, item, before, c);
}

// Each element weighs 16 for its place plus its own weight, the same count SetLength uses. Asking
// for room for the places and converting to Elem are left to the caller.
void ScriptOps::Append(ScriptArray& array, TValue&& item, ScriptContext& c) {
    if (item.FKind == TValue::kArray) CheckDepth(item.FArray->Depth + 1);
    array.Items.push_back(std::move(item));
    array.Weight += 16;
    if (array.Items.back().FKind >= TValue::kText) Weigh(array, array.Items.back(), 0, c);
}

TValue ScriptOps::NewArray(std::vector<TValue> items, ScriptContext& c) {
    c.Take(64 + 16 * qint64(items.size()));
    TValue v{std::vector<TValue>()};
    v.FArray->Items.reserve(items.size());
    for (TValue& item : items) Append(*v.FArray, std::move(item), c);
    return v;
}

TValue ScriptOps::NewRange(const TValue& low, const TValue& high, ScriptContext& c) {
    TValue v = NewArray({low, high}, c);
    // The mark tells the range 1..5 from a list of the two numbers 1 and 5, both for In and for
    // Equal.
    v.FArray->Range = true;
    return v;
}

TValue ScriptOps::NewArray(const TBounds* dims, int count, quint8 elem, ScriptContext& c) {
    if (count == 0) return FirstValue(elem);
    qint64 length;
    // Here length is still High - Low, one less than the count: 1..3 gives 2, and -1 means an
    // empty array. The upper limit also keeps the increment from overflowing.
    if (__builtin_sub_overflow(dims->High, dims->Low, &length) || length < -1 || length > (qint64(1) << 40))
        throw ScriptFault(u"Index out of range: %1"_s.arg(dims->High));
    ++length;
    // Built from the innermost dimension outwards. For 1..3, 1..4 this is one row of 4 elements,
    // and the three places of the outer array then share it until OwnArray separates a row that is
    // written to.
    TValue first = NewArray(dims + 1, count - 1, elem, c);
    TValue v{std::vector<TValue>()};
    v.FArray->Low = dims->Low;
    v.FArray->Declared = length;
    // The element code grows by 8 for each dimension below this one and is capped at 255 to fit
    // the quint8.
    v.FArray->Elem = quint8(std::min(elem + 8 * (count - 1), 255));
    v.FArray->BoundedItems = count > 1;
    SetLength(v, length, c, first);
    return v;
}

// Gives a list the bounds declared for its place. With 1..3 declared, a list of two elements gets
// Low 1 and a third element; a longer list keeps its extra ones.
void ScriptOps::KeepBounds(TValue& list, const TValue& declared, ScriptContext& c) {
    if (list.FKind != TValue::kArray || declared.FKind != TValue::kArray) return;
    const ScriptArray& shape = *declared.FArray;
    const bool bounded = shape.BoundedItems && !shape.Items.empty();
    // Nothing to change, so a shared list is not copied. When the elements have bounds of their
    // own they must all be looked at, and this way out is closed.
    if (!bounded && list.FArray->Low == shape.Low && list.FArray->Declared == shape.Declared &&
        qint64(list.FArray->Items.size()) >= shape.Declared)
        return;

    ScriptArray& array = OwnArray(list, c);
    array.Low = shape.Low;
    array.Declared = shape.Declared;
    array.BoundedItems = shape.BoundedItems;
    // The reference "array" stays good, because the list is no longer shared and SetLength works
    // on the same array.
    if (qint64(array.Items.size()) < shape.Declared) SetLength(list, shape.Declared, c);
    for (std::size_t i = 0; bounded && i < array.Items.size(); ++i) {
        const qint64 before = Weight(array.Items[i]);
        // Rows beyond the declared ones take the shape of the last declared row. The shape is
        // known to have elements here, otherwise the "- 1" would wrap.
        KeepBounds(array.Items[i], shape.Items[std::min(i, shape.Items.size() - 1)], c);
        Weigh(array, array.Items[i], before, c);
    }
}

void ScriptOps::SetLength(TValue& v, qint64 length, ScriptContext& c) {
    if (length < 0) OutOfRange(length);
    if (v.FKind == TValue::kArray) return SetLength(v, length, c, FirstValue(v.FArray->Elem));
    // Any other value becomes a text first: 12 with length 4 gives "12" and two spaces.
    if (v.FKind != TValue::kText) v = Text(v, c.Formats);
    qint64 before = TextOf(v).size();
    // The cap keeps the doubling from overflowing while the request stays huge.
    if (length > before) c.Take(2 * std::min(length - before, qint64(1) << 60));
    QString& text = OwnText(v, c);
    if (length < before)
        text.truncate(length);
    else
        text.append(QString(length - before, u' '));
}

void ScriptOps::SetLength(TValue& v, qint64 length, ScriptContext& c, const TValue& first) {
    qint64 before = qint64(v.FArray->Items.size()), each = 16 + Weight(first), grown;
    if (length <= before) {
        ScriptArray& array = OwnArray(v, c);
        // Weighed before the resize, which destroys these elements.
        for (qint64 i = length; i < before; ++i) array.Weight -= 16 + Weight(array.Items[std::size_t(i)]);
        array.Items.resize(std::size_t(length));
        return;
    }
    // 2^60 places of 16 bytes would already overflow. Half the highest number still asks Take for
    // far too much, but leaves it space to add to it.
    if (__builtin_mul_overflow(length - before, each, &grown)) grown = std::numeric_limits<qint64>::max() / 2;
    c.Take(grown);
    ScriptArray& array = OwnArray(v, c);
    if (first.FKind == TValue::kArray) array.Depth = std::max<quint8>(array.Depth, quint8(first.FArray->Depth + 1));
    // The new places are copies of one value, so an array or text in them is shared, yet "grown"
    // counts its full weight for every place.
    array.Items.resize(std::size_t(length), first);
    array.Weight += grown;
}

void ScriptOps::Replace(TValue& text, qint64 from, qint64 count, const QString& with, ScriptContext& c) {
    const QString piece = with; // may be the text itself
    c.Take(2 * piece.size());
    // "from" counts from 0, as QString does, not from 1 as Item and SetItem do.
    OwnText(text, c).replace(from, count, piece);
}

// A value that is neither array nor text has the length of its text: 123 has 3.
qint64 ScriptOps::Length(const TValue& v, ScriptContext& c) {
    if (v.FKind == TValue::kArray) return qint64(v.FArray->Items.size());
    return v.FKind == TValue::kText ? TextOf(v).size() : Text(v, c.Formats).size();
}

qint64 ScriptOps::Low(const TValue& v) { return v.FKind == TValue::kArray ? v.FArray->Low : 1; }
