// Start, login, tabs and closing of the watch console.
#include "production/supervision/watch/MainFormNVTalvik_Watch.h"

#include "containers/NVTrsStringsV2.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FormSQL.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/Login.h"
#include "production/supervision/Salvare.h"
#include "production/supervision/watch/ListeFerestre.h"
#include "production/supervision/watch/SetariWatch.h"
#include "production/supervision/watch/VedereCentralizator.h"
#include "production/supervision/watch/VedereCitiri.h"
#include "production/supervision/watch/VedereOferte.h"

#include <QLineEdit>
#include <QTabBar>
#include <QTabWidget>

namespace {

// An earlier release had a key of its own. "DataBase" in the new key tells that its values were taken over.
void PreiaCheiaVeche(TRegistru& registru) {
    const QString semn = u"DataBase"_s;
    const TRegistru veche(rdUtilizator, u"\\Software\\Corvano\\NVTalvik_Admin 5.0"_s);
    const QStringList valori = veche.ReadSection();
    // An old key without values has nothing to give. A filled marker means that the copying was
    // done, and repeating it would overwrite what the user has changed since.
    if (valori.isEmpty() || !registru.ReadString(semn, {}).isEmpty()) return;
    for (const QString& nume : valori) registru.WriteString(nume, veche.ReadString(nume, {}));
    // The old key may have held no "DataBase". The marker would then stay empty and the copying
    // would be repeated at the next start, so some text is written; for this check it only matters
    // that it is not empty.
    if (registru.ReadString(semn, {}).isEmpty()) registru.WriteString(semn, u"qjuad_fcgfmw"_s);
}

} // namespace

// The members are created in the order of the header: the data module first, since the tracking
// base refers to it and the settings tab reads its connection settings. Changing that order would
// use the module before it exists.
TFormNVTalvik_Watch::TFormNVTalvik_Watch()
    : TFormSupervizare("FormNVTalvik_Watch", u"NVTalvik Watch"_s),
      dmTalvikC(std::make_unique<TDataModuleTalvikClient>(TSetariCreareModul{.MessageDlg = ConfirmaMesaj})),
      FWatchBaza(std::make_unique<TNVTalvikWathBaza>(*dmTalvikC)),
      PageControlBaza(Denumit(new QTabWidget, "PageControlBaza")),
      PageControlUrmarire(Denumit(new QTabWidget, "PageControlUrmarire")),
      FSetari(new TSetariWatch(dmTalvikC->NVConn().Setari, ControaleLimba())) {
    AfiseazaMesaj(dmTalvikC->MesajeCreare().ToQStringList().join(u'\n'));
    // Has to be set before CreeazaVederile, because each view keeps its own copy of the path and
    // would not notice a later change.
    FFisierIni = dmTalvikC->RootPath() + u"NVTalvik_Admin.INI"_s;
    DirSalvareSetari() = dmTalvikC->RootPath();
    NumeFisierSalvareSetari() = u"NVTalvikAdmin.INI"_s;

    CreeazaVederile();
    // All eleven tabs fit a screen of 1280 pixels.
    PageControlUrmarire->tabBar()->setStyleSheet(
        u"QTabBar { font-size: 12px }"
        "QTabBar::tab { padding: 7px 7px 5px; border: none; border-bottom: 3px solid transparent }"
        "QTabBar::tab:hover { border-bottom-color: palette(mid) }"
        "QTabBar::tab:selected { background: palette(base); border-bottom-color: palette(highlight) }"_s);
    PageControlUrmarire->setEnabled(false); // until the login
    AdaugaFila(*PageControlBaza, Panou(InRand({{PageControlUrmarire, 1}})), "tsUrmarire", u"Urmărire"_s);
    AdaugaFila(*PageControlBaza, FSetari, "tsSetari", u"Setări"_s);
    PageControlBaza->setDocumentMode(true);
    setLayout(InRand({{PageControlBaza, 1}}));
    layout()->setContentsMargins(4, 4, 4, 4);
    PregatesteLimba(dmTalvikC->TrsEngV2(), dmTalvikC->LimbiUnicodeV2(), u"Romana"_s);
}

// The views and the SQL windows end before the datasets and the connection that they use.
TFormNVTalvik_Watch::~TFormNVTalvik_Watch() {
    // Deleting pages changes the current tab, and the signal would run handlers that reach into
    // FVederi while its views are being destroyed.
    for (QTabWidget* file : {PageControlBaza, PageControlUrmarire}) file->disconnect(this);
    // Left to the base class, the children would be deleted only after the members, when the data
    // module is already gone.
    qDeleteAll(findChildren<QWidget*>(Qt::FindDirectChildrenOnly));
}

void TFormNVTalvik_Watch::CreeazaVederile() {
    const TLegaturiWatch legaturi{*dmTalvikC, *FWatchBaza, FFisierIni, dmTalvikC->RootPath() + u"NVTalvik_Admin.XML"_s};
    // Adds to FVederi and to the tabs in one step, so that the tab at index n shows FVederi[n].
    // FilaSchimbata and the storing of edits rely on this; a page inserted any other way would
    // shift them.
    const auto adauga = [this](TVedere* vedere, const char* nume, const QString& titlu) {
        FVederi.push_back(vedere);
        AdaugaFila(*PageControlUrmarire, vedere, nume, titlu);
    };
    adauga(new TVedereOferte(legaturi, *FSetari), "tsOferte", u"Oferte"_s);
    for (const TFelCitiri& fel : FeluriCitiri()) adauga(new TVedereCitiri(legaturi, fel), fel.Fila, fel.Titlu);
    adauga(new TVedereFerCuTerm(legaturi), "tsFerCuTerm", u"Ferestre cu Termopane"_s);
    adauga(new TVedereFerNescanate(legaturi), "tsFerNescanate", u"Ferestre nescanate"_s);
    adauga(new TVedereCentrComenzi(legaturi), "tsCentrComenzi", u"Centralizator Comenzi"_s);
    adauga(new TVedereCentrCicluri(legaturi), "tsCentrCicluri", u"Centralizator Cicluri producție"_s);
    adauga(new TVedereRastele(legaturi), "tsRasteleLivrare", u"Rastele livrare"_s);
}

// Returns false only when the user gives up the login. Without a connection the window still
// opens, with the tracking tabs disabled, so that the connection settings can be reached.
bool TFormNVTalvik_Watch::Porneste() {
    TRegistru registru(rdUtilizator, CheieSetariWatch);
    // Comes before the settings are read, so that the first start already shows the values taken
    // over.
    Attempt([&] { PreiaCheiaVeche(registru); });
    FSetari->CitesteSetari(registru);
    TNVConnection& con = dmTalvikC->NVConn();
    if (con.Connected()) {
        if (!LoginUtilizator()) return false;
        FLogat = true;
        setWindowTitle(u"NVTalvik Watch - "_s + con.UserNameNV);
        Attempt([&] { con.AdaugaColoanaBlocarePeUtilizator(); });
    }
    ArataFereastra();
    if (!FLogat) return true;

    PageControlUrmarire->setEnabled(true);
    // The views get their values before any of them is shown: the racks, for example, have no year
    // to list until CitesteSetari has filled the choice.
    for (TVedere* vedere : FVederi) Attempt([&] { vedere->CitesteSetari(registru); });
    connect(PageControlUrmarire, &QTabWidget::currentChanged, this, [this] { FilaSchimbata(); });
    // Whoever goes on to the settings leaves the tab too: what he typed there is stored.
    connect(PageControlBaza, &QTabWidget::currentChanged, this, [this] {
        Attempt([this] { FVederi[std::size_t(PageControlUrmarire->currentIndex())]->SalveazaModificarile(); });
    });
    // The first tab was already current when the signal was connected, so no change announces it
    // and it is shown by hand.
    FilaSchimbata();
    return true;
}

bool TFormNVTalvik_Watch::LoginUtilizator() {
    const auto login = CreeazaLogin();
    // The same dialog comes back after each refused login; the loop ends only with an accepted one
    // or when the user cancels.
    while (login->exec() == QDialog::Accepted) {
        const TMesajLogin mesaj = dmTalvikC->LoginNV(login->edtUser->text(), login->edtParola->text());
        if (mesaj == mlOK) return true;
        const TNVTrsStringsV2& rs = dmTalvikC->TS();
        AfiseazaMesaj(mesaj == mlUserDezactivat ? rs.rsContDezactivatTemporar : rs.rsUtilizatorSauParolaGresita);
    }
    return false;
}

void TFormNVTalvik_Watch::FilaSchimbata() {
    // Every view is told, also those that were not in front and the one about to be shown, because
    // the previous tab is not remembered. Ascunde must therefore bear being called on a view that
    // is already hidden.
    for (TVedere* vedere : FVederi) vedere->Ascunde();
    FWatchBaza->Reset_uqTemp(); // an export covers only the reads of the tab that is shown
    Attempt([this] { FVederi[std::size_t(PageControlUrmarire->currentIndex())]->Arata(); });
}

void TFormNVTalvik_Watch::LimbaSchimbata() {
    // Before the login the views have loaded nothing, so there are no headings to translate.
    if (!FLogat) return;
    for (TVedere* vedere : FVederi) vedere->LimbaSchimbata();
}

// A statement can do all that these rights allow, so it needs them all.
void TFormNVTalvik_Watch::DeschideFormSQL() {
    TNVConnection& con = dmTalvikC->NVConn();
    // One missing right is enough to leave without opening the window.
    for (const TDreptWatch drept : {dwVedeOferteleTuturor, dwEditeazaCentralizatoare, dwMarcheazaComanda})
        if (!AreDreptul(con.UserNameNV, drept, con.RightsNV)) return;
    // As a child of this window it is deleted by the destructor above, before its connection, if
    // the user has not closed it by then. It starts with the current statement of the windows
    // list.
    auto* sql = new TFormSQL(this, con.ucDL(),
                             {.Text = FWatchBaza->uqListaFer->SQLText(), .CuNumarRanduri = true, .CuExcel = true});
    sql->setWindowFlags(Qt::Window | Qt::WindowStaysOnTopHint);
    sql->setAttribute(Qt::WA_DeleteOnClose);
    TraduceFereastra(*sql, dmTalvikC->TrsEngV2());
    sql->resize(size() * 2 / 3);
    sql->show();
}

void TFormNVTalvik_Watch::SalveazaModificarile() {
    std::vector<TActiune> salvari{[this] {
        // The connection must take over the controls before SaveSettings, which would otherwise
        // store the old values. This step runs without a login too, so a corrected connection is
        // kept.
        FSetari->Completeaza(dmTalvikC->NVConn().Setari);
        dmTalvikC->NVConn().SaveSettings(false);
        TRegistru registru(rdUtilizator, CheieSetariWatch);
        FSetari->ScrieSetari(registru);
    }};
    for (TVedere* vedere : FVederi)
        salvari.push_back(
            [vedere] { SalveazaLista(vedere->windowTitle(), [vedere] { vedere->SalveazaModificarile(); }); });
    SalveazaToate(salvari);
}

void TFormNVTalvik_Watch::SalveazaAspectul() {
    // Without a login CitesteSetari never ran and the choices hold only their initial state;
    // storing them would replace, for instance, the post that the user had chosen.
    if (!FLogat) return;
    TRegistru registru(rdUtilizator, CheieSetariWatch);
    for (TVedere* vedere : FVederi) vedere->ScrieSetari(registru);
}
