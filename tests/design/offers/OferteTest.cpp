// Offers in the local database, on every kind of server: created, saved, opened, held, copied, passed into production.
#include "design/definitions/Variabile_NV.h"
#include "design/engine/ScrieConsumElement.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/GrupeElemente.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/ValoriSetari.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"
#include "tests/support/TestServers.h"

#include <QScopedValueRollback>
#include <barrier>
#include <future>

namespace {

// An engine of that user on that database; on SQLite it keeps its own file.
std::unique_ptr<TTestEngine> Connect(const TTestDatabase& db, const QString& kind, const QString& user) {
    const bool server = kind != u"SQLite"_s;
    auto test = std::make_unique<TTestEngine>(TTestEngineOptions{.User = user, .LocalDatabase = !server});
    TNVEngine& engine = **test;
    engine.BlocheazaCompletCalculareConsum = true;
    if (server) {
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

class Oferte : public testing::TestWithParam<QString> {
protected:
    TFisierNou NewOffer() {
        TDateFisierNou date;
        date.IDUnicClient = u"20260105090000000AC1"_s;
        date.Nume = u"O'Pop"_s;
        return functii.CreazaFisierNou(date);
    }
    QVariant Value(const QString& sql) {
        TSqlQuery query(&engine.DateLoc()->ucDL);
        query.Open(sql);
        return query.IsEmpty() ? QVariant() : query.Fields(0).Value();
    }
    std::string Log() const { return engine.Log.join(u'|').toStdString(); }
    // Registers an offer of a fixed window of two pieces and a window of two leaves. Returns its ID.
    QString Register() {
        const auto order = NewTestOrder(engine);
        AddFixedWindow(*order, 1000, 1400, 2);
        AddTwoLeaves(*order);
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now(); // only a file that has it is a copy
        const auto copy =
            functii.InregistreazaCopieInBazaDeDate(order->Salveaza({}, nullptr), true, {}, &engine.Log, false);
        EXPECT_EQ(functii.OfertaEsteInListaDeOferte(copy.IDUnicOferta), table) << int(copy.Rezultat) << Log();
        return copy.IDUnicOferta;
    }

    const TTestDatabase db = NewTestDatabase(GetParam());
    const std::unique_ptr<TTestEngine> test = Connect(db, GetParam(), u"maria"_s);
    TNVEngine& engine = **test;
    TFunctiiNV& functii = *engine.FunctiiNV();
    const QString table = TDateLoc::NumeTabelOferte(engine.DateLoc()->DataDePeServer());
};
INSTANTIATE_TEST_SUITE_P(Servers, Oferte, testing::ValuesIn(TestServerKinds()), TestServerName);

class OferteComune : public Oferte {};
INSTANTIATE_TEST_SUITE_P(Servers, OferteComune, testing::Values(u"MySQL"_s, u"PostgreSQL"_s), TestServerName);

TEST_P(Oferte, NewOffersAreNumberedPerClientAndCanBeDeleted) {
    const TFisierNou first = NewOffer(), second = NewOffer();
    EXPECT_EQ(first.NrOferta, 1);
    EXPECT_EQ(second.NrOferta, 2);
    // On SQLite offers live in files unless the settings say otherwise, and draw no code.
    EXPECT_EQ(Value(u"SELECT MAX(CodUnicOferta) FROM "_s + table).toInt(), GetParam() == u"SQLite"_s ? 0 : 2);
    EXPECT_FALSE(functii.DeschideFisierDinListaOferte(table, first.IDUnicOferta, false, tvcNu)); // it has no file yet

    EXPECT_TRUE(functii.StergeOfertaDupaID(first.IDUnicOferta)) << Log();
    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(first.IDUnicOferta), QString());
    EXPECT_EQ(functii.OfertaEsteInListaDeOferte(second.IDUnicOferta), table);
}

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
    EXPECT_EQ(codes, (std::vector<int>{1, 3, 4}));
}

TEST_P(Oferte, DuplicateIsAnOfferOfItsOwn) {
    const QString id = Register();
    const auto copy = functii.DubleazaOfertaDupaID(functii.OfertaEsteInListaDeOferteInAnul(id), id);
    ASSERT_TRUE(copy) << Log();
    EXPECT_NE(copy->IDUnicOferta, id);
    EXPECT_EQ(Value(u"SELECT COUNT(DISTINCT CodUnicOferta) FROM "_s + table).toInt(), 2);
}

TEST_P(Oferte, OfferInProductionCanBeSplitButNotDeleted) {
    const QString id = Register();
    const auto orders = functii.TreceOfertaInProductie(table, id);
    ASSERT_EQ(orders.size(), 1u) << Log();
    EXPECT_FALSE(functii.StergeOfertaDupaID(id));

    const auto split = [&](const QString& chosen) {
        return functii.ImparteComanda(
            orders[0].CodUnic, [&](TComandaCFU&, const QString&) { return chosen; }, true);
    };
    EXPECT_EQ(split(u"7"_s).CodUnic, riNimicAles);
    const TImpartireComanda second = split(u"2"_s);
    ASSERT_GT(second.CodUnic, orders[0].CodUnic) << Log();
    EXPECT_EQ(Value(u"SELECT Elemente FROM Comenzi WHERE CodUnic=%1"_s.arg(second.CodUnic)).toString(), u"2"_s);
    EXPECT_TRUE(functii.DeschideFisierComanda(second.CodUnic));
}

TEST_P(Oferte, CopyOverwritesItsOfferAndKeepsTheOldFile) {
    const QString id = Register();
    const auto order = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
    ASSERT_TRUE(order) << Log();
    AddDoor(*order);
    const QByteArray copy = order->Salveaza({}, nullptr);
    EXPECT_EQ(functii.InregistreazaCopieInBazaDeDate(copy, true, {}, nullptr, false).Rezultat, ricoExistaDeja);
    EXPECT_EQ(functii.InregistreazaCopieInBazaDeDate(copy.left(100), true, {}, nullptr, false).Rezultat, ricoNedefinit);

    EXPECT_EQ(functii.SuprapuneCopiePesteOfertaExistenta(copy, order->FDataTabelOferta, &engine.Log, false).Rezultat,
              rscoOK)
        << Log();
    EXPECT_EQ(functii.DeschideFisierDinListaOferte(table, id, false, tvcNu)->ListaObjComanda().size(), 3u);
    EXPECT_FALSE(Value(u"SELECT FisierVechi1 FROM "_s + TDateLoc::NumeTabelOferte2DinOferte(table)).isNull());
}

TEST_P(Oferte, MarksAreWrittenAndReadBack) {
    const QString id = Register();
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

TEST_P(Oferte, RightsDecideWhoseOffersAUserMayChange) {
    TSqlConnection& con = engine.DateLoc()->ucDL;
    con.Execute(u"DELETE FROM UsersList"_s);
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
        EXPECT_EQ(functii.OferteReadOnly(c.Creator), c.ReadOnly) << (c.User + u' ' + c.Creator).toStdString();
    }
}

TEST_P(OferteComune, SavingReplacesTheElementRows) {
    const auto order = functii.DeschideFisierDinListaOferte(table, Register(), true, tvcNu);
    ASSERT_TRUE(order) << Log();
    AddPanelOfTwo(*order);
    const auto count = [&](TTipElement kind) {
        return Value(u"SELECT COUNT(*) FROM %1 WHERE Tip=%2"_s.arg(TDateLoc::NumeTabelElemente(order->FDataTabelOferta))
                         .arg(kind))
            .toInt();
    };
    for (int time = 0; time < 2; time++) {
        ASSERT_TRUE(functii.SalveazaComanda(*order, {}, nullptr)) << Log();
        EXPECT_EQ(count(telmFereastra), 4);
        EXPECT_EQ(count(telmPanou), 1);
        EXPECT_EQ(count(telmPrLeg), 1);
    }
}

TEST_P(OferteComune, TwoEnginesNeverBothGetOneOffer) {
    const QString id = NewOffer().IDUnicOferta;
    functii.MarcheazaInchisInOferte(table, id);

    constexpr int rounds = 40;
    std::barrier together(2);
    const auto compete = [&](TFunctiiNV& own) {
        std::vector<bool> got;
        for (int round = 0; round < rounds; round++) {
            together.arrive_and_wait();
            got.push_back(own.MarcheazaDeschisInOferte(table, id, false).Deschis);
            together.arrive_and_wait();
            own.MarcheazaInchisInOferte(table, id);
        }
        return got;
    };
    auto other =
        std::async(std::launch::async, [&] { return compete(*(*Connect(db, GetParam(), u"dan"_s))->FunctiiNV()); });
    const std::vector<bool> maria = compete(functii), dan = other.get();
    for (int round = 0; round < rounds; round++) EXPECT_NE(maria[round], dan[round]) << round;
}

TEST_P(OferteComune, MarkIsOnlyReleasedByItsHolderOrByAge) {
    const QString id = NewOffer().IDUnicOferta;
    const auto other = Connect(db, GetParam(), u"dan"_s);
    TFunctiiNV& dan = *(*other)->FunctiiNV();

    dan.MarcheazaInchisInOferte(table, id);
    const TMarcaDeschis refused = dan.MarcheazaDeschisInOferte(table, id, false);
    EXPECT_FALSE(refused.Deschis);
    EXPECT_EQ(refused.DeschisDe, u"maria"_s);
    EXPECT_FALSE(dan.StergeOfertaDupaID(id));

    engine.DateLoc()->ucDL.Execute(u"UPDATE "_s + table + u" SET DataDeschisDe=Now() - INTERVAL '61' MINUTE"_s);
    EXPECT_TRUE(dan.MarcheazaDeschisInOferte(table, id, false).Deschis);
    EXPECT_FALSE(functii.MarcheazaDeschisInOferte(table, id, false).Deschis);
}

TEST(NumeFisierSalvat, FollowsTheChosenFormat) {
    TVariabile_NV& variables = *SharedEngine().VarNV();
    const QScopedValueRollback format(variables.Tip_NumeFisierSalvat);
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
    variables.Tip_NumeFisierSalvat = 0;
    for (const QString& name : names) {
        variables.Tip_NumeFisierSalvat++;
        EXPECT_EQ(SharedEngine().FunctiiNV()->NumeFisierSalvat(date), name + u".cfu"_s);
    }
}

TEST(GrupeElemente, WindowsAreGroupedByWhatTheSettingsName) {
    const auto order = NewTestOrder(SharedEngine());
    AddFixedWindow(*order);
    AddArchedWindow(*order, 1200, 1600, 300);
    AddTwoLeaves(*order);
    TValoriSetari settings;
    EXPECT_EQ(CreazaGrupeElemente(*order, settings), QStringList{u"1,2,3"_s});
    settings.MediuDeLucru_cbxImparteCom_FN = true;
    EXPECT_EQ(CreazaGrupeElemente(*order, settings), (QStringList{u"1,3"_s, u"2"_s}));
}

TEST(CoduriElemente, OverlappingCodesAreGivenAnewOnlyWhenAsked) {
    TFunctiiNV& functii = *SharedEngine().FunctiiNV();
    const auto order = NewTestOrder(SharedEngine());
    TFereastraUsa& three = AddFixedWindow(*order, 1000, 1000, 3);
    TFereastraUsa& one = AddFixedWindow(*order);
    functii.GenereazaCodUnicElement(*order, false);
    EXPECT_EQ(one.CodUnicElement(), three.CodUnicElement() + 3);
    EXPECT_FALSE(functii.CodUnicElementSeSuprapun(*order));

    one.SetCodUnicElement(three.CodUnicElement() + 2);
    EXPECT_TRUE(functii.CodUnicElementSeSuprapun(*order));
    EXPECT_FALSE(functii.GenereazaCodUnicElement(*order, false));
    EXPECT_TRUE(functii.GenereazaCodUnicElement(*order, true));
    EXPECT_EQ(three.CodUnicElement(), 1);
    EXPECT_EQ(one.CodUnicElement(), 4);
}

} // namespace
