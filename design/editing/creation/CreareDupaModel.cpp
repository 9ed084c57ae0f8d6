// Creation of a position after a model: the choice between copying and rebuilding, panels, and what windows and panels share.
#include "design/editing/creation/CreareDupaModel.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/CrearePanou.h"
#include "design/editing/creation/CreareProfilLeg.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/Clonare.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/FerestrelePozitiei.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// Returns the number of the opening that is of the same sort as the model's and lies nearest to it; 0 when there is none.
int OchiCelMaiApropiat(int nrOchi, TFereastraUsa& noua, const TFereastraUsa& model) {
    TOchi* vechi = model.GetOchiDupaNr(nrOchi);
    // A number that the model does not know, 0 included if no opening bears it, ends as 0, so an
    // accessory tied to no opening stays that way.
    if (!vechi) return 0;
    int gasit = 0;
    double minim = 1000000;
    for (TOchi* ochi : noua.FOchiuri) {
        // The negations turn both pointers into yes or no: either both openings lie within a sash
        // or neither does. Together with the sash test this keeps an accessory of a sash from
        // landing on the fixed opening beside it.
        if (!ochi->FParinteRama != !vechi->FParinteRama || ochi->EOchiCuCcv() != vechi->EOchiCuCcv()) continue;
        // Position and size count together. For openings of equal size, a shift of 10 to the right
        // gives 10 + 10 = 20; an opening with the same top left corner but 30 wider gives 0 + 30 =
        // 30, so the shifted one wins.
        const double distanta = DistantaPuncte(ochi->TopLeft(), vechi->TopLeft()) +
                                DistantaPuncte({ochi->Right(), ochi->Bottom()}, {vechi->Right(), vechi->Bottom()});
        // On equal distances the opening that comes first in FOchiuri stays.
        if (distanta >= minim) continue;
        minim = distanta;
        gasit = ochi->FNrOchi;
    }
    return gasit;
}

} // namespace

// Call it before the creation starts: whether the series is new to the order is established here,
// at once, and only the deletion is put off. The returned function holds the order by reference,
// so the order must outlive it.
std::function<void()> PregatesteUitareaSeriei(TComandaCFU& comanda, const QString& serie, const QString& subSerie) {
    const auto cauta = [&comanda, serie, subSerie] {
        return comanda.FcdsSetariSeriiLoc->Locate(u"SerieProfile;SubSerie"_s, {serie, subSerie});
    };
    return [&comanda, cauta, noua = !cauta()] {
        // The search runs again because Delete takes the current record, and the creation may have
        // moved the cursor or never added the series.
        if (noua && cauta()) comanda.FcdsSetariSeriiLoc->Delete();
    };
}

void TCreareDupaModel::RaporteazaMesaj(const QString& mesaj) const {
    if (FNod)
        FNod->AddChild(mesaj);
    else
        FNVEng.VarDefO()->AfiseazaMesajWarn(mesaj);
}

TObjComanda* TCreareDupaModel::CreareObjComanda(TComandaCFU& comanda, TObjComanda& model, const QString& serie,
                                                const QString& subSerie, TStringTreeNode* nod,
                                                bool inlocuireObjExistent) {
    const TPastreazaPozitiile pastreaza(&comanda);
    FComanda = &comanda;
    FSerie = serie;
    FSubSerie = subSerie;
    FNod = nod;
    const TComandaCFU* modele = ComandaPozitiei(model);
    // The choices about predefined shapes below are read from the model's order, which may be
    // another than the one that receives the position.
    NV_CHECK(modele);

    TObjComanda* obj = nullptr;
    // Must stand before the creation, which may itself add the series to the order.
    const auto uitaSeria = PregatesteUitareaSeriei(comanda, serie, subSerie);
    try {
        // A change of series always rebuilds. Otherwise the model is copied if no series is asked
        // for, or if its order does not use shapes as templates; with a series given and
        // FormePredefCaMacheta on, it is rebuilt. The copy ignores inlocuireObjExistent, and a
        // model to rebuild that is neither window nor panel gives null.
        if (!FPtSchimbareSerie && (serie.isEmpty() || !modele->FormePredefCaMacheta()))
            obj = CopiazaModelul(model);
        else if (auto* ferUsa = dynamic_cast<TFereastraUsa*>(&model))
            obj = CreazaFerUsaDupaModel(*ferUsa, inlocuireObjExistent);
        else if (auto* panou = dynamic_cast<TPanou*>(&model))
            obj = CreazaPanouDupaModel(*panou, inlocuireObjExistent);
    } catch (...) {
        // The branches above remove their own half-made position; what remains to take back here
        // is the note about the series.
        uitaSeria();
        throw;
    }
    if (!obj) return nullptr;

    if (modele->FormePredefTermopanComanda()) PuneTermopanulComenzii(*obj, model);
    // Runs after the order's glass is in place, so the inner bars are judged by the glass the
    // position ends up with.
    if (!FPtSchimbareSerie)
        for (const QString& mesaj : FNVEng.FunctiiNV()->StergeSprosuriInterioareInterzise(*obj)) RaporteazaMesaj(mesaj);
    return obj;
}

// Returns null when the model's series may not be offered.
TObjComanda* TCreareDupaModel::CopiazaModelul(TObjComanda& model) {
    TFunctiiNV& functii = *FNVEng.FunctiiNV();
    // The setting chooses the test: with it on, the series must pass the zone test; with it off,
    // it must pass the visibility test.
    const bool oferita = FNVEng.SetariNV()->SetariDiverse_cbxPermiteAddFormePredefDirectCuSerieAscunsa
                             ? functii.SerieSiSubSerieZoneOfOK(model.FSerieProfile, model.FSubSerieProfile)
                             : functii.SerieSiSubSerieVizibila(model.FSerieProfile, model.FSubSerieProfile, false);
    std::unique_ptr<TObjComanda> copie = oferita ? CloneazaObjComanda(&model, &FNVEng, false, true) : nullptr;
    if (!copie) return nullptr;
    PreiaAdausurileSeriei(*copie, *FComanda);
    // The order owns the copy from here on and the local pointer is empty, so the position number
    // is the way back to the object.
    const int pozitie = FComanda->AdaugaObjComanda(std::move(copie));
    TObjComanda* obj = FComanda->ObiectDupaOricePozitie(pozitie);
    if (!obj) return nullptr;

    const TComandaCFU& modele = *ComandaPozitiei(model);
    if (modele.FormePredefCaMacheta()) {
        for (TFereastraUsa* ferUsa : FerestrelePozitiei(*obj)) {
            if (ferUsa->IntroduceSeturiFeronerieLipsa()) continue;
            // The message is built from the window while it still exists; StergeObiect then
            // removes the position, and only after that is the message thrown.
            const EMesajUtilizator eroare = CerceveauaNuPoateFiPusa(*ferUsa);
            FComanda->StergeObiect(pozitie);
            throw eroare;
        }
    }
    // A window inside a panel follows the panel's colour, any other position the order's.
    const TPanou* panou = PanoulMembrului(*obj);
    const TCuloareSimplu culoare = panou ? panou->FCuloare : FComanda->Culoare();
    if (modele.FormePredefCuloareComanda() && culoare != obj->FCuloare)
        FComanda->SchimbaObjComanda(pozitie, FNVEng.SchimbCul()->SchimbaCuloareObj(*obj, culoare, opSchimbCul, FNod));
    // Looked up anew, because the colour change may have put another object at this position and
    // obj would then point to the replaced one.
    return FComanda->ObiectDupaOricePozitie(pozitie);
}

void TCreareDupaModel::PuneTermopanulComenzii(TObjComanda& obj, const TObjComanda& model) {
    const TPanou* panou = PanoulMembrului(model);
    const auto termopan =
        TermopanDupaNume(FNVEng, panou ? panou->DenTermopanImplicit() : FComanda->DenTermopanImplicit());
    if (!termopan) return;
    // The bars are tested against the glass to come, not the present one, so those it cannot hold
    // are gone before the glass is changed.
    for (const QString& mesaj : FNVEng.FunctiiNV()->StergeSprosuriInterioareInterzise(obj, &*termopan))
        RaporteazaMesaj(mesaj);
    obj.SchimbaTermopan(*termopan, {});
}

// ---- Panels ----

TPanou* TCreareDupaModel::CreazaPanouDupaModel(TPanou& model, bool inlocuieste) {
    TCrearePanou creare(&FNVEng, FComanda);
    if (creare.Serie() != FSerie) creare.SetSerie(FSerie);
    // Compared after the series is set, so whatever sub-series the editor then holds is corrected
    // to the wanted one.
    if (creare.SubSerie() != FSubSerie) creare.SetSubSerie(FSubSerie);
    if (FPtSchimbareSerie) creare.SetCuloare(model.FCuloare);
    if (FComanda->swSeFolosesteCodifElemente()) creare.FCodificare = CodPlaceholderDupaModel;
    const auto [nou, mesaj] = creare.CreazaPanou();
    if (FNod && mesaj.Tip != TTipMesajCrearePanou::mcpNu) FNod->AddChild(mesaj.sMesaj);
    if (!nou) return nullptr;

    try {
        if (FPtSchimbareSerie) PreiaDatelePozitiei(*nou, model, creare.cdsMontaj());
        RefacePanouDupaModel(*nou, model);
        CopiazaAccesorii(*nou->FAccesorii, *model.FAccesorii, nullptr);
    } catch (...) {
        // The order already owns the panel at this point, so a failure has to remove it there.
        FComanda->StergePanou(nou->Pozitie());
        throw;
    }
    if (FPtSchimbareSerie) {
        nou->SetTipFereastra(model.TipFereastra());
        // With element codes in use, a model that stays in place keeps its code for itself, or two
        // positions would carry the same one.
        if (inlocuieste || !FComanda->swSeFolosesteCodifElemente()) nou->SetCodObj(model.CodObj());
    }
    if (inlocuieste) FComanda->StergeObiect(model.Pozitie());
    return nou;
}

void TCreareDupaModel::RefacePanouDupaModel(TPanou& nou, TPanou& model) {
    // The members are created from these two fields, so they take the series the panel really got.
    FSerie = nou.FSerieProfile;
    FSubSerie = nou.FSubSerieProfile;
    // CreazaTocul finds the panel through the selected object. The new panel is selected first,
    // then each new member, which leads to the same panel and gives the next member its neighbour.
    // Members are made with inlocuieste false, since the caller deletes the old panel as a whole.
    FComanda->SetPozObjSelUnic(nou.Pozitie());
    for (TFereastraUsa* membru : model.ListaFerUsi())
        if (const TFereastraUsa* creat = CreazaFerUsaDupaModel(*membru, false))
            FComanda->SetPozObjSelUnic(creat->Pozitie());

    for (const auto& legatura : model.FProfileLegatura) {
        TCreareProfilLeg creare(&FNVEng);
        creare.Initializeaza(&nou, legatura->FPozitie);
        creare.SetSerie(nou.FSerieProfile);
        creare.SetLungime(legatura->Lungime());
        creare.AlegeProfilul(legatura->Profil());
        TProfilLegatura* noua = creare.CreazaProfil();
        if (noua) noua->SetIndexFerPtLivrare(legatura->IndexFerPtLivrare());
        // The new series may have no such profile, or the editor may settle for one of another
        // type. Both cases are reported under the old article's code, and the panel goes on
        // without stopping.
        if (!noua || noua->Profil().TipProfil != legatura->Profil().TipProfil)
            RaporteazaMesaj(FormateazaMesaj(FNVEng.RS()->rsNuExistaArticolulX, {legatura->Profil().Cod}));
    }
    nou.ExecutaAliniereFerestre(true);
    const TAsezarePanou asezare(&model);
    asezare.PuneIn(nou);
    asezare.Urmeaza(&nou); // the new series may have thicker profiles
    CopiazaProfileSup(*nou.FPrSup, model.FFormaNereg.get());
    nou.FPrSup->Recalculeaza();
}

// ---- What windows and panels share ----

// What the user wrote about the position. An installation type that the new series lacks gives way to that series' default.
void TCreareDupaModel::PreiaDatelePozitiei(TObjComanda& noua, TObjComanda& model, TDataSet& tipuriMontaj) const {
    noua.SetNrBucati(model.NrBucati());
    if (!PanoulMembrului(noua)) { // a member has its panel's
        const QString montaj = model.TipMontaj();
        // An empty type is taken over without a search. A type that is not found, or cannot be
        // looked for because the table is closed, leaves the one the new position was created
        // with.
        if (montaj.isEmpty() || (tipuriMontaj.Active() && tipuriMontaj.Locate(u"TipMontaj"_s, montaj)))
            noua.SetTipMontaj(montaj);
        noua.SetTipMontaj_Dibluri(model.TipMontaj_Dibluri());
        noua.ConformeazaTipMontaj_Dibluri();
    }
    noua.SetAmplasare(model.Amplasare());
    noua.SetEtaj(model.Etaj());
    noua.SetApartament(model.Apartament());
    using V = TValoriPozitie;
    // Pointers to members let one line copy the five texts; a further text of this kind has to be
    // added to this list.
    for (QString V::*text : {&V::FObservatii, &V::FObservatii2, &V::FObservatii3, &V::FObservatii4, &V::FObservatii5})
        noua.Stocat().*text = model.Stocat().*text;
    noua.SetPretTamplarieFixat(model.PretTamplarieFixat());
    noua.SetPretMontajFixat(model.PretMontajFixat());
    noua.SetInclusInComanda(model.Stocat().FInclusInComanda);
    noua.FDateCreare = model.FDateCreare;
}

void TCreareDupaModel::CopiazaProfileSup(TProfileSupPeLaturi& tinta, const TFormaNereg* contur) const {
    if (!contur) return;
    tinta.CopiazaProfileSupLatura(*contur, true);
    // The function is optional, and calling an empty one would throw. Without it the profiles stay
    // as copied; with it, additions that are not profiles are passed over.
    if (!SchimbaProfilSup) return;
    for (TProfilSupLatura* adaus : tinta.ProfileSupLaturi())
        if (adaus->EsteProfil()) adaus->FProfil = SchimbaProfilSup(adaus->FProfil);
}

// noua: the window that takes them; null when they are a panel's.
void TCreareDupaModel::CopiazaAccesorii(TAccesorii& tinta, const TAccesorii& sursa, TFereastraUsa* noua) {
    // Taken by value, so the changes below leave the model's list as it was.
    for (TAccesoriu accesoriu : sursa.FAccesorii) {
        const auto* model = dynamic_cast<const TFereastraUsa*>(sursa.FParinteObj);
        TFereastraUsa* aLui = noua;
        if (const auto* panou = dynamic_cast<const TPanou*>(sursa.FParinteObj)) {
            // Must come before the next statement, which overwrites the position by which the
            // model's window is found.
            model = panou->GetFereastraUsaDupaPozitie(accesoriu.PozitieFerUsa);
            // The panel part of the number is exchanged and the member part kept. If the factor
            // were 1000, member 4002 moved to panel 7 would become 7 * 1000 + 4002 % 1000 = 7002.
            accesoriu.PozitieFerUsa =
                tinta.FParinteObj->PozitieBaza() * FactorMembruPanou + accesoriu.PozitieFerUsa % FactorMembruPanou;
            aLui = tinta.Comanda()->FereastraUsaDupaPozitie(accesoriu.PozitieFerUsa);
        } else {
            accesoriu.PozitieFerUsa = noua ? noua->Pozitie() : 0;
        }
        // When either window is missing, the accessory keeps the opening numbers it had.
        if (aLui && model) MutaPeOchiurile(accesoriu, *aLui, *model);
        tinta.AddSimple(accesoriu, true);
    }
}

// The new window numbers its openings in its own way.
void TCreareDupaModel::MutaPeOchiurile(TAccesoriu& accesoriu, TFereastraUsa& noua, const TFereastraUsa& model) {
    // Both ends are matched separately, by place and not by number. The geometry of both windows
    // must therefore be final enough to compare when this is called.
    accesoriu.NrOchi1 = OchiCelMaiApropiat(accesoriu.NrOchi1, noua, model);
    accesoriu.NrOchi2 = OchiCelMaiApropiat(accesoriu.NrOchi2, noua, model);
}
