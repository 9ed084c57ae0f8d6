// The roundings that prices and cutting lengths depend on, at their borders.
#include "KSComponents/text/Numere.h"

#include <gtest/gtest.h>
#include <limits>

namespace {
constexpr double Infinit = std::numeric_limits<double>::infinity();
const double NaN = std::nan("");
} // namespace

TEST(Numere, TwoStepRounding) {
    // D is the power of ten to round to, so -2 means cents. The value is first rounded one place
    // finer and then to the place itself, halves away from zero: 0.5045 becomes 0.505 and then
    // 0.51, where a single step would give 0.50. Values too large to have digits at that place
    // come back unchanged.
    const struct {
        int D;
        double X, Rezultat;
    } cazuri[] = {
        {-2, 0.285, 0.29},
        {-2, 0.5045, 0.51},
        {-2, 1.0049, 1.01},
        {0, 2.45, 3},
        {1, 14.5, 20},
        {-2, -0.045, -0.05},
        {-10, 123456.789, 123456.789},
        {0, 2.449, 2},
        {-2, 1e17, 1e17},
        {-3, 1e12 + 0.125, 1e12 + 0.125},
        {5, 1234567, 1200000},
        {-2, 1e-300, 0},
        {300, 5, 0},
        {-300, 1.5, 1.5},
        {0, -1e100, -1e100},
        {-1, Infinit, Infinit},
    };
    for (const auto& c : cazuri) EXPECT_EQ(RotunjesteLa(c.D, c.X), c.Rezultat) << c.D << " " << c.X;
    // NaN is not equal to itself, so it cannot stand in the table above.
    EXPECT_TRUE(std::isnan(RotunjesteLa(-2, NaN)));
    // A negative zero would pass EXPECT_EQ but could be shown as "-0", so the sign is checked by
    // itself.
    EXPECT_FALSE(std::signbit(RotunjesteLa(-2, -0.001)));
}

TEST(Numere, EveryCentStaysItself) {
    for (int bani = -200000; bani <= 200000; ++bani) {
        ASSERT_EQ(RotunjesteLa(-2, bani / 100.0), bani / 100.0);
        // 0.0045 is the smallest step here that reaches the next cent: 1.0045 becomes 1.005 and
        // then 1.01. For negative amounts it goes the other way, away from zero.
        ASSERT_EQ(RotunjesteLa(-2, bani / 100.0 + 0.0045 * (bani < 0 ? -1 : 1)), (bani + (bani < 0 ? -1 : 1)) / 100.0)
            << bani;
    }
}

TEST(Numere, WholeNumbers) {
    EXPECT_EQ(RotunjesteLaIntreg(2.449), 2);
    EXPECT_EQ(RotunjesteLaIntreg(-2.45), -3);
    EXPECT_EQ(RotunjesteLaIntregBancar(2.45), 2); // 24.5 tenths are 24, not 25
    EXPECT_EQ(RotunjesteLaIntregBancar(3.5), 4);
    EXPECT_EQ(RotunjesteLaIntregBancar(-2.5), -2);
    EXPECT_EQ(RotunjesteLaIntregBancar(-3.6), -4);
    EXPECT_EQ(RoundSigur(2.5), 2);
    EXPECT_EQ(RoundTo(1234.5678, -2), 1234.57);
    // 0.125 is exact in binary and so a true half, which goes to the even digit: 0.12. In the same
    // way 1250 gives 1200.
    EXPECT_EQ(RoundTo(0.125, -2), 0.12);
    EXPECT_EQ(RoundTo(1250, 2), 1200);
    // Only an error as small as calculations leave is lifted to the whole number; 4.9999 is a real
    // value and is cut to 4.
    EXPECT_EQ(TruncDupaRotunjire(4.99999999999), 5);
    EXPECT_EQ(TruncDupaRotunjire(4.9999), 4);
    EXPECT_EQ(TruncDupaRotunjire(-2.9999999999999), -3);
    // In floating point 4.2 / 0.6 is a little more than 7, and a plain rounding up would give 8.
    EXPECT_EQ(RotunjesteInSus(4.2 / 0.6), 7);
    EXPECT_EQ(RotunjesteInSus(3.01), 4);
    EXPECT_EQ(RotunjesteInSus(-3.01), -3);
    // The last value is 2 to the power of 63, one more than a signed 64-bit number can hold. What
    // does not fit gives 0.
    for (const double x : {NaN, Infinit, -Infinit, 1e19, -1e19, 9223372036854775808.0}) {
        EXPECT_EQ(RoundSigur(x), 0);
        EXPECT_EQ(RotunjesteLaIntreg(x), 0);
        EXPECT_EQ(RotunjesteLaIntregBancar(x), 0);
        EXPECT_EQ(TruncDupaRotunjire(x), 0);
        EXPECT_EQ(RotunjesteInSus(x), 0);
    }
    // RoundSigur has the narrower border of 32 bits: 2147483647 is the last value that fits.
    EXPECT_EQ(RoundSigur(2147483647.0), 2147483647);
    EXPECT_EQ(RoundSigur(2147483648.0), 0);
}

TEST(Numere, Ranges) {
    // Both values are 1.00 once rounded to cents, so neither is less than the other.
    EXPECT_FALSE(MaiMicRotunjit(-2, 1.001, 1.004));
    EXPECT_TRUE(MaiMareSauEgalRotunjit(-2, 1.001, 1.004));
    // Two zeros as bounds mean no bounds.
    EXPECT_TRUE(ValoareInInterval(1e9, 0, 0));
    EXPECT_TRUE(ValoareInInterval(5, 5, 5));
    EXPECT_FALSE(ValoareInInterval(5, 6, 0)); // a lower bound alone does not mean "from there on"
    // 1 passes because its bounds are both zero, but 5 lies outside 1 to 4, and both values have
    // to fit.
    EXPECT_FALSE(ValoriInIntervale(1, 0, 0, 5, 1, 4));
    EXPECT_TRUE(ValoareInIntervalCuToleranta(10, 20, 20.5, 0.5));
    // The ends may come in either order, and the tolerance widens both: 10 - 0.1 still takes in
    // 9.9.
    EXPECT_TRUE(ValoareIntreCapete(9.9, 20, 10, 0.1));
    EXPECT_FALSE(ValoareIntreCapete(9.8, 20, 10, 0.1));
}

TEST(Numere, Inches) {
    // Lengths go to the nearest sixteenth: 30 mm is 1.181 inches, or 18.9 sixteenths, so 19/16 or
    // 1 3/16. With Glife set, eighths become a single character, while 3/16 is still written out.
    // What rounds to nothing is "0" without a minus.
    const struct {
        bool Glife;
        double Mm;
        const char* Text;
    } cazuri[] = {
        {false, 30, "1 3/16"}, {false, 12.7, "1/2"}, {false, 25.4, "1"},    {false, 0.5, "0"},       {false, -0.5, "0"},
        {true, 28.575, "1⅛"},  {true, 30, "1 3/16"}, {true, -22.225, "-⅞"}, {false, -30, "-1 3/16"}, {false, NaN, "0"},
    };
    for (const auto& c : cazuri) EXPECT_EQ(MmInInchFractii(c.Glife, c.Mm), c.Text);
}
