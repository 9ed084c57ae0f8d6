// A package has no row of its own: it is the products whose column Pachet holds its code.
#include "production/mobileserver/Pachete.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/sql/SqlQuery.h"

#include <set>

namespace GestMobSrv {

// Puts products into packages by writing the package's code into their rows, and reads a package
// back by selecting on that code. While building, product scans gather in FListaBC, which lives
// from one scan to the next, until a package code writes the whole list and empties it. Reading a
// package keeps no list: one query over the product tables fills the answer. Both run their work
// inside EroareaScanarii, so that a failure becomes a red message in the answer.
TRaspunsPachet TRaspunsPachet::CuComenzileInFata() const {
    TRaspunsPachet raspuns = *this;
    if (!OrderItems.isEmpty()) raspuns.Items = OrderItems + RandNou + Items;
    return raspuns;
}

// ---- Building ----------------------------------------------------------------------------------------------------------

QString TTalvikClientPachetMobile::NumarArticoleIntroduse() const {
    return TextArticole(int(FListaBC.size())) + RandNou;
}

TRaspunsPachet TTalvikClientPachetMobile::PrelucreazaCodBare2(const QString& sBC) {
    TRaspunsPachet raspuns;
    const auto eroare = EroareaScanarii(FdmTalvikC, [&] {
        // Comes before the list is touched, so that a scan without an operator neither adds a
        // product nor writes a package.
        CereOperator(FdmTalvikC);
        EsteCodPachet(sBC) ? CreeazaPachetul(sBC, raspuns) : AdaugaProdusul(sBC, raspuns);
        // Runs after the change, so the answer shows the list as it now stands: empty once a
        // package has been created.
        Listeaza(raspuns);
    });
    if (eroare) raspuns.Spune(*eroare, cmRosu);
    return raspuns;
}

void TTalvikClientPachetMobile::CreeazaPachetul(const QString& pachet, TRaspuns& raspuns) {
    std::vector<TRandElement> randuri;
    for (const TBCScanat& produs : FListaBC) randuri.push_back(produs.Rand);
    const int scrise = ScrieInToate(
        FdmTalvikC, randuri, TAtribuiri{u"PachetData="_s + FdmTalvikC.NVConn().SQL_NOW(), {}}.Si(u"Pachet"_s, pachet));
    // Reached only when the writing did not throw. After a failure the products stay in the list,
    // and the package's label can be scanned again.
    FListaBC.clear();
    if (scrise > 0)
        raspuns.Spune(FdmTalvikC.TS().rsOKPachetCreat, cmVerde);
    else
        raspuns.Spune(TextArticole(0), cmRosu);
}

void TTalvikClientPachetMobile::AdaugaProdusul(const QString& sBC, TRaspuns& raspuns) {
    if (const TCautareProdus cautare = CautaProdus(FdmTalvikC, sBC); cautare != TCautareProdus::Gasit)
        return raspuns.Spune(MesajRefuz(FdmTalvikC, cautare), cmRosu);
    // CautaProdus has left the found row here, and RandProdus reads the same search, so no other
    // search may come between.
    const TDataSet& produs = *FdmTalvikC.uqFerAccTerm;
    const TRandElement rand = RandProdus(FdmTalvikC);
    // Compares rows, not scanned codes: two codes of the same window add it once. A repeated scan
    // gets the same cyan answer as a new one.
    if (std::ranges::find(FListaBC, rand, &TBCScanat::Rand) == FListaBC.end())
        FListaBC.push_back({rand, ValoareCampText(produs, u"Denumire"_s), ValoareCampText(produs, u"NumeFisier"_s),
                            ValoareCampInt(produs, u"CodUnicOferta"_s)});
    raspuns.Spune({}, cmCyan);
}

void TTalvikClientPachetMobile::Listeaza(TRaspunsPachet& raspuns) const {
    std::set<int> oferte;
    for (const TBCScanat& produs : FListaBC) {
        // Names each order once, where its first product stands. Products of orders 7, 7 and 9
        // give two order lines and three item lines.
        if (oferte.insert(produs.CodUnicOferta).second) raspuns.OrderItems += produs.NumeFisier + RandNou;
        raspuns.Items += produs.Denumire + RandNou;
    }
    raspuns.NrArtIntrod = int(FListaBC.size());
}

// ---- Content -----------------------------------------------------------------------------------------------------------

TRaspunsPachet TTalvikClientContinutPachet::PrelucreazaCodBare2(const QString& sBC) {
    TRaspunsPachet raspuns;
    const bool pachet = EsteCodPachet(sBC) || EsteCodPachetLivrare(sBC);
    // The scanned code is the message unless the query fails. Any other code is answered in red
    // without a query.
    raspuns.Spune(sBC, pachet ? cmVerde : cmRosu);
    if (pachet)
        if (const auto eroare = EroareaScanarii(FdmTalvikC, [&] { Listeaza(sBC, raspuns); }))
            raspuns.Spune(*eroare, cmRosu);
    return raspuns;
}

void TTalvikClientContinutPachet::Listeaza(const QString& pachet, TRaspunsPachet& raspuns) {
    QStringList parti;
    for (const TTabelProduse& tabel : TabeleProduse(FdmTalvikC))
        parti << u"SELECT NumeFisier, Denumire FROM %1 WHERE Pachet=:P"_s.arg(tabel.Nume);
    if (parti.isEmpty()) return;
    TSqlQuery uq(&FdmTalvikC.NVConn().ucDL());
    // The loop compares an order only with the one before it, so the rows must be sorted across
    // all the tables, or an order's heading would be repeated.
    uq.SetIndexFieldNames(u"NumeFisier;Denumire"_s);
    // A start value unlike an order's name, so that the first row gets a heading even when its
    // name is empty.
    QString comanda = u"???"_s;
    for (uq.Open(parti.join(u" UNION ALL "_s), {u"P"_s, pachet}); !uq.Eof(); uq.Next()) {
        if (uq.Fields(0).AsString() != comanda) {
            comanda = uq.Fields(0).AsString();
            // The items already end with a line break, so the extra one leaves a blank line
            // between two orders.
            raspuns.Items += (raspuns.Items.isEmpty() ? QString() : RandNou) + comanda + RandNou;
        }
        raspuns.Items += u"   -> "_s + uq.Fields(1).AsString() + RandNou;
        ++raspuns.NrArtIntrod;
    }
}

} // namespace GestMobSrv
