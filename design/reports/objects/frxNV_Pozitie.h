// The base of the report objects that draw a position or a part of one. Their data field holds a locator, integers parted
// by ";": the first is an index into TDefinitiiRapoarte::ListaObj, the others mean what each class says.
#pragma once

#include "design/reports/objects/frxNV_View.h"

class TObjComanda;

class TfrxNV_Pozitie : public TfrxNV_Stretcheable {
public:
    double ImageScale = 0.02;    // paper mm for a model mm
    double ImageLineWidth = 0.1; // paper mm

    // What GetData and CalcHeight leave for Draw.
    bool Int_swPrint = false;
    double ScaleToPrintImg = 0;
    double WidthToPrintImg = 0, HeightToPrintImg = 0; // pixels
    QString LocalData;                                // the locator

    void GetData() override;

protected:
    static TfrxProps PropsPozitie();
    int Locator(int camp) const; // -1 when it is missing or no number
    bool IndexGasit();           // the locator names a place in the list
    // Returns the position in that place, null for an empty one. Throws when it is no longer the one that was measured.
    TObjComanda* Pozitia();
};
