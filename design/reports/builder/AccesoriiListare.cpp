// The columns that describe an accessory: from its record, from its row of the consumption, and from the catalogue.
#include "design/reports/builder/AccesoriiListare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/RandListare.h"

namespace {

// Lists accessories in two forms: a table row for each one that passes the filters, or multi-line
// columns inside the row of a position. For the first form, AdaugaAccesoriiInTabel moves the
// consumption dataset to the accessory's row, then helpers fill the new row from there, from the
// accessory record and from the catalogue. The datasets' current rows are shared state, so each
// lookup has to come before the reads that rely on it. Accessories drawn by script also get an
// entry in ListaAccScript, and their row carries its index.
const QString FolderImagini = u"Images\\"_s;

QString DenumireTradusa(const TRandListare& rand, const TAccesoriu& acc) {
    // Indexed by acc.Sursa, so the order must follow the values of TTipSursaAccesoriu. The
    // assertion below catches a changed number of members, but not a changed order.
    constexpr TCategorieTraducereBazaDate DupaSursa[] = {ttAccesori, ttTabelProfile, ttDenArtFeronerie, ttMontaj,
                                                         ttAccesoriComp};
    static_assert(int(std::size(DupaSursa)) == NrMembri<TTipSursaAccesoriu>());
    return rand.Tradus(DupaSursa[acc.Sursa], acc.Denumire);
}

// A discount goes on a line of its own after the remark: "abc" with 10 percent gives "abc", a line
// break and "(-10%)". Without a remark the line break is left out as well, and a discount of zero
// or less returns Obs unchanged.
QString ObservatieCuRabat(const TRandListare& rand, const TAccesoriu& acc) {
    if (acc.ProcentRabat <= 0) return acc.Obs;
    return (acc.Obs.isEmpty() ? QString() : acc.Obs + u"\r\n"_s) + u"(-"_s + rand.Numar(acc.ProcentRabat) + u"%)"_s;
}

void ScrieAccesoriul(const TRandListare& rand, TAccesorii& lista, int index) {
    const TAccesoriu& acc = *lista.PAccesoriu(index);
    const auto traduce = [&](const QString& culoare) { return rand.FNVEng.TradDate()->TraduceGenerala(culoare); };
    // ListaAccScriptIndex starts at -1, for a row without a script entry. ScrieDinCatalog may
    // overwrite it in the same row, so this step must run before ScrieImaginea.
    rand.Scrie({{u"IndexAcc"_s, index},
                {u"CodObiect"_s, acc.CodObj},
                {u"Amplasare"_s, lista.Amplasare(index)},
                {u"FisierComanda"_s, lista.Comanda()->DoarFisierComanda()},
                {u"Cod"_s, acc.CodOrig},
                {u"Denumire"_s, DenumireTradusa(rand, acc)},
                {u"Culoare"_s, acc.CuloareCompleta(traduce)},
                {u"CodCuloare"_s, acc.CodCuloare},
                {u"Obs"_s, ObservatieCuRabat(rand, acc)},
                {u"DimX"_s, acc.X},
                {u"DimY"_s, acc.Y},
                {u"GrupaAcc"_s, acc.Grupa},
                {u"CodUnicElement"_s, acc.CodUnicElement},
                {u"NrOchi"_s, lista.OchiDeCareApartineStr(index)},
                {u"PozitieFataDeFer"_s, rand.FNVEng.FunctiiNV()->PozitieProfilTradusLarg(acc.PozitieFataDeFer)},
                {u"LivrarePeFer"_s, Bifa(acc.LivrarePeFer)},
                {u"ListaAccScriptIndex"_s, -1},
                {u"PretBaza"_s, acc.PretBaza},
                {u"Furnizor"_s, acc.Furnizor}});
    // The column names come from the data, hence ScrieDacaExista instead of Scrie. A variable
    // whose Den is "A" puts Val into "Var_A" and DenLung into "Den_A"; entries that are no
    // variables are passed over.
    for (const TVariabila& variabila : acc.VariabileAdausuri) {
        if (!variabila.EsteVariabila) continue;
        rand.ScrieDacaExista(u"Var_"_s + variabila.Den, variabila.Val);
        rand.ScrieDacaExista(u"Den_"_s + variabila.Den, variabila.DenLung);
    }
}

// Reads the row on which the consumption stands and does not move it, so the caller must have
// found that row first. The text columns join dimensions and number, "100x200" and 2 giving
// "100x200 2", while CantitateNum takes the number alone.
void ScrieDinConsum(const TRandListare& rand, const TDataSet& consum) {
    const double cantitate = consum.FieldByName(u"Cantitate"_s).AsFloat();
    const QString dimensiuni = ValoareCampText(consum, u"CantitateStr"_s);
    const QString dimensiuniInch = ValoareCampText(consum, u"CantitateStrEngleza"_s);
    rand.Scrie({{u"UM"_s, rand.FNVEng.RS()->TraduceUM_DinRO(ValoareCampText(consum, u"UM"_s))},
                {u"Cantitate"_s, QString(dimensiuni + u' ' + rand.Numar(cantitate))},
                {u"Dimensiuni"_s, dimensiuni},
                {u"CantitateEngleza"_s, QString(dimensiuniInch + u' ' + rand.Numar(cantitate))},
                {u"DimensiuniEngleza"_s, dimensiuniInch},
                {u"CantitateNum"_s, cantitate},
                {u"CategorieConsum"_s, ValoareCampText(consum, u"Categorie"_s)}});
}

// The catalogue is searched by the untranslated name, because that is its key here. Without a
// match the row keeps what ScrieAccesoriul wrote, including the index -1.
void ScrieDinCatalog(const TRandListare& rand, TAccesorii& lista, int index) {
    const TAccesoriu& acc = *lista.PAccesoriu(index);
    const TDataSet* catalog = AccesoriuDinCatalog(rand, acc.Denumire);
    if (!catalog) return;
    const QString imagine = CitesteCampText(*catalog, u"DbImage"_s);
    if (!imagine.isEmpty()) rand.Scrie(u"DbImage"_s, QString(FolderImagini + imagine));
    if (!EsteAccesoriuCuScript(*catalog)) return;
    // The values in braces are evaluated from left to right, so the entry is already in
    // ListaAccScript when the description is asked for. Keep that order when adding columns.
    rand.Scrie(
        {{u"ListaAccScriptIndex"_s, AdaugaAccesoriuCuScript(lista, index, *catalog)},
         {u"ListaAccScriptImage"_s, acc.CacheDesen.CacheHeight > 0 || acc.CacheDesenVExt.CacheHeight > 0},
         {u"DescriereDinScript"_s, rand.FNVEng.FunctiiNV()->DescriereAccesoriuDinScript(*catalog, lista, index)}});
}

// Returns the picture that a profile has by its code in the folder of its series; empty when there is no such file.
QString ImagineaProfilului(const TNVEngine& engine, const TAccesoriu& acc) {
    // The series folder gets a backslash only when it is not empty and lacks one: folder "S1" and
    // code "P7" give "Images\S1\P7.png", an empty folder gives "Images\P7.png".
    QString folder = engine.SetariNV()->Read_DefaultPrImgFolder(acc.SerieProfile);
    if (!folder.isEmpty() && !folder.endsWith(u'\\')) folder += u'\\';
    const QString cale = FolderImagini + folder + acc.CodOrig + u".png"_s;
    return engine.VarNV()->FccDateCache->FileExistsInSubPath(cale) ? cale : QString();
}

void ScrieImaginea(const TRandListare& rand, TAccesorii& lista, int index) {
    const TAccesoriu& acc = *lista.PAccesoriu(index);
    // The source is tested before the record's own picture: for tsaAccesorii only the catalogue
    // counts, even when it has no match. Other sources take DbImageAcc first, and only a profile
    // without one falls back on a file named by its code. In the remaining case DbImage is not
    // written.
    if (acc.Sursa == tsaAccesorii)
        ScrieDinCatalog(rand, lista, index);
    else if (!acc.DbImageAcc.isEmpty())
        rand.Scrie(u"DbImage"_s, QString(FolderImagini + acc.DbImageAcc));
    else if (acc.Sursa == tsaProfile)
        rand.Scrie(u"DbImage"_s, ImagineaProfilului(rand.FNVEng, acc));
}

// doarAle null: all of the list, untranslated.
void ScrieLiniile(const TRandListare& rand, TAccesorii& lista, const TFereastraUsa* doarAle) {
    // The cells of each line stand in the order of the column names passed to ScrieLinii below, so
    // the two lists must change together.
    std::vector<QStringList> linii;
    for (int index = 0; index < lista.Count(); ++index) {
        if (doarAle && lista.FereastraDeCareApartine(index) != doarAle) continue;
        const TAccesoriu& acc = *lista.PAccesoriu(index);
        linii.push_back({lista.OchiDeCareApartineStr(index), FormatFloat(u"0"_s, acc.X), u"x"_s,
                         FormatFloat(u"0"_s, acc.Y), doarAle ? DenumireTradusa(rand, acc) : acc.Denumire,
                         rand.Numar(acc.Cantitate), RanduriInTextCuVirgule(acc.Obs)});
    }
    rand.ScrieLinii({u"Acc_NrOchi"_s, u"Acc_Latime"_s, u"Acc_x"_s, u"Acc_Inaltime"_s, u"Acc_Denumire"_s,
                     u"Acc_Cantitate"_s, u"Acc_Obs"_s},
                    linii);
}

} // namespace

void AdaugaAccesoriiInTabel(TDataSet& Table, TAccesorii& Accesorii, const QString& Produs,
                            const TListareAccesorii& Mod) {
    TNVEngine& engine = *Accesorii.FNVEng;
    TComandaCFU& comanda = *Accesorii.Comanda();
    const TRandListare rand(Table, engine);
    for (int index = 0; index < Accesorii.Count(); ++index) {
        const TAccesoriu& acc = *Accesorii.PAccesoriu(index);
        const bool inComanda = Accesorii.GetInclusInComandaV12(index);
        // With IncludeExcluseDinComanda an accessory outside the order passes this test, but gets
        // no price columns later because those also need inComanda.
        if (Accesorii.GetExclusLaListare(index) || (!inComanda && !Mod.IncludeExcluseDinComanda) ||
            (acc.LivrarePeFer && Mod.FaraLivratePeFer))
            continue;
        // ScrieDinConsum depends on this call having moved comanda.FConsum; otherwise it would
        // read the quantities of whichever row was current.
        const TPretAcc pret = engine.FunctiiNV()->PretAccDinConsum(Accesorii, index); // and goes to its row
        // Tested before Append, so a missing accessory leaves no half-filled row in Table, and the
        // loop goes on with the next one.
        if (!pret.Gasit) {
            engine.ShowMessage(FormateazaMesaj(engine.RS()->rsAccXCuDenXNuEsteGasitInConsum, {acc.Cod, acc.Denumire}));
            continue;
        }
        Table.Append();
        rand.Scrie(u"Produs"_s, Produs);
        ScrieDinConsum(rand, *comanda.FConsum);
        ScrieAccesoriul(rand, Accesorii, index);
        if (inComanda && !Mod.FaraPreturi)
            rand.Scrie(
                {{u"Pret"_s, pret.Pret}, {u"PretMontaj"_s, pret.PretMontaj}, {u"ProcentRabat"_s, acc.ProcentRabat}});
        rand.ScrieGreutatea(comanda, FiltruAccesoriiPozitie(Accesorii, index), Mod.FiltruGreutate);
        ScrieImaginea(rand, Accesorii, index);
        Table.Post();
    }
}

// The null window switches off both the selection by window and the translation in ScrieLiniile.
void CompleteazaAccesoriiFisaMontaj(const TRandListare& Rand, TAccesorii& Accesorii) {
    ScrieLiniile(Rand, Accesorii, nullptr);
}

// The window passed last has two effects: it keeps only the accessories that belong to it, and it
// makes ScrieLiniile translate their names.
void CompleteazaAccesoriiFerUsa(const TRandListare& Rand, TFereastraUsa& Fer) {
    ScrieLiniile(Rand, *Fer.AccesoriiValide(), &Fer);
}

// A closed table counts as no match. The result points to the engine's shared dataset, not to a
// copy, so its fields must be read before another search moves the row.
const TDataSet* AccesoriuDinCatalog(const TRandListare& Rand, const QString& Denumire) {
    TDataSet& accesorii = Rand.FNVEng.TabConsDeb()->cdsAccesorii;
    return accesorii.Active() && accesorii.Locate(u"Denumire"_s, Denumire) ? &accesorii : nullptr;
}

// Case does not matter: "Script" and "SCRIPT" pass too.
bool EsteAccesoriuCuScript(const TDataSet& CatalogRow) {
    return CitesteCampText(CatalogRow, u"UM"_s).compare(u"script", Qt::CaseInsensitive) == 0;
}

// The entry takes the accessory's values as they are now, but PAcc and Accesorii point to the live
// objects, which must outlast its use. Nothing checks for duplicates, so adding the same accessory
// twice gives two entries; with 3 already in the list, the new one gets index 3.
int AdaugaAccesoriuCuScript(TAccesorii& Accesorii, int IndexAcc, const TDataSet& CatalogRow) {
    TAccesoriu& acc = Accesorii.FAccesorii.at(size_t(IndexAcc));
    std::vector<TAccCuScript>& lista = Accesorii.FNVEng->DefRapoarte()->ListaAccScript;
    lista.push_back({.SubPozitie = {},
                     .Denumire = acc.Denumire,
                     .Culoare = acc.Culoare,
                     .CodCuloare = acc.CodCuloare,
                     .LivrarePeFer = acc.LivrarePeFer,
                     .Obs = acc.Obs,
                     .Cantitate = acc.Cantitate,
                     .ScriptParamW = acc.X,
                     .ScriptParamH = acc.Y,
                     .ScriptParams = acc.ScriptParams,
                     .ScriptDesen = ValoareCampText(CatalogRow, u"ScriptDesen"_s),
                     .ScriptCommonUnit = ValoareCampText(CatalogRow, u"ScriptCommonUnit"_s),
                     .DataModifScript = CatalogRow.FieldByName(u"DataModifScript"_s).AsDateTime(),
                     .PAcc = &acc,
                     .IndexAcc = IndexAcc,
                     .Accesorii = &Accesorii});
    return int(lista.size()) - 1;
}
