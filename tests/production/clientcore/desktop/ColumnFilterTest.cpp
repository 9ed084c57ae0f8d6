// Conditions from what is typed under the columns.
#include "production/clientcore/desktop/ColumnFilter.h"

#include "platform/base/Formate.h"
#include "tests/platform/data/Support.h"

#include <gtest/gtest.h>

namespace {

// Writes the flat parameter list as text, numbers and values in turn, so a range reads "1000 3
// 1001 7". Dates are written as yyyymmdd to keep the expected text independent of the format
// settings. That form drops the time of day, so times have to be checked in the literal.
QString ParametersText(const TColumnFilter& f) {
    QStringList texts;
    for (const QVariant& v : f.Parameters)
        texts += v.canConvert<TDateTime>() ? FormatDateTime(u"yyyymmdd"_s, TDateTime::FromVariant(v)) : v.toString();
    return texts.join(u' ');
}

// The field is F whatever the type. The two date members are not set here, so date conditions are
// built by hand in their own tests.
TColumnCondition Typed(TFieldType type, const QString& first, const QString& second,
                       TTextCondition condition = tcContains) {
    return {.FieldName = u"F"_s, .DataType = type, .First = first, .Second = second, .TextCondition = condition};
}

TEST(ColumnFilter, NumbersAndTexts) {
    // With KeepCase the literal loses LOWER and keeps "Ab", while the parameter form still
    // compares in lower case; the last row below expects both.
    TColumnCondition memo = Typed(ftWideMemo, u""_s, u"Ab"_s, tcStartsWith);
    memo.KeepCase = true;
    // One filled editor means equality, two mean a range, and "x" in an integer column yields no
    // condition at all. Numbers beyond the type go to its nearest limit, so -40000 in a smallint
    // becomes -32768. Leading zeros do not count as digits: "00359412345678901234" still fits. A
    // float is searched 0.0000000001 to either side of the first value, and the 7 in the second
    // editor plays no part.
    const struct {
        TColumnCondition Typed;
        QString Literal, WithParams, Parameters;
    } cases[] = {
        {Typed(ftInteger, u""_s, u"5"_s), u"(F = 5)"_s, u"(F = :1000)"_s, u"1000 5"_s},
        {Typed(ftInteger, u"3"_s, u"7"_s), u"((F >= 3) and (F <= 7))"_s, u"((F >= :1000) and (F <= :1001))"_s,
         u"1000 3 1001 7"_s},
        {Typed(ftInteger, u"x"_s, u"-10"_s), u""_s, u""_s, u""_s},
        {Typed(ftLargeint, u"9000000000"_s, u""_s), u"(F = 9000000000)"_s, u"(F = :1000)"_s, u"1000 9000000000"_s},
        // a bar code, and other numbers that the column cannot hold
        {Typed(ftInteger, u""_s, u"5941234567890"_s), u"(F = 2147483647)"_s, u"(F = :1000)"_s, u"1000 2147483647"_s},
        {Typed(ftSmallint, u"-40000"_s, u"+70000"_s), u"((F >= -32768) and (F <= 32767))"_s,
         u"((F >= :1000) and (F <= :1001))"_s, u"1000 -32768 1001 32767"_s},
        {Typed(ftLargeint, u""_s, u"00359412345678901234"_s), u"(F = 359412345678901234)"_s, u"(F = :1000)"_s,
         u"1000 359412345678901234"_s},
        {Typed(ftLargeint, u""_s, u"99359412345678901234"_s), u"(F = 9223372036854775807)"_s, u"(F = :1000)"_s,
         u"1000 9223372036854775807"_s},
        {Typed(ftFloat, u"2.5"_s, u"7"_s), u"((F >= 2.4999999999) and (F <= 2.5000000001))"_s,
         u"((F >= :1000) and (F <= :1001))"_s, u"1000 2.4999999999 1001 2.5000000001"_s},
        {Typed(ftWideString, u"not used"_s, u"O'Ab"_s), u"(LOWER(F) LIKE '%o''ab%')"_s, u"(LOWER(F) LIKE :1000)"_s,
         u"1000 %o'ab%"_s},
        {Typed(ftWideString, u""_s, u"ab"_s, tcEndsWith), u"(LOWER(F) LIKE '%ab')"_s, u"(LOWER(F) LIKE :1000)"_s,
         u"1000 %ab"_s},
        {Typed(ftWideString, u""_s, u"ab"_s, tcDiffers), u"NOT(LOWER(F) LIKE '%ab%')"_s, u"NOT(LOWER(F) LIKE :1000)"_s,
         u"1000 %ab%"_s},
        {Typed(ftWideString, u""_s, u""_s, tcEmpty), u"((F IS NULL) OR (F=''))"_s, u"((F IS NULL) OR (F=''))"_s, u""_s},
        {Typed(ftWideString, u""_s, u""_s, tcNotEmpty), u"(NOT(F IS NULL) AND (F<>''))"_s,
         u"(NOT(F IS NULL) AND (F<>''))"_s, u""_s},
        {memo, u"(F LIKE 'Ab%')"_s, u"(LOWER(F) LIKE :1000)"_s, u"1000 ab%"_s},
    };
    // Each row is converted alone, so its parameters start again at 1000. The literal goes into
    // the failure message to tell which row it was.
    for (const auto& c : cases) {
        const TColumnFilter f = MakeColumnFilter({c.Typed}, {});
        EXPECT_EQ(f.Literal, c.Literal);
        EXPECT_EQ(f.WithParams, c.WithParams) << c.Literal.toStdString();
        EXPECT_EQ(ParametersText(f), c.Parameters) << c.Literal.toStdString();
    }
}

TEST(ColumnFilter, DatesReachToTheEndOfTheLastDay) {
    const auto date = [](int y, int m, int d) { return TDateTime::FromDate(y, m, d); };
    TColumnCondition c{.FieldName = u"D"_s, .DataType = ftDateTime};
    // Noon, although the filter must begin at 00:00:00 of that day: the time of day is cut off the
    // lower bound.
    c.FirstDate = date(2025, 3, 1) + 0.5;
    // The upper bound is "less than 1 April", so a record from late on 31 March is still found.
    c.SecondDate = date(2025, 3, 31);
    TColumnFilter f = MakeColumnFilter({c}, {.TableAlias = u"O"_s, .ForSQL = true});
    EXPECT_EQ(f.Literal, "((O.D >= '2025-03-01 00:00:00') and (O.D < '2025-04-01 00:00:00'))");
    EXPECT_EQ(f.WithParams, "((O.D >= :1000) and (O.D < :1001))");
    EXPECT_EQ(ParametersText(f), "1000 20250301 1001 20250401");
    // Without a first date the range begins at 1 January 1901 instead of losing its lower bound.
    c.FirstDate = {};
    EXPECT_EQ(ParametersText(MakeColumnFilter({c}, {})), "1000 19010101 1001 20250401");
    // Now just the first date is set, which leaves a single comparison with no upper bound.
    std::swap(c.FirstDate, c.SecondDate);
    EXPECT_EQ(MakeColumnFilter({c}, {}).WithParams, "(D >= :1000)");
}

// What the dataset's own filter makes of it, whatever the user's formats.
TEST(ColumnFilter, TheLiteralFormFiltersADataset) {
    // These settings are shared by the whole process, so they are put back at the end for the
    // tests that follow.
    const TFormatSettings before = FormatSettings();
    SetFormatSettings({u',', u'.', u"dd.mm.yyyy"_s, u"hh:nn:ss"_s, u"ro"_s});
    TClientDataSet ds;
    Create(ds, "F:F D:DT T:W20 M:WM");
    // F runs from 1.5 to 4.5. Rows 1 and 3 fall on 31 March at 21:36, rows 2 and 4 on 30 March; T
    // is filled in row 4 alone, and M is "Ab" in row 2 alone.
    for (int i = 1; i <= 4; ++i)
        Add(ds, {i + 0.5, TDateTime::FromDate(2025, 3, 30 + i % 2) + 0.9, i == 4 ? "Bară" : "", i == 2 ? "Ab" : "ab"});
    const auto rows = [&](const TColumnCondition& c) {
        ds.SetFilter(MakeColumnFilter({c}, {}).Literal);
        ds.SetFiltered(true);
        return Column(ds, "F");
    };
    // The comma typed by the user has to become a number that the dataset's filter can read.
    EXPECT_EQ(rows({.FieldName = u"F"_s, .DataType = ftFloat, .Second = u"2,5"_s}), "2.5");
    EXPECT_EQ(rows({.FieldName = u"D"_s,
                    .DataType = ftDateTime,
                    .FirstDate = TDateTime::FromDate(2025, 3, 31),
                    .SecondDate = TDateTime::FromDate(2025, 3, 31)}),
              "1.5,3.5");
    // Lower case must work beyond ASCII: "Ă" in the condition has to meet "ă" in the data.
    EXPECT_EQ(rows({.FieldName = u"T"_s, .DataType = ftWideString, .Second = u"BARĂ"_s}), "4.5");
    EXPECT_EQ(rows({.FieldName = u"T"_s, .DataType = ftWideString, .TextCondition = tcEmpty}), "1.5,2.5,3.5");
    EXPECT_EQ(rows({.FieldName = u"M"_s, .DataType = ftWideMemo, .Second = u"Ab"_s, .KeepCase = true}), "2.5");
    SetFormatSettings(before);
}

TEST(ColumnFilter, SeveralColumnsCancellingAndNationalTexts) {
    // The typed x='y contains the same =' that the comparison with an empty text ends in, so
    // marking national texts by plain replacement would damage it.
    const std::vector<TColumnCondition> columns = {Typed(ftInteger, u"1"_s, u"2"_s),
                                                   Typed(ftWideString, u""_s, u"x='y"_s),
                                                   Typed(ftWideString, u""_s, u""_s, tcEmpty)};
    const TColumnFilter f = MakeColumnFilter(columns, {});
    // Numbering runs on through the columns, 1000 to 1002, and the "empty" condition uses no
    // parameter. Each further column puts brackets around what came before.
    EXPECT_EQ(f.WithParams,
              "((((F >= :1000) and (F <= :1001))) AND ((LOWER(F) LIKE :1002))) AND (((F IS NULL) OR (F='')))");
    EXPECT_EQ(WithNationalTexts(f.Literal).section(u") AND ("_s, 1),
              "(LOWER(F) LIKE N'%x=''y%'))) AND (((F IS NULL) OR (F=N'')))"); // what was typed stays as it was
    // When cancelling, typed values still produce their parameters, but the condition that has no
    // value drops out.
    EXPECT_EQ(ParametersText(MakeColumnFilter(columns, {.Cancelling = true})), "1000 1 1001 2 1002 %x='y%");
    EXPECT_FALSE(MakeColumnFilter(columns, {.Cancelling = true}).Literal.contains(u"NULL"_s));

    TTextCondition condition = tcContains;
    QStringList captions;
    // The loop starts on the value that ends it, so the test comes after the step. It finishes
    // because the sixth step leads back to tcContains.
    do captions += TextConditionCaption(condition);
    while ((condition = NextTextCondition(condition)) != tcContains);
    EXPECT_EQ(captions.join(u'/'), "avand inclus/terminadu-se cu/diferit de/vid/non vid/incepand cu");
}

} // namespace
