// What a consumption run does to whole tables: it carries the user's changes over, merges a position's rows into the
// order's, corrects the order's quantities to what is bought and cut, and sums orders. All tables have the layout of the
// consumption or of the element consumption (TDateList::CreazaTabelConsum).
#pragma once

#include "design/definitions/Enumerari.h"

#include "platform/data/DataSet.h"

class TClientDataSet;
class TComandaCFU;

// ---- Merging (TabeleConsum.cpp) ----

struct TTabeleConsum { // of an order or of one position
    TDataSet &Consum, &Elemente;
};
// A changed element that a position's fresh rows lack. It may still come, as the code of a glass sheet or from a final option.
struct TElementRamas {
    TBookmark Rand;
    bool InSuma; // the user had changed the sum of its article too
};

// The user has taken that piece out: its row of the element consumption, which may be closed, has the quantity 0. It is
// neither charged nor cut, and its steels go with it. Denumire: its name without colour, by which it is known when it had
// another code, as in another series.
bool PiesaEsteScoasa(TDataSet& Elemente, int PozitieFerUsa, int IDUnicProfil, const QString& Cod,
                     const QString& Denumire);
// Carries over what the user had changed in single elements of that position: to the element's fresh row, whose article may
// be another one now, and to the sum of that article. The old sums lose it, so that they keep only what he had changed in
// them alone. Keeps the rows that he typed in. Returns the elements that are not there. Does nothing while the old tables
// are closed. Produs: what the position is called now.
std::vector<TElementRamas> PreiaModificarileElementelor(const TTabeleConsum& Vechi, const TTabeleConsum& Partial,
                                                        int Pozitie, const QString& Produs);
// Then does the same for the sums. Returns the changed rows whose article is not there, and those that he had taken out: some
// of their elements may have another article now.
std::vector<TBookmark> PreiaModificarileDin(TDataSet& Vechi, TDataSet& Partial, int Pozitie, const QString& Produs);
// Carries the changes over that were left, once the order's tables are complete. What the user had taken off an element that
// is gone is taken off no other one; what he had added is kept, unless it was an accessory's.
void PreiaModificarileRamase(const TTabeleConsum& Vechi, const std::vector<TElementRamas>& Elemente,
                             const std::vector<TBookmark>& Randuri, const TTabeleConsum& AleComenzii);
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
