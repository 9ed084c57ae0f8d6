// The bars of a divided opening: their profiles and directions, what the strength check writes into them, where their
// faces meet the sides of a shape, and the grouped bars that run across a whole shape.
#include "design/model/opening/Ochi.h"

#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/opening/CapeteBandou.h"
#include "design/model/shape/BandouSort.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/NVLog.h"

#include <algorithm>

namespace {

// Adds up the matching bars of this opening's shape and of every opening below it. An opening
// without a shape adds nothing itself, but the descent goes on through its children. The kind test
// comes in as a member pointer, so both counts share one walk.
int NumaraBandourile(const TOchi& ochi, bool (TFunctiiNVBaza::*esteDeFelul)(const QString&) const) {
    int numar = 0;
    if (ochi.FFormaNereg)
        for (const TImpartLat& bandou : ochi.FFormaNereg->FDimImpartLat)
            numar += (ochi.FFunctiiNV->*esteDeFelul)(bandou.Profil.TipProfilConsDeb);
    for (const auto& copil : ochi.FOchiuri) numar += NumaraBandourile(*copil, esteDeFelul);
    return numar;
}

// The children on both sides of a bar hold copies of its profile.
void TransmiteBandoulCopiilor(TOchi& ochi, int index) {
    // Dereferenced unchecked: the caller must have found the profile at this index already, and
    // the children index and index + 1 must exist.
    const TProfil& profil = *ochi.PProfilBandou(index);
    const bool inRand = ochi.FImpartire == imVERTICAL;
    for (int i : {index, index + 1}) {
        TOchi& copil = *ochi.FOchiuri[i];
        // On a shape the side is looked up by the profile's ID, as side numbers there follow no
        // fixed scheme. On a rectangle the numbers are fixed: vertical bar 1 is side 1 of child 1
        // and side 3 of child 2, while a horizontal one is side 2 of child 1 and side 0 of child
        // 2.
        const int latura = ochi.FFormaNereg ? copil.NumarLaturaCuIDUnicProfil(profil.IDUnicProfil)
                           : i == index     ? (inRand ? 1 : 2)
                                            : (inRand ? 3 : 0);
        copil.SeteazaProfilLaturaInSubarbore(latura, profil);
    }
}

// Clearing the window's verified flag makes earlier results count as out of date. An opening that
// has no window yet is only marked.
void CereVerificareaRezistentei(TOchi& ochi) {
    ochi.MarcheazaReConsum();
    if (ochi.FParinteFereastraUsa) ochi.FParinteFereastraUsa->SetswVerificatIy(false);
}

// Reads both end sides without a null test, so the caller must have made sure that they are set.
bool EstePerpendicularPeLaturi(const TImpartLat& b) {
    return (b.EsteDreaptaVerticala() && b.LatInt1->EsteOrizontala() && b.LatInt2->EsteOrizontala()) ||
           (b.EsteDreaptaOrizontala() && b.LatInt1->EsteVerticala() && b.LatInt2->EsteVerticala());
}

bool AseazaBandouPeToataForma(TFormaNereg& forma, TImpartLat& bandou) {
    // A false result can leave the bar half calculated, so callers that must keep the old record
    // pass a copy. The total ends are written only once the axis and both pairs of ends are found.
    if (!CalculeazaAxaBandou(bandou, forma.FLatura) ||
        !CalculeazaCapeteBandou(bandou, forma.FLatura, {CapeteDr, CapeteSt}))
        return false;
    CapeteStTotal.Scrie(bandou, CapeteSt.Capat1(bandou), CapeteSt.Capat2(bandou));
    CapeteDrTotal.Scrie(bandou, CapeteDr.Capat1(bandou), CapeteDr.Capat2(bandou));
    return true;
}

} // namespace

// ---- One bar ----

TImpartLat* TOchi::PImpartLatNereg(int Index) {
    // Null stands for no shape as well as for an index out of range, and the methods below rely on
    // that instead of checking the index themselves. The pointer leads into the shape's own list,
    // so writing through it changes the bar.
    if (!FFormaNereg || Index < 0 || Index >= int(FFormaNereg->FDimImpartLat.size())) return nullptr;
    return &FFormaNereg->FDimImpartLat[Index];
}

TProfil* TOchi::PProfilBandou(int Index) {
    if (TImpartLat* bandou = PImpartLatNereg(Index)) return &bandou->Profil;
    // A shape never falls back to FProfilTeuri: an index past its bars gives null even if that
    // list is longer.
    return !FFormaNereg && Index >= 0 && Index < int(FProfilTeuri.size()) ? &FProfilTeuri[Index] : nullptr;
}

TProfil TOchi::ProfilBandou(int Index) {
    // Hands out a copy, so changing it does not reach the opening. A missing bar gives a default
    // profile.
    const TProfil* profil = PProfilBandou(Index);
    return profil ? *profil : TProfil();
}

TProfil TOchi::GetProfilTeuri(int NrT) const {
    // Reads FProfilTeuri even when the opening has a shape, unlike ProfilBandou, which then takes
    // the bar of the shape.
    return NrT >= 0 && NrT < int(FProfilTeuri.size()) ? FProfilTeuri[NrT] : TProfil();
}

void TOchi::SetProfilTeuri(int NrT, const TProfil& Value) {
    MarcheazaModificat();
    if (NrT >= 0 && NrT < int(FProfilTeuri.size())) FProfilTeuri[NrT] = Value;
}

int TOchi::IndexBandou(int IDUnicPr) {
    // The null that PProfilBandou returns past the last bar ends the loop, so the same search
    // serves both ways of storing bars. With equal IDs the first bar wins.
    for (int i = 0; const TProfil* profil = PProfilBandou(i); ++i)
        if (profil->IDUnicProfil == IDUnicPr) return i;
    return -1;
}

TPozitieProfil TOchi::PozitieBandou(int IndexBnd) {
    // Without a shape all bars share the direction of the division, so the index is not looked at.
    // Any division other than the two straight ones, imNU included, gives ppDIAGONAL.
    if (!FFormaNereg)
        return FImpartire == imORIZONTAL ? ppORIZONTAL : FImpartire == imVERTICAL ? ppVERTICAL : ppDIAGONAL;
    const TImpartLat* bandou = PImpartLatNereg(IndexBnd);
    // Horizontal is tested first, so a bar whose ends differ by no more than the tolerance both
    // ways counts as horizontal. A missing bar comes out as ppDIAGONAL.
    if (bandou && std::abs(bandou->Y1 - bandou->Y2) <= TolerantaAsezare) return ppORIZONTAL;
    return bandou && std::abs(bandou->X1 - bandou->X2) <= TolerantaAsezare ? ppVERTICAL : ppDIAGONAL;
}

TPozitieProfil TOchi::PozitieBandouOV90Grade(int IndexBnd) {
    const TImpartLat* bandou = PImpartLatNereg(IndexBnd);
    // One slanting cut is enough: an upright bar that ends on a sloping side is reported as
    // diagonal although its axis is vertical. Without a shape there is no bar record, and the
    // direction of the division decides.
    if (bandou && !(bandou->Unghi1TaiereEste90sau270(0.1) && bandou->Unghi2TaiereEste90sau270(0.1))) return ppDIAGONAL;
    return PozitieBandou(IndexBnd);
}

double TOchi::LungAproxBandou(int IndexBandou) {
    // On a rectangle a horizontal bar is as long as the inner width and any other one as the inner
    // height. The index is not checked here.
    if (!FFormaNereg) return FImpartire == imNU ? 0 : FImpartire == imORIZONTAL ? InternalWidth() : InternalHeight();
    const TImpartLat* bandou = PImpartLatNereg(IndexBandou);
    if (!bandou) return 0;
    // The gross length is corrected at each end by the difference to the cutting length at 90
    // degrees.
    return bandou->LungimeBruta(false, 0) + bandou->Dif1_LungimeBruta_LungDebitare(90, false, nullptr) +
           bandou->Dif2_LungimeBruta_LungDebitare(90, false, nullptr);
}

bool TOchi::AreBandouPeBandoul(int AIndexBnd) {
    const TImpartLat* bandou = PImpartLatNereg(AIndexBnd);
    // Needs a window whenever the bar is found. Bars of an opening without a shape always give
    // false.
    return bandou && FParinteFereastraUsa->ProfilDupaIDAreBandouPeEl(bandou->Profil.IDUnicProfil);
}

bool TOchi::Capat1BandouPeBolta(int AIndexBnd) {
    const TImpartLat* bandou = PImpartLatNereg(AIndexBnd);
    return bandou && bandou->LatInt1 && bandou->LatInt1->AreBolta();
}

bool TOchi::Capat2BandouPeBolta(int AIndexBnd) {
    const TImpartLat* bandou = PImpartLatNereg(AIndexBnd);
    return bandou && bandou->LatInt2 && bandou->LatInt2->AreBolta();
}

// ---- All bars ----

int TOchi::NumberOfMullions() { return NumaraBandourile(*this, &TFunctiiNVBaza::RO_ProfilT); }

int TOchi::NumberOfFalseMullions() { return NumaraBandourile(*this, &TFunctiiNVBaza::RO_ProfilStulp); }

std::vector<TBandouSort> TOchi::ListaBandouriOVCareImpartProfileOV() {
    std::vector<TBandouSort> lista;
    // Ownership goes by profile ID, not by pointer, so a side reached through another opening's
    // shape can still match. Without a shape no side matches and the list stays empty.
    const auto laturaProprie = [this](const TLatura* l) {
        return l && FFormaNereg && FFormaNereg->AreIDUnicProfil(l->FProfil.IDUnicProfil);
    };
    for (const TBandouSort& loc : FParinteFereastraUsa->BandouriSort()) {
        const TImpartLat& bandou = *loc.PImpLat;
        // The side tests must come before the perpendicular test, because they turn away null
        // sides that it would dereference.
        if (FFunctiiNV->RO_ProfilBandou(bandou.Profil.TipProfil) && laturaProprie(bandou.LatInt1) &&
            laturaProprie(bandou.LatInt2) && EstePerpendicularPeLaturi(bandou) && loc.Ochi->EOchiInclusInOchiul(this))
            lista.push_back(loc);
    }
    return lista;
}

// ---- Results of the strength check. Only on a shape does a new value mark the window. ----

void TOchi::SeteazaCodOtelLaBandou(int iBandou, const QString& Cod, const QString& Den, const QString& FunctieDXF,
                                   bool swIx) {
    // The upper bound is tested here, while a negative index is turned away by PProfilBandou.
    TProfil* profil = iBandou < NumarBandouri() ? PProfilBandou(iBandou) : nullptr;
    if (!profil) return;
    // The comparison has to come before the assignment, or the old code would be lost. Only a new
    // CodOtel asks for another check; the other three values are stored without one.
    if (FFormaNereg && profil->CodOtel != Cod) CereVerificareaRezistentei(*this);
    profil->CodOtel = Cod;
    profil->DenOtel = Den;
    profil->FuncDXFOtel = FunctieDXF;
    profil->swIx = swIx;
    // Comes last because the children receive the whole profile, not single fields.
    TransmiteBandoulCopiilor(*this, iBandou);
}

void TOchi::SeteazaPresiuneVantLaBandou(int iBandou, double WNecesar, double WCalculat) {
    TProfil* profil = iBandou < NumarBandouri() ? PProfilBandou(iBandou) : nullptr;
    if (!profil) return;
    if (FFormaNereg) {
        // Both values must be unchanged to stop here. A stored 12.5 against a new 12.5000004
        // differs by 0.0000004, within the limit, so nothing is marked or copied.
        if (std::abs(profil->WNecesar - WNecesar) <= 1e-6 && std::abs(profil->WCalculat - WCalculat) <= 1e-6) return;
        CereVerificareaRezistentei(*this);
    }
    profil->WNecesar = WNecesar;
    profil->WCalculat = WCalculat;
    TransmiteBandoulCopiilor(*this, iBandou);
}

// Writes the profile to side Nr and passes it down to the children that touch that side. A side
// that does not exist ends the descent.
void TOchi::SeteazaProfilLaturaInSubarbore(int Nr, const TProfil& Profil) {
    TProfil* propriu = PProfilLaturaNr(Nr);
    if (!propriu) return;
    *propriu = Profil;
    // The children of a shape are not reached, since their side numbers need not agree with Nr.
    if (FFormaNereg) return;
    const bool inRand = FImpartire == imVERTICAL;
    const TPozitieProfilSDSJ pozitie = PozitieLaturaDreptunghi(Nr);
    for (int i = 0; i < NrOchiuri(); ++i) {
        // In a row of three, the left side goes to child 0, the right side to child 2, and the top
        // and bottom to all three. In a column the same holds with top and bottom in the place of
        // left and right.
        if (pozitie == (inRand ? ppSt : ppSus) && i > 0) continue;
        if (pozitie == (inRand ? ppDr : ppJos) && i < HighOchiuri()) continue;
        FOchiuri[i]->SeteazaProfilLaturaInSubarbore(Nr, Profil);
    }
}

// ---- Where the bars meet the sides ----

void TOchi::RecalculeazaIntersectiiBandouri() {
    // The shape is tested first because the calculation dereferences it. When it succeeds, nothing
    // else is done.
    if (!FFormaNereg || CalculeazaIntersectiileBandourilor()) return;
    TNVLog::ScrieInLog(u"Position %1, opening %2: a bar no longer meets the outline twice; the opening was emptied."_s
                           .arg(FParinteFereastraUsa->Pozitie())
                           .arg(FNrOchi));
    FParinteFereastraUsa->GolesteOchiulDupaNr(FNrOchi);
}

// Own bars come first, then the children's shapes are rebuilt, then the grouped bars get their
// ends. An own bar that fails returns before any child is touched.
bool TOchi::CalculeazaIntersectiileBandourilor() {
    TFormaNereg& forma = *FFormaNereg;
    // The search for the ends starts at the side the division was made from, if it was made by an
    // angle to a side and that side is known; otherwise at the shape's first side.
    TLatura* start = forma.FTipImpNereg == tinLaturaUnghi && forma.FLaturaImp ? forma.FLaturaImp : forma.FLatura;
    for (TImpartLat& bandou : forma.FDimImpartLat)
        if (!CalculeazaCapeteBandou(bandou, start,
                                    {CapeteDrInt, CapeteStInt, CapeteDrGeam, CapeteStGeam, CapeteDrTotal, CapeteStTotal,
                                     CapeteDr0, CapeteSt0, CapeteAxTotal}))
            return false;
    for (const auto& copil : FOchiuri) copil->Reface_FormaNCote();
    // Stops at the first grouped bar that fails; no grouped bars count as success.
    return std::ranges::all_of(forma.FDimImpartLatGrupa, [&](TImpartLat& bandou) {
        return CalculeazaCapeteBandou(bandou, forma.FLatura, {CapeteDrTotal, CapeteStTotal});
    });
}

bool TOchi::CalculeazaImpartireNeregGrupata(TTipImpNereg TipImpartire, std::vector<TImpartLat>& DimImpNereg) {
    // Without a shape only an empty request can be met.
    if (!FFormaNereg) return DimImpNereg.empty();
    std::vector<TImpartLat> calculate;
    double distanta = 0;
    for (TImpartLat& cerut : DimImpNereg) {
        TImpartLat bandou = cerut;
        // Each Dim is the step from the previous bar: 500 and then 400 put the bars at 500 and 900
        // along the selected side. Only tinLaturaUnghi uses the sum, and it needs FLaturaSelectata
        // to be set.
        distanta += bandou.Dim;
        if (TipImpartire == tinLaturaUnghi)
            bandou.DreaptaImp =
                DreaptaLaUnghiDeLatura(*FFormaNereg->FLaturaSelectata, distanta, bandou.Unghi1Impartire);
        // Leaving here keeps the shape's list as it was, because results are merged only after
        // every bar has been placed. Requested records before the failing one already hold their
        // new values.
        if (!AseazaBandouPeToataForma(*FFormaNereg, bandou)) return false;
        calculate.push_back(cerut = bandou);
    }
    // The records stay where they are, since the window's editors hold pointers to them.
    TDimImpartLat& grupate = FFormaNereg->FDimImpartLatGrupa;
    for (TImpartLat& bandou : calculate) {
        // A known IDGrupa is overwritten in place and a new one is appended. If a request holds
        // the same IDGrupa twice, the later record replaces the earlier.
        const auto loc = std::ranges::find(grupate, bandou.IDGrupa, &TImpartLat::IDGrupa);
        (loc == grupate.end() ? grupate.emplace_back() : *loc) = std::move(bandou);
    }
    return true;
}

bool TOchi::RecalculeazaImpartireNeregGrupata() {
    if (!FFormaNereg) return true;
    // Works on a copy, so a failure leaves the stored bars alone. Passing tinDreapta keeps each
    // bar's own line instead of deriving it again from the distances.
    TDimImpartLat grupate = FFormaNereg->FDimImpartLatGrupa;
    return CalculeazaImpartireNeregGrupata(tinDreapta, grupate);
}
