// The steps by which a position is built anew: the frame, the divisions, the sashes with their hardware, and what the
// user wrote about it.
#include "design/editing/changes/RefacerePozitie.h"

#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/Clonare.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

#include <QScopedValueRollback>

namespace {

// Copies what the user wrote about a window or a panel. The new position stays marked as it is.
void CopiazaDatelePozitiei(TObjComanda& noua, const TObjComanda& veche) {
    TValoriPozitie& tinta = noua.Stocat();
    const TValoriPozitie& sursa = veche.Stocat();
    using V = TValoriPozitie;
    // The loop copies through member pointers, so a text that is missing from this list is lost in
    // a rebuild. A new text field of TValoriPozitie that the user fills in has to be added here by
    // hand.
    for (QString V::*text :
         {&V::FAmplasare, &V::FEtaj, &V::FApartament, &V::FCodObj, &V::FCodFormaPredef, &V::FCodFormaPredefBlocata,
          &V::FObservatii, &V::FObservatii2, &V::FObservatii3, &V::FObservatii4, &V::FObservatii5, &V::FCuloarePlc,
          &V::FCuloarePlcObs, &V::FTipMontaj, &V::FTipMontaj_Dibluri, &V::FAdausuri, &V::FAdausuriMontaj})
        tinta.*text = sursa.*text;
    tinta.FPretTamplarieFixat = sursa.FPretTamplarieFixat;
    tinta.FPretMontajFixat = sursa.FPretMontajFixat;
    tinta.FInclusInComanda = sursa.FInclusInComanda;
    noua.FDateCreare = veche.FDateCreare;
}

void CopiazaDateleFerestrei(TFereastraUsa& noua, TFereastraUsa& veche) {
    CopiazaDatelePozitiei(noua, veche);
    noua.AssignLeftTop(veche);
    noua.SetTipFereastra(veche.TipFereastra());
    noua.SetExportatGeamOpti(veche.ExportatGeamOpti());
    noua.SetswSaListatProductie(veche.swSaListatProductie());
    noua.SetCodUnicElement(veche.CodUnicElement());
    noua.SetTipImbColtDorita(veche.TipImbColtDorita());
    noua.SetPunctSectiune(veche.PunctSectiune());
    noua.SetSetariTabelPret(veche.SetariTabelPret());
    noua.StocatFerUsa().FBoltaCuplataCuProfileleAlaturate = veche.BoltaCuplataCuProfileleAlaturate();
    noua.StocatFerUsa().FEgalizareToateOriz = veche.EgalizareToateOriz();
    noua.StocatFerUsa().FEgalizareToateVert = veche.EgalizareToateVert();
    noua.FOptiuniSel = veche.FOptiuniSel;
    noua.FCreataCaFiindCuDeschidereExterior = veche.FCreataCaFiindCuDeschidereExterior;
    noua.FDenTipSG = veche.DenTipSG();
    using F = TFereastraUsa;
    for (QString F::*text : std::initializer_list<QString F::*>{
             &F::FDenTipGarnituriBataie, &F::FDenTipGarnituriBataieInt, &F::FDenTipGarnituriBataieExt,
             &F::FDenTipGarnituriBataieFlt, &F::FDenCuloare, &F::FCuloareBaza, &F::FCuloareInt, &F::FCuloareExt})
        noua.*text = veche.*text;
}

void CopiazaAccesoriile(TAccesorii& noi, const TAccesorii& vechi) {
    for (const TAccesoriu& accesoriu : vechi.FAccesorii) noi.AddSimple(accesoriu, true);
    noi.SetInclusInComandaLaToate(vechi);
}

} // namespace

TRefacerePozitie::TRefacerePozitie(TNVEngine& engine, TOperatieSchimbCuloare operatie,
                                   const TCuloareSimplu& culoareNoua, const TProfil* profilPeToataFer)
    : FNVEng(engine), FProfile(engine, operatie, profilPeToataFer) {
    FProfile.FCuloare = culoareNoua;
}

void TRefacerePozitie::SpuneNodului(const QString& text) const {
    if (FProfile.FNod) FProfile.FNod->AddChild(text);
}

// The indices are those that RefaceCuloriAccesorii returns for accessories whose colour could not
// be changed. They count into this same list, so it must not gain or lose accessories in between.
void TRefacerePozitie::SpuneAccesoriileFaraCuloare(TAccesorii& accesorii, const std::vector<int>& indici) const {
    for (const int index : indici) {
        const TAccesoriu& accesoriu = *accesorii.PAccesoriu(index);
        SpuneNodului(FormateazaMesaj(FNVEng.RS()->rsNuPoateFiSchimbataCuloareaLa,
                                     {accesoriu.Denumire + u", "_s + accesoriu.Culoare}));
    }
}

// ---- A window ----

std::unique_ptr<TFereastraUsa> TRefacerePozitie::RefaceFerUsa(TFereastraUsa& veche, TStringTreeNode* nod) {
    // The caller can't tell this null from a failure, so a caller that needs the window anyway has
    // to check the colour first, as Construieste does for the members of a panel.
    if (SeSchimbaCuloarea() && veche.FCuloare == FProfile.FCuloare) return nullptr;
    FProfile.FNod = nod;
    FProfile.FObjVechi = &veche;
    TVariabile_DefOchiuri& model = *FNVEng.VarDefO();
    const TPastreazaIDuri iduri(model, veche);
    const QScopedValueRollback actualizare(model.swSeActualizeazaFerUsa, FProfile.FOperatie == opActualizCote);
    try {
        // Two kinds of failure end in null: tables that can't be opened, and an exception from
        // anywhere in Construieste, which becomes a message. A half-built window is destroyed on
        // the way, since noua owns it.
        if (FProfile.DeschideTabeleSerie(veche.FSerieProfile, veche.FSubSerieProfile)) return Construieste(veche);
    } catch (const std::exception& e) {
        FProfile.Raporteaza(TextExceptie(&e));
    }
    return nullptr;
}

std::unique_ptr<TFereastraUsa> TRefacerePozitie::Construieste(TFereastraUsa& veche) {
    if (!veche.EsteFormaNereg()) throw EMesajUtilizator(FNVEng.RS()->rsDoarFormeNeregPotFiCreatePeSisteme);
    std::unique_ptr<TFormaNereg> forma = FormaCuProfileNoi(*veche.FFormaNereg, *veche.FFormaNereg);
    VerificaBoltele(*forma, *veche.FFormaNereg);
    forma->FImpartireInainteDeVer6 = veche.FFormaNereg->FImpartireInainteDeVer6;
    forma->CalculeazaPuncteInterioare();
    FProfile.RefaceImbinarile(*forma, TTipProfilSimplu::Toc);

    TDateFerUsa date = veche.DateFerUsa();
    if (SeSchimbaCuloarea()) date.Culoare = FProfile.FCuloare;
    auto noua = std::make_unique<TFereastraUsa>(date, std::move(forma), &FNVEng);
    CopiazaDateleFerestrei(*noua, veche);
    AlegeCuloareFeronerie(*noua, veche);
    noua->SetPermiteImbTehnoHFL(FProfile.FPermiteImbTehnoHFL);
    noua->SetTipInversareTocIntExt(FProfile.FTipInversareTocIntExt);
    // The old window's parents are set although neither holds the new window yet, because InPanou
    // and ParinteComanda are asked about it below.
    noua->FParintePanou = veche.FParintePanou;
    noua->SetParinteComanda(veche.ParinteCustomComanda());

    // One object may rebuild several positions, and a rebuild that threw may have left entries
    // that point into a window that no longer exists.
    CcvDeRefacut.clear();
    RefaceOchi(*noua->OchiRadacina(), *veche.OchiRadacina());
    while (!CcvDeRefacut.empty()) { // a sash may hold sashes of its own
        // RefaceCcv adds the sashes that it finds inside a sash to CcvDeRefacut. Taking the list
        // out first keeps the loop's own vector unchanged meanwhile. With one sash inside another,
        // the first round builds the outer one and queues the inner, the second builds the inner,
        // and the third test finds the list empty.
        std::vector<TCcvDeRefacut> cercevele = std::exchange(CcvDeRefacut, {});
        // Inactive leaves first: the hardware set of an active one needs its partner in place.
        std::ranges::stable_partition(cercevele, [](const TCcvDeRefacut& ccv) { return ccv.OchiV->Inactiv(); });
        // The partition is stable: active A, inactive B and active C are built as B, A, C.
        for (const TCcvDeRefacut& ccv : cercevele) RefaceCcv(*ccv.OchiN, *ccv.OchiV);
    }

    CopiazaAccesoriile(*noua->FAccesorii, *veche.FAccesorii);
    RefaceProfileSup(*noua, veche);
    noua->Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    noua->FAccesorii->PostAddAll();
    if (SeSchimbaCuloarea() && !noua->InPanou()) // a member's accessories are its panel's
        SpuneAccesoriileFaraCuloare(*noua->FAccesorii, noua->RefaceCuloriAccesorii());
    if (FProfile.FOperatie == opActualizCote && noua->ParinteComanda())
        noua->ParinteComanda()->AdaugaBlocatoriObjLaDetaliiBlocatori(*noua);
    // The sashes were put in without their hardware sets, which are made here, when all sashes and
    // accessories exist. A failure throws, and RefaceFerUsa turns it into a message and null.
    if (!noua->RefaceSeturiFeronerieDacaTrebuie()) throw CerceveauaNuPoateFiPusa(veche);
    if (!noua->InPanou()) noua->RefaceAccAsociateCuTermopaneDacaTrebuie();
    return noua;
}

// Returns a shape on that outline with the replacements of the old shape's profiles.
std::unique_ptr<TFormaNereg> TRefacerePozitie::FormaCuProfileNoi(const TFormaNereg& contur, const TFormaNereg& veche) {
    return FormaCuProfileInlocuite(contur, veche, [this](const TProfil& profil, const TLatura& loc) {
        return FProfile.InlocuiesteProfil(profil, loc.PozitieInCatalog(), true);
    });
}

// A hardware colour that was chosen by hand survives a colour change, unless the settings say otherwise.
void TRefacerePozitie::AlegeCuloareFeronerie(TFereastraUsa& noua, TFereastraUsa& veche) {
    if (!SeSchimbaCuloarea()) return;
    // Computes the default hardware colour that goes with the colour of a window's top profile.
    // The opening direction is read from the old window for both, because the new one has no
    // sashes yet at this point.
    const auto implicita = [&](TFereastraUsa& fer) {
        return FProfile.CuloareFeronerieImplicita(CuloareSimpluDinProfil(*fer.OchiRadacina()->PProfilSus()),
                                                  !veche.AreDeschidereExtInToc());
    };
    // The old colour counts as chosen by hand when it differs from the default for the old
    // profiles. If that default is white and the window has white, the new default replaces it; if
    // the window has brown, brown stays unless the setting forces the change.
    if (FNVEng.SetariNV()->SetariDiverse_cbxSchimbCulFeroLaSchimbCulFerUsaPermanent ||
        veche.CuloareFeronerieImplicita() == implicita(veche))
        noua.SetCuloareFeronerieImplicita(implicita(noua));
}

void TRefacerePozitie::RefaceOchi(TOchi& ochiN, TOchi& ochiV) {
    ochiN.SeteazaFortatNrOchi(ochiV.FNrOchi);
    // An opening is divided, holds a sash, or is a leaf, and is tested in that order. A divided
    // one goes down into its children, a sash waits in the list, and a leaf gets its content at
    // once.
    if (!ochiV.FFormaNereg->FDimImpartLat.empty()) {
        if (!RefaceImpartirea(ochiN, ochiV)) return;
    } else if (ochiV.EOchiCuCcv()) {
        CcvDeRefacut.push_back({&ochiV, &ochiN});
    } else {
        ochiN.SchimbaSimpluTermopan(ochiV.FTermopan);
        ochiN.FActiv = ochiV.FActiv;
        ochiN.SetDeschidereInterior(ochiV.DeschidereInterior());
        FNVEng.FunctiiNV()->CopiazaSprosuri(ochiN, ochiV);
    }
    PreiaSetarileOchiului(ochiN, ochiV);
}

bool TRefacerePozitie::RefaceImpartirea(TOchi& ochiN, TOchi& ochiV) {
    const auto inlocuieste = [this](const TProfil& profil, int) {
        return FProfile.InlocuiesteProfil(profil, ppNu, true);
    };
    if (!ImparteCaInOchiul(ochiN, ochiV, inlocuieste, FProfile.FNod)) return false;
    // The pairs rely on the children having the old order. The smaller count guards against lost
    // children: with three old and two new, the openings 0 and 1 are rebuilt and the third is left
    // out.
    for (int i = 0; i < std::min(ochiN.NrOchiuri(), ochiV.NrOchiuri()); i++)
        RefaceOchi(*ochiN.GetOchiuri(i), *ochiV.GetOchiuri(i));
    return true;
}

void TRefacerePozitie::RefaceCcv(TOchi& ochiN, TOchi& ochiV) {
    TFereastraUsa& noua = *ochiN.FParinteFereastraUsa;
    TRama& ccvV = *ochiV.FRama;
    // The outline for the sash comes from the new opening, whose profiles may have other widths
    // than the old ones. No outline means that no sash fits there.
    ochiN.Reface_FormaNC_Int();
    if (!ochiN.FFormaNC_Int) throw CerceveauaNuPoateFiPusa(noua);
    std::unique_ptr<TFormaNereg> forma = FormaCuProfileNoi(*ochiN.FFormaNC_Int, *ccvV.FN());
    FProfile.RefaceImbinarile(*forma, TTipProfilSimplu::Ccv);
    // The old opening has a sash, as CerceveaCaInOchiul requires, because RefaceOchi queues no
    // others. FRama of the new opening is used below and exists from this call on.
    PuneCerceveaCaInOchiul(ochiN, ochiV, CerceveaCaInOchiul(ochiV), std::move(forma));

    ochiN.FRama->SetProfilLacrimar(FProfile.InlocuiesteProfil(ccvV.FProfilLacrimar, ppNu, true));
    // This needs the window's default colour to be settled, so AlegeCuloareFeronerie runs before
    // any sash is built. A colour chosen for this sash alone gives way to it.
    if (SeSchimbaCuloarea()) ochiN.FCuloareFeronerieAleasa = noua.CuloareFeronerieImplicita();
    RefaceOchi(*ochiN.FRama->FOchi, *ccvV.FOchi);
}

void TRefacerePozitie::RefaceProfileSup(TFereastraUsa& noua, const TFereastraUsa& veche) {
    noua.FPrSup->CopiazaProfileSupLatura(*veche.FFormaNereg, true);
    for (const TLatura* latura : *noua.FFormaNereg) {
        // Three cases: one marked FEsteBuzaToc is derived from the new profile of its side, an
        // accessory keeps the profile that was copied, and any other is replaced like the rest of
        // the window.
        for (TProfilSupLatura* adaus : latura->FProfileSupLatura->ListaProfile()) {
            if (adaus->FEsteBuzaToc)
                adaus->FProfil = latura->ProfilBuzaFictivCaAdausToc();
            else if (!adaus->FEsteAcc)
                adaus->FProfil = FProfile.InlocuiesteProfil(adaus->FProfil, ppNu, false);
        }
    }
    noua.FPrSup->Recalculeaza();
}

// ---- A panel ----

std::unique_ptr<TPanou> TRefacerePozitie::RefacePanou(TPanou& vechi, TStringTreeNode* nod) {
    FProfile.FNod = nod;
    const TPastreazaIDuri iduri(*FNVEng.VarDefO(), vechi);
    try {
        return Construieste(vechi);
    } catch (const std::exception& e) {
        FProfile.Raporteaza(TextExceptie(&e));
        return nullptr;
    }
}

std::unique_ptr<TPanou> TRefacerePozitie::Construieste(TPanou& vechi) {
    auto nou = std::make_unique<TPanou>(vechi.Pozitie(), vechi.NrBucati(), vechi.FSerieProfile, vechi.FSubSerieProfile,
                                        SeSchimbaCuloarea() ? FProfile.FCuloare : vechi.FCuloare, vechi.Amplasare(),
                                        vechi.TipMontaj(), vechi.FTermopanImplicit, &FNVEng);
    for (TFereastraUsa* membru : vechi.ListaFerUsi()) {
        // RefaceFerUsa gives null for a member that has the colour already, and a null member
        // would end the whole panel below. Such a member is cloned instead.
        std::unique_ptr<TFereastraUsa> refacut = SeSchimbaCuloarea() && membru->FCuloare == FProfile.FCuloare
                                                     ? CloneazaFereastraUsa(*membru, &FNVEng, {.PastreazaCoduri = true})
                                                     : RefaceFerUsa(*membru, FProfile.FNod);
        if (!refacut || !nou->AdaugaFereastraUsa(std::move(refacut))) return nullptr;
    }
    // RefaceFerUsa may have left a member here. The panel's own profiles are replaced next, so the
    // panel becomes the old position again.
    FProfile.FObjVechi = &vechi;
    if (!RefaceProfileLegatura(*nou, vechi)) return nullptr;
    nou->FSaAranjatManual = vechi.FSaAranjatManual;

    CopiazaAccesoriile(*nou->FAccesorii, *vechi.FAccesorii);
    nou->FPrSup->CopiazaProfileSupLatura(*vechi.FFormaNereg, true);
    for (TProfilSupLatura* adaus : nou->FPrSup->ProfileSupLaturi())
        if (!InlocuiesteInPanou(adaus->FProfil)) return nullptr;
    nou->FPrSup->Recalculeaza();

    nou->SetParinteComanda(vechi.ParinteCustomComanda());
    CopiazaDatelePozitiei(*nou, vechi);
    nou->StocatPanou().FInclusInComandaPrLegAdausTocAcc = vechi.StocatPanou().FInclusInComandaPrLegAdausTocAcc;
    if (SeSchimbaCuloarea()) {
        // The indices from a member count into the panel's list, because a window in a panel has
        // no accessories of its own.
        for (TFereastraUsa* membru : nou->ListaFerUsi())
            SpuneAccesoriileFaraCuloare(*nou->FAccesorii, membru->RefaceCuloriAccesorii());
        SpuneAccesoriileFaraCuloare(*nou->FAccesorii, nou->RefaceCuloriAccesorii());
    }
    return nou;
}

bool TRefacerePozitie::RefaceProfileLegatura(TPanou& nou, const TPanou& vechi) {
    for (const auto& legatura : vechi.FProfileLegatura) {
        TProfil profil = legatura->Profil();
        if (!InlocuiesteInPanou(profil)) return false;
        TProfilLegatura& noua = *nou.AdaugaProfilLegatura(legatura->Lungime(), legatura->FPozitie, profil);
        noua.SetLeft(legatura->Left());
        noua.SetTop(legatura->Top());
        noua.SetLivrarePeFer(legatura->LivrarePeFer());
        noua.SetIndexFerPtLivrare(legatura->IndexFerPtLivrare());
    }
    return true;
}

// Replaces one of a panel's own profiles, each of which may be of another series. Returns false when that series lacks
// the new colour.
bool TRefacerePozitie::InlocuiesteInPanou(TProfil& profil) {
    // Nothing to replace counts as success: a profile without a series is kept, and so is one that
    // has the new colour already.
    if (profil.Serie.isEmpty() || (SeSchimbaCuloarea() && CuloareSimpluDinProfil(profil) == FProfile.FCuloare))
        return true;
    if (!FProfile.DeschideTabeleSerie(profil.Serie, {})) return false;
    profil = FProfile.InlocuiesteProfil(profil, ppNu, true);
    return true;
}
