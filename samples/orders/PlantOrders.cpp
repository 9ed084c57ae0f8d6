// Saves and registers the sample orders.
#include "samples/orders/PlantOrders.h"

#include "containers/FisierPartajat.h"
#include "containers/FolderCache.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "samples/orders/Designer.h"
#include "samples/orders/SampleOrders.h"

#include <QScopedValueRollback>

namespace {

// Order 1 becomes offer 101 and production order 201. MakeSampleOrder writes the same offer codes
// into the orders themselves.
constexpr int FirstOffer = 100, FirstOrder = 200; // plus the order's number
constexpr int Cycle = 301;                        // of production, which both orders share

// Draws codes until the next one is that.
void SkipCodesBefore(int code, const std::function<int()>& draw) {
    // For code 101 it stops once 100 has been drawn, so the next caller gets 101. It draws at
    // least once, so the last code drawn before the call must be at least two below the wanted
    // one.
    while (draw() < code - 1) {
    }
}

// The engine makes the offer's row anew. What the design product adds to it later is kept from the old row.
QString RegisterInPlaceOfItsRow(TNVEngine& engine, const QString& offers, int number) {
    TSqlConnection& con = engine.DateLoc()->ucDL;
    const QString where = u" WHERE CodUnicOferta=%1"_s.arg(FirstOffer + number);
    TSqlQuery old(&con);
    // The old values are read before the row is deleted, and the query object keeps them until the
    // new row exists.
    old.Open(u"SELECT CoduriUniceComanda, CoduriCicluProd, Urgenta, CreatDe, CreatIn FROM "_s + offers + where);
    con.Execute(u"DELETE FROM "_s + offers + where);
    // The new row must get the same offer code as the deleted one, because the updates below find
    // it by that code. RegisterPlantOrders sees to this by drawing codes beforehand.
    const QString id = RegisterSampleOrder(engine, number);
    // Copies column by column under the names that the query returned, so another value to keep
    // needs a change only in the SELECT.
    for (int i = 0; i < old.FieldCount(); ++i)
        con.Execute(u"UPDATE %1 SET %2=:Value"_s.arg(offers, old.Fields(i).FieldName()) + where,
                    {u"Value"_s, old.Fields(i).Value()});
    return id;
}

std::unique_ptr<TComandaCFU> CalculatedOrder(TNVEngine& engine, int number) {
    auto order = MakeSampleOrder(engine, number);
    // The consumption is calculated before the callers save the order, so the stored file contains
    // it.
    NV_CHECK(TConsumHelper::CalculeazaConsumDacaEsteNecesar(*order, false, false));
    return order;
}

void StoreLastYearsCopy(TNVEngine& engine, TDateTime lastYear) {
    const auto copy = CalculatedOrder(engine, 1);
    // Replaces the ID and the code that MakeSampleOrder gave, which are those of this year's first
    // offer. It must happen before Salveaza, so that the file and its row carry the same ID.
    copy->FIDUnicOferta = u"%1%2"_s.arg(lastYear.Year()).arg(u"0310090000000AD4"_s);
    copy->Stocat().FDateOferta.CodUnicOferta = 99;
    // The table is chosen by last year's date, the same date that gave the ID its year.
    engine.DateLoc()->ucDL.Execute(
        u"INSERT INTO %1 (IDUnicOferta, Fisier) VALUES (:ID, :Fisier)"_s.arg(TDateLoc::NumeTabelOferte2(lastYear)),
        {u"ID"_s, copy->FIDUnicOferta, u"Fisier"_s, copy->Salveaza()});
}

} // namespace

void MakeOrderFiles(TNVEngine& engine) {
    for (int number = 1; number <= 3; ++number)
        ScrieFisierPartajat(CalePeDisc(engine.VarNV()->sRootPath) + u"Comanda%1.cfu"_s.arg(number),
                            CalculatedOrder(engine, number)->Salveaza());
    const auto shape = NewOrder(engine);
    AddFixedWindow(*shape, 1000, 1400, 2);
    TFolderCache& container = *engine.VarNV()->FccDateCache;
    // The path is one inside the container, not on disk. The archive is saved only after the file
    // has been put in.
    container.SaveFile(shape->Salveaza(), u"FormePredef\\Standard\\Fix.cfu"_s);
    container.ArhivaNV_SaveMemoryArchive();
}

bool RegisterPlantOrders(TNVEngine& engine) {
    TDateLoc& database = *engine.DateLoc();
    // The orders passed into production below fill Comenzi, so any row there shows that the work
    // was done and the function leaves before changing anything.
    if (database.NumaraRanduriSQL(u"SELECT COUNT(*) FROM Comenzi"_s) > 0) return false;
    TFunctiiNV& functions = *engine.FunctiiNV();
    // The three guards put the engine's settings back on each way out, exceptions included. They
    // must stay named variables, as a temporary would restore its value at once.
    const QScopedValueRollback designer(engine.VarNV()->sUserName, u"maria"_s);
    const QScopedValueRollback byPattern(engine.VarNV()->Tip_NumeFisierSalvat, 10); // as the production rows name them
    const QScopedValueRollback pattern(engine.VarNV()->Tip_NumeFisPersonalizat, u"Oferta [CodUnicOferta]"_s);
    const TDateTime today = database.DataDePeServer();
    const QString offers = TDateLoc::NumeTabelOferte(today);

    // Done once before the loop: the three registrations then take 101, 102 and 103 in turn.
    SkipCodesBefore(FirstOffer + 1, [&] { return functions.GenereazaCodUnicOferta(); });
    for (int number = 1; number <= 3; ++number) {
        const QString id = RegisterInPlaceOfItsRow(engine, offers, number);
        if (number == 2) continue; // it stays an offer
        functions.MarcheazaComandaFerma(offers, id);
        // Done for each order, because offer 2 takes no order code. After 201 has been used, 202
        // is drawn and dropped, and the third order gets 203.
        SkipCodesBefore(FirstOrder + number, [&] { return functions.GenereazaCodUnicComanda(); });
        const TArrayOfTCodUnicSiElemente orders = functions.TreceOfertaInProductie(offers, id);
        // Confirms that the offer gave exactly one order and that its code is the expected one, on
        // which the rest of the sample data relies.
        NV_CHECK(orders.size() == 1 && orders[0].CodUnic == FirstOrder + number);
    }
    // No condition is needed: the table was empty at the start, so its rows are those just made.
    database.ucDL.Execute(u"UPDATE Comenzi SET CodCicluProd=:Cycle"_s, {u"Cycle"_s, Cycle});
    StoreLastYearsCopy(engine, today.AddMonths(-12));
    return true;
}
