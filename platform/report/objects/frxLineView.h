// A line from the top left to the bottom right corner of its box, with the frame's pen.
#pragma once

#include "platform/report/objects/frxStretcheable.h"

class TfrxLineView : public TfrxStretcheable {
    FRX_CLASS
    bool ArrowStart = false, ArrowEnd = false;

    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
    double SplitInto(double space, TfrxView&) override { return Width == 0 ? space : 0; }
};
