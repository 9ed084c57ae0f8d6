// What the conditions of a hardware set's rows, and the users' functions among them, are told about the sash.
#include "design/model/opening/PlasareSet.h"

#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

// For the range rows.
void TPlasareSet::CompleteazaValoriScriptOchi() {
    // FValori is one object that serves range rows and set rows alike. The side, position, rebate
    // length, article colour and arch height are therefore cleared here, so that nothing of an
    // earlier set row shows through.
    FValori.SetOchi(&FOchi);
    FValori.SetLatura(nullptr);
    FValori.SetPozitie(ppNu);
    CompleteazaValoriComune(*FOchi.PProfilSus());
    FValori.FSashCode = FOchi.FRama->PProfilSus()->Cod;
    FValori.FRabbeteLength = 0;
    FValori.FArticleColor.clear();
    FValori.FPrPosition = ppNu;
    FValori.FPrArchHeight = 0;
}

// Describes one row of the set. It needs a finished TRandSet and has to run before
// ConditiileRanduluiTin.
void TPlasareSet::CompleteazaValoriScriptRand(const TRandSet& Rand) {
    // Stands in where the row's side has no profile, so that the frame's values are overwritten
    // with defaults instead of keeping those of the row before.
    static const TProfil faraProfil;
    TLatura* latura = Rand.Ochi->LaturaPozitie(Rand.PosLatura);
    const TProfil* toc = Rand.Ochi->PProfilLatura(Rand.PosLatura);
    FValori.SetOchi(Rand.Ochi);
    FValori.SetLatura(latura);
    FValori.SetPozitie(Rand.PosLatura);
    CompleteazaValoriComune(toc ? *toc : faraProfil);
    // The code is that of the sash profile on the row's own side, unlike in
    // CompleteazaValoriScriptOchi, where the upper one stands for the whole sash.
    FValori.FSashCode = Rand.Ochi->FRama ? Rand.Ochi->FRama->FOchi->PrLat_Cod(Rand.PosLatura) : QString();
    FValori.FRabbeteLength = Rand.LungimeFalt;
    FValori.FArticleColor = Rand.CuloareArticol;
    FValori.FPrPosition = Rand.PosLatura;
    // The direction gives the height its sign: 120 with a direction of -1 becomes -120. A side
    // that is not found counts as straight.
    FValori.FPrArchHeight = latura ? latura->FHBolta * latura->FDirBolta : 0;
    FValori.FHardwareReference = Rand.PosReferinta;
    // This is the height that was asked for; FActiveHandleHeight, set in CompleteazaValoriComune,
    // is the one that the placed article led to.
    FValori.FActiveRequiredHandleHeight = FInaltimeManerCeruta;
    FValori.FHasActiveOpening = Rand.Ochi->FActiv;
}

// ProfilToc is the profile of the opening on which the article lies.
void TPlasareSet::CompleteazaValoriComune(const TProfil& ProfilToc) {
    TFuncScriptVal& v = FValori;
    v.SetIDUnicProfilBaza(-1);

    // Rebate and handle.
    const auto scrie = [](const TFaltCanat& falt, int& st, int& dr, int& sus, int& jos) {
        st = falt.FFH_St, dr = falt.FFH_Dr, sus = falt.FFB_Sus, jos = falt.FFB_Jos;
    };
    // The order left, right, up, down must match the lambda's parameters. They are all int
    // references, so a mix-up would compile unnoticed.
    scrie(FFalt, v.FLeft, v.FRight, v.FUp, v.FDown);
    scrie(FFalt.Activ, v.FLeftActive, v.FRightActive, v.FUpActive, v.FDownActive);
    scrie(FFalt.Inactiv, v.FLeftInactive, v.FRightInactive, v.FUpInactive, v.FDownInactive);
    // ScrieRandul changes the height and the espagnolette codes during the walk, which is why the
    // common values are filled in anew for each row that reaches its conditions.
    v.FActiveHandleHeight = FInaltimeManerGasita;
    v.FHandleSideLength = FLungimeLaturaManer;
    v.FActiveEspagCode = FCodCremonActiv;
    v.FInactiveEspagCode = FCodCremonInactiv;

    // Profiles.
    const TProfil &cercevea = *FOchi.FRama->PProfilSus(), &jos = *FOchi.PProfilJos();
    // The sash measures come from FOchi even when the row lies on another opening; just the frame
    // follows ProfilToc.
    v.FSashPrHeight = cercevea.C_Total;
    v.FSashPrWidth = cercevea.C_Latime;
    v.FFramePrHeight = ProfilToc.C_Total;
    v.FFramePrWidth = ProfilToc.C_Latime;
    v.FPrType = v.FFrameType = int(FFunctiiNV->TipProfilSimplu(ProfilToc.TipProfil));
    v.FFrameCode = ProfilToc.Cod;
    v.FFrameCodeVariant = ProfilToc.Varianta;
    v.FDownFrameCode = jos.Cod;
    // The code stays empty unless the bottom profile is of a threshold type, so a condition can
    // test for a threshold by it.
    v.FThresholdCode = FFunctiiNV->RO_ProfilPrag(jos.TipProfil) ? jos.Cod : QString();
    FOchi.SeteazaStulpInValoriScriptFunctii(v);
    // The two lists are worked out when a condition asks for them. The functions hold a pointer to
    // FOchi, so the opening must outlive their use.
    v.ProcListaOtelCcv = [ochi = &FOchi](TPozitieProfilSDSJ poz) { return ochi->CoduriOtelCcv(poz); };
    v.ProcListaOtelToc = [ochi = &FOchi](TPozitieProfilSDSJ poz) { return ochi->CoduriOtelToc(poz); };

    // Colours.
    v.FPrBaseColor = ProfilToc.CulBaza.Culoare;
    v.SetPrBaseColorCode(ProfilToc.CulBaza.CodCuloare);
    v.FPrBaseColorCategory = ProfilToc.CulBaza.CategorieCuloare;
    v.FPrIntAplColor = ProfilToc.CulAplInt.Culoare;
    v.SetPrIntAplColorCode(ProfilToc.CulAplInt.CodCuloare);
    v.FPrExtAplColor = ProfilToc.CulAplExt.Culoare;
    v.SetPrExtAplColorCode(ProfilToc.CulAplExt.CodCuloare);
    v.FPrRabbetAplColor = ProfilToc.CulAplFlt.Culoare;
    v.SetPrRabbetAplColorCode(ProfilToc.CulAplFlt.CodCuloare);
    v.FPrExtPlatingColor = ProfilToc.CulPlcExt.Culoare;
    v.FWindowHardwareColor = FFerUsa.CuloareFeronerieImplicita();
    v.FHardwareColor = FOchiActiv->CuloareFeronerieAleasa();
    v.FHardwareFixedColor = FOchiActiv->FCuloareFixaFeronerie;
    v.FDrainageCapsCode = FCodPicuratori;

    // Order, window and opening.
    const TComandaCFU* comanda = FOchi.ParinteComanda();
    // Without an order its series are empty, while those of the window below are still given.
    v.FOrderPrSeries = comanda ? comanda->FSerieProfile : QString();
    v.FOrderPrSubSeries = comanda ? comanda->FSubSerieProfile : QString();
    v.FPrSeries = FFerUsa.FSerieProfile;
    v.FPrSubSeries = FFerUsa.FSubSerieProfile;
    v.FWindowType = FFerUsa.TipEN();
    v.FWindowQty = FFerUsa.NrBucatiTotal();
    v.FOutsideOpening = FOchi.DeschidereExterior() || FFerUsa.CreataCaFiindCuDeschidereExteriorSiNuAreCcv();
    v.FProfilesInFrameAreTurned = FFerUsa.ProfileInversateIntExt();
    v.FWeightGr = FGreutate.TotalGrame;
    v.FKgPerSqm = FGreutate.KgPerMP;
    v.FOpeningType = FOchi.OpeningType();
    v.FOpeningSet = FOchi.OpeningSet();
    v.FActiveOpeningSet = FOchiActiv->OpeningSet();
    v.FHardwareOptions = FOchi.FOptionaleFerEfective;
}
