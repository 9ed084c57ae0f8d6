// Makes the controls and layouts of the supervision programs.
#include "production/supervision/Asezare.h"

#include "platform/desktop/EventErrors.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSplitter>
#include <QTabWidget>

namespace {

// Builds named Qt controls and packs them into rows, columns, splitters and tabs. Handlers given
// to buttons, check boxes, lists and menu items all pass through one connecting template, which
// runs them under Attempt. Labels, buttons, boxes and memos come back without a parent and get one
// when their layout is set on a widget, so the caller has to place what it makes.
template <class TControl, class TSemnal>
void Leaga(TControl* control, TSemnal semnal, TActiune actiune) {
    // An empty action makes no connection. The lambda takes no arguments, so the state or index
    // that a signal carries is dropped; with the control as context the connection ends together
    // with it.
    if (actiune) QObject::connect(control, semnal, control, [actiune = std::move(actiune)] { Attempt(actiune); });
}

QBoxLayout* Insira(QBoxLayout::Direction directie, std::initializer_list<TLoc> locuri) {
    auto* sir = new QBoxLayout(directie);
    for (const TLoc& loc : locuri) {
        if (auto* control = std::get_if<QWidget*>(&loc.Continut))
            sir->addWidget(*control, loc.Intindere);
        else
            sir->addLayout(std::get<QLayout*>(loc.Continut), loc.Intindere);
    }
    // True when all stretches are 0. An empty list gets no stretch, since its caller still adds
    // places: TGrupConexiune fills such a column with radio buttons.
    if (locuri.size() > 0 && std::ranges::none_of(locuri, &TLoc::Intindere)) sir->addStretch(1);
    return sir;
}

} // namespace

QLabel* Eticheta(const char* nume, const QString& text) { return Denumit(new QLabel(text), nume); }

QLabel* EtichetaIngrosata(const char* nume, const QString& text) {
    QLabel* eticheta = Eticheta(nume, text);
    eticheta->setStyleSheet(u"font-weight: bold"_s);
    return eticheta;
}

QPushButton* Buton(const char* nume, const QString& text, TActiune laApasare) {
    auto* buton = Denumit(new QPushButton(text), nume);
    // In a dialog, Enter would otherwise press whichever button has the focus instead of the
    // default one.
    buton->setAutoDefault(false);
    Leaga(buton, &QPushButton::clicked, std::move(laApasare));
    return buton;
}

QCheckBox* Bifa(const char* nume, const QString& text, TActiune laApasare) {
    auto* bifa = Denumit(new QCheckBox(text), nume);
    // Unlike toggled, clicked is not emitted when code calls setChecked.
    Leaga(bifa, &QCheckBox::clicked, std::move(laApasare));
    return bifa;
}

void LaAlegere(QComboBox& lista, TActiune actiune) {
    lista.setSizeAdjustPolicy(QComboBox::AdjustToContents);
    // activated comes from the user's choice alone, so a handler may set the current item without
    // being called again.
    Leaga(&lista, &QComboBox::activated, std::move(actiune));
}

QButtonGroup* Optiuni(QBoxLayout& loc, const QString& nume, const QStringList& texte) {
    auto* grup = new QButtonGroup(&loc);
    for (int i = 0; i < texte.size(); ++i) {
        auto* optiune = new QRadioButton(texte[i]);
        optiune->setObjectName(nume + QString::number(i));
        // With the index as id, checkedId() gives the place in the list, or -1 while nothing is
        // checked.
        grup->addButton(optiune, i);
        loc.addWidget(optiune);
    }
    return grup;
}

QPlainTextEdit* Memo(const char* nume) {
    auto* memo = Denumit(new QPlainTextEdit, nume);
    memo->setLineWrapMode(QPlainTextEdit::NoWrap);
    memo->setTabChangesFocus(true);
    memo->setMinimumHeight(48);
    return memo;
}

// toPlainText() separates lines by a bare line feed, so "a\nb" becomes "a\r\nb" and no return is
// doubled.
QString TextMemo(const QPlainTextEdit& memo) { return memo.toPlainText().replace(u'\n', u"\r\n"_s); }

QMenu* MeniuContextual(QWidget& control) {
    const QString nume = u"PopupMenu"_s;
    // Direct children only: a control inside this one may have a menu of the same name.
    if (auto* meniu = control.findChild<QMenu*>(nume, Qt::FindDirectChildrenOnly)) return meniu;
    auto* meniu = new QMenu(&control);
    meniu->setObjectName(nume);
    control.setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(&control, &QWidget::customContextMenuRequested, meniu,
                     [meniu, &control](QPoint loc) { meniu->popup(control.mapToGlobal(loc)); });
    return meniu;
}

QAction* AdaugaInMeniu(QWidget& control, const char* nume, const QString& text, TActiune actiune) {
    QAction* articol = Denumit(MeniuContextual(control)->addAction(text), nume);
    Leaga(articol, &QAction::triggered, std::move(actiune));
    return articol;
}

QBoxLayout* InRand(std::initializer_list<TLoc> locuri) { return Insira(QBoxLayout::LeftToRight, locuri); }
QBoxLayout* InColoana(std::initializer_list<TLoc> locuri) { return Insira(QBoxLayout::TopToBottom, locuri); }

QWidget* Panou(QLayout* continut) {
    auto* panou = new QWidget;
    continut->setContentsMargins({});
    panou->setLayout(continut);
    return panou;
}

QSplitter* Impartire(Qt::Orientation directie, std::initializer_list<QWidget*> parti) {
    auto* impartire = new QSplitter(directie);
    impartire->setChildrenCollapsible(false);
    for (QWidget* parte : parti) impartire->addWidget(parte);
    return impartire;
}

void SeteazaMarimea(QSplitter& impartire, int parte, int pixeli, int parteaCareCedeaza) {
    QList<int> marimi = impartire.sizes();
    // The sum stays the same: with sizes 300 and 700, setting the first to 200 gives the second
    // 700 + 300 - 200 = 800. This must run before the next line overwrites the old size. A demand
    // beyond the sum leaves 1 pixel.
    marimi[parteaCareCedeaza] = std::max(marimi[parteaCareCedeaza] + marimi[parte] - pixeli, 1);
    marimi[parte] = pixeli;
    impartire.setSizes(marimi);
}

void AdaugaFila(QTabWidget& file, QWidget* pagina, const char* nume, const QString& titlu) {
    Denumit(pagina, nume)->setWindowTitle(titlu);
    file.addTab(pagina, titlu);
}
