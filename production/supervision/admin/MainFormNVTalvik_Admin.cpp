// Start, login, tabs and closing of the administration program.
#include "production/supervision/admin/MainFormNVTalvik_Admin.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/Porturi.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "platform/base/Cai.h"
#include "platform/desktop/EventErrors.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/desktop/Dialoguri.h"
#include "production/clientcore/desktop/FormSQL.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/supervision/Asezare.h"
#include "production/supervision/GrupConexiune.h"
#include "production/supervision/Login.h"
#include "production/supervision/Salvare.h"
#include "production/supervision/admin/EditorCampuri.h"
#include "production/supervision/admin/EditorPosturi.h"
#include "production/supervision/admin/EditorUtilizatori.h"
#include "production/supervision/admin/LogSiExport.h"
#include "production/supervision/admin/SetariServere.h"
#include "production/supervision/admin/TrsEngineGlobal.h"

#include <QDir>
#include <QLineEdit>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>

// Builds the administration window, connects it to the database and passes its commands on to the
// hosted panels. The order of construction matters: the translation engine comes before the
// connection, which is given it, and the connection before the tabs, which are built on it. A
// failed connection does not stop the window, so that its settings can still be corrected.
// Porneste then asks for the password, opens the panels and enables those that opened. Gazduieste
// records each panel it makes in one list, and opening, language changes, saving and column
// layouts all walk that list.
TFormNVTalvik_Admin::TFormNVTalvik_Admin() : TFormSupervizare("FormNVTalvik_Admin", u"NVTalvik Admin"_s) {
    const QString sRootPath = TDataModuleTalvikClient::GetRootPath(), traduceri = FolderProgram() + u"Translation/"_s;
    QDir().mkpath(CalePeDisc(sRootPath));
    FFisierIni = sRootPath + u"NVTalvik_Admin.ini"_s;
    DirSalvareSetari() = sRootPath;
    NumeFisierSalvareSetari() = u"NVTalvik_Admin"_s;

    TNVTrsEngineV2& trs = CreeazaTrsEngineGlobal(traduceri, {});
    PregatesteLimba(trs, ListaLimbiTraducere(traduceri), u"English"_s, u"English"_s); // also of the first messages
    FNVConn = std::make_unique<TNVConnection>(false, trs);
    FNVConn->MessageDlg = ConfirmaMesaj;
    Conecteaza();
    CreeazaFilele();
    TraduceFereastra(*this, trs);
}

// The panels end before the connection, and that one before the translation engine.
TFormNVTalvik_Admin::~TFormNVTalvik_Admin() {
    // Left to QWidget, the children would be deleted only after the members, and so after the
    // connection they use. Direct children are enough, as each deletes its own; a deeper list
    // would delete some twice.
    qDeleteAll(findChildren<QWidget*>(Qt::FindDirectChildrenOnly));
    FNVConn.reset();
    ElibereazaTrsEngineGlobal();
}

void TFormNVTalvik_Admin::Conecteaza() {
    AfiseazaMesaj(FNVConn->EroareSetari());
    AfiseazaMesaj(FNVConn->Connect());
    const TNVTalvikTableNames& nume = FNVConn->TblNames();
    if (!FNVConn->Connected()) return;
    // Without these tables nobody can log in, and the window must open so that the connection can be corrected.
    bool valida = false;
    Attempt(
        [&] { valida = FNVConn->TableExists_Talvik(nume.Posturi) && FNVConn->TableExists_Talvik(nume.Utilizatori); });
    if (valida) return;
    // A missing table and a failed query both end here, because valida stays false when the check
    // raises. Once disconnected, Porneste skips the login and the hosted panels stay disabled.
    FNVConn->SetConnected(false);
    AfiseazaMesaj(FormateazaMesaj(TrsEngineGlobal().TS()->rsBazaDeDateNVTalvikInvalidaX, {FNVConn->Setari.Database}));
}

// ---- Tabs --------------------------------------------------------------------------------------------------------------

template <class TPanou, class... TArgumente>
TPanou* TFormNVTalvik_Admin::Gazduieste(TArgumente... argumente) {
    // The order of these calls is also the order in which the panels are later opened and saved.
    // The panel starts without a parent and gets one when it is placed in a layout or tab.
    auto* panou = new TPanou(*FNVConn, FFisierIni, argumente...);
    panou->setEnabled(false);
    FPanouri.push_back(panou);
    return panou;
}

void TFormNVTalvik_Admin::CreeazaFilele() {
    using T = TNVTalvikTableNames;
    // Without a connection the real number of posts can't be asked for, so 1000 serves as the
    // upper limit. This panel is not in FPanouri and is therefore usable without a login.
    FServere = new TSetariServere(FNVConn->Setari, FNVConn->Connected() ? FNVConn->NrMaxPosturi() : 1000,
                                  [this](bool swWebServer) { SalveazaSetariConexiune(swWebServer); });
    auto* file = Denumit(new QTabWidget, "PageControl");
    AdaugaFila(*file, CreeazaFilaSetari(), "tsSetari", u"Setări"_s);
    AdaugaFila(*file, FServere, "tsServere", u"Setări servicii pe server"_s);
    AdaugaFila(*file, Gazduieste<TEditorConfigGestMob>(), "tsGestMob", u"Setări GestMob"_s);
    AdaugaFila(*file, Gazduieste<TEditorCampuri>("dbgCampuriComenzi", &T::CentrComenzi_Campuri, &T::CentrComenzi),
               "tsCampuriComenzi", u"Câmpuri Centralizator Comenzi"_s);
    AdaugaFila(*file,
               Gazduieste<TEditorCampuri>("dbgCampuriCicluri", &T::CentrCicluriProd_Campuri, &T::CentrCicluriProd),
               "tsCampuriCicluri", u"Câmpuri Centralizator Cicluri producție"_s);
    AdaugaFila(*file, Gazduieste<TPanouLog>(), "tsLog", u"Log"_s);
    AdaugaFila(*file, Gazduieste<TPanouEroriExport>(), "tsEroriExport", u"Comenzi cu eroare la export"_s);
    setLayout(InRand({{file, 1}}));
    layout()->setContentsMargins(4, 4, 4, 4);
}

QWidget* TFormNVTalvik_Admin::CreeazaFilaSetari() {
    FConexiune = new TGrupConexiune(FNVConn->Setari);
    const std::array<TEditorTabel*, 2> editori = {Gazduieste<TEditorUtilizatori>(), Gazduieste<TEditorPosturi>()};
    // The array is captured by value because the local one is gone by the time of the click. Both
    // editors are saved before either is read again, so a save that raises leaves the typed rows
    // of both in place.
    QPushButton* salveaza = Buton("btnSalveaza", u"Salvează / Reîmprospătează"_s, [editori] {
        for (TEditorTabel* editor : editori) editor->SalveazaModificarile();
        for (TEditorTabel* editor : editori) editor->Reincarca();
    });
    QSplitter* tabele = Impartire(Qt::Vertical, {editori[0], editori[1]});
    tabele->setSizes({2000, 3000}); // in this proportion
    auto* fila = new QWidget;
    QWidget* dreapta = Panou(InColoana({{ControaleLimba(), 1}, salveaza}));
    fila->setLayout(InColoana({InRand({{FConexiune, 1}, dreapta}), {tabele, 1}}));
    return fila;
}

// ---- Login -------------------------------------------------------------------------------------------------------------

bool TFormNVTalvik_Admin::Porneste() {
    // Without a connection there is no password to check, and the window opens only for its
    // settings. A refused login returns false before anything is shown.
    if (FNVConn->Connected()) {
        FLogat = LoginAdmin();
        if (!FLogat) {
            AfiseazaMesaj(TrsEngineGlobal().TS()->rsUtilizatorSauParolaGresita);
            return false;
        }
        Attempt([this] { FNVConn->AdaugaColoanaBlocarePeUtilizator(); });
        // Each panel is opened in an Attempt of its own: one that fails stays disabled while the
        // others can be used.
        for (TPanouAdmin* panou : FPanouri) panou->setEnabled(Attempt([panou] { panou->Deschide(); }));
    }
    ArataFereastra();
    return true;
}

bool TFormNVTalvik_Admin::LoginAdmin() {
    const auto login = CreeazaLogin();
    login->edtUser->setText(u"Admin"_s);
    login->edtUser->setReadOnly(true);
    if (login->exec() != QDialog::Accepted) return false;
    TSqlQuery utilizatori(&FNVConn->ucDL());
    utilizatori.Open(u"SELECT * FROM "_s + FNVConn->TblNames().Utilizatori);
    // The name is looked up without regard to case, as the users' editor also treats it. A table
    // without this row refuses the login.
    if (!utilizatori.Locate(u"UserName"_s, u"admin"_s, {loCaseInsensitive})) return false;
    const QString stocata = ValoareCampText(utilizatori, u"Parola"_s);
    if (!ParolaEste(login->edtParola->text(), stocata)) return false;
    // Reached only after the password has matched, with the query standing on the administrator's
    // row. An empty stored password is left as it is.
    if (!stocata.isEmpty()) FNVConn->InlocuiesteParolaInClar(utilizatori);
    return true;
}

// ---- While it runs, and at its end -------------------------------------------------------------------------------------

void TFormNVTalvik_Admin::LimbaSchimbata() {
    for (TPanouAdmin* panou : FPanouri) panou->LimbaSchimbata();
}

void TFormNVTalvik_Admin::DeschideFormSQL() {
    // Translated here because it did not exist when the constructor translated the window. The
    // window flag is needed since a widget with a parent would otherwise be drawn inside it. As a
    // direct child it is deleted before the connection it uses.
    if (!FFormSQL) {
        FFormSQL = new TFormSQL(this, FNVConn->ucDL());
        FFormSQL->setWindowFlag(Qt::Window);
        FFormSQL->resize(size() * 2 / 3);
        TraduceFereastra(*FFormSQL, TrsEngineGlobal());
    }
    FFormSQL->show();
    FFormSQL->raise();
}

void TFormNVTalvik_Admin::SalveazaSetariConexiune(bool swWebServer) {
    TSetariConexiune& setari = FNVConn->Setari;
    // Both groups of controls write into the connection's own settings, so what is on screen must
    // be collected before SaveSettings.
    FConexiune->Completeaza(setari);
    FServere->Completeaza(setari);
    // A PostgreSQL connection without a usable port gets that server's standard one. Only the part
    // after the last comma is replaced: "x," becomes "x,5432", and an empty list, where
    // lastIndexOf gives -1, becomes "5432".
    if (setari.ServerType == u"PostgreSQL"_s && ParseazaPorturi(setari.PortList).Port == 0)
        setari.PortList = setari.PortList.left(setari.PortList.lastIndexOf(u',') + 1) + u"5432"_s;
    AfiseazaMesaj(FNVConn->SaveSettings(swWebServer));
}

void TFormNVTalvik_Admin::SalveazaModificarile() {
    // The user's connection settings come first, then the panels in the order of their making.
    // Each is an action of its own, and one call runs them all.
    std::vector<TActiune> salvari{[this] { SalveazaSetariConexiune(false); }};
    for (TPanouAdmin* panou : FPanouri) salvari.push_back([panou] { panou->SalveazaModificarile(); });
    SalveazaToate(salvari);
}

void TFormNVTalvik_Admin::SalveazaAspectul() {
    for (TPanouAdmin* panou : FPanouri) panou->SalveazaColoane();
}
