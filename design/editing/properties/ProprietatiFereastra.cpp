// The properties that only a window or door has.
#include "design/editing/properties/ProprietatiFereastra.h"

#include "design/editing/properties/Schimbare.h"
#include "design/model/window/Parcurgere.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/choices/SelectieSchimbareProfil.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

// Reads and changes the bound window: its series, colours, size, outline, arches and profiles.
// Changes that can produce another window object end in Leaga, which binds that object and refills
// the lists from its series, so a reference taken before such a change must not be used after it.
// Outline changes are made in place on a window with a single opening and by a rebuild on a
// divided one. For profiles, the Filtreaza methods narrow one shared list, while GetProfiles and
// SetProfil each prepare a selection of their own.
TArrayOfTProfilSimplu ProfileDinLista(TDataSet& lista) {
    const TField &cod = lista.FieldByName(u"Cod_Mag"_s), &varianta = lista.FieldByName(u"Varianta"_s),
                 &denumire = lista.FieldByName(u"Denumire"_s), &tip = lista.FieldByName(u"Tip_Profil"_s);
    TArrayOfTProfilSimplu profile;
    for (int rand = 1; rand <= lista.RecordCount(); ++rand) {
        // Rows count from 1 here. The field references are fetched once, before the loop, and give
        // the values of the row being looked at.
        const TRowLook privire(lista, rand);
        profile.push_back({cod.AsString(), varianta.AsString(), denumire.AsString(), tip.AsString()});
    }
    return profile;
}

TFereastraUsa& CurbeazaBandoulSelectat(TFereastraUsa& ferUsa, double bolta) {
    // Kept with its sign, so that it can be given back whole: direction -1 and height 25 are held
    // as -25.
    const double veche = ferUsa.DirBoltaBandouSelectat() * ferUsa.BoltaBandouSelectat();
    ferUsa.SetBoltaBandouSelectat(bolta);
    TFereastraUsa* deAcum = &ferUsa;
    // The new arch is already in the window when the rebuild is tried; if that is refused, the old
    // one is put back. After a success deAcum may point to another window, so callers go on with
    // the returned reference.
    if (!ferUsa.FVarDefO->ModificaFormaNeregDirect(deAcum, nullptr, true, false, 0, 0))
        ferUsa.SetBoltaBandouSelectat(veche);
    return *deAcum;
}

void TProprietatiFereastra::Leaga(TObjComanda& obj) {
    TProprietatiPozitie::Leaga(obj);
    TBazaDateCDS& catalog = FPropParinte.Catalog(obj.FSerieProfile);
    // Copied at each binding, since the window bound now may be of another series than the last
    // one.
    CloneazaTabel(FcdsCuloriApl, catalog.cdsCuloriApl);
    CloneazaTabel(FcdsProfile, catalog.cdsProfile);
}

TFereastraUsa* TProprietatiFereastra::SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) {
    const TSchimbare schimbare(FPropParinte, Fereastra());
    TFereastraUsa* noua = FPropParinte.FNVEng.SchimbSerie()->SchimbaSerieFerUsa(
        Fereastra(), ASerie, ASubSerie, FPropParinte.FNod, FPropParinte.FNodWarn);
    // Null means that no window came out of the change, and the present binding stays.
    if (noua) Leaga(*noua);
    return noua;
}

QString TProprietatiFereastra::SubSerieProfileTrad() const {
    return FPropParinte.TraduceDate(ttSubSerie, SubSerieProfile());
}

void TProprietatiFereastra::SetCuloareBaza(const QString& AValue) {
    TCuloareSimplu culoare = Culoare();
    culoare.Baza = AValue;
    SetCuloare(culoare);
}

QString TProprietatiFereastra::CuloareFeronerieImplicita() const {
    return Fereastra().CuloareFeronerieImplicitaSauExistenta();
}

void TProprietatiFereastra::SetCuloareFeronerieImplicita(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Fereastra());
    // A colour that the series does not have is ignored without a message.
    if (FPropParinte.ExistaCuloareaFeroneriei(v, SerieProfile()))
        Fereastra().SetCuloareFeronerieImplicita_IntrodSetSef(v);
}

QString TProprietatiFereastra::CuloareFeronerieImplicita_Trad() const {
    return FPropParinte.TraduceDate(ttCuloareFeronerie, CuloareFeronerieImplicita());
}

void TProprietatiFereastra::SetCuloareFeronerieImplicita_Trad(const QString& v) {
    SetCuloareFeronerieImplicita(FPropParinte.TraduceDateInvers(ttCuloareFeronerie, v));
}

// ---- Outline ----

void TProprietatiFereastra::SetTotalWidthAndHeight(double AWidth, double AHeight) {
    TFereastraUsa& veche = Fereastra();
    const TSchimbare schimbare(FPropParinte, veche);
    TComandaCFU& comanda = *veche.ParinteComanda();
    // The position is noted first, because the irregular case puts another window there and veche
    // can then no longer be relied on.
    const int pozitie = veche.Pozitie();
    if (veche.EsteFormaNereg()) {
        // The frame's own opening is as large as the frame, however far the additional profiles will reach.
        comanda.SetFereastraUsaDupaPozitie(
            pozitie, FPropParinte.VarDefO().ModificaDimOchiFerUsaNereg(*veche.OchiRadacina(), AWidth, AHeight));
    } else {
        veche.SetWidth(AWidth);
        veche.SetHeight(AHeight);
    }
    // Fetching by position serves both cases: it gives the new window or the one resized in place.
    Leaga(*comanda.FereastraUsaDupaPozitie(pozitie));
}

void TProprietatiFereastra::MutaPunctul(double dx, double dy) {
    // Turns a shift into an absolute point: a side that starts at (1000, 0), moved by (-50, 0),
    // goes to (950, 0).
    if (const TLatura* latura = Fereastra().LaturaSelectata()) MovePoint(latura->FX + dx, latura->FY + dy);
}

void TProprietatiFereastra::MovePoint(double NewX, double NewY) {
    TFereastraUsa& ferUsa = Fereastra();
    const TLatura* latura = ferUsa.LaturaSelectata();
    if (!latura) return;
    // With several openings the contents have to follow the outline, so the window is rebuilt; the
    // side keeps its arch and direction.
    if (ferUsa.NrTotalOchiuri() > 1) return SchimbaLaturaSelectata({NewX, NewY}, latura->FHBolta, latura->FDirBolta);

    // The move is first tried on a copy, because it may leave an arch that cannot be drawn. The
    // copy has sides of its own, so the selected one is found there by number.
    const auto mutata = FPropParinte.FNVEng.SchimbDim()->CopieFormaNereg(*ferUsa.FFormaNereg);
    mutata->SetLaturaSelectata(mutata->LaturaDupaNr(latura->NrLatura()));
    mutata->SetXPunctLaturaSelectata(NewX);
    mutata->SetYPunctLaturaSelectata(NewY);
    if (const QString mesaj = MesajCurburaImposibila(*mutata, ferUsa.FFormaNereg); !mesaj.isEmpty())
        return FPropParinte.VarDefO().AfiseazaMesaj(mesaj);
    // Reached when the trial gave no message; until here the window's own outline is untouched.
    ferUsa.SetXPunctLaturaSelectata(NewX);
    ferUsa.SetYPunctLaturaSelectata(NewY);
}

// Has a window with bars or sashes rebuilt on the changed outline.
void TProprietatiFereastra::SchimbaLaturaSelectata(TKSPointD inceput, double bolta, int directie) {
    TFereastraUsa* ferUsa = &Fereastra();
    const TPastreazaPozitiile pastreaza(ferUsa->ParinteComanda());
    // The side gets a new start, arch and direction but keeps its end point. The outline is owned
    // here and handed over as a plain pointer, so it must outlive the call below.
    const auto contur = FPropParinte.FNVEng.SchimbDim()->FormaNeregNoua(ferUsa->FFormaNereg, inceput, bolta, directie,
                                                                        ferUsa->LaturaSelectata()->P2());
    if (FPropParinte.VarDefO().ModificaFormaNeregDirect(ferUsa, contur.get(), true, false, 0, 0)) Leaga(*ferUsa);
}

float TProprietatiFereastra::HBoltaLaturaSel() const {
    const TLatura* latura = Fereastra().LaturaSelectata();
    return latura ? float(latura->FDirBolta * latura->FHBolta) : 0;
}

void TProprietatiFereastra::SetHBoltaLaturaSel(float v) {
    TFereastraUsa& ferUsa = Fereastra();
    // Tested first, so that a read-only order gives a message, while a window without an irregular
    // shape is passed over silently.
    if (ferUsa.ParinteComanda()->IsReadOnly())
        return FPropParinte.FNVEng.ShowMessage(FPropParinte.RS().rsFisierReadOnly);
    if (!ferUsa.EsteFormaNereg()) return;
    const TPastreazaPozitiile pastreaza(ferUsa.ParinteComanda());
    const TLatura* latura = ferUsa.LaturaSelectata();
    // Unless opening 1 and a side of the outline are selected, the value is meant for the selected
    // bar, if there is one.
    if (ferUsa.OchiSel() != 1 || !latura) {
        if (ferUsa.BandouSelectatValid()) Leaga(CurbeazaBandoulSelectat(ferUsa, v));
    } else if (ferUsa.NrTotalOchiuri() == 1) {
        ferUsa.SetBoltaLaturaSelectata(v);
    } else {
        // The signed value is split into height and direction: -40 gives 40 and -1, 35 gives 35
        // and 1, and 0 gives 0 and 0.
        SchimbaLaturaSelectata(latura->P1(), std::abs(v), (v > 0) - (v < 0));
    }
}

// ---- Profiles ----

// Without a profile the list is empty.
TKSClientDataSet& TProprietatiFereastra::FiltreazaPentru(const TProfil* profil, TLatura* latura, TRama* rama,
                                                         TOchi* ochi) {
    const TFunctiiNV& functii = FPropParinte.FunctiiNV();
    if (profil)
        functii.SchimbaProfil_SeteazaFiltru(
            FcdsProfile, FcdsCulori, FPropParinte.FNVEng.TabConsDeb()->cdsSetariSeriiProfile, Culoare().Baza,
            functii.SchimbaProfil_FiltruProfil(*profil, latura, rama, ochi, true), &Fereastra());
    else
        Filtreaza(FcdsProfile, u"1=0"_s);
    // The same list is returned for each request, so the next call to a Filtreaza method changes
    // what an earlier caller still holds.
    return FcdsProfile;
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaPentruLatura(TRama* rama, TLatura* (TFormaNereg::*alege)() const) {
    // A missing ring, or one without a shape, leads to the empty list. Otherwise the member
    // pointer picks the side whose profile sets the filter.
    if (!rama || !rama->FN()) return FiltreazaPentru(nullptr, nullptr, nullptr, nullptr);
    TLatura* latura = (rama->FN()->*alege)();
    return FiltreazaPentru(&latura->FProfil, latura, rama, rama->FOchi.get());
}

// The index is one of the sorted bars, or negative.
TKSClientDataSet& TProprietatiFereastra::FiltreazaPentruBandou(int index) {
    const TBandouSort bandou = ElementSau(Fereastra().BandouriSort(), index);
    // A negative index, meaning that the window has no such bar, gives an entry without a bar and
    // so an empty list.
    return FiltreazaPentru(bandou.PImpLat ? &bandou.PImpLat->Profil : nullptr, nullptr, nullptr, bandou.Ochi);
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaProfileToc() {
    return FiltreazaPentruLatura(Fereastra().Toc(), &TFormaNereg::LaturaSus);
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaProfilePrag() {
    return FiltreazaPentruLatura(Fereastra().Toc(), &TFormaNereg::LaturaPrag);
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaProfileCercevea() {
    return FiltreazaPentruLatura(Fereastra().CcvCeaMaiMareSiActiva(), &TFormaNereg::LaturaSus);
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaProfileBandou() {
    return FiltreazaPentruBandou(Fereastra().iBandouriSort_PrimulBandou());
}

TKSClientDataSet& TProprietatiFereastra::FiltreazaProfileStulp() {
    return FiltreazaPentruBandou(Fereastra().iBandouriSort_PrimulStulp());
}

void TProprietatiFereastra::Pregateste(TSelectieSchimbareProfil& selectie, const TProfil& profil) {
    TBazaDateCDS& catalog = *FPropParinte.VarDefO().FTab;
    // The order matters: the series is set before its tables are handed over, and the selection is
    // initialised once it has both the tables and the present profile.
    catalog.SeteazaSerie(SerieProfile());
    selectie.SeteazaTabele(catalog.cdsProfile, catalog.cdsCulori, catalog.cdsImbinariColt, catalog.cdsCuloriPlc,
                           catalog.cdsCuloriApl);
    selectie.SeteazaAlteValori(profil, Fereastra());
    selectie.Initializeaza(true);
}

TArrayOfTProfilSimplu TProprietatiFereastra::GetProfiles(TTipProfilSimplu ATipProfil) {
    const TProfil* profil = Fereastra().PProfilDupaTipSimplu(ATipProfil);
    // A window without a profile of this type gives an empty result.
    if (!profil) return {};
    TSelectieSchimbareProfil selectie(&FPropParinte.FNVEng);
    Pregateste(selectie, *profil);
    return ProfileDinLista(selectie.FcdsProfilSel);
}

bool TProprietatiFereastra::SetProfil(const QString& ACod, const QString& AVarianta, TTipProfilSimplu ATipProfil) {
    TFereastraUsa& veche = Fereastra();
    const TProfil* profil = veche.PProfilDupaTipSimplu(ATipProfil);
    if (!profil) return false;
    const TSchimbare schimbare(FPropParinte, veche);
    TSelectieSchimbareProfil selectie(&FPropParinte.FNVEng);
    // Set before Pregateste, which initialises the selection.
    selectie.FPeToataFereastra = true;
    Pregateste(selectie, *profil);
    // Read before Locate moves the row; it is the old code in the label of the restore point.
    const QString codCurent = ValoareCampText(selectie.FcdsProfilSel, u"Cod_Mag"_s);
    if (!selectie.FcdsProfilSel.Locate(u"Cod_Mag;Varianta"_s, {ACod, AVarianta})) {
        FPropParinte.FNod->AddChild(
            FormateazaMesaj(FPropParinte.RS().rsNuExistaArticolulX, {ACod + u", "_s + AVarianta}));
        return false;
    }

    // Made once the wanted row is found, so an unknown profile leaves no step in the history.
    TPunctDeRevenire punct(veche, ACod + u"  "_s + codCurent);
    TFereastraUsa* noua = nullptr;
    try {
        if (!selectie.Finalizeaza()) {
            if (!selectie.MesajEroare().isEmpty()) FPropParinte.FNod->AddChild(selectie.MesajEroare());
            // The selection was refused and the window not rebuilt, so the step just added to the
            // history is taken out again.
            FPropParinte.UndoRedo().StergeUltimaFerUsaUndo();
            return false;
        }
        const TProfil ales = selectie.ProfilPeToataFereastra();
        noua = FPropParinte.FNVEng.SchimbCul()->SchimbareProfilFerUsa(&veche, FPropParinte.FNod, &ales);
    } catch (...) {
        // The restored window is bound before the exception goes on, so the properties do not stay
        // on a half-changed one.
        Leaga(punct.Revino());
        throw;
    }
    // A failed rebuild gives null: the restored window is bound and the result is false.
    Leaga(noua ? *noua : punct.Revino());
    return noua;
}
