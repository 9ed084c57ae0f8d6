// The listing tables of one engine: filled from the selected orders, read by report templates under fixed names. The
// consumption calculation works in some of them, and orders make their own tables in the same layouts (Machete.h).
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/reports/tables/LegaturaRaport.h"

#include <memory>

class TNVEngine;

// Owned by one engine and used on its thread only. Texts keep the blanks at their ends.
class TDateList {
public:
    TDateList(); // the tables are closed until InitializariLaCreare
    ~TDateList();
    TDateList(const TDateList&) = delete;
    TDateList& operator=(const TDateList&) = delete;

    // Working tables of the calculations: the consumption of one position, its elements, the sum over orders.
    TKSClientDataSet cdsConsumPart, cdsConsumElmPart, cdsConsum, cdsDimDebGen, cdsAccCompOptiGeam;
    // Offer, accessories, consumption, price formation. The offer's builder defines cdsOfertare.
    TKSClientDataSet cdsOfertare, cdsAccesoriiProdus, cdsAccesoriiOferta, cdsListareConsum, cdsListConsInsumat,
        cdsFormarePret, cdsFormarePretFerUsi, cdsFormarePretAcc;
    // Orders to suppliers.
    TKSClientDataSet cdsComandaProfile, cdsComandaFeronerie, cdsComandaGeam, cdsComandaAcc;
    // Windows, glass, rebates, installation.
    TKSClientDataSet cdsListaFerUsi, cdsDimGeam, cdsDimFalt, cdsFisaMontaj, cdsFisaMontaj_Imb, cdsCentMontaj;
    // Cutting.
    TKSClientDataSet cdsListareDimDebGen, cdsDimDebitare, cdsListaDebitareProfile, cdsImaginiProfileList;
    // Bar optimisation and its labels; "Ex": pieces left out of it.
    TKSClientDataSet cdsOptiProfile, cdsDetaliiOpti, cdsProfileExOpti, cdsArmaturiProfileOpti, cdsEticOptiProfile,
        cdsEticExOpti;
    // Welding lists.
    TKSClientDataSet cdsListaSuduri, cdsListaSuduri2, cdsListaSuduri3, cdsListaSuduriEx, cdsListaSuduriEx2,
        cdsListaSuduriEx3;
    // One row for bands that print once; a table that report scripts load.
    TKSClientDataSet cdsTabelGol, cdsUserTable1;

    TLegaturiRaport FLegaturiRaport; // the tables that report templates see

    TNVEngine* NVEng() const { return FNVEng; }
    void InitializariLaCreare(TNVEngine& ANVEng); // creates the tables; the engine has its local database by then
    void CloseAll();

    // Returns the data source "ds" + name ("dsOfertare"), for linking a table as master; null when there is none.
    TDataSource* DataSource(const QString& nume) const;

    void GolesteTabeleListare();              // empties the tables that a listing fills, and removes master links
    void SeteazaFiltruSiIndexTabeleListare(); // switches filters off and sets the orders in which reports read
    void SeteazaIndex_cdsDimDebGen();         // makes its three named indexes anew, by the setting that sorts orders
    void Base64ToUserTable1(const QString& ABase64);

    // Whether any row is to be optimised for the consumption. The cursor stays where the search stopped.
    static bool cdsDimDebGen_OptiPtConsum(TDataSet& Acds);
    static bool cdsAccCompOptiGeam_OptiPtConsum(TDataSet& Acds);

    // Make the dataset an open, empty table of that layout, without change log.
    static void CreazaTabelConsum(TClientDataSet& cds); // one row for each position, category order and article
    static void CreazaTabelConsumElement(TClientDataSet& cds);
    static void CreazaTabelDimDebGen(TClientDataSet& cds);       // cutting dimensions
    static void CreazaTabelAccCompOptiGeam(TClientDataSet& cds); // components of the glass optimisation
    // Closes the dataset and gives it the fields of a product's accessories; the caller creates it.
    static void RecreazaTabelAccesoriiProdus_Simplu(TClientDataSet& cds);

    // New empty tables for the catalogue's hardware: locking points, and the diagram of weights allowed.
    static std::unique_ptr<TKSClientDataSet> CreazaTabelBlocatori();
    static std::unique_ptr<TKSClientDataSet> CreazaTabelDiagramaGreutate();

private:
    void DefinesteTabeleListare();
    QString PrefixSortare() const;

    TNVEngine* FNVEng = nullptr;
    std::vector<std::pair<QString, std::unique_ptr<TDataSource>>> FSurse;
};
