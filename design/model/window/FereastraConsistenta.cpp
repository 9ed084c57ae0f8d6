// Repairs of what depends on a window's tree, after the tree changed: accessories, hardware sets, corner joints, the
// links between sides. Also the changes that copy one value to all its profiles.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/SelectieAccesorii.h"

namespace {

// ---- The accessory that goes with a glass unit ----

bool PozitioneazaPeAccesoriu(TDataSet& catalog, const TOchi& ochi) {
    // The accessory in the window's colour is preferred. If there is none, a row with the same
    // code is accepted whatever its colour.
    const QString& cod = ochi.FTermopan.CodAcc;
    return ochi.FFunctiiNV->CautaAccDupaCodSiCuloare(catalog, cod, ochi.FParinteFereastraUsa->FCuloare) ||
           catalog.Locate(u"Cod_Mag"_s, cod);
}

// Only a host's editor can add an accessory; it is opened when the first one is missing. Returns false when the host has
// none and the accessory stays away.
bool RefaceAccLegatDeTermopanOchi(TOchi& ochi, TAccesorii& accesorii, std::unique_ptr<ISelectieAccesorii>& editor) {
    TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    const auto legat =
        ochi.FIDAccLegatDeTermopan.isEmpty()
            ? accesorii.FAccesorii.end()
            : std::ranges::find(accesorii.FAccesorii, ochi.FIDAccLegatDeTermopan, &TAccesoriu::IDAccLegatDeTermopan);
    const int index = legat == accesorii.FAccesorii.end() ? -1 : int(legat - accesorii.FAccesorii.begin());
    // An accessory is kept when its code still matches the glass and it belongs to this opening;
    // just its quantity is brought up to date. If the unit's code went from A to B, the entry with
    // A fails the test and is replaced below.
    if (index >= 0 && legat->CodOrig == ochi.FTermopan.CodAcc && accesorii.OchiDeCareApartine(index) == &ochi) {
        legat->Cantitate = fereastra.NrBucatiTotal();
        return true;
    }
    // Tested before the deletion, so that without an editor the list stays as it was here.
    if (!FabricaSelectieAccesorii) return false;

    // The deletion makes the iterator found above unusable; from here on nothing may read it.
    if (index >= 0) accesorii.Delete(index);
    // The caller keeps the editor between openings, so it is opened once for a whole window and
    // saved once at the end.
    if (!editor) {
        editor = FabricaSelectieAccesorii(*fereastra.FNVEng, accesorii);
        editor->Open();
    }
    // A code that the catalogue does not have counts as dealt with: nothing is added and the
    // caller does not report it. By now a previous accessory has been deleted.
    if (!PozitioneazaPeAccesoriu(editor->CatalogueTable(), ochi)) return true;
    editor->AddCurrentCatalogueRow();
    // The opening remembers the ID, by which the next run finds this accessory again instead of
    // adding a second one.
    ochi.FIDAccLegatDeTermopan = editor->BindToGlass(ochi);
    editor->SetQuantity(fereastra.NrBucatiTotal());
    PostDacaEditare(editor->ListTable());
    fereastra.SetswModificat(true);
    return true;
}

// The order still holds the old window while a rebuilt one is repaired: a window judges its own accessories by its own
// openings.
TOchi* OchiulAccesoriului(const TFereastraUsa& fereastra, TAccesorii& accesorii, int index) {
    const TAccesoriu& accesoriu = *accesorii.PAccesoriu(index);
    if (accesoriu.PozitieFerUsa == fereastra.Pozitie()) return fereastra.GetOchiDupaNr(accesoriu.NrOchi1);
    return accesorii.OchiDeCareApartine(index);
}

void StergeAccesoriileFaraGeam(const TFereastraUsa& fereastra, TAccesorii& accesorii) {
    // Runs backwards, so that a deletion does not shift the entries still to be visited.
    for (int i = accesorii.HighIndex(); i >= 0; --i) {
        const TAccesoriu& accesoriu = *accesorii.PAccesoriu(i);
        // Accessories that are not tied to a glass unit are none of this function's business.
        if (accesoriu.IDAccLegatDeTermopan.isEmpty()) continue;
        TOchi* ochi = OchiulAccesoriului(fereastra, accesorii, i);
        // The link must hold from both ends: the opening exists, its unit still asks for this
        // code, it remembers this very ID, and it still has real glass. An accessory left from an
        // earlier link has the right code but another ID, and goes.
        const bool areGeamul = ochi && ochi->FTermopan.CodAcc == accesoriu.CodOrig &&
                               ochi->FIDAccLegatDeTermopan == accesoriu.IDAccLegatDeTermopan &&
                               ochi->EOchiCuGeamDimPeste0mm();
        if (!areGeamul) accesorii.Delete(i);
    }
}

// ---- Sides and profiles ----

const TLatura* LaturaCuID(const TFormaNereg* forma, int id) {
    if (forma)
        for (const TLatura* latura : *forma)
            if (latura->FProfil.IDUnicProfil == id) return latura;
    return nullptr;
}

// A side on a bar takes its base from the outermost opening on the same side of that bar.
void SeteazaBazaDePeBandou(TLatura& latura, TOchi& ochi) {
    const TEcuatieDreapta dreapta = latura.EcuatieDr(cp0);
    const TKSPointD centru = ochi.CentruDeGreutate();
    // There is no early exit: the walk goes outwards, and a match further out overwrites a nearer
    // one. That is how the outermost opening wins.
    for (const TOchi* stramos = ochi.FParinteOchi; stramos; stramos = stramos->FParinteOchi)
        for (const auto& copil : stramos->FOchiuri)
            for (const TLatura* candidata : Laturile(copil->FFormaNereg.get()))
                if (candidata->FProfil.IDUnicProfil == latura.FProfil.IDUnicProfil &&
                    PuncteDeAceeasiParteAEcuatiei(dreapta, centru, copil->CentruDeGreutate()))
                    latura.SetLBaza(candidata->FLBaza);
}

// The profiles of the sides of all rings, then of all bars.
std::vector<TProfil*> ToateProfilele(const TFereastraUsa& fereastra) {
    // The pointers lead into the tree itself, so the list must be used before the tree changes.
    // The extra profiles on the sides of the window's shape are not in it; the callers treat them
    // separately.
    std::vector<TProfil*> profile;
    for (const TRama* rama : fereastra.FRame)
        std::ranges::copy(rama->FOchi->ProfileLaturi(), std::back_inserter(profile));
    for (TOchi* ochi : fereastra.FOchiuri) std::ranges::copy(ProfileleBandourilor(ochi), std::back_inserter(profile));
    return profile;
}

// Stops at the first sash that fails, when the ones before it already have the new colour. The
// caller has to put them back.
bool PuneSeturileInCuloarea(const TFereastraUsa& fereastra, const QString& culoare) {
    TFuncScriptVal valori;
    for (const TRama* cercevea : fereastra.Cercevele()) {
        cercevea->FParinteOchi->FCuloareFeronerieAleasa = culoare;
        if (!cercevea->FParinteOchi->FIntrodSetFero->IntroduceSetFeronerie(valori, 0)) return false;
    }
    return true;
}

} // namespace

// ---- Accessories ----

void TFereastraUsa::RefaceDimensiuniAccesorii() {
    // Inside a panel the accessories are measured against the whole panel, otherwise against the
    // window.
    TObjComanda* parinte = FParintePanou ? static_cast<TObjComanda*>(FParintePanou) : this;
    for (TAccesoriu& accesoriu : AccesoriiValide()->FAccesorii) RefaceDimensiuniAcc(accesoriu, parinte);
}

void TFereastraUsa::RefaceDimensiuniAcc(TAccesoriu& Acc, TObjComanda* ObjParinte) {
    // The list may hold accessories of other positions, which are left alone.
    if (!FFunctiiNV || Acc.PozitieFerUsa != Pozitie()) return;
    FFunctiiNV->CalculeazaSiSeteazaCoteAcc(Acc, ObjParinte, {GetOchiDupaNr(Acc.NrOchi1), GetOchiDupaNr(Acc.NrOchi2)});
}

std::vector<int> TFereastraUsa::RefaceCuloriAccesorii() {
    // In a panel the recolouring is narrowed to accessories of this window. A window outside a
    // panel lets the whole list through.
    if (!FFunctiiNV) return {};
    TAccesorii& accesorii = *AccesoriiValide();
    return RefaceCulorile(accesorii, *FFunctiiNV,
                          [&](int i) { return !FParintePanou || accesorii.FereastraDeCareApartine(i) == this; });
}

// Adds or updates the accessories that the glass units ask for, then removes those whose glass is
// gone. It waits while a modification is in progress, when the openings may not yet be in their
// final state.
void TFereastraUsa::RefaceAccAsociateCuTermopaneDacaTrebuie() {
    if (InCursDeModificare) return;
    TAccesorii& accesorii = *AccesoriiValide();
    QStringList neadaugate;
    try {
        // Declared inside the try block, so on an exception the editor is destroyed, unsaved,
        // before the handler deletes entries from the same list.
        std::unique_ptr<ISelectieAccesorii> editor;
        for (TOchi* ochi : FOchiuri)
            if (!ochi->FTermopan.CodAcc.isEmpty() && ochi->EOchiCuGeamDimPeste0mm() &&
                !RefaceAccLegatDeTermopanOchi(*ochi, accesorii, editor))
                neadaugate += ochi->FTermopan.CodAcc;
        if (editor) editor->Save();
    } catch (...) {
        // The cleanup also runs on failure, so that accessories without glass do not remain after
        // an interrupted repair.
        StergeAccesoriileFaraGeam(*this, accesorii);
        throw;
    }
    StergeAccesoriileFaraGeam(*this, accesorii);
    // Three openings that lack the same accessory are reported as one code, in a single message
    // for the window.
    neadaugate.removeDuplicates();
    if (!neadaugate.isEmpty())
        FNVEng->ShowMessage(DenumireInMesaje() + u": "_s +
                            FormateazaMesaj(FRS->rsAccXNuAFostAdaugat, {neadaugate.join(u", "_s)}));
}

void TFereastraUsa::StergePrSupCaAccDacaAccNuMaiExista() {
    if (!InCursDeModificare) StergeProfileleFaraAccesoriu(FFormaNereg, *AccesoriiValide());
}

// ---- Hardware ----

TRezultatSeturi TFereastraUsa::RefaceSeturiFeronerieDacaTrebuie() {
    // A failure does not stop the loop, so the remaining sashes still get their sets. If several
    // fail, the result names the last one. While a modification is in progress the empty result
    // counts as success.
    TRezultatSeturi rezultat;
    if (InCursDeModificare) return rezultat;
    for (const TRama* cercevea : Cercevele())
        if (cercevea->FSetFeroTrebuieRefacut &&
            !cercevea->FParinteOchi->FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer())
            rezultat.OchiCuEroare = cercevea->FParinteOchi;
    return rezultat;
}

TRezultatSeturi TFereastraUsa::IntroduceSeturiFeronerieLipsa() {
    TRezultatSeturi rezultat;
    for (const TRama* cercevea : Cercevele()) {
        TOchi* ochi = cercevea->FParinteOchi;
        // Openings that already have a set are skipped, and so are fixed ones, which need none.
        if (ochi->FcdsSetFer || ochi->FModDeschidere == mdFIX) continue;
        // A successful call is not enough: the opening must have its rows afterwards. The mode
        // mdCF is the exception and may end without them.
        const bool pus = ochi->FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer() &&
                         (ochi->FcdsSetFer || ochi->FModDeschidere == mdCF);
        // Unlike RefaceSeturiFeronerieDacaTrebuie, this keeps the first failure, since later ones
        // find the result already set.
        if (!pus && rezultat) rezultat.OchiCuEroare = ochi;
    }
    return rezultat;
}

void TFereastraUsa::AnuleazaSetFeroTrebuieRefacut() {
    // Drops the pending requests without placing anything, so the next repair passes these sashes
    // by.
    for (TRama* cercevea : Cercevele()) cercevea->FSetFeroTrebuieRefacut = false;
}

void TFereastraUsa::SetCuloareFeronerieImplicita_IntrodSetSef(const QString& Culoare) {
    // Both are copies. The parameter may refer to the very colour that is changed below, and the
    // old value is needed if the change has to be undone.
    const QString noua = Culoare, veche = CuloareFeronerieImplicita();
    // Saved before the first change. The new colour goes in for the whole window or not at all: if
    // one set cannot be placed, the old default colour comes back first and then the saved
    // hardware.
    TFeronerieSalvata salvata(*this);
    SetCuloareFeronerieImplicita(noua);
    if (PuneSeturileInCuloarea(*this, noua)) return;
    SetCuloareFeronerieImplicita(veche);
    salvata.Restaureaza();
}

// Looks at active sashes that are not fixed. With white as the default, sashes in brown and white
// give white; brown and silver give brown, the first one found. If no sash has a colour, the
// default is returned.
QString TFereastraUsa::CuloareFeronerieImplicitaSauExistenta() const {
    QString prima;
    for (const TOchi* ochi : FOchiuri) {
        if (!ochi->FRama || !ochi->FActiv || ochi->FModDeschidere == mdFIX) continue;
        if (ochi->FCuloareFeronerieAleasa == CuloareFeronerieImplicita()) return CuloareFeronerieImplicita();
        if (prima.isEmpty()) prima = ochi->FCuloareFeronerieAleasa;
    }
    return prima.isEmpty() ? CuloareFeronerieImplicita() : prima;
}

double TFereastraUsa::SchimbaArticolFeronerie(const QString& CodV, const QString& CodN) {
    double cantitate = 0;
    for (TOchi* ochi : FOchiuri) cantitate += ochi->SchimbaArticolFeronerie(CodV, CodN, false);
    return cantitate;
}

void TFereastraUsa::Seteaza_PozLaturaManer_LaToateCercevelele() {
    for (TRama* cercevea : Cercevele()) cercevea->Seteaza_PozLaturaManer();
}

// ---- Profiles ----

void TFereastraUsa::RefaceImbinariColtInTocLaProfileDiferite() {
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    if (!catalog) return;
    // The series has to be chosen before the joints table is tested and read, so that both concern
    // this window's profiles.
    catalog->SeteazaSerie(FSerieProfile);
    if (!catalog->cdsImbinariColt.Active() || catalog->cdsImbinariColt.IsEmpty()) return;
    for (TOchi* ochi : OchiuriPrinParcurgereRecursiva()) {
        // Corner joints are set on irregular shapes in the frame. Sashes and openings without such
        // a shape are passed over.
        if (!ochi->FFormaNereg || !ochi->EOchiInToc()) continue;
        FFunctiiNV->SeteazaImbinarileLaColturi(catalog->cdsImbinariColt, *ochi->FFormaNereg, true, false);
        ochi->SeteazaImbinariBandouriPeToc();
    }
}

void TFereastraUsa::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    // Leaving early on the same colour keeps the window from being marked as changed and preserves
    // its note.
    if (Culoare.Culoare == CuloarePlc()) return;
    MarcheazaSchimbat();
    Stocat().FCuloarePlc = Culoare.Culoare;
    // The note described the old colour, so it does not outlive it.
    Stocat().FCuloarePlcObs.clear();
    for (TProfil* profil : ToateProfilele(*this)) profil->SchimbaCuloarePlacare(Culoare);
    for (const TLatura* latura : Laturile(FFormaNereg))
        if (latura->FProfileSupLatura) latura->FProfileSupLatura->SchimbaCuloarePlacare(Culoare);
}

// The note goes only where the cladding colour is the one named in CulDeVerificat. The window
// tests itself here, while the profiles receive both values; a profile in another colour does not
// stop the rest.
void TFereastraUsa::Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) {
    if (CuloarePlc() == CulDeVerificat) {
        SetswModificat(true);
        Stocat().FCuloarePlcObs = Obs;
    }
    for (TProfil* profil : ToateProfilele(*this)) profil->Set_CuloarePlcObs(Obs, CulDeVerificat);
    for (TProfilSupLatura* profil : ProfileleSuplimentare(FFormaNereg))
        profil->FProfil.Set_CuloarePlcObs(Obs, CulDeVerificat);
}

void TFereastraUsa::SchimbaSuperficialCodProfilPesteTot(int ID_Pr, const QString& CodPr, const QString& CodOtel,
                                                        const QString& FunctieDXF) {
    for (TOchi* ochi : FOchiuri)
        for (TProfil* profil : FFormaNereg ? ochi->ProfileLaturi() : std::vector{&ochi->FProfilSt, &ochi->FProfilDr}) {
            // Several openings can hold a copy of the same profile, so the search goes on after a
            // match. Just the codes and the drawing function are replaced; no size or joint is
            // recalculated. In a window without an irregular shape, the left and right profiles
            // are the ones examined.
            if (profil->IDUnicProfil != ID_Pr) continue;
            profil->Cod = CodPr;
            profil->CodOtel = CodOtel;
            profil->FuncDXFOtel = FunctieDXF;
        }
}

void TFereastraUsa::Seteaza_TLatura_LBaza_si_LTocPeCareSta() {
    if (!FFormaNereg) return;
    for (TOchi* ochi : FOchiuri)
        for (TLatura* latura : Laturile(ochi->FFormaNereg.get())) {
            // A side whose profile ID occurs in a frame or sash ring takes its base from there,
            // and the first ring in FRame that has it wins. A side found in no ring lies on a bar
            // and is resolved through the openings around it.
            const TLatura* aRamei = nullptr;
            for (const TRama* rama : FRame)
                if (!aRamei) aRamei = LaturaCuID(rama->FN(), latura->FProfil.IDUnicProfil);
            if (aRamei)
                latura->SetLBaza(aRamei->FLBaza);
            else
                SeteazaBazaDePeBandou(*latura, *ochi);
        }
    // Comes last, when the sides of the openings have been through the search for their base.
    for (TRama* cercevea : Cercevele()) cercevea->Seteaza_TLatura_LTocPeCareSta();
}

// ---- Drainage and production documents ----

void TFereastraUsa::SeteazaScurgere(const QString& Cod, const QString& Denumire) {
    if (Cod == FCodTipScurgere && Denumire == FTipScurgere) return;
    TDataSet& tipuri = FNVEng->StrLists()->cdsScurgereSerii(FSerieProfile);
    if (!tipuri.Active()) return;
    // The code has priority. The description is tried when the code is empty or unknown, and if
    // neither is found the window keeps its drainage.
    if (!(!Cod.isEmpty() && tipuri.Locate(u"Cod"_s, Cod)) && !tipuri.Locate(u"TipScurgere"_s, Denumire)) return;
    MarcheazaSchimbat();
    // Both values come from the row found, not from the arguments. A match by description alone
    // thus brings the right code with it.
    FCodTipScurgere = CitesteCampText(tipuri, u"Cod"_s);
    FTipScurgere = CitesteCampText(tipuri, u"TipScurgere"_s);
}

void TFereastraUsa::SeteazaPentruScriereDocumenteNVTalvik() {
    // The order matters: the whole order is excluded from listing first, then this window and its
    // panel are let back in. The other way round they would be excluded as well.
    if (ParinteComanda()) ParinteComanda()->SeteazaExclusLaListare(true);
    SeteazaFortat_ExclusLaListare(false);
    FswSeScriuDocumenteNVTalvik = true;
    if (!FParintePanou) return;
    FParintePanou->SeteazaFortat_ExclusLaListare(false);
    FParintePanou->FswSeScriuDocumenteNVTalvik = true;
}

void TFereastraUsa::AnuleazaSetarePentruScriereDocumenteNVTalvik() {
    FswSeScriuDocumenteNVTalvik = false;
    // Excludes this window and its panel again. The rest of the order is not touched here.
    SeteazaFortat_ExclusLaListare(true);
    if (FParintePanou) FParintePanou->SeteazaFortat_ExclusLaListare(true);
}
