// The rules of single elements that the sample orders do not reach, each on one small window.
#include "KSComponents/data/FunctiiCDS.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "tests/design/consumption/ConsumptionBench.h"
#include "tests/design/support/ShapedWindow.h"

#include <numbers>

namespace {

using Elements = TConsumptionBench;
// The filter that picks the catalogue row changed by the glass tests. Each test changes the tables
// of its own engine, so nothing carries over to the next one.
const QString Clear = u"Denumire='24 Clar'"_s;

// One pane goes through three ways of pricing, each switched on over the one before, so the rows
// must be changed in this order. The expected strings join the named fields with bars, in the
// order of the field list.
TEST_F(Elements, GlassIsPricedByAreaPieceOrScript) {
    TFereastraUsa& window = AddFixedWindow(*Order, 596, 496, 2); // glass of 500 x 400
    const QString fields = u"Denumire UM Cantitate ProcentPierdere PretCuTaxe Gramaj"_s;
    // The price in euros is stored with its currency, and the row is expected in lei: 100 x 5 =
    // 500. The minimum of 0.5 m2 is what raises the pane of 0.2 m2, and it enters the row as a
    // loss percentage: 0.5 / 0.2 is 150 % more. With the catalogue's 5 % that gives 2 x 0.2 x 2.55
    // = 1.02.
    Change(Tab.cdsTipuriUmplutura, Clear,
           {{u"Cod_Mag"_s, u"G"_s},
            {u"SwPretLaMP"_s, u"X"_s},
            {u"Pret"_s, 100},
            {u"Valuta"_s, u"EUR"_s},
            {u"SuprafataMinima"_s, 0.5},
            {u"ProcentPierdere"_s, 5}});
    EXPECT_EQ(Run(), u""_s);
    EXPECT_EQ(RowOf(u"G"_s, fields), u"24 Clar|mp|1.02|155|500|20000"_s); // 0.2 m2 and 150 % + 5 %
    // A pane with a price of its own replaces its layers, so no sheet of F4 may be charged beside
    // it.
    EXPECT_EQ(Of(u"F4"_s), 0);
    // Euros for one window: 0.2 x 2.55 x 100 = 51, without the factor for the two pieces.
    EXPECT_NEAR(window.OchiRadacina()->FPretUnitarDinConsum, 51, 1e-9);
    EXPECT_EQ(window.OchiRadacina()->FGrosimeTermopanDinConsum, 4 + 16 + 4);

    // The minimum area and the loss are still in the row, yet a price by the piece ignores both:
    // two panes at 500.
    Change(Tab.cdsTipuriUmplutura, Clear, {{u"ArePretLaBuc"_s, u"X"_s}});
    Run();
    EXPECT_EQ(RowOf(u"G"_s, u"UM Cantitate PretCuTaxe"_s), u"buc|2|500"_s);

    // The layers cost 2 x 0.2 x 5 + 1 = 3 EUR = 15 lei; the script adds a tenth, and 0.1 m2 of F4 at 5.
    Change(Tab.cdsTipuriUmplutura, Clear,
           {{u"CodScriptPret"_s, u"SP1"_s}, {u"UMScript"_s, u"buc"_s}, {u"swConsum"_s, u"X"_s}});
    // Traced for one pane: 15 lei, a tenth of it is 1.5, and 0.1 x 5 adds 0.5, which makes 17. The
    // weight is now that of a piece, 0.2 x 20000 = 4000, where the row by area had the weight of a
    // square metre.
    EXPECT_EQ(Run(), u""_s);
    EXPECT_EQ(RowOf(u"G"_s, fields), u"24 Clar (500x400)|buc|2|0|17|4000"_s);
    // With swConsum set, the layers are still listed for the stock but kept out of the price: 2
    // windows x 2 sheets x 0.2 m2 = 0.8. The 0.1 m2 that the script asks for is not among them.
    EXPECT_NEAR(Sum(*Order->FConsum, u"Categorie='Geam_NotInPrice' AND CodSimplu='F4'"_s), 0.8, 1e-9);
}

// A level bar leaves an arched pane above and a rectangular one below, both with the same glass.
// The surcharges may touch the upper one alone, so the expected sum mixes both prices.
TEST_F(Elements, ShapedGlassPaysItsSurchargesInARowOfItsOwn) {
    TFereastraUsa& arched = AddArchedWindow(*Order, 1000, 1400, 200);
    Divide(arched, 500, 700, false, 600);
    Change(Tab.cdsTipuriUmplutura, Clear,
           {{u"Cod_Mag"_s, u"G"_s},
            {u"SwPretLaMP"_s, u"X"_s},
            {u"Pret"_s, 100},
            {u"Valuta"_s, u"RON"_s},
            {u"AdausProcentFormaNereg"_s, 20},
            {u"AdausFixFormaNereg"_s, 10}});
    Run();
    // The bar's position is read back from the model, in mm, since both expected heights depend on
    // it.
    const double axis = arched.BandouriSort()[0].PImpLat->Y1 / 1000;
    // Both panes are 1 - 2 x 0.048 = 0.904 wide. The upper one is charged as the full rectangle
    // around its arch, and each height loses 0.048 at the frame and 0.022 at the bar.
    const double above = 0.904 * (axis - 0.048 - 0.022), below = 0.904 * (1.4 - axis - 0.022 - 0.048);
    // The upper area pays 100 + 20 % = 120 a square metre and then the fixed 10 once; the lower
    // area pays the plain 100.
    EXPECT_NEAR(Sum(*arched.FcdsPretPerCat, u"Categorie='Geam'"_s, u"PretCuTaxe"_s), above * 120 + 10 + below * 100,
                1e-6);
}

// Emptying the profile type of D16 makes the calculation take it by the perimeter of the glass.
// The expected length is 2 x (0.912 + 1.312) = 4.448 m, with no loss on top, unlike the profiles.
TEST_F(Elements, ALayerByThePerimeterIsInMetres) {
    AddFixedWindow(*Order, 1000, 1400);
    Change(Tab.cdsUmpluturi, u"Cod_Mag='D16'"_s, {{u"Tip_Profil"_s, QVariant()}});
    Run();
    EXPECT_NEAR(Of(u"D16"_s), 2 * (0.912 + 1.312), 1e-9);
}

// The expected lengths start from the perimeter 4.448 of the 912 x 1312 field, and what lies
// further in is subtracted step by step. Q62 is shortened by the additional profiles, Q61 also by
// the beads.
TEST_F(Elements, BeadsShortenWhatLiesInsideThem) {
    AddFixedWindow(*Order, 1000, 1400);                                        // sides of 912 and 1312
    Change(Tab.cdsSipciSiGarnituri, {}, {{u"ProfilSuplimentar"_s, u"L60"_s}}); // 20 wide
    EXPECT_EQ(Run(), u""_s);
    // A profile 20 wide on each side takes 20 from both ends of the four lengths within it, so 4 x
    // 40 mm: 4.448 - 0.160 = 4.288.
    EXPECT_NEAR(Of(u"Q62"_s), Lossy * (4.448 - 4 * 0.040), 1e-9);

    // With square cuts only the two upright beads get shorter, each by 20 at both ends, hence the
    // further 2 x 40 mm in the expected value.
    Settings.Write_BaghetaLa90(u"Sigma 60"_s, true); // the upright beads fit between the others, 20 wide
    Run();
    EXPECT_NEAR(Of(u"Q61"_s), Lossy * (4.448 - 4 * 0.040 - 2 * 0.040), 1e-9);

    // The additional profiles leave a corner that is cut off no length, and the beads beside it meet.
    Order = NewOrder(*Engine);
    // The cut corner is 35 x 35. The expected length is the same as for the full rectangle above,
    // so the small side must neither add a length nor take one away. The square cut set earlier is
    // still in force.
    AddShapedWindow(*Order, {{0, 0}, {965, 0}, {1000, 35}, {1000, 1400}, {0, 1400}});
    Run();
    EXPECT_NEAR(Of(u"Q61"_s), Lossy * (4.448 - 4 * 0.040 - 2 * 0.040), 1e-9);
}

// Sides of a second kind have beads and additional profiles of other widths.
TEST_F(Elements, BeadsAndTheirGasketsAddUpToTheCuttingList) {
    // From here to the clearing of the T60 texts the catalogue gets two kinds of sides. Kind one
    // has bead G64 with L60, kind two has bead G68 with A60. Both name Q61 as a gasket, so Q61
    // must come out as the sum of the two beads.
    Change(Tab.cdsSipciSiGarnituri, {}, {{u"ProfilSuplimentar"_s, u"L60"_s}}); // 20 wide, as G64 is
    AddRows(Tab.cdsSipciSiGarnituri,
            u"CategorieCuloareProfil TipSG Grosime Bagheta ProfilSuplimentar Garnitura GarnituraSipca"_s.split(u' '),
            {u"Alb|Second|24|G68|A60|Q61|Q62"_s}); // 12 and 30 wide
    // This change reaches both kinds, as it runs after the second row was added: I60 is the outer
    // additional profile everywhere.
    Change(Tab.cdsSipciSiGarnituri, {}, {{u"ProfilSuplimentarExt"_s, u"I60"_s}});
    Change(Tab.cdsCulori, u"Culoare='Alb'"_s, {{u"CuloareExt"_s, u"Alb"_s}});
    Change(Tab.cdsProfile, u"Cod_Mag='G68'"_s, {{u"C_Total"_s, 12}});
    // The R variant of the frame profile asks for the second kind. A case turns a side over to it
    // further down by setting that variant on the side.
    Change(Tab.cdsProfile, u"Cod_Mag='T60' AND Varianta='R'"_s, {{u"TipSG"_s, u"Second"_s}});
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"Functii"_s, QVariant()}});

    constexpr int None = -1;
    // Each case is an outline, the sides of the second kind and, if there is one, the side without
    // a bead. Sides are numbered from 0 in the order of the corners, so side 0 runs from the first
    // corner to the second. A corner with four values starts an arch, as in the last case; the
    // case before it has an inward corner at 600, 800.
    const struct {
        std::vector<TTestCorner> Outline;
        std::set<int> Second;
        int FalseMullion = None; // that side has no bead
    } cases[] = {
        {{{0, 0}, {1000, 0}, {1000, 1400}, {0, 1400}}, {0, 2}},
        {{{0, 0}, {1000, 0}, {1000, 1400}, {0, 1400}}, {0}, 1},
        {{{0, 0}, {600, 0}, {1000, 230}, {1000, 1400}, {0, 1400}}, {1}}, // corners of 150 and 120 degrees
        {{{0, 0}, {770, 0}, {1000, 400}, {1000, 1400}, {0, 1400}}, {1}},
        {{{0, 0}, {965, 0}, {1000, 35}, {1000, 1400}, {0, 1400}}, {3}}, // no room for a bead in the cut corner
        {{{0, 0}, {1000, 0}, {1000, 800}, {600, 800}, {600, 1500}, {0, 1500}}, {2, 4}},
        {{{0, 300, 300, 1}, {1000, 300}, {1000, 1500}, {0, 1500}}, {0}},
    };
    // Cut square are: nothing, the beads, the additional profiles too, these with the level ones short.
    for (const auto& c : cases)
        for (const int square : {0, 1, 2, 3}) {
            // A failure is told by one number: the tens are the index of the case, the last digit
            // is the way of cutting. 32 means the fourth outline with beads and additional
            // profiles cut square.
            SCOPED_TRACE((&c - cases) * 10 + square);
            // All three settings are written in every turn, also when false, because they live in
            // the engine and would otherwise stay as the previous turn left them.
            Settings.Write_BaghetaLa90(u"Sigma 60"_s, square > 0);
            Settings.Write_BaghetaLa90PrSup(u"Sigma 60"_s, square > 1);
            Settings.Write_BaghetaLa90PrSup_OrizScurte(u"Sigma 60"_s, square > 2);
            Order = NewOrder(*Engine);
            TFereastraUsa& window = AddShapedWindow(*Order, c.Outline);
            // The profiles are changed directly on the sides, after the window has been built with
            // its usual ones. The shape of the opening therefore has to be derived again before
            // the run, which the call to Reface_FormaNCote does.
            for (const int side : c.Second) window.FFormaNereg->LaturaDupaNr(side)->FProfil.Varianta = u"R"_s;
            if (c.FalseMullion != None)
                window.FFormaNereg->LaturaDupaNr(c.FalseMullion)->FProfil.TipProfilConsDeb = u"Stulp"_s;
            window.OchiRadacina()->Reface_FormaNCote();
            Run();
            std::map<QString, double> cut, pieces;
            // The figures of the cutting list are kept by code, lengths turned from mm into
            // metres. They are the yardstick for the second calculation below.
            for (const QString& code : {u"G64"_s, u"G68"_s, u"L60"_s, u"A60"_s, u"I60"_s}) {
                const QString rows = u"CodP='%1'"_s.arg(code);
                cut[code] = Sum(*Order->FcdsDimDebGen, rows, u"LungP"_s) / 1000;
                pieces[code] = Sum(*Order->FcdsDimDebGen, rows, u"NrBucati"_s);
            }
            // A false mullion has no bead, so the sum of gasket and beads is not compared there.
            // Elsewhere Q61 must be as long as both kinds of beads together, plus the loss, to a
            // tenth of a millimetre.
            if (c.FalseMullion == None) {
                EXPECT_NEAR(Of(u"Q61"_s), Lossy * (cut[u"G64"_s] + cut[u"G68"_s]), 1e-4);
            }

            // The same order is now calculated without the cutting list, measuring on the window.
            // The two ways have separate arithmetic for the corners and must agree on length and
            // number of pieces for each code, or a price would depend on which way was taken.
            TConsum measured(&Errors, &Warnings, {}, Engine.get());
            measured.CalculareConsumPtOPozitieFaraDimDebGen = true;
            // This calculator is called directly and not through Run, so the order has to be
            // marked for a full calculation here, or the results of the first run could simply
            // stand.
            Order->SetswReConsum(true);
            measured.CalculatieConsum(*Order, 1, false);
            for (const auto& [code, length] : cut) {
                EXPECT_NEAR(Of(code), Lossy * length, 1e-4) << qUtf8Printable(code);
                EXPECT_EQ(Of(code, u"NrBuc"_s), pieces[code]) << qUtf8Printable(code);
            }
        }
}

// The bar slopes, from 500, 300 to 900, 450, so the beads at the arch are unequal. The expected
// value comes from the cutting list, not from a formula: the test holds the two together and does
// not fix the length itself.
TEST_F(Elements, TheTwoBeadsOfAnArchUnderABarHaveTheirOwnLengths) {
    TFereastraUsa& window = AddShapedWindow(*Order, {{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}});
    DivideAlong(window, {500, 300}, {900, 450});
    EXPECT_EQ(Run(), u""_s);
    EXPECT_NEAR(Of(u"G64"_s), Lossy * Sum(*Order->FcdsDimDebGen, u"CodP='G64'"_s, u"LungPTotal"_s) / 1000, 1e-9);
}

// The setting starts as true: the missing type is reported, but a bead of another type is charged
// all the same, so that the price is not short of it. Once it is false, the bead is left out.
TEST_F(Elements, BeadsOfAnotherTypeServeOnlyWhenTheSettingSaysSo) {
    AddFixedWindow(*Order).SetTipSGTocImplicita(u"Rotund"_s);
    EXPECT_HAS(Run(),
               u"T60: Nu Există Șipci și Garnituri tip \"Rotund\", grosime geam 24mm, categorie culoare \"Alb\""_s);
    EXPECT_GT(Of(u"G64"_s), 0);
    Settings.AdaugaBGChiarDacaSuntNecorespunzatoare = false;
    Run();
    EXPECT_EQ(Of(u"G64"_s), 0);
}

// The lengths are checked against geometry worked out by hand, because this mode has no cutting
// list to compare with. Two positions are used, and the filters on Pozitie keep their T60 apart.
TEST_F(Elements, WithoutACuttingListProfilesAreMeasuredOnTheWindow) {
    AddArchedWithMullion(*Order); // 1200 x 1600, radius 750
    AddDoor(*Order).FFormaNereg->LaturaSus()->FProfil.C_BuzaBaza = 5;
    // An allowance of 50 for a mullion that ends on an arch; it appears in the expected length of
    // B60 once, for the upper end.
    Settings.SetariDiverse_edtAdausLaBandouPeBolta = 50;
    TConsum calculator(&Errors, &Warnings, {}, Engine.get());
    calculator.CalculareConsumPtOPozitieFaraDimDebGen = true;
    calculator.CalculatieConsum(*Order, 1, false);

    // Every side takes 2 x 3 for welds, an arch 2 x 300 for bending.
    const auto mm = [&](const QString& rows) { return Sum(*Order->FConsum, rows) / Lossy * 1000; };
    // The arch spans 1200 with radius 750: half the angle is asin(600 / 750) and the arc 2 x 750 x
    // asin(0.8), about 1391. Its rise is 750 - 450 = 300, which leaves legs of 1300. Bending adds
    // 600, and the four sides take 6 each for welds.
    EXPECT_NEAR(mm(u"Pozitie=1 AND Cod_Mag='T60'"_s), 1500 * std::asin(0.8) + 600 + 2 * 1300 + 1200 + 4 * 6, 1e-6);
    EXPECT_NEAR(mm(u"Cod_Mag='B60'"_s), 1600 - 2 * 44 - 2 * 5 + 50, 1e-6); // its fastenings take 5 each
    // The lip of 5 set on the top side lengthens it at both ends, to 1010. The door has three
    // sides of T60, so three weld allowances; its lower side is the P60 checked next.
    EXPECT_NEAR(mm(u"Pozitie=2 AND Cod_Mag='T60'"_s), 1000 + 2 * 5 + 2 * 2100 + 3 * 6, 1e-6);
    EXPECT_NEAR(mm(u"Cod_Mag='P60'"_s), 1000 - 2 * 20 + 6, 1e-6);
}

// Cutting may join sides into one piece or split one side into several. In both cases the charge
// must remain the sum of the single sides with their own allowances.
TEST_F(Elements, SidesThatAreNotCutAsOnePieceEachAreChargedByTheirOwnLength) {
    AddArchedWindow(*Order, 1200, 1600, 600).SetBoltaCuplataCuProfileleAlaturate(true); // bent with its legs
    Run();
    // The arch is a half circle of radius 0.6: 0.6 x pi long, plus 0.6 for bending. The legs are
    // 1.6 - 0.6 = 1 each and the bottom is 1.2. All four weld allowances count although arch and
    // legs are bent as one.
    EXPECT_NEAR(Of(u"T60"_s), Lossy * (0.6 * std::numbers::pi + 0.6 + 2 * 1 + 1.2 + 4 * 0.006), 1e-6);

    Order = NewOrder(*Engine);
    AddFixedWindow(*Order, 1000, 1400);
    // Bars of 1.2 m hold the sides of 1.006 but not those of 1.406, which must be split. The
    // second bar length is emptied so that no other length can take them whole.
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s,
           {{u"LungBara"_s, 1.2}, {u"LungBara2"_s, QVariant()}, {u"ImpartPrInDebLaBara"_s, u"X"_s}});
    Run();
    EXPECT_TRUE(Order->FcdsDimDebGen->Locate(u"NrBucImpInDeb"_s, 2));
    // 4.824 is 2 x (1 + 1.4) + 4 x 0.006: the split adds no further weld allowance.
    EXPECT_NEAR(Of(u"T60"_s), Lossy * 4.824, 1e-9);
}

// The add-on belongs to the panel and not to one of its windows, so its length must follow the sum
// of the members' widths. This is checked after a full run, after a run of what is due, and
// without the cutting list.
TEST_F(Elements, AnAddOnOfAPanelIsAsLongAsThePanelForAllItsPieces) {
    TPanou& panel = AddPanelOfTwo(*Order);
    panel.SetNrBucati(3);
    TLatura& top = *panel.FFormaNereg->FLatura;
    auto addOn = std::make_unique<TProfilSupLatura>(*panel.FVarNV, &panel, 0, TTipProfilSupLatura::Profil, false);
    TProfil& profile = addOn->FProfil;
    // The copy from a member's frame supplies what a profile needs besides its code, such as its
    // colour. The code and the types are replaced afterwards; in the other order the copy would
    // overwrite them.
    profile = *panel.FereastraUsa(0)->PProfilToc();
    profile.Cod = u"A60"_s;
    profile.TipProfil = profile.TipProfilConsDeb = u"AdausToc"_s;
    // The side's list takes ownership and addOn is empty from here on. The panel's additional
    // profiles are recalculated after this, since the list has changed.
    top.FProfileSupLatura->Add(std::move(addOn), true);
    panel.FPrSup->Recalculeaza();
    // The filter picks the rows booked on the panel itself. The figure is for the three panels
    // with loss: 3 x 1.8 x 1.05 = 5.67 for the first call.
    const auto expectCharged = [&](double metres) {
        EXPECT_NEAR(Sum(*Order->FConsumElement, u"SubPozitie='S001' AND PozitieFerUsa=1000"_s), 3 * metres * Lossy,
                    1e-9);
    };
    EXPECT_EQ(Run(), u""_s);
    expectCharged(1.8);

    // Nothing asks for the panel's size after its members change.
    const int member = panel.FereastraUsa(0)->Pozitie();
    panel.SetTotalWidthFerUsaPoz(member, 1100);
    // The order is deliberately not marked for a full calculation: the change of width alone must
    // make the panel due. One member goes from 900 to 1100, so 1800 becomes 2000.
    EXPECT_EQ(RunWhatIsDue(), u""_s);
    expectCharged(2);
    ASSERT_TRUE(Order->FcdsDimDebGen->Locate(u"CodP"_s, u"A60"_s));
    EXPECT_EQ(Row(*Order->FcdsDimDebGen, u"LungP NrBucati"_s), u"2000|3"_s);
    panel.SetTotalWidthFerUsaPoz(member, 1200);
    TConsum single(&Errors, &Warnings, {}, Engine.get());
    single.CalculareConsumPtOPozitieFaraDimDebGen = true;
    single.CalculatieConsum(*Order, 1, false);
    expectCharged(2.1);
}

// Paint is charged by surface: length with loss times the painted perimeter. For two windows that
// is 2 x 4.824 x 1.05 x 0.3, about 3.04 m2, and 0.2 of K63 on each square metre gives about 0.61.
TEST_F(Elements, PaintFollowsTheProfileAndPlaceholdersCostNothing) {
    AddFixedWindow(*Order, 1000, 1400, 2);
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s,
           {{u"PerimetruVopsire"_s, 0.3}, {u"CodVopsire"_s, u"K63"_s}, {u"CantitateVopsire"_s, 0.2}});
    Run();
    const double painted = 2 * 4.824 * Lossy * 0.3;
    EXPECT_NEAR(Of(u"K63"_s), painted * 0.2, 1e-9);
    // The painted surface is noted on the profile's row and on the paint's row, and both must show
    // the same figure.
    for (const QString& code : {u"T60"_s, u"K63"_s}) EXPECT_NEAR(Of(code, u"SuprafataVopsire"_s), painted, 1e-9);

    // One side is turned into a placeholder with an ID that the catalogue lacks. The run must name
    // the ID and go on with the other sides.
    Order->FerestreUsi(0)->FFormaNereg->FLatura->FProfil.TipProfilConsDeb = u"TipBandou"_s;
    Order->FerestreUsi(0)->FFormaNereg->FLatura->FProfil.IDUnicProfil = 1000000;
    EXPECT_HAS(Run(), u"IDUnicProfil = 1000000"_s);
    // Without one side of 1.006 a window has 3.818 m left. The bound of 3.9 lies just above, so
    // the test fails if the placeholder is still painted.
    EXPECT_LT(Of(u"K63"_s), 2 * 3.9 * Lossy * 0.3 * 0.2);
}

// Applied bars lie on both faces of the glass, hence the second factor 2 beside the two windows.
// Two level bars of 0.872 and one upright of 1.272 make 3.016 m for a face, so 12.064 m in all.
TEST_F(Elements, GlazingBarsByLengthByFieldAndWithTheirPieces) {
    TOchi& pane = *AddFixedWindow(*Order, 1000, 1400, 2).OchiRadacina(); // 872 x 1272 can be seen
    pane.AddSprosuri(u"SA1"_s, {}, u"SA1"_s, {}, tsAPLICAT);
    TSprosuri& bars = *pane.FSprosuri;
    bars.FC_Total = 12.5;
    bars.FCuloareInt = bars.FCuloareExt = {u"Alb"_s, {}, u"Alb"_s, {}, {}, 0, {}};
    bars.CalculeazaInt1Int2();
    for (double y : {500, 900}) bars.AddSpros(y, true);
    bars.AddSpros(500, false);
    const double face = 2 * 0.872 + 1.272;
    EXPECT_EQ(Run(), u""_s);
    EXPECT_NEAR(Of(u"SA1"_s), 2 * 2 * face, 1e-9);
    EXPECT_NEAR(Sum(*Order->FConsumElement, u"SubPozitie='F000T001S'"_s), 2 * 2 * face, 1e-9);

    // Only the outer colour changes, so half of the length moves to the other colour: two windows,
    // one face each.
    bars.FCuloareExt = {u"Maro"_s, u"08"_s, u"Color"_s, {}, {}, 0, {}};
    Run();
    EXPECT_NEAR(Sum(*Order->FConsum, u"CodSimplu='SA1' AND Culoare='Maro'"_s), 2 * face, 1e-9);

    // Now the fields are counted and not the metres. Two level bars and one upright divide the
    // pane into 3 x 2 = 6 fields.
    Change(Tab.cdsSprAplPr, {}, {{u"TipCalcul"_s, 2}, {u"CodSprVertical"_s, u"SA1"_s}});
    Run();
    EXPECT_EQ(Of(u"SA1"_s), 2 * 2 * 6); // pieces, faces, fields
}

// Inner bars are one profile for both faces. With the two-colour setting on there is one row with
// both names and joined codes; with it off, the inner colour alone decides the row and its price.
TEST_F(Elements, InnerBarsOfTwoColoursTakeTheDearerOneAndTheirJoints) {
    TOchi& pane = *AddFixedWindow(*Order, 1000, 1400, 2).OchiRadacina();
    pane.AddSprosuri(u"SI1"_s, {}, u"SI1"_s, {}, tsINTERIOR);
    TSprosuri& bars = *pane.FSprosuri;
    bars.FC_Total = 9;
    bars.FCuloare = {u"Alb"_s, u"01"_s, u"Alb"_s, {}, {}, 0, {}};
    bars.FCuloareExt = {u"Maro"_s, u"08"_s, u"Color"_s, {}, {}, 0, {}};
    bars.CalculeazaInt1Int2();
    for (double y : {500, 900}) bars.AddSpros(y, true);
    bars.AddSpros(500, false);

    TDataSet& articles = Tab.cdsSprIntPr;
    // The text in Functii ties each kind of joint to an article. The price 3 goes to all rows
    // first and the dearer colour is set over it. The joint articles are added last, or they would
    // take on this price and text too.
    Change(articles, {}, {{u"Pret"_s, 3}, {u"Functii"_s, u"CruceSp(CRU)\nCapatSp(CAP)\nTeuSp(TEU)"_s}});
    Change(articles, u"CategorieCuloare='Color'"_s, {{u"Pret"_s, 5}, {u"PretML"_s, 6}});
    AddRows(articles, u"Cod_Mag CategorieCuloare Denumire UM Pret Valuta ProcentPierdere CategorieConsum"_s.split(u' '),
            {u"CRU|Alb|Cruce|buc|1|EUR|10|Geam"_s, u"CAP||Capat|buc|0.2|EUR||Geam"_s});
    const QString rows = u"SubPozitie='F000T001S' AND CodSimplu="_s;
    const auto sum = [&](const QString& filter, const QString& field = u"Cantitate"_s) {
        return Sum(*Order->FConsumElement, rows + filter, field);
    };

    Settings.SprosuriInterioareBicolore = true;
    EXPECT_EQ(Run(), u""_s);
    // The dearer colour category wins, with its price by the metre: 6 euros and not the 5 beside
    // it.
    EXPECT_EQ(sum(u"'SI1' AND Culoare='Alb;Maro' AND CodCuloare='0108'"_s, u"PretCuTaxe"_s), 6 * Euro);
    EXPECT_EQ(sum(u"'CRU'"_s), 0); // the price by the metre includes them

    Settings.SprosuriInterioareBicolore = false;
    Change(articles, u"Cod_Mag='SI1'"_s, {{u"TipCalcul"_s, 0}});
    // TEU has no row in the catalogue. The bars cross but do not end on one another, so the
    // missing article must not be reported.
    EXPECT_EQ(Run(), u""_s); // no T piece is needed, so none is missed
    EXPECT_EQ(sum(u"'SI1' AND Culoare='Alb'"_s, u"PretCuTaxe"_s), 3 * Euro);
    // One upright crosses two level bars: 2 crossings in each of 2 windows, with the 10 % loss on
    // top, make 4.4.
    EXPECT_NEAR(sum(u"'CRU' AND Culoare='Alb'"_s), 2 * 2 * 1.1, 1e-9);
    // Three bars have 6 ends, in two windows 12. The article has no colour category, so its row is
    // expected without a colour.
    EXPECT_EQ(sum(u"'CAP' AND Culoare=''"_s), 2 * 6);
}

TEST_F(Elements, AProfileWithAListOfSteelsAndASteelRuleGetsBoth) {
    PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBD); // 928 x 1328, steels of 926 and 1326
    // The frame's texts are emptied so that its own steel cannot mix with that of the sash in the
    // sums below.
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"Functii"_s, QVariant()}});
    Change(Tab.cdsProfile, u"Cod_Mag='C60'"_s, {{u"Functii"_s, u"OtelCcv(R61, R62)"_s}});
    EXPECT_EQ(Run(), u""_s);
    // The list gives R61 to all four sides: 2 x 0.926 + 2 x 1.326. The rule adds a second set,
    // with R62 in one upright: R61 then gains 2 x 0.926 + 1.326, and R62 gets the remaining 1.326.
    EXPECT_NEAR(Of(u"R61"_s), Lossy * (4 * 0.926 + 3 * 1.326), 1e-9);
    EXPECT_NEAR(Of(u"R62"_s), Lossy * 1.326, 1e-9);
}

TEST_F(Elements, TheFrameOfAnOutwardSashIsTurnedInsideOut) {
    Order->SetCuloare({u"Alb/Maro"_s});
    PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBD).OchiRadacina()->SetDeschidereInterior(false);
    // Optimising for whole bars makes the expected quantity a round 6 m, where the plain length
    // with loss would be 4.824 x 1.05 = 5.065.
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"OptiPtConsum"_s, u"B"_s}});
    Run(); // complains of the hardware, which is made for inward sashes
    // A whole bar shows that the cutting list has the same colour.
    EXPECT_EQ(RowOf(u"T60.81"_s, u"Culoare Cantitate"_s), u"Maro/Alb|6"_s);
    // The sash keeps the colour of the order; only the frame is turned.
    EXPECT_EQ(RowOf(u"C60.18"_s, u"Culoare"_s), u"Alb/Maro"_s);

    // The colour may name its own reverse, which then replaces the swapped pair. A name that is
    // not in the catalogue has to be reported.
    Change(Tab.cdsCulori, u"Culoare='Alb/Maro'"_s, {{u"CuloareInversaIntExt"_s, u"Gri"_s}});
    EXPECT_HAS(Run(), u"Nu există culoarea \"Gri\"!"_s);
}

// Three articles that a sash brings along are set up in one window, each with its own code, so
// that one run can check all of them.
TEST_F(Elements, ADripOuterBeadProfileAndTheGasketsThatASashDemands) {
    TRama& sash = *PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBD).OchiRadacina()->FRama;
    sash.FProfilLacrimar.Cod = u"L60"_s;
    sash.FProfilLacrimar.CulBaza = sash.PProfilSus()->CulBaza;
    // White gets brown on its outer face, so the outer additional profile must be taken in brown:
    // that is why the stock code below ends in 08.
    Change(Tab.cdsCulori, u"Culoare='Alb'"_s, {{u"CuloareExt"_s, u"Maro"_s}});
    Change(Tab.cdsSipciSiGarnituri, {}, {{u"ProfilSuplimentarExt"_s, u"A60"_s}});
    Change(Tab.cdsProfile, u"Cod_Mag='C60'"_s, {{u"TipGBataie"_s, u"Trei"_s}});
    AddRows(Tab.cdsTipGarnituri, {u"TipGarnituri"_s, u"GarnituraMij"_s}, {u"Trei|I69"_s});
    EXPECT_EQ(Run(), u""_s);
    EXPECT_NEAR(Of(u"L60"_s), Lossy * (1 - 2 * 0.064), 1e-9);
    // The sash of 928 x 1328 has its edge at 76, from where the mitred profile reaches 30 further at each end.
    EXPECT_NEAR(Sum(*Order->FConsum, u"Cod_Mag='A60.08'"_s), Lossy * 2 * (0.836 + 1.236), 1e-9);
    // The sash profile asks for the gasket type, and the row added above supplies its middle
    // gasket. It runs round the frame's line at 44: 1 - 2 x 0.044 = 0.912 and 1.4 - 2 x 0.044 =
    // 1.312.
    EXPECT_NEAR(Of(u"I69"_s), Lossy * 2 * (0.912 + 1.312), 1e-9);
}

// Two checks that share one order. A false mullion cannot hold glass, so without a sash neither
// glass nor beads are charged; after that the codes of positions are tested for missing and for
// duplicate ones.
TEST_F(Elements, GlassAgainstAFalseMullionAndPositionsWithoutTheirOwnCodeAreReported) {
    Divide(AddFixedWindow(*Order), 500, 700, true, 0, TTipPrImplicitImpartire::Stulp);
    EXPECT_HAS(Run(), u"are ștulp pe una din laturi și nu are cercevea!"_s);
    EXPECT_EQ(Of(u"F4"_s) + Of(u"G64"_s), 0);

    AddFixedWindow(*Order).SetCodObj(u"F2"_s);
    Order->SetswSeFolosesteCodifElemente(true);
    EXPECT_HAS(Run(), u"Nu are codificare!"_s);
    Order->FerestreUsi(0)->SetCodObj(u"F1"_s);
    // The first letter is left out so that the search finds the word with a capital or a small
    // letter and covers both messages.
    EXPECT_FALSE(Run().contains(u"odificare"_s));
    Order->FerestreUsi(1)->Stocat().FCodObj = u"F1"_s;
    EXPECT_HAS(Run(), u"Codificarea nu este unică!"_s);
}

TEST_F(Elements, ACladdingAsksForTheOuterGasketsOfItsOwnColour) {
    UseSeries(u"Sigma 70"_s);
    // The order of the fixture was made for the first series, so a new one is needed after the
    // change of series.
    Order = NewOrder(*Engine, u"Sigma 70"_s);
    TFereastraUsa& window = PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBD);
    // The cladding is set on the sides of both the frame and the sash, as each of them asks for
    // gaskets of its own.
    for (TOchi* opening : window.FOchiuri)
        for (TLatura* side : *opening->FFormaNereg) side->FProfil.CulPlcExt.Culoare = u"Aluminiu"_s;
    Change(Tab.cdsCuloriPlc, {}, {{u"CulBazaCeruta"_s, u"Maro"_s}});
    // K73 is put in the inner columns of the cladding's rows as a marker. Inner gaskets must still
    // come from the base colour, so any K73 in the result would show that the wrong row was read.
    Change(Tab.cdsTipGarnituri, u"CategorieCuloare='Color'"_s,
           {{u"Denumire"_s, u"Gri"_s}, {u"GarnituraInt"_s, u"K73"_s}, {u"GarnituraExt"_s, u"L70"_s}});
    Change(Tab.cdsSipciSiGarnituri, u"CategorieCuloareProfil='Color'"_s,
           {{u"Garnitura"_s, u"A70"_s}, {u"GarnituraSipca"_s, u"K73"_s}});
    EXPECT_EQ(Run(), u""_s);

    // The frame's inner line is at 48, the sash's at 40 + 60.
    const double rebate = 2 * (0.904 + 1.304) * Lossy, glass = 2 * (0.8 + 1.2) * Lossy;
    EXPECT_NEAR(Of(u"Q71"_s), rebate, 1e-9);
    EXPECT_NEAR(Of(u"L70"_s), rebate, 1e-9);
    EXPECT_NEAR(Of(u"Q72"_s), glass, 1e-9);
    EXPECT_NEAR(Of(u"A70"_s), glass, 1e-9);
    EXPECT_EQ(Of(u"K73"_s), 0);
    // The window remembers the two gasket types apart: the inner one of the base colour, the outer
    // one of the cladding.
    EXPECT_EQ(window.FDenTipGarnituriBataieInt + u'|' + window.FDenTipGarnituriBataie, u"EPDM negru|Gri"_s);
}

// The upright bar has both ends on the frame, the level one has one end on the frame and one on
// the upright. That makes three ends of the first kind and one of the second, and so 3 x L60 and 1
// x A60.
TEST_F(Elements, TheFasteningOfEachBarEndRunsItsLinkText) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    Divide(window, 500, 700, true);
    Divide(window, 200, 700, false); // from the frame to the mullion
    const auto fastenings = Table(u"TipPrindere I, Profile W9, Cod W9, C_Otel F, C_Bandou F, Functii W99"_s,
                                  {u"1|T60|K63|10|5|BucPerArt(L60, 1)"_s, u"2||K63|10|5|BucPerArt(A60, 1)"_s});
    // The fastenings are a table stored inside one field of the profile row, so the small table is
    // written out as hex and turned back into bytes.
    Change(Tab.cdsProfile, u"Cod_Mag='B60'"_s,
           {{u"RegulaPrindereBandou"_s, 7}, // kind 1 on the frame, 2 on a bar
            {u"PrindereBandou"_s, QByteArray::fromHex(CDSInHex(fastenings.get(), false).toLatin1())}});
    EXPECT_EQ(Run(), u""_s);
    EXPECT_EQ(QList({Of(u"L60"_s), Of(u"A60"_s)}), QList<double>({3, 1}));
}

// The frame of 6600 is split in the middle, and the bar stands exactly on that joint at 3300. Each
// end therefore meets two frame pieces, which makes four joints in all.
TEST_F(Elements, ABarBetweenTwoFramePiecesIsJoinedToBoth) {
    AddFixedWindow(*Order, 6600, 1000);
    Settings.Write_ImparteProfileTocDacaSuntMaiLungiDecatBara(u"Sigma 60"_s, true);
    // The split has to come before the bar is added, since the bar finds its neighbours among the
    // pieces that exist then.
    Order->ImparteProfileTocDacaSuntMaiLungiDecatBara();
    TFereastraUsa& window = *Order->FerestreUsi(0);
    Divide(window, 1000, 500, true, 3300);
    const TImpartLat& bar = *window.BandouriSort()[0].PImpLat;
    ASSERT_TRUE(bar.Int1PeProfileColiniare() && bar.Int2PeProfileColiniare());
    // Without a row for this pair the joint must be reported; the rows added next make the message
    // go away.
    EXPECT_HAS(Run(), u"îmbinare de colț pentru profilele T60 și B60"_s);

    AddRows(
        Tab.cdsImbinariColt,
        u"CodProfil1 CodProfil2 IDUnicImbinare Implicit CatCul1 CatCul2 TipProfil1 TipProfil2 Functii"_s.split(u' '),
        {u"T60|B60|TB|X|ALL|ALL|ALL|ALL|BucPerArt(L60, 1)"_s, u"B60|T60|BT|X|ALL|ALL|ALL|ALL|BucPerArt(A60, 1)"_s});
    EXPECT_EQ(Run(), u""_s);
    // The pair is entered in both orders with a different article for each. At either end one
    // frame piece matches each order, so both articles come out twice.
    EXPECT_EQ(QList({Of(u"L60"_s), Of(u"A60"_s)}), QList<double>({2, 2}));
}

// The extra codes are kept as lines of text. Blanks and line ends around a code are ignored, a
// code listed twice counts twice, and an unknown one is reported without stopping the others: BLK
// gives 2 x 3 hinges x 2 doors = 12, COL 6.
TEST_F(Elements, BlockingPiecesAndLengthsComeFromTheRowOfTheSet) {
    TDataSet& set = *AddDoor(*Order).OchiRadacina()->FcdsSetFer;
    Order->FerestreUsi(0)->SetNrBucati(2);
    Change(set, u"Cod='BUS'"_s, {{u"CoduriBlocatori"_s, u"BLK\r\n COL \r\nBLK\r\nNOPE"_s}}); // of 3 hinges
    EXPECT_HAS(Run(), u"codul 'NOPE' nu există"_s);
    EXPECT_EQ(QList({Of(u"BLK"_s), Of(u"COL"_s)}), QList<double>({2 * 3 * 2, 2 * 3}));

    Settings.Write_VerifRezistCcv(u"Sigma 60"_s, false);
    TConsum calculator(&Errors, &Warnings, {}, Engine.get());
    calculator.CalculareConsumPtOPozitieFaraDimDebGen = true; // cutting would draw the set, and write its lengths anew
    // The row becomes an article taken by length, two of them in each door.
    Change(set, u"Cod='BUT'"_s, {{u"Cod"_s, u"TIJ"_s}, {u"Cantitate"_s, 2}});
    // At 1250 mm a door takes 2 x 1.25 = 2.5 m, the two doors 5. A negative length has to end as 0
    // and not be subtracted from the consumption.
    for (const auto& [length, metres] : {std::pair(1250, 2 * 2.5), {-100000, 0}}) {
        Change(set, u"Cod='TIJ'"_s, {{u"LungDinDesen"_s, length}});
        // Here the position is marked, not the order, so this also shows that a marked position
        // alone is calculated again.
        Order->FerestreUsi(0)->SetswReConsum(true);
        calculator.CalculatieConsum(*Order, 1, false);
        EXPECT_EQ(Of(u"TIJ"_s), metres);
    }
}

// One run covers several rules of the hardware table, each set on a different article so that the
// messages can be told apart.
TEST_F(Elements, HardwareGroupsLabourAndChecks) {
    TFereastraUsa& door = AddDoor(*Order);
    TDataSet& articles = Tab.cdsArticoleFeronerie;
    // A group is not charged itself but replaced by its articles: COL from the text, where the
    // empty line is skipped, and BLK from the group for inward opening. MST is for outward opening
    // and must stay at 0.
    Change(articles, u"Cod_Mag='BUT'"_s,
           {{u"Utilizare"_s, u"!GROUP"_s},
            {u"Functii"_s, u"COL\n\n NOPE"_s},
            {u"GrupaCcvInt"_s, u"BLK"_s},
            {u"GrupaCcvExt"_s, u"MST"_s}});
    Change(articles, u"Cod_Mag='BUS'"_s,
           {{u"MinuteManopera"_s, 1.5}, {u"LocMontaj"_s, u"T"_s}, {u"CerceveleAcceptate"_s, u"C60"_s}});
    // MNA lists T60 on its second line, so it is accepted on this frame. BRO, changed next, names
    // U60 alone and must be reported.
    Change(articles, u"Cod_Mag='MNA'"_s, {{u"Culoare"_s, u"Argintiu"_s}, {u"TocuriAcceptate"_s, u"P60\nT60"_s}});
    Change(articles, u"Cod_Mag='BRO'"_s, {{u"TocuriAcceptate"_s, u"U60"_s}});
    door.StocatFerUsa().FCuloareFeronerieImplicita = u"Alb"_s;
    const QString errors = Run();
    EXPECT_EQ(QList({Of(u"BUT"_s), Of(u"COL"_s), Of(u"BLK"_s), Of(u"MST"_s)}), QList<double>({0, 1, 1, 0}));
    // The labour follows the number of hinges, 3 x 1.5 minutes. With T as the place it is booked
    // on the frame, which is number 0.
    EXPECT_EQ(Sum(*Order->FConsumElement, u"Cod_Mag='M18' AND SubPozitie2='F000R00' AND NrRama=0"_s), 3 * 1.5);
    EXPECT_HAS(errors, u"codul 'NOPE' nu există"_s);
    EXPECT_HAS(errors, u"'BUS  Balama usa' nu este definit pentru cerceveaua 'U60  Cercevea usa 60'"_s);
    EXPECT_HAS(errors, u"'BRO  Broasca' nu este definit pentru tocul sau bandoul 'T60  Toc 60'"_s);
    EXPECT_FALSE(errors.contains(u"MNA"_s));
    EXPECT_HAS(errors, u"nici un articol de feronerie de culoarea \"Alb\""_s);

    door.OchiRadacina()->cdsSetFer_Free();
    // A door without its hardware set cannot be calculated, and this ends in an exception and not
    // in a line of the error list.
    EXPECT_THROW(Run(), Exception);
}

TEST_F(Elements, LinksOfHardwareAddProfilesAndHardware) {
    AddDoor(*Order);
    Change(Tab.cdsArticoleFeronerie, u"Cod_Mag='BUT'"_s,
           {{u"Functii"_s, u"BucPerArt(D71, 1)\nBucPerArt(I69, 3)\nBucPerArtCul(A60, 2)\nBucPerArt(PR5, 4)"_s}});
    // The unknown article on the first line is reported, and the lines after it still run, with
    // the quantities they name.
    EXPECT_HAS(Run(), u"codul: D71"_s);
    EXPECT_EQ(QList({Of(u"I69"_s), Of(u"A60"_s), Of(u"PR5"_s)}), QList<double>({3, 2, 4}));
    EXPECT_GT(Of(u"I69"_s, u"PretCuTaxe"_s), 0);
    EXPECT_EQ(Of(u"PR5"_s, u"PretCuTaxe"_s), 3 * Euro);
}

TEST_F(Elements, OptionsAndInstallationTexts) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400, 2);
    window.FOptiuniSel.Add(u"Colt intarit"_s);
    Order->FOptiuniSel.Add(u"Uitata"_s);
    Change(Tab.cdsOptiuniSel, u"Cod='Colt intarit'"_s, {{u"FunctiiFinal"_s, u"BucPerArt(K63, 1)"_s}});
    // The tag at the start switches off the usual labour, so M20 must stay at 0. The blank in
    // front of the tag must not hide it.
    Change(Tab.cdsMontaj, {}, {{u"FunctiiFereastra"_s, u" <OnlyFunctions>VolumPerPFer(SPUMA, 4800)"_s}});
    EXPECT_HAS(Run(), u"Opțiune selectabilă negăsită: Uitata"_s);
    // The option yields 4 pieces for each window by itself, and the added text one more.
    EXPECT_EQ(Of(u"K63"_s), 2 * (4 + 1));
    // One can for each 4800 mm of perimeter; a window has 2 x (1000 + 1400) = 4800, so exactly one
    // each.
    EXPECT_EQ(Of(u"SPUMA"_s), 2);
    EXPECT_EQ(Of(u"M20"_s), 0);
}

TEST_F(Elements, LabourByWeightIsThatOfEachPiece) {
    for (const QString& column : {u"FunctiiFereastra"_s, u"FunctiiPanou"_s})
        Change(Tab.cdsMontaj, {}, {{column, u"<OnlyFunctions>MLObj(weight, M31)"_s}}); // half a minute for each kg
    // The drainage texts are emptied, or their minutes would add to M31 and hide those that come
    // from the weight.
    Change(Tab.cdsScurgere, {}, {{u"Functii"_s, QVariant()}});                         // which take the same labour
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    Run();
    const double kg = window.GreutateInKgDinConsum(true).Kg;
    EXPECT_GT(kg, 25); // of glass alone
    EXPECT_NEAR(Of(u"M31"_s), kg / 2, 1e-6);
    // The weight was read while the position had one piece, so the expected labour is simply three
    // times the first result.
    window.SetNrBucati(3);
    Run();
    EXPECT_NEAR(Of(u"M31"_s), 3 * kg / 2, 1e-6);

    Order->StergeObiect(1);
    TPanou& panel = AddPanelOfTwo(*Order);
    panel.SetNrBucati(2);
    Run();
    // The panel's weight is read with two pieces already set, so no factor for them stands in the
    // expected value.
    EXPECT_NEAR(Of(u"M31"_s), panel.GreutateInKgDinConsum(true).Kg / 2, 1e-6);
}

// ---- Accessories ----

using Accessories = TConsumptionBench;

// The height of 600 makes the divisor zero. The run must report the accessory with its expression
// and leave the price at 0, not at an infinite value that would spoil the total.
TEST_F(Accessories, AZeroDivisorInThePriceNamesTheAccessory) {
    Change(Tab.cdsAccesorii, u"Denumire='Plasa'"_s, {{u"Expresie"_s, u"15*X/(Y-600)"_s}});
    AddAccessory(*Order->FAccesorii, u"Plasa"_s, u"ex"_s, 2, 1200, 600);
    Run();
    EXPECT_HAS(Errors.Lines().join(u'\n'), u"Expresie eronată la \"Plasa\" : 15*X/(Y-600)"_s);
    EXPECT_EQ(RowOf(u"PLS#ID0"_s, u"PretCuTaxe"_s), u"0"_s);
}

// One accessory for each unit, all in one order. The number after #ID in the stock code is the
// index in the list, which keeps the two keys apart although they are the same article.
TEST_F(Accessories, EveryUnitHasItsWayToAPrice) {
    TAccesorii& list = *Order->FAccesorii;
    AddAccessory(list, u"Cheie"_s, u"buc"_s, 3);
    TAccesoriu& sill = AddAccessory(list, u"Pervaz"_s, u"ml"_s, 2.5);
    sill.TabelCulori = u"Rulou"_s;
    sill.Culoare = u"Brun"_s;
    AddAccessory(list, u"Plasa"_s, u"ex"_s, 2, 1200, 600);
    AddAccessory(list, u"Grila"_s, u"tabel"_s, 1, 750, 1000);
    AddAccessory(list, u"Set prindere"_s, u"functii"_s, 4);
    TAccesoriu& own = AddAccessory(list, u"Cheie"_s, u"buc"_s, 1);
    own.PretLocal = 50;
    own.CodObj = u"K9"_s;
    Engine->TabConsDeb()->FCache->OpenTable(Tab.cdsAccesoriiCulori, u"AccesoriiCuloriRulou.cds"_s);
    // The colour is entered under its old name. The accessory must find the row through it and
    // come out with the present name, code and outer colour.
    Change(Tab.cdsAccesoriiCulori, u"Culoare='Maro'"_s, {{u"CuloareVeche"_s, u"Brun"_s}});
    // After the swap the sill has index 0 and the key index 1, as the codes below expect.
    std::swap(list.FAccesorii[0], list.FAccesorii[1]); // the changed colours stay open for the first only
    EXPECT_EQ(Run(), u""_s);

    const QString fields = u"Denumire UM Cantitate NrBuc PretCuTaxe CantitateStr"_s;
    // A length is one piece however long it is, so the number of pieces is 1 where the key has 3.
    EXPECT_EQ(RowOf(list.FAccesorii[0].Cod, fields), u"Pervaz, Maro|ml|2.5|1|30|"_s);
    EXPECT_EQ(list.FAccesorii[0].CodCuloare + list.FAccesorii[0].CuloareExt, u"08Nuc"_s);
    EXPECT_EQ(RowOf(u"CHE#ID1"_s, fields), u"Cheie|buc|3|3|10|"_s);
    EXPECT_EQ(RowOf(u"PLS#ID2"_s, fields), u"Plasa|buc|2|2|54|(1200x600mm)"_s);  // 0.72 x 15 x 5
    // 750 lies halfway between two columns of the price table, so the price is the mean of 35 and
    // 50.
    EXPECT_EQ(RowOf(u"GRL#ID3"_s, fields), u"Grila|buc|1|1|212.5|(750x1000)"_s); // (35 + 50) / 2 x 5
    EXPECT_EQ(RowOf(u"SPR#ID4"_s, fields), u"Set prindere|buc|4|4|3|(0mm)"_s);   // 2 x 0.3 x 5
    EXPECT_EQ(RowOf(u"CHE#ID5"_s, fields), u"Cheie, K9|buc|1|1|250|"_s);
    // The articles behind a set keep the index of the accessory they belong to: 2 clips for each
    // of 4 sets make 8.
    EXPECT_EQ(RowOf(u"CLM"_s, u"Cantitate IndexAccesoriu"_s), u"8|4"_s);
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 75 + 30 + 108 + 212.5 + 12 + 250, 1e-9);
}

TEST_F(Accessories, InstallationMaterialAndMarkups) {
    Change(Tab.cdsAccesorii, u"Denumire='Pervaz'"_s,
           {{u"ProcentMontaj"_s, 10},
            {u"CodMagMontaj"_s, u"MON"_s},
            {u"CatConsMontaj"_s, u"Montaj"_s},
            {u"CatConsumCaMaterial"_s, u"Profile"_s},
            {u"ProcentPierdere"_s, 20}});
    AddAccessory(*Order->FAccesorii, u"Pervaz"_s, u"ml"_s, 2.5).Montaj = true;
    const QString fields = u"Categorie Cantitate PretCuTaxe PretFaraFormarePret"_s;
    EXPECT_EQ(Run(), u""_s);
    EXPECT_EQ(RowOf(u"MON#ID0M"_s, fields), u"Montaj|2.5|3|"_s);
    // Counted as material, the accessory loses its #ID code and takes its loss into the quantity:
    // 2.5 x 1.2 = 3. The installation has a row of its own at a tenth of the price, 3 on 30.
    EXPECT_EQ(RowOf(u"PVZ"_s, fields), u"Profile|3|30|"_s);

    Change(Tab.cdsAccesorii, u"Denumire='Pervaz'"_s, {{u"CodFormarePret"_s, u"RUL"_s}});
    EXPECT_EQ(Run(), u""_s);
    // With a markup rule the row is an accessory again, without loss in the quantity, and it keeps
    // the price before the markup beside the new one.
    EXPECT_EQ(RowOf(u"PVZ#ID0"_s, fields), u"Accesorii|2.5|33|30"_s); // a tenth on 2.5 x 30
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 82.5, 1e-9);

    TAccesoriu& sill = *Order->FAccesorii->PAccesoriu(0);
    // A copy, not a reference: it must keep the markups of the catalogue price while the next run
    // computes new ones.
    const TArrayOfTVariabila markups = sill.VariabileAdausuri;
    sill.PretLocal = 8; // euros a metre, of which the installation takes a tenth
    EXPECT_EQ(Run(), u""_s);
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 2.5 * 8 * Euro * 1.1, 1e-9);
    sill.VariabileAdausuri = markups; // as older files have them
    // The total must not rely on the stored markups alone: with those of the old price put back it
    // still has to be 2.5 x 8 x 5 x 1.1 = 110.
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 2.5 * 8 * Euro * 1.1, 1e-9);
    // Zero means that no price is typed in, so the catalogue price counts again.
    sill.PretLocal = 0;
    Run();
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 82.5, 1e-9);
}

// Three ways of having no price: an unknown name, a width beyond the price table, and a unit that
// the calculation has no rule for. A typed price mends the last two, giving 2 x 7 x 5 = 70, but
// not an article that does not exist.
TEST_F(Accessories, WithoutAPriceTheyAreErrorsUnlessOneIsTypedIn) {
    Change(Tab.cdsAccesorii, u"Denumire='Pervaz'"_s, {{u"UM"_s, u"kg"_s}});
    const struct {
        QString Name;
        double Width;
        QString Error;
        bool TypedPriceHelps;
    } cases[] = {{u"Disparut"_s, 0, u"În lista de accesorii nu există \"Disparut\""_s, false},
                 {u"Grila"_s, 9000, u"Eroare în tabel la Grila (9000x1000) 2"_s, true},
                 {u"Pervaz"_s, 0, u"Pervaz"_s, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(qUtf8Printable(c.Name));
        Order = NewOrder(*Engine);
        TAccesoriu& accessory = AddAccessory(*Order->FAccesorii, c.Name, u"buc"_s, 2, c.Width, 1000);
        Run();
        EXPECT_HAS(Errors.Lines().join(u'\n'), c.Error);
        accessory.PretLocal = 7;
        Run();
        EXPECT_EQ(Errors.Lines().isEmpty(), c.TypedPriceHelps);
        EXPECT_NEAR(Order->PretAccComandaFaraTVA(), c.TypedPriceHelps ? 2 * 7 * Euro : 0, 1e-9);
    }
}

TEST_F(Accessories, MarkupsCountAllMetresWhateverTheTable) {
    // Gives the article the markup rule and the unit, then adds it to the order that is current at
    // the time of the call. The codes must be set by hand, because the helper fills in an
    // accessory by name.
    const auto add = [&](TTipSursaAccesoriu source, const QString& code, TDataSet& table, const QString& unit) {
        Change(table, u"Cod_Mag='%1'"_s.arg(code), {{u"CodFormarePret"_s, u"RUL"_s}, {u"UM"_s, unit}});
        TAccesoriu& accessory = AddAccessory(*Order->FAccesorii, code, unit, 3);
        accessory.Sursa = source;
        accessory.Cod = accessory.CodOrig = accessory.CodInitial = code;
    };
    // The same sums are expected for metres and for pieces, so the markup may not depend on the
    // unit.
    for (const QString& unit : {u"m"_s, u"buc"_s}) {
        Order = NewOrder(*Engine);
        add(tsaAccesoriiComp, u"LAM"_s, Tab.cdsAccesoriiComp, unit); // 2 euros
        EXPECT_EQ(Run(), u""_s);
        EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 3 * 2 * Euro * 1.1, 1e-9);
        EXPECT_NEAR(Of(u"LAM"_s, u"PretCuTaxe"_s), 2 * Euro * 1.1, 1e-9);
        add(tsaFeronerie, u"BUT"_s, Tab.cdsArticoleFeronerie, unit); // 12
        add(tsaMontaj, u"SPUMA"_s, Tab.cdsArticoleMontaj, unit);     // 4
        EXPECT_EQ(Run(), u""_s);
        // Three of each article at 2 + 12 + 4 = 18 euros, plus a tenth: 3 x 18 x 5 x 1.1 = 297.
        EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 3 * (2 + 12 + 4) * Euro * 1.1, 1e-9);
    }
}

TEST_F(Accessories, AScriptAddsComponentsAndIsReplayed) {
    // Else the slats are counted in optimised bars.
    TKSClientDataSet colours;
    // The table is opened separately, changed and saved back to the cache, because the calculation
    // opens it by name and would not see a change made in this copy alone.
    Tab.FCache->OpenTable(colours, u"AccesoriiCuloriRulou.cds"_s);
    Change(colours, {}, {{u"OptiPtConsum"_s, QVariant()}});
    Tab.FCache->SaveTable(colours);
    Change(Tab.cdsAccesoriiComp, u"Cod_Mag='LAM'"_s, {{u"ProcentPierdere"_s, 5}});
    Change(Tab.cdsAccesorii, u"Denumire='Rulou'"_s,
           {{u"CodFormarePret"_s, QVariant()},
            {u"DimDebitare"_s, u"X"_s},                 // the cutting list runs the script first,
            {u"ScriptCommonUnit"_s, u"const A = 1;"_s}, // and only with such a unit does a run count as cached
            {u"ScriptConsDeb"_s, u"begin FinalPrice := NV_AddCutItem('LAM', Width, 2, 2, '', 90, 90, 'parent') + "
                                 "NV_AddItem('CLM', 4); end."_s}});
    TAccesoriu& shutter = AddAccessory(*Order->FAccesorii, u"Rulou"_s, u"script"_s, 3, 1200, 1000);
    shutter.TabelCulori = u"Rulou"_s;
    shutter.Culoare = u"Maro"_s;
    // The first turn runs the script, the second replays what it added. Both must give the same
    // rows, so nothing may be lost or added twice.
    for (int turn = 0; turn < 2; ++turn) {
        EXPECT_EQ(Run(), u""_s);
        // Two slats of 1.2 m make 2.4, with 5 % loss 2.52, for three shutters 7.56. The colour
        // code shows that the slats take the shutter's colour.
        EXPECT_NEAR(Sum(*Order->FConsum, u"CodSimplu='LAM' AND CodCuloare='08'"_s), 2.4 * 1.05 * 3, 1e-9);
        EXPECT_EQ(Of(u"CLM"_s), 12);
        // The price of one shutter is what the script returns: 2.52 m at 2 euros and 4 clips at
        // 0.3, so 6.24 euros or 31.2 lei.
        EXPECT_NEAR(Of(u"RUL"_s, u"PretCuTaxe"_s), (2.52 * 2 + 4 * 0.3) * Euro, 1e-9);
    }
    // Without a colour table the slats have no colour to be found by, and the message has to name
    // the call in the script.
    shutter.TabelCulori.clear();
    EXPECT_HAS(Run(), u"NV_AddCutItem la linia"_s);
}

// Each accessory comes from a different table and has a text that adds articles. These must raise
// the price of the accessory itself, given here for one unit of it.
TEST_F(Accessories, TheArticlesOfTheirLinkTextsCountIntoTheirPrices) {
    TAccesorii& list = *AddFixedWindow(*Order, 1000, 1400).FAccesorii;
    const auto add = [&](TTipSursaAccesoriu source, const QString& code, const QString& unit) {
        TAccesoriu& accessory = AddAccessory(list, code, unit, 2, 1500);
        accessory.Sursa = source;
        accessory.Cod = accessory.CodOrig = accessory.CodInitial = accessory.Profil.Cod = code;
        accessory.SerieProfile = u"Sigma 60"_s;
    };
    add(tsaAccesorii, u"Cheie"_s, u"buc"_s);
    add(tsaFeronerie, u"BUT"_s, u"buc"_s);
    add(tsaMontaj, u"SPUMA"_s, u"buc"_s);
    add(tsaProfile, u"L60"_s, u"m"_s);
    const QString asAccessory = u"FunctiiCaAcc"_s;
    Settings.SetariAccesorii_ExecutaToateFunctiile = true;
    Change(Tab.cdsAccesorii, u"Denumire='Cheie'"_s, {{u"Functii"_s, u"BucPerArt(CLM, 4)"_s}});
    Change(Tab.cdsArticoleFeronerie, u"Cod_Mag='BUT'"_s, {{u"Utilizare"_s, u"!GROUP"_s}, {asAccessory, u"COL\nBLK"_s}});
    Change(Tab.cdsArticoleMontaj, u"Cod_Mag='SPUMA'"_s, {{asAccessory, u"DibluPerLFer(DIB10, 700)"_s}});
    // The steel stays 50 short at each end: 1500 - 100 = 1400 mm, which is the 1.4 in the expected
    // price.
    Change(Tab.cdsProfile, u"Cod_Mag='L60'"_s, {{asAccessory, u"Otel(R62)"_s}, {u"C_Otel"_s, 50}});
    // The colour is taken from the window's frame, since the accessories were made without one and
    // the profile is looked up by colour.
    for (TAccesoriu& accessory : list.FAccesorii)
        accessory.Profil.CulBaza = Order->FerestreUsi(0)->PProfilToc()->CulBaza;
    EXPECT_EQ(Run(), u""_s);

    const auto euros = [&](int index) {
        return Sum(*Order->FConsum, u"Cod_Mag='%1'"_s.arg(list.FAccesorii[index].Cod), u"PretCuTaxe"_s) / Euro;
    };
    EXPECT_NEAR(euros(0), 2 + 4 * 0.3, 1e-9);
    EXPECT_NEAR(euros(1), 12 + 2 + 1, 1e-9);
    // The dowels are counted once for the window and not for each accessory, so their 8 x 0.2
    // euros are shared by the two pieces.
    EXPECT_NEAR(euros(2), 4 + 8 * 0.2 / 2, 1e-9);             // the window's 8 dowels, for both
    // The steel at 4 euros a metre is bought for the whole piece of 1.5 m, while the price is for
    // one metre, hence the division.
    EXPECT_NEAR(euros(3), 0.6 + 1.4 * Lossy * 4 / 1.5, 1e-9); // of a metre
}

TEST_F(Accessories, ArticlesOfOtherTables) {
    const auto add = [&](TTipSursaAccesoriu source, const QString& code, const QString& unit,
                         double quantity) -> auto& {
        TAccesoriu& accessory = AddAccessory(*Order->FAccesorii, code, unit, quantity, 1500);
        accessory.Sursa = source;
        accessory.Cod = accessory.CodOrig = accessory.CodInitial = code;
        return accessory;
    };
    // The article is ordered under its former code, and the row must appear under the present one
    // with the price of its linked articles included.
    Change(Tab.cdsArticoleFeronerie, u"Cod_Mag='BUT'"_s,
           {{u"Cod_MagVechi"_s, u"OLD"_s}, {u"FunctiiCaAcc"_s, u"BucPerArt(BLK, 3)"_s}});
    add(tsaFeronerie, u"OLD"_s, u"buc"_s, 2);
    add(tsaAccesoriiComp, u"CLM"_s, u"buc"_s, 10);
    add(tsaMontaj, u"SPUMA"_s, u"buc"_s, 1);
    TAccesoriu& bar = add(tsaProfile, u"A60"_s, u"m"_s, 3);
    bar.SerieProfile = u"Sigma 60"_s;
    bar.Profil.Cod = bar.Profil.Denumire = u"A60"_s;
    // The unknown article is reported, while the four before it must still get their rows.
    add(tsaMontaj, u"GONE"_s, u"buc"_s, 1);
    EXPECT_HAS(Run(), u"Nu există articolul: GONE, GONE!"_s);

    const QString fields = u"Cantitate NrBuc PretCuTaxe CantitateStr"_s;
    EXPECT_EQ(RowOf(u"BUT#ID0"_s, fields), u"2|2|75|"_s); // (12 + 3 x 1) x 5
    // The linked pieces are listed for the stock in a category of their own: 3 for each of 2
    // articles.
    EXPECT_EQ(RowOf(u"BLK"_s, u"Categorie Cantitate"_s), u"Feronerie_FunctiiCaAcc|6"_s);
    EXPECT_EQ(RowOf(u"CLM#ID1"_s, fields), u"10|10|1.5|"_s);
    EXPECT_EQ(RowOf(u"SPUMA#ID2"_s, fields), u"1|1|20|"_s);
    // A profile sold by the metre keeps both figures: 3 pieces of 1.5 m are 4.5 m, and the text
    // shows how they are made up.
    EXPECT_EQ(RowOf(u"A60#ID3"_s, fields), u"4.5|3|5|(3x1500mm)"_s);
}

} // namespace
