// Drives the tracking base from the console's controls, and marks a whole order as read.
#include "production/supervision/watch/VedereOferte.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponentsVCL/FunctiiGeneraleVCL.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Formate.h"
#include "platform/data/ClientDataSet.h"
#include "platform/desktop/FieldBinding.h"
#include "platform/desktop/FieldControls.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/DBGridFilter.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/GriduriUrmarire.h"
#include "production/clientcore/desktop/GrilaFerestre.h"
#include "production/clientcore/desktop/KSComboBox.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/ColoanePastrate.h"
#include "production/supervision/KSDBImage.h"
#include "production/supervision/watch/DocumenteUI.h"
#include "production/supervision/watch/SetariWatch.h"

#include <QCheckBox>
#include <QLabel>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QSplitter>
#include <QTabWidget>

namespace {

// Puts the state of the controls into Baza, has Baza read the orders, and shows the chosen order's
// elements below them. Changes of period, filter, limit or check boxes end in Reimprospateaza,
// which swRefresh_2 in Baza keeps from running inside itself. When the current order changes, Baza
// calls the two hooks set in the constructor: one saves the columns and empties the drawings
// before the details change, the other puts them back. MarcheazaComandaCitita is the one command
// here that writes to the order's elements; it updates the table directly and then reads the list
// again.
constexpr int MaximOferte = 2000;
constexpr int LungimeUtilizator = 20;      // of the posts' columns
// The values are indexes into FImpartire, so they must follow the order in which the constructor
// passes the three panes.
enum TParte { Oferte, Ferestre, Detalii }; // of the splitter

const QString SectiuneOferte = u"dbgfOferte_2"_s, ValoareInaltimeOferte = u"dbgfOferte_2Height"_s,
              ValoareInaltimeDetalii = u"pnlDetaliiComHeight"_s, ValoarePost = u"cboxPostFerComNefin"_s;

} // namespace

TVedereOferte::TVedereOferte(const TLegaturiWatch& legaturi, const TSetariWatch& setari)
    : TVedere(legaturi), FSetari(setari), cboxPerioadaOf(Denumit(new TKSComboBox, "cboxPerioadaOf")),
      cboxPostFerComNefin(Denumit(new QComboBox, "cboxPostFerComNefin")),
      dbgfOferte(Denumit(new TDBGridFilter, "dbgfOferte")),
      dgDesenFer(Denumit(new TGrilaFerestre({190, 160}), "dgDesenFer")) {
    PregatesteGrilaOferte();
    FImpartire = Impartire(Qt::Vertical, {dbgfOferte, CreeazaFerestrele(), CreeazaDetaliile()});
    setLayout(InColoana({CreeazaOptiunile(), {FImpartire, 1}}));
    // Set last, because the hooks use the drawing grid and the element grids, which are all
    // created by now.
    Baza().Before_uqOferteAfterScroll = [this](TDataSet&) { InainteDeScrollOferte(); };
    Baza().After_uqOferteAfterScroll = [this](TDataSet&, int ultima) { DupaScrollOferte(ultima); };
}

// Both hooks capture this object. Left in Baza, they would be called on a destroyed view at the
// next change of order.
TVedereOferte::~TVedereOferte() {
    Baza().Before_uqOferteAfterScroll = {};
    Baza().After_uqOferteAfterScroll = {};
}

// ---- Controls ----------------------------------------------------------------------------------------------------------

QLayout* TVedereOferte::CreeazaOptiunile() {
    cboxPerioadaOf->setMaxVisibleItems(20);
    LaAlegere(*cboxPerioadaOf, [this] { Reimprospateaza(); });
    cbxDoarNefinalizate = Bifa("cbxDoarNefinalizate", u"Doar comenzile cu ferestre nefinalizate la postul"_s,
                               [this] { AplicaNefinalizate(); });
    // The post matters only while the restriction is on, so choosing another one with the box
    // unchecked reads nothing.
    LaAlegere(*cboxPostFerComNefin, [this] {
        if (cbxDoarNefinalizate->isChecked()) AplicaNefinalizate();
    });
    cbxDoarDinTalvik = Bifa("cbxDoarDinTalvik", u"Doar comenzile din NVTalvik"_s, [this] {
        Baza().SetDoarOferteleDinTalvik(cbxDoarDinTalvik->isChecked());
        // Baza may change one restriction when the other is set, so the other box is brought into
        // line with it. It is set without its click handler, which would start a refresh of its
        // own. AplicaNefinalizate does the same in the other direction.
        SeteazaCheckFaraClick(*cbxDoarNefinalizate, Baza().DoarNefinalizateLaPostX);
        Reimprospateaza();
    });
    return InRand({Eticheta("lblPerioadaOf", u"Create în:"_s), cboxPerioadaOf,
                   Buton("btnRefresh_2", u"Reîmprospătare"_s, [this] { Reimprospateaza(); }), cbxDoarNefinalizate,
                   cboxPostFerComNefin, cbxDoarDinTalvik});
}

void TVedereOferte::PregatesteGrilaOferte() {
    dbgfOferte->setMinimumHeight(100);
    dbgfOferte->SetButtonFilterText(u"Filtreaza"_s);
    dbgfOferte->SetNrArticoleMax(MaximOferte);
    // The rows are not filtered on this side: the filter's text and parameters go to Baza in
    // DupaFiltrare, and the server returns the matching orders. Filtering locally would search
    // just the rows within the maximum.
    dbgfOferte->SetFiltrareLocalaPeCDS(false);
    dbgfOferte->SetTableSQLAlias(u"O"_s);
    dbgfOferte->SetTipServerSQL(Conexiune().ucDL().ProviderName());
    // The list's fields can differ from one read to the next, so the columns are rebuilt at
    // opening. That is why Reimprospateaza saves the layout before and restores it after.
    dbgfOferte->SetOpenWithColumnsRebuild(true);
    dbgfOferte->SetCDS(Baza().uqOferte.get());
    dbgfOferte->DupaSchimbareArticoleMax = [this] { Reimprospateaza(); };
    dbgfOferte->DupaFiltrare = [this](TDBGridFilter&, const QString&, const QString& filtru,
                                      const QVariantList& param) {
        // The same text with the same parameters needs no new read. Parameters are compared too,
        // since another value can leave the text as it was. When the filter is reapplied from
        // within a refresh, Baza still gets the new one here, and the nested Reimprospateaza
        // returns at once.
        if (filtru == Baza().FiltruDBGridOferte() && param == Baza().ParametriFiltruDBGridOferte()) return;
        Baza().SetFiltruDBGridOferte(filtru, param);
        Reimprospateaza();
    };

    TDBGrid& grid = dbgfOferte->DBGrid();
    grid.SetReadOnly(true);
    PicteazaOferte(grid, Baza());
    AdaugaInMeniu(grid, "mnuExcel", u"Exportă în format Excel"_s, [this] { ExportaOfertele(); });
    AdaugaInMeniu(grid, "mnuArticoleMax", u"Modifică numărul maxim de articole"_s, [this] { ModificaNumarulMaxim(); });
    MeniuContextual(grid)->addSeparator();
    QAction* marcheaza =
        AdaugaInMeniu(grid, "mnuMarcheazaComanda", u"Marchează ca citită toată comanda la postul coloanei selectate"_s,
                      [this] { MarcheazaComandaCitita(); });
    // Decided each time the menu opens, because the answer depends on the column selected at that
    // moment, on the user's right and on there being an order.
    connect(MeniuContextual(grid), &QMenu::aboutToShow, this,
            [this, marcheaza] { marcheaza->setEnabled(!CampFinalAles().isEmpty()); });
}

// Makes a read-only grid and registers its column keeper in FColoaneElemente, through which the
// hooks, the language change and ScrieSetari reach all the element grids. Without a section name
// the grid's own is used: dbgAccesorii saves under "dbgAccesorii", while dbgListaFer is given
// "dbgFerestre_2".
TDBGrid* TVedereOferte::GrilaElemente(const char* nume, TDataSource& sursa, const QString& sectiune) {
    auto* grid = Denumit(new TDBGrid, nume);
    grid->SetReadOnly(true);
    grid->SetDataSource(&sursa);
    // The last argument compares addresses and is true for the list of windows alone; the grid
    // over its clone, dsListaFerClona, gets false.
    PicteazaElemente(*grid, Baza(), &sursa == &Baza().dsListaFer);
    FColoaneElemente.push_back(new TColoanePastrate(*grid, sectiune.isEmpty() ? grid->objectName() : sectiune,
                                                    FLegaturi.FisierIni,
                                                    [this, grid] { SeteazaColoanePosturi(*grid, Baza()); }));
    return grid;
}

QWidget* TVedereOferte::CreeazaFerestrele() {
    TNVTalvikWathBaza& baza = Baza();
    // Capturing baza by reference refers to the object itself and not to the local name, so the
    // handler remains usable after this method returns, for as long as Baza lives.
    dgDesenFer->OnDrawCell = [&baza](QPainter& painter, int i, const QRect& loc) {
        baza.DeseneazaFereastra(painter, i, loc);
    };
    dgDesenFer->OnSelectCell = [&baza](int i) {
        // Cell i stands for the window whose NrCrt is i. A successful search moves the dataset,
        // which brings its own scroll event. A failed one moves nothing, so the handler is called
        // directly and the details do not keep the state of the cell before.
        if (!baza.uqListaFer->Locate(u"NrCrt"_s, i)) baza.uqListaFerAfterScroll();
    };
    TDBGrid* dbgPosturiFer = GrilaElemente("dbgPosturiFer", baza.dsListaFerClona, u"dbgPreview_2_Posturi"_s);
    dbgPosturiFer->setFixedHeight(70); // one window with its titles

    TDBGrid* dbgListaFer = GrilaElemente("dbgListaFer", baza.dsListaFer, u"dbgFerestre_2"_s);
    dbgListaFer->SetOption(goRowSelect, true);
    auto* imagine = Denumit(new TKSDBImage, "dbImgFereastra");
    imagine->ReadOnly = imagine->Stretch = imagine->MaintainAspectRatio = true;
    imagine->BorderWidth = 5;
    imagine->SetDataSource(&baza.dsListaFer, u"Img1"_s);
    QPlainTextEdit* locatii = Memo("dbmLocatiiTrecute");
    BindToField(*locatii, baza.dsListaFer, u"LocatiiTrecute"_s)->SetReadOnly(true);
    // The field named here holds the name from which AfiseazaDocumente derives the documents'
    // table; the accessories pass a different field.
    QPushButton* documente = Buton("btnDocumenteFer", u"Documente"_s,
                                   [this] { AfiseazaDocumente(*Baza().uqListaFer, u"NumeFisFerestre2"_s); });
    QWidget* aleasa =
        Panou(InRand({{imagine, 1},
                      {InColoana({Eticheta("lblLocatiiTrecute", u"Locații trecute"_s), {locatii, 1}, documente}), 1}}));
    aleasa->setFixedWidth(420);

    auto* file = Denumit(new QTabWidget, "PageControlFerestre");
    AdaugaFila(*file, Panou(InColoana({{dgDesenFer, 1}, dbgPosturiFer})), "tsListaImagini", u"Listă cu imagini"_s);
    AdaugaFila(*file, Panou(InRand({{dbgListaFer, 1}, aleasa})), "tsListaSimpla", u"Listă simplă"_s);
    return file;
}

QWidget* TVedereOferte::CreeazaDetaliile() {
    TNVTalvikWathBaza& baza = Baza();
    auto* file = Denumit(new QTabWidget, "pnlDetaliiCom");
    file->setMinimumHeight(70);
    QPushButton* documente = Buton("btnDocumenteAcc", u"Documente"_s,
                                   [this] { AfiseazaDocumente(*Baza().uqAccesorii, u"NumeFisAccesorii2"_s); });
    AdaugaFila(*file, Panou(InRand({{GrilaElemente("dbgAccesorii", baza.dsAccesorii), 1}, documente})), "tsAccesorii",
               u"Accesorii"_s);
    // For the kinds of element that have no documents button: a tab with the grid alone.
    const auto adauga = [&](const char* grid, TDataSource& sursa, const char* fila, const QString& titlu) {
        AdaugaFila(*file, Panou(InRand({{GrilaElemente(grid, sursa), 1}})), fila, titlu);
    };
    adauga("dbgTermopane", baza.dsTermopane, "tsTermopane", u"Termopane"_s);
    adauga("dbgRame", baza.dsRame, "tsRame", u"Rame"_s);
    adauga("dbgProfileUnice", baza.dsProfileUnice, "tsProfile", u"Profile"_s);

    QCheckBox* filtreaza = Bifa("cbxFiltruPerFer", u"Filtrează după fereastra selectată"_s,
                                [&baza] { baza.SetFiltruPerFerDetaliiCom(!baza.FiltruPerFerDetaliiCom()); });
    // The handler above flips Baza's value without looking at the box, so the two have to start
    // out equal. Baza is set after the box, which makes them equal whatever the value was before.
    // Changing one without the other would turn the filter's meaning round.
    filtreaza->setChecked(true);
    baza.SetFiltruPerFerDetaliiCom(true);
    file->setCornerWidget(filtreaza);
    return file;
}

// ---- Settings ----------------------------------------------------------------------------------------------------------

void TVedereOferte::CitesteSetari(const TRegistru& registru) {
    // Defaults for a first run come from the present height: at 1000 the details get 200 and the
    // orders 350, and the windows between them give up or take the difference.
    const int inaltime = FImpartire->height();
    SeteazaMarimea(*FImpartire, Detalii, registru.ReadInteger(ValoareInaltimeDetalii, inaltime / 5), Ferestre);
    SeteazaMarimea(*FImpartire, Oferte, registru.ReadInteger(ValoareInaltimeOferte, inaltime * 35 / 100), Ferestre);
    UmplePosturile(registru.ReadString(ValoarePost, {}));
    UmplePerioadele();
}

void TVedereOferte::ScrieSetari(TRegistru& registru) {
    registru.WriteInteger(ValoareInaltimeOferte, FImpartire->sizes()[Oferte]);
    registru.WriteInteger(ValoareInaltimeDetalii, FImpartire->sizes()[Detalii]);
    registru.WriteString(ValoarePost, cboxPostFerComNefin->currentText());
    SalveazaSetariDBGridFilter(*dbgfOferte, SectiuneOferte, FLegaturi.FisierIni);
    for (TColoanePastrate* coloane : FColoaneElemente) coloane->Salveaza();
}

void TVedereOferte::UmplePerioadele() {
    // The position is kept, not the text, since the texts change with the language. With nothing
    // chosen the index is -1, which becomes 0, the first period.
    const int aleasa = std::max(cboxPerioadaOf->currentIndex(), 0);
    cboxPerioadaOf->clear();
    cboxPerioadaOf->addItems(dm().CompleteazaPerioadeOferte(false));
    cboxPerioadaOf->setCurrentIndex(aleasa);
}

void TVedereOferte::UmplePosturile(const QString& ales) {
    // Done first, so that the list of final posts taken from Baza below follows the current
    // settings.
    FSetari.Completeaza(Baza());
    TStringList posturi;
    Baza().SeteazaListaCampuriFinaleDinMemo(posturi, Baza().PosturiFinalFer);
    cboxPostFerComNefin->clear();
    cboxPostFerComNefin->addItems(posturi.ToQStringList());
    // A post that is no longer in the list gives -1 and leaves the box without a choice;
    // AplicaNefinalizate then does not read.
    cboxPostFerComNefin->setCurrentIndex(cboxPostFerComNefin->findText(ales));
}

// Refills the box at each showing, so that posts changed in the meantime appear in it. The choice
// is carried over by its text, as its position may have moved.
void TVedereOferte::showEvent(QShowEvent*) { UmplePosturile(cboxPostFerComNefin->currentText()); }

void TVedereOferte::LimbaSchimbata() {
    UmplePerioadele();
    TraduceTitluri(dbgfOferte->DBGrid(), [this] { SeteazaColoaneFinale(dbgfOferte->DBGrid(), Baza()); });
    for (TColoanePastrate* coloane : FColoaneElemente) coloane->LimbaSchimbata();
}

// ---- The lists ---------------------------------------------------------------------------------------------------------

void TVedereOferte::Arata() {
    // Reads the orders at the first showing; afterwards the list stays as it is until a command or
    // a control asks for a new read.
    if (!Baza().uqOferte->Active()) Reimprospateaza();
}

void TVedereOferte::AplicaNefinalizate() {
    // Stored even when no post is chosen. The read then waits until the user picks a post, whose
    // handler comes back here while the box is checked.
    Baza().DoarNefinalizateLaPostX = cbxDoarNefinalizate->isChecked();
    if (cboxPostFerComNefin->currentIndex() < 0) return;
    Baza().SetPostFerComNefin(cboxPostFerComNefin->currentText());
    SeteazaCheckFaraClick(*cbxDoarDinTalvik, Baza().DoarOferteleDinTalvik());
    Reimprospateaza();
}

void TVedereOferte::Reimprospateaza() {
    TNVTalvikWathBaza& baza = Baza();
    // The exchange sets the flag and returns its old value in one step. A call made while a
    // refresh is running, for example by the filter's handler, finds true and leaves.
    if (std::exchange(baza.swRefresh_2, true)) return;
    // Created after the test above, so that a nested call which returns there does not clear the
    // flag of the refresh still running. It also runs when something below throws; otherwise one
    // failed connection would block every later refresh.
    const auto gata = qScopeGuard([&] {
        baza.swRefresh_2 = false;
        dgDesenFer->viewport()->update();
    });
    Conecteaza();
    // Gets the filter now in the grid into Baza, through DupaFiltrare, before the orders are read
    // with it.
    dbgfOferte->ReaplicaFiltru();
    // The columns are rebuilt when the grid opens, so a layout changed by the user since the last
    // save would be lost if it were not written down here.
    SalveazaSetariDBGridFilter(*dbgfOferte, SectiuneOferte, FLegaturi.FisierIni);
    FSetari.Completeaza(baza);
    baza.PerioadaOf_TextTradus = cboxPerioadaOf->TextTradus();
    baza.Oferte_2_NrArticoleMax = dbgfOferte->NrArticoleMax();
    dbgfOferte->CitesteDePeServer([&] { baza.Refresh_2(false); });
    // With no open list there are no columns to restore or title.
    if (!baza.uqOferte->Active()) return;

    dbgfOferte->Open();
    dbgfOferte->VerificaArticoleMax();
    // Comes after Open, when the new columns exist, and before the titles, which are put on the
    // restored columns.
    RestaureazaSetariDBGridFilter(*dbgfOferte, SectiuneOferte, FLegaturi.FisierIni);
    PuneTitluri(dbgfOferte->DBGrid(), [&] { SeteazaColoaneFinale(dbgfOferte->DBGrid(), baza); });
}

void TVedereOferte::InainteDeScrollOferte() {
    // With a count of 0 no cell can ask Baza to draw a window while the list of windows is being
    // replaced. The new count comes in DupaScrollOferte.
    dgDesenFer->SetCount(0);
    // The details are about to be read again for another order, so the user's column changes are
    // saved while the old columns are still there.
    for (TColoanePastrate* coloane : FColoaneElemente) coloane->Salveaza();
    FSetari.Completeaza(Baza());
}

void TVedereOferte::DupaScrollOferte(int ultima) {
    for (TColoanePastrate* coloane : FColoaneElemente) coloane->Restaureaza();
    // The argument is the index of the last window: 4 gives the five cells 0 to 4, and -1 gives
    // none.
    dgDesenFer->SetCount(ultima + 1);
    dgDesenFer->Select(0);
}

// ---- Commands ----------------------------------------------------------------------------------------------------------

void TVedereOferte::ModificaNumarulMaxim() {
    const auto raspuns = CereText(this, u"Max.:"_s, u"Max."_s, QString::number(dbgfOferte->NrArticoleMax()));
    // Cancelling, an empty answer and text that is no number all become -1 and change nothing, as
    // does a negative number; 0 is accepted. The new read is left to DupaSchimbareArticoleMax.
    if (const int maxim = TextInIntreg(raspuns.value_or(QString()).trimmed()).value_or(-1); maxim >= 0)
        dbgfOferte->SetNrArticoleMax(maxim);
}

// A final post's column holds how many elements are left there; the screen draws how many are done.
void TVedereOferte::ExportaOfertele() {
    TDataSet& oferte = *Baza().uqOferte;
    if (!oferte.Active()) return;
    // The export works on a copy, because cells are cleared and titles changed below, which must
    // not reach the list on the screen.
    TClientDataSet copie;
    CopiazaStructuraSiDate(copie, oferte);
    QStringList finale;
    for (int i = 0; i < copie.FieldCount(); ++i) {
        TField& camp = copie.Fields(i);
        // Looked up by name, as visibility and title are taken from the list as the user sees it.
        // A final column's title gets the word for what is left, so that its number is not taken
        // for the one drawn on the screen.
        const TField& sursa = oferte.FieldByName(camp.FieldName());
        const bool final = !Baza().TitluCampFinal(camp.FieldName()).isEmpty();
        camp.SetVisible(sursa.Visible());
        camp.SetDisplayLabel(final ? TraduceTextGeneral(u"%1: rămase"_s).arg(sursa.DisplayLabel())
                                   : sursa.DisplayLabel());
        if (final) finale << camp.FieldName();
    }
    for (copie.First(); !copie.Eof(); copie.Next()) {
        for (const QString& camp : finale) {
            // A cell that has not been counted is exported empty, as its stored number says
            // nothing about what is left.
            if (Baza().CelulaFinala(copie, camp)->Numarat) continue;
            AsiguraModEditare(copie);
            copie.FieldByName(camp).Clear();
        }
        // Rows with nothing to clear were not put into edit mode and are passed over; the others
        // are posted once, after all their final cells.
        PostDacaEditare(copie);
    }
    ExportaInExcel(this, copie);
}

// Gives the field's name when the selected column is a final one, the user may mark orders and
// there is an order; otherwise an empty string. The menu uses it to enable its entry and the
// command uses it again, so both follow the same rule.
QString TVedereOferte::CampFinalAles() const {
    const TField* camp = dbgfOferte->DBGrid().SelectedField();
    const bool final = camp && camp->FieldName().startsWith(u"Final"_s, Qt::CaseInsensitive);
    return final && AreDreptul(dwMarcheazaComanda) && !Baza().uqOferte->IsEmpty() ? camp->FieldName() : QString();
}

void TVedereOferte::MarcheazaComandaCitita() {
    const QString camp = CampFinalAles();
    const int post = TNVTalvikWathBaza::NrPostDinCampFinal(camp);
    // Ends the command before anything is asked or written when the column does not lead to a
    // post.
    if (post <= 0) return;
    const TDataSet& oferta = *Baza().uqOferte;
    const QString nume = ValoareCampText(oferta, u"NumeFisier"_s), id = ValoareCampText(oferta, u"IDUnicOferta"_s);
    if (!ConfirmaMesaj(TraduceTextGeneral(u"Marcați ca citită toată comanda %1 la postul %2?"_s)
                           .arg(nume, Baza().TitluCampFinal(camp)),
                       TTipDialog::Confirmare))
        return;
    // The order's TableYear decides which year's element table is updated: 2024 is passed as 1
    // January 2024. The statement below touches just the elements still at 'NO', so earlier reads
    // keep their user and time, and the number it returns is that of the elements newly marked.
    const TDateTime an = TDateTime::FromDate(ValoareCampInt(oferta, u"TableYear"_s), 1, 1);
    // A cancelled read has left its second user and its station behind.
    const int citite = Conexiune().ucDL().Execute(
        u"UPDATE %1 SET Post%3=:UN, Post%3Secundar='NO', Post%3Data=%2, Post%3Statie=NULL WHERE IDUnicOferta=:ID AND "
        "Post%3='NO'"_s.arg(Baza().NumeTabelDinCampFinal(camp, an), Conexiune().SQL_NOW())
            .arg(post),
        {u"UN"_s, Conexiune().UserNameNV.left(LungimeUtilizator), u"ID"_s, id});
    // Logged after the update, with the post's title and the number of marked elements, such as
    // "Post: 12"; a result of 0 is logged as well.
    dm().LogLocal({.CodUnicOferta = ValoareCampInt(oferta, u"CodUnicOferta"_s),
                   .IDUnicOferta = id,
                   .Obiect = nume,
                   .Actiune = u"MarcheazaComanda"_s,
                   .Msg = u"OK"_s,
                   .Text = u"%1: %2"_s.arg(Baza().TitluCampFinal(camp)).arg(citite),
                   .UserName = Conexiune().UserNameNV,
                   .Post = post});
    // The counts in the final columns come from the server, so the list is read again to show the
    // order as done.
    Reimprospateaza();
}

void TVedereOferte::AfiseazaDocumente(const TDataSet& element, const QString& campTabel) {
    if (!element.Active() || element.IsEmpty()) return;
    // The element's row says which table its documents are in. If no table name comes out of it,
    // no window opens.
    const QString tabel = dm().NumeTabelDinRand(ValoareCampText(element, campTabel));
    if (tabel.isEmpty()) return;
    TSqlQuery documente(&Conexiune().ucDL());
    // When the table is gone the query stays closed, and the window is still shown, without
    // documents. The order's key comes from the orders' current row and the element's code from
    // the given row, so the element has to belong to the current order.
    if (Conexiune().TableExists_Talvik(tabel, true)) // old weeks are removed
        documente.Open(u"SELECT * FROM %1 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(tabel),
                       {u"ID"_s, ValoareCampText(*Baza().uqOferte, u"IDUnicOferta"_s), u"CU"_s,
                        ValoareCampInt(element, u"CodUnicElement"_s)});
    // The form works on a query local to this method, so it must not keep using it after
    // SetAndShow returns.
    TFormDocumente(this, dm().TrsEngV2()).SetAndShow(documente, FLegaturi.FisierIni);
}
