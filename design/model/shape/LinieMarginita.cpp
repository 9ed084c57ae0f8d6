#include "design/model/shape/LinieMarginita.h"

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
