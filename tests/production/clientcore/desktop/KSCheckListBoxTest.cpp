// Entries to tick, with translated texts and colours.
#include "production/clientcore/desktop/KSCheckListBox.h"

#include "tests/support/WindowEvents.h"

#include <QImage>
#include <QScrollBar>
#include <gtest/gtest.h>

namespace {

// Checks a list of entries with ticks, both for the texts it gives back to the program and for the
// room its colours take. Shown texts are trimmed and pass through a translator, while the checked
// and selected texts stay as they were added. Widths are compared before and after the colours,
// and the picture of the list is searched for them.
TEST(KSCheckListBox, TicksAndTextsOfTheProgramWhateverIsShown) {
    TKSCheckListBox lista;
    lista.addItems({u" Toc "_s, u"Cercevea"_s, u"Stulp"_s});
    EXPECT_EQ(lista.SelectedItemText(), "");
    EXPECT_EQ(lista.ItemTextToShow(0), "Toc");
    lista.SetExt_TraduceLocal([](const QString& text) { return text == u"Toc"_s ? u"Frame"_s : text; });
    EXPECT_EQ(lista.ItemTextToShow(0), "Frame");
    EXPECT_EQ(lista.ItemTextToShow(-1), "");
    ShowActive(lista);
    lista.setFocus();
    lista.setCurrentRow(2);
    Press(Qt::Key_Space, {}, u" "_s);
    Press(Qt::Key_Home);
    Press(Qt::Key_Space, {}, u" "_s);
    // The order is that of the list, although Stulp was ticked first.
    EXPECT_EQ(lista.CheckedItemsText().join('|'), " Toc |Stulp");
    EXPECT_EQ(lista.SelectedItemText(), " Toc ");
}

TEST(KSCheckListBox, ColoursShowUnchangedAndTakeTheirRoom) {
    TKSCheckListBox lista;
    lista.addItems({u"Alb"_s, u"Stejar auriu și antracit"_s});
    lista.resize(100, 200);
    const int faraCulori = lista.MaxNecessaryCompWidth();
    lista.SetColorsNbr(TKSListBoxColorsNbr::Two);
    // Asking for two colours takes no room until a callback supplies them.
    EXPECT_EQ(lista.MaxNecessaryCompWidth(), faraCulori) << "nobody tells them";
    const std::array<QColor, 2> culori{QColor(201, 130, 20), QColor(40, 44, 48)};
    lista.SetExt_OnGetColors([&](int index) {
        return index == 1 ? culori : std::array<QColor, 2>{Qt::white, Qt::white};
    });
    const int latime = lista.MaxNecessaryCompWidth();
    EXPECT_GE(latime, faraCulori + 2 * lista.fontMetrics().height());

    lista.resize(latime, 200);
    // The coloured row is also the current one, so a selection painted over the colours would be
    // noticed.
    lista.setCurrentRow(1);
    ShowActive(lista);
    EXPECT_FALSE(lista.horizontalScrollBar()->isVisible());
    const QImage ecran = lista.viewport()->grab().toImage();
    // One line of pixels through the middle of the entry is counted for exact matches with each
    // colour.
    const int y = lista.visualItemRect(lista.item(1)).center().y();
    int gasite[2] = {0, 0};
    for (int x = 0; x < ecran.width(); ++x)
        for (std::size_t i = 0; i < 2; ++i) gasite[i] += ecran.pixelColor(x, y) == culori[i];
    EXPECT_GT(gasite[0], 8);
    EXPECT_GT(gasite[1], 8);

    lista.resize(latime, 30);
    // The first resize brings the vertical scroll bar, so the width must be asked for again to
    // include it.
    lista.resize(lista.MaxNecessaryCompWidth(), 30);
    QApplication::processEvents();
    EXPECT_TRUE(lista.verticalScrollBar()->isVisible());
    EXPECT_FALSE(lista.horizontalScrollBar()->isVisible());
}

} // namespace
