// Names of the script language: letter case does not count, looking one up allocates nothing.
#pragma once

#include "platform/base/TextRules.h"

#include <vector>

// Values by name, in the order of first adding. Adding may move the values.
template <class T>
class ScriptNameMap {
public:
    struct TEntry {
        QString Name; // as first added
        quint32 Hash;
        T Value;
    };

    T* Find(QStringView name) {
        if (FEntries.empty()) return nullptr;
        quint32 hash = HashName(name);
        for (quint32 place = hash & Mask(); FPlaces[place] >= 0; place = (place + 1) & Mask()) {
            TEntry& e = FEntries[std::size_t(FPlaces[place])];
            if (e.Hash == hash && SameName(e.Name, name)) return &e.Value;
        }
        return nullptr;
    }
    const T* Find(QStringView name) const { return const_cast<ScriptNameMap*>(this)->Find(name); }

    // The value of that name, added when there is none.
    T& At(const QString& name) {
        if (T* found = Find(name)) return *found;
        if (FPlaces.size() < 2 * (FEntries.size() + 1)) Grow();
        FEntries.push_back({name, HashName(name), T()});
        Place(int(FEntries.size()) - 1);
        return FEntries.back().Value;
    }

    void Clear() {
        FEntries.clear();
        FPlaces.clear();
    }
    std::size_t Count() const { return FEntries.size(); }
    auto begin() const { return FEntries.begin(); }
    auto end() const { return FEntries.end(); }
    auto begin() { return FEntries.begin(); }
    auto end() { return FEntries.end(); }

private:
    quint32 Mask() const { return quint32(FPlaces.size()) - 1; }
    void Place(int entry) {
        quint32 place = FEntries[std::size_t(entry)].Hash & Mask();
        while (FPlaces[place] >= 0) place = (place + 1) & Mask();
        FPlaces[place] = entry;
    }
    void Grow() {
        FPlaces.assign(FPlaces.empty() ? 16 : FPlaces.size() * 2, -1);
        for (int i = 0; i < int(FEntries.size()); ++i) Place(i);
    }

    std::vector<TEntry> FEntries;
    std::vector<int> FPlaces; // open addressing; a power of two
};
