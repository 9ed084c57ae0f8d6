// The glazing bars of one pane: the bars by length or by field, and the pieces that join them.
#include "design/calculation/consumption/ElementeConsum.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/shape/Sprosuri.h"

#include <QScopedValueRollback>

namespace {

// Each Locate with these fields must list its values in the same order, the article code first and
// the colour category second.
const QString CodSiCategorie = u"Cod_Mag;CategorieCuloare"_s;

// Works out one pane in a fixed order: Masoara adds up lengths and fields, ConsumSprosuriCuloare
// charges the bars of a face, and AdaugaPieseleDeImbinare adds the joining pieces. Most steps read
// the current row of FArticole, and each search moves it, so a value needed later has to be read
// before the next search. The pane must have bars, since the constructor dereferences its pointer
// to them.
class TConsumSprosuri {
public:
    // The initialisers build on one another: FSprosuri gives FAplicate, which picks the tables and
    // decides FBicolore. Members are initialised in the order of their declaration, so the fields
    // below must keep theirs.
    TConsumSprosuri(TContextConsum& context, TOchi& ochi)
        : c(context), FOchi(ochi), FSprosuri(*ochi.FSprosuri), FAplicate(FSprosuri.FTip == tsAPLICAT),
          FBicolore(!FAplicate && c.FSetariNV.SprosuriInterioareBicolore),
          FArticole(FAplicate ? c.FTab.cdsSprAplPr : c.FTab.cdsSprIntPr),
          FCulori(FAplicate ? c.FTab.cdsSprAplCul : c.FTab.cdsSprIntCul),
          FNrBuc(ochi.FParinteFereastraUsa->NrBucatiTotal()) {}

    void Calculeaza() {
        if (!FArticole.Active()) return c.Eroare(c.FRS.rsNuExistaSpros, {FSprosuri.FCod});
        // The bar charges below use the lengths and the number of fields, so the measuring comes
        // first.
        Masoara();
        const TSprosuri& s = FSprosuri;
        if (!FAplicate) {
            // Bars inside the glass are charged once, not once for each face. The outer colour
            // differs from the first only for two-coloured bars; otherwise the same colour is
            // passed twice.
            ConsumSprosuriCuloare(s.FCod, s.FCuloare, FBicolore ? s.FCuloareExt : s.FCuloare, 1);
        } else if (AuCuloriDiferite() || s.FCod != s.FCodExt) {
            // Faces that differ in colour or in article are charged one by one, each with its own
            // code and with one face's length.
            ConsumSprosuriCuloare(s.FCod, s.FCuloareInt, s.FCuloareInt, 1);
            ConsumSprosuriCuloare(s.FCodExt, s.FCuloareExt, s.FCuloareExt, 1);
        } else {
            // Equal faces share one article with double the quantity: 1200 across and 800 down
            // make 2 * 2000 = 4000.
            ConsumSprosuriCuloare(s.FCod, s.FCuloareInt, s.FCuloareInt, 2);
        }
        AdaugaPieseleDeImbinare();
    }

private:
    bool AuCuloriDiferite() const { return FSprosuri.FCuloareInt.Culoare != FSprosuri.FCuloareExt.Culoare; }

    // Adds to the length totals without clearing them, so it may run only once for each object.
    void Masoara() {
        int orizontale = 0;
        for (const TSpros& spros : FSprosuri.FItem) {
            (spros.Oriz ? FLungimeOriz : FLungimeVert) += spros.Capat2() - spros.Capat1();
            orizontale += spros.Oriz;
        }
        // Three bars of which two are horizontal give (2 + 1) * (3 - 2 + 1) = 6 fields. No
        // horizontal bars still make one row.
        FCampuri = (orizontale + 1) * (FSprosuri.Count() - orizontale + 1);
    }

    // ---- Bars ----

    // Charges the bars of one article on so many faces.
    void ConsumSprosuriCuloare(const QString& cod, const TCuloare& culoare, const TCuloare& aDoua, int fete) {
        // A successful search leaves FArticole on the article and its colour in FCuloareGasita;
        // AdaugaArticolSpros relies on both.
        const auto cauta = [&](const QString& cautat) {
            return c.FFunctiiNV.LocateSprosCuCuloareCuPretMaiMare(
                FArticole, cautat, culoare, aDoua, c.NodTree(), FCuloareGasita, FSprosuri.FTip, c.FTipCalculSprGeneral);
        };
        // Cleared for each face, so that a second face counts its fields again.
        FCampuriNumarate = false;
        if (!cauta(cod)) return;
        // Read before the next search moves the row. With no separate vertical article, this one
        // takes the bars of both directions.
        const QString vertical = CitesteCampText(FArticole, u"CodSprVertical"_s);
        if (vertical.isEmpty()) return AdaugaArticolSpros(cod, fete * (FLungimeOriz + FLungimeVert), fete);
        AdaugaArticolSpros(cod, fete * FLungimeOriz, fete);
        if (cauta(vertical)) AdaugaArticolSpros(vertical, fete * FLungimeVert, fete);
    }

    // The current row as an article in that colour, for all pieces of the window.
    TArticolConsum Articol(const QString& cod, const QString& culoare, double cantitateNeta) const {
        // A net 4 with a loss of 5 percent, for 3 windows, becomes 4 * 1.05 * 3 = 12.6. The caller
        // passes the quantity of one window.
        const double pierdere = CitesteCampFloat(FArticole, u"ProcentPierdere"_s, 0);
        return {.Cod = cod,
                .Culoare = culoare,
                .Denumire = c.DenumireCuCuloare(ValoareCampText(FArticole, u"Denumire"_s), culoare),
                .UM = ValoareCampText(FArticole, u"UM"_s),
                .Cantitate = CuPierdere(cantitateNeta, pierdere) * FNrBuc,
                .NrBuc = FNrBuc,
                .Pierdere = pierdere,
                .Valuta = ValoareCampText(FArticole, u"Valuta"_s),
                .TabelOrigine = &FArticole};
    }

    // Two-coloured bars join both names and both codes, and a suffix that the colours share is
    // written once: codes A and B with suffix X give ABX, with suffixes X and Y they give ABXY.
    void PuneCuloarea(TArticolConsum& articol) const {
        const TCuloare &interior = FSprosuri.FCuloare, &exterior = FSprosuri.FCuloareExt;
        if (!FBicolore) {
            articol.CodCuloare = FCuloareGasita.CodCuloare + FCuloareGasita.SufixCodCuloare;
            return;
        }
        articol.Culoare = interior.Culoare + u';' + exterior.Culoare;
        articol.CodCuloare = interior.CodCuloare + exterior.CodCuloare + interior.SufixCodCuloare;
        if (exterior.SufixCodCuloare != interior.SufixCodCuloare) articol.CodCuloare += exterior.SufixCodCuloare;
    }

    void AdaugaArticolSpros(const QString& cod, double lungime, int fete) {
        const TTipCalculSprosuri calcul = TipCalculDinCamp(FArticole, FSprosuri.FTip, c.FTipCalculSprGeneral, true);
        const bool laCamp = calcul == TTipCalculSprosuri::LaCamp;
        const QString functii = CitesteCampText(FArticole, u"Functii"_s);
        TArticolConsum articol = Articol(cod, FCuloareGasita.Culoare, lungime / 1000);
        if (laCamp) {
            // Pricing by field replaces the quantity by length and takes no loss: 6 fields on 2
            // faces of 3 windows are 36 pieces.
            articol.Cantitate = FCampuri * fete * FNrBuc;
            articol.UM = c.FRS.rsUM_BUC;
        }
        articol.PretCuTaxe = c.FFunctiiNV.PretSprosPeRand(FArticole, calcul);
        articol.TabelCulOrigine = &FCulori;
        PuneCuloarea(articol);
        // When the vertical bars have an article of their own, only the first article of the face
        // is charged by field, as it already covers all fields. The test stops early for other
        // kinds of pricing, so they leave the flag alone. The link rules run in either case.
        if (!laCamp || !std::exchange(FCampuriNumarate, true)) c.Adauga(articol);
        Leaga(functii, cod, FCuloareGasita, lungime, FNrBuc);
    }

    void Leaga(const QString& functii, const QString& cod, const TCuloare& culoare, double lungime,
               double cantitate) const {
        TProfil profil;
        profil.Cod = cod;
        profil.CulBaza.Culoare = culoare.Culoare;
        profil.CulBaza.CodCuloare = culoare.CodCuloare;
        profil.CulBaza.CategorieCuloare = culoare.CategorieCuloare;
        c.FLegaturi.PrelucreazaLegaturiSprosuri(c.Legaturi(functii, cod + u", "_s + culoare.CategorieCuloare, cod),
                                                {&FArticole, &FCulori, &FOchi, &profil, lungime, cantitate, FNrBuc});
    }

    // ---- Joining pieces ----

    bool SprosuriDinMateriale(const QString& categorie) const {
        // If the bar has no row in this category, the general setting decides.
        const TTipCalculSprosuri calcul = FArticole.Locate(CodSiCategorie, {FSprosuri.FCod, categorie})
                                              ? TipCalculDinCamp(FArticole, FSprosuri.FTip, c.FTipCalculSprGeneral)
                                              : c.FTipCalculSprGeneral;
        return calcul == TTipCalculSprosuri::Materiale;
    }

    void AdaugaPieseleDeImbinare() const {
        const TCuloare& culoare = FAplicate ? FSprosuri.FCuloareInt : FSprosuri.FCuloare;
        if (!SprosuriDinMateriale(culoare.CategorieCuloare)) return;
        // The codes are kept in a variable because adding the pieces moves FArticole off the bar's
        // row.
        const TCoduriPieseSpros piese =
            c.FLegaturi.CodTeuCruceCapatDinSprosuri(FArticole, FSprosuri.FCod, culoare.CategorieCuloare);
        if (!FAplicate) return AdaugaPiesele(piese, culoare, 1);

        // With 4 crossings, equal colours give one charge of 8 pieces, different colours two
        // charges of 4.
        AdaugaPiesele(piese, culoare, AuCuloriDiferite() ? 1 : 2);
        if (AuCuloriDiferite()) AdaugaPiesele(piese, FSprosuri.FCuloareExt, 1);

        // An applied bar may have a spacer bar behind it, inside the glass.
        if (!FArticole.Locate(CodSiCategorie, {FSprosuri.FCod, culoare.CategorieCuloare})) return;
        // The search above puts the table back on the bar, since the pieces just added have moved
        // it.
        const QString interior = c.FLegaturi.CodSpIntPtSpApl(FArticole);
        if (interior.isEmpty()) return;
        // The category is cleared on a copy, so the colour found last stays whole.
        TCuloare faraCategorie = FCuloareGasita;
        faraCategorie.CategorieCuloare.clear();
        AdaugaPiesele(c.FLegaturi.CodTeuCruceCapatDinSprosuri(FArticole, interior, {}), faraCategorie, 1);
    }

    void AdaugaPiesele(const TCoduriPieseSpros& piese, const TCuloare& culoare, int fete) const {
        AdaugaPiesaSpros(fete * FSprosuri.NrIntersectiiTeu(), piese.CodTeu, culoare);
        AdaugaPiesaSpros(fete * FSprosuri.NrIntersectiiCruce(), piese.CodCruce, culoare);
        // Ends at the edge and ends in the air take the same piece: 3 and 1 on 2 faces make 8.
        AdaugaPiesaSpros(fete * (FSprosuri.NrCapetiLaMargine() + FSprosuri.NrCapetiInAer()), piese.CodCapat, culoare);
    }

    // The colour comes by value because the fallback below clears parts of it for this piece
    // alone.
    void AdaugaPiesaSpros(int numar, const QString& cod, TCuloare culoare) const {
        if (numar == 0 || cod.isEmpty()) return;
        if (!FArticole.Locate(CodSiCategorie, {cod, culoare.CategorieCuloare})) {
            // A row without a category may hold an empty text or a null, so both are tried before
            // the error.
            if (!FArticole.Locate(CodSiCategorie, {cod, u""_s}) && !FArticole.Locate(CodSiCategorie, {cod, QVariant()}))
                return c.Eroare(c.FRS.rsNuExistaElementSp, {cod + u' ' + culoare.CategorieCuloare});
            culoare.Culoare.clear(); // the piece is made in one colour only
            culoare.CodCuloare.clear();
        }
        const QString functii = CitesteCampText(FArticole, u"Functii"_s);
        // Built after the fallback, so a piece found without a category gets no colour in its
        // name.
        TArticolConsum articol = Articol(cod, culoare.Culoare, numar);
        articol.CodCuloare = culoare.CodCuloare;
        articol.PretCuTaxe = c.FFunctiiNV.PretCuTaxe(FArticole, u"Pret"_s);
        c.Adauga(articol);
        // A piece has no length. Its links get the full quantity, with loss and for all windows,
        // whereas those of a bar get the number of windows.
        Leaga(functii, cod, culoare, 0, articol.Cantitate);
    }

    TContextConsum& c;
    TOchi& FOchi;
    const TSprosuri& FSprosuri;
    const bool FAplicate, FBicolore; // on the glass; inside it, with a colour for each face
    TKSClientDataSet &FArticole, &FCulori;
    const double FNrBuc;
    double FLungimeOriz = 0, FLungimeVert = 0; // on one face
    int FCampuri = 0;                          // fields of glass between the bars
    bool FCampuriNumarate = false;             // by an article of this face
    TCuloare FCuloareGasita;                   // of the article found last
};

} // namespace

void ConsumSprosuriOchi(TContextConsum& c, TOchi& Ochi) {
    if (!Ochi.FSprosuri || Ochi.FSprosuri->Count() == 0) return;
    const int numar = Ochi.NrUmplutura();
    // Puts the sub-position texts back on leaving, also after an exception; the next line does so
    // for the unit number.
    const TPastreazaSubPozitiile subPozitii(c.FLegaturi);
    const QScopedValueRollback nrTermopan(c.FLegaturi.NrTermopan, QVariant(numar));
    // Unit 7 gets the suffix T007S, which sets its bars apart from the glass, T007.
    subPozitii.Adauga(u'T' + NumarCuZerouri(numar, 3) + u'S');
    TConsumSprosuri(c, Ochi).Calculeaza();
}
