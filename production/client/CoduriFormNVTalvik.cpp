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
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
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

} // namespace

// ---- Readers -----------------------------------------------------------------------------------------------------------

bool TFormNVTalvik::eventFilter(QObject* obiect, QEvent* e) {
    if (obiect == windowHandle() && e->type() == QEvent::KeyPress)
        return TastaApasata(*static_cast<const QKeyEvent*>(e));
    if (obiect == FZona && e->type() == QEvent::Resize) AsazaPanourile();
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
    TimerCititor.stop();
    if (TimerLogoff.isActive()) TimerLogoff.start();
    bool oprita = false;
    if (!cbxManual->isChecked() && pnlSetari->isHidden()) {
        if (vk == vkReturn) {
            IncheieCodulTastat();
            oprita = true; // else the reader box would hand over a second, empty code
        } else {
            // A pause between two keys ends a code. Keys pressed while the code before was handled arrive all at once,
            // without the timer seeing a pause: it shows in the times at which they were pressed.
            if (!FsCititor.isEmpty() && e.timestamp() > FUltimaTasta + quint64(TimerCititor.interval()))
                IncheieCodulTastat();
            FUltimaTasta = e.timestamp();
            if (const QChar c = CaracterDinTasta(vk, e.modifiers() & Qt::ShiftModifier); !c.isNull()) FsCititor += c;
            TimerCititor.start();
            oprita = e.key() == Qt::Key_Space; // would switch the box that has the focus
        }
    }
    if (vk >= vkF1 && vk <= vkF5) Spune([vk](TFormSatelit& s) { s.ArataDocument(vk - vkF1 + 1); });
    if (vk == vkF12 && !e.isAutoRepeat()) cbxManual->toggle();

    const bool toate = !(~e.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier));
    if (FPrimaTastaSQL && vk == vkInsert && toate) Attempt([this] { DeschideSQL(); });
    FPrimaTastaSQL = vk == vkNumMinus && toate;
    return oprita;
}

void TFormNVTalvik::IncheieCodulTastat() {
    const QString cod = std::exchange(FsCititor, {});
    edtCititor->clear();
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
    const QString cod = edtCititor->text();
    FsCititor.clear();
    edtCititor->clear();
    ProceseazaCodCitit(cod);
}

void TFormNVTalvik::IntroducereManuala(bool manuala) {
    TimerCititor.stop();
    if (manuala)
        TimerFocusCititor.stop();
    else
        TimerFocusCititor.start();
    FsCititor.clear();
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
    if (FInLucru) return;
    const QScopedValueRollback inLucru(FInLucru, true);
    while (!FCoduriInAsteptare.isEmpty()) ProceseazaUnCod(FCoduriInAsteptare.takeFirst());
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
}

bool TFormNVTalvik::TrateazaCodul(const QString& cod) {
    TDataModuleTalvikClient& dm = *FdmTalvikC;
    Conecteaza();
    if (dm.Post.MinuteLogout > 0) TimerLogoff.start(dm.Post.MinuteLogout * 60000);
    if (cod.isEmpty()) return true;

    if (dm.LoginNVTalvik(cod, false)) {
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
    if (dm.VerificaCodBare_FiindLogat(cod)) {
        lblCodCurent->setText(dm.CodBare());
        AfiseazaMesajMare();
    } else if (dm.LoginNVTalvik(cod, true)) { // a user who was added since
        DupaLoginReusit();
    } else {
        dm.MarcheazaCodBareNegasit();
        dm.LogCodBareNegasit(cod);
        AfiseazaMesajMare();
    }
    AfiseazaContoarele();
    return true;
}

void TFormNVTalvik::DupaLoginReusit() {
    ReseteazaAfisari();
    UtilizatorSchimbat(FdmTalvikC->lblNumeUser());
    Spune([](TFormSatelit& s) { s.DupaLogin(); });
}

void TFormNVTalvik::LogOff() {
    TimerLogoff.stop();
    try {
        FdmTalvikC->LogOffNVTalvik();
    } catch (const Exception& e) { // the action log cannot be written; the user must go all the same
        TNVLog::ScrieInLog(e.Message());
        FdmTalvikC->NVConn().LogOffNVTalvik();
    }
    ReseteazaAfisari();
    UtilizatorSchimbat(FdmTalvikC->TS().rsUtilizator + u':');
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
