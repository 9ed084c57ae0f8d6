// A supervision program worked as its user works it: clicks and keys on the real window, real dialogs answered in turn.
#pragma once

#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/supervision/admin/MainFormNVTalvik_Admin.h"
#include "production/supervision/watch/MainFormNVTalvik_Watch.h"
#include "tests/support/WindowEvents.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QComboBox>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QTabBar>
#include <QTabWidget>
#include <QTimer>
#include <QWheelEvent>
#include <deque>

// A 5 ms timer looks for a modal dialog and answers it from inside the dialog's own event loop. A
// call that opens a dialog does not return until it is closed, so answers must be queued in
// Raspunsuri before the action that needs them, in the order in which the dialogs will come. Texts
// of message boxes gather in Mesaje until IaMesajele takes them. The controls are found by object
// name in the window F, which must have been started first.
class TProbaFerestre {
public:
    using TRaspuns = std::function<void(QWidget& dialog)>;

    TProbaFerestre() {
        AplicaStilul();
        QObject::connect(&FCeas, &QTimer::timeout, [this] { Raspunde(); });
        FCeas.start(5);
    }

    // Null before the first start and after Inchide succeeds. After a failed Porneste it still
    // holds the form that never showed.
    std::unique_ptr<TFormSupervizare> F;
    std::deque<TRaspuns> Raspunsuri; // for the next dialogs and questions; one without answer is given up
    QStringList Mesaje;              // of all message boxes
    // Read when a program starts; a later change leaves the open window as it is.
    QSize Marime{1366, 768};

    // Empties the list as it reads it, so the next call returns only what was shown in between.
    QString IaMesajele() { return std::exchange(Mesaje, {}).join(u'\n'); }

    // ---- Answers
    static TRaspuns Login(const QString& user, const QString& parola) {
        // Captures by value, because the answer runs long after Login has returned. The user box
        // must have the focus when the dialog opens. An empty user types nothing over the
        // selection, so the proposed name stays.
        return [=](QWidget&) {
            Press(Qt::Key_A, Qt::ControlModifier);
            Type(user), Press(Qt::Key_Return), Type(parola), Press(Qt::Key_Return);
        };
    }
    static TRaspuns Scrie(const QString& text) { // over what is proposed, and accepts
        return [=](QWidget&) { Press(Qt::Key_A, Qt::ControlModifier), Type(text), Press(Qt::Key_Return); };
    }
    // The dialog must have a child of this name; the result of the search is used unchecked.
    static TRaspuns EnterPe(const QString& buton) { // which has the focus
        return [=](QWidget& dialog) { dialog.findChild<QWidget*>(buton)->setFocus(), Press(Qt::Key_Return); };
    }
    // Has the signature of TRaspuns, so it can be queued as it stands. Own dialogs are accepted by
    // their btnOK. A message box is accepted by Ok if it has one, otherwise by Yes, so a box with
    // neither must not come here.
    static void Accepta(QWidget& dialog) {
        auto* caseta = qobject_cast<QMessageBox*>(&dialog);
        QAbstractButton* buton = !caseta                           ? dialog.findChild<QAbstractButton*>(u"btnOK"_s)
                                 : caseta->button(QMessageBox::Ok) ? caseta->button(QMessageBox::Ok)
                                                                   : caseta->button(QMessageBox::Yes);
        Click(*buton, buton->rect().center());
    }

    // ---- The programs; false when one ends without showing its window
    template <class TForm>
    bool Porneste() {
        // The old window is destroyed first; assigning straight away would keep two forms alive
        // while the new one is built.
        F.reset();
        F = std::make_unique<TForm>();
        F->resize(Marime);
        // The login dialog is answered during this call, so its answer must already be in the
        // queue.
        if (!F->Porneste()) return false;
        Activeaza();
        return true;
    }
    // The login is added at the end of the queue. Answers left over from before would be used
    // first, and the login dialog would get the wrong one.
    bool Consola(const QString& user = u"admin"_s, const QString& parola = u"admin1"_s) {
        Raspunsuri.push_back(Login(user, parola));
        return Porneste<TFormNVTalvik_Watch>();
    }
    // The empty user keeps the name that the dialog proposes and types only the password.
    bool Administrare(const QString& parola = {}) {
        Raspunsuri.push_back(Login({}, parola));
        return Porneste<TFormNVTalvik_Admin>();
    }
    // The form may refuse to close, for instance after a question is given up. F is then kept and
    // can be worked further.
    bool Inchide() { // false when the window stays
        if (!F->close()) return false;
        F.reset();
        return true;
    }
    void Activeaza() { ShowActive(*F); }
    static TRegistru SetariConsola() { return {rdUtilizator, CheieSetariWatch}; }

    // ---- Controls: of several with one name, the one on the screen
    template <class T = QWidget>
    T& Control(const QString& nume) const {
        // Pages may repeat a name, so the visible control wins. A hidden one is returned only if
        // it is the sole bearer of the name, which lets Fila find a page that is not in front.
        // Several hidden ones, or none at all, end in the exception, and a wrong T throws from the
        // cast.
        const QList<QWidget*> toate = F->findChildren<QWidget*>(nume);
        for (QWidget* control : toate)
            if (control->isVisible() || toate.size() == 1) return dynamic_cast<T&>(*control);
        throw std::runtime_error("no control " + nume.toStdString());
    }
    void Apasa(const QString& buton) {
        Activeaza();
        // Clicks 8 pixels from the left edge, because a check box stretched wider than its mark
        // and text does not react in its middle.
        Click(Control(buton), {8, Control(buton).height() / 2});
    }
    void Tasteaza(const QString& caseta, const QString& text) {
        Activeaza();
        Control(caseta).setFocus();
        // Deleting first makes an empty text clear the box. Line breaks in the text are then sent
        // as Return.
        Press(Qt::Key_A, Qt::ControlModifier), Press(Qt::Key_Delete);
        for (const QChar c : text) c == u'\n' ? Press(Qt::Key_Return) : Type(c);
    }
    void Rotita(const QString& nume) { // one step each way, while the control has the focus
        Activeaza();
        QWidget& control = Control(nume);
        control.setFocus();
        // 120 is one notch of a wheel. One step up and two down add up to -120, so a control that
        // follows the wheel ends changed; equal steps would cancel out and hide it.
        for (const int pas : {120, -120, -120}) {
            const QPointF loc = control.rect().center();
            QWheelEvent rotire(loc, control.mapToGlobal(loc), {}, {0, pas}, {}, {}, Qt::NoScrollPhase, false);
            QApplication::sendEvent(&control, &rotire);
        }
        QApplication::processEvents();
    }
    void Alege(const QString& nume, const QString& text) {
        auto& lista = Control<QComboBox>(nume);
        if (lista.findText(text) < 0) throw std::runtime_error("no item " + text.toStdString());
        lista.showPopup();
        // Goes through the open popup and Enter because a combo box emits its activated signals
        // for a user's choice, not for an index set by code.
        lista.view()->setCurrentIndex(lista.model()->index(lista.findText(text), 0));
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
        QApplication::sendEvent(lista.view(), &enter);
        // The closed popup may leave the window inactive, and the following keys need the focus.
        Activeaza();
    }
    void Fila(const QString& nume) { // and the tabs around it
        QList<QWidget*> drum;
        // Parents are put in front, so the outermost tab is clicked first. An inner tab bar can be
        // clicked only after the page that holds it is shown.
        for (QWidget* w = &Control(nume); w->parentWidget(); w = w->parentWidget()) drum.prepend(w);
        for (QWidget* pagina : drum)
            if (auto* file = qobject_cast<QTabWidget*>(pagina->parentWidget()->parentWidget()))
                if (const int loc = file->indexOf(pagina); loc >= 0)
                    Click(*file->tabBar(), file->tabBar()->tabRect(loc).center());
    }
    // Opens the control's menu and clicks the item; false when it is disabled.
    bool DinMeniu(QWidget& control, const QString& articol) {
        // A scroll area receives its mouse and menu events on the viewport, not on the frame
        // around it.
        QWidget& tinta = qobject_cast<QAbstractScrollArea*>(&control)
                             ? *static_cast<QAbstractScrollArea&>(control).viewport()
                             : control;
        QContextMenuEvent cere(QContextMenuEvent::Mouse, {20, 40}, tinta.mapToGlobal(QPoint(20, 40)));
        QApplication::sendEvent(&tinta, &cere);
        // The menu must be shown without a loop of its own, since it is looked up after the event
        // has returned. The item is found by object name, not by its text.
        auto* meniu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        if (!meniu) throw std::runtime_error("no menu");
        QAction* actiune = meniu->findChild<QAction*>(articol);
        const bool permis = actiune->isEnabled();
        if (permis) meniu->setActiveAction(actiune);
        // Escape closes the menu when the item is disabled, so no popup is left to catch the next
        // keys.
        QKeyEvent tasta(QEvent::KeyPress, permis ? Qt::Key_Return : Qt::Key_Escape, {});
        QApplication::sendEvent(meniu, &tasta);
        return permis;
    }
    // Sends the two chords in turn. A nonzero intreEle is a key pressed between them, to see what
    // an interrupted sequence does.
    void AcordSQL(int intreEle = 0) {
        constexpr auto toate = Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier;
        Activeaza();
        Press(Qt::Key_Minus, toate | Qt::KeypadModifier);
        if (intreEle) Press(intreEle);
        Press(Qt::Key_Insert, toate);
    }

    // ---- Grids; a filter panel stands for its grid
    TDBGrid& Grid(const QString& nume) const {
        QWidget& control = Control(nume);
        // Children come before the control itself, and the first grid found is returned.
        for (QWidget* w : control.findChildren<QWidget*>() + QWidgetList{&control})
            if (auto* grid = dynamic_cast<TDBGrid*>(w)) return *grid;
        throw std::runtime_error("no grid " + nume.toStdString());
    }
    // Walks by keys to the cell of that column in the row whose key has this value; without key in the current row.
    void Celula(TDBGrid& grid, const QString& coloana, const QString& cheie = {}, const QString& valoare = {}) {
        Activeaza();
        TDataSet& ds = *grid.DataSet();
        grid.setFocus();
        if (!cheie.isEmpty()) {
            // Starts from the first record and goes down. If no row has the value, the walk stops
            // on the last record without an error.
            Press(Qt::Key_Home, Qt::ControlModifier);
            while (ds.FieldByName(cheie).AsString() != valoare && ds.RecNo() < ds.RecordCount()) Press(Qt::Key_Down);
        }
        const int tinta = grid.FindColumn(coloana)->Index();
        // The limit of 200 presses ends the walk when the selection cannot reach the column.
        for (int pasi = 0; grid.SelectedIndex() != tinta && pasi < 200; ++pasi)
            Press(grid.SelectedIndex() < tinta ? Qt::Key_Right : Qt::Key_Left);
    }
    // Writes in the current row, so the caller picks the row beforehand, for example with Celula
    // and a key.
    void ScrieInCelula(TDBGrid& grid, const QString& coloana, const QString& text) {
        Celula(grid, coloana);
        Type(text), Press(Qt::Key_Return);
    }
    // What the cells show, rows joined by line breaks and cells by "|".
    static QString Randuri(const TDBGrid& grid, const QStringList& coloane) {
        QStringList randuri;
        // Records are counted from 1. A closed dataset gives an empty text.
        for (int rand = 1; grid.DataSet()->Active() && rand <= grid.DataSet()->RecordCount(); ++rand) {
            // Must live while the cells are read, as CellText takes its value from the row that is
            // being looked at.
            const TRowLook priveste(*grid.DataSet(), rand);
            QStringList celule;
            for (const QString& coloana : coloane) celule << grid.FindColumn(coloana)->CellText();
            randuri << celule.join(u'|');
        }
        return randuri.join(u'\n');
    }

private:
    // Runs at each tick. A box with one button is recorded and accepted without using up an
    // answer; other dialogs take the next one, or are closed when the queue is empty. Answers
    // therefore need to be queued for questions and forms, not for plain notices.
    void Raspunde() {
        QWidget* dialog = QApplication::activeModalWidget();
        if (!dialog) return;
        auto* caseta = qobject_cast<QMessageBox*>(dialog);
        if (caseta) Mesaje << caseta->text();
        if (caseta && caseta->buttons().size() == 1) return Accepta(*caseta);
        if (Raspunsuri.empty()) return void(dialog->close());
        const TRaspuns raspuns = Raspunsuri.front();
        // Taken off the queue before it runs, so whatever the answer sets going finds the
        // following one in front.
        Raspunsuri.pop_front();
        // Keys go to the active window, so the dialog must be active before the answer types.
        ShowActive(*dialog);
        raspuns(*dialog);
    }

    // Declared last and so destroyed first: no tick can reach Raspunsuri, Mesaje or F once they
    // are gone.
    QTimer FCeas;
};
