// Sides: arcs, angles, inner points and cutting lengths, against values worked out by hand.
#include "design/localdb/settings/SetariNV.h"
#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

#include <QScopedValueRollback>

namespace {

TEST(Latura, ArchHeightIsStoredWithoutSignAndGetsADirection) {
    const auto shape = NewShape({{0, 0, -200}, {1000, 0, 0.3}, {1000, 800}});
    const TLatura &arched = *shape->FLatura, &almostStraight = *arched.FLDr;
    EXPECT_EQ(arched.FHBolta, 200);
    EXPECT_EQ(arched.FDirBolta, 1);
    EXPECT_EQ(almostStraight.FDirBolta, 0);
    EXPECT_FALSE(almostStraight.AreBolta());
    EXPECT_FALSE(almostStraight.EsteDreapta());
    EXPECT_EQ(almostStraight.RazaCerc(), 0);
    EXPECT_GT(almostStraight.CoardaCerc(cpTotal), 0);
}

TEST(Latura, ArcsBulgeOutwardsOrInwards) {
    for (int direction : {1, -1}) {
        const auto shape = NewShape({{0, 300, 300, direction}, {1200, 300}, {1200, 1600}, {0, 1600}});
        const TLatura& arch = *shape->FLatura;
        EXPECT_DOUBLE_EQ(arch.RazaCerc(), 750);
        EXPECT_TRUE(IsAt(arch.PCentruCerc(), 600, 300 + direction * 450));
        EXPECT_TRUE(IsAt(arch.PMijlocPeBolta(), 600, 300 - direction * 300));
        EXPECT_TRUE(IsAt(arch.CalculeazaPunctPeMijlocBolta(10), 600, 290 - direction * 300));
        EXPECT_NEAR(arch.LengthProfile(), 1390.943, 1e-3);               // 1500 asin(0.8)
        EXPECT_NEAR(arch.UnghiCuLatSt(), 90 + direction * 53.130, 1e-3); // between the tangents
        EXPECT_NEAR(arch.UnghiCuLatDr(), 90 + direction * 53.130, 1e-3);
        EXPECT_DOUBLE_EQ(arch.RazaCercC(cpTotal), 750 - direction * 60);
    }
}

TEST(Latura, ArchesThatRunOnIntoEachOtherMeetAtTheirCorner) {
    const auto circle = NewShape({{0, 500, 500, 1}, {1000, 500, 499, 1}}); // the second centre lies 1 higher
    for (const auto& [depth, before] : {std::pair{45.0, 45.5}, {45.5, 45.0}, {45.0, 45.0}, {45.0, 60.0}}) {
        const double middle = (depth + before) / 2;
        EXPECT_TRUE(IsAt(circle->FLatura->CalculeazaPunctInterior(depth, before), middle, 500, 0.2));
        EXPECT_TRUE(IsAt(circle->FLatura->FLDr->CalculeazaPunctInterior(depth, before), 1000 - middle, 500, 0.2));
    }
}

TEST(Latura, AStraightSideHasNoRadiusWhateverItsDirection) {
    const auto shape = NewShape({{0, 0, 0, 1}, {1000, 0, 0, -1}, {1000, 800}, {0, 800}});
    for (TLatura* side : *shape) {
        side->FAdancime = 40;
        for (const TTipCotaProfil line : {cp0, cpTotal}) EXPECT_EQ(side->RazaCercC(line), 0);
    }
}

TEST(Latura, ReentrantCornerIs270Degrees) {
    const auto shape = NewShape({{0, 0}, {500, 0}, {500, 400}, {1000, 400}, {1000, 800}, {0, 800}});
    const TLatura& inner = *shape->LaturaDupaNr(2);
    EXPECT_NEAR(inner.FUnghi, 270, 1e-9);
    EXPECT_TRUE(IsAt(inner.P1C(cpTotal), 440, 460));

    const TCuttingLengths bar = *inner.CuttingLengths(false, 0);
    EXPECT_NEAR(bar.Unghi1, 135, 1e-9);
    EXPECT_NEAR(bar.LungT, 560, 1e-9);
    EXPECT_NEAR(bar.LungUnCap, 560, 1e-9);
    EXPECT_NEAR(bar.LungInterior, 500, 1e-9);
}

TEST(Latura, EveryDimensionLineLiesAtItsDepth) {
    const auto shape = NewRectangle();
    for (const auto& [line, depth] :
         {std::pair(cp0, 0), {cpInt, 40}, {cpGeam, 45}, {cpFalt, 52}, {cpTotal, 60}, {cpBuza, 8}}) {
        EXPECT_TRUE(IsAt(shape->FLatura->P1C(line), depth, depth)) << int(line);
        EXPECT_TRUE(IsAt(shape->FLatura->P2C(line), 1000 - depth, depth)) << int(line);
        EXPECT_TRUE(IsAt(shape->DeterminaDimensiuni(line), 1000 - 2 * depth, 800 - 2 * depth)) << int(line);
    }
}

TEST(Latura, SashClearanceMovesOnlyTheRebateLine) {
    const auto frame = NewRectangle(), sash = NewRectangle();
    sash->LaturaSt()->FProfil.C_LuftSupCcv = 3;
    frame->CalculeazaPuncteInterioare(sash->FLatura);
    EXPECT_TRUE(IsAt(frame->FLatura->P1C(cpFalt), 55, 52));
    EXPECT_TRUE(IsAt(frame->LaturaJos()->P2C(cpFalt), 55, 748));
    EXPECT_TRUE(IsAt(frame->FLatura->P1C(cpInt), 40, 40));

    frame->CalculeazaPuncteInterioareCcv_DeLaCotaInt(sash->FLatura); // gap 12, less the lip 8
    EXPECT_TRUE(IsAt(frame->FLatura->FLinieCcv.first, 7, 4));
}

TEST(Latura, InnerLineOfAnArchIsConcentric) {
    const auto shape = NewArchedShape();
    const TLatura& arch = *shape->FLatura;
    const double y = 750 - std::sqrt(690.0 * 690 - 540 * 540);
    EXPECT_TRUE(IsAt(arch.P1C(cpTotal), 60, y));
    EXPECT_TRUE(IsAt(arch.P2C(cpTotal), 1140, y));
    EXPECT_NEAR(arch.HBoltaC(cpTotal), y - 60, 1e-6);
    EXPECT_NEAR(shape->DeterminaMargini(cpTotal).YMin, 60, 1e-6);
    EXPECT_NEAR(arch.LengthProfileC(cpTotal), 1380 * std::asin(540.0 / 690), 1e-6);
}

TEST(Latura, HalfCircleThatMissesANarrowerNeighbourTakesItsDepth) {
    const auto shape = NewShape({{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}});
    shape->FLatura->FProfil.C_Total = 80;
    shape->CalculeazaPuncteInterioare();
    EXPECT_TRUE(IsAt(shape->FLatura->P1C(cpTotal), 60, 500, 1e-3));
    EXPECT_TRUE(IsAt(shape->FLatura->P2C(cpTotal), 940, 500, 1e-3));
    EXPECT_NEAR(shape->FLatura->HBoltaC(cpTotal), 420, 1e-3);
    EXPECT_NEAR(shape->DeterminaMargini(cpTotal).YMin, 80, 1e-3);

    shape->FLatura->FProfil.C_Total = 40; // wider neighbours end where they meet the arch
    shape->CalculeazaPuncteInterioare();
    const double y = 500 - std::sqrt(460.0 * 460 - 440 * 440);
    EXPECT_TRUE(IsAt(shape->FLatura->P1C(cpTotal), 60, y));
    EXPECT_TRUE(IsAt(shape->FLatura->P2C(cpTotal), 940, y));
}

TEST(Latura, CollinearSidesMeetAtTheirJoint) {
    const auto shape = NewShape({{0, 0}, {400, 0}, {1000, 0}, {1000, 800}, {0, 800}});
    TLatura &first = *shape->FLatura, &second = *first.FLDr;
    second.FProfil.CotaImbSt = 5;
    first.FProfil.CotaImbDr = 7;
    shape->CalculeazaPuncteInterioare();
    EXPECT_TRUE(second.FEsteColiniaraCuLaturaSt);
    EXPECT_TRUE(IsAt(second.P1C(cpTotal), 405, 60));
    EXPECT_TRUE(IsAt(first.P2C(cpTotal), 393, 60));
    EXPECT_EQ(second.UnghiDebitareSt(false), 90);
    EXPECT_NEAR(second.CuttingLengths(false, 0)->Lung, 595, 1e-9);
}

TEST(Latura, DegenerateRingsEndWithFinitePoints) {
    const auto folded = NewShape({{100, 100}, {600, 100}, {300, 100}, {300, 500}});
    EXPECT_TRUE(IsAt(folded->LaturaDupaNr(1)->P1C(cpTotal), 600, 40)); // square to the side that folds back

    const auto point = NewShape({{5, 5}, {5, 5}, {5, 5}});
    for (TLatura* side : *point) {
        EXPECT_FALSE(side->FEsteColiniaraCuLaturaSt);
        EXPECT_TRUE(side->P1C(cpTotal).IsNotNaN());
        side->FEsteColiniaraCuLaturaSt = true; // as a damaged file may have it
    }
    EXPECT_EQ(point->FLatura->LStColiniarPrima(), point->FLatura);
    EXPECT_EQ(point->FLatura->LDrSarindPesteColiniare(), point->FLatura->FLDr);
}

TEST(Latura, MitredBarGetsWeldAllowanceAndSquareOneItsJoint) {
    const auto shape = NewRectangle();
    TLatura& top = *shape->FLatura;
    const TCuttingLengths mitred = *top.CuttingLengths(false, 3);
    EXPECT_NEAR(mitred.Unghi1, 45, 1e-9);
    EXPECT_NEAR(mitred.Lung, 1000 + 6 * std::sqrt(2), 1e-9);
    EXPECT_NEAR(mitred.LungInterior, mitred.Lung - 120, 1e-9);

    top.FProfil.UnghiIntregSt = true;
    top.FProfil.CotaImbSt = top.FProfil.CotaImbStDesen = 60;
    top.FLDr->FProfil.C_Total = 50; // a narrower neighbour at the mitred end
    shape->CalculeazaPuncteInterioare();
    const TCuttingLengths mixed = *top.CuttingLengths(false, 3);
    EXPECT_NEAR(mixed.Unghi1, 90, 1e-9);
    EXPECT_EQ(mixed.C_SuduraSt, 0);
    EXPECT_NEAR(mixed.LungInit, 1000 - 60 + 10, 1e-9);
    EXPECT_NEAR(mixed.LungInitPtSudura, 940, 1e-9);
    EXPECT_TRUE(IsAt(top.FLinieDesen.first, 60, 0));
}

TEST(Latura, ArchIsCutSquareWithItsAllowance) {
    const QScopedValueRollback allowance(SharedEngine().SetariNV()->SetariDiverse_edtAdausLaBolte, 20);
    const auto shape = NewArchedShape();
    shape->LaturaSt()->FProfil.C_Total = 50;
    const TCuttingLengths bar = *shape->FLatura->CuttingLengths(false, 0);
    EXPECT_EQ(bar.Unghi1, 90);
    EXPECT_NEAR(bar.LungInit, 1430.943, 1e-3);
    EXPECT_NEAR(bar.LungInitPtSudura, 1430.943, 1e-3);

    // With real angles the two cuts of a corner add up to it.
    const TLatura& right = *shape->LaturaDr();
    EXPECT_NEAR(shape->FLatura->UnghiDebitareDr(true) + right.UnghiDebitareSt(true), right.UnghiCuLatSt(), 1e-6);
}

TEST(Latura, CoupledHalfCircleIsOneBarWithItsLegs) {
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddArchedWindow(*order, 1000, 1500, 500);
    window.SetBoltaCuplataCuProfileleAlaturate(true);
    const TFormaNereg& shape = *window.FFormaNereg;
    EXPECT_FALSE(shape.LaturaSt()->CuttingLengths(true, 0));
    EXPECT_FALSE(shape.LaturaDr()->CuttingLengths(true, 0));
    const TCuttingLengths bar = *shape.LaturaSus()->CuttingLengths(true, 0);
    EXPECT_NEAR(bar.Lung, 2000 + 500 * std::numbers::pi, 1e-3);
    EXPECT_NEAR(bar.Unghi1, 45, 1e-9);
}

TEST(Latura, HflCornersSpareTheWeldAllowanceOnlyAtTopAndBottom) {
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddFixedWindow(*order);
    const QScopedValueRollback setting(SharedEngine().SetariNV()->SetariDiverse_cbxImbColtHFLFaraCotaSuduraLa90, true);
    for (int joint : {0, 1}) {
        window.FTipImbColt = joint;
        for (TPozitieProfilSDSJ side : {ppSus, ppJos, ppSt, ppDr}) {
            const bool spared = joint == 1 && (side == ppSus || side == ppJos);
            EXPECT_NEAR(window.FFormaNereg->LaturaDupaPozitie(side)->CuttingLengths(false, 3)->C_SuduraDr,
                        spared ? 0 : 3 * std::sqrt(2), 1e-9);
        }
    }
}

TEST(Latura, AnArchThatAnInnerOutlineLeavesNoRoomIsLeftOut) {
    // The arch cuts off a corner. Its radius is 70, and its centre lies only 36 inside the right side.
    const auto cut = NewShape({{0, 0}, {1000, 0}, {1000, 990, 3.1, 1}, {960, 1000}, {0, 1000}});
    const auto depth = [](const TLatura&) { return 60.0; };
    for (const TLatura* side : *cut) EXPECT_NEAR(LungimeLaAdancimi(*side, depth), side->AreBolta() ? 0 : 880, 1e-6);

    // Arches that leave 200 at the widest place.
    for (const std::vector<TTestCorner>& outline : {std::vector<TTestCorner>{{0, 200, 200, 1}, {1000, 200}},
                                                    {{0, 100, 100, 1}, {1000, 100, 100, 1}},
                                                    {{0, 300, 300, 1}, {1000, 300, 100, -1}}})
        for (const int inside : {99, 101})
            EXPECT_EQ(IncapeLaAdancimi(*NewShape(outline), [&](const TLatura&) { return inside; }), inside < 100)
                << outline[1].Arch * outline[1].Direction;
    // The largest circle inside has a radius of 59.2. At 60, two lines still enclose a piece, but in the third side's profile.
    const auto triangle = NewShape({{230, 210}, {100, 220}, {0, 0, 40, 1}});
    for (const int inside : {59, 60})
        EXPECT_EQ(IncapeLaAdancimi(*triangle, [&](const TLatura&) { return inside; }), inside == 59) << inside;
}

// Side i is the mirrored side count - 1 - i.
std::vector<TTestCorner> Mirrored(const std::vector<TTestCorner>& outline) {
    const int count = int(outline.size());
    std::vector<TTestCorner> corners;
    for (int i = 0; i < count; ++i) {
        const TTestCorner &start = outline[(count - i) % count], &arch = outline[count - 1 - i];
        corners.push_back({-start.X, start.Y, arch.Arch, arch.Direction});
    }
    return corners;
}

TEST(Latura, HollowArchesHaveOnAnInnerOutlineWhatTheirNeighboursLeaveThem) {
    const struct {
        std::vector<TTestCorner> Outline;
        std::vector<double> Depths, Lengths;
        double Sharpest; // angle of the inner outline
    } cases[] = {
        // The triangle of 500, 1200 and 1300 has an inner circle of 200. Two short sides cut off its top.
        {{{0, 24}, {5, 26, 4, -1}, {20, 48}, {500, 1200}, {0, 1200}},
         {50, 50, 50, 50, 50},
         {0, 0, 975, 375, 900},
         22.62},
        // Only the arch lies on the outline itself; the sides beside it meet in front of it.
        {{{0, 0}, {950, 0, 8, -1}, {1000, 50}, {1000, 800}, {0, 800}},
         {60, 0, 60, 60, 60},
         {880, 0, 680, 880, 680},
         90},
        // The arch about (0, -900) reaches the bottom before the left side, where both run level.
        {{{-100, 94.9874, 68.3392, -1}, {600, -100}, {600, 150}, {-100, 150}},
         {30, 30, 30, 30},
         {460.39, 162.10, 426.82, 0},
         7.99},
        // The arch leads up from the level top, about (500, -500). It stays, though the top's line passes below all of its
        // circle, and runs from x = 500 to 770.
        {{{0, 0}, {500, 0, 25.658, -1}, {800, -100}, {800, 800}, {0, 800}},
         {30, 0, 30, 30, 30},
         {470, 285.22, 849.17, 740, 740},
         53.13},
        // Two arches cut off a corner. Only the first has an additional profile, whose line runs at 60 about (990, 0) and
        // passes in front of the second.
        {{{0, 0}, {980, 0, 2.9289, -1}, {990, 10, 6, -1}, {1000, 20}, {1000, 800}, {0, 800}},
         {30, 50, 0, 30, 30, 30},
         {908.04, 42.44, 0, 713.43, 940, 740},
         90},
    };
    for (const auto& c : cases)
        for (const bool mirrored : {false, true}) {
            SCOPED_TRACE((&c - cases) * 10 + mirrored);
            const int count = int(c.Outline.size());
            const auto shape = NewShape(mirrored ? Mirrored(c.Outline) : c.Outline);
            const auto original = [&](const TLatura& side) {
                return mirrored ? count - 1 - side.NrLatura() : side.NrLatura();
            };
            const TAdancimi depth = [&](const TLatura& side) { return c.Depths[original(side)]; };
            EXPECT_TRUE(IncapeLaAdancimi(*shape, depth));
            double sharpest = 180;
            for (const TLatura* side : *shape) {
                const double length = LungimeLaAdancimi(*side, depth);
                EXPECT_NEAR(length, c.Lengths[original(*side)], 0.02) << original(*side);
                if (length > 0) sharpest = std::min(sharpest, VecinaLaAdancimi(*side, true, depth).Unghi);
            }
            EXPECT_NEAR(sharpest, c.Sharpest, 0.01);
        }
}

TEST(Latura, LinesOnAnInnerOutlineEndOnTheBisectorOfAFlatCorner) {
    const double quarter = std::numbers::pi / 2, rise = 500 - 500 * std::sqrt(0.5);
    const struct {
        std::vector<TTestCorner> Outline;
        std::vector<double> Depths, Lengths;
    } cases[] = {
        // A half circle that lies deeper than the sides beside it, also as two arches.
        {{{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}}, {60, 0, 0, 10}, {880 * quarter, 1000, 990, 1000}},
        {{{0, 500, rise, 1}, {500, 0, rise, 1}, {1000, 500}, {1000, 1500}, {0, 1500}},
         {40, 20, 20, 20, 20},
         {460 * quarter, 480 * quarter, 980, 960, 980}},
        // Wider profiles below it end at the arch. A rounded height lets that bend back a little.
        {{{0, 501, 501, 1}, {1001, 501}, {1001, 1501}, {0, 1501}}, {0, 20, 0, 20}, {1573.37, 1000.01, 961, 1000.01}},
        {{{0, 700, 205.03, 1}, {700, 0}, {700, 1300}, {0, 1300}}, {0, 0, 0, 20}, {1099.56, 1300, 680, 600}},
        // Corners of 152.7 and 117.3 beside a slope: only in the first one the slope's line ends on the bisector.
        {{{0, 160}, {1200, 60}, {1400, 60}, {1400, 1500}, {0, 1500}},
         {0, 60, 60, 60, 60},
         {1143.95, 137.5, 1320, 1280, 1285}},
        // A step of 35 in the top. The lines beside it run at 57 and 46.
        {{{0, 0}, {375, 0}, {375, 35}, {992, 35}, {992, 2040}, {0, 2040}},
         {57, 11, 11, 57, 11, 11},
         {364, 0, 560, 1983, 924, 1972}},
        // The top bends inwards by half a degree. Its lines would meet 7 m further on.
        {{{0, 0}, {600, 3}, {2000, 0}, {2000, 900}, {0, 900}},
         {0, 50, 10, 10, 10},
         {590.01, 1390.07, 839.98, 1980, 889.95}},
        // Here they would meet 20 from the other end of the wider one.
        {{{0, 0}, {1000, 5.1}, {2000, 0}, {2000, 900}, {0, 900}},
         {40, 30, 50, 0, 0},
         {1000.01, 950.01, 869.74, 1950, 860}},
        // A ridge of 10 between slopes of 9.99 degrees, too short for its own profile.
        {{{0, 140}, {795, 0}, {805, 0}, {1600, 140}, {1600, 1140}, {0, 1140}},
         {60, 60, 0, 0, 0, 0},
         {812.55, 0, 807.23, 1000, 1600, 939.08}},
        // The wider lines beside a side of 10 or 17.1 meet before they reach it: over a ridge, and in the tip of a triangle.
        {{{0, 140}, {795, 0}, {805, 0}, {1600, 140}, {1600, 1140}, {0, 1140}},
         {60, 0, 60, 0, 0, 0},
         {812.31, 0, 812.31, 939.08, 1600, 939.08}},
        {{{0, 0}, {776, 0}, {792, 6}, {0, 600}}, {40, 0, 0, 0}, {746.67, 0, 933.33, 560}},
        // Shoulders of 100 beside a flat arch of 2113.33 or a flat slope, which have no profiles.
        {{{0, 60}, {100, 60, 60, 1}, {1100, 60}, {1200, 60}, {1200, 1060}, {0, 1060}},
         {44, 0, 44, 44, 44, 44},
         {61.31, 1009.57, 61.31, 912, 1112, 912}},
        {{{0, 60}, {100, 60}, {600, 0}, {1200, 0}, {1200, 1000}, {0, 1000}},
         {44, 0, 0, 0, 0, 0},
         {102.63, 503.59, 600, 1000, 1200, 896}},
        // A step of 12.8 beside a flat slope: the profile of the top, of 30, covers it, so the slope's line runs on to the top's.
        {{{0, 0}, {1000, 0}, {1000, 12.8}, {1500, 212.8}, {1500, 1000}, {0, 1000}},
         {30, 60, 20, 0, 0, 0},
         {989.15, 0, 550.20, 765.66, 1500, 970}},
        // The arch, of 500.417, is a little flatter than a half circle.
        {{{0, 480, 480, 1}, {1000, 480}, {1000, 1480}, {0, 1480}}, {40, 30, 30, 30}, {1407.26, 969.38, 940, 969.38}},
        // An opening for an arched door, with wider profiles beside the door. The arch, of 307.5, bends away from them by 12.7
        // degrees.
        {{{0, 0}, {1000, 0}, {1000, 800}, {800, 800}, {800, 500, 240, -1}, {200, 500}, {200, 800}, {0, 800}},
         {0, 0, 0, 50, 20, 50, 0, 0},
         {1000, 800, 150, 305.34, 888.42, 305.34, 150, 800}},
        // Flat slopes between two levels, also before an arch.
        {{{0, 0}, {255, 0}, {315, 11}, {1867, 11}, {1867, 350}, {0, 350}},
         {50, 30, 30, 10, 10, 20},
         {230.45, 61, 1544.73, 299, 1837, 290}},
        {{{0, 0}, {1199, 0}, {1389, 26}, {2025, 26}, {2025, 2365}, {0, 2365}},
         {11, 50, 11, 50, 50, 50},
         {1148.25, 191.77, 586.75, 2278, 1925, 2304}},
        {{{0, 0}, {500, 0}, {560, 10, 15, 1}, {1000, 10}, {1000, 800}, {0, 800}},
         {50, 30, 30, 10, 10, 20},
         {475.86, 62.92, 431.74, 751.08, 970, 740}},
        // Three widths in a row, down to an arch.
        {{{10, 0}, {1000, 0}, {1000, 1000, 440, 1}, {0, 1000}, {0, 700}},
         {0, 0, 40, 20, 60},
         {929.99, 1000, 1334.65, 298.57, 700.50}},
        // Between two profiles the glass reaches into an arch of 72.5.
        {{{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}, {0, 550}, {300, 550, 20, 1}, {300, 450}, {0, 450}},
         {0, 0, 0, 0, 40, 0, 40, 0},
         {1000, 1000, 1000, 410, 300, 110.35, 300, 410}},
    };
    for (const auto& c : cases)
        for (const bool mirrored : {false, true}) {
            SCOPED_TRACE((&c - cases) * 10 + mirrored);
            const auto shape = NewShape(mirrored ? Mirrored(c.Outline) : c.Outline);
            const auto original = [&](const TLatura& side) {
                return mirrored ? int(c.Outline.size()) - 1 - side.NrLatura() : side.NrLatura();
            };
            const TAdancimi depth = [&](const TLatura& side) { return c.Depths[original(side)]; };
            EXPECT_TRUE(IncapeLaAdancimi(*shape, depth));
            for (const TLatura* side : *shape)
                EXPECT_NEAR(LungimeLaAdancimi(*side, depth), c.Lengths[original(*side)], 0.02) << original(*side);
        }
}

TEST(Latura, AnInnerOutlineHasNoRoomWhereProfilesOfDifferentWidthsDoNotFitTogether) {
    const struct {
        std::vector<TTestCorner> Outline;
        std::vector<double> Depths;
        double Even = 55; // with profiles of this width on all sides there is room
    } cases[] = {
        // A slanted step of 40 beside a side without a profile: its own one, of 60, would jut out of it.
        {{{0, 0}, {600, 0}, {628.28, 28.28}, {1000, 28.28}, {1000, 800}, {0, 800}}, {30, 60, 0, 0, 0, 0}},
        // A step that leans back: the wide profile would run through the corner at its foot.
        {{{0, 0}, {500, 0}, {480, 30}, {1000, 30}, {1000, 800}, {0, 800}}, {60, 0, 10, 0, 0, 0}},
        // Two steps in a row, narrower than their profiles.
        {{{0, 0}, {485, 0}, {485, 73}, {535, 73}, {535, 97}, {1160, 97}, {1160, 565}, {0, 565}},
         {0, 0, 55, 55, 0, 55, 0, 55}},
        // The top, at 55, would run on by 34 over the step, to where the slope is as deep.
        {{{0, 0}, {185, 0}, {185, 11}, {410, 146}, {410, 310}, {0, 310}}, {55, 20, 20, 20, 20, 55}},
        // Above the top's line, at 60, a narrow part with an arch of 108.75 stays open beside both profiles.
        {{{0, 150}, {500, 150, 30, 1}, {500, 0}, {580, 0}, {580, 600}, {0, 600}}, {60, 60, 60, 60, 60, 50}, 5},
        // An arch too narrow for its profile, between sides that would only meet 840 beyond it.
        {{{0, 0}, {800, 0, 18, 1}, {800, 60}, {730, 65}, {730, 1000}, {0, 1000}}, {0, 40, 0, 0, 0, 0}, 5},
        // Another one in a step, where the profile above it doesn't cover it.
        {{{70, 0}, {1000, 0}, {1000, 1000}, {0, 1000}, {0, 500, 15, 1}, {70, 500}}, {0, 0, 0, 0, 50, 50}, 5},
        // A slot that its profiles fill. Round the point beside it they reach deeper than the line of the top.
        {{{0, 40}, {160, 40}, {165, 0}, {170, 30}, {205, 0}, {500, 0}, {500, 1000}, {0, 1000}},
         {43, 43, 43, 43, 43, 43, 20, 43},
         5},
        // The profile of the hollow arch would run on over the point of a fin, whose other side has a narrower one.
        {{{0, 0}, {850, 0}, {850, 990, 300, -1}, {102, 990}, {95, 900, 10, 1}, {61, 990}, {0, 990}},
         {48, 48, 48, 48, 23, 23, 48},
         5},
        // A step of 44 ends square at an arch, before the line of the top, at 45.
        {{{0, 0}, {740, 0}, {740, 44, 53.6, 1}, {853, 44}, {853, 311}, {0, 311}}, {45, 45, 45, 45, 45, 40}, 5},
        // Two profiles of 50 and 30 fill a part 80 wide exactly.
        {{{0, 0}, {1000, 0}, {1000, 1000}, {80, 1000}, {80, 1010.4}, {0, 1010.4}}, {0, 10, 60, 50, 60, 30}, 5},
    };
    for (const auto& c : cases)
        for (const bool mirrored : {false, true}) {
            SCOPED_TRACE((&c - cases) * 10 + mirrored);
            const auto shape = NewShape(mirrored ? Mirrored(c.Outline) : c.Outline);
            EXPECT_FALSE(IncapeLaAdancimi(*shape, [&](const TLatura& side) {
                return c.Depths[mirrored ? c.Depths.size() - 1 - side.NrLatura() : side.NrLatura()];
            }));
            EXPECT_TRUE(IncapeLaAdancimi(*shape, [&](const TLatura&) { return c.Even; }));
        }
}

TEST(Latura, AnInnerOutlineHasRoomInSteppedPanesWhoseSidesAreAsLongAsTheWidestProfile) {
    const auto shape = NewShape({{200, 0}, {800, 0}, {800, 60}, {1000, 60}, {1000, 900}, {0, 900}, {0, 60}, {200, 60}});
    for (int wide = 0; wide < 256; ++wide) { // each side with or without a profile
        const TAdancimi depth = [&](const TLatura& side) { return wide >> side.NrLatura() & 1 ? 59 : 0; };
        EXPECT_TRUE(IncapeLaAdancimi(*shape, depth)) << wide;
        for (const TLatura* side : *shape) {
            // A neighbour takes its width from the side, or adds it in a re-entrant corner.
            const double before = side->UnghiCuLatSt() < 180 ? -depth(*side->FLSt) : depth(*side->FLSt),
                         after = side->FLDr->UnghiCuLatSt() < 180 ? -depth(*side->FLDr) : depth(*side->FLDr);
            EXPECT_NEAR(LungimeLaAdancimi(*side, depth), side->Length() + before + after, 1e-6)
                << wide << " " << side->NrLatura();
        }
    }
}

TEST(Latura, AnInnerOutlineHasNoRoomWhereANotchReachesTheOppositeSide) {
    // A notch of 90 degrees ends 100 below the top. On the inner outline its tip is higher by 1.414 times the depth.
    const auto notched = NewShape({{0, 0}, {1000, 0}, {1000, 600}, {500, 100}, {0, 600}});
    for (const int inside : {41, 42, 90}) // at 90 it lies above the top
        EXPECT_EQ(IncapeLaAdancimi(*notched, [&](const TLatura&) { return inside; }), inside == 41) << inside;
    // The glass reaches into an arch of 72.5 between two corners. At 12 its circle ends 1.5 before the lines beside it.
    const auto hollow =
        NewShape({{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}, {0, 550}, {300, 550, 20, 1}, {300, 450}, {0, 450}});
    for (const int inside : {11, 12, 60, 80})
        EXPECT_EQ(IncapeLaAdancimi(*hollow, [&](const TLatura&) { return inside; }), inside == 11) << inside;
    // Where the profile changes within a straight side the outline has a step, which needs no room of its own. Nor does a
    // short part beside the corner, though it lies deeper than the line of the other one.
    for (const std::vector<TTestCorner>& top : {std::vector<TTestCorner>{{0, 10}, {500, 10}, {500, 0}, {1000, 0}},
                                                {{0, 0}, {985, 0}, {985, 51}, {1000, 51}}}) {
        const auto stepped = NewShape({top[0], top[1], top[2], top[3], {1000, 800}, {0, 800}});
        stepped->LaturaDupaNr(1)->FProfil = {};
        EXPECT_TRUE(IncapeLaAdancimi(*stepped, [&](const TLatura& side) { return side.FProfil.IsEmpty() ? 0 : 50; }));
    }
}

} // namespace
