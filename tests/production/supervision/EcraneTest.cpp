// Every tab of both programs on the month of sample work, on two screens and in two languages: nothing is cut off. With
// NV_CAPTURI naming a folder, their pictures are saved there.
#include "KSComponents/files/Fisiere.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "platform/desktop/DBGridMeasures.h"
#include "samples/PlantFiles.h"
#include "samples/supervision/Supervision.h"
#include "tests/production/ProbaProductie.h"
#include "tests/production/supervision/ProbaFerestre.h"

#include <QCalendarWidget>
#include <QDateEdit>
#include <QDir>
#include <QInputDialog>
#include <QLabel>
#include <QRegularExpression>

namespace {

// Opens each program at a given window size and language, walks through its tabs and measures what
// is showing on each. The sample data and Proba are made once for the whole suite and shared by
// its tests, while SetUp clears the saved layouts before each one. A test opens a program, picks
// the language, then for each tab switches to it, fills it where needed and calls Priveste, which
// measures only what is visible at that moment.
class Ecrane : public testing::TestWithParam<std::tuple<QSize, QString>>, public TProbaFerestre {
protected:
    static void SetUpTestSuite() {
        // Qt removes this folder when the function returns, so nothing may count on it during the
        // tests.
        const QTemporaryDir date;
        MakePlantFiles(date.path(), FolderProgram());
        Proba = new TProbaProductie(u"PostgreSQL"_s, true);
        PrepareSupervision();
    }
    static void TearDownTestSuite() {
        delete Proba;
        StergeFolder(FolderProgram() + u"Translation"_s, true);
    }
    void SetUp() override {
        Marime = std::get<0>(GetParam());
        QDir(TDataModuleTalvikClient::GetRootPath()).removeRecursively(); // the layouts of the other screens
    }

    // Needs an open program, and leaves it on tsSetari; OfTheConsole relies on that when it looks
    // at that tab first.
    void AlegeLimba() {
        Fila(u"tsSetari"_s);
        Alege(u"cbxLimba"_s, std::get<1>(GetParam()));
    }

    // Does not switch tabs: the caller must have brought the tab up already. The name given here
    // only labels failures and the picture.
    void Priveste(const QString& fila) {
        SCOPED_TRACE(fila.toStdString());
        // Handling one event can post others, such as a new layout, so several rounds go by before
        // anything is measured.
        for (int i = 0; i < 3; ++i) QApplication::processEvents();
        EXPECT_EQ(IaMesajele(), QString());
        EXPECT_EQ(F->size(), Marime);
        EXPECT_LE(F->minimumHeight(), 668); // what the window takes at first of a screen of 768
        for (const QWidget* w : F->findChildren<QWidget*>()) {
            if (!w->isVisible()) continue;
            const auto* eticheta = qobject_cast<const QLabel*>(w);
            // A label that wraps can go on to another line, so only unwrapped labels and buttons
            // must have their full minimum width.
            const bool cuText = (eticheta && !eticheta->wordWrap()) || qobject_cast<const QAbstractButton*>(w);
            if (cuText && !w->objectName().isEmpty() && !w->objectName().startsWith(u"Scroll"_s)) {
                EXPECT_GE(w->width(), w->minimumSizeHint().width()) << w->objectName().toStdString();
            }
            if (const auto* file = qobject_cast<const QTabBar*>(w)) {
                // A tab bar that wants more room than its parent has cannot show all its tabs at
                // once.
                EXPECT_LE(file->sizeHint().width(), file->parentWidget()->width());
            }
            if (const auto* grid = dynamic_cast<const TDBGrid*>(w)) TitlurileIncap(*grid);
        }
        // Unset or empty means no pictures. The name takes what follows the first underscore of
        // the window's name, then tab, width and two letters of the language, ending for example
        // in -tsOferte-1280-En.png.
        if (const QString folder = qEnvironmentVariable("NV_CAPTURI"); !folder.isEmpty())
            F->grab().save(u"%1/%2-%3-%4-%5.png"_s.arg(folder, F->objectName().section(u'_', 1), fila)
                               .arg(Marime.width())
                               .arg(std::get<1>(GetParam()).left(2)));
    }

    static void TitlurileIncap(const TDBGrid& grid) {
        static const QRegularExpression faraTitlu(u"^(post9|post10|urgenta)"_s); // no such posts; the plant's own field
        const QFontMetrics litere(TitleFont(grid.font()));
        for (int i = 0; i < grid.ColumnCount(); ++i)
            if (const TGridColumn& coloana = grid.Column(i); coloana.Visible()) {
                // The gutter and margin count twice, once for each side of the title.
                EXPECT_GE(coloana.Width(), litere.horizontalAdvance(coloana.Title()) + 2 * (CellGutter + CellMargin))
                    << coloana.Title().toStdString();
                // A title equal to the field name means the column was given no caption. The
                // pattern is tied to the start only, so longer names beginning that way are
                // excused too.
                EXPECT_TRUE(coloana.Title() != coloana.FieldName() || coloana.Title().contains(faraTitlu))
                    << coloana.Title().toStdString();
            }
    }

    static inline TProbaProductie* Proba = nullptr;
};
// Two sizes by two languages run each test four times. The tests expect Romanian for any language
// other than English.
INSTANTIATE_TEST_SUITE_P(Toate, Ecrane,
                         testing::Combine(testing::Values(QSize(1280, 800), QSize(1920, 1080)),
                                          testing::Values(u"Română"_s, u"English"_s)));

TEST_P(Ecrane, OfTheConsole) {
    ASSERT_TRUE(Consola());
    AlegeLimba();
    EXPECT_EQ(Control(u"tsOferte"_s).windowTitle(),
              std::get<1>(GetParam()) == u"English"_s ? u"Offers"_s : u"Oferte"_s);
    Priveste(u"tsSetari"_s);
    const bool engleza = std::get<1>(GetParam()) == u"English"_s;
    // This text comes from Qt itself, so it shows that Qt's own translation follows the language
    // too.
    EXPECT_EQ(QInputDialog().cancelButtonText(), engleza ? u"Cancel"_s : u"Anulează"_s);
    // The window must hold a QDateEdit with its calendar popup on, since Qt otherwise gives a null
    // calendar.
    const auto calendarulVorbesteLimba = [engleza](const QWidget& fereastra) {
        EXPECT_EQ(fereastra.findChild<QDateEdit*>()->calendarWidget()->locale().language(),
                  engleza ? QLocale::English : QLocale::Romanian);
    };
    calendarulVorbesteLimba(*F);
    Fila(u"tsOferte"_s);
    EXPECT_GE(Grid(u"dbgfOferte"_s).DataSet()->RecordCount(), 36);
    Celula(Grid(u"dbgfOferte"_s), u"NumeFisier"_s, u"CodUnicOferta"_s, u"71"_s);
    for (const QString& fila : {u"tsOferte"_s, u"tsListaSimpla"_s, u"tsTermopane"_s, u"tsRame"_s, u"tsProfile"_s}) {
        Fila(fila);
        Priveste(fila);
    }
    for (const QString& fila : {u"tsFerestreCitite"_s, u"tsRameCitite"_s, u"tsProfileCitite"_s, u"tsTermopaneCitite"_s,
                                u"tsAccesoriiCitite"_s, u"tsFerCuTerm"_s, u"tsFerNescanate"_s, u"tsRasteleLivrare"_s}) {
        Fila(fila);
        // The date must be set before the refresh. tsRameCitite, for one, starts from 1 January,
        // while tsFerCuTerm is refreshed as it stands.
        if (fila.endsWith(u"Citite"_s)) Control<QDateEdit>(u"dtpDataStart"_s).setDate({Proba->Azi.Year(), 1, 1});
        Apasa(u"btnRefresh"_s);
        Priveste(fila);
    }
    for (const QString& fila : {u"tsCentrComenzi"_s, u"tsCentrCicluri"_s}) {
        Fila(fila);
        // Queued before the button is pressed, so the answer is ready when the dialog opens.
        Raspunsuri.push_back([&](QWidget& dialog) {
            calendarulVorbesteLimba(dialog);
            Accepta(dialog);
        });
        Apasa(u"btnCentrNou"_s);
        Apasa(u"btnAdauga"_s);
        Priveste(fila);
    }
}

TEST_P(Ecrane, OfTheAdministration) {
    ASSERT_TRUE(Administrare());
    AlegeLimba();
    for (const QString& fila : {u"tsSetari"_s, u"tsServere"_s, u"tsGestMob"_s, u"tsCampuriComenzi"_s,
                                u"tsCampuriCicluri"_s, u"tsLog"_s, u"tsEroriExport"_s}) {
        Fila(fila);
        if (fila == u"tsEroriExport"_s) Apasa(u"btnKemraSarnix"_s);
        Priveste(fila);
    }
    // The loop ended on tsEroriExport, and the keys below must reach a cell of dbgPosturi.
    Fila(u"tsSetari"_s);
    Celula(Grid(u"dbgPosturi"_s), u"Nume"_s);
    Press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(IaMesajele(),
              std::get<1>(GetParam()) == u"English"_s ? u"Delete the current row?"_s : u"Ștergeți rândul curent?"_s);
}

} // namespace
