// The selected bar of a window: finding it under the pointer, moving it, and its arch.
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

#include <numeric>

namespace {

bool AtingeBandoul(const TImpartLat& bandou, TKSPointD punct) {
    if (bandou.HBolta == 0)
        return DistantaPunctDreapta(punct, bandou.P1(), bandou.P2()) <= bandou.Profil.C_Total &&
               DistantaPuncte(punct, MijloculSegmentului(bandou.P1(), bandou.P2())) < bandou.LungAx() / 2;
    // For an arch the distance is measured to the circle, on either side of it.
    const TKSPointD centru = bandou.PCentruCerc();
    // On a nearly flat arch the radius is so large that rounding errors could exceed the width of
    // the profile, so the tolerance grows with it. For a C_Total of 40 this begins at a radius of
    // 4e13.
    const double toleranta = std::max(bandou.Profil.C_Total, bandou.RazaCerc() * 1e-12);
    return std::abs(DistantaPuncte(punct, centru) - bandou.RazaCerc()) <= toleranta &&
           PunctInSectorulArcului(bandou.P1(), bandou.P2(), centru, bandou.DirBolta, punct);
}

// Of a rectangular opening: the distance from its edge to the axis of the bar before that one.
double AxaDinainte(const TOchi& ochi, int index) {
    // Sums the parts before the given index, so index 0 gives 0, and with parts of 400, 300 and
    // 500 index 2 gives 700. The 0.0 keeps the sum in floating point.
    return std::accumulate(ochi.FDimImpartire.begin(), ochi.FDimImpartire.begin() + index, 0.0);
}

int NrBandouriDreptunghiulare(const TOchi& ochi) {
    // A split into three parts has two bars. The smaller of the two counts is taken so that an
    // index below it is valid in both lists; with no parts it is -1 and the caller's loop does not
    // run.
    return ochi.FImpartire == imNU ? 0 : std::min(int(ochi.FProfilTeuri.size()), int(ochi.FDimImpartire.size()) - 1);
}

bool AtingeBandoulDreptunghiular(TOchi& ochi, int index, TKSPointD punct) {
    constexpr double ZonaMinima = 20; // on each side of the axis
    // Thin profiles still get 20 on each side of the axis, so that they can be hit with the
    // pointer.
    const double zona = std::max(ochi.FProfilTeuri[size_t(index)].C_Total, ZonaMinima);
    // The sum up to index + 1 reaches the axis of this very bar: with parts of 400 and 300, bar 0
    // lies at 400.
    const double axa = AxaDinainte(ochi, index + 1);
    const double x = punct.X - ochi.Left(), y = punct.Y - ochi.Top();
    // Bars of a horizontal split run from side to side, so x must fall between the side profiles
    // and y near the axis. For the other split the roles are exchanged.
    if (ochi.FImpartire == imORIZONTAL)
        return ochi.FProfilSt.C_Total < x && x < ochi.FWidth - ochi.FProfilDr.C_Total && std::abs(y - axa) < zona;
    return ochi.FProfilSus.C_Total < y && y < ochi.FHeight - ochi.FProfilJos.C_Total && std::abs(x - axa) < zona;
}

int IndexBandouLaPunct(TOchi& ochi, TKSPointD punct) {
    const std::span bandouri = Bandourile(&ochi);
    const int numar = ochi.FFormaNereg ? int(bandouri.size()) : NrBandouriDreptunghiulare(ochi);
    // Where the zones of two bars overlap, the one with the lower index wins.
    for (int i = 0; i < numar; ++i)
        if (ochi.FFormaNereg ? AtingeBandoul(bandouri[size_t(i)], punct) : AtingeBandoulDreptunghiular(ochi, i, punct))
            return i;
    return -1;
}

// Returns the arch height that gives a side or a bar this radius. What is an arch already stays the longer or the
// shorter of the two arcs between its ends.
template <class TArc>
double BoltaDinRaza(const TArc& arc, int directie, double raza) {
    // A straight piece has no centre yet, so its height comes from the chord and the radius alone.
    const double bolta = arc.NuAreBolta() ? SageataDinRaza(false, raza, DistantaPuncte(arc.P1(), arc.P2()))
                                          : SageataDinRazaPuncte(arc.P1(), arc.P2(), arc.PCentruCerc(), directie, raza);
    // The height takes the sign of the direction; with direction 0 it stays as computed.
    return directie != 0 ? bolta * directie : bolta;
}

} // namespace

bool TFereastraUsa::VerificaBandouApropiat(int CoordX, int CoordY, bool Selecteaza) {
    // The old selection goes first, so a click that hits no bar leaves none selected. With
    // Selecteaza false the call only tests and changes nothing.
    if (Selecteaza) DeselecteazaBandou();
    const TKSPointD punct = PunctDinDesen(CoordX, CoordY);
    for (int i = 0; i < NrTotalOchiuri(); ++i)
        if (const int bandou = IndexBandouLaPunct(*GetOchiuri(i), punct); bandou >= 0) {
            if (Selecteaza) FStare.FBandouSelectat = {i, bandou, -1};
            return true;
        }
    return false;
}

// The selection holds only indexes, which can go stale when the openings change, so the other
// functions pass through this check before using them.
bool TFereastraUsa::BandouSelectatValid() const {
    const TOchi* ochi = GetOchiuri(BandouSelectat().IndexOchi);
    if (!ochi || BandouSelectat().IndexBandou < 0) return false;
    // An irregular window counts its bar records; a rectangular one has one bar fewer than parts.
    const int numar = FFormaNereg ? int(Bandourile(ochi).size()) : int(ochi->FDimImpartire.size()) - 1;
    return BandouSelectat().IndexBandou < numar;
}

TOchi* TFereastraUsa::OchiParinteBandouSelectat() const {
    return BandouSelectatValid() ? GetOchiuri(BandouSelectat().IndexOchi) : nullptr;
}

TImpartLat* TFereastraUsa::ImpLatSelectat() const {
    const TOchi* ochi = FFormaNereg ? OchiParinteBandouSelectat() : nullptr;
    // Points into the opening's own list, so it must not be kept across a change of that list.
    return ochi ? &Bandourile(ochi)[size_t(BandouSelectat().IndexBandou)] : nullptr;
}

TProfil TFereastraUsa::ProfilBandouSelectat() const {
    TOchi* ochi = OchiParinteBandouSelectat();
    const TProfil* profil = ochi ? ElementSau(ProfileleBandourilor(ochi), BandouSelectat().IndexBandou) : nullptr;
    // The caller gets a copy, and a default profile when no bar is selected.
    return profil ? *profil : TProfil();
}

TOchi* TFereastraUsa::OchiStBandouSelectat() const {
    return BandouSelectatValid() ? OchiStBandou(ProfilBandouSelectat().IDUnicProfil) : nullptr;
}

TOchi* TFereastraUsa::OchiDrBandouSelectat() const {
    return BandouSelectatValid() ? OchiDrBandou(ProfilBandouSelectat().IDUnicProfil) : nullptr;
}

bool TFereastraUsa::SeteazaPozitieBandouSelectat(double X, double Y) {
    TOchi* ochi = FFormaNereg ? nullptr : OchiParinteBandouSelectat();
    const int index = BandouSelectat().IndexBandou;
    // Having nothing to move counts as success; false comes only from a part that refused its new
    // size.
    if (!ochi || index >= ochi->NumarBandouri()) return true;

    // CotaVedereIntExt below depends on this flag, so it is set first.
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    // The part with the bar's index lies just before it, so resizing that part moves the bar.
    TOchi* copil = ochi->GetOchiuri(index);
    const double inceput = AxaDinainte(*ochi, index);
    // The new size is what remains between the start of that part and the target. With Top 100, a
    // first part of 400 and Y 850, bar 1 gives its part a height of 850 - 100 - 400 = 350.
    const bool mutat = ochi->FImpartire == imORIZONTAL
                           ? copil->ChangeHeight(Y - ochi->Top() - inceput)
                           : copil->ChangeWidth(CotaVedereIntExt(Width(), X) - ochi->Left() - inceput);
    if (mutat) RefaceDimensiuniAccesorii();
    return mutat;
}

// ---- Arches; a grouped bar has its group's ----

TImpartLat* TFereastraUsa::BandouSauGrupaSelectata() const {
    TImpartLat* bandou = ImpLatSelectat();
    // The result is null when the group is not found, so callers check it even for a selected bar.
    return bandou && bandou->IDGrupa > 0 ? ImpartLatGrupa(bandou->IDGrupa) : bandou;
}

double TFereastraUsa::BoltaBandouSelectat() const {
    const TImpartLat* bandou = BandouSauGrupaSelectata();
    return bandou ? bandou->HBolta : 0;
}

void TFereastraUsa::SetBoltaBandouSelectat(double v) {
    // Setting the arch of a grouped bar changes the record of the group, not that of the bar.
    if (TImpartLat* bandou = BandouSauGrupaSelectata()) bandou->SeteazaHBoltaSiDirectia(v);
}

int TFereastraUsa::DirBoltaBandouSelectat() const {
    const TImpartLat* bandou = BandouSauGrupaSelectata();
    return bandou ? bandou->DirBolta : 0;
}

double TFereastraUsa::RazaBandouSelectat() const {
    const TImpartLat* bandou = BandouSauGrupaSelectata();
    return bandou ? bandou->RazaCerc() : 0;
}

double TFereastraUsa::BoltaCompletaBandouSelectatDinRaza(double Raza) const {
    const TImpartLat* bandou = BandouSauGrupaSelectata();
    return bandou ? BoltaDinRaza(*bandou, bandou->DirBolta, Raza) : 0;
}

double TFereastraUsa::BoltaCompletaLaturaSelectataDinRaza(double Raza) const {
    const TLatura* latura = LaturaSelectata();
    return latura ? BoltaDinRaza(*latura, latura->FDirBolta, Raza) : 0;
}
