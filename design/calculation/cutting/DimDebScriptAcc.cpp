// The script of an accessory in a cutting run: its calls become cut pieces, pieces for the glass optimisation, and
// frames of the weld list.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>

namespace {

// The comparison ignores case, so "Parent" and "PARENT" ask for it as well; an empty category does
// not.
bool CereCuloareaParintelui(const QString& categorie) {
    return categorie.compare(u"parent"_s, Qt::CaseInsensitive) == 0;
}

// A closed table counts as a component not found, so callers carry on with what the call gave
// them. On success the table is left on the row found, and callers read its fields straight
// afterwards.
bool CautaComponenta(TDataSet& componente, const QString& cod, const QString& categorie) {
    return componente.Active() && componente.FindKey({cod, categorie});
}

} // namespace

// Of the current accessory, on whose row the catalogue stands.
void TCalculareDimDebGen::AdaugaArticoleleDinScriptAcc() {
    // A reference into the member, not a copy: the index set below and the accessory it points to
    // are what the callbacks read while the script runs.
    TParametrii_AdaugaArticoleleDinAcc& param = FAccCurent_Param;
    TAccesoriu& acc = *param.PAcc;
    const TDataSet& catalog = FTab.cdsAccesorii;
    const TField* definitii = catalog.FindField(u"ScriptParams"_s);
    TPerechi parametri = definitii ? PerechiNumeValoareDinBlob(*definitii) : TPerechi();
    // The list starts from the definitions in the catalogue row. The accessory's present values
    // have to be handed over here, before the next line replaces them.
    PreiaValoriPerechi(acc.ScriptParams, parametri);
    acc.ScriptParams = parametri;
    // Comes after the parameters are stored, because the list element copies acc.ScriptParams.
    param.ListaAccScriptIndex = AdaugaInListaAccScript(*param.Accesorii, param.IndexAcc);

    TScriptAccesorii& gazda = *FNVEng.ScriptAcc();
    // The host comes from the engine and is not made here, while the callbacks capture this.
    // Emptying them on every way out, exceptions included, keeps a later run of the host from
    // calling into this accessory's calculation.
    const auto faraApeluri = qScopeGuard([&] {
        gazda.FAddCutItem = {};
        gazda.FAddItem = {};
        gazda.FAddWeldingFrame = {};
    });
    // The comma operator adds the piece first and then gives 0.0 back, since this callback has to
    // return a number. The one for welded frames returns nothing.
    gazda.FAddCutItem = [this](const TPiesaAccScript& apel) { return AdaugaArticolDebitatDinScript(apel), 0.0; };
    gazda.FAddItem = [this](const TArticolAccScript& apel) { return AdaugaArticolDinScript(apel), 0.0; };
    gazda.FAddWeldingFrame = [this](const TRamaSuduraAccScript& apel) { AdaugaRamaSudataDinScript(apel); };
    // Numbering restarts at 0 for each accessory; cut pieces and sheet pieces both draw from this
    // counter.
    FAccScriptDebCurent_GrupaInSertar = 0;

    const TField* data = catalog.FindField(u"DataModifScript"_s);
    TMesajeScript mesaje;
    // A user message that a callback throws, such as the one for a missing colour table, becomes
    // ErrorMsg and is reported like an error returned by Execute. Other exceptions pass through.
    // What the callbacks had already added is not withdrawn here.
    try {
        // ProcSetIgnoraScript writes FIgnoraScript, which the three callbacks test on entry. Once
        // it is set, further calls add nothing, while earlier ones keep their pieces.
        mesaje = gazda.Execute({.Accesorii = param.Accesorii,
                                .IndexAcc = param.IndexAcc,
                                .ScriptBaza = CitesteCampText(catalog, u"ScriptConsDeb"_s),
                                .ScriptCommonUnit = CitesteCampText(catalog, u"ScriptCommonUnit"_s),
                                .DataModifScript = data ? data->AsDateTime() : TDateTime(),
                                .ProcSetIgnoraScript = [this](bool ignora) { FIgnoraScript = ignora; }});
    } catch (const EMesajUtilizator& e) { // of a call that was replayed
        mesaje.ErrorMsg = e.Message();
    }
    // Written on success too, so that a run without errors clears the mark of an earlier one.
    acc.EroriLaCalculareConsDeb = !mesaje.ErrorMsg.isEmpty();
    RaporteazaScript(mesaje, acc.Cod + u", "_s + acc.Denumire, DG.Nod, DG.NodWarn);
}

// Enters the accessory into the list from which reports draw; returns its index there.
int TCalculareDimDebGen::AdaugaInListaAccScript(TAccesorii& Accesorii, int IndexAcc) {
    // The result is dereferenced at once, so IndexAcc must belong to an existing accessory of this
    // collection.
    TAccesoriu& acc = *Accesorii.PAccesoriu(IndexAcc);
    TAccCuScript& element = FDefRapoarte.ListaAccScript.emplace_back();
    element.Denumire = acc.Denumire;
    element.Culoare = acc.Culoare;
    element.CodCuloare = acc.CodCuloare;
    element.LivrarePeFer = acc.LivrarePeFer;
    element.Obs = acc.Obs;
    element.Cantitate = acc.Cantitate;
    element.ScriptParams = acc.ScriptParams;
    element.ScriptParamW = acc.X;
    element.ScriptParamH = acc.Y;
    // The fields above are a snapshot, but these are pointers to the live accessory and its
    // collection. Both must stay in place for as long as the list element is used.
    element.PAcc = &acc;
    element.IndexAcc = IndexAcc;
    element.Accesorii = &Accesorii;
    // The new element is the last one: with two already in the list, it gets index 2.
    return int(FDefRapoarte.ListaAccScript.size()) - 1;
}

// Stands on the current accessory's colour. Throws EMesajUtilizator when it has no table of colours.
bool TCalculareDimDebGen::CautaCuloareaParintelui(const QString& MesajFaraTabel, const QString& Linie) {
    // False means that the table is open but lacks this colour; callers then keep the values they
    // had. On true, the colour table is left on the row from which they read category, code and
    // optimisation.
    const TAccesoriu& acc = *FAccCurent_Param.PAcc;
    if (!FTab.cdsAccesoriiCulori.Active())
        throw EMesajUtilizator(FormateazaMesaj(MesajFaraTabel, {Linie, acc.Denumire}));
    return FTab.cdsAccesoriiCulori.Locate(u"Culoare"_s, acc.Culoare);
}

// The piece is filled from the call, then from the colour row, then from the component row. The
// order matters because the colour row can change the category under which the component is
// sought.
void TCalculareDimDebGen::AdaugaArticolDebitatDinScript(const TPiesaAccScript& Apel) {
    if (FIgnoraScript) return;
    const TAccesoriu& acc = *FAccCurent_Param.PAcc;
    TKSClientDataSet &componente = FTab.cdsAccesoriiComp, &culori = FTab.cdsAccesoriiCulori;
    TAccesoriuDebitare articol;
    articol.Cod = Apel.Cod;
    articol.Obs = acc.Obs;
    articol.NrOchi = FAccCurent_Param.Accesorii->OchiDeCareApartineStr(FAccCurent_Param.IndexAcc);
    articol.Lung = Apel.Lungime;
    // A call with 0 pieces to cut and a consumption of 3 is cut as 3 pieces; with 2 to cut and a
    // consumption of 3 it stays at 2. When both are 0, the count stays 0.
    articol.NrBuc =
        Apel.NrBucDebitare == 0 && Apel.NrBucConsum > 0 ? TruncDupaRotunjire(Apel.NrBucConsum) : Apel.NrBucDebitare;
    articol.Pozitie = Apel.Pozitie;
    articol.U1 = Apel.U1;
    articol.U2 = Apel.U2;
    articol.Culoare = Apel.Color;
    articol.CodCuloare = Apel.ColorCode;
    articol.CategorieCuloare = Apel.ColourCategory;
    articol.OptiPtConsum = TipAjustareConsumDinText(Apel.OptiPtConsum);
    articol.LivrarePeFer = acc.LivrarePeFer;
    articol.TableOrig = &componente;
    articol.InWeldedFrame = Apel.InWeldedFrame;

    // If the colour table has no such row, only the colour name comes from the accessory; code,
    // category and optimisation stay as the call gave them.
    if (CereCuloareaParintelui(Apel.ColourCategory)) {
        articol.Culoare = acc.Culoare;
        if (CautaCuloareaParintelui(FRS.rsFunctiaAddCutItemLaLiniaXCereCuloareIarAccXNuAre,
                                    Apel.Loc.Caller_SourcePos)) {
            articol.CategorieCuloare = CitesteCampText(culori, u"CategorieCuloare"_s);
            // The component has to be looked up under the category just read from the colour row,
            // since only a component found there gets its code from VariantaCodCuloare. Otherwise
            // the code of the colour row is used as it is.
            articol.CodCuloare = CautaComponenta(componente, Apel.Cod, articol.CategorieCuloare)
                                     ? FFunctiiNV.VariantaCodCuloare(componente, culori, DG.Nod, Apel.Cod)
                                     : CitesteCampText(culori, u"CodCuloare"_s);
            articol.OptiPtConsum = TipAjustareConsumDinText(CitesteCampText(culori, u"OptiPtConsum"_s));
        }
    }
    // Looked up with the final category. When nothing is found, name, series and C_Total keep
    // their defaults and the piece is still added.
    if (CautaComponenta(componente, Apel.Cod, articol.CategorieCuloare)) {
        articol.Den = CitesteCampText(componente, u"Denumire"_s);
        articol.SerieProfile = CitesteCampText(componente, u"SerieProfile"_s);
        articol.C_Total = CitesteCampFloat(componente, u"C_Total"_s, 0);
    }
    // The group is used before it is advanced, so the first piece of the accessory is in group 0
    // and the next in group 1.
    AdaugaArticolDebitat(articol, FAccScriptDebCurent_GrupaInSertar++);
}

// An article with two sizes is cut from a sheet.
void TCalculareDimDebGen::AdaugaArticolDinScript(const TArticolAccScript& Apel) {
    // A call without quantity, or with one of the two sizes at 0, leaves neither a row nor a gap
    // in the group numbers.
    if (FIgnoraScript || Apel.Cantitate == 0 || Apel.X == 0 || Apel.Y == 0) return;
    const TAccesoriu& acc = *FAccCurent_Param.PAcc;
    TKSClientDataSet &componente = FTab.cdsAccesoriiComp, &culori = FTab.cdsAccesoriiCulori;
    QString categorie = Apel.ColourCategory, codCuloare = Apel.ColorCode, optimizare;
    if (CereCuloareaParintelui(categorie)) {
        // A fallback that holds only if the colour is not found in the table; the row's own code
        // replaces it below.
        codCuloare = acc.CodCuloare;
        if (CautaCuloareaParintelui(FRS.rsFunctiaAddItemLaLiniaXCereCuloareIarAccXNuAre, Apel.Loc.Caller_SourcePos)) {
            codCuloare = CitesteCampText(culori, u"CodCuloare"_s);
            categorie = CitesteCampText(culori, u"CategorieCuloare"_s);
            optimizare = CitesteCampText(culori, u"OptiPtConsum"_s);
        }
    }
    // Done after the category is settled. A component that is not found does not stop the row: its
    // name, export mark and own optimisation are just left empty.
    const bool gasita = CautaComponenta(componente, Apel.Cod, categorie);
    const auto aComponentei = [&](const QString& camp) {
        return gasita ? CitesteCampText(componente, camp) : QString();
    };

    TDataSet& piese = FDateList.cdsAccCompOptiGeam;
    piese.Append();
    // The optimisation of the colour row goes before that of the component. It is filled only for
    // a call that asks for the parent colour, so a call with a colour of its own takes the
    // component's.
    for (const auto& [camp, valoare] :
         TPerechi{{u"PrimulCodUnicElement"_s, acc.CodUnicElement},
                  {u"Descriere"_s, acc.Cod},
                  {u"Cod"_s, Apel.Cod},
                  {u"CodCuloare"_s, codCuloare},
                  {u"Denumire"_s, aComponentei(u"Denumire"_s)},
                  {u"NrBuc"_s, acc.NrBucIntegerDinCantitate()},
                  {u"X"_s, Apel.X},
                  {u"Y"_s, Apel.Y},
                  {u"OptiPtConsum"_s, optimizare.isEmpty() ? aComponentei(u"OptiPtConsum"_s) : optimizare},
                  {u"ExportPomex"_s, aComponentei(u"ExportPomex"_s)}})
        piese.FieldByName(camp).SetValue(valoare);
    PostDacaEditare(piese);
    // The row itself carries no group, yet the counter moves on: a cut piece, a sheet piece and
    // another cut piece take 0, 1 and 2, and the cut pieces show 0 and 2.
    ++FAccScriptDebCurent_GrupaInSertar;
}

// The profile handed on holds no more than code, colour and category; its other fields keep their
// defaults. It is a local, so the pointer to it is valid only until this method returns.
void TCalculareDimDebGen::AdaugaRamaSudataDinScript(const TRamaSuduraAccScript& Apel) {
    if (FIgnoraScript) return;
    TProfil profil;
    profil.Cod = Apel.CodPr;
    profil.CulBaza.Culoare = Apel.Culoare;
    profil.CulBaza.CategorieCuloare = Apel.CategorieCuloare;
    // The script counts frames for one accessory: 2 frames in the call and a quantity of 3 give 6.
    const int nrRame = Apel.NrBuc * FAccCurent_Param.PAcc->NrBucIntegerDinCantitate();
    AdaugaInListaSuduri({.Profil = &profil,
                         .Latime = Apel.DimX,
                         .Inaltime = Apel.DimY,
                         .ID_Rama = DG.ID_RamaAcc,
                         .NrBuc = nrRame,
                         .ListaSertar = ListaNumere(DG.ID_Acc, nrRame)});
    // The entry above was given the first identifier of its range, so the counter must skip the
    // whole range. Starting at 5 with 6 frames, the next call begins at 11. ID_Rama moves by the
    // same number to keep in step.
    DG.ID_RamaAcc += nrRame;
    DG.ID_Rama += nrRame;
}
