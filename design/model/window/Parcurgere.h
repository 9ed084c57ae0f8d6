// Walks over the parts of a window that need not ask whether it has an outline: without a shape there are no sides and
// no bar records. For the sources of windows and panels.
#pragma once

#include "KSComponents/text/Numere.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"

#include <algorithm>
#include <span>

inline TArrayOfTLatura Laturile(const TFormaNereg* forma) { return forma ? forma->Laturi() : TArrayOfTLatura(); }

// Returns the bar records of the opening's shape.
inline std::span<TImpartLat> Bandourile(const TOchi* ochi) {
    return ochi->FFormaNereg ? std::span(ochi->FFormaNereg->FDimImpartLat) : std::span<TImpartLat>();
}

// Returns the profiles of the opening's bars, whether it has a shape or not.
inline std::vector<TProfil*> ProfileleBandourilor(TOchi* ochi) {
    std::vector<TProfil*> profile;
    for (TImpartLat& bandou : Bandourile(ochi)) profile.push_back(&bandou.Profil);
    if (!ochi->FFormaNereg && ochi->FImpartire != imNU)
        for (TProfil& profil : ochi->FProfilTeuri) profile.push_back(&profil);
    return profile;
}

// Returns the additional profiles of an outline, side after side.
inline TArrayOfTProfilSupLatura ProfileleSuplimentare(const TFormaNereg* forma) {
    TArrayOfTProfilSupLatura toate;
    for (const TLatura* latura : Laturile(forma))
        if (latura->FProfileSupLatura)
            for (TProfilSupLatura* profil : latura->FProfileSupLatura->ListaProfile()) toate.push_back(profil);
    return toate;
}

// Returns whether a side or a bar of the shape has a profile with that id.
inline bool AreProfilul(const TFormaNereg* forma, int id) { return forma && forma->AreIDUnicProfil(id); }

// Returns the opening that encloses it: its parent, or the one that holds its sash. Null for the root.
inline TOchi* OchiulDinJur(const TOchi* ochi) {
    if (ochi->FParinteOchi) return ochi->FParinteOchi;
    return ochi->FParinteRama ? ochi->FParinteRama->FParinteOchi : nullptr;
}

inline bool EsteInteriorulUneiCercevele(const TOchi* ochi) {
    return ochi->FParinteRama && ochi->FParinteRama->FParinteOchi;
}

inline double SuprafataRameiMP(TRama* rama) {
    return rama->FN() ? rama->FN()->SuprafataAproxMP() : rama->Width() * rama->Height() / 1000000;
}

// Returns the item at that index, or the value for none.
template <class T>
T ElementSau(const std::vector<T>& lista, int index, std::type_identity_t<T> niciunul = {}) {
    return index >= 0 && index < int(lista.size()) ? lista[size_t(index)] : niciunul;
}

// Returns the first object that passes the test, or null.
template <class T, class TTest>
T* Primul(const std::vector<T*>& lista, TTest test) {
    const auto gasit = std::ranges::find_if(lista, test);
    return gasit == lista.end() ? nullptr : *gasit;
}

// Returns the objects that pass the test, in their order.
template <class T, class TTest>
std::vector<T*> Toate(const std::vector<T*>& lista, TTest test) {
    std::vector<T*> gasite;
    std::ranges::copy_if(lista, std::back_inserter(gasite), test);
    return gasite;
}

struct TLocInDesen {                  // where an opening, a ring or a bar lies
    double YCentru = 0, YInceput = 0; // its middle; where it begins when rows are told apart
    double Left = 0, Top = 0;
};

// Compares by rows from the top, then from the left: below 0 when a comes first. It is no strict order.
inline int ComparaLocuri(const TLocInDesen& a, const TLocInDesen& b) {
    if (a.YCentru < b.YInceput) return -1;
    if (b.YCentru < a.YInceput) return 1;
    const int peX = RoundSigur(a.Left) - RoundSigur(b.Left);
    return peX != 0 ? peX : RoundSigur(a.Top) - RoundSigur(b.Top);
}
