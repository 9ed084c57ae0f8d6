// The models behind the choice of colours, series and glass units, as far as settings and window model speak to them. A
// host's windows derive from them; a server may use the glass model as it is. Each belongs to one engine.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

#include <QSet>

class TFolderCache;

enum class TTipSortareCulori { CuloareTrs, CodCuloare, Ordine }; // by translated name, code, place

class TSelectieCuloriBaza { // colours, or cladding colours, of a series
public:
    virtual ~TSelectieCuloriBaza();

    virtual void SeteazaDateCache(TFolderCache* cache); // not owned; null closes its tables
    TTipSortareCulori TipSortareCulori{};
    QString LOCAL_rsInterior, LOCAL_rsExterior, LOCAL_rsFalt, LOCAL_rsBaza; // captions, in the user's language
    const QString& LOCAL_FiltruZoneOfertare() const { return FFiltruZoneOfertare; }
    virtual void SetLOCAL_FiltruZoneOfertare(const QString& filtru); // also clears the filters of its tables

protected:
    TFolderCache* FCache = nullptr;
    TKSClientDataSet cdsCulori, cdsSeriiProfile;

private:
    QString FFiltruZoneOfertare;
};

class TSelectieSistemBaza { // profile series
public:
    virtual ~TSelectieSistemBaza();

    virtual void SeteazaDateCache(TFolderCache* cache) { FCache = cache; }
    virtual void Reseteaza() {} // no series chosen, lists to be read again
    QString LOCAL_rsToate, LOCAL_rsFara, LOCAL_FiltruZoneOfertare;

protected:
    TFolderCache* FCache = nullptr;
};

class TSelectieTermopanBaza { // glass units of a series and sub-series
public:
    virtual ~TSelectieTermopanBaza();

    virtual void SeteazaDateCache(TFolderCache* cache);
    virtual void Reseteaza(); // no series chosen, list to be built again
    QString LOCAL_rsToate, LOCAL_rsFara, LOCAL_FiltruZoneOfertare;

    void SetSerieProfile(const QString& serie) { FSerieProfile = serie; }
    void SetSubSerieProfile(const QString& subSerie) { FSubSerieProfile = subSerie; }
    void SetFurnizorTermopan(const QString& furnizor) { FFurnizorTermopan = furnizor; } // empty: any
    bool FiltreazaTermopaneDupaFurnizorTermopan() const { return FDupaFurnizor; }
    void SetFiltreazaTermopaneDupaFurnizorTermopan(bool da) { FDupaFurnizor = da; }
    void SetFiltrareGrupeFiltru(bool) { FListaPentru = {}; } // the list is built again at the next InitBeforeShow

    virtual void InitBeforeShow();                           // builds the list when something changed
    bool TermopanInListaTerm(const QString& denumire) const; // the glass unit is offered

protected:
    TFolderCache* FCache = nullptr;
    QString FSerieProfile, FSubSerieProfile, FFurnizorTermopan;
    bool FDupaFurnizor = false;
    QSet<QString> FListaTerm;

private:
    QString FListaPentru; // the properties under which the list was built; null: build it
};
