// Mullions and transoms whose two ends meet different profiles, and the panes beside them. The frame's inner line lies 44
// from its edge, a bar's 18 from its axis. On the frame a bar is fastened by K63, which takes 5 more.
#include "design/editing/properties/ProprietatiFereastra.h"
#include "tests/design/cutting/CuttingFixture.h"
#include "tests/design/support/ShapedWindow.h"

namespace {

const QString Ends = u"LungPTotal UnghiA UnghiB C_DifA C_DifB CodPrindereA CodPrindereB"_s;

// End A is the top or the right one, whichever way the bar's axis runs.
TEST_F(Cutting, EachEndOfABarHasItsOwnFastening) {
    TFereastraUsa& right = AddFixedWindow(*Order, 1730, 1410);
    DivideAlong(right, {760, 700}, {760, 800});
    DivideAlong(right, {1200, 700}, {1300, 700});
    DivideAlong(right, {1200, 1000}, {1200, 1100});
    TFereastraUsa& above = AddFixedWindow(*Order, 1000, 1400);
    DivideAlong(above, {500, 700}, {600, 700});
    DivideAlong(above, {500, 300}, {500, 400});
    DivideAlong(above, {250, 300}, {350, 300});
    TLines due{"1312|90|90|-49|-49|K63|K63", "903|90|90|-49|-18|K63|", "643|90|90|-18|-49||K63",
               "902|90|90|-49|-49|K63|K63",  "633|90|90|-49|-18|K63|", "433|90|90|-18|-49||K63"};
    std::ranges::sort(due);
    TComandaCFU reopened(&*Engine);
    ASSERT_TRUE(reopened.Deschide(Order->Salveaza()).Ok);
    for (TComandaCFU* order : {Order.get(), &reopened}) {
        const TCuttingList list(*order);
        TLines rows = list.Rows(Ends, u"Ordine=3"_s);
        std::ranges::sort(rows);
        EXPECT_EQ(rows, due);
        // The upright at 1200 meets the transom 530 from the window's edge.
        EXPECT_EQ(list.Rows(u"LegT1"_s, u"Ordine=3 AND LungP=903"_s), TLines{"481,481,90,"});
    }
}

// The top falls by 600 in 1000. Rule 2 takes the upright as a plumb bar, which K63 holds at the frame: its longer edge ends
// 49 inside the slope and 18 above the transom's axis. For rule 1 it is cut at an angle, and K63 holds only the square end.
TEST_F(Cutting, AnUprightFromATransomToASlope) {
    const auto upright = [&](int rule, bool mirrored) {
        SetProfile(u"B60"_s, u"RegulaPrindereBandou"_s, rule);
        Order = NewOrder(*Engine);
        TFereastraUsa& window =
            AddShapedWindow(*Order, mirrored ? std::vector<TTestCorner>{{0, 0}, {1000, 600}, {1000, 1500}, {0, 1500}}
                                             : std::vector<TTestCorner>{{0, 600}, {1000, 0}, {1000, 1500}, {0, 1500}});
        DivideAlong(window, {500, 1000}, {600, 1000});
        DivideAlong(window, {500, 700}, {500, 800});
        return TCuttingList(*Order).Rows(Ends, u"Ordine=3 AND PozProfilSimplu='V'"_s);
    };
    EXPECT_EQ(upright(2, false), TLines{"647.66|59|90|-49|-18|K63|"});
    EXPECT_EQ(upright(2, true), TLines{"647.66|90|59|-18|-49||K63"});
    EXPECT_EQ(upright(1, false), TLines{"648.49|59|90|-44|-23||K63"});
}

// The top's sides fall by 250 in 800. Below the transom their profile still cuts a corner off each pane: the glass line, 48
// inside, meets the pane's upper edge at the X given.
TEST_F(Cutting, AProfileReachesPastATransomIntoTwoPanes) {
    for (const auto& [transom, x] : {std::pair(250.0, 90.53), {256.0, 71.33}}) {
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, {{0, 250}, {800, 0}, {1600, 250}, {1600, 1500}, {0, 1500}});
        DivideAlong(window, {700, transom}, {800, transom});
        DivideAlong(window, {800, 1000}, {800, 1100});
        EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP"_s, u"Ordine=8"_s).size(), 3U + 5 + 5); // beads
        for (const bool left : {true, false}) {
            const TArrayOfTLatura glass = OpeningAt(window, left ? 400 : 1200, 1000).FFormaNC_Geam->Laturi();
            for (const TKSPointD corner : {TKSPointD{x, transom + 22}, {48, 285.29}})
                EXPECT_EQ(std::ranges::count_if(
                              glass,
                              [&](const TLatura* side) {
                                  return side->P1().SimilarTo({left ? corner.X : 1600 - corner.X, corner.Y}, 0.01);
                              }),
                          1)
                    << transom << ": " << corner.X;
        }
    }
}

// Below the springing of a half circle the jamb bounds the pane, not the rest of the circle. The slanted bar's glass line
// meets the jamb's at 935.11 and the arch's 1132.06 away; the arched transom's begins at 286.
TEST_F(Cutting, AnArchEndsAtItsSpringing) {
    for (const bool mirrored : {false, true}) {
        Order = NewOrder(*Engine);
        const auto at = [&](double x, double y) { return TKSPointD{mirrored ? 1260 - x : x, y}; };
        TFereastraUsa& window = AddShapedWindow(*Order, {{0, 630, 630, 1}, {1260, 630}, {1260, 1980}, {0, 1980}});
        DivideAlong(window, at(286, 554), at(1086, 904));
        TOchi& above = OpeningAt(window, 630, 294);
        DivideAlong(window, at(600, 294), at(700, 294));
        const TImpartLat& transom = *above.PImpartLatNereg(0);
        window.SetBandouSelectat({window.IndexOchi(&above), 0});
        const TFereastraUsa& arched = CurbeazaBandoulSelectat(window, transom.X1 < transom.X2 ? 30 : -30);
        std::vector<double> heights;
        for (TOchi* pane : arched.OchiuriCuGeamSort())
            if (const TDimensiuniOchi size = pane->DeterminaDimensiuniCotaGeam(); std::abs(size.Width - 1132.06) < 0.01)
                heights.push_back(size.Height);
        ASSERT_EQ(heights.size(), 1U);
        EXPECT_NEAR(heights[0], 935.11 - 286, 0.01);
    }
}

// A cut along the jamb that is 341 long. The transom meets the slanted bar 41.09 from where the axis of that is cut.
TEST_F(Cutting, AJointOnAPointedEnd) {
    const auto joints = [&](const std::vector<TKSPointD>& points) {
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddFixedWindow(*Order, 1190, 2500);
        DivideAlong(window, points[0], points[1]);
        DivideAlong(window, points[2], points[3]);
        return TCuttingList(*Order).Rows(u"LungP LegT1 LegT2"_s, u"Ordine=3 AND UnghiA<>90 AND UnghiB<>90"_s);
    };
    EXPECT_EQ(joints({{288, 2193}, {488, 3043}, {600, 1196}, {700, 1196}}), TLines{"1505.94||41.09,41.09,103.24,"});
    EXPECT_EQ(joints({{902, 2193}, {702, 3043}, {590, 1196}, {690, 1196}}), TLines{"1505.94|1294.41,1294.41,76.76,|"});
}

// Its lower end is cut the same way for both faces; at the upper one they meet the transom and the slope.
TEST_F(Cutting, ABarInACornerIsCutLikeItsMirrorImage) {
    const auto lengths = [&](bool mirrored) {
        Order = NewOrder(*Engine);
        const auto at = [&](double x, double y) { return TKSPointD{mirrored ? 2090 - x : x, y}; };
        TFereastraUsa& window =
            AddShapedWindow(*Order, mirrored ? std::vector<TTestCorner>{{2090, 0}, {2090, 1430}, {0, 1430}}
                                             : std::vector<TTestCorner>{{0, 0}, {2090, 1430}, {0, 1430}});
        DivideAlong(window, at(500, 742), at(600, 742));
        DivideAlong(window, at(798, 1105), at(1348, 255));
        return TCuttingList(*Order).Rows(u"LungP LungPTotal"_s, u"Ordine=3 AND UnghiA<>90 AND UnghiB<>90"_s);
    };
    EXPECT_EQ(lengths(false), lengths(true));
    EXPECT_EQ(lengths(false), TLines{"726.61|777.75"});
}

// Both ends lie in corners, and both faces have the same angles: the shorter face leaves less to trim. It is 1497.92 long,
// its cuts reach 38 x 2 / tan 60 beyond it.
TEST_F(Cutting, ABarFromCornerToCornerIsCutLikeItsMirrorImage) {
    for (const bool mirrored : {false, true}) {
        Order = NewOrder(*Engine);
        const auto at = [&](double x, double y) { return TKSPointD{mirrored ? 1630 - x : x, y}; };
        TFereastraUsa& window =
            AddShapedWindow(*Order, {{407, 0}, {1223, 0}, {1630, 715}, {1223, 1430}, {407, 1430}, {0, 715}});
        DivideAlong(window, at(976, 437), at(1476, -413));
        EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP LungPTotal"_s, u"Ordine=3"_s), TLines{"1497.92|1586.3"});
    }
}

// The top falls by 1 in 10 to a transom that begins in the corner. Near it the frame's profile still lies below the
// transom: a mullion there ends on the frame's inner line, 44 inside, and the pane beside it on the glass line.
TEST_F(Cutting, AMullionBelowATransomEndsOnTheFrameThatReachesPastIt) {
    const struct {
        double X;
        const char* Mullion;
        double PaneTop; // at the mullion's glass line, 22 left of its axis
    } cases[] = {
        {180, "1268.58|84.3|90", 192.44}, // the right face ends at 160 - 21.8 + 44.22 = 182.42
        {240, "1273|90|90", 186.44},      // the right face ends on the transom
        {300, "1273|90|90", 182},
    };
    for (const auto& c : cases)
        for (const bool mirrored : {false, true}) {
            SCOPED_TRACE(c.X);
            Order = NewOrder(*Engine);
            const auto at = [&](double x, double y) { return TKSPointD{mirrored ? 1600 - x : x, y}; };
            TFereastraUsa& window = AddShapedWindow(
                *Order, mirrored ? std::vector<TTestCorner>{{0, 0}, {1600, 160}, {1600, 1500}, {0, 1500}}
                                 : std::vector<TTestCorner>{{0, 160}, {1600, 0}, {1600, 1500}, {0, 1500}});
            DivideAlong(window, at(800, 160), at(900, 160));
            DivideAlong(window, at(c.X, 900), at(c.X, 1000));
            const TLines rows =
                TCuttingList(*Order).Rows(u"LungPTotal UnghiA UnghiB"_s, u"Ordine=3 AND PozProfilSimplu='V'"_s);
            const TLines turned{c.X == 180 ? "1268.58|90|84.3" : c.Mullion};
            EXPECT_EQ(rows, mirrored ? turned : TLines{c.Mullion});
            const TKSPointD corner = at(c.X - 22, c.PaneTop);
            EXPECT_TRUE(std::ranges::any_of(OpeningAt(window, at(100, 0).X, 900).FFormaNC_Geam->Laturi(),
                                            [&](const TLatura* side) { return side->P1().SimilarTo(corner, 0.01); }));
        }
}

// Link texts know the angles with which the bar is cut, not those at which it meets the transom.
TEST_F(Cutting, LinkTextsAskABarAsItIsCut) {
    SetProfile(u"B60"_s, u"Functii"_s, u"ProfilExp(A60, , (Angle1 + Angle2)/100)"_s);
    for (const auto& [x, length] : {std::pair(180, 1742.9), {300, 1800}}) { // 90 - atan(1 / 10) = 84.29
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, {{0, 160}, {1600, 0}, {1600, 1500}, {0, 1500}});
        DivideAlong(window, {800, 160}, {900, 160});
        DivideAlong(window, {double(x), 900}, {double(x), 1000});
        const TLines rows = TCuttingList(*Order).Rows(u"LungP"_s, u"CodP='A60' AND PozProfilSimplu='V'"_s);
        ASSERT_EQ(rows.size(), 1U);
        EXPECT_NEAR(QString::fromStdString(rows[0]).toDouble(), length, 0.1);
    }
}

// The transom's axis meets the slope's inner line at (128.50, 574.21), on a radius of 1300 about (500, 1820), and the jamb's
// at x = 956. That is 842.66 along the axis; 600 are for bending.
TEST_F(Cutting, AnArchedBarEndsOnTheSlopeAboveItsCorner) {
    TFereastraUsa& window = AddShapedWindow(*Order, {{0, 600}, {1000, 0}, {1000, 1500}, {0, 1500}});
    DivideAlong(window, {500, 620}, {600, 620});
    const TImpartLat& transom = *window.OchiRadacina()->PImpartLatNereg(0);
    window.SetBandouSelectat({0, 0});
    CurbeazaBandoulSelectat(window, transom.X1 < transom.X2 ? 100 : -100);
    const TLines lengths = TCuttingList(*Order).Rows(u"LungP"_s, u"Ordine=3"_s);
    ASSERT_EQ(lengths.size(), 1U);
    EXPECT_NEAR(QString::fromStdString(lengths[0]).toDouble(), 1442.66, 0.3);
}

} // namespace
