// The brush of a canvas: what fills areas and the boxes behind texts.
#pragma once

#include "platform/base/Color.h"

#include <QImage>
#include <QPoint>

enum TBrushStyle { bsSolid, bsClear, bsHorizontal, bsVertical, bsFDiagonal, bsBDiagonal, bsCross, bsDiagCross };

class TVCLBrushEml {
public:
    TColor Color() const { return FColor; }
    void SetColor(TColor v) { FColor = v, FImagine = {}; } // leaves the style
    TBrushStyle Style() const { return FStyle; }
    void SetStyle(TBrushStyle v) { FStyle = v, FImagine = {}; }
    int Alpha() const { return FAlpha; } // 0 to 255; only canvases of the kind ldtImage32 look at it
    void SetAlpha(int v) { FAlpha = v < 0 ? 0 : v > 255 ? 255 : v; }

    // The picture that fills take instead of the colour; null: none. Set through the canvas.
    const QImage& Imagine() const { return FImagine; }

private:
    friend class TVCLCanvasEml;
    TColor FColor = clWhite;
    TBrushStyle FStyle = bsSolid;
    int FAlpha = 255;
    QImage FImagine;
    QPoint FOrigineImagine; // the canvas's pixel where the tiling starts
};
