// The properties of any position: whom they are passed on to, and the editing of additional profiles.
#include "design/editing/properties/ProprietatiObiect.h"

#include "design/editing/properties/Schimbare.h"

#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/choices/SelProfil_Sup.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/ProprietatiPanou.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/ReguliPozitie.h"

namespace {

// Starts a blank additional profile for the side that the list belongs to. The list supplies the
// side, the parent object and the engine's variables, so the result fits that list only. The
// caller owns it until it is moved into the list.
std::unique_ptr<TProfilSupLatura> ProfilNou(const TProfileSupLatura& lista) {
    const TLatura& latura = *lista.FLatura;
    return std::make_unique<TProfilSupLatura>(*lista.FParinteObj->FNVEng->VarNV(), lista.FParinteObj, latura.NrLatura(),
                                              TTipProfilSupLatura::Profil, false);
}

} // namespace

// FObj is set first because ObjAsFerUsa and Delegat both read it. The last call is made only for
// its check: with null no object is bound, and Delegat throws while FObj already holds null.
void TProprietatiObiect::SetObj(TObjComanda* v) {
    FObj = v;
    if (TFereastraUsa* ferUsa = ObjAsFerUsa()) FPropParinte.PropFer().SetFerUsa(*ferUsa);
    if (auto* panou = dynamic_cast<TPanou*>(v)) FPropParinte.PropPanou().SetPanou(*panou);
    Delegat();
}

TFereastraUsa* TProprietatiObiect::ObjAsFerUsa() const { return dynamic_cast<TFereastraUsa*>(FObj); }

// The choice is made from the object's dynamic type at each call, so it follows FObj without a
// second field to keep in step. Whatever is not a window goes to the properties of panels.
TProprietatiPozitie& TProprietatiObiect::Delegat() const {
    if (!FObj) throw Exception(u"FPropObj nedefinit."_s);
    if (ObjAsFerUsa()) return FPropParinte.PropFer();
    return FPropParinte.PropPanou();
}

// ---- Additional profiles ----

TFormaNereg* TProprietatiObiect::FormaNeregObiect() const {
    return FObj ? static_cast<TFormaNereg*>(FObj->FN()) : nullptr;
}

TProfileSupPeLaturi* TProprietatiObiect::PrSupObiect() const {
    if (const auto* panou = dynamic_cast<TPanou*>(FObj)) return panou->FPrSup.get();
    return ObjAsFerUsa() ? ObjAsFerUsa()->FPrSup.get() : nullptr;
}

// Windows pass at once. For a panel the outline is adjusted before it is measured against the
// minimum, so the answer depends on its present shape, and the setting is read only when that test
// passes.
bool TProprietatiObiect::PoateAdaugaProfilAdausToc() {
    auto* panou = dynamic_cast<TPanou*>(FObj);
    if (!panou) return true;
    panou->AjusteazaFormaNereg();
    return !panou->FormaNeregEsteLaMinim() &&
           FPropParinte.FNVEng.SetariNV()->SetariDiverse_cbxPermiteAdaugareaDeProfileSupLaPanou;
}

// Returns null when the outline has no such side.
TProfileSupLatura* TProprietatiObiect::ListaLaturii(int nrLatura) {
    // Sides count from 0: with four sides 0 to 3 pass, while -1 and 4 give null.
    if (!FormaNeregObiect() || nrLatura < 0 || nrLatura >= FormaNeregObiect()->NrLaturi()) return nullptr;
    // The adjustment comes before the side is fetched, so that the list returned belongs to the
    // outline as adjusted.
    if (auto* panou = dynamic_cast<TPanou*>(FObj)) panou->AjusteazaFormaNereg();
    return FormaNeregObiect()->LaturaDupaNr(nrLatura)->FProfileSupLatura.get();
}

TArrayOfTProfilSimplu TProprietatiObiect::GetAdditionalProfiles(int ANrLatura) {
    TProfileSupLatura* lista = ListaLaturii(ANrLatura);
    if (!lista) return {};
    // This trial profile only feeds the selection and is dropped on return; the side's list does
    // not receive it. The selection is set up as PuneProfilul does for an addition, so both work
    // from the same candidates.
    const std::unique_ptr<TProfilSupLatura> proba = ProfilNou(*lista);
    TSelProfil_Sup selectie(&FPropParinte.FNVEng);
    selectie.Initializeaza(*proba, *lista, ppNu, true, {});
    return ProfileDinLista(selectie.FcdsPrSup);
}

bool TProprietatiObiect::SetProfilAdausToc(const QString& ACod, const QString& AVarianta, int ANrLatura,
                                           int ANrProfil) {
    TProfileSupLatura* lista = ListaLaturii(ANrLatura);
    if (!lista) return false;
    // Created after the side is known to exist, so an invalid side number opens no change. It
    // lives until the return and thus spans the recalculation below.
    const TSchimbare schimbare(FPropParinte, *FObj);
    TPanou* panou = PanoulMembrului(*FObj);
    // Taken before the profiles change and applied after the geometry is computed again; the order
    // matters, since it has to compare with the panel as it was.
    const TAsezarePanou asezare(panou);
    // An empty code deletes, but only after GetProfile has found that number; a number beyond the
    // list gives false.
    const bool reusit = ACod.isEmpty() ? lista->GetProfile(ANrProfil) && lista->Delete(ANrProfil, false)
                                       : PuneProfilul(*lista, ANrProfil, ACod, AVarianta);
    FObj->SetModificatSiReConsum();
    FinalizeazaProfileAdausToc();
    asezare.Urmeaza(panou);
    return reusit;
}

bool TProprietatiObiect::PuneProfilul(TProfileSupLatura& lista, int nrProfil, const QString& cod,
                                      const QString& varianta) {
    TProfilSupLatura* vechi = lista.GetProfile(nrProfil);
    // On a side with two profiles, 1 and 2 replace, 3 adds and 0 is refused. Permission is asked
    // only for an addition, so an existing profile can be replaced even where the panel allows no
    // new ones.
    if (nrProfil < 1 || (!vechi && !PoateAdaugaProfilAdausToc())) return false;
    std::unique_ptr<TProfilSupLatura> nou = ProfilNou(lista);
    // The selection writes into this copy, so a code that is not found leaves the present profile
    // as it was.
    if (vechi) nou->Assign(*vechi);
    TSelProfil_Sup selectie(&FPropParinte.FNVEng);
    selectie.Initializeaza(*nou, lista, ppNu, !vechi, {});
    if (!selectie.FcdsPrSup.Locate(u"Cod_Mag;Varianta"_s, {cod, varianta})) { // finding it writes it into the record
        FPropParinte.FNod->AddChild(
            FormateazaMesaj(FPropParinte.RS().rsNuExistaArticolulX, {cod + u", "_s + varianta}));
        return false;
    }
    if (vechi) {
        // The values are copied into the existing object, which keeps its place in the list and
        // its address.
        vechi->Assign(*nou);
        return true;
    }

    // Ownership passes to the list here; nou is empty afterwards.
    lista.Add(std::move(nou), true);
    TProfileSupPeLaturi& toate = *PrSupObiect();
    toate.SetImb1(&lista, toate.GetImb1(&lista)); // so that the two corners take the new profile into account
    toate.SetImb2(&lista, toate.GetImb2(&lista));
    return true;
}

// The geometry is computed first, because the accessory sizes of a window are refreshed from the
// result. A panel needs only the first step.
void TProprietatiObiect::FinalizeazaProfileAdausToc() {
    if (TProfileSupPeLaturi* toate = PrSupObiect()) toate->Recalculeaza();
    if (TFereastraUsa* ferUsa = ObjAsFerUsa()) ferUsa->RefaceDimensiuniAccesorii();
}
