// Requested bars as positions along a side.
#include "design/definitions/model/BareCerute.h"

#include <algorithm>

// Turns the requests into positions in one pass that stops at the first bar outside the side, then
// sorts them and looks for bars too close together. Rezolvate is filled only when both checks
// pass.
TRezolvareBare RezolvaBareCerute(const std::vector<TBaraCeruta>& v, bool SemanticaApi, double Lungime) {
    constexpr double distantaMinima = 0.1; // mm, between bars and from the side's ends
    TRezolvareBare r;
    r.Refuz.Lungime = Lungime;

    std::vector<TBaraRezolvata> bare;
    double pozitie = 0;
    bool dupaAbsoluta = false;
    for (const TBaraCeruta& ceruta : v) {
        // After a bar at 600 from the start, a distance of 200 gives 800, or 400 with
        // SemanticaApi. Later distances also count back, each from the bar before it.
        if (ceruta.JosAx)
            pozitie = ceruta.Valoare;
        else
            pozitie += SemanticaApi && dupaAbsoluta ? -ceruta.Valoare : ceruta.Valoare;
        dupaAbsoluta = dupaAbsoluta || ceruta.JosAx;
        const int index = int(bare.size());
        // Written as a negated range so that NaN, which fails every comparison, is refused too.
        if (!(pozitie >= distantaMinima && pozitie <= Lungime - distantaMinima)) {
            r.Refuz.Index = index;
            r.Refuz.Pozitie = pozitie;
            return r;
        }
        bare.push_back({index, pozitie});
    }

    std::stable_sort(bare.begin(), bare.end(), [](const auto& a, const auto& b) { return a.Pozitie < b.Pozitie; });
    const auto apropiate = std::adjacent_find(
        bare.begin(), bare.end(), [](const auto& a, const auto& b) { return b.Pozitie - a.Pozitie < distantaMinima; });
    if (apropiate != bare.end()) {
        // Of the two neighbours, the one later in the request is refused.
        const auto [prima, ultima] =
            std::minmax(apropiate[0], apropiate[1], [](const auto& a, const auto& b) { return a.Index < b.Index; });
        r.Refuz.Index = ultima.Index;
        r.Refuz.IndexCoincident = prima.Index;
        r.Refuz.Pozitie = ultima.Pozitie;
        return r;
    }
    r.Rezolvate = std::move(bare);
    return r;
}
