// Lines of sides between two ends: where they run, and whether they cross.
#pragma once

#include "design/model/shape/Latura.h"

TKSPointD PeLinie(const TDreaptaSauCerc& linie, TKSPointD punct); // the nearest point of the unbounded line
// Returns how far inside of a side's line the point lies; negative beyond it. The line may run at any depth.
double InInterior(const TLatura& latura, const TDreaptaSauCerc& linie, TKSPointD punct);
// Returns whether the way from the one point to the other leads along the side, not back.
bool InSensul(const TLatura& latura, TKSPointD deLa, TKSPointD panaLa);

// Return a line that ends at the two points: a straight one, and a side's.
TDreaptaSauCerc Segment(TKSPointD p1, TKSPointD p2);
TDreaptaSauCerc IntreCapete(const TLatura& latura, TDreaptaSauCerc linie, TKSPointD p1, TKSPointD p2);
TDreaptaSauCerc IntreCapete(const TLatura& latura); // the side itself
// The place of a point along a bounded line, 0 at its first end and 1 at the other one; and the point at such a place.
double Loc(const TDreaptaSauCerc& linie, TKSPointD punct);
TKSPointD PunctLaLoc(const TDreaptaSauCerc& linie, double loc);
// Returns whether a point of a bounded line lies between its ends, and not at one of them.
bool ArePunctul(const TDreaptaSauCerc& linie, TKSPointD punct);
// Returns whether two bounded lines cross elsewhere than at their ends.
bool SeTaie(const TDreaptaSauCerc& a, const TDreaptaSauCerc& b);
