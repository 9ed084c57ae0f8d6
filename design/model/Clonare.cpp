// Deep copies, from the shape up to the panel. What is derived (outlines, links between sides, handle sides) is not
// copied but worked out anew.
#include "design/model/Clonare.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"

#include <algorithm>

namespace {

// Copies the named members from one object to another of its class.
template <class T, class... TMembri>
void Copiaza(T& copie, const T& sursa, TMembri... membri) {
    ((copie.*membri = sursa.*membri), ...);
}

// ---- Openings ----

void CopiazaValorileOchiului(TOchi& copie, const TOchi& sursa) {
    using O = TOchi;
    // Only values are listed. Parents, shape, child openings and ring are left out because
    // CloneazaOchi gives the copy its own. A value member that is in none of these lists keeps in
    // the copy what TOchi::CreateEmpty gave it.
    Copiaza(copie, sursa, &O::FNrOchi, &O::FLeft, &O::FTop, &O::FWidth, &O::FHeight, &O::FFixHeight, &O::FObsOchi);
    Copiaza(copie, sursa, &O::FImpartire, &O::FDimImpartire, &O::FProfilTeuri, &O::FProfilSus, &O::FProfilSt,
            &O::FProfilJos, &O::FProfilDr);
    Copiaza(copie, sursa, &O::FTermopan, &O::FIDAccLegatDeTermopan, &O::FTipSipciSiGarnituri, &O::FDifC_Geam,
            &O::FDifC_GeamAccSus, &O::FGrosimeTermopanDinConsum, &O::FCodBaghetaDinConsum, &O::FDenBaghetaDinConsum,
            &O::FCodPrSupBaghetaDinConsum, &O::FDenPrSupBaghetaDinConsum, &O::FCodGarnituraGeamDinConsum);
    Copiaza(copie, sursa, &O::FModDeschidere, &O::FActiv, &O::FFeronerie, &O::FGrupaFeronerie, &O::FOptionaleFer,
            &O::FOptionaleFerEfective, &O::FOptionaleFerEfectiveCalculat, &O::FCuloareFixaFeronerie,
            &O::FCuloareFeronerieAleasa, &O::FFerAreManer, &O::FAuFostSchimbariManualeInCdsSetFer);
    Copiaza(copie, sursa, &O::FMesajeIntroducereSetFeronerie, &O::FMsgBlockSave_IntroducereSetFeronerie,
            &O::FMsgBlockReports_IntroducereSetFeronerie, &O::FMsgReports_IntroducereSetFeronerie);
    copie.SeteazaSimplu_DeschidereInterior(sursa.DeschidereInterior());

    // Without FcdsSetFer in the source, neither of the two tables is touched, even if the source
    // has an FcdsSetFerOrig.
    if (!sursa.FcdsSetFer) return;
    copie.FcdsSetFer = CopiazaTabelSetFeronerie(sursa.FcdsSetFer.get());
    // An opening that gets FcdsSetFer gets FcdsSetFerOrig with it: a copy of the source's, or a
    // newly created table where the source has none.
    copie.FcdsSetFerOrig =
        sursa.FcdsSetFerOrig ? CopiazaTabelSetFeronerie(sursa.FcdsSetFerOrig.get()) : CreeazaTabelSetFeronerie();
}

// The bars are measured from the pane's outline, which is the same in the copy.
void CopiazaSprosurile(TOchi& copie, const TSprosuri& sursa) {
    using S = TSprosuri;
    // AddSprosuri has to come first, since the next lines write through copie.FSprosuri. The
    // calculation comes last, when the copied values are in place.
    copie.AddSprosuri(sursa.FCod, sursa.FDenumire, sursa.FCodExt, sursa.FDenumireExt, sursa.FTip);
    Copiaza(*copie.FSprosuri, sursa, &S::FC_Total, &S::FCuloare, &S::FCuloareExt, &S::FCuloareInt, &S::FItem);
    copie.FSprosuri->CalculeazaInt1Int2();
}

// ---- Positions ----

void CopiazaValorilePozitiei(TObjComanda& copie, const TObjComanda& sursa, bool pastreazaCoduri) {
    using V = TValoriPozitie;
    Copiaza(copie, sursa, &TObjComanda::FDateCreare, &TObjComanda::FSerieProfile, &TObjComanda::FSubSerieProfile,
            &TObjComanda::FCuloare);
    Copiaza(copie.Stocat(), sursa.Stocat(), &V::FNrBucati, &V::FAmplasare, &V::FEtaj, &V::FApartament, &V::FCodObj,
            &V::FCodFormaPredef, &V::FCodFormaPredefBlocata, &V::FCuloarePlc, &V::FCuloarePlcObs, &V::FTipMontaj,
            &V::FTipMontaj_Dibluri, &V::FPunctSectiune);
    Copiaza(copie.Stocat(), sursa.Stocat(), &V::FObservatii, &V::FObservatii2, &V::FObservatii3, &V::FObservatii4,
            &V::FObservatii5);
    Copiaza(copie.Stocat(), sursa.Stocat(), &V::FAdausuri, &V::FAdausuriMontaj, &V::FVariabileAdausuri,
            &V::FPretTamplarieFixat, &V::FPretMontajFixat);
    // The in-order flag belongs to the position itself, so a new position made after this one
    // keeps its default.
    if (pastreazaCoduri) Copiaza(copie.Stocat(), sursa.Stocat(), &V::FInclusInComanda);
    copie.FUltimulIDUnicProfil = sursa.FUltimulIDUnicProfil;
    // The values above were written straight into the members, so the change is reported here
    // once, after the last of them.
    copie.MarcheazaSchimbat();
}

void CopiazaValorileFerestrei(TFereastraUsa& copie, TFereastraUsa& sursa, const TOptiuniClonare& optiuni) {
    using F = TFereastraUsa;
    using V = TValoriPozitie;
    CopiazaValorilePozitiei(copie, sursa, optiuni.PastreazaCoduri);
    Copiaza(copie.Stocat(), sursa.Stocat(), &V::FParinteCustomComanda, &V::FswVerificatIy, &V::FTransmitanta_Uw,
            &V::FSetariTabelPret);
    // CopiazaValorilePozitiei has already copied the stored mounting type. These two lines replace
    // it with what the source's getters answer, so they must stay after that call.
    copie.Stocat().FTipMontaj = sursa.TipMontaj();
    copie.Stocat().FTipMontaj_Dibluri = sursa.TipMontaj_Dibluri();
    Copiaza(copie, sursa, &F::FTip, &F::FDenCuloare, &F::FDenCuloarePlc, &F::FCuloareBaza, &F::FCuloareInt,
            &F::FCuloareExt, &F::FTermopanImplicit, &F::FCodTipScurgere, &F::FTipScurgere, &F::FOptiuniSel);
    Copiaza(copie, sursa, &F::FDenTipSG, &F::FDenTipGarnituriBataie, &F::FDenTipGarnituriBataieInt,
            &F::FDenTipGarnituriBataieExt, &F::FDenTipGarnituriBataieFlt);
    Copiaza(copie, sursa, &F::FNrUltimuluiOchi, &F::FNrUltimeiRame, &F::FUltimulIDGrupaBandou, &F::FTipImbColt,
            &F::FTransmitantaSuprafataUf_DinScript, &F::FCreataCaFiindCuDeschidereExterior);

    // The assignment yields the copy's own record, so what is changed through valori below does
    // not reach the source. The whole record is taken first, then the parts that the options
    // exclude are reset.
    TValoriFerUsa& valori = copie.StocatFerUsa() = sursa.StocatFerUsa();
    if (!optiuni.PastreazaCoduri) valori.FCodUnicElement = 0;
    // A freshly made TValoriFerUsa supplies the values for "nothing selected", so they follow the
    // defaults of that type.
    if (!optiuni.CuSelectie)
        Copiaza(valori, TValoriFerUsa(), &TValoriFerUsa::FOchiSel, &TValoriFerUsa::FBandouSelectat,
                &TValoriFerUsa::FLaturaAdausTocSelectata);
}

// The selected bar and the filling numbers of old orders go by places in the registers, so the copy keeps their order.
template <class T>
void OrdoneazaCaInSursa(std::vector<T*>& registru, const std::vector<T*>& alSursei, int T::*numar) {
    // Cloning enters elements in the order of its recursion, which need not be the source's. The
    // sort key is the place in the source's register of the element with the same number. With 3,
    // 1, 2 in the source and 1, 2, 3 in the copy, the keys are 1, 2, 0 and the copy becomes 3, 1,
    // 2.
    std::ranges::stable_sort(registru, {}, [&](const T* element) {
        // A number that the source lacks gets the register's size as its key and goes to the end.
        // Equal numbers share the first place found, and the stable sort keeps their order.
        return std::ranges::find(alSursei, element->*numar, numar) - alSursei.begin();
    });
}

void CopiazaProfileleSuplimentare(TProfileSupPeLaturi& copie, const TFormaNereg* sursa, bool pastreazaCoduri) {
    // A window without a frame, or a panel without an outline, passes null here, and the copy's
    // list stays as it was.
    if (!sursa) return;
    copie.CopiazaProfileSupLatura(*sursa, false);
    if (!pastreazaCoduri) copie.ReseteazaCodUnicElement();
}

// Parents come before their children in the registers; an opening whose bars no longer fit loses its descendants there.
void RefaceGeometria(TFereastraUsa& fereastra) {
    fereastra.Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    fereastra.CalculeazaPuncteInterioareFormeNereg();
    // The register can shrink while this loop runs, as openings lose their descendants. It is
    // therefore read again by index at each step, until GetOchiuri gives null; iterators would not
    // survive the removal.
    for (int i = 0; TOchi* ochi = fereastra.GetOchiuri(i); ++i) ochi->RecalculeazaIntersectiiBandouri();
    // This loop runs over the register directly, so it needs the removals to be over and
    // Reface_FormaNCote to leave the register alone.
    for (TOchi* ochi : fereastra.FOchiuri) ochi->Reface_FormaNCote();
    fereastra.Seteaza_PozLaturaManer_LaToateCercevelele();
    // Emptied last, so that no sorted list filled during the steps above is kept with outdated
    // contents.
    fereastra.GolesteListeleSortate();
}

// Only those on that member of a panel, when one is named.
void CopiazaAccesoriile(TAccesorii& copie, const TAccesorii& sursa, bool pastreazaCoduri,
                        std::optional<int> pozitieMembru = {}) {
    // Each accessory is taken by value, because its code may be cleared below and the source must
    // not change.
    for (TAccesoriu accesoriu : sursa.FAccesorii) {
        if (pozitieMembru && accesoriu.PozitieFerUsa != *pozitieMembru) continue;
        if (!pastreazaCoduri) accesoriu.CodUnicElement = 0;
        copie.AddSimple(accesoriu, false);
    }
    copie.ReseteazaCacheScript();
}

std::unique_ptr<TProfilLegatura> CloneazaProfilLegatura(const TProfilLegatura& sursa, TPanou& panou,
                                                        bool pastreazaCoduri) {
    auto copie = std::make_unique<TProfilLegatura>(panou.FNVEng);
    copie->FPozitie = sursa.FPozitie;
    copie->Stocat() = sursa.Stocat();
    // The stored record was copied whole, with its link to the source's panel. Without this line
    // the new profile would point into the old panel.
    copie->Stocat().FParintePanou = &panou;
    if (!pastreazaCoduri) copie->SeteazaCodUnicElement(0);
    return copie;
}

} // namespace

// Builds the outline side by side in one pass over the source. Whatever refers to a side of the
// source is redirected, as soon as the matching new side exists, to that new side. The inner
// points are then calculated from the copy's own sides.
std::unique_ptr<TFormaNereg> CloneazaFormaNereg(TFormaNereg* Sursa, TOchi* ParinteO, bool PastreazaCoduri,
                                                TNVEngine* NVEngine) {
    if (!Sursa) return nullptr;
    using F = TFormaNereg;
    auto copie = std::make_unique<F>(0, 0, 0, 0, false, ParinteO, NVEngine);
    // The two bar lists still refer to the source's sides after this line. They have to be copied
    // before the loop, which replaces those references one side at a time.
    Copiaza(*copie, *Sursa, &F::FDimImpartLat, &F::FDimImpartLatGrupa, &F::FTipImpNereg, &F::FImpartireInainteDeVer6);
    for (const TLatura* veche : *Sursa) {
        using L = TLatura;
        // The constructor has already made the first side, so only the others are added: for four
        // sides, AdaugaLatura is called three times.
        TLatura* noua = veche == Sursa->FLatura ? copie->FLatura : copie->AdaugaLatura(0, 0);
        Copiaza(*noua, *veche, &L::FX, &L::FY, &L::FHBolta, &L::FDirBolta, &L::FswPrag, &L::FProfil, &L::FUnghi);
        if (PastreazaCoduri) noua->FCodBare = veche->FCodBare;
        // The same source side may be held by several of these links, so each is compared
        // separately. A link that matches no side stays as the constructor set it.
        for (auto referinta : {&F::FLaturaBalamaleCcv, &F::FLaturaBalamaleOchiCuCcv, &F::FLaturaImp})
            if (Sursa->*referinta == veche) (*copie).*referinta = noua;
        for (TDimImpartLat* bandouri : {&copie->FDimImpartLat, &copie->FDimImpartLatGrupa})
            for (TImpartLat& bandou : *bandouri) bandou.InlocuiesteLatura(veche, noua);
    }
    if (ParinteO) copie->SetParinteOchi(ParinteO);
    copie->CalculeazaPuncteInterioare();
    // These points are needed only where a hinge side is set. They come after the general inner
    // points and start from the copy's first side.
    if (copie->FLaturaBalamaleCcv) {
        copie->CalculeazaPuncteInterioareCcv_DeLaCotaInt(copie->FLatura);
        copie->CalculeazaPuncteOsciloBatant();
    }
    return copie;
}

// Works in mutual recursion with CloneazaRama: an opening may hold child openings and a ring, and
// a ring holds an opening. Ownership runs down this tree through the returned pointers, while the
// parent links and the window's registers are plain pointers into it.
std::unique_ptr<TOchi> CloneazaOchi(TOchi* Sursa, TOchi* ParinteO, TRama* ParinteR, TFereastraUsa& ParinteF,
                                    bool PastreazaCoduri) {
    if (!Sursa) return nullptr;
    auto copie = TOchi::CreateEmpty(ParinteF.FNVEng);
    copie->FParinteOchi = ParinteO;
    copie->FParinteRama = ParinteR;
    copie->FParinteFereastraUsa = &ParinteF;
    // Entered before its children are cloned, so parents precede them in the register.
    // CloneazaFereastraUsa later arranges the register as in the source.
    ParinteF.FOchiuri.push_back(copie.get());
    CopiazaValorileOchiului(*copie, *Sursa);
    copie->FFormaNereg = CloneazaFormaNereg(Sursa->FFormaNereg.get(), copie.get(), PastreazaCoduri, ParinteF.FNVEng);
    // A child opening has this opening as its parent and no parent ring.
    for (const auto& copil : Sursa->FOchiuri)
        copie->FOchiuri.push_back(CloneazaOchi(copil.get(), copie.get(), nullptr, ParinteF, PastreazaCoduri));
    copie->FRama = CloneazaRama(Sursa->FRama.get(), copie.get(), ParinteF, PastreazaCoduri);
    // The outline must be worked out before the glazing bars are added below, as they are measured
    // from it.
    copie->CalculeazaPuncteInterioareForma();
    if (Sursa->FSprosuri) CopiazaSprosurile(*copie, *Sursa->FSprosuri);
    return copie;
}

std::unique_ptr<TRama> CloneazaRama(TRama* Sursa, TOchi* ParinteO, TFereastraUsa& ParinteF, bool PastreazaCoduri) {
    if (!Sursa) return nullptr;
    auto copie = TRama::CreateEmpty(ParinteF.FNVEng);
    copie->FParinteOchi = ParinteO;
    copie->FParinteFereastraUsa = &ParinteF;
    ParinteF.FRame.push_back(copie.get());
    Copiaza(*copie, *Sursa, &TRama::FNrRama, &TRama::FProfilLacrimar, &TRama::FPlanCcv, &TRama::FAreFaltSubStulp,
            &TRama::FMullionTooCloseToTheHandle);
    // The opening directly inside a ring is linked to the ring only. The way further up goes
    // through the ring's own FParinteOchi, which is null for the window's outer frame.
    copie->FOchi = CloneazaOchi(Sursa->FOchi.get(), nullptr, copie.get(), ParinteF, PastreazaCoduri);
    return copie;
}

std::unique_ptr<TFereastraUsa> CloneazaFereastraUsa(TFereastraUsa& Sursa, TNVEngine* NVEngine,
                                                    const TOptiuniClonare& Optiuni) {
    const bool pastreazaCoduri = Optiuni.PastreazaCoduri;
    auto copie = std::make_unique<TFereastraUsa>(NVEngine);
    copie->FToc = CloneazaRama(Sursa.FToc.get(), nullptr, *copie, pastreazaCoduri);
    // A window does not own its outline: this is the one that belongs to its frame, so it must not
    // be cloned a second time. Without a frame there is none.
    copie->FFormaNereg = copie->FToc ? copie->FToc->FN() : nullptr;
    OrdoneazaCaInSursa(copie->FOchiuri, Sursa.FOchiuri, &TOchi::FNrOchi);
    OrdoneazaCaInSursa(copie->FRame, Sursa.FRame, &TRama::FNrRama);

    copie->FProfileSupOLD->Assign(*Sursa.FProfileSupOLD, false);
    if (!pastreazaCoduri) copie->FProfileSupOLD->ReseteazaCodUnicElement();
    CopiazaProfileleSuplimentare(*copie->FPrSup, Sursa.FFormaNereg, pastreazaCoduri);
    CopiazaValorileFerestrei(*copie, Sursa, Optiuni); // after the steps that mark the window and change its totals
    RefaceGeometria(*copie);

    // A window on its own has its accessories in its own list. Those of a panel's member are in
    // the panel's list, so they are picked from there by the member's position, and only on
    // request; otherwise the copy gets none.
    if (!Sursa.FParintePanou)
        CopiazaAccesoriile(*copie->FAccesorii, *Sursa.FAccesorii, pastreazaCoduri);
    else if (Optiuni.CuAccesoriiDinPanou)
        CopiazaAccesoriile(*copie->FAccesorii, *Sursa.FParintePanou->FAccesorii, pastreazaCoduri, Sursa.Pozitie());
    return copie;
}

std::unique_ptr<TPanou> CloneazaPanou(TPanou& Sursa, TNVEngine* NVEngine, bool PastreazaCoduri) {
    auto copie = std::make_unique<TPanou>(NVEngine);
    CopiazaValorilePozitiei(*copie, Sursa, PastreazaCoduri);
    copie->FTermopanImplicit = Sursa.FTermopanImplicit;
    Copiaza(copie->StocatPanou(), Sursa.StocatPanou(), &TValoriPanou::FVariabileAdausuriFaraFer);
    if (PastreazaCoduri)
        Copiaza(copie->StocatPanou(), Sursa.StocatPanou(), &TValoriPanou::FInclusInComandaPrLegAdausTocAcc);

    // Each connecting profile receives the new panel as its parent, not the source's.
    for (const auto& profil : Sursa.FProfileLegatura)
        copie->FProfileLegatura.push_back(CloneazaProfilLegatura(*profil, *copie, PastreazaCoduri));
    CopiazaAccesoriile(*copie->FAccesorii, *Sursa.FAccesorii, PastreazaCoduri);
    // CuAccesoriiDinPanou stays off, because the panel's whole list has just been copied; with it
    // on, the members would hold the same accessories again.
    for (const auto& membru : Sursa.FFerestreUsi)
        copie->AdaugaFereastraUsa(CloneazaFereastraUsa(*membru, NVEngine, {.PastreazaCoduri = PastreazaCoduri}));
    // Set after the members are added, so that the source's value stands whatever adding them does
    // to this flag.
    copie->FSaAranjatManual = Sursa.FSaAranjatManual;
    // Unlike a window, a panel owns its outline, so it gets a copy of its own, without a parent
    // opening.
    copie->FFormaNereg = CloneazaFormaNereg(Sursa.FFormaNereg.get(), nullptr, PastreazaCoduri, NVEngine);
    CopiazaProfileleSuplimentare(*copie->FPrSup, Sursa.FFormaNereg.get(), PastreazaCoduri);
    return copie;
}

std::unique_ptr<TObjComanda> CloneazaObjComanda(TObjComanda* Sursa, TNVEngine* NVEngine, bool PastreazaCoduri,
                                                bool CuAccesoriiDinPanou) {
    if (auto* fereastra = dynamic_cast<TFereastraUsa*>(Sursa))
        return CloneazaFereastraUsa(*fereastra, NVEngine,
                                    {.PastreazaCoduri = PastreazaCoduri, .CuAccesoriiDinPanou = CuAccesoriiDinPanou});
    // A null Sursa fails both casts and so gives null as well.
    auto* panou = dynamic_cast<TPanou*>(Sursa);
    return panou ? CloneazaPanou(*panou, NVEngine, false) : nullptr;
}
