// Dividing an opening on a shape: its bars are laid across the shape, and each child's shape is cut out between two of
// them. Child k lies on the right face of bar k, whose end 1 starts its first side; the last child lies on the left
// face of the last bar.
#include "design/model/opening/Ochi.h"

#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/NVEngine.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/CapeteBandou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/LinieMarginita.h"
#include "design/model/window/FereastraUsa.h"

#include <algorithm>
#include <ranges>

namespace {

// ---- The bars ----

// Puts parallel bars in order along the shape's first side, or its second when they run along the first.
void OrdoneazaBandourileParalele(const TFormaNereg& forma, TDimImpartLat& bandouri) {
    const TEcuatieDreapta directie = bandouri.front().DreaptaImp;
    if (!std::ranges::all_of(bandouri, [&](const auto& b) { return DrepteParalele(b.DreaptaImp, directie); })) return;
    const auto areDirectia = [&](const TLatura* l) {
        return DrepteParalele(EcuatieDreapta(l->P1(), l->P2()), directie);
    };
    const TLatura* reper = areDirectia(forma.FLatura) ? forma.FLatura->FLDr : forma.FLatura;
    const auto distanta = [&](const TImpartLat& b) { return DistantaPunctEcuatie(reper->P1(), b.DreaptaImp); };
    TKSPointD capat = reper->P2();
    if (areDirectia(reper)) // both halves of a round window do: the row leads to the farthest bar
        capat = ProiectiePunctPeDreapta(
            capat, std::ranges::max_element(bandouri | std::views::reverse, {}, distanta)->DreaptaImp);

    const double intindere = DistantaPunctEcuatie(reper->P1(), EcuatieParalelaPrinPunct(capat, directie));
    const auto inainteDeReper = [&](const TImpartLat& b) {
        return std::abs(DistantaPunctEcuatie(capat, b.DreaptaImp) - distanta(b) - intindere) <= TolerantaRotunjire;
    };
    // Bars on both sides of the side's start must form one row; else the nearest comes first.
    const bool toateInainte = std::ranges::all_of(bandouri, inainteDeReper);
    std::ranges::stable_sort(bandouri, {}, [&](const TImpartLat& b) {
        return inainteDeReper(b) && !toateInainte ? -distanta(b) : distanta(b);
    });
}

// A bar of a group takes the part of the group's line or arc that lies in this shape.
bool AseazaBandouGrupat(const TOchi& ochi, TImpartLat& bandou) {
    const TImpartLat* grupa = ochi.FParinteFereastraUsa->ImpartLatGrupa(bandou.IDGrupa);
    if (!grupa) return false;
    TLatura* start = ochi.FFormaNereg->FLatura;
    if (grupa->NuAreBolta()) {
        bandou.DreaptaImp = grupa->DreaptaImp;
        return CalculeazaAxaBandou(bandou, start);
    }
    const TLinieMarginita arc = IntreCapete(*grupa);
    const TIntersectieLaturi capete = IntersectieLaturiLaCota(start, nullptr, cp0, arc);
    if (capete.NrPuncte < 2) return false;
    CapeteAx.Scrie(bandou, capete.P1, capete.P2);
    bandou.DreaptaImp = EcuatieDreapta(bandou.P1(), bandou.P2());
    bandou.HBolta = SageataDinRazaPuncte(bandou.P1(), bandou.P2(), arc.Linie.PCC, arc.DirBolta, arc.Linie.Raza);
    bandou.DirBolta = arc.DirBolta;
    return true;
}

double CatEInDreapta(const TImpartLat& vecin, const TImpartLat& bandou) {
    return DistantaCuSemnPunctDreapta(MijloculSegmentului(vecin.P1(), vecin.P2()), bandou.P1(), bandou.P2());
}

// Which end comes first depends on the sides that a bar meets, so bars that meet different sides may run against each
// other. Turns those around that would have the next bar on their right, or the previous one on their left.
void OrienteazaBandourile(TDimImpartLat& bandouri) {
    if (bandouri.size() < 2) return;
    if (std::ranges::all_of(bandouri, &TImpartLat::AreBolta)) { // their ends stay, since the arches were given by them
        if (CatEInDreapta(bandouri[1], bandouri[0]) > 0) std::ranges::reverse(bandouri);
        return;
    }
    for (std::size_t i = 0; i < bandouri.size(); ++i) {
        TImpartLat& bandou = bandouri[i];
        const TImpartLat& vecin = bandouri[i == 0 ? 1 : i - 1];
        if (bandou.AreBolta() || vecin.AreBolta()) continue;
        const double inDreapta = CatEInDreapta(vecin, bandou);
        if (i == 0 ? inDreapta > 0 : inDreapta < 0)
            CapeteAx.Scrie(bandou, CapeteAx.Capat2(bandou), CapeteAx.Capat1(bandou));
    }
}

// Tells the user when a bar may not be fastened to the profile at one of its ends.
bool SePoatePrinde(const TOchi& ochi, const TImpartLat& bandou) {
    const auto peStulp = [&](const TLatura* l) { return ochi.FFunctiiNV->RO_ProfilStulp(l->FProfil.TipProfil); };
    if (peStulp(bandou.LatInt1) || peStulp(bandou.LatInt2)) {
        ochi.FNVEng->ShowMessage(ochi.FRS->rsImpartireaNuSePoatePoateFacePeStulp);
        return false;
    }
    const QStringList excluse = RanduriInListaStringuri(bandou.Profil.PrindereBndProfileEx);
    for (const auto& [latura, peColiniare] : {std::pair(bandou.LatInt1, bandou.Int1PeProfileColiniare()),
                                              std::pair(bandou.LatInt2, bandou.Int2PeProfileColiniare())}) {
        if (peColiniare || !ContineTextCaseIns(excluse, latura->FProfil.Cod)) continue;
        ochi.FNVEng->ShowMessage(FormateazaMesaj(ochi.FRS->rsImpartireaCuBandoulXNuSePoatePoateFacePeProfilulX,
                                                 {bandou.Profil.Cod, latura->FProfil.Cod}));
        return false;
    }
    return true;
}

bool AseazaBandourile(TOchi& ochi, TDimImpartLat& bandouri) {
    TFormaNereg& forma = *ochi.FFormaNereg;
    for (TImpartLat& bandou : bandouri) {
        if (bandou.IDGrupa != 0) {
            if (!AseazaBandouGrupat(ochi, bandou)) return false;
            continue;
        }
        if (forma.FImpartireInainteDeVer6) forma.FLaturaImp = forma.FLaturaSelectata;
        TLatura* start = forma.FLaturaImp ? forma.FLaturaImp : forma.FLatura;
        if (!CalculeazaAxaBandou(bandou, start)) return false;
    }
    OrienteazaBandourile(bandouri);

    for (TImpartLat& bandou : bandouri) {
        if (!CalculeazaCapeteBandou(bandou, forma.FLatura, {CapeteSt, CapeteDr, CapeteStGeam, CapeteDrGeam}) ||
            !SePoatePrinde(ochi, bandou))
            return false;
        // An end in a corner belongs to the side that lies on the bar's right.
        if (bandou.P1().SimilarTo(bandou.LatInt1->P1(), 1e-7)) bandou.LatInt1 = bandou.LatInt1->FLSt;
        if (bandou.P2().SimilarTo(bandou.LatInt2->P2(), 1e-7)) bandou.LatInt2 = bandou.LatInt2->FLDr;
    }
    return true;
}

// ---- The children's shapes ----

constexpr double LaturaMinima = 1; // mm; shorter sides are left out

// A bar as one child has it for a side: from one end to the other, with the sides that its near face meets there.
struct TMargine {
    const TImpartLat* Bandou;
    TPunctPeLatura Inceput, Sfarsit;
    const TLatura *FataLaInceput, *FataLaSfarsit;
    int DirBolta;
};

TMargine MargineDreapta(const TImpartLat& b) {
    return {&b, CapeteAx.Capat1(b), CapeteAx.Capat2(b), b.LatInt1Dr, b.LatInt2Dr, b.DirBolta};
}

TMargine MargineStanga(const TImpartLat& b) {
    return {&b, CapeteAx.Capat2(b), CapeteAx.Capat1(b), b.LatInt2St, b.LatInt1St, -b.DirBolta};
}

// Returns how far a line has come off the other one halfway between their crossing and its nearer end.
double Departare(const TLinieMarginita& linie, const TLinieMarginita& alta, TKSPointD taietura) {
    const bool laInceput = DistantaPuncte(linie.P1, taietura) < DistantaPuncte(linie.P2, taietura);
    const TKSPointD mijloc = PeLinie(linie.Linie, MijloculSegmentului(laInceput ? linie.P1 : linie.P2, taietura));
    return DistantaPuncte(mijloc, PeLinie(alta.Linie, mijloc));
}

// Returns whether a side of the one outline crosses a side of the other, which may be the same. An arch of rounded height may
// graze the tangent at its end, and a bar a corner of the other outline; that doesn't count.
bool SeIncruciseaza(const TFormaNereg& forma, const TFormaNereg& alta) {
    for (const TLatura* latura : forma)
        for (const TLatura* cealalta : alta) {
            if (latura == cealalta) continue;
            const TLinieMarginita a = IntreCapete(*latura), b = IntreCapete(*cealalta);
            for (TKSPointD p : IntersectieDrepteSauCercuri(a.Linie, b.Linie)) {
                if (!ArePunctul(a, p) || !ArePunctul(b, p)) continue;
                const auto [putin, mult] = std::minmax({Departare(a, b, p), Departare(b, a, p)});
                if ((&forma == &alta ? mult : putin) > 1) return true;
            }
        }
    return false;
}

// Cuts out the region that one or two bars bound together with the parent's sides.
class TDecupareForma {
public:
    // Takes its area off what the children before it have left. Null when there is no such region: a bar leaves the parent, or
    // crosses the other one.
    std::unique_ptr<TFormaNereg> Decupeaza(const std::vector<TMargine>& margini, double& ramasMP, TNVEngine* engine) {
        const TKSPointD start = margini[0].Inceput.Punct;
        FForma = std::make_unique<TFormaNereg>(start.X, start.Y, 0, 0, false, nullptr, engine);
        for (std::size_t i = 0; i < margini.size(); ++i) {
            const TMargine& margine = margini[i];
            TLatura* latura =
                i == 0 ? FForma->FLatura : FForma->AdaugaLatura(margine.Inceput.Punct.X, margine.Inceput.Punct.Y);
            latura->FProfil = margine.Bandou->Profil;
            latura->FHBolta = margine.Bandou->HBolta;
            latura->FDirBolta = margine.DirBolta;
            UrmeazaParintele(margine, margini[(i + 1) % margini.size()]);
        }
        PotrivesteBoltele();
        const double suprafata = FForma->SuprafataCuSensMP();
        ramasMP -= suprafata;
        constexpr double rotunjire = 0.01; // very flat parts of arches count as straight
        if (suprafata <= 0 || ramasMP < -rotunjire || SeIncruciseaza(*FForma, *FForma)) return nullptr;
        for (TLatura* colt : FColturiAcoperite)
            if (FForma->NrLaturi() > 2 && FForma->NrLatura(colt) >= 0 && SeIntalnescVecinele(*colt))
                FForma->ExcludeLatura(colt);
        for (TLatura* latura : FForma->Laturi())
            if (latura != FForma->FLatura && FForma->NrLaturi() > 2 && latura->Length() < LaturaMinima)
                FForma->ScoateLatura(latura);
        PotrivesteBoltele();
        return std::move(FForma);
    }

private:
    // Adds the parent's sides from the end of one bar to the start of the next.
    void UrmeazaParintele(const TMargine& deLa, const TMargine& panaLa) {
        TLatura *sursa = deLa.Sfarsit.Latura, *ultima = panaLa.Inceput.Latura;
        TLatura* bucata = AdaugaBucata(sursa, deLa.Sfarsit.Punct);
        const TLinieMarginita linie = IntreCapete(*sursa);
        if (sursa == ultima && Loc(linie, panaLa.Inceput.Punct) >= Loc(linie, deLa.Sfarsit.Punct) - 1e-9) return;
        if (deLa.FataLaSfarsit == sursa->FLDr) FColturiAcoperite.push_back(bucata);
        do {
            sursa = sursa->FLDr;
            bucata = AdaugaBucata(sursa, sursa->P1());
        } while (sursa != ultima);
        if (panaLa.FataLaInceput == ultima->FLSt) FColturiAcoperite.push_back(bucata);
    }

    TLatura* AdaugaBucata(TLatura* sursa, TKSPointD start) {
        TLatura* bucata = FForma->AdaugaLatura(start.X, start.Y, 0, sursa->FDirBolta, sursa->FswPrag);
        bucata->FProfil = sursa->FProfil;
        bucata->SetLBaza(sursa);
        if (sursa->AreBolta()) FBolte.emplace_back(bucata, sursa);
        return bucata;
    }

    // Returns whether the two sides beside it meet close by. Almost in one line, they would only do so far outside the window.
    static bool SeIntalnescVecinele(const TLatura& latura) {
        const TKSPointD colt =
            PunctIntersectieDreaptaSauCerc(latura.FLSt->DreaptaSauCerc(), latura.FLDr->DreaptaSauCerc(), latura.P1());
        return colt.IsNotNaN() && std::min(DistantaPuncte(colt, latura.P1()), DistantaPuncte(colt, latura.P2())) < 250;
    }

    // A part of an arch stays on its circle.
    void PotrivesteBoltele() {
        for (const auto& [bucata, sursa] : FBolte) {
            if (FForma->NrLatura(bucata) < 0) continue;
            const TKSPointD p1 = bucata->P1(), p2 = bucata->P2();
            if (p1.SimilarTo(sursa->P1(), 1e-6) && p2.SimilarTo(sursa->P2(), 1e-6))
                bucata->FHBolta = sursa->FHBolta;
            else if (bucata->Length() >= LaturaMinima)
                bucata->FHBolta =
                    SageataDinRazaPuncte(p1, p2, sursa->PCentruCerc(), sursa->FDirBolta, sursa->RazaCerc());
        }
    }

    std::unique_ptr<TFormaNereg> FForma;
    std::vector<std::pair<TLatura*, const TLatura*>> FBolte; // pieces of arches, each with the parent's side
    std::vector<TLatura*> FColturiAcoperite; // pieces between a bar's axis and a corner that the bar's face passes
};

// Returns whether a point of the daylight lies under a bar or in a pane.
bool EsteAcoperit(const TOchi& impartit, TKSPointD punct) {
    return std::ranges::any_of(impartit.FFormaNereg->FDimImpartLat,
                               [&](const TImpartLat& b) {
                                   const TKSPointD peAx = PeLinie(DreaptaSauCercBandou(dbndAx, cp0, b), punct);
                                   return DistantaPuncte(peAx, punct) <= b.Profil.C_Total;
                               }) ||
           std::ranges::any_of(impartit.FOchiuri, [&](const auto& copil) {
               return PunctInInel(copil->FFormaNC_Geam->FLatura, cp0, punct);
           });
}

// Returns whether the pane on that side of the bar gets all the light there. Where the bar's face leaves the glass and
// enters it again, it may cut off two pieces, of which the pane is only one. The other one must be dark.
bool PrimesteLumina(const TOchi& impartit, const TImpartLat& bandou, TDirBandou fata, const TOchi& copil) {
    const std::vector<TBucataFata> inGeam = BucatileFetei(bandou, fata, cpGeam, impartit.FFormaNC_Geam->FLatura, cp0);
    if (inGeam.size() < 2) return !inGeam.empty() && inGeam[0].LangaBandou > 0;
    const TFormaNereg& lumina = *impartit.FFormaNC_Total;
    return std::ranges::all_of(lumina.Laturi(), [&](const TLatura* l) { return EsteAcoperit(impartit, l->P1()); }) &&
           std::ranges::all_of(BucatileFetei(bandou, fata, cpTotal, lumina.FLatura, cp0), [&](const TBucataFata& b) {
               return b.LangaBandou < 1 || PunctInInel(copil.FFormaNC_Geam->FLatura, cp0, b.Mijloc);
           });
}

} // namespace

bool TOchi::ImparteOchiNeregulat(TTipImpNereg TipImpartire, std::vector<TImpartLat> DimImpNereg, int NrUltimuluiOchi) {
    MarcheazaReConsum();
    if (DimImpNereg.empty() || !FFormaNereg) return false;
    if (TipImpartire == tinLaturaUnghi) {
        double distanta = 0;
        for (TImpartLat& bandou : DimImpNereg)
            bandou.DreaptaImp =
                DreaptaLaUnghiDeLatura(*FFormaNereg->FLaturaSelectata, distanta += bandou.Dim, bandou.Unghi1Impartire);
        TipImpartire = tinDreapta;
    }
    OrdoneazaBandourileParalele(*FFormaNereg, DimImpNereg);
    for (const TImpartLat& bandou : DimImpNereg)
        FParinteFereastraUsa->VerificaSiRefaceUltimulIDGrupaBandou(bandou.IDGrupa);

    GolesteOchiul();
    const double geamMP = SuprafataMP_Geam();
    // A short side may have no room on the glass line, wherever the bars run.
    const bool geamIntreg = FFormaNC_Geam && !SeIncruciseaza(*FFormaNC_Geam, *FFormaNC_Geam);
    FFormaNereg->FLaturaImp = nullptr;
    FFormaNereg->FTipImpNereg = TipImpartire;
    if (TipImpartire == tinNu) return false;
    for (TImpartLat& bandou : DimImpNereg)
        GenereazaIDuriProfil(bandou.Profil, *FParinteFereastraUsa, FVarDefO->swPastreazaIDUnicProfilLaRecreare);
    if (!AseazaBandourile(*this, DimImpNereg)) return false;

    const TDimImpartLat& bandouri = FFormaNereg->FDimImpartLat = std::move(DimImpNereg);
    double ramasMP = FFormaNereg->SuprafataAproxMP();
    for (std::size_t k = 0; k <= bandouri.size(); ++k) {
        std::vector<TMargine> margini;
        if (k < bandouri.size()) margini.push_back(MargineDreapta(bandouri[k]));
        if (k > 0) margini.push_back(MargineStanga(bandouri[k - 1]));
        std::unique_ptr<TFormaNereg> forma = TDecupareForma().Decupeaza(margini, ramasMP, FNVEng);
        if (!forma) {
            GolesteOchiul();
            return false;
        }
        FOchiuri.push_back(std::make_unique<TOchi>(NrUltimuluiOchi + int(k) + 1, this, nullptr, FParinteFereastraUsa,
                                                   FTipSipciSiGarnituri, FTermopan, std::move(forma)));
    }
    SeteazaImbinariBandouriPeToc();
    for (const auto& copil : FOchiuri) copil->CalculeazaPuncteInterioareForma();
    // The glass of each child lies inside the child and inside the glass that was there before.
    const auto areGeam = [&](const auto& copil) {
        const TFormaNereg* geam = copil->FFormaNC_Geam.get();
        return copil->FFormaNereg->FLatura->Length() >= LaturaMinima && geam && geam->SuprafataCuSensMP() > 1e-6 &&
               geam->SuprafataAproxMP() <= std::min(copil->SuprafataMP(), geamMP) &&
               !(geamIntreg && (SeIncruciseaza(*geam, *geam) || SeIncruciseaza(*geam, *FFormaNC_Geam)));
    };
    bool reusit = CalculeazaIntersectiileBandourilor() && std::ranges::all_of(FOchiuri, areGeam);
    for (std::size_t k = 0; reusit && k < bandouri.size(); ++k)
        reusit = PrimesteLumina(*this, bandouri[k], dbndDr, *FOchiuri[k]) &&
                 PrimesteLumina(*this, bandouri[k], dbndSt, *FOchiuri[k + 1]);
    if (reusit) return true;
    GolesteOchiul();
    return false;
}

void TOchi::GolesteOchiul() {
    Goleste();
    if (!FFormaNereg) return;
    FFormaNereg->FDimImpartLat.clear();
    FFormaNereg->FDimImpartLatGrupa.clear();
    Reface_FormaNCote();
}

// Where a bar stands between frame and threshold, it forms a corner with the end of the one and the start of the other.
void TOchi::SeteazaImbinariBandouriPeToc() {
    TFereastraUsa& fereastra = *FParinteFereastraUsa;
    for (int i = 0; TImpartLat* bandou = PImpartLatNereg(i); ++i) {
        TLatura* dupa = fereastra.BandouPeTocSiPragL(this, i, 2);
        if (!dupa) dupa = fereastra.BandouPeTocSiPragL(this, i, 1);
        TBazaDateCDS* catalog = FVarDefO->FTab.get();
        if (!dupa || !catalog || !catalog->SeteazaSerie(fereastra.FSerieProfile) || !catalog->cdsImbinariColt.Active())
            continue;
        TLatura* inainte = dupa->FLSt;
        const auto imbina = [&](TProfil& p1, TProfil& p2) {
            FFunctiiNV->SeteazaImbinarileLaColturiP1P2(catalog->cdsImbinariColt, EOchiInTocCuDescExt(), p1, p2, false,
                                                       false, TProfile0123Coliniare::Nu);
        };
        imbina(inainte->FProfil, bandou->Profil);
        imbina(bandou->Profil, dupa->FProfil);
        for (const TLatura* latura : {inainte, dupa}) fereastra.AplicaTProfilInToataFerestra(TProfil(latura->FProfil));
        CalculeazaPuncteInterioareForma();
    }
}

TImpartire TOchi::ImpartirePrimulBnd() {
    if (!FFormaNereg) return FImpartire;
    return FFormaNereg->FDimImpartLat.empty() ? imNU : FFormaNereg->FDimImpartLat.front().TipImpartLat();
}

void TOchi::Copiaza_DimImpartLatGrupa(TFormaNereg* FormaN) {
    if (!FFormaNereg || !FormaN) return;
    FFormaNereg->Copiaza_DimImpartLatGrupa(*FormaN);
    RecalculeazaImpartireNeregGrupata();
}
