// Moving the elements of a panel. Their order is that of the members, each with its pieces, then that of the connecting
// profiles.
#include "design/model/panel/AsezarePanou.h"

#include "design/model/panel/Panou.h"

namespace {

using TElement = TAsezarePanou::TElement;
using TElemente = std::vector<TElement>;
using TCoordonata = double TKSPointD::*;

// Takes a snapshot of positions and sizes. A window with three pieces gives three elements of
// equal size, each at its own place. Aseaza walks the panel in the same order, as elements are
// matched by their index and carry no other identity.
TElemente Elementele(const TPanou& panou) {
    TElemente elemente;
    for (const auto& membru : panou.FFerestreUsi)
        for (int nr = 0; nr < membru->NrBucati(); ++nr)
            elemente.push_back(
                {{membru->GetLeft(nr), membru->GetTop(nr)}, {membru->TotalWidth(), membru->TotalHeight()}});
    for (const auto& legatura : panou.FProfileLegatura)
        elemente.push_back(
            {legatura->LeftTop(), {legatura->Width(), legatura->Height()}, legatura->FPozitie != ppVERTICAL});
    return elemente;
}

// The list must hold as many elements as the panel has pieces and connecting profiles; the
// iterator is not checked against its end.
void Aseaza(TPanou& panou, const TElemente& elemente) {
    // Kept and put back at the end, so that moving elements from here does not alter whether the
    // panel counts as arranged by hand.
    const bool aranjatManual = panou.FSaAranjatManual;
    auto element = elemente.begin();
    for (const auto& membru : panou.FFerestreUsi)
        for (int nr = 0; nr < membru->NrBucati(); ++nr, ++element) {
            membru->SetLeft(nr, element->Loc.X);
            membru->SetTop(nr, element->Loc.Y);
        }
    for (const auto& legatura : panou.FProfileLegatura) {
        legatura->SetLeft(element->Loc.X);
        legatura->SetTop(element->Loc.Y);
        // Of the sizes, just the length of a connecting profile is written back; windows are moved
        // but keep their own size.
        legatura->SetLungime(legatura->FPozitie == ppORIZONTAL ? element->Marime.X : element->Marime.Y);
        ++element;
    }
    panou.FSaAranjatManual = aranjatManual;
}

// Pieces and connecting profiles take turns: piece 0, profile 0, piece 1 and so on. With an
// upright profile 50 wide after a piece of 1000, the next piece starts at 1050. With a lying one
// 50 high under a piece 500 high, it starts at the same X, 550 further down.
void Insira(TElemente& elemente, int nrBucati, TKSPointD inceput = {}) {
    const int nrLegaturi = int(elemente.size()) - nrBucati;
    TKSPointD cursor = inceput;
    // The rightmost edge so far. After a stack of pieces the next column starts there, at the top
    // again, so it clears the widest piece and not merely the last one.
    double dreapta = inceput.X;
    // The loop runs to the larger count, so surplus pieces or profiles are still placed, one after
    // another.
    for (int i = 0; i < std::max(nrBucati, nrLegaturi); ++i) {
        const bool inJos = i < nrLegaturi && elemente[size_t(nrBucati + i)].Culcat;
        const auto aseaza = [&](TElement& element) {
            element.Loc = cursor;
            dreapta = std::max(dreapta, cursor.X + element.Marime.X);
            cursor = inJos ? KSPointD(cursor.X, cursor.Y + element.Marime.Y) : KSPointD(dreapta, inceput.Y);
        };
        if (i < nrBucati) aseaza(elemente[size_t(i)]);
        if (i < nrLegaturi) aseaza(elemente[size_t(nrBucati + i)]);
    }
}

// ---- Elements that lie beside one another ----

double Capat(const TElement& element, TCoordonata axa) { return element.Loc.*axa + element.Marime.*axa; }
TCoordonata Cealalta(TCoordonata axa) { return axa == &TKSPointD::X ? &TKSPointD::Y : &TKSPointD::X; }

// How long the two run beside each other; negative when there is a gap.
double ParteaComuna(const TElement& a, const TElement& b, TCoordonata axa) {
    // Spans of 0 to 1000 and 600 to 1500 share 1000 - 600 = 400. If the second starts at 1200, the
    // result is 1000 - 1200 = -200, the width of the gap.
    return std::min(Capat(a, axa), Capat(b, axa)) - std::max(a.Loc.*axa, b.Loc.*axa);
}

bool SeAting(const TElement& a, const TElement& b) {
    const double peX = ParteaComuna(a, b, &TKSPointD::X), peY = ParteaComuna(a, b, &TKSPointD::Y);
    // Touching means no real gap in either direction and a common stretch in at least one. Side by
    // side with 0 across and 500 along counts; two elements that meet at a corner, with 0 and 0,
    // do not.
    return std::min(peX, peY) > -TolerantaAsezare && std::max(peX, peY) > TolerantaAsezare;
}

// Moves what lies behind an element along the axis, and what hangs on that.
void Impinge(TElemente& elemente, size_t deCare, TCoordonata axa, double cuCat) {
    // The limit is the element's old end, so this has to run before the element gets its new size.
    const double margine = Capat(elemente[deCare], axa) - TolerantaAsezare;
    // The list is both the queue still to be worked through and the record of what has been found,
    // which keeps an element from being moved twice. It grows during the loop, hence the index
    // instead of an iterator.
    std::vector<size_t> impinse{deCare};
    for (size_t n = 0; n < impinse.size(); ++n)
        for (size_t i = 0; i < elemente.size(); ++i) {
            const TElement &dinainte = elemente[impinse[n]], &element = elemente[i];
            if (element.Loc.*axa >= margine && std::ranges::count(impinse, i) == 0 &&
                (ParteaComuna(dinainte, element, Cealalta(axa)) > TolerantaAsezare || SeAting(dinainte, element)))
                impinse.push_back(i);
        }
    // The moves wait until the search is over, because neighbours are recognised by their old
    // positions. The element that pushes stays where it is, and a negative amount draws the others
    // closer.
    for (const size_t i : impinse)
        if (i != deCare) elemente[i].Loc.*axa += cuCat;
}

TCoordonata InLungul(const TElement& legatura) { return legatura.Culcat ? &TKSPointD::X : &TKSPointD::Y; }

// Gives the elements the sizes that they have now; each moves the others. A longer connecting profile moves nothing.
void ImpingeVecinii(TElemente& elemente, const TElemente& acum, size_t nrBucati) {
    for (size_t i = 0; i < elemente.size(); ++i)
        for (const TCoordonata axa : {&TKSPointD::X, &TKSPointD::Y}) {
            // A piece that grows from 1000 to 1200 gives 200, and a neighbour at 1050 goes to
            // 1250. The new size is stored after the push, so the next elements are judged with
            // what has been settled so far.
            const double crestere = acum[i].Marime.*axa - elemente[i].Marime.*axa;
            if (crestere != 0 && (i < nrBucati || axa != InLungul(elemente[i]))) Impinge(elemente, i, axa, crestere);
            elemente[i].Marime.*axa = acum[i].Marime.*axa;
        }
}

// Returns how far the edge of the piece has moved on which an end of the connecting profile lay. The piece to its left or
// above it comes first.
template <class TCapat>
double MutareaCapatului(const TElemente& inainte, const TElemente& acum, size_t nrBucati, const TElement& legatura,
                        TCapat capat) {
    const TCoordonata deLaturi = Cealalta(InLungul(legatura));
    for (const bool dinainte : {true, false})
        for (size_t i = 0; i < nrBucati; ++i)
            if ((inainte[i].Loc.*deLaturi < legatura.Loc.*deLaturi) == dinainte && SeAting(inainte[i], legatura) &&
                std::abs(capat(inainte[i]) - capat(legatura)) < TolerantaAsezare)
                return capat(acum[i]) - capat(inainte[i]);
    // An end that lay on no piece's edge counts as not moved.
    return 0;
}

// Beside pieces that were placed by hand.
void PotrivesteLegaturile(const TElemente& inainte, TElemente& acum, size_t nrBucati) {
    for (size_t i = nrBucati; i < acum.size(); ++i) {
        const TCoordonata axa = InLungul(acum[i]);
        const auto mutarea = [&](auto capat) { return MutareaCapatului(inainte, acum, nrBucati, inainte[i], capat); };
        // The length changes by the movement of the far end less that of the near end. If the far
        // edge goes from 1000 to 1200 and the near one stays, the profile grows by 200; if both
        // move by 200, it keeps its length. The pieces must therefore be in their final places
        // already.
        acum[i].Marime.*axa += mutarea([axa](const TElement& e) { return Capat(e, axa); }) -
                               mutarea([axa](const TElement& e) { return e.Loc.*axa; });
    }
}

// Each was drawn as long as the piece of the same number.
void PotrivesteLegaturileInsirate(const TElemente& inainte, TElemente& acum, size_t nrBucati) {
    // If piece 0 grows from 1400 to 1500 along profile 0, that profile gets 100 more. Profiles
    // beyond the number of pieces have no partner and stay as they are.
    for (size_t i = 0; i < nrBucati && nrBucati + i < acum.size(); ++i) {
        const TCoordonata axa = InLungul(acum[nrBucati + i]);
        acum[nrBucati + i].Marime.*axa += acum[i].Marime.*axa - inainte[i].Marime.*axa;
    }
}

} // namespace

void InsiraElementele(TPanou& Panou) {
    TElemente elemente = Elementele(Panou);
    // The number of pieces is what remains of the elements after the connecting profiles, since a
    // window can count for several.
    Insira(elemente, int(elemente.size()) - Panou.NrProfileLegatura());
    Aseaza(Panou, elemente);
}

TAsezarePanou::TAsezarePanou(TPanou* Panou) {
    // Without a panel the snapshot stays empty.
    if (!Panou) return;
    FElemente = Elementele(*Panou);
    FNrBucati = int(FElemente.size()) - Panou->NrProfileLegatura();
    FSaAranjatManual = Panou->FSaAranjatManual;
    if (FElemente.empty()) return;
    TElemente insirate = FElemente;
    // Whether the panel is in a row is found by laying out a copy from the same starting point and
    // comparing positions. The flag for manual arrangement is not consulted, so a panel put in a
    // row by hand counts as well.
    Insira(insirate, FNrBucati, FElemente[0].Loc);
    FInsirate = std::ranges::equal(insirate, FElemente, [](const TElement& a, const TElement& b) {
        return a.Loc.SimilarTo(b.Loc, TolerantaCalcul);
    });
}

void TAsezarePanou::PuneIn(TPanou& Panou) const {
    // With another number of elements the stored places cannot be matched to the panel, so it is
    // left untouched.
    if (Elementele(Panou).size() != FElemente.size()) return;
    Aseaza(Panou, FElemente);
    // Aseaza keeps the panel's present flag, so the stored one has to be set after it.
    Panou.FSaAranjatManual = FSaAranjatManual;
}

void TAsezarePanou::Urmeaza(TPanou* Panou) const {
    if (!Panou) return;
    const TElemente acum = Elementele(*Panou);
    if (acum.size() != FElemente.size()) { // a window has got another number of pieces
        if (FInsirate) InsiraElementele(*Panou);
        return;
    }
    const auto aceeasiMarime = [](const TElement& a, const TElement& b) { return a.Marime.SimilarTo(b.Marime, 1e-6); };
    // Just sizes are compared. If none has changed, the panel is neither moved nor marked as
    // changed.
    if (std::ranges::equal(acum, FElemente, aceeasiMarime)) return;

    TElemente elemente = acum;
    if (FInsirate) {
        // The profiles get their new lengths first, because the layout that follows uses them for
        // lying profiles.
        PotrivesteLegaturileInsirate(FElemente, elemente, size_t(FNrBucati));
        Insira(elemente, FNrBucati, FElemente[0].Loc);
    } else {
        // Back to the old sizes at the present positions, so that ImpingeVecinii can apply the
        // growth step by step and find the neighbours by where the edges were.
        for (size_t i = 0; i < elemente.size(); ++i) elemente[i].Marime = FElemente[i].Marime;
        ImpingeVecinii(elemente, acum, size_t(FNrBucati));
        PotrivesteLegaturile(FElemente, elemente, size_t(FNrBucati));
    }
    Panou->MarcheazaSchimbat();
    Aseaza(*Panou, elemente);
}
