// Conditions from what is typed under the columns.
#include "production/clientcore/desktop/ColumnFilter.h"

#include "platform/base/Formate.h"
#include "tests/platform/data/Support.h"

#include <gtest/gtest.h>

namespace {

QString ParametersText(const TColumnFilter& f) {
    QStringList texts;
    for (const QVariant& v : f.Parameters)
        texts += v.canConvert<TDateTime>() ? FormatDateTime("yyyymmdd", TDateTime::FromVariant(v)) : v.toString();
    return texts.join(u' ');
}

TColumnCondition Typed(TFieldType type, const QString& first, const QString& second,
                       TTextCondition condition = tcContains) {
    return {.FieldName = "F", .DataType = type, .First = first, .Second = second, .TextCondition = condition};
}

TEST(ColumnFilter, NumbersAndTexts) {
    TColumnCondition memo = Typed(ftWideMemo, "", "Ab", tcStartsWith);
    memo.KeepCase = true;
    const struct {
        TColumnCondition Typed;
        QString Literal, WithParams, Parameters;
    } cases[] = {
        {Typed(ftInteger, "", "5"), "(F = 5)", "(F = :1000)", "1000 5"},
        {Typed(ftInteger, "3", "7"), "((F >= 3) and (F <= 7))", "((F >= :1000) and (F <= :1001))", "1000 3 1001 7"},
        {Typed(ftInteger, "x", "-10"), "", "", ""},
        {Typed(ftLargeint, "9000000000", ""), "(F = 9000000000)", "(F = :1000)", "1000 9000000000"},
        {Typed(ftFloat, "2.5", "7"), "((F >= 2.4999999999) and (F <= 2.5000000001))", "((F >= :1000) and (F <= :1001))",
         "1000 2.4999999999 1001 2.5000000001"},
        {Typed(ftWideString, "not used", "O'Ab"), "(LOWER(F) LIKE '%o''ab%')", "(LOWER(F) LIKE :1000)", "1000 %o'ab%"},
        {Typed(ftWideString, "", "ab", tcEndsWith), "(LOWER(F) LIKE '%ab')", "(LOWER(F) LIKE :1000)", "1000 %ab"},
        {Typed(ftWideString, "", "ab", tcDiffers), "NOT(LOWER(F) LIKE '%ab%')", "NOT(LOWER(F) LIKE :1000)",
         "1000 %ab%"},
        {Typed(ftWideString, "", "", tcEmpty), "((F IS NULL) OR (F=''))", "((F IS NULL) OR (F=''))", ""},
        {Typed(ftWideString, "", "", tcNotEmpty), "(NOT(F IS NULL) AND (F<>''))", "(NOT(F IS NULL) AND (F<>''))", ""},
        {memo, "(F LIKE 'Ab%')", "(LOWER(F) LIKE :1000)", "1000 ab%"},
    };
    for (const auto& c : cases) {
        const TColumnFilter f = MakeColumnFilter({c.Typed}, {});
        EXPECT_EQ(f.Literal, c.Literal);
        EXPECT_EQ(f.WithParams, c.WithParams) << c.Literal.toStdString();
        EXPECT_EQ(ParametersText(f), c.Parameters) << c.Literal.toStdString();
    }
}

TEST(ColumnFilter, DatesReachToTheEndOfTheLastDay) {
    const auto date = [](int y, int m, int d) { return TDateTime::FromDate(y, m, d); };
    TColumnCondition c{.FieldName = "D", .DataType = ftDateTime};
    c.FirstDate = date(2025, 3, 1) + 0.5;
    c.SecondDate = date(2025, 3, 31);
    TColumnFilter f = MakeColumnFilter({c}, {.TableAlias = "O", .ForSQL = true});
    EXPECT_EQ(f.Literal, "((O.D >= '2025-03-01 00:00:00') and (O.D < '2025-04-01 00:00:00'))");
    EXPECT_EQ(f.WithParams, "((O.D >= :1000) and (O.D < :1001))");
    EXPECT_EQ(ParametersText(f), "1000 20250301 1001 20250401");
    c.FirstDate = {};
    EXPECT_EQ(ParametersText(MakeColumnFilter({c}, {})), "1000 19010101 1001 20250401");
    std::swap(c.FirstDate, c.SecondDate);
    EXPECT_EQ(MakeColumnFilter({c}, {}).WithParams, "(D >= :1000)");
}

// What the dataset's own filter makes of it, whatever the user's formats.
TEST(ColumnFilter, TheLiteralFormFiltersADataset) {
    const TFormatSettings before = FormatSettings();
    SetFormatSettings({u',', u'.', "dd.mm.yyyy", "hh:nn:ss", "ro"});
    TClientDataSet ds;
    Create(ds, "F:F D:DT T:W20 M:WM");
    for (int i = 1; i <= 4; ++i)
        Add(ds, {i + 0.5, TDateTime::FromDate(2025, 3, 30 + i % 2) + 0.9, i == 4 ? "Bară" : "", i == 2 ? "Ab" : "ab"});
    const auto rows = [&](const TColumnCondition& c) {
        ds.SetFilter(MakeColumnFilter({c}, {}).Literal);
        ds.SetFiltered(true);
        return Column(ds, "F");
    };
    EXPECT_EQ(rows({.FieldName = "F", .DataType = ftFloat, .Second = "2,5"}), "2.5");
    EXPECT_EQ(rows({.FieldName = "D",
                    .DataType = ftDateTime,
                    .FirstDate = TDateTime::FromDate(2025, 3, 31),
                    .SecondDate = TDateTime::FromDate(2025, 3, 31)}),
              "1.5,3.5");
    EXPECT_EQ(rows({.FieldName = "T", .DataType = ftWideString, .Second = "BARĂ"}), "4.5");
    EXPECT_EQ(rows({.FieldName = "T", .DataType = ftWideString, .TextCondition = tcEmpty}), "1.5,2.5,3.5");
    EXPECT_EQ(rows({.FieldName = "M", .DataType = ftWideMemo, .Second = "Ab", .KeepCase = true}), "2.5");
    SetFormatSettings(before);
}

TEST(ColumnFilter, SeveralColumnsCancellingAndNationalTexts) {
    const std::vector<TColumnCondition> columns = {Typed(ftInteger, "1", "2"), Typed(ftWideString, "", "x='y"),
                                                   Typed(ftWideString, "", "", tcEmpty)};
    const TColumnFilter f = MakeColumnFilter(columns, {});
    EXPECT_EQ(f.WithParams,
              "((((F >= :1000) and (F <= :1001))) AND ((LOWER(F) LIKE :1002))) AND (((F IS NULL) OR (F='')))");
    EXPECT_EQ(WithNationalTexts(f.Literal).section(") AND (", 1),
              "(LOWER(F) LIKE N'%x=''y%'))) AND (((F IS NULL) OR (F=N'')))"); // what was typed stays as it was
    EXPECT_EQ(ParametersText(MakeColumnFilter(columns, {.Cancelling = true})), "1000 1 1001 2 1002 %x='y%");
    EXPECT_FALSE(MakeColumnFilter(columns, {.Cancelling = true}).Literal.contains("NULL"));

    TTextCondition condition = tcContains;
    QStringList captions;
    do captions += TextConditionCaption(condition);
    while ((condition = NextTextCondition(condition)) != tcContains);
    EXPECT_EQ(captions.join(u'/'), "avand inclus/terminadu-se cu/diferit de/vid/non vid/incepand cu");
}

} // namespace
