// The font of a canvas.
#pragma once

#include "platform/base/Font.h"

class TVCLFontEml {
public:
    void Assign(const TFont& v) { FFont = v, SetSize(v.Size); }
    const TFont& Font() const { return FFont; }

    QString Name() const { return FFont.Name; }
    void SetName(const QString& v) { FFont.Name = v; }
    int Size() const { return FFont.Size; } // points
    void SetSize(int v) { FFont.Size = v < 1 ? 1 : v; }
    TColor Color() const { return FFont.Color; }
    void SetColor(TColor v) { FFont.Color = v; }
    TSet<TFontStyle> Style() const { return FFont.Style; }
    void SetStyle(TSet<TFontStyle> v) { FFont.Style = v; }

private:
    TFont FFont;
};
