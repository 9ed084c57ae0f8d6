// The ring of an irregular shape: building and walking it, its form and measures, its inner points and division records.
#include "design/model/shape/FormaNereg.h"

#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

#include <array>

namespace {

// Walks the ring in order and stops at the first match; null means none, so callers also use the
// result as a yes or no.
template <class TConditie>
TLatura* PrimaLatura(const TFormaNereg& forma, TConditie conditie) {
    for (TLatura* latura : forma)
        if (conditie(*latura)) return latura;
    return nullptr;
}

template <class TConditie>
int NumaraLaturi(const TFormaNereg& forma, TConditie conditie) {
    int numar = 0;
    for (const TLatura* latura : forma) numar += conditie(*latura);
    return numar;
}

// The four sides are straight, and their start points are the corners of an upright rectangle.
bool SuntColturiDeDreptunghi(const std::array<const TLatura*, 4>& laturi) {
    // An arch rules the rectangle out even when its corners fit.
    if (std::ranges::any_of(laturi, &TLatura::AreBolta)) return false;
    const auto acelasiX = [&](int a, int b) { return std::abs(laturi[a]->FX - laturi[b]->FX) <= TolerantaAsezare; };
    const auto acelasiY = [&](int a, int b) { return std::abs(laturi[a]->FY - laturi[b]->FY) <= TolerantaAsezare; };
    // The ring may begin with an upright side or a level one. Starts at (0,0), (1000,0),
    // (1000,500), (0,500) fail the first pattern and fit the second: 0 and 1 share Y, 2 and 3
    // share Y, 1 and 2 share X, 3 and 0 share X.
    return (acelasiX(1, 0) && acelasiX(3, 2) && acelasiY(2, 1) && acelasiY(0, 3)) ||
           (acelasiY(1, 0) && acelasiY(3, 2) && acelasiX(2, 1) && acelasiX(0, 3));
}

// The middle of the chord, moved outwards by that distance.
TKSPointD MijlocInAfara(TKSPointD p1, TKSPointD p2, double distanta) {
    // Sides run clockwise and Y grows downwards, so (dy, -dx) points out of the shape. A chord
    // from (0,0) to (1000,0) with a distance of 100 gives (500,-100), above the top side. A
    // negative distance moves the point inwards.
    const TKSPointD mijloc = MijloculSegmentului(p1, p2);
    const double coarda = DistantaPuncte(p1, p2);
    // Such a chord has no direction, and dividing by its length would spoil the result.
    if (coarda < 1e-20) return mijloc;
    return {mijloc.X + distanta * (p2.Y - p1.Y) / coarda, mijloc.Y - distanta * (p2.X - p1.X) / coarda};
}

template <class TPunct>
TKSPointD MediaPunctelor(const TFormaNereg& forma, TPunct punctulLaturii) {
    // Each side counts once whatever its length, so a side split in two pulls the mean towards
    // itself. The division needs at least one side, which the constructor creates and ScoateLatura
    // never takes away.
    TKSPointD suma;
    for (const TLatura* latura : forma) suma.AddPoint(punctulLaturii(*latura));
    const int numar = forma.NrLaturi();
    return {suma.X / numar, suma.Y / numar};
}

// The apexes of the opening symbols: opposite a side and opposite its two neighbours.
struct TVarfuri {
    TKSPointD Oscilant, BatantSt, BatantDr;
    TLatura* LaturaOpusa;
};

// In a triangle the point opposite a side is a corner, the end of the next side, and not the point
// hit from the middle. LaturaOpusa may be null, which the caller has to check.
TVarfuri VarfuriOpuse(TFormaNereg& forma, TLatura* latura) {
    const TPunctPeLatura opus = LaturaLovitaDinMijloc(forma, latura);
    return {forma.EsteTriunghi() ? latura->FLDr->P2() : opus.Punct, LaturaLovitaDinMijloc(forma, latura->FLSt).Punct,
            LaturaLovitaDinMijloc(forma, latura->FLDr).Punct, opus.Latura};
}

// Returns the record itself and not a copy, so writing through the pointer changes the shape. An
// index outside the list is a caller's error.
TImpartLat* Inregistrarea(TDimImpartLat& bandouri, int index) {
    NV_CHECK(index >= 0 && index < std::ssize(bandouri));
    return &bandouri[index];
}

} // namespace

// ---- Building the ring ----

TFormaNereg::TFormaNereg(double X, double Y, double HBolta, int DirBolta, bool Prag, TOchi* AParinteOchi,
                         TNVEngine* NVEngine)
    : TReferinteMotor(NVEngine) {
    FLaturiDetinute.reserve(4);
    FLaturiDetinute.push_back(std::make_unique<TLatura>(X, Y, HBolta, DirBolta, Prag, AParinteOchi, this, NVEngine));
    FLatura = FLaturaSelectata = FLaturiDetinute.back().get();
    // A lone side is its own neighbour on both sides. The ring is therefore closed from the start,
    // and inserting needs no case for an empty one.
    FLatura->FLDr = FLatura->FLSt = FLatura;
}

TFormaNereg::~TFormaNereg() = default;

// The side before FLatura is the last one, so sides end up in the order in which they are added:
// A, then B, then C gives A, B, C and back to A.
TLatura* TFormaNereg::AdaugaLatura(double X, double Y, double HBolta, int DirBolta, bool Prag) {
    return InsereazaLatura(FLatura->FLSt, X, Y, HBolta, DirBolta, Prag);
}

// The shape owns the new side through FLaturiDetinute, which is in order of creation; the order
// around the ring is only in FLDr and FLSt. Pointers to sides stay valid when that list grows,
// because it holds each side by pointer. The new side takes over the parents of the one it
// follows.
TLatura* TFormaNereg::InsereazaLatura(TLatura* Dupa, double X, double Y, double HBolta, int DirBolta, bool Prag) {
    NV_CHECK(Dupa && Dupa->FParinteFormaN == this);
    FLaturiDetinute.push_back(std::make_unique<TLatura>(X, Y, HBolta, DirBolta, Prag, nullptr, this, FNVEng));
    TLatura* noua = FLaturiDetinute.back().get();
    noua->FParinteOchi = Dupa->FParinteOchi;
    noua->FParinteFereastraUsa = Dupa->FParinteFereastraUsa;
    noua->FLSt = Dupa;
    noua->FLDr = Dupa->FLDr;
    // The old next side must be linked back before Dupa->FLDr is overwritten, or it could no
    // longer be reached from here. With a lone side both lines change Dupa itself, which gives a
    // ring of two.
    Dupa->FLDr->FLSt = noua;
    Dupa->FLDr = noua;
    return noua;
}

// Takes the side out of the ring but leaves it in FLaturiDetinute, so the object still exists
// afterwards and keeps its own FLSt and FLDr. Whatever pointed to it in this shape moves on to the
// next side.
void TFormaNereg::ScoateLatura(TLatura* L) {
    // Refuses null, a side of another shape, one already taken out, and the last one left, since a
    // ring can't be empty.
    NV_CHECK(NrLatura(L) >= 0 && L->FLDr != L);
    TLatura *anterioara = L->FLSt, *urmatoarea = L->FLDr;
    anterioara->FLDr = urmatoarea;
    urmatoarea->FLSt = anterioara;
    // The additional profiles have links of their own that run beside the ring. They must be
    // closed over the gap too; a neighbour without such profiles leaves a null link.
    if (anterioara->FProfileSupLatura) anterioara->FProfileSupLatura->FPrSupDr = urmatoarea->FProfileSupLatura.get();
    if (urmatoarea->FProfileSupLatura) urmatoarea->FProfileSupLatura->FPrSupSt = anterioara->FProfileSupLatura.get();

    // When FLatura itself goes, the ring starts at the next side and the numbers shift: the former
    // number 1 becomes 0.
    for (TLatura** referinta : {&FLatura, &FLaturaSelectata, &FLaturaImp, &FLaturaBalamaleCcv, &FLaturaManerCcv,
                                &FLaturaBalamaleOchiCuCcv, &FLaturaManerOchiCuCcv})
        if (*referinta == L) *referinta = urmatoarea;
    // Division records refer to sides as well, in both lists, and would otherwise point to one
    // outside the ring.
    for (TImpartLat& bandou : FDimImpartLat) bandou.InlocuiesteLatura(L, urmatoarea);
    for (TImpartLat& bandou : FDimImpartLatGrupa) bandou.InlocuiesteLatura(L, urmatoarea);
}

// ---- Walking it ----

TArrayOfTLatura TFormaNereg::Laturi() const {
    // The result is a list apart from the ring, so a caller can insert or remove sides while going
    // through it.
    TArrayOfTLatura laturi;
    laturi.reserve(FLaturiDetinute.size());
    for (TLatura* latura : *this) laturi.push_back(latura);
    return laturi;
}

TArrayOfTLatura TFormaNereg::LaturiSarindPesteColiniare() const {
    // FLatura may lie in the middle of a run of collinear sides. Starting at the first of the run
    // keeps it from being split over both ends of the list; the result need not begin with
    // FLatura.
    TLatura* prima = FLatura->LStColiniarPrima();
    TArrayOfTLatura laturi{prima};
    for (TLatura* latura = prima->FLDr; latura != prima; latura = latura->FLDr)
        if (!latura->FEsteColiniaraCuLaturaSt) laturi.push_back(latura);
    return laturi;
}

int TFormaNereg::NrLaturi() const {
    // Counted on the ring, because FLaturiDetinute still holds sides that were taken out.
    return NumaraLaturi(*this, [](const TLatura&) { return true; });
}

int TFormaNereg::NrLaturiDistincte() const {
    // Counts the last side of each collinear run. A rectangle whose top is in two pieces has 5
    // sides, 4 of them distinct.
    return NumaraLaturi(*this, [](const TLatura& latura) { return !latura.EsteColiniaraCuLaturaDr(); });
}

TLatura* TFormaNereg::LaturaDupaNr(int Nr) const {
    // Pairs with the -1 of NrLatura: a side that was not found stays null when its number is
    // looked up in another shape.
    if (Nr < 0) return nullptr;
    TLatura* latura = FLatura;
    // Numbers past the end go round again: 5 among four sides is 5 % 4 = 1.
    for (int pasi = Nr % NrLaturi(); pasi > 0; --pasi) latura = latura->FLDr;
    return latura;
}

// Counts from FLatura, which is 0. Null and sides outside this ring give -1, which the checks in
// this class rely on.
int TFormaNereg::NrLatura(const TLatura* Lat) const {
    int numar = 0;
    for (const TLatura* latura : *this) {
        if (latura == Lat) return numar;
        ++numar;
    }
    return -1;
}

TLatura* TFormaNereg::LaturaDupaIDProfil(int ID) const {
    // Looks at the next side at each step, so FLatura is tested last and the side after it is
    // preferred when several match.
    for (const TLatura* latura : *this)
        if (latura->FLDr->FProfil.AreIDUnicProfilOricare(ID)) return latura->FLDr;
    return nullptr;
}

bool TFormaNereg::AreIDUnicProfil(int ID) const { return LaturaDupaIDProfil(ID) != nullptr; }

bool TFormaNereg::AreTipProfil(const QString& Tip) const {
    return PrimaLatura(*this, [&](const TLatura& latura) { return latura.FProfil.TipProfil == Tip; });
}

// Adds up the distances between the two starts and the two ends. One end would not do, since two
// sides meet in each corner. Both shapes must use the same coordinates.
TLatura* TFormaNereg::LaturaSimilara(const TLatura* ALaturaAltaFormaN) const {
    return LaturaCuMinim([&](const TLatura& latura) {
        return DistantaPuncte(latura.P1(), ALaturaAltaFormaN->P1()) +
               DistantaPuncte(latura.P2(), ALaturaAltaFormaN->P2());
    });
}

std::vector<TProfileSupLatura*> TFormaNereg::ListaProfileSupLat() const {
    std::vector<TProfileSupLatura*> liste;
    // One entry for each collinear run, taken from its first side; an entry is null where that
    // side has no additional profiles.
    for (const TLatura* latura : *this)
        if (!latura->FEsteColiniaraCuLaturaSt) liste.push_back(latura->FProfileSupLatura.get());
    return liste;
}

TArrayOfTLatura TFormaNereg::LaturiTocJos() const {
    TArrayOfTLatura laturi;
    for (TLatura* latura : *this)
        if (FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfilConsDeb) && PozObligatorieProfil(latura) == ppJos)
            laturi.push_back(latura);
    return laturi;
}

std::vector<TCodOtelDXF> TFormaNereg::CoduriOtelLatura(TPozitieProfilSDSJ APozLatura) const {
    TLatura* latura = LaturaDupaPozitie(APozLatura);
    return latura ? latura->CoduriOtel() : std::vector<TCodOtelDXF>();
}

// Without a marked side this falls back on the bottom one, so a result does not prove that a
// threshold exists.
TLatura* TFormaNereg::LaturaPrag() const {
    TLatura* prag = PrimaLatura(*this, [](const TLatura& latura) { return latura.FswPrag; });
    return prag ? prag : LaturaJos();
}

void TFormaNereg::SetLaturaSelectata(TLatura* Value) {
    // Null or a side of another shape leaves the selection as it was; it can't be cleared this
    // way.
    if (NrLatura(Value) >= 0) FLaturaSelectata = Value;
}

void TFormaNereg::SelecteazaLatura(double X, double Y) {
    FLaturaSelectata = LaturaCuMinim([&](const TLatura& latura) {
        // The bulge is not passed on, so an arch is judged by its two end points alone.
        return DistantaPunctDreapta({X, Y}, latura.P1(), latura.P2());
    });
}

// ---- Its form ----

bool TFormaNereg::EsteDreptunghi() const {
    // Counts actual sides: a rectangle with a split side fails here and passes in
    // EsteDreptunghiChiarSiColiniar.
    return NrLaturi() == 4 && SuntColturiDeDreptunghi({FLatura, FLatura->FLDr, FLatura->FLDr->FLDr, FLatura->FLSt});
}

bool TFormaNereg::EsteDreptunghiChiarSiColiniar() const {
    // This also guarantees the four entries that are indexed below.
    if (NrLaturiDistincte() != 4) return false;
    const TArrayOfTLatura laturi = LaturiSarindPesteColiniare();
    return SuntColturiDeDreptunghi({laturi[0], laturi[1], laturi[2], laturi[3]});
}

bool TFormaNereg::EsteCuBolta() const { return NrBoltePeLaturi() > 0; }

bool TFormaNereg::AreBolte() const {
    // Compares the height of the bulge itself, where EsteCuBolta goes by each side's AreBolta().
    return PrimaLatura(*this, [](const TLatura& latura) { return latura.FHBolta > BoltaNeglijabila; });
}

int TFormaNereg::NrBoltePeLaturi() const {
    return NumaraLaturi(*this, [](const TLatura& latura) { return latura.AreBolta(); });
}

int TFormaNereg::NrBolteImpartiri() const {
    // Counts arched bars, not sides, and leaves out the records in FDimImpartLatGrupa.
    return int(std::ranges::count_if(FDimImpartLat,
                                     [](const TImpartLat& bandou) { return bandou.HBolta > BoltaNeglijabila; }));
}

bool TFormaNereg::AreUnghiuri() const {
    // One end of one side is enough: a cut of 60 makes this true.
    return PrimaLatura(*this, [](const TLatura& latura) {
        return !Unghi45sau90(latura.UnghiDebitareSt(false), 0.5) || !Unghi45sau90(latura.UnghiDebitareDr(false), 0.5);
    });
}

// ---- Measures ----

TLimite TFormaNereg::DeterminaMargini(TTipCotaProfil TipCota) const {
    // Kinds of measure after cpBuza have no margins here, so DeterminaDimensiuni gives 0 by 0 for
    // them.
    if (TipCota > cpBuza) return {0, 0, 0, 0};
    TLimite limite;
    for (const TLatura* latura : *this) limite.Cuprinde(latura->Margini(TipCota));
    return limite;
}

TKSPointD TFormaNereg::DeterminaDimensiuni(TTipCotaProfil TipCota) const {
    const TLimite limite = DeterminaMargini(TipCota);
    return {limite.XMax - limite.XMin, limite.YMax - limite.YMin};
}

double TFormaNereg::SuprafataAproxMP() const { return std::abs(SuprafataCuSensMP()); }

// Sums the cross products of the corners, which gives twice the area, positive for a clockwise
// ring. For 1000 by 2000 mm the sum is 4,000,000, halved and divided by 1e6: 2 square metres. The
// segment between an arch and its chord is added when it bulges outwards and taken off when it
// bulges inwards.
double TFormaNereg::SuprafataCuSensMP() const {
    double poligon = 0, segmente = 0;
    for (const TLatura* latura : *this) {
        // Measured from the first corner, which leaves the area unchanged and keeps the products
        // small for a shape far from the origin.
        const TKSPointD p1 = ScadePuncte(latura->P1(), FLatura->P1()), p2 = ScadePuncte(latura->P2(), FLatura->P1());
        poligon += p1.X * p2.Y - p2.X * p1.Y;
        if (latura->AreBolta()) segmente += latura->FDirBolta * SuprafataSegmentCerc(latura->FHBolta, latura->Length());
    }
    return poligon / 2 / 1e6 + segmente / 1e6;
}

double TFormaNereg::PerimetruML() const {
    double perimetru = 0;
    for (const TLatura* latura : *this)
        perimetru += latura->AreBolta() ? LungimeArc(latura->Length(), latura->FHBolta) : latura->Length();
    // From millimetres to metres: 1000 by 2000 mm gives 6.
    return perimetru / 1000;
}

TKSPointD TFormaNereg::CentruDeGreutate() const {
    return MediaPunctelor(*this, [](const TLatura& latura) {
        // The point on an arch is its top, brought in by the width of the profile: a bulge of 200
        // with a width of 70 lies 130 outside the chord. Straight sides give their middle.
        return MijlocInAfara(latura.P1(), latura.P2(), latura.AreBolta() ? latura.FHBolta - latura.FProfil.C_Total : 0);
    });
}

TKSPointD TFormaNereg::CentruDeGreutateGeam() const {
    return MediaPunctelor(*this, [](const TLatura& latura) {
        // The end of a side is taken as the start of the next one at the same depth, so the two
        // share one corner of the pane.
        return MijlocInAfara(latura.P1C(cpTotal), latura.FLDr->P1C(cpTotal), latura.HBoltaC(cpTotal));
    });
}

// Turns a point of the drawing into window coordinates. Without a parent window the two are the
// same.
TKSPointD TFormaNereg::PunctDinDesen(int CoordX, int CoordY) const {
    TFereastraUsa* fereastra = FLatura->FParinteFereastraUsa;
    if (!fereastra) return {double(CoordX), double(CoordY)};
    PreiaVederea();
    // The margin goes first, because the conversion of X below works with the window's width,
    // measured from its edge. Y is only shifted.
    const double x = double(CoordX) - RoundSigur(fereastra->TotalLeftPaintWidth());
    return {double(RoundSigur(CotaVedereIntExt(fereastra->Width(), x))),
            double(CoordY) - RoundSigur(fereastra->TotalTopPaintHeight())};
}

bool TFormaNereg::PunctInterior(int CoordX, int CoordY) const {
    const TKSPointD punct = PunctDinDesen(CoordX, CoordY);
    const auto esteInAfara = [&](const TLatura& latura) {
        // The end point turned about the start serves as a sample on the outer side of the chord;
        // a point on the same side as the sample lies outside.
        return PuncteDeAceeasiParte(latura.P1(), latura.P2(), punct, RotestePunctMinus90(latura.P1(), latura.P2()));
    };
    const auto esteInCerc = [&](const TLatura& latura, int directie) {
        return latura.FDirBolta == directie && DistantaPuncte(punct, latura.PCentruCerc()) < latura.RazaCerc();
    };
    for (const TLatura* latura : *this) {
        // The first chord that the point lies beyond settles the answer: it is inside only if it
        // lies between some outward arch and its chord.
        if (esteInAfara(*latura))
            return PrimaLatura(*this, [&](const TLatura& bolta) { return esteInAfara(bolta) && esteInCerc(bolta, 1); });
        // Within the chords but inside the circle of a hollow arch, the point is beyond the arch
        // and so outside.
        if (esteInCerc(*latura, -1)) return false;
    }
    return true;
}

// ---- Inner points ----

void TFormaNereg::CalculeazaPuncteInterioare(const TLatura* LCcv, const TLatura* LRamaParinte) {
    // Walks up to three rings in step. LCcv and LRamaParinte must be the sides that belong to
    // FLatura, on rings with the same order of sides; either may be null and then stays null for
    // all sides.
    for (TLatura* latura : *this) {
        latura->CalculeazaPuncteInterioare(LCcv, LRamaParinte);
        if (LCcv) LCcv = LCcv->FLDr;
        if (LRamaParinte) LRamaParinte = LRamaParinte->FLDr;
    }
}

void TFormaNereg::CalculeazaPuncteInterioareTipCota(TTipCotaProfil TipCota, const TLatura* LCcv,
                                                    const TLatura* LRamaParinte) {
    // The same pairing as above, for a single kind of measure.
    for (TLatura* latura : *this) {
        latura->CalculeazaPunctInteriorTipCota(TipCota, LCcv, LRamaParinte);
        if (LCcv) LCcv = LCcv->FLDr;
        if (LRamaParinte) LRamaParinte = LRamaParinte->FLDr;
    }
}

void TFormaNereg::CalculeazaPuncteInterioareCcv_DeLaCotaInt(const TLatura* LCcv) {
    // Here the sash is required, since the loop steps along its ring without testing for null.
    NV_CHECK(LCcv);
    for (TLatura* latura : *this) {
        latura->CalculeazaPunctInteriorCcv_DeLaCotaInt(LCcv);
        LCcv = LCcv->FLDr;
    }
}

// Needs the hinge side; without it no point or handle side is changed.
void TFormaNereg::CalculeazaPuncteOsciloBatant() {
    if (!FLaturaBalamaleCcv) return;
    const TPozitieProfilSDSJ pozitieManer = FFunctiiNV->PozitieProfilOpus(FLaturaBalamaleCcv->PozitieProfil());
    // May find no side in an irregular shape. The fallback further down depends on this null.
    FLaturaManerCcv = LaturaDupaPozitie(pozitieManer);
    const TRama* ccv = FLatura->FParinteOchi ? FLatura->FParinteOchi->FParinteRama : nullptr;
    // The opening that holds the sash records its own handle side at the same position. The
    // fallback below is not passed on to it.
    if (TFormaNereg* formaOchi = ccv && ccv->FParinteOchi ? ccv->FParinteOchi->FFormaNereg.get() : nullptr)
        formaOchi->FLaturaManerOchiCuCcv = formaOchi->LaturaDupaPozitie(pozitieManer);

    const TVarfuri deLaBalamale = VarfuriOpuse(*this, FLaturaBalamaleCcv);
    FXOscilant = deLaBalamale.Oscilant.X, FYOscilant = deLaBalamale.Oscilant.Y;
    FXBatantSt = deLaBalamale.BatantSt.X, FYBatantSt = deLaBalamale.BatantSt.Y;
    FXBatantDr = deLaBalamale.BatantDr.X, FYBatantDr = deLaBalamale.BatantDr.Y;

    // The side hit from the middle of the hinge side stands in for the handle side, so the points
    // from the hinges must be worked out first.
    if (!FLaturaManerCcv) FLaturaManerCcv = deLaBalamale.LaturaOpusa;
    // Without a handle side the Imperial points keep their earlier values.
    if (!FLaturaManerCcv) return;
    // The Imperial points use the same construction, seen from the handle side.
    const TVarfuri deLaManer = VarfuriOpuse(*this, FLaturaManerCcv);
    FXOscilantImperial = deLaManer.Oscilant.X, FYOscilantImperial = deLaManer.Oscilant.Y;
    FXBatantStImperial = deLaManer.BatantSt.X, FYBatantStImperial = deLaManer.BatantSt.Y;
    FXBatantDrImperial = deLaManer.BatantDr.X, FYBatantDrImperial = deLaManer.BatantDr.Y;
}

// ---- Division records ----

TImpartLat* TFormaNereg::DimPImpartLat(int Index) { return Inregistrarea(FDimImpartLat, Index); }
TImpartLat* TFormaNereg::DimPImpartLatGrupa(int Index) { return Inregistrarea(FDimImpartLatGrupa, Index); }

// Pointers to the shape's own records, not to copies; adding or removing records may make them
// invalid.
std::vector<TImpartLat*> TFormaNereg::ListaDimPImpartLat() {
    std::vector<TImpartLat*> bandouri;
    for (TImpartLat& bandou : FDimImpartLat) bandouri.push_back(&bandou);
    return bandouri;
}

// Copies a record between two shapes whose rings must have the same number and order of sides.
// Dest may be a new record or one that is overwritten.
void TFormaNereg::CopiazaImpartLat(TImpartLat& Dest, const TFormaNereg& FormaDest, const TFormaNereg& FormaSursa,
                                   const TImpartLat& Sursa) {
    using T = TImpartLat;
    // The fields are listed by name: one that is missing from these lists keeps its old value in
    // Dest, so a new field of TImpartLat has to be added here to be copied.
    for (double T::*camp : {&T::Dim, &T::X1, &T::Y1, &T::X2, &T::Y2, &T::X1st, &T::Y1st, &T::X2st, &T::Y2st, &T::X1dr,
                            &T::Y1dr, &T::X2dr, &T::Y2dr, &T::Unghi1Impartire, &T::Unghi2Impartire, &T::HBolta})
        Dest.*camp = Sursa.*camp;
    // Pointers to sides can't be copied, as they would lead into the source shape. They go over by
    // number: the source's side 2 becomes this shape's side 2, and null goes through -1 back to
    // null.
    for (TLatura* T::*camp : {&T::LatInt1, &T::LatInt2, &T::LatInt1St, &T::LatInt2St, &T::LatInt1Dr, &T::LatInt2Dr})
        Dest.*camp = FormaDest.LaturaDupaNr(FormaSursa.NrLatura(Sursa.*camp));
    Dest.DirBolta = Sursa.DirBolta;
    Dest.Profil = Sursa.Profil;
    Dest.DreaptaImp = Sursa.DreaptaImp;
    Dest.IDGrupa = Sursa.IDGrupa;
}

// The ring of this shape must be complete before the call, because the sides are looked up in it
// by number. FDimImpartLat is not touched.
void TFormaNereg::Copiaza_DimImpartLatGrupa(const TFormaNereg& FormaSursa) {
    // Drops surplus records and makes room for new ones, so both lists match index by index.
    FDimImpartLatGrupa.resize(FormaSursa.FDimImpartLatGrupa.size());
    for (size_t i = 0; i < FDimImpartLatGrupa.size(); ++i)
        CopiazaImpartLat(FDimImpartLatGrupa[i], *this, FormaSursa, FormaSursa.FDimImpartLatGrupa[i]);
}
