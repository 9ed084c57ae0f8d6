// The working tables of an order: their layouts, look-ups in them, and the upgrades of rows stored by older programs.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/TabelInMemorie.h"
#include "design/orders/files/CitireComanda.h"
#include "design/reports/tables/DateList.h"

#include <QBuffer>
#include <QScopeGuard>

namespace {

// Ordine alone decides the sequence in which currencies are read back, whatever order the rows
// were added in.
const TTabelInMemorie TabelValute{
    .Nume = u"cdsValutaOferta"_s,
    .Campuri = {{u"Denumire"_s, ftWideString, 3}, {u"Valoare"_s, ftFloat}, {u"Ordine"_s, ftInteger}},
    .Index = u"Ordine"_s,
    .CuJurnal = true};

// There is no index here, so the rows keep their order of arrival. ValoriGlobale_Valoare and
// ValoriGlobale_Observatii still find a row by Cod, because they search with Locate.
const TTabelInMemorie ValoriGlobale{.Nume = u"FValoriGlobale"_s,
                                    .Campuri = {{u"Cod"_s, ftWideString, 50},
                                                {u"Denumire"_s, ftWideString, 100},
                                                {u"Valoare"_s, ftFloat},
                                                {u"Observatii"_s, ftWideString, 100},
                                                {u"ListaObservatii"_s, ftWideMemo},
                                                {u"VizibilLaOfertare"_s, ftString, 1}}};

const TTabelInMemorie DetaliiBlocatori{.Campuri = {{u"Cod"_s, ftWideString, 30},
                                                   {u"Denumire"_s, ftWideString, 60},
                                                   {u"Desen"_s, ftMemo},
                                                   {u"TipDesen1"_s, ftString, 1},
                                                   {u"TipDesen2"_s, ftString, 1},
                                                   {u"TipDesen3"_s, ftString, 1},
                                                   {u"TipDesen4"_s, ftString, 1},
                                                   {u"AfisCotaInDeb"_s, ftString, 1}},
                                       .Index = u"Cod"_s};

// Sorting by name and then by Vertical puts the upright and the other variant of one image next to
// each other.
const TTabelInMemorie DbImage{
    .Campuri = {{u"DbImage"_s, ftWideString, 150}, {u"Vertical"_s, ftBoolean}, {u"Imagine"_s, ftGraphic}},
    .Index = u"DbImage;Vertical"_s};

// One row holds one named value, and the reader picks the column: ValFloat for numbers and dates,
// ValStr for texts and flags, ValBlob for a whole stored table.
const TTabelInMemorie Diverse{.Campuri = {{u"Variabila"_s, ftWideString, 100},
                                          {u"ValFloat"_s, ftFloat},
                                          {u"ValStr"_s, ftWideString, 200},
                                          {u"ValBlob"_s, ftBlob}},
                              .Index = u"Variabila"_s,
                              .CuJurnal = true};

const TTabelInMemorie ImgTermopan{.Campuri = {{u"Denumire"_s, ftWideString, 150},
                                              {u"ImaginePlaca"_s, ftGraphic},
                                              {u"LatimeMinPlaca"_s, ftInteger},
                                              {u"LatimeMaxPlaca"_s, ftInteger},
                                              {u"InaltimeMinPlaca"_s, ftInteger},
                                              {u"InaltimeMaxPlaca"_s, ftInteger}},
                                  .Index = u"Denumire"_s};

// A series can have one row for each SubSerie, so a row is fully named only by the two fields
// together; CautaSetariSerie relies on this.
const TTabelInMemorie SetariSerii{.Campuri = {{u"SerieProfile"_s, ftWideString, 30},
                                              {u"SubSerie"_s, ftWideString, 150},
                                              {u"TipGarnituriFereastra"_s, ftWideString, 30},
                                              {u"TipGarnituriUsa"_s, ftWideString, 30}},
                                  .Index = u"SerieProfile;SubSerie"_s};

const TTabelInMemorie NecesarProfile{.Nume = u"cdsNecesarProfile"_s,
                                     .Campuri = {{u"Cod"_s, ftWideString, 30},
                                                 {u"Culoare"_s, ftWideString, 200},
                                                 {u"SufixCod"_s, ftWideString, 10},
                                                 {u"NecesarMAX"_s, ftFloat}},
                                     .Index = u"Cod;Culoare;SufixCod"_s};

// These layouts are defined by TDateList and not by a TTabelInMemorie. The function passed in
// shapes the new table in place, and the caller becomes its owner.
std::unique_ptr<TKSClientDataSet> TabelDeListare(void (*defineste)(TClientDataSet&)) {
    auto tabel = std::make_unique<TKSClientDataSet>();
    defineste(*tabel);
    return tabel;
}

// Returns the field of the row with that key; null when there is no such row.
const TField* CampDupaCheie(TDataSet& tabel, const QString& campCheie, const QString& cheie, const QString& camp) {
    // Locate moves the table's cursor, and the field shows the value of whichever row is current.
    // The result must therefore be read before the table is moved again.
    return tabel.Locate(campCheie, cheie) ? &tabel.FieldByName(camp) : nullptr;
}

// An article that was spread evenly along a side becomes one row per piece, each at its share of the side.
void ImparteRandulEchidistant(TDataSet& set) {
    constexpr double BucatiMaxime = 1000;
    const double cantitate = set.FieldByName(u"Cantitate"_s).AsFloat();
    // The test is written as a negated range so that NaN fails it too. It has to come before the
    // conversion to int, which is undefined for values an int cannot hold.
    if (!(cantitate >= 0 && cantitate <= BucatiMaxime))
        FisierDeteriorat(u"cantitate imposibilă într-un set de feronerie"_s);
    const int bucati = int(cantitate);
    // N pieces leave N + 1 equal gaps. Three pieces give a step of 100 / 4 = 25, so they sit at
    // 25, 50 and 75 percent of the side.
    const double pas = 100.0 / (bucati + 1);
    // This also takes the mark u"Echidistant" off the row, so neither it nor its copies would be
    // split a second time.
    ScrieCampText(set, u"Referinta"_s, u"SusSt"_s);
    set.FieldByName(u"Cantitate"_s).SetAsFloat(1);
    TField& cotaProcent = set.FieldByName(u"CotaProcent"_s);
    cotaProcent.SetAsFloat(RotunjesteLa(-1, pas));
    // The original row serves as the first piece, so copying starts at the second. Each copy
    // already has quantity 1 and the new reference, and only its share differs. The share is
    // multiplied out from the unrounded step, so rounding errors do not add up along the side.
    for (int bucata = 2; bucata <= bucati; ++bucata) {
        DuplicaInregistrarea(set);
        cotaProcent.SetAsFloat(RotunjesteLa(-1, pas * bucata));
    }
}

} // namespace

// Each assignment frees the table held before, with its rows, so a pointer taken from an earlier
// table is no longer valid after this call.
void TComandaCFU::CreeazaTabele() {
    FConsum = TabelDeListare(TDateList::CreazaTabelConsum);
    FConsumElement = TabelDeListare(TDateList::CreazaTabelConsumElement);
    FcdsDimDebGen = TabelDeListare(TDateList::CreazaTabelDimDebGen);
    // This sets the index and the logging on the table itself, so it has to follow the creation of
    // FcdsDimDebGen.
    cdsDimDebGen_Initializeaza();
    FcdsAccCompOptiGeam = TabelDeListare(TDateList::CreazaTabelAccCompOptiGeam);
    FTabelValute = TabelValute.Nou();
    FNecesarProfile = NecesarProfile.Nou();
    FcdsDiverse = Diverse.Nou();
    FcdsSetariSeriiLoc = SetariSerii.Nou();
    FImgTermopan = ImgTermopan.Nou();
    FDbImage = DbImage.Nou();
    FValoriGlobale = ValoriGlobale.Nou();
    FDetaliiBlocatori = DetaliiBlocatori.Nou();
}

// These two give a caller's table the same layout as the order's own. The table must be closed and
// without fields, since Creeaza adds the definitions and then opens it.
void TComandaCFU::CreazaTabel_TabelValute(TKSClientDataSet& cds) { TabelValute.Creeaza(cds); }
void TComandaCFU::CreazaTabel_ValoriGlobale(TKSClientDataSet& cds) { ValoriGlobale.Creeaza(cds); }

void TComandaCFU::cdsDimDebGen_Initializeaza() {
    FcdsDimDebGen->SetIndexFieldNames(u"PrimulCodUnicElement;IDUnicProfil;NrTermopanBagheta"_s);
    FcdsDimDebGen->SetLogChanges(false);
}

// ---- Currencies and global values ----

double TComandaCFU::ValoareValutaBaza() const {
    // An order without a row for its base currency gives 0, so a caller that divides by the result
    // has to rule out 0 first.
    const TField* valoare = CampDupaCheie(*FTabelValute, u"Denumire"_s, ValutaBaza(), u"Valoare"_s);
    return valoare ? valoare->AsFloat() : 0;
}

// A missing code and a stored 0 look the same to the caller.
double TComandaCFU::ValoriGlobale_Valoare(const QString& Cod) const {
    const TField* valoare = CampDupaCheie(*FValoriGlobale, u"Cod"_s, Cod, u"Valoare"_s);
    return valoare ? valoare->AsFloat() : 0;
}

QString TComandaCFU::ValoriGlobale_Observatii(const QString& Cod) const {
    const TField* observatii = CampDupaCheie(*FValoriGlobale, u"Cod"_s, Cod, u"Observatii"_s);
    return observatii ? observatii->AsString() : QString();
}

// ---- Series settings ----

bool TComandaCFU::CautaSetariSerie(TDataSet& Setari, const QString& Serie, const QString& SubSerie) {
    // The exact pair is tried first. Failing that, a row of the same series will do, whatever its
    // SubSerie. On success the cursor stays on the row found, and callers read their values from
    // there.
    return Setari.Locate(u"SerieProfile;SubSerie"_s, {Serie, SubSerie}) || Setari.Locate(u"SerieProfile"_s, Serie);
}

void TComandaCFU::IntroduceSerieIn_cdsSetariSeriiLoc(const QString& Serie, const QString& SubSerie) {
    TDataSet& setari = *FcdsSetariSeriiLoc;
    // Only the exact pair counts as present. The looser search of CautaSetariSerie would stop at
    // another SubSerie of the same series, and this one would never get a row of its own.
    if (setari.Locate(u"SerieProfile;SubSerie"_s, {Serie, SubSerie})) return;

    TDataSet* dinCatalog = nullptr;
    if (TBazaDateCDS* catalog = FNVEng->TabConsDeb()) {
        catalog->RedeschideTabele(false, {tabSetariSeriiProfile});
        TDataSet& tabel = catalog->cdsSetariSeriiProfile;
        // A filter left on the catalogue table could hide the row looked for.
        tabel.SetFiltered(false);
        // Active() is asked because the table may still be closed after the attempt to reopen it.
        // The catalogue's cursor must then stay where the search left it, as the seal types are
        // copied from that row below.
        if (tabel.Active() && CautaSetariSerie(tabel, Serie, SubSerie)) dinCatalog = &tabel;
    }
    // The new row carries the pair that was asked for, even if the catalogue only had another
    // SubSerie. It is added also when the catalogue has nothing, with the seal types left unset,
    // so the next call for this pair ends at the first check.
    setari.Append();
    ScrieCampText(setari, u"SerieProfile"_s, Serie);
    ScrieCampText(setari, u"SubSerie"_s, SubSerie);
    if (dinCatalog)
        for (const QString& camp : {u"TipGarnituriFereastra"_s, u"TipGarnituriUsa"_s})
            ScrieCampText(setari, camp, CitesteCampText(*dinCatalog, camp));
    PostDacaEditare(setari);
}

// ---- Named values ----

double TComandaCFU::ExtrageDinCdsDiverse_Float(const QString& Variabila) const {
    const TField* valoare = CampDupaCheie(*FcdsDiverse, u"Variabila"_s, Variabila, u"ValFloat"_s);
    return valoare ? valoare->AsFloat() : 0;
}

TDateTime TComandaCFU::ExtrageDinCdsDiverse_DateTime(const QString& Variabila) const {
    // Dates are kept as plain numbers in ValFloat. An unknown name gives the date that corresponds
    // to 0, not an error.
    return TDateTime::FromDouble(ExtrageDinCdsDiverse_Float(Variabila));
}

QString TComandaCFU::ExtrageDinCdsDiverse_String(const QString& Variabila) const {
    const TField* valoare = CampDupaCheie(*FcdsDiverse, u"Variabila"_s, Variabila, u"ValStr"_s);
    return valoare ? valoare->AsString() : QString();
}

bool TComandaCFU::ExtrageDinCdsDiverse_Bool(const QString& Variabila) const {
    // Any text that is not empty counts as true, even "0" or "N". To store false, the text must be
    // empty or the row absent.
    return !ExtrageDinCdsDiverse_String(Variabila).isEmpty();
}

void TComandaCFU::ExtrageDinCdsDiverse_CDS(const QString& Variabila, TKSClientDataSet& cds) const {
    const TField* valoare = CampDupaCheie(*FcdsDiverse, u"Variabila"_s, Variabila, u"ValBlob"_s);
    // With no such row, or an empty blob, cds is left exactly as the caller passed it.
    if (!valoare || valoare->BlobSize() == 0) return;
    QBuffer tabel;
    // The data must be set before the buffer is opened, because QBuffer ignores setData on an open
    // device.
    tabel.setData(valoare->AsBytes());
    tabel.open(QIODevice::ReadOnly);
    IncarcaCDSDinStreamAdaptat(cds, tabel);
}

void TComandaCFU::StergeDinCdsDiverse(const QString& Variabila) {
    if (!FcdsDiverse->Locate(u"Variabila"_s, Variabila)) return;
    FcdsDiverse->Delete();
    // This table logs its changes. Merging makes the deletion final, so the row does not live on
    // in the log.
    FcdsDiverse->MergeChangeLog();
}

// ---- Consumption tables ----

void TComandaCFU::Genereaza_ConsumElementPozitieBaza() {
    // Clearing destroys the tables of the previous run, and with them whatever
    // ConsumElementPozitieBaza handed out.
    FcdsConsElmPozitie.clear();
    // Rows hidden by a filter would be missing from the split.
    FConsumElement->SetFiltered(false);
    const TField& pozitie = FConsumElement->FieldByName(u"Pozitie"_s);
    for (FConsumElement->First(); !FConsumElement->Eof(); FConsumElement->Next()) {
        // Looking up a position for the first time creates an empty entry, which the next line
        // fills with a table. Rows of positions 1, 2, 1 thus give two tables, with two rows and
        // one, and the source need not be sorted.
        std::unique_ptr<TKSClientDataSet>& tabel = FcdsConsElmPozitie[pozitie.AsInteger()];
        if (!tabel) tabel = TabelDeListare(TDateList::CreazaTabelConsumElement);
        AdaugaInregistrareaCurenta(*tabel, *FConsumElement);
    }
}

// The order keeps ownership, and the pointer holds until Genereaza_ConsumElementPozitieBaza runs
// again. Null means that the position had no rows at the last run, or that there was none yet.
TKSClientDataSet* TComandaCFU::ConsumElementPozitieBaza(int PozitieBaza) const {
    const auto gasit = FcdsConsElmPozitie.find(PozitieBaza);
    return gasit == FcdsConsElmPozitie.end() ? nullptr : gasit->second.get();
}

void TComandaCFU::StergeConsumulPozitiilor(const std::vector<int>& Pozitii) {
    // FindKey searches by the leading fields of the current index, so Pozitie has to come first in
    // both. The tables keep these indexes after the call.
    FConsum->SetIndexFieldNames(u"Pozitie"_s);
    FConsumElement->SetIndexFieldNames(u"Pozitie;PozitieFerUsa;ID"_s);
    for (TKSClientDataSet* tabel : {FConsum.get(), FConsumElement.get()}) {
        // A position usually has several rows, so the key is looked up again after each deletion
        // until none is left. A position without rows is simply passed over.
        for (int pozitie : Pozitii)
            while (tabel->FindKey({pozitie})) tabel->Delete();
        tabel->MergeChangeLog();
    }
}

// The numbers are those of two positions, or of two members of a panel.
void TComandaCFU::ModificaPozitieInConsum(TDataSet& cds, int PozVeche, int PozNoua) {
    TField *pozitieFerUsa = cds.FindField(u"PozitieFerUsa"_s), *subPozitie = cds.FindField(u"SubPozitie"_s),
           *subPozitie2 = cds.FindField(u"SubPozitie2"_s);
    // Members have numbers above PozitieMaxima. The smaller number decides, so the provisional
    // number of InverseazaPozitieInConsum is treated as the same kind as the number it stands in
    // for.
    const bool esteMembru = std::min(PozVeche, PozNoua) > PozitieMaxima;
    if (esteMembru && !pozitieFerUsa) return; // the consumption doesn't tell members apart
    // The guard switches the filter off on every way out, exceptions included; otherwise the table
    // would go on showing only these rows.
    const auto faraFiltru = qScopeGuard([&] { cds.SetFiltered(false); });
    cds.SetFilter((esteMembru ? u"PozitieFerUsa="_s : u"Pozitie="_s) + QString::number(PozVeche));
    cds.SetFiltered(true);
    TField& pozitie = cds.FieldByName(u"Pozitie"_s);
    // The remainder is the member's place within its panel, written with three digits: 7 becomes
    // F007.
    const QString numarMembru = u'F' + QString::number(PozNoua % FactorMembruPanou).rightJustified(3, u'0');
    // Renumbering changes the very field the filter tests, so a posted row drops out of view.
    // Going from bookmark to bookmark does not depend on where the cursor lands after that.
    for (TBookmark rand : cds.VisibleRows()) {
        cds.GotoBookmark(rand);
        cds.Edit();
        if (esteMembru) {
            pozitieFerUsa->SetAsInteger(PozNoua);
            // Only the leading member mark is exchanged and the rest of the text stays: for member
            // 12, "F007/2" becomes "F012/2". Texts that do not begin with F are left alone.
            for (TField* camp : {subPozitie, subPozitie2})
                if (const QString veche = camp->AsString(); veche.startsWith(u'F'))
                    camp->SetAsString(numarMembru + veche.mid(numarMembru.size()));
        } else {
            pozitie.SetAsInteger(PozNoua);
            // PozitieFerUsa holds either the position itself or, for a panel's member, position *
            // FactorMembruPanou + member. When position 3 becomes 5, a plain 3 turns into 5, and
            // member 2 keeps its 2 behind the new position.
            if (pozitieFerUsa && !pozitieFerUsa->IsNull()) {
                const int veche = pozitieFerUsa->AsInteger();
                pozitieFerUsa->SetAsInteger(
                    veche == PozVeche ? PozNoua : PozNoua * FactorMembruPanou + veche % FactorMembruPanou);
            }
        }
        PostDacaEditare(cds);
    }
}

// Without the detour the rows of both numbers would share one number after the first step and
// could not be told apart. Swapping 2 and 5 runs 2 to 1000000, 5 to 2, 1000000 to 5. For a panel,
// the provisional number times FactorMembruPanou must still fit the integer field.
void TComandaCFU::InverseazaPozitieInConsum(TDataSet& cds, int Poz1, int Poz2) {
    constexpr int Provizorie = 1000000; // neither a position nor a member has it
    ModificaPozitieInConsum(cds, Poz1, Provizorie);
    ModificaPozitieInConsum(cds, Poz2, Poz1);
    ModificaPozitieInConsum(cds, Provizorie, Poz2);
}

// ---- Rows of older layouts ----

void TComandaCFU::Campuri_FcdsDimDebGen_Diferite(TDataSet& cdsOld, TDataSet& cdsNew) {
    // The column has a new name, so its value has to be carried across by hand. A source without
    // ID_Profil leaves the new row untouched.
    if (const TField* id = cdsOld.FindField(u"ID_Profil"_s))
        cdsNew.FieldByName(u"IDUnicProfil"_s).SetValue(id->Value());
}

void TComandaCFU::Campuri_FcdsSetFer_Diferite(TDataSet& cdsOld, TDataSet& cdsNew) const {
    TDataSet* articol = FNVEng->TabConsDeb() ? &FNVEng->TabConsDeb()->cdsArticoleFeronerie : nullptr;
    // From here on, articol is set only if the catalogue is open and has this code, with its
    // cursor on the article. Without it, the defaults below are skipped.
    if (articol && !(articol->Active() && articol->FindKey({ValoareCampText(cdsNew, u"Cod"_s)}))) articol = nullptr;
    // The row's own reference wins, and the article's is used only where the row has none. It is
    // read afresh at each call, so the second use below sees a reference reversed in between.
    const auto referinta = [&] {
        const QString proprie = ValoareCampText(cdsNew, u"Referinta"_s);
        return proprie.isEmpty() && articol ? CitesteCampText(*articol, u"Referinta"_s) : proprie;
    };

    // These two come first, so that the copies of a spread row get them too.
    if (!CitesteCampText(cdsOld, u"InaltimeManerModif"_s).isEmpty())
        cdsNew.FieldByName(u"InaltimeManerCeruta"_s).SetAsInteger(ValoareCampInt(cdsNew, u"InaltimeManer"_s));
    // The test is for the column, not for its value: a row that had a colour field and left it
    // empty keeps it empty.
    if (articol && !cdsOld.FindField(u"Culoare"_s))
        ScrieCampText(cdsNew, u"Culoare"_s, CitesteCampText(*articol, u"Culoare"_s));

    // Only layouts that have CotaOpusa express references in the old way. In the others there is
    // nothing left to convert, and no row is split.
    const TField* cotaOpusa = cdsOld.FindField(u"CotaOpusa"_s);
    if (!cotaOpusa) return;
    // A filled CotaOpusa means that the measure was taken from the opposite end. The new layout
    // says the same with the opposite reference and an inverted drawing.
    if (!cotaOpusa->AsString().isEmpty()) {
        ScrieCampText(cdsNew, u"DesenInvers"_s, u"X"_s);
        ScrieCampText(cdsNew, u"Referinta"_s, FFunctiiNV->ReferintaOpusa(referinta()));
    }
    if (referinta() == u"Echidistant") ImparteRandulEchidistant(cdsNew);
}
