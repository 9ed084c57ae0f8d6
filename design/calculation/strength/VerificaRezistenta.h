// Verifies the positions of an order, as the settings of their series ask: stiffness of bars and connecting profiles,
// limits of profiles, strength of sashes, sizes of glass units, hardware. Problems go to the engine's warning tree.
#pragma once

#include "design/calculation/strength/VerificaRezistentaCcv.h"

class TComandaCFU;
class TNVTrsStringsV2;
class TObjComanda;
class TOchi;

// Lives for one order. Changes the catalogue's selected series and the order of its profile table.
class TVerificaRezistenta {
public:
    // Returns whether the order needs a new consumption and a check that reads its cutting dimensions.
    static bool TrebuieCalculatDimDebGenCom(TComandaCFU& Comanda);
    // Returns whether a position needs the stiffness check.
    static bool TrebuieVerificataRezistentaIyCom(TComandaCFU& Comanda);
    // Verifies the order. Returns true when no warning remains for it.
    static bool VerificaRezistentaCom(TComandaCFU& Comanda);

private:
    explicit TVerificaRezistenta(TComandaCFU& Comanda);

    static bool TrebuieVerificataRezistentaIy(TObjComanda& Obj);
    bool VerificaComanda();
    void VerificaObiect(TObjComanda& Obj, TStringTreeNode& NodComanda);
    void VerificaRezistentaIy(TObjComanda& Obj);
    void AdaugaAvertizare(const QString& Text);

    struct TProfilVerificat;
    void VerificaLimiteDimensionaleFerUsa(TFereastraUsa& Fer);
    void VerificaLimiteleRamei(TRama& Rama);
    void VerificaLimiteleBandourilor(TOchi& Ochi);
    void VerificaLimiteProfil(const TProfilVerificat& Pr);
    void VerificaDimTermopanFerUsa(TFereastraUsa& Fer);
    void VerificaMesajeFeronerieFerUsa(TFereastraUsa& Fer);
    void VerificaLungimiTaiereFeronerieFerUsa(TFereastraUsa& Fer);

    TNVEngine* const FNVEng;
    const TNVTrsStringsV2* const FRS;
    TComandaCFU* const FComanda;
    TProfileleSeriei FProfile;
    TVerificaRezistentaCcv FVerifCCV;
    TStringTreeNode* FNodWarn = nullptr; // of the position under test
};
