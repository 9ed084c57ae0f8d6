// A window after a model: its outer frame, bars and sashes are made with the editors, as a designer would make them.
#include "design/editing/creation/CreareDupaModel.h"

#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/creation/CreareCercevea.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <algorithm>

namespace {

// Returns the outline with its angles and thresholds, without profiles.
std::unique_ptr<TFormaNereg> CopiazaFormaNereg(const TFormaNereg& forma) {
    return FormaCuProfileInlocuite(forma, forma, [](const TProfil&, const TLatura&) { return TProfil(); });
}

void ImparteOchiDupaModel(TOchi& nou, TOchi& model) {
    const TFormaNereg& forma = *model.FFormaNereg;
    nou.FParinteFereastraUsa->SelecteazaOchi(nou.FNrOchi);
    TImpartNereg impartire(nou.FNVEng);
    impartire.InitializariDupaCreare(nou.FParinteFereastraUsa, model.NrOchiuri(), {}, ppORIZONTAL);
    impartire.SetTipImpartire(forma.FTipImpNereg);
    impartire.InitializeazaImpartirea(false);
    if (forma.FTipImpNereg == tinLaturaUnghi && forma.FLaturaImp) {
        nou.SelecteazaLatura(forma.FLaturaImp->XMijloc(), forma.FLaturaImp->YMijloc());
        impartire.InitializeazaImpartirea(false);
    }
    for (const TImpartLat& bandou : forma.FDimImpartLat) {
        impartire.SetSimplu_EditDim(bandou.Dim);
        impartire.SetEditDreaptaImp(bandou.DreaptaImp);
        impartire.SetSimplu_EditHBolta(bandou.HBolta * bandou.DirBolta);
        const bool stulp = nou.FFunctiiNV->RO_ProfilStulp(bandou.Profil.TipProfil);
        impartire.SeteazaFiltruProfil(stulp ? TTipPrImplicitImpartire::Stulp : TTipPrImplicitImpartire::Bandou);
        impartire.ButtonOKClick();
    }
}

// Returns the undivided openings in it. The editor lays bar after bar, so several bars of a model that lie beside each other in
// one opening lie in openings within each other here.
std::vector<TOchi*> Partile(TOchi& ochi) {
    if (!ochi.EOchiImpartit()) return {&ochi};
    std::vector<TOchi*> parti;
    for (const auto& copil : ochi.FOchiuri) std::ranges::copy(Partile(*copil), std::back_inserter(parti));
    return parti;
}

// Returns the one that lies where the model's does.
TOchi& ParteaDinLocul(const std::vector<TOchi*>& parti, TOchi& model) {
    return **std::ranges::min_element(
        parti, {}, [&](TOchi* parte) { return DistantaPuncte(parte->CentruDeGreutate(), model.CentruDeGreutate()); });
}

void PreiaSetarile(TFereastraUsa& noua, const TFereastraUsa& model) {
    noua.SetBoltaCuplataCuProfileleAlaturate(model.BoltaCuplataCuProfileleAlaturate());
    noua.FOptiuniSel = model.FOptiuniSel;
    noua.SetPunctSectiune(model.PunctSectiune());
    noua.SetEgalizareToateOriz(model.EgalizareToateOriz());
    noua.SetEgalizareToateVert(model.EgalizareToateVert());
    noua.SetSetariTabelPret(model.SetariTabelPret());
    using P = TProfileSup4Laturi;
    for (const auto colt : {&P::FImbSusSt, &P::FImbSusDr, &P::FImbJosDr, &P::FImbJosSt})
        (*noua.FProfileSupOLD).*colt = (*model.FProfileSupOLD).*colt;
}

} // namespace

TFereastraUsa* TCreareDupaModel::CreazaFerUsaDupaModel(TFereastraUsa& model, bool inlocuieste) {
    if (!model.EsteFormaNereg()) throw EMesajUtilizator(FNVEng.RS()->rsDoarFormeNeregPotFiCreatePeSisteme);
    if (model.AreCercevea()) FNVEng.TabConsDeb()->RedeschideTabele();
    TFereastraUsa* noua = CreazaTocul(model);
    if (!noua) return nullptr;

    const int laSfarsit = noua->Pozitie(), aModelului = model.Pozitie();
    // The new window goes on with the model's history, and with its consumption, which the user may have changed.
    if (inlocuieste) FComanda->InterschimbaDoarPozitiile(laSfarsit, aModelului);
    try {
        noua = &Completeaza(*noua, model);
    } catch (...) {
        if (inlocuieste) FComanda->InterschimbaDoarPozitiile(laSfarsit, aModelului);
        FComanda->StergeFereastra(laSfarsit);
        throw;
    }
    if (FPtSchimbareSerie && (inlocuieste || !FComanda->swSeFolosesteCodifElemente())) noua->SetCodObj(model.CodObj());
    if (!inlocuieste) return noua;

    if (model.InPanou()) // its accessories stay in the panel's list
        for (TAccesoriu* accesoriu : noua->PAccesoriiLegate()) MutaPeOchiurile(*accesoriu, *noua, model);
    FComanda->StergeObiect(model.Pozitie());
    return noua;
}

// Adds a window with the model's outline and nothing in it. Returns null when the editor refuses.
TFereastraUsa* TCreareDupaModel::CreazaTocul(TFereastraUsa& model) {
    const TObiectSelectat selectat = FComanda->ObiectSelectatUnic();
    TCreareFerUsa creare(&FNVEng);
    creare.SetariInitiale(*FComanda, selectat.ProfilLegatura ? FComanda->ObjComandaSelectat() : selectat.ObjComanda(),
                          TCreareFerUsa::TipCreareFerUsa(model.FTip));
    creare.SetSerie(FSerie);
    if (creare.SubSerie() != FSubSerie) creare.SetSubSerie(FSubSerie);
    // Alone it gets a size in whole millimetres; in a panel it must fit the others.
    creare.FDimX = model.InPanou() ? model.Width() : ParteIntreaga(model.Width());
    creare.FDimY = model.InPanou() ? model.Height() : ParteIntreaga(model.Height());
    if (FPtSchimbareSerie) creare.SetCuloare(model.FCuloare);
    creare.AdaugaFormaNereg(CopiazaFormaNereg(*model.FFormaNereg));
    creare.FNrFormaAleasa = creare.NrFormeNereg() - 1;
    if (FComanda->swSeFolosesteCodifElemente()) creare.FCodificare = CodPlaceholderDupaModel;

    const auto [noua, mesaj] = creare.CreazaFereastraUsa();
    if (FNod && !mesaj.sMesaj.isEmpty()) FNod->AddChild(mesaj.sMesaj);
    if (FNod && mesaj.TipOptional != mocfuNu) FNod->AddChild(mesaj.sMesajOptional);
    if (!noua) return nullptr;
    noua->SelecteazaRadacina();
    if (FPtSchimbareSerie) {
        PreiaDatelePozitiei(*noua, model, creare.FcdsMontaj);
        noua->SetExportatGeamOpti(model.ExportatGeamOpti());
        noua->SetCodUnicElement(model.CodUnicElement());
    }
    return noua;
}

// Returns the finished window, which may be another object in the same place.
TFereastraUsa& TCreareDupaModel::Completeaza(TFereastraUsa& noua, TFereastraUsa& model) {
    CcvDeRefacut.clear();
    FCereMaiMultLuft = false;
    // Before the sashes, since it decides which of them the catalogue offers.
    noua.FCreataCaFiindCuDeschidereExterior = model.FCreataCaFiindCuDeschidereExterior;
    RefaceOchiDupaModel(*noua.OchiRadacina(), *model.OchiRadacina());
    for (size_t i = 0; i < CcvDeRefacut.size(); ++i) // a sash that holds sashes makes the list longer
        RefaceCcvDupaModel(*CcvDeRefacut[i].OchiNou, *CcvDeRefacut[i].OchiModel);

    CopiazaAccesorii(*noua.AccesoriiValide(), *model.FAccesorii, &noua);
    if (FPtSchimbareSerie) {
        CopiazaProfileSup(*noua.FPrSup, model.FFormaNereg);
        noua.FPrSup->Recalculeaza();
    }
    PreiaSetarile(noua, model);

    TFereastraUsa* gata =
        FCereMaiMultLuft ? FNVEng.SchimbCul()->SchimbareProfilFerUsa(&noua, nullptr, nullptr) : nullptr;
    gata = (gata ? gata : &noua)->EgalizeazaToateOchiurileDacaSaBifat(FNod);
    if (!gata->RefaceSeturiFeronerieDacaTrebuie()) throw CerceveauaNuPoateFiPusa(*gata);
    if (model.InPanou() && gata->InPanou()) {
        gata->SetNrBucati(model.NrBucati());
        gata->AssignLeftTop(model);
    }
    gata->AccesoriiValide()->PostAddAll();
    return *gata;
}

// ---- Openings ----

void TCreareDupaModel::RefaceOchiDupaModel(TOchi& nou, TOchi& model) {
    if (model.EOchiImpartit())
        RefaceImpartireDupaModel(nou, model);
    else if (model.EOchiCuCcv())
        CcvDeRefacut.push_back({&nou, &model});
    else
        CopiazaUmplutura(nou, model);
    PreiaSetarileOchiului(nou, model);
    nou.SetAuFostSchimbariManualeInCdsSetFer(model.FAuFostSchimbariManualeInCdsSetFer);
}

// Active leaves come first, since the editor places the inactive one together with its partner.
void TCreareDupaModel::RefaceImpartireDupaModel(TOchi& nou, TOchi& model) {
    ImparteOchiDupaModel(nou, model);
    const std::vector<TOchi*> parti = Partile(nou);
    if (int(parti.size()) != model.NrOchiuri())
        throw EMesajUtilizator(FNVEng.RS()->rsSauPierdutImpartiriLaRefacereaFerestrei);
    for (const bool activ : {true, false})
        for (const auto& copil : model.FOchiuri)
            if (copil->FActiv == activ) RefaceOchiDupaModel(ParteaDinLocul(parti, *copil), *copil);
}

void TCreareDupaModel::CopiazaUmplutura(TOchi& nou, TOchi& model) {
    const TFereastraUsa& noua = *nou.FParinteFereastraUsa;
    if (FPtSchimbareSerie && noua.FTermopanImplicit.Grosime == model.FParinteFereastraUsa->FTermopanImplicit.Grosime)
        nou.SchimbaSimpluTermopan(model.FTermopan);
    if (FNVEng.FunctiiNV()->CopiazaSprosuri(nou, model)) return;
    const QString geam = FNVEng.TradDate()->TraduceBazaDeDate({ttTermopan}, nou.DenTermopan());
    RaporteazaMesaj(FComanda->DenumirePozitie(noua) + u": "_s +
                    FormateazaMesaj(FNVEng.RS()->rsSprosuriInterioareEliminateXX, {geam, model.NrUmpluturaStr(false)}));
}

// ---- Sashes ----

void TCreareDupaModel::RefaceCcvDupaModel(TOchi& nou, TOchi& model) {
    const QString eroare = model.FActiv ? PuneCerceveaua(nou, model) : QString();
    if (!nou.EOchiCuCcv()) throw EMesajUtilizator(eroare.isEmpty() ? u"Cerceveaua nu a putut fi pusa"_s : eroare);
    if (nou.OpeningMark() == model.OpeningMark() && nou.OpeningSet() == model.OpeningSet())
        PreiaFeroneriaSchimbata(nou, model);
    nou.FRama->FMullionTooCloseToTheHandle = model.FRama->FMullionTooCloseToTheHandle;
    RefaceOchiDupaModel(*nou.FRama->FOchi, *model.FRama->FOchi);
}

// Returns the editor's complaint, if it has one.
QString TCreareDupaModel::PuneCerceveaua(TOchi& nou, TOchi& model) {
    TFereastraUsa& noua = *nou.FParinteFereastraUsa;
    TCreareCercevea creare(&FNVEng);
    noua.SelecteazaOchi(nou.FNrOchi);
    creare.InitializariDupaCreare(noua, model.FModDeschidere);
    creare.SetswDeschidereInterior(model.DeschidereInterior());
    creare.FswProfilLacrimar = !model.FRama->FProfilLacrimar.Cod.isEmpty();
    creare.FPlanCcv = model.FRama->FPlanCcv;
    creare.SeteazaFeronerieDacaExista(model.FFeronerie[1], model.OpeningMark(), model.OpeningSet());
    creare.SeteazaOptionaleFer(model.FOptionaleFer.Text());
    creare.PuneCerceveaua(model.FcdsSetFer.get(), model.FcdsSetFerOrig.get());
    // The editor would rebuild the window as it ends, under the openings that still wait. That is done once, at the end.
    FCereMaiMultLuft |= std::exchange(noua.FEsteNecesaraRecreareaFerestrei, false);
    return creare.MesajEroare();
}

// Carries over what the user changed by hand in the model's hardware set.
void TCreareDupaModel::PreiaFeroneriaSchimbata(TOchi& nou, TOchi& model) {
    TBazaDateCDS& catalog = *FNVEng.TabConsDeb();
    catalog.SeteazaSerie(nou.FParinteFereastraUsa->FSerieProfile);
    TDataSet& seturi = catalog.cdsListaSeturi;
    const TOchi* inactiv = nou.OchiInactivOricare();
    const auto& [deschidere, fel, marca, set] = (inactiv ? inactiv : &nou)->FFeronerie;
    const bool inLista = seturi.Active() && !set.isEmpty() &&
                         seturi.Locate(u"Deschidere;FU;Marca;SetF"_s,
                                       {FNVEng.FunctiiNV()->DeschidereStDrX_RO(deschidere), fel, marca, set});

    if (const auto maner =
            nou.PreiaModificariSetFer(&model, catalog.cdsArticoleFeronerie, inLista ? &seturi : nullptr)) {
        const TNVTrsStringsV2& rs = *FNVEng.RS();
        FNVEng.VarDefO()->AfiseazaMesaj(FComanda->DenumirePozitie(*model.FParinteFereastraUsa) + u": "_s +
                                        rs.rsManereleSelNuPentruCaNuSuntComp + u". "_s +
                                        FormateazaMesaj(rs.rsManerIncompX, {*maner}));
    }
    nou.PreiaModificari_BalamaUsa_Butuc_Broasca(model.FcdsSetFer.get());
}
