// Rebuilds a window, a panel or all positions of an order with other profile records: those of a new colour, one profile
// on every place of its kind, or the same profiles read again from the catalogue.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/parts/Profil.h"

#include <memory>
#include <vector>

class TAccesorii;
class TComandaCFU;
class TFereastraUsa;
class TFormaNereg;
class TNVEngine;
class TObjComanda;
class TOchi;
class TPanou;
class TStringTreeNode;

// The engine owns one. Nothing is edited in place: the result is a new object, null when none could be built. The
// reasons become children of "nod"; without a node the engine shows them.
class TSchimbareCuloare {
public:
    explicit TSchimbareCuloare(TNVEngine* engine) : FNVEng(*engine) {}

    // ---- The caller gets the new object; the old one stays as it is. The colour counts for opSchimbCul only. ----
    std::unique_ptr<TFereastraUsa> SchimbaCuloareFerUsa(TFereastraUsa& fer, const TCuloareSimplu& culoareNoua,
                                                        TOperatieSchimbCuloare operatie, TStringTreeNode* nod);
    std::unique_ptr<TPanou> SchimbaCuloarePanou(TPanou& panou, const TCuloareSimplu& culoareNoua,
                                                TOperatieSchimbCuloare operatie, TStringTreeNode* nod);
    std::unique_ptr<TObjComanda> SchimbaCuloareObj(TObjComanda& obj, const TCuloareSimplu& culoareNoua,
                                                   TOperatieSchimbCuloare operatie, TStringTreeNode* nod);
    // Reads the dimensions of all profiles again.
    std::unique_ptr<TFereastraUsa> ActualizeazaCote(TFereastraUsa& fer, TStringTreeNode* nod);

    // ---- The new objects take the places of the old ones in their order. ----
    // Changes the order's colour and, when asked, its positions; one that fails or has messages stays as it was.
    void SchimbaCuloareComanda(TComandaCFU& comanda, TCuloareSimplu culoareNoua, TOperatieSchimbCuloare operatie,
                               TStringTreeNode* nod, bool siLaToatePozDinComanda);
    void ActualizeazaCoteComanda(TComandaCFU& comanda, TStringTreeNode* nod);
    // Rebuilds the window, with the given profile on every place of its kind. Returns the new window.
    TFereastraUsa* SchimbareProfilFerUsa(TFereastraUsa* ferUsa, TStringTreeNode* nod, const TProfil* profilPeToataFer);

private:
    TNVEngine& FNVEng;
};
