// Codes at the workstation, from the keys to the rows and the screen.
#include "platform/base/Exception.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "tests/production/client/FereastraProba.h"
#include "tests/support/WindowEvents.h"

#include <QAction>
#include <QComboBox>
#include <QListWidget>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScopeGuard>
#include <QTimer>

namespace {

// Sends keys to a workstation's window and checks what follows in the rows, in the log and on the
// screen. Settings and real satellites are chosen before Deschide opens the window for a post;
// Scaneaza then enters codes, and Asteapta runs events until a condition holds or time is up.
// TSatelitProba records the calls that the window makes to its satellites, and Ia returns those
// since the last look. When the program opens a dialog, LaDialog can act at that moment and
// RaspunsDialog sets the answer, which is how tests place codes and server failures in the middle
// of a question.
class Coduri : public testing::Test, protected TFereastraProba {
protected:
    QString Post3(int element) {
        return Proba.Randuri(u"SELECT Post3 FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 AND CodUnicElement="_s +
                             QString::number(element));
    }
    QString Jurnal() { return Proba.Randuri(u"SELECT Actiune, CodBare FROM {P}log_{Y} ORDER BY Actiune, CodBare"_s); }

    // A message of the program, closed by a scan. True for "OK".
    bool ScaneazaPesteMesaj(QMessageBox::Icon semn, const QString& cod) {
        QMessageBox mesaj(semn, {}, u"?"_s, QMessageBox::Ok | QMessageBox::Cancel);
        // exec blocks, so the scan is queued beforehand and runs inside the message's own event
        // loop.
        QTimer::singleShot(0, &mesaj, [&] {
            QApplication::processEvents(); // it gets the keys
            Scaneaza(cod);
            EXPECT_TRUE(mesaj.isHidden());
            // If the scan did not close the message, this ends exec without "OK", so that the test
            // fails instead of hanging.
            mesaj.hide();
        });
        return mesaj.exec() == QMessageBox::Ok;
    }
};

TEST_F(Coduri, AnOperatorLogsInScansAndLeaves) {
    Deschide(3);
    EXPECT_FALSE(Logat());
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Eticheta("lblCodCurent"), "NO USER");
    // Without a user the code stops at the window: no satellite hears of it, and the log at the
    // end of the test holds this code once although it is scanned twice.
    EXPECT_EQ(TSatelitProba::Ia(), "");

    Scaneaza(u"ANAparola1"_s);
    EXPECT_TRUE(Logat());
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: ana (Ana)");
    EXPECT_EQ(Mesaj().Text(), QString(21, '_'));
    EXPECT_EQ(TSatelitProba::Ia(), "Reseteaza, DupaLogin, DupaCod");

    Scaneaza(u"010100030001"_s);
    // The digits 0003 in the middle of the code lead to element 3, as 0001 and 0004 lead to
    // elements 1 and 4 in later tests.
    EXPECT_EQ(Post3(3), "ana");
    EXPECT_EQ(Eticheta("lblCodCurent"), "010100030001");
    EXPECT_EQ(Eticheta("lblNrFerAzi"), "Ferestre: 1/zi, 1/lună");
    EXPECT_TRUE(Mesaj().isHidden()) << "the satellites are to be seen";
    EXPECT_EQ(TSatelitProba::Ia(), "ElementGasit 010100030001, DupaCod");

    Scaneaza(u"019999999999"_s);
    EXPECT_EQ(Mesaj().Text(), "Cod bare negăsit!");
    EXPECT_EQ(Mesaj().Fundal(), clWhite);
    EXPECT_EQ(Eticheta("lblCodCurent"), "");

    Scaneaza(u"doc2"_s);
    // Lower case and the digits after the word do not matter: the log below holds it as LOGOUT.
    Scaneaza(u"logout77"_s);
    EXPECT_FALSE(Logat());
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator:");
    EXPECT_EQ(Eticheta("lblNrFerAzi"), "");
    // Jurnal sorts by action and code, not by time, so the unknown code comes first here. The
    // login is logged as ANA, without the password.
    EXPECT_EQ(Jurnal(), "CodBareNegasit|019999999999\nInregistreazaCitirea|010100030001\nLogin|ANA\nLogout|LOGOUT");
}

TEST_F(Coduri, WhoTakesOverSeesHisOwnCounters) {
    for (const bool doi : {false, true}) { // two who work together keep those of the first
        // Closing after Seteaza would write the window's old value over the new one. The rows are
        // not restored between the two rounds, so in the second ana reads a window that is already
        // hers, and her counter stays at 1.
        Inchide();                         // which stores its settings
        Seteaza(u"cbxDoiUtilizatoriSimultan"_s, doi ? u"1"_s : u"0"_s);
        Deschide(3);
        Scaneaza(u"ANAparola1"_s);
        Scaneaza(u"010100030001"_s);
        Scaneaza(u"USER00003parola2"_s);
        // This code logs in ion, who has read nothing. Alone he sees 0; working together with ana
        // he sees her 1.
        EXPECT_EQ(Eticheta("lblNrFerAzi"), doi ? "Ferestre: 1/zi, 1/lună" : "Ferestre: 0/zi, 0/lună");
        Scaneaza(u"LOGOUT"_s);
        Scaneaza(u"ANAparola1"_s);
        EXPECT_EQ(Eticheta("lblNrFerAzi"), "Ferestre: 1/zi, 1/lună");
    }
}

// Down to a small screen whose texts are enlarged.
TEST_F(Coduri, UsersAndCountersStayWhole) {
    Seteaza(u"cbxDoiUtilizatoriSimultan"_s, u"1"_s);
    Seteaza(u"edtCoefMulAfisCitiri"_s, u"104"_s);
    // A longer name makes the label with both users need more room than the sample's short names
    // would.
    Proba.Executa(u"UPDATE {P}Utilizatori SET UserName='ion.ionescu', Nume='Ion Ionescu' WHERE UserName='ion'"_s);
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"USER00003parola2"_s);
    Scaneaza(u"010100030001"_s);
    for (const int latime : {1280, 1024, 819}) {
        F->resize(latime, 614);
        QApplication::processEvents();
        // A window may refuse to become narrower than its contents allow. Without this check the
        // labels would be measured at a width that was never reached.
        ASSERT_EQ(F->width(), latime);
        for (const char* nume : {"lblNumeUser", "lblNrFerAzi"}) {
            const QLabel& eticheta = *Control<QLabel>(nume);
            // The text is laid out with word wrap inside the label's rectangle. If it needs more
            // lines than fit, the result grows beyond that rectangle and the check below fails.
            const QRect ocupat =
                eticheta.fontMetrics().boundingRect(eticheta.rect(), Qt::TextWordWrap, eticheta.text());
            EXPECT_TRUE(eticheta.wordWrap() && eticheta.rect().contains(ocupat)) << nume << latime;
            // Keeps the texts from fitting merely because the font was made tiny.
            EXPECT_GE(eticheta.font().pixelSize(), 10) << nume << latime;
        }
    }
}

// The program's own windows, with empty settings: first without a post, then over a read and its cancelling.
TEST_F(Coduri, TheRealSatellitesFollowTheCodes) {
    CuSatelitiiReali = true;
    Deschide(0);
    EXPECT_EQ(Dialoguri, QStringList());
    EXPECT_FALSE(Mesaj().Text().contains(u"Post0"_s, Qt::CaseInsensitive));

    Deschide(3);
    const auto text = [this] { return Control<QPlainTextEdit>("MemoPrelucrare")->toPlainText(); };
    // Counts the rows of the open query at the moment of the call: 6 once the window is read, and
    // 7 again after CANCEL has given it back.
    const auto ramase = [this] { return F->dmTalvikC().uqTabFerRamase->RecordCount(); };
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100030001"_s);
    EXPECT_TRUE(text().contains(u"Text fereastra 2"_s));
    EXPECT_EQ(ramase(), 6);
    Scaneaza(u"DOC2"_s);
    EXPECT_TRUE(Control<QAbstractButton>("sbtnDoc2")->isChecked());
    // Both codes fail for an ordinary reason, which the red message names. The connection must
    // survive them, unlike after DOCx in later tests, where an error closes it.
    for (const auto& [cod, motiv] : {std::pair(u"PRINTDOC1"_s, u"Nu există nicio imprimantă."_s),
                                     {u"PRINTDOC4"_s, u"Elementul nu are documentul 4!"_s}}) {
        Scaneaza(cod);
        EXPECT_EQ(Mesaj().Text(), motiv);
        EXPECT_EQ(Mesaj().Fundal(), clRed);
        EXPECT_EQ(Mesaj().height(), 70) << "the documents stay in sight";
        EXPECT_TRUE(F->dmTalvikC().NVConn().Connected());
    }
    Scaneaza(u"CANCEL"_s);
    EXPECT_EQ(text(), u""_s);
    EXPECT_EQ(ramase(), 7);
    EXPECT_EQ(Dialoguri, QStringList());
}

// At the size of a terminal, where they are at first.
TEST_F(Coduri, WindowsThatAreSwitchedOnSayWhatTheyShow) {
    CuSatelitiiReali = true;
    Seteaza(u"cbxSetareText"_s, u"1"_s);
    Seteaza(u"cbxTabelTipContorCitiri"_s, u"1"_s);
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    for (const char* nume : {"btnSeteazaPeCiclu", "btnSeteazaPeOferta"}) {
        const auto& buton = *Control<QAbstractButton>(nume);
        // The minimum size hint takes in the button's text, so a narrower button would cut it off.
        EXPECT_GE(buton.width(), buton.minimumSizeHint().width()) << nume;
    }
    const auto& contoare =
        *static_cast<TDBGrid*>(Control<QWidget>("FormTabelContorCitiri")->findChild<QWidget*>(u"dbgTabel"_s));
    QStringList titluri;
    for (int i = 0; i < contoare.ColumnCount(); ++i) titluri << contoare.Column(i).Title();
    EXPECT_EQ(titluri.join(u'|'), "Utilizator|Post|Pe zi|Pe lună|Tip");
}

// The answers' read shows at once, as one without questions.
TEST_F(Coduri, SavedAnswersAreCounted) {
    CuSatelitiiReali = true;
    Deschide(4);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100030001"_s);
    // At a post with questions the scan alone does not count; the counter moves when the answers
    // are saved.
    EXPECT_EQ(Eticheta("lblNrFerAzi"), "Ferestre: 0/zi, 0/lună");
    Control<QListWidget>("list0")->setCurrentRow(0);
    Control<QAbstractButton>("btnSave")->click();
    EXPECT_EQ(Eticheta("lblNrFerAzi"), "Ferestre: 1/zi, 1/lună");
    EXPECT_TRUE(Mesaj().isHidden());

    // Another user has marked window 4 as defective. Its answers then bring up the message, and
    // the counter stays at 1.
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Defect_user='ion' WHERE CodUnicElement=4"_s);
    Scaneaza(u"010100040001"_s);
    Control<QListWidget>("list0")->setCurrentRow(0);
    Control<QAbstractButton>("btnSave")->click();
    EXPECT_TRUE(Mesaj().Text().startsWith(u"DEFECT - ion"_s));
    EXPECT_EQ(Eticheta("lblNrFerAzi"), "Ferestre: 1/zi, 1/lună");
}

// What is not stored is said, unless there was nothing to store.
TEST_F(Coduri, AnswersOfARefusedScan) {
    const auto salveaza = [this](const QString& raspuns) {
        // The list is looked up at every call, because each round of the loop below opens a new
        // window.
        QListWidget& raspunsuri = *Control<QListWidget>("list0");
        raspunsuri.setCurrentItem(raspunsuri.findItems(raspuns, Qt::MatchExactly).value(0));
        Control<QAbstractButton>("btnSave")->click();
    };
    const auto stocat = [this] {
        return Proba.Randuri(
            u"SELECT Post4, Raspuns1 FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 AND CodUnicElement=3"_s);
    };
    CuSatelitiiReali = true;
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='ADM', Parola='x1' WHERE UserName='Admin'"_s);
    for (const QString& regula : {u"BlocareRescanare"_s, u"BlocarePeUtilizator"_s}) {
        SCOPED_TRACE(regula.toStdString());
        // Both rules are cleared first, so that the second round tests its own rule alone. The
        // name of the column is filled in with arg, since a bound value cannot stand for a column.
        Proba.Executa(u"UPDATE {P}Posturi SET BlocareRescanare='', BlocarePeUtilizator='' WHERE Cod=4"_s);
        Proba.Executa(u"UPDATE {P}Posturi SET %1='X' WHERE Cod=4"_s.arg(regula));
        // Puts the post and the answer back to unread; otherwise the second round would begin with
        // ana's scan from the first.
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post4='NO', Raspuns1=NULL"_s);
        Deschide(4);
        Scaneaza(u"ANAparola1"_s);
        Scaneaza(u"010100030001"_s);
        // The second click finds the answer already stored, and must not be reported as a refusal.
        for (int i = 0; i < 2; ++i) salveaza(u"Nu"_s); // clicked twice
        EXPECT_EQ(stocat(), "ana|Nu");
        EXPECT_TRUE(Mesaj().isHidden());

        Scaneaza(u"USER00003parola2"_s);
        Scaneaza(u"010100030001"_s);
        EXPECT_EQ(Mesaj().Fundal(), clRed);
        Scaneaza(u"LOCR5"_s); // is not refused, and leaves the questions in sight
        EXPECT_TRUE(Mesaj().isHidden());
        // "Nu" is what the row already holds, so nothing is lost and nothing is said. "Da" differs
        // from it, and its refusal has to be shown.
        salveaza(u"Nu"_s);
        EXPECT_TRUE(Mesaj().isHidden());
        salveaza(u"Da"_s);
        EXPECT_TRUE(Mesaj().isVisible());
        EXPECT_EQ(Mesaj().Text(), "Rescanare blocată. Scanat anterior de ana");
        EXPECT_EQ(Mesaj().Fundal(), clRed);

        Scaneaza(u"ADMx1"_s);
        Scaneaza(u"010100030001"_s);
        salveaza(u"Da"_s);
        EXPECT_TRUE(Mesaj().isHidden());
        // The administrator's "Da" leaves the row at ana's "Nu" as well, but brings up no message.
        EXPECT_EQ(stocat(), "ana|Nu");
    }
}

// The letters of a command would choose the answer that begins with them.
TEST_F(Coduri, AScannedCommandChangesNoAnswer) {
    CuSatelitiiReali = true;
    Deschide(4);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100030001"_s);
    auto& raspunsuri = *Control<QListWidget>("list0");
    const auto alege = [&](const QString& text) {
        const QListWidgetItem* raspuns = raspunsuri.findItems(text, Qt::MatchExactly).value(0);
        // A real click at the middle of the item gives the list the focus, as an operator would.
        // From there the D of DOC2 could move the choice from "Nu" to "Da".
        Click(*raspunsuri.viewport(), raspunsuri.visualItemRect(raspuns).center());
    };
    for (const bool manual : {false, true}) {
        Control<QCheckBox>("cbxManual")->setChecked(manual);
        alege(u"Nu"_s);
        Scaneaza(u"DOC2"_s);
        // Has to stop the test when it fails, because the next line takes the first selected item.
        ASSERT_EQ(raspunsuri.selectedItems().size(), 1);
        EXPECT_EQ(raspunsuri.selectedItems()[0]->text(), "Nu");
    }
}

// Readers type with or without Enter, on any keyboard layout.
TEST_F(Coduri, KeysBecomeOneCodeEach) {
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    TSatelitProba::Ia();

    Scrie(u"doc1"_s);
    // Without Enter the code is still open at this point. The pause that follows ends it, and then
    // two calls are heard.
    EXPECT_EQ(TSatelitProba::Ia(), "");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.size() == 2; }, 1000));
    EXPECT_EQ(TSatelitProba::Ia(), "ArataDocument 1, DupaCod");

    Control<QLineEdit>("edtCititor")->setFocus(); // which sees the keys, too
    Scaneaza(u"DOC2"_s);
    // The condition never holds, so this waits the full 200 ms, in which a second reading of the
    // same keys would show up.
    Asteapta([] { return false; }, 200);
    EXPECT_EQ(TSatelitProba::Ia(), "ArataDocument 2, DupaCod");
    EXPECT_EQ(Control<QLineEdit>("edtCititor")->text(), "");

    // Two codes that waited while the window was busy: told apart by the times of their keys.
    Scrie(u"doc3"_s, 1000);
    // The keys carry times of their own, 1000 and 2000. The gap separates doc3 from doc4 although
    // no time passes between the calls, and the Enter at 2000 belongs to doc4.
    Scrie(u"doc4"_s, 2000);
    Tasta(Qt::Key_Return, {}, {}, 2000);
    EXPECT_EQ(TSatelitProba::Ia(), "ArataDocument 3, DupaCod, ArataDocument 4, DupaCod");

    // F5 shows document 5 at once, without DupaCod, and does not break the code that was begun.
    // The keypad's 7 and the space are left out of it, so "do" and "c6" still join into doc6; nor
    // does the space tick the box for manual entry.
    Scrie(u"do"_s);
    Tasta(Qt::Key_F5);
    Tasta(Qt::Key_7, Qt::KeypadModifier, u"7"_s);
    Tasta(Qt::Key_Space, {}, u" "_s);
    Scaneaza(u"c6"_s);
    EXPECT_EQ(TSatelitProba::Ia(), "ArataDocument 5, ArataDocument 6, DupaCod");
    EXPECT_FALSE(Control<QCheckBox>("cbxManual")->isChecked());
}

// At a typist's speed nothing but Enter ends a code; a reader's code counts alone.
TEST_F(Coduri, CodesTypedByHandEndWithEnter) {
    Deschide(3);
    // The time given to the keys, in milliseconds. It moves on with each key, so slow typing is
    // tested without waiting for it.
    quint64 ora = 1000;
    const auto tasteaza = [&](const QString& text, int ms) {
        for (const QChar c : text) Scrie(c, ora += quint64(ms));
    };
    const auto enter = [&] { Tasta(Qt::Key_Return, {}, {}, ora += 60); };
    tasteaza(u"ANApaarola1"_s, 180);
    // Six deletions turn ANApaarola1 into ANApa, and the five keys that follow complete
    // ANAparola1.
    for (int i = 0; i < 6; ++i) Tasta(Qt::Key_Backspace, {}, {}, ora += 180);
    tasteaza(u"rola1"_s, 180);
    EXPECT_EQ(Control<QLineEdit>("edtCititor")->text(), "ANAparola1");
    Asteapta([] { return false; }, 200);
    EXPECT_FALSE(Logat());
    enter();
    EXPECT_TRUE(Logat());
    EXPECT_EQ(Control<QLineEdit>("edtCititor")->text(), "");
    TSatelitProba::Ia();

    tasteaza(u"doc1"_s, 60); // quick, and yet no reader
    Asteapta([] { return false; }, 200);
    EXPECT_EQ(TSatelitProba::Ia(), "");
    enter();
    EXPECT_EQ(TSatelitProba::Ia(), "ArataDocument 1, DupaCod");

    // A stray key, and then a reader without Enter.
    tasteaza(u"x"_s, 500), ora += 500;
    // With the extra 500 ms, the first digit comes 550 ms after the stray x, which is dropped. At
    // 50 ms a key the code then ends without Enter, whereas doc1 at 60 ms a key stayed open.
    tasteaza(u"010100030001"_s, 50);
    EXPECT_TRUE(Asteapta([this] { return Post3(3) == u"ana"_s; }, 1000));
    EXPECT_EQ(Jurnal(), "InregistreazaCitirea|010100030001\nLogin|ANA");
}

TEST_F(Coduri, CodesAreTypedByHandWhileManualEntryIsOn) {
    Deschide(3);
    Tasta(Qt::Key_F12);
    QLineEdit& cititor = *Control<QLineEdit>("edtCititor");
    EXPECT_TRUE(cititor.hasFocus());
    Scrie(u"USER00002"_s);
    EXPECT_EQ(cititor.text(), "USER00002");
    EXPECT_EQ(cititor.echoMode(), QLineEdit::Password) << "a password follows";
    Asteapta([] { return false; }, 200);
    EXPECT_FALSE(Logat()) << "a pause does not end a code typed by hand";

    // With a question unanswered, the Enter of the scan is refused. The typed text stays in the
    // field, so once the answers are complete a single Enter logs in.
    TSatelitProba::ToateRaspunsurile = false;
    Scaneaza(u"parola1"_s);
    EXPECT_EQ(Dialoguri.join('|'), "Nu sa răspuns la toate întrebările!");
    EXPECT_EQ(cititor.text(), "USER00002parola1");
    TSatelitProba::ToateRaspunsurile = true;
    Tasta(Qt::Key_Return);
    EXPECT_TRUE(Logat());
    EXPECT_EQ(cititor.text(), "");
    EXPECT_EQ(cititor.echoMode(), QLineEdit::Normal);

    TSatelitProba::ToateRaspunsurile = false;
    Control<QAction>("mnuAnuleaza")->trigger();
    EXPECT_EQ(Dialoguri.size(), 2);
    EXPECT_EQ(cititor.text(), "") << "the next code would follow it";
}

TEST_F(Coduri, LoginsComeBeforeCommandsAndNewUsersAreFound) {
    Deschide(3);
    // A login code is the prefix followed by the password, here MARA and m12345. The row is
    // changed after the window has opened, so the new login must be found without a restart.
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='MARA', Parola='m12345' WHERE UserName='vechi'"_s);
    Scaneaza(u"MARAm12345"_s); // while nobody is logged in
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: vechi (Cont vechi)");
    // Without a password the same code no longer logs in, and while nobody is logged in it ends as
    // NO USER.
    Proba.Executa(u"UPDATE {P}Utilizatori SET Parola=NULL WHERE UserName='vechi'"_s);
    Scaneaza(u"LOGOUT"_s);
    Scaneaza(u"MARAm12345"_s);
    EXPECT_EQ(Eticheta("lblCodCurent"), "NO USER");
    Scaneaza(u"ANAparola1"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='SHUTDOWN', Parola='1' WHERE UserName='ion'"_s);
    // The prefix matches ion but the password 2 does not, so the code falls through to the command
    // and Opriri becomes 1. SHUTDOWN1 below is his full login, and must not stop the program a
    // second time.
    Scaneaza(u"SHUTDOWN2"_s);
    EXPECT_EQ(Opriri, 1);
    Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='NOU', Parola='unu1234' WHERE UserName='vechi'"_s);
    Scaneaza(u"NOUunu1234"_s);
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: vechi (Cont vechi)");
    EXPECT_EQ(Mesaj().Text(), QString(21, '_')) << "a login is no code that was not found";
    EXPECT_FALSE(Jurnal().contains(u"CodBareNegasit"_s));
    Scaneaza(u"SHUTDOWN1"_s);
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: ion (Ion)");
    EXPECT_EQ(Opriri, 1);
}

TEST_F(Coduri, AViewThatFailsDoesNotCostTheRead) {
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    // The satellite fails when it is told of the element. The row must hold ana all the same, and
    // the message takes a strip of 70 pixels at the bottom of its parent.
    TSatelitProba::ElementGasitEsueaza = true;
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Post3(3), "ana");
    EXPECT_TRUE(Mesaj().isVisible());
    EXPECT_EQ(Mesaj().Text(), "Text: tabel stricat");
    EXPECT_EQ(Mesaj().height(), 70);
    EXPECT_EQ(Mesaj().geometry().bottom(), Mesaj().parentWidget()->rect().bottom());
}

// The operator sees what happens, may leave, and the next code after the server's return counts.
TEST_F(Coduri, TheServerGoesAndComesBack) {
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    StopTestServer(u"MySQL"_s);
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Mesaj().Fundal(), clRed);
    EXPECT_TRUE(Mesaj().isVisible());
    EXPECT_GT(Mesaj().Text().size(), 10);
    EXPECT_EQ(Dialoguri.size(), 1) << "the question whether to connect anew: " << Dialoguri.join('|').toStdString();
    // The server is still away: the code fails again, but ana stays logged in, so that after the
    // return her next scan is stored without a new login.
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Mesaj().Fundal(), clRed);
    EXPECT_TRUE(Logat());

    StartTestServer(u"MySQL"_s);
    Scaneaza(u"010100030001"_s);
    EXPECT_TRUE(Mesaj().isHidden());
    EXPECT_EQ(Post3(3), "ana");

    StopTestServer(u"MySQL"_s);
    // Logging off must work without the server too; otherwise codes scanned after its return would
    // be stored for somebody who has left.
    Scaneaza(u"LOGOUT"_s);
    EXPECT_FALSE(Logat());
    EXPECT_EQ(F->dmTalvikC().NVConn().UserNameTalvik, "");
    StartTestServer(u"MySQL"_s);
    Scaneaza(u"010100010001"_s);
    EXPECT_EQ(Eticheta("lblCodCurent"), "NO USER");
}

// Codes come while the program waits for the server, over the question whether to connect again, and while it waits once more.
TEST_F(Coduri, CodesWaitForTheServerInTheirOrder) {
    const auto cod = [this] { Scaneaza(u"010100030001"_s); };
    const auto delogare = [this] { Control<QTimer>("TimerLogoff")->start(1); };
    const auto reimprospatare = [this] {
        // The click is queued rather than made here, so that it runs inside the wait below, like a
        // click from the operator.
        QTimer::singleShot(0, F.get(), [this] { Control<QAbstractButton>("btnRefresh_2")->click(); });
    };
    const auto ambele = [this, delogare, reimprospatare] {
        QTimer::singleShot(0, F.get(), delogare); // due only once the question stands
        reimprospatare();
    };
    // For "a code", ana's scan of window 3 goes on after the return, window 1 typed during the
    // first attempt is still hers, and window 4 comes after ion's login over the question: "ana
    // ana ion". If the log-off comes first, window 1 finds no user and window 3 was not scanned:
    // "NO NO ion". A refused question leaves all three at NO.
    const struct {
        const char* Nume;
        std::function<void()> Intreaba;
        bool Manual, Raspuns;
        QString Citite; // windows 1, 3 and 4
    } cazuri[] = {
        {"a code", cod, false, true, u"ana ana ion"_s},
        {"a code, with manual entry", cod, true, true, u"ana ana ion"_s},
        {"the log-off", delogare, false, true, u"NO NO ion"_s},
        {"a refresh", reimprospatare, false, true, u"ana NO ion"_s},
        {"a refresh, with the log-off due", ambele, false, true, u"ana NO ion"_s},
        {"a code that is given up", cod, false, false, u"NO NO NO"_s},
        {"a refresh that is given up", reimprospatare, false, false, u"NO NO NO"_s},
    };
    SetEventErrorHandler([](const Exception&) {}); // of the last one
    const auto gata = qScopeGuard([] { SetEventErrorHandler({}); });
    CuSatelitiiReali = true;
    for (const auto& c : cazuri) {
        SCOPED_TRACE(c.Nume);
        Proba.Executa(u"UPDATE {P}ferestre_{Y} SET Post3='NO'"_s);
        // The check at the end counts the log's entries, so those of the case before must go.
        Proba.Executa(u"DELETE FROM {P}log_{Y}"_s);
        Deschide(3);
        Scaneaza(u"ANAparola1"_s);
        QCheckBox& manual = *Control<QCheckBox>("cbxManual");
        manual.setChecked(c.Manual);

        // Keys and clicks wait for the window while it connects; the second code comes from a reader without Enter.
        QStringList coduri = {u"010100010001\r"_s, u"010100040001"_s};
        QTimer ceas; // as that of the summaries, which use the connection
        ceas.setSingleShot(true);
        TSqlConnection& con = F->dmTalvikC().NVConn().ucDL();
        // Runs before each attempt to connect. The first attempt gets window 1's code and the
        // second gets window 4's; the attempt after the server's return finds the list empty and
        // adds nothing.
        con.BeforeConnect = [&] {
            if (coduri.isEmpty()) return;
            ceas.start(0);
            for (const QChar litera : coduri.takeFirst())
                QApplication::postEvent(F->windowHandle(),
                                        new QKeyEvent(QEvent::KeyPress,
                                                      litera == u'\r' ? int(Qt::Key_Return) : litera.unicode(), {},
                                                      litera));
            // Besides the code, a click on the box for manual entry is posted. It has to wait like
            // the keys, so LaDialog checks that the box has not changed.
            const QPointF loc = manual.mapTo(F.get(), QPoint(5, manual.height() / 2));
            for (const auto tip : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
                QApplication::postEvent(F->windowHandle(), new QMouseEvent(tip, loc, F->mapToGlobal(loc),
                                                                           Qt::LeftButton, Qt::LeftButton, {}));
        };
        int intrebari = 0;
        LaDialog = [&] {
            // What is still in the queue is lost here, so the program must have taken over the
            // waiting keys before it opens its question.
            QCoreApplication::removePostedEvents(F->windowHandle()); // as Qt does when a message opens over it
            EXPECT_EQ(manual.isChecked(), c.Manual) << "clicked";
            // The timer was started with 0 ms, so it would have fired if events had been run
            // freely during the attempt to connect.
            EXPECT_TRUE(ceas.isActive());
            if (++intrebari == 1) {
                // The first question is closed by ion's scan, which counts as agreeing to connect
                // again. The server is still away, so a second question follows; it returns just
                // before that one is answered.
                RaspunsDialog = ScaneazaPesteMesaj(QMessageBox::Critical, u"USER00003parola2"_s);
            } else {
                StartTestServer(u"MySQL"_s);
                RaspunsDialog = c.Raspuns;
            }
        };
        StopTestServer(u"MySQL"_s);
        c.Intreaba();
        Asteapta([&] { return intrebari == 2; });
        // Gives the codes that waited time to be read, and a third question time to appear and
        // fail the count below.
        Asteapta([] { return false; }, 100);
        // Both functions refer to variables of this round, and must be gone before those end.
        con.BeforeConnect = {};
        LaDialog = {};
        EXPECT_EQ(intrebari, 2);
        EXPECT_EQ(Post3(1) + u' ' + Post3(3) + u' ' + Post3(4), c.Citite);
        // Each window that was read has one entry in the log: "ana NO ion" has one NO, so 3 - 1 =
        // 2. A code read twice would show here, though not in the rows.
        EXPECT_EQ(Jurnal().count(u"InregistreazaCitirea"_s), 3 - c.Citite.count(u"NO"_s));
    }
}

TEST_F(Coduri, AWorkstationStartsWithoutServer) {
    StopTestServer(u"MySQL"_s);
    Deschide(4); // asks questions
    EXPECT_TRUE(Dialoguri.value(0).endsWith(u"Eroare de conectare la server."_s)) << Dialoguri.join('|').toStdString();
    StartTestServer(u"MySQL"_s);
    Scaneaza(u"ANAparola1"_s);
    EXPECT_TRUE(Logat());
    // The questions of the post could not be loaded at the start; they must be there once the
    // login has connected.
    EXPECT_EQ(F->dmTalvikC().Post.SListNrIntreb.Count(), 2);
}

// After an error the connection is closed until somebody needs it.
TEST_F(Coduri, TheTrackingWindowConnectsAnewOrSaysThatItCannot) {
    QStringList erori;
    SetEventErrorHandler([&](const Exception& e) { erori << e.Message(); });
    const auto gata = qScopeGuard([] { SetEventErrorHandler({}); });
    CuSatelitiiReali = true;
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    const auto oferte = [this] {
        Control<QAbstractButton>("btnRefresh_2")->click();
        return F->findChild<TDBGridFilter*>(u"dbgfOferte"_s)->CDS()->RecordCount();
    };
    Control<QComboBox>("cboxPerioadaOf")->setCurrentText(QString::number(Proba.Azi.Year()));
    Control<QAbstractButton>("cbxDoarComandCurenta")->setChecked(false);
    EXPECT_EQ(oferte(), 3);
    // The error of this code closes the connection. The offer is then deleted through the test's
    // own connection, so a count of 2 shows that the window connected and read again instead of
    // keeping its 3 rows.
    Scaneaza(u"DOCx"_s);
    Proba.Executa(u"DELETE FROM Oferte_{Y} WHERE CodUnicOferta=103"_s);
    EXPECT_EQ(oferte(), 2);
    EXPECT_EQ(erori, QStringList());

    Scaneaza(u"DOCx"_s);
    StopTestServer(u"MySQL"_s);
    oferte();
    EXPECT_EQ(erori.size(), 1);
}

TEST_F(Coduri, WithoutCodesTheUserIsLoggedOff) {
    Proba.Executa(u"UPDATE {P}Posturi SET MinuteLogout=2 WHERE Cod=3"_s);
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    QTimer& ceas = *Control<QTimer>("TimerLogoff");
    // Two minutes are 120000 ms; the limit leaves one second for what has passed since the scan.
    EXPECT_GT(ceas.remainingTime(), 119000);
    ceas.start(30); // time passes
    Scaneaza(u"doc1"_s);
    EXPECT_GT(ceas.remainingTime(), 119000) << "every code begins the time anew";
    Tasta(Qt::Key_F12);
    Control<QCheckBox>("cbxManual")->setFocus(); // as any list that was clicked
    // The log-off has to come even while manual entry is on and the focus is elsewhere. The next
    // scan is then read as a code again, though nobody has switched manual entry off.
    ceas.start(30);
    EXPECT_TRUE(Asteapta([&] { return !Logat(); }));
    Scaneaza(u"ANAparola1"_s);
    EXPECT_TRUE(Logat()) << "manual entry has ended with its user";
}

// Whoever comes next, and also when the program ends after an error, which has closed the connection.
TEST_F(Coduri, ARemarkOnASummaryIsStoredForWhoTypedIt) {
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Campuri (Ordine, Nume, Tip, Lungime, RetineCineAModificat) VALUES "
                  "(1, 'Nota', 'String', 50, 'X')"_s);
    Proba.Executa(u"UPDATE {P}Utilizatori SET CampuriModifCentrComenzi='Nota' WHERE UserName='ana'"_s);
    Proba.Executa(u"INSERT INTO {P}CentrComenzi_Numar (Numar, ID) VALUES (1, 'a')"_s);
    Proba.Executa(u"INSERT INTO {P}CentrComenzi (Numar, CodUnicComanda, CodUnicOferta, NumeFisier) VALUES "
                  "(1, 201, 101, 'Oferta 101')"_s);
    {
        // The module lives in this block alone and is gone before the window opens, which then
        // finds the new column in the table.
        const auto administrare = Proba.Post(3); // brings the column into the table
        const TNVTalvikTableNames& t = administrare->NVConn().TblNames();
        administrare->NVConn().ActualizeazaCampuriCentralizator(t.CentrComenzi_Campuri, t.CentrComenzi);
    }
    Seteaza(u"cbxCentralizator"_s, u"1"_s);
    CuSatelitiiReali = true;
    Deschide(3);
    const auto scrie = [this](const QString& nota) {
        auto& membri = *static_cast<TDBGrid*>(Control<QWidget>("dbgCentr"));
        ShowActive(*F);
        // With manual entry on, the letters go to the cell instead of being collected as a code.
        // The steps below that scan first switch it off again.
        Control<QCheckBox>("cbxManual")->setChecked(true);
        membri.SetSelectedIndex(membri.FindColumn(u"Nota"_s)->Index());
        membri.setFocus();
        Type(nota);
    };
    const auto nota = [this] { return Proba.Randuri(u"SELECT Nota, NotaModificat FROM {P}CentrComenzi"_s); };

    Scaneaza(u"ANAparola1"_s);
    // Enter finishes this remark. The later ones are left open in the cell, so the log-off or the
    // closing itself has to store them.
    scrie(u"unu"_s), Press(Qt::Key_Return);
    Control<QCheckBox>("cbxManual")->setChecked(false);
    Scaneaza(u"VECclar3"_s);
    // vechi is logged in by now, but the remark stays under ana's name.
    EXPECT_EQ(nota(), "unu|ana");

    Scaneaza(u"ANAparola1"_s);
    scrie(u"doi"_s);
    Control<QTimer>("TimerLogoff")->start(1); // she has gone
    EXPECT_TRUE(Asteapta([this] { return !Logat(); }));
    EXPECT_EQ(nota(), "doi|ana");

    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"DOCx"_s);
    EXPECT_FALSE(F->dmTalvikC().NVConn().Connected());
    scrie(u"trei"_s);
    Inchide();
    EXPECT_EQ(nota(), "trei|ana");

    // The server was away, and somebody scans over the question that holds up the end.
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    scrie(u"patru"_s);
    Control<QCheckBox>("cbxManual")->setChecked(false);
    StopTestServer(u"MySQL"_s);
    // Closing has to store the remark and meets the lost connection. The server comes back while
    // the question stands, and the scan over it agrees to connect again; its code must not be read
    // any more, so window 3 stays at NO.
    LaDialog = [this] {
        StartTestServer(u"MySQL"_s);
        RaspunsDialog = ScaneazaPesteMesaj(QMessageBox::Critical, u"010100030001"_s);
    };
    F->close();
    Inchide();
    EXPECT_EQ(nota(), "patru|ana");
    EXPECT_EQ(Post3(3), "NO");
}

// A reader on a port goes on reading while a dialog of the last code is open.
TEST_F(Coduri, CodesWaitForTheOneBeforeThem) {
    Deschide(0);
    Scaneaza(u"ANAparola1"_s);
    LaDialog = [this] {
        LaDialog = {};
        // Hands the code over directly, as a port does, with no keys for the dialog to catch. ana
        // is still logged in while the dialog stands; LOGOUT takes effect once the scan before it
        // is finished.
        F->ProceseazaCodCitit(u"LOGOUT"_s);
        EXPECT_TRUE(Logat());
    };
    Scaneaza(u"010100030001"_s);
    EXPECT_EQ(Dialoguri.join('|'), "Setați numărul postului!");
    EXPECT_FALSE(Logat());
}

// Its keys would choose what is under the mouse, and the code would be lost.
TEST_F(Coduri, AScanClosesWhatStandsOpen) {
    CuSatelitiiReali = true;
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100040001"_s);
    QMenu& diverse = *Control<QMenu>("mnuDiverse");
    const auto deschideMeniul = [&] {
        diverse.popup({});
        QApplication::processEvents(); // it gets the keys
        // With this action active, the scan's Enter would cancel ana's last read, window 4. That
        // it still holds ana shows that the menu was closed first.
        diverse.setActiveAction(Control<QAction>("mnuAnuleaza"));
    };
    deschideMeniul();
    Scaneaza(u"010100030001"_s);
    EXPECT_TRUE(diverse.isHidden());
    EXPECT_EQ(Post3(3), "ana");
    EXPECT_EQ(Post3(4), "ana");
    deschideMeniul();
    Tasta(Qt::Key_Return);
    EXPECT_EQ(Post3(3), "NO") << "by hand it chooses";

    QComboBox& perioade = *Control<QComboBox>("cboxPerioadaOf");
    const int aleasa = perioade.currentIndex();
    perioade.showPopup();
    QApplication::processEvents();
    // Marks the first entry without choosing it; the scan's Enter must not make it the current
    // one.
    perioade.view()->setCurrentIndex(perioade.model()->index(0, 0));
    Scaneaza(u"010100010001"_s);
    EXPECT_FALSE(perioade.view()->isVisible());
    EXPECT_EQ(perioade.currentIndex(), aleasa);
    EXPECT_EQ(Post3(1), "ana");

    // The first asks to connect again, so that the code before goes on; the second is nothing that a scan may agree to.
    EXPECT_TRUE(ScaneazaPesteMesaj(QMessageBox::Critical, u"010100030001"_s));
    EXPECT_FALSE(ScaneazaPesteMesaj(QMessageBox::Warning, u"010100030001"_s));
    // Window 3 was cancelled above, so a code scanned over a message has been read and not merely
    // used up in closing it.
    EXPECT_EQ(Post3(3), "ana");
}

TEST_F(Coduri, ADialogThatAsksKeepsItsKeys) {
    CuSatelitiiReali = true;
    Deschide(3);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100030001"_s);
    // The DEFECT scan does not return while its dialog is open, so the steps inside the dialog are
    // queued before it.
    QTimer::singleShot(0, F.get(), [&] {
        QWidget* intrebare = QApplication::activeModalWidget();
        ASSERT_TRUE(intrebare);
        // The text goes into the dialog, and the Enter at its end must not close it; the button
        // does that.
        Scaneaza(u"zgariat"_s);
        EXPECT_TRUE(intrebare->isVisible());
        intrebare->findChild<QAbstractButton*>(u"btnOK"_s)->click();
    });
    Scaneaza(u"DEFECT"_s);
    EXPECT_EQ(Proba.Randuri(u"SELECT Defect_info FROM {P}ferestre_{Y} WHERE Defect_user='ana'"_s).trimmed(), "zgariat");
}

} // namespace
