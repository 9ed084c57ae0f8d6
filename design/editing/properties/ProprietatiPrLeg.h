// A connecting profile of a panel as properties.
#pragma once

class TProfilLegatura;
class TProprietati;

class TProprietatiPrLeg {
public:
    explicit TProprietatiPrLeg(TProprietati& Parent) : FPropParinte(Parent) {}

    TProfilLegatura* PrLeg() const { return FPrLeg; }
    void SetPrLeg(TProfilLegatura* v) { FPrLeg = v; }

    // Both REQUIRE a bound profile.
    double Length() const;    // mm
    void SetLength(double v); // refuses 0, less, and more than the catalogue allows in that direction

private:
    TProprietati& FPropParinte;
    TProfilLegatura* FPrLeg = nullptr;
};
