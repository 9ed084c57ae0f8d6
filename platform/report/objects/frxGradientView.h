// A box whose colour runs from one to another.
#pragma once

#include "platform/report/objects/frxView.h"

enum TfrxGradientStyle { gsHorizontal, gsVertical, gsElliptic, gsRectangle, gsVertCenter, gsHorizCenter };

class TfrxGradientView : public TfrxView {
    FRX_CLASS
    TColor BeginColor = clWhite, EndColor = clGray; // the centred styles begin at the edge
    TfrxGradientStyle Style = gsHorizontal;

    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
};
