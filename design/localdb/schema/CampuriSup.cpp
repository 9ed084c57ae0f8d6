// The extra fields that a plant defines for its offers and orders: each row of "CampuriSupOfCom" becomes a column in the
// tables of the lists in which it is visible.
#include "KSComponents/data/DefinitieTabel.h"
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TexteSQL.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Perioade.h"
#include "design/localdb/settings/StringLists.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"

namespace {

// Turns the extra fields that a plant defines into real columns and lists those columns for
// queries and for other data sets. ActualizeazaCampuriSupOfCom walks the definitions, passes over
// those that MotivulRefuzului turns down and runs the rest as steps of ActualizeazaTabel; the
// methods above it repeat this for the tables of offers and orders. The listing methods go through
// the same definitions but keep just the names that the server's table has. They share
// utCampuriSupOfCom and move its cursor, so a caller that is walking it must expect to lose its
// place, except with ColoaneSup, which restores it.
const QString Nume = u"Nume"_s, Descriere = u"Descriere"_s, Tip = u"Tip"_s, Lungime = u"Lungime"_s,
              Ordine = u"Ordine"_s, Editabil = u"Editabil"_s, ListaValori = u"ListaValori"_s,
              DoarListaValori = u"DoarListaValori"_s, DataSiUserModif = u"DataSiUserModif"_s,
              UtilizatoriVizualizare = u"UtilizatoriVizualizare"_s;
// The companion columns: when and by whom the value was last changed.
const QString SufixData = u"_date"_s, SufixUtilizator = u"_user"_s;

// The texts of a definition that are handed on trimmed, with their fields in the table of ListaCDSCampuriSupOfCom.
const TFieldDef Texte[] = {
    {u"UtilizatoriEditare"_s, ftWideMemo},        {UtilizatoriVizualizare, ftWideMemo},
    {u"ParametriAccesorii"_s, ftWideString, 200}, {u"ListaOptiuniSel"_s, ftWideString, 200},
    {u"VariabilaRaport"_s, ftWideString, 100},    {u"VarFormarePret"_s, ftWideString, 100},
    {u"FuncPostProcesare"_s, ftWideString, 100},
};

// The flags of a definition for one kind of table.
struct TFanioane {
    // Names of columns in the definitions table, to be read with Bifat, not the flags themselves.
    QString Vizibil, Editabil;
};
const TFanioane& Fanioane(TTipTabelDateLoc tip) {
    static const TFanioane fanioane[] = {{u"VizibilInOferte"_s, u"EditabilInOferte"_s},
                                         {u"VizibilInComenzi"_s, u"EditabilInCom"_s},
                                         {u"VizibilInComenziEx"_s, u"EditabilInComEx"_s}};
    // The enum value is the index, so the rows above must stay in the order Oferte, Comenzi,
    // ComenziEx with values from 0 to 2.
    return fanioane[int(tip)];
}

TTipListaComanda ListaTabelului(const QString& tabel) {
    // Offers and ComenziEx are known by how the name starts, so dated names and "Oferte_Temp" fit.
    // Comenzi must match as a whole name, and anything else gives tlNu.
    if (tabel.startsWith(u"Oferte"_s, Qt::CaseInsensitive)) return tlOferte;
    if (tabel.startsWith(u"ComenziEx"_s, Qt::CaseInsensitive)) return tlComenziEx;
    return SameName(tabel, u"Comenzi"_s) ? tlComenzi : tlNu;
}

// REQUIRES a list other than tlNu.
TTipTabelDateLoc TipulTabelului(TTipListaComanda lista) {
    // What is neither offers nor Comenzi falls through to ComenziEx, so tlNu would silently pass
    // for that list.
    return lista == tlOferte    ? TTipTabelDateLoc::Oferte
           : lista == tlComenzi ? TTipTabelDateLoc::Comenzi
                                : TTipTabelDateLoc::ComenziEx;
}
const TFanioane& Fanioane(TTipListaComanda lista) { return Fanioane(TipulTabelului(lista)); }

// A column that the table of an older database lacks counts as not set.
bool Bifat(const TDataSet& definitie, const QString& fanion) { return CitesteCampBool(definitie, fanion, false); }

// Returns nothing for a type name that gives no column.
std::optional<TTipColoana> TipulColoanei(const TDataSet& definitie) {
    static const std::pair<QString, TFieldType> tipuri[] = {
        {u"String"_s, ftWideString}, {u"Binary"_s, ftBlob},       {u"Integer"_s, ftInteger}, {u"Decimal"_s, ftFloat},
        {u"Date"_s, ftDate},         {u"DateTime"_s, ftDateTime}, {u"Boolean"_s, ftBoolean}};
    // An unknown or empty type name finds no match, which MotivulRefuzului reports as a refusal.
    // The length is handed on whatever the type is.
    for (const auto& [nume, tip] : tipuri)
        if (SameName(nume, ValoareCampText(definitie, Tip)))
            return TTipColoana{{}, tip, true, ValoareCampInt(definitie, Lungime)};
    return {};
}

// A column that every such table has, whatever the plant defines.
bool EsteColoanaFixa(const QString& nume, TTipTabelDateLoc tip) {
    // The second tables, Oferte2 and ComenziEx2, are not compared, as the extra columns are added
    // to the first ones.
    const TDefinitieTabel& tabel = tip == TTipTabelDateLoc::Oferte    ? TabelLocal::Oferte()
                                   : tip == TTipTabelDateLoc::Comenzi ? TabelLocal::Comenzi()
                                                                      : TabelLocal::ComenziEx();
    return std::ranges::any_of(tabel.Coloane, [&nume](const TColoana& c) { return SameName(c.Nume, nume); });
}

// Returns why the definition becomes no column; empty when it does.
QString MotivulRefuzului(const TDataSet& definitie, TTipTabelDateLoc tip) {
    const QString nume = ValoareCampText(definitie, Nume);
    const QString camp = u"Câmpul suplimentar \"%1\": "_s.arg(nume);
    // The name comes first because it later stands in SQL as a column name. The second test
    // depends on the kind of table, so one definition can be accepted for offers and refused for
    // orders. An empty result also promises that TipulColoanei has a value, which
    // ActualizeazaCampuriSupOfCom relies on.
    if (!EsteNumeDeColoana(nume)) return camp + u"numele poate avea doar litere, cifre și \"_\"."_s;
    if (EsteColoanaFixa(nume, tip)) return camp + u"o coloană a programului are acest nume."_s;
    if (!TipulColoanei(definitie)) return camp + u"tipul \"%1\" nu există."_s.arg(ValoareCampText(definitie, Tip));
    return {};
}

// Returns what to tell who has made or changed definitions that become no columns.
QStringList MotiveleRefuzurilor(TSqlTable& definitii) {
    QStringList motive;
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        // Rows without a pending change are passed over, so an old refusal is not reported again
        // at each change of another definition.
        if (definitii.UpdateStatus() == usUnmodified) continue;
        for (const auto tip : {TTipTabelDateLoc::Oferte, TTipTabelDateLoc::Comenzi, TTipTabelDateLoc::ComenziEx})
            if (Bifat(definitii, Fanioane(tip).Vizibil)) motive << MotivulRefuzului(definitii, tip);
    }
    // Accepted definitions have added empty texts, which go first. A wrong type on a field visible
    // in three lists gives the same text three times, and one is kept.
    motive.removeAll(QString());
    motive.removeDuplicates();
    return motive;
}

TPasiActualizare PasiiDefinitiei(const TDataSet& definitie, const TTipColoana& tip, bool siTipul) {
    const QString nume = ValoareCampText(definitie, Nume);
    // With siTipul a changed type or length also reaches a column from an earlier pass. A field
    // "Termen" with companions then gives five steps: add and change Termen, add Termen_date, add
    // and change Termen_user. Without siTipul the three additions remain.
    TPasiActualizare pasi = {Pas::Adauga(nume, tip)};
    if (siTipul) pasi.push_back(Pas::Schimba(nume, tip));
    // Ends the list without the companions. Clearing the flag later drops no columns, as no step
    // here removes one.
    if (!Bifat(definitie, DataSiUserModif)) return pasi;
    pasi += {Pas::Adauga(nume + SufixData, Coloana::DataOra()), Pas::Adauga(nume + SufixUtilizator, Coloana::Text(70))};
    if (siTipul) pasi.push_back(Pas::Schimba(nume + SufixUtilizator, Coloana::Text(70)));
    return pasi;
}

void CopiazaCampurile(TDataSet& tinta, const TDataSet& sursa, std::initializer_list<QString> campuri) {
    for (const QString& camp : campuri)
        if (const TField* valoare = sursa.FindField(camp)) tinta.FieldByName(camp).SetValue(valoare->Value());
    for (const TFieldDef& text : Texte)
        tinta.FieldByName(text.Name).SetAsString(TrimText(CitesteCampText(sursa, text.Name)).toString());
}

std::unique_ptr<TKSClientDataSet> TabelDeDefinitii() {
    auto tabel = std::make_unique<TKSClientDataSet>();
    const TFieldDef campuri[] = {
        {Ordine, ftWideString, 50}, {Nume, ftString, 50},         {Descriere, ftWideString, 100},
        {Tip, ftString, 30},        {Lungime, ftInteger},         {Editabil, ftBoolean},
        {ListaValori, ftBlob},      {DoarListaValori, ftBoolean}, {DataSiUserModif, ftBoolean}};
    for (const TFieldDef& camp : campuri) tabel->FieldDefs().Add(camp);
    // CopiazaCampurile writes each of these texts into its target, so the table needs a field for
    // every entry.
    for (const TFieldDef& camp : Texte) tabel->FieldDefs().Add(camp);
    tabel->CreateDataSet();
    // The rows are a copy made for the caller, not edits to be sent back, so no change log is
    // kept.
    tabel->SetLogChanges(false);
    // Ordine is a text, so rows sort by characters: "10" comes before "2", while "02" comes before
    // "10".
    tabel->SetIndexFieldNames(Ordine);
    return tabel;
}

} // namespace

// ---- Definitions become columns --------------------------------------------------------------------------------------

void TDateLoc::ActualizeazaCampuriSupOfCom(const QString& NumeTabel, TTipTabelDateLoc TipTabel, bool swDoarModificarile,
                                           bool swModifyField, TSqlConnection& sqlc) {
    TSqlTable& definitii = utCampuriSupOfCom;
    definitii.Open();
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        // Pending changes are recognised by the status of the row, so this filter works just until
        // the definitions are sent with ApplyUpdates.
        if (swDoarModificarile && definitii.UpdateStatus() == usUnmodified) continue;
        if (!Bifat(definitii, Fanioane(TipTabel).Vizibil)) continue;
        // Must stay ahead of the steps below, which dereference TipulColoanei without testing it.
        if (!MotivulRefuzului(definitii, TipTabel).isEmpty()) continue;
        // The try stands inside the loop, so a definition that the server refuses does not end the
        // walk over the others.
        try {
            ActualizeazaTabel({.Pasi = PasiiDefinitiei(definitii, *TipulColoanei(definitii), swModifyField)}, sqlc,
                              NumeTabel);
        } catch (const EDatabaseError& e) {
            // A lost connection would fail the remaining definitions as well, so it goes up to the
            // caller.
            if (EsteConexiunePierduta(e)) throw;
            // Who makes a definition is told; the later starts of all programs are not the place for it.
            const QString text = u"%1.%2: %3"_s.arg(NumeTabel, ValoareCampText(definitii, Nume), e.Message());
            definitii.UpdateStatus() != usUnmodified ? FNVEng->ShowMessage(text) : TNVLog::ScrieInLog(text);
        }
    }
}

void TDateLoc::AplicaCampuriSupPeOferte(bool swDoarModificarile) {
    const auto exista = [this](TDateTime an) { return TableExists(NumeTabelOferte(an)); };
    // The years are counted back from the server's date, with a gap of 1 year. Oferte_Temp has no
    // year and is therefore handled on its own below.
    for (const TDateTime an : PerioadeInUrma(DataDePeServer(), PeAni, 1, exista))
        ActualizeazaCampuriSupOfCom(NumeTabelOferte(an), TTipTabelDateLoc::Oferte, swDoarModificarile, true, ucDL);
    ActualizeazaCampuriSupOfCom(u"Oferte_Temp"_s, TTipTabelDateLoc::Oferte, swDoarModificarile, true, ucDL);
}

void TDateLoc::ActualizeazaToateTabeleleCuCampuriSupOfCom(bool AToateCampurile) {
    FNVEng->ExecutaPostOK(utCampuriSupOfCom, true);
    // Unless all fields are asked for, there is work just when the definitions are open and hold
    // changes not yet sent.
    if (!AToateCampurile && !(utCampuriSupOfCom.Active() && utCampuriSupOfCom.UpdatesPending())) return;
    TableExistsReset();
    // Has to run before ApplyUpdates, after which the rows no longer count as changed and
    // MotiveleRefuzurilor would pass over them.
    if (utCampuriSupOfCom.UpdatesPending())
        for (const QString& motiv : MotiveleRefuzurilor(utCampuriSupOfCom)) FNVEng->ShowMessage(motiv);
    const bool doarModificarile = !AToateCampurile;
    const auto exista = [this](TDateTime an) { return TableExists(NumeTabelComenziEx(an)); };
    ucDL.AllOrNothing([&] {
        AplicaCampuriSupPeOferte(doarModificarile);
        ActualizeazaCampuriSupOfCom(u"Comenzi"_s, TTipTabelDateLoc::Comenzi, doarModificarile, true, ucDL);
        for (const TDateTime an : PerioadeInUrma(DataDePeServer(), PeAni, 1, exista))
            ActualizeazaCampuriSupOfCom(NumeTabelComenziEx(an), TTipTabelDateLoc::ComenziEx, doarModificarile, true,
                                        ucDL);
        // Sent last, because the row states steer both the choice of definitions and whether an
        // error is shown or logged. Inside the same block, the definitions and their columns
        // succeed or fail together.
        utCampuriSupOfCom.ApplyUpdates();
    });
}

bool TDateLoc::ActualizeazaCompletTabeleOferteCuCampuriSupOfCom() {
    TableExistsReset();
    // False takes each definition, changed or not. The method's result is true whenever no
    // exception leaves this block, even if single columns were refused and reported.
    ucDL.AllOrNothing([this] { AplicaCampuriSupPeOferte(false); });
    return true;
}

// ---- Definitions that an older catalogue holds -----------------------------------------------------------------------

bool TDateLoc::AdaugaCampuriSupDinBDAtrium(TDataSet& cds) {
    TSqlTable& definitii = utCampuriSupOfCom;
    // Flags are stored as text in the definitions, "X" for set and empty for not set.
    const auto bifeaza = [&](const QString& fanion, bool da) { ScrieCampText(definitii, fanion, da ? u"X"_s : u""_s); };
    const TFanioane& inOferte = Fanioane(TTipTabelDateLoc::Oferte);
    definitii.Open();
    for (cds.First(); !cds.Eof(); cds.Next()) {
        const QString nume = ValoareCampText(cds, Nume);
        // The search ignores case, so "termen" updates an existing "Termen" instead of adding a
        // second definition. A name that comes twice in cds is overwritten by its later row.
        if (definitii.Locate(Nume, nume, {loCaseInsensitive})) {
            definitii.Edit();
        } else {
            definitii.Append();
            ScrieCampText(definitii, Nume, nume);
        }
        // Ordine is not taken over, so a definition that was already there keeps its place in the
        // order.
        CopiazaCampurile(definitii, cds, {Descriere, Tip, Lungime, ListaValori});
        // The imported fields belong to offers. The flags for the other two lists are not touched,
        // and an existing definition keeps them.
        bifeaza(inOferte.Vizibil, true);
        bifeaza(inOferte.Editabil, Bifat(cds, Editabil));
        for (const QString& fanion : {DoarListaValori, DataSiUserModif}) bifeaza(fanion, Bifat(cds, fanion));
        definitii.Post();
    }
    // Stores the definitions but makes no columns. The rows then count as unchanged, so their
    // columns need a pass over all definitions, not one limited to changes.
    definitii.ApplyUpdates();
    return true;
}

void TDateLoc::ImportaCampuriSupOfertaDinCDS() {
    const QString tabel = u"!CampuriSupOferta"_s, fisier = tabel + u".cds"_s;
    TFolderCache* catalog = FVarNV->FccDateCache.get();
    // Without a catalogue or without the old table there is nothing to import, so the method can
    // be called again after an import.
    if (!catalog || !catalog->TableExists(tabel)) return;
    TKSClientDataSet vechi;
    catalog->OpenTable(vechi, fisier);
    AdaugaCampuriSupDinBDAtrium(vechi);
    // Deleted after the definitions have been sent: an exception before this line leaves the file
    // in place for the next call.
    catalog->DeleteFile(fisier);
    catalog->ArhivaNV_SaveMemoryArchive();
}

// ---- Lists of definitions --------------------------------------------------------------------------------------------

// Only columns that the table has: the server may have refused one, for its name or because its row is full.
QStringList TDateLoc::ColoaneSup(const QString& NumeTabel, bool ADoarCeleVizibile) {
    const TTipListaComanda lista = ListaTabelului(NumeTabel);
    TSqlTable& definitii = utCampuriSupOfCom;
    definitii.Open();
    // tlNu has to leave here, because Fanioane below would treat it as ComenziEx.
    if (lista == tlNu || definitii.IsEmpty() || !TableExists(NumeTabel)) return {};
    TSqlQuery sonda(&ucDL);
    // The condition is false for each row, so the server returns no data but still describes the
    // columns for FindField.
    sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(NumeTabel));
    const auto ilVede = [&] {
        const QStringList utilizatori =
            ListaDinText(CitesteCampText(definitii, UtilizatoriVizualizare)).ToQStringList();
        // A definition without a list of users is visible to everyone; otherwise the current name
        // must be in the list, in whatever case.
        return utilizatori.isEmpty() || utilizatori.contains(FVarNV->sUserName, Qt::CaseInsensitive);
    };
    QStringList coloane;
    const auto adauga = [&](const QString& nume) {
        // A definition named "termen_DATE" beside a "Termen" with companions would name one column
        // twice, and a query would then select it twice.
        if (sonda.FindField(nume) && !coloane.contains(nume, Qt::CaseInsensitive)) coloane << nume;
    };
    const TPastreazaVedere vedere(definitii); // a caller may be walking the definitions
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        if (!Bifat(definitii, Fanioane(lista).Vizibil) || (ADoarCeleVizibile && !ilVede())) continue;
        // A refused definition may carry the name of a column of the program, which does exist in
        // the table. Without this test it would be listed as an extra one beside the query's own.
        if (!MotivulRefuzului(definitii, TipulTabelului(lista)).isEmpty()) continue;
        const QString nume = ValoareCampText(definitii, Nume);
        adauga(nume);
        if (!Bifat(definitii, DataSiUserModif)) continue;
        adauga(nume + SufixData);
        adauga(nume + SufixUtilizator);
    }
    return coloane;
}

QString TDateLoc::ListaCampuriSupOfCom(const QString& NumeTabel, bool ADoarCeleVizibile, const QString& sSeparatie) {
    return ColoaneSup(NumeTabel, ADoarCeleVizibile).join(sSeparatie);
}

void TDateLoc::CompleteazaListaCampuriSupOfCom(const QString& NumeTabel, TStringList& ALista, bool ADoarCeleVizibile) {
    ALista.AddStrings(ColoaneSup(NumeTabel, ADoarCeleVizibile));
}

// Returns a query's columns followed by the extra ones that the current user sees.
QString TDateLoc::CuCampuriSup(const QString& coloane, const QString& tabel) {
    // The given columns go in as one element, so "ID, Nume" with the extra field Termen gives "ID,
    // Nume, Termen". With no extra fields the text comes back as it was, with no comma at the end.
    return (QStringList(coloane) + ColoaneSup(tabel, true)).join(u", "_s);
}

std::unique_ptr<TKSClientDataSet> TDateLoc::ListaCDSCampuriSupOfCom(TTipListaComanda TipTabel,
                                                                    bool ADoarCelePentruAtrium) {
    const QString tabel = TipTabel == tlOferte      ? u"Oferte_Temp"_s // which is there in every year
                          : TipTabel == tlComenzi   ? u"Comenzi"_s
                          : TipTabel == tlComenziEx ? FsNumeTabelComenziEx
                                                    : QString();
    // Another kind of list has left the name empty. ListaTabelului makes tlNu of that, and the
    // result is nullptr.
    return ListaCDSCampuriSupOfCom(tabel, ADoarCelePentruAtrium);
}

// Without those that have no column in the table: they can be neither edited nor written. One may name a column of the
// program, for a report's script to write.
std::unique_ptr<TKSClientDataSet> TDateLoc::ListaCDSCampuriSupOfCom(const QString& NumeTabel,
                                                                    bool ADoarCelePentruAtrium) {
    const TTipListaComanda lista = ListaTabelului(NumeTabel);
    TSqlTable& definitii = utCampuriSupOfCom;
    definitii.Open();
    if (lista == tlNu || definitii.IsEmpty() || !TableExists(NumeTabel)) return nullptr;
    const TFanioane& fanioane = Fanioane(lista);
    TSqlQuery sonda(&ucDL);
    sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(NumeTabel));
    std::unique_ptr<TKSClientDataSet> tabel;
    // Runs to the end of the shared definitions and does not restore the cursor, unlike
    // ColoaneSup.
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        if (!Bifat(definitii, fanioane.Vizibil)) continue;
        if (!sonda.FindField(ValoareCampText(definitii, Nume))) continue;
        if (ADoarCelePentruAtrium && !Bifat(definitii, u"SiPentruAtrium"_s)) continue;
        // Created at the first definition that is kept, so a caller gets nullptr instead of an
        // empty table and must test for it.
        if (!tabel) tabel = TabelDeDefinitii();
        tabel->Append();
        CopiazaCampurile(*tabel, definitii, {Ordine, Nume, Descriere, Tip, Lungime, ListaValori});
        // The result has a single Editabil field, filled from the flag of the list in question,
        // such as EditabilInOferte for offers.
        tabel->FieldByName(Editabil).SetAsBoolean(Bifat(definitii, fanioane.Editabil));
        for (const QString& fanion : {DoarListaValori, DataSiUserModif})
            tabel->FieldByName(fanion).SetAsBoolean(Bifat(definitii, fanion));
        tabel->Post();
    }
    // Appending has left the cursor on the last row added, so it goes back to the first in the
    // order of Ordine.
    if (tabel) tabel->First();
    return tabel;
}

void TDateLoc::RefaceListeCodDenCampuriSup() {
    TSqlTable& definitii = utCampuriSupOfCom;
    // Closed definitions are not opened here, and the lists already made stay as they are.
    if (!definitii.Active()) return;
    TNameListaCodDenList& liste = FNVEng->StrLists()->ListeCodDenCampuriSup;
    // The lists are rebuilt from nothing, so those of removed or renamed fields do not stay
    // behind.
    liste.Clear();
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        const auto valori = CDSDinCampBlob(definitii.FieldByName(ListaValori));
        // A field without stored values gets no entry at all, so a search by its name has to allow
        // for finding none.
        if (!valori || valori->IsEmpty()) continue;
        auto lista = std::make_unique<TListaCodDen>();
        lista->RefaceListaCodDen(*valori);
        liste.Add(ValoareCampText(definitii, Nume), std::move(lista));
    }
}

void TDateLoc::CompleteazaCampuriInTraducere() {
    TSqlTable& definitii = utCampuriSupOfCom;
    if (!definitii.Active()) return;
    for (definitii.First(); !definitii.Eof(); definitii.Next()) {
        const QString titlu = ValoareCampText(definitii, Descriere);
        // The title is registered under the column's name; a field without a description adds
        // nothing.
        if (!titlu.isEmpty()) FRS->FTrsFN->AddFieldName(ValoareCampText(definitii, Nume), titlu);
    }
}
