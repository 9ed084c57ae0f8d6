// Maintenance of the production database: taking an order out of production, emptying old documents, marking cycles.
#include "KSComponents/Conversii.h"
#include "KSComponents/FunctiiSQL.h"
#include "KSComponents/TexteSQL.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/exporter/ModulDateNVTalvik.h"

namespace {
// "Doc1=NULL, Doc2=NULL, ..."
QString ColoaneGolite(const QString& nume, int numar) {
    QStringList lista;
    for (int i = 1; i <= numar; ++i) lista << QStringLiteral("%1%2=NULL").arg(nume).arg(i);
    return lista.join(QStringLiteral(", "));
}
} // namespace

void TDateNVTalvik::StergeOfertaDinTALVIK(const QString& idUnicOferta, TDateTime dataTabelOferta) {
    if (!FswBazaTalvikExista) return;
    SeteazaNumeTabele_An(dataTabelOferta);

    const QVariantList id{QStringLiteral("pID"), idUnicOferta};
    const auto sterge = [&](const QString& tabel) {
        if (TableExists(tabel))
            FucDL.Execute(QStringLiteral("DELETE FROM ") + tabel + QStringLiteral(" WHERE IDUnicOferta=:pID"), id);
    };
    // The week tables that the order's rows name.
    const auto stergeDinSaptamani = [&](const QString& tabelAn, const QString& coloana) {
        TSqlQuery uq(&FucDL);
        uq.SetSQLText(QStringLiteral("SELECT DISTINCT %1 FROM %2 WHERE IDUnicOferta=:pID").arg(coloana, tabelAn));
        uq.Params().AssignPairs(id);
        for (uq.Open(); !uq.Eof(); uq.Next())
            if (!uq.Fields(0).AsString().isEmpty()) sterge(FLoc.Prefix + uq.Fields(0).AsString());
    };
    const auto tabel = [&](const QString& baza) { return NumeTabelAn(baza, dataTabelOferta); };

    const bool incepemNoi = !FucDL.InTransaction();
    if (incepemNoi) FucDL.StartTransaction();
    try {
        stergeDinSaptamani(tabel(FTblNames.ferestre), QStringLiteral("NumeFisFerestre2"));
        sterge(tabel(FTblNames.ferestre));
        sterge(tabel(FTblNames.profile));
        stergeDinSaptamani(tabel(FTblNames.accesorii), QStringLiteral("NumeFisAccesorii2"));
        for (const QString& baza : {FTblNames.accesorii, FTblNames.termopane, FTblNames.rame, FTblNames.profileunice,
                                    FTblNames.consumelement})
            sterge(tabel(baza));
        sterge(FTblNames.IDUnicOferta);
        if (incepemNoi) FucDL.Commit();
    } catch (...) {
        if (incepemNoi) FucDL.Rollback();
        throw;
    }
}

void TDateNVTalvik::GolesteDatePostProductie(TDateTime dataStart) {
    if (dataStart.IsZero() || !FLoc.Cunoscut()) return;
    const auto goleste = [&](const QString& tabel, const QStringList& coloane) {
        if (!TableExists(tabel)) return;
        FucDL.Execute(QStringLiteral("UPDATE ") + tabel + QStringLiteral(" SET ") + coloane.join(QStringLiteral(", ")));
        if (FTipServer == QLatin1String("MySQL")) FucDL.Execute(QStringLiteral("OPTIMIZE TABLE ") + tabel);
        if (FTipServer == QLatin1String("PostgreSQL")) FucDL.Execute(QStringLiteral("VACUUM FULL ") + tabel);
    };
    constexpr int SaptamaniFaraTabel = 11; // a longer gap ends the walk
    TDateTime data = dataStart;
    for (int lipsa = 0; lipsa < SaptamaniFaraTabel;) {
        const QString ferestre2 = NumeTabelSaptamana(FTblNames.ferestre2, data);
        goleste(ferestre2, {ColoaneGolite(QStringLiteral("Doc"), 20)});
        goleste(NumeTabelSaptamana(FTblNames.accesorii2, data),
                {ColoaneGolite(QStringLiteral("Text"), 10), ColoaneGolite(QStringLiteral("Doc"), 10)});
        goleste(NumeTabelSaptamana(FTblNames.profile2, data),
                {ColoaneGolite(QStringLiteral("Text"), 20), ColoaneGolite(QStringLiteral("Img"), 10),
                 ColoaneGolite(QStringLiteral("Tab"), 10)});
        for (lipsa = 0; lipsa < SaptamaniFaraTabel; ++lipsa) {
            data = data - 7;
            if (TableExists(NumeTabelSaptamana(FTblNames.ferestre2, data))) break;
        }
    }
}

void TDateNVTalvik::MarcheazaCicluProdLaComenzi(int codCiclu, const QString& coduriComenzi) {
    if (!FucDL.Connected() || !FswBazaTalvikExista) return;
    QStringList parametri;
    QVariantList valori{QStringLiteral("pCiclu"), codCiclu};
    for (const QString& text : coduriComenzi.split(',', Qt::SkipEmptyParts)) {
        const QString nume = QStringLiteral("p%1").arg(parametri.size());
        parametri << ':' + nume;
        valori << nume << IntregDinText(text.trimmed());
    }
    if (parametri.isEmpty()) return;
    const TDateTime data = DataDePeServer();
    for (const TDateTime d : {data, data.AddMonths(-12)})
        for (const QString& baza :
             {FTblNames.ferestre, FTblNames.accesorii, FTblNames.termopane, FTblNames.profileunice})
            if (const QString tabel = NumeTabelAn(baza, d); TableExists(tabel))
                FucDL.Execute(QStringLiteral("UPDATE %1 SET CodCicluProd=:pCiclu WHERE CodUnicComanda IN (%2)")
                                  .arg(tabel, parametri.join(',')),
                              valori);
}

bool TDateNVTalvik::DropTable(const QString& tableName) {
    VerificaNumeSQL(tableName);
    if (FTipServer == QLatin1String("MySQL")) FucDL.Execute(QStringLiteral("DROP TABLE IF EXISTS ") + tableName);
    if (FTipServer == QLatin1String("SQL Server") || FTipServer == QLatin1String("PostgreSQL"))
        FucDL.Execute(QStringLiteral("DROP TABLE ") + tableName);
    TableExistsReset();
    return true;
}

bool TDateNVTalvik::RenameTable(const QString& oldTableName, const QString& newTableName) {
    VerificaNumeSQL(oldTableName);
    VerificaNumeSQL(newTableName);
    if (FTipServer == QLatin1String("SQL Server")) // it renames in the database that it is called in
        FucDL.Execute(QStringLiteral("EXEC %1.sys.sp_rename '%2', '%3'")
                          .arg(FLoc.BazaDeDate, oldTableName, NumeTabelFaraPrefix(newTableName)));
    if (FTipServer == QLatin1String("MySQL"))
        FucDL.Execute(QStringLiteral("RENAME TABLE %1 TO %2").arg(oldTableName, newTableName));
    if (FTipServer == QLatin1String("PostgreSQL")) // the new name stands without its schema
        FucDL.Execute(
            QStringLiteral("ALTER TABLE %1 RENAME TO %2").arg(oldTableName, NumeTabelFaraPrefix(newTableName)));
    TableExistsReset();
    return true;
}

void TDateNVTalvik::SetPostgreSQL_Without_OIDS() {
    TableExists(FTblNames.NV_Ver, true);
    for (const QString& tabel : FTabele.Nume()) {
        FGazda.RaporteazaProgres(FGazda.RS().rsSeActualizeazaDateleLocale + " - " + tabel);
        FucDL.Execute(QStringLiteral("ALTER TABLE ") + tabel + QStringLiteral(" SET WITHOUT OIDS"));
    }
}
