// Texts of numbers and dates: what other programs compare or read back must not change by a character.
#include "platform/base/Formate.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>

namespace {
// Comma for decimals and point for thousands, unlike the decimal point of FormatInvariant, so code
// that ignores the settings it is given fails here.
const TFormatSettings Roman{u',', u'.', u"dd.mm.yyyy"_s, u"hh:nn:ss"_s, u"ro_RO"_s};
constexpr double Infinit = std::numeric_limits<double>::infinity();
} // namespace

// At most 15 significant digits are kept, which hides the binary tail of 0.1 + 0.2. The exponent
// form starts at 1E15 and below 0.00001, and the choice follows the rounded value:
// 999999999999999.9 needs 16 digits, rounds up and so is written 1E15.
TEST(Formate, GeneralFormat) {
    const struct {
        double Valoare;
        const char* Text;
    } cazuri[] = {
        {0.1 + 0.2, "0.3"},
        {0, "0"},
        {-0.0, "0"},
        {-1234567, "-1234567"},
        {1e15, "1E15"},
        {999999999999999.0, "999999999999999"},
        {999999999999999.9, "1E15"}, // rounds over the border
        {1.5e20, "1.5E20"},
        {0.00005, "0.00005"},
        {0.00001, "0.00001"},
        {0.0000099, "9.9E-6"},
        {-1.25e-300, "-1.25E-300"},
        {45351.5208333333, "45351.5208333333"},
        {1.0 / 3, "0.333333333333333"},
        {123456789012.345678, "123456789012.346"},
        {Infinit, "INF"},
        {-Infinit, "-INF"},
        {std::nan(""), "NAN"},
    };
    for (const auto& c : cazuri) EXPECT_EQ(FloatInText(c.Valoare, FormatInvariant()), c.Text);
    EXPECT_EQ(FloatInText(-0.5, Roman), "-0,5");
    EXPECT_EQ(FloatInText(1.5e20, Roman), "1,5E20");
}

TEST(Formate, GeneralFormatIsPrintfWithFifteenDigits) {
    // The fixed seed gives the same numbers in each run, so a failure can be repeated.
    std::mt19937_64 zar(1);
    for (int i = 0; i < 100000; ++i) {
        const quint64 biti = zar();
        double v;
        static_assert(sizeof v == sizeof biti);
        memcpy(&v, &biti, sizeof v);
        // Even rounds take raw bits as a double, which spreads over the whole range of exponents
        // and may hit NaN or infinity, skipped below. Odd rounds give values within about 9223
        // either side of zero, where plain notation is usual.
        if (i % 2) v = double(qint64(biti)) / 1e15;
        if (!std::isfinite(v)) continue;
        const QString text = FloatInText(v, FormatInvariant());
        char exact[32];
        // One digit before the point and 14 after it make the 15 significant digits.
        snprintf(exact, sizeof exact, "%.14e", v);
        const double asteptat = QByteArray(exact).toDouble();
        // Compared as numbers, because the two notations differ: 0.5 against 5.00000000000000e-01.
        ASSERT_EQ(text.toDouble(), asteptat) << text.toStdString() << " " << exact;
        ASSERT_EQ(TextInFloat(text, FormatInvariant()), asteptat) << text.toStdString();
    }
}

// Rounding goes by the decimal digits, with halves away from zero: 2.675 is held slightly below
// that value in binary and still gives 2,68. A value that rounds to zero loses its minus. In
// exponent pictures rounding may move the exponent: 99990 would be 10,00E+04 and becomes 1,00E+05.
TEST(Formate, Pictures) {
    // Semicolons part the pictures for positive, negative and zero values, except inside quotes.
    // An empty negative part falls back on the first picture with a minus, so -2 gives "-2,0";
    // -0.01 rounds to zero and takes the first picture without one.
    const struct {
        const char* Format;
        double Valoare;
        const char* Text;
    } cazuri[] = {
        {"0.##", 2.675, "2,68"},
        {"0", 2.5, "3"},
        {"##00", 7, "07"},
        {"##00", 12345, "12345"},
        {"0.#", -0.04, "0"},
        {"0.00", -0.001, "0,00"},
        {"0.0", 0.35, "0,4"},
        {"0.00", 99.995, "100,00"},
        {"0.00", 0.005, "0,01"},
        {"0.00", 0.0049, "0,00"},
        {"0.######", 1e-7, "0"},
        {"####0.#", 10.04, "10"},
        {"000000000", 42, "000000042"},
        {"0", 1e20, "100000000000000000000"},
        {"#.##", 0.5, ",5"},
        {"#,##0.00", 1234.5, "1.234,50"},
        {"#,##0", 999999.5, "1.000.000"},
        {"0.0;(0.0);-", -0.25, "(0,3)"},
        {"0.0;(0.0);-", 0, "-"},
        {"0.0;(0.0)", -0.01, "0,0"},
        {"0.0;;-", -2, "-2,0"},
        {"0.00 \"EUR;\"", 1, "1,00 EUR;"},
        {"0.00E+00", 99990, "1,00E+05"},
        {"0.0E-0", 0.00123, "1,2E-3"},
        {"", 1e15, "1E15"},
        {"0.00", Infinit, "INF"},
    };
    for (const auto& c : cazuri) EXPECT_EQ(FormatFloat(c.Format, c.Valoare, Roman), c.Text) << c.Format;
}

TEST(Formate, NumbersRead) {
    EXPECT_EQ(TextInFloat(u" -12,5e1 "_s, Roman), -125);
    EXPECT_EQ(TextInFloat(u"+,5"_s, Roman), 0.5);
    EXPECT_EQ(TextInFloat(u"1e-400"_s, Roman), 0);
    // This is 1e-401 written out. Too small for a double reads as 0, while too large, as 1e400 or
    // the 400 nines below, is no number.
    EXPECT_EQ(TextInFloat(u"0,"_s + QString(400, '0') + u"1"_s, Roman), 0);
    // The thousands point is written by FormatFloat but refused here, so "1.234,5" does not read
    // back.
    for (const QString text :
         {"", " ", "12.5", "1.234,5", "nan", "inf", "+-1", "--1", "1e", "1 2", "0x10", ",", "1e400"})
        EXPECT_FALSE(TextInFloat(text, Roman)) << text.toStdString();
    EXPECT_FALSE(TextInFloat(QString(400, '9'), Roman));

    EXPECT_EQ(TextInIntreg(u" +2147483647 "_s), 2147483647);
    EXPECT_EQ(TextInIntreg(u"-2147483648"_s), std::numeric_limits<int>::min());
    EXPECT_EQ(TextInIntreg64(u"-9223372036854775808"_s), std::numeric_limits<qint64>::min());
    // 2147483648 is one above the largest int, and the last text is a digit one of another script,
    // which does not count as a digit.
    for (const QString text : {"", "-", "+", "2147483648", "1.0", "12a", "+-1", "\u0661"})
        EXPECT_FALSE(TextInIntreg(text)) << text.toStdString();
}

TEST(Formate, DatesWrittenAndRead) {
    const TDateTime t = TDateTime::FromDateAndTime(2024, 2, 9, 7, 5, 3, 42);
    // Capitals work like small letters, and a lone m after the year stays a plain letter.
    EXPECT_EQ(FormatDateTime(u"YYYY-MM-DD hh:nn:ss:zzz yy m"_s, t), "2024-02-09 07:05:03:042 24 m");
    EXPECT_EQ(TextInData(u"9.2.2024"_s, Roman), t.Date());
    // A year of two digits lands in this century, and the seconds may be left out, as the next
    // line shows.
    EXPECT_EQ(TextInData(u" 09.02.24 7:05:03"_s, Roman), TDateTime::FromDateAndTime(2024, 2, 9, 7, 5, 3));
    EXPECT_EQ(TextInData(u"09.02.2024 07:05"_s, Roman), TDateTime::FromDateAndTime(2024, 2, 9, 7, 5, 0));
    EXPECT_EQ(TextInData(u"2024-02-09"_s, FormatInvariant()), t.Date());
    TFormatSettings maghiar = Roman;
    maghiar.ShortDateFormat = u"yyyy. mm. dd."_s;
    EXPECT_EQ(TextInData(u"2024. 02. 9"_s, maghiar), t.Date()); // the last point is seldom typed
    // Refused whole, with no partial result: a missing part, a foreign separator, an hour without
    // minutes, a year of three digits or anything left over.
    for (const char* text : {"", "30.02.2024", "9.2", "9/2/2024", "9.2.2024x", "9.2.2024 7", "9.2.2024 25:00",
                             "9.2.2024 7:", "9.2.2024 7:05:03:1", "9..2024", "9.2.", "9.2.202"})
        EXPECT_FALSE(TextInData(text, Roman)) << text;
}

TEST(Formate, EightBitTexts) {
    EXPECT_EQ(TextInANSI(u"a\u0219\u021b€"_s), QByteArray("a\xBA\xFE\x80"));
    // Bytes BA and FE read back as the cedilla letters, while the line above wrote them from the
    // comma-below ones, so a text may change on its way through bytes.
    EXPECT_EQ(ANSIInText("\xBA\xFE"), "\u015f\u0163");
    EXPECT_EQ(TextInANSI(u"øñ\u1ec7…😀ж"_s), QByteArray("one\x85??")); // nearest letters; one sign for a pair
    EXPECT_EQ(TextInANSI(u"жñ"_s, 1251), QByteArray("\xE6n"));
    QByteArray toti;
    for (int b = 0; b < 256; ++b) toti.append(char(b));
    // Starts from bytes and not from text: all 256 must return unchanged in each page, also those
    // to which the page assigns no letter.
    for (int pagina : {0, 1250, 1251, 1252, 1253, 1254, 1257})
        EXPECT_EQ(TextInANSI(ANSIInText(toti, pagina), pagina), toti) << pagina; // ciphered columns survive
    EXPECT_EQ(TextInANSI(u"\uF741\u0081"_s), QByteArray("A\x81"));
    EXPECT_THROW(SetPaginaDeCodImplicita(932), EConvertError);
    // Read after the refused call, to show that it left the default page as it was.
    EXPECT_EQ(PaginaDeCodImplicita(), 1250);
}
