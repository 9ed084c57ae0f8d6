// Statement above, rows below.
#include "production/clientcore/desktop/FormSQL.h"

#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "production/clientcore/desktop/Dialoguri.h"

#include <QAction>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QVBoxLayout>

// Builds a window in which the typed statement is run as it stands by one query, whose rows reach
// a read-only grid through a data source. The button leads to Executa, which opens the query with
// the whole text. The row count and the export exist only when the options ask for them.
TFormSQL::TFormSQL(QWidget* parinte, TSqlConnection& con, const TOptiuniFormSQL& optiuni)
    : QWidget(parinte), Fuq1(&con), Fds1(&Fuq1), FText(new QPlainTextEdit(optiuni.Text)), FGrid(new TDBGrid) {
    setObjectName(u"FormSQL"_s);
    setWindowTitle(u"SQL"_s);
    FText->setObjectName(u"MemoSQL"_s);
    FText->setMaximumHeight(160);
    FGrid->SetReadOnly(true);
    FGrid->SetDataSource(&Fds1);

    auto* executa = new QPushButton(u"Execută"_s);
    executa->setObjectName(u"btnExecuta"_s);
    connect(executa, &QPushButton::clicked, this, [this] { Attempt([this] { Executa(); }); });
    auto* dreapta = new QVBoxLayout;
    dreapta->addWidget(executa);
    if (optiuni.CuNumarRanduri) dreapta->addWidget(FNumar = new QLabel(u"..."_s));
    dreapta->addStretch();
    auto* sus = new QHBoxLayout;
    sus->addWidget(FText, 1);
    sus->addLayout(dreapta);
    auto* tot = new QVBoxLayout(this);
    tot->addLayout(sus);
    tot->addWidget(FGrid, 1);

    // All that follows belongs to the export; anything needed without it must be set up above this
    // return.
    if (!optiuni.CuExcel) return;
    auto* excel = new QAction(u"Exportă în format Excel"_s, FGrid);
    excel->setObjectName(u"mnuExcel"_s);
    connect(excel, &QAction::triggered, this, [this] { Attempt([this] { ExportaInExcel(this, Fuq1); }); });
    FGrid->addAction(excel);
    FGrid->setContextMenuPolicy(Qt::ActionsContextMenu);
}

void TFormSQL::Executa() {
    Fuq1.Open(FText->toPlainText());
    // The label exists only with CuNumarRanduri; otherwise the pointer stays null.
    if (FNumar) FNumar->setText(u"%1 records"_s.arg(Fuq1.RecordCount()));
}
