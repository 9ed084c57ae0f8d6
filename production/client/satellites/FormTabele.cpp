// The grids of the workstation: the profile's tables, glass units, buffer and counters.
#include "production/client/satellites/FormTabele.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/sql/SqlQuery.h"
#include "production/client/satellites/Butoane.h"
#include "production/clientcore/TabeleAfisate.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QScopeGuard>
#include <QVBoxLayout>

// Shows one data set at a time in a read-only grid and keeps its columns under a section name. The
// derived satellites choose the data set and the section, then call Afiseaza, which first closes
// what was shown. InchideTabel stores the columns under the old section and unbinds the rows, so
// it has to run before the data or the section changes.
TSatelitTabel::TSatelitTabel(const TLegaturiSateliti& legaturi) : TFormSatelit(legaturi), dbgTabel(new TDBGrid) {
    dbgTabel->setObjectName(u"dbgTabel"_s);
    dbgTabel->setFrameShape(QFrame::NoFrame);
    QFont font = dbgTabel->font();
    font.setPointSize(12);
    dbgTabel->setFont(font);
    dbgTabel->SetReadOnly(true);
    dbgTabel->SetOption(goEditing, false);
    dbgTabel->SetOption(goRowSelect, true);
    dbgTabel->SetDataSource(&dsTabel);
    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addWidget(dbgTabel, 1);
}

TSatelitTabel::~TSatelitTabel() {
    Attempt([this] { InchideTabel(); });
    dbgTabel->SetDataSource(nullptr); // the source ends before the grid
}

void TSatelitTabel::Afiseaza(TDataSet& ds, const QString& sectiune) {
    // Must come before the new section is set, or the columns of the old table would be stored
    // under the name of the new one.
    InchideTabel();
    FSectiune = sectiune;
    dsTabel.SetDataSet(&ds);
    RestaureazaColoaneGrid(*dbgTabel, sectiune);
}

void TSatelitTabel::InchideTabel() {
    // Makes repeated calls harmless: ElementGasit closes the table, and Afiseaza then finds
    // nothing more to store.
    if (!dsTabel.DataSet()) return;
    // The rows are let go even when storing the columns raises an exception.
    const auto dezleaga = qScopeGuard([this] { dsTabel.SetDataSet(nullptr); });
    SalveazaColoaneGrid(*dbgTabel, FSectiune);
}

void TFormTabel::ElementGasit() {
    // Stores the columns before SetIndexTabel may change what the grid is bound to.
    InchideTabel();
    if (Legaturi().TabelCuTermopane) return Afiseaza(*dmTalvikC().uqTermFer, u"dbgTabel_TermFer"_s);
    TTabeleAfisate& tabele = *dmTalvikC().TabeleAfisate();
    tabele.SetIndexTabel(0);
    // The table number is part of the section, so that each table has its own columns.
    Afiseaza(*tabele.dsTabel().DataSet(), u"dbgTabel"_s + tabele.NrTabel());
}

void TFormTabel3Acc::ElementGasit() {
    InchideTabel();
    Afiseaza(*dmTalvikC().TabeleAfisate()->dsTabel3Acc().DataSet(), u"dbgTabel3Acc"_s);
}

TFormTabelBuffer::TFormTabelBuffer(const TLegaturiSateliti& legaturi) : TSatelitTabel(legaturi) {
    // Both buttons share one sequence and differ only in the data module method that they run.
    const auto buton = [this](const char* nume, const QString& text, void (TDataModuleTalvikClient::*executa)()) {
        auto* b = new TButonMare(nume, text);
        b->setFocusPolicy(Qt::NoFocus);
        connect(b, &QPushButton::clicked, this, [this, executa] {
            Attempt([this, executa] {
                // The grid is unbound while the method works and DupaCod binds it again. If the
                // method raises an exception, DupaCod is skipped and the grid stays empty until
                // the next call.
                InchideTabel();
                (dmTalvikC().*executa)();
                DupaCod();
            });
        });
        return b;
    };
    auto* butoane = new QHBoxLayout;
    butoane->setContentsMargins(6, 4, 6, 4);
    butoane->addWidget(buton("Button1", u"Marchează ca citită fereastra selectată"_s,
                             &TDataModuleTalvikClient::BufferFerIntrePosturi_MarcheazaCaCitita));
    butoane->addStretch();
    butoane->addWidget(buton("Button2", u"Reîmprospătare"_s, &TDataModuleTalvikClient::BufferFerIntrePosturi_Refresh));
    // The cast relies on the base constructor having installed a QVBoxLayout; index 0 puts the
    // buttons above the grid.
    static_cast<QVBoxLayout*>(layout())->insertLayout(0, butoane);
}

void TFormTabelBuffer::DupaCod() {
    Afiseaza(*dmTalvikC().uqBufferFerIntrePosturi, u"dbgTabel_BufferFerIntrePosturi"_s);
}

void TFormTabelContorCitiri::DupaCod() { Afiseaza(dmTalvikC().cdsTabContorCitiri(), u"dbgTabel_ContorCitiri"_s); }
