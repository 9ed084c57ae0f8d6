// Binding of the selection models to a data container, and the glass units offered for a series.
#include "design/definitions/engine/SelectiiBaza.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/FunctiiSimple.h"

// Ties the selection models to a cache that they do not own, and works out which glass units a
// series may offer. The setters of the glass model's properties store values without building
// anything; InitBeforeShow joins them into a key and reads the catalogue again when it differs
// from the key of the last build. TermopanInListaTerm therefore answers by that last build, not by
// the latest setters.
TSelectieCuloriBaza::~TSelectieCuloriBaza() = default;
TSelectieSistemBaza::~TSelectieSistemBaza() = default;
TSelectieTermopanBaza::~TSelectieTermopanBaza() = default;

void TSelectieCuloriBaza::SeteazaDateCache(TFolderCache* cache) {
    FCache = cache;
    if (cache) return;
    cdsCulori.Close();
    cdsSeriiProfile.Close();
}

void TSelectieCuloriBaza::SetLOCAL_FiltruZoneOfertare(const QString& filtru) {
    FFiltruZoneOfertare = filtru;
    for (TDataSet* tabel : {&cdsCulori, &cdsSeriiProfile}) {
        // The new filter is merely stored; the tables lose their old one and stay unfiltered until
        // somebody applies it.
        tabel->SetFilter({});
        tabel->SetFiltered(false);
    }
}

// ---- Glass units ----

void TSelectieTermopanBaza::SeteazaDateCache(TFolderCache* cache) {
    FCache = cache;
    // A null key forces a rebuild: the joined one holds three line breaks even when all its parts
    // are empty.
    FListaPentru = {};
}

void TSelectieTermopanBaza::Reseteaza() {
    FSerieProfile.clear();
    FSubSerieProfile.clear();
    FListaPentru = {};
}

// Names that the series accepts; none: all.
static QStringList TermopaneAcceptate(TFolderCache& cache, const QString& serie, const QString& subSerie) {
    TKSClientDataSet setari;
    cache.OpenTable(setari, u"SetariSeriiProfile.cds"_s, true);
    const QString cheie = u"SerieProfile;SubSerie"_s;
    // The row of the sub-series wins, else the one of the series with an empty sub-series. When
    // neither is found, the empty result lifts the restriction instead of refusing all.
    if (!setari.Active() || !(setari.Locate(cheie, {serie, subSerie}) || setari.Locate(cheie, {serie, QString()})))
        return {};
    return ImparteTextInListaCurata(CitesteCampText(setari, u"TermopaneAcceptate"_s));
}

void TSelectieTermopanBaza::InitBeforeShow() {
    // The supplier enters the key only while its filter is on, so otherwise changing it rebuilds
    // nothing.
    const QString furnizor = FDupaFurnizor ? FFurnizorTermopan : QString();
    const QString pentru = QStringList{FSerieProfile, FSubSerieProfile, furnizor, LOCAL_FiltruZoneOfertare}.join(u'\n');
    if (pentru == FListaPentru) return;
    FListaTerm.clear();
    if (!FCache) return;

    TKSClientDataSet tipuri;
    FCache->OpenTable(tipuri, u"TipuriUmplutura.cds"_s, true);
    if (tipuri.Active()) {
        if (tipuri.FindField(u"ZoneOf"_s)) {
            tipuri.SetFilter(LOCAL_FiltruZoneOfertare);
            tipuri.SetFiltered(true);
        }
        const QStringList acceptate = TermopaneAcceptate(*FCache, FSerieProfile, FSubSerieProfile);
        const TField& denumire = tipuri.FieldByName(u"Denumire"_s);
        for (tipuri.First(); !tipuri.Eof(); tipuri.Next()) {
            const QString nume = denumire.AsString();
            if (CitesteCampText(tipuri, u"Ascuns"_s).isEmpty() &&
                (furnizor.isEmpty() || CitesteCampText(tipuri, u"Furnizor"_s) == furnizor) &&
                (acceptate.isEmpty() || acceptate.contains(nume)))
                FListaTerm.insert(nume);
        }
    }
    // Stored last: if reading throws, the next call with the same properties builds the list
    // again.
    FListaPentru = pentru;
}

bool TSelectieTermopanBaza::TermopanInListaTerm(const QString& denumire) const { return FListaTerm.contains(denumire); }
