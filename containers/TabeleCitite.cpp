// What is kept is bounded; the table unused for the longest time goes first.
#include "containers/TabeleCitite.h"

#include <algorithm>

static constexpr qsizetype MarimeMaxima = 256 << 20; // bytes of all tables

std::optional<TDataPacket> TTabeleCitite::Cauta(const QString& cale, TDateTime data) {
    const auto loc = FTabele.find(cale.toLower());
    // Rows kept for another date of the file do not count; they stay until Pastreaza replaces them
    // or room is needed.
    if (loc == FTabele.end() || loc->second.Data != data) return {};
    loc->second.Folosit = ++FFolosiri;
    return loc->second.Randuri;
}

void TTabeleCitite::Pastreaza(const QString& cale, TDateTime data, const TDataPacket& randuri) {
    TTabel& tabel = FTabele[cale.toLower()];
    // Takes off the size of the rows being replaced; a new entry has 0.
    FMarime -= tabel.Marime;
    tabel = {data, randuri, randuri.Rows.MemorySize(), ++FFolosiri};
    FMarime += tabel.Marime;
    // A table larger than the whole limit pushes out all others and finally itself; the sum is
    // then 0 and the loop ends.
    while (FMarime > MarimeMaxima) {
        const auto vechi = std::min_element(FTabele.begin(), FTabele.end(), [](const auto& a, const auto& b) {
            return a.second.Folosit < b.second.Folosit;
        });
        FMarime -= vechi->second.Marime;
        FTabele.erase(vechi);
    }
}

void TTabeleCitite::Uita() {
    FTabele.clear();
    FMarime = 0;
}
