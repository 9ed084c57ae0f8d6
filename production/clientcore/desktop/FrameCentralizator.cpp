// Lists, fills and edits the summary sheets of orders and production cycles.
#include "production/clientcore/desktop/FrameCentralizator.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/IDUnic.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsEngineV2.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/desktop/DBGrid.h"
#include "platform/desktop/EventErrors.h"
#include "platform/graphics/ColorQt.h"
#include "platform/settings/MemIniFile.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QVBoxLayout>

namespace {

// Shows a list of sheets above the members of the selected one, and keeps their computed counters
// fresh. Initializare must come first, since it sets the data module and the kind of sheet that
// choose tables and columns; InitAndOpenListaCentr then opens the list and starts the timer.
// Scrolling the list opens the matching sheet. The timer either reloads both datasets or
// recomputes the sheet, depending on the age of its last computation on the server. Both grids
// share the sets of counters and descriptions read by CitesteContoare, which drive titles, drawing
// and read-only columns.
constexpr int ZeceMinute = 600000, OSecunda = 1000;
// LaTimer waits while the count is 0 to 60, so an edit gets 61 waits of one second before it is
// posted.
constexpr int IncercariMaxime = 60;
constexpr int InaltimeLista = 232;

// Shared with the other programs that show these sheets at the same place.
const QString SectiuneSetari = u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s,
              CheieInaltime = u"Centralizator_dbgfListaCentr_Height"_s,
              CheieOrdine = u"Centralizator_uqListaCentr_IndexFieldNames"_s;

const QString Numar = u"Numar"_s, Modificat = u"Modificat"_s;

QLabel* Titlu(const char* nume, const QString& text) {
    auto* eticheta = new QLabel(text);
    eticheta->setObjectName(QLatin1String(nume));
    QFont font = eticheta->font();
    font.setBold(true);
    eticheta->setFont(font);
    eticheta->setMinimumHeight(34);
    eticheta->setContentsMargins(8, 0, 8, 0);
    return eticheta;
}

// The members' column whose sum a column of the list is; in lower case.
QString FaraPrefix(const QString& camp) {
    const QString nume = camp.toLower();
    // "T_Bucati" gives "bucati" and so does "Bucati", so one lookup serves the list's sums and the
    // members' columns.
    return nume.startsWith(u"t_"_s) ? nume.mid(2) : nume;
}

} // namespace

TFrameCentr::TFrameCentr(QWidget* parinte)
    : QWidget(parinte), FuqListaCentr(std::make_unique<TRanduriEditate>()),
      FuqCentr(std::make_unique<TRanduriEditate>()), FdsCentr(FuqCentr.get()), FSplitter(new QSplitter(Qt::Vertical)),
      FdbgfListaCentr(new TDBGridFilter), FdbgCentr(new TDBGrid) {
    setObjectName(u"FrameCentr"_s);
    FuqListaCentr->SetName(u"uqListaCentr"_s);
    FuqCentr->SetName(u"uqCentr"_s);
    FuqListaCentr->SetIndexFieldNames(Numar);
    // This also runs when a refresh or a Locate moves the list; DeschideCentralizator returns
    // early when the number is unchanged.
    FuqListaCentr->AfterScroll = [this](TDataSet& ds) { DeschideCentralizator(ValoareCampInt(ds, Numar)); };
    // Only deletions are checked here; VerificaFaraMembri throws for a sheet that still has
    // members.
    FuqListaCentr->InainteDeScriere = [this](const TRowChange& schimbare) {
        if (schimbare.Status() == usDeleted) VerificaFaraMembri();
    };
    // Sheets and members come only from AdaugaCentralizator and AdaugaMembru.
    FuqListaCentr->AfterInsert = FuqCentr->AfterInsert = RefuzaRandulNou;
    // The stamps are set before the post, so they are written together with the values they
    // describe.
    FuqCentr->BeforePost = [this](TDataSet&) {
        Conecteaza();
        CineAModificat();
    };

    FdbgfListaCentr->setObjectName(u"dbgfListaCentr"_s);
    FdbgfListaCentr->SetButtonFilterText(u"Filtreaza"_s);
    FdbgfListaCentr->SetArticoleMaxText(u"Max."_s);
    FdbgfListaCentr->SetCDS(FuqListaCentr.get());
    FdbgCentr->setObjectName(u"dbgCentr"_s);
    FdbgCentr->SetDataSource(&FdsCentr);
    FdbgCentr->OnTitleClick = [this](TGridColumn& coloana, Qt::KeyboardModifiers) {
        // Memos and pictures cannot be sorted, and a column may have no field behind it.
        if (coloana.Field() && !coloana.Field()->IsBlob()) FuqCentr->SetIndexFieldNames(coloana.FieldName());
    };
    for (TDBGrid* grid : {static_cast<TDBGrid*>(&FdbgfListaCentr->DBGrid()), FdbgCentr})
        grid->OnDrawColumnCell = [this](const TGridCell& cell) { DeseneazaContor(cell); };

    auto* btnRecalc = new QPushButton(u"Recalculare"_s);
    btnRecalc->setObjectName(u"btnRecalc"_s);
    btnRecalc->setMinimumSize(130, 32);
    connect(btnRecalc, &QPushButton::clicked, this, [this] {
        Attempt([this] {
            // The recalculation posts open edits itself, so the waits already counted for them no
            // longer matter.
            FNrIncercariRefresh = 0;
            Conecteaza();
            if (FuqListaCentr->Active() && !FuqListaCentr->IsEmpty()) RecalculeazaCentralizator();
        });
    });

    const auto panou = [](QWidget* titlu, QWidget* buton, QWidget* continut) {
        auto* p = new QWidget;
        auto* sus = new QHBoxLayout;
        sus->setContentsMargins(0, 0, 6, 0);
        sus->addWidget(titlu, 1);
        if (buton) sus->addWidget(buton);
        auto* tot = new QVBoxLayout(p);
        tot->setContentsMargins({});
        tot->setSpacing(2);
        tot->addLayout(sus);
        tot->addWidget(continut, 1);
        return p;
    };
    FSplitter->setChildrenCollapsible(false);
    FSplitter->addWidget(panou(Titlu("pnlListaCentr", u"Lista centralizatoare"_s), nullptr, FdbgfListaCentr));
    FSplitter->addWidget(panou(Titlu("pnlCentrSel", u"Centralizator selectat"_s), btnRecalc, FdbgCentr));
    // Extra height goes to the selected sheet; the list keeps the height that the user gave it.
    FSplitter->setStretchFactor(0, 0);
    FSplitter->setStretchFactor(1, 1);
    auto* tot = new QVBoxLayout(this);
    tot->setContentsMargins({});
    tot->addWidget(FSplitter);

    // The timer is only connected here; it starts in InitAndOpenListaCentr, when there is a data
    // module to work with.
    connect(&TimerRecalc, &QTimer::timeout, this, [this] { LaTimer(); });
}

TFrameCentr::~TFrameCentr() {
    // The datasets end before the grids that show them.
    FuqListaCentr->AfterScroll = {};
    FdbgfListaCentr->SetCDS(nullptr);
    FdbgCentr->SetDataSource(nullptr);
}

void TFrameCentr::Initializare(TDataModuleTalvikClient& dmTalvikC, TTipCentr tip, const QString& fisierSetari) {
    FdmTalvikC = &dmTalvikC;
    // TabelNumar, called below, chooses by this kind and by the names in the data module, so both
    // are set before it.
    FTip = tip;
    FFisierSetari = fisierSetari;
    TSqlConnection& con = dmTalvikC.NVConn().ucDL();
    FuqListaCentr->SetConnection(&con);
    FuqListaCentr->SetUpdatingTable(TabelNumar());
    FuqListaCentr->SetKeyFields(Numar);
    FuqCentr->SetConnection(&con);
    FuqCentr->SetKeyFields(ColoanaCod() + u';' + Numar); // one that was moved to another sheet is not changed there
    FdbgfListaCentr->DBGrid().KeyField = Numar;
    FdbgCentr->KeyField = ColoanaCod();
    FdbgfListaCentr->EnableEditing();
}

TSqlQuery& TFrameCentr::Campuri() const {
    return FTip == TTipCentr::Comezi ? *FdmTalvikC->uqCentrComenzi_Campuri : *FdmTalvikC->uqCentrCicluriProd_Campuri;
}
QString TFrameCentr::TabelCentr() const {
    const TNVTalvikTableNames& nume = FdmTalvikC->NVConn().TblNames();
    return FTip == TTipCentr::Comezi ? nume.CentrComenzi : nume.CentrCicluriProd;
}
QString TFrameCentr::TabelNumar() const {
    const TNVTalvikTableNames& nume = FdmTalvikC->NVConn().TblNames();
    return FTip == TTipCentr::Comezi ? nume.CentrComenzi_Numar : nume.CentrCicluriProd_Numar;
}

// Both tables have a Numar column, so this answers three questions: whether a sheet exists,
// whether it has members, and which sheet holds a code. Callers take 0 for "no such row", so a
// sheet's number must be above 0.
int TFrameCentr::FoaiaCu(const QString& tabel, const QString& camp, int valoare) const {
    TSqlQuery uq(&FdmTalvikC->NVConn().ucDL());
    uq.Open(u"SELECT Numar FROM %1 WHERE %2=%3"_s.arg(tabel, camp).arg(valoare));
    return uq.Fields(0).AsInteger();
}

// Members of a deleted sheet would stand on none, and no other could take them.
void TFrameCentr::VerificaFaraMembri() const {
    const int numar = ValoareCampInt(*FuqListaCentr, Numar);
    // The server is asked, not FuqCentr, whose rows may be older than what other users have added.
    if (FoaiaCu(TabelCentr(), Numar, numar) > 0)
        Refuza(u"Centralizatorul %1 nu este gol. Scoateți întâi tot din el."_s, numar);
}

void TFrameCentr::Refuza(const QString& text, int numar) const {
    // The text is translated while it still holds %1, so one translation serves all numbers.
    throw EMesajUtilizator(FdmTalvikC->TrsEngV2().TranslateText(text).arg(numar));
}

// ---- The list ----------------------------------------------------------------------------------------------------------

void TFrameCentr::InitAndOpenListaCentr() {
    // A second call changes nothing, so the saved height and order are not put over what the user
    // has set since.
    if (FuqListaCentr->Active()) return;
    const auto ini = DeschideIniCuReincercare(FFisierSetari);
    const int inaltime = ini->ReadInteger(SectiuneSetari, CheieInaltime, InaltimeLista);
    // The splitter may be lower than the saved height, for instance before it is laid out; the
    // second size then stays at least 1.
    FSplitter->setSizes({inaltime, std::max(FSplitter->height() - inaltime, 1)});
    const QString ordine = ini->ReadString(SectiuneSetari, CheieOrdine, u"DataExecutie"_s);
    OpenListaCentr();
    const QStringList campuri = ordine.split(u';');
    // Fields can be looked up only once the list is open. If one field of "A;B" is missing, the
    // whole saved order is dropped, not just that field.
    if (std::ranges::all_of(campuri, [this](const QString& c) { return FuqListaCentr->FindField(c); })) {
        FuqListaCentr->SetIndexFieldNames(ordine); // a counter column may be gone
        FuqListaCentr->Last();
    }
    FFrameVisible = true;
    TimerRecalc.start(ZeceMinute);
}

void TFrameCentr::OpenListaCentr() {
    if (FuqListaCentr->Active()) return;
    FdmTalvikC->GenereazaSQL_ListaCentr(*FuqListaCentr, Campuri(), FTip, 0);
    // Must come before the list opens: scrolling to a row opens its sheet, which already needs the
    // descriptions and the set of computed columns.
    CitesteContoare();
    FdbgfListaCentr->SetActive(true);
    FuqListaCentr->Last();
    RestaureazaSetariDBGridFilter(*FdbgfListaCentr, Sectiune("ListaCentr"), FFisierSetari);
    FdbgfListaCentr->SetFilterVisible(true);
    PuneTitlurile(FdbgfListaCentr->DBGrid());
    // Numar is the key by which rows are written, and UltimulRefresh is set only by
    // RecalculeazaCentralizator, with the server's time.
    for (const QString& camp : {Numar, u"UltimulRefresh"_s}) FuqListaCentr->FieldByName(camp).SetReadOnly(true);
}

void TFrameCentr::SaveSettings() {
    // InitAndOpenListaCentr reads the saved values when the list opens; before that there is
    // nothing of the user's to store.
    if (!FuqListaCentr->Active()) return;
    SalveazaSetariDBGridFilter(*FdbgfListaCentr, Sectiune("ListaCentr"), FFisierSetari);
    FdbgfListaCentr->SetSetariRefacute(true); // the frame goes on
    SalveazaColoaneGrid(*FdbgCentr, Sectiune("Centr"), FFisierSetari);
    // Opened only after the two grids have saved to the same file, so that this copy starts from
    // what they wrote.
    const auto ini = DeschideIniCuReincercare(FFisierSetari);
    ini->WriteInteger(SectiuneSetari, CheieInaltime, FSplitter->sizes().first());
    ini->WriteString(SectiuneSetari, CheieOrdine, FuqListaCentr->IndexFieldNames());
    ini->UpdateFile();
}

// ---- The selected sheet ------------------------------------------------------------------------------------------------

void TFrameCentr::DeschideCentralizator(int numar) {
    // Without this, each refresh of the list would close the sheet and lose the user's place in
    // it.
    if (numar == FNumarCentr && FuqCentr->Active()) return;
    Conecteaza();
    // An edit has to be posted before Close, or it would be lost. The columns are saved here too,
    // so the next sheet opens with the same layout.
    PostDacaEditare(*FuqCentr);
    SalveazaColoaneGrid(*FdbgCentr, Sectiune("Centr"), FFisierSetari);
    FuqCentr->Close();
    FNumarCentr = numar;
    // An empty list or a sheet deleted meanwhile leaves FuqCentr closed; other methods therefore
    // test Active() before using it.
    if (FoaiaCu(TabelNumar(), Numar, numar) == 0) return;
    FuqCentr->SetIndexFieldNames(u"Ordine"_s); // a title that was clicked sorted the sheet before this one
    FuqCentr->Open(u"SELECT * FROM %1\nWHERE Numar=%2"_s.arg(TabelCentr()).arg(numar));
    RestaureazaColoaneGrid(*FdbgCentr, Sectiune("Centr"), FFisierSetari);
    PuneTitlurile(*FdbgCentr);
    // The read-only marks sit on the columns, which have just been restored, so they are set again
    // for each sheet.
    RefaceReadOnly_Centr();
}

// Who changed a value is kept for the columns that have room for it.
void TFrameCentr::CineAModificat() {
    for (int i = 0; i < FuqCentr->FieldCount(); ++i) {
        const TField& camp = FuqCentr->Fields(i);
        // Column X is tracked when a column XModificat exists; XModificatData must then exist as
        // well, because it is fetched without a test for null.
        TField* cine = FuqCentr->FindField(camp.FieldName() + Modificat);
        if (!cine || camp.Value() == camp.OldValue()) continue;
        cine->SetAsString(FdmTalvikC->NVConn().UserNameTalvik);
        FuqCentr->FieldByName(camp.FieldName() + Modificat + u"Data"_s).SetAsDateTime(FdmTalvikC->DataDePeServer());
    }
}

void TFrameCentr::RefaceReadOnly_Centr() {
    // Stays empty when the user is not found or the user list is closed, and then no column can be
    // edited. Otherwise the user's field holds one column name per line: "A\r\nB" allows A and B.
    QStringList editabile;
    const QString& user = FdmTalvikC->NVConn().UserNameTalvik;
    TSqlQuery& useri = *FdmTalvikC->uqUser;
    if (!user.isEmpty() && useri.Active()) {
        // The user list belongs to the data module, so its current row is kept while Locate moves
        // through it.
        const TPastreazaVedere pastreaza(useri);
        if (useri.Locate(u"UserName"_s, user))
            editabile = CitesteCampText(useri, FTip == TTipCentr::Comezi ? u"CampuriModifCentrComenzi"_s
                                                                         : u"CampuriModifCentrCicluri"_s)
                            .remove(u'\r')
                            .split(u'\n');
    }
    // These identify the row when it is written, so they stay locked even if the user's list names
    // them.
    static const QStringList chei = {Numar, u"CodUnicComanda"_s, u"CodCicluProd"_s};
    for (int i = 0; i < FdbgCentr->ColumnCount(); ++i) {
        TGridColumn& coloana = FdbgCentr->Column(i);
        const QString& nume = coloana.FieldName();
        // A column with a source table is computed; a typed value would not outlast the next
        // recalculation.
        const bool contor = FCuSursa.contains(nume.toLower());
        coloana.SetReadOnly(contor || chei.contains(nume, Qt::CaseInsensitive) ||
                            !editabile.contains(nume, Qt::CaseInsensitive));
    }
}

// This locks whole grids, while RefaceReadOnly_Centr sets only columns, so opening another sheet
// does not undo it.
void TFrameCentr::SeteazaReadOnly() {
    FdbgfListaCentr->DBGrid().SetReadOnly(true);
    FdbgCentr->SetReadOnly(true);
}

// ---- Counters ----------------------------------------------------------------------------------------------------------

bool TFrameCentr::SeEditeaza() const {
    const auto editeaza = [](const TDataSet& ds) { return ds.State() == dsEdit || ds.State() == dsInsert; };
    return editeaza(*FuqListaCentr) || editeaza(*FuqCentr);
}

void TFrameCentr::SalveazaModificarile() {
    PostDacaEditare(*FuqListaCentr);
    PostDacaEditare(*FuqCentr);
}

void TFrameCentr::Ascunde() {
    // The exchange makes a second call do nothing. While the flag is false LaTimer does no work;
    // RefreshSauRecalculeazaCentralizator sets it again.
    if (std::exchange(FFrameVisible, false)) SalveazaModificarile();
}

void TFrameCentr::ReincarcaCentralizator() {
    // Edits are posted first, so that the refresh reads them back instead of meeting a row still
    // being edited.
    SalveazaModificarile();
    if (FuqListaCentr->Active()) FuqListaCentr->Refresh();
    if (FuqCentr->Active()) FuqCentr->Refresh();
}

void TFrameCentr::RefreshSauRecalculeazaCentralizator() {
    FFrameVisible = true;
    if (!FuqListaCentr->Active() || FuqListaCentr->IsEmpty()) return;
    TSqlQuery uqTest(&FdmTalvikC->NVConn().ucDL());
    // Both times come from the server, so a wrong clock on this computer does not matter.
    uqTest.Open(u"SELECT UltimulRefresh, %1 AS ServerTime FROM %2 WHERE Numar=%3"_s
                    .arg(FdmTalvikC->NVConn().SQL_NOW(), TabelNumar())
                    .arg(ValoareCampInt(*FuqListaCentr, Numar)));
    // A sheet that was never computed has the date 0.
    const double zile = uqTest.Fields(1).AsDateTime() - uqTest.Fields(0).AsDateTime();
    // The difference is in days. Five minutes are 300000 ms, below the limit of 600000, so the
    // sheet is only reloaded; eleven minutes are 660000 and it is recomputed. A computation by one
    // user thus spares the others.
    zile * 86400000 > ZeceMinute ? RecalculeazaCentralizator() : ReincarcaCentralizator();
}

void TFrameCentr::RecalculeazaCentralizator() {
    SalveazaModificarile();
    if (FuqCentr->Active()) FuqCentr->Refresh(); // others may have changed the sheet
    const TControlsLock lista(*FuqListaCentr);
    const TPastreazaVedere membri(*FuqCentr);
    // Read before the refresh below, which may move the list; Locate then returns to this sheet by
    // its number.
    const int numar = ValoareCampInt(*FuqListaCentr, Numar);
    if (FuqCentr->Active())
        for (const TBookmark rand : FuqCentr->VisibleRows()) {
            FuqCentr->GotoBookmark(rand);
            FdmTalvikC->CompleteazaCampuriTotalCentralizator(*FuqCentr, Campuri(), ColoanaCod(),
                                                             ValoareCampInt(*FuqCentr, ColoanaCod()));
        }
    // Stamped only after the members are filled: if one of them raises an error, the old time
    // stays and the sheet still counts as due.
    FdmTalvikC->NVConn().ucDL().Execute(
        u"UPDATE %1 SET UltimulRefresh=%2 WHERE Numar=%3"_s.arg(TabelNumar(), FdmTalvikC->NVConn().SQL_NOW())
            .arg(numar));
    // Brings the new time and the sums of the members into the list.
    FuqListaCentr->Refresh();
    FuqListaCentr->Locate(Numar, numar);
}

// An edit gets a minute to end; then it is posted.
void TFrameCentr::LaTimer() {
    // The timer is left running, so the work resumes by itself once the frame is shown again.
    if (!FFrameVisible) return;
    // Stopped during the work, so that a slow computation cannot be entered a second time; the
    // last line starts it with the interval chosen here.
    TimerRecalc.stop();
    int interval = ZeceMinute;
    // With an edit open, each pass counts one more and returns in a second. At 61 the condition
    // fails, and the branch below posts the edit through the refresh or the recalculation.
    if (SeEditeaza() && FNrIncercariRefresh <= IncercariMaxime) {
        ++FNrIncercariRefresh;
        interval = OSecunda;
    } else {
        FNrIncercariRefresh = 0;
        try {
            RefreshSauRecalculeazaCentralizator();
        } catch (const Exception& e) { // a box would stand in the way of the next scan
            TNVLog::ScrieInLog(e.Message());
        }
    }
    TimerRecalc.start(interval);
}

void TFrameCentr::CitesteContoare() {
    // The three collections are rebuilt together, keyed by lower-case names; lookups must lower
    // the case too.
    FContoare.clear();
    FCuSursa.clear();
    FDescrieri.clear();
    TSqlQuery& campuri = Campuri();
    for (campuri.First(); !campuri.Eof(); campuri.Next()) {
        const QString nume = ValoareCampText(campuri, u"Nume"_s).toLower();
        const QString tip = ValoareCampText(campuri, u"Contor_Tip"_s);
        FDescrieri.insert(nume, ValoareCampText(campuri, u"Descriere"_s));
        if (!ValoareCampText(campuri, u"Contor_TabelSursa"_s).isEmpty()) FCuSursa.insert(nume);
        // Only these counters have a total beside them and are drawn as progress; FCuSursa holds
        // the computed columns, whatever their kind.
        if (tip.endsWith(u"PerTotal"_s)) FContoare.insert(nume);
    }
}

void TFrameCentr::PuneTitlurile(TDBGrid& grid) const {
    const QString total = u"total"_s;
    for (int i = 0; i < grid.ColumnCount(); ++i) {
        const QString camp = FaraPrefix(grid.Column(i).FieldName());
        QString titlu = FDescrieri.value(camp);
        // "T_BucatiTotal" becomes "bucatitotal". If that has no description but "bucati" is a
        // counter described as "Bucăți", the title is "Bucăți total".
        if (titlu.isEmpty() && camp.endsWith(total) && FContoare.contains(camp.chopped(total.size())))
            titlu = (FDescrieri.value(camp.chopped(total.size())) + u' ' + total).trimmed();
        // A counter without a description yields just "total", which says too little; the column
        // keeps the title it has.
        if (titlu.isEmpty() || titlu == total) continue;
        TGridColumn& coloana = grid.Column(i);
        // Measured before the title changes: a column at its default width follows the new title,
        // one resized by the user keeps its width.
        const bool implicita = coloana.Width() == LatimeImplicitaColoana(grid, coloana.Field());
        coloana.SetTitle(titlu);
        if (implicita) coloana.SetWidth(LatimeImplicitaColoana(grid, coloana.Field()));
    }
}

void TFrameCentr::TraduceTitlurile() {
    for (TDBGrid* grid : {static_cast<TDBGrid*>(&FdbgfListaCentr->DBGrid()), FdbgCentr}) {
        // Translation goes first, so that the descriptions then replace the translated titles
        // where there are any.
        TraduceTitluriColoaneGrid(*grid);
        PuneTitlurile(*grid);
    }
}

// What is done of how much: green when all is, else a line as long as the part done.
void TFrameCentr::DeseneazaContor(const TGridCell& cell) {
    // Returning without painting leaves the cell as the grid has drawn it; the same happens below
    // when the total is missing or 0.
    if (!FContoare.contains(FaraPrefix(cell.Column.FieldName())) || !cell.Column.Field()) return;
    const TField* campTotal = cell.Column.Field()->DataSet().FindField(cell.Column.FieldName() + u"Total"_s);
    const double total = campTotal ? campTotal->AsFloat() : 0;
    if (total == 0) return;
    const double citite = cell.Column.Field()->AsFloat();
    QPainter& p = cell.Painter;
    const QRect loc = cell.Rect.adjusted(0, 1, 0, -1);
    // The tolerance absorbs rounding in sums of fractions. A finished cell is plain green, without
    // numbers.
    if (std::abs(total - citite) <= 0.001) return p.fillRect(loc, QColorDinTColor(clGreen));

    p.fillRect(loc, QColorDinTColor(clWindow));
    const auto text = [](double v) { return FormatFloat(u"0.#"_s, v, FormatSettings()); };
    // This text remains only for a negative total; a positive one replaces it below with
    // "done/total".
    QString scris = FdmTalvikC->TrsEngV2().TranslateText(u"Ramas"_s) + u' ' + text(citite);
    if (total > 0) {
        // 30 of 120 in a cell 200 pixels wide gives 0.25 and a line of 50. The clamp keeps 130 of
        // 120 at full width, while the text still says 130/120.
        const int lungime = int(std::nearbyint(std::clamp(citite / total, 0.0, 1.0) * cell.Rect.width()));
        p.fillRect(cell.Rect.left(), cell.Rect.top() + cell.Rect.height() / 2 - 1, lungime, 2, QColorDinTColor(clBlue));
        scris = text(citite) + u'/' + text(total);
    }
    p.setPen(Qt::black);
    p.drawText(loc.adjusted(0, 0, -3, 0), Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine, scris);
}

// ---- New sheets and members --------------------------------------------------------------------------------------------

int TFrameCentr::AdaugaCentralizator(TDateTime dataExec) {
    // Numar is not in the INSERT, so the database supplies it; the new row is found again by this
    // ID, even when others add sheets at the same moment.
    const QString id = GenereazaIDUnic();
    TSqlConnection& con = FdmTalvikC->NVConn().ucDL();
    con.Execute(u"INSERT INTO %1 (DataExecutie, ID) VALUES (:D, :I)"_s.arg(TabelNumar()),
                {u"D"_s, dataExec, u"I"_s, id});
    TSqlQuery uq(&con);
    uq.Open(u"SELECT Numar FROM %1 WHERE ID=:I"_s.arg(TabelNumar()), {u"I"_s, id});
    if (FuqListaCentr->Active()) FuqListaCentr->Refresh();
    return uq.Fields(0).AsInteger();
}

void TFrameCentr::AdaugaMembru(int cod, const std::function<void()>& completeaza) {
    PostDacaEditare(*FuqCentr);
    // Needs an open sheet. The refresh shows members added by others, so that a code already
    // present ends the call quietly, without running completeaza.
    FuqCentr->Refresh();
    if (FuqCentr->Locate(ColoanaCod(), cod)) return;
    // The sheet may have been deleted elsewhere since it was opened; a member added now would
    // belong to nothing.
    if (FoaiaCu(TabelNumar(), Numar, FNumarCentr) == 0) Refuza(u"Centralizatorul %1 a fost șters."_s, FNumarCentr);
    // A code may stand on one sheet only; the message names the one that holds it.
    if (const int alta = FoaiaCu(TabelCentr(), ColoanaCod(), cod); alta > 0)
        Refuza(u"Este deja în centralizatorul %1."_s, alta);
    // Lifts RefuzaRandulNou for this one Append; the handler returns on leaving the method, also
    // after an exception.
    const QScopedValueRollback refuz(FuqCentr->AfterInsert, {});
    FuqCentr->Append();
    try {
        FuqCentr->FieldByName(Numar).SetAsInteger(FNumarCentr);
        FuqCentr->FieldByName(ColoanaCod()).SetAsInteger(cod);
        completeaza();
        FuqCentr->Post();
    } catch (...) {
        FuqCentr->Cancel(); // the next move would try it again
        throw;
    }
    // The definitions of the counters are read again first, so the new member is filled by the
    // current ones.
    Campuri().Refresh();
    CitesteContoare();
    FdmTalvikC->CompleteazaCampuriTotalCentralizator(*FuqCentr, Campuri(), ColoanaCod(), cod);
}

void TFrameCentr::AdaugaCicluProd(int codCicluP) {
    // A cycle needs no fields beyond its number and code.
    AdaugaMembru(codCicluP, [] {});
}

void TFrameCentr::AdaugaComanda(int codUnicComanda, int codUnicOferta, const QString& numeFisier) {
    // The function runs between Append and Post, so these fields are written with the new row, and
    // before AdaugaMembru returns, so capturing by reference is enough.
    AdaugaMembru(codUnicComanda, [&] {
        FuqCentr->FieldByName(u"CodUnicOferta"_s).SetAsInteger(codUnicOferta);
        FuqCentr->FieldByName(u"NumeFisier"_s).SetAsString(numeFisier.left(100));
    });
}
