// The calculator of an order's material consumption and prices, and the entry by which saving asks for it.
#pragma once

#include "design/definitions/Enumerari.h"

#include <functional>
#include <vector>

class TComandaCFU;
class TNVEngine;
class TStringTree;

// Lives for one run or a few.
class TConsum {
public:
    // The trees take errors and warnings; the handler, which may be empty, shows them.
    TConsum(TStringTree* StringTree, TStringTree* StringTreeWarn, std::function<void(bool)> AfiseazaMesajeTree,
            TNVEngine* NVEngine);

    bool OptiPtNecesarObligatoriu = false; // the bars are optimised whatever the flags of the positions say

    // Returns whether there were messages. Does nothing while the engine or the order blocks calculations.
    bool CalculatieConsum(TComandaCFU& CFU, double Dubiu, bool swAfiseazaMesaje);

    struct TInsumare {
        bool swAuFostMesaje = false;
        QString ValutaFinala;
    };
    // Sums the orders into the listing module's cdsConsum.
    TInsumare CalculatieConsumInsumat(const std::vector<TComandaCFU*>& Comenzi, double Dubiu, bool swAfiseazaMesaje,
                                      bool AInsumeazaStrictDupaCod, TModInsumareElemente AModInsumare);

private:
    TNVEngine* FNVEng;
    TStringTree *FTree, *FTreeWarn;
    std::function<void(bool)> FAfiseazaMesajeTree;
};

enum TRezultatCalculConsum {
    rccOK,             // calculated, or not needed
    rccSalvareBlocata, // strength warnings forbid saving
    rccEroare          // the calculation failed
};

class TConsumHelper {
public:
    struct TRezultat {
        TRezultatCalculConsum Rezultat = rccOK;
        QString Mesaj{}; // the engine has shown it
    };
    // Calculates the consumption when something in the order or in the settings asks for it.
    static TRezultat CalculeazaConsumDacaEsteNecesarCuRezultat(TComandaCFU& CFU, bool swOptiPtNecesarObligatoriu,
                                                               bool swAfiseazaMesaje);
};
