// Accessories that are articles of another table: a component, a piece of hardware, an installation article, a profile.
// Each is found, priced with the articles of its link text, and booked as one row.
#include "design/calculation/consumption/ConsumAccesoriu.h"

#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/consumption/ElementeConsum.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"

#include <QScopedValueRollback>

namespace {

// Charges an accessory whose article stands in the hardware, component, installation or profile
// table. Each of the four entry methods finds the row and then goes through the same frame:
// IncepeArticolul fills FArticol from it, AdaugaFunctiiCaAcc runs the row's link text and raises
// the unit price, and IncheieArticolul applies the markups and books the row. The order is fixed,
// because each step reads the quantity, price and table that the one before it left in FArticol.
// Profiles correct much of FArticol between the first two steps. An article that isn't found is
// reported and booked nowhere.
const QString Cod_Mag = u"Cod_Mag"_s, Pret = u"Pret"_s, CatConsumCaAcc = u"CatConsumCaAcc"_s;

double Pierderea(const TDataSet& rand) { return CitesteCampFloat(rand, u"ProcentPierdere"_s, 0); }

void PunePretul(TArticolConsum& articol, const TPretCuValuta& pret) {
    articol.PretCuTaxe = pret.Pret;
    articol.Valuta = pret.Valuta;
}

} // namespace

// ---- The frame that the four share ----

// Takes the article on which the table stands.
void TConsumAccesoriu::IncepeArticolul(TKSClientDataSet& Tabel) {
    TAccesoriu& acc = Acc();
    const QString um = ValoareCampText(Tabel, u"UM"_s);
    acc.CodFormarePret = CitesteCampText(Tabel, u"CodFormarePret"_s);
    // TabelOrigine points at the live dataset, so later reads through FArticol depend on where its
    // cursor stands. An article counted by the piece has as many pieces as its quantity, so 4
    // gives NrBuc 4, while 2.5 of another unit counts as 1.
    FArticol = {.Cod = CuID(acc.CodOrig),
                .Culoare = acc.Sursa == tsaMontaj ? QString() : acc.Culoare,
                .Denumire = acc.Denumire,
                .UM = um,
                .Cantitate = acc.Cantitate,
                .NrBuc = c.FFunctiiNV.RO_UM_EsteBucata(um) ? acc.Cantitate : 1,
                .TabelOrigine = &Tabel};
    // A profile is priced from its own price table, which ConsumAccesoriuDinProfile looks up after
    // this call.
    if (acc.Sursa == tsaProfile) return;
    // PretBaza keeps the plain figure of the column, while the row gets the price from
    // PretCuTaxeV, converted to the base currency.
    acc.PretBaza = CitesteCampFloat(Tabel, Pret, 0);
    PunePretul(FArticol, c.ConvertesteInValutaBaza(c.FFunctiiNV.PretCuTaxeV(Tabel, Pret)));
}

// Runs the article's link text for accessories, and adds what its articles cost to the unit price.
void TConsumAccesoriu::AdaugaFunctiiCaAcc(const std::function<void(const QString& Functii)>& Ruleaza) {
    TDataSet& tabel = *FArticol.TabelOrigine;
    const QString functii = CitesteCampText(tabel, u"FunctiiCaAcc"_s);
    // Without link text the unit price and FPretCategorii stay as they were.
    if (functii.isEmpty()) return;

    TLegaturi& legaturi = c.FLegaturi;
    // Both switches hold while the link text runs and return to their old values on any way out of
    // this function.
    const QScopedValueRollback caAccesoriu(legaturi.FunctiiCaAcc, true);
    const QScopedValueRollback categorie(legaturi.CategorieConsumExtern, CitesteCampText(tabel, CatConsumCaAcc));
    TDataSet* preturi = FArticol.TabelPretOrigine;
    // Running the link text may move these cursors. The position must be restored, because the
    // loss percentage and the category are read from the current row afterwards. The price table
    // is set here for profiles alone, hence the null checks.
    const TBookmark rand = tabel.GetBookmark(), randPret = preturi ? preturi->GetBookmark() : TBookmark();
    legaturi.SetswSeCalculezaPretTotal(true);
    Ruleaza(functii);
    tabel.GotoBookmark(rand);
    if (preturi) preturi->GotoBookmark(randPret);

    // The totals are read before the summing is switched off below. They cover the whole quantity,
    // while PretCuTaxe is per unit, so links costing 30 on a quantity of 4 add 7.5, before
    // conversion from PrimaValuta() to the base currency.
    FPretCategorii = legaturi.PretTotalCat();
    FArticol.PretCuTaxe +=
        c.ConvertesteInValutaBaza({ImparteSauZero(legaturi.PretTotal(), FArticol.Cantitate), c.PrimaValuta()}).Pret;
    legaturi.SetswSeCalculezaPretTotal(false);
}

// Must come last, with the table still on the article's row. Whether a markup text was applied
// makes no difference here: the row is booked either way.
void TConsumAccesoriu::IncheieArticolul(double ProcentPierdere) {
    AplicaAdausurile(FArticol.Cantitate, 0, ProcentPierdere);
    // AdaugaFunctiiCaAcc has already put the old category back, so it is set once more for the
    // accessory's own row.
    const QScopedValueRollback categorie(c.FLegaturi.CategorieConsumExtern,
                                         CitesteCampText(*FArticol.TabelOrigine, CatConsumCaAcc));
    AdaugaRandulAccesoriului();
    FAccesorii.InlocuiesteAcc(FIndex, TAccesoriu(Acc())); // marks the list and its owner
}

// ---- Hardware, components, installation articles ----

void TConsumAccesoriu::LeagaCaFeronerie(const QString& Functii) const {
    // The profile tables serve as the main ones and the article's own table as the second.
    // Quantity and pieces come from FArticol, so IncepeArticolul must have run.
    const QString cod = Acc().CodOrig;
    c.FLegaturi.PrelucreazaLegaturiFeronerie(c.Legaturi(Functii, cod, cod), {.Table = &c.FTab.cdsProfile,
                                                                             .TablePret = &c.FTab.cdsProfilePreturi,
                                                                             .Table2 = FArticol.TabelOrigine,
                                                                             .Acc = Loc(),
                                                                             .Cant = FArticol.Cantitate,
                                                                             .NrBuc = FArticol.NrBuc});
}

// The link text of a group is a list of article codes. Each code found becomes a row of its own,
// with as many units as the group has pieces: for 3 groups, 3 of each article. An unknown code is
// reported and skipped, and the rest still go in. The search moves the very table on which the
// group stands; AdaugaFunctiiCaAcc brings it back.
void TConsumAccesoriu::AdaugaArticoleGrupaFeronerie(const QString& Coduri) const {
    TKSClientDataSet& articole = c.FTab.cdsArticoleFeronerie;
    for (const QString& cod : RanduriInListaStringuri(Coduri)) {
        if (!CautaCheia(&articole, {cod})) {
            c.Eroare(c.FRS.rsArticolFeronerieInexistent, {cod});
            continue;
        }
        TArticolConsum articol{.Cod = cod,
                               .Culoare = CitesteCampText(articole, u"Culoare"_s),
                               .Denumire = ValoareCampText(articole, u"Denumire"_s),
                               .UM = ValoareCampText(articole, u"UM"_s),
                               .Cantitate = FArticol.NrBuc,
                               .NrBuc = FArticol.NrBuc,
                               .TabelOrigine = &articole};
        PunePretul(articol, c.FFunctiiNV.PretCuTaxeV(articole, Pret));
        c.Adauga(articol);
    }
}

void TConsumAccesoriu::ConsumAccesoriuDinFeronerie() {
    TKSClientDataSet& articole = c.FTab.cdsArticoleFeronerie;
    TAccesoriu& acc = Acc();
    if (!CautaArticolFeronerie(c, acc.CodOrig))
        return c.Eroare(c.FRS.rsNuExistaArticolulX, {acc.CodOrig + u", "_s + acc.Denumire});
    // The search can end on a row with another code than the one asked for. The record takes over
    // the row's code before IncepeArticolul builds the booked code from CodOrig.
    if (const QString cod = ValoareCampText(articole, Cod_Mag); cod != acc.CodOrig) acc.CodOrig = acc.CodInitial = cod;

    IncepeArticolul(articole);
    // One column holds two kinds of text: a list of codes for a group, link rules for a single
    // article.
    AdaugaFunctiiCaAcc([&](const QString& functii) {
        EsteGrupaFeronerie(articole) ? AdaugaArticoleGrupaFeronerie(functii) : LeagaCaFeronerie(functii);
    });
    IncheieArticolul(Pierderea(articole));
}

void TConsumAccesoriu::ConsumAccesoriuDinAccesoriiComp() {
    TKSClientDataSet& componente = c.FTab.cdsAccesoriiComp;
    if (!CautaCheia(&componente, {Acc().CodOrig}))
        return c.Eroare(c.FRS.rsNuExistaArticolulX, {Acc().Cod + u", "_s + Acc().Denumire});
    IncepeArticolul(componente);
    AdaugaFunctiiCaAcc([this](const QString& functii) { LeagaCaFeronerie(functii); });
    IncheieArticolul(Pierderea(componente));
}

void TConsumAccesoriu::ConsumAccesoriuDinMontaj() {
    TKSClientDataSet& articole = c.FTab.cdsArticoleMontaj;
    if (!Cauta(&articole, Cod_Mag, {Acc().CodOrig}))
        return c.Eroare(c.FRS.rsNuExistaArticolulX, {Acc().Cod + u", "_s + Acc().Denumire});
    IncepeArticolul(articole);
    // The link text works on whatever owns the accessory list, a panel or a window. With another
    // owner, or none, both casts give null and no links are run.
    AdaugaFunctiiCaAcc([&](const QString& functii) {
        const TTextLegaturi text = c.Legaturi(functii, Acc().CodOrig);
        if (auto* panou = dynamic_cast<TPanou*>(FAccesorii.FParinteObj))
            c.FLegaturi.PrelucreazaLegaturiMontajPanou(text, &articole, *panou, Loc());
        else if (auto* fereastra = dynamic_cast<TFereastraUsa*>(FAccesorii.FParinteObj))
            c.FLegaturi.PrelucreazaLegaturiMontajFer(text, &articole, *fereastra, Loc());
    });
    IncheieArticolul(Pierderea(articole));
}

// ---- Profiles ----

// Selects the accessory's series and stands on its profile, which may have a new code by now.
bool TConsumAccesoriu::CautaProfilul() const {
    TAccesoriu& acc = Acc();
    TProfil& profil = acc.Profil;
    // The profile tables are about to switch to the accessory's own series, so the remembered one
    // is dropped first, even if the switch then fails.
    c.FSeriePrecedenta.clear();
    if (!c.FTab.SeteazaSerie(acc.SerieProfile)) {
        c.Eroare(c.FRS.rsNuExistaSeriaDeProfile, {acc.SerieProfile});
        return false;
    }
    TDataSet* profile = &c.FTab.cdsProfile;
    // The exact variant is preferred; failing that, a row of the same code in the profile's colour
    // category will do.
    const auto cauta = [&](const QString& camp) {
        return Cauta(profile, camp + u";Varianta"_s, {profil.Cod, profil.Varianta}) ||
               Cauta(profile, camp + u";CategorieCuloare"_s, {profil.Cod, profil.CulBaza.CategorieCuloare});
    };
    if (cauta(Cod_Mag)) return true;
    // An empty code isn't tried in the column of old codes, where it could match a row that has
    // none.
    if (profil.Cod.isEmpty() || !cauta(u"Cod_MagVechi"_s)) {
        c.Eroare(c.FRS.rsNuExistaInBazaDeDate, {profil.Cod, profil.CulBaza.CategorieCuloare, profil.Denumire});
        return false;
    }
    // Found under its old code, the profile passes the row's present code on to the record, so the
    // later steps work with that one.
    profil.Cod = acc.CodOrig = acc.CodInitial = ValoareCampText(*profile, Cod_Mag);
    return true;
}

// A profile by the metre comes in so many pieces of one length.
void TConsumAccesoriu::PuneCantitateaProfilului() {
    if (!EsteInMetri(FArticol.UM)) return;
    const TAccesoriu& acc = Acc();
    const TFormatSettings& format = c.FNVEng.VarNV()->AFormatSettings;
    const QString bucati = FloatInText(acc.Cantitate, format);
    // X is in millimetres: 3 pieces of 1500 give NrBuc 3 and a quantity of 4.5. The texts keep the
    // pieces and the length apart, since the quantity alone no longer shows them.
    FArticol.NrBuc = acc.Cantitate;
    FArticol.Cantitate = acc.Cantitate * (acc.X / 1000);
    FArticol.CantStr = u"(%1x%2mm)"_s.arg(bucati, FloatInText(acc.X, format));
    FArticol.CantStrEngleza = u"(%1x%2\")"_s.arg(bucati, MmInInchFractii(false, acc.X));
}

void TConsumAccesoriu::ConsumAccesoriuDinProfile() {
    if (!CautaProfilul()) return;
    TBazaDateCDS& tab = c.FTab;
    TLegaturi& legaturi = c.FLegaturi;
    TAccesoriu& acc = Acc();
    c.FFunctiiNV.RemapeazaCuloriProfil(acc.Profil, c.TabeleCulori());
    // The copy is taken after the colours are remapped. FArticol points to it through AProfil, so
    // it must live until the row is booked, and it doesn't change if the link text alters the
    // accessory list.
    const TProfil profil = acc.Profil;
    const QString culoare = profil.CuloareCompleta(), codCuloare = culoare.isEmpty() ? QString() : acc.CodCuloare;
    acc.CodInitial = culoare.isEmpty() ? acc.CodOrig
                                       : c.FFunctiiNV.CodProfilCuSeparatie(acc.CodOrig, codCuloare, &tab.cdsProfile,
                                                                           acc.SerieProfile);
    IncepeArticolul(tab.cdsProfile);
    // These replace the plain code, colour and name that IncepeArticolul took from the record.
    FArticol.Cod = CuID(acc.CodInitial);
    FArticol.Culoare = culoare;
    FArticol.Denumire = culoare.isEmpty() ? profil.Denumire : c.DenumireCuCuloare(profil.Denumire, culoare);
    FArticol.TabelCulOrigine = &tab.cdsCulori;
    FArticol.TabelCulAplOrigine = &tab.cdsCuloriApl;
    FArticol.AProfil = &profil;
    PuneCantitateaProfilului();

    const QString apelant = FArticol.Cod + u", "_s + ValoareCampText(tab.cdsProfile, u"Varianta"_s);
    const TPretProfil pret = PretProfil(c, profil, apelant);
    // A price from a table is converted to the base currency; one without a table is taken over as
    // it is.
    PunePretul(FArticol, pret.Tabel ? c.ConvertesteInValutaBaza(pret) : TPretCuValuta(pret));
    // Set before AdaugaFunctiiCaAcc, which uses it to keep the price table on its row.
    FArticol.TabelPretOrigine = pret.Tabel;
    acc.PretBaza = pret.Tabel ? CitesteCampFloat(*pret.Tabel, Pret, 0) : 0;

    // No row gives nothing, while a row with 0 gives 0. The difference counts below, where a
    // measured loss of 0 still marks the quantity as adjusted.
    const auto pierdereMasurata = [&](const QString& um, const QString& cod, const QString& culoarea,
                                      const QVariant& sufix) -> std::optional<double> {
        if (!legaturi.cdsPierderiP_Locate(um, cod, culoarea, sufix)) return {};
        return CitesteCampFloat(*legaturi.FcdsPierderiP, u"Pierdere"_s, 0);
    };
    const std::optional<double> aRandului = c.FSetariNV.OptiPtConsumInCategorieSeparata
                                                ? std::nullopt
                                                : pierdereMasurata(acc.UM, profil.Cod, culoare, profil.SufixCod);
    // This second loss goes to the markups alone and leaves the quantity untouched.
    const double aAdausurilor = pierdereMasurata(FArticol.UM, acc.CodOrig, acc.Culoare, {}).value_or(0);
    FArticol.Pierdere = aRandului.value_or(0);
    // NrBuc and the quantity texts are already set and keep the net figures. The cost of the links
    // is later divided by this raised quantity.
    if (FArticol.Pierdere > 0) FArticol.Cantitate = CuPierdere(FArticol.Cantitate, FArticol.Pierdere);

    // Read before the link text can change the list, so the lambda doesn't depend on acc. The
    // steel is shorter by C_Otel at both ends: 1500 with a C_Otel of 10 gives 1480.
    const double lungime = acc.X, lungimeOtel = acc.X - 2 * CitesteCampFloat(tab.cdsProfile, u"C_Otel"_s, 0);
    AdaugaFunctiiCaAcc([&](const QString& functii) {
        legaturi.PrelucreazaLegaturiProfile(c.Legaturi(functii, apelant, FArticol.Cod),
                                            {.Table = &tab.cdsProfile,
                                             .TablePreturi = &tab.cdsProfilePreturi,
                                             .TableCulori = &tab.cdsCulori,
                                             .Profil = &profil,
                                             .LungProfilBaza = lungime,
                                             .Lungime = lungime,
                                             .LungimeO = lungimeOtel,
                                             .NrBuc = FArticol.NrBuc,
                                             .Acc = Loc()});
    });

    const QScopedValueRollback doarInTabel(legaturi.CodCuloareDoarInTabel_Extern, codCuloare);
    const QScopedValueRollback ajustata(legaturi.swCantitateAjustataDejaDinOptiPtConsum, aRandului.has_value());
    // A measured loss of 0 gives way to the percentage that came with the price.
    IncheieArticolul(aAdausurilor > 0 ? aAdausurilor : pret.Pierdere);
}
