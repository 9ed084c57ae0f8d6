// The price formation of positions and accessories: which text applies, and which variables it sees.
#include "KSComponents/text/StringTree.h"
#include "design/calculation/consumption/CalculareAdausuriObj.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

namespace {

// Sets up a fresh engine, an order and a calculator for the price formation. Tests change the
// order, its positions or the settings, calculate, and then read the variables by name or the
// messages from the tree. The order of the members matters: Settings, Order and Markups are all
// built from Engine, and Tree outlives Markups, which holds a node of it.
class PriceFormation : public testing::Test {
protected:
    // The node "N" becomes the first line of the tree and collects what the calculation reports;
    // Messages() skips that line.
    PriceFormation() { Markups.FNodTree = Tree.AddChild(u"N"_s); }

    // Adds one category price to a window or a panel. Calling it twice for a category adds a
    // second row and does not replace the first.
    template <class TOwner>
    static void AddPrice(TOwner& owner, const QString& category, double price) {
        owner.FcdsPretPerCat->Append();
        PostValues(*owner.FcdsPretPerCat, {{u"Categorie"_s, category}, {u"PretCuTaxe"_s, price}});
    }
    // Calculates anew at each call, so a change to the order or the settings shows at once. A
    // variable that is not offered gives -1, which keeps it apart from one that is offered with
    // the value 0.
    template <class TOwner>
    double Value(TOwner& owner, const QString& name) {
        const TArrayOfTVariabila variables = Markups.CalculeazaSiIntoarceVariabile(owner).Variabile;
        const TVariabila* found = GasesteVariabila(variables, name);
        return found ? found->Val : -1;
    }
    // Drops the heading node and collapses the spaces that indent the lines, so a test can compare
    // plain text. No messages give an empty string.
    QString Messages() const { return Tree.Lines().mid(1).join(u'|').simplified(); }

    TTestEngine Engine;
    TSetariNV& Settings = *Engine->SetariNV();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
    TStringTree Tree;
    TCalculareAdausuriObj Markups{Engine.get()};
};

TEST_F(PriceFormation, RaisesCategoryPricesByTheExtraMarkupAsTheSettingsAllow) {
    TFereastraUsa& window = AddFixedWindow(*Order);
    AddPrice(window, u"Profile"_s, 60);
    AddPrice(window, u"Geam"_s, 100);
    AddPrice(window, u"Profile"_s, 40);
    // Differs from "Profile" in case and adds nothing to the price: the sum is 60+100+40 = 200,
    // not 207.
    AddPrice(window, u"profile"_s, 7);
    // From the base of 200, 10% gives 220 and an allowed -10% gives 180. A markup switched off, or
    // a negative one that is not allowed, leaves 200.
    const struct {
        double Markup;
        bool NotApplied, NegativeAllowed;
        double Price;
    } cases[] = {{10, false, false, 220}, {10, true, false, 200}, {-10, false, false, 200}, {-10, false, true, 180}};
    for (const auto& c : cases) {
        Order->SetAdausSuplimentar(c.Markup);
        Settings.AdausulNuSeAplica = c.NotApplied;
        Settings.PermiteAdausNegativ = c.NegativeAllowed;
        EXPECT_EQ(Value(window, u"PretTamplarie"_s), c.Price);
        // The variable shows the markup as set on the order, even in the cases where the price
        // leaves it out.
        EXPECT_EQ(Value(window, u"NV_Adaus"_s), c.Markup);
    }
    EXPECT_EQ(Messages(), QString());
}

TEST_F(PriceFormation, TakesTheTextOfTheWindowElseOfItsPanelElseOfTheOrder) {
    TPanou& panel = AddPanelOfTwo(*Order);
    TFereastraUsa& member = *panel.FereastraUsa(0);
    Order->SetAdausuri(u"PretTamplarie = M + 1"_s);
    Order->SetAdausuriMontaj(u"M = 10"_s);
    panel.Stocat().FAdausuri = u"PretTamplarie = M + 2"_s;
    panel.Stocat().FAdausuriMontaj = u"M = 20"_s;
    // A text of blanks counts as none, just like the cleared one below, so the window has no text
    // of its own at the start.
    member.Stocat().FAdausuri = u" "_s;
    member.Stocat().FAdausuriMontaj.clear();
    EXPECT_EQ(Value(member, u"PretTamplarie"_s), 11); // of the order's series
    // While the window shares the series of the order, the texts of the order apply: 10+1 = 11.
    // With another series those of the panel take over: 20+2 = 22.
    member.FSerieProfile = u"Sigma 70"_s;
    EXPECT_EQ(Value(member, u"PretTamplarie"_s), 22);
    // The two texts are looked up separately. The window now brings its own M but still takes the
    // price line from the panel: 30+2 = 32. With its own price line too, it reaches 30+3 = 33.
    member.Stocat().FAdausuriMontaj = u"M = 30"_s;
    EXPECT_EQ(Value(member, u"PretTamplarie"_s), 32);
    member.Stocat().FAdausuri = u"PretTamplarie = M + 3"_s;
    EXPECT_EQ(Value(member, u"PretTamplarie"_s), 33);
}

TEST_F(PriceFormation, OffersTheVariablesThatTheSettingsSwitchOn) {
    // The switch for SCcvFer is not set here, so the table below expects -1 for it with all four
    // owners.
    Settings.FormarePret_cbxVarSFixFer = Settings.FormarePret_cbxVarSFixUsa = Settings.FormarePret_cbxVarDimMax =
        Settings.FormarePret_cbxVarNrBucFerUsi = Settings.FormarePret_cbxVarSupBruta =
            Settings.FormarePret_cbxVarSupBrutaPozBaza = Settings.FormarePret_cbxVarSupBrutaPanou =
                Settings.FormarePret_cbxVarDistLivKm = true;
    Order->Stocat().FDateOferta.DistLiv.Km = 42;
    Order->SetDiscount(5);
    Order->SetDiscount2(2);
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400, 3);
    TPanou& panel = AddPanelOfTwo(*Order); // two windows of 1.08 m²
    // Area in m² of the profile that joins the two windows: its thickness in millimetres, divided
    // by 1000, times the height of 1.2 m.
    const double joint = panel.GetProfileLegatura(0)->Grosime() * 1.2 / 1000;
    // SFixFer counts all pieces, 3 * 1.4 = 4.2, whereas SupBruta is for one piece. For a panel,
    // SupBruta is just the joint, while SupBrutaPozBaza covers the whole, 2 * 1.08 plus the joint.
    // A member gives 0 there, so its area is not counted twice. The accessory list has no size or
    // quantity and gets 0, but it still sees the values of the order, such as the discounts.
    const struct {
        QString Name;
        double Window, Panel, Member, List;
    } cases[] = {{u"SFixFer"_s, 3 * 1.4, 0, 1.08, 0},
                 {u"SFixUsa"_s, 0, 0, 0, 0},
                 {u"SCcvFer"_s, -1, -1, -1, -1},
                 {u"DimMax"_s, 1400, 1200, 1200, 0},
                 {u"NrBuc"_s, 3, 1, 1, 0},
                 {u"NrBucFerUsi"_s, 3, 2, 1, 0},
                 {u"SupBruta"_s, 1.4, joint, 1.08, 0},
                 {u"SupBrutaPozBaza"_s, 1.4, 2.16 + joint, 0, 0},
                 {u"SupBrutaPanou"_s, 0, 2.16 + joint, 0, 0},
                 {u"DistLivKm"_s, 42, 42, 42, 42},
                 {u"NV_Rabat"_s, 5, 5, 5, 5},
                 {u"NV_Rabat2"_s, 2, 2, 2, 2},
                 {u"Transport"_s, 100, 100, 100, 100}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name.toStdString());
        EXPECT_NEAR(Value(window, c.Name), c.Window, 1e-9);
        EXPECT_NEAR(Value(panel, c.Name), c.Panel, 1e-9);
        EXPECT_NEAR(Value(*panel.FereastraUsa(1), c.Name), c.Member, 1e-9);
        EXPECT_NEAR(Value(*Order->FAccesorii, c.Name), c.List, 1e-9);
    }
}

TEST_F(PriceFormation, APanelAddsItsMembers) {
    TPanou& panel = AddPanelOfTwo(*Order);
    AddPrice(panel, u"Profile"_s, 5);
    // Calculeaza stores the variables in the position it is given, so the members must be
    // calculated before the panel is asked for a total that includes them.
    for (TFereastraUsa* member : panel.ListaFerUsi()) {
        AddPrice(*member, u"Geam"_s, 100);
        Markups.Calculeaza(*member);
    }
    Markups.Calculeaza(panel);
    // This reading leaves the windows out and gives the 5 of the panel alone; the next one adds
    // 100 from each window, 205 in all.
    EXPECT_EQ(panel.ValVariabilaAdausuriFaraFer(u"PretTamplarie"_s), 5);
    EXPECT_EQ(panel.ValVariabilaAdausuri(u"PretTamplarie"_s), 205);
}

TEST_F(PriceFormation, ReportsFaultyTexts) {
    TFereastraUsa& window = AddFixedWindow(*Order);
    Order->FValoriGlobale->Append();
    // The code begins with a digit and so cannot be the name of a variable.
    PostValues(*Order->FValoriGlobale, {{u"Cod"_s, u"1a"_s}, {u"Valoare"_s, 1}}); // left out, no fault
    // A text without PretTamplarie is still evaluated. Pret keeps its value and the gap is told in
    // the tree, not in the log of the engine.
    window.SetAdausuri(u"Pret = 1"_s);
    Markups.Calculeaza(window);
    EXPECT_EQ(window.ValVariabilaAdausuri(u"Pret"_s), 1);
    EXPECT_EQ(Messages(), u"Formarea prețului nu conține variabila \"PretTamplarie\"!"_s);

    window.SetAdausuri(u"PretTamplarie = 1 +"_s);
    Markups.Calculeaza(window);
    // A failed evaluation also clears the variables of the run before, so the earlier Pret cannot
    // pass for a current value. The error goes to the engine's log, whose single entry shows that
    // the first text logged nothing.
    EXPECT_TRUE(window.VariabileAdausuri().empty());
    EXPECT_EQ(Engine->Log, QStringList{u"Eroare în formarea prețului:  Expresie eronată: 1 +"_s});
}

TEST_F(PriceFormation, AZeroDivisorIsAnErrorOfThePositionButNotOfTheAccessoryList) {
    // For the accessory list both divisors are 0: it has no number of pieces, and no discount is
    // set. It gets 0 and no message.
    Order->SetAdausuri(u"PeBucata = Transport / NrBuc; PretTamplarie = 7 / NV_Rabat"_s);
    EXPECT_EQ(Value(*Order->FAccesorii, u"PeBucata"_s), 0);
    EXPECT_EQ(Messages(), QString());

    TFereastraUsa& window = AddFixedWindow(*Order);
    // With the same text on a window, PeBucata can be calculated, and the error reported is that
    // of 7 / NV_Rabat.
    window.SetAdausuri(Order->Adausuri());
    TStringTree errors, warnings;
    // The calculation returns true although a position failed. The failure shows in the error
    // tree, in the price of 0 and in swReConsum(), which still asks for a new calculation.
    EXPECT_TRUE(TConsum(&errors, &warnings, {}, Engine.get()).CalculatieConsum(*Order, 1, false));
    // value(1) gives an empty string when there is no second line, so a missing message fails the
    // comparison instead of reading past the end.
    EXPECT_EQ(errors.Lines().value(1).simplified(), u"Eroare în formarea prețului: Expresie eronată: 7 / 0"_s);
    EXPECT_EQ(window.PretFaraTVA(), 0);
    EXPECT_TRUE(window.swReConsum());
}

TEST_F(PriceFormation, SaysThatInstallationIsInNoPrice) {
    const QString message =
        u"Formarea prețului nu conține variabila \"PretMontaj\": montajul nu este inclus în preț!"_s;
    // The message is due when installation is ordered and no text accounts for it. Using
    // ManoperaMontaj silences it, and so does a PretMontaj in the installation text, even one of
    // 0. A variable of the user's own, such as FaraMontaj, does not count merely because its name
    // contains "Montaj".
    const struct {
        QString Installation, Markups, OfInstallation;
        bool Told;
    } cases[] = {{u"Cu montaj"_s, u"PretTamplarie = Profile"_s, {}, true},
                 {u"Fara montaj"_s, u"PretTamplarie = Profile"_s, {}, false},
                 {u"Cu montaj"_s, u"PretTamplarie = Profile + ManoperaMontaj"_s, {}, false},
                 {u"Cu montaj"_s, u"FaraMontaj = Profile; PretTamplarie = FaraMontaj"_s, {}, true},
                 {u"Cu montaj"_s, u"PretTamplarie = Profile"_s, u"PretMontaj = 0"_s, false}};
    // Runs the whole consumption calculation with new trees, so no message is left from the case
    // before. The engine comes from the order, which lets the second part use another plant.
    const auto told = [&](TComandaCFU& order) {
        TStringTree errors, warnings;
        TConsum(&errors, &warnings, {}, order.FNVEng).CalculatieConsum(order, 1, false);
        return errors.Lines().join(u'|').contains(message);
    };
    AddFixedWindow(*Order);
    for (const auto& c : cases) {
        Order->SetTipMontaj(c.Installation);
        Order->SetAdausuri(c.Markups);
        Order->SetAdausuriMontaj(c.OfInstallation);
        EXPECT_EQ(told(*Order), c.Told) << &c - cases;
    }

    const TTestPlant older; // from before there were markups of installation
    // The rows are changed before the engine is created on this plant, so it starts with the
    // altered texts. The order has installation and a price without it, much like the first case
    // above, but must not be told.
    ChangeAllRows(older, u"AdausuriMontaj.cds"_s, {{u"Adausuri"_s, u""_s}});
    const TTestEngine engine(older);
    const auto order = NewOrder(*engine);
    AddFixedWindow(*order);
    order->SetTipMontaj(u"Cu montaj"_s);
    order->SetAdausuri(u"PretTamplarie = Profile + 50"_s);
    EXPECT_FALSE(told(*order));
}

TEST_F(PriceFormation, PricesAnAccessoryByItsCode) {
    TAccesoriu accessory;
    // The two codes start out equal. Below just the price formation code changes, which shows that
    // the message names both: "RUL" for the accessory and "X" for the code sought.
    accessory.CodOrig = accessory.CodFormarePret = u"RUL"_s;
    accessory.UM = u"buc"_s;
    accessory.Cantitate = 4;
    Order->Stocat().FValutaBaza = u"EUR"_s;
    // The 50 is in RON and the order is in EUR, so at 5 RON to 1 EUR Accesorii becomes 10. The 7
    // and the 3 come back as NV_ProcentMontaj and NV_Pierdere.
    Markups.CalculeazaPerAcc(accessory, {{u"Accesorii"_s, 50}}, *Order, 7, 3, 200);
    for (const auto& [name, value] : {std::pair(u"PretTamplarie"_s, 220),
                                      {u"Accesorii"_s, 10}, // 5 RON are 1 EUR
                                      {u"NV_ProcentMontaj"_s, 7},
                                      {u"NV_Pierdere"_s, 3},
                                      {u"NV_NrBuc"_s, 4}})
        EXPECT_EQ(ValoareVariabila(accessory.VariabileAdausuri, name), value) << name.toStdString();

    accessory.CodFormarePret = u"X"_s;
    Markups.CalculeazaPerAcc(accessory, {}, *Order, 0, 0, 200);
    // An unknown code leaves no variables, not even those of the successful calculation before it.
    EXPECT_TRUE(accessory.VariabileAdausuri.empty());
    EXPECT_EQ(Messages(), u"Cod accesoriu \"RUL\": nu există set de adaosuri \"Standard\", cod formare preț \"X\""_s);
}

} // namespace
