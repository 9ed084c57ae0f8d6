// Where an opening lies and how large it is at each dimension line of its profiles. No size is kept from going below
// zero when the profiles are wider than the opening.
#include "design/model/opening/Ochi.h"

#include "KSComponents/text/Numere.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"

#include <algorithm>
#include <climits>

namespace {

// Width as X, height as Y, from the extent and the profiles of the four sides.
TKSPointD IntreProfile(TOchi& ochi, TTipCotaProfil cota) {
    // With a width of 1000 and side profiles of 60 and 70 at this dimension line, X is 870.
    return {ochi.FWidth - ochi.PProfilSt()->Cota(cota) - ochi.PProfilDr()->Cota(cota),
            ochi.FHeight - ochi.PProfilSus()->Cota(cota) - ochi.PProfilJos()->Cota(cota)};
}

TKSPointD MarimeLaCota(TOchi& ochi, TTipCotaProfil cota) {
    // A value that is no member of the enumeration gives a size of zero by zero.
    if (!MembruDinOrdinal<TTipCotaProfil>(cota)) return {};
    if (ochi.FFormaNereg) return ochi.FFormaNereg->DeterminaDimensiuni(cota);
    // On a rectangle the rebate is not measured from the opening's own profiles but as the lip
    // size of its sash, so without a sash it is zero.
    if (cota != cpFalt) return IntreProfile(ochi, cota);
    return ochi.FRama ? IntreProfile(*ochi.FRama->FOchi, cpBuza) : TKSPointD();
}

TKSPointD MarimeFalt(TOchi& ochi) {
    // With a sash the lip line of the sash's opening is used, for shapes too. Without one a shape
    // still has its own cpFalt size, while a rectangle gives zero.
    return ochi.FRama ? MarimeLaCota(*ochi.FRama->FOchi, cpBuza) : MarimeLaCota(ochi, cpFalt);
}

TKSPointD MarimeLumina(TOchi& ochi) { return MarimeLaCota(ochi.FRama ? *ochi.FRama->FOchi : ochi, cpTotal); }

// Both directions must exceed half a millimetre, so a strip of 900 by 0.4 counts as empty.
bool Peste0mm(TKSPointD marime) { return marime.X > 0.5 && marime.Y > 0.5; }

// An opening with a sash is not a leaf, so the glass figures below are zero for it; they are taken
// on the opening inside the sash.
bool EsteFrunza(const TOchi& ochi) { return !ochi.EOchiImpartit() && !ochi.FRama; }

// ---- Rebates in whole mm ----

TFaltCanat FaltDreptunghi(TKSPointD marime) {
    // The order is top, bottom, left, right: 800 by 1200 becomes 800, 800, 1200, 1200.
    const int latime = RotunjesteLaIntregBancar(marime.X), inaltime = RotunjesteLaIntregBancar(marime.Y);
    return {latime, latime, inaltime, inaltime};
}

// Along the lip line of its sash; without a sash between the profiles of the opening.
TFaltCanat FaltCanat(TOchi& canat) {
    if (!canat.FRama) return FaltDreptunghi(IntreProfile(canat, cpFalt));
    // On a shaped sash each side is measured by itself, so top and bottom, or left and right, may
    // differ.
    const TFormaNereg* forma = canat.FRama->FN();
    if (!forma) return FaltDreptunghi(IntreProfile(*canat.FRama->FOchi, cpBuza));
    const auto lungime = [](const TLatura* l) { return RotunjesteLaIntregBancar(l->LengthFaltC_Buza()); };
    return {lungime(forma->LaturaSus()), lungime(forma->LaturaJos()), lungime(forma->LaturaSt()),
            lungime(forma->LaturaDr())};
}

// The shortest lying side as width, the shortest upright one as height.
std::pair<int, int> LaturiMinime(const TOchi* canat) {
    // INT_MAX means that no side was found. It stays for a missing opening, for one without a
    // shape, and for a direction in which no side lies, and it reaches the result of
    // CalculeazaDimFaltMin.
    int latime = INT_MAX, inaltime = INT_MAX;
    // The shape of the sash goes before the opening's own. The choice also decides which length is
    // compared below: the lip length with a sash, the opening's own rebate length without.
    const TFormaNereg* forma = !canat ? nullptr : canat->FRama ? canat->FRama->FN() : canat->FFormaNereg.get();
    if (!forma) return {latime, inaltime};
    for (const TLatura* latura : *forma) {
        int& minim = latura->PozObligatorieProfilOV() == ppVERTICAL ? inaltime : latime;
        minim = std::min(minim,
                         RotunjesteLaIntregBancar(canat->FRama ? latura->LengthFaltC_Buza() : latura->LengthC_Falt()));
    }
    return {latime, inaltime};
}

} // namespace

double TOchi::Left() { return FFormaNereg ? FFormaNereg->Left() : FLeft; }
double TOchi::Top() { return FFormaNereg ? FFormaNereg->Top() : FTop; }

double TOchi::WidthCota(TTipCotaProfil TipCota) { return MarimeLaCota(*this, TipCota).X; }
double TOchi::HeightCota(TTipCotaProfil TipCota) { return MarimeLaCota(*this, TipCota).Y; }
double TOchi::Lumina_Width() { return MarimeLumina(*this).X; }
double TOchi::Lumina_Height() { return MarimeLumina(*this).Y; }
double TOchi::FaltWidth() { return MarimeFalt(*this).X; }
double TOchi::FaltHeight() { return MarimeFalt(*this).Y; }

// On a shape this is the length of the side itself, which can be less than the full height; a
// rectangle takes the height between its sash's lips. The next three follow the same rule.
double TOchi::FaltLengthSt() { return FFormaNereg ? FFormaNereg->LaturaSt()->LengthC(cpFalt) : FaltHeight(); }
double TOchi::FaltLengthDr() { return FFormaNereg ? FFormaNereg->LaturaDr()->LengthC(cpFalt) : FaltHeight(); }
double TOchi::FaltLengthSus() { return FFormaNereg ? FFormaNereg->LaturaSus()->LengthC(cpFalt) : FaltWidth(); }
double TOchi::FaltLengthJos() { return FFormaNereg ? FFormaNereg->LaturaJos()->LengthC(cpFalt) : FaltWidth(); }

TDimensiuniOchi TOchi::DeterminaDimensiuniCotaGeam() {
    // The glass outline is measured at cp0, with no further profile to take off; without that
    // outline the size comes from the opening's profiles at cpGeam.
    const TKSPointD marime = FFormaNC_Geam ? FFormaNC_Geam->DeterminaDimensiuni(cp0) : MarimeLaCota(*this, cpGeam);
    return {marime.X, marime.Y};
}

// A shape of two sides has no four profiles to measure between.
bool TOchi::EOchiCuLuminaPeste0mm() {
    const bool douaLaturi = FFormaNereg && FFormaNereg->EsteCuDouaLaturi();
    return Peste0mm(douaLaturi ? FFormaNereg->DeterminaDimensiuni(cpGeam) : IntreProfile(*this, cpTotal));
}

TKSPointD TOchi::CentruDeGreutate() {
    return FFormaNereg ? FFormaNereg->CentruDeGreutate() : TKSPointD{FLeft + FWidth / 2, FTop + FHeight / 2};
}

TKSPointD TOchi::CentruDeGreutateGeam() {
    return FFormaNC_Geam ? FFormaNC_Geam->CentruDeGreutate() : CentruDeGreutate();
}

TKSPointD TOchi::CentruDeGreutateLumina() {
    return FFormaNC_Total ? FFormaNC_Total->CentruDeGreutate() : CentruDeGreutate();
}

// ---- Areas ----

double TOchi::SuprafataMP() { return FFormaNereg ? FFormaNereg->SuprafataAproxMP() : FWidth * FHeight / 1e6; }

double TOchi::SuprafataMP_Geam() {
    if (!EsteFrunza(*this)) return 0;
    // Sizes are in millimetres and the result in square metres: 1000 by 1500 gives 1.5.
    return FFormaNC_Geam ? FFormaNC_Geam->SuprafataAproxMP() : GlassWidth() * GlassHeight() / 1e6;
}

double TOchi::SuprafataMP_GeamVizibil() {
    if (!EsteFrunza(*this)) return 0;
    return FFormaNC_Total ? FFormaNC_Total->SuprafataAproxMP() : Lumina_Width() * Lumina_Height() / 1e6;
}

double TOchi::PerimetruML_GeamVizibil() {
    if (!EsteFrunza(*this)) return 0;
    // Millimetres become metres: (800 + 1200) * 2 / 1000 is 4.
    return FFormaNC_Total ? FFormaNC_Total->PerimetruML() : (Lumina_Width() + Lumina_Height()) * 2 / 1000;
}

// ---- The rebate by which hardware is chosen ----

int TFaltCanat::PeLatura(TPozitieProfilSDSJ Pozitie) const {
    switch (Pozitie) {
    case ppSus: return FFB_Sus;
    case ppJos: return FFB_Jos;
    case ppSt: return FFH_St;
    case ppDr: return FFH_Dr;
    default: return 0;
    }
}

TDimFalt TOchi::CalculeazaDimFalt() {
    static const TSetModDeschidere cuUnSingurCanat = {mdBJOS, mdBSUS, mdGLTN, mdPVT, mdGLTNJ, mdPRLL};
    TOchi* inactiv = OchiInactivOricare();
    // Dereferenced at once, so an active opening must always be found, while the inactive one may
    // be missing.
    TOchi& activ = *OchiActivOricare();
    const bool douaLaturi = activ.FFormaNereg && activ.FFormaNereg->EsteCuDouaLaturi();
    // A shape of two sides does not have the four sides FaltCanat asks for, so its overall size
    // stands for all of them.
    const TFaltCanat faltActiv = douaLaturi ? FaltDreptunghi(MarimeFalt(activ)) : FaltCanat(activ);
    // These opening types have a single sash, so the inactive part keeps its default values.
    if (cuUnSingurCanat.Contains(FModDeschidere)) return {FaltCanat(*this), faltActiv, {}};

    TDimFalt falt = {douaLaturi ? faltActiv : FaltCanat(*this), faltActiv, {}};
    // With a shape but no hinge side, -1 on all four sides marks the inactive rebate, whether or
    // not there is an inactive opening.
    if (FFormaNereg && !FFormaNereg->FLaturaBalamaleOchiCuCcv)
        falt.Inactiv = {-1, -1, -1, -1};
    else if (inactiv && !douaLaturi)
        falt.Inactiv = FaltCanat(*inactiv);
    return falt;
}

TDimFaltExtrem TOchi::CalculeazaDimFaltMax() {
    if (!FFormaNereg) {
        const TDimFalt falt = CalculeazaDimFalt();
        // On a rectangle opposite sides are equal, so the bottom and the left one are enough.
        return {falt.FFB_Jos, falt.FFH_St, falt.Inactiv.FFB_Jos, falt.Inactiv.FFH_St};
    }
    TOchi* inactiv = OchiInactiv();
    // On a shape the largest rebate is the overall size, not the length of any one side;
    // CalculeazaDimFaltMin goes by the sides instead.
    const TFaltCanat propriu = FaltDreptunghi(MarimeFalt(*this));
    const TFaltCanat alInactivului = inactiv ? FaltDreptunghi(MarimeFalt(*inactiv)) : TFaltCanat();
    return {propriu.FFB_Jos, propriu.FFH_St, alInactivului.FFB_Jos, alInactivului.FFH_St};
}

TDimFaltExtrem TOchi::CalculeazaDimFaltMin() {
    const auto [latime, inaltime] = LaturiMinime(this);
    const auto [latimeInactiv, inaltimeInactiv] = LaturiMinime(OchiInactiv());
    return {latime, inaltime, latimeInactiv, inaltimeInactiv};
}

bool TOchi::EOchiCuFeronerie() { return TFereastraUsa::EOchiCuFeronerie(this); }

bool TOchi::EOchiCuFeronerieDimFaltPeste0() {
    // The test for a sash must come before its opening is dereferenced. The lip size is worked out
    // from the four profiles, even on a shape.
    return EOchiCuFeronerie() && FRama && Peste0mm(IntreProfile(*FRama->FOchi, cpBuza));
}
