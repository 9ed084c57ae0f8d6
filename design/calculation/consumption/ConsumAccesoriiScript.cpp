// An accessory that its script prices: the run of the script, and the components that it adds meanwhile.
#include "design/calculation/consumption/ConsumAccesoriu.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <cmath>

// What NV_AddItem and NV_AddCutItem ask for.
struct TConsumAccesoriu::TCerereComponenta {
    // The handlers below fill this structure by position, so the order of its fields matters.
    TArticolAccScript Articol;
    QString MesajFaraCuloare; // names the function that was called
    QString Valuta;           // of the accessory
    double Metri = 0;         // of one piece; 0: the quantity is no number of pieces
    double MinOrderQty = 0;
};

// Lends the script host two handlers, runs the script and returns its final price. Components are
// booked while the script runs, and each handler gives back the component's cost for one unit of
// the accessory, which the script can use in that price.
double TConsumAccesoriu::AdaugaComponenteAccesoriuDinScript() {
    const TDataSet& rand = c.FTab.cdsAccesorii;
    const TField* blob = rand.FindField(u"ScriptParams"_s);
    // The catalogue's parameters form the base and the accessory's own values are laid over them;
    // the merged list is stored back before the run. Without the column the base is empty.
    TPerechi parametri = blob ? PerechiNumeValoareDinBlob(*blob) : TPerechi();
    PreiaValoriPerechi(Acc().ScriptParams, parametri);
    Acc().ScriptParams = std::move(parametri);
    // The cutting list has just run the script, without markups and with articles that cost nothing: not that price.
    Acc().CacheConsumDeb.swReScript = true;

    TScriptAccesorii& gazda = *c.FNVEng.ScriptAcc();
    // The host belongs to the engine and outlives this object, while the handlers hold a pointer
    // to it, so they must be removed even after an exception. The ignore flag, which the script
    // can switch on, would otherwise suppress later articles.
    const auto dezleaga = qScopeGuard([&] {
        gazda.FAddCutItem = {};
        gazda.FAddItem = {};
        c.FLegaturi.FIgnoraAdaugaArticol = false;
    });
    gazda.FAddWeldingFrame = {};
    gazda.FAddItem = [this](const TArticolAccScript& articol) {
        return AdaugaArticolDinScriptAccesoriu(
            {articol, c.FRS.rsFunctiaAddItemLaLiniaXCereCuloareIarAccXNuAre, FArticol.Valuta});
    };
    // Lengths arrive in millimetres and are passed on in metres: 2500 becomes 2.5.
    gazda.FAddCutItem = [this](const TPiesaAccScript& piesa) {
        return AdaugaArticolDinScriptAccesoriu(
            {{piesa.Loc, piesa.Cod, piesa.NrBucConsum, piesa.ColourCategory, piesa.Color, piesa.ColorCode},
             c.FRS.rsFunctiaAddCutItemLaLiniaXCereCuloareIarAccXNuAre,
             FArticol.Valuta,
             piesa.Lungime / 1000,
             piesa.MinOrderQty});
    };

    // The position's markup text takes precedence over the order's, which serves when the position
    // is not found or has none.
    const TObjComanda* pozitie = c.FComanda->ObiectDupaPozitie(c.FPoz);
    const TField* modificat = rand.FindField(u"DataModifScript"_s);
    const TRezultatScriptAcc rezultat = gazda.Execute(
        {.Accesorii = &FAccesorii,
         .IndexAcc = FIndex,
         .ScriptBaza = CitesteCampText(rand, u"ScriptConsDeb"_s),
         .ScriptCommonUnit = CitesteCampText(rand, u"ScriptCommonUnit"_s),
         .DataModifScript = modificat ? modificat->AsDateTime() : TDateTime(),
         .TextAdausuri = pozitie && !pozitie->Adausuri().isEmpty() ? pozitie->Adausuri() : c.FComanda->Adausuri(),
         .ProcSetIgnoraScript = [this](bool ignora) { c.FLegaturi.FIgnoraAdaugaArticol = ignora; }});
    // The run can move the catalogue table, and CalculeazaPretul still reads taxes from this row.
    CautaInCatalog();

    // Fetched only now, because the script may have changed the list. The cache and the size
    // parameters hold the script's results only after the run.
    TAccesoriu& acc = Acc();
    const TAccScriptCache& cache = acc.CacheConsumDeb;
    FArticol.CantStr = acc.ScriptParamAsString(u"Dimensions"_s);
    FArticol.CantStrEngleza = acc.ScriptParamAsString(u"DimensionsImperial"_s);
    if (!cache.OutUMToDisplay.isEmpty()) FArticol.UM = cache.OutUMToDisplay;
    if (!rezultat.WarningMsg.isEmpty())
        c.AvertizareGenerala(u"%s, %s: %s"_s, {FArticol.Cod, acc.Denumire, rezultat.WarningMsg});

    // A failed script gives price 0 and leaves the solar factors as they were; a warning, by
    // contrast, lets the price stand.
    acc.EroriLaCalculareConsDeb = !rezultat.ErrorMsg.isEmpty();
    if (acc.EroriLaCalculareConsDeb) {
        c.Eroare(u"%s, %s: %s (at %s in '%s')"_s,
                 {FArticol.Cod, acc.Denumire, rezultat.ErrorMsg, rezultat.ErrorPos, rezultat.ErrorUnit});
        return 0;
    }
    acc.rho_FactorReflexieExt = cache.Out_rho_FactorReflexieExt;
    acc.tau_FactorTransmisieExt = cache.Out_tau_FactorTransmisieExt;
    return cache.OutFinalPrice;
}

// The colour category "parent" stands for the accessory's own colour. Returns false when that colour is unknown.
bool TConsumAccesoriu::PreiaCuloareaParintelui(TCerereComponenta& Cerere) const {
    TArticolAccScript& articol = Cerere.Articol;
    TDataSet &culori = c.FTab.cdsAccesoriiCulori, &componente = c.FTab.cdsAccesoriiComp;
    // An accessory without an open colour table has no colour to pass on, so the error names the
    // place in the script that asked for one.
    if (!culori.Active()) {
        c.Eroare(Cerere.MesajFaraCuloare, {articol.Loc.Caller_SourcePos, Acc().Denumire});
        return false;
    }
    // A colour given by the script wins; only an empty one is replaced by the accessory's.
    if (articol.Color.isEmpty()) articol.Color = Acc().Culoare;
    if (!culori.Locate(u"Culoare"_s, articol.Color)) {
        c.Eroare(u"%s: "_s + c.FRS.rsNuExistaCuloareaX, {Acc().Denumire, articol.Color});
        return false;
    }
    articol.ColourCategory = CitesteCampText(culori, u"CategorieCuloare"_s);
    // When the component exists in this colour category, the search leaves its row current and the
    // code is derived from both rows. Otherwise the plain code of the colour is used.
    articol.ColorCode = CautaCheia(&componente, {articol.Cod, articol.ColourCategory})
                            ? c.FFunctiiNV.VariantaCodCuloare(componente, culori, c.NodTree(), Acc().Denumire)
                            : CitesteCampText(culori, u"CodCuloare"_s);
    // The colour's minimum order quantity replaces the one passed with the piece.
    Cerere.MinOrderQty = CitesteCampFloat(culori, u"MinOrderQty"_s, 0);
    return true;
}

// Takes the request by value because resolving "parent" rewrites its article; cerut refers to that
// same copy and so sees the resolved colour. Returns 0 when colour or component is missing, and
// nothing is booked then.
double TConsumAccesoriu::AdaugaArticolDinScriptAccesoriu(TCerereComponenta Cerere) const {
    const TArticolAccScript& cerut = Cerere.Articol;
    if (SameName(cerut.ColourCategory, u"parent") && !PreiaCuloareaParintelui(Cerere)) return 0;
    TKSClientDataSet& componente = c.FTab.cdsAccesoriiComp;
    QVariantList cheie{cerut.Cod};
    if (!cerut.ColourCategory.isEmpty()) cheie += cerut.ColourCategory;
    if (!CautaCheia(&componente, cheie)) {
        const QString unde = FArticol.Cod + u", "_s + Acc().Denumire + u", "_s + cerut.Loc.Caller_SourceUnit + u':' +
                             cerut.Loc.Caller_SourcePos;
        c.Eroare(c.FRS.rsXNuExistaArticolulCuCodulXCatCulX, {unde, cerut.Cod, cerut.ColourCategory});
        return 0;
    }

    // Read before anything is booked, as the later calls may move the component table.
    const QString um = ValoareCampText(componente, u"UM"_s), functii = CitesteCampText(componente, u"Functii"_s);
    const bool laBucata = UnitateLaBucata(um, Qt::CaseSensitive);
    const double pierdere = laBucata ? 0 : CitesteCampFloat(componente, u"ProcentPierdere"_s, 0);
    // Four pieces of 2.5 m make 10 for a component sold by the metre, but stay 4 for one sold by
    // the piece. A length of practically zero means that the quantity is already final.
    const double cantitate =
        laBucata || std::abs(Cerere.Metri) <= 1e-6 ? cerut.Cantitate : Cerere.Metri * cerut.Cantitate;
    const double accesorii = Acc().NrBucDinCantitate();
    const TPretCuValuta pret = c.FFunctiiNV.PretCuTaxeV(componente, u"Pret"_s);
    // The script describes one accessory, so quantity and pieces are multiplied by their number.
    // For 3 accessories the metre article above has 30 m plus loss in 3 pieces, the piece article
    // 12 in 12.
    const TArticolConsum articol{.Cod = cerut.Cod,
                                 .Culoare = cerut.Color,
                                 .CodCuloare = cerut.ColorCode,
                                 .Denumire = ValoareCampText(componente, u"Denumire"_s),
                                 .UM = um,
                                 .Cantitate = CuPierdere(cantitate, pierdere) * accesorii,
                                 .NrBuc = (laBucata ? cerut.Cantitate : 1) * accesorii,
                                 .Pierdere = pierdere,
                                 .PretCuTaxe = pret.Pret,
                                 .Valuta = pret.Valuta,
                                 .TabelOrigine = &componente,
                                 .X = cerut.X,
                                 .Y = cerut.Y,
                                 .AGramajPrestabilit = cerut.WeightGr};
    if (cerut.X > 0 && cerut.Y > 0) Acc().AreArticoleCuXYInConsum = true;

    TPretCuValuta parte{0, pret.Valuta};
    {
        // The minimum applies to this one article and must not reach those of the links below.
        const QScopedValueRollback minim(c.FLegaturi.MinOrderQtyExtern, Cerere.MinOrderQty);
        // Uses the quantity returned by the booking, not the one asked for: 30 at price 2 for 3
        // accessories gives 20 each.
        parte.Pret = ImparteSauZero(c.Adauga(articol), Acc().Cantitate) * pret.Pret;
    }
    // The script adds up prices in the accessory's currency, so the share is converted before it
    // is returned.
    c.Converteste(parte, Cerere.Valuta, articol.Denumire);
    // Books what the component itself brings along, for its full quantity. The value returned to
    // the script covers the component alone.
    c.FLegaturi.PrelucreazaLegaturiAccesorii(c.Legaturi(functii, cerut.Cod + u' ' + articol.Denumire, cerut.Cod),
                                             DeLegat(articol.NrBuc, articol.Cantitate, nullptr));
    return parte.Pret;
}
