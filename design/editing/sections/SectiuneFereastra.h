// Builds the cross-section drawing of a window, a panel or a single profile from the catalogue's sections.
#pragma once

class TFereastraUsa;
class TNVDXF;
class TNVEngine;
class TPanou;

class TSectiuneFerUsa {
public:
    explicit TSectiuneFerUsa(TNVEngine* engine) : FNVEng(engine) {}

    // Replace the drawing by the section at that X, when vertical, else at that Y. The order's cutting table stays
    // filtered.
    void CreazaSectiuneFerUsa(TFereastraUsa& AFerUsa, TNVDXF& ADXF, double ACota, bool AVertical);
    void CreazaSectiunePanou(TPanou& APanou, TNVDXF& ADXF, double ACota, bool AVertical);

protected:
    TNVEngine* const FNVEng;
};
