// Pieces that the sample orders lack: other corner joints, windows turned inside out, arches bent in one piece, welded
// bars, what meets a profile along its length, and what a panel, an installation, a filling or an accessory brings.
// The sizes of the profiles stand in SampleOrdersTest.cpp.
#include "containers/FolderCache.h"
#include "design/calculation/cutting/RanduriFeronerie.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/creation/CreareCercevea.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/localdb/DateLoc.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "tests/design/cutting/CuttingFixture.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestCatalogue.h"

namespace {

// Builds small orders on a test catalogue, mostly to cut them and compare the rows with lengths,
// angles and joints worked out by hand. The run happens in the constructor of TCuttingList and
// fills tables of the engine, so a change to the catalogue, a setting or a window shows only in a
// list made after it. Tests of the Cutting fixture change its catalogue in place; two others alter
// a plant first and then make an engine from it. SetWhere edits the row that its key finds and
// leaves the writing to PostValues.
void SetWhere(TDataSet& table, const TNVNameValuePair& key, const TPerechi& values) {
    // Locate also makes the found row the current one, which Edit then opens. Without the check, a
    // key that matches nothing would let the values land in another row.
    NV_CHECK(table.Locate(key.Name, key.Value));
    table.Edit();
    PostValues(table, values);
}

TEST_F(Cutting, HflCornersCutTwoSidesSquare) {
    SetWhere(Catalogue.cdsSetariSeriiProfile, {u"SerieProfile"_s, u"Sigma 60"_s}, {{u"PermiteImbTehnoHFL"_s, u"X"_s}});
    TFereastraUsa& window = PutSash(AddFixedWindow(*Order), 500, 700, mdOBS);
    window.SetPermiteImbTehnoHFL(true);
    window.SetTipImbColtDorita(1);
    // Cuts anew at each call, so the second check sees the setting that is switched in between.
    // The upper and the left side of each ring are enough to show both kinds of cut.
    const auto sides = [&] {
        return TCuttingList(*Order).Rows(u"LungP LungPInterior Unghi1 Unghi2"_s,
                                         u"Ordine<=5 AND (PozProfilSimplu='Sus' OR PozProfilSimplu='St')"_s);
    };
    // The frame's lying sides and the sash's upright ones; the sash is 928 x 1328.
    EXPECT_EQ(sides(), (TLines{"1006|1006|90|90", "1406|1278|45|45", "934|782|45|45", "1334|1334|90|90"}));
    // This takes the weld's 2 x 3 off the square cuts alone: 1006 becomes 1000 and 1334 becomes
    // 1328, while the mitred 1406 and 934 keep it.
    Settings.SetariDiverse_cbxImbColtHFLFaraCotaSuduraLa90 = true;
    EXPECT_EQ(sides(), (TLines{"1000|1000|90|90", "1406|1278|45|45", "934|782|45|45", "1328|1328|90|90"}));
}

TEST_F(Cutting, AFrameThatOpensOutwardsIsTurnedInsideOut) {
    for (const QString& face : {u"CuloareInt"_s, u"CuloareExt"_s})
        SetWhere(Catalogue.cdsCulori, {u"Culoare"_s, u"Alb/Maro"_s}, {{face, u"Alb"_s}});
    Settings.Write_PermiteDescExtDoarInToc(u"Sigma 60"_s, false);
    Order->SetCuloare({u"Alb/Maro"_s});
    TFereastraUsa& window = AddArchedWindow(*Order, 1200, 1600, 300);
    window.FCreataCaFiindCuDeschidereExterior = true;
    Divide(window, 600, 1000, true);
    // The editor is told the window but no opening, so the selection decides where the sash goes:
    // to the right of the bar.
    window.SelecteazaOchi(OpeningAt(window, 900, 1000).FNrOchi);
    TCreareCercevea editor(&*Engine);
    editor.InitializariDupaCreare(window, mdOBS);
    // Finalizeaza may only follow a sash that was accepted, so a refusal ends the test here.
    ASSERT_TRUE(editor.PuneCerceveaua());
    editor.Finalizeaza();

    const TCuttingList list(*Order);
    // The arch has a radius of (600² + 300²) / (2 x 300) = 750. Its inner line, 64 further in,
    // meets that of the upright side 21.9 below the outer corner, and atan(64 / 21.9) is 71.1. The
    // ends A and B keep their angles, but the cuts 1 and 2 come out swapped because the frame is
    // turned.
    EXPECT_EQ(list.Rows(u"UnghiA UnghiB Unghi1 Unghi2"_s, u"Ordine=1 AND PozProfil='Dr'"_s), TLines{"71.1|45|45|71.1"});
    // AND binds closer than OR: the filter takes the bar, whatever its place, and the bottom
    // pieces of the frame and the sash. Frame and bar swap their two colours, the sash keeps them.
    EXPECT_EQ(list.Rows(u"CodP CuloareP CodCuloareP InvSensLaDescExt"_s,
                        u"Ordine=3 OR PozProfilSimplu='Jos' AND Ordine<=5"_s),
              (TLines{"T60|Maro/Alb|81|yes", "B60|Maro/Alb|81|yes", "E60|Alb/Maro|18|no"}));
    EXPECT_EQ(list.Welds(u"CuloareP"_s), (TLines{"Maro/Alb", "Alb/Maro"}));
}

TEST_F(Cutting, AHalfCircleIsBentInOnePieceWithItsLegs) {
    TFereastraUsa& window = PutSash(AddArchedWindow(*Order, 1200, 1600, 600), 600, 1000, mdOBS);
    // Set once on the window, this shows in the frame, the sash and the bead alike. The frame's
    // piece is pi x 600 + 2 x 1000 + 600 + 6 = 4490.96; a bead is not welded, so its piece is pi x
    // 508 + 2 x 908 + 600 = 4011.93.
    window.SetBoltaCuplataCuProfileleAlaturate(true);
    // Half circles of the radii 600, 564 and 508, two legs down to 1600, 1564 and 1508, 600 for bending; 6 for welds.
    EXPECT_EQ(TCuttingList(*Order).Rows(u"Ordine LungP Unghi1 Unghi2 CodO0"_s),
              (TLines{"1|4490.96|45|45|", "1|1206|45|45|R61", "5|4305.86|45|45|", "5|1134|45|45|R61",
                      "8|4011.93|45|45|", "8|1016|45|45|"}));
    // The legs belong to the bent pieces and vanish with them, so only the bottoms remain: 1200 +
    // 6, 2 x 564 + 6 and 2 x 508.
    Settings.SetariDiverse_ExcludeBolteleLaDimDebitare = true;
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP"_s), (TLines{"1206", "1134", "1016"}));
}

TEST_F(Cutting, BarsMeetTheFacesOfATransom) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1400);
    Divide(window, 600, 700, false, 400);
    // The transom at 400 has to be there first: only then do the heights 200 and 900 pick the
    // opening above and the one below it.
    Divide(window, 600, 200, true, 300);
    Divide(window, 600, 900, true, 800);
    // The transom is cut from 49 to 1151. Like a side, each face is measured from its end, clockwise around its opening:
    // the upper one from the left, the lower one from the right.
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP LegT1 LegT2"_s, u"Ordine=3 AND PozProfilSimplu='O'"_s),
              TLines{"1102|251,251,90,|351,351,90,"});
    // Clockwise, the top side ends on the right and the bottom side on the left, and the weld puts
    // each end 3 further out: 1200 - 300 + 3 = 903 and 800 + 3 = 803.
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LegT1"_s, u"Ordine=1 AND PozObligProfilOV='O'"_s),
              (TLines{"903,903,90,", "803,803,90,"}));
    // End A of an upright bar is its top: 18 from the transom's axis, where it has no fastening; B is 44 + 5 inside.
    EXPECT_EQ(TCuttingList(*Order).Rows(u"LungP C_DifA C_DifB"_s, u"PozProfilSimplu='V' AND LungP>900"_s),
              TLines{"933|-18|-49"});
}

TEST_F(Cutting, AnArchedBarIsCutAlongItsAxis) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1800);
    Divide(window, 600, 900, false, 800);
    window.SetBandouSelectat({0, 0, 0});
    CurbeazaBandoulSelectat(window, 200);
    // A bent bar has no fastening: from 44 to 1156 on a radius of 1000 about the middle, and 600 for bending.
    const TLines lengths = TCuttingList(*Order).Rows(u"LungP"_s, u"Ordine=3"_s);
    // Without exactly one row the next line would read past the end or check the wrong piece.
    ASSERT_EQ(lengths.size(), 1U);
    // The rise of 200 over the width of 1200 gives the radius (600² + 200²) / (2 x 200) = 1000.
    // Half the bar reaches 1156 - 600 = 556 from the middle, so the arc is 2 x 1000 x asin(556 /
    // 1000), about 1179.
    EXPECT_NEAR(QString::fromStdString(lengths[0]).toDouble(), 2000 * std::asin(0.556) + 600, 0.5);
}

// The gaps beside the handle and below the arch are wider by 1.2 here.
TEST(CuttingOnOtherCatalogues, AnArchedSashKeepsItsArchWhenItsGapsDiffer) {
    TTestPlant plant;
    // The rows are changed before the engine is made from the plant.
    ChangeAllRows(plant, u"SetariSeriiProfile.cds"_s,
                  {{u"LuftAuto_AdancimeProfil"_s, 70}, {u"LuftAuto_CotaLuftMin"_s, 11}});
    TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = PutSash(AddArchedWindow(*order, 1200, 1500, 600), 600, 800, mdOBS);
    const TFormaNereg& sash = *OpeningAt(window, 600, 800).FFormaNereg;
    const TLatura& arch = *sash.LaturaSus();
    // With equal gaps the two checks below would prove nothing about gaps that differ, so the test
    // stops here in that case.
    ASSERT_NE(arch.FProfil.C_LuftSupCcvTotal(), sash.LaturaSt()->FProfil.C_LuftSupCcvTotal());
    EXPECT_NEAR(sash.Top(), 36 + arch.FProfil.C_LuftSupCcvTotal(), 0.5);
    // The larger gap moves the arch down, but its radius stays that of the frame less 36: 600 - 36
    // = 564.
    EXPECT_NEAR(arch.RazaCerc(), 564, 1);
}

TEST_F(Cutting, AMachineWeldsTwoBarsOfADirection) {
    // Under this rule both ends of a bar are cut at 4545, and the bar is entered in the row of its
    // weld.
    SetProfile(u"B60"_s, u"RegulaPrindereBandou"_s, 10);
    TFereastraUsa& window = AddFixedWindow(*Order, 2000, 1400);
    // The point (200, 700) lies in the leftmost opening after each step, so the bars can go in
    // from the right. The order of placing thus runs against the order from the left, and the
    // check can tell which of them chooses the pair: 500 is placed last and is left over.
    for (const double at : {1500, 1000, 500}) Divide(window, 200, 700, true, at);
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"Unghi1 Unghi2"_s, u"Ordine=3"_s), TLines(3, "4545|4545"));
    // The first two that were placed, from the left; 1400 - 2 x (44 + 5) long.
    EXPECT_EQ(list.Welds(u"BndVert1_Cod BndVert1_Cota BndVert2_Cota BndVert1_Lung BndVertNeSud_Cota BndOriz1_Cod"_s),
              TLines{"B60|1000|1500|1302|500|"});
}

TEST_F(Cutting, HingesBesideAWeldedBarAndOnTheFrame) {
    SetProfile(u"B60"_s, u"RegulaPrindereBandou"_s, 10);
    TFereastraUsa& window = AddFixedWindow(*Order, 1400, 1000);
    Divide(window, 700, 500, true);
    // The inner call fills the left half and gives back the window for the outer one. Both sashes
    // hang on their right side, so the left one has its hinge on the bar and the right one on the
    // frame.
    PutSash(PutSash(window, 300, 500, mdOBD), 1000, 500, mdOBD);
    // The top hinge on the frame is listed with an empty code, the bottom one with B20. Its place
    // counts from the top: 1000 - 56 = 944.
    Engine->VarNV()->SList_SuduraCodBalamale = {u"B20"_s, u"B40"_s};
    // The sets name a bottom hinge only. It lies at the sash's rebate, 56 above the frame's edge.
    EXPECT_EQ(TCuttingList(*Order).Welds(u"HOLLINGER_MSE_Balama BalamaleToc CoduriBalamaleToc ToateBalamaleToc_Cota "
                                         u"BndVert1_Balamale BndVert1_CoduriBalamale BndVert1_ToateBalamaleBnd_Cota"_s,
                                         u"SW_TOC='X'"_s),
              TLines{"03|DrSus,DrJos|,B20|944|StJos|B20|944"});
}

TEST(Rods, WithTheirPinsAndHardwareAlongTheProfiles) {
    const TTestPlant plant;
    const auto change = [&](const QString& code, const TPerechi& values) {
        ChangeRow(plant, u"ArticoleFeronerie.cds"_s, {u"Cod_Mag"_s, code}, values);
    };
    // The drawing gives the rod its length: RH is the height of the rebate, 1344 - 56 = 1288, and
    // less 100 that makes 1188. The bar length is given in metres and comes out as 3000.
    change(u"CR2"_s, {{u"UM"_s, u"m"_s},
                      {u"TipArticol"_s, u"TijaCremon"_s},
                      {u"LungBara"_s, 3},
                      {u"Desen"_s, u"SetLength(RH-100)"_s}});
    // The pin stands 300 above the lower end of the rebate, at 1344 - 300 = 1044 from the top of
    // the window.
    change(u"COL"_s, {{u"TipArticol"_s, u"PinPeTija"_s},
                      {u"Referinta"_s, u"JosDr"_s},
                      {u"Cota"_s, 300},
                      {u"Lungime"_s, 0},
                      {u"AfisCotaInDeb"_s, u"X"_s}});
    change(u"BLK"_s, {{u"AfisCotaInDeb"_s, u"X"_s}, {u"LocMontaj"_s, u"T"_s}});
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    TOchi& sash = *PutSash(AddFixedWindow(*order), 500, 700, mdOBD).OchiuriCuCcvSort().front();
    SetWhere(*sash.FcdsSetFer, {u"Cod"_s, u"CR2"_s},
             {{u"CoteBlocatori"_s, u"200"_s}, {u"CoduriBlocatori"_s, u"BLK"_s}});
    // This has to follow the change to the set, which names the blocker BLK and its place 200, and
    // to precede the run.
    order->AdaugaBlocatoriObjLaDetaliiBlocatori(*sash.FParinteFereastraUsa);

    // The sash runs from 36 to 1364, its rebate from 56 to 1344. Left sides are measured from the top.
    const TCuttingList list(*order);
    EXPECT_EQ(list.Rows(u"CodP PozProfil LungP UM LungBara CotePeProfil PiesePeProfil"_s, u"Ordine=12"_s),
              TLines{"CR2|1St|1188|ml|3000|300.0|COL, Coltar"});
    EXPECT_EQ(list.Rows(u"Ordine LegT1"_s, u"Ordine<=5 AND SwLegaturaT1>0"_s),
              (TLines{"1|1147,1147,90,BLK;1347,1347,90,BLK", // the rod's blocker, 1344 - 200 + 3; the set's own
                      "5|1008,1028,90,COL"}));               // 1344 - 300 - 36, and with the lip
}

TEST(Rods, OnlyPinsStrictlyOnTheRodCount) {
    const auto row = [](const QString& kind, double place, const QString& side = u"St"_s) {
        TRandFeronerie made;
        made.TipArticol = kind;
        made.Cantitate = 1;
        made.PozProfilRO = side;
        made.LungDinDesen = 500;
        made.X1DirCeasPeFalt = place;
        return made;
    };
    // The rod runs from 1000 to 1500. The pin at 1100 counts, 100 along it; the one at 1500 only
    // touches the end, the one at 1300 is on the other side, and the handle at 1200 is no pin.
    std::vector set{row(u"TijaCremon"_s, 1000), row(u"PinPeTija"_s, 1100), row(u"PinPeTija"_s, 1500),
                    row(u"Cremon"_s, 700),      row(u"Maner"_s, 1200),     row(u"PinPeTija"_s, 1300, u"Dr"_s)};
    EXPECT_EQ(PozitiiPiniPeTija(set[0], set).Cote, u"100.0"_s);
    // Nothing but the direction of the rod changes between the two checks.
    set[0].InversCeasului = true;
    EXPECT_EQ(PozitiiPiniPeTija(set[0], set).Cote, u"300.0"_s);
}

TEST_F(Cutting, InstallationAndFillingBringProfiles) {
    // Gives SPUMA the kind and the unit it needs to be cut. DIB10, which the function below also
    // names, gets no kind.
    SetWhere(Catalogue.cdsArticoleMontaj, {u"Cod_Mag"_s, u"SPUMA"_s},
             {{u"TipProfil"_s, u"ProfilAuxiliar"_s}, {u"UM"_s, u"m"_s}});
    // Lengths are in metres and an argument left empty keeps its default. For a width of 1000,
    // X/1000 gives 1000 mm; 2 pieces for each of 3 windows make 6; only the first angle is given,
    // so the second stays 90.
    SetWhere(Catalogue.cdsMontaj, {u"TipMontaj"_s, u"Cu montaj"_s},
             {{u"FunctiiFereastra"_s, u"ProfilExp(SPUMA,, X/1000, 2,, 45)\nProfilExp(DIB10,, 1)"_s},
              {u"FunctiiPanou"_s, u"ProfilExp(SPUMA,, 0.7)"_s}});
    SetWhere(Catalogue.cdsUmpluturi, {u"Cod_Mag"_s, u"PAN"_s},
             {{u"Tip_Profil"_s, u"ProfilAuxiliar"_s}, {u"UM"_s, u"m"_s}, {u"LungBara"_s, 4}});
    // 4 pieces of 300 for each pane: 12 for the three equal windows, 4 for each member of the
    // panel.
    SetWhere(Catalogue.cdsTipuriUmplutura, {u"Denumire"_s, u"24 Clar"_s},
             {{u"Functii"_s, u"ProfilExp(PAN,, 0.3, 4)"_s}});
    AddFixedWindow(*Order, 1000, 1400, 3);
    AddPanelOfTwo(*Order);
    // The members of a panel have no installation of their own; an article without a kind is not cut.
    const TCuttingList list(*Order);
    // DIB10 is passed over without a complaint.
    EXPECT_EQ(list.ErrorText(), "");
    EXPECT_EQ(list.Rows(u"PozFerUsa CodP LungP Unghi1 Unghi2 NrBucati"_s, u"Ordine=10"_s),
              (TLines{"1|SPUMA|1000|45|90|6", "2000|SPUMA|700|90|90|1"}));
    EXPECT_EQ(list.Rows(u"PozFerUsa LungP NrBucati LungBara EsteInCCV"_s, u"Ordine=15"_s),
              (TLines{"1|300|12|4000|no", "2001|300|4|4000|yes", "2002|300|4|4000|no"}));
}

TEST_F(Cutting, ABeadBringsProfilesOfTheDaylightsLength) {
    // The function is worked out for each bead with the daylight length of its own side, so a
    // rectangle brings two pairs.
    SetProfile(u"G64"_s, u"Functii"_s, u"ProfilExp(R62, , LightL/1000)"_s);
    AddFixedWindow(*Order, 1000, 1400);
    TLines rows = TCuttingList(*Order).Rows(u"LungP"_s, u"CodP='R62'"_s);
    // The order is that of text, which puts 1272 before 872.
    std::ranges::sort(rows);
    EXPECT_EQ(rows, (TLines{"1272", "1272", "872", "872"})); // less 2 x 64
}

// The radius of 40 leaves 10 to the second A60, which is 30 wide.
TEST_F(Cutting, AdditionalProfilesAroundAnInwardArch) {
    TFereastraUsa& window =
        AddShapedWindow(*Order, {{0, 0}, {460, 0, 40, -1}, {540, 0}, {1000, 0}, {1000, 1400}, {0, 1400}});
    Engine->Proprietati()->PropObj().SetObj(&window);
    // Puts the additional profiles on the frame and cuts the order again. The result tells only
    // whether this one complaint came up, not whether the list is free of others.
    const auto complains = [&](int number) {
        EXPECT_TRUE(Engine->Proprietati()->PropObj().SetProfilAdausToc(u"A60"_s, {}, 1, number));
        return TCuttingList(*Order).ErrorText().find("10 mm față de minim 30 mm") != std::string::npos;
    };
    // One profile of 30 fits into the radius of 40.
    EXPECT_FALSE(complains(1));
    EXPECT_TRUE(complains(2));
}

TEST_F(Cutting, AdditionalProfilesOfAPanel) {
    TPanou& panel = AddPanelOfTwo(*Order);
    for (TLatura* side : {panel.FFormaNereg->LaturaSus(), panel.FFormaNereg->LaturaSt()}) {
        auto added = std::make_unique<TProfilSupLatura>(*Engine->VarNV(), &panel, side->NrLatura(),
                                                        TTipProfilSupLatura::Profil, false);
        added->FProfil.Cod = u"A60"_s;
        added->FProfil.Serie = u"Sigma 60"_s;
        added->FProfil.TipProfil = added->FProfil.TipProfilConsDeb = u"AdausToc"_s;
        added->FProfil.C_Total = 30;
        // The side takes over the ownership; added is empty afterwards.
        side->FProfileSupLatura->Add(std::move(added), true);
    }
    panel.FPrSup->SetImbSusSt(ips12Complet);
    // The joint chosen above is worked into the profiles here, before the weld is set on the upper
    // one.
    panel.FPrSup->Recalculeaza();
    panel.FPrSup->Sus()->SeteazaTotateSuduraSt(true);
    const auto pieces = [&] {
        TLines rows = TCuttingList(*Order).Rows(
            u"PozProfil PozFerUsa LungP Unghi1 Unghi2 C_DifA C_DifB ID_RamaDeLaToc"_s, u"Ordine=7"_s);
        std::ranges::sort(rows);
        return rows;
    };
    // The panel is 2 x 900 wide; the mitre adds 30 to both, the weld 3 to the upper one.
    EXPECT_EQ(pieces(), (TLines{"St|1000|1230|90|45|0|30|1", "Sus|1000|1833|45|90|30|0|1"}));
    // A query without a table stands in for the settings of a machine. It has to stay open during
    // the run, because the options hold only a pointer to it.
    TSqlQuery machine(&Engine->DateLoc()->ucDL);
    machine.Open(u"SELECT 'X' AS SertarPrSupSeparatDeToc"_s);
    EXPECT_EQ(TCuttingList(*Order, {.SetariMasini = &machine}).Rows(u"ID_Sertar"_s, u"Ordine=7"_s), (TLines{"1", "2"}));
    Settings.SetariDiverse_cbxAdausTocSeTaieLa90 = true;
    // Cut square, the weld adds 3 / sqrt(2) = 2.12 in place of 3, so the upper piece is 1800 + 30
    // + 2.12 long. The left one has no weld and keeps its 1230.
    EXPECT_EQ(pieces(), (TLines{"St|1000|1230|90|90|0|30|1", "Sus|1000|1832.12|90|90|30|0|1"}));
}

TEST_F(Cutting, AProfileSoldAsAnAccessory) {
    const auto add = [&](const QString& code, const QString& series, double quantity) {
        AddAccessory(u"Profil"_s, quantity, 1500);
        // The accessory just added is the last one. It is turned into a profile by hand, with a
        // source, a series and a code.
        TAccesoriu& added = *Order->FAccesorii->PAccesoriu(Order->FAccesorii->Count() - 1);
        added.Sursa = tsaProfile;
        added.UM = u"m"_s;
        added.SerieProfile = series;
        added.CodOrig = added.Profil.Cod = code;
        added.Profil.CulBaza.Culoare = added.Profil.CulBaza.CategorieCuloare = u"Alb"_s;
        added.U1 = 45;
        added.U2 = 60;
    };
    // Only a profile with this mark is cut at the angles of the accessory: A60 gets 45 and 60,
    // while I70 stays at 90 in spite of the same U1 and U2.
    SetProfile(u"A60"_s, u"UnghiManualCaAcc"_s, u"X"_s);
    // The quantity of 3.5 gives 3 pieces. They take the drawers 1 to 3, so I70 begins at 4.
    add(u"A60"_s, u"Sigma 60"_s, 3.5);
    add(u"X99"_s, u"Sigma 70"_s, 1);
    add(u"I70"_s, u"Sigma 70"_s, 1);
    const TCuttingList list(*Order);
    EXPECT_EQ(list.Rows(u"Ordine CodP TipProfil LungP Unghi1 Unghi2 NrBucati ID_Sertar LungBara OptiPtConsum"_s),
              (TLines{"11|A60|AdausToc|1500|45|60|3|1|6000|1", "11|I70|Imbinare|1500|90|90|1|4|6000|1"}));
    // X99 brings no row, but the errors name it.
    EXPECT_NE(list.ErrorText().find("X99"), std::string::npos);
}

TEST_F(Cutting, EachArticleHasOnePicture) {
    SetProfile(u"T60"_s, u"DbImage"_s, u"Toc.png"_s);
    // The picture is put into the cache under the folder Images and the name that the profile has
    // in DbImage.
    Catalogue.FCache->SaveFile("picture", u"Images\\Toc.png"_s);
    AddFixedWindow(*Order);
    // A second equal window must not add a second row for the same article and colour.
    AddFixedWindow(*Order);
    const TCuttingList list(*Order);
    TClientDataSet& pictures = Engine->DateList()->cdsImaginiProfileList;
    TLines rows = LinesOf(pictures, u"Ordine Cod Culoare"_s);
    std::ranges::sort(rows);
    // Sorted as text, hence 2147483647 before 8. That is the largest 32-bit integer, so by number
    // R61 comes last.
    EXPECT_EQ(rows, (TLines{"1|T60|Alb", "2147483647|R61|", "8|G64|Alb"}));
    ASSERT_TRUE(pictures.Locate(u"Cod"_s, u"T60"_s));
    EXPECT_EQ(pictures.FieldByName(u"Imagine"_s).AsBytes(), "picture");
}

} // namespace
