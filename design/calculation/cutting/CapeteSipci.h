// How the ends of glazing beads and of their inner additional profiles are cut, for the cutting list and the consumption.
#pragma once

#include "design/model/shape/ConturLaAdancimi.h"

class TSetariNV;

// How a series cuts its beads.
struct TTaiereSipci {
    TTaiereSipci(const TSetariNV& Setari, const QString& Serie);

    bool La90, PrSupLa90;  // square: the beads, their inner additional profiles
    bool PrSup_OrizScurte; // of the latter the horizontal ones are the short ones, else the vertical ones
};

// Pieces that are not mitred meet in a square cut where an upright one and a lying one make a clear corner. Two of one
// direction, as at the apex of a gable, are mitred all the same.
bool SipcileSeTaieDrept(const TLatura& Latura, const TLatura& Vecina, double UnghiColt);

struct TCapatSipca {
    const TLatura& Vecina;
    double Unghi;
    bool Scurtat; // it butts against its neighbour

    double Scurtare(double LatimeVecina) const; // by a neighbour of that width
};
TCapatSipca CapatPrSup(const TLatura& Latura, bool LaStart, const TTaiereSipci& Taiere);
// Returns an end of a bead, which lies further inside than the side.
TCapatSipca CapatBagheta(const TLatura& Latura, bool LaStart, const TAdancimi& Adancime, const TTaiereSipci& Taiere);
