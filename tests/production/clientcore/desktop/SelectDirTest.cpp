// Choosing a folder.
#include "production/clientcore/desktop/SelectDir.h"

#include "tests/support/WindowEvents.h"

#include <QDir>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTreeView>
#include <gtest/gtest.h>

namespace {

// Fills a temporary folder with sixty folders, comanda00 to comanda59, a dot folder and one file.
// The tests count on these names and numbers.
class SelectDir : public testing::Test {
protected:
    SelectDir() {
        QDir dir(Folder.path());
        // Padding to two digits (7 becomes comanda07) makes the order by name the order by number,
        // so comanda51 comes right after comanda50.
        for (int i = 0; i < 60; ++i) dir.mkdir(u"comanda%1"_s.arg(i, 2, 10, QLatin1Char('0')));
        dir.mkdir(u".ascuns"_s);
        // Opening for writing creates the empty file; the temporary QFile closes it when it is
        // destroyed.
        QFile(dir.filePath(u"fisier.txt"_s)).open(QIODevice::WriteOnly);
    }
    // What is chosen with OK at once when the window opens at `cale`.
    QString Alege(const QString& cale) {
        TFormSelectDir forma;
        forma.sSelectedPath = cale;
        ShowActive(forma);
        forma.findChild<QPushButton*>(u"Button1"_s)->click();
        // The dash marks a window that OK did not accept, so it cannot be taken for a path.
        return forma.result() == QDialog::Accepted ? forma.sSelectedPath : u"-"_s;
    }

    QTemporaryDir Folder;
};

TEST_F(SelectDir, OpensAtAFolderAndReturnsItWithOneSeparator) {
    const QString comanda = Folder.filePath(u"comanda50"_s);
    EXPECT_EQ(Alege(comanda), comanda + '/');
    EXPECT_EQ(Alege(comanda + '/'), comanda + '/');
    EXPECT_EQ(Alege(comanda + u"/sters/demult/"_s), comanda + '/') << "the nearest one that is left";
    EXPECT_EQ(Alege(Folder.filePath(u"fisier.txt"_s)), Folder.path() + '/');
    EXPECT_EQ(Alege(u"/"_s), "/");
    EXPECT_EQ(Alege(u""_s), "-");
}

TEST_F(SelectDir, TheTreeShowsFoldersAloneAndTheChosenOneInSight) {
    TFormSelectDir forma;
    forma.sSelectedPath = Folder.filePath(u"comanda50"_s);
    ShowActive(forma);
    auto& arbore = *forma.findChild<QTreeView*>();
    const QModelIndex sus = arbore.currentIndex().parent();
    // 61 rows are the sixty folders and .ascuns, so fisier.txt must not be counted. The rows may
    // arrive while events are processed, hence the repeated check.
    const auto inVedere = [&] {
        return arbore.model()->rowCount(sus) == 61 &&
               arbore.indexBelow(arbore.currentIndex()).data().toString() == u"comanda51"_s &&
               arbore.viewport()->rect().contains(arbore.visualRect(arbore.currentIndex()).center());
    };
    QElapsedTimer ceas;
    for (ceas.start(); !inVedere() && ceas.elapsed() < 5000;) QApplication::processEvents(QEventLoop::AllEvents, 20);
    EXPECT_TRUE(inVedere()) << arbore.model()->rowCount(sus);
    EXPECT_EQ(arbore.model()->index(0, 0, sus).data().toString(), ".ascuns");

    // Down goes from comanda50 to its neighbour comanda51, and Return accepts that one.
    Press(Qt::Key_Down);
    Press(Qt::Key_Return);
    EXPECT_EQ(forma.result(), QDialog::Accepted);
    EXPECT_EQ(forma.sSelectedPath, Folder.filePath(u"comanda51/"_s));
}

} // namespace
