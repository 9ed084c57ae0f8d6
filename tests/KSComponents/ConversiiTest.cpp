// What stored files and edit controls hold must read back as what was written.
#include "KSComponents/text/Conversii.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <gtest/gtest.h>
#include <limits>

namespace {
// The process's formats of a plant that writes decimal commas.
class Conversii : public testing::Test {
protected:
    // Members are initialised before this body runs, so FVechi already holds the former formats
    // when the decimal comma is set for the whole process.
    Conversii() {
        TFormatSettings f = FormatInvariant();
        f.DecimalSeparator = u',';
        SetFormatSettings(f);
    }
    // The formats are shared by the process; without this step the comma would leak into tests
    // that run later.
    ~Conversii() override { SetFormatSettings(FVechi); }
    const TFormatSettings FVechi = FormatSettings();
};
} // namespace

TEST_F(Conversii, IntegersAndBooleans) {
    EXPECT_EQ(TextInIntDef(u""_s, 7), 7);
    // The default replaces an empty text but not a wrong one, which throws. 99999999999 is a
    // proper number, yet too large for 32 bits, and throws too.
    EXPECT_THROW(TextInIntDef(u"x"_s, 7), EConvertError);
    EXPECT_THROW(TextInInt(u"99999999999"_s), EConvertError);
    EXPECT_EQ(IntregDinText(u"12"_s), 12);
    EXPECT_THROW(IntregDinText(u""_s), EConvertError);
    // Numbers above zero are true and -1 is false whatever the default says; the default decides
    // for a text that is no number.
    EXPECT_TRUE(TextInBool(u"2"_s, true));
    EXPECT_FALSE(TextInBool(u"-1"_s, true));
    EXPECT_TRUE(TextInBool(u"x"_s, true));
    EXPECT_FALSE(TextInBool(u""_s));
}

TEST_F(Conversii, RealNumbers) {
    // The sum differs from 0.3 in its last bits. This form keeps all digits needed to read the
    // same double back, while the one with a chosen separator rounds to 0.3.
    EXPECT_EQ(FloatInTextPunct(0.1 + 0.2), "0.30000000000000004");
    EXPECT_EQ(FloatInTextPunct(1234.5), "1234.5");
    EXPECT_EQ(FloatInTextCuSeparator('.', 0.1 + 0.2), "0.3");
    EXPECT_EQ(TextPunctInFloat(u"12.5"_s), 12.5);
    EXPECT_EQ(TextPunctInFloat(u"12,5"_s), 12.5);
    // One comma or one point is taken as the decimal separator, but a text with both is no number
    // and gives 0 without an error.
    EXPECT_EQ(TextPunctInFloat(u"1.234,5"_s), 0);
    EXPECT_EQ(TextPunctInFloat(u"nan"_s), 0);
    EXPECT_EQ(TextPunctInFloatDef(u""_s, -1), -1);
    EXPECT_FALSE(EsteNumar(u"1 2"_s));
    // With formats passed in, their separator is the one accepted: the point fails here and gives
    // -1.
    EXPECT_EQ(TextInFloatDef(u"12.5"_s, -1, FormatSettings()), -1);
    EXPECT_EQ(TextInFloatDef(u"12,5"_s, -1, FormatSettings()), 12.5);
    EXPECT_EQ(TextInFloatDef(u"12.5"_s, -1), 12.5); // the point, whatever the machine has
    // Here the default covers NAN and not unreadable text: "x" gives 0 even though 4 was passed.
    // Infinity is brought down to the largest float.
    EXPECT_EQ(TextInFloatNAN(u"NAN"_s, 4), 4);
    EXPECT_EQ(TextInFloatNAN(u"-INF"_s), -double(std::numeric_limits<float>::max()));
    EXPECT_EQ(TextInFloatNAN(u"x"_s, 4), 0);
    // Unlike TextInFloatDef with formats, this reader takes the other separator as well, in both
    // directions.
    EXPECT_EQ(TextInFloatCuFormat(u"12.5"_s, FormatSettings()), 12.5);
    EXPECT_EQ(TextInFloatCuFormat(u"12,5"_s, FormatInvariant()), 12.5);
    EXPECT_THROW(TextInFloatCuFormat(u""_s, FormatInvariant()), EConvertError);
    EXPECT_EQ(TextInFloatCuFormatDef(u"1.2.3"_s, FormatInvariant(), 9), 9);
}

TEST_F(Conversii, DatesByFixedPositions) {
    const TDateTime t = TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 9, 10);
    EXPECT_EQ(DataOraInText(t), "2026.05.04 07:08:09:010");
    EXPECT_EQ(TextInDataOra(u"2026.05.04 07:08:09:010"_s), t);
    // Missing seconds and milliseconds count as zero. Empty text and an all-zero date give the
    // zero value, but an impossible day or a bare year throws.
    EXPECT_EQ(TextInDataOra(u"2026.05.04 07:08"_s), TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 0));
    EXPECT_TRUE(TextInDataOra(u""_s).IsZero());
    EXPECT_TRUE(TextInDataOra(u"0000.00.00"_s).IsZero());
    EXPECT_THROW(TextInDataOra(u"2026.02.30"_s), EConvertError);
    EXPECT_THROW(TextInDataOra(u"2026"_s), EConvertError);
}

TEST_F(Conversii, VariantsAsTextWithType) {
    const struct {
        QVariant Valoare;
        const char *Tip, *Text;
    } cazuri[] = {
        {true, "bool", "1"},
        {-5, "int", "-5"},
        {qint64(1) << 40, "int", "1099511627776"}, // must not fail when read back
        {0.1 + 0.2, "float", "0.30000000000000004"},
        {TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 9, 10), "datetime", "2026.05.04 07:08:09:010"},
        {u"text"_s, "string", "text"},
    };
    // The flag makes no difference to these types; it changes how null and unknown types are
    // treated, as checked after the loop.
    for (const bool steag : {false, true}) {
        for (const auto& c : cazuri) {
            const TTextCuTip scris = VariantInTextCuTip(c.Valoare, steag);
            EXPECT_EQ(scris.Tip, c.Tip);
            EXPECT_EQ(scris.Text, c.Text);
            const QVariant citit = TextCuTipInVariant(scris.Text, scris.Tip, steag);
            EXPECT_EQ(citit, c.Valoare) << c.Tip;
            // Variants holding different number types can compare equal, so the type is checked
            // apart: -5 must return as int and 2^40 as qint64, though both are written with the
            // type "int".
            EXPECT_EQ(citit.typeId(), c.Valoare.typeId()) << c.Tip;
        }
    }
    EXPECT_EQ(VariantInTextCuTip(QVariant(), false).Tip, "null");
    // With the flag set, a null is written as a string, so its type no longer tells it from a
    // text.
    EXPECT_EQ(VariantInTextCuTip(QVariant(), true).Tip, "string");
    EXPECT_FALSE(TextCuTipInVariant(u""_s, u"null"_s, false).isValid());
    // An unknown type gives an invalid variant with the flag and the plain text without it; a
    // known type with a wrong text throws.
    EXPECT_FALSE(TextCuTipInVariant(u"x"_s, u"currency"_s, true).isValid());
    EXPECT_EQ(TextCuTipInVariant(u"x"_s, u"currency"_s, false), "x");
    EXPECT_THROW(TextCuTipInVariant(u"x"_s, u"int"_s, false), EConvertError);
    EXPECT_EQ(VariantFloatInText(QVariant()), "");
    EXPECT_EQ(VariantFloatInText(u"12,5"_s), "12.5");
    EXPECT_FALSE(TextInVariantFloat(u"NAN"_s).isValid());
    EXPECT_EQ(TextInVariantFloat(u"2.5"_s), 2.5);
}
