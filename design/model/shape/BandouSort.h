// References to the bars of a window from outside their openings: an entry of the window's sorted list of bars, and the
// selected bar.
#pragma once

#include "KSComponents/geometry/Geometrie.h"

class TLatura;
class TOchi;
class TRama;
struct TImpartLat;

// A bar with the opening that it divides. Valid while that opening keeps its division.
struct TBandouSort {
    TOchi* Ochi = nullptr;
    int IndexBnd = -1; // it separates the children IndexBnd and IndexBnd + 1
    TImpartLat* PImpLat = nullptr;

    void Clear() { *this = {}; }
    int IDUnicProfil() const;
    TKSPointD CentruBnd() const; // its middle
    double Left() const;
    double Top() const;
    TOchi* Ochi1() const; // the openings on its two sides
    TOchi* Ochi2() const;
    TLatura* Latura1() const; // the first sides of their shapes
    TLatura* Latura2() const;
    TRama* RamaInCareEste() const;     // the ring in which it lies
    TRama* CcvInactivaOricare() const; // the inactive sash beside it, else the sash of Ochi1; may be null

    // Wholly right of, wholly below the other bar; an overlap of less than 1 mm does not count.
    bool CompletInDrFataDe(const TBandouSort& Other) const;
    bool CompletInJosFataDe(const TBandouSort& Other) const;
    // Comparers on the middles: -1 when this one is further right or lower, 0 within 1 mm, else 1.
    int MaiInDrFataDe(const TBandouSort& Other) const;
    int MaiInJosFataDe(const TBandouSort& Other) const;
    bool DifCentruMaiMarePeX(const TBandouSort& Other) const; // the middles differ more in X than in Y
};

// The selected bar of a window: the index of its opening, its own index there and that of its ring; -1 for none.
struct TBandouSelectat {
    int IndexOchi = -1, IndexBandou = -1, IndexRama = -1;

    void Reset() { *this = {}; }
    bool operator==(const TBandouSelectat&) const = default;
};
