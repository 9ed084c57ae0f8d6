// The queries on offers: one offer, the lists over years and periods, and the files that the documents tables hold.
#include "KSComponents/data/Conditii.h"
#include "KSComponents/text/Conversii.h"
#include "containers/FisierPartajat.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Perioade.h"
#include "platform/base/Cai.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"

#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>

namespace {

// The condition contains the parameter under the name in ParametruID; the two must change
// together, or the lookup by name finds nothing.
const QString IDUnicOferta = u"IDUnicOferta"_s, ParametruID = u"pIDUnicOferta"_s,
              DupaID = u"IDUnicOferta=:pIDUnicOferta"_s;

// Used for a single table when the caller names no columns. It differs from the list below in its
// order and in that it lacks Salvari.
const QString ColoaneleUneiOferte =
    u"CreatDe, InregistratDe, TrimisDe, CodUnicOferta, Container, IDUnicClient, CodClient, "
    u"Nume, Nume2, Nume3, CIF, NrOferta, Obs, DataCreare, DataInregistrare, DataModificare, "
    u"DataLivrare, DataMontaj, ComandaFerma, DataComandaFerma, AprobatTehnic, "
    u"DataAprobatTehnic, TrecutInProdDe, TrecutInProductie, DataTrecutInProd, StradaLivrare, "
    u"CodPostalLivrare, OrasLivrare, JudetLivrare, TaraLivrare, TotalSuprafata, "
    u"TotalFerestreUsi, TotalFerestre, TotalUsi, TotalUsiBalcon, TotalTermopane, "
    u"TotalPaneluri, TotalRame, TotalPret, TotalPretVal, ProcentAdaus, ProcentRabat, "
    u"ProcentRabat2, CodIntern, CodIntern2, IDUnicOferta, NumeFisier, CodPunctOfertare, "
    u"Dealer, DZ_Cod, CP_Cod, FT_Cod, Div1_Cod, Label_Cod, SerieProfile, SubSerieProfile, "
    u"Culoare, CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs, "
    u"Bolte, AreFormeNereg, AreFeronerieDeUsa, GrupeAccesorii, FurnizoriFeronerie, "
    u"GrupeFeronerie, SeturiFeronerie, MarciFeronerie, TipuriMontaj, TipuriFerestre, "
    u"OptiuniSelectabile, DeschisDe, CodSetariMasini, NrFisiereCNC, CoduriUniceComanda, "
    u"CoduriCicluProd, NrDispLivrare"_s;

// In the order in which a list over several years shows them.
const QString ColoaneleListei =
    u"Container, NumeFisier, DataCreare, SerieProfile, SubSerieProfile, Culoare, "
    u"CuloareAplInt, CuloareAplExt, CuloareAplFlt, CuloarePlcExt, CuloarePlcExtObs, Bolte, "
    u"CreatDe, InregistratDe, TrimisDe, CodUnicOferta, IDUnicClient, CodClient, Nume, Nume2, "
    u"Nume3, CIF, NrOferta, Obs, DataInregistrare, DataModificare, DataLivrare, DataMontaj, "
    u"ComandaFerma, DataComandaFerma, AprobatTehnic, DataAprobatTehnic, TrecutInProdDe, "
    u"TrecutInProductie, DataTrecutInProd, StradaLivrare, CodPostalLivrare, OrasLivrare, "
    u"JudetLivrare, TaraLivrare, TotalSuprafata, TotalFerestreUsi, TotalFerestre, TotalUsi, "
    u"TotalUsiBalcon, TotalTermopane, TotalPaneluri, TotalRame, TotalPret, TotalPretVal, "
    u"ProcentAdaus, ProcentRabat, ProcentRabat2, CodIntern, CodIntern2, IDUnicOferta, "
    u"CodPunctOfertare, Dealer, DZ_Cod, CP_Cod, FT_Cod, Div1_Cod, Label_Cod, AreFormeNereg, "
    u"AreFeronerieDeUsa, GrupeAccesorii, FurnizoriFeronerie, GrupeFeronerie, SeturiFeronerie, "
    u"MarciFeronerie, TipuriMontaj, TipuriFerestre, OptiuniSelectabile, DeschisDe, "
    u"CodSetariMasini, NrFisiereCNC, CoduriUniceComanda, CoduriCicluProd, NrDispLivrare, "
    u"Salvari"_s;

// Adds the name of the table to each row as a constant, so that a row still tells where it came
// from after several years are merged. For "Nume" and a table T the result is "Nume, 'T' AS
// SourceTable".
QString CuTabelulSursa(const QString& coloane, const QString& tabel) {
    return u"%1, '%2' AS SourceTable"_s.arg(coloane, tabel);
}

// Makes sure that the offer can be identified whatever columns were asked for: "Nume" becomes
// "IDUnicOferta, Nume". It is a plain search in the text, so a list that already holds the name,
// in capitals or not, stays as it is.
QString CuIdentificator(const QString& coloane) {
    return coloane.contains(IDUnicOferta, Qt::CaseInsensitive) ? coloane : IDUnicOferta + u", "_s + coloane;
}

// What a period's text asks for: one or two years, or everything from a day on.
struct TPerioadaOferte {
    // A zero date means not given. Either An is set, perhaps with AlDoileaAn, or Start is; not
    // both.
    TDateTime An{}, AlDoileaAn{}, Start{};
};

// Reads back the texts that CompleteazaPerioadeOferte builds. "2025+2024 (...)" gives two years,
// "2023 (...)" gives one, and a text that begins with "12 " gives a start twelve months ago. A
// change to the form of those texts has to be matched here.
TPerioadaOferte CitestePerioada(const QString& text, const TNVTrsStringsV2& texte) {
    const auto an = [&](int deLa) {
        // Four characters count as a year just between 2000 and 3000. Text that is no number
        // becomes 0, falls outside the range and gives the zero date.
        const int numar = TextInIntreg(text.mid(deLa, 4)).value_or(0);
        return numar >= 2000 && numar <= 3000 ? TDateTime::FromDate(numar, 1, 1) : TDateTime();
    };
    // The second year stands behind the plus sign, from position 5 on.
    if (!an(0).IsZero()) return {an(0), text.mid(4, 1) == u"+"_s ? an(5) : TDateTime()};
    const TDateTime acum = TDateTime::Now();
    if (text == texte.rsOSaptamanaInUrma) return {.Start = acum - 7};
    // One month has a text of its own. The others begin with their number, of which two characters
    // are read: "3 " is trimmed to 3, and "36" is taken whole.
    return {.Start = acum.AddMonths(text == texte.rsOLunaInUrma ? -1 : -IntregDinText(text.left(2).trimmed()))};
}

// Needs an open query, since it works on the fields of the result. SourceTable has to be among
// them; it is hidden from view but stays readable for the code.
void PregatesteAfisarea(TDataSet& lista) {
    for (int i = 0; i < lista.FieldCount(); ++i) {
        TField& camp = lista.Fields(i);
        camp.SetReadOnly(false);
        // Dates are excluded explicitly, as a format with two decimals would show them as plain
        // numbers.
        if (KindOf(camp.DataType()) == ckReal && !IsDateType(camp.DataType())) camp.SetDisplayFormat(u"0.00"_s);
    }
    lista.FieldByName(u"SourceTable"_s).SetVisible(false);
}

} // namespace

// ---- One offers table ------------------------------------------------------------------------------------------------

std::unique_ptr<TSqlQuery> TDateLoc::CautaTabelOfertaDupaID(const QString& AIDUnicOf, int ANrAniInUrma) {
    // Searches from the newest table back and stops at the first hit. The upper bound is included:
    // with ANrAniInUrma 2 up to three tables are tried. The caller owns the query, which comes
    // back open on the offer with all its columns and SourceTable, or gets null when no table has
    // it.
    auto oferta = std::make_unique<TSqlQuery>(&ucDL);
    for (int ani = 0; ani <= ANrAniInUrma; ++ani) {
        const QString tabel = NumeTabelOferte(TDateTime::Now().AddMonths(-ani * PeAni));
        // A year without a table is skipped and does not end the search.
        if (!TableExists(tabel)) continue;
        oferta->SetSQLText(u"SELECT %1 FROM %2 WHERE %3"_s.arg(CuTabelulSursa(u"*"_s, tabel), tabel, DupaID));
        SetParamIDUnicOferta(oferta->Params().ParamByName(ParametruID), AIDUnicOf);
        oferta->Open();
        if (!oferta->IsEmpty()) return oferta;
    }
    return nullptr;
}

QString TDateLoc::ListaCampuriOferte(const QString& ANumeTabel, bool InclusivCampuriSup) {
    // The name goes into the text, there also as a quoted constant, so it is checked before use.
    VerificaNumeSQL(ANumeTabel);
    const QString coloane = CuTabelulSursa(ColoaneleUneiOferte, ANumeTabel);
    return InclusivCampuriSup ? CuCampuriSup(coloane, ANumeTabel) : coloane;
}

// Returns false and leaves the query as it was if the table does not exist. FiltruOferta must not
// be empty, because WHERE is written in any case. Parameters named in the filter are left for the
// caller to set before opening.
bool TDateLoc::SeteazaSQLQueryOferteXCuFiltru(TSqlQuery& sqlq, const QString& FiltruOferta,
                                              const QString& sListaCampuri, const QString& sTabelOferte) {
    const QString tabel = sTabelOferte.isEmpty() ? FsNumeTabelOferte : sTabelOferte;
    if (!TableExists(tabel)) return false;
    // The supplementary columns are added once, in the next statement; asking for them here too
    // would list them twice.
    const QString coloane = sListaCampuri.isEmpty() ? ListaCampuriOferte(tabel, false) : CuIdentificator(sListaCampuri);
    PregatesteInterogarea(sqlq, u"SELECT %1 FROM %2 WHERE %3"_s.arg(CuCampuriSup(coloane, tabel), tabel, FiltruOferta));
    return true;
}

bool TDateLoc::SeteazaSQLQueryOferteXCuID(TSqlQuery& sqlq, const QString& ID_Oferta, const QString& sListaCampuri,
                                          const QString& sTabelOferte) {
    if (!SeteazaSQLQueryOferteXCuFiltru(sqlq, DupaID, sListaCampuri, sTabelOferte)) return false;
    // This must follow the preparation, which replaces the text and with it the parameters.
    SetParamIDUnicOferta(sqlq.Params().ParamByName(ParametruID), ID_Oferta);
    return true;
}

bool TDateLoc::SeteazaSQLQueryOferteBCuID(const QString& ID_Oferta, const QString& sListaCampuri) {
    return SeteazaSQLQueryOferteXCuID(uqOferteB, ID_Oferta, sListaCampuri);
}

// ---- Lists over several years ----------------------------------------------------------------------------------------

// A limit on the rows stands behind "SELECT" on SQL Server, at the end on the others. 0: none.
QString TDateLoc::Top(int randuri) const {
    // With 100 rows this gives "TOP (100) " on SQL Server while Limit gives nothing; on the other
    // servers it is the reverse. Callers can therefore write both into one statement.
    return randuri > 0 && ucDL.Kind() == svSQLServer ? u"TOP (%1) "_s.arg(randuri) : QString();
}
QString TDateLoc::Limit(int randuri) const {
    return randuri > 0 && ucDL.Kind() != svSQLServer ? u"\r\nLIMIT %1"_s.arg(randuri) : QString();
}

// Returns the usable tables of these years, each once. Until this year has tables, last year's stands in for it.
QStringList TDateLoc::TabeleleOfertelor(TDateTime DataTabel, TDateTime DataTabel2, TDateTime DataStart) {
    QStringList tabele;
    // SeteazaTabelOferte places the name of the year's table in FsNumeTabelOferte, so that member
    // changes with the calls made here. A year counts as added also if its table was already in
    // the list.
    const auto adauga = [&](TDateTime an) {
        if (an.IsZero() || !SeteazaTabelOferte(an, false)) return false;
        if (!tabele.contains(FsNumeTabelOferte)) tabele << FsNumeTabelOferte;
        return true;
    };
    const TDateTime acum = TDateTime::Now();
    TDateTime an = acum.AddMonths(-PeAni);
    // The chain stops at the first success. A usable DataTabel settles it; otherwise, and just
    // when a start is given, this year is tried and then last year.
    if (!adauga(DataTabel) && !DataStart.IsZero() && !adauga(acum)) adauga(an);
    adauga(DataTabel2);
    // From last year back, down to the year of the start or the first year without tables. Say it
    // is March 2025: a start in March 2024 gives the tables of 2025 and 2024, while a start in
    // February 2025 gives that of 2025 alone. A start one week ago, asked in early January, still
    // reaches last year.
    if (DataStart.IsZero()) return tabele;
    while (an.Year() >= DataStart.Year() && adauga(an)) an = an.AddMonths(-PeAni);
    return tabele;
}

std::optional<TTexteListaOferte> TDateLoc::SeteazaSQLQueryOferteX(TSqlQuery& sqlq, TDateTime DataTabel,
                                                                  TDateTime DataTabel2, TDateTime DataStart,
                                                                  const TSelectieOferte& selectie) {
    // Prepares the query with its own text just to post a running edit and close it before the
    // tables are looked up. Hence the query is closed also when no table is found and the result
    // is empty.
    PregatesteInterogarea(sqlq, sqlq.SQLText());
    const QStringList tabele = TabeleleOfertelor(DataTabel, DataTabel2, DataStart);
    if (tabele.isEmpty()) return {};
    QString coloane = selectie.ListaCampuri.isEmpty() ? ColoaneleListei : CuIdentificator(selectie.ListaCampuri);
    // The members of a UNION must have the same number of columns. The columns of the first table
    // are therefore reduced to those found in each of the others, without regard to capitals; a
    // column added in one year alone is left out.
    if (selectie.swCuCampuriSup) { // those that all years have
        QStringList suplimentare = ColoaneSup(tabele.first(), true);
        for (const QString& tabel : tabele.mid(1))
            suplimentare.removeIf([aleAnului = ColoaneSup(tabel, true)](const QString& coloana) {
                return !aleAnului.contains(coloana, Qt::CaseInsensitive);
            });
        coloane = (QStringList(coloane) + suplimentare).join(u", "_s);
    }

    // With a sort order the page is cut from the whole union. A limit inside the members would
    // drop rows before they were sorted.
    const bool paginata = !selectie.OrderBy.isEmpty();
    const int limita = paginata ? 0 : selectie.NrMaxArticole;
    QStringList membri, deNumarat;
    for (const QString& tabel : tabele) {
        // The list and its count share the same source and filter, so they cannot drift apart and
        // the same parameters fit both.
        const QString sursa = u"\r\nFROM "_s + tabel + ClauzaWhere(selectie.Filtru);
        membri << u"SELECT "_s + Top(limita) + CuTabelulSursa(coloane, tabel) + sursa;
        // For counting, the rows matter and not their content, so a constant replaces the columns.
        deNumarat << u"SELECT 1 AS NV_X"_s + sursa;
    }
    // ALL keeps equal rows; a plain UNION would merge them, and in the count, where each row is
    // the same constant, just one would remain.
    const QString reuniune = u"\r\nUNION ALL\r\n"_s;
    QString sql = membri.join(reuniune) + Limit(limita);
    if (paginata)
        sql = SQLSelectOrdonatPaginat(ucDL.ProviderName(), sql, selectie.OrderBy, selectie.NrMaxArticole,
                                      selectie.Offset);
    PregatesteInterogarea(sqlq, sql, selectie.Parametri);
    // The columns are returned without the SourceTable that was added to each member, together
    // with the statement that counts the rows without limit or page.
    return TTexteListaOferte{coloane, SQLSelectNumarTotal(deNumarat.join(reuniune))};
}

// Builds the choices for the user in a form that CitestePerioada can read: first the spans back
// from today, then this year with the last one, then single years.
QStringList TDateLoc::CompleteazaPerioadeOferte(TDateTime DataServer) {
    QStringList perioade = {FRS->rsOSaptamanaInUrma, FRS->rsOLunaInUrma};
    // These numbers have at most two digits, which is as much as CitestePerioada reads.
    for (const int luni : {3, 6, 12, 24, 36}) perioade << FormateazaMesaj(FRS->rsXLuniInUrma, {QString::number(luni)});
    const QString sufix = u" (%1)"_s.arg(FRS->rsAnInregistrare);
    perioade << u"%1+%2"_s.arg(DataServer.Year()).arg(DataServer.Year() - 1) + sufix;
    // A year is offered when both its offers table and its documents table exist.
    const auto exista = [this](TDateTime an) {
        return TableExists(NumeTabelOferte(an)) && TableExists(NumeTabelOferte2(an));
    };
    for (const TDateTime an : PerioadeInUrma(DataServer, PeAni, 1, exista))
        perioade << QString::number(an.Year()) + sufix;
    return perioade;
}

std::optional<TTexteListaOferte>
TDateLoc::SeteazaSQLQueryOferteXPePerioada(const QString& StrPerioada, TSqlQuery& uqOferte,
                                           const std::function<void()>& uqDoOpen, int PozitieInTabel_CodUnicOf,
                                           const QStringList& conditii, TSelectieOferte selectie) {
    const TPerioadaOferte perioada = CitestePerioada(StrPerioada, *FRS);
    // A span needs a condition on the day, since its tables hold whole years: 7 March 2025 gives
    // "CreatIn>=20250307". For chosen years the choice of tables is enough.
    QString filtru =
        perioada.Start.IsZero() ? QString() : u"CreatIn>="_s + FormatDateTime(u"yyyymmdd"_s, perioada.Start);
    // The restriction may bring parameters of its own. They go into selectie, which is passed by
    // value, so the caller's selection does not change.
    FNVEng->FunctiiNV()->AdaugaFiltruVizualizareOferte(filtru, selectie.Parametri);
    for (const QString& conditie : conditii) AdaugaConditieAND(filtru, conditie);
    selectie.Filtru = CombinaConditiiAND(filtru, selectie.Filtru);

    // The handler hears of the first row and of the offer, not of the moves on the way.
    const auto anunta = std::exchange(uqOferte.AfterScroll, {});
    // Puts the handler back on every way out, also when no table is found or when opening throws.
    const auto reface = qScopeGuard([&] { uqOferte.AfterScroll = anunta; });
    const auto texte = SeteazaSQLQueryOferteX(uqOferte, perioada.An, perioada.AlDoileaAn, perioada.Start, selectie);
    if (!texte) return {};
    // Set before opening, so that changes to the rows stay in memory; the rows come from a union
    // and not from one table.
    uqOferte.SetLocalUpdates(true);
    // The caller's function has to open the query, since the fields prepared next exist just in an
    // open result.
    uqDoOpen();
    PregatesteAfisarea(uqOferte);
    if (anunta) anunta(uqOferte);
    // A code of 0 or less means that no offer is sought. The handler is called afterwards in
    // either case, also if the cursor did not move.
    if (PozitieInTabel_CodUnicOf > 0) uqOferte.Locate(u"CodUnicOferta"_s, PozitieInTabel_CodUnicOf);
    if (anunta) anunta(uqOferte);
    return texte;
}

// ---- Files and documents ---------------------------------------------------------------------------------------------

std::optional<QByteArray> TDateLoc::SalveazaInStreamCampDinOferte2(const QString& NumeTabOferte2,
                                                                   const QString& ID_Oferta, const QString& FieldName) {
    // A missing table gives an empty optional. A missing row is different: it is created, and the
    // result is an empty array, so this read can write to the database.
    if (!TableExists(NumeTabOferte2)) return {};
    VerificaNumeSQL(FieldName);
    TSqlQuery rand(&ucDL);
    rand.SetSQLText(u"SELECT %1, CaleFisier FROM %2 WHERE %3"_s.arg(FieldName, NumeTabOferte2, DupaID));
    SetParamIDUnicOferta(rand.Params().ParamByName(ParametruID), ID_Oferta);
    rand.Open();
    // The same pair serves the insert and the updates below; its name must match the one in
    // DupaID.
    const QVariantList id = {ParametruID, ValoareParamIDUnicOferta(ID_Oferta)};
    if (rand.IsEmpty()) {
        ucDL.Execute(u"INSERT INTO %1(IDUnicOferta) VALUES (:pIDUnicOferta)"_s.arg(NumeTabOferte2), id);
        return QByteArray();
    }
    const QString cale = rand.Fields(1).AsString();
    // An empty path or "?" means that the content is in the database. The path concerns the field
    // Fisier alone, so other fields are returned from the row directly.
    if (!SameName(FieldName, u"Fisier"_s) || cale.isEmpty() || cale == u"?"_s) return rand.Fields(0).AsBytes();

    const QFileInfo fisier(CalePeDisc(cale));
    // When the file exists it takes precedence over the content in the row.
    if (fisier.isFile()) return CitesteFisierPartajat(fisier.filePath()).Continut;
    // A folder that cannot be reached from here, or not now, may still hold the file for the other programs.
    if (fisier.dir().exists()) {
        // The folder is there but the file is not, so the file is gone. Both the documents table
        // and its offers table are marked, and later reads go straight to the database.
        for (const QString& tabel : {NumeTabOferte2, NumeTabelOferteDinOferte2(NumeTabOferte2)})
            ucDL.Execute(u"UPDATE %1 SET CaleFisier='?' WHERE %2"_s.arg(tabel, DupaID), id);
    } else {
        TNVLog::ScrieInLog(u"The folder of %1 cannot be reached; the offer is read from the database."_s.arg(cale));
    }
    // Reached with the file missing or out of reach; either way the content stored in the row is
    // returned.
    return rand.Fields(0).AsBytes();
}

std::optional<QByteArrayList> TDateLoc::SalveazaInStreamCampuriDinOferte2(const QString& NumeTabOferte2,
                                                                          const QString& ID_Oferta,
                                                                          const QString& FieldNames) {
    // Unlike the reader of one field, this one neither creates a missing row nor follows
    // CaleFisier: it returns what the columns hold.
    if (!TableExists(NumeTabOferte2)) return {};
    return CitesteBloburi(FieldNames, NumeTabOferte2, IDUnicOferta, ID_Oferta);
}
