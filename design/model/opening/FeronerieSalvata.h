// The hardware of a window's sashes as it was before a change that may be refused.
#pragma once

#include <memory>
#include <vector>

class TFereastraUsa;
class TRama;

// Puts the sets back row by row: the catalogue may have changed since they were placed, and would not give them again.
class TFeronerieSalvata {
public:
    explicit TFeronerieSalvata(TFereastraUsa& Fereastra);
    ~TFeronerieSalvata();

    // Also takes back what placing a set marks on the window. The window still has the same sashes; called at most once.
    void Restaureaza();

private:
    struct TCanat;
    TFereastraUsa& FFereastra;
    const bool FModificata, FReConsum, FEsteNecesaraRecrearea;
    std::vector<std::unique_ptr<TCanat>> FCanate;
};

// Places a sash's sets again with the handle at that height in the rebate, for both leaves. Returns false, and leaves the
// hardware as it was, when they don't fit.
bool PuneManerulSauRevine(TRama& Cercevea, int CotaLaFalt);
