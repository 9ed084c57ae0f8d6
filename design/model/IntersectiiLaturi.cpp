#include "design/model/IntersectiiLaturi.h"

#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/LinieMarginita.h"

#include <algorithm>
#include <functional>

namespace {

// How far beyond its end a straight side still counts as met. Line equations are scaled by their distance from the
// origin, so a crossing some metres away is good to about 1e-9.
constexpr double TolerantaCapat = 1e-7;

bool IntreCapete(TKSPointD p, TKSPointD capat1, TKSPointD capat2) {
    return ValoareIntreCapete(p.X, capat1.X, capat2.X, TolerantaCapat) &&
           ValoareIntreCapete(p.Y, capat1.Y, capat2.Y, TolerantaCapat);
}

// A point of an arch's circle lies on the side of the chord to which the arch bulges.
bool PeArc(TKSPointD p, TKSPointD capat1, TKSPointD capat2, int dirBolta) {
    const TKSPointD reper = dirBolta == 1 ? RotestePunctMinus90(capat1, capat2) : RotestePunctPlus90(capat1, capat2);
    return PuncteDeAceeasiParte(capat1, capat2, p, reper);
}

struct TLinieLatura { // one dimension line of a side
    TKSPointD P1, P2;
    std::optional<TCerc> Cerc; // of an arch
};

TLinieLatura LiniaLaturii(const TLatura& latura, TTipCotaProfil cota) {
    TLinieLatura linie = {latura.FEsteColiniaraCuLaturaSt ? latura.P1CColiniar(cota) : latura.P1C(cota),
                          latura.EsteColiniaraCuLaturaDr() ? latura.P2CColiniar(cota) : latura.P2C(cota),
                          {}};
    if (cota == cp0 && latura.FRazaCercNecesara > 0) // an arch of a derived outline may end beside its circle
        linie.Cerc = {latura.FPCentruCercNecesar, latura.FRazaCercNecesara};
    else if (latura.AreBolta())
        linie.Cerc = {latura.PCentruCerc(), latura.RazaCercC(cota)};
    return linie;
}

std::vector<TKSPointD> IntersectiiCuLatura(const TLatura& latura, const TLinieLatura& linie, const TDreaptaSauCerc& c) {
    std::vector<TKSPointD> puncte;
    const auto adauga = [&](const std::optional<TPerechePuncte>& pereche) {
        if (pereche) puncte = {pereche->first, pereche->second};
    };
    if (linie.Cerc) {
        adauga(c.EsteCerc() ? IntersectieCercuri(*linie.Cerc, c.Cerc())
                            : IntersectieDreaptaCerc(EcuatieDreapta(c.P1, c.P2), *linie.Cerc));
        std::erase_if(puncte, [&](TKSPointD p) {
            return !PeArc(KSPointDRotunjit(p.X, p.Y, 2), linie.P1, linie.P2, latura.FDirBolta);
        });
        // An arch's height may be rounded to a whole millimetre. Then the tangent at its end, where a bar may begin, crosses it a
        // second time, up to this far away.
        const double panaLaAlDoilea = latura.Length() / (2 * latura.FHBolta);
        if (puncte.size() == 2 && DistantaPuncte(puncte[0], puncte[1]) < panaLaAlDoilea)
            for (TKSPointD p : puncte)
                if (p.SimilarTo(linie.P1, TolerantaRotunjire) || p.SimilarTo(linie.P2, TolerantaRotunjire)) return {p};
        return puncte;
    }
    const TEcuatieDreapta dreapta = EcuatieDreapta(linie.P1, linie.P2);
    if (c.EsteCerc())
        adauga(IntersectieDreaptaCerc(dreapta, c.Cerc()));
    else if (const auto punct = IntersectieDrepte(dreapta, EcuatieDreapta(c.P1, c.P2)))
        puncte = {*punct};
    std::erase_if(puncte, [&](TKSPointD p) { return !IntreCapete(p, linie.P1, linie.P2); });
    return puncte;
}

// In the order of the sides. A corner is given to the first side that meets it, also where two sides in one line differ
// in width, so that each has a point of its own there.
std::vector<TPunctPeLatura> IntersectiiCuLaturile(TLatura* prima, const TLatura* ultima, TTipCotaProfil cota,
                                                  const TDreaptaSauCerc& c) {
    std::vector<TPunctPeLatura> solutii;
    const auto gasit = [&](TKSPointD punct) {
        return std::ranges::any_of(solutii,
                                   [&](const auto& s) { return s.Punct.SimilarTo(punct, TolerantaRotunjire); });
    };
    bool coltGasit = false; // at the end of the side before
    for (TLatura* latura = prima;; latura = latura->FLDr) {
        const TLinieLatura linie = LiniaLaturii(*latura, cota);
        for (TKSPointD punct : IntersectiiCuLatura(*latura, linie, c))
            if (!gasit(punct) && !(coltGasit && punct.SimilarTo(linie.P1, TolerantaRotunjire)))
                solutii.push_back({punct, latura});
        coltGasit = gasit(linie.P2);
        if (latura == ultima || latura->FLDr == prima) return solutii;
    }
}

// Returns whether the two points must change places. The first one is to be the nearer to the line of l1, or the outer
// one when they lie on different sides of that line.
bool SuntInOrdineInversa(const TLatura& l1, TKSPointD p1, TKSPointD p2) {
    const double d1 = DistantaCuSemnPunctDreapta(p1, l1.P1(), l1.P2());
    const double d2 = DistantaCuSemnPunctDreapta(p2, l1.P1(), l1.P2());
    return d1 * d2 >= 0 ? std::abs(d1) > std::abs(d2) + 1e-7 : d1 > 0;
}

double UnghiLaCapatul2(TKSPointD p1, const TPunctPeLatura& p2) {
    const TLatura* latura = p2.Punct.SimilarTo(p2.Latura->P1(), TolerantaMarime) ? p2.Latura->FLDr : p2.Latura;
    return Unghi3Puncte(p2.Punct, latura->P1(), p1);
}

// Returns the direction in which a side or a bar runs at one of its points.
TKSPointD Directia(const TLinieMarginita& linie, TKSPointD punct) {
    return linie.Linie.EsteCerc() ? ScadePuncte(PunctPeTangenta(punct, linie.Linie.PCC, linie.DirBolta == 1), punct)
                                  : ScadePuncte(linie.P2, linie.P1);
}

// Returns whether the ring crosses the bar to the right at p1 and to the left at p2. Around an area it does the opposite.
bool SuntInversate(const TLinieMarginita& ax, const TPunctPeLatura& p1, const TPunctPeLatura& p2) {
    const auto spreDreapta = [&](const TPunctPeLatura& p) {
        const TKSPointD drum = Directia(ax, p.Punct), sens = Directia(IntreCapete(*p.Latura), p.Punct);
        return drum.X * sens.Y - drum.Y * sens.X;
    };
    return spreDreapta(p1) > 0 && spreDreapta(p2) < 0;
}

TPunctPeLatura PrimaLaturaLovita(const TLatura& deLa, const TDreaptaSauCerc& dreapta) {
    for (TLatura* latura = deLa.FLDr; latura != &deLa; latura = latura->FLDr) {
        const std::vector<TKSPointD> puncte = IntersectiiCuLatura(*latura, LiniaLaturii(*latura, cp0), dreapta);
        if (!puncte.empty()) return {puncte.front(), latura};
    }
    return {};
}

} // namespace

TDreaptaSauCerc DreaptaSauCercBandou(TDirBandou Fata, TTipCotaProfil TipCota, const TImpartLat& Bandou) {
    TDreaptaSauCerc linie = {Bandou.P1(), Bandou.P2()};
    if (Bandou.AreBolta()) {
        linie.PCC = Bandou.PCentruCerc();
        linie.Raza = Bandou.RazaCercCota(Fata, TipCota);
    } else if (Fata != dbndAx) {
        const auto paralel = Fata == dbndSt ? SegmentParalelLaDistanta : SegmentParalelLaDistantaInvers;
        std::tie(linie.P1, linie.P2) = paralel(Bandou.P1(), Bandou.P2(), Bandou.Profil.Cota(TipCota));
    }
    return linie;
}

TIntersectieLaturi IntersectieLaturiLaCota(TLatura* L1, TLatura* L2, TTipCotaProfil TipCota, const TDreaptaSauCerc& C) {
    std::vector<TPunctPeLatura> solutii = IntersectiiCuLaturile(L1, L2, TipCota, C);
    if (solutii.size() == 1 && L1 == L2) return {1, solutii[0], {}, {}};
    if (solutii.size() < 2) return {};
    if (solutii[0].Latura != L1 && SuntInOrdineInversa(*L1, solutii[0].Punct, solutii[1].Punct))
        std::swap(solutii[0], solutii[1]);
    return {2, solutii[0], solutii[1], UnghiLaCapatul2(solutii[0].Punct, solutii[1])};
}

TIntersectieLaturi IntersectieLaturiLaCota(TLatura* L1, TLatura* L2, TTipCotaProfil TipCota, const TLinieMarginita& C) {
    std::vector<TPunctPeLatura> solutii = IntersectiiCuLaturile(L1, L2, TipCota, C.Linie);
    // Half a millimetre beyond the arc's ends still counts: an arched side may have a rounded height.
    if (C.Linie.EsteCerc())
        std::erase_if(solutii, [&](const TPunctPeLatura& s) {
            return !PunctInSectorulArcului(C.P1, C.P2, C.Linie.PCC, C.DirBolta, s.Punct) &&
                   !s.Punct.SimilarTo(C.P1, 0.5) && !s.Punct.SimilarTo(C.P2, 0.5);
        });
    if (solutii.empty()) return {};
    const auto langa = [&](TKSPointD capat) {
        return std::ranges::min(solutii, {}, [&](const TPunctPeLatura& s) { return DistantaPuncte(s.Punct, capat); });
    };
    return {int(solutii.size()), langa(C.P1), langa(C.P2), {}};
}

bool PunctInInel(TLatura* Start, TTipCotaProfil TipCota, TKSPointD Punct) {
    std::vector<TKSPointD> poligon;
    for (TLatura* latura = Start; latura != Start || poligon.empty(); latura = latura->FLDr) {
        const TLinieLatura linie = LiniaLaturii(*latura, TipCota);
        TArrayOfTPointF puncte;
        if (latura->AreBolta())
            AdaugaPuncteArc(puncte, latura->FDirBolta >= 0, latura->RazaCercC(TipCota), latura->PCentruCerc(), linie.P2,
                            linie.P1);
        poligon.push_back(linie.P1);
        for (const TPointF& p : puncte) poligon.push_back({p.x(), p.y()});
        poligon.push_back(linie.P2);
    }
    return PunctInPoligon(poligon, Punct);
}

std::vector<TBucataFata> BucatileFetei(const TImpartLat& Bandou, TDirBandou Fata, TTipCotaProfil CotaBandou,
                                       TLatura* Start, TTipCotaProfil CotaLaturi) {
    const TDreaptaSauCerc fata = DreaptaSauCercBandou(Fata, CotaBandou, Bandou);
    const TLinieMarginita ax = IntreCapete(Bandou);
    const auto loc = [&](const TPunctPeLatura& p) { return Loc(ax, p.Punct); };
    std::vector<TPunctPeLatura> taieturi = IntersectiiCuLaturile(Start, nullptr, CotaLaturi, fata);
    std::ranges::stable_sort(taieturi, {}, loc);
    const auto mijloc = [&](const TPunctPeLatura& p1, const TPunctPeLatura& p2) {
        return PeLinie(fata, PunctLaLoc(ax, (loc(p1) + loc(p2)) / 2));
    };
    const auto eInauntru = [&](const TPunctPeLatura& p1, const TPunctPeLatura& p2) {
        return taieturi.size() == 2 || PunctInInel(Start, CotaLaturi, mijloc(p1, p2));
    };

    std::vector<TBucataFata> bucati;
    const auto adauga = [&](const TPunctPeLatura& p1, const TPunctPeLatura& p2) {
        const double langaBandou = std::min(loc(p2), 1.) - std::max(loc(p1), 0.);
        bucati.push_back({p1, p2, mijloc(p1, p2), langaBandou * Bandou.LungAx()});
        // Where profiles overlap, the bar meets the ring's far side first.
        if (SuntInversate(ax, p1, p2)) std::swap(bucati.back().Inceput, bucati.back().Sfarsit);
    };
    for (std::size_t i = 0; i + 1 < taieturi.size(); ++i) {
        if (!eInauntru(taieturi[i], taieturi[i + 1])) continue;
        std::size_t ultima = i + 1; // where the face only touches a corner, it goes on
        while (ultima + 1 < taieturi.size() && eInauntru(taieturi[ultima], taieturi[ultima + 1])) ++ultima;
        adauga(taieturi[i], taieturi[ultima]);
        i = ultima;
    }
    // Where profiles overlap, the ring has no inside.
    if (bucati.empty() && taieturi.size() > 1) adauga(taieturi.front(), taieturi.back());
    // The line of the face runs on past the ends of the bar.
    const auto langa = [](const TBucataFata& b) { return b.LangaBandou > 0; };
    if (std::ranges::any_of(bucati, langa)) std::erase_if(bucati, std::not_fn(langa));
    return bucati;
}

std::vector<TPunctPeLatura> ConturTaiat(std::vector<TBucataFata> Bucati, bool InStanga) {
    if (Bucati.empty()) return {};
    if (InStanga)
        for (TBucataFata& bucata : Bucati) std::swap(bucata.Inceput, bucata.Sfarsit);
    const TFormaNereg& inel = *Bucati[0].Inceput.Latura->FParinteFormaN;
    const auto loc = [&](const TPunctPeLatura& p) {
        return inel.NrLatura(p.Latura) + Loc(IntreCapete(*p.Latura), p.Punct);
    };
    std::vector<TPunctPeLatura> colturi;
    const TBucataFata* const prima = &*std::ranges::max_element(Bucati, {}, &TBucataFata::LangaBandou);
    const TBucataFata* bucata = prima;
    std::size_t ramase = Bucati.size(); // no stretch is passed twice, not even where they touch
    do { // from the end of each stretch the ring's own sides lead on to the start of the next one
        const double deLa = loc(bucata->Sfarsit);
        const auto drum = [&](const TBucataFata& b) {
            const double d = loc(b.Inceput) - deLa;
            return d < 0 ? d + inel.NrLaturi() : d;
        };
        colturi.push_back({bucata->Inceput.Punct, nullptr});
        colturi.push_back(bucata->Sfarsit);
        TLatura* latura = bucata->Sfarsit.Latura;
        bucata = &*std::ranges::min_element(Bucati, {}, drum);
        if (latura == bucata->Inceput.Latura && loc(bucata->Inceput) >= deLa) continue;
        do {
            latura = latura->FLDr;
            colturi.push_back({latura->P1(), latura});
        } while (latura != bucata->Inceput.Latura);
    } while (bucata != prima && --ramase > 0);
    return colturi;
}

std::optional<TCapeteFata> CapeteleFetei(const TImpartLat& Bandou, TDirBandou Fata, TTipCotaProfil CotaBandou,
                                         TLatura* Start, TTipCotaProfil CotaLaturi) {
    std::vector<TPunctPeLatura> capete;
    for (const TBucataFata& bucata : BucatileFetei(Bandou, Fata, CotaBandou, Start, CotaLaturi)) {
        capete.push_back(bucata.Inceput);
        capete.push_back(bucata.Sfarsit);
    }
    if (capete.empty()) return std::nullopt;
    const auto langa = [&](TKSPointD capatAx) {
        return std::ranges::min(capete, {}, [&](const auto& c) { return DistantaPuncte(c.Punct, capatAx); });
    };
    return TCapeteFata{langa(Bandou.P1()), langa(Bandou.P2())};
}

TPunctPeLatura LaturaLovitaDinMijloc(TFormaNereg& Forma, TLatura* L) {
    const TDreaptaSauCerc perpendiculara = {L->PMijloc(), RotestePunctPlus90(L->PMijloc(), L->P1())};
    const TPunctPeLatura lovita = PrimaLaturaLovita(*L, perpendiculara);

    TLatura* opusa = Forma.LaturaDupaPozitie(Forma.FFunctiiNV->PozitieProfilOpus(Forma.PozProfilLaturaSDSJ(L)));
    if (!opusa) return lovita;
    const bool langaCapat = lovita.Punct.SimilarTo(opusa->P1(), 100) || lovita.Punct.SimilarTo(opusa->P2(), 100);
    return lovita.Latura == opusa && !langaCapat ? lovita : TPunctPeLatura{opusa->PMijloc(), opusa};
}

TImbProfileSup SuprapunereProfileSupLaColt(TProfileSupLatura& Lista1, TProfileSupLatura& Lista2) {
    if (Lista1.Count() == 0 || Lista2.Count() == 0) return ips1Complet;
    const TProfilSupLatura *primul1 = Lista1.PrimulProfilSauAccVizibil(), *primul2 = Lista2.PrimulProfilSauAccVizibil();
    if (!primul1 || primul1->FSuprDr <= 0) return ips2Complet;
    return primul2 && primul2->FSuprSt > 0 ? ips12Complet : ips1Complet;
}

TImbProfileSup UrmatorulTipImbProfileSup(TImbProfileSup Tip) {
    if (Tip == ips1Complet) return ips2Complet;
    return Tip == ips12Complet ? ips1Complet : ips12Complet;
}
