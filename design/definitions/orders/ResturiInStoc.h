// The remnants of the cutting optimisation as the stock's tables and the stored plans hold them: what the design engine and
// the server of the handhelds share. Counts change in the database, by one piece and one statement.
#pragma once

#include "design/definitions/orders/OptiProfileBaza.h"

#include <optional>

class TSqlConnection;

struct TRestInStoc { // named by its own number, else by its row of the stock; 0 for none
    qint64 IDRest = 0, ID = 0;
};

int NrStoculResturilor(const TListaProfile& lista); // the number of the table that the list's remnants came from

// Takes one piece away. A row that held more stays, free for others. Returns false when the stock has no such remnant.
bool ScoateRestul(TSqlConnection& con, const QString& tabelStoc, TRestInStoc rest);

// Returns the newest plan that was cut from one of these remnants, as "7 (12.2026)"; nothing while no plan was.
std::optional<QString> OptimizareaCareAFolosit(TSqlConnection& con, int nrStoc, std::vector<TRestInStoc> resturi);
