// The filter panel's own touches on the grid.
#include "production/clientcore/desktop/KSDBGrid.h"

#include "platform/data/DataSet.h"
#include "platform/graphics/ColorQt.h"

#include <QPainter>

void TKSDBGrid::DrawColumnCell(const TGridCell& cell) {
    // A filled one-character text is a flag of this system; the mark shows it from afar.
    const TField* field = cell.Column.Field();
    if (field && field->Size() == 1 && KindOf(field->DataType()) == ckText && !field->DisplayText().isEmpty()) {
        QRect mark = cell.Rect;
        mark.setLeft(mark.right() - 4);
        cell.Painter.fillRect(mark, QColorDinTColor(clBlue));
    }
    TDBGrid::DrawColumnCell(cell);
}

void TKSDBGrid::DrawTitleCell(const TGridCell& cell) {
    TDBGrid::DrawTitleCell(cell);
    if (OnKSDrawTitleCell) OnKSDrawTitleCell(cell);
}

void TKSDBGrid::ColumnsPlaced() {
    if (OnResetFilterPositions) OnResetFilterPositions();
}
