// The walk over an accessory list, and the accessories of the catalogue's own table: their colours, their price by unit,
// formula, table, link text or script, and their rows.
#include "design/calculation/consumption/ConsumAccesoriu.h"

#include "KSComponents/text/Expresii.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/consumption/CalculareAdausuriObj.h"
#include "design/calculation/consumption/ElementeConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

const QString Pret = u"Pret"_s, Functii = u"Functii"_s, ProcentMontaj = u"ProcentMontaj"_s,
              ProcentPierdere = u"ProcentPierdere"_s;

// The accessory sits on an opening of its position, and none is chosen.
bool LipsesteOchiul(TAccesorii& accesorii, int index) {
    // These kinds of selection refer to an opening, so only for them can a choice be missing.
    const TSet<TTipSelectieOchi> peOchi{tsoOricare, tsoOchiCuCcv, tsoOchiCuTermopan, tsoOchiInToc, tsoCcv};
    const auto* panou = dynamic_cast<const TPanou*>(accesorii.FParinteObj);
    // A panel without windows or doors offers no opening, so nothing can be missing there. Any
    // other parent counts as having openings, while a list without a parent, such as the order's
    // own, has none.
    const bool areFerestre = panou ? panou->NrFerestreUsi() > 0 : accesorii.FParinteObj != nullptr;
    return areFerestre && peOchi.Contains(accesorii.PAccesoriu(index)->TipSelectieOchiAcc()) &&
           !accesorii.OchiDeCareApartine(index);
}

} // namespace

// Walks the list by index and calculates one accessory at a time. The shared link state tells the
// called code which accessory is in work, so sub-position, group, index and mounting have to be
// set before Calculeaza runs.
void ConsumAccesorii(TContextConsum& c, TAccesorii& Accesorii) {
    const int numar = Accesorii.Count(); // what a user function adds meanwhile waits for the next run
    if (numar == 0) return;
    TLegaturi& legaturi = c.FLegaturi;
    legaturi.ReseteazaVariabileI();
    const TPastreazaSubPozitiile subPozitii(legaturi);
    // The group and the index go back to the caller's values on every way out, also when an
    // accessory throws.
    const QScopedValueRollback grupa(legaturi.GrupaAccesoriu), index(legaturi.IndexAccesoriu);

    // The bound is checked against both counts: accessories added during the walk are left out,
    // and when the list shrinks the index stays inside it. With 3 at the start and 1 deleted
    // meanwhile, the walk ends after index 1.
    for (int i = 0; i < std::min(numar, Accesorii.Count()); ++i) {
        TAccesoriu& acc = *Accesorii.PAccesoriu(i);
        // Both flags are cleared before each calculation. The script part only ever sets
        // AreArticoleCuXYInConsum to true, so without this a value from the last run would stay.
        acc.EroriLaCalculareConsDeb = acc.AreArticoleCuXYInConsum = false;
        subPozitii.Adauga(u'A' + NumarCuZerouri(i, 3));
        acc.SubPozitie = legaturi.sSubPozitie;
        acc.SubPozitie2 = legaturi.sSubPozitie2;
        legaturi.SeteazaCodUnicElm(acc.CodUnicElement, acc.NrBucIntegerDinCantitate());
        legaturi.GrupaAccesoriu = acc.Grupa;
        legaturi.IndexAccesoriu = i;
        legaturi.swCuMontaj = acc.Montaj;
        // A missing opening is only a warning; the accessory is still calculated and gets its
        // rows.
        if (LipsesteOchiul(Accesorii, i))
            c.NodTreeWarn()->AddChild(FormateazaMesaj(c.FRS.rsAccXNuAreSelectatUnOchi, {acc.Denumire}));
        TConsumAccesoriu(c, Accesorii, i).Calculeaza();
    }
    if (Accesorii.FParinteObj) Accesorii.SetswReConsum(false); // the order's own list still needs its markups
}

// ---- What all sources share ----

void TConsumAccesoriu::Calculeaza() {
    // Prepares the shared state, then hands over to the method for the accessory's source. Each of
    // them may change the delivery flag, the simple price and the switch for the running total,
    // which must not reach the next accessory.
    TLegaturi& legaturi = c.FLegaturi;
    Acc().VariabileAdausuri.clear(); // those of the last run would outlive a typed price or a missing article
    const QScopedValueRollback livrare(legaturi.FswLivrarePeFer), pretSimplu(legaturi.PretSimplu);
    // Needed for early returns and exceptions: a total left switched on would go on counting rows
    // of the next accessory.
    const auto faraTotal = qScopeGuard([&] { legaturi.SetswSeCalculezaPretTotal(false); });
    switch (Acc().Sursa) {
    case tsaAccesorii: return ConsumAccesoriuDinAccesorii();
    case tsaProfile: return ConsumAccesoriuDinProfile();
    case tsaFeronerie: return ConsumAccesoriuDinFeronerie();
    case tsaMontaj: return ConsumAccesoriuDinMontaj();
    case tsaAccesoriiComp: return ConsumAccesoriuDinAccesoriiComp();
    }
}

// Looks the accessory up by its index at each call, because a script or a user function can change
// the list in the middle of the calculation. Do not keep the reference across such a call; fetch
// it again, so that a deleted accessory ends in this exception and not in a dangling reference.
TAccesoriu& TConsumAccesoriu::Acc() const {
    TAccesoriu* acc = FAccesorii.PAccesoriu(FIndex);
    if (!acc) throw EDoNotSendException(FArticol.Denumire + u": the accessory was deleted while it was calculated"_s);
    return *acc;
}

// The message is shown in either case. It becomes an error only without a typed price, since a
// typed price above zero later replaces the one that could not be found.
void TConsumAccesoriu::SpuneCaNuArePret(const QString& Mesaj, const QStringList& Valori) const {
    c.Arata(Mesaj, Valori);
    if (Acc().PretLocal <= 0) c.Eroare(Mesaj, Valori); // so that the run does not end as a success
}

// The index keeps rows apart when two accessories share a catalogue code: code AB at index 3
// becomes AB#ID3, and its mounting row AB#ID3M.
QString TConsumAccesoriu::CuID(const QString& Cod, bool Montaj) const {
    return Cod + u"#ID"_s + IntInText(FIndex) + (Montaj ? u"M"_s : QString());
}

// Settles the final unit price and returns true only when the markups made it. A typed price comes
// first, then the markups of the price formation code; with neither, the catalogue price stays.
// Markups work on the whole amount and are divided back: price 10 for 4 units goes in as 40, and a
// result of 60 gives 15 a unit.
bool TConsumAccesoriu::AplicaAdausurile(double Unitati, double ProcentMontaj, double ProcentPierdere) {
    TAccesoriu& acc = Acc();
    if (acc.PretLocal > 0) {
        FArticol.PretCuTaxe = acc.PretLocal;
        return false;
    }
    if (acc.CodFormarePret.isEmpty()) return false;

    // The price is converted before the markups because their result is booked below with this
    // same currency.
    const TPretCuValuta pret = c.ConvertesteInValutaBaza({FArticol.PretCuTaxe, FArticol.Valuta});
    c.FCalculareAdausuri->CalculeazaPerAcc(acc, FPretCategorii, *c.FComanda, ProcentMontaj, ProcentPierdere,
                                           pret.Pret * Unitati);
    if (!acc.ArePretCalculatDinAdausuri()) return false; // a message has said why
    // Kept per unit and before markups, in the currency of the final price;
    // AdaugaRandulAccesoriului hands it over with the row.
    FPretFaraFormarePret = pret.Pret;
    FArticol.PretCuTaxe = ImparteSauZero(acc.PretDinAdausuri(), Unitati);
    FArticol.Valuta = pret.Valuta;
    return true;
}

// Part of what the row needs travels through the shared link state and not through FArticol, so
// these values must be set before the row is added.
void TConsumAccesoriu::AdaugaRandulAccesoriului() {
    TLegaturi& legaturi = c.FLegaturi;
    // Not restored here but at the end of Calculeaza, so the material and mounting rows that
    // follow carry the same delivery flag.
    legaturi.FswLivrarePeFer = Acc().LivrarePeFer;
    const QScopedValueRollback accesoriu(legaturi.EsteAccesoriu, true);
    const QScopedValueRollback faraAdausuri(legaturi.PretFaraFormarePret, FPretFaraFormarePret);
    FArticol.CodSimplu = Acc().CodOrig;
    FArticol.CodInitial = Acc().CodInitial;
    c.Adauga(FArticol);
    Acc().Cod = FArticol.Cod;
    // Read from the row on which the consumption table stands after the addition, so no other row
    // may be added in between.
    Acc().OrdineCat = ValoareCampInt(c.FDateList.cdsConsumPart, u"OrdineCat"_s);
}

// ---- The table of accessories ----

bool TConsumAccesoriu::CautaInCatalog() const { return CautaCheia(&c.FTab.cdsAccesorii, {Acc().Denumire}); }

// The order of steps matters: the catalogue row is found first because nearly all later steps read
// from it, the colours shape code and name, the price needs the finished article, and the rows
// need the final price. Material and mounting come last, as they copy from FArticol.
void TConsumAccesoriu::ConsumAccesoriuDinAccesorii() {
    const TDataSet& rand = c.FTab.cdsAccesorii;
    if (!CautaInCatalog()) {
        c.Arata(c.FRS.rsInListaDeAccNuExistaX, {Acc().Denumire});
        return c.Eroare(c.FRS.rsInListaDeAccNuExistaX, {Acc().Denumire}); // also with a price of its own: it has no row
    }
    Acc().CodOrig = ValoareCampText(rand, u"Cod_Mag"_s);
    Acc().CodFormarePret = CitesteCampText(rand, u"CodFormarePret"_s);
    DeschideCulorile();
    PuneCodulSiDenumirea();

    // The running total is on only while the price is worked out. PretDinFunctii measures its
    // growth, and the rows booked further down must not be counted in it.
    c.FLegaturi.SetswSeCalculezaPretTotal(true);
    const QString um = ValoareCampText(rand, u"UM"_s);
    const double pretBaza = CalculeazaPretul();
    // With the unit "functii" the link text has already given the price; adding it here would
    // count it twice.
    if (c.FSetariNV.SetariAccesorii_ExecutaToateFunctiile && !SameName(um, u"functii")) AdaugaPretulFunctiilor();
    // Taken before the switch goes off; the markups later use these sums by category.
    FPretCategorii = c.FLegaturi.PretTotalCat();
    c.FLegaturi.SetswSeCalculezaPretTotal(false);

    // For pieces NrBuc already equals the quantity, so multiplying again would turn 4 pieces into
    // 16. Where the quantity is a dimension, NrBuc is 1 for measured units and the quantity has to
    // come in: 1 times 2.5 m gives 2.5 units.
    const double unitati =
        FArticol.NrBuc * (c.FFunctiiNV.RO_UM_CantCaDimensiune(um, tsaAccesorii) ? FArticol.Cantitate : 1);
    const bool dinAdausuri =
        AplicaAdausurile(unitati, CitesteCampFloat(rand, ProcentMontaj, 0), CitesteCampFloat(rand, ProcentPierdere, 0));
    // The rows get the price as the unit's rule gave it, without the extra link text articles and
    // the markups.
    c.FLegaturi.PretSimplu = pretBaza;
    AdaugaRandulAccesoriului();
    AdaugaMaterialul();
    Acc().PozitieIntExt = CitesteCampText(rand, u"PozitieIntExt"_s);
    Acc().PretBaza = pretBaza;
    AdaugaMontajul(dinAdausuri);
    c.FComanda->SetswModificat(true);
}

// ---- Colours ----

// Opens the colour table and stands on the colour, which gets its present name. Returns whether it is there.
bool TConsumAccesoriu::CautaCuloarea(TKSClientDataSet& Culori, const QString& Tabel, QString& Culoare) const {
    // Without a table or a colour the dataset is closed, because later steps take an open one as
    // the sign of a coloured accessory. Left open, the table of the accessory before would lend
    // its colour code to this one.
    if (Tabel.isEmpty() || Culoare.isEmpty()) {
        Culori.Close();
        return false;
    }
    const QString fisier = u"AccesoriiCulori"_s + Tabel + u".cds"_s, camp = u"Culoare"_s;
    c.FTab.FCache->OpenTable(Culori, fisier, true);
    if (!Culori.Active()) {
        c.Arata(c.FRS.rsFisierulXNuExista, {fisier});
        return false;
    }
    // A filter left on the shared dataset could hide the colour from the search.
    Culori.SetFiltered(false);
    // A colour that has been renamed is still found by its old name, and the line below then
    // writes the present name into the accessory.
    if (!Culori.Locate(camp, Culoare) && !Culori.Locate(u"CuloareVeche"_s, Culoare)) {
        c.Eroare(c.FRS.rsNuExistaCuloareaX, {Culoare});
        return false;
    }
    Culoare = ValoareCampText(Culori, camp);
    return true;
}

void TConsumAccesoriu::DeschideCulorile() const {
    TAccesoriu& acc = Acc();
    TKSClientDataSet& culori = c.FTab.cdsAccesoriiCulori;
    // The main colour goes first because it can supply the inner and outer colours. It does so
    // only where these have no table of their own, so a separate choice is not overwritten.
    if (CautaCuloarea(culori, acc.TabelCulori, acc.Culoare)) {
        acc.CodCuloare = CitesteCampText(culori, u"CodCuloare"_s);
        if (acc.TabelCuloriInt.isEmpty()) acc.CuloareInt = CitesteCampText(culori, u"CuloareInt"_s);
        if (acc.TabelCuloriExt.isEmpty()) acc.CuloareExt = CitesteCampText(culori, u"CuloareExt"_s);
    }
    CautaCuloarea(c.FTab.cdsAccesoriiCuloriInt, acc.TabelCuloriInt, acc.CuloareInt);
    CautaCuloarea(c.FTab.cdsAccesoriiCuloriExt, acc.TabelCuloriExt, acc.CuloareExt);
}

void TConsumAccesoriu::CitesteFactoriSolariAccesoriu() const {
    const TDataSet& culori = c.FTab.cdsAccesoriiCulori;
    // Without an open colour table both factors become 0, which also clears values from an earlier
    // colour.
    const auto factor = [&](const QString& camp) { return culori.Active() ? CitesteCampFloat(culori, camp, 0) : 0; };
    Acc().rho_FactorReflexieExt = factor(u"rho_FactorReflexieExt"_s);
    Acc().tau_FactorTransmisieExt = factor(u"tau_FactorTransmisieExt"_s);
}

void TConsumAccesoriu::PuneCodulSiDenumirea() {
    TAccesoriu& acc = Acc();
    TBazaDateCDS& tab = c.FTab;
    // One open table out of the three is enough for the accessory to count as coloured.
    const bool colorat =
        tab.cdsAccesoriiCulori.Active() || tab.cdsAccesoriiCuloriInt.Active() || tab.cdsAccesoriiCuloriExt.Active();
    acc.CodInitial =
        colorat ? c.FFunctiiNV.CodProfilCuSeparatie(acc.CodOrig, acc.CodCuloare, &tab.cdsAccesorii, acc.SerieProfile)
                : acc.CodOrig;
    const QString culoare = colorat ? acc.CuloareCompleta() : QString();
    // The article is replaced as a whole, so nothing set on it before survives. Price and number
    // of pieces are still missing here and come from CalculeazaPretul.
    FArticol = {.Cod = CuID(acc.CodInitial),
                .Culoare = culoare,
                .Denumire = culoare.isEmpty() ? acc.Denumire : c.DenumireCuCuloare(acc.Denumire, culoare),
                .UM = CitesteCampText(tab.cdsAccesorii, u"UMAfisata"_s),
                .Cantitate = acc.Cantitate,
                .Valuta = ValoareCampText(tab.cdsAccesorii, u"Valuta"_s),
                .TabelOrigine = &tab.cdsAccesorii,
                .TabelCulOrigine = &tab.cdsAccesoriiCulori};
    if (acc.PretLocal > 0) FArticol.Denumire += u", "_s + acc.CodObj; // keeps it from being summed with the others
}

// ---- Prices ----

// The size texts name the dimensions that the formula uses.
void TConsumAccesoriu::PuneDimensiunile(const QString& Formula) {
    const bool cuX = c.FFunctiiNV.GasitXYPtAcc(Formula, u'X'), cuY = c.FFunctiiNV.GasitXYPtAcc(Formula, u'Y');
    // X 1200 and Y 800 give 1200x800mm in brackets when the formula uses both, 1200mm when it uses
    // only X, and 0mm when it uses neither. In the imperial text the inch mark also follows X,
    // since the closing unit reaches only the last number.
    const auto text = [&](const QString& x, const QString& y, const QString& dupaX, const QString& unitate) {
        return u'(' + (cuX && cuY ? x + dupaX + u'x' + y : cuX ? x : cuY ? y : u"0"_s) + unitate + u')';
    };
    const TAccesoriu& acc = Acc();
    const TFormatSettings& format = c.FNVEng.VarNV()->AFormatSettings;
    FArticol.CantStr = text(FloatInText(acc.X, format), FloatInText(acc.Y, format), {}, u"mm"_s);
    FArticol.CantStrEngleza = text(MmInInchFractii(false, acc.X), MmInInchFractii(false, acc.Y), u"\""_s, u"\""_s);
}

double TConsumAccesoriu::PretDinExpresie() {
    const TDataSet& rand = c.FTab.cdsAccesorii;
    const TAccesoriu& acc = Acc();
    const QString expresie = CitesteCampText(rand, u"Expresie"_s);
    PuneDimensiunile(expresie);
    // The formula sees the size and the catalogue price as X, Y and Price: Price*X/1000 with price
    // 20 and X 1500 gives 30.
    const std::optional<double> pret = EvalueazaExpresieCuVariabile(expresie, {u"X"_s, u"Y"_s, u"Price"_s},
                                                                    {acc.X, acc.Y, CitesteCampFloat(rand, Pret, 0)});
    if (pret) return *pret;
    SpuneCaNuArePret(c.FRS.rsExpresieEronataLaAccesorii, {acc.Denumire, expresie});
    return 0;
}

double TConsumAccesoriu::PretDinTabel() {
    const TAccesoriu& acc = Acc();
    const TFormatSettings& format = c.FNVEng.VarNV()->AFormatSettings;
    FArticol.CantStr = u"(%1x%2)"_s.arg(FloatInText(acc.X, format), FloatInText(acc.Y, format));
    FArticol.CantStrEngleza = u"(%1x%2)"_s.arg(MmInInchFractii(false, acc.X), MmInInchFractii(false, acc.Y));
    // Y is passed before X; swapped, the price of the turned size would be read. Sizes between the
    // table's steps get a price in proportion: halfway between 10 and 20 along one side gives 15.
    const std::optional<double> pret =
        InterpolareBiliniaraTabel(c.FTab.cdsAccesorii.FieldByName(u"Tabel"_s), acc.Y, acc.X);
    if (!pret)
        SpuneCaNuArePret(c.FRS.rsEroareLaAccesoriuInTabel,
                         {acc.Denumire + u' ' + FArticol.CantStr + u' ' + FloatInText(acc.Cantitate, format)});
    return pret.value_or(0);
}

// Gathers what the link text works on. The pointers lead into the shared tables and the accessory
// list, so the result is meant for immediate use. Tabel2 is the catalogue table for the
// accessory's own link text and null for a component added by a script.
TAccesoriuDeLegat TConsumAccesoriu::DeLegat(double NrBuc, double Cantitate, TKSClientDataSet* Tabel2) const {
    TBazaDateCDS& tab = c.FTab;
    return {.Table = &tab.cdsAccesoriiComp,
            .Table2 = Tabel2,
            .TableCulori = &tab.cdsAccesoriiCulori,
            .TableCuloriInt = &tab.cdsAccesoriiCuloriInt,
            .TableCuloriExt = &tab.cdsAccesoriiCuloriExt,
            .Acc = Loc(),
            .PAcc = &Acc(),
            .Cant = Cantitate,
            .NrBuc = NrBuc};
}

double TConsumAccesoriu::PretDinFunctii() {
    CitesteFactoriSolariAccesoriu();
    const TAccesoriu& acc = Acc();
    // The price is the growth of the running total: 120 before and 165 after make 45. This needs
    // the total switched on, as ConsumAccesoriuDinAccesorii does before it asks for a price.
    const double inainte = c.FLegaturi.PretTotal();
    c.FLegaturi.PrelucreazaLegaturiAccesorii(
        c.Legaturi(CitesteCampText(c.FTab.cdsAccesorii, Functii), acc.CodOrig + u' ' + acc.Denumire, acc.CodOrig),
        DeLegat(acc.NrBucDinCantitate(), acc.Cantitate, &c.FTab.cdsAccesorii));
    // Processing the links can move the catalogue table, and the callers go on reading from this
    // accessory's row.
    CautaInCatalog();
    return c.FLegaturi.PretTotal() - inainte;
}

double TConsumAccesoriu::CalculeazaPretul() {
    static const QStringList laMasura{u"m"_s, u"ml"_s, u"km"_s, u"mp"_s};
    const TDataSet& rand = c.FTab.cdsAccesorii;
    const QString umDinCatalog = ValoareCampText(rand, u"UM"_s), um = umDinCatalog.toLower();
    // For these units the price stands directly in the catalogue; the other known units name a way
    // to work it out.
    const bool simplu = laMasura.contains(um) || UnitateLaBucata(um, Qt::CaseSensitive);
    if (!simplu && !EsteUMBucata(um)) { // it has neither price nor pieces
        if (FArticol.Valuta != u"0"_s)  // which says that it is meant to be free
            SpuneCaNuArePret(c.FRS.rsAccXNuArePretUMXNecunoscuta, {Acc().Denumire, umDinCatalog});
        return 0;
    }
    // Units such as "ex" or "script" mean nothing to a reader of the list, so pieces are shown in
    // their place.
    if (FArticol.UM.isEmpty()) FArticol.UM = simplu ? umDinCatalog : u"buc"_s;
    // A measured unit is one piece whose quantity is its extent: 2.5 m gives 1 piece, while 4
    // pieces give 4.
    FArticol.NrBuc = laMasura.contains(um) ? 1 : FArticol.Cantitate;

    double pret;
    if (simplu) {
        pret = CitesteCampFloat(rand, Pret, 0);
    } else if (um == u"ex") {
        pret = PretDinExpresie();
    } else if (um == u"functii") {
        PuneDimensiunile(CitesteCampText(rand, Functii));
        // The links are priced for the whole quantity and the row needs a unit price: 45 for 3
        // pieces gives 15.
        pret = ImparteSauZero(PretDinFunctii(), FArticol.Cantitate);
        FArticol.Valuta = c.PrimaValuta();
    } else if (um == u"script") {
        pret = AdaugaComponenteAccesoriuDinScript();
    } else {
        pret = PretDinTabel();
    }
    // The article gets the price with taxes, but the caller gets the one without, which it keeps
    // as the base price.
    FArticol.PretCuTaxe = c.FFunctiiNV.PretCuTaxe(rand, pret);
    return pret;
}

// The articles of the link text count into the price also where the price comes from elsewhere.
void TConsumAccesoriu::AdaugaPretulFunctiilor() {
    if (CitesteCampText(c.FTab.cdsAccesorii, Functii).isEmpty()) return;
    TPretCuValuta pret{FArticol.PretCuTaxe, FArticol.Valuta};
    // Converted first, because the total of the links is added in the order's first currency.
    c.Converteste(pret, c.PrimaValuta(), FArticol.Denumire);
    const double alFunctiilor = PretDinFunctii();
    // Price 10 and links worth 12 for a quantity of 4 give 13 a unit.
    FArticol.PretCuTaxe = FArticol.Cantitate == 0 ? 0 : pret.Pret + alFunctiilor / FArticol.Cantitate;
    FArticol.Valuta = pret.Valuta;
}

// ---- Further rows ----

// Books the accessory once more, at its bare price, under the category of materials that the catalogue names.
void TConsumAccesoriu::AdaugaMaterialul() const {
    const TDataSet& rand = c.FTab.cdsAccesorii;
    const QString categorie = CitesteCampText(rand, u"CatConsumCaMaterial"_s);
    if (categorie.isEmpty()) return;
    // A copy, since the mounting row still needs FArticol. By now its price may hold markups or a
    // typed price, so price and currency are read from the catalogue again.
    TArticolConsum material = FArticol;
    // Without the #ID ending the code is the same for all accessories of this article.
    material.Cod = Acc().CodOrig;
    material.CodInitial.clear();
    material.Pierdere = CitesteCampFloat(rand, ProcentPierdere, 0);
    material.Cantitate = CuPierdere(FArticol.Cantitate, material.Pierdere);
    material.PretCuTaxe = CitesteCampFloat(rand, Pret, 0);
    material.Valuta = ValoareCampText(rand, u"Valuta"_s);
    const QScopedValueRollback subCategoria(c.FLegaturi.CategorieConsumExtern, categorie);
    c.Adauga(material);
}

void TConsumAccesoriu::AdaugaMontajul(bool DinAdausuri) const {
    const TDataSet& rand = c.FTab.cdsAccesorii;
    TAccesoriu& acc = Acc();
    // Cleared before the early returns, so that no code of an earlier run stays when there is no
    // mounting row.
    acc.CodMontaj.clear();
    if (!acc.Montaj) return;
    // The row is worth its quantity times this price, so the markups' total is shared out over the quantity.
    const double pret = DinAdausuri ? ImparteSauZero(acc.PretMontajDinAdausuri(), FArticol.Cantitate)
                                    : FArticol.PretCuTaxe * CitesteCampFloat(rand, ProcentMontaj, 0) / 100;
    if (pret <= 0) return;

    const QString cod = CitesteCampText(rand, u"CodMagMontaj"_s);
    const QScopedValueRollback categorie(c.FLegaturi.CategorieConsumExtern, CitesteCampText(rand, u"CatConsMontaj"_s));
    const QScopedValueRollback accesoriu(c.FLegaturi.EsteAccesoriu, true);
    acc.CodMontaj = CuID(cod, true);
    c.Adauga({.Cod = acc.CodMontaj,
              .Denumire = FArticol.Denumire,
              .Cantitate = FArticol.Cantitate,
              .NrBuc = FArticol.NrBuc,
              .PretCuTaxe = pret,
              .Valuta = FArticol.Valuta,
              .CantStr = FArticol.CantStr,
              .CantStrEngleza = FArticol.CantStrEngleza,
              .CodSimplu = cod,
              .CodInitial = cod});
}
