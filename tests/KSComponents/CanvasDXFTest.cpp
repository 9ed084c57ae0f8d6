// A canvas that writes a DXF drawing: real sizes, Y upwards, outlines only.
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/drawing/VCLCanvasEml.h"

#include <QBuffer>
#include <gtest/gtest.h>

namespace {

// Draws on a canvas whose target is a DXF drawing and checks the entities that arrive there. The
// canvas works on the drawing and the shared graphics object of the same fixture, so both are
// declared before it. Each test draws in pixels and reads the newest entity back in millimetres.
struct CanvasDXF : testing::Test {
    TKSGraphicsGlobal G;
    TNVDXF Desen;
    TVCLCanvasEml C{G, Desen, 254}; // ten pixels a millimetre

    // Needs at least one entity in the drawing, because the index is the count less one.
    const TEntitateDXF& Ultima() { return Desen.GetEntity(Desen.Count() - 1); }
};

} // namespace

TEST_F(CanvasDXF, ShapesBecomeEntitiesInMillimetres) {
    EXPECT_TRUE(C.EsteDXF());
    EXPECT_FALSE(C.PoateDesena());
    C.FKSPen.SetColor(clRed);
    C.Line(100, 200, 300.5, 400);
    EXPECT_EQ(Ultima().Tip, tedLinie);
    // 200 pixels are 20 mm, negative because Y points upwards in the drawing.
    EXPECT_DOUBLE_EQ(Ultima().Y1, -20);
    EXPECT_DOUBLE_EQ(Ultima().X2, 30.05) << "not rounded to pixels";
    EXPECT_EQ(Ultima().Culoare, clRed);

    C.PolygonF({{0, 0}, {100, 0}, {100, 50}, {0, 0}});
    EXPECT_EQ(Ultima().Tip, tedPolilinie);
    EXPECT_TRUE(Ultima().Inchisa);
    // The last point repeats the first, so it closes the outline instead of becoming a fourth
    // vertex.
    EXPECT_EQ(Ultima().Varfuri.size(), 3u);
    C.Rectangle(0, 0, 101, 51);
    EXPECT_DOUBLE_EQ(Desen.GetLimits().Left, 0);
    // The right edge is left out as on a picture: 101 ends at pixel 100, which is 10 mm.
    EXPECT_DOUBLE_EQ(Ultima().Varfuri[2].X, 10);

    C.Circle(100, 100, 50);
    EXPECT_EQ(Ultima().Tip, tedCerc);
    EXPECT_DOUBLE_EQ(Ultima().Raza, 5);
    C.Arc(50, 50, 151, 151, 150, 100, 100, 50); // from the right counter-clockwise to the top
    EXPECT_EQ(Ultima().Tip, tedArc);
    EXPECT_NEAR(Ultima().Unghi1, 0, 1e-9);
    EXPECT_NEAR(Ultima().Unghi2, 90, 1e-9);
    C.Arc(50, 50, 151, 151, 100, 150, 50, 100); // from below to the left
    EXPECT_NEAR(Ultima().Unghi1, 270, 1e-9);
    // The end is smaller than the start because the arc passes through 0 and covers 270 degrees.
    EXPECT_NEAR(Ultima().Unghi2, 180, 1e-9);
    C.Ellipse(0, 0, 201, 101);
    EXPECT_EQ(Ultima().Tip, tedPolilinie);

    // Without a pen there is no outline, and a fill alone must add no entity.
    C.FKSPen.SetStyle(psClear);
    int n = Desen.Count();
    C.Rectangle(0, 0, 10, 10);
    C.FillRect({0, 0, 10, 10});
    C.SetPixel(1, 1, clRed);
    EXPECT_EQ(Desen.Count(), n) << "areas are left out";
}

TEST_F(CanvasDXF, TextsStandOnTheirBaseline) {
    C.FKSFont.SetSize(72);
    C.AfiseazaTextRotit90(100, 200, u"1234"_s);
    EXPECT_EQ(Ultima().Tip, tedText);
    EXPECT_EQ(Ultima().Unghi1, 90);
    EXPECT_DOUBLE_EQ(Ultima().Y1, -20);
    EXPECT_GT(Ultima().X1, 10 + 5) << "the tops of the digits lie to the left of the baseline";
    // For a text this field holds the height: 72 points are 96 pixels at 96 dpi, and 0.72 of them
    // make 69.12 pixels or 6.912 mm.
    EXPECT_DOUBLE_EQ(Ultima().Raza, 0.72 * 96 / 10);

    QBuffer b;
    b.open(QIODevice::WriteOnly);
    C.SaveToStream(b, u"dxf"_s);
    EXPECT_TRUE(b.data().contains("1234"));
}
