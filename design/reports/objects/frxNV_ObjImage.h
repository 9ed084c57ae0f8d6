// The report object that draws a window, a door or a panel with its dimension lines.
// Its locator: position; 0 or more hides a window; opening marked; profile marked; filling marked; profile marked with it.
#pragma once

#include "design/reports/objects/frxNV_Pozitie.h"
#include "platform/base/Color.h"

struct TParametriDesen;

class TfrxNV_ObjImage : public TfrxNV_Pozitie {
    FRX_CLASS
    static QString GetDescription() { return u"Fereastra sau panou"_s; }

    double ImageMaxHeight = 8;   // cm
    double ImageExpandWidth = 0; // cm; a wider drawing, or one that had to be made smaller, counts as too wide
    // Two objects, one with each switch, show every drawing in the place that suits it. Setting one clears the other.
    bool ImageHideIfOverExpWidth() const { return FHideIfOver; }
    void SetImageHideIfOverExpWidth(bool v);
    bool ImageHideIfUnderExpWidth() const { return FHideIfUnder; }
    void SetImageHideIfUnderExpWidth(bool v);

    TTipDesenCoteFU ImageDimension = TTipDesenCoteFU::Complet;
    TTipDesenCoteBandou ImageCoteBandou = dcbNu; // dimensions of mullions and transoms
    TTipDesenCotaManer ImageCotaManer = dcmNu;   // the handle's height
    bool ImageInghesuieCote = false;             // dimension lines packed close
    TImageSistemImperial ImageSistemImperial = TImageSistemImperial::False;
    bool ImageGlassNumber = false, ImageSideNumber = false, ImageSideNumberIfPosNotClear = false;
    TShowGlassNames ImageShowAllGlassNames = TShowGlassNames::False;
    bool ImageHardware = false; // counts when the settings leave it open
    int ImageHardwareType = 0;
    bool ImageHideHardwareSetName = false;
    TTipListareColor ImageColorPrinting = tlcGlobalSettings;
    TTipViewSide ImageViewSide = wsGlobalSettings;
    bool ImageShowViewSide = false;
    TColor ImageViewSideColor = clWindowText, ImageViewSideBrushColor = clWindow;
    TShowCrossSection ImageCrossSection = TShowCrossSection::None;
    bool ImageParentPanel = false; // the panel of the window in place of the window
    bool ImageNumber = false;      // the position's number left of the drawing
    TObjImageHAlign ImageHAlign = ihaLeft;

    double CalcHeight() override;
    // One drawing at a time in the process; after ten minutes of waiting nothing is drawn.
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;

protected:
    bool DrawContent() override;
    void DrawDesignPlaceholder() override;

private:
    TObjComanda* DeDesenat(TObjComanda& pozitie) const;
    void AlegeScara(TObjComanda& pozitie);
    void PuneModulDeDesen(const TObjComanda& pozitie);
    TParametriDesen Parametri(TObjComanda& pozitie, int stanga) const;
    void DeseneazaPozitia(TVCLCanvasEml& suprafata, TObjComanda& pozitie, int stanga);
    void PuneFontulNumarului(TSuprafataRaport& suprafata) const;
    int PositionNumberWidth(TSuprafataRaport& suprafata, const QString& numar) const;
    void DrawPositionNumber(TSuprafataRaport& suprafata, const QString& numar, int x) const;

    bool FHideIfOver = false, FHideIfUnder = false;
};
