// Shared by the sources of TDataSet.
#pragma once

#include "platform/data/DataPacket.h"
#include "platform/data/DataSet.h"
#include "platform/data/DataSource.h"
#include "platform/data/Filter.h"
#include "platform/data/SharedRows.h"

// The fields that a text "A;B" names. Callers use few texts again and again.
struct TDataSet::TFieldList {
    QString Names;
    std::vector<int> Places;
    QString Missing; // the first name that no field has
    mutable bool Told = false;
};

// Calculated fields: their values by row, made when first read after the row changed. Those of a row being edited stand
// with its edit.
struct TDataSet::TCalculated {
    std::vector<std::unique_ptr<TColumn>> Columns;
    std::vector<bool> Rows; // whose values are good
    bool EditGood = false;
    bool Running = false;

    void Forget(TRow row) {
        EditGood = false;
        if (row < Rows.size()) Rows[row] = false;
    }
};
