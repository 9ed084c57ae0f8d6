// Walks over the years or months that have a table or a file.
#pragma once

#include "platform/base/DateTime.h"

#include <functional>
#include <vector>

enum TPerioada { PeLuni = 1, PeAni = 12 }; // in months
using TExistaPerioada = std::function<bool(TDateTime)>;

// Returns the periods that exist, from the start backwards, until that many in a row do not.
inline std::vector<TDateTime> PerioadeInUrma(TDateTime start, TPerioada pas, int lipsaLaRand,
                                             const TExistaPerioada& exista) {
    std::vector<TDateTime> gasite;
    for (int inUrma = 0, lipsa = 0; lipsa < lipsaLaRand; ++inUrma) {
        const TDateTime data = start.AddMonths(-inUrma * pas);
        lipsa = exista(data) ? 0 : lipsa + 1;
        if (lipsa == 0) gasite.push_back(data);
    }
    return gasite;
}

// Returns the last of the periods that exist without a gap from today on; the one before today when today's does not.
inline TDateTime UltimaPerioada(TDateTime azi, TPerioada pas, const TExistaPerioada& exista) {
    int inainte = 0;
    while (exista(azi.AddMonths(inainte * pas))) ++inainte;
    return azi.AddMonths((inainte - 1) * pas);
}
