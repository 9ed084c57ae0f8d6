// The satellite windows of a workstation, driven by codes as its main window drives them, and the windows that ask.
#include "production/client/Sateliti.h"
#include "platform/base/Exception.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "tests/production/ProbaProductie.h"

#include <QApplication>
#include <QBuffer>
#include <QComboBox>
#include <QDialog>
#include <QElapsedTimer>
#include <QFrame>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QTimer>
#include <gtest/gtest.h>

namespace {
using S = std::string;

QByteArray Imagine(QColor culoare, QSize marime = {400, 300}) {
    QImage imagine(marime, QImage::Format_RGB32);
    imagine.fill(culoare);
    QBuffer f;
    f.open(QIODevice::WriteOnly);
    imagine.save(&f, "PNG");
    return f.data();
}

class FerestreSatelit : public testing::Test {
protected:
    FerestreSatelit() {
        SetEventErrorHandler([](const Exception& e) { ADD_FAILURE() << e.Message().toStdString(); });
    }
    ~FerestreSatelit() override { DirSalvareSetari().clear(); }

    // A post with its user logged in, and one satellite that hears what happens there.
    void Deschide(int post, const char* nume) {
        s.reset();
        dm = Proba.Post(post);
        ASSERT_TRUE(dm->LoginNVTalvik("ANAparola1", true));
        DirSalvareSetari() = Folder.path() + '/';
        NumeFisierSalvareSetari() = "NVTalvikClient.INI";
        legaturi.reset(new TLegaturiSateliti{.dmTalvikC = *dm});
        legaturi->Mesaj = [this](const QString& text, TTipDialog) { Mesaje << text; };
        const auto tip = std::ranges::find_if(Sateliti(), [nume](const TTipSatelit& t) { return S(t.Nume) == nume; });
        s = tip->Creeaza(*legaturi);
        if (tip->Vizibil) dm.get()->*tip->Vizibil = true;
        s->resize(600, 400);
        s->show();
        s->Porneste();
        dm->Proc_FormDiverseAfiseaza = [this] { s->ElementGasit(); };
        dm->Proc_DOC = [this](int nr) { s->ArataDocument(nr); };
        dm->Proc_PRINTDOC = [this](int nr) { s->TiparesteDocument(nr); };
        dm->Proc_ReseteazaAfisari = [this] {
            dm->ReseteazaCodBareGasit();
            s->Reseteaza();
        };
    }
    void Cod(const QString& cod) {
        EXPECT_TRUE(dm->VerificaCodBare_FiindLogat(cod)) << cod.toStdString();
        s->DupaCod();
    }
    template <class T>
    T& Control(const QString& nume) {
        T* c = s->findChild<T*>(nume);
        if (!c) throw std::runtime_error("no control " + nume.toStdString());
        return *c;
    }
    void Apasa(const char* nume) { Control<QAbstractButton>(nume).click(); }
    QColor Mijloc() {
        QApplication::processEvents();
        return s->grab().toImage().pixelColor(s->rect().center());
    }
    S Valoare(const QString& sql) { return Proba.Randuri(sql).toStdString(); }

    TProbaProductie Proba{"MySQL"};
    QTemporaryDir Folder;
    QStringList Mesaje;
    std::unique_ptr<TDataModuleTalvikClient> dm;
    std::unique_ptr<TLegaturiSateliti> legaturi;
    std::unique_ptr<TFormSatelit> s;
};

// Window documents stand first, those of accessories behind them: what a post shows at each button.
TEST_F(FerestreSatelit, DocumentsFollowElementButtonsAndCodes) {
    Proba.Executa("UPDATE {P}ferestre2_{W} SET Doc1=:a, Doc2=:b",
                  {"a", Imagine(Qt::red, {400, 900}), "b", Imagine(Qt::blue, {400, 900})});
    Deschide(3, "FormDocument");
    const auto& preview = *static_cast<TFormPreviewImg*>(&Control<QWidget>("FormPreviewImg"));
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());
    Cod("010100030001");
    EXPECT_EQ(Mijloc(), QColor(Qt::red));
    EXPECT_TRUE(Control<QAbstractButton>("sbtnDoc1").isChecked());
    Cod("DOC2");
    EXPECT_EQ(Mijloc(), QColor(Qt::blue));
    EXPECT_TRUE(Control<QAbstractButton>("sbtnDoc2").isChecked());
    s->PgDown();
    EXPECT_GT(preview.PozitieVerticala(), 0);
    s->PgUp();
    EXPECT_EQ(preview.PozitieVerticala(), 0);
    Apasa("sbtnDoc7"); // the post has no such document
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());
    s->ArataDocument(11);
    Apasa("sbtnDoc1");
    EXPECT_FALSE(preview.MarimeAfisata().isEmpty());
    dm->Proc_ReseteazaAfisari();
    EXPECT_TRUE(preview.MarimeAfisata().isEmpty());

    TRegistru registru(rdUtilizator, "\\SOFTWARE\\Proba");
    s->CitesteSetari(registru); // of a new workstation
    EXPECT_EQ(TFormPreviewImg::Potrivire(), piLatime);
    registru.WriteInteger("Prev_TrackBarPos_IMG", 30);
    s->CitesteSetari(registru);
    EXPECT_EQ(TFormPreviewImg::Zoom(), 50);
    EXPECT_EQ(TFormPreviewImg::Potrivire(), piZoom);
    TFormPreviewImg::SetZoom(120);
    s->ScrieSetari(registru);
    EXPECT_EQ(registru.ReadInteger("Prev_TrackBarPos_IMG", 0), 120);
    TFormPreviewImg::SetZoom(100);
}

TEST_F(FerestreSatelit, PicturesOfTheProfileAndNoneAfterClearing) {
    Proba.Executa("UPDATE {P}Posturi SET NrImgPr='1,2,3' WHERE Cod=3");
    Proba.Executa("UPDATE {P}profile2_{W} SET Img1=:a, Img2=:b, Img3=:c",
                  {"a", Imagine(Qt::red), "b", Imagine(Qt::blue), "c", Imagine(Qt::green)});
    Deschide(3, "FormImagine1");
    Cod("010100030001");
    EXPECT_EQ(Mijloc(), QColor(Qt::red));

    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='NO'");
    Deschide(3, "FormImagine2");
    Cod("010100030001");
    EXPECT_EQ(Mijloc(), QColor(Qt::blue));
    Apasa("sbtnImg3");
    EXPECT_EQ(Mijloc(), QColor(Qt::green));
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(Mijloc(), QColor(Qt::white));
}

// A column keeps the width that the user gave it in this table; other tables have their own.
TEST_F(FerestreSatelit, TablesKeepTheirColumns) {
    Proba.Executa("UPDATE {P}Posturi SET NrTabPr='1', BlocareRescanare='' WHERE Cod=3");
    Deschide(3, "FormTabel");
    auto& grid = static_cast<TDBGrid&>(Control<QWidget>("dbgTabel"));
    const auto coloane = [&grid] {
        QStringList text;
        for (int i = 0; i < grid.ColumnCount(); ++i)
            text << u"%1 %2"_s.arg(grid.Column(i).FieldName()).arg(grid.Column(i).Width());
        return text.join(", ").toStdString();
    };
    Cod("010100030001");
    ASSERT_EQ(grid.ColumnCount(), 2);
    grid.Column(0).SetWidth(133);
    grid.Column(1).SetWidth(77);
    grid.Column(1).SetIndex(0);
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(grid.DataSet(), nullptr);

    legaturi->TabelCuTermopane = true;
    Cod("010100030001");
    EXPECT_EQ(grid.DataSet(), dm->uqTermFer.get());
    EXPECT_EQ(grid.DataSet()->RecordCount(), 2);
    legaturi->TabelCuTermopane = false;
    Cod("010100030001");
    EXPECT_EQ(coloane(), "Cantitate 77, Cod_Mag 133");
    s.reset(); // stores once more
    Deschide(3, "FormTabel3Acc");
    Cod("010100030001"); // the post does not show it
    EXPECT_EQ(static_cast<TDBGrid&>(Control<QWidget>("dbgTabel")).ColumnCount(), 0);
}

TEST_F(FerestreSatelit, BufferMarksTheSelectedWindowAndCountersShowEveryPost) {
    Proba.Executa(
        "UPDATE {P}ferestre_{Y} SET Post2='ion', Post2Data=NOW() WHERE CodUnicComanda=201 AND CodUnicElement IN "
        "(1,2)");
    Deschide(3, "FormTabelBuffer");
    dm->BufferFerIntrePosturi_NrPost = 2;
    Cod("010100030001");
    const auto& grid = static_cast<TDBGrid&>(Control<QWidget>("dbgTabel"));
    ASSERT_TRUE(grid.DataSet());
    ASSERT_EQ(grid.DataSet()->RecordCount(), 2);
    grid.DataSet()->Locate("CodUnicElement", 2);
    Apasa("Button1");
    EXPECT_EQ(Valoare("SELECT CodUnicElement FROM {P}ferestre_{Y} WHERE Post3='auto'"), "2");
    EXPECT_EQ(grid.DataSet()->RecordCount(), 1);
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Post3='NO' WHERE CodUnicElement=2");
    Apasa("Button2");
    EXPECT_EQ(grid.DataSet()->RecordCount(), 2);

    Deschide(3, "FormTabelContorCitiri");
    Cod("010100040001");
    const auto& contoare = static_cast<TDBGrid&>(Control<QWidget>("dbgTabel"));
    ASSERT_TRUE(contoare.DataSet());
    EXPECT_EQ(contoare.DataSet()->RecordCount(), 8);
    dm->Proc_ReseteazaAfisari();
    EXPECT_EQ(contoare.DataSet(), nullptr);
}

// Questions 3 and 7 are the first and second row; their answers go to columns 3 and 7.
TEST_F(FerestreSatelit, QuestionnaireRegistersTheReadWithItsAnswers) {
    Proba.Executa("UPDATE {P}Posturi SET NrIntreb='3,7' WHERE Cod=4");
    Proba.Executa("INSERT INTO {P}IntrebariFormular (Numar, Intrebare, Raspunsuri, Lungime) VALUES (3, 'Geam?', "
                  "'Curat\nMurdar', 20), (7, 'Maner?', 'Alb\nMaro', 20)");
    for (const char* c : {"Raspuns3", "Raspuns7"})
        if (Valoare(QString("SELECT COUNT(*) FROM information_schema.columns WHERE table_name LIKE 'ferestre_%' AND "
                            "column_name='%1'")
                        .arg(c)) == "0")
            Proba.Executa(QString("ALTER TABLE {P}ferestre_{Y} ADD %1 VARCHAR(20)").arg(c));
    Proba.Executa("UPDATE {P}ferestre_{Y} SET Raspuns3='Spart' WHERE CodUnicElement=3");
    Deschide(4, "FormFormular");
    const auto verde = [this] {
        return Control<QFrame>("pnlOK").palette().color(QPalette::Window) == QColor(0, 128, 0);
    };
    Cod("010100030001");
    EXPECT_EQ(Control<QLabel>("memo0").text(), "Geam?");
    EXPECT_EQ(Control<QLabel>("memo1").text(), "Maner?");
    auto& geam = Control<QListWidget>("list0");
    ASSERT_EQ(geam.count(), 3); // the stored answer is no longer among the possible ones
    EXPECT_EQ(geam.currentItem()->text(), "Spart");

    EXPECT_FALSE(s->SaRaspunsLaToateIntrebarile());
    Apasa("btnSave");
    EXPECT_EQ(Mesaje.join('|'), "Nu sa răspuns la toate întrebările!");
    EXPECT_FALSE(verde());
    const QString sql =
        "SELECT Post4, Raspuns3, Raspuns7 FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3";
    EXPECT_EQ(Valoare(sql), "NO|Spart|");
    Control<QListWidget>("list1").setCurrentRow(1);
    EXPECT_TRUE(verde());
    Cod("PGDOWN"); // looks at the document meanwhile
    EXPECT_TRUE(verde());
    Apasa("btnSave");
    EXPECT_EQ(Valoare(sql), "ana|Spart|Maro");

    Apasa("btnCancel");
    EXPECT_FALSE(s->findChild<QListWidget*>());
    EXPECT_TRUE(s->SaRaspunsLaToateIntrebarile());
    EXPECT_FALSE(verde());
    Cod("010100050000"); // an accessory is asked nothing
    EXPECT_FALSE(s->findChild<QListWidget*>());
}

TEST_F(FerestreSatelit, CodesAndTextsAreStoredWithTheWindow) {
    Deschide(3, "FormWndCode");
    Cod("010100030001");
    const auto culoare = [this] { return s->palette().color(QPalette::Window); };
    EXPECT_EQ(culoare(), QPalette().color(QPalette::Window));
    Control<QLineEdit>("edtWndCode").setText("  NFC-77 ");
    Apasa("btnOK");
    EXPECT_EQ(Valoare("SELECT WndCode FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3"), "NFC-77");
    EXPECT_EQ(Control<QLineEdit>("edtWndCode").text(), "NFC-77");
    EXPECT_EQ(culoare(), QColor(0, 255, 0));
    s->Reseteaza();
    EXPECT_EQ(Control<QLineEdit>("edtWndCode").text(), "");

    Proba.Executa("UPDATE {P}Posturi SET NrTextFer='20' WHERE Cod=8");
    Deschide(8, "FormModifText20");
    legaturi->PrefixModifText20 = "Atentie: ";
    Cod("010100030001");
    auto& text = Control<QPlainTextEdit>("MemoText");
    EXPECT_EQ(text.toPlainText(), "Atentie: ");
    text.setPlainText("maner\nalb");
    Apasa("btnSeteazaPeOferta");
    EXPECT_EQ(Valoare("SELECT Text20, COUNT(*) FROM {P}ferestre2_{W} WHERE Text20<>'' GROUP BY Text20"),
              "maner\nalb|4");
    s->Reseteaza();
    EXPECT_EQ(text.toPlainText(), "");
}

// ---- Windows that ask --------------------------------------------------------------------------------------------------

// Runs when a dialog stands open.
void LaDialog(const std::function<void(QDialog&)>& ce) {
    QTimer::singleShot(0, qApp, [ce] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (dialog)
            ce(*dialog);
        else
            LaDialog(ce);
    });
}

TEST_F(FerestreSatelit, DefectNoteIsAskedForAndCanBeGivenUp) {
    Proba.Executa("UPDATE {P}Posturi SET BlocareRescanare='', TexteDefect=:t WHERE Cod=3", {"t", "zgariat\nspart"});
    Deschide(3, "FormText");
    int intrebari = 0;
    dm->Proc_DEFECT_Info = [&](bool cuText) {
        ++intrebari;
        return FerestreModale().InfoDefect(nullptr, *legaturi, cuText);
    };
    const QString sql = "SELECT Defect_info FROM {P}ferestre_{Y} WHERE CodUnicComanda=201 AND CodUnicElement=3";

    Cod("010100030001");
    LaDialog([](QDialog& d) { d.close(); });
    Cod("DEFECT");
    EXPECT_EQ(Valoare(sql), "");

    Cod("010100030001");
    LaDialog([](QDialog& d) {
        EXPECT_TRUE(d.findChild<QRadioButton*>("rbtnFerAccTerm")->isChecked());
        auto* texte = d.findChild<QComboBox*>("cbxMesajPredefinit");
        auto* memo = d.findChild<QPlainTextEdit*>("Memo1");
        memo->setPlainText("colt");
        Q_EMIT texte->textActivated(texte->itemText(1));
        EXPECT_EQ(memo->toPlainText(), "colt\nspart");
        d.findChild<QAbstractButton*>("btnOK")->click();
    });
    Cod("DEFECT");
    EXPECT_EQ(Valoare(sql), "colt\nspart");
    EXPECT_EQ(intrebari, 2);

    // Only what was found can be chosen; without a text to type the group is away.
    dm->FGasitRame.clear();
    dm->FGasitProfileUnice = "profileunice";
    LaDialog([](QDialog& d) {
        EXPECT_FALSE(d.findChild<QWidget*>("gbMesaj")->isVisible());
        EXPECT_FALSE(d.findChild<QWidget*>("rbtnRama")->isEnabled());
        d.findChild<QAbstractButton*>("rbtnProfil")->click();
        d.accept();
    });
    const auto raspuns = FerestreModale().InfoDefect(nullptr, *legaturi, false);
    ASSERT_TRUE(raspuns);
    EXPECT_EQ(raspuns->Tip, TTipDefect::Profil);
}

TEST(IntarzierePornire, CountsDownOrEndsAtOnce) {
    QElapsedTimer ceas;
    ceas.start();
    LaDialog([](QDialog& d) { EXPECT_EQ(d.findChild<QLabel*>("Label1")->text(), "1 secunde"); });
    FerestreModale().IntarzierePornire(1);
    EXPECT_GE(ceas.restart(), 950);
    LaDialog([](QDialog& d) { d.findChild<QAbstractButton*>("Button1")->click(); });
    FerestreModale().IntarzierePornire(30);
    EXPECT_LT(ceas.elapsed(), 3000);
}

} // namespace
