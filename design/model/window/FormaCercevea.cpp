// The corners and arches of a sash, from the inner outline of its opening.
#include "design/model/window/FormaCercevea.h"

#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/Curbura.h"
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

// Gives each arch of the sash the height with which, between its present ends, it runs parallel to the opening's arch.
void UrmeazaBoltele(const std::vector<TPereche>& perechi) {
    for (const auto& [latura, partener] : perechi) latura->FHBolta = partener->HBoltaCcv_DeLaCotaInt(latura);
}

// The mitres at the side's two ends cross inside its profile.
bool ColturileSeIncruciseaza(const TLatura& latura) {
    const TKSPointD inceput = latura.P1C(cpTotal);
    const auto punct = IntersectieDreptePrinPuncte(latura.P1(), inceput, latura.P2(), latura.FLDr->P1C(cpTotal));
    return punct && PunctPeSegment(*punct, inceput, latura.P1(), TolerantaRotunjire) &&
           PunctPeSegment(*punct, latura.P2C(cpTotal), latura.P2(), TolerantaRotunjire);
}

bool EsteScurtaIntreColturiObtuze(const TLatura& latura) {
    return latura.UnghiCuLatSt() + latura.UnghiCuLatDr() > 180 && latura.Length() < latura.FProfil.C_Total;
}

// Returns where the side's neighbours would meet without it, on their own lines or on those of their rebates.
TKSPointD ColtulVecinilor(const TLatura& latura, bool laFalt) {
    const auto linie = [laFalt](const TLatura& vecina) {
        return vecina.LinieLaAdancimea(laFalt ? vecina.FProfil.C_Buza : 0);
    };
    return PunctIntersectieDreaptaSauCerc(linie(*latura.FLSt), linie(*latura.FLDr), latura.PMijloc());
}

double AdancimeaPunctului(const TLatura& latura, TKSPointD punct) { // how far inside of the side it lies
    if (latura.AreBolta()) return (latura.RazaCerc() - DistantaPuncte(latura.PCentruCerc(), punct)) * latura.FDirBolta;
    return DistantaCuSemnPunctDreapta(punct, latura.P1(), latura.P2());
}

// Returns whether the sash can do without the side. "colt" is the corner in which the two sides beside it then meet:
// there the rebate must stay inside the opening, and the lip on the profile that it covers.
bool IncapeFaraLatura(const TPereche& pereche, TKSPointD colt) {
    // Pieces of one arch fit only roughly: heights are whole mm, and below 0.5 mm they count as straight.
    // One that has no room for its own corners is left out all the same.
    const bool eCapatDeBolta = pereche.Ochi->FRazaCercNecesara > 0 && ColturileSeIncruciseaza(*pereche.Cercevea);
    const double abatere = eCapatDeBolta ? 2 : TolerantaCalcul;
    const TKSPointD falt = ColtulVecinilor(*pereche.Cercevea, true);
    return falt.IsNotNaN() && AdancimeaPunctului(*pereche.Ochi, falt) >= -TolerantaCalcul &&
           AdancimeaPunctului(*pereche.Ochi, colt) >= -pereche.Ochi->FProfil.C_Int - TolerantaCalcul &&
           AdancimeaPunctului(*pereche.Cercevea, colt) <= abatere;
}

// A wide arch that runs out along narrower jambs leaves a step in the frame. A sash has none: just above the jambs its
// rebate must still lie inside the arch's.
bool IncapeInBolta(const TPereche& pereche) {
    const TLatura& bolta = *pereche.Ochi;
    if (bolta.NuAreBolta() || !(bolta.FRazaCercNecesara > 0)) return true;
    const auto inauntru = [&](TKSPointD falt) {
        return (bolta.FRazaCercNecesara - DistantaPuncte(bolta.FPCentruCercNecesar, falt)) * bolta.FDirBolta >
               -TolerantaCalcul;
    };
    return inauntru(pereche.Cercevea->P1C(cpBuza)) && inauntru(pereche.Cercevea->P2C(cpBuza));
}

// The sash follows an arch of the opening with a smaller radius. Tells the user when its profile can't be bent to that.
bool SePoateCurba(const TPereche& pereche) {
    const TLatura &bolta = *pereche.Ochi, &latura = *pereche.Cercevea;
    if (bolta.NuAreBolta() || bolta.FDirBolta < 0) return true;
    const QString mesaj = MesajCurburaImposibila(bolta.RazaCcv_DeLaCotaInt(&latura), latura.FProfil, *latura.FRS);
    if (!mesaj.isEmpty()) latura.FVarDefO->AfiseazaMesaj(mesaj);
    return mesaj.isEmpty();
}

} // namespace

void PuneLuftulCercevelei(TOchi& ochi, TModDeschidere deschidere, TFormaNereg& cercevea) {
    TLatura *st = cercevea.LaturaSt(), *sus = cercevea.LaturaSus(), *dr = cercevea.LaturaDr(),
            *jos = cercevea.LaturaJos();
    cercevea.FVarDefO->ModificaC_LuftSupCcv(ochi, deschidere, true, st->FProfil, sus->FProfil, dr->FProfil,
                                            jos->FProfil);
    for (TLatura* latura : cercevea)
        if (latura != st && latura != sus && latura != dr && latura != jos)
            latura->FProfil.C_LuftSupCcv =
                cercevea.LaturaDupaPozitie(cercevea.PozObligatorieProfil(latura))->FProfil.C_LuftSupCcv;
}

bool PotrivesteFormaCercevelei(TFormaNereg& cercevea, TFormaNereg& interiorulOchiului) {
    interiorulOchiului.CalculeazaPuncteInterioareCcv_DeLaCotaInt(cercevea.FLatura);
    std::vector<TPereche> perechi = Imperecheaza(cercevea, interiorulOchiului);
    for (const auto& [latura, partener] : perechi) latura->SetP1(partener->FLinieCcv.first);
    UrmeazaBoltele(perechi);
    cercevea.CalculeazaPuncteInterioare();

    bool auLoc = true;
    for (size_t i = 0; i < perechi.size();) {
        TLatura* latura = perechi[i].Cercevea;
        const bool faraLoc = ColturileSeIncruciseaza(*latura);
        const bool degenerata = latura->FLSt != latura->FLDr && (faraLoc || EsteScurtaIntreColturiObtuze(*latura));
        const TKSPointD colt = degenerata ? ColtulVecinilor(*latura, false) : TKSPointD();
        const bool vecineleSeTaie = degenerata && colt.IsNotNaN();
        if (vecineleSeTaie && IncapeFaraLatura(perechi[i], colt)) {
            latura->FLDr->SetP1(colt);
            cercevea.ScoateLatura(latura);
            perechi.erase(perechi.begin() + i);
            UrmeazaBoltele(perechi);
            cercevea.CalculeazaPuncteInterioare();
        } else {
            auLoc = auLoc && !(vecineleSeTaie && faraLoc);
            ++i;
        }
    }

    if (!std::ranges::all_of(perechi, SePoateCurba) || !auLoc || !std::ranges::all_of(perechi, IncapeInBolta))
        return false;
    for (const auto& [latura, partener] : perechi)
        cercevea.FVarDefO->AfiseazaMesajCurburaMin(latura, latura->FProfil.RazaCurburaMin);
    cercevea.CalculeazaPuncteOsciloBatant();
    return true;
}

bool IncapePesteTrepte(const TFormaNereg& cercevea, TOchi& ochi) {
    const TConturSipci contur(ochi);
    return std::ranges::all_of(contur->Laturi(), [&](const TLatura* latura) {
        const bool laTreapta = EsteTreapta(*latura) || EsteTreapta(*latura->FLSt);
        return !laTreapta || std::ranges::any_of(cercevea.Laturi(), [&](const TLatura* aCercevelei) {
            return AdancimeaPunctului(*aCercevelei, latura->P1()) <= aCercevelei->FProfil.C_Buza + TolerantaCalcul;
        });
    });
}
