// The upkeep of one container's catalogue: whether it is available, its passwords, bringing its tables up to date, the
// dealer's own glass units, the price table that users edit outside, and the services of a catalogue editor.
#pragma once

#include <QString>
#include <functional>
#include <memory>

class IGenericGestiuneContainere;
class TClientDataSet;
class TDataSet;
class TFolderCache;
class TKSClientDataSet;
class TNVEngine;
class TNVTrsStringsV2;
class TVariabile_NV;

using TAfisMesaj = std::function<void(const QString&)>; // shows a progress text; may be empty
using TAscundMesaj = std::function<void()>;             // hides it; may be empty

class TFunctiiDateProd {
public:
    // Opens the container's archive and, when that succeeds, its settings and passwords, upgrades the tables and merges
    // the dealer's glass units. A catalogue that is not available is no error; an upgrade that fails raises.
    TFunctiiDateProd(TNVEngine* engine, IGenericGestiuneContainere* gestContainere);
    ~TFunctiiDateProd();
    TFunctiiDateProd(const TFunctiiDateProd&) = delete;
    TFunctiiDateProd& operator=(const TFunctiiDateProd&) = delete;

    // ---- Availability ----

    bool swBazaDateDisponibila() const { return FswBazaDateDisponibila; }
    bool swBazaDeDateBlocata() const { return FswBazaDeDateBlocata; } // an archive, whose tables keep their structure
    int VersiuneNVInBD() const { return FVerNilvoInBD; } // of the program that wrote it, as TKSVersion::ToInteger
    bool VersiuneNVInBDEsteOK() const;                   // of this program's major version

    bool VerificaBazaDeDateDisponibila();  // opens the archive unless one is open; returns whether one is open now
    void Anuleaza_swBazaDateDisponibila(); // gives the catalogue up: closes its archive, nothing is saved any more
    void CreazaParolaCFUSiExportERP(); // draws the passwords of order files and of the ERP export, where none is set

    // ---- Upgrades ----

    void ActualizeazaTabelele(const TAfisMesaj& afisMesaj = {}, const TAscundMesaj& ascundMesaj = {});
    void CreazaTabelConfigurariAtriumDacaNuExista(); // the table of the dealer edition's configurations
    // Converts the translations that older catalogues keep in one folder for each language.
    void UpgradeTraducereLaV12(const TAfisMesaj& afisMesaj = {}, const TAscundMesaj& ascundMesaj = {});

    // ---- The dealer's glass units and price scripts; in the catalogue their keys begin with "+" ----

    void ActualizeazaTermopaneDealer(); // replaces them in the catalogue by those of the dealer's files
    // Each returns whether it added or deleted a row.
    bool AdaugaTermopaneDealer(TClientDataSet& cdsTerm, TDataSet& cdsLocG) const;
    bool StergeTermopaneDealer(TClientDataSet& cdsTerm) const;
    bool AdaugaScriptTermopaneDealer(TClientDataSet& cdsScriptT, TDataSet& cdsLocGScript) const;
    bool StergeScriptTermopaneDealer(TClientDataSet& cdsScriptT) const;
    // Writes "GrosimeDinStraturi": a unit's own thickness, else the sum of its layers.
    void CompleteazaGrosimeDinStraturi(TDataSet& cdsTermopane, TDataSet& cdsStraturi) const;

    // ---- Auxiliary tables; callers save the tables that they pass ----

    // Gives the list of sets a row for every set of the hardware table and drops the rows of sets that neither other
    // table names. Returns whether a row came or went.
    bool ActualizeazaContinutTabel_ListaSeturi(TDataSet& cdsLista, TDataSet& cdsFeronerie,
                                               TDataSet* cdsOptionaleFerArt) const;
    void
    RenumeroteazaUnicSeturileDeFeronerie(TKSClientDataSet& cds) const; // "NrCrt" below 1000 counts from 1 in each set
    // Adds the performance parameters that a typology of a sub-series lacks; returns whether there were any.
    bool VerificaTabelParamPerformanta(TDataSet& cds, TDataSet& setariSeriiProfile, const QString& serie) const;
    static QString TipologieParamPerformanta(int cod); // the name of typology 1 to 24; else empty
    // Save an empty table of accessory colours, or of their applied colours, in place of one of that name.
    void CreazaTabelAccesoriiCulori(const QString& nume) const;
    void CreazaTabelAccesoriiCuloriApl(const QString& nume) const;
    std::unique_ptr<TKSClientDataSet> CreazaCdsBlocatori() const;        // an empty table of blockers
    std::unique_ptr<TKSClientDataSet> CreazaCdsDiagramaGreutate() const; // an empty weight diagram

    // ---- The full price table: every priced row of the catalogue ----

    std::unique_ptr<TKSClientDataSet> CreazaTabelExportPreturiComplet() const;    // empty
    std::unique_ptr<TKSClientDataSet> GenereazaTabelExportPreturiComplet() const; // filled
    // Writes its rows back into the tables that they came from; returns the number of rows found there.
    int PreiaPreturiDinTabelComplet(TDataSet& preturi) const;

private:
    class TActualizare; // one run of ActualizeazaTabelele

    TFolderCache& Cache() const;
    void DeschideArhiva();
    void DeschideSetariDate();
    void CitesteSetariSiParole();
    void RaporteazaTabel(const QString& nume) const;

    bool VerificaIntegritateTabele();
    void ConvertesteTabelSchimbat(const QString& cale);
    void ActualizeazaDataModificarii(const QString& cale) const;

    void ActualizeazaTipuriUmpluturaAleCatalogului(TKSClientDataSet& cds) const;
    void PreiaImaginileTermopanelor(TKSClientDataSet& cds) const;
    void ActualizeazaTabelAditionalGlazing() const;
    void ActualizeazaTipuriUmpluturaDealer() const;
    void ActualizeazaTabelAditionalGlazingScript() const;
    void ActualizeazaScriptPretTermopanDealer() const;

    void CompleteazaTabelExportPreturiComplet(TKSClientDataSet& preturi) const;
    void AdaugaTabelInExportPreturi(TKSClientDataSet& sursa, TKSClientDataSet& preturi) const;

    void ConvertesteTraducerea(const QString& limba, const TAfisMesaj& afisMesaj) const;

    TNVEngine* const FNVEng;
    TNVTrsStringsV2* const FRS;
    TVariabile_NV* const FVarNV;
    IGenericGestiuneContainere* const FGestContainere;
    bool FswBazaDateDisponibila = false, FswBazaDeDateBlocata = false;
    int FVerNilvoInBD = 0;
    TAfisMesaj FAfisMesaj; // both only while ActualizeazaTabelele runs
    TAscundMesaj FAscundMesaj;
};
