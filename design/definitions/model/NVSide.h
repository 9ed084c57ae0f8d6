// One side of an outline as scripts, reports and calculations see it. TLatura implements it.
#pragma once

#include "design/definitions/Enumerari.h"
#include "platform/base/ScriptVisible.h"

class TCustomLatura;
enum class TTipProfilSimplu;
struct TProfil;

// Sides belong to their shape. Pointers returned are references, null when there is none.
class TNVSide : public ScriptVisible {
public:
    virtual bool AreBolta() const = 0;                // arched
    virtual bool AreBandouPeEa() const = 0;           // a bar stands on it
    virtual TCustomLatura* LDr() const = 0;           // next side
    virtual TCustomLatura* LSt() const = 0;           // previous side
    virtual TCustomLatura* LBaza() const = 0;         // base side
    virtual TCustomLatura* LTocPeCareSta() const = 0; // frame side on which it stands
    virtual double UnghiCuLatSt() const = 0;          // interior angle at its start, degrees
    virtual TProfil Profile() const = 0;              // its profile: a copy; the record itself
    virtual TProfil* PProfile() = 0;
    virtual TProfil* PProfil() = 0;
    virtual TTipProfilSimplu ProfileType() const = 0;
    virtual TPozitieProfilSDSJ PozProfilLaturaSDSJ(bool InverseazaStDr) const = 0; // its position in the shape
    virtual double Length() const = 0;                                             // mm: chord, inner length
    virtual double Length_Int() const = 0;

    TNVSide* LeftSide(); // the previous side, the next one
    TNVSide* RightSide();
    double Angle();  // interior angle at its start, at its end
    double Angle2(); // 0 without a next side
};
