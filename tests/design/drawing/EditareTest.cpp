// What drawings add for an editor and for the workshop: edit boxes and the values typed into them, selections, opening
// symbols, accessories, cross-sections, hardware, and the sheets of single parts. The drawings go into DXF, where their
// lines can be read.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/NVDXF.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestEditBox.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <deque>
#include <gtest/gtest.h>

namespace {

using TEntities = std::vector<TEntitateDXF>;

// Draws windows for the editor and the workshop into DXF and checks the lines, texts and outlines
// that arrive there. Record runs any drawing and returns its entities; Draw does so for a whole
// window with the settings in How. Where a drawing has edit boxes, Pool hands them out and the
// factory set here makes them in Boxes, so that Type can act as the user: it enters a value and
// presses a key. The change then reaches the window through the order. Remembered counts the
// states kept for undo, and an undo counts as a failure.
class DesenDeLucru : public testing::Test {
protected:
    DesenDeLucru() {
        SetFabricaEditButtonRight([this](void*) { return &Boxes.emplace_back(); });
        Context.UndoRedo_RetineFerUsaPentruUndo = [this](TFereastraUsa&, const QString&) { ++Remembered; };
        // A change that cannot be made is taken back through this call, so reaching it means that
        // a typed value was not accepted.
        Context.UndoRedo_UndoFerUsa = [](TComandaCFU&, int) { ADD_FAILURE() << "the change was refused"; };
        How.Scara = 0.1;
    }
    // The factory is shared by the whole program and holds a pointer to this fixture, so it must
    // not outlive it.
    ~DesenDeLucru() override { SetFabricaEditButtonRight({}); }

    TEntities Record(const std::function<void(TVCLCanvasEml&)>& draw) {
        TNVDXF drawing;
        TVCLCanvasEml canvas(*Engine->VarNV()->FKSGraphicsGlobal, drawing, 96);
        draw(canvas);
        TEntities entities;
        // The entities are copied out, as the drawing itself ends with this method.
        for (int i = 0; i < drawing.Count(); ++i) entities.push_back(drawing.GetEntity(i));
        return entities;
    }
    TEntities Draw(TFereastraUsa& window) {
        // Starts handing out boxes from the first again, so that a box number means the same
        // dimension in each drawing of the same window.
        Pool.ReseteazaPosition();
        return Record([&](TVCLCanvasEml& canvas) { window.Deseneaza(canvas, How); });
    }
    static QStringList Texts(const TEntities& entities) {
        QStringList texts;
        for (const TEntitateDXF& entity : entities)
            if (entity.Tip == tedText) texts << entity.Text;
        return texts;
    }
    // Of a point of the DXF drawing, where Y runs upwards.
    static QString Place(double x, double y) { return u"%1,%2"_s.arg(qRound(x)).arg(qRound(-y)); }
    static QString Box(const TEntitateDXF& outline) { // "left,top,right,bottom"
        QPolygonF corners;
        for (const auto& corner : outline.Varfuri) corners << QPointF(corner.X, corner.Y);
        const QRectF box = corners.boundingRect();
        // The drawing's Y runs upwards, so the rectangle's bottom, its largest Y, is the upper
        // edge of the outline. An outline from -1400 to 0 gives the top as 0 and the bottom as
        // 1400.
        return Place(box.left(), box.bottom()) + u',' + Place(box.right(), box.top());
    }
    // The place counts from the edge of the window and not from the daylight: 364 in a frame that
    // shows 64 stands 300 inside the daylight.
    static TSprosuri& AddGlazingBar(TOchi& pane, double at, bool lying) {
        pane.AddSprosuri(u"S20"_s, u"Spros"_s, {}, {}, tsAPLICAT);
        pane.FSprosuri->SetC_Total(10);
        pane.FSprosuri->AddSpros(at, lying);
        return *pane.FSprosuri;
    }
    std::vector<int> Values() const {
        std::vector<int> values;
        // FPosition is the number of the last box in use. Boxes left over from a fuller drawing
        // come after it and are not read.
        for (int i = 0; i <= Pool.FPosition; ++i) values.push_back(Boxes[i].ValueMM());
        return values;
    }
    // Key 13 is Enter. The first access is checked, so a missing box ends the test with an
    // exception.
    void Type(int box, double value, quint16 key = 13) {
        Boxes.at(box).SetValueMM_Double(value);
        Boxes[box].OnKeyDown(Boxes[box], key);
    }

    TTestEngine Engine;
    TVariabile_DefOchiuri& Context = *Engine->VarDefO();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
    // A deque, because adding at its end leaves earlier boxes where they are; their addresses have
    // been handed out by the factory.
    std::deque<TBox> Boxes;
    TListaEditCote Pool;
    TParametriDesenFerUsa How;
    int Remembered = 0;
};

// The frame shows 64 mm of itself.
TEST_F(DesenDeLucru, BoxesShowTheSelectedOpeningAndChangeTheWindow) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    const int position = window.Pozitie();
    // The boxes act on the window that is selected in the order, so selecting the opening in the
    // window alone is not enough.
    Order->SetPozFereastraUsaSel(position);
    window.SelecteazaRadacina();
    How.DeseneazaCote = TTipDesenCoteFU::Complet, How.EditCote = &Pool, How.Selectie = true;
    Draw(window);
    // The frame takes 64 on both sides, so the daylight is 1000 - 128 = 872 by 1400 - 128 = 1272;
    // the rest are outer sizes of the opening and of the window.
    ASSERT_EQ(Values(), (std::vector{872, 1000, 1272, 1400, 1400, 1000, 1400}));

    // A key that only edits the text must not change the window or leave a state for undo.
    Type(6, 1500, 'A');
    EXPECT_EQ(Remembered, 0);
    Type(6, 1500);
    EXPECT_EQ(Remembered, 1);
    // Fetched again by its position, because the order need not hold the same object after a
    // change.
    TFereastraUsa& higher = *Order->FereastraUsaDupaPozitie(position);
    EXPECT_NEAR(higher.TotalHeight(), 1500, 1e-6);

    Divide(higher, 500, 700, true, 400);
    TFereastraUsa& divided = *Order->FereastraUsaDupaPozitie(position);
    divided.SetOchiSelectat(&OpeningAt(divided, 200, 700));
    Draw(divided);
    // The opening is measured up to the axis of the bar: 50 more daylight take it from 400 to 450.
    Type(0, Boxes[0].ValueMM_Double() + 50); // the daylight grows, and so the axis moves
    EXPECT_NEAR(OpeningAt(*Order->FereastraUsaDupaPozitie(position), 200, 700).FWidth, 450, 1e-3);
}

TEST_F(DesenDeLucru, ASizeTypedAtAMemberChangesItInItsPanel) {
    TPanou& panel = AddPanelOfTwo(*Order, 900, 1200);
    const int position = panel.FereastraUsa(1)->Pozitie();
    Order->SetPozObjSelUnic(position);
    panel.FereastraUsa(1)->SelecteazaRadacina();
    How.DeseneazaCote = TTipDesenCoteFU::Complet, How.EditCote = &Pool, How.Selectie = true;
    // The second value starts from the window that the first one made, so it is fetched and drawn
    // anew. The left member keeps its 900, and the panel's width follows: 1900, then 2000.
    for (const auto& [box, width] : {std::pair(5, 1000), {1, 1100}}) { // of the window, of its only opening
        Draw(*panel.GetFereastraUsaDupaPozitie(position));
        Type(box, width);
        EXPECT_NEAR(panel.GetFereastraUsaDupaPozitie(position)->TotalWidth(), width, 1e-6);
        EXPECT_NEAR(panel.TotalWidth(), 900 + width, 1e-6);
    }
}

TEST_F(DesenDeLucru, TheSelectedBarTellsItsDistancesAndAngle) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    Divide(window, 500, 700, true, 400);
    ASSERT_TRUE(window.VerificaBandouApropiat(400, 700, true));
    // The first switch brings up the values of a selected bar, the second lets it be moved; both
    // are on here to get the boxes.
    Context.swDesenEditareAvansata = Context.swDesenMiscareBandou = true;
    How.EditCote = &Pool, How.Selectie = true;
    Draw(window);
    std::vector<int> values = Values();
    // The order of the boxes is not under test. The upright bar has its angle of 90 and, at both
    // ends, the distances 400 and 600.
    std::ranges::sort(values);
    EXPECT_EQ(values, (std::vector{90, 400, 400, 600, 600}));

    // Found by its kind, since its number depends on what else is drawn.
    const auto angle = std::ranges::find(Boxes, tcbsUnghi, &TBox::FCotaBandouSel);
    ASSERT_NE(angle, Boxes.end());
    Type(int(angle - Boxes.begin()), 80);
    const TImpartLat& leaning = *Order->FereastraUsaDupaPozitie(window.Pozitie())->ImpLatSelectat();
    // The bar is 1400 high; at 80 degrees its ends lie 1400 / tan 80, about 247, apart sideways.
    EXPECT_NEAR(leaning.Right() - leaning.Left(), 1400 / std::tan(InRadiani(80)), 1e-3);
}

// The frame shows 64 mm, the bar 38 on both sides of its axis.
TEST_F(DesenDeLucru, WithoutBoxesTheSelectedBarTellsItsDistancesInTheDaylight) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    Divide(window, 500, 700, true, 400);
    ASSERT_TRUE(window.VerificaBandouApropiat(400, 700, true));
    Context.swDesenEditareAvansata = true;
    // The names of the glass would come among the texts that are compared.
    How.swAfisToateTipU = TShowGlassNames::None;
    QStringList texts = Texts(Draw(window));
    texts.sort();
    // Distances run from the frame to the face of the bar: 400 - 64 - 38 = 298 on one side and 600
    // - 64 - 38 = 498 on the other, each at both ends.
    EXPECT_EQ(texts, (QStringList{u"298"_s, u"298"_s, u"498"_s, u"498"_s, u"90°"_s}));
}

TEST_F(DesenDeLucru, TheSelectedSideOrBarIsOutlined) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    window.SelecteazaRadacina();
    TImpartNereg editor(window.FNVEng);
    // Splits the only opening in two by a lying bar at 700. An arch of 100 over the width of 1000
    // has the radius (500² + 100²) / 200 = 1300.
    editor.InitializariDupaCreare(&window, 2, {}, ppVERTICAL);
    editor.SetSimplu_EditDim(700);
    editor.SetSimplu_EditHBolta(100); // downwards, with a radius of 1300
    editor.ButtonOKClick();
    How.Scara = 1, How.Selectie = true;
    const auto outlines = [&](TTipViewSide side) {
        Context.SetTipVedereIntExt(side);
        QStringList boxes;
        // The selection is told by its red outline; other polylines of the drawing are left out.
        for (const TEntitateDXF& e : Draw(window))
            if (e.Tip == tedPolilinie && e.Culoare == clRed) boxes << Box(e);
        return boxes;
    };
    window.SetBandouSelectat({0, 0, 0});
    // The centre of the arch is at 800 - 1300 = -500. The upper face has the radius 1300 - 38 =
    // 1262 and meets the frame 436 from the middle, where it is 1184 below the centre, at 684. The
    // lowest point is 800 + 38 = 838. The shape is symmetrical, so both views agree.
    for (const TTipViewSide side : {wsFromInside, wsFromOutside})
        EXPECT_EQ(outlines(side), QStringList{u"64,684,936,838"_s}); // its face of 1262 meets the frame at 684

    window.SetLaturaAdausTocSelectata(window.FFormaNereg->LaturaSt()->NrLatura());
    // A selected side is marked by a strip of 200 outside the frame, which changes sides with the
    // view.
    EXPECT_EQ(outlines(wsFromInside), QStringList{u"-200,0,0,1400"_s});
    EXPECT_EQ(outlines(wsFromOutside), QStringList{u"1000,0,1200,1400"_s});
}

// A smoothed canvas lays a red veil of 40/255 over the strip twice.
TEST_F(DesenDeLucru, TheStripOutsideTheSelectedSideIsVeiled) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    window.SetLaturaAdausTocSelectata(window.FFormaNereg->LaturaSt()->NrLatura());
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // At 25.4 dots to the inch and scale 1 a pixel is a millimetre. The window is moved 300 to the
    // right, so the strip of 200 lies from 100 to 300 in the picture.
    How.DPI = 25.4, How.Scara = 1, How.DepX = 300, How.Selectie = true;
    {
        TVCLCanvasEml canvas(*Engine->VarNV()->FKSGraphicsGlobal, picture, 96, ldtImage32);
        window.Deseneaza(canvas, How);
    }
    // White loses 40/255 of its green and blue with each layer: 255, 215, 181. The red stays full.
    EXPECT_EQ(QColor(picture.pixel(200, 200)), QColor(255, 181, 181));
    EXPECT_EQ(QColor(picture.pixel(50, 200)), QColor(Qt::white));
}

// Windows of old orders have no outline: their openings are rectangles.
TEST_F(DesenDeLucru, ABarOfARectangularWindowIsMovedAlongThreeGuides) {
    // Serves as a source of data and profiles. The window under test is built from them directly
    // and so has no outline.
    TFereastraUsa& model = AddFixedWindow(*Order, 1000, 1400);
    Divide(model, 500, 700, true);
    const TProfil frame = model.ProfilToc();
    TFereastraUsa window(model.DateFerUsa(), frame, frame, frame, frame, &*Engine);
    // Divided by the given widths, without the helper for windows with outlines.
    window.ImparteOchiDupaNr(1, imVERTICAL, 2, {400, 600}, {model.ProfilBandou()});
    window.SetBandouSelectat({0, 0, 0});
    Context.swDesenMiscareBandou = true;
    How.Scara = 1;
    QStringList guides;
    for (const TEntitateDXF& e : Draw(window))
        if (e.Tip == tedLinie && e.Culoare == clGray) guides << Place(e.X1, e.Y1) + u'>' + Place(e.X2, e.Y2);
    // The guides are the axis at 400 and both faces, 38 to each side. They end at the frame: 64
    // and 1400 - 64 = 1336.
    EXPECT_EQ(guides, (QStringList{u"362,64>362,1336"_s, u"400,64>400,1336"_s, u"438,64>438,1336"_s}));
}

// The centre of gravity of the second window lies outside it.
TEST_F(DesenDeLucru, APointInsideAnOpeningIsFoundOnTheDrawing) {
    TFereastraUsa& divided = AddFixedWindow(*Order, 1000, 1400);
    Divide(divided, 500, 700, true, 400);
    TFereastraUsa& bent =
        AddShapedWindow(*Order, {{0, 0}, {400, 0}, {400, 1650}, {2000, 1650}, {2000, 2000}, {0, 2000}});
    Context.SetTipVedereIntExt(wsFromInside);
    EXPECT_EQ(divided.CoordonateInOchi(&OpeningAt(divided, 700, 700)), QPoint(700, 700));
    EXPECT_EQ(bent.CoordonateInOchi(bent.OchiRadacina()), QPoint(200, 1800));
    // An opening of another window has no place on this drawing.
    EXPECT_EQ(bent.CoordonateInOchi(divided.OchiRadacina()), std::nullopt);
    Context.SetTipVedereIntExt(wsFromOutside);
    // From outside X counts from the other edge, 1000 - 700 and 2000 - 200; the height stays.
    EXPECT_EQ(divided.CoordonateInOchi(&OpeningAt(divided, 700, 700)), QPoint(300, 700));
    EXPECT_EQ(bent.CoordonateInOchi(bent.OchiRadacina()), QPoint(1800, 1800));
}

// The daylight is 872 wide and begins at 64; the bars stand 300 and 500 from its left edge.
TEST_F(DesenDeLucru, TheGlazingBarInWorkHasABoxOnEachDimension) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    window.SelecteazaRadacina();
    TSprosuri& bars = AddGlazingBar(*window.OchiRadacina(), 364, false);
    bars.AddSpros(564, false);
    // The first bar, at 300 in the daylight, is the one in work.
    bars.FNrSprosSel = 0;
    for (const bool inside : {true, false}) {
        Context.SetTipVedereIntExt(inside ? wsFromInside : wsFromOutside);
        TBox position, rest, margin1, margin2, before, after;
        Record([&](TVCLCanvasEml& canvas) {
            // The drawing is moved by 100 and a unit is a millimetre, so the places of the boxes
            // can be worked out in whole numbers.
            window.DeseneazaOchiCuSprosuri(canvas, 25.4, 100, 0, 1,
                                           {&position, &rest, &margin1, &margin2, &before, &after});
        });
        // Turns a distance from the window's left edge, as seen from inside, into a place on the
        // drawing.
        const auto at = [&](int x) { return 100 + (inside ? x : 1000 - x); };
        // Each box stands in the middle of its dimension. The bar is 300 from the left edge and
        // 872 - 300 = 572 from the right one, and 500 - 300 = 200 from the next bar. No bar stands
        // before it, so that box is hidden.
        EXPECT_EQ(std::pair(position.ValueMM(), position.KSLeft()), std::pair(300, at(64 + 150)));
        EXPECT_EQ(std::pair(rest.ValueMM(), rest.KSLeft()), std::pair(572, at(364 + 286)));
        EXPECT_EQ(std::pair(after.ValueMM(), after.KSLeft()), std::pair(200, at(364 + 100)));
        EXPECT_FALSE(before.Visible());
        EXPECT_TRUE(margin1.Visible() && margin2.Visible());
    }
}

// The daylight of the first window's halves is centred at 313 and 887. In the panel the right window has an extension of 30
// above it, so that its frame stands lower.
TEST_F(DesenDeLucru, GlazingBarsAreAlignedAsTheyAreSeen) {
    // Chooses two bars by clicks, then reads the marks back: the first is marked by an arrow made
    // of lines, the second by a disc. The arrow's place is the centre of all its lines together.
    const auto choose = [&](auto& position, QPoint first, QPoint second) {
        for (const QPoint place : {first, second})
            EXPECT_TRUE(position.SelecteazaSprosuriPtAliniere(place.x(), place.y()));
        QRectF arrow;
        QString disc;
        for (const TEntitateDXF& e :
             Record([&](TVCLCanvasEml& canvas) { position.DeseneazaSprosuriSelPtAliniere(canvas, 96, 0, 0, 1); }))
            if (e.Tip == tedCerc)
                disc = Place(e.X1, e.Y1);
            else if (e.Tip == tedLinie)
                arrow |= QRectF(QPointF(e.X1, e.Y1), QPointF(e.X2, e.Y2)).normalized();
        // Place turns Y over, and the clicked points already count downwards, hence the minus.
        EXPECT_EQ(Place(arrow.center().x(), arrow.center().y()), Place(first.x(), -first.y()));
        EXPECT_EQ(disc, Place(second.x(), -second.y()));
        // Cleared first, so that the flags seen afterwards come from the alignment itself. Without
        // them the change would be neither saved nor reckoned with in the consumption.
        position.SetswReConsum(false);
        Order->SetswModificat(false);
        position.AliniazaSprosuri();
        EXPECT_TRUE(Order->swModificat() && position.swReConsum());
        EXPECT_FALSE(position.SelecteazaSprosuriPtAliniere(5, 5)); // no bar there: both choices are dropped
        EXPECT_EQ(position.FOchiSprosSel1, nullptr);
    };
    for (const bool inside : {true, false}) {
        SCOPED_TRACE(inside);
        Context.SetTipVedereIntExt(inside ? wsFromInside : wsFromOutside);
        // New positions for each view, since the alignment has moved the bars of the former ones.
        TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1000);
        Divide(window, 600, 500, true);
        TSprosuri& moved = AddGlazingBar(OpeningAt(window, 300, 500), 400, true);
        AddGlazingBar(OpeningAt(window, 900, 500), 550, true);
        // The left daylight runs from 64 to 600 - 38 = 562 and is centred at 313, the right one at
        // 1200 - 313 = 887. From outside the same bars are clicked at the exchanged places.
        choose(window, {inside ? 313 : 887, 400}, {inside ? 887 : 313, 550});
        // The bar chosen first moves to the height of the second. CotaT counts from the upper edge
        // of the daylight, 64 below the window's.
        EXPECT_NEAR(moved.GetItem(0).CotaT, 550 - 64, 1e-6);

        TPanou& panel = AddPanelOfTwo(*Order, 900, 1200);
        TFereastraUsa &left = *panel.FereastraUsa(0), &right = *panel.FereastraUsa(1);
        TSprosuri& inSash = AddGlazingBar(OpeningAt(left, 450, 600), 400, true);
        AddGlazingBar(OpeningAt(right, 450, 600), 700, true);
        // The extension must be in place before the clicks, because it pushes the right window
        // down by 30.
        Engine->Proprietati()->PropObj().SetObj(&right);
        ASSERT_TRUE(Engine->Proprietati()->PropObj().SetProfilAdausToc(u"A60"_s, {},
                                                                       right.FFormaNereg->LaturaSus()->NrLatura(), 1));
        // The bar at 700 in the right window is seen at 730 in the panel, and the left one must
        // come to that height, not to 700. FYMinT below brings the value back to the window's
        // measure.
        choose(panel, {inside ? 450 : 1350, 400}, {inside ? 1350 : 450, 730});
        EXPECT_NEAR(inSash.GetItem(0).CotaT + inSash.FYMinT, 730, 1e-6);
    }
}

TEST_F(DesenDeLucru, AHeightTypedAtTheHandleIsItsHeightAboveTheWindowsLowerEdge) {
    const std::vector<TTestCorner> outlines[] = {
        {{0, 0}, {1200, 0}, {1200, 1400}, {0, 1400}},
        {{300, 0}, {1200, 0}, {1200, 1400}, {0, 1400}},           // the handle's side leans,
        {{150, 0}, {1200, 0}, {1200, 1400}, {150, 1400, 150, 1}}, // is arched,
        {{0, 0}, {1200, 0}, {1200, 1400}, {0, 1300}},             // ends above the lowest point of the sash
    };
    How.DeseneazaCote = TTipDesenCoteFU::Complet, How.EditCote = &Pool, How.TipDesenCotaManer = dcmDeJos;
    for (const auto& outline : outlines)
        for (const int fromSet : {0, 1}) {
            SCOPED_TRACE(testing::Message() << &outline - outlines << ' ' << fromSet);
            // A fresh order for each case, so that the handle's height from the former one has no
            // influence.
            Order = NewOrder(*Engine);
            TFereastraUsa& window = PutSash(AddShapedWindow(*Order, outline), 600, 700, mdOBD);
            TRama& sash = *window.CcvSort().at(0);
            How.DesenFeronerieDinSet = fromSet;
            const double before = sash.InaltimeManer(cmDeJos);
            Draw(window);
            // The box shows whole millimetres while the sash keeps the exact height, hence the
            // tolerance of half a millimetre.
            ASSERT_NEAR(Boxes.at(0).ValueMM(), before, 0.51);
            // The key is handled after the value is set, so both take effect together: the handle
            // goes 21 lower than the number shown.
            Type(0, Boxes[0].ValueMM() - 20, 40); // the arrow down takes one more
            const double typed = sash.InaltimeManer(cmDeJos);
            EXPECT_NEAR(typed, Boxes[0].ValueMM() - 1, 0.51);
            Engine->Log.clear();
            // The height is refused: the handle stays, and one message goes to the log.
            Type(0, 40); // below the rebate
            EXPECT_EQ(sash.InaltimeManer(cmDeJos), typed);
            EXPECT_EQ(Engine->Log.size(), 1);
        }
}

// The middle of the sash, where the handle stands, is 700 below the top.
TEST_F(DesenDeLucru, ABarTooCloseToTheHandleIsNoticedHoweverTheHardwareIsDrawn) {
    for (const int fromSet : {0, 1})
        for (const double transom : {330.0, 630.0}) { // below the upper edge of the sash's own opening, which is 36
            SCOPED_TRACE(testing::Message() << fromSet << ' ' << transom);
            Order = NewOrder(*Engine);
            TFereastraUsa& window = PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBS);
            // Seen from the top of the window the transom lies at 366 or 666.
            Divide(window, 500, 700, false, transom);
            TRama& sash = *window.CcvSort().at(0);
            TDataSet& espagnolette = *sash.LocateCremonSauBroasca();
            espagnolette.Edit();
            // Bars are to be avoided from 60 below to 60 above the handle at 700, that is from 640
            // to 760. With 38 on both sides the transom covers 328 to 404 in the first case and
            // 628 to 704 in the second, which alone reaches into that range.
            espagnolette.FieldByName(u"Evitare1Bandou"_s).SetAsInteger(-60);
            espagnolette.FieldByName(u"Evitare2Bandou"_s).SetAsInteger(60);
            espagnolette.Post();
            How.DesenFeronerieDinSet = fromSet;
            Draw(window);
            EXPECT_EQ(sash.FMullionTooCloseToTheHandle, transom == 630);
        }
}

TEST_F(DesenDeLucru, TheTurnSymbolPointsToTheHandleUnlessAskedOtherwise) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    TRama& sash = *PutSash(window, 500, 700, mdOBD).CcvSort().at(0); // hinged on the right
    const struct {
        bool Inside, ToHinges;
        double Apex;
    } cases[] = {{true, false, sash.Left()}, {false, false, sash.Right()}, {true, true, sash.Right()}};
    for (const auto& [inside, toHinges, apex] : cases) {
        Context.swDesenVedereDinInterior = inside;
        Engine->DefRapoarte()->swDesenDeschideriVarfSpreBalama = toHinges;
        const TEntities lines = Record([&](TVCLCanvasEml& canvas) {
            sash.DeseneazaSimbolDeschidere({canvas, Context, 96, 0, 0, 0.1, 1000}, true, 0);
        });
        // The first line ends in the apex. The drawing is at 1:10, so its X is multiplied by 10
        // and may be off by 3 mm.
        ASSERT_EQ(lines.size(), 4u);
        EXPECT_NEAR(lines[0].X2 * 10, apex, 3) << inside << toHinges;
    }
}

// The long lines of each symbol in percent of the sash, as seen from inside; the arrow's head is told by its tip.
TEST_F(DesenDeLucru, SashesThatSlideLiftOrTurnAboutAnAxisHaveTheirSymbolOnThemselves) {
    // Lines are written as from>to, each point as percent of the sash's width and height from its
    // upper left corner. For the first case a line runs from the lower left corner to the middle
    // of the top, another down to the lower right corner, and an arrow points left.
    const struct {
        TModDeschidere Mode;
        const char* Lines;
        const char* Tip;
    } cases[] = {{mdCBD, "0,100>50,0 50,0>100,100 67,50>33,50", "33,50"},
                 {mdCBS, "0,100>50,0 50,0>100,100 33,50>67,50", "67,50"},
                 {mdCD, "67,50>33,50", "33,50"},
                 {mdCS, "33,50>67,50", "67,50"},
                 {mdCRD, "67,50>33,50 67,50>67,67", "33,50"},
                 {mdCRS, "33,50>67,50 33,50>33,67", "67,50"},
                 {mdGLTN, "50,67>50,33", "50,33"},
                 {mdGLTNJ, "50,33>50,67", "50,67"},
                 {mdPVT, "0,50>50,0 50,0>100,50 100,50>50,100 50,100>0,50", ""},
                 {mdPRLL, "0,0>50,100 50,100>100,0 0,100>50,0 50,0>100,100", ""},
                 {mdPVTVS, "25,0>100,50 100,50>25,100 25,100>0,50 0,50>25,0", ""},
                 {mdPVTVD, "75,0>0,50 0,50>75,100 75,100>100,50 100,50>75,0", ""},
                 {mdFIX, "", ""}};
    TFereastraUsa& window = AddFixedWindow(*Order, 1400, 1000);
    // Puts the sash from 500 to 1400, off the middle of the window, so that a symbol drawn at the
    // wrong side would miss it.
    Divide(window, 700, 500, true, 500);
    TRama& sash = *PutSash(window, 900, 500, mdOBS).CcvSort().at(0);
    for (const bool inside : {true, false})
        for (const auto& [mode, expected, tip] : cases) {
            // Set directly on the opening, so that one sash can show each symbol without being
            // built again.
            sash.FParinteOchi->FModDeschidere = mode;
            Context.swDesenVedereDinInterior = inside;
            const auto place = [&](double x, double y) {
                // From outside X is turned back to the view from inside, so that one list of
                // expected lines serves both views.
                const double fromLeft = (inside ? x : 1400 - x) - sash.Left();
                return u"%1,%2"_s.arg(qRound(100 * fromLeft / sash.Width()))
                    .arg(qRound(100 * (-y - sash.Top()) / sash.Height()));
            };
            QStringList lines, tips;
            for (const TEntitateDXF& e : Record([&](TVCLCanvasEml& canvas) {
                     sash.DeseneazaSimbolDeschidere({canvas, Context, 96, 0, 0, 1, 1400}, true, 0);
                 }))
                if (std::hypot(e.X2 - e.X1, e.Y2 - e.Y1) > 5)
                    lines << place(e.X1, e.Y1) + u'>' + place(e.X2, e.Y2);
                else
                    tips << place(e.X1, e.Y1);
            EXPECT_EQ(lines.join(u' ').toStdString(), expected) << mode << inside;
            EXPECT_EQ(tips, *tip ? QStringList(2, QString::fromLatin1(tip)) : QStringList()) << mode << inside;
        }

    Context.swDesenVedereDinInterior = true; // a lifted sash stays one where the apexes point to the hinges
    Engine->DefRapoarte()->swDesenDeschideriVarfSpreBalama = true;
    sash.FParinteOchi->FModDeschidere = mdCRD;
    EXPECT_EQ(Record([&](TVCLCanvasEml& canvas) {
                  sash.DeseneazaSimbolDeschidere({canvas, Context, 96, 0, 0, 1, 1400}, true, 0);
              }).size(),
              4u);
}

// The half of a pivoting sash that turns away from the viewer is dotted: there some rows of pixels stay white.
TEST_F(DesenDeLucru, TheFarHalfOfAPivotIsDotted) {
    TRama& sash = *PutSash(AddFixedWindow(*Order, 1000, 1000), 500, 500, mdOBS).CcvSort().at(0);
    sash.FParinteOchi->FModDeschidere = mdPVTVS;
    // The view decides which half counts as the far one, so it is fixed here.
    Context.swDesenVedereDinInterior = true;
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(Qt::white);
    {
        TVCLCanvasEml canvas(*Engine->VarNV()->FKSGraphicsGlobal, picture, 96, ldtGdi);
        // Four tenths of a pixel to the millimetre: the window of 1000 fills the picture of 400.
        sash.DeseneazaSimbolDeschidere({canvas, Context, 25.4, 0, 0, 0.4, 1000}, true, 0);
    }
    // The axis of this mode stands at a quarter of the sash's width, as in the list of symbols
    // above.
    const int axis = qRound(0.4 * (sash.Left() + sash.Width() / 4));
    // Counts the rows without any mark between two columns. The 280 rows that are looked at keep
    // away from the top and bottom of the picture.
    const auto whiteRows = [&](int from, int to) {
        int rows = 0;
        for (int y = 60; y < 340; ++y) {
            bool white = true;
            for (int x = from; x < to; ++x) white &= picture.pixelColor(x, y) == Qt::white;
            rows += white;
        }
        return rows;
    };
    // Solid lines cross each row on the near side, so none stays white there; the gaps of the
    // dotted lines leave more than 50 on the far side.
    EXPECT_EQ(whiteRows(axis, 400), 0);
    EXPECT_GT(whiteRows(0, axis), 50);
}

// A window of 1000 x 1200 whose frame shows 64 of itself. Boxes are "left,top,right,bottom" in mm.
class DesenAccesorii : public DesenDeLucru {
protected:
    TAccesoriu& Add(TTipAccesoriu kind) {
        TAccesoriu& accessory = Window.FAccesorii->FAccesorii.emplace_back();
        accessory.TipAccesoriu = kind;
        return accessory;
    }
    // Takes the name of the fixture's edit boxes, which are hidden by it in this class. Here it
    // returns the outlines of a drawing in the order in which they were drawn.
    QStringList Boxes(bool inside, const std::function<void(const TPlansa&)>& draw) {
        Context.swDesenVedereDinInterior = inside;
        QStringList boxes;
        for (const TEntitateDXF& e : Record([&](TVCLCanvasEml& canvas) {
                 draw({canvas, Context, 96, 0, 0, 1, 1000});
             })) {
            if (e.Tip == tedPolilinie) boxes << Box(e);
        }
        return boxes;
    }
    // Draws what can be seen through this opening, behind the window.
    QStringList Behind(bool inside) {
        return Boxes(inside, [this](const TPlansa& p) {
            Root.DeseneazaAccesoriulDinSpateleFerestreiCarePicaDirectPeAcestOchi(p);
        });
    }
    // Draws what lies before the window. The last argument chooses between accessories built into
    // the opening, such as grilles, and those mounted on the window.
    QStringList InFront(bool inside, bool integrated = false) {
        return Boxes(inside, [&](const TPlansa& p) {
            Root.DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(p, true, integrated);
        });
    }

    // A pixel for each mm.
    QImage Picture(bool inside) {
        QImage picture(1000, 1200, QImage::Format_RGB32);
        picture.fill(Qt::white);
        TVCLCanvasEml canvas(*Engine->VarNV()->FKSGraphicsGlobal, picture, 96, ldtGdi);
        Context.swDesenVedereDinInterior = inside;
        const TPlansa sheet{canvas, Context, 25.4, 0, 0, 1, 1000};
        // The back goes first, so that what lies in front covers it.
        Root.DeseneazaAccesoriulDinSpateleFerestreiCarePicaDirectPeAcestOchi(sheet);
        Root.DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(sheet, true, false);
        // Brings what the canvas has gathered into the picture before it is returned.
        canvas.WriteToCanvas();
        return picture;
    }

    // Both refer to the window that the order keeps, and are made after the members of the base
    // class.
    TFereastraUsa& Window = AddFixedWindow(*Order, 1000, 1200);
    TOchi& Root = *Window.OchiRadacina();
};

TEST_F(DesenAccesorii, AShutterHangsOutside) {
    Add(TTipAccesoriu::Rulou);
    // The outlines of slats 45 high, one below the other.
    const auto slats = [](int left, int top, int right, int count) {
        QStringList boxes;
        for (int i = 0; i < count; ++i)
            boxes << u"%1,%2,%3,%4"_s.arg(left).arg(top + 45 * i).arg(right).arg(top + 45 * (i + 1));
        return boxes;
    };
    // A third of 1072 is 357, so eight slats of 45, 360 in all, are needed to cover it.
    EXPECT_EQ(Behind(true), slats(64, 64, 936, 8)); // through the glass; down to a third of its 1072
    EXPECT_EQ(InFront(true), QStringList());
    EXPECT_EQ(Behind(false), QStringList());
    // From outside the whole shutter is seen: nine slats reach 405, past a third of 1200, between
    // two guides of 50 that run the full height. Both lists are sorted because the order of
    // drawing is not under test.
    QStringList front = InFront(false);
    front.sort();
    QStringList expected = slats(50, 0, 950, 9) << u"0,0,50,1200"_s << u"950,0,1000,1200"_s;
    expected.sort();
    EXPECT_EQ(front, expected);

    Window.FAccesorii->FAccesorii[0].IDUnicProfilAdausToc = 5; // it stands for a profile beside the frame
    // Such an accessory must not be drawn a second time, from either side.
    EXPECT_EQ(Behind(true) + InFront(false), QStringList());
}

TEST_F(DesenAccesorii, GrillesLieOnTheProfileOrAtTheTopOfTheGlass) {
    // On the profile a grille is 30 high and stays 5 from the outer edge: 5 to 35 at the top, 1165
    // to 1195 at the bottom. On the glass it begins 5 below the daylight's edge and leaves 10 free
    // on both sides.
    for (const auto& [kind, box] : {std::pair(TTipAccesoriu::GrilaVentSusTerm, u"74,69,926,134"_s),
                                    {TTipAccesoriu::GrilaVentSusProfil, u"64,5,936,35"_s},
                                    {TTipAccesoriu::GrilaVentJosProfil, u"64,1165,936,1195"_s}}) {
        Window.FAccesorii->FAccesorii.clear();
        Add(kind);
        for (const bool inside : {true, false}) EXPECT_EQ(InFront(inside, true), QStringList{box}) << inside;
        // Grilles belong to the opening, so they must be missing among the mounted accessories and
        // behind the window.
        EXPECT_EQ(InFront(true, false) + Behind(true), QStringList());
    }
}

// The screen lies between the slats and their outlines, and behind everything when it is seen from outside.
TEST_F(DesenAccesorii, AShutterWithAScreenIsDrawnInLayers) {
    TAccesoriu& shutter = Add(TTipAccesoriu::RulouCuPlasa);
    shutter.Culoare = u"Rosu"_s;
    shutter.RGBInterior = clRed;
    shutter.RGBExterior = clBlue;
    // From inside the first slat runs from 64 to 109, from outside the second one from 45 to 90.
    // The rows 68 to 87 lie within both and touch no outline.
    const auto slat = [&](bool inside) { // the colours in the middle of the first slat that both views show
        const QImage picture = Picture(inside);
        QSet<QRgb> colours;
        for (int x = 100; x < 900; ++x)
            for (int y = 68; y < 88; ++y) colours << picture.pixel(x, y);
        return colours;
    };
    // Red slats with the grey net before them; from outside the blue slats hide the net.
    EXPECT_EQ(slat(true), (QSet<QRgb>{qRgb(255, 0, 0), qRgb(192, 192, 192)}));
    EXPECT_EQ(slat(false), QSet<QRgb>{qRgb(0, 0, 255)});
}

// 200 x 100, from the corner of the glass 48 mm inside: 30 to the left and 10 up. Its inner half is red.
TEST_F(DesenAccesorii, AScriptDrawsItsAccessoryWhereItSays) {
    // The script belongs to the article of the database, and the accessory below finds it by the
    // same name.
    TDataSet& article = Engine->TabConsDeb()->cdsAccesorii;
    ASSERT_TRUE(article.Locate(u"Denumire"_s, u"Rulou"_s));
    article.Edit();
    ScrieCampText(article, u"ScriptDesen"_s,
                  u"begin Scale := MaxDrawW / Width; " // its units fill the box that it is given
                  "NV_Side('int'); NV_Brush('RED'); NV_Rectangle(0, 0, Width * Scale, Height * Scale); "
                  "NV_Side('ext'); NV_Brush('BLUE'); NV_Rectangle(0, 0, Width * Scale, Height * Scale); "
                  "if ViewFromInside then OffsetX := 30 else OffsetX := -30; OffsetY := 10 end."_s);
    article.Post();
    TAccesoriu& accessory = Add(TTipAccesoriu::Nedefinit);
    accessory.Denumire = u"Rulou"_s;
    accessory.UM = u"script"_s;
    accessory.X = 200, accessory.Y = 100;
    accessory.TipCalcCote = u"De la cota de geam"_s;
    // The smallest rectangle that holds each pixel of one colour; it is null when the colour does
    // not occur.
    const auto ink = [&](bool inside, QRgb colour) {
        const QImage picture = Picture(inside);
        QRect box;
        for (int x = 0; x < picture.width(); ++x)
            for (int y = 0; y < picture.height(); ++y)
                if (picture.pixel(x, y) == colour) box |= QRect(x, y, 1, 1);
        return box;
    };
    // The box may be up to 3 pixels short on each side, but must not reach beyond the expected
    // one.
    const auto near = [](const QRect& box, const QRect& expected) {
        return expected.contains(box) && box.contains(expected.adjusted(3, 3, -3, -3));
    };
    // What lies before the window hides what lies behind it.
    EXPECT_TRUE(near(ink(true, qRgb(255, 0, 0)), {18, 38, 200, 100}));
    EXPECT_TRUE(ink(true, qRgb(0, 0, 255)).isNull());
    // From the left edge it is 48 - 30 = 18, so from outside it begins at 1000 - 18 - 200 = 782.
    EXPECT_TRUE(near(ink(false, qRgb(0, 0, 255)), {782, 38, 200, 100}));
    EXPECT_TRUE(ink(false, qRgb(255, 0, 0)).isNull());
    // Picture leaves out what is built into the opening when it draws the front, so the outer
    // half, drawn behind, is no longer covered.
    accessory.PozitieIntExt = u"Integrat"_s; // its front is drawn with the opening
    EXPECT_TRUE(near(ink(true, qRgb(0, 0, 255)), {18, 38, 200, 100}));
}

// The window is cut 200 from its left edge and 250 below its top, where its slope begins 500 from the left; an extension
// on the left, 30 wide, makes it wider.
TEST_F(DesenDeLucru, SectionsAndTheirLinesStandWhereTheWindowIsCut) {
    TFereastraUsa& window = AddShapedWindow(*Order, {{0, 500}, {1000, 0}, {1000, 1200}, {0, 1200}});
    Engine->Proprietati()->PropObj().SetObj(&window);
    // Added after the window was shaped, so the outline's own numbers shift by 30 in the whole
    // width of 1030.
    ASSERT_TRUE(Engine->Proprietati()->PropObj().SetProfilAdausToc(u"A60"_s, {},
                                                                   window.FFormaNereg->LaturaSt()->NrLatura(), 1));
    ASSERT_NEAR(window.TotalWidth(), 1030, 1e-6);
    window.SetPunctSectiune({200, 250});
    How.Scara = 1, How.DesenFeronerieDinSet = 0;
    // Sections have to be asked for before they can be worked out in the loop below.
    Context.SeteazaDesenSectiuni(&window, TShowCrossSection::WindowScale, true);
    for (const bool inside : {true, false}) {
        Context.SetTipVedereIntExt(inside ? wsFromInside : wsFromOutside);
        Context.swDesenVedereDinInterior = inside;
        // Must follow the change of view: the sections and the room kept for them depend on the
        // side. Draw then uses what was worked out here.
        window.CalculeazaSectiuni();
        // The window begins this far from the corner of the drawing; left of it and above it stand
        // the sections.
        const double left = window.DxfWidth(), top = window.DxfHeight();
        EXPECT_NEAR(left, 60 + 30, 1); // the frame's depth and a margin
        // The section across lies above the window and the upright one to its left, both beyond
        // the margin of 30. A thousandth is added to each line, because a null rectangle would be
        // ignored when they are united.
        QRectF across, upright;
        QStringList cuts;
        for (const TEntitateDXF& e : Draw(window)) {
            const QRectF box =
                QRectF(QPointF(e.X1 - left, -e.Y1 - top), QPointF(e.X2 - left, -e.Y2 - top)).normalized();
            if (e.Tip == tedCerc)
                cuts << u"%1,%2"_s.arg(qRound(e.X1 - left)).arg(qRound(-e.Y1 - top));
            else if (e.Tip == tedLinie && e.Culoare != clRed && box.bottom() < -29)
                across |= box.adjusted(0, 0, 1e-3, 1e-3);
            else if (e.Tip == tedLinie && e.Culoare != clRed && box.right() < -29)
                upright |= box.adjusted(0, 0, 1e-3, 1e-3);
        }
        // The cut is 200 from the window's edge and, with the extension, 230 from the left of the
        // whole; from outside this is 1030 - 230 = 800.
        EXPECT_EQ(cuts, QStringList{inside ? u"230,250"_s : u"800,250"_s});
        // At the height of 250 the slope is 500 from the window's edge, so the cut begins at 530
        // and runs to 1030. From outside this becomes 0 to 500.
        EXPECT_NEAR(across.left(), inside ? 530 : 0, 1) << inside;
        EXPECT_NEAR(across.right(), inside ? 1030 : 500, 1) << inside;
        // The slope falls by half a millimetre for each one to the left: at 200 it is at 500 - 100
        // = 400.
        EXPECT_NEAR(upright.top(), 400, 1) << inside; // the slope is 400 below the top there
        EXPECT_NEAR(upright.bottom(), 1200, 1) << inside;
    }
}

TEST_F(DesenDeLucru, BarsAreNumberedInTheirMiddle) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1400, 1200);
    Divide(window, 700, 600, true, 500);
    // The transom divides the left part alone, so its middle is at 250 and not at 700.
    Divide(window, 250, 600, false, 300);
    // The names of the glass are switched off, so that the numbers of the bars are the only texts.
    How.Scara = 1, How.NrLaLaturi = true, How.swAfisToateTipU = TShowGlassNames::None;
    for (const bool inside : {true, false}) {
        Context.SetTipVedereIntExt(inside ? wsFromInside : wsFromOutside);
        QMap<QString, QPointF> numbers;
        for (const TEntitateDXF& e : Draw(window))
            if (e.Tip == tedText) numbers[e.Text] = {e.X1, -e.Y1};
        // The numbers do not follow the order of adding: the transom, added second, has number 1.
        ASSERT_EQ(numbers.keys(), (QStringList{u"1"_s, u"2"_s}));
        const QPointF transom = numbers[u"1"_s], mullion = numbers[u"2"_s];
        // Seen from outside the places are 1400 - 250 = 1150 and 1400 - 500 = 900, while the
        // numbers stay with their bars.
        EXPECT_NEAR(transom.x(), inside ? 250 : 1150, 10);
        EXPECT_NEAR(transom.y(), 300, 5);
        EXPECT_NEAR(mullion.x(), inside ? 500 : 900, 5);
        EXPECT_NEAR(mullion.y(), 600, 5);
    }
}

TEST_F(DesenDeLucru, AWindowShowsHandleAndHingesOnlyFromInside) {
    TFereastraUsa& window = AddTransomOverSash(*Order);
    const auto hardware = [&](TTipViewSide side) {
        Context.SetTipVedereIntExt(side);
        // Drawn from the hardware set itself, and not as a part of the whole window.
        return Record([&](TVCLCanvasEml& canvas) { window.DeseneazaFeroneriaDinSet(&canvas, 1, 96, 0, 0, 0.1); });
    };
    EXPECT_FALSE(hardware(wsFromInside).empty());
    EXPECT_TRUE(hardware(wsFromOutside).empty());
}

TEST_F(DesenDeLucru, SheetsOfRebateAndGlazingBars) {
    TFereastraUsa& arched = AddArchedWithMullion(*Order);
    const auto rebate = [&](const TOchi& opening) {
        return Record(
            [&](TVCLCanvasEml& canvas) { arched.DeseneazaFormaFalt(canvas, 96, 0, 0, 0.1, 0, opening.FNrOchi); });
    };
    // The sash under the arch has one curved side and so one text with a radius. An opening
    // without a sash has no rebate, and its sheet stays empty.
    EXPECT_EQ(Texts(rebate(*arched.CcvSort().at(0)->FParinteOchi)).filter(u"r"_s).size(), 1);
    EXPECT_TRUE(rebate(OpeningAt(arched, 900, 900)).empty());

    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400); // the glass lies 48 mm inside
    TOchi& pane = *window.OchiRadacina();
    // At 348 the bar is 300 from the edge of the glass, which leaves 1000 - 96 - 300 = 604; the
    // height of the glass is 1400 - 96 = 1304.
    AddGlazingBar(pane, 348, false);
    EXPECT_EQ(Texts(Record([&](TVCLCanvasEml& canvas) {
                  window.DeseneazaSprosuriUmpl(canvas, 96, 0, 0, 0.1, 0, pane.NrUmplutura(), true);
              })),
              (QStringList{u"300"_s, u"604"_s, u"1304"_s}));

    // Whole sizes of a sloped pane, halves upwards as in the list beside its drawing.
    const auto sloped = NewOutline({{0, 0}, {1000.5, 200}, {1000.5, 1356.5}, {0, 1356.5}}, Engine.get());
    EXPECT_EQ(Texts(Record([&](TVCLCanvasEml& canvas) {
                  sloped->DeseneazaCote({canvas, *Engine->VarDefO(), 96, 0, 0, 0.1}, cp0, true);
              })),
              (QStringList{u"1001"_s, u"200"_s, u"1157"_s}));
}

// The glass lies 48 mm inside: it is 30 inches wide and 40 high.
TEST_F(DesenDeLucru, APaneWithGlazingBarsIsMeasuredInInchesWhenTheReportIs) {
    // The glass alone is to have even sizes in inches, so 48 for the frame is added on each side.
    TFereastraUsa& window = AddFixedWindow(*Order, 762 + 96, 1016 + 96);
    TOchi& pane = *window.OchiRadacina();
    // The bars are 254 and 190.5 from the edges of the glass, 10 and 7½ inches.
    AddGlazingBar(pane, 48 + 254, false).AddSpros(48 + 190.5, true);
    const auto dimensions = [&](bool inches) {
        // The switch is read while drawing, so the same pane can be measured both ways without
        // being changed.
        Engine->DefRapoarte()->swDesenInSistemImperial = inches;
        return Texts(Record([&](TVCLCanvasEml& canvas) {
            window.DeseneazaSprosuriUmpl(canvas, 96, 0, 0, 0.1, 0, pane.NrUmplutura(), true);
        }));
    };
    // The rest of each size follows: 762 - 254 = 508 and 1016 - 190.5 = 825.5, which are 20 and
    // 32½ inches. In millimetres the decimals stand after a comma, in inches they become a
    // fraction.
    EXPECT_EQ(dimensions(false), (QStringList{u"254"_s, u"508"_s, u"190,5"_s, u"825,5"_s}));
    EXPECT_EQ(dimensions(true), (QStringList{u"10\""_s, u"20\""_s, u"7½\""_s, u"32½\""_s}));
}

} // namespace
