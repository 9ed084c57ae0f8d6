// The life of a supervision program, from its main function to the closing of its window.
#include "production/supervision/FormSupervizare.h"

#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "platform/base/Exception.h"
#include "platform/desktop/ControlTexts.h"
#include "platform/desktop/EventErrors.h"
#include "platform/service/Service.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/SemnaleProces.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/clientcore/desktop/TexteQt.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/Login.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QScreen>

// Carries a supervision program from start to closing. RuleazaProgramul creates the window through
// the given factory and enters the event loop only when Porneste answers true. The window puts its
// translation engine behind process-wide functions, and every change of language, from its own
// list or the login dialog, goes through SchimbaLimba. A filter on the whole application handles
// wheel and keys; closing saves the edits first and then the layout.
static const QString SectiuneLimba = u"Main"_s, CheieLimba = u"Lang"_s;

TFormSupervizare::TFormSupervizare(const char* nume, const QString& titlu)
    : cbxLimba(Denumit(new QComboBox(this), "cbxLimba")), lblVer(new QLabel(this)) {
    Denumit(this, nume);
    setWindowTitle(titlu);
    constexpr QSize pentruRama(24, 100); // frame and title bar, also when centred over a task bar
    // On a screen with 1280 by 1024 pixels available, the bound is 1256 by 924 and the window
    // becomes 1256 by 900.
    resize(QSize(1340, 900).boundedTo(screen()->availableSize() - pentruRama));
    SetControlTextTranslator(TraduceTextGeneral);
    cbxLimba->setMaxVisibleItems(50);
    LaAlegere(*cbxLimba, [this] { SchimbaLimba(cbxLimba->currentText()); });
    // On the application, not the window, so that events meant for child controls pass here first.
    qApp->installEventFilter(this);
}

// The process-wide functions hold a reference to the engine and must not be called once it may be
// gone.
TFormSupervizare::~TFormSupervizare() {
    LegaturiProces().TraduceNumeCamp = {};
    LegaturiProces().TraduceTextGeneral = {};
}

// ---- Language and login ------------------------------------------------------------------------------------------------

QLayout* TFormSupervizare::ControaleLimba() {
    return InColoana({InRand({Eticheta("lblLimba", u"Limbă"_s), {cbxLimba, 1}}), lblVer});
}

void TFormSupervizare::PregatesteLimba(TNVTrsEngineV2& trs, const QStringList& limbi, const QString& implicita,
                                       const QString& rezerva) {
    // Set before SchimbaLimba below, which uses the engine and decides by FLimbi whether to store
    // the choice.
    FTrs = &trs;
    FLimbi = limbi;
    LegaturiProces().TraduceNumeCamp = [&trs](const QString& camp) { return TitluColoana(camp, trs); };
    LegaturiProces().TraduceTextGeneral = [&trs](const QString& text) { return trs.TranslateText(text); };
    cbxLimba->addItems(limbi);
    const QString stocata = DeschideIniCuReincercare(FFisierIni)->ReadString(SectiuneLimba, CheieLimba, {});
    // findText gives -1 for a missing or empty "rezerva", which max turns into the first item.
    SelecteazaInComboSauImplicit(*cbxLimba, NumeLimbaNativ(stocata.isEmpty() ? implicita : stocata),
                                 std::max(cbxLimba->findText(rezerva), 0));
    Attempt([this] { SchimbaLimba(cbxLimba->currentText()); });
}

void TFormSupervizare::SchimbaLimba(const QString& limba) {
    // Keeps the list in step when the call comes from the login dialog. It does not emit
    // activated, so the handler is not entered again.
    cbxLimba->setCurrentText(limba);
    FTrs->SetLangUnicodeName(limba);
    SeteazaLimbaTextelorQt(limba);
    setLocale(LocalaLimbii(limba)); // of the calendars
    TraduceFereastra(*this, *FTrs);
    lblVer->setText(TextVersiune(*FTrs->TS()));
    QEvent schimbata(QEvent::LanguageChange); // for the texts that controls write themselves
    QApplication::sendEvent(this, &schimbata);
    LimbaSchimbata();
    // Without a list there was no choice to store.
    if (FLimbi.isEmpty()) return;
    const auto ini = DeschideIniCuReincercare(FFisierIni);
    // Stored under the ASCII name, not the displayed one; PregatesteLimba converts it back with
    // NumeLimbaNativ.
    ini->WriteString(SectiuneLimba, CheieLimba, FTrs->LangASCIIName());
    ini->UpdateFile();
}

std::unique_ptr<TFormLogin> TFormSupervizare::CreeazaLogin() {
    auto login = std::make_unique<TFormLogin>(nullptr, *FTrs, FLimbi);
    // The handler holds this window, so the dialog must not outlive it.
    login->cbxLimbaMainFormChange = [this](const QString& limba) { SchimbaLimba(limba); };
    return login;
}

// ---- The window --------------------------------------------------------------------------------------------------------

void TFormSupervizare::ArataFereastra() {
    // Before show(), so that the window does not jump.
    RestaureazaPozitieForma(*this, objectName(), FFisierIni);
    show();
    FStartOK = true;
}

void TFormSupervizare::closeEvent(QCloseEvent* eveniment) {
    if (!FStartOK) return;
    try {
        SalveazaModificarile();
    } catch (const Exception& e) {
        const QString intrebare = TraduceTextGeneral(u"Închideți fără a salva?"_s);
        // Refusing keeps the window open with the edits in it; agreeing goes on to save the
        // layout.
        if (!ConfirmaMesaj(e.Message() + u"\n\n"_s + intrebare, TTipDialog::Eroare)) return eveniment->ignore();
    }
    // An error here is shown but no longer stops the closing.
    Attempt([this] {
        SalveazaPozitieForma(*this, objectName(), FFisierIni);
        SalveazaAspectul();
    });
}

// Sees every key before the control that has the focus, and the wheel before the control below the mouse.
bool TFormSupervizare::eventFilter(QObject* obiect, QEvent* eveniment) {
    // Whoever scrolls past a list, a number, a date or a time changes nothing: the wheel goes to what is around it.
    if (eveniment->type() == QEvent::Wheel &&
        (qobject_cast<QComboBox*>(obiect) || qobject_cast<QAbstractSpinBox*>(obiect))) {
        // Returning true keeps the event from the control; being ignored, it travels on to the
        // parent, which can scroll.
        eveniment->ignore();
        return true;
    }
    // A key that a control ignores is offered to its parents, and each offer passes this filter.
    // Looking only at the focused control counts a key press once; a second pass would disturb the
    // chord's state.
    if (eveniment->type() != QEvent::KeyPress || obiect != (focusWidget() ? focusWidget() : this)) return false;
    const auto& tasta = *static_cast<QKeyEvent*>(eveniment);
    const bool acord = tasta.modifiers().testFlags(Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier);
    const bool prima = acord && tasta.key() == Qt::Key_Minus && tasta.modifiers().testFlag(Qt::KeypadModifier);
    // The exchange stands first so that it runs for every key: it reads whether the previous key
    // was the chord's first and records whether this one is. Any other key between the two, even a
    // modifier pressed again, clears the flag.
    const bool aDoua = std::exchange(swInitializeazaPornireSQl, prima) && acord && tasta.key() == Qt::Key_Insert;
    if (aDoua && FLogat) Attempt([this] { DeschideFormSQL(); });
    // The chord's keys are swallowed, also before a login, when they open nothing.
    return prima || aDoua;
}

// ---- The program -------------------------------------------------------------------------------------------------------

int RuleazaProgramul(int argc, char** argv, const QString& nume,
                     const std::function<std::unique_ptr<TFormSupervizare>()>& creeaza) {
    SetVersiuneProgram({17, 1, 84, 0});
    QApplication program(argc, argv);
    program.setApplicationName(nume); // a display name would be added to every window's title
    AplicaStilul();
    SetEventErrorHandler([](const Exception& e) {
        ReportCrash(e);
        AfiseazaMesaj(e.Message());
    });
    // Declared after the application object, hence destroyed before it, as Qt requires of widgets.
    std::unique_ptr<TFormSupervizare> fereastra;
    bool pornit = false;
    Attempt([&] {
        fereastra = creeaza();
        pornit = fereastra->Porneste();
    });
    // Also reached after an exception: Attempt has dealt with it and "pornit" is still false.
    if (!pornit) return 1;
    InchideLaSemnale(); // not earlier: during the login a signal simply ends the program
    return program.exec();
}
