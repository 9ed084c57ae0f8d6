// Draws one article or blocker of a sash's hardware set from its drawing script, and reads the length that the script
// declares. The set's layout (DesenSetFeronerieDinSET.h) says where the article lies and how it is turned.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/editing/hardware/ScriptDesen.h"

class TNVEngine;

// One article to draw. Leg 1 lies on the article's own side, leg 2 of a corner piece on the neighbouring one.
// Millimetres and degrees; the script's names for a value stand in quotes.
struct TParamDesenArtFeronerieDinSet {
    TVCLCanvasEml* Suprafata = nullptr;
    double DPI = 96;
    TKSPointD DepP; // offset of the drawing, pixels
    TKSPointD PosP; // the article's place in the window: "X", "Y"
    double Scara = 1;
    double WidthOglindire = 0;               // the width over which X is mirrored from outside
    double Cuplare1 = 0, Cuplare2 = 0;       // room for each leg: "C1", "C2"
    double ULat1 = 0, ULat2 = 0;             // slant of each leg's side
    double WS1 = 0, WS2 = 0;                 // distances to the window's edges, for sliding tracks
    TKSPointD CCerc1, CCerc2;                // arc centres
    double RazaLaFalt1 = 0, RazaLaFalt2 = 0; // arc radii; 0 on a straight side
    double Dornmass = 0;                     // backset: "DM"
    double LatFalt = 0, InaltFalt = 0;       // the sash's rebate: "RW", "RH"
    double LungDinDesen = 0;                 // "Length"
    QString sDesen;                          // the script
    int Transparenta = 1;                    // 1: full colours; larger: paler
    int TipDesen = 0;                        // the kind of drawing, which lines may be tagged with; 0: all lines
    TFlipTypes Flip;
    bool ArticolMarcat = false; // drawn highlighted
};

// One for each engine, which owns it. Unknown commands and wrong numbers of arguments are ignored.
class TDesenArtFeronerieDinSET {
public:
    explicit TDesenArtFeronerieDinSET(TNVEngine* NVEngine) : FNVEng(NVEngine) {}

    // REQUIRES a canvas. Throws EConvertError for a font size that is no integer.
    void DeseneazaArticolFeronerie(const TParamDesenArtFeronerieDinSet& Param);
    // Returns what the script's SETLENGTH gives, else Cuplare1 when positive, else -100000. "Length" in SETLENGTH is
    // Cuplare1; what has no value, like a division by zero, gives 0.
    static double CalculeazaLungDinDesen(const TParamDesenArtFeronerieDinSet& Param);

private:
    class TDesenator; // one drawing

    // Script variables that keep their values from the last drawing.
    struct TUltimulDesen {
        TKSPointD PosP;
        double LungDinDesen = 0;
        double TextW = 0, TextH = 0; // of the last text, paper mm, along the article's axes
    };
    static double Evalueaza(const QString& Expresie, const TParamDesenArtFeronerieDinSet& Param,
                            const TUltimulDesen& Desen, bool RefuzaDivizorZero = false);

    TNVEngine* FNVEng;
    TUltimulDesen FUltimul;
    int ITextW = 0, ITextH = 0; // of the last text, pixels
};
