// The drawing languages of hardware, by the pixels that they leave. One millimetre is one pixel.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/hardware/DesenArtFeronerie.h"
#include "design/editing/hardware/DesenArtFeronerieDinSET.h"
#include "design/editing/hardware/DesenSetFeronerie.h"
#include "design/model/VariabileDefOchiuri.h"
#include "tests/design/support/TestEngine.h"

#include <QScopedValueRollback>
#include <gtest/gtest.h>

namespace {

// Runs one script at a time on a white canvas and compares the box of the pixels it changed. The
// article's origin is (200, 200), so a script's point (10, 20) appears at (210, 220) as long as
// nothing is flipped, turned or mirrored. Article keeps its settings from one Draw to the next, so
// later steps of a test build on the earlier ones.
class ScripturiDesen : public testing::Test {
protected:
    ScripturiDesen() {
        Article.Suprafata = &Canvas;
        Article.DPI = 25.4;
        Article.PosP = {200, 200};
    }

    // The box of all that is not white, as left, top, right, bottom; the canvas is cleared.
    std::array<int, 4> TakeInk() {
        // The picture has to be taken before the canvas is cleared. The right and bottom edges are
        // those of the last inked pixels, not one past them.
        const QImage picture = Canvas.Imagine();
        QRect ink;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (picture.pixel(x, y) != qRgb(255, 255, 255)) ink |= QRect(x, y, 1, 1);
        Canvas.ClearBackground(clWhite);
        return ink.isNull() ? Nothing : std::array{ink.left(), ink.top(), ink.right(), ink.bottom()};
    }

    std::array<int, 4> Draw(const QString& script) {
        Article.sDesen = script;
        Drawer.DeseneazaArticolFeronerie(Article);
        return TakeInk();
    }

    using TBox = std::array<int, 4>;
    static constexpr TBox Nothing{};
    TVCLCanvasEml Canvas{*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(400, 400), 96, ldtGdi};
    TDesenArtFeronerieDinSET Drawer{&SharedEngine()};
    TParamDesenArtFeronerieDinSet Article;
    const QString Box = u"Polygon(10,20, 30,20, 30,C1, 10,C1)"_s;
};

// The box spans x 10 to 30 and y 20 to C1 = 100. Turned by 90 degrees, (x, y) goes to (-y, x),
// which gives 200 - 100 = 100 to 180 across and 210 to 230 down.
TEST_F(ScripturiDesen, ArticleIsFlippedTurnedAndMirrored) {
    Article.Cuplare1 = 100;
    EXPECT_EQ(Draw(Box), (TBox{210, 220, 230, 300}));
    Article.ULat1 = 90;
    EXPECT_EQ(Draw(u"S1:Pen(black)\n"_s + Box), (TBox{100, 210, 180, 230})); // the leg holds for the next line
    // S2 chooses the other leg, whose angle was not set, so the box is upright again.
    EXPECT_EQ(Draw(u"S1:Pen(black)\nS2:"_s + Box), (TBox{210, 220, 230, 300}));
    // The X flip comes before the diagonal one: (x, y) becomes (-x, y) and then (y, -x). The other
    // order would give (-y, x). The line names no leg, so ULat1 has no effect here.
    Article.Flip = {fltFlipX, fltFlipDiagonal};
    EXPECT_EQ(Draw(Box), (TBox{220, 170, 300, 190}));

    // The flag belongs to the shared engine, so it must be restored for the tests that follow.
    // Seen from outside, x becomes 350 - x: 220 to 300 turns into 130 to 50.
    const QScopedValueRollback outside(SharedEngine().VarDefO()->swDesenVedereDinInterior, false);
    Article.WidthOglindire = 350;
    EXPECT_EQ(Draw(Box), (TBox{50, 170, 130, 190}));
}

// Numbers before the command list the kinds it is for; with none it is drawn for kind 2 as well. A
// line that is unknown or short of arguments is skipped and does not stop the drawing.
// RectangleIfPositive accepts 0 as its first value.
TEST_F(ScripturiDesen, LinesAreChosenByTheKindOfDrawing) {
    Article.TipDesen = 2;
    for (const QString& skipped :
         {u"1:3:"_s + Box, u"//"_s + Box, u"Line(0,0,9)"_s, u"Nope(1)"_s, u"RectangleIfPositive(-1,0,0,9,9)"_s})
        EXPECT_EQ(Draw(skipped), Nothing) << skipped.toStdString();
    for (const QString& drawn : {u" 1 : 2 :"_s + Box, u"s1:"_s + Box, u"RectangleIfPositive(0,0,0,9,9)"_s})
        EXPECT_NE(Draw(drawn), Nothing) << drawn.toStdString();
}

// H gives the rise of the arc, its sign the side. R gives the radius: 50 over a chord of 80 rises
// 50 - 30 = 20. A radius of 30 cannot span half the chord, 40, and a straight line is left. The X
// flip must also reverse the arc's sense, or it would bulge downwards.
TEST_F(ScripturiDesen, PolygonArcsKeepTheirSideWhenMirrored) {
    EXPECT_EQ(Draw(u"Polygon(0,0, H50, 100,0)"_s), (TBox{200, 150, 300, 200}));
    EXPECT_EQ(Draw(u"Polygon(0,0, H-20, 100,0)"_s), (TBox{200, 200, 300, 220}));
    EXPECT_EQ(Draw(u"Polygon(0,0, R50, 80,0)"_s), (TBox{200, 180, 280, 200}));
    EXPECT_EQ(Draw(u"Polygon(0,0, R30, 80,0)"_s), (TBox{200, 200, 280, 200})); // too small for that chord
    Article.Flip = {fltFlipX};
    EXPECT_EQ(Draw(u"Polygon(0,0, H50, 100,0)"_s), (TBox{100, 150, 200, 200}));
}

// With flex, x is a length along the circle and y a depth towards its centre: 157.08 / 100 is a
// quarter turn, which ends level with the centre at y = 300. Without flex the same leg stays
// straight.
TEST_F(ScripturiDesen, FlexibleArticleBendsAlongTheArch) {
    Article.CCerc1 = {200, 300};
    Article.RazaLaFalt1 = 100;
    // A quarter of the circle to each side.
    EXPECT_EQ(Draw(u"S1:flex:Polygon(-157.08,0, 0,0, 157.08,0, 157.08,10, 0,10, -157.08,10)"_s),
              (TBox{100, 200, 300, 300}));
    EXPECT_EQ(Draw(u"S1:Polygon(0,0, 157,0, 157,10)"_s), (TBox{200, 200, 357, 210}));
}

// A Transparenta of 2 brings each channel halfway to white, so 255, a pure red, becomes 0x8080FF.
// The pen still has that colour after Pen(gold), so the last line changed nothing.
TEST_F(ScripturiDesen, ColoursFadeAndAMarkedArticleKeepsItsOwn) {
    Article.Transparenta = 2;
    Draw(u"Brush(Bronz)\nPen(255)\nPen(gold)"_s);
    EXPECT_EQ(Canvas.FKSBrush.Color(), 0x99BFE6);
    EXPECT_EQ(Canvas.FKSPen.Color(), 0x8080FF);

    Article.ArticolMarcat = true;
    // The same script gave another brush above: the mark goes before the script's colour.
    Draw(u"Brush(Bronz)"_s);
    EXPECT_EQ(Canvas.FKSBrush.Color(), 0x80FF80);

    Canvas.FKSFont.SetName(u"Own"_s);
    // The size is not a whole number. The error has to come before the name is changed, so the
    // font stays as it was.
    EXPECT_THROW(Draw(u"Font(8.5,Other,,)"_s), EConvertError);
    EXPECT_EQ(Canvas.FKSFont.Name(), u"Own"_s);
}

// The length is rounded and only the first [LENGTH] is replaced. Under the X flip the offset of 5
// goes to 195 and the text ends there, still readable. The brush fills the text's background, so
// the ink covers its full width and height.
TEST_F(ScripturiDesen, TextShowsTheLengthAndStaysOnTheArticlesSide) {
    Article.LungDinDesen = 1234.6;
    Article.Flip = {fltFlipX};
    const TBox ink = Draw(u"Brush(silver)\nTextOut(0,0,5,0,[LENGTH][LENGTH])"_s);
    EXPECT_EQ(ink, (TBox{195 - Canvas.TextWidth(u"1235[LENGTH]"_s), 200, 194, 199 + Canvas.TextHeight(u"1"_s)}));
}

TEST_F(ScripturiDesen, LengthComesFromTheScriptOrTheRoom) {
    const auto length = [&](const QString& script, double room) {
        Article.sDesen = script, Article.Cuplare1 = room, Article.InaltFalt = 1000;
        return Drawer.CalculeazaLungDinDesen(Article);
    };
    // Without a SetLength the room itself is the length; with no room the result is -100000, which
    // a caller must not take for a length.
    EXPECT_EQ(length(Box, 700), 700);
    EXPECT_EQ(length(Box, 0), -100000);
    // The commented and the empty command are passed over, and the first usable one decides,
    // before SetLength(3). Case does not matter: 700 - 1000 * 1.5 = -800, and a negative result is
    // not cut off.
    EXPECT_EQ(length(u"//SetLength(1)\nSetLength()\n2:setlength(c1 - RH * 1.5)\nSetLength(3)"_s, 700), -800);

    // Whatever was drawn before, the names are those of this article.
    Article.PosP = {300, 40};
    Article.LungDinDesen = 2500;
    Draw(u"TextOut(0,0,0,0,2500)"_s);
    Article.PosP = {100, 20};
    // Length is the room of 700 and not the 2500 drawn before, and the text sizes are 0 again: 700
    // - 100 - 20 = 580.
    EXPECT_EQ(length(u"SetLength(Length - X - Y - TextW - TextH)"_s, 700), 580);
    EXPECT_EQ(length(u"SetLength(C1 / C2)"_s, 700), 0);
}

// Adds the two tables that set scripts draw on: articles by code with their size, and sets with
// the range of sizes they are for.
class ScripturiCatalog : public ScripturiDesen {
protected:
    ScripturiCatalog() {
        Articles.FieldDefs().Add(u"Cod_Mag"_s, ftWideString, 30);
        for (const QString& size : {u"Latime"_s, u"Inaltime"_s}) Articles.FieldDefs().Add(size, ftFloat);
        for (const QString& limit : {u"MinX"_s, u"MaxX"_s, u"MinY"_s, u"MaxY"_s})
            Sets.FieldDefs().Add(limit, ftInteger);
        // Desen is added last in both tables and AddRow fills fields by position, so the values of
        // a row must keep that order. The definitions have to be complete before CreateDataSet.
        for (TKSClientDataSet* table : {&Articles, &Sets}) {
            table->FieldDefs().Add(u"Desen"_s, ftWideMemo);
            table->CreateDataSet();
        }
        AddRow(Articles, {u"BOX"_s, 10, 40, u"Rectangle(FW, FinalHeight, 0, 0)"_s});
        AddRow(Articles, {u"LINE"_s, 0, 0, u"MoveTo(RW, 5)\nLineTo(L, 5)"_s});
    }

    static void AddRow(TDataSet& table, const QVariantList& values) {
        table.Append();
        for (int i = 0; i < values.size(); ++i) table.Fields(i).SetValue(values[i]);
        table.Post();
    }

    // The rebate starts at (100, 100) and is 200 high.
    bool DrawSet(const QString& script, int width = 200, bool opposite = false) {
        // With an empty script the rows of Sets supply the commands. The result tells whether a
        // command was found, not whether anything was drawn.
        return SetDrawer.DeseneazaSetFeronerie(Canvas, 25.4, 100, 100, TDesenSetFeronerie::FaraCanatulDoi, 0, 1, width,
                                               200, 0, Sets, Articles, script, opposite, false);
    }

    TKSClientDataSet Articles, Sets;
    TDesenArtFeronerie ArticleDrawer;
    TDesenSetFeronerie SetDrawer{&ArticleDrawer};
};

TEST_F(ScripturiCatalog, SetPlacesArticlesInTheRebate) {
    // The origin is (100 + 20, 100 + 200 / 2). A size of -1 takes the article's own, here the
    // width of 10, while 60 replaces its height of 40.
    EXPECT_TRUE(DrawSet(u"Draw(BOX, 20, RH/2, -1, 60, )"_s));
    EXPECT_EQ(TakeInk(), (TBox{120, 200, 130, 260}));
    // With vd the box is turned, so its 40 run to the left from x = 120 and its 10 downwards.
    DrawSet(u"draw(BOX, 20, RH/2, -1, -1, vd)"_s);
    EXPECT_EQ(TakeInk(), (TBox{80, 200, 120, 210}));
    // From the opposite side the 20 count from the right edge: 300 - 20 = 280.
    DrawSet(u"Draw(BOX, 20, 0, -1, -1, )"_s, 200, true);
    EXPECT_EQ(TakeInk(), (TBox{270, 100, 280, 140}));

    DrawSet(u"Set(L, RW/2)"_s);
    DrawSet(u"Draw(LINE, 0, 0, 0, 0, )"_s); // the variable stays; MoveTo takes no expression for x
    EXPECT_EQ(TakeInk(), (TBox{100, 105, 199, 105}));
}

// The upper limit belongs to the range, so 250 finds the first row and 251 does not. Limits of 0
// do not restrict: the height is 200 and the row still applies. Its Draw counts although the
// article is unknown. The second row offers a comment, another name and a Draw short of arguments,
// and none of them counts.
TEST_F(ScripturiCatalog, RowsApplyToTheirRangeAndOnlyCommandsCount) {
    AddRow(Sets, {150, 250, 0, 0, u"Draw(UNKNOWN, 0, 0, 0, 0, )"_s});
    AddRow(Sets, {0, 0, 0, 0, u"// Draw(BOX, 0, 0, 5, 5, )\nDraw2(BOX, 0, 0, 5, 5, )\nDraw(BOX, 0)"_s});
    EXPECT_TRUE(DrawSet({}, 250));
    EXPECT_FALSE(DrawSet({}, 251));
    EXPECT_EQ(TakeInk(), Nothing);
}

} // namespace
