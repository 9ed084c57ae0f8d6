// Searches and cursors on tables that a catalogue may lack. A closed table, or none, holds nothing.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

// Stands on the first row with those values in the fields "A;B".
inline bool Cauta(TDataSet* tabel, const QString& campuri, const QVariantList& valori) {
    return tabel && tabel->Active() && tabel->Locate(campuri, valori);
}

// Makes a cursor of its own on all rows of the table, without filter; in an order when fields are named. It is closed
// when the table is.
inline void CloneazaTabel(TKSClientDataSet& cursor, TClientDataSet& tabel, const QString& ordine = {}) {
    cursor.Close();
    if (!tabel.Active()) return;
    cursor.CloneCursor(tabel, true);
    if (!ordine.isEmpty()) cursor.SetIndexFieldNames(ordine);
}
