// A frame ring, outer frame or sash, as scripts, reports and calculations see it. TRama implements it.
#pragma once

#include "platform/base/ScriptVisible.h"

#include <QString>

class TNVSquare;
struct TProfil;

// Rings belong to their window or opening. Pointers returned are references, null when there is none.
class TNVFrame : public ScriptVisible {
public:
    bool FMullionTooCloseToTheHandle = false;

    virtual bool HasArch() = 0;                  // an arched side
    virtual bool IsRectangle() = 0;              // four straight sides at right angles
    virtual QString CoduriManereCcvActiva() = 0; // handles of the active sash, joined by ", ": codes, names
    virtual QString DenumiriManereCcvActiva() = 0;
    virtual double Width() = 0; // mm
    virtual double Height() = 0;
    virtual double TotalWeight_ConsumElmPart() = 0; // kg, by the engine's partial consumption
    virtual TProfil* PProfilStulp() = 0;            // its false mullion
    virtual QString LeftPrCode() = 0;               // profile codes
    virtual QString RightPrCode() = 0;
    virtual QString TopPrCode() = 0;
    virtual QString BottomPrCode() = 0;
    virtual TNVSquare* ParentSquare() = 0; // opening that holds the ring
    virtual TNVSquare* Square() = 0;       // opening inside it
};
