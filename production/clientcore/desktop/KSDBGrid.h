// The grid inside the filter panel: marks one-character flags and tells the panel where its columns stand.
#pragma once

#include "platform/desktop/DBGrid.h"

class TKSDBGrid : public TDBGrid {
public:
    using TDBGrid::TDBGrid;

    std::function<void()> OnResetFilterPositions; // columns moved, resized, shown, hidden or scrolled sideways
    std::function<void(const TGridCell&)> OnKSDrawTitleCell; // after the title's own drawing

protected:
    void DrawColumnCell(const TGridCell& cell) override;
    void DrawTitleCell(const TGridCell& cell) override;
    void ColumnsPlaced() override;
};
