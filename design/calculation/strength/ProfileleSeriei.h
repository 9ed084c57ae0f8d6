// The strength checks' way into the engine's catalogue: selects a series, finds a profile's row, asks for its steels.
#pragma once

#include <QString>
#include <optional>
#include <vector>

class TKSClientDataSet;
class TNVEngine;
struct TCerereCoduriOtel;
struct TCodOtelDXF;
struct TProfil;

// An unknown series has no profiles.
class TProfileleSeriei {
public:
    explicit TProfileleSeriei(TNVEngine* NVEngine);

    TKSClientDataSet& cdsP; // the profile table; stands on what was found last

    // Selects the series, unless it is the one selected last and still the catalogue's. Returns whether it had to.
    bool PregatesteSerie(const QString& Serie);
    bool Gaseste(const TProfil& Profil);  // by code and variant
    bool GasesteOtel(const QString& Cod); // in any variant
    // Returns the steels that the link rules give. REQUIRES cdsP on the row of the request's profile.
    std::vector<TCodOtelDXF> Oteluri(TCerereCoduriOtel Cerere);

private:
    TNVEngine* const FNVEng;
    std::optional<QString> sUltimaSerie;
};
