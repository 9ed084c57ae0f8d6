// The hardware of a window's sashes and its glass as they were before a change that may be refused.
#pragma once

#include "design/model/opening/Ochi.h"

#include <tuple>

// An opening's glass with what the last consumption run found for it.
inline auto ValorileGeamului(TOchi& ochi) {
    return std::tie(ochi.FTermopan, ochi.FGrosimeTermopanDinConsum, ochi.FCodBaghetaDinConsum,
                    ochi.FDenBaghetaDinConsum, ochi.FCodPrSupBaghetaDinConsum, ochi.FDenPrSupBaghetaDinConsum,
                    ochi.FCodGarnituraGeamDinConsum, ochi.FPretUnitarDinConsum, ochi.FPretUnitarDinConsum_Valuta);
}
using TValoriGeam = std::tuple<TTermopan, int, QString, QString, QString, QString, QString, double, QString>;

// Puts the sets back row by row: the catalogue may have changed since they were placed, and would not give them again.
class TFeronerieSalvata {
public:
    explicit TFeronerieSalvata(TFereastraUsa& Fereastra);
    ~TFeronerieSalvata();

    // Also takes back what the change marks on the window. It still has the same openings; called at most once.
    void Restaureaza();

private:
    struct TCanat;
    TFereastraUsa& FFereastra;
    const bool FModificata, FReConsum, FEsteNecesaraRecrearea;
    std::vector<std::unique_ptr<TCanat>> FCanate;
    std::vector<TValoriGeam> FGeamuri; // of FFereastra.FOchiuri
    const TTermopan FTermopanImplicit;
};

// Changes the glass of all these windows. Throws, and leaves each as it was, when a sash can't carry it.
void SchimbaTermopanul(const std::vector<TFereastraUsa*>& Ferestre, const TTermopan& Nou, const QString& DenDeSchimbat);

// Places a sash's sets again with the handle at that height in the rebate, for both leaves. Returns false, and leaves the
// hardware as it was, when they don't fit.
bool PuneManerulSauRevine(TRama& Cercevea, int CotaLaFalt);
