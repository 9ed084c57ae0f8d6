// Glazing bars on a real pane: their ends, joints, scaling, drawing and edit boxes.
#include "design/model/shape/Sprosuri.h"
#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEditBox.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

#include <QScopeGuard>
#include <deque>

namespace {

// The frame's total width is 64: the visible pane is 600 x 1000, from (64, 64).
class Sprosuri : public testing::Test {
protected:
    // Puts bars 10 wide into the window's root pane; the gaps and free places expected in the
    // tests follow from that width.
    static TSprosuri& NewBars(TFereastraUsa& window, TTipSpros kind) {
        TOchi& pane = *window.OchiRadacina();
        pane.AddSprosuri(u"S20"_s, u"Spros"_s, {}, {}, kind);
        pane.FSprosuri->SetC_Total(10);
        return *pane.FSprosuri;
    }

    // Members are initialised in this order: Window is added to Order and Bars belongs to Window's
    // pane, so the three lines cannot change places.
    std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());
    TFereastraUsa& Window = AddFixedWindow(*Order, 728, 1128);
    TSprosuri& Bars = NewBars(Window, tsAPLICAT);
};

TEST_F(Sprosuri, JointsAndEndsFollowTheMargin) {
    // Bars are added in window coordinates: 564 is 500 below the pane's top edge at 64, and 364 is
    // 300 to the right of its left edge.
    Bars.AddSpros(564, true);
    Bars.AddSpros(364, false);
    EXPECT_NEAR(Bars.GetItem(0).Int2, 600, 1e-6);
    EXPECT_NEAR(Bars.GetItem(1).Int2, 1000, 1e-6);

    // pieces, crosses, T joints, ends on the outline, ends in the air
    const std::pair<double, std::array<int, 5>> cases[] = {{0, {4, 1, 0, 4, 0}},
                                                           {300, {2, 0, 1, 3, 0}},
                                                           {299.5, {2, 0, 1, 3, 0}},
                                                           {250, {4, 1, 0, 3, 1}},
                                                           {350, {2, 0, 0, 3, 1}}};
    for (const auto& [margin, expected] : cases) {
        // The margin shortens the lying bar at its right end. With 300 it ends at 600 - 300 = 300,
        // on the axis of the upright bar, and makes a T; 299.5 overshoots by half a millimetre and
        // still counts as a T. With 250 it ends at 350, so it crosses and has a free end, while
        // 350 stops it short at 250.
        Bars.SetMarg2(0, margin);
        EXPECT_EQ((std::array{Bars.NrBucatiSprosuri(), Bars.NrIntersectiiCruce(), Bars.NrIntersectiiTeu(),
                              Bars.NrCapetiLaMargine(), Bars.NrCapetiInAer()}),
                  expected)
            << margin;
    }
    Bars.SetMarg2(0, 300);
    // The same T joint interrupts the upright bar when the bars lie inside the glass, but not when
    // they are applied.
    EXPECT_TRUE(Bars.GetItem(1).EsteIntersectatDe(Bars.GetItem(0), tsINTERIOR));
    EXPECT_FALSE(Bars.GetItem(1).EsteIntersectatDe(Bars.GetItem(0), tsAPLICAT));
}

TEST_F(Sprosuri, InnerBarsAreMeasuredOnTheGlassAndFollowAnArch) {
    TSprosuri& bars = NewBars(AddArchedWindow(*Order, 1200, 1600, 300), tsINTERIOR);
    bars.AddSpros(400, false);
    const TSpros bar = bars.GetItem(0);
    // Depth of an arc below its crown at x, with the crown at 600. The outer radius is (600² +
    // 300²) / (2 x 300) = 750, which gives 750 - 48 = 702 for the glass and 750 - 64 = 686 for the
    // visible edge.
    const auto fromTop = [](double radius, double x) {
        return radius - std::sqrt(radius * radius - (600 - x) * (600 - x));
    };
    // One bar has two positions: 400 - 64 = 336 from the visible edge, and 400 - 48 = 352 from the
    // edge of the glass.
    EXPECT_NEAR(bar.CotaT, 336, 1e-6);
    EXPECT_NEAR(bar.Cota, 352, 1e-6); // the glass line lies at 48
    EXPECT_NEAR(bar.Int1, fromTop(702, 400), 1e-6);
    EXPECT_NEAR(bar.Int1StT, fromTop(686, 410), 1e-6);
    EXPECT_NEAR(bar.Int1DrT, fromTop(686, 390), 1e-6);
    EXPECT_NEAR(bar.Int2, 1504, 1e-6);
}

// The glass of 1000 x 1000 is 904 wide and starts 48 from the window's edge.
TEST_F(Sprosuri, AnInnerBarIsPulledBackToTheMiddleOfItsCrossing) {
    TSprosuri& bars = NewBars(AddFixedWindow(*Order, 1000, 1000), tsINTERIOR);
    bars.FCuloareInt.RGB = clBlue;
    TBox margins[2];
    margins[0].Name = u"A"_s, margins[1].Name = u"B"_s;
    bars.SetEditMarg1(&margins[0]), bars.SetEditMarg2(&margins[1]);
    for (int end : {0, 1}) {
        bars.FItem.clear();
        bars.AddSpros(500, true);
        bars.AddSpros(500, false);
        // The button edits the selected bar, so the selection has to be set before the click.
        bars.FNrSprosSel = 0;
        margins[end].FOnButtonClick(margins[end]);
        // The crossing lies at 500 - 48 = 452 on the glass, which is also half of 904, so both
        // ends are pulled back by the same amount.
        EXPECT_NEAR(bars.FItem[0].Marg1, end == 0 ? 452 : 0, 1e-6);
        EXPECT_NEAR(bars.FItem[0].Marg2, end == 1 ? 452 : 0, 1e-6);
        EXPECT_EQ(std::pair(bars.NrIntersectiiCruce(), bars.NrIntersectiiTeu()), std::pair(0, 1));
        EXPECT_TRUE(bars.FItem[1].EsteIntersectatDe(bars.FItem[0], tsINTERIOR));

        // The upright bar would be painted over the end at 500, so it goes before the pixels on
        // both sides of that end are compared.
        bars.DeleteSpros(1);
        TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(1000, 1000), 96, ldtGdi);
        bars.Deseneaza(canvas, 0, 0, 1, 1, 1000, true, false);
        EXPECT_EQ(canvas.Imagine().pixelColor(end == 0 ? 505 : 495, 500), QColor(Qt::blue));
        EXPECT_EQ(canvas.Imagine().pixelColor(end == 0 ? 495 : 505, 500), QColor(Qt::white));
    }
}

TEST_F(Sprosuri, BarsThatDoNotFitGoAndTheSelectionKeepsItsBar) {
    // In the pane these lie at 999.5, 1000, 990, 936 and 236. The first two do not fit above the
    // bottom edge at 1000 and are not kept.
    for (double y : {1063.5, 1064.0, 1054.0, 1000.0, 300.0}) Bars.AddSpros(y, true);
    ASSERT_EQ(Bars.Count(), 3);
    // The click at 320 is 20 away from the axis of the bar at 300 and still finds it, as index 2.
    EXPECT_TRUE(Bars.SelecteazaSpros(200, 320, false, true, true));
    EXPECT_EQ(Bars.FNrSprosSel, 2);

    Bars.SetC_Total(70); // the two neighbours in the list no longer fit
    Bars.CalculeazaInt1Int2();
    ASSERT_EQ(Bars.Count(), 1);
    // Two entries before the selected bar were removed, so its index has to move from 2 to 0.
    EXPECT_EQ(Bars.FNrSprosSel, 0);
    EXPECT_TRUE(Bars.SelecteazaSpros(200, 320, true, true, true));
    EXPECT_EQ(Bars.FNrSprosSel, -1);

    // The click only chooses the gap. The new bar goes to the middle between the bar at 236 and
    // the bottom edge at 1000, and becomes the selected one.
    Bars.AddSprosOrizIntre(800);
    EXPECT_NEAR(Bars.GetItem(Bars.FNrSprosSel).CotaT, (236 + 1000) / 2.0, 1e-6);
}

TEST_F(Sprosuri, ScalingKeepsBarsAgainstTheEdges) {
    Bars.FItem = {{.CotaT = 11, .Oriz = true}, {.CotaT = 489, .Oriz = true}, {.CotaT = 250, .Marg1 = 30, .Oriz = true}};
    // The old pane is 400 x 500. Plain scaling by 2 would put the outer bars at 22 and 978;
    // instead they stay 10 from the edges of the new height of 1000. The margin of a lying bar
    // runs along the width, so it grows by 1.5.
    Bars.ScaleazaSprosuri(1.5, 2, 400, 500);
    EXPECT_NEAR(Bars.FItem[0].CotaT, 10, 1e-6);
    EXPECT_NEAR(Bars.FItem[1].CotaT, 990, 1e-6);
    EXPECT_NEAR(Bars.FItem[2].CotaT, 500, 1e-6);
    EXPECT_NEAR(Bars.FItem[2].Marg1, 45, 1e-6);
}

TEST_F(Sprosuri, WindowOfANewSizeKeepsItsBars) {
    Bars.AddSpros(64 + 250, true);
    // The visible height grows from 1000 to 1200, so a bar at 250 moves to 250 x 1.2 = 300.
    const auto higher = SharedEngine().VarDefO()->ModificaDimFerUsaNereg(Window, 728, 1328);
    ASSERT_TRUE(higher && higher->OchiRadacina()->FSprosuri);
    EXPECT_NEAR(higher->OchiRadacina()->FSprosuri->GetItem(0).CotaT, 300, 1e-6);
}

TEST_F(Sprosuri, GlassMayRefuseInnerBars) {
    Window.OchiRadacina()->FTermopan.FaraSprosuriInterioare = true;
    // A refused change must leave the bars as they were, with their old code and width.
    EXPECT_FALSE(Bars.SchimbaTipSprosuri(u"I8"_s, {}, {}, {}, tsINTERIOR, 4, {}, {}, {}));
    EXPECT_EQ(Bars.FCod, u"S20"_s);
    EXPECT_EQ(Bars.FC_Total, 10);
}

TEST_F(Sprosuri, DrawnBarStopsAtItsMarginAndItsBoxesEditIt) {
    Bars.AddSpros(264, true);
    Bars.AddSpros(564, true);
    Bars.AddSpros(364, false);
    Bars.FCuloareInt.RGB = clBlue;
    Bars.FNrSprosSel = 1;
    TBox fromBottom, fromNeighbour, margin;
    fromBottom.Name = u"A"_s, fromNeighbour.Name = u"B"_s, margin.Name = u"C"_s;
    Bars.SetEditCota2(&fromBottom), Bars.SetEditCota1Sp(&fromNeighbour), Bars.SetEditMarg2(&margin);
    margin.FOnButtonClick(margin);
    EXPECT_NEAR(Bars.FItem[1].Marg2, 300, 1e-6);

    TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(800, 1200), 96, ldtGdi);
    Bars.Deseneaza(canvas, 0, 0, 1, 1, 728, true, false);
    EXPECT_EQ(canvas.Imagine().pixelColor(200, 564), QColor(Qt::blue));
    EXPECT_EQ(canvas.Imagine().pixelColor(500, 564), QColor(Qt::white));
    // Drawing the dimensions fills the boxes: 500 - 200 = 300 to the neighbour and 1000 - 500 =
    // 500 to the bottom. The box stands in the middle of the stretch it measures, at 64 + (500 +
    // 1000) / 2 = 814.
    Bars.DeseneazaCoteSprosuri(canvas, 25.4, 0, 0, 1, 728);
    EXPECT_EQ(fromNeighbour.ValueMM(), 300);
    EXPECT_EQ(fromBottom.ValueMM(), 500);
    EXPECT_EQ(fromBottom.KSTop(), 814);

    // Text that is no number leaves the bar alone; 450 then puts it at 200 + 450 = 650.
    fromNeighbour.Type(u"abc"_s);
    EXPECT_NEAR(Bars.FItem[1].CotaT, 500, 1e-6);
    fromNeighbour.Type(u"450"_s);
    EXPECT_NEAR(Bars.FItem[1].CotaT, 650, 1e-6);
    margin.Type(u"600"_s); // nothing would be left
    EXPECT_EQ(margin.ValueMM(), 300);
    fromBottom.Type(u"5"_s); // within half its width of the edge
    EXPECT_EQ(Bars.Count(), 2);
    EXPECT_EQ(Bars.FNrSprosSel, -1);

    Window.OchiRadacina()->DeleteSprosuri();
    EXPECT_NO_THROW(margin.Type(u"1"_s)); // the box outlives the bars
}

TEST(ListaEditCote, MakesBoxesOnlyWhenItRunsOut) {
    // The pool keeps pointers to these boxes. A deque does not move its elements when it grows at
    // the end, as a vector would.
    std::deque<TBox> boxes;
    SetFabricaEditButtonRight([&](void*) { return &boxes.emplace_back(); });
    // The factory is global and refers to the local boxes, so it must be taken back before they
    // are destroyed.
    const auto noFactory = qScopeGuard([] { SetFabricaEditButtonRight({}); });
    TListaEditCote pool;
    EXPECT_EQ(pool.GetItem(2)->Name, u"EditCote1Item2"_s);
    EXPECT_EQ(pool.GetNextItem(), &boxes[0]);
    EXPECT_EQ(boxes.size(), 3);

    // A reset hides the boxes for reuse, except the one that has the focus.
    boxes[1].FFocused = true;
    pool.ReseteazaEdit();
    EXPECT_FALSE(boxes[0].Visible());
    EXPECT_TRUE(boxes[1].Visible());
}

} // namespace
