// The tables of the stock (articles, movements, bars, remnants) and of the cutting optimisation that works on it.
#include "design/localtables/PasiLocali.h"
#include "platform/sql/SqlQuery.h"

namespace TabelLocal {
namespace {

// Builds the definitions of the stock and cutting tables: one public function per table returns a
// static object holding the columns, the indexes and, where there are any, the ordered steps that
// bring an existing table up to date. The index constants serve both the index lists and the steps
// that drop or rebuild them, so a change of columns here reaches both. The definitions copy these
// constants on their first call, which must therefore come after the constants have been
// initialised. Longer step lists come from helper functions, and their conditions receive the
// connection and table name through TStareActualizare. In the SQL texts, %1 stands for the table
// name.
const TIndexTabel IndexArticol = IndexUnic(u"Cod_Unic"_s, u"Cod, CodCuloare"_s);
// Covers Cod and Culoare as well as NrCrt, so PasiStoc has to take it into account whenever either
// of those two columns changes its width.
const TIndexTabel IndexNrCrt{u"NrCrt"_s, u"NrCrt, Cod, Culoare"_s};
// Not unique: several rows may share Cod, Culoare and Lung, for example when they differ in
// SufixCod or Bara.
const TIndexTabel IndexBare{u"Cod"_s, u"Cod, Culoare, Lung"_s};
// Allows one row of settings per pair of Cod and Culoare.
const TIndexTabel IndexSetariOpti = IndexUnic(u"Cod"_s, u"Cod, Culoare"_s);
// The name ends in 2 so that this index can stand beside the older FisierOpti until that one is
// dropped; see AreIndexulVechi.
const TIndexTabel IndexDetalii{u"FisierOpti2"_s, u"FisierOpti, NrOpti, Cod, Culoare, SufixCod, Lung"_s};

// Before there were applied colours, the colour was the base colour.
TPasActualizare AdaugaCulBaza() {
    // CulBaza holds 50 characters while Culoare can hold up to 200, hence the cut: a colour of 70
    // characters keeps its first 50. The update is nested in the step that adds the column,
    // because running it later would overwrite base colours that have since been set apart from
    // Culoare.
    return AdaugaNotNull(u"CulBaza"_s, Text(50), {},
                         {Ruleaza(u"UPDATE %1 SET CulBaza=SUBSTRING(Culoare, 1, 50) WHERE NOT Culoare IS NULL"_s)});
}

// The width of 50 must agree with the column lists of StocProfile, ResturiOpti and
// SetariOptiProfile, whose steps all use this helper.
TPasActualizare AdaugaCulorileAplicate() {
    return AdaugaFiecare(u"CulAplInt, CulAplExt, CulAplFlt"_s, Text(50), QString());
}

// COUNT(*) returns a row even for an empty table, so Fields(0) can be read without testing Eof;
// the count is then 0 and the condition false. The condition spares tables without NULL colours
// from losing their unique index for nothing.
bool AreArticoleFaraCuloare(const TStareActualizare& stare) {
    TSqlQuery randuri(&stare.Con);
    randuri.Open(u"SELECT COUNT(*) FROM %1 WHERE CodCuloare IS NULL"_s.arg(stare.Tabel));
    return randuri.Fields(0).AsInteger() > 0;
}

// Articles that the stock holds twice keep their rows; the unique index waits until somebody has merged them.
TPasiActualizare PasiStoc() {
    // True for every width other than 50, wider ones included: a Cod of 30 characters is changed,
    // one of 50 is left alone.
    const auto codIngust = [](const TField& camp) { return camp.Size() != 50; };
    // Takes the connection when the condition is called, not when the list is built, so it can see
    // the rows as the earlier steps left them.
    const auto faraDubluri = [](const TStareActualizare& stare) { return VerificaDubluriStoc(stare.Con).isEmpty(); };
    // The order matters. Turning NULL colours into '' can create duplicates: ('A', NULL) and ('A',
    // '') both become ('A', ''), which the unique index would reject, so it is dropped before that
    // update. SQL Server can refuse to alter a column that an index uses, so both indexes over Cod
    // go before its change there. The indexes are built at the end, when the rows are cleaned up
    // and the columns have their final widths.
    return {
        Ruleaza(u"DELETE FROM %1 WHERE Cod IS NULL"_s),
        Daca(AreArticoleFaraCuloare,
             {StergeIndex(IndexArticol.Nume), Ruleaza(u"UPDATE %1 SET CodCuloare='' WHERE CodCuloare IS NULL"_s)}),
        StergeIndex(u"Cod"_s),
        Adauga(u"SerieProfile"_s, Text(30)),
        Schimba(u"Denumire"_s, Text(100)),
        DacaColoana(u"Cod"_s, codIngust,
                    {DoarPe(svSQLServer, {StergeIndex(IndexArticol.Nume), StergeIndex(IndexNrCrt.Nume)}),
                     Schimba(u"Cod"_s, Text(50))}),
        Redimensioneaza(u"Culoare"_s, TextLung(100), IndexNrCrt),
        Daca(faraDubluri, {Indexeaza(IndexArticol)}),
        Indexeaza(IndexNrCrt),
    };
}

// Fills ID for the movements that were there before the column was added. The two updates split
// the rows by whether CodUnic is NULL, so no row is written twice. A row without DataOperare gets
// no date to build from.
void DaIdentificatoriMiscarilor(const TStareActualizare& stare) {
    // The date as 19 characters on every server, so that the order's code fits behind it.
    const QString data = stare.Con.Kind() == svPostgreSQL  ? u"TO_CHAR(DataOperare, 'YYYY-MM-DD HH24:MI:SS')"_s
                         : stare.Con.Kind() == svSQLServer ? u"CONVERT(CHAR(19), DataOperare, 120)"_s
                                                           : u"SUBSTR(DataOperare, 1, 19)"_s;
    // Servers join strings in different ways, so the expression is built for the provider in use.
    // The date takes 19 of the 25 characters of ID, which leaves six for what follows it; the
    // SUBSTRING below keeps the result within the column.
    const QString cuComanda = ConcatenareSQL(data, u"CodUnic"_s, stare.Con.ProviderName());
    stare.Con.Execute(
        u"UPDATE %1 SET ID=SUBSTRING(%2, 1, 25) WHERE NOT(CodUnic IS NULL)"_s.arg(stare.Tabel, cuComanda));
    // Joining a NULL CodUnic to the date would give NULL on many servers, so these rows take the
    // date alone, such as 2021-03-04 05:06:07. Two of them from the same second get the same ID,
    // so ID cannot serve as a unique key.
    stare.Con.Execute(u"UPDATE %1 SET ID=%2 WHERE (CodUnic IS NULL)"_s.arg(stare.Tabel, data));
}

// Culoare is resized together with IndexBare, which covers it, and the index is then asked for
// once more in case it does not exist yet. The updates at the end are limited to a range of
// versions and reduce Bara to two values: NULL becomes '', then everything that is not empty
// becomes 'X'. A NULL thus ends as '' and a 'D' as 'X'; the second update skips what the first one
// wrote. SufixCod must be added before the last update can name it.
TPasiActualizare PasiStocProfile() {
    return {
        AdaugaCulBaza(),
        AdaugaCulorileAplicate(),
        Redimensioneaza(u"Culoare"_s, TextLung(200), IndexBare),
        Adauga(u"VechimeRest"_s, Intreg()),
        Indexeaza(IndexBare),
        Adauga(u"ID"_s, Autonumar(), {Indexeaza(IndexAutonumar(u"ID"_s))}),
        AdaugaSiUmple(u"SufixCod"_s, TextLung(10)),
        Schimba(u"Denumire"_s, Text(100)),
        AdaugaFiecare(u"SertarRest, CodCicluProdSertarRest, NrFisierCNCSertarRest"_s, Intreg()),
        Adauga(u"GrupaSertarRest"_s, Text(10)),
        AdaugaCuIndex(u"IDRest"_s, Intreg()),
        Adauga(u"RestFolosit"_s, IngustFix(1)),
        Adauga(u"FolositInCicluProd"_s, Intreg()),
        AdaugaFiecare(u"DataCreare, OptiTime"_s, DataOra()),
        DoarPe(svSQLite, {LaVersiunile(2, 15000073, {Schimba(u"ID"_s, Autonumar())})}),
        LaVersiunile(0, 16999999,
                     {
                         Ruleaza(u"UPDATE %1 SET Bara='' WHERE Bara IS NULL"_s),
                         Ruleaza(u"UPDATE %1 SET Bara='X' WHERE NOT(Bara IS NULL) AND NOT(Bara='')"_s),
                         Ruleaza(u"UPDATE %1 SET Culoare='' WHERE Culoare IS NULL"_s),
                         Ruleaza(u"UPDATE %1 SET SufixCod='' WHERE SufixCod IS NULL"_s),
                     }),
    };
}

// Both resized columns belong to IndexSetariOpti, so each resize is given that index. Existing
// rows receive 'X', 100 and 0 in the three filled columns, whereas the column list of
// SetariOptiProfile sets no such defaults; code that inserts rows has to supply the values itself.
TPasiActualizare PasiSetariOptiProfile() {
    // A copy, so that the flag set below applies to the MySQL step alone and the index in the
    // table definition stays as declared.
    TIndexTabel faraDubluri = IndexSetariOpti;
    faraDubluri.IgnoraDubluri = true;
    return {
        AdaugaCulBaza(),
        Adauga(u"Grupare"_s, TextLung(20)),
        Sterge(u"ConsPierdTotala"_s),
        Redimensioneaza(u"Cod"_s, TextLung(30), IndexSetariOpti),
        Redimensioneaza(u"Culoare"_s, TextLung(200), IndexSetariOpti),
        Sterge(u"GrosimeDisc, GrosimeDiscDubla, PierdereLaInceput, PierdereLaSfarsit, Domeniu1"_s),
        AdaugaSiUmple(u"swDenProfilDinStoc"_s, IngustFix(1), u"X"_s),
        Adauga(u"IgnoraMsgFolosit"_s, IngustFix(1)),
        Adauga(u"CodBacSudura"_s, Text(20)),
        Schimba(u"Denumire"_s, Text(100)),
        Adauga(u"GrupaSertarRest"_s, Text(10)),
        AdaugaSiUmple(u"LimitaVechimeRest"_s, Intreg(), 100),
        AdaugaSiUmple(u"NrBareOdata"_s, Intreg(), 0),
        AdaugaCulorileAplicate(),
        Adauga(u"OptimizareSimplaPeUltimaBaraDacaIntra"_s, IngustFix(1)),
        Adauga(u"ModificatDe"_s, Text(70)),
        DoarPe(svMySQL, {Indexeaza(faraDubluri)}),
    };
}

// Tells whether the table still has the index under its former name. Once that index is dropped
// the condition turns false, so the replacement in Optimizari_Detalii happens once.
bool AreIndexulVechi(const TStareActualizare& stare) { return IndexExistaSQL(stare.Con, stare.Tabel, u"FisierOpti"_s); }

} // namespace

// Returns one line per pair of Cod and CodCuloare that occurs more than once, each value in
// quotes, or an empty list when there is none. PasiStoc needs only to know whether the list is
// empty; the lines themselves are readable enough to show to whoever merges the articles.
QStringList VerificaDubluriStoc(TSqlConnection& con) {
    // With the unique index in place there can be no duplicates, so the grouping over the whole
    // table is skipped. The test goes by name, so no other index on Stoc may be called Cod_Unic.
    if (IndexExistaSQL(con, u"Stoc"_s, IndexArticol.Nume)) return {};
    TSqlQuery dubluri(&con);
    // Three rows of the same pair still give a single line. GROUP BY puts NULL colours in one
    // group, so articles without a colour count as duplicates of each other here.
    dubluri.Open(u"SELECT Cod, CodCuloare FROM Stoc GROUP BY Cod, CodCuloare HAVING COUNT(*) > 1"_s);
    QStringList linii;
    // Both values go into one call of arg, which replaces the markers in a single pass; with
    // chained calls, a Cod containing %2 would be filled in by the second value.
    for (; !dubluri.Eof(); dubluri.Next())
        linii << u"\"%1\", \"%2\""_s.arg(dubluri.Fields(0).AsString(), dubluri.Fields(1).AsString());
    return linii;
}

// The static object is built on the first call and lives until the program ends, so callers may
// keep the reference. Cod and CodCuloare are NOT NULL because many servers treat NULLs in a unique
// index as different values, which would let the same article in twice. A width changed here must
// also be changed in PasiStoc, or new and updated tables will differ.
const TDefinitieTabel& Stoc() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrCrt"_s, Intreg()},
            {u"Cod"_s, Text(50), NotNull, ImplicitGol},
            {u"CodCuloare"_s, Text(20), NotNull, ImplicitGol},
            {u"Culoare, Denumire"_s, Text(100)},
            {u"Cantitate"_s, Decimal(20, 3)},
            {u"UM"_s, Text(10)},
            {u"Pret"_s, Decimal(10, 3)},
            {u"Valuta"_s, Text(3)},
            {u"CantMinima, CantOptima, CantMediePeZi"_s, Decimal(10, 3)},
            {u"Furnizor, SerieProfile"_s, Text(30)},
        }),
        .Indecsi = {IndexArticol, IndexNrCrt},
        .Pasi = PasiStoc(),
    };
    return tabel;
}

// The unique index pairs CodUnic with DataOperare, so one CodUnic can have several movements as
// long as their times differ. Filling ID is tied to the step that adds the column, which keeps a
// later update from replacing identifiers already in use.
const TDefinitieTabel& Miscari() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"DataOperare"_s, DataOra()},
            {u"OperatDe"_s, Text(70)},
            {u"Tip"_s, Varchar(10)},
            {u"CodUnic"_s, Intreg()},
            {u"CodIntern, CreatDe"_s, Text(70)},
            {u"IDUnicClient"_s, Varchar(20)},
            {u"Nume"_s, Text(100)},
            {u"NrOferta"_s, Intreg()},
            {u"Elemente"_s, MemoIngust(8000)},
            {u"Obs"_s, Memo(2000)},
            {u"TrecutInProdDe"_s, Text(70)},
            {u"DataTrecutInProd"_s, DataOra()},
            {u"Tabel"_s, Blob(ZeceMB)},
            {u"IDUnicOferta"_s, Varchar(20)},
            {u"NumeFisier"_s, Text(200)},
            {u"ID"_s, Varchar(25)},
        }),
        .Indecsi = {IndexUnic(u"CodUnic"_s, u"CodUnic, DataOperare"_s), IndexPe(u"ID"_s)},
        .Pasi =
            {
                InlocuiesteVanzatorul(3003004),
                Adauga(u"NumeFisier"_s, Text(200)),
                Adauga(u"ID"_s, Varchar(25), {Cheama(DaIdentificatoriMiscarilor)}),
                Schimba(u"CodIntern"_s, Text(70)),
                Schimba(u"NumeFisier"_s, Text(200)),
                Schimba(u"Nume"_s, Text(100)),
                Schimba(u"Obs"_s, Memo(2000)),
                Schimba(u"CreatDe"_s, Text(70)),
            },
    };
    return tabel;
}

// Rows with the same Cod and CodCuloare may repeat, and Ordine tells them apart. MySQL accepts an
// auto-increment column only if it is a key, and no index listed here covers Ordine, hence
// CheieMySQL.
const TDefinitieTabel& FisaMagazie() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Ordine"_s, Autonumar()},
            {u"Cod"_s, Text(30), NotNull, ImplicitGol},
            {u"CodCuloare"_s, Text(20), NotNull, ImplicitGol},
            {u"DataOperare"_s, DataOra()},
            {u"OperatDe, CodIntern"_s, Text(70)},
            {u"Nume"_s, Text(110)},
            {u"Intrare, Iesire, Sold"_s, Decimal(20, 3)},
        }),
        .CheieMySQL = u"Ordine"_s,
        .Indecsi = {{u"Cod_Unic"_s, u"Cod, CodCuloare"_s}}, // not unique, despite its name
        .Pasi = {Schimba(u"CodIntern"_s, Text(70)), Schimba(u"Nume"_s, Text(110))},
    };
    return tabel;
}

// New tables declare Bara and the four colour parts NOT NULL with an empty default, while Culoare
// and SufixCod may still be NULL, so queries comparing these two must allow for it. IDRest is a
// plain number here, to be supplied by whoever inserts the row; only ID is numbered by the server.
const TDefinitieTabel& StocProfile() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Cod"_s, Text(30)},
            {u"Culoare"_s, Text(200)},
            {u"CulBaza, CulAplInt, CulAplExt, CulAplFlt"_s, Text(50), NotNull, ImplicitGol},
            {u"SufixCod"_s, Text(10)},
            {u"Lung"_s, Intreg()},
            {u"SerieProfile"_s, Text(30)},
            {u"Denumire"_s, Text(100)},
            {u"Bara"_s, Varchar(1), NotNull, ImplicitGol},
            {u"NrBucati, VechimeRest"_s, Intreg()},
            {u"GrupaSertarRest"_s, Text(10)},
            {u"SertarRest, CodCicluProdSertarRest, NrFisierCNCSertarRest"_s, Intreg()},
            {u"ID"_s, Autonumar()},
            {u"IDRest"_s, Intreg()},
            {u"RestFolosit"_s, IngustFix(1)},
            {u"FolositInCicluProd"_s, Intreg()},
            {u"DataCreare, OptiTime"_s, DataOra()},
        }),
        .CheieMySQL = u"ID"_s,
        .Indecsi = {IndexAutonumar(u"ID"_s), IndexBare, IndexPe(u"IDRest"_s)},
        .Pasi = PasiStocProfile(),
    };
    return tabel;
}

// Here the server numbers IDRest, unlike in StocProfile. No index covers Culoare, so a plain
// Schimba is enough to widen it, where StocProfile has to pass its index along. CulBaza is filled
// from Culoare as it stands before that change.
const TDefinitieTabel& ResturiOpti() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"IDRest"_s, Autonumar()},
            {u"Cod"_s, Text(30)},
            {u"Culoare"_s, Text(200)},
            {u"CulBaza, CulAplInt, CulAplExt, CulAplFlt"_s, Text(50), NotNull, ImplicitGol},
            {u"SufixCod"_s, Text(10)},
            {u"Lung"_s, Intreg()},
            {u"SerieProfile"_s, Text(30)},
            {u"Denumire"_s, Text(100)},
            {u"VechimeRest"_s, Intreg()},
            {u"GrupaSertarRest"_s, Text(10)},
            {u"CodCicluProd, NrFisierCNC, NrStocImplicit, NrSetariCNCImplicit"_s, Intreg()},
            {u"ID20"_s, IngustFix(20)},
        }),
        .CheieMySQL = u"IDRest"_s,
        .Indecsi = {IndexAutonumar(u"IDRest"_s), IndexPe(u"ID20"_s)},
        .Pasi =
            {
                AdaugaCulBaza(),
                AdaugaCulorileAplicate(),
                AdaugaFiecare(u"NrStocImplicit, NrSetariCNCImplicit"_s, Intreg()),
                Schimba(u"Culoare"_s, TextLung(200)),
            },
    };
    return tabel;
}

// Each group may appear once. The table has no update steps, so a column added here later needs a
// step as well, or existing tables will not receive it.
const TDefinitieTabel& GrupeSertarRest() {
    static const TDefinitieTabel tabel{
        .Coloane = {{u"Grupa"_s, Text(10)}, {u"ProfilePerSertar"_s, Intreg()}},
        .Indecsi = {IndexUnic(u"Grupa"_s)},
    };
    return tabel;
}

// Serie is not part of the unique key, so the same Cod and Culoare cannot have separate settings
// in two series. Columns that PasiSetariOptiProfile drops, such as Domeniu1, must not return to
// this list while that step remains.
const TDefinitieTabel& SetariOptiProfile() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"Serie, Cod"_s, Text(30)},
            {u"Culoare"_s, Text(200)},
            {u"CulBaza, CulAplInt, CulAplExt, CulAplFlt"_s, Text(50), NotNull, ImplicitGol},
            {u"Denumire"_s, Text(100)},
            {u"NrMinimBare"_s, Varchar(1)},
            {u"Domeniu2, LungPierdCapeti, LungMinCapeti"_s, Intreg()},
            {u"OptimizareDubla, OptimizareSimplaPeUltimaBaraDacaIntra, ComandaUtilaje"_s, Varchar(1)},
            {u"Grupare"_s, Text(20)},
            {u"GrupaSertarRest"_s, Text(10)},
            {u"swDenProfilDinStoc, IgnoraMsgFolosit"_s, Varchar(1)},
            {u"LimitaVechimeRest, NrBareOdata"_s, Intreg()},
            {u"ModificatDe"_s, Text(70)},
            {u"CodBacSudura"_s, Text(20)},
        }),
        .Indecsi = {IndexSetariOpti},
        .Pasi = PasiSetariOptiProfile(),
    };
    return tabel;
}

// Rows from before ResturiSterse and OptiPrExOpti existed are marked 'X' in both, and
// NrStocResturi becomes 0; the two error columns are added without a value, so readers must expect
// them to be unset in old rows. NumeComenzi holds 60000 characters here but 100 in
// Optimizari_Detalii, so a long list does not fit there unshortened.
const TDefinitieTabel& Optimizari() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"NrOpti"_s, Autonumar()},
            {u"OptimizatDe"_s, Text(70)},
            {u"Data"_s, DataOra()},
            {u"NumeComenzi"_s, Text(60000)},
            {u"CoduriUniceOferta, CoduriUniceComanda"_s, Ingust(60000)},
            {u"CodCicluProd, NrFisierCNC, NrStoc, NrStocResturi"_s, Intreg()},
            {u"ResturiSterse, OptiPrExOpti, EroriNVTalvik, EroriCNC"_s, IngustFix(1)},
            {u"DenSetariMasini"_s, Text(70)},
            {u"Opti"_s, Blob(ZeceMB)},
            {u"Opti_NDR, Opti2_PDF"_s, Blob(OSutaMB)},
        }),
        .Indecsi = {IndexAutonumarUnic(u"NrOpti"_s)},
        .Pasi =
            {
                Adauga(u"DenSetariMasini"_s, Text(70)),
                AdaugaFiecare(u"CoduriUniceOferta, CoduriUniceComanda"_s, Ingust(60000)),
                AdaugaSiUmple(u"ResturiSterse"_s, IngustFix(1), u"X"_s),
                AdaugaSiUmple(u"OptiPrExOpti"_s, IngustFix(1), u"X"_s),
                AdaugaFiecare(u"EroriNVTalvik, EroriCNC"_s, IngustFix(1)),
                Adauga(u"Opti2_PDF"_s, Blob(OSutaMB)),
                AdaugaSiUmple(u"NrStocResturi"_s, Intreg(), 0),
            },
    };
    return tabel;
}

// SufixCod comes first because IndexDetalii covers it and cannot be built without it. If the old
// index is still there, the new one is built before the old one is dropped, so the table is not
// left without an index in between. NrOpti is an ordinary number here, not assigned by the server
// as in Optimizari, and it may repeat, since one optimisation can have many detail rows.
const TDefinitieTabel& Optimizari_Detalii() {
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"FisierOpti"_s, Text(20)},
            {u"NrOpti"_s, Intreg()},
            {u"OptimizatDe"_s, Text(70)},
            {u"Data"_s, DataOra()},
            {u"NumeComenzi"_s, Text(100)},
            {u"CodCicluProd, NrFisierCNC, NrStoc"_s, Intreg()},
            {u"DenSetariMasini"_s, Text(70)},
            {u"SerieProfile"_s, Text(60)},
            {u"Cod"_s, Text(30)},
            {u"Culoare"_s, Text(200)},
            {u"SufixCod"_s, Text(10)},
            {u"Denumire"_s, Text(100)},
            {u"CodCuloare"_s, Text(20)},
            {u"Lung, Cantitate"_s, Intreg()},
            {u"DetO_vLungUtil, DetO_vLungCapeti, DetO_vLungTotal"_s, Zecimal(10)},
            {u"DetO_vNrCapetiIn, DetO_vNrCapetiOut, DetO_vNrBare"_s, Intreg()},
            {u"DetO_vProcentPierdere, DetO_vProcentCapeti"_s, Zecimal(6)},
            {u"DetO_NrExOpti"_s, Intreg()},
        }),
        .Indecsi = {IndexDetalii},
        .Pasi =
            {
                Adauga(u"SufixCod"_s, Text(10), {StergeIndex(IndexDetalii.Nume), Indexeaza(IndexDetalii)}),
                Daca(AreIndexulVechi, {Indexeaza(IndexDetalii), StergeIndex(u"FisierOpti"_s)}),
                Schimba(u"Denumire"_s, Text(100)),
                Redimensioneaza(u"Culoare"_s, TextLung(200), IndexDetalii),
                Adauga(u"CodCuloare"_s, Text(20)),
                Adauga(u"DetO_NrExOpti"_s, Intreg()),
            },
    };
    return tabel;
}

} // namespace TabelLocal
