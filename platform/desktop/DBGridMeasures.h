// Distances inside the grid's cells, shared by its sources.
#pragma once

#include <QFont>
#include <QFontMetrics>
#include <QRect>

constexpr int CellGutter = 3;     // free at both sides of what handlers draw into, so that filled cells stand apart
constexpr int CellMargin = 2;     // from there to the text
constexpr int SortMarkWidth = 22; // at the right of a title

// The part of a cell that is drawn into and clicked on, without gutters and lines.
inline QRect InsideOfCell(const QRect& cell) { return cell.adjusted(CellGutter, 0, -CellGutter - 1, -1); }

inline QFont TitleFont(QFont font) {
    font.setWeight(QFont::DemiBold);
    return font;
}
