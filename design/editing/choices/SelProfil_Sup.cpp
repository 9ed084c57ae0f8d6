// The choice of an additional profile: its candidates, their filter, and the record that follows every move.
#include "design/editing/choices/SelProfil_Sup.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/engine/Necesar.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

#include <QScopedValueRollback>

namespace {

// Couples two lists, the frame extensions and the steels of the current one, so that the edited
// profile follows them. A move among the extensions refills the steels, the steels then move, and
// that move writes the profile through CompleteazaProfilul. Initializeaza holds this writing back
// while it fills and positions the lists, so that opening the choice does not change a profile
// that already has a code. The catalogue tables belong to the engine, and their filters are lifted
// when the choice ends.
const QString Cod_Mag = u"Cod_Mag"_s, DenumireTrs = u"DenumireTrs"_s, CoduriTocPermise = u"CoduriTocPermise"_s;

QString FiltruAdausuri() { return ConditieIN(u"Tip_Profil"_s, {u"AdausToc"_s, u"TipAdausToc"_s}); }

} // namespace

TSelProfil_Sup::TSelProfil_Sup(TNVEngine* engine)
    : FNVEng(*engine), FFunctiiNV(*engine->FunctiiNV()), FTab(Necesar(engine->TabConsDeb())) {
    // The steel table gets its structure before the handlers are attached.
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtel);
    FcdsPrSup.AfterScroll = [this](TDataSet&) { cdsPrSupAfterScroll(); };
    FcdsOtel.AfterScroll = [this](TDataSet&) { cdsOtelAfterScroll(); };
}

TSelProfil_Sup::~TSelProfil_Sup() {
    for (TDataSet* tabel : {&FTab.cdsSeriiProfile, &FTab.cdsProfile, &FTab.cdsCulori, &FTab.cdsCuloriApl,
                            &FTab.cdsCuloriPlc, &FTab.cdsSetariSeriiProfile})
        if (tabel->Filtered()) tabel->SetFiltered(false);
}

void TSelProfil_Sup::Initializeaza(TProfilSupLatura& APrSup, TProfileSupLatura& AProfileSup,
                                   TPozitieProfilSDSJ PozProfil, bool AProfilNou, TApeluri apeluri) {
    // Both flags hold only during this call. Later moves write the profile, and a new profile is
    // from then on treated like any other.
    const QScopedValueRollback initializare(FswInitializare, true), nou(FswProfilNou, AProfilNou);
    FPrSup = &APrSup;
    FObjParinte = AProfileSup.FParinteObj;
    FApeluri = std::move(apeluri);

    FTab.SeteazaSerie(FObjParinte->FSerieProfile, {tabProfile, tabCulori, tabCuloriPlc, tabCuloriApl});
    CopiazaCandidatii(*AProfileSup.FLatura);
    CitesteSetarileSubSeriei();
    const TProfil& profil = APrSup.FProfil;
    SetCuloare(profil.CulBaza.Culoare.isEmpty() ? FObjParinte->FCuloare : CuloareSimpluDinProfil(profil));
    // Moves write nothing at this point, so a profile without a code has to be filled explicitly
    // from the current candidate.
    if (profil.Cod.isEmpty()) CompleteazaProfilul();
    NumesteCapetele(*AProfileSup.FLatura, PozProfil);
    if (FApeluri.DupaInitializare) FApeluri.DupaInitializare();
}

void TSelProfil_Sup::CopiazaCandidatii(const TLatura& latura) {
    // Without this, each step of the loop below would refill the steels.
    const QScopedValueRollback faraDerulare(FcdsPrSup.AfterScroll, {});
    const TControlsLock controale(FcdsPrSup);
    FcdsPrSup.ResetezaToateFiltrele();
    FcdsPrSup.SetFiltered(false);
    FcdsPrSup.SetIndexFieldNames({});

    TKSClientDataSet adausuri;
    // The filter goes on a cursor of its own, so that the engine's profile table keeps its rows
    // for the steels.
    adausuri.CloneCursor(FTab.cdsProfile, true);
    Filtreaza(adausuri, FiltruAdausuri());
    CopiazaStructuraSiDate(FcdsPrSup, adausuri);
    AdaugaCampInCDS(FcdsPrSup, DenumireTrs, ftWideString, adausuri.FieldByName(u"Denumire"_s).Size());
    TField &denumire = FcdsPrSup.FieldByName(u"Denumire"_s), &tradusa = FcdsPrSup.FieldByName(DenumireTrs);
    for (FcdsPrSup.First(); !FcdsPrSup.Eof(); FcdsPrSup.Next()) {
        FcdsPrSup.Edit();
        // A translation can be longer than the original name, whose size the field has, so it is
        // cut to fit.
        tradusa.SetAsString(FNVEng.TradDate()->Traduce(ttTabelProfile, denumire.AsString()).left(tradusa.Size()));
        FcdsPrSup.Post();
    }
    // Sorted only now: with this index set during the loop, each Post could move the record and
    // make the loop skip or repeat some.
    FcdsPrSup.SetIndexFieldNames(DenumireTrs);
    // The list of permitted frames restricts the choice only when the parent is a window; on other
    // parents every extension stays.
    if (FcdsPrSup.FindField(CoduriTocPermise) && dynamic_cast<TFereastraUsa*>(FObjParinte))
        FcdsPrSup.AdaugaLaFiltruListaCRLF({CoduriTocPermise, latura.FProfil.Cod, u"<"_s, u">"_s});
}

void TSelProfil_Sup::CitesteSetarileSubSeriei() {
    FTab.RedeschideTabele(false, {tabSetariSeriiProfile});
    TDataSet& setari = FTab.cdsSetariSeriiProfile;
    const bool gasite =
        setari.Locate(u"SERIEPROFILE;SubSerie"_s, {FObjParinte->FSerieProfile, FObjParinte->FSubSerieProfile});
    // The lists of accepted and excluded codes count for extensions only if the sub-series says
    // so, while the accepted colours count whenever its row exists. What does not count is left
    // empty.
    const bool siLaAdausuri = gasite && CitesteCampBool(setari, u"CoduriPrAccept_AdausToc"_s, false);
    const auto lista = [&](bool conteaza, const QString& camp) {
        return conteaza ? CitesteCampText(setari, camp).trimmed() : QString();
    };
    CoduriProfileAcceptate = lista(siLaAdausuri, u"CoduriProfileAcceptate"_s);
    CoduriProfileExcluse = lista(siLaAdausuri, u"CoduriProfileExcluse"_s);
    FCuloriAcceptate = lista(gasite, u"CuloriAcceptate"_s);
}

void TSelProfil_Sup::NumesteCapetele(const TLatura& latura, TPozitieProfilSDSJ pozitie) {
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    const bool verticala = pozitie == ppSt || pozitie == ppDr;
    FlblCota1 = u"mm "_s + (verticala ? rs.rsSus : rs.rsStanga);
    FlblCota2 = u"mm "_s + (verticala ? rs.rsJos : rs.rsDreapta);
    // Cota1 belongs to the end where the side starts. A bottom side from X = 1000 to X = 0 starts
    // at the right, so the two names change places.
    if (verticala ? latura.P2().Y < latura.P1().Y : latura.P2().X < latura.P1().X) FlblCota1.swap(FlblCota2);
}

// The lists make one move, back to the profile: the rows that the filter passes over must not be written into it.
void TSelProfil_Sup::SetCuloare(const TCuloareSimplu& culoare) {
    FCuloare = culoare;
    // A copy, since the move that ends CaOSinguraMiscare may already write FPrSup with another
    // steel, while the search below needs the old one.
    const TProfil profil = FPrSup->FProfil;
    bool gasit = false;
    CaOSinguraMiscare(FcdsPrSup, [&] {
        FiltreazaCandidatii();
        // The exact variant is preferred; failing that, any candidate with the same code will do.
        gasit = FcdsPrSup.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta}) ||
                FcdsPrSup.Locate(Cod_Mag, profil.Cod);
    });
    // The steel with the same index goes first, then any with its code. If the profile is not
    // among the candidates, the steels stay where filling left them.
    if (gasit && !FcdsOtel.Locate(u"Cod_Mag;swIx"_s, {profil.CodOtel, profil.swIx}))
        FcdsOtel.Locate(Cod_Mag, profil.CodOtel);
}

void TSelProfil_Sup::FiltreazaCandidatii() {
    const auto aplica = [this](const QString& filtru) {
        // The user interface may set the text in its own way, but the filter is switched on here
        // in both cases.
        FApeluri.Filtreaza ? FApeluri.Filtreaza(filtru) : FcdsPrSup.SetFilter(filtru);
        FcdsPrSup.SetFiltered(true);
    };
    const bool cunoscuta = FTab.cdsCulori.Locate(u"Culoare"_s, FCuloare.Baza);
    QString filtru = FiltruAdausuri();
    AdaugaConditieAND(filtru, ConditieCategorieCuloare(
                                  cunoscuta ? ValoareCampText(FTab.cdsCulori, u"CategorieCuloare"_s) : QString()));
    AdaugaConditieAND(filtru, FFunctiiNV.FiltruProfileExVizualizare(FObjParinte->FTip));
    // Applied before the sub-series lists are looked at, since CreazaFiltruExSubSerie is given the
    // candidates and should meet them already narrowed down.
    aplica(filtru);
    if (CoduriProfileAcceptate.isEmpty() && CoduriProfileExcluse.isEmpty()) return;
    aplica(CombinaConditiiAND(
        filtru, FFunctiiNV.CreazaFiltruExSubSerie(FcdsPrSup, CoduriProfileAcceptate, CoduriProfileExcluse)));
}

// Filling the steels moves them once, also when there are none, which writes the profile.
void TSelProfil_Sup::cdsPrSupAfterScroll() {
    FFunctiiNV.SelProfil_CompleteazaTabelOtel(FcdsOtel, FTab.cdsProfile, FcdsPrSup, FCuloare, FObjParinte->FTip);
    if (FApeluri.DupaDerulare) FApeluri.DupaDerulare();
}

void TSelProfil_Sup::cdsOtelAfterScroll() {
    if (!FswInitializare) CompleteazaProfilul();
}

void TSelProfil_Sup::CompleteazaProfilul() {
    // Without candidates the profile keeps what it had.
    if (FcdsPrSup.IsEmpty()) return;
    TProfil& profil = FPrSup->FProfil;
    const QString codVechi = profil.Cod;
    // The extraction is handed whole tables, so they have to stand on the right colours first.
    FTab.cdsCulori.Locate(u"Culoare"_s, FCuloare.Baza);
    if (FTab.cdsCuloriPlc.Active()) FTab.cdsCuloriPlc.Locate(u"Culoare"_s, FObjParinte->CuloarePlc());
    FFunctiiNV.ExtrageProfilDinTabel(
        profil, ppNu, FcdsPrSup, {&FTab.cdsCulori, &FTab.cdsCuloriApl, &FTab.cdsCuloriPlc, &FcdsOtel},
        {FCuloare, FObjParinte->CuloarePlc(), FObjParinte->CuloarePlcObs()}, FObjParinte->FSerieProfile, nullptr, {});
    // A new profile or another code takes the delivery from the catalogue. Moving from A to B
    // resets it, while choosing another steel for A keeps what the user set.
    const bool dupaCatalog = FswProfilNou || profil.Cod != codVechi;
    SetLivrarePeFer(dupaCatalog ? !CitesteCampText(FcdsPrSup, u"LivrarePeFer"_s).isEmpty() : FPrSup->FLivrarePeFer);
}

void TSelProfil_Sup::SetLivrarePeFer(bool v) {
    // Both the catalogue's value and the user's pass through here, so with that setting a profile
    // on a panel cannot be marked as delivered mounted.
    const bool nemontat =
        FNVEng.SetariNV()->CreareImpl_cbxProfileSupPanouNemontatePeFer && dynamic_cast<TPanou*>(FObjParinte);
    FPrSup->FLivrarePeFer = v && !nemontat;
}

QString TSelProfil_Sup::ListaCotaTotal() const { return FFunctiiNV.ListaCotaTotal(FcdsPrSup); }
