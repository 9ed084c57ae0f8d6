// The geometry against figures that can be checked by hand: a clockwise ring seen with Y downwards, and one arch of
// 1000 mm with a height of 100.
#include "KSComponents/geometry/Geometrie.h"
#include "KSComponents/geometry/GeometrieDate.h"
#include "platform/base/Exception.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DataSet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <numbers>

using std::numbers::pi;

namespace {

constexpr double Tol = 1e-6;

// Compares each coordinate by itself. A NaN makes both comparisons false, so an empty point never
// matches.
MATCHER_P2(Punct, x, y, "") { return std::abs(arg.X - x) < Tol && std::abs(arg.Y - y) < Tol; }

const TKSPointD A{0, 0}, B{1000, 0}; // the chord of the arch
// Both centres lie 1200 from the chord, so the radius is the root of 500² + 1200², which is 1300.
// With Y downwards CentruSus is below the chord as seen, and its short arc rises to Y = 1200 -
// 1300 = -100.
const TKSPointD CentruSus{500, 1200}, CentruJos{500, -1200};

} // namespace

// GoogleTest finds PrintTo through the namespace of the argument type, so it has to stand outside
// the unnamed namespace.
void PrintTo(const TKSPointD& p, std::ostream* os) { *os << "(" << p.X << ", " << p.Y << ")"; }

TEST(Geometrie, AnglesOfAClockwiseRing) {
    TKSPointD inel[] = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    // The order is corner, previous point, next point. For i = 0 these are (0,0), (0,100) and
    // (100,0). Adding 3 instead of subtracting 1 keeps the index from going negative.
    for (int i = 0; i < 4; ++i) EXPECT_DOUBLE_EQ(Unghi3Puncte(inel[i], inel[(i + 3) % 4], inel[(i + 1) % 4]), 90) << i;
    EXPECT_DOUBLE_EQ(Unghi3Puncte({50, 50}, {50, 100}, {100, 50}), 90);
    EXPECT_DOUBLE_EQ(Unghi3Puncte({50, 50}, {100, 50}, {50, 100}), 270) << "re-entrant corner";

    // With Y downwards angles grow clockwise as seen, so (0,100) lies at 90. The last direction is
    // about 0.003 degrees off the axis, far more than Tol, and is still expected to count as 0.
    struct {
        TKSPointD spre;
        double unghi, fataDeX;
    } directii[] = {{{100, 0}, 0, 0},     {{0, 100}, 90, 90},    {{-100, 0}, 180, 0},
                    {{0, -100}, 270, 90}, {{-50, -50}, 225, 45}, {{100, 0.005}, 0, 0}};
    for (auto& d : directii) {
        EXPECT_NEAR(UnghiInSensulAcelorDeLaAxaX(A, d.spre), d.unghi, Tol) << d.unghi;
        EXPECT_NEAR(UnghiAscutitFataDeAxaX(A, d.spre), d.fataDeX, Tol) << d.unghi;
        // The acute angles to the two axes add up to 90: 45 and 45 for (-50,-50).
        EXPECT_NEAR(UnghiAscutitFataDeAxaY(A, d.spre), 90 - d.fataDeX, Tol) << d.unghi;
    }
    // A side of no length has no direction, and the angle is given as 0.
    EXPECT_EQ(Unghi3Puncte(A, A, B), 0);
    EXPECT_EQ(Unghi3Puncte(A, {-5, 0}, B), 180);

    // The second argument is the tolerance, and its limit is included: 269.5 is exactly 0.5 from
    // 270. In the next check 358 is 2 away from 360 and a tolerance of 1 does not reach it.
    EXPECT_TRUE(Unghi45sau90sau270(269.5, 0.5));
    EXPECT_FALSE(Unghi0sau180sau360(358, 1));
    // A tolerance of 90 would accept nearly everything, so it is taken as a sign that angle and
    // tolerance changed places.
    EXPECT_THROW(Unghi90sau270(1, 90), Exception) << "exchanged arguments";
}

TEST(Geometrie, ParallelsAndTurnsKeepTheirSide) {
    // Going from A to B, the inverse form moves towards positive Y and the plain one towards
    // negative Y. Callers rely on these sides to tell the two faces of a line apart.
    EXPECT_THAT(SegmentParalelLaDistantaInvers(A, B, 10).second, Punct(1000, 10));
    EXPECT_THAT(SegmentParalelLaDistanta(A, B, 10).first, Punct(0, -10));
    // Two equal points give no direction to move in, so the segment stays where it is.
    EXPECT_THAT(SegmentParalelLaDistanta(A, A, 10).first, Punct(0, 0));
    EXPECT_GT(DistantaCuSemnPunctDreapta({5, 5}, A, B), 0);
    EXPECT_THAT(RotestePunct(A, B, pi / 2), Punct(0, 1000)) << "clockwise as seen";
    // The quarter turns are compared exactly, whereas the general rotation above is allowed the
    // rounding of sine and cosine.
    EXPECT_EQ(RotestePunctPlus90(A, B), (TKSPointD{0, 1000}));
    EXPECT_EQ(RotestePunctMinus90(A, B), (TKSPointD{0, -1000}));
    // A negative distance runs away from the second point: 10 beyond B, seen from A, is 1010.
    EXPECT_THAT(PunctLaDistantaDeP1(B, A, -10), Punct(1010, 0));
    EXPECT_THAT(PunctLaDistantaDeP1(A, A, 10), Punct(0, 0));
}

TEST(Geometrie, LinesHaveTheStoredFormAndCross) {
    // The line is held as aX + bY + c = 0, divided so that c becomes 1. At Y = 20 this gives -0.05
    // * 20 + 1 = 0.
    TEcuatieDreapta d = EcuatieDreapta(0, 20, 100, 20); // D = -2000
    EXPECT_DOUBLE_EQ(d.a, 0);
    EXPECT_DOUBLE_EQ(d.b, -0.05);
    EXPECT_EQ(d.c, 1);
    EXPECT_EQ(DreaptaDeplasataPeY(d, 5).c, 1);
    EXPECT_NEAR(DreaptaDeplasataPeY(d, 5).Y(0), 25, Tol);
    // A horizontal line has no single X for a given Y, hence NaN.
    EXPECT_TRUE(std::isnan(d.X(3)));

    // Through the origin the constant term is 0 and cannot be scaled to 1, so such lines keep c =
    // 0 as a second form.
    TEcuatieDreapta prinOrigine = EcuatieDreapta({0, 0}, {100, 50});
    EXPECT_EQ(prinOrigine.c, 0);
    EXPECT_THAT(IntersectieDrepte(prinOrigine, EcuatieDreapta(50, 0, 50, 10)).value(), Punct(50, 25));
    EXPECT_EQ(EcuatieDreapta(0.1, 0.3, 0.7, 2.1).c, 0) << "rounding noise is no distance from the origin";

    EXPECT_FALSE(IntersectieDrepte(d, EcuatieDreapta(0, 30, 7, 30)));
    EXPECT_FALSE(IntersectieDrepte(EcuatieDreapta(0.1, 0.3, 0.7, 2.1), EcuatieDreapta(10, 30, 700, 2100)))
        << "the same line through the origin twice";
    // Equal points or an empty point define no line, so there is no crossing to return.
    EXPECT_FALSE(IntersectieDrepte(d, EcuatieDreapta(A, A)));
    EXPECT_FALSE(IntersectieDreptePrinPuncte(A, TKSPointD::Gol(), A, B));

    TKSPointD p{1000, 1000}; // a thousandth of a radian apart
    // Lines this close in direction must still cross, and at the right place. A coarse test for
    // parallels would lose the point.
    TEcuatieDreapta d1 = EcuatieDreapta(p, {2000, 1100}), d2 = EcuatieDreapta(p, RotestePunct(p, {2000, 1100}, 1e-3));
    EXPECT_FALSE(DrepteParalele(d1, d2));
    EXPECT_THAT(IntersectieDrepte(d1, d2).value(), Punct(1000, 1000));
    EXPECT_TRUE(DrepteParalele(d1, EcuatieParalelaPrinPunct({7000, 3}, d1)));

    EXPECT_THAT(ProiectiePunctPeDreapta({30, 70}, d), Punct(30, 20));
    // An equation with no direction cannot project anything, so the point comes back unchanged.
    EXPECT_EQ(ProiectiePunctPeDreapta({30, 70}, {}), (TKSPointD{30, 70}));
    EXPECT_NEAR(DistantaPunctEcuatie({30, 70}, d), 50, Tol);
    EXPECT_THAT(IntersectieDrepte(d, EcuatiePerpendicularaInP1({40, 7}, {50, 7})).value(), Punct(40, 20));

    // The first pair runs through the origin and the second does not, so both stored forms go
    // through the same checks of sides.
    for (auto& [a, b] : {std::pair<TKSPointD, TKSPointD>{{0, 0}, {333, 166.5}}, {{10, 400}, {900, 455}}}) {
        TKSPointD peLinie = PunctLaDistantaDeP1(a, b, 77), sus = SegmentParalelLaDistanta(a, b, 5).first,
                  jos = SegmentParalelLaDistanta(a, b, -5).second;
        // A point on the line counts as being on the same side as either neighbour; only two
        // points on opposite sides give false.
        EXPECT_TRUE(PuncteDeAceeasiParte(a, b, peLinie, sus) && PuncteDeAceeasiParte(a, b, peLinie, jos));
        EXPECT_FALSE(PuncteDeAceeasiParte(a, b, sus, jos));
        // The point is computed and may lie a rounding error off the line, so even a tolerance of
        // 0 has to accept it.
        EXPECT_TRUE(PunctPeSegment(peLinie, a, b, 0));
        EXPECT_FALSE(PunctPeSegment(PunctLaDistantaDeP1(a, b, -2), a, b, 1));
    }
}

TEST(Geometrie, ArcSizesAgreeWithOneAnother) {
    // The radius is (h² + (c/2)²) / 2h: (10000 + 250000) / 200 = 1300.
    EXPECT_DOUBLE_EQ(RazaDinSageata(100, 1000), 1300);
    EXPECT_THAT(CentruArc(A, B, 1, 100), Punct(500, 1200));
    EXPECT_THAT(CentruArc(A, B, -1, 100), Punct(500, -1200));
    EXPECT_NEAR(SageataDinRazaPuncte(A, B, CentruSus, 1, 1300), 100, Tol);
    // With the centre on the other side, the same direction takes the long arc, whose height is
    // 1300 + 1200 = 2500.
    EXPECT_NEAR(SageataDinRazaPuncte(A, B, CentruJos, 1, 1300), 2500, Tol);
    EXPECT_EQ(SageataDinRaza(false, 400, 1000), 0) << "too short for the chord";
    EXPECT_NEAR(SageataPesteCapete(A, B, CentruSus, 1, 1300), 100, Tol);
    // A radius of 480 cannot reach ends that are 500 from the centre. The height is then measured
    // from the chord to the top of the circle.
    EXPECT_NEAR(SageataPesteCapete(A, B, {500, 0}, 1, 480), 480, Tol) << "it keeps the circle's apex";
    EXPECT_NEAR(SageataPesteCapete(A, B, {500, 0}, -1, 520), 520, Tol);
    // The radius is about 500.004 and the centre is 2 from the chord, so one way round gives about
    // 498 and the other about 502.
    for (const auto& [direction, height] : {std::pair(1, 498), {-1, 502}}) // a chord 2 beside the middle
        EXPECT_NEAR(SageataPesteCapete(A, B, {500, 2}, direction, std::hypot(500, 2)), height, 0.01);

    EXPECT_DOUBLE_EQ(RazaDinSageata(500, 1000), 500);
    // When the height is half the chord, the arc is a semicircle and its centre lies on the chord
    // itself.
    EXPECT_THAT(CentruArc(A, B, 1, 500), Punct(500, 0));
    EXPECT_NEAR(SuprafataSegmentCerc(500, 1000), pi * 500 * 500 / 2, 1e-3);
    EXPECT_NEAR(LungimeArc(1000, 500), pi * 500, 1e-3);
    EXPECT_NEAR(LungimeArc(1000, 100) + LungimeArc(1000, 2500), 2 * pi * 1300, 1e-3) << "both arcs are the circle";
    // A height this small counts as straight, and the chord is returned exactly.
    EXPECT_EQ(LungimeArc(1000, 0.05), 1000);
    EXPECT_EQ(RazaDinSageata(0, 1000), 0);

    // Coordinates are in millimetres and the area in square metres: 2000 * 1500 / 1000000 = 3.
    EXPECT_DOUBLE_EQ(SuprafataPoligonMP({{0, 0}, {2000, 0}, {2000, 1500}, {0, 1500}}), 3);
    EXPECT_EQ(SuprafataPoligonMP({{0, 0}, {2000, 0}}), 0);
    // A quarter of the circumference, measured along the circle, leads from the right to the point
    // below as seen.
    EXPECT_THAT(PunctPeCercLaDistanta({1300, 0}, A, 1300 * pi / 2), Punct(0, 1300));
}

TEST(Geometrie, SectorAndExtentOfAnArc) {
    EXPECT_TRUE(PunctInSectorulArcului(A, B, CentruSus, 1, {500, -100})) << "the apex";
    EXPECT_FALSE(PunctInSectorulArcului(A, B, CentruSus, 1, {500, 2500})) << "the point opposite";
    EXPECT_TRUE(PunctInSectorulArcului(A, B, CentruSus, -1, {500, 2500})) << "the other way round";
    EXPECT_TRUE(PunctInSectorulArcului(A, B, CentruSus, 1, A) && PunctInSectorulArcului(A, B, CentruSus, 1, B));

    // The top of the arc sets YMin. The circle reaches X = 500 - 1300 = -800, but that point is
    // outside the sector, so the ends set the limits in X.
    TLimite l = LimiteArc(A, B, CentruSus, 1300, 1);
    EXPECT_THAT((TKSPointD{l.XMin, l.YMin}), Punct(0, -100));
    EXPECT_THAT((TKSPointD{l.XMax, l.YMax}), Punct(1000, 0));
}

TEST(Geometrie, ArcsAsPoints) {
    TArrayOfTPointF scurt, lung;
    // The angle is 2 * asin(500 / 1300), about 45.2 degrees, which needs 46 steps and so 47
    // points. The long way round is about 314.8 degrees: 315 steps, 316 points.
    EXPECT_EQ(AdaugaPuncteArc(scurt, true, 1300, CentruSus, B, A), 47) << "45.2 degrees in steps of one";
    AdaugaPuncteArc(lung, false, 1300, CentruSus, B, A);
    EXPECT_EQ(scurt.first(), QPointF(0, 0));
    EXPECT_EQ(scurt.last(), QPointF(1000, 0));
    EXPECT_EQ(scurt.size(), 47);
    EXPECT_EQ(lung.size(), 316);
    double sus = 0, jos = 0;
    for (auto& p : scurt) {
        sus = std::min(sus, p.y());
        EXPECT_LE(p.y(), Tol);
    }
    for (auto& p : lung) {
        jos = std::max(jos, p.y());
        EXPECT_NEAR(Distanta(p.x(), p.y(), 500, 1200), 1300, Tol);
    }
    // The points need not hit the apex itself. With steps of at most one degree the nearest one is
    // about 0.05 away from its height, hence the wider tolerance.
    EXPECT_NEAR(sus, -100, 0.2);
    EXPECT_NEAR(jos, 2500, 0.2);

    TArrayOfTPointF cerc;
    // A sweep of 1000 degrees is cut to 360, and the starting point is repeated to close the
    // circle.
    EXPECT_EQ(PuncteArc(cerc, 0, 1000, 500, A), 361) << "one whole turn at most";
    cerc.clear();
    // The second angle is a sweep and not an end: 90 - 90 ends at 0, the point on the right.
    PuncteArc(cerc, 90, -90, 10, A); // from below counter-clockwise to the right
    EXPECT_NEAR(cerc.first().y(), 10, Tol);
    EXPECT_NEAR(cerc.last().x(), 10, Tol);
    EXPECT_GT(cerc[1].x(), 0);
    EXPECT_EQ(PuncteArc(cerc, 0, 90, 0.1, A), 0);
    // An endless sweep must be refused before any stepping starts, and no points are added.
    EXPECT_EQ(PuncteArc(cerc, 0, INFINITY, 10, A), 0);
}

TEST(Geometrie, CrossingsWithCircles) {
    TCerc cerc{A, 1000};
    auto taiat = IntersectieDreaptaCerc(EcuatieDreapta(600, -5000, 600, 1), cerc);
    // At X = 600 the circle is cut at the root of 1000² - 600², which is 800. The crossing with
    // the smaller Y comes first.
    EXPECT_THAT(taiat.value().first, Punct(600, -800));
    EXPECT_THAT(taiat.value().second, Punct(600, 800));
    // A line outside by a rounding error still touches, and the touching point is returned twice.
    // At 0.01 outside it misses.
    auto tangent = IntersectieDreaptaCerc(EcuatieDreapta(1000 + 1e-6, 0, 1000 + 1e-6, 50), cerc);
    EXPECT_EQ(tangent.value().first, tangent.value().second);
    EXPECT_FALSE(IntersectieDreaptaCerc(EcuatieDreapta(1000.01, 0, 1000.01, 50), cerc));
    EXPECT_FALSE(IntersectieDreaptaCerc(EcuatieDreapta(0, 5, 10, 5), TCerc{}));

    EXPECT_THAT(IntersectieCercuri(cerc, {{1200, 0}, 1000}).value().first, Punct(600, -800));
    EXPECT_TRUE(IntersectieCercuri(cerc, {{1500 + 1e-9, 0}, 500})) << "touching but for rounding";
    EXPECT_FALSE(IntersectieCercuri(cerc, {{1510, 0}, 500}));
    EXPECT_FALSE(IntersectieCercuri(cerc, {{100, 0}, 500})) << "one inside the other";
    // A circle shares all its points with itself, so there is no pair to return.
    EXPECT_FALSE(IntersectieCercuri(cerc, cerc));

    TDreaptaSauCerc linie, rotund;
    linie.P1 = {600, 0}, linie.P2 = {600, 10};
    // Raza decides between the two kinds: with a radius the value is a circle, here around the
    // origin, and without one it is the line through P1 and P2.
    rotund.Raza = 1000;
    EXPECT_EQ(IntersectieDrepteSauCercuri(linie, rotund).size(), 2u);
    // The third argument picks between two crossings: (600, 800) is nearer to (0, 100) than (600,
    // -800).
    EXPECT_THAT(PunctIntersectieDreaptaSauCerc(rotund, linie, {0, 100}), Punct(600, 800));
    linie.P1.X = linie.P2.X = 1000;
    // Here a touching line yields one point, where the function for a line and a circle returns a
    // pair of equal ones.
    EXPECT_EQ(IntersectieDrepteSauCercuri(linie, rotund).size(), 1u);
    EXPECT_FALSE(PunctIntersectieDreaptaSauCerc(linie, linie, A).IsNotNaN());
    EXPECT_THAT(PuncteDinEcuatieDreapta(EcuatieDreapta(0, 20, 100, 20)).P2, Punct(1000, 20));
    EXPECT_THAT(PuncteDinEcuatieDreapta(EcuatieDreapta(20, 0, 20, 100)).P2, Punct(20, 1000));
}

TEST(Geometrie, PointInPolygon) {
    // An L shape: (75, 75) lies within its outer limits but in the missing corner, so a test of
    // limits alone would accept it.
    std::vector<TKSPointD> L{{0, 0}, {100, 0}, {100, 50}, {50, 50}, {50, 100}, {0, 100}};
    // Points on an edge or a corner count as inside, also where they are a rounding error away
    // from it. An empty point is outside.
    struct {
        TKSPointD p;
        bool inauntru;
    } cazuri[] = {{{25, 75}, true}, {{75, 75}, false}, {{50, 75}, true},        {{0, 0}, true},
                  {{75, 50}, true}, {{-1, 50}, false}, {{99.999995, 50}, true}, {TKSPointD::Gol(), false}};
    for (auto& c : cazuri) EXPECT_EQ(PunctInPoligon(L, c.p), c.inauntru) << c.p.X << " " << c.p.Y;
    // Two points enclose nothing, so even a point between them is outside.
    EXPECT_FALSE(PunctInPoligon({{0, 0}, {100, 0}}, {50, 0}));
}

TEST(Geometrie, PointInThePolygonOfARow) {
    struct TPoligoane : TDataSet {
        void FetchRows() override {
            TFieldDefs campuri;
            // The columns run X0, Y0 to X4, Y4, the naming by which the vertices are found in the
            // row.
            for (int i = 0; i < 5; ++i)
                for (const char* axa : {"X", "Y"}) campuri.Add(axa + QString::number(i), ftInteger);
            SetRows({campuri, TRows(campuri), {}});
        }
    } ds;
    ds.Open();
    ds.Append();
    EXPECT_FALSE(PunctInPoligonDinCampuriXY(ds, 0, 0)) << "no vertices";
    QPoint varfuri[] = {{0, 0}, {100, 0}, {100, 50}, {0, 50}}; // the fifth stays null
    // Only four of the five pairs are filled, so the polygon has to close from the fourth vertex
    // back to the first.
    for (int i = 0; i < 4; ++i) {
        ds.FieldByName(u"X%1"_s.arg(i)).SetAsInteger(varfuri[i].x());
        ds.FieldByName(u"Y%1"_s.arg(i)).SetAsInteger(varfuri[i].y());
    }
    EXPECT_TRUE(PunctInPoligonDinCampuriXY(ds, 99.5, 49.5));
    EXPECT_TRUE(PunctInPoligonDinCampuriXY(ds, 100, 25)) << "on its edge";
    // The point keeps its fraction although the fields hold whole numbers: cut down to 100 it
    // would lie on the edge and count as inside.
    EXPECT_FALSE(PunctInPoligonDinCampuriXY(ds, 100.5, 25));
}
