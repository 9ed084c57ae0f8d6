// Lays the pictures of an order's windows out in rows.
#include "production/clientcore/desktop/GrilaFerestre.h"

#include "platform/desktop/EventErrors.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

namespace {
// Shows numbered cells of one size in a scrolled area and keeps track of the selected one.
// Positions are not stored: columns, rows and rectangles are computed from the viewport's width,
// the count and the scroll bar. Mouse and keys both end in AlegeUtilizatorul, which checks the
// number, selects and raises the event.
constexpr int Spatiu = 4; // between pictures
}

TGrilaFerestre::TGrilaFerestre(QSize celula, QWidget* parent) : QAbstractScrollArea(parent), FCelula(celula) {
    setFocusPolicy(Qt::StrongFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn); // the number of columns must not depend on the number of rows
    viewport()->setBackgroundRole(QPalette::Base);
    verticalScrollBar()->setSingleStep(celula.height() / 3);
}

// A viewport narrower than one cell still gives one column, so that the divisions by ColumnCount
// hold.
int TGrilaFerestre::ColumnCount() const { return std::max(viewport()->width() / FCelula.width(), 1); }

// Rounds up: 7 pictures in 3 columns give (7 + 2) / 3 = 3 rows.
int TGrilaFerestre::RowCount() const { return (FNumar + ColumnCount() - 1) / ColumnCount(); }

void TGrilaFerestre::SetCount(int n) {
    FNumar = std::max(n, 0);
    FAleasa = -1;
    verticalScrollBar()->setValue(0);
    AseazaBara();
    viewport()->update();
}

QRect TGrilaFerestre::CellRect(int i) const {
    return QRect(
        {i % ColumnCount() * FCelula.width(), i / ColumnCount() * FCelula.height() - verticalScrollBar()->value()},
        FCelula);
}

void TGrilaFerestre::Select(int i) {
    FAleasa = i >= 0 && i < FNumar ? i : -1;
    if (FAleasa >= 0) {
        const QRect rect = CellRect(FAleasa);
        QScrollBar& bara = *verticalScrollBar();
        // A cell taller than the viewport is aligned by its top. One that sticks out below is
        // scrolled just as far as needed; bottom() is the last pixel inside, hence the + 1.
        if (rect.top() < 0 || rect.height() > viewport()->height())
            bara.setValue(bara.value() + rect.top());
        else if (rect.bottom() >= viewport()->height())
            bara.setValue(bara.value() + rect.bottom() + 1 - viewport()->height());
    }
    viewport()->update();
}

void TGrilaFerestre::AlegeUtilizatorul(int i) {
    if (i < 0 || i >= FNumar) return;
    Select(i);
    if (OnSelectCell) Attempt([&] { OnSelectCell(i); });
}

void TGrilaFerestre::AseazaBara() {
    verticalScrollBar()->setPageStep(viewport()->height());
    verticalScrollBar()->setRange(0, std::max(RowCount() * FCelula.height() - viewport()->height(), 0));
}

void TGrilaFerestre::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    for (int i = 0; i < FNumar; ++i) {
        const QRect rect = CellRect(i);
        // Tops never decrease with the number, so all further cells lie below too.
        if (rect.top() > event->rect().bottom()) break;
        if (!rect.intersects(event->rect())) continue;
        if (i == FAleasa) {
            painter.fillRect(rect.adjusted(0, 0, -1, -1), palette().highlight());
        }
        if (OnDrawCell) OnDrawCell(painter, i, rect.adjusted(Spatiu, Spatiu, -Spatiu, -Spatiu));
    }
}

void TGrilaFerestre::resizeEvent(QResizeEvent*) { AseazaBara(); }

void TGrilaFerestre::mousePressEvent(QMouseEvent* event) {
    const QPoint loc = event->position().toPoint() + QPoint(0, verticalScrollBar()->value());
    const int coloana = loc.x() / FCelula.width();
    // The strip to the right of the last column belongs to no cell; without this check a click
    // there would select a picture of the next row.
    if (coloana < ColumnCount()) AlegeUtilizatorul(loc.y() / FCelula.height() * ColumnCount() + coloana);
}

void TGrilaFerestre::keyPressEvent(QKeyEvent* event) {
    const int pas = event->key() == Qt::Key_Left    ? -1
                    : event->key() == Qt::Key_Right ? 1
                    : event->key() == Qt::Key_Up    ? -ColumnCount()
                    : event->key() == Qt::Key_Down  ? ColumnCount()
                                                    : 0;
    if (pas == 0) return QAbstractScrollArea::keyPressEvent(event);
    // The first arrow key selects picture 0. Steps past either end are dropped by
    // AlegeUtilizatorul.
    AlegeUtilizatorul(FAleasa < 0 ? 0 : FAleasa + pas);
}
