// The glass unit of one opening: its layers as articles of their own, and the unit itself, priced by the piece, by its
// area or by the plant's script.
#include "design/calculation/consumption/ElementeConsum.h"

#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <cmath>

namespace {

const QString Denumire = u"Denumire"_s, Functii = u"Functii"_s, Pret = u"Pret"_s,
              ProcentPierdere = u"ProcentPierdere"_s;

// Returns the layers that the current glass-unit type names, without its gas.
QStringList CoduriStraturi(const TDataSet& tip) {
    // Keeps the order of the fields and also repeats: a glass named in two fields is listed twice
    // and so charged twice.
    QStringList coduri;
    for (const QString& camp :
         {u"CodUmplutura1"_s, u"CodUmplutura2"_s, u"CodUmplutura3"_s, u"CodUmplutura4"_s, u"CodUmplutura5"_s})
        if (const QString cod = CitesteCampText(tip, camp); !cod.isEmpty()) coduri += cod;
    return coduri;
}

// Takes the opening's size and the type's main settings once, then goes through fixed steps in
// Calculeaza: the layers, the article of the unit, its price, and the unit itself. FArticol is
// filled along the way by the pricing methods and charged at the end. The layers, the link rules
// and the script all work with shared tables, so FRandTip brings the type table back to its row
// before more fields are read.
class TConsumTermopan {
public:
    // REQUIRES the table of glass-unit types on the opening's row.
    TConsumTermopan(TContextConsum& context, TOchi& ochi)
        : c(context), FOchi(ochi), FFereastra(*ochi.FParinteFereastraUsa), FTip(c.FTab.cdsTipuriUmplutura),
          FStraturi(c.FTab.cdsUmpluturi), FRandTip(FTip.GetBookmark()), FMarime(ochi.DeterminaDimensiuniCotaGeam()),
          FLatime(RotunjesteLaIntreg(FMarime.Width)), FInaltime(RotunjesteLaIntreg(FMarime.Height)),
          FSuprafata(double(FLatime) * FInaltime / 1e6), FNrBuc(FFereastra.NrBucatiTotal()),
          FGramaj(CitesteCampInt(FTip, u"Gramaj"_s, 0)), FPretLaMP(CitesteCampBool(FTip, u"SwPretLaMP"_s, false)),
          FCodScript(CitesteCampText(FTip, u"CodScriptPret"_s)) {}

    void Calculeaza() {
        // Cleared first, so that an opening without room for glass, or one whose script fails,
        // keeps a price of 0 and not that of an earlier run.
        FOchi.FPretUnitarDinConsum = 0;
        if (FLatime <= 0 || FInaltime <= 0) return; // the profiles leave no room for glass
        int gramaj = FGramaj;
        // A unit with its own price lists its layers only if its type asks for it; without such a
        // price the layers are always charged.
        if (!FPretLaMP || CitesteCampBool(FTip, u"swConsum"_s, false)) gramaj = AdaugaStraturile();
        FOchi.SetGramajTermopan(gramaj);

        const QString cod = CitesteCampText(FTip, u"Cod_Mag"_s);
        // The whole article is assigned anew, so fields not named here go back to their defaults
        // before the pricing methods add to it.
        FArticol = {.Cod = cod.isEmpty() ? u"Geam"_s : cod,
                    .Denumire = c.TraduceText(ValoareCampText(FTip, Denumire)),
                    .NrBuc = FNrBuc,
                    .PretCuTaxe = Numar(Pret),
                    .Valuta = CitesteCampText(FTip, u"Valuta"_s),
                    .TabelOrigine = &FTip,
                    .DubleazaArticol = true}; // units of one code differ in price by size and shape
        if (!FCodScript.isEmpty()) {
            // A script takes precedence over the price by the piece and by area. If it gives no
            // price, the unit is not charged.
            if (!PretDinScript()) return;
        } else if (CitesteCampBool(FTip, u"ArePretLaBuc"_s, false)) {
            FArticol.UM = u"buc"_s;
            FArticol.Cantitate = FNrBuc;
        } else {
            PretLaSuprafata();
        }
        AdaugaTermopanul();
    }

private:
    double Numar(const QString& camp) const { return CitesteCampFloat(FTip, camp, 0); }

    // ---- Layers ----

    // Returns the unit's weight in grams per square metre.
    int AdaugaStraturile() {
        // Charges each layer for all windows. The weight is the catalogue's if it has one;
        // otherwise it is derived from the totals, which are gathered only for a script, and
        // without a script it is 0.
        TLegaturi& legaturi = c.FLegaturi;
        const bool cuTotal = !FCodScript.isEmpty();
        // With a price on the unit, the layers are listed without theirs, or the glass would be
        // paid twice. Their weight is left out only if the catalogue also gives a weight. Both
        // flags return to their former values on leaving.
        const QScopedValueRollback faraPret(legaturi.swExcludeMaterialeDinPret, FPretLaMP),
            faraGreutate(legaturi.swExcludeGramajInConsum, FPretLaMP && FGramaj != 0);
        // Set up before the totals are switched on, so they are switched off again on every way
        // out, also after an exception.
        const auto faraTotal = qScopeGuard([&] { legaturi.SetswSeCalculezaPretTotal(false); });
        legaturi.SetswSeCalculezaPretTotal(cuTotal);

        QStringList coduri = CoduriStraturi(FTip);
        // The gas is charged like one more layer, though it does not count in the thickness.
        if (const QString gaz = CitesteCampText(FTip, u"Gaz"_s); !gaz.isEmpty()) coduri += gaz;
        for (const QString& cod : coduri) AdaugaStrat(cod, 0);
        FTip.GotoBookmark(FRandTip);

        // The total covers all windows: 300 for 3 of them is 100 for one unit. It is read before
        // the guard switches the totals off.
        if (cuTotal) FPretMateriale = ImparteSauZero(legaturi.PretTotal(), FNrBuc);
        if (FGramaj != 0 || !cuTotal) return FGramaj;
        // 90 kg for 2 units of 1.5 m2 are 90000 / 2 / 1.5 = 30000 grams per square metre. The area
        // is not 0 here, as Calculeaza has turned away empty sizes.
        return RotunjesteLaIntreg(ImparteSauZero(legaturi.GreutateTotalaKg() * 1000, FNrBuc) / FSuprafata);
    }

    // Returns the quantity of the current layer in one glass unit.
    double CantitateStrat(double pierdere) const {
        // An S layer goes by area: 1000 x 1500 with a loss of 10 percent is 1.65. A P layer goes
        // by the sum of the sides: 5000 with the same loss is 5.5 in metres and 0.0055 in any
        // other unit. Any other text gives 0.
        const QString consum = CitesteCampText(FStraturi, u"Consum"_s);
        if (consum == u"buc") return 1;
        if (consum == u"S") return CuPierdere(FMarime.Width * FMarime.Height, pierdere) / 1e6;
        if (consum != u"P") return 0;
        double perimetru = 0;
        for (const TLatura* latura : *FOchi.FFormaNereg) perimetru += latura->LengthC(cpInt);
        return CuPierdere(perimetru, pierdere) / (EsteInMetri(ValoareCampText(FStraturi, u"UM"_s)) ? 1e3 : 1e6);
    }

    // A quantity of 0 is worked out from the layer's row. Returns what the layer costs in one glass unit.
    double AdaugaStrat(const QString& cod, double cantitate) const {
        // A layer that is not found is reported and costs 0; the remaining ones are still charged.
        if (!CautaCheia(&FStraturi, {cod})) {
            c.Eroare(c.FRS.rsNuExistaInStraturi, {cod});
            return 0;
        }
        const QString functii = CitesteCampText(FStraturi, Functii);
        double valoare = 0;
        // A layer of this type gets no article and returns 0, but its link rules still run.
        if (CitesteCampText(FStraturi, u"Tip_Profil"_s) != u"TipDist") {
            const double pierdere = CitesteCampFloat(FStraturi, ProcentPierdere, 0);
            // A script may pass its own quantity, which is then used as it is, without adding the
            // loss.
            if (cantitate == 0) cantitate = CantitateStrat(pierdere);
            const TPretCuValuta pret = c.FFunctiiNV.PretCuTaxeV(FStraturi, Pret);
            c.Adauga({.Cod = cod,
                      .Denumire = ValoareCampText(FStraturi, Denumire),
                      .UM = ValoareCampText(FStraturi, u"UM"_s),
                      .Cantitate = FNrBuc * cantitate,
                      .NrBuc = FNrBuc,
                      .Pierdere = pierdere,
                      .PretCuTaxe = pret.Pret,
                      .Valuta = pret.Valuta,
                      .TabelOrigine = &FStraturi});
            // The cost is that of one unit, whatever the number of windows, and leaves out what
            // the link rules add: 1.65 at a price of 20 is 33.
            valoare = cantitate * pret.Pret;
        }
        c.FLegaturi.PrelucreazaLegaturiGeam(c.Legaturi(functii, cod, cod), &FStraturi, &FOchi, FNrBuc, FNrBuc);
        return valoare;
    }

    // ---- Prices ----

    // Returns the percentage by which the minimum billed area exceeds the glass.
    double AdaosSuprafataMinima() const {
        // With a minimum of 0.5 and glass of 0.4 m2 the result is 25 percent; glass at or above
        // the minimum gives 0.
        const double minima = Numar(u"SuprafataMinima"_s);
        return minima > FSuprafata ? (minima - FSuprafata) / FSuprafata * 100 : 0;
    }

    void PretLaSuprafata() {
        FArticol.UM = u"mp"_s;
        // The two percentages are added, not compounded: a loss of 10 and a surplus of 25 bill 0.4
        // m2 as 0.4 * 1.35 = 0.54.
        FArticol.Pierdere = Numar(ProcentPierdere) + AdaosSuprafataMinima();
        const double suprafata = (FArticol.Pierdere + 100) * FSuprafata / 100;
        FArticol.Cantitate = suprafata * FNrBuc;
        if (FOchi.FormaGeamEsteDreptunghi()) return;
        // The percentage applies to the catalogue price alone, so it comes before the fixed sum.
        FArticol.PretCuTaxe += Numar(u"AdausProcentFormaNereg"_s) * FArticol.PretCuTaxe / 100;
        // The fixed sum is spread over the billed area because the price is multiplied by that
        // area later: 27 over 0.54 m2 adds 50 per square metre, which is 27 again for the unit. A
        // loss of -100 percent would make the area 0, hence the test.
        if (std::abs(suprafata) > 1e-10) FArticol.PretCuTaxe += Numar(u"AdausFixFormaNereg"_s) / suprafata;
    }

    // Works on a copy of the amount. A failed conversion is reported under the article's name, and
    // whatever the copy then holds is returned.
    double InPrimaValuta(double valoare, const QString& valuta) const {
        TPretCuValuta pret{valoare, valuta};
        c.Converteste(pret, c.PrimaValuta(), FArticol.Denumire);
        return pret.Pret;
    }

    // The two functions at the end hold a pointer to this object and call back into it, so the
    // data must not outlive it. Items that the script adds go through AdaugaStrat and are charged
    // at once, for all windows.
    TDateScriptTermopan DateleScriptului() const {
        return {.Price = InPrimaValuta(FArticol.PretCuTaxe, FArticol.Valuta),
                .PriceOfMaterials = FPretMateriale,
                .LossPercent = Numar(ProcentPierdere),
                .Width = FLatime,
                .Height = FInaltime,
                .Shape = !FOchi.FormaGeamEsteDreptunghi(),
                .SuprafataMinima = Numar(u"SuprafataMinima"_s),
                .HasArch = FOchi.FormaGeamEsteCuBolta(),
                .Weight = FSuprafata * FGramaj / 1000,
                .CanSpin = CitesteCampBool(FTip, u"SePoateRoti"_s, false),
                .GlazingCode = FArticol.Cod,
                .GlazingName = FArticol.Denumire,
                .GlazingThickness = FOchi.FGrosimeTermopanDinConsum,
                .LeftPrCode = FOchi.LeftPrCode(),
                .RightPrCode = FOchi.RightPrCode(),
                .TopPrCode = FOchi.TopPrCode(),
                .BottomPrCode = FOchi.BottomPrCode(),
                .ProfileSeries = FFereastra.FSerieProfile,
                .SalesAreas = c.FSetariNV.ZoneOfertare(),
                .CreationSalesAreas = c.FComanda->FDateCreare.ZoneOf,
                .PriceFormattingSet = c.FComanda->FDenSetAdausuri,
                .HasInternalSashBars = FOchi.AreSprosuriTip(tsINTERIOR),
                .HasAppliedSashBars = FOchi.AreSprosuriTip(tsAPLICAT),
                .SquareRemark = FOchi.FObsOchi,
                .ProcAddItem = [this](const QString&, const QString&, const QString& cod,
                                      double cantitate) { return AdaugaStrat(cod, cantitate); },
                .ProcConvertToBaseCurrency = [this](double valoare,
                                                    const QString& valuta) { return InPrimaValuta(valoare, valuta); }};
    }

    // Returns whether the script gave a price.
    bool PretDinScript() {
        double cantitate = 1; // of one glass unit
        FArticol.UM = CitesteCampText(FTip, u"UMScript"_s);
        if (FArticol.UM == u"mp") {
            // Only the surplus up to the minimum area is recorded as loss here; the catalogue's
            // own percentage goes to the script, which decides what to do with it.
            FArticol.Pierdere = AdaosSuprafataMinima();
            cantitate = std::max(FSuprafata, Numar(u"SuprafataMinima"_s));
        } else {
            // A unit not sold by area has a quantity of 1, so its whole weight is set on the
            // article: 30000 grams per square metre on 1.5 m2 are 45000. The size in the name
            // tells such units apart.
            FArticol.AGramajPrestabilit = RotunjesteLaIntreg(FGramaj * FSuprafata);
            FArticol.Denumire += u" (%1x%2)"_s.arg(FLatime).arg(FInaltime);
        }
        FArticol.Cantitate = cantitate * FNrBuc;

        TDataSet& scripturi = c.FTab.cdsScriptPretTermopan;
        if (!Cauta(&scripturi, u"Cod"_s, {FCodScript})) {
            c.Eroare(c.FRS.rsNuExistaScriptulX, {FCodScript});
            return false;
        }
        const TRezultatScriptTermopan rezultat = c.FNVEng.ScriptTerm()->Execute(scripturi, &FTip, DateleScriptului());
        // The script was given the type table, so its row is restored before the discount and the
        // link rules are read from it.
        FTip.GotoBookmark(FRandTip);
        if (!rezultat.ErrorMsg.isEmpty()) {
            c.Eroare(c.FRS.rsEroareInScriptulXX, {FCodScript, rezultat.ErrorMsg + u" ("_s + rezultat.ErrorPos + u')'});
            return false;
        }
        PreiaMesajele(rezultat);
        // The script prices the whole unit, while the article is multiplied by its quantity: 100
        // for 0.5 m2 becomes 200 per square metre. The divisor is 1 or at least the positive glass
        // area, so never 0.
        FArticol.PretCuTaxe = rezultat.FinalPrice / cantitate;
        FArticol.Valuta = c.PrimaValuta();
        return true;
    }

    void PreiaMesajele(const TRezultatScriptTermopan& rezultat) const {
        if (!rezultat.WarningMsg.isEmpty())
            c.AvertizareGenerala(u"%s - "_s + c.FRS.rsGeamXX,
                                 {c.DenumirePozitie(FFereastra), FOchi.NrUmpluturaStr(false), rezultat.WarningMsg});
        FFereastra.MsgBlockReportsAdd(rezultat.BlockReportsMsg);
        FFereastra.MsgBlockSaveAdd(rezultat.BlockSaveMsg);
        FFereastra.ReportsMsgAdd(rezultat.ReportsMsg);
        // The script received the opening's remark among its data, and what it returns replaces
        // it.
        FOchi.FObsOchi = rezultat.SquareRemark;
    }

    // ---- The unit ----

    void AdaugaTermopanul() {
        if (FTip.FindField(u"ProcentRabat"_s)) FArticol.PretCuTaxe = c.FFunctiiNV.PretCuTaxe(FTip, FArticol.PretCuTaxe);
        // The quantity for one window times the final price, so it follows all surcharges and
        // discounts: 1.62 m2 for 3 windows at 200 is 108.
        FOchi.FPretUnitarDinConsum = ImparteSauZero(FArticol.Cantitate, FNrBuc) * FArticol.PretCuTaxe;
        FOchi.FPretUnitarDinConsum_Valuta = FArticol.Valuta;
        const QString functii = CitesteCampText(FTip, Functii);
        {
            // The block ends before the link rules, so the flag covers the unit's own article and
            // not the materials they add.
            const QScopedValueRollback faraPret(c.FLegaturi.swExcludeMaterialeDinPret, !FPretLaMP); // its layers pay
            c.Adauga(FArticol);
        }
        c.FLegaturi.PrelucreazaLegaturiGeam(c.Legaturi(functii, FArticol.Denumire, FArticol.Cod), &FStraturi, &FOchi,
                                            FNrBuc, FNrBuc);
    }

    // The constructor uses earlier members to set later ones, such as the type table for its
    // bookmark and the rounded sides for the area, so this order matters.
    TContextConsum& c;
    TOchi& FOchi;
    TFereastraUsa& FFereastra;
    TKSClientDataSet &FTip, &FStraturi;
    const TBookmark FRandTip;
    // The unrounded size serves the layers counted by area; prices and scripts use the rounded
    // sides.
    const TDimensiuniOchi FMarime;
    const int FLatime, FInaltime; // whole mm
    const double FSuprafata;      // of those, m2
    const double FNrBuc;
    const int FGramaj;    // as the catalogue has it
    const bool FPretLaMP; // the unit has a price of its own, its layers have none
    const QString FCodScript;
    double FPretMateriale = 0; // of the layers of one unit, for the script
    TArticolConsum FArticol;
};

} // namespace

int GrosimeTermopanDinCatalog(TContextConsum& c, const QString& Denumire) {
    TDataSet &tip = c.FTab.cdsTipuriUmplutura, &straturi = c.FTab.cdsUmpluturi;
    const QString camp = u"Grosime"_s;
    if (!CautaCheia(&tip, {Denumire})) return 0;
    // A thickness on the type itself wins over the sum of its layers.
    if (const double grosime = CitesteCampFloat(tip, camp, 0); grosime > 0) return RotunjesteLaIntreg(grosime);
    // Layers are summed unrounded and rounded once at the end: 4.4 + 16 + 4.4 gives 25, where
    // rounding each would give 24. Layers that are not found add nothing and are not reported.
    double suma = 0;
    for (const QString& cod : CoduriStraturi(tip))
        if (CautaCheia(&straturi, {cod})) suma += CitesteCampFloat(straturi, camp, 0);
    return RotunjesteLaIntreg(suma);
}

void ConsumTermopan(TContextConsum& c, TOchi& Ochi) {
    TLegaturi& legaturi = c.FLegaturi;
    const int numar = Ochi.NrUmplutura();
    const TPastreazaSubPozitiile subPozitii(legaturi);
    const QScopedValueRollback nrTermopan(legaturi.NrTermopan, QVariant(numar));
    subPozitii.Adauga(u'T' + NumarCuZerouri(numar, 3));
    // The old number must be read before SetSubPozitie overwrites it. The first 8 characters are
    // skipped, so the example yields 2; a text too short yields 0.
    const int inainte = Ochi.FTermopan.SubPozitie2.mid(8).toInt(); // the number in "F000R01T002"; 0: new glass
    // Notes where each glass stands now, under its former number, so that manual changes can
    // follow it. New glass gets a negative key, such as -3, which cannot clash with a former
    // number. An entry already there is kept.
    c.FLocuriGeamuri.try_emplace({legaturi.PozitieFerUsa, inainte > 0 ? inainte : -numar}, legaturi.sSubPozitie2);
    Ochi.FTermopan.SetSubPozitie(legaturi.sSubPozitie, legaturi.sSubPozitie2);

    // The search also puts the type table on the row that TConsumTermopan requires. The
    // sub-position is already set by then, even if the type is missing.
    if (!CautaCheia(&c.FTab.cdsTipuriUmplutura, {Ochi.DenTermopan()}))
        return c.Eroare(c.FRS.rsNuExistaTermopanul, {Ochi.DenTermopan()});
    TConsumTermopan(c, Ochi).Calculeaza();
}
