// The engine's pick lists: fixed ones, those rebuilt from the catalogue whenever the offer zones change, those from the
// local database, and copies of the small tables of each profile series.
#pragma once

#include "KSComponents/text/ListaCodDen.h"
#include "platform/base/StringList.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class TClientDataSet;
class TDataSet;
class TFolderCache;
class TKSClientDataSet;
class TNVEngine;
class TNVTrsStringsV2;

// Opening types as parallel lists: the stored code, the code shown and the long name.
struct TListaDeschideri {
    TStringList CodRO, CodTradus, Den;
};

// Owned by one engine. All lists compare by character codes, and letter case counts.
class TStringLists {
public:
    using TZoneOfertareOK = std::function<bool(const QString& zone)>;

    TStringLists(TNVEngine* NVEng, const TNVTrsStringsV2* RString);
    ~TStringLists();
    TStringLists(const TStringLists&) = delete;
    TStringLists& operator=(const TStringLists&) = delete;

    // Fixed lists of stored keywords; each begins with an empty line.
    TStringList ListaTipProfile, ListaTipArtFero, ListaUM, ListaMateriale;
    TListaDeschideri ListaDeschideri, ListaDeschideriStDrX; // the second with left and right as one

    // From the catalogue.
    TStringList ListaValute;               // currencies, the base currency first
    std::vector<double> ListaValoriValute; // their values in the base currency
    TStringList ListaFurnizoriFer;         // hardware suppliers
    TStringList ListaDenSeriiProfile, ListaDenSeriiProfileOfertare, ListaDenSeriiProfileOfertareLite; // all, offerable
    TStringList ListaFiltru1SeriiProfileOfertare;           // groups of the offerable series
    TStringList ListaTermopane;                             // glass units
    TStringList ListaSetAdausuri, ListaSetAdausuriOfertare; // markup sets: all, offerable
    TStringList ListaGrupeAcc;                              // accessory groups, sorted
    TListaCodDen ListaCodDen_StraturiTermV;                 // glass layers

    // From the local database.
    TStringList ListaLogo, ListaIntInc; // logos; opening and closing texts
    TListaCodDen ListaCodDen_DepozitZonal, ListaCodDen_CentruProductie, ListaCodDen_FurnizorTermopan,
        ListaCodDen_ListaDiverse1, ListaCodDen_LabelType, ListaCodDen_TipuriFerestre;
    TNameListaCodDenList ListeCodDen_{false};   // the first five by the offers' columns: "DZ_COD" ...
    TNameListaCodDenList ListeCodDenCampuriSup; // values of the extra fields, by field name

    // Rebuilds all lists but those from the local database. A missing catalogue table raises and ends the rebuild.
    void RefaceToateListele(TFolderCache& DataCache, const QString& FiltruZoneOf,
                            const TZoneOfertareOK& ZoneOfertareOK);
    void RefaceToateListeleSeriilor(TFolderCache& DataCache, const QString& FiltruZoneOf); // only what concerns series

    // Single lists. A dataset that cannot be opened leaves its list as it is; the currencies are emptied.
    void RefaceListaTipProfileRO();
    void RefaceListaTipArtFeroRO();
    void RefaceListaUM_RO();
    void RefaceListaMateriale();
    void RefaceListaDeschideri();
    void RefaceListaValute(TDataSet& ds);
    void RefaceListaFurnizoriFer(TDataSet& ds);
    void RefaceListaTermopane(TDataSet& ds);
    void RefaceListaLogo(TDataSet& ds);
    void RefaceListaIntInc(TDataSet& ds);
    void RefaceListaSetAdausuri(TDataSet& ds, const QString& FiltruZoneOf);
    void RefaceListaGrupeAccesorii(TDataSet& ds, const TZoneOfertareOK& ZoneOfertareOK);
    void RefaceListaDenSeriiProfile(TDataSet& ds, TDataSet& dsSetariSerii);
    void RefaceListaMontajSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf);
    void RefaceListaCuloriSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf);
    void RefaceListaCuloriPlcSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf);
    void RefaceListaCuloriAplSerii(const QString& DenSerie, TClientDataSet& cds, const QString& FiltruZoneOf);
    void RefaceListaSipciGSerii(const QString& DenSerie, TClientDataSet& cds);
    void RefaceListaTipGarnituriCcvSerii(const QString& DenSerie, TClientDataSet& cds);
    void RefaceListaScurgereSerii(const QString& DenSerie, TClientDataSet& cds);

    // The tables of a series, valid as long as this object; closed for an unknown series.
    TKSClientDataSet& cdsMontajSerii(const QString& DenSerie);          // installation types
    TKSClientDataSet& cdsCuloriSerii(const QString& DenSerie);          // colours
    TKSClientDataSet& cdsCuloriPlcSerii(const QString& DenSerie);       // cladding colours
    TKSClientDataSet& cdsCuloriAplSerii(const QString& DenSerie);       // applied colours
    TKSClientDataSet& cdsSipciGSerii(const QString& DenSerie);          // glazing beads and gaskets
    TKSClientDataSet& cdsTipGarnituriCcvSerii(const QString& DenSerie); // sash gaskets
    TKSClientDataSet& cdsScurgereSerii(const QString& DenSerie);        // drainage

    bool cdsMontajSerii_TipMontajExistent(const QString& ADenSerie, const QString& ATipMontaj);
    // Returns the installation type that is the default in the offer zones in force.
    QString cdsMontajSerii_TipMontaj_ImplicitPtZonaOf(const QString& DenSerie,
                                                      const QString& TipMontajImplicitSubSerie);
    // Returns the current dowel type if the installation type allows it, else the first one that it allows.
    QString cdsMontajSerii_DibluriConform(const QString& ADenSerie, const QString& ATipMontaj,
                                          const QString& ADibluriCurent);

    // Returns the offerable series of that group.
    QStringList ListaDenSeriiProfileOfertareCuFiltru1(TDataSet& cdsSetariSerii, const QString& AFiltru1) const;
    // Returns the codes of the options that windows and doors of the sub-series may select.
    TStringList ListaOptiuniSelFerestre(const QString& ASerieProfile, const QString& ASubSerie) const;

private:
    struct TListeSerii;
    TListeSerii& ListeSerie(const QString& DenSerie);
    void SorteazaDupaTraducere(TStringList& lista) const;

    TNVEngine* FNVEng;
    const TNVTrsStringsV2* FRS;
    std::map<QString, std::unique_ptr<TListeSerii>> FListeSerii; // by the series' name
};
