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
    Conversii() {
        TFormatSettings f = FormatInvariant();
        f.DecimalSeparator = u',';
        SetFormatSettings(f);
    }
    ~Conversii() override { SetFormatSettings(FVechi); }
    const TFormatSettings FVechi = FormatSettings();
};
} // namespace

TEST_F(Conversii, IntegersAndBooleans) {
    EXPECT_EQ(TextInIntDef("", 7), 7);
    EXPECT_THROW(TextInIntDef("x", 7), EConvertError);
    EXPECT_THROW(TextInInt("99999999999"), EConvertError);
    EXPECT_EQ(IntregDinText("12"), 12);
    EXPECT_THROW(IntregDinText(""), EConvertError);
    EXPECT_TRUE(TextInBool("2", true));
    EXPECT_FALSE(TextInBool("-1", true));
    EXPECT_TRUE(TextInBool("x", true));
    EXPECT_FALSE(TextInBool(""));
}

TEST_F(Conversii, RealNumbers) {
    EXPECT_EQ(FloatInTextPunct(0.1 + 0.2), "0.30000000000000004");
    EXPECT_EQ(FloatInTextPunct(1234.5), "1234.5");
    EXPECT_EQ(FloatInTextCuSeparator('.', 0.1 + 0.2), "0.3");
    EXPECT_EQ(TextPunctInFloat("12.5"), 12.5);
    EXPECT_EQ(TextPunctInFloat("12,5"), 12.5);
    EXPECT_EQ(TextPunctInFloat("1.234,5"), 0);
    EXPECT_EQ(TextPunctInFloat("nan"), 0);
    EXPECT_EQ(TextPunctInFloatDef("", -1), -1);
    EXPECT_FALSE(EsteNumar("1 2"));
    EXPECT_EQ(TextInFloatDef("12.5", -1), -1);
    EXPECT_EQ(TextInFloatDef("12,5", -1), 12.5);
    EXPECT_EQ(TextInFloatNAN("NAN", 4), 4);
    EXPECT_EQ(TextInFloatNAN("-INF"), -double(std::numeric_limits<float>::max()));
    EXPECT_EQ(TextInFloatNAN("x", 4), 0);
    EXPECT_EQ(TextInFloatCuFormat("12.5", FormatSettings()), 12.5);
    EXPECT_EQ(TextInFloatCuFormat("12,5", FormatInvariant()), 12.5);
    EXPECT_THROW(TextInFloatCuFormat("", FormatInvariant()), EConvertError);
    EXPECT_EQ(TextInFloatCuFormatDef("1.2.3", FormatInvariant(), 9), 9);
}

TEST_F(Conversii, DatesByFixedPositions) {
    const TDateTime t = TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 9, 10);
    EXPECT_EQ(DataOraInText(t), "2026.05.04 07:08:09:010");
    EXPECT_EQ(TextInDataOra("2026.05.04 07:08:09:010"), t);
    EXPECT_EQ(TextInDataOra("2026.05.04 07:08"), TDateTime::FromDateAndTime(2026, 5, 4, 7, 8, 0));
    EXPECT_TRUE(TextInDataOra("").IsZero());
    EXPECT_TRUE(TextInDataOra("0000.00.00").IsZero());
    EXPECT_THROW(TextInDataOra("2026.02.30"), EConvertError);
    EXPECT_THROW(TextInDataOra("2026"), EConvertError);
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
        {"text", "string", "text"},
    };
    for (const bool steag : {false, true}) {
        for (const auto& c : cazuri) {
            const TTextCuTip scris = VariantInTextCuTip(c.Valoare, steag);
            EXPECT_EQ(scris.Tip, c.Tip);
            EXPECT_EQ(scris.Text, c.Text);
            const QVariant citit = TextCuTipInVariant(scris.Text, scris.Tip, steag);
            EXPECT_EQ(citit, c.Valoare) << c.Tip;
            EXPECT_EQ(citit.typeId(), c.Valoare.typeId()) << c.Tip;
        }
    }
    EXPECT_EQ(VariantInTextCuTip(QVariant(), false).Tip, "null");
    EXPECT_EQ(VariantInTextCuTip(QVariant(), true).Tip, "string");
    EXPECT_FALSE(TextCuTipInVariant("", "null", false).isValid());
    EXPECT_FALSE(TextCuTipInVariant("x", "currency", true).isValid());
    EXPECT_EQ(TextCuTipInVariant("x", "currency", false), "x");
    EXPECT_THROW(TextCuTipInVariant("x", "int", false), EConvertError);
    EXPECT_EQ(VariantFloatInText(QVariant()), "");
    EXPECT_EQ(VariantFloatInText("12,5"), "12.5");
    EXPECT_FALSE(TextInVariantFloat("NAN").isValid());
    EXPECT_EQ(TextInVariantFloat("2.5"), 2.5);
}
