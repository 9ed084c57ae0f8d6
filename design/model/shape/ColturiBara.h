// What the corners of a shape add to and take from the length of a piece along one of its sides.
#pragma once

#include "design/model/shape/ImpartLat.h"

struct TCuttingLengths;

// Returns what a side gains in a mitred corner with a narrower neighbour, or loses to a wider one: cut at half the
// corner, the two fit when their inner edges meet. An arch and its neighbours are cut from corner to corner.
double DifLatimiInColt(const TLatura& latura, const TLatura& vecina, double unghiTaiere, double unghiColt);

// Fills LungColt1, LungColt2, LungUnCap, LungT and LungInterior from Lung and the two angles. latimeSt and latimeDr: the
// width of the bar at its start and at its end.
void CompleteazaLungimileCuColturi(TCuttingLengths& bara, double latimeSt, double latimeDr);

// Returns where a bar of the gross length, with the chosen cut at that end, ends on its axis.
TKSPointD MijloculTaieturii(const TImpartLat& bandou, TNumarLatInt capat, const TUnghiuriDebBandou& unghiuri);
