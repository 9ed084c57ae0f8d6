// Settings that live in memory only.
#include "containers/SetariDateMemory.h"

#include "platform/base/Exception.h"

#include <gtest/gtest.h>

TEST(SetariDateMemory, NamesAndConversions) {
    TSetariDateMemory variabile;
    variabile.SetValue(u"Total"_s, 1);
    // The name is matched without regard to case, so this replaces the 1 stored under Total
    // instead of adding a second entry, and the text 2.5 is read back as a number.
    variabile.SetValue(u"TOTAL"_s, u"2.5"_s);
    EXPECT_EQ(VariantInExtended(variabile.GetValue(u"total"_s)), 2.5);
    EXPECT_EQ(VariantInText(variabile.GetValue(u"total"_s)), "2.5");
    EXPECT_FALSE(variabile.GetValue(u"absent"_s).isValid());
    variabile.Clear();
    EXPECT_FALSE(variabile.GetValue(u"total"_s).isValid());

    EXPECT_EQ(VariantInText({}), "");
    EXPECT_EQ(VariantInInt({}), 0);
    EXPECT_EQ(VariantInExtended({}), 0);
    EXPECT_FALSE(VariantInBool({}));
    EXPECT_EQ(VariantInInt(u"12"_s), 12);
    EXPECT_TRUE(VariantInBool(u"X"_s));
    EXPECT_FALSE(VariantInBool(u"nu"_s));
    // An invalid variant converts to zero, but a text that is no number throws, and so does 1e12,
    // which lies beyond the 32-bit range.
    EXPECT_THROW(VariantInInt(u"doi"_s), EConvertError);
    EXPECT_THROW(VariantInExtended(u"1,2,3"_s), EConvertError);
    EXPECT_THROW(VariantInInt(1e12), EConvertError);
}
