// Formatted text in RTF, with expressions in brackets. An expression whose value is RTF itself comes in with its formats.
#pragma once

#include "platform/report/objects/frxStretcheable.h"

class TfrxTextLayout;

class TfrxRichView : public TfrxStretcheable {
    FRX_CLASS
    QString Rtf; // the template's bytes, one character each; a text that is no RTF is printed in the view's font
    double GapX = 2, GapY = 1;
    bool AllowExpressions = true;
    QString ExpressionDelimiters = u"[,]"_s;
    int FirstLine = 0, LineCount = -1; // the part shown after a split; -1: to the end

    void GetData() override;
    double CalcHeight() override;
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
    QString* RowText() override { return &Rtf; }
    double SplitInto(double space, TfrxView& rest) override;

    TfrxTextLayout Layout() const; // the lines shown
};
