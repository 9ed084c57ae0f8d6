// Tables that the design database and the production database share, and conditions on order identifiers.
#include "design/definitions/orders/ScripturiTabele.h"

#include "KSComponents/data/DefinitieTabel.h"
#include "platform/data/DataSet.h"

using namespace Coloana;

// Builds the column lists of two tables and turns them into creating statements, and builds SQL
// conditions that pick rows by order identifier. Each definition function returns a new value,
// which the matching script function passes to TextCreareTabel together with the table name,
// server type and MySQL engine. The condition from a dataset only collects identifiers and leaves
// the removal of duplicates, quoting and splitting to the condition from a list. The two treat
// empty input differently: no rows give a condition that matches nothing, while an empty list
// gives no condition.
TDefinitieTabel DefinitieConsumElemente() {
    // The filters at the end of the file name the column IDUnicOferta in their text, so renaming
    // it here would leave them asking for a column that new tables lack.
    return {.Coloane = {
                {u"CodUnicOferta"_s, Intreg(), true},
                {u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                {u"PrimulCodUnicElement"_s, Intreg(), true},
                {u"NrBucTotalElement"_s, Intreg(), true},
                {u"Pozitie"_s, Intreg(), true},
                {u"SubPozitie"_s, Text(10), true},
                {u"SubPozitie2"_s, Text(15), true},
                {u"OrdineCat"_s, Intreg(), true},
                {u"Categorie"_s, Text(30), true},
                {u"Cod_Mag"_s, Text(50), true},
                {u"CodSimplu"_s, Text(50), true},
                {u"CodCuloare"_s, Text(20), true},
                {u"Denumire"_s, Text(100), true},
                {u"CantitateInit"_s, Real(), true},
                {u"Cantitate"_s, Real(), true},
                {u"NrBuc"_s, Real(), true},
                {u"UM"_s, Text(10)},
                {u"Pret"_s, Real()},
                {u"PretCuTaxe"_s, Real(), true},
                {u"PretFaraFormarePret"_s, Real()},
                {u"ProcentPierdere"_s, Real(), true},
                {u"Gramaj"_s, Intreg()},
                {u"MinuteNormare"_s, Real()},
                {u"MinuteNormareTotal"_s, Real()}, // of all identical elements together
                {u"IDUnicProfil"_s, Intreg()},
                {u"NrRama"_s, Intreg()},
                {u"NrTermopan"_s, Intreg()},
                {u"FisaMontaj"_s, Ingust(1)},
                {u"TermenAprovizionare"_s, Intreg()},
                {u"GrupaCentraliz0"_s, Text(20)},
                {u"GrupaCentraliz1"_s, Text(20)},
                {u"Produs"_s, Text(70)},
                {u"DenCategorie"_s, Text(50)},
                {u"Culoare"_s, Text(100)},
                {u"SufixCod"_s, Text(10)},
                {u"Cod_Mag_Initial"_s, Text(50)},
                {u"Cod_Mag_Initial2"_s, Text(50)},
                {u"Cod_MagVechi"_s, Text(50)},
                {u"SeparatorCodCul"_s, Text(3)},
                {u"DenumireSimpla"_s, Text(100)},
                {u"Marca"_s, Text(20)},
                {u"TipArticol"_s, Text(20)},
                {u"CantitateStr"_s, Text(25)},
                {u"CantitateStrEngleza"_s, Text(20)},
                {u"Valuta"_s, Text(3)},
                {u"PretCuTaxeInitial"_s, Real()},
                {u"ValutaInitial"_s, Text(3)},
                {u"Impachetare"_s, Real()},
                {u"RotunjesteLaImpachetare"_s, IngustFix(1)},
                {u"LungBara"_s, Real()},
                {u"MaterialeMontaj"_s, IngustFix(1)},
                {u"CatCentralizMontaj"_s, Text(70)},
                {u"Cat1Centralizator"_s, Text(70)},
                {u"Cat2Centralizator"_s, Text(70)},
                {u"Cat3Centralizator"_s, Text(70)},
                {u"GrupaCentraliz2"_s, Text(20)},
                {u"GrupaCentraliz3"_s, Text(20)},
                {u"NrBucInit"_s, Real()},
                {u"SuprafataVopsire"_s, Real()},
                {u"PerimetruVopsire"_s, Real()},
                {u"LivrarePeFer"_s, IngustFix(1)},
                {u"ArticolFeronerie"_s, IngustFix(1)},
                {u"Origine_cdsArticoleMontaj"_s, IngustFix(1)},
                {u"MinOrderQty"_s, Real()},
                {u"Furnizor"_s, Text(50)},
                {u"EsteAccesoriu"_s, IngustFix(1)},
                {u"GrupaAccesoriu"_s, Text(50)},
                {u"IndexAccesoriu"_s, Intreg()},
                {u"PozitieFerUsa"_s, Intreg()},
                {u"ID"_s, IntregMare()},
                {u"X"_s, Intreg()},
                {u"Y"_s, Intreg()},
                {u"ExportPomex"_s, IngustFix(1)},
                {u"ExportNVTalvik"_s, IngustFix(1)},
                {u"CallStack"_s, Memo(10000)},
                {u"CodCuloareSeparator"_s, Text(24)},
            }};
}

// The columns resemble those of the consumption table but are not interchangeable: X and Y are
// Real here and Intreg there, and PrimulCodUnicElement and SubPozitie carry the extra true only
// there. A change to a column that both tables have must therefore be made in each list
// separately.
TDefinitieTabel DefinitieElemente() {
    return {.Coloane = {
                {u"CodUnicOferta"_s, Intreg(), true},
                {u"IDUnicOferta"_s, Literal("VARCHAR(20)"), true},
                {u"PrimulCodUnicElement"_s, Intreg()},
                {u"NrBucTotalElement"_s, Intreg(), true},
                {u"PozitieParinteBaza"_s, Intreg(), true},
                {u"SubPozitie"_s, Text(10)},
                {u"SubPozitie2"_s, Text(15)},
                {u"PozitieParinte"_s, Intreg()},
                {u"PozitieElement"_s, Intreg()},
                {u"Tip"_s, Intreg()},
                {u"Cod_Mag"_s, Text(50)},
                {u"Denumire"_s, Text(100)},
                {u"SerieProfile"_s, Text(50)},
                {u"Culoare"_s, Text(100)},
                {u"Pret"_s, Real()},
                {u"PretFinal"_s, Real()},
                {u"PretFinalMontaj"_s, Real()},
                {u"PretOfertare"_s, Real()},
                {u"PretOfertareMontaj"_s, Real()},
                {u"PretDesfasurat"_s, Real()},
                {u"PretDesfasuratMontaj"_s, Real()},
                {u"X"_s, Real()},
                {u"Y"_s, Real()},
                {u"Z"_s, Real()},
                {u"Grupa"_s, Text(50)},
                {u"LivrarePeFer"_s, IngustFix(1)},
                {u"TipGeam"_s, Intreg()},
                {u"TipImbColt"_s, Intreg()},
                {u"ParamAcc"_s, Text(1000000)},
                {u"ProcentRabatAcc"_s, Real()},
                {u"Obs"_s, Text(2000)},
                {u"Amplasare"_s, Text(50)},
                {u"OptiuniSelFerUsa"_s, Text(2000)},
            }};
}

// The table name comes last here but second in TextCreareTabel. All three parameters are QString,
// so a swapped pair would compile without complaint and only show up in the statements.
QStringList ScriptCreareTabelConsumElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel) {
    return TextCreareTabel(DefinitieConsumElemente(), tabel, tipServer, motorMySQL);
}

// Takes its arguments in the same order as the function above, so the same care applies when
// passing them on.
QStringList ScriptCreareTabelElemente(const QString& tipServer, const QString& motorMySQL, const QString& tabel) {
    return TextCreareTabel(DefinitieElemente(), tabel, tipServer, motorMySQL);
}

// Leaves the dataset after its last row and does not restore the earlier position; a caller that
// still needs its row must find it again.
QString FiltruIDUnicOfertaDinDataSet(TDataSet& ds, int n) {
    QStringList lista;
    // Held until the function returns, so it covers the whole walk over the rows.
    TControlsLock blocat(ds);
    // Looked up once before the loop; the same field object then gives the value of whichever row
    // the dataset stands on.
    const TField& id = ds.FieldByName(u"IDUnicOferta"_s);
    // Repeated identifiers are collected as they come, for instance several rows of one order; the
    // list function drops them.
    for (ds.First(); !ds.Eof(); ds.Next()) lista << id.AsString();
    // Without the explicit (1=0), a dataset without rows would yield an empty text, and a query
    // built with it would lose its restriction instead of finding nothing.
    return lista.isEmpty() ? u"(1=0)"_s : FiltruIDUnicOfertaDinLista(lista, n);
}

// With n = 2 and the list a, b, a, c, the distinct values are a, b, c: the first list closes after
// b, the second at the end with c alone. An n of 1 or less puts each identifier in a list of its
// own.
QString FiltruIDUnicOfertaDinLista(const QStringList& lista, int n) {
    QStringList distincte = lista, conditii, valori;
    // Keeps the first occurrence of each and the order. It must come before the loop, whose test
    // for the last element relies on the final size.
    distincte.removeDuplicates();
    for (int i = 0; i < distincte.size(); ++i) {
        // A quote inside an identifier is doubled, the SQL way of writing it within a literal: O'1
        // becomes 'O''1'. The replacement changes the element in place, which is why the loop
        // works on a copy of the caller's list.
        valori << '\'' + distincte[i].replace('\'', u"''"_s) + '\'';
        // Goes on collecting only while the list has room and more identifiers follow; the second
        // test makes the last, perhaps shorter, list get written too.
        if (valori.size() < n && i + 1 < distincte.size()) continue;
        conditii << u"IDUnicOferta IN ("_s + valori.join(',') + ')';
        // Starts the next list empty; otherwise the earlier identifiers would be repeated and the
        // limit n exceeded.
        valori.clear();
    }
    // The outer parentheses keep the OR parts together when the caller adds further conditions
    // with AND, which binds more strongly.
    return conditii.isEmpty() ? QString() : '(' + conditii.join(u" OR "_s) + ')';
}
