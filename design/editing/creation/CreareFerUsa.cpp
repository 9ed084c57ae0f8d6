// The choices of a new window: series, sub-series, colour and glass, and what each of them brings along. The profile
// lists stand in CreareFerUsaProfile.cpp, the creation itself in CreareFerUsaAdaugare.cpp.
#include "design/editing/creation/CreareFerUsa.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Indici.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/FormePredefinite.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/data/Filter.h"

#include <QScopedValueRollback>

namespace {

// The order is binding: the texts are indexed by the enum value, and TipCreareFerUsa turns the
// place found back into that value.
const QString TexteTipuri[] = {u"Fereastra"_s, u"Usa"_s, u"UsaBalcon"_s}; // by TTipCreareFerUsa

// A window gives the panel it stands in, null if it stands alone; a panel gives itself. Anything
// else, null included, gives null.
TPanou* PanouDin(TObjComanda* obj) {
    if (const auto* fer = dynamic_cast<TFereastraUsa*>(obj)) return fer->FParintePanou;
    return dynamic_cast<TPanou*>(obj);
}

} // namespace

TCreareFerUsa::TCreareFerUsa(TNVEngine* engine) : FNVEng(*engine), FFunctiiNV(*engine->FunctiiNV()) {
    NV_CHECK(engine->SetariNV() && engine->TabConsDeb());
    CacheDate(FNVEng).OpenTable(FcdsSetariSeriiProfile, u"SetariSeriiProfile.cds"_s);
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtel);
    FFunctiiNV.SelProfil_CreazaTabelOtel(FcdsOtelPrag);

    // From here on, moving the cursor in a profile or steel list is what announces a new choice.
    // The handlers capture this object, so it has to stay at its address as long as the tables can
    // scroll.
    FcdsToc.AfterScroll = [this](TDataSet&) { DupaDerulareProfil(Toc()); };
    FcdsPrag.AfterScroll = [this](TDataSet&) { DupaDerulareProfil(Prag()); };
    FcdsOtel.AfterScroll = [this](TDataSet&) { DupaDerulareOtel(Toc()); };
    FcdsOtelPrag.AfterScroll = [this](TDataSet&) { DupaDerulareOtel(Prag()); };
}

TCreareFerUsa::~TCreareFerUsa() {
    FAnuleaza_TocPragAfterScroll = true;
    LasaTelemetrul();
    // The settings table was opened for the whole life of the editor, and changes made to it
    // meanwhile are written here.
    SalveazaDacaSaSchimbat(FNVEng, FcdsSetariSeriiProfile);
}

TTipCreareFerUsa TCreareFerUsa::TipCreareFerUsa(const QString& tipObj) {
    const auto* text = std::ranges::find(TexteTipuri, tipObj);
    // The match is exact, and an unknown text throws, so no type is assumed by default.
    if (text == std::end(TexteTipuri)) throw Exception(u"TCreareFerUsa.TipCreareFerUsa undefined TipObj parameter"_s);
    // The distance from the start of the array is the value: "Usa" lies at 1 and gives
    // TTipCreareFerUsa(1).
    return TTipCreareFerUsa(text - TexteTipuri);
}

// Call it before any other choice: setting a sub-series or a colour reads FComanda, which is null
// or stale until then. It first clears what an earlier creation left, then starts from the series
// of the selected panel, or of the order when no panel is concerned.
void TCreareFerUsa::SetariInitiale(TComandaCFU& comanda, TObjComanda* objSel, TTipCreareFerUsa tip,
                                   TDupaDerulare dupaDerulare) {
    FComanda = &comanda;
    FTipFerUsa = tip;
    FTipFerUsaStringRO = TexteTipuri[tip];
    FCotaScazuta = 0;
    FDimX = FDimY = 0;
    FDestinatie = FCodificare = FSetPrToc = QString();
    FSetPrTocGolAles = false;
    CoduriProfileAcceptate = CoduriProfileExcluse = FCuloriAcceptate = QString();
    FDupaDerulare = std::move(dupaDerulare);

    // Replaces the whole list, so a shape given through AdaugaFormaNereg must be added after this
    // call.
    FFormeNereg = ListaFormeNeregPredefinite(EsteUsa(), &FNVEng);
    TipSGToc = comanda.TipSGTocImplicita();
    TipSGCcv = comanda.TipSGCcvImplicita();
    FPanouSel = PanouDin(objSel);

    FAnuleaza_TocPragAfterScroll = false;
    // The tables are opened directly, since SetSerie would do nothing for the series already open
    // and would choose that series' default sub-series, while here the sub-series is known.
    DeschideTabeleSerie(FPanouSel ? FPanouSel->FSerieProfile : comanda.FSerieProfile);
    SetSubSerie(FPanouSel ? FPanouSel->FSubSerieProfile : comanda.FSubSerieProfile);
}

void TCreareFerUsa::SetInSetariInitiale(bool v) {
    FInSetariInitiale = v;
    // A colour replaced while the initial settings were being made is no longer worth a warning
    // once they are over.
    if (!v) FCuloareInlocuita.reset();
}

void TCreareFerUsa::SetNrBuc(int v) {
    // A refused value is dropped in silence and the old number stays. With a panel selected and
    // the setting off, 3 is ignored while 1 is accepted.
    if (FNVEng.SetariNV()->SetariDiverse_cbxPermiteFerMultipleInPanou || !FPanouSel || v <= 1) FNrBuc = v;
}

// Takes ownership and appends, so the new shape has the last index; CreazaTocul relies on this
// when it chooses NrFormeNereg() - 1.
void TCreareFerUsa::AdaugaFormaNereg(std::unique_ptr<TFormaNereg> forma) { FFormeNereg.push_back(std::move(forma)); }

TFormaNereg* TCreareFerUsa::FormeNereg(int index) const { return ElementulSauNimic(FFormeNereg, index); }

// ---- Series and sub-series ----

void TCreareFerUsa::SetSerie(const QString& v) {
    // Setting the same series again keeps the sub-series and everything chosen with it.
    if (v == FSerie) return;
    DeschideTabeleSerie(v);
    // The tables must already be those of the new series, because the sub-series is looked up
    // under FSerie and its colours in the lists just opened.
    SetSubSerie(FNVEng.VarNV()->SetariDate->ReadValStr(u"SubSerieImplicita"_s, v));
}

void TCreareFerUsa::DeschideTabeleSerie(const QString& serie) {
    // Asked for before FSerie changes, so an exception here leaves the old series name in place.
    const TTabeleSerie tabele = TTabeleSerie::Cere(FNVEng, serie);
    FSerie = serie;
    tabele.Deschide(FcdsProfile, u"Profile"_s);
    tabele.Deschide(FcdsCulori, u"Culori"_s);
    tabele.Deschide(FcdsCuloriApl, u"CuloriApl"_s);
    tabele.Deschide(FcdsCuloriPlc, u"CuloriPlc"_s);
    tabele.Deschide(FcdsImbColt, u"ImbinariColt"_s);
    tabele.Deschide(FcdsMontaj, u"Montaj"_s);
    tabele.Deschide(FcdsScurgere, u"Scurgere"_s);
    tabele.Deschide(FcdsSeturiPrToc, u"SeturiPrToc"_s);
    FcdsMontaj.SetIndexFieldNames(u"TipMontaj"_s);

    const QString dupaCod = u"Cod_Mag;Varianta"_s;
    const bool dupaDenumire =
        FNVEng.SetariNV()->MediuDeLucru_TipSortareProfileLaCreare == TTipSortareProfileLaCreare::Denumire;
    FcdsProfile.SetIndexFieldNames(dupaCod);
    // Frames and thresholds are two lists made from the same profiles, each with its own order:
    // the frames may be sorted by name if the user's setting says so, the thresholds go by code.
    CloneazaLista(FcdsToc, FcdsProfile, dupaDenumire ? u"Denumire"_s : dupaCod);
    CloneazaLista(FcdsPrag, FcdsProfile, dupaCod);
    // AlegeCuloareFeronerie searches in this one, so FcdsCulori can stay on the chosen base
    // colour.
    CloneazaLista(FcdsClonaCulori, FcdsCulori, {});
}

void TCreareFerUsa::SetSubSerie(const QString& v) {
    NV_CHECK(FComanda);
    // Besides testing that the sub-series exists, this puts the cursor on its record, from which
    // all the settings below are read. It throws before any of the choices in this method is
    // touched.
    if (!TComandaCFU::CautaSetariSerie(FcdsSetariSeriiProfile, FSerie, v))
        throw EDoNotSendException(FormateazaMesaj(FNVEng.RS()->rsSubSeriaXNuEsteExista, {FSerie + u", "_s + v}));
    const auto setare = [this](const QString& camp) { return CitesteCampText(FcdsSetariSeriiProfile, camp); };
    // Taken from the record found and not from the argument, so the table's own spelling is kept.
    FSubSerie = setare(u"SubSerie"_s);
    FSetPrTocGolAles = false;

    SetDenTermopan(setare(u"DenumireTermopan"_s));
    FTipMontaj = FNVEng.StrLists()->cdsMontajSerii_TipMontaj_ImplicitPtZonaOf(FSerie, setare(u"TIPMONTAJ"_s));
    CoduriProfileAcceptate = setare(u"CoduriProfileAcceptate"_s).trimmed();
    CoduriProfileExcluse = setare(u"CoduriProfileExcluse"_s).trimmed();
    FCuloriAcceptate = setare(u"CuloriAcceptate"_s).trimmed();
    FCulAplIntAcceptate = setare(u"CuloriAplIntAcceptate"_s);
    FCulAplExtAcceptate = setare(u"CuloriAplExtAcceptate"_s);
    FCulAplFltAcceptate = setare(u"CuloriAplFltAcceptate"_s);
    FGrupaFer = setare(u"GrupaFeronerie"_s);
    // These fields are marks: any text in them means yes, so even "0" would count as set.
    FPermiteImbTehnoHFL = !setare(u"PermiteImbTehnoHFL"_s).isEmpty();
    // A missing number reads as 0, and a number outside the enum falls back to ttbDescExtInToc.
    FTipInversareTocIntExt =
        MembruDinOrdinal<TTipInversareTocIntExt>(CitesteCampInt(FcdsSetariSeriiProfile, u"TipInversareTocIntExt"_s, 0))
            .value_or(ttbDescExtInToc);
    // Excluded by the setting, or because the series has no colours for it at all.
    FExcludePlacarea = !setare(u"ExcludePlacarea"_s).isEmpty() || FcdsCuloriPlc.IsEmpty();
    FDeschidereExterior = !setare(u"DeschidereExterior"_s).isEmpty();

    AlegeCuloareaSubSeriei(); // last, since it filters the profiles by all of the above
    TComandaCFU::CautaSetariSerie(*FComanda->FcdsSetariSeriiLoc, FSerie, FSubSerie);
    // Comes after the catalogue's defaults so that it can write over them. Outside the initial
    // settings, a sub-series chosen later keeps the catalogue's values.
    if (FInSetariInitiale) PreiaImpliciteleComenzii();
}

// Keeps the colour when the sub-series takes it as it is, else takes the default and notes a warning.
void TCreareFerUsa::AlegeCuloareaSubSeriei() {
    const TCuloareSimplu veche = FCuloare;
    const bool dePastrat = !veche.Baza.isEmpty() && CuloareOferibila(veche);
    if (dePastrat) SetCuloare(veche);
    // A colour that was offered can still be altered by SetCuloare, which drops the applied
    // colours that the chosen frame forbids. If the old colour had an inner one and the frame
    // allows none, the two differ here and the sub-series' complete default is taken instead of
    // the remainder.
    if (!dePastrat || FCuloare != veche) {
        const auto setare = [this](const QString& camp) { return CitesteCampText(FcdsSetariSeriiProfile, camp); };
        SetCuloare(
            {setare(u"CULOARE"_s), setare(u"CuloareAplInt"_s), setare(u"CuloareAplExt"_s), setare(u"CuloareAplFlt"_s)});
    }
    // The first colour after an empty one replaces nothing, so it raises no warning.
    if (!veche.Baza.isEmpty() && FCuloare != veche)
        FCuloareInlocuita = {veche.CuloareCompleta(), FCuloare.CuloareCompleta()};
}

bool TCreareFerUsa::CuloareOferibila(const TCuloareSimplu& culoare) {
    // Each part has its own list of accepted colours, though the three applied ones share a table.
    // The searches move the cursors and stop at the first refusal; SetCuloare puts FcdsCulori back
    // on the right colour afterwards.
    const QString zone = FNVEng.SetariNV()->ZoneOfertare();
    return LocateCuloareVizibila(FcdsCulori, culoare.Baza, FCuloriAcceptate, zone) &&
           LocateCuloareVizibila(FcdsCuloriApl, culoare.AplInt, FCulAplIntAcceptate, zone) &&
           LocateCuloareVizibila(FcdsCuloriApl, culoare.AplExt, FCulAplExtAcceptate, zone) &&
           LocateCuloareVizibila(FcdsCuloriApl, culoare.AplFlt, FCulAplFltAcceptate, zone);
}

// On the sub-series of the panel or the order, their choices count in place of the catalogue's.
void TCreareFerUsa::PreiaImpliciteleComenzii() {
    if (FPanouSel) {
        // Both names must agree. On another sub-series the method ends here, so the hardware group
        // and the drainage at its end also stay as they were.
        if (FSerie != FPanouSel->FSerieProfile || FSubSerie != FPanouSel->FSubSerieProfile) return;
        SetCuloare(FPanouSel->FCuloare);
        SetDenTermopan(FPanouSel->DenTermopanImplicit());
        // A window in a panel has no installation type of its own; the panel's holds for it.
        FTipMontaj.clear();
        FDestinatie = FPanouSel->Amplasare();
    } else {
        if (FSerie != FComanda->FSerieProfile || FSubSerie != FComanda->FSubSerieProfile) return;
        SetCuloare(FComanda->Culoare());
        SetDenTermopan(FComanda->DenTermopanImplicit());
        FTipMontaj = FComanda->TipMontaj();
    }
    FGrupaFer = FComanda->GrupaFeronerieImplicita();
    CodTipScurgere = FComanda->FCodTipScurgere;
    TipScurgere = FComanda->FTipScurgere;
}

// ---- Glass ----

void TCreareFerUsa::SetDenTermopan(const QString& v) {
    // Glass and fillings come from one lookup and are assigned together, so they cannot belong to
    // different glass.
    std::tie(FTermopan, FUmpluturi) = TermopanDinCatalog(FNVEng, v);
}

// ---- Colour ----

void TCreareFerUsa::SetCuloare(TCuloareSimplu v) {
    // Reads the profile the user picked, which has to be remembered before the lists are filtered
    // and their cursors move. During the initial settings, or when the user picked none, the
    // result is empty and the default is chosen.
    const auto alesDeUtilizator = [this](const TDataSet& lista, bool aAles) {
        if (FInSetariInitiale || !aAles) return TProfilAles();
        return TProfilAles{ValoareCampText(lista, u"Cod_Mag"_s), ValoareCampText(lista, u"Varianta"_s)};
    };
    const TProfilAles toc = alesDeUtilizator(FcdsToc, FPrTocSelDeUser);
    const TProfilAles prag = alesDeUtilizator(FcdsPrag, FPrPragSelDeUser);

    CompleteazaCuloareDupaTipCuloriApl(v, FcdsCulori, FcdsCuloriApl, FCulAplFltAcceptate, FCulAplExtAcceptate,
                                       FCulAplIntAcceptate);
    // FCuloareSelectata keeps the full selection, while FCuloare may lose applied colours further
    // down.
    FCuloare = FCuloareSelectata = v;
    FcdsCulori.Locate(u"Culoare"_s, v.Baza);
    // Reads the category from the current record, so the search for the base colour has to come
    // first.
    FiltruCuloare = u"CATEGORIECULOARE = "_s + TextInFiltru(ValoareCampText(FcdsCulori, u"CATEGORIECULOARE"_s));

    FiltreazaListele(true);
    // The choices saved above are handed in beside the filtered lists, so a profile picked by the
    // user can be found again.
    AlegeProfileleImplicite(toc, prag);
    // Called outright, since what depends on the profile must follow the new colour even when the
    // cursor has not moved.
    DupaDerulareProfil(Toc());
    DupaDerulareProfil(Prag());
    FPrTocSelDeUser = FPrPragSelDeUser = false;
    // Possible only now, because the permissions are read from the frame just chosen. The hardware
    // colour follows it, since it depends on the inner colour that is left.
    StergeCulorileAplicateNepermise();
    AlegeCuloareFeronerie();
}

void TCreareFerUsa::SetCuloareBaza(const QString& v) {
    SetCuloare({v, FCuloare.AplInt, FCuloare.AplExt, FCuloare.AplFlt});
}

void TCreareFerUsa::SetDeschidereExterior(bool v) {
    // Exchange returns the old value, so an unchanged setting costs no new filtering and leaves
    // the profiles alone.
    if (std::exchange(FDeschidereExterior, v) != v) SetCuloare(FCuloare); // filters the profiles again
}

void TCreareFerUsa::StergeCulorileAplicateNepermise() {
    if (!PermiteCulAplInt()) FCuloare.AplInt.clear();
    if (!PermiteCulAplExt()) FCuloare.AplExt.clear();
    if (!PermiteCulAplFlt()) FCuloare.AplFlt.clear();
}

void TCreareFerUsa::AlegeCuloareFeronerie() {
    const QString camp = u"CuloareFeronerie"_s;
    sCuloareFeronerie = FComanda->CuloareFeronerieImplicita();
    // The order's hardware colour holds only if the setting asks for one colour throughout and the
    // series knows it, among either its base or its applied colours.
    if (FNVEng.SetariNV()->SetariDiverse_cbxAceasiCulFerPeToataComanda &&
        (FcdsClonaCulori.Locate(camp, sCuloareFeronerie) || FcdsCuloriApl.Locate(camp, sCuloareFeronerie)))
        return;

    sCuloareFeronerie.clear();
    // The inner applied colour decides first. If it is not found, or its record names no hardware
    // colour, the base colour's is used, read from the record on which SetCuloare left FcdsCulori.
    if (FcdsCuloriApl.Locate(u"Culoare"_s, FCuloare.AplInt)) sCuloareFeronerie = CitesteCampText(FcdsCuloriApl, camp);
    if (sCuloareFeronerie.isEmpty()) sCuloareFeronerie = CitesteCampText(FcdsCulori, camp);
}

std::optional<TCreareFerUsa::TCuloareInlocuita> TCreareFerUsa::PreiaAvertismentCuloareInlocuita() {
    // The warning is handed out once: a second call returns nothing until another colour is
    // replaced.
    return std::exchange(FCuloareInlocuita, std::nullopt);
}

int TCreareFerUsa::CotaBuzaToc() const { return ValoareCampInt(FcdsToc, u"C_Buza"_s); }
// The three permissions belong to the frame under the cursor of FcdsToc and change when it moves;
// an empty field means no.
bool TCreareFerUsa::PermiteCulAplInt() const { return !ValoareCampText(FcdsToc, u"PermiteCulAplInt"_s).isEmpty(); }
bool TCreareFerUsa::PermiteCulAplExt() const { return !ValoareCampText(FcdsToc, u"PermiteCulAplExt"_s).isEmpty(); }
bool TCreareFerUsa::PermiteCulAplFlt() const { return !ValoareCampText(FcdsToc, u"PermiteCulAplFlt"_s).isEmpty(); }

// ---- In the user's language ----

TCuloareSimplu TCreareFerUsa::Culoare_Trad() const { return CuloareTradusa(FNVEng, FCuloare); }

// Translated names are turned back into the catalogue's before they are stored, since the searches
// and filters work with those.
void TCreareFerUsa::SetCuloare_Trad(const TCuloareSimplu& v) { SetCuloare(CuloareDinTraducere(FNVEng, v)); }

QString TCreareFerUsa::DenTermopan_Trad() const { return FNVEng.TradDate()->Traduce(ttTermopan, DenTermopan()); }

void TCreareFerUsa::SetDenTermopan_Trad(const QString& v) {
    // Goes through the setter so that the fillings change along with the glass.
    SetDenTermopan(FNVEng.TradDate()->TraduceInvers(ttTermopan, v));
}

QString TCreareFerUsa::GrupaFer_Trad() const { return FNVEng.TradDate()->Traduce(ttGrupeFeronerie, FGrupaFer); }

void TCreareFerUsa::SetGrupaFer_Trad(const QString& v) {
    FGrupaFer = FNVEng.TradDate()->TraduceInvers(ttGrupeFeronerie, v);
}

QString TCreareFerUsa::TipMontaj_Trad() const { return FNVEng.TradDate()->Traduce(ttMontaj, FTipMontaj); }
void TCreareFerUsa::SetTipMontaj_Trad(const QString& v) { FTipMontaj = FNVEng.TradDate()->TraduceInvers(ttMontaj, v); }
