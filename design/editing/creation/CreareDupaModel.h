// Adds to an order a window, door or panel made after a model: a predefined shape, or a position of another series. The model
// is either copied, or its construction is played again through the editors, so that the new series chooses its own profiles
// and hardware.
#pragma once

#include <QString>
#include <functional>
#include <vector>

class TAccesorii;
class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TFormaNereg;
class TNVEngine;
class TObjComanda;
class TOchi;
class TPanou;
class TProfileSupPeLaturi;
class TStringTreeNode;
struct TAccesoriu;
struct TProfil;

// An order notes the gaskets of every series that enters it. The function returned takes that note back, unless the order has
// it already.
std::function<void()> PregatesteUitareaSeriei(TComandaCFU& comanda, const QString& serie, const QString& subSerie);

// Lives for one creation.
class TCreareDupaModel {
public:
    // pentruSchimbareSerie: the new position is the same one in another series, and keeps its colour, texts and prices.
    TCreareDupaModel(TNVEngine* engine, bool pentruSchimbareSerie)
        : FNVEng(*engine), FPtSchimbareSerie(pentruSchimbareSerie) {}

    std::function<TProfil(const TProfil& vechi)> SchimbaProfilSup; // finds the successor of an additional profile

    // Returns the new position, which the order owns, or null. inlocuireObjExistent: it takes the model's place. Messages go to
    // the node, which may be null. Throws EMesajUtilizator, and leaves the order as it was, when a sash does not fit.
    TObjComanda* CreareObjComanda(TComandaCFU& comanda, TObjComanda& model, const QString& serie,
                                  const QString& subSerie, TStringTreeNode* nod, bool inlocuireObjExistent);

private:
    struct TCcvDeRefacut { // an opening that is to get a sash
        TOchi *OchiNou, *OchiModel;
    };

    void RaporteazaMesaj(const QString& mesaj) const;
    TObjComanda* CopiazaModelul(TObjComanda& model);
    void PuneTermopanulComenzii(TObjComanda& obj, const TObjComanda& model);

    // Windows (CreareDupaModelFereastra.cpp).
    TFereastraUsa* CreazaFerUsaDupaModel(TFereastraUsa& model, bool inlocuieste);
    TFereastraUsa* CreazaTocul(TFereastraUsa& model);
    TFereastraUsa& Completeaza(TFereastraUsa& noua, TFereastraUsa& model);
    void RefaceOchiDupaModel(TOchi& nou, TOchi& model);
    void RefaceImpartireDupaModel(TOchi& nou, TOchi& model);
    void CopiazaUmplutura(TOchi& nou, TOchi& model);
    void RefaceCcvDupaModel(TOchi& nou, TOchi& model);
    QString PuneCerceveaua(TOchi& nou, TOchi& model);
    void PreiaFeroneriaSchimbata(TOchi& nou, TOchi& model);

    // Panels, and what both have.
    TPanou* CreazaPanouDupaModel(TPanou& model, bool inlocuieste);
    void RefacePanouDupaModel(TPanou& nou, TPanou& model);
    void PreiaDatelePozitiei(TObjComanda& noua, TObjComanda& model, TDataSet& tipuriMontaj) const;
    void CopiazaProfileSup(TProfileSupPeLaturi& tinta, const TFormaNereg* contur) const;
    static void CopiazaAccesorii(TAccesorii& tinta, const TAccesorii& sursa, TFereastraUsa* noua);
    static void MutaPeOchiurile(TAccesoriu& accesoriu, TFereastraUsa& noua, const TFereastraUsa& model);

    // The code of a new position until it gets its own.
    static inline const QString CodPlaceholderDupaModel = u"~~pozitie~dupa~model~7f3a~"_s;

    TNVEngine& FNVEng;
    const bool FPtSchimbareSerie;
    TComandaCFU* FComanda = nullptr;
    QString FSerie, FSubSerie;
    TStringTreeNode* FNod = nullptr;
    std::vector<TCcvDeRefacut> CcvDeRefacut;
    bool FCereMaiMultLuft = false; // a hardware set wants the window rebuilt with a wider air gap
};
