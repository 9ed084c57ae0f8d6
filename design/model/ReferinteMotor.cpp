// Takes the engine's shared objects for a part of the window model, and forwards colours and mirroring to the context.
#include "design/model/ReferinteMotor.h"

#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"

TReferinteMotor::TReferinteMotor(TNVEngine* NVEngine)
    : FNVEng(NVEngine), FVarDefO(NVEngine->VarDefO()), FVarNV(NVEngine->VarNV()), FFunctiiNV(NVEngine->FunctiiNV()),
      FRS(NVEngine->RS()), FDefRapoarte(NVEngine->DefRapoarte()) {}

TColor TReferinteMotor::ColorTrs(TColor Color) const { return FVarDefO->ColorTrs(Color); }
TColor TReferinteMotor::ColorTrsProfil(const TProfil& Profil) const { return FVarDefO->ColorTrsProfil(Profil); }
TColor TReferinteMotor::CuloareProfil(const TProfil& Profil) const { return FVarDefO->CuloareProfil(Profil); }

double TReferinteMotor::CotaVedereIntExt(double LatimeMax, double Cota) const {
    return FVarDefO->CotaVedereIntExt(LatimeMax, Cota);
}
