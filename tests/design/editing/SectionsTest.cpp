// Cross-sections of the sample windows. NV_PICTURES names a folder that gets them as pictures, to be looked at.
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/editing/sections/SectiuneFereastra.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "tests/design/support/TestEditing.h"

#include <QImage>
#include <QPolygonF>
#include <QScopedValueRollback>

namespace {

struct Sections : testing::Test, TEditing {
    void Calculate() {
        Engine.FunctiiNV()->GenereazaCodUnicElement(*Order, false);
        TConsumHelper::CalculeazaConsumDacaEsteNecesar(*Order, false, false);
    }

    QStringList Cut(const QString& name, int position, double at, bool vertical) {
        TNVDXF drawing;
        if (TPanou* panel = Order->PanouDupaPozitie(position))
            Engine.SectiuneFer()->CreazaSectiunePanou(*panel, drawing, at, vertical);
        else
            Engine.SectiuneFer()->CreazaSectiuneFerUsa(Window(position), drawing, at, vertical);
        return Outlines(drawing, name);
    }

    // Returns the boxes of the closed outlines, "left,bottom,right,top" in mm.
    QStringList Outlines(const TNVDXF& drawing, const QString& name) const {
        Order->FcdsDimDebGen->SetFiltered(false);
        if (qEnvironmentVariableIsSet("NV_PICTURES")) Save(drawing, name);

        QStringList boxes;
        QPolygonF outline;
        for (int i = 0; i < drawing.Count(); ++i) {
            const TEntitateDXF& line = drawing.GetEntity(i);
            if (line.Tip != tedLinie) continue;
            outline << QPointF(line.X1, line.Y1);
            if (QLineF(outline.front(), {line.X2, line.Y2}).length() > 0.001) continue;
            const QRectF box = std::exchange(outline, {}).boundingRect();
            boxes << u"%1,%2,%3,%4"_s.arg(qRound(box.left()))
                         .arg(qRound(box.top()))
                         .arg(qRound(box.right()))
                         .arg(qRound(box.bottom()));
        }
        boxes.sort();
        return boxes;
    }

    void Save(const TNVDXF& drawing, const QString& name) const {
        const TRectDXF limits = drawing.GetLimits();
        QImage picture(int(2 * limits.Width()) + 20, int(2 * limits.Height()) + 20, QImage::Format_RGB32);
        picture.fill(Qt::white);
        {
            TVCLCanvasEml canvas(*Engine.FunctiiNV()->KSGraphicsGlobal(), picture);
            drawing.Draw(canvas, 10 - int(2 * limits.Left), 10 + int(2 * limits.Top), 2, 25.4);
        }
        picture.save(qEnvironmentVariable("NV_PICTURES") + u'/' + name + u".png"_s);
    }
};

QStringList Sorted(QStringList boxes) {
    boxes.sort();
    return boxes;
}

void ExpectAmong(const QStringList& boxes, const QStringList& wanted) {
    for (const QString& box : wanted)
        EXPECT_TRUE(boxes.contains(box)) << box.toStdString() << " in " << boxes.join(u' ').toStdString();
}

// T60 is 60 deep and 64 high. Its glass begins 16 from the outside and 48 from the edge; the bead fills the last 20.
TEST_F(Sections, AFixedWindow) {
    AddFixedWindow(*Order, 600, 500);
    Calculate();
    EXPECT_EQ(Cut(u"fixed-v"_s, 1, 300, true),
              Sorted({u"0,-64,60,0"_s, u"18,-32,42,-12"_s, u"40,-64,60,-44"_s, u"16,-452,40,-48"_s, u"0,-500,60,-436"_s,
                      u"18,-488,42,-468"_s, u"40,-456,60,-436"_s}));
    EXPECT_EQ(Cut(u"fixed-h"_s, 1, 250, false),
              Sorted({u"0,-60,64,0"_s, u"12,-42,32,-18"_s, u"44,-60,64,-40"_s, u"48,-40,552,-16"_s, u"536,-60,600,0"_s,
                      u"568,-42,588,-18"_s, u"536,-60,556,-40"_s}));
    EXPECT_EQ(Cut(u"outside"_s, 1, 700, true), QStringList());

    for (TLatura* side : *Window().FFormaNereg) { // alone, every side stands as the catalogue draws it
        TNVDXF drawing;
        Engine.SectiuneFer()->CreazaSectiuneProfil(*side, drawing);
        EXPECT_EQ(Outlines(drawing, u"side"_s), Sorted({u"0,-64,60,0"_s, u"18,-52,42,-32"_s, u"40,-20,60,0"_s}));
    }
}

// A sash stands 16 further inside than the frame, and begins 36 from the frame's edge or 10 from a bar's axis.
TEST_F(Sections, SashesBarsExtensionsAndPanels) {
    AddTransomOverSash(*Order, 600, 900, 300);
    TProprietatiOchi& sash = BindOpening(300, 600);
    ASSERT_TRUE(sash.FcdsLacrimare.Locate(u"Cod"_s, u"L60"_s));
    sash.SetLacrimar();
    Bind();
    for (const int number : {1, 2})
        ASSERT_TRUE(
            Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, Window().FFormaNereg->LaturaSus()->NrLatura(), number));
    AddTwoLeaves(*Order, 1000, 900);
    AddPanelOfTwo(*Order, 500, 700);
    AddDoor(*Order);
    AddArchedWithMullion(*Order, 1000, 1100, 200);
    Calculate();

    // The drip profile moves all 4 to the right; the extensions move the frame 60 down.
    ExpectAmong(Cut(u"transom-v"_s, 1, 300, true),
                {u"4,-30,64,0"_s, u"4,-60,64,-30"_s, u"4,-398,64,-322"_s, u"44,-342,64,-322"_s, u"20,-446,80,-370"_s,
                 u"38,-418,62,-398"_s, u"60,-446,80,-426"_s, u"36,-864,60,-430"_s, u"0,-891,20,-883"_s});
    ExpectAmong(Cut(u"leaves-h"_s, 2, 450, false), {u"36,-76,112,-16"_s, u"96,-56,438,-32"_s, u"470,-60,530,0"_s});
    // The frames touch; the connector's strips, 3 thick, cover 10 of each on both faces.
    ExpectAmong(Cut(u"panel-h"_s, 3, 350, false), {u"436,-63,500,-3"_s, u"490,-66,510,0"_s, u"500,-63,564,-3"_s});
    ExpectAmong(Cut(u"door-v"_s, 4, 500, true), {u"0,-2100,60,-2080"_s});
    ExpectAmong(Cut(u"arch-v"_s, 5, 700, true), {u"40,-92,60,-72"_s}); // The arch has its bead too.
}

// The arch of radius 750 is 900 wide there. Its profile lies inside the outline on both sides.
TEST_F(Sections, AcrossAnArch) {
    AddArchedWindow(*Order, 1200, 1600, 300);
    Calculate();
    ExpectAmong(Cut(u"arch-h"_s, 1, 150, false), {u"150,-60,214,0"_s, u"986,-60,1050,0"_s});
}

// A60 is 30 high. The panel has one on each side, and a second one on the left.
TEST_F(Sections, TheExtensionsOfAPanelLieAroundItsMembers) {
    const QScopedValueRollback allowed(Engine.SetariNV()->SetariDiverse_cbxPermiteAdaugareaDeProfileSupLaPanou, true);
    TPanou& panel = AddPanelOfTwo(*Order, 500, 700);
    Props.PropObj().SetObj(&panel);
    for (int side = 0; side < 4; ++side) ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, side, 1));
    ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, panel.FFormaNereg->LaturaSt()->NrLatura(), 2));
    Calculate();
    ExpectAmong(Cut(u"extended-h"_s, 1, 350, false), {u"0,-63,30,-3"_s, u"30,-63,60,-3"_s, u"60,-63,124,-3"_s,
                                                      u"550,-66,570,0"_s, u"996,-63,1060,-3"_s, u"1060,-63,1090,-3"_s});
    ExpectAmong(Cut(u"extended-v"_s, 1, 750, true),
                {u"0,-30,60,0"_s, u"0,-94,60,-30"_s, u"0,-730,60,-666"_s, u"0,-760,60,-730"_s});
}

// The frame is turned round, and the sash stands 16 further outside. The bead is still on the inside.
TEST_F(Sections, ASashThatOpensOutwards) {
    AddFixedWindow(*Order, 600, 700).FCreataCaFiindCuDeschidereExterior = true;
    PutSash(Window(), 300, 350, mdOBS);
    ASSERT_EQ(Window().CodCercevea(), u"E60"_s);
    Calculate();
    ExpectAmong(Cut(u"outwards-v"_s, 1, 300, true),
                {u"16,-64,76,0"_s, u"0,-112,60,-36"_s, u"40,-112,60,-92"_s, u"16,-604,40,-96"_s});
    ExpectAmong(Cut(u"outwards-h"_s, 1, 350, false),
                {u"0,-76,64,-16"_s, u"36,-60,112,0"_s, u"92,-60,112,-40"_s, u"96,-40,504,-16"_s});
}

} // namespace
