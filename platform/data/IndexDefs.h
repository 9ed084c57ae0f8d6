// The named indexes of a table in memory, as a value.
#pragma once

#include "platform/base/Set.h"

#include <QString>
#include <vector>

enum TIndexOption { ixPrimary, ixUnique, ixDescending, ixCaseInsensitive };

struct TIndexDef {
    QString Name;
    QString Fields;        // "A;B"
    QString DescFields;    // those of them that sort downwards; with ixDescending all
    QString CaseInsFields; // those that ignore letter case; with ixCaseInsensitive all
    TSet<TIndexOption> Options;

    bool IsUnique() const { return Options.Contains(ixPrimary) || Options.Contains(ixUnique); }
};

class TIndexDefs {
public:
    TIndexDef& Add(const QString& name, const QString& fields, TSet<TIndexOption> options = {});
    TIndexDef& Add(const TIndexDef& def);
    int Count() const { return int(FDefs.size()); }
    TIndexDef& operator[](int i) { return FDefs[std::size_t(i)]; }
    const TIndexDef& operator[](int i) const { return FDefs[std::size_t(i)]; }
    int IndexOf(const QString& name) const; // -1 when absent; letter case ignored
    void Delete(int i);
    void Clear() { FDefs.clear(); }

    std::vector<TIndexDef>::const_iterator begin() const { return FDefs.begin(); }
    std::vector<TIndexDef>::const_iterator end() const { return FDefs.end(); }

private:
    std::vector<TIndexDef> FDefs;
};
