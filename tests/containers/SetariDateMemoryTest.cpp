#include "containers/SetariDateMemory.h"

#include "platform/base/Exception.h"

#include <gtest/gtest.h>

TEST(SetariDateMemory, NamesAndConversions) {
    TSetariDateMemory variabile;
    variabile.SetValue("Total", 1);
    variabile.SetValue("TOTAL", "2.5");
    EXPECT_EQ(VariantInExtended(variabile.GetValue("total")), 2.5);
    EXPECT_EQ(VariantInText(variabile.GetValue("total")), "2.5");
    EXPECT_FALSE(variabile.GetValue("absent").isValid());
    variabile.Clear();
    EXPECT_FALSE(variabile.GetValue("total").isValid());

    EXPECT_EQ(VariantInText({}), "");
    EXPECT_EQ(VariantInInt({}), 0);
    EXPECT_EQ(VariantInExtended({}), 0);
    EXPECT_FALSE(VariantInBool({}));
    EXPECT_EQ(VariantInInt("12"), 12);
    EXPECT_TRUE(VariantInBool("X"));
    EXPECT_FALSE(VariantInBool("nu"));
    EXPECT_THROW(VariantInInt("doi"), EConvertError);
    EXPECT_THROW(VariantInExtended("1,2,3"), EConvertError);
    EXPECT_THROW(VariantInInt(1e12), EConvertError);
}
