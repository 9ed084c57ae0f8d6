// Pairs and texts by name.
#include "platform/base/NameValue.h"
#include "platform/base/DateTime.h"

#include <gtest/gtest.h>

TEST(NameValue, DestinationTakesValuesOrEmptyOnesOfItsOwnKind) {
    const std::vector<TNVNameValuePair> sursa{{"Culoare", "alb"}, {"culoare", "negru"}, {"Alta", 7}};
    std::vector<TNVNameValuePair> d{{"CULOARE", "x"}, {"Numar", 5},         {"Da", true},
                                    {"Text", "t"},    {"Null", QVariant()}, {"Zi", TDateTime::FromDouble(3)}};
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
    EXPECT_TRUE(TablouriVariantEgale({1, "a", QVariant()}, {1.0, "a", QVariant()}));
    EXPECT_FALSE(TablouriVariantEgale({1, "a"}, {1}));
    EXPECT_FALSE(TablouriVariantEgale({1, "a"}, {1, "b"}));
}

TEST(NameValue, DictionaryKeepsTheOrderOfFirstAdding) {
    TDictionaryStringStringCaseIns d;
    for (const char* cheie : {"Unu", "Doi", "Trei"}) d.AddValueCaseIns(cheie, cheie);
    d.AddValueCaseIns("DOI", "2");
    d.Remove("unu");
    d.AddValueCaseIns("Unu", "1");
    QStringList perechi;
    for (const auto& [cheie, valoare] : d) perechi += cheie + "=" + valoare;
    EXPECT_EQ(perechi, QStringList({"doi=2", "trei=Trei", "unu=1"}));
    EXPECT_EQ(d.Value("TREI"), "Trei");
    EXPECT_EQ(d.Value("patru"), "");
    EXPECT_FALSE(d.Contains("patru"));
}
