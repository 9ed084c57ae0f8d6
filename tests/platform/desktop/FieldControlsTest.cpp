// Ordinary controls on the fields of the current row, and the date box.
#include "platform/desktop/FieldControls.h"

#include "platform/data/DataSource.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "tests/platform/data/Support.h"
#include "tests/support/WindowEvents.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QToolButton>
#include <gtest/gtest.h>

namespace {

// Binds five controls to the fields of one two-row dataset and drives them with keystrokes and
// clicks. Each test on the fixture starts on row one. What is typed reaches the row at the latest
// when it is posted, and moving, cancelling or closing sends new contents back to the controls.
// The navigator test works the same dataset through its buttons. The date box is tested alone,
// without a dataset.
class FieldControls : public testing::Test {
protected:
    FieldControls() {
        Create(Ds, "Name:W5 Kind:I Text:WM Flag:W1 Price:F");
        Add(Ds, {u"one"_s, 1, u"a\r\nb"_s, u"X"_s, 1.5});
        Add(Ds, {u"two"_s, 2, u""_s, u""_s, 2.5});
        Ds.First();
        // The item data are the Kind values of the two rows, so row one shows Ferestre and row two
        // Rame.
        for (const auto& [text, value] : {std::pair("Ferestre", 1), {"Rame", 2}}) Combo.addItem(text, value);
        BindToField(Line, Source, u"Name"_s);
        BindToField(Combo, Source, u"Kind"_s);
        BindToField(Memo, Source, u"Text"_s);
        BindToField(Check, Source, u"Flag"_s);
        BindToField(Price, Source, u"Price"_s);
        // Qt gives the keyboard focus only inside an active window, which the setFocus calls in
        // the tests rely on.
        ShowActive(Window);
    }

    // The order of these members matters. They are destroyed in reverse, so the controls go before
    // Window, which would otherwise delete them as its children, and Source goes before the
    // dataset it points to.
    TClientDataSet Ds;
    TDataSource Source{&Ds};
    QWidget Window;
    QLineEdit Line{&Window}, Price{&Window};
    QComboBox Combo{&Window};
    QPlainTextEdit Memo{&Window};
    QCheckBox Check{&Window};
};

TEST_F(FieldControls, ShowTheCurrentRowAndWriteWhatIsTyped) {
    EXPECT_EQ(Memo.toPlainText(), "a\nb");
    EXPECT_EQ(Combo.currentText(), "Ferestre");
    EXPECT_TRUE(Check.isChecked());

    Line.setFocus();
    Line.selectAll();
    Type(u"1234567"_s); // the field takes 5
    EXPECT_EQ(Ds.State(), dsEdit);
    Ds.Next(); // posts it, though the focus never left the control
    EXPECT_EQ(Line.text(), "two");
    EXPECT_EQ(Combo.currentText(), "Rame");
    EXPECT_FALSE(Check.isChecked());

    // Row two starts with an empty Text, so the Return typed here is its only line break; the memo
    // holds it as \n and the field gets \r\n.
    Memo.setFocus();
    Type(u"x"_s);
    Press(Qt::Key_Return);
    Type(u"y"_s);
    Check.click();
    Ds.Post();
    EXPECT_EQ(Column(Ds, "Name"), "12345,two");
    EXPECT_EQ(Column(Ds, "Text"), "a\r\nb,x\r\ny");
    EXPECT_EQ(Column(Ds, "Flag"), "X,X");
}

TEST_F(FieldControls, FollowCancelReadOnlyAndWrongValues) {
    QStringList errors;
    SetEventErrorHandler([&](const Exception& e) { errors += e.Message(); });
    Price.setFocus();
    Price.selectAll();
    Type(u"many"_s);
    Line.setFocus();
    EXPECT_EQ(errors.size(), 1);
    EXPECT_EQ(Price.text(), "many");
    // The unusable text still stands in the box, so posting fails too; Cancel then brings 1.5
    // back.
    EXPECT_THROW(Ds.Post(), Exception);
    Ds.Cancel();
    EXPECT_EQ(Price.text(), "1.5");

    Ds.FieldByName(u"Name"_s).SetReadOnly(true);
    Ds.Next();
    EXPECT_TRUE(Line.isReadOnly());
    Ds.Close();
    EXPECT_EQ(Line.text(), "");
    EXPECT_TRUE(Price.isReadOnly());
    // The handler holds a reference to errors, so it must be gone before this test returns.
    SetEventErrorHandler({});
}

TEST_F(FieldControls, NavigatorOffersWhatMakesSense) {
    TDBNavigator navigator(&Window, Source, {nbPrior, nbNext, nbInsert, nbPost});
    const QList<QToolButton*> buttons = navigator.findChildren<QToolButton*>();
    const auto enabled = [&] {
        QString text;
        for (const QToolButton* b : buttons) text += b->isEnabled() ? '1' : '0';
        return text;
    };
    // One digit per button in the order asked for: on row one there is no prior row and nothing to
    // post.
    EXPECT_EQ(enabled(), "0110");
    buttons[1]->click();
    EXPECT_EQ(Ds.RecNo(), 2);
    EXPECT_EQ(enabled(), "1010");
    buttons[2]->click();
    EXPECT_EQ(Ds.State(), dsInsert);
    EXPECT_EQ(enabled().back(), '1');
}

TEST(DateEdit, TellsOfADateOnceItIsComplete) {
    TDateEdit edit;
    ShowActive(edit);
    edit.setFocus();
    QStringList told;
    edit.OnChange = [&] { told += edit.Date().IsZero() ? u"-"_s : edit.Date().ToQDateTime().toString(u"yyyyMMdd"_s); };
    Type(u"2025-3-14"_s);
    // 2025-3-1 is already a full date, so the first report comes before the 4 is typed; the
    // shorter beginnings report nothing.
    EXPECT_EQ(told, (QStringList{u"20250301"_s, u"20250314"_s}));
    Press(Qt::Key_Backspace);
    Press(Qt::Key_Backspace);
    EXPECT_EQ(told.back(), "-"); // "2025-3-" is none
    edit.SetDate(TDateTime::FromDateAndTime(2024, 12, 31, 10, 0, 0));
    EXPECT_EQ(edit.text(), "2024-12-31");
    edit.setFixedWidth(edit.sizeHint().width());
    edit.home(false);
    edit.end(false);
    EXPECT_EQ(edit.cursorPositionAt({2, edit.height() / 2}), 0); // nothing has scrolled out of the box
    edit.setLocale(QLocale(u"en_US"_s));                         // the month comes first, and there is no month 0
    edit.ShowCalendar();
    Press(Qt::Key_0, {}, u"0"_s), Press(Qt::Key_5, {}, u"5"_s), Press(Qt::Key_Return);
    EXPECT_EQ(edit.text(), "2024-12-31");
    edit.SetDate({});
    EXPECT_EQ(edit.text(), "");

    edit.ShowCalendar();
    ASSERT_TRUE(QApplication::activePopupWidget());
    QApplication::activePopupWidget()->findChildren<QPushButton*>().last()->click(); // today
    EXPECT_EQ(edit.Date(), TDateTime::Now().Date());
}

} // namespace
