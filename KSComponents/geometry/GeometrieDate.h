// Geometry on rows of tables, apart from Geometrie.h so that the geometry knows no datasets.
#pragma once

class TDataSet;

// The point lies in the polygon of the integer fields "X0", "Y0", "X1", "Y1" ... of the current row, read until a field
// is missing or null, at most 100 vertices; the border counts as inside. False with fewer than 3 vertices.
bool PunctInPoligonDinCampuriXY(TDataSet& ds, double x, double y);
