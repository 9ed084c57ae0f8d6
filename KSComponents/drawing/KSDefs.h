// Margins of a drawing or panel, in pixels.
#pragma once

#include <QString>

struct TNVBorder {
    int Left = 0, Right = 0, Top = 0, Bottom = 0;

    static TNVBorder Create(int left, int right, int top, int bottom) { return {left, right, top, bottom}; }
    static TNVBorder Create(int toate) { return {toate, toate, toate, toate}; }
    static TNVBorder Create(const QString& text); // "5 5 10 0", in this order; a missing or bad part is 0
    QString AsString() const;                     // the same form

    int Width() const { return Left + Right; }
    int Height() const { return Top + Bottom; }
    bool operator==(const TNVBorder&) const = default;
};
