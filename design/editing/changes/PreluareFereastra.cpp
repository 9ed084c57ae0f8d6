// The steps in which a new window takes over what an old one carried.
#include "design/editing/changes/PreluareFereastra.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"

// Walks the copy and its source in step from FLatura along FLDr, so every side receives the
// profile and angle of its counterpart. This relies on CopieForma keeping the number and order of
// the sides.
std::unique_ptr<TFormaNereg> CopiazaLaturile(const TFormaNereg& forma) {
    auto copie = forma.CopieForma(false);
    const TLatura* sursa = forma.FLatura;
    for (TLatura* latura : *copie) {
        latura->FProfil = sursa->FProfil;
        latura->FUnghi = sursa->FUnghi;
        sursa = sursa->FLDr;
    }
    return copie;
}

void PreiaLocul(TFereastraUsa& noua, TFereastraUsa& veche) {
    noua.AssignLeftTop(veche);
    noua.StocatFerUsa().FTipFereastra = veche.TipFereastra();
    using V = TValoriPozitie;
    // Pointers to members let one loop copy the fields; another text is taken over only once it is
    // listed.
    for (QString V::*text : {&V::FTipMontaj, &V::FTipMontaj_Dibluri, &V::FAmplasare, &V::FEtaj, &V::FApartament})
        noua.Stocat().*text = veche.Stocat().*text;
    noua.FParintePanou = veche.FParintePanou;
    noua.SetParinteComanda(veche.ParinteCustomComanda());
}

void PreiaTexteleSiPreturile(TFereastraUsa& noua, TFereastraUsa& veche) {
    using V = TValoriPozitie;
    for (QString V::*text : {&V::FAdausuri, &V::FAdausuriMontaj, &V::FCodObj, &V::FCodFormaPredef,
                             &V::FCodFormaPredefBlocata, &V::FObservatii, &V::FObservatii2, &V::FObservatii3,
                             &V::FObservatii4, &V::FObservatii5, &V::FCuloarePlc, &V::FCuloarePlcObs})
        noua.Stocat().*text = veche.Stocat().*text;
    using F = TFereastraUsa;
    // A loop of its own, because these texts are members of the window and not of its stored
    // values, and a pointer to a member has the class in its type.
    for (QString F::*text : {&F::FDenTipGarnituriBataie, &F::FDenTipGarnituriBataieInt, &F::FDenTipGarnituriBataieExt,
                             &F::FDenTipGarnituriBataieFlt})
        noua.*text = veche.*text;
    using P = TObjComanda;
    for (QString P::*text : {&P::FDenCuloare, &P::FCuloareBaza, &P::FCuloareInt, &P::FCuloareExt})
        noua.*text = veche.*text;
    noua.FDenTipSG = veche.DenTipSG();
    noua.SetPretTamplarieFixat(veche.PretTamplarieFixat());
    noua.SetPretMontajFixat(veche.PretMontajFixat());
    noua.SetSetariTabelPret(veche.SetariTabelPret());
}

void PreiaOptiunile(TFereastraUsa& noua, TFereastraUsa& veche) {
    noua.Stocat().FInclusInComanda = veche.Stocat().FInclusInComanda;
    noua.SetExportatGeamOpti(veche.ExportatGeamOpti());
    noua.SetCodUnicElement(veche.CodUnicElement());
    // This and the next setting come from the old window, not from the series as TInlocuireProfile
    // reads them. A caller that wants the series' values must set them after this step.
    noua.SetPermiteImbTehnoHFL(veche.PermiteImbTehnoHFL());
    noua.SetTipInversareTocIntExt(veche.TipInversareTocIntExt());
    noua.SetBoltaCuplataCuProfileleAlaturate(veche.BoltaCuplataCuProfileleAlaturate());
    noua.FOptiuniSel = veche.FOptiuniSel;
    noua.FCreataCaFiindCuDeschidereExterior = veche.FCreataCaFiindCuDeschidereExterior;
    noua.SetPunctSectiune(veche.PunctSectiune());
    noua.StocatFerUsa().FEgalizareToateOriz = veche.EgalizareToateOriz();
    noua.StocatFerUsa().FEgalizareToateVert = veche.EgalizareToateVert();
}

void PreiaUmplutura(TOchi& nou, TOchi& vechi) {
    nou.SchimbaSimpluTermopan(vechi.FTermopan);
    nou.SetActiv(vechi.FActiv);
    nou.SetDeschidereInterior(vechi.DeschidereInterior());
    // Runs last, when nou already has the filling and opening direction of the old one.
    vechi.FFunctiiNV->CopiazaSprosuri(nou, vechi);
}

void PreiaSetarileOchiului(TOchi& nou, const TOchi& vechi) {
    nou.FModDeschidere = vechi.FModDeschidere; // the leaf beside may get its sash first, and its gap depends on this
    nou.SetFixHeight(vechi.FFixHeight);
    nou.SetDifC_Geam(vechi.FDifC_Geam);
    nou.FObsOchi = vechi.FObsOchi;
    nou.FIDAccLegatDeTermopan = vechi.FIDAccLegatDeTermopan;
}

// The old opening must have a sash, as FRama is used without a test. The result holds plain
// pointers to that sash and its hardware tables, so vechi has to keep them until the new sash is
// in place.
TCerceveaNoua CerceveaCaInOchiul(TOchi& vechi) {
    TCerceveaNoua ccv;
    ccv.TipDeschidere = vechi.FModDeschidere;
    ccv.GrupaFeronerie = vechi.FGrupaFeronerie;
    ccv.Feronerie = vechi.FFeronerie;
    ccv.swDeschidereInt = vechi.DeschidereInterior();
    ccv.swActiv = vechi.FActiv;
    ccv.cdsSetFeroVechi = vechi.FcdsSetFer.get();
    ccv.cdsSetFeroOrigVechi = vechi.FcdsSetFerOrig.get();
    ccv.AuFostSchimbariManualeVechi = vechi.FAuFostSchimbariManualeInCdsSetFer;
    ccv.CuloareFeronerieAleasaVechi = vechi.CuloareFeronerieAleasa();
    ccv.InaltimeManerDinSetVechi = vechi.FRama->InaltimeManerCerutaDinSet();
    ccv.CerceveaVeche = vechi.FRama.get();
    return ccv;
}

void PreiaAdausurileSeriei(TObjComanda& pozitie, const TComandaCFU& comanda) {
    const QString &set = comanda.FDenSetAdausuri, &serie = pozitie.FSerieProfile;
    // In an order of series A, a position of series B gets the additions found for B, while a
    // position of A has its own texts emptied.
    const bool proprii = serie != comanda.FSerieProfile;
    pozitie.SetAdausuri(proprii ? comanda.FFunctiiNV->CautaAdaus(set, serie) : QString());
    pozitie.SetAdausuriMontaj(proprii ? comanda.FFunctiiNV->CautaAdausMontaj(set, serie) : QString());
}

// Only positions in the order's series end up with the new text. The others are remembered before
// the order's setter overwrites them and get their own text back afterwards, so the three steps
// cannot change places.
void SchimbaAdausurileMontaj(TComandaCFU& comanda, const QString& adausuri) {
    std::vector<std::pair<TObjComanda*, QString>> pastrate;
    for (TObjComanda* obj : comanda.ListaToateFerUsiSiPanouri())
        if (obj->FSerieProfile != comanda.FSerieProfile) pastrate.emplace_back(obj, obj->AdausuriMontaj());
    comanda.SetAdausuriMontaj(adausuri); // reaches all of them
    for (const auto& [obj, ale] : pastrate) obj->SetAdausuriMontaj(ale);
}

// ---- The same window with other profiles ----

TPastreazaIDuri::TPastreazaIDuri(TVariabile_DefOchiuri& model, const TObjComanda& vechi)
    : FPastreaza(model.swPastreazaIDUnicProfilLaRecreare, true),
      FUltimul(model.UltimulIDUnicProfilInainteDeRecreare, vechi.FUltimulIDUnicProfil) {}

// Only builds the exception, with the window's name in front; the caller throws it.
EMesajUtilizator CerceveauaNuPoateFiPusa(const TFereastraUsa& fer) {
    return EMesajUtilizator(fer.FFunctiiNV->FormateazaDenumire(fer, false, false, true) + u": "_s +
                            fer.FRS->rsCcvNuPoateFiPusa);
}

void VerificaBoltele(const TFormaNereg& noua, const TFormaNereg& veche) {
    // A non-empty message ends the step by an exception, so a caller that gets past this line may
    // go on with the new outline.
    if (const QString mesaj = MesajCurburaImposibila(noua, &veche); !mesaj.isEmpty()) throw EMesajUtilizator(mesaj);
}

// Gives one old side for each side of contur, in its order. With enough old sides both outlines
// are walked in step; with fewer, each side is looked up through the old sash, and then veche must
// belong to an opening with one. The pointers stay valid only as long as the old outline.
std::vector<const TLatura*> LaturileVechi(const TFormaNereg& contur, const TFormaNereg& veche) {
    const bool lipsesc = veche.NrLaturi() < contur.NrLaturi();
    std::vector<const TLatura*> laturi;
    const TLatura* urmatoarea = veche.FLatura;
    for (TLatura* loc : contur) {
        laturi.push_back(lipsesc ? veche.FLatura->FParinteOchi->FParinteRama->LaturaCcvDupaLaturaToc(loc) : urmatoarea);
        // Advances in the lookup case too, where it takes more steps than veche has sides; the
        // ring must therefore be closed.
        urmatoarea = urmatoarea->FLDr;
    }
    return laturi;
}

std::unique_ptr<TFormaNereg>
FormaCuProfileInlocuite(const TFormaNereg& contur, const TFormaNereg& veche,
                        const std::function<TProfil(const TProfil&, const TLatura&)>& inlocuieste) {
    // Three sequences advance together: the copy, contur and the old sides. Their lengths agree
    // because LaturileVechi returns one entry for each side of contur.
    std::unique_ptr<TFormaNereg> forma = contur.CopieForma(false);
    TLatura* noua = forma->FLatura;
    const TLatura* loc = contur.FLatura;
    for (const TLatura* inlocuita : LaturileVechi(contur, veche)) {
        // The angle belongs to the new shape and comes from contur; only the profile comes from
        // the old side.
        noua->FUnghi = loc->FUnghi;
        noua->FProfil = inlocuieste(inlocuita->FProfil, *loc);
        // Compared by address: when an outline is rebuilt from itself, FCodBare is left as
        // CopieForma made it.
        if (&contur != &veche) noua->FCodBare = inlocuita->FCodBare;
        noua = noua->FLDr, loc = loc->FLDr;
    }
    return forma;
}

// Returns false only if the reference side is missing in a division that is measured along it; the
// opening is then still undivided. Losing some openings is reported but counts as success.
bool ImparteCaInOchiul(TOchi& ochiN, TOchi& ochiV, const std::function<TProfil(const TProfil&, int)>& inlocuieste,
                       TStringTreeNode* nod) {
    const TFormaNereg& formaV = *ochiV.FFormaNereg;
    TDimImpartLat bandouri;
    for (const TImpartLat& vechi : formaV.FDimImpartLat) {
        TImpartLat& nou = bandouri.emplace_back();
        // The bars are copied field by field and not as a whole, since LatInt leads to sides of
        // the old outline.
        nou.Dim = vechi.Dim;
        nou.Unghi1Impartire = vechi.Unghi1Impartire;
        nou.HBolta = vechi.HBolta;
        nou.DirBolta = vechi.DirBolta;
        nou.DreaptaImp = vechi.DreaptaImp;
        nou.IDGrupa = vechi.IDGrupa;
        nou.SetP1(vechi.P1());
        nou.SetP2(vechi.P2());
        // The bar is already in the list, so the size less one is its index: the first bar passes
        // 0.
        nou.Profil = inlocuieste(vechi.Profil, int(bandouri.size()) - 1);
    }
    // FLaturaImp points into the old outline, so the side is found again by its number. The other
    // kinds of division go on without it.
    if (TLatura* referinta = ochiN.FFormaNereg->LaturaDupaNr(formaV.NrLatura(formaV.FLaturaImp))) {
        ochiN.FFormaNereg->SetLaturaSelectata(referinta);
    } else if (formaV.FTipImpNereg == tinLaturaUnghi) {
        if (nod) nod->AddChild(ochiN.FRS->rsNuAFostCreatInVer23);
        return false;
    }

    ochiN.FParinteFereastraUsa->ImparteOchiNeregDupaNr(ochiN.FNrOchi, formaV.FTipImpNereg, std::move(bandouri));
    if (nod && ochiN.NrOchiuri() != ochiV.NrOchiuri())
        nod->AddChild(ochiN.FRS->rsSauPierdutImpartiriLaRefacereaFerestrei);

    // All children get their old numbers before any is rebuilt: dividing one of them looks it up by its number.
    ochiN.SorteazaListaInternaOchiuriDupaListaDinOchiul(&ochiV);
    // The sorting above makes equal indexes mean the same opening. The smaller count is the limit
    // because the new window may have fewer openings, or more.
    for (int i = 0; i < std::min(ochiN.NrOchiuri(), ochiV.NrOchiuri()); i++)
        ochiN.GetOchiuri(i)->SeteazaFortatNrOchi(ochiV.GetOchiuri(i)->FNrOchi);
    // Comes after the division, so that the grouped bars are added to an outline that already has
    // its own.
    ochiN.Copiaza_DimImpartLatGrupa(ochiV.FFormaNereg.get());
    return true;
}

void PuneCerceveaCaInOchiul(TOchi& ochiN, TOchi& ochiV, const TCerceveaNoua& ccv, std::unique_ptr<TFormaNereg> forma) {
    TFereastraUsa& noua = *ochiN.FParinteFereastraUsa;
    // The hinge side is needed twice, once in the opening's outline and once in the sash's, as
    // each has sides of its own.
    TLatura* balamaleOchi = noua.FFunctiiNV->DeterminaLaturaBalamale(*ochiN.FFormaNereg, ochiV.FModDeschidere);
    // Must be found while forma still owns the outline. Moving the pointer later does not move the
    // sides, so this one stays valid.
    TLatura* balamaleCcv = noua.FFunctiiNV->DeterminaLaturaBalamale(*forma, ochiV.FModDeschidere);
    // IntroduceRamaNereg is not told the opening and works on the selected one.
    noua.SelecteazaOchi(ochiN.FNrOchi);
    {
        // Holds for this block only, and goes back to its former value even when an exception
        // leaves it.
        const QScopedValueRollback faraSet(noua.FVarDefO->swIntroduceRamaFaraSetFero, true);
        ochiN.SeteazaOptionaleFer_FaraReintroducere(ochiV.FOptionaleFer.Text());
        noua.IntroduceRamaNereg(ccv, std::move(forma), balamaleOchi, balamaleCcv);
    }
    // The insertion returns nothing that is used here, so success is read from the opening itself.
    // FRama is dereferenced right after and must exist.
    if (!ochiN.EOchiCuCcv()) throw CerceveauaNuPoateFiPusa(noua);

    ochiN.FRama->SetPlanCcv(ochiV.FRama->FPlanCcv);
    ochiN.Copiaza_DimImpartLatGrupa(ochiV.FFormaNereg.get());
    // Set after the sash is in, so that the old window's mark has the last word over the steps
    // above.
    ochiN.SetAuFostSchimbariManualeInCdsSetFer(ochiV.FAuFostSchimbariManualeInCdsSetFer);
}
