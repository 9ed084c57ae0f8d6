// How a window or a panel is drawn.
#pragma once

#include "design/definitions/Enumerari.h"

#include <vector>

class TEditButtonRight;
class TListaEditCote;

struct TParametriDesen {
    double DPI = 96;           // resolution
    double DepX = 0, DepY = 0; // origin, pixels
    double Scara = 1;          // paper mm per model mm
    bool Selectie = false;     // draw selections
    TTipDesenCoteFU DeseneazaCote = TTipDesenCoteFU::Nu;
    bool Color = true, Feronerie = true;            // colour drawing; hardware
    int DesenFeronerieDinSet = 0;                   // hardware drawn from the set's rows
    double GrosimeLinii = 0;                        // line width, paper mm
    bool NrLaUmpluturi = false, NrLaLaturi = false; // numbers on fillings, on sides
    TShowGlassNames swAfisToateTipU = TShowGlassNames::False;
    TTipDesenCoteBandou TipDesenCoteBandou = dcbNu;
    TTipDesenCotaManer TipDesenCotaManer = dcmNu;
};

struct TParametriDesenFerUsa : TParametriDesen {
    bool SprosSel = false;                      // glazing bars selectable
    int NrOchiMarcat = -1;                      // opening to mark
    TListaEditCote* EditCote = nullptr;         // boxes for typing dimensions
    std::vector<TEditButtonRight*> EditProfile; // boxes for the selected opening's profiles, by side number
};

struct TParametriDesenPanou : TParametriDesen {
    bool DeseneazaSelOchi = false; // members show their selected openings
    bool CuSelInt = false;         // selections are wanted in this output
};
