// The client's main window on the sample plant, worked like an operator works it: keys come in, the screen is read. Its
// message boxes answer by themselves, and one satellite notes what it is told.
#pragma once

#include "platform/settings/Registru.h"
#include "production/client/FormNVTalvik.h"
#include "production/client/PanouMesaj.h"
#include "tests/production/ProbaProductie.h"

#include <QApplication>
#include <QCheckBox>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QWindow>

// Drives a real TFormNVTalvik against a test database by sending it key events, while dialogs are
// answered by a callback and a recording satellite logs its calls. Deschide stores the post
// number, then builds, shows and starts the window, and finally empties the log so that a test
// begins after startup. Scaneaza builds on Scrie and Tasta to enter a code, and the lookup helpers
// read the outcome from the child widgets. The satellite's log and switches are static because the
// window creates the satellite itself, through a factory function that gives the test no pointer
// to it.
class TSatelitProba : public TFormSatelit {
public:
    using TFormSatelit::TFormSatelit;
    static inline QStringList Auzite;
    static inline bool ElementGasitEsueaza = false, ToateRaspunsurile = true;

    void Porneste() override { Auzite << u"Porneste"_s; }
    void ElementGasit() override {
        Auzite << u"ElementGasit "_s + dmTalvikC().CodBare();
        // The call is logged before the exception leaves, so a failing satellite still shows up in
        // Auzite.
        if (ElementGasitEsueaza) throw EDoNotSendException(u"tabel stricat"_s);
    }
    void Reseteaza() override { Auzite << u"Reseteaza"_s; }
    void DupaCod() override { Auzite << u"DupaCod"_s; }
    void DupaLogin() override { Auzite << u"DupaLogin"_s; }
    void DupaComanda() override { Auzite << u"DupaComanda"_s; }
    void ArataDocument(int nr) override { Auzite << u"ArataDocument "_s + QString::number(nr); }
    bool SaRaspunsLaToateIntrebarile() override { return ToateRaspunsurile; }

    // Takes the log and leaves it empty, so a second call returns only what was heard since the
    // first.
    static QString Ia() { return std::exchange(Auzite, {}).join(u", "_s); }
};

class TFereastraProba {
public:
    explicit TFereastraProba(const QString& server = u"MySQL"_s) : Proba(server), FServer(server) {
        Seteaza(u"Statie"_s, u"Statia 1"_s);
        Seteaza(u"Locatie"_s, u""_s);
        TSatelitProba::ElementGasitEsueaza = false;
        TSatelitProba::ToateRaspunsurile = true;
    }
    // This body runs before the members are destroyed, so the server is started while the window
    // and Proba still exist.
    ~TFereastraProba() { StartTestServer(FServer); }

    static TRegistru Registru() { return {rdUtilizator, CheieSetariClient}; }
    static void Seteaza(const QString& nume, const QString& v) { Registru().WriteString(nume, v); }
    static QString Setare(const QString& nume) { return Registru().ReadString(nume, u"?"_s); }

    TFormNVTalvik& Deschide(int post) {
        static const TTipSatelit tipuri[] = {{"FormText",
                                              "Text",
                                              "cbxText",
                                              "",
                                              true,
                                              {0.5, 0, 0.5, 0.5},
                                              nullptr,
                                              [](const TLegaturiSateliti& l) -> std::unique_ptr<TFormSatelit> {
                                                  return std::make_unique<TSatelitProba>(l);
                                              }}};
        // The previous window is destroyed before the new post number is written, so two windows
        // never overlap.
        Inchide();
        Seteaza(u"NrPost"_s, QString::number(post));
        TLegaturiFereastra legaturi;
        legaturi.Dialog = [this](const QString& text, TTipDialog, const QString&) {
            Dialoguri << text;
            // Runs before RaspunsDialog is read, so the hook can still choose the answer to this
            // very dialog.
            if (LaDialog) LaDialog();
            return RaspunsDialog;
        };
        legaturi.OpresteCalculatorul = [this] { ++Opriri; };
        if (!CuSatelitiiReali) legaturi.Sateliti = tipuri;
        F = std::make_unique<TFormNVTalvik>(std::move(legaturi));
        F->resize(1280, 800);
        F->show();
        F->Porneste();
        QApplication::processEvents();
        TSatelitProba::Auzite.clear();
        return *F;
    }
    void Inchide() { F.reset(); }

    // One key as the platform delivers it, to the window that is on top; "ms" is its time.
    void Tasta(int key, Qt::KeyboardModifiers m = {}, const QString& text = {}, quint64 ms = 0) {
        // The target is looked up again for each of the three events, because the press may open
        // or close a window before the release.
        for (const QEvent::Type tip : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent e(tip, key, m, text);
            e.setTimestamp(ms);
            const QWidget* deasupra = QApplication::activePopupWidget();
            if (!deasupra) deasupra = QApplication::activeModalWidget();
            if (!deasupra) deasupra = F.get();
            if (deasupra) QApplication::sendEvent(deasupra->windowHandle(), &e); // else the program is ending
        }
    }
    void Scrie(const QString& cod, quint64 ms = 0) {
        // Qt key codes for letters equal the upper-case character: 'a' goes out as 0x41 without a
        // modifier and with the text "a", 'A' as the same key with Shift.
        for (const QChar c : cod) Tasta(c.toUpper().unicode(), c.isUpper() ? Qt::ShiftModifier : Qt::NoModifier, c, ms);
    }
    void Scaneaza(const QString& cod) { Scrie(cod), Tasta(Qt::Key_Return); }

    template <class T>
    T* Control(const char* nume) {
        T* c = F->findChild<T*>(nume);
        if (!c) throw std::runtime_error(nume);
        return c;
    }
    QString Eticheta(const char* nume) { return Control<QLabel>(nume)->text(); }
    const TPanouMesaj& Mesaj() { return *static_cast<TPanouMesaj*>(Control<QWidget>("pnlMesajMare")); }
    bool Logat() { return Control<QWidget>("Panel4")->palette().color(QPalette::Window) == QColor(0, 204, 0); }

    template <class TCond>
    static bool Asteapta(const TCond& cond, int ms = 5000) {
        QElapsedTimer ceas;
        ceas.start();
        while (!cond() && ceas.elapsed() < ms) QApplication::processEvents(QEventLoop::AllEvents, 10);
        // Evaluated once more after the loop, so a condition met in the last round counts even
        // past the deadline; it must therefore bear repeated calls.
        return cond();
    }

    TProbaProductie Proba;
    // Declared after Proba, so the window is destroyed before the database it works on.
    std::unique_ptr<TFormNVTalvik> F;
    QStringList Dialoguri;
    std::function<void()> LaDialog;
    bool RaspunsDialog = false;
    int Opriri = 0;
    bool CuSatelitiiReali = false; // the windows of the program itself, in place of the one that notes

private:
    const QString FServer;
};
