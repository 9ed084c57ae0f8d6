// Dividing a rectangular opening into a row or a column of children, and emptying an opening.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

#include <numeric>

// Leaves the opening's size, its four outer profiles and its shape as they are. On a shape,
// GolesteOchiul also clears the bars and rebuilds the outlines.
void TOchi::Goleste() {
    MarcheazaReConsum();
    FOchiuri.clear();
    FRama.reset();
    FSprosuri.reset();
    FcdsSetFerOrig.reset();
    FcdsSetFer.reset();
    FModDeschidere = mdFIX;
    FImpartire = imNU;
    FDimImpartire.clear();
    FProfilTeuri.clear();
}

// The old division is gone even when this returns false, since emptying comes first.
bool TOchi::Imparte(TImpartire TipImpartire, int NrO, TProfilTeuri ProfilTeuri, int NrOchi,
                    std::vector<double> DimImp) {
    Goleste();
    if (TipImpartire == imNU || NrO < 2) return false;
    NV_CHECK(int(ProfilTeuri.size()) >= NrO - 1 && int(DimImp.size()) >= NrO - 1);
    const bool inRand = TipImpartire == imVERTICAL;
    // The bars of a row end at the top and bottom, those of a column at the left and right, so
    // only these two sides matter.
    if (inRand ? EsteStulp(ppSus) || EsteStulp(ppJos) : EsteStulp(ppSt) || EsteStulp(ppDr)) {
        FNVEng->ShowMessage(FRS->rsImpartireaNuSePoatePoateFacePeStulp);
        return false;
    }
    // The last child takes what is left, whatever size was passed for it: a width of 1500 with 500
    // and 400 leaves 600.
    DimImp.resize(NrO - 1);
    const double rest = (inRand ? FWidth : FHeight) - std::accumulate(DimImp.begin(), DimImp.end(), 0.0);
    if (rest <= 0) return false;
    DimImp.push_back(rest);

    ProfilTeuri.resize(NrO - 1);
    // Must come before the loop below, which copies the bars into the children.
    for (TProfil& bandou : ProfilTeuri) GenereazaIDuriProfil(bandou, *FParinteFereastraUsa);
    FImpartire = TipImpartire;
    FProfilTeuri = std::move(ProfilTeuri);
    FDimImpartire = std::move(DimImp);

    double ocupat = 0;
    for (int i = 0; i < NrO; ++i) {
        // Each child starts as a copy of the whole opening; only its extent and profiles along the
        // division are then replaced.
        auto copil = std::make_unique<TOchi>(NrOchi + i, FLeft, FTop, FWidth, FHeight, this, nullptr,
                                             FParinteFereastraUsa, FProfilSt, FProfilSus, FProfilDr, FProfilJos,
                                             FTipSipciSiGarnituri, FParinteFereastraUsa->FTermopanImplicit);
        (inRand ? copil->FLeft : copil->FTop) += ocupat;
        (inRand ? copil->FWidth : copil->FHeight) = FDimImpartire[i];
        // Bar i - 1 closes child i - 1 and opens child i; the outermost children keep the
        // opening's own profile there.
        if (i > 0) (inRand ? copil->FProfilSt : copil->FProfilSus) = FProfilTeuri[i - 1];
        if (i < NrO - 1) (inRand ? copil->FProfilDr : copil->FProfilJos) = FProfilTeuri[i];
        ocupat += FDimImpartire[i];
        FOchiuri.push_back(std::move(copil));
    }
    return true;
}
