// The dimension lines of a side: lines that run inside its profile at fixed depths. Here are the points where they meet
// the lines of the neighbouring sides, and the lengths, radii and boxes that follow from those points.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ConturInterior.h"
#include "design/model/shape/Latura.h"

namespace {

TEcuatieDreapta DreaptaLaAdancimea(const TLatura& latura, double adancime) {
    const auto [p1, p2] = SegmentParalelLaDistantaInvers(latura.P1(), latura.P2(), adancime);
    return EcuatieDreapta(p1, p2);
}

TCerc CercLaAdancimea(const TLatura& latura, double adancime) {
    return {latura.PCentruCerc(), latura.RazaCerc() - adancime * latura.FDirBolta};
}

// How deep inside of the side that line of its profile runs.
double AdancimeaLiniei(const TLatura& latura, TTipCotaProfil tipCota) {
    return tipCota == cp0 ? 0 : latura.FProfil.Cota(tipCota) - latura.FAdancime;
}

std::optional<TKSPointD> CelMaiApropiat(const std::optional<TPerechePuncte>& puncte, TKSPointD colt) {
    if (!puncte) return {};
    return DistantaPuncte(puncte->first, colt) < DistantaPuncte(puncte->second, colt) ? puncte->first : puncte->second;
}

// Returns whether the lines of a straight side that runs so much deeper meet those of the arch beside it before the arch
// ends. The arch's glass line decides for all: the lines of two profiles meet on the same side of the corner.
bool AreLocPeBolta(const TLatura& dreapta, const TLatura& bolta, double diferenta) {
    const double adancime = AdancimeaLiniei(bolta, cpGeam);
    const auto puncte =
        IntersectieDreaptaCerc(DreaptaLaAdancimea(dreapta, adancime + diferenta), CercLaAdancimea(bolta, adancime));
    const auto pePeArc = [&](TKSPointD p) {
        return PunctInSectorulArcului(bolta.P1(), bolta.P2(), bolta.PCentruCerc(), bolta.FDirBolta, p);
    };
    return !puncte || pePeArc(puncte->first) || pePeArc(puncte->second);
}

// Returns where the line of a straight side and that of an arched one meet in the corner at the start of "laColt".
//
// In a flat corner, beside a profile of another width, the arch's circle may miss the line; it is then taken at that one's
// depth. Or it crosses the line on both sides of the corner: then the deeper one of the two goes on until it meets the other,
// if that is long enough, so that what lies inside of them fits both profiles.
std::optional<TKSPointD> IntersectieCuBolta(const TLatura& dreapta, double adancimeDreapta, const TLatura& bolta,
                                            double adancimeBolta, const TLatura& laColt) {
    const TEcuatieDreapta linie = DreaptaLaAdancimea(dreapta, adancimeDreapta);
    auto puncte = IntersectieDreaptaCerc(linie, CercLaAdancimea(bolta, adancimeBolta));
    if (!puncte) {
        adancimeBolta = adancimeDreapta;
        puncte = IntersectieDreaptaCerc(linie, CercLaAdancimea(bolta, adancimeBolta));
    }
    if (!puncte) return {};
    const double diferenta = adancimeDreapta - adancimeBolta;
    // The straight side, drawn on, cuts this much off the arch: in a flat corner little beside what the profiles differ by.
    const double taiat =
        bolta.RazaCerc() - std::abs(DistantaCuSemnPunctDreapta(bolta.PCentruCerc(), dreapta.P1(), dreapta.P2()));
    if (!EstePlat(laColt.UnghiCuLatSt()) || 3 * taiat > std::abs(diferenta) + 1e-9)
        return CelMaiApropiat(puncte, laColt.P1());
    const auto deLaCoarda = [&](TKSPointD p) {
        return bolta.FDirBolta * DistantaCuSemnPunctDreapta(p, bolta.P1(), bolta.P2());
    };
    const auto& [p1, p2] = *puncte;
    const bool primulPeArc = deLaCoarda(p1) < deLaCoarda(p2);
    const bool pePeArc = diferenta >= 0 && AreLocPeBolta(dreapta, bolta, diferenta);
    return primulPeArc == pePeArc ? p1 : p2;
}

// The side and the one before it are straight and lie in one line.
bool ContinuaDrept(const TLatura& latura) {
    return latura.FEsteColiniaraCuLaturaSt && latura.NuAreBolta() && latura.FLSt->NuAreBolta();
}

bool EsteColiniara(const TLatura& latura) {
    const TLatura* inainte = latura.FLSt;
    while (inainte != &latura && inainte->Length() == 0) inainte = inainte->FLSt;
    if (inainte == &latura || inainte == latura.FLDr) return false;
    if (latura.Length() == 0) return true;
    return latura.NuAreBolta() && latura.FLSt->NuAreBolta() &&
           PunctPeSegment(latura.P1(), inainte->P1(), latura.P2(), TolerantaRotunjire);
}

void ActualizeazaIndicatorii(TLatura& latura) {
    latura.FEsteColiniaraCuLaturaSt = EsteColiniara(latura);
    latura.FEsteParalelaCuLaturaSt = PunctPeSegment(latura.FLSt->P1(), latura.P1(), latura.P2(), TolerantaRotunjire);
}

// The lip line of an inactive sash that has its rebate on the false mullion moves out to that rebate.
double ReducereBuzaLaStulp(const TLatura& latura, const TLatura* laturaRamaParinte) {
    if (!laturaRamaParinte || !laturaRamaParinte->FParinteOchi || !laturaRamaParinte->FParinteOchi->Inactiv()) return 0;
    const TRama* rama = latura.FParinteOchi ? latura.FParinteOchi->RamaInCareEste() : nullptr;
    if (!rama || rama->FAreFaltSubStulp) return 0;
    const TProfil& stulp = laturaRamaParinte->FProfil;
    return latura.FFunctiiNV->RO_ProfilStulp(stulp.TipProfilConsDeb) ? stulp.CotaDeAdausDeLaFaltPeCcvLaFaltPeStulp()
                                                                     : 0;
}

double Adancime(const TLatura& latura, TTipCotaProfil tipCota, const TLatura* laturaCcv,
                const TLatura* laturaRamaParinte) {
    const double cota = AdancimeaLiniei(latura, tipCota);
    if (tipCota == cpFalt && laturaCcv) return laturaCcv->FProfil.C_LuftSupCcvTotal() + cota;
    if (tipCota == cpBuza) return cota - ReducereBuzaLaStulp(latura, laturaRamaParinte);
    return cota;
}

double AdancimeCcv(const TLatura& latura, const TLatura& laturaCcv) {
    return laturaCcv.FProfil.C_LuftSupCcvTotal() + latura.FProfil.C_Luft - laturaCcv.FProfil.C_Buza;
}

const TLatura* Inainte(const TLatura* latura) { return latura ? latura->FLSt : nullptr; }
const TLatura* Dupa(const TLatura* latura) { return latura ? latura->FLDr : nullptr; }

// The neighbour's line runs at another depth and has moved an end of the arch's line off its circle. The ends of the
// rebate line and of the lip line hold the clearances of a sash besides, of which the circle knows nothing.
bool EsteMutataDePeCerc(const TLatura& latura, TTipCotaProfil tipCota) {
    return (tipCota == cpInt || tipCota == cpGeam || tipCota == cpTotal) &&
           !CapetePeCerc(latura.P1C(tipCota), latura.P2C(tipCota), {latura.PCentruCerc(), latura.RazaCercC(tipCota)});
}

double ScurtareDesen(double cotaImbinare, double unghi) {
    const double sinus = std::sin(InRadiani(unghi));
    return std::abs(sinus) <= 0.000001 ? 100000 : cotaImbinare / sinus;
}

} // namespace

// ---- Computing the points ----

TKSPointD TLatura::CalculeazaPunctInterior(double d0, double dSt) const {
    if (ContinuaDrept(*this)) return SpreInterior(PLaDistDeP1(FProfil.CotaImbSt), d0);

    std::optional<TKSPointD> punct;
    if (AreBolta() && FLSt->AreBolta()) {
        punct = CelMaiApropiat(IntersectieCercuri(CercLaAdancimea(*this, d0), CercLaAdancimea(*FLSt, dSt)), P1());
        // Two circles that nearly coincide may cross anywhere.
        const double laColt = std::max(std::abs(d0), std::abs(dSt)) / std::sin(InRadiani(UnghiCuLatSt() / 2));
        if (punct && DistantaPuncte(*punct, P1()) > 2 * laColt) punct.reset();
    } else if (AreBolta())
        punct = IntersectieCuBolta(*FLSt, dSt, *this, d0, *this);
    else if (FLSt->AreBolta())
        punct = IntersectieCuBolta(*this, d0, *FLSt, dSt, *this);
    else
        punct = IntersectieDrepte(DreaptaLaAdancimea(*this, d0), DreaptaLaAdancimea(*FLSt, dSt));
    if (punct) return *punct;

    // Lines that do not meet: the corner moves square to this side. On two arches that run on into each other it lies
    // between their lines, so that it is the same corner from either side.
    if (!AreBolta()) return SpreInterior(P1(), d0);
    return PunctLaDistantaDeP1(P1(), PCentruCerc(), FDirBolta * (FLSt->AreBolta() ? (d0 + dSt) / 2 : d0));
}

TKSPointD TLatura::CalculeazaPunctInterior2(double d0, double dDr) const {
    if (ContinuaDrept(*FLDr)) return SpreInterior(PunctLaDistantaDeP1(P2(), P1(), FProfil.CotaImbDr), d0);
    return FLDr->CalculeazaPunctInterior(dDr, d0);
}

void TLatura::CalculeazaPunctInteriorTipCota(TTipCotaProfil TipCota, const TLatura* LCcv, const TLatura* LRamaParinte) {
    SetP1C(TipCota, CalculeazaPunctInterior(Adancime(*this, TipCota, LCcv, LRamaParinte),
                                            Adancime(*FLSt, TipCota, Inainte(LCcv), Inainte(LRamaParinte))));
}

void TLatura::CalculeazaPunctInterior2TipCota(TTipCotaProfil TipCota, const TLatura* LCcv,
                                              const TLatura* LRamaParinte) {
    SetP2C(TipCota, CalculeazaPunctInterior2(Adancime(*this, TipCota, LCcv, LRamaParinte),
                                             Adancime(*FLDr, TipCota, Dupa(LCcv), Dupa(LRamaParinte))));
}

void TLatura::CalculeazaPuncteInterioare(const TLatura* LCcv, const TLatura* LRamaParinte) {
    ActualizeazaIndicatorii(*this);
    ActualizeazaIndicatorii(*FLDr);
    for (TTipCotaProfil tipCota : {cpTotal, cpInt, cpGeam, cpBuza, cpFalt}) {
        CalculeazaPunctInteriorTipCota(tipCota, LCcv, LRamaParinte);
        CalculeazaPunctInterior2TipCota(tipCota, LCcv, LRamaParinte);
    }
    FUnghi = UnghiCuLatSt();
    CalculeazaInceputulDesenat();
    CalculeazaSfarsitulDesenat();
}

void TLatura::CalculeazaInceputulDesenat() {
    TKSPointD exterior = P1(), interior = P1C(cpTotal);
    if (FProfil.UnghiIntregSt && ContinuaDrept(*this)) {
        exterior = PLaDistDeP1(FProfil.CotaImbStDesen);
        interior = SpreInterior(exterior, FProfil.C_Total);
    } else if (FProfil.UnghiIntregSt) {
        exterior = CalculeazaPunctInterior(0, FProfil.CotaImbStDesen);
        interior = CalculeazaPunctInterior(FProfil.C_Total, FProfil.CotaImbStDesen);
    }
    FLinieDesen.first = exterior;
    FLinieDesenTotal.first = interior;
}

void TLatura::CalculeazaSfarsitulDesenat() {
    TKSPointD exterior = P2(), interior;
    if (!FProfil.UnghiIntregDr) {
        FLDr->CalculeazaPunctInteriorTipCota(cpTotal, nullptr, nullptr);
        interior = FLDr->P1C(cpTotal);
    } else if (ContinuaDrept(*FLDr)) {
        exterior = PunctLaDistantaDeP1(P2(), P1(), FProfil.CotaImbDrDesen);
        interior = SpreInterior(exterior, FProfil.C_Total);
    } else {
        exterior = FLDr->CalculeazaPunctInterior(FProfil.CotaImbDrDesen, 0);
        interior = FLDr->CalculeazaPunctInterior(FProfil.CotaImbDrDesen, FProfil.C_Total);
    }
    FLinieDesen.second = exterior;
    FLinieDesenTotal.second = interior;
}

void TLatura::CalculeazaPunctInteriorCcv_DeLaCotaInt(const TLatura* LCcv) {
    FLinieCcv.first = CalculeazaPunctInterior(AdancimeCcv(*this, *LCcv), AdancimeCcv(*FLSt, *LCcv->FLSt));
}

void TLatura::CalculeazaPunctInterior2Ccv_DeLaCotaInt(const TLatura* LCcv) {
    FLinieCcv.second = FLDr->CalculeazaPunctInterior(AdancimeCcv(*FLDr, *LCcv->FLDr), AdancimeCcv(*this, *LCcv));
}

double TLatura::HBoltaCcv_DeLaCotaInt(const TLatura* LCcv) const {
    if (!AreBolta()) return 0;
    return SageataPesteCapete(LCcv->P1(), LCcv->P2(), PCentruCerc(), FDirBolta, RazaCcv_DeLaCotaInt(LCcv));
}

double TLatura::RazaCcv_DeLaCotaInt(const TLatura* LCcv) const {
    return CercLaAdancimea(*this, AdancimeCcv(*this, *LCcv)).Raza;
}

// ---- Reading them ----

TKSPointD TLatura::P1CColiniar(TTipCotaProfil TipCota) const { return SpreInterior(P1(), FProfil.Cota(TipCota)); }
TKSPointD TLatura::P2CColiniar(TTipCotaProfil TipCota) const { return SpreInterior(P2(), FProfil.Cota(TipCota)); }

TKSPointD TLatura::P1CDesen(TTipCotaProfil TipCota) const {
    return PunctLaDistantaDeP1(P1C(TipCota), P2C(TipCota), ScurtareDesen(FProfil.CotaImbStDesen, FUnghi));
}

TKSPointD TLatura::P2CDesen(TTipCotaProfil TipCota) const {
    return PunctLaDistantaDeP1(P2C(TipCota), P1C(TipCota), ScurtareDesen(FProfil.CotaImbDrDesen, FLDr->FUnghi));
}

TEcuatieDreapta TLatura::EcuatieDr(TTipCotaProfil TipCota) const { return EcuatieDreapta(P1C(TipCota), P2C(TipCota)); }
double TLatura::LengthC(TTipCotaProfil TipCota) const { return DistantaPuncte(P1C(TipCota), P2C(TipCota)); }
double TLatura::CoardaCerc(TTipCotaProfil TipCota) const { return FHBolta == 0 ? 0 : LengthC(TipCota); }

double TLatura::RazaCercC(TTipCotaProfil TipCota) const {
    if (!AreBolta()) return 0;
    return std::max(RazaCerc() - AdancimeaLiniei(*this, TipCota) * FDirBolta, 0.0);
}

double TLatura::HBoltaC(TTipCotaProfil TipCota) const {
    if (!AreBolta()) return 0;
    if (EsteMutataDePeCerc(*this, TipCota))
        return SageataPesteCapete(P1C(TipCota), P2C(TipCota), PCentruCerc(), FDirBolta, RazaCercC(TipCota));
    const double raza = RazaCerc() - AdancimeaLiniei(*this, TipCota) * FDirBolta;
    return SageataDinRaza(HBoltaMaiMareCaRaza(), raza, LengthC(TipCota));
}

double TLatura::LengthProfileC(TTipCotaProfil TipCota) const {
    return AreBolta() ? LungimeArcScurt(LengthC(TipCota), RazaCercC(TipCota)) : LengthC(TipCota);
}

double TLatura::LengthC_Buza() const { return DistantaPuncte(P1C(cpBuza), FLDr->P1C(cpBuza)); }
double TLatura::LengthC_Falt() const { return BoltaCompleta() ? LengthC(cpFalt) : LengthProfileC(cpFalt); }
double TLatura::LengthFaltC_Buza() const { return BoltaCompleta() ? LengthC(cpBuza) : LengthProfileC(cpBuza); }
double TLatura::YFaltJosPropriu() const { return std::max(P1C(cpBuza).Y, FLDr->P1C(cpBuza).Y); }

TLimite TLatura::Margini(TTipCotaProfil TipCota) const {
    const TKSPointD p1 = P1C(TipCota), p2 = P2C(TipCota);
    if (const double h = HBoltaC(TipCota); h > TolerantaMarime) {
        if (!EsteMutataDePeCerc(*this, TipCota)) return LimiteArc(p1, p2, PCentruCerc(), RazaCercC(TipCota), FDirBolta);
        return LimiteArc(p1, p2, CentruArc(p1, p2, FDirBolta, h), RazaDinSageata(h, LengthC(TipCota)), FDirBolta);
    }
    TLimite limite;
    limite.Include(p1);
    limite.Include(p2);
    return limite;
}
