// What a consumption run gets from the optimisers: the losses of profiles and glass, and the bars that an order needs.
#include "design/bom/Legaturi.h"
#include "design/calculation/consumption/OptimizarePtConsum.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/optimisation/PierderiPtConsum.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/optimisation/Bars.h"
#include "tests/design/support/TestAccessories.h"
#include "tests/design/support/TestWindows.h"

#include <QRegularExpression>
#include <QScopeGuard>

namespace {

// Material left out is charged in whole bars of LungBaraMax: 7000 needs two bars of 6000, so 12000
// + 12000 = 24000 mm go in for 17000 mm of pieces. The loss is measured against the pieces, 7000 /
// 17000 or about 41.18 %, not against the length taken.
TEST(ConsumptionLosses, PiecesLeftOutCountAsWholeBars) {
    const auto loss = [](int bar, double cut, double leftOut) {
        TListaProfile list;
        list.LungBaraMax = 6000;
        list.Opti.emplace_back().Lung = bar;
        list.Opti[0].Profile.emplace_back().LungTotal = cut;
        // A length of 0 still enters an entry in ExOpti; the case with 100001 relies on it adding
        // no bar.
        list.ExOpti.emplace_back().LungTotal = leftOut;
        return PierdereaProfilului(list);
    };
    // The expected figure lies about 0.00005 below the plain quotient 41.17647, and the tolerance
    // of 1e-9 tells the two apart.
    EXPECT_NEAR(loss(12000, 10000, 7000)->Pierdere, 41.17642, 1e-9);
    EXPECT_EQ(loss(12000, 10000, 7000)->LungTotalIntrat, 24000);
    EXPECT_NEAR(loss(100001, 100000, 0)->Pierdere, 0.001, 1e-9);
    // With nothing cut and nothing left out there is no length to divide by, so the result is
    // empty.
    EXPECT_FALSE(loss(6000, 0, 0));
}

// Codes are handed out in turn to the sizes that were accepted, not by position in the text: after
// the malformed "3210x" is dropped, 6000x3210 still gets "A". Sizes beyond the last code keep an
// empty one, which leaves the trailing space in the first result.
TEST(ConsumptionLosses, SheetSizesAndCodesAreReadFromTheCataloguesTexts) {
    const auto sheets = [](const QString& sizes) {
        QStringList texts;
        for (const Geamuri::TCoala& sheet : ColiDinText(sizes, u"A, B"_s))
            texts << u"%1 %2 %3"_s.arg(sheet.X).arg(sheet.Y).arg(sheet.CodCoala);
        return texts.join(u'|');
    };
    EXPECT_EQ(sheets(u"3210x2250; 6000*3210,,1 X 2"_s), u"3210 2250 A|6000 3210 B|1 2 "_s);
    EXPECT_EQ(sheets(u"3210x; 6000*3210; 1x2x3; 1.5x2"_s), u"6000 3210 A"_s);
}

// Three pieces take 5970 mm. With 60 mm lost at the ends they need 6030, so "Auto" uses two bars
// and loses 12000 / 5970 - 1, about 101 %. "Hand" gets by with one bar and loses about 0.5 %. Mark
// 2 keeps "None" out of the losses.
TEST_F(TBarsTest, TheLossOfAProfileComesFromTheSeriesOwnSaw) {
    const auto order = NewOrder(Engine);
    TDataSet& losses = *Engine.Legaturi()->FcdsPierderiP;
    // Sigma 60 loses 30 mm at both ends and 4 in a cut, so only two of these fit on a bar. Marked by hand, three do.
    for (const auto& [code, mark] : {std::pair(u"Auto"_s, 1), std::pair(u"Hand"_s, 3), std::pair(u"None"_s, 2)})
        AddCuttingRow(
            Engine, 1990, 3,
            {{u"CodP"_s, code}, {u"OptiPtConsum"_s, mark}, {u"LungBara"_s, 6000}, {u"SerieProfile"_s, u"Sigma 60"_s}});
    // The optimisation reads the order's own table, so the rows prepared in the shared one have to
    // be copied first.
    CopiazaDateCDS(*order->FcdsDimDebGen, Tables.cdsDimDebGen);
    // A different saw is chosen beforehand to show that the series decides and that the run puts
    // this choice back.
    Engine.VarNV()->sDenSetariCNC = u"Saw 2"_s;
    OptimizareProfilePentruConsum(*order);
    // The exchange reads the name and clears it in one go, because the engine is shared and
    // outlives this test.
    EXPECT_EQ(std::exchange(Engine.VarNV()->sDenSetariCNC, QString()),
              u"Saw 2"_s); // it stays chosen for the next cutting
    EXPECT_EQ(Rows(losses, u"CodSimplu Culoare Pierdere LungTotalIntrat"_s),
              u"Auto|Alb|101.005|12000 Hand|Alb|0.50246|6000"_s);

    // A run without rows must also remove the losses of the run before.
    order->FcdsDimDebGen->EmptyDataSet();
    OptimizareProfilePentruConsum(*order);
    EXPECT_TRUE(losses.IsEmpty());
}

// Two windows of 1000x1400 take 2 x 4.8 = 9.6 m, which is two bars of 6 m. The need is therefore
// 12, although the lengths in stock would suggest 6 + 5 = 11.
TEST_F(TBarsTest, TheNeedOfAnOrderIsInWholeBarsWhateverTheStockHolds) {
    AddStock(Engine, 6000, 1, true, {{u"Cod"_s, u"T60"_s}});
    AddStock(Engine, 5000, 1, false, {{u"Cod"_s, u"T60"_s}});
    const auto order = NewOrder(Engine);
    AddFixedWindow(*order, 1000, 1400, 2); // 9.6 m of frame
    EXPECT_THROW(OptimizareProfilePentruNecesar(*order),
                 Exception); // new profiles, and nobody to ask for their settings

    QStringList asked;
    // Declared after the list that the callback writes to, so the callback is removed before the
    // list is destroyed, even when a check throws.
    const auto forget = qScopeGuard([&] { Engine.OnEditSetariProfilOpti = {}; });
    Engine.OnEditSetariProfilOpti = [&](auto&, const TListaProfile& list, auto&) { asked << list.Cod; };
    OptimizareProfilePentruNecesar(*order);
    // The two windows share one profile, so its settings are asked for once. The answer is kept,
    // which is why the next run works without a callback.
    EXPECT_EQ(asked.count(u"T60"_s), 1);
    Engine.OnEditSetariProfilOpti = {}; // every profile and steel has its settings now
    OptimizareProfilePentruNecesar(*order);
    // The need also lists other materials; the filter leaves the rows of the frame profile.
    EXPECT_EQ(Rows(*order->FNecesarProfile, u"Cod Culoare NecesarMAX"_s).split(u' ').filter(u"T60|"_s),
              QStringList{u"T60|Alb|12"_s});
}

// The panel's two members take 8.4 m and the single window 4.8 m. Together that is 13.2 m or three
// bars (18), the panel alone needs two (12) and one member or the window needs one (6).
TEST_F(TBarsTest, AnOrderNeedsTheBarsOfWhatItMakesOfItsOffer) {
    const auto forget = qScopeGuard([&] { Engine.OnEditSetariProfilOpti = {}; });
    Engine.OnEditSetariProfilOpti = [](auto&, const TListaProfile&, auto&) {};
    const auto order = NewOrder(Engine);
    AddPanelOfTwo(*order); // each member takes 4.2 m of frame
    // The group name is what "AccGr=Umbrire" selects by; "AccGr=---" leaves this group out, as the
    // case without slats shows.
    AddShutter(*AddFixedWindow(*order, 1000, 1400).FAccesorii, 1000, 1000, 500).Grupa = u"Umbrire"_s; // of two slats

    const struct {
        // 1001 picks one member without the connecting profile, while 1000 with 1002 brings that
        // profile and one member. An empty text picks nothing.
        QString Elements;
        QStringList Bars; // frame, connecting profile, slats
    } cases[] = {{u"1,2"_s, {u"I60|6"_s, u"LAM|6"_s, u"T60|18"_s}},
                 {u"1"_s, {u"I60|6"_s, u"T60|12"_s}},
                 {u"1001"_s, {u"T60|6"_s}},
                 {u"1000,1002"_s, {u"I60|6"_s, u"T60|6"_s}},
                 {u"2,AccGr=---"_s, {u"T60|6"_s}},
                 {u"AccGr=Umbrire"_s, {u"LAM|6"_s}},
                 {u""_s, {}}};
    order->FTipListaLaDeschidere = tlComenzi;
    for (const auto& c : cases) {
        // The same order serves all cases, so each run has to replace the need of the one before;
        // the last case expects no rows at all.
        order->SeteazaElementeleComenzii(c.Elements);
        OptimizareProfilePentruNecesar(*order);
        EXPECT_EQ(Rows(*order->FNecesarProfile, u"Cod NecesarMAX"_s)
                      .split(u' ')
                      .filter(QRegularExpression(u"^(I60|LAM|T60)"_s)),
                  c.Bars)
            << c.Elements.toStdString();
    }
}

TEST_F(TBarsTest, EveryPieceOfARealOrderIsCutAndItsRingsGetFourCodes) {
    const auto order = NewOrder(Engine);
    AddTransomOverSash(*order);
    TCalculareDimDebGen::CalculareDimDebGenCuIDPtTest(Engine, {order.get()});
    int inRows = 0;
    TDataSet& rows = Tables.cdsDimDebGen;
    // Rows without a bar length are not cut from bars and would spoil the comparison with the
    // optimiser's pieces.
    for (rows.First(); !rows.Eof(); rows.Next())
        if (ValoareCampInt(rows, u"LungBara"_s) > 0) inRows += ValoareCampInt(rows, u"NrBucati"_s);

    const auto optimiser = Optimised(Engine);
    // Steels are counted apart because the comparison with the rows holds for the profile pieces
    // alone.
    int profiles = 0, steels = 0;
    for (TListaProfile& list : optimiser->ListaProfile) {
        list.Setari.ComandaUtilaje = true;
        for (const TOptimizat& bar : list.Opti)
            for (const TDeOptimizat& piece : bar.Profile) ++(piece.swEsteOtel ? steels : profiles);
    }
    EXPECT_EQ(profiles, inRows);
    EXPECT_GT(steels, 0);
    EXPECT_FALSE(optimiser->OptiAreProfileExcluse());

    optimiser->PregatesteListeleDeSuduri();
    optimiser->Genereaza_ListaSuduri_NrUnicProfil({order.get()});
    const QString codes =
        Rows(Tables.cdsListaSuduri, u"CodBareProfilSt CodBareProfilDr CodBareProfilSus CodBareProfilJos"_s);
    // Frame and sash have four sides each, so eight different codes are due. A missing code or one
    // used twice would lower the count.
    QStringList sides = codes.split(QRegularExpression(u"[ |]"_s), Qt::SkipEmptyParts);
    sides.removeDuplicates();
    EXPECT_EQ(sides.size(), 8) << codes.toStdString();
}

TEST_F(TBarsTest, ASideCutInAnEarlierRunKeepsItsCode) {
    const auto order = NewOrder(Engine);
    TRama& frame = *AddArchedWindow(*order, 1200, 1600, 300).FRame.at(0);
    TCalculareDimDebGen::CalculareDimDebGenCuIDPtTest(Engine, {order.get()});
    // These stand for an earlier run, number 77; the bottom side's code is later printed as
    // 00000077 followed by 0002.
    for (const TPozitieProfilSDSJ side : {ppSt, ppJos}) frame.LaturaPozitie(side)->FCodBare = {77, int(side)};
    const auto optimiser = Optimised(Engine);
    optimiser->FNrFisierCNC = 78;
    // Taking the bottom pieces off the bars makes this run cut the left side but not the bottom
    // one.
    for (TListaProfile& list : optimiser->ListaProfile)
        for (TOptimizat& bar : list.Opti)
            std::erase_if(bar.Profile, [](const TDeOptimizat& piece) { return piece.PozProfilSimpluRO == u"Jos"; });

    // Without orders the bottom side stays empty. With the order its old code is filled in, while
    // the left side keeps the new code 78, since what this run cut goes before what is stored.
    const auto codes = [&](const std::vector<TComandaCFU*>& orders) {
        optimiser->Genereaza_ListaSuduri_NrUnicProfil(orders);
        return Rows(Tables.cdsListaSuduri, u"CodBareProfilSt CodBareProfilJos"_s).toStdString();
    };
    EXPECT_THAT(codes({}), testing::MatchesRegex(R"(00000078000[1-9]\|)"));
    EXPECT_THAT(codes({order.get()}), testing::MatchesRegex(R"(00000078000[1-9]\|000000770002)"));
}

TEST(ConsumptionLosses, GlassIsCutByUnitsLayersAndComponents) {
    const TTestPlant plant;
    // A failed ASSERT leaves only the inner lambda: the row is not changed, but the test goes on.
    const auto change = [&](const QString& file, const QString& key, const QString& value, const TPerechi& values) {
        plant.ChangeTable(file, [&](TDataSet& table) {
            ASSERT_TRUE(table.Locate(key, value));
            Set(table, values);
        });
    };
    // The unit T24 is cut from coded sheets of 3 m² and its layer F4 from sheets of 6 m² without a
    // code. Both are set before the engine is created from the plant.
    change(u"TipuriUmplutura.cds"_s, u"Denumire"_s, u"24 Clar"_s,
           {{u"Cod_Mag"_s, u"T24"_s},
            {u"OptiPtConsum"_s, u"X"_s},
            {u"Opti_DimColi"_s, u"2000x1500"_s},
            {u"Opti_CoduriColi"_s, u"CO"_s}});
    change(u"Umpluturi.cds"_s, u"Cod_Mag"_s, u"F4"_s,
           {{u"OptiPtConsum"_s, u"X"_s}, {u"Opti_DimColi"_s, u"4000x1500"_s}});
    const TTestEngine engine(plant);
    const auto order = NewOrder(*engine);
    const TDimensiuniOchi pane =
        AddFixedWindow(*order, 1000, 1400, 3).OchiuriCuGeamSort().at(0)->DeterminaDimensiuniCotaGeam();
    // Only the component marked with X takes part; "No" has no mark and appears neither in the
    // losses nor in the stored result.
    AddRows(*order->FcdsAccCompOptiGeam, u"Cod NrBuc X Y OptiPtConsum"_s.split(u' '),
            {u"Unknown|1|100|100|X"_s, u"No|1|100|100"_s});

    OptimizareGeamPentruConsumInAtrium(*order, nullptr);
    TDataSet& losses = *engine->Legaturi()->FcdsPierderiG;
    // Three panes need two sheets of T24, 2 x 3 = 6 m², and their six layers two sheets of F4, 2 x
    // 6 = 12 m². Only coded sheets are listed in the last field.
    EXPECT_EQ(Rows(losses, u"CodSimplu SupTotalIntratMP ColiOptimizate"_s), u"F4|12| T24|6|CO=6;"_s);
    losses.Last();
    // 6e6 mm² is the area of the two T24 sheets; the loss is again relative to the glass used.
    EXPECT_NEAR(CitesteCampFloat(losses, u"Pierdere"_s, 0), (6e6 / (3 * pane.Width * pane.Height) - 1) * 100, 0.002);
    EXPECT_THAT(engine->Log, testing::Contains(u"Nu mai exista coli in stoc!"_s)); // the component has no sheet sizes

    TOptiGeamBaza stored;
    // The order keeps the optimisation in its stored form, so it is read back to see what was cut:
    // F4 has 6 pieces because each of the three units has two such layers.
    ASSERT_TRUE(stored.IncarcaListaOptimizari(order->FGeamOpti));
    QStringList types;
    for (const Geamuri::TGeamOpti& glass : stored.ListaGeamuri)
        types << u"%1 %2"_s.arg(glass.Cod).arg(glass.ListaInit.size());
    EXPECT_EQ(types.join(u'|'), u"T24 3|F4 6|Unknown 0"_s);
}

} // namespace
