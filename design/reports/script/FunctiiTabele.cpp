// The "NV_" functions on tables: those that reports see, found by their user names; the three report queries; tables from
// files; the names of SQL tables. A name that no report table has is no error: the function does nothing.
#include "KSComponents/data/FunctiiCDS.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/reports/script/Functions.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Cai.h"
#include "platform/script/ScriptRegistry.h"

namespace {

using V = ScriptValue;

const QString Categorie = u"Nilvo"_s;

TNVEngine& Motor(ScriptCall& c) { return TFunctions::Of(c).NVEngine(); }

// Turns a null pointer into an exception that names the object, and otherwise gives a reference
// that needs no further test. "DateLoc" missing reads "Object is nil: DateLoc".
template <class T>
T& Exista(T* obiect, const QString& nume) {
    if (!obiect) throw Exception(u"Object is nil: "_s + nume);
    return *obiect;
}

// For functions that can't work without the local data. Tabel() below asks for the same object but
// takes its absence as "no such table".
TDateLoc& DateLoc(ScriptCall& c) { return Exista(Motor(c).DateLoc(), u"DateLoc"_s); }

// ---- Report tables ----
// "prim" is the place of the first argument that counts: the "TS" forms have the engine in front, and don't use it.

TDataSet* Cauta(const TLegaturiRaport& legaturi, const QString& nume) {
    // Case doesn't matter, and the first link with the name wins. A link whose DataSet is null
    // ends the search as well, and reads like a name not found.
    for (const TLegaturaRaport& legatura : legaturi)
        if (legatura.UserName.compare(nume, Qt::CaseInsensitive) == 0) return legatura.DataSet;
    return nullptr;
}

// The table that this argument names; null when there is none.
TDataSet* Tabel(ScriptCall& c, int argument) {
    const TNVEngine& motor = Motor(c);
    const QString nume = c[argument].ToText();
    // The tables of DateList come first and hide those of the same name in DateLoc. Either object
    // may be absent.
    TDataSet* tabel = motor.DateList() ? Cauta(motor.DateList()->FLegaturiRaport, nume) : nullptr;
    // The condition is "found, or nowhere else to look"; in both cases tabel is returned as it
    // stands, null included. The second list is searched otherwise.
    return tabel || !motor.DateLoc() ? tabel : Cauta(motor.DateLoc()->FLegaturiRaport, nume);
}

template <int prim>
V IndexFieldNames(ScriptCall& c) {
    // With prim 0 the table's name is argument 0 and the fields are argument 1; in the "TS" form,
    // with prim 1, they are arguments 1 and 2. The functions below count in the same way.
    if (TDataSet* tabel = Tabel(c, prim)) tabel->SetIndexFieldNames(c[prim + 1].ToText());
    return {};
}

template <int prim>
V TableFilter(ScriptCall& c) {
    if (TDataSet* tabel = Tabel(c, prim)) {
        // The condition is set before filtering is switched on, so that a table not yet filtered
        // doesn't first apply an older condition.
        tabel->SetFilter(c[prim + 1].ToText());
        tabel->SetFiltered(true);
    }
    return {};
}

template <int prim>
V TableLocate(ScriptCall& c) {
    // The outcome of Locate is dropped, so the script isn't told whether a row was found.
    if (TDataSet* tabel = Tabel(c, prim)) tabel->Locate(c[prim + 1].ToText(), c[prim + 2].ToVariant());
    return {};
}

template <int prim>
V SetMasterDetail(ScriptCall& c) {
    // The arguments from prim on are master table, master fields, detail table, detail fields and
    // sub-index, which is why the detail stands at prim + 2.
    TDataSet* detaliu = Tabel(c, prim + 2);
    if (!detaliu) return {};
    // The old link is cut before index and fields change, so the detail doesn't follow its former
    // master with half of the new settings. It also means that an unknown master leaves the detail
    // unlinked.
    detaliu->SetMasterSource(nullptr);
    if (!Tabel(c, prim)) return {};

    const QString campuri = c[prim + 3].ToText(), subIndex = c[prim + 4].ToText();
    // The linking fields must lead the sort order, and the sub-index sorts within them: "ID" with
    // sub-index "Pos" gives "ID;Pos", and without one just "ID".
    detaliu->SetIndexFieldNames(subIndex.isEmpty() ? campuri : campuri + u';' + subIndex);
    detaliu->SetMasterFields(c[prim + 1].ToText());
    // The link is made last, when index and fields are in place. The source is found by name, "ds"
    // before the master's name as the script wrote it, so "Items" asks for "dsItems". Without
    // DateList the detail keeps its new index and fields but gets no master.
    if (const TDateList* listare = Motor(c).DateList())
        detaliu->SetMasterSource(listare->DataSource(u"ds"_s + c[prim].ToText()));
    return {};
}

V CancelMasterDetail(ScriptCall& c) {
    if (TDataSet* detaliu = Tabel(c, 0)) {
        // Undoes the link and its master fields. The index that NV_SetMasterDetail gave the table
        // stays.
        detaliu->SetMasterSource(nullptr);
        detaliu->SetMasterFields({});
    }
    return {};
}

void AdaugaTabeleleRaportului(ScriptRegistry& registru) {
    const QString peServer =
        u"\r\nCa sa mearga pe server pe mai multe fire de executie, parametrul NVEngine se completeaza cu <NVEngine>"_s;
    // Shared by the plain and the "TS" declaration, so both have the same parameters and the same
    // empty default for the sub-index. The order must match the places that SetMasterDetail reads.
    const QString legatura =
        u"MasterTable, MasterFields, DetailTable, DetailFields: String; DetailSubIndex: String = ''"_s;
    AdaugaFunctii(
        registru, Categorie,
        {{u"procedure NV_IndexFieldNames(TableName, FieldNames: String)"_s, IndexFieldNames<0>,
          u" Sorteaza tabelul TableName dupa campurile din FieldNames.\r\n Campurile se separa cu ;"_s},
         {u"function NV_GetTableFilter(TableName: String): String"_s,
          [](ScriptCall& c) -> V {
              // Returns the text of the condition, which says nothing about whether filtering is
              // switched on. An unknown table gives an empty text.
              const TDataSet* tabel = Tabel(c, 0);
              return tabel ? tabel->Filter() : QString();
          },
          u" Intoarce filtrul tabelului TableName."_s},
         {u"procedure NV_TableFilter(TableName, Filter: String)"_s, TableFilter<0>,
          u" Filtreaza tabelul TableName cu conditia din Filter."_s},
         {u"procedure NV_TableLocate(TableName, KeyFields: String; KeyValues: Variant)"_s, TableLocate<0>},
         {u"function NV_FieldExists(TableName, FieldName: String): Boolean"_s,
          [](ScriptCall& c) -> V {
              // An unknown table and an unknown field both give false.
              const TDataSet* tabel = Tabel(c, 0);
              return tabel && tabel->FindField(c[1].ToText());
          }},
         {u"procedure NV_SetMasterDetail(%1)"_s.arg(legatura), SetMasterDetail<0>,
          u" Stabileste relatia Master-Detail a doua tabele.\r\nCampurile se separa cu ;\r\n"
          "Sortarea tabelului secundar se face obligatoriu dupa DetailFields si nu mai poate fi folosita functia "
          "NV_IndexFieldNames. Pentru acesta se poate folosi DetailSubIndex"_s},
         {u"procedure NV_CancelMasterDetail(DetailTable: String)"_s, CancelMasterDetail,
          u" Anuleaza relatia Master-Detail a doua tabele."_s},
         {u"procedure NV_TableLoadFromFile(ATableName, AFileName: String)"_s,
          [](ScriptCall&) { return V(); }}, // no effect
         {u"procedure NV_UserTable1LoadFromBase64(ABase64: String)"_s,
          [](ScriptCall& c) {
              // Unlike the functions that look a table up by name, this one throws when DateList
              // is missing.
              Exista(Motor(c).DateList(), u"DateList"_s).Base64ToUserTable1(c[0].ToText());
              return V();
          }},
         {u"procedure NV_IndexFieldNamesTS(NVEngine: String; TableName, FieldNames: String)"_s, IndexFieldNames<1>,
          u" Similar cu NV_IndexFieldNames()"_s + peServer},
         {u"procedure NV_TableFilterTS(NVEngine: String; TableName, Filter: String)"_s, TableFilter<1>,
          u" Similar cu NV_TableFilter()"_s + peServer},
         {u"procedure NV_TableLocateTS(NVEngine: String; TableName, KeyFields: String; KeyValues: Variant)"_s,
          TableLocate<1>, u" Similar cu NV_TableLocate()"_s + peServer},
         {u"procedure NV_SetMasterDetailTS(NVEngine: String; %1)"_s.arg(legatura), SetMasterDetail<1>,
          u"Similar cu NV_SetMasterDetail()"_s + peServer}});
}

// ---- The report queries ----

void SetSQL(TSqlQuery& query, const QString& sql) {
    // Index and filter go first, since they may name fields that the new query doesn't have. The
    // query is then closed, given its text and opened again, so the script finds it ready to read.
    query.SetIndexFieldNames({});
    query.SetFiltered(false);
    query.Close();
    query.SetSQLText(sql);
    query.Open();
}

void SetSQLIfNotSame(TSqlQuery& query, const QString& sql) {
    // Takes its text by value, so the comparison changes neither side. "SELECT 1" and "SELECT
    // 1\r\n" are equal here, but a difference in case or in the spaces inside is still a new
    // query.
    const auto linii = [](QString text) { return text.remove(u'\r').trimmed(); }; // the query has its own line ends
    // A query that is closed runs again even with the same text. An open one with the same text is
    // left alone, and keeps its rows, index and filter.
    if (!query.Active() || linii(query.SQLText()) != linii(sql)) SetSQL(query, sql);
}

void ExportExcel(TSqlQuery& query, const QString& fisier) {
    // Without a file chooser there is no export and no error; the chooser itself is passed on to
    // the export.
    if (TFunctions::AlegeFisier()) ExportaDataSetInExcel(query, NumeFisierValid(fisier), TFunctions::AlegeFisier());
}

// Registers the same four procedures for one of the queries, which is given as a member of
// TDateLoc and not as an object, because the object is not known until a script calls.
void AdaugaInterogarea(ScriptRegistry& registru, const QString& nume, TSqlQuery TDateLoc::*query) {
    // Makes a script function out of one that takes a query and a text. The captures are by value,
    // since the result is stored in the registry and outlives this call.
    const auto peQuery = [query](void (*functie)(TSqlQuery&, const QString&)) {
        return [=](ScriptCall& c) {
            // DateLoc is looked up at every call, so the query belongs to the engine of the
            // calling script; a missing one throws.
            functie(DateLoc(c).*query, c[0].ToText());
            return V();
        };
    };
    // The %1 takes the name of the query: "NV_UniQuery1FR" gives "NV_UniQuery1FR_SetSQL".
    AdaugaFunctii(registru, Categorie,
                  {{u"procedure %1_SetSQLIfNotSame(const ASQL: String)"_s.arg(nume), peQuery(SetSQLIfNotSame)},
                   {u"procedure %1_SetSQL(const ASQL: String)"_s.arg(nume), peQuery(SetSQL)},
                   {u"procedure %1_SetIndexFieldNames(const AIndexFieldNames: String)"_s.arg(nume),
                    peQuery([](TSqlQuery& randuri, const QString& campuri) { randuri.SetIndexFieldNames(campuri); })},
                   {u"procedure %1_ExportExcel(const AFileName: String = '')"_s.arg(nume), peQuery(ExportExcel)}});
}

// ---- SQL tables, tables from files and as texts ----

QString TalvikTable(ScriptCall& c) {
    const IDateNVTalvik* productie = Motor(c).DateNVTalvik();
    const QString nume = c[0].ToText();
    // A name with a dot is taken as already qualified and stays. Were SQL_DB() to return "X.",
    // "Orders" would become "X.Orders", while "A.Orders" would not change. Without production data
    // the name comes back as given.
    return productie && !nume.contains(u'.') ? productie->SQL_DB() + nume : nume;
}

void AdaugaAlteTabele(ScriptRegistry& registru) {
    const QString intern = u"A nu se folosi in script !!!"_s;
    // Tables opened by NV_OpenTable belong to the TFunctions of the call, which also lists and
    // clears them in the last two functions.
    AdaugaFunctii(
        registru, Categorie,
        {{u"function NV_TalvikTable(const ATableName: String): String"_s,
          [](ScriptCall& c) -> V { return TalvikTable(c); }},
         {u"function NV_NilvoSQLDbTableExists(const ATableName: String): Boolean"_s,
          [](ScriptCall& c) -> V { return DateLoc(c).TableExists(c[0].ToText()); }},
         {u"function NV_NilvoTalvikSQLDbTableExists(const ATableName: String): Boolean"_s,
          [](ScriptCall& c) -> V {
              // False when there is no production data. The name goes through TalvikTable first,
              // so a script may give it with or without its database.
              IDateNVTalvik* productie = Motor(c).DateNVTalvik();
              return productie && productie->TableExists(TalvikTable(c));
          }},
         {u"function NV_CDSToBase64(ACds: TKSClientDataSet): String"_s,
          [](ScriptCall& c) -> V { return CDSInBase64(Exista(c[0].To<TClientDataSet>(), u"ACds"_s)); }},
         {u"procedure NV_Base64ToCDS(ABase64: String; ACds: TKSClientDataSet)"_s,
          [](ScriptCall& c) {
              // The table is the second argument here, against the first in NV_CDSToBase64; a nil
              // one throws in both, under the name "ACds".
              IncarcaCDSDinBase64(c[0].ToText(), Exista(c[1].To<TClientDataSet>(), u"ACds"_s));
              return V();
          }},
         {u"function NV_OpenTable(FileName: String; InternalName: String = ''): TKSClientDataSet"_s,
          [](ScriptCall& c) -> V { return &TFunctions::Of(c).OpenTable(c[0].ToText(), c[1].ToText()); },
          u"InternalName poate fi omis daca nu se doreste deschiderea aceluiasi tabel de doua ori.\r\n"
          "InternalName reprezinta instanta interna. Daca se doreste o dublura a aceluiasi tabel atunci trebuie "
          "specificat alt InternalName.\r\n"
          "FileName poate incepe cu un sub-folder (ex. 'ScriptTabels\\TableName.cds'). Folder-ul de baza este cel al "
          "bazei de date.\r\n"_s},
         {u"function NV_ClearUsedScriptTables"_s,
          [](ScriptCall& c) {
              TFunctions::Of(c).ClearUsedScriptTables();
              return V();
          },
          intern},
         {u"function NV_UsedScriptTablesList: String"_s,
          [](ScriptCall& c) -> V { return TFunctions::Of(c).UsedScriptTablesList(); }, intern}});
}

} // namespace

void InregistreazaFunctiiTabele(ScriptRegistry& registru) {
    AdaugaTabeleleRaportului(registru);
    AdaugaInterogarea(registru, u"NV_UniQuery1FR"_s, &TDateLoc::UniQuery1FR);
    AdaugaInterogarea(registru, u"NV_UniQuery2FR"_s, &TDateLoc::UniQuery2FR);
    AdaugaInterogarea(registru, u"NV_UniQuery3FR"_s, &TDateLoc::UniQuery3FR);
    AdaugaAlteTabele(registru);
}
