// The dimension box as a user meets it: typed texts, keys, focus, its place on the drawing.
#include "KSComponentsVCL/EditButtonRightVCL.h"
#include "tests/support/WindowEvents.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <gtest/gtest.h>

namespace {

// Drives the dimension box by key events and setters, then checks its text, value, focus and
// position. The fixture shows a window that owns the box and gives the focus to the window itself,
// so a test begins with the box not focused. Typed characters go straight to the inner line edit,
// while results are read through the box.
struct TWindow {
    QWidget Window;
    TEditButtonRightVCL* Box;
    QLineEdit* Line;

    TWindow() {
        InstaleazaEditButtonRightVCL();
        Window.setFocusPolicy(Qt::StrongFocus);
        Window.resize(400, 200);
        Box = dynamic_cast<TEditButtonRightVCL*>(CreeazaEditButtonRight(&Window));
        Line = Box->findChild<QLineEdit*>();
        ShowActive(Window);
        Window.setFocus();
    }
    void Type(const QString& text) {
        // The focus is handled before the first character arrives, because it selects the old
        // text, which the typing then replaces.
        Box->setFocus();
        QApplication::processEvents();
        for (QChar c : text) Press(0, c);
    }
    void Press(int key, const QString& text = {}) {
        QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
        QApplication::sendEvent(Line, &press);
    }
};

} // namespace

TEST(EditButtonRightVCL, ReadsWhatWasTypedAndElseTheExactValue) {
    TWindow w;
    TEditButtonRight& box = *w.Box;
    box.SetIntegerValues(true);
    box.SetValueMM_Double(1199.6);
    EXPECT_EQ(box.GetText(), "1200");
    EXPECT_EQ(box.ValueMM_Double(), 1199.6);
    EXPECT_EQ(box.ValueMM(), 1200);
    w.Type(u"950.7"_s); // the focus selected the old text
    EXPECT_EQ(box.GetText(), "950.7");
    EXPECT_EQ(box.ValueMM_Double(), 951);
    // The text stays "950.7": without decimals it was read as 951, with one digit it reads as
    // 950.7, so the rounding belongs to the reading.
    box.SetMaxNumberOfDigits(1);
    EXPECT_EQ(box.ValueMM_Double(), 950.7);
    // A text that is no number falls back to the last value set, 1199.6, not to the last one
    // typed.
    box.SetText(u"width"_s);
    EXPECT_EQ(box.ValueMM_Double(), 1199.6);

    box.SetValueMM_Double(304.8);
    box.SetSistemImperial(true);
    EXPECT_EQ(box.GetText(), "12");
    // 12 3/16 inches are 12.1875 * 25.4 = 309.5625 mm.
    box.SetText(u"12 3/16"_s);
    EXPECT_NEAR(box.ValueMM_Double(), 309.5625, 1e-9);

    box.SetSistemImperial(false);
    box.FCotaBandouSel = tcbsUnghi;
    for (auto [text, value] : {std::pair("45°", 45.), {"45,5", 45.5}, {"", FaraValoare}, {"abc", FaraValoare}}) {
        box.SetText(text);
        EXPECT_EQ(box.DegreeValue(), value) << text;
    }
    // One digit is still the limit, so the exact value must come from the number set and not from
    // the text.
    box.SetValueMM_Double(44.96);
    EXPECT_EQ(box.DegreeValue(), 44.96);
}

TEST(EditButtonRightVCL, GivesItsKeysToTheHandlerAlone) {
    TWindow w;
    w.Box->SetValueMM(100);
    QList<int> keys;
    w.Box->OnKeyDown = [&keys](TEditButtonRight& box, quint16& key) {
        keys += key;
        // The handler removes itself while it runs and still uses its capture afterwards, so the
        // callable has to outlive the call.
        if (key == 13) box.OnKeyDown = nullptr; // as a refreshed drawing does
        keys += box.ValueMM();
    };
    w.Type(u"120"_s);
    for (int key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Enter, Qt::Key_Return}) w.Press(key);
    // Up and Down arrive as 38 and 40, Enter as 13. Enter removed the handler, so Return adds
    // nothing.
    EXPECT_EQ(keys, QList<int>({38, 120, 40, 120, 13, 120}));
    EXPECT_TRUE(w.Box->Focused());
    w.Press(Qt::Key_Escape);
    EXPECT_EQ(w.Box->GetText(), "100");
    EXPECT_FALSE(w.Box->Focused());
    EXPECT_TRUE(w.Window.hasFocus());
}

TEST(EditButtonRightVCL, StaysCentredWhenItGrows) {
    TWindow w;
    TEditButtonRight& box = *w.Box;
    box.SetWidth(40);
    box.SetXCenter(100);
    // 100 - 40 / 2 = 80.
    EXPECT_EQ(box.KSLeft(), 80);
    box.SetAutoSizeWidth(true);
    box.SetButtonVisible(false);
    int last = 0;
    for (const char* text : {"1", "1200", "12345678"}) {
        box.SetValueMM(QString(text).toInt());
        box.SetXCenter(100);
        EXPECT_GT(box.Width(), last);
        EXPECT_NEAR(box.KSLeft() + box.Width() / 2., 100, 1);
        last = box.Width();
    }
    box.SetButtonVisible(true);
    // The width without the button stays in "last", for this check and for the one with the larger
    // font.
    EXPECT_GT(box.Width(), last);
    TFont large;
    large.Size = 30;
    box.SetFont(large);
    EXPECT_GT(box.Width(), 2 * last);
}
