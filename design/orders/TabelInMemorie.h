// The layout of one of an order's small tables, as data.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

struct TTabelInMemorie {
    QString Nume{};
    std::vector<TFieldDef> Campuri{};
    QString Index{};       // "A;B"; empty: the order in which the rows came in
    bool CuJurnal = false; // changes are logged

    // Gives a closed table these fields and opens it empty.
    void Creeaza(TKSClientDataSet& tabel) const {
        tabel.SetName(Nume);
        for (const TFieldDef& camp : Campuri) tabel.FieldDefs().Add(camp);
        tabel.CreateDataSet();
        tabel.SetIndexFieldNames(Index);
        tabel.SetLogChanges(CuJurnal);
    }

    std::unique_ptr<TKSClientDataSet> Nou() const {
        auto tabel = std::make_unique<TKSClientDataSet>();
        Creeaza(*tabel);
        return tabel;
    }
};
