// Accessories in listings: as rows of an accessory table, as lines in the row of their position, and as entries of the
// list from which report objects draw them by script.
#pragma once

#include <QString>

class TAccesorii;
class TDataSet;
class TFereastraUsa;
class TRandListare;

struct TListareAccesorii {
    bool FaraPreturi = false;
    bool IncludeExcluseDinComanda = false; // those are listed without prices
    bool FaraLivratePeFer = false;         // leaves out those delivered fitted on the window
    QString FiltruGreutate{};              // passes the consumption rows that count for the weight
};

// Appends a row for each listed accessory. One that the order's consumption lacks is reported and left out.
void AdaugaAccesoriiInTabel(TDataSet& Table, TAccesorii& Accesorii, const QString& Produs,
                            const TListareAccesorii& Mod);

// Write the "Acc_" columns, a line for each accessory: all of a list with their own names; those that belong to a
// window with translated names.
void CompleteazaAccesoriiFisaMontaj(const TRandListare& Rand, TAccesorii& Accesorii);
void CompleteazaAccesoriiFerUsa(const TRandListare& Rand, TFereastraUsa& Fer);

// Returns the catalogue's accessories, standing on the one of that name; null when there is none.
const TDataSet* AccesoriuDinCatalog(const TRandListare& Rand, const QString& Denumire);
bool EsteAccesoriuCuScript(const TDataSet& CatalogRow);
// Adds the accessory to TDefinitiiRapoarte::ListaAccScript and returns its index there.
int AdaugaAccesoriuCuScript(TAccesorii& Accesorii, int IndexAcc, const TDataSet& CatalogRow);
