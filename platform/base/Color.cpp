// The fixed values of the system's colours, and readable text colours.
#include "platform/base/Color.h"

namespace {
constexpr TColor RGB(int r, int g, int b) { return r | g << 8 | b << 16; }
} // namespace

// clNone, 0x1FFFFFFF, is not negative, so it comes out as 0xFFFFFF, plain white; a caller that
// needs transparency has to test for clNone before.
TColor ColorToRGB(TColor culoare) {
    if (culoare >= 0) return culoare & 0xFFFFFF;
    switch (culoare) {
    case clWindow:
    case clHighlightText: return RGB(255, 255, 255);
    case clWindowText:
    case clBtnText: return RGB(0, 0, 0);
    case clHighlight: return RGB(0, 120, 215);
    case clBtnShadow: return RGB(160, 160, 160);
    case clGrayText: return RGB(109, 109, 109);
    case clGradientActiveCaption: return RGB(185, 209, 234);
    default: return RGB(240, 240, 240);
    }
}

// The three bytes are added unweighted: clRed and clBlue each give 255 and get black, clMaroon
// gives 128 and gets white.
TColor CuloareContrastRGB(TColor fundal) {
    TColor c = ColorToRGB(fundal);
    return (c & 0xFF) + (c >> 8 & 0xFF) + (c >> 16 & 0xFF) >= 200 ? clBlack : clWhite;
}

TColor CuloareTextPeFundal(TColor fundal) {
    // Compares names, not values.
    return fundal == clWindow ? clWindowText : fundal == clHighlight ? clHighlightText : CuloareContrastRGB(fundal);
}
