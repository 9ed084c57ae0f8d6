// Orders are looked for in this year's and last year's tables.
#include "production/mobileserver/Locatii.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/TextRules.h"
#include "platform/sql/SqlQuery.h"
#include "production/mobileserver/OferteLivrare.h"

namespace GestMobSrv {
namespace {

// Answers where products lie, as text with one "location - name" line for each row. An order is
// looked for in up to two yearly tables; once one is identified, its id and its table's year lead
// to that year's product tables. A scanned window goes through the data module instead, whose
// uqRame then holds the frames. Both look-ups reconnect before they query.
QString LiniiCuLocatii(TDataSet& elemente) {
    const TField &locatie = elemente.FieldByName(u"Locatie"_s), &denumire = elemente.FieldByName(u"Denumire"_s);
    QString linii;
    for (elemente.First(); !elemente.Eof(); elemente.Next())
        linii += locatie.AsString() + u" - "_s + denumire.AsString() + RandNou;
    return linii;
}

} // namespace

TLocatiiComanda TTalvikClientLocatiiComanda::PrelucreazaCodIntern(const QString& sCodIntern) {
    if (TrimText(sCodIntern).isEmpty())
        return {.Msg = FdmTalvikC.TS().rsCodBareNegasit}; // every order has an empty part
    Reconecteaza(FdmTalvikC);
    TNVConnection& con = FdmTalvikC.NVConn();
    const bool dupaNumar = con.Setari.CodUnicitateGestMob == TCodUnicitateGestMob::CodUnicOferta;
    const QString cheie = dupaNumar ? u"CodUnicOferta"_s : u"CodIntern"_s;
    // The constant year column tells later which year's product tables belong to the row.
    const auto parte = [&](TDateTime an) {
        return u"SELECT IDUnicOferta, %1, %2 AS AnTabel FROM %3 WHERE %1 %4"_s.arg(
            cheie, QString::number(an.Year()), FdmTalvikC.NumeTabelOferte(an),
            dupaNumar ? u"= :Cod"_s : u"LIKE :Cod ESCAPE '!'"_s);
    };
    const TDateTime azi = FdmTalvikC.DataDePeServer();
    QStringList parti;
    // A day in 2024 gives the tables of 2024 and 2023. A missing one is left out, since naming it
    // in the UNION would fail the whole query.
    for (const TDateTime an : {azi, azi.AddMonths(-12)})
        if (con.TableExists_DL(FdmTalvikC.NumeTabelOferte(an))) parti << parte(an);
    if (parti.isEmpty()) return {.Msg = FdmTalvikC.TS().rsCodBareNegasit};
    const QVariant cod = dupaNumar ? QVariant(NumarScanat(sCodIntern)) : QVariant(sCodIntern);
    TSqlQuery uq(&con.ucDL());
    uq.Open(parti.join(u" UNION ALL "_s),
            {u"Cod"_s, dupaNumar ? cod : QVariant(u'%' + FaraCaractereLike(sCodIntern) + u'%')});
    if (uq.IsEmpty()) return {.Msg = FdmTalvikC.TS().rsCodBareNegasit};

    QStringList coduri;
    for (; !uq.Eof(); uq.Next()) coduri << uq.Fields(1).AsString();
    // Several matches still identify an order when one equals the whole input: "12" may match "12"
    // and "112", and takes "12". For a single match Locate is not called, so its row must still be
    // readable after the loop reached Eof.
    TLocatiiComanda raspuns{.Gasita = coduri.size() == 1 || uq.Locate(cheie, cod),
                            .CoduriInterne = coduri.join(RandNou)};
    if (raspuns.Gasita) raspuns.Items = Produsele(uq.Fields(0).AsString(), uq.Fields(2).AsInteger());
    return raspuns;
}

QString TTalvikClientLocatiiComanda::Produsele(const QString& idUnicOferta, int an) {
    QStringList parti;
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    for (const QString& tabel : TabeleProduseAn(FdmTalvikC, TDateTime::FromDate(an, 1, 1))) {
        if (!FdmTalvikC.NVConn().TableExists_Talvik(tabel)) continue; // nothing of that year is in production yet
        uq.Open(u"SELECT Denumire, Locatie FROM %1 WHERE IDUnicOferta=:ID"_s.arg(tabel), {u"ID"_s, idUnicOferta});
        parti << LiniiCuLocatii(uq);
    }
    // Each non-empty part already ends in a line break, so the join leaves a blank line between
    // the tables.
    return parti.join(RandNou);
}

TLocatiiTocCcv TTalvikClientLocatiiTocCcv::PrelucreazaCodBare(const QString& sCodBare) {
    Reconecteaza(FdmTalvikC);
    TLocatiiTocCcv raspuns;
    // CautaRame comes second and is skipped when no product was found.
    if (CautaProdus(FdmTalvikC, sCodBare) == TCautareProdus::Negasit || !FdmTalvikC.CautaRame(true)) {
        raspuns.Spune(FdmTalvikC.TS().rsCodBareNegasit, cmRosu);
    } else {
        FdmTalvikC.uqRame->SetIndexFieldNames(u"NrRama"_s);
        raspuns.ListaRame = LiniiCuLocatii(*FdmTalvikC.uqRame);
        raspuns.MsgColor = cmCyan;
    }
    return raspuns;
}

} // namespace GestMobSrv
