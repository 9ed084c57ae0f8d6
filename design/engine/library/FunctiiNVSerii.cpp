// What a profile series offers: its sub-series, its installation types, its predefined shapes.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/creation/CreareDupaModel.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>

namespace {

// The sub-series settings hold the series name in SerieProfile, while the profile series table
// holds it in Denumire; searches must use the field of their own table.
const QString SerieProfile = u"SerieProfile"_s, SubSerie = u"SubSerie"_s, Denumire = u"Denumire"_s;
const QString TipMontaj = u"TipMontaj"_s, Grupa = u"Grupa"_s;

// Each condition counts only when the filter asks for it, so an empty filter lets every row
// through. The AtriumLite field falls back to true here, whereas SerieSiSubSerieVizibila falls
// back to false.
bool TreceDeFiltru(const TDataSet& subSerie, const TFiltruSubSerii& filtru) {
    return !(filtru.ExVizualizare && CitesteCampBool(subSerie, u"ExVizualizare"_s, false)) &&
           !(filtru.AtriumLite && !CitesteCampBool(subSerie, u"AtriumLite"_s, true)) &&
           !(filtru.ExSchimbareSerie && CitesteCampBool(subSerie, u"ExSchimbareSerie"_s, false)) &&
           (filtru.Filtru1.isEmpty() || ValoareCampText(subSerie, u"Filtru1"_s) == filtru.Filtru1);
}

// ---- Installation types ----

QStringList SortateDupaTraducere(QStringList texte, const TTraducereDate& traducere) {
    TStringList traduse; // sorts by the user's language
    traduse.SetSorted(true);
    for (const QString& text : texte) traduse.Add(traducere.Traduce(ttMontaj, text));
    // Orders the original texts by the place of their translations: if a and b translate to y and
    // x, the result is b, a. The texts come back untranslated, so they still work as keys.
    std::ranges::stable_sort(texte, {},
                             [&](const QString& text) { return traduse.IndexOf(traducere.Traduce(ttMontaj, text)); });
    return texte;
}

// Gives an empty list for a closed table or one without the Grupa field. Rows with a blank group
// are left out, and a type with several rows appears several times.
std::vector<TMontajSiGrupa> TipuriCuGrupa(TDataSet& montaj) {
    std::vector<TMontajSiGrupa> perechi;
    if (!montaj.Active() || !montaj.FindField(Grupa)) return perechi;
    const TPastreazaVedere vedere(montaj);
    for (montaj.First(); !montaj.Eof(); montaj.Next())
        if (const QString grupa = TrimText(ValoareCampText(montaj, Grupa)).toString(); !grupa.isEmpty())
            perechi.push_back({ValoareCampText(montaj, TipMontaj), grupa});
    return perechi;
}

// ---- Predefined shapes ----

// Returns the shapes that the series or sub-series names, one a line; an empty text: all are offered. Returns nothing when
// none of its sub-series is released for the server edition.
std::optional<QString> FormeAcceptate(TDataSet& setari, const TNVTrsStringsV2& rs, const QString& serie,
                                      const QString& subSerie, bool ptNilvoServer) {
    const QString camp = ptNilvoServer ? u"FormePredefAcceptate_NilvoServer"_s : u"FormePredefAcceptate"_s;
    // Reads the row on which the cursor stands at the time of the call, so it is meaningful only
    // after a successful Locate or inside the loop. Outside the server edition it accepts any row.
    const auto inEditie = [&] { return !ptNilvoServer || CitesteCampBool(setari, u"NilvoServerAtrium"_s, false); };
    // With both names given, one row decides, and a missing or unreleased sub-series raises an
    // exception instead of returning nothing.
    if (!serie.isEmpty() && !subSerie.isEmpty()) {
        const QString nume = serie + u", "_s + subSerie;
        if (!setari.Locate(u"SerieProfile;SubSerie"_s, {serie, subSerie}))
            throw EDoNotSendException(FormateazaMesaj(rs.rsSubSeriaXNuEsteExista, {nume}));
        if (!inEditie())
            throw EDoNotSendException(FormateazaMesaj(rs.rsSubSeriaXNuEsteAcceptataPentruNilvoServer, {nume}));
        return CitesteCampText(setari, camp);
    }
    // Without a series the desktop side offers all shapes and need not read the table. The server
    // edition goes on and gathers the lists of all released sub-series.
    if (serie.isEmpty() && !ptNilvoServer) return u""_s;
    // Separates an unknown series, which is an error, from a known one with no released
    // sub-series, which returns nothing below.
    if (!serie.isEmpty() && !setari.Locate(SerieProfile, serie))
        throw EDoNotSendException(FormateazaMesaj(rs.rsNuExistaSeriaDeProfile, {serie}));
    QStringList forme;
    for (setari.First(); !setari.Eof(); setari.Next())
        if ((serie.isEmpty() || ValoareCampText(setari, SerieProfile) == serie) && inEditie())
            forme << CitesteCampText(setari, camp);
    // An empty list means that no row was accepted and returns no value. One accepted row with an
    // empty field still returns an empty text, which means the opposite: all shapes are offered.
    if (forme.isEmpty()) return {};
    return forme.join(u'\n');
}

} // namespace

// ---- Sub-series ----

TDataSet& TFunctiiNV::SetariSerii() const {
    // Every caller shares this one table. It is passed through RedeschideTabele and freed of any
    // filter each time, so that searches see all rows; its cursor may have moved since the last
    // use.
    TabConsDeb().RedeschideTabele(false, {tabSetariSeriiProfile});
    TDataSet& setari = TabConsDeb().cdsSetariSeriiProfile;
    if (setari.Filtered()) setari.SetFiltered(false);
    return setari;
}

// The pointer is to the shared table, standing on the row found. Read the fields before anything
// else moves that cursor; null means that the pair does not exist.
TDataSet* TFunctiiNV::SetariSubSerie(const QString& serie, const QString& subSerie) const {
    TDataSet& setari = SetariSerii();
    return setari.Locate(u"SerieProfile;SubSerie"_s, {serie, subSerie}) ? &setari : nullptr;
}

TArrayOfTSerieSubSerie TFunctiiNV::SubSerii(const QString& serie, const TFiltruSubSerii& filtru) {
    const QStringList serii = TabConsDeb().DenumiriiSeriiProfile();
    TDataSet& setari = SetariSerii();
    // Removes the filter on every way out, exceptions included, because the table is shared and a
    // leftover filter would hide rows from other users.
    const auto faraFiltru = qScopeGuard([&] { setari.SetFiltered(false); });
    // An empty series adds no condition of its own, so only the offer zones limit the rows.
    Filtreaza(setari, CombinaConditiiAND(serie.isEmpty() ? QString() : ConditieEgal(SerieProfile, serie),
                                         Setari().FiltruZoneOfertare()));
    // The walk below follows this index, which puts the result in order of series and then
    // sub-series, by untranslated name.
    setari.SetIndexFieldNames(u"SerieProfile;SubSerie"_s);
    const auto afisat = [&](TCategorieTraducereBazaDate categorie, const QString& text) {
        return filtru.CuTraducere ? FTradDate->TraduceBazaDeDate({categorie}, text) : text;
    };
    TArrayOfTSerieSubSerie subSerii;
    for (setari.First(); !setari.Eof(); setari.Next()) {
        const QString denSerie = ValoareCampText(setari, SerieProfile), denSubSerie = ValoareCampText(setari, SubSerie);
        // The series must also be among the names from DenumiriiSeriiProfile. The check uses the
        // original name, and the entry keeps the original pair beside the displayed one for later
        // searches.
        if (TreceDeFiltru(setari, filtru) && serii.contains(denSerie))
            subSerii.push_back(
                {afisat(ttDenumireSerie, denSerie), afisat(ttSubSerie, denSubSerie), denSerie, denSubSerie});
    }
    return subSerii;
}

// With clearSL false the names are appended to what the list already holds, with no check for
// duplicates.
void TFunctiiNV::SubSeriiLaSeria(const QString& serie, QStringList& sl, bool clearSL, const TFiltruSubSerii& filtru) {
    if (clearSL) sl.clear();
    for (const TSerieSubSerie& subSerie : SubSerii(serie, filtru)) sl << subSerie.SubSerie;
}

// On success both tables are left on the rows of this series and sub-series, and
// SerieSiSubSerieVizibila relies on that. If the sub-series is missing, the series table is not
// searched at all.
bool TFunctiiNV::SerieSiSubSerieZoneOfOK(const QString& serie, const QString& subSerie) {
    Tab().RedeschideTabele(false, {tabSeriiProfile});
    const TDataSet* setari = SetariSubSerie(serie, subSerie);
    return setari && Tab().cdsSeriiProfile.Locate(Denumire, serie) &&
           Setari().ZoneOfertareOK(CitesteCampText(*setari, u"ZoneOf"_s));
}

bool TFunctiiNV::SerieSiSubSerieVizibila(const QString& serie, const QString& subSerie, bool atriumLite) {
    if (!SerieSiSubSerieZoneOfOK(serie, subSerie)) return false; // else both tables stand on their rows
    const TDataSet& setari = TabConsDeb().cdsSetariSeriiProfile;
    // Falling back to false means that a row without these values is neither hidden nor excluded,
    // but does not count as released for atriumLite.
    return !CitesteCampBool(Tab().cdsSeriiProfile, u"Ascuns"_s, false) &&
           !CitesteCampBool(setari, u"ExVizualizare"_s, false) &&
           (!atriumLite || CitesteCampBool(setari, u"AtriumLite"_s, false));
}

// ---- Installation types ----

QStringList TFunctiiNV::CompleteazaListaMontaj(TDataSet& cdsMontaj, bool tradusa) const {
    TStringList oferite;
    UmpleListaValoriCamp(oferite, cdsMontaj, TipMontaj, {}, Setari().FiltruZoneOfertare());
    // Sorting comes before translating because SortateDupaTraducere translates its input itself;
    // given translated texts, it would look them up a second time.
    QStringList tipuri = SortateDupaTraducere(oferite.ToQStringList(), *FTradDate);
    if (tradusa)
        for (QString& tip : tipuri) tip = FTradDate->Traduce(ttMontaj, tip);
    return tipuri;
}

QStringList TFunctiiNV::CompleteazaListaMontajStringLists(const QString& seriePr, bool tradusa) const {
    TDataSet& montaj = FStrLists->cdsMontajSerii(seriePr);
    return montaj.Active() ? CompleteazaListaMontaj(montaj, tradusa) : QStringList();
}

TListaMontajGrupat TFunctiiNV::CompleteazaListaMontajGrupat(TDataSet& cdsMontaj) const {
    // The types are asked for untranslated because they are looked up in grupaTipului, whose keys
    // are the table's own texts.
    const QStringList tipuri = CompleteazaListaMontaj(cdsMontaj, false);
    if (tipuri.isEmpty()) return {};
    QHash<QString, QString> grupaTipului;
    QStringList grupe;
    for (const auto& [tip, grupa] : TipuriCuGrupa(cdsMontaj)) {
        // If a type has rows in several groups, the last one wins, so each type is listed under
        // one group only.
        grupaTipului[tip] = grupa;
        if (!grupe.contains(grupa)) grupe << grupa;
    }
    TListaMontajGrupat lista;
    const auto adaugaTipurile = [&](const QString& grupa) {
        for (const QString& tip : tipuri)
            if (grupaTipului.value(tip) == grupa) lista.Linii << tip;
    };
    // A type missing from the map yields an empty group, so this call puts the ungrouped types
    // first, above every title.
    adaugaTipurile({});
    for (const QString& grupa : SortateDupaTraducere(grupe, *FTradDate)) {
        // Notes the title's index before the title is added. With A ungrouped, B and C in G1 and D
        // in G2, the lines are A, G1, B, C, G2, D and the titles stand at 1 and 4.
        lista.Titluri.push_back(int(lista.Linii.size()));
        lista.Linii << grupa;
        adaugaTipurile(grupa);
    }
    return lista;
}

TListaMontajGrupat TFunctiiNV::CompleteazaListaMontajGrupatStringLists(const QString& seriePr) const {
    TDataSet& montaj = FStrLists->cdsMontajSerii(seriePr);
    return montaj.Active() ? CompleteazaListaMontajGrupat(montaj) : TListaMontajGrupat();
}

std::vector<TMontajSiGrupa> TFunctiiNV::PerechiMontajGrupa(const QString& seriePr) const {
    return TipuriCuGrupa(FStrLists->cdsMontajSerii(seriePr));
}

// ---- Predefined shapes ----

QStringList TFunctiiNV::GetListaFormePredef(const QString& serie, const QString& subSerie, bool tradusa,
                                            QStringList* listOrig, bool ptNilvoServer) {
    // Cleared before the early return and before FormeAcceptate can throw, so the caller never
    // keeps entries from an earlier call.
    if (listOrig) listOrig->clear();
    const auto acceptate = FormeAcceptate(SetariSerii(), *FRS, serie, subSerie, ptNilvoServer);
    if (!acceptate) return {};
    const QString extensie = u".cfu"_s;
    const auto traduce = [&](const QString& text) { return FTradDate->Traduce(ttFisierFormePredef, text); };
    QStringList forme;
    for (const QString& fisier : FVarNV->FccDateCache->GetFilesWithExtensionRecursive(u"FormePredef\\"_s, extensie)) {
        const QString forma = fisier.chopped(extensie.size());
        // An empty text in acceptate lets every shape through; otherwise the shape, with its
        // folder but without the extension, must be one of the lines.
        if (!TextInRanduriSauGol(forma, *acceptate)) continue;
        // Splits at the last backslash: "A\B\C" gives folder "A\B" and name "C", while a plain "C"
        // gives an empty folder. The folder is translated as one text, not level by level.
        const QString folder = forma.section(u'\\', 0, -2), nume = traduce(forma.section(u'\\', -1));
        forme << (!tradusa ? forma : folder.isEmpty() ? nume : traduce(folder) + u'\\' + nume);
        // Added in step with forme, so the same index in both lists gives the displayed name and
        // the original one.
        if (listOrig) *listOrig << forma;
    }
    return forme;
}

// Keeps opened shapes in FFormePredef and returns the same object for the same file, so a change
// made by one caller is seen by the others.
std::shared_ptr<TComandaCFU> TFunctiiNV::GetCFUFormePredef(const QString& fisierComplet, IGenericProgressBar* prog) {
    constexpr qint64 memorieMaxima = 1500LL * 1024 * 1024;
    // The completed name is the cache key; searching with the name as received could miss a shape
    // already loaded.
    const QString fisier = AdaugaExtensieCFUDacaAsaExistaFisierul(fisierComplet);
    for (const auto& forma : FFormePredef)
        if (forma->FFisierCompletFormaPredef == fisier) return forma;
    // At most one shape, the one loaded longest ago, is dropped per newly opened file. Callers
    // that still hold it keep it alive through their shared pointer, so its memory may not be
    // released at once.
    if (!FFormePredef.empty() && MemorieAlocata() > memorieMaxima) FFormePredef.erase(FFormePredef.begin());
    std::shared_ptr<TComandaCFU> forma = DeschideFormePref(fisier, prog, tvcNu);
    // A shape that could not be opened is not stored, so the next request tries the file again.
    if (forma) FFormePredef.push_back(forma);
    return forma;
}

TObjComanda* TFunctiiNV::AdaugaObjDinFormaPredef(TComandaCFU& comanda, TObjComanda& model, const QString& serieNoua,
                                                 const QString& subSerieNoua, TStringTreeNode* nod) {
    TObjComanda* obj =
        TCreareDupaModel(FNVEng, false).CreareObjComanda(comanda, model, serieNoua, subSerieNoua, nod, false);
    // When no object was created, the order's selection is left as it was and the caller gets
    // null.
    if (!obj) return nullptr;
    obj->SetCodFormaPredefBlocata(obj->CodFormaPredef());
    // Only a panel has windows to go through; each one gets its own shape code as the locked code,
    // as the object did above.
    if (const auto* panou = dynamic_cast<TPanou*>(obj))
        for (TFereastraUsa* fer : panou->ListaFerUsi()) fer->SetCodFormaPredefBlocata(fer->CodFormaPredef());
    comanda.SetPozObjSelUnic(obj->Pozitie());
    if (!Setari().SetariDiverse_cbxPastreazaObsFormePredef) obj->SetObservatii({});
    return obj;
}
