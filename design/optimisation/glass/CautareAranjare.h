// The search for the best layout of glass pieces on one rectangle, by cuts that run from edge to edge. It works on sizes
// alone, in plain arrays; TOptiGeam decides which rectangles are searched and which are cut.
#pragma once

#include "design/optimisation/Ceas.h"
#include "design/optimisation/glass/OptiGeamBaza.h"

namespace Geamuri {

struct TPasImp { // a rectangle of a layout, see TPasTaiere
    int X = 0, Y = 0;
    int Poz = -1;             // its piece in the list searched; -1: none
    int Rest1 = 0, Rest2 = 0; // their places among the layout's nodes
    int TipImp = 0;           // placement: 1 as stored, first cut vertical; 2 horizontal; 3 and 4 the same, turned
    int NivelImbricare = 1;   // how often the direction of the cuts has changed on the way to it, from 1
    int X_Anterior = 0, Y_Anterior = 0; // the last piece placed here
    TDirTaiere DirTaiAnte = dtVERT;     // of the cut that made it
    bool EsteCoala = false;             // the whole of a sheet

    bool Rotit() const { return TipImp > 2; }
    TDirTaiere PrimaTaiere() const { return TipImp % 2 == 1 ? dtVERT : dtORIZ; }
};

struct TStatisticiAranjare {
    qint64 SupUtil = 0;                               // of the pieces
    int NrCap = 0;                                    // offcuts worth keeping:
    qint64 SupCap = 0, SupMaxCap = 0, SupMax2Cap = 0; // all, the largest, the second largest

    // More glass used wins; then offcuts that are larger, or nearly as large and more.
    bool MaiBunaDecat(const TStatisticiAranjare& pastrata) const;
};

struct TImp : TStatisticiAranjare { // a rectangle with the best layout found on it
    int X = 0, Y = 0;
    bool Coala = false;
    std::vector<TPasImp> PasImp; // the root first; empty while there is no layout

    qint64 Suprafata() const { return qint64(X) * Y; }
    qint64 Pierd() const { return Suprafata() - SupUtil - SupCap; } // waste
};

class TCautareAranjare {
public:
    TCeas FCeas = CeasMonoton;
    std::function<bool()> FTrebuieOprita; // asked whenever the clock is read
    std::function<void()> FOnTimpDepasit, FOnPragAtins;

    TSetariProfile FSetari;
    int FNivelImbricareMax = 100;
    qint64 FTimpLimita = 0; // of one enumeration, ms

    TImp Imp;                               // the rectangle and its best layout so far
    qint64 NrIncerc = 0, NrIncercTotal = 0; // layouts tried by the last search, by all

    double FUmplereMaxima = 0; // the largest used part of a rectangle that was held against a threshold; only grows

    static bool TrecePragul(double umplere, int prag) { return umplere > (100 - prag) / 100.0; }

    void PreiaPiesele(const ArrayOfTDeOptimizat& piese); // they are tried in this order
    void IncepeDreptunghiul(int X, int Y, bool coala);   // without a layout, and with all pieces
    // Improves Imp until time is up or at most APrag per cent of it are unused, with one offcut at most. ACompleteaza: then
    // tries all pieces not in it on its largest leftover.
    void CautaPeCoala(int APrag, bool ACompleteaza);
    void RestrangeLaAranjare(); // the next search has only the pieces of Imp
    void ReseteazaMarcaje();    // all pieces take part again

private:
    struct TPiesa {
        int X, Y;
        int Urmatoarea = 0; // the next one that takes part
        bool swFolosit = false, swMomentanExclus = false;
        qint64 SupMinima; // smallest area and longer side up to this piece: where a look for one that fits may start
        int LaturaMinima;
    };

    bool Enumera(int nod, int prag);
    bool UrmatoareaAranjare(int nod);
    bool UrmatoareaAsezare(TPasImp& nod);
    bool IaPrimaPiesa(TPasImp& nod);
    bool IaPiesaUrmatoare(TPasImp& nod);
    bool Incape(const TPasImp& nod, int latime, int inaltime) const;
    bool AsezareaEstePermisa(const TPasImp& nod, int latime, int inaltime) const;
    void Aseaza(TPasImp& nod, int latime, int inaltime);
    void Marcheaza(int piesa, bool folosita);
    void EvalueazaAranjarea();
    void AdunaCapetele(int nod, TStatisticiAranjare& statistici) const;
    bool EsteDestulDeBuna(int prag);
    bool TimpDepasit(qint64 start);
    void IncepeArborele(std::vector<TPasImp> noduri);
    void LeagaPiesele();
    int CelMaiMareRest() const;

    std::vector<TPiesa> FPiese;
    int LatMinGeam = 0;              // smallest side of any piece
    int FDisc = 0;                   // width of a cut, whole mm
    int FLatMinFasie = 0;            // a narrower strip is of no use
    std::vector<TPasImp> ImpTemp;    // the layout being built; never moves during a search
    std::vector<int> FPerechiLibere; // the first of two neighbouring nodes that are not in it
    qint64 FSupAsezata = 0;          // of its pieces
};

// Calls "vizita" with the place of a node, then of those of Rest1, then of those of Rest2.
template <class TVizita>
void PentruFiecareNod(const std::vector<TPasImp>& noduri, int nod, const TVizita& vizita) {
    vizita(nod);
    if (noduri[nod].Poz < 0) return;
    PentruFiecareNod(noduri, noduri[nod].Rest1, vizita);
    PentruFiecareNod(noduri, noduri[nod].Rest2, vizita);
}

} // namespace Geamuri
