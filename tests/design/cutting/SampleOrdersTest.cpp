// The cutting lists of the three sample orders, worked out by hand, and what must hold for any window.
//
// Sigma 60 has a weld allowance of 3: an end cut at an angle a gets 3 / sqrt(2) / sin(a), that is 3 at 45 degrees and
// 2.12 at 90. Inner lines: frame 44, threshold 4, sash 56, door sash 84, bar 18, false mullion 10. Total lines: frame 64,
// sash 76, bar 38. A sash lies 12 (air gap) - 20 (lip) beyond the inner line: 36 inside the frame, 10 beside a bar's axis.
// Over a threshold the air gap is 16.
// No profile has a steel set-back, so a steel of a side stops 1 short of each end.
#include "samples/orders/SampleOrders.h"
#include "design/model/window/FereastraUsa.h"
#include "tests/design/cutting/CuttingList.h"

#include <random>

namespace {

const QString Cut = u"PozProfil CodP LungP Unghi1 Unghi2 CodO0 LungO"_s;
const QString Bead = u"PozProfil CodP LungP Unghi1 Unghi2"_s;

TEST(SampleOrders, FixedWindowOfTwoPieces) {
    const auto order = MakeSampleOrder(SharedEngine(), 1);
    const TCuttingList list(*order);
    EXPECT_EQ(list.ErrorText(), "");
    EXPECT_EQ(list.Rows(Cut + u" NrBucati GrupaInSertar LungPInterior"_s, u"PozFerUsa=1"_s),
              (TLines{"Sus|T60|1006|45|45|R61|998|2|20|878",  // 1000 + 2 x 3; inside 2 x 64 less
                      "Dr|T60|1406|45|45|R61|1398|2|11|1278", // 1400 + 2 x 3
                      "Jos|T60|1006|45|45|R61|998|2|21|878",  //
                      "St|T60|1406|45|45|R61|1398|2|10|1278", //
                      "1Sus|G64|912|45|45||0|2|120|872",      // 1000 - 2 x 44; inside 2 x 20 less
                      "1Dr|G64|1312|45|45||0|2|111|1272",     // 1400 - 2 x 44
                      "1Jos|G64|912|45|45||0|2|121|872",      //
                      "1St|G64|1312|45|45||0|2|110|1272"}));
}

TEST(SampleOrders, TwoLeavesOnAFalseMullion) {
    const auto order = MakeSampleOrder(SharedEngine(), 1);
    const TCuttingList list(*order);
    // Between the total lines 1400 - 2 x 64, and 64 - 44 into the rebate at each end.
    EXPECT_EQ(list.Rows(Cut + u" C_DifA C_DifB"_s, u"PozFerUsa=2 AND Ordine=4"_s),
              TLines{"1V|V60|1312|90|90|R61|1312|-44|-44"});
    // A leaf is 700 - 36 - (10 + 12 - 20) = 662 wide and 1400 - 2 x 36 = 1328 high; its handle is half way up, plus 3.
    EXPECT_EQ(list.Rows(Cut + u" CotaManerP ID_Sertar"_s, u"PozFerUsa=2 AND Ordine=5"_s),
              (TLines{"1Sus|C60|668|45|45|R61|660|0|1", "1Dr+M|C60|1334|45|45|R61|1326|667|1",
                      "1Jos|C60|668|45|45|R61|660|0|1", "1St|C60|1334|45|45|R61|1326|0|1",
                      "2Sus|C60|668|45|45|R61|660|0|2", "2Dr|C60|1334|45|45|R61|1326|0|2",
                      "2Jos|C60|668|45|45|R61|660|0|2", "2St|C60|1334|45|45|R61|1326|0|2"}));
    // 662 - 2 x 56 and 1328 - 2 x 56.
    EXPECT_EQ(list.Rows(u"LungP"_s, u"PozFerUsa=2 AND Ordine=8"_s),
              (TLines{"550", "1216", "550", "1216", "550", "1216", "550", "1216"}));
}

TEST(SampleOrders, DoorWithAThreshold) {
    const auto order = MakeSampleOrder(SharedEngine(), 1);
    const TCuttingList list(*order);
    // The jambs run to the floor and are welded only at the top; the threshold stops 20 short of each side. The sash is
    // 1000 - 2 x 36 = 928 wide and 2100 - 36 - (4 + 16 - 20) = 2064 high, its beads 2 x 84 less.
    EXPECT_EQ(list.Rows(u"Ordine "_s + Bead + u" CodO0"_s, u"PozFerUsa=3"_s),
              (TLines{"1|Sus|T60|1006|45|45|R61", "1|Dr|T60|2103|45|90|R61", "2|Jos|P60|960|90|90|",
                      "1|St|T60|2103|90|45|R61", "5|1Sus|U60|934|45|45|R62", "5|1Dr|U60|2070|45|45|R62",
                      "5|1Jos|U60|934|45|45|R62", "5|1St+M|U60|2070|45|45|R62", "8|1Sus|G64|760|45|45|",
                      "8|1Dr|G64|1896|45|45|", "8|1Jos|G64|760|45|45|", "8|1St|G64|1896|45|45|"}));
    EXPECT_EQ(list.Rows(u"Unghi1Bold Unghi2Bold CodPrag"_s, u"PozFerUsa=3 AND Ordine=1"_s),
              (TLines{"||P60", "|X|P60", "X||P60"}));
    EXPECT_EQ(list.Rows(u"LungO"_s, u"PozFerUsa=3 AND (Ordine=1 OR Ordine=5)"_s),
              (TLines{"998", "2098", "2098", "926", "2062", "926", "2062"}));
    // Rings are numbered through the order, one number for each piece; the door's frame is welded on three sides.
    EXPECT_EQ(list.Welds(u"PozFerUsa ID_Rama ID_RamaDeLaToc DimX DimY NrLaturi SW_TOC CodPJos"_s),
              (TLines{"1|1|1|1000|1400|4|X|T60", "2|3|3|1400|1400|4|X|T60", "2|4|3|662|1328|4||C60",
                      "2|5|3|662|1328|4||C60", "3|6|6|1000|2100|3|X|", "3|7|6|928|2064|4||U60"}));
}

// The arch of 300 over 1200 has the radius 750 and its centre at (600, 750). On the circle of radius r a point x beside
// the middle lies at y(r, x) = 750 - sqrt(r^2 - x^2). An arched piece gets 300 more at each end.
TEST(SampleOrders, ArchedWindow) {
    const auto order = MakeSampleOrder(SharedEngine(), 2);
    const TCuttingList list(*order);
    EXPECT_EQ(
        list.Rows(Cut, u"PozFerUsa=1 AND Ordine<=5"_s),
        (TLines{"Sus|T60|1995.19|90|90||0", // 2 x 750 x asin(600 / 750) = 1390.94, + 600 + 2 x 2.12
                // The inner corner is y(686, 536) - 300 = 21.86 lower: atan(64 / 21.86); 1300 + 2.24 + 3.
                "Dr|T60|1305.24|71.1|45|R61|1298", "Jos|T60|1206|45|45|R61|1198", "St|T60|1305.24|45|71.1|R61|1298",
                // 1536 - y(686, 38) = 1470.95, + 2 x (64 - 44 - 5), + 30 on the arch; the steel 2 x 10 less.
                "1V|B60|1530.95|90|90|R61|1510.95",
                "1Sus|C60|1244.46|90|90||0", // 714 x (asin(564 / 714) - asin(10 / 714)) = 640.22, + 604.24
                // 1564 - y(714, 10) = 1527.93; atan(76 / (y(638, 86) - y(714, 10))); + 3.12 + 3.
                "1Dr|C60|1534.05|42.9|45|R61|1525.93",
                "1Jos|C60|560|45|45|R61|552", // 600 - 36 - 10, + 6
                // 1564 - y(714, 564) = 1251.84; atan(76 / (y(638, 488) - y(714, 564))); + 3 + 2.25.
                "1St+M|C60|1257.09|45|70.5|R61|1249.84"}));
    EXPECT_EQ(list.Rows(u"HBoltaCerc RazaCerc CoardaCerc"_s, u"PozFerUsa=1 AND Ordine=1 AND PozProfil='Sus'"_s),
              TLines{"300|750|1200"});
    // Beads lie on the radius 658 in the sash and 706 in the frame, and halve the angles between the tangents.
    EXPECT_EQ(
        list.Rows(Bead, u"PozFerUsa=1 AND Ordine=8"_s),
        (TLines{"1Sus|G64|1114.27|70.3|42.1", // 658 x (50.54 - 5.76 degrees) + 600; (90 + 50.54) / 2, (90 - 5.76) / 2
                "1Dr|G64|1412.68|42.1|45",    // 1508 - y(658, 66)
                "1Jos|G64|442|45|45",         // 554 - 2 x 56
                "1St|G64|1176.21|45|70.3",    // 1508 - y(658, 508)
                "2Sus|G68|1222.2|44.3|71",    // 706 x (51.96 - 1.46 degrees) + 600; Renov glazes frames 4 thicker
                "2Dr|G68|1241.09|71|45",      // 1556 - y(706, 556)
                "2Jos|G68|538|45|45",         // 600 - 18 - 44
                "2St|G68|1511.77|45|44.3"})); // 1556 - y(706, 18)
}

// They are 30 wide, mitred at the top and butted at the bottom.
TEST(SampleOrders, AdditionalProfilesAroundTheArch) {
    const auto order = MakeSampleOrder(SharedEngine(), 2);
    const TCuttingList list(*order);
    EXPECT_EQ(list.Rows(Bead + u" C_DifA C_DifB"_s, u"PozFerUsa=1 AND Ordine=7"_s),
              (TLines{"Sus|A60|2066.76|90|90|30|30",       // 2 x 780 x asin(630 / 780) = 1466.76, + 600
                      "Dr|A60|1309.89|71.8|90|9.89|0",     // 300 - y(780, 630) = 9.89; atan(30 / 9.89)
                      "Jos|A60|1230|90|90|30|0",           // under the right one
                      "St|A60|1339.89|90|71.8|30|9.89"})); // beside the bottom one
}

TEST(SampleOrders, TransomOverASash) {
    const auto order = MakeSampleOrder(SharedEngine(), 2);
    const TCuttingList list(*order);
    // 1200 - 2 x 64 + 2 x (64 - 44 - 5); milled to the inner lines.
    EXPECT_EQ(list.Rows(Cut + u" CodO1 LungBandouFrezat CuloareP"_s, u"PozFerUsa=2 AND Ordine=3"_s),
              TLines{"1O|B60|1102|90|90|R61|1082||1112|Maro;Nuc;;"});
    // The transom is measured from the cut end of each side, clockwise: 1000 + 3 above the bottom, 400 + 3 below the top.
    EXPECT_EQ(list.Rows(u"PozProfil LegT1 DimBaghete"_s, u"PozFerUsa=2 AND Ordine=1"_s),
              (TLines{"Sus||1112", "Dr|1003,1003,90,|338", "Jos||", "St|403,403,90,|338"}));
    // 1200 - 2 x 36 and 1000 - 36 - 10; each has the chosen steel and no other.
    EXPECT_EQ(list.Rows(u"PozProfil LungP CodO0 CodO1"_s, u"PozFerUsa=2 AND Ordine=5"_s),
              (TLines{"2Sus|1134|R61|", "2Dr|960|R61|", "2Jos|1134|R61|", "2St+M|960|R61|"}));
    EXPECT_EQ(list.Welds(u"BndOrizNeSud_Cod BndOrizNeSud_Cota"_s, u"PozFerUsa=2 AND SW_TOC='X'"_s), TLines{"B60|400"});
}

TEST(SampleOrders, GlazingBarAndShutter) {
    const auto order = MakeSampleOrder(SharedEngine(), 2);
    const TCuttingList list(*order);
    EXPECT_EQ(list.ErrorText(), "");
    // The daylight, 600 - 38 - 64, on both faces of the glass; 1400 / 50 slats of 1200 - 10.
    EXPECT_EQ(list.Rows(u"PozFerUsa CodP DenP CuloareP LungP NrBucati"_s, u"Ordine>=10"_s),
              (TLines{"1|SA1|Spros aplicat 25|Maro|498|2", "2|LAM|Lamela|Alb|1190|28"}));
}

// Its axis runs from (500, 0) to (1000, 866.03).
TEST(SampleOrders, SlopedBar) {
    const auto order = MakeSampleOrder(SharedEngine(), 2);
    const TCuttingList list(*order);
    // The long face, 38 beside the axis, meets the total lines 45 / sin 60 and 468.91 / cos 60 from its start: 885.86
    // apart. A slanted end has no fastening in the catalogue, so the ends add the whole 20 / sin 30 and 20 / sin 60. The steel loses the two cuts, 76 / tan 30 and 76 / tan 60.
    EXPECT_EQ(list.Rows(u"CodP LungP Unghi1 Unghi2 LungO C_DifA C_DifB Unghi1Bold Unghi2Bold"_s,
                        u"PozFerUsa=3 AND Ordine=3"_s),
              TLines{"B60|948.95|30|60|773.44|0|0|X|X"});
    // The triangle's top is 956 - (500 + 44 / tan 60 + 18 / sin 60) = 409.81, its other sides that x tan 60 and x 2.
    EXPECT_EQ(list.Rows(u"LungP Unghi1 Unghi2"_s, u"PozFerUsa=3 AND Ordine=8 AND NrTermopanBagheta=2"_s),
              (TLines{"409.81|30|45", "709.82|45|15", "819.62|15|30"}));
}

// Sigma 70 is 4 wider: inner lines 48 and 60, so a sash lies 40 inside the frame.
TEST(SampleOrders, PanelWithAConnector) {
    const auto order = MakeSampleOrder(SharedEngine(), 3);
    const TCuttingList list(*order);
    EXPECT_EQ(list.ErrorText(), "");
    EXPECT_EQ(list.Rows(Cut + u" TipObj PozFerUsa PozObiect NrRama"_s, u"Ordine=6"_s),
              TLines{"V|I70|1200|90|90|R72|1200|P|1000|1|-1"});
    EXPECT_EQ(list.Rows(u"PozFerUsa PozObiect CodP LungP"_s, u"Ordine<>6 AND PozProfilSimplu='Sus'"_s),
              (TLines{"1001|1|T70|906", "1001|1|C70|826", "1001|1|G78|700", // 900 + 6; 820 + 6; 820 - 2 x 60
                      "1002|1|T70|906", "1002|1|G78|804"}));                // 900 - 2 x 48
}

TEST(Runs, EveryPieceOfAPositionGetsItsOwnDrawerAndCode) {
    const auto order = MakeSampleOrder(SharedEngine(), 1);
    const TCuttingList list(*order, {.swCuID = true});
    EXPECT_EQ(list.Rows(u"PozFerUsa NrBucataFereastra NrBucati ID_Sertar MaxID_Sertar CodUnicElement ID_Rama "
                        u"ID_Sertare_Cercevele ID_Sertare_Bagheta"_s,
                        u"Ordine=1 AND PozProfil='Sus'"_s),
              (TLines{"1|1|1|1|4|1|1||1", "1|2|1|2|4|2|2||2", "2|1|1|3|4|3|3|1, 2|3, 4", "3|1|1|4|4|4|6|3|5"}));
    EXPECT_EQ(list.Rows(u"MaxID_Sertar"_s, u"Ordine=2"_s), TLines{""}); // a threshold takes no part
}

TEST(Runs, OffersAndHiddenPositionsLeaveTheWindowsOut) {
    const auto order = MakeSampleOrder(SharedEngine(), 3);
    EXPECT_EQ(TCuttingList(*order, {.TipGenerare = tgddOfertare}).Rows(u"CodP"_s), TLines{"I70"});
    order->FAscundeFerUsi = true;
    EXPECT_EQ(TCuttingList(*order).Rows(u"CodP"_s), TLines{});
    EXPECT_EQ(TCuttingList(*order, {.DebitareCompleta = true}).Rows(u"CodP"_s).size(), 21U); // 12 + 8 + 1
}

TEST(Runs, OnlyASingleOrderKeepsItsRows) {
    TNVEngine& engine = SharedEngine();
    const auto first = NewOrder(engine), second = NewOrder(engine, u"Sigma 70"_s);
    AddFixedWindow(*first);
    AddFixedWindow(*second);
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(engine, {first.get(), second.get()});
    EXPECT_EQ(LinesOf(engine.DateList()->cdsDimDebGen, u"CodP ID_Sertar"_s, u"PozProfilSimplu='Sus'"_s),
              (TLines{"T60|1", "G64|1", "T70|2", "G78|2"}));
    EXPECT_EQ(first->FcdsDimDebGen->RecordCount() + second->FcdsDimDebGen->RecordCount(), 0);
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(engine, {second.get()});
    EXPECT_EQ(second->FcdsDimDebGen->RecordCount(), 8);
}

TEST(Runs, AMissingSeriesIsToldAndTheOtherWindowsAreCut) {
    const auto order = NewOrder(SharedEngine());
    AddFixedWindow(*order).FSerieProfile = u"Omega"_s;
    AddFixedWindow(*order);
    const TCuttingList list(*order);
    EXPECT_EQ(list.Errors.Count(), 2);
    EXPECT_NE(list.ErrorText().find("seria de profile Omega"), std::string::npos);
    EXPECT_EQ(list.Rows(u"PozFerUsa"_s), TLines(8, "2"));
}

QString AllColumnsButThePicture(const TDataSet& table) {
    QStringList names;
    for (int i = 0; i < table.FieldCount(); ++i) names += table.Fields(i).FieldName();
    names.removeAll(u"Imagine"_s); // counts on in the reports' list of objects
    return names.join(u' ');
}

TEST(GeneratedWindows, HaveSoundLengthsAndTheSameTablesInASecondRun) {
    std::mt19937 random(13);
    const auto between = [&](int low, int high) { return double(low + int(random() % unsigned(high - low + 1))); };
    const auto order = NewOrder(SharedEngine());
    for (int i = 0; i < 8; ++i) {
        AddFixedWindow(*order, between(300, 2000), between(300, 2400), 1 + i % 3);
        AddTwoLeaves(*order, between(1100, 1800), between(700, 1500));
        AddArchedWindow(*order, between(900, 1600), between(1000, 2000), between(40, 440));
        AddArchedWithMullion(*order, between(1100, 1500), between(1300, 1600), between(60, 350));
        AddTransomOverSash(*order, between(600, 1200), between(1300, 1700), between(300, 600));
        AddDoor(*order, between(800, 1150), between(2000, 2300));
    }
    TDateList& tables = *SharedEngine().DateList();
    const TOptiuniDimDeb options{.swCuID = true, .swFeronerie = true, .swInclusivSipciNereg = true};
    const TCuttingList first(*order, options);
    const QString columns = AllColumnsButThePicture(tables.cdsDimDebGen);
    const QString weldColumns = AllColumnsButThePicture(tables.cdsListaSuduri);
    const TLines rows = first.Rows(columns), welds = first.Welds(weldColumns);
    ASSERT_GT(rows.size(), 600U);

    TDataSet& table = tables.cdsDimDebGen;
    for (table.First(); !table.Eof(); table.Next()) {
        const auto value = [&](const QString& name) { return table.FieldByName(name).AsFloat(); };
        SCOPED_TRACE(rows.at(table.FieldByName(u"OrdineGenerare"_s).AsInteger() - 1));
        if (table.FieldByName(u"Ordine"_s).AsInteger() == odFeronerie) continue;
        for (const QString& length : {u"LungP"_s, u"LungPTotal"_s, u"LungPInterior"_s})
            ASSERT_TRUE(value(length) > 0 && value(length) < 6000) << length.toStdString();
        ASSERT_TRUE(value(u"LungO"_s) >= 0 && value(u"LungO"_s) <= value(u"LungPTotal"_s));
        for (const QString& angle : {u"Unghi1"_s, u"Unghi2"_s}) ASSERT_TRUE(value(angle) > 0 && value(angle) < 180);
    }

    const TCuttingList second(*order, options);
    EXPECT_EQ(second.Rows(columns), rows);
    EXPECT_EQ(second.Welds(weldColumns), welds);
}

} // namespace
