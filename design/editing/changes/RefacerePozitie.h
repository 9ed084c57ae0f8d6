// Builds a window or a panel anew from an old one, with the same outline, bars, sashes, glass, hardware and accessories,
// and with every profile record replaced on the way.
#pragma once

#include "design/editing/changes/InlocuireProfile.h"

#include <memory>

class TAccesorii;
class TFereastraUsa;
class TOchi;
class TPanou;

// Lives for one operation. The old position stays as it is. The result is null when none could be built; the reasons go
// to "nod". The colour counts for opSchimbCul only, and a window that has it already gives null without a message.
class TRefacerePozitie {
public:
    TRefacerePozitie(TNVEngine& engine, TOperatieSchimbCuloare operatie, const TCuloareSimplu& culoareNoua = {},
                     const TProfil* profilPeToataFer = nullptr);

    std::unique_ptr<TFereastraUsa> RefaceFerUsa(TFereastraUsa& veche, TStringTreeNode* nod);
    std::unique_ptr<TPanou> RefacePanou(TPanou& vechi, TStringTreeNode* nod);

private:
    struct TCcvDeRefacut { // an opening with a sash, in the old and in the new window
        TOchi *OchiV, *OchiN;
    };

    bool SeSchimbaCuloarea() const { return FProfile.FOperatie == opSchimbCul; }
    void SpuneNodului(const QString& text) const; // nobody is told without a node

    std::unique_ptr<TFereastraUsa> Construieste(TFereastraUsa& veche);
    std::unique_ptr<TFormaNereg> FormaCuProfileNoi(const TFormaNereg& contur, const TFormaNereg& veche);
    void AlegeCuloareFeronerie(TFereastraUsa& noua, TFereastraUsa& veche);
    void RefaceOchi(TOchi& ochiN, TOchi& ochiV);
    bool RefaceImpartirea(TOchi& ochiN, TOchi& ochiV);
    void RefaceCcv(TOchi& ochiN, TOchi& ochiV);
    void RefaceProfileSup(TFereastraUsa& noua, const TFereastraUsa& veche);
    void SpuneAccesoriileFaraCuloare(TAccesorii& accesorii, const std::vector<int>& indici) const;

    std::unique_ptr<TPanou> Construieste(TPanou& vechi);
    bool InlocuiesteInPanou(TProfil& profil);
    bool RefaceProfileLegatura(TPanou& nou, const TPanou& vechi);

    TNVEngine& FNVEng;
    TInlocuireProfile FProfile;
    std::vector<TCcvDeRefacut> CcvDeRefacut;
};
