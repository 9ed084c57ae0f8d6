// The pixels that drawing code counts on, on small pictures; then texts, brushes, layers and the other targets.
#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "platform/base/Exception.h"

#include <QBuffer>
#include <QPainter>
#include <QPicture>
#include <QRegularExpression>
#include <future>
#include <gtest/gtest.h>

namespace {

// Draws small pictures through the canvas and compares single pixels, rows, extents and counts of
// black with values worked out by hand. Most tests hand a lambda to a helper that runs it on a
// white picture and returns the result, which the other helpers then measure. The tests go from
// lines and shapes to texts and brushes, then to layers, threads, recorded pages and saved files.
// Many run both with the plain and with the smoothed drawing type, since the two must agree on
// extents but not on edge pixels. One graphics object, made at first use, serves nearly all of
// them.
TKSGraphicsGlobal& G() {
    static TKSGraphicsGlobal g;
    return g;
}

QImage Alba(int latime, int inaltime) {
    // This format reads back with full alpha, so white is exactly 0xFFFFFFFF. A new QImage has
    // undefined pixels and must be filled.
    QImage i(latime, inaltime, QImage::Format_RGB32);
    i.fill(Qt::white);
    return i;
}

// What the drawing leaves on a white picture.
QImage Desenat(int latime, int inaltime, const std::function<void(TVCLCanvasEml&)>& deseneaza,
               TLibDrawType lib = ldtGdi) {
    QImage i = Alba(latime, inaltime);
    TVCLCanvasEml c(G(), i, 0, lib);
    deseneaza(c);
    // Ends the drawing; what is drawn on the canvas afterwards leaves no ink.
    c.WriteToCanvas();
    return i;
}

QRect Cerneala(const QImage& i) { // the extent of everything that is not white
    // Stays empty when the picture is all white, which the arc test uses to tell whether a spot
    // has ink.
    QRect r;
    for (int y = 0; y < i.height(); ++y)
        for (int x = 0; x < i.width(); ++x)
            if (i.pixel(x, y) != 0xFFFFFFFF) r |= QRect(x, y, 1, 1);
    return r;
}

// Counts pure black only, so the greys of smoothed edges do not add to it.
int Negri(const QImage& i) {
    int n = 0;
    for (int y = 0; y < i.height(); ++y)
        for (int x = 0; x < i.width(); ++x) n += i.pixel(x, y) == 0xFF000000;
    return n;
}

bool Negru(const QImage& i, int x, int y) { return i.pixel(x, y) == 0xFF000000; }

QString Rand(const QImage& i, int y) { // '#' black, '.' white, '+' others
    QString s;
    for (int x = 0; x < i.width(); ++x) s += Negru(i, x, y) ? u'#' : i.pixel(x, y) == 0xFFFFFFFF ? u'.' : u'+';
    return s;
}

} // namespace

TEST(CanvasLines, IncludeTheStartAndLeaveOutTheEndInEveryDirection) {
    // Inverting white gives black, so the same checks serve both pen modes. dy takes odd values
    // only, so no line has zero length.
    for (int mod : {pmCopy, pmNot})
        for (int dx = -9; dx <= 9; dx += 3)
            for (int dy = -9; dy <= 9; dy += 2) {
                QImage i = Desenat(21, 21, [&](TVCLCanvasEml& c) {
                    c.FKSPen.SetMode(TPenMode(mod));
                    c.Line(10, 10, 10 + dx, 10 + dy);
                });
                EXPECT_TRUE(Negru(i, 10, 10)) << dx << " " << dy;
                EXPECT_FALSE(Negru(i, 10 + dx, 10 + dy)) << dx << " " << dy;
                // One pixel for each step along the longer axis: dx 9 and dy -5 give 9 pixels,
                // with the end left out.
                EXPECT_EQ(Negri(i), std::max(std::abs(dx), std::abs(dy)));
            }
}

TEST(CanvasLines, AnInvertingPathInvertsNoPixelTwice) {
    QImage i = Desenat(14, 10, [](TVCLCanvasEml& c) {
        c.FKSPen.SetMode(pmNot);
        c.MoveTo(2, 2);
        c.LineTo(10, 2);
        c.LineTo(10, 8);
    });
    // The first segment inks x from 2 to 9 and the second starts at the corner, x 10. A corner
    // inverted by both would be white again. The total is 8 + 6 = 14.
    EXPECT_EQ(Rand(i, 2), "..#########...");
    EXPECT_TRUE(Negru(i, 10, 7));
    EXPECT_EQ(Negri(i), 14);
}

TEST(CanvasLines, RoundCoordinatesHalvesToEvenUnlessSmoothed) {
    auto deseneaza = [](TVCLCanvasEml& c) { c.Line(2.5, 4.5, 9.5, 4.5); };
    // 2.5 becomes 2, 4.5 becomes 4 and 9.5 becomes 10. With the end left out, that inks x from 2
    // to 9 in row 4.
    EXPECT_EQ(Cerneala(Desenat(14, 10, deseneaza)), QRect(2, 4, 8, 1));
    EXPECT_EQ(Cerneala(Desenat(14, 10, deseneaza, ldtImage32)).height(), 2) << "between two rows";
}

TEST(CanvasLines, DashesGrowWithTheResolution) {
    auto primele = [](int DPI, int grosime, bool ingrosata) { // lengths of the first dash and gap
        QImage i = Alba(400, 40);
        TVCLCanvasEml c(G(), i, DPI);
        c.FKSPen.SetStyle(psDot);
        c.FKSPen.SetWidth(grosime);
        c.MoveTo(0, 20);
        ingrosata ? c.LinieIngrosata(400, 20) : c.LineTo(400, 20);
        // Starts at the first black pixel, so the index of the first white one is the length of
        // the dash.
        QString s = Rand(i, 20).mid(Rand(i, 20).indexOf(u'#'));
        return std::pair(s.indexOf(u'.'), s.indexOf(u'#', s.indexOf(u'.')) - s.indexOf(u'.'));
    };
    EXPECT_EQ(primele(96, 1, false), std::pair(3LL, 3LL));
    EXPECT_EQ(primele(96, 1, true), std::pair(3LL, 3LL));
    for (int grosime : {1, 7}) { // 600 dpi: 0.8 mm are 18.75 pixels
        // 3 pixels at 96 dpi times 600 / 96 make 18.75. The tolerance is there because the ink
        // ends on whole pixels. The thickness must not change the pattern.
        EXPECT_NEAR(primele(600, grosime, false).first, 18.75, 1) << grosime;
        EXPECT_NEAR(primele(600, grosime, false).second, 18.75, 1) << grosime;
        // This way of drawing has longer dashes on paper: 5 times 600 / 96 is 31.25.
        EXPECT_NEAR(primele(600, grosime, true).first, 31.25, 1) << grosime;
    }
}

TEST(CanvasLines, FarBeyondThePictureStillCrossItWhereTheyShould) {
    QImage i = Desenat(20, 20, [](TVCLCanvasEml& c) {
        c.Line(-900000, -900000, 900000, 900000);
        c.Line(-900000, 5, 900000, 5);
        c.Line(2, 2, 1e7, 2);
        c.Line(NAN, 2, 10, 2);
        c.MoveTo(INFINITY, 0);
        c.LineTo(5, 9);
        c.Rectangle(INT_MIN, 3, INT_MAX, 9);
        c.TextOut(INT_MIN, INT_MAX, u"x"_s);
    });
    // The diagonal and row 5 ink 20 pixels each and share (5, 5), which makes 39. The other calls,
    // with coordinates that are too far, infinite or not a number, must therefore add nothing.
    EXPECT_EQ(Negri(i), 39);
    EXPECT_TRUE(Negru(i, 7, 7) && Negru(i, 0, 5));

    for (int lib : {ldtGdi, ldtImage32})
        for (int grosime : {1, 3}) {
            i = Desenat(
                20, 20,
                [&](TVCLCanvasEml& c) {
                    c.FKSPen.SetWidth(grosime);
                    c.FKSBrush.SetColor(clRed);
                    c.Polygon({{-900000, -900000}, {900000, -900000}, {900000, 900000}});
                },
                TLibDrawType(lib));
            // The triangle covers the half above the diagonal: (15, 5) lies inside and (5, 15)
            // outside. On the diagonal itself a smoothed outline is dark but not always black,
            // hence the limit of 128.
            EXPECT_EQ(i.pixel(15, 5), 0xFFFF0000);
            EXPECT_EQ(i.pixel(5, 15), 0xFFFFFFFF);
            EXPECT_LT(qRed(i.pixel(10, 10)), 128);
        }
}

TEST(CanvasShapes, BoxesLeaveOutTheirRightAndBottomEdge) {
    for (int lib : {ldtGdi, ldtImage32})
        for (int stil : {psSolid, psClear})
            for (int forma = 0; forma < 3; ++forma) {
                QImage i = Desenat(
                    16, 12,
                    [&](TVCLCanvasEml& c) {
                        c.FKSPen.SetStyle(TPenStyle(stil));
                        c.FKSBrush.SetColor(clRed);
                        if (forma == 0) c.Rectangle(2, 2, 10, 7);
                        if (forma == 1) c.Rectangle(10, 7, 2, 2);
                        if (forma == 2) c.Ellipse(2, 2, 10, 7);
                    },
                    TLibDrawType(lib));
                // From 2 to 10 and from 2 to 7 leave 8 by 5 pixels, also with the corners swapped.
                // Without a pen the fill must reach just as far.
                EXPECT_EQ(Cerneala(i), QRect(2, 2, 8, 5)) << lib << " " << stil << " " << forma;
                EXPECT_EQ(i.pixel(5, 4), 0xFFFF0000);
            }
    EXPECT_EQ(Negri(Desenat(9, 9, [](TVCLCanvasEml& c) { c.Rectangle(3, 3, 4, 4); })), 1);
    // Equal left and right edges leave no column, so nothing is drawn.
    EXPECT_EQ(Negri(Desenat(9, 9, [](TVCLCanvasEml& c) { c.Rectangle(3, 3, 3, 8); })), 0);
    // Unlike a box, a circle has ink on both sides at its full radius: 5 to 25 is 21 pixels.
    EXPECT_EQ(Cerneala(Desenat(30, 30, [](TVCLCanvasEml& c) { c.Circle(15, 15, 10); })), QRect(5, 5, 21, 21));
}

TEST(CanvasShapes, PolygonsIncludeAllCornersAndHaveNoGapToTheirOutline) {
    QList<QPoint> forme[] = {
        {{2, 3}, {40, 10}, {25, 45}}, {{45, 2}, {3, 20}, {30, 44}, {44, 40}}, {{2, 2}, {45, 5}, {4, 45}}};
    for (auto& forma : forme) {
        QImage i = Desenat(50, 50, [&](TVCLCanvasEml& c) {
            c.FKSBrush.SetColor(clRed);
            c.Polygon(forma);
        });
        for (QPoint p : forma) EXPECT_TRUE(Negru(i, p.x(), p.y())) << p.x() << " " << p.y();
        // The shapes are convex, so the ink of a row is one unbroken run. White between two inked
        // pixels would be a gap between fill and outline.
        for (int y = 0; y < 50; ++y) EXPECT_FALSE(Rand(i, y).contains(QRegularExpression(u"[+#]\\.+[+#]"_s))) << y;
    }
    QImage i = Desenat(14, 10, [](TVCLCanvasEml& c) {
        c.PolygonF({{2, 2}, {NAN, 4}, {10, 2}, {2e6, 9}, {10, 7}, {2, 7}});
    });
    // Without the two bad points a rectangle from (2, 2) to (10, 7) remains. Polygons include
    // their far corners, so it is 9 by 6.
    EXPECT_EQ(Cerneala(i), QRect(2, 2, 9, 6)) << "points that cannot be drawn are left out";
}

TEST(CanvasShapes, InvertingInvertsEveryPixelOfAShapeOnce) {
    auto forma = [](TVCLCanvasEml& c) {
        c.FKSBrush.SetColor(clBlack);
        c.Polygon({{5, 3}, {40, 10}, {25, 45}, {8, 30}});
    };
    auto inversata = [&](TVCLCanvasEml& c) {
        c.FKSPen.SetMode(pmNot);
        forma(c);
    };
    // Inverted white is black, so the result must equal the shape drawn normally in black. A pixel
    // inverted by both fill and outline would stay white and show the overlap.
    EXPECT_EQ(Desenat(50, 50, inversata), Desenat(50, 50, forma));
    EXPECT_EQ(Desenat(50, 50, inversata, ldtImage32), Desenat(50, 50, forma)) << "never smoothed";
    // The second pass undoes the first completely.
    EXPECT_EQ(Negri(Desenat(50, 50, [&](TVCLCanvasEml& c) { inversata(c), inversata(c); })), 0);

    QImage dungi = Desenat(50, 20, [](TVCLCanvasEml& c) {
        c.FKSPen.SetMode(pmNot);
        c.FKSBrush.SetStyle(bsVertical);
        c.Rectangle(3, 3, 47, 18);
    });
    // The outline stands at 3 and 46, the stripes at 8, 16, 24, 32 and 40. They are multiples of 8
    // from the canvas edge, not from the rectangle's.
    EXPECT_EQ(Rand(dungi, 10), "...#....#.......#.......#.......#.......#.....#...") << "stripes, not a filled area";
}

TEST(CanvasShapes, HatchesCountFromTheCanvasOriginAndScale) {
    auto dungi = [](TBrushStyle stil, int DPI) {
        QImage i = Alba(120, 120);
        TVCLCanvasEml c(G(), i, DPI);
        c.FKSPen.SetStyle(psClear);
        c.FKSBrush.SetColor(clBlack);
        c.FKSBrush.SetStyle(stil);
        c.Rectangle(4, 4, 116, 116);
        return i;
    };
    EXPECT_TRUE(Negru(dungi(bsHorizontal, 96), 50, 8) && Negru(dungi(bsVertical, 96), 8, 50));
    // The rectangle covers 4 to 115, which is 112 pixels wide and holds the 14 rows 8, 16 and so
    // on to 112.
    EXPECT_EQ(Negri(dungi(bsHorizontal, 96)), 14 * 112);
    // The spacing grows to 8 times 600 / 96, or 50 pixels, and each line is three pixels thick.
    EXPECT_EQ(Negri(dungi(bsHorizontal, 600)), 2 * 3 * 112) << "at 50 and 100, thick enough for paper";
    // The two directions differ in what stays constant along a line: x - y is 8 here, and x + y is
    // 32 in the next check.
    EXPECT_TRUE(Negru(dungi(bsFDiagonal, 96), 20, 12) && Negru(dungi(bsFDiagonal, 96), 21, 13)) << "downwards";
    EXPECT_TRUE(Negru(dungi(bsBDiagonal, 96), 20, 12) && Negru(dungi(bsBDiagonal, 96), 21, 11)) << "upwards";
}

TEST(CanvasShapes, ArcsRunCounterClockwiseBetweenTheirRays) {
    // The points only give directions from the centre (24, 24), so (9, 9) need not lie on the
    // curve. Equal start and end directions mean the whole ellipse.
    struct {
        QPoint start, end;
        QString sferturi; // ink at upper right, upper left, lower left, lower right
    } cazuri[] = {{{44, 24}, {24, 4}, u"#..."_s},
                  {{24, 4}, {44, 24}, u".###"_s},
                  {{4, 24}, {44, 24}, u"..##"_s},
                  {{9, 9}, {9, 9}, u"####"_s}};
    for (int lib : {ldtGdi, ldtImage32})
        for (auto& [start, end, sferturi] : cazuri) {
            QImage i = Desenat(
                50, 50,
                [&](TVCLCanvasEml& c) {
                    c.Arc(4, 4, 45, 45, start.x(), start.y(), end.x(), end.y(), {24, 24}, 20);
                },
                TLibDrawType(lib));
            QString cerneala;
            // Each spot is about 19.8 pixels from the centre of an arc with radius 20. Looking at
            // 3 by 3 pixels allows for rounding.
            for (QPoint p : {QPoint(38, 10), {10, 10}, {10, 38}, {38, 38}})
                cerneala += Cerneala(i.copy(p.x() - 1, p.y() - 1, 3, 3)).isEmpty() ? u'.' : u'#';
            EXPECT_EQ(cerneala, sferturi) << lib;
            EXPECT_TRUE(QRect(3, 3, 43, 43).contains(Cerneala(i)));
        }
    QImage i = Desenat(50, 50, [](TVCLCanvasEml& c) {
        c.FKSBrush.SetColor(clRed);
        c.Chord(4, 4, 45, 45, 44, 24, 4, 24);
    });
    // Counter-clockwise from the right to the left runs over the top. The closing line lies in row
    // 24, so rows 4 to 24 make 21.
    EXPECT_EQ(Cerneala(i), QRect(4, 4, 41, 21)) << "the upper half";
    EXPECT_EQ(i.pixel(24, 15), 0xFFFF0000);
    EXPECT_TRUE(Negru(i, 24, 24));
}

TEST(CanvasTexts, InterruptLinesOnlyWithASolidBrush) {
    for (int stil : {bsSolid, bsClear}) {
        int latime = 0;
        QImage i = Desenat(80, 30, [&](TVCLCanvasEml& c) {
            c.FKSBrush.SetStyle(TBrushStyle(stil));
            c.FKSPen.SetMode(pmNot); // plays no part
            c.Line(0, 16, 80, 16);
            // Spaces have no ink of their own, so only the background of the text can remove part
            // of the line.
            c.TextOut(20, 8, u"   "_s);
            latime = c.TextWidth(u"   "_s);
        });
        EXPECT_EQ(Negri(i), stil == bsSolid ? 80 - latime : 80);
    }
}

TEST(CanvasTexts, StandWhereTheirBoxSays) {
    int latime = 0, inaltime = 0;
    auto cerneala = [&](const std::function<void(TVCLCanvasEml&)>& scrie) {
        return Cerneala(Desenat(100, 100, [&](TVCLCanvasEml& c) {
            // Measures "123" on the same canvas before each drawing, so the boxes expected below
            // fit the font that was used.
            latime = c.TextWidth(u"123"_s), inaltime = c.TextHeight(u"123"_s);
            scrie(c);
        }));
    };
    QRect r = cerneala([](TVCLCanvasEml& c) { c.TextOut(40, 40, u"123"_s); });
    EXPECT_TRUE(QRect(40, 40, latime, inaltime).contains(r));
    EXPECT_GT(r.width(), latime / 2);
    r = cerneala([](TVCLCanvasEml& c) {
        c.SetTextAlign(taRight);
        c.TextOut(90, 40, u"1\n3"_s);
    });
    // x is the right edge here. The box is one line high, so the line break must not start a
    // second line.
    EXPECT_TRUE(QRect(90 - latime, 40, latime, inaltime).contains(r));
    r = cerneala([](TVCLCanvasEml& c) { c.AfiseazaTextRotit90(5, 95, u"123"_s); });
    // A turned text swaps width and height. It starts at the given point and runs upwards from y
    // 95.
    EXPECT_TRUE(QRect(5, 95 - latime, inaltime, latime).contains(r));
    r = cerneala([](TVCLCanvasEml& c) { c.AfiseazaTextRotit90(50, 50, u"123"_s, true); });
    EXPECT_LE(std::abs(r.center().x() - 50) + std::abs(r.center().y() - 50), 3);
    // The text starts outside the box at (36, 36), so that ink beyond the box would show a missing
    // clip.
    r = cerneala([](TVCLCanvasEml& c) { c.CanvasTextRect({40, 40, 9, 9}, 36, 36, u"888"_s); });
    EXPECT_TRUE(QRect(40, 40, 9, 9).contains(r) && !r.isEmpty());

    QImage unu = Desenat(40, 40, [](TVCLCanvasEml& c) { // turned, the tops of the digits look to the left
        c.FKSFont.SetSize(20);
        c.AfiseazaTextRotit90(2, 38, u"7"_s);
    });
    QRect sapte = Cerneala(unu);
    int stanga = 0, dreapta = 0;
    for (int y = 0; y < 40; ++y) {
        // Counts the ink in a column just inside each edge. The long bar is at the left only if
        // the text was turned the right way.
        stanga += unu.pixel(sapte.left() + 1, y) != 0xFFFFFFFF;
        dreapta += unu.pixel(sapte.right() - 1, y) != 0xFFFFFFFF;
    }
    EXPECT_GT(stanga, 2 * dreapta) << "the bar of the 7";
}

TEST(CanvasTexts, MeasuresGrowWithTheTargetsOwnResolution) {
    QImage pagina(100, 100, QImage::Format_RGB32);
    pagina.setDotsPerMeterX(qRound(600 / 0.0254));
    pagina.setDotsPerMeterY(qRound(600 / 0.0254));
    QPainter p(&pagina);
    // A screen canvas, one on a page of 600 dpi, and one that has 600 dpi for its coordinates but
    // no such device behind it.
    TVCLCanvasEml ecran(G()), hartie(G(), p), fin(G(), 600);
    EXPECT_EQ(hartie.FCanvasDPI, 600);
    for (TVCLCanvasEml* c : {&ecran, &hartie, &fin}) c->FKSFont.SetSize(9);
    EXPECT_NEAR(hartie.TextWidth(u"1234.5"_s) * 96.0 / 600, ecran.TextWidth(u"1234.5"_s), 1);
    EXPECT_EQ(fin.TextWidth(u"1234.5"_s), ecran.TextWidth(u"1234.5"_s)) << "fonts keep the device's resolution";
    // Setting the resolution explicitly makes the fonts follow it too, unlike the value given to
    // the constructor.
    fin.SetCanvasDPI(600);
    EXPECT_EQ(fin.TextWidth(u"1234.5"_s), hartie.TextWidth(u"1234.5"_s));

    ecran.FFontScale = hartie.FFontScale = 0.5;
    EXPECT_EQ(ecran.FontSizeMul(9), 4.5);
    // The scale halves the size on the screen canvas but leaves that of the page alone.
    EXPECT_EQ(hartie.FontSizeMul(9), 9);
}

TEST(CanvasBrushes, PicturesTileFromTheOriginUntilColourOrStyleIsSet) {
    QImage model(4, 4, QImage::Format_RGB32);
    model.fill(Qt::green);
    // One blue pixel in a green tile shows the phase of the pattern: with no offset, blue falls
    // where x and y are both multiples of 4.
    model.setPixel(0, 0, 0xFF0000FF);
    QImage i = Desenat(60, 20, [&](TVCLCanvasEml& c) {
        c.FKSPen.SetStyle(psClear);
        c.FKSBrush.SetStyle(bsClear);
        c.SetBrushBitmap(model, u"lemn"_s);
        // Setting a picture turns the clear brush into a solid one; otherwise the boxes would stay
        // empty.
        EXPECT_EQ(c.FKSBrush.Style(), bsSolid);
        EXPECT_EQ(c.FLastBrushBitmapName, "lemn");
        c.Rectangle(3, 3, 10, 10);
        c.SetBrushImage32Offset(1, 1);
        c.Rectangle(20, 3, 30, 10);
        c.FKSBrush.SetColor(clRed);
        c.Rectangle(30, 3, 40, 10);
        c.SetLastBrushBitmap();
        c.Rectangle(40, 3, 50, 10);
        c.ResetBrushBitmap();
        c.Rectangle(50, 3, 60, 10);
        EXPECT_EQ(c.LastBrushImageWidth(), 4);
    });
    // The box begins at 3, so blue at (4, 4) shows that tiles count from the canvas origin and not
    // from the box.
    EXPECT_EQ(i.pixel(4, 4), 0xFF0000FF);
    EXPECT_EQ(i.pixel(25, 5), 0xFF0000FF) << "moved by one";
    EXPECT_EQ(i.pixel(32, 4), 0xFFFF0000);
    EXPECT_EQ(i.pixel(44, 4), 0xFF0000FF) << "the last one again, from the origin";
    // Dropping the picture brings back the red set before it, while the width of the last picture
    // can still be asked.
    EXPECT_EQ(i.pixel(52, 4), 0xFFFF0000);
}

TEST(CanvasBrushes, AlphaCountsOnlyForSmoothedDrawings) {
    auto centru = [](TLibDrawType lib) {
        return Desenat(
                   9, 9,
                   [](TVCLCanvasEml& c) {
                       c.FKSBrush.SetColor(clBlack);
                       c.FKSBrush.SetAlpha(51);
                       c.Rectangle(0, 0, 9, 9);
                   },
                   lib)
            .pixel(4, 4);
    };
    EXPECT_EQ(centru(ldtGdi), 0xFF000000);
    // Alpha 51 of 255 is one fifth, so black over white leaves 255 * 0.8 = 204. The plain type
    // ignores the alpha.
    EXPECT_EQ(qRed(centru(ldtImage32)), 204);
}

TEST(Canvas, ALayerLeavesTheCanvasBelowAsItWas) {
    QImage i = Alba(30, 30);
    QPainter p(&i);
    p.setPen(Qt::blue);
    // Adding black to white would leave white, so the canvas must set its own mode to draw, and
    // must give back this mode and the blue pen at the end.
    p.setCompositionMode(QPainter::CompositionMode_Plus);
    TVCLCanvasEml jos(G(), p);
    // The line begun here is finished only after the layer is gone, which shows that the layer's
    // colour, mode and position do not leak down.
    jos.MoveTo(2, 10);
    {
        TVCLCanvasEml strat(jos);
        strat.FKSPen.SetColor(clRed);
        strat.FKSPen.SetMode(pmNot);
        strat.Line(2, 20, 12, 20);
        strat.FKSPen.SetMode(pmCopy);
        strat.Line(2, 25, 12, 25);
        strat.WriteToCanvas();
    }
    jos.LineTo(12, 10);
    jos.WriteToCanvas();
    // A second call must do no harm.
    jos.WriteToCanvas();
    jos.Line(0, 0, 30, 0);
    EXPECT_EQ(Rand(i, 10).count(u'#'), 10) << "its own colour and position";
    EXPECT_EQ(i.pixel(5, 25), 0xFFFF0000);
    EXPECT_EQ(Rand(i, 0).count(u'#'), 0) << "the drawing has ended";
    EXPECT_FALSE(jos.PoateDesena());
    EXPECT_EQ(p.pen().color(), Qt::blue);
    EXPECT_EQ(p.compositionMode(), QPainter::CompositionMode_Plus);
}

TEST(Canvas, DrawsTheSameInEveryThread) {
    auto deseneaza = [] {
        // Each run has its own graphics object, so the threads share none.
        TKSGraphicsGlobal g;
        QImage i = Alba(200, 100);
        TVCLCanvasEml c(g, i);
        for (int n = 0; n < 50; ++n) {
            c.FKSFont.SetSize(8 + n % 5);
            c.TextOut(n, n, u"Fereastr\u0103 %1"_s.arg(n));
            c.AfiseazaTextRotit90(100 + n, 90, QString::number(n));
        }
        c.WriteToCanvas();
        return i;
    };
    std::vector<std::future<QImage>> imagini;
    // The async policy forces real threads; without it the work might run only when the result is
    // asked for.
    for (int n = 0; n < 4; ++n) imagini.push_back(std::async(std::launch::async, deseneaza));
    QImage aici = deseneaza();
    for (auto& i : imagini) EXPECT_EQ(i.get(), aici);
}

TEST(Canvas, TargetsThatCannotInvertDrawTheirOwnColours) {
    QPicture pagina;
    {
        // The inner block ends the canvas first and then the painter, which completes the
        // recording before it is played back.
        QPainter p(&pagina);
        TVCLCanvasEml c(G(), p);
        c.FKSPen.SetMode(pmNot);
        c.FKSBrush.SetColor(clRed);
        c.Rectangle(2, 2, 20, 20);
    }
    QImage i = Alba(30, 30);
    QPainter(&i).drawPicture(0, 0, pagina);
    // A recorded page has no pixels to invert, so the fill comes out red and the outline black.
    EXPECT_EQ(i.pixel(10, 10), 0xFFFF0000);
    EXPECT_TRUE(Negru(i, 2, 10));
}

TEST(Canvas, ItsOwnPictureIsSavedByExtension) {
    TVCLCanvasEml c(G(), QSize(20, 10));
    EXPECT_EQ(c.FLibDrawType, ldtImage32);
    c.ClearBackground(clYellow);
    EXPECT_EQ(c.BackgroundColor(), clYellow);
    QBuffer b;
    b.open(QIODevice::ReadWrite);
    // The extension may have a dot and capitals.
    c.SaveToStream(b, u".PNG"_s);
    QImage i = QImage::fromData(b.data(), "PNG");
    EXPECT_EQ(i.size(), QSize(20, 10));
    EXPECT_EQ(i.pixel(19, 9), 0xFFFFFF00);
    // A canvas with its own picture cannot write a DXF drawing, and one without a picture has
    // nothing to save.
    EXPECT_THROW(c.SaveToStream(b, u"dxf"_s), Exception);
    EXPECT_THROW(TVCLCanvasEml(G()).SaveToStream(b, u"png"_s), Exception);
}

TEST(Canvas, ShrunkPicturesKeepTheMeanOfAllTheirPixels) {
    QImage sah(400, 400, QImage::Format_RGB32); // black and white columns
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 400; ++x) sah.setPixel(x, y, x % 2 ? 0xFFFFFFFF : 0xFF000000);
    QImage i = Desenat(40, 40, [&](TVCLCanvasEml& c) { c.StretchDraw({0, 0, 20, 20}, sah); });
    // Each target pixel stands for 20 by 20 source pixels, half black and half white. Taking just
    // one of them would give 0 or 255 instead of about 127.
    EXPECT_NEAR(qRed(i.pixel(10, 10)), 127, 3);
    EXPECT_EQ(Cerneala(i), QRect(0, 0, 20, 20));
}
