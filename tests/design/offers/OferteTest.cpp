// Offers in the local database, on every kind of server: created, saved, opened, held, copied, passed into production.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/engine/ScrieConsumElement.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/GrupeElemente.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/localdb/settings/ValoriSetari.h"
#include "design/model/Clonare.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/support/TestAccessories.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/support/TestServers.h"

#include <QFile>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <barrier>
#include <future>
#include <gmock/gmock.h>

namespace {

// An engine of that user on that database; on SQLite it keeps its own file.
std::unique_ptr<TTestEngine> Connect(const TTestDatabase& db, const QString& kind, const QString& user) {
    // Decides two things: whether the test engine makes its own local database, and whether the
    // block below puts a connection to the shared server in its place. With "SQLite" neither the
    // connection data nor the user set below is touched, so the engine works on its own file.
    const bool server = kind != u"SQLite"_s;
    auto test = std::make_unique<TTestEngine>(TTestEngineOptions{.User = user, .LocalDatabase = !server});
    TNVEngine& engine = **test;
    // Consumption stays uncalculated while orders are saved; tests that need consumption rows
    // write them by hand.
    engine.BlocheazaCompletCalculareConsum = true;
    if (server) {
        // The order matters: the new local data gets its connection data before it connects, and
        // the list data is initialised only once there is a connection. The user comes last,
        // because offers, marks and rights are later judged by this name.
        engine.SetDateLoc(std::make_unique<TDateLoc>());
        engine.DateLoc()->DateConexiuneServerSQL = {
            true, kind, db.Database, db.Server, db.UserName, QString::number(db.Port), db.Password};
        engine.DateLoc()->Conecteaza(engine);
        engine.SetDateList(std::make_unique<TDateList>());
        engine.DateList()->InitializariLaCreare(engine);
        engine.VarNV()->sUserName = user;
    }
    return test;
}

// The element codes by what has them: "2" is a window, "3-" a panel's connecting profile, "2.0" the first accessory of a
// position, "0.0" the order's.
std::map<QString, int> ElementCodes(const TComandaCFU& order) {
    // The keys sort as text, and several tests flatten the map into a bare list of codes, so their
    // expected lists follow this order. '-' sorts before '.' and '.' before digits: the panel at
    // position 2 has the key "2-", which comes before its members' "2001" and "2002". A panel
    // whose members have 5 and 6 and whose profile has 7 therefore reads 7, 5, 6.
    std::map<QString, int> codes;
    for (const TFereastraUsa* window : order.ListaToateFerUsi())
        codes[QString::number(window->Pozitie())] = window->CodUnicElement();
    for (const TPanou* panel : order.ListaDoarPanouri())
        codes[u"%1-"_s.arg(panel->Pozitie())] = panel->FProfileLegatura.at(0)->Profil().CodUnicElement;
    // An accessory list without a parent object belongs to the order itself and gets position 0.
    // The second number is the index in its own list, so the same accessory changes its key when
    // one before it is removed.
    for (const TAccesorii* list : order.ListaToateAcc())
        for (int i = 0; i < list->Count(); ++i)
            codes[u"%1.%2"_s.arg(list->FParinteObj ? list->FParinteObj->Pozitie() : 0).arg(i)] =
                list->GetAccesorii(i).CodUnicElement;
    return codes;
}

// Clones the object at the position and appends the clone, so the duplicate stands behind the last
// position: after positions 1 and 2 it is 3. It has no code of its own until the order is numbered
// or saved, which the tests do as a separate step.
void Duplicate(TComandaCFU& order, int position = 1) {
    order.AdaugaObjComanda(CloneazaObjComanda(order.ObiectDupaPozitie(position), order.FNVEng, false, true));
}

// Each test runs once per kind of server, with the kind as its parameter. The members at the end
// build on one another: a new database, an engine connected to it as "maria", then shortcuts into
// that engine.
class Oferte : public testing::TestWithParam<QString> {
protected:
    // Creates the row of an offer without a file. The apostrophe in the client's name has to
    // survive every statement it is put into, and the listing test looks it up again. The same
    // client is used each time, so the offers of one test are numbered 1, 2 and so on.
    TFisierNou NewOffer() {
        TDateFisierNou date;
        date.IDUnicClient = u"20260105090000000AC1"_s;
        date.Nume = u"O'Pop"_s;
        return functii.CreazaFisierNou(date);
    }
    // Returns the first field of the first row. An empty result gives an invalid value, which
    // reads as 0 or as an empty text, so a caller can't tell "no row" from those. It runs on the
    // engine's own connection, which the tests with interrupted sessions rely on when they ask for
    // the session's number.
    QVariant Value(const QString& sql) {
        TSqlQuery query(&engine.DateLoc()->ucDL);
        query.Open(sql);
        return query.IsEmpty() ? QVariant() : query.Fields(0).Value();
    }
    std::string Log() const { return engine.Log.join(u'|').toStdString(); }
    // Returns an offer of a fixed window of two pieces and a window of two leaves.
    std::unique_ptr<TComandaCFU> Draw() {
        // Numbering gives each piece a code, and a window stores the first of its own: the two
        // pieces take 1 and 2, the window of two leaves 3. Most expected codes in these tests
        // start from this.
        auto order = NewOrder(engine);
        AddFixedWindow(*order, 1000, 1400, 2);
        AddTwoLeaves(*order);
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now(); // only a file that has it is a copy
        return order;
    }
    QString Register() { return Register(*Draw()); }
    // Writes the order to memory and registers that file as a copy, the way an offer from
    // elsewhere comes in. The order passed in isn't numbered by this, only the stored offer is; a
    // test that needs the codes opens the stored one again.
    QString Register(TComandaCFU& order) { // returns the offer's ID
        const auto copy =
            functii.InregistreazaCopieInBazaDeDate(order.Salveaza({}, nullptr), true, {}, &engine.Log, false);
        // The new offer must be found in this year's table. A failure shows the result code and
        // the log, because the ID may then be empty and later steps would fail for less obvious
        // reasons.
        EXPECT_EQ(functii.OfertaEsteInListaDeOferte(copy.IDUnicOferta), table) << int(copy.Rezultat) << Log();
        return copy.IDUnicOferta;
    }
    QString RegisterFixedWindow() { // with the code 1
        const auto order = NewOrder(engine);
        AddFixedWindow(*order);
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        return Register(*order);
    }
    // Overwrites the stored offer that has the same ID as the copy. The copy itself is only read
    // into a file: codes that the offer gets differently are seen by opening the offer again, not
    // in the object passed in.
    TResultSuprapuneCopieOf SaveOverItsOffer(TComandaCFU& copy) {
        return functii
            .SuprapuneCopiePesteOfertaExistenta(copy.Salveaza({}, nullptr), engine.DateLoc()->DataDePeServer(),
                                                &engine.Log, false)
            .Rezultat;
    }
    // Numbers the copy anew where its codes overlap, then drops the identifiers. The order of the
    // two steps matters, since numbering also gives identifiers and would fill the list again.
    TResultSuprapuneCopieOf SaveOldCopyOverItsOffer(TComandaCFU& copy) { // an older release has saved it last
        functii.GenereazaCodUnicElement(copy, true);
        copy.FIDElemente.clear();
        return SaveOverItsOffer(copy);
    }
    // Writes the file straight into the table that holds it, past the normal saving, which would
    // number the elements and give them identifiers again. The condition is the offer's ID, so
    // with "Comenzi" each order made from that offer gets this file. The object passed in loses
    // its identifiers too.
    void StoreAsOlderReleases(TComandaCFU& order, const QString& in) { // they know no identifiers of elements
        order.FIDElemente.clear();
        TDateLoc& local = *engine.DateLoc();
        local.ucDL.Execute(
            u"UPDATE "_s + in + u" SET Fisier=:F WHERE IDUnicOferta=:ID"_s,
            {u"F"_s, order.Salveaza({}, nullptr), u"ID"_s, local.ValoareParamIDUnicOferta(order.FIDUnicOferta)});
    }

    // The order of these members is the order in which they are initialised: the connection needs
    // the database, the references need the engine, and the table's name needs the server's date.
    // Moving one up would read something that doesn't exist yet.
    const TTestDatabase db = NewTestDatabase(GetParam());
    const std::unique_ptr<TTestEngine> test = Connect(db, GetParam(), u"maria"_s);
    TNVEngine& engine = **test;
    TFunctiiNV& functii = *engine.FunctiiNV();
    const QString table = TDateLoc::NumeTabelOferte(engine.DateLoc()->DataDePeServer());
};
INSTANTIATE_TEST_SUITE_P(Servers, Oferte, testing::ValuesIn(TestServerKinds()), TestServerName);

// Tests in which several users work on one database, or which use SQL that only the two servers
// share. On SQLite each engine has its own file, so a second engine would never see the first
// one's offers.
class OferteComune : public Oferte {};
INSTANTIATE_TEST_SUITE_P(Servers, OferteComune, testing::Values(u"MySQL"_s, u"PostgreSQL"_s), TestServerName);

TEST_P(Oferte, TheListingOfOffersSpansYears) {
    TDateLoc& local = *engine.DateLoc();
    const TDateTime now = local.DataDePeServer(), lastYear = now.AddMonths(-12);
    // There is one table of offers per year, and its name comes from the date. A new test database
    // may lack last year's, so it is created here before a row can be moved into it.
    const QString older = TDateLoc::NumeTabelOferte(lastYear);
    if (!local.TableExists(older, true))
        local.CreateTableOferte(older, TDateLoc::NumeTabelOferte2(lastYear), local.ucDL);
    NewOffer(); // not listed
    const auto recent = NewOrder(engine), old = NewOrder(engine);
    recent->FIDUnicOferta = NewOffer().IDUnicOferta;
    recent->FDataTabelOferta = now;
    old->FDataTabelOferta = lastYear;
    old->FIDUnicOferta = NewOffer().IDUnicOferta;
    // The old offer is created this year like the other and then moved: copied into last year's
    // table and deleted from this one. If the row stayed in both, the listing could find it in the
    // wrong table and the test would say nothing.
    const QString ofOld = u" WHERE IDUnicOferta='%1'"_s.arg(old->FIDUnicOferta);
    local.ucDL.Execute(u"INSERT INTO %1 SELECT * FROM %2"_s.arg(older, table) + ofOld);
    local.ucDL.Execute(u"DELETE FROM "_s + table + ofOld);
    // Only the moved row is in this table, so no condition is needed. The name and the price tell
    // it from the other row and prove that the listing read last year's table.
    local.ucDL.Execute(u"UPDATE %1 SET Nume='Vechi', TotalPret=12.5"_s.arg(older));

    // Three orders are passed, but one of them twice, and the list must have two rows. The offer
    // created first isn't passed and must not appear.
    TCreareTableleListare(engine.VarNV()->Mesaje.get(), engine.VarNV()->MesajeWarn.get(), &engine)
        .CreazaTabelListaOferte({old.get(), recent.get(), old.get()});
    TDataSet& list = local.vtListaOferte;
    EXPECT_EQ(list.RecordCount(), 2);
    EXPECT_TRUE(list.Locate(u"Nume;SourceTable;NumeFisier;TotalPret"_s, {u"Vechi"_s, older, u"Proba"_s, 12.5}));
    EXPECT_TRUE(list.Locate(u"Nume;SourceTable;NumeFisier"_s, {u"O'Pop"_s, table, u"Proba"_s}));
    // The type is checked apart from the value, because a list put together from two tables could
    // bring the date as text. The cursor still stands on the recent offer found last.
    EXPECT_TRUE(IsDateType(list.FieldByName(u"DataCreare"_s).DataType()));
    EXPECT_EQ(list.FieldByName(u"DataCreare"_s).AsDateTime().Year(), now.Year());
}

TEST_P(Oferte, LastYearsOffersAreFoundBeforeTheNewYearHasTables) {
    TDateLoc& local = *engine.DateLoc();
    // Registered while this year's tables exist, then moved with its second table, the one that
    // holds the files. Both must move, or the offer would be found but could not be opened.
    const QString id = Register(); // codes 1 to 3
    const TDateTime lastYear = local.DataDePeServer().AddMonths(-12);
    const QString older = TDateLoc::NumeTabelOferte(lastYear), older2 = TDateLoc::NumeTabelOferte2(lastYear);
    local.CreateTableOferte(older, older2, local.ucDL);
    for (const auto& [from, to] :
         {std::pair(table, older), std::pair(TDateLoc::NumeTabelOferte2DinOferte(table), older2)}) {
        local.ucDL.Execute(u"INSERT INTO %1 SELECT * FROM %2"_s.arg(to, from));
        // After this the database looks as it does on the first day of a year: last year's tables
        // are there, this year's aren't.
        local.DropTable(from);
    }
    // Answers about existing tables are remembered. Without the reset the dropped tables would
    // still count as there.
    local.TableExistsReset();

    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(id), older);
    const auto orders = functii.TreceOfertaInProductie(older, id);
    ASSERT_EQ(orders.size(), 1u) << Log();
    // Adds a window, saves, and returns the code that saving gave to it. The window is a reference
    // into the order, so the code can be read without opening the order again.
    const auto codeOfNewWindow = [&](TComandaCFU& order) {
        TFereastraUsa& window = AddFixedWindow(order);
        EXPECT_TRUE(functii.SalveazaComanda(order, {}, nullptr)) << Log();
        return window.CodUnicElement();
    };
    // The offer has 1 to 3, so its new window gets 4. The order was made before that and knows
    // nothing of it, yet its own new window must get 5: offer and orders draw from one sequence.
    EXPECT_EQ(codeOfNewWindow(*functii.DeschideFisierDinListaOferte(older, id, false, tvcNu)), 4);
    EXPECT_EQ(codeOfNewWindow(*functii.DeschideFisierComanda(orders[0].CodUnic)), 5);
}

TEST_P(Oferte, NewOffersAreNumberedPerClientAndCanBeDeleted) {
    const TFisierNou first = NewOffer(), second = NewOffer();
    EXPECT_EQ(first.NrOferta, 1);
    // Both belong to one client, so the second one continues the first one's numbering.
    EXPECT_EQ(second.NrOferta, 2);
    // On SQLite offers live in files unless the settings say otherwise, and draw no code.
    EXPECT_EQ(Value(u"SELECT MAX(CodUnicOferta) FROM "_s + table).toInt(), GetParam() == u"SQLite"_s ? 0 : 2);
    // The offer has a row, but nothing was saved into it. Opening answers with an empty pointer
    // instead of an order without positions.
    EXPECT_FALSE(functii.DeschideFisierDinListaOferte(table, first.IDUnicOferta, false, tvcNu)); // it has no file yet

    // Deleting one offer must leave the other of the same client. An ID that is in no table gives
    // an empty table name.
    EXPECT_TRUE(functii.StergeOfertaDupaID(first.IDUnicOferta)) << Log();
    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(first.IDUnicOferta), QString());
    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(second.IDUnicOferta), table);
}

// Saving may only give a code to what has none. The codes that were there before must come back
// unchanged.
TEST_P(Oferte, SavedOfferOpensWithItsChangesAndElementCodes) {
    const QString id = Register();
    const auto order = functii.DeschideFisierDinListaOferte(table, id, true, tvcNu);
    ASSERT_TRUE(order) << Log();
    AddDoor(*order);
    ASSERT_TRUE(functii.SalveazaComanda(*order, {}, nullptr)) << Log();

    const auto again = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
    ASSERT_TRUE(again);
    std::vector<int> codes;
    for (TObjComanda* position : again->ListaObjComanda())
        codes.push_back(dynamic_cast<TFereastraUsa&>(*position).CodUnicElement());
    // The first window has two pieces and so holds 1 and 2, the second has 3, and the new door
    // takes the next free one, 4. The list shows the first code of each position, which is why 2
    // is missing.
    EXPECT_EQ(codes, (std::vector<int>{1, 3, 4}));
}

// A duplicate needs an ID and a numeric code of its own. The statement counts distinct codes, so
// two rows with the same code would give 1.
TEST_P(Oferte, DuplicateIsAnOfferOfItsOwn) {
    const QString id = Register();
    const auto copy = functii.DubleazaOfertaDupaID(functii.OfertaEsteInListaDeOferteInAnul(id), id);
    ASSERT_TRUE(copy) << Log();
    EXPECT_NE(copy->IDUnicOferta, id);
    EXPECT_EQ(Value(u"SELECT COUNT(DISTINCT CodUnicOferta) FROM "_s + table).toInt(), 2);
}

TEST_P(Oferte, ADuplicateIsNotFirmAndBelongsToWhoMadeIt) {
    // The order says that "dan" made it and also declared it firm. Registered by "maria", the row
    // must keep the first and the second; duplicated by her, it must keep neither.
    const auto drawn = Draw();
    drawn->FDateCreare.NumeUtilizator = u"dan"_s;
    drawn->Stocat().FDateOferta.ComandaFerma = u"dan"_s;
    const QString id = Register(*drawn);
    // Reads the creator and the firm mark as one text. The expression for joining two columns
    // depends on the server, so it is built for the connection's provider.
    const auto row = [&](const QString& offer) {
        return Value(u"SELECT %1 FROM %2 WHERE IDUnicOferta='%3'"_s.arg(
                         ConcatenareSQL(u"CreatDe"_s, u"ComandaFerma"_s, engine.DateLoc()->ucDL.ProviderName()), table,
                         offer))
            .toString();
    };
    EXPECT_TRUE(row(id).endsWith(u"-dandan")) << row(id).toStdString(); // it came from elsewhere as a firm order

    const auto copy = functii.DubleazaOfertaDupaID(engine.DateLoc()->DataDePeServer().Year(), id);
    ASSERT_TRUE(copy) << Log();
    // The creator "maria" followed by an empty firm mark. If the mark had been copied, the text
    // would be "mariadan".
    EXPECT_EQ(row(copy->IDUnicOferta), u"maria"_s);
    // The creator is stored twice, in the row and in the file. Both must change, or the row would
    // name one user and the opened offer another.
    const auto offer = functii.DeschideFisierDinListaOferte(table, copy->IDUnicOferta, false, tvcNu);
    EXPECT_EQ(offer->FDateCreare.NumeUtilizator, u"maria"_s); // whose rights decide who may save it
}

TEST_P(Oferte, OfferInProductionCanBeSplitButNotDeleted) {
    const QString id = Register();
    const auto orders = functii.TreceOfertaInProductie(table, id);
    ASSERT_EQ(orders.size(), 1u) << Log();
    // Refused while the offer has an order in production; the offer is still needed and must stay.
    EXPECT_FALSE(functii.StergeOfertaDupaID(id));

    // The callback stands in for the user who picks the positions that go to the new order, given
    // as a text of positions.
    const auto split = [&](const QString& chosen) {
        return functii.ImparteComanda(
            orders[0].CodUnic, [&](TComandaCFU&, const QString&) { return chosen; }, true);
    };
    // There is no position 7, which counts as nothing chosen: no order is created and the result
    // is a code that is no order number.
    EXPECT_EQ(split(u"7"_s).CodUnic, riNimicAles);
    const TImpartireComanda second = split(u"2"_s);
    // The new order gets a number above that of the order it was split from, and its row lists the
    // positions it took.
    ASSERT_GT(second.CodUnic, orders[0].CodUnic) << Log();
    EXPECT_EQ(Value(u"SELECT Elemente FROM Comenzi WHERE CodUnic=%1"_s.arg(second.CodUnic)).toString(), u"2"_s);
    EXPECT_TRUE(functii.DeschideFisierComanda(second.CodUnic));
}

TEST_P(Oferte, AnOfferIsPassedAgainOnlyAfterItsOrderIsDeleted) {
    const QString id = Register();
    // The message is compared up to its placeholder and then with the ID, so the test doesn't
    // depend on the wording that follows.
    const QString refusal = engine.RS()->rsOfertaXEsteInLucruSauExecutata.section(u'%', 0, 0) + id;
    const auto pass = [&] { return functii.TreceOfertaInProductie(table, id).size(); };
    EXPECT_EQ(pass(), 1u) << Log();
    // Checked before the second attempt, so that the message found later is sure to come from the
    // refusal.
    EXPECT_EQ(Log().find(refusal.toStdString()), std::string::npos);
    EXPECT_EQ(pass(), 0u);
    EXPECT_NE(Log().find(refusal.toStdString()), std::string::npos) << Log();
    EXPECT_EQ(Value(u"SELECT COUNT(*) FROM Comenzi"_s).toInt(), 1);
    // The offer itself isn't touched, only its orders disappear. That the third attempt succeeds
    // shows that the refusal depends on the orders that exist, not just on a mark in the offer.
    engine.DateLoc()->ucDL.Execute(u"DELETE FROM Comenzi"_s);
    EXPECT_EQ(pass(), 1u) << Log();
}

TEST_P(Oferte, ASplitDropsTheEditedConsumptionOfTheWholeAndSaysSo) {
    // The order that is split later. Its consumption is overwritten below with bytes that no
    // calculation could give.
    const int whole = functii.TreceOfertaInProductie(table, Register()).at(0).CodUnic;
    TSqlConnection& connection = engine.DateLoc()->ucDL;
    const auto split = [&](const QString& chosen) {
        return functii
            .ImparteComanda(
                whole, [&](TComandaCFU&, const QString&) { return chosen; }, false)
            .CodUnic;
    };
    // Counts the warning in the whole log, so exactly 1 also proves that it isn't given once for
    // each of the two orders.
    const auto told = [&] { return engine.Log.count(engine.RS()->rsOptiModificarileLaConsumulActualSeVorPierde); };
    const QByteArray edited = "edited";
    connection.Execute(u"UPDATE Comenzi SET Consum=:E, ConsumEditat=:E"_s, {u"E"_s, edited});
    const int half = split(u"2"_s);
    ASSERT_GT(half, whole) << Log();
    EXPECT_EQ(told(), 1);
    // Neither half can keep consumption that was edited for the whole. Both must have a calculated
    // one, which is an archive and so starts with the letters of a zip file, and an empty edited
    // one.
    for (const int code : {whole, half}) {
        const auto stored = engine.DateLoc()->SalveazaInStreamCampuriDinComanda(code, u"Consum;ConsumEditat"_s);
        ASSERT_TRUE(stored);
        EXPECT_TRUE(stored->at(0).startsWith("PK")) << code; // a calculated one
        EXPECT_EQ(stored->at(1), QByteArray()) << code;
    }
}

TEST_P(Oferte, PiecesAddedInProductionNeverShareACode) {
    const QString id = Register(); // codes 1 and 2, code 3
    const int whole = functii.TreceOfertaInProductie(table, id).at(0).CodUnic;
    // Opens the order afresh, changes it and saves, as separate users would. Nothing is carried
    // over from one call to the next except what is stored.
    const auto save = [&](int code, const std::function<void(TComandaCFU&)>& change) {
        const auto order = functii.DeschideFisierComanda(code);
        change(*order);
        return functii.SalveazaComanda(*order, {}, nullptr);
    };
    const auto code = [&](int order, int position) {
        return functii.DeschideFisierComanda(order)->FereastraUsaDupaPozitie(position)->CodUnicElement();
    };
    // A third piece of the first window would need code 3, which the second window has. In
    // production the codes may already be printed, so numbering anew is no way out and saving is
    // refused.
    EXPECT_FALSE(save(whole, [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(1)->SetNrBucati(3); }));
    // The second window has 3, and 4 is free, so its second piece fits. The first codes of both
    // windows stay as they were.
    EXPECT_TRUE(save(whole, [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(2)->SetNrBucati(2); })) << Log();
    EXPECT_EQ(std::pair(code(whole, 1), code(whole, 2)), std::pair(1, 3));

    // Both orders keep the windows at their old positions, so a window added to either becomes
    // position 3.
    const int half = functii
                         .ImparteComanda(
                             whole, [](TComandaCFU&, const QString&) { return u"2"_s; }, false)
                         .CodUnic;
    ASSERT_GT(half, whole) << Log();
    const auto addWindow = [](TComandaCFU& order) { AddFixedWindow(order); };
    EXPECT_TRUE(save(whole, addWindow)) << Log();
    EXPECT_TRUE(save(half, addWindow)) << Log();
    EXPECT_TRUE(save(whole, addWindow)) << Log();
    // Code 4 belongs to the second piece of window 2. The three new windows take 5, 6 and 7 in the
    // order in which they were saved, whichever order they are in.
    EXPECT_EQ((std::vector{code(whole, 3), code(half, 3), code(whole, 4)}), (std::vector{5, 6, 7}));
    // Window 2 has 3 and 4 and would now need 5, which went to the other order. It is refused
    // although this order by itself has no element with that code.
    EXPECT_FALSE(save(half, [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(2)->SetNrBucati(3); }));
}

TEST_P(Oferte, CopyOverwritesItsOfferAndKeepsTheOldFile) {
    const QString id = Register();
    const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
    ASSERT_TRUE(order) << Log();
    AddDoor(*order);
    // A file of the same offer with one position more. It is registered as a new one first, to
    // show that an existing offer isn't overwritten by accident.
    const QByteArray copy = order->Salveaza({}, nullptr);
    EXPECT_EQ(functii.InregistreazaCopieInBazaDeDate(copy, true, {}, nullptr, false).Rezultat, ricoExistaDeja);
    // The first 100 bytes of a file can't be read as an order. The answer must be a result and not
    // an exception, and a different one from that for an existing offer.
    EXPECT_EQ(functii.InregistreazaCopieInBazaDeDate(copy.left(100), true, {}, nullptr, false).Rezultat, ricoNedefinit);

    EXPECT_EQ(functii.SuprapuneCopiePesteOfertaExistenta(copy, order->FDataTabelOferta, &engine.Log, false).Rezultat,
              rscoOK)
        << Log();
    EXPECT_EQ(functii.DeschideFisierDinListaOferte(table, id, false, tvcNu)->ListaObjComanda().size(), 3u);
    // The file that was replaced is kept in the offer's second table, so the overwritten state can
    // still be had.
    EXPECT_FALSE(Value(u"SELECT FisierVechi1 FROM "_s + TDateLoc::NumeTabelOferte2DinOferte(table)).isNull());
}

TEST_P(Oferte, ACopyOverAnOfferInProductionTakesNoCodeOfItsOrders) {
    const QString id = Register(); // codes 1 and 2, code 3
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    // Both are opened before anything else happens, so they know only the codes 1 to 3 and don't
    // see what the offer and the order get later.
    const auto copy = stored(), grown = stored();
    grown->FereastraUsaDupaPozitie(1)->SetNrBucati(3);
    // The creation time is moved back a day, so that this window can't be taken for one of those
    // that are added to the offer and the order below.
    AddFixedWindow(*copy).FDateCreare.Data = TDateTime::Now() - 1;
    functii.GenereazaCodUnicElement(*copy, false);
    EXPECT_EQ(copy->FereastraUsaDupaPozitie(3)->CodUnicElement(), 4);

    // Meanwhile code 4 goes to a window of the offer, 5 to one of its order, 6 to another one of the offer.
    const auto codeOfNewWindow = [&](TComandaCFU& order) {
        TFereastraUsa& window = AddFixedWindow(order);
        EXPECT_TRUE(functii.SalveazaComanda(order, {}, nullptr)) << Log();
        return window.CodUnicElement();
    };
    // This object stays open across the passing into production. When it is saved again below it
    // must get 6, although it never saw that 5 was given to the order.
    const auto offer = stored();
    EXPECT_EQ(codeOfNewWindow(*offer), 4);
    const auto order = functii.DeschideFisierComanda(functii.TreceOfertaInProductie(table, id).at(0).CodUnic);
    EXPECT_EQ(codeOfNewWindow(*order), 5);
    EXPECT_EQ(codeOfNewWindow(*offer), 6);

    EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
    const auto codes = [&] {
        const auto current = stored();
        std::vector<int> codes;
        for (TFereastraUsa* window : current->ListaToateFerUsi()) codes.push_back(window->CodUnicElement());
        return codes;
    };
    // The copy's third window had 4, which now stands for another window. It gets 7, the first
    // code that neither the offer nor its order has used; the shared windows keep 1 and 3.
    EXPECT_EQ(codes(), (std::vector{1, 3, 7}));
    // Refused as a whole: the codes are read again to show that the offer hasn't changed.
    EXPECT_EQ(SaveOverItsOffer(*grown), rscoNedefinit); // its third piece would get code 3
    EXPECT_EQ(codes(), (std::vector{1, 3, 7}));
    // With a number of an old version the same content may be saved. It goes to a file of its own
    // and doesn't replace the offer, so its codes compete with nobody's.
    grown->FNrOfertaVeche = 1; // an older version, saved as a file beside the offer
    grown->FTipListaLaDeschidere = tlNu;
    grown->SetFisierComanda(test->Plant().Root() + u"Veche.cfu"_s);
    EXPECT_TRUE(functii.SalveazaComanda(*grown, {}, nullptr)) << Log();

    const QString offers = TDateLoc::NumeTabelOferte2DinOferte(table);
    const auto doubled = stored(); // an older release gave two windows one code
    // Window 2 has code 3 as well. The copy and the stored offer are the same here, so overwriting
    // succeeds and leaves the doubled code as it is instead of giving a printed window a new one.
    doubled->FereastraUsaDupaPozitie(3)->SetCodUnicElement(3);
    StoreAsOlderReleases(*doubled, offers);
    EXPECT_EQ(SaveOverItsOffer(*doubled), rscoOK) << Log();
    EXPECT_EQ(codes(), (std::vector{1, 3, 3}));

    const auto keys = stored(), shutters = stored();
    // Two different accessories with one code: the stored offer has a key with 8, the copy a
    // shutter with 8. Without identifiers the code alone would make them the same element.
    AddAccessory(*keys->FAccesorii, u"Cheie"_s, 1).CodUnicElement = 8;
    AddShutter(*shutters->FAccesorii, 1000, 1400).CodUnicElement = 8;
    StoreAsOlderReleases(*keys, offers);
    EXPECT_EQ(SaveOverItsOffer(*shutters), rscoOK) << Log();
    // The shutter isn't the key, so it may not take its code and gets the next one, 9.
    EXPECT_EQ(stored()->FAccesorii->GetAccesorii(0).CodUnicElement, 9);
}

// For each kind of element, the same addition is made once in a copy and once in the offer. The
// two look alike but are different elements, so the copy's one must not get the code that the
// offer's one has in production.
TEST_P(Oferte, OnlyWhatACopySharesWithItsOfferInProductionHasTheSameCode) {
    const struct {
        const char* Name;
        int PiecesOfFirst; // a third one moves the codes behind in the offer
        std::function<void(TComandaCFU&)> Add;
    } cases[] = {
        {"accessory of a window", 2,
         [](TComandaCFU& order) { AddShutter(*order.FereastraUsaDupaPozitie(2)->FAccesorii, 1400, 1400); }},
        {"accessory of the order", 3, [](TComandaCFU& order) { AddAccessory(*order.FAccesorii, u"Cheie"_s, 2); }},
        {"duplicate of a window", 2, [](TComandaCFU& order) { Duplicate(order, 2); }},
        {"duplicate of a panel", 3, [](TComandaCFU& order) { Duplicate(order, 3); }},
    };
    for (const auto& [name, pieces, add] : cases) {
        SCOPED_TRACE(name);
        const QString id = Register();
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto save = [&](TComandaCFU& order) {
            ASSERT_TRUE(functii.SalveazaComanda(order, {}, nullptr)) << Log();
        };
        const auto first = stored();
        // Prepares an offer with each kind of element: windows, a panel with an accessory, and an
        // accessory of the order. What has a code at this point is what the copy and the offer
        // share.
        AddShutter(*AddPanelOfTwo(*first).FAccesorii, 900, 1200);
        AddAccessory(*first->FAccesorii, u"Cheie"_s, 1);
        save(*first);
        // The keys of the shared elements. Any key of the copy that isn't among them stands for
        // something added later.
        const auto before = ElementCodes(*first);

        const auto copy = stored(), offer = stored(), old = stored();
        add(*copy);
        // Numbers the copy without saving it, as if it were edited elsewhere. Its new element gets
        // a code there that the offer gives to its own new element just below.
        functii.GenereazaCodUnicElement(*copy, false);
        add(*offer);
        // Three pieces need one code more than the first window has, so the codes behind it move
        // in the offer while the copy still has the old ones. With two pieces nothing changes.
        offer->FereastraUsaDupaPozitie(1)->SetNrBucati(pieces);
        save(*offer);
        const auto order = functii.DeschideFisierComanda(functii.TreceOfertaInProductie(table, id).at(0).CodUnic);
        const auto inProduction = ElementCodes(*order);
        // Opened after the offer went into production, so it has the offer's own new element and
        // the codes of production.
        const auto later = stored();

        // Overwrites the offer and returns the codes it has afterwards. No two elements may share
        // a code, whatever was saved over it.
        const auto codesAfterOverwriting = [&](TComandaCFU& with) {
            EXPECT_EQ(SaveOverItsOffer(with), rscoOK) << Log();
            const auto now = stored();
            EXPECT_FALSE(functii.CodUnicElementSeSuprapun(*now));
            return ElementCodes(*now);
        };
        const auto overwritten = codesAfterOverwriting(*copy);
        for (const auto& [element, code] : overwritten) {
            SCOPED_TRACE(element.toStdString());
            // A shared element must have the code it has in production, even where it moved. A new
            // one must lie at or above the first code that the order holds to be free, and so
            // can't meet a printed one.
            if (before.contains(element))
                EXPECT_EQ(code, inProduction.at(element));
            else
                EXPECT_GE(code, order->FCodUnicElementLiber);
        }
        // The copy still has its own codes, not those the offer gave it. Saving it once more must
        // recognise the new element from the first time and not draw another code.
        EXPECT_EQ(codesAfterOverwriting(*copy), overwritten);
        EXPECT_EQ(codesAfterOverwriting(*later), inProduction); // brings back what only the order still has

        // An old version may have codes from before they moved. When it becomes the offer again,
        // it takes those of production for each element.
        old->FNrOfertaVeche = 1; // taken back from the offer's history
        save(*old);
        for (const auto& [element, code] : ElementCodes(*stored())) EXPECT_EQ(code, inProduction.at(element));

        const auto now = stored();
        // Now neither the offer nor its order has identifiers. The elements must still be matched
        // from what their files show, with the same result as before.
        StoreAsOlderReleases(*now, TDateLoc::NumeTabelOferte2DinOferte(table));
        StoreAsOlderReleases(*order, u"Comenzi"_s);
        EXPECT_EQ(codesAfterOverwriting(*later), inProduction);
        EXPECT_EQ(codesAfterOverwriting(*now), ElementCodes(*now));
    }
}

TEST_P(Oferte, ACopyThatLostSomeIdentifiersGivesTheSameCodesAgain) {
    const auto drawn = NewOrder(engine);
    AddFixedWindow(*drawn, 1000, 1400);
    drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
    const QString id = Register(*drawn);
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored();
    // From here on the printed code is 1, and the copy, which is elsewhere, knows nothing of it.
    functii.TreceOfertaInProductie(table, id);
    const auto duplicate = [&] {
        Duplicate(*copy);
        functii.GenereazaCodUnicElement(*copy, false);
    };
    // The copy's free code rises from 2 to 3, so its first duplicate gets 3 and the second one 4.
    // The offer never used 2 or 3 and will give those to them instead.
    ++copy->FCodUnicElementLiber; // code 2 was given to something that is gone
    duplicate();
    // Cleared between the two duplicates, so the first one's identifier is lost and the second
    // one's is not. The copy has some identifiers but not all.
    copy->FIDElemente.clear(); // saved by an older release
    duplicate();
    ASSERT_EQ(ElementCodes(*copy), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 4}}));
    // The second round is the harder one. Code 3 stands for window 2 in the copy and for window 3
    // in the offer; taken by their codes the two would be swapped or counted as new.
    for (int i = 0; i < 2; ++i) { // after the first time code 3 is the third window's in the offer
        EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
        EXPECT_EQ(ElementCodes(*stored()), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 2}, {u"3"_s, 3}}));
    }
}

TEST_P(Oferte, ACopyThatLostItsIdentifiersKeepsThePrintedCodes) {
    const auto drawn = NewOrder(engine);
    AddFixedWindow(*drawn, 1100, 1300);
    // Three windows alike in everything but their position, so that only codes and order can tell
    // them apart. The window with two leaves gets another creation time and differs from them.
    for (int i = 0; i < 2; ++i) Duplicate(*drawn);
    AddTwoLeaves(*drawn).FDateCreare.Data = TDateTime::Now() - 1;
    AddAccessory(*drawn->FAccesorii, u"Cheie"_s, 1);
    drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
    const QString id = Register(*drawn); // codes 1 to 5
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };

    // Both are opened while the codes are 1 to 4 for the windows and 5 for the key. They keep
    // these while the offer moves on.
    const auto before = stored(), longer = stored(), offer = stored();
    AddFixedWindow(*longer);
    AddShutter(*offer->FereastraUsaDupaPozitie(4)->FAccesorii, 1100, 1300);
    ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    // The second piece needs 2, so everything is numbered again: window 1 has 1 and 2, the others
    // 3, 4 and 5, the shutter 6 and the key 7. These are the codes that production prints.
    offer->FereastraUsaDupaPozitie(1)->SetNrBucati(2); // moves the codes behind
    ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    const auto after = stored(), shorter = stored();
    // Window 4 moves up to position 3 with its codes. The expected list below therefore has 5 at
    // position 3 and its shutter's 6 under "3.0"; code 4 is gone.
    shorter->StergeFereastra(3);
    const auto order = functii.DeschideFisierComanda(functii.TreceOfertaInProductie(table, id).at(0).CodUnic);

    using Codes = std::map<QString, int>;
    // The cases work on one offer, one after the other, so each also has to cope with what the
    // case before it left there. The window that only "longer" has takes 8, the first code behind
    // the printed 1 to 7.
    const struct {
        const char* Name;
        TComandaCFU& Copy;
        Codes Expected;
    } cases[] = {
        {"from before the codes moved", *before, {{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 4}, {u"4"_s, 5}, {u"0.0"_s, 7}}},
        {"with a window more",
         *longer,
         {{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 4}, {u"4"_s, 5}, {u"5"_s, 8}, {u"0.0"_s, 7}}},
        {"as in production",
         *after,
         {{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 4}, {u"4"_s, 5}, {u"4.0"_s, 6}, {u"0.0"_s, 7}}},
        {"without the third window", *shorter, {{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 5}, {u"3.0"_s, 6}, {u"0.0"_s, 7}}},
    };
    for (const auto& [name, copy, expected] : cases) {
        SCOPED_TRACE(name);
        functii.GenereazaCodUnicElement(copy, false);
        copy.FIDElemente.clear();
        // Each round makes it harder: first a copy without identifiers, then one that was numbered
        // again here and has got new identifiers that the offer doesn't know, and last with the
        // offer and its order stripped of theirs. The printed codes must be the same in all three.
        for (const auto& [savedAgain, offerToo] : {std::pair(false, false), {true, false}, {true, true}}) {
            if (savedAgain) functii.GenereazaCodUnicElement(copy, true); // by this release
            if (offerToo) {
                StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
                StoreAsOlderReleases(*order, u"Comenzi"_s);
            }
            EXPECT_EQ(SaveOverItsOffer(copy), rscoOK) << Log();
            EXPECT_EQ(ElementCodes(*stored()), expected) << savedAgain << offerToo;
        }
    }
}

// Each case is one way in which the codes of a copy and of its offer drift apart. The expected
// codes are those of the offer in production for what both have, and a new code for what only the
// copy has.
TEST_P(Oferte, WithoutIdentifiersElementsAreFoundByTheirCodesSizesAndOrder) {
    using Change = std::function<void(TComandaCFU&)>;
    // The helpers below return or are changes that can be put into a list, so that a case reads as
    // a sequence of edits. Positions are those at the moment the change is made: after remove(3)
    // the old fourth window is at 3.
    const auto duplicate = [](int position) { return [position](TComandaCFU& order) { Duplicate(order, position); }; };
    // A creation time of its own makes this window differ from the drawn ones, which matter as
    // duplicates or through their own date.
    const auto add = [](TComandaCFU& order) { AddFixedWindow(order).FDateCreare.Data = TDateTime::Now() - 2; };
    const auto raise = [](int position) {
        return [position](TComandaCFU& order) { order.FereastraUsaDupaPozitie(position)->SetNrBucati(2); };
    };
    const auto remove = [](int position) {
        return [position](TComandaCFU& order) { order.StergeFereastra(position); };
    };
    // Changes each size by the same amount, so that no size in the copy equals one in the offer
    // while the differences between the windows stay.
    const auto widenAll = [](TComandaCFU& order) {
        for (TFereastraUsa* window : order.ListaToateFerUsi()) window->SetTotalWidth(window->TotalWidth() + 35);
    };
    const auto widen = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(1)->SetTotalWidth(1200); };
    const auto widenSecond = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(2)->SetTotalWidth(1500); };
    const auto narrowSecond = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(2)->SetTotalWidth(1000); };
    const struct {
        const char* Name;
        std::vector<Change> BeforeProduction; // the offer has the codes 1 to 4 before
        bool CopyIsFromBefore;
        std::vector<Change> InCopy;
        std::vector<int> Expected;
    } cases[] = {
        {"codes behind a deleted window moved", {remove(3), raise(1)}, true, {}, {1, 3, 5, 4}},
        {"the copy has no longer all duplicates", {raise(1)}, true, {remove(2)}, {1, 4, 5}},
        {"the same, and it changed every size", {raise(1)}, true, {remove(2), widenAll}, {1, 4, 5}},
        {"codes moved in the copy", {}, true, {raise(1), remove(1)}, {2, 3, 4}},
        {"a new duplicate beside a deleted one", {}, false, {remove(2), duplicate(1)}, {1, 3, 4, 5}},
        {"the same where the copy has only duplicates", {}, false, {remove(4), remove(2), duplicate(1)}, {1, 3, 5}},
        {"codes moved, and the copy changed every size", {raise(1)}, true, {widenAll}, {1, 3, 4, 5}},
        {"codes behind the first window moved, and it got the size of the next",
         {raise(2)},
         true,
         {widen},
         {1, 2, 4, 5}},
        {"the same, and the next one got the size of the third", {raise(1)}, true, {widen, widenSecond}, {1, 3, 4, 5}},
        {"the offer has a duplicate in place of the first window", {duplicate(1), remove(1)}, true, {}, {6, 2, 3, 4}},
        {"the copy and the offer got something new", {add}, true, {remove(3), duplicate(1)}, {1, 2, 4, 6}},
        {"a new duplicate has the code that moved to its original",
         {raise(1)},
         true,
         {remove(3), remove(2), duplicate(2)},
         {1, 5, 6}},
        {"the copy is older than a duplicate and lost what stands before its original",
         {duplicate(4), raise(1)},
         true,
         {remove(3)},
         {1, 3, 5}},
        {"the copy lost the second window, which got the old size of the first",
         {widen, narrowSecond, raise(1)},
         true,
         {remove(2)},
         {1, 4, 5}},
        {"the offer and the copy got a duplicate each", {duplicate(1)}, true, {add, duplicate(1)}, {1, 2, 3, 4, 6, 7}},
    };
    for (const auto& [name, beforeProduction, copyIsFromBefore, inCopy, expected] : cases) {
        SCOPED_TRACE(name);
        const auto drawn = NewOrder(engine);
        AddFixedWindow(*drawn, 1000, 1400);
        // Three windows that come from one original and differ in width only, 1000, 1200 and 1500,
        // followed by one of another kind. This gives the matching both things that look related
        // and something that doesn't.
        for (const int width : {1200, 1500}) {
            Duplicate(*drawn);
            drawn->FereastraUsaDupaPozitie(int(drawn->ListaObjComanda().size()))->SetTotalWidth(width);
        }
        AddTwoLeaves(*drawn).FDateCreare.Data = TDateTime::Now() - 1;
        drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        const QString id = Register(*drawn);
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto before = stored(), offer = stored();
        // Saved after each change and not once at the end, because the codes depend on the steps:
        // removing a window first and then raising the pieces of another numbers differently from
        // the reverse.
        for (const Change& change : beforeProduction) {
            change(*offer);
            ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
        }
        // The identifiers are taken out before the order is made, so the order has none either.
        StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
        functii.TreceOfertaInProductie(table, id);
        const auto now = stored();
        // The copy is taken either from before the changes, with the codes 1 to 4, or from the
        // offer as it stands in production.
        TComandaCFU& copy = copyIsFromBefore ? *before : *now;
        copy.FIDUnicOferta = u"elsewhere"_s; // where it may be numbered anew
        for (const Change& change : inCopy) {
            change(copy);
            functii.GenereazaCodUnicElement(copy, true);
        }
        // The right ID must be back before the copy is saved over its offer, since it decides
        // which offer is overwritten. The identifiers go last, as the numbering above has given
        // some.
        copy.FIDUnicOferta = id;
        copy.FIDElemente.clear();
        // The first round leaves the copy as it is, the second makes its last window 35 wider. The
        // codes must be the same both times, so what counted as new in the first round has to be
        // recognised in the second, even with another size.
        for (const int wider : {0, 35}) { // saved over the offer once more after its last window was made wider
            SCOPED_TRACE(wider);
            TFereastraUsa& last = *copy.ListaToateFerUsi().back();
            last.SetTotalWidth(last.TotalWidth() + wider);
            EXPECT_EQ(SaveOverItsOffer(copy), rscoOK) << Log();
            std::vector<int> codes;
            for (const auto& [element, code] : ElementCodes(*stored())) codes.push_back(code);
            EXPECT_EQ(codes, expected);
            // Overwriting gives the offer identifiers again. They are removed, or the second round
            // would no longer have to do without them.
            StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
        }
    }
}

// The copy and the offer use the same numbers for different things. The offer printed 2 and 3 for
// duplicates; the copy gives 2 to its window with two leaves and 3 to its own duplicate.
TEST_P(Oferte, WithoutIdentifiersWhatACopyGetsAfterItWasSavedOverItsOfferIsNew) {
    const QString id = RegisterFixedWindow();
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored(), offer = stored();
    Duplicate(*offer);
    Duplicate(*offer); // codes 2 and 3, which the copy deletes from the offer
    ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
    // After this 1, 2 and 3 are printed. They stay taken although the copy removes the elements
    // that have 2 and 3 from the offer.
    functii.TreceOfertaInProductie(table, id);

    const auto saveOverTheOffer = [&] {
        EXPECT_EQ(SaveOldCopyOverItsOffer(*copy), rscoOK) << Log();
        return ElementCodes(*stored());
    };
    AddTwoLeaves(*copy).FDateCreare.Data = TDateTime::Now() - 1;
    // The copy's code 2 isn't the printed 2: the window is of another kind. It gets 4, the first
    // that was never used.
    EXPECT_EQ(saveOverTheOffer(), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 4}}));
    // The duplicate looks like those that the offer had, but it came only after the copy had been
    // saved over it. It must not take the printed 3 and gets 5.
    Duplicate(*copy); // code 3 in the copy
    EXPECT_EQ(saveOverTheOffer(), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 4}, {u"3"_s, 5}}));
}

// After the copy is saved over the offer, a window is added there, which the copy lacks.
TEST_P(Oferte, WithoutIdentifiersAPrintedWindowKeepsItsCodeWhenADuplicateHasItsOldSize) {
    const QString id = RegisterFixedWindow();
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored();
    // Adds a window to the stored offer and removes the identifiers again. The days differ from
    // call to call and from the copy's own window, which is the only thing that tells these
    // windows of the same kind apart.
    const auto addToOffer = [&](int daysAgo) {
        const auto offer = stored();
        AddTwoLeaves(*offer).FDateCreare.Data = TDateTime::Now() - daysAgo;
        ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
        StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
    };
    addToOffer(1); // code 2, which the copy deletes from the offer
    functii.TreceOfertaInProductie(table, id);

    const auto saveOverTheOffer = [&] {
        EXPECT_EQ(SaveOldCopyOverItsOffer(*copy), rscoOK) << Log();
        return ElementCodes(*stored());
    };
    // The copy gives 2 to the duplicate and 3 to the window with two leaves. Code 2 is printed for
    // another window, so in the offer they become 3 and 4.
    Duplicate(*copy);
    AddTwoLeaves(*copy).FDateCreare.Data = TDateTime::Now() - 3;
    const std::map<QString, int> codes{{u"1"_s, 1}, {u"2"_s, 3}, {u"3"_s, 4}};
    EXPECT_EQ(saveOverTheOffer(), codes);
    addToOffer(2);
    // Now the duplicate has the size that the first window had when it was printed, and the first
    // window has one that no file knows. By size the duplicate would take code 1, which is on the
    // printed label of the other.
    copy->FereastraUsaDupaPozitie(1)->SetTotalWidth(1500);
    EXPECT_EQ(saveOverTheOffer(), codes);
}

// Two answers would fit equally well here, and a wrong one would put a printed code on another
// element. The copy must then be refused and the offer left as it is.
TEST_P(Oferte, WithoutIdentifiersACopyIsRefusedWhereNoFileTellsWhatItHas) {
    const struct {
        int DuplicatedInOffer; // gets code 3, which the copy deletes from the offer
        int DeletedInCopy;     // after it was saved over the offer
        int MayBe;             // the code of the copy's duplicate, if it isn't the one with code 5
    } cases[] = {{1, 2, 3}, {2, 1, 1}};
    // In the first case the offer's deleted duplicate is of the same window as the copy's, so it
    // may be 3 or 5. In the second the copy deletes the original, so what is left may be the
    // original with 1 or the duplicate with 5.
    for (const auto& [duplicatedInOffer, deletedInCopy, mayBe] : cases) {
        SCOPED_TRACE(mayBe);
        const auto drawn = NewOrder(engine);
        AddFixedWindow(*drawn);
        AddArchedWindow(*drawn, 1000, 1400, 300).FDateCreare.Data = TDateTime::Now() - 2;
        drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        const QString id = Register(*drawn); // codes 1 and 2
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto copy = stored(), offer = stored();
        Duplicate(*offer, duplicatedInOffer);
        ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
        functii.TreceOfertaInProductie(table, id);

        const auto saveOverTheOffer = [&] {
            StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
            return SaveOldCopyOverItsOffer(*copy);
        };
        // The copy numbers these 3 and 4. Code 3 is printed for the offer's duplicate, so they get
        // 4 and 5, as the first overwriting shows.
        AddTwoLeaves(*copy).FDateCreare.Data = TDateTime::Now() - 1;
        Duplicate(*copy);
        EXPECT_EQ(saveOverTheOffer(), rscoOK) << Log();
        const std::map<QString, int> codes{{u"1"_s, 1}, {u"2"_s, 2}, {u"3"_s, 4}, {u"4"_s, 5}};
        EXPECT_EQ(ElementCodes(*stored()), codes);

        // Numbering the copy again after this closes the gap, so its codes no longer say which of
        // its elements was deleted.
        copy->StergeFereastra(deletedInCopy);
        EXPECT_EQ(saveOverTheOffer(), rscoNedefinit);
        // The refusal must name its reason, that the codes can't be told for certain, because the
        // user has to do something about it.
        EXPECT_TRUE(engine.Log.join(u'|').contains(engine.RS()->rsOfertaEsteInProductieCoduriNesigure)) << Log();
        EXPECT_EQ(ElementCodes(*stored()), codes);
    }
}

// The offer had a duplicate with code 2 that is printed, and the copy has one with code 2 as well.
// The sizes don't agree, so the code is no proof that it's the same one.
TEST_P(Oferte, WithoutIdentifiersACopyIsRefusedWhereItsSizesSpeakAgainstItsCodes) {
    for (const bool isNewSinceThen : {false, true}) { // the copy's duplicate, since the copy was saved over the offer
        SCOPED_TRACE(isNewSinceThen);
        const QString id = RegisterFixedWindow();
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto copy = stored(), offer = stored();
        Duplicate(*offer); // code 2, which the copy deletes from the offer
        ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
        functii.TreceOfertaInProductie(table, id);

        // Two ways to the same doubt: the copy gets its duplicate before the first overwriting or
        // only after it. In the second way the window that is made wider here is the original
        // itself.
        if (!isNewSinceThen) Duplicate(*copy);
        TFereastraUsa& last = *copy->ListaToateFerUsi().back();
        last.SetTotalWidth(last.TotalWidth() + 70);
        functii.GenereazaCodUnicElement(*copy, true);
        // This time the copy still has its identifiers, so the duplicate is known to be another
        // one than the printed 2 and gets 3. The refusal comes further down, when they are gone.
        EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
        const std::map<QString, int> codes = ElementCodes(*stored());
        EXPECT_EQ(codes, isNewSinceThen ? (std::map<QString, int>{{u"1"_s, 1}})
                                        : (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 3}}));

        StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
        if (isNewSinceThen) Duplicate(*copy); // code 2 in the copy
        // What was clear with identifiers no longer is. Nothing is stored, and the offer keeps the
        // codes from the first overwriting.
        EXPECT_EQ(SaveOldCopyOverItsOffer(*copy), rscoNedefinit);
        EXPECT_EQ(ElementCodes(*stored()), codes);
    }
}

TEST_P(Oferte, WithoutIdentifiersACopyIsRefusedWhenWhatMovedItsCodesIsGone) {
    const auto drawn = NewOrder(engine);
    AddFixedWindow(*drawn);
    AddTwoLeaves(*drawn).FDateCreare.Data = TDateTime::Now() - 1;
    drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
    const QString id = Register(*drawn); // codes 1 and 2
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored();
    StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
    functii.TreceOfertaInProductie(table, id);

    copy->FIDUnicOferta = u"elsewhere"_s; // where it may be numbered anew
    // The second piece takes 2 and pushes the window with two leaves from 2 to 3. Then the first
    // window is deleted, and with it the reason for the 3.
    copy->FereastraUsaDupaPozitie(1)->SetNrBucati(2);
    functii.GenereazaCodUnicElement(*copy, true);
    copy->StergeFereastra(1);
    // The one window left has 3, while the offer has it as 2. No element in the copy explains the
    // difference, so it can't be told from a code that was given to something else.
    EXPECT_EQ(ElementCodes(*copy), (std::map<QString, int>{{u"1"_s, 3}}));
    copy->FIDUnicOferta = id;
    EXPECT_EQ(SaveOldCopyOverItsOffer(*copy), rscoNedefinit);
}

TEST_P(Oferte, WithoutIdentifiersAPanelCanBeReplacedByItsDuplicate) {
    const auto drawn = NewOrder(engine);
    AddFixedWindow(*drawn);
    TPanou& panel = AddPanelOfTwo(*drawn);
    // Each member gets a creation time of its own, derived from its position, so that the two
    // windows of the panel can't be mixed up.
    for (TFereastraUsa* member : panel.ListaFerUsi()) member->FDateCreare.Data = TDateTime::Now() - member->Pozitie();
    drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
    const QString id = Register(*drawn); // code 1, codes 2 to 4
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored();
    functii.TreceOfertaInProductie(table, id);
    // The duplicate takes 5 to 7 behind the original's 2 to 4, and the original is deleted. The
    // offer then has a panel that looks the same at the same position.
    Duplicate(*copy, 2);
    copy->StergePanou(2);
    EXPECT_EQ(SaveOldCopyOverItsOffer(*copy), rscoOK) << Log();
    std::vector<int> codes;
    for (const auto& [element, code] : ElementCodes(*stored())) codes.push_back(code);
    // Sorted by key: the window with 1, the connecting profile with 7, then the members with 5 and
    // 6. None of the printed 2 to 4 may be used, since those labels belong to the panel that was
    // deleted.
    EXPECT_EQ(codes, (std::vector{1, 7, 5, 6}));
}

TEST_P(Oferte, WithoutIdentifiersADuplicateNeverTakesThePrintedCodeOfItsDeletedOriginal) {
    const struct {
        bool CopyHasAnother; // new window behind the duplicate
        bool IsPrinted;      // code 2, which the copy deletes from the offer
        bool IsRefused;
    } cases[] = {{false, false, false}, {false, true, true}, {true, false, true}};
    // The three cases vary what else could explain the codes. Only where nothing else competes for
    // them may the copy be saved after its original was deleted.
    for (const auto& [copyHasAnother, isPrinted, isRefused] : cases) {
        SCOPED_TRACE(testing::Message() << copyHasAnother << isPrinted);
        const QString id = RegisterFixedWindow();
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto copy = stored();
        // The moment of passing decides whether the offer's second window, code 2, is printed.
        // Passed before, the order has code 1 only; passed after, it has 1 and 2.
        if (!isPrinted) functii.TreceOfertaInProductie(table, id);
        const auto offer = stored();
        AddTwoLeaves(*offer).FDateCreare.Data = TDateTime::Now() - 1;
        ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
        if (isPrinted) functii.TreceOfertaInProductie(table, id);

        const auto saveOverTheOffer = [&] {
            StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
            return SaveOldCopyOverItsOffer(*copy);
        };
        Duplicate(*copy); // code 2 in the copy
        if (copyHasAnother) AddArchedWindow(*copy, 1000, 1400, 300).FDateCreare.Data = TDateTime::Now() - 2;
        EXPECT_EQ(saveOverTheOffer(), rscoOK) << Log();
        // In each case the offer's second window has used 2, printed or not, so the copy's
        // duplicate is stored with 3.
        EXPECT_EQ(ElementCodes(*stored())[u"2"_s], 3);
        // The duplicate moves to position 1 and looks just like the original with the printed code
        // 1.
        copy->StergeFereastra(1);
        EXPECT_EQ(saveOverTheOffer(), isRefused ? rscoNedefinit : rscoOK) << Log();
        // Saved, the offer has the duplicate alone, at position 1 with its own 3. Refused, the
        // offer is unchanged and still has it at position 2. In neither case does it get 1.
        EXPECT_EQ(ElementCodes(*stored())[isRefused ? u"2"_s : u"1"_s], 3);
    }
}

// Like the cases above, but the offer is edited between two overwritings. The copy therefore meets
// an offer that is neither what it was opened from nor what it was last saved as.
TEST_P(Oferte, WithoutIdentifiersElementsAreFoundAfterTheOfferWasEditedInProduction) {
    using Change = std::function<void(TComandaCFU&)>;
    const auto duplicateFirst = [](TComandaCFU& order) { Duplicate(order); };
    const auto add = [](TComandaCFU& order) { AddFixedWindow(order).FDateCreare.Data = TDateTime::Now() - 2; };
    const auto addAnother = [](TComandaCFU& order) { AddTwoLeaves(order).FDateCreare.Data = TDateTime::Now() - 1; };
    const auto removeFirst = [](TComandaCFU& order) { order.StergeFereastra(1); };
    const auto removeSecond = [](TComandaCFU& order) { order.StergeFereastra(2); };
    const auto removePanel = [](TComandaCFU& order) { order.StergePanou(4); };
    const auto duplicatePanel = [](TComandaCFU& order) { Duplicate(order, 4); };
    const auto raisePanel = [](TComandaCFU& order) { order.PanouDupaPozitie(4)->SetNrBucati(2); };
    const auto widenFirst = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(1)->SetTotalWidth(1500); };
    const auto widenSecond = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(2)->SetTotalWidth(1500); };
    const auto extendSecond = [](TComandaCFU& order) {
        AddAccessory(*order.FereastraUsaDupaPozitie(2)->FAccesorii, u"Cheie"_s, 1);
    };
    const auto raiseThird = [](TComandaCFU& order) { order.FereastraUsaDupaPozitie(3)->SetNrBucati(2); };
    const struct {
        const char* Name;
        std::vector<Change> InCopy; // before it is saved over the offer
        Change InOffer;             // then
        std::vector<Change> InCopyAgain;
        std::vector<int> Expected; // when it is saved over the offer again; empty when that is refused
    } cases[] = {
        {"a window was made wider", {removeSecond}, widenSecond, {}, {1, 3, 8, 4, 6}},
        {"a window was deleted, and got the size of the next",
         {widenSecond},
         removeFirst,
         {widenFirst},
         {1, 2, 3, 8, 4, 6}},
        {"a panel was deleted", {add, raisePanel}, removePanel, {}, {1, 2, 3, 8, 4, 6, 10}},
        {"the copy lost the original of a duplicate that it brought",
         {add, duplicatePanel},
         addAnother,
         {removePanel},
         {}},
        {"the copy's new duplicate may be a deleted one", {removeSecond, add}, addAnother, {duplicateFirst}, {}},
        {"more pieces moved a window behind a new accessory",
         {},
         addAnother,
         {extendSecond, raiseThird, removePanel},
         {}},
    };
    for (const auto& [name, inCopy, inOffer, inCopyAgain, expected] : cases) {
        SCOPED_TRACE(name);
        const auto drawn = NewOrder(engine);
        AddFixedWindow(*drawn);
        for (int i = 0; i < 2; ++i) Duplicate(*drawn);
        for (TFereastraUsa* member : AddPanelOfTwo(*drawn).ListaFerUsi())
            member->FDateCreare.Data = TDateTime::Now() - 3;
        drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        const QString id = Register(*drawn);
        const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
        const auto copy = stored();
        const auto changeOffer = [&](const Change& change) {
            const auto offer = stored();
            change(*offer);
            ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
            StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
        };
        const auto saveOverTheOffer = [&](const std::vector<Change>& changes) {
            // With the ID of an offer in production the codes could not be numbered anew. Under
            // another ID the copy is free to do so, as it would be in a database that doesn't know
            // the offer.
            copy->FIDUnicOferta = u"elsewhere"_s; // where it may be numbered anew
            for (const Change& change : changes) {
                change(*copy);
                functii.GenereazaCodUnicElement(*copy, true);
            }
            copy->FIDUnicOferta = id;
            copy->FIDElemente.clear();
            return SaveOverItsOffer(*copy);
        };
        // Done after the copy was opened, so the copy has the panel's old codes 4 to 6 while
        // production prints 4 to 9.
        changeOffer(raisePanel); // the panel's codes from 4 on move
        functii.TreceOfertaInProductie(table, id);
        // The first overwriting succeeds in each case. It sets the stage for the second, after the
        // offer was changed once more.
        EXPECT_EQ(saveOverTheOffer(inCopy), rscoOK) << Log();
        changeOffer(inOffer);
        EXPECT_EQ(saveOverTheOffer(inCopyAgain), expected.empty() ? rscoNedefinit : rscoOK) << Log();
        std::vector<int> codes;
        for (const auto& [element, code] : ElementCodes(*stored())) codes.push_back(code);
        // Codes are compared only where saving was expected to succeed; for a refusal the result
        // above is the whole check.
        if (!expected.empty()) {
            EXPECT_EQ(codes, expected);
        }
    }
}

TEST_P(Oferte, WithoutIdentifiersAccessoriesAreFoundWithTheirWindow) {
    const auto drawn = NewOrder(engine);
    AddShutter(*AddFixedWindow(*drawn, 1000, 1400).FAccesorii, 1000, 1400);
    // The duplicate brings its own shutter. Windows are numbered before accessories, so the
    // windows have 1 and 2 and the shutters 3 and 4.
    Duplicate(*drawn);
    drawn->FereastraUsaDupaPozitie(2)->SetTotalWidth(1200);
    drawn->Stocat().FDateOferta.DataCreare = TDateTime::Now();
    const QString id = Register(*drawn); // codes 1 and 2, codes 3 and 4
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto copy = stored(), offer = stored();
    offer->StergeFereastra(1);
    // The window that is left has 2, and its second piece would need 3, the code of a shutter. It
    // is numbered from the start: 1 and 2 for the window, 3 for its shutter.
    offer->FereastraUsaDupaPozitie(1)->SetNrBucati(2); // numbers anew
    ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    ASSERT_EQ(ElementCodes(*stored()), (std::map<QString, int>{{u"1"_s, 1}, {u"1.0"_s, 3}}));
    StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
    functii.TreceOfertaInProductie(table, id);
    EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
    // In the copy the window that is still in the offer stands at position 2 with its old code 2.
    // It gets the 1 and its shutter the 3 of production; the window that the offer deleted gets 4
    // and its shutter 5, although the copy has them as 1 and 3.
    EXPECT_EQ(ElementCodes(*stored()),
              (std::map<QString, int>{{u"1"_s, 4}, {u"1.0"_s, 5}, {u"2"_s, 1}, {u"2.0"_s, 3}}));
}

TEST_P(Oferte, ACopyFindsItsElementsInAnOfferThatLostItsIdentifiersAndWasNumberedAnew) {
    const QString id = Register(); // codes 1 and 2, code 3
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto raiseFirst = [&](int pieces) {
        const auto offer = stored();
        offer->FereastraUsaDupaPozitie(1)->SetNrBucati(pieces);
        ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    };
    // Three pieces take 1 to 3, so the second window moves from 3 to 4, and with four pieces below
    // to 5. The copy is opened between the two steps and has 4.
    raiseFirst(3);
    const auto copy = stored();
    // The identifiers are lost before the second step. Saving then gives the offer new ones, which
    // the copy doesn't have.
    StoreAsOlderReleases(*stored(), TDateLoc::NumeTabelOferte2DinOferte(table));
    raiseFirst(4);
    functii.TreceOfertaInProductie(table, id);
    EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
    // The second window is 4 in the copy and 5 in production, and 4 is now a piece of the first
    // window. It must be found as the same window and get 5.
    EXPECT_EQ(ElementCodes(*stored()), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 5}}));
}

TEST_P(Oferte, ACopyWithoutCodesTakesThoseOfItsOfferInProduction) {
    const auto copy = Draw();
    // Registering numbers the stored offer and not this object, so the copy that is saved over it
    // later has no codes at all.
    const QString id = Register(*copy);
    const auto stored = [&] { return functii.DeschideFisierDinListaOferte(table, id, false, tvcNu); };
    const auto addShutter = [](TComandaCFU& order) {
        AddShutter(*order.FereastraUsaDupaPozitie(2)->FAccesorii, 1400, 1400);
    };
    const auto offer = stored();
    addShutter(*offer);
    ASSERT_TRUE(functii.SalveazaComanda(*offer, {}, nullptr)) << Log();
    functii.TreceOfertaInProductie(table, id);
    // Added to the copy on its own, not taken from the offer: it looks the same but is another
    // shutter. The windows take the codes of production, 1 and 3, while the shutter can't have the
    // 4 that the offer's one used and gets 5.
    addShutter(*copy);
    EXPECT_EQ(SaveOverItsOffer(*copy), rscoOK) << Log();
    EXPECT_EQ(ElementCodes(*stored()), (std::map<QString, int>{{u"1"_s, 1}, {u"2"_s, 3}, {u"2.0"_s, 5}}));
}

TEST_P(Oferte, MarksAreWrittenAndReadBack) {
    const QString id = Register();
    // This object is opened once and never again. The checks below must read the marks from the
    // database, since the object knows nothing of the changes.
    const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
    ASSERT_TRUE(order) << Log();
    EXPECT_FALSE(functii.EsteComandaFermaSQL(*order));
    functii.MarcheazaComandaFerma(table, id);
    EXPECT_TRUE(functii.EsteComandaFermaSQL(*order)) << Log();
    functii.AnuleazaComandaFerma(table, id);
    EXPECT_FALSE(functii.EsteComandaFermaSQL(*order)) << Log();
    EXPECT_FALSE(functii.EsteAprobatTehnicSQL(*order));
    functii.AprobaTehnic(table, id);
    EXPECT_TRUE(functii.EsteAprobatTehnicSQL(*order)) << Log();
}

TEST_P(Oferte, ARefusedFirmOrderMarkOrCancellationSaysWhy) {
    const QString id = Register(), gone = TDateLoc::NumeTabelOferte(TDateTime::FromDate(1999, 1, 1));
    engine.DateLoc()->ucDL.Execute(u"DELETE FROM UsersList"_s);
    // Each user has one right only, in another column each, so a refusal can be traced to the
    // right that is lacking. The offers are all made "maria's" by the next statement.
    engine.DateLoc()->ucDL.Execute(u"INSERT INTO UsersList(UserName, R0, R16, R36) VALUES('maria', '', '', 'X'), "
                                   "('dan', 'X', '', ''), ('ari', '', 'X', '')"_s);
    engine.DateLoc()->ucDL.Execute(u"UPDATE %1 SET CreatDe='maria'"_s.arg(table));
    // Rights are kept in memory after they were read. Rows written by SQL have no effect until
    // they are read again.
    functii.IsUserRigthRefresh();
    // Runs a marking or cancelling as the given user. Both functions have the same parameters and
    // return the reason for a refusal, or an empty text when it was done.
    const auto as = [&](const QString& user, auto operation, const QString& offers, const QString& offer) {
        engine.VarNV()->sUserName = user;
        return (functii.*operation)(offers, offer);
    };
    constexpr auto mark = &TFunctiiNV::MarcheazaComandaFerma, cancel = &TFunctiiNV::AnuleazaComandaFerma;
    EXPECT_EQ(as(u"dan"_s, mark, table, id),
              u"Utilizatorul \"dan\" nu are dreptul de a modifica ofertele altui utilizator!"_s);
    // Marking an offer that is already marked is no error, so the second time gives no message
    // either.
    for (int time : {1, 2}) EXPECT_EQ(as(u"maria"_s, mark, table, id), QString()) << time;
    // "ari" gets past the check that stops "dan" at another user's offer, and is then stopped
    // because the offer is firm by now. The order of the checks decides which message he sees.
    EXPECT_EQ(as(u"ari"_s, mark, table, id),
              u"Utilizatorul \"ari\" nu are dreptul de a modifica ofertele marcate \"Comandă fermă\"!"_s);
    for (const auto operation : {mark, cancel}) {
        // There is no table for 1999. The message names the year of the table that was asked for,
        // and no database error may come through.
        EXPECT_EQ(as(u"maria"_s, operation, gone, id),
                  u"Oferta \"%1\" nu este găsită în lista de oferte pe anul 1999!"_s.arg(id));
        EXPECT_TRUE(as(u"maria"_s, operation, table, u"alta"_s).startsWith(u"Oferta \"alta\" nu este găsită"));
    }
    functii.TreceOfertaInProductie(table, id);
    EXPECT_EQ(as(u"maria"_s, cancel, table, id), u"Oferta \"%1\" este în lucru sau executată!"_s.arg(id));
}

TEST_P(Oferte, AnOfferInProductionKeepsItsMarksItsFileAndItsCodes) {
    const QString id = Register();
    functii.MarcheazaComandaFerma(table, id);
    // The same question before and after passing into production. Until then an offer may be
    // numbered anew, afterwards its codes are fixed.
    EXPECT_TRUE(functii.CodUnicElementPoateFiResetat(id));
    functii.TreceOfertaInProductie(table, id);
    EXPECT_FALSE(functii.CodUnicElementPoateFiResetat(id));
    const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
    // The call may run, but it must not have any effect once the offer is in production; the mark
    // is still there when it's read back.
    functii.AnuleazaComandaFerma(table, id);
    EXPECT_TRUE(functii.EsteComandaFermaSQL(*order));

    TSqlConnection& con = engine.DateLoc()->ucDL;
    con.Execute(u"DELETE FROM UsersList"_s);
    con.Execute(
        u"INSERT INTO UsersList(UserName, R2, R33, R41) VALUES('maria', 'X', 'X', 'X'), ('dan', 'X', 'X', '')"_s);
    functii.IsUserRigthRefresh();
    // Both users have the same rights except R41, which only "maria" has. That one difference
    // decides whether an offer in production may be saved.
    for (const QString& user : {u"maria"_s, u"dan"_s}) {
        engine.VarNV()->sUserName = user;
        EXPECT_EQ(functii.SalveazaComanda(*order, {}, nullptr), user == u"maria"_s) << Log();
    }
}

TEST_P(Oferte, RightsDecideWhoseOffersAUserMayChange) {
    TSqlConnection& con = engine.DateLoc()->ucDL;
    con.Execute(u"DELETE FROM UsersList"_s);
    // R2 alone lets "ari" change an offer of someone in another group. With R29 in addition
    // "maria" is limited to her own group G1, and without either "dan" may change only what he
    // made himself.
    con.Execute(u"INSERT INTO UsersList(UserName, Grupa, R2, R29) VALUES('maria', 'G1', 'X', 'X'), "
                "('dan', 'G1', '', ''), ('ari', 'G2', 'X', '')"_s);
    functii.IsUserRigthRefresh();
    const struct {
        QString User, Creator;
        bool ReadOnly;
    } cases[] = {
        {u"maria"_s, u"dan"_s, false},  {u"maria"_s, u"ari"_s, true}, // of another group, though his name is a part of hers
        {u"dan"_s, u"dan"_s, false},    {u"dan"_s, u"maria"_s, true}, {u"ari"_s, u"maria"_s, false},
        {u"nobody"_s, u"maria"_s, true}};
    for (const auto& c : cases) {
        engine.VarNV()->sUserName = c.User;
        // A user without a row in the list, the last case, has no rights and finds each offer of
        // others read-only.
        EXPECT_EQ(functii.OferteReadOnly(c.Creator), c.ReadOnly) << (c.User + u' ' + c.Creator).toStdString();
    }
}

TEST_P(OferteComune, OnlyOneOptimisesOnAStockUnlessHeIsIgnored) {
    TSqlConnection& con = engine.DateLoc()->ucDL;
    con.Execute(u"DELETE FROM UsersList"_s);
    con.Execute(u"INSERT INTO UsersList(UserName, R24) VALUES('maria', 'X'), ('dan', '')"_s);
    functii.IsUserRigthRefresh();
    const auto other = Connect(db, GetParam(), u"dan"_s);
    TFunctiiNV& dan = *(*other)->FunctiiNV();
    // The stored value ends with the user's name in brackets. The text behind the first bracket,
    // without its last character, is the name of whoever holds the stock.
    const auto holder = [&] {
        const QString text = Value(u"SELECT Valoare FROM Variabile WHERE Cod='SeOptimizeaza01'"_s).toString();
        return text.section(u'(', 1).chopped(1);
    };

    EXPECT_TRUE(functii.SePoateFolosiStoculDeOptimizare(1, {}, nullptr));
    EXPECT_EQ(holder(), u"maria"_s);
    // Another stock is a separate lock, so both can optimise at the same time. For the same stock
    // "dan" is refused at once, as there is no dialog through which he could choose to wait.
    EXPECT_TRUE(dan.SePoateFolosiStoculDeOptimizare(2, {}, nullptr));
    EXPECT_FALSE(dan.SePoateFolosiStoculDeOptimizare(1, {}, nullptr)); // there is nobody to ask

    std::vector<std::function<TModalResult()>> answers; // the last one first
    QStringList asked;
    // Replaces the dialog for the whole program. It notes each question, with a trace of whether
    // ignoring was offered, and takes the answer from the back of the list. When no answer is left
    // it aborts, so a question too many ends the call instead of repeating it for ever.
    TNVEngine::SetArataDialog([&](const QString& text, TMsgDlgType, TMsgDlgButtons buttons) {
        asked << text.section(u'(', 1) + (buttons.Contains(mbIgnore) ? u" Ignore"_s : u""_s);
        if (answers.empty()) return TModalResult(mrAbort);
        const auto answer = answers.back();
        answers.pop_back();
        return answer();
    });
    // The replacement refers to local variables. It has to be removed however the test ends, or
    // the next dialog anywhere would use variables that are gone.
    const auto noDialog = qScopeGuard([] { TNVEngine::SetArataDialog({}); });
    const QString question = u"%1) este în optimizare. Încercați să intrați din nou?"_s;
    for (TNVEngine* each : {&engine, other->get()}) each->SetLogShowMessage(false);
    // The last entry comes first: "dan" tries again, is told a second time that "maria" holds the
    // stock, and only during the second answer does she let it go. Hence two questions and then
    // success.
    answers = {[&] {
                   functii.ReseteazaVariabilaSeOptimizeazaXX(1); // maria is done meanwhile
                   return mrRetry;
               },
               [] { return mrRetry; }};
    EXPECT_TRUE(dan.SePoateFolosiStoculDeOptimizare(1, {}, nullptr));
    EXPECT_EQ(asked, (QStringList{question.arg(u"maria"_s), question.arg(u"maria"_s)}));
    EXPECT_EQ(holder(), u"dan"_s);

    asked.clear();
    // "maria" has R24 and is offered to ignore the other user, which "dan" wasn't. Her first call
    // ignores and succeeds, the second aborts and fails.
    answers = {[] { return mrAbort; }, [] { return mrIgnore; }};
    EXPECT_TRUE(functii.SePoateFolosiStoculDeOptimizare(1, {}, nullptr));
    EXPECT_FALSE(functii.SePoateFolosiStoculDeOptimizare(1, {}, nullptr));
    EXPECT_EQ(asked.value(0), question.arg(u"dan"_s) + u" Ignore"_s);
    // Ignoring the holder doesn't make her the holder. "dan" still has the stock.
    EXPECT_EQ(holder(), u"dan"_s);

    // With the stock's table only the bars count that both need.
    engine.DateLoc()->SeteazaTabel_StocProfile(1);
    TDataSet& stock = engine.DateLoc()->utStocProfile;
    stock.SetActive(true);
    TListaProfile frames, sashes;
    frames.Cod = u"T60"_s, frames.Culoare.Baza = u"Alb"_s;
    sashes.Cod = u"C60"_s, sashes.Culoare.Baza = u"Alb"_s;
    functii.AddProfilInStocOpti(stock, {{}, frames.Cod, frames.Culoare, {}, {}, 4, 6000, true});
    // Puts the last use of all bars this many minutes back and provides one answer, which aborts.
    // A call that succeeds afterwards either asked nobody or would have failed.
    const auto usedBefore = [&](int minutes) {
        con.Execute(u"UPDATE %1 SET OptiTime=Now() - INTERVAL '%2' MINUTE"_s.arg(TDateLoc::NumeTabelStocProfile(1))
                        .arg(minutes));
        answers = {[] { return mrAbort; }};
    };
    usedBefore(3);
    // Three minutes ago is long enough for the bars to be free again, one minute isn't. The limit
    // lies between the two.
    EXPECT_TRUE(functii.SePoateFolosiStoculDeOptimizare(1, {frames}, &stock));
    usedBefore(1);
    // The stock has bars of "T60" only, so a list that needs "C60" collides with nobody. With
    // "T60" in the list as well the whole request is refused.
    EXPECT_TRUE(functii.SePoateFolosiStoculDeOptimizare(1, {sashes}, &stock));
    EXPECT_FALSE(functii.SePoateFolosiStoculDeOptimizare(1, {sashes, frames}, &stock));
    // The same bars as before, still used a minute ago, but this list says that such use is to be
    // ignored.
    frames.Setari.IgnoraMsgFolosit = true;
    EXPECT_TRUE(functii.SePoateFolosiStoculDeOptimizare(1, {frames}, &stock));
}

TEST_P(OferteComune, OfTwoWhoAskForTheSameBarsAtOnceOneGetsThem) {
    engine.DateLoc()->SeteazaTabel_StocProfile(1);
    engine.DateLoc()->utStocProfile.SetActive(true);
    TListaProfile frames, sashes;
    frames.Cod = u"T60"_s, frames.Culoare.Baza = u"Alb"_s;
    sashes.Cod = u"C60"_s, sashes.Culoare.Baza = u"Alb"_s;
    for (const TListaProfile& list : {frames, sashes})
        functii.AddProfilInStocOpti(engine.DateLoc()->utStocProfile,
                                    {{}, list.Cod, list.Culoare, {}, {}, 4, 6000, true});
    constexpr int rounds = 10;
    // Keeps both threads in step. Each of them must pass it equally often, or the other one waits
    // for ever.
    std::barrier together(2);
    const auto compete = [&](TNVEngine& who, const std::vector<TListaProfile>& lists) {
        std::vector<bool> got;
        for (int round = 0; round < rounds; round++) {
            // The first wait starts both requests together. The second holds back the release
            // until both have their answers; otherwise one could free the bars before the other
            // had asked, and both would get them.
            together.arrive_and_wait();
            got.push_back(who.FunctiiNV()->SePoateFolosiStoculDeOptimizare(1, lists, &who.DateLoc()->utStocProfile));
            together.arrive_and_wait();
            who.DateLoc()->ucDL.Execute(u"UPDATE %1 SET OptiTime=NULL"_s.arg(TDateLoc::NumeTabelStocProfile(1)));
        }
        return got;
    };
    auto other = std::async(std::launch::async, [&] {
        // The second user's connection is made in the thread that uses it, because Qt allows a
        // database connection to be used only in the thread that created it.
        const auto dan = Connect(db, GetParam(), u"dan"_s);
        (*dan)->DateLoc()->SeteazaTabel_StocProfile(1);
        // "dan" asks for two profiles, "maria" for one of them. They compete only for the one they
        // share, so a lock that counts whole requests as different would let both through.
        return compete(**dan, {sashes, frames});
    });
    const std::vector<bool> maria = compete(engine, {frames}), dan = other.get();
    // Exactly one of the two in each round. Both or neither would make the values equal.
    for (int round = 0; round < rounds; round++) EXPECT_NE(maria[round], dan[round]) << round;
}

TEST_P(OferteComune, TwoWhoTakeOneOptimisationBackGiveItsBarsBackOnce) {
    constexpr int rounds = 10;
    TDateLoc& own = *engine.DateLoc();
    // Each optimisation took three whole bars of 6 m. The same list serves for all ten, since only
    // the number of the optimisation decides whether something is given back.
    std::vector<TListaProfile> lists(1);
    lists[0].Cod = u"T60"_s;
    lists[0].Opti.resize(3);
    for (TOptimizat& bar : lists[0].Opti) bar.Lung = 6000, bar.Bara = true;
    for (int number = 1; number <= rounds; ++number)
        own.ucDL.Execute(u"INSERT INTO %1 (NrOpti) VALUES (%2)"_s.arg(own.FsNumeTabelOptimizari).arg(number));
    own.SeteazaTabel_StocProfile(1);
    own.ucDL.Execute(u"INSERT INTO %1 (Cod, Lung, Bara, NrBucati) VALUES ('T60', 6000, 'X', 7)"_s.arg(
        TDateLoc::NumeTabelStocProfile(1)));
    std::barrier together(2);
    const auto takeBack = [&](TNVEngine& who) {
        who.DateLoc()->SeteazaTabel_StocProfile(1);
        TDataSet& stock = who.DateLoc()->utStocProfile;
        stock.Open();
        for (int number = 1; number <= rounds; ++number) {
            // Both begin to take the same optimisation back at the same moment. The one who comes
            // second must find that it's gone and give nothing.
            together.arrive_and_wait();
            who.FunctiiNV()->StergeCompletOptimizarea(number, 0, lists, &stock, nullptr, 1, 0, {});
        }
    };
    auto other = std::async(std::launch::async, [&] { takeBack(**Connect(db, GetParam(), u"dan"_s)); });
    takeBack(engine);
    other.get();
    // 7 bars at the start and 3 for each of the 10 optimisations make 37. Given back twice each it
    // would be 67, and with lost updates it would be less.
    EXPECT_EQ(Value(u"SELECT SUM(NrBucati) FROM "_s + TDateLoc::NumeTabelStocProfile(1)).toInt(), 7 + 3 * rounds);
}

TEST_P(OferteComune, SavingReplacesTheElementRows) {
    const auto order = functii.DeschideFisierDinListaOferte(table, Register(), true, tvcNu);
    ASSERT_TRUE(order) << Log();
    // Two pieces of one member, so that counting pieces instead of elements would show in the
    // numbers below.
    AddPanelOfTwo(*order).FereastraUsa(0)->SetNrBucati(2);
    const auto count = [&](TTipElement kind) {
        return Value(u"SELECT COUNT(*) FROM %1 WHERE Tip=%2"_s.arg(TDateLoc::NumeTabelElemente(order->FDataTabelOferta))
                         .arg(kind))
            .toInt();
    };
    // Saved twice with the same expectation: rows that were added and not replaced would double in
    // the second round. The two drawn windows and the two members of the panel make four windows.
    for (int time = 0; time < 2; time++) {
        ASSERT_TRUE(functii.SalveazaComanda(*order, {}, nullptr)) << Log();
        EXPECT_EQ(count(telmFereastra), 4);
        EXPECT_EQ(count(telmPanou), 1);
        EXPECT_EQ(count(telmPrLeg), 1);
        EXPECT_EQ(Value(u"SELECT NrBucTotalElement FROM %1 WHERE Tip=%2"_s
                            .arg(TDateLoc::NumeTabelElemente(order->FDataTabelOferta))
                            .arg(telmPrLeg))
                      .toInt(),
                  1); // whatever the member that delivers it
    }
}

TEST_P(OferteComune, ConsumptionRowsAreStoredPerPieceAndLabourApart) {
    const auto order = functii.DeschideFisierDinListaOferte(table, Register(), true, tvcNu);
    ASSERT_TRUE(order) << Log();
    TDataSet& rows = *order->FConsumElement;
    // The first row is material for two pieces, the second one only labour: five minutes and no
    // pieces. Both have the quantity 9, so the second one shows what happens when there is nothing
    // to divide by.
    for (const auto& [pieces, minutes] : {std::pair(2, 0), {0, 5}}) {
        rows.Append();
        rows.FieldByName(u"NrBucTotalElement"_s).SetAsInteger(pieces);
        rows.FieldByName(u"MinuteNormareTotal"_s).SetAsFloat(minutes);
        rows.FieldByName(u"Cantitate"_s).SetAsFloat(9);
        rows.FieldByName(u"Cod_Mag_Initial2"_s).SetAsString(u"A%1"_s.arg(pieces));
        rows.Post();
    }
    // The second call must replace what the first one stored; the counts below would otherwise be
    // twice as high.
    for (int time = 0; time < 2; time++) functii.SalveazaInDateLocConsumElement(*order);
    const QString labour = TDateLoc::NumeTabelConsumElement(order->FDataTabelOferta);
    const QString all = TDateLoc::NumeTabelConsumElementComplet(order->FDataTabelOferta);
    // One row, and it's the one with the code "A0", so only labour is in this table. The other
    // table has both rows.
    EXPECT_EQ(Value(u"SELECT CONCAT(COUNT(*), MAX(Cod_Mag)) FROM "_s + labour).toString(), u"1A0"_s);
    EXPECT_EQ(Value(u"SELECT COUNT(*) FROM "_s + all).toInt(), 2);
    // 9 for two pieces is stored as 4.5 for each. The row without pieces adds 0 and causes no
    // division by zero.
    EXPECT_EQ(Value(u"SELECT SUM(Cantitate) FROM "_s + all).toDouble(), 4.5);
}

TEST_P(Oferte, ClosingDeletesOnlyAnOfferThatWasNeverSaved) {
    const QString saved = Register(), never = NewOffer().IDUnicOferta, other = NewOffer().IDUnicOferta;
    const auto order = functii.DeschideFisierDinListaOferte(table, saved, true, tvcNu);
    // The same object is closed twice, first under the ID of a saved offer and then under that of
    // one that was never saved. Only the second may be deleted from the list.
    functii.InchideCFU(order.get());
    order->FIDUnicOferta = never;
    functii.InchideCFU(order.get());
    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(never), QString());
    // The third offer was never saved either, but nobody closed it. It may be open elsewhere and
    // has to stay.
    for (const QString& id : {saved, other}) EXPECT_EQ(functii.OfertaEsteInListaDeOferte(id), table);
}

TEST_P(Oferte, ExtraFieldsAreCopiedOrWorkedOutForTheOrder) {
    TSqlConnection& con = engine.DateLoc()->ucDL;
    TDataSet& fields = engine.DateLoc()->utCampuriSupOfCom;
    fields.SetActive(true);
    // "Dealer" is a column of the program.
    for (const auto& [name, options, length] : {std::tuple(u"Santier"_s, u""_s, u"20"_s),
                                                {u"Descriere"_s, u""_s, u"300"_s},
                                                {u"Optiuni"_s, u"Z,A,M"_s, u"20"_s},
                                                {u"Dealer"_s, u"Z,A"_s, u"20"_s}}) {
        // Each field is text, is visible in offers and orders and is to be copied into the order.
        // The two with a list of options take their value from what was selected in the offer.
        fields.Append();
        for (const auto& [field, value] :
             std::initializer_list<std::pair<QString, QString>>{{u"Nume"_s, name},
                                                                {u"Tip"_s, u"String"_s},
                                                                {u"Lungime"_s, length},
                                                                {u"ListaOptiuniSel"_s, options},
                                                                {u"VizibilInOferte"_s, u"X"_s},
                                                                {u"VizibilInComenzi"_s, u"X"_s},
                                                                {u"SeCopiazaDinOferteInCom"_s, u"X"_s}})
            fields.FieldByName(field).SetAsString(value);
        fields.Post();
    }
    // Adds the columns to the tables that exist. It must run before the offer is registered, and
    // has to cope with "Dealer", which is there already.
    engine.DateLoc()->ActualizeazaToateTabeleleCuCampuriSupOfCom(true);
    const QString id = Register();
    TSqlQuery list(&con); // of more years than there are tables
    // The query reaches back 60 months. Years without a table must be left out and must not make
    // the statement fail.
    engine.DateLoc()->SeteazaSQLQueryOferteX(list, TDateTime::Now(), {}, TDateTime::Now().AddMonths(-60), {});
    const auto order = functii.DeschideFisierDinListaOferte(table, id, true, tvcNu);
    // "B" isn't among the options of any field. It has to be dropped, and what remains is written
    // in alphabetical order: "A, Z".
    order->FOptiuniSel.SetText(u"Z\nB\nA"_s);
    ASSERT_TRUE(functii.SalveazaComanda(*order, {}, nullptr)) << Log();
    // 300 characters, the full length of the field. The letter takes two bytes in UTF-8, so a
    // limit counted in bytes would cut the text.
    const QString description(300, u'ș');
    // Written by SQL, so only the row has these values and not the file. Copying must therefore
    // take them from the row, while "vechi" has to give way to the options worked out from the
    // file.
    con.Execute(u"UPDATE "_s + table + u" SET Santier='Iasi', Optiuni='vechi', Descriere=:D"_s, {u"D"_s, description});
    ASSERT_TRUE(functii.DubleazaOfertaDupaID(TDateTime::Now().Year(), id)) << Log();
    for (const QString& column : {u"Santier"_s, u"Descriere"_s})
        EXPECT_EQ(Value(u"SELECT COUNT(*) FROM %2 WHERE %1<>''"_s.arg(column, table)).toInt(), 2) << qPrintable(column);
    // The order has the copied values and the selected options. If the options were copied too,
    // the order would say "vechi".
    ASSERT_EQ(functii.TreceOfertaInProductie(table, id).size(), 1u) << Log();
    EXPECT_EQ(Value(u"SELECT Santier FROM Comenzi"_s).toString(), u"Iasi"_s);
    EXPECT_EQ(Value(u"SELECT Descriere FROM Comenzi"_s).toString(), description);
    EXPECT_EQ(Value(u"SELECT Optiuni FROM Comenzi"_s).toString(), u"A, Z"_s);
}

// A bar of 6 m gave 2 m to offer 7 and 1 m to offer 8; the other 3 m went back to the stock.
TEST_P(Oferte, AnOptimisationGivesEachOfferItsShareAndCanBeUndone) {
    TListaProfile list;
    list.Cod = u"T60"_s;
    list.Culoare.Baza = u"Alb"_s;
    TOptimizat& bar = list.Opti.emplace_back();
    bar.Lung = 6000, bar.LungRamas = 3000, bar.Bara = bar.swCeARamasEsteRest = true;
    for (const auto& [offer, length] : {std::pair(7, 2000), {8, 1000}}) {
        bar.Profile.emplace_back().CodUnicOferta = offer;
        bar.Profile.back().LungTaiere = length;
    }
    TDateLoc& db = *engine.DateLoc();
    // The second optimisation is for offer 77 only. It has the same plan, so if 7 were found
    // inside 77, offer 7 would be given its share twice.
    for (const int number : {1, 2})
        db.ucDL.Execute(
            u"INSERT INTO "_s + db.FsNumeTabelOptimizari + u"(NrOpti, CoduriUniceOferta, Opti) VALUES(:N, :C, :O)"_s,
            {u"N"_s, number, u"C"_s, number == 1 ? u"|7|8|"_s : u"|77|"_s, u"O"_s, ScrieListaProfileInStream({list})});

    TKSClientDataSet rows;
    for (const QString& text : {u"CodSimplu"_s, u"Culoare"_s}) rows.FieldDefs().Add(text, ftWideString, 20);
    rows.FieldDefs().Add(u"Cantitate"_s, ftFloat);
    rows.CreateDataSet();
    // Offer 7 has 4 m of "T60" in two rows, and one row of another profile.
    for (const auto& [code, metres] : {std::pair(u"T60"_s, 1), {u"T60"_s, 3}, {u"C60"_s, 5}}) {
        rows.Append();
        rows.Fields(0).SetAsString(code), rows.Fields(1).SetAsString(u"Alb"_s), rows.Fields(2).SetAsFloat(metres);
        rows.Post();
    }
    functii.AjusteazaConsumCuOptimizariFinale_ResturiIncluse(rows, 7, nullptr, nullptr, nullptr, {});
    std::vector<double> metres;
    for (rows.First(); !rows.Eof(); rows.Next()) metres.push_back(rows.Fields(2).AsFloat());
    // Of the 6 m, 3 m went back, and offer 7 has 2000 of the 3000 mm that were cut, so its share
    // is 2 m. That is half of the 4 m booked, so 1 and 3 become 0.5 and 1.5. The other profile is
    // in no plan and keeps its 5.
    EXPECT_EQ(metres, (std::vector<double>{0.5, 1.5, 5}));

    // Pieces that the machine left out.
    const auto booked = [&](int offer) {
        for (const int row : {1, 2}) {
            rows.SetRecNo(row);
            rows.Edit();
            rows.Fields(2).SetAsFloat(1);
            rows.Post();
        }
        functii.AjusteazaConsumCuOptimizariFinale_ResturiIncluse(rows, offer, nullptr, nullptr, nullptr, {});
        rows.SetRecNo(1);
        return 2 * rows.Fields(2).AsFloat();
    };
    // Replaces the stored plan of that number. This time the plan is written as an archive, while
    // the ones above were stored as they are; both forms have to be read.
    const auto store = [&](int number, const QString& offers, const TListaProfile& plan, const QString& second) {
        db.ucDL.Execute(u"DELETE FROM %1 WHERE NrOpti=%2"_s.arg(db.FsNumeTabelOptimizari).arg(number));
        db.ucDL.Execute(u"INSERT INTO %1 (NrOpti, CoduriUniceOferta, OptiPrExOpti, Opti) VALUES (:N, :C, :S, :O)"_s.arg(
                            db.FsNumeTabelOptimizari),
                        {u"N"_s, number, u"C"_s, offers, u"S"_s, second, u"O"_s,
                         ArhiveazaStreamZip(ScrieListaProfileInStream({plan}))});
    };
    const auto piece = [](std::vector<TDeOptimizat>& pieces, int offer, int length, bool keepsPlace = false) {
        pieces.emplace_back().CodUnicOferta = offer;
        pieces.back().LungTaiere = length;
        pieces.back().ExDebInOpti = keepsPlace;
    };
    // The same bar without a remnant that goes back, so all 6 m of it have to be borne by the
    // offers.
    TListaProfile whole = list;
    whole.Opti[0].swCeARamasEsteRest = false;
    whole.Opti[0].Profile.clear();
    // The piece of offer 8 was left out but keeps its place in the bar, and is therefore in both
    // lists. Whatever the shares are, they must add up to the bar's 6 m, neither losing the piece
    // nor counting it twice.
    piece(whole.Opti[0].Profile, 7, 2200), piece(whole.Opti[0].Profile, 8, 800, true);
    whole.ExOpti = {whole.Opti[0].Profile[1]};
    store(1, u"|7|8|"_s, whole, {});
    EXPECT_NEAR(booked(7) + booked(8), 6, 1e-9);
    // Offer 8 has another piece, which a second optimisation cuts from a bar of its own.
    whole.Opti[0].Profile.clear(), whole.ExOpti.clear();
    piece(whole.Opti[0].Profile, 7, 2250), piece(whole.Opti[0].Profile, 8, 750), piece(whole.ExOpti, 8, 1500);
    TListaProfile later = whole;
    // The piece that was left out becomes the only one on the bar of the later plan, and that plan
    // has nothing left out itself.
    later.Opti[0].Profile = std::exchange(later.ExOpti, {});
    store(1, u"|7|8|"_s, whole, {});
    store(3, u"|8|"_s, later, u"X"_s);
    // 2250 of 3000 mm on the first bar is three quarters of 6 m, so 4.5 m for offer 7. Offer 8 has
    // the other 1.5 m and the whole bar of the second optimisation, 7.5 m together.
    EXPECT_NEAR(booked(7), 4.5, 1e-9);
    EXPECT_NEAR(booked(8), 7.5, 1e-9);
    // The first plan again, with its remnant, as the part about taking it back needs it.
    store(1, u"|7|8|"_s, list, {});

    db.SeteazaTabel_StocProfile(1);
    TDataSet& stock = db.utStocProfile;
    stock.SetActive(true);
    // Two remnants that agree in everything except their number. Only the one that came from this
    // optimisation may be taken out of the stock.
    for (const int remnant : {40, 41}) {
        functii.AddProfilInStocOpti(stock, {{}, list.Cod, list.Culoare, {}, {}, 1, 3000, false});
        stock.Edit();
        stock.FieldByName(u"IDRest"_s).SetAsInteger(remnant);
        stock.Post();
    }
    bar.IDRestRezultat = 41;
    // The list is passed twice, so two bars of 6 m come back.
    functii.StergeCompletOptimizarea(1, 1, {list, list}, &stock, nullptr, 1, 0, {});
    const QString ofStock = u" FROM "_s + TDateLoc::NumeTabelStocProfile(1);
    EXPECT_EQ(Value(u"SELECT NrBucati"_s + ofStock + u" WHERE Lung=6000 AND Bara='X'"_s).toInt(), 2);
    // Of 40 and 41 only 40 is left, and of the optimisations 1, 2 and 3 the last two, whose
    // numbers add up to 5.
    EXPECT_EQ(Value(u"SELECT SUM(IDRest)"_s + ofStock + u" WHERE Lung=3000"_s).toInt(), 40);
    EXPECT_EQ(Value(u"SELECT SUM(NrOpti) FROM "_s + db.FsNumeTabelOptimizari).toInt(), 5);
}

TEST_P(Oferte, AnUndoneOptimisationGivesBackWhatItTook) {
    TDateLoc& db = *engine.DateLoc();
    db.SeteazaTabel_StocProfile(1);
    TDataSet& stock = db.utStocProfile;
    stock.SetActive(true);
    TListaProfile list;
    list.Cod = u"T60"_s, list.SufixCod = u"S"_s, list.Culoare.Baza = u"Alb"_s;
    // Three rows of the same length and colour: a remnant with the suffix, a bar without it and a
    // bar with it. The bar that comes back fits only the third, and the other two have to keep
    // their 4.
    for (const auto& [suffix, bars] : {std::pair(u"S"_s, false), {u""_s, true}, {u"S"_s, true}})
        functii.AddProfilInStocOpti(stock, {{}, list.Cod, list.Culoare, suffix, {}, 4, 6000, bars});
    list.Opti.resize(2);
    // The optimisation took one whole bar and one remnant of 1.5 m. The remnant carries all that
    // is known of it, its number, age and place, so it can be put back as it was.
    TOptimizat &bar = list.Opti[0], &remnant = list.Opti[1];
    bar.Lung = 6000, bar.Bara = true;
    remnant.Lung = 1500, remnant.IDRestIntrat = 7, remnant.VechimeRestIntrat = 120;
    remnant.SertarRestIntrat = 3, remnant.CodCicluProdRestIntrat = 5, remnant.NrFisierCNCRestIntrat = 6;

    // Another user has taken one since the table was opened.
    db.ucDL.Execute(
        u"UPDATE %1 SET NrBucati=3 WHERE Bara='X' AND SufixCod='S'"_s.arg(TDateLoc::NumeTabelStocProfile(1)));
    // The row of the optimisation is what shows that it can still be taken back. After the first
    // round it's gone, so the second round must change nothing.
    db.ucDL.Execute(u"INSERT INTO %1 (NrOpti) VALUES (1)"_s.arg(db.FsNumeTabelOptimizari));
    // As it comes back from where it is stored. The second time there is nothing left to take back.
    for (int time = 0; time < 2; ++time)
        functii.StergeCompletOptimizarea(1, 1, CitesteListaProfileDinStream(ScrieListaProfileInStream({list})), &stock,
                                         nullptr, 1, 0, {});
    ASSERT_TRUE(stock.Locate(u"Bara;SufixCod"_s, {u"X"_s, u"S"_s}));
    // The open table still showed 4 while the database had 3. Adding to the database's value gives
    // 4; adding to the one in memory would give 5 and bring back the bar that the other user took.
    EXPECT_EQ(stock.FieldByName(u"NrBucati"_s).AsInteger(), 4);
    const auto value = [&](const QString& what, const QString& where) {
        return Value(u"SELECT "_s + what + u" FROM "_s + TDateLoc::NumeTabelStocProfile(1) + u" WHERE "_s + where)
            .toInt();
    };
    EXPECT_EQ(value(u"NrBucati"_s, u"Lung=6000 AND Bara=''"_s), 4);
    EXPECT_EQ(value(u"NrBucati"_s, u"Lung=6000 AND Bara='X' AND SufixCod=''"_s), 4);
    EXPECT_EQ(value(u"NrBucati"_s, u"Lung=6000 AND Bara='X' AND SufixCod='S'"_s), 4);
    // One row with all the values the remnant had before it was used. A count of 2 would mean that
    // the second round gave it back again.
    EXPECT_EQ(value(u"COUNT(*)"_s,
                    u"Lung=1500 AND NrBucati=1 AND Bara='' AND SufixCod='S' AND VechimeRest=120 AND "
                    "IDRest=7 AND SertarRest=3 AND CodCicluProdSertarRest=5 AND NrFisierCNCSertarRest=6"_s),
              1);
}

// The first optimisation leaves 2.5 m of a bar, and the second one is cut from that.
TEST_P(Oferte, AnOptimisationWhoseRemnantWasUsedIsTakenBackAfterTheOtherOne) {
    TDateLoc& db = *engine.DateLoc();
    db.SeteazaTabel_StocProfile(1);
    db.utStocProfile.SetActive(true);
    const QString stock = TDateLoc::NumeTabelStocProfile(1), plans = db.FsNumeTabelOptimizari;
    std::vector<TListaProfile> first(1), second(1);
    for (auto* lists : {&first, &second}) (*lists)[0].Cod = u"T60"_s, (*lists)[0].NrStoc = 1;
    // The bar of the first plan and the 2.5 m left of it, which the second plan uses. The cases
    // below connect the two by number or by their row in the stock.
    TOptimizat &bar = first[0].Opti.emplace_back(), &remnant = second[0].Opti.emplace_back();
    bar.Lung = 6000, bar.Bara = bar.swCeARamasEsteRest = true, remnant.Lung = 2500;
    const auto takeBack = [&](int number) {
        functii.StergeCompletOptimizarea(number, 1, number == 1 ? first : second, &db.utStocProfile, nullptr, 1, 0, {});
    };
    // The total length in the stock without remnants that are marked as used. It shows at once
    // whether something was given back twice or not at all.
    const auto inStock = [&] {
        return Value(u"SELECT COALESCE(SUM(Lung*NrBucati), 0) FROM %1 WHERE COALESCE(RestFolosit, '')=''"_s.arg(stock))
            .toInt();
    };

    const struct {
        const char* Case;
        bool ByHand, Scanned, HasNumber;
        bool Refused;
    } cases[] = {
        {"taken when the plan was stored", false, false, false, true},
        {"the same, with a number of its own", false, true, true, true},
        {"taken when the plan's label was scanned", true, true, true, true},
        {"still in the stock", true, false, true, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        // The cases share one database, so each starts with an empty stock and no plans. The
        // remnant's row in the second table is put in again for each of them.
        for (const QString& table : {stock, plans, u"ResturiOpti"_s}) db.ucDL.Execute(u"DELETE FROM "_s + table);
        engine.SetariNV()->Write_GestiuneManualaResturi(1, c.ByHand);
        // Without a number of its own the remnant is 0 in both plans, and 0 must not count as a
        // match. Then only the row in the stock, 70, connects them.
        bar.IDRestRezultat = remnant.IDRestIntrat = c.HasNumber ? 5 : 0;
        bar.ID_InStocRestRezultat = remnant.ID_InStoc = 70;
        db.ucDL.Execute(u"INSERT INTO ResturiOpti (IDRest, Cod, Lung) VALUES (5, 'T60', 2500)"_s);
        // In the last case the remnant's row is still in the stock, marked as used. In the others
        // it's gone, as the second plan took it.
        if (!c.Refused)
            db.ucDL.Execute(u"INSERT INTO %1 (ID, IDRest, Cod, Lung, NrBucati, RestFolosit) VALUES (70, 5, 'T60', "
                            "2500, 1, 'X')"_s.arg(stock));
        for (const int number : {1, 2})
            db.ucDL.Execute(u"INSERT INTO %1 (NrOpti, Opti, ResturiSterse) VALUES (:N, :O, :R)"_s.arg(plans),
                            {u"N"_s, number, u"O"_s, ScrieListaProfileInStream(number == 1 ? first : second), u"R"_s,
                             number == 2 && c.Scanned ? u"X"_s : u""_s});
        if (c.Refused) {
            // The bar can't come back whole while a piece of it is in another plan. The message
            // must name that plan, since it has to be taken back first.
            EXPECT_THAT([&] { takeBack(1); },
                        testing::ThrowsMessage<EMesajUtilizator>(testing::HasSubstr("optimizarea 2 (")));
            // The refusal must leave nothing half done. Then the second plan gives back its 2.5 m,
            // and the first one takes them out again and returns the bar of 6 m.
            EXPECT_EQ(inStock(), 0);
            takeBack(2);
            EXPECT_EQ(inStock(), 2500);
            takeBack(1);
        } else {
            takeBack(1);
            // The first plan was taken back first, and the remnant vanished with it. Even if the
            // second plan is now marked as having used it up, taking that back may not add 2.5 m
            // to the 6 m.
            db.ucDL.Execute(u"UPDATE %1 SET ResturiSterse='X'"_s.arg(plans)); // scanned although it is gone
            takeBack(2);
        }
        EXPECT_EQ(inStock(), 6000);
    }
}

// None of the remnants has come into the stock yet, so later plans may have used them.
TEST_P(Oferte, TakingAPlanBackReadsEachLaterOneOnce) {
    TDateLoc& db = *engine.DateLoc();
    db.SeteazaTabel_StocProfile(1);
    db.utStocProfile.SetActive(true);
    constexpr int Plans = 5, Remnants = 6; // of each plan
    std::vector<TListaProfile> first;
    for (int number = 1; number <= Plans; ++number) {
        TListaProfile list;
        for (int i = 0; i < Remnants; ++i) {
            TOptimizat& bar = list.Opti.emplace_back();
            bar.Lung = 6000, bar.Bara = bar.swCeARamasEsteRest = true;
            // Each plan gets a range of its own: 6 to 11 for the first, 12 to 17 for the second,
            // up to 35 for the fifth. No number appears in two plans, so all of them have to be
            // searched.
            bar.IDRestRezultat = Remnants * number + i;
        }
        if (number == 1) first = {list};
        db.ucDL.Execute(u"INSERT INTO %1 (NrOpti, Opti) VALUES (:N, :O)"_s.arg(db.FsNumeTabelOptimizari),
                        {u"N"_s, number, u"O"_s, ScrieListaProfileInStream({list})});
    }
    int read = 0;
    // Counts only the statements that load a single plan. Searching anew for each of the 6
    // remnants would give a multiple of the number of plans.
    db.ucDL.BeforeExecute = [&](const QString& sql) { read += sql.startsWith(u"SELECT Opti FROM"_s); };
    functii.StergeCompletOptimizarea(1, 1, first, &db.utStocProfile, nullptr, 1, 0, {});
    // The hook refers to a local counter and must not outlive it. It also keeps the checks below
    // out of the count.
    db.ucDL.BeforeExecute = {};
    EXPECT_EQ(read, Plans);
    EXPECT_EQ(Value(u"SELECT COUNT(*) FROM "_s + db.FsNumeTabelOptimizari).toInt(), Plans - 1);
}

// The server ends the session before each statement in turn, until the work is done before so many are met.
class OferteIntrerupte : public OferteComune {
protected:
    // All rows of the database, long values as a number; but not the codes drawn, which may be skipped.
    QHash<QString, QStringList> Stored() {
        // A picture of the database to compare before and after. It is read through a connection
        // of its own, which sees only what was really committed and isn't the one that gets ended.
        QHash<QString, QStringList> tables;
        TSqlQuery query(&admin);
        for (const QString& name : admin.GetTableNames()) {
            if (name.startsWith(u"Cod"_s, Qt::CaseInsensitive)) continue;
            query.Open(u"SELECT * FROM "_s + name);
            QStringList& rows = tables[name];
            for (; !query.Eof(); query.Next()) {
                QStringList row;
                for (int i = 0; i < query.FieldCount(); ++i) {
                    const QString value = query.Fields(i).AsString();
                    // The name of the column goes with each value, so a difference can be read
                    // from the message. Long values such as files are replaced by a hash to keep
                    // that message short.
                    row << query.Fields(i).FieldName() + u'=' +
                               (value.size() < 100 ? value : QString::number(qHash(value)));
                }
                rows << row.join(u' ');
            }
            // The servers promise no order without ORDER BY. Sorted, two pictures differ only if
            // the rows do.
            rows.sort();
            query.Close();
        }
        return tables;
    }
    // Ends a session from outside and waits until the server no longer lists it. The command
    // returns earlier than that, and the next statement could otherwise still get through on the
    // old session.
    void EndSession(qint64 id) {
        const bool mysql = GetParam() == u"MySQL"_s;
        const QString sessions = mysql ? u"information_schema.PROCESSLIST WHERE ID"_s : u"pg_stat_activity WHERE pid"_s;
        admin.Execute((mysql ? u"KILL %1"_s : u"SELECT pg_terminate_backend(%1)"_s).arg(id));
        TSqlQuery left(&admin);
        do left.Open(u"SELECT 1 FROM %1=%2"_s.arg(sessions).arg(id));
        while (!left.IsEmpty());
    }
    // "work" answers whether it succeeded with the offer; "check" looks at what a success has stored.
    void CutBeforeEachStatement(const std::function<bool(const QString&)>& work,
                                const std::function<void(const QString&)>& check) {
        db.Assign(admin);
        admin.Connect();
        int errors = 0;
        bool met = true;
        for (int cut = 1; met && !HasFailure(); ++cut) {
            SCOPED_TRACE(cut);
            // A new offer each time, as the one before may already be changed. It also needs a
            // working connection again after the session of the last round was ended.
            const QString id = Register();
            const auto before = Stored();
            // Asked in each round, since a connection that was made again has another number.
            const qint64 session =
                Value(GetParam() == u"MySQL"_s ? "SELECT CONNECTION_ID()" : "SELECT pg_backend_pid()").toLongLong();
            int statements = 0;
            // Set only after the offer and the picture exist, so that just the statements of the
            // work are counted.
            engine.DateLoc()->ucDL.BeforeExecute = [&](const QString&) {
                if (++statements == cut) EndSession(session);
            };
            bool good = false;
            try {
                // An error of the database is one of the expected ends and counts as "not done".
                // Other exceptions go through and fail the test.
                good = work(id);
            } catch (const EDatabaseError&) {
            }
            // Taken away before anything else is read, or the checks themselves would count as
            // statements and could be cut.
            engine.DateLoc()->ucDL.BeforeExecute = {};
            // False once the work needed fewer statements than this round would have let pass.
            // Then nothing was cut, and the loop ends after this complete run.
            met = statements >= cut;
            // Success is allowed even if the session was ended, for instance before the
            // transaction began, when it can be made again. Then the result must be complete.
            if (good) {
                check(id);
                continue;
            }
            ++errors;
            const auto after = Stored();
            // Each table has to be as it was before, not only those that the work is meant to
            // write.
            for (const auto& [name, rows] : after.asKeyValueRange())
                EXPECT_EQ(rows, before.value(name)) << name.toStdString();
        }
        // Guards the test itself: if the hook never met the transaction, each round would succeed
        // and nothing would have been proved.
        EXPECT_GT(errors, 8); // the statements of the transaction
    }
    TSqlConnection admin;
};
INSTANTIATE_TEST_SUITE_P(Servers, OferteIntrerupte, testing::Values(u"MySQL"_s, u"PostgreSQL"_s), TestServerName);

TEST_P(OferteIntrerupte, AnOfferIsInProductionWholeOrNotAtAll) {
    // Passing writes two orders and changes the offer. With several rows in several tables there
    // is a state in between that must never be seen.
    engine.SetariNV()->MediuDeLucru_cbxImparteCom_CoduriCcv = true; // two orders
    engine.SetariNV()->Liste_cbxCentruProdImplicit = u"Hala 2"_s;
    const auto ofOffer = [&](const QString& what, const QString& in, const QString& id) {
        return Value(u"SELECT %1 FROM %2 WHERE IDUnicOferta='%3'"_s.arg(what, in, id)).toString();
    };
    CutBeforeEachStatement([&](const QString& id) { return functii.TreceOfertaInProductie(table, id).size() == 2; },
                           [&](const QString& id) {
                               EXPECT_EQ(ofOffer(u"COUNT(*)"_s, u"Comenzi"_s, id), u"2"_s);
                               // The mark 'X' and the production centre from the settings, joined.
                               // They must be there together with both orders.
                               EXPECT_EQ(ofOffer(u"CONCAT(TrecutInProductie, CP_Cod)"_s, table, id), u"XHala 2"_s);
                           });
}

TEST_P(OferteIntrerupte, AnOfferIsOverwrittenWholeOrNotAtAll) {
    const QString history =
        u"SELECT FisierVechi1 FROM %1 WHERE IDUnicOferta='"_s.arg(TDateLoc::NumeTabelOferte2DinOferte(table));
    CutBeforeEachStatement(
        [&](const QString& id) {
            const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
            AddDoor(*order);
            // The copy is made from the offer of this round, with a door more. Three positions and
            // a kept old file afterwards show that both the new content and the history were
            // written.
            const QByteArray copy = order->Salveaza({}, nullptr);
            return functii.SuprapuneCopiePesteOfertaExistenta(copy, order->FDataTabelOferta, nullptr, false).Rezultat ==
                   rscoOK;
        },
        [&](const QString& id) {
            EXPECT_EQ(functii.DeschideFisierDinListaOferte(table, id, false, tvcNu)->ListaObjComanda().size(), 3u);
            EXPECT_FALSE(Value(history + id + u'\'').isNull());
        });
}

TEST_P(OferteIntrerupte, AnOfferIsSavedWithItsElementRowsOrNotAtAll) {
    const QString elements = TDateLoc::NumeTabelElemente(engine.DateLoc()->DataDePeServer());
    CutBeforeEachStatement(
        [&](const QString& id) {
            const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
            // The new door changes both the file and the rows of the elements, which are written
            // by separate statements.
            AddDoor(*order);
            return functii.SalveazaComanda(*order, {}, nullptr);
        },
        [&](const QString& id) {
            EXPECT_GT(Value(u"SELECT COUNT(*) FROM %1 WHERE IDUnicOferta='%2'"_s.arg(elements, id)).toInt(), 0);
        });
}

TEST_P(OferteComune, OfTwoUsersWhoPassAnOfferAtOnceOneIsRefused) {
    const QStringList offers = {Register(), Register(), Register(), Register(), Register()};
    std::barrier together(2);
    const auto pass = [&](TFunctiiNV& own) { // returns the numbers of orders and of messages
        std::vector<std::pair<size_t, qsizetype>> results;
        for (const QString& id : offers) {
            QStringList messages;
            TOptiuniTrecereInProductie options;
            options.ListaMesaje = &messages;
            // Both wait here before each offer, so that each of the five is asked for at the same
            // moment. One pair in step would not be enough to meet the dangerous moment.
            together.arrive_and_wait();
            const size_t orders = own.TreceOfertaInProductie(table, id, options).size();
            results.emplace_back(orders, messages.size());
        }
        return results;
    };
    auto other =
        std::async(std::launch::async, [&] { return pass(*(*Connect(db, GetParam(), u"dan"_s))->FunctiiNV()); });
    const auto maria = pass(functii), dan = other.get();
    // The winner has one order and no message, the loser no order and just one message. Which of
    // them wins may change from offer to offer.
    const std::pair<size_t, qsizetype> passed(1, 0), refused(0, 1);
    for (size_t i = 0; i < maria.size(); ++i)
        EXPECT_THAT((std::vector{maria[i], dan[i]}), testing::UnorderedElementsAre(passed, refused));
}

TEST_P(OferteComune, TwoUsersWhoSaveNewOffersAtOnceDoNotStopEachOther) {
    constexpr int each = 20;
    QStringList offers;
    // Each user gets 20 offers of his own. They share no offer, so whatever stops one of them
    // comes from locks on what they have in common.
    for (int i = 0; i < 2 * each; ++i) offers << Register();
    std::barrier together(2);
    const auto save = [&](TFunctiiNV& own, const QStringList& ids) {
        int saved = 0;
        for (const QString& id : ids) {
            const auto order = own.DeschideFisierDinListaOferte(table, id, false, tvcNu);
            together.arrive_and_wait();
            try {
                // An exception is noted and the loop goes on. If it left the loop, the other
                // thread would wait at the barrier for a partner who never comes.
                saved += own.SalveazaComanda(*order, {}, nullptr);
            } catch (const EDatabaseError& e) {
                ADD_FAILURE() << e.Message().toStdString();
            }
        }
        return saved;
    };
    auto other = std::async(std::launch::async, [&] {
        return save(*(*Connect(db, GetParam(), u"dan"_s))->FunctiiNV(), offers.first(each));
    });
    EXPECT_EQ(save(functii, offers.last(each)), each);
    // All 20 of each must be saved, without a second attempt.
    EXPECT_EQ(other.get(), each);
}

TEST_P(OferteComune, TwoEnginesNeverBothGetOneOffer) {
    const QString id = NewOffer().IDUnicOferta;
    // Whoever creates an offer holds its mark. It has to be released first, or "maria" would have
    // it from the start.
    functii.MarcheazaInchisInOferte(table, id);

    constexpr int rounds = 40;
    std::barrier together(2);
    const auto compete = [&](TFunctiiNV& own) {
        std::vector<bool> got;
        for (int round = 0; round < rounds; round++) {
            together.arrive_and_wait();
            got.push_back(own.MarcheazaDeschisInOferte(table, id, false).Deschis);
            // Both have asked before either releases. Otherwise the second could get the offer
            // quite rightly after the first had closed it.
            together.arrive_and_wait();
            own.MarcheazaInchisInOferte(table, id);
        }
        return got;
    };
    auto other =
        std::async(std::launch::async, [&] { return compete(*(*Connect(db, GetParam(), u"dan"_s))->FunctiiNV()); });
    const std::vector<bool> maria = compete(functii), dan = other.get();
    // One has it and the other doesn't, in each of the 40 rounds.
    for (int round = 0; round < rounds; round++) EXPECT_NE(maria[round], dan[round]) << round;
}

TEST_P(OferteComune, TwoUsersWhoSavePartsOfOneOfferNeverGetOneCode) {
    // Two orders of one offer, with the codes 1 to 3 in use. Each user edits another order, so no
    // mark on the order keeps them apart; only the sequence of codes is shared.
    const int whole = functii.TreceOfertaInProductie(table, Register()).at(0).CodUnic;
    const int half = functii
                         .ImparteComanda(
                             whole, [](TComandaCFU&, const QString&) { return u"2"_s; }, false)
                         .CodUnic;
    std::barrier together(2);
    // Adds a window and prepares the statements without running them. Both see 4 as the next free
    // code and plan to use it.
    const auto prepare = [&](TFunctiiNV& own, TComandaCFU& order) {
        AddFixedWindow(order);
        auto saving = own.GenereazaSQLPentruSalvareComanda(order, false, {}, nullptr);
        together.arrive_and_wait(); // both have taken the next free code
        return saving;
    };
    auto other = std::async(std::launch::async, [&] {
        const auto dan = Connect(db, GetParam(), u"dan"_s);
        TFunctiiNV& own = *(*dan)->FunctiiNV();
        const auto order = own.DeschideFisierComanda(half);
        const auto saving = prepare(own, *order);
        together.arrive_and_wait(); // maria's is written, but her transaction is still open
        TSqlConnection& connection = (*dan)->DateLoc()->ucDL;
        // This waits until "maria's" transaction ends and then finds that 4 is taken. It must fail
        // as a whole with a message for the user, and saving again from the start gives 5.
        EXPECT_THROW(connection.AllOrNothing([&] { saving->Executa(connection); }), EMesajUtilizator);
        EXPECT_TRUE(own.SalveazaComanda(*order, {}, nullptr));
    });
    const auto order = functii.DeschideFisierComanda(whole);
    const auto saving = prepare(functii, *order);
    TSqlConnection& connection = engine.DateLoc()->ucDL;
    connection.AllOrNothing([&] {
        saving->Executa(connection);
        together.arrive_and_wait();
        // After 300 ms the other thread is still not done, which shows that it waits for this
        // transaction and didn't run past it. The transaction is committed only when this block
        // ends.
        EXPECT_EQ(other.wait_for(std::chrono::milliseconds(300)), std::future_status::timeout);
    });
    other.get();
    const auto newCode = [&](int code) {
        return functii.DeschideFisierComanda(code)->FereastraUsaDupaPozitie(3)->CodUnicElement();
    };
    // The third window of each order: 4 for who came first, 5 for who had to repeat.
    EXPECT_EQ(std::pair(newCode(whole), newCode(half)), std::pair(4, 5));

    AddFixedWindow(*order);
    // Prepared before the other order is saved and run after it. Since that saving draws no code,
    // the prepared one is still valid, and being strict here would refuse users for no reason.
    const auto next = functii.GenereazaSQLPentruSalvareComanda(*order, false, {}, nullptr);
    const auto resized = functii.DeschideFisierComanda(half); // changes no code
    resized->FereastraUsaDupaPozitie(2)->SetTotalWidth(1510);
    ASSERT_TRUE(functii.SalveazaComanda(*resized, {}, nullptr)) << Log();
    EXPECT_NO_THROW(connection.AllOrNothing([&] { next->Executa(connection); }));
}

TEST_P(OferteComune, MarkIsOnlyReleasedByItsHolderOrByAge) {
    const QString id = NewOffer().IDUnicOferta;
    const auto other = Connect(db, GetParam(), u"dan"_s);
    TFunctiiNV& dan = *(*other)->FunctiiNV();

    // "dan" doesn't hold the mark, so his closing must have no effect. The refusal after it names
    // "maria", who got the mark when she created the offer.
    dan.MarcheazaInchisInOferte(table, id);
    const TMarcaDeschis refused = dan.MarcheazaDeschisInOferte(table, id, false);
    EXPECT_FALSE(refused.Deschis);
    EXPECT_EQ(refused.DeschisDe, u"maria"_s);
    EXPECT_FALSE(dan.StergeOfertaDupaID(id));

    // Puts the time of the mark 61 minutes back, past the age at which it no longer counts. "dan"
    // can then take it, and "maria" is refused, as the mark is now new and his.
    engine.DateLoc()->ucDL.Execute(u"UPDATE "_s + table + u" SET DataDeschisDe=Now() - INTERVAL '61' MINUTE"_s);
    EXPECT_TRUE(dan.MarcheazaDeschisInOferte(table, id, false).Deschis);
    EXPECT_FALSE(functii.MarcheazaDeschisInOferte(table, id, false).Deschis);
}

TEST(Login, BringsTheUsersOwnLimitsAndEndsThoseOfTheLast) {
    const TTestEngine engine({.User = u"maria"_s});
    TFunctiiNV& functii = *engine->FunctiiNV();
    TSqlConnection& con = engine->DateLoc()->ucDL;
    con.Execute(u"DELETE FROM UsersList"_s);
    // "ana" has a zone and a series that limit her, "ion" is deactivated, and "dan" has no limits.
    // None of them has a password, so an empty one is right and any other is wrong.
    con.Execute(u"INSERT INTO UsersList(UserName, NumeIntreg, Grupa, ZoneOfertare, SeriiPermise, Dezactivat) VALUES"
                "('ana', 'Ana Pop', 'G1', 'A', 'Sigma 60', ''), ('ion', '', '', '', '', 'X'), "
                "('dan', 'Dan Ion', '', '', '', '')"_s);
    functii.IsUserRigthRefresh();
    TSqlQuery users(&con);
    users.Open(u"SELECT * FROM UsersList"_s);
    const TVariabile_NV& variables = *engine->VarNV();
    // The cases build on each other: after a failed login the user, name, group and limits of the
    // one before must still be there.
    const struct {
        QString User, Password, Message, Current, Name, Group, Zones;
        QStringList Series;
    } cases[] = {
        {u"ana"_s,
         u"x"_s,
         u"Utilizator sau parolă incorectă!"_s,
         u"maria"_s,
         {},
         {},
         {},
         {u"Sigma 60"_s, u"Sigma 70"_s}},
        {u"ana"_s, {}, {}, u"ana"_s, u"Ana Pop"_s, u"G1"_s, u"A"_s, {u"Sigma 60"_s}},
        {u"ion"_s, {}, u"Cont dezactivat temporar!"_s, u"ana"_s, u"Ana Pop"_s, u"G1"_s, u"A"_s, {u"Sigma 60"_s}},
        {u"dan"_s, {}, {}, u"dan"_s, u"Dan Ion"_s, {}, {}, {u"Sigma 60"_s, u"Sigma 70"_s}},
    };
    // After "ana" only "Sigma 60" is offered and zone "B" is closed to her. When "dan" logs in
    // both limits must end, which a login that only sets limits and never clears them would miss.
    for (const auto& c : cases) {
        const TRezultatLogin login = functii.VerificaLoginSiInregistreaza(users, c.User, c.Password);
        EXPECT_EQ(login.OK, c.Message.isEmpty());
        EXPECT_EQ(login.sMesaj, c.Message);
        EXPECT_EQ(std::tie(variables.sUserName, variables.sUserName_Nume, variables.sUserName_Grupa),
                  std::tie(c.Current, c.Name, c.Group));
        EXPECT_EQ(engine->SetariNV()->ZoneOfertare(), c.Zones) << qPrintable(c.User);
        EXPECT_EQ(engine->SetariNV()->ZoneOfertareOK(u"B"_s), c.Zones.isEmpty()) << qPrintable(c.User);
        EXPECT_EQ(engine->StrLists()->ListaDenSeriiProfileOfertare.ToQStringList(), c.Series) << qPrintable(c.User);
    }
    TSqlQuery actions(&con);
    actions.Open(u"SELECT UserName FROM %1 WHERE Actiune='Login' ORDER BY UserName"_s.arg(
        engine->DateLoc()->NumeTabelActiuni(TDateTime::Now())));
    // Of four attempts two succeeded, those of "ana" and "dan". Failed ones leave no entry.
    EXPECT_EQ(actions.RecordCount(), 2);
    EXPECT_EQ(actions.Fields(0).AsString(), u"ana"_s);
}

TEST(NumeFisierSalvat, FollowsTheChosenFormat) {
    TVariabile_NV& variables = *SharedEngine().VarNV();
    // The engine is shared between tests, so both settings are put back when the test ends.
    const QScopedValueRollback format(variables.Tip_NumeFisierSalvat);
    // The pattern is used by the last format only. The names in square brackets are replaced,
    // "Ion" and 77 here, and the rest stays as it is: "Ion-77x".
    const QScopedValueRollback pattern(variables.Tip_NumeFisPersonalizat, u"[nume2]-[CodUnicOferta]x"_s);
    const TDateNumeFisier date{.CreatDe = u"dan"_s,
                               .Nume = u"A:B"_s,
                               .Nume2 = u"Ion"_s,
                               .CodIntern = u"C1"_s,
                               .CodIntern2 = u"C2"_s,
                               .Dealer = u"D"_s,
                               .NrOferta = 3,
                               .CodUnicOferta = 77};
    const QString names[] = {u"C1 A_B Ion"_s, u"A_B_dan_3"_s, u"A_B (3)"_s,   u"A_B Ion C1"_s, u"A_B.dan.C1"_s,
                             u"C2_A_B_Ion"_s, u"77_C1_A_B"_s, u"C1 A_B C2"_s, u"A_B D"_s,      u"Ion-77x"_s};
    // The formats count from 1, and the names above are in the same order. The client's "A:B"
    // becomes "A_B" in each of them, because a colon isn't allowed in a file name on Windows.
    variables.Tip_NumeFisierSalvat = 0;
    for (const QString& name : names) {
        variables.Tip_NumeFisierSalvat++;
        EXPECT_EQ(SharedEngine().FunctiiNV()->NumeFisierSalvat(date), name + u".cfu"_s);
    }
}

TEST(SalvareInFisier, ANewNameReplacesTheOldFileAndAnEmptyOneSavesNothing) {
    const TTestEngine engine;
    engine->BlocheazaCompletCalculareConsum = true;
    const auto order = NewOrder(*engine);
    const QString old = engine.Plant().Root() + u"Veche.cfu"_s;
    order->SetFisierComanda(old);
    ASSERT_TRUE(engine->FunctiiNV()->SalveazaComanda(*order, {}, nullptr));
    // The empty answer comes first, as if the user had closed the dialog: nothing is saved and the
    // old file stays. With a new name the old file must be gone afterwards, which could not be
    // tested the other way round.
    for (const QString& answer : {QString(), engine.Plant().Root() + u"Noua.cfu"_s}) {
        TOptiuniSalvareComanda options;
        options.CereCaleSiNumeSalvare = [&] { return answer; };
        EXPECT_EQ(engine->FunctiiNV()->SalveazaComanda(*order, options, nullptr), !answer.isEmpty());
        EXPECT_EQ(QFile::exists(old), answer.isEmpty());
    }
    // The order must now point to the new file, and that file must be readable.
    EXPECT_TRUE(engine->FunctiiNV()->DeschideFisier(order->FisierComanda(), tdcfuComplet, nullptr));
}

TEST(SalvareInFisier, InnerBarsInGlassThatRefusesThemKeepAUserFromSaving) {
    const TTestEngine engine;
    engine->BlocheazaCompletCalculareConsum = true;
    const auto order = NewOrder(*engine);
    order->SetFisierComanda(engine.Plant().Root() + u"Sprosuri.cfu"_s);
    // Eleven windows, one more than the message lists by name, so that the shortened form is
    // needed.
    for (int i = 0; i < 11; ++i) {
        TOchi& pane = *AddFixedWindow(*order).OchiRadacina();
        pane.AddSprosuri(u"SI1"_s, {}, {}, {}, tsINTERIOR);
        pane.FSprosuri->SetC_Total(9);
        pane.FSprosuri->AddSpros(700, true);
        // Set after the bars were added, so the order is in a state that can't be drawn any more
        // but can come from an older file.
        pane.FTermopan.FaraSprosuriInterioare = true; // since the catalogue changed
    }
    // Only saving by a user is refused. Saving by the program itself has nobody who could correct
    // the order and must go through.
    const auto save = [&](bool byUser) {
        TOptiuniSalvareComanda options;
        options.swSalvareInteractiva = byUser;
        return engine->FunctiiNV()->SalveazaComanda(*order, options, nullptr);
    };
    EXPECT_FALSE(save(true));
    const QStringList lines = engine->Log.value(0).split(u"\r\n"_s);
    // One line for the reason, ten for the first ten panes, one for "..." and one for the refusal
    // make 13.
    ASSERT_EQ(lines.size(), 13) << engine->Log.join(u'|').toStdString(); // the reason, ten panes, "..." and the refusal
    EXPECT_EQ(lines[1], u"Fereastră01, Geam 1: 24 Clar"_s);
    EXPECT_EQ(lines[10], u"Fereastră10, Geam 1: 24 Clar"_s);
    EXPECT_EQ(lines[11] + lines[12], u"...Fișierul nu poate fi salvat!"_s);
    EXPECT_FALSE(QFile::exists(order->FisierComanda()));
    EXPECT_TRUE(save(false)) << engine->Log.join(u'|').toStdString();

    QStringList told;
    // Removes the bars from each window and returns what was done as text. With them gone the same
    // saving by the user succeeds.
    for (TObjComanda* window : order->ListaObjComanda())
        told << engine->FunctiiNV()->StergeSprosuriInterioareInterzise(*window);
    EXPECT_EQ(told.value(10),
              u"Fereastră11: Șprosuri interioare eliminate (geamul \"24 Clar\" nu le permite). Geamuri: 1"_s);
    EXPECT_TRUE(save(true)) << engine->Log.join(u'|').toStdString();
}

TEST(Identificare, PanelsAreListedByMembersAndBarsFoundByTheirIDs) {
    TFunctiiNV& functii = *SharedEngine().FunctiiNV();
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddTransomOverSash(*order);
    AddPanelOfTwo(*order);
    // The window stays "1". The panel at 2 becomes 2000 for itself and 2001 and 2002 for its
    // members. The blanks disappear, and the word for the accessories is passed on as it is.
    EXPECT_EQ(functii.AjusteazaElementeLaV12(*order, u"1, 2,Accesorii"_s), u"1,2000,2001,2002,Accesorii"_s);

    TOchi& root = *window.OchiRadacina();
    // The bar is looked up by the ID of its profile. The result says which way it runs, which
    // opening lies on its first side and to which profile of the frame it is fastened.
    const TBandouIdentificat bar = functii.IdentificaBandouDupaID(root.PProfilBandou(0)->IDUnicProfil, window);
    EXPECT_EQ(bar.TipImpBandou, imORIZONTAL);
    EXPECT_EQ(bar.OchiStBnd, &OpeningAt(window, 600, 200));
    EXPECT_EQ(bar.PrTocPrindere1->IDUnicProfil, root.PProfilDr()->IDUnicProfil);
    // An ID that nothing has gives the index -1 and no exception.
    EXPECT_EQ(functii.IdentificaBandouDupaID(-5, window).IndexBandou, -1);
}

// Answers the elements whose bar codes it is asked for.
struct TBarCodes : IDateNVTalvik {
    bool BazaTalvikExista() const override { return true; }
    const QString& SQL_DB() const override { return Name; }
    bool TableExists(const QString&, bool) override { return true; }
    QString NumeTabelFerestreAn(int) const override { return {}; }
    QString NumeTabelProfileAn(int) const override { return {}; }
    bool OfertaExista(const QString&) override { return false; }
    // Takes the list in the brackets of the condition apart: from "X IN (40, 41, 42)" it returns
    // 40, 41 and 42. The test thus sees which codes were asked for.
    QStringList CompleteazaCoduriBareCuFiltru(const QString& filter, const QVariantList&) override {
        return filter.mid(filter.indexOf(u'(') + 1).remove(u')').remove(u' ').split(u',');
    }
    QString Name;
};

// The same with a table of cut profiles for each year, whose rows the optimisation test creates
// itself.
struct TCutProfiles : TBarCodes {
    QString NumeTabelProfileAn(int year) const override { return u"profile_%1"_s.arg(year); }
};

// Last month another machine had a file of the same number, from an optimisation of the same number.
TEST_P(Oferte, AnUndoneOptimisationTakesOnlyItsOwnProfilesOutOfProduction) {
    TDateLoc& db = *engine.DateLoc();
    const TDateTime today = db.DataDePeServer();
    engine.SetDateNVTalvik(std::make_unique<TCutProfiles>());
    for (const int year : {today.Year(), today.Year() - 1})
        db.ucDL.Execute(u"CREATE TABLE profile_%1 (NrOpti INTEGER, NrFisierCNC INTEGER, NrRama INTEGER, IDUnicOferta "
                        "VARCHAR(20))"_s.arg(year));
    const QString optimisation = u"INSERT INTO %1 (NrOpti, NrFisierCNC, CoduriUniceOferta) VALUES (1, 7, '%2')"_s;
    // Offer 12 is in both optimisations, 11 only in last month's and 13 only in today's. The loop
    // ends with today, so that today's table is the one selected when the optimisation is taken
    // back.
    for (const auto& [month, orders] : {std::pair(today.AddMonths(-1), u"|11|12|"_s), {today, u"|12|13|"_s}}) {
        db.SeteazaSQLQueryOptimizari({}, true, month);
        db.ucDL.Execute(optimisation.arg(db.FsNumeTabelOptimizari, orders));
    }
    // Each offer has a profile with the same optimisation and file number in both years' tables.
    // Only the offer's code can tell whose they are.
    for (const int code : {11, 12, 13, 14}) { // the last one is a copy, made since then
        const QString id = NewOffer().IDUnicOferta;
        db.ucDL.Execute(u"UPDATE %1 SET CodUnicOferta=%2 WHERE IDUnicOferta='%3'"_s.arg(table).arg(code).arg(id));
        for (const int year : {today.Year(), today.Year() - 1})
            db.ucDL.Execute(u"INSERT INTO profile_%1 VALUES (1, 7, 0, '%2')"_s.arg(year).arg(id));
    }
    db.SeteazaTabel_StocProfile(1);
    db.utStocProfile.SetActive(true);
    functii.StergeCompletOptimizarea(1, 7, std::vector<TListaProfile>(1), &db.utStocProfile, nullptr, 1, 0, {});
    // What is left belongs to offer 11 alone, in both years. The profiles of 12 and 13 are gone,
    // and so are those of the copy 14, which isn't in last month's list either.
    for (const int year : {today.Year(), today.Year() - 1})
        EXPECT_EQ(Value(u"SELECT SUM(CodUnicOferta) FROM %1 WHERE IDUnicOferta IN (SELECT IDUnicOferta FROM "
                        "profile_%2)"_s.arg(table)
                            .arg(year))
                      .toInt(),
                  11);
}

TEST(Identificare, AMemberHasABarCodeForEachPieceOfItsPanel) {
    const TTestEngine engine({.LocalDatabase = false});
    engine->SetDateNVTalvik(std::make_unique<TBarCodes>());
    const auto order = NewOrder(*engine);
    TPanou& panel = AddPanelOfTwo(*order);
    // The member has one piece, but its panel is made three times, so there are three windows to
    // label. Starting at 40 they have 40, 41 and 42.
    panel.SetNrBucati(3);
    panel.FereastraUsa(0)->SetCodUnicElement(40);
    EXPECT_EQ(engine->FunctiiNV()->CompleteazaCoduriBareFerUsa(*panel.FereastraUsa(0)),
              (QStringList{u"40"_s, u"41"_s, u"42"_s}));
}

TEST(GrupeElemente, WindowsAreGroupedByWhatTheSettingsName) {
    const auto order = NewOrder(SharedEngine());
    AddFixedWindow(*order);
    AddArchedWindow(*order, 1200, 1600, 300);
    AddTwoLeaves(*order);
    TValoriSetari settings;
    // Without a setting that separates them, all positions form one group and become one order.
    // With the setting below the arched window at position 2 gets a group of its own.
    EXPECT_EQ(CreazaGrupeElemente(*order, settings), QStringList{u"1,2,3"_s});
    settings.MediuDeLucru_cbxImparteCom_FN = true;
    EXPECT_EQ(CreazaGrupeElemente(*order, settings), (QStringList{u"1,3"_s, u"2"_s}));
}

TEST(CoduriElemente, NumberingLeavesThePiecesOfAPanelWhereTheyLie) {
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& first = *AddPanelOfTwo(*order).FereastraUsa(0);
    // Places the member off the origin. Numbering goes through the panel's pieces and must only
    // write codes, not move anything back to 0.
    first.SetLeft(0, 30);
    first.SetTop(0, 20);
    SharedEngine().FunctiiNV()->GenereazaCodUnicElement(*order, false);
    EXPECT_EQ(std::pair(first.GetLeft(0), first.GetTop(0)), std::pair(30.0, 20.0));
}

TEST(CoduriElemente, OverlappingCodesAreGivenAnewOnlyWhenAsked) {
    TFunctiiNV& functii = *SharedEngine().FunctiiNV();
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& three = AddFixedWindow(*order, 1000, 1000, 3);
    TFereastraUsa& one = AddFixedWindow(*order);
    functii.GenereazaCodUnicElement(*order, false);
    // Three pieces take three codes, so the next window starts three further on: 4 after 1.
    EXPECT_EQ(one.CodUnicElement(), three.CodUnicElement() + 3);
    EXPECT_FALSE(functii.CodUnicElementSeSuprapun(*order));

    // The window gets 3, the code of the other window's last piece. The first codes, 1 and 3,
    // still differ, so the overlap shows only if the pieces are counted.
    one.SetCodUnicElement(three.CodUnicElement() + 2);
    EXPECT_TRUE(functii.CodUnicElementSeSuprapun(*order));
    // Without the flag the existing codes are left alone and the answer says that nothing was
    // given. With it both windows are numbered from the start, 1 and 4.
    EXPECT_FALSE(functii.GenereazaCodUnicElement(*order, false));
    EXPECT_TRUE(functii.GenereazaCodUnicElement(*order, true));
    EXPECT_EQ(three.CodUnicElement(), 1);
    EXPECT_EQ(one.CodUnicElement(), 4);
}

TEST(CoduriElemente, AfterAResetNoElementTakesTheIdentifierOfAnother) {
    TFunctiiNV& functii = *SharedEngine().FunctiiNV();
    const auto order = NewOrder(SharedEngine());
    AddFixedWindow(*order);
    Duplicate(*order);
    functii.GenereazaCodUnicElement(*order, false);
    // The identifier of the first window is kept to compare with. That window is then deleted, and
    // after the reset its duplicate gets the code 1 that it had.
    const QString first = order->FIDElemente.value(1);
    order->StergeFereastra(1);
    functii.ReseteazaCodUnicElement(*order);
    functii.GenereazaCodUnicElement(*order, false);
    EXPECT_EQ(order->FereastraUsaDupaPozitie(1)->CodUnicElement(), 1);
    // The code may be used again, the identifier may not. A copy from before the reset would
    // otherwise take the duplicate for the window that was deleted.
    EXPECT_NE(order->FIDElemente.value(1), first);
}

} // namespace
