// What a panel adds up to over its members and its own profiles, the questions that it passes on to its members, and the
// changes that reach all of them.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/NVEngine.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

using std::ranges::all_of;
using std::ranges::any_of;

namespace {

// Sums a value over members or connecting profiles, each counted once.
template <class T, class TValoare>
auto Suma(const std::vector<std::unique_ptr<T>>& elemente, TValoare valoare) {
    // The total has the type that the value returns, so counts stay whole and areas stay
    // fractional. A yes-or-no test must not be summed here directly, since its total would be a
    // bool; SumaPeBucati first multiplies it by a count.
    std::decay_t<std::invoke_result_t<TValoare, T&>> suma = 0;
    for (const auto& element : elemente) suma += std::invoke(valoare, *element);
    return suma;
}

// Sums a value over the pieces of the members.
template <class TValoare>
auto SumaPeBucati(const TPanou& panou, TValoare valoare) {
    // Two pieces of 1.5 and one of 2 give 5. The panel's own NrBucati() is not included, so
    // callers that want the total of all panels multiply by it themselves.
    return Suma(panou.FFerestreUsi,
                [&](TFereastraUsa& membru) { return membru.NrBucati() * std::invoke(valoare, membru); });
}

int NrTotalDeTipul(const TPanou& panou, const QString& tip) {
    // The comparison gives 1 or 0, so each member of this type adds its number of pieces: 2 panels
    // with 3 such pieces give 6.
    return panou.NrBucati() * SumaPeBucati(panou, [&](const TFereastraUsa& membru) { return membru.FTip == tip; });
}

// The connecting and additional profiles are added once, outside the sum over pieces, so the
// result is for one panel whatever its count.
double CuProfilelePanoului(const TPanou& panou, double (TFereastraUsa::*suprafata)()) {
    return SumaPeBucati(panou, suprafata) + panou.SuprafataImbinariMP() + panou.SuprafataAdausTocMP();
}

// Whether a member that is included in the order passes the test.
template <class TTest>
bool VreunulInclus(const TPanou& panou, TTest test) {
    // A member left out of the order cannot make the answer true, whatever it contains.
    return any_of(panou.FFerestreUsi,
                  [&](const auto& membru) { return membru->InclusInComanda() && std::invoke(test, *membru); });
}

// The comparison is strict, so of two sashes with the same area the one from the earlier member is
// kept. Gives null when no member returns a sash.
TRama* CeaMaiMare(const TPanou& panou, TRama* (TFereastraUsa::*aMembrului)() const) {
    TRama* maxima = nullptr;
    for (const auto& membru : panou.FFerestreUsi) {
        TRama* cercevea = (*membru.*aMembrului)();
        if (cercevea && (!maxima || SuprafataRameiMP(cercevea) > SuprafataRameiMP(maxima))) maxima = cercevea;
    }
    return maxima;
}

double GolTrecere(const TRama* cercevea, double (TFereastraUsa::*marime)() const) {
    // The size is asked of the member that owns the sash, not of the sash itself. With no sash the
    // opening is 0.
    return cercevea ? (cercevea->FParinteFereastraUsa->*marime)() : 0;
}

} // namespace

// ---- Counts ----

int TPanou::NrTotalFerestreUsi() const { return NrBucati() * Suma(FFerestreUsi, &TFereastraUsa::NrBucati); }
int TPanou::NrTotalFerestre() const { return NrTotalDeTipul(*this, u"Fereastra"_s); }
int TPanou::NrTotalUsi() const { return NrTotalDeTipul(*this, u"Usa"_s); }
int TPanou::NrTotalUsiBalcon() const { return NrTotalDeTipul(*this, u"UsaBalcon"_s); }
// These two count each member once, without its pieces, unlike NrGeamuri below: a member with 2
// sashes in 3 pieces adds 2 here.
int TPanou::NrCercevele() const { return Suma(FFerestreUsi, &TFereastraUsa::NrCercevele); }
int TPanou::NrCerceveleActive() const { return Suma(FFerestreUsi, &TFereastraUsa::NrCerceveleActive); }
// Counts the pieces of the members but not the number of panels, so it is for one panel.
int TPanou::NrGeamuri() const { return SumaPeBucati(*this, &TFereastraUsa::NrGeamuri); }

int TPanou::NrTotalRame() const {
    const auto rameIncluse = [](const TFereastraUsa& membru) {
        // An excluded member adds 0 instead of being skipped, which lets the same sum over pieces
        // be used.
        return membru.InclusInComanda() ? membru.NrTotalRame() : 0;
    };
    return NrBucati() * SumaPeBucati(*this, rameIncluse);
}

int TPanou::NrFerCuSprosuriTip(TTipSpros Tip, TModInsumareElemente ModNumarare) const {
    // Counts member pieces that have such bars, not the bars: a member in 3 pieces adds 3 however
    // many bars it holds.
    return SumaPeBucati(
        *this, [&](TFereastraUsa& membru) { return membru.SeNumara(ModNumarare) && membru.AreSprosuriTip(Tip); });
}

// ---- Areas ----

double TPanou::SuprafataImbinariMP() const { return Suma(FProfileLegatura, &TProfilLegatura::SuprafataMP); }
double TPanou::SuprafataAdausTocMP() const { return SuprafataProfilelorSuplimentareMP(FFormaNereg.get()); }

double TPanou::SuprafataTamplarieMP() { return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataTamplarieMP); }
double TPanou::SuprafataTamplarieMPTotal() {
    return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataTamplarieMPTotal);
}
double TPanou::SuprafataTamplarieMPBrut() {
    return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataTamplarieMPBrut);
}
double TPanou::SuprafataTamplarieMPBrutTotal() {
    return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataTamplarieMPBrutTotal);
}
double TPanou::SuprafataProfilVizibilMP() {
    return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataProfilVizibilMP);
}
double TPanou::SuprafataProfilVizibilMPTotal() {
    return CuProfilelePanoului(*this, &TFereastraUsa::SuprafataProfilVizibilMPTotal);
}

// The panel's own profiles carry no glass, so from here on the values are plain sums over the
// pieces, for one panel.
double TPanou::SuprafataGeamMP() { return SumaPeBucati(*this, &TFereastraUsa::SuprafataGeamMP); }
double TPanou::SuprafataGeamVizibilMP() { return SumaPeBucati(*this, &TFereastraUsa::SuprafataGeamVizibilMP); }
double TPanou::PerimetruGeamVizibilML() { return SumaPeBucati(*this, &TFereastraUsa::PerimetruGeamVizibilML); }
double TPanou::SuprafataOchiuriFixeFerMP() { return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriFixeFerMP); }
double TPanou::SuprafataOchiuriFixeUsaMP() { return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriFixeUsaMP); }
double TPanou::SuprafataOchiuriFixeUsaBalconMP() {
    return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriFixeUsaBalconMP);
}
double TPanou::SuprafataOchiuriCuCerceveaFerMP() {
    return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriCuCerceveaFerMP);
}
double TPanou::SuprafataOchiuriCuCerceveaUsaMP() {
    return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriCuCerceveaUsaMP);
}
double TPanou::SuprafataOchiuriCuCerceveaUsaBalconMP() {
    return SumaPeBucati(*this, &TFereastraUsa::SuprafataOchiuriCuCerceveaUsaBalconMP);
}

// The second argument is ignored. Each member is given its own number of pieces, so the list grows
// by the glass of one panel.
void TPanou::CompleteazaSuprafataSiPerimetruGeam(std::vector<TSuprafataTermopan>& Lista, int) {
    for (const auto& membru : FFerestreUsi) membru->CompleteazaSuprafataSiPerimetruGeam(Lista, membru->NrBucati());
}

// ---- Materials and weights ----

double TPanou::Materiale_Pret_Elm_Total() {
    // Each member's total is added once, with no multiplication by its pieces here, unlike the
    // areas above. The additional and connecting profiles keep their cost apart and are added on
    // their own.
    return FMateriale_Pret_Elm + Suma(FFerestreUsi, &TFereastraUsa::Materiale_Pret_Elm_Total) +
           SumaAdausurilorDeToc(FFormaNereg.get(), &TProfilSupLatura::FMateriale_Pret_Elm) +
           Suma(FProfileLegatura, &TProfilLegatura::FMateriale_Pret_Elm);
}

double TPanou::Materiale_GreutateKg_Elm_Total() {
    return FMateriale_GreutateKg_Elm + Suma(FFerestreUsi, &TFereastraUsa::Materiale_GreutateKg_Elm_Total) +
           SumaAdausurilorDeToc(FFormaNereg.get(), &TProfilSupLatura::FMateriale_GreutateKg_Elm) +
           Suma(FProfileLegatura, &TProfilLegatura::FMateriale_GreutateKg_Elm);
}

double TPanou::Materiale_Pret_Elm_Montaj_Total() {
    // Only the panel and its members have a mounting part; the profiles add nothing, in contrast
    // to the totals above.
    return FMateriale_Pret_Elm_Montaj + Suma(FFerestreUsi, &TFereastraUsa::Materiale_Pret_Elm_Montaj_Total);
}

double TPanou::Materiale_GreutateKg_Elm_Montaj_Total() {
    return FMateriale_GreutateKg_Elm_Montaj + Suma(FFerestreUsi, &TFereastraUsa::Materiale_GreutateKg_Elm_Montaj_Total);
}

TGreutateTermen TPanou::GreutateInKgDinConsum(bool CuTermopan) {
    // The table belongs to the order, so a panel outside any order gets an empty result instead of
    // a weight.
    if (!ParinteComanda()) return {};
    return GreutateInKgDinTabelConsumSursa(*ParinteComanda()->FConsumElement, CuTermopan);
}

// The same sum over the partial table of the engine's lists, which needs no order but gives an
// empty result when those lists do not exist.
TGreutateTermen TPanou::GreutateInKgDinConsumPart(bool CuTermopan) {
    if (!FNVEng->DateList()) return {};
    return GreutateInKgDinTabelConsumSursa(FNVEng->DateList()->cdsConsumElmPart, CuTermopan);
}

TGreutateTermen TPanou::GreutateInKgDinTabelConsumSursa(TKSClientDataSet& cdsSursa, bool CuTermopan) {
    // Both weights above end here and differ only in the table. CuTermopan changes which rows pass
    // the filter, not how they are summed.
    return GreutateDinConsum(*FNVEng, cdsSursa,
                             CuTermopan ? FiltruPozitieSubPozitiiPFLS(*this) : FiltruPanouSubPozitiiPFLS(*this));
}

// ---- Prices ----

double TPanou::PretFaraTVA() { return FFunctiiNV->CautaPretObjCom(*this); }
double TPanou::PretCuTVA() { return PretCuRabatSiTVA(*this, PretFaraTVA()); }
double TPanou::PretAccFaraTVA() { return FFunctiiNV->CautaPretAccObjCom(*this, -2); }
// Starts from the accessories' price and takes a different path than PretCuTVA, through
// PretCuTVAFaraRabat, so a change to the discount there does not reach accessories.
double TPanou::PretAccCuTVA() { return PretCuTVAFaraRabat(*this, PretAccFaraTVA()); }

double TPanou::PretTamplarie() {
    // A fixed price wins whenever one is set, even at 0, because the test is whether the value is
    // valid and not whether it is positive. Only without one is the price looked up.
    return PretTamplarieFixat().isValid() ? PretTamplarieFixat().toDouble()
                                          : FFunctiiNV->CautaPretTamplarieObjCom(*this);
}

double TPanou::PretMontaj() {
    return PretMontajFixat().isValid() ? PretMontajFixat().toDouble() : FFunctiiNV->CautaPretMontajObjCom(*this);
}

void TPanou::InsumeazaVariabileAdausuri() {
    // Starts afresh from the panel's own values, so running this twice does not add the members
    // twice.
    Stocat().FVariabileAdausuri = VariabileAdausuriFaraFer();
    for (const auto& membru : FFerestreUsi)
        for (TVariabila& variabila : Stocat().FVariabileAdausuri)
            variabila.Val += membru->ValVariabilaAdausuri(variabila.Den);
}

// Reads the summed list, so it is only as fresh as the last InsumeazaVariabileAdausuri; the next
// method reads the panel's part without members.
double TPanou::ValVariabilaAdausuri(const QString& Den) { return ValoareVariabila(VariabileAdausuri(), Den); }
double TPanou::ValVariabilaAdausuriFaraFer(const QString& Den) const {
    return ValoareVariabila(VariabileAdausuriFaraFer(), Den);
}

// ---- Questions ----

bool TPanou::AreSprosuri() { return VreunulInclus(*this, &TFereastraUsa::AreSprosuri); }
bool TPanou::AreFormeNereg() { return VreunulInclus(*this, &TFereastraUsa::AreFormeNereg); }
bool TPanou::AreDeschidereExtInToc() { return VreunulInclus(*this, &TFereastraUsa::AreDeschidereExtInToc); }
bool TPanou::AreFeronerieDeUsa() { return VreunulInclus(*this, &TFereastraUsa::AreFeronerieDeUsa); }
// Asks every member, also those left out of the order, unlike the questions above.
bool TPanou::EsteUsaCuDeshidereExt() { return any_of(FFerestreUsi, &TFereastraUsa::EsteUsaCuDeshidereExt); }
// True for a panel without members, as all_of is on an empty list; the same goes for
// ToateLaturileToculuiAuAcelasiProfil.
bool TPanou::AreSusJosStDrClare() { return all_of(FFerestreUsi, &TFereastraUsa::AreSusJosStDrClare); }
bool TPanou::AreAccesoriiIncluseInComanda() { return AreAccesoriuInclusInComanda(*FAccesorii); }
bool TPanou::AreAccesoriiIncluseLaListare() { return AreAccesoriuListat(*FAccesorii); }
bool TPanou::HasAdditionalProfilesWithWeldingOnFrame() { return AreSuduraLaColturi(*FPrSup); }

bool TPanou::AreSprosuriTip(TTipSpros Tip) {
    return VreunulInclus(*this, [&](TFereastraUsa& membru) { return membru.AreSprosuriTip(Tip); });
}

bool TPanou::AreIntradevarFormeNereg(TModInsumareElemente Mod) {
    // Inclusion in the order is not tested here; the mode goes to each member, which gives its own
    // answer.
    return any_of(FFerestreUsi, [&](const auto& membru) { return membru->AreIntradevarFormeNereg(Mod); });
}

bool TPanou::AreFerUsaCreataCaFiindCuDeschidereExteriorSiNuAreCcv() const {
    return VreunulInclus(*this, &TFereastraUsa::CreataCaFiindCuDeschidereExteriorSiNuAreCcv);
}

std::optional<TDetaliiCremon> TPanou::AreFeronerieCuBroasca() {
    // The first included member that has one decides, in list order, and later members are not
    // asked.
    for (const auto& membru : FFerestreUsi)
        if (auto broasca = membru->InclusInComanda() ? membru->AreFeronerieCuBroasca() : std::nullopt) return broasca;
    return {};
}

bool TPanou::ToateLaturileToculuiAuAcelasiProfil() {
    return all_of(FFerestreUsi, &TFereastraUsa::ToateLaturileToculuiAuAcelasiProfil);
}

bool TPanou::ArePrLegAdausTocAcc() const {
    return FAccesorii->Count() > 0 || NrProfileLegatura() > 0 || FPrSup->AreProfile();
}

bool TPanou::AreMaiMultDeOFereastraSiToatePrLegSeLivreazaPeFer() const {
    // Counts pieces, so one member in 2 pieces is already more than one window, and so is a single
    // window in 2 panels. With no connecting profiles the second condition holds by itself.
    return NrTotalFerestreUsi() > 1 && all_of(FProfileLegatura, &TProfilLegatura::LivrarePeFer);
}

TTermopanComun TPanou::ToateFerestreleAuTermopanulPanoului() const {
    for (const auto& membru : FFerestreUsi) {
        // Each member's default is compared with the panel's first and its openings only after
        // that, so the result describes the first difference met and the search stops there.
        if (membru->DenTermopanImplicit() != DenTermopanImplicit()) return {false, membru->DenTermopanImplicit()};
        if (const TTermopanComun alLui = membru->ToateOchiurileAuTermopanulFerestrei(); !alLui) return alLui;
    }
    return {};
}

// ---- The largest sash ----

TRama* TPanou::CcvCeaMaiMare() const { return CeaMaiMare(*this, &TFereastraUsa::CcvCeaMaiMare); }
TRama* TPanou::CcvCeaMaiMareSiActiva() const { return CeaMaiMare(*this, &TFereastraUsa::CcvCeaMaiMareSiActiva); }
// The sash with the largest area decides. If another member has a taller but smaller sash, its
// height is not the one returned.
double TPanou::InaltimeGolTrecere() const { return GolTrecere(CcvCeaMaiMare(), &TFereastraUsa::InaltimeGolTrecere); }
double TPanou::LatimeGolTrecere() const { return GolTrecere(CcvCeaMaiMare(), &TFereastraUsa::LatimeGolTrecere); }
// Looks for the largest among active sashes only, so it may come from a different member than
// LatimeGolTrecere.
double TPanou::LatimeGolTrecereActiv() const {
    return GolTrecere(CcvCeaMaiMareSiActiva(), &TFereastraUsa::LatimeGolTrecereActiv);
}

// ---- Changes ----

void TPanou::SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat) {
    SchimbaTermopanul(ListaFerUsi(), Nou, DenDeSchimbat);
    MarcheazaSchimbat();
    // The panel's default follows only when no name was given or when it is the one being
    // replaced; otherwise just the members are passed to the replacement. The name must be
    // compared before the default is overwritten.
    if (DenDeSchimbat.isEmpty() || DenDeSchimbat == DenTermopanImplicit()) FTermopanImplicit = Nou;
}

void TPanou::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    MarcheazaSchimbat();
    Stocat().FCuloarePlc = Culoare.Culoare;
    // The note belongs to the old colour, so it does not survive the change.
    Stocat().FCuloarePlcObs.clear();
    for (const auto& membru : FFerestreUsi)
        if (membru->FSerieProfile == FSerieProfile) membru->SchimbaCuloarePlacare(Culoare);
    for (const auto& legatura : FProfileLegatura)
        if (legatura->Profil().Serie == FSerieProfile) legatura->PProfil()->SchimbaCuloarePlacare(Culoare);
}

void TPanou::Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) {
    // The test guards only the panel's own note. Members and connecting profiles are called in
    // either case, with the same colour to check, since theirs may match when the panel's does
    // not.
    if (CuloarePlc() == CulDeVerificat) {
        SetswModificat(true);
        Stocat().FCuloarePlcObs = Obs;
    }
    for (const auto& membru : FFerestreUsi) membru->Set_CuloarePlcObs(Obs, CulDeVerificat);
    for (const auto& legatura : FProfileLegatura) legatura->PProfil()->Set_CuloarePlcObs(Obs, CulDeVerificat);
}

int TPanou::SchimbaTipSprosuri(const TTipSprosuriNou& Nou) {
    // The sum does the work as well as the counting: each member is changed while its result is
    // added, so no member may be skipped here.
    return Suma(FFerestreUsi, [&](TFereastraUsa& membru) { return membru.SchimbaTipSprosuri(Nou); });
}

// ---- Accessories ----

void TPanou::StergePrSupCaAccDacaAccNuMaiExista() {
    StergeProfileleFaraAccesoriu(FFormaNereg.get(), *FAccesorii);
    for (const auto& membru : FFerestreUsi) membru->StergePrSupCaAccDacaAccNuMaiExista();
}

void TPanou::RefaceAccAsociateCuTermopaneDacaTrebuie() {
    for (const auto& membru : FFerestreUsi) membru->RefaceAccAsociateCuTermopaneDacaTrebuie();
}

std::vector<int> TPanou::RefaceCuloriAccesorii() {
    if (!FFunctiiNV) return {};
    // Only accessories that belong to no member are recoloured here; the test leaves out the ones
    // that have an owner.
    return RefaceCulorile(*FAccesorii, *FFunctiiNV, [&](int i) { return !FAccesorii->FereastraDeCareApartine(i); });
}

void TPanou::RefaceDimensiuniAccPePanou() {
    for (TAccesoriu& accesoriu : FAccesorii->FAccesorii) {
        const TTipSelectieOchi loc = accesoriu.TipSelectieOchiAcc();
        // Picks accessories that are not tied to a member and whose size follows the whole panel.
        // Others keep their dimensions, as the panel's measures would be wrong for them.
        if (accesoriu.PozitieFerUsa <= 0 && (loc == tsoOchiRadacinaSiPanou || loc == tsoDimTotaleFerSiPanou))
            FFunctiiNV->CalculeazaSiSeteazaCoteAcc(accesoriu, this, {});
    }
}
