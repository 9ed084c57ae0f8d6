// Printing on the printer that the report names or the user chooses; a PDF file stands in for one.
#include "tests/platform/report/TestReport.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinterInfo>
#include <QProcess>
#include <QRadioButton>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTimer>

namespace {

// Prepares a report of four pages whose text shows page and copy number, then prints it with or
// without the dialog. OnPrintReport counts the print jobs in Printed, so a test can tell a refused
// or cancelled print from a real one. Print queues the answer to the dialog before it opens the
// dialog, because the modal call blocks until someone answers.
class Printing : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(Report.Run(Page(Memo({}, u"[Page#].[CopyName#]"_s)).repeated(4)));
        Report.OnPrintReport = [this] { ++Printed; };
    }

    // Prints, and answers the dialog.
    bool Print(const std::function<void(QPrintDialog&)>& answer) {
        // The timer fires inside the dialog's own event loop, while the captured answer is still
        // alive.
        QTimer::singleShot(0, [&] {
            auto* dialog = qobject_cast<QPrintDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            answer(*dialog);
        });
        Report.EngineOptions.SilentMode = false;
        return Report.Print();
    }

    TTestReport Report;
    int Printed = 0;
};

TEST_F(Printing, WithoutAPrinterItFailsAndSaysWhy) {
    if (!QPrinterInfo::availablePrinterNames().isEmpty()) GTEST_SKIP() << "This machine would print.";
    for (const QString& name : {u"Default"_s, u"Laser"_s}) {
        Report.PrintOptions.Printer = name;
        EXPECT_FALSE(Report.Print());
    }
    // Two attempts failed but one message is left, so messages do not pile up between attempts.
    EXPECT_EQ(Report.Errors(), QStringList{u"No printer is installed"_s});
    EXPECT_EQ(Printed, 0);
}

TEST_F(Printing, TheDialogOffersTheReportsCopiesAndItsAnswersCount) {
    Report.PrintOptions.Copies = 3;
    Report.PrintOptions.Collate = false;
    EXPECT_FALSE(Print([](QPrintDialog& dialog) { dialog.reject(); }));
    EXPECT_EQ(Printed, 0);
    // Cancelling returns false like a failure, but leaves no error.
    EXPECT_EQ(Report.Errors(), QStringList());

    const QTemporaryDir folder;
    const QString file = folder.filePath(u"printed.pdf"_s);
    ASSERT_TRUE(Print([&](QPrintDialog& dialog) {
        auto& printers = *dialog.findChild<QComboBox*>(u"printers"_s);
        printers.setCurrentIndex(printers.count() - 1); // the PDF file
        dialog.findChild<QLineEdit*>(u"filename"_s)->setText(file);
        auto& copies = *dialog.findChild<QSpinBox*>(u"copies"_s);
        EXPECT_EQ(copies.value(), 3);
        copies.setValue(2);
        EXPECT_FALSE(dialog.findChild<QCheckBox*>(u"collate"_s)->isChecked());
        dialog.findChild<QRadioButton*>(u"printRange"_s)->setChecked(true);
        dialog.findChild<QSpinBox*>(u"to"_s)->setValue(3);
        dialog.findChild<QSpinBox*>(u"from"_s)->setValue(2);
        dialog.accept();
    })) << Report.Errors().join(u'\n').toStdString();
    // One job, although it holds two copies of two pages.
    EXPECT_EQ(Printed, 1);
    QProcess text;
    text.start(u"pdftotext"_s, {file, u"-"_s});
    ASSERT_TRUE(text.waitForFinished());
    // Without collating, the copies of a page follow each other; collated, it would read 2.1 3.1
    // 2.2 3.2. The call to simplified turns line and page breaks into single spaces.
    EXPECT_EQ(QString::fromUtf8(text.readAllStandardOutput()).simplified(), u"2.1 2.2 3.1 3.2"_s);
}

} // namespace
