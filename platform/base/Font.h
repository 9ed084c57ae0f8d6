// A font as settings, report definitions and controls hold it.
#pragma once

#include "platform/base/Color.h"
#include "platform/base/Set.h"

#include <QString>

enum TFontStyle { fsBold, fsItalic, fsUnderline, fsStrikeOut };

struct TFont {
    QString Name = u"Arial"_s;
    int Size = 10; // points
    TSet<TFontStyle> Style;
    TColor Color = clBlack;

    friend bool operator==(const TFont&, const TFont&) = default;
};
