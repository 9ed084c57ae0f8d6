// Dividing an opening of a real window, the records of its bars, and rebuilding the window after a change.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/StringTree.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareDimensiuni.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/ShapedWindow.h"

#include <QScopedValueRollback>
#include <gmock/gmock.h>
#include <set>

namespace {

using testing::ElementsAre;

// Where the upright or the lying bars stand, in ascending order, to 0.01 mm; a group counts once.
std::vector<double> Bars(TFereastraUsa& window, bool upright = true) {
    // Rounding also removes the noise in the last digits, so that the tests can compare the places
    // exactly. A slanted bar counts with its left or top end only.
    std::set<double> places;
    for (const TBandouSort& bar : window.BandouriSort())
        if (bar.PImpLat->EsteVertical() == upright)
            places.insert(std::round((upright ? bar.Left() : bar.Top()) * 100) / 100);
    return {places.begin(), places.end()};
}

// The engine is shared with other tests, so a test that changes a setting or a callback in it has
// to put it back. Context and Order are made from Engine and must stay declared after it.
class Impartire : public testing::Test {
protected:
    // Each call adds another window to the same order. The divisions work on the selected opening,
    // which is why the root is selected at once.
    TFereastraUsa& Selected(double width, double height = 1400) {
        TFereastraUsa& window = AddFixedWindow(*Order, width, height);
        window.SelecteazaRadacina();
        return window;
    }

    // Over one side alone, at first the top.
    static void AddExtension(TFereastraUsa& window, int side = 0) {
        auto extension =
            std::make_unique<TProfilSupLatura>(*window.FVarNV, &window, side, TTipProfilSupLatura::Profil, false);
        extension->FProfil.Cod = u"A60"_s, extension->FProfil.C_Total = 30;
        window.FFormaNereg->LaturaDupaNr(side)->FProfileSupLatura->Add(std::move(extension), true);
        // The extension has to be on its side before the window's extensions are recalculated.
        window.FPrSup->Recalculeaza();
    }

    // The middle number is the index of the bar.
    static void SelectBar(TFereastraUsa& window) { window.SetBandouSelectat({0, 0, 0}); }

    TNVEngine& Engine = SharedEngine();
    TVariabile_DefOchiuri& Context = *Engine.VarDefO();
    std::unique_ptr<TComandaCFU> Order = NewOrder(Engine);
};

// 1003 / 4 is 250.75, but bars stand on whole millimetres: three openings get 251 and the last one
// keeps 250.
TEST_F(Impartire, EqualOpeningsShareTheOddMillimetres) {
    TFereastraUsa& window = Selected(1003);
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 4, true, TTipPrImplicitImpartire::Bandou, 0));
    EXPECT_THAT(Bars(window), ElementsAre(251, 502, 753));
    EXPECT_EQ(window.ProfilBandouSelectat().Cod, u"B60"_s);

    // Dividing by one is accepted and takes the earlier bars away, leaving the root undivided.
    window.SelecteazaRadacina();
    EXPECT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 1, true, TTipPrImplicitImpartire::Bandou, 0));
    EXPECT_EQ(window.NrTotalOchiuri(), 1);
}

TEST_F(Impartire, GroupedBarsRunAcrossTheExistingOnes) {
    TFereastraUsa& window = Selected(1200, 1600);
    // The upright bar comes first, so each of the three lying bars has to cross both halves: 2 * 4
    // = 8 panes. Bars() merges the pieces of a lying bar because they stand at the same height.
    Divide(window, 600, 800, true);
    window.SelecteazaRadacina();
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 4, false, TTipPrImplicitImpartire::Bandou, 0));
    EXPECT_THAT(Bars(window, false), ElementsAre(400, 800, 1200));
    EXPECT_EQ(window.NrGeamuri(), 8);

    // The equal parts stay equal: 1600 / 4 = 400 becomes 2000 / 4 = 500.
    const auto higher = Context.ModificaDimFerUsaNereg(window, 1200, 2000);
    ASSERT_TRUE(higher);
    EXPECT_THAT(Bars(*higher, false), ElementsAre(500, 1000, 1500));
}

TEST_F(Impartire, LeavingEarlyKeepsOnlyTheFixedBars) {
    TFereastraUsa& window = Selected(2000);
    {
        // The division keeps a preview of its next bar in the window until it is destroyed, so it
        // lives in a block of its own and the last check comes after that block.
        TImpartNereg division(&Engine);
        // ppORIZONTAL is the direction in which the openings follow each other; the bars
        // themselves are upright.
        division.InitializariDupaCreare(&window, 5, {}, ppORIZONTAL);
        // An angle of 175 is not taken as typed but becomes 10, so 90 has to be set again before
        // the distances.
        division.SetEditUnghi(175);
        EXPECT_EQ(division.EditUnghi(), 10);
        division.SetEditUnghi(90);
        // The first bar is fixed at 800. The remaining 1200 is offered as 1200 / 4 = 300, which
        // would put the second bar at 1100, or 900 from the right edge. Typing 700 there puts it
        // at 1300 instead.
        division.SetEditDim(800);
        division.ButtonOKClick();
        EXPECT_EQ(division.EditDim(), 300); // the rest, shared by four
        division.SetTipCota(tcJosAx);
        EXPECT_EQ(division.EditDim(), 900); // from the right edge
        division.SetEditDim(700);
        division.ButtonOKClick();
        EXPECT_EQ(Bars(window).size(), 3); // with the preview
    }
    EXPECT_THAT(Bars(window), ElementsAre(800, 1300));
}

TEST_F(Impartire, FirstBarStandsWhereTheThresholdEnds) {
    TFereastraUsa& window = Selected(1500);
    TFormaNereg& frame = *window.FFormaNereg;
    TLatura* bottom = frame.LaturaJos();
    // The bottom runs from x = 1500 to the left, so 600 along it is x = 900. Its second half, from
    // 900 to 0, becomes the threshold.
    frame.ImparteInDoua(bottom, 600); // it runs from the right
    bottom->FLDr->FProfil.TipProfil = bottom->FLDr->FProfil.TipProfilConsDeb = u"Prag"_s;
    // The inner points depend on the profiles, so they are worked out again before the division
    // uses the shape.
    frame.CalculeazaPuncteInterioare();
    // Two equal openings would put the bar at 750; the end of the threshold takes precedence.
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 2, true, TTipPrImplicitImpartire::Bandou, 0));
    EXPECT_THAT(Bars(window), ElementsAre(900));

    // The joint of threshold and frame goes with the bar.
    TFereastraUsa* moved = &window;
    // The change rebuilds the window, so from here on the result is read through the pointer and
    // not through the earlier references.
    SelectBar(window);
    ASSERT_TRUE(Context.ModificaFormaNeregDirect(moved, nullptr, true, true, 1000, 700));
    EXPECT_THAT(Bars(*moved), ElementsAre(1000));
    // The threshold is still the bottom and starts at its right end, which is the joint with the
    // rest of the frame.
    EXPECT_TRUE(IsAt(moved->FFormaNereg->LaturaJos()->P1(), 1000, 1400));
}

TEST_F(Impartire, RequestedBarsAreSortedOrRefused) {
    // The distance runs from the lower or right edge to the axis of the bar.
    const auto fromEdge = [](double distance) {
        TImpartNereg::TAtributeImp bar;
        bar.Cota = distance, bar.TipCota = tcJosAx;
        return bar;
    };
    TFereastraUsa& window = Selected(1000);
    // Bars 0 and 1 are only 0.05 apart and count as coincident. Either may be named as the refused
    // one, so the test checks the sum of the two indexes. A refusal leaves the window undivided.
    const TRefuzBare refusal = TImpartNereg::ImparteOchiSel(window, {fromEdge(500), fromEdge(500.05)}, false, true);
    EXPECT_EQ(refusal.Index + refusal.IndexCoincident, 1);
    EXPECT_EQ(window.NrTotalOchiuri(), 1);

    // Index -1 means that no bar was refused. In a height of 1400 the distances 300 and 1000 from
    // below give 1100 and 400, which must come out in ascending order.
    EXPECT_EQ(TImpartNereg::ImparteOchiSel(window, {fromEdge(300), fromEdge(1000)}, false, true).Index, -1);
    EXPECT_THAT(Bars(window, false), ElementsAre(400, 1100));
}

// Frame: total 64, interior 44. Bar: 38 on each side of its axis.
TEST_F(Impartire, SquareBarIsCutBetweenTheFrameProfiles) {
    TFereastraUsa& window = Selected(1000);
    Divide(window, 500, 700, true);
    const TImpartLat& bar = *window.OchiRadacina()->PImpartLatNereg(0);
    const TUnghiuriDebBandou angles = bar.UnghiuriDebitare();
    for (double angle : {angles.Unghi1St, angles.Unghi1Dr, angles.Unghi2St, angles.Unghi2Dr})
        EXPECT_NEAR(angle, 90, 1e-6);
    EXPECT_TRUE(angles.UnghiuriSt);
    // The cut length runs between the totals of the frame, 1400 - 2 * 64 = 1272, and the
    // approximate one between its interiors, 1400 - 2 * 44 = 1312. The 20 below is the difference
    // at one end, 64 - 44.
    EXPECT_NEAR(bar.LungimeBruta(true, 0), 1272, 1e-6);
    EXPECT_NEAR(bar.LungAprox(), 1312, 1e-6);
    EXPECT_NEAR(bar.Dif1_LungimeBruta_LungBagheta(90), 20, 1e-9);
    EXPECT_NEAR(bar.C_DifSt(false, nullptr), -44 - bar.Profil.C_Bandou1, 1e-9);
    // nrlNu names no end of the bar, so asking for its point must throw instead of returning a
    // made-up one.
    EXPECT_THROW(bar.P(nrlNu), Exception);
}

TEST_F(Impartire, SlantedBarHasOneSharpAndOneBluntEdgeAtEachEnd) {
    TFereastraUsa& window = Selected(3000, 1000);
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 2, true, TTipPrImplicitImpartire::Bandou, 60));
    const TImpartLat& bar = *window.ImpLatSelectat();
    // Which edge is the sharp one depends on the direction of the bar, hence the minimum. The two
    // edges at one end add up to 180, and so do the two ends of one edge.
    EXPECT_NEAR(std::min(bar.Unghi1StBandou(), bar.Unghi1DrBandou()), 60, 1e-6);
    EXPECT_NEAR(bar.Unghi1StBandou() + bar.Unghi1DrBandou(), 180, 1e-6);
    EXPECT_NEAR(bar.Unghi1StBandou() + bar.Unghi2StBandou(), 180, 1e-6);
    // The clear height is 1000 - 2 * 64 = 872, and at 60 degrees the bar needs about 1007 to cross
    // it.
    EXPECT_NEAR(bar.LungimeBruta(true, 0), 872 / std::sin(InRadiani(60)), 1e-6);
}

TEST_F(Impartire, BarIsCutByTheAnglesOfItsLongerFace) {
    TFereastraUsa& window = Selected(1000);
    Divide(window, 500, 700, true);
    for (bool left : {true, false}) {
        // This is a copy, so the window keeps its square bar. One face is drawn out at the second
        // end by 76 over a width of 76, which makes a cut of 45 degrees. The sign follows the
        // direction of the bar, so that the face grows and does not shrink.
        TImpartLat bar = *window.OchiRadacina()->PImpartLatNereg(0);
        (left ? bar.Y2stT : bar.Y2drT) += bar.Y2 > bar.Y1 ? 76 : -76; // by the bar's whole width
        const TUnghiuriDebBandou angles = bar.UnghiuriDebitare();
        // Both the angles and the length have to come from the face that was drawn out, 1272 + 76
        // = 1348.
        EXPECT_EQ(angles.UnghiuriSt, left);
        EXPECT_NEAR(angles.Unghi2, 45, 1e-6);
        EXPECT_NEAR(bar.LungimeBruta(angles.UnghiuriSt, 0), 1272 + 76, 1e-6);
    }
}

TEST_F(Impartire, RebuildWithoutChangeGivesAnEqualWindow) {
    for (TFereastraUsa* old :
         {&AddTwoLeaves(*Order), &AddArchedWithMullion(*Order), &AddTransomOverSash(*Order), &AddDoor(*Order)}) {
        // Notes, a fixed price and a selection other than the root are set first, because the
        // rebuild creates a new window and has to carry them over.
        old->SetObservatii3(u"Etaj 2"_s);
        old->SetPretTamplarieFixat(120.5);
        old->SelecteazaOchi(old->FOchiuri.back()->FNrOchi);
        TStringTree messages;
        TStringTreeNode* node = messages.AddChild(u"-"_s);
        // Zero width and height ask for no new size. Complaints would be hung under the node, so a
        // node without children means a rebuild without any.
        const auto rebuilt = Engine.SchimbDim()->SchimbaDimFerUsa(*old, nullptr, false, 0, 0, node);
        ASSERT_TRUE(rebuilt) << messages.Lines().join(u'|').toStdString();
        EXPECT_FALSE(node->HasChildren());
        // These flags belong to the shared context. One left on after the rebuild would change how
        // later windows are made.
        EXPECT_FALSE(Context.swPastreazaIDUnicProfilLaRecreare || Context.swIntroduceRamaFaraSetFero);
        EXPECT_EQ(rebuilt->Observatii3(), u"Etaj 2"_s);
        EXPECT_EQ(rebuilt->PretTamplarieFixat(), 120.5);
        EXPECT_EQ(rebuilt->OchiSel(), old->OchiSel());
        ASSERT_EQ(rebuilt->NrTotalOchiuri(), old->NrTotalOchiuri());
        for (TOchi* before : old->FOchiuri) {
            // Openings are matched by number and not by their place in the list, and so both the
            // number and the position have to survive.
            TOchi* after = rebuilt->GetOchiDupaNr(before->FNrOchi);
            ASSERT_TRUE(after);
            EXPECT_TRUE(IsAt(after->TopLeft(), before->Left(), before->Top()));
            EXPECT_TRUE(IsAt({after->FWidth, after->FHeight}, before->FWidth, before->FHeight));
            EXPECT_EQ(after->PProfilSus()->IDUnicProfil, before->PProfilSus()->IDUnicProfil);
            EXPECT_EQ(after->FFeronerie, before->FFeronerie);
            EXPECT_EQ(after->FActiv, before->FActiv);
            // An opening without a hardware set has no table; it counts as zero records on both
            // sides.
            EXPECT_EQ(after->FcdsSetFer ? after->FcdsSetFer->RecordCount() : 0,
                      before->FcdsSetFer ? before->FcdsSetFer->RecordCount() : 0);
        }
    }
}

TEST_F(Impartire, RebuildDividesTheRightOpeningsWhateverTheirNumbers) {
    TFereastraUsa& window = Selected(2400, 2000);
    // The right half is divided before the left one, and later the far right quarter before its
    // neighbour, so the order of the divisions differs from the order of the openings across the
    // window.
    Divide(window, 1200, 1000, true);
    for (const auto& [x, y, upright] :
         {std::tuple(1800, 1000, false), {600, 1000, false}, {1800, 500, true}, {2100, 500, false}, {1500, 500, false}})
        Divide(window, x, y, upright);
    const auto rebuilt = Context.ModificaFerUsaNeregDirect(window, nullptr);
    ASSERT_TRUE(rebuilt);
    ASSERT_EQ(rebuilt->NrTotalOchiuri(), window.NrTotalOchiuri());
    // The same number must stand at the same corner, which fails if a division is repeated in the
    // wrong opening.
    for (TOchi* before : window.FOchiuri)
        EXPECT_TRUE(IsAt(rebuilt->GetOchiDupaNr(before->FNrOchi)->TopLeft(), before->Left(), before->Top()));
}

TEST_F(Impartire, NewTotalSizeScalesTheBars) {
    TFereastraUsa& window = AddTransomOverSash(*Order, 1200, 1400, 400);
    // The height grows by 1750 / 1400 = 1.25 and moves the transom from 400 to 500. The result is
    // a separate window with the same position; the one passed in keeps its 1400.
    const auto larger = Context.ModificaDimFerUsaNereg(window, 1000, 1750);
    ASSERT_TRUE(larger);
    EXPECT_TRUE(IsAt({larger->Width(), larger->Height()}, 1000, 1750));
    EXPECT_THAT(Bars(*larger, false), ElementsAre(500));
    EXPECT_EQ(larger->NrCercevele(), 1);
    EXPECT_EQ(larger->Pozitie(), window.Pozitie());
    EXPECT_EQ(window.Height(), 1400);

    EXPECT_FALSE(Context.ModificaDimFerUsaNereg(window, 0, 1400));
    // The setting is part of the shared engine, so the old value returns at the end of the test.
    const QScopedValueRollback strict(Engine.SetariNV()->SetariDiverse_cbxFortareDomeniuFeronerie, false);
    EXPECT_FALSE(Context.ModificaDimFerUsaNereg(window, 2000, 1400)); // no hardware set is that wide
}

TEST_F(Impartire, AnArchedWindowGetsTheSizeThatWasTyped) {
    TFereastraUsa& window = AddArchedWindow(*Order, 1000, 1500, 500);
    // The arch starts as a half circle, 500 over a chord of 1000. Plain scaling fails for some of
    // these sizes: a height of 1600 would ask for an arch of 533, and a width of 900 leaves room
    // for only 450. The typed size has to come out all the same.
    for (const auto& [width, height] : {std::pair(1000, 1600), {900, 1500}, {1100, 1500}, {1000, 1333}}) {
        const auto resized = Context.ModificaDimFerUsaNereg(window, width, height);
        ASSERT_TRUE(resized);
        EXPECT_TRUE(IsAt({resized->Width(), resized->Height()}, width, height));
        EXPECT_TRUE(resized->FFormaNereg->LaturaSus()->AreBolta());
    }

    // An additional profile of 30 on the half circle alone makes it 60 wider; on the flatter arch it ends flush.
    AddExtension(window);
    ASSERT_EQ(window.TotalWidth(), 1060);
    // With an extension the typed size is the total one, so the frame has to be found whose width
    // and height together with the extension give it.
    const auto lower = Context.ModificaDimFerUsaNereg(window, 1060, 1400);
    ASSERT_TRUE(lower);
    EXPECT_TRUE(IsAt({lower->TotalWidth(), lower->TotalHeight()}, 1060, 1400, 0.01));

    TFereastraUsa& round = AddShapedWindow(*Order, Circle);
    QStringList messages;
    // Messages are copied here instead of being shown. The rollback is declared after the list
    // that its callback refers to, so the callback is gone before the list is.
    const QScopedValueRollback<std::function<void(bool)>> show(
        Context.FAfiseazaMesajeTree, [&](bool) { messages = Engine.VarNV()->Mesaje->Lines(); });
    // A circle has no straight side to absorb a difference between width and height, so unequal
    // sizes are refused.
    EXPECT_FALSE(Context.ModificaDimFerUsaNereg(round, 900, 1000));
    EXPECT_TRUE(messages.join(u' ').contains(u"900 x 1000"_s));
    // A diameter of 120 leaves a radius of 60, less than the 64 of the frame.
    EXPECT_FALSE(Context.ModificaDimFerUsaNereg(round, 120, 120));
    EXPECT_TRUE(messages.join(u' ').contains(u"60 mm față de minim 64 mm"_s)); // as wide as the frame's profile
    const auto smaller = Context.ModificaDimFerUsaNereg(round, 900, 900);
    ASSERT_TRUE(smaller);
    EXPECT_TRUE(IsAt({smaller->Width(), smaller->Height()}, 900, 900));

    // At the tips of a flatter one the extensions reach further out.
    TFereastraUsa& pointed = AddShapedWindow(*Order, {{0, 300, 300, 1}, {1000, 300, 300, 1}});
    for (int side : {0, 1}) AddExtension(pointed, side);
    // Extensions on half circles would add just 2 * 30 = 60. The larger total shows the effect of
    // the leaning tips, and this must vanish when 1060 x 1060 turns the shape into a circle of
    // 1000.
    ASSERT_GT(pointed.TotalWidth(), 1061);
    const auto circle = Context.ModificaDimFerUsaNereg(pointed, 1060, 1060);
    ASSERT_TRUE(circle);
    EXPECT_TRUE(IsAt({circle->Width(), circle->Height()}, 1000, 1000, 0.01));
}

// The extension is 30 high and makes the half circle 60 wider. On the flatter arch its ends lean, and the frame grows by what
// they reach less.
TEST_F(Impartire, TheUserHearsOnlyAboutTheWindowThatHeGets) {
    TFereastraUsa& window = AddArchedWindow(*Order, 600, 1200, 300);
    AddExtension(window);
    // The log belongs to the shared engine and may hold earlier messages.
    Engine.Log.clear();
    const auto resized = Context.ModificaDimFerUsaNereg(window, 700, 1130);
    ASSERT_TRUE(resized);
    // Less the extension the height is 1100, which scales the arch to 300 * 1100 / 1200 = 275. The
    // radius is then width * width / (8 * 275) + 275 / 2.
    const double width = resized->Width(), radius = width * width / 8 / 275 + 137.5;
    // The ends of the extension point along the radius, so each reaches out by 30 * (width / 2) /
    // radius. Together with the frame, about 641 wide, they make up the 700.
    EXPECT_NEAR(width + 30 * width / radius, 700, 0.02);
    EXPECT_NEAR(resized->FFormaNereg->LaturaSus()->RazaCerc(), radius, 1e-3);
    // The radius of 324 is that of the final frame. Widths tried on the way must not leave
    // messages of their own.
    EXPECT_EQ(Engine.Log, QStringList{u"Raza de curbură este prea mică (324 mm față de minim 426 mm)!"_s});
}

TEST_F(Impartire, NewOpeningSizeMovesItsBarOrTheFrame) {
    TFereastraUsa& window = Selected(1200);
    Divide(window, 600, 700, true);
    TOchi& right = OpeningAt(window, 900, 700);
    // A size equal to the present one is no change, so no new window is returned.
    EXPECT_FALSE(Context.ModificaDimOchiFerUsaNereg(right, right.FWidth, right.FHeight));

    // The right edge of the frame stays, so an opening of 700 moves the bar to 1200 - 700 = 500.
    // The original window is untouched, which is why the same opening can be used again below.
    const auto wider = Context.ModificaDimOchiFerUsaNereg(right, 700, right.FHeight);
    ASSERT_TRUE(wider);
    EXPECT_THAT(Bars(*wider), ElementsAre(500));

    // No bar bounds this opening above or below, so the frame itself grows from 1400 to 1500.
    const auto higher = Context.ModificaDimOchiFerUsaNereg(right, right.FWidth, 1500);
    ASSERT_TRUE(higher);
    EXPECT_NEAR(higher->Height(), 1500, 1e-6);
}

TEST_F(Impartire, SelectedBarFollowsAPointOrATypedValue) {
    TFereastraUsa* window = &Selected(1000);
    EXPECT_FALSE(Context.ModificaFormaNeregDirect(window, nullptr, true, false, 0, 0)); // a single opening
    Divide(*window, 500, 700, true);
    SelectBar(*window);
    ASSERT_TRUE(Context.ModificaFormaNeregDirect(window, nullptr, true, true, 350, 700));
    EXPECT_THAT(Bars(*window), ElementsAre(350));
    // The rebuilt window takes the place of the old one in the order, and the pointer follows it.
    EXPECT_EQ(Order->ObiectDupaOricePozitie(1), window);

    ASSERT_TRUE(Context.ModificaValoareBandouSelNereg(window, 80, tcbsUnghi));
    const TImpartLat& bar = *window->ImpLatSelectat();
    // A bar at 80 degrees over the height of 1400 leans by 1400 / tan(80), about 247.
    EXPECT_NEAR(bar.Right() - bar.Left(), 1400 / std::tan(InRadiani(80)), 1e-3);
    EXPECT_FALSE(Context.ModificaValoareBandouSelNereg(window, 300, tcbsLatBaza2P1T));
}

// Each bar shows 38 mm on both sides of its axis. A new division is kept as lines, so the test turns it back into distances.
TEST_F(Impartire, BarMeasuredAlongASideMovesUpToItsNeighbours) {
    TFereastraUsa& model = Selected(1000);
    Divide(model, 500, 700, true);
    // A bar stops where its face meets that of the next one, 38 + 38 = 76 between the axes: the
    // first ends at 500 - 76 = 424, the middle one at 900 - 76 = 824 or 300 + 76 = 376. The others
    // keep their places, although each distance is counted from the bar before.
    const struct {
        int Bar;
        double To;
        std::vector<double> Expected;
    } cases[] = {{0, 250, {250, 500, 900}}, {0, 600, {424, 500, 900}}, {1, 620, {300, 620, 900}},
                 {1, 880, {300, 824, 900}}, {1, 310, {300, 376, 900}}, {2, 1200, {300, 500, 1200}}};
    for (const auto& [selected, to, expected] : cases) {
        TFereastraUsa* window = &Selected(1400);
        TDimImpartLat bars;
        // The distances add up to 300, 500 and 900.
        for (const double distance : {300, 200, 400}) {
            TImpartLat& bar = bars.emplace_back();
            bar.Profil = model.ProfilBandou();
            bar.Dim = distance;
            bar.Unghi1Impartire = 90;
        }
        TFormaNereg& shape = *window->OchiRadacina()->FFormaNereg;
        // The bars are measured along the selected side, so it has to be chosen before the
        // division.
        shape.SetLaturaSelectata(shape.LaturaSus());
        window->ImparteOchiNeregDupaNr(1, tinLaturaUnghi, bars);
        ASSERT_THAT(Bars(*window), ElementsAre(300, 500, 900));
        shape.FTipImpNereg = tinLaturaUnghi;
        shape.FLaturaImp = shape.LaturaSus();
        window->SetBandouSelectat({0, selected, 0});
        ASSERT_TRUE(Context.ModificaFormaNeregDirect(window, nullptr, true, true, to, 700)) << selected << ' ' << to;
        EXPECT_EQ(Bars(*window), expected) << selected << ' ' << to;
    }
}

TEST_F(Impartire, NewOutlineChangesOneSide) {
    const auto shape = NewRectangle();
    const auto arched = Engine.SchimbDim()->FormaNeregNoua(shape.get(), {0, 0}, 200, 1, {1000, 0});
    // The new arch keeps its crown at 0 and pushes the rest of the shape down by its height of
    // 200.
    EXPECT_TRUE(HasCorners(*arched, {{0, 200}, {1000, 200}, {1000, 1000}, {0, 1000}}));
    // The inner line of the profile lies 60 below the crown.
    EXPECT_NEAR(arched->DeterminaMargini(cpTotal).YMin, 60, 1e-6);
}

TEST_F(Impartire, OnlyTheFirstOfSeveralBarsIsAFalseMullion) {
    TFereastraUsa& window = Selected(2100);
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(window, 3, true, TTipPrImplicitImpartire::Stulp, 0));
    std::map<int, QString> codes;
    // Whole millimetres serve as keys, so the two bars are compared by place whatever order the
    // list has.
    for (const TBandouSort& bar : window.BandouriSort()) codes[std::lround(bar.Left())] = bar.PImpLat->Profil.Cod;
    EXPECT_EQ(codes, (std::map<int, QString>{{700, u"V60"_s}, {1400, u"B60"_s}}));
}

TEST_F(Impartire, BarsOnGivenLinesFindTheirOpeningInAnyOrder) {
    // The first bar splits the root, and the second has to find the part that its line crosses:
    // 1000 lies in the right part after 400, and 400 in the left part after 1000.
    for (const auto& places : {std::array{400.0, 1000.0}, std::array{1000.0, 400.0}}) {
        TImpartNereg::TArrayOfAtributeImp bars(2);
        for (int i : {0, 1})
            bars[i].AreDreapta = true, bars[i].DreaptaImp = EcuatieDreapta({places[i], 0}, {places[i], 100});
        TFereastraUsa& window = Selected(1500);
        TImpartNereg::ImparteOchiSel(window, bars, true, true);
        EXPECT_THAT(Bars(window), ElementsAre(400, 1000));
    }
}

// Over a chord of 1000, an arch of 100 has the radius 1300.
TEST_F(Impartire, ArchedBarIsCutSquareAlongItsArcAndSurvivesARebuild) {
    TFereastraUsa& window = Selected(1000);
    TImpartNereg division(&Engine);
    // With ppVERTICAL the openings lie one above the other, so the bar spans the width of 1000,
    // which is the chord of the arch.
    division.InitializariDupaCreare(&window, 2, {}, ppVERTICAL);
    division.SetEditHBolta(-100);
    division.ButtonOKClick();
    const auto rebuilt = Context.ModificaFerUsaNeregDirect(window, nullptr);
    ASSERT_TRUE(rebuilt);
    for (TFereastraUsa* divided : {&window, rebuilt.get()}) {
        const TImpartLat& bar = *divided->OchiRadacina()->PImpartLatNereg(0);
        EXPECT_EQ(bar.DirBolta, -1);
        // The arc of the axis is about 1026.5 long, and the allowance of 20 is added at both ends.
        EXPECT_NEAR(bar.LungimeBruta(true, 20), 2600 * std::asin(500.0 / 1300) + 40, 1e-6);
        EXPECT_EQ(bar.UnghiuriDebitare().Unghi1St, 90);
        // Half the bar's width of 76 lies on either side of the axis radius: 1300 + 38 and 1300 -
        // 38. Asked for the axis with cpTotal, the bar answers with the outer radius.
        EXPECT_NEAR(bar.RazaCercC_Total(), 1338, 1e-6);
        EXPECT_NEAR(bar.RazaCercCota(dbndSt, cpTotal), 1262, 1e-6);
        EXPECT_NEAR(bar.RazaCercCota(dbndAx, cpTotal), 1338, 1e-6);
    }
}

TEST_F(Impartire, PreviewShowsTheDistanceAndTheEndsOfTheBar) {
    TFereastraUsa& window = Selected(1000, 800);
    TImpartNereg division(&Engine);
    division.InitializariDupaCreare(&window, 2, {}, ppORIZONTAL);
    int repaints = 0;
    // The drawing scale is 2 * 0.25 = 0.5 with the origin at (20, 30). The bar at 300 is drawn at
    // x = 170, the window ends at x = 520 and the bar at y = 430.
    division.InitializariDesenExt(2, 0.25, 20, 30, 0, 0, [&] { ++repaints; });
    division.SetEditDim(300);
    EXPECT_EQ(repaints, 1);
    // A new canvas for each picture makes sure that no line of an earlier one is left.
    const auto picture = [&] {
        TVCLCanvasEml canvas(*Engine.VarNV()->FKSGraphicsGlobal, QSize(600, 500), 96, ldtGdi);
        division.DeseneazaCote(canvas);
        return canvas.Imagine();
    };
    EXPECT_EQ(picture().pixelColor(40, 30), QColor(Qt::green));
    EXPECT_EQ(picture().pixelColor(500, 30), QColor(Qt::white));
    EXPECT_EQ(picture().pixelColor(170, 430), QColor(Qt::red));
    // The distance line changes from the stretch between 20 and 170 to the one between 170 and
    // 520, so the two test points swap colours.
    division.SetTipCota(tcJosAx);
    EXPECT_EQ(picture().pixelColor(40, 30), QColor(Qt::white));
    EXPECT_EQ(picture().pixelColor(500, 30), QColor(Qt::green));
}

TEST(ImpartireImplicita, ChosenBarBecomesTheDefaultOfItsOwnSeriesOnly) {
    // This test saves and deletes settings, so it uses an engine of its own and not the shared
    // one.
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddFixedWindow(*order);
    const auto remember = [&](TTipPrImplicitImpartire bar) {
        window.SelecteazaRadacina();
        TImpartNereg division(engine.get());
        division.InitializariDupaCreare(&window, 2, {}, ppORIZONTAL);
        division.SeteazaFiltruProfil(bar);
        division.RetineProfilImplicit();
    };
    TFolderCache& cache = *engine->VarNV()->FccDateCache;
    TKSClientDataSet settings;
    const auto rowsWithFalseMullion = [&] {
        // The table is opened again for each count, to see what the last division saved.
        cache.OpenTable(settings, u"SetariSeriiProfile.cds"_s);
        int rows = 0;
        for (settings.First(); !settings.Eof(); settings.Next())
            rows += settings.FieldByName(u"CodBandou"_s).AsString() == u"V60"_s;
        return rows;
    };
    remember(TTipPrImplicitImpartire::Stulp);
    EXPECT_EQ(rowsWithFalseMullion(), 1);

    while (settings.Locate(u"SerieProfile"_s, u"Sigma 60"_s)) settings.Delete();
    // Rows of other series have to remain, or the count of zero below would prove nothing: with
    // its own series gone, the chosen bar must not be written to any of them.
    ASSERT_FALSE(settings.IsEmpty());
    cache.SaveTable(settings);
    remember(TTipPrImplicitImpartire::Stulp);
    EXPECT_EQ(rowsWithFalseMullion(), 0);
}

TEST_F(Impartire, RebuildKeepsSashesInsideASash) {
    // The inner sash is placed without a hardware set, which this flag of the shared context
    // allows for the length of the test.
    const QScopedValueRollback withoutSets(Context.swIntroduceRamaFaraSetFero, true);
    TFereastraUsa& window = PutSash(Selected(1200), 600, 700, mdOBS);
    TOchi& inner = *window.OchiRadacina()->FRama->FOchi;
    // The inner outline is brought up to date before it is copied as the shape of the new sash.
    inner.Reface_FormaNC_Int();
    auto outline = CopiazaLaturile(*inner.FFormaNC_Int);
    outline->SchimbaProfile({inner.FFormaNereg->FLatura->FProfil});
    TCerceveaNoua sash = CerceveaCaInOchiul(*window.OchiRadacina());
    sash.swActiv = false;
    // The hinge side is looked up before the outline is handed over, because afterwards the local
    // pointer is empty and the order in which arguments are evaluated is not fixed.
    TLatura* hinges = outline->LaturaSt();
    window.SelecteazaOchi(inner.FNrOchi);
    window.IntroduceRamaNereg(sash, std::move(outline), inner.FFormaNereg->LaturaSt(), hinges);
    ASSERT_TRUE(inner.FRama);

    const auto rebuilt = Context.ModificaFerUsaNeregDirect(window, nullptr);
    ASSERT_TRUE(rebuilt);
    EXPECT_TRUE(rebuilt->OchiRadacina()->FRama->FOchi->FRama);
}

TEST_F(Impartire, RectangularWindowIsRebuiltWithItsBarAndSash) {
    TFereastraUsa& model = AddTransomOverSash(*Order, 1200, 1400, 400);
    TRama& frame = *model.Toc();
    TOchi& withSash = *model.GetRame(1)->FParinteOchi;
    TRama& sash = *withSash.FRama;
    // This constructor takes four profiles instead of a shape, so the window has no FFormaNereg,
    // and the rebuild must not give it one. The shaped model only lends its data, profiles and
    // sash.
    TFereastraUsa old(model.DateFerUsa(), frame.ProfilSt(), frame.ProfilSus(), frame.ProfilDr(), frame.ProfilJos(),
                      &Engine);
    old.SetParinteComanda(Order.get());
    // Here the division is given as the sizes of the openings, 400 + 1000 = 1400, and not as
    // places of bars.
    old.ImparteOchiDupaNr(old.OchiRadacina()->FNrOchi, imORIZONTAL, 2, {400, 1000},
                          {model.OchiRadacina()->PImpartLatNereg(0)->Profil});
    // Openings are counted from zero, so this is the lower one, where the sash goes.
    old.SelecteazaOchi(old.OchiRadacina()->GetOchiuri(1)->FNrOchi);
    old.IntroduceRama(CerceveaCaInOchiul(withSash), sash.ProfilSt(), sash.ProfilSus(), sash.ProfilDr(),
                      sash.ProfilJos());
    ASSERT_EQ(old.NrCercevele(), 1);

    const auto rebuilt = Engine.SchimbDim()->SchimbaDimFerUsa(old, nullptr, false, 0, 0, nullptr);
    ASSERT_TRUE(rebuilt);
    EXPECT_FALSE(rebuilt->FFormaNereg);
    EXPECT_THAT(rebuilt->OchiRadacina()->FDimImpartire, ElementsAre(400, 1000));
    const TOchi& lower = *rebuilt->OchiRadacina()->GetOchiuri(1);
    ASSERT_TRUE(lower.FRama && lower.FcdsSetFer);
    EXPECT_NEAR(lower.FRama->Height(), sash.Height(), 1e-6);
    EXPECT_EQ(lower.FcdsSetFer->RecordCount(), withSash.FcdsSetFer->RecordCount());
}

TEST(BandouSort, BarsWithinAMillimetreAreLevel) {
    TImpartLat left, right;
    left.SetP1({100, 0}), left.SetP2({100, 500});
    // Both records point to the bars, so moving a bar in the loop is seen without building them
    // again.
    const TBandouSort first{nullptr, 0, &left}, second{nullptr, 0, &right};
    // Up to a millimetre counts as level: 100.6 and 99.5 give 0 against the bar at 100, while
    // 101.5 and 98.5 give an order. Only 98.5 lies too far left to be wholly on the right.
    for (const auto& [x, order, wholly] :
         {std::tuple(101.5, -1, true), {100.6, 0, true}, {99.5, 0, true}, {98.5, 1, false}}) {
        right.SetP1({x, 499.5}), right.SetP2({x, 900});
        EXPECT_EQ(second.MaiInDrFataDe(first), order) << x;
        EXPECT_EQ(second.CompletInDrFataDe(first), wholly) << x;
    }
    // The second bar starts at 499.5, half a millimetre above the end of the first, and still
    // counts as wholly below it.
    EXPECT_EQ(second.MaiInJosFataDe(first), -1);
    EXPECT_TRUE(second.CompletInJosFataDe(first));
    // The centres are 1.5 apart in x but about 450 in y, so x is not the larger difference.
    EXPECT_FALSE(second.DifCentruMaiMarePeX(first));
}

} // namespace
