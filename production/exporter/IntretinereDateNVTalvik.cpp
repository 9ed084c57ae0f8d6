// Maintenance of the production database: taking an order out of production, emptying old documents, marking cycles.
#include "KSComponents/data/FunctiiSQL.h"
#include "KSComponents/data/TexteSQL.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/exporter/ModulDateNVTalvik.h"

namespace {
// "Doc1=NULL, Doc2=NULL, ..."
QString ColoaneGolite(const QString& nume, int numar) {
    QStringList lista;
    for (int i = 1; i <= numar; ++i) lista << u"%1%2=NULL"_s.arg(nume).arg(i);
    return lista.join(u", "_s);
}
} // namespace

// Removes an order's rows from the tables of the year of dataTabelOferta, from the week tables
// that those rows name, and from the two tables that aren't split by date. The date must therefore
// fall in the year under which the order was stored.
void TDateNVTalvik::StergeOfertaDinTALVIK(const QString& idUnicOferta, TDateTime dataTabelOferta) {
    if (!FswBazaTalvikExista) return;
    // Creates year tables that are missing, so the queries below find them. It stays outside
    // AllOrNothing because on MySQL a CREATE TABLE commits the running transaction.
    SeteazaNumeTabele_An(dataTabelOferta);

    const QVariantList id{u"pID"_s, idUnicOferta};
    const auto sterge = [&](const QString& tabel) {
        if (TableExists(tabel)) FucDL.Execute(u"DELETE FROM "_s + tabel + u" WHERE IDUnicOferta=:pID"_s, id);
    };
    // The week tables that the order's rows name.
    const auto stergeDinSaptamani = [&](const QString& tabelAn, const QString& coloana) {
        TSqlQuery uq(&FucDL);
        uq.SetSQLText(u"SELECT DISTINCT %1 FROM %2 WHERE IDUnicOferta=:pID"_s.arg(coloana, tabelAn));
        uq.Params().AssignPairs(id);
        // The rows store the name of a week table without the prefix, which is added here. An
        // empty name means no week table to clean.
        for (uq.Open(); !uq.Eof(); uq.Next())
            if (!uq.Fields(0).AsString().isEmpty()) sterge(FLoc.Prefix + uq.Fields(0).AsString());
    };
    const auto tabel = [&](const QString& baza) { return NumeTabelAn(baza, dataTabelOferta); };

    FucDL.AllOrNothing([&] {
        sterge(tabel(FTblNames.profile)); // first, as reads at a saw lock them first: the two can't block each other
        // The week tables are known only from the rows of the year table, so they must be read
        // before those rows are deleted. The same order holds for the accessories below.
        stergeDinSaptamani(tabel(FTblNames.ferestre), u"NumeFisFerestre2"_s);
        sterge(tabel(FTblNames.ferestre));
        stergeDinSaptamani(tabel(FTblNames.accesorii), u"NumeFisAccesorii2"_s);
        for (const QString& baza : {FTblNames.accesorii, FTblNames.termopane, FTblNames.rame, FTblNames.profileunice,
                                    FTblNames.consumelement})
            sterge(tabel(baza));
        sterge(FTblNames.ExportWndCode); // else they would be sent, empty, once the order comes back
        sterge(FTblNames.IDUnicOferta);
    });
}

// Walks back from the week of dataStart, that week included, and empties the document, text and
// picture columns of the week tables. The UPDATE has no condition: every row of a visited table
// loses that content, while the rows themselves stay.
void TDateNVTalvik::GolesteDatePostProductie(TDateTime dataStart) {
    if (dataStart.IsZero() || !FLoc.Cunoscut()) return;
    const auto goleste = [&](const QString& tabel, const QStringList& coloane) {
        if (!TableExists(tabel)) return;
        FucDL.Execute(u"UPDATE "_s + tabel + u" SET "_s + coloane.join(u", "_s));
        // Emptied columns alone don't shrink the table's files; these commands rewrite the table.
        // PostgreSQL refuses VACUUM inside a transaction, so this walk can't be wrapped in one.
        if (FTipServer == u"MySQL"_s) FucDL.Execute(u"OPTIMIZE TABLE "_s + tabel);
        if (FTipServer == u"PostgreSQL"_s) FucDL.Execute(u"VACUUM FULL "_s + tabel);
    };
    constexpr int SaptamaniFaraTabel = 11; // a longer gap ends the walk
    TDateTime data = dataStart;
    for (int lipsa = 0; lipsa < SaptamaniFaraTabel;) {
        const QString ferestre2 = NumeTabelSaptamana(FTblNames.ferestre2, data);
        goleste(ferestre2, {ColoaneGolite(u"Doc"_s, 20)});
        goleste(NumeTabelSaptamana(FTblNames.accesorii2, data),
                {ColoaneGolite(u"Text"_s, 10), ColoaneGolite(u"Doc"_s, 10)});
        goleste(NumeTabelSaptamana(FTblNames.profile2, data),
                {ColoaneGolite(u"Text"_s, 20), ColoaneGolite(u"Img"_s, 10), ColoaneGolite(u"Tab"_s, 10)});
        // Goes back one week at a time to the next ferestre2 table; that table alone decides
        // whether a week counts as present. After 3 missing weeks the fourth breaks out with lipsa
        // at 3 and the outer loop goes on. With 11 missing in a row lipsa reaches 11, which ends
        // both loops.
        for (lipsa = 0; lipsa < SaptamaniFaraTabel; ++lipsa) {
            data = data - 7;
            if (TableExists(NumeTabelSaptamana(FTblNames.ferestre2, data))) break;
        }
    }
}

// Writes the cycle code into the rows of the listed orders, in the tables of this year and the
// last one.
void TDateNVTalvik::MarcheazaCicluProdLaComenzi(int codCiclu, const QString& coduriComenzi) {
    if (!FucDL.Connected() || !FswBazaTalvikExista) return;
    QStringList parametri;
    QVariantList valori{u"pCiclu"_s, codCiclu};
    for (const QString& text : coduriComenzi.split(',', Qt::SkipEmptyParts)) {
        // Each code becomes a bound parameter numbered by its place: "5, 7" gives :p0,:p1 with the
        // values 5 and 7. Empty pieces are dropped, and a list without codes ends the method, as
        // IN () is not valid SQL.
        const QString nume = u"p%1"_s.arg(parametri.size());
        parametri << ':' + nume;
        valori << nume << IntregDinText(text.trimmed());
    }
    if (parametri.isEmpty()) return;
    const TDateTime data = DataDePeServer();
    for (const TDateTime d : {data, data.AddMonths(-12)})
        for (const QString& baza :
             {FTblNames.ferestre, FTblNames.accesorii, FTblNames.termopane, FTblNames.profileunice})
            if (const QString tabel = NumeTabelAn(baza, d); TableExists(tabel))
                FucDL.Execute(u"UPDATE %1 SET CodCicluProd=:pCiclu WHERE CodUnicComanda IN (%2)"_s.arg(
                                  tabel, parametri.join(',')),
                              valori);
}

// The name becomes part of the statement, since a table name can't be a bound parameter, so it is
// checked first. A missing table is accepted on MySQL through IF EXISTS; the other two servers
// reject the statement. The remembered list of tables is dropped afterwards, or TableExists could
// answer from before the change.
bool TDateNVTalvik::DropTable(const QString& tableName) {
    VerificaNumeSQL(tableName);
    if (FTipServer == u"MySQL"_s) FucDL.Execute(u"DROP TABLE IF EXISTS "_s + tableName);
    if (FTipServer == u"SQL Server"_s || FTipServer == u"PostgreSQL"_s) FucDL.Execute(u"DROP TABLE "_s + tableName);
    TableExistsReset();
    return true;
}

bool TDateNVTalvik::RenameTable(const QString& oldTableName, const QString& newTableName) {
    VerificaNumeSQL(oldTableName);
    VerificaNumeSQL(newTableName);
    // sp_rename takes the new name literally, so a prefix left on it would become part of the
    // table's name.
    if (FTipServer == u"SQL Server"_s) // it renames in the database that it is called in
        FucDL.Execute(u"EXEC %1.sys.sp_rename '%2', '%3'"_s.arg(FLoc.BazaDeDate, oldTableName,
                                                                NumeTabelFaraPrefix(newTableName)));
    if (FTipServer == u"MySQL"_s) FucDL.Execute(u"RENAME TABLE %1 TO %2"_s.arg(oldTableName, newTableName));
    if (FTipServer == u"PostgreSQL"_s) // the new name stands without its schema
        FucDL.Execute(u"ALTER TABLE %1 RENAME TO %2"_s.arg(oldTableName, NumeTabelFaraPrefix(newTableName)));
    TableExistsReset();
    return true;
}

void TDateNVTalvik::SetPostgreSQL_Without_OIDS() {
    // Refreshes the list of tables that the loop below runs through; the answer itself isn't
    // needed.
    TableExists(FTblNames.NV_Ver, true);
    for (const QString& tabel : FTabele.Nume()) {
        FGazda.RaporteazaProgres(FGazda.RS().rsSeActualizeazaDateleLocale + u" - "_s + tabel);
        FucDL.Execute(u"ALTER TABLE "_s + tabel + u" SET WITHOUT OIDS"_s);
    }
}
