// The accessory list: its records and flags, what each accessory belongs to, and whether it is ordered and listed.
#include "design/model/accessories/Accesorii.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/Indici.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/GrupeAccesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/TextRules.h"

#include <tuple>

namespace {

// Keeps the accessories of one position (a window or a panel) or of an order itself, and answers
// what each one belongs to. Records enter through AddSimple, which only appends; PostAdd must
// follow for the list to be marked changed and the accessory measured on its window. Changes made
// through MarcheazaSchimbat raise the list's own flags, make the scripts run again and pass the
// change to the parent. Most questions about belonging go through FereastraDeCareApartine, which
// finds a panel's member by the number stored in PozitieFerUsa. Whether an accessory counts in an
// order or a listing is worked out on request from its own marks, its group, its position and the
// order.
TFereastraUsa* CaFereastra(TObjComanda* pozitie) { return dynamic_cast<TFereastraUsa*>(pozitie); }
TPanou* CaPanou(TObjComanda* pozitie) { return dynamic_cast<TPanou*>(pozitie); }

// What a user can change in an accessory, its script parameters aside.
auto CampuriEditabile(const TAccesoriu& a) {
    // The tuple holds references, so it must not outlive the accessory. A field left out here,
    // such as InclusInComanda or ApartineDe, does not by itself make SetAccesorii store a new
    // value.
    return std::tie(a.CodObj, a.Denumire, a.Obs, a.Amplasare, a.Cantitate, a.X, a.Y, a.UM, a.UMAfisata, a.TipAccesoriu,
                    a.Montaj, a.LivrarePeFer, a.Cod, a.CodMontaj, a.CodOrig, a.TabelCulori, a.Culoare, a.CuloareInt,
                    a.CuloareExt, a.RGBInterior, a.RGBExterior, a.DbImageInt, a.DbImageExt, a.DbImageAcc,
                    a.DifC_GeamAccSus, a.CodCuloare, a.Grupa, a.CodUnicElement, a.ProcentRabat, a.Cumparat, a.OrdineCat,
                    a.rho_FactorReflexieExt, a.tau_FactorTransmisieExt, a.PozitieIntExt, a.NrOchi1, a.NrOchi2,
                    a.PozitieFerUsa, a.PretLocal, a.PretBaza, a.CoteManual);
}

// Of a panel, what is its own counts only with its switch for connecting profiles and accessories.
bool AccesoriilePozitieiSuntIncluse(TObjComanda& pozitie) {
    const TPanou* panou = CaPanou(&pozitie);
    return pozitie.InclusInComanda() && (!panou || panou->InclusInComandaPrLegAdausTocAcc());
}

bool SePunePeOFereastra(const TAccesoriu& accesoriu) {
    // In these three places the accessory goes with the position as a whole, so its quantity does
    // not follow a single window.
    const TTipSelectieOchi loc = accesoriu.TipSelectieOchiAcc();
    return loc != tsoFARA && loc != tsoOchiRadacinaSiPanou && loc != tsoDimTotaleFerSiPanou;
}

} // namespace

TAccesorii::TAccesorii(TNVEngine* NVEngine) : FNVEng(NVEngine), FcdsPretPerCat(CreazaTabelPretPerCategorie()) {
    // Texts are compared exactly, without locale rules, so messages that differ only in case count
    // as different.
    for (TStringList* mesaje : {&FMsgErr, &FMsgBlockSave, &FMsgBlockReports}) {
        mesaje->SetCaseSensitive(true);
        mesaje->SetUseLocale(false);
    }
}

// FParinteCom stays null here, and that is how the other methods tell a position's list from the
// order's own.
TAccesorii::TAccesorii(TObjComanda* ParinteObj, TNVEngine* NVEngine) : TAccesorii(NVEngine) {
    FParinteObj = ParinteObj;
}
TAccesorii::TAccesorii(TComandaCFU* ParinteCom, TNVEngine* NVEngine) : TAccesorii(NVEngine) {
    FParinteCom = ParinteCom;
}
// Defined here because the header only forward-declares the type that FcdsPretPerCat owns, and
// deleting it needs the complete type.
TAccesorii::~TAccesorii() = default;

// ---- The records ----

TAccesoriu& TAccesorii::Acc(int Index) {
    // The reference points into the vector, so adding or deleting an accessory can invalidate it.
    NV_CHECK(EsteIndex(Index));
    return FAccesorii[Index];
}

const TAccesoriu& TAccesorii::Acc(int Index) const {
    NV_CHECK(EsteIndex(Index));
    return FAccesorii[Index];
}

TAccesoriu* TAccesorii::PAccesoriu(int Index) { return EsteIndex(Index) ? &FAccesorii[Index] : nullptr; }
// Returns a copy: changes to it reach the list only when it is given back through SetAccesorii or
// InlocuiesteAcc.
TAccesoriu TAccesorii::GetAccesorii(int Index) const { return Acc(Index); }
// An unknown ID gives index -1, which PAccesoriu turns into null.
TAccesoriu* TAccesorii::PAccesoriuIDLocal(const QString& AIDLocal) { return PAccesoriu(IndexAccDupaIDLocal(AIDLocal)); }
void TAccesorii::SeteazaCodUnicElement(int Index, int Cod) { Acc(Index).CodUnicElement = Cod; }
void TAccesorii::SeteazaIDUnicProfilAdausToc(int Index, int IDUnicPr) { Acc(Index).IDUnicProfilAdausToc = IDUnicPr; }

int TAccesorii::IndexAccDupaIDLocal(const QString& AIDLocal) const {
    return IndexulPrimului(FAccesorii, [&](const TAccesoriu& acc) { return acc.IDLocal == AIDLocal; });
}

int TAccesorii::IndexAccDupaIDUnicProfilAdausToc(int AIDUnicPr) const {
    return IndexulPrimului(FAccesorii, [&](const TAccesoriu& acc) { return acc.IDUnicProfilAdausToc == AIDUnicPr; });
}

void TAccesorii::AddSimple(const TAccesoriu& Accesoriu, bool ActualizeazaAcc) {
    TAccesoriu& nou = FAccesorii.emplace_back(Accesoriu);
    // Without the catalogue the new record keeps the DifC_GeamAccSus it came with, as it does when
    // its name is not found there.
    if (!ActualizeazaAcc || !FNVEng->TabConsDeb()) return;
    TDataSet& catalog = FNVEng->TabConsDeb()->cdsAccesorii;
    // Locate sees only rows that pass the filter, so an active filter could hide the article.
    catalog.SetFiltered(false);
    if (catalog.Active() && catalog.Locate(u"Denumire"_s, nou.Denumire))
        nou.DifC_GeamAccSus = CitesteCampFloat(catalog, u"DifC_GeamAccSus"_s, 0);
}

void TAccesorii::AddComplete(const TAccesoriu& Accesoriu) {
    // False keeps the DifC_GeamAccSus of the given record instead of reading it from the
    // catalogue.
    AddSimple(Accesoriu, false);
    PostAdd(LastIndex());
}

void TAccesorii::PostAdd(int AIndex) {
    TAccesoriu& accesoriu = Acc(AIndex);
    // Comes before the search for a window, so that an accessory without one still marks the list
    // as changed.
    MarcheazaSchimbat();
    accesoriu.ResetCache();
    const TPanou* panou = CaPanou(FParinteObj);
    // The order's own list has no position, so both casts give null and the work ends after the
    // cache reset. In a panel the window is sought only among its members.
    TFereastraUsa* fereastra =
        panou ? panou->GetFereastraUsaDupaPozitie(accesoriu.PozitieFerUsa) : CaFereastra(FParinteObj);
    if (!fereastra) return;
    fereastra->RefaceDimensiuniAcc(accesoriu, FParinteObj);
    accesoriu.ApartineDe = ApartineDe(AIndex);
}

void TAccesorii::PostAddAll() {
    for (int i = 0; i < Count(); ++i) PostAdd(i);
}

// An empty list is never due for a calculation, which would drop its rows.
static void StergeConsumulListeiGoale(const TAccesorii& lista) {
    TComandaCFU* comanda = lista.FParinteCom;
    // A position's list has no FParinteCom and so leaves the order's rows alone.
    if (!comanda || lista.Count() > 0) return;
    // Both guards live to the end of the function and so span the deletion of the rows.
    const TPastreazaVedere consum(*comanda->FConsum, false), elemente(*comanda->FConsumElement, false);
    comanda->StergeConsumulPozitiilor({PozitieAccesoriiComanda});
}

// Once the last accessory is gone the list's own flags read false, so the change has to be passed
// to the parent as well. Later accessories move down by one: after Delete(1) in a list of three,
// the former index 2 is index 1.
void TAccesorii::Delete(int Index) {
    MarcheazaSchimbat();
    if (EsteIndex(Index)) FAccesorii.erase(FAccesorii.begin() + Index);
    StergeConsumulListeiGoale(*this);
    if (TComandaCFU* comanda = Comanda()) comanda->SeteazaSwReconsumLaToateElementele();
}

void TAccesorii::DeleteSimpleTheLast() {
    // Calling pop_back on an empty vector is undefined, hence the test.
    if (!FAccesorii.empty()) FAccesorii.pop_back();
}

void TAccesorii::Clear() {
    FAccesorii.clear();
    // A position's list is only emptied, with no flag touched; the steps below are for the order's
    // own list.
    if (!FParinteCom) return;
    FParinteCom->FswModificat = true;
    StergeConsumulListeiGoale(*this);
    FParinteCom->SeteazaSwReconsumLaToateElementele();
}

void TAccesorii::InlocuiesteAcc(int Index, const TAccesoriu& AAccesoriu) {
    Acc(Index) = AAccesoriu;
    // Must follow the assignment: the new record brings its own caches, and these have to be
    // marked for another run too.
    SetswReConsum(true);
    FswModificat = true;
    if (FParinteObj) FParinteObj->MarcheazaModificat();
    if (FParinteCom) FParinteCom->FswModificat = true;
}

void TAccesorii::SetAccesorii(int Index, const TAccesoriu& Value) {
    // When only fields outside CampuriEditabile differ, Value is dropped and no flag changes.
    if (CampuriEditabile(Acc(Index)) != CampuriEditabile(Value) || !Acc(Index).SameScriptParams(Value.ScriptParams))
        InlocuiesteAcc(Index, Value);
}

// ---- Flags and messages ----

void TAccesorii::MarcheazaSchimbat() {
    FswModificat = true;
    SetswReConsum(true);
    if (FParinteObj) FParinteObj->MarcheazaSchimbat();
    if (FParinteCom) FParinteCom->FswModificat = true; // an empty list never counts as modified
}

void TAccesorii::SetswReConsum(bool Value) {
    // Passing false while one of three accessories has errors keeps the flag true and marks all 3
    // x 4 = 12 caches again. Without errors, false leaves the marks in the caches as they are.
    FswReConsum = Value || EroriLaCalculareConsDeb();
    if (!FswReConsum) return;
    for (TAccesoriu& acc : FAccesorii)
        for (TAccScriptCache* cache : {&acc.CacheConsumDeb, &acc.CacheDescriere, &acc.CacheDesen, &acc.CacheDesenVExt})
            cache->swReScript = true;
}

void TAccesorii::SetVariabileAdausuri(const TArrayOfTVariabila& Value) {
    FVariabileAdausuri = Value;
    // Scripts may read these variables, so their earlier results no longer hold. Only the list's
    // own flags are set; the parent is not told.
    SetswReConsum(true);
    FswModificat = true;
}

double TAccesorii::ValVariabilaAdausuri(const QString& Denumire) const {
    return ValoareVariabila(FVariabileAdausuri, Denumire);
}

void TAccesorii::ReseteazaCacheScript() {
    for (TAccesoriu& acc : FAccesorii) acc.ResetCache();
}

bool TAccesorii::EroriLaCalculareConsDeb() const {
    return std::ranges::any_of(FAccesorii, &TAccesoriu::EroriLaCalculareConsDeb);
}

bool TAccesorii::AreAccesoriiCareNecesitaCalculareConsumPentruVizualizareCorecta() const {
    using enum TTipAccesoriu;
    // Besides these three grille types, any accessory that takes something off the glass counts: a
    // DifC_GeamAccSus of 5 does, 0 does not.
    const TSet<TTipAccesoriu> grile{GrilaVentSusTerm, GrilaVentSusProfil, GrilaVentJosProfil};
    return std::ranges::any_of(
        FAccesorii, [&](const TAccesoriu& acc) { return grile.Contains(acc.TipAccesoriu) || acc.DifC_GeamAccSus > 0; });
}

void TAccesorii::MsgErrAdd(const QString& s) { AdaugaNevidDacaLipseste(FMsgErr, s); }
void TAccesorii::MsgBlockSaveAdd(const QString& s) { AdaugaNevidDacaLipseste(FMsgBlockSave, s); }
void TAccesorii::MsgBlockReportsAdd(const QString& s) { AdaugaNevidDacaLipseste(FMsgBlockReports, s); }

// ---- What an accessory belongs to ----

TComandaCFU* TAccesorii::Comanda() const {
    // The cast is unchecked, so the order of a position must be a TComandaCFU. Callers test the
    // result for null.
    return FParinteObj ? static_cast<TComandaCFU*>(FParinteObj->ParinteCustomComanda()) : FParinteCom;
}

TFereastraUsa* TAccesorii::FereastraDeCareApartine(int IndexAcc) const {
    if (!EsteIndex(IndexAcc)) return nullptr;
    const TPanou* panou = CaPanou(FParinteObj);
    // In a window's list every accessory belongs to that window, whatever its PozitieFerUsa says.
    // The order's own list gets null here.
    if (!panou) return CaFereastra(FParinteObj);
    // While a panel is made again, its order still has the old one under the same numbers.
    if (TFereastraUsa* membru = panou->GetFereastraUsaDupaPozitie(Acc(IndexAcc).PozitieFerUsa)) return membru;
    return Comanda() ? CaFereastra(Comanda()->ObiectDupaOricePozitie(Acc(IndexAcc).PozitieFerUsa)) : nullptr;
}

TFereastraUsa* TAccesorii::FereastraDeCareApartineOricare(int IndexAcc) const {
    // Lets a panel's accessory without a member of its own still find an opening, in the first
    // member.
    if (TFereastraUsa* fereastra = FereastraDeCareApartine(IndexAcc)) return fereastra;
    const TPanou* panou = CaPanou(FParinteObj);
    return panou && !panou->FFerestreUsi.empty() ? panou->FFerestreUsi.front().get() : nullptr;
}

TOchi* TAccesorii::OchiDeCareApartine(int IndexAcc) const {
    const TFereastraUsa* fereastra = FereastraDeCareApartineOricare(IndexAcc);
    // The window may be a panel's first member even for an index outside the list, so the index is
    // tested before Acc, which would throw.
    return fereastra && EsteIndex(IndexAcc) ? fereastra->GetOchiDupaNr(Acc(IndexAcc).NrOchi1) : nullptr;
}

TOchi* TAccesorii::Ochi2DeCareApartine(int IndexAcc) const {
    const TFereastraUsa* fereastra = FereastraDeCareApartineOricare(IndexAcc);
    return fereastra && EsteIndex(IndexAcc) ? fereastra->GetOchiDupaNr(Acc(IndexAcc).NrOchi2) : nullptr;
}

QString TAccesorii::OchiDeCareApartineStr(int IndexAcc) const {
    TOchi* ochi = OchiDeCareApartine(IndexAcc);
    return ochi ? ochi->FParinteFereastraUsa->NrPrimeiUmpluturiStr(ochi, false, ppSus) : QString();
}

TObjComanda* TAccesorii::ObjDeCareApartine(int IndexAcc) const {
    // Does not use the variant that falls back to the first member, so a panel's accessory without
    // a window belongs to the panel.
    TFereastraUsa* fereastra = FereastraDeCareApartine(IndexAcc);
    return fereastra ? fereastra : FParinteObj;
}

QString TAccesorii::ApartineDe(int IndexAcc) const {
    TFereastraUsa* fereastra = FereastraDeCareApartine(IndexAcc);
    // A window is found only for a valid index, so Acc cannot throw here.
    return fereastra ? FNVEng->FunctiiNV()->Accesoriu_ApartineDe(fereastra, Acc(IndexAcc).NrOchi1) : QString();
}

void TAccesorii::SeteazaApartineDe() {
    for (int i = 0; i < Count(); ++i) FAccesorii[i].ApartineDe = ApartineDe(i);
}

QString TAccesorii::Amplasare(int IndexAcc) const {
    const QString& proprie = Acc(IndexAcc).Amplasare;
    // A location of blanks alone counts as none; otherwise the text is returned untrimmed.
    return TrimText(proprie).isEmpty() ? (FParinteObj ? FParinteObj->Amplasare() : QString()) : proprie;
}

void TAccesorii::ActualizeazaPozitieFerUsa() {
    const TFereastraUsa* fereastra = CaFereastra(FParinteObj);
    // The order's own list has no number to follow, and the members of a panel use the panel's
    // list.
    if (!FParinteObj || (fereastra && fereastra->InPanou())) return;
    for (int i = 0; i < Count(); ++i) {
        TAccesoriu& acc = FAccesorii[i];
        // Zero or less names no window and is left as it is.
        if (acc.PozitieFerUsa <= 0) continue;
        // In a panel the last three digits are the member and the thousands are the panel: 3002
        // becomes 2 + 5 * 1000 = 5002 once the panel is position 5. A window simply gives its own
        // number.
        const int cod = fereastra ? fereastra->Pozitie() : acc.PozitieFerUsa % 1000 + FParinteObj->Pozitie() * 1000;
        // The text is compared too, because it can be out of date while the number is still right.
        if (cod == acc.PozitieFerUsa && acc.ApartineDe == ApartineDe(i)) continue;
        acc.PozitieFerUsa = cod;
        // Must follow the new number, since ApartineDe looks the window up by it.
        acc.ApartineDe = ApartineDe(i);
        MarcheazaSchimbat();
    }
}

void TAccesorii::RefaceNrBucAccDacaTrebuie(int ACantitatePrecedenta) {
    for (int i = 0; i < Count(); ++i) RefaceNrBucAccesoriuDacaTrebuie(i, ACantitatePrecedenta);
}

void TAccesorii::RefaceNrBucAccesoriuDacaTrebuie(int AIndexAcc, int ACantitatePrecedenta) {
    const TSetariNV* setari = FNVEng->SetariNV();
    if (!setari || !setari->SetariAccesorii_ImplicitCantFerUsa || !FParinteObj) return;
    TAccesoriu& acc = Acc(AIndexAcc);
    // With this setting on, accessories without their own mark keep their quantity.
    if (setari->SetariAccesorii_ImplicitCantFerUsaDoarLaMarcate && !acc.ImplicitCantFerUsa) return;

    // The quantity is overwritten here whatever it was, and becomes 1 when no window is found.
    if (SePunePeOFereastra(acc)) {
        TFereastraUsa* fereastra = FereastraDeCareApartine(AIndexAcc);
        acc.Cantitate = fereastra ? fereastra->NrBucatiTotal() : 1;
    } else if (acc.NrBucIntegerDinCantitate() == ACantitatePrecedenta) {
        // Only a quantity that matched the old count follows the new one: going from 2 to 5
        // pieces, an accessory with 2 gets 5, while one with 3 keeps 3.
        const TPanou* panou = CaPanou(FParinteObj);
        acc.Cantitate = panou ? panou->NrTotalFerestreUsi() : FParinteObj->NrBucatiTotal();
    }
}

double TAccesorii::DifC_GeamAccSus(const TOchi* AOchi) const {
    const TFereastraUsa* fereastra = AOchi ? AOchi->FParinteFereastraUsa : nullptr;
    // With a single opening there is no choice, so every accessory counts, even one whose NrOchi1
    // finds no opening. Otherwise only those of that opening do: with 5 on one and 3 on another,
    // the first gets 5. A null AOchi sums the accessories that have no opening.
    const bool singurulOchi = fereastra && fereastra->NrTotalOchiuri() == 1 &&
                              (!fereastra->InPanou() || fereastra->FParintePanou->NrFerestreUsi() == 1);
    double total = 0;
    for (int i = 0; i < Count(); ++i)
        if (singurulOchi || OchiDeCareApartine(i) == AOchi) total += FAccesorii[i].DifC_GeamAccSus;
    return total;
}

// ---- Firm orders and listings ----

bool TAccesorii::GetInclusInComandaV12(int AIndexAcc) const {
    // Answers before Acc, which would throw for every index of an empty list.
    if (FAccesorii.empty()) return false;
    const TAccesoriu& acc = Acc(AIndexAcc);
    const QString grupa = GrupaDeImpartit(*this, AIndexAcc);
    // Without a group to divide by, the accessory's own mark is not read: its window decides, or
    // the position when there is no window.
    if (grupa.isEmpty()) {
        const TFereastraUsa* fereastra = FereastraDeCareApartine(AIndexAcc);
        return fereastra ? fereastra->InclusInComanda() : AccesoriilePozitieiSuntIncluse(*FParinteObj);
    }

    const TComandaCFU* comanda = Comanda();
    if (!comanda || comanda->SuntExcluseToateAccesoriile()) return false;
    // Both conditions must hold, so an accessory of another group stays out even when it is marked
    // as included.
    if (comanda->EsteInclusDoarOGrupaDeAcc()) return grupa == comanda->FGrupaAccInclusa && acc.InclusInComanda;
    if (!comanda->EsteComandaSauComandaEx()) return true;
    // In a firm order a position's accessories follow the position, and those of the order's own
    // list follow their own mark.
    return FParinteObj ? AccesoriilePozitieiSuntIncluse(*FParinteObj) : acc.InclusInComanda;
}

// Stores the mark without setting change flags. GetInclusInComandaV12 does not read it in every
// case, so it may still answer otherwise.
void TAccesorii::SetInclusInComandaV12(int AIndexAcc, bool Value) { Acc(AIndexAcc).InclusInComanda = Value; }

bool TAccesorii::IncluseToateInComanda() const {
    // An empty list gives true here, although GetInclusInComandaV12 gives false for it.
    for (int i = 0; i < Count(); ++i)
        if (!GetInclusInComandaV12(i)) return false;
    return true;
}

void TAccesorii::SetIncluseToateInComanda(bool Value) {
    for (TAccesoriu& acc : FAccesorii) acc.InclusInComanda = Value;
}

void TAccesorii::SetInclusInComandaLaToate(const TAccesorii& AAccBaza) {
    // The base list needs at least as many accessories: with three here and two there, two marks
    // are copied and Acc throws at index 2.
    for (int i = 0; i < Count(); ++i) FAccesorii[i].InclusInComanda = AAccBaza.Acc(i).InclusInComanda;
}

bool TAccesorii::GetExclusLaListare(int AIndexAcc) const {
    const TComandaCFU* comanda = Comanda();
    if (!comanda) return false;
    if (FAccesorii.empty()) return true;
    const TAccesoriu& acc = Acc(AIndexAcc);
    // In these three cases inclusion matters as well: an accessory that is not included is not
    // listed, whatever its listing mark.
    if ((FParinteCom && comanda->EsteComandaSauComandaEx()) || comanda->EsteInclusDoarOGrupaDeAcc() ||
        comanda->FSeGenereazaDocumenteAccesoriu)
        return !acc.InclusInComanda || acc.ExclusLaListare;
    if (FParinteCom) return acc.ExclusLaListare;
    // FParinteObj is set here, since an order was found and it is not the direct parent. The
    // accessory's own mark is not read.
    return !comanda->FAscundeFerUsi && FParinteObj->ExclusLaListare();
}

void TAccesorii::SetExclusLaListare(int AIndexAcc, bool Value) {
    TAccesoriu& acc = Acc(AIndexAcc);
    // In a firm order's own list an accessory that is not included stays excluded even when Value
    // is false, so set the inclusion first.
    acc.ExclusLaListare = Value || (FParinteCom && FParinteCom->EsteComandaSauComandaEx() && !acc.InclusInComanda);
}

bool TAccesorii::ExcluseToateLaListare() const {
    // True for an empty list; false for a filled list without an order, since GetExclusLaListare
    // then answers false.
    for (int i = 0; i < Count(); ++i)
        if (!GetExclusLaListare(i)) return false;
    return true;
}

void TAccesorii::SetExcluseToateLaListare(bool Value) {
    for (int i = 0; i < Count(); ++i) SetExclusLaListare(i, Value);
}
