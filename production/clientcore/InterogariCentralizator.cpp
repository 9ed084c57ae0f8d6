// Summary sheets: the query of their list with summed counters, and the filling of one row's counters; the periods that
// order lists offer.
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QScopedValueRollback>

namespace {
// Turns a description of a sheet's fields, one row per field in dsCampuri, into counters.
// FelContor sorts each row into one of these kinds by casting an index of ContorTip, so the
// enumerators must keep that array's order. GenereazaSQL_ListaCentr opens dsCampuri itself and
// only prepares the query, leaving it closed; CompleteazaCampuriTotalCentralizator expects
// dsCampuri open, runs queries of its own and posts the results into the current row of uqCentr.
// The period methods stand apart: CompleteazaPerioadeOferte offers texts that Perioada turns into
// dates.
enum class TFelContor {
    NumarCititePerTotal,
    NumarTotal,
    OreCititePerTotal,
    OreTotal,
    NumarCompletatePerTotal,
    Niciunul
};
TFelContor FelContor(const TDataSet& camp) {
    const QString text = camp.FieldByName(u"Contor_Tip"_s).AsString();
    for (std::size_t i = 0; i < std::size(ContorTip); ++i)
        if (text == QLatin1String(ContorTip[i])) return TFelContor(i);
    return TFelContor::Niciunul;
}

// PostgreSQL compares neither numbers nor dates with an empty text.
bool ColoanaDeText(const TDataSet& camp) {
    // A field with a source table counts as not being text, whatever its Tip says; a type name
    // that isn't recognised falls on the text side below.
    if (!camp.FieldByName(u"Contor_TabelSursa"_s).AsString().isEmpty()) return false;
    const TFieldType tip = TipCampDupaNume(camp.FieldByName(u"Tip"_s).AsString());
    return tip == ftWideString || tip == ftBoolean || tip == ftUnknown; // flags are stored as a letter
}
} // namespace

void TDataModuleTalvikClient::GenereazaSQL_ListaCentr(TSqlQuery& uqListaCentr, TDataSet& dsCampuri, TTipCentr tip,
                                                      int codComSauCiclu) {
    const TNVTalvikTableNames& t = FNVConn->TblNames();
    const bool comenzi = tip == TTipCentr::Comezi;
    uqListaCentr.Close();
    TStringList& sql = uqListaCentr.SQL();
    sql.Clear();
    // Serves both SELECT and GROUP BY, because a plain column beside SUM must be grouped too; a
    // column added here reaches both.
    const QString coloane = u"a.Numar, a.DataExecutie, a.UltimulRefresh, a.Obs, a.Obs2"_s;
    sql.Add(u"SELECT "_s + coloane);
    dsCampuri.Open();
    for (dsCampuri.First(); !dsCampuri.Eof(); dsCampuri.Next()) {
        const QString nume = dsCampuri.FieldByName(u"Nume"_s).AsString();
        const QString suma = u", SUM(b.%1) AS T_%1"_s;
        switch (FelContor(dsCampuri)) {
        case TFelContor::NumarCititePerTotal:
        case TFelContor::OreCititePerTotal:
            // A field X gives two columns: T_X from b.X and T_XTotal from b.XTotal.
            sql.Add(suma.arg(nume));
            sql.Add(suma.arg(nume + u"Total"_s));
            break;
        case TFelContor::NumarTotal:
        case TFelContor::OreTotal: sql.Add(suma.arg(nume)); break;
        case TFelContor::NumarCompletatePerTotal:
            sql.Add((ColoanaDeText(dsCampuri) ? u", SUM(CASE WHEN b.%1='' OR b.%1 IS NULL THEN 0 ELSE 1 END) AS T_%1"_s
                                              : u", SUM(CASE WHEN b.%1 IS NULL THEN 0 ELSE 1 END) AS T_%1"_s)
                        .arg(nume));
            sql.Add(u", COUNT(*) AS T_%1Total"_s.arg(nume));
            break;
        case TFelContor::Niciunul: break;
        }
    }
    sql.Add(u"FROM %1 a"_s.arg(comenzi ? t.CentrComenzi_Numar : t.CentrCicluriProd_Numar));
    // Without a filter the LEFT JOIN keeps sheets that have no lines. The WHERE below drops them,
    // and the sums then cover just the lines of the asked order or cycle, not the whole sheet.
    sql.Add(u"LEFT JOIN %1 b"_s.arg(comenzi ? t.CentrComenzi : t.CentrCicluriProd));
    sql.Add(u"ON a.Numar = b.Numar"_s);
    if (codComSauCiclu > 0) {
        sql.Add(comenzi ? u"WHERE b.CodUnicComanda=:COD"_s : u"WHERE b.CodCicluProd=:COD"_s);
        uqListaCentr.Params().AssignPairs({u"COD"_s, codComSauCiclu});
    }
    sql.Add(u"GROUP BY "_s + coloane);
}

void TDataModuleTalvikClient::CompleteazaCampuriTotalCentralizator(TDataSet& uqCentr, TDataSet& dsCampuri,
                                                                   const QString& fieldNameCod, int numar) {
    const auto scrie = [&](const QString& coloana, double valoare) {
        TField& camp = uqCentr.FieldByName(coloana);
        // A read-only column is unlocked just for this write and gets its earlier state back on
        // both ways out.
        const bool doarCitire = camp.ReadOnly();
        camp.SetReadOnly(false);
        try {
            uqCentr.Edit();
            camp.SetAsFloat(valoare);
            uqCentr.Post();
        } catch (...) {
            // Leaves edit mode before the error goes on; values posted for earlier fields stay.
            uqCentr.Cancel();
            camp.SetReadOnly(doarCitire);
            throw;
        }
        camp.SetReadOnly(doarCitire);
    };
    const auto suma = [](TSqlQuery& uq) {
        double total = 0;
        // With no SQL added there is nothing to run and the total is 0.
        if (!uq.SQL().IsEmpty())
            for (uq.Open(); !uq.Eof(); uq.Next()) total += uq.Fields(0).AsFloat();
        return total;
    };

    // A sheet counts each piece once, whoever works it out: the workstation's own ways of counting don't matter.
    const QScopedValueRollback perStatie(VerificaPerStatieLaContorCitiri, false);
    const QScopedValueRollback siSecundar(VerificaSiPostSecundarLaContorCitiri, false);
    // Only remembers the caller's value, to bring it back at the end or after an exception; the
    // loop sets the member anew for each field.
    const QScopedValueRollback felulContorului(VerificaContorCitiri_TipTotal);
    for (dsCampuri.First(); !dsCampuri.Eof(); dsCampuri.Next()) {
        const TFelContor fel = FelContor(dsCampuri);
        const bool ore = fel == TFelContor::OreCititePerTotal || fel == TFelContor::OreTotal;
        const bool citite = fel == TFelContor::NumarCititePerTotal || fel == TFelContor::OreCititePerTotal;
        if (!ore && !citite && fel != TFelContor::NumarTotal) continue;
        VerificaContorCitiri_TipTotal = ore ? TTipTotalCitiri::Ore : TTipTotalCitiri::Numar;

        const QString nume = dsCampuri.FieldByName(u"Nume"_s).AsString();
        const TTipCitiri sursa = TipCitiriDinContorTabelSursa(dsCampuri.FieldByName(u"Contor_TabelSursa"_s).AsString());
        const int post = dsCampuri.FieldByName(u"Contor_NrPost"_s).AsInteger();
        const QString filtruColoana = dsCampuri.FieldByName(u"Contor_Filtru"_s).AsString();
        // The brackets keep an OR inside Contor_Filtru from escaping the sheet's condition: "A=1
        // OR B=2" for sheet 7 gives "(A=1 OR B=2) AND Cod=7" when fieldNameCod is Cod. Without
        // them, lines of other sheets with A=1 would count as well.
        const QString filtru = (filtruColoana.isEmpty() ? QString() : '(' + filtruColoana + u") AND "_s) +
                               fieldNameCod + '=' + QString::number(numar);
        QString coduri;
        if (post >= 1) {
            // Moves the cursor of uqPosturi. Without a post, or when it isn't found, coduri stays
            // empty, which also decides about the division by 60 below.
            uqPosturi->Refresh();
            if (uqPosturi->Locate(u"Cod"_s, post)) coduri = uqPosturi->FieldByName(u"CoduriManopere"_s).AsString();
        }
        const TDateTime data = DataDePeServer();
        if (citite) {
            TSqlQuery uq(&FNVConn->ucDL());
            const bool arePost = post >= 1 && post <= FNVConn->NrMaxPosturi(); // else nothing can have been read there
            // Both years go into the same query, as a sheet can hold pieces from last year's
            // offers: on 15 January 2025 the dates are that day and 15 January 2024.
            for (const TDateTime an : {data, data.AddMonths(-12)})
                AdaugaLaSQLCitiri(uq, {.DataOferta = an,
                                       .TipContor = arePost ? sursa : TTipCitiri::Fara,
                                       .CoduriManopere = coduri,
                                       .NrPost = post,
                                       .FiltruSuplim = filtru});
            scrie(nume, suma(uq));
        }
        // A new query, so that the total's text doesn't mix with that of the read count.
        TSqlQuery uq(&FNVConn->ucDL());
        for (const TDateTime an : {data, data.AddMonths(-12)})
            AdaugaLaSQLTotal(uq, an, sursa, coduri, filtru, fieldNameCod);
        const bool inOre = ore && !coduri.trimmed().isEmpty(); // the query sums minutes
        // A total that stands alone takes the field's own column; beside a read count it goes into
        // the one ending in Total. 150 minutes are written as 2.5, since suma returns a double.
        scrie(citite ? nume + u"Total"_s : nume, suma(uq) / (inOre ? 60 : 1));
    }
}

QStringList TDataModuleTalvikClient::CompleteazaPerioadeOferte(bool primaLinieVida) {
    const TNVTrsStringsV2& rs = TS();
    QStringList perioade;
    if (primaLinieVida) perioade << QString();
    perioade << rs.rsPerioada3Luni << rs.rsPerioada6Luni << rs.rsPerioada1An;
    const auto areOferte = [this](TDateTime an) {
        return FNVConn->TableExists_DL(NumeTabelOferte(an)) && FNVConn->TableExists_DL(NumeTabelOferte2(an));
    };
    TDateTime data = DataDePeServer();
    // Steps back one year at most; if that year has no offers either, no year is listed.
    if (!areOferte(data)) data = data.AddMonths(-12); // a new year that has no offer yet
    // Stops at the first gap: with tables for 2024, 2023 and 2021, only 2024 and 2023 are offered.
    for (; areOferte(data); data = data.AddMonths(-12)) perioade << QString::number(data.Year());
    return perioade;
}

// A positive number is a calendar year: "2023" runs from 1 January to 31 December 2023, and only
// this branch sets DataAnComplet. Other texts count months back from the server's date: six months
// on 10 March 2025 start on 10 September 2024, so AnStart is 2024 and AnEnd 2025. A text that
// matches nothing leaves DataStart at its default.
TPerioada TDataModuleTalvikClient::Perioada(const QString& text) {
    TPerioada p;
    if (const int an = TextInIntreg(text).value_or(0); an > 0) {
        p.DataAnComplet = p.DataStart = TDateTime::FromDate(an, 1, 1);
        p.DataEnd = TDateTime::FromDate(an, 12, 31);
    } else {
        const TNVTrsStringsV2& rs = TS();
        // Compared with the strings of the current TS(), so the text must come from the same
        // language. Two and three years are understood here though CompleteazaPerioadeOferte
        // doesn't list them.
        const std::pair<const QString&, int> luni[] = {{rs.rsPerioada3Luni, 3},
                                                       {rs.rsPerioada6Luni, 6},
                                                       {rs.rsPerioada1An, 12},
                                                       {rs.rsPerioada2An, 24},
                                                       {rs.rsPerioada3An, 36}};
        p.DataEnd = DataDePeServer();
        for (const auto& [perioada, numar] : luni)
            if (text == perioada) p.DataStart = p.DataEnd.AddMonths(-numar);
    }
    p.AnStart = p.DataStart.Year();
    p.AnEnd = p.DataEnd.Year();
    return p;
}

// Works only for names that end in the four digits of the year.
int TDataModuleTalvikClient::AnDinNumeTabel(const QString& numeTabelAn) { return IntregDinText(numeTabelAn.right(4)); }
