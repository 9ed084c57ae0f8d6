// Helpers of the desktop windows.
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"
#include "tests/support/WindowEvents.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QImage>
#include <QPainter>
#include <gtest/gtest.h>

// Checks helpers on real widgets and on a painted image: choosing a combo box entry by text,
// giving the focus, ticking a box silently and drawing grid cells. Connected signals record what a
// handler would notice, and the drawing is judged by reading its pixels back. The drawing test
// changes the palette of the whole application and puts the usual one back at its end.
TEST(FunctiiGeneraleVCL, ComboBoxesSelectByText) {
    QComboBox combo;
    QList<int> chosen;
    int changed = 0;
    QObject::connect(&combo, &QComboBox::activated, &combo, [&](int i) { chosen += i; });
    SelecteazaInComboDupaText(combo, u"b"_s); // without items the handler runs too
    combo.addItems({u"A"_s, u"B"_s, u"b"_s});
    // Connected after the items are added, since the first item in an empty combo box already
    // changes the current index.
    QObject::connect(&combo, &QComboBox::currentIndexChanged, &combo, [&] { ++changed; });
    SelecteazaInComboDupaText(combo, u"b"_s);
    SelecteazaInComboDupaText(combo, u"x"_s);
    // The empty box reports -1. "b" stops at "B" in row 1, so case is ignored and the first match
    // wins, and the missing "x" falls back to row 0.
    EXPECT_EQ(chosen, QList<int>({-1, 1, 0}));

    EXPECT_TRUE(SelecteazaInKSComboDupaText(combo, u"B"_s, -1));
    EXPECT_EQ(combo.currentIndex(), 1);
    // A missing text with default -1 leaves nothing selected but stays readable as the
    // placeholder.
    EXPECT_FALSE(SelecteazaInComboSauImplicit(combo, u"gone"_s, -1));
    EXPECT_EQ(combo.currentIndex(), -1);
    EXPECT_EQ(combo.placeholderText(), "gone");
    // The same missing text with default 2 selects that row, answers true and empties the
    // placeholder.
    EXPECT_TRUE(SelecteazaInKSComboDupaText(combo, u"gone"_s, 2));
    EXPECT_EQ(combo.currentIndex(), 2);
    EXPECT_EQ(combo.placeholderText(), "");
    // Still the three entries from above: the later selections do not raise "activated", and none
    // of them raised "currentIndexChanged".
    EXPECT_EQ(chosen.size(), 3);
    EXPECT_EQ(changed, 0);
}

TEST(FunctiiGeneraleVCL, FocusGoesOnlyToWhatIsSeen) {
    QWidget window;
    QWidget page(&window);
    QCheckBox first(&window), second(&page);
    ShowActive(window);
    first.setFocus();
    // Hiding the page hides its child "second" as well, though that one was never hidden itself.
    page.hide();
    FocuseazaDacaVizibil(nullptr);
    FocuseazaDacaVizibil(&second);
    EXPECT_TRUE(first.hasFocus());
    page.show();
    // The page is visible again, so from here only the disabled state can keep the focus away.
    second.setEnabled(false);
    FocuseazaDacaVizibil(&second);
    EXPECT_TRUE(first.hasFocus());
    second.setEnabled(true);
    FocuseazaDacaVizibil(&second);
    EXPECT_TRUE(second.hasFocus());

    int clicks = 0;
    QObject::connect(&first, &QCheckBox::toggled, &first, [&clicks] { ++clicks; });
    SeteazaCheckFaraClick(first, true);
    EXPECT_TRUE(first.isChecked());
    EXPECT_EQ(clicks, 0);
}

TEST(FunctiiGeneraleVCL, GridCellsShowOneLineInTheirColours) {
    struct TDrawn {
        QColor Background;
        QRect Ink;
    };
    const QRect cell(10, 10, 100, 20);
    auto draw = [&cell](bool selected, TTextAlign align, const QString& text, TColor font = -1,
                        TColor background = -1) {
        QImage image(120, 40, QImage::Format_RGB32);
        image.fill(Qt::yellow);
        QPainter painter(&image);
        DeseneazaTextInCelulaGrid(painter, cell, selected, align, text, font, background);
        painter.end();
        // The background is sampled in the last column of the cell, x = 109, away from the short
        // texts.
        TDrawn d{image.pixelColor(109, 11), {}};
        EXPECT_EQ(image.pixelColor(50, 10), Qt::yellow); // a pixel free above and below
        EXPECT_EQ(image.pixelColor(50, 29), Qt::yellow);
        // Ink is the rectangle around all pixels that differ from the background inside the cell
        // or from yellow outside it, so text that leaves the cell is seen too.
        for (int y = 11; y < 29; ++y)
            for (int x = 0; x < 120; ++x)
                if (cell.contains(x, y) ? image.pixelColor(x, y) != d.Background : image.pixelColor(x, y) != Qt::yellow)
                    d.Ink |= QRect(x, y, 1, 1);
        return d;
    };
    const QApplication* app = qApp;
    const QPalette usual = app->palette();
    QPalette white = usual;
    white.setColor(QPalette::Base, Qt::white);
    // A fixed white base makes the expected colours independent of the desktop's theme.
    QApplication::setPalette(white);

    EXPECT_EQ(draw(false, taLeft, u"H"_s).Background, Qt::white);
    EXPECT_EQ(draw(true, taLeft, u"H"_s).Background, QColor(185, 209, 234));
    // With a font colour but no background the yellow fill shows through, even in a selected cell.
    EXPECT_EQ(draw(true, taLeft, u"H"_s, clRed).Background, Qt::yellow);
    EXPECT_EQ(draw(true, taLeft, u"H"_s, clRed, clLime).Background, Qt::green);
    // The cell covers x from 10 to 109: left text starts about 3 pixels in, and centred text lies
    // around 10 + 100 / 2 = 60.
    EXPECT_NEAR(draw(false, taLeft, u"H"_s).Ink.left(), 13, 1);
    EXPECT_NEAR(draw(false, taRight, u"H"_s).Ink.right(), 105, 1);
    EXPECT_NEAR(draw(false, taCenter, u"H"_s).Ink.center().x(), 60, 1);
    // Each line break, "\r\n" counted as one, is drawn like a comma and a space.
    EXPECT_EQ(draw(false, taLeft, u"a\r\nb\nc"_s).Ink, draw(false, taLeft, u"a, b, c"_s).Ink);
    EXPECT_LT(draw(false, taLeft, QString(100, 'H')).Ink.right(), 110);

    QPalette dark = usual;
    dark.setColor(QPalette::Base, QColor(30, 30, 30));
    dark.setColor(QPalette::Highlight, QColor(0, 90, 200));
    QApplication::setPalette(dark);
    EXPECT_EQ(draw(false, taLeft, u"H"_s).Background, QColor(30, 30, 30));
    EXPECT_EQ(draw(true, taLeft, u"H"_s).Background, QColor(0, 90, 200));
    QApplication::setPalette(usual);
}
