// The glazing bars of a pane: adding, deleting and selecting them, their ends on the outline, their pieces and joints.
#include "design/model/shape/Sprosuri.h"

#include "design/model/IntersectiiLaturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

constexpr double TolerantaMargine = 2; // a bar this close to an edge lies against it

// Both ends are distances from the origin passed in, the smaller one first.
struct TCapete {
    double Capat1 = 0, Capat2 = 0;
};

// Where a horizontal or vertical line, measured from the origin, enters and leaves an outline.
std::optional<TCapete> CapeteLaContur(const TFormaNereg& contur, TKSPointD origine, bool orizontal, double cota) {
    // The line is given by two points with the same Y, or the same X for a vertical one; the 100
    // only sets them apart.
    const TKSPointD p1 = orizontal ? KSPointD(0, origine.Y + cota) : KSPointD(origine.X + cota, 0);
    const TDreaptaSauCerc linie = {p1, orizontal ? KSPointD(100, p1.Y) : KSPointD(p1.X, 100)};
    const TIntersectieLaturi taieturi = IntersectieLaturiLaCota(contur.FLatura, nullptr, cp0, linie);
    // With fewer than two crossings there is no stretch inside, and the caller chooses what to use
    // instead.
    if (taieturi.NrPuncte < 2) return {};
    const TKSPointD a = ScadePuncte(taieturi.P1.Punct, origine), b = ScadePuncte(taieturi.P2.Punct, origine);
    return orizontal ? TCapete{std::min(a.X, b.X), std::max(a.X, b.X)}
                     : TCapete{std::min(a.Y, b.Y), std::max(a.Y, b.Y)};
}

// The ends of the centre line, of the left edge and of the right edge.
struct TCapeteSpros {
    TCapete Ax, St, Dr;
};

// An edge that misses the outline ends where the centre line does; a bar that misses it has no length.
TCapeteSpros CapeteSpros(const TFormaNereg& contur, TKSPointD origine, bool orizontal, double cota, double semilatime) {
    // Left is meant going from end 1 to end 2, with Y downwards. A horizontal bar at 500 with half
    // width 10 has its left edge at 490; a vertical one, which runs down, has it at 510.
    const double spreStanga = orizontal ? -semilatime : semilatime;
    const TCapete ax = CapeteLaContur(contur, origine, orizontal, cota).value_or(TCapete());
    return {ax, CapeteLaContur(contur, origine, orizontal, cota + spreStanga).value_or(ax),
            CapeteLaContur(contur, origine, orizontal, cota - spreStanga).value_or(ax)};
}

// The position is measured along the bar and in the measuring outline, like Capat1 and Capat2;
// pass another bar's Cota, not its CotaT.
bool Ajunge(const TSpros& spros, double cota) {
    return spros.Capat1() - TolerantaAsezare <= cota && cota <= spros.Capat2() + TolerantaAsezare;
}

bool SeTerminaLa(const TSpros& spros, double cota) {
    return std::abs(cota - spros.Capat1()) <= TolerantaAsezare || std::abs(cota - spros.Capat2()) <= TolerantaAsezare;
}

// Each joint is counted once, because only the pair with the horizontal bar first passes. A
// horizontal bar at 500 makes a cross with a vertical one from 0 to 1000, and a T with one from
// 500 to 1000. A corner, where both bars end, also counts once as a T.
int NumaraImbinari(const std::vector<TSpros>& sprosuri, bool inTeu) {
    int numar = 0;
    for (const TSpros& orizontal : sprosuri)
        for (const TSpros& vertical : sprosuri)
            if (orizontal.Oriz && !vertical.Oriz && Ajunge(vertical, orizontal.Cota) &&
                Ajunge(orizontal, vertical.Cota))
                numar += inTeu == (SeTerminaLa(vertical, orizontal.Cota) || SeTerminaLa(orizontal, vertical.Cota));
    return numar;
}

} // namespace

bool TSpros::EsteIntersectatDe(const TSpros& ASpr, TTipSpros ATip) const {
    const double depasire = ATip == tsINTERIOR ? 1 : -1; // applied bars that only touch do not cut each other
    // In older orders an inner bar that was pulled back to another one ends at that one's CotaT.
    const auto ajunge = [](const TSpros& spros, const TSpros& la, double toleranta) {
        return spros.Capat1() - toleranta < std::max(la.Cota, la.CotaT) &&
               std::min(la.Cota, la.CotaT) < spros.Capat2() + toleranta;
    };
    // The test is not symmetric for applied bars. Where one ends at 500 on the centre line of
    // another, the continuous bar fails with 500 < 499 and is not cut, while the ending one passes
    // with 500 < 501 and is.
    return Oriz != ASpr.Oriz && ajunge(ASpr, *this, depasire) && ajunge(*this, ASpr, 1);
}

TSprosuri::TSprosuri(TOchi* ParinteO, const QString& CodS, const QString& DenS, const QString& CodSExt,
                     const QString& DenSExt, TTipSpros TipS, std::unique_ptr<TFormaNereg> AFormaOchiOLD)
    : TReferinteMotor(ParinteO->FNVEng), FParinteOchi(ParinteO), FFormaOLD(std::move(AFormaOchiOLD)), FCod(CodS),
      FDenumire(DenS), FCodExt(CodSExt), FDenumireExt(DenSExt), FTip(TipS) {
    FCuloare.Clear();
    if (FFormaOLD) FFormaOLD->SetParinteFerUsa(ParinteO->FParinteFereastraUsa);
    // Needed even without bars, since AddSpros places them by the bounding box. FC_Total is still
    // 0 here, so set it before adding bars: their edges and the check for fit depend on it.
    CalculeazaInt1Int2();
}

// Defined here, where TFormaNereg is complete, as the unique_ptr to it requires.
TSprosuri::~TSprosuri() = default;

void TSprosuri::MarcheazaFereastra() {
    if (TFereastraUsa* fereastra = FParinteOchi->FParinteFereastraUsa) fereastra->SetModificatSiReConsum();
}

void TSprosuri::SetC_Total(double Value) { MarcheazaFereastra(), FC_Total = Value; }
void TSprosuri::SetCuloare(const TCuloare& Value) { MarcheazaFereastra(), FCuloare = Value; }
void TSprosuri::SetCuloareInt(const TCuloare& Value) { MarcheazaFereastra(), FCuloareInt = Value; }
void TSprosuri::SetCuloareExt(const TCuloare& Value) { MarcheazaFereastra(), FCuloareExt = Value; }
// The inner face of inner bars shows FCuloare even when they have two colours; only the outer face
// changes then.
TCuloare TSprosuri::CuloareIntAfisata(bool) const { return FTip == tsAPLICAT ? FCuloareInt : FCuloare; }

TCuloare TSprosuri::CuloareExtAfisata(bool ASprIntBicolore) const {
    return FTip == tsAPLICAT || ASprIntBicolore ? FCuloareExt : FCuloare;
}

// ---- Outlines ----

TFormaNereg* TSprosuri::FormaC_Total() {
    if (!FParinteOchi->FFormaNC_Total) return FFormaOLD.get();
    // Ends the old outline, so a pointer to it from an earlier call must not be kept.
    FFormaOLD.reset();
    return FParinteOchi->FFormaNC_Total.get();
}

TFormaNereg* TSprosuri::FormaC_Geam() {
    return (FParinteOchi->FFormaNC_Geam ? FParinteOchi->FFormaNC_Geam : FFormaOLD).get();
}
// Inner bars get no fallback to FFormaOLD, unlike in FormaC_Geam, so the result is null until the
// opening has a glass outline.
TFormaNereg* TSprosuri::Forma() { return FTip == tsAPLICAT ? FormaC_Total() : FParinteOchi->FFormaNC_Geam.get(); }

TKSPointD TSprosuri::OrigineInPanou() const {
    const TFereastraUsa* fereastra = FParinteOchi->FParinteFereastraUsa;
    // Without a panel the shift is zero, and the InPanou values equal those of the window.
    if (!fereastra || !fereastra->InPanou()) return {};
    const TProfileSupPeLaturi& adaosuri = *fereastra->FPrSup;
    return {fereastra->GetLeft(0) + adaosuri.FC_TotalExtSt, fereastra->GetTop(0) + adaosuri.FC_TotalExtSus};
}

double TSprosuri::XMinTInPanou() const { return FXMinT + OrigineInPanou().X; }
double TSprosuri::XMaxTInPanou() const { return FXMaxT + OrigineInPanou().X; }
double TSprosuri::YMinTInPanou() const { return FYMinT + OrigineInPanou().Y; }
double TSprosuri::YMaxInPanou() const { return FYMaxT + OrigineInPanou().Y; }

// ---- The bars ----

TSpros TSprosuri::GetItem(int Index) const {
    NV_CHECK(ItemIndexInRange(Index));
    return FItem[Index];
}

TSpros* TSprosuri::PItem(int Index) {
    NV_CHECK(ItemIndexInRange(Index));
    // The pointer holds only until a bar is added or deleted, as either may move the items.
    return &FItem[Index];
}

void TSprosuri::AddSpros(double CotaFer, bool Oriz) {
    MarcheazaFereastra();
    const double cota = CotaFer - (Oriz ? FYMinT : FXMinT);
    // Written as a negation so that a NaN is refused too.
    if (!(cota < Intindere(Oriz))) return;
    FItem.push_back({.CotaT = cota, .Oriz = Oriz});
    // This may delete the new bar at once, if its half width does not fit before the far edge.
    CalculeazaInt1Int2Sp(Count() - 1);
}

void TSprosuri::AddSprosOrizIntre(int CoordY) { AddSprosIntre(CoordY, true); }
void TSprosuri::AddSprosVertIntre(int CoordX) { AddSprosIntre(CoordX, false); }

void TSprosuri::AddSprosIntre(double CotaFer, bool Oriz) {
    const double origine = Oriz ? FYMinT : FXMinT;
    // The field starts as the whole pane and shrinks to the nearest parallel bars. In a height of
    // 1200 with bars at 300 and 900, a click 500 from the top gives the field 300 to 900 and a new
    // bar at 600.
    double inainte = 0, dupa = Intindere(Oriz);
    for (const TSpros& spros : FItem) {
        if (spros.Oriz != Oriz) continue;
        // A bar exactly at the clicked place counts as the one before it.
        if (spros.CotaT <= CotaFer - origine)
            inainte = std::max(inainte, spros.CotaT);
        else
            dupa = std::min(dupa, spros.CotaT);
    }
    AddSpros(origine + (inainte + dupa) / 2, Oriz);
    FNrSprosSel = Count() - 1;
}

void TSprosuri::DeleteSpros(int Index) {
    MarcheazaFereastra();
    if (!ItemIndexInRange(Index)) return;
    FItem.erase(FItem.begin() + Index);
    if (FNrSprosSel == Index) FNrSprosSel = -1;
    // Keeps the same bar selected after the items move up: with bar 3 selected, deleting bar 1
    // leaves the selection at 2.
    if (FNrSprosSel > Index) --FNrSprosSel;
}

void TSprosuri::DeleteSprosSel() {
    if (ItemIndexInRange(FNrSprosSel)) DeleteSpros(FNrSprosSel);
}

void TSprosuri::SetMarg1(int Index, double Value) {
    // No recalculation is needed, since Capat1 adds the margin to Int1 at each call.
    if (ItemIndexInRange(Index)) FItem[Index].Marg1 = Value;
}

void TSprosuri::SetMarg2(int Index, double Value) {
    if (ItemIndexInRange(Index)) FItem[Index].Marg2 = Value;
}

bool TSprosuri::SelecteazaSpros(int CoordX, int CoordY, bool swCuDeselectie, bool swOriz, bool swVert) {
    const TFormaNereg* contur = FormaC_Total();
    if (!contur || !contur->PunctInterior(CoordX, CoordY)) {
        // Without swCuDeselectie a click outside the pane leaves the selection as it was.
        if (swCuDeselectie) DeselecteazaSpros();
        return false;
    }
    const TKSPointD punct = contur->PunctDinDesen(CoordX, CoordY);
    int gasit = -1;
    double distantaMinima = 1e10;
    for (int i = 0; i < Count(); ++i) {
        const TSpros& spros = FItem[i];
        // Compares in window coordinates: the bar's CotaT plus the box's corner, less the point.
        const double distanta = std::abs(spros.CotaT + (spros.Oriz ? FYMinT - punct.Y : FXMinT - punct.X));
        // There is no limit on how far the bar may be, and of two equally near bars the first
        // added wins.
        if ((spros.Oriz ? swOriz : swVert) && distanta < distantaMinima) gasit = i, distantaMinima = distanta;
    }
    // The result still says that a bar was found when the click has just deselected it.
    FNrSprosSel = swCuDeselectie && gasit == FNrSprosSel ? -1 : gasit;
    return gasit >= 0;
}

bool TSprosuri::SchimbaTipSprosuri(const QString& CodS, const QString& DenS, const QString& CodSExt,
                                   const QString& DenSExt, TTipSpros TipS, double C_TotalS, const TCuloare& CuloareS,
                                   const TCuloare& CuloareIntS, const TCuloare& CuloareExtS) {
    if (TipS == tsINTERIOR && FParinteOchi->TermopanFaraSprosuriInterioare()) return false;
    MarcheazaFereastra();
    FCod = CodS, FDenumire = DenS;
    FCodExt = CodSExt, FDenumireExt = DenSExt;
    FTip = TipS;
    FC_Total = C_TotalS;
    FCuloare = CuloareS, FCuloareInt = CuloareIntS, FCuloareExt = CuloareExtS;
    // Must follow the new type and width: the type chooses the measuring outline, and a wider bar
    // may no longer fit and is then deleted.
    CalculeazaInt1Int2();
    return true;
}

void TSprosuri::ScaleazaSprosuri(double ZoomX, double ZoomY, double OldW, double OldH) {
    MarcheazaFereastra();
    // The outline must already have its new size here, while OldW and OldH are those before the
    // change.
    const TKSPointD noua =
        FormaC_Total() ? FormaC_Total()->DeterminaDimensiuni(cp0) : KSPointD(OldW * ZoomX, OldH * ZoomY);
    for (TSpros& spros : FItem) {
        // Bars against an edge keep their distance to it instead of being scaled. With a width
        // growing from 1000 to 1200 and FC_Total 10, a vertical bar at 990 goes to 1190, not 1188,
        // while one at 500 goes to 600.
        if (std::abs(spros.CotaT - FC_Total) <= TolerantaMargine)
            spros.CotaT = FC_Total;
        else if (std::abs(spros.CotaT - ((spros.Oriz ? OldH : OldW) - FC_Total)) <= TolerantaMargine)
            spros.CotaT = (spros.Oriz ? noua.Y : noua.X) - FC_Total;
        else
            spros.CotaT *= spros.Oriz ? ZoomY : ZoomX;
        // Margins run along the bar, so they scale by the other axis than its position. The Int
        // fields keep their old values until CalculeazaInt1Int2 is called.
        spros.Marg1 *= spros.Oriz ? ZoomX : ZoomY;
        spros.Marg2 *= spros.Oriz ? ZoomX : ZoomY;
    }
}

// ---- Ends and counts ----

void TSprosuri::CalculeazaInt1Int2() {
    // Both boxes must be ready before the bars, whose Cota comes from the difference between them.
    // A box whose outline is absent keeps its last values.
    if (const TFormaNereg* total = FormaC_Total()) {
        const TLimite limite = total->DeterminaMargini(cp0);
        FXMinT = limite.XMin, FXMaxT = limite.XMax, FYMinT = limite.YMin, FYMaxT = limite.YMax;
    }
    if (const TFormaNereg* deMasurat = Forma()) {
        const TLimite limite = deMasurat->DeterminaMargini(cp0);
        FXMin = limite.XMin, FXMax = limite.XMax, FYMin = limite.YMin, FYMax = limite.YMax;
    }
    for (int i = Count() - 1; i >= 0; --i) CalculeazaInt1Int2Sp(i); // backwards, since a bar may be deleted
}

void TSprosuri::CalculeazaInt1Int2Sp(int Index) {
    // While only FFormaOLD serves as the outline, the bars keep the ends they have and none is
    // deleted.
    if (!FParinteOchi->FFormaNC_Total || !ItemIndexInRange(Index)) return;
    // DeleteSpros ends this reference, so nothing may use it after that call.
    TSpros& spros = FItem[Index];
    // The same line seen from the other box: with FYMinT 120 and FYMin 100, a CotaT of 300 gives a
    // Cota of 320, both at Y 420.
    spros.Cota = spros.CotaT + (FTip == tsAPLICAT ? 0 : spros.Oriz ? FYMinT - FYMin : FXMinT - FXMin);
    // A bar against the far edge stands at the pane's size less FC_Total; adding that again may overshoot by a hair.
    if (!(spros.CotaT + FC_Total <= Intindere(spros.Oriz) + 1e-9)) return DeleteSpros(Index);

    if (const TFormaNereg* deMasurat = Forma()) {
        // The ends count from the corner of the measuring box, as Cota does; without that outline
        // the previous ends stay.
        const TCapeteSpros capete = CapeteSpros(*deMasurat, {FXMin, FYMin}, spros.Oriz, spros.Cota, FC_Total);
        spros.Int1 = capete.Ax.Capat1, spros.Int2 = capete.Ax.Capat2;
        spros.Int1St = capete.St.Capat1, spros.Int2St = capete.St.Capat2;
        spros.Int1Dr = capete.Dr.Capat1, spros.Int2Dr = capete.Dr.Capat2;
    }
    // The outline cannot be null here, as the opening has been found to have its own.
    const TCapeteSpros capete = CapeteSpros(*FormaC_Total(), {FXMinT, FYMinT}, spros.Oriz, spros.CotaT, FC_Total);
    spros.Int1T = capete.Ax.Capat1, spros.Int2T = capete.Ax.Capat2;
    spros.Int1StT = capete.St.Capat1, spros.Int2StT = capete.St.Capat2;
    spros.Int1DrT = capete.Dr.Capat1, spros.Int2DrT = capete.Dr.Capat2;
}

int TSprosuri::NrIntersectiiCruce() const { return NumaraImbinari(FItem, false); }
int TSprosuri::NrIntersectiiTeu() const { return NumaraImbinari(FItem, true); }
// A cross cuts both of its bars and so adds two pieces: two bars that cross make 2 + 2 = 4. A T
// joint cuts neither.
int TSprosuri::NrBucatiSprosuri() const { return Count() + 2 * NrIntersectiiCruce(); }

int TSprosuri::NrCapetiLaMargine() const {
    int numar = 0;
    // An end is on the outline only with a margin of exactly 0.
    for (const TSpros& spros : FItem) numar += (spros.Marg1 == 0) + (spros.Marg2 == 0);
    return numar;
}

int TSprosuri::NrCapetiInAer() const {
    int numar = 0;
    for (const TSpros& spros : FItem) {
        // An end is in the air when no bar of the other direction has its centre line there,
        // within TolerantaAsezare.
        const auto inAer = [&](double capat) {
            return std::ranges::none_of(FItem, [&](const TSpros& altul) {
                return altul.Oriz != spros.Oriz && std::abs(altul.Cota - capat) <= TolerantaAsezare;
            });
        };
        // Only ends with a positive margin are tested, since those with none lie on the outline.
        numar += (spros.Marg1 > 0 && inAer(spros.Capat1())) + (spros.Marg2 > 0 && inAer(spros.Capat2()));
    }
    return numar;
}
