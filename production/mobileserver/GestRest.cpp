// A stock row is an offcut when its column Bara is empty; SertarRest is its drawer.
#include "production/mobileserver/GestRest.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/orders/ResturiInStoc.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"

#include <mutex>

namespace GestMobSrv {
namespace {

// Also one that was made since the day's list of tables was read.
bool ExistaTabelul(TNVConnection& con, const QString& tabel) {
    return con.TableExists_DL(tabel) || con.TableExists_DL(tabel, true);
}

// Held from the choice of a drawer until its stock row is stored. The database has no row that could be locked instead: a
// group need not have one, and a free drawer has none.
std::mutex LacatSertare;

// Takes the remnant that this bar was cut from. One of several equal ones may have no number in the plan; any of them will
// do, but of those in a drawer first one that a plan has marked.
void ScoateRestulFolosit(TSqlConnection& con, const QString& tabelStoc, const TListaProfile& lista,
                         const TOptimizat& bara) {
    if (bara.IDRestIntrat > 0 || bara.ID_InStoc > 0)
        return void(ScoateRestul(con, tabelStoc, {bara.IDRestIntrat, bara.ID_InStoc}));
    TSqlQuery laFel(&con);
    // Columns that are null are compared as empty text, or as drawer 0, so they can still match.
    // The row with the most pieces wins, then a marked one, then the lowest ID: a row of 3 pieces
    // goes before a marked single one, while among single pieces the mark decides.
    laFel.Open(
        u"SELECT ID FROM %1 WHERE COALESCE(Bara, '')='' AND Lung=:L AND COALESCE(SertarRest, 0)=:S AND Cod=:C AND "
        "COALESCE(Culoare, '')=:Culoare AND COALESCE(SufixCod, '')=:Sufix "
        "ORDER BY NrBucati DESC, CASE WHEN RestFolosit='X' THEN 0 ELSE 1 END, ID"_s.arg(tabelStoc),
        {u"L"_s, bara.Lung, u"S"_s, bara.SertarRestIntrat, u"C"_s, u""_s + lista.Cod, u"Culoare"_s,
         u""_s + lista.CuloareCompleta(), u"Sufix"_s, u""_s + lista.SufixCod});
    // Without a match nothing is taken out and nothing is reported; the plan's other bars still
    // follow. The row found goes in as the second number, like ID_InStoc above.
    if (!laFel.IsEmpty()) ScoateRestul(con, tabelStoc, {0, laFel.Fields(0).AsLargeInt()});
}

} // namespace

TRaspuns TTalvikClientGestRest::PrelucreazaCodBare(const QString& sBC) {
    if (!sBC.startsWith(u'O') && !sBC.startsWith(u'R')) return {FdmTalvikC.TS().rsCodBareNerecunoscut, cmRosu};
    if (!AreOperator(FdmTalvikC)) return {MesajFaraOperator(FdmTalvikC), cmRosu};
    Reconecteaza(FdmTalvikC);
    return sBC.startsWith(u'O') ? ScoateResturiOptimizare(sBC) : PuneRestInSertar(sBC);
}

TRaspuns TTalvikClientGestRest::ScoateResturiOptimizare(const QString& sBC) {
    // "O20240358" gives year 2024, month 3 and number 58: four digits, two digits, and whatever
    // follows. The label holds no day, so the first of the month stands in to find the table.
    const int an = NumarScanat(sBC.mid(1, 4)), luna = NumarScanat(sBC.mid(5, 2)), numar = NumarScanat(sBC.mid(7));
    const QString tabel = FdmTalvikC.NumeTabelOptimizari(TDateTime::FromDate(an, luna, 1));
    if (!ExistaTabelul(FdmTalvikC.NVConn(), tabel)) return {FdmTalvikC.TS().rsOptimizareaNuEsteGasita, cmRosu};
    TSqlConnection& con = FdmTalvikC.NVConn().ucDL();
    const auto rezultat = CitesteBlobInStream(con, tabel, u"Opti"_s, u"NrOpti=:N"_s, {u"N"_s, numar});
    const std::vector<TListaProfile> liste = CitesteListaProfileDinStream(rezultat.value_or(QByteArray()));
    if (liste.empty()) return {FdmTalvikC.TS().rsOptimizareaNuEsteGasita, cmRosu};
    ScoateResturiDinStoc(con, liste, tabel, FdmTalvikC.NumeTabelStocProfile(NrStoculResturilor(liste.front())), numar);
    return {u"OK. Resturile au fost scoase din stoc."_s, cmVerde};
}

TRaspuns TTalvikClientGestRest::PuneRestInSertar(const QString& sBC) {
    // As a number: MySQL would find offcut 12 for the text "12x". Length 0 marks one whose optimisation was cancelled.
    const std::optional<qint64> id = TextInIntreg64(sBC.mid(1));
    // Shared by the update and the select, so both reach the same row. A null length counts as 1
    // and passes; only a stored 0 shuts the offcut out.
    const QString unde = u" WHERE IDRest=:ID AND COALESCE(Lung, 1)<>0"_s;
    TSqlConnection& con = FdmTalvikC.NVConn().ucDL();
    TSqlQuery rest(&con);
    std::optional<int> sertar;
    // Taken before the transaction and released after it, so the next scan looks for a drawer only
    // when this one's stock row can be seen.
    const std::lock_guard lacat(LacatSertare);
    try {
        if (id)
            Tranzactie(FdmTalvikC, [&] {
                // Locks the row: whoever cancels its optimisation meanwhile has to wait.
                con.Execute(u"UPDATE ResturiOpti SET Lung=Lung"_s + unde, {u"ID"_s, *id});
                // Read only after the update has locked the row, so a cancellation that finished
                // just before is seen as length 0 and leaves the query empty.
                rest.Open(u"SELECT * FROM ResturiOpti"_s + unde, {u"ID"_s, *id});
                if (!rest.IsEmpty()) sertar = SertarulRestului(rest);
            });
    } catch (const EMesajUtilizator& refuz) {
        return {refuz.Message(), cmRosu};
    }
    if (!id || rest.IsEmpty()) return {u"IDRest inexistent!"_s, cmRosu};

    const TNVTrsStringsV2& ts = FdmTalvikC.TS();
    const QStringList linii{ts.rsSertar + u": "_s + (sertar ? QString::number(*sertar) : QString()),
                            {},
                            {},
                            ts.rsStoc + u":  "_s + ValoareCampText(rest, u"NrStocImplicit"_s),
                            ts.rsGrupa + u": "_s + ValoareCampText(rest, u"GrupaSertarRest"_s)};
    return {linii.join(RandNou), cmVerde};
}

// Must run inside the caller's transaction with LacatSertare held, as it chooses a drawer and
// fills it in two steps. An offcut already in stock is only looked up; otherwise it is entered
// under the drawer chosen.
std::optional<int> TTalvikClientGestRest::SertarulRestului(const TDataSet& rest) {
    TSqlConnection& con = FdmTalvikC.NVConn().ucDL();
    const int nrStoc = ValoareCampInt(rest, u"NrStocImplicit"_s);
    const QString stoc = FdmTalvikC.NumeTabelStocProfile(nrStoc);
    if (!ExistaTabelul(FdmTalvikC.NVConn(), stoc))
        throw EMesajUtilizator(FdmTalvikC.Mesaj(u"Stocul restului nu există: %1"_s).arg(nrStoc));
    const qint64 id = rest.FieldByName(u"IDRest"_s).AsLargeInt();
    TSqlQuery inStoc(&con), grupe(&con);
    inStoc.Open(u"SELECT SertarRest FROM %1 WHERE IDRest=:ID ORDER BY SertarRest"_s.arg(stoc), {u"ID"_s, id});
    // A repeated scan ends here with the stored drawer and adds no second row. A null drawer comes
    // back as nothing, not as 0.
    if (!inStoc.IsEmpty())
        return inStoc.Fields(0).IsNull() ? std::nullopt : std::optional(inStoc.Fields(0).AsInteger());
    if (const auto optimizare = OptimizareaCareAFolosit(con, nrStoc, {{id}}))
        throw EMesajUtilizator(FdmTalvikC.Mesaj(u"Restul a fost folosit în optimizarea: %1"_s).arg(*optimizare));
    grupe.Open(u"SELECT Grupa, ProfilePerSertar FROM GrupeSertarRest"_s);
    const auto sertar = AlegeSertarRest(stoc, con, grupe, ValoareCampText(rest, u"GrupaSertarRest"_s), 1);
    AdaugaInStoc(stoc, rest, sertar);
    return sertar;
}

void TTalvikClientGestRest::AdaugaInStoc(const QString& stoc, const TDataSet& rest, std::optional<int> sertar) {
    const auto inSertar = [&](const QString& camp) { return sertar ? rest.FieldByName(camp).Value() : QVariant(); };
    // One row for one piece. Bara stays empty, which makes it an offcut and lets AlegeSertarRest
    // count it.
    std::vector<std::pair<QString, QVariant>> valori{{u"Lung"_s, ValoareCampInt(rest, u"Lung"_s)},
                                                     {u"NrBucati"_s, 1},
                                                     {u"Bara"_s, u""_s},
                                                     {u"SertarRest"_s, sertar ? QVariant(*sertar) : QVariant()},
                                                     {u"IDRest"_s, rest.FieldByName(u"IDRest"_s).Value()},
                                                     {u"DataCreare"_s, FdmTalvikC.DataDePeServer()},
                                                     {u"CodCicluProdSertarRest"_s, inSertar(u"CodCicluProd"_s)},
                                                     {u"NrFisierCNCSertarRest"_s, inSertar(u"NrFisierCNC"_s)}};
    for (const QString& text : {u"SerieProfile"_s, u"Cod"_s, u"Culoare"_s, u"CulBaza"_s, u"CulAplInt"_s, u"CulAplExt"_s,
                                u"CulAplFlt"_s, u"SufixCod"_s, u"Denumire"_s, u"GrupaSertarRest"_s})
        valori.emplace_back(text, u""_s + ValoareCampText(rest, text));

    QStringList coloane;
    QVariantList parametri;
    for (const auto& [coloana, valoare] : valori) {
        coloane << coloana;
        parametri << coloana << valoare;
    }
    // For Lung and NrBucati this gives "(Lung, NrBucati) VALUES (:Lung, :NrBucati)": the template
    // holds the first colon, the separator the others. Each parameter has its column's name, so
    // the order of the pairs does not matter.
    const QString sql = u"INSERT INTO %1 (%2) VALUES (:%3)"_s.arg(stoc, coloane.join(u", "_s), coloane.join(u", :"_s));
    FdmTalvikC.NVConn().ucDL().Execute(sql, parametri);
}

std::optional<int> AlegeSertarRest(const QString& tabelStoc, TSqlConnection& con, TDataSet& grupeSertarRest,
                                   const QString& grupa, int nrBucati) {
    if (grupa.isEmpty()) return {};
    // Locate also moves to the group's row, from which the capacity is read. A group without a row
    // holds one offcut per drawer.
    const int capacitate =
        grupeSertarRest.Locate(u"Grupa"_s, grupa) ? ValoareCampInt(grupeSertarRest, u"ProfilePerSertar"_s) : 1;
    TSqlQuery sertare(&con);
    // Only this group's numbered drawers are counted, in pieces and not in rows. The walk below
    // compares neighbours and needs them in ascending order.
    sertare.Open(u"SELECT SertarRest, SUM(NrBucati) AS Bucati FROM %1 WHERE GrupaSertarRest=:G AND SertarRest>0 AND "
                 "(Bara='' OR Bara IS NULL) GROUP BY SertarRest ORDER BY SertarRest"_s.arg(tabelStoc),
                 {u"G"_s, grupa});
    int candidat = 1, bucati = 0;
    for (; !sertare.Eof(); sertare.Next()) {
        const int sertar = sertare.Fields(0).AsInteger();
        bucati = sertare.Fields(1).AsInteger();
        // The gap is tested before the room: with 1 and 2 full, and 4 half empty, the answer is 3.
        if (sertar > candidat + 1) return candidat + 1;
        if (bucati + nrBucati <= capacitate) return sertar;
        candidat = sertar;
    }
    // Here every drawer was too full, or there was none. With capacity 3 and drawers 1 and 2
    // holding 3 each, one more goes to 3; with no drawer at all it goes to 1.
    return bucati + nrBucati > capacitate ? candidat + 1 : candidat;
}

void ScoateResturiDinStoc(TSqlConnection& con, const std::vector<TListaProfile>& liste, const QString& tabelOptimizari,
                          const QString& tabelStoc, int nrOpti) {
    con.AllOrNothing([&] {
        const QString marcheaza =
            u"UPDATE %1 SET ResturiSterse='X' WHERE NrOpti=:N AND COALESCE(ResturiSterse, '')<>'X'"_s;
        // The update is test and mark in one: a count of 0 means that the optimisation is marked
        // already or does not exist. As it comes first, a second scan at the same time waits for
        // this row.
        if (con.Execute(marcheaza.arg(tabelOptimizari), {u"N"_s, nrOpti}) == 0) return;
        for (const TListaProfile& lista : liste)
            for (const TOptimizat& bara : lista.Opti)
                if (!bara.Bara) ScoateRestulFolosit(con, tabelStoc, lista, bara);
    });
}

std::optional<QByteArray> CitesteBlobInStream(TSqlConnection& con, const QString& tabel, const QString& coloana,
                                              const QString& conditie, const QVariantList& parametri) {
    TSqlQuery uq(&con);
    uq.Open(u"SELECT %1 FROM %2 WHERE %3"_s.arg(coloana, tabel, conditie), parametri);
    // A row with an empty column still gives a value, so the caller can tell it from a missing
    // row.
    return uq.IsEmpty() ? std::nullopt : std::optional(uq.Fields(0).AsBytes());
}

} // namespace GestMobSrv
