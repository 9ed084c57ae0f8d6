// What waits for a post: windows that the post before it has read, and all windows of the year that are left.
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

namespace {
constexpr int MaximInBuffer = 20;
}

void TDataModuleTalvikClient::BufferFerIntrePosturi_Refresh() {
    TSqlQuery& buffer = *uqBufferFerIntrePosturi;
    buffer.Close();
    if (!FormTabBufferVizibil || BufferFerIntrePosturi_NrPost <= 0 || FGasitFerestre.isEmpty()) return;

    // The windows that have waited longest. SQL Server limits each year's part.
    const bool sqlServer = !FNVConn->TOP1().isEmpty();
    const QString anterior = QStringLiteral("Post%1").arg(BufferFerIntrePosturi_NrPost);
    const TDateTime data = DataDePeServer();
    TStringList& sql = uqTemp->SQL();
    uqTemp->Close();
    sql.Clear();
    for (const QString& tabel : {NumeTabelFerestre(data), NumeTabelFerestre(data.AddMonths(-12))}) {
        if (!FNVConn->TableExists_Talvik(tabel)) continue;
        if (!sql.IsEmpty()) sql.Add(QStringLiteral("UNION ALL"));
        if (sqlServer) sql.Add(QStringLiteral("SELECT * FROM ("));
        sql.Add(QStringLiteral("SELECT"));
        if (sqlServer) sql.Add(QStringLiteral("TOP (%1)").arg(MaximInBuffer));
        sql.Add(QStringLiteral("IDUnicOferta, CodUnicElement, NumeFisFerestre2, %1Data, '%2' AS TableN FROM %2 "
                               "WHERE %1<>'NO'")
                    .arg(anterior, tabel));
        if (!BufferFerIntrePosturi_Statie.isEmpty()) sql.Add(QStringLiteral("AND %1Statie=:ST").arg(anterior));
        sql.Add(QStringLiteral("AND Post%1='NO'").arg(FNrPost));
        if (sqlServer) sql.Add(QStringLiteral("ORDER BY %1Data) T%2").arg(anterior, tabel.right(4)));
    }
    if (sql.IsEmpty()) return;
    if (!sqlServer) {
        sql.Add(QStringLiteral("ORDER BY %1Data").arg(anterior));
        sql.Add(QStringLiteral("LIMIT %1").arg(MaximInBuffer));
    }
    uqTemp->Params().AssignPairs({QStringLiteral("ST"), BufferFerIntrePosturi_Statie});
    uqTemp->Open();

    // Each window's texts come from its own week table.
    TStringList& texte = buffer.SQL();
    texte.Clear();
    QVariantList valori;
    for (int i = 0; !uqTemp->Eof(); uqTemp->Next(), ++i) {
        const QString tabel = uqTemp->Fields(4).AsString().trimmed();
        const QString saptamana = NumeTabelDinRand(uqTemp->Fields(2).AsString());
        const bool cuTexte = FNVConn->TableExists_Talvik(saptamana);
        if (i > 0) texte.Add(QStringLiteral("UNION ALL"));
        texte.Add(QStringLiteral("SELECT A.NumeFisier, A.Denumire, %1, A.%2Data, '%3' AS TableN, A.IDUnicOferta, "
                                 "A.CodUnicElement FROM %3 A")
                      .arg(cuTexte ? QStringLiteral("B.Text6, B.Text20") : QStringLiteral("'' AS Text6, '' AS Text20"),
                           anterior, tabel));
        if (cuTexte)
            texte.Add(QStringLiteral("LEFT OUTER JOIN %1 B ON A.IDUnicOferta=B.IDUnicOferta AND "
                                     "A.CodUnicElement=B.CodUnicElement")
                          .arg(saptamana));
        texte.Add(QStringLiteral("WHERE A.IDUnicOferta=:I%1 AND A.CodUnicElement=:C%1").arg(i));
        valori << QStringLiteral("I%1").arg(i) << uqTemp->Fields(0).Value() << QStringLiteral("C%1").arg(i)
               << uqTemp->Fields(1).Value();
    }
    uqTemp->Close();
    if (texte.IsEmpty()) return;
    buffer.Params().AssignPairs(valori);
    buffer.SetIndexFieldNames(anterior + QStringLiteral("Data"));
    buffer.Open();
}

void TDataModuleTalvikClient::BufferFerIntrePosturi_MarcheazaCaCitita() {
    const TSqlQuery& buffer = *uqBufferFerIntrePosturi;
    if (buffer.Active() && !buffer.IsEmpty())
        FNVConn->ucDL().Execute(
            QStringLiteral("UPDATE %1 SET Post%2='auto' WHERE IDUnicOferta=:I AND CodUnicElement=:C")
                .arg(buffer.FieldByName(QStringLiteral("TableN")).AsString().trimmed())
                .arg(FNrPost),
            {QStringLiteral("I"), buffer.FieldByName(QStringLiteral("IDUnicOferta")).Value(), QStringLiteral("C"),
             buffer.FieldByName(QStringLiteral("CodUnicElement")).Value()});
    BufferFerIntrePosturi_Refresh();
}

void TDataModuleTalvikClient::FerRamase_Refresh() {
    uqTabFerRamase->Close();
    const TDateTime data = DataDePeServer();
    const QString ferestre = NumeTabelFerestre(data), oferte = NumeTabelOferte(data);
    if (!FNVConn->TableExists_Talvik(ferestre)) return;
    const bool cuOferte = FNVConn->TableExists_DL(oferte);
    uqTabFerRamase->SetSQLText(
        QStringLiteral("SELECT %1 AS NumeFisier, A.Denumire, A.CodCicluProd, A.NrFer, A.Post%2 AS PostCurent, A.Data, "
                       "A.NrFisiereCNC FROM %3 A%4 WHERE A.Post%2='NO' ORDER BY Data, NumeFisier, NrFer")
            .arg(cuOferte ? QStringLiteral("B.NumeFisier") : QStringLiteral("A.NumeFisier"))
            .arg(FNrPost)
            .arg(ferestre, cuOferte
                               ? QStringLiteral(" LEFT OUTER JOIN %1 B ON A.IDUnicOferta=B.IDUnicOferta").arg(oferte)
                               : QString()));
    uqTabFerRamase->Open();
}
