#include "design/model/shape/LinieMarginita.h"

namespace {

// Returns the angle over which an arc runs from its first end to that point, 0 up to 360.
double UnghiDeLaInceput(const TDreaptaSauCerc& arc, TKSPointD punct) {
    return arc.DirBoltaFiltru < 0 ? Unghi3Puncte(arc.PCC, arc.P1Baza, punct) : Unghi3Puncte(arc.PCC, punct, arc.P1Baza);
}

} // namespace

TKSPointD PeLinie(const TDreaptaSauCerc& linie, TKSPointD punct) {
    return linie.EsteCerc() ? PunctLaDistantaDeP1(linie.PCC, punct, linie.Raza)
                            : ProiectiePunctPeDreapta(punct, EcuatieDreapta(linie.P1, linie.P2));
}

double InInterior(const TLatura& latura, const TDreaptaSauCerc& linie, TKSPointD punct) {
    if (latura.NuAreBolta()) return DistantaCuSemnPunctDreapta(punct, linie.P1, linie.P2);
    const double panaLaCerc = linie.Raza - DistantaPuncte(punct, linie.PCC);
    return latura.FDirBolta < 0 ? -panaLaCerc : panaLaCerc;
}

bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa) {
    const TKSPointD directie = ScadePuncte(latura.P2(), latura.P1()), drum = ScadePuncte(panaLa, deLa);
    // Rounding may leave a side without length a tiny one.
    return directie.X * drum.X + directie.Y * drum.Y > 1e-6 * latura.Length();
}

TDreaptaSauCerc Segment(TKSPointD p1, TKSPointD p2) { return {p1, p2, {}, 0, p1, p2}; }

TDreaptaSauCerc IntreCapete(const TLatura& latura, TDreaptaSauCerc linie, TKSPointD p1, TKSPointD p2) {
    linie.P1Baza = p1;
    linie.P2Baza = p2;
    linie.DirBoltaFiltru = latura.FDirBolta;
    return linie;
}

TDreaptaSauCerc IntreCapete(const TLatura& latura) {
    return IntreCapete(latura, latura.DreaptaSauCerc(), latura.P1(), latura.P2());
}

double Loc(const TDreaptaSauCerc& linie, TKSPointD punct) {
    if (linie.EsteCerc()) {
        const double tot = UnghiDeLaInceput(linie, linie.P2Baza), unghi = UnghiDeLaInceput(linie, punct);
        return (unghi > 180 + tot / 2 ? unghi - 360 : unghi) / tot;
    }
    const TKSPointD toata = ScadePuncte(linie.P2Baza, linie.P1Baza), drum = ScadePuncte(punct, linie.P1Baza);
    return (toata.X * drum.X + toata.Y * drum.Y) / (toata.X * toata.X + toata.Y * toata.Y);
}

TKSPointD PunctLaLoc(const TDreaptaSauCerc& linie, double loc) {
    const TKSPointD &p1 = linie.P1Baza, &p2 = linie.P2Baza;
    if (!linie.EsteCerc()) return {p1.X + loc * (p2.X - p1.X), p1.Y + loc * (p2.Y - p1.Y)};
    const double unghi = InRadiani(loc * UnghiDeLaInceput(linie, p2));
    return RotestePunct(linie.PCC, p1, linie.DirBoltaFiltru < 0 ? -unghi : unghi);
}

bool ArePunctul(const TDreaptaSauCerc& linie, TKSPointD punct) {
    const TKSPointD &p1 = linie.P1Baza, &p2 = linie.P2Baza;
    if (punct.SimilarTo(p1, 0.1) || punct.SimilarTo(p2, 0.1)) return false;
    return linie.EsteCerc() ? PunctInSectorulArcului(p1, p2, linie.PCC, linie.DirBoltaFiltru, punct)
                            : PunctPeSegment(punct, p1, p2, 0.1);
}

bool SeTaie(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b) {
    return std::ranges::any_of(IntersectieDrepteSauCercuri(a, b),
                               [&](TKSPointD p) { return ArePunctul(a, p) && ArePunctul(b, p); });
}
