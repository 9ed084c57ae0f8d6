// The calculator of an order's material consumption and prices, and the entries by which saving and listing ask for it.
// The run stands in CalculareConsum.cpp; what it charges for each element in ElementeConsum.h, what it does to the
// tables in TabeleConsum.h.
#pragma once

#include "design/definitions/Enumerari.h"

#include <QString>
#include <functional>
#include <memory>
#include <vector>

class TComandaCFU;
class TContextConsum;
class TNVEngine;
class TStringTree;

// Lives for one run or a few, on its engine's thread. Two runs on one engine never overlap.
class TConsum {
public:
    // The trees take errors and warnings, a node for each position; the handler, which may be empty, shows them.
    // REQUIRES an engine with catalogue and listing tables.
    TConsum(TStringTree* StringTree, TStringTree* StringTreeWarn, std::function<void(bool)> AfiseazaMesajeTree,
            TNVEngine* NVEngine);
    ~TConsum();
    TConsum(const TConsum&) = delete;
    TConsum& operator=(const TConsum&) = delete;

    bool OptiPtNecesarObligatoriu = false; // the bars needed are optimised whatever the flags of the positions say
    // Only marked positions are calculated, without cutting dimensions, optimisation and order-wide corrections.
    bool CalculareConsumPtOPozitieFaraDimDebGen = false;
    QString CampuriPtNeinsumare; // fields, joined by commas, that keep rows apart when orders are summed

    void SetAfiseazaMesajeTree(std::function<void(bool)> Value) { FAfiseazaMesajeTree = std::move(Value); }

    // Brings the order's consumption, weights and prices up to date. Returns whether the trees hold messages. Does nothing
    // while the engine or the order blocks calculations. Dubiu counts only where orders are summed.
    bool CalculatieConsum(TComandaCFU& CFU, double Dubiu, bool swAfiseazaMesaje);
    // Returns the message with which the last run stopped before it calculated anything; empty when it did not.
    const QString& MotivOprire() const { return FMotivOprire; }

    struct TInsumare {
        bool swAuFostMesaje = false;
        QString ValutaFinala; // of the first order; empty without orders
    };
    // Calculates the orders and sums them into the listing module's cdsConsum, their quantities times Dubiu.
    TInsumare CalculatieConsumInsumat(const std::vector<TComandaCFU*>& Comenzi, double Dubiu, bool swAfiseazaMesaje,
                                      bool AInsumeazaStrictDupaCod, TModInsumareElemente AModInsumare);

private:
    friend class TConsumHelper;

    void CalculeazaUnaDinMaiMulte(TComandaCFU& CFU, bool swAfiseazaMesaje);
    bool IncheieMesajele(bool swAfiseazaMesaje);

    const std::unique_ptr<TContextConsum> FContext;
    std::function<void(bool)> FAfiseazaMesajeTree;
    QString FMotivOprire;
};

enum TRezultatCalculConsum {
    rccOK,             // calculated, or not needed
    rccSalvareBlocata, // strength warnings forbid saving
    rccEroare          // the calculation failed
};

// Runs a calculator of its own for each call.
class TConsumHelper {
public:
    // Calculates the orders in turn, with messages shown. An exception leaves the later ones as they were.
    static void CalculatieConsumComenzi(const std::vector<TComandaCFU*>& Comenzi, TStringTree* StringTree,
                                        TStringTree* StringTreeWarn,
                                        const std::function<void(bool)>& AfiseazaMesajeTree, TNVEngine* NVEngine);

    struct TRezultat {
        TRezultatCalculConsum Rezultat = rccOK;
        QString Mesaj{}; // the engine has shown it
    };
    // Calculates the consumption when something in the order or in the settings asks for it.
    static TRezultat CalculeazaConsumDacaEsteNecesarCuRezultat(TComandaCFU& CFU, bool swOptiPtNecesarObligatoriu,
                                                               bool swAfiseazaMesaje);
    // The same; returns whether saving may go on.
    static bool CalculeazaConsumDacaEsteNecesar(TComandaCFU& CFU, bool swOptiPtNecesarObligatoriu,
                                                bool swAfiseazaMesaje);
};
