// Builds the engine's pick lists from the message catalogue, the catalogue tables and the local database.
#include "design/localdb/settings/StringLists.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/NVLog.h"

// Fills the text lists and per-series datasets that the rest of the engine chooses from.
// RefaceToateListele drives the refresh: fixed keyword lists first, then lists read from catalogue
// tables through one reused dataset, then the profile series. For a series, seven tables are
// copied into a TListeSerii, which ListeSerie creates on first use and keeps under the series
// name. The later queries on mounting types and dowels work on those copies and move their
// cursors, so they need the refresh to have run. The logo and IntInc lists are filled apart from
// it, from datasets handed in by the caller.
struct TStringLists::TListeSerii {
    TKSClientDataSet cdsMontaj, cdsCulori, cdsCuloriPlc, cdsCuloriApl, cdsSipciG, cdsTipGarnituriCcv, cdsScurgere;
};

namespace {

using RS = TNVTrsStringsV2;

// Pointers to members, so the same table serves whichever language FRS holds at run time. The
// order here has no effect, because RefaceListaTipProfileRO sorts the names. A type left out of
// this table does not reach ListaTipProfile.
constexpr QString RS::*TipuriDeProfil[] = {&RS::vtpAccesoriu,
                                           &RS::vtpToc,
                                           &RS::vtpCercevea,
                                           &RS::vtpCerceveaExt,
                                           &RS::vtpCerceveaBandou,
                                           &RS::vtpCerceveaFaraBg,
                                           &RS::vtpCerceveaExtFaraBg,
                                           &RS::vtpCerceveaInversor,
                                           &RS::vtpStulp,
                                           &RS::vtpTipStulp,
                                           &RS::vtpBandou,
                                           &RS::vtpBandouC,
                                           &RS::vtpBandouT,
                                           &RS::vtpBandouCFaraBg,
                                           &RS::vtpTipBandou,
                                           &RS::vtpSprosT,
                                           &RS::vtpSprosT_C,
                                           &RS::vtpImbinare,
                                           &RS::vtpImbinare90,
                                           &RS::vtpImbinare135,
                                           &RS::vtpImbinareVar,
                                           &RS::vtpElementImbinare,
                                           &RS::vtpTipImbinare,
                                           &RS::vtpPrag,
                                           &RS::vtpPragAuto,
                                           &RS::vtpPragNul,
                                           &RS::vtpOtel,
                                           &RS::vtpSipca,
                                           &RS::vtpPrSupSipca,
                                           &RS::vtpLacrimar,
                                           &RS::vtpAdausToc,
                                           &RS::vtpTipAdausToc,
                                           &RS::vtpProfilAuxiliar,
                                           &RS::vtpProfilPlacare,
                                           &RS::vtpSpros};

// The word lists are split at single spaces, so a keyword cannot contain a space, and a doubled
// space would add an empty entry.
const QString ArticoleDeFeronerie =
    u"Maner Cremon CasetaManer MecanismStulp Broasca BalamaUsa Blocator Butuc TijaCremon PinPeTija"_s;
const QString UnitatiDeMasura = u"m ml mp mc buc per set ex tabel functii script km kg g"_s;
const QString Materiale = u"Otel Aluminiu Lemn PVC"_s;
// A code added here also needs two catalogue texts, found by name: OBD takes its translated code
// from rsOBD and its description from rsDenOBD.
const QString Deschideri = u"OBD OBS OD OS BJOS BSUS GLTN GLTNJ CBD CBS CRD CRS CD CS CF PVT PVTVS PVTVD PRLL"_s;
// The same openings with left and right merged: a pair ending in D and S becomes one code ending
// in X, as OBD and OBS become OBX, and PVTVS and PVTVD become PVTVX. Codes without a side stay as
// they are, so the 19 codes above shrink to 13 here.
const QString DeschideriStDrX = u"OBX OX BJOS BSUS GLTN GLTNJ CBX CRX CX CF PVT PVTVX PRLL"_s;

const QString Denumire = u"Denumire"_s, Ordine = u"Ordine"_s, ZoneOf = u"ZoneOf"_s, TipMontaj = u"TipMontaj"_s,
              SerieProfile = u"SerieProfile"_s;

// Makes sorting and searching go by exact character codes. The lists hold stored keywords, so
// their order and matches must not change with the user's locale or with letter case.
void ComparaDupaCoduri(TStringList& lista) {
    lista.SetCaseSensitive(true);
    lista.SetUseLocale(false);
}

// An empty line, then the words.
void Umple(TStringList& lista, const QString& cuvinte) {
    lista.Clear();
    lista.Add({});
    lista.AddStrings(cuvinte.split(u' '));
}

// Fills three parallel columns: index i in CodRO, CodTradus and Den is the same opening. Sorting
// or filtering one column alone would break that link. Unlike the keyword lists, these get no
// empty first line.
void Umple(TListaDeschideri& lista, const QString& coduri, const TNVTrsStringsV2& texte) {
    for (TStringList* coloana : {&lista.CodRO, &lista.CodTradus, &lista.Den}) coloana->Clear();
    for (const QString& cod : coduri.split(u' ')) {
        lista.CodRO.Add(cod);
        lista.CodTradus.Add(texte.Text(u"rs"_s + cod));
        lista.Den.Add(texte.Text(u"rsDen"_s + cod));
    }
}

// Returns whether the dataset is open afterwards.
bool Deschide(TDataSet& ds) {
    // A failed open is logged and not passed on, so one bad table does not stop the refresh of the
    // others. The answer comes from Active, which also covers a dataset that was open already.
    try {
        ds.Open();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
    return ds.Active();
}

// An empty filter text means all rows, so filtering is switched off along with it.
void Filtreaza(TDataSet& ds, const QString& filtru) {
    ds.SetFilter(filtru);
    ds.SetFiltered(!filtru.isEmpty());
}

void UmpleCuDenumiri(TStringList& lista, TDataSet& ds) {
    // When the dataset cannot be opened, the list keeps its earlier contents, because Clear comes
    // after this check. Most of the table readers below follow the same order.
    if (!Deschide(ds)) return;
    lista.Clear();
    // The field object follows the cursor, so it is fetched once and gives the value of the
    // current row on each pass.
    const TField& denumire = ds.FieldByName(Denumire);
    for (ds.First(); !ds.Eof(); ds.Next()) lista.Add(denumire.AsString());
}

// The copy holds all rows, and shows those of the zones if the table has any.
void CopiazaTabelulSeriei(TKSClientDataSet& copie, TClientDataSet& sursa, const QString& filtruZone = {}) {
    // If the source does not open, the copy keeps the rows and the filter it had.
    if (!Deschide(sursa)) return;
    // The old filter goes first, since the new table may lack the ZoneOf column. If it does, the
    // check below leaves the copy unfiltered.
    Filtreaza(copie, {});
    CopiazaDateCDS(copie, sursa);
    if (copie.FindField(ZoneOf)) Filtreaza(copie, filtruZone);
}

// Lends one dataset for one catalogue table after another.
class TCititorDeTabele {
public:
    explicit TCititorDeTabele(TFolderCache& cache) : FCache(cache) {}

    // Every call returns the same dataset with new contents. A caller must finish with one table
    // before asking for the next, and must not keep a reference expecting the earlier rows.
    TKSClientDataSet& Tabel(const QString& fisier) {
        FCache.OpenTable(Golit(), fisier);
        return FTabel;
    }
    TKSClientDataSet& Valute() {
        FCache.OpenTableValuta(Golit());
        return FTabel;
    }

private:
    // Drops what the last reader left behind. An index such as Ordine or a zone filter could name
    // a column that the next table does not have, so both are cleared before the cache loads it.
    TKSClientDataSet& Golit() {
        FTabel.Close();
        FTabel.ClearTableInfo();
        FTabel.SetIndexFieldNames({});
        Filtreaza(FTabel, {});
        return FTabel;
    }

    // Held by reference, so the cache must outlive the reader.
    TFolderCache& FCache;
    TKSClientDataSet FTabel;
};

} // namespace

TStringLists::TStringLists(TNVEngine* NVEng, const TNVTrsStringsV2* RString) : FNVEng(NVEng), FRS(RString) {
    // Gives the keyword and name lists the exact comparison before anything is added. The lookups
    // in this class, such as IndexOf on the offered series, depend on it.
    for (TStringList* lista : {&ListaTipProfile, &ListaTipArtFero, &ListaUM, &ListaMateriale, &ListaValute,
                               &ListaFurnizoriFer, &ListaDenSeriiProfile, &ListaDenSeriiProfileOfertare,
                               &ListaDenSeriiProfileOfertareLite, &ListaFiltru1SeriiProfileOfertare, &ListaTermopane,
                               &ListaSetAdausuri, &ListaSetAdausuriOfertare, &ListaGrupeAcc, &ListaLogo, &ListaIntInc})
        ComparaDupaCoduri(*lista);
    for (TListaDeschideri* lista : {&ListaDeschideri, &ListaDeschideriStDrX})
        for (TStringList* coloana : {&lista->CodRO, &lista->CodTradus, &lista->Den}) ComparaDupaCoduri(*coloana);
    // Set after the comparison rules, so the list is ordered by them from its first item.
    // RefaceListaGrupeAccesorii relies on this and does not call Sort.
    ListaGrupeAcc.SetSorted(true);

    // Ties the name of a code field to the list that describes its codes. The addresses of member
    // lists are handed over, so they hold for this object and not for a copy of it.
    ListeCodDen_.Add(u"DZ_COD"_s, &ListaCodDen_DepozitZonal);
    ListeCodDen_.Add(u"CP_COD"_s, &ListaCodDen_CentruProductie);
    ListeCodDen_.Add(u"FT_COD"_s, &ListaCodDen_FurnizorTermopan);
    ListeCodDen_.Add(u"DIV1_COD"_s, &ListaCodDen_ListaDiverse1);
    ListeCodDen_.Add(u"LABEL_COD"_s, &ListaCodDen_LabelType);
    // This list is set up with its own code column, and its visible rows are given by a filter
    // expression in place of a column name. It is not entered in ListeCodDen_ here.
    ListaCodDen_StraturiTermV.SetCampCod(u"Cod_Mag"_s);
    ListaCodDen_StraturiTermV.SetCampVizibil({});
    ListaCodDen_StraturiTermV.SetFiltruVizibil(u"Vizibil='V'"_s);
}

// Defined here because TListeSerii is complete only in this source file, and destroying the
// unique_ptr entries needs the complete type.
TStringLists::~TStringLists() = default;

void TStringLists::RefaceToateListele(TFolderCache& DataCache, const QString& FiltruZoneOf,
                                      const TZoneOfertareOK& ZoneOfertareOK) {
    RefaceListaTipProfileRO();
    RefaceListaTipArtFeroRO();
    RefaceListaUM_RO();
    RefaceListaMateriale();
    RefaceListaDeschideri();

    // One dataset serves all the calls below. Each statement loads a table and uses it up before
    // the next one replaces it, so these calls cannot be nested or have their results stored.
    TCititorDeTabele catalog(DataCache);
    RefaceListaValute(catalog.Valute());
    RefaceListaTermopane(catalog.Tabel(u"TipuriUmplutura.cds"_s));
    ListaCodDen_StraturiTermV.RefaceListaCodDen(catalog.Tabel(u"Umpluturi.cds"_s));
    RefaceListaSetAdausuri(catalog.Tabel(u"Serii.cds"_s), FiltruZoneOf);
    RefaceListaFurnizoriFer(catalog.Tabel(u"FurnizorFeronerie.cds"_s));
    RefaceListaGrupeAccesorii(catalog.Tabel(u"Accesorii.cds"_s), ZoneOfertareOK);
    RefaceToateListeleSeriilor(DataCache, FiltruZoneOf);
}

// ---- Fixed lists -----------------------------------------------------------------------------------------------------

// The stored keywords, in the order of their names in the user's language.
void TStringLists::RefaceListaTipProfileRO() {
    QStringList traduse;
    for (const auto tip : TipuriDeProfil) traduse << FRS->*tip;
    // Sorting is done on the translated names, which are then turned back into stored keywords.
    // The way back starts from the name alone, so two types with the same name in a language would
    // come out as the same keyword.
    traduse.sort();
    ListaTipProfile.Clear();
    ListaTipProfile.Add({});
    for (const QString& tradus : traduse) ListaTipProfile.Add(FRS->TraduceTipProfilInRO(tradus, true));
}

void TStringLists::RefaceListaTipArtFeroRO() {
    Umple(ListaTipArtFero, ArticoleDeFeronerie);
    // The empty line added by Umple stays on top, because an empty string sorts before any other.
    ListaTipArtFero.Sort();
}

void TStringLists::RefaceListaUM_RO() {
    Umple(ListaUM, UnitatiDeMasura);
    // After sorting, the list runs: empty, buc, ex, functii, g, kg, km, m, mc, ml, mp, per,
    // script, set, tabel.
    ListaUM.Sort();
}

// Not sorted: the materials stay in the order of the constant, after the empty line.
void TStringLists::RefaceListaMateriale() { Umple(ListaMateriale, Materiale); }

void TStringLists::RefaceListaDeschideri() {
    Umple(ListaDeschideri, Deschideri, *FRS);
    Umple(ListaDeschideriStDrX, DeschideriStDrX, *FRS);
}

// ---- Lists from tables -----------------------------------------------------------------------------------------------

void TStringLists::RefaceListaValute(TDataSet& ds) {
    // Both lists are cleared before the open check, so a failed open leaves them empty together
    // and no old rate survives beside a missing name.
    ListaValute.Clear();
    ListaValoriValute.clear();
    if (!Deschide(ds)) return;
    ds.SetIndexFieldNames(Ordine);
    const TField &denumire = ds.FieldByName(Denumire), &valoare = ds.FieldByName(u"Valoare"_s);
    // A row adds one entry to each list, so the value at index i belongs to the currency at index
    // i.
    for (ds.First(); !ds.Eof(); ds.Next()) {
        ListaValute.Add(denumire.AsString());
        ListaValoriValute.push_back(valoare.AsFloat());
    }
}

void TStringLists::RefaceListaTermopane(TDataSet& ds) {
    if (!Deschide(ds)) return;
    ListaTermopane.Clear();
    // Any text in Ascuns hides the row; its content does not matter.
    const TField &denumire = ds.FieldByName(Denumire), &ascuns = ds.FieldByName(u"Ascuns"_s);
    for (ds.First(); !ds.Eof(); ds.Next())
        if (ascuns.AsString().isEmpty()) ListaTermopane.Add(denumire.AsString());
}

void TStringLists::RefaceListaFurnizoriFer(TDataSet& ds) {
    if (!Deschide(ds)) return;
    ListaFurnizoriFer.Clear();
    // Created before the index is changed and given a name so that it lives until the function
    // returns. An unnamed temporary would end on this line.
    const TPastreazaVedere vedere(ds, false);
    // Ordine is optional in this table; without it the rows come in the order the dataset already
    // has. A brand takes the place of its first accepted row, so the rows A, B, A give A, B.
    if (ds.FindField(Ordine)) ds.SetIndexFieldNames(Ordine);
    const TField &marca = ds.FieldByName(u"Marca"_s), &vizibil = ds.FieldByName(u"Vizibil"_s);
    for (ds.First(); !ds.Eof(); ds.Next())
        if (!marca.AsString().isEmpty() && !vizibil.AsString().isEmpty())
            AdaugaDacaLipseste(ListaFurnizoriFer, marca.AsString());
}

void TStringLists::RefaceListaGrupeAccesorii(TDataSet& ds, const TZoneOfertareOK& ZoneOfertareOK) {
    if (!Deschide(ds)) return;
    ListaGrupeAcc.Clear();
    const TField &grupa = ds.FieldByName(u"GRUPA"_s), &vizibil = ds.FieldByName(u"Vizibil"_s),
                 &zone = ds.FieldByName(ZoneOf);
    for (ds.First(); !ds.Eof(); ds.Next()) {
        // The zone callback runs last, just for rows that are visible and have a group.
        if (!grupa.AsString().isEmpty() && !vizibil.AsString().isEmpty() && ZoneOfertareOK(zone.AsString()))
            ListaGrupeAcc.Add(grupa.AsString());
    }
}

void TStringLists::RefaceListaSetAdausuri(TDataSet& ds, const QString& FiltruZoneOf) {
    // Expects a dataset that is already open and does not try to open it. If it is closed, both
    // lists keep their contents.
    if (!ds.Active()) return;
    const auto umple = [&](TStringList& lista, const QString& filtru) {
        lista.Clear();
        Filtreaza(ds, filtru);
        const TField& set = ds.FieldByName(u"DenumireSet"_s);
        for (ds.First(); !ds.Eof(); ds.Next()) AdaugaDacaLipseste(lista, set.AsString());
        SorteazaDupaTraducere(lista);
    };
    // The filtered pass runs first and the full pass second, which leaves the dataset without a
    // filter afterwards.
    umple(ListaSetAdausuriOfertare, FiltruZoneOf);
    umple(ListaSetAdausuri, {});
}

void TStringLists::SorteazaDupaTraducere(TStringList& lista) const {
    const TTraducereDate* traducator = FNVEng->TradDate();
    // Without a translator the stored names themselves are sorted, by the rules of the list.
    if (!traducator) return lista.Sort();
    const auto tradus = [&](const QString& nume) { return traducator->Traduce(ttSetAdausuri, nume); };
    // This helper list supplies the ranks. If the names X and Y translate to zinc and Alu, it
    // sorts to Alu, zinc, so X gets rank 1 and Y rank 0, and the result is Y, X.
    TStringList traduceri; // sorts by the user's language, without regard to case
    for (const QString& nume : lista) traduceri.Add(tradus(nume));
    traduceri.Sort();
    QStringList nume = lista.ToQStringList();
    // Every translation was added above, so IndexOf finds it. Names with equal translations get
    // the same rank, and the stable sort keeps them in their earlier order.
    std::ranges::stable_sort(nume, {}, [&](const QString& text) { return traduceri.IndexOf(tradus(text)); });
    // The reordered names are put back without calling Sort on the list, which would order them by
    // their codes again.
    lista.Clear();
    lista.AddStrings(nume);
}

void TStringLists::RefaceListaLogo(TDataSet& ds) { UmpleCuDenumiri(ListaLogo, ds); }
void TStringLists::RefaceListaIntInc(TDataSet& ds) { UmpleCuDenumiri(ListaIntInc, ds); }

// ---- Profile series --------------------------------------------------------------------------------------------------

void TStringLists::RefaceToateListeleSeriilor(TFolderCache& DataCache, const QString& FiltruZoneOf) {
    // Both tables need datasets of their own: the series are still being walked while the shared
    // reader loads one table after another.
    TKSClientDataSet serii, setariSerii;
    DataCache.OpenTable(serii, u"SeriiProfile.cds"_s);
    DataCache.OpenTable(setariSerii, u"SetariSeriiProfile.cds"_s);
    // Hides the settings rows outside the zones, and thereby decides which series can be offered.
    Filtreaza(setariSerii, FiltruZoneOf);
    // Must come before the loop below: it also sets the Ordine index on serii, which the loop then
    // follows.
    RefaceListaDenSeriiProfile(serii, setariSerii);

    TCititorDeTabele catalog(DataCache);
    const TField &cod = serii.FieldByName(u"Cod"_s), &denumire = serii.FieldByName(Denumire);
    const auto tabel = [&](const QString& fel) -> TKSClientDataSet& {
        // The file name is the code of the series plus the kind of table: for the code S60 and the
        // kind Culori it is S60Culori.cds.
        return catalog.Tabel(cod.AsString() + fel + u".cds"_s);
    };
    // Walks all the series, also those kept out of the name lists, so a hidden series still has
    // its tables available.
    for (serii.First(); !serii.Eof(); serii.Next()) {
        const QString serie = denumire.AsString();
        RefaceListaMontajSerii(serie, tabel(u"Montaj"_s), FiltruZoneOf);
        RefaceListaCuloriSerii(serie, tabel(u"Culori"_s), FiltruZoneOf);
        RefaceListaCuloriPlcSerii(serie, tabel(u"CuloriPlc"_s), FiltruZoneOf);
        RefaceListaCuloriAplSerii(serie, tabel(u"CuloriApl"_s), FiltruZoneOf);
        RefaceListaSipciGSerii(serie, tabel(u"SipciSiGarnituri"_s));
        RefaceListaTipGarnituriCcvSerii(serie, tabel(u"TipGarnituri"_s));
        RefaceListaScurgereSerii(serie, tabel(u"Scurgere"_s));
    }
}

void TStringLists::RefaceListaDenSeriiProfile(TDataSet& ds, TDataSet& dsSetariSerii) {
    if (!Deschide(ds)) return;
    for (TStringList* lista : {&ListaDenSeriiProfile, &ListaDenSeriiProfileOfertare, &ListaDenSeriiProfileOfertareLite,
                               &ListaFiltru1SeriiProfileOfertare})
        lista->Clear();

    // An empty list of permitted series means no restriction for the user.
    const QStringList& permise = FNVEng->VarNV()->SL_UserName_SeriiPermise;
    ds.SetIndexFieldNames(Ordine);
    const TField &denumire = ds.FieldByName(Denumire), &ascuns = ds.FieldByName(u"Ascuns"_s),
                 &ascunsLaTest = ds.FieldByName(u"AscunsLaTEST"_s);
    for (ds.First(); !ds.Eof(); ds.Next()) {
        // Keeps the series out of all four lists, since the second loop accepts just names found
        // in the offered list.
        if (!ascunsLaTest.AsString().isEmpty()) continue;
        const QString serie = denumire.AsString();
        ListaDenSeriiProfile.Add(serie);
        // A hidden series, one without a settings row or one not permitted to the user stays in
        // ListaDenSeriiProfile but is not offered.
        if (ascuns.AsString().isEmpty() && dsSetariSerii.Locate(SerieProfile, serie) &&
            (permise.isEmpty() || permise.contains(serie)))
            ListaDenSeriiProfileOfertare.Add(serie);
    }

    const TField &serie = dsSetariSerii.FieldByName(SerieProfile), &grup = dsSetariSerii.FieldByName(u"Filtru1"_s);
    // A separate pass, because Locate in the first loop moves the cursor of this same dataset. It
    // needs the offered list complete. The Lite list therefore follows the order of the settings
    // rows, not Ordine, and a series with several rows is entered once.
    for (dsSetariSerii.First(); !dsSetariSerii.Eof(); dsSetariSerii.Next()) {
        if (ListaDenSeriiProfileOfertare.IndexOf(serie.AsString()) < 0) continue;
        if (!grup.AsString().isEmpty()) AdaugaDacaLipseste(ListaFiltru1SeriiProfileOfertare, grup.AsString());
        if (CitesteCampBool(dsSetariSerii, u"AtriumLite"_s, false))
            AdaugaDacaLipseste(ListaDenSeriiProfileOfertareLite, serie.AsString());
    }
    ListaFiltru1SeriiProfileOfertare.Sort();
}

QStringList TStringLists::ListaDenSeriiProfileOfertareCuFiltru1(TDataSet& cdsSetariSerii,
                                                                const QString& AFiltru1) const {
    QStringList serii;
    // Both fields must match in the same settings row. The result keeps the order of the offered
    // list, and the search moves the cursor of the caller's dataset.
    for (const QString& serie : ListaDenSeriiProfileOfertare)
        if (cdsSetariSerii.Locate(u"SerieProfile;Filtru1"_s, {serie, AFiltru1})) serii << serie;
    return serii;
}

TStringLists::TListeSerii& TStringLists::ListeSerie(const QString& DenSerie) {
    // The subscript creates an empty slot for an unknown name, which is filled just below. Asking
    // for a series that was not loaded thus gives closed, empty datasets instead of an error. The
    // datasets live on the heap, so references to them stay valid when more series are added.
    std::unique_ptr<TListeSerii>& liste = FListeSerii[DenSerie];
    if (!liste) {
        liste = std::make_unique<TListeSerii>();
        // Set once at creation; the search for a default mounting type walks the rows in this
        // order.
        liste->cdsMontaj.SetIndexFieldNames(TipMontaj);
    }
    return *liste;
}

TKSClientDataSet& TStringLists::cdsMontajSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsMontaj; }
TKSClientDataSet& TStringLists::cdsCuloriSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsCulori; }
TKSClientDataSet& TStringLists::cdsCuloriPlcSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsCuloriPlc; }
TKSClientDataSet& TStringLists::cdsCuloriAplSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsCuloriApl; }
TKSClientDataSet& TStringLists::cdsSipciGSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsSipciG; }
TKSClientDataSet& TStringLists::cdsTipGarnituriCcvSerii(const QString& DenSerie) {
    return ListeSerie(DenSerie).cdsTipGarnituriCcv;
}
TKSClientDataSet& TStringLists::cdsScurgereSerii(const QString& DenSerie) { return ListeSerie(DenSerie).cdsScurgere; }

void TStringLists::RefaceListaMontajSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf) {
    CopiazaTabelulSeriei(cdsMontajSerii(DenSerie), cds, FiltruZoneOf);
}
void TStringLists::RefaceListaCuloriSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf) {
    CopiazaTabelulSeriei(cdsCuloriSerii(DenSerie), cds, FiltruZoneOf);
}
void TStringLists::RefaceListaCuloriPlcSerii(const QString& DenSerie, TClientDataSet& cds,
                                             const QString& FiltruZoneOf) {
    CopiazaTabelulSeriei(cdsCuloriPlcSerii(DenSerie), cds, FiltruZoneOf);
}
void TStringLists::RefaceListaCuloriAplSerii(const QString& DenSerie, TClientDataSet& cds,
                                             const QString& FiltruZoneOf) {
    CopiazaTabelulSeriei(cdsCuloriAplSerii(DenSerie), cds, FiltruZoneOf);
}
// This table and the two below are copied without a zone filter, so all their rows stay visible.
void TStringLists::RefaceListaSipciGSerii(const QString& DenSerie, TClientDataSet& cds) {
    CopiazaTabelulSeriei(cdsSipciGSerii(DenSerie), cds);
}
void TStringLists::RefaceListaTipGarnituriCcvSerii(const QString& DenSerie, TClientDataSet& cds) {
    CopiazaTabelulSeriei(cdsTipGarnituriCcvSerii(DenSerie), cds);
}
void TStringLists::RefaceListaScurgereSerii(const QString& DenSerie, TClientDataSet& cds) {
    CopiazaTabelulSeriei(cdsScurgereSerii(DenSerie), cds);
}

bool TStringLists::cdsMontajSerii_TipMontajExistent(const QString& ADenSerie, const QString& ATipMontaj) {
    // On a match the cursor stays on the found row, which other users of this shared dataset will
    // see.
    return cdsMontajSerii(ADenSerie).Locate(TipMontaj, ATipMontaj);
}

QString TStringLists::cdsMontajSerii_TipMontaj_ImplicitPtZonaOf(const QString& DenSerie,
                                                                const QString& TipMontajImplicitSubSerie) {
    const TSetariNV& setari = *FNVEng->SetariNV();
    // With no offer zones set, the default of the subseries is returned as it is, without checking
    // that the series has it.
    if (setari.ZoneOfertare().isEmpty()) return TipMontajImplicitSubSerie;
    TDataSet& montaj = cdsMontajSerii(DenSerie);
    for (montaj.First(); !montaj.Eof(); montaj.Next()) {
        const QString zone = CitesteCampText(montaj, u"ImplicitPtZoneOf"_s);
        // The first row marked as default for an accepted zone wins, in TipMontaj order if several
        // qualify.
        if (!zone.isEmpty() && setari.ZoneOfertareOK(zone)) return ValoareCampText(montaj, TipMontaj);
    }
    // No row is the default for these zones: the subseries default is used if the visible rows
    // contain it, otherwise the first row.
    if (!montaj.Locate(TipMontaj, TipMontajImplicitSubSerie)) montaj.First();
    return ValoareCampText(montaj, TipMontaj);
}

QString TStringLists::cdsMontajSerii_DibluriConform(const QString& ADenSerie, const QString& ATipMontaj,
                                                    const QString& ADibluriCurent) {
    TDataSet& montaj = cdsMontajSerii(ADenSerie);
    // The order of the tests matters: the search runs just when there is a type to look for and
    // the dataset is open. If any test fails, the current dowel is kept.
    if (ATipMontaj.isEmpty() || !montaj.Active() || !montaj.Locate(TipMontaj, ATipMontaj)) return ADibluriCurent;
    const QString dibluri = CitesteCampText(montaj, u"Dibluri"_s);
    // Letter case is ignored here, but the current value is returned as it was written: D12
    // matches an entry d12 and stays D12. A value not in the list is replaced by what PrimulRand
    // takes from the same text.
    const bool permis = ListaDinText(dibluri).ToQStringList().contains(ADibluriCurent, Qt::CaseInsensitive);
    return permis ? ADibluriCurent : PrimulRand(dibluri);
}

TStringList TStringLists::ListaOptiuniSelFerestre(const QString& ASerieProfile, const QString& ASubSerie) const {
    TStringList coduri;
    ComparaDupaCoduri(coduri);
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    if (!catalog) return coduri;
    // Switches the engine's shared catalogue to this series, and it is not switched back
    // afterwards.
    catalog->SeteazaSerie(ASerieProfile, {tabOptiuniSel});
    TDataSet& optiuni = catalog->cdsOptiuniSel;
    if (!optiuni.Active()) return coduri;
    for (optiuni.First(); !optiuni.Eof(); optiuni.Next()) {
        // The fallbacks lean towards leaving a row out: X counts as filled in, so the first test
        // fails, and false fails the second. A code that occurs in several accepted rows is listed
        // once, at its first place.
        if (CitesteCampText(optiuni, u"ExVizualizare"_s, u"X"_s).isEmpty() &&
            CitesteCampBool(optiuni, u"FerestreUsi"_s, false) && CampGolSauEgal(optiuni, u"SubSerie"_s, ASubSerie))
            AdaugaDacaLipseste(coduri, ValoareCampText(optiuni, u"Cod"_s));
    }
    return coduri;
}
