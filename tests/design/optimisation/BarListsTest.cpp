// From cutting rows to lists and pieces, what the machine leaves out, and the welding lists after a run.
#include "containers/SetariDateCDS.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/optimisation/bars/PiesaDinRand.h"
#include "tests/design/optimisation/Bars.h"

#include <QScopeGuard>

namespace {

// The text of a flag that is set, in machine settings and cutting rows alike.
const QString X = u"X"_s;

// Gives code and colour in the order of the lists, such as T/Alb; steel without a colour ends in
// the bare slash.
QStringList Lists(const TOptiProfile& optimiser) {
    QStringList lists;
    for (const TListaProfile& list : optimiser.ListaProfile) lists << list.Cod + u'/' + list.CuloareCompleta();
    return lists;
}

// ---- Lists ----

TEST_F(TBarsTest, AListForEachProfileColourAndSteelThatTheMachineCutsAndTheStockHas) {
    // The blank line at the end of Grupe must not count as a group. U, whose group C is not named
    // here, gets no list.
    UseMachine(Engine, {{u"OptiPrPrag"_s, u""_s}, {u"Grupe"_s, u"A\r\nB\r\n\r\n"_s}, {u"ReorganizareSertar"_s, X}});
    const auto add = [&](const QString& code, const QString& group, TPerechi more = {}) {
        // The defaults go to the front, so that a pair of the same name given by the caller is
        // written after them: Z ends up with a bar length of 0 and not 6000.
        more.insert(more.begin(), {{u"CodP"_s, code}, {u"LungBara"_s, 6000}});
        AddCuttingRow(Engine, 1000, 1, more);
        if (!group.isEmpty()) AddProfileSettings(Engine, {{u"Cod"_s, code}, {u"Grupare"_s, group}});
    };
    add(u"T"_s, u"B"_s, {{u"ID_Sertar"_s, 3}, {u"ID_Rama"_s, 2}, {u"CodO0"_s, u"R"_s}, {u"LungBaraO0"_s, 6000}});
    add(u"T"_s, {}, {{u"ID_Sertar"_s, 7}, {u"ID_Rama"_s, 3}, {u"CuloareP"_s, u"Maro"_s}, {u"CulBaza"_s, u"Maro"_s}});
    add(u"U"_s, u"C"_s);
    add(u"Prag"_s, {}, {{u"TipProfilSimplu"_s, 2}});
    add(u"Loc"_s, {}, {{u"RO_TipProfil"_s, u"TipStulp"_s}});
    for (int twice = 0; twice < 2; ++twice) add(u"Z"_s, {}, {{u"LungBara"_s, 0}});
    // The settings of the brown T are written here, because the helper names no colour; that is
    // why the second T was added without a group.
    AddProfileSettings(Engine, {{u"Cod"_s, u"T"_s}, {u"Culoare"_s, u"Maro"_s}, {u"Grupare"_s, u"B"_s}});
    AddProfileSettings(Engine, {{u"Cod"_s, u"R"_s}, {u"Culoare"_s, u""_s}, {u"Grupare"_s, u"A"_s}});

    const auto optimiser = Prepared(Engine);
    EXPECT_EQ(Lists(*optimiser), (QStringList{u"R/"_s, u"T/Alb"_s, u"T/Maro"_s}));
    // Z was added twice but is reported once.
    EXPECT_EQ(optimiser->FListaPrInexInStoc,
              QStringList{uR"(Lungime bară = 0,  Cod "Z", Sufix Cod ""  Culoare "Alb"  Denumire "Toc")"_s});
    // The numbers close up: 3 and 7 become 2 and 3 in the first column, 2 and 3 become 1 and 2 in
    // the other, and a row without them keeps 0. The rows of Prag, Loc and Z have left the table,
    // whereas U, which merely belongs to another group, stays in it.
    EXPECT_EQ(Rows(Tables.cdsDimDebGen, u"CodP ID_Sertar ID_Rama"_s), u"T|2|1 T|3|2 U|0|0"_s);
}

// The two rows differ in kind, and just the second names a bar length. Both must still end up in
// one list, on one bar.
TEST_F(TBarsTest, ARowWithoutABarLengthDoesNotCostItsProfileTheList) {
    AddCuttingRow(Engine, 1000);
    AddCuttingRow(Engine, 2000, 1, {{u"TipProfilSimplu"_s, 4}, {u"LungBara"_s, 6000}});
    EXPECT_EQ(Layout(Optimised(Engine)->ListaProfile.at(0).Opti), u"6000:2000+1000"_s);
}

// The steel is 900 plus the number of the kind, so its length tells which row it came from: the
// single 903 shows which of the two kept its steel.
TEST_F(TBarsTest, TheSteelOfAKindThatTheMachineExcludesIsNotCut) {
    UseMachine(Engine, {{u"ExcludereProfile"_s, 1}});
    for (const TTipProfilSimplu kind : {TTipProfilSimplu::Toc, TTipProfilSimplu::Ccv})
        AddCuttingRow(Engine, 1000, 1,
                      {{u"TipProfilSimplu"_s, int(kind)},
                       {u"CodO1"_s, u"R"_s},
                       {u"LungBaraO1"_s, 6000},
                       {u"LungO"_s, 900 + int(kind)}});
    EXPECT_EQ(Layout(Optimised(Engine)->ListaProfile.at(0).Opti), u"6000:903"_s);
}

TEST_F(TBarsTest, AUserWithoutRightsGetsNeitherStockNorSettingsAndOneWithThemIsAsked) {
    AddStock(Engine, 6000, 5);
    AddCuttingRow(Engine, 1000, 1, {{u"CodO0"_s, u"R"_s}, {u"DenO0"_s, u"Otel"_s}, {u"LungBaraO0"_s, 6000}});
    {
        TTestEngine other({.User = u"nobody"_s});
        for (const QString& user : {u"a"_s, u"b"_s})
            other->DateLoc()->ucDL.Execute(u"INSERT INTO UsersList (UserName) VALUES (:u)"_s, {u"u"_s, user});
        // The users were written straight into the table, so the rights have to be read again
        // before they count.
        other->FunctiiNV()->IsUserRigthRefresh();
        // Gives the other engine stock for P but none for the steel R. Hence R is reported as
        // missing from the stock and P as missing from the settings, and neither gets a list.
        AddStock(*other, 6000, 5);
        AdaugaInregistrareaCurenta(other->DateList()->cdsDimDebGen, Tables.cdsDimDebGen);
        const auto refused = Prepared(*other);
        EXPECT_EQ(Lists(*refused), QStringList());
        EXPECT_EQ(refused->FListaPrInexInStoc, QStringList{uR"(Cod "R", Culoare "" Denumire "Otel")"_s});
        EXPECT_EQ(refused->FListaPrInexInSetari.size(), 1);
    }
    EXPECT_THROW(Prepared(Engine, toNormal), Exception); // nobody to ask
    // Set up before the handler, so that the handler is taken off however the test ends, even when
    // a run throws.
    const auto forget = qScopeGuard([&] { Engine.OnEditSetariProfilOpti = {}; });
    // Answers in the user's place with 50, which is low enough for the warning expected in the
    // log.
    Engine.OnEditSetariProfilOpti = [](TSetariProfile& settings, auto&, auto&) { settings.LungMinCapeti = 50; };
    Optimised(Engine, toNormal);
    EXPECT_THAT(Engine.Log,
                testing::Contains(u"Lungimea minima pentru pastrarea resturilor la P Alb este prea mica!"_s));
    // The answer has outlived its run: a new optimiser finds 50 in the settings.
    EXPECT_EQ(Prepared(Engine)->ListaProfile.at(0).Setari.LungMinCapeti, 50);
}

TEST_F(TBarsTest, AGroupCutsWithItsVariantOfTheMachine) {
    UseMachine(Engine, {{u"VariantaSetariCNCPerGrupa"_s, u"G=Lata"_s}, {u"Deb_GrosimeDisc"_s, 3}});
    Engine.DateLoc()->ucDL.Execute(u"INSERT INTO SetariMasini_Variante (DenumireDoc, Varianta, NumeCamp, Valoare) "
                                   u"VALUES ('Proba', 'Lata', 'Deb_GrosimeDisc', '7')"_s);
    // Puts P into group G, so its list comes after that of Q, which has no group. List 0 is
    // therefore Q with the machine's own 3 mm, and list 1 is P with the 7 mm of the variant.
    AddProfileSettings(Engine, {{u"Grupare"_s, u"G"_s}});
    AddStock(Engine, 1100, 1, false);
    AddStock(Engine, 6000, 5);
    AddCuttingRow(Engine, 1000);
    AddCuttingRow(Engine, 1000, 1, {{u"CodP"_s, u"Q"_s}, {u"LungBara"_s, 6000}});

    const auto optimiser = Prepared(Engine);
    // A reference, so the checks below see the result of the latest run and not that of the first.
    const std::vector<TListaProfile>& lists = optimiser->ListaProfile;
    EXPECT_EQ(std::pair(lists.at(0).SetariCNC.Deb_GrosimeDisc, lists.at(1).SetariCNC.Deb_GrosimeDisc),
              std::pair(3.0, 7.0));
    optimiser->OptimizeazaProfilSelectat(1);
    EXPECT_EQ(Layout(lists[1].Opti), u"r1100:1000"_s);
    // SetFaraResturi works on the list that this index selects, so the index has to be set first.
    // List 0 must keep its setting.
    optimiser->FIndexListaProfile = 1;
    optimiser->SetFaraResturi(true);
    EXPECT_TRUE(optimiser->FaraResturi() && !lists[0].SetariCNC.FaraResturi);
    optimiser->OptimizeazaProfilSelectat(1);
    // The rerun replaces the earlier result: with remnants ruled out, the same piece moves from
    // the 1100 to a whole bar.
    EXPECT_EQ(Layout(lists[1].Opti), u"6000:1000"_s);
}

TEST_F(TBarsTest, TheResultStandsInCuttingOrderAndIsNotMadeTwice) {
    UseMachine(Engine);
    AddProfileSettings(Engine);
    AddStock(Engine, 1000, 1, false);
    AddStock(Engine, 6000, 9);
    for (const double length : {950, 5900, 5500, 5400}) AddCuttingRow(Engine, length);
    EXPECT_EQ(Layout(Optimised(Engine)->ListaProfile.at(0).Opti), u"r1000:950 6000:5400 6000:5500 6000:5900"_s);

    const auto optimiser = Prepared(Engine);
    int started = 0;
    optimiser->FOnStartOptiNextPr = [&](int) { ++started; };
    // Bars that leave a usable rest go to the end. The 5900 leaves 100 and so moves ahead of the
    // 5400 and 5500, which leave 600 and 500.
    optimiser->FBareCuResturiLaFinal = true;
    optimiser->Optimizeaza();
    // The second call finds the list done and must leave it alone: the start is reported once, and
    // three of the nine bars are taken, not six.
    optimiser->Optimizeaza();
    EXPECT_EQ(Layout(optimiser->ListaProfile.at(0).Opti), u"r1000:950 6000:5900 6000:5400 6000:5500"_s);
    EXPECT_EQ(std::pair(started, optimiser->ListaProfile[0].BareRamase), std::pair(1, qint64(6)));
}

TEST_F(TBarsTest, TheMachineAndTheKindOfRunDecideWhatIsCutFromWhat) {
    // The piece of 60 is the one that moves. It goes on the shortest remnant that the machine can
    // load: 100, or 101 once 101 is the minimum. One length for all bars puts the 5930 on 6500 but
    // leaves remnants in use. ExNereg drops the 60 for its 30°, except in the run for the loss,
    // which ignores that rule and the remnants and sets it beside the 5930, as 5990 of 6000.
    const struct {
        TPerechi Machine;
        TTipOptimizare Kind;
        QString Expected;
    } cases[] = {
        {{}, toNormal, u"r100:60 6000:5930 6500:6450"_s},
        {{{u"Deb_LungMinIncarcare"_s, 101}}, toNormal, u"r101:60 6000:5930 6500:6450"_s},
        {{{u"swOSinguraLungBara"_s, X}}, toNormal, u"r100:60 6500:5930 6500:6450"_s},
        {{{u"ExNereg"_s, X}}, toNormal, u"6000:5930 6500:6450"_s},
        {{{u"ExNereg"_s, X}}, toOptiPtConsum, u"6000:5930+60 6500:6450"_s},
    };
    for (const auto& test : cases) {
        // The cases share one engine, so rows, stock and settings of the case before have to go
        // first.
        ClearCuttingJob(Engine);
        UseMachine(Engine, test.Machine);
        AddProfileSettings(Engine, {{u"LungMinCapeti"_s, 90}});
        for (const int length : {100, 101, 6000, 6500}) AddStock(Engine, length, 5, length >= 6000);
        for (const int length : {60, 5930, 6450})
            AddCuttingRow(Engine, length, 1, {{u"Unghi1"_s, length == 60 ? 30 : 90}});
        // The pointer difference is the index of the case, so that a failure names its line in the
        // table.
        EXPECT_EQ(Layout(Optimised(Engine, test.Kind)->ListaProfile.at(0).Opti), test.Expected) << &test - cases;
    }
}

TEST(BarsForTheLoss, ASeriesMayCutOnlyItsBeadsInPairs) {
    const TTestPlant plant;
    // Cutting in pairs is switched on for the series but limited to beads. The table is changed
    // before the engine is made from the plant, so the engine starts with the new values.
    plant.ChangeTable(u"SetariOptiPtConsum.cds"_s, [](TDataSet& table) {
        ASSERT_TRUE(table.Locate(u"Serie"_s, u"Sigma 60"_s));
        Set(table, {{u"Deb_OptimizareDubla"_s, X}, {u"Deb_OptimizareDublaDoarBagheta"_s, X}});
    });
    const TTestEngine engine(plant);
    // Bead and ByHand differ in nothing but the mark, and Frame is of another kind; so the 2
    // expected for the first list alone depends on both kind and mark.
    for (const auto& [code, kind, mark] : {std::tuple(u"Bead"_s, 10, 1), {u"ByHand"_s, 10, 3}, {u"Frame"_s, 1, 1}})
        AddCuttingRow(*engine, 2000, 4,
                      {{u"CodP"_s, code},
                       {u"TipProfilSimplu"_s, kind},
                       {u"OptiPtConsum"_s, mark},
                       {u"LungBara"_s, 6000},
                       {u"SerieProfile"_s, u"Sigma 60"_s}});
    std::vector<int> atOnce;
    const auto optimiser = Optimised(*engine, toOptiPtConsumInAtrium);
    for (const TListaProfile& list : optimiser->ListaProfile) atOnce.push_back(list.Opti.at(0).NrBareGrup);
    EXPECT_THAT(atOnce, testing::ElementsAre(2, 1, 1));
}

TEST_F(TBarsTest, ForTheLossLongPiecesAreDividedAndTheScratchStockFollowsTheCatalogue) {
    const auto run = [&](int bar) {
        // Clears the cutting rows but nothing else, so the second run meets whatever the first has
        // left in the engine.
        Tables.cdsDimDebGen.EmptyDataSet();
        AddCuttingRow(Engine, 12990, 1, {{u"OptiPtConsum"_s, 1}, {u"LungBara"_s, bar}});
        AddCuttingRow(Engine, 500, 1, {{u"CodP"_s, u"NotMarked"_s}, {u"LungBara"_s, bar}});
        const auto optimiser = Optimised(Engine, toOptiPtConsumInAtrium);
        // The row without the mark gets no list in this kind of run.
        EXPECT_EQ(Lists(*optimiser), QStringList{u"P/Alb"_s});
        return Layout(optimiser->ListaProfile.at(0).Opti);
    };
    // An unknown series: two cuts of 5 mm, no losses at the ends; 13000 mm with the cuts, in parts of a bar less 20 mm.
    EXPECT_EQ(run(6500), u"6500:30 6500:6470 6500:6470"_s);
    // A part may take 6980 with its cuts, which makes 6970 without them; of the 13000 there remain
    // 6020, or 6010 without cuts. None of the 6500 bars of the run before may turn up here.
    EXPECT_EQ(run(7000), u"7000:6010 7000:6970"_s);
}

// ---- Pieces ----

struct TPieceTest : TBarsTest {
    // Reads one piece straight from a cutting row, with no run of the optimiser. The text is the
    // reason for leaving the piece out, empty if the machine takes it. A group that the row does
    // not have throws std::out_of_range.
    std::pair<TDeOptimizat, QString> Piece(double length, const TPerechi& row, bool steel = false, int group = 0) {
        AddCuttingRow(Engine, length, 1, row);
        const TPiesaDinRand reader(Engine, Tables.cdsDimDebGen, List, steel);
        const TGrupOtelDeOptimizat chosen = reader.GrupeDinRand().at(group);
        TDeOptimizat piece = reader.Citeste(chosen);
        // Needs the piece that Citeste has just read: it fills in the rest and judges it by the
        // settings in List.
        const QString reason = reader.CompleteazaDeOptimizat(piece, chosen);
        return {piece, reason};
    }
    static TPerechi Angles(double first, double second) { return {{u"Unghi1"_s, first}, {u"Unghi2"_s, second}}; }

    TListaProfile List;
    // A short name for the settings inside List, which the reader is given. Assigning {} to it
    // resets those settings in place.
    TSetariCNC& Saw = List.SetariCNC;
};

TEST_F(TPieceTest, TheMachineLeavesOutByAnglesAndLengths) {
    const auto reason = [&](double length, double first, double second) {
        return Piece(length, Angles(first, second)).second;
    };
    Saw.ExNereg = true;
    EXPECT_EQ(reason(1000, 30, 90), u"ExNereg"_s);
    // A small deviation is let through: 45.05 still passes as 45. The value 4545 counts as regular
    // too.
    EXPECT_EQ(reason(1000, 45.05, 4545), u""_s);
    // ExNereg stays on, and the 30° would break that rule as well, so this also fixes which of the
    // two reasons is named.
    Saw.Doar45Grade = true;
    EXPECT_EQ(reason(1000, 30, 45), u"Doar45Grade"_s);
    Saw = {};
    Saw.ExDomeniu = true, Saw.Domeniu1 = 300, Saw.Domeniu2 = 4000;
    EXPECT_EQ(reason(250, 90, 90), u"ExDomeniu"_s);
    // The lower bound belongs to the range: 300 is cut, 250 is not.
    EXPECT_EQ(reason(300, 90, 90), u""_s);
    // The range now works the other way round: 1000 lies between 300 and 4000 and is left out for
    // that.
    Saw.ExInDomeniu = true;
    EXPECT_EQ(reason(1000, 90, 90), u"ExInDomeniu"_s);
    // The settings above stay on, so an excluded angle is named ahead of the length. Just the
    // second angle differs between the two calls: 90 gives the first reason and 91 the second.
    Saw.Deb_ExcludeDomeniuUnghi = true, Saw.Deb_ExcludeDomeniuUnghi_U2 = 60, Saw.Deb_ExcludeDomeniuUnghi_U2_2 = 90;
    EXPECT_EQ(reason(1000, 90, 90), u"Deb_ExcludeDomeniuUnghi1"_s);
    EXPECT_EQ(reason(1000, 90, 91), u"Deb_ExcludeDomeniuUnghi2"_s);
}

TEST_F(TPieceTest, TheMachinePassesOverArchesAndBeadsOfDividedRings) {
    const TPerechi::value_type bead{u"TipProfilSimplu"_s, 11}, arch{u"HBoltaCerc"_s, 200};
    // Setting, what the row has beyond a plain piece, and whether it is still cut. The two bead
    // settings are opposites with regard to EsteInCCV: the first drops the bead that has it, the
    // second the one that lacks it. A bead marked BaghetaDirectInCadru, and a piece that is no
    // bead, pass the first.
    const std::tuple<bool TSetariCNC::*, TPerechi, bool> cases[] = {
        {&TSetariCNC::Deb_ExcludeCompletBoltele, {arch}, false},
        {&TSetariCNC::Deb_ExcludeCompletBoltele, {}, true},
        {&TSetariCNC::Deb_ExcludeTotulInAfaraDeBolte, {arch}, true},
        {&TSetariCNC::Deb_ExcludeTotulInAfaraDeBolte, {}, false},
        {&TSetariCNC::Deb_ExcludeCompletBagheteDinRameImpartite, {}, true},
        {&TSetariCNC::Deb_ExcludeCompletBagheteDinRameImpartite, {bead, {u"EsteInCCV"_s, true}}, false},
        {&TSetariCNC::Deb_ExcludeCompletBagheteDinRameImpartite, {bead, {u"BaghetaDirectInCadru"_s, true}}, true},
        {&TSetariCNC::Deb_ExcludeCompletBagheteDinTocurileImpartite, {bead}, false},
        {&TSetariCNC::Deb_ExcludeCompletBagheteDinTocurileImpartite, {bead, {u"EsteInCCV"_s, true}}, true},
    };
    for (const auto& test : cases) {
        const auto& [setting, row, cut] = test;
        Saw = {};
        Saw.*setting = true;
        AddCuttingRow(Engine, 1000, 1, row);
        // A piece that is passed over yields no group at all, unlike those above that are left out
        // with a reason. The bool compares as 0 or 1 group.
        EXPECT_EQ(TPiesaDinRand(Engine, Tables.cdsDimDebGen, List, false).GrupeDinRand().size(), cut) << &test - cases;
    }
}

TEST_F(TPieceTest, IrregularEndsAreCutSquareAndLonger) {
    Saw.Deb_AdausLaNereg90 = 20, Saw.Deb_GrosimeDisc = 5;
    List.C_Total = 40;
    TDeOptimizat piece = Piece(1000, Angles(45, 60)).first;
    // The end at 60° becomes 90° and adds 20: cut at 1020 but shown as 1000. The inner length is
    // that 1020 less 40, the profile's C_Total, for the end that stays at 45°.
    EXPECT_EQ(std::tuple(piece.LungTaiere, piece.LungInterior, piece.Unghi2, piece.C_DifB, piece.LungTaiereAfisata),
              std::tuple(1020, 980, 90, 20, 1000));
    // The blade adds 5 / sin 45° = 7.071 to the 1020.
    EXPECT_NEAR(piece.LungTotal_GrosT, 1027.071, 0.001);

    // Now angles from 80 to 100 may stay as they are; 75 lies outside and is made square. The 20
    // mm and the profile's 40 still hold from above.
    Saw.Deb_AdausLaNereg90_Unghiuri = 1, Saw.Deb_AdausLaNereg90_U1 = 80, Saw.Deb_AdausLaNereg90_U2 = 100;
    List.TipProfilSimplu = TTipProfilSimplu::Bandou;
    piece = Piece(1000, {{u"Unghi1"_s, 75}, {u"LungPInterior"_s, 900}}).first;
    EXPECT_EQ(std::tuple(piece.LungTaiere, piece.LungTotal, piece.Unghi1), std::tuple(1020, 1020, 90));
    // The given 900 grows by the 20 and by 2 * 40 / tan 75° = 21.436.
    EXPECT_NEAR(piece.LungInterior, 941.436, 0.001);
}

TEST_F(TPieceTest, LabelsGetSidesAndRackPlaces) {
    Saw.Initializat = Saw.InvStDrLaTocExt = true;
    // A rack of three places in one row: number 5 is the second place, B, of the second cart. Of
    // the beads, 1 becomes 1-A and 4 becomes 2-A.
    Saw.ColoaneRastel = Saw.ColoaneRastel_Bagheta = 3, Saw.LiniiRastel = Saw.LiniiRastel_Bagheta = 1;
    const TDeOptimizat piece = Piece(1000, {{u"DeschidereExt"_s, X},
                                            {u"PozProfil"_s, u"St+M"_s},
                                            {u"PozProfilSimpluRO"_s, u"St"_s},
                                            {u"ID_Sertar"_s, 5},
                                            {u"ID_Sertare_Bagheta"_s, u"1, 4"_s},
                                            {u"ID_Sertare_Bagheta_Ochi"_s, u"/O1"_s},
                                            {u"DenO7Scurta"_s, u"r"_s},
                                            {u"LabelVal9"_s, u"v"_s}})
                                   .first;
    // For an opening to the outside St turns into Dr, also inside St+M. The suffix /O1 belongs to
    // the first bead number, and the second has none.
    EXPECT_EQ((QStringList{piece.PozProfil, piece.PozProfilSimpluRO, piece.Sertar_v2, piece.ID_Sertare_BaghetaCuOchi,
                           piece.ID_Sertare_Bagheta_v2CuOchi, piece.DenOtelS[7], piece.LabelVal[9]}),
              (QStringList{u"Dr+M"_s, u"Dr"_s, u"B"_s, u"1/O1, 4"_s, u"1-A/O1, 2-A"_s, u"r"_s, u"v"_s}));
    EXPECT_EQ(piece.Carucior_v2, 2);

    // Carries both numbers; the setting below decides which one counts.
    const TPerechi bead{{u"TipProfil"_s, u"PrSupBagheta"_s}, {u"ID_Sertar"_s, 5}, {u"ID_SertarBagheta"_s, 9}};
    EXPECT_EQ(Piece(1000, bead).first.Sertar, 5);
    Saw.SertarBaghetaSeparat = true;
    EXPECT_EQ(Piece(1000, bead).first.Sertar, 9);
}

TEST_F(TPieceTest, ThePartsOfADividedSteelShareItsAnglesAndHandle) {
    List.Cod = u"R"_s;
    // The steel in CodO1 has the right code but another suffix, so it is no match for the list,
    // and the row offers just the two parts of the first steel.
    const TPerechi row{{u"CodO0"_s, u"R"_s},         {u"LungO"_s, 7000},      {u"BucatiDebO0"_s, u"5000;2000"_s},
                       {u"Unghi1Otel"_s, 45},        {u"CotaManerO"_s, 5600}, {u"CodO1"_s, u"R"_s},
                       {u"SufixCodO1"_s, u"other"_s}};
    const auto part = [&](int number) {
        const TDeOptimizat p = Piece(7100, row, true, number).first;
        return std::tuple(p.LungTotal, p.Unghi1, p.swUnghi1Null, p.Unghi2, p.CotaManer, p.C_OtelA, p.C_OtelB);
    };
    // The handle at 5600 lies beyond the first part, which gets 0, and at 5600 - 5000 = 600 on the
    // second. The 45° stays with the outer end, and the inner ends are square. The last two values
    // are the steel before the part and after it.
    EXPECT_EQ(part(0), std::tuple(5000, 45, false, 90, 0, 0, 2000));
    EXPECT_EQ(part(1), std::tuple(2000, 90, true, 90, 600, 5000, 0));
    EXPECT_THROW(part(2), std::out_of_range);
}

TEST_F(TBarsTest, LabelsGetTheElementsOwnColumnsAndNoOtherSql) {
    TDateLoc& local = *Engine.DateLoc();
    const auto columns = [&](const QString& text) {
        local.FSetariDateLoc->WriteValStr(u"Optimizare"_s, u"CampuriElementePeEtichete"_s, text);
    };
    // Empties the setting however the test ends, including the run that is meant to throw.
    const auto forget = qScopeGuard([&] { columns({}); });
    // The year in the name matches DataTabelOferta of the rows below.
    local.ucDL.Execute(
        u"CREATE TABLE Elemente_2001 (IDUnicOferta TEXT, PrimulCodUnicElement INTEGER, A TEXT, B TEXT)"_s);
    // The first row has the same element number under another offer and must not be picked. The
    // other brings a character that XML has to escape, and a Null.
    local.ucDL.Execute(u"INSERT INTO Elemente_2001 VALUES ('other', 4, 'no', 'no'), ('of', 4, 'a<', NULL)"_s);
    for (const int element : {4, 5})
        AddCuttingRow(Engine, 1000 - element, 1,
                      {{u"LungBara"_s, 6000},
                       {u"IDUnicOferta"_s, u"of"_s},
                       {u"PrimulCodUnicElement"_s, element},
                       {u"DataTabelOferta"_s, TDateTime::FromVariant(QDate(2001, 5, 1))}});
    columns(u"B\r\nA"_s);
    std::vector<TDeOptimizat> pieces = Optimised(Engine)->ListaProfile.at(0).Opti.at(0).Profile;
    // The piece carries its columns as XML; this call unpacks them into CampSupElm. They keep the
    // order of the setting, B before A, and the Null comes out empty.
    pieces.at(0).InitializeazaCampSupElmDinXML();
    QStringList fields;
    for (const auto& [name, value] : pieces[0].CampSupElm) fields << name + u'=' + value;
    EXPECT_EQ(fields, (QStringList{u"B="_s, u"A=a<"_s}));
    // Element 5 has no row in the table, which leaves its label without these fields but does not
    // stop the run.
    EXPECT_EQ(pieces.at(1).CampSupElmXML, u""_s);
    // An expression in place of a column name ends in a database error and not in a value on the
    // label.
    columns(u"(SELECT 1)"_s);
    EXPECT_THROW(Optimised(Engine), EDatabaseError);
}

// ---- Pieces left out ----

TEST_F(TBarsTest, NoPieceIsMissingWhileTheStockHasRoomForIt) {
    using TPairs = std::vector<std::pair<int, int>>; // length and count
    // Most cases are just full. Four bars of 3000 take one 2900 each and two of 6000 take two
    // each, which makes 8; a ninth has no room. In the third case the one 6500 must be kept for
    // the 4000, since two of the 2900 on it would shut the 4000 out.
    const struct {
        TPairs Stock, Pieces;
        TPerechi Settings;
        int Missing;
    } cases[] = {
        {{{3000, 4}, {6000, 2}}, {{2900, 8}}, {}, 0},
        {{{3000, 4}, {6000, 2}}, {{2900, 9}}, {}, 1},
        {{{3250, 4}, {6500, 1}}, {{4000, 1}, {2900, 4}}, {}, 0},
        {{{3000, 4}, {6000, 0}}, {{2900, 4}}, {}, 0},
        {{{6000, 2}}, {{2000, 3}, {1900, 1}}, {{u"OptimizareDubla"_s, X}}, 0}, // the odd ones go beside the pair
    };
    for (const auto& test : cases) {
        ClearCuttingJob(Engine);
        UseMachine(Engine);
        AddProfileSettings(Engine, test.Settings);
        for (const auto& [length, count] : test.Stock) AddStock(Engine, length, count);
        for (const auto& [length, count] : test.Pieces) AddCuttingRow(Engine, length, count);
        // Copied, because the optimiser that owns the list is gone at the end of this statement.
        const TListaProfile list = Optimised(Engine)->ListaProfile.at(0);
        EXPECT_EQ(std::ssize(list.ExOpti), test.Missing) << &test - cases << ' ' << Layout(list.Opti).toStdString();
        for (const TOptimizat& bar : list.Opti) {
            double taken = 0;
            for (const TDeOptimizat& piece : bar.Profile) taken += piece.LungTotal;
            // Exact comparison is possible as all lengths here are whole numbers and the saw takes
            // nothing.
            EXPECT_EQ(bar.LungRamas, bar.Lung - taken);
        }
        for (const TBaraStoc& bars : list.BareStoc) EXPECT_GE(bars.StocRamas, 0);
    }
}

TEST_F(TBarsTest, AnotherRunSeesWhatOthersHaveTaken) {
    UseMachine(Engine, {{u"NrStocResturi"_s, 2}});
    AddStock(Engine, 6000, 5);
    AddStock(Engine, 1000, 1, false, {}, 2);
    AddCuttingRow(Engine, 1000);
    const auto optimiser = Optimised(Engine);
    EXPECT_EQ(Layout(optimiser->ListaProfile.at(0).Opti), u"r1000:1000"_s);
    // Stands for another run that has used up the remnant since this optimiser was prepared. The
    // rerun must look at the stock again and fall back to a bar.
    Engine.DateLoc()->ucDL.Execute(u"DELETE FROM StocProfile02"_s);
    optimiser->OptimizeazaProfilSelectat(0);
    EXPECT_EQ(Layout(optimiser->ListaProfile[0].Opti), u"6000:1000"_s);
}

TEST_F(TBarsTest, PiecesLeftOutAreListedOnceWithTheirReasonAndCanBeCutLater) {
    UseMachine(Engine, {{u"ExNereg"_s, X}});
    AddStock(Engine, 6000, 5);
    AddCuttingRow(Engine, 1234.5, 2, {{u"Unghi1"_s, 30}, {u"PozProfilSimpluRO"_s, u"St"_s}});
    AddCuttingRow(
        Engine, 7000, 1,
        {{u"FisierComanda"_s, u"c1"_s}, {u"TipObj"_s, u"F"_s}, {u"PozFerUsa"_s, 3}, {u"PozProfil"_s, u"Sus"_s}});
    AddCuttingRow(Engine, 1000);
    // Its result is dropped. It is there so that the second run would show pieces twice if it
    // added to the list of those left out.
    Optimised(Engine);
    auto optimiser = Optimised(Engine);
    EXPECT_EQ(LeftOut(optimiser->ListaProfile.at(0)), u"1234.5 ExNereg, 1234.5 ExNereg, 7000 MaiLungDecatBara"_s);
    // Equal pieces share one row with their count, while ExOpti above holds them one by one.
    EXPECT_EQ(Rows(Tables.cdsProfileExOpti, u"Lung Cantitate Denumire LungAfisata"_s),
              u"1234.5|2|Din stoc| 7000|1|Din stoc|7000"_s);
    EXPECT_EQ(optimiser->FMotiveExOpti.value(0), u"P - Alb - 1234,5mm - St - Tăiat diferit de 45° și 90° [ExNereg]"_s);
    EXPECT_EQ(optimiser->FTreeMesaje.Lines(), (QStringList{u"Profil exclus din optimizare: P, Alb, Din stoc"_s,
                                                           u"  7000 mm, c1, F3, Sus - Mai lung decât bara"_s}));

    const QByteArray stored = ScrieListaProfileInStream(optimiser->ListaProfile);
    optimiser.reset();
    optimiser = Prepared(Engine);
    // Has to come between preparing and running: the run then works on the stored pieces and not
    // on the cutting rows.
    optimiser->SetStrmProfileExOpti(stored);
    optimiser->Optimizeaza();
    // The two at 30° are cut now although ExNereg is still set. The 1000, which the earlier run
    // had cut, does not come back.
    EXPECT_EQ(Layout(optimiser->ListaProfile.at(0).Opti), u"6000:1234.5+1234.5"_s);
    optimiser->SalveazaInTableOptiProfileTotul(2);
    EXPECT_EQ(Rows(Tables.cdsEticOptiProfile, u"EmptyLabel"_s), u"X X"_s);
}

TEST_F(TBarsTest, APieceThatKeepsItsPlaceTakesOthersWithIt) {
    UseMachine(Engine, {{u"ExNereg"_s, X}, {u"Deb_LungMaxRest"_s, 3000}});
    AddStock(Engine, 6000, 5);
    AddCuttingRow(Engine, 4000, 1, {{u"Unghi1"_s, 30}, {u"OptiPtConsum"_s, 1}});
    AddCuttingRow(Engine, 1900, 1, {{u"OptiPtConsum"_s, 1}});
    TListaProfile list = Optimised(Engine)->ListaProfile.at(0);
    // Brackets mark pieces that are left out but keep their place on the bar. The 4000 goes for
    // its angle, and the 1900 follows with a reason that is not its own angle or length.
    EXPECT_EQ(Layout(list.Opti), u"6000:[4000]+[1900]"_s);
    EXPECT_EQ(LeftOut(list), u"4000 ExNereg, 1900 ExDebInOpti_RestImpartitInDoua"_s);

    // Two equal pieces on bars cut together; the inner length of one is below the machine's range.
    ClearCuttingJob(Engine);
    UseMachine(Engine, {{u"ExDomeniu"_s, X}, {u"ModExcludereDomeniu1"_s, 1}});
    AddProfileSettings(Engine, {{u"OptimizareDubla"_s, X}});
    AddStock(Engine, 6000, 5);
    for (const int inner : {200, 400}) AddCuttingRow(Engine, 500, 1, {{u"LungPInterior"_s, inner}});
    AddCuttingRow(Engine, 2000, 2, {{u"LungPInterior"_s, 1900}});
    const auto optimiser = Prepared(Engine);
    // With these two set, pieces left out are taken off the bars, so no brackets appear in the
    // layout.
    optimiser->FswOptiSiProfileExOptiChiarFaraOptiPtCosum = optimiser->FswStergeProfileExDebInOpti = true;
    optimiser->Optimizeaza();
    EXPECT_EQ(Layout(optimiser->ListaProfile.at(0).Opti), u"6000:2000 6000:2000"_s);
    // Bars that are cut together must hold the same pieces. The 500 with the inner length of 200
    // goes for itself, and its twin with 400, which is in range, goes along.
    EXPECT_EQ(LeftOut(optimiser->ListaProfile[0]), u"500 ExDomeniu, 500 ExDebInOpti_OptiMultipla"_s);
}

TEST_F(TBarsTest, TheTotalsAreThoseOfThePiecesThatStayOnTheirBars) {
    UseMachine(Engine, {{u"ExDomeniu"_s, X}, {u"Domeniu1"_s, 1000}, {u"Domeniu2"_s, 6000}});
    AddProfileSettings(Engine);
    AddStock(Engine, 6000, 5);
    AddStock(Engine, 900, 1, false);
    AddCuttingRow(Engine, 900); // alone on the remnant
    AddCuttingRow(Engine, 700);
    AddCuttingRow(Engine, 5200);
    const auto optimiser = Prepared(Engine);
    optimiser->FswOptiSiProfileExOptiChiarFaraOptiPtCosum = optimiser->FswStergeProfileExDebInOpti = true;
    optimiser->Optimizeaza();
    const TListaProfile& list = optimiser->ListaProfile.at(0);
    EXPECT_EQ(Layout(list.Opti), u"6000:5200"_s);
    // One of five bars is used. The 900 falls below the range, so its remnant does not count as
    // taken, and without the 700 the bar leaves 6000 - 5200 = 800 and not 100.
    EXPECT_EQ(std::tuple(list.BareRamase, list.vNrBareIn, list.vNrCapetiIn, list.vLungCapetiOut, list.vPierdere),
              std::tuple(4, 1, 0, 800, 0));
}

TEST_F(TBarsTest, TheSecondDimensionFollowsTheFramesOfTheFirst) {
    UseMachine(Engine, {{u"Deb_LMT2_DouaDimDeTaiereDeodata"_s, X}});
    AddProfileSettings(Engine);
    AddStock(Engine, 6000, 20);
    const auto side = [&](int frame, double length, int pieces = 2) {
        AddCuttingRow(Engine, length, pieces,
                      {{u"ID_Sertar"_s, frame}, {u"EsteDreptunghi"_s, true}, {u"ToateLaturileAuAcelasiPr"_s, true}});
    };
    side(1, 3000), side(1, 800), side(2, 2900), side(2, 1200), side(3, 700);
    const TListaProfile list = Optimised(Engine)->ListaProfile.at(0);
    // The packed pairs stand in the order of their shorter partners, and the search begins at the end.
    EXPECT_EQ(Layout(list.Opti), u"6000:2900+3000 6000:2900+3000 6000:1200+800 6000:1200+800"_s);
    // Frame 3 has sides of one length, so there is no second dimension to set beside the first,
    // and both its pieces stay out.
    EXPECT_EQ(LeftOut(list), u"700 Deb_LMT2_DouaDimDeTaiereDeodata, 700 Deb_LMT2_DouaDimDeTaiereDeodata"_s);
    // One piece of each length in place of a pair, which ends the whole run with an exception.
    side(4, 100, 1), side(4, 99, 1);
    EXPECT_THAT([&] { Optimised(Engine); }, testing::ThrowsMessage<Exception>(testing::HasSubstr("Error 1 in: LMT2_")));
}

TEST_F(TBarsTest, TheSecondDimensionTakesTheLongestBarsThatAreLeft) {
    // Equal sides are cut on two bars at once, so bars are needed in pairs: three frames with two
    // sides of 2900 to a bar take two pairs, four bars and not three. A single 6500 makes no pair
    // and stays unused; two serve the first pair, and nine serve both.
    const struct {
        int Bars6500; // beside twenty of 6000
        int Frames;
        double Long, Short; // the long sides fill bars of 6000 first
        QString BarsOfTheShortSides;
        int LeftOut;
    } cases[] = {
        {0, 3, 3000, 2900, u"6000 6000 6000 6000"_s, 0},
        {1, 3, 3000, 2900, u"6000 6000 6000 6000"_s, 0},
        {2, 3, 3000, 2900, u"6500 6500 6000 6000"_s, 0},
        {9, 3, 3000, 2900, u"6500 6500 6500 6500"_s, 0},
        {2, 1, 6300, 6200, u""_s, 2}, // the long sides take the only bars for them
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(std::pair(c.Bars6500, c.Long)));
        ClearCuttingJob(Engine);
        UseMachine(Engine, {{u"Deb_LMT2_DouaDimDeTaiereDeodata"_s, X}});
        AddProfileSettings(Engine);
        AddStock(Engine, 6500, c.Bars6500);
        AddStock(Engine, 6000, 20);
        for (int frame = 1; frame <= c.Frames; ++frame)
            for (const double length : {c.Long, c.Short})
                AddCuttingRow(
                    Engine, length, 2,
                    {{u"ID_Sertar"_s, frame}, {u"EsteDreptunghi"_s, true}, {u"ToateLaturileAuAcelasiPr"_s, true}});
        const TListaProfile list = Optimised(Engine)->ListaProfile.at(0);
        // Collects the bars of the second dimension alone, because the long sides have theirs on
        // 6000 or use up the 6500 first.
        QStringList bars;
        for (const TOptimizat& bar : list.Opti)
            if (bar.swLMT2) bars << QString::number(bar.Lung);
        EXPECT_EQ(bars.join(u' '), c.BarsOfTheShortSides) << Layout(list.Opti).toStdString();
        EXPECT_EQ(std::ssize(list.ExOpti), c.LeftOut);
    }
}

// ---- Welding lists ----

TEST_F(TBarsTest, RingsAreWeldedAsTheyLeaveTheSawAndCarryTheCodesOfTheirPieces) {
    UseMachine(Engine, {{u"SortareDupaOpti_Sudura"_s, X}, {u"ExDomeniu_Sudura"_s, X}, {u"Domeniu2X_Sudura"_s, 2500}});
    // Nothing is there to cut yet; lists, bars and pieces are put in by hand below, so their
    // numbers can be foreseen.
    const auto optimiser = Prepared(Engine);
    optimiser->FNrFisierCNC = 123;
    const auto list = [&](const QString& code, TTipProfilSimplu kind, const QString& pieces) {
        TListaProfile& added = optimiser->ListaProfile.emplace_back();
        added.Cod = code, added.TipProfilSimplu = kind, added.Setari.ComandaUtilaje = true;
        added.SetariCNC = CitesteSetariCNCDinQuery(optimiser->uqSetariCNC(), {}, 0);
        TOptimizat& bar = added.Opti.emplace_back();
        // The rest cut in two takes two numbers after the pieces of its bar. The frames' nine
        // pieces get 1 to 9, the two rests 10 and 11, and so the next list starts at 12.
        bar.swCeARamasEsteRest = bar.swRestulSeTaieInDoua = true;
        for (const QString& text : pieces.split(u' ')) { // ring and side
            TDeOptimizat& piece = bar.Profile.emplace_back();
            piece.Sertar = piece.ID_Rama = text[0].digitValue();
            // The sash pieces of ring 4 point to frame ring 1; that is how ring 4 gets the number
            // of ring 1's lower side.
            piece.ID_RamaDeLaToc = kind == TTipProfilSimplu::Ccv ? 1 : piece.ID_Rama;
            piece.PozProfilSimpluRO = text.mid(1);
            piece.IDUnicProfil = kind == TTipProfilSimplu::Bandou ? 8 : 0;
        }
    };
    list(u"C"_s, TTipProfilSimplu::Ccv, u"4St 4Dr 4Sus"_s);
    list(u"T"_s, TTipProfilSimplu::Toc, u"1St 2St 2Dr 2Sus 2Jos 1Dr 1Sus 1Jos 3St"_s);
    list(u"B"_s, TTipProfilSimplu::Bandou, u"1St"_s);
    // The lower side of ring 4 is left out of the cutting, and in the welding list it gets 9999 in
    // place of a number.
    optimiser->ListaProfile[0].ExOpti = {optimiser->ListaProfile[0].Opti[0].Profile[0]};
    optimiser->ListaProfile[0].ExOpti[0].PozProfilSimpluRO = u"Jos"_s;
    AddRows(Tables.cdsListaSuduri,
            u"Sertar ID_Rama ID_RamaDeLaToc CodP DimX DimY NrCercevea BndVert1_IDUnicProfil BndOrizNeSud_IDUnicProfil"_s
                .split(u' '),
            {u"1|1|1|T|1000|1000|1|8|0,8,9"_s, u"2|2|2|T|2500|1000"_s, u"3|3|3|T|3000|2000"_s, u"4|4|1|C|900|900"_s,
             u"5|5|5|T|900|900"_s});
    AddRows(Tables.cdsListaSuduri2, u"Sertar ID_Rama CodP DimX ExclusDejaDinDebitare"_s.split(u' '),
            {u"2|2|T|2500|True"_s, u"3|3|T|3000|False"_s}); // the second machine has no range

    optimiser->PregatesteListeleDeSuduri();
    // Ring 2 is marked as excluded already and drops out.
    EXPECT_EQ(Rows(Tables.cdsListaSuduri2, u"Sertar"_s), u"3"_s);
    optimiser->Genereaza_ListaSuduri_NrUnicProfil({});
    // Ring 3 is wider than the 2500 allowed, a bound that ring 2 just meets; ring 5 has no piece
    // on any bar.
    EXPECT_EQ(Rows(Tables.cdsListaSuduriEx, u"Sertar"_s), u"3 5"_s);
    // Ring 2 comes before ring 1 because its last side is cut as number 5 and that of ring 1 as
    // number 8. The sash follows, since its list is numbered after the frames.
    EXPECT_EQ(
        Rows(Tables.cdsListaSuduri, u"Sertar NrUnicProfilSt NrUnicProfilJos Toc_NrUnicProfilJos NrTotalCercevele"_s),
        u"2|2|5||0 1|1|8||1 4|12|9999|8|1"_s);
    // The rows have been put in a new order, and Row reads the one the table stands on.
    Tables.cdsListaSuduri.Locate(u"Sertar"_s, 1);
    // A bar code is the file number 123 in eight digits and the piece's number in four. The 8 in
    // BndOrizNeSud finds its piece, number 17; 0 and 9 match none and give 0.
    EXPECT_EQ(Row(Tables.cdsListaSuduri,
                  u"NrUnicProfil CodBareProfilSus BndVert1_CodBare BndVert2_CodBare BndOrizNeSud_CodBare"_s),
              u"1\r\n6\r\n7\r\n8\r\n|000001230007|000001230017|0|0,000001230017,0"_s);

    // The other lists take 16 numbers, so these pieces would end at 10006, which no longer fits
    // into four digits.
    optimiser->ListaProfile[2].Opti[0].Profile.resize(9990);
    EXPECT_THROW(optimiser->Genereaza_ListaSuduri_NrUnicProfil({}), EMesajUtilizator);
}

} // namespace
