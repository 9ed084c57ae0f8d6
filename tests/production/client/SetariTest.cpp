// The settings panel, what the program keeps on its computer, the reader on a port, and the hidden SQL window.
#include "tests/production/client/FereastraProba.h"

#include "design/definitions/CaiNilvo.h"
#include "platform/data/ClientDataSet.h"
#include "platform/data/Field.h"
#include "production/client/CititorSerial.h"
#include "production/clientcore/desktop/FormSQL.h"

#include <QAction>
#include <QComboBox>
#include <QDialog>
#include <QDir>
#include <QMdiSubWindow>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTimer>
#include <fcntl.h>
#include <stdlib.h>
#include <unistd.h>

namespace {

class SetariClient : public testing::Test, protected TFereastraProba {
protected:
    void SetUp() override {
        Proba.Executa("UPDATE {P}Utilizatori SET PrefixLogin='ADM', Parola='x1' WHERE UserName='Admin'");
    }
    bool PanouDeschis() {
        Control<QAction>("mnuSetari")->trigger();
        return Control<QWidget>("pnlSetari")->isVisible();
    }
};

TEST_F(SetariClient, OnlyTheAdministratorChangesAWorkingPost) {
    Deschide(3);
    EXPECT_FALSE(PanouDeschis());
    Scaneaza("ANAparola1");
    EXPECT_FALSE(PanouDeschis());
    Scaneaza("ADMx1");
    EXPECT_TRUE(PanouDeschis());
    Scrie("7");
    Asteapta([] { return false; }, 200);
    EXPECT_EQ(Eticheta("lblNumeUser"), "Utilizator: Admin ()") << "keys belong to the panel now";

    Control<QLineEdit>("edtCititor")->clear();
    Scaneaza("LOGOUT");
    EXPECT_FALSE(Control<QWidget>("pnlSetari")->isVisible()) << "open to the next one";

    Deschide(3);
    F->dmTalvikC().NVConn().SetConnected(false);
    EXPECT_TRUE(PanouDeschis()) << "somebody must be able to name the right server";
}

TEST_F(SetariClient, SavingStoresConnectionAndPostAndAsksForANewRun) {
    Deschide(3);
    F->dmTalvikC().NVConn().Setari.PortList = "7000, 7001, 3306";
    Scaneaza("ADMx1");
    ASSERT_TRUE(PanouDeschis());
    EXPECT_EQ(Control<QLineEdit>("edtPort")->text(), "3306");
    Control<QLineEdit>("edtPort")->setText("3307");
    Control<QLineEdit>("edtLocatie")->setText(" R1 ");
    Control<QSpinBox>("UpDownPost")->setValue(8);
    Control<QPushButton>("btnSalveazaSiInchide")->click();
    EXPECT_TRUE(F->TrebuieRepornit());
    EXPECT_FALSE(F->isVisible());
    Inchide();
    EXPECT_EQ(Setare("NrPost"), "8");
    EXPECT_EQ(Setare("Locatie"), "R1");
    TSetariConexiune s;
    s.Citeste(false);
    EXPECT_EQ(s.PortList, "7000, 7001,3307") << "the ports that are knocked stay";
    EXPECT_EQ(s.Password, Proba.Setari.Password);
}

TEST_F(SetariClient, LocalSettingsActAtOnceAndAreKept) {
    Seteaza("rgrpEtichetaTextAuto", "7");
    Seteaza("edtCoefMulAfisCitiri", "2.5");
    Seteaza("cbxTabelTipContorCitiri", "1");
    Seteaza("dscboxInputPort", "/dev/nu-este");
    Deschide(3);
    Scaneaza("ADMx1");
    ASSERT_TRUE(PanouDeschis());
    EXPECT_EQ(Control<QComboBox>("dscboxInputPort")->currentText(), "Tip tastatura");

    QCheckBox& text = *Control<QCheckBox>("cbxText");
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>().size(), 1);
    F->findChildren<QMdiSubWindow*>()[0]->setGeometry(100, 90, 320, 240);
    text.click();
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>().size(), 0);
    text.click();
    EXPECT_EQ(F->findChildren<QMdiSubWindow*>()[0]->geometry(), QRect(100, 90, 320, 240));

    Control<QCheckBox>("cbxDoiUtilizatoriSimultan")->click();
    EXPECT_TRUE(F->dmTalvikC().DoiUtilizatoriSimultan);
    Control<QLineEdit>("edtCaleFisierBarcodeTXT")->insert("/usr");
    QTimer::singleShot(0, [] {
        auto& alege = *static_cast<QDialog*>(QApplication::activeModalWidget());
        alege.findChild<QPushButton*>("Button1")->click();
    });
    Control<QPushButton>("btnCaleFisierBarcodeTXT")->click();
    EXPECT_EQ(F->dmTalvikC().CaleFisierBarcodeTXT, "/usr/");
    QCheckBox& contor = *Control<QCheckBox>("cbxTabelTipContorCitiri");
    EXPECT_TRUE(contor.isChecked());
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
    TCititorProba() : Port(FFolder.filePath("cititor")) { Conecteaza(); }
    ~TCititorProba() { Deconecteaza(); }
    void Conecteaza() {
        FMaster = posix_openpt(O_RDWR | O_NOCTTY);
        if (FMaster < 0 || grantpt(FMaster) != 0 || unlockpt(FMaster) != 0) throw std::runtime_error("no terminal");
        QFile::remove(Port);
        QFile::link(ptsname(FMaster), Port);
    }
    void Deconecteaza() { close(FMaster); }
    void Trimite(const QByteArray& bytes) { EXPECT_EQ(write(FMaster, bytes.constData(), bytes.size()), bytes.size()); }

private:
    QTemporaryDir FFolder;
    int FMaster = -1;

public:
    const QString Port;
};

TEST_F(SetariClient, AReaderOnAPort) {
    TCititorProba cititor;
    Seteaza("dscboxInputPort", cititor.Port);
    Deschide(3);
    ASSERT_EQ(Dialoguri.join('|'), "");
    EXPECT_TRUE(Control<QCheckBox>("cbxManual")->isHidden());
    cititor.Trimite(" ANApar");
    Asteapta([] { return false; }, 50);
    cititor.Trimite("ola1 \r\ndoc1\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 1"); }));
    EXPECT_TRUE(Logat());

    cititor.Deconecteaza();
    EXPECT_TRUE(Asteapta([&] { return Eticheta("lblCodCurent").startsWith(cititor.Port); }));
    cititor.Conecteaza();
    EXPECT_TRUE(Asteapta([&] { return Eticheta("lblCodCurent").isEmpty(); }));
    cititor.Trimite("doc2\r\n");
    EXPECT_TRUE(Asteapta([] { return TSatelitProba::Auzite.contains("ArataDocument 2"); }));
    Inchide();
    EXPECT_EQ(Setare("dscboxInputPort"), cititor.Port);
}

// A program of the desktop plays the sound; this one only notes it.
TEST_F(SetariClient, AReadIsHeard) {
    QTemporaryDir folder;
    const QString sunet = folder.filePath("ok.wav"), auzit = folder.filePath("auzit");
    const auto scrie = [](const QString& cale, const QByteArray& text) {
        QFile f(cale);
        EXPECT_TRUE(f.open(QIODevice::WriteOnly));
        f.write(text);
        f.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    };
    scrie(sunet, "RIFF");
    Seteaza("edtFisierSunetOK", sunet);
    const QByteArray cale = qgetenv("PATH");
    qputenv("PATH", QFile::encodeName(folder.path()));
    Deschide(3);
    EXPECT_EQ(Dialoguri.join('|').toStdString(), "Fișier de sunet la înregistrarea citirii:\n" + sunet.toStdString());

    scrie(folder.filePath("paplay"), "#!/bin/sh\necho \"$1\" >" + QFile::encodeName(auzit));
    Deschide(3);
    qputenv("PATH", cale);
    EXPECT_EQ(Dialoguri.size(), 1);
    Scaneaza("ANAparola1");
    Scaneaza("010100030001");
    EXPECT_TRUE(Asteapta([&] { return QFileInfo(auzit).size() > 0; }));
}

TEST_F(SetariClient, TheWindowSpeaksTheChosenLanguage) {
    struct TLimbi { // beside the program
        const QString Folder = FolderProgram() + "Translation";
        explicit TLimbi(const std::vector<std::array<QString, 2>>& texte) {
            QDir().mkpath(Folder);
            TClientDataSet t;
            for (const char* camp : {"Nume", "Text", "Traducere"}) t.FieldDefs().Add(camp, ftWideString, 100);
            t.FieldDefs().Add("Categorie", ftInteger);
            t.CreateDataSet();
            t.SaveToFile(Folder + "/Romana.cds");
            for (const auto& [text, tradus] : texte) {
                t.Append();
                t.Fields(0).SetAsString(text.startsWith("rs") ? text : "");
                t.Fields(1).SetAsString(text);
                t.Fields(2).SetAsString(tradus);
                t.Fields(3).SetAsInteger(0);
                t.Post();
            }
            t.SaveToFile(Folder + "/English.cds");
        }
        ~TLimbi() { QDir(Folder).removeRecursively(); }
    } limbi({{"Setări", "Settings"}, {"Text", "Notes"}, {"rsUtilizator", "User"}});

    Seteaza("Lang", "Romana");
    Deschide(3);
    QAction& setari = *Control<QAction>("mnuSetari");
    EXPECT_EQ(setari.text(), "Setări");
    Scaneaza("ADMx1");
    ASSERT_TRUE(PanouDeschis());
    QComboBox& limba = *Control<QComboBox>("cbxLimba");
    EXPECT_EQ(limba.currentText(), "Română");
    limba.setCurrentText("English");
    Q_EMIT limba.textActivated("English");
    EXPECT_EQ(setari.text(), "Settings");
    EXPECT_EQ(F->findChild<QWidget*>("FormText")->windowTitle(), "Notes");
    Deschide(3);
    EXPECT_EQ(Control<QAction>("mnuSetari")->text(), "Settings");
    Scaneaza("ANAparola1");
    EXPECT_EQ(Eticheta("lblNumeUser"), "User: ana (Ana)");
}

TEST_F(SetariClient, TheSQLWindowIsForTheAdministrator) {
    Deschide(3);
    const auto coarda = [this] {
        const auto toate = Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier;
        Tasta(Qt::Key_Minus, toate | Qt::KeypadModifier);
        Tasta(Qt::Key_Insert, toate);
        return F->findChild<QWidget*>("FormSQL");
    };
    Scaneaza("ANAparola1");
    EXPECT_FALSE(coarda());
    Scaneaza("ADMx1");
    auto* sql = static_cast<TFormSQL*>(coarda());
    ASSERT_TRUE(sql);
    EXPECT_EQ(coarda(), sql);
    Control<QPlainTextEdit>("MemoSQL")->setPlainText(Proba.Completat("SELECT Cod FROM {P}Posturi"));
    Control<QPushButton>("btnExecuta")->click();
    EXPECT_EQ(sql->uq1().RecordCount(), 8);
    Scaneaza("ANAparola1");
    EXPECT_FALSE(F->findChild<QWidget*>("FormSQL"));
}

} // namespace
