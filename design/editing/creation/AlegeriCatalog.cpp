// Glass units by their names, colours in the user's language.
#include "design/editing/creation/AlegeriCatalog.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// Finds glass units by name, translates the names in a colour and adds default options to a
// window. The lookups move the current row of the engine's shared catalogue tables. Both
// directions of translation use one helper that applies a function to each of the four names, so
// they cover the same fields.
template <class TTraduce>
TCuloareSimplu CuFiecareNume(const TCuloareSimplu& culoare, TTraduce traduce) {
    return {traduce(culoare.Baza), traduce(culoare.AplInt), traduce(culoare.AplExt), traduce(culoare.AplFlt)};
}

} // namespace

std::pair<TTermopan, std::array<QString, 5>> TermopanDinCatalog(TNVEngine& engine, const QString& denumire) {
    TDataSet& tipuri = engine.TabConsDeb()->cdsTipuriUmplutura;
    TTermopan termopan;
    std::array<QString, 5> straturi;
    termopan.Denumire = denumire;
    // Returning here keeps the data of an unrelated current row out of the result.
    if (!tipuri.Locate(u"DENUMIRE"_s, denumire)) return {termopan, straturi};

    termopan.LoadFromDataSet(tipuri);
    for (size_t strat = 0; strat < straturi.size(); strat++) {
        // Columns are numbered from 1 and the array from 0: strat 0 reads CODUMPLUTURA1, strat 4
        // reads CODUMPLUTURA5.
        const QString cod = CitesteCampText(tipuri, u"CODUMPLUTURA"_s + QString::number(strat + 1));
        straturi[strat] = engine.StrLists()->ListaCodDen_StraturiTermV.IntoarceDenumire(cod);
    }
    return {termopan, straturi};
}

TCuloareSimplu CuloareTradusa(TNVEngine& engine, const TCuloareSimplu& culoare) {
    return CuFiecareNume(culoare,
                         [&](const QString& nume) { return engine.TradDate()->Traduce(ttCuloriProfile, nume); });
}

TCuloareSimplu CuloareDinTraducere(TNVEngine& engine, const TCuloareSimplu& tradusa) {
    return CuFiecareNume(tradusa,
                         [&](const QString& nume) { return engine.TradDate()->TraduceInvers(ttCuloriProfile, nume); });
}

void BifeazaOptiunileImplicite(TFereastraUsa& fer, TBazaDateCDS& catalog) {
    catalog.SeteazaSerie(fer.FSerieProfile);
    TDataSet& optiuni = catalog.cdsOptiuniSel;
    // The catalogue has already moved to the window's series when this returns.
    if (!optiuni.Active()) return;
    for (optiuni.First(); !optiuni.Eof(); optiuni.Next()) {
        // An option with an empty SubSerie applies to the whole series.
        if (ValoareCampBool(optiuni, u"ImplicitBifat"_s) && ValoareCampBool(optiuni, u"FerestreUsi"_s) &&
            CampGolSauEgal(optiuni, u"SubSerie"_s, fer.FSubSerieProfile))
            fer.FOptiuniSel.Add(ValoareCampText(optiuni, u"Cod"_s));
    }
}

std::optional<TTermopan> TermopanDupaNume(TNVEngine& engine, const QString& denumire) {
    TBazaDateCDS* catalog = engine.TabConsDeb();
    if (!catalog) return {};
    // The table is reopened before the search, whereas TermopanDinCatalog expects it to be open.
    catalog->RedeschideTabele(false, {tabTipuriUmplutura});
    if (!catalog->cdsTipuriUmplutura.Locate(u"Denumire"_s, denumire)) return {};
    return TTermopan::CreateFromDataSet(catalog->cdsTipuriUmplutura);
}
