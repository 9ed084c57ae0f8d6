// What is selected in a panel, and the hit tests that find a piece, a connecting profile or a part of a member.
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

#include <ranges>

namespace {

// The edges are outside, so a point exactly on the line between two touching pieces belongs to
// neither. The check on nr comes first because a remembered piece number may exceed a count that
// was lowered since.
bool BucataContine(const TFereastraUsa& membru, int nr, int x, int y) {
    return nr >= 0 && nr < membru.NrBucati() && membru.GetLeft(nr) < x && x < membru.GetRight(nr) &&
           membru.GetTop(nr) < y && y < membru.GetBottom(nr);
}

// From the panel's coordinates, as seen, to the drawing of one piece.
QPoint InBucata(QPoint punct, const TFereastraUsa& membru, int nr) {
    // Takes the point as seen and uses GetLeft_Privitor to match, while BucataContine wants an x
    // already passed through CotaVedereIntExt. Mixing the two would be wrong in one of the views.
    return punct - QPoint(RoundSigur(membru.GetLeft_Privitor(nr)), RoundSigur(membru.GetTop(nr)));
}

} // namespace

// ---- The state ----

void TPanou::SetPozFereastraUsaSel(int Poz) {
    // A single selection excludes the others, so the list of pieces and the connecting profile are
    // dropped even when Poz is -1. Code that must keep them writes FStare.FPozFereastraUsaSel
    // directly.
    FFerUsiSel.clear();
    FProfilLegaturaSel = nullptr;
    FStare.FPozFereastraUsaSel = Poz;
}

TFereastraUsa* TPanou::FereastraUsaSelectata() const {
    return PozFereastraUsaSel() > 0 ? GetFereastraUsaDupaPozitie(PozFereastraUsaSel()) : nullptr;
}

TFereastraUsa* TPanou::GetFerUsiSel(int Index) const {
    return GetFereastraUsaDupaPozitie(ElementSau(FFerUsiSel, Index).Poz);
}
TProfilLegatura* TPanou::GetProfileLegSel(int Index) const { return ElementSau(FProfileLegSel, Index); }

// Found by comparing pointers, since only the pointer is stored. The result is a place in the
// list, or -1 when nothing matches.
int TPanou::IndexProfilLegaturaSel() const {
    for (int i = 0; i < NrProfileLegatura(); ++i)
        if (GetProfileLegatura(i) == FProfilLegaturaSel) return i;
    return -1;
}

int TPanou::PozProfilLegSel() const {
    const int index = IndexProfilLegaturaSel();
    return index < 0 ? -1 : FProfilLegaturaSel->PozitieNrInPanou(index);
}

void TPanou::SetPozProfilLegSel(int Nr) {
    // The remainder of a position counts from 1 and the list from 0, so a remainder of 3 gives
    // index 2. A remainder of 0 gives -1, the same index that Selecteaza passes on after a miss.
    FProfilLegaturaSel = GetProfileLegatura(Nr % FactorProfilLegatura - 1);
    if (FProfilLegaturaSel) FStare.FPozFereastraUsaSel = -1;
}

// Makes one entry per piece, not per member: members with 2 and 1 pieces give three entries.
void TPanou::SelecteazaToateFerUsi() {
    FFerUsiSel.clear();
    for (const auto& membru : FFerestreUsi)
        for (int nr = 0; nr < membru->NrBucati(); ++nr) FFerUsiSel.push_back({membru->Pozitie(), nr});
}

void TPanou::SeteazaOchiSelLaFerSel(int NrOchi) {
    if (TFereastraUsa* membru = FereastraUsaSelectata()) membru->SetOchiSel(NrOchi);
}

void TPanou::SelecteazaOchiurileRadacina() {
    for (const auto& membru : FFerestreUsi) membru->SelecteazaRadacina();
}

TOchi* TPanou::SelecteazaOchiParinteLaFerSel() {
    return FereastraUsaSelectata() ? FereastraUsaSelectata()->SelecteazaOchiParinte() : nullptr;
}

void TPanou::DeselecteazaOchiuriInFerestre() {
    for (const auto& membru : FFerestreUsi) membru->DeselecteazaOchi();
}

void TPanou::DeselecteazaSprosuri() {
    for (const auto& membru : FFerestreUsi) membru->DeselecteazaSprosuri();
    // The panel keeps its own pointers to the two openings chosen for alignment, so they must go
    // together with the members' selection.
    FOchiSprosSel1 = FOchiSprosSel2 = nullptr;
}

void TPanou::DeselecteazaTotul() {
    for (const auto& membru : FFerestreUsi) membru->DeselecteazaTotul();
    DeselecteazaFereastraUsa();
    DeselecteazaSprosuri();
}

// ---- Hit tests; what is drawn later is found first ----

QPoint TPanou::AjusteazaCoordDesen(int CoordX, int CoordY) {
    // The view direction is kept in FVarDefO, not passed along, so it is set from this panel
    // before anything is measured.
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    // Removes what is painted to the left and above: with 50 on the left, x = 120 becomes 70. The
    // result is still as seen on the drawing; the hit tests turn x themselves.
    return {CoordX - RoundSigur(TotalLeftPaintWidth()), CoordY - RoundSigur(TotalTopPaintHeight())};
}

int TPanou::IntoarceFereastraUsaSel(int CoordX, int CoordY) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const int x = RoundSigur(CotaVedereIntExt(TotalWidth(), CoordX));
    const TFereastraUsa* selectata = FereastraUsaSelectata();
    // The selected piece is tried first, so where pieces overlap a second click stays on it
    // instead of jumping to the one drawn on top.
    if (selectata && BucataContine(*selectata, selectata->FNrBucataSel, x, CoordY)) return selectata->Pozitie();
    for (const auto& membru : FFerestreUsi | std::views::reverse)
        for (int nr = membru->NrBucati() - 1; nr >= 0; --nr)
            if (BucataContine(*membru, nr, x, CoordY)) {
                // The hit test also records which piece was hit, and callers read FNrBucataSel
                // right after it. On a miss the old number stays.
                membru->FNrBucataSel = nr;
                return membru->Pozitie();
            }
    return -1;
}

// Gives an index in the list, not a position, or -1 for a miss.
int TPanou::IntoarceProfilLegaturaSel(int CoordX, int CoordY, double Scara) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const int x = RoundSigur(CotaVedereIntExt(TotalWidth(), CoordX));
    // The tolerance is 2 units of the drawing turned into the panel's measure. At a scale of 0.1
    // it is 20, so a profile from 100 to 140 is hit from 80 to 160, ends included. A scale of zero
    // or less gives no tolerance and avoids the division.
    const auto intre = [toleranta = Scara > 0 ? 2 / Scara : 0](int cota, double inceput, double sfarsit) {
        return RoundSigur(inceput - toleranta) <= cota && cota <= RoundSigur(sfarsit + toleranta);
    };
    for (int i = NrProfileLegatura() - 1; i >= 0; --i) {
        const TProfilLegatura& legatura = *GetProfileLegatura(i);
        if (intre(x, legatura.Left(), legatura.Right()) && intre(CoordY, legatura.Top(), legatura.Bottom())) return i;
    }
    return -1;
}

// ---- Selecting by a point ----

void TPanou::Selecteaza(int CoordX, int CoordY, double Scara) {
    const QPoint punct = AjusteazaCoordDesen(CoordX, CoordY);
    TComandaCFU* comanda = ParinteComanda();
    // Runs on a miss too, with -1, so a click beside everything clears the previous selection.
    SetPozFereastraUsaSel(IntoarceFereastraUsaSel(punct.x(), punct.y()));
    // Member positions are the panel's number times the factor plus a remainder, so in a panel
    // numbered 0 they stay below the factor and the order is not told of them.
    if (comanda && PozFereastraUsaSel() > FactorMembruPanou) comanda->SetPozObjSelUnic(PozFereastraUsaSel());

    // Tested even when a member was hit: a profile at the same point wins over it.
    TProfilLegatura* legatura = GetProfileLegatura(IntoarceProfilLegaturaSel(punct.x(), punct.y(), Scara));
    if (!legatura) return;
    FProfilLegaturaSel = legatura;
    // Written directly, because SetPozFereastraUsaSel would clear the profile that was just
    // selected.
    FStare.FPozFereastraUsaSel = -1;
    if (comanda) comanda->SetPozObjSelUnic(PozProfilLegSel());
}

void TPanou::SelecteazaFerUsi(int CoordX, int CoordY) {
    const QPoint punct = AjusteazaCoordDesen(CoordX, CoordY);
    const TFereastraUsa* singura = FereastraUsaSelectata();
    // Copied before the hit test, which may change FNrBucataSel on this very member. With piece 0
    // selected and a click on piece 1, the copy still says 0, and both pieces end up in the list.
    const TFerUsaSelectata aleasa =
        singura ? TFerUsaSelectata{singura->Pozitie(), singura->FNrBucataSel} : TFerUsaSelectata();
    const TFereastraUsa* atinsa = GetFereastraUsaDupaPozitie(IntoarceFereastraUsaSel(punct.x(), punct.y()));
    if (!atinsa) return;
    const TFerUsaSelectata bucata{atinsa->Pozitie(), atinsa->FNrBucataSel};
    // A click on a piece already in the list takes it out and does nothing else.
    if (std::erase(FFerUsiSel, bucata) > 0) return;

    if (singura) {
        // The first click of a multiple selection moves the single selection into the list. If
        // both are the same piece, it is added just once, below.
        if (aleasa != bucata) FFerUsiSel.push_back(aleasa);
        FStare.FPozFereastraUsaSel = -1;
        FProfilLegaturaSel = nullptr;
    }
    FFerUsiSel.push_back(bucata);
}

// Expects a point already adjusted by AjusteazaCoordDesen. Leaves the list of pieces and the
// selected connecting profile as they are.
TFereastraUsa* TPanou::SelecteazaMembrul(QPoint Punct) {
    FStare.FPozFereastraUsaSel = IntoarceFereastraUsaSel(Punct.x(), Punct.y());
    return FereastraUsaSelectata();
}

// The shared path of the selections inside a member: find the piece, clear the openings in all
// members, even on a miss, then pass the point on in that piece's own coordinates. The callable
// may be a member function or a lambda, hence std::invoke.
template <class TSelecteaza>
bool TPanou::SelecteazaInFereastra(int CoordX, int CoordY, TSelecteaza Selecteaza) {
    const QPoint punct = AjusteazaCoordDesen(CoordX, CoordY);
    TFereastraUsa* membru = SelecteazaMembrul(punct);
    DeselecteazaOchiuriInFerestre();
    if (!membru) return false;
    // Relies on FNrBucataSel having just been set by the hit test in SelecteazaMembrul.
    const QPoint propriu = InBucata(punct, *membru, membru->FNrBucataSel);
    return std::invoke(Selecteaza, *membru, propriu.x(), propriu.y());
}

bool TPanou::SelecteazaCercevea(int CoordX, int CoordY) {
    return SelecteazaInFereastra(CoordX, CoordY, &TFereastraUsa::SelecteazaCercevea);
}

bool TPanou::SelecteazaOchiInFer(int CoordX, int CoordY) {
    return SelecteazaInFereastra(
        CoordX, CoordY, [](TFereastraUsa& membru, int x, int y) { return membru.Selecteaza(x, y, {tsOchiuri}); });
}

bool TPanou::SelecteazaOchiCuCerceveaInFer(int CoordX, int CoordY) {
    return SelecteazaInFereastra(CoordX, CoordY, &TFereastraUsa::SelecteazaOchiCuCercevea);
}

bool TPanou::SelecteazaOchiCuTermopanInFer(int CoordX, int CoordY) {
    return SelecteazaInFereastra(CoordX, CoordY, &TFereastraUsa::SelecteazaOchiCuTermopan);
}

bool TPanou::SelecteazaOchiInTocInFer(int CoordX, int CoordY) {
    return SelecteazaInFereastra(CoordX, CoordY, &TFereastraUsa::SelecteazaOchiInToc);
}

bool TPanou::SelecteazaToculCompletSauOchiNeimpartitPeToculDeJosInFer(int CoordX, int CoordY) {
    return SelecteazaInFereastra(CoordX, CoordY, &TFereastraUsa::SelecteazaToculCompletSauOchiNeimpartitPeToculDeJos);
}

// Unlike the selections above, this leaves the openings selected in other members alone.
bool TPanou::SelecteazaOchiRadacinaLaFerSel(int CoordX, int CoordY) {
    TFereastraUsa* membru = SelecteazaMembrul(AjusteazaCoordDesen(CoordX, CoordY));
    if (membru) membru->SelecteazaRadacina();
    return membru != nullptr;
}

// No piece has to contain the point; each is asked in its own coordinates, in list order, and the
// first that accepts ends the search. With Selecteaza false, the panel's selection is not touched.
bool TPanou::VerificaBandouApropiatLaOriceFer(int CoordX, int CoordY, bool Selecteaza) {
    const QPoint punct = AjusteazaCoordDesen(CoordX, CoordY);
    for (const auto& membru : FFerestreUsi)
        for (int nr = 0; nr < membru->NrBucati(); ++nr) {
            const QPoint propriu = InBucata(punct, *membru, nr);
            if (!membru->VerificaBandouApropiat(propriu.x(), propriu.y(), Selecteaza)) continue;
            if (Selecteaza) {
                FStare.FPozFereastraUsaSel = membru->Pozitie();
                membru->FNrBucataSel = nr;
            }
            return true;
        }
    return false;
}

// ---- Glazing bars; only the first piece of each member takes part ----

bool TPanou::SelecteazaSprosuriPtAliniere(int CoordX, int CoordY) {
    const QPoint punct = AjusteazaCoordDesen(CoordX, CoordY);
    // Only the containment test uses this turned x; InBucata below needs the point as seen.
    const int x = RoundSigur(CotaVedereIntExt(TotalWidth(), punct.x()));
    // Members may overlap, so the openings of each one under the point are gathered, with the
    // point in that member's own coordinates, and the choice is made over all of them.
    std::vector<TOchiSubCursor> ochiuri;
    for (const auto& membru : FFerestreUsi)
        if (BucataContine(*membru, 0, x, punct.y())) {
            const QPoint propriu = InBucata(punct, *membru, 0);
            for (TOchi* ochi : membru->FOchiuri) ochiuri.push_back({ochi, propriu.x(), propriu.y()});
        }
    const TAlegereSpros alegere = AlegeSprosPtAliniere(*this, ochiuri);
    // Only this outcome clears the selection in the panel and its members. The caller gets true
    // only when a bar was chosen.
    if (alegere == TAlegereSpros::Pierdut) DeselecteazaSprosuri();
    return alegere == TAlegereSpros::Ales;
}

void TPanou::AliniazaSprosuri() { AliniazaPrimulSpros(*this); }
