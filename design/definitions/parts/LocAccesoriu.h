// A reference to one accessory, as the order finds it and as the link rules pass it on.
#pragma once

class TAccesorii;

// An accessory by its list and index; Accesorii is null when there is none.
struct TLocAccesoriu {
    TAccesorii* Accesorii = nullptr;
    int Index = -1;
};
