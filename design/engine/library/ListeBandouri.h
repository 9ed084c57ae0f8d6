// The mullions of a window or ring by direction, and one bar as the fastening and welding rules see it.
#pragma once

#include "design/definitions/Enumerari.h"
#include "design/model/shape/BandouSort.h"

#include <vector>

class TOchi;
struct TProfil;

// Each list is in the order of the window's openings and of their bars.
struct TListeBandouri {
    std::vector<TBandouSelectat> ListaBndOriz, ListaBndVert;

    std::vector<TBandouSelectat>& Lista(TPozitieProfil directie) {
        return directie == ppVERTICAL ? ListaBndVert : ListaBndOriz;
    }
};

// A bar of a divided opening, in a rectangular window as in an irregular one. It lies between the children Index and
// Index + 1. End 1 is the top or right end; of a slanted bar the one at (X1, Y1).
struct TBandou {
    TOchi& Ochi;
    int Index;

    TImpartLat* PeForma() const; // its record in the opening's shape; null in a rectangular window
    TProfil& Profil() const;
    TPozitieProfil Directie(double toleranta) const; // ppDIAGONAL when its ends differ by more in X and in Y
    double Cota(TPozitieProfil directie) const;      // the X of a vertical bar, the Y of a horizontal one
    // Returns the profile that end 1 or 2 meets. REQUIRES a shape for ppDIAGONAL.
    const TProfil& ProfilLaCapat(int capat, TPozitieProfil directie) const;
};

std::vector<TBandou> BandourileOchiului(TOchi& ochi);

// Returns ppDIAGONAL when the ends of the axis differ by more than the tolerance both in X and in Y.
TPozitieProfil DirectieBandou(const TImpartLat& bandou, double toleranta);
// The fastening rules store end 1 of an upright or lying bar at its top or right, whichever way its axis runs. Returns
// whether the axis ends there: what the profile holds for end 1 then belongs to end 2 of the axis.
bool CapeteInversateFataDeAx(const TImpartLat& bandou);
