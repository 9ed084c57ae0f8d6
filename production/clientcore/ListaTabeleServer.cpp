// Which tables exist on the server, asked for rarely, and the server's clock.
#include "production/clientcore/ListaTabeleServer.h"

#include "KSComponents/text/Conversii.h"
#include "platform/base/Formate.h"
#include "platform/data/Field.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/NVTalvikConst.h"

namespace {
// Answers from a list of table names in memory and reads it again only when it may be out of date.
// Exista times its checks by the local clock but compares days by the server's; ExistaIntreTimp
// builds on it and forces a reading for names of the current period. An empty list is the sign
// that it must be read, which is how Reseteaza works.
constexpr double IntervalVerificare = 600 / 86400.0; // days
constexpr double PauzaCautare = 60 / 86400.0;
} // namespace

TDateTime DataOraDePeServer(TSqlConnection& con, const QString& sqlNow) {
    if (sqlNow.isEmpty()) return TDateTime::Now();
    TSqlQuery uq(&con);
    uq.Open(u"SELECT "_s + sqlNow + u" AS D"_s);
    return uq.Fields(0).AsDateTime();
}

TListaTabeleServer::TListaTabeleServer(TSqlConnection& con, std::function<void(TStringList&)> citeste,
                                       std::function<TDateTime()> dataServer)
    : FCon(con), FCiteste(std::move(citeste)), FDataServer(std::move(dataServer)) {
    FNume.SetUseLocale(false);
    FNume.SetSorted(true);
}

bool TListaTabeleServer::Exista(const QString& nume, bool proaspata) {
    if (nume.isEmpty()) return false;
    const TDateTime acum = TDateTime::Now();
    // A reading that finds no names leaves the list empty, so the next question reads again.
    if (FNume.IsEmpty()) {
        FLastRefreshTblNames = FDataServer();
        FNextLocalTimeRefreshTblNames = acum + IntervalVerificare;
        proaspata = true;
    } else if (!proaspata && acum > FNextLocalTimeRefreshTblNames) {
        // Set before the server is asked, so a failing server isn't asked again at every question.
        FNextLocalTimeRefreshTblNames = acum + IntervalVerificare;
        const TDateTime server = FDataServer();
        // On the first of the month the list is read at every check, not just once.
        if (FLastRefreshTblNames.IsZero() || server.Date() > FLastRefreshTblNames.Date() || server.Day() == 1) {
            FLastRefreshTblNames = server;
            proaspata = true;
        }
    }
    if (proaspata) Reincarca();
    return FNume.IndexOf(nume) >= 0;
}

bool TListaTabeleServer::ExistaIntreTimp(const QString& nume) {
    if (Exista(nume)) return true;
    const TDateTime acum = TDateTime::Now();
    const QString perioade[] = {NumeTabelAn({}, acum), FormatDateTime(u"_yyyy_mm"_s, acum),
                                NumeTabelSaptamana({}, acum)};
    const bool nou = std::ranges::any_of(perioade, [&](const QString& p) { return nume.endsWith(p); });
    if (!nou || acum < FUrmatoareaCautare) return false;
    // One pause for all names: a second missing table within the minute gets false without a new
    // reading.
    FUrmatoareaCautare = acum + PauzaCautare;
    return Exista(nume, true);
}

void TListaTabeleServer::Reseteaza() { FNume.Clear(); }

void TListaTabeleServer::Reincarca() {
    TStringList lista;
    // Taken before the reading, as a broken connection may no longer tell.
    const bool inTranzactie = FCon.InTransaction();
    try {
        FCiteste(lista);
    } catch (const Exception&) {
        if (inTranzactie) throw; // a new connection would go on without the transaction's first half
        FCon.SetConnected(false);
        FCon.SetConnected(true);
        FCiteste(lista);
    }
    // Replaced only after a successful reading; a failure leaves the old names in use.
    FNume.Clear();
    FNume.AddStrings(lista);
}
