// How values of one kind become another: the rules that fields, filters, searches and files share.
#include "platform/data/Cell.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"

#include <gtest/gtest.h>

namespace {

TFieldDef Def(TFieldType type, int size = 0, int precision = 0) {
    return {u"F"_s, type, size, precision, false, false};
}

// The value as the field stores it, as text; "Null", or the error's class.
QString Stored(const QVariant& value, const TFieldDef& field) {
    try {
        const TCell cell = VariantInCell(value, field);
        return IsNull(cell) ? u"Null"_s : CellInText(cell, field.DataType);
    } catch (const Exception& e) {
        return e.ClassName();
    }
}

TEST(Cell, WritingConvertsToTheFieldsType) {
    const TDateTime moment = TDateTime::FromDateAndTime(2024, 2, 29, 10, 11, 12, 345);
    const struct {
        QVariant Value;
        TFieldDef Field;
        const char* Expected;
    } cases[] = {
        {u"012345678901234567890123456789ABC"_s, Def(ftWideString, 30), "012345678901234567890123456789"},
        {u""_s, Def(ftWideString, 30), ""},
        {QVariant(), Def(ftWideString, 30), "Null"},
        {u"ab  "_s, Def(ftFixedChar, 10), "ab"},
        {true, Def(ftString, 1), "X"},
        {false, Def(ftString, 1), ""},
        {true, Def(ftString, 5), "True"},
        {u"12.5"_s, Def(ftFloat), "12.5"},
        {u""_s, Def(ftFloat), "Null"},
        {u"x"_s, Def(ftFloat), "EConvertError"},
        {QVariant(QMetaType::fromType<int>()), Def(ftInteger), "Null"}, // a typed Null of a database driver
        {2.5, Def(ftInteger), "2"},
        {3.5, Def(ftInteger), "4"},
        {u"7"_s, Def(ftInteger), "7"},
        {qint64(1) << 31, Def(ftInteger), "EConvertError"},
        {qint64(1) << 31, Def(ftLongWord), "2147483648"},
        {u"9007199254740993"_s, Def(ftLargeint), "9007199254740993"}, // more digits than a real number has
        {-1, Def(ftByte), "EConvertError"},
        {1e300, Def(ftLargeint), "EConvertError"},
        {u"x"_s, Def(ftBoolean), "True"},
        {u"0"_s, Def(ftBoolean), "False"},
        {2, Def(ftBoolean), "True"},
        {2.345, Def(ftBCD, 10, 2), "2.35"},
        {-2.345, Def(ftBCD, 10, 2), "-2.35"},
        {1e39, Def(ftSingle), "EConvertError"},
        {u"2024-02-29 10:11:12"_s, Def(ftDateTime), "2024-02-29 10:11:12"},
        {moment, Def(ftDate), "2024-02-29"},
        {moment, Def(ftTime), "10:11:12"},
        {u"10:11:12"_s, Def(ftTime), "10:11:12"},
        {u"2024-02-30"_s, Def(ftDate), "EConvertError"},
        {QByteArray("ab"), Def(ftInteger), "EDatabaseError"},
        {5, Def(ftBlob), "EDatabaseError"},
        {QVariantList{1, 2}, Def(ftInteger), "EDatabaseError"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Stored(c.Value, c.Field), QString::fromLatin1(c.Expected))
            << "value " << c.Value.toString().toStdString() << ", type " << c.Field.DataType;
    }
}

TEST(Cell, TheProcessesDecimalSeparatorAndDateFormAreRead) {
    const TFormatSettings before = FormatSettings();
    TFormatSettings f = before;
    f.DecimalSeparator = u',';
    f.ShortDateFormat = u"dd.mm.yyyy"_s;
    SetFormatSettings(f);
    EXPECT_EQ(Stored(u"12,5"_s, Def(ftFloat)), u"12.5"_s);
    EXPECT_EQ(Stored(u"12.5"_s, Def(ftFloat)), u"12.5"_s);
    EXPECT_EQ(Stored(u"29.02.2024"_s, Def(ftDateTime)), u"2024-02-29 00:00:00"_s);
    SetFormatSettings(before);
}

TEST(Cell, EqualMomentsAreEqualNumbers) {
    // One comes from a server's text, the other from a sum of days with its rounding errors.
    const double sum = TDateTime::FromDate(2024, 2, 29).ToDouble() + 0.4 + 2152 / 86400.0 + 2e-9;
    EXPECT_EQ(VariantInCell(TDateTime::FromDouble(sum), Def(ftDateTime)),
              VariantInCell(u"2024-02-29 10:11:52"_s, Def(ftDateTime)));
}

TEST(Cell, BytesOfTexts) {
    const QString text = QString::fromUtf8("aș");
    EXPECT_EQ(CellInBytes(text, ftWideString), text.toUtf8());
    const QByteArray ciphered = "\x81\x83"; // no characters in page 1250
    EXPECT_EQ(CellInBytes(VariantInCell(ciphered, Def(ftString, 10)), ftString), ciphered);
}

TEST(Cell, KeysThatNoRowCanHold) {
    EXPECT_FALSE(VariantInKey(u"x"_s, Def(ftInteger)));
    EXPECT_FALSE(VariantInKey(2.5, Def(ftInteger)));
    EXPECT_FALSE(VariantInKey(300, Def(ftByte)));
    EXPECT_EQ(VariantInKey(u"12"_s, Def(ftInteger)), TCell(qint64(12)));
    // A longer text than the field can hold equals none, and is not cut to one that it does hold.
    EXPECT_EQ(VariantInKey(u"abc"_s, Def(ftWideString, 2)), TCell(u"abc"_s));
}

} // namespace
