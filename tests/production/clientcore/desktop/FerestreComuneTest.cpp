// What the desktop programs share: windows in the user's language, and the window that runs statements.
#include "platform/data/Field.h"
#include "platform/sql/SqlConnection.h"
#include "production/clientcore/desktop/FormSQL.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "tests/support/TestServers.h"

#include <QAction>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>

namespace {

// Runs two windows of the desktop programs against small fixtures. The first test walks a window's
// texts through a callback that changes them, then through one that returns them as they are, and
// expects the originals back. The second runs one SELECT from the statement window on a SQLite
// database and reads the count and the row it shows. Cu names each widget, since those names are
// what the walk hands to its callback.
template <class T>
T& Cu(T* obiect, const char* nume) {
    obiect->setObjectName(nume);
    return *obiect;
}

TEST(FerestreComune, WindowsTakeAnotherLanguageAndGiveItBack) {
    QWidget fereastra;
    fereastra.setObjectName("FormProba");
    fereastra.setWindowTitle(u"Probă"_s);
    QPushButton& buton = Cu(new QPushButton(u"Salvează"_s, &fereastra), "btnSave");
    buton.setToolTip(u"Sfat"_s);
    QLabel& user = Cu(new QLabel(u"___"_s, &fereastra), "lblUser");
    QLineEdit& caseta = Cu(new QLineEdit(u"Salvează"_s, &fereastra), "edt");
    QAction& actiune = Cu(Cu(new QMenu(u"Diverse"_s, &fereastra), "mnu").addAction(u"Setări"_s), "mnuSetari");
    auto* zona = new QMdiArea(&fereastra);
    QLabel& altaFereastra = Cu(new QLabel(u"Salvează"_s), "lbl");
    zona->addSubWindow(&altaFereastra);

    QStringList nume;
    const auto traduce = [&](const QString& n, const QString& text) {
        nume << n;
        return u"EN "_s + text;
    };
    TTexteFereastra(fereastra).ParcurgeTexte(traduce);
    EXPECT_EQ(buton.text(), "EN Salvează");
    EXPECT_EQ(actiune.text(), "EN Setări");
    EXPECT_EQ(fereastra.windowTitle(), "EN Probă");
    // What the user types in a box and what belongs to another window inside the QMdiArea must
    // stay out of the walk.
    EXPECT_EQ(caseta.text(), "Salvează");
    EXPECT_EQ(altaFereastra.text(), "Salvează");
    nume.sort();
    EXPECT_EQ(nume.join(' ').toStdString(), "Caption btnSave btnSave.Hint lblUser mnu mnuSetari");

    user.setText(u"Utilizator: ana"_s);
    // The callback must be given the original text, not the shown "EN Salvează", or returning it
    // unchanged could not restore the button. The label keeps its new text because the program
    // replaced "___" in between.
    TTexteFereastra(fereastra).ParcurgeTexte([](const QString&, const QString& text) { return text; });
    EXPECT_EQ(buton.text(), "Salvează");
    EXPECT_EQ(buton.toolTip(), "Sfat");
    EXPECT_EQ(user.text(), "Utilizator: ana") << "written by the program";
}

TEST(FerestreComune, StatementsShowTheirRows) {
    TSqlConnection con;
    NewTestDatabase(u"SQLite"_s).Assign(con);
    con.Connect();
    con.Execute(u"CREATE TABLE t (a INTEGER)"_s);
    TFormSQL sql(nullptr, con, {.Text = u"SELECT a FROM t"_s, .CuNumarRanduri = true});
    const auto executa = [&] {
        sql.findChild<QPushButton*>(u"btnExecuta"_s)->click();
        return sql.findChild<QLabel*>()->text().toStdString();
    };
    EXPECT_EQ(sql.findChild<QLabel*>()->text(), "...");
    EXPECT_EQ(executa(), "0 records");
    con.Execute(u"INSERT INTO t VALUES (7)"_s);
    EXPECT_EQ(executa(), "1 records");
    EXPECT_EQ(sql.uq1().Fields(0).AsInteger(), 7);
}

} // namespace
