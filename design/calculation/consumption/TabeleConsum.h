// What a consumption run does to whole tables: it carries the user's changes over, merges a position's rows into the
// order's, corrects the order's quantities to what is bought and cut, and sums orders. All tables have the layout of the
// consumption or of the element consumption (TDateList::CreazaTabelConsum).
#pragma once

#include "design/definitions/Enumerari.h"

#include "platform/data/DataSet.h"

#include <map>

class TClientDataSet;
class TComandaCFU;

struct TTabeleConsum { // of an order or of one position
    TDataSet &Consum, &Elemente;
};

// ---- Changes by hand (TabeleConsum.cpp) ----
//
// The user changes the quantity of a single element or of an article's sum, or types a row in. A new run carries over by how
// much each quantity differed from the calculated one: for every position first those of its elements, then those of its
// sums. What is missing then waits for the end of the run, since final options and the codes of glass sheets come last, and so
// does a lowered sum that would come to nothing without them.
//
// What was taken out (set to 0) stays out, however much is calculated now. What was only lowered never comes to nothing: when
// no more is calculated than had been taken off, the calculated quantity counts, at most what was left. When an element is
// gone, what the user had taken off it is taken off no other one; what he had added to it is kept, unless it was an
// accessory's.

// Where panes lie now ("SubPozitie2"), by their window and by the number that they had in the last run. A pane that got other
// glass since has lost that number: it stands under its present one, below 0.
using TLocuriGeamuri = std::map<std::pair<int, int>, QString>;

struct TElementRamas { // an element that is missing so far
    TBookmark Rand;
    bool InSuma; // the sum of its article has its change
};

// The user has taken that piece out: its row of the element consumption, which may be closed, has the quantity 0. It is
// neither charged nor cut, and its steels go with it. Denumire: its name without colour, by which it is known when it had
// another code, as in another series.
bool PiesaEsteScoasa(TDataSet& Elemente, int PozitieFerUsa, int IDUnicProfil, const QString& Cod,
                     const QString& Denumire);
// Carries over the changed elements of a position, which is called Produs now. Where the old sum of their article has their
// change, the new one takes it as well, and the old one is left with what the user had changed in it alone. Returns the
// elements that are missing. Does nothing while the old tables are closed.
std::vector<TElementRamas> PreiaModificarileElementelor(const TTabeleConsum& Vechi, const TTabeleConsum& Partial,
                                                        int Pozitie, const QString& Produs,
                                                        const TLocuriGeamuri& Geamuri);
// Then carries over its changed sums. Returns those that wait for the end, and those that were taken out: some of their
// elements may have another article now.
std::vector<TBookmark> PreiaModificarileSumelor(TDataSet& Vechi, TDataSet& Partial, int Pozitie, const QString& Produs);
// At the end of the run, carries over what those two have returned.
void PreiaModificarileRamase(const TTabeleConsum& Vechi, const std::vector<TElementRamas>& Elemente,
                             const std::vector<TBookmark>& Sume, const TTabeleConsum& AleComenzii);

// ---- Merging (TabeleConsum.cpp) ----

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
