// The three outlines that an opening on a shape derives from it: on the inner line of its profiles, on the glass line,
// on the daylight line. A child's outline runs along the faces of its parent's bars and along the parent's sides.
#include "design/model/opening/Ochi.h"

#include "design/model/opening/CapeteBandou.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ConturInterior.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/LinieMarginita.h"
#include "design/model/shape/Sprosuri.h"

#include <array>
#include <unordered_map>

namespace {

// Lines of two profiles that differ by no more run on in one: this stays within the clearance of the glass.
constexpr double DiferentaMica = 4;

constexpr double LuminaNeglijabila = 0.1; // daylight that is no wider than this counts as none

// Builds one outline. That of a child is the outline of its parent, cut along the faces of the parent's bars. The sides
// keep the circles of the sides that they are made from.
class TContur {
public:
    // pentruSipci: an inner outline for glazing beads, see TConturSipci.
    TContur(TOchi& ochi, const TCapeteBandou& fataSt, const TCapeteBandou& fataDr, bool pentruSipci = false)
        : FOchi(ochi), FFataSt(fataSt), FFataDr(fataDr), FCota(fataSt.CotaLaturi), FPentruSipci(pentruSipci) {}

    // Null for a child whose parent's bars are missing.
    std::unique_ptr<TFormaNereg> Construieste() {
        if (!Contureaza()) return nullptr;
        if (FCota == cpInt) {
            UnesteLaturile();
            ScoateLaturileFaraLungime();
        }
        for (TLatura* latura : *FForma) latura->FUnghi = latura->UnghiCuLatSt();
        return std::move(FForma);
    }

private:
    // Leaves sides in one line apart, since a bar may separate them. Returns false when the parent's bars are missing.
    bool Contureaza() {
        if (!FOchi.FParinteOchi) {
            DinFormaProprie();
            return true;
        }
        TContur parinte(*FOchi.FParinteOchi, FFataSt, FFataDr, FPentruSipci);
        if (!parinte.Contureaza()) return false;
        FForma = std::move(parinte.FForma);
        FSurse = std::move(parinte.FSurse);
        const int index = FOchi.IndexInOchiParinte();
        const bool taiat = Taie(index - 1, FFataSt), taiatSiAici = Taie(index, FFataDr);
        if (!taiat && !taiatSiAici) return false;
        ScoateColturileNeglijabile();
        ScoateVarfurileFaraLumina();
        PotrivesteBoltele();
        return true;
    }

    void PotrivesteBoltele() {
        for (TLatura* latura : *FForma)
            if (latura->AreBolta() || latura->FRazaCercNecesara > 0) // a short piece may have looked straight before
                latura->FHBolta = SageataPesteCapete(latura->P1(), latura->P2(), latura->FPCentruCercNecesar,
                                                     latura->FDirBolta, latura->FRazaCercNecesara);
    }

    // The lines of two sides that run on into each other never meet when one profile is wider: at the joint the outline
    // steps from one line to the other.
    void PuneTreptele() {
        for (TLatura* latura : FForma->Laturi()) {
            if (FCota == cpInt && (latura->AreBolta() || latura->FLSt->AreBolta())) continue; // see ArcSipca
            TKSPointD inainte = PeLinieProprie(*latura->FLSt, latura->P1()),
                      dupa = PeLinieProprie(*latura, latura->P1());
            if (DistantaPuncte(inainte, dupa) <= (FCota == cpInt ? TolerantaCalcul : DiferentaMica)) continue;
            if (EsteCapatDeBolta(*latura)) {
                inainte = LaTaietura(*latura->FLSt, *latura, inainte);
                dupa = LaTaietura(*latura, *latura, dupa);
            }
            FSurse[FForma->InsereazaLatura(latura->FLSt, inainte.X, inainte.Y, 0, 0, false)] = nullptr;
            latura->SetP1(dupa);
        }
    }

    // Returns whether the side starts where two of the frame's sides meet, one of them an arch.
    bool EsteCapatDeBolta(const TLatura& latura) const {
        const TLatura *sursa = FSurse.at(&latura), *dinainte = FSurse.at(latura.FLSt);
        return sursa && dinainte && sursa->FLSt == dinainte && sursa->AreBolta() != dinainte->AreBolta();
    }

    // Returns where a side's own line meets the saw cut at the start of "laColt", which runs from the frame's outer corner.
    TKSPointD LaTaietura(const TLatura& latura, const TLatura& laColt, TKSPointD capat) const {
        const TLatura& sursa = *FSurse.at(&latura);
        const TKSPointD punct = PunctIntersectieDreaptaSauCerc(sursa.LinieLaAdancimea(sursa.FProfil.Cota(FCota)),
                                                               {FSurse.at(&laColt)->P1(), laColt.P1()}, capat);
        return punct.IsNotNaN() ? punct : capat;
    }

    // Returns the point nearest to an end of the side on the line that its own profile gives it.
    TKSPointD PeLinieProprie(const TLatura& latura, TKSPointD capat) const {
        const TLatura* sursa = FSurse.at(&latura);
        if (!sursa) return capat;
        if (sursa->AreBolta()) {
            const double raza = latura.FRazaCercNecesara; // 0 where the line lies deeper than the arch's radius
            return raza > 0 ? PunctLaDistantaDeP1(latura.FPCentruCercNecesar, capat, raza) : capat;
        }
        return ProiectiePunctPeDreapta(capat, EcuatieDreapta(sursa->P1CColiniar(FCota), sursa->P2CColiniar(FCota)));
    }

    // Lays a side that stands for several of different widths along the line of the narrowest one.
    void Indreapta(TLatura& latura) {
        const TDreaptaSauCerc linie = {PeLinieProprie(latura, latura.P1()), PeLinieProprie(latura, latura.P2())};
        for (TLatura* capat : {&latura, latura.FLDr}) {
            const TLatura& vecina = capat == &latura ? *latura.FLSt : *capat;
            const TKSPointD colt = PunctIntersectieDreaptaSauCerc(vecina.DreaptaSauCerc(), linie, capat->P1());
            if (colt.IsNotNaN()) capat->SetP1(colt);
        }
    }

    // On the inner line, sides in one line count as one, but a bead ends where the width changes.
    void UnesteLaturile() {
        std::vector<TLatura*> unite;
        for (TLatura* latura : FForma->Laturi()) {
            const TLatura* sursa = FSurse.at(latura);
            if (!sursa || !sursa->FEsteColiniaraCuLaturaSt) continue;
            TLatura *treapta = FSurse.at(latura->FLSt) ? nullptr : latura->FLSt,
                    *unita = treapta ? treapta->FLSt : latura->FLSt;
            const TLatura*& ingusta = FSurse.at(unita);
            if (!ingusta || ingusta->FParinteFormaN != sursa->FParinteFormaN) continue; // a bar ends between them
            const TLatura* dinainte = sursa->FLSt;
            while (dinainte->Length() == 0) dinainte = dinainte->FLSt;
            if (FPentruSipci && std::abs(sursa->FProfil.C_Int - dinainte->FProfil.C_Int) > DiferentaMica) continue;
            if (sursa->FProfil.C_Int < ingusta->FProfil.C_Int && sursa->Length() > 0) ingusta = sursa;
            if (treapta) {
                FForma->ScoateLatura(treapta);
                unite.push_back(unita);
            }
            const bool prima = FForma->FLatura == latura;
            FForma->ScoateLatura(latura);
            if (prima) FForma->FLatura = unita;
        }
        for (TLatura* latura : unite)
            if (FForma->NrLatura(latura) >= 0) Indreapta(*latura);
        PotrivesteBoltele();
    }

    // Returns whether the side runs along one of the parent's bars.
    bool EstePeBandou(const TLatura& latura) const { return FOchi.FFormaNereg->NrLatura(FSurse.at(&latura)) >= 0; }

    // A bar may end so near to a corner that next to nothing is left of its other side. The parent's shape lacks that.
    void ScoateColturileNeglijabile() {
        const auto lipseste = [&](const TLatura* latura) {
            const TLatura* sursa = FSurse.at(latura);
            return sursa && !EstePeBandou(*latura) &&
                   !FOchi.FParinteOchi->FFormaNereg->AreIDUnicProfil(sursa->FProfil.IDUnicProfil);
        };
        std::vector<TLatura*> colturi;
        double suprafata = 0; // m2
        for (TLatura* latura : FForma->Laturi()) {
            if (!lipseste(latura)) continue;
            if (lipseste(latura->FLDr) || FSurse.at(latura->FLSt) == FSurse.at(latura->FLDr))
                return; // more than a corner
            colturi.push_back(latura);
            const TKSPointD colt = PunctIntersectieDreaptaSauCerc(latura->FLSt->DreaptaSauCerc(),
                                                                  latura->FLDr->DreaptaSauCerc(), latura->P1());
            suprafata += SuprafataPoligonMP({latura->P1(), latura->P2(), colt});
        }
        // The inner line carries sashes, whose shapes would follow the slightest difference.
        if (suprafata < (FCota == cpInt ? 1.5e-5 : 1e-6))
            for (TLatura* latura : colturi) FForma->ExcludeLatura(latura);
    }

    // Where a bar passes a notch's corner closely, the profiles may leave no light between the bar and the side behind it.
    // A spike of glass would lie hidden there; the pane ends at the corner instead.
    void ScoateVarfurileFaraLumina() {
        if (FCota == cpTotal) return;
        for (TLatura* latura : FForma->Laturi())
            if (EsteVarfFaraLumina(*latura->FLSt, *latura, *latura->FLDr) ||
                EsteVarfFaraLumina(*latura->FLDr, *latura, *latura->FLSt))
                FForma->ExcludeLatura(latura);
    }

    // The side runs from the bar to its corner with "vecina".
    bool EsteVarfFaraLumina(const TLatura& bandou, const TLatura& latura, const TLatura& vecina) const {
        const bool laSfarsit = latura.FLDr == &vecina;
        const TLatura& dupaColt = laSfarsit ? vecina : latura;
        if (!FSurse.at(&latura) || !FSurse.at(&vecina)) return false; // a step between two widths
        if (!EstePeBandou(bandou) || EstePeBandou(latura) || latura.FRazaCercNecesara > 0 ||
            vecina.FRazaCercNecesara > 0 || !EsteIntrand(dupaColt.UnghiCuLatSt()) ||
            InInterior(bandou, bandou.DreaptaSauCerc(), dupaColt.P1()) <= 0)
            return false;
        // Light comes through if the visible edges of the side and the bar cross before they reach the corner.
        const auto muchie = [&](const TLatura& l) {
            return l.LinieLaAdancimea(l.FProfil.C_Total - l.FProfil.Cota(FCota));
        };
        const TDreaptaSauCerc linie = muchie(latura);
        const TKSPointD colt = PunctIntersectieDreaptaSauCerc(linie, muchie(vecina), dupaColt.P1()),
                        varf = PeLinie(linie, laSfarsit ? latura.P1() : latura.P2());
        return std::ranges::none_of(IntersectieDrepteSauCercuri(linie, muchie(bandou)),
                                    [&](TKSPointD p) { return PunctPeSegment(p, varf, colt, LuminaNeglijabila); });
    }

    // A bar whose line runs through a corner leaves one, between two beads that meet in that corner.
    void ScoateLaturileFaraLungime() {
        for (TLatura* latura : FForma->Laturi())
            if (FForma->NrLaturi() > 2 && latura->Length() < TolerantaCalcul) FForma->ScoateLatura(latura);
    }

    void DinFormaProprie() {
        for (const TLatura* sursa : *FOchi.FFormaNereg) {
            Adauga(*sursa, sursa, sursa->P1C(FCota));
            // Where two sides in one line differ in width, the glass steps from one to the other.
            const bool cuTreapta =
                sursa != FOchi.FFormaNereg->FLatura && FOchi.FFormaNereg->FDimImpartLat.empty() &&
                (FCota == cpGeam || (FCota == cpTotal && sursa->FProfil.C_Geam != sursa->FLDr->FProfil.C_Geam));
            if (!cuTreapta || !sursa->EsteColiniaraCuLaturaDr()) continue;
            const TKSPointD capat = sursa->P2C(FCota);
            FSurse[FForma->AdaugaLatura(capat.X, capat.Y)] = nullptr;
        }
        PotrivesteBoltele();
        PuneTreptele();
        PotrivesteBoltele();
    }

    // Cuts off the outline what lies beyond that face of the parent's bar. Returns false when there is no such bar, as
    // before the first child and after the last one.
    bool Taie(int index, const TCapeteBandou& fata) {
        const TImpartLat* bandou = FOchi.FParinteOchi->PImpartLatNereg(index);
        const TLatura* peBandou = bandou ? FOchi.FFormaNereg->LaturaDupaIDProfil(bandou->Profil.IDUnicProfil) : nullptr;
        if (!peBandou) return false;
        std::vector<TBucataFata> bucati = BucatileFetei(*bandou, fata.Fata, fata.CotaBandou, FForma->FLatura, cp0);
        const TDreaptaSauCerc linie = DreaptaSauCercBandou(fata.Fata, fata.CotaBandou, *bandou);
        const auto taieLumina = [&](const TBucataFata& b) {
            return b.LangaBandou > 0 && TrecePrinForma(b, linie) && !EstePeMargine(b);
        };
        if (FCota == cpTotal && std::ranges::none_of(bucati, taieLumina)) {
            if (!EsteAiciLumina(*bandou)) StrangeIn(FOchi.FFormaNereg->CentruDeGreutate());
            return true;
        }
        std::vector<TPunctPeLatura> colturi = ConturTaiat(bucati, fata.Fata == dbndSt);
        const auto peBandouri = std::ranges::count(colturi, nullptr, &TPunctPeLatura::Latura);
        if (FCota == cpTotal && peBandouri < std::ssize(bucati)) // light in several places counts as one
            colturi = ConturTaiat({{bucati.front().Inceput, bucati.back().Sfarsit, {}, 1}}, fata.Fata == dbndSt);
        if (bucati.empty() && !FTaiate.empty()) { // no room between two bars: there and back along the other one
            TLatura* cealalta = FForma->FLatura;
            colturi = {{cealalta->P2(), nullptr},
                       {cealalta->P1(), cealalta->FLSt},
                       {cealalta->P1(), cealalta},
                       {cealalta->P2(), cealalta->FLDr}};
        }
        if (colturi.empty()) return true;
        FTaiate.push_back(std::move(FForma));
        for (const auto& [start, latura] : colturi)
            latura ? Adauga(*latura, FSurse.at(latura), start) : Adauga(*peBandou, peBandou, start);
        PotrivesteBoltele();
        return true;
    }

    // An arched bar's circle may meet light on its far side. One point can't tell: there the bar may just touch another.
    bool TrecePrinForma(const TBucataFata& b, const TDreaptaSauCerc& fata) const {
        return std::ranges::any_of(std::array{b.Inceput.Punct, b.Mijloc, b.Sfarsit.Punct}, [&](TKSPointD p) {
            return PunctInInel(FForma->FLatura, cp0, PeLinie(fata, PunctLaLoc(Segment(p, b.Mijloc), 0.5)));
        });
    }

    // Where the bar doesn't cut the light, all of it lies in this pane, or none: the point farthest from the bar tells.
    bool EsteAiciLumina(const TImpartLat& bandou) const {
        const TDreaptaSauCerc ax = DreaptaSauCercBandou(dbndAx, cp0, bandou);
        const auto panaLaAx = [&](TKSPointD p) { return DistantaPuncte(PeLinie(ax, p), p); };
        std::vector<TKSPointD> puncte;
        for (const TLatura* latura : *FForma) {
            puncte.push_back(latura->P1());
            puncte.push_back(PunctLaLoc(IntreCapete(*latura), 0.5));
        }
        const TKSPointD departe = std::ranges::max(puncte, {}, panaLaAx);
        return panaLaAx(departe) > bandou.Profil.C_Total + LuminaNeglijabila &&
               PunctInInel(FOchi.FFormaNereg->FLatura, cp0, departe);
    }

    // Returns whether that stretch of a face is a side of the outline, as where two bars touch.
    bool EstePeMargine(const TBucataFata& b) const {
        const auto la = [](TKSPointD p1, TKSPointD p2) { return p1.SimilarTo(p2, LuminaNeglijabila); };
        return std::ranges::any_of(FForma->Laturi(), [&](const TLatura* l) {
            return la(PunctLaLoc(IntreCapete(*l), 0.5), b.Mijloc) &&
                   (la(l->P1(), b.Inceput.Punct) || la(l->P1(), b.Sfarsit.Punct));
        });
    }

    // Leaves an outline without width.
    void StrangeIn(TKSPointD punct) {
        for (TLatura* latura : *FForma) {
            latura->SetP1(punct);
            latura->FHBolta = latura->FRazaCercNecesara = 0;
        }
    }

    // "model": the source itself, or the side of the outline that is being cut.
    void Adauga(const TLatura& model, const TLatura* sursa, TKSPointD start) {
        TLatura* latura;
        if (FForma) {
            latura = FForma->AdaugaLatura(start.X, start.Y, model.FHBolta, model.FDirBolta, model.FswPrag);
        } else {
            FForma = std::make_unique<TFormaNereg>(start.X, start.Y, model.FHBolta, model.FDirBolta, model.FswPrag,
                                                   &FOchi, FOchi.FNVEng);
            latura = FForma->FLatura;
        }
        FSurse[latura] = sursa;
        if (sursa && sursa->AreBolta()) {
            latura->FRazaCercNecesara = sursa->RazaCercC(FCota);
            latura->FPCentruCercNecesar = sursa->PCentruCerc();
        }
        if (FCota != cpTotal) latura->FProfil = model.FProfil;
    }

    TOchi& FOchi;
    const TCapeteBandou &FFataSt, &FFataDr;
    const TTipCotaProfil FCota;
    const bool FPentruSipci;
    std::unique_ptr<TFormaNereg> FForma;
    std::vector<std::unique_ptr<TFormaNereg>> FTaiate;         // the outlines that the bars have cut
    std::unordered_map<const TLatura*, const TLatura*> FSurse; // on whose line each side lies; null for a step
};

// The glazing beads lie on the inner outline, and their link texts ask its sides for the other lines of the profiles.
void CalculeazaLiniileProfilelor(const TFormaNereg& interior) {
    for (TLatura* latura : interior) latura->FAdancime = latura->FProfil.Cota(cpInt);
    for (TLatura* latura : interior)
        for (TTipCotaProfil cota : {cpTotal, cpGeam, cpInt, cpFalt, cpBuza}) {
            latura->CalculeazaPunctInteriorTipCota(cota, nullptr, nullptr);
            latura->CalculeazaPunctInterior2TipCota(cota, nullptr, nullptr);
        }
}

// Sides in one line, of this opening or of an outer one, differ in width.
bool AreTrepte(const TOchi& ochi) {
    const auto treapta = [](const TLatura* latura) {
        return latura->FEsteColiniaraCuLaturaSt &&
               std::abs(latura->FProfil.C_Int - latura->FLSt->FProfil.C_Int) > DiferentaMica;
    };
    for (const TOchi* o = &ochi; o && o->FFormaNereg; o = o->FParinteOchi)
        if (std::ranges::any_of(o->FFormaNereg->Laturi(), treapta)) return true;
    return false;
}

bool AreFormaNeimpartita(const TOchi& ochi) { return ochi.FFormaNereg && ochi.FFormaNereg->FDimImpartLat.empty(); }

} // namespace

void TOchi::CalculeazaPuncteInterioareForma() {
    if (!FFormaNereg) return;
    const auto primaLatura = [](const TFormaNereg* forma) { return forma ? forma->FLatura : nullptr; };
    const TOchi* gazda = FParinteRama ? FParinteRama->FParinteOchi : nullptr;
    FFormaNereg->CalculeazaPuncteInterioare(FRama ? primaLatura(FRama->FN()) : nullptr,
                                            gazda ? primaLatura(gazda->FFormaNereg.get()) : nullptr);
}

void TOchi::Reface_FormaNCote() {
    CalculeazaPuncteInterioareForma();
    Reface_FormaNC_Int();
    Reface_FormaNC_Geam();
    Reface_FormaNC_Total();
    if (FSprosuri) FSprosuri->CalculeazaInt1Int2();
}

void TOchi::Reface_FormaNC_Int() {
    FFormaNC_Int = AreFormaNeimpartita(*this) ? TContur(*this, CapeteStInt, CapeteDrInt).Construieste() : nullptr;
    if (FFormaNC_Int) CalculeazaLiniileProfilelor(*FFormaNC_Int);
}

void TOchi::Reface_FormaNC_Geam() {
    FFormaNC_Geam =
        AreFormaNeimpartita(*this) && !FRama ? TContur(*this, CapeteStGeam, CapeteDrGeam).Construieste() : nullptr;
    if (FFormaNC_Geam) FFormaNC_Geam->ScaleazaLaturileCuCota(FDifC_Geam, FDifC_GeamAccSus);
    FDifC_GeamOLD = FDifC_Geam;
}

void TOchi::Reface_FormaNC_Total() {
    FFormaNC_Total =
        AreFormaNeimpartita(*this) && !FRama ? TContur(*this, CapeteStTotal, CapeteDrTotal).Construieste() : nullptr;
}

TConturSipci::TConturSipci(TOchi& ochi) : FForma(ochi.FFormaNC_Int.get()) {
    if (!FForma || !AreTrepte(ochi)) return;
    FCuTrepte = TContur(ochi, CapeteStInt, CapeteDrInt, true).Construieste();
    CalculeazaLiniileProfilelor(*FCuTrepte);
    FForma = FCuTrepte.get();
}

TConturSipci::~TConturSipci() = default;

bool EsteTreapta(const TLatura& latura) { return latura.FProfil.IsEmpty(); }
