// The pen of a canvas: what lines and outlines look like.
#pragma once

#include "platform/base/Color.h"

enum TPenStyle { psSolid, psDash, psDot, psDashDot, psDashDotDot, psClear };
enum TPenMode {
    pmCopy,
    pmNot,
    pmWhite
}; // pmNot inverts what lies beneath, pmWhite draws white; both hold for fills too

class TVCLPenEml {
public:
    TColor Color() const { return FColor; }
    void SetColor(TColor v) { FColor = v; }
    int Width() const { return FWidth; } // pixels
    void SetWidth(int v) { FWidth = v < 1 ? 1 : v > 10000 ? 10000 : v; }
    TPenStyle Style() const { return FStyle; }
    void SetStyle(TPenStyle v) { FStyle = v; }
    TPenMode Mode() const { return FMode; }
    void SetMode(TPenMode v) { FMode = v; }

    friend bool operator==(const TVCLPenEml&, const TVCLPenEml&) = default;

private:
    TColor FColor = clBlack;
    int FWidth = 1;
    TPenStyle FStyle = psSolid;
    TPenMode FMode = pmCopy;
};
