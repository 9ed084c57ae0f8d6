// What a window adds up to: areas, the clear passage of a door, materials, weights and prices.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/engine/NVEngine.h"
#include "design/model/FiltreConsum.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

namespace {

// Adds up a window's areas, glass perimeters, clear passage, material totals, weights and prices.
// Glass sums walk the flat register of openings and count its leaves alone, while the fixed and
// sash areas descend the tree from the root opening. Lengths are in mm and areas in m², hence the
// division by this constant. Weights are filtered out of consumption tables. Prices are asked of
// the function interface, except that fixed joinery and mounting prices take precedence outside a
// panel.
constexpr double MmpPeMp = 1000000;

// The register lists parents beside their children, so divided openings and those with a sash are
// skipped; otherwise the same glass would count again at each level. The member pointer lets area,
// visible area and perimeter share this one filter.
double SumaFrunzelor(const std::vector<TOchi*>& ochiuri, double (TOchi::*valoare)()) {
    double suma = 0;
    for (TOchi* ochi : ochiuri)
        if (!TFereastraUsa::EOchiImpartitSauCuCercevea(ochi)) suma += (ochi->*valoare)();
    return suma;
}

// The area of the undivided openings of the outer frame that hold a sash, or that don't.
double SuprafataOchiurilor(TOchi* ochi, bool cuCercevea) {
    // The root is null while a window has no ring, as after the constructor that takes only the
    // engine.
    if (!ochi) return 0;
    // An undivided opening ends the descent. One that holds a sash counts whole, and bars inside
    // the sash play no part.
    if (!ochi->EOchiImpartit()) return ochi->EOchiCuCcv() == cuCercevea ? ochi->SuprafataMP() : 0;
    double suma = 0;
    for (const auto& copil : ochi->FOchiuri) suma += SuprafataOchiurilor(copil.get(), cuCercevea);
    return suma;
}

// Returns the row to add to, appending one if needed. The reference points into the list and may
// dangle after the next append.
TSuprafataTermopan& RandulGeamului(TListaSuprafeteTermopan& lista, TOchi& ochi) {
    TSuprafataTermopan nou;
    nou.Denumire = ochi.DenTermopan();
    const TAccesoriu* accesoriu = ochi.AccesoriuLegatDeTermopan();
    // A positive value from the linked accessory gets a row of its own, even when the name is
    // already listed, because rows of one name may then differ in Ug.
    if (accesoriu && accesoriu->CacheConsumDeb.OutU_Value > 0) {
        nou.Ug = accesoriu->CacheConsumDeb.OutU_Value;
        nou.UgDinAccesoriu = true;
        return lista.emplace_back(nou);
    }
    // Searched from the back, so the latest row of that name is taken.
    const auto gasit = std::ranges::find(lista.rbegin(), lista.rend(), nou.Denumire, &TSuprafataTermopan::Denumire);
    return gasit != lista.rend() ? *gasit : lista.emplace_back(nou);
}

} // namespace

// ---- Areas ----

double TFereastraUsa::SuprafataTamplarieMPBrut() { return Width() * Height() / MmpPeMp; }
// The plain bounding box, whatever the outline: 1200 x 1500 mm gives 1.8 m².
double TFereastraUsa::SuprafataTamplarieMPBrutTotal() { return TotalWidth() * TotalHeight() / MmpPeMp; }

// Only an irregular window needs its outline's area; a rectangular one fills its box.
double TFereastraUsa::SuprafataTamplarieMP() {
    return FFormaNereg ? FFormaNereg->SuprafataAproxMP() : SuprafataTamplarieMPBrut();
}

// For an irregular window the additional profiles are added to the outline's area; the bounding
// box would also count the corners that the outline cuts off.
double TFereastraUsa::SuprafataTamplarieMPTotal() {
    if (!FFormaNereg) return SuprafataTamplarieMPBrutTotal();
    return FFormaNereg->SuprafataAproxMP() + SuprafataProfilelorSuplimentareMP(FFormaNereg);
}

// Found by subtraction, so whatever isn't counted as visible glass ends up here.
double TFereastraUsa::SuprafataProfilVizibilMP() { return SuprafataTamplarieMP() - SuprafataGeamVizibilMP(); }
double TFereastraUsa::SuprafataProfilVizibilMPTotal() { return SuprafataTamplarieMPTotal() - SuprafataGeamVizibilMP(); }
double TFereastraUsa::SuprafataGeamMP() { return SumaFrunzelor(FOchiuri, &TOchi::SuprafataMP_Geam); }
double TFereastraUsa::SuprafataGeamVizibilMP() { return SumaFrunzelor(FOchiuri, &TOchi::SuprafataMP_GeamVizibil); }
double TFereastraUsa::PerimetruGeamVizibilML() { return SumaFrunzelor(FOchiuri, &TOchi::PerimetruML_GeamVizibil); }

// Adds to what the list already holds, so one list can collect several windows. With NrBuc 3, a
// visible area of 0.8 m² adds 2.4.
void TFereastraUsa::CompleteazaSuprafataSiPerimetruGeam(std::vector<TSuprafataTermopan>& Lista, int NrBuc) {
    for (TOchi* ochi : FOchiuri) {
        // Tested before the row is looked up, since the look-up may append a row and a skipped
        // opening must leave none.
        if (!ochi->EOchiCuGeamDimPeste0mm()) continue;
        TSuprafataTermopan& rand = RandulGeamului(Lista, *ochi);
        rand.SuprafataMP += ochi->SuprafataMP_GeamVizibil() * NrBuc;
        rand.PerimetruML += ochi->PerimetruML_GeamVizibil() * NrBuc;
    }
}

double TFereastraUsa::SuprafataOchiuriFixeMP() { return SuprafataOchiurilor(OchiRadacina(), false); }
double TFereastraUsa::SuprafataOchiuriCuCerceveaMP() { return SuprafataOchiurilor(OchiRadacina(), true); }

// The type is compared exactly, so for one window at most one of the window, door and balcony door
// variants is not 0.
double TFereastraUsa::SuprafataOchiuriFixeFerMP() { return FTip == u"Fereastra"_s ? SuprafataOchiuriFixeMP() : 0; }
double TFereastraUsa::SuprafataOchiuriFixeUsaMP() { return EsteTipUsa() ? SuprafataOchiuriFixeMP() : 0; }
double TFereastraUsa::SuprafataOchiuriFixeUsaBalconMP() { return EsteTipUsaBalcon() ? SuprafataOchiuriFixeMP() : 0; }

double TFereastraUsa::SuprafataOchiuriCuCerceveaFerMP() {
    return FTip == u"Fereastra"_s ? SuprafataOchiuriCuCerceveaMP() : 0;
}
double TFereastraUsa::SuprafataOchiuriCuCerceveaUsaMP() { return EsteTipUsa() ? SuprafataOchiuriCuCerceveaMP() : 0; }
double TFereastraUsa::SuprafataOchiuriCuCerceveaUsaBalconMP() {
    return EsteTipUsaBalcon() ? SuprafataOchiuriCuCerceveaMP() : 0;
}

// ---- Clear passage ----

double TFereastraUsa::LatimeGolTrecere() const {
    // The largest sash, active or not, gives the first leaf.
    const TRama* cercevea = CcvCeaMaiMare();
    if (!cercevea) return 0;
    double latime = cercevea->FParinteOchi->WidthCota(cpTotal);
    // Null for a single leaf. With opening widths 700 and 600 and a false mullion whose C_Total is
    // 30, the passage is 700 + 600 + 60 = 1360.
    if (TOchi* pereche = cercevea->FParinteOchi->OchiLangaStulp()) {
        latime += pereche->WidthCota(cpTotal);
        for (const TProfil* profil :
             {pereche->PProfilSt(), pereche->PProfilDr()}) // a false mullion opens with its leaf
            if (FFunctiiNV->RO_ProfilStulp(profil->TipProfil)) latime += 2 * profil->C_Total;
    }
    return latime;
}

double TFereastraUsa::LatimeGolTrecereActiv() const {
    const TRama* cercevea = CcvCeaMaiMareSiActiva();
    return cercevea ? cercevea->FParinteOchi->WidthCota(cpTotal) : 0;
}

// Needs an active sash, unlike LatimeGolTrecere, which accepts any.
double TFereastraUsa::InaltimeGolTrecere() const {
    const TRama* cercevea = CcvCeaMaiMareSiActiva();
    return cercevea ? cercevea->FParinteOchi->HeightCota(cpTotal) : 0;
}

// ---- Materials and weights ----

double TFereastraUsa::Materiale_Pret_Elm_Total() {
    double suma = FMateriale_Pret_Elm;
    for (const TOchi* ochi : OchiuriCuGeamSort()) suma += ochi->FTermopan.Materiale_Pret_Elm;
    return suma + SumaAdausurilorDeToc(FFormaNereg, &TProfilSupLatura::FMateriale_Pret_Elm);
}

// Sums the same three sources as the price above: the window itself, its glazed openings and the
// extensions on the outline. A new source belongs in both.
double TFereastraUsa::Materiale_GreutateKg_Elm_Total() {
    double suma = FMateriale_GreutateKg_Elm;
    for (const TOchi* ochi : OchiuriCuGeamSort()) suma += ochi->FTermopan.Materiale_GreutateKg_Elm;
    return suma + SumaAdausurilorDeToc(FFormaNereg, &TProfilSupLatura::FMateriale_GreutateKg_Elm);
}

// A window without an order gives an empty result.
TGreutateTermen TFereastraUsa::GreutateInKgDinConsum(bool CuTermopan) {
    if (!ParinteComanda()) return {};
    return GreutateInKgDinTabelConsumSursa(*ParinteComanda()->FConsumElement, CuTermopan);
}

TGreutateTermen TFereastraUsa::GreutateInKgDinConsumPart(bool CuTermopan) {
    if (!FNVEng->DateList()) return {};
    return GreutateInKgDinTabelConsumSursa(FNVEng->DateList()->cdsConsumElmPart, CuTermopan);
}

TGreutateTermen TFereastraUsa::GreutateInKgDinTabelConsumSursa(TKSClientDataSet& cdsSursa, bool CuTermopan) {
    // The parentheses matter: without them the whole chain of | would become the condition of ?:
    // and the first two flags would be lost.
    const int elemente = ecPropriu | ecProfileSup | (CuTermopan ? ecTermopane | ecSprosuri : 0);
    return GreutateDinConsum(*FNVEng, cdsSursa, FiltruPozitieSubPozitie(*this, elemente));
}

// ---- Prices; the members of a panel have no fixed ones ----

double TFereastraUsa::PretFaraTVA() { return FFunctiiNV->CautaPretObjCom(*this); }
double TFereastraUsa::PretCuTVA() { return PretCuRabatSiTVA(*this, PretFaraTVA()); }
double TFereastraUsa::PretAccFaraTVA() { return FFunctiiNV->CautaPretAccObjCom(*this, -2); }
double TFereastraUsa::PretAccCuTVA() { return PretCuTVAFaraRabat(*this, PretAccFaraTVA()); }

// Validity is tested, not the amount, so a price fixed at 0 still counts as fixed.
double TFereastraUsa::PretTamplarie() {
    if (PretTamplarieFixat().isValid() && !InPanou()) return PretTamplarieFixat().toDouble();
    return FFunctiiNV->CautaPretTamplarieObjCom(*this);
}

double TFereastraUsa::PretMontaj() {
    if (PretMontajFixat().isValid() && !InPanou()) return PretMontajFixat().toDouble();
    return FFunctiiNV->CautaPretMontajObjCom(*this);
}
