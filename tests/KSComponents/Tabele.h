// Small tables for the tests of the dataset routines.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/data/Filter.h"

#include <string>
#include <vector>

inline void Adauga(TDataSet& ds, const QVariantList& valori) {
    ds.Append();
    for (int i = 0; i < valori.size(); ++i) ds.Fields(i).SetValue(valori[i]);
    ds.Post();
}

// The view's rows, fields joined by "|", Null as "-".
inline std::vector<std::string> Randuri(TDataSet& ds) {
    std::vector<std::string> randuri;
    for (TBookmark rand : ds.VisibleRows()) {
        QStringList valori;
        for (int i = 0; i < ds.FieldCount(); ++i) valori += ds.Row(rand).IsNull(i) ? u"-"_s : ds.Row(rand).AsString(i);
        randuri.push_back(valori.join('|').toStdString());
    }
    return randuri;
}
