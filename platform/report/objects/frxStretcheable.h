// A view whose height may follow its content.
#pragma once

#include "platform/report/objects/frxView.h"

enum TfrxStretchMode { smDontStretch, smActualHeight, smMaxHeight };

class TfrxStretcheable : public TfrxView {
    FRX_CLASS
    TfrxStretchMode StretchMode = smDontStretch;
    bool CanShrink = false;

    virtual double CalcHeight() { return Height; } // pixels wanted; asked after GetData unless smDontStretch
};
