// Builds the two forms of a condition side by side, column by column.
#include "production/clientcore/desktop/ColumnFilter.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/text/Conversii.h"
#include "platform/base/Formate.h"
#include "platform/data/Filter.h"

#include <QRegularExpression>
#include <algorithm>
#include <limits>
#include <optional>

namespace {

// Numbers run on over the whole filter: a range in the first column uses :1000 and :1001, and the
// next condition starts at :1002.
constexpr int FirstParameter = 1000;
constexpr int NoNumber = -10; // typing it filters nothing

struct TTextRule {
    const char16_t* Caption;
    const char16_t* Before; // around the text
    const char16_t* After;
};
// Indexed by TTextCondition, so the rows must stand in the order of that enumeration.
// NextTextCondition also takes the length of its cycle from this table.
const TTextRule TextRules[] = {
    {u"avand inclus", u"%", u"%"}, {u"terminadu-se cu", u"%", u""}, {u"diferit de", u"%", u"%"}, {u"vid", u"", u""},
    {u"non vid", u"", u""},        {u"incepand cu", u"", u"%"},
};
constexpr int TextRuleCount = std::size(TextRules);

// A server may refuse a number that the column cannot hold, such as a bar code: the nearest one that it can hold counts.
std::optional<qint64> Whole(const QString& text, TFieldType column) {
    static const QRegularExpression number(u"^[+-]?[0-9]+$"_s);
    // Texts other than digits with a sign end here, so a failure to convert further down is taken
    // as a number too large for 64 bits and becomes the bound on the side of its sign.
    if (!number.match(text).hasMatch()) return {};
    const qint64 most = column == ftSmallint  ? std::numeric_limits<qint16>::max()
                        : column == ftInteger ? std::numeric_limits<qint32>::max()
                                              : std::numeric_limits<qint64>::max();
    const qint64 v = TextInIntreg64(text).value_or(text.startsWith(u'-') ? -most - 1 : most);
    // In a smallint column "40000" becomes 32767 and "-40000" becomes -32768. The expression -most
    // - 1 is the smallest value of the type and does not overflow even for 64 bits.
    return v == NoNumber ? std::nullopt : std::optional(std::clamp(v, -most - 1, most));
}

std::optional<double> Real(const QString& text) {
    const double v = TextInFloatDef(text, NoNumber, FormatSettings());
    return v == NoNumber ? std::nullopt : std::optional(v);
}

// Collects the conditions of one filter. Add picks a method by the column's kind, and that method
// hands the literal and the parameter form to Join together, so that both stay in step. The
// running number and Result carry over from column to column, so one builder serves one filter.
// The options are held by reference and must outlive it.
class TBuilder {
public:
    explicit TBuilder(const TColumnFilterOptions& options) : FOptions(options) {}

    void Add(const TColumnCondition& c) {
        // Set before the branch, because the methods called there read the column from FField.
        // With alias "a" and SQL wanted, Nume becomes a.Nume.
        FField =
            FOptions.ForSQL && !FOptions.TableAlias.isEmpty() ? FOptions.TableAlias + u'.' + c.FieldName : c.FieldName;
        switch (EditorsFor(c.DataType)) {
        case ceWhole: return AddWhole(c);
        case ceReal: return AddReal(c);
        case ceDate: return AddDate(c);
        case ceText: return AddText(c);
        }
    }

    TColumnFilter Result;

private:
    // The name of a new parameter with this value.
    QString Parameter(const QVariant& value) {
        Result.Parameters << FNumber << value;
        return u':' + QString::number(FNumber++);
    }

    void Join(const QString& literal, const QString& withParams) {
        Result.Literal = CombinaConditiiAND(Result.Literal, literal);
        Result.WithParams = CombinaConditiiAND(Result.WithParams, withParams);
    }

    // "<" as the second relation leaves the upper bound itself out.
    void AddRange(const QString& low, const QString& high, const QVariant& lowValue, const QVariant& highValue,
                  const char* below = " <= ") {
        const auto range = [&](const QString& a, const QString& b) {
            return u"((%1 >= %2) and (%1%3%4))"_s.arg(FField, a, QLatin1String(below), b);
        };
        // Two separate initialisations, so that the lower bound gets the smaller number; as
        // arguments of one call their order would be open.
        const QString first = Parameter(lowValue), second = Parameter(highValue);
        Join(range(low, high), range(first, second));
    }

    void AddWhole(const TColumnCondition& c) {
        const auto a = Whole(c.First, c.DataType), b = Whole(c.Second, c.DataType);
        // 5 and 9 give ((Nr >= 5) and (Nr <= 9)); a single 5, in whichever editor, gives (Nr = 5).
        if (a && b) {
            AddRange(QString::number(*a), QString::number(*b), *a, *b);
        } else if (a || b) {
            const qint64 v = a ? *a : *b;
            const QString condition = u"(%1 = %2)"_s;
            Join(condition.arg(FField, QString::number(v)), condition.arg(FField, Parameter(v)));
        }
    }

    void AddReal(const TColumnCondition& c) {
        const auto a = Real(c.First), v = a ? a : Real(c.Second);
        if (!v) return;
        constexpr double tolerance = 1e-10;
        // Equality is unreliable for fractions, so a narrow range replaces it: 2.5 finds values
        // from 2.4999999999 to 2.5000000001.
        AddRange(FloatInText(*v - tolerance), FloatInText(*v + tolerance), *v - tolerance, *v + tolerance);
    }

    void AddDate(const TColumnCondition& c) {
        const auto valid = [](TDateTime d) { return !d.IsZero() && d.Year() > 1900; };
        const bool hasFirst = valid(c.FirstDate), hasSecond = valid(c.SecondDate);
        if (!hasFirst && !hasSecond) return;
        const auto literal = [this](TDateTime d) {
            return TextInFiltru(
                FormatDateTime(FOptions.ForSQL ? u"yyyy-mm-dd hh:nn:ss"_s : FormatSettings().ShortDateFormat, d));
        };
        const TDateTime from = hasFirst ? c.FirstDate.Date() : TDateTime::FromDate(1901, 1, 1);
        if (hasSecond) {
            // The end is the midnight after the last day and is itself left out: with 31 March as
            // the second date, a row of 31 March 14:30 still counts and one of 1 April 00:00 does
            // not.
            const TDateTime end = c.SecondDate.Date() + 1;
            AddRange(literal(from), literal(end), from, end, " < ");
        } else {
            const QString condition = u"(%1 >= %2)"_s;
            Join(condition.arg(FField, literal(from)), condition.arg(FField, Parameter(from)));
        }
    }

    void AddText(const TColumnCondition& c) {
        const TTextCondition kind = c.TextCondition;
        // These two need no typed text and no parameter, so one text serves both forms. While
        // cancelling they reach the return below instead.
        if (!FOptions.Cancelling && (kind == tcEmpty || kind == tcNotEmpty)) {
            const QString condition =
                (kind == tcEmpty ? u"((%1 IS NULL) OR (%1=''))"_s : u"(NOT(%1 IS NULL) AND (%1<>''))"_s).arg(FField);
            return Join(condition, condition);
        }
        if (c.Second.isEmpty() || kind == tcEmpty || kind == tcNotEmpty) return;
        const TTextRule& rule = TextRules[kind];
        const auto pattern = [&rule](const QString& text) {
            return QString::fromUtf16(rule.Before) + text + QString::fromUtf16(rule.After);
        };
        const auto condition = [kind](const QString& value, const QString& like) {
            return (kind == tcDiffers ? u"NOT("_s : u"("_s) + value + u" LIKE "_s + like + u')';
        };
        const QString lowerField = u"LOWER("_s + FField + u')', lower = c.Second.toLower();
        // With "Ion" and tcContains the literal compares LOWER(field) with %ion%, and the
        // parameter carries that pattern without passing through TextInFiltru. KeepCase changes
        // just the literal; the form with parameters stays in lower case.
        Join(c.KeepCase ? condition(FField, TextInFiltru(pattern(c.Second)))
                        : condition(lowerField, TextInFiltru(pattern(lower))),
             condition(lowerField, Parameter(pattern(lower))));
    }

    const TColumnFilterOptions& FOptions;
    QString FField;
    int FNumber = FirstParameter;
};

} // namespace

QString TextConditionCaption(TTextCondition c) { return QString::fromUtf16(TextRules[c].Caption); }

TTextCondition NextTextCondition(TTextCondition c) { return TTextCondition((c + 1) % TextRuleCount); }

TColumnEditors EditorsFor(TFieldType type) {
    // Other types for which IsDateType holds are filtered as text, so these three have to be
    // picked out first.
    if (type == ftDate || type == ftDateTime || type == ftTimeStamp) return ceDate;
    if (type == ftBoolean || IsDateType(type)) return ceText;
    return KindOf(type) == ckWhole ? ceWhole : KindOf(type) == ckReal ? ceReal : ceText;
}

TColumnFilter MakeColumnFilter(const std::vector<TColumnCondition>& columns, const TColumnFilterOptions& options) {
    TBuilder builder(options);
    for (const TColumnCondition& column : columns) builder.Add(column);
    return builder.Result;
}

QString WithNationalTexts(const QString& literal) {
    QString result;
    bool inText = false;
    for (qsizetype i = 0; i < literal.size(); ++i) {
        if (literal[i] == u'\'') {
            // In Nume='O''Brien' the first quote follows "=" and gets the N; the third follows a
            // quote and gets none, so the doubled quote stays whole. Dates after ">= " keep plain
            // quotes because of the blank.
            if (!inText && (result.endsWith(u'=') || result.endsWith(u"LIKE "_s))) result += u'N';
            inText = !inText; // a doubled quote ends the text and begins it again
        }
        result += literal[i];
    }
    return result;
}
