// Each control remembers two texts: the one it was made with, and the one it was last given here. When it shows neither, the
// program has written another.
#include "production/clientcore/desktop/TexteFereastra.h"

#include <QAbstractButton>
#include <QAction>
#include <QGroupBox>
#include <QLabel>
#include <QMdiSubWindow>
#include <QMenu>
#include <QTabWidget>

// Walks the object tree of one window and offers each named caption and hint to a translation
// callback, under the name that identifies it. ParcurgeTexte starts with the window title,
// Parcurge descends through the children, and Text does the reading and writing. The memory
// between two runs lies in dynamic properties on the controls, so a TTexteFereastra can be made
// anew for each run.
QString TTexteFereastra::NumeFormular() const { return FFereastra.objectName(); }

void TTexteFereastra::ParcurgeTexte(const TTraduce& traduce) {
    Text(FFereastra, "windowTitle", u"Caption"_s, traduce);
    for (QObject* copil : FFereastra.children()) Parcurge(*copil, traduce);
}

void TTexteFereastra::Parcurge(QObject& obiect, const TTraduce& traduce) {
    // Returning here also skips everything inside the subwindow.
    if (qobject_cast<QMdiSubWindow*>(&obiect)) return;
    const QString nume = obiect.objectName();
    // Qt gives its internal helper widgets names that begin with qt_. Such objects and nameless
    // ones get no translation themselves, but their children are still visited below.
    if (!nume.isEmpty() && !nume.startsWith(u"qt_"_s)) {
        if (qobject_cast<QLabel*>(&obiect) || qobject_cast<QAbstractButton*>(&obiect) ||
            qobject_cast<QAction*>(&obiect))
            Text(obiect, "text", nume, traduce);
        if (qobject_cast<QGroupBox*>(&obiect) || qobject_cast<QMenu*>(&obiect)) Text(obiect, "title", nume, traduce);
        if (obiect.isWidgetType()) Text(obiect, "toolTip", nume + u".Hint"_s, traduce);
    }
    if (auto* file = qobject_cast<QTabWidget*>(&obiect))
        for (int i = 0; i < file->count(); ++i) {
            // A tab's caption belongs to the tab widget, not to the page, so the page's window
            // title serves as the remembered text and is then copied to the tab.
            QWidget& pagina = *file->widget(i);
            if (pagina.windowTitle().isEmpty()) continue;
            Text(pagina, "windowTitle", pagina.objectName(), traduce);
            file->setTabText(i, pagina.windowTitle());
        }
    for (QObject* copil : obiect.children()) Parcurge(*copil, traduce);
}

void TTexteFereastra::Text(QObject& obiect, const char* proprietate, const QString& nume, const TTraduce& traduce) {
    const QByteArray initial = QByteArray("nvInitial_") + proprietate, dat = QByteArray("nvDat_") + proprietate;
    const QString acum = obiect.property(proprietate).toString();
    // The first visit records the original. Later, a text that differs from the one last given
    // here is left alone: if OK was turned into Da and the program then wrote Stop, Stop stays.
    if (!obiect.property(initial).isValid())
        obiect.setProperty(initial, acum);
    else if (acum != obiect.property(dat).toString())
        return;
    // Translation starts from the original, not from what is shown, so switching from one language
    // to another doesn't translate a translation.
    const QString text = obiect.property(initial).toString();
    const QString tradus = text.isEmpty() ? text : traduce(nume, text);
    obiect.setProperty(dat, tradus);
    if (tradus != acum) obiect.setProperty(proprietate, tradus);
}
