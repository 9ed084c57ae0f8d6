// A simple figure, filled with the view's colour and outlined with the frame's pen.
#pragma once

#include "platform/report/objects/frxView.h"

enum TfrxShapeKind { skRectangle, skRoundRectangle, skEllipse, skTriangle, skDiamond, skDiagonal1, skDiagonal2 };

class TfrxShapeView : public TfrxView {
    FRX_CLASS
    TfrxShapeKind Shape = skRectangle;
    int Curve = 0; // of round corners, in steps of 5 pixels of radius; 0: an eighth of the shorter side

    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
    double SplitInto(double space, TfrxView&) override { return Shape == skRectangle ? space : 0; }
};
