// Lines of sides and bars between two ends: where they run, and whether they cross.
#pragma once

#include "design/model/shape/Latura.h"

struct TImpartLat;

struct TLinieMarginita {
    TDreaptaSauCerc Linie; // the line or circle on which it runs; its points need not be the ends
    TKSPointD P1, P2;      // its ends
    int DirBolta = 0;      // the direction of an arc
};

TKSPointD PeLinie(const TDreaptaSauCerc& linie, TKSPointD punct); // the nearest point
// Returns how far inside of a side's line the point lies; negative beyond it. The line may run at any depth.
double InInterior(const TLatura& latura, const TDreaptaSauCerc& linie, TKSPointD punct);
// Returns whether the way from the one point to the other leads along the side, not back.
bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa);

TLinieMarginita Segment(TKSPointD p1, TKSPointD p2);
TLinieMarginita IntreCapete(const TLatura& latura);    // the side itself
TLinieMarginita IntreCapete(const TImpartLat& bandou); // the bar's axis
// The place of a point along the line, 0 at its first end and 1 at the other one; and the point at such a place.
double Loc(const TLinieMarginita& linie, TKSPointD punct);
TKSPointD PunctLaLoc(const TLinieMarginita& linie, double loc);
// Returns whether a point of the line lies between its ends, and not at one of them.
bool ArePunctul(const TLinieMarginita& linie, TKSPointD punct);
// Returns whether two lines cross elsewhere than at their ends.
bool SeTaie(const TLinieMarginita& a, const TLinieMarginita& b);
