// What welding and corner-cleaning machines must know of a ring besides its size: the hinges on it, its bars and its
// glass. Only hinges with the engine's hinge codes for welding count. Lengths are mm.
#pragma once

#include <QString>
#include <vector>

class TFereastraUsa;
class TRama;

// Hinges as parallel lists: their sides, the sides from which they are measured, codes, places, ids of their profiles.
struct TListeBalamale {
    QString PozLat, PozRef, Cod, Cota, IDUnicProfil;
};

// Hinges at the corners, joined by ",": "StSus", "StJos", "DrSus", "DrJos"; their codes.
struct TBalamaleLaColturi {
    QString Balamale, Coduri;
};

struct TBalamaleToc {
    int TipSt = 0, TipDr = 0; // which corners of that side have one, as the machine numbers them
    TBalamaleLaColturi LaColturi;
    TListeBalamale Toate;
};
TBalamaleToc BalamalePeToc(TRama& Toc);

struct TBandouSudura {
    QString Cod;
    double Cota = 0, Lung = 0; // of its axis, from the ring's left or top edge; its length
    int IDUnicProfil = 0;
    TBalamaleLaColturi LaColturi{}; // of a welded bar only
    TListeBalamale Toate{};
};

// The bars of one direction, each list sorted by place. A machine welds at most two.
struct TBandouriSudura {
    std::vector<TBandouSudura> Sudate, Nesudate;
};
struct TBandouriRama {
    TBandouriSudura Verticale, Orizontale;
};
TBandouriRama BandouriPentruSudura(TRama& Rama);

// Returns the labels of the glass of one piece of the window, one a line: "width;height;thickness;bar code;kind;number".
// With a ring only its own glass.
QString TermopanePentruSudura(TFereastraUsa& Fer, const TRama* Rama, int NrBucata);
