// What the windows of both supervision programs are put together from: named controls with their handlers, rows, columns
// and tabs. Errors of the handlers are shown to the user.
#pragma once

#include "production/clientcore/desktop/Controale.h"

#include <QBoxLayout>
#include <functional>
#include <variant>

class QAction;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLabel;
class QMenu;
class QPlainTextEdit;
class QPushButton;
class QSplitter;
class QTabWidget;

using TActiune = std::function<void()>;

QLabel* Eticheta(const char* nume, const QString& text);
QLabel* EtichetaIngrosata(const char* nume, const QString& text); // bold
QPushButton* Buton(const char* nume, const QString& text, TActiune laApasare);
QCheckBox* Bifa(const char* nume, const QString& text, TActiune laApasare = {});
void LaAlegere(QComboBox& lista, TActiune actiune); // runs when the user chooses an item

// Radio buttons in the layout; in the group each has its place in the list as id.
QButtonGroup* Optiuni(QBoxLayout& loc, const QString& nume, const QStringList& texte);

QPlainTextEdit* Memo(const char* nume);       // without word wrap; Tab leaves it
QString TextMemo(const QPlainTextEdit& memo); // lines end as in every stored text of the system

QMenu* MeniuContextual(QWidget& control); // made at the first call
QAction* AdaugaInMeniu(QWidget& control, const char* nume, const QString& text, TActiune actiune);

// One place of a row or column. Those with a stretch share the room that is left over.
struct TLoc {
    TLoc(QWidget* control, int intindere = 0) : Continut(control), Intindere(intindere) {}
    TLoc(QLayout* grup, int intindere = 0) : Continut(grup), Intindere(intindere) {}
    std::variant<QWidget*, QLayout*> Continut;
    int Intindere;
};
// Without any stretch the places stand at the beginning.
QBoxLayout* InRand(std::initializer_list<TLoc> locuri);
QBoxLayout* InColoana(std::initializer_list<TLoc> locuri);
QWidget* Panou(QLayout* continut); // without margins
QSplitter* Impartire(Qt::Orientation directie, std::initializer_list<QWidget*> parti);
void SeteazaMarimea(QSplitter& impartire, int parte, int pixeli, int parteaCareCedeaza);

void AdaugaFila(QTabWidget& file, QWidget* pagina, const char* nume, const QString& titlu);
