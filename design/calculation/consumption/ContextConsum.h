// What all steps of a consumption run share: the parts of the engine, the order and position at hand, the message nodes,
// the selected series, and the look-ups in the catalogue that several steps make.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/bom/CereriLegaturi.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/definitions/engine/FunctiiNVBaza.h"
#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "platform/base/StringList.h"

#include <memory>
#include <optional>

class TBazaDateCDS;
class TCalculareAdausuriObj;
class TComandaCFU;
class TDateList;
class TFormaNereg;
class TFunctiiNV;
class TLegaturi;
class TNVEngine;
class TNVTrsStringsV2;
class TObjComanda;
class TSetariNV;
class TStringTree;

// Owned by one calculator.
class TContextConsum {
public:
    TContextConsum(TNVEngine& NVEngine, TStringTree& Tree, TStringTree& TreeWarn);
    ~TContextConsum();

    TNVEngine& FNVEng;
    const TNVTrsStringsV2& FRS;
    TFunctiiNV& FFunctiiNV;
    TSetariNV& FSetariNV;
    TLegaturi& FLegaturi;
    TDateList& FDateList;
    TBazaDateCDS& FTab;
    TStringTree *FTree, *FTreeWarn; // errors, warnings
    const std::unique_ptr<TCalculareAdausuriObj> FCalculareAdausuri;

    // ---- The run ----

    TComandaCFU* FComanda = nullptr;
    int FPoz = 0;    // the position that the rows are written for
    QString FProdus; // its name
    TTipCalculSprosuri FTipCalculSprGeneral = TTipCalculSprosuri::Materiale;
    bool FswInversareProfileFereastraIntExt = false; // the window's profiles are turned inside out
    TKSClientDataSet FConsVechi, FConsElmVechi;      // the order's tables before the run; open after changes by hand
    std::vector<TBookmark> FConsRamase;              // their changes that wait for the end of the run
    std::vector<TElementRamas> FConsElmRamase;
    TLocuriGeamuri FLocuriGeamuri;
    TStringList FOptiuniSelNegasite; // selected options that no window has found

    struct TCampuriDebitare { // of the order's cutting table, which is sorted by the first three
        const TField &PrimulCodUnicElement, &IDUnicProfil, &NrTermopanBagheta;
        const TField &LungPTotal, &LungPInitial, &LungProfilBaza, &NrBucImpInDeb;
    };
    std::optional<TCampuriDebitare> FCampuriDebitare; // while positions are charged

    // ---- Messages; the nodes are null outside a run ----

    TStringTreeNode *FNodTreeGeneral = nullptr, *FNodTreeWarnGeneral = nullptr;
    TStringTreeNode* NodTree() const { return FNodTree; } // of the position at hand
    TStringTreeNode* NodTreeWarn() const { return FNodTreeWarn; }
    void SetNodTree(TStringTreeNode* Nod); // also for the link engine and the markups
    void SetNodTreeWarn(TStringTreeNode* Nod);
    // Add a text with its values: to the current error node, to the general warning node.
    void Eroare(const QString& Mesaj, const QStringList& Valori = {}) const;
    void AvertizareGenerala(const QString& Mesaj, const QStringList& Valori = {}) const;
    void Arata(const QString& Mesaj, const QStringList& Valori) const; // shows it through the engine, at once

    // ---- The catalogue ----

    void PregatesteTabeleleConsum(); // opens the global tables, drops filters, sets the orders of the look-ups
    // Selects the series; false, with a message, when the catalogue lacks it.
    bool SeteazaSeria(const QString& Serie, const QString& SubSerie);
    QString FSeriePrecedenta;         // selected last; emptying it makes the next selection a full one
    double C_Sudura = 0;              // welding allowance of the series, mm
    bool FImbColtObligatorii = false; // a corner without a joint is reported
    // Cursors of their own on the series' profiles: by code; by code, colour category and kind.
    TKSClientDataSet FcdsProfile_Cod, FcdsProfile_Cod_CCul;

    // Stands on the settings of the sub-series, else on those of another one of the series.
    static bool CautaSetarileSeriei(TDataSet& Setari, const QString& Serie, const QString& SubSerie);
    TTabeleCulori TabeleCulori() const;
    bool ExistaCuloarea(const QString& Culoare) const;      // stands on it; one that is named and missing is reported
    QString CategorieCuloare(const QString& Culoare) const; // empty for a missing one, which is reported
    void SeteazaMontajul(TObjComanda& Obj) const;           // tells the link rules whether the position is installed
    // Price of a minute of the labour on which the table stands.
    TPretCuValuta PretPeMinut(const TDataSet& Manopera) const;

    // ---- Rows ----

    QString TraduceText(const QString& Text) const;                                   // when the settings ask for it
    QString DenumireCuCuloare(const QString& Denumire, const QString& Culoare) const; // "Toc, Alb", both translated
    QString DenumirePozitie(const TObjComanda& Obj) const;                            // as rows and messages name it
    QString PrimaValuta() const; // of the catalogue; the link engine's totals are in it
    // Returns the price in the order's base currency; unchanged, with a message, when a rate is missing.
    TPretCuValuta ConvertesteInValutaBaza(TPretCuValuta Pret) const;

    // Converts through the order's rates; false, with a message that begins with Apelant, when one is missing.
    bool Converteste(TPretCuValuta& Pret, const QString& ValutaNoua, const QString& Apelant) const;

    // Books the article for the position at hand. Returns its quantity with the optimisation's loss.
    double Adauga(TArticolConsum Articol) const;
    TTextLegaturi Legaturi(const QString& Text, const QString& Apelant, const QString& CodApelant = {}) const;
    void SeteazaSubPozitii(const QString& SubPozitie, const QString& SubPozitie2) const;

    // The part tables hold the rows of one position until they are merged into the order's.
    void GolesteTabelelePartiale() const;
    void ConvertesteTabelelePartiale() const; // into the order's base currency
    void PreiaModificarileManuale();          // of the position at hand
    void PreiaModificarileRamase();           // once the order's tables are complete
    void UnesteTabelelePartiale() const;

private:
    TStringTreeNode *FNodTree = nullptr, *FNodTreeWarn = nullptr;
};

// Makes a node of that name current in both trees for a block; afterwards the general ones are current again, and a node
// that stayed empty is gone.
class TNoduriCurente {
public:
    TNoduriCurente(TContextConsum& Context, const QString& Nume);
    ~TNoduriCurente();
    TNoduriCurente(const TNoduriCurente&) = delete;
    TNoduriCurente& operator=(const TNoduriCurente&) = delete;

private:
    TContextConsum& FContext;
    TStringTreeNode *FNod, *FNodWarn;
};

// Gives the link engine's sub-position codes back their values at the end of a block.
class TPastreazaSubPozitiile {
public:
    explicit TPastreazaSubPozitiile(TLegaturi& Legaturi);
    ~TPastreazaSubPozitiile();
    TPastreazaSubPozitiile(const TPastreazaSubPozitiile&) = delete;
    TPastreazaSubPozitiile& operator=(const TPastreazaSubPozitiile&) = delete;

    void Adauga(const QString& Sufix) const; // sets both to what they were at the start, followed by the suffix

private:
    TLegaturi& FLegaturi;
    const QString FSubPozitie, FSubPozitie2;
};

QString NumarCuZerouri(int Numar, int Cifre);        // 7, 3: "007"
double CuPierdere(double Cantitate, double Procent); // the quantity with its loss
double ImparteSauZero(double Valoare, double Numar); // 0 for a divisor of 0
bool EsteInMetri(const QString& UM);                 // "m" or "ml"
