// What a part of the window model knows of the engine that made it: the model context, the shared variables, the
// function library, the messages and the drawing definitions.
#pragma once

#include "platform/base/Color.h"

class IFunctiiNV;
class TDefinitiiRapoarte;
class TNVEngine;
class TNVTrsStringsV2;
class TVariabile_DefOchiuri;
class TVariabile_NV;
struct TProfil;

// A base of sides, shapes and glazing bars. Nothing is owned; the engine outlives the model.
struct TReferinteMotor {
    explicit TReferinteMotor(TNVEngine* NVEngine);

    TNVEngine* FNVEng;
    TVariabile_DefOchiuri* FVarDefO;
    TVariabile_NV* FVarNV;
    IFunctiiNV* FFunctiiNV;
    TNVTrsStringsV2* FRS;
    TDefinitiiRapoarte* FDefRapoarte;

    // As the model context answers them.
    TColor ColorTrs(TColor Color) const;
    TColor ColorTrsProfil(const TProfil& Profil) const;
    TColor CuloareProfil(const TProfil& Profil) const;
    double CotaVedereIntExt(double LatimeMax, double Cota) const;
};
