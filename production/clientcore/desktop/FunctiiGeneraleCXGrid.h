// How users left their grouping grids, kept in INI files: columns with order, width, grouping, sorting and sums.
#pragma once

#include <QString>

class TGroupGrid;

// A file without folder stands in the program's folder. Sizes are those of the panel that the grid fills, if it does.
void SalveazaSetariCXGrid(const TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime,
                          bool inaltime); // nothing but the size while the dataset is closed
void CitesteSetariCXGrid(TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime, bool inaltime);
