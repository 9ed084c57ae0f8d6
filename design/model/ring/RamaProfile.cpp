// The profiles of a frame ring: those of its sides, which its inner opening holds, and the drip profile under a sash.
#include "design/model/ring/Rama.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"

#include <QScopeGuard>
#include <algorithm>

namespace {

// The side whose two ends lie nearest to the two points; the first of equally near ones.
TLatura* LaturaCeaMaiApropiata(const TFormaNereg& forma, TKSPointD inceput, TKSPointD sfarsit) {
    // The ends are compared in order, first with first, so a side running the other way scores
    // badly. A side 5 away at both ends scores 10, while a neighbour that shares one corner adds
    // nearly its whole length. The shape must have at least one side.
    return std::ranges::min(forma.Laturi(), {}, [&](const TLatura* latura) {
        return DistantaPuncte(inceput, latura->P1()) + DistantaPuncte(sfarsit, latura->P2());
    });
}

} // namespace

TProfil* TRama::PProfilSt() { return FOchi->PProfilSt(); }
TProfil* TRama::PProfilDr() { return FOchi->PProfilDr(); }
TProfil* TRama::PProfilSus() { return FOchi->PProfilSus(); }
TProfil* TRama::PProfilJos() { return FOchi->PProfilJos(); }
TProfil* TRama::PProfilPrag() { return FOchi->PProfilPrag(); }
TProfil* TRama::PProfilLatura(TPozitieProfilSDSJ Pos) { return FOchi->PProfilLatura(Pos); }
// Returns a copy, as do the two below; to change a side's profile, go through PProfilLatura.
TProfil TRama::ProfilLatura(TPozitieProfilSDSJ Pos) { return FOchi->ProfilLatura(Pos); }
TProfil TRama::ProfilLaturaNr(int Nr) { return FOchi->ProfilLaturaNr(Nr); }
TProfil TRama::ProfilDupaID(int AIDProfil) { return FOchi->ProfilDupaID(AIDProfil); }

// ---- Sides ----

TLatura* TRama::LaturaPozitie(TPozitieProfilSDSJ Pos) { return FOchi->LaturaPozitie(Pos); }

// A rectangular sash has no side objects, so the number itself gives the position. In a shape the
// side is looked up, and an unknown number gives ppNu.
TPozitieProfilSDSJ TRama::PosProfilLaturaNr(int Nr) {
    if (!FN()) return PozitieLaturaDreptunghi(Nr);
    const TLatura* latura = FN()->LaturaDupaNr(Nr);
    return latura ? latura->PozProfilLaturaSDSJ(false) : ppNu;
}

// In a shape the length is that of the numbered side itself, as several sides may share one
// position. An unknown number gives 0.
double TRama::LungAproxProfilLaturaNr(int Nr) {
    if (!FN()) return LungAproxProfilPozitie(PozitieLaturaDreptunghi(Nr));
    const TLatura* latura = FN()->LaturaDupaNr(Nr);
    return latura ? latura->Length() : 0;
}

// Falls back on the opening's length at cp0 when the position has no side object.
double TRama::LungAproxProfilPozitie(TPozitieProfilSDSJ Pos) {
    const TLatura* latura = LaturaPozitie(Pos);
    return latura ? latura->Length() : FOchi->LengthProfil(Pos, cp0);
}

// The frame's side is taken at its inner line, which lies nearer to the sash than its outer one.
// The result is null for a rectangular sash.
TLatura* TRama::LaturaCcvDupaLaturaToc(TLatura* ALaturaToc) {
    if (!ALaturaToc || !FN()) return nullptr;
    return LaturaCeaMaiApropiata(*FN(), ALaturaToc->P1C(cpInt), ALaturaToc->P2C(cpInt));
}

// Needs a shape on both the sash and its opening, otherwise the links stay as they were. Links
// point into the opening's shape, so they must be set again when its sides are replaced.
void TRama::Seteaza_TLatura_LTocPeCareSta() {
    if (!FN() || !FParinteOchi || !FParinteOchi->FFormaNereg) return;
    for (TLatura* latura : *FN())
        latura->FLTocPeCareSta = LaturaCeaMaiApropiata(*FParinteOchi->FFormaNereg, latura->P1(), latura->P2());
}

// ---- The drip profile ----

void TRama::SetProfilLacrimar(const TProfil& Value) {
    FOchi->MarcheazaReConsum();
    // With the flag on, an incoming profile with a valid number keeps its numbers.
    const bool pastreazaIDuri = FVarDefO->swPastreazaIDUnicProfilLaRecreare;
    TProfil nou = Value;
    // Otherwise the new profile takes over the numbers of the current one, so replacing the
    // profile does not change its identity. If the current one has 0, a new number is generated,
    // but not while the flag is on: the 0 then stays.
    if (!pastreazaIDuri || nou.IDUnicProfil < 1) {
        nou.IDUnicProfil = FProfilLacrimar.IDUnicProfil;
        nou.IDUnicProfilOtel = FProfilLacrimar.IDUnicProfilOtel;
        nou.IDUnicProfilFunctii = FProfilLacrimar.IDUnicProfilFunctii;
        if (nou.IDUnicProfil == 0 && !pastreazaIDuri) nou.IDUnicProfil = FParinteFereastraUsa->GenereazaIDUnicProfil(1);
    }
    // The copied profile may bring bead numbers from elsewhere; a drip profile carries none.
    nou.IDUnicProfilBagheta = nou.IDUnicProfilBaghetaSup = nou.IDUnicProfilBaghetaSupExt = 0;
    FProfilLacrimar = std::move(nou);
}

void TRama::SchimbaLacrimarPeImplicit(bool FolosesteCelCurentDacaSePoate) {
    TFereastraUsa& fereastra = *FParinteFereastraUsa;
    // Without an opening, a catalogue, the window's series or an open profile table, the current
    // drip profile stays unchanged.
    TBazaDateCDS* catalog = FVarDefO->FTab.get();
    if (!FParinteOchi || !catalog || !catalog->SeteazaSerie(fereastra.FSerieProfile) || !catalog->cdsProfile.Active())
        return;
    TClientDataSet& lacrimare = catalog->cdsProfile;
    // The catalogue is shared, so its filter is taken off on every way out, including the early
    // return below.
    const auto faraFiltru = qScopeGuard([&] { lacrimare.SetFiltered(false); });
    catalog->cdsCulori.SetFiltered(false);

    const TProfil& jos = *PProfilJos();
    // Two more cursors over the same catalogue. The sash's lower profile can be looked up on them
    // without moving the cursor of lacrimare, which is to end on the drip profile.
    TKSClientDataSet profile, cercevea;
    profile.CloneCursor(lacrimare, true);
    cercevea.CloneCursor(lacrimare, true);
    const bool cerceveaInCatalog = cercevea.Locate(u"Cod_Mag;Varianta"_s, {jos.Cod, jos.Varianta});
    bool ales = false; // the table stands on the drip profile to take
    // A lower profile not found in the catalogue is passed as null. When the answer is false, the
    // current drip profile stays.
    if (!FFunctiiNV->Ccv_SeteazaTabelLacrimarDupaCcv(*FParinteOchi, profile, cerceveaInCatalog ? &cercevea : nullptr,
                                                     lacrimare, catalog->cdsCulori, jos.CulBaza.Culoare, fereastra.FTip,
                                                     ales))
        return;
    if (FolosesteCelCurentDacaSePoate) {
        const TProfil& curent = FProfilLacrimar;
        // The colour category is tried together with the code first, so that the same profile in
        // another colour is taken just when there is no closer match.
        ales = lacrimare.Locate(u"Cod_Mag;CategorieCuloare"_s, {curent.Cod, curent.CulBaza.CategorieCuloare}) ||
               lacrimare.Locate(u"Cod_Mag"_s, curent.Cod);
    }
    // When nothing is chosen, this empty profile replaces the current one, which is how a sash
    // ends up without a drip profile.
    TProfil lacrimar;
    if (ales)
        FFunctiiNV->ExtrageProfilLacrimarDinTabel(lacrimar, lacrimare, catalog->cdsCulori, catalog->cdsCuloriApl,
                                                  fereastra, CuloareSimpluDinProfil(jos),
                                                  PProfilSt()->CulBaza.CategorieCuloare);
    SetProfilLacrimar(lacrimar);
}
