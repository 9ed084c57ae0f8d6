// What the window does with keys and codes, and what it shows of them.
#include "production/client/FormNVTalvik.h"

#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "production/client/PanouMesaj.h"
#include "production/client/readers/CititorTaste.h"
#include "production/client/settings/PanouSetari.h"

#include <QApplication>
#include <QCheckBox>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMessageBox>
#include <QScopedValueRollback>
#include <QWindow>

namespace {

const TColor VerdeLogat = 0x00CC00;

bool IncepeCu(const QString& cod, const char* comanda) {
    return cod.startsWith(QLatin1String(comanda), Qt::CaseInsensitive);
}
bool EsteLogoff(const QString& cod) { return IncepeCu(cod, "LOGOFF") || IncepeCu(cod, "LOGOUT"); }

TColor CuloareMesaj(int outColor) {
    switch (outColor) {
    case cmVerde: return clGreen;
    case cmCyan: return clBlue;
    case cmRosu: return clRed;
    case cmAlb: return clWhite;
    }
    return clBtnFace;
}

// The menu, list or message that stands open over the window. Null below a dialog that asks for something.
QWidget* CeStaDeschis() {
    QWidget* dialog = QApplication::activeModalWidget();
    if (dialog && !qobject_cast<QMessageBox*>(dialog)) return nullptr;
    QWidget* lista = QApplication::activePopupWidget();
    return lista ? lista : dialog;
}

// An error is answered with "OK": when it asks whether to connect again, the code before this one is still waiting, and
// "Cancel" would give it up. All else is closed without agreeing to anything.
void InchideCeStaDeschis() {
    while (QWidget* deschis = CeStaDeschis()) {
        if (auto* mesaj = qobject_cast<QMessageBox*>(deschis); mesaj && mesaj->icon() == QMessageBox::Critical)
            mesaj->done(QMessageBox::Ok);
        else if (!deschis->close())
            break;
    }
}

} // namespace

// ---- Readers -----------------------------------------------------------------------------------------------------------

// Before a message opens: once it is open, Qt drops the keys that still wait for the window below it. Timers, which would use
// the lost connection, wait until then.
void TFormNVTalvik::IaTastele() {
    const QScopedValueRollback ia(FIaTastele, true);
    const QDeadlineTimer termen(1000);
    do QApplication::processEvents(QEventLoop::X11ExcludeTimers, TimerCititor.interval());
    while (TimerCititor.remainingTime() > 0 && !termen.hasExpired()); // a reader is typing
    if (TimerCititor.isActive()) DupaLiniste();
}

// Meanwhile keys only make codes and clicks do nothing, for the same reason. A dialog that is open keeps its own.
bool TFormNVTalvik::DoarCoduri() const { return FIaTastele && !QApplication::activeModalWidget(); }

bool TFormNVTalvik::eventFilter(QObject* obiect, QEvent* e) {
    if (obiect->isWindowType() && e->isPointerEvent() && DoarCoduri()) return true;
    if (e->type() == QEvent::KeyPress && (obiect == windowHandle() || (obiect->isWindowType() && CeStaDeschis())))
        return TastaApasata(*static_cast<const QKeyEvent*>(e));
    // At this event, which comes before the key itself, a drop-down list chooses with Enter.
    if (e->type() == QEvent::ShortcutOverride && obiect->isWindowType() && FSir.EsteAlCititorului()) return true;
    if (obiect == FZona && e->type() == QEvent::Resize) {
        ZonaSchimbata(static_cast<QResizeEvent*>(e)->oldSize());
        AsazaPanourile();
    }
    if ((obiect == lblNumeUser || obiect == lblNrFerAzi) && e->type() == QEvent::Resize) {
        QLabel& eticheta = *static_cast<QLabel*>(obiect);
        ScriePeBara(eticheta, eticheta.text());
    }
    if (obiect == edtCititor && e->type() == QEvent::KeyPress &&
        TastaVirtuala(*static_cast<const QKeyEvent*>(e)) == vkReturn) {
        EnterInCititor();
        return true;
    }
    return QMainWindow::eventFilter(obiect, e);
}

bool TFormNVTalvik::TastaApasata(const QKeyEvent& e) {
    const int vk = TastaVirtuala(e);
    if (TimerLogoff.isActive()) TimerLogoff.start();
    // With manual entry the question whether to connect again would take the keys of codes that are meant for the reader box.
    const bool manual = cbxManual->isChecked() && !(FIntreaba && focusWidget() == edtCititor);
    const bool oprita = !manual && pnlSetari->isHidden() && AdaugaLaCod(e, vk);
    if (DoarCoduri()) return true;
    if (CeStaDeschis()) return oprita;
    if (vk >= vkF1 && vk <= vkF5) Spune([vk](TFormSatelit& s) { s.ArataDocument(vk - vkF1 + 1); });
    if (vk == vkF12 && !e.isAutoRepeat()) cbxManual->toggle();

    const bool toate = !(~e.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier));
    if (FPrimaTastaSQL && vk == vkInsert && toate) Attempt([this] { DeschideSQL(); });
    FPrimaTastaSQL = vk == vkNumMinus && toate;
    return oprita;
}

// The keys of codes go to the reader box alone, whatever has the focus: they would work a button or choose from a list.
bool TFormNVTalvik::AdaugaLaCod(const QKeyEvent& e, int vk) {
    // Keys pressed while the code before was handled arrive all at once, without the timer seeing the silence between
    // them: it shows in the times at which they were pressed.
    if (FSir.Taste > 0 && e.timestamp() > FSir.Ultima + quint64(TimerCititor.interval())) DupaLiniste();
    // By hand, Enter and the space bar choose from what stands open.
    if ((vk == vkReturn || e.key() == Qt::Key_Space) && !FSir.EsteAlCititorului() && CeStaDeschis()) return false;
    if (vk == vkReturn) {
        IncheieCodul(FSir.EsteAlCititorului() ? FSir.Cod : edtCititor->text());
        return true;
    }
    if (e.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) return false;
    if (e.key() == Qt::Key_Backspace) {
        edtCititor->backspace();
        FSir = {};
        return true;
    }
    const QChar c = CaracterDinTasta(vk, e.modifiers() & Qt::ShiftModifier);
    if (c.isNull() && (e.text().isEmpty() || !e.text().at(0).isPrint())) return false;
    if (FSir.Taste++ == 0) FSir.Prima = e.timestamp();
    FSir.Ultima = e.timestamp();
    if (!c.isNull()) FSir.Cod += c;
    edtCititor->insert(e.text());
    TimerCititor.start();
    return true;
}

bool TFormNVTalvik::TSirTaste::EsteAlCititorului() const {
    constexpr int CelPutin = 4, InMedie = 50; // keys; ms from one to the next
    return Taste >= CelPutin && Ultima - Prima <= quint64(InMedie * (Taste - 1));
}

void TFormNVTalvik::DupaLiniste() {
    if (FSir.EsteAlCititorului())
        IncheieCodul(FSir.Cod);
    else
        FSir = {}; // typed by hand: the box keeps it until Enter
}

void TFormNVTalvik::IncheieCodul(QString cod) {
    TimerCititor.stop();
    FSir = {};
    edtCititor->clear();
    if (!cod.isEmpty()) InchideCeStaDeschis();
    ProceseazaCodCitit(cod);
}

void TFormNVTalvik::EnterInCititor() {
    const bool raspuns = std::all_of(FSateliti.begin(), FSateliti.end(), [](const TSatelit& s) {
        return !s.Fereastra || s.Fereastra->SaRaspunsLaToateIntrebarile();
    });
    if (!raspuns) {
        Mesaj(FdmTalvikC->TS().rsNuSaRaspunsLaToateIntrebarile, TTipDialog::Avertizare);
        return;
    }
    IncheieCodul(edtCititor->text());
}

void TFormNVTalvik::IntroducereManuala(bool manuala) {
    TimerCititor.stop();
    if (manuala)
        TimerFocusCititor.stop();
    else
        TimerFocusCititor.start();
    FSir = {};
    edtCititor->clear();
    if (manuala && isVisible()) edtCititor->setFocus();
}

void TFormNVTalvik::PastreazaFocusul() {
    const QWidget* focus = focusWidget();
    if (isVisible() && !QApplication::activeModalWidget() && (!focus || FZona->isAncestorOf(focus)))
        edtCititor->setFocus();
}

// ---- Codes -------------------------------------------------------------------------------------------------------------

void TFormNVTalvik::ProceseazaCodCitit(const QString& cod) {
    FCoduriInAsteptare << cod;
    if (!FInLucru && !FIntreaba) ProceseazaCodurile();
}

// A window that closes handles no more codes.
void TFormNVTalvik::ProceseazaCodurile() {
    const QScopedValueRollback inLucru(FInLucru, true);
    while (isVisible() && !FCoduriInAsteptare.isEmpty()) ProceseazaUnCod(FCoduriInAsteptare.takeFirst());
}

void TFormNVTalvik::ProceseazaUnCod(const QString& cod) {
    lblCodCurent->clear();
    FEroriSateliti.clear();
    QString eroare;
    try {
        if (!TrateazaCodul(cod)) return;
    } catch (const Exception& e) {
        eroare = e.Message();
    } catch (const std::exception& e) {
        eroare = QString::fromLocal8Bit(e.what());
    }
    if (!eroare.isEmpty()) {
        TNVLog::ScrieInLog(eroare);
        if (!FdmTalvikC->NVConn().Connected()) eroare.prepend(FdmTalvikC->TS().rsEroareDeComunicatieServer + u'\n');
        if (EsteLogoff(cod)) LogOff(); // also without a server
        pnlMesajMare->Arata(eroare, clRed);
        FdmTalvikC->NVConn().SetConnected(false); // the next code connects anew
    }
    Spune([](TFormSatelit& s) { s.DupaCod(); });
    if (!FEroriSateliti.isEmpty() && pnlMesajMare->isHidden())
        pnlMesajMare->Arata(FEroriSateliti.join(u'\n'), clRed, true);
}

void TFormNVTalvik::Conecteaza() {
    if (FdmTalvikC->NVConn().Connected()) return;
    FdmTalvikC->VerificaConectareaLaServer();
    AplicaSetari(); // the post may ask questions that could not be read before
    ArataPostul();
}

bool TFormNVTalvik::TrateazaCodul(const QString& cod) {
    TDataModuleTalvikClient& dm = *FdmTalvikC;
    Conecteaza();
    if (dm.Post.MinuteLogout > 0) TimerLogoff.start(dm.Post.MinuteLogout * 60000);
    if (cod.isEmpty()) return true;

    Spune([](TFormSatelit& s) { s.SalveazaModificarile(); });
    if (dm.LoginNVTalvik(cod, true)) { // also a user who was added a moment ago
        DupaLoginReusit();
        return true;
    }
    if (EsteLogoff(cod)) {
        LogOff();
        return true;
    }
    if (IncepeCu(cod, "SHUTDOWN")) {
        if (FLegaturi.OpresteCalculatorul) FLegaturi.OpresteCalculatorul();
        return true;
    }
    if (dm.NVConn().UserNameTalvik.isEmpty()) {
        lblCodCurent->setText(u"NO USER"_s);
        return false;
    }
    if (dm.NrPost() < 1) {
        Mesaj(dm.TS().rsSetatiNumarulPostului, TTipDialog::Avertizare);
        return false;
    }

    for (const TSatelit& s : FSateliti)
        if (s.Tip.Vizibil) dm.*s.Tip.Vizibil = s.Fereastra;
    if (dm.VerificaCodBare_FiindLogat(cod))
        lblCodCurent->setText(dm.CodBare());
    else
        dm.LogCodBareNegasit(cod);
    AfiseazaMesajMare();
    AfiseazaContoarele();
    return true;
}

void TFormNVTalvik::DupaLoginReusit() {
    ReseteazaAfisari();
    UtilizatorSchimbat(FdmTalvikC->lblNumeUser());
    FdmTalvikC->ActualizeazaContoareCitiri();
    AfiseazaContoarele();
    Spune([](TFormSatelit& s) { s.DupaLogin(); });
}

void TFormNVTalvik::LogOff() {
    TimerLogoff.stop();
    Spune([](TFormSatelit& s) { s.SalveazaModificarile(); });
    try {
        FdmTalvikC->LogOffNVTalvik();
    } catch (const Exception& e) { // the action log cannot be written; the user must go all the same
        TNVLog::ScrieInLog(e.Message());
        FdmTalvikC->NVConn().LogOffNVTalvik();
    }
    ReseteazaAfisari();
    ScriePeBara(*lblNrFerAzi, {});
    UtilizatorSchimbat(FdmTalvikC->TS().rsUtilizator + u':');
    // The next badge counts, wherever the focus is. The box is hidden when the reader is on a port.
    cbxManual->setChecked(cbxManual->isHidden());
}

// ---- What the screen shows ---------------------------------------------------------------------------------------------

void TFormNVTalvik::UtilizatorSchimbat(const QString& text) {
    ScriePeBara(*lblNumeUser, text);
    const bool logat = !FdmTalvikC->NVConn().UserNameTalvik.isEmpty();
    QPalette p = Panel4->palette();
    p.setColor(QPalette::Window, QColorDinTColor(logat ? VerdeLogat : clRed));
    p.setColor(QPalette::WindowText, logat ? Qt::black : Qt::white);
    Panel4->setPalette(p);

    // What only an administrator may open does not stay for the next one.
    if (pnlSetari->isVisible() && !PoateSchimbaSetari()) InchideSetari();
    if (!FdmTalvikC->NVConn().UserNameTalvikEsteAdmin()) delete std::exchange(FFormSQL, nullptr);
}

void TFormNVTalvik::ReseteazaAfisari() {
    FdmTalvikC->ReseteazaCodBareGasit();
    Spune([](TFormSatelit& s) { s.Reseteaza(); });
    pnlMesajMare->Arata(QString(21, u'_'), clBtnFace);
}

void TFormNVTalvik::AfiseazaContoarele() {
    ScriePeBara(*lblNrFerAzi, FdmTalvikC->lblNrFerAziCaption(FSetari.CoefMulAfisCitiri));
}

void TFormNVTalvik::AfiseazaMesajMare() {
    const TpnlMesajMare& m = FdmTalvikC->pnlMesajMare;
    if (m.Visible)
        pnlMesajMare->Arata(m.Text, CuloareMesaj(m.OutColor), m.InParteaDeJos);
    else
        pnlMesajMare->hide();
}
