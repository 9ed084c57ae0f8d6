// What the system's nine own report objects share: the way to the engine, their attributes on a prepared page, and the
// order of drawing. They draw parts of the orders that the engine holds, found by indexes into TDefinitiiRapoarte's lists.
#pragma once

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/definitions/Enumerari.h"
#include "platform/report/objects/frxStretcheable.h"

class TDefinitiiRapoarte;
class TNVEngine;

// Makes the nine classes known to templates and their scripts. Further calls do nothing.
void InregistreazaObiecteRaport();

// The canvas on which an object draws, over its box.
class TSuprafataRaport : public TVCLCanvasEml {
public:
    TSuprafataRaport(TNVEngine& motor, QPainter& painter, const QRect& cutie, double scaraFont);

    void DeseneazaLipsa();                     // a grey box with its diagonals: what should stand here was not found
    void DeseneazaSubstitut();                 // the same in silver and dashed, while a template is designed
    int MarimeFont(int puncte, int DPI) const; // the size that gives so many points in a drawing of that resolution
};

// The numbers by which an object names the engine and what it draws. They are handles: one that is stale finds nothing.
class TLegaturaMotor {
public:
    QString Int_AdrNVEngine;
    QString Int_AdrObiect; // the position or order for which the object was measured

protected:
    // Takes the report's "NVEngine", without a report the stored number. Returns whether it names an engine; throws
    // EConvertError for a text that is no number.
    bool Leaga(TfrxReport* raport);
    void TineMinte(const ScriptVisible* obiect);
    // Returns what was remembered, null when nothing was. Throws when it has been freed since: the lists that lead to it
    // must not be followed then.
    const ScriptVisible* Amintit(const QString& numeObiect) const;

    TNVEngine* FNVEng = nullptr; // good after Leaga, until the call that bound it returns
    TDefinitiiRapoarte* FDefRapoarte = nullptr;
};

bool EsteCampText(const TField& camp);
bool EsteCampNumeric(const TField& camp);
QString AtributeInterne(const TfrxComponent& obiect); // its properties named "Int_…", in the order of its class's table
QString TextulCampului(const TfrxView& obiect);       // of its data field when that is a text field, else empty
std::optional<int> NumarulCampului(const TfrxView& obiect); // when it is a numeric one

template <class TBaza>
class TfrxNV_Legat : public TBaza, public TLegaturaMotor {
public:
    QString Diff(const TfrxComponent& other) const override { return TBaza::Diff(other) + AtributeInterne(*this); }

protected:
    bool BindEngine() { return Leaga(this->Report()); }
};

// An object that draws its content itself, between background and frame.
template <class TBaza>
class TfrxNV_Desen : public TfrxNV_Legat<TBaza> {
public:
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override {
        if (!this->BindEngine()) return;
        this->BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
        this->DrawBackground();
        if (this->IsDesigning())
            DrawDesignPlaceholder();
        else if (!DrawContent())
            return;
        this->DrawFrame();
    }

protected:
    virtual bool DrawContent() = 0; // false: not even the frame is drawn
    virtual void DrawDesignPlaceholder() { Suprafata().DeseneazaSubstitut(); }

    TSuprafataRaport Suprafata() const {
        return {*this->FNVEng,
                *this->FCanvas,
                {this->FX, this->FY, this->FX1 - this->FX, this->FY1 - this->FY},
                this->FScaleY};
    }
    int DPI() const { return frxRound(this->FScaleX * 96); }
};

// One that takes the height of its drawing.
class TfrxNV_Stretcheable : public TfrxNV_Desen<TfrxStretcheable> {
public:
    TfrxNV_Stretcheable() { StretchMode = smMaxHeight; }
};

// A property of T that is a field of one of its bases.
template <class T, class F, class C>
TfrxProp frxPropMostenita(const QString& nume, F C::*camp) {
    return frxProp(nume, static_cast<F T::*>(camp));
}

// A property of one of the model's enumerations, stored by its members' names.
template <class E, class C>
TfrxProp frxEnumNV(const QString& nume, E C::*camp) {
    QStringList membri;
    for (int i = 0; i < NrMembri<E>(); ++i) membri.append(NumeMembru(E(i)));
    return frxEnum(nume, membri.join(u' '), camp);
}
