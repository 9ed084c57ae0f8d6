// One additional profile on the outside of a side: a frame extension, the frame's lip drawn as one, or an accessory
// that takes room there.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/engine/ComutatoareProfilSup.h"
#include "design/definitions/parts/Profil.h"

#include <array>

class TObjComanda;

// Owned by the side's list of additional profiles. Points are mm in the drawing of the position.
class TProfilSupLatura {
public:
    TProfilSupLatura(const TComutatoareProfilSup& Vars, TObjComanda* ParinteObj, int NrLatura, TTipProfilSupLatura Tip,
                     bool FaraDesen);
    void Assign(const TProfilSupLatura& Sursa); // everything, its owner and side number included

    TProfil FProfil;
    TObjComanda* FParinteObj;                    // the window, door or panel
    int FNrLatura;                               // number of its side in the shape
    bool FEsteBuzaToc, FEsteAcc;                 // frame lip, accessory
    bool FFaraDesen;                             // never drawn
    bool FVizibil = true, FLivrarePeFer = false; // of a real profile; others follow the rules below
    QString FSubPozitie, FSubPozitie2;           // sub-position codes of the last consumption run
    int FSuprSt = 0, FSuprDr = 0;                // how many profiles of the neighbouring side it runs over
    bool FSuduraSt = false, FSuduraDr = false;   // welded ends
    int FIndexFerPtLivrare = -1;                 // on a panel: the member window that delivers it
    double FMateriale_Pret_Elm = 0, FMateriale_GreutateKg_Elm = 0; // price and weight of its materials
    TCerc FCercInt, FCercExt;                                      // inner and outer arc; radius 0 on a straight side
    TKSPointD FP1, FP2, FP3, FP4; // corners: inner start, outer start, outer end, inner end

    TProfil* PProfil() { return &FProfil; }
    const TProfil* PProfil() const { return &FProfil; }
    bool EsteProfil() const { return !FEsteBuzaToc && !FEsteAcc; }
    bool EstePrAdaus() const { return EsteProfil(); }
    bool EsteProfilSauAcc() const { return !FEsteBuzaToc; }
    bool Vizibil() const; // lips and accessories: by the engine's two switches
    bool LivrarePeFer() const { return !EsteProfil() || FLivrarePeFer; }

    // Where its start (1) and end (2) lines meet the neighbouring side's profile of a level, inside and outside; the
    // zero point for a level never set. A negative level raises Exception when set.
    TKSPointD I1Int(int Nivel) const { return Intersectie(0, Nivel); }
    TKSPointD I1Ext(int Nivel) const { return Intersectie(1, Nivel); }
    TKSPointD I2Int(int Nivel) const { return Intersectie(2, Nivel); }
    TKSPointD I2Ext(int Nivel) const { return Intersectie(3, Nivel); }
    void SetI1Int(int Nivel, TKSPointD P) { SetIntersectie(0, Nivel, P); }
    void SetI1Ext(int Nivel, TKSPointD P) { SetIntersectie(1, Nivel, P); }
    void SetI2Int(int Nivel, TKSPointD P) { SetIntersectie(2, Nivel, P); }
    void SetI2Ext(int Nivel, TKSPointD P) { SetIntersectie(3, Nivel, P); }

    void SetP1(TKSPointD P) { FP1 = P; }
    void SetP2(TKSPointD P) { FP2 = P; }
    void SetP3(TKSPointD P) { FP3 = P; }
    void SetP4(TKSPointD P) { FP4 = P; }
    void SetSuprSt(int v) { FSuprSt = v; }
    void SetSuprDr(int v) { FSuprDr = v; }
    void SetMateriale_Pret_Elm(double v) { FMateriale_Pret_Elm = v; }
    void SetMateriale_GreutateKg_Elm(double v) { FMateriale_GreutateKg_Elm = v; }
    void SetCodUnicElement(int Cod) { FProfil.CodUnicElement = Cod; }

    // It lies above or below a horizontal side: both inner corners have the same Y within 1 mm.
    bool EsteVertical() const;
    double UnghiDreaptaInSensulAcelorDeAxaX() const; // direction of its inner edge, degrees clockwise from the X axis

private:
    TKSPointD Intersectie(int linie, int Nivel) const;
    void SetIntersectie(int linie, int Nivel, TKSPointD P);

    const TComutatoareProfilSup* FVarNV;
    std::array<std::vector<TKSPointD>, 4> FIntersectii; // I1Int, I1Ext, I2Int, I2Ext by level
};
