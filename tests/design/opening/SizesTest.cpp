// The test windows measured at every dimension line, against sizes worked out by hand from the sample's profiles.
#include "containers/NVTrsStringsV2.h"
#include "design/model/shape/Sprosuri.h"
#include "tests/design/opening/OpeningTest.h"
#include "tests/design/support/ShapedWindow.h"

namespace {

using Sizes = OpeningTest;

// One dimension line of an opening and the width and height expected there. Each pair is worked
// out by subtracting the depth of that line in the two profiles that face each other.
struct TSize {
    TTipCotaProfil Line;
    double Width, Height;
};

// Measures through WidthCota and HeightCota, which take the line as an argument. The trace names
// the line, since one call checks several and a bare number would not tell which of them failed.
void ExpectSizes(TOchi& opening, std::initializer_list<TSize> sizes) {
    for (const TSize& size : sizes) {
        SCOPED_TRACE(NumeMembru(size.Line).toStdString());
        EXPECT_NEAR(opening.WidthCota(size.Line), size.Width, 0.01);
        EXPECT_NEAR(opening.HeightCota(size.Line), size.Height, 0.01);
    }
}

// Checks the glass through DeterminaDimensiuniCotaGeam, a different call from the one in
// ExpectSizes. Tests that use both on the same opening therefore also check that the two agree.
void ExpectGlass(TOchi& opening, double width, double height) {
    EXPECT_NEAR(opening.DeterminaDimensiuniCotaGeam().Width, width, 0.01);
    EXPECT_NEAR(opening.DeterminaDimensiuniCotaGeam().Height, height, 0.01);
}

// The frame goes round all four sides, so every line loses twice its depth: the glass is 1000 - 2
// x 48 = 904 wide and the daylight 1000 - 2 x 64 = 872. The frame has no lip, so cpBuza equals the
// outer size.
TEST_F(Sizes, FixedWindow) {
    TOchi& pane = *AddFixedWindow(*order).OchiRadacina();
    ExpectSizes(pane, {{cp0, 1000, 1400},
                       {cpInt, 912, 1312},
                       {cpGeam, 904, 1304},
                       {cpFalt, 888, 1288},
                       {cpTotal, 872, 1272},
                       {cpBuza, 1000, 1400}});
    ExpectGlass(pane, 904, 1304);
    EXPECT_EQ(Box(pane.FFormaNC_Int), "44 44 956 1356");
    EXPECT_EQ(Box(pane.FFormaNC_Total), "64 64 936 1336");
    // The areas and the perimeter are in square metres and metres, while the outlines are in
    // millimetres. The glass area uses the glass line, the visible one the daylight line.
    EXPECT_NEAR(pane.SuprafataMP_Geam(), 0.904 * 1.304, 1e-9);
    EXPECT_NEAR(pane.SuprafataMP_GeamVizibil(), 0.872 * 1.272, 1e-9);
    EXPECT_NEAR(pane.PerimetruML_GeamVizibil(), 2 * (0.872 + 1.272), 1e-9);
}

// A bead's side knows every dimension line of the profile that holds it.
TEST_F(Sizes, InnerOutlineKnowsTheLinesOfItsProfiles) {
    int arches = 0, sides = 0;
    for (TFereastraUsa* window : {&AddFixedWindow(*order), &AddTransomOverSash(*order), &AddTwoLeaves(*order),
                                  &AddArchedWindow(*order, 1200, 1600, 300), &AddArchedWithMullion(*order)}) {
        for (TOchi* opening : window->OchiuriCuGeamSort()) {
            // The three outlines are walked in step, one side at a time. This works only if they
            // have equally many sides and start at the same one; otherwise a side would be
            // compared with the wrong neighbour.
            const TLatura *daylight = opening->FFormaNC_Total->FLatura, *glass = opening->FFormaNC_Geam->FLatura;
            for (const TLatura* side : *opening->FFormaNC_Int) {
                EXPECT_NEAR(side->LengthProfileC(cpInt), side->LengthProfile(), 1e-6);
                EXPECT_NEAR(side->LengthProfileC(cpTotal), daylight->LengthProfile(), 1e-6);
                EXPECT_NEAR(side->LengthProfileC(cpGeam), glass->LengthProfile(), 1e-6);
                arches += side->AreBolta(), ++sides;
                daylight = daylight->FLDr, glass = glass->FLDr;
            }
        }
    }
    // The totals show that the loops really ran. The windows have 1, 2, 2, 1 and 2 panes of four
    // sides each, 32 in all; the arched window gives one arch and the one with a mullion gives
    // two.
    EXPECT_EQ(std::pair(sides, arches), std::pair(4 * (1 + 2 + 2 + 1 + 2), 3));
}

TEST_F(Sizes, TwoLeaves) {
    TFereastraUsa& window = AddTwoLeaves(*order);
    TOchi &active = SashAt(window, 350, 700), &inactive = SashAt(window, 1050, 700);
    for (TOchi* leaf : {&active, &inactive}) {
        // The frame bounds a leaf on one side and the false mullion on the other, so cpInt is 700
        // - 44 - 10 = 646 wide. Top and bottom are both frame: 1400 - 2 x 44 = 1312.
        ExpectSizes(
            *leaf,
            {{cp0, 700, 1400}, {cpInt, 646, 1312}, {cpGeam, 638, 1304}, {cpFalt, 622, 1288}, {cpTotal, 606, 1272}});
        // The sash covers the rebate by its lip of 20 on each side: 622 + 2 x 20 = 662 wide and
        // 1288 + 2 x 20 = 1328 high. Its own lines are then taken from that size, such as the
        // glass at 662 - 2 x 60 = 542.
        ExpectSizes(*leaf->FRama->FOchi,
                    {{cp0, 662, 1328}, {cpInt, 550, 1216}, {cpGeam, 542, 1208}, {cpTotal, 510, 1176}});
        ExpectGlass(*leaf->FRama->FOchi, 542, 1208);
        // The glass belongs to the opening inside the sash. Rebuilding the outlines of the outer
        // opening must not give it a glass outline of its own.
        leaf->Reface_FormaNCote();
        EXPECT_EQ(Box(leaf->FFormaNC_Geam), "none");
        // The rebate of the inactive leaf reaches over the false mullion: 2 x 10 + 12 more.
        EXPECT_EQ(leaf->CalculeazaDimFalt().Activ, (TFaltCanat{622, 622, 1288, 1288}));
        EXPECT_EQ(leaf->CalculeazaDimFalt().Inactiv, (TFaltCanat{654, 654, 1288, 1288}));
    }
    // The edges are in window coordinates. The frame's rebate less the lip gives 56 - 20 = 36; at
    // the mullion's axis the active sash ends at 700 - 22 + 20 = 698 and the inactive one starts
    // at 702.
    EXPECT_EQ(Box(active.FRama->FOchi->FFormaNereg), "36 36 698 1364");
    EXPECT_EQ(Box(inactive.FRama->FOchi->FFormaNereg), "702 36 1364 1364");
    EXPECT_EQ(active.OchiInactiv(), &inactive);
    EXPECT_EQ(inactive.OchiActivOricare(), &active);
    EXPECT_EQ(active.OchiDrSus(), &inactive);
    EXPECT_EQ(active.OchiStanga(), nullptr);
    EXPECT_EQ(window.OchiRadacina()->RamaColtJosDr(), inactive.FRama.get());
    EXPECT_EQ(window.OchiRadacina()->NumberOfFalseMullions(), 1);
}

// The arch has its centre at (600, 750) and a radius of 750; a line at depth d lies on the circle of radius 750 - d.
TEST_F(Sizes, ArchedWithMullion) {
    // The bottom line lies 850 - depth below the centre of the arch, and the root is how far the
    // arch's line lies above it. A pane is highest at its edge nearest the middle, so the
    // mullion's own depth is passed as the second argument.
    const auto heightAt = [](double depth, double fromMiddle) { // of that line, so far from the middle
        return 850 - depth + std::sqrt((750 - depth) * (750 - depth) - fromMiddle * fromMiddle);
    };
    TFereastraUsa& window = AddArchedWithMullion(*order);
    TOchi& pane = OpeningAt(window, 900, 900);
    ExpectSizes(pane, {{cp0, 600, 1600},
                       {cpInt, 538, heightAt(44, 18)},
                       {cpGeam, 530, heightAt(48, 22)},
                       {cpFalt, 514, heightAt(56, 30)},
                       {cpTotal, 498, heightAt(64, 38)}});
    ExpectGlass(pane, 530, heightAt(48, 22));
    // The outer leg is the short one. Its glass line stands at 1200 - 48 = 1152, which is 552 from
    // the middle.
    EXPECT_NEAR(pane.FFormaNC_Geam->LaturaDr()->Length(), heightAt(48, 552), 0.01);
    EXPECT_NEAR(pane.FFormaNC_Geam->LaturaSus()->RazaCerc(), 702, 0.01);
    EXPECT_TRUE(pane.FormaGeamEsteCuBolta());

    TOchi& sash = SashAt(window, 300, 900);
    // The rebate sizes are compared as whole millimetres: the left leg comes to 1224.93 and is
    // expected as 1225. The bottom is 600 - 56 - 30 = 514, and the top is measured along the arc,
    // not straight across.
    const TDimFalt rebate = sash.CalculeazaDimFalt();
    EXPECT_EQ(rebate.FFB_Jos, 514);
    EXPECT_EQ(rebate.FFH_St, 1225); // 794 + sqrt(694^2 - 544^2)
    EXPECT_EQ(rebate.FFH_Dr, 1487); // 794 + sqrt(694^2 - 30^2)
    EXPECT_EQ(rebate.FFB_Sus, 595); // 694 x (asin(544 / 694) - asin(30 / 694))
    // The sash has two unequal legs, so the largest height is that of the leg at the mullion and
    // the smallest that of the outer leg. The smallest width is the bottom, 514, against 595 along
    // the arch.
    EXPECT_EQ(sash.CalculeazaDimFaltMax().FFH, 1487);
    EXPECT_EQ(sash.CalculeazaDimFaltMin().FFH, 1225);
    EXPECT_EQ(sash.CalculeazaDimFaltMin().FFB, 514);
    // The sash's glass lies 56 - 20 + 60 = 96 inside the window's edge and 30 - 20 + 60 = 70 from
    // the mullion's axis, so it is 600 - 96 - 70 = 434 wide.
    ExpectGlass(*sash.FRama->FOchi, 434, heightAt(96, 70));
}

TEST_F(Sizes, TransomOverSash) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    TOchi &pane = OpeningAt(window, 600, 200), &sash = SashAt(window, 600, 900);
    ExpectSizes(pane,
                {{cp0, 1200, 400}, {cpInt, 1112, 338}, {cpGeam, 1104, 330}, {cpFalt, 1088, 314}, {cpTotal, 1072, 298}});
    EXPECT_EQ(Box(pane.FFormaNC_Geam), "48 48 1152 378");
    // The sash reaches from 400 + 30 - 20 = 410 below the transom's axis to 1400 - 36 = 1364,
    // hence 954 high. Its cpBuza size takes the lip off again, 954 - 2 x 20 = 914, which is the
    // rebate height checked below.
    ExpectSizes(*sash.FRama->FOchi,
                {{cp0, 1128, 954}, {cpInt, 1016, 842}, {cpGeam, 1008, 834}, {cpTotal, 976, 802}, {cpBuza, 1088, 914}});
    EXPECT_NEAR(sash.Lumina_Width(), 976, 0.01);
    EXPECT_NEAR(sash.FaltHeight(), 914, 0.01);
    EXPECT_EQ(pane.OchiJos(), &sash);
    // The transom runs between the inner lines of the frame, 1200 - 2 x 44 = 1112, less 5 at each
    // end.
    EXPECT_NEAR(window.OchiRadacina()->LungAproxBandou(0), 1102, 0.01); // its fastenings take 5 at each end
}

TEST_F(Sizes, PanelAndDoor) {
    TPanou& panel = AddPanelOfTwo(*order);
    // The first window has a sash, which puts the glass 96 in from each edge; in the second the
    // frame alone takes 48. That is why the first glass is 96 smaller both ways.
    ExpectGlass(OpeningAt(*panel.FereastraUsa(0), 450, 600), 708, 1008);
    ExpectGlass(OpeningAt(*panel.FereastraUsa(1), 450, 600), 804, 1104);

    TOchi& door = *AddDoor(*order).OchiRadacina();
    ExpectSizes(*door.FRama->FOchi, {{cp0, 928, 2064}, {cpGeam, 752, 1888}, {cpTotal, 720, 1856}, {cpBuza, 888, 2024}});
}

TEST_F(Sizes, CorrectionOfTheGlassLineComesAndGoes) {
    TFereastraUsa& window = AddFixedWindow(*order);
    engine.CompleteazaTDateCalcConsumObjCom(window);
    TOchi& pane = *window.OchiRadacina();
    // The 0 after the 3 is the point of the loop: the same pane must return to 904 x 1304, so a
    // correction replaces the previous one and does not add to it.
    for (double correction : {3, 0}) {
        pane.SetDifC_Geam(correction);
        pane.SeteazaC_GeamConformGrosimeTermopanDinConsum();
        ExpectGlass(pane, 904 - 2 * correction, 1304 - 2 * correction);
    }
}

TEST_F(Sizes, TheCorrectionMovesEveryEdgeOfTheGlass) {
    // The third number of a corner is the rise of an arc that runs from it to the next corner, and
    // the fourth is the way it bulges: 1 outwards, -1 into the window. Here the arc spans the top
    // from (0, 500) to (1000, 500).
    const std::vector<TTestCorner> halfRound{{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}};
    const struct {
        const char* Window;
        std::vector<TTestCorner> Corners;
        double Transom, Y; // the pane at that height is measured
        double Width, Height;
    } cases[] = {
        {"circle", Circle, 0, 500, 898, 898},
        // The transom's glass line lies 22 from its axis. The upper pane is 2 x sqrt(449^2 - 125^2) wide.
        {"circle, above a transom", Circle, 400, 200, 862.5, 324},
        {"circle, below a transom", Circle, 400, 700, 898, 524},
        {"half circle, above a transom", halfRound, 400, 200, 862.5, 324},
        {"half circle, below a transom", halfRound, 400, 700, 898, 1024},
        {"split sides", {{0, 0}, {3300, 0}, {6600, 0}, {6600, 1400}, {2000, 1400}, {0, 1400}}, 0, 700, 6498, 1298},
        // Its top hangs down by 200 on a radius of 1000 about (600, -500).
        {"concave top",
         {{0, 300, 200, -1}, {1200, 300}, {1200, 1800}, {0, 1800}},
         0,
         1000,
         1098,
         1749 + 500 - std::sqrt(1051.0 * 1051 - 549 * 549)},
    };
    // With the correction of 3 the glass lies 51 inside the frame and 25 from a transom's axis.
    // The upper pane of the circle is thus 400 - 25 - 51 = 324 high. In the concave top the line
    // moves away from the arc's centre, so its radius grows to 1051, and the glass is highest at
    // its sides, 549 from the middle.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Window);
        TFereastraUsa& window = AddShapedWindow(*order, c.Corners);
        // A transom at 0 stands for a window that is not divided.
        if (c.Transom > 0)
            window.ImparteOchiNeregDupaNr(window.OchiRadacina()->FNrOchi, tinDreapta, {Transom(c.Transom)});
        engine.CompleteazaTDateCalcConsumObjCom(window);
        TOchi& pane = OpeningAt(window, 500, c.Y);
        pane.SetDifC_Geam(3);
        pane.SeteazaC_GeamConformGrosimeTermopanDinConsum();
        ExpectGlass(pane, c.Width, c.Height);
    }
}

TEST_F(Sizes, ArchesStayArchesBesideProfilesOfAnotherWidth) {
    TOchi& circle = *AddShapedWindow(*order, Circle).OchiRadacina();
    // Only one side of the circle gets the deeper line, yet the glass must stay round: 1000 - 48 -
    // 51 = 901 both ways, not 904 in one direction and 898 in the other.
    circle.FFormaNereg->FLatura->FLDr->FProfil.C_Geam += 3;
    circle.Reface_FormaNCote();
    ExpectGlass(circle, 901, 901);

    const struct {
        double Arch, Sides; // what the glass line lies deeper
        double Width, Height;
    } cases[] = {{20, 0, 1104, 1384}, {0, 20, 1064, 1404}, {1.2, 0, 1104, 1402.8}};
    // A deeper arch changes only the height, 1500 - 48 - 68 = 1384, and deeper legs only the
    // width, 1200 - 2 x 68 = 1064. The 1.2 checks that a very small difference is kept as well:
    // 1500 - 48 - 49.2 = 1402.8.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Arch);
        TOchi& pane = *AddArchedWindow(*order, 1200, 1500, 600).OchiRadacina();
        TFormaNereg& shape = *pane.FFormaNereg;
        shape.LaturaSus()->FProfil.C_Geam += c.Arch;
        for (TLatura* side : {shape.LaturaSt(), shape.LaturaDr()}) side->FProfil.C_Geam += c.Sides;
        pane.Reface_FormaNCote();
        ExpectGlass(pane, c.Width, c.Height);
    }
}

// Where an arch runs out along a leg of another width, the deeper line goes on until it meets the other one.
TEST_F(Sizes, GlassFitsBothProfilesWhereAnArchRunsOutAlongTheOther) {
    const struct {
        const char* Window;
        std::vector<TTestCorner> Corners;
        int Wider; // that side's glass line lies 20 deeper
        TKSPointD Meeting;
    } cases[] = {
        {"leg leaning inwards", {{20, 480, 480, 1}, {980, 480}, {1000, 1480}, {0, 1480}}, 3, {90.78, 341.56}},
        {"the other one", {{20, 480, 480, 1}, {980, 480}, {1000, 1480}, {0, 1480}}, 1, {909.22, 341.56}},
        {"hollow arch of 250 above a leg",
         {{0, 0}, {1000, 0}, {1000, 1500}, {180, 1500}, {180, 600, 50, -1}, {0, 360}},
         4,
         {228, 711}},
        {"mirrored", {{0, 0}, {1000, 0}, {1000, 360, 50, -1}, {820, 600}, {820, 1500}, {0, 1500}}, 2, {772, 711}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Window);
        TFereastraUsa& window = AddShapedWindow(*order, c.Corners);
        // Sides are numbered from 0 and start at the corner with the same number, so side 3 of the
        // first window is its left leg, from (0, 1480) to (20, 480).
        window.FFormaNereg->LaturaDupaNr(c.Wider)->FProfil.C_Geam += 20;
        TOchi& pane = *window.OchiRadacina();
        pane.Reface_FormaNCote();
        const auto startsThere = [&](const TLatura* side) { return side->P1().SimilarTo(c.Meeting, 0.05); };
        // Exactly one side may start at the meeting point. None would mean that the lines were
        // joined elsewhere, two that a side of no length was left there.
        EXPECT_EQ(std::ranges::count_if(pane.FFormaNC_Geam->Laturi(), startsThere), 1);
    }
}

// The saw cut follows the daylight line, so the glass line must meet the arch's on the same side of the joint.
TEST_F(Sizes, AllLinesOfAWiderLegMeetTheArchOnTheSameSide) {
    const struct {
        const char* Window;
        std::vector<TTestCorner> Corners; // the last side's lines lie 40 deeper
        TKSPointD Glass, Daylight;
    } cases[] = {
        {"half round, the leg leans inwards by 12 degrees",
         {{231, 500, 500, 1}, {1231, 500}, {1462, 1600}, {0, 1600}},
         {380.98, 214.01},
         {395.83, 221.16}},
        // Its first arc, of radius 100, ends before the leg's lines could meet it.
        {"three arcs",
         {{0, 140, 20, 1}, {72, 44, 44, 1}, {688, 44, 20, 1}, {760, 140}, {760, 1140}, {0, 1140}},
         {88, 190.6},
         {104, 175.78}},
    };
    // A line can cut a circle twice. For the three arcs, the first has its centre at (100, 140);
    // its glass line has a radius of 52 and the leg's stands at x = 88, so they meet at y = 140 -
    // 50.6 or 140 + 50.6. The lower point, 190.6, is expected, and the daylight line must take the
    // lower one too, 140 + 35.78.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Window);
        TFereastraUsa& window = AddShapedWindow(*order, c.Corners);
        const TLatura& arch = *window.FFormaNereg->FLatura;
        // The side before the first arch is the last one of the outline, the leg that closes it.
        // Its lines are moved together, so the glass lies 88 deep and the daylight 104.
        TProfil& wider = arch.FLSt->FProfil;
        for (double* line : {&wider.C_Total, &wider.C_Int, &wider.C_Geam}) *line += 40;
        window.OchiRadacina()->Reface_FormaNCote();
        EXPECT_TRUE(IsAt(arch.P1C(cpGeam), c.Glass.X, c.Glass.Y, 0.05));
        EXPECT_TRUE(IsAt(arch.P1C(cpTotal), c.Daylight.X, c.Daylight.Y, 0.05));
    }
}

// Where a wider profile runs out along a narrower one, each edge of the glass stays at the depth of its own profile.
TEST_F(Sizes, GlassStepsFromOneWidthToTheOther) {
    const struct {
        const char* Window;
        std::vector<TTestCorner> Corners;
        int Wider; // that side's lines lie 20 deeper
        double Transom;
        TKSPointD Pane;
        std::vector<TKSPointD> Joint; // the step
        double Height, Width = 1104;
    } cases[] = {
        {"half round",
         {{0, 600, 600, 1}, {1200, 600}, {1200, 1500}, {0, 1500}},
         0,
         0,
         {600, 900},
         {{48, 600}, {68, 600}},
         1384},
        {"half round, leaning legs: the step lies on the saw cut",
         {{100, 500, 500, 1}, {1100, 500}, {1200, 1600}, {0, 1600}},
         0,
         0,
         {600, 900},
         {{148, 502.12}, {168.01, 503.01}},
         1484,
         1094.88},
        {"transom",
         {{0, 600, 600, 1}, {1200, 600}, {1200, 1500}, {0, 1500}},
         0,
         700,
         {600, 400},
         {{1132, 600}, {1152, 600}},
         610},
        {"split top",
         {{0, 0}, {500, 0}, {1200, 0}, {1200, 1400}, {0, 1400}},
         1,
         0,
         {600, 900},
         {{500, 48}, {500, 68}},
         1304},
        {"split top, transom",
         {{0, 0}, {500, 0}, {1200, 0}, {1200, 1400}, {0, 1400}},
         0,
         700,
         {600, 300},
         {{500, 68}, {500, 48}},
         630},
    };
    // The joint lists both ends of the step, one at 48 and one at 68 deep. Heights follow from the
    // profile at each end: 1500 - 48 - 68 = 1384 under the wider arch, and 700 - 68 - 22 = 610
    // above the transom. Under the split top the shallower part counts, so the height stays 1400 -
    // 2 x 48 = 1304.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Window);
        TFereastraUsa& window = AddShapedWindow(*order, c.Corners);
        TProfil& wider = window.FFormaNereg->LaturaDupaNr(c.Wider)->FProfil;
        for (double* line : {&wider.C_Total, &wider.C_Int, &wider.C_Geam}) *line += 20;
        window.OchiRadacina()->Reface_FormaNCote();
        // The division comes after the profile was widened and the outlines rebuilt, so the step
        // has to appear in the new pane's outline too.
        if (c.Transom > 0) DivideAlong(window, {600, c.Transom}, {700, c.Transom});
        TOchi& pane = OpeningAt(window, c.Pane.X, c.Pane.Y);
        ExpectGlass(pane, c.Width, c.Height);
        for (const TKSPointD corner : c.Joint)
            EXPECT_EQ(std::ranges::count_if(pane.FFormaNC_Geam->Laturi(),
                                            [&](const TLatura* side) { return side->P1().SimilarTo(corner, 0.01); }),
                      1)
                << corner.X << ", " << corner.Y;
    }
}

TEST_F(Sizes, GlassIsHeldAgainstTheLimitsOfItsType) {
    const TNVTrsStringsV2& rs = *engine.RS();
    // The expected text is built from the program's own message, with the number of the pane and
    // the name of the glass filled in, so a change of wording does not break the test.
    const auto limit = [](const QString& text, const QString& glass) { return FormateazaMesaj(text, {u"1"_s, glass}); };
    const struct {
        QString Glass;
        double Width, Height; // of the window: the glass has 96 less
        QString Message;
    } cases[] = {
        {u"28 Clar"_s, 2096, 1000, {}},
        {u"28 Clar"_s, 2097, 1000, limit(rs.rsOchiulXAreLatimeaPreaMarePtTermopanulX, u"28 Clar"_s)},
        {u"28 Clar"_s, 1000, 295, limit(rs.rsOchiulXAreInaltimeaPreaMicaPtTermopanulX, u"28 Clar"_s)},
        {u"24 Clar"_s, 2300, 1000, {}}, // may be turned
        {u"24 Clar"_s, 2300, 2300, limit(rs.rsOchiulXAreLatimeaPreaMarePtTermopanulX, u"24 Clar"_s)},
        {u"24 Mat"_s, 990, 1000, {}},
        {u"24 Mat"_s, 1200, 1000, u"Geam 1: Lat"_s}, // its script's warning takes the place of the limit
    };
    // The sizes sit next to the limit: 2096 gives glass 2000 wide, which passes, and 2097 gives
    // 2001, which does not. Glass of 2204 x 904 passes for the type that may be turned, but 2204 x
    // 2204 is too large either way. An empty message means accepted.
    for (const auto& c : cases) {
        TOchi& pane = *AddFixedWindow(*order, c.Width, c.Height).OchiRadacina();
        pane.FTermopan.Denumire = c.Glass;
        EXPECT_EQ(pane.VerificaDimensiunileTermopanului().toStdString(), c.Message.toStdString()) << c.Width;
    }
}

TEST_F(Sizes, GlassThatRefusesInnerGlazingBarsChangesNothing) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    TOchi &upper = OpeningAt(window, 600, 200), &lower = OpeningAt(window, 600, 900);
    // Only the lower pane gets inner bars, so only filling 2 can be refused. The upper pane could
    // take the frosted glass, but must keep its own: the change is made for all panes or for none.
    lower.AddSprosuri(u"SI1"_s, {}, {}, {}, tsINTERIOR);
    lower.FSprosuri->AddSpros(900, true);
    TTermopan frosted = upper.FTermopan;
    frosted.Denumire = u"24 Mat"_s;
    frosted.FaraSprosuriInterioare = true;
    EXPECT_EQ(window.OchiRadacina()->GeamuriCuSprosuriIntRefuzate(frosted, {}).Umpluturi, QStringList{u"2"_s});
    EXPECT_EQ(window.OchiRadacina()->SchimbaTermopan(frosted, {}), 1);
    EXPECT_EQ(upper.DenTermopan(), u"24 Clar"_s);
}

TEST_F(Sizes, TheDripProfileKeepsItsIdAndGoesWhenItIsNotInTheCatalogue) {
    TRama& sash = *AddSash(900, 1200).FRama;
    const int id = sash.FProfilLacrimar.IDUnicProfil;
    // Both codes go through the same sash, so the unknown L99 must also clear the L60 left by the
    // first pass. The id 9999 brought in by the new profile must be dropped each time in favour of
    // the one the sash had.
    for (const auto& [code, kept] : {std::pair(u"L60"_s, u"L60"_s), std::pair(u"L99"_s, QString())}) {
        TProfil drip;
        drip.Cod = code;
        drip.IDUnicProfil = 9999;
        sash.SetProfilLacrimar(drip);
        sash.SchimbaLacrimarPeImplicit(true);
        EXPECT_EQ(sash.FProfilLacrimar.Cod.toStdString(), kept.toStdString());
        EXPECT_EQ(sash.FProfilLacrimar.IDUnicProfil, id);
    }
}

TEST_F(Sizes, BarCodeOfAFilling) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    window.SetCodUnicElement(998);
    TOchi& lower = OpeningAt(window, 600, 900);
    // The short code is T, the last seven digits of the first number (3456789), the element 998
    // and the filling 02. The long one has nine digits, 000000042, then the element and the
    // filling. The second argument counts pieces from 1, so the third piece is element 998 + 2 =
    // 1000, which needs a fourth digit.
    EXPECT_EQ(lower.CodBareUmplutura(123456789, 1, false), u"T345678999802"_s);
    EXPECT_EQ(lower.CodBareUmplutura(42, 3, true), u"000000042100002"_s);
}

} // namespace
