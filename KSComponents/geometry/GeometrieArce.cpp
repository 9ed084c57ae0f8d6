// Arcs over chords: their sizes, their points, and areas of polygons.
#include "KSComponents/geometry/Geometrie.h"

#include <algorithm>
#include <numbers>

using std::numbers::pi;

double RazaDinSageata(double h, double c) { return h >= 1e-10 ? c * c / (8 * h) + h / 2 : 0; }

double SageataDinRaza(bool arcLung, double R, double c) {
    if (std::abs(2 * R - c) <= 0.01) return R;
    if (!(2 * R > c)) return 0;
    double panaLaCoarda = std::sqrt((R - c / 2) * (R + c / 2));
    return arcLung ? R + panaLaCoarda : R - panaLaCoarda;
}

double SageataDinRazaPuncte(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& centru, int dirBolta, double R) {
    double spreCentru = DistantaCuSemnPunctDreapta(centru, p1, p2);
    return SageataDinRaza(dirBolta < 0 ? spreCentru > 0 : spreCentru < 0, R, DistantaPuncte(p1, p2));
}

TKSPointD CentruArc(const TKSPointD& p1, const TKSPointD& p2, int dirBolta, double h) {
    double c = DistantaPuncte(p1, p2);
    if (!(c >= 1e-5)) return p1;
    double d = RazaDinSageata(h, c) - h;
    auto [q1, q2] = SegmentParalelLaDistantaInvers(p1, p2, dirBolta < 0 ? -d : d);
    return MijloculSegmentului(q1, q2);
}

bool CapetePeCerc(const TKSPointD& p1, const TKSPointD& p2, const TCerc& cerc) {
    const auto peCerc = [&](const TKSPointD& p) {
        return std::abs(DistantaPuncte(p, cerc.Centru) - cerc.Raza) <= 0.01;
    };
    return peCerc(p1) && peCerc(p2);
}

double SageataPesteCapete(const TKSPointD& p1, const TKSPointD& p2, const TKSPointD& centru, int dirBolta, double R) {
    const int sens = dirBolta < 0 ? -1 : 1;
    if (!(R > 0) || CapetePeCerc(p1, p2, {centru, R})) {
        // The chords near the middle of a circle are equally long, within a hundredth, though they lie millimetres apart.
        const bool caUnDiametru = R > 0 && std::abs(2 * R - DistantaPuncte(p1, p2)) <= 0.01;
        const double spreCentru = caUnDiametru ? sens * DistantaCuSemnPunctDreapta(centru, p1, p2) : 0;
        return std::abs(spreCentru) > 0.01 ? R - spreCentru : SageataDinRazaPuncte(p1, p2, centru, dirBolta, R);
    }
    const double parcurs = sens > 0 ? Unghi3Puncte(centru, p2, p1) : Unghi3Puncte(centru, p1, p2);
    const TKSPointD mijloc = RotestePunct(centru, PunctLaDistantaDeP1(centru, p1, R), sens * InRadiani(parcurs / 2));
    return std::max(-sens * DistantaCuSemnPunctDreapta(mijloc, p1, p2), 0.0);
}

double LungimeArc(double c, double h) {
    h = std::abs(h);
    if (!(h > 0.1)) return c;
    double R = RazaDinSageata(h, c), arcScurt = 2 * R * ArcSin(c / (2 * R));
    return h > R ? 2 * pi * R - arcScurt : arcScurt;
}

double LungimeArcDinUnghi(double grade, double R) { return grade * pi / 180 * R; }

double SuprafataSegmentCerc(double h, double c) {
    if (!(h >= 1e-10)) return 0;
    double R = RazaDinSageata(h, c);
    return R * R * std::acos(std::clamp((R - h) / R, -1.0, 1.0)) - (R - h) * std::sqrt(std::max(0.0, (2 * R - h) * h));
}

double SuprafataPoligonMP(const std::vector<TKSPointD>& puncte) {
    if (puncte.size() < 3) return 0;
    double suma = 0;
    for (size_t i = 2; i < puncte.size(); ++i) { // triangles from the first point
        TKSPointD u = ScadePuncte(puncte[i - 1], puncte[0]), v = ScadePuncte(puncte[i], puncte[0]);
        suma += u.X * v.Y - v.X * u.Y;
    }
    return std::abs(suma) / 2 / 1e6;
}

TKSPointD PunctPeCercLaDistanta(const TKSPointD& p, const TKSPointD& centru, double lungime) {
    double R = DistantaPuncte(p, centru);
    return R > 0 ? RotestePunct(centru, p, lungime / R) : p;
}

double LungimeArcScurt(double c, double R) { return R > 0 ? 2 * R * ArcSin(c / (2 * R)) : c; }

TKSPointD PunctPeTangenta(const TKSPointD& p, const TKSPointD& centru, bool inSensulAcelor) {
    return inSensulAcelor ? RotestePunctMinus90(p, centru) : RotestePunctPlus90(p, centru);
}

bool PunctInSectorulArcului(const TKSPointD& start, const TKSPointD& end, const TKSPointD& centru, int dirBolta,
                            const TKSPointD& p) {
    constexpr double Toleranta = 1e-6; // radians: a thousandth of a millimetre on a radius of one metre
    auto directia = [&](const TKSPointD& q) { return std::atan2(q.Y - centru.Y, q.X - centru.X); };
    auto parcurs = [&](const TKSPointD& q) { // the turn from the start to q in the arc's sense, 0 up to 2 pi
        double t = directia(q) - directia(start);
        if (dirBolta < 0) t = -t;
        return t < 0 ? t + 2 * pi : t;
    };
    double t = parcurs(p), arc = parcurs(end);
    if (arc >= 2 * pi - Toleranta) arc = 0; // both ends in one place, parted by rounding
    return t <= arc + Toleranta || t >= 2 * pi - Toleranta;
}

TLimite LimiteArc(const TKSPointD& start, const TKSPointD& end, const TKSPointD& centru, double R, int dirBolta) {
    TLimite limite;
    limite.Include(start);
    limite.Include(end);
    for (TKSPointD extrem : {TKSPointD{centru.X - R, centru.Y}, TKSPointD{centru.X + R, centru.Y},
                             TKSPointD{centru.X, centru.Y - R}, TKSPointD{centru.X, centru.Y + R}})
        if (PunctInSectorulArcului(start, end, centru, dirBolta, extrem)) limite.Include(extrem);
    return limite;
}

// Arcs as points

namespace {

// The start, the start turned by whole steps below the sweep, the end.
int AdaugaPuncte(TArrayOfTPointF& puncte, const TKSPointD& centru, const TKSPointD& start, const TKSPointD& end,
                 double parcurs, bool inSensulAcelor, double R) {
    auto adauga = [&](const TKSPointD& p) { puncte.append({std::isnan(p.X) ? 0 : p.X, std::isnan(p.Y) ? 0 : p.Y}); };
    auto inainte = puncte.size();
    double pas = std::max(pi / R / 3, pi / 180);
    adauga(start);
    for (int i = 1; i * pas < parcurs - 1e-9; ++i)
        adauga(RotestePunct(centru, start, inSensulAcelor ? i * pas : -i * pas));
    adauga(end);
    return int(puncte.size() - inainte);
}

} // namespace

int AdaugaPuncteArc(TArrayOfTPointF& puncte, bool inSensulAcelor, double R, const TKSPointD& centru,
                    const TKSPointD& end, const TKSPointD& start) {
    if (!(R > 0.1)) return 0;
    double unghi = inSensulAcelor ? Unghi3Puncte(centru, end, start) : Unghi3Puncte(centru, start, end);
    return AdaugaPuncte(puncte, centru, start, end, unghi * pi / 180, inSensulAcelor, R);
}

int PuncteArc(TArrayOfTPointF& puncte, double startGrade, double sweepGrade, double R, const TKSPointD& centru) {
    if (!(R > 0.1) || !std::isfinite(startGrade) || !std::isfinite(sweepGrade)) return 0;
    double start = startGrade * pi / 180, parcurs = std::clamp(sweepGrade, -360.0, 360.0) * pi / 180;
    TKSPointD zero{centru.X + R, centru.Y};
    return AdaugaPuncte(puncte, centru, RotestePunct(centru, zero, start), RotestePunct(centru, zero, start + parcurs),
                        std::abs(parcurs), parcurs > 0, R);
}

bool PunctInPoligon(const std::vector<TKSPointD>& poligon, const TKSPointD& p) {
    if (poligon.size() < 3 || !p.IsNotNaN()) return false;
    bool inauntru = false;
    for (size_t i = 0, j = poligon.size() - 1; i < poligon.size(); j = i++) {
        const TKSPointD &a = poligon[j], &b = poligon[i];
        double dx = b.X - a.X, dy = b.Y - a.Y, L2 = dx * dx + dy * dy;
        double t = L2 > 0 ? std::clamp(((p.X - a.X) * dx + (p.Y - a.Y) * dy) / L2, 0.0, 1.0) : 0;
        if (Distanta(p.X, p.Y, a.X + t * dx, a.Y + t * dy) <= 1e-6) return true; // on the border
        if ((a.Y > p.Y) != (b.Y > p.Y) && p.X < a.X + (p.Y - a.Y) / dy * dx) inauntru = !inauntru;
    }
    return inauntru;
}
