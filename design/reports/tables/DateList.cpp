// What each listing table is made of, how reports see it, and the order in which it rests.
#include "design/reports/tables/DateList.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/reports/tables/Machete.h"
#include "platform/base/Check.h"
#include "platform/data/DataSource.h"

namespace {

// Drives the listing tables of an engine from one list of descriptions, which DescrieTabelele
// builds and Tabele keeps for all TDateList objects. The constructor names the tables and makes
// their report links and data sources; InitializariLaCreare then stores the engine, creates the
// tables and sets their orders, which depend on a setting in the engine's local database. Later
// calls walk the same list to empty, sort or close the tables. A table added to the class
// therefore needs a row in the list, or these steps pass it by. The static functions at the end
// give such layouts to datasets owned elsewhere.
enum TInsusire {
    Publicat,  // report templates see it
    CuSursa,   // it has a data source, so it can be the master of another table
    CuJurnal,  // it logs its changes
    SeGoleste, // GolesteTabeleListare empties it
};

struct TTabelListare {
    // A pointer to a member, not to a table: the one static list serves each TDateList, which
    // applies it to itself with this->*.
    TKSClientDataSet TDateList::*Tabel;
    QString Nume;       // without "cds"
    TFieldDefs Campuri; // none: made by other code
    TSet<TInsusire> Insusiri;
    // The order for reports: fields, with "%1" for those that sort the orders; "Index1"; empty for none. Nothing: the table
    // is left as it is.
    std::optional<QString> Ordine{};
    QString Index1{}; // fields of the named index, in which "Lung" sorts downwards
};

// Serves both as the name of the index and as the mark in Ordine that asks for it. The member
// Index1 of a row is something else: the field list of that index.
const QString Index1 = u"Index1"_s;

std::vector<TTabelListare> DescrieTabelele() {
    using T = TDateList;
    using namespace Macheta;
    // Layouts are joined in the order given, so din(FormarePretAcc, FormarePret) puts the
    // accessory's own fields in front of the price fields.
    const auto din = [](auto... machete) { return CampurileMachetelor({machete...}); };
    const TSet<TInsusire> listat{Publicat, CuSursa}, golit = listat + TSet{SeGoleste}, cuJurnal{CuJurnal},
                                                     faraSursa{Publicat};
    // An Ordine given as fara is still a value: SeteazaFiltruSiIndexTabeleListare switches the
    // table's filter off and clears its field order. A row that leaves Ordine out, as that of
    // cdsDimFalt does, keeps both.
    const QString fara, articole = u"Pozitie;OrdineCategorie;Cod_Mag"_s, comanda = u"OrdineCategorie;Cod_Mag"_s,
                        suduri = u"Ordine;CodP;CuloareP;Sertar"_s;
    return {
        {&T::cdsOfertare, u"Ofertare"_s, {}, golit, fara},
        {&T::cdsAccesoriiProdus, u"AccesoriiProdus"_s, din(AccesoriiProdus), golit, fara},
        {&T::cdsAccesoriiOferta, u"AccesoriiOferta"_s, din(AccesoriiProdus), golit, fara},
        {&T::cdsListareConsum, u"ListareConsum"_s, din(ListareConsum), golit, articole},
        {&T::cdsListConsInsumat, u"ListConsInsumat"_s, din(ListareConsum), golit, articole},
        {&T::cdsFormarePret, u"FormarePret"_s, din(FormarePret), golit + cuJurnal, articole},
        {&T::cdsFormarePretFerUsi, u"FormarePretFerUsi"_s, din(FormarePretFerUsi, FormarePret), golit + cuJurnal,
         u"Pozitie;PozitieFerUsa;OrdineCategorie;Cod_Mag"_s},
        {&T::cdsFormarePretAcc, u"FormarePretAcc"_s, din(FormarePretAcc, FormarePret), golit + cuJurnal,
         u"Pozitie;IndexAccesoriu;OrdineCategorie;Cod_Mag"_s},
        {&T::cdsComandaProfile, u"ComandaProfile"_s, din(ComandaProfile), golit + cuJurnal, comanda},
        {&T::cdsComandaFeronerie, u"ComandaFeronerie"_s, din(ComandaFeronerie), golit + cuJurnal, comanda},
        {&T::cdsComandaGeam, u"ComandaGeam"_s, din(ComandaGeam), listat + cuJurnal,
         u"DenTermopan;FisierComanda;PozFerUsa;DimX;DimY"_s},
        {&T::cdsComandaAcc, u"ComandaAcc"_s, din(AccesoriiProdus, ComandaAcc), golit, fara},
        {&T::cdsDimGeam, u"DimGeam"_s, din(DimGeam), golit + cuJurnal, u"%1;DenTermopan;PozFerUsa;DimX;DimY"_s},
        {&T::cdsDimFalt, u"DimFalt"_s, din(DimFalt), listat + cuJurnal},
        {&T::cdsDimDebitare, u"DimDebitare"_s, din(DimDebitare), golit,
         u"%1;Grupare;Ordine;CodProfil;CodOtel;InitialaProdus;PozitieProdus;NrRama;PozitieProfil;DimProfil"_s},
        {&T::cdsListaSuduri, u"ListaSuduri"_s, din(ListaSuduri), listat, suduri},
        {&T::cdsListaSuduri2, u"ListaSuduri2"_s, din(ListaSuduri), faraSursa, suduri},
        {&T::cdsListaSuduri3, u"ListaSuduri3"_s, din(ListaSuduri), faraSursa, suduri},
        {&T::cdsListaSuduriEx, u"ListaSuduriEx"_s, din(ListaSuduri), faraSursa, suduri},
        {&T::cdsListaSuduriEx2, u"ListaSuduriEx2"_s, din(ListaSuduri), faraSursa, suduri},
        {&T::cdsListaSuduriEx3, u"ListaSuduriEx3"_s, din(ListaSuduri), faraSursa, suduri},
        {&T::cdsListaFerUsi, u"ListaFerUsi"_s, din(ListaFerUsi), golit + cuJurnal, u"%1;Grupare;Pozitie"_s},
        {&T::cdsListareDimDebGen, u"ListareDimDebGen"_s, din(ListareDimDebGen), golit + cuJurnal, fara},
        {&T::cdsListaDebitareProfile, u"ListaDebitareProfile"_s, din(ListaDebitareProfile), golit, Index1,
         u"Ordine;Cod;Culoare;Lung"_s},
        {&T::cdsArmaturiProfileOpti,
         u"ArmaturiProfileOpti"_s,
         din(ArmaturiProfileOpti),
         {Publicat, SeGoleste},
         Index1,
         u"ExOpti;Cod;Lung;Unghi1;Unghi2"_s},
        {&T::cdsImaginiProfileList, u"ImaginiProfileList"_s, din(ImaginiProfileList), listat, u"Ordine;Cod;Culoare"_s},
        {&T::cdsOptiProfile, u"OptiProfile"_s, din(OptiProfile), listat, u"Ordine"_s},
        {&T::cdsEticOptiProfile, u"EticOptiProfile"_s, din(EticOptiProfile), listat, fara},
        {&T::cdsEticExOpti, u"EticExOpti"_s, din(EticExOpti), listat, fara},
        {&T::cdsProfileExOpti, u"ProfileExOpti"_s, din(ProfileExOpti), listat, u"Ordine"_s},
        {&T::cdsDetaliiOpti, u"DetaliiOpti"_s, din(DetaliiOpti), listat, u"Ordine;Lung"_s},
        {&T::cdsCentMontaj, u"CentMontaj"_s, din(CentMontaj), golit + cuJurnal, u"GrupaDenumire;DenCategorie"_s},
        {&T::cdsFisaMontaj_Imb, u"FisaMontaj_Imb"_s, din(FisaMontaj_Imb), golit + cuJurnal},
        {&T::cdsFisaMontaj, u"FisaMontaj"_s, din(FisaMontaj), golit + cuJurnal, fara},
        {&T::cdsTabelGol, u"TabelGol"_s, din(TabelGol), listat},
        {&T::cdsUserTable1, u"UserTable1"_s, {}, faraSursa},
        {&T::cdsConsum, u"Consum"_s, {}, {}},
        {&T::cdsConsumPart, u"ConsumPart"_s, {}, {}},
        {&T::cdsConsumElmPart, u"ConsumElmPart"_s, {}, {}},
        {&T::cdsDimDebGen, u"DimDebGen"_s, {}, {}},
        {&T::cdsAccCompOptiGeam, u"AccCompOptiGeam"_s, {}, {}},
    };
}

const std::vector<TTabelListare>& Tabele() {
    // Built at the first call rather than at program start, so it does not depend on whether the
    // layouts, globals of another source file, are initialised before this one's.
    static const std::vector<TTabelListare> tabele = DescrieTabelele();
    return tabele;
}

// Closes first, because the table is built anew from its definitions. IndexDefs are left alone, so
// a caller that wants an index created with the table defines it before the call.
void Creeaza(TClientDataSet& cds, const TFieldDefs& campuri, bool cuJurnal = false) {
    cds.Close();
    cds.FieldDefs() = campuri;
    cds.CreateDataSet();
    cds.SetLogChanges(cuJurnal);
}

std::unique_ptr<TKSClientDataSet> TabelNou(TMacheta macheta, const QString& ordine) {
    auto tabel = std::make_unique<TKSClientDataSet>();
    Creeaza(*tabel, CampurileMachetelor({macheta}));
    tabel->SetIndexFieldNames(ordine);
    return tabel;
}

} // namespace

TDateList::TDateList() {
    for (const TTabelListare& descriere : Tabele()) {
        TKSClientDataSet& tabel = this->*descriere.Tabel;
        // The names all grow from Nume: "DimGeam" gives the dataset "cdsDimGeam", the report link
        // "DimGeamDS" and the data source "dsDimGeam". Links and sources hold the addresses of
        // member tables, so they are valid only as long as this object.
        tabel.SetName(u"cds"_s + descriere.Nume);
        tabel.SetDisableStringTrim(true);
        if (descriere.Insusiri.Contains(Publicat))
            FLegaturiRaport.push_back({descriere.Nume + u"DS"_s, descriere.Nume, &tabel});
        if (descriere.Insusiri.Contains(CuSursa))
            FSurse.emplace_back(u"ds"_s + descriere.Nume, std::make_unique<TDataSource>(&tabel));
    }
}

TDateList::~TDateList() = default;

void TDateList::InitializariLaCreare(TNVEngine& ANVEng) {
    // Must come first: creating the listing tables ends with setting their orders, and
    // PrefixSortare checks that the engine is there.
    FNVEng = &ANVEng;
    DefinesteTabeleListare();
    CreazaTabelConsum(cdsConsum);
    CreazaTabelConsum(cdsConsumPart);
    // Replaces the order by IndexPrimar that CreazaTabelConsum has just set. This table holds one
    // position, so Pozitie can drop out of the sorting; cdsConsum keeps IndexPrimar.
    cdsConsumPart.SetIndexFieldNames(u"OrdineCat;Cod_Mag"_s);
    CreazaTabelConsumElement(cdsConsumElmPart);
    cdsConsumElmPart.SetIndexFieldNames(u"SubPozitie2;OrdineCat;Cod_Mag"_s);
    CreazaTabelDimDebGen(cdsDimDebGen);
    SeteazaIndex_cdsDimDebGen();
}

void TDateList::DefinesteTabeleListare() {
    for (const TTabelListare& descriere : Tabele()) {
        // Skips cdsOfertare, which the offer's builder defines, and the tables that are made below
        // or in InitializariLaCreare.
        if (descriere.Campuri.Count() == 0) continue;
        TKSClientDataSet& tabel = this->*descriere.Tabel;
        // Without this, defining the tables a second time would add Index1 twice.
        tabel.IndexDefs().Clear();
        // Pieces equal in the fields before "Lung" stand longest first; in cdsArmaturiProfileOpti
        // those of equal length then follow by Unghi1 and Unghi2 upwards.
        if (!descriere.Index1.isEmpty()) tabel.IndexDefs().Add(Index1, descriere.Index1).DescFields = u"Lung"_s;
        Creeaza(tabel, descriere.Campuri, descriere.Insusiri.Contains(CuJurnal));
    }
    CreazaTabelAccCompOptiGeam(cdsAccCompOptiGeam);
    // The row must be posted before the copy below, which gives cdsUserTable1 its first content,
    // as that table has no layout in the list.
    cdsTabelGol.Append();
    cdsTabelGol.Fields(0).SetAsInteger(0);
    cdsTabelGol.Post();
    CopiazaDateCDS(cdsUserTable1, cdsTabelGol);
    // Comes last, since an index can be chosen by name only once its table has been created with
    // it.
    SeteazaFiltruSiIndexTabeleListare();
}

void TDateList::CloseAll() {
    for (const TTabelListare& descriere : Tabele()) (this->*descriere.Tabel).Close();
}

TDataSource* TDateList::DataSource(const QString& nume) const {
    // The name is compared whole, without regard to case, so it must bring the "ds" along:
    // "DSOFERTARE" finds "dsOfertare", but "Ofertare" finds nothing. Tables without CuSursa, such
    // as cdsListaSuduri2, give null.
    for (const auto& [numeSursa, sursa] : FSurse)
        if (numeSursa.compare(nume, Qt::CaseInsensitive) == 0) return sursa.get();
    return nullptr;
}

void TDateList::GolesteTabeleListare() {
    for (const TTabelListare& descriere : Tabele()) {
        TKSClientDataSet& tabel = this->*descriere.Tabel;
        // A table may still be closed here, as cdsOfertare is until its builder has defined it;
        // such a table is passed over.
        if (descriere.Insusiri.Contains(SeGoleste) && tabel.Active()) tabel.EmptyDataSet();
        // Done for the tables that keep their rows too, so that no link from an earlier report
        // goes on restricting what they show.
        if (tabel.MasterSource()) tabel.SetMasterSource(nullptr);
    }
}

void TDateList::Base64ToUserTable1(const QString& ABase64) { IncarcaCDSDinBase64(ABase64, cdsUserTable1); }

// ---- Orders of rows --------------------------------------------------------------------------------------------------

// Returns the fields by which the listings of several orders are sorted first.
QString TDateList::PrefixSortare() const {
    NV_CHECK(FNVEng);
    const TDateLoc* dateLoc = FNVEng->DateLoc();
    // Without a local database, and for a value not listed here, orders are sorted by file. The
    // dates of cases 2 and 3 can be shared by several orders, so FisierComanda follows to keep
    // each order's rows together.
    switch (dateLoc ? dateLoc->SetariDateLoc_Rapoarte_gbSortareComenziInListare() : 1) {
    case 2: return u"DataLivrare;FisierComanda"_s;
    case 3: return u"DataComandaFerma;FisierComanda"_s;
    case 4: return u"OrdineVizualizareCom"_s;
    case 5: return u"OrdineCampSup"_s;
    default: return u"FisierComanda"_s;
    }
}

void TDateList::SeteazaFiltruSiIndexTabeleListare() {
    const QString prefix = PrefixSortare();
    for (const TTabelListare& descriere : Tabele()) {
        if (!descriere.Ordine) continue;
        TKSClientDataSet& tabel = this->*descriere.Tabel;
        tabel.SetFiltered(false);
        // The named index is needed where "Lung" runs downwards, as a plain field list sorts
        // upwards only. Otherwise the prefix is put in for "%1": with setting 2, cdsDimGeam gets
        // "DataLivrare;FisierComanda;DenTermopan;PozFerUsa;DimX;DimY". The text is copied first
        // because replace changes it in place and the description is shared.
        if (*descriere.Ordine == Index1)
            tabel.SetIndexName(Index1);
        else
            tabel.SetIndexFieldNames(QString(*descriere.Ordine).replace(u"%1"_s, prefix));
    }
}

void TDateList::SeteazaIndex_cdsDimDebGen() {
    const QString prefix = PrefixSortare();
    // The pieces of an order stand together, also where the setting gives several orders the same place.
    const QString peComenzi = prefix.endsWith(u"FisierComanda"_s) ? prefix : prefix + u";FisierComanda"_s;
    // With setting 4 the key begins "OrdineVizualizareCom;FisierComanda;PozFerUsa"; with setting 2
    // the prefix already ends in FisierComanda and nothing is added. The last argument makes LungP
    // run downwards, so longer pieces come first within a profile.
    cdsDimDebGen.KS_AddIndex(u"IndexPrelucrareProfil"_s,
                             peComenzi + u";PozFerUsa;Ordine;CodP;TipProfil;LungP;LungO;PozProfil"_s, {}, u"LungP"_s);
    cdsDimDebGen.KS_AddIndex(u"IndexPrelucrareOtel"_s, prefix + u";PozFerUsa;Ordine;LungO;PozProfil"_s, {}, u"LungO"_s);
    // OrdineGenerare is both the whole key and its descending field, so the piece with the highest
    // number comes first.
    cdsDimDebGen.KS_AddIndex(u"IndexInversOrdineGenerare"_s, u"OrdineGenerare"_s, {}, u"OrdineGenerare"_s);
}

// ---- Tables in these layouts, whoever owns them ----------------------------------------------------------------------

bool TDateList::cdsDimDebGen_OptiPtConsum(TDataSet& Acds) {
    // This field has to exist, while the numbered ones, OptiPtConsumO0 to OptiPtConsumO9, count
    // only where the dataset has them. The fields are looked up once, before the loop, and each
    // then gives the value of the current row.
    std::vector<const TField*> marcaje{&Acds.FieldByName(u"OptiPtConsum"_s)};
    for (int otel = 0; otel <= 9; ++otel)
        if (const TField* camp = Acds.FindField(u"OptiPtConsumO"_s + QString::number(otel))) marcaje.push_back(camp);
    for (Acds.First(); !Acds.Eof(); Acds.Next())
        if (std::ranges::any_of(marcaje, [](const TField* camp) { return camp->AsInteger() == 1; })) return true;
    return false;
}

bool TDateList::cdsAccCompOptiGeam_OptiPtConsum(TDataSet& Acds) {
    const TField& marcaj = Acds.FieldByName(u"OptiPtConsum"_s);
    // Here the mark is a text and anything but an empty one counts, even "0"; in
    // cdsDimDebGen_OptiPtConsum only the number 1 does.
    for (Acds.First(); !Acds.Eof(); Acds.Next())
        if (!marcaj.AsString().isEmpty()) return true;
    return false;
}

// Every order makes these four tables, so their fields are worked out once.

void TDateList::CreazaTabelConsum(TClientDataSet& cds) {
    static const TFieldDefs campuri = CampurileMachetelor({Macheta::Consum});
    const QString index = u"IndexPrimar"_s;
    // The definition goes in before Creeaza, so the index is created with the table, and is made
    // current only afterwards, when it exists. Being unique, it refuses a second row with the same
    // Pozitie, OrdineCat and COD_MAG.
    cds.IndexDefs().Clear();
    cds.IndexDefs().Add(index, u"Pozitie;OrdineCat;COD_MAG"_s, {ixPrimary, ixUnique});
    Creeaza(cds, campuri);
    cds.SetIndexName(index);
}

void TDateList::CreazaTabelConsumElement(TClientDataSet& cds) {
    static const TFieldDefs campuri = CampurileMachetelor({Macheta::Consum, Macheta::Element});
    // Keeps a unique index from an earlier use of the dataset from carrying over, as several
    // elements may need the same article.
    cds.IndexDefs().Clear();
    Creeaza(cds, campuri);
}

void TDateList::CreazaTabelDimDebGen(TClientDataSet& cds) {
    static const TFieldDefs campuri = CampurileMachetelor({Macheta::DimDebGen});
    Creeaza(cds, campuri);
}

void TDateList::CreazaTabelAccCompOptiGeam(TClientDataSet& cds) {
    static const TFieldDefs campuri = CampurileMachetelor({Macheta::AccCompOptiGeam});
    Creeaza(cds, campuri);
}

void TDateList::RecreazaTabelAccesoriiProdus_Simplu(TClientDataSet& cds) {
    cds.Close();
    cds.FieldDefs() = CampurileMachetelor({Macheta::AccesoriiProdus});
}

std::unique_ptr<TKSClientDataSet> TDateList::CreazaTabelBlocatori() {
    return TabelNou(Macheta::Blocatori, u"IndexCota;Cota;StDr;MinX;MaxX;MinY;MaxY"_s);
}

std::unique_ptr<TKSClientDataSet> TDateList::CreazaTabelDiagramaGreutate() {
    // The order is set while the table is empty, so rows stand by KgPerMP upwards however they are
    // added.
    return TabelNou(Macheta::DiagramaGreutate, u"KgPerMP"_s);
}
