// Prepares the columns of the tracking grids and lets the tracking base paint their cells.
#include "production/clientcore/desktop/GriduriUrmarire.h"

#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/graphics/ColorQt.h"
#include "production/clientcore/NVTalvikWatchBaza.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QFontMetrics>

namespace {

// Dresses a grid's columns with what the tracking base says about their fields, and hands the
// painting of cells and titles over to that base. The two painting functions only install
// handlers, which run whenever the grid paints. The two column functions work once on the columns
// that exist at the call, so they are needed again after the columns are rebuilt.
void SeteazaTitlu(TGridColumn& coloana, const QString& titlu) {
    coloana.SetTitle(titlu);
    if (TField* camp = coloana.Field()) camp->SetDisplayLabel(titlu);
}

int LatimeCuTitlu(const TDBGrid& grid, const QString& titlu) {
    QFont font = grid.font();
    font.setBold(true);
    return QFontMetrics(font).horizontalAdvance(titlu) + 16;
}

} // namespace

void PicteazaOferte(TDBGrid& grid, const TNVTalvikWathBaza& baza) {
    grid.OnDrawColumnCell = [&baza, &grid](const TGridCell& celula) {
        baza.DeseneazaCampListaOferte(celula.Painter, *grid.DataSet(), celula.Column.FieldName(), celula.Rect);
    };
}

void PicteazaElemente(TDBGrid& grid, const TNVTalvikWathBaza& baza, bool pentruFerestre) {
    // Asked for at each painting, so that a changed palette shows without installing the handlers
    // again.
    const auto fundal = [&grid] { return TColorDinQColor(grid.palette().color(QPalette::Base)); };
    grid.OnDrawTitleCell = [&baza, &grid, fundal](const TGridCell& celula) {
        if (grid.DataSet())
            baza.DeseneazaTitluElement(celula.Painter, *grid.DataSet(), celula.Column.FieldName(), celula.Rect,
                                       fundal());
    };
    grid.OnDrawColumnCell = [&baza, &grid, fundal, pentruFerestre](const TGridCell& celula) {
        if (grid.DataSet())
            baza.Deseneaza_Preview_2_PosturiDrawColumnCell(celula.Painter, *grid.DataSet(), celula.Column.FieldName(),
                                                           celula.Rect, pentruFerestre, fundal());
    };
}

void SeteazaColoaneFinale(TDBGrid& grid, const TNVTalvikWathBaza& baza) {
    for (int i = 0; i < grid.ColumnCount(); ++i) {
        TGridColumn& coloana = grid.Column(i);
        const QString titlu = baza.TitluCampFinal(coloana.FieldName());
        if (titlu.isEmpty()) continue;
        // Compared before SeteazaTitlu, which also changes the label of the field that the default
        // width is asked for. A width that differs from the default counts as the user's and
        // stays; otherwise the column is fitted to its bold title and 16 pixels.
        const bool latimeaUtilizatorului = coloana.Width() != LatimeImplicitaColoana(grid, coloana.Field());
        SeteazaTitlu(coloana, titlu);
        if (!latimeaUtilizatorului) coloana.SetWidth(LatimeCuTitlu(grid, titlu));
    }
}

void SeteazaColoanePosturi(TDBGrid& grid, const TNVTalvikWathBaza& baza) {
    if (!grid.DataSet() || !grid.DataSet()->Active()) return;
    for (int i = 0; i < grid.ColumnCount(); ++i) {
        const auto coloana = baza.ColoanaElement(grid.Column(i).FieldName());
        if (coloana.Titlu) SeteazaTitlu(grid.Column(i), *coloana.Titlu);
        // Only hides: a column that the base wants visible is not shown again if it was hidden
        // before.
        if (!coloana.Vizibil) grid.Column(i).SetVisible(false);
    }
}
