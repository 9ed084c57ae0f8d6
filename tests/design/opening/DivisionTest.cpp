// Dividing openings on shapes, and dividing and resizing rectangular ones.
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/FormePredefinite.h"
#include "design/model/IntersectiiLaturi.h"
#include "tests/design/opening/OpeningTest.h"
#include "tests/design/support/ShapedWindow.h"

namespace {

// ---- Shapes ----

class Division : public OpeningTest {
protected:
    // Returns the boxes of the children's glass.
    static std::vector<std::string> Divide(TOchi& opening, const TDimImpartLat& bars, TTipImpNereg kind = tinDreapta) {
        opening.FParinteFereastraUsa->ImparteOchiNeregDupaNr(opening.FNrOchi, kind, bars);
        std::vector<std::string> boxes;
        double area = 0;
        for (const auto& child : opening.FOchiuri) {
            boxes.push_back(Box(child->FFormaNC_Geam));
            area += child->SuprafataMP();
        }
        if (!boxes.empty()) {
            EXPECT_NEAR(area, opening.SuprafataMP(), 1e-6);
        }
        return boxes;
    }
    using Boxes = std::vector<std::string>;

    static TImpartLat Arched(TImpartLat bar, int arch) {
        bar.SeteazaHBoltaSiDirectia(arch);
        return bar;
    }
};

TEST_F(Division, ParallelBarsAreSortedAndNumbered) {
    TFereastraUsa& window = AddFixedWindow(*order);
    TOchi& root = *window.OchiRadacina();
    const int lastId = window.FUltimulIDUnicProfil;
    EXPECT_EQ(Divide(root, {Mullion(800), Mullion(200), Mullion(500)}),
              (Boxes{"48 48 178 1352", "222 48 478 1352", "522 48 778 1352", "822 48 952 1352"}));
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(root.GetOchiuri(i)->FNrOchi, i + 2);
        EXPECT_EQ(root.PProfilBandou(i)->IDUnicProfil, lastId + 1 + 64 * i);
    }
    EXPECT_EQ(Box(root.GetOchiuri(1)->FFormaNC_Total), "238 64 462 1336");
    root.Reface_FormaNCote();
    EXPECT_EQ(Box(root.FFormaNC_Int), "none");

    // A middle child has a bar on each side, and both learn of its steel.
    root.SeteazaCodOtelLaBandou(0, u"R62"_s, {}, {}, true);
    EXPECT_EQ(root.GetOchiuri(0)->PProfilDr()->CodOtel, u"R62"_s);
    EXPECT_EQ(root.GetOchiuri(1)->PProfilSt()->CodOtel, u"R62"_s);
    EXPECT_EQ(root.GetOchiuri(1)->PProfilDr()->IDUnicProfil, root.PProfilBandou(1)->IDUnicProfil);

    // Children are divided in turn, from whatever side their shapes start.
    EXPECT_EQ(Divide(*root.GetOchiuri(1), {Transom(1000), Transom(400)}),
              (Boxes{"222 48 478 378", "222 422 478 978", "222 1022 478 1352"}));
    EXPECT_EQ(Divide(*root.GetOchiuri(3), {Transom(400), Transom(1000)}),
              (Boxes{"822 1022 952 1352", "822 422 952 978", "822 48 952 378"}));
}

TEST_F(Division, NeighboursAcrossBarsAndAtCorners) {
    TFereastraUsa& window = AddFixedWindow(*order);
    Divide(*window.OchiRadacina(), {Mullion(400)});
    Divide(OpeningAt(window, 700, 700), {Transom(500)});
    TOchi &left = OpeningAt(window, 200, 700), &upper = OpeningAt(window, 700, 200),
          &lower = OpeningAt(window, 700, 900);
    EXPECT_EQ(left.OchiDrSus(), &upper);
    EXPECT_EQ(left.OchiDrJos(), &lower);
    EXPECT_EQ(upper.OchiStSus(), &left);
    EXPECT_EQ(upper.OchiStJos(), nullptr);
    EXPECT_EQ(upper.OchiJos(), &lower);
    EXPECT_EQ(lower.OchiSus(), &upper);
    EXPECT_EQ(lower.OchiStanga(), &left);
}

TEST_F(Division, BarsMeasuredAlongTheSelectedSide) {
    TOchi& root = *AddFixedWindow(*order).OchiRadacina();
    TImpartLat first = Mullion(0), second = first;
    first.Dim = 300;
    second.Dim = 200;
    first.Unghi1Impartire = second.Unghi1Impartire = 90;
    EXPECT_EQ(Divide(root, {first, second}, tinLaturaUnghi),
              (Boxes{"48 48 278 1352", "322 48 478 1352", "522 48 952 1352"}));
}

// The face of a bar at 45 degrees lies 22 x sqrt(2) = 31.1 from its axis, measured along a side.
TEST_F(Division, BarsIntoCornersAndAcrossThem) {
    TOchi& square = *AddFixedWindow(*order, 1000, 1000).OchiRadacina();
    EXPECT_EQ(Divide(square, {Bar({0, 0}, {1000, 1000})}), (Boxes{"48 79.1 920.9 952", "79.1 48 952 920.9"}));
    EXPECT_EQ(square.GetOchiuri(0)->NumarLaturi(), 3);
    EXPECT_EQ(square.GetOchiuri(1)->NumarLaturi(), 3);
    EXPECT_EQ(square.PozitieBandou(0), ppDIAGONAL);

    EXPECT_EQ(Divide(square, {Bar({500, 0}, {0, 500})}), (Boxes{"48 48 420.9 420.9", "48 48 952 952"}));
    EXPECT_EQ(square.GetOchiuri(1)->FFormaNC_Geam->NrLaturi(), 5);
}

// The glass has a radius of 452. At 228 it is 361 wide to each side, at 278 it is 393.7, at 478 it is 451.5.
TEST_F(Division, TransomsInARoundWindow) {
    TOchi& root = *AddShapedWindow(*order, Circle).OchiRadacina();
    EXPECT_EQ(Divide(root, {Transom(250), Transom(500), Transom(750)}),
              (Boxes{"139 48 861 228", "48.5 272 951.5 478", "48.5 522 951.5 728", "139 772 861 952"}));
    // Two at the same distance from the middle stay in the order in which they are given.
    EXPECT_EQ(Divide(root, {Transom(700), Transom(300)}),
              (Boxes{"106.3 722 893.7 952", "48 322 952 678", "106.3 48 893.7 278"}));
}

// The glass between two rays ends where their faces cross, 22 / sin(half the angle between them) from the common point.
TEST_F(Division, BarsLikeTheRaysOfAFan) {
    TOchi& halfRound = *AddShapedWindow(*order, {{0, 600, 600, 1}, {1200, 600}}).OchiRadacina();
    EXPECT_EQ(
        Divide(halfRound, {Bar({600, 600}, {0, 0}), Mullion(600), Bar({600, 600}, {1200, 0})}),
        (Boxes{"50.1 225.5 520.9 552", "225.5 48.4 578 546.9", "622 48.4 974.5 546.9", "679.1 225.5 1149.9 552"}));
    EXPECT_EQ(halfRound.GetOchiuri(1)->FFormaNC_Geam->NrLaturi(), 3);

    TOchi& square = *AddFixedWindow(*order, 1000, 1000).OchiRadacina();
    const double h = 1000 * std::sqrt(0.75);
    EXPECT_EQ(Divide(square, {Bar({0, 1000}, {500, 1000 - h}), Bar({0, 1000}, {h, 500})}),
              (Boxes{"48 48 524.2 872.9", "60.1 48 952 939.9", "127.1 475.8 952 952"}));
}

// The glass line of the arch has its centre at (600, 750) and a radius of 702.
TEST_F(Division, TransomsInBelowAndAtTheFootOfAnArch) {
    TOchi& root = *AddArchedWindow(*order, 1200, 1600, 300).OchiRadacina();
    // At 178 the circle is 407 wide to each side, at 278 it is 519.6.
    EXPECT_EQ(Divide(root, {Transom(200)}), (Boxes{"48 222 1152 1552", "193 48 1007 178"}));
    EXPECT_EQ(root.GetOchiuri(1)->NumarLaturi(), 2);
    EXPECT_TRUE(root.GetOchiuri(1)->EOchiCuGeamDimPeste0mm());
    EXPECT_TRUE(root.Capat1BandouPeBolta(0));

    EXPECT_EQ(Divide(root, {Transom(900), Transom(200)}),
              (Boxes{"193 48 1007 178", "48 222 1152 878", "48 922 1152 1552"}));

    Boxes atTheFoot = Divide(root, {Transom(300)});
    std::ranges::sort(atTheFoot);
    EXPECT_EQ(atTheFoot, (Boxes{"48 322 1152 1552", "80.4 48 1119.6 278"}));

    // Just above the foot, the lower pane keeps a short piece of the arch. Its beads end on the arch's inner line, of radius
    // 706, also when the pane is divided again.
    TFereastraUsa& window = *root.FParinteFereastraUsa;
    window.ImparteOchiNeregDupaNr(root.FNrOchi, tinDreapta, {Transom(270)});
    Divide(*root.GetOchiuri(0), {Transom(900)});
    EXPECT_NEAR(OpeningAt(window, 600, 500).FFormaNC_Int->LaturaSus()->Length(), 2 * std::sqrt(706. * 706 - 462 * 462),
                0.01);
}

// A corner of 1200 x 1800 is a hollow quarter circle, and the bar runs along its tangent from where it ends. The glass line of
// the arch lies 48 further out; it meets the near face of the bar, 22 from the axis, this far from the corner.
TEST_F(Division, BarsFromTheFootOfAHollowCorner) {
    const struct {
        int Radius, Height; // of the arch, whole
        const char *FromLeft, *FromRight;
    } cases[] = {{200, 59, "173.3", "1026.7"}, {250, 73, "191.5", "1008.5"}, {333, 98, "220.9", "979.1"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Radius);
        const double r = c.Radius, x = 1200 - r, h = c.Height;
        const auto text = [](double value) { return QString::number(value).toStdString(); };
        const auto divide = [&](const std::vector<TTestCorner>& outline, const TImpartLat& bar) {
            return Divide(*AddShapedWindow(*order, outline).OchiRadacina(), {bar});
        };
        const std::vector<TTestCorner> right{{0, 0}, {x, 0, h, -1}, {1200, r}, {1200, 1800}, {0, 1800}},
            left{{0, r, h, -1}, {r, 0}, {1200, 0}, {1200, 1800}, {0, 1800}};
        const std::string below = "48 " + text(r + 22) + " 1152 1752";
        EXPECT_EQ(divide(right, Transom(r)), (Boxes{"48 48 " + std::string(c.FromRight) + ' ' + text(r - 22), below}));
        EXPECT_EQ(divide(right, Mullion(x)),
                  (Boxes{"48 48 " + text(x - 22) + " 1752", text(x + 22) + ' ' + c.FromLeft + " 1152 1752"}));
        EXPECT_EQ(divide(left, Transom(r)), (Boxes{below, std::string(c.FromLeft) + " 48 1152 " + text(r - 22)}));
        EXPECT_EQ(divide(left, Mullion(r)), (Boxes{"48 " + std::string(c.FromLeft) + ' ' + text(r - 22) + " 1752",
                                                   text(r + 22) + " 48 1152 1752"}));
    }
}

TEST_F(Division, AnArchedBarBulgesIntoOneChildAndOutOfTheOther) {
    TOchi& root = *AddFixedWindow(*order).OchiRadacina();
    // It runs from right to left, so it bulges upwards; radius 1300 about (500, 1700).
    const Boxes boxes = Divide(root, {Arched(Transom(500), -100)});
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_EQ(boxes[0], "48 48 952 457.7"); // 1700 - sqrt(1322^2 - 452^2)
    EXPECT_EQ(boxes[1], "48 422 952 1352");
    EXPECT_EQ(root.GetOchiuri(0)->FFormaNereg->FLatura->FDirBolta, -1);
    EXPECT_EQ(root.GetOchiuri(1)->FFormaNereg->FLatura->FDirBolta, 1);
}

// The bar hangs down from the outer ends of the arches, with a radius of 725 about (500, -485).
TEST_F(Division, AnArchedBarBelowTwoArches) {
    TOchi& root = *AddShapedWindow(*order, {{1000, 40}, {1000, 1640}, {0, 1640}, {0, 40, 40, 1}, {500, 40, 40, 1}})
                       .OchiRadacina();
    const Boxes boxes = Divide(root, {Arched(Transom(40), 200)});
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_EQ(boxes[1], "48 109.7 952 1592"); // sqrt(747^2 - 452^2) - 485
}

// Each pane is a slice of the circle, between two chords, with the segments of the bars' arches added or taken away.
TEST_F(Division, ArchedBarsInARow) {
    const auto segment = [](double height, double chord) {
        const double r = chord * chord / 8 / height + height / 2;
        return r * r * std::asin(chord / 2 / r) - (r - height) * chord / 2;
    };
    const double half = std::numbers::pi * 500 * 500 / 2, chord = 2 * std::sqrt(500 * 500 - 200 * 200),
                 below = segment(300, chord);
    for (int arch : {50, -50}) {
        SCOPED_TRACE(arch);
        TOchi& root = *AddShapedWindow(*order, Circle).OchiRadacina();
        TDimImpartLat bars{Transom(500), Transom(700)};
        for (TImpartLat& bar : bars) bar.SeteazaHBoltaSiDirectia(arch);
        ASSERT_EQ(Divide(root, bars).size(), 3u);
        const double first = segment(50, 1000), second = segment(50, chord), sign = arch > 0 ? 1 : -1;
        std::vector<double> areas;
        for (const auto& pane : root.FOchiuri) areas.push_back(pane->SuprafataMP() * 1e6);
        EXPECT_NEAR(areas[0], below + sign * second, 1);
        EXPECT_NEAR(areas[1], half - below + sign * (first - second), 1);
        EXPECT_NEAR(areas[2], half - sign * first, 1);
    }
}

TEST_F(Division, BarsThatLeaveTheOpeningOrLeaveNoGlassAreRefused) {
    const std::vector<TTestCorner> notched{{0, 0},   {400, 0},  {400, 500},   {800, 500},
                                           {800, 0}, {1200, 0}, {1200, 1000}, {0, 1000}},
        stepped{{0, 0}, {600, 0}, {600, 400}, {1600, 400}, {1600, 1200}, {0, 1200}},
        besideNotch{{0, 0}, {1200, 0}, {1200, 400}, {600, 400}, {600, 800}, {1200, 800}, {1200, 1200}, {0, 1200}},
        rightCut{{0, 0}, {1201, 0}, {1500, 299}, {1500, 800}, {0, 800}},
        leftCut{{0, 299}, {299, 0}, {1500, 0}, {1500, 800}, {0, 800}},
        arches{{0, 49, 49, 1}, {475, 49, 29, 1}, {950, 49, 17, 1}, {1425, 49, 59, -1},
               {1900, 49},     {1900, 1949},     {0, 1949}};
    const struct {
        const char* What;
        std::vector<TTestCorner> Outline;
        TDimImpartLat Bars;
    } cases[] = {
        {"across a notch", notched, {Transom(300)}},
        {"from a step's corner over its edge", stepped, {Bar({600, 0}, {1100, 400})}},
        {"arched, along the edge beside a cut corner", rightCut, {Arched(Mullion(1500), 53)}},
        {"the same on the left", leftCut, {Arched(Mullion(0), -53)}},
        {"from between two arches through the next one", arches, {Bar({950, 49}, {1950, -81})}},
        {"past a notch, with glass in two pieces", besideNotch, {Mullion(531)}},
        {"two beside each other", {{0, 0}, {1000, 0}, {1000, 1400}, {0, 1400}}, {Mullion(500), Mullion(530)}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TOchi& root = *AddShapedWindow(*order, c.Outline).OchiRadacina();
        EXPECT_EQ(Divide(root, c.Bars), Boxes());
        EXPECT_TRUE(root.FFormaNereg->FDimImpartLat.empty());
    }
}

// The frame of the notch reaches down to 588, past the near face of the first bar at 572, and 48 beyond the notch's corner.
TEST_F(Division, APaneBesideANotchKeepsOutOfItsFrameWhenItIsDividedAgain) {
    const std::vector<TTestCorner> left{{0, 540}, {1587, 540}, {1587, 0}, {1900, 0}, {1900, 1800}, {0, 1800}},
        right{{0, 0}, {313, 0}, {313, 540}, {1900, 540}, {1900, 1800}, {0, 1800}};
    for (const auto& outline : {left, right}) {
        TFereastraUsa& window = AddShapedWindow(*order, outline);
        Divide(*window.OchiRadacina(), {Transom(550)});
        TOchi& below = OpeningAt(window, 950, 1200);
        EXPECT_NEAR(below.SuprafataMP_Geam() * 1e6, 1804 * (1752 - 588) + (1852 - 1635) * 16, 0.1);
        Divide(below, {Transom(1000)});
        EXPECT_NEAR(OpeningAt(window, 950, 800).SuprafataMP_Geam() * 1e6, 1804 * (978 - 588) + (1852 - 1635) * 16, 0.1);
        EXPECT_NEAR(OpeningAt(window, 950, 1200).SuprafataMP_Geam() * 1e6, 1804 * (1752 - 1022), 0.1);
    }
}

// The bars lean by 3:4. Between such a bar and the side behind the notch's corner lies a spike of glass, where that corner's
// light, 64 inside the frame, passes the bar's face, 38 beside its axis.
TEST_F(Division, NoGlassHidesBetweenABarAndTheSideBehindANotch) {
    const std::vector<TTestCorner> leg{{0, 0}, {600, 0}, {600, 400}, {1600, 400}, {1600, 1200}, {0, 1200}};
    const struct {
        const char* What;
        std::vector<TTestCorner> Outline;
        TImpartLat Bar;
        double Transom;
        std::string Pane, PartAtTheNotch; // the pane below the bar, whole and when the transom divides it
    } cases[] = {
        {"dark", leg, Bar({545, 400}, {-55, 1200}), 800, "48 448 1552 1152", "289 448 1552 778"},
        {"lit", leg, Bar({530.5, 400}, {-69.5, 1200}), 800, "48 408 1552 1152", "274.5 408 1552 778"},
        {"dark, mirrored",
         {{0, 400}, {1000, 400}, {1000, 0}, {1600, 0}, {1600, 1200}, {0, 1200}},
         Bar({1055, 400}, {1655, 1200}),
         800,
         "48 448 1552 1152",
         "48 448 1311 778"},
        {"dark, upside down",
         {{0, 0}, {1600, 0}, {1600, 800}, {600, 800}, {600, 1200}, {0, 1200}},
         Bar({545, 800}, {-55, 0}),
         400,
         "48 48 1552 752",
         "289 422 1552 752"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TFereastraUsa& window = AddShapedWindow(*order, c.Outline);
        window.ImparteOchiNeregDupaNr(window.OchiRadacina()->FNrOchi, tinDreapta, {c.Bar});
        TOchi& pane = OpeningAt(window, 800, 600);
        EXPECT_EQ(Box(pane.FFormaNC_Geam), c.Pane);
        Divide(pane, {Transom(c.Transom)});
        EXPECT_EQ(Box(OpeningAt(window, 800, 600).FFormaNC_Geam), c.PartAtTheNotch);
    }

    // The whole leg beside this bar is dark, so no pane fits there.
    TFereastraUsa& window = AddShapedWindow(*order, leg);
    Divide(*window.OchiRadacina(), {Bar({534, 0}, {510, 400})});
    EXPECT_EQ(Divide(OpeningAt(window, 800, 600), {Transom(250)}), Boxes());
}

// The face of a bar leaves the glass where the notch's frame covers it, and enters it again further on.
TEST_F(Division, AFaceThatPassesBehindANotchsFrameBoundsThePaneBesideItsBar) {
    TImpartLat alongTheNotch = Bar({450, 534.5}, {1050, 1134.5}); // starts along the notch's side
    alongTheNotch.SeteazaHBoltaSiDirectia(-179);
    TImpartLat upToTheFrame = Bar({1136, 90}, {1986, 90}); // the glass below it ends at the frame's line in the middle
    upToTheFrame.SeteazaHBoltaSiDirectia(74);
    const std::vector<TTestCorner> leg{{0, 0}, {600, 0}, {600, 400}, {1600, 400}, {1600, 1200}, {0, 1200}};
    const struct {
        const char* What;
        std::vector<TTestCorner> Outline;
        std::vector<TImpartLat> Bars; // each divides the pane that the one before leaves on the left
        std::vector<double> Glass;    // of the last one's panes, in mm2
    } cases[] = {
        {"arched",
         {{0, 1200}, {0, 670}, {450, 670}, {450, 0}, {1050, 0}, {1050, 1200}},
         {alongTheNotch},
         {241819.1, 478640.3}}, // integrated along its circle
        {"a mullion beside an arch that reaches the frame",
         {{0, 570}, {1136, 570}, {1136, 0}, {1986, 0}, {1986, 1200}, {0, 1200}},
         {upToTheFrame, Mullion(1300)},
         {707089.1, 674945.4}},
        // The mullion leaves the glass a step from 552 to 588 below the notch. The part beyond the step is dark.
        {"across a step",
         leg,
         {Mullion(610), Bar({0, 42.5}, {610, 500})},
         {504 * 192, 540 * (1152 - (106 + 511) / 2.)}},
        {"around a step's corner",
         leg,
         {Mullion(610), Bar({250, 0}, {610, 480})},
         {238.5 * 318 / 2, 504 * 400 + 540 * 704 - 293.5 * 293.5 / 0.75 / 2 - 29.5 * 29.5 / 0.75 / 2}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TFereastraUsa& window = AddShapedWindow(*order, c.Outline);
        TOchi* pane = nullptr;
        for (const TImpartLat& bar : c.Bars) {
            pane = &OpeningAt(window, 300, 1000);
            window.ImparteOchiNeregDupaNr(pane->FNrOchi, tinDreapta, {bar});
        }
        ASSERT_EQ(pane->FOchiuri.size(), c.Glass.size());
        for (std::size_t i = 0; i < c.Glass.size(); ++i)
            EXPECT_NEAR(pane->FOchiuri[i]->SuprafataMP_Geam() * 1e6, c.Glass[i], 1);
    }
}

// Each bar cuts off a corner so small that all of it lies under the profiles. The light begins 64 inside the frame and 38
// beside a bar's axis.
TEST_F(Division, APaneUnderTheProfilesHasNoDaylight) {
    const double cut = 436 - 64 - (360 - 38 * std::numbers::sqrt2), slope = 106 / 850.,
                 steepCut = 426 + 812 * slope + 38 * std::hypot(1, slope) - 490, radius = 500 * 500 / 8. / 30 + 15,
                 face = radius - 38;
    const struct {
        const char* What;
        std::vector<TTestCorner> Outline;
        std::vector<TImpartLat> Bars; // the last one divides the upper pane
        double Daylight;              // of the other pane
    } cases[] = {
        {"its line would run on through the light of the foot",
         {{0, 0}, {500, 0}, {500, 500}, {1500, 500}, {1500, 1500}, {0, 1500}},
         {Bar({360, 0}, {500, 140})},
         372 * 500 + 1372 * 872 - cut * cut / 2},
        {"its line passes all light",
         {{936, 0}, {936, 1890}, {1362, 1890}, {1362, 2280}, {0, 2280}, {0, 1890}, {426, 1890}, {426, 0}},
         {Transom(1910), Bar({426, 1060}, {532, 1910})},
         382 * 1808 - steepCut * steepCut / slope / 2},
        {"its circle meets the light again further down",
         {{0, 0}, {500, 0}, {500, 2400}, {0, 2400}},
         {Arched(Transom(110), -30)},
         372 * (2336 - 80 - radius) + 186 * std::sqrt(face * face - 186 * 186) + face * face * std::asin(186 / face)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TFereastraUsa& window = AddShapedWindow(*order, c.Outline);
        for (const TImpartLat& bar : c.Bars) Divide(OpeningAt(window, 480, 400), {bar});
        std::vector<double> daylight;
        for (const auto& pane : OpeningAt(window, 480, 400).FParinteOchi->FOchiuri)
            daylight.push_back(pane->FFormaNC_Total->SuprafataAproxMP() * 1e6);
        std::ranges::sort(daylight);
        ASSERT_EQ(daylight.size(), 2u);
        EXPECT_NEAR(daylight[0], 0, 1e-6);
        EXPECT_NEAR(daylight[1], c.Daylight, 1);
    }
}

// Between two deeper parts, the frame reaches 16 past the transom into the light of the pane above.
TEST_F(Division, DaylightFollowsAFrameThatReachesPastABar) {
    TFereastraUsa& window = AddShapedWindow(
        *order, {{0, 0}, {3000, 0}, {3000, 1030}, {2500, 1030}, {2500, 1000}, {1500, 1000}, {1500, 2000}, {0, 2000}});
    Divide(*window.OchiRadacina(), {Transom(990)});
    EXPECT_NEAR(OpeningAt(window, 500, 500).FFormaNC_Total->SuprafataAproxMP() * 1e6, 2872 * 888 - 1128 * 16, 1);
}

// Two slanted bars under a round top lie 76 apart, as wide as their visible part.
TEST_F(Division, NoDaylightLiesBetweenTwoBarsThatTouch) {
    for (const double y : {528, 569, 733}) {
        SCOPED_TRACE(y);
        TFereastraUsa& window = AddShapedWindow(*order, {{0, 500, 500, 1}, {1000, 500}, {1000, 3000}, {0, 3000}});
        const TOchi& root = *window.OchiRadacina();
        const double lower = y + 76 * std::hypot(1, 0.8);
        window.ImparteOchiNeregDupaNr(root.FNrOchi, tinDreapta,
                                      {Bar({0, y}, {1000, y - 800}), Bar({0, lower}, {1000, lower - 800})});
        ASSERT_EQ(root.FOchiuri.size(), 3u);
        EXPECT_NEAR(root.FOchiuri[1]->FFormaNC_Total->SuprafataAproxMP(), 0, 1e-6);
    }
}

TEST_F(Division, DaylightBetweenBarsThatNearlyTouch) {
    const auto besideArch = [](double radius) { // between the arch and its tangent in the middle
        const double half = 436;
        return 2 * half * radius - half * std::sqrt(radius * radius - half * half) -
               radius * radius * std::asin(half / radius);
    };
    const struct {
        const char* What;
        TDimImpartLat Bars;
        double Light;
    } cases[] = {
        {"all along", {Arched(Mullion(400), -5), Arched(Mullion(476.12), -5)}, 0},
        {"an arch and a straight bar, in the middle", {Arched(Transom(500), 100), Transom(676)}, besideArch(1300 + 38)},
        {"two arches, in the middle",
         {Arched(Transom(500), -60), Arched(Transom(616.02), -100)},
         besideArch(1300 + 38) - besideArch(500 * 500 / 120. + 30 - 38)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TFereastraUsa& window = AddFixedWindow(*order, 1000, 1400);
        const TOchi& root = *window.OchiRadacina();
        window.ImparteOchiNeregDupaNr(root.FNrOchi, tinDreapta, c.Bars);
        ASSERT_EQ(root.FOchiuri.size(), 3u);
        EXPECT_NEAR(root.FOchiuri[1]->FFormaNC_Total->SuprafataAproxMP() * 1e6, c.Light, 300);
    }
}

// The left half of the bottom is 20 wider than the right one, but the first pane above it has both.
TEST_F(Division, APaneLiesAlongTheWidthOfItsOwnSide) {
    TFereastraUsa& window = AddShapedWindow(*order, {{0, 0}, {1200, 0}, {1200, 1400}, {600, 1400}, {0, 1400}});
    TProfil& wider = window.FFormaNereg->LaturaDupaNr(3)->FProfil;
    for (double* line : {&wider.C_Total, &wider.C_Int, &wider.C_Geam}) *line += 20;
    window.OchiRadacina()->Reface_FormaNCote();
    Divide(*window.OchiRadacina(), {Transom(700)});
    Divide(OpeningAt(window, 300, 1000), {Mullion(600)});
    EXPECT_EQ(Box(OpeningAt(window, 300, 1000).FFormaNC_Int), "44 718 582 1336");
    EXPECT_EQ(Box(OpeningAt(window, 900, 1000).FFormaNC_Int), "618 718 1156 1356");
}

TEST_F(Division, OfPanesAtTheSameHeightTheLeftOneComesFirst) {
    TOchi& root = *AddShapedWindow(*order, {{0, 0.01}, {1000, 0}, {1000, 1000}, {0, 1000}}).OchiRadacina();
    Divide(root, {Mullion(500)});
    EXPECT_NEAR(root.OchiChildPozitie(ppSus)->Left(), 0, 0.001);
}

TEST_F(Division, ABarInLineWithANotchsEdgeEndsAtItsCorner) {
    const struct {
        std::vector<TTestCorner> Outline;
        TImpartLat Bar;
        Boxes Panes;
    } cases[] = {
        {{{0, 0}, {600, 0}, {600, 400}, {1600, 400}, {1600, 1200}, {0, 1200}},
         Transom(400),
         {"48 422 1552 1152", "48 48 552 378"}},
        {{{0, 400}, {1000, 400}, {1000, 0}, {1600, 0}, {1600, 1200}, {0, 1200}},
         Transom(400),
         {"48 422 1552 1152", "1048 48 1552 378"}},
        {{{0, 0}, {600, 0}, {600, 400}, {1600, 400}, {1600, 1200}, {0, 1200}},
         Mullion(600),
         {"48 48 578 1152", "622 448 1552 1152"}},
        {{{240, 0}, {1150, 0}, {1150, 750}, {0, 750}, {0, 470}, {240, 470}},
         Mullion(240),
         {"48 518 218 702", "262 48 1102 702"}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Divide(*AddShapedWindow(*order, c.Outline).OchiRadacina(), {c.Bar}), c.Panes);
    }
}

// The bar meets the left side 95 above the corner, where the bottom profile already reaches it. Without that bit of the left
// side, the bar and the bottom would only meet 6.5 m outside the window.
TEST_F(Division, AFlatBarBesideACornerKeepsThePaneInTheWindow) {
    TOchi& root = *AddFixedWindow(*order, 2300, 2100).OchiRadacina();
    EXPECT_EQ(Divide(root, {Bar({0, 2005}, {2300, 1971})}).size(), 2u);
    for (const auto& pane : root.FOchiuri) EXPECT_GE(pane->Left(), -0.001);
}

TEST_F(Division, RefusalsLeaveTheOpeningEmpty) {
    TFereastraUsa& window = AddTwoLeaves(*order);
    TOchi& leaf = SashAt(window, 350, 700);
    engine.Log.clear();
    EXPECT_EQ(Divide(leaf, {Transom(500)}), Boxes());
    EXPECT_TRUE(engine.Log.contains(engine.RS()->rsImpartireaNuSePoatePoateFacePeStulp));
    EXPECT_FALSE(leaf.FRama);
    EXPECT_EQ(Box(leaf.FFormaNC_Geam), "48 48 686 1352");

    TOchi& root = *AddFixedWindow(*order).OchiRadacina();
    TImpartLat notOnFrames = Mullion(500);
    notOnFrames.Profil.PrindereBndProfileEx = u"P60\r\n t60 "_s;
    for (const TImpartLat& bar : {Mullion(1200), Mullion(90), notOnFrames}) {
        EXPECT_FALSE(root.ImparteOchiNeregulat(tinDreapta, {bar}, 1));
        EXPECT_TRUE(root.FFormaNereg->FDimImpartLat.empty());
    }
}

TEST_F(Division, GroupedBarsAreLaidAllOrNone) {
    TOchi& root = *AddFixedWindow(*order).OchiRadacina();
    TDimImpartLat request(2, Mullion(0));
    for (int i : {0, 1}) request[i].IDGrupa = i + 1, request[i].Dim = 300 - 100 * i, request[i].Unghi1Impartire = 90;
    ASSERT_TRUE(root.CalculeazaImpartireNeregGrupata(tinLaturaUnghi, request));
    EXPECT_NEAR(request[1].X1, 500, 1e-6);
    EXPECT_NEAR(request[1].X1stT, 538, 1e-6);

    request[0].Dim = 400;
    request[1].Dim = 900;
    EXPECT_FALSE(root.CalculeazaImpartireNeregGrupata(tinLaturaUnghi, request));
    ASSERT_EQ(root.FFormaNereg->FDimImpartLatGrupa.size(), 2u);
    EXPECT_NEAR(root.FFormaNereg->FDimImpartLatGrupa[0].X1, 300, 1e-6);
}

// The arch has its centre at (500, 1700) and a radius of 1300; the glass lies 22 off it.
TEST_F(Division, AGroupedArchRunsThroughBothLeaves) {
    TFereastraUsa& window = AddFixedWindow(*order);
    TOchi& root = *window.OchiRadacina();
    Divide(root, {Mullion(400)});
    TImpartLat arch = Transom(500);
    arch.SeteazaHBoltaSiDirectia(-100);
    arch.IDGrupa = window.GenereazaIDGrupaBandou();
    window.ImparteOchiNeregGrupat(&root, tinDreapta, {arch});

    Boxes boxes;
    for (const auto& leaf : root.FOchiuri)
        for (const auto& pane : leaf->FOchiuri) boxes.push_back(Box(pane->FFormaNC_Geam));
    EXPECT_EQ(boxes, (Boxes{"48 48 378 457.7", "48 427.8 378 1352", "422 48 952 457.7", "422 422 952 1352"}));
}

// The bottom is frame from the right corner to the bar, and threshold from there to the left corner.
TEST(DivisionJoints, ABarBetweenFrameAndThresholdIsJoinedToTheirNearEnds) {
    const TTestPlant plant;
    plant.ChangeTable(u"S60ImbinariColt.cds"_s, [](TKSClientDataSet& joints) {
        for (const QString& pair : {u"Toc Bandou"_s, u"Bandou Toc"_s, u"Prag Bandou"_s, u"Bandou Prag"_s}) {
            ASSERT_TRUE(joints.Locate(u"IDUnicImbinare"_s, u"TP90"_s));
            AdaugaInregistrareaCurenta(joints, joints,
                                       {{u"CodProfil1"_s, pair.section(u' ', 0, 0)},
                                        {u"CodProfil2"_s, pair.section(u' ', 1)},
                                        {u"IDUnicImbinare"_s, pair}});
        }
    });
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    auto shape = std::make_unique<TFormaNereg>(0, 0, 0, 0, false, nullptr, &*engine);
    shape->AdaugaLatura(1000, 0);
    const TLatura* frame = shape->AdaugaLatura(1000, 2000);
    TLatura* threshold = shape->AdaugaLatura(600, 2000, 0, 0, true);
    shape->AdaugaLatura(0, 2000);
    for (TLatura* side : *shape) side->FProfil = OpeningTest::Profile(u"Toc"_s, 64, 44, 48);
    threshold->FProfil = OpeningTest::Profile(u"Prag"_s, 20, 4, 8);
    shape->CalculeazaPuncteInterioare();
    TFereastraUsa door(AddFixedWindow(*order, 1000, 2000).DateFerUsa(), std::move(shape), &*engine);
    TOchi& root = *door.OchiRadacina();

    door.ImparteOchiNeregDupaNr(root.FNrOchi, tinDreapta, {OpeningTest::Mullion(600)});
    ASSERT_EQ(root.NrOchiuri(), 2);
    EXPECT_EQ(Box(root.GetOchiuri(0)->FFormaNC_Geam), "48 48 578 1992");
    EXPECT_EQ(Box(root.GetOchiuri(1)->FFormaNC_Geam), "622 48 952 1952");

    const auto joints = [](const TProfil& p) { return (p.IDUnicImbinareSt + u'|' + p.IDUnicImbinareDr).toStdString(); };
    const TImpartLat& bar = *root.PImpartLatNereg(0);
    EXPECT_EQ(joints(frame->FProfil), "|Toc Bandou");
    EXPECT_EQ(joints(bar.Profil), "Toc Bandou|Bandou Prag");
    EXPECT_EQ(joints(threshold->FProfil), "Bandou Prag|");
    EXPECT_EQ(joints(*root.GetOchiuri(0)->PProfilJos()), "Bandou Prag|");

    // The axis ends on the side that comes first in the ring.
    EXPECT_EQ(bar.LatInt2T, frame);
    EXPECT_NEAR(bar.Y2T, 2000 - 64, 1e-6);
}

TEST_F(Division, PredefinedShapes) {
    const auto all = ListaFormeNeregPredefinite(false, &engine), withSill = ListaFormeNeregPredefinite(true, &engine);
    ASSERT_GE(all.size(), 16u);
    ASSERT_GE(withSill.size(), 8u);
    EXPECT_EQ(Box(all[1]), "0 0 400 200");
    EXPECT_FALSE(all[0]->LaturaJos()->FswPrag);
    EXPECT_EQ(withSill[7]->LaturaPrag()->P1(), (TKSPointD{67, 100}));

    // In the gable, the perpendicular from the bottom's middle meets the top too near its end.
    all[3]->Scaleaza(10, 10);
    const TPunctPeLatura met = LaturaLovitaDinMijloc(*all[3], all[3]->LaturaJos());
    EXPECT_EQ(met.Latura, all[3]->LaturaSus());
    EXPECT_NEAR(met.Punct.Y, 200, 1e-6);
}

// ---- Rectangles ----

class Rectangles : public OpeningTest {
protected:
    // Bars are 50 wide to each side, like the frame.
    static void Divide(TOchi& opening, TImpartire kind, const std::vector<double>& sizes) {
        opening.FParinteFereastraUsa->ImparteOchiDupaNr(
            opening.FNrOchi, kind, int(sizes.size()), sizes,
            TProfilTeuri(sizes.size() - 1, Profile(u"Bandou"_s, 50, 20, 25)));
    }
    // Returns where each child starts along the division, and where the last one ends.
    static std::vector<double> Edges(TOchi& opening) {
        const bool row = opening.FImpartire == imVERTICAL;
        std::vector<double> edges;
        for (int i = 0; TOchi* child = opening.GetOchiuri(i); ++i) {
            const double start = row ? child->Left() : child->Top(), end = row ? child->Right() : child->Bottom();
            if (i == 0) edges.push_back(start);
            EXPECT_NEAR(start, edges.back(), 1e-9);
            EXPECT_NEAR(opening.FDimImpartire[i], end - start, 1e-9);
            edges.push_back(std::round(end * 1000) / 1000);
        }
        return edges;
    }
    using Values = std::vector<double>;
};

TEST_F(Rectangles, DividingAndScaling) {
    const auto window = Rectangular(800, 1000);
    TOchi& root = *window->OchiRadacina();
    Divide(root, imORIZONTAL, {600, 400, 0});
    EXPECT_FALSE(root.EOchiImpartit());

    Divide(root, imORIZONTAL, {333, 333, 0});
    EXPECT_EQ(Edges(root), (Values{0, 333, 666, 1000}));
    EXPECT_EQ(root.GetOchiuri(0)->GlassHeight(), 333 - 35 - 25);
    EXPECT_EQ(root.GetOchiuri(1)->GlassHeight(), 333 - 25 - 25);
    EXPECT_EQ(root.LungAproxBandou(0), 740);
    root.SeteazaTopSiHeight(0, 1500); // 499.5 goes to the even neighbour
    EXPECT_EQ(Edges(root), (Values{0, 500, 1000, 1500}));

    TProfil other = Profile(u"Other"_s, 60, 30, 35);
    root.SeteazaProfilLaturaInSubarbore(2, other);
    EXPECT_EQ(root.GetOchiuri(1)->BottomPrCode(), u"Bandou"_s);
    EXPECT_EQ(root.GetOchiuri(2)->BottomPrCode(), u"Other"_s);
}

TEST_F(Rectangles, ANeighbourGivesWay) {
    const auto window = Rectangular(1500, 1000);
    TOchi& root = *window->OchiRadacina();
    Divide(root, imVERTICAL, {600, 400, 500});
    const struct {
        int Child;
        double Width;
        Values Edges;
    } steps[] = {
        {0, 950, {0, 600, 1000, 1500}}, // the neighbour has only 300 to give
        {0, 650, {0, 650, 1000, 1500}},
        {2, 600, {0, 650, 900, 1500}}, // the last takes from the one before it
        {1, 10, {0, 650, 750, 1500}},  // no narrower than its profiles
    };
    const auto refused = [&] { return engine.VarNV()->Mesaje->Lines().join(u'|').contains(u"Valoare nepermisă: "); };
    for (const auto& step : steps) {
        engine.VarNV()->ClearMesaje();
        EXPECT_TRUE(root.GetOchiuri(step.Child)->ChangeWidth(step.Width));
        EXPECT_EQ(Edges(root), step.Edges);
        EXPECT_EQ(refused(), root.GetOchiuri(step.Child)->FWidth != step.Width);
    }
    engine.VarNV()->ClearMesaje();
    EXPECT_TRUE(root.GetOchiuri(1)->ChangeHeight(1200)); // only the window can give that
    EXPECT_EQ(window->Height(), 1200);
    EXPECT_EQ(root.GetOchiuri(0)->FHeight, 1200);
    EXPECT_FALSE(refused());
    window->SetTotalWidthAndHeight(1500, 0);
    EXPECT_EQ(window->Height(), 100); // its profiles
    EXPECT_TRUE(refused());
}

TEST_F(Rectangles, EqualDaylightStaysEqualAndFixedHeightsStay) {
    const auto window = Rectangular(1000, 1000);
    TOchi& root = *window->OchiRadacina();
    root.FProfilSt.C_Total = 150;
    Divide(root, imVERTICAL, {550, 450}); // both show 350
    root.SetWidth(1200);
    EXPECT_EQ(Edges(root), (Values{0, 650, 1200}));
    Divide(root, imVERTICAL, {800, 400});
    root.SetWidth(1500);
    EXPECT_EQ(Edges(root), (Values{0, 1000, 1500}));

    Divide(root, imORIZONTAL, {300, 700});
    root.GetOchiuri(0)->SetFixHeight(true);
    root.SetHeight(1200);
    EXPECT_EQ(Edges(root), (Values{0, 300, 1200}));
    root.GetOchiuri(1)->SetFixHeight(true);
    root.SetHeight(2000);
    EXPECT_EQ(root.FHeight, 1200);
}

TEST_F(Rectangles, ASashFollowsItsOpening) {
    const auto window = Rectangular(1600, 1200);
    TOchi& root = *window->OchiRadacina();
    Divide(root, imVERTICAL, {800, 800});
    TOchi& right = *root.GetOchiuri(1);
    TProfil sash = Profile(u"Cercevea"_s, 76, 56, 60);
    sash.C_Buza = 20;
    TCerceveaNoua kind;
    kind.TipDeschidere = mdOBS;
    kind.Feronerie = {u"OBS"_s, u"Fereastra"_s, u"Feroline"_s, u"OB13"_s};
    window->SetOchiSel(right.FNrOchi);
    window->IntroduceRama(kind, sash, sash, sash, sash);
    ASSERT_TRUE(right.FRama);

    EXPECT_TRUE(right.FRama->FOchi->ChangeWidth(right.FRama->Width() - 100));
    EXPECT_EQ(Edges(root), (Values{0, 900, 1600}));
    EXPECT_EQ(right.FRama->Left(), 900 + 32 - 20);
    EXPECT_EQ(right.FaltWidth(), 700 - 32 - 42);
    EXPECT_EQ(Rows(right), "B20*2 BLK*2 COL*1 CR2*1 MNA*1"); // 1116 high
    EXPECT_FALSE(right.ChangeWidth(400));                    // below the set's range
}

} // namespace
