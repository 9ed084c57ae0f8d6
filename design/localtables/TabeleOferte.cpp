// The tables of offers and orders, of their files and consumption, and the generators of their codes. The extra fields that
// a plant defines are added to offers and orders afterwards (CampuriSup.cpp).
#include "design/definitions/orders/ScripturiTabele.h"
#include "design/localtables/PasiLocali.h"

namespace TabelLocal {
namespace {

// These lists are used by the functions below and are set up when the program starts. The table
// functions must therefore not be called while another file is still setting up its own globals,
// since the order between files is not fixed. A document column added here reaches Oferte2,
// ComenziEx2 and the upgrade steps, but Comenzi() writes out the names itself.
const QString Documente = u"Doc1, Doc2, Doc3, Doc4, Doc5, Doc6, Doc7, Doc8, Doc9, Doc10"_s;
// Used only by the upgrade steps of offers and orders; Oferte() and Comenzi() write out the same
// names for new tables, so a change has to be made in all three places.
const QString ListeleComenzii = u"FurnizoriFeronerie, GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, "
                                u"TipuriFerestre, OptiuniSelectabile"_s;
// For the upgrade steps, as with the lists above it; the definitions of offers and orders repeat
// the names.
const QString CuloriAplicate = u"CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs"_s;
// Added to both tables of orders; offers do not have these columns.
const QString CoduriProfile = u"CoduriToc, CoduriCcv, CoduriBndStulp, CoduriBagheta, CoduriPrSup"_s;
// Shared by the steps of offers and orders, which add them as real numbers.
const QString Procente = u"ProcentAdaus, ProcentRabat, ProcentRabat2"_s;
// Kept as one constant because it is needed in three places: in the definition of offers, after
// CreatIn is filled in an older table, and around the change of its type. The name is CreatIn, but
// it covers CreatDe as well.
const TIndexTabel IndexCreatIn{u"CreatIn"_s, u"CreatIn, CreatDe"_s};

// Version 4.2.49 wrote wrong values into this flag.
TPasActualizare GolesteFeroneriaDeUsa() {
    // Both ends are the same version, 4 * 1000000 + 2 * 1000 + 49, so tables last upgraded by an
    // earlier or a later one keep their flags. Null stands here for "not known", unlike an empty
    // flag.
    return LaVersiunile(4002049, 4002049, {Ruleaza(u"UPDATE %1 SET AreFeronerieDeUsa = NULL"_s)});
}

TPasActualizare AdaugaSalvari() { return AdaugaNotNull(u"Salvari"_s, Text(100000), {}); }

// ---- Offers

// The day of creation is the first eight characters of the identifier; one that does not begin with digits is left out.
TPasiActualizare CompleteazaCreatIn() {
    // One step for each kind of server, as each has its own way to test and convert a text; of the
    // four only that of the current server acts. "20190314..." gives the number 20190314. The
    // SQLite step has no condition: there a text that does not begin with digits is converted to
    // 0, the same value the column gets when it is added.
    return {
        DoarPe(
            svMySQL,
            {Ruleaza(u"UPDATE %1 SET CreatIn=SUBSTRING(IDUnicOferta, 1, 8) WHERE IDUnicOferta REGEXP '^[0-9]{8}'"_s)}),
        DoarPe(
            svSQLServer,
            {Ruleaza(
                u"UPDATE %1 SET CreatIn=CONVERT(CHAR(8),IDUnicOferta) WHERE IsNumeric(CONVERT(CHAR(8),IDUnicOferta))=1"_s)}),
        DoarPe(
            svPostgreSQL,
            {Ruleaza(
                u"UPDATE %1 SET CreatIn=CAST(SUBSTR(IDUnicOferta, 1, 8) AS INTEGER) WHERE IDUnicOferta ~ '^[0-9]{8}'"_s)}),
        DoarPe(svSQLite, {Ruleaza(u"UPDATE %1 SET CreatIn=CAST(SUBSTR(IDUnicOferta, 1, 8) AS INTEGER)"_s)}),
    };
}

// "CreatIn" once was a text.
TPasActualizare CreatInDevineNumar() {
    // On MySQL the column is still a text while it is cleaned: whatever is not purely digits, the
    // empty text included, becomes '0', then the day is filled in from the identifier, and only
    // then is the type changed. Changing it first would make the server convert texts that are no
    // numbers.
    TPasiActualizare mySQL = {Ruleaza(u"UPDATE %1 SET CreatIn='0' WHERE CreatIn NOT REGEXP '^[0-9]+$'"_s)};
    // CompleteazaCreatIn brings steps for all servers, but this list runs under DoarPe(svMySQL),
    // so just one of them has any effect.
    mySQL += CompleteazaCreatIn();
    mySQL.push_back(Ruleaza(u"ALTER TABLE %1 MODIFY CreatIn INTEGER"_s));
    // On SQL Server the type is changed right after the cleaning and the day is filled in
    // afterwards, into a column that is already a number.
    TPasiActualizare sqlServer = {Ruleaza(u"UPDATE %1 SET CreatIn='0' WHERE IsNumeric(CreatIn)=0"_s)};
    // SQL Server refuses to alter a column while an index covers it, so the change is wrapped in
    // SubIndex together with IndexCreatIn.
    sqlServer += SubIndex(Ruleaza(u"ALTER TABLE %1 ALTER COLUMN CreatIn INTEGER NOT NULL"_s), IndexCreatIn);
    sqlServer += CompleteazaCreatIn();
    // The type of the column decides, not the version: a column that is already a number is left
    // alone. There are branches for MySQL and SQL Server only; on the other servers nothing is
    // done.
    return DacaColoana(u"CreatIn"_s, [](const TField& camp) { return KindOf(camp.DataType()) == ckText; },
                       {DoarPe(svMySQL, mySQL), DoarPe(svSQLServer, sqlServer)});
}

TPasiActualizare PasiOferte() {
    // These steps hang on the adding of CreatIn: the day is filled in first and the index is laid
    // over the finished values, not over a column full of zeros.
    TPasiActualizare dupaCreatIn = CompleteazaCreatIn();
    dupaCreatIn.push_back(Indexeaza(IndexCreatIn));
    // A new column goes in here as a step and also into Oferte(). SubSerieProfile, added and then
    // changed to the same type, covers two cases: a table without the column, and one that has it
    // narrower. CreatInDevineNumar comes after the step that adds CreatIn and finds nothing to do
    // where it was just added as an integer. DataCreareMin starts as a copy of DataCreare, since
    // older rows know no earlier date.
    return {
        Adauga(u"CodIntern2"_s, Text(70)),
        AdaugaFiecare(u"DZ_Cod, CP_Cod, FT_Cod, Div1_Cod, Label_Cod"_s, Text(20)),
        Adauga(u"CodSetariMasini"_s, Text(50)),
        AdaugaFiecare(u"NrFisiereCNC, CoduriUniceComanda, CoduriCicluProd, NrDispLivrare"_s, Ingust(255), QString()),
        Adauga(u"DataTrecutInProd"_s, DataOra()),
        AdaugaNotNull(u"CreatIn"_s, Intreg(), u"0"_s, dupaCreatIn),
        AdaugaSiUmple(u"AreFeronerieDeUsa"_s, Ingust(1)),
        Adauga(u"CaleFisier"_s, Text(4096)),
        Adauga(u"TotalPret"_s, Real()),
        Adauga(u"TotalPretVal"_s, Text(3)),
        AdaugaFiecare(Procente, Real()),
        Adauga(u"DataComandaFerma"_s, DataOra()),
        Adauga(u"Container"_s, Text(60)),
        Adauga(u"GrupeAccesorii"_s, Text(500)),
        AdaugaFiecare(ListeleComenzii, Text(2000)),
        AdaugaFiecare(u"TotalFerestre, TotalUsi, TotalUsiBalcon, TotalTermopane, TotalPaneluri"_s, Intreg()),
        AdaugaFiecare(CuloriAplicate, Text(50)),
        Adauga(u"Bolte"_s, Intreg()),
        AdaugaSalvari(),
        Adauga(u"SubSerieProfile"_s, Text(150)),
        Schimba(u"SubSerieProfile"_s, Text(150)),
        AdaugaFiecare(u"Nume2, Nume3"_s, Text(100)),
        Adauga(u"CIF"_s, Text(30)),
        Adauga(u"JudetLivrare"_s, Text(20)),
        Adauga(u"DataDeschisDe"_s, DataOra()),
        GolesteFeroneriaDeUsa(),
        Schimba(u"Obs"_s, Memo(2000)),
        Schimba(u"CodIntern, CodIntern2"_s, Text(70)),
        Schimba(u"NumeFisier, Culoare"_s, Text(200)),
        Schimba(u"AprobatTehnic, ComandaFerma"_s, Text(75)),
        CreatInDevineNumar(),
        Schimba(u"Dealer"_s, Text(30)),
        Schimba(u"Nume, Nume2, Nume3"_s, Text(100)),
        Schimba(u"OrasLivrare"_s, Text(40)),
        Schimba(u"CodPostalLivrare"_s, Text(20)),
        Adauga(u"DataCreareMin"_s, DataOra(), {Ruleaza(u"UPDATE %1 SET DataCreareMin=DataCreare"_s)}),
        Schimba(u"CreatDe"_s, Text(70)),
        Schimba(u"InregistratDe"_s, Text(70), NotNull),
        Schimba(u"TrimisDe, TrecutInProdDe, DeschisDe"_s, Text(70)),
    };
}

// Sets the columns of a new table and those that the upgrade adds. The step in PasiOferte2 that
// drops "FisierVechi10" has its number written by hand and does not follow this constant.
constexpr int NrFisiereVechi = 10; // earlier versions of an offer's file

// Builds the list with a loop because the older files come in pairs: FisierVechi1 with
// DataModificare1, up to FisierVechi10 with DataModificare10, 20 columns in all. The current file
// stands before them, and the ten documents come last.
TColoane ColoaneOferte2() {
    TColoane coloane = {{u"IDUnicOferta"_s, Varchar(20), NotNull}, {u"Fisier"_s, Blob(ZeceMB)}};
    for (int i = 1; i <= NrFisiereVechi; ++i)
        coloane += {{u"FisierVechi%1"_s.arg(i), Blob(ZeceMB)}, {u"DataModificare%1"_s.arg(i), DataOra()}};
    return coloane +=
           Desfasoara({{u"CaleFisier"_s, Text(4096)}, {u"VarStatistica"_s, Blob(ZeceMB)}, {Documente, Blob(DoiGB)}});
}

// The steps add what an older table lacks; the number of older files comes from the same constant
// as in ColoaneOferte2, so both name the same columns.
TPasiActualizare PasiOferte2() {
    // Turns a name into a list for AdaugaFiecare: "FisierVechi" gives "FisierVechi1;FisierVechi2;"
    // and so on up to 10. The names are parted by a semicolon here, by a comma in the lists
    // written out by hand.
    const auto numerotate = [](const QString& nume) {
        QStringList lista;
        for (int i = 1; i <= NrFisiereVechi; ++i) lista << nume + QString::number(i);
        return lista.join(u';');
    };
    // Asks the probe of the table whether the first of the older files is missing. In that case
    // FisierVechi10 is dropped too, and the steps after it create the whole row of them alike. The
    // test must stand before these steps, since once they have run, FisierVechi1 is always found.
    const auto faraPrimul = [](const TStareActualizare& stare) { return !stare.Sonda.FindField(u"FisierVechi1"_s); };
    return {
        Adauga(u"CaleFisier"_s, Text(4096)),
        AdaugaFiecare(Documente, Blob(DoiGB)),
        Daca(faraPrimul, {Sterge(u"FisierVechi10"_s)}),
        AdaugaFiecare(numerotate(u"FisierVechi"_s), Blob(DoiGB)),
        AdaugaFiecare(numerotate(u"DataModificare"_s), DataOra()),
    };
}

// ---- Orders

// What orders and extended orders got first; the latter have no statistics.
TPasiActualizare PrimeleAdaugiriLaComenzi(bool cuStatistica) {
    // Both PasiComenzi and PasiComenziEx begin with this list, so a step put here runs on both
    // tables, and its column must belong to both. 3002003 is version 3.2.3, the one that brought
    // the new identifier of clients.
    TPasiActualizare pasi = {
        InlocuiesteVanzatorul(3002003),
        Adauga(u"CodUnicGrupa"_s, Intreg()),
        Adauga(u"TotalSuprafata"_s, Zecimal(10)),
        AdaugaFiecare(u"TotalFerestreUsi, TotalFerestre, TotalUsi, TotalUsiBalcon, TotalTermopane, "
                      u"TotalPaneluri, TotalGeneralFerUsi"_s,
                      Intreg()),
        Adauga(u"TotalGeneralPret"_s, Real()),
        Adauga(u"TotalGeneralPretVal"_s, Text(3)),
        AdaugaFiecare(Procente, Real()),
        Adauga(u"NumeFisier"_s, Text(200)),
    };
    // For extended orders VarStatistica is kept in ComenziEx2, next to the file, and so must not
    // be added to ComenziEx.
    if (cuStatistica) pasi.push_back(Adauga(u"VarStatistica"_s, Blob(ZeceMB)));
    // The remaining steps follow in the same order for both tables. The flags are cleared last,
    // after the step that adds AreFeronerieDeUsa, since the update would fail without the column.
    return pasi += {
               AdaugaFiecare(u"CodCicluProd, TotalRame, CodUnicOferta"_s, Intreg()),
               AdaugaFiecare(u"CodClient, CodPunctOfertare"_s, Text(20)),
               Adauga(u"Dealer"_s, Text(30)),
               AdaugaFiecare(u"DZ_Cod, CP_Cod, FT_Cod, Div1_Cod"_s, Text(20)),
               Adauga(u"SerieProfile"_s, Text(30)),
               Adauga(u"SubSerieProfile"_s, Text(150)),
               Schimba(u"SubSerieProfile"_s, Text(150)),
               Adauga(u"Culoare"_s, Text(200)),
               AdaugaFiecare(CuloriAplicate, Text(50)),
               Adauga(u"Bolte"_s, Intreg()),
               AdaugaSiUmple(u"AreFormeNereg"_s, Ingust(1)),
               AdaugaSiUmple(u"AreFeronerieDeUsa"_s, Ingust(1)),
               GolesteFeroneriaDeUsa(),
           };
}

// Orders from before this column get the day of delivery as the day of mounting, so DataLivrare
// has to exist already. Later changes of one date do not touch the other.
TPasActualizare AdaugaDataMontaj() {
    return Adauga(u"DataMontaj"_s, DataOra(), {Ruleaza(u"UPDATE %1 SET DataMontaj=DataLivrare"_s)});
}

// A middle part common to both tables of orders. The index on IDUnicOferta is a plain one, because
// several orders may come from the same offer.
TPasiActualizare ListeSiLivrareLaComenzi() {
    return {
        Adauga(u"GrupeAccesorii"_s, Text(500)),
        AdaugaFiecare(ListeleComenzii, Text(2000)),
        Adauga(u"OrasLivrare"_s, Text(40)),
        AdaugaFiecare(u"JudetLivrare, TaraLivrare"_s, Text(20)),
        Adauga(u"CodSetariMasini"_s, Text(50)),
        AdaugaNotNull(u"NrFisiereCNC"_s, Ingust(255), {}),
        AdaugaSalvari(),
        Indexeaza(IndexPe(u"IDUnicOferta"_s)),
    };
}

// Has to stand before LargiriLaComenzi in both lists, as that one changes the type of Nume2, Nume3
// and InregistratDe, which are added here.
TPasiActualizare ClientulLaComenzi() {
    return {Adauga(u"InregistratDe"_s, Text(70)), AdaugaFiecare(u"Nume2, Nume3"_s, Text(100)),
            Adauga(u"CIF"_s, Text(30))};
}

// Each of the two tables has only one of the last two columns.
TPasiActualizare LargiriLaComenzi() {
    // DeschisDe belongs to Comenzi and IncheiereExecDe to ComenziEx. Since one list serves both,
    // it counts on Schimba passing over a name that the table does not have. These steps stand
    // near the end, so that columns added above are already there.
    return {
        Schimba(u"Obs"_s, Memo(2000)),
        Schimba(u"CodIntern, CodIntern2"_s, Text(70)),
        Schimba(u"NumeFisier, Culoare"_s, Text(200)),
        Schimba(u"Nume, Nume2, Nume3"_s, Text(100)),
        Schimba(u"Dealer"_s, Text(30)),
        Schimba(u"OrasLivrare"_s, Text(40)),
        Schimba(u"CreatDe, InregistratDe, TrimisDe, TrecutInProdDe, DeschisDe, IncheiereExecDe"_s, Text(70)),
    };
}

// Combines the common parts with what only Comenzi has, such as InLucru, DeschisDe and the
// documents. In ComenziEx the documents are left out, as they are kept in ComenziEx2.
TPasiActualizare PasiComenzi() {
    // With statistics: Comenzi keeps VarStatistica in its own row.
    TPasiActualizare pasi = PrimeleAdaugiriLaComenzi(true);
    pasi += {
        Adauga(u"DeschisDe"_s, Text(70)),
        Adauga(u"DataDeschisDe"_s, DataOra()),
        AdaugaFiecare(CoduriProfile, Text(100)),
        Adauga(u"TrimisDe"_s, Text(70)),
        AdaugaDataMontaj(),
        AdaugaSiUmple(u"InLucru"_s, Ingust(1)),
        Adauga(u"CodIntern2"_s, Text(70)),
        Adauga(u"DataModificare"_s, DataOra()),
    };
    pasi += ListeSiLivrareLaComenzi();
    pasi += ClientulLaComenzi();
    pasi += LargiriLaComenzi();
    return pasi += {AdaugaFiecare(Documente, Blob(DoiGB))};
}

// The year and month in which the execution ended.
TPasActualizare AdaugaIncheiereExec() {
    // Makes the update for one server from its expression. Orders not yet ended are left out:
    // their date is Null, the expression would give Null too, and the column does not accept it.
    // They keep the empty text.
    const auto scrie = [](TSqlServerKind server, const QString& anSiLuna) {
        return DoarPe(server, {Ruleaza(u"UPDATE %1 SET IncheiereExec="_s + anSiLuna +
                                       u" WHERE DataIncheiereExec IS NOT NULL"_s)});
    };
    // Each server gives the same six characters: an end on 14 March 2019 becomes "201903". On SQL
    // Server, style 1 writes the date as 03/14/19 and CHAR(2) keeps the month from it. The leading
    // zero of the month matters, as the texts are then in the order of time. The index is created
    // last, over the filled column.
    return AdaugaNotNull(
        u"IncheiereExec"_s, Ingust(6), {},
        {scrie(svMySQL, u"CONCAT(YEAR(DataIncheiereExec), SUBSTRING(DataIncheiereExec, 6, 2))"_s),
         scrie(svSQLServer, u"CONVERT(CHAR(4),YEAR(DataIncheiereExec))+CONVERT(CHAR(2), DataIncheiereExec, 1)"_s),
         scrie(svPostgreSQL, u"TO_CHAR(DataIncheiereExec, 'YYYYMM')"_s),
         scrie(svSQLite, u"SUBSTR(DataIncheiereExec, 1, 4) || SUBSTR(DataIncheiereExec, 6, 2)"_s),
         Indexeaza(IndexPe(u"IncheiereExec"_s))});
}

// Follows PasiComenzi in its build but adds what belongs to the execution and the store:
// IesitDinMagazie, IncheiereExec, ScazutDinStoc. AdaugaIncheiereExec reads DataIncheiereExec,
// which no step here adds, so the table must have had it from the start.
TPasiActualizare PasiComenziEx() {
    TPasiActualizare pasi = PrimeleAdaugiriLaComenzi(false);
    pasi += {
        Adauga(u"TrimisDe"_s, Text(70)),
        AdaugaDataMontaj(),
        AdaugaSiUmple(u"IesitDinMagazie"_s, Ingust(1)),
        AdaugaFiecare(u"CodIntern2, IncheiereExecDe"_s, Text(70)),
        Adauga(u"DataModificare"_s, DataOra()),
        AdaugaFiecare(CoduriProfile, Text(100)),
    };
    pasi += ListeSiLivrareLaComenzi();
    pasi.push_back(AdaugaIncheiereExec());
    pasi += ClientulLaComenzi();
    pasi += {AdaugaSiUmple(u"ScazutDinStoc"_s, Ingust(1)), Adauga(u"DataDeLansatExec"_s, DataOra())};
    pasi += LargiriLaComenzi();
    // The step is held in a variable because Fortat has to be set on it; no other step in these
    // lists has that mark. The range of versions keeps the forced change from being repeated at
    // every later upgrade: it ends with 14000066, that is 14.0.66.
    TPasActualizare documente = Schimba(u"DocumenteListate"_s, Memo(11534336));
    documente.Fortat = true;
    return pasi += {LaVersiunile(2, 14000066, {documente})};
}

// The columns of the orders, most of them, in another order.
TColoane ColoaneComenziEx() {
    // Takes a stretch of columns, both ends included, out of the definition of Comenzi, so that
    // names and types are the same in both tables. A column put inside one of these stretches in
    // Comenzi() thus appears in new tables ComenziEx by itself, while existing ones need a step in
    // PasiComenziEx. Moving or renaming a column at an end of a stretch changes what is taken
    // here.
    const auto ca = [](const QString& deLa, const QString& panaLa) {
        return ColoaneleDintre(Comenzi().Coloane, deLa, panaLa);
    };
    // The stretches leave out on purpose of the layout the file, the consumption, VarStatistica,
    // DeschisDe, DataDeschisDe, InLucru and the documents; file, statistics and documents are
    // found in ComenziEx2.
    TColoane coloane = ca(u"CodUnic"_s, u"DataTrecutInProd"_s);
    coloane += ca(u"DataDeLansatExec"_s, u"DataLansareExec"_s);
    // These two and the ones for the store are not in Comenzi and are therefore written out. They
    // must have the same types as in the steps of PasiComenziEx.
    coloane += {{u"DataIncheiereExec"_s, DataOra()}, {u"IncheiereExecDe"_s, Text(70)}};
    coloane += ca(u"DataLivrareInitiala"_s, u"DataMontaj"_s);
    coloane += ca(u"DataModificare"_s, u"Salvari"_s);
    coloane += Desfasoara({{u"IntratInMagazie, IesitDinMagazie"_s, IngustFix(1)}, {u"DataRealaLivrare"_s, DataOra()}});
    coloane += ca(u"DocumenteListate"_s, u"ScazutDinStoc"_s);
    coloane += ca(u"IDUnicOferta"_s, u"NumeFisier"_s);
    coloane += ca(u"CodCicluProd"_s, u"OptiuniSelectabile"_s);
    // Six characters, year and month as AdaugaIncheiereExec writes them. Without a default value,
    // who inserts a row has to give it, the empty text for an order still open.
    coloane.push_back({u"IncheiereExec"_s, Varchar(6), NotNull});
    return coloane += ca(u"CodSetariMasini"_s, u"NrFisiereCNC"_s);
}

// ---- Consumption

TIndexTabel IndexElement() { return {u"IDUnicOferta"_s, u"IDUnicOferta, PrimulCodUnicElement"_s}; }

// A table that hands out numbers: who needs one inserts a row with an identifier of his own and reads the number back.
TDefinitieTabel GeneratorDeCoduri(const QString& cod, const TColoane& altele = {}, TPasiActualizare pasi = {}) {
    // The number is the first column and the identifier the last, with those of the caller between
    // them. ID has a plain index since the number is read back by it; nothing in the table keeps
    // two rows from having the same ID, so the one who inserts has to choose an identifier that is
    // his alone.
    TColoane coloane = {{cod, Autonumar()}};
    coloane += altele;
    coloane.push_back({u"ID"_s, Varchar(20), NotNull});
    // The members are given by position here, not by name as elsewhere, so this line depends on
    // their order in TDefinitieTabel. The name of the numbered column goes in second place.
    return {coloane, cod, {IndexAutonumar(cod), IndexPe(u"ID"_s)}, std::move(pasi)};
}

} // namespace

const TDefinitieTabel& Oferte() {
    // CreatIn holds the day of creation as a number, 20190314 for 14 March 2019, so comparing two
    // numbers compares the days. IDUnicOferta is the key and begins with the same eight digits in
    // the usual case. A column added here also needs a step in PasiOferte, or tables already in
    // use will lack it.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"CreatIn"_s, Intreg(), NotNull},
            {u"CreatDe, InregistratDe"_s, Text(70), NotNull},
            {u"TrimisDe"_s, Text(70)},
            {u"CodUnicOferta"_s, Intreg()},
            {u"Container"_s, Text(60)},
            {u"IDUnicClient"_s, Varchar(20), NotNull},
            {u"Nume, Nume2, Nume3"_s, Text(100)},
            {u"CIF"_s, Text(30)},
            {u"NrOferta"_s, Intreg()},
            {u"Obs"_s, Memo(2000)},
            {u"DataCreare, DataInregistrare, DataModificare"_s, DataOra()},
            {u"Salvari"_s, Text(100000), NotNull, ImplicitGol},
            {u"DataLivrare, DataMontaj, DataCreareMin"_s, DataOra()},
            {u"ComandaFerma"_s, Text(75)},
            {u"DataComandaFerma"_s, DataOra()},
            {u"AprobatTehnic"_s, Text(75)},
            {u"DataAprobatTehnic"_s, DataOra()},
            {u"TrecutInProductie"_s, IngustFix(1)},
            {u"TrecutInProdDe"_s, Text(70)},
            {u"DataTrecutInProd"_s, DataOra()},
            {u"StradaLivrare"_s, Text(100)},
            {u"CodPostalLivrare"_s, Text(20)},
            {u"OrasLivrare"_s, Text(40)},
            {u"JudetLivrare, TaraLivrare"_s, Text(20)},
            {u"TotalSuprafata"_s, Decimal(10, 2)},
            {u"TotalFerestreUsi, TotalFerestre, TotalUsi, TotalUsiBalcon, TotalTermopane, TotalPaneluri"_s, Intreg()},
            {u"TotalPret"_s, Real()},
            {u"TotalPretVal"_s, Text(3)},
            {u"ProcentAdaus, ProcentRabat, ProcentRabat2"_s, Real()},
            {u"CodIntern, CodIntern2"_s, Text(70)},
            {u"IDUnicOferta"_s, Varchar(20), NotNull},
            {u"NumeFisier"_s, Text(200)},
            {u"CaleFisier"_s, Text(4096)},
            {u"TotalRame"_s, Intreg()},
            {u"CodClient, CodPunctOfertare"_s, Text(20)},
            {u"Dealer"_s, Text(30)},
            {u"DZ_Cod, CP_Cod, FT_Cod, Div1_Cod, Label_Cod"_s, Text(20)},
            {u"SerieProfile"_s, Text(30)},
            {u"SubSerieProfile"_s, Text(150)},
            {u"Culoare"_s, Text(200)},
            {u"CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs"_s, Text(50)},
            {u"Bolte"_s, Intreg()},
            {u"AreFormeNereg, AreFeronerieDeUsa"_s, IngustFix(1)},
            {u"GrupeAccesorii"_s, Text(500)},
            {u"FurnizoriFeronerie, GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, "
             u"TipuriFerestre, OptiuniSelectabile"_s,
             Text(2000)},
            {u"DeschisDe"_s, Text(70)},
            {u"DataDeschisDe"_s, DataOra()},
            {u"CodSetariMasini"_s, Text(50)},
            {u"NrFisiereCNC, CoduriUniceComanda, CoduriCicluProd, NrDispLivrare"_s, Varchar(255), NotNull, ImplicitGol},
        }),
        .Indecsi = {IndexUnic(u"IDUnicOferta"_s), IndexPe(u"CreatDe"_s), IndexCreatIn, IndexPe(u"IDUnicClient"_s),
                    IndexPe(u"CodIntern"_s)},
        .Pasi = PasiOferte(),
    };
    return tabel;
}

const TDefinitieTabel& Oferte2() {
    // A row belongs to the row of Oferte with the same IDUnicOferta, and the unique index allows
    // one for each offer. The files are kept here, so that a query for all columns of Oferte does
    // not drag them along.
    static const TDefinitieTabel tabel{
        .Coloane = ColoaneOferte2(),
        .Indecsi = {IndexUnic(u"IDUnicOferta"_s)},
        .Pasi = PasiOferte2(),
    };
    return tabel;
}

const TDefinitieTabel& Comenzi() {
    // The order of the columns is used by ColoaneComenziEx, which cuts its stretches out of this
    // list. CodUnic is a plain integer here, not numbered by this table; CodComandaUnic is the one
    // with an automatic CodUnic. IDUnicOferta is indexed but not unique, so an offer can have
    // several orders.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"CodUnic"_s, Intreg(), NotNull},
            {u"CodUnicOferta"_s, Intreg()},
            {u"CodIntern, CodIntern2, CreatDe, InregistratDe, TrimisDe"_s, Text(70)},
            {u"IDUnicClient"_s, Varchar(20)},
            {u"Nume, Nume2, Nume3"_s, Text(100)},
            {u"CIF"_s, Text(30)},
            {u"NrOferta"_s, Intreg()},
            {u"Elemente"_s, MemoIngust(8000)},
            {u"Obs"_s, Memo(2000)},
            {u"TrecutInProdDe"_s, Text(70)},
            {u"DataTrecutInProd, DataModificare"_s, DataOra()},
            {u"Salvari"_s, Text(100000), NotNull, ImplicitGol},
            {u"DataLivrareInitiala, DataLivrare, DataMontaj, DataDeLansatExec, DataLansareExec"_s, DataOra()},
            {u"DocumenteListate"_s, Memo(ZeceMB)},
            {u"ScazutDinStoc"_s, IngustFix(1)},
            {u"Fisier, Consum, ConsumEditat"_s, Blob(ZeceMB)},
            {u"IDUnicOferta"_s, Varchar(20), NotNull},
            {u"CodUnicGrupa"_s, Intreg()},
            {u"TotalSuprafata"_s, Decimal(10, 2)},
            {u"TotalFerestreUsi, TotalFerestre, TotalUsi, TotalUsiBalcon, TotalTermopane, "
             u"TotalPaneluri, TotalGeneralFerUsi"_s,
             Intreg()},
            {u"TotalGeneralPret"_s, Real()},
            {u"TotalGeneralPretVal"_s, Text(3)},
            {u"ProcentAdaus, ProcentRabat, ProcentRabat2"_s, Real()},
            {u"NumeFisier"_s, Text(200)},
            {u"VarStatistica"_s, Blob(ZeceMB)},
            {u"CodCicluProd, TotalRame"_s, Intreg()},
            {u"CodClient, CodPunctOfertare"_s, Text(20)},
            {u"Dealer"_s, Text(30)},
            {u"OrasLivrare"_s, Text(40)},
            {u"JudetLivrare, TaraLivrare, DZ_Cod, CP_Cod, FT_Cod, Div1_Cod"_s, Text(20)},
            {u"SerieProfile"_s, Text(30)},
            {u"SubSerieProfile"_s, Text(150)},
            {u"Culoare"_s, Text(200)},
            {u"CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs"_s, Text(50)},
            {u"Bolte"_s, Intreg()},
            {u"AreFormeNereg, AreFeronerieDeUsa"_s, IngustFix(1)},
            {u"CoduriToc, CoduriCcv, CoduriBndStulp, CoduriBagheta, CoduriPrSup"_s, Text(100)},
            {u"GrupeAccesorii"_s, Text(500)},
            {u"FurnizoriFeronerie, GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, "
             u"TipuriFerestre, OptiuniSelectabile"_s,
             Text(2000)},
            {u"DeschisDe"_s, Text(70)},
            {u"DataDeschisDe"_s, DataOra()},
            {u"InLucru"_s, IngustFix(1)},
            {u"CodSetariMasini"_s, Text(50)},
            {u"NrFisiereCNC"_s, Varchar(255), NotNull, ImplicitGol},
            {u"Doc1, Doc2, Doc3, Doc4, Doc5, Doc6, Doc7, Doc8, Doc9, Doc10"_s, Blob(DoiGB)},
        }),
        .Indecsi = {IndexUnic(u"CodUnic"_s), IndexPe(u"CodCicluProd"_s), IndexPe(u"IDUnicOferta"_s),
                    IndexPe(u"CodIntern"_s)},
        .Pasi = PasiComenzi(),
    };
    return tabel;
}

const TDefinitieTabel& ComenziEx() {
    // Building this table calls Comenzi() and so sets up that definition first, if nobody has
    // asked for it yet. Besides the indexes of Comenzi it has one on IncheiereExec, which finds
    // the orders ended in a given month.
    static const TDefinitieTabel tabel{
        .Coloane = ColoaneComenziEx(),
        .Indecsi = {IndexUnic(u"CodUnic"_s), IndexPe(u"CodCicluProd"_s), IndexPe(u"IDUnicOferta"_s),
                    IndexPe(u"IncheiereExec"_s), IndexPe(u"CodIntern"_s)},
        .Pasi = PasiComenziEx(),
    };
    return tabel;
}

const TDefinitieTabel& ComenziEx2() {
    // The large columns of the extended orders, joined to ComenziEx by CodUnic, with one row for
    // each order. The type and the names of the documents come from the same constants in the
    // definition and in the step.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara(
            {{u"CodUnic"_s, Intreg(), NotNull}, {u"Fisier, VarStatistica"_s, Blob(ZeceMB)}, {Documente, Blob(DoiGB)}}),
        .Indecsi = {IndexUnic(u"CodUnic"_s)},
        .Pasi = {AdaugaFiecare(Documente, Blob(DoiGB))},
    };
    return tabel;
}

const TDefinitieTabel& ConsumElement() {
    // The columns come from a definition shared with the rest of the program. The step AdaugaLipsa
    // works on the stretch from Produs to CallStack of that definition, so a column put inside it
    // reaches older tables by itself; one outside it needs its own step here. The index is not
    // unique, as an element has many rows of consumption.
    static const TDefinitieTabel tabel{
        .Coloane = DefinitieConsumElemente().Coloane,
        .Indecsi = {IndexElement()},
        .Pasi =
            {
                AdaugaFiecare(u"MinuteNormareTotal, Pret, PretFaraFormarePret"_s, Real()),
                Adauga(u"FisaMontaj"_s, IngustFix(1)),
                Adauga(u"TermenAprovizionare"_s, Intreg()),
                Adauga(u"UM"_s, Text(10)),
                AdaugaFiecare(u"GrupaCentraliz0, GrupaCentraliz1"_s, Text(20)),
                Adauga(u"CodSimplu"_s, Text(50)),
                Adauga(u"CodCuloare"_s, Text(20)),
                AdaugaLipsa(ColoaneleDintre(DefinitieConsumElemente().Coloane, u"Produs"_s, u"CallStack"_s)),
                Adauga(u"CodCuloareSeparator"_s, Text(24)),
                Schimba(u"Cod_Mag, CodSimplu"_s, Text(50)),
            },
    };
    return tabel;
}

const TDefinitieTabel& Elemente() {
    // The columns are taken from the shared definition, but the steps are written by hand: a
    // column added there reaches new tables only, until a step is put here. Culoare is added and
    // then changed to the same type, for tables that lack it and for those that have it narrower.
    static const TDefinitieTabel tabel{
        .Coloane = DefinitieElemente().Coloane,
        .Indecsi = {IndexElement()},
        .Pasi =
            {
                Schimba(u"Cod_Mag"_s, Text(50)),
                AdaugaFiecare(u"Z, PretOfertare, PretOfertareMontaj, PretDesfasurat, PretDesfasuratMontaj"_s, Real()),
                Adauga(u"TipImbColt"_s, Intreg()),
                Adauga(u"ParamAcc"_s, Text(1000000)),
                Adauga(u"ProcentRabatAcc"_s, Real()),
                Adauga(u"SerieProfile"_s, Text(50)),
                Adauga(u"Culoare"_s, Text(100)),
                Schimba(u"Culoare"_s, Text(100)),
                Adauga(u"Obs"_s, Text(2000)),
                Adauga(u"Amplasare"_s, Text(50)),
                Adauga(u"OptiuniSelFerUsa"_s, Text(2000)),
            },
    };
    return tabel;
}

const TDefinitieTabel& FerOptiAnterior() {
    // One row for each element of an offer, as the unique index runs over both numbers. In spite
    // of its prefix, swSaOptimizat is not a flag but a long text.
    static const TDefinitieTabel tabel{
        .Coloane =
            Desfasoara({{u"CodUnicOferta, CodUnicElement"_s, Intreg(), NotNull}, {u"swSaOptimizat"_s, Text(ZeceMB)}}),
        .Indecsi = {IndexUnic(u"CodUnicOferta"_s, u"CodUnicOferta, CodUnicElement"_s)},
    };
    return tabel;
}

const TDefinitieTabel& CodUnicOferta() {
    // Needs nothing besides the number and the identifier, and has no upgrade steps.
    static const TDefinitieTabel tabel = GeneratorDeCoduri(u"CodUnicOferta"_s);
    return tabel;
}

const TDefinitieTabel& CodComandaUnic() {
    // Carries one column more, TabelComandaEx, between the number and the identifier. Older tables
    // get ID first and its index after, since the index cannot be laid over a column that is not
    // there.
    static const TDefinitieTabel tabel =
        GeneratorDeCoduri(u"CodUnic"_s, {{u"TabelComandaEx"_s, Varchar(14)}},
                          {Adauga(u"ID"_s, IngustFix(20)), Indexeaza(IndexPe(u"ID"_s))});
    return tabel;
}

const TDefinitieTabel& CodCicluProd() {
    // Built like CodUnicOferta; the numbers of the two are counted separately, each by its own
    // table, so the same number may occur in both.
    static const TDefinitieTabel tabel = GeneratorDeCoduri(u"CodCicluProd"_s);
    return tabel;
}

} // namespace TabelLocal
