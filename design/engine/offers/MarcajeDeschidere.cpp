// The marks that keep two users of one server from editing the same offer or order, and what depends on holding one:
// closing and deleting offers. A mark is the user's name in "DeschisDe"; after an hour anybody may take it over.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Keeps the open marks of offers and orders and decides on closing or deleting by them. Ocupa and
// Elibereaza do the work for both tables; a TRandMarcat tells them which row is meant. SQLite
// databases have no marks, so there each request is granted at once. Deleting takes the mark first
// and returns it only if the offer stays, since otherwise the mark disappears with the row.
// Closing releases the mark, or removes an offer that never got a file.
constexpr int AniDeCautat = 5; // before this one, for an offer to delete

// Table and key column become part of the SQL text, so they must be names known to the program.
// Only the value is bound, and each statement that uses Conditie() has to supply it as the
// parameter Cheie.
struct TRandMarcat {
    QString Tabel, Cheie;
    QVariant Valoare;

    QString Conditie() const { return u" WHERE "_s + Cheie + u"=:Cheie"_s; }
};

TRandMarcat RandulOfertei(const TDateLoc& dateLoc, const QString& tabel, const QString& idUnicOferta) {
    return {NumeSQL(tabel), u"IDUnicOferta"_s, dateLoc.ValoareParamIDUnicOferta(idUnicOferta)};
}

TRandMarcat RandulComenzii(int codUnic) { return {u"Comenzi"_s, u"CodUnic"_s, codUnic}; }

QString SauMarcaExpirata(TSqlServerKind server) {
    // Each server gets the hour in its own way: 0.0416 days are 59.9 minutes, and PostgreSQL reads
    // the bare 3600 as seconds. For other servers nothing is added, so a mark there does not
    // expire.
    switch (server) {
    case svSQLServer: return u" OR GetDate()-0.0416 > DataDeschisDe"_s;
    case svPostgreSQL: return u" OR Now()-INTERVAL '3600' > DataDeschisDe"_s;
    case svMySQL: return u" OR DATE_SUB(Now(), INTERVAL 1 HOUR) > DataDeschisDe"_s;
    default: return {};
    }
}

// Takes the mark if it is free, the user's own or stale, in one statement, so that of two users only one succeeds. Returns
// who holds it afterwards; nothing when there is no such row. Runs on the second connection: others see it at once.
std::optional<QString> Ocupa(TDateLoc& dateLoc, const TRandMarcat& rand, const QString& utilizator,
                             const QString& sauLibera = {}) {
    dateLoc.ucDLUpdateOpti_Connect();
    TSqlConnection& con = dateLoc.ucDLUpdateOpti;
    // The user's own mark is accepted as well and gets a new time, so its hour starts again.
    con.Execute(u"UPDATE "_s + rand.Tabel + u" SET DeschisDe=:Utilizator, DataDeschisDe="_s + dateLoc.FSQL_NOW +
                    rand.Conditie() + u" AND (DeschisDe='' OR DeschisDe IS NULL OR DeschisDe=:Utilizator"_s +
                    sauLibera + SauMarcaExpirata(con.Kind()) + u")"_s,
                {u"Utilizator"_s, utilizator, u"Cheie"_s, rand.Valoare});
    TSqlQuery marca(&con);
    // Reading the name back shows whether the update took effect and, if it did not, whom to name
    // in the message.
    marca.Open(u"SELECT DeschisDe FROM "_s + rand.Tabel + rand.Conditie(), {u"Cheie"_s, rand.Valoare});
    if (marca.IsEmpty()) return {};
    return marca.Fields(0).AsString();
}

// Clears the mark only while it still bears this user's name. If somebody took it over after the
// hour, a late release leaves the new holder's mark alone.
void Elibereaza(TSqlConnection& con, const TRandMarcat& rand, const QString& utilizator) {
    con.Execute(u"UPDATE "_s + rand.Tabel + u" SET DeschisDe=''"_s + rand.Conditie() + u" AND DeschisDe=:Utilizator"_s,
                {u"Utilizator"_s, utilizator, u"Cheie"_s, rand.Valoare});
}

// Opens no transaction of its own. Both callers wrap it in one, so that an offer does not lose its
// rows in some tables and keep them in others.
void StergeRandurile(TDateLoc& dateLoc, const QStringList& tabele, const QString& idUnicOferta) {
    for (const QString& tabel : tabele) {
        const TRandMarcat rand = RandulOfertei(dateLoc, tabel, idUnicOferta);
        dateLoc.ucDL.Execute(u"DELETE FROM "_s + rand.Tabel + rand.Conditie(), {u"Cheie"_s, rand.Valoare});
    }
}

// The offer has its rows but no file, neither stored nor outside, and no other user is about to save one.
bool EsteAbandonata(TDateLoc& dateLoc, const TComandaCFU& cfu) {
    TSqlQuery oferta(&dateLoc.ucDL);
    // The condition is on the second table, so in spite of the outer join an offer without a row
    // there gives no result and does not count as abandoned.
    oferta.Open(u"SELECT A.DeschisDe, B.CaleFisier, "_s + dateLoc.SQL_LENGTH(u"B.Fisier"_s) + u" AS Lungime FROM "_s +
                    dateLoc.FsNumeTabelOferte + u" AS A LEFT OUTER JOIN "_s + dateLoc.FsNumeTabelOferte2 +
                    u" AS B ON A.IDUnicOferta = B.IDUnicOferta WHERE B.IDUnicOferta=:pIDUnicOferta"_s,
                {u"pIDUnicOferta"_s, dateLoc.ValoareParamIDUnicOferta(cfu.FIDUnicOferta)});
    return !oferta.IsEmpty() && ValoareCampInt(oferta, u"Lungime"_s) == 0 &&
           ValoareCampText(oferta, u"CaleFisier"_s).isEmpty() &&
           CampGolSauEgal(oferta, u"DeschisDe"_s, cfu.FVarNV->sUserName);
}

// The client was made up together with the offer, for a trial.
bool AreClientDeProba(const TComandaCFU& cfu) {
    // The first ten characters reach down to the hour. An offer from 10:55 and a client from 10:05
    // of the same day match; 11:01 and 10:59 do not, and that client is kept.
    constexpr int anulPanaLaOra = 10; // "yyyymmddhh", with which IDs begin
    const TDateClient& client = cfu.DateClient();
    return client.CodClient.isEmpty() && (client.Nume1.isEmpty() || client.Nume1 == cfu.FRS->rsOfertaDeTest) &&
           cfu.FIDUnicOferta.left(anulPanaLaOra) == cfu.IDUnicClient().left(anulPanaLaOra);
}

} // namespace

TMarcaDeschis TFunctiiNV::MarcheazaDeschisInOferte(const QString& numeTabel, const QString& idUnicOferta,
                                                   bool swMesaj) {
    if (DateLoc().ucDL.Kind() == svSQLite) return {true, FVarNV->sUserName};
    // For offers a mark without a date counts as free. It needs this extra condition because a
    // comparison with NULL is never true, so it could not expire. Orders do not get the condition.
    const std::optional<QString> detinator = Ocupa(DateLoc(), RandulOfertei(DateLoc(), numeTabel, idUnicOferta),
                                                   FVarNV->sUserName, u" OR DataDeschisDe IS NULL"_s);
    if (detinator == FVarNV->sUserName) return {true, *detinator};
    if (swMesaj)
        FNVEng->ShowMessage(detinator ? FormateazaMesaj(FRS->rsEsteDeschisDeXNuPoateFiModificat, {*detinator})
                                      : FormateazaMesaj(FRS->rsFisierulXNuExista, {idUnicOferta}));
    // An empty name tells the caller that the offer has no row, any other name is that of the
    // holder.
    return {false, detinator.value_or(QString())};
}

// The tables are named by date, so the first of January stands for the year.
TMarcaDeschis TFunctiiNV::MarcheazaDeschisInOferte(int an, const QString& idUnicOferta, bool swMesaj) {
    return MarcheazaDeschisInOferte(TDateLoc::NumeTabelOferte(TDateTime::FromDate(an, 1, 1)), idUnicOferta, swMesaj);
}

void TFunctiiNV::MarcheazaInchisInOferte(const QString& numeTabel, const QString& idUnicOferta) {
    if (DateLoc().ucDL.Kind() == svSQLite) return;
    // The mark was set on the second connection and is cleared there too, apart from any
    // transaction that is open on the main one.
    DateLoc().ucDLUpdateOpti_Connect();
    Elibereaza(DateLoc().ucDLUpdateOpti, RandulOfertei(DateLoc(), numeTabel, idUnicOferta), FVarNV->sUserName);
}

bool TFunctiiNV::MarcheazaDeschisInComenzi(int codUnic, bool swMesaj) {
    if (DateLoc().ucDL.Kind() == svSQLite) return true;
    const std::optional<QString> detinator = Ocupa(DateLoc(), RandulComenzii(codUnic), FVarNV->sUserName);
    if (detinator == FVarNV->sUserName) return true;
    // A missing row is reported even without swMesaj, which silences only the message about
    // another holder.
    if (!detinator)
        FNVEng->ShowMessage(FormateazaMesaj(FRS->rsFisierulCuCodUnicXNuExista, {QString::number(codUnic)}));
    else if (swMesaj)
        FNVEng->ShowMessage(FormateazaMesaj(FRS->rsEsteDeschisDeXNuPoateFiModificat, {*detinator}));
    return false;
}

void TFunctiiNV::MarcheazaInchisInComenzi(int codUnic) {
    if (DateLoc().ucDL.Kind() != svSQLite) Elibereaza(DateLoc().ucDL, RandulComenzii(codUnic), FVarNV->sUserName);
}

void TFunctiiNV::InchideCFU(TComandaCFU* cfu) {
    // The sequence of tests matters: orders opened in the Ex way are left alone, other orders
    // release their mark in the order table, and only what remains is treated as an offer. An
    // offer with a zero table date has no table to look in, so nothing is done for it.
    if (!cfu || cfu->DeschisDinListaDeComenziEx()) return;
    if (cfu->DeschisDinListaDeComenzi()) return MarcheazaInchisInComenzi(cfu->FCodUnic);
    if (cfu->FDataTabelOferta.IsZero()) return;

    TDateLoc& dateLoc = DateLoc();
    // Selects the table of the offer's date. The table names used by EsteAbandonata and by the
    // deletion below depend on it, so it must come first.
    if (!dateLoc.SeteazaTabelOferte(cfu->FDataTabelOferta, false)) return;
    if (!EsteAbandonata(dateLoc, *cfu)) return MarcheazaInchisInOferte(dateLoc.FsNumeTabelOferte, cfu->FIDUnicOferta);
    // The mark goes with the row and needs no release. A trial client is deleted in the same
    // transaction, so it is not left behind without its offer.
    dateLoc.ucDL.AllOrNothing([&] {
        StergeRandurile(dateLoc, {dateLoc.FsNumeTabelOferte, dateLoc.FsNumeTabelOferte2}, cfu->FIDUnicOferta);
        if (AreClientDeProba(*cfu))
            dateLoc.ucDL.Execute(u"DELETE FROM Clienti WHERE IDUnicClient=:pIDUnicClient"_s,
                                 {u"pIDUnicClient"_s, dateLoc.ValoareParamIDUnicOferta(cfu->IDUnicClient())});
    });
}

bool TFunctiiNV::StergeOferta(TDataSet& cds) {
    if (!cds.Active() || cds.IsEmpty()) return false;
    const auto camp = [&](const QString& nume) { return ValoareCampText(cds, nume); };
    const QString id = camp(u"IDUnicOferta"_s), tabel = camp(u"SourceTable"_s);
    const TDateTime an = TDateLoc::DataTabelOferteDinNume(tabel);
    // The mark is taken before the permission is checked, so that nobody else can open the offer
    // in between. A refusal has to give it back.
    if (!MarcheazaDeschisInOferte(tabel, id, true).Deschis) return false;
    if (!OfertaPoateFiStearsa(camp(u"CreatDe"_s), id, camp(u"NumeFisier"_s))) {
        MarcheazaInchisInOferte(tabel, id);
        return false;
    }

    TDateLoc& dateLoc = DateLoc();
    QStringList tabele{tabel, TDateLoc::NumeTabelOferte2DinOferte(tabel)};
    // The tables with details need not exist for each year, and a DELETE on a missing one would
    // fail and undo the whole transaction.
    for (const QString& detalii : {TDateLoc::NumeTabelConsumElement(an), TDateLoc::NumeTabelConsumElementComplet(an),
                                   TDateLoc::NumeTabelElemente(an)})
        if (dateLoc.TableExists(detalii)) tabele << detalii;
    try {
        // The log entry belongs to the transaction: there is no deletion without a record and no
        // record of a deletion that failed.
        dateLoc.ucDL.AllOrNothing([&] {
            StergeRandurile(dateLoc, tabele, id);
            dateLoc.InregistrareActiunePeServer(FRS->rsStergereOferta, ValoareCampInt(cds, u"CodUnicOferta"_s), 0, id,
                                                camp(u"CodIntern"_s), camp(u"CodIntern2"_s), camp(u"NumeFisier"_s));
        });
    } catch (...) {
        // The rows are still there after a failure, so the mark has to be released by hand. The
        // exception goes on to the caller after the user has seen the message.
        FNVEng->ShowMessage(FRS->rsEroareDeScrierePeServer);
        MarcheazaInchisInOferte(tabel, id);
        throw;
    }
    return true;
}

bool TFunctiiNV::StergeOfertaDupaID(const QString& idUnicOferta) {
    // The row found is handed to StergeOferta, which takes the table name and the other details
    // from its columns.
    if (const auto oferta = DateLoc().CautaTabelOfertaDupaID(idUnicOferta, AniDeCautat)) return StergeOferta(*oferta);
    FNVEng->ShowMessage(FormateazaMesaj(FRS->rsNuExistaX, {idUnicOferta}));
    return false;
}
