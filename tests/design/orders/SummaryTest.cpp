// What an order counts, lists and includes, and its messages.
#include "KSComponents/files/ArhivaZip.h"
#include "design/engine/library/FunctiiNV.h"
#include "tests/design/orders/OrderFixture.h"

#include <QBuffer>

namespace {

// 1: two pieces of 1.4 x 1.4 m with two leaves. 2: three pieces of a panel of two windows of 0.9 x 1.2 m, the first with a
// sash. 3: a door of 1 x 2.1 m.
class Summary : public TOrderFixture {
protected:
    TFereastraUsa& leaves = AddTwoLeaves(*order);
    TPanou& panel = AddPanelOfTwo(*order);
    TFereastraUsa& door = AddDoor(*order);

    void SetUp() override {
        leaves.SetNrBucati(2);
        panel.SetNrBucati(3);
    }
    // Applies a list of elements separated by commas, after which only what it names counts as
    // included. The kind of list is set first. Methods that take no choice of what to count, such
    // as SuprafataTotalaTamplarieMP, follow the inclusion from then on too. It may be called again
    // with another list.
    void MakeFirm(const QString& elements) {
        order->FTipListaLaDeschidere = tlComenzi;
        order->SeteazaElementeleComenzii(elements);
    }
};

TEST_F(Summary, MembersCountWithThePiecesOfTheirPanel) {
    // Each sum runs over leaves, panel and door. The panel gives 3 x 2 = 6 windows and 6 panes but
    // only 3 sashes, as one member has none, and as a position it counts just its 3 pieces.
    EXPECT_EQ(order->NrTotalFerestreUsi(mnfuToate), 2 + 6 + 1);
    EXPECT_EQ(order->NrTotalUsi(mnfuToate), 1);
    EXPECT_EQ(order->NrTotalCcv(), 4 + 3 + 1);
    EXPECT_EQ(order->NrTotalTermopane(mnfuToate), 4 + 6 + 1);
    EXPECT_EQ(order->NrTotalPozitii(mnfuToate), 2 + 3 + 1);
    EXPECT_NEAR(order->SuprafataTotalaTamplarieMP(), 2 * 1.96 + 6 * 1.08 + 3 * panel.SuprafataImbinariMP() + 2.1, 1e-9);
    EXPECT_EQ(order->CoduriCcv(), u"C60, U60"_s);
    EXPECT_EQ(order->SeturiFeronerie(), u"O13\r\nOB13\r\nUS65"_s);
    EXPECT_EQ(order->MarciFeronerie() + order->DenTermopane() + order->ListaCulori(), u"Feroline24 ClarAlb"_s);

    // Only the second member, still in three pieces, and the door remain. The panel itself is not
    // named, so its connecting profiles and the area of its joints drop out. That member has no
    // sash, so the codes left are the door's.
    MakeFirm(u"2002,3"_s);
    EXPECT_EQ(order->NrTotalFerestreUsi(mnfuInclusInComanda), 3 + 1);
    EXPECT_EQ(order->NrTotalPrLegAdausTocAcc(mnfuInclusInComanda), 0);
    EXPECT_NEAR(order->SuprafataTotalaTamplarieMP(), 3 * 1.08 + 2.1, 1e-9);
    EXPECT_EQ(order->CoduriCcv() + order->SeturiFeronerie(), u"U60US65"_s);
}

TEST_F(Summary, ArchedProfilesAreCountedInFramesAndSashes) {
    TFereastraUsa& arched = PutSash(AddArchedWindow(*order, 900, 1400, 200), 450, 800, mdOBS);
    arched.SetNrBucati(2);
    // One arch in the frame and one in the sash, times two pieces. The other positions have none.
    EXPECT_EQ(order->NumarProfileCuBolta(), 4);
    EXPECT_EQ(order->NrTotalFormeNereg(mnfuToate), 2);
}

TEST_F(Summary, TheElementListIsAppliedAndWrittenBack) {
    AddAccessory(*order->FAccesorii);
    // Blanks around an entry are ignored, and empty entries, unknown words and negative numbers
    // are dropped. 2001 is the first member, and 2000 stands for the panel's own parts, such as
    // its connecting profiles.
    MakeFirm(u" 1 ,2001,,2000,cuvant,-1,Accesorii"_s);
    EXPECT_EQ(order->ListaElementeComanda(false), u"1,2,Accesorii"_s); // a member makes its panel count
    panel.Stocat().FInclusInComanda = false;
    EXPECT_EQ(order->ListaElementeComanda(false), u"1,2001,2000,Accesorii"_s);

    // F000 is a window that is a position itself, F001 and F002 are the members of a panel counted
    // from 1, and L001 is its first connecting profile, included through 2000. Letters must match
    // in case, so f001 is not found, and neither is anything at the unknown position 9.
    const std::tuple<int, QString, bool> rows[] = {
        {1, u"F000"_s, true}, {3, u"F000"_s, false}, {2, u"F001"_s, true}, {2, u"F002"_s, false},
        {2, u"L001"_s, true}, {2, u"f001"_s, false}, {9, {}, false},       {PozitieAccesoriiComanda, u"A000"_s, true}};
    for (const auto& [position, code, included] : rows)
        EXPECT_EQ(order->ConsumElm_InclusInComanda(position, code), included) << position << qPrintable(code);
    door.SetCodUnicElement(7);
    panel.GetProfileLegatura(0)->SeteazaCodUnicElement(8);
    // Code 7 is the door, which is not on the list, and 8 the connecting profile, which is. Code 0
    // never counts as included.
    EXPECT_EQ(std::tuple(order->CodUnicElementInclusInComanda(7), order->CodUnicElementInclusInComanda(8),
                         order->CodUnicElementInclusInComanda(0)),
              std::tuple(false, true, false));

    order->ReseteazaElementeleComenzii();
    EXPECT_EQ(order->ListaElementeComanda(false), u"1,2,3,Accesorii"_s);
}

TEST_F(Summary, AGroupOfAccessoriesIsIncludedWholeOrByReferences) {
    // A reference is the position and the index from 0, with position 0 for the order's own list.
    // This makes 0.0 and 0.1 in G, 0.2 without a group, 3.0 at the door in G, and 2.0 at the panel
    // in g, a different group when it comes to inclusion.
    for (const QString& group : {u"G"_s, u"G"_s, u""_s}) AddAccessory(*order->FAccesorii, group);
    AddAccessory(*door.FAccesorii, u"G"_s);
    AddAccessory(*panel.FAccesorii, u"g"_s);
    EXPECT_EQ(order->GrupeAccesorii(), u"0\r\nG"_s);
    EXPECT_EQ(order->GrupeAccesoriiDeImpartit().Text(), u"0\r\nG\r\ng\r\n"_s);

    MakeFirm(u"AccGr=G"_s);
    EXPECT_EQ(order->ListaElementeComanda(false), u"AccGr=G"_s);
    EXPECT_EQ(order->ListaElementeComanda(true), u"AccGr=G,AccNo=0.0;0.1;3.0"_s);
    // References narrow the group down: 0.0 and 3.0 are in G but not named, so they are out. An
    // entry without a position, an unknown position 9 and an index past the end are dropped
    // silently.
    MakeFirm(u"AccGr=G,AccNo=0.1;.5;9.0;0.9"_s);
    EXPECT_EQ(order->ListaElementeComanda(false), u"AccGr=G,AccNo=0.1"_s);
    // A reference that is no number throws, and the inclusion from before stays as it was.
    EXPECT_THROW(MakeFirm(u"1,AccNo=0.x"_s), EConvertError);
    EXPECT_EQ(order->ListaElementeComanda(false), u"AccGr=G,AccNo=0.1"_s);
    // No accessory is in this group, so none is included, even though Accesorii is on the list.
    MakeFirm(u"Accesorii,AccGr=---"_s);
    EXPECT_FALSE(order->AreAccesoriiIncluseInComanda());
}

TEST_F(Summary, FirstValuesAreThoseOfWhatIsIncluded) {
    panel.FereastraUsa(0)->FCuloare = {u"Unu"_s};
    panel.FereastraUsa(1)->FCuloare = {u"Doi"_s};
    TAccesoriu& accessory = AddAccessory(*order->FAccesorii);
    accessory.Culoare = u"Acc"_s;
    accessory.SerieProfile = u"Sigma 70"_s;
    MakeFirm(u"2002"_s);
    // Naming a member makes its panel count, so the colour is still that of the first member. Once
    // the panel's own flag is off, the first included member decides.
    EXPECT_EQ(order->Culoare_PrimulObj().Baza, u"Unu"_s);
    panel.Stocat().FInclusInComanda = false;
    EXPECT_EQ(order->Culoare_PrimulObj().Baza, u"Doi"_s);
    MakeFirm(u"Accesorii"_s);
    EXPECT_EQ(order->Culoare_PrimulObj().Baza + order->SerieProfile_PrimulObj() + order->SubSerieProfile_PrimulObj(),
              u"AccSigma 70"_s);
}

TEST_F(Summary, StatisticsAreKeptInAllBySeriesAndByColour) {
    // Both variables have the code Total, so they are added up to 105 for the whole order. The
    // accessory has neither series nor colour, so the rows by series and by colour show 100.
    leaves.SetVariabileAdausuri({{true, u"Total"_s, u"Totalul"_s, {}, {}, 100, false}});
    order->FAccesorii->FVariabileAdausuri = {{true, u"Total"_s, u"Altul"_s, {}, {}, 5, false}};
    AddAccessory(*order->FAccesorii);
    QByteArray stored = order->CreazaTabelVariabileStatisticaInStreamCriptat();
    // The stream is decrypted in place and only then unpacked. The steps cannot be swapped.
    ASSERT_TRUE(engine.FunctiiNV()->DecripteazaCuParolaCFU(stored));
    QBuffer bytes;
    bytes.setData(DezarhiveazaInStream(stored));
    bytes.open(QIODevice::ReadOnly);
    TKSClientDataSet table;
    table.LoadFromStream(bytes);
    table.SetIndexFieldNames(u"Cod;Serie;Culoare"_s);

    // For each code: the whole order, its colour, its series.
    EXPECT_EQ(Column(table, u"Cod"_s),
              u"001 001 001 002 002 002 003 003 003 004 004 004 005 005 006 006 Total Total Total"_s);
    table.SetFilter(u"Cod<>'005'"_s);
    table.SetFiltered(true);
    EXPECT_EQ(Column(table, u"Valoare"_s), u"9 5 5 8 4 4 1 1 1 0 0 0 8 6 105 100 100"_s);
    // Column leaves the table on its last row, which is Total by series. The name is the window's
    // and not the "Altul" of the accessories.
    EXPECT_EQ(ValoareCampText(table, u"Denumire"_s), u"Totalul (Sigma 60)"_s);
}

TEST_F(Summary, DiscountsComeOffThePricesUnlessATotalIsStored) {
    for (TObjComanda* position : order->ListaToateFerUsiSiPanouri())
        position->SetVariabileAdausuri({{true, u"PretTamplarie"_s, {}, {}, {}, 100.004, false}});
    order->SetswReConsum(false);
    double sum = 0;
    // Each position's price is rounded to a whole number before it is added, so the 100.004 above
    // shows whether the order does the same.
    for (TObjComanda* position : order->ListaObjComanda())
        sum += std::round(engine.FunctiiNV()->CautaPretObjCom(*position));
    // With a sum of 0 the comparison below would hold whatever the discount does.
    ASSERT_GT(sum, 0);
    order->StocatComanda().FDiscount = 10;
    order->StocatComanda().FDiscount2 = 50; // not in cascade at this plant
    EXPECT_DOUBLE_EQ(order->ValoareComanda(0), sum * 0.9);
    // A stored total replaces the sum and takes no discount. It is only rounded to two decimals.
    order->SetValoareTotala(77.777);
    EXPECT_DOUBLE_EQ(order->ValoareComanda(-2), 77.78);
}

TEST_F(Summary, MessagesNameTheirPositions) {
    order->FAccesorii->MsgErrAdd(u"a"_s);
    // The order reports that there is an error in its accessories, but its text does not include
    // it. Errors are also kept apart from the messages that block saving.
    EXPECT_TRUE(order->AreMsgErr() && order->MsgErrText().isEmpty());
    EXPECT_FALSE(order->AreMsgBlockSave());

    door.MsgBlockSaveAdd(u"b"_s);
    door.FAccesorii->MsgBlockSaveAdd(u"c"_s);
    door.OchiRadacina()->MsgBlockSave_IntroducereSetFeronerie_Add(u"d"_s);
    order->FAccesorii->MsgBlockSaveAdd(u"e"_s);
    // Messages are collected from the window, its accessories, its root opening and the order's
    // accessories. Each line starts with where it came from. They block saving but not the
    // reports.
    EXPECT_EQ(order->MsgBlockSaveText(),
              u"%1: b\r\n%1 (Accesorii): c\r\n%1: d\r\nAccesorii: e\r\n"_s.arg(order->DenumirePozitie(door)));
    EXPECT_FALSE(order->AreMsgBlockReports());
}

} // namespace
