// The orders in which a machine may ask for its drawers to be numbered.
#include "design/calculation/cutting/Sertare.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "tests/design/cutting/CuttingFixture.h"

namespace {

// Only names the table of windows; the test keeps that in the local database.
struct TProductionNames : IDateNVTalvik {
    // SQL_DB returns a reference, so the text has to live as long as this object.
    QString Qualifier;

    bool BazaTalvikExista() const override { return true; }
    const QString& SQL_DB() const override { return Qualifier; }
    bool TableExists(const QString&, bool) override { return true; }
    // The year makes no difference, so one table serves all orders of the test.
    QString NumeTabelFerestreAn(int) const override { return u"ferestre"_s; }
    QString NumeTabelProfileAn(int) const override { return {}; }
    bool OfertaExista(const QString&) override { return true; }
    QStringList CompleteazaCoduriBareCuFiltru(const QString&, const QVariantList&) override { return {}; }
};

// Returns the drawers of the frame, its bars, the sashes and the beads.
std::string Drawers(TFereastraUsa& window) {
    // The windows' parts are parted by "|" and the pieces within a part by ";". A window without
    // bars and sashes leaves two parts empty, as in "1, 2|||1, 2", where "1, 2" are the drawers of
    // its two copies.
    QStringList sashes, beads;
    for (const TRama* sash : window.CcvSort()) sashes += sash->FSertarCcvToc;
    for (const TOchi* glass : window.OchiuriCuGeamSort()) beads += glass->FSertarBagheta;
    return QStringList{window.FSertarFerUsa, window.Toc()->FSertarBndRama, sashes.join(u';'), beads.join(u';')}
        .join(u'|')
        .toStdString();
}

TEST_F(Cutting, DrawersOfFixedWindowsMayComeFirst) {
    TFereastraUsa& leaves = AddTwoLeaves(*Order);
    TFereastraUsa& fixed = AddFixedWindow(*Order, 1000, 1400, 2);
    Engine->VarNV()->SertarToc_PrimeleCeleFaraCcv = true;
    // The fixed window gets the first drawers although it was added and is passed last. Frames,
    // bars, sashes and beads are counted apart, so the first bar has drawer 1 while its frame has
    // 3.
    AtribuieSertare(*Engine, nullptr, {Order.get()}, {&leaves, &fixed});
    EXPECT_EQ(Drawers(fixed), "1, 2|||1, 2");
    EXPECT_EQ(Drawers(leaves), "3|1|1;2|3;4");
}

TEST_F(Cutting, EachCornerJointBeginsInANewRack) {
    TFereastraUsa& hfl = AddTwoLeaves(*Order);
    hfl.SetPermiteImbTehnoHFL(true);
    hfl.SetTipImbColtDorita(1);
    hfl.TipImbColt(true);
    TFereastraUsa& fixed = AddFixedWindow(*Order, 1000, 1400, 2);
    TFereastraUsa& leaves = AddTwoLeaves(*Order);
    Engine->VarNV()->SertarTocSiCcv_DupaTipImbColt = true;
    TSqlQuery machine(&Engine->DateLoc()->ucDL);
    // A rack for frames holds 5 x 2 = 10 drawers, another one 2 x 2 = 4.
    machine.Open(u"SELECT 2 AS ColoaneRastel, 2 AS LiniiRastel, 5 AS ColoaneRastel_Toc, 2 AS LiniiRastel_Toc"_s);
    // The window with the other joint is passed first but numbered last. Its frame skips from 3 to
    // 11, the start of the next rack, its bar from 1 to 5 and its sashes from 2 to 5.
    AtribuieSertare(*Engine, &machine, {Order.get()}, {&hfl, &fixed, &leaves});
    EXPECT_EQ(Drawers(fixed), "1, 2|||1, 2");
    EXPECT_EQ(Drawers(leaves), "3|1|1;2|3;4");
    EXPECT_EQ(Drawers(hfl), "11|5|5;6|5;6"); // racks of 10 frames, of 4 for the others; that of the beads was just full
}

TEST_F(Cutting, DrawersFollowTheDeliveryRacks) {
    const auto other = NewOrder(*Engine);
    TFereastraUsa& fixed = AddFixedWindow(*Order, 1000, 1400, 2);
    TFereastraUsa& leaves = AddTwoLeaves(*other);
    Engine->SetDateNVTalvik(std::make_unique<TProductionNames>());
    Engine->VarNV()->SertarTocSiCcv_DupaRastelLivrare = true;
    auto& database = Engine->DateLoc()->ucDL;
    database.Execute(
        u"CREATE TABLE ferestre (IDUnicOferta VARCHAR(20), NrFer INTEGER, CodUnicElement INTEGER, RastelLivrare INTEGER)"_s);
    // Ordered by number the racks are 2, 3 and 10: the second copy of the fixed window, the
    // leaves, then its first copy. As text, 10 would come first. The row of the offer 'other' must
    // have no effect.
    database.Execute(u"INSERT INTO ferestre VALUES (:A, 1, 1, 10), (:A, 1, 2, 2), (:B, 1, 1, 3), ('other', 1, 1, 1)"_s,
                     {u"A"_s, Order->FIDUnicOferta, u"B"_s, other->FIDUnicOferta});
    AtribuieSertare(*Engine, nullptr, {Order.get(), other.get()}, {&fixed, &leaves});
    EXPECT_EQ(Drawers(fixed), "3, 1|||4, 1");
    EXPECT_EQ(Drawers(leaves), "2|1|1;2|2;3");

    // Two orders of one offer share its rows; what is not in production yet comes last.
    TFereastraUsa& second = AddTwoLeaves(*other);
    // Takes number 2 in its order, so the window added next is number 3, for which the table has
    // no row. It is not passed to AtribuieSertare itself.
    AddTwoLeaves(*Order); // made in the other order
    TFereastraUsa& later = AddFixedWindow(*Order);
    other->FIDUnicOferta = Order->FIDUnicOferta;
    database.Execute(u"DELETE FROM ferestre"_s);
    // The elements are numbered through the whole offer: 1 and 2 are the copies of window 1, and 3
    // is window 2, found in the other order. The racks 1, 2 and 3 put it between the two copies.
    database.Execute(u"INSERT INTO ferestre VALUES (:A, 1, 1, 1), (:A, 1, 2, 3), (:A, 2, 3, 2)"_s,
                     {u"A"_s, Order->FIDUnicOferta});
    AtribuieSertare(*Engine, nullptr, {Order.get(), other.get()}, {&later, &fixed, &second});
    EXPECT_EQ(Drawers(fixed), "1, 3|||1, 4");
    EXPECT_EQ(Drawers(second), "2|1|1;2|2;3");
    EXPECT_EQ(Drawers(later), "4|||5");
}

} // namespace
