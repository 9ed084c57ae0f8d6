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

#include <unordered_map>

namespace {

// Lines of two profiles that differ by no more run on in one: this stays within the clearance of the glass.
constexpr double DiferentaMica = 4;

// Builds one outline; the sides keep the circles of the sides that they are made from.
class TContur {
public:
    // pentruSipci: an inner outline for glazing beads, see TConturSipci.
    TContur(TOchi& ochi, const TCapeteBandou& fataSt, const TCapeteBandou& fataDr, bool pentruSipci = false)
        : FOchi(ochi), FFataSt(fataSt), FFataDr(fataDr), FCota(fataSt.CotaLaturi), FPentruSipci(pentruSipci) {}

    // Null for a child whose parent's bars are missing or not computed.
    std::unique_ptr<TFormaNereg> Construieste() {
        if (!FOchi.FParinteOchi)
            DinFormaProprie();
        else if (!DinBandourileParintelui())
            return nullptr;
        PotrivesteBoltele();
        if (!FUnite.empty()) {
            for (TLatura* latura : FUnite) Indreapta(*latura);
            PotrivesteBoltele();
        }
        if (FOchi.FParinteOchi) {
            const int laturi = FForma->NrLaturi();
            ScoateLaturileIntoarse();
            ScoateVarfurileFaraLumina();
            if (FForma->NrLaturi() < laturi) PotrivesteBoltele();
        }
        if (FCota == cpInt) ScoateLaturileFaraLungime();
        if ((FCota != cpInt || FPentruSipci) && PuneTreptele()) PotrivesteBoltele();
        for (TLatura* latura : *FForma) latura->FUnghi = latura->UnghiCuLatSt();
        // The inner line carries sashes, whose shapes would follow the slightest difference.
        const double neglijabil = FCota == cpInt ? 1.5e-5 : 1e-6; // m2
        if (auto taiat = DinConturulParintelui();
            taiat && std::abs(taiat->SuprafataAproxMP() - FForma->SuprafataAproxMP()) > neglijabil)
            return taiat;
        return std::move(FForma);
    }

private:
    void PotrivesteBoltele() {
        for (TLatura* latura : *FForma)
            if (latura->AreBolta() || latura->FRazaCercNecesara > 0) // a short piece may have looked straight before
                latura->FHBolta = SageataPesteCapete(latura->P1(), latura->P2(), latura->FPCentruCercNecesar,
                                                     latura->FDirBolta, latura->FRazaCercNecesara);
    }

    // The lines of two sides that run on into each other never meet when one profile is wider: at the joint the outline
    // steps from one line to the other. Returns whether there is a step.
    bool PuneTreptele() {
        bool puse = false;
        for (TLatura* latura : FForma->Laturi()) {
            if (FPentruSipci && (latura->AreBolta() || latura->FLSt->AreBolta())) continue; // see ArcSipca
            TKSPointD inainte = PeLinieProprie(*latura->FLSt, latura->P1()),
                      dupa = PeLinieProprie(*latura, latura->P1());
            if (DistantaPuncte(inainte, dupa) <= (FPentruSipci ? 0.01 : DiferentaMica)) continue;
            if (EsteCapatDeBolta(*latura)) {
                inainte = LaTaietura(*latura->FLSt, *latura, inainte);
                dupa = LaTaietura(*latura, *latura, dupa);
            }
            FForma->InsereazaLatura(latura->FLSt, inainte.X, inainte.Y, 0, 0, false);
            latura->SetP1(dupa);
            puse = true;
        }
        return puse;
    }

    // Returns whether the side starts where two of the frame's sides meet, one of them an arch.
    bool EsteCapatDeBolta(const TLatura& latura) const {
        const auto sursa = FSurse.find(&latura), dinainte = FSurse.find(latura.FLSt);
        return sursa != FSurse.end() && dinainte != FSurse.end() && sursa->second->FLSt == dinainte->second &&
               sursa->second->AreBolta() != dinainte->second->AreBolta();
    }

    // Returns where a side's own line meets the saw cut at the start of "laColt", which runs from the frame's outer corner.
    TKSPointD LaTaietura(const TLatura& latura, const TLatura& laColt, TKSPointD capat) const {
        const TLatura& sursa = *FSurse.at(&latura);
        const TKSPointD punct = PunctIntersectieDreaptaSauCerc(sursa.LinieLaAdancimea(sursa.FProfil.Cota(FCota)),
                                                               Segment(FSurse.at(&laColt)->P1(), laColt.P1()), capat);
        return punct.IsNotNaN() ? punct : capat;
    }

    // Returns the point nearest to an end of the side on the line that its own profile gives it.
    TKSPointD PeLinieProprie(const TLatura& latura, TKSPointD capat) const {
        const auto sursa = FSurse.find(&latura);
        if (sursa == FSurse.end()) return capat;
        if (sursa->second->AreBolta()) {
            const double raza = latura.FRazaCercNecesara; // 0 where the line lies deeper than the arch's radius
            return raza > 0 ? PunctLaDistantaDeP1(latura.FPCentruCercNecesar, capat, raza) : capat;
        }
        return ProiectiePunctPeDreapta(
            capat, EcuatieDreapta(sursa->second->P1CColiniar(FCota), sursa->second->P2CColiniar(FCota)));
    }

    // Lays a side that stands for several of different widths along the line of the narrowest one.
    void Indreapta(TLatura& latura) {
        TDreaptaSauCerc linie;
        linie.Reset();
        linie.P1 = PeLinieProprie(latura, latura.P1());
        linie.P2 = PeLinieProprie(latura, latura.P2());
        for (TLatura* capat : {&latura, latura.FLDr}) {
            const TLatura& vecina = capat == &latura ? *latura.FLSt : *capat;
            const TKSPointD colt = PunctIntersectieDreaptaSauCerc(vecina.DreaptaSauCerc(), linie, capat->P1());
            if (colt.IsNotNaN()) capat->SetP1(colt);
        }
    }

    // Returns whether the side runs along one of the parent's bars.
    bool EstePeBandou(const TLatura& latura) const { return FOchi.FFormaNereg->NrLatura(FSurse.at(&latura)) >= 0; }

    // The faces of two bars that meet on the frame, like the rays of a fan, may cross before they reach it. The frame's side
    // would then run backwards between them.
    void ScoateLaturileIntoarse() {
        for (TLatura* latura : FForma->Laturi()) {
            if (!EstePeBandou(*latura->FLSt) || !EstePeBandou(*latura->FLDr)) continue;
            const TDreaptaSauCerc inainte = IntreCapete(*latura->FLSt), dupa = IntreCapete(*latura->FLDr);
            if (!SeTaie(inainte, dupa)) continue;
            const TKSPointD colt = PunctIntersectieDreaptaSauCerc(inainte, dupa, latura->P1());
            if (DistantaCuSemnPunctDreapta(colt, latura->P1(), latura->P2()) < 0) FForma->ExcludeLatura(latura);
        }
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
        if (!EstePeBandou(bandou) || EstePeBandou(latura) || FSurse.at(&latura)->AreBolta() ||
            FSurse.at(&vecina)->AreBolta() || !EsteIntrand(dupaColt.UnghiCuLatSt()) ||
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
                                    [&](TKSPointD p) { return PunctPeSegment(p, varf, colt, 0.1); });
    }

    // A bar whose line runs through a corner leaves one, between two beads that meet in that corner.
    void ScoateLaturileFaraLungime() {
        for (TLatura* latura : FForma->Laturi())
            if (FForma->NrLaturi() > 2 && latura->Length() < 0.01) FForma->ScoateLatura(latura);
    }

    // Where two sides in one line differ in width, the glass steps from one to the other.
    void DinFormaProprie() {
        std::vector<TLatura*> laturi = FOchi.FFormaNereg->Laturi();
        if (FCota == cpInt) // the shape may begin in the middle of a straight edge
            std::ranges::rotate(laturi, std::ranges::find(laturi, laturi.front()->LStColiniarPrima()));
        for (const TLatura* sursa : laturi) {
            if (!FForma) {
                Adauga(*sursa, sursa->P1C(FCota));
                continue;
            }
            AdaugaLaturaIntreaga(*sursa);
            const bool cuTreapta =
                FCota == cpGeam || (FCota == cpTotal && sursa->FProfil.C_Geam != sursa->FLDr->FProfil.C_Geam);
            if (!cuTreapta || !sursa->EsteColiniaraCuLaturaDr()) continue;
            const TKSPointD capat = sursa->P2C(FCota);
            FForma->AdaugaLatura(capat.X, capat.Y);
        }
    }

    // A bar that ends in or near a corner leaves only one of the corner's sides to the opening, but the other one's profile
    // may still reach past the bar. The parent's outline knows it. Returns what the bars leave of that; null for the outer opening's
    // children, which have their corners from its own sides.
    std::unique_ptr<TFormaNereg> DinConturulParintelui() const {
        if (!FOchi.FParinteOchi) return nullptr;
        TContur contur(FOchi, FFataSt, FFataDr, FPentruSipci);
        contur.FForma = TContur(*FOchi.FParinteOchi, FFataSt, FFataDr, FPentruSipci).Construieste();
        if (!contur.FForma) return nullptr;
        const int index = FOchi.IndexInOchiParinte();
        if (!contur.Taie(index - 1, FFataSt) || !contur.Taie(index, FFataDr)) return nullptr;
        if (!FOchi.FParinteOchi->FParinteOchi && !contur.FInBucati) return nullptr;
        contur.ScoateVarfurileFaraLumina();
        contur.PotrivesteBoltele();
        if (FCota == cpInt) contur.ScoateLaturileFaraLungime();
        for (TLatura* latura : *contur.FForma) latura->FUnghi = latura->UnghiCuLatSt();
        return std::move(contur.FForma);
    }

    // Cuts off the outline what lies beyond that face of the parent's bar; there is none before the first and after the last child.
    bool Taie(int bandou, const TCapeteBandou& fata) {
        const TImpartLat* taie = FOchi.FParinteOchi->PImpartLatNereg(bandou);
        if (!taie) return true;
        const TLatura* peBandou = FOchi.FFormaNereg->LaturaDupaIDProfil(taie->Profil.IDUnicProfil);
        std::vector<TBucataFata> bucati = BucatileFetei(*taie, fata.Fata, fata.CotaBandou, FForma->FLatura, cp0);
        if (!peBandou || bucati.empty()) return false;
        while (bucati.size() > 1 && bucati.back().LangaBandou <= 0) bucati.pop_back();
        if (fata.Fata == dbndSt)
            for (TBucataFata& bucata : bucati) std::swap(bucata.Inceput, bucata.Sfarsit);

        FInBucati |= bucati.size() > 1;
        FTaiate.push_back(std::move(FForma));
        const TFormaNereg& intreg = *FTaiate.back();
        const auto loc = [&](const TPunctPeLatura& p) {
            return intreg.NrLatura(p.Latura) + Loc(IntreCapete(*p.Latura), p.Punct);
        };
        const TBucataFata* bucata = &bucati[0];
        std::size_t ramase = bucati.size();
        do { // from the end of each stretch the outline's own sides lead on to the start of the next
            const double deLa = loc(bucata->Sfarsit);
            const auto drum = [&](const TBucataFata& b) {
                const double d = loc(b.Inceput) - deLa;
                return d < 0 ? d + intreg.NrLaturi() : d;
            };
            Adauga(*peBandou, bucata->Inceput.Punct);
            Adauga(*bucata->Sfarsit.Latura, bucata->Sfarsit.Punct);
            const TLatura* latura = bucata->Sfarsit.Latura;
            bucata = &*std::ranges::min_element(bucati, {}, drum);
            if (latura == bucata->Inceput.Latura && loc(bucata->Inceput) >= deLa) continue;
            do {
                latura = latura->FLDr;
                Adauga(*latura, latura->P1());
            } while (latura != bucata->Inceput.Latura);
        } while (bucata != &bucati[0] && --ramase > 0);
        PotrivesteBoltele();
        return true;
    }

    bool DinBandourileParintelui() {
        const int index = FOchi.IndexInOchiParinte();
        const bool ultimul = index == FOchi.FParinteOchi->HighOchiuri();
        const TImpartLat* urmator = ultimul ? nullptr : BandouCalculat(index, FFataDr);
        const TImpartLat* precedent = BandouCalculat(index - 1, FFataSt);
        if (ultimul ? !precedent : !urmator || (index > 0 && !precedent)) return false;

        const TLatura& prima = *FOchi.FFormaNereg->FLatura;
        const TPunctPeLatura inceput = ultimul ? FFataSt.Capat2(*precedent) : FFataDr.Capat1(*urmator);
        TPunctPeLatura sfarsit = ultimul ? FFataSt.Capat1(*precedent) : FFataDr.Capat2(*urmator);
        Adauga(prima, inceput.Punct);
        Adauga(*sfarsit.Latura, sfarsit.Punct);
        if (urmator && precedent) {
            const TLatura* peBandou = FOchi.FFormaNereg->LaturaDupaIDProfil(precedent->Profil.IDUnicProfil);
            if (!peBandou) return false;
            const TPunctPeLatura intoarcere = FFataSt.Capat2(*precedent), oprire = FFataSt.Capat1(*precedent);
            // No side of the frame lies between bars that meet in a corner, when their faces cross before it.
            const bool incrucisate =
                SeTaie(Segment(inceput.Punct, sfarsit.Punct), Segment(intoarcere.Punct, oprire.Punct));
            if (sfarsit.Latura != intoarcere.Latura && !(incrucisate && prima.FLDr == peBandou))
                AdaugaLaturile(sfarsit.Latura, intoarcere.Latura);
            Adauga(*peBandou, intoarcere.Punct);
            sfarsit = oprire;
            Adauga(*sfarsit.Latura, sfarsit.Punct);
            if (incrucisate && peBandou->FLDr == &prima) return true;
        } else if (sfarsit.Latura == inceput.Latura) {
            // Both ends of the bar lie on one side: the child is the piece that it cuts off, or all the rest.
            const TKSPointD colt = sfarsit.Latura->P2();
            if (DistantaPuncte(colt, sfarsit.Punct) < DistantaPuncte(colt, inceput.Punct))
                AdaugaLaturile(sfarsit.Latura, inceput.Latura);
        }
        if (sfarsit.Latura != inceput.Latura) AdaugaLaturile(sfarsit.Latura, inceput.Latura);
        return true;
    }

    // The parent's bar, when that face of it is known to end on two of the parent's sides.
    const TImpartLat* BandouCalculat(int index, const TCapeteBandou& fata) {
        const TImpartLat* bandou = FOchi.FParinteOchi->PImpartLatNereg(index);
        if (!bandou) return nullptr;
        const TFormaNereg& forma = *FOchi.FParinteOchi->FFormaNereg;
        return forma.NrLatura(bandou->*fata.Latura1) >= 0 && forma.NrLatura(bandou->*fata.Latura2) >= 0 ? bandou
                                                                                                        : nullptr;
    }

    // Those after the first, up to and including the last; the whole ring when the two are the same.
    void AdaugaLaturile(const TLatura* dupa, const TLatura* ultima) {
        do {
            dupa = dupa->FLDr;
            AdaugaLaturaIntreaga(*dupa);
        } while (dupa != ultima);
    }

    // On the inner line, sides in one line count as one, but a bead ends where the width changes.
    void AdaugaLaturaIntreaga(const TLatura& sursa) {
        if (FCota != cpInt || !sursa.FEsteColiniaraCuLaturaSt) return Adauga(sursa, sursa.P1C(FCota));
        TLatura* unita = FForma->FLatura->FLSt;
        const TLatura*& ingusta = FSurse[unita];
        const double diferenta = sursa.FProfil.C_Int - ingusta->FProfil.C_Int;
        if (diferenta == 0 || sursa.Length() == 0 || ingusta->AreBolta()) return;
        const TLatura* dinainte = sursa.FLSt;
        while (dinainte->Length() == 0) dinainte = dinainte->FLSt;
        if (FPentruSipci && std::abs(sursa.FProfil.C_Int - dinainte->FProfil.C_Int) > DiferentaMica)
            return Adauga(sursa, PeLinieProprie(*unita, sursa.P1C(FCota))); // PuneTreptele leads on to its own line
        if (diferenta < 0) ingusta = &sursa;
        if (FUnite.empty() || FUnite.back() != unita) FUnite.push_back(unita);
    }

    void Adauga(const TLatura& sursa, TKSPointD start) {
        TLatura* latura;
        if (FForma) {
            latura = FForma->AdaugaLatura(start.X, start.Y, sursa.FHBolta, sursa.FDirBolta, sursa.FswPrag);
        } else {
            FForma = std::make_unique<TFormaNereg>(start.X, start.Y, sursa.FHBolta, sursa.FDirBolta, sursa.FswPrag,
                                                   &FOchi, FOchi.FNVEng);
            latura = FForma->FLatura;
        }
        PreiaLinia(*latura, sursa);
    }

    void PreiaLinia(TLatura& latura, const TLatura& sursa) {
        const auto prima = FSurse.find(&sursa); // where an outline is cut
        FSurse[&latura] = prima == FSurse.end() ? &sursa : prima->second;
        if (sursa.AreBolta()) {
            const bool dinContur = sursa.FRazaCercNecesara > 0;
            latura.FRazaCercNecesara = dinContur ? sursa.FRazaCercNecesara : sursa.RazaCercC(FCota);
            latura.FPCentruCercNecesar = dinContur ? sursa.FPCentruCercNecesar : sursa.PCentruCerc();
        }
        if (FCota != cpTotal) latura.FProfil = sursa.FProfil;
    }

    TOchi& FOchi;
    const TCapeteBandou &FFataSt, &FFataDr;
    const TTipCotaProfil FCota;
    const bool FPentruSipci;
    std::unique_ptr<TFormaNereg> FForma;
    std::vector<std::unique_ptr<TFormaNereg>> FTaiate;         // the outlines that the bars have cut
    bool FInBucati = false;                                    // a bar's face has cut one of them in several places
    std::unordered_map<const TLatura*, const TLatura*> FSurse; // on whose line each side lies
    std::vector<TLatura*> FUnite;                              // those that stand for sides of different widths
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
