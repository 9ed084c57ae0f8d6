// Tables that the design database and the production database share, and conditions on order identifiers.
#include "design/definitions/ScripturiTabele.h"

#include "KSComponents/data/DefinitieTabel.h"
#include "platform/data/DataSet.h"

using namespace Coloana;

// Describes two tables, one for consumption and one for elements, and builds conditions that pick
// rows by order identifier. Each definition is a list of columns that TextCreareTabel turns into
// the creation script for a given server type, engine and table name, so the same columns serve
// wherever the table is created. The filter functions work apart from this: one collects
// identifiers from a data set and hands them to the other, which quotes them and splits them into
// groups.
TDefinitieTabel DefinitieConsumElemente() {
    return {.Coloane = {
                {"CodUnicOferta", Intreg(), true},
                {"IDUnicOferta", Literal("VARCHAR(20)"), true},
                {"PrimulCodUnicElement", Intreg(), true},
                {"NrBucTotalElement", Intreg(), true},
                {"Pozitie", Intreg(), true},
                {"SubPozitie", Text(10), true},
                {"SubPozitie2", Text(15), true},
                {"OrdineCat", Intreg(), true},
                {"Categorie", Text(30), true},
                {"Cod_Mag", Text(50), true},
                {"CodSimplu", Text(50), true},
                {"CodCuloare", Text(20), true},
                {"Denumire", Text(100), true},
                {"CantitateInit", Real(), true},
                {"Cantitate", Real(), true},
                {"NrBuc", Real(), true},
                {"UM", Text(10)},
                {"Pret", Real()},
                {"PretCuTaxe", Real(), true},
                {"PretFaraFormarePret", Real()},
                {"ProcentPierdere", Real(), true},
                {"Gramaj", Intreg()},
                {"MinuteNormare", Real()},
                {"MinuteNormareTotal", Real()}, // of all identical elements together
                {"IDUnicProfil", Intreg()},
                {"NrRama", Intreg()},
                {"NrTermopan", Intreg()},
                {"FisaMontaj", Ingust(1)},
                {"TermenAprovizionare", Intreg()},
                {"GrupaCentraliz0", Text(20)},
                {"GrupaCentraliz1", Text(20)},
                {"Produs", Text(70)},
                {"DenCategorie", Text(50)},
                {"Culoare", Text(100)},
                {"SufixCod", Text(10)},
                {"Cod_Mag_Initial", Text(50)},
                {"Cod_Mag_Initial2", Text(50)},
                {"Cod_MagVechi", Text(50)},
                {"SeparatorCodCul", Text(3)},
                {"DenumireSimpla", Text(100)},
                {"Marca", Text(20)},
                {"TipArticol", Text(20)},
                {"CantitateStr", Text(25)},
                {"CantitateStrEngleza", Text(20)},
                {"Valuta", Text(3)},
                {"PretCuTaxeInitial", Real()},
                {"ValutaInitial", Text(3)},
                {"Impachetare", Real()},
                {"RotunjesteLaImpachetare", IngustFix(1)},
                {"LungBara", Real()},
                {"MaterialeMontaj", IngustFix(1)},
                {"CatCentralizMontaj", Text(70)},
                {"Cat1Centralizator", Text(70)},
                {"Cat2Centralizator", Text(70)},
                {"Cat3Centralizator", Text(70)},
                {"GrupaCentraliz2", Text(20)},
                {"GrupaCentraliz3", Text(20)},
                {"NrBucInit", Real()},
                {"SuprafataVopsire", Real()},
                {"PerimetruVopsire", Real()},
                {"LivrarePeFer", IngustFix(1)},
                {"ArticolFeronerie", IngustFix(1)},
                {"Origine_cdsArticoleMontaj", IngustFix(1)},
                {"MinOrderQty", Real()},
                {"Furnizor", Text(50)},
                {"EsteAccesoriu", IngustFix(1)},
                {"GrupaAccesoriu", Text(50)},
                {"IndexAccesoriu", Intreg()},
                {"PozitieFerUsa", Intreg()},
                {"ID", IntregMare()},
                {"X", Intreg()},
                {"Y", Intreg()},
                {"ExportPomex", IngustFix(1)},
                {"ExportNVTalvik", IngustFix(1)},
                {"CallStack", Memo(10000)},
                {"CodCuloareSeparator", Text(24)},
            }};
}

// Columns that share a name with the consumption table are not always declared alike, so neither
// list can be copied from the other. X and Y are whole numbers there and real ones here, and
// PrimulCodUnicElement, SubPozitie and SubPozitie2 carry the true mark only there.
TDefinitieTabel DefinitieElemente() {
    return {.Coloane = {
                {"CodUnicOferta", Intreg(), true},
                {"IDUnicOferta", Literal("VARCHAR(20)"), true},
                {"PrimulCodUnicElement", Intreg()},
                {"NrBucTotalElement", Intreg(), true},
                {"PozitieParinteBaza", Intreg(), true},
                {"SubPozitie", Text(10)},
                {"SubPozitie2", Text(15)},
                {"PozitieParinte", Intreg()},
                {"PozitieElement", Intreg()},
                {"Tip", Intreg()},
                {"Cod_Mag", Text(50)},
                {"Denumire", Text(100)},
                {"SerieProfile", Text(50)},
                {"Culoare", Text(100)},
                {"Pret", Real()},
                {"PretFinal", Real()},
                {"PretFinalMontaj", Real()},
                {"PretOfertare", Real()},
                {"PretOfertareMontaj", Real()},
                {"PretDesfasurat", Real()},
                {"PretDesfasuratMontaj", Real()},
                {"X", Real()},
                {"Y", Real()},
                {"Z", Real()},
                {"Grupa", Text(50)},
                {"LivrarePeFer", IngustFix(1)},
                {"TipGeam", Intreg()},
                {"TipImbColt", Intreg()},
                {"ParamAcc", Text(1000000)},
                {"ProcentRabatAcc", Real()},
                {"Obs", Text(2000)},
                {"Amplasare", Text(50)},
                {"OptiuniSelFerUsa", Text(2000)},
            }};
}

QStringList ScriptCreareTabelConsumElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel) {
    // The table name comes last in this function but second in TextCreareTabel. All three are
    // QString, so a mix-up would still compile.
    return TextCreareTabel(DefinitieConsumElemente(), tabel, tipServer, motorMySQL);
}

QStringList ScriptCreareTabelElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel) {
    return TextCreareTabel(DefinitieElemente(), tabel, tipServer, motorMySQL);
}

// Reads the identifiers of all rows the data set yields, from First to Eof, so the row the caller
// was on does not matter. Duplicates are left in, since FiltruIDUnicOfertaDinLista removes them.
QString FiltruIDUnicOfertaDinDataSet(TDataSet& ds, int n) {
    QStringList lista;
    TControlsLock blocat(ds);
    // The field is looked up once, before the loop; AsString then gives the value of whichever row
    // is current.
    const TField& id = ds.FieldByName(u"IDUnicOferta"_s);
    for (ds.First(); !ds.Eof(); ds.Next()) lista << id.AsString();
    // No rows must mean no matches, hence a condition that is false for every row. The list
    // function would return empty text here, which adds no restriction at all.
    return lista.isEmpty() ? u"(1=0)"_s : FiltruIDUnicOfertaDinLista(lista, n);
}

// Puts at most n identifiers in each IN list and joins the lists with OR. For A, B, A, C and n = 2
// the result is (IDUnicOferta IN ('A','B') OR IDUnicOferta IN ('C')). With n of 1 or less, each
// identifier gets a list of its own.
QString FiltruIDUnicOfertaDinLista(const QStringList& lista, int n) {
    QStringList distincte = lista, conditii, valori;
    distincte.removeDuplicates();
    for (int i = 0; i < distincte.size(); ++i) {
        // Quotes inside an identifier are doubled, as SQL asks within a literal: O'Neil becomes
        // 'O''Neil'. The replacement changes the local copy, not the caller's list.
        valori << '\'' + distincte[i].replace('\'', u"''"_s) + '\'';
        // Goes on collecting until the group is full or the last identifier is reached. Without
        // the second test a final group that is not full, such as C in the example above, would be
        // lost.
        if (valori.size() < n && i + 1 < distincte.size()) continue;
        conditii << u"IDUnicOferta IN ("_s + valori.join(',') + ')';
        valori.clear();
    }
    // The outer brackets keep the OR parts together when the caller joins this with other
    // conditions by AND.
    return conditii.isEmpty() ? QString() : '(' + conditii.join(u" OR "_s) + ')';
}
