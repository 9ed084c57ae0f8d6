// Distances inside the grid's cells, shared by its sources.
#pragma once

#include <QFont>
#include <QFontMetrics>

constexpr int CellGutter = 3;     // free at both sides of what handlers draw into, so that filled cells stand apart
constexpr int CellMargin = 2;     // from there to the text
constexpr int SortMarkWidth = 22; // at the right of a title

inline QFont TitleFont(QFont font) {
    font.setWeight(QFont::DemiBold);
    return font;
}
