// The steps that opening, saving, registering and splitting orders share.
#pragma once

#include "design/engine/offers/RandSQL.h"

class IGenericProgressBar;
class TNVEngine;

// What stores one order, to be run in one transaction while the order exists.
struct TSalvarePregatita {
    std::vector<TInstructiuneSQL> Instructiuni; // none for an order that lives in a file
    std::function<void()> Inainte{}, Dupa{};    // what else is checked and written; the second may be empty

    void Executa(TSqlConnection& con) const;
};

// Saves the order with a line in the log of actions, inside the running transaction if there is one. Returns false, after a
// message, when it may not be saved.
bool ScrieComanda(TComandaCFU& cfu, const TOptiuniSalvareComanda& optiuni, IGenericProgressBar* prog);

struct TCoduriLaSalvare {
    std::optional<QString> Refuz{};   // why the order can't be stored; nothing when it can
    std::function<void()> Verifica{}; // see GenereazaCoduriLaSalvare
};

// Gives element codes to what has none. In production the codes in use stay, and no order takes those of another one of
// the same offer.
// esteCopie: the order takes the stored offer's place, as an older version of it always does. What both have keeps its code
// there.
//
// Refuses when an element has got more pieces than there are free codes behind its own, and when no file tells which code an
// element of the copy has. Else returns a check, empty when no code is new, that must come first in the transaction that
// stores the order: until its end no other user can pass the check for the same offer. It throws EMesajUtilizator when one has
// changed the codes since.
TCoduriLaSalvare GenereazaCoduriLaSalvare(TComandaCFU& comanda, bool esteCopie = false);

// Returns false, after a message, when the offer's row has a mark that the current user may not write over.
bool MarcajelePermitModificarea(TComandaCFU& cfu);
// Runs the offer report for the offer's total, where the engine has a report runner, and shows its message. Returns false
// when the report gave no total.
bool CalculeazaTotalulDinRaport(TComandaCFU& cfu);

// Returns the assignments that move the file of an offer into its history; ":DataModificare1" is that file's date.
QString AtribuiriIstoric();
QByteArray ConsumArhivat(TComandaCFU& cfu);        // its consumption per element, as "Comenzi" stores it
QString ObservatiePreturi(const TComandaCFU& cfu); // its totals, for the log of actions
// Writes a line about the order into the log of actions.
void InregistreazaActiunea(const QString& actiune, const TComandaCFU& cfu, int codUnicOferta, int codUnicComanda,
                           const QString& obs);

bool AreOferta(TDateLoc& dateLoc, const QString& tabel, const QString& idUnicOferta); // the table has a row of it
// Writes the offer's row as it is, so that others who do the same wait until the running transaction ends.
void TineOferta(TDateLoc& dateLoc, const QString& tabelOferte, const QString& idUnicOferta);
QStringList TabeleleComenzilor(TDateLoc& dateLoc); // "Comenzi", and those of the orders executed in the last years
QByteArray FisierulOfertei(TDateLoc& dateLoc, const QString& tabelOferte, const QString& idUnicOferta); // empty: none
// Returns the question whether an offer stands in the production database; empty when the engine has none.
std::function<bool(const QString&)> OfertaExistaInTalvik(const TNVEngine& engine);
