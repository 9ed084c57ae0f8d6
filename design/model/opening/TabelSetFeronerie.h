// The table in which an opening holds the articles of its hardware set, one row each: code, quantity, side, position.
// Placing fills it, the hardware drawing adds the positions, order files store it.
#pragma once

#include "platform/base/Literals.h"

#include <QString>
#include <memory>

class TKSClientDataSet;

// The order of the rows.
inline const QString IndexSetFeronerie = u"Cod;CantitateInit;NrCrt;Latura;Referinta;Cota;CotaProcent;ID"_s;

// Returns a new table: open, empty, without change log.
std::unique_ptr<TKSClientDataSet> CreeazaTabelSetFeronerie();
// Returns a new table with the rows of another one; null for none.
std::unique_ptr<TKSClientDataSet> CopiazaTabelSetFeronerie(TKSClientDataSet* Sursa);
