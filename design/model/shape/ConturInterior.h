// The second outline inside of an opening's inner one: which sides it has, and where their lines end. What ConturLaAdancimi.h
// offers is read off it.
#pragma once

#include "design/model/shape/ConturLaAdancimi.h"
#include "design/model/shape/LinieMarginita.h"

// Return whether a corner of that angle is re-entrant; and so flat, inwards or outwards, that lines end on its bisector.
bool EsteIntrand(double unghi);
bool EstePlat(double unghi);

// Each side has a line here, the inner edge of the profile that lies along it. Where the lines of two sides meet before they
// reach the one between them, that one has no length and is left out. This may leave the next one no length either.
//
// The lines of two sides meet in their corner. In flat corners, where lines at different depths would meet far away, each
// ends on the corner's bisector instead, along which the profiles are cut.
class TConturInterior {
public:
    // The given side comes first, if it is among them. The depths must outlive this.
    TConturInterior(const TLatura& prima, const TAdancimi& adancime);

    int NrLaturi() const { return int(FLaturi.size()); }
    const TLatura& Latura(int i) const { return *FLaturi[size_t(i + NrLaturi()) % FLaturi.size()]; } // i may be -1
    // Returns whether the side has a length here. One without stays among them where those beside it never meet.
    bool AreLoc(int i) const;

    TDreaptaSauCerc Linie(const TLatura& latura) const { return latura.LinieLaAdancimea(FAdancime(latura)); }
    TLinieMarginita LinieMarginita(int i) const; // with its ends
    // Returns the angle between the beads of two sides that follow each other.
    double Unghi(const TLatura& latura, const TLatura& urmatoarea) const;

    // Returns whether the corner at the side's start is a flat one.
    bool EsteColtPlat(int i) const;
    // Returns whether the two lines end on the bisector there: in flat corners, and in some blunt re-entrant ones.
    bool SeTerminaPeBisectoare(int i) const;

    // Returns where the line of a side and that of its neighbour before it on the first outline meet.
    TKSPointD ColtCuVecina(const TLatura& latura) const;
    bool EstePeLinia(const TLatura& latura, TKSPointD punct) const;

private:
    int FaraLoc() const;
    int Urgenta(int i) const;
    bool EsteAcoperita(int i) const;
    bool EsteDincolo(int i, int vecina) const;

    TKSPointD Colt(int i, bool laStart) const;
    TKSPointD Capat(int i, bool laStart) const;
    TKSPointD ColtPeste(const TLatura& latura, const TLatura& urmatoarea) const;
    TKSPointD Intersectie(const TLatura& latura, const TLatura& urmatoarea) const;

    const TAdancimi& FAdancime;
    std::vector<const TLatura*> FLaturi; // clockwise
};

// Returns whether the condition holds for a corner of the first outline from the one side to the other. It is given the side
// that starts there.
bool InVreunColt(const TLatura& latura, const TLatura& urmatoarea, const auto& conditie) {
    for (const TLatura* parte = &urmatoarea; parte != &latura; parte = parte->FLSt)
        if (conditie(*parte)) return true;
    return false;
}
