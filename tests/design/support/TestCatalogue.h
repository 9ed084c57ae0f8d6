// Short ways to change the catalogue of a test plant, for the engines that start afterwards.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/Check.h"
#include "tests/design/support/TestEngine.h"

// Edits tables of a test plant's container by field name. Each helper hands a function to
// ChangeTable, which opens the table, runs the function and saves the result. The function brings
// the table to a row, puts it into edit or append state and leaves the rest to PostValues, which
// sets the fields and posts. PostValues therefore needs a table that is already in one of those
// states.
inline void PostValues(TDataSet& table, const TPerechi& values) {
    for (const auto& [name, value] : values) table.FieldByName(name).SetValue(value);
    table.Post();
}

// Writes the values into the first row with that key. REQUIRES such a row.
inline void ChangeRow(const TTestPlant& plant, const QString& file, const TNVNameValuePair& key,
                      const TPerechi& values) {
    plant.ChangeTable(file, [&](TKSClientDataSet& table) {
        // Locate also moves the table to the row found, which is the row that Edit then opens.
        NV_CHECK(table.Locate(key.Name, key.Value));
        table.Edit();
        PostValues(table, values);
    });
}

// Gives every row the same values; an empty table stays as it is.
inline void ChangeAllRows(const TTestPlant& plant, const QString& file, const TPerechi& values) {
    plant.ChangeTable(file, [&](TKSClientDataSet& table) {
        for (table.First(); !table.Eof(); table.Next()) {
            table.Edit();
            PostValues(table, values);
        }
    });
}

inline void ReplaceRows(const TTestPlant& plant, const QString& file, const std::vector<TPerechi>& rows) {
    plant.ChangeTable(file, [&](TKSClientDataSet& table) {
        // The old rows go first, so an empty list of rows leaves an empty table.
        table.EmptyDataSet();
        for (const TPerechi& row : rows) {
            table.Append();
            PostValues(table, row);
        }
    });
}

// Changes each row with that code, and nothing at all if no row has it; unlike ChangeRow, it does
// not check for a match.
inline void ChangeProfile(const TTestPlant& plant, const QString& code, const TPerechi& values) { // of Sigma 60
    plant.ChangeTable(u"S60Profile.cds"_s, [&](TKSClientDataSet& table) {
        for (table.First(); !table.Eof(); table.Next()) {
            if (table.FieldByName(u"Cod_Mag"_s).AsString() != code) continue;
            table.Edit();
            PostValues(table, values);
        }
    });
}
