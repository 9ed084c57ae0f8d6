// The steps in which a new window takes over what an old one carried.
#include "design/editing/changes/PreluareFereastra.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/FunctiiNVIntf.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"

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
    vechi.FFunctiiNV->CopiazaSprosuri(nou, vechi);
}

void PreiaSetarileOchiului(TOchi& nou, const TOchi& vechi) {
    nou.SetFixHeight(vechi.FFixHeight);
    nou.SetDifC_Geam(vechi.FDifC_Geam);
    nou.FObsOchi = vechi.FObsOchi;
    nou.FIDAccLegatDeTermopan = vechi.FIDAccLegatDeTermopan;
}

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
    return ccv;
}
