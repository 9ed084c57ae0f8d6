// Prepares the supervision programs for people who try them, and takes their pictures.
#include "samples/supervision/Supervision.h"

#include "containers/NVTrsEngineV2.h"
#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/FunctiiNVTalvik.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/supervision/Login.h"
#include "production/supervision/admin/MainFormNVTalvik_Admin.h"
#include "production/supervision/watch/MainFormNVTalvik_Watch.h"
#include "samples/MonthOfWork.h"

#include <QApplication>
#include <QLineEdit>
#include <QLoggingCategory>
#include <QMessageBox>
#include <QTimer>
#include <cstdio>

// Puts sample data and console settings in place, and takes a picture of either program's window
// with nobody at the keyboard. The preparation needs a working connection, on which it adds the
// work and then updates the columns of both summaries. The capture relies on a timer that keeps
// firing while a modal dialog blocks the call that opened it. Failures of the connection, the
// login or the file leave as exceptions.
void PrepareSupervision() {
    TNVTrsEngineV2 romanian({}, {});
    TNVConnection connection(false, romanian);
    if (const QString error = connection.Connect(); !error.isEmpty()) throw Exception(error);
    AddMonthOfWork(connection.ucDL());
    const TNVTalvikTableNames& names = connection.TblNames();
    connection.ActualizeazaCampuriCentralizator(names.CentrComenzi_Campuri, names.CentrComenzi);
    connection.ActualizeazaCampuriCentralizator(names.CentrCicluriProd_Campuri, names.CentrCicluriProd);

    TRegistru console(rdUtilizator, CheieSetariWatch);
    // This one value stands for the whole group: where it exists, the settings below are left
    // alone too, so the choices of a console in use survive.
    if (console.ValueExists(u"MemoPosturiFinal"_s)) return;
    console.WriteString(u"MemoPosturiFinal"_s, u"3\r\n4\r\n8"_s);
    console.WriteString(u"MemoPosturiFinalRame"_s, u"2"_s);
    // The list gives cbxAccVizibil, cbxTermVizibil, cbxRameVizibil and cbxPrUnicVizibil.
    for (const QString& list : {u"Acc"_s, u"Term"_s, u"Rame"_s, u"PrUnic"_s})
        console.WriteBool(u"cbx%1Vizibil"_s.arg(list), true);
}

void CaptureSupervision(const QString& program, const QString& file) {
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, false); // of the screen that is not there
    AplicaStilul();
    const bool watch = program == u"watch"_s;
    // Nobody is here to answer dialogs: the login is tried once, and messages are printed.
    QTimer answering;
    // Each tick handles the dialog on top. The flag lives in the lambda, so a login that comes
    // back after the first attempt is closed instead of filled in again, and the capture cannot
    // loop.
    QObject::connect(&answering, &QTimer::timeout, [watch, tried = false]() mutable {
        QWidget* dialog = QApplication::activeModalWidget();
        if (const auto* message = qobject_cast<QMessageBox*>(dialog))
            std::fprintf(stderr, "%s\n", qUtf8Printable(message->text()));
        if (auto* login = dynamic_cast<TFormLogin*>(dialog); login && !std::exchange(tried, true)) {
            login->edtUser->setText(u"admin"_s);
            login->edtParola->setText(watch ? u"admin1"_s : QString());
            login->accept();
        } else if (dialog) {
            dialog->close();
        }
    });
    // Must run before the window is made and started, as a modal dialog would otherwise wait
    // forever.
    answering.start(50);

    std::unique_ptr<TFormSupervizare> window;
    if (watch)
        window = std::make_unique<TFormNVTalvik_Watch>();
    else
        window = std::make_unique<TFormNVTalvik_Admin>();
    window->resize(1366, 768);
    if (!window->Porneste()) throw Exception(u"The sample plant's password was changed."_s);
    // Lets the events still queued after the start take effect before the picture is taken.
    QApplication::processEvents();
    if (!window->grab().save(file)) throw Exception(file + u" cannot be written"_s);
}
