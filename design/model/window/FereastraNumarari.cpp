// How many fillings, sashes, bars, arches and angled profiles one piece of a window has.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

namespace {

// Negative, so that they cannot be mistaken for the index of a ring, which starts at 0 with the
// frame.
constexpr int OriceRama = -1, OriceCercevea = -2;

// Counts mullions and transoms in the ring with that index, or in those that one of the two constants names.
int NumaraMontanti(const TFereastraUsa& fereastra, int indexRama, bool (TImpartLat::*directie)() const = nullptr) {
    int numar = 0;
    for (const TOchi* ochi : fereastra.FOchiuri) {
        if (Bandourile(ochi).empty()) continue;
        const int index = fereastra.IndexRama(ochi->RamaInCareEste());
        // With OriceCercevea every index up to 0 is passed over, so only rings from 1 up count.
        // OriceRama passes over nothing, and any other value keeps just the ring with that index.
        if (indexRama == OriceCercevea ? index <= 0 : indexRama != OriceRama && index != indexRama) continue;
        // Each bar adds 1 or 0: it must be a bar by its cutting type and, if a direction is given,
        // also pass that test.
        for (const TImpartLat& bandou : Bandourile(ochi))
            numar += fereastra.FFunctiiNV->RO_ProfilBandou(bandou.Profil.TipProfilConsDeb) &&
                     (!directie || (bandou.*directie)());
    }
    return numar;
}

template <class TTestLatura, class TTestBandou>
int NumaraProfile(const TFereastraUsa& fereastra, TTestLatura testLatura, TTestBandou testBandou) {
    // Sides are read from the rings and bars from the ochi, which are the places that hold each of
    // them.
    qsizetype numar = 0;
    for (const TRama* rama : fereastra.FRame) numar += std::ranges::count_if(Laturile(rama->FN()), testLatura);
    for (const TOchi* ochi : fereastra.FOchiuri) numar += std::ranges::count_if(Bandourile(ochi), testBandou);
    return int(numar);
}

int NumaraUmpluturi(const std::vector<TOchi*>& ochiuri, TTipGeam tip) {
    // An ochi of the right type still does not count if its filling has no size.
    return int(std::ranges::count_if(
        ochiuri, [&](TOchi* ochi) { return ochi->FTermopan.Tip == tip && ochi->EOchiCuGeamDimPeste0mm(); }));
}

} // namespace

// Looks only at whether there is a filling; NrTotalOchiFix below uses the test that also involves
// the size.
int TFereastraUsa::NrGeamuri() const { return int(std::ranges::count_if(FOchiuri, EOchiCuGeam)); }
int TFereastraUsa::NrMaxUmplutura() const { return int(OchiuriCuGeamSort().size()); }
int TFereastraUsa::NrTotalOchiFix() const {
    return int(std::ranges::count_if(FOchiuri, &TOchi::EOchiCuGeamDimPeste0mm));
}
int TFereastraUsa::NrTotalTermopane() const { return NumaraUmpluturi(FOchiuri, TTipGeam::Termopan); }
int TFereastraUsa::NrTotalPaneluri() const { return NumaraUmpluturi(FOchiuri, TTipGeam::Panel); }

// One ring is the frame. The lower limit keeps a window without rings at 0 instead of -1.
int TFereastraUsa::NrCercevele() const { return std::max(NrTotalRame() - 1, 0); }

int TFereastraUsa::NrCerceveleActive() const {
    return int(
        std::ranges::count_if(Cercevele(), [](const TRama* cercevea) { return cercevea->FParinteOchi->FActiv; }));
}

// Any negative index becomes -1 and means all rings. Without the limit, -2 would reach
// NumaraMontanti as OriceCercevea and leave out the frame.
int TFereastraUsa::NrMontant(int IndexRama) const { return NumaraMontanti(*this, std::max(IndexRama, OriceRama)); }

int TFereastraUsa::NrMontantO(int IndexRama) const {
    return NumaraMontanti(*this, std::max(IndexRama, OriceRama), &TImpartLat::EsteDreaptaOrizontala);
}

int TFereastraUsa::NrMontantV(int IndexRama) const {
    return NumaraMontanti(*this, std::max(IndexRama, OriceRama), &TImpartLat::EsteDreaptaVerticala);
}

int TFereastraUsa::NrMontantInCcv() const { return NumaraMontanti(*this, OriceCercevea); }
int TFereastraUsa::NrMontantVInCcv() const {
    return NumaraMontanti(*this, OriceCercevea, &TImpartLat::EsteDreaptaVerticala);
}
int TFereastraUsa::NrMontantDiagonal() const {
    return NumaraMontanti(*this, OriceRama, &TImpartLat::EsteDreaptaDiagonala);
}

int TFereastraUsa::NrStulp() const {
    int numar = 0;
    for (TOchi* ochi : FOchiuri)
        for (const TProfil* profil : ProfileleBandourilor(ochi))
            numar += FFunctiiNV->RO_ProfilStulp(profil->TipProfilConsDeb);
    return numar;
}

int TFereastraUsa::NrBolte() const {
    int numar = 0;
    // Arches on sides are counted by ring and those on divisions by ochi; where there is no shape,
    // 0 is added.
    for (const TRama* rama : FRame) numar += rama->FN() ? rama->FN()->NrBoltePeLaturi() : 0;
    for (const TOchi* ochi : FOchiuri) numar += ochi->FFormaNereg ? ochi->FFormaNereg->NrBolteImpartiri() : 0;
    return numar;
}

int TFereastraUsa::NrProfileCurbate() const { return NumaraProfile(*this, &TLatura::AreBolta, &TImpartLat::AreBolta); }

int TFereastraUsa::NrProfileUnghi() const {
    constexpr double Toleranta = 0.1; // degrees
    return NumaraProfile(
        *this,
        [](const TLatura* latura) {
            // A side stores the angle at one end, and the other end is read from its neighbour
            // FLDr. A corner of 60 degrees therefore counts twice, once for each side that meets
            // there, but a side with two such ends counts once.
            return !Unghi45sau90(latura->FUnghi, Toleranta) || !Unghi45sau90(latura->FLDr->FUnghi, Toleranta);
        },
        [](const TImpartLat& bandou) {
            // Bars are measured against 90 or 270 degrees at both ends. With the tolerance of 0.1,
            // an end at 90.05 still passes and one at 90.2 makes the bar count.
            return !Unghi90sau270(bandou.Unghi1Bandou(), Toleranta) || !Unghi90sau270(bandou.Unghi2Bandou(), Toleranta);
        });
}
