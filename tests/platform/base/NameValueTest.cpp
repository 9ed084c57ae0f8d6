// Pairs and texts by name.
#include "platform/base/NameValue.h"
#include "platform/base/DateTime.h"

#include <gtest/gtest.h>

// Checks how values are carried between lists of named pairs, how arrays of variants compare and
// how a dictionary without regard to case orders its entries. PreiaValoriPerechi changes only the
// values in the destination: a name found in the source brings its value, any other is emptied but
// keeps its type.
TEST(NameValue, DestinationTakesValuesOrEmptyOnesOfItsOwnKind) {
    // Two names here differ only in case; the first one wins, so CULOARE gets "alb" and not
    // "negru". Alta has no place in the destination and is ignored.
    const std::vector<TNVNameValuePair> sursa{{u"Culoare"_s, u"alb"_s}, {u"culoare"_s, u"negru"_s}, {u"Alta"_s, 7}};
    std::vector<TNVNameValuePair> d{{u"CULOARE"_s, u"x"_s},  {u"Numar"_s, 5},
                                    {u"Da"_s, true},         {u"Text"_s, u"t"_s},
                                    {u"Null"_s, QVariant()}, {u"Zi"_s, TDateTime::FromDouble(3)}};
    PreiaValoriPerechi(sursa, d);
    EXPECT_EQ(d[0].Value, "alb");
    EXPECT_EQ(d[1].Value, 0);
    EXPECT_FALSE(d[1].Value.isNull());
    EXPECT_EQ(d[2].Value, false);
    EXPECT_EQ(d[3].Value, "");
    EXPECT_FALSE(d[4].Value.isValid());
    EXPECT_EQ(d[5].Value, QVariant(TDateTime()));
}

TEST(NameValue, VariantArrays) {
    EXPECT_TRUE(TablouriVariantEgale({}, {}));
    // Numbers are compared by value, so the integer 1 equals the real 1.0, and two Nulls are
    // equal.
    EXPECT_TRUE(TablouriVariantEgale({1, u"a"_s, QVariant()}, {1.0, u"a"_s, QVariant()}));
    EXPECT_FALSE(TablouriVariantEgale({1, u"a"_s}, {1}));
    EXPECT_FALSE(TablouriVariantEgale({1, u"a"_s}, {1, u"b"_s}));
}

TEST(NameValue, DictionaryKeepsTheOrderOfFirstAdding) {
    TDictionaryStringStringCaseIns d;
    for (const char* cheie : {"Unu", "Doi", "Trei"}) d.AddValueCaseIns(cheie, cheie);
    // A known key gets the new value but keeps its place, while a removed one that is added again
    // goes to the end. Keys come back in lower case, whatever their spelling was.
    d.AddValueCaseIns(u"DOI"_s, u"2"_s);
    d.Remove(u"unu"_s);
    d.AddValueCaseIns(u"Unu"_s, u"1"_s);
    QStringList perechi;
    for (const auto& [cheie, valoare] : d) perechi += cheie + u"="_s + valoare;
    EXPECT_EQ(perechi, QStringList({u"doi=2"_s, u"trei=Trei"_s, u"unu=1"_s}));
    EXPECT_EQ(d.Value(u"TREI"_s), "Trei");
    EXPECT_EQ(d.Value(u"patru"_s), "");
    EXPECT_FALSE(d.Contains(u"patru"_s));
}
