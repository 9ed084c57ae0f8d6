// What pages, bands and views have beyond a component: a background and a frame.
#pragma once

#include "platform/report/frxComponent.h"
#include "platform/report/objects/frxFrame.h"

class TfrxFramed : public TfrxComponent {
    FRX_CLASS
    TColor Color = clNone;
    int BrushStyle = 0; // 0 solid, 1 clear, from 2 on the hatches
    TfrxFrame Frame;

    bool HasBackground() const { return Color != clNone && BrushStyle != 1; }
};

// The dotted properties of a font or frame that the function finds in a component.
TfrxProps frxFontProps(const QString& prefix, TfrxFont& (*font)(TfrxComponent&));
TfrxProps frxFrameProps(const QString& prefix, TfrxFrame& (*frame)(TfrxComponent&));
