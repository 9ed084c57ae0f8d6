// Accessories: their size from the opening on which they lie, their colour from that of their position, their scripts, and
// the accessory table as the catalogue's editor uses it.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

namespace {

// These column names are also written out inside compound search keys such as
// "Cod_Mag;CategorieCuloare", so a renamed column has to be changed in both forms.
const QString Denumire = u"Denumire"_s, Culoare = u"Culoare"_s, CategorieCuloare = u"CategorieCuloare"_s;
// "EXP" and "PretCuTaxe" can be stored columns of the catalogue or calculated ones added here, so
// code that writes them first asks which kind it has.
const QString EXP = u"EXP"_s, Expresie = u"Expresie"_s, CampPretCuTaxe = u"PretCuTaxe"_s;
// Shared by the code that creates a price table and the code that reads its range: the columns run
// from C1 to C50.
constexpr int NrColoaneTabel = 50;

// ---- Sizes ----

const QString DeLaAx = u"De la axul profilelor"_s, DeLaGeam = u"De la cota de geam"_s,
              DeLaLumina = u"De la cota de lumina"_s;

// Between the axes of the outer profiles of one opening, or of two side by side.
TDimensiuniFerUsi MasuraOchiurilor(TOchi& ochi, TOchi* ochi2) {
    TOchi *stanga = &ochi, *dreapta = &ochi;
    // A second opening that is not the right neighbour of the first is taken to be on its left,
    // and the outer profile on that side then comes from it.
    if (ochi2) (ochi.OchiDreapta() == ochi2 ? dreapta : stanga) = ochi2;
    // Only the widths add up: openings of 800 and 600 give X = 1400, while the height and the
    // upper and lower profiles are those of the first opening.
    return {ochi.FWidth + (ochi2 ? ochi2->FWidth : 0),
            ochi.FHeight,
            ochi.PProfilSus(),
            ochi.PProfilJos(),
            stanga->PProfilSt(),
            dreapta->PProfilDr()};
}

// Between one dimension line of those profiles.
TKSPointD LaCota(const TDimensiuniFerUsi& masura, double TProfil::*cota) {
    // A side without a profile deducts nothing.
    const auto a = [&](const TProfil* profil) { return profil ? profil->*cota : 0; };
    // With 1000 between the axes and side profiles whose line lies 30 and 40 from the axis, X
    // becomes 930.
    return {masura.X - a(masura.PrSt) - a(masura.PrDr), masura.Y - a(masura.PrSus) - a(masura.PrJos)};
}

// Returns nothing when the accessory's rule gives no size.
std::optional<TKSPointD> DimensiuniAcc(const QString& regula, const TDimensiuniFerUsi& masura, const TOchiAcc& ochi) {
    if (regula == DeLaAx) return TKSPointD{masura.X, masura.Y};
    if (regula == DeLaLumina) return LaCota(masura, &TProfil::C_Total);
    // The glass rule needs an opening, so a panel measured without one gets no size from it, and
    // neither does an unknown rule.
    if (regula != DeLaGeam || !ochi.Ochi) return {};
    // The irregular shape counts only for a single opening; two side by side are measured as a
    // rectangle from their profiles.
    if (ochi.Ochi2 || !ochi.Ochi->FFormaNereg) return LaCota(masura, &TProfil::C_Geam);
    const TFormaNereg* geam = ochi.Ochi->FFormaNC_Geam.get();
    // The glass outline, when there is one, is already the line wanted and is measured as it
    // stands; otherwise the opening's own shape is measured at its glass line.
    return geam ? geam->DeterminaDimensiuni(cp0) : ochi.Ochi->FFormaNereg->DeterminaDimensiuni(cpGeam);
}

// ---- Colours ----

// Opens the colour table that the article names in that column; closes it when there is none.
bool DeschideTabelCulori(TNVEngine& engine, TKSClientDataSet& culori, const TDataSet& articol, const QString& camp) {
    const QString sufix = CitesteCampText(articol, camp), fisier = u"AccesoriiCulori"_s + sufix + u".cds"_s;
    // Closing matters because the caller may pass a table still open on another article's colours.
    if (sufix.isEmpty()) {
        culori.Close();
        return false;
    }
    // The file name is built from the column's text: "Lemn" leads to "AccesoriiCuloriLemn.cds". A
    // table that does not open is reported to the user and gives false, just as a missing name
    // does, but without a message in that case.
    engine.VarNV()->FccDateCache->OpenTable(culori, fisier, true);
    if (!culori.Active()) engine.ShowMessage(FormateazaMesaj(engine.RS()->rsNuExistaInBazaDeDate, {{}, {}, fisier}));
    return culori.Active();
}

// The colour of the parent object comes first, then that of the order; a list with neither gives
// an empty colour.
TCuloareSimplu CuloareaListei(const TAccesorii& accesorii) {
    if (accesorii.FParinteObj) return accesorii.FParinteObj->FCuloare;
    return accesorii.Comanda() ? accesorii.Comanda()->Culoare() : TCuloareSimplu();
}

// ---- The editor's table ----

bool AreUM(const TDataSet& articol, QStringView um) { return SameName(ValoareCampText(articol, u"UM"_s), um); }

// Returns the sizes for which a two-way price table has values; empty for a table without rows.
QString DomeniulTabelului(const TField& camp, const TFormatSettings& format) {
    const auto tabel = CDSDinCampBlob(camp);
    if (!tabel || tabel->IsEmpty()) return {};
    // The first row is the heading: its C columns hold the X values. The rows after it each hold
    // their Y value in H.
    const double x1 = CitesteCampFloat(*tabel, u"C1"_s, 0);
    double xMax = x1;
    for (int nr = 2; nr <= NrColoaneTabel; ++nr)
        xMax = std::max(xMax, CitesteCampFloat(*tabel, u"C"_s + IntInText(nr), 0));
    tabel->Next();
    // A table with only the heading row gives Y=(0...0). The lower ends are the first values
    // found, not the smallest, so the text relies on ascending headings.
    const double y1 = tabel->Eof() ? 0 : CitesteCampFloat(*tabel, u"H"_s, 0);
    double yMax = y1;
    for (; !tabel->Eof(); tabel->Next()) yMax = std::max(yMax, CitesteCampFloat(*tabel, u"H"_s, 0));
    // A heading of 500, 1000, 1500 followed by rows with H 400 and 800 gives "X=(500...1500),
    // Y=(400...800)".
    return u"X=(%1...%2), Y=(%3...%4)"_s.arg(FloatInText(x1, format), FloatInText(xMax, format),
                                             FloatInText(y1, format), FloatInText(yMax, format));
}

} // namespace

// Measures the position first, then applies the accessory's rule, and last records where the
// accessory belongs. Returns the opening really used, which may be the window's root instead of
// the one passed in, or an empty one when nothing was calculated.
TOchiAcc TFunctiiNV::CalculeazaSiSeteazaCoteAcc(TAccesoriu& acc, TObjComanda* parinte, TOchiAcc ochi) {
    // Sizes typed by hand stay as they are, and so do the opening numbers and the position.
    if (acc.CoteManual) return {};
    const TTipSelectieOchi selectie = acc.TipSelectieOchiAcc();
    TFereastraUsa* fer = ochi.Ochi ? ochi.Ochi->FParinteFereastraUsa : nullptr;
    TDimensiuniFerUsi masura;
    if (fer) {
        // For the whole window the root opening replaces the chosen one, so the numbers recorded
        // below are the root's too.
        if (selectie == tsoDimTotaleFer) ochi.Ochi = fer->OchiRadacina();
        masura = MasuraOchiurilor(*ochi.Ochi, ochi.Ochi2);
        // Only the axis rule takes the window's total size. A root 1000 wide in a window of 1060
        // adds 60 to X; the other rules go on deducting from the profiles' axes.
        if (selectie == tsoDimTotaleFer && acc.TipCalcCote == DeLaAx) {
            masura.X += fer->TotalWidth() - ochi.Ochi->FWidth;
            masura.Y = fer->TotalHeight();
        }
    } else {
        auto* panou = dynamic_cast<TPanou*>(parinte);
        // Without a window only a panel can be measured, and only for the two selections that
        // allow it; the cast also gives null for a null parent.
        if (!panou || (selectie != tsoOchiRadacinaSiPanou && selectie != tsoDimTotaleFerSiPanou)) return {};
        masura = panou->DeterminaDimensiuniDoarCuFerUsi();
        // The profiles are left out here because the axis rule deducts nothing for them.
        if (selectie == tsoDimTotaleFerSiPanou && acc.TipCalcCote == DeLaAx)
            masura = {panou->TotalWidth(), panou->TotalHeight()};
    }

    // Without a size from the rule X and Y keep their old values, but the ownership below is still
    // brought up to date.
    if (const auto dimensiuni = DimensiuniAcc(acc.TipCalcCote, masura, ochi)) {
        // The accessory's own deduction comes off before rounding to whole units: 930.4 less 12
        // gives 918.
        acc.X = RoundTo(dimensiuni->X - acc.CotaCalcX, 0);
        acc.Y = RoundTo(dimensiuni->Y - acc.CotaCalcY, 0);
    }
    // Zero stands for no opening or no window, as for an accessory that lies on the panel itself.
    acc.NrOchi1 = fer ? ochi.Ochi->FNrOchi : 0;
    acc.NrOchi2 = ochi.Ochi2 ? ochi.Ochi2->FNrOchi : 0;
    acc.PozitieFerUsa = fer ? fer->Pozitie() : 0;
    acc.ApartineDe = Accesoriu_ApartineDe(fer, acc.NrOchi1);
    return ochi;
}

// Looks for the letter as a word of its own, in either case: "2*x+10" contains X, but "max" and
// "x1" do not.
bool TFunctiiNV::GasitXYPtAcc(const QString& s, QChar xy) const {
    // Both ends of the text count as separators. The bounds are tested first, so the character is
    // not read at -1 or past the end.
    const auto desparte = [&](qsizetype i) { return i < 0 || i >= s.size() || !s[i].isLetterOrNumber(); };
    for (qsizetype i = 0; i < s.size(); ++i)
        if (s[i].toUpper() == xy.toUpper() && desparte(i - 1) && desparte(i + 1)) return true;
    return false;
}

// ---- Colours ----

bool TFunctiiNV::CautaCuloareAccDupaCuloareParinteInModStrict(TDataSet& cdsAccCulori,
                                                              const TCuloareSimplu& culParinte) const {
    // With applied colours the inside and outside must both match in one row; the base colour is
    // looked up only when nothing is applied.
    return culParinte.AreCuloriAplicate()
               ? cdsAccCulori.Locate(u"CuloareInt;CuloareExt"_s, {culParinte.AplInt, culParinte.AplExt})
               : cdsAccCulori.Locate(Culoare, culParinte.Baza);
}

// Falls back on the base colour when no row has the applied pair, so the row found may lack the
// applied colours.
bool TFunctiiNV::CautaCuloareAccDupaCuloareParinte(TDataSet& cdsAccCulori, const TCuloareSimplu& culParinte) const {
    return CautaCuloareAccDupaCuloareParinteInModStrict(cdsAccCulori, culParinte) ||
           cdsAccCulori.Locate(Culoare, culParinte.Baza);
}

// Opens up to three colour tables for the article and stands each on the parent's colour. The
// result speaks only of the main table; the inside and outside ones are optional and do not affect
// it. The shared accessory table is left on the article.
bool TFunctiiNV::DeschideSiPozitioneazaTabelCuloriAcc(const QString& denAcc, const TCuloareSimplu& culParinte,
                                                      TKSClientDataSet& cdsAccCulori, TKSClientDataSet* cdsAccCuloriInt,
                                                      TKSClientDataSet* cdsAccCuloriExt, TAccesorii* accesorii) const {
    const TCuloareSimplu parinte = culParinte.Baza.isEmpty() && accesorii ? CuloareaListei(*accesorii) : culParinte;
    TDataSet& articol = TabConsDeb().cdsAccesorii;
    if (!articol.FindKey({denAcc})) {
        // For an unknown article all the tables are closed, so that no earlier article's colours
        // remain on show.
        for (TKSClientDataSet* tabel : {&cdsAccCulori, cdsAccCuloriInt, cdsAccCuloriExt})
            if (tabel) tabel->Close();
        return false;
    }
    QString filtru = u"(ExVizualizare IS NULL OR ExVizualizare='')"_s;
    // An article without a colour category is offered the colours of every category.
    if (const QString categorie = ValoareCampText(articol, CategorieCuloare); !categorie.isEmpty())
        filtru = u'(' + ConditieEgal(CategorieCuloare, categorie) + u") AND "_s + filtru;
    const auto deschide = [&](TKSClientDataSet* tabel, const QString& camp) {
        if (!tabel || !DeschideTabelCulori(*FNVEng, *tabel, articol, camp)) return false;
        // The filter is set before any search, so a colour hidden from view or of another category
        // is not found.
        Filtreaza(*tabel, filtru);
        return true;
    };

    const bool gasita =
        deschide(&cdsAccCulori, u"TabelCulori"_s) && CautaCuloareAccDupaCuloareParinte(cdsAccCulori, parinte);
    // Each side looks first for its own applied colour and then for the base one.
    if (deschide(cdsAccCuloriInt, u"TabelCuloriInt"_s) && !cdsAccCuloriInt->Locate(Culoare, parinte.AplInt))
        cdsAccCuloriInt->Locate(Culoare, parinte.Baza);
    if (deschide(cdsAccCuloriExt, u"TabelCuloriExt"_s) && !cdsAccCuloriExt->Locate(Culoare, parinte.AplExt))
        cdsAccCuloriExt->Locate(Culoare, parinte.Baza);
    return gasita;
}

// An article whose colour follows its parent must have that colour; for any other a missing one is no error.
std::optional<QString> TFunctiiNV::CautaAccDupaCodSiCuloare(TDataSet& cdsAccesorii, const QString& codAcc,
                                                            const TCuloareSimplu& culParinte) const {
    // Several rows may share a code, one for each colour category. Any of them serves to reach the
    // colour table; the right one is sought again once the colour's category is known.
    if (!cdsAccesorii.Locate(u"Cod_Mag"_s, codAcc)) {
        FNVEng->ShowMessage(FormateazaMesaj(FRS->rsNuExistaAccCuCodX, {codAcc}));
        return {};
    }
    TKSClientDataSet culori;
    if (!DeschideTabelCulori(*FNVEng, culori, cdsAccesorii, u"TabelCulori"_s)) return {};
    const bool automat = ValoareCampBool(cdsAccesorii, u"SchimbAutoCuloare"_s);
    // The strict search keeps an article that follows its parent from silently taking the base
    // colour in place of the applied ones.
    if (automat && !CautaCuloareAccDupaCuloareParinteInModStrict(culori, culParinte))
        throw EDoNotSendException(u'"' + ValoareCampText(cdsAccesorii, Denumire) + u"\": "_s +
                                  FormateazaMesaj(FRS->rsNuExistaCuloareaX, {culParinte.CuloareCompleta()}));
    if (!automat && !CautaCuloareAccDupaCuloareParinte(culori, culParinte)) return {};

    const QString categorie = ValoareCampText(culori, CategorieCuloare);
    // On success the accessory table stays on the row found, and the caller reads the name from
    // there.
    if (cdsAccesorii.Locate(u"Cod_Mag;CategorieCuloare"_s, {codAcc, categorie}))
        return ValoareCampText(culori, Culoare);
    if (automat) throw EDoNotSendException(FormateazaMesaj(FRS->rsNuExistaAccCuCodXCatCulX, {codAcc, categorie}));
    return {};
}

bool TFunctiiNV::RefaceCuloareAcc(TAccesorii& accesorii, int indexAcc) {
    // A wrong index throws here, before anything is changed.
    TAccesoriu& acc = accesorii.FAccesorii.at(std::size_t(indexAcc));
    // An accessory without a colour has nothing to redo, which counts as success.
    if (acc.Culoare.isEmpty()) return true;
    const TFereastraUsa* fer = accesorii.FereastraDeCareApartine(indexAcc);
    TDataSet& articol = TabConsDeb().cdsAccesorii;
    // The colour comes from the window that holds the accessory, or else from the list's parent or
    // order.
    const auto culoare =
        CautaAccDupaCodSiCuloare(articol, acc.CodOrig, fer ? fer->FCuloare : CuloareaListei(accesorii));
    // Nothing has been written yet, so a failed search leaves the accessory with its old name and
    // colour.
    if (!culoare) return false;
    // This relies on the search having left the table on the matching row; nothing may move it in
    // between.
    acc.Denumire = ValoareCampText(articol, Denumire);
    acc.Culoare = *culoare;
    return true;
}

// ---- Scripts ----

QString TFunctiiNV::DescriereAccesoriuDinScript(const TDataSet& cdsAcc, TAccesorii& acc, int indexAcc) {
    // The script's text is not in the result, which carries only the error: it is read afterwards
    // from the accessory's own cache, in the engine's current language. An error is shown to the
    // user and gives an empty description.
    const TRezultatScriptAcc rezultat =
        FNVEng->ScriptAcc()->Execute({.TipScript = TTipScriptAcc::Descriere,
                                      .Accesorii = &acc,
                                      .IndexAcc = indexAcc,
                                      .ScriptBaza = ValoareCampText(cdsAcc, u"ScriptDescriere"_s),
                                      .ScriptCommonUnit = ValoareCampText(cdsAcc, u"ScriptCommonUnit"_s),
                                      .DataModifScript = cdsAcc.FieldByName(u"DataModifScript"_s).AsDateTime()});
    const TAccesoriu& accesoriu = acc.FAccesorii.at(std::size_t(indexAcc));
    if (rezultat.ErrorMsg.isEmpty()) return accesoriu.CacheDescriere.OutDescription(FNVEng->TrsEng()->LangASCIIName());
    FNVEng->ShowMessage(u"%1, %2\r\n%3 (at %4 in '%5')"_s.arg(accesoriu.Cod, accesoriu.Denumire, rezultat.ErrorMsg,
                                                              rezultat.ErrorPos, rezultat.ErrorUnit));
    return {};
}

bool TFunctiiNV::RefreshCacheDesenAccDinScriptDacaEsteCazul(TAccesorii& acc) {
    constexpr int pixeli = 1000;
    // Returns false, with no cache touched, when there is no database or the order was not opened
    // completely.
    if (!FNVEng->BazaDateDisponibila() || (acc.Comanda() && acc.Comanda()->FTipDeschidereCFU != tdcfuComplet))
        return false;
    TDataSet& articol = TabConsDeb().cdsAccesorii;
    for (int i = 0; i < acc.Count(); ++i)
        for (TTipScriptAcc tip : {TTipScriptAcc::Desen, TTipScriptAcc::DesenVExt, TTipScriptAcc::Descriere}) {
            const TAccesoriu& accesoriu = *acc.PAccesoriu(i);
            // The break leaves only the loop over kinds, so the next accessory still gets its
            // turn. The article is sought again for each kind because the table is shared and the
            // row must be the right one.
            if (!SameName(accesoriu.UM, u"script") || !articol.FindKey({accesoriu.Denumire})) break;
            const TDateTime modificat = articol.FieldByName(u"DataModifScript"_s).AsDateTime();
            // A cache that is still good for the script's modification date is kept, which spares
            // running the script.
            if (!FNVEng->ScriptAcc()->TrebuieRecalculatScriptul(tip, acc, i, modificat)) continue;
            if (tip == TTipScriptAcc::Descriere)
                DescriereAccesoriuDinScript(articol, acc, i);
            else
                CreazaImagineAccesoriuCanvas({.TipScript = tip, .Acc = &acc, .IndexAcc = i},
                                             {ValoareCampText(articol, u"ScriptDesen"_s),
                                              ValoareCampText(articol, u"ScriptCommonUnit"_s), modificat},
                                             pixeli, pixeli, nullptr, false);
        }
    return true;
}

// ---- The editor's table ----

std::unique_ptr<TKSClientDataSet> TFunctiiNV::CreazaTabAcc() const {
    // The layout is the one that the range text reads: H for the row's value and C1 to C50 for the
    // columns. The caller owns the table.
    auto tabel = std::make_unique<TKSClientDataSet>();
    tabel->FieldDefs().Add(u"H"_s, ftFloat);
    for (int nr = 1; nr <= NrColoaneTabel; ++nr) tabel->FieldDefs().Add(u"C"_s + IntInText(nr), ftFloat);
    tabel->CreateDataSet();
    // Without the change log edits go straight into the data, and no earlier versions of the rows
    // are kept with it.
    tabel->SetLogChanges(false);
    return tabel;
}

// Must run before the destination is opened, since it builds the field definitions. An unsupported
// type throws midway, with the definitions before it already added.
void TFunctiiNV::CopiazaCampuriAccesoriiPlusCeleCalculate(const TDataSet& cdsSursa, TClientDataSet& cdsDest) const {
    static const TSet<TFieldType> necunoscute = {ftUnknown, ftLargeint,  ftLongWord, ftBoolean,
                                                 ftBCD,     ftTimeStamp, ftVarBytes, ftBytes};
    TFieldDefs& campuri = cdsDest.FieldDefs();
    for (int i = 0; i < cdsSursa.FieldCount(); ++i) {
        if (necunoscute.Contains(cdsSursa.Fields(i).DataType())) throw Exception(u"Tip camp Accesorii necunoscut!"_s);
        campuri.Add(cdsSursa.Fields(i).Definition());
    }
    if (!cdsSursa.FindField(CampPretCuTaxe)) campuri.AddCalculated(CampPretCuTaxe, ftFloat);
    // The length of 50 is also the point at which the displayed text is cut.
    if (!cdsSursa.FindField(EXP)) campuri.AddCalculated(EXP, ftWideString, 50);
}

std::unique_ptr<TKSClientDataSet> TFunctiiNV::CreazaSiDeschideCdsAccesorii() const {
    const QString fisier = u"Accesorii.cds"_s;
    TKSClientDataSet sursa;
    // This first opening serves only to learn the columns of the file; the data goes into the
    // second table.
    Tab().FCache->OpenTable(sursa, fisier);
    auto accesorii = std::make_unique<TKSClientDataSet>();
    // The handlers keep this bare pointer, so the engine's function object must outlive the
    // returned table.
    TFunctiiNV* functii = FNVEng->FunctiiNV();
    accesorii->BeforePost = [functii](TDataSet& ds) { functii->cdsAccesoriiBeforePost(ds); };
    accesorii->OnCalcFields = [functii](TDataSet& ds) { functii->cdsAccesoriiCalcFields(ds); };
    accesorii->OnPostError = [functii](TDataSet& ds, const EDatabaseError& e) {
        // A handled error has already been shown, so the post is aborted silently; any other is
        // left to fail in the usual way.
        return functii->cdsAccesoriiPostError(ds, e) ? daAbort : daFail;
    };
    CopiazaCampuriAccesoriiPlusCeleCalculate(sursa, *accesorii);
    // Opened only now, when the calculated columns and the handlers are in place.
    Tab().FCache->OpenTable(*accesorii, fisier);
    return accesorii;
}

// "EXP" shows only the start of a long expression: that start, left as it is, does not replace the whole.
void TFunctiiNV::cdsAccesoriiBeforePost(TDataSet& ds) {
    if (!AreUM(ds, u"ex")) return;
    const TField& afisata = ds.FieldByName(EXP);
    // Nobody can type into a calculated column, and a stored one that is null never showed the expression.
    if (afisata.IsCalculated() || afisata.IsNull()) return;
    // With a column of 50 and an expression of 80 characters, the first 50 unchanged mean that
    // nobody edited it, and all 80 remain.
    if (afisata.AsString() != ValoareCampText(ds, Expresie).left(afisata.Size()))
        ScrieCampText(ds, Expresie, afisata.AsString());
}

// The displayed text depends on the unit: the expression, the functions or the range of the price
// table. For any other unit it is empty.
void TFunctiiNV::cdsAccesoriiCalcFields(TDataSet& ds) {
    QString text;
    if (AreUM(ds, u"ex")) text = ValoareCampText(ds, Expresie);
    if (AreUM(ds, u"functii")) text = ValoareCampText(ds, u"Functii"_s);
    if (AreUM(ds, u"tabel") || AreUM(ds, u"tab")) {
        text = DomeniulTabelului(ds.FieldByName(u"Tabel"_s), FVarNV->AFormatSettings);
        if (text.isEmpty()) text = FRS->rsNuEsteDefinitTabelulAcc;
    }
    // A catalogue may store columns of these names; only calculated ones can be written here.
    if (TField& afisata = ds.FieldByName(EXP); afisata.IsCalculated()) afisata.SetAsString(text.left(afisata.Size()));
    const double pret = PretCuTaxe(ds, u"Pret"_s);
    // A price of zero or less is not written, so the column stays without a value.
    if (TField& camp = ds.FieldByName(CampPretCuTaxe); camp.IsCalculated() && pret > 0) camp.SetAsFloat(pret);
}

bool TFunctiiNV::cdsAccesoriiPostError(TDataSet&, const Exception& e) {
    // The error is recognised by its exact text, so any other database error goes back to the
    // caller unhandled.
    if (e.Message() != QLatin1StringView(DatabaseTexts::KeyViolation)) return false;
    const auto titlu = [this](const QString& camp) {
        return QString(u'"' + FRS->FTrsFN->TranslateFieldName(camp) + u'"');
    };
    // The message lists the translated titles of the columns that together must not repeat, so
    // that the user knows which to change.
    const QString chei =
        u"\r\n%1, %2, %3\r\n%4\r\n%5"_s.arg(titlu(u"Cod_Mag"_s), titlu(u"TabelCulori"_s), titlu(CategorieCuloare),
                                            titlu(u"CodMagMontaj"_s), titlu(Denumire));
    FNVEng->ShowMessage(FormateazaMesaj(FRS->rsArticolDubluCampuri, {chei}));
    return true;
}
