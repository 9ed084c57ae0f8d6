// The positions of an order: finding and selecting them by their codes, adding, deleting, replacing and renumbering.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Indici.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ParteleMembrilor.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/TextRules.h"

namespace {

// The owning lists of the order and its panels. The objects live on the heap, so a raw pointer to
// one stays valid when the vector grows or is reordered, until the object itself is destroyed.
template <class T>
using TPozitii = std::vector<std::unique_ptr<T>>;

// Finds the index of the entry with that number, or -1. Windows numbered 1, 2 and 4, with a panel
// at 3: number 2 is found at once at index 1; for 4 there is no index 3, so the search finds it at
// index 2.
template <class T>
int IndexDupaPozitie(const TPozitii<T>& pozitii, int pozitie) {
    // Most positions still stand where they joined.
    if (const T* obj = pozitie > 0 ? ElementulSauNimic(pozitii, pozitie - 1) : nullptr;
        obj && obj->Pozitie() == pozitie)
        return pozitie - 1;
    int index = int(pozitii.size()) - 1;
    while (index >= 0 && pozitii[index]->Pozitie() != pozitie) --index;
    return index;
}

// TBaza may be a base class of T, which lets windows and panels join one list. The pointers are
// borrowed; ownership stays with the vectors.
template <class TBaza, class T>
void Adauga(std::vector<TBaza*>& lista, const TPozitii<T>& pozitii) {
    for (const auto& obj : pozitii) lista.push_back(obj.get());
}

template <class T>
std::unique_ptr<T> Scoate(TPozitii<T>& pozitii, int index) {
    // Moved out before the erase, which would otherwise destroy the object. The index must be
    // valid; callers check it first.
    std::unique_ptr<T> obj = std::move(pozitii[index]);
    pozitii.erase(pozitii.begin() + index);
    return obj;
}

// Returns the object when it is of that class; else null, and the object stays where it is.
template <class T>
std::unique_ptr<T> IaCa(std::unique_ptr<TObjComanda>& obj) {
    // The class is tested before release(): releasing first would leave an object of the wrong
    // class without an owner. A null object gives null.
    return std::unique_ptr<T>(dynamic_cast<T*>(obj.get()) ? static_cast<T*>(obj.release()) : nullptr);
}

void SchimbaNumerele(TObjComanda& a, TObjComanda& b) {
    const int pozitieA = a.Pozitie();
    a.SetPozitie(b.Pozitie());
    b.SetPozitie(pozitieA);
}

// Swaps the numbers of two entries and their places.
template <class T>
void Interschimba(TPozitii<T>& pozitii, T& a, T& b) {
    // Both indices are looked up before the numbers change. With A as 1 and B as 2, the vector
    // becomes B, A and the numbers follow, so entry 0 is still number 1 and the quick look-up
    // keeps working.
    std::swap(pozitii[IndexDupaPozitie(pozitii, a.Pozitie())], pozitii[IndexDupaPozitie(pozitii, b.Pozitie())]);
    SchimbaNumerele(a, b);
}

void SeteazaPlacarea(TObjComanda& obj, const QString& culoare, const QString& obs) {
    obj.Stocat().FCuloarePlc = culoare;
    obj.Stocat().FCuloarePlcObs = obs;
}

} // namespace

// Null when nothing is selected and also when the selection is a link profile, which is no order
// object.
TObjComanda* TObiectSelectat::ObjComanda() const {
    if (FereastraUsa) return FereastraUsa;
    return Panou;
}

// ---- Finding ----

TFereastraUsa* TComandaCFU::FerestreUsi(int Index) const { return ElementulSauNimic(FFerestreUsi, Index); }
TPanou* TComandaCFU::Panouri(int Index) const { return ElementulSauNimic(FPanouri, Index); }
int TComandaCFU::IndexFereastraDupaPozitie(int Pozitie) const { return IndexDupaPozitie(FFerestreUsi, Pozitie); }
int TComandaCFU::IndexPanouDupaPozitie(int Pozitie) const { return IndexDupaPozitie(FPanouri, Pozitie); }
TPanou* TComandaCFU::PanouDupaPozitie(int Pozitie) const { return Panouri(IndexPanouDupaPozitie(Pozitie)); }

TFereastraUsa* TComandaCFU::FereastraUsaDupaPozitie(int Cod) const {
    // Numbers up to PozitieMaxima belong to the order's own windows and panels. Larger codes name
    // members: divided by FactorMembruPanou they give the number of the panel.
    if (Cod <= PozitieMaxima) return FerestreUsi(IndexFereastraDupaPozitie(Cod));
    for (const auto& panou : FPanouri)
        if (TFereastraUsa* membru = panou->GetFereastraUsaDupaPozitie(Cod)) return membru;
    return nullptr;
}

// Windows and panels share one run of numbers up to FUltimaPozitie, so at most one of the two
// look-ups finds something.
TObjComanda* TComandaCFU::ObiectDupaPozitie(int Pozitie) const {
    if (Pozitie > FUltimaPozitie) return nullptr;
    if (TFereastraUsa* fereastra = FerestreUsi(IndexFereastraDupaPozitie(Pozitie))) return fereastra;
    return PanouDupaPozitie(Pozitie);
}

TObjComanda* TComandaCFU::ObiectDupaOricePozitie(int Cod) const {
    // Codes above this factor name link profiles, which are not order objects.
    if (Cod > FactorProfilLegatura) return nullptr;
    if (Cod <= PozitieMaxima) return ObiectDupaPozitie(Cod);
    // A member code without remainder stands for the panel itself: 3 * FactorMembruPanou is panel
    // 3.
    if (Cod % FactorMembruPanou == 0) return ObiectDupaPozitie(Cod / FactorMembruPanou);
    const TPanou* panou = PanouDupaPozitie(Cod / FactorMembruPanou);
    return panou ? panou->GetFereastraUsaDupaPozitie(Cod) : nullptr;
}

// Members of panels are not searched; the first match among the order's own windows and then its
// panels wins.
TObjComanda* TComandaCFU::ObiectDupaCodificare(const QString& CodObj) const {
    for (TObjComanda* obj : ListaFerUsiSiPanouri())
        if (obj->CodObj() == CodObj) return obj;
    return nullptr;
}

TObjComanda* TComandaCFU::ObiectDupaFormaPredef(const QString& CodFormaPredef) const {
    for (TObjComanda* obj : ListaFerUsiSiPanouri())
        if (obj->CodFormaPredef() == CodFormaPredef) return obj;
    return nullptr;
}

TFereastraUsa* TComandaCFU::FereastraUsaDupaCodUnicElm(int CodUnicElm) const {
    for (TFereastraUsa* fereastra : ListaToateFerUsi()) {
        // A window takes as many consecutive codes as it has pieces. With first code 10 and 3
        // pieces, 10, 11 and 12 find it, and 13 does not.
        const int primul = fereastra->CodUnicElement();
        if (CodUnicElm >= primul && CodUnicElm - primul < fereastra->NrBucatiTotal()) return fereastra;
    }
    return nullptr;
}

// ---- Lists ----

std::vector<TFereastraUsa*> TComandaCFU::ListaDoarFerUsi() const {
    std::vector<TFereastraUsa*> lista;
    Adauga(lista, FFerestreUsi);
    return lista;
}

std::vector<TPanou*> TComandaCFU::ListaDoarPanouri() const {
    std::vector<TPanou*> lista;
    Adauga(lista, FPanouri);
    return lista;
}

// Windows come before panels, whatever their numbers, and members of panels are left out. Use
// ListaObjComanda for the order of the numbers.
std::vector<TObjComanda*> TComandaCFU::ListaFerUsiSiPanouri() const {
    std::vector<TObjComanda*> lista;
    Adauga(lista, FFerestreUsi);
    Adauga(lista, FPanouri);
    return lista;
}

std::vector<TObjComanda*> TComandaCFU::ListaObjComanda() const {
    std::vector<TObjComanda*> lista = ListaFerUsiSiPanouri();
    std::ranges::sort(lista, {}, &TObjComanda::Pozitie);
    return lista;
}

std::vector<TFereastraUsa*> TComandaCFU::ListaToateFerUsi(bool SortatDupaPozitie) const {
    std::vector<TFereastraUsa*> lista = ListaDoarFerUsi();
    for (const auto& panou : FPanouri) Adauga(lista, panou->FFerestreUsi);
    // Unsorted, the order's own windows come first and then the members, panel by panel. The sort
    // goes by base position, and the window's own number decides between windows that share one.
    if (SortatDupaPozitie)
        std::ranges::sort(lista, {}, [](const TFereastraUsa* f) { return std::pair(f->PozitieBaza(), f->Pozitie()); });
    return lista;
}

// Panels come last, so a caller meets the members before the panel that holds them.
std::vector<TObjComanda*> TComandaCFU::ListaToateFerUsiSiPanouri() const {
    const std::vector<TFereastraUsa*> ferestre = ListaToateFerUsi();
    std::vector<TObjComanda*> lista(ferestre.begin(), ferestre.end());
    Adauga(lista, FPanouri);
    return lista;
}

// ---- Selection ----

void TComandaCFU::SetPozFereastraUsaSel(int Cod) {
    FPozFereastraUsaSel = FPozObjSelUnic = Cod;
    // Selecting a member also selects its panel, so both selections are set at once. For one of
    // the order's own windows the panel selection is cleared to -1.
    FPozPanouSel = Cod <= FactorMembruPanou ? -1 : Cod / FactorMembruPanou;
}

void TComandaCFU::SetPozPanouSel(int Pozitie) {
    FPozPanouSel = FPozObjSelUnic = Pozitie;
    FPozFereastraUsaSel = -1;
}

void TComandaCFU::SetPozObjSelUnic(int Cod) {
    // The ranges are tested from the largest down, because a link code also exceeds
    // FactorMembruPanou.
    if (Cod > FactorProfilLegatura) {
        SetPozPanouSel(Cod / FactorProfilLegatura);
        // The panel keeps a selection of its own, which ObiectSelectatUnic reads back, so it must
        // be set together with the order's.
        if (TPanou* panou = PanouSelectat()) panou->SetPozProfilLegSel(Cod);
    } else if (Cod > FactorMembruPanou) {
        SetPozFereastraUsaSel(Cod);
        if (TPanou* panou = PanouSelectat()) panou->SetPozFereastraUsaSel(Cod);
    } else if (dynamic_cast<TFereastraUsa*>(ObiectDupaOricePozitie(Cod))) {
        SetPozFereastraUsaSel(Cod);
    } else {
        // Codes that find no window end here too. With -1 all three selections become -1, which
        // means nothing is selected.
        SetPozPanouSel(Cod);
    }
    // The setters above may have stored just the panel's number here, so the full code is written
    // last.
    FPozObjSelUnic = Cod;
}

// The selection is a number, resolved at each call, so replacing the object at that position
// leaves it valid.
TFereastraUsa* TComandaCFU::FereastraUsaSelectata() const {
    return FPozFereastraUsaSel > 0 ? FereastraUsaDupaPozitie(FPozFereastraUsaSel) : nullptr;
}

TPanou* TComandaCFU::PanouSelectat() const { return FPozPanouSel > 0 ? PanouDupaPozitie(FPozPanouSel) : nullptr; }

// With a member selected both look-ups succeed and the panel wins. ObiectSelectatUnic gives the
// member instead.
TObjComanda* TComandaCFU::ObjComandaSelectat() const {
    if (TPanou* panou = PanouSelectat()) return panou;
    return FereastraUsaSelectata();
}

// At most one field is set. For members and link profiles the code merely finds the panel; which
// one is selected comes from the panel itself.
TObiectSelectat TComandaCFU::ObiectSelectatUnic() const {
    const int cod = FPozObjSelUnic;
    TObiectSelectat selectat;
    if (cod > FactorProfilLegatura) {
        if (const TPanou* panou = PanouDupaPozitie(cod / FactorProfilLegatura))
            selectat.ProfilLegatura = panou->FProfilLegaturaSel;
    } else if (cod > FactorMembruPanou) {
        if (const TPanou* panou = PanouDupaPozitie(cod / FactorMembruPanou))
            selectat.FereastraUsa = panou->FereastraUsaSelectata();
    } else if (cod > 0) {
        selectat.FereastraUsa = FereastraUsaDupaPozitie(cod);
        if (!selectat.FereastraUsa) selectat.Panou = PanouDupaPozitie(cod);
    }
    return selectat;
}

TOchi* TComandaCFU::OchiSelectatUnic() const {
    const TFereastraUsa* fereastra = FereastraUsaSelectataOricare();
    return fereastra ? fereastra->OchiSelectat() : nullptr;
}

int TComandaCFU::PozitieProfilLegaturaSelectat() const {
    const TPanou* panou = PanouSelectat();
    return panou ? panou->IndexProfilLegaturaSel() : -1;
}

TProfilLegatura* TComandaCFU::ProfilLegaturaSelectat() const {
    const TPanou* panou = PanouSelectat();
    return panou ? panou->FProfilLegaturaSel : nullptr;
}

// ---- Adding ----

int TComandaCFU::PozitieNoua() const {
    // The limit keeps plain numbers apart from member codes. FUltimaPozitie is not advanced here:
    // callers store the new number once the object has joined. Most of them ask for it first, so
    // at the limit the order stays untouched.
    if (FUltimaPozitie >= PozitieMaxima)
        throw EMesajUtilizator(u"O comandă poate avea cel mult %1 de poziții."_s.arg(PozitieMaxima));
    return FUltimaPozitie + 1;
}

// A position of another series cannot follow the order's markups: it takes those of its series from the order's set.
void TComandaCFU::CompleteazaAdausuri(TObjComanda& Obj) {
    // Markups made of blanks count as missing. Positions that have markups, or that share the
    // order's series, are left as they are.
    if (!TrimText(Obj.Adausuri()).isEmpty() || Obj.FSerieProfile == FSerieProfile) return;
    Obj.Stocat().FAdausuri = FFunctiiNV->CautaAdaus(FDenSetAdausuri, Obj.FSerieProfile);
    Obj.Stocat().FAdausuriMontaj = FFunctiiNV->CautaAdausMontaj(FDenSetAdausuri, Obj.FSerieProfile);
}

// Enters what a ready-made window needs into the order's tables.
void TComandaCFU::PreiaDinFereastra(TFereastraUsa& Fereastra) {
    CompleteazaAdausuri(Fereastra);
    for (TOchi* ochi : Fereastra.FOchiuri) AdaugaImagineTermopan(ochi->DenTermopan());
    AdaugaBlocatoriObjLaDetaliiBlocatori(Fereastra);
    // TipGarnituri and its setter look up their values by series and sub-series, so each pair in
    // use gets its row.
    IntroduceSerieIn_cdsSetariSeriiLoc(Fereastra.FSerieProfile, Fereastra.FSubSerieProfile);
}

int TComandaCFU::AdaugaFerUsa(const TDateFerUsa& Date, bool ExcludePlacarea, std::unique_ptr<TFormaNereg> FormaN) {
    NV_CHECK(FormaN);
    // Copied now, because FormaN is null once it has been moved into the window below.
    const TProfil profil = FormaN->FLatura->FProfil;
    TDateFerUsa date = Date;
    // The number and colour that the caller put into Date are overridden: one comes from the
    // order, the other from the profile.
    date.Pozitie = PozitieNoua();
    date.Culoare = CuloareSimpluDinProfil(profil);
    TFereastraUsa& fereastra =
        *FFerestreUsi.emplace_back(std::make_unique<TFereastraUsa>(date, std::move(FormaN), FNVEng));
    FUltimaPozitie = date.Pozitie;
    FswModificat = true;
    fereastra.SetParinteComanda(this);
    AdaugaImagineTermopan(date.Termopan.Denumire);
    IntroduceSerieIn_cdsSetariSeriiLoc(date.SerieProfile, date.SubSerieProfile);

    // Three cases for the cladding: excluded, it is empty; otherwise the order's colour with its
    // remark; and if the order has none, the outside colour of the profile with the profile's
    // remark.
    if (ExcludePlacarea)
        SeteazaPlacarea(fereastra, {}, {});
    else if (!CuloarePlc().isEmpty())
        SeteazaPlacarea(fereastra, CuloarePlc(), CuloarePlcObs());
    else
        SeteazaPlacarea(fereastra, profil.CulPlcExt.Culoare, profil.CuloarePlcObs);
    return date.Pozitie;
}

int TComandaCFU::AdaugaFerUsaLaPanouSelectat(const TDateFerUsa& Date, bool ExcludePlacarea,
                                             std::unique_ptr<TFormaNereg> FormaN) {
    FswModificat = true;
    TPanou* panou = PanouSelectat();
    // Without a selected panel nothing is added, the result is -1 and the shape is destroyed with
    // the argument.
    if (!panou) return -1;
    const int cod = panou->AdaugaFerUsa(Date, std::move(FormaN));
    if (TFereastraUsa* membru = panou->GetFereastraUsaDupaPozitie(cod)) {
        // A member follows its panel and not the order: it takes the panel's object code and,
        // unless excluded, its cladding.
        membru->Stocat().FCodObj = panou->CodObj();
        if (ExcludePlacarea)
            SeteazaPlacarea(*membru, {}, {});
        else
            SeteazaPlacarea(*membru, panou->CuloarePlc(), panou->CuloarePlcObs());
    }
    return cod;
}

int TComandaCFU::AdaugaFereastraUsa(std::unique_ptr<TFereastraUsa> Fereastra) {
    const int pozitie = PozitieNoua();
    Fereastra->MarcheazaSchimbat();
    SeteazaSwReconsumLaToateElementele();
    TFereastraUsa& fereastra = *FFerestreUsi.emplace_back(std::move(Fereastra));
    // The number must be in place before the accessories are updated below, since they store it as
    // well.
    fereastra.Stocat().FPozitie = FUltimaPozitie = pozitie;
    fereastra.SetParinteComanda(this);
    fereastra.FAccesorii->ActualizeazaPozitieFerUsa();
    PreiaDinFereastra(fereastra);
    return pozitie;
}

int TComandaCFU::AdaugaPanou(std::unique_ptr<TPanou> Panou) {
    const int pozitie = PozitieNoua();
    FswModificat = true;
    SeteazaSwReconsumLaToateElementele();
    Panou->SetPozitie(pozitie);
    Panou->SetParinteComanda(this);
    TPanou& panou = *FPanouri.emplace_back(std::move(Panou));
    FUltimaPozitie = pozitie;
    CompleteazaAdausuri(panou);
    for (const auto& membru : panou.FFerestreUsi) {
        // Members of a copied panel may bring the codes of their source.
        // FereastraUsaDupaCodUnicElm returns the first match, so shared codes would lead to the
        // wrong window.
        membru->SetCodUnicElement(0);
        PreiaDinFereastra(*membru);
    }
    panou.FAccesorii->ActualizeazaPozitieFerUsa();
    return pozitie;
}

int TComandaCFU::AdaugaPanou(int NrBucati, const QString& Serie, const QString& SubSerie, const QString& Destinatie,
                             const QString& TipMontaj, const TCuloareSimplu& Culoare, const TTermopan& Termopan) {
    const int pozitie = PozitieNoua();
    FswModificat = true;
    SeteazaSwReconsumLaToateElementele();
    TPanou& panou = *FPanouri.emplace_back(
        std::make_unique<TPanou>(pozitie, NrBucati, Serie, SubSerie, Culoare, Destinatie, TipMontaj, Termopan, FNVEng));
    FUltimaPozitie = pozitie;
    panou.SetParinteComanda(this);
    // The new panel takes the order's cladding; windows added to it later take it from the panel.
    SeteazaPlacarea(panou, CuloarePlc(), CuloarePlcObs());
    return pozitie;
}

int TComandaCFU::AdaugaObjComanda(std::unique_ptr<TObjComanda> Obj) {
    if (auto panou = IaCa<TPanou>(Obj)) return AdaugaPanou(std::move(panou));
    std::unique_ptr<TFereastraUsa> fereastra = IaCa<TFereastraUsa>(Obj);
    // A null object ends here as well, not just one of an unknown class.
    if (!fereastra) throw Exception(u"TComandaCFU.AdaugaObjComanda: undefined Obj"_s);

    const TObiectSelectat selectat = ObiectSelectatUnic();
    // A panel joins the order directly, but a window goes into the panel that the selection
    // belongs to. With panel 3 selected, or one of its members or link profiles, it joins panel 3.
    // With one of the order's own windows selected FParintePanou is null, so it becomes a position
    // of its own.
    TPanou* panou = selectat.Panou;
    if (selectat.ProfilLegatura) panou = selectat.ProfilLegatura->ParintePanou();
    if (selectat.FereastraUsa) panou = selectat.FereastraUsa->FParintePanou;
    if (!panou) return AdaugaFereastraUsa(std::move(fereastra));
    // The reference is taken before the move, which leaves the pointer null. It is read only if
    // the panel reports success and so holds the window.
    const TFereastraUsa& membru = *fereastra;
    return panou->AdaugaFereastraUsa(std::move(fereastra)) ? membru.Pozitie() : -1;
}

// ---- Deleting ----

// The positions behind a deleted one move up.
void TComandaCFU::InchideGolul(int Pozitie, bool CuReConsum) {
    SeteazaSwReconsumLaToateElementele();
    // From this number on, the numbers are about to stand for other objects, so the undo steps are
    // told before the shift.
    FNVEng->UndoRedo()->UitaPozitiile(this, Pozitie);
    // The rows of the deleted position must go first, or those of the next one would be mixed with
    // them under the same number.
    StergeConsumulPozitiilor({Pozitie});
    // Ascending, so each number is free when it is taken. After deleting 2 of 4 positions, 3
    // becomes 2 and then 4 becomes 3. Descending, 4 would become 3 and both would end up as 2.
    for (int pozitie = Pozitie + 1; pozitie <= FUltimaPozitie; ++pozitie)
        for (TKSClientDataSet* consum : {FConsum.get(), FConsumElement.get()})
            ModificaPozitieInConsum(*consum, pozitie, pozitie - 1);
    --FUltimaPozitie;
    // The deleted object must have left its vector by now; otherwise it would be renumbered too.
    for (TObjComanda* obj : ListaFerUsiSiPanouri()) {
        if (obj->Pozitie() < Pozitie) continue;
        obj->SetPozitie(obj->Pozitie() - 1);
        if (CuReConsum) obj->SetswReConsum(true);
        AccesoriiObj(obj)->ActualizeazaPozitieFerUsa();
    }
}

bool TComandaCFU::StergeFereastra(int Cod) {
    FswModificat = true;
    // Codes above PozitieMaxima are members. The panel deletes them, and the numbers of the order
    // do not move.
    if (Cod > PozitieMaxima) {
        TPanou* panou = PanouDupaPozitie(Cod / FactorMembruPanou);
        return panou && panou->StergeFereastra(Cod);
    }
    const int index = IndexFereastraDupaPozitie(Cod);
    if (index < 0) return false;
    // Retired rather than destroyed, since a call further up may still be using the window.
    Retrage(Scoate(FFerestreUsi, index));
    FPozFereastraUsaSel = -1;
    InchideGolul(Cod, false);
    return true;
}

bool TComandaCFU::StergeFereastraSelectata() { return StergeFereastra(FPozFereastraUsaSel); }

bool TComandaCFU::StergePanou(int Pozitie) {
    FswModificat = true;
    const int index = IndexPanouDupaPozitie(Pozitie);
    if (index < 0) return false;
    Retrage(Scoate(FPanouri, index));
    FPozPanouSel = -1;
    InchideGolul(Pozitie, true);
    return true;
}

// The code is the panel's number times FactorProfilLegatura plus a number counted from 1, so a
// remainder of 1 means index 0.
bool TComandaCFU::StergeLegatura(int Cod) {
    FswModificat = true;
    TPanou* panou = PanouDupaPozitie(Cod / FactorProfilLegatura);
    if (!panou) return false;
    const int index = Cod % FactorProfilLegatura - 1;
    if (panou->GetProfileLegatura(index)) panou->StergeProfilLegatura(index);
    return true;
}

bool TComandaCFU::StergeObiect(int Cod) {
    // The chain must stop at the first success, because deleting moves the numbers. With a window
    // at 2 and a panel at 3, deleting 2 makes the panel number 2, and a second attempt would
    // delete it as well.
    if (Cod != PozitieAccesoriiComanda) return StergeFereastra(Cod) || StergePanou(Cod) || StergeLegatura(Cod);
    FAccesorii->Clear();
    return true;
}

// ---- Replacing ----

void TComandaCFU::Retrage(std::unique_ptr<TObjComanda> Obj) {
    // The object waits in FRetrase until the outermost TPastreazaPozitiile closes. Null is
    // accepted and ignored.
    if (Obj) FRetrase.push_back(std::move(Obj));
}

// Guards may be nested. Two of them raise the counter to 2; closing the inner one leaves 1 and
// frees nothing, closing the outer one gives 0 and frees the retired objects. A null order is
// allowed and makes the guard idle.
TPastreazaPozitiile::TPastreazaPozitiile(TComandaCFU* Comanda) : FComanda(Comanda) {
    if (FComanda) ++FComanda->FApeluriDeschise;
}

TPastreazaPozitiile::~TPastreazaPozitiile() {
    // The list is emptied before its objects are destroyed, so a destructor that reached the order
    // would not find a list half cleared.
    if (FComanda && --FComanda->FApeluriDeschise == 0) std::exchange(FComanda->FRetrase, {}).clear();
}

void TComandaCFU::SetFerestreUsi(int Index, std::unique_ptr<TFereastraUsa> Fereastra) {
    // If there is no entry to replace, the new object is retired too, not destroyed at once, so a
    // caller's pointer to it outlives the call while a guard is open.
    if (!Fereastra || !FerestreUsi(Index)) return Retrage(std::move(Fereastra));
    const TFereastraUsa& noua = *Fereastra;
    // The exchange puts the new window in place and hands the old one to Retrage in one step, so
    // the entry is not left null.
    Retrage(std::exchange(FFerestreUsi[Index], std::move(Fereastra)));
    IntroduceSerieIn_cdsSetariSeriiLoc(noua.FSerieProfile, noua.FSubSerieProfile);
}

void TComandaCFU::SetPanouri(int Index, std::unique_ptr<TPanou> Panou) {
    if (!Panou || !Panouri(Index)) return Retrage(std::move(Panou));
    TPanou& nou = *Panou;
    // Done while the old panel is still in place, since its number is read from it.
    FNVEng->UndoRedo()->UitaMembrii(this, Panouri(Index)->Pozitie());
    Retrage(std::exchange(FPanouri[Index], std::move(Panou)));
    for (const auto& membru : nou.FFerestreUsi)
        IntroduceSerieIn_cdsSetariSeriiLoc(membru->FSerieProfile, membru->FSubSerieProfile);
    nou.RefaceAccAsociateCuTermopaneDacaTrebuie();
}

void TComandaCFU::SetFereastraUsaDupaPozitie(int Cod, std::unique_ptr<TFereastraUsa> Fereastra) {
    if (!Fereastra) return;
    if (Cod > FactorMembruPanou) {
        TPanou* panou = PanouDupaPozitie(Cod / FactorMembruPanou);
        return panou ? panou->SetFereastraUsaDupaPozitie(Cod, std::move(Fereastra)) : Retrage(std::move(Fereastra));
    }
    FswModificat = true;
    const int index = IndexFereastraDupaPozitie(Cod);
    if (index >= 0) {
        // The window may come from elsewhere, even from a panel, so its number, order and panel
        // are set before it takes the place. The panel is null because this is one of the order's
        // own windows.
        Fereastra->Stocat().FPozitie = Cod;
        Fereastra->SetParinteComanda(this);
        Fereastra->FParintePanou = nullptr;
        Fereastra->RefaceDimensiuniAccesorii();
    }
    // With index -1 SetFerestreUsi finds no entry and retires the window.
    SetFerestreUsi(index, std::move(Fereastra));
}

void TComandaCFU::SetPanouDupaPozitie(int Pozitie, std::unique_ptr<TPanou> Panou) {
    FswModificat = true;
    const int index = IndexPanouDupaPozitie(Pozitie);
    if (Panou && index >= 0) { // a copy comes with the number and order of its source, or with none
        if (Panou->Pozitie() != Pozitie) Panou->SetPozitie(Pozitie);
        if (Panou->ParinteComanda() != this) Panou->SetParinteComanda(this);
    }
    SetPanouri(index, std::move(Panou));
}

void TComandaCFU::SetFereastraUsaSelectata(std::unique_ptr<TFereastraUsa> Fereastra) {
    SetFereastraUsaDupaPozitie(FPozFereastraUsaSel, std::move(Fereastra));
}

void TComandaCFU::SetPanouSelectat(std::unique_ptr<TPanou> Panou) {
    SetPanouDupaPozitie(FPozPanouSel, std::move(Panou));
}

// The class of the object decides which list is searched for Cod. Null is ignored here, while
// AdaugaObjComanda throws on it.
void TComandaCFU::SchimbaObjComanda(int Cod, std::unique_ptr<TObjComanda> Obj) {
    if (auto fereastra = IaCa<TFereastraUsa>(Obj)) return SetFereastraUsaDupaPozitie(Cod, std::move(fereastra));
    if (auto panou = IaCa<TPanou>(Obj)) return SetPanouDupaPozitie(Cod, std::move(panou));
    if (Obj) throw Exception(u"TComandaCFU.SchimbaObjComanda: undefined Obj"_s);
}

// ---- Renumbering ----

void TComandaCFU::MutaPozitia(int Pozitie, int Pas) {
    TObjComanda* mutat = ObiectDupaPozitie(Pozitie);
    // At either end there is no neighbour and nothing happens: position 1 with Pas -1 looks for 0,
    // which no object has.
    TObjComanda* vecin = mutat ? ObiectDupaPozitie(Pozitie + Pas) : nullptr;
    if (!vecin) return;
    FswModificat = true;
    SeteazaSwReconsumLaToateElementele();
    FNVEng->UndoRedo()->UitaPozitiile(this, std::min(Pozitie, Pozitie + Pas));
    for (TDataSet* consum : {FConsum.get(), FConsumElement.get()})
        InverseazaPozitieInConsum(*consum, Pozitie, Pozitie + Pas);
    // The numbers are exchanged but not the places in the vectors, as the neighbours may be a
    // window and a panel. Look-ups by number then fall back on the search in IndexDupaPozitie.
    SchimbaNumerele(*mutat, *vecin);
    (dynamic_cast<TPanou*>(mutat) ? FPozPanouSel : FPozFereastraUsaSel) += Pas; // the caller has selected it
    for (const TObjComanda* obj : {mutat, vecin}) AccesoriiObj(obj)->ActualizeazaPozitieFerUsa();
}

// Up means towards the higher number, so position 2 becomes 3.
void TComandaCFU::UrcaPozitiaObj(int Pozitie) { MutaPozitia(Pozitie, +1); }
void TComandaCFU::CoboaraPozitiaObj(int Pozitie) { MutaPozitia(Pozitie, -1); }

void TComandaCFU::InterschimbaPozitiaObj(int Cod1, int Cod2) {
    // The pointers stay valid through the swap, which exchanges the owners' places and not the
    // objects. Afterwards a has the number that b had; the exchange of rows below works either way
    // round.
    const TObjComanda *a = ObiectDupaOricePozitie(Cod1), *b = ObiectDupaOricePozitie(Cod2);
    // Before the swap, which updates what the panel's accessories store about their members.
    if (TPanou* panou = PanouDupaPozitie(Cod1 / FactorMembruPanou)) SchimbaParteleMembrilor(*panou, Cod1, Cod2);
    if (!InterschimbaDoarPozitiile(Cod1, Cod2)) return;
    FNVEng->UndoRedo()->UitaPozitiile(this, std::min(Cod1, Cod2));
    for (TDataSet* consum : {FConsum.get(), FConsumElement.get()})
        InverseazaPozitieInConsum(*consum, a->Pozitie(), b->Pozitie());
}

bool TComandaCFU::InterschimbaDoarPozitiile(int Cod1, int Cod2) {
    TObjComanda *a = ObiectDupaOricePozitie(Cod1), *b = ObiectDupaOricePozitie(Cod2);
    // This also covers two codes that find nothing, since both pointers are then null.
    if (a == b) return false;
    auto *fereastraA = dynamic_cast<TFereastraUsa*>(a), *fereastraB = dynamic_cast<TFereastraUsa*>(b);
    auto *panouA = dynamic_cast<TPanou*>(a), *panouB = dynamic_cast<TPanou*>(b);

    // Two panels can be exchanged, or two windows with the same parent; for two of the order's own
    // windows that parent is null on both sides. A window and a panel stand in different vectors
    // and are refused here, though MutaPozitia can exchange neighbours of that sort.
    if (panouA && panouB)
        Interschimba(FPanouri, *panouA, *panouB);
    else if (fereastraA && fereastraB && fereastraA->FParintePanou == fereastraB->FParintePanou)
        Interschimba(fereastraA->InPanou() ? fereastraA->FParintePanou->FFerestreUsi : FFerestreUsi, *fereastraA,
                     *fereastraB);
    else
        return false;
    FswModificat = true;
    SeteazaSwReconsumLaToateElementele();
    for (const TObjComanda* obj : {a, b}) AccesoriiObj(obj)->ActualizeazaPozitieFerUsa();
    return true;
}
