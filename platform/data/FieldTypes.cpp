// Field types by kind, and the list of a table's field definitions.
#include "platform/data/FieldTypes.h"

#include <algorithm>

// Sorts field types into the kinds of value held in memory and keeps the ordered list of a table's
// field definitions. All ways of adding end in one insertion that keeps calculated fields at the
// end, and StoredCount relies on that when it counts back from there.
TCellKind KindOf(TFieldType type) {
    switch (type) {
    case ftUnknown: return ckNone;
    case ftString:
    case ftWideString:
    case ftFixedChar:
    case ftFixedWideChar:
    case ftGuid:
    case ftMemo:
    case ftWideMemo: return ckText;
    case ftShortint:
    case ftByte:
    case ftSmallint:
    case ftWord:
    case ftInteger:
    case ftLongWord:
    case ftLargeint:
    case ftAutoInc:
    case ftBoolean: return ckWhole;
    case ftFloat:
    case ftSingle:
    case ftCurrency:
    case ftBCD:
    case ftDate:
    case ftTime:
    case ftDateTime:
    case ftTimeStamp: return ckReal;
    case ftBlob:
    case ftGraphic:
    case ftVarBytes:
    case ftBytes: return ckBytes;
    }
    return ckNone;
}

bool IsMemoType(TFieldType type) { return type == ftMemo || type == ftWideMemo; }

bool IsBlobType(TFieldType type) { return IsMemoType(type) || type == ftBlob || type == ftGraphic; }

bool IsDateType(TFieldType type) {
    return type == ftDate || type == ftTime || type == ftDateTime || type == ftTimeStamp;
}

bool IsWideTextType(TFieldType type) { return type == ftWideString || type == ftFixedWideChar || type == ftWideMemo; }

TFieldDef& TFieldDefs::Add(const QString& name, TFieldType type, int size, bool required) {
    return Add(TFieldDef{name, type, size, 0, required, false});
}

TFieldDef& TFieldDefs::Add(const TFieldDef& def) {
    // A stored field goes in front of the calculated ones: with A, B and calculated C, a new D
    // gets place 2 and C moves to 3. The returned reference holds only until the list changes
    // again.
    return *FDefs.insert(def.Calculated ? FDefs.end() : FDefs.begin() + StoredCount(), def);
}

TFieldDef& TFieldDefs::AddCalculated(const QString& name, TFieldType type, int size) {
    return Add(TFieldDef{name, type, size, 0, false, true});
}

int TFieldDefs::StoredCount() const {
    int n = Count();
    while (n > 0 && FDefs[std::size_t(n) - 1].Calculated) --n;
    return n;
}

int TFieldDefs::IndexOf(const QString& name) const {
    for (int i = 0; i < Count(); ++i) {
        if (FDefs[std::size_t(i)].Name.compare(name, Qt::CaseInsensitive) == 0) return i;
    }
    return -1;
}

// Needs a place from 0 to Count() - 1, so a -1 from IndexOf has to be caught before.
void TFieldDefs::Delete(int i) { FDefs.erase(FDefs.begin() + i); }

bool TFieldDefs::SameStructure(const TFieldDefs& other) const {
    // Given both ends, std::equal also compares the lengths. Precision, Required and Calculated do
    // not count as structure.
    return std::equal(begin(), end(), other.begin(), other.end(), [](const TFieldDef& a, const TFieldDef& b) {
        return a.DataType == b.DataType && a.Size == b.Size && a.Name.compare(b.Name, Qt::CaseInsensitive) == 0;
    });
}
