// The program of a workstation on the shop floor. It fills the screen; on a developer's desktop:
//
//     NVTalvik_Client --fereastra [--ecran 1280x800]
//
// There NVTALVIK_PRIMUL_COD may hold a code that is handled at the start, such as a login.
#include "platform/base/Exception.h"
#include "platform/desktop/EventErrors.h"
#include "production/client/FormNVTalvik.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/SemnaleProces.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QFile>
#include <QMessageBox>
#include <QProcess>
#include <QPushButton>
#include <QScreen>

#include <unistd.h>

namespace {

// Large, since nobody sits in front of it.
bool Dialog(const QString& text, TTipDialog tip, const QString& anulare) {
    QMessageBox fereastra(SemnDialog(tip), QApplication::applicationDisplayName(), text, QMessageBox::Ok,
                          QApplication::activeWindow());
    if (!anulare.isEmpty()) {
        fereastra.addButton(QMessageBox::Cancel)->setText(anulare);
        fereastra.setDefaultButton(QMessageBox::Cancel);
    }
    fereastra.setStyleSheet(u"QLabel { font-size: 22px; }"
                            "QPushButton { font-size: 20px; min-width: 140px; min-height: 40px; }"_s);
    return fereastra.exec() == QMessageBox::Ok;
}

void OpresteCalculatorul() { QProcess::startDetached(u"systemctl"_s, {u"poweroff"_s, u"-i"_s}); }

// Where possible in this same process, so that whoever started it and waits for its end waits on.
void Reporneste(char** argv) {
    execv(QFile::encodeName(QApplication::applicationFilePath()).constData(), argv);
    QProcess::startDetached(QApplication::applicationFilePath(), QApplication::arguments().mid(1));
}

} // namespace

int main(int argc, char** argv) {
    QApplication app(argc, argv);
    app.setApplicationDisplayName(u"NVTalvik Client"_s);
    QCommandLineParser comanda;
    const QCommandLineOption inFereastra(u"fereastra"_s, u"a window, not the whole screen"_s);
    const QCommandLineOption ecran(u"ecran"_s, u"its size"_s, u"1280x800"_s, u"1280x800"_s);
    comanda.addOptions({inFereastra, ecran});
    comanda.addHelpOption();
    comanda.process(app);
    AplicaStilul();
    InchideLaSemnale();
    SetEventErrorHandler([](const Exception& e) { Dialog(e.Message(), TTipDialog::Eroare, {}); });

    bool repornire = false;
    {
        TFormNVTalvik fereastra({.Dialog = Dialog, .OpresteCalculatorul = OpresteCalculatorul});
        if (comanda.isSet(inFereastra)) {
            const QStringList marime = comanda.value(ecran).split(u'x');
            fereastra.resize(marime.value(0).toInt(), marime.value(1).toInt());
            // With its frame it would be larger than a screen of its own size, and the bar of codes below the edge.
            const QSize loc = app.primaryScreen()->availableSize();
            if (fereastra.width() < loc.width() && fereastra.height() < loc.height())
                fereastra.show();
            else
                fereastra.showMaximized();
        } else {
            fereastra.setWindowFlag(Qt::FramelessWindowHint);
            fereastra.setGeometry(app.primaryScreen()->geometry());
            fereastra.showFullScreen();
        }
        fereastra.Porneste();
        if (const QString cod = qEnvironmentVariable("NVTALVIK_PRIMUL_COD");
            comanda.isSet(inFereastra) && !cod.isEmpty())
            fereastra.ProceseazaCodCitit(cod);
        app.exec();
        repornire = fereastra.TrebuieRepornit();
    }
    if (repornire) Reporneste(argv);
    return 0;
}
