// Lets code that treats every window alike take a position of either kind.
#pragma once

#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"

// Returns the members of a panel, or the window itself.
inline std::vector<TFereastraUsa*> FerestrelePozitiei(TObjComanda& obj) {
    if (const auto* panou = dynamic_cast<TPanou*>(&obj)) return panou->ListaFerUsi();
    if (auto* fereastra = dynamic_cast<TFereastraUsa*>(&obj)) return {fereastra};
    return {};
}

// Returns the position's own accessory list, which is empty for a member of a panel.
inline TAccesorii& AccesoriilePozitiei(TObjComanda& obj) {
    if (const auto* panou = dynamic_cast<TPanou*>(&obj)) return *panou->FAccesorii;
    return *dynamic_cast<TFereastraUsa&>(obj).FAccesorii;
}
