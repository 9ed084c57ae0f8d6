// Moving the elements of a panel. Their order is that of the members, each with its pieces, then that of the connecting
// profiles.
#include "design/model/panel/AsezarePanou.h"

#include "design/model/panel/Panou.h"

namespace {

using TElement = TAsezarePanou::TElement;
using TElemente = std::vector<TElement>;
using TCoordonata = double TKSPointD::*;

constexpr double Toleranta = 1; // between elements that touch, mm
constexpr double TolerantaInsirare = 0.01;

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

void Aseaza(TPanou& panou, const TElemente& elemente) {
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
        legatura->SetLungime(legatura->FPozitie == ppORIZONTAL ? element->Marime.X : element->Marime.Y);
        ++element;
    }
    panou.FSaAranjatManual = aranjatManual;
}

void Insira(TElemente& elemente, int nrBucati, TKSPointD inceput = {}) {
    const int nrLegaturi = int(elemente.size()) - nrBucati;
    TKSPointD cursor = inceput;
    double dreapta = inceput.X;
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
    return std::min(Capat(a, axa), Capat(b, axa)) - std::max(a.Loc.*axa, b.Loc.*axa);
}

bool SeAting(const TElement& a, const TElement& b) {
    const double peX = ParteaComuna(a, b, &TKSPointD::X), peY = ParteaComuna(a, b, &TKSPointD::Y);
    return std::min(peX, peY) > -Toleranta && std::max(peX, peY) > Toleranta;
}

// Moves what lies behind an element along the axis, and what hangs on that.
void Impinge(TElemente& elemente, size_t deCare, TCoordonata axa, double cuCat) {
    const double margine = Capat(elemente[deCare], axa) - Toleranta;
    std::vector<size_t> impinse{deCare};
    for (size_t n = 0; n < impinse.size(); ++n)
        for (size_t i = 0; i < elemente.size(); ++i) {
            const TElement &dinainte = elemente[impinse[n]], &element = elemente[i];
            if (element.Loc.*axa >= margine && std::ranges::count(impinse, i) == 0 &&
                (ParteaComuna(dinainte, element, Cealalta(axa)) > Toleranta || SeAting(dinainte, element)))
                impinse.push_back(i);
        }
    for (const size_t i : impinse)
        if (i != deCare) elemente[i].Loc.*axa += cuCat;
}

} // namespace

void InsiraElementele(TPanou& Panou) {
    TElemente elemente = Elementele(Panou);
    Insira(elemente, int(elemente.size()) - Panou.NrProfileLegatura());
    Aseaza(Panou, elemente);
}

TAsezarePanou::TAsezarePanou(TPanou* Panou) {
    if (!Panou) return;
    FElemente = Elementele(*Panou);
    FNrBucati = int(FElemente.size()) - Panou->NrProfileLegatura();
    FSaAranjatManual = Panou->FSaAranjatManual;
    if (FElemente.empty()) return;
    TElemente insirate = FElemente;
    Insira(insirate, FNrBucati, FElemente[0].Loc);
    FInsirate = std::ranges::equal(insirate, FElemente, [](const TElement& a, const TElement& b) {
        return a.Loc.SimilarTo(b.Loc, TolerantaInsirare);
    });
}

void TAsezarePanou::PuneIn(TPanou& Panou) const {
    if (Elementele(Panou).size() != FElemente.size()) return;
    Aseaza(Panou, FElemente);
    Panou.FSaAranjatManual = FSaAranjatManual;
}

void TAsezarePanou::Urmeaza(TPanou* Panou) const {
    if (!Panou) return;
    TElemente elemente = Elementele(*Panou);
    const TElemente acum = elemente;
    const auto aceeasiMarime = [](const TElement& a, const TElement& b) { return a.Marime.SimilarTo(b.Marime, 1e-6); };
    if (acum.size() != FElemente.size() || std::ranges::equal(acum, FElemente, aceeasiMarime)) return;

    for (size_t i = 0; i < elemente.size(); ++i) elemente[i].Marime = FElemente[i].Marime;
    for (size_t i = 0; i < elemente.size(); ++i)
        for (const TCoordonata axa : {&TKSPointD::X, &TKSPointD::Y}) {
            const bool inLungime = int(i) >= FNrBucati && (axa == &TKSPointD::X) == elemente[i].Culcat;
            const double crestere = acum[i].Marime.*axa - FElemente[i].Marime.*axa;
            if (!inLungime && crestere != 0) Impinge(elemente, i, axa, crestere);
            elemente[i].Marime.*axa = acum[i].Marime.*axa;
        }

    // How far the edge has moved on which an end of a connecting profile lies. The piece before it comes first.
    const auto mutareaCapatului = [&](const TElement& legatura, TCoordonata axa, auto capat) {
        const TCoordonata deLaturi = Cealalta(axa);
        for (const bool dinainte : {true, false})
            for (int i = 0; i < FNrBucati; ++i) {
                const TElement& bucata = FElemente[size_t(i)];
                if ((bucata.Loc.*deLaturi < legatura.Loc.*deLaturi) == dinainte && SeAting(bucata, legatura) &&
                    std::abs(capat(bucata) - capat(legatura)) < Toleranta)
                    return capat(elemente[size_t(i)]) - capat(bucata);
            }
        return 0.0;
    };
    for (size_t i = size_t(FNrBucati); i < elemente.size(); ++i) {
        const TCoordonata axa = elemente[i].Culcat ? &TKSPointD::X : &TKSPointD::Y;
        const size_t bucata = i - size_t(FNrBucati); // it was drawn as long as this one
        if (FInsirate && int(bucata) < FNrBucati)
            elemente[i].Marime.*axa += acum[bucata].Marime.*axa - FElemente[bucata].Marime.*axa;
        else
            elemente[i].Marime.*axa +=
                mutareaCapatului(FElemente[i], axa, [&](const TElement& e) { return Capat(e, axa); }) -
                mutareaCapatului(FElemente[i], axa, [&](const TElement& e) { return e.Loc.*axa; });
    }
    if (FInsirate) Insira(elemente, FNrBucati, elemente[0].Loc);
    Panou->MarcheazaSchimbat();
    Aseaza(*Panou, elemente);
}
