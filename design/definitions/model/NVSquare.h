// An opening as scripts, reports and calculations see it. TOchi implements it.
#pragma once

#include "design/definitions/Enumerari.h"
#include "design/definitions/parts/Feronerie.h"
#include "platform/base/ScriptVisible.h"

class TCustomLatura;
class TCustomRama;
class TNVFrame;
class TNVWindowDoor;
struct TProfil;

// Openings belong to their ring or parent opening. Pointers returned are references, null when there is none. Sizes are
// mm.
class TNVSquare : public ScriptVisible {
public:
    QString FObsOchi; // remark
    TFeronerie FFeronerie;

    bool DeschidereInterior() const { return FDeschidereInterior; } // the sash opens inwards
    bool DeschidereExterior() const { return !FDeschidereInterior; }
    virtual void SetDeschidereInterior(bool v) = 0;
    void SeteazaSimplu_DeschidereInterior(bool v) { FDeschidereInterior = v; } // marks nothing
    virtual QString OpeningType() = 0;                                         // hardware texts 0, 2, 3
    virtual QString OpeningMark() = 0;
    virtual QString OpeningSet() = 0;

    // The filling.
    virtual int GlassThickness() = 0;
    virtual int GlassType() = 0;
    virtual QString GlassName() = 0;
    virtual QString DenTermopan() = 0;
    virtual int GlassWeightGramPerSqm() = 0;
    virtual int AllGlassesWeightGram() = 0; // of all glass below it

    // Profiles of its sides and bars: codes, copies, the records themselves.
    virtual QString LeftPrCode() = 0;
    virtual QString RightPrCode() = 0;
    virtual QString TopPrCode() = 0;
    virtual QString BottomPrCode() = 0;
    virtual TProfil ProfilSt() = 0;
    virtual TProfil ProfilDr() = 0;
    virtual TProfil ProfilSus() = 0;
    virtual TProfil ProfilJos() = 0;
    virtual TProfil ProfilPrag() = 0; // threshold
    virtual TProfil ProfilLatura(TPozitieProfilSDSJ Pozitie) = 0;
    virtual TProfil* PProfilSt() = 0;
    virtual TProfil* PProfilDr() = 0;
    virtual TProfil* PProfilSus() = 0;
    virtual TProfil* PProfilJos() = 0;
    virtual TProfil* PProfilPrag() = 0;
    virtual TProfil* PProfilBandou(int Index) = 0;

    // Sizes.
    virtual double GlassWidth() = 0;
    virtual double GlassHeight() = 0;
    virtual double FaltWidth() = 0; // rebate
    virtual double FaltHeight() = 0;
    virtual double InternalWidth() = 0;
    virtual double InternalHeight() = 0;
    virtual double Lumina_Width() = 0; // daylight
    virtual double Lumina_Height() = 0;
    virtual double GlassWidthCote() = 0; // paper mm for the dimension lines
    virtual double GlassHeightCote() = 0;
    virtual double FaltWidthCote() = 0;
    virtual double FaltHeightCote() = 0;

    virtual bool FormaEsteDreptunghi() = 0; // rectangular
    virtual bool FormaAreBolte() = 0;       // arched
    virtual bool EOchiInToc() = 0;          // lies in the outer frame
    virtual bool AreSprosuri() = 0;         // glazing bars
    virtual bool AreSprosuriTip(TTipSpros Tip) = 0;

    // Hardware on that side: cylinder, handle, hinges, door hinges.
    virtual bool AreButucPeLatura(TPozitieProfilSDSJ Pozitie) = 0;
    virtual bool AreManerPeLatura(TPozitieProfilSDSJ Pozitie) = 0;
    virtual bool AreBalamalePeLatura(TPozitieProfilSDSJ Pozitie) = 0;
    virtual bool AreBalamaleUsaPeLatura(TPozitieProfilSDSJ Pozitie) = 0;
    // Quantity in the active leaf's set: of an article; of a type of articles on that side, ppNu for all.
    virtual double CantitateArtFeroInSet(const QString& Cod) = 0;
    virtual double CantitateTipArtFeroInSet(const QString& Tip, TPozitieProfilSDSJ Pozitie) = 0;

    // Bars.
    virtual bool AreBandouPeBandoul(int IndexBnd) = 0;  // a bar stands on that bar
    virtual bool Capat1BandouPeBolta(int IndexBnd) = 0; // its end meets an arch
    virtual bool Capat2BandouPeBolta(int IndexBnd) = 0;
    virtual int NumberOfMullions() = 0;
    virtual int NumberOfFalseMullions() = 0;
    virtual QString SashBarsIntColour() = 0; // of its glazing bars
    virtual QString SashBarsIntColourCode() = 0;
    virtual QString SashBarsIntColourCategory() = 0;
    virtual QString SashBarsExtColour() = 0;
    virtual QString SashBarsExtColourCode() = 0;
    virtual QString SashBarsExtColourCategory() = 0;

    // Neighbours.
    virtual TCustomRama* CustomRamaInCareEste() = 0; // ring in which it lies
    virtual TNVFrame* Frame() = 0;                   // its sash
    virtual TNVFrame* ParentFrame() = 0;             // ring whose inner opening it is
    virtual TNVFrame* BaseParentFrame() = 0;         // ring in which it lies
    virtual TNVSquare* ParentSquare() = 0;
    virtual TNVSquare* LeftTopSquare() = 0;
    virtual TNVSquare* LeftBottomSquare() = 0;
    virtual TNVSquare* RightTopSquare() = 0;
    virtual TNVSquare* RightBottomSquare() = 0;
    virtual TNVWindowDoor* ParentWindow() = 0;
    virtual TCustomLatura* Side(TPozitieProfilSDSJ Pozitie) = 0; // side of its shape: at a position, by profile id
    virtual TCustomLatura* LaturaDupaID(int IDProfil) = 0;

protected:
    bool FDeschidereInterior = true;
};
