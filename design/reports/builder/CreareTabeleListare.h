// Turns orders into the rows of the engine's listing tables (TDateList), which report templates print. There is one
// operation for each family of reports; the sources beside this header take one family each.
#pragma once

#include "design/definitions/Enumerari.h"
#include "design/definitions/orders/DatePozitie.h"
#include "design/engine/Dialog.h"

#include <QByteArray>
#include <functional>
#include <memory>
#include <vector>

class TAccesorii;
class TBazaDateCDS;
class TCalculareDimDebGen;
class TComandaCFU;
class TConsum;
class TDataSet;
class TDateList;
class TFereastraUsa;
class TNVEngine;
class TObjComanda;
class TOchi;
class TStringTree;
struct TListeElemente;

enum TTipCategoriiListare { tclConsum, tclFisaFer, tclDiverseCat, tclGreutate }; // categories of a consumption listing

// How an operation that may ask the user ended, and the logo that its report shows.
struct TRezultatListare {
    TModalResult Rezultat = mrOk;
    bool swAfiseazaSigla = false;
    int NrUnicSigla = 1;
};

// What the offer and the assembly sheet list beside the positions.
struct TOptiuniListare {
    bool swProfileSuplimentare = false, swProfileLacrimar = false; // frame extensions, drip profiles
    bool swProfileImbinare = false;                                // connecting profiles
    bool swIncludeAccExcluseDinCom = false;                        // accessories that are no part of the firm order
};

// One filling, or one piece of it, for a table of glass.
struct TUmpluturaListata {
    int NrUmplutura = 0;
    QString NrUmpluturaInPanou;
    QString CodSpros, DenSpros, CuloareSpros, CuloareExtSpros; // glazing bars
    QString TipProfilPVC;                                      // the word for the ring in which it lies
    double DimX = 0, DimY = 0;                                 // mm
    int NrBuc = 0, NrBucata = 0;                               // pieces of the row; which piece, 0 for all
    bool swFormaNereg = false, swSprosuri = false;             // it is no rectangle; it has glazing bars
};

// Lives as long as its report runner and works on the engine's thread, one operation at a time. Operations calculate
// the consumption that they need, and add the positions that they list to TDefinitiiRapoarte::ListaObj: the column
// "Imagine" holds the index. Dubiu is handed to the consumption calculation.
class TCreareTableleListare {
public:
    using TComenzi = std::vector<TComandaCFU*>;

    // The trees take errors and warnings. The engine has its catalogue and its listing module.
    TCreareTableleListare(TStringTree* StringTree, TStringTree* StringTreeWarn, TNVEngine* NVEngine);
    ~TCreareTableleListare();

    bool FApelPentruNVTalvik = false;            // works for the production programs
    bool FConsum_InsumeazaStrictDupaCod = false; // consumption is summed by code alone
    QByteArray FStrmLastOpti;                    // the last optimisation, kept for the runner

    const std::function<void(bool)>& AfiseazaMesajeTree() const { return FAfiseazaMesajeTree; } // shows the trees
    void SetAfiseazaMesajeTree(const std::function<void(bool)>& Value);
    TCalculareDimDebGen* CalcDimDebGen() const { return FCalcDimDebGen.get(); }
    TConsum* Consum() const { return FConsum.get(); }
    void RefreshBazadate(); // reads changed catalogue tables again

    // Returns the elements of the orders that listings take. Says so when it leaves out irregular shapes.
    TListeElemente ColecteazaElementeComenzi(const TComenzi& Comenzi, bool IncludeFormeNeregulate) const;

    // ---- Totals of what is not excluded from listings ----
    TGreutateTermen CalculeazaGreutateTotala(const TComenzi& Comenzi); // weight and longest supply term
    int CalculeazaNrFerUsiTotal(const TComenzi& Comenzi) const;        // pieces of windows and doors

    // ---- Listings ----
    // The offer: cdsOfertare, cdsAccesoriiProdus, cdsAccesoriiOferta and, when asked for, cdsFisaMontaj_Imb.
    // TablouTamplarie: without prices. mrAbort without an order.
    TRezultatListare CreazaTabelOfertare(TComandaCFU* Comanda, double Dubiu, bool TablouTamplarie,
                                         const TOptiuniListare& Optiuni);
    // The assembly sheet of Comanda, or of Comenzi when it is null: cdsFisaMontaj and the same three tables.
    TModalResult CreazaTabelFisaMontaj(TComandaCFU* Comanda, const TComenzi& Comenzi, const TOptiuniListare& Optiuni,
                                       bool swIncludeArtLivratePeFer);
    // Assembly materials, of ComandaSel by position or summed over Comenzi: cdsListareConsum, cdsListConsInsumat.
    // Writes the currency of the sums into ValutaFinala.
    void CreazaTabelListareConsumMontaj(TComandaCFU* ComandaSel, const TComenzi& Comenzi, double Dubiu, bool Insumat,
                                        QString& ValutaFinala);
    // cdsListaFerUsi: a row for each window or door, or for each of its pieces and frame rings. With a row for each
    // piece, an element code above 0 filters the table.
    void CreazaTabelListaFerUsi(const TComenzi& Comenzi, bool swXNrBucati, bool swXNrCadre, int FiltruCodUnicElement);
    // The local database's rows of the orders' offers, in its vtListaOferte. Throws for an invalid offer ID.
    void CreazaTabelListaOferte(const TComenzi& Comenzi);
    // The glass optimisations stored in the order, in the tables of the glass-optimisation object. Returns true.
    bool CreazaTabelOptiGeam(TComandaCFU& CFU);

    // ---- Production documents: a user without the right gets a message, and nothing is built ----
    void CreazaTabelDimGeam(const TComenzi& Comenzi, bool swOBucataPerLinie); // cdsDimGeam; a row for each piece
    // The glass order, cdsComandaGeam. Without AAutoPreview the user chooses; mrCancel when nobody can be asked.
    TRezultatListare CreazaTabelComandaGeam(const TComenzi& Comenzi, bool swOBucataPerLinie, bool AAutoPreview);
    // Appends a filling to a table of glass, or adds it to the row of an equal one of its window. REQUIRES the window
    // to be the last of ListaObj.
    void AdaugaUmplutura(TDataSet& Table, TFereastraUsa& Fer, TOchi& AOchi, const TUmpluturaListata& Umplutura,
                         bool swOBucataPerLinie);
    // The detailed cutting list and the list of joints: these check the right and build no rows.
    void CreazaTabelDimDebDetaliat(const TComenzi& Comenzi, bool swCuID, bool swIDUnicProfilDistinct,
                                   bool swUnghiLaBolte, bool AArticoleGoale);
    void CreazaTabelListaPozitiiImbinari(const TComenzi& Comenzi);

    // ---- Families that report settings may name, but whose tables this system leaves empty ----
    void CreazaTabelListareConsum(TComandaCFU* ComandaSel, const TComenzi& Comenzi, double Dubiu, bool swInsumat,
                                  bool swMetriInKg, bool swConsumElement, bool swConsumCuOpti,
                                  TTipCategoriiListare TipCategoriiListare, QString& ValutaFinala,
                                  bool swInsumatPerComanda);
    void CreazaTabelFormarePret(TComandaCFU* ComandaSel, double Dubiu, bool swFaraAdausuri, bool swMetriInKg);
    void CreazaTabelFormarePretFerUsi(TComandaCFU* ComandaSel, double Dubiu, bool swFaraAdausuri, bool swMetriInKg);
    void CreazaTabelFormarePretAcc(TComandaCFU* ComandaSel, double Dubiu, bool swMetriInKg);
    void CreazaTabelFormarePretInsumat(const TComenzi& Comenzi, double Dubiu, bool swFaraAdausuri, bool swMetriInKg,
                                       QString& ValutaFinala);
    void CreazaTabelDimDebitare(const TComenzi& Comenzi);
    void CreazaTabelListaDebProfile(const TComenzi& Comenzi);

private:
    void CalculeazaConsumul(const TComenzi& Comenzi);
    void CalculeazaDebitarea(const TComenzi& Comenzi, TTipGenerareDimDeb Tip);
    bool AreDreptDeListareProductie(const TComenzi& Comenzi) const;
    void CompleteazaTabelFisaMontajImb(const TOptiuniListare& Optiuni, bool swIncludeLivratePeFer);
    QString FiltruGreutate(); // passes the consumption rows that count for weights
    TRezultatListare AlegeSiglaOfertei();
    TRezultatListare AlegeTipurileDeGeam(const TComenzi& Comenzi);

    TNVEngine* const FNVEng;
    TDateList* const FDateList;
    TBazaDateCDS* const FTabConsDeb; // the engine's catalogue, shared with the calculators
    TStringTree *const FTree, *const FTreeWarn;
    std::function<void(bool)> FAfiseazaMesajeTree;
    std::unique_ptr<TBazaDateCDS> FTab; // its own cursors on the catalogue
    std::unique_ptr<TConsum> FConsum;
    std::unique_ptr<TCalculareDimDebGen> FCalcDimDebGen;
};
