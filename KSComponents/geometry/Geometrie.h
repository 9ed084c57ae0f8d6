// The plane geometry of the window model: points, lines, angles, circles, arcs and polygons.
//
// Lengths are millimetres, or pixels when a drawing passes pixels. X grows to the right, Y DOWNWARDS; rings of sides
// run clockwise as seen. The inward normal of a segment P1-P2 of length L is n = (-(Y2 - Y1), X2 - X1) / L: it points
// into a clockwise ring. Rotations take radians, results that are angles are degrees. Tolerances are inclusive.
//
// An arc over a chord P1-P2 is given by its height h >= 0 and its direction: +1 when the centre lies on the side of n
// (the arc bulges outwards and runs clockwise as seen from P1 to P2), -1 when it lies on the other side. 0 is read as
// +1.
#pragma once

#include <QList>
#include <QPointF>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

struct TKSPointD { // empty when a coordinate is not a number
    double X = 0, Y = 0;

    static TKSPointD Create(double x, double y) { return {x, y}; }
    static TKSPointD Gol(); // the empty point
    void ResetToZero() { X = Y = 0; }
    bool IsZero() const { return X == 0 && Y == 0; }
    bool IsNotNaN() const { return !std::isnan(X) && !std::isnan(Y); }
    void AddPoint(const TKSPointD& p) { X += p.X, Y += p.Y; }
    void SubPoint(const TKSPointD& p) { X -= p.X, Y -= p.Y; }
    void Zoom(double zoomX, double zoomY) { X *= zoomX, Y *= zoomY; }
    bool SimilarTo(const TKSPointD& p, double toleranta) const; // |dX| and |dY| each within the tolerance
    bool operator==(const TKSPointD&) const = default;
};

// a*x + b*y + c = 0. Order files store the three numbers, so every function leaves them in one form: with
// D = X1*Y2 - X2*Y1, a = (Y1 - Y2) / D, b = (X2 - X1) / D, c = 1; for |D| < 1e-20 (the line passes through the origin)
// a = Y1 - Y2, b = X2 - X1, c = 0. Two equal points give a = b = 0: a line that meets nothing.
struct TEcuatieDreapta {
    double a = 0, b = 0, c = 0;
    double X(double y) const; // NaN when the line is horizontal
    double Y(double x) const; // NaN when the line is vertical
    bool operator==(const TEcuatieDreapta&) const = default;
};

struct TCerc {
    TKSPointD Centru;
    double Raza = 0; // 0: no circle
};

struct TDreaptaSauCerc { // the whole line through P1 and P2, or a whole circle
    TKSPointD P1, P2;
    TKSPointD PCC = {}; // the circle's centre
    double Raza = 0;    // 0 for a line

    bool EsteCerc() const { return Raza > 0; }
    void Reset() { *this = {}; }
    TCerc Cerc() const { return {PCC, Raza}; }
};

struct TLimite { // an extent; without points its minimum lies above its maximum
    double XMin = std::numeric_limits<double>::infinity(), YMin = XMin;
    double XMax = -std::numeric_limits<double>::infinity(), YMax = XMax;
    void Include(const TKSPointD& p);   // an empty point changes nothing
    void Cuprinde(const TLimite& alta); // grows to hold the other extent
};

// Points of drawings.
using TPointF = QPointF;
using TArrayOfTPointF = QList<QPointF>;
using TRecOfArrayOfTPointF = TArrayOfTPointF;

// Points

inline TKSPointD KSPointD(double x, double y) { return {x, y}; }
TKSPointD KSPointDRotunjit(double x, double y, int zecimale);
TKSPointD AdunaPuncte(const TKSPointD& p, const TKSPointD& q);
TKSPointD ScadePuncte(const TKSPointD& p, const TKSPointD& q); // p - q
TKSPointD MijloculSegmentului(const TKSPointD& p1, const TKSPointD& p2);
double DistantaPuncte(const TKSPointD& p1, const TKSPointD& p2);
double Distanta(double x1, double y1, double x2, double y2);
double HypotSigur(double a, double b);

// Lines

TEcuatieDreapta EcuatieDreapta(const TKSPointD& p1, const TKSPointD& p2);
TEcuatieDreapta EcuatieDreapta(double x1, double y1, double x2, double y2);
TEcuatieDreapta EcuatiePerpendicularaInP1(const TKSPointD& p1, const TKSPointD& p2); // through p1
TEcuatieDreapta EcuatieParalelaPrinPunct(const TKSPointD& p, const TEcuatieDreapta& d);
TEcuatieDreapta DreaptaDeplasataPeX(const TEcuatieDreapta& dreapta, double d);
TEcuatieDreapta DreaptaDeplasataPeY(const TEcuatieDreapta& dreapta, double d);
bool DrepteParalele(const TEcuatieDreapta& d1, const TEcuatieDreapta& d2); // the sine between them is below 1e-8

// The crossing. Where (0, 0) has to stand for none, ask value_or({}).
std::optional<TKSPointD> IntersectieDrepte(const TEcuatieDreapta& d1, const TEcuatieDreapta& d2);
std::optional<TKSPointD> IntersectieDreptePrinPuncte(const TKSPointD& a1, const TKSPointD& a2, const TKSPointD& b1,
                                                     const TKSPointD& b2);

TKSPointD ProiectiePunctPeDreapta(const TKSPointD& p, const TEcuatieDreapta& d); // p itself when a = b = 0
double DistantaPunctEcuatie(const TKSPointD& p, const TEcuatieDreapta& d);       // 0 when a = b = 0
double DistantaPunctDreapta(const TKSPointD& p, const TKSPointD& a,
                            const TKSPointD& b); // the infinite line; to a when a = b
double DistantaCuSemnPunctDreapta(const TKSPointD& p, const TKSPointD& a,
                                  const TKSPointD& b); // positive on the side of n

// A point on the line is on both sides.
bool PuncteDeAceeasiParteAEcuatiei(const TEcuatieDreapta& d, const TKSPointD& p, const TKSPointD& q);
bool PuncteDeAceeasiParte(const TKSPointD& a, const TKSPointD& b, const TKSPointD& p, const TKSPointD& q);

bool PuncteColiniare(const TKSPointD& p, const TKSPointD& q, const TKSPointD& r); // p within 0.001 of the line q-r
bool PunctPeSegment(const TKSPointD& p, const TKSPointD& a, const TKSPointD& b, double toleranta);
TKSPointD PunctLaDistantaDeP1(const TKSPointD& p1, const TKSPointD& p2, double d); // towards p2, negative: away from it

// Both ends moved perpendicular to the segment: Invers inwards (+n) for a positive d, the other outwards.
std::pair<TKSPointD, TKSPointD> SegmentParalelLaDistantaInvers(const TKSPointD& p1, const TKSPointD& p2, double d);
std::pair<TKSPointD, TKSPointD> SegmentParalelLaDistanta(const TKSPointD& p1, const TKSPointD& p2, double d);

TKSPointD RotestePunct(const TKSPointD& centru, const TKSPointD& punct, double radiani); // clockwise as seen
TKSPointD RotestePunctPlus90(const TKSPointD& centru, const TKSPointD& punct);           // exact quarter turns
TKSPointD RotestePunctMinus90(const TKSPointD& centru, const TKSPointD& punct);

// Angles, in degrees

// From the direction of p1 to that of p2, COUNTER-CLOCKWISE as seen, 0 up to 360; the vertex comes first. In a
// clockwise ring with the previous corner as p1 and the next as p2 it is the interior angle. When the three points lie
// within 0.01 of one line: 180 with the vertex between the two others, else 0.
// A clockwise sweep from A to B about C is Unghi3Puncte(C, B, A).
double Unghi3Puncte(const TKSPointD& varf, const TKSPointD& p1, const TKSPointD& p2);
double UnghiInSensulAcelorDeLaAxaX(const TKSPointD& p1, const TKSPointD& p2); // 0 to the right, 90 down
double UnghiAscutitFataDeAxaX(const TKSPointD& p1, const TKSPointD& p2);      // 0 to 90
double UnghiAscutitFataDeAxaY(const TKSPointD& p1, const TKSPointD& p2);

// The angle equals one of the values in the name. The tolerance must be below 15: exchanged arguments would compile
// too.
bool Unghi45sau90(double unghi, double toleranta);
bool Unghi90sau270(double unghi, double toleranta);
bool Unghi45sau90sau270(double unghi, double toleranta);
bool Unghi0sau180sau360(double unghi, double toleranta);

inline double InRadiani(double grade) { return grade * std::numbers::pi / 180; }
double ArcSin(double x); // radians; beyond -1 and 1, and within 1e-10 of them, x * pi / 2

// Arcs: h height, c chord, R radius

double RazaDinSageata(double h, double c);               // 0 for h below 1e-10
double SageataDinRaza(bool arcLung, double R, double c); // 0 when no such arc spans the chord
double SageataDinRazaPuncte(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& centru, int dirBolta, double R);
TKSPointD CentruArc(const TKSPointD& p1, const TKSPointD& p2, int dirBolta, double h); // p1 for a chord below 1e-5
// The height of an arc whose ends may lie beside its circle. It then keeps the middle point that it has on the circle.
double SageataPesteCapete(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& centru, int dirBolta, double R);
bool CapetePeCerc(const TKSPointD& p1, const TKSPointD& p2, const TCerc& cerc); // both within 0.01
double LungimeArc(double c, double h);      // the long arc when h is above the radius
double LungimeArcScurt(double c, double R); // the shorter arc of that radius; the chord for a radius of 0
double LungimeArcDinUnghi(double grade, double R);
double SuprafataSegmentCerc(double h, double c);                 // between arc and chord
double SuprafataPoligonMP(const std::vector<TKSPointD>& puncte); // square metres from millimetres
TKSPointD PunctPeCercLaDistanta(const TKSPointD& p, const TKSPointD& centru,
                                double lungime); // p moved along its circle

// A point on the tangent at p, in the direction in which an arc about that centre leaves p.
TKSPointD PunctPeTangenta(const TKSPointD& p, const TKSPointD& centru, bool inSensulAcelor);

// The direction of p lies in the sector swept from start to end, clockwise for direction +1, ends included.
bool PunctInSectorulArcului(const TKSPointD& start, const TKSPointD& end, const TKSPointD& centru, int dirBolta,
                            const TKSPointD& p);
TLimite LimiteArc(const TKSPointD& start, const TKSPointD& end, const TKSPointD& centru, double R, int dirBolta);

// Intersections. Two results come ordered by X, then by Y; a touching pair gives the same point twice.

using TPerechePuncte = std::pair<TKSPointD, TKSPointD>;
std::optional<TPerechePuncte> IntersectieDreaptaCerc(const TEcuatieDreapta& d, const TCerc& cerc);
std::optional<TPerechePuncte> IntersectieCercuri(const TCerc& c1, const TCerc& c2);

// 0, 1 or 2 points; two closer than 0.01 count once.
std::vector<TKSPointD> IntersectieDrepteSauCercuri(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b);
// The one nearer to the reference point; the empty point when there is none.
TKSPointD PunctIntersectieDreaptaSauCerc(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b,
                                         const TKSPointD& referinta);
TDreaptaSauCerc PuncteDinEcuatieDreapta(const TEcuatieDreapta& d); // P1, P2 at 0 and 1000 of its main axis

// Arcs as points, for polygons

// Appends the start, the points between in steps of pi / R / 3 radians (at least one degree), and the end. Answers how
// many were added: 0 when R <= 0.1, never more than 361. R serves only for the step: the points keep the start's
// distance from the centre. Who closes a polygon drops the last point.
int AdaugaPuncteArc(TArrayOfTPointF& puncte, bool inSensulAcelor, double R, const TKSPointD& centru,
                    const TKSPointD& end, const TKSPointD& start);
// The same from a direction (clockwise from the X axis) over a signed sweep, positive clockwise. Here R is also the
// radius.
int PuncteArc(TArrayOfTPointF& puncte, double startGrade, double sweepGrade, double R, const TKSPointD& centru);

bool PunctInPoligon(const std::vector<TKSPointD>& poligon, const TKSPointD& p); // even-odd; the border counts as inside
