// The window itself: its parts, its satellites and its settings.
#include "production/client/FormNVTalvik.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/text/Limbi.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/NVLog.h"
#include "platform/desktop/ControlTexts.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "production/client/PanouMesaj.h"
#include "production/client/settings/PanouSetari.h"
#include "production/clientcore/TitluriColoane.h"
#include "production/clientcore/desktop/Controale.h"
#include "production/clientcore/desktop/FormSQL.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/clientcore/desktop/TexteQt.h"

#include <QApplication>
#include <QCheckBox>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScopeGuard>
#include <QVBoxLayout>
#include <QWindow>

namespace {

constexpr Qt::WindowFlags CadruSatelit = Qt::SubWindow | Qt::CustomizeWindowHint | Qt::WindowTitleHint; // no buttons

// "_Hieght" is how the settings of all workstations spell it.
const QString Stanga = u"_Left"_s, Sus = u"_Top"_s, Latime = u"_Width"_s, Inaltime = u"_Hieght"_s;

// Each of the four numbers falls back on its own to the matching part of implicit, so a partly
// stored place is still usable.
QRect CitesteLoc(const TRegistru& r, const QString& nume, const QRect& implicit) {
    return {r.ReadInteger(nume + Stanga, implicit.x()), r.ReadInteger(nume + Sus, implicit.y()),
            r.ReadInteger(nume + Latime, implicit.width()), r.ReadInteger(nume + Inaltime, implicit.height())};
}

// Must write the same four names that CitesteLoc reads, or places are silently replaced by their
// defaults.
void ScrieLoc(TRegistru& r, const QString& nume, const QRect& loc) {
    r.WriteInteger(nume + Stanga, loc.x());
    r.WriteInteger(nume + Sus, loc.y());
    r.WriteInteger(nume + Latime, loc.width());
    r.WriteInteger(nume + Inaltime, loc.height());
}

// The area in which the place was stored. Earlier releases stored none.
const QString LatimeZona = u"_AreaWidth"_s, InaltimeZona = u"_AreaHeight"_s;

// Turns pixels into fractions of the area: x 100 and width 200 in an area 1000 wide give 0.1 and
// 0.2. An area without width or height counts as 1, which avoids a division by zero.
QRectF Parti(const QRect& loc, QSize zona) {
    const double w = std::max(zona.width(), 1), h = std::max(zona.height(), 1);
    return {loc.x() / w, loc.y() / h, loc.width() / w, loc.height() / h};
}

// The inverse of Parti: 0.1 and 0.2 in an area 1500 wide give x 150 and width 300, rounded to
// whole pixels.
QRect DinParti(const QRectF& parti, QSize zona) {
    return {qRound(parti.x() * zona.width()), qRound(parti.y() * zona.height()), qRound(parti.width() * zona.width()),
            qRound(parti.height() * zona.height())};
}

// A place outside the area, as another screen may have left it, moves to where its caption can be grasped.
QRect LocVizibil(QRect loc, const QRect& zona) {
    // The least size also keeps the limits below in order, as std::clamp demands: width 80 gives a
    // lower limit of -40, and the upper one is at least 0. A window 300 wide in an area 1000 wide
    // may have its left edge from -260 to 960, so 40 pixels stay in view.
    loc.setSize(loc.size().expandedTo({80, 40}));
    loc.moveLeft(std::clamp(loc.left(), 40 - loc.width(), std::max(zona.width() - 40, 0)));
    loc.moveTop(std::clamp(loc.top(), 0, std::max(zona.height() - 40, 0)));
    return loc;
}

} // namespace

// The order of the steps matters: the data module takes its language from the settings, and the
// controls are built on the data module and on the additional texts.
TFormNVTalvik::TFormNVTalvik(TLegaturiFereastra legaturi)
    : FLegaturi(std::move(legaturi)), FcdsTexteSup(std::make_unique<TKSClientDataSet>()) {
    setObjectName(u"FormNVTalvik"_s);
    setWindowTitle(u"NVTalvik Client"_s);
    // Settings that could not be read are not written over.
    FPreluareSetariLaPornireOK = Attempt([this] { FSetari.Citeste(TRegistru(rdUtilizator, CheieSetariClient)); });
    CreeazaTexteSup(*FcdsTexteSup, FSetari.TexteSup);
    CreeazaModulDate();
    CreeazaControale();
}

// Settings are written first, while the satellites and the data module still exist. The satellites
// then close before the module they refer to goes away. The global translators are emptied last,
// because they hold references to that module and would otherwise outlive it.
TFormNVTalvik::~TFormNVTalvik() {
    Attempt([this] { ScrieSetari(); });
    // A satellite that stores something while it closes may connect anew. That must not open those that are closed already.
    FLegaturiSateliti->Conecteaza = [this] { FdmTalvikC->VerificaConectareaLaServer(); };
    for (TSatelit& s : FSateliti) Attempt([&] { InchideSatelit(s); });
    delete FFormSQL;
    LegaturiProces().TraduceNumeCamp = {};
    LegaturiProces().TraduceTextGeneral = {};
    SetControlTextTranslator({});
}

// Creates the data module, connects its callbacks to this window, and then builds the links that
// the satellites receive. Creating the module may already ask about the connection, at a time when
// FdmTalvikC is still null, so what runs during that step must not rely on it.
void TFormNVTalvik::CreeazaModulDate() {
    TSetariCreareModul setari;
    setari.ProcIntarziereStart = FerestreModale().IntarzierePornire;
    setari.MessageDlg = [this](const QString& text, TTipDialog tip) { return IntreabaDeReconectare(text, tip); };
    setari.LangASCII = FSetari.Limba;
    {
        TNVTrsEngineV2 limba({}, FSetari.Limba); // of the window that counts down while there is no data module yet
        // Declared after limba and therefore run before limba is destroyed, also when the
        // constructor below throws. The global translator thus never keeps a reference to an
        // engine that is gone.
        const auto gata = qScopeGuard([] { LegaturiProces().TraduceTextGeneral = {}; });
        LegaturiProces().TraduceTextGeneral = [&limba](const QString& text) { return limba.TranslateText(text); };
        FdmTalvikC = std::make_unique<TDataModuleTalvikClient>(std::move(setari));
    }
    TDataModuleTalvikClient& dm = *FdmTalvikC;

    // What went wrong during creation and a missing connection are put together, so that the
    // operator has one message to answer instead of several.
    QStringList mesaje = dm.MesajeCreare().ToQStringList();
    if (!dm.NVConn().Connected()) mesaje << dm.Mesaj(u"Eroare de conectare la server."_s);
    if (!mesaje.isEmpty()) Mesaj(mesaje.join(u'\n'), TTipDialog::Eroare);

    DirSalvareSetari() = dm.RootPath();
    NumeFisierSalvareSetari() = u"NVTalvikClient.INI"_s;
    // This and the next function capture the data module by reference. They replace the temporary
    // translator and stay in force until the destructor of the window empties them.
    LegaturiProces().TraduceNumeCamp = [&dm](const QString& camp) { return TitluColoana(camp, dm.TrsEngV2()); };
    LegaturiProces().TraduceTextGeneral = [&dm](const QString& text) { return dm.TrsEngV2().TranslateText(text); };
    SetControlTextTranslator(TraduceTextGeneral);
    dm.Proc_ReseteazaAfisari = [this] { ReseteazaAfisari(); };
    dm.Proc_ExecutaSunetOK = [this] { FSunetOK.Reda(); };
    dm.Proc_FormUrmarireAfiseaza = [this] { Spune([](TFormSatelit& s) { s.SincronizeazaUrmarire(); }); };
    dm.Proc_FormDiverseAfiseaza = [this] { Spune([](TFormSatelit& s) { s.ElementGasit(); }); };
    dm.Proc_DOC = [this](int nr) { Spune([nr](TFormSatelit& s) { s.ArataDocument(nr); }); };
    // Does not go through Spune, which would catch and collect the errors: a document that was not
    // printed has to reach the caller as an exception.
    dm.Proc_PRINTDOC = [this](int nr) { TiparesteDocument(nr); };
    dm.Proc_PGUP = [this] { Spune([](TFormSatelit& s) { s.PgUp(); }); };
    dm.Proc_PGDOWN = [this] { Spune([](TFormSatelit& s) { s.PgDown(); }); };
    dm.Proc_CANCEL = [this] {
        AfiseazaMesajMare();
        AfiseazaContoarele();
        Spune([](TFormSatelit& s) { s.DupaComanda(); });
    };
    // Where no such dialog is supplied the callback stays unset. FLegaturiSateliti is created
    // further down, which is in order because the function looks it up when it is called.
    if (const auto intreaba = FerestreModale().InfoDefect)
        dm.Proc_DEFECT_Info = [this, intreaba](bool cuIntrodMesaj) {
            return intreaba(this, *FLegaturiSateliti, cuIntrodMesaj);
        };

    // Holds a reference to the data module, so it can be made only once the module exists. The
    // satellites get this one object, and later changes to its members are made here for all of
    // them.
    FLegaturiSateliti.reset(new TLegaturiSateliti{.dmTalvikC = dm, .cdsTexteSup = FcdsTexteSup.get()});
    FLegaturiSateliti->PosturiFinalFer = dm.MemoPosturiFinalFer;
    FLegaturiSateliti->PosturiFinalAcc = dm.MemoPosturiFinalAcc;
    FLegaturiSateliti->Conecteaza = [this] { Conecteaza(); };
    FLegaturiSateliti->Mesaj = [this](const QString& text, TTipDialog tip) { Mesaj(text, tip); };
}

// FIntreaba marks that a question is open. While a code is being processed it is cleared right
// after the answer. Otherwise it stays set until control is back in the event loop, so that
// several questions in a row count as one, and codes that came meanwhile are processed after that.
bool TFormNVTalvik::IntreabaDeReconectare(const QString& text, TTipDialog tip) {
    if (!FInLucru && !FIntreaba) {
        // The log-off, a refresh or a timer asks, perhaps several times. Qt deletes this object when control is back in the
        // event loop that has called it.
        auto* sfarsit = new QObject(qApp);
        connect(sfarsit, &QObject::destroyed, this, [this] {
            FIntreaba = false;
            ProceseazaCodurile();
        });
        sfarsit->deleteLater();
    }
    FIntreaba = true;
    IaTastele();
    const QString anulare = u"Anulează"_s;
    // During creation of the data module there is no engine yet to translate with, so the caption
    // is passed on as it stands.
    const bool da = FLegaturi.Dialog(text, tip, FdmTalvikC ? FdmTalvikC->TrsEngV2().TranslateText(anulare) : anulare);
    if (!da) { // each would wait for the server anew
        FCoduriInAsteptare.clear();
        ComPortScaner.Goleste();
    }
    if (FInLucru) FIntreaba = false;
    return da;
}

// Builds menu, satellite area, panels and the bar with the reader field, then connects timers and
// the serial reader. Needs the data module and FcdsTexteSup, which the settings panel takes by
// reference.
void TFormNVTalvik::CreeazaControale() {
    QMenu* diverse = menuBar()->addMenu(u"Diverse"_s);
    diverse->setObjectName(u"mnuDiverse"_s);
    const auto comanda = [this](QWidget* meniu, const char* nume, const QString& text, auto executa) {
        auto* actiune = new QAction(text, meniu);
        actiune->setObjectName(QLatin1String(nume));
        connect(actiune, &QAction::triggered, this, [executa] { Attempt(executa); });
        meniu->addAction(actiune);
    };
    comanda(diverse, "mnuSetari", u"Setări"_s, [this] { DeschideSetari(); });
    // Cancelling takes the same path as a scanned code, by way of the reader field, so that both
    // are handled by the same rules.
    comanda(diverse, "mnuAnuleaza", u"Anulează înregistrarea"_s, [this] {
        edtCititor->setText(u"CANCEL"_s);
        EnterInCititor();
        edtCititor->clear(); // also where open questions have refused it
    });
    comanda(menuBar(), "mnuCascada", u"Cascadă"_s, [this] { Cascada(); });
    lblPostCurent = new QLabel;
    lblPostCurent->setObjectName(u"lblPostCurent"_s);
    lblPostCurent->setContentsMargins(0, 0, 14, 0);
    menuBar()->setCornerWidget(lblPostCurent);

    FZona = new QMdiArea;
    FZona->setObjectName(u"FZona"_s);
    FZona->setBackground(QColor(0xd5, 0xda, 0xdf));
    FZona->installEventFilter(this);
    auto* zona = new QWidget; // the satellites, and over them or below them the message
    auto* locZona = new QVBoxLayout(zona);
    locZona->setContentsMargins({});
    locZona->addWidget(FZona);
    // This panel and the settings panel are children of zona but are not added to its layout. They
    // can therefore lie over the satellites, and AsazaPanourile has to place them.
    pnlMesajMare = new TPanouMesaj(zona);
    pnlSetari = new TPanouSetari(zona, *FdmTalvikC, *FcdsTexteSup);
    pnlSetari->OnSchimbare = [this] { Attempt([this] { SetariSchimbate(); }); };
    pnlSetari->OnSalveaza = [this] { Attempt([this] { SalveazaSetari(); }); };
    pnlSetari->findChild<QLabel*>(u"lblVer"_s)->setText(TextVersiune(FdmTalvikC->TS()));

    const auto eticheta = [](const char* nume, const QString& text) {
        auto* e = new QLabel(text);
        e->setObjectName(QLatin1String(nume));
        return e;
    };
    Panel4 = new QWidget;
    Panel4->setObjectName(u"Panel4"_s);
    Panel4->setAutoFillBackground(true);
    Panel4->setFixedHeight(45);
    lblNumeUser = eticheta("lblNumeUser", u"___"_s);
    lblNrFerAzi = eticheta("lblNrFerAzi", {});
    lblCodCurent = eticheta("lblCodCurent", {});
    edtCititor = new QLineEdit;
    edtCititor->setObjectName(u"edtCititor"_s);
    edtCititor->installEventFilter(this);
    cbxManual = new QCheckBox(u"Introducere manuală (F12)"_s);
    cbxManual->setObjectName(u"cbxManual"_s);

    QFont font = Panel4->font();
    font.setPixelSize(16);
    Panel4->setFont(font);
    font.setBold(true);
    for (QWidget* w : {static_cast<QWidget*>(edtCititor), static_cast<QWidget*>(lblCodCurent)}) w->setFont(font);
    for (QLabel* w : {lblNumeUser, lblNrFerAzi}) {
        w->setFont(font);
        w->setWordWrap(true);
        w->installEventFilter(this);
        w->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // their place does not depend on their texts
    }

    auto* bara = new QHBoxLayout(Panel4);
    bara->setContentsMargins(14, 0, 14, 0);
    bara->setSpacing(16);
    bara->addWidget(lblNumeUser, 3);
    bara->addWidget(lblNrFerAzi, 2);
    bara->addWidget(lblCodCurent);
    bara->addWidget(edtCititor);
    bara->addWidget(cbxManual);
    UtilizatorSchimbat(lblNumeUser->text());

    auto* centru = new QWidget;
    auto* tot = new QVBoxLayout(centru);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addWidget(zona, 1);
    tot->addWidget(Panel4);
    setCentralWidget(centru);

    TimerCititor.setSingleShot(true);
    TimerCititor.setInterval(100);
    TimerCititor.setTimerType(Qt::PreciseTimer);
    connect(&TimerCititor, &QTimer::timeout, this, [this] { DupaLiniste(); });
    TimerFocusCititor.setInterval(1000);
    connect(&TimerFocusCititor, &QTimer::timeout, this, [this] { PastreazaFocusul(); });
    TimerFocusCititor.start();
    TimerLogoff.setSingleShot(true);
    TimerLogoff.setObjectName(u"TimerLogoff"_s);
    // The timer fires once. If work is going on or codes wait, it starts again with its full
    // interval, so the log-off is put off and not lost.
    connect(&TimerLogoff, &QTimer::timeout, this, [this] {
        if (FInLucru || !FCoduriInAsteptare.isEmpty()) // a dialog of the last code is open, or codes wait
            TimerLogoff.start();
        else
            LogOff();
    });
    connect(cbxManual, &QCheckBox::toggled, this, [this](bool manuala) { IntroducereManuala(manuala); });
    // The rest of a login code is the user's password.
    connect(edtCititor, &QLineEdit::textChanged, this, [this](const QString& text) {
        // Text of up to eight characters stays readable, such as USER1234, and the ninth character
        // hides the whole field. Codes that do not begin with USER, in either case, are shown at
        // any length.
        const bool login = text.size() > 8 && text.startsWith(u"USER"_s, Qt::CaseInsensitive);
        edtCititor->setEchoMode(login ? QLineEdit::Password : QLineEdit::Normal);
    });
    // A line from the port is put into the field and confirmed as if typed, so both kinds of
    // reader share the processing.
    ComPortScaner.OnLinie = [this](const QString& linie) {
        edtCititor->setText(linie);
        EnterInCititor();
    };
    ComPortScaner.OnStare = [this](const QString& eroare) { lblCodCurent->setText(eroare); };
}

void TFormNVTalvik::AsazaPanourile() {
    pnlMesajMare->Asaza();
    const QSize zona = FZona->size();
    // At most 1280 x 650, centred at the upper edge: in an area 1600 wide it starts at x 160.
    pnlSetari->resize(std::min(zona.width(), 1280), std::min(zona.height(), 650));
    pnlSetari->move((zona.width() - pnlSetari->width()) / 2, 0);
    // On a small screen what stands beside names and counters leaves them room.
    const double scara = std::min(1.0, zona.width() / 1100.0);
    edtCititor->setFixedWidth(int(220 * scara));
    lblCodCurent->setMinimumWidth(int(170 * scara)); // a code, so that nothing moves when it comes
    for (QWidget* w :
         {static_cast<QWidget*>(edtCititor), static_cast<QWidget*>(lblCodCurent), static_cast<QWidget*>(cbxManual)}) {
        QFont font = w->font();
        font.setPixelSize(int(16 * scara));
        w->setFont(font);
    }
}

// As large as its place allows: names and counters are read from some steps away. Where one line is too short for them they
// take several: cut off, they would read as another name or number.
void TFormNVTalvik::ScriePeBara(QLabel& eticheta, const QString& text) {
    // The invisible word joiner after the slash forbids a line break there. It is first taken out
    // of the given text, so that a text read back from a label can be passed in again without
    // gathering joiners.
    const QString bara = u"/"_s, legata = bara + QChar(0x2060); // "3/zi" stays on one line
    QString scris = QString(text).replace(legata, bara);
    QFont font = eticheta.font();
    // Tries sizes from 24 pixels downwards, to 13 for a single line or to 7 for several, and stops
    // at the first that fits. The size tried last stays in font, which is how the result reaches
    // the code below.
    const auto incape = [&](bool peUnRand) {
        for (int marime = 24; marime > (peUnRand ? 12 : 6); --marime) {
            font.setPixelSize(marime);
            const QFontMetrics masuri(font);
            const QSize ocupat = masuri.boundingRect(eticheta.rect(), Qt::TextWordWrap, scris).size();
            if (ocupat.width() <= eticheta.width() &&
                ocupat.height() <= (peUnRand ? masuri.height() : eticheta.height()))
                return true;
        }
        return false;
    };
    if (!incape(true)) {
        scris.replace(bara, legata);
        // placeholder
        incape(false);
    }
    eticheta.setFont(font);
    eticheta.setText(scris);
}

void TFormNVTalvik::Cascada() {
    if (!FdmTalvikC->NVConn().UserNameTalvikEsteAdmin()) return DoarAdmin();
    FZona->cascadeSubWindows();
}

// Whatever it is given runs on the production database.
void TFormNVTalvik::DeschideSQL() {
    // Unlike Cascada this gives no message to others, and the check comes before anything visible
    // changes.
    if (!FdmTalvikC->NVConn().UserNameTalvikEsteAdmin()) return;
    pnlMesajMare->hide();
    if (FFormSQL) return;
    auto* sql = new TFormSQL(nullptr, FdmTalvikC->NVConn().ucDL());
    TraduceFereastra(*sql, FdmTalvikC->TrsEngV2());
    FFormSQL = FZona->addSubWindow(sql, CadruSatelit);
    FFormSQL->resize(FZona->size() / 2);
    FFormSQL->show();
}

// ---- Satellites --------------------------------------------------------------------------------------------------------

bool TFormNVTalvik::TrebuieDeschis(const TTipSatelit& tip) const {
    // A type without a factory is never opened. One with a switch follows the list of windows in
    // the settings, and one without a switch is open while the post has entries in SListNrIntreb.
    if (!tip.Creeaza) return false;
    return tip.Comutator ? FSetari.Ferestre.contains(QLatin1String(tip.Comutator))
                         : !FdmTalvikC->Post.SListNrIntreb.IsEmpty();
}

// Creates the window, gives it to a frame in the area, restores its place and then starts it.
// Until addSubWindow takes it over, the unique_ptr owns the window, so an exception while naming
// or translating it does not leak it.
void TFormNVTalvik::DeschideSatelit(TSatelit& s) {
    std::unique_ptr<TFormSatelit> fereastra = s.Tip.Creeaza(*FLegaturiSateliti);
    const QString nume = QLatin1String(s.Tip.Nume);
    fereastra->setObjectName(nume);
    fereastra->setWindowTitle(QString::fromUtf8(s.Tip.Titlu));
    TraduceFereastra(*fereastra, FdmTalvikC->TrsEngV2());

    s.Fereastra = fereastra.get();
    s.Cadru = FZona->addSubWindow(fereastra.release(), CadruSatelit);
    const TRegistru registru(rdUtilizator, CheieSetariClient);
    const QRect zona = FZona->rect();
    // The place is read together with the area it was stored for: left 100 in an area 1000 wide
    // becomes 200 when the area is now 2000 wide. Where no area was stored, the present one is
    // assumed and the pixels apply unchanged.
    const QSize atunci(registru.ReadInteger(nume + LatimeZona, zona.width()),
                       registru.ReadInteger(nume + InaltimeZona, zona.height()));
    s.Parti = Parti(CitesteLoc(registru, nume, DinParti(s.Tip.Loc, atunci)), atunci);
    AsazaSatelitul(s);
    s.Cadru->show();
    s.Fereastra->CitesteSetari(registru);
    s.Fereastra->Porneste();
}

void TFormNVTalvik::AsazaSatelitul(TSatelit& s) {
    s.Cadru->setGeometry(LocVizibil(DinParti(s.Parti, FZona->size()), FZona->rect()));
    // Remembers the geometry the frame really got, after rounding and limiting. Any later
    // difference tells ZonaSchimbata that the frame was moved or resized since.
    s.Asezat = s.Cadru->geometry();
}

// Each keeps its part of the area: where the user has put it, or where it was.
void TFormNVTalvik::ZonaSchimbata(QSize inainte) {
    for (TSatelit& s : FSateliti) {
        if (!s.Cadru) continue;
        // New fractions are taken only from a frame that was moved, and against the old size,
        // since its pixels belong to that. The others keep theirs, so rounding and limits do not
        // add up over many resizes: a window squeezed by a small area regains its place in a
        // larger one.
        if (s.Cadru->geometry() != s.Asezat) s.Parti = Parti(s.Cadru->geometry(), inainte);
        AsazaSatelitul(s);
    }
}

void TFormNVTalvik::InchideSatelit(TSatelit& s) {
    if (!s.Cadru) return;
    // Both pointers are cleared before anything can fail, so that Spune and AplicaSetari already
    // treat the satellite as closed. The frame, and the window in it, are deleted on leaving the
    // function, after the settings have been written or also when writing throws.
    const std::unique_ptr<QMdiSubWindow> cadru(std::exchange(s.Cadru, nullptr));
    const TFormSatelit* fereastra = std::exchange(s.Fereastra, nullptr);
    if (!FPreluareSetariLaPornireOK) return;
    TRegistru registru(rdUtilizator, CheieSetariClient);
    const QString nume = QLatin1String(s.Tip.Nume);
    ScrieLoc(registru, nume, cadru->geometry());
    // The area goes with the place, as DeschideSatelit needs both to work out the fractions again.
    registru.WriteInteger(nume + LatimeZona, FZona->width());
    registru.WriteInteger(nume + InaltimeZona, FZona->height());
    fereastra->ScrieSetari(registru);
}

// Passes a call to each open satellite. An Exception from one is logged and collected under its
// window title, so the rest still get the call and the caller sees no exception. Other kinds of
// exception are not held back.
void TFormNVTalvik::Spune(const std::function<void(TFormSatelit&)>& ce) {
    for (TSatelit& s : FSateliti) {
        if (!s.Fereastra) continue;
        try {
            ce(*s.Fereastra);
        } catch (const Exception& e) {
            FEroriSateliti << s.Fereastra->windowTitle() + u": "_s + e.Message();
            TNVLog::ScrieInLog(FEroriSateliti.last());
        }
    }
}

void TFormNVTalvik::TiparesteDocument(int nr) {
    bool tiparit = false;
    try {
        // The call stands to the left of || tiparit on purpose: the other way round, windows after
        // the first success would not be asked. An exception ends the loop.
        for (const TSatelit& s : FSateliti) tiparit = (s.Fereastra && s.Fereastra->TiparesteDocument(nr)) || tiparit;
    } catch (const Exception& e) {
        throw EMesajUtilizator(FdmTalvikC->Mesaj(e.Message()));
    }
    if (!tiparit) throw EMesajUtilizator(FdmTalvikC->Mesaj(u"Nu este deschisă nicio fereastră cu documente!"_s));
}

// ---- Settings ----------------------------------------------------------------------------------------------------------

void TFormNVTalvik::Porneste() {
    // windowHandle() is null until the native window exists, so Porneste must be called after the
    // window has been shown or created.
    windowHandle()->installEventFilter(this);
    // Menus, lists and messages are windows of their own, which get the keys while they are open.
    connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](QWindow* fereastra) {
        // A window may get the focus many times; Qt moves a filter that is installed already and
        // does not add a second one.
        if (fereastra) fereastra->installEventFilter(this);
    });
    // The list must be filled before AplicaSetari, which opens the satellites from it, and they
    // must be open before Traduce passes them the language.
    for (const TTipSatelit& tip : FLegaturi.Sateliti) FSateliti.push_back({tip});
    if (const QString eroare = FSunetOK.Deschide(FSetari.FisierSunetOK); !eroare.isEmpty())
        Mesaj(TraduceTextGeneral(u"Fișier de sunet la înregistrarea citirii:"_s) + u'\n' + eroare, TTipDialog::Eroare);
    Attempt([this] { DeschideCititorul(); });
    AplicaSetari();
    Traduce();
    (cbxManual->isVisible() ? static_cast<QWidget*>(cbxManual) : edtCititor)->setFocus();
}

// A device that is gone leaves the keyboard as reader, from now on. One that is in use by another program stays chosen.
void TFormNVTalvik::DeschideCititorul() {
    if (FSetari.PortCititor == TipTastatura) return;
    if (!TCititorSerial::Exista(FSetari.PortCititor)) {
        FSetari.PortCititor = TipTastatura;
        return;
    }
    ComPortScaner.Deschide(FSetari.PortCititor);
    // The hidden check box is also the sign by which InchideSetari knows that the reader is on a
    // port. These lines are reached only if opening the port did not throw.
    cbxManual->hide();
    cbxManual->setChecked(true);
}

// Hands the settings to the data module and the links, then opens or closes satellites until they
// match. Used at start and after each change in the panel. The values come first, because a
// satellite opened in the loop already works with them.
void TFormNVTalvik::AplicaSetari() {
    TDataModuleTalvikClient& dm = *FdmTalvikC;
    dm.CaleFisierBarcodeTXT = FSetari.CaleFisierBarcodeTXT;
    // Text that is not a number counts as 0.
    dm.PrintDocXAuto = TextInIntreg(FSetari.PrintDocXAuto).value_or(0);
    dm.BufferFerIntrePosturi_NrPost = FSetari.BufferNrPost;
    dm.BufferFerIntrePosturi_Statie = FSetari.BufferStatie;
    dm.VerificaSiPostSecundarLaContorCitiri = FSetari.VerificaSiPostSecundar;
    dm.VerificaPerStatieLaContorCitiri = FSetari.VerificaPerStatie;
    dm.VerificaContorCitiri_TipTotal = TTipTotalCitiri(FSetari.TipTotalCitiri);
    dm.DoiUtilizatoriSimultan = FSetari.DoiUtilizatoriSimultan;

    FLegaturiSateliti->PrinterDoc = FSetari.PrinterDoc;
    FLegaturiSateliti->TabelCuTermopane = FSetari.TabelCuTermopane;
    FLegaturiSateliti->PrefixModifText20 = FSetari.PrefixModifText20;
    FLegaturiSateliti->Centralizator = FSetari.CentrComenzi ? TTipCentr::Comezi : TTipCentr::Cicluri;

    // Satellites whose state is right already are left alone, so changing one setting does not
    // reopen the others.
    for (TSatelit& s : FSateliti) {
        const bool deschis = s.Cadru, trebuie = TrebuieDeschis(s.Tip);
        if (trebuie && !deschis) Attempt([&] { DeschideSatelit(s); });
        if (!trebuie && deschis) Attempt([&] { InchideSatelit(s); });
    }
}

void TFormNVTalvik::ArataPostul() {
    lblPostCurent->setText(FdmTalvikC->lblPost());
    menuBar()->setCornerWidget(lblPostCurent); // makes room for the text
}

void TFormNVTalvik::Traduce() {
    TDataModuleTalvikClient& dm = *FdmTalvikC;
    const QStringList& limbi = dm.LimbiUnicodeV2();
    // A language that the server's list does not offer is replaced by the first one listed. An
    // empty list says nothing about the choice, which then stays.
    if (!limbi.isEmpty() && !limbi.contains(NumeLimbaNativ(FSetari.Limba)))
        FSetari.Limba = NumeLimbaASCII(limbi.first());
    dm.SetLimba(FSetari.Limba);
    // Read back, so that the settings name the language the engine really uses, should it differ
    // from the one asked for.
    FSetari.Limba = dm.TrsEngV2().LangASCIIName();

    const QString limba = NumeLimbaNativ(FSetari.Limba);
    SeteazaLimbaTextelorQt(limba);
    setLocale(LocalaLimbii(limba)); // of the calendars
    TraduceFereastra(*this, dm.TrsEngV2());
    pnlSetari->LimbaSchimbata();
    ArataPostul();
    Spune([&dm](TFormSatelit& s) {
        TraduceFereastra(s, dm.TrsEngV2());
        s.LimbaSchimbata();
    });
}

void TFormNVTalvik::SetariSchimbate() {
    // Kept before the settings are overwritten, so that the costly translation of all windows runs
    // just when the language has changed.
    const QString limba = FSetari.Limba;
    FSetari = pnlSetari->Setari();
    FLegaturiSateliti->PosturiFinalFer = pnlSetari->PosturiFinalFer();
    FLegaturiSateliti->PosturiFinalAcc = pnlSetari->PosturiFinalAcc();
    AplicaSetari();
    if (FSetari.Limba != limba) Traduce();
}

// Where no server answers anybody may set the connection right. One that an error has closed does not count.
bool TFormNVTalvik::PoateSchimbaSetari() {
    const TNVConnection& con = FdmTalvikC->NVConn();
    // Without a host name there is no server that could know an administrator, so the settings
    // stay open to whoever has to enter one.
    if (con.UserNameTalvikEsteAdmin() || con.Setari.HostN.isEmpty()) return true;
    try {
        Conecteaza();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
    return !con.Connected();
}

void TFormNVTalvik::DoarAdmin() {
    Mesaj(
        TraduceTextGeneral(u"Setările și așezarea ferestrelor sunt ale utilizatorului Admin. Scanați-i întâi codul."_s),
        TTipDialog::Informare);
}

void TFormNVTalvik::DeschideSetari() {
    // The same command closes an open panel, and does so without asking for rights again.
    if (pnlSetari->isVisible()) return InchideSetari();
    if (!PoateSchimbaSetari()) return DoarAdmin();
    pnlSetari->Arata(FSetari);
    AsazaPanourile();
    pnlSetari->show();
    cbxManual->setChecked(true);
}

void TFormNVTalvik::InchideSetari() {
    pnlSetari->hide();
    // Undoes the manual entry that DeschideSetari switched on. With a reader on a port the box is
    // hidden and stays checked, as DeschideCititorul left it.
    cbxManual->setChecked(cbxManual->isHidden()); // hidden: the reader is on a port
}

void TFormNVTalvik::SalveazaSetari() {
    FPreluareSetariLaPornireOK = true; // what the administrator saves is written, whatever was read
    pnlSetari->Salveaza();
    pnlSetari->hide();
    // Must be set before close(): it also tells ScrieSetari to accept the chosen post without
    // comparing it with the highest one.
    FswRestart = true; // post, connection and reader are read at start
    close();
}

void TFormNVTalvik::ScrieSetari() {
    if (!FPreluareSetariLaPornireOK) return;
    // A record still being edited is posted first, as the text made from the data set below would
    // otherwise lack the last entry.
    if (FcdsTexteSup->State() != dsBrowse) FcdsTexteSup->Post();
    FSetari.TexteSup = FcdsTexteSup->IsEmpty() ? QString() : CDSInHex(FcdsTexteSup.get(), false);
    TRegistru registru(rdUtilizator, CheieSetariClient);
    // A post that the plant has not got was typed, but not saved: the stored one stays.
    if (!FswRestart && FSetari.BufferNrPost > FdmTalvikC->NVConn().NrMaxPosturi()) {
        TSetariLocale stocate;
        stocate.Citeste(registru);
        FSetari.BufferNrPost = stocate.BufferNrPost;
    }
    FSetari.Scrie(registru);
}
