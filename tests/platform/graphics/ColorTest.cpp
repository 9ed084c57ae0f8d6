// Colour numbers: system colours, readable text, Qt's colours.
#include "platform/graphics/ColorQt.h"

#include <QColor>
#include <gtest/gtest.h>

// Checks that colour numbers, with red in the low byte, resolve to fixed RGB values, get a
// readable text colour and survive the way to QColor and back.
TEST(Color, SystemColoursHaveFixedValues) {
    // -16777211 is 0xFF000005 read as a signed number.
    EXPECT_EQ(ColorToRGB(-16777211), 0xFFFFFF) << "clWindow as stored";
    EXPECT_EQ(ColorToRGB(clHighlight), 0xD77800);
    EXPECT_EQ(ColorToRGB(CuloareSistem(200)), 0xF0F0F0);
    EXPECT_EQ(ColorToRGB(0x02123456), 0x123456);
}

TEST(Color, TextIsReadableOnItsBackground) {
    auto rgb = [](int r, int g, int b) { return r | g << 8 | b << 16; };
    // One step of green decides here: channels adding up to 200 get black text, 199 gets white.
    EXPECT_EQ(CuloareContrastRGB(rgb(67, 67, 66)), clBlack);
    EXPECT_EQ(CuloareContrastRGB(rgb(67, 66, 66)), clWhite);
    EXPECT_EQ(CuloareTextPeFundal(clWindow), clWindowText);
    EXPECT_EQ(CuloareTextPeFundal(clHighlight), clHighlightText);
    EXPECT_EQ(CuloareTextPeFundal(clNone), clBlack);
}

TEST(Color, ConvertsToQtAndBack) {
    EXPECT_EQ(QColorDinTColor(0x0000FF), QColor(Qt::red)); // red is the low byte
    EXPECT_EQ(QColorDinTColor(clNone).alpha(), 0);
    for (TColor c : {clMaroon, clAqua, clNone}) EXPECT_EQ(TColorDinQColor(QColorDinTColor(c)), c);
}
