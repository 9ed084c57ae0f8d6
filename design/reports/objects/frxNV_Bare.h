// The two report objects that draw a bar from the side: a mullion with the joints along it, and a stock bar with the
// pieces cut from it. They read named fields of the current row.
#pragma once

#include "design/reports/objects/frxNV_View.h"

class TfrxNV_Bara : public TfrxNV_Stretcheable {
public:
    double ImageScale = 0; // paper mm for a model mm
    double Int_ScaleToPrintImage = 0;

protected:
    // Chooses the scale for a bar of these mm, and returns the pixels that it takes in height with its labels.
    double Masoara(double lungime, double inaltime);
    double PixeliPeMm() const { return DPI() / 25.4 * Int_ScaleToPrintImage; }
};

class TfrxNV_JoinPos : public TfrxNV_Bara {
    FRX_CLASS
    TfrxNV_JoinPos() { ImageScale = 0.04; }
    static QString GetDescription() { return u"Legaturi bandou"_s; }

    // The row's fields of these names.
    int SwLegaturaT1 = 0, SwLegaturaT2 = 0; // above 0: that side has joints
    double Unghi1 = 0, Unghi2 = 0;          // cut angles at the right end, at the left one
    double LungP = 0, C_TotalP = 0;         // length, the profile's height
    QString TipProfil, LegT1, LegT2;

    void GetData() override;
    double CalcHeight() override;

protected:
    bool DrawContent() override;

private:
    bool DataFound();
    void DrawJoint();
};

class TfrxNV_ProfileOpti : public TfrxNV_Bara {
    FRX_CLASS
    TfrxNV_ProfileOpti() { ImageScale = 0.025; }
    static QString GetDescription() { return u"Profil optimizat"_s; }

    bool LengthPlusWeld = false; // pieces are labelled "1200+3"
    int Int_DataField = -1;      // index into TDefinitiiRapoarte::ListaImpartiriOpti
    int LungProfil = 0;          // the row's fields: the bar's length, the profile's height
    double C_Total = 0;

    void GetData() override;
    double CalcHeight() override;

protected:
    bool DrawContent() override;

private:
    bool DataFound();
    void DrawCuttingBar();
};
