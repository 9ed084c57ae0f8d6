// The table in which an opening holds the articles of its hardware set, one row each: code, quantity, side, position.
// Placing fills it, the hardware drawing adds the positions, order files store it.
#pragma once

#include "platform/base/Literals.h"

#include <QString>
#include <functional>
#include <memory>

class TDataSet;
class TKSClientDataSet;

// The order of the rows.
inline const QString IndexSetFeronerie = u"Cod;CantitateInit;NrCrt;Latura;Referinta;Cota;CotaProcent;ID"_s;

// Returns a new table: open, empty, without change log.
std::unique_ptr<TKSClientDataSet> CreeazaTabelSetFeronerie();
// Returns a new table with the rows of another one; null for none.
std::unique_ptr<TKSClientDataSet> CopiazaTabelSetFeronerie(TKSClientDataSet* Sursa);

// Stands on the first row that passes the test; false, at the end of the table, when none does.
bool CautaRand(TDataSet& Randuri, const std::function<bool()>& Test);

// Stands on that article of the catalogue's hardware articles; false when there is none or the table is closed.
bool CautaArticol(TDataSet& Articole, const QString& Cod);

struct TInaltimeManerArticol { // the handle height that the catalogue gives an espagnolette or lock
    int Inaltime = -1;         // -1: no such article
    bool Fixa = false;         // the article allows no other
};
TInaltimeManerArticol InaltimeManerArticol(const TDataSet& Articol); // of the current row
TInaltimeManerArticol InaltimeManerArticol(TDataSet& Articole, const QString& Cod);
