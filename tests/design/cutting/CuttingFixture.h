// An engine of its own for each test, with an empty order and short ways to change the catalogue.
#pragma once

#include "containers/BazaDateCDS.h"
#include "design/localdb/settings/SetariNV.h"
#include "tests/design/cutting/CuttingList.h"
#include "tests/design/support/TestAccessories.h"

// Ties a test's catalogue, settings and order to one engine, so that a change made through them
// reaches the next TCuttingList on that order. The constructor selects the series Sigma 60 before
// the test begins.
class Cutting : public testing::Test {
protected:
    Cutting() { Catalogue.SeteazaSerie(u"Sigma 60"_s); }

    // Changes all rows with that code.
    static void Set(TDataSet& table, const QString& code, const QString& column, const QVariant& value) {
        for (const TBookmark row : table.VisibleRows()) {
            table.GotoBookmark(row);
            // Going on instead of stopping lets rows that share the code all be changed.
            if (table.FieldByName(u"Cod_Mag"_s).AsString() != code) continue;
            table.Edit();
            table.FieldByName(column).SetValue(value);
            table.Post();
        }
    }
    void SetProfile(const QString& code, const QString& column, const QVariant& value) {
        Set(Catalogue.cdsProfile, code, column, value);
    }
    void AddAccessory(const QString& name, double quantity, double x, double y = 0) {
        ::AddAccessory(*Order->FAccesorii, name, quantity, x, y);
    }
    TLines Top(const QString& columns) const { return TCuttingList(*Order).Rows(columns, u"PozProfil='Sus'"_s); }

    // The order of declaration matters: Catalogue, Settings and Order are taken from the engine,
    // and Order is destroyed before it.
    TTestEngine Engine;
    TBazaDateCDS& Catalogue = *Engine->TabConsDeb();
    TSetariNV& Settings = *Engine->SetariNV();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
};
