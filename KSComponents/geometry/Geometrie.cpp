// Points, lines, angles and intersections of the window model.
#include "KSComponents/geometry/Geometrie.h"

#include "KSComponents/text/Numere.h"
#include "platform/base/Exception.h"

#include <algorithm>
#include <numbers>

namespace {

// Computes lines, distances, angles and crossings for points whose Y axis points down. Lines get
// their coefficients from EcuatieDreapta, also when they are parallels or shifted copies, so they
// share one form. Circle crossings are reduced to a foot point and a squared half chord, which
// PuncteleCoardei turns into two ordered points. Degenerate input raises nothing: depending on the
// function it gives an all-zero line, an unchanged point, nullopt or a point of NaN. The functions
// keep no state.
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
constexpr double InGrade = 180 / std::numbers::pi;

// The line through p with the normal (a, b). It goes through two points, which gives it the promised form.
TEcuatieDreapta DreaptaCuNormala(const TKSPointD& p, double a, double b) {
    // The direction (b, -a) is perpendicular to the normal, and the second point lies 1000 along
    // it. For p = (5, 3) and the normal (0, 2) it is (1005, 3), which gives the line y = 3. The
    // test below is written with ! so that it also catches NaN.
    double lungime = std::hypot(a, b);
    if (!(lungime > 0)) return {};
    return EcuatieDreapta(p, {p.X + b / lungime * 1000, p.Y - a / lungime * 1000});
}

TPerechePuncte Ordonate(TKSPointD p, TKSPointD q) {
    if (std::pair(q.X, q.Y) < std::pair(p.X, p.Y)) std::swap(p, q);
    return {p, q};
}

// The two points at sqrt(q) from the foot, along the unit direction; slightly negative squares are a tangent.
std::optional<TPerechePuncte> PuncteleCoardei(const TKSPointD& picior, double q, double dx, double dy) {
    if (!(q >= -0.1) || !std::isfinite(picior.X) || !std::isfinite(picior.Y)) return std::nullopt;
    // For q <= 0 both points fall on the foot, which is how a tangent comes to give the same point
    // twice.
    double h = q > 0 ? std::sqrt(q) : 0;
    return Ordonate({picior.X + h * dx, picior.Y + h * dy}, {picior.X - h * dx, picior.Y - h * dy});
}

bool UnghiDintre(double unghi, double toleranta, std::initializer_list<double> valori) {
    // Unghi45sau90(0.5, 90) has its arguments exchanged and raises here instead of quietly
    // answering.
    if (!(toleranta < 15)) throw Exception(u"Angle test: the tolerance comes second."_s);
    return std::any_of(valori.begin(), valori.end(), [&](double v) { return std::abs(unghi - v) <= toleranta; });
}

} // namespace

// Data

TKSPointD TKSPointD::Gol() { return {NaN, NaN}; }

bool TKSPointD::SimilarTo(const TKSPointD& p, double toleranta) const {
    // A square around the point, not a circle. An empty point is similar to nothing, because
    // comparisons with NaN are false.
    return std::abs(X - p.X) <= toleranta && std::abs(Y - p.Y) <= toleranta;
}

double TEcuatieDreapta::X(double y) const { return a == 0 ? NaN : -(b * y + c) / a; }
double TEcuatieDreapta::Y(double x) const { return b == 0 ? NaN : -(a * x + c) / b; }

void TLimite::Include(const TKSPointD& p) {
    // Without this, a point with one NaN coordinate would still widen the extent by its other one.
    if (!p.IsNotNaN()) return;
    XMin = std::min(XMin, p.X), XMax = std::max(XMax, p.X);
    YMin = std::min(YMin, p.Y), YMax = std::max(YMax, p.Y);
}

void TLimite::Cuprinde(const TLimite& alta) {
    // An extent without points holds infinities of the opposite sign, so it changes nothing here.
    XMin = std::min(XMin, alta.XMin), XMax = std::max(XMax, alta.XMax);
    YMin = std::min(YMin, alta.YMin), YMax = std::max(YMax, alta.YMax);
}

// Points

TKSPointD KSPointDRotunjit(double x, double y, int zecimale) {
    return {RotunjesteLa(-zecimale, x), RotunjesteLa(-zecimale, y)};
}

TKSPointD AdunaPuncte(const TKSPointD& p, const TKSPointD& q) { return {p.X + q.X, p.Y + q.Y}; }
TKSPointD ScadePuncte(const TKSPointD& p, const TKSPointD& q) { return {p.X - q.X, p.Y - q.Y}; }
TKSPointD MijloculSegmentului(const TKSPointD& p1, const TKSPointD& p2) {
    return {(p1.X + p2.X) / 2, (p1.Y + p2.Y) / 2};
}
double DistantaPuncte(const TKSPointD& p1, const TKSPointD& p2) { return std::hypot(p2.X - p1.X, p2.Y - p1.Y); }
double Distanta(double x1, double y1, double x2, double y2) { return std::hypot(x2 - x1, y2 - y1); }
double HypotSigur(double a, double b) { return std::hypot(a, b); }

// Lines

TEcuatieDreapta EcuatieDreapta(const TKSPointD& p1, const TKSPointD& p2) {
    // The value of this unscaled a*x + b*y at either point is -D, so dividing by D makes c = 1.
    // The points (0, 10) and (20, 10) give a = 0, b = 20, D = -200, hence (0, -0.1, 1), or y = 10.
    // The division may turn the normal round, so the sign of a line's value does not tell the
    // direction from p1 to p2.
    double a = p1.Y - p2.Y, b = p2.X - p1.X;
    double D = p1.X * p2.Y - p2.X * p1.Y;
    // What the subtraction leaves of a line through the origin is rounding noise, not a distance.
    double zgomot = 1e-15 * (std::abs(p1.X * p2.Y) + std::abs(p2.X * p1.Y));
    // Equal points also end here, with a = b = 0.
    if (std::abs(D) < 1e-20 || std::abs(D) <= zgomot) return {a, b, 0};
    return {a / D, b / D, 1};
}

TEcuatieDreapta EcuatieDreapta(double x1, double y1, double x2, double y2) {
    return EcuatieDreapta(TKSPointD{x1, y1}, TKSPointD{x2, y2});
}

TEcuatieDreapta EcuatiePerpendicularaInP1(const TKSPointD& p1, const TKSPointD& p2) {
    // A quarter turn of p2 about p1 gives the second point of the perpendicular.
    return EcuatieDreapta(p1, RotestePunctPlus90(p1, p2));
}

TEcuatieDreapta EcuatieParalelaPrinPunct(const TKSPointD& p, const TEcuatieDreapta& d) {
    return DreaptaCuNormala(p, d.a, d.b);
}

TEcuatieDreapta DreaptaDeplasataPeX(const TEcuatieDreapta& dreapta, double d) {
    // The foot of the origin serves as some point of the line; it is moved and the direction kept.
    // The line x = 50 moved by 10 passes through (60, 0). A slanted line moves by less than d
    // measured at right angles, and a horizontal one stays where it is.
    TKSPointD p = ProiectiePunctPeDreapta({0, 0}, dreapta);
    return DreaptaCuNormala({p.X + d, p.Y}, dreapta.a, dreapta.b);
}

TEcuatieDreapta DreaptaDeplasataPeY(const TEcuatieDreapta& dreapta, double d) {
    // As above, but along Y, so here a vertical line stays where it is.
    TKSPointD p = ProiectiePunctPeDreapta({0, 0}, dreapta);
    return DreaptaCuNormala({p.X, p.Y + d}, dreapta.a, dreapta.b);
}

bool DrepteParalele(const TEcuatieDreapta& d1, const TEcuatieDreapta& d2) {
    // The cross product of the normals is n times the sine of their angle. A line with a = b = 0
    // makes both sides 0 and so counts as parallel to every line.
    double n = std::hypot(d1.a, d1.b) * std::hypot(d2.a, d2.b);
    return std::abs(d1.a * d2.b - d2.a * d1.b) <= 1e-8 * n;
}

std::optional<TKSPointD> IntersectieDrepte(const TEcuatieDreapta& d1, const TEcuatieDreapta& d2) {
    // p - q is the determinant of the two equations. With c = 1 the coefficients shrink with the
    // distance from the origin: x = 3000 and y = 2000 give about 1.7e-7. The absolute limit is
    // therefore small, and the test is not the same as that of DrepteParalele.
    double p = d1.a * d2.b, q = d2.a * d1.b;
    // The second limit is for lines through the origin, whose coefficients are large.
    if (std::abs(p - q) <= std::max(1e-11, 1e-12 * (std::abs(p) + std::abs(q)))) return std::nullopt;
    TKSPointD r{(d1.b * d2.c - d2.b * d1.c) / (p - q), (d1.c * d2.a - d2.c * d1.a) / (p - q)};
    if (!std::isfinite(r.X) || !std::isfinite(r.Y)) return std::nullopt;
    return r;
}

std::optional<TKSPointD> IntersectieDreptePrinPuncte(const TKSPointD& a1, const TKSPointD& a2, const TKSPointD& b1,
                                                     const TKSPointD& b2) {
    return IntersectieDrepte(EcuatieDreapta(a1, a2), EcuatieDreapta(b1, b2));
}

TKSPointD ProiectiePunctPeDreapta(const TKSPointD& p, const TEcuatieDreapta& d) {
    double n = std::hypot(d.a, d.b);
    if (!(n > 0)) return p;
    // Dividing by n makes the normal a unit vector, so distanta is a signed length. For the line
    // (0, -0.1, 1) and p = (5, 30), b is -1 and distanta -20, which brings p to (5, 10).
    double a = d.a / n, b = d.b / n, distanta = a * p.X + b * p.Y + d.c / n;
    return {p.X - distanta * a, p.Y - distanta * b};
}

double DistantaPunctEcuatie(const TKSPointD& p, const TEcuatieDreapta& d) {
    double n = std::hypot(d.a, d.b);
    return n > 0 ? std::abs(d.a * p.X + d.b * p.Y + d.c) / n : 0;
}

double DistantaPunctDreapta(const TKSPointD& p, const TKSPointD& a, const TKSPointD& b) {
    return std::abs(DistantaCuSemnPunctDreapta(p, a, b));
}

double DistantaCuSemnPunctDreapta(const TKSPointD& p, const TKSPointD& a, const TKSPointD& b) {
    double L = DistantaPuncte(a, b);
    // Without a direction there is no side, so this distance is never negative.
    if (!(L > 0)) return DistantaPuncte(p, a);
    // The cross product over the length. From (0, 0) to (100, 0), the point (50, 20) gives 2000 /
    // 100 = 20: below the line as seen, so positive.
    return ((b.X - a.X) * (p.Y - a.Y) - (b.Y - a.Y) * (p.X - a.X)) / L;
}

bool PuncteDeAceeasiParteAEcuatiei(const TEcuatieDreapta& d, const TKSPointD& p, const TKSPointD& q) {
    // Measured against the size of its terms, so that it holds for lines through the origin too.
    auto latura = [&](const TKSPointD& r) {
        double x = d.a * r.X, y = d.b * r.Y, v = x + y + d.c;
        // Values within rounding noise become exactly 0, which the return below reads as a point
        // on the line, on both sides at once.
        return std::abs(v) <= 1e-15 * std::max(1.0, std::abs(x) + std::abs(y) + std::abs(d.c)) ? 0 : v;
    };
    double vp = latura(p), vq = latura(q);
    // Only the two signs are compared, so it does not matter which way the line's normal points.
    return vp == 0 || vq == 0 || (vp > 0) == (vq > 0);
}

bool PuncteDeAceeasiParte(const TKSPointD& a, const TKSPointD& b, const TKSPointD& p, const TKSPointD& q) {
    return PuncteDeAceeasiParteAEcuatiei(EcuatieDreapta(a, b), p, q);
}

bool PuncteColiniare(const TKSPointD& p, const TKSPointD& q, const TKSPointD& r) {
    // Only the first point is measured, so the order of arguments can change the answer when q and
    // r lie close together.
    return DistantaPunctDreapta(p, q, r) <= 0.001;
}

bool PunctPeSegment(const TKSPointD& p, const TKSPointD& a, const TKSPointD& b, double toleranta) {
    // The tolerance lengthens the segment but does not widen it; the sideways limit stays that of
    // PuncteColiniare. On (0, 0)-(100, 0) with tolerance 1, (100.5, 0) is accepted and (50, 0.5)
    // is not.
    auto intre = [=](double v, double v1, double v2) {
        return v >= std::min(v1, v2) - toleranta && v <= std::max(v1, v2) + toleranta;
    };
    return PuncteColiniare(p, a, b) && intre(p.X, a.X, b.X) && intre(p.Y, a.Y, b.Y);
}

TKSPointD PunctLaDistantaDeP1(const TKSPointD& p1, const TKSPointD& p2, double d) {
    double L = DistantaPuncte(p1, p2);
    // d is not limited to the segment. From (0, 0) towards (30, 40), 10 gives (6, 8) and 100 gives
    // (60, 80), beyond p2. Tiny distances return p1 itself, without rounding.
    if (std::abs(d) < 1e-5 || !(L > 0)) return p1;
    return {p1.X + (p2.X - p1.X) / L * d, p1.Y + (p2.Y - p1.Y) / L * d};
}

std::pair<TKSPointD, TKSPointD> SegmentParalelLaDistantaInvers(const TKSPointD& p1, const TKSPointD& p2, double d) {
    double L = DistantaPuncte(p1, p2);
    if (!(L >= 1e-20)) return {p1, p2};
    // The inward unit normal times d. For (0, 0)-(100, 0) and d = 5 it is (0, 5), so both ends
    // move down as seen. Segments without length come back unchanged.
    TKSPointD n{-(p2.Y - p1.Y) / L * d, (p2.X - p1.X) / L * d};
    return {AdunaPuncte(p1, n), AdunaPuncte(p2, n)};
}

std::pair<TKSPointD, TKSPointD> SegmentParalelLaDistanta(const TKSPointD& p1, const TKSPointD& p2, double d) {
    return SegmentParalelLaDistantaInvers(p1, p2, -d);
}

TKSPointD RotestePunct(const TKSPointD& centru, const TKSPointD& punct, double radiani) {
    double dx = punct.X - centru.X, dy = punct.Y - centru.Y, c = std::cos(radiani), s = std::sin(radiani);
    // The usual rotation formula; because Y points down, positive angles turn clockwise as seen.
    return {centru.X + c * dx - s * dy, centru.Y + s * dx + c * dy};
}

TKSPointD RotestePunctPlus90(const TKSPointD& centru, const TKSPointD& punct) {
    // Swapping the differences avoids the rounding of sine and cosine: about (0, 0), the point
    // (10, 0) goes to (0, 10).
    return {centru.X - (punct.Y - centru.Y), centru.Y + (punct.X - centru.X)};
}

TKSPointD RotestePunctMinus90(const TKSPointD& centru, const TKSPointD& punct) {
    // The opposite turn: (10, 0) goes to (0, -10).
    return {centru.X + (punct.Y - centru.Y), centru.Y - (punct.X - centru.X)};
}

// Angles

double Unghi3Puncte(const TKSPointD& varf, const TKSPointD& p1, const TKSPointD& p2) {
    // An arm without length has no direction, so the angle is defined as 0.
    if (p1 == varf || p2 == varf) return 0;
    TKSPointD u = ScadePuncte(p1, varf), v = ScadePuncte(p2, varf);
    // The limit is a distance, not an angle, so short arms count as straight sooner than long
    // ones. The sign of the dot product tells whether the arms point apart (180) or the same way
    // (0).
    if (DistantaPunctDreapta(p1, varf, p2) <= 0.01) return u.X * v.X + u.Y * v.Y < 0 ? 180 : 0;
    // With the vertex at (0, 0), p1 = (0, 10) and p2 = (10, 0), this is 90 - 0 = 90. With the two
    // exchanged it is -90, which becomes 270.
    double unghi = (std::atan2(u.Y, u.X) - std::atan2(v.Y, v.X)) * InGrade;
    return unghi < 0 ? unghi + 360 : unghi;
}

double UnghiInSensulAcelorDeLaAxaX(const TKSPointD& p1, const TKSPointD& p2) {
    // The helper point to the right of p1 stands for the X axis. Because it comes second, the
    // angle counts clockwise from the axis.
    return Unghi3Puncte(p1, p2, {p1.X + 100, p1.Y});
}

double UnghiAscutitFataDeAxaX(const TKSPointD& p1, const TKSPointD& p2) {
    // A line has no direction here, so 210 becomes 30, and 150 becomes 180 - 150 = 30.
    double unghi = std::fmod(UnghiInSensulAcelorDeLaAxaX(p1, p2), 180);
    return unghi > 90 ? 180 - unghi : unghi;
}

// Two equal points have an angle of 0 to the X axis and therefore give 90 here.
double UnghiAscutitFataDeAxaY(const TKSPointD& p1, const TKSPointD& p2) { return 90 - UnghiAscutitFataDeAxaX(p1, p2); }

bool Unghi45sau90(double unghi, double toleranta) { return UnghiDintre(unghi, toleranta, {45, 90}); }
bool Unghi90sau270(double unghi, double toleranta) { return UnghiDintre(unghi, toleranta, {90, 270}); }
bool Unghi45sau90sau270(double unghi, double toleranta) { return UnghiDintre(unghi, toleranta, {45, 90, 270}); }
// Angles are not wrapped, so 0 and 360 are both listed: 359.8 with a tolerance of 0.5 matches only
// 360.
bool Unghi0sau180sau360(double unghi, double toleranta) { return UnghiDintre(unghi, toleranta, {0, 180, 360}); }

double ArcSin(double x) {
    // Rounding can push a sine slightly past 1, where std::asin gives NaN; this form gives about
    // pi / 2 instead.
    return std::abs(x * x - 1) <= 1e-10 || std::abs(x) > 1 ? x * std::numbers::pi / 2 : std::asin(x);
}

// Intersections with circles

std::optional<TPerechePuncte> IntersectieDreaptaCerc(const TEcuatieDreapta& d, const TCerc& cerc) {
    double n = std::hypot(d.a, d.b);
    if (!(n > 0) || !(cerc.Raza > 0)) return std::nullopt;
    double distanta = DistantaPunctEcuatie(cerc.Centru, d);
    // The squared half chord R² - d², written as a product to lose less to rounding. A circle
    // about (0, 0) with radius 50 and the line y = 30 give 20 * 80 = 1600, a half chord of 40 and
    // the points (-40, 30) and (40, 30).
    return PuncteleCoardei(ProiectiePunctPeDreapta(cerc.Centru, d), (cerc.Raza - distanta) * (cerc.Raza + distanta),
                           d.b / n, -d.a / n);
}

std::optional<TPerechePuncte> IntersectieCercuri(const TCerc& c1, const TCerc& c2) {
    double D = DistantaPuncte(c1.Centru, c2.Centru);
    // Circles with nearly the same centre have no usable direction between them, and D is a
    // divisor below.
    if (!(D > 1e-4) || !(c1.Raza > 0) || !(c2.Raza > 0)) return std::nullopt;
    // Two radii of 50 with centres 60 apart give a = 30 and then 20 * 80 = 1600, so the points lie
    // 40 to either side of the line of centres. With centres 120 apart, a = 60 gives -10 * 110,
    // and no crossing is found.
    double a = (D + (c1.Raza - c2.Raza) * (c1.Raza + c2.Raza) / D) / 2; // from the first centre to the common chord
    double dx = (c2.Centru.X - c1.Centru.X) / D, dy = (c2.Centru.Y - c1.Centru.Y) / D;
    return PuncteleCoardei({c1.Centru.X + a * dx, c1.Centru.Y + a * dy}, (c1.Raza - a) * (c1.Raza + a), -dy, dx);
}

std::vector<TKSPointD> IntersectieDrepteSauCercuri(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b) {
    if (!a.EsteCerc() && !b.EsteCerc()) {
        auto p = IntersectieDreptePrinPuncte(a.P1, a.P2, b.P1, b.P2);
        return p ? std::vector{*p} : std::vector<TKSPointD>();
    }
    // At least one of the two is a circle by now. The argument order does not affect the result
    // for a line and a circle, since the points come sorted.
    auto puncte = a.EsteCerc() && b.EsteCerc() ? IntersectieCercuri(a.Cerc(), b.Cerc())
                  : a.EsteCerc()               ? IntersectieDreaptaCerc(EcuatieDreapta(b.P1, b.P2), a.Cerc())
                                               : IntersectieDreaptaCerc(EcuatieDreapta(a.P1, a.P2), b.Cerc());
    if (!puncte) return {};
    // Nearly touching pairs are merged into the first point, the one with the smaller X.
    if (DistantaPuncte(puncte->first, puncte->second) < 0.01) return {puncte->first};
    return {puncte->first, puncte->second};
}

TKSPointD PunctIntersectieDreaptaSauCerc(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b,
                                         const TKSPointD& referinta) {
    auto puncte = IntersectieDrepteSauCercuri(a, b);
    // The empty point never equals anything, not even itself, so callers have to test it with
    // IsNotNaN.
    if (puncte.empty()) return TKSPointD::Gol();
    // At equal distances the first point wins, again the one with the smaller X.
    return *std::min_element(puncte.begin(), puncte.end(), [&](const TKSPointD& p, const TKSPointD& q) {
        return DistantaPuncte(p, referinta) < DistantaPuncte(q, referinta);
    });
}

TDreaptaSauCerc PuncteDinEcuatieDreapta(const TEcuatieDreapta& d) {
    // Dividing by the larger coefficient keeps steep and flat lines accurate. The line (0, -0.1,
    // 1) gives (0, 10) and (1000, 10). For a = b = 0 the Y values are NaN, so both points are
    // empty.
    if (std::abs(d.b) >= std::abs(d.a)) return {{0, d.Y(0)}, {1000, d.Y(1000)}};
    return {{d.X(0), 0}, {d.X(1000), 1000}};
}
