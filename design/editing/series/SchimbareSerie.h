// Changes the profile series of a window, a panel or a whole order.
#pragma once

#include <QString>
#include <memory>

class TComandaCFU;
class TFereastraUsa;
class TMapareSerie;
class TNVEngine;
class TObjComanda;
class TPanou;
class TStringTreeNode;
struct TNumeSerie;

// The engine owns one. Nothing throws: errors become children of Nod, or are shown by the engine when it is null, and
// warnings children of NodWarn, which may be null too. A node that ends without children is deleted and set to null.
class TSchimbareSerie {
public:
    explicit TSchimbareSerie(TNVEngine* engine);
    ~TSchimbareSerie();

    // Without change tables for the two series a position is made anew with itself as the model. From the settings.
    bool FPermiteSchimbareDupaModel = false;

    // Returns the window that has taken its place. Null: the window stays, since it has that series already, or since there
    // was any message at all.
    TFereastraUsa* SchimbaSerieFerUsa(TFereastraUsa& Fer, const QString& SerieNoua, const QString& SubSerieNoua,
                                      TStringTreeNode*& Nod, TStringTreeNode*& NodWarn);
    // Returns the panel as it stands in the order, or null when the change is not possible. Members for which the change
    // tables do not suffice stay in their series; without tables, a sash that does not fit refuses the whole change.
    TPanou* SchimbaSeriePanou(TPanou& Panou, const QString& SerieNoua, const QString& SubSerieNoua,
                              TStringTreeNode*& Nod, TStringTreeNode*& NodWarn);
    // Returns whether the order's own series was changed.
    bool SchimbaSerieComanda(TComandaCFU& Comanda, const QString& SerieNoua, const QString& SubSerieNoua,
                             bool SiLaToatePozDinComanda, TStringTreeNode*& Nod, TStringTreeNode*& NodWarn);

private:
    struct TCerere; // the series to change to, and the two nodes
    template <class TSchimba>
    auto Executa(TComandaCFU* comanda, const TNumeSerie& noua, TStringTreeNode*& nod, TStringTreeNode*& nodWarn,
                 TSchimba schimba);
    bool DeschideTabele(const TComandaCFU& comanda, const TCerere& cerere);

    TObjComanda* SchimbaPozitia(TObjComanda& obj, const QString& nume, const TCerere& cerere);
    TFereastraUsa* SchimbaFerUsaIntern(TFereastraUsa& fer, const TCerere& cerere);
    TFereastraUsa* SchimbaFerUsaDupaModel(TFereastraUsa& fer, const TCerere& cerere);
    TPanou* SchimbaPanouIntern(TPanou& panou, const TCerere& cerere);
    void SchimbaPanouDupaTabele(TPanou& panou, const TCerere& cerere);
    void SchimbaPanouDupaModel(TPanou& panou, const TCerere& cerere);
    TObjComanda* CorecteazaCuloare(TObjComanda& obj, const TCerere& cerere);

    bool SchimbaImpliciteleComenzii(TComandaCFU& comanda, bool siPozitiile, const TCerere& cerere);
    void SchimbaMontajulComenzii(TComandaCFU& comanda, bool siPozitiile);
    void SchimbaPozitiile(TComandaCFU& comanda, const TCerere& cerere);
    void AlegeCuloareFeronerie(TComandaCFU& comanda);

    TNVEngine& FNVEng;
    std::unique_ptr<TMapareSerie> FMapare; // made at the first change
};
