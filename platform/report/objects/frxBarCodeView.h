// A bar code or a two-dimensional code, drawn as vectors. The modules come from libzint.
#pragma once

#include "platform/report/objects/frxView.h"

class TfrxBarCodeView : public TfrxView {
public:
    explicit TfrxBarCodeView(bool twoDimensional = false);
    static const TfrxClass& StaticClass();
    static const TfrxClass& Class2D(); // "TfrxBarcode2DView"
    const TfrxClass& Class() const override { return FTwoDimensional ? Class2D() : StaticClass(); }

    QString BarType; // "bcCode128", "bcCodeQR" …
    QString Text = u"12345678"_s, Expression;
    double Zoom = 1; // pixels for a module; of a two-dimensional code: for a pixel of PixelSize
    double WideBarRatio = 2;
    bool ShowText = true, CalcCheckSum = false, AutoSize = true;
    int Rotation = 0; // 0, 90, 180 or 270
    TfrxHAlign HAlign = haLeft;
    int PixelSize = 4, QuietZone = 0; // of two-dimensional codes; the zone in modules
    QString ErrorLevels;              // of QR codes: "ecL", "ecM", "ecQ", "ecH"

    void GetData() override; // raises for a text that the code cannot hold
    QString* RowText() override { return &Text; }
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;

private:
    struct TSymbol;
    TSymbol Encode() const;
    void FitTo(const TSymbol& symbol);
    void DrawSymbol(const TSymbol& symbol);
    double TextHeight() const { return ShowText ? Font.Pixels() + 3 : 0; }
    bool Upright() const { return std::abs(Rotation % 180) == 90; }

    bool FTwoDimensional;
};
