// A window's construction, the look-ups in its registers, and its pieces.
#include "design/model/window/FereastraUsa.h"

#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/AsezarePanou.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "platform/base/Check.h"

// Builds a window, finds entries in its registers and places its pieces. The two full constructors
// first run this one, then copy the input through PreiaDatele, and then create the outer frame.
// FToc owns the tree, while FRame and FOchiuri only point into it. Piece positions live in FLeft
// and FTop, parallel vectors that must keep one entry for each piece; SetNrBucati resizes them and
// AsazaBucata writes them. Corners combine such a position with the outline and the additional
// profiles.
TFereastraUsa::TFereastraUsa(TNVEngine* Eng)
    : TCustomFereastraUsa(Eng), FVarDefO(Eng->VarDefO()), FVarNV(Eng->VarNV()), FFunctiiNV(Eng->FunctiiNV()),
      FRS(Eng->RS()), FDefRapoarte(Eng->DefRapoarte()) {
    FAccesorii = std::make_unique<TAccesorii>(this, Eng);
    FPrSup = std::make_unique<TProfileSupPeLaturi>(this);
    FProfileSupOLD = std::make_unique<TProfileSup4Laturi>(this);
    Stocat().FPozitie = -1;
    Stocat().FNrBucati = 0;
    MarcheazaSchimbat();
}

TFereastraUsa::TFereastraUsa(const TDateFerUsa& Date, const TProfil& ProfilSt, const TProfil& ProfilSus,
                             const TProfil& ProfilDr, const TProfil& ProfilJos, TNVEngine* Eng)
    : TFereastraUsa(Eng) {
    // Copied before the frame is made, because TRama is handed this window and may read it.
    PreiaDatele(Date);
    FToc = std::make_unique<TRama>(1, 1, 0, 0, Date.dimX, Date.dimY, nullptr, this, ProfilSt, ProfilSus, ProfilDr,
                                   ProfilJos);
    FRame = {FToc.get()};
    FOchiuri = {FToc->FOchi.get()};
}

TFereastraUsa::TFereastraUsa(const TDateFerUsa& Date, std::unique_ptr<TFormaNereg> FormaN, TNVEngine* Eng)
    : TFereastraUsa(Eng) {
    // Checked first, as the lines below read the outline before it is passed on.
    NV_CHECK(FormaN);
    PreiaDatele(Date);
    FStare.FOchiSel = 1;
    FUltimulIDUnicProfil = FVarDefO->UltimulIDUnicProfilInainteDeRecreare; // a rebuilt window counts on

    // The colours must be read here: once FormaN is moved into the frame it is null.
    const TProfil& primulProfil = FormaN->FLatura->FProfil;
    // A first side marked "Fara Consum" leaves the colour from Date in place; otherwise the
    // profile's colour replaces it. The cladding colours are taken in both cases.
    if (primulProfil.CulBaza.Culoare != u"Fara Consum"_s) FCuloare = CuloareSimpluDinProfil(primulProfil);
    Stocat().FCuloarePlc = primulProfil.CulPlcExt.Culoare;
    Stocat().FCuloarePlcObs = primulProfil.CuloarePlcObs;

    FToc = std::make_unique<TRama>(1, 1, nullptr, this, std::move(FormaN));
    FRame = {FToc.get()};
    FOchiuri = {FToc->FOchi.get()};
    // The frame owns the outline now, so the pointer is fetched back from it.
    FFormaNereg = FToc->FN();
    for (const TLatura* latura : *FFormaNereg)
        FVarDefO->AfiseazaMesajCurburaMin(latura, latura->FProfil.RazaCurburaMin);
    FPrSup->CreazaProfileSupLatura();
    AdaugaAdausTocInLocDeBuzaToc();
}

// Defined here because the header only declares the types held by the unique_ptr members, and
// destroying them needs their full definitions.
TFereastraUsa::~TFereastraUsa() = default;

// Writes the stored values directly and marks no change.
void TFereastraUsa::PreiaDatele(const TDateFerUsa& Date) {
    Stocat().FPozitie = Date.Pozitie;
    Stocat().FNrBucati = Date.NrBucati;
    FSerieProfile = Date.SerieProfile;
    FSubSerieProfile = Date.SubSerieProfile;
    FCuloare = Date.Culoare;
    FTip = Date.Tip;
    FCodTipScurgere = Date.CodTipScurgere;
    FTipScurgere = Date.TipScurgere;
    FTermopanImplicit = Date.Termopan;
    // A negative count becomes 0; cast to size_t as it is, it would ask for an enormous vector.
    // Two pieces give {0, 0}.
    FStare.FLeft.assign(size_t(std::max(Date.NrBucati, 0)), 0);
    FStare.FTop = FStare.FLeft;
    // The totals start equal to the frame, before any additional profile is counted.
    FStare.FWidth = FStare.FTotalWidth = Date.dimX;
    FStare.FHeight = FStare.FTotalHeight = Date.dimY;
    FStare.FTipSGTocImplicita = Date.TipSGToc;
    FStare.FTipSGCcvImplicita = Date.TipSGCcv;
    FStare.FGrupaFeronerieImplicita = Date.GrupaFero;
    FStare.FCuloareFeronerieImplicita = Date.CuloareFero;
}

// The reverse of PreiaDatele: a field added to TDateFerUsa has to be handled in both. The sizes
// are the frame's, not the totals.
TDateFerUsa TFereastraUsa::DateFerUsa() const {
    return {.Pozitie = Pozitie(),
            .dimX = FStare.FWidth,
            .dimY = FStare.FHeight,
            .SerieProfile = FSerieProfile,
            .SubSerieProfile = FSubSerieProfile,
            .Culoare = FCuloare,
            .Tip = FTip,
            .NrBucati = NrBucati(),
            .TipSGToc = FStare.FTipSGTocImplicita,
            .TipSGCcv = FStare.FTipSGCcvImplicita,
            .CodTipScurgere = FCodTipScurgere,
            .TipScurgere = FTipScurgere,
            .GrupaFero = FStare.FGrupaFeronerieImplicita,
            .CuloareFero = FStare.FCuloareFeronerieImplicita,
            .Termopan = FTermopanImplicit};
}

// ---- Registers ----

TOchi* TFereastraUsa::GetOchiuri(int Index) const { return ElementSau(FOchiuri, Index); }
TRama* TFereastraUsa::GetRame(int Index) const { return ElementSau(FRame, Index); }

// A file reader may look while later entries are still null.
TOchi* TFereastraUsa::GetOchiDupaNr(int Nr) const {
    // A null entry also matches, so the search stops there and gives null instead of reading
    // through it.
    return Primul(FOchiuri, [&](const TOchi* ochi) { return !ochi || ochi->FNrOchi == Nr; });
}

TRama* TFereastraUsa::GetRamaDupaNr(int Nr) const {
    return Primul(FRame, [&](const TRama* rama) { return !rama || rama->FNrRama == Nr; });
}

// An empty vector means "to be built". Skipping this after a register change would leave pointers
// to openings, bars or rings that may be gone.
void TFereastraUsa::GolesteListeleSortate() {
    FOchiuriCuGeamSort.clear();
    FBandouriSort.clear();
    FRameSort.clear();
}

TNVSquare* TFereastraUsa::Squares(int Index) { return GetOchiuri(Index); }
// The index follows the sorted glazed openings, not the register that Squares uses.
TNVSquare* TFereastraUsa::SquaresWithGlass(int Index) { return ElementSau(OchiuriCuGeamSort(), Index); }
int TFereastraUsa::SquaresWithGlassCount() { return NrMaxUmplutura(); }
TNVFrame* TFereastraUsa::Frames(int Index) { return GetRame(Index); }
TCustomPanou* TFereastraUsa::ParinteCustomPanou() { return FParintePanou; }

// ---- Pieces ----

void TFereastraUsa::SetNrBucati(int v) {
    const TSetariNV* setari = FNVEng->SetariNV();
    const bool maiMulteInPanou = setari && setari->SetariDiverse_cbxPermiteFerMultipleInPanou;
    // A refused count is dropped silently, before anything is marked. Without settings, a panel
    // member is held to one piece.
    if (v < 1 || (v > 1 && FParintePanou && !maiMulteInPanou)) return;

    MarcheazaSchimbat();
    // Taken before the count changes, as the accessories are adjusted from the old total at the
    // end.
    const int totalVechi = FParintePanou ? FParintePanou->NrTotalFerestreUsi() : NrBucatiTotal();
    // Constructed while the pieces are still in their old state, then applied after the resize.
    const TAsezarePanou asezare(FParintePanou);
    // Kept pieces hold their place and new ones start at 0: going from one piece to three turns
    // {50} into {50, 0, 0}.
    FStare.FLeft.resize(size_t(v));
    FStare.FTop.resize(size_t(v));
    Stocat().FNrBucati = v;
    asezare.Urmeaza(FParintePanou);
    RefaceAccAsociateCuTermopaneDacaTrebuie();
    AccesoriiValide()->RefaceNrBucAccDacaTrebuie(totalVechi);
}

// Two pieces in a panel ordered three times make 6.
int TFereastraUsa::NrBucatiTotal() { return FParintePanou ? FParintePanou->NrBucati() * NrBucati() : NrBucati(); }

double TFereastraUsa::GetLeft(int Nr) const { return ElementSau(FStare.FLeft, Nr); }
double TFereastraUsa::GetTop(int Nr) const { return ElementSau(FStare.FTop, Nr); }
void TFereastraUsa::SetLeft(int Nr, double v) { AsazaBucata(FStare.FLeft, Nr, v); }
void TFereastraUsa::SetTop(int Nr, double v) { AsazaBucata(FStare.FTop, Nr, v); }

void TFereastraUsa::AsazaBucata(std::vector<double>& cote, int Nr, double v) {
    // A bad index leaves the window and the panel's hand-arranged flag untouched.
    if (Nr < 0 || Nr >= int(cote.size())) return;
    MarcheazaModificat();
    if (FParintePanou) FParintePanou->FSaAranjatManual = true;
    cote[size_t(Nr)] = v;
}

void TFereastraUsa::SetLeftSel(double v) {
    // An unchanged value must not mark the window or make the panel count as arranged by hand,
    // which SetLeft would do.
    if (v == LeftSel()) return;
    MarcheazaSchimbat();
    SetLeft(FNrBucataSel, v);
}

void TFereastraUsa::SetTopSel(double v) {
    if (v == TopSel()) return;
    MarcheazaSchimbat();
    SetTop(FNrBucataSel, v);
}

// The left side runs upwards and the right one downwards. A side that is not plumb has its outermost point for both.
TKSPointD TFereastraUsa::Colt(int Nr, bool Stanga, bool Sus) const {
    if (!FFormaNereg) return {Stanga ? GetLeft(Nr) : GetRight(Nr), Sus ? GetTop(Nr) : GetBottom(Nr)};
    TKSPointD colt = Stanga ? FFormaNereg->PunctSt() : FFormaNereg->PunctDr();
    const TLatura* latura = Stanga ? FFormaNereg->LaturaSt() : FFormaNereg->LaturaDr();
    // P2 is the upper end on the left side and the lower end on the right, so left-top and
    // right-bottom take P2, the other two P1.
    if (latura->EsteDreaptaVerticala()) colt = Stanga == Sus ? latura->P2() : latura->P1();
    // The outline lies inside the additional profiles, and the corner outside.
    if (!Stanga) colt.X += FPrSup->FC_TotalExtSt + FPrSup->FC_TotalExtDr;
    // Both thicknesses are added, since the far corner lies beyond the profiles of both sides: 30
    // above and 20 below move it by 50. Near corners need no shift.
    if (!Sus) colt.Y += FPrSup->FC_TotalExtSus + FPrSup->FC_TotalExtJos;
    return AdunaPuncte(colt, {GetLeft(Nr), GetTop(Nr)});
}

TKSPointD TFereastraUsa::GetLeftTop(int Nr) const { return Colt(Nr, true, true); }
TKSPointD TFereastraUsa::GetRightTop(int Nr) const { return Colt(Nr, false, true); }
TKSPointD TFereastraUsa::GetLeftBottom(int Nr) const { return Colt(Nr, true, false); }
TKSPointD TFereastraUsa::GetRightBottom(int Nr) const { return Colt(Nr, false, false); }

double TFereastraUsa::GetLeft_Privitor(int Nr) const {
    if (FVarDefO->swDesenVedereDinInterior || !FParintePanou) return GetLeft(Nr);
    const double latimePanou = FParintePanou->TotalWidth(); // may move the pieces
    // Mirrored, the right edge becomes the left one: in a panel 2000 wide, a piece from 100 to 700
    // starts at 1300. The width is fetched in its own statement because the order of two calls
    // within one expression isn't fixed.
    return latimePanou - GetRight(Nr);
}

void TFereastraUsa::AssignLeftTop(const TFereastraUsa& Sursa) {
    for (const auto cote : {&TValoriFerUsa::FLeft, &TValoriFerUsa::FTop}) {
        const std::vector<double>& din = Sursa.FStare.*cote;
        // Copies as many entries as both have; further pieces here keep their positions.
        std::copy_n(din.begin(), std::min(din.size(), (FStare.*cote).size()), (FStare.*cote).begin());
    }
}
