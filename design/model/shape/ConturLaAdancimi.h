// A second outline inside of an opening's inner one, by which the glazing beads and their additional profiles are cut.
#pragma once

#include "design/model/shape/Latura.h"

#include <functional>

class TFormaNereg;

// How far inside each side of an outline a second outline runs.
struct TAdancimi : std::function<double(const TLatura&)> {
    using std::function<double(const TLatura&)>::function;
    // Lines of different depths end on the bisector of a flat corner, as profiles that are cut along it do. This returns
    // whether the two sides' lines meet there instead, as in all other corners; without it none do.
    bool (*SeIntalnesc)(const TLatura& latura, const TLatura& vecina, double unghi) = nullptr;
};

struct TVecinaSipca {
    const TLatura& Latura;
    double Unghi; // between the beads of the two sides
    bool SeAting; // whether these beads touch; else each ends on the corner's bisector, at its own depth
};
// Returns the side that this one meets on the second outline, at its start or its end. That is its neighbour, or the next
// one that still has a length there.
TVecinaSipca VecinaLaAdancimi(const TLatura& latura, bool laStart, const TAdancimi& adancime);
// Returns the side's length on the second outline; 0 for one that the others leave no room.
double LungimeLaAdancimi(const TLatura& latura, const TAdancimi& adancime);
// Returns whether there is room for the second outline at all, and profiles of these widths fit together in its corners.
// With depths of 0 it tells whether the first outline is sound: whether all its sides have a length and none cross.
bool IncapeLaAdancimi(const TFormaNereg& forma, const TAdancimi& adancime);
// REQUIRE a side of an opening's inner outline.
TAdancimi PanaLaLumina();                     // from there to the visible edge of its profile
double LungimeLuminii(const TLatura& latura); // of that edge

// A glazing bead is bent along the circle of its own profile. The arch of an opening's inner outline is flatter where that
// profile runs out along a narrower one, whose line it never meets: there the two beads meet square.
struct TArcSipca {
    double Coarda, Sageata, Raza;
    double Lungime() const { return LungimeArc(Coarda, Sageata); }
};
TArcSipca ArcSipca(const TLatura& latura);
double UnghiColtSipci(const TLatura& latura); // between the beads of the previous side and of this one
