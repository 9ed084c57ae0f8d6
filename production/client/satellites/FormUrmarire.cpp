// Binds the tracking lists to their grids and filters, and follows the scanned element.
#include "production/client/satellites/FormUrmarire.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/base/Formate.h"
#include "platform/desktop/DateEdit.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/GriduriUrmarire.h"
#include "production/clientcore/desktop/GrilaFerestre.h"
#include "production/clientcore/desktop/KSComboBox.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QSplitter>
#include <QVBoxLayout>

namespace {

constexpr int MaximOferte = 300;
// Also the smallest stored width that CitesteSetari accepts.
constexpr int LatimeOferteMinima = 100;
const QSize CelulaFereastra(150, 120);

// Where the layouts are kept.
const QString SectiuneOferte = u"dbgfOferte_2"_s, SectiunePosturi = u"dbgPreview_2_Posturi"_s,
              SectiuneAccesorii = u"dbgAccesorii"_s, ValoareLatime = u"Urmarire_dbgfOferte_2_Width"_s;

} // namespace

// Ties the filters, the offers and the elements of the current offer to FNVTalvikWathBaza. A
// changed filter leads to Reimprospateaza, which copies the filters into the base and reads the
// offers again; when the current offer changes, the base calls InainteDeElemente and DupaElemente
// to empty and refill the lower grids. Handlers are attached last, so that filling in the start
// values sets off no refresh.
TFormUrmarire::TFormUrmarire(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), FNVTalvikWathBaza(dmTalvikC()),
      cboxPerioadaOf(Denumit(new TKSComboBox, "cboxPerioadaOf")),
      edtCodCicluProd(Denumit(new QLineEdit, "edtCodCicluProd")),
      dtpDataProductie(Denumit(new TDateEdit, "dtpDataProductie")),
      cbxDoarComandCurenta(Denumit(new QCheckBox(u"Doar comanda curentă"_s), "cbxDoarComandCurenta")),
      btnRefresh_2(Denumit(new QPushButton(u"Reîmprospătare"_s), "btnRefresh_2")),
      dbgfOferte(Denumit(new TDBGridFilter, "dbgfOferte")),
      dgDesenFer(Denumit(new TGrilaFerestre(CelulaFereastra), "dgDesenFer")),
      dbgPosturiFer(Denumit(new TDBGrid, "dbgPosturiFer")), dbgAccesorii(Denumit(new TDBGrid, "dbgAccesorii")),
      FImpartire(new QSplitter) {
    // ---- Filters
    cboxPerioadaOf->setMaxVisibleItems(20);
    cboxPerioadaOf->setMinimumWidth(130);
    edtCodCicluProd->setFixedWidth(70);
    dtpDataProductie->setFixedWidth(dtpDataProductie->sizeHint().width());
    // Set before toggled is connected, so it does not read from the server.
    cbxDoarComandCurenta->setChecked(true);
    auto* filtre = new QHBoxLayout;
    filtre->setSpacing(6);
    const auto adauga = [filtre](const QString& text, const char* nume, QWidget* control) {
        auto* eticheta = Denumit(new QLabel(text), nume);
        eticheta->setBuddy(control);
        filtre->addWidget(eticheta);
        filtre->addWidget(control);
        filtre->addSpacing(8);
    };
    adauga(u"Create în"_s, "lblPerioadaOf", cboxPerioadaOf);
    adauga(u"Cod Ciclu"_s, "lblCodCicluProd", edtCodCicluProd);
    adauga(u"Dată"_s, "lblDataProductie", dtpDataProductie);
    filtre->addStretch();
    auto* subFiltre = new QHBoxLayout; // the window takes only a part of the screen
    subFiltre->addWidget(cbxDoarComandCurenta);
    subFiltre->addStretch();
    subFiltre->addWidget(btnRefresh_2);

    // ---- Offers
    dbgfOferte->setMinimumSize(LatimeOferteMinima, 100);
    dbgfOferte->SetButtonFilterText(u"Filtreaza"_s);
    dbgfOferte->SetArticoleMaxText(u"Max."_s);
    dbgfOferte->SetNrArticoleMax(MaximOferte);
    dbgfOferte->SetFiltrareLocalaPeCDS(false);
    dbgfOferte->SetTableSQLAlias(u"O"_s);
    dbgfOferte->SetTipServerSQL(dmTalvikC().NVConn().ucDL().ProviderName());
    dbgfOferte->SetOpenWithColumnsRebuild(true);
    // The offers come from the base's own query, so the destructor has to take it away again.
    dbgfOferte->SetCDS(FNVTalvikWathBaza.uqOferte.get());
    dbgfOferte->DBGrid().SetReadOnly(true);
    PicteazaOferte(dbgfOferte->DBGrid(), FNVTalvikWathBaza);

    // ---- Elements of the offer
    for (TDBGrid* grid : {dbgPosturiFer, dbgAccesorii}) {
        grid->SetReadOnly(true);
        grid->setFrameShape(QFrame::NoFrame);
        PicteazaElemente(*grid, FNVTalvikWathBaza, false);
    }
    dbgPosturiFer->SetDataSource(&FNVTalvikWathBaza.dsListaFerClona);
    dbgPosturiFer->setFixedHeight(66); // one window with its titles
    dbgAccesorii->SetDataSource(&FNVTalvikWathBaza.dsAccesorii);
    dgDesenFer->setFrameShape(QFrame::NoFrame);

    auto* accesorii = new QWidget;
    auto* subAccesorii = new QVBoxLayout(accesorii);
    subAccesorii->setContentsMargins({});
    subAccesorii->setSpacing(2);
    auto* lblAccesorii = Denumit(new QLabel(u"Accesorii"_s), "lblAccesorii");
    lblAccesorii->setContentsMargins(6, 2, 0, 0);
    subAccesorii->addWidget(lblAccesorii);
    subAccesorii->addWidget(dbgAccesorii, 1);
    auto* ferestre = new QWidget;
    auto* subFerestre = new QVBoxLayout(ferestre);
    subFerestre->setContentsMargins({});
    subFerestre->setSpacing(2);
    subFerestre->addWidget(dgDesenFer, 1);
    subFerestre->addWidget(dbgPosturiFer);
    auto* pnlPreview2 = Denumit(new QSplitter(Qt::Vertical), "pnlPreview2");
    pnlPreview2->addWidget(ferestre);
    pnlPreview2->addWidget(accesorii);
    pnlPreview2->setStretchFactor(0, 3);
    pnlPreview2->setStretchFactor(1, 1);
    pnlPreview2->setChildrenCollapsible(false);

    FImpartire->addWidget(dbgfOferte);
    FImpartire->addWidget(pnlPreview2);
    // Neither side can be dragged down to nothing.
    FImpartire->setChildrenCollapsible(false);
    FImpartire->setStretchFactor(0, 1);
    FImpartire->setStretchFactor(1, 1);
    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    auto* sus = new QVBoxLayout;
    sus->setContentsMargins(6, 4, 6, 4);
    sus->setSpacing(4);
    sus->addLayout(filtre);
    sus->addLayout(subFiltre);
    tot->addLayout(sus);
    tot->addWidget(FImpartire, 1);

    // ---- What the user does
    connect(btnRefresh_2, &QPushButton::clicked, this, [this] { Attempt([this] { Reimprospateaza(); }); });
    // Period and date exclude each other. activated comes only from the user's choice, so the
    // setCurrentIndex calls elsewhere do not lead here.
    connect(cboxPerioadaOf, &QComboBox::activated, this, [this] {
        // Keeps OnChange of the date from putting the period back to entry 0 and refreshing a
        // second time.
        FSeSincronizeaza = true;
        dtpDataProductie->SetDate({});
        FSeSincronizeaza = false;
        Attempt([this] { Reimprospateaza(); });
    });
    dtpDataProductie->OnChange = [this] {
        if (FSeSincronizeaza) return;
        // A date chosen by the user replaces the period, which goes to its first entry.
        cboxPerioadaOf->setCurrentIndex(0);
        Attempt([this] { Reimprospateaza(); });
    };
    // Typing only enables or disables the other filters; the offers are read on Enter. setText
    // from code comes here too when it changes the text.
    connect(edtCodCicluProd, &QLineEdit::textChanged, this, [this] { SchimbaCiclul(); });
    connect(edtCodCicluProd, &QLineEdit::returnPressed, this, [this] { Attempt([this] { Reimprospateaza(); }); });
    connect(cbxDoarComandCurenta, &QCheckBox::toggled, this, [this] { Attempt([this] { Reimprospateaza(); }); });
    dbgfOferte->InainteDeFiltrare = [this](TDBGridFilter&, const QString&, const QString& filtruCuParam,
                                           const QVariantList& param, bool& swFiltreazaCDS) {
        // The filter goes to the base and takes effect when the offers are read, so the grid is
        // told not to filter the rows itself.
        swFiltreazaCDS = false;
        // An unchanged filter with unchanged parameters needs no new reading.
        if (filtruCuParam == FNVTalvikWathBaza.FiltruDBGridOferte() &&
            param == FNVTalvikWathBaza.ParametriFiltruDBGridOferte())
            return;
        // Stored before the refresh that uses it. If this is called while a refresh is running,
        // the nested call returns at once but the filter is already in the base.
        FNVTalvikWathBaza.SetFiltruDBGridOferte(filtruCuParam, param);
        Reimprospateaza();
    };

    dbgfOferte->DupaSchimbareArticoleMax = [this] { Reimprospateaza(); };

    // The base calls these around a change of offer: the first empties the drawings, the second
    // shows the new elements.
    FNVTalvikWathBaza.Before_uqOferteAfterScroll = [this](TDataSet&) { InainteDeElemente(); };
    FNVTalvikWathBaza.After_uqOferteAfterScroll = [this](TDataSet&, int ultima) { DupaElemente(ultima); };
    dgDesenFer->OnDrawCell = [this](QPainter& painter, int i, const QRect& rect) {
        FNVTalvikWathBaza.DeseneazaFereastra(painter, i, rect);
    };
    dgDesenFer->OnSelectCell = [this](int i) {
        // The cell index is looked up as NrCrt. When no row has it, the scroll handler is called
        // directly, as no move to a found row takes place.
        if (!FNVTalvikWathBaza.uqListaFer->Locate(u"NrCrt"_s, i)) FNVTalvikWathBaza.uqListaFerAfterScroll();
    };
}

TFormUrmarire::~TFormUrmarire() {
    // Comes first, while the grids still have their data sets and columns.
    Attempt([this] { SalveazaColoane(); });
    // The base ends before the controls.
    FNVTalvikWathBaza.Before_uqOferteAfterScroll = {};
    FNVTalvikWathBaza.After_uqOferteAfterScroll = {};
    dbgfOferte->InainteDeFiltrare = {};
    dbgfOferte->DupaSchimbareArticoleMax = {};
    dbgfOferte->SetCDS(nullptr);
    dbgPosturiFer->SetDataSource(nullptr);
    dbgAccesorii->SetDataSource(nullptr);
    dgDesenFer->OnDrawCell = {};
}

void TFormUrmarire::CitesteSetari(const TRegistru& reg) {
    // A missing value reads as 0 and leaves the splitter alone, as does anything below 100. With a
    // window 1000 wide, a handle of 5 and a stored 400, the right side gets 595; in a window 450
    // wide it would get 45 and is raised to 100.
    if (const int latime = reg.ReadInteger(ValoareLatime, 0); latime >= LatimeOferteMinima)
        FImpartire->setSizes({latime, std::max(width() - latime - FImpartire->handleWidth(), LatimeOferteMinima)});
}

void TFormUrmarire::ScrieSetari(TRegistru& reg) const { reg.WriteInteger(ValoareLatime, dbgfOferte->width()); }

// The periods are in the user's language; the last three months at first.
void TFormUrmarire::UmplePerioadele() {
    // Leaves the list empty; Reimprospateaza fills it once it has connected.
    if (!dmTalvikC().NVConn().Connected()) return;
    // Read before clear(), which loses the choice. The position is kept rather than the text,
    // since the texts change with the language; a first filling takes entry 1.
    const int ales = cboxPerioadaOf->count() > 0 ? cboxPerioadaOf->currentIndex() : 1;
    cboxPerioadaOf->clear();
    cboxPerioadaOf->addItems(dmTalvikC().CompleteazaPerioadeOferte(true));
    cboxPerioadaOf->setCurrentIndex(ales);
}

// Blanks around the number do not matter, and text that gives no number counts as 0, which stands
// for no cycle.
int TFormUrmarire::CicluAles() const { return TextInIntreg(edtCodCicluProd->text().trimmed()).value_or(0); }

void TFormUrmarire::SchimbaCiclul() {
    // A positive cycle number disables period and date; zero, a negative number or an empty box
    // enables them again.
    const bool faraCiclu = CicluAles() <= 0;
    cboxPerioadaOf->setEnabled(faraCiclu);
    dtpDataProductie->setEnabled(faraCiclu);
}

void TFormUrmarire::SincronizeazaUrmarire() {
    {
        // Without the flag, setting the date would reset the period and start a refresh of its
        // own. The inner block ends before Reimprospateaza, so the flag is down again by then,
        // even after an exception.
        FSeSincronizeaza = true;
        const auto gata = qScopeGuard([this] { FSeSincronizeaza = false; });
        const bool element = dmTalvikC().ElementDeschis();
        const TDataSet& rand = *dmTalvikC().uqFerAccTerm;
        // The change of text also runs SchimbaCiclul, which brings the other filters in line.
        edtCodCicluProd->setText(element ? CitesteCampText(rand, u"CodCicluProd"_s) : QString());
        // Without an open element, or without this field, the date is emptied.
        const TField* data = element ? rand.FindField(u"Data"_s) : nullptr;
        dtpDataProductie->SetDate(data ? data->AsDateTime().Date() : TDateTime());
    }
    Reimprospateaza();
}

void TFormUrmarire::Reimprospateaza() {
    TNVTalvikWathBaza& baza = FNVTalvikWathBaza;
    // A refresh can set off handlers that ask for another one; the flag makes such a nested call
    // return at once.
    if (baza.swRefresh_2) return;
    baza.swRefresh_2 = true;
    // Covers each way out, including the early return below and exceptions; a flag left up would
    // block all later refreshes.
    const auto gata = qScopeGuard([&] {
        baza.swRefresh_2 = false;
        dgDesenFer->viewport()->update();
    });
    // The connection comes first, because the periods and the offers are read through it.
    Legaturi().Conecteaza();
    dbgfOferte->ReaplicaFiltru();
    // Stored before the reading, since opening the list rebuilds its columns; the layout is put
    // back further down.
    SalveazaColoane();
    if (cboxPerioadaOf->count() == 0) UmplePerioadele(); // the server answers only now

    // The base takes its filters from these members, so they must all be set before Refresh_2
    // runs.
    baza.PosturiFinalFer.SetText(Legaturi().PosturiFinalFer);
    baza.PosturiFinalAcc.SetText(Legaturi().PosturiFinalAcc);
    // Taken only after the periods may have been filled above, or the first refresh would pass on
    // no period.
    baza.PerioadaOf_TextTradus = cboxPerioadaOf->TextTradus();
    baza.UrmarireCl.DataProductiePtFiltru = dtpDataProductie->Date();
    baza.UrmarireCl.CicluProductiePtFiltru = CicluAles();
    baza.UrmarireCl.DoarComandaCurenta = cbxDoarComandCurenta->isChecked();
    baza.Oferte_2_NrArticoleMax = dbgfOferte->NrArticoleMax();
    dbgfOferte->CitesteDePeServer([&] { baza.Refresh_2(true); });
    // Without an open result there are no columns to restore, and the stored layout stays as it
    // is.
    if (!baza.uqOferte->Active()) return;

    dbgfOferte->Open();
    dbgfOferte->VerificaArticoleMax();
    dbgfOferte->SetFilterVisible(true);
    // Has to follow Open, which builds the columns anew. SeteazaColoaneFinale comes last so that
    // it works on the restored ones.
    RestaureazaSetariDBGridFilter(*dbgfOferte, SectiuneOferte, dmTalvikC().FisierIni());
    SeteazaColoaneFinale(dbgfOferte->DBGrid(), baza);
}

void TFormUrmarire::SalveazaColoane() const {
    // Each grid has a section of its own, the same one that its columns are restored from.
    SalveazaSetariDBGridFilter(*dbgfOferte, SectiuneOferte, dmTalvikC().FisierIni());
    SalveazaColoaneGrid(*dbgPosturiFer, SectiunePosturi, dmTalvikC().FisierIni());
    SalveazaColoaneGrid(*dbgAccesorii, SectiuneAccesorii, dmTalvikC().FisierIni());
}

void TFormUrmarire::InainteDeElemente() {
    // No cell is left to draw while the rows behind the drawings are being replaced.
    dgDesenFer->SetCount(0);
    FNVTalvikWathBaza.AccVizibil = true;
}

void TFormUrmarire::DupaElemente(int ultima) {
    for (const auto& [grid, sectiune] :
         {std::pair(dbgPosturiFer, SectiunePosturi), std::pair(dbgAccesorii, SectiuneAccesorii)}) {
        // A closed list keeps its remembered field names, so the same fields coming back later do
        // not cause a restore.
        if (!grid->DataSet()->Active()) continue;
        // The columns stay from one offer to the next, as long as the posts are the same.
        if (const QStringList campuri = NumeleCampurilor(*grid->DataSet()); FCampuriAsezate.value(grid) != campuri) {
            RestaureazaColoaneGrid(*grid, sectiune, dmTalvikC().FisierIni());
            // Remembered only after the restore has worked; if that raises an exception, the next
            // offer tries again.
            FCampuriAsezate[grid] = campuri;
        }
        // Runs for each offer, also when the columns were kept.
        SeteazaColoanePosturi(*grid, FNVTalvikWathBaza);
    }
    // ultima is the index of the last window: 4 gives five cells, and -1 gives none, with nothing
    // to select.
    dgDesenFer->SetCount(ultima + 1);
    // Cells are numbered by NrCrt, so the one for the current row is selected; cell 0 is the
    // fallback when there is no value.
    if (ultima >= 0) dgDesenFer->Select(CitesteCampInt(*FNVTalvikWathBaza.uqListaFer, u"NrCrt"_s, 0));
}
