// Restores and saves a grid's columns no more often than they change.
#include "production/supervision/ColoanePastrate.h"

#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/DBGridMeasures.h"
#include "platform/desktop/EventErrors.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QEvent>

// Keeps a grid's column widths from one run to the next and widens columns to fit their titles.
// Restoring reads the stored columns only when the dataset's fields differ from those of the last
// time; saving writes only when names, order or widths differ from the snapshot in FSalvate. For a
// hidden grid the restoring is merely noted, and the event filter does it at the Show event.
static void LatesteLaTitlu(const TDBGrid& grid, TGridColumn& coloana) {
    int titlu = QFontMetrics(TitleFont(grid.font())).horizontalAdvance(coloana.Title());
    // An offer's identifier fills its field with digits, which are wider than the average letter.
    if (coloana.FieldName().compare(u"IDUnicOferta"_s, Qt::CaseInsensitive) == 0)
        titlu = std::max(titlu, grid.fontMetrics().horizontalAdvance(QString(20, u'0')));
    // A column of texts needs room for the filter's condition above it.
    if (const TField* camp = coloana.Field(); camp && KindOf(camp->DataType()) == ckText)
        titlu = std::max(titlu, grid.fontMetrics().horizontalAdvance(QString(9, u'0')));
    // Only ever widens; gutter and margin count on both sides.
    coloana.SetWidth(std::max(coloana.Width(), titlu + 2 * (CellGutter + CellMargin) + SortMarkWidth));
}

void PuneTitluri(TDBGrid& grid, const std::function<void()>& titluri) {
    // Collected before the titles change. These are pointers into the grid, so "titluri" must not
    // add or remove columns.
    std::vector<TGridColumn*> implicite;
    for (int i = 0; i < grid.ColumnCount(); ++i)
        if (TGridColumn& coloana = grid.Column(i); coloana.Width() == LatimeImplicitaColoana(grid, coloana.Field()))
            implicite.push_back(&coloana);
    if (titluri) titluri();
    for (TGridColumn* coloana : implicite) LatesteLaTitlu(grid, *coloana);
}

void TraduceTitluri(TDBGrid& grid, const std::function<void()>& titluri) {
    QStringList vechi;
    for (int i = 0; i < grid.ColumnCount(); ++i) vechi << grid.Column(i).Title();
    TraduceTitluriColoaneGrid(grid);
    if (titluri) titluri();
    // Compared by position, so "titluri" must keep the number and order of the columns.
    for (int i = 0; i < grid.ColumnCount(); ++i)
        if (grid.Column(i).Title() != vechi[i]) LatesteLaTitlu(grid, grid.Column(i));
}

TColoanePastrate::TColoanePastrate(TDBGrid& grid, const QString& sectiune, const QString& fisier,
                                   std::function<void()> pregateste)
    : QObject(&grid), FGrid(grid), FSectiune(sectiune), FFisier(fisier), FPregateste(std::move(pregateste)) {
    grid.installEventFilter(this);
}

QStringList TColoanePastrate::Coloane() const {
    QStringList coloane;
    for (int i = 0; i < FGrid.ColumnCount(); ++i)
        coloane << FGrid.Column(i).FieldName() << QString::number(FGrid.Column(i).Width());
    return coloane;
}

void TColoanePastrate::Restaureaza() {
    const TDataSet* ds = FGrid.DataSet();
    if (!ds || !ds->Active()) return;
    // Also true while only a parent is hidden.
    FAmanat = !FGrid.isVisible();
    if (FAmanat) return;
    const QStringList campuri = NumeleCampurilor(*ds);
    // Same fields: widths stay, only titles and editors are set again.
    if (campuri == FCampuri) return FPregateste();
    RestaureazaColoaneGrid(FGrid, FSectiune, FFisier);
    PuneTitluri(FGrid, FPregateste);
    FCampuri = campuri;
    // Taken after the widening, which therefore does not count as a change by the user.
    FSalvate = Coloane();
}

void TColoanePastrate::Salveaza() {
    if (FCampuri.isEmpty() || !FGrid.DataSet()->Active() || Coloane() == FSalvate) return;
    SalveazaColoaneGrid(FGrid, FSectiune, FFisier);
    FSalvate = Coloane();
}

void TColoanePastrate::LimbaSchimbata() {
    Salveaza();
    // Without this the unchanged fields would skip the full restoring; saving first keeps the
    // user's widths from being replaced by older stored ones.
    FCampuri.clear();
    Restaureaza();
}

bool TColoanePastrate::eventFilter(QObject*, QEvent* eveniment) {
    if (FAmanat && eveniment->type() == QEvent::Show) Attempt([this] { Restaureaza(); });
    // The grid still has to get the event itself.
    return false;
}
