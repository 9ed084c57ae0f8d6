// The settings panel, what the program keeps on its computer, the reader on a port, and the hidden SQL window.
#include "tests/production/client/FereastraProba.h"

#include "design/definitions/engine/CaiNilvo.h"
#include "platform/data/ClientDataSet.h"
#include "platform/data/Field.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "production/client/readers/CititorSerial.h"
#include "production/clientcore/desktop/FormSQL.h"

#include <QAction>
#include <QComboBox>
#include <QDialog>
#include <QDir>
#include <QMdiSubWindow>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTimer>
#include <fcntl.h>
#include <stdlib.h>
#include <unistd.h>

namespace {

// Joins googletest to the window harness. A test opens the main window at a post with Deschide,
// feeds codes through Scaneaza, and looks at named controls. Stored settings are read with Setare
// after Inchide, so what is compared is what a closed window leaves behind.
class SetariClient : public testing::Test, protected TFereastraProba {
protected:
    // Gives Admin a login prefix and a password, so that the code "ADMx1" (ADM, then x1) logs the
    // administrator in.
    void SetUp() override {
        Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='ADM', Parola='x1' WHERE UserName='Admin'"_s);
    }
    // Asking is also trying: this triggers the menu action and then tells whether the panel is
    // visible. Where a test must not open the panel, it looks at pnlSetari directly.
    bool PanouDeschis() {
        Control<QAction>("mnuSetari")->trigger();
        return Control<QWidget>("pnlSetari")->isVisible();
    }
};

TEST_F(SetariClient, PanelsKeepTheirPartOfTheAreaAndTheBarCoversNone) {
    Deschide(3);
    QMdiSubWindow& panou = *F->findChildren<QMdiSubWindow*>()[0];
    const QWidget& zona = *Control<QWidget>("FZona");
    // Each comparison allows one pixel, because halving an odd size rounds down: in an area 1001
    // wide, half is 500, and a panel of 501 still passes.
    const auto jumatateaDreapta = [&] {
        return std::abs(panou.x() - zona.width() / 2) <= 1 && std::abs(panou.width() - zona.width() / 2) <= 1 &&
               std::abs(panou.height() - zona.height() / 2) <= 1;
    };
    EXPECT_TRUE(jumatateaDreapta());
    F->resize(1920, 1080);
    QApplication::processEvents();
    EXPECT_GT(zona.width(), 1900);
    EXPECT_TRUE(jumatateaDreapta());

    // Moved by its user, and opened on another screen the next time.
    panou.setGeometry(0, zona.height() / 2, zona.width(), zona.height() - zona.height() / 2);
    Deschide(3);
    QMdiSubWindow& mutat = *F->findChildren<QMdiSubWindow*>()[0];
    const QWidget& mica = *Control<QWidget>("FZona");
    // The panel was placed in an area more than 1900 wide and is now shown in one below 1300. Its
    // stored place must therefore be fitted to the new area: still the full width, still at the
    // bottom.
    EXPECT_LT(mica.width(), 1300);
    EXPECT_EQ(mutat.width(), mica.width());
    EXPECT_NEAR(mutat.geometry().bottom(), mica.rect().bottom(), 1);

    Scaneaza(u"ANAparola1"_s);
    // Makes the next element scan fail so that the message bar appears. It is switched off again
    // before the second scan, which must give the panel back exactly the geometry noted here.
    TSatelitProba::ElementGasitEsueaza = true;
    const QRect inainte = mutat.geometry();
    Scaneaza(u"010100030001"_s); // the bar tells of the error
    QApplication::processEvents();
    ASSERT_TRUE(Mesaj().isVisible());
    // Both edges are mapped to the main window, since positions of different widgets can't be
    // compared directly. y grows downwards, so a smaller value means that the panel ends above the
    // bar.
    const int jos = mutat.mapTo(F.get(), mutat.rect().bottomLeft()).y();
    EXPECT_LT(jos, Mesaj().mapTo(F.get(), QPoint()).y());
    TSatelitProba::ElementGasitEsueaza = false;
    Scaneaza(u"010100030001"_s);
    QApplication::processEvents();
    EXPECT_EQ(mutat.geometry(), inainte);
}

TEST_F(SetariClient, TheScreenShowsItsPostAndWhoMaySetIt) {
    Deschide(3);
    EXPECT_EQ(Eticheta("lblPostCurent"), "Post 3: Asamblare");
    Control<QAction>("mnuSetari")->trigger();
    // value(0) gives an empty string when no dialog was shown, so a missing refusal fails the
    // check instead of reading past the list.
    EXPECT_TRUE(Dialoguri.value(0).contains(u"Admin"_s));
    EXPECT_TRUE(Control<QWidget>("pnlSetari")->isHidden());
    Deschide(0);
    EXPECT_EQ(Eticheta("lblPostCurent"), "Setați numărul postului!");
}

TEST_F(SetariClient, OnlyTheAdministratorChangesAWorkingPost) {
    // With only ana permitted at post 3, Ion's correct badge becomes one of the failing codes
    // below.
    Proba.Executa(u"UPDATE {P}Posturi SET UtilizatoriPermisi='ana' WHERE Cod=3"_s);
    Deschide(3);
    EXPECT_FALSE(PanouDeschis());
    Scaneaza(u"ANAparola1"_s);
    EXPECT_FALSE(PanouDeschis());
    // Both codes end in an error that leaves the connection closed. That must not count as a
    // server that can't be reached, in which case the panel opens for anybody, as the end of this
    // test shows.
    for (const QString& gresit : {u"DOCX"_s, u"USER00003parola2"_s}) { // Ion may not work here
        Scaneaza(gresit);
        EXPECT_FALSE(F->dmTalvikC().NVConn().Connected()) << "an error closes the connection";
        EXPECT_FALSE(PanouDeschis()) << gresit.toStdString();
    }
    Scaneaza(u"ADMx1"_s);
    EXPECT_TRUE(PanouDeschis());
    Scrie(u"7"_s);
    // The condition is never true, so this just lets the whole waiting time pass. A key wrongly
    // taken for a code would have changed the user label by then.
    Asteapta([] { return false; }, 200);
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: Admin ()") << "keys belong to the panel now";

    // Empties the reader's field so that nothing left in it gets in front of the next code.
    Control<QLineEdit>("edtCititor")->clear();
    // Breaks the connection while the administrator's panel is open; logging off has to close the
    // panel in that state too.
    Scaneaza(u"DOCX"_s);
    F->LogOff(); // as after some minutes without a code
    EXPECT_FALSE(Control<QWidget>("pnlSetari")->isVisible()) << "open to the next one";

    StopTestServer(u"MySQL"_s);
    Deschide(3);
    EXPECT_TRUE(PanouDeschis()) << "somebody must be able to name the right server";
}

TEST_F(SetariClient, SavingStoresConnectionAndPostAndAsksForANewRun) {
    Deschide(3);
    // The last number is the server's port, the ones before it are knocked first. The panel shows
    // and changes just the last one.
    F->dmTalvikC().NVConn().Setari.PortList = u"7000, 7001, 3306"_s;
    Scaneaza(u"ADMx1"_s);
    ASSERT_TRUE(PanouDeschis());
    EXPECT_EQ(Control<QLineEdit>("edtPort")->text(), "3306");
    Control<QLineEdit>("edtPort")->setText(u"3307"_s);
    Control<QLineEdit>("edtLocatie")->setText(u" R1 "_s);
    QStringList refuzuri;
    SetEventErrorHandler([&](const Exception& e) { refuzuri << e.Message(); });
    // The handler holds a reference to refuzuri. The guard is declared after the list and so runs
    // before the list is destroyed, also when an assertion leaves the test early.
    const auto gata = qScopeGuard([] { SetEventErrorHandler({}); });
    QSpinBox& post = *Control<QSpinBox>("UpDownPost");
    // One above the highest post is the smallest number that must be refused. The window then
    // stays open, and the same button works once the number is valid.
    const int preaMare = F->dmTalvikC().NVConn().NrMaxPosturi() + 1;
    post.setValue(preaMare);
    Control<QPushButton>("btnSalveazaSiInchide")->click();
    EXPECT_EQ(refuzuri, QStringList(u"Postul %1 nu există!"_s.arg(preaMare)));
    EXPECT_TRUE(F->isVisible());
    post.setValue(8);
    Control<QPushButton>("btnSalveazaSiInchide")->click();
    EXPECT_TRUE(F->TrebuieRepornit());
    EXPECT_FALSE(F->isVisible());
    Inchide();
    EXPECT_EQ(Setare(u"NrPost"_s), "8");
    EXPECT_EQ(Setare(u"Locatie"_s), "R1");
    TSetariConexiune s;
    s.Citeste(false);
    // Everything up to the last comma is kept as it was typed, with its blank, and the new port
    // follows without one: "7000, 7001, 3306" becomes "7000, 7001,3307".
    EXPECT_EQ(s.PortList, "7000, 7001,3307") << "the ports that are knocked stay";
    EXPECT_EQ(s.Password, Proba.Setari.Password);
}

TEST_F(SetariClient, ABufferPostThatThePlantHasNotGotIsRefused) {
    const QString nume = u"edtBufferFerIntrePosturi_NrPost"_s;
    Seteaza(nume, u"2"_s);
    Deschide(3);
    Scaneaza(u"ADMx1"_s);
    ASSERT_TRUE(PanouDeschis());
    const QString preaMare = QString::number(F->dmTalvikC().NVConn().NrMaxPosturi() + 1);
    const auto salveaza = [&](const QString& nr) {
        QLineEdit& post = *Control<QLineEdit>(qPrintable(nume));
        post.setText(nr);
        // setText doesn't emit textEdited, so the signal is sent by hand, as if the number had
        // been typed.
        post.textEdited(nr);
        Control<QPushButton>("btnSalveazaSiInchide")->click();
    };
    QStringList refuzuri;
    SetEventErrorHandler([&](const Exception& e) { refuzuri << e.Message(); });
    const auto gata = qScopeGuard([] { SetEventErrorHandler({}); });
    salveaza(preaMare);
    EXPECT_EQ(refuzuri, QStringList(u"Postul %1 nu există!"_s.arg(preaMare)));
    Inchide();
    // The refused number must not have replaced the stored one, not even after the window is
    // closed.
    EXPECT_EQ(Setare(nume), "2");

    StopTestServer(u"MySQL"_s);
    Deschide(3);
    ASSERT_TRUE(PanouDeschis());
    salveaza(u"25"_s);
    Inchide();
    EXPECT_EQ(Setare(nume), "25") << "without a connection the plant's number of posts is not known";
}

TEST_F(SetariClient, LocalSettingsActAtOnceAndAreKept) {
    // The stored values include ones that can't stand: 7 comes back as 0 in the table at the end,
    // and the port that doesn't exist gives way to "Tip tastatura". The coefficient 2.5 must
    // survive unchanged.
    Seteaza(u"rgrpEtichetaTextAuto"_s, u"7"_s);
    Seteaza(u"edtCoefMulAfisCitiri"_s, u"2.5"_s);
    Seteaza(u"cbxTabelTipContorCitiri"_s, u"1"_s);
    Seteaza(u"dscboxInputPort"_s, u"/dev/nu-este"_s);
    Deschide(3);
    Scaneaza(u"ADMx1"_s);
    ASSERT_TRUE(PanouDeschis());
    EXPECT_EQ(Control<QComboBox>("dscboxInputPort")->currentText(), "Tip tastatura");

    QCheckBox& text = *Control<QCheckBox>("cbxText");
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>().size(), 1);
    // An unusual geometry, so that a panel made anew at its default place would be noticed. The
    // stored FormText values at the end come from it as well.
    F->findChildren<QMdiSubWindow*>()[0]->setGeometry(100, 90, 320, 240);
    text.click();
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>().size(), 0);
    text.click();
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>()[0]->geometry(), QRect(100, 90, 320, 240));

    Control<QCheckBox>("cbxDoiUtilizatoriSimultan")->click();
    EXPECT_TRUE(F->dmTalvikC().DoiUtilizatoriSimultan);
    Control<QLineEdit>("edtCaleFisierBarcodeTXT")->insert(u"/usr"_s);
    // Must be queued before the click: the folder dialog is modal and click() doesn't return until
    // it is closed. The timer fires in the dialog's own event loop and presses its button.
    QTimer::singleShot(0, [] {
        auto& alege = *static_cast<QDialog*>(QApplication::activeModalWidget());
        alege.findChild<QPushButton*>(u"Button1"_s)->click();
    });
    Control<QPushButton>("btnCaleFisierBarcodeTXT")->click();
    EXPECT_EQ(F->dmTalvikC().CaleFisierBarcodeTXT, "/usr/");
    QCheckBox& contor = *Control<QCheckBox>("cbxTabelTipContorCitiri");
    EXPECT_TRUE(contor.isChecked());
    // Ticking this box clears and disables the other one. Unticking it enables the other again but
    // doesn't bring its tick back, which is why "0" is stored for a setting that began as 1.
    Control<QCheckBox>("cbxVerifPerStatieLaContorCitiri")->click();
    EXPECT_FALSE(contor.isChecked() || contor.isEnabled());
    Control<QCheckBox>("cbxVerifPerStatieLaContorCitiri")->click();
    EXPECT_TRUE(!contor.isChecked() && contor.isEnabled());
    Inchide();

    const std::pair<const char*, const char*> valori[] = {{"rgrpEtichetaTextAuto", "0"},
                                                          {"edtCoefMulAfisCitiri", "2.5"},
                                                          {"cbxTabelTipContorCitiri", "0"},
                                                          {"dscboxInputPort", "Tip tastatura"},
                                                          {"cbxDoiUtilizatoriSimultan", "1"},
                                                          {"FormText_Left", "100"},
                                                          {"FormText_Hieght", "240"},
                                                          {"Lang", "Romana"},
                                                          {"cbxDocument", "1"}};
    for (const auto& [nume, valoare] : valori) EXPECT_EQ(Setare(nume), valoare) << nume;
}

// A pair of pseudo-terminals stands for the reader; a link keeps its name when it is plugged in again.
class TCititorProba {
public:
    // Port is built from FFolder, so FFolder has to stay declared before it: members are
    // initialised in the order of their declaration.
    TCititorProba() : Port(FFolder.filePath(u"cititor"_s)) { Conecteaza(); }
    ~TCititorProba() { Deconecteaza(); }
    void Conecteaza() {
        // O_CLOEXEC keeps programs started meanwhile from inheriting the master. A copy held by
        // one of them would keep the line alive after Deconecteaza.
        FMaster = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
        if (FMaster < 0 || grantpt(FMaster) != 0 || unlockpt(FMaster) != 0) throw std::runtime_error("no terminal");
        // QFile::link doesn't replace an existing file, so the old link goes first. The new
        // terminal may have another number; the name in Port stays the same.
        QFile::remove(Port);
        QFile::link(ptsname(FMaster), Port);
    }
    // Closing the master hangs up the other end, which looks to the program like a reader that was
    // unplugged.
    void Deconecteaza() { close(FMaster); }
    void Trimite(const QByteArray& bytes) { EXPECT_EQ(write(FMaster, bytes.constData(), bytes.size()), bytes.size()); }

private:
    QTemporaryDir FFolder;
    int FMaster = -1;

public:
    const QString Port;
};

// Here both boxes are stored as ticked, a state that clicking can't produce. Reading has to apply
// the panel's rule and drop the dependent one.
TEST_F(SetariClient, StoredSettingsObeyTheRulesOfThePanel) {
    TRegistru registru(rdUtilizator, CheieSetariClient);
    registru.WriteBool(u"cbxTabelTipContorCitiri"_s, true);
    registru.WriteBool(u"cbxVerifPerStatieLaContorCitiri"_s, true);
    TSetariLocale setari;
    setari.Citeste(registru);
    EXPECT_FALSE(setari.Ferestre.contains(u"cbxTabelTipContorCitiri"_s));
    EXPECT_EQ(setari.BufferNrPost, 1);
}

TEST_F(SetariClient, AReaderOnAPort) {
    TCititorProba cititor;
    Seteaza(u"dscboxInputPort"_s, cititor.Port);
    Deschide(3);
    ASSERT_EQ(Dialoguri.join('|'), "");
    EXPECT_TRUE(Control<QCheckBox>("cbxManual")->isHidden());
    // The login code comes in two pieces with blanks around it, and the second piece brings
    // another code along. The line ends must separate them into "ANAparola1" and "doc1".
    cititor.Trimite(" ANApar");
    Asteapta([] { return false; }, 50);
    cititor.Trimite("ola1 \r\ndoc1\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 1"); }));
    EXPECT_TRUE(Logat());

    // Unanswered questions make doc4 open a dialog. While it is open doc5 arrives, and it must be
    // kept and carried out afterwards.
    TSatelitProba::ToateRaspunsurile = false;
    LaDialog = [&] {
        LaDialog = {};
        TSatelitProba::ToateRaspunsurile = true;
        cititor.Trimite("doc5\r\n");
        Asteapta([] { return false; }, 50);
    };
    cititor.Trimite("doc4\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 5"); }))
        << "it came with a dialog open";

    // Who doesn't want to connect again gives up the codes that wait.
    LaDialog = [&] {
        LaDialog = {};
        cititor.Trimite("doc3\r\n");
        Asteapta([] { return false; }, 50);
        StartTestServer(u"MySQL"_s);
    };
    StopTestServer(u"MySQL"_s);
    cititor.Trimite("010100030001\r\n");
    EXPECT_TRUE(Asteapta([&] { return Dialoguri.size() == 2; }));
    cititor.Trimite("doc2\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 2"); }));
    // doc3 was sent before doc2. As doc2 has been carried out by now, doc3 would have shown up
    // already if it had been kept.
    EXPECT_FALSE(TSatelitProba::Auzite.contains("ArataDocument 3"));
    // Takes away what was heard so far, so that the wait for doc2 after plugging in again can't be
    // met by the earlier one.
    TSatelitProba::Ia();

    cititor.Deconecteaza();
    EXPECT_TRUE(Asteapta([&] { return Eticheta("lblCodCurent").startsWith(cititor.Port); }));
    cititor.Conecteaza();
    // Nobody presses anything here: the program has to find the port again by itself and clear its
    // message.
    EXPECT_TRUE(Asteapta([&] { return Eticheta("lblCodCurent").isEmpty(); }));
    cititor.Trimite("doc2\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 2"); }));
    Inchide();
    EXPECT_EQ(Setare(u"dscboxInputPort"_s), cititor.Port);
}

// A program of the desktop plays the sound; this one only notes it.
TEST_F(SetariClient, AReadIsHeard) {
    QTemporaryDir folder;
    const QString sunet = folder.filePath(u"ok.wav"_s), auzit = folder.filePath(u"auzit"_s);
    const auto scrie = [](const QString& cale, const QByteArray& text) {
        QFile f(cale);
        EXPECT_TRUE(f.open(QIODevice::WriteOnly));
        f.write(text);
        // The file is made executable because the same helper also writes the script that plays
        // the part of the player.
        f.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    };
    scrie(sunet, "RIFF");
    Seteaza(u"edtFisierSunetOK"_s, sunet);
    const QByteArray cale = qgetenv("PATH");
    // The search path is reduced to the test's folder, so a player installed on the computer isn't
    // found and the first opening must complain.
    qputenv("PATH", QFile::encodeName(folder.path()));
    Deschide(3);
    EXPECT_EQ(Dialoguri.join('|').toStdString(), "Fișier de sunet la înregistrarea citirii:\n" + sunet.toStdString() +
                                                     ": lipsește un program de redare (pw-play, paplay, aplay)");

    scrie(folder.filePath(u"paplay"_s), "#!/bin/sh\necho \"$1\" >" + QFile::encodeName(auzit));
    Deschide(3);
    // The real path is back before the scans. The sound reaches the script only if the player was
    // chosen when the window opened.
    qputenv("PATH", cale);
    EXPECT_EQ(Dialoguri.size(), 1);
    Scaneaza(u"ANAparola1"_s);
    Scaneaza(u"010100030001"_s);
    // The player is a process of its own, and the shell creates the file before echo fills it.
    // Hence the wait for a size above zero, not for the file to exist.
    EXPECT_TRUE(Asteapta([&] { return QFileInfo(auzit).size() > 0; }));
}

TEST_F(SetariClient, TheWindowSpeaksTheChosenLanguage) {
    // Writes the translation tables and removes them again in its destructor, so they are gone for
    // later tests even when an assertion ends this one early.
    struct TLimbi { // beside the program
        const QString Folder = FolderProgram() + u"Translation"_s;
        explicit TLimbi(const std::vector<std::array<QString, 2>>& texte) {
            QDir().mkpath(Folder);
            TClientDataSet t;
            for (const char* camp : {"Nume", "Text", "Traducere"}) t.FieldDefs().Add(camp, ftWideString, 100);
            t.FieldDefs().Add(u"Categorie"_s, ftInteger);
            t.CreateDataSet();
            // Saved while the table has no rows: for Romanian the program's own texts have to
            // appear. The same table is saved as English once it is filled.
            t.SaveToFile(Folder + u"/Romana.cds"_s);
            for (const auto& [text, tradus] : texte) {
                t.Append();
                // Texts whose key begins with "rs" are entered by name, the others by the Romanian
                // text itself.
                t.Fields(0).SetAsString(text.startsWith(u"rs"_s) ? text : u""_s);
                t.Fields(1).SetAsString(text);
                t.Fields(2).SetAsString(tradus);
                t.Fields(3).SetAsInteger(0);
                t.Post();
            }
            t.SaveToFile(Folder + u"/English.cds"_s);
        }
        ~TLimbi() { QDir(Folder).removeRecursively(); }
    } limbi({{u"Setări"_s, u"Settings"_s},
             {u"Text"_s, u"Notes"_s},
             {u"Nr. document"_s, u"Document no."_s},
             {u"rsUtilizator"_s, u"User"_s}});

    Seteaza(u"Lang"_s, u"Romana"_s);
    Deschide(3);
    QAction& setari = *Control<QAction>("mnuSetari");
    EXPECT_EQ(setari.text(), "Setări");
    Scaneaza(u"ADMx1"_s);
    ASSERT_TRUE(PanouDeschis());
    QComboBox& limba = *Control<QComboBox>("cbxLimba");
    EXPECT_EQ(limba.currentText(), "Română");
    const auto& texte = *static_cast<TDBGrid*>(Control<QWidget>("dbgTexteSup"));
    EXPECT_EQ(texte.Column(0).Title(), "Nr. document");
    limba.setCurrentText(u"English"_s);
    // setCurrentText doesn't emit textActivated, which Qt sends for a choice made by the user, so
    // the test sends it.
    Q_EMIT limba.textActivated(u"English"_s);
    EXPECT_EQ(setari.text(), "Settings");
    EXPECT_EQ(texte.Column(0).Title(), "Document no.");
    EXPECT_EQ(F->findChild<QWidget*>(u"FormText"_s)->windowTitle(), "Notes");
    Deschide(3);
    EXPECT_EQ(Control<QAction>("mnuSetari")->text(), "Settings");
    Scaneaza(u"ANAparola1"_s);
    EXPECT_EQ(Eticheta("lblNumeUser"), "User: ana (Ana)");
}

TEST_F(SetariClient, TheSQLWindowIsForTheAdministrator) {
    Deschide(3);
    // Presses the two chords in their order, keypad minus and then Insert, both with Ctrl, Alt and
    // Shift. Returns the window, or null where it didn't open.
    const auto coarda = [this] {
        const auto toate = Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier;
        Tasta(Qt::Key_Minus, toate | Qt::KeypadModifier);
        Tasta(Qt::Key_Insert, toate);
        return F->findChild<QWidget*>(u"FormSQL"_s);
    };
    Scaneaza(u"ANAparola1"_s);
    EXPECT_FALSE(coarda());
    Scaneaza(u"ADMx1"_s);
    auto* sql = static_cast<TFormSQL*>(coarda());
    ASSERT_TRUE(sql);
    // Pressing the keys again must give the same window, not a second one.
    EXPECT_EQ(coarda(), sql);
    Control<QPlainTextEdit>("MemoSQL")->setPlainText(Proba.Completat(u"SELECT Cod FROM {P}Posturi"_s));
    Control<QPushButton>("btnExecuta")->click();
    EXPECT_EQ(sql->uq1().RecordCount(), 8);
    Scaneaza(u"ANAparola1"_s);
    // findChild also finds hidden widgets, so the next user's login must have destroyed the
    // window, not merely hidden it.
    EXPECT_FALSE(F->findChild<QWidget*>(u"FormSQL"_s));
}

} // namespace
