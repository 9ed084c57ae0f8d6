// Placing hardware sets on the test windows, and what happens to the user's changes when a set is placed again.
//
// Set OB13 takes rebates of 350-1400 by 450-2300. CR1 serves heights up to 1100, CR2 those above and brings the keeps
// BLK; hinges B20 and B40 carry 20 and 40 kg.
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "platform/base/Exception.h"
#include "tests/design/opening/OpeningTest.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestDocuments.h"

#include <QScopeGuard>

namespace {

using Hardware = OpeningTest;

// Expected rows read code*quantity in code order. CR2 brings two BLK, so a sash whose rebate is
// higher than 1100 differs from a smaller one in two places.
const std::string SmallSash = "B20*2 COL*1 CR1*1 MNA*1", TallSash = "B20*2 BLK*2 COL*1 CR2*1 MNA*1";

// The sash goes into the pane found at the centre of a new fixed window. Its rebate lies 56 inside
// the outline on every side, so 1520 by 1000 gives the 1408 by 888 that the range test expects.
TOchi& SashOfNewWindow(TComandaCFU& order, double width, double height) {
    return *PutSash(AddFixedWindow(order, width, height), width / 2, height / 2, mdOBS).OchiRadacina();
}

// Edits one field of the row found by its key, directly in the table. No code of the sash runs, so
// a test that needs the sash to know of the change must tell it separately.
void Change(TDataSet& table, const QString& key, const QVariant& keyValue, const QString& field,
            const QVariant& value) {
    // A failed assertion leaves just this helper: the test is marked as failed but goes on with an
    // unchanged table.
    ASSERT_TRUE(table.Locate(key, keyValue));
    table.Edit();
    table.FieldByName(field).SetValue(value);
    table.Post();
}

TEST_F(Hardware, RowsOfTheTestWindows) {
    EXPECT_EQ(Rows(SashAt(AddTransomOverSash(*order), 600, 900)), SmallSash);           // 914 high, 16.8 kg
    EXPECT_EQ(Rows(SashAt(AddArchedWithMullion(*order), 300, 900)), TallSash);          // 1225 on the handle side
    EXPECT_EQ(Rows(*AddPanelOfTwo(*order).FereastraUsa(0)->OchiRadacina()), SmallSash); // 1088 high
    // 30.8 kg. The rebate is 1988 high, and CR2 reaches 850 from the handle in the middle.
    EXPECT_EQ(Rows(AddSash(1000, 2100)), "B40*2 BLK*2 COL*1 CR2*1 MNA*1 PR3*1 PR3*1");

    // The door set has no espagnolette: its rows are a lock, three hinges and the like, and its
    // handle height comes from the set. The last two checks show that the cylinder is asked for on
    // the side opposite the hinges.
    TOchi& door = *AddDoor(*order).OchiRadacina();
    EXPECT_EQ(Rows(door), "BRO*1 BUS*3 BUT*1 MNA*1");
    EXPECT_EQ(door.FRama->InaltimeManerDinSet(), 1050);
    EXPECT_TRUE(door.AreBalamaleUsaPeLatura(ppDr));
    EXPECT_TRUE(door.FRama->FOchi->AreButucPeLatura(ppSt));
    EXPECT_FALSE(door.AreButucPeLatura(ppDr));
}

TEST_F(Hardware, TheActiveLeafHoldsTheRowsOfBoth) {
    // Both leaves share the table held by the active one. The passive leaf's methods must
    // therefore find their answers there.
    TFereastraUsa& window = AddTwoLeaves(*order);
    TOchi &active = SashAt(window, 350, 700), &inactive = SashAt(window, 1050, 700);
    EXPECT_EQ(Rows(active), TallSash + " MST*1");
    EXPECT_EQ(RowField(active, u"CR2"_s, u"PosLatura"_s), std::to_string(ppDr));
    // The window is 1400 high, and 1400 - 112 = 1288. MaxFalt, on the next line, is the row's own
    // upper limit and not this sash's size.
    EXPECT_EQ(RowField(active, u"CR2"_s, u"LungFalt"_s), "1288");
    EXPECT_EQ(RowField(active, u"CR2"_s, u"MaxFalt"_s), "2300");
    EXPECT_EQ(RowField(active, u"B20"_s, u"PosLatura"_s), std::to_string(ppSt));
    // The active leaf is on the left and has its handle side on the right. MST sits on the passive
    // leaf, whose left side is the one that meets the active leaf, so its side is counted on the
    // passive leaf, as the X in CanatInactiv marks.
    EXPECT_EQ(RowField(active, u"MST"_s, u"PosLatura"_s), std::to_string(ppSt));
    EXPECT_EQ(RowField(active, u"MST"_s, u"CanatInactiv"_s), "X");
    EXPECT_EQ(active.FCuloareFeronerieAleasa, u"Alb"_s);
    EXPECT_TRUE(active.AreCremonSiManer());
    EXPECT_FALSE(inactive.AreCremonSiManer());
    EXPECT_EQ(inactive.CantitateArtFeroInSet(u"B20"_s), 2);
    // The passive leaf can name the code of the active handle, yet has no handle of its own to
    // describe, hence the empty text after it.
    EXPECT_EQ(inactive.FRama->CoduriManereCcvActiva(), u"MNA"_s);
    EXPECT_EQ(inactive.FRama->DenumiriManere(), QString());

    // Without a height of its own the handle is in the middle: 36 + 1328 / 2 from the bottom.
    EXPECT_EQ(inactive.FRama->InaltimeManerSiPtInactiv(cmDeJos), 700);
    EXPECT_EQ(inactive.FRama->DetaliiCremonDinSet().Cod, u"CR2"_s);

    // A height for the inactive leaf goes to the same set, also when that leaf has an espagnolette of its own.
    for (const auto& [kind, height] : {std::pair(u"MecanismStulp"_s, 660), {u"Cremon"_s, 680}}) {
        // Only the article's kind changes while its code stays MST, so the second round finds the
        // same row again. The two heights differ, so the 660 left by the first round cannot
        // satisfy the second.
        Change(*active.FcdsSetFer, u"Cod"_s, u"MST"_s, u"TipArticol"_s, kind);
        inactive.FRama->SeteazaInaltimeManerInSet(height, cmDeJos);
        EXPECT_EQ(active.FRama->InaltimeManer(cmDeJos), height);
    }
}

// The rebate is 1988 high; CR2 reaches 550 to 850 from its handle.
TEST_F(Hardware, HandleHeightChoosesExtensions) {
    TOchi& sash = AddSash(1000, 2100);
    TRama& ring = *sash.FRama;
    const std::string base = "B40*2 BLK*2 COL*1 CR2*1 MNA*1";
    // Half of the 1988 rebate, since no height has been asked for yet.
    EXPECT_EQ(ring.InaltimeManer(cmFaltCcv), 994);

    // cmDeJos counts from the bottom of the window. 1056 less 36 to the edge of the sash is 1020,
    // and less another 20 to the rebate is 1000; the three measures below are the same point.
    // Above the handle remain 988, below it 1000, and CR2 leaves something missing at both ends.
    ring.SeteazaInaltimeManerInSet(1056, cmDeJos); // 138-438 missing above, 150-450 below
    EXPECT_EQ(Rows(sash), base + " PR3*1 PR3*1");
    EXPECT_EQ(ring.InaltimeManer(cmFaltCcv), 1000);
    EXPECT_EQ(ring.InaltimeManer(cmMargineCcv), 1020);

    // Without a second argument the height is taken in the rebate. 1988 - 1200 = 788 lies within
    // the 550 to 850 that CR2 covers, so the upper end needs nothing and one extension is left.
    ring.SeteazaInaltimeManerInSet(1200); // 350-650 missing below
    EXPECT_EQ(Rows(sash), base + " PR5*1");
    EXPECT_EQ(RowField(sash, u"PR5"_s, u"Referinta"_s), "JosDrLeg");

    // Placing again keeps the height, also when one is asked for that no espagnolette reaches.
    for (int asked : {0, 400}) {
        // 0 asks for no particular height. With 400, the part above the handle would be 1588, at
        // least 738 more than CR2 reaches, so the placing falls back on the 1200 already in the
        // set and still succeeds.
        EXPECT_TRUE(sash.ReintroduceSeturileFeronerie(asked));
        EXPECT_EQ(Rows(sash), base + " PR5*1");
        EXPECT_EQ(ring.InaltimeManerCerutaDinSet(), 1200);
    }
}

// Left to itself, the handle stands in the middle, and gets what it would get if that height were typed. From 1813 on, the
// rebate is higher than the 1700 that CR2 covers.
TEST_F(Hardware, AHandleInTheMiddleGetsItsExtensionsToo) {
    // The two differ in their hinges alone: the highest of the three sashes is too heavy for B20.
    const std::string light = "B20*2 BLK*2 COL*1 CR2*1 MNA*1", heavy = "B40*2 BLK*2 COL*1 CR2*1 MNA*1";
    // The rebates are 1700, 1702 and 2188 high. Half of them is 850, which CR2 just reaches, then
    // 851, which is 1 short at each end, and 1094, which is at least 244 short at each end.
    const struct {
        double Height;
        std::string Rows;
    } cases[] = {{1812, light}, {1814, light + " PR3*1 PR3*1"}, {2300, heavy + " PR5*1 PR5*1"}};
    for (const auto& c : cases)
        for (TModDeschidere mode : {mdOBD, mdOBS}) {
            TOchi& sash = AddSash(800, c.Height, mode);
            EXPECT_EQ(Rows(sash), c.Rows) << c.Height;
            // The cast comes before the division, so this is a division of whole numbers. The
            // heights are even for that reason: 1813 would give 850 with 851 above it, which is no
            // longer the middle.
            sash.FRama->SeteazaInaltimeManerInSet(int(c.Height - 112) / 2);
            EXPECT_EQ(Rows(sash), c.Rows) << c.Height;
        }
}

TEST_F(Hardware, AHandleOutOfReachStaysOnTheSashAndIsReported) {
    const QString series = u"Sigma 60"_s;
    TSetariNV& settings = *engine.SetariNV();
    // The setting belongs to the engine and not to the order, so a new order does not reset it.
    // The guard puts it back however the test ends.
    const auto restore = qScopeGuard([&] { settings.Write_PastrareCotaManer(series, false); });
    // 1300 is asked for on a sash 2000 high, which is then resized. Without Keep, an espagnolette
    // must reach the height: on 1500 it falls back to 1388 / 2 = 694. With Keep, the height need
    // only lie inside the rebate: 1412 leaves a rebate of exactly 1300, so the handle would be at
    // its very end and goes to 650, while 1413 leaves 1301 and keeps it.
    const struct {
        bool Keep; // the height, though no espagnolette reaches it
        double Height, Expected;
    } cases[] = {{false, 1000, 444}, {false, 1500, 694}, {false, 2010, 1300}, {true, 1000, 444},
                 {true, 1412, 650},  {true, 1413, 1300}, {true, 1500, 1300}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Height);
        // The setting must be in place before the sash is resized, because the resizing places the
        // set again and decides about the height.
        settings.Write_PastrareCotaManer(series, c.Keep);
        order = NewOrder(engine);
        AddSash(800, 2000, mdOBD).FRama->SeteazaInaltimeManerInSet(1300);
        order->SetTotalWidthAndHeightFerUsaPoz(1, 800, c.Height);
        // The sash is looked up again by position after the resizing, and no reference from before
        // it is used.
        TOchi& sash = *order->FereastraUsaDupaPozitie(1)->OchiRadacina();
        EXPECT_EQ(sash.FRama->InaltimeManer(cmFaltCcv), c.Expected);
        // The message names the lost height exactly when the handle had to move.
        EXPECT_EQ(sash.FMesajeIntroducereSetFeronerie.contains(u"1300"_s), c.Expected != 1300);

        const double before = sash.FRama->InaltimeManer(cmFaltCcv);
        // 5000 lies beyond the sash in every case, with or without Keep. The request is refused
        // with a message, and the handle stays where it was.
        sash.FRama->SeteazaInaltimeManerInSet(5000);
        EXPECT_EQ(sash.FRama->InaltimeManer(cmFaltCcv), before);
        EXPECT_TRUE(sash.FMesajeIntroducereSetFeronerie.contains(u"5000"_s));
    }
}

// Both sizes have the same articles, so what was changed by hand is taken over, but for a height beyond the sash.
TEST_F(Hardware, AHeightWrittenByHandIsTakenOverOnlyOntoASashThatHasIt) {
    // The rebate shrinks from 1588 to 1288. 1287 is the last whole height inside the new one and
    // stays; 1500 fitted the old one but not the new, so the handle goes to the middle, 1288 / 2 =
    // 644.
    for (const auto& [written, expected] : {std::pair(1287, 1287), std::pair(1500, 644)}) {
        order = NewOrder(engine);
        // The forced setter writes the height as given, so the test can use one that the
        // espagnolette would not reach.
        AddSash(800, 1700).FRama->SeteazaInaltimeManerInSetFortat(written);
        order->SetTotalWidthAndHeightFerUsaPoz(1, 800, 1400);
        EXPECT_EQ(order->FereastraUsaDupaPozitie(1)->OchiRadacina()->FRama->InaltimeManer(cmFaltCcv), expected);
    }
}

// The rebate lies 56 inside the outline and 20 inside the sash. One side slopes by 700 on 800.
TEST_F(Hardware, TheHandleOfASlopedSashIsMeasuredFromItsOwnCorner) {
    // The angles inside the outline where a vertical side meets the slope, about 49 and 131
    // degrees. Together they make 180, as the two vertical sides are parallel.
    const double slope = std::atan2(700, 800), square = std::acos(0), steep = square - slope, flat = square + slope;
    // A line laid d inside both sides of a corner is shorter there by d / tan(angle / 2), which is
    // d itself at a right angle. For a side of 1800 with the steep corner, 56 / tan(24.4 degrees)
    // is about 123.4, so the rebate is about 1620.6 long and its middle at 810.3.
    const auto rebate = [](double side, double angle) { return side - 56 - 56 / std::tan(angle / 2); };
    // Y grows downwards. The slope is at the top here, so both lower corners are square and the
    // handle's lower end is measured as on a plain sash.
    const std::vector<TTestCorner> roof{{0, 700}, {800, 0}, {800, 1800}, {0, 1800}};
    // The slope is at the bottom. The left side ends at 1100 and the right one at 1800, so the
    // lower left corner stands 700 above the lowest point; that is the 700 in the last case.
    const std::vector<TTestCorner> floor{{0, 0}, {800, 0}, {800, 1800}, {0, 1100}};
    const struct {
        const std::vector<TTestCorner>& Outline;
        TModDeschidere Mode;
        double Side, Angle;        // where the handle's side meets the slope
        double Corner, FromBottom; // the lip at its lower corner, and that corner's height
    } cases[] = {{roof, mdOBS, 1800, steep, 20, 36},
                 {roof, mdOBD, 1100, flat, 20, 36},
                 {floor, mdOBS, 1800, steep, 20 / std::tan(steep / 2), 36 / std::tan(steep / 2)},
                 {floor, mdOBD, 1100, flat, 20 / std::tan(flat / 2), 700 + 36 / std::tan(flat / 2)}};
    for (const auto& c : cases) {
        TRama& ring = *PutSash(AddShapedWindow(*order, c.Outline), 400, 900, c.Mode).OchiRadacina()->FRama;
        const double middle = rebate(c.Side, c.Angle) / 2;
        // The first round reads the handle that was left in the middle, which need not be a whole
        // number. The call at the end then types the rounded height, and the second round reads
        // that one. Both must convert by the same corner offsets.
        for (const double height : {middle, std::round(middle)}) {
            EXPECT_NEAR(ring.InaltimeManer(cmFaltCcv), height, 1e-3);
            EXPECT_NEAR(ring.InaltimeManer(cmMargineCcv), height + c.Corner, 1e-3);
            EXPECT_NEAR(ring.InaltimeManer(cmDeJos), height + c.Corner + c.FromBottom, 1e-3);
            ring.SeteazaInaltimeManerInSet(int(std::round(middle)));
        }
    }
}

// The handle's side bulges by 200, so its radius is 1325; the sash begins 36 inside it and its rebate 56.
TEST_F(Hardware, TheHandleOfAnArchIsMeasuredAlongTheArchAndFromBelow) {
    // The chord is 1400 and the bulge 200, so the radius is (700 * 700 + 200 * 200) / (2 * 200) =
    // 1325. Edge and rebate are arcs about the same centre with smaller radii.
    const double edgeRadius = 1325 - 36, radius = 1325 - 56; // about a centre that is 700 above the lower edge
    // Angles below the horizontal through the centre at which each arc meets its own lower end.
    // The edge of the sash ends 700 - 36 = 664 below the centre, the rebate 644 below it, so the
    // two arcs do not end at the same angle.
    const double edgeEnd = std::asin((700 - 36) / edgeRadius), end = std::asin((700 - 56) / radius);
    for (const bool right : {true, false}) {
        TFereastraUsa& window = right
                                    ? AddShapedWindow(*order, {{0, 0}, {800, 0, 200, 1}, {800, 1400}, {0, 1400}})
                                    : AddShapedWindow(*order, {{200, 0}, {1000, 0}, {1000, 1400}, {200, 1400, 200, 1}});
        TRama& ring = *PutSash(window, 500, 700, right ? mdOBS : mdOBD).OchiRadacina()->FRama;
        // The middle of the arc is level with its centre, hence half of the window's 1400.
        EXPECT_NEAR(ring.InaltimeManer(cmDeJos), 700, 1e-3);
        for (const int height : {50, 400, 1300}) {
            SCOPED_TRACE(height);
            ring.SeteazaInaltimeManerInSetFortat(height);
            // Heights run along the arc, so a length divided by the radius is an angle. For 400
            // this is about 0.532 - 0.315 = 0.217 radians: 418 along the edge of the sash, but 427
            // straight up from the bottom. For 1300 the angle is negative, as the handle is above
            // the centre.
            const double angle = end - height / radius;
            const double fromEdge = edgeRadius * (edgeEnd - angle), fromBelow = 700 - radius * std::sin(angle);
            EXPECT_NEAR(ring.InaltimeManer(cmMargineCcv), fromEdge, 1e-3);
            EXPECT_NEAR(ring.InaltimeManer(cmDeJos), fromBelow, 1e-3);
            // The way back: both readings must lead to the same height in the rebate, so the two
            // directions of conversion cannot drift apart.
            EXPECT_NEAR(ring.InaltimeInFalt(fromEdge, cmMargineCcv), height, 1e-3);
            EXPECT_NEAR(ring.InaltimeInFalt(fromBelow, cmDeJos), height, 1e-3);
        }
    }
}

// The set may place the espagnolette from either end of its side. The rebate lies 56 inside the window.
TEST_F(Hardware, TheHandleIsLaidWhereItsHeightIsReadWhicheverEndTheEspagnoletteStartsFrom) {
    // X and Y are where the handle must lie, 300 along the rebate. On a vertical side that is
    // counted from the lower end, on a horizontal one from the left, whichever end the
    // espagnolette's row names.
    const struct {
        QString Side;
        TModDeschidere Mode;
        double X, Y;
    } cases[] = {{u"Maner"_s, mdOBS, 1000 - 56, 1400 - 56 - 300},
                 {u"Maner"_s, mdOBD, 56, 1400 - 56 - 300},
                 {u"Jos"_s, mdOBS, 56 + 300, 1400 - 56},
                 {u"Sus"_s, mdOBS, 56 + 300, 56}};
    for (const auto& c : cases)
        for (const QString& end : {u"JosDr"_s, u"SusSt"_s}) {
            SCOPED_TRACE((c.Side + end).toStdString());
            TOchi& sash = AddSash(1000, 1400, c.Mode);
            for (const QString& article : {u"CR2"_s, u"MNA"_s})
                Change(*sash.FcdsSetFer, u"Cod"_s, article, u"Latura"_s, c.Side);
            Change(*sash.FcdsSetFer, u"Cod"_s, u"CR2"_s, u"Referinta"_s, end);
            // The rows were edited directly, so the ring has to read its handle side from them
            // before a height is written for that side.
            sash.FRama->Seteaza_PozLaturaManer();
            sash.FRama->SeteazaInaltimeManerInSetFortat(300);
            // The points PunctX and PunctY come from this calculation, which therefore has to
            // follow the last change to the rows.
            sash.FRama->DeseneazaFeroneriaDinSetDoarPentruCalcul();
            EXPECT_EQ(RowField(sash, u"MNA"_s, u"PunctX"_s), QString::number(c.X).toStdString());
            EXPECT_EQ(RowField(sash, u"MNA"_s, u"PunctY"_s), QString::number(c.Y).toStdString());
            // 56 + 300 on every side; on a horizontal side the same call gives the distance from
            // the left.
            EXPECT_EQ(sash.FRama->InaltimeManer(cmDeJos), 356);
        }
}

TEST_F(Hardware, OptionalItemsJoinTheSetOnce) {
    TOchi& sash = AddSash(900, 1200);
    // The default of the option group is in force before the user picks anything.
    EXPECT_EQ(sash.OptionaleFerEfective().trimmed(), u"SIG=SIG0"_s);
    // Options are given one to a line. Blanks around a name and empty lines do not count, and an
    // unknown name is reported without stopping the others. SIG2 matches twice, yet BLK must come
    // with 2 pieces and not 4.
    sash.SeteazaOptionaleFer(u" SIG2 \r\n\r\nNONE"_s); // the catalogue has SIG2 for any set and for this one
    EXPECT_EQ(Rows(sash), "B20*2 BLK*2 COL*1 CR1*1 MNA*1");
    EXPECT_EQ(RowField(sash, u"BLK"_s, u"CodGrupaOpt"_s), "SIG");
    EXPECT_TRUE(sash.AreOptionalFer(u"sig2"_s));
    EXPECT_TRUE(sash.FMesajeIntroducereSetFeronerie.contains(u"\"NONE\""_s));
    // An empty text takes the option's rows away again.
    sash.SeteazaOptionaleFer({});
    EXPECT_EQ(Rows(sash), SmallSash);
}

TEST_F(Hardware, ChangesByHandSurviveTheSameSetAndHandlesAnother) {
    TOchi& sash = AddSash(900, 1200);
    // The result counts the rows changed. A handle cannot become an espagnolette, so nothing
    // happens here.
    EXPECT_EQ(sash.SchimbaArticolFeronerie(u"MNA"_s, u"CR2"_s, false), 0);
    EXPECT_EQ(sash.SchimbaArticolFeronerie(u"MNA"_s, u"MNM"_s, false), 1);
    Change(*sash.FcdsSetFer, u"Cod"_s, u"COL"_s, u"Cantitate"_s, 3);
    // The quantity was written straight into the table, so the sash is told here that there are
    // changes by hand.
    sash.SetAuFostSchimbariManualeInCdsSetFer(true);

    ASSERT_TRUE(sash.ReintroduceSeturileFeronerie());
    // The replaced row stays with quantity 0 beside its substitute, which remembers the former
    // code in CodVechi. That link lets the exchange be repeated when the set is placed again.
    EXPECT_EQ(Rows(sash), "B20*2 COL*3 CR1*1 MNA*0 MNM*1");
    EXPECT_EQ(RowField(sash, u"MNM"_s, u"CodVechi"_s), "MNA");
    EXPECT_TRUE(sash.FAuFostSchimbariManualeInCdsSetFer);

    // The option adds BLK, so the articles are no longer the same. The quantity typed for COL goes
    // back to 1 and the flag is cleared, but the chosen handle is carried over.
    sash.SeteazaOptionaleFer(u"SIG2"_s);
    EXPECT_EQ(Rows(sash), "B20*2 BLK*2 COL*1 CR1*1 MNA*0 MNM*1");
    EXPECT_FALSE(sash.FAuFostSchimbariManualeInCdsSetFer);

    // Going back to the original code revives the row with quantity 0 and removes the substitute,
    // so no pair of rows is left behind.
    EXPECT_EQ(sash.SchimbaArticolFeronerie(u"MNM"_s, u"MNA"_s, false), 1); // back into the placed row
    EXPECT_EQ(Rows(sash), "B20*2 BLK*2 COL*1 CR1*1 MNA*1");
}

TEST_F(Hardware, ARowDeletedByHandStaysUnused) {
    TOchi& sash = AddSash(900, 1200);
    ASSERT_TRUE(sash.FcdsSetFer->Locate(u"Cod"_s, u"COL"_s));
    sash.FcdsSetFer->Delete();
    // Three tables are needed: the rows as the set placed them, the rows as the user left them,
    // and a fresh placing. COL is in the first but not in the second, which shows that it was
    // deleted by hand.
    const auto placed = CopiazaTabelSetFeronerie(sash.FcdsSetFerOrig.get());
    // The exchange hands the user's table over to this test and leaves a fresh copy of the placed
    // rows in the sash.
    const auto changed = std::exchange(sash.FcdsSetFer, CopiazaTabelSetFeronerie(placed.get()));
    Change(*sash.FcdsSetFer, u"Cod"_s, u"B20"_s, u"Cantitate"_s, 5); // more than the old rows had
    sash.FIntrodSetFero->PreiaModificariDinSetFeronerieVechi(*sash.FcdsSetFer, *changed, placed.get());
    // The hinges return to the 2 of the old rows, and COL is kept with quantity 0 instead of
    // disappearing.
    EXPECT_EQ(Rows(sash), "B20*2 COL*0 CR1*1 MNA*1");
}

TEST_F(Hardware, TheFirstColourOfTheWindowThatTheSetHasIsTaken) {
    TOchi& sash = AddSash(900, 1200);
    // The list is tried in its order, and the blank before a name does not matter. The set has no
    // Auriu, so Maro is taken and brings the brown handle MNM, although Alb would fit too.
    sash.FParinteFereastraUsa->SetCuloareFeronerieImplicita(u"Auriu, Maro,Alb"_s);
    EXPECT_TRUE(sash.ReintroduceSeturileFeronerie());
    EXPECT_EQ(Rows(sash), "B20*2 COL*1 CR1*1 MNM*1");

    sash.FParinteFereastraUsa->SetCuloareFeronerieImplicita(u"Auriu"_s);
    // With no colour left to fall back on, the placing fails and the message quotes the colour.
    EXPECT_FALSE(sash.ReintroduceSeturileFeronerie());
    EXPECT_TRUE(sash.FMesajeIntroducereSetFeronerie.contains(u"\"Auriu\""_s));
}

TEST_F(Hardware, AHandleOutOfReachIsPulledBackToHalfTheEspagnolette) {
    TOchi& sash = AddSash(900, 1200);
    // The limits are written into the row itself, so the correction works with a rebate of 2000
    // and not with the real one of 1088.
    Change(*sash.FcdsSetFer, u"Cod"_s, u"CR1"_s, u"MaxFalt"_s, 1601);
    Change(*sash.FcdsSetFer, u"Cod"_s, u"CR1"_s, u"LungFalt"_s, 2000);
    // Half of 1601 is 800 in whole numbers. At 900 the parts below and above are 900 and 1100,
    // both longer than that, so the handle moves to 800. At 700 the lower part is short enough, at
    // 1200 the upper part of 800 is, and the height stays.
    for (const auto& [height, corrected] : {std::pair(900, 800), std::pair(700, 700), std::pair(1200, 1200)}) {
        sash.FRama->SeteazaInaltimeManerInSetFortat(height);
        sash.FRama->CorecteazaInaltimeManer();
        EXPECT_EQ(sash.FRama->InaltimeManerDinSet(), corrected);
    }
}

TEST_F(Hardware, ASetThatCannotBePlacedLeavesTheFormerOne) {
    TOchi& sash = AddSash(900, 1200);
    sash.SchimbaArticolFeronerie(u"MNA"_s, u"MNM"_s, false);
    // A copy, because SetFeronerie works on the sash's own value. The hinge side is compared as a
    // pointer: it must be the very same side afterwards.
    const TFeronerie former = sash.FFeronerie;
    const TLatura* hinges = sash.FRama->FN()->FLaturaBalamaleCcv;
    // No such set; a door set, for which the sash is too low.
    for (const TFeronerie& refused : {TFeronerie{u"OBD"_s, u"Fereastra"_s, u"Feroline"_s, u"XX"_s},
                                      TFeronerie{u"OD"_s, u"Usa"_s, u"Feroline"_s, u"US65"_s}}) {
        sash.SetFeronerie(refused);
        EXPECT_EQ(sash.FFeronerie, former);
        EXPECT_EQ(sash.FModDeschidere, mdOBS);
        EXPECT_EQ(sash.FRama->FN()->FLaturaBalamaleCcv, hinges);
        EXPECT_EQ(Rows(sash), "B20*2 COL*1 CR1*1 MNA*0 MNM*1");
    }
    // A set that can be placed does change the sash: with the other opening direction the handle
    // goes to the left, and the handle article chosen by hand comes along.
    sash.SetFeronerie({u"OBD"_s, u"Fereastra"_s, u"Feroline"_s, u"OB13"_s});
    EXPECT_EQ(sash.FRama->FPozLaturaManer, ppSt);
    EXPECT_EQ(Rows(sash), "B20*2 COL*1 CR1*1 MNA*0 MNM*1");
}

TEST_F(Hardware, GlassThatIsTooHeavyIsTakenBackEverywhere) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    // One pane without a sash, and the glass inside the sash. The first shows that the glass comes
    // back also where weight plays no part.
    TOchi &pane = OpeningAt(window, 600, 200), &sash = SashAt(window, 600, 900), &inSash = *sash.FRama->FOchi;
    pane.FTermopan.Denumire = u"28 Clar"_s;
    // A value different from 0, so that it can be seen whether the exchange cleared it: it stays
    // after the refusal and becomes 0 after the success.
    inSash.FGrosimeTermopanDinConsum = 24;
    TTermopan heavy = inSash.FTermopan;
    heavy.Denumire = u"24 Greu"_s;

    // Weight per square metre in grams: 60 kg on about 0.83 square metres makes 50 kg, more than
    // the 40 that the strongest hinges carry.
    heavy.Gramaj = 60000; // 50 kg
    EXPECT_THROW(window.OchiRadacina()->SchimbaTermopan(heavy, {}), EMesajUtilizator);
    EXPECT_EQ(pane.DenTermopan(), u"28 Clar"_s);
    EXPECT_EQ(inSash.DenTermopan(), u"24 Clar"_s);
    EXPECT_EQ(inSash.FGrosimeTermopanDinConsum, 24);
    EXPECT_EQ(Rows(sash), SmallSash);

    heavy.Gramaj = 25000; // 21 kg
    // The second argument limits the exchange to glass of that name, so the pane with 28 Clar
    // stays. 21 kg is just over what B20 carries, and the set is placed again with B40.
    EXPECT_EQ(window.OchiRadacina()->SchimbaTermopan(heavy, u"24 Clar"_s), 0);
    EXPECT_EQ(pane.DenTermopan(), u"28 Clar"_s);
    EXPECT_EQ(inSash.FGrosimeTermopanDinConsum, 0);
    EXPECT_EQ(Rows(sash), "B40*2 COL*1 CR1*1 MNA*1");
}

TEST_F(Hardware, GlassThatIsTooHeavyForOneWindowChangesNone) {
    AddFixedWindow(*order);
    TPanou& panel = AddPanelOfTwo(*order);
    order->InterschimbaPozitiaObj(2001, 2002); // the one with the sash comes last
    TTermopan heavy = order->FTermopanImplicit;
    heavy.Denumire = u"24 Greu"_s;
    heavy.Gramaj = 90000;
    // Both flags are cleared first, so that the last check can tell whether the failed attempts
    // set them.
    order->SetswReConsum(false);
    order->SetswModificat(false);
    // The saved text stands for the whole order: whatever a failed exchange left in a window, also
    // in those handled before the refusal, would show up as a difference.
    const std::string before = SavedDocument(*order);
    EXPECT_THROW(panel.SchimbaTermopan(heavy, {}), EMesajUtilizator);
    EXPECT_THROW(order->SchimbaTermopan(heavy, {}, true), EMesajUtilizator);
    EXPECT_EQ(SavedDocument(*order), before);
    EXPECT_FALSE(order->swReConsum() || order->swModificat());
}

TEST(HardwareSettings, RangeAndWeightMayBeForced) {
    const TTestPlant plant;
    // The tables are changed before the engine is made from the plant.
    plant.ChangeTable(u"S60Feronerie.cds"_s, [](TKSClientDataSet& set) { // a second row in the group of 40 kg
        ASSERT_TRUE(set.Locate(u"SetF;Cod_Mag"_s, {u"OB13"_s, u"B40"_s}));
        // Copies the current row into the same table with the named fields replaced. TIJ thus
        // shares the weight group of B40.
        AdaugaInregistrareaCurenta(set, set,
                                   {{u"NrCrt"_s, 11}, {u"Cod_Mag"_s, u"TIJ"_s}, {u"VerifDiagGreutate"_s, {}}});
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);

    engine->SetariNV()->SetariDiverse_cbxFortareDomeniuFeronerie = false;
    EXPECT_ANY_THROW(SashOfNewWindow(*order, 1520, 1000));
    engine->SetariNV()->SetariDiverse_cbxFortareDomeniuFeronerie = true;
    // 1408 is beyond the limit of 1400. When forced, the set is placed as if the rebate were 1399
    // wide, 9 less and inside the range, and the message gives both numbers.
    const QString forced = SashOfNewWindow(*order, 1520, 1000).FMesajeIntroducereSetFeronerie; // 1408 x 888
    EXPECT_TRUE(forced.contains(u"9mm"_s) && forced.contains(u"= 1399x888"_s)) << forced.toStdString();

    TOchi& sash = SashOfNewWindow(*order, 1200, 1200);
    // Kept as a copy, since the failed placing below leaves the sash without a set and the name is
    // needed to place it again.
    const TFeronerie set = sash.FFeronerie;
    sash.FRama->FOchi->FTermopan.Denumire = u"24 Greu"_s;
    sash.FRama->FOchi->SetGramajTermopan(30000); // 30 kg, but the diagram for such glass ends at a width of 900
    EXPECT_FALSE(sash.ReintroduceSeturileFeronerie());
    EXPECT_EQ(Rows(sash), "");
    EXPECT_EQ(sash.OpeningSet(), QString());

    engine->SetariNV()->SetariDiverse_cbxFortareDiagramaGreutate = true;
    sash.SetFeronerie(set);
    EXPECT_EQ(Rows(sash), "B40*2 COL*1 CR1*1 MNA*1 TIJ*2");
    // Two rows, B40 and TIJ, belong to the group whose diagram was overridden, but the user is
    // told once.
    EXPECT_EQ(sash.FMesajeIntroducereSetFeronerie.count(u"40 Kg"_s), 1);
}

TEST(HardwareCatalogue, ArticlesDecideProfilesHandlesAndAirGap) {
    const TTestPlant plant;
    plant.ChangeTable(u"ArticoleFeronerie.cds"_s, [](TKSClientDataSet& articles) {
        const QString key = u"Cod_Mag"_s;
        // The lock now accepts one sash profile, which is not the door's. That gives a message
        // while forcing is on and an exception once it is off.
        Change(articles, key, u"BRO"_s, u"CerceveleAcceptate"_s, u"U70"_s);
        Change(articles, key, u"CR1"_s, u"ManereComp"_s, u"MNA"_s);
        Change(articles, key, u"MNM"_s, u"CoduriLaSchimbCuloare"_s, u"MNA"_s);
        // Hinges that need 14 of air where the frame gives 12 make the hinge side add the missing
        // 2. The handle side, without hinges, adds nothing.
        Change(articles, key, u"B20"_s, u"C_LuftMinCerut"_s, 14);
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    EXPECT_TRUE(AddDoor(*order).OchiRadacina()->FMesajeIntroducereSetFeronerie.contains(u"'BRO  Broasca'"_s));
    engine->SetariNV()->SetariDiverse_cbxForteazaCcvSauTocAcceptat = false;
    EXPECT_ANY_THROW(AddDoor(*order));

    TOchi& sash = SashOfNewWindow(*order, 900, 1200);
    EXPECT_EQ(sash.FRama->PProfilSt()->C_LuftSupCcvUser, 2); // the frame gives 12
    EXPECT_EQ(sash.FRama->PProfilDr()->C_LuftSupCcvUser, 0);

    // In the opening's colour the brown handle is the white one, which is there already.
    EXPECT_EQ(sash.SchimbaArticolFeronerie(u"MNA"_s, u"MNM"_s, true), 0);
    // Without the colour rule the brown handle does go in. CR1 accepts MNA alone, so when the
    // option makes the set be placed again the choice is dropped and written to the log.
    sash.SchimbaArticolFeronerie(u"MNA"_s, u"MNM"_s, false);
    sash.SeteazaOptionaleFer(u"SIG2"_s);
    EXPECT_EQ(Rows(sash), "B20*2 BLK*2 COL*1 CR1*1 MNA*1");
    EXPECT_TRUE(engine->Log.join(u' ').contains(u"incompatibil: MNM"_s));
}

// The mechanism of the passive leaf comes in one size, which reaches as far from the handle's height as CR2.
TEST(HardwareCatalogue, AFalseMullionMechanismIsExtendedLikeTheEspagnoletteBesideIt) {
    const TTestPlant plant;
    plant.ChangeTable(u"ArticoleFeronerie.cds"_s, [](TKSClientDataSet& articles) {
        // The limits are those of CR2, 1101 to 1700, so the mechanism also reaches 550 to 850 from
        // the handle.
        for (const auto& [field, value] : {std::pair(u"MinFalt"_s, 1101), std::pair(u"MaxFalt"_s, 1700)})
            Change(articles, u"Cod_Mag"_s, u"MST"_s, field, value);
    });
    plant.ChangeTable(u"S60Feronerie.cds"_s, [](TKSClientDataSet& set) {
        // The extensions an article may take are listed one to a line.
        Change(set, u"Cod_Mag"_s, u"MST"_s, u"PrelungiriCremon"_s, u"PR3\nPR5"_s);
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    AddTwoLeaves(*order);
    // The cases run on one window, and each starts from what the former left. The last returns to
    // the first size to show that the extensions go away again on both leaves.
    const struct {
        double Height;
        int Handle; // 0: in the middle
        std::string Extensions;
    } cases[] = {{1400, 0, " / "},
                 {2100, 0, "PR3 PR3 / PR3 PR3"}, // the rebate is 1988 high, and 144 is missing at each end
                 {2100, 1200, "PR5 / PR5"},      // 350 below
                 {1400, 0, " / "}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.Height << ' ' << c.Handle);
        order->SetTotalWidthAndHeightFerUsaPoz(1, 1400, c.Height);
        TOchi& active = SashAt(*order->FereastraUsaDupaPozitie(1), 350, 700);
        if (c.Handle > 0) active.FRama->SeteazaInaltimeManerInSet(c.Handle);
        QStringList ofLeaf[2];
        TDataSet& set = *active.FcdsSetFer;
        // Sorts the extensions by leaf: the flag CanatInactiv, false or true, serves as index 0
        // for the active leaf and 1 for the passive one.
        for (set.First(); !set.Eof(); set.Next())
            if (const QString code = ValoareCampText(set, u"Cod"_s); code.startsWith(u"PR"))
                ofLeaf[CitesteCampBool(set, u"CanatInactiv"_s, false)] << code;
        EXPECT_EQ((ofLeaf[0].join(u' ') + u" / "_s + ofLeaf[1].join(u' ')).toStdString(), c.Extensions);
    }
}

// The rebate is 1388 high: in the range of CR2, and 288 more than CR1 reaches.
TEST(HardwareCatalogue, OfFixedHandleHeightsTheNearestIsTaken) {
    const TTestPlant plant;
    plant.ChangeTable(u"ArticoleFeronerie.cds"_s, [](TKSClientDataSet& articles) {
        for (const auto& [code, height] : {std::pair(u"CR1"_s, 400), std::pair(u"CR2"_s, 1000)}) {
            Change(articles, u"Cod_Mag"_s, code, u"InaltimeManer"_s, height);
            Change(articles, u"Cod_Mag"_s, code, u"InaltimeManerFixa"_s, u"X"_s);
        }
    });
    plant.ChangeTable(u"S60Feronerie.cds"_s, [](TKSClientDataSet& set) {
        Change(set, u"Cod_Mag"_s, u"CR1"_s, u"PrelungiriCremon"_s, u"PR5"_s);
        // Exactly the 288 that CR1 lacks here, 1388 - 1100, so this window is the largest on which
        // it may still be extended.
        Change(set, u"Cod_Mag"_s, u"CR1"_s, u"MaxPrelungire"_s, 288);
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TOchi& sash = SashOfNewWindow(*order, 900, 1500);
    const std::string extended = SmallSash + " PR5*1";
    // The middle between the fixed heights 400 and 1000 is 700, so 699 and 701 fall on different
    // sides. The steps depend on their order: the second 0 keeps the 400 placed before it, whereas
    // the first finds no earlier height and gets CR2, which needs no extension. What is remembered
    // is the height asked for, not the one placed.
    const struct {
        int Asked;
        std::string Rows;
        int Height, Remembered;
    } steps[] = {
        {0, TallSash, 1000, 0},     {699, extended, 400, 699},  {0, extended, 400, 400},
        {701, TallSash, 1000, 701}, {700, TallSash, 1000, 700}, // equally near: the one that needs no extension
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.Asked);
        EXPECT_TRUE(sash.ReintroduceSeturileFeronerie(step.Asked));
        EXPECT_EQ(Rows(sash), step.Rows);
        EXPECT_EQ(sash.FRama->InaltimeManerDinSet(), step.Height);
        EXPECT_EQ(sash.FRama->InaltimeManerCerutaDinSet(), step.Remembered);
        // A message is due when the placed height differs from the request. After a request of 0
        // even the text 0 mm must be missing, which rules out a message about 400 mm or 1000 mm as
        // well.
        const bool missed = step.Asked != 0 && step.Asked != step.Height;
        EXPECT_EQ(sash.FMesajeIntroducereSetFeronerie.contains(QString::number(step.Asked) + u" mm"_s), missed);
    }

    // The rebate is 1389, so CR1 would need 289. It is out of the choice, and CR2 is taken though
    // 400 is the very height of CR1.
    TOchi& taller = SashOfNewWindow(*order, 900, 1501); // 1 mm more than CR1 may be extended
    EXPECT_TRUE(taller.ReintroduceSeturileFeronerie(400));
    EXPECT_EQ(Rows(taller), TallSash);
}

// The rebate is 112 less than the window.
TEST(HardwareCatalogue, RangesOfSingleSidesRefuseASash) {
    const TTestPlant plant;
    plant.ChangeTable(u"S60Feronerie.cds"_s, [](TKSClientDataSet& set) {
        // Each added row has one limit that the sash of 900 by 1200 exceeds: 500 in height for the
        // top, 400 in width for the handle side. It is still accepted, so a horizontal side is
        // judged by its width and a vertical one by its height.
        for (const auto& [side, maxX, maxY] : {std::tuple(u"Sus"_s, 900, 500), std::tuple(u"Maner"_s, 400, 1200)}) {
            // Located anew in each round, because the row to copy is the current one and adding a
            // row may move the cursor.
            ASSERT_TRUE(set.Locate(u"SetF;NrCrt"_s, {u"OB13"_s, 1}));
            AdaugaInregistrareaCurenta(
                set, set, {{u"NrCrt"_s, 20 + maxX}, {u"Latura"_s, side}, {u"MaxX"_s, maxX}, {u"MaxY"_s, maxY}});
        }
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    EXPECT_EQ(Rows(SashOfNewWindow(*order, 1012, 1312)), TallSash);
    // One more than the fitting size in one direction at a time: a rebate 901 wide fails on the
    // top, one 1201 high on the handle side.
    EXPECT_THROW(SashOfNewWindow(*order, 1013, 1312), EDesignRefused);
    EXPECT_THROW(SashOfNewWindow(*order, 1012, 1313), EDesignRefused);
}

TEST_F(Hardware, TheWeldCountsAtTheEndFromWhichTheHandleIsMeasured) {
    TRama& ring = *AddSash(900, 1200).FRama;
    ring.FParinteFereastraUsa->StocatFerUsa().FCodUnicElement = 7;
    // There are no cuts yet for this window, so there is nothing to correct.
    EXPECT_EQ(ring.DifSuduraCapatReferintaManer(), 0);

    TDataSet& cuts = *order->FcdsDimDebGen;
    // Element 6 is a decoy: its values begin with 6, so a result from the wrong window would be
    // seen at once.
    for (int element : {6, 7})
        for (TPozitieProfilSDSJ side : {ppSus, ppJos, ppSt, ppDr}) {
            cuts.Append();
            cuts.FieldByName(u"PrimulCodUnicElement"_s).SetAsInteger(element);
            cuts.FieldByName(u"IDUnicProfil"_s).SetAsInteger(ring.PProfilLatura(side)->IDUnicProfil);
            // The number tells where it came from: hundreds for the element, tens for the side,
            // and the sign for the end, A positive and B negative. The left side at its end A
            // gives 700 + 30 + 3 = 733, the right side at its end B gives -740 - 2 = -742.
            cuts.FieldByName(u"C_DifA"_s).SetAsFloat(100 * element + 10 * side);
            cuts.FieldByName(u"C_DifB"_s).SetAsFloat(-100 * element - 10 * side);
            cuts.FieldByName(u"C_SuduraA"_s).SetAsFloat(3);
            cuts.FieldByName(u"C_SuduraB"_s).SetAsFloat(-2);
            cuts.Post();
        }
    // End A is where a side begins when one goes round the sash clockwise: the bottom of the left
    // side, the left of the top, the right of the bottom. Hence the same reference ppDr means end
    // B on the top but end A on the bottom.
    const struct {
        TPozitieProfilSDSJ Side, Reference;
        double Expected;
    } cases[] = {{ppSt, ppJos, 733}, {ppDr, ppJos, -742}, {ppSus, ppDr, -712}, {ppSus, ppNu, 713},
                 {ppJos, ppDr, 723}, {ppJos, ppNu, -722}, {ppNu, ppNu, 0}};
    for (const auto& c : cases) {
        ring.FPozLaturaManer = c.Side;
        ring.FRefLaturaManer = c.Reference;
        EXPECT_EQ(ring.DifSuduraCapatReferintaManer(), c.Expected);
    }
}

TEST(HardwareCatalogue, DoorHingesChosenByHandSurviveAnotherSet) {
    const TTestPlant plant;
    plant.ChangeTable(u"ArticoleFeronerie.cds"_s, [](TKSClientDataSet& articles) {
        ASSERT_TRUE(articles.Locate(u"Cod_Mag"_s, u"BUS"_s));
        // BUS2 is a copy of BUS under another code, so it can stand in for it in every other
        // respect.
        AdaugaInregistrareaCurenta(articles, articles, {{u"Cod_Mag"_s, u"BUS2"_s}});
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TOchi& door = *AddDoor(*order).OchiRadacina();
    // For these hinges the result is 0 although the exchange takes place: the new row is there,
    // with -1 as its ID.
    EXPECT_EQ(door.SchimbaArticolFeronerie(u"BUS"_s, u"BUS2"_s, false), 0);
    EXPECT_EQ(RowField(door, u"BUS2"_s, u"ID"_s), "-1");
    door.SeteazaOptionaleFer(u"SIG2"_s);
    // The option brings BLK and places the set again. The three pieces stay with BUS2, and BUS
    // remains with quantity 0.
    EXPECT_EQ(Rows(door), "BLK*2 BRO*1 BUS*0 BUS2*3 BUT*1 MNA*1");
}

TEST_F(Hardware, AnErrorWhileWritingRowsBringsTheOldOnesBack) {
    TOchi& sash = AddSash(900, 1200);
    sash.FMesajeIntroducereSetFeronerie = u"former"_s;
    // The user's changes are read last, and these old rows lack their columns.
    TKSClientDataSet broken;
    broken.FieldDefs().Add(u"Cod"_s, ftWideString, 30);
    broken.CreateDataSet();
    broken.Append();
    broken.FieldByName(u"Cod"_s).SetAsString(u"OLD"_s);
    broken.Post();
    // The broken table is passed as the old rows. The failure comes after new rows have been
    // written, and must end in a false result and a log entry, not in an exception.
    EXPECT_FALSE(sash.FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer(500, {&broken, nullptr, false, {}}));
    // Nothing follows the star because the old table has no quantity column. The old rows are back
    // as they were, lacks included.
    EXPECT_EQ(Rows(sash), "OLD*");
    EXPECT_EQ(sash.FMesajeIntroducereSetFeronerie, u"former"_s);
    EXPECT_FALSE(engine.Log.isEmpty());
}

TEST(HardwareTable, HasTheColumnsThatOrderFilesHold) {
    const auto table = CreeazaTabelSetFeronerie();
    // Stops the test here when columns are missing, since the checks below read fields by their
    // position, up to the last one, 67.
    ASSERT_EQ(table->FieldCount(), 68);
    EXPECT_EQ(table->Fields(37).FieldName(), u"UM"_s);
    EXPECT_EQ(table->Fields(67).FieldName(), u"CodOpt"_s);
    EXPECT_EQ(table->IndexFieldNames(), IndexSetFeronerie);
    EXPECT_FALSE(table->LogChanges());
}

} // namespace
