/*
 * Measures and crosses stretches of straight lines and arcs. Segment and the two IntreCapete build
 * such a stretch; Loc and PunctLaLoc turn a point into a fraction of it and back, and for arcs
 * both rest on the same angle helper. SeTaie crosses the unbounded lines first and then lets
 * ArePunctul drop the points outside either stretch. No state is kept between calls.
 */
#include "design/model/shape/LinieMarginita.h"

#include "design/model/IntersectiiLaturi.h"
#include "design/model/shape/ImpartLat.h"

namespace {

// Returns the angle over which an arc runs from its first end to that point, 0 up to 360.
double UnghiDeLaInceput(const TLinieMarginita& arc, TKSPointD punct) {
    const TKSPointD& centru = arc.Linie.PCC;
    // Swapping the two points makes the angle grow from P1 along the arc for either direction.
    return arc.DirBolta < 0 ? Unghi3Puncte(centru, arc.P1, punct) : Unghi3Puncte(centru, punct, arc.P1);
}

} // namespace

TKSPointD PeLinie(const TDreaptaSauCerc& linie, TKSPointD punct) {
    return linie.EsteCerc() ? PunctLaDistantaDeP1(linie.PCC, punct, linie.Raza)
                            : ProiectiePunctPeDreapta(punct, EcuatieDreapta(linie.P1, linie.P2));
}

double InInterior(const TLatura& latura, const TDreaptaSauCerc& linie, TKSPointD punct) {
    if (latura.NuAreBolta()) return DistantaCuSemnPunctDreapta(punct, linie.P1, linie.P2);
    const double panaLaCerc = linie.Raza - DistantaPuncte(punct, linie.PCC);
    // With a negative direction the inside lies outside the circle: at radius 100, a point 90 from
    // the centre gives -10 instead of 10.
    return latura.FDirBolta < 0 ? -panaLaCerc : panaLaCerc;
}

bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa) {
    const TKSPointD directie = ScadePuncte(latura.P2(), latura.P1()), drum = ScadePuncte(panaLa, deLa);
    // Rounding may leave a side without length a tiny one.
    return directie.X * drum.X + directie.Y * drum.Y > 1e-6 * latura.Length();
}

TLinieMarginita Segment(TKSPointD p1, TKSPointD p2) { return {{p1, p2}, p1, p2}; }

TLinieMarginita IntreCapete(const TLatura& latura) {
    return {latura.DreaptaSauCerc(), latura.P1(), latura.P2(), latura.FDirBolta};
}

TLinieMarginita IntreCapete(const TImpartLat& bandou) {
    return {DreaptaSauCercBandou(dbndAx, cp0, bandou), bandou.P1(), bandou.P2(), bandou.DirBolta};
}

double Loc(const TLinieMarginita& linie, TKSPointD punct) {
    if (linie.Linie.EsteCerc()) {
        const double tot = UnghiDeLaInceput(linie, linie.P2), unghi = UnghiDeLaInceput(linie, punct);
        // Past the middle of the gap a point counts as before the first end: on an arc of 90
        // degrees the limit is 225, so 350 becomes -10 and the place -0.11.
        return (unghi > 180 + tot / 2 ? unghi - 360 : unghi) / tot;
    }
    const TKSPointD toata = ScadePuncte(linie.P2, linie.P1), drum = ScadePuncte(punct, linie.P1);
    // Projects the point on the line; the ends must differ, since their squared distance is the
    // divisor.
    return (toata.X * drum.X + toata.Y * drum.Y) / (toata.X * toata.X + toata.Y * toata.Y);
}

TKSPointD PunctLaLoc(const TLinieMarginita& linie, double loc) {
    const TKSPointD &p1 = linie.P1, &p2 = linie.P2;
    if (!linie.Linie.EsteCerc()) return {p1.X + loc * (p2.X - p1.X), p1.Y + loc * (p2.Y - p1.Y)};
    const double unghi = InRadiani(loc * UnghiDeLaInceput(linie, p2));
    return RotestePunct(linie.Linie.PCC, p1, linie.DirBolta < 0 ? -unghi : unghi);
}

bool ArePunctul(const TLinieMarginita& linie, TKSPointD punct) {
    const TKSPointD &p1 = linie.P1, &p2 = linie.P2;
    // The ends go out first, so sides that merely share a corner do not cross in SeTaie.
    if (punct.SimilarTo(p1, TolerantaMarime) || punct.SimilarTo(p2, TolerantaMarime)) return false;
    return linie.Linie.EsteCerc() ? PunctInSectorulArcului(p1, p2, linie.Linie.PCC, linie.DirBolta, punct)
                                  : PunctPeSegment(punct, p1, p2, TolerantaMarime);
}

bool SeTaie(const TLinieMarginita& a, const TLinieMarginita& b) {
    return std::ranges::any_of(IntersectieDrepteSauCercuri(a.Linie, b.Linie),
                               [&](TKSPointD p) { return ArePunctul(a, p) && ArePunctul(b, p); });
}
