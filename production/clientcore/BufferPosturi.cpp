// What waits for a post: windows that the post before it has read, and all windows of the year that are left.
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

namespace {
// Applies to each year's part on SQL Server, so two tables can give up to 40 windows there;
// elsewhere LIMIT holds the whole list to 20.
constexpr int MaximInBuffer = 20;
}

// Works in two passes: uqTemp picks the waiting windows by key, then one SELECT for each of them
// is joined into the query that is shown. The list is closed first, so that each early return
// leaves it closed, not outdated.
void TDataModuleTalvikClient::BufferFerIntrePosturi_Refresh() {
    TSqlQuery& buffer = *uqBufferFerIntrePosturi;
    buffer.Close();
    if (!FormTabBufferVizibil || !PostulExista(BufferFerIntrePosturi_NrPost) || FGasitFerestre.isEmpty() ||
        !PostulExista(FNrPost))
        return;

    // The windows that have waited longest. SQL Server limits each year's part.
    const bool sqlServer = !FNVConn->TOP1().isEmpty();
    // Prefix of the previous post's columns: number 3 gives Post3, Post3Data and Post3Statie.
    // PostulExista has checked the number, so the columns can be named.
    const QString anterior = u"Post%1"_s.arg(BufferFerIntrePosturi_NrPost);
    const TDateTime data = DataDePeServer();
    TStringList& sql = uqTemp->SQL();
    uqTemp->Close();
    sql.Clear();
    for (const QString& tabel : {NumeTabelFerestre(data), NumeTabelFerestre(data.AddMonths(-12))}) {
        if (!FNVConn->TableExists_Talvik(tabel)) continue;
        if (!sql.IsEmpty()) sql.Add(u"UNION ALL"_s);
        if (sqlServer) sql.Add(u"SELECT * FROM ("_s);
        sql.Add(u"SELECT"_s);
        if (sqlServer) sql.Add(u"TOP (%1)"_s.arg(MaximInBuffer));
        sql.Add(u"IDUnicOferta, CodUnicElement, NumeFisFerestre2, %1Data, '%2' AS TableN FROM %2 "
                "WHERE %1<>'NO'"_s.arg(anterior, tabel));
        if (!BufferFerIntrePosturi_Statie.isEmpty()) sql.Add(u"AND %1Statie=:ST"_s.arg(anterior));
        // Together with the condition on the previous post: read there, not yet read here.
        sql.Add(u"AND Post%1='NO'"_s.arg(FNrPost));
        // TOP needs its ORDER BY inside the same SELECT to pick the oldest rows, and a derived
        // table needs an alias: T and the last four characters of the table name.
        if (sqlServer) sql.Add(u"ORDER BY %1Data) T%2"_s.arg(anterior, tabel.right(4)));
    }
    if (sql.IsEmpty()) return;
    if (!sqlServer) {
        // Stands after the last UNION part and so sorts both years together before LIMIT cuts.
        sql.Add(u"ORDER BY %1Data"_s.arg(anterior));
        sql.Add(u"LIMIT %1"_s.arg(MaximInBuffer));
    }
    uqTemp->Params().AssignPairs({u"ST"_s, BufferFerIntrePosturi_Statie});
    uqTemp->Open();

    // Each window's texts come from its own week table.
    TStringList& texte = buffer.SQL();
    texte.Clear();
    QVariantList valori;
    // i numbers the parameters, so that the joined SELECTs do not share them: the first window
    // uses I0 and C0, the second I1 and C1.
    for (int i = 0; !uqTemp->Eof(); uqTemp->Next(), ++i) {
        const QString tabel = uqTemp->Fields(4).AsString().trimmed();
        const QString saptamana = NumeTabelDinRand(uqTemp->Fields(2).AsString());
        // Without the week table, two empty texts take the place of its columns, because the parts
        // of a UNION must have the same number of columns.
        const bool cuTexte = FNVConn->TableExists_Talvik(saptamana);
        if (i > 0) texte.Add(u"UNION ALL"_s);
        texte.Add(u"SELECT A.NumeFisier, A.Denumire, %1, A.%2Data, '%3' AS TableN, A.IDUnicOferta, "
                  "A.CodUnicElement FROM %3 A"_s.arg(cuTexte ? u"B.Text6, B.Text20"_s : u"'' AS Text6, '' AS Text20"_s,
                                                     anterior, tabel));
        if (cuTexte)
            texte.Add(u"LEFT OUTER JOIN %1 B ON A.IDUnicOferta=B.IDUnicOferta AND "
                      "A.CodUnicElement=B.CodUnicElement"_s.arg(saptamana));
        texte.Add(u"WHERE A.IDUnicOferta=:I%1 AND A.CodUnicElement=:C%1"_s.arg(i));
        valori << u"I%1"_s.arg(i) << uqTemp->Fields(0).Value() << u"C%1"_s.arg(i) << uqTemp->Fields(1).Value();
    }
    uqTemp->Close();
    if (texte.IsEmpty()) return;
    buffer.Params().AssignPairs(valori);
    // The joined SELECTs carry no ORDER BY; this index puts the windows back in the order in which
    // the previous post read them.
    buffer.SetIndexFieldNames(anterior + u"Data"_s);
    buffer.Open();
}

// Marks the current row of the list as read at this post without a scan. The value 'auto' is
// enough to take it out of the waiting lists, which ask for 'NO'.
void TDataModuleTalvikClient::BufferFerIntrePosturi_MarcheazaCaCitita() {
    constexpr int DubluClic = 500; // ms; its second click would mark the next window, which nobody chose
    if (FDupaMarcare.isValid() && !FDupaMarcare.hasExpired(DubluClic)) return;
    const TSqlQuery& buffer = *uqBufferFerIntrePosturi;
    if (buffer.Active() && !buffer.IsEmpty())
        // A cancelled read has left its second user, time and station behind.
        FNVConn->ucDL().Execute(u"UPDATE %1 SET Post%2='auto', Post%2Secundar='NO', Post%2Data=NULL, Post%2Statie=NULL "
                                "WHERE IDUnicOferta=:I AND CodUnicElement=:C AND Post%2='NO'"_s
                                    .arg(buffer.FieldByName(u"TableN"_s).AsString().trimmed())
                                    .arg(FNrPost),
                                {u"I"_s, buffer.FieldByName(u"IDUnicOferta"_s).Value(), u"C"_s,
                                 buffer.FieldByName(u"CodUnicElement"_s).Value()});
    BufferFerIntrePosturi_Refresh();
    // Started after the refresh, so the 500 ms count from the moment the new list is there,
    // however long the queries took. A call 200 ms later does nothing.
    FDupaMarcare.start();
}

// Lists the windows not yet read at the current post, from this year's table and the one of twelve
// months ago. When neither exists, the query stays closed.
void TDataModuleTalvikClient::FerRamase_Refresh() {
    uqTabFerRamase->Close();
    if (!PostulExista(FNrPost)) return; // has no columns
    const TDateTime azi = DataDePeServer();
    QStringList selectii; // last year's windows go on waiting
    for (const TDateTime data : {azi, azi.AddMonths(-12)}) {
        const QString ferestre = NumeTabelFerestre(data), oferte = NumeTabelOferte(data);
        if (!FNVConn->TableExists_Talvik(ferestre)) continue;
        // The file name comes from the offers table where there is one. Its join is an outer one,
        // so a window without an offer row is still listed.
        const bool cuOferte = FNVConn->TableExists_DL(oferte);
        selectii << u"SELECT %1 AS NumeFisier, A.Denumire, A.CodCicluProd, A.NrFer, A.Post%2 AS PostCurent, A.Data, "
                    "A.NrFisiereCNC FROM %3 A%4 WHERE A.Post%2='NO'"_s
                        .arg(cuOferte ? u"B.NumeFisier"_s : u"A.NumeFisier"_s)
                        .arg(FNrPost)
                        .arg(ferestre, cuOferte
                                           ? u" LEFT OUTER JOIN %1 B ON A.IDUnicOferta=B.IDUnicOferta"_s.arg(oferte)
                                           : QString());
    }
    if (!selectii.isEmpty())
        uqTabFerRamase->Open(selectii.join(u" UNION ALL "_s) + u" ORDER BY Data, NumeFisier, NrFer"_s);
}
