// Filter texts that pick the rows of a model object out of a consumption table, the weights of such rows, conditions
// that pick orders out of the database, and the two listing tables whose columns depend on an order's variables.
//
// Rows are keyed by "Pozitie" and "SubPozitie": "F" and three digits for a window, "A" and three for an accessory, "P"
// for a panel's own rows; "SubPozitie2" adds "R" and two digits for a frame ring.
#pragma once

#include "design/definitions/orders/DatePozitie.h"

#include <QString>
#include <vector>

class TAccesorii;
class TClientDataSet;
class TComandaCFU;
class TDataSet;
class TObjComanda;
class TPanou;
class TRama;

struct TPozitieSubPozitie {
    QString Pozitie;    // of a panel's member: the panel's
    QString SubPozitie; // "F000" for a window alone, "F002" for a member, empty for a panel
};
TPozitieSubPozitie Pozitie_SubPozitie_Obj(const TObjComanda& Obj); // throws for any other kind of object

enum TElementeConsum { // bits
    ecPropriu = 1,     // the object's own rows
    ecTermopane = 2,
    ecSprosuri = 4,
    ecProfileSup = 8,
    ecPanou = 16 // the panel's own rows
};
QString FiltruPozitieSubPozitie(const TObjComanda& Obj, int Elemente); // "1=0" without a bit
QString FiltruPozitieSubPozitiiPFLS(const TObjComanda& Obj);           // everything but accessories
QString FiltruPanouSubPozitiiPFLS(const TPanou& Panou);                // and without glass
QString FiltruPanouInclusInComanda(const TPanou& Panou); // of those, what the panel's order includes of it
QString FiltruRamaSubPozitie2(TRama& Rama);
QString FiltruAccesoriiPozitie(const TAccesorii& Acc, int Index); // a negative index: all of the list
QString FiltruCategoriiDinCoduri(TDataSet& Categorii);            // by its column "Cod"; empty without rows

// Kilograms without the loss allowance: of the current row; of all rows; of those that pass a filter, which is switched
// off afterwards.
double GreutateKgRandConsum(const TDataSet& Consum);
TGreutateTermen GreutateKgConsum(TDataSet& Consum);
TGreutateTermen GreutateKgConsumFiltrat(TDataSet& Consum, const QString& Filtru);

// SQL conditions on "CodUnic" and on "IDUnicOferta"; empty without values. The second throws for an invalid id.
QString FiltruCodUnicComenzi(const std::vector<TComandaCFU*>& Comenzi);
QString FiltruIDUnicOferta(const std::vector<TComandaCFU*>& Comenzi);

// The list that holds the object's accessories: for a panel's member the panel's.
TAccesorii* AccesoriiFereastraSauPanou(const TObjComanda* Obj);

// Define the table anew, with columns for the markup variables of the positions, of the accessories; open and empty.
void CreeazaTabelOfertaListare(TComandaCFU& Comanda, TClientDataSet& cds);
void CompleteazaTabelAccesoriiProdus(const std::vector<TComandaCFU*>& Comenzi, TClientDataSet& cds);
