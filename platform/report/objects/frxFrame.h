// The lines around an object, and its shadow.
#pragma once

#include "platform/base/Color.h"
#include "platform/base/Set.h"

#include <optional>

// Combines a common line look with overrides for single sides: Line(side) takes each of colour,
// style and width from the side where it is set there, and from the frame otherwise.
enum TfrxFrameType { ftLeft, ftRight, ftTop, ftBottom };
enum TfrxFrameStyle { fsSolid, fsDash, fsDot, fsDashDot, fsDashDotDot, fsDouble };

struct TfrxFrameLine {
    TColor Color = clBlack;
    TfrxFrameStyle Style = fsSolid;
    double Width = 1;
};

struct TfrxFrame : TfrxFrameLine {
    TSet<TfrxFrameType> Typ;
    bool DropShadow = false;
    double ShadowWidth = 4;
    TColor ShadowColor = clBlack;

    struct TOwn { // what one side has otherwise than the frame
        std::optional<TColor> Color;
        std::optional<TfrxFrameStyle> Style;
        std::optional<double> Width;
    } Sides[4];

    // The side's value indexes Sides, so the four enum values must stay 0 to 3. With the frame's
    // Width 1 and Sides[ftTop].Width 3, Line(ftTop) has width 3 and Line(ftLeft) width 1.
    TfrxFrameLine Line(TfrxFrameType side) const {
        const TOwn& own = Sides[side];
        return {own.Color.value_or(Color), own.Style.value_or(Style), own.Width.value_or(Width)};
    }
};
