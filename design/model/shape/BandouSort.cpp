// A bar as the window's sorted list sees it: its neighbours, and its place beside other bars.
#include "design/model/shape/BandouSort.h"

#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"

namespace {

// The larger value counts as coming first: 500 against 300 gives -1, 300 against 500 gives 1.
int MaiMareInainte(double aceasta, double cealalta) {
    if (std::abs(aceasta - cealalta) <= TolerantaAsezare) return 0;
    return aceasta > cealalta ? -1 : 1;
}

// Null for an opening that is missing or has no shape, so Latura1 and Latura2 pass the gap on.
TLatura* PrimaLatura(const TOchi* ochi) { return ochi && ochi->FFormaNereg ? ochi->FFormaNereg->FLatura : nullptr; }

} // namespace

// This getter and those after it go straight through PImpLat or Ochi, so both must be set: none
// may be called after Clear().
int TBandouSort::IDUnicProfil() const { return PImpLat->Profil.IDUnicProfil; }
TKSPointD TBandouSort::CentruBnd() const { return MijloculSegmentului(PImpLat->P1(), PImpLat->P2()); }
double TBandouSort::Left() const { return PImpLat->Left(); }
double TBandouSort::Top() const { return PImpLat->Top(); }
TOchi* TBandouSort::Ochi1() const { return Ochi->GetOchiuri(IndexBnd); }
TOchi* TBandouSort::Ochi2() const { return Ochi->GetOchiuri(IndexBnd + 1); }
TLatura* TBandouSort::Latura1() const { return PrimaLatura(Ochi1()); }
TLatura* TBandouSort::Latura2() const { return PrimaLatura(Ochi2()); }
TRama* TBandouSort::RamaInCareEste() const { return Ochi->RamaInCareEste(); }

TRama* TBandouSort::CcvInactivaOricare() const {
    // Ochi1 is asked first and wins when both sashes are inactive.
    for (const TOchi* vecin : {Ochi1(), Ochi2()})
        if (vecin && vecin->FRama && vecin->Inactiv()) return vecin->FRama.get();
    return Ochi1() ? Ochi1()->FRama.get() : nullptr;
}

// With the other bar's right edge at 500, a left edge at 499.5 counts as wholly to the right,
// since 499 < 499.5; one at 499 does not.
bool TBandouSort::CompletInDrFataDe(const TBandouSort& Other) const { return Other.PImpLat->Right() - 1 < Left(); }
bool TBandouSort::CompletInJosFataDe(const TBandouSort& Other) const { return Other.PImpLat->Bottom() - 1 < Top(); }
int TBandouSort::MaiInDrFataDe(const TBandouSort& Other) const {
    return MaiMareInainte(CentruBnd().X, Other.CentruBnd().X);
}
int TBandouSort::MaiInJosFataDe(const TBandouSort& Other) const {
    return MaiMareInainte(CentruBnd().Y, Other.CentruBnd().Y);
}

// Middles 300 apart in X and 200 in Y give true; equal distances give false.
bool TBandouSort::DifCentruMaiMarePeX(const TBandouSort& Other) const {
    const TKSPointD diferenta = ScadePuncte(CentruBnd(), Other.CentruBnd());
    return std::abs(diferenta.Y) < std::abs(diferenta.X);
}
