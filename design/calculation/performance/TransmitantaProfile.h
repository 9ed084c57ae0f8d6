// The frame's share in the thermal transmittance of a position: the mean over all its profiles, weighted by their areas.
#pragma once

#include <optional>

class TObjComanda;

struct TTransmitantaProfile {
    double Uf_mediu = 0; // W/(m²K)
    double Af = 0;       // visible area of the profiles, m²
};

// Returns nothing when a series is unknown, or when a part has no transmittance and its series does not let such parts
// be skipped. Changes the catalogue's selected series.
std::optional<TTransmitantaProfile> TransmitantaProfile(TObjComanda& Obj);
