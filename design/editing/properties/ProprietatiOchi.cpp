// The properties of an opening.
#include "design/editing/properties/ProprietatiOchi.h"

#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/Schimbare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/properties/Proprietati.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

const QString Cod = u"Cod"_s, Denumire = u"Denumire"_s, Varianta = u"Varianta"_s, CheieProfil = u"Cod_Mag;Varianta"_s;

// A refused set leaves the opening as it was.
bool PuneFeroneria(TOchi& ochi, const TFeronerie& v) {
    // SetFeronerie reports no result here, so a refusal is recognised by comparison. If the
    // opening holds A and B is asked for, still holding A means refused. Asking for A again counts
    // as accepted, although nothing changes.
    const TFeronerie veche = ochi.FFeronerie;
    ochi.SetFeronerie(v);
    return v == veche || ochi.FFeronerie != veche;
}

// Rounds to one decimal: 1234.56 is shown as 1234.6. The setters compare against this same
// rounding, so it must stay the one that Width and Height use.
double MarimeAfisata(double marime) { return RotunjesteLa(-1, marime); }

// A size typed as it is shown stands for the present one, which may have more decimals.
double MarimeCeruta(double v, double actuala) { return v == MarimeAfisata(actuala) ? actuala : v; }

} // namespace

// The columns have to be defined before the table is created. It has no rows until an opening is
// bound, when CompleteazaLacrimarele fills it.
TProprietatiOchi::TProprietatiOchi(TProprietati& Parent) : FPropParinte(Parent) {
    FcdsLacrimare.FieldDefs().Add(Cod, ftWideString, 30);
    FcdsLacrimare.FieldDefs().Add(Denumire, ftWideString, 60);
    FcdsLacrimare.FieldDefs().Add(Varianta, ftWideString, 50);
    FcdsLacrimare.CreateDataSet();
}

// Null only drops the binding: the order's selection and the drip table stay as they are. For an
// opening, the window is selected in the order and the drip choices are built again, so this also
// serves to rebind after a window has been replaced.
void TProprietatiOchi::SetOchi(TOchi* v) {
    FOchi = v;
    if (!v) return;
    v->ParinteComanda()->SetPozFereastraUsaSel(v->FParinteFereastraUsa->Pozitie());
    CompleteazaLacrimarele();
}

TOchi& TProprietatiOchi::Ochiul() const {
    NV_CHECK(FOchi);
    return *FOchi;
}

// An opening with its own sash holds its hardware itself. One lying inside a sash hands over to
// the opening around it, provided that one has a hardware table; otherwise it answers for itself.
// The result is null only when nothing is bound.
TOchi* TProprietatiOchi::OchiFERO() const {
    if (!FOchi || FOchi->EOchiCuCcv()) return FOchi;
    TOchi* alCercevelei = FOchi->RamaInCareEste()->FParinteOchi;
    return alCercevelei && alCercevelei->FcdsSetFer ? alCercevelei : FOchi;
}

// The opening whose sash gives group and brand; null outside sashes.
TOchi* TProprietatiOchi::OchiCuCcv() const {
    // Here the enclosing opening comes first, even when this one has a sash of its own; OchiFERO
    // asks in the opposite order. With a sash nested in another the two can therefore give
    // different openings.
    if (!FOchi) return nullptr;
    if (TOchi* alCercevelei = FOchi->RamaInCareEste()->FParinteOchi) return alCercevelei;
    return FOchi->EOchiCuCcv() ? FOchi : nullptr;
}

// ---- Size and glass ----

double TProprietatiOchi::Width() const { return MarimeAfisata(Ochiul().FWidth); }
double TProprietatiOchi::Height() const { return MarimeAfisata(Ochiul().FHeight); }

void TProprietatiOchi::SchimbaMarimea(const std::function<void(TComandaCFU&)>& schimba) {
    TFereastraUsa& ferUsa = *Ochiul().FParinteFereastraUsa;
    TComandaCFU& comanda = *ferUsa.ParinteComanda();
    // Created before the selection and the sizes change, and kept until the binding has been
    // renewed.
    const TSchimbare schimbare(FPropParinte, ferUsa);
    // The size setters of the order work on its selected window and opening, so both must be
    // selected before schimba runs.
    comanda.SetPozFereastraUsaSel(ferUsa.Pozitie());
    ferUsa.SetOchiSel(FOchi->FNrOchi); // instead of a selected bar
    schimba(comanda);
    // The opening is read again through the order and not through ferUsa, so the binding follows
    // whatever window and opening are selected after the change.
    SetOchi(comanda.FereastraUsaSelectata()->OchiSelectat());
}

// Writing back the value that was read changes nothing: with a width of 1234.56, 1234.6 is passed
// on as 1234.56, while 1234.5 is passed on as given. FOchi is still the old opening when the
// lambda reads it.
void TProprietatiOchi::SetWidth(double v) {
    SchimbaMarimea([&](TComandaCFU& comanda) { comanda.SetWidthOchiSel(MarimeCeruta(v, FOchi->FWidth)); });
}

void TProprietatiOchi::SetHeight(double v) {
    SchimbaMarimea([&](TComandaCFU& comanda) { comanda.SetHeightOchiSel(MarimeCeruta(v, FOchi->FHeight)); });
}

// Both sizes go through one call, so they make a single change and the window is not resized with
// only one of them new.
void TProprietatiOchi::SetWidthHeight(double AWidth, double AHeight) {
    SchimbaMarimea([&](TComandaCFU& comanda) {
        comanda.SetWidthHeightOchiSel(MarimeCeruta(AWidth, FOchi->FWidth), MarimeCeruta(AHeight, FOchi->FHeight));
    });
}

QString TProprietatiOchi::DenTermopan() const { return Ochiul().DenTermopan(); }

void TProprietatiOchi::SetDenTermopan(const QString& ADenTermopan, const std::function<void()>& APostExecute) {
    // A name without a glass unit in the catalogue yields no value, and the opening is then given
    // the empty unit. The callback runs after either branch and so sees the new glass; an
    // exception skips it.
    if (const auto termopan = TermopanDupaNume(FPropParinte.FNVEng, ADenTermopan))
        Ochiul().SchimbaTermopan(*termopan, DenTermopan());
    else
        Ochiul().SchimbaSimpluTermopan(TTermopan::Vid());
    if (APostExecute) APostExecute();
}

QString TProprietatiOchi::DenTermopan_Trad() const { return FPropParinte.TraduceDate(ttTermopan, DenTermopan()); }

void TProprietatiOchi::SetDenTermopan_Trad(const QString& ADenTermopan_Trad,
                                           const std::function<void()>& APostExecute) {
    SetDenTermopan(FPropParinte.TraduceDateInvers(ttTermopan, ADenTermopan_Trad), APostExecute);
}

// ---- Hardware ----

bool TProprietatiOchi::SchimbaFeroneria(const QString& obsUndo, const std::function<bool(TOchi&)>& schimba) {
    // All hardware writes of this class except the group and the handle pass through here. The
    // change is made on the opening that holds the hardware, while the binding stays with FOchi,
    // which may be another one inside its sash.
    TOchi* ochi = OchiFERO();
    if (!ochi) return false;
    TFereastraUsa& ferUsa = *ochi->FParinteFereastraUsa;
    const TPastreazaPozitiile pastreaza(ferUsa.ParinteComanda());
    // The restore point must precede schimba: both the way back after an exception and the removal
    // after a refusal count on it holding the earlier state.
    TPunctDeRevenire punct(ferUsa, obsUndo);
    bool acceptata = false;
    try {
        acceptata = schimba(*ochi);
    } catch (...) {
        SetOchi(punct.Revino().GetOchiDupaNr(FOchi->FNrOchi));
        // The caller still receives the exception, but by now the window is restored and the
        // binding moved to the opening of the same number.
        throw;
    }
    // Without this a refused change would leave a step in the history that undoes nothing.
    if (!acceptata) FPropParinte.UndoRedo().StergeUltimaFerUsaUndo(); // the opening is as it was
    // The window is built again only after an accepted change that asked for it; otherwise FOchi
    // remains the right opening and needs no rebinding.
    if (!acceptata || !ferUsa.FEsteNecesaraRecreareaFerestrei) return acceptata;
    ferUsa.SetOchiSelectat(FOchi); // the new window selects what lies there
    // A rebuilt window has its own openings, so the binding moves to the one selected there. When
    // null comes back the binding is kept, and the change still counts as accepted.
    if (const TFereastraUsa* noua = FPropParinte.FNVEng.SchimbCul()->SchimbareProfilFerUsa(&ferUsa, nullptr, nullptr))
        SetOchi(noua->OchiSelectat());
    return true;
}

// The dereference relies on OchiFERO returning an opening whenever FOchi is set.
TFeronerie TProprietatiOchi::Feronerie() const { return FOchi ? OchiFERO()->FFeronerie : TFeronerie(); }

// Serves as the note of the history step. The callers evaluate it before the change, so it names
// the hardware being replaced. Empty entries are kept: "a", "" and "b" give "a, , b".
QString TProprietatiOchi::TextFeronerie() const {
    const TFeronerie feronerie = Feronerie();
    return QStringList(feronerie.begin(), feronerie.end()).join(u", "_s);
}

void TProprietatiOchi::SetFeronerie(const TFeronerie& v) {
    SchimbaFeroneria(TextFeronerie(), [&](TOchi& ochi) { return PuneFeroneria(ochi, v); });
}

// Starts from the present hardware and replaces only entry 3, the name of the set, so that opening
// type and brand are carried over.
void TProprietatiOchi::SetSetFeronerie(const QString& v) {
    TFeronerie feronerie = Feronerie();
    feronerie[3] = v;
    SetFeronerie(feronerie);
}

QString TProprietatiOchi::SetFeronerie_Trad() const { return FPropParinte.TraduceDate(ttSetFeronerie, SetFeronerie()); }

void TProprietatiOchi::SetSetFeronerie_Trad(const QString& v) {
    SetSetFeronerie(FPropParinte.TraduceDateInvers(ttSetFeronerie, v));
}

QString TProprietatiOchi::MarcaFeronerie() const { return OchiCuCcv() ? OchiCuCcv()->OpeningMark() : QString(); }

void TProprietatiOchi::SetMarcaFeronerie(const QString& v) {
    // The brand goes into the copy first, because the default set is looked up from that copy.
    // Both are then put on the opening together, so a refusal leaves the old brand and the old set
    // in place.
    SchimbaFeroneria(TextFeronerie(), [&](TOchi& ochi) {
        TFeronerie feronerie = ochi.FFeronerie;
        feronerie[2] = v;
        feronerie[3] = FPropParinte.FunctiiNV().SetFeronerieImplicit(ochi, feronerie);
        return PuneFeroneria(ochi, feronerie);
    });
}

QString TProprietatiOchi::GrupaFeronerieImplicita() const {
    return OchiCuCcv() ? OchiCuCcv()->FGrupaFeronerie : QString();
}

void TProprietatiOchi::SetGrupaFeronerieImplicita(const QString& v) {
    TOchi* ochi = OchiCuCcv();
    // Outside sashes there is no group to write, and the call is ignored.
    if (!ochi) return;
    const TFereastraUsa& ferUsa = *ochi->FParinteFereastraUsa;
    const TSchimbare schimbare(FPropParinte, ferUsa);
    // A group that does not exist for the window's series and subseries is dropped silently,
    // leaving the present one.
    if (FPropParinte.ExistaGrupaFeronerie(v, ferUsa.FSerieProfile, ferUsa.FSubSerieProfile)) ochi->SetGrupaFeronerie(v);
}

QString TProprietatiOchi::GrupaFeronerieImplicita_Trad() const {
    return FPropParinte.TraduceDate(ttGrupeFeronerie, GrupaFeronerieImplicita());
}

void TProprietatiOchi::SetGrupaFeronerieImplicita_Trad(const QString& v) {
    SetGrupaFeronerieImplicita(FPropParinte.TraduceDateInvers(ttGrupeFeronerie, v));
}

// Measured from below and rounded to a whole number, so the value read may differ slightly from
// the one that the ring holds.
int TProprietatiOchi::HManerCcvInCareEste() const {
    return RoundSigur(Ochiul().RamaInCareEste()->InaltimeManer(cmDeJos));
}

void TProprietatiOchi::SetHManerCcvInCareEste(int v) {
    const TSchimbare schimbare(FPropParinte, *Ochiul().FParinteFereastraUsa);
    FPropParinte.PuneManerul(Ochiul().RamaInCareEste(), v);
}

QStringList TProprietatiOchi::CompleteazaGrupeFeronerie(bool ACuTraducere) const {
    // Groups need a sash, whereas brands are offered for any bound opening. Both lists depend only
    // on the series of the window.
    if (!OchiCuCcv()) return {};
    const TFereastraUsa& ferUsa = *FOchi->FParinteFereastraUsa;
    return FPropParinte.FunctiiNV().GrupeFeronerieLaSeria(ferUsa.FSerieProfile, ferUsa.FSubSerieProfile, true,
                                                          ACuTraducere);
}

// Unlike groups and brands, the sets depend on the opening itself, so the one that holds the
// hardware is asked.
TSeturiFeronerie TProprietatiOchi::CompleteazaSeturiFeronerie(bool ACuTraducere) const {
    return FOchi ? FPropParinte.FunctiiNV().SeturiFeronerieLaOchi(*OchiFERO(), ACuTraducere) : TSeturiFeronerie();
}

QStringList TProprietatiOchi::CompleteazaMarciFeronerie() const {
    if (!FOchi) return {};
    const TFereastraUsa& ferUsa = *FOchi->FParinteFereastraUsa;
    return FPropParinte.FunctiiNV().FurnizoriFeronerieLaSeria(ferUsa.FSerieProfile, ferUsa.FSubSerieProfile);
}

// ---- Optional hardware ----

QString TProprietatiOchi::OptionaleFer() const {
    // The stored text is split into a clean list and joined again, so callers get one code a line
    // whatever the layout of the stored text.
    return FOchi ? UnesteCuCRLF(ImparteTextInListaCurata(OchiFERO()->FOptionaleFer.Text())) : QString();
}

void TProprietatiOchi::SetOptionaleFer(const QString& v) {
    SchimbaFeroneria(FPropParinte.RS().rsOptFerUndo, [&](TOchi& ochi) { return PuneOptionalele(ochi, v); });
}

QString TProprietatiOchi::OptionaleFerEfective() const {
    return FOchi ? OchiFERO()->OptionaleFerEfective() : QString();
}

bool TProprietatiOchi::SchimbaActivPentruOptionale(bool AValue) {
    // With nothing bound, or with the leaf already in the wanted state, the answer is true and no
    // step enters the history. Only a real switch runs through SchimbaFeroneria, whose refusal
    // gives false.
    return !FOchi || OchiFERO()->FActiv == AValue || SchimbaFeroneria(FPropParinte.RS().rsOptFerUndo, [&](TOchi& ochi) {
        return ochi.SeteazaActivPentruOptionale(AValue);
    });
}

std::optional<TCatalogOptionaleFer> TProprietatiOchi::CompleteazaOptionaleFer() const {
    return FPropParinte.CompleteazaOptionaleFerOchi(OchiFERO());
}

// ---- Drip profile ----

void TProprietatiOchi::CompleteazaLacrimarele() {
    // Held until the return, the early ones included, so that controls bound to the table do not
    // follow each row while it is refilled.
    const TControlsLock controale(FcdsLacrimare);
    const auto adauga = [this](const TProfilSimplu& profil) {
        FcdsLacrimare.Append();
        ScrieCampText(FcdsLacrimare, Cod, profil.Cod);
        ScrieCampText(FcdsLacrimare, Varianta, profil.Varianta);
        ScrieCampText(FcdsLacrimare, Denumire, FPropParinte.TraduceDate(ttTabelProfile, profil.Denumire));
        FcdsLacrimare.Post();
    };
    FcdsLacrimare.EmptyDataSet();
    // The empty profile makes the row that stands for none. It goes in before any early return, so
    // there is always a row to choose, and SetLacrimar recognises it by its empty code.
    adauga({});
    const TRama* ccv = FOchi->FParinteRama;
    // Drip profiles are offered only when the ring around the opening itself lies in an opening,
    // which makes it a sash. In the frame the choice stays at none.
    if (!ccv || !ccv->FParinteOchi) return;

    const TFereastraUsa& ferUsa = *FOchi->FParinteFereastraUsa;
    TBazaDateCDS& catalog = FPropParinte.Catalog(ferUsa.FSerieProfile);
    TKSClientDataSet cercevele, toate, lacrimare;
    // Each clone has its own position and filter over the same rows, so searching and filtering
    // here moves neither the shared catalogue table nor the other two cursors.
    for (TKSClientDataSet* cursor : {&cercevele, &toate, &lacrimare}) CloneazaTabel(*cursor, catalog.cdsProfile);
    if (!toate.Active()) return;
    const TProfil& jos = *FOchi->PProfilJos();
    // The cursor must stand on the sash's bottom profile to be of use. When the catalogue lacks
    // that profile, null is passed in its place.
    const bool inCatalog = cercevele.Locate(CheieProfil, {jos.Cod, jos.Varianta});
    bool propus = false;
    FPropParinte.FunctiiNV().Ccv_SeteazaTabelLacrimarDupaCcv(
        *ccv->FParinteOchi, toate, inCatalog ? &cercevele : nullptr, lacrimare, catalog.cdsCulori, jos.CulBaza.Culoare,
        ferUsa.FTip, propus);
    for (const TProfilSimplu& profil : ProfileDinLista(lacrimare)) adauga(profil);
    // Puts the table on the drip profile that the sash has now; if it is not among the choices, on
    // the row for none. The current row matters, because SetLacrimar applies it.
    if (!FcdsLacrimare.Locate(u"Cod;Varianta"_s, {ccv->FProfilLacrimar.Cod, ccv->FProfilLacrimar.Varianta}))
        FcdsLacrimare.First();
}

void TProprietatiOchi::SetLacrimar() {
    TRama* rama = Ochiul().FParinteRama;
    if (!rama) return;
    TProfil profil;
    profil.Reset();
    // With the row for none the profile stays as Reset left it, and the last line then puts this
    // blank profile on the ring, which removes the drip profile.
    if (const QString cod = ValoareCampText(FcdsLacrimare, Cod); !cod.isEmpty()) {
        TFereastraUsa& ferUsa = *FOchi->FParinteFereastraUsa;
        TBazaDateCDS& catalog = FPropParinte.Catalog(ferUsa.FSerieProfile);
        const QString varianta = ValoareCampText(FcdsLacrimare, Varianta),
                      categorie = rama->PProfilSt()->CulBaza.CategorieCuloare;
        // A row in the colour category of the ring's left profile is preferred. If the code and
        // variant exist only in another category, the second search takes that row. When both fail
        // the ring keeps its drip profile.
        if (!catalog.cdsProfile.Locate(CheieProfil + u";CategorieCuloare"_s, {cod, varianta, categorie}) &&
            !catalog.cdsProfile.Locate(CheieProfil, {cod, varianta}))
            return;
        // Reads the current row of the catalogue table, so it has to follow a successful search
        // with no other move in between.
        FPropParinte.FunctiiNV().ExtrageProfilLacrimarDinTabel(profil, catalog.cdsProfile, catalog.cdsCulori,
                                                               catalog.cdsCuloriApl, ferUsa,
                                                               CuloareSimpluDinProfil(*rama->PProfilJos()), categorie);
    }
    rama->SetProfilLacrimar(profil);
}
