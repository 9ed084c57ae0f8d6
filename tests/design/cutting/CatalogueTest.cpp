// What the catalogue, the settings and the machine do to the pieces: deviations, exclusions, long pieces, derived pieces,
// beads, glazing bars, accessories and hinges. Each test changes the tables of an engine of its own.
#include "design/calculation/cutting/AjustareOteluri.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/cutting/CuttingFixture.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestCatalogue.h"

#include <QScopedValueRollback>

namespace {

TEST_F(Cutting, DeviationsPitchRoundingAndExclusion) {
    AddFixedWindow(*Order);
    SetProfile(u"T60"_s, u"DeviatieDebitareMMperM"_s, 1);
    SetProfile(u"T60"_s, u"DeviatieDebitare"_s, 0.6);
    SetProfile(u"T60"_s, u"PasArmatura"_s, 30);
    const QString columns = u"LungP LungPOrig LungPTotal LungO LungO_Nerotunjit C_OtelA"_s;
    EXPECT_EQ(Top(columns), TLines{"1007.61|1006|1006|990|998|5"}); // 1006 + 1.006 + 0.6; 33 steps, 4 more at each end
    Settings.SetariDiverse_RotunjireDimDebitare = true;
    EXPECT_EQ(Top(u"LungP"_s), TLines{"1008"});

    SetProfile(u"T60"_s, u"ExDebitare"_s, u"X"_s);
    EXPECT_EQ(Top(u"CodO0"_s), TLines{"R61"}); // its steel must still be cut
    SetProfile(u"T60"_s, u"C_OtelMin"_s, 1200);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"PozProfil"_s, u"Ordine=1"_s), (TLines{"Dr", "St"}));
}

TEST_F(Cutting, SettingsThatChangeALengthAnAngleOrAHandle) {
    Order = MakeSampleOrder(*Engine, 2);
    Settings.SetariDiverse_XmmLaBandouriLaUnghi = 10;
    const QString bars = u"Ordine=3 AND PozFerUsa>1"_s, handles = u"AreManer='X' AND PozFerUsa=2"_s;
    const QString handle = u"PozProfil CotaManerP CotaManerO"_s;
    using S = TSetariNV;
    const struct {
        bool S::*Setting;
        QString Columns, Filter;
        TLines Expected;
    } cases[] = {
        {&S::SetariDiverse_AdaugaXmmLaBandouriLaUnghi, u"LungP"_s, bars, {"1102", "958.95"}},
        {&S::SetariDiverse_cbxUnghiu90este0, u"Unghi1Afisat Unghi2Afisat"_s, bars, {"0|0", "60|30"}},
        // The sash is 954 high. Half of it, 3 more on the cut profile, 1 less on the steel; the rebate lies 20 inside.
        {&S::SetariDiverse_cbxMarcajManerSiPeToc, handle, handles, {"St+M|0|0", "2St+M|480|476"}},
        {&S::SetariDiverse_cbxCotaManerDeLaFaltCcv, handle, handles, {"2St+M|460|476"}},
    };
    for (const auto& [setting, columns, filter, expected] : cases) {
        const QScopedValueRollback on(Settings.*setting, true);
        EXPECT_EQ(TCuttingList(*Order).Rows(columns, filter), expected);
    }
    // The corner of 143.13 less the side's 71.14; 1390.94 + 2 x 2.12 / sin 71.99, and nothing for bending.
    EXPECT_EQ(
        TCuttingList(*Order, {.swUnghiLaBolte = true}).Rows(u"LungP Unghi1 Unghi2"_s, u"Ordine=1 AND HBoltaCerc>0"_s),
        TLines{"1395.4|72|72"});
}

TEST_F(Cutting, EachKindOfListHasItsOwnExclusion) {
    AddPanelOfTwo(*Order);
    const auto listed = [&] {
        std::string kinds;
        for (const TTipGenerareDimDeb kind : {tgddDebitare, tgddOfertare, tgddFisaMontaj})
            kinds += TCuttingList(*Order, {.TipGenerare = kind}).Rows(u"CodP"_s, u"Ordine=6"_s).empty() ? '-' : 'X';
        return kinds;
    };
    SetProfile(u"I60"_s, u"Functii"_s, QVariant()); // no steel
    for (const auto& [column, expected] :
         {std::pair{u"ExDebitare"_s, "-XX"}, {u"ExOfertare"_s, "X-X"}, {u"ExFisaMontaj"_s, "XX-"}}) {
        SetProfile(u"I60"_s, column, u"X"_s);
        EXPECT_EQ(listed(), expected);
        SetProfile(u"I60"_s, column, QVariant());
    }
}

TEST_F(Cutting, ALipAndUnequalWidthsAtTheCorners) {
    TFereastraUsa& window = PutSash(AddFixedWindow(*Order), 500, 700, mdOBS);
    window.Toc()->PProfilSus()->C_BuzaBaza = 30;
    window.CcvSort().front()->PProfilJos()->C_Total = 104;
    window.CcvSort().front()->PProfilDr()->CotaOtelImbDr = 10;
    SetProfile(u"C60"_s, u"DeviatieDebitare"_s, 2);
    SetProfile(u"C60"_s, u"DeviatieDebitareSiLaSudura"_s, u"X"_s);
    const TCuttingList list(*Order);
    // The steel stays out of the lip.
    EXPECT_EQ(list.Rows(u"LungP LungO C_DifA_Buza"_s, u"Ordine=1 AND PozProfil='Sus'"_s), TLines{"1066|998|30"});
    // 928 x 1328, + 6 + 2; at each lower corner the wider profile gains 104 - 76 and the narrower one loses it.
    EXPECT_EQ(list.Rows(u"LungP C_DifA C_DifB"_s, u"Ordine=5"_s),
              (TLines{"936|1|1", "1308|1|-27", "992|29|29", "1308|-27|1"}));
    EXPECT_EQ(list.Welds(u"DimX DimY"_s).at(1), "930|1330");
    // 1328 - 28 - 1 - 10; a handle on the right is measured from end B: 664 - 10.
    EXPECT_EQ(list.Rows(u"LungO CotaManerO"_s, u"AreManer='X'"_s), TLines{"1289|654"});
}

// The bar's inner line lies 18 below its axis, on the springing of the half circle.
TEST_F(Cutting, BeadsAreMitredWhereABarRunsThroughACorner) {
    DivideAlong(AddShapedWindow(*Order, {{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}}), {500, 482},
                {501, 482});
    EXPECT_EQ(TCuttingList(*Order).Rows(u"UnghiA UnghiB"_s, u"Ordine=8 AND NrTermopanBagheta=2"_s), TLines(4, "45|45"));
}

// A bead lies on the inner line of its profile, 44 inside the frame, and is bent to that radius; 600 are for bending.
TEST_F(Cutting, BeadsOfAHalfCircle) {
    TFereastraUsa& window = AddArchedWindow(*Order, 1200, 1500, 600);
    const auto beads = [&] {
        return TCuttingList(*Order).Rows(u"LungP UnghiA UnghiB HBoltaCerc RazaCerc CoardaCerc"_s, u"Ordine=8"_s);
    };
    EXPECT_EQ(beads(),
              (TLines{"2346.73|90|90|556|556|1112", "856|90|45|0|0|0", "1112|45|45|0|0|0", "856|45|90|0|0|0"}));

    // An arch that is 20 wider than the jambs begins with a step. The jambs' beads stay as they are.
    TProfil& arch = window.FFormaNereg->LaturaSus()->FProfil;
    for (double* line : {&arch.C_Total, &arch.C_Int, &arch.C_Geam}) *line += 20;
    window.OchiRadacina()->Reface_FormaNCote();
    EXPECT_EQ(beads(),
              (TLines{"2283.89|90|90|536|536|1072", "856|90|45|0|0|0", "1112|45|45|0|0|0", "856|45|90|0|0|0"}));

    // Additional profiles of 30 leave the jambs of 27 no bead. The arch then ends 3 above the middle of its circle of 526.
    TDataSet& beadTable = Catalogue.cdsSipciSiGarnituri;
    ASSERT_TRUE(beadTable.Locate(u"CategorieCuloareProfil;Grosime"_s, {u"Alb"_s, 24}));
    beadTable.Edit();
    PostValues(beadTable, {{u"ProfilSuplimentar"_s, u"A60"_s}});
    Order = NewOrder(*Engine);
    AddArchedWindow(*Order, 1200, 671, 600);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP UnghiA UnghiB"_s, u"Ordine=8"_s),
              (TLines{"2246.48|45|45", "1051.98|45|45"}));
}

// Where two sides in one line differ in width, each has a bead of its own. The two meet square, at the joint. Additional
// profiles of 30 leave a side of 60 no bead.
TEST_F(Cutting, BeadsEndWhereTheWidthChanges) {
    const struct {
        double Joint;
        int Wider; // by 20
        double Transom;
        QString Additional;
        TLines Beads; // of the pane below the split top
    } cases[] = {
        {500, 0, 0, {}, {"1Sus|456|45|90", "1Sus|656|90|45", "1Dr|1312|45|45", "1Jos|1112|45|45", "1St|1292|45|45"}},
        {500, 1, 0, {}, {"1Sus|456|45|90", "1Sus|656|90|45", "1Dr|1292|45|45", "1Jos|1112|45|45", "1St|1312|45|45"}},
        // 700 - 18 - 44
        {500, 1, 700, {}, {"1Sus|456|45|90", "1Sus|656|90|45", "1Dr|618|45|45", "1Jos|1112|45|45", "1St|638|45|45"}},
        {1140, 0, 0, u"A60"_s, {"1Sus|1052|45|45", "1Dr|1232|45|45", "1Jos|1052|45|45", "1St|1232|45|45"}},
        {1140, 1, 0, u"A60"_s, {"1Sus|1052|45|45", "1Dr|1252|45|45", "1Jos|1052|45|45", "1St|1252|45|45"}},
    };
    TDataSet& beadTable = Catalogue.cdsSipciSiGarnituri;
    ASSERT_TRUE(beadTable.Locate(u"CategorieCuloareProfil;Grosime"_s, {u"Alb"_s, 24}));
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        beadTable.Edit();
        PostValues(beadTable, {{u"ProfilSuplimentar"_s, c.Additional}});
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, {{0, 0}, {c.Joint, 0}, {1200, 0}, {1200, 1400}, {0, 1400}});
        TProfil& wider = window.FFormaNereg->LaturaDupaNr(c.Wider)->FProfil;
        for (double* line : {&wider.C_Total, &wider.C_Int, &wider.C_Geam}) *line += 20;
        window.OchiRadacina()->Reface_FormaNCote();
        if (c.Transom > 0) DivideAlong(window, {600, c.Transom}, {700, c.Transom});
        TLines beads =
            TCuttingList(*Order).Rows(u"PozProfil LungP UnghiA UnghiB"_s, u"Ordine=8 AND NrTermopanBagheta=1"_s);
        std::ranges::sort(beads);
        TLines due = c.Beads;
        std::ranges::sort(due);
        EXPECT_EQ(beads, due);
    }
}

// The top is in three parts of 400. Where two of them differ by 3, one bead lies along both.
TEST_F(Cutting, BeadsAlongThreeWidthsInOneLine) {
    for (const std::array<double, 3>& wider : {std::array{0., 20., 17.}, {17., 20., 0.}, {0., 6., 3.}, {3., 6., 0.}}) {
        SCOPED_TRACE(wider[0] * 100 + wider[1]);
        Order = NewOrder(*Engine);
        TFereastraUsa& window =
            AddShapedWindow(*Order, {{0, 0}, {400, 0}, {800, 0}, {1200, 0}, {1200, 1400}, {0, 1400}});
        for (int i = 0; i < 3; ++i) window.FFormaNereg->LaturaDupaNr(i)->FProfil.C_Int += wider[i];
        window.OchiRadacina()->Reface_FormaNCote();
        TLines beads = TCuttingList(*Order).Rows(u"PozProfil LungP"_s, u"Ordine=8 AND PozProfilSimplu='Sus'"_s);
        std::ranges::sort(beads);
        EXPECT_EQ(beads, (TLines{"1Sus|356", "1Sus|756"}));
    }
}

// The sash keeps the handle's height from the lower corner, 400 in the rebate; a row counts from the start of a top side.
TEST_F(Cutting, AHandleOnASlope) {
    const struct {
        std::vector<TTestCorner> Outline;
        TKSPointD Sash;
        TModDeschidere Mode;
        TLines Expected;
    } cases[] = {
        // The slope is 2500 - 36 x (3 + 2) long. The handle is 400 + 20 x 3 from its lower corner.
        {{{0, 0}, {2000, 1500}, {0, 1500}}, {500, 1000}, mdOBS, {"1864.74|1859"}},
        {{{0, 1500}, {2000, 0}, {2000, 1500}}, {1500, 1000}, mdOBD, {"466.71|459"}},
    };
    for (const auto& [outline, point, mode, expected] : cases) {
        Order = NewOrder(*Engine);
        TFereastraUsa& window = PutSash(AddShapedWindow(*Order, outline), point.X, point.Y, mode);
        window.CcvSort().front()->SeteazaInaltimeManerInSetFortat(400);
        EXPECT_EQ(TCuttingList(*Order).Rows(u"CotaManerP CotaManerO"_s, u"AreManer='X'"_s), expected);
    }
}

// The top slopes: its corners are of 120.96 and 59.04 degrees, and each is cut at half of that.
const std::vector<TTestCorner> Sloped = {{0, 600}, {1000, 0}, {1000, 1500}, {0, 1500}};

// A profile wider by 20 than its neighbour gains 20 / sin 120.96 = 20 / sin 59.04 = 23.32 there, which that one loses.
TEST_F(Cutting, UnequalWidthsAtSlopedCorners) {
    TFereastraUsa& window = PutSash(AddShapedWindow(*Order, Sloped), 500, 1000, mdOBS);
    window.Toc()->PProfilSus()->C_Total = 84;
    window.CcvSort().front()->PProfilSus()->C_Total = 96;
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"LungP C_DifA C_DifB"_s, u"Ordine=1"_s),
              (TLines{"1219.58|23.32|23.32", "1483.98|-23.32|0", "1006|0|0", "882.11|0|-23.32"}));
    EXPECT_EQ(list.Rows(u"C_DifA C_DifB"_s, u"Ordine=5"_s), (TLines{"23.32|23.32", "-23.32|0", "0|0", "0|-23.32"}));
}

TEST_F(Cutting, AJambIsCutFromCornerToCornerUnderAWiderArch) {
    TFereastraUsa& window = AddArchedWindow(*Order, 1200, 1600, 300);
    window.Toc()->PProfilSus()->C_Total = 84;
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungPInitial"_s, u"Ordine=1 AND HBoltaCerc=0"_s),
              (TLines{"1300", "1200", "1300"}));
}

TEST_F(Cutting, APieceWhoseConsumptionWasSetToZeroIsNotCut) {
    TFereastraUsa& window = AddFixedWindow(*Order);
    TDataSet& consumption = *Order->FConsumElement;
    for (const TProfil* side : {window.Toc()->PProfilSus(), window.Toc()->PProfilSt()}) {
        consumption.Append();
        PostValues(consumption, {{u"Pozitie"_s, 1},
                                 {u"PozitieFerUsa"_s, 1},
                                 {u"IDUnicProfil"_s, side->IDUnicProfil},
                                 {u"CodSimplu"_s, u"T60"_s},
                                 {u"Cantitate"_s, side == window.Toc()->PProfilSus() ? 0 : 1}});
    }
    EXPECT_EQ(TCuttingList(*Order).Rows(u"PozProfil"_s, u"Ordine=1"_s).size(), 4U);
    Order->SetConsumulAFostModificat(true);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"PozProfil"_s, u"Ordine=1"_s), (TLines{"Dr", "Jos", "St"}));
}

TEST_F(Cutting, APieceLongerThanItsBarIsSplit) {
    AddFixedWindow(*Order);
    SetProfile(u"T60"_s, u"LungBara"_s, 0.9);
    SetProfile(u"T60"_s, u"LungBara2"_s, 0);
    const QString columns = u"LungP Unghi1 Unghi2 C_SuduraA C_SuduraB C_DifA C_DifB tipBara_ScurtareProfilStart"_s;
    SetProfile(u"T60"_s, u"ImpartPrInDebLaBara"_s, u"X"_s);
    EXPECT_EQ(Top(columns), (TLines{"503|45|90|3|0|0|-503|no", "503|90|45|0|3|-503|0|no"}));

    // 900 + 106 leaves 900 - 106 - 5 = 789 of the second bar, with which the next side of 1406 begins.
    SetProfile(u"T60"_s, u"ImpartPrInDebLaBara"_s, u"B"_s);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP"_s, u"PozProfil='Sus' OR PozProfil='Dr'"_s),
              (TLines{"900", "106", "789", "617"}));
    SetProfile(u"T60"_s, u"ImpartPrInDebLaBara_LungMin"_s, 200);
    EXPECT_EQ(Top(u"LungP C_DifA C_DifB tipBara_ScurtareProfilStart"_s), (TLines{"806|0|-200|yes", "200|-806|0|no"}));

    // The machine's stock has a remnant of 400.
    TDateLoc& database = *Engine->DateLoc();
    database.SeteazaTabel_StocProfile(1);
    database.ucDL.Execute(u"INSERT INTO StocProfile01 (Cod, Culoare, Lung, NrBucati) VALUES ('T60', 'Alb', 400, 1)"_s);
    TSqlQuery machine(&database.ucDL);
    machine.Open(u"SELECT 1 AS NrStoc, 4 AS Deb_GrosimeDisc"_s);
    EXPECT_EQ(TCuttingList(*Order, {.SetariMasini = &machine}).Rows(u"LungP C_DifA C_DifB"_s, u"PozProfil='Sus'"_s),
              (TLines{"400|0|-606", "606|-400|0"}));
}

TEST_F(Cutting, NoPartIsEmptyWhenWholeBarsHoldThePiece) {
    AddFixedWindow(*Order);
    SetProfile(u"T60"_s, u"LungBara2"_s, 0);
    SetProfile(u"T60"_s, u"ImpartPrInDebLaBara"_s, u"B"_s);
    TSqlQuery machine(&Engine->DateLoc()->ucDL);
    machine.Open(u"SELECT 10 AS Deb_PierdereLaInceput, 10 AS Deb_PierdereLaSfarsit"_s);
    const auto parts = [&](double bar, int shortest) {
        SetProfile(u"T60"_s, u"LungBara"_s, bar);
        SetProfile(u"T60"_s, u"ImpartPrInDebLaBara_LungMin"_s, shortest);
        return TCuttingList(*Order, {.SetariMasini = &machine}).Rows(u"LungP Unghi1 Unghi2"_s, u"PozProfil='Sus'"_s);
    };
    EXPECT_EQ(parts(1.01, 0), TLines{"1006|45|45"});                 // more than the usable 990
    EXPECT_EQ(parts(0.51, 0), (TLines{"510|45|90", "496|90|45"}));   // more than 2 x 490
    EXPECT_EQ(parts(1.01, 200), (TLines{"806|45|90", "200|90|45"})); // a shortest part is cut from the first
}

TEST_F(Cutting, DerivedPiecesAndTheirCycles) {
    AddFixedWindow(*Order);
    SetProfile(u"T60"_s, u"Functii"_s, u"mlPermlCul(A60, 100)"_s);
    SetProfile(u"A60"_s, u"Functii"_s, u"mlPermlCul(I60, 6) >POS(A, BasePr, 10)"_s);
    // Centred, 50 short of each end. Then 10 short of end A, so 1006 - 900 - 10 short of end B.
    EXPECT_EQ(Top(u"Ordine CodP LungP Unghi1 C_DifA C_DifB LungProfilBaza"_s),
              (TLines{"1|T60|1006|45|0|0|0", "1|A60|906|45|-50|-50|1006", "1|I60|900|45|-10|-96|1006"}));

    SetProfile(u"I60"_s, u"Functii"_s, u"mlPermlCul(A60, 0)"_s);
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"CodP"_s, u"PozProfil='Sus'"_s), (TLines{"T60", "A60", "I60", "A60"}));
    EXPECT_NE(list.ErrorText().find("A60: se apeleaz"), std::string::npos);
}

TEST_F(Cutting, SquareBeadsAndAGlassWithoutBeads) {
    AddFixedWindow(*Order);
    Settings.Write_BaghetaLa90(u"Sigma 60"_s, true);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP Unghi1 Unghi2"_s, u"Ordine=8"_s),
              (TLines{"912|90|90", "1272|90|90", "912|90|90", "1272|90|90"})); // upright: 1312 - 2 x 20

    Set(Catalogue.cdsUmpluturi, u"D16"_s, u"Grosime"_s, 19); // 4 + 19 + 4
    Settings.AdaugaBGChiarDacaSuntNecorespunzatoare = true;
    EXPECT_EQ(TCuttingList(*Order).Rows(u"CodP"_s, u"Ordine=8"_s), TLines(4, "G68")); // that of 28 is nearest
    Settings.AdaugaBGChiarDacaSuntNecorespunzatoare = false;
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"CodP"_s, u"Ordine=8"_s), TLines{});
    EXPECT_NE(list.ErrorText().find("grosime geam 27mm"), std::string::npos);
}

TEST_F(Cutting, AdditionalProfilesOfBeadsAndTheDrip) {
    TProfil& drip = AddTransomOverSash(*Order).Cercevele().front()->FProfilLacrimar;
    drip.Cod = u"L60"_s;
    drip.TipProfil = drip.TipProfilConsDeb = u"Lacrimar"_s;
    TDataSet& beads = Catalogue.cdsSipciSiGarnituri;
    ASSERT_TRUE(beads.Locate(u"CategorieCuloareProfil;Grosime"_s, {u"Alb"_s, 24}));
    beads.Edit();
    beads.FieldByName(u"ProfilSuplimentar"_s).SetAsString(u"A60"_s);
    beads.FieldByName(u"ProfilSuplimentarExt"_s).SetAsString(u"I60"_s);
    beads.Post();
    EXPECT_NE(TCuttingList(*Order).ErrorText().find("culoarea"), std::string::npos); // Alb names no outer colour
    ASSERT_TRUE(Catalogue.cdsCulori.Locate(u"Culoare"_s, u"Alb"_s));
    Catalogue.cdsCulori.Edit();
    Catalogue.cdsCulori.FieldByName(u"CuloareExt"_s).SetAsString(u"Alb"_s);
    Catalogue.cdsCulori.Post();
    // 1200 - 2 x 44; the bead inside two of 30; the outer one around the daylight 1072, with two mitres of 10.
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"Ordine CodP LungP"_s, u"PozProfil='1Sus'"_s),
              (TLines{"9|A60|1112", "8|G64|1052", "9|I60|1092"}));
    EXPECT_EQ(list.Rows(u"CodP LungP Unghi1 EsteInCCV"_s, u"Ordine=10"_s), TLines{"L60|1072|90|yes"});

    // Cut square, two of the inner ones lie between the others, of 30; the upper glass is 400 - 44 - 18 high.
    const auto inner = [&] {
        return TCuttingList(*Order).Rows(u"LungP"_s, u"CodP='A60' AND (PozProfil='1Sus' OR PozProfil='1Dr')"_s);
    };
    Settings.Write_BaghetaLa90PrSup(u"Sigma 60"_s, true);
    EXPECT_EQ(inner(), (TLines{"1112", "278"}));
    Settings.Write_BaghetaLa90PrSup_OrizScurte(u"Sigma 60"_s, true);
    EXPECT_EQ(inner(), (TLines{"1052", "338"}));
}

// The inner outline has sides of 1063.57, 1378.29, 912 and 831.09.
TEST_F(Cutting, AdditionalProfilesOfBeadsAtSlopedCorners) {
    AddShapedWindow(*Order, Sloped);
    TDataSet& beads = Catalogue.cdsSipciSiGarnituri;
    ASSERT_TRUE(beads.Locate(u"CategorieCuloareProfil;Grosime"_s, {u"Alb"_s, 24}));
    beads.Edit();
    PostValues(beads, {{u"ProfilSuplimentar"_s, u"A60"_s}, {u"ProfilSuplimentarExt"_s, u"I60"_s}});
    ASSERT_TRUE(Catalogue.cdsCulori.Locate(u"Culoare"_s, u"Alb"_s));
    Catalogue.cdsCulori.Edit();
    PostValues(Catalogue.cdsCulori, {{u"CuloareExt"_s, u"Alb"_s}});
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"LungP"_s, u"CodP='A60'"_s), (TLines{"1063.57", "1378.29", "912", "831.09"}));
    EXPECT_EQ(list.Rows(u"LungP"_s, u"Ordine=8"_s), (TLines{"993.59", "1295.3", "852", "784.1"})); // 30 further in
    // The daylight lies 20 inside the outline; the outer edge of a profile of 10 around it, 10 inside.
    EXPECT_EQ(list.Rows(u"LungP LungPInterior"_s, u"CodP='I60'"_s),
              (TLines{"1040.24|1016.92", "1350.63|1322.96", "892|872", "815.43|799.76"}));

    // Bent with its legs, whose daylight is 936 long, an arch of 456 x pi + 600 has them in its outer profile too.
    Order = NewOrder(*Engine);
    AddShapedWindow(*Order, {{0, 500, 500, 1}, {1000, 500}, {1000, 1500}, {0, 1500}})
        .SetBoltaCuplataCuProfileleAlaturate(true);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP LungPInterior"_s, u"CodP='I60'"_s),
              (TLines{"3924.57|3904.57", "892|872"}));
}

// White beads for glass of 24 get an inner additional profile.
void LayBeadsOnAdditionalProfiles(TBazaDateCDS& catalogue) {
    TDataSet& beads = catalogue.cdsSipciSiGarnituri;
    ASSERT_TRUE(beads.Locate(u"CategorieCuloareProfil;Grosime"_s, {u"Alb"_s, 24}));
    beads.Edit();
    PostValues(beads, {{u"ProfilSuplimentar"_s, u"A60"_s}});
}

// A corner of 1000 x 1400 is cut off. Inside the additional profiles, 74 inside the frame, the short sides that this makes
// have no length, and the beads beside them meet.
TEST_F(Cutting, BeadsMeetWhereAdditionalProfilesLeaveShortSidesNoRoom) {
    LayBeadsOnAdditionalProfiles(Catalogue);
    const double leg = 50 / std::sqrt(2);
    const std::vector<TTestCorner> one{{1000 - leg, 0}, {1000, leg}}; // 13.55 long on the inner outline
    const TLines corner{"1252|45|45", "1252|45|45", "852|45|45", "852|45|45"};
    constexpr int None = -1, Top = 0, Short = 1;
    const struct {
        std::vector<TTestCorner> Cut;
        int FalseMullion; // in place of that side; it has no such profile and no bead
        bool Square;
        TLines Beads;
    } cases[] = {
        {one, None, false, corner},
        {one,
         Top,
         false,
         {"1259.99|45|67.5", "1282|45|45", "31.12|67.5|67.5", "852|45|45"}}, // 13.55 + 30 - 30 * tan(22.5)
        {one, Short, false, corner},
        {one, Short, true, {"1212|90|90", "1212|90|90", "852|90|90", "852|90|90"}},
        // The second side would be 1.7 long beside the first one, which has no length itself.
        {{{940, 0}, {960, 5}, {1000, 40}}, None, false, corner},
        {{{930, 0}, {985, 20}, {1000, 60}},
         None,
         false,
         {"1248.71|45|55", "1252|45|45", "842.96|45|80", "852|45|45", "9.62|55|80"}},
        {{{950, 0, 8, 1}, {1000, 50}}, None, false, corner}, // an arch
    };
    for (const auto& c : cases)
        for (const bool mirrored : {false, true}) {
            SCOPED_TRACE((&c - cases) * 10 + mirrored);
            Settings.Write_BaghetaLa90(u"Sigma 60"_s, c.Square);
            std::vector<TTestCorner> corners{{0, 0}};
            corners.insert(corners.end(), c.Cut.begin(), c.Cut.end());
            corners.insert(corners.end(), {{1000, 1400}, {0, 1400}});
            const int count = int(corners.size());
            int side = c.FalseMullion;
            if (mirrored) { // side i is the mirrored side count - 1 - i
                const std::vector<TTestCorner> right = corners;
                for (int i = 0; i < count; ++i) {
                    const TTestCorner &start = right[size_t((count - i) % count)], &arch = right[size_t(count - 1 - i)];
                    corners[size_t(i)] = {1000 - start.X, start.Y, arch.Arch, arch.Direction};
                }
                side = count - 1 - side;
            }
            Order = NewOrder(*Engine);
            TFereastraUsa& window = AddShapedWindow(*Order, corners);
            if (c.FalseMullion != None) {
                window.FFormaNereg->LaturaDupaNr(side)->FProfil.TipProfilConsDeb = u"Stulp"_s;
                window.OchiRadacina()->Reface_FormaNCote();
            }
            const TCuttingList list(*Order);
            EXPECT_EQ(list.Rows(u"LungP"_s, u"CodP='A60'"_s).size(), size_t(count - (c.FalseMullion != None)));
            TLines rows;
            for (const std::string& row : list.Rows(u"LungP UnghiA UnghiB"_s, u"Ordine=8"_s)) {
                QStringList values = QString::fromStdString(row).split(u'|');
                if (values[1].toDouble() > values[2].toDouble()) values.swapItemsAt(1, 2);
                rows.push_back(values.join(u'|').toStdString());
            }
            std::ranges::sort(rows);
            EXPECT_EQ(rows, c.Beads);
        }
}

// The additional profiles reach 74 inside the frame from every side.
TEST_F(Cutting, APaneTooNarrowForTheAdditionalProfilesOfItsBeadsIsTold) {
    LayBeadsOnAdditionalProfiles(Catalogue);
    const struct {
        std::vector<TTestCorner> Outline;
        size_t Beads; // 0: there is no room
    } cases[] = {
        {{{0, 0}, {1000, 0}, {1000, 150}, {0, 150}}, 4},
        {{{0, 0}, {1000, 0}, {1000, 146}, {0, 146}}, 0},
        {{{0, 0, 80, -1}, {1000, 0}, {1000, 230}, {0, 230}}, 4}, // the top hangs down by 80 in the middle
        {{{0, 0, 80, -1}, {1000, 0}, {1000, 226}, {0, 226}}, 0},
        {{{0, 150, 150, 1}, {1000, 150}}, 2}, // an arch on its chord
        {{{0, 146, 146, 1}, {1000, 146}}, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Order = NewOrder(*Engine);
        AddShapedWindow(*Order, c.Outline);
        const TCuttingList list(*Order);
        EXPECT_EQ(list.Rows(u"LungP"_s, u"Ordine=8"_s).size(), c.Beads);
        EXPECT_EQ(list.Rows(u"LungP"_s, u"Ordine=9"_s).size(), c.Beads);
        EXPECT_EQ(list.ErrorText().find("prea mică pentru \"Adaus 60\"") == std::string::npos, c.Beads > 0);
    }
}

// The beads lie 44 inside the frame's outer edge. Where that leaves a side no length, the beads beside it would cross.
TEST_F(Cutting, AFrameThatHidesAWholeSideLeavesNoRoomForBeads) {
    const struct {
        std::vector<TTestCorner> Outline;
        size_t Beads;
    } cases[] = {
        {{{595, 0}, {605, 0}, {1200, 800}, {0, 800}}, 0}, // the tip of a triangle is cut off
        {{{550, 0}, {650, 0}, {1200, 800}, {0, 800}}, 4},
        {{{0, 0}, {980, 0}, {1000, 20}, {1000, 1400}, {0, 1400}}, 0},
        {{{0, 0}, {970, 0}, {1000, 30}, {1000, 1400}, {0, 1400}}, 5},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Order = NewOrder(*Engine);
        AddShapedWindow(*Order, c.Outline);
        const TCuttingList list(*Order);
        EXPECT_EQ(list.Rows(u"LungP"_s, u"Ordine=8"_s).size(), c.Beads);
        EXPECT_EQ(list.ErrorText().find("prea mică pentru \"24 Clar\"") == std::string::npos, c.Beads > 0);
    }
}

// A false mullion has no bead. The additional profiles are 30 wide, their outer edges lie 44 inside the frame.
TEST_F(Cutting, BeadsBesideASideWithoutOneEndWithTheirAdditionalProfilesInFlatCorners) {
    LayBeadsOnAdditionalProfiles(Catalogue);
    const struct {
        std::vector<TTestCorner> Outline;
        int FalseMullion;
        bool Square, SquareAdditional;
        QString Side;
        std::string AdditionalProfile, Bead; // length and angles
    } cases[] = {
        // 154.17 - 30 / tan 87.62 - 30, beside a slope.
        {{{0, 160}, {1200, 60}, {1400, 60}, {1400, 1500}, {0, 1500}},
         0,
         false,
         false,
         u"1L1"_s,
         "154.17|87.6|45",
         "122.92|87.6|45"},
        // 461.31 + 30 x tan 6.87 - 30, beside an arch between two shoulders.
        {{{0, 60}, {500, 60, 60, 1}, {1500, 60}, {2000, 60}, {2000, 1500}, {0, 1500}},
         1,
         false,
         false,
         u"1L2"_s,
         "461.31|96.9|45",
         "434.96|96.9|45"},
        // A jamb below an arch of 522.67, at 150.73. Only the end at the bottom is 20 short.
        {{{0, 300, 300, 1}, {1000, 300}, {1000, 1500}, {0, 1500}},
         0,
         true,
         false,
         u"1Dr"_s,
         "1144.76|75.4|45",
         "1086.81|75.4|90"},
        // Cut square, the additional profile runs up to the arch, and so does the bead: 74 inside the frame that is 47.4
        // higher.
        {{{0, 300, 300, 1}, {1000, 300}, {1000, 1500}, {0, 1500}},
         0,
         true,
         true,
         u"1Dr"_s,
         "1114.76|150.7|90",
         "1142.16|150.7|90"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Settings.Write_BaghetaLa90(u"Sigma 60"_s, c.Square);
        Settings.Write_BaghetaLa90PrSup(u"Sigma 60"_s, c.SquareAdditional);
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddShapedWindow(*Order, c.Outline);
        window.FFormaNereg->LaturaDupaNr(c.FalseMullion)->FProfil.TipProfilConsDeb = u"Stulp"_s;
        window.OchiRadacina()->Reface_FormaNCote();
        const TCuttingList list(*Order);
        const QString side = u" AND PozProfil='"_s + c.Side + u"'"_s;
        EXPECT_EQ(list.Rows(u"LungP UnghiA UnghiB"_s, u"Ordine=9"_s + side), TLines{c.AdditionalProfile});
        EXPECT_EQ(list.Rows(u"LungP UnghiA UnghiB"_s, u"Ordine=8"_s + side), TLines{c.Bead});
    }
}

TEST_F(Cutting, SquareBeadsAreMitredWhereTwoOfOneDirectionMeet) {
    AddShapedWindow(*Order, {{0, 200}, {800, 0}, {1600, 200}, {1600, 1500}, {0, 1500}});
    AddShapedWindow(*Order, {{0, 1800}, {500, 0}, {1000, 1800}}); // 31.05 at the apex, 74.48 at the bottom
    AddShapedWindow(*Order, {{0, 600}, {1000, 0}, {1000, 680}, {0, 680}});
    Settings.Write_BaghetaLa90(u"Sigma 60"_s, true);
    const TCuttingList list(*Order);
    // Angles are listed to half a degree; the apex of 151.93 is mitred. The jambs, 1221.65, stop 20 / sin 104.04 and 20
    // short. At 104.04 the inner edge is longer by 20 x tan 14.04.
    EXPECT_EQ(list.Rows(u"LungP LungPTotal UnghiA UnghiB"_s, u"Ordine=8 AND PozFerUsa=1"_s),
              (TLines{"779.27|784.27|104|76", "779.27|784.27|76|104", "1181.03|1186.03|104|90", "1512|1512|90|90",
                      "1181.03|1186.03|90|104"}));
    EXPECT_EQ(list.Rows(u"LungP UnghiA UnghiB"_s, u"Ordine=8 AND PozFerUsa=2"_s),
              (TLines{"1631.11|74.5|15.5", "1631.11|15.5|74.5", "884.22|74.5|74.5"}));
    // On the left the inner outline is 11.09 high, which the bead below fills alone.
    EXPECT_EQ(list.Rows(u"PozProfil"_s, u"Ordine=8 AND PozFerUsa=3"_s), (TLines{"1L0", "1L1", "1L2"}));
}

TEST_F(Cutting, ASteelLongerThanItsBarIsDividedForEachPiece) {
    AddFixedWindow(*Order, 1000, 1400, 2);
    SetProfile(u"R61"_s, u"LungBara"_s, 0.9);
    SetProfile(u"R61"_s, u"ImpartPrInDebLaBara"_s, u"B"_s);
    const TLines rows = Top(u"BucatiDebO0"_s);
    ASSERT_EQ(rows.size(), 2U);
    for (const std::string& row : rows) {
        const std::vector<double> parts = ImpartiriLaBaraDinText(QString::fromStdString(row)).at(0).Bucati;
        ASSERT_EQ(parts.size(), 2U);
        EXPECT_DOUBLE_EQ(parts[0] + parts[1], 998);
        EXPECT_LE(std::ranges::max(parts), 900);
    }
}

TEST_F(Cutting, PiecesThatTheLinksOfAnAccessoryDerive) {
    Set(Catalogue.cdsAccesorii, u"SPR"_s, u"DimDebitare"_s, u"X"_s);
    Set(Catalogue.cdsAccesorii, u"SPR"_s, u"Functii"_s, u"AccExp(CLM, X/1000, 2, Sus)"_s);
    Set(Catalogue.cdsAccesoriiComp, u"CLM"_s, u"DimDebitare"_s, u"X"_s);
    Set(Catalogue.cdsAccesoriiComp, u"CLM"_s, u"UM"_s, u"m"_s);
    AddAccessory(u"Set prindere"_s, 3, 1200);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"CodP LungP NrBucati PozProfil DenAccesoriu"_s),
              TLines{"CLM|1200|6|Sus|Set prindere,  (1200mm)"});

    // An obtuse cut adds its width to the piece, an acute one takes it from the inner edge.
    Set(Catalogue.cdsAccesorii, u"SPR"_s, u"Functii"_s, u"AccExp(CLM, 1, 1, Sus, , 135, 45)"_s);
    Set(Catalogue.cdsAccesoriiComp, u"CLM"_s, u"C_Total"_s, 40);
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP LungPInterior LungP_UnCap"_s), TLines{"1040|1000|1080"});
}

TEST_F(Cutting, AnAccessoryInsideAnotherIsCutForEachOfThem) {
    for (const QString& code : {u"SPR"_s, u"PVZ"_s}) Set(Catalogue.cdsAccesorii, code, u"DimDebitare"_s, u"X"_s);
    Set(Catalogue.cdsAccesoriiComp, u"CLM"_s, u"DimDebitare"_s, u"X"_s);
    Set(Catalogue.cdsAccesorii, u"SPR"_s, u"Functii"_s, u"AccExp(PVZ, X/1000, 2)\nAccExp(CLM, 0.1)"_s);
    Set(Catalogue.cdsAccesorii, u"PVZ"_s, u"Functii"_s, u"AccExp(CLM, X/2000, 4)"_s);
    AddAccessory(u"Set prindere"_s, 3, 1200);
    Order->FAccesorii->PAccesoriu(0)->CodUnicElement = 7;
    EXPECT_EQ(TCuttingList(*Order).Rows(u"CodP LungP NrBucati"_s),
              (TLines{"PVZ|1200|6", "CLM|600|24", "CLM|100|3"})); // 3 x 2, 3 x 2 x 4, 3
    EXPECT_EQ(TCuttingList(*Order, {.swCuID = true}).Rows(u"NrBucati ID_Sertar CodUnicElement"_s, u"LungP=600"_s),
              (TLines{"8|1|7", "8|2|8", "8|3|9"}));

    Set(Catalogue.cdsAccesorii, u"PVZ"_s, u"Functii"_s, u"AccExp(SPR, 1)"_s);
    EXPECT_NE(TCuttingList(*Order).ErrorText().find("Set prindere: se apeleaz"), std::string::npos);
}

TEST_F(Cutting, GlazingBarsAreCutBetweenTheirCrossings) {
    TOchi& glass = OpeningAt(AddFixedWindow(*Order), 500, 700);
    glass.AddSprosuri(u"SA1"_s, u"Spros"_s, u"SA1"_s, u"Spros"_s, tsAPLICAT);
    TSprosuri& bars = *glass.FSprosuri;
    bars.FCuloareInt.Culoare = bars.FCuloareInt.CategorieCuloare = u"Alb"_s;
    bars.FCuloareExt = bars.FCuloareInt;
    bars.FC_Total = 12.5;
    bars.CalculeazaInt1Int2();
    bars.AddSpros(700, true);
    bars.AddSpros(400, false);
    Set(Catalogue.cdsSprAplPr, u"SA1"_s, u"CotaImpartireOriz"_s, 10);
    Set(Catalogue.cdsSprAplPr, u"SA1"_s, u"CotaCapatImpartire"_s, 3);
    Set(Catalogue.cdsSprAplPr, u"SA1"_s, u"CotaCapat"_s, 5);
    // The daylight runs from 64 to 936 and to 1336: 400 - 64 - 13, 936 - 400 - 13, 1272 - 2 x 5; one for each face.
    EXPECT_EQ(TCuttingList(*Order).Rows(u"PozProfil LungP NrBucati CuloareP"_s, u"Ordine=14"_s),
              (TLines{"1O|323|2|Alb", "1O|523|2|Alb", "1V|1262|2|Alb"}));
}

TEST_F(Cutting, InnerGlazingBarsOfTwoColours) {
    TOchi& glass = OpeningAt(AddFixedWindow(*Order), 500, 700);
    glass.AddSprosuri(u"SI1"_s, u"Spros"_s, u"SI1"_s, u"Spros"_s, tsINTERIOR);
    TSprosuri& bars = *glass.FSprosuri;
    bars.FCuloare.Culoare = bars.FCuloare.CategorieCuloare = u"Alb"_s;
    bars.FCuloare.CodCuloare = u"01"_s;
    bars.FCuloareExt.Culoare = u"Maro"_s;
    bars.FCuloareExt.CategorieCuloare = u"Color"_s;
    bars.FCuloareExt.CodCuloare = u"08"_s;
    bars.CalculeazaInt1Int2();
    bars.AddSpros(400, false);
    Set(Catalogue.cdsSprIntPr, u"SI1"_s, u"CodSprVertical"_s, u"SI2"_s);
    Settings.SprosuriInterioareBicolore = true;
    EXPECT_EQ(TCuttingList(*Order).Rows(u"CodP TipProfil CuloareP CodCuloareP NrBucati"_s, u"Ordine=13"_s),
              TLines{"SI2|SprosInt|Alb;Maro|0108|1"});
}

TEST_F(Cutting, AccessoriesOfTheOrder) {
    Set(Catalogue.cdsAccesorii, u"PVZ"_s, u"DimDebitare"_s, u"X"_s);
    Set(Catalogue.cdsAccesorii, u"RUL"_s, u"ScriptConsDeb"_s,
        u"begin NV_AddCutItem('LAM', Width - 10, 2.5, 0, 'Sus', 45, 90, 'Alb'); NV_AddItem('CLM', 1, '', '', '', 30, "
        u"40); "
        u"NV_AddWeldingFrame(500, 600, 'LAM', '', '', 2); end."_s);
    AddAccessory(u"Pervaz"_s, 2.5, 1200); // no whole number of pieces
    AddAccessory(u"Pervaz"_s, 2, 1200);
    AddAccessory(u"Pervaz"_s, 1.75, 0); // metres
    AddAccessory(u"Rulou"_s, 3, 1200, 1400);
    AddAccessory(u"Cheie"_s, 1, 0); // is not cut
    const TCuttingList list(*Order);
    EXPECT_EQ(list.ErrorText(), "");
    EXPECT_EQ(list.Rows(u"CodP LungP Unghi1 NrBucati ID_Sertar IndexAccesoriu PozFerUsa Imagine"_s),
              (TLines{"PVZ|1200|90|2|1|1|-1|-1", "PVZ|1750|90|1|3|2|-1|-1", "LAM|1190|45|6|4|3|-1|-1"}));
    EXPECT_EQ(list.Welds(u"CodP DimX DimY NrBucati NrLaturi"_s), TLines{"LAM|500|600|6|4"});
    EXPECT_EQ(LinesOf(Engine->DateList()->cdsAccCompOptiGeam, u"Cod Denumire NrBuc X Y"_s),
              TLines{"CLM|Clema|3|30|40"});
}

TEST_F(Cutting, ScriptsThatFailAreToldAndTheRunGoesOn) {
    AddFixedWindow(*Order);
    Set(Catalogue.cdsAccesorii, u"RUL"_s, u"ScriptConsDeb"_s,
        u"begin NV_AddCutItem('LAM', 9, 1, 0, '', 90, 90, 'parent'); end."_s);
    AddAccessory(u"Rulou"_s, 1, 1200, 1400);
    Settings.Debitare_Script = u"begin StrToInt('x'); end."_s;
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"CodP"_s).size(), 8U);
    EXPECT_NE(list.ErrorText().find(": T60, Toc 60: "), std::string::npos);
    EXPECT_NE(list.ErrorText().find("cere culoare"), std::string::npos);
    EXPECT_TRUE(Order->FAccesorii->EroriLaCalculareConsDeb());
}

TEST_F(Cutting, FittedHardwareAndHingesForWelding) {
    AddTransomOverSash(*Order); // hinged on the right; it reaches the frame's bottom, not its top
    Set(Catalogue.cdsArticoleFeronerie, u"COL"_s, u"Variabil"_s, u"X"_s);
    Set(Catalogue.cdsArticoleFeronerie, u"COL"_s, u"CerceveleAcceptate"_s, u"U60"_s);
    Engine->VarNV()->SList_SuduraCodBalamale = Engine->VarNV()->SList_SuduraCodBalamaleJosCcv = {u"B20"_s, u"B40"_s};
    const TCuttingList list(*Order, {.swFeronerie = true});
    EXPECT_EQ(list.Rows(u"Feronerie NrBucati"_s, u"Ordine=100"_s), TLines{"2  COL Coltar|1"});
    EXPECT_NE(list.ErrorText().find("'COL  Coltar' nu este definit pentru cerceveaua 'C60"), std::string::npos);
    EXPECT_EQ(list.Welds(u"HOLLINGER_MSE_Balama BalamaleToc BalamaJosCcv"_s), (TLines{"02|DrJos|", "00||D"}));
}

TEST(Steels, AdjustmentsMoveTheLeaderAndDropWhatHasNoLength) {
    const auto steel = [](const QString& code, double adjustment, int parent = -1, double deviation = 0) {
        TCodOtelDXF made;
        made.Cod = code;
        made.AjustareLungime = adjustment;
        made.IndexParinte = parent;
        made.DeviatieDebitare = deviation;
        return made;
    };
    const struct {
        TArrayOfTCodOtelDXF Steels;
        std::string Expected; // codes, length, set-backs, handle height, warnings
    } cases[] = {
        {{steel(u"A"_s, -20)}, "A 980 20 20 490 0"},
        {{steel(u"A"_s, 15)}, "A 1015 2 3 508 0"}, // 8 and 7
        {{steel(u"A"_s, 30)}, "A 1030 -5 -5 515 1"},
        {{steel(u"A"_s, -1000), steel(u"B"_s, 0, 0), steel(u"C"_s, 0, -1, 4)}, "C 1004 10 10 500 1"},
        {{steel(u"A"_s, -1001)}, " 1000 10 10 500 1"},
    };
    for (auto [steels, expected] : cases) {
        TStringTree warnings;
        TDimensiuni_DimDebGen sizes{.LungO = 1000, .C_OtelA = 10, .C_OtelB = 10};
        double unrounded = 1000, handle = 500;
        const auto adjusted = AjusteazaLungimiOtel(
            {steels, sizes, unrounded, handle, false, 1000, 1000, 0, true, true, {}, warnings.AddChild({})},
            *SharedEngine().FunctiiNV(), *SharedEngine().RS());
        EXPECT_EQ(adjusted.has_value(), !steels.empty());
        QString found;
        for (const TCodOtelDXF& left : steels) found += left.Cod;
        for (const double value : {sizes.LungO, sizes.C_OtelA, sizes.C_OtelB, handle, warnings.Count() - 1.0})
            found += u' ' + FloatInText(value);
        EXPECT_EQ(found.toStdString(), expected);
    }
}

} // namespace
