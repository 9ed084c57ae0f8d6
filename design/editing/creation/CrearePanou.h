// Collects what a new panel is made with, starting from the order's defaults, and adds the panel to the order.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/parts/Termopan.h"

#include <array>

class TBazaDateCDS;
class TComandaCFU;
class TKSClientDataSet;
class TNVEngine;
class TPanou;

enum class TTipMesajCrearePanou { mcpNu, mcfuCodObjVid, mcfuCodObjNonunic }; // none; the coding is empty, is in use

struct TMesajCrearePanou {
    TTipMesajCrearePanou Tip = TTipMesajCrearePanou::mcpNu;
    QString sMesaj;
};

struct TRezultatCrearePanou {
    TPanou* Panou = nullptr; // owned by the order; null when Mesaj tells why there is none
    TMesajCrearePanou Mesaj;
};

// Lives for one creation. It reads the engine's catalogue, which stays on the last series afterwards.
class TCrearePanou {
public:
    TCrearePanou(TNVEngine* Eng, TComandaCFU* Comanda);

    QString FTipMontaj; // installation kind
    int FNrBuc = 1;
    QString FCodificare, FDestinatie; // coding, location

    TRezultatCrearePanou CreazaPanou();

    TComandaCFU* Comanda() const { return FComanda; }
    TKSClientDataSet& cdsMontaj() const; // the installation kinds of the series
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; }
    const QString& Umplutura(int Nr) const { return FUmpluturi.at(size_t(Nr - 1)); } // layer 1 to 5 of the glass unit

    const QString& Serie() const { return FSerie; }
    void SetSerie(const QString& v); // and its default sub-series
    const QString& SubSerie() const { return FSubSerie; }
    void SetSubSerie(const QString& v); // and its glass unit, installation kind and colour
    const QString& DenTermopan() const { return FTermopan.Denumire; }
    void SetDenTermopan(const QString& v);
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(const TCuloareSimplu& v); // completes its applied colours
    void SetCuloareBaza(const QString& v);

    // The same in the user's language.
    QString DenTermopan_Trad() const;
    void SetDenTermopan_Trad(const QString& v);
    TCuloareSimplu Culoare_Trad() const;
    void SetCuloare_Trad(const TCuloareSimplu& v);
    QString TipMontaj_Trad() const;
    void SetTipMontaj_Trad(const QString& v);

private:
    TBazaDateCDS& Catalog() const; // on its series

    TNVEngine* FNVEng;
    TBazaDateCDS* FTabConsDeb; // never null
    TComandaCFU* FComanda;
    QString FSerie, FSubSerie, FCuloriAcceptate;
    TTermopan FTermopan;
    std::array<QString, 5> FUmpluturi;
    TCuloareSimplu FCuloare;
    QString FCulAplIntAcceptate, FCulAplExtAcceptate, FCulAplFltAcceptate;
};
