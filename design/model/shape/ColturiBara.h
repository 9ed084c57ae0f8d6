// The lengths that the slanted ends of a bar add to and take from its cutting length.
#pragma once

struct TCuttingLengths;

// Fills LungColt1, LungColt2, LungUnCap, LungT and LungInterior from Lung and the two angles. latimeSt and latimeDr: the
// width of the bar at its start and at its end.
void CompleteazaLungimileCuColturi(TCuttingLengths& bara, double latimeSt, double latimeDr);
