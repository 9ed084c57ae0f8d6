// The properties of the selected bar.
#include "design/editing/properties/ProprietatiBandou.h"

#include "KSComponents/drawing/EditButtonRight.h"
#include "design/editing/properties/ProprietatiFereastra.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/properties/Proprietati.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Keeps one bound window with its selected bar, plus the lists of profiles, steels and colours
// that this bar may take. SetFerUsa binds the window, reads the bar's colour and has
// RefaceTabelele refill the lists; moving in the profile list then refills the steel list. A
// change of profile or colour stands the lists on the wanted rows, and SchimbaProfilul builds a
// profile from those rows, writes it into the bar and has the window rebuilt. A rebuild may give
// another window object, so the selection is carried over to it and it is bound through SetFerUsa
// again.
const QString Cod_Mag = u"Cod_Mag"_s, CampVarianta = u"Varianta"_s, CheieProfil = u"Cod_Mag;Varianta"_s;

} // namespace

TProprietatiBandou::TProprietatiBandou(TProprietati& Parent) : FPropParinte(Parent) {
    // The steel list is set up before the scroll handler that fills it. Until a window is bound,
    // RefaceOtel returns at once, so early scrolling has no effect.
    Parent.FunctiiNV().SelProfil_CreazaTabelOtel(FcdsOtel);
    FcdsBandou.AfterScroll = [this](TDataSet&) { RefaceOtel(); };
}

bool TProprietatiBandou::BandouSelectatValid() const { return FFerUsa && FFerUsa->BandouSelectatValid(); }

void TProprietatiBandou::SetFerUsa(TFereastraUsa* v) {
    // Without a valid bar just the pointer is cleared; the lists and the colour keep their last
    // content, so readers have to test the pointer or BandouSelectatValid first.
    FFerUsa = v && v->BandouSelectatValid() ? v : nullptr;
    if (!FFerUsa) return;
    const TProfil profil = FFerUsa->ProfilBandouSelectat();
    FCuloare = profil.CulBaza.Culoare;
    FCatCuloare = profil.CulBaza.CategorieCuloare;
    RefaceTabelele();
}

// ---- The lists ----

// They stand on the bar's own profile and steel, if they have them.
void TProprietatiBandou::RefaceTabelele() {
    const TProfil profil = FFerUsa->ProfilBandouSelectat();
    CaOSinguraMiscare(FcdsBandou, [&] {
        TBazaDateCDS& catalog = FPropParinte.Catalog(FFerUsa->FSerieProfile);
        CloneazaTabel(FcdsCulori, catalog.cdsCulori);
        CloneazaTabel(FcdsCuloriPlc, catalog.cdsCuloriPlc);
        // Two copies of the same table: FcdsProfile stands for the whole series, while FcdsBandou
        // is the one offered as the bar's list.
        CloneazaTabel(FcdsProfile, catalog.cdsProfile);
        CloneazaTabel(FcdsBandou, catalog.cdsProfile);
        TDataSet& setari = FPropParinte.FNVEng.TabConsDeb()->cdsSetariSeriiProfile;
        // This settings table belongs to the engine and may still carry a filter from another use,
        // which could hide the row looked for here. The accepted and excluded codes below are read
        // from the row found.
        setari.SetFiltered(false);
        TComandaCFU::CautaSetariSerie(setari, FFerUsa->FSerieProfile, FFerUsa->FSubSerieProfile);

        TOchi* ochi = FFerUsa->OchiParinteBandouSelectat();
        FPropParinte.FunctiiNV().Impartire_SeteazaFiltruProfil(
            {.cdsPrBnd = &FcdsBandou,
             .cdsPrOtel = &FcdsOtel,
             .cdsPr = &FcdsProfile,
             .cdsSetariSeriiPr = &setari,
             .CatCul = FCatCuloare,
             .TipPrOchi = ochi->PProfilSus()->TipProfil,
             .CoduriProfileAcceptate = CitesteCampText(setari, u"CoduriProfileAcceptate"_s).trimmed(),
             .CoduriProfileExcluse = CitesteCampText(setari, u"CoduriProfileExcluse"_s).trimmed(),
             .swFaraStulp = FaraStulp(),
             .FerUsa = FFerUsa,
             .OchiImp = ochi,
             .InSetariInitiale = true});
        FcdsBandou.Locate(CheieProfil, {profil.Cod, profil.Varianta});
        // The clone is opened anew on the refilled list. It has no scroll handler, so walking
        // through it does not refill the steels.
        FcdsClonaBandou.Close();
        FcdsClonaBandou.CloneCursor(FcdsBandou);
        FcdsClonaBandou.AfterScroll = {};
    });
    // Has to come after the block above: moving in FcdsBandou refills FcdsOtel, which would lose a
    // row located earlier.
    FcdsOtel.Locate(Cod_Mag, profil.CodOtel);
}

// Returns whether the bar cannot become a false mullion. Between two fillings it can, unless one of them has a false
// mullion on its other side. Beside a sash it can only stay one.
bool TProprietatiBandou::FaraStulp() const {
    const auto esteStulp = [this](const TProfil& profil) {
        return FPropParinte.FunctiiNV().RO_ProfilStulp(profil.TipProfil);
    };
    TOchi *stanga = FFerUsa->OchiStBandouSelectat(), *dreapta = FFerUsa->OchiDrBandouSelectat();
    // The outer sides are tested, not the bar itself. If the left opening already has a false
    // mullion on its left, the result is true and the bar cannot become a second one next to it.
    if (stanga && dreapta && stanga->EOchiCuGeam() && dreapta->EOchiCuGeam())
        return esteStulp(*stanga->PProfilSt()) || esteStulp(*dreapta->PProfilDr());
    // Also reached when an opening is missing on one side. A bar that is a false mullion gives
    // false here, any other gives true.
    return !esteStulp(FFerUsa->ProfilBandouSelectat());
}

void TProprietatiBandou::RefaceOtel() {
    // The scroll handler calls this at moments when no window is bound or the list is closed,
    // hence both tests.
    if (!BandouSelectatValid() || !FcdsBandou.Active()) return;
    FPropParinte.FunctiiNV().SelProfil_CompleteazaTabelOtel(
        FcdsOtel, FcdsProfile, FcdsBandou, CuloareSimpluDinProfil(FFerUsa->ProfilBandouSelectat()), FFerUsa->FTip);
}

QStringList TProprietatiBandou::CompleteazaListaProfile() {
    QStringList linii;
    // Reads the clone, so FcdsBandou stays on its row. Lines follow the order of the clone's
    // records, which is what lets SetProfilDupaIndex take a line number back.
    if (FcdsClonaBandou.Active())
        for (const TProfilSimplu& profil : ProfileDinLista(FcdsClonaBandou))
            linii << profil.Cod + u", "_s + FPropParinte.TraduceDate(ttTabelProfile, profil.Denumire);
    return linii;
}

int TProprietatiBandou::IndexProfilSelectat() {
    if (!FcdsClonaBandou.Active()) return -1;
    // The clone has a position of its own and must first be moved to the key of the current row;
    // its record index is then the line number, counted from 0.
    FcdsClonaBandou.Locate(CheieProfil,
                           {ValoareCampText(FcdsBandou, Cod_Mag), ValoareCampText(FcdsBandou, CampVarianta)});
    return FcdsClonaBandou.GetRecordIndex();
}

// ---- Profile, steel and colour ----

TProprietatiBandou::TProfilSiOtel TProprietatiBandou::GetProfilSiOtel() const {
    const TProfil profil = BandouSelectatValid() ? FFerUsa->ProfilBandouSelectat() : TProfil();
    return {profil.Cod, profil.Varianta, profil.CodOtel};
}

// Runs a change under a node of its own, and has its messages shown.
void TProprietatiBandou::CuMesaje(const std::function<void(TStringTreeNode&)>& schimba) {
    TStringTree& mesaje = *FPropParinte.VarNV().Mesaje;
    mesaje.Clear();
    TStringTreeNode* nod = mesaje.AddChild(u"-"_s);
    const auto arata = [&] {
        // The "-" node exists even if the change reported nothing. Removing empty nodes first lets
        // the count drop to 0, so a silent change shows no messages.
        mesaje.DeleteEmptyNodesFromBase();
        if (mesaje.Count() > 0 && FPropParinte.VarDefO().FAfiseazaMesajeTree)
            FPropParinte.VarDefO().FAfiseazaMesajeTree(false);
    };
    try {
        schimba(*nod);
    } catch (...) {
        // A change that throws still has the messages gathered so far shown, and the exception
        // goes on to the caller.
        arata();
        throw;
    }
    arata();
}

void TProprietatiBandou::SetProfil(const QString& Cod, const QString& Varianta) {
    if (!BandouSelectatValid()) return;
    CuMesaje([&](TStringTreeNode& nod) {
        // Staying on the row keeps the steel that was chosen in its list.
        const bool curent = !FcdsBandou.IsEmpty() && ValoareCampText(FcdsBandou, Cod_Mag) == Cod &&
                            ValoareCampText(FcdsBandou, CampVarianta) == Varianta;
        // Moving to another row refills the steel list through the scroll handler, so
        // SchimbaProfilul reads a steel that belongs to the new profile.
        if (curent || FcdsBandou.Locate(CheieProfil, {Cod, Varianta}))
            SchimbaProfilul(nod);
        else
            nod.AddChild(FormateazaMesaj(FPropParinte.RS().rsNuExistaArticolulX, {Cod + u", "_s + Varianta}));
    });
}

// Gives the bar the current rows of the lists.
void TProprietatiBandou::SchimbaProfilul(TStringTreeNode& nod) {
    TFereastraUsa& veche = *FFerUsa;
    TImpartLat* bandou = veche.ImpLatSelectat();
    if (!bandou) return;
    TBazaDateCDS& catalog = FPropParinte.Catalog(veche.FSerieProfile);
    // Starts from the window's colour and replaces just the base, so the other parts of the colour
    // stay as the window has them.
    TCuloareSimplu culoare = veche.FCuloare;
    if (!FCuloare.isEmpty()) culoare.Baza = FCuloare;
    TProfil profil;
    profil.Reset();
    FPropParinte.FunctiiNV().ExtrageProfilDinTabel(
        profil, ppNu, FcdsBandou, {&catalog.cdsCulori, &catalog.cdsCuloriApl, &catalog.cdsCuloriPlc, &FcdsOtel},
        {culoare, veche.CuloarePlc(), veche.CuloarePlcObs()}, veche.FSerieProfile, &nod, {});
    // The remark belongs to this bar and not to the catalogue row, so it is carried over from the
    // old profile.
    profil.Obs = bandou->Profil.Obs;

    const TPastreazaPozitiile pastreaza(veche.ParinteComanda());
    // The selection and the opening's number are copied now, because the rebuild below may put
    // another window in place of this one.
    TBandouSelectat selectat = veche.BandouSelectat();
    const int nrOchi = veche.OchiParinteBandouSelectat()->FNrOchi;
    // Must be made before the bar is overwritten, or going back would bring the new profile. Its
    // label is the new code, two spaces, the old code: "B2  B1" for a change from B1 to B2.
    TPunctDeRevenire punct(veche, profil.Cod + u"  "_s + bandou->Profil.Cod);
    bandou->Profil = profil;
    TFereastraUsa* noua = FPropParinte.FNVEng.SchimbCul()->SchimbareProfilFerUsa(&veche, &nod, nullptr);
    // No window means that the rebuild failed; the restore point then supplies the one to go on
    // with.
    if (!noua) noua = &punct.Revino();

    // A rebuilt window has the same numbers, in registers of another order.
    const TOchi* ochi = noua->GetOchiDupaNr(nrOchi);
    // An opening with number 4 may have stood at index 2 and stand at index 3 now, so the index is
    // looked up from the number.
    selectat.IndexOchi = noua->IndexOchi(ochi);
    if (ochi && selectat.IndexRama >= 0) selectat.IndexRama = noua->IndexRama(ochi->RamaInCareEste());
    // The selection has to be set before SetFerUsa, which binds nothing if the window has no valid
    // selected bar.
    noua->SetBandouSelectat(selectat);
    SetFerUsa(noua);
}

void TProprietatiBandou::SetProfilDupaIndex(int IndexClonaBandou) {
    if (!FcdsClonaBandou.Active() || IndexClonaBandou < 0 || IndexClonaBandou >= FcdsClonaBandou.RecordCount()) return;
    FcdsClonaBandou.SetRecordIndex(IndexClonaBandou);
    SetProfil(ValoareCampText(FcdsClonaBandou, Cod_Mag), ValoareCampText(FcdsClonaBandou, CampVarianta));
}

void TProprietatiBandou::SetOtel(const QString& Cod, const QString&) {
    TImpartLat* bandou = BandouSelectatValid() && FFerUsa->EsteFormaNereg() ? FFerUsa->ImpLatSelectat() : nullptr;
    if (!bandou) return;
    CuMesaje([&](TStringTreeNode& nod) {
        // An empty code skips the search and takes the steel out of the bar. An unknown code
        // leaves the bar as it was and adds a message.
        if (!Cod.isEmpty() && !FcdsOtel.Locate(Cod_Mag, Cod)) {
            nod.AddChild(FormateazaMesaj(FPropParinte.RS().rsNuExistaArticolulX, {Cod}));
            return;
        }
        bandou->Profil.CodOtel = Cod;
        FFerUsa->SetModificatSiReConsum();
    });
}

void TProprietatiBandou::SetCuloare(const QString& v) {
    if (!BandouSelectatValid()) return;
    CuMesaje([&](TStringTreeNode& nod) {
        if (!FcdsCulori.Locate(u"Culoare"_s, v)) {
            nod.AddChild(FormateazaMesaj(FPropParinte.RS().rsNuExistaCuloareaX, {v}));
            return;
        }
        FCuloare = v;
        // Read before RefaceTabelele, which copies the colour table anew and filters the profiles
        // by this category.
        FCatCuloare = ValoareCampText(FcdsCulori, u"CategorieCuloare"_s);
        RefaceTabelele();
        if (!FcdsBandou.IsEmpty()) return SchimbaProfilul(nod);
        const TProfil profil = FFerUsa->ProfilBandouSelectat();
        nod.AddChild(FormateazaMesaj(FPropParinte.RS().rsProfilulXNuAreCategorieCuloare,
                                     {profil.Cod, profil.TipProfil, FCatCuloare}));
        // No profile fits the new colour, so the bar keeps its own. Binding the same window again
        // brings the colour and the lists back to that profile.
        SetFerUsa(FFerUsa);
    });
}

// ---- Arch and angle ----

float TProprietatiBandou::UnghiAbsolut() const {
    return FFerUsa ? float(FPropParinte.FunctiiNV().UnghiAbsolutBandouSelectat(*FFerUsa)) : -1;
}

void TProprietatiBandou::SetUnghiAbsolut(float v) {
    if (!BandouSelectatValid() || !FFerUsa->EsteFormaNereg()) return;
    TFereastraUsa* ferUsa = FFerUsa;
    const TPastreazaPozitiile pastreaza(ferUsa->ParinteComanda());
    // Works on a local pointer, and whatever window it holds after the call is the one bound.
    FPropParinte.VarDefO().ModificaValoareBandouSelNereg(ferUsa, v, tcbsUnghi);
    SetFerUsa(ferUsa);
}

float TProprietatiBandou::HBolta() const {
    // Direction times height: 30 mm with direction -1 reads as -30.
    return FFerUsa ? float(FFerUsa->DirBoltaBandouSelectat() * FFerUsa->BoltaBandouSelectat()) : 0;
}

void TProprietatiBandou::SetHBolta(float v) {
    if (!BandouSelectatValid()) return;
    const TPastreazaPozitiile pastreaza(FFerUsa->ParinteComanda());
    SetFerUsa(&CurbeazaBandoulSelectat(*FFerUsa, v));
}
