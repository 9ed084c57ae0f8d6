// The choice of espagnolette extensions.
#include "design/definitions/parts/Feronerie.h"

#include "KSComponents/text/Numere.h"

#include <algorithm>
#include <limits>

namespace {

// Looks for combinations of so many pieces, longest first, each usable repeatedly.
class TCautare {
public:
    TCautare(const std::vector<TPrelungire>& piese, double min, double max, bool cuScurtare)
        : FPiese(piese), FMin(min), FMax(max), FCuScurtare(cuScurtare) {
        // The shortest length that any piece can have. The search counts it for each place still
        // open, as the least room the rest must take.
        for (const TPrelungire& p : piese) FCeaMaiScurta = std::min(FCeaMaiScurta, Scurt(p));
    }

    bool Gaseste(int numar) { return Continua(0, numar, 0, 0); }
    const std::vector<TPrelungire>& Alese() const { return FAlese; }

private:
    double Scurt(const TPrelungire& p) const { return FCuScurtare ? std::min(p.LungMinSauLung(), p.Lung) : p.Lung; }

    // Lengths of the pieces chosen so far: as short as they may be cut, and whole.
    bool Continua(size_t deLa, int ramase, double scurt, double intreg) {
        // The upper limit was checked as each piece was added, so only the lower one is left.
        if (ramase == 0) return intreg >= FMin;
        for (size_t i = deLa; i < FPiese.size(); ++i) {
            const TPrelungire& p = FPiese[i];
            // Pieces come longest first: if this one repeated in every open place falls short of
            // FMin, so does each later one.
            if (intreg + ramase * p.Lung < FMin) return false; // those that follow are no longer
            // Too long with this piece, but a shorter one may still fit, so the loop goes on.
            if (scurt + Scurt(p) + (ramase - 1) * FCeaMaiScurta > FMax) continue;
            FAlese.push_back(p);
            // Starting again at i lets a piece repeat and tries each combination in one order
            // only.
            if (Continua(i, ramase - 1, scurt + Scurt(p), intreg + p.Lung)) return true;
            FAlese.pop_back();
        }
        return false;
    }

    const std::vector<TPrelungire>& FPiese;
    const double FMin, FMax;
    const bool FCuScurtare;
    double FCeaMaiScurta = std::numeric_limits<double>::max();
    std::vector<TPrelungire> FAlese;
};

// Every piece gives up the same proportion of what it can lose.
void ScurteazaLa(double max, std::vector<TPrelungire>& piese) {
    // For 600 (cut to 400 at least) and 400 (to 300) with max 900, surplus is 100 and pierdere
    // 300: a third of each allowance goes, which leaves about 533 and 367.
    double surplus = -max, pierdere = 0;
    for (const TPrelungire& p : piese) {
        surplus += p.Lung;
        pierdere += std::max(0.0, p.Lung - p.LungMinSauLung());
    }
    if (surplus <= 0 || pierdere <= 0) return;
    for (TPrelungire& p : piese) {
        const double poatePierde = p.Lung - p.LungMinSauLung();
        if (poatePierde > 0) p.LungFixa = TruncDupaRotunjire(p.Lung - poatePierde * surplus / pierdere);
    }
}

} // namespace

std::vector<TPrelungire> CombinatiePrelungiri(const std::vector<TPrelungire>& v, double Min, double Max) {
    std::vector<TPrelungire> piese;
    std::copy_if(v.begin(), v.end(), std::back_inserter(piese), [](const TPrelungire& p) { return p.Lung > 0; });
    std::stable_sort(piese.begin(), piese.end(), [](const auto& a, const auto& b) { return a.Lung > b.Lung; });
    if (piese.empty()) return {};

    // Ten whole pieces are preferred to a single shortened one. With one article of 500, minimum
    // 400, and limits 900 to 950, two whole ones make 1000 and fail; the second pass accepts them,
    // since they can shrink to 800, and cuts each to 475.
    for (bool cuScurtare : {false, true}) {
        TCautare cautare(piese, Min, Max, cuScurtare);
        for (int numar = 1; numar <= 10; ++numar) {
            if (!cautare.Gaseste(numar)) continue;
            std::vector<TPrelungire> alese = cautare.Alese();
            if (cuScurtare) ScurteazaLa(Max, alese);
            return alese;
        }
    }
    return {piese.back()};
}
