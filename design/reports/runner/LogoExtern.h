// A logo and two footers for reports that come from outside the catalogue. A host fills them.
#pragma once

#include "platform/base/Literals.h"

#include <QString>

struct TLogoExtern {
    static inline const QString Nedefinit = u"-?-"_s; // an empty footer is a defined one

    bool Activ = false;
    QString LogoFile;
    int LogoWidth_mm = 0, LogoHeight_mm = 0;
    QString Subsol = Nedefinit, Subsol2 = Nedefinit;

    bool SubsolDefinit() const { return Subsol != Nedefinit; }
    bool Subsol2Definit() const { return Subsol2 != Nedefinit; }
};
