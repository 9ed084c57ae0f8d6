// The list of a table's named indexes.
#include "platform/data/IndexDefs.h"

// Appends definitions without checking for duplicate names, of which IndexOf then finds the first;
// a reference that Add returned may dangle once another Add makes the vector grow.
TIndexDef& TIndexDefs::Add(const QString& name, const QString& fields, TSet<TIndexOption> options) {
    return Add(TIndexDef{name, fields, {}, {}, options});
}

TIndexDef& TIndexDefs::Add(const TIndexDef& def) { return FDefs.emplace_back(def); }

int TIndexDefs::IndexOf(const QString& name) const {
    for (int i = 0; i < Count(); ++i) {
        if (FDefs[std::size_t(i)].Name.compare(name, Qt::CaseInsensitive) == 0) return i;
    }
    return -1;
}

void TIndexDefs::Delete(int i) { FDefs.erase(FDefs.begin() + i); }
