// The texts of dimension boxes, and margins.
#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/drawing/KSDefs.h"

#include <gtest/gtest.h>

// Dimension texts are turned into millimetres and back, in inches or in metric form, and
// unreadable text gives an empty optional instead of a number. A leading minus covers the whole
// sum: "-1 1/2" is -(1 + 0.5) * 25.4 = -38.1. Fractions are accepted for inches but not for
// millimetres. The second test does the same for margins kept as text.
TEST(EditButtonRight, ReadsDimensionsAsUsersWriteThem) {
    struct TCase {
        const char* Text;
        bool Inches;
        std::optional<double> MM;
    };
    const TCase cases[] = {
        {"12 3/16", true, 309.5625},
        {"12-3/16\"", true, 309.5625},
        {"3/8", true, 9.525},
        {"1.5", true, 38.1},
        {"1,5 \"", true, 38.1},
        {"-1 1/2", true, -38.1},
        {"12", true, 304.8},
        {"1/0", true, {}},
        {"12 3", true, {}},
        {"x", true, {}},
        {"", true, {}},
        {"1200,5", false, 1200.5},
        {" 1200.5 ", false, 1200.5},
        {"3/8", false, {}},
        {"1200 mm", false, {}},
    };
    for (const TCase& c : cases) {
        std::optional<double> mm = CotaDinText(c.Text, c.Inches);
        // An empty result must not pass as 0, because the next check replaces both empties by 0.
        EXPECT_EQ(mm.has_value(), c.MM.has_value()) << c.Text;
        EXPECT_NEAR(mm.value_or(0), c.MM.value_or(0), 1e-9) << c.Text;
    }
    EXPECT_EQ(CotaInText(950.46, false, 1), "950.5");
    EXPECT_EQ(CotaInText(950, false, 1), "950");
    EXPECT_EQ(CotaInText(950.5, false, 0), "951");
    // 30 mm is 1.1811 inches, written as the near fraction 1 3/16 = 1.1875.
    EXPECT_EQ(CotaInText(30, true, 1), "1 3/16");
}

TEST(TNVBorder, HasATextForm) {
    EXPECT_EQ(TNVBorder::Create(u"5"_s), TNVBorder::Create(5, 0, 0, 0));
    // Two spaces enclose an empty second value, which counts as 0, so the 2 lands in third place.
    EXPECT_EQ(TNVBorder::Create(u"1  2"_s), TNVBorder::Create(1, 0, 2, 0));
    EXPECT_EQ(TNVBorder::Create(u"a b"_s), TNVBorder());
    EXPECT_EQ(TNVBorder::Create(TNVBorder::Create(1, -2, 3, 4).AsString()), TNVBorder::Create(1, -2, 3, 4));
}
