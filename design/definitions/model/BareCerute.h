// Bars requested by their distances, laid out over a side.
#pragma once

#include <vector>

struct TBaraCeruta {
    bool JosAx = false; // measured from the side's start; else from the bar before it
    double Valoare = 0;
};

struct TBaraRezolvata {
    int Index = 0; // in the request
    double Pozitie = 0;
};

struct TRefuzBare {
    int Index = -1;           // the refused bar; -1: none
    int IndexCoincident = -1; // the one on which it would lie
    double Pozitie = 0;
    double Lungime = 0; // of the side
};

struct TRezolvareBare {
    TRefuzBare Refuz;
    std::vector<TBaraRezolvata> Rezolvate; // by position; empty after a refusal
};

// With SemanticaApi a distance that follows a bar given from the start counts back from that bar.
TRezolvareBare RezolvaBareCerute(const std::vector<TBaraCeruta>& v, bool SemanticaApi, double Lungime);
