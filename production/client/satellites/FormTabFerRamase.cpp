// Lists the windows that this post has not read yet.
#include "production/client/satellites/FormTabFerRamase.h"

#include "design/definitions/engine/LegaturiProces.h"
#include "platform/desktop/EventErrors.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"
#include "production/clientcore/desktop/GroupGrid.h"

#include <QScopeGuard>
#include <QVBoxLayout>

// Shows the data module's list of remaining windows in a grouping grid, through one data source.
// Porneste reads the list and then calls Afiseaza, which binds the rows and restores the user's
// layout; InchideTabel stores that layout and unbinds them. FRestaurat links the two: while it is
// set, Afiseaza has nothing left to do.
TFormTabFerRamase::TFormTabFerRamase(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), cxGridFerRamase(new TGroupGrid) {
    cxGridFerRamase->setObjectName(u"cxGridFerRamase"_s);
    cxGridFerRamase->SetDataSource(&dsFerestre);
    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->addWidget(cxGridFerRamase);
}

TFormTabFerRamase::~TFormTabFerRamase() {
    Attempt([this] { InchideTabel(); });
    cxGridFerRamase->SetDataSource(nullptr); // the source ends before the grid
}

// The list is there before the first code comes.
void TFormTabFerRamase::Porneste() {
    if (!dmTalvikC().NVConn().Connected()) return;
    dmTalvikC().FerRamase_Refresh();
    Afiseaza();
}

void TFormTabFerRamase::Afiseaza() {
    if (FRestaurat) return; // the data module keeps the rows up to date
    dsFerestre.SetDataSet(dmTalvikC().uqTabFerRamase.get());
    // FRestaurat stays false here, so the next call tries again.
    if (!cxGridFerRamase->DataSet()) return;
    for (int i = 0; i < dsFerestre.DataSet()->FieldCount(); ++i) {
        TField& camp = dsFerestre.DataSet()->Fields(i);
        camp.SetDisplayLabel(TraduceNumeCamp(camp.FieldName()));
    }
    CitesteSetariCXGrid(*cxGridFerRamase, cxGridFerRamase->objectName(), dmTalvikC().FisierIni(), false, false);
    FRestaurat = true;
}

void TFormTabFerRamase::InchideTabel() {
    // Runs after the layout is stored, because storing needs the bound grid, and also when storing
    // raises an exception.
    const auto dezleaga = qScopeGuard([this] {
        dsFerestre.SetDataSet(nullptr);
        FRestaurat = false;
    });
    // Only a layout that was restored before is stored, so a half-prepared grid does not overwrite
    // the user's.
    if (FRestaurat && cxGridFerRamase->DataSet())
        SalveazaSetariCXGrid(*cxGridFerRamase, cxGridFerRamase->objectName(), dmTalvikC().FisierIni(), false, false);
}
