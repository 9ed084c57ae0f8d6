// The corners and arches of a sash, from the inner outline of its opening.
#include "design/model/window/FormaCercevea.h"

#include "design/model/VariabileDefOchiuri.h"
#include "design/model/shape/FormaNereg.h"

namespace {

struct TPereche {
    TLatura* Cercevea;
    const TLatura* Ochi;
};

std::vector<TPereche> Imperecheaza(const TFormaNereg& cercevea, const TFormaNereg& ochi) {
    std::vector<TPereche> perechi;
    const TLatura* partener = ochi.FLatura;
    for (TLatura* latura : cercevea) {
        perechi.push_back({latura, partener});
        partener = partener->FLDr;
    }
    return perechi;
}

// The mitres at the side's two ends cross inside its profile.
bool ColturileSeIncruciseaza(const TLatura& latura) {
    constexpr double Toleranta = 0.001;
    const TKSPointD inceput = latura.P1C(cpTotal);
    const auto punct = IntersectieDreptePrinPuncte(latura.P1(), inceput, latura.P2(), latura.FLDr->P1C(cpTotal));
    return punct && PunctPeSegment(*punct, inceput, latura.P1(), Toleranta) &&
           PunctPeSegment(*punct, latura.P2C(cpTotal), latura.P2(), Toleranta);
}

bool EsteDegenerata(const TLatura& latura) {
    const bool intreColturiObtuze = latura.UnghiCuLatSt() + latura.UnghiCuLatDr() > 180;
    return (intreColturiObtuze && latura.Length() < latura.FProfil.C_Total) || ColturileSeIncruciseaza(latura);
}

// Extends the side's neighbours until they meet. Returns false, and changes nothing, when they don't.
bool UnesteVecinii(TFormaNereg& forma, TLatura* latura) {
    if (latura->FLSt == latura->FLDr) return false;
    const TKSPointD colt = PunctIntersectieDreaptaSauCerc(latura->FLSt->DreaptaSauCerc(),
                                                          latura->FLDr->DreaptaSauCerc(), latura->PMijloc());
    if (!colt.IsNotNaN()) return false;
    latura->FLDr->SetP1(colt);
    forma.ScoateLatura(latura);
    return true;
}

} // namespace

void PotrivesteFormaCercevelei(TFormaNereg& cercevea, TFormaNereg& interiorulOchiului) {
    interiorulOchiului.CalculeazaPuncteInterioareCcv_DeLaCotaInt(cercevea.FLatura);
    const std::vector<TPereche> perechi = Imperecheaza(cercevea, interiorulOchiului);
    for (const auto& [latura, partener] : perechi) latura->SetP1({partener->FXCcv, partener->FYCcv});
    cercevea.CalculeazaPuncteInterioare();

    std::vector<TPereche> ramase;
    for (const TPereche& pereche : perechi)
        if (!EsteDegenerata(*pereche.Cercevea) || !UnesteVecinii(cercevea, pereche.Cercevea)) ramase.push_back(pereche);

    for (const auto& [latura, partener] : ramase) {
        latura->FHBolta = partener->HBoltaCcv_DeLaCotaInt(latura);
        cercevea.FVarDefO->AfiseazaMesajCurburaMin(latura, latura->FProfil.RazaCurburaMin);
    }
    cercevea.CalculeazaPuncteOsciloBatant();
}
