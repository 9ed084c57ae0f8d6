// The arrangement of a panel's pieces and connecting profiles, and what the others do when one of them gets another size.
#pragma once

#include "KSComponents/geometry/Geometrie.h"

#include <vector>

class TPanou;

// Lines up pieces and connecting profiles in turn. Each connecting profile decides where it and the next piece go: below
// when it lies, else to the right of all before, at the top. Doesn't count as arranging by hand.
void InsiraElementele(TPanou& Panou);

// An arrangement as it stood when the object was made: that is before a change, after which it is applied.
class TAsezarePanou {
public:
    explicit TAsezarePanou(TPanou* Panou); // null, of a window outside panels: nothing will follow

    // Gives the panel's elements these places, and the connecting profiles the lengths that they had.
    void PuneIn(TPanou& Panou) const;
    // Moves the others by what an element has grown or shrunk, and fits the connecting profiles to the pieces beside them.
    // Elements that were lined up in turn stay so.
    void Urmeaza(TPanou* Panou) const;

    struct TElement { // a piece of a member, or a connecting profile
        TKSPointD Loc, Marime;
        bool Culcat = false; // a connecting profile that lies
    };

private:
    std::vector<TElement> FElemente; // the pieces, then the connecting profiles
    int FNrBucati = 0;
    bool FInsirate = false, FSaAranjatManual = false;
};
