// Conditions and SQL literals: texts that go into statements as they stand.
#include "KSComponents/data/Conditii.h"

#include "platform/base/Exception.h"

#include <gtest/gtest.h>

// Conditions, lists, placeholders and dates are turned into SQL text, and the expected texts are
// compared character by character, so brackets, commas and quotes belong to the contract. The
// first two tests build conditions and lists. The last one writes dates and also reads them back,
// where the text NULL becomes an invalid variant and not a zero date. No state passes from one
// test to the next.
TEST(Conditii, JoinsConditions) {
    EXPECT_EQ(CombinaConditiiAND(u"a=1 OR b=2"_s, u"c=3"_s), "(a=1 OR b=2) AND (c=3)");
    EXPECT_EQ(CombinaConditiiAND(u""_s, u"c=3"_s), "c=3");
    EXPECT_EQ(CombinaConditiiAND(u"a=1"_s, u""_s), "a=1");
    QString filtru;
    // The empty text adds nothing, and each later condition puts what was gathered so far into
    // brackets, so an OR inside an earlier one keeps its meaning.
    for (const char* conditie : {"a=1", "", "b=2", "c=3"}) AdaugaConditieAND(filtru, conditie);
    EXPECT_EQ(filtru, "((a=1) AND (b=2)) AND (c=3)");
}

TEST(Conditii, WritesListsAndPlaceholders) {
    EXPECT_EQ(ConditieSQLIN(u"Id"_s, {7, -1}), "Id IN (7,-1)");
    // An empty list must select no row, hence a condition that is false everywhere.
    EXPECT_EQ(ConditieSQLIN(u"Id"_s, {}), "1=0");
    EXPECT_EQ(ListaParametriSQL(3, 8), ":8,:9,:10");
    EXPECT_EQ(ListaParametriSQL(0, 1), "");
}

TEST(Conditii, WritesAndReadsDates) {
    const TDateTime clipa = TDateTime::FromDateAndTime(2024, 2, 29, 10, 11, 12);
    EXPECT_EQ(DataInTextSQL(TDateTime::FromDate(1900, 12, 31)), "NULL");
    EXPECT_EQ(DataInTextSQL(TDateTime::FromDate(1901, 1, 1)), "'1901-01-01'");
    EXPECT_EQ(DataOraInTextSQL(true, clipa), "'2024-02-29 10:11:12'");
    EXPECT_EQ(DataOraInTextSQL(false, clipa), "2024-02-29 10:11:12");
    EXPECT_EQ(DataOraInTextSQL(true, TDateTime()), "NULL");

    const auto ora = [](const char* text) { return TDateTime::FromVariant(DataOraSQLInVariant(text)); };
    EXPECT_EQ(ora("'2024-02-29 10:11:12'"), clipa);
    EXPECT_EQ(ora("2024-02-29"), clipa.Date());
    // Zeros are read as the zero date although there is no month 0, while 30 February throws.
    EXPECT_EQ(ora("0000-00-00 00:00:00"), TDateTime());
    EXPECT_FALSE(DataOraSQLInVariant(u"NULL"_s).isValid());
    EXPECT_THROW(DataOraSQLInVariant(u"2024-02-30"_s), EConvertError);

    const auto data = [](const char* text) { return TDateTime::FromVariant(DataSQLInVariant(text)); };
    EXPECT_EQ(data("2024-02-29"), clipa.Date());
    EXPECT_EQ(data("2024"), TDateTime::FromDate(2024, 1, 1));
    EXPECT_EQ(data(""), TDateTime::FromDate(1900, 1, 1));
    EXPECT_FALSE(DataSQLInVariant(u"NULL"_s).isValid());
}
