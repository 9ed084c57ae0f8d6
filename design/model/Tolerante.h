// By how much lengths in the window model may differ and still count as equal, in millimetres. A value that only one
// algorithm needs is defined beside it.
#pragma once

constexpr double TolerantaRotunjire = 0.001; // rounding alone: the same point, or a point on a straight line
constexpr double TolerantaCalcul = 0.01;     // the same after several steps, or along arches, which are less exact
constexpr double TolerantaMarime = 0.1; // nobody measures or cuts less: equal sizes, a level side, an end in its corner
constexpr double TolerantaAsezare = 1;  // where parts lie: side by side, in one row or column

constexpr double BoltaNeglijabila = 0.5; // up to this height an arch counts as straight
constexpr double GradeInLinie = 1;       // degrees: sides that bend by less count as lying in one line
