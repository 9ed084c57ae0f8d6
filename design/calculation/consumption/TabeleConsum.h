// What a consumption run does to whole tables: it carries the user's changes over, merges a position's rows into the
// order's, corrects the order's quantities to what is bought and cut, and sums orders. All tables have the layout of the
// consumption or of the element consumption (TDateList::CreazaTabelConsum).
#pragma once

#include "design/definitions/Enumerari.h"

#include "platform/data/DataSet.h"

class TClientDataSet;
class TComandaCFU;

// ---- Merging (TabeleConsum.cpp) ----

// The user has taken that piece out: its row of the element consumption, which may be closed, has the quantity 0. It is
// neither charged nor cut, and its steels go with it.
bool PiesaEsteScoasa(TDataSet& Elemente, int PozitieFerUsa, int IDUnicProfil, const QString& Cod);
// Carries over what the user had changed in single elements of that position: to the element's fresh row, which may have
// another colour now, and to the sum of its article, if he had changed the sum too. A piece that he took out is never in the
// sum; when there is no such piece any more, none is taken out for it. The old rows lose what was carried over, so that the
// routines below don't do it again. Does nothing while they are closed.
void PreiaModificarileElementelor(TDataSet& ElementeVechi, TDataSet& ConsumVechi, TDataSet& Elemente, TDataSet& Consum,
                                  int Pozitie);
// Adds to the fresh rows what the user had changed in the old rows of that position, and keeps the rows that he typed in.
// Returns the changed rows whose article is not there: it may still come, as the code of a glass sheet or from a final
// option. Does nothing while the old table is closed. Produs: what the position is called now.
std::vector<TBookmark> PreiaModificarileDin(TDataSet& Vechi, TDataSet& Partial, int Pozitie, const QString& Produs);
// Does the same for those rows once the order's table is complete. An article with a new code is known by its name, one in
// another colour by its name without colour. Of an article that is no longer calculated only what the user had added is
// kept; of an accessory, which is gone, nothing.
void PreiaModificarileRamase(TDataSet& Vechi, const std::vector<TBookmark>& Randuri, TDataSet& AlComenzii);
// Moves the rows that have a quantity, and those of accessories, into the order's table.
void MutaRandurile(TClientDataSet& Partial, TDataSet& AlComenzii);
// Appends a row with the values of the source's current one, field by field in their order, and leaves it unposted.
void AdaugaCopie(TDataSet& Destinatie, const TDataSet& Sursa);
// Posts the running edit. When the table already has a row of that position, category and code, that row takes the
// quantities instead and the edit is dropped: then it returns false.
bool PosteazaSauAduna(TDataSet& Consum);
// Deletes the rows of the position from both tables of the order.
void StergeConsumPozitie(TComandaCFU& Comanda, int Pozitie);
// Deletes the element rows of a panel's member. The panel's consumption sums those of its members: what the user changed in
// the deleted ones leaves it too.
void StergeConsumMembru(TComandaCFU& Comanda, int Membru);
// Fills the price-per-category table of every window and panel from the order's element consumption.
void CalculeazaPretPerCategorie(TComandaCFU& Comanda);

// ---- Order-wide corrections, in the order in which they run (CorectiiConsum.cpp) ----

// Match the quantities to the bars and sheets that the optimisation used. The second moves glass to the codes of its
// sheets, and throws EMesajUtilizator for a sheet with the code of its glass.
void AplicaPierderileProfile(TComandaCFU& Comanda, TDataSet& PierderiProfile);
void AplicaPierderileGeam(TComandaCFU& Comanda, TDataSet& PierderiGeam);
// Round up: to whole bars, to the minimum order quantity, to whole packages.
void RotunjesteConsumulOptiLaBara(TComandaCFU& Comanda);
void AjusteazaConsumulLaMinOrderQty(TComandaCFU& Comanda);
void RotunjesteConsumulInSusLaImpachetarePerComanda(TComandaCFU& Comanda);

// ---- Summing orders (ConsumInsumat.cpp) ----

struct TReguliInsumare {
    double Dubiu = 1;           // multiplies quantities and pieces
    bool StrictDupaCod = false; // one row for a code, whatever its category, price and name
    TModInsumareElemente Mod = mnfuToate;
    QString CampuriPtNeinsumare{}; // further fields, joined by commas, that keep rows apart
};
// Adds the order's element rows to the summed table, which is ordered by "OrdineCat;Cod_Mag". Rows of one code that must
// stay apart get the codes "X_1", "X_2".
void AdaugaComandaLa_cdsConsum(TComandaCFU& Com, TDataSet& cdsConsum, const TReguliInsumare& Reguli);
