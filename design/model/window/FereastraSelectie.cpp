// What is selected in a window, and the hit tests that turn a point of its drawing into an opening or a side.
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/Parcurgere.h"

#include <ranges>

namespace {

// The number -1 stands for no opening throughout the selection and the hit tests.
int Numarul(const TOchi* ochi) { return ochi ? ochi->FNrOchi : -1; }

} // namespace

// ---- The state ----

void TFereastraUsa::SetOchiSel(int Nr) {
    // The old opening has to be unmarked before FOchiSel is overwritten, because OchiSelectat
    // finds it through that number.
    if (TOchi* vechi = OchiSelectat()) vechi->FSelectat = false;
    FStare.FOchiSel = Nr;
    // Zero and negative numbers only deselect. The lines below then drop the further openings, the
    // bar and the side of the added frame, so that nothing from an earlier selection remains.
    if (TOchi* nou = Nr > 0 ? OchiSelectat() : nullptr) nou->FSelectat = true;
    FOchiuriSel.clear();
    FStare.FBandouSelectat.Reset();
    FStare.FLaturaAdausTocSelectata = -1;
}

TOchi* TFereastraUsa::OchiSelectat() const { return OchiSel() < 0 ? nullptr : GetOchiDupaNr(OchiSel()); }
// Writes the number only. Unlike SetOchiSel, it touches neither the FSelectat marks nor the
// further openings, the bar or the side.
void TFereastraUsa::SetOchiSelectat(TOchi* O) { FStare.FOchiSel = Numarul(O); }
int TFereastraUsa::GetOchiuriSel(int Index) const { return ElementSau(FOchiuriSel, Index, -1); }

// Even an empty bar selection deselects the openings, which SetLaturaAdausTocSelectata makes use
// of.
void TFereastraUsa::SetBandouSelectat(const TBandouSelectat& v) {
    FStare.FBandouSelectat = v;
    FStare.FOchiSel = -1;
    FOchiuriSel.clear();
}

void TFereastraUsa::SetLaturaAdausTocSelectata(int Nr) {
    // Stores -1 if the window has no shape or the shape has no side with that number. The openings
    // are then cleared through an empty bar selection, because SetOchiSel would set the side back
    // to -1.
    FStare.FLaturaAdausTocSelectata = FFormaNereg && FFormaNereg->LaturaDupaNr(Nr) ? Nr : -1;
    SetBandouSelectat({});
}

// An unknown number leaves the selection as it is, whereas SetOchiSel would clear it.
void TFereastraUsa::SelecteazaOchi(int Nr) {
    if (GetOchiDupaNr(Nr)) SetOchiSel(Nr);
}

void TFereastraUsa::SelecteazaRadacina() { SetOchiSel(Numarul(OchiRadacina())); }
void TFereastraUsa::SelecteazaOchiCuTermopanNr(int NrTermopan) { SetOchiSelectat(OchiDupaNrUmplutura(NrTermopan)); }
bool TFereastraUsa::PoateSelectaOchiParinte() const { return OchiSelectat() && OchiulDinJur(OchiSelectat()); }

TOchi* TFereastraUsa::SelecteazaOchiParinte() {
    if (!PoateSelectaOchiParinte()) return nullptr;
    TOchi* parinte = OchiulDinJur(OchiSelectat());
    SetOchiSel(parinte->FNrOchi);
    return parinte;
}

int TFereastraUsa::SelecteazaToateOchiurileDinOchiul(TOchi* O) {
    if (O->NrOchiuri() >= 2) {
        // The first child becomes the main selection and the others go into FOchiuriSel. This call
        // must come first, since it empties that list.
        SetOchiSel(O->FOchiuri[0]->FNrOchi);
        for (const auto& copil : O->FOchiuri | std::views::drop(1)) FOchiuriSel.push_back(copil->FNrOchi);
    }
    // Returns how many openings were added to the main one: 3 for four children. With one child or
    // none nothing is selected, and the result is 0 or -1.
    return O->NrOchiuri() - 1;
}

// Works only on the further openings; the main one in FOchiSel is not looked at.
void TFereastraUsa::OchiuriSel_SelectSauDeselect(int NrOchi) {
    if (const auto gasit = std::ranges::find(FOchiuriSel, NrOchi); gasit != FOchiuriSel.end())
        FOchiuriSel.erase(gasit);
    else
        FOchiuriSel.push_back(NrOchi);
}

void TFereastraUsa::SelecteazaLaturaAnterioara() {
    if (FFormaNereg) FFormaNereg->SelecteazaLaturaAnterioara();
}

void TFereastraUsa::SelecteazaLaturaUrmatoare() {
    if (FFormaNereg) FFormaNereg->SelecteazaLaturaUrmatoare();
}

void TFereastraUsa::DeselecteazaTotul() {
    DeselecteazaOchi(); // with the further openings and the bar
    DeselecteazaSprosuri();
}

// ---- Hit tests ----

TKSPointD TFereastraUsa::PunctDinDesen(int CoordX, int CoordY) {
    // Also records the side from which the window is seen, so even a plain hit test changes
    // FVarDefO.
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    // Takes off the painted margins left and above: with 50 above, a Y of 350 becomes 300. Only X
    // then goes through CotaVedereIntExt, because a change between the inside and outside view
    // affects the horizontal direction alone.
    return {double(RoundSigur(CotaVedereIntExt(Width(), CoordX - RoundSigur(TotalLeftPaintWidth())))),
            double(CoordY - RoundSigur(TotalTopPaintHeight()))};
}

// A shape takes the point of the drawing as it is. The edge of a rectangular opening is outside.
bool TFereastraUsa::OchiulContinePunctul(TOchi* O, int CoordX, int CoordY) {
    if (O->FFormaNereg) return O->FFormaNereg->PunctInterior(CoordX, CoordY);
    const TKSPointD punct = PunctDinDesen(CoordX, CoordY);
    return O->Left() < punct.X && punct.X < O->Right() && O->Top() < punct.Y && punct.Y < O->Bottom();
}

// Searches from the back, so of several openings under the point the last one in FOchiuri wins.
// The test runs before the geometry, which is then worked out only for possible openings. No hit
// gives -1.
template <class TTest>
int TFereastraUsa::NrUltimuluiOchiLaPunct(int CoordX, int CoordY, TTest Test) {
    for (TOchi* ochi : FOchiuri | std::views::reverse)
        if (Test(ochi) && OchiulContinePunctul(ochi, CoordX, CoordY)) return ochi->FNrOchi;
    return -1;
}

int TFereastraUsa::NrOchiLaPunct(int CoordX, int CoordY) {
    // Only openings that are neither split nor ringed count, so the hit is the innermost one and
    // not an opening around it.
    const auto frunza = [](const TOchi* ochi) { return !EOchiImpartitSauCuCercevea(ochi); };
    // Without a shape the last hit is taken, with a shape the first one in FOchiuri.
    if (!FFormaNereg) return NrUltimuluiOchiLaPunct(CoordX, CoordY, frunza);
    return Numarul(
        Primul(FOchiuri, [&](TOchi* ochi) { return frunza(ochi) && OchiulContinePunctul(ochi, CoordX, CoordY); }));
}

int TFereastraUsa::NrOchiInteriorCerceveaLaPunct(int CoordX, int CoordY) {
    return NrUltimuluiOchiLaPunct(CoordX, CoordY, EsteInteriorulUneiCercevele);
}

int TFereastraUsa::NrOchiCuCerceveaLaPunct(int CoordX, int CoordY) {
    // Finds the opening that carries the ring, while NrOchiInteriorCerceveaLaPunct finds the one
    // inside it.
    return NrUltimuluiOchiLaPunct(CoordX, CoordY, [](TOchi* ochi) { return !ochi->EOchiImpartit() && ochi->FRama; });
}

int TFereastraUsa::NrOchiCuTermopanLaPunct(int CoordX, int CoordY) {
    return NrUltimuluiOchiLaPunct(CoordX, CoordY, [](TOchi* ochi) { return ochi->EOchiCuGeamDimPeste0mm(); });
}

// Starts from the innermost opening under the point and climbs outwards until one lies directly in
// the frame. A miss gives null at the start and so -1.
int TFereastraUsa::NrOchiInTocLaPunct(int CoordX, int CoordY) {
    TOchi* ochi = GetOchiDupaNr(NrOchiLaPunct(CoordX, CoordY));
    while (ochi && !ochi->EOchiInToc()) ochi = OchiulDinJur(ochi);
    return Numarul(ochi);
}

int TFereastraUsa::NrOchiPeToculDeJosLaPunct(int CoordX, int CoordY) {
    TOchi* ochi = GetOchiDupaNr(NrOchiInTocLaPunct(CoordX, CoordY));
    if (!ochi) return -1;
    // Climbs from the opening in the frame until its bottom profile is the same as that of the
    // root; the root itself ends the climb. If the opening reached is split, the result is -1.
    const int idTocJos = OchiRadacina()->PProfilJos()->IDUnicProfil;
    while (ochi->FParinteOchi && ochi->PProfilJos()->IDUnicProfil != idTocJos) ochi = ochi->FParinteOchi;
    return ochi->EOchiImpartit() ? -1 : ochi->FNrOchi;
}

// Finds the nearest side of the shape by dropping a perpendicular from the point onto the line of
// each side. There is no limit on the distance, and of two equally near sides the first one stays.
int TFereastraUsa::IntoarceLaturaAdausTocSelectata(int CoordX, int CoordY) {
    if (!FFormaNereg) return -1;
    const TKSPointD punct = PunctDinDesen(CoordX, CoordY);
    int numar = -1;
    double distantaMinima = std::numeric_limits<double>::max();
    for (TLatura* latura : FFormaNereg->LaturiSarindPesteColiniare()) {
        const TKSPointD picior = ProiectiePunctPeDreapta(punct, latura->EcuatieDr(cp0));
        const double distanta = DistantaPuncte(punct, picior);
        // The side ends where the next one that is not collinear begins, so a run of collinear
        // sides is measured as one long side.
        const TKSPointD sfarsit = latura->LDrSarindPesteColiniare()->P1();
        // The foot of the perpendicular must fall between the ends of the side, within the
        // rounding tolerance. Otherwise a point could pick a side whose extended line merely
        // passes close by.
        if (distanta < distantaMinima && PunctPeSegment(picior, latura->P1(), sfarsit, TolerantaRotunjire)) {
            distantaMinima = distanta;
            numar = latura->NrLatura();
        }
    }
    return numar;
}

// ---- Selecting by a point ----

bool TFereastraUsa::SelecteazaNumarul(int Nr) {
    SetOchiSel(Nr);
    return Nr != -1;
}

bool TFereastraUsa::SelecteazaCuPerecheaDePeStulp(int Nr) {
    SetOchiSel(Nr);
    TOchi* ochi = OchiSelectat();
    if (!ochi) return false;
    TOchi* pereche = nullptr;
    if (FFunctiiNV->RO_ProfilStulp(ochi->PProfilSt()->TipProfil)) pereche = ochi->OchiStanga();
    // Looked at after the left side, so with posts on both sides the opening on the right becomes
    // the pair.
    if (FFunctiiNV->RO_ProfilStulp(ochi->PProfilDr()->TipProfil)) pereche = ochi->OchiDreapta();
    if (pereche) FOchiuriSel = {pereche->FNrOchi};
    // The result tells whether an opening was selected; a missing pair does not make it a failure.
    return true;
}

bool TFereastraUsa::Selecteaza(int CoordX, int CoordY, TSetTipSelectie TipSelectie) {
    if (TipSelectie.Contains(tsBandouri) && VerificaBandouApropiat(CoordX, CoordY, true)) {
        // Bars are tried before openings. The number is written directly here, because SetOchiSel
        // would reset the bar selection.
        FStare.FOchiSel = -1;
        return true;
    }
    if (SelecteazaNumarul(NrOchiLaPunct(CoordX, CoordY))) return true;
    if (!TipSelectie.Contains(tsAdausToc)) return false;
    // Reached only when no opening was hit. A miss here stores -1, which the return below reports
    // as false.
    SetLaturaAdausTocSelectata(IntoarceLaturaAdausTocSelectata(CoordX, CoordY));
    return LaturaAdausTocSelectata() != -1;
}

bool TFereastraUsa::SelecteazaCercevea(int CoordX, int CoordY) {
    return SelecteazaNumarul(NrOchiInteriorCerceveaLaPunct(CoordX, CoordY));
}

bool TFereastraUsa::SelecteazaOchiCuTermopan(int CoordX, int CoordY) {
    return SelecteazaNumarul(NrOchiCuTermopanLaPunct(CoordX, CoordY));
}

bool TFereastraUsa::SelecteazaOchiInToc(int CoordX, int CoordY) {
    return SelecteazaNumarul(NrOchiInTocLaPunct(CoordX, CoordY));
}

bool TFereastraUsa::SelecteazaOchiCuCercevea(int CoordX, int CoordY) {
    return SelecteazaCuPerecheaDePeStulp(NrOchiCuCerceveaLaPunct(CoordX, CoordY));
}

bool TFereastraUsa::SelecteazaToculCompletSauOchiNeimpartitPeToculDeJos(int CoordX, int CoordY) {
    return SelecteazaCuPerecheaDePeStulp(NrOchiPeToculDeJosLaPunct(CoordX, CoordY));
}

bool TFereastraUsa::SelecteazaPunctApropiat(int CoordX, int CoordY, int DistCaptura) {
    const TKSPointD punct = PunctDinDesen(CoordX, CoordY);
    // The limit shrinks to the distance of each nearer corner: with a capture distance of 10 and
    // corners at 8 and 5, the one at 5 ends up selected. A corner at exactly 10 is not caught, and
    // a miss leaves the selected side alone.
    double limita = DistCaptura;
    for (TLatura* latura : Laturile(FFormaNereg))
        if (const double distanta = DistantaPuncte(punct, latura->P1()); distanta < limita) {
            limita = distanta;
            FFormaNereg->FLaturaSelectata = latura;
        }
    return limita < DistCaptura;
}
