// DXF drawings: placing, limits, reading files as other programs write them and damaged ones, writing, drawing.
#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/geometry/Geometrie.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gmock/gmock.h>

namespace {

// Group codes and values, one pair after the other, separated by blanks; "_" stands for a blank inside a value.
QByteArray Pairs(const QByteArray& text) {
    // The order of the steps matters: blanks become line ends first, and only then do underscores
    // become blanks, so "1 Sash_profile" gives the two lines "1" and "Sash profile". An empty text
    // stays empty, because a lone line end would shift all the pairs after it.
    return text.isEmpty() ? text : text.simplified().replace(' ', '\n').replace('_', ' ') + '\n';
}

QByteArray File(const QByteArray& entities, const QByteArray& before = {}) {
    return Pairs(before) + Pairs("0 SECTION 2 ENTITIES") + Pairs(entities) + Pairs("0 ENDSEC 0 EOF");
}

// The text is taken by value because QBuffer needs an array that it may change, and which must
// live as long as the buffer.
TNVDXF Read(QByteArray text, const QStringList& commands = {}) {
    TNVDXF drawing;
    QBuffer buffer(&text);
    buffer.open(QIODevice::ReadOnly);
    drawing.AddFromStream(buffer, commands);
    return drawing;
}

// Tiny remains of sines and cosines become 0, so that neither "-0" nor "6e-17" gets into the
// expected texts. Everything else is rounded to six significant digits.
std::string Number(double v) { return QString::number(std::abs(v) < 5e-7 ? 0 : v, 'g', 6).toStdString(); }

std::string Text(const TEntitateDXF& e) {
    // The names are looked up by the value of Tip, so their order must follow that of the
    // enumeration.
    static const char* const Names[] = {"line", "polyline", "arc", "circle", "area", "text"};
    std::string s = Names[e.Tip];
    auto add = [&s](std::initializer_list<double> values) {
        for (double v : values) s += " " + Number(v);
    };
    // Polylines and areas list their corners, with a bulge in brackets if there is one. Areas get
    // no " closed", as the word would tell nothing new about them.
    if (e.Tip == tedPolilinie || e.Tip == tedPlin) {
        for (auto& v : e.Varfuri) {
            add({v.X, v.Y});
            if (v.Bulge != 0) s += "(" + Number(v.Bulge) + ")";
        }
        if (e.Inchisa && e.Tip == tedPolilinie) s += " closed";
    } else {
        // The other kinds start with their point. A line adds its end, the rest their radius,
        // which for a text is its height; an arc adds two angles, a text one angle and its words.
        add({e.X1, e.Y1});
        if (e.Tip == tedLinie)
            add({e.X2, e.Y2});
        else
            add({e.Raza});
        if (e.Tip == tedArc) add({e.Unghi1, e.Unghi2});
        if (e.Tip == tedText) s += " " + Number(e.Unghi1) + " " + e.Text.toStdString();
    }
    // Colours have blue in the highest byte, so red prints as "#ff" and cyan as "#ffff00". Black
    // is left out.
    if (e.Culoare != clBlack) s += " #" + QString::number(e.Culoare, 16).toStdString();
    return s;
}

std::string Text(const TNVDXF& d) {
    std::string s;
    for (int i = 0; i < d.Count(); ++i) s += (i ? "; " : "") + Text(d.GetEntity(i));
    return s;
}

// Y grows upwards, so Top is the larger of the two values.
std::string Limits(const TNVDXF& d) {
    TRectDXF l = d.GetLimits();
    return Number(l.Left) + " " + Number(l.Top) + " " + Number(l.Right) + " " + Number(l.Bottom);
}

} // namespace

TEST(NVDXF, ReadsTheEntitiesOfTheFormat) {
    struct TCase {
        const char *Entities, *Expected;
    };
    // Group 230 with -1 mirrors X: the arc at 10 from 0 to 90 degrees moves to -10 and runs from
    // 180 - 90 = 90 to 180, and a bulge changes its sign. A line ignores the group. The last two
    // corners of a SOLID are swapped to go round the outline, and equal ones give a triangle. An
    // entity with a broken or missing number is dropped alone, while a colour number that is far
    // too large only makes it black.
    const TCase cases[] = {
        {"0 LINE 8 0 10 1 20 2 30 0 11 3 21 4.5", "line 1 2 3 4.5"},
        {"0 LINE 10 1 20 2 11 3 21 4 230 -1 0 CIRCLE 10 1 20 2 40 5 230 -1", "line 1 2 3 4; circle -1 2 5"},
        {"0 ARC 10 10 20 0 40 5 50 0 51 90 0 ARC 10 10 20 0 40 5 50 0 51 90 230 -1",
         "arc 10 0 5 0 90; arc -10 0 5 90 180"},
        {"0 LWPOLYLINE 90 3 70 1 10 0 20 0 42 1 10 10 20 0 10 10 20 5", "polyline 0 0(1) 10 0 10 5 closed"},
        {"0 POLYLINE 66 1 70 0 230 -1 0 VERTEX 10 1 20 2 42 0.5 0 VERTEX 70 16 10 9 20 9 0 VERTEX 10 3 20 4 0 SEQEND",
         "polyline -1 2(-0.5) -3 4"},
        {"0 SOLID 10 0 20 0 11 1 21 0 12 0 22 1 13 1 23 1", "area 0 0 1 0 1 1 0 1"},
        {"0 SOLID 10 0 20 0 11 1 21 0 12 0 22 1 13 0 23 1", "area 0 0 1 0 0 1"},
        {"0 TEXT 10 1 20 2 40 3 50 90 1 Sash_profile", "text 1 2 3 90 Sash profile"},
        {"0 SPLINE 71 1 40 0 40 0 40 1 40 1 10 0 20 0 10 8 20 4",
         "polyline 0 0 1 0.5 2 1 3 1.5 4 2 5 2.5 6 3 7 3.5 8 4"},
        {"0 HATCH 10 1 20 2 0 LINE 10 1 20 2 11 3 21 4 60 1", ""},
        {"0 LINE 10 1 20 x 11 3 21 4 0 CIRCLE 10 1 20 2 0 LINE 62 1 10 0 20 0 11 1 21 1", "line 0 0 1 1 #ff"},
        {"0 LINE 62 8530717959 10 0 20 0 11 1 21 1 0 LINE 62 4 10 0 20 0 11 1 21 1",
         "line 0 0 1 1; line 0 0 1 1 #ffff00"},
    };
    for (const TCase& c : cases) EXPECT_EQ(Text(Read(File(c.Entities))), c.Expected) << c.Entities;

    // Curves that become polylines keep their extent; the ellipse's end points are exact.
    TNVDXF half = Read(File("0 ELLIPSE 10 0 20 0 11 10 21 0 40 0.5 41 0 42 3.14159265358979"));
    // Half a turn in 36 steps of 5 degrees has 37 points.
    EXPECT_EQ(half.GetEntity(0).Varfuri.size(), 37u);
    EXPECT_EQ(Limits(half), "-10 5 10 0");
    EXPECT_EQ(Limits(Read(File("0 ARC 10 0 20 0 40 10 50 0 51 359.99999427"))), "-10 10 10 -10");
    // These ends lie just below and just above a whole turn. Neither may shrink to a tiny arc when
    // the angles are brought into range.
    for (const char* wholeTurn : {"6.28318530", "6.28318531435918"})
        EXPECT_EQ(Limits(Read(File(QByteArray("0 ELLIPSE 10 0 20 0 11 0 21 10 40 0.5 41 0 42 ") + wholeTurn))),
                  "-5 10 5 -10");
    // A quarter circle as a rational spline: every point at the radius.
    TNVDXF quarter = Read(File("0 SPLINE 71 2 40 0 40 0 40 0 40 1 40 1 40 1 41 1 41 0.7071067811865476 41 1 10 10 20 0 "
                               "10 10 20 10 10 0 20 10"));
    // The weight of the middle point makes the curve a true circle: its centre lies at 7.07, 7.07.
    // Without weights it would be 7.5, 7.5, at a distance of 10.6.
    for (auto& v : quarter.GetEntity(0).Varfuri) EXPECT_NEAR(std::hypot(v.X, v.Y), 10, 1e-9);

    // Line ends of any kind, blanks, comments; 8-bit texts, UTF-8 from AC1021 on.
    const QByteArray line = File("0 TEXT 10 1 20 2 40 3 1 x");
    for (const char* end : {"\r\n", "\r", " \n  "})
        EXPECT_EQ(Text(Read("999\ncomment\n" + QByteArray(line).replace('\n', end))), "text 1 2 3 0 x");
    EXPECT_EQ(Text(Read(QByteArray(line).replace("x", "\xBA"))), "text 1 2 3 0 ş");
    // The same letter takes two bytes in UTF-8, so reading it with the 8-bit table would give two
    // wrong characters.
    EXPECT_EQ(Text(Read(Pairs("0 SECTION 2 HEADER 9 $ACADVER 1 AC1021 0 ENDSEC") + QByteArray(line).replace("x", "ș"))),
              "text 1 2 3 0 ș");
}

TEST(NVDXF, PlacesBlocksAndObeysLayers) {
    // Names differ in case between definition and use, as in RED and Red or Gasket and GASKET, and
    // must still match. A negative colour switches a layer off, flag 1 freezes it. Gasket has its
    // base point at 1, 0 and the last block inserts itself.
    const char* before = "0 SECTION 2 TABLES 0 TABLE 2 LAYER 0 LAYER 2 RED 62 1 70 0 0 LAYER 2 Off 62 -3 70 0 0 LAYER "
                         "2 Frozen 62 3 70 1 0 ENDTAB 0 ENDSEC "
                         "0 SECTION 2 BLOCKS 0 BLOCK 2 Gasket 10 1 20 0 0 LINE 8 Red 10 1 20 0 11 3 21 1 0 ENDBLK "
                         "0 BLOCK 2 Bead 10 0 20 0 0 INSERT 2 GASKET 10 0 20 10 0 CIRCLE 10 0 20 0 40 2 0 ENDBLK "
                         "0 BLOCK 2 Itself 0 LINE 10 0 20 0 11 1 21 1 0 INSERT 2 Itself 10 5 20 5 0 ENDBLK 0 ENDSEC";
    struct TCase {
        const char *Entities, *Expected;
    };
    // The base point is subtracted first: the line from 1, 0 to 3, 1 becomes 0, 0 to 2, 1, is then
    // scaled and turned, and moves to 100, 0. A turn by 90 degrees makes 2, 1 into -1, 2 and so
    // ends at 99, 2. In Bead the outer scale of 2 also doubles the inner position, from 10 to 20.
    // A block inside itself is skipped, and colour 256 takes that of the layer.
    const TCase cases[] = {
        {"0 INSERT 2 Gasket 10 100 20 0 0 INSERT 2 Gasket 10 100 20 0 41 -1",
         "line 100 0 102 1 #ff; line 100 0 98 1 #ff"},
        {"0 INSERT 2 Gasket 10 100 20 0 50 90 0 INSERT 2 Gasket 10 100 20 0 230 -1",
         "line 100 0 99 2 #ff; line -100 0 -102 1 #ff"},
        {"0 INSERT 2 Bead 10 0 20 0 41 2 42 2", "line 0 20 4 22 #ff; circle 0 0 4"},
        {"0 INSERT 2 Itself 10 0 20 0 0 INSERT 2 Missing 10 0 20 0", "line 0 0 1 1"},
        {"0 LINE 8 Off 10 0 20 0 11 1 21 1 0 LINE 8 Frozen 10 0 20 0 11 1 21 1 0 LINE 8 Red 62 256 10 0 20 0 11 1 21 1",
         "line 0 0 1 1 #ff"},
    };
    for (const TCase& c : cases) EXPECT_EQ(Text(Read(File(c.Entities, before))), c.Expected) << c.Entities;
    // Stretched in one direction a circle is no circle any more.
    EXPECT_EQ(Limits(Read(File("0 INSERT 2 Bead 10 0 20 0 42 3", before))), "-2 33 2 -6");
}

TEST(NVDXF, TransformsByCommands) {
    struct TCase {
        const char* Entities;
        QStringList Commands;
        const char *Expected, *ExpectedLimits;
    };
    // Commands work in the order given: X takes the centre from 10 to -10 and T20,0 then to 10;
    // the other way round it would be -30. D swaps X and Y, so an angle a becomes 90 - a and the
    // ends change places: 350 to 10 becomes 80 to 100. A bulge of 1 is a half circle, below the
    // line when it runs to the right. A text counts in the limits with its point only.
    const TCase cases[] = {
        {"0 ARC 10 10 20 0 40 5 50 0 51 90", {u"X"_s, u"T20,0"_s}, "arc 10 0 5 90 180", "5 5 10 0"},
        {"0 LINE 10 1 20 2 11 3 21 4", {u"D"_s}, "line 2 1 4 3", "2 3 4 1"},
        {"0 ARC 10 10 20 0 40 5 50 350 51 10", {u"D"_s}, "arc 0 10 5 80 100", "-0.868241 15 0.868241 14.924"},
        {"0 LWPOLYLINE 70 0 10 0 20 0 42 1 10 10 20 0", {}, "polyline 0 0(1) 10 0", "0 0 10 -5"},
        {"0 LWPOLYLINE 70 0 10 0 20 0 42 1 10 10 20 0", {u"Y"_s}, "polyline 0 0(-1) 10 0", "0 5 10 0"},
        {"0 TEXT 10 1 20 2 40 3 1 a", {u"X"_s, u"T0,-1.5"_s}, "text -1 0.5 3 0 a", "-1 0.5 -1 0.5"},
    };
    for (const TCase& c : cases) {
        TNVDXF d = Read(File(c.Entities), c.Commands);
        EXPECT_EQ(Text(d), c.Expected);
        EXPECT_EQ(Limits(d), c.ExpectedLimits) << c.Expected;
    }
    EXPECT_EQ(Limits(TNVDXF()), "0 0 0 0");

    TNVDXF source = Read(File("0 LINE 10 1 20 2 11 3 21 4")), target = source;
    // A good command stands before each bad one, so the check must come before any change: after
    // the failure both drawings are still as they were.
    for (const char* bad : {"Q", "T1", "T1,a", "", "x"}) try {
            target.CutPasteEntities(source, {u"X"_s, bad});
            FAIL() << bad;
        } catch (const Exception& e) {
            EXPECT_EQ(e.Message(), u"Unknown TNVDXF.Add() transform command \"%1\""_s.arg(bad));
        }
    EXPECT_EQ(Text(source) + " / " + Text(target), "line 1 2 3 4 / line 1 2 3 4");
    // The entities move rather than being copied, which leaves the source empty. Only the ones
    // that arrive are mirrored.
    target.CutPasteEntities(source, {u"Y"_s});
    EXPECT_EQ(Text(source) + " / " + Text(target), " / line 1 2 3 4; line 1 -2 3 -4");
    target.MirrorCenterX();
    target.MirrorCenterY();
    target.Translate(10, 0);
    // The mirrors use the centre of the limits. X from 1 to 3 turns 1 into 3, and the shift makes
    // it 13; Y is centred on 0, so only its signs change.
    EXPECT_EQ(Text(target), "line 13 -2 11 -4; line 13 2 11 4");
    EXPECT_THROW(target.GetEntity(2), EArgumentOutOfRangeException);
}

TEST(NVDXF, SurvivesDamagedFilesAndLogsOneLineForEach) {
    QTemporaryDir folder;
    // The log is written into the temporary folder and has to be detached at the end, before that
    // folder is removed.
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(folder.path() + u"/"_s, "log"));
    const QByteArray good = File("0 LINE 10 1 20 2 11 3 21 4.25 0 POLYLINE 66 1 0 VERTEX 10 0 20 0 0 VERTEX 10 1 20 1 "
                                 "0 SEQEND 0 ARC 10 1 20 2 40 3 50 0 51 9");
    const std::string whole = Text(Read(good));
    // The file is cut at each possible byte, even in the middle of a number or a group code.
    for (int length = 0; length < good.size(); ++length) {
        const std::string part = Text(Read(good.left(length)));
        EXPECT_EQ(whole.substr(0, part.size()), part) << length; // only complete entities, unchanged
        // The first check alone would accept a line ending in 4.2, cut from 4.25, because it is
        // also a prefix. What is read must therefore end where an entity ends.
        EXPECT_TRUE(part.empty() || part == whole || whole[part.size()] == ';') << length;
    }
    EXPECT_EQ(Read("\x89PNG\r\n").Count(), 0);

    // Blocks of blocks that would come to 100^8 lines, and to as many empty blocks.
    for (const char* content : {"0 LINE 10 0 20 0 11 1 21 1 ", ""}) {
        QByteArray blocks = "0 SECTION 2 BLOCKS 0 BLOCK 2 B0 " + QByteArray(content) + "0 ENDBLK ";
        // Each block inserts the one before it 100 times, so B1 comes to 100 lines and B2 to
        // 10,000. With an empty B0 no entity is ever added, so a limit on entities alone would not
        // end the work.
        for (int i = 1; i < 8; ++i)
            blocks += "0 BLOCK 2 B" + QByteArray::number(i) + " " +
                      ("0 INSERT 10 0 20 0 2 B" + QByteArray::number(i - 1) + " ").repeated(100) + "0 ENDBLK ";
        EXPECT_LE(Read(File("0 INSERT 10 0 20 0 2 B7", blocks + "0 ENDSEC")).Count(), 500'000);
    }
    // The log must be found before Toc.dxf is created, since the first file of the folder is
    // taken. Emptying it removes the lines about the damaged drawings above, which would spoil the
    // count.
    QFile log(QDir(folder.path()).filePath(QDir(folder.path()).entryList(QDir::Files).value(0)));
    ASSERT_TRUE(log.open(QIODevice::ReadWrite));
    log.resize(0);

    QFile file(folder.filePath(u"Toc.dxf"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.write(File("0 LINE 10 1 20 x 11 3 21 4 0 LINE 10 1 20 y 11 3 21 4"));
    file.seek(0);
    TNVDXF().AddFromStream(file, {});
    const std::string lines = log.readAll().toStdString();
    // The line named is the one with the word LINE, the sixth of the file, not that of the bad
    // value. The second broken entity adds no line of its own.
    EXPECT_THAT(lines, ::testing::HasSubstr("Toc.dxf: line 6: LINE left out, its group 20 is \"x\""));
    EXPECT_EQ(std::count(lines.begin(), lines.end(), '\n'), 1);
    TNVLog::SetLogProgram(nullptr);
}

TEST(NVDXF, WritesWhatItReads) {
    TNVDXF d =
        Read(File("0 LINE 62 5 10 1.23456789 20 -2 11 3 21 4 0 ARC 10 10 20 0 40 5 50 0 51 90 0 CIRCLE 10 1 20 2 40 5 "
                  "0 TEXT 10 1 20 2 40 3 50 45 1 Lățime "
                  "0 LWPOLYLINE 70 1 10 0 20 0 42 -1 10 10 20 0 10 10 20 5 0 SOLID 10 0 20 0 11 1 21 0 12 0 22 1"));
    // One pane of glass adds five entities to the six read above.
    d.AddGlass4({0, 0}, {24, 0}, {24, 500}, {0, 500});
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    d.SaveToStream(buffer);
    TNVDXF again = Read(buffer.data());
    EXPECT_EQ(again.Count(), 6 + 5);
    EXPECT_EQ(Limits(again), Limits(d));
    std::string expected = Text(d);
    // This colour is not in the format's palette, so it is the one expected difference. All
    // numbers are compared after rounding to six digits.
    expected.replace(expected.find("#ffffaa"), 7, "#c0c0c0"); // the nearest colour that the format has
    EXPECT_EQ(Text(again), expected);
    QBuffer closed;
    // A buffer that was never opened must raise an error, or the drawing would be lost unnoticed.
    EXPECT_THROW(d.SaveToStream(closed), Exception);
}

TEST(NVDXF, TextsHaveTheirHeightAtEveryResolution) {
    TKSGraphicsGlobal g;
    for (const int dpi : {96, 288}) {
        QImage image(400, 400, QImage::Format_RGB32);
        image.fill(Qt::white);
        TVCLCanvasEml canvas(g, image, dpi);
        // The size follows from the resolution passed to Draw, 96, and must not change with that
        // of the canvas.
        Read(File("0 TEXT 10 0 20 0 40 25.4 50 0 1 H")).Draw(canvas, 20, 300, 1, 96); // capitals of 96 pixels
        // The pixels can be examined only after this call has brought the drawing to the image.
        canvas.WriteToCanvas();
        // The two rows close in on the letter from above and below. The bounds 0 and 399 keep the
        // search inside an image that stayed blank, and the height then comes out negative and
        // fails the test.
        int top = 0, bottom = 399;
        const auto empty = [&](int y) {
            for (int x = 0; x < image.width(); ++x)
                if (image.pixelColor(x, y).lightness() < 128) return false;
            return true;
        };
        while (top < 399 && empty(top)) ++top;
        while (bottom > 0 && empty(bottom)) --bottom;
        EXPECT_NEAR(bottom - top + 1, 96, 6) << dpi;
    }
}

TEST(NVDXF, DrawsWithTheOriginAtTheGivenPixel) {
    TKSGraphicsGlobal g;
    QImage image(60, 60, QImage::Format_RGB32);
    image.fill(Qt::white);
    TVCLCanvasEml canvas(g, image);
    // These colours occur in none of the entities in this role; Draw changes pen and brush for its
    // own use and must put them back.
    canvas.FKSPen.SetColor(clRed);
    canvas.FKSBrush.SetColor(clLime);
    // 25.4 mm are 96 pixels at scale 1; so 2.54 mm at scale 5 and 20 dpi are 10 pixels.
    Read(File("0 LINE 10 0 20 0 11 5.08 21 0 0 SOLID 62 5 10 -2.54 20 2.54 11 0 21 2.54 12 -2.54 22 5.08 13 0 23 5.08 "
              "0 ARC 62 1 10 0 20 0 40 5.08 50 270 51 0 0 LWPOLYLINE 62 3 70 0 10 0 20 2.54 42 -1 10 5.08 20 2.54"))
        .Draw(canvas, 20, 40, 5, 20);
    EXPECT_EQ(canvas.FKSPen.Color(), clRed);
    EXPECT_EQ(canvas.FKSBrush.Color(), clLime);
    canvas.WriteToCanvas();
    // The line runs from pixel 20, 40 to 40, 40.
    EXPECT_EQ(image.pixelColor(30, 40), Qt::black);
    // The area covers columns 10 to 20 and rows 20 to 30: Y grows upwards in the drawing, so 2.54
    // mm is row 40 - 10 = 30. The point checked next lies below it and stays white.
    EXPECT_EQ(image.pixelColor(15, 25), Qt::blue);
    EXPECT_EQ(image.pixelColor(15, 35), Qt::white);
    // The radius is 20 pixels, so the middle of the arc, at 315 degrees, is 14 to the right of and
    // 14 below the origin.
    EXPECT_NEAR(image.pixelColor(34, 54).green(), 0, 0) << "the quarter right below";
    // The ends are at 20, 30 and 40, 30, which gives a radius of 10 and a top at row 20.
    EXPECT_EQ(image.pixelColor(30, 20), Qt::green) << "a bulge of -1 from left to right runs over the top";
}
