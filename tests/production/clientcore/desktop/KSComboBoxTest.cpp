// Choosing from a list by typing.
#include "production/clientcore/desktop/KSComboBox.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeyEvent>
#include <gtest/gtest.h>

namespace {

// Types into a combo box whose rows 0 and 3 are group titles and watches which entry it takes.
// Tasta sends keys to the open list or else to the box, with timestamps from its own clock, so
// pauses between keys need no waiting. Choices reported by activated gather in Alese, and Ales
// hands them over and empties the log, so each check sees what came since the last one. With the
// list closed typing chooses at once; with it open the choice waits until the list closes.
class KSComboBox : public testing::Test {
protected:
    KSComboBox() {
        combo.addItems({u"Toc"_s, u"Toc alb"_s, u"Toc șampanie"_s, u"Cercevea"_s, u"Cercevea albă"_s, u"Stulp"_s,
                        u"Țeavă albă mică"_s});
        combo.SeteazaTitluriGrupe({0, 3});
        QObject::connect(&combo, &QComboBox::activated, [this](int i) { Alese << QString::number(i); });
        combo.show();
    }
    void Tasta(int key, const QString& text = {}, int pauza = 100) {
        timp += quint64(pauza);
        QWidget* tinta = combo.view()->isVisible() ? static_cast<QWidget*>(combo.view()) : &combo;
        QKeyEvent e(QEvent::KeyPress, key, Qt::NoModifier, text);
        e.setTimestamp(timp);
        QApplication::sendEvent(tinta, &e);
    }
    void Scrie(const QString& text) {
        // The text of the event decides the search, so one key code can stand for all letters.
        for (const QChar c : text) Tasta(c == ' ' ? Qt::Key_Space : Qt::Key_A, c);
    }
    std::string Ales() { return std::exchange(Alese, {}).join(' ').toStdString(); }

    TKSComboBox combo;
    QStringList Alese;
    quint64 timp = 100000;
};

TEST_F(KSComboBox, MarkingColoursTheBoxAndItsEntriesButNoTitle) {
    const QColor marcaj(255, 204, 0);
    combo.resize(300, 30);
    const auto cutie = [&] { return combo.grab().toImage().pixelColor(200, 15); };
    EXPECT_NE(cutie(), marcaj);
    combo.SetMarkText(true);
    EXPECT_EQ(cutie(), marcaj);
    combo.showPopup();
    const QImage lista = combo.view()->viewport()->grab().toImage();
    const auto rand = [&](int i) {
        return lista.pixelColor(200, combo.view()->visualRect(combo.model()->index(i, 0)).center().y());
    };
    EXPECT_EQ(rand(2), marcaj);
    // Row 3 is a title and must keep its own colour.
    EXPECT_NE(rand(3), marcaj);
}

TEST_F(KSComboBox, TypingFindsEntriesByAnyOfTheirWords) {
    EXPECT_EQ(combo.currentIndex(), 1); // the first one is a title
    // Each typed word must begin a word of the entry, in any order and without regard to case or
    // accents: "alba" fits albă and "ce" fits Cercevea. "Toc alb" fails, since alb is shorter than
    // alba.
    Scrie(u"alba ce"_s);
    EXPECT_EQ(combo.currentText(), "Cercevea albă");
    Scrie(u"x"_s); // nothing has an x: the choice and the text typed stay
    EXPECT_EQ(combo.currentIndex(), 4);
    // After 1300 instead of 100 on the test's clock the earlier letters are forgotten.
    Tasta(Qt::Key_T, u"t"_s, 1300); // a new search
    EXPECT_EQ(combo.currentIndex(), 1);
    std::string locuri;
    for (int i = 0; i < 4; ++i) Tasta(Qt::Key_T, u"t"_s), locuri += std::to_string(combo.currentIndex());
    // From entry 1 the repeated letter goes to 2, 6, 1 and 2; Țeavă counts as a T, and title 0 is
    // skipped.
    EXPECT_EQ(locuri, "2612"); // all that begin with it, round and round
    Ales();
    Tasta(Qt::Key_Down);
    EXPECT_EQ(combo.currentIndex(), 2);
    Tasta(Qt::Key_S, u"s"_s, 1300);
    // Both Toc șampanie and Stulp have a word with s, and the one that begins with it is taken.
    EXPECT_EQ(Ales(), "5");
    EXPECT_EQ(combo.CautaItemDupaTextAfisat(u" "_s), -1);
    EXPECT_EQ(combo.CautaItemDupaTextAfisat(u"SAMP"_s), 2);
}

TEST_F(KSComboBox, TitlesCannotBeChosenAndTheListWaitsForEnter) {
    combo.setCurrentIndex(3);
    // A title hands the choice on to the entry after it.
    EXPECT_EQ(combo.currentIndex(), 4);
    combo.SeteazaTitluriGrupe({4, 5, 6});
    // Entry 4 has become a title and so have those after it, so the choice goes back to 3.
    EXPECT_EQ(combo.currentIndex(), 3);
    combo.SeteazaTitluriGrupe({0, 1, 2, 3, 4, 5, 6});
    EXPECT_EQ(combo.currentIndex(), -1);
    combo.SeteazaTitluriGrupe({0, 3});
    combo.setCurrentIndex(1);
    combo.SetExt_TraduceLocal([](const QString& text) { return text == u"Stulp"_s ? u"Mullion"_s : text; });
    combo.showPopup();
    Scrie(u"mul"_s);
    // The open list moves its own mark to row 5, while the choice of the box stays at 1.
    EXPECT_EQ(combo.currentIndex(), 1);
    EXPECT_EQ(combo.view()->currentIndex().row(), 5);
    Tasta(Qt::Key_Return);
    EXPECT_EQ(Ales(), "5");
    // The search went by the translated text, but currentText still gives the program the
    // original.
    EXPECT_EQ(combo.currentText() + ' ' + combo.TextTradus(), "Stulp Mullion");
}

TEST_F(KSComboBox, AnEntryFoundInTheOpenListIsChosenOnceUnlessEscapeClosesIt) {
    const auto cauta = [&](const QString& text, const std::function<void()>& inchide) {
        combo.showPopup();
        Scrie(text);
        inchide();
        // Lets anything still queued by the closing run before the log is read.
        QApplication::processEvents();
        EXPECT_FALSE(combo.view()->isVisible());
        return Ales();
    };
    EXPECT_EQ(cauta(u"stu"_s, [&] { Tasta(Qt::Key_Escape); }), "");
    EXPECT_EQ(cauta(u"stu"_s, [&] { combo.hidePopup(); }), "5"); // as a click beside the list does
    EXPECT_EQ(cauta(u"stu"_s, [&] { combo.hidePopup(); }), "");  // it is the choice already
    EXPECT_EQ(cauta(u"cer"_s, [&] { Tasta(Qt::Key_Return); }), "4");
    EXPECT_EQ(combo.currentIndex(), 4);
}

TEST_F(KSComboBox, TheUsersChoiceCanStayHighlighted) {
    combo.resize(300, 30);
    const auto evidentiat = [&] {
        return combo.grab().toImage().pixelColor(200, 15) == combo.palette().color(QPalette::Highlight);
    };
    combo.ShowFocusRectAfterChange = true;
    combo.setCurrentIndex(2);
    // A choice set by the program does not highlight the box; the typed one below does.
    EXPECT_FALSE(evidentiat());
    Scrie(u"s"_s);
    EXPECT_TRUE(evidentiat());
    combo.ShowFocusRectAfterChange = false;
    EXPECT_FALSE(evidentiat());
}

} // namespace
