// The catalogue of one data container as open tables: the global ones and those of one selected profile series.
#pragma once

#include "containers/CNCClientDataSet.h"
#include "containers/TabeleBazaDate.h"

class TField;
class TFolderCache;

// An engine has several catalogues over one folder cache, each with its own cursors. Callers change the order and filter
// of its tables as they need; re-opening keeps both. Tables whose file is missing are closed: readers ask Active where a
// container may lack the table. A damaged file raises.
class TBazaDateCDS {
public:
    // The tables that it looks after; none named: all. With "open" the global ones are opened at once.
    TBazaDateCDS(TTabeleBazaDate tabele, TFolderCache& cache, bool logChanges = false, bool open = true);
    TBazaDateCDS(const TBazaDateCDS&) = delete;
    TBazaDateCDS& operator=(const TBazaDateCDS&) = delete;

    TFolderCache* FCache;  // not owned
    QString FSerieProfile; // the series to which all series tables belong, by name; empty: none

    // Global tables.
    TCNCClientDataSet cdsSeriiProfile, cdsSetariSeriiProfile, cdsSetariFeronerieImplicita, cdsSetariOptiPtConsum,
        cdsImaginiSerii, cdsManopera, cdsManoperaMontaj, cdsUmpluturi, cdsTipuriUmplutura, cdsScriptPretTermopan,
        cdsSprAplPr, cdsSprAplCul, cdsSprIntPr, cdsSprIntCul, cdsValutaEx, cdsAdausuri, cdsAdausuriMontaj,
        cdsCatAdausuri, cdsCatListConsum, cdsCatListFisaFer, cdsCatListGreutate, cdsCatListDiverseCat,
        cdsCatListComProfile, cdsCatListComFeronerie, cdsAccesorii, cdsAccesoriiComp, cdsArticoleMontaj,
        cdsArticoleFeronerie, cdsFunctiiDXF, cdsZoneOf, cdsDesenArtFer, cdsValoriGlobale;
    // Tables of the selected series.
    TCNCClientDataSet cdsProfile, cdsProfilePreturi, cdsCulori, cdsCuloriPlc, cdsCuloriApl, cdsCuloriAplExOptiPtConsum,
        cdsListaSeturi, cdsFeronerie, cdsOptionaleFerArt, cdsDesenSetFer, cdsOptionaleFer, cdsTipGarnituri,
        cdsSipciSiGarnituri, cdsMontaj, cdsScurgere, cdsImbinariColt, cdsOptiuniSel, cdsTransmitPrComb,
        cdsParamPerformanta, cdsRezistentaCcv;
    // Opened by their users: the colours of one accessory table, and the rules of a change between two series.
    TCNCClientDataSet cdsAccesoriiCulori, cdsAccesoriiCuloriInt, cdsAccesoriiCuloriExt, cdsSchimbareProfile,
        cdsSchimbareTermopan, cdsSchimbareFeronerie;

    // Opens the tables of the series with that name, all or the named ones, and re-opens the named global ones. An unknown
    // series closes the series tables and answers false. What is open on an unchanged file stays as it is.
    bool SeteazaSerie(const QString& serie, TTabeleBazaDate tabele = {});
    // Reads changed files again: all global tables, or exactly the named ones. A table whose file is gone keeps its rows,
    // or closes with the switch.
    void RedeschideTabele(bool closeIfNotExists = false, TTabeleBazaDate tabele = {});
    void RedeschideToateTabele(TTabeleBazaDate tabele = {}); // also those of the series; closes missing ones
    QStringList DenumiriiSeriiProfile();                     // names of all series, in the order of their table

    bool TableExists(const QString& nume) const; // without ".cds"
    bool FileExists(const QString& cale) const;
    void SaveTable(TKSClientDataSet& tabel); // back to its file; a closed one is left alone
    void SaveTableValuta();

    // Change handler for "Denumire" and "Valoare" of a currency table.
    static void cdsValutaChange(TField& camp);

private:
    struct TDefinitie;
    static const TDefinitie Definitii[];
    QString Fisier(const TDefinitie& d) const;
    void Deschide(const std::function<bool(const TDefinitie&)>& care, bool closeIfNotExists);
    bool EsteASeriei(const TDefinitie& d) const;

    TTabeleBazaDate FTabele;
    QString FCodSerie; // of the series selected last
};
