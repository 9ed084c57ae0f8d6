// Computes where the axis and the faces of a bar meet the sides of the shape that it divides.
#include "design/model/opening/CapeteBandou.h"

#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/LinieMarginita.h"

#include <numbers>

namespace {

// Returns where a line of the bar ends, coming from its other end: on the profile of an outer opening's side, where that
// one reaches further than the side at "capat".
TPunctPeLatura PeProfilulExterior(const TOchi& ochi, const TPunctPeLatura& capat, TKSPointD celalalt) {
    TPunctPeLatura gasit = capat;
    double lungime = TolerantaCalcul;
    const TLinieMarginita linie = Segment(capat.Punct, celalalt);
    for (const TOchi* exterior = ochi.FParinteOchi; exterior && exterior->FFormaNereg;
         exterior = exterior->FParinteOchi)
        for (TLatura* latura : *exterior->FFormaNereg) {
            const TIntersectieLaturi taietura = IntersectieLaturiLaCota(latura, latura, cpTotal, linie);
            if (taietura.NrPuncte == 0) continue;
            const double taiat = DistantaPuncte(capat.Punct, taietura.P1.Punct),
                         ramas = DistantaPuncte(taietura.P1.Punct, celalalt);
            if (taiat <= lungime || taiat > ramas ||
                taiat + ramas > DistantaPuncte(capat.Punct, celalalt) + TolerantaCalcul)
                continue;
            lungime = taiat;
            gasit = taietura.P1;
        }
    return gasit;
}

// Returns whether a straight side lies on the way between the two points.
bool TrecPesteOLatura(const TFormaNereg& forma, TKSPointD p1, TKSPointD p2) {
    return std::ranges::any_of(forma.Laturi(), [&](const TLatura* latura) {
        return latura->NuAreBolta() && PunctPeSegment(latura->P1(), p1, p2, TolerantaRotunjire) &&
               PunctPeSegment(latura->P2(), p1, p2, TolerantaRotunjire);
    });
}

} // namespace

void TCapeteBandou::Scrie(TImpartLat& Bandou, const TPunctPeLatura& P1, const TPunctPeLatura& P2) const {
    Bandou.*X1 = P1.Punct.X;
    Bandou.*Y1 = P1.Punct.Y;
    Bandou.*Latura1 = P1.Latura;
    Bandou.*X2 = P2.Punct.X;
    Bandou.*Y2 = P2.Punct.Y;
    Bandou.*Latura2 = P2.Latura;
}

bool CalculeazaAxaBandou(TImpartLat& Bandou, TLatura* Start) {
    const TDreaptaSauCerc linie = PuncteDinEcuatieDreapta(Bandou.DreaptaImp);
    TIntersectieLaturi capete = IntersectieLaturiLaCota(Start, nullptr, cp0, linie);
    if (capete.NrPuncte < 2) return false;
    const TKSPointD directie = ScadePuncte(capete.P2.Punct, capete.P1.Punct);
    // A straight bar along the edge of a notch divides the shape beside that edge; an arched one may span it.
    for (TLatura* latura = Start->FLDr; Bandou.NuAreBolta() && latura != Start &&
                                        TrecPesteOLatura(*Start->FParinteFormaN, capete.P1.Punct, capete.P2.Punct);
         latura = latura->FLDr)
        capete = IntersectieLaturiLaCota(latura, nullptr, cp0, linie);
    const TKSPointD drum = ScadePuncte(capete.P2.Punct, capete.P1.Punct);
    if (directie.X * drum.X + directie.Y * drum.Y < 0) std::swap(capete.P1, capete.P2); // the children keep their order
    CapeteAx.Scrie(Bandou, capete.P1, capete.P2);
    Bandou.Unghi2Impartire = capete.Unghi.value_or(Bandou.Unghi2Impartire);
    return true;
}

bool CalculeazaCapeteBandou(TImpartLat& Bandou, TLatura* Start, std::initializer_list<TCapeteBandou> Grupe) {
    for (const TCapeteBandou& grupa : Grupe) {
        const auto capete = CapeteleFetei(Bandou, grupa.Fata, grupa.CotaBandou, Start, grupa.CotaLaturi);
        if (!capete) return false;
        grupa.Scrie(Bandou, capete->first, capete->second);
    }
    return true;
}

TEcuatieDreapta DreaptaLaUnghiDeLatura(const TLatura& Latura, double Distanta, double Unghi) {
    const TKSPointD pivot = Distanta == 0 ? Latura.P1() : PunctLaDistantaDeP1(Latura.P1(), Latura.P2(), Distanta);
    const TKSPointD capat = Distanta == 0 ? Latura.P2() : Latura.P1();
    return EcuatieDreapta(pivot, RotestePunct(pivot, capat, Unghi * std::numbers::pi / 180));
}

TImpartLat BandouDeTaiat(const TOchi& Ochi, const TImpartLat& Bandou) {
    TImpartLat taiat = Bandou;
    if (Bandou.AreBolta() || Ochi.FFunctiiNV->RO_ProfilStulp(Bandou.Profil.TipProfilConsDeb)) return taiat;
    for (const TCapeteBandou& linie : {CapeteStTotal, CapeteDrTotal, CapeteAxTotal}) {
        const TPunctPeLatura capat1 = linie.Capat1(Bandou), capat2 = linie.Capat2(Bandou);
        linie.Scrie(taiat, PeProfilulExterior(Ochi, capat1, capat2.Punct),
                    PeProfilulExterior(Ochi, capat2, capat1.Punct));
    }
    if (taiat.LatInt1T != Bandou.LatInt1T) taiat.LatInt1 = taiat.LatInt1T;
    if (taiat.LatInt2T != Bandou.LatInt2T) taiat.LatInt2 = taiat.LatInt2T;
    return taiat;
}
