// Walks over the years or months that have a table or a file.
#pragma once

#include "platform/base/DateTime.h"

#include <functional>
#include <vector>

enum TPerioada { PeLuni = 1, PeAni = 12 }; // in months
using TExistaPerioada = std::function<bool(TDateTime)>;

// Returns the periods that exist, from the start backwards, until that many in a row do not. The first one is not counted:
// a year or a month has begun before anybody makes its tables.
inline std::vector<TDateTime> PerioadeInUrma(TDateTime start, TPerioada pas, int lipsaLaRand,
                                             const TExistaPerioada& exista) {
    std::vector<TDateTime> gasite;
    for (int inUrma = 0, lipsa = 0; lipsa < lipsaLaRand; ++inUrma) {
        const TDateTime data = start.AddMonths(-inUrma * pas);
        if (exista(data)) {
            gasite.push_back(data);
            lipsa = 0;
        } else if (inUrma > 0) {
            ++lipsa;
        }
    }
    return gasite;
}

// Returns the last of the periods that exist without a gap from today on; the one before today when today's does not.
inline TDateTime UltimaPerioada(TDateTime azi, TPerioada pas, const TExistaPerioada& exista) {
    int inainte = 0;
    while (exista(azi.AddMonths(inainte * pas))) ++inainte;
    return azi.AddMonths((inainte - 1) * pas);
}
