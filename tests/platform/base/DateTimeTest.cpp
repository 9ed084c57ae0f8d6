// The calendar on both sides of day 0, and the rounding of a time that a double holds only nearly.
#include "platform/base/DateTime.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <gtest/gtest.h>

namespace {
// Writes a time down to the millisecond, so that one comparison of texts checks date, clock and
// rounding together, whether the value was built from a double, from calendar parts or by
// arithmetic.
QString Scris(TDateTime t) { return FormatDateTime(u"yyyy-mm-dd hh:nn:ss.zzz"_s, t); }
} // namespace

// The whole part picks the day and the fraction, without its sign, the time: -1.25 is one day
// back, then 6 hours forward, and -0.25 is the same moment as 0.25. 45351.999999999 lies about
// 0.09 ms before midnight, so rounding must carry into the next day, here also the next month.
TEST(DateTime, PartsOfStoredNumbers) {
    const struct {
        double Zile;
        const char* Text;
    } cazuri[] = {
        {0, "1899-12-30 00:00:00.000"},
        {-1.25, "1899-12-29 06:00:00.000"}, // the fraction counts forwards also before day 0
        {-0.25, "1899-12-30 06:00:00.000"},
        {45351.999999999, "2024-03-01 00:00:00.000"}, // nearer to midnight than to the last millisecond of February
        {36526.5, "2000-01-01 12:00:00.000"},
        {2958465.5, "9999-12-31 12:00:00.000"},
        {1e300, "1899-12-30 00:00:00.000"}, // outside the calendar
        {std::nan(""), "1899-12-30 00:00:00.000"},
    };
    for (const auto& c : cazuri) EXPECT_EQ(Scris(TDateTime::FromDouble(c.Zile)), c.Text) << c.Zile;
}

TEST(DateTime, EveryMillisecondComesBack) {
    // The step is no whole number of seconds, so the 865 samples vary in their milliseconds as
    // well as in hours, minutes and seconds.
    for (int ms = 0; ms < 86400000; ms += 99991) {
        const QTime ora = QTime::fromMSecsSinceStartOfDay(ms);
        const TDateTime t = TDateTime::FromDateAndTime(2026, 5, 4, ora.hour(), ora.minute(), ora.second(), ora.msec());
        ASSERT_EQ(Scris(t), u"2026-05-04 "_s + ora.toString(u"HH:mm:ss.zzz"_s));
        ASSERT_EQ(t.Date(), TDateTime::FromDate(2026, 5, 4));
    }
}

TEST(DateTime, ImpossibleDatesRaise) {
    EXPECT_THROW(TDateTime::FromDate(2023, 2, 29), EConvertError);
    EXPECT_THROW(TDateTime::FromDate(2023, 13, 1), EConvertError);
    EXPECT_THROW(TDateTime::FromDate(2023, 257, 1), EConvertError); // would be January in 8 bits
    EXPECT_THROW(TDateTime::FromDate(0, 1, 1), EConvertError);
    // Hour 24 is refused and not carried into the next day.
    EXPECT_THROW(TDateTime::FromDateAndTime(2023, 1, 1, 24, 0, 0), EConvertError);
}

TEST(DateTime, Arithmetic) {
    const TDateTime t = TDateTime::FromDateAndTime(2024, 2, 29, 18, 30, 0);
    // 2025 has no 29 February, so the day is cut to the 28th and the time stays.
    EXPECT_EQ(Scris(t.AddMonths(12)), "2025-02-28 18:30:00.000");
    EXPECT_EQ(Scris(t.AddMonths(-2)), "2023-12-29 18:30:00.000");
    // 8000 years on would be 10024, past the last year of the calendar.
    EXPECT_THROW(t.AddMonths(12 * 8000), EConvertError);
    // Days are added to the moment, not to the stored number: -1.25 + 2 as plain doubles would be
    // 0.75, which is 18:00 on the 30th.
    EXPECT_EQ(Scris(TDateTime::FromDouble(-1.25) + 2), "1899-12-31 06:00:00.000");
    EXPECT_EQ(Scris(TDateTime::FromDouble(1.25) - 3), "1899-12-28 06:00:00.000");
    // From 18:00 on 29 December to 06:00 on the 31st is a day and a half, though the stored
    // numbers differ by 3.
    EXPECT_DOUBLE_EQ(TDateTime::FromDouble(1.25) - TDateTime::FromDouble(-1.75), 1.5);
}

TEST(DateTime, QtAndVariants) {
    const TDateTime t = TDateTime::FromDateAndTime(2024, 3, 31, 3, 30, 0, 250); // an hour that summer time leaves out
    EXPECT_EQ(TDateTime::FromQDateTime(QDateTime(QDate(2024, 7, 1), QTime(3, 30))),
              TDateTime::FromDateAndTime(2024, 7, 1, 3, 30, 0));
    EXPECT_TRUE(TDateTime::FromQDateTime(QDateTime()).IsZero());
    EXPECT_FALSE(TDateTime().ToQDateTime().isValid());
    // Goes a day further, to a 03:30 that the clock change does not touch.
    EXPECT_EQ(TDateTime::FromQDateTime((t + 1).ToQDateTime()), t + 1);

    const QVariant v = t;
    EXPECT_EQ(TDateTime::FromVariant(v), t);
    EXPECT_EQ(v, QVariant(t));
    EXPECT_EQ(QVariant::compare(v, t + 1), QPartialOrdering::Less); // dates stand among sorted keys
    EXPECT_EQ(TDateTime::FromVariant(QDate(2024, 3, 31)), t.Date());
    // A bare number in a variant is not taken for a date, even though dates are stored as numbers.
    EXPECT_TRUE(TDateTime::FromVariant(QVariant(5.0)).IsZero());
}
