// The production tables name the orders, the design database's table of orders describes them.
#include "production/mobileserver/OferteLivrare.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/text/Texte.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlQuery.h"

namespace GestMobSrv {
namespace {

// Builds the text and parameters of an order query one year at a time: the production tables give
// the order identifiers, and a SELECT on that year's table of orders describes them.
// AdaugaSQLOferteLivrare drives it: the filter becomes a condition on products, the condition a
// list of identifiers, and the list an IN clause beside the date, country and name conditions. The
// query object is the state shared between years, as each call adds its SELECT behind the text
// already there. A year without tables or matching orders leaves that text unchanged.
QString ConditieProduse(TDataModuleTalvikClient& dm, const TFiltruOferteLivrare& filtru) {
    // With none of the three set, the last return compares identifiers as text: a DataStart of 15
    // March 2024 gives '202402', which sorts before longer identifiers that begin with it.
    if (filtru.FaraDispLivrare) return FaraDispozitie;
    if (filtru.NrDispLivrare >= 1) return u"NrDispLivrare=%1"_s.arg(filtru.NrDispLivrare);
    if (filtru.Grupa >= 1) return ConditieDispozitiiGrupa(dm, filtru.Grupa);
    // An order's identifier begins with the day on which it was made.
    return u"DataLivrare IS NULL AND IDUnicOferta>='%1'"_s.arg(
        FormatDateTime(u"yyyymm"_s, filtru.DataStart.AddMonths(-1)));
}

QStringList OferteleProduselor(TDataModuleTalvikClient& dm, TDateTime dataAn, const QString& conditie) {
    QStringList parti, oferte;
    for (const QString& tabel : TabeleProduseAn(dm, dataAn))
        parti << u"SELECT IDUnicOferta, Data FROM %1 WHERE %2"_s.arg(tabel, conditie);
    TSqlQuery uq(&dm.NVConn().ucDL());
    for (uq.Open(parti.join(u" UNION "_s) + u" ORDER BY Data DESC"_s); !uq.Eof(); uq.Next())
        oferte << uq.Fields(0).AsString();
    // UNION drops only rows equal in both columns, so an order whose products have different dates
    // comes back more than once. The first occurrence, with the latest date, stays.
    oferte.removeDuplicates();
    return oferte;
}

} // namespace

QString ConditieDispozitiiGrupa(TDataModuleTalvikClient& dm, int grupa) {
    std::vector<int> numere;
    TSqlQuery uq(&dm.NVConn().ucDL());
    uq.Open(u"SELECT Numar FROM %1 WHERE Grupa=:G"_s.arg(dm.NVConn().TblNames().DispLivrare), {u"G"_s, grupa});
    for (; !uq.Eof(); uq.Next()) numere.push_back(uq.Fields(0).AsInteger());
    return ConditieSQLIN(u"NrDispLivrare"_s, numere);
}

void AdaugaConditieSQL(QString& conditii, const QString& conditie) {
    // The parentheses keep an OR inside one condition from reaching into the next, as in
    // FaraDispozitie.
    if (!conditie.isEmpty()) conditii += (conditii.isEmpty() ? u"("_s : u" AND ("_s) + conditie + u')';
}

// A year has more orders than a statement may have parameters on SQL Server.
QString ConditieOferte(const QStringList& oferte, const QString& tabel, QVariantList& parametri) {
    // Expects at least one order, as an empty list would give "IN ()", which is no valid SQL.
    QStringList valori;
    for (const QString& id : oferte) {
        if (EsteIDUnicOfertaValid(id)) {
            valori << u'\'' + id + u'\'';
        } else {
            // The position in the list makes the name unique within a year, and the table's name
            // keeps the years apart once they are joined in one statement. An identifier in second
            // place that fails the test gives the table's name followed by "_1".
            const QString parametru = tabel + u'_' + QString::number(valori.size());
            valori << u':' + parametru;
            parametri << parametru << id;
        }
    }
    return u"IDUnicOferta IN ("_s + valori.join(u',') + u')';
}

QString FaraCaractereLike(QString text) {
    // The escape sign has to come first, or the signs put in for the others would be doubled too.
    // "5%!" becomes "5%!!" and then "5!%!!".
    for (const QChar semn : {u'!', u'%', u'_', u'['}) text.replace(semn, u"!"_s + semn);
    return text;
}

void AdaugaSQLOferteLivrare(TDataModuleTalvikClient& dm, TSqlQuery& uq, TDateTime dataAn,
                            const TFiltruOferteLivrare& filtru) {
    const QString tabel = dm.NumeTabelOferte(dataAn);
    if (!dm.NVConn().TableExists_DL(tabel) || !dm.NVConn().TableExists_Talvik(dm.NumeTabelFerestre(dataAn))) return;
    const QStringList oferte = OferteleProduselor(dm, dataAn, ConditieProduse(dm, filtru));
    if (oferte.isEmpty()) return;

    QString conditii;
    QVariantList parametri{u"Tara"_s, FaraCaractereLike(filtru.Tara.toLower()) + u'%', u"NumeFisier"_s,
                           u'%' + FaraCaractereLike(filtru.NumeFisier.toLower()) + u'%'};
    if (filtru.DataStart > TDateTime()) {
        // For 15 March 2024 the bound is 202403 below major version 7 and 20240315 from 7 on.
        const QString format = dm.NVTalvikVersion().Major < 7 ? u"yyyymm"_s : u"yyyymmdd"_s;
        AdaugaConditieSQL(conditii, u"CreatIn>="_s + FormatDateTime(format, filtru.DataStart));
    }
    AdaugaConditieSQL(conditii, ConditieOferte(oferte, tabel, parametri));
    if (!filtru.Tara.isEmpty()) AdaugaConditieSQL(conditii, u"LOWER(TaraLivrare) LIKE :Tara ESCAPE '!'"_s);
    if (!filtru.NumeFisier.isEmpty()) AdaugaConditieSQL(conditii, u"LOWER(NumeFisier) LIKE :NumeFisier ESCAPE '!'"_s);

    TStringList& sql = uq.SQL();
    // Stands behind all the early returns, so that no UNION ALL is left without a SELECT after it.
    if (!sql.IsEmpty()) sql.Add(u"UNION ALL"_s);
    sql.Add(u"SELECT IDUnicOferta, NumeFisier, CodClient, Nume, DataLivrare, OrasLivrare, TaraLivrare, CodIntern, "
            "CodIntern2, Dealer, SerieProfile, StradaLivrare, TotalFerestreUsi, CoduriUniceComanda, DataTrecutInProd, "
            "CodUnicOferta, %1 as AnOferta"_s.arg(dataAn.Year()));
    sql.Add(u"FROM "_s + tabel);
    sql.Add(u"WHERE "_s + conditii);
    uq.Params().AssignPairs(parametri);
}

} // namespace GestMobSrv
