// The three report objects that draw one element of a window alone: a filling's shape, a sash's rebate, glazing bars.
// Their locator: position; number of the filling, for the rebate that of the opening.
#pragma once

#include "design/reports/objects/frxNV_Pozitie.h"

class TNVSquare;
class TNVWindowDoor;

class TfrxNV_Element : public TfrxNV_Pozitie {
public:
    double MaxHeight = 10; // cm
    double Border = 0;     // cm, around the drawing

    double CalcHeight() override;

protected:
    struct TMarimi {
        double Latime, Inaltime;         // model mm
        double CoteLatime, CoteInaltime; // paper mm that the dimension lines take
    };
    static TfrxProps PropsElement();

    virtual TNVSquare* Ochiul(TNVWindowDoor& fereastra) const; // null: the window has no such element
    virtual bool SeArata(TNVSquare& ochi) const;               // not when it is a rectangle
    virtual TMarimi Marimi(TNVSquare& ochi) const;             // of its glass
    virtual double FactorScara() const { return 1; }
    virtual void Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const = 0;

    bool DrawContent() override;

private:
    TNVWindowDoor* Fereastra(); // null unless the locator names a window that has the element
};

// The outline of a filling that is no rectangle.
class TfrxNV_GlassShape : public TfrxNV_Element {
    FRX_CLASS
    static QString GetDescription() { return u"Termopanul atipic"_s; }
    bool ImageAngles = true;

protected:
    void Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const override;
};

// The outline of a sash that is no rectangle, at the hardware's rebate.
class TfrxNV_DesenFalt : public TfrxNV_Element {
    FRX_CLASS
    TfrxNV_DesenFalt() { ImageScale = 0.015; }
    static QString GetDescription() { return u"Dimensiuni cercevea la cota de falt a feroneriei"_s; }
    double IrregularImageScale = 0.04;

protected:
    TNVSquare* Ochiul(TNVWindowDoor& fereastra) const override;
    TMarimi Marimi(TNVSquare& ochi) const override;
    double FactorScara() const override { return ImageScale != 0 ? IrregularImageScale / ImageScale : 1; }
    void Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const override;
};

// A filling with its glazing bars.
class TfrxNV_GlassGBar : public TfrxNV_Element {
    FRX_CLASS
    TfrxNV_GlassGBar() { ImageScale = 0.015; }
    static QString GetDescription() { return u"Sprosuri"_s; }

protected:
    TNVSquare* Ochiul(TNVWindowDoor& fereastra) const override;
    bool SeArata(TNVSquare&) const override { return true; }
    void Deseneaza(TNVWindowDoor& fereastra, TVCLCanvasEml& suprafata, double depX, double depY) const override;
};
