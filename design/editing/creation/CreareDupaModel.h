// Adds to an order a window, door or panel made after a model: a predefined shape, or a position of another series.
#pragma once

#include <QString>

class TComandaCFU;
class TNVEngine;
class TObjComanda;
class TStringTreeNode;

class TCreareDupaModel {
public:
    TCreareDupaModel(TNVEngine* engine, bool pentruSchimbareSerie)
        : FNVEng(engine), FPtSchimbareSerie(pentruSchimbareSerie) {}

    // Returns the new position, which the order owns, or null. inlocuireObjExistent: it takes the model's place.
    TObjComanda* CreareObjComanda(TComandaCFU& comanda, TObjComanda& model, const QString& serie,
                                  const QString& subSerie, TStringTreeNode* nod, bool inlocuireObjExistent);

protected:
    TNVEngine* const FNVEng;
    const bool FPtSchimbareSerie;
};
