// The rows of a table that one user changes in a grid while others work on it too.
#pragma once

#include "platform/sql/SqlQuery.h"

class TRanduriEditate : public TSqlQuery {
public:
    using TSqlQuery::TSqlQuery;
    // Asked before each change of the server's; raises to refuse it.
    std::function<void(const TRowChange&)> InainteDeScriere;

protected:
    void WriteChange(TRowChange& schimbare) override; // tells in the user's language that the row is gone
};

void RefuzaRandulNou(TDataSet& ds); // the AfterInsert of a list whose grid would let the user add rows
