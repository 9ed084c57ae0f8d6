// What an engine shows of the additional profiles that are no real ones; part of its shared variables (TVariabile_NV).
#pragma once

struct TComutatoareProfilSup {
    bool swBuzaTocVizibila = false; // frame lips
    bool swPrAccVizibile = true;    // those that come from accessories
};
