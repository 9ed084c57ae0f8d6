// Which colours of a series may be offered, and what a base colour does to the colours applied on it.
//
// A row of a colour table may be offered when it has a name, is not hidden (ExVizualizare) and stands in the accepted
// names, one a line; none: all.
#pragma once

#include <QString>

class TDataSet;
struct TCuloareSimplu;

// Stands on the colour; whether it may be offered in these zones. An empty name always may, a closed table offers
// nothing.
bool LocateCuloareVizibila(TDataSet& culori, const QString& culoare, const QString& acceptate,
                           const QString& zoneOfertare);
// Filters by the zones, where the table has them, and stands on the first colour offered; whether there is one.
bool PozitioneazaPrimaCuloareVizibila(TDataSet& culori, const QString& acceptate, const QString& filtruZone);

// Clears the applied colours that the base colour does not take and replaces those that may not be offered by the first
// that may. An unknown base colour changes nothing.
void CompleteazaCuloareDupaTipCuloriApl(TCuloareSimplu& culoare, TDataSet& culori, TDataSet& culoriApl,
                                        const QString& acceptateFlt, const QString& acceptateExt,
                                        const QString& acceptateInt);
