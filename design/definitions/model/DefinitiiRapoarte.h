// The note board between the model's drawing routines, the calculators and the report objects of one engine: how to
// draw now, what to mark, and the lists from which report objects pick by index.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/Font.h"
#include "platform/base/NameValue.h"

#include <functional>
#include <vector>

class QImage;
class TCustomAccesorii;
class TNVEngine;
class TObjComanda;
class TVariabile_NV;
struct TAccesoriu;

struct TAccCuScript { // an accessory drawn by its catalogue script
    QString SubPozitie, Denumire, Culoare, CodCuloare;
    bool LivrarePeFer = false; // delivered mounted on the window
    QString Obs;
    double Cantitate = 0, ScriptParamW = 0, ScriptParamH = 0;
    std::vector<TNVNameValuePair> ScriptParams;
    QString ScriptDesen, ScriptCommonUnit;
    TDateTime DataModifScript;
    TAccesoriu* PAcc = nullptr; // the record, its index and its list
    int IndexAcc = -1;
    TCustomAccesorii* Accesorii = nullptr;

    // A field by its name in scripts (AccName, AccQty, AccRemarks, AccColor, AccColorCode, DelivOnWnd), else the
    // parameter of that name, else Null. In any letter case.
    QVariant ScriptParamByName(const QString& nume) const;
};

struct TProfilAfis {                             // one piece on a stock bar
    double Lung = 0, LungT = 0, LungInitial = 0; // length, along the top edge, without the weld allowance
    double GrosT = 0, U1 = 0, U2 = 0;            // saw cut; cut angles at start and end, degrees
    bool ExDebInOpti = false;                    // cut from the optimisation's own stock, drawn highlighted
};

struct TImpartireAfis { // a stock bar as reports draw it
    double LungBara = 0, C_Total = 0;
    bool swRestulSeTaieInDoua = false;
    double LungRest = 0;
    std::vector<TProfilAfis> Profile; // in cutting order
};

enum TCheckBoxState { cbUnchecked, cbChecked, cbGrayed }; // off, on, as the object says; stored as 0, 1, 2

struct TModDesen { // how to draw now
    bool ListareColor = false;
    TCheckBoxState ListareFeronerie = cbGrayed; // hardware
    bool ListareLaImprimata = false;            // for a printer, which knows no inverting pen
    double GrosimeLinii = 0;                    // paper mm; above 0 it overrides the line width of the objects
    TFont FontImplicit;
    bool swInghesuieCotele = false;               // dimension lines packed close to the drawing
    bool swDesenInSistemImperial = false;         // inches, and opening symbols by the imperial convention
    bool swDesenDeschideriVarfSpreBalama = false; // apexes of opening symbols point to the hinges
    bool swDesenHideHardwareSetName = false;

    int MARCARE_IDUnicProfil = -2; // profile drawn marked; -2: none
    TColor CULOARE_IDUnicProfil = 0;
    int MARCARE_NrTermopan = -1; // filling drawn marked; -1: none
};

class TDefinitiiRapoarte : public TModDesen {
public:
    TDefinitiiRapoarte(TNVEngine* engine, TVariabile_NV* varNV);
    ~TDefinitiiRapoarte();
    TDefinitiiRapoarte(const TDefinitiiRapoarte&) = delete;
    TDefinitiiRapoarte& operator=(const TDefinitiiRapoarte&) = delete;

    // Rows of listing tables hold indexes into these lists, good for one report. Positions are not owned: who frees an
    // order whose positions were listed empties the lists first.
    std::vector<TObjComanda*> FListaObj;
    const std::vector<TObjComanda*>& ListaObj() const { return FListaObj; }
    int AdaugaObj(TObjComanda* obj); // its index
    std::vector<TAccCuScript> ListaAccScript;
    std::vector<TImpartireAfis> ListaImpartiriOpti; // stock bars of the optimisation reports
    std::vector<QImage> ListaImaginiBMP;            // profile section pictures
    void GolesteListe();                            // all four

    // The report runner sets these from the function library; without them the joint drawings stay empty.
    std::function<bool(const QString& tipProfil)> FunctiiGeneraleNilvo_ProfilT; // a kind that divides an opening
    std::function<bool(double unghi, double toleranta)> FunctiiGeneraleNilvo_Unghi90sau270,
        FunctiiGeneraleNilvo_Unghi0_180_360; // degrees

    // A length in mm as drawings show it: in inches with fractions, or rounded, without zeros at its end.
    QString DimToText(double dim, int nrZecimale) const;
    // Field nr, from 0, of a text of integers "3;-1;12"; -1 when it is missing or no number.
    static int GasesteValoare(const QString& text, int nr);

private:
    TVariabile_NV* FVarNV;
};

// Puts the way of drawing back, markings and font included, when a drawing ends, also by exception.
class TMarcajDesen {
public:
    explicit TMarcajDesen(TDefinitiiRapoarte& def) : FDef(def), FInainte(def) {}
    ~TMarcajDesen() { static_cast<TModDesen&>(FDef) = FInainte; }
    TMarcajDesen(const TMarcajDesen&) = delete;
    TMarcajDesen& operator=(const TMarcajDesen&) = delete;

private:
    TDefinitiiRapoarte& FDef;
    TModDesen FInainte;
};
