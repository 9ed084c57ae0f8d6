// Builds the cross-section drawing of a window, a panel or a single profile from the catalogue's drawings of its profiles.
//
// A profile is drawn as the bottom side of a vertical section: Y from its own line towards the glass, X across its depth.
// In a vertical section Y is minus the window's y; in a horizontal one X is the window's x and Y minus the depth.
#pragma once

class TFereastraUsa;
class TLatura;
class TNVDXF;
class TNVEngine;
class TPanou;

class IGenericSectiuneDXF {
public:
    virtual ~IGenericSectiuneDXF() = default;
    virtual void CreazaSectiuneFerUsa(TFereastraUsa& AFerUsa, TNVDXF& ADXF, double ACota, bool AVertical) = 0;
};

// The engine owns one. Each call replaces the contents of the drawing and leaves the order's cutting table filtered; steels
// and beads come from that table. What the catalogue lacks is left out.
class TSectiuneFerUsa : public IGenericSectiuneDXF {
public:
    explicit TSectiuneFerUsa(TNVEngine* engine) : FNVEng(*engine) {}

    // The section at that X, when vertical, else at that Y. Its depth begins at 0.
    void CreazaSectiuneFerUsa(TFereastraUsa& AFerUsa, TNVDXF& ADXF, double ACota, bool AVertical) override;
    void CreazaSectiunePanou(TPanou& APanou, TNVDXF& ADXF, double ACota, bool AVertical);
    // One side of a window with what is attached to it; the top left corner of the drawing is the origin.
    void CreazaSectiuneProfil(TLatura& ALatura, TNVDXF& ADXF);

private:
    TNVEngine& FNVEng;
};
