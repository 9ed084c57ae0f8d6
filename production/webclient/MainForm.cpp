// The way of a code from the browser through the data module back to the frames.
#include "production/webclient/MainForm.h"

#include "containers/NVTrsStringsV2.h"
#include "platform/base/Formate.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/FormaXML.h"
#include "production/webclient/FrameDocument.h"
#include "production/webclient/FrameUrmarire.h"
#include "production/webclient/MainModule.h"
#include "production/webclient/Setari.h"

#include <QScopeGuard>

namespace ClientSrv {
namespace {
// What the code field is told: pages/cititor.js has the colours.
const QString Cod = u"cod"_s, Acceptat = u"acceptat"_s, Refuzat = u"refuzat"_s, Logat = u"logat"_s;
// AfiseazaMesajMare sends this number to the page as it is, in the place where other messages
// carry a colour such as cmRosu.
constexpr int CuloareNeutra = -1;
} // namespace

// The login is already done when this page is made, so DupaLogin here only shows its user and
// starts the idle clock. The frames are built in PreiaSetarile, before LeagaModulul binds the
// callbacks that look for them.
TMainForm::TMainForm(TUniMainModule& sesiune, bool ecranComplet)
    : TWebPage(sesiune, u"main"_s), FSesiune(sesiune), FdmTalvikC(sesiune.dmTalvikC()) {
    if (ecranComplet) Tell(u"ecranComplet"_s);
    PreiaSetarile();
    AfiseazaMesajMare({});
    DupaLogin();
    LeagaModulul();
    On(u"newbarcode"_s, [this](const QJsonObject& args) {
        // Stored before the code is processed, because the code itself may be a print command:
        // Proc_PRINTDOC then runs inside this call, and TiparesteDocument judges by this value.
        FStareAgent = args[u"agent"_s].toString(u"lipsa"_s); // the login page has none
        ProceseazaCodCitit(args[u"barcode"_s].toString());
    });
    On(u"btnSetari"_s, [this] { DeschideSetarile(); });
    On(u"btnLogout"_s, [this] { Close(); });
}

// Who comes next must not become the second user of the one who has left.
TMainForm::~TMainForm() {
    // The data module outlives the page, as it belongs to the session. What the last code found
    // has to be cleared here or the next page would start with it.
    FdmTalvikC.ReseteazaCodBareGasit();
    FdmTalvikC.NVConn().LogOffNVTalvik();
}

void TMainForm::Tick() {
    // RepornesteCeasul moves this deadline at each code. The log-off itself is left to the
    // destructor.
    if (FLogoff.hasExpired()) Close();
}

// The data module calls these only while it handles a code of this page.
void TMainForm::LeagaModulul() {
    const auto laDocument = [this](const std::function<void(TFrameDocument&)>& comanda) {
        if (TFrameDocument* document = FrameDocument()) comanda(*document);
    };
    TDataModuleTalvikClient& dm = FdmTalvikC;
    dm.Proc_ReseteazaAfisari = [this] { ReseteazaAfisari(); };
    dm.Proc_ExecutaSunetOK = [this] { Tell(u"sunetOK"_s); };
    dm.Proc_FormUrmarireAfiseaza = [this] { FrameUrmarire()->Sincronizeaza(); };
    dm.Proc_FormDiverseAfiseaza = [this] {
        for (const auto& [tip, frame] : FFrames) frame->ElementGasit();
    };
    // Commands count documents from 1 and the frame from 0, so 1 selects index 0. Zero and
    // negative numbers all become -1.
    dm.Proc_DOC = [=](int nr) { laDocument([nr](TFrameDocument& d) { d.SetIndexDocCurent(std::max(nr, 0) - 1); }); };
    dm.Proc_PRINTDOC = [this](int nr) { TiparesteDocument(nr); };
    dm.Proc_PGUP = [=] { laDocument(&TFrameDocument::DoPgUP); };
    dm.Proc_PGDOWN = [=] { laDocument(&TFrameDocument::DoPgDOWN); };
    dm.Proc_CANCEL = [this] {
        if (TFrameUrmarire* urmarire = FrameUrmarire()) urmarire->Refresh();
    };
}

// Only the two agent states named below stop a print; any other text, an empty one included, lets
// it through. Document 1 is printed as index 0.
void TMainForm::TiparesteDocument(int nr) {
    // It always throws, so the lines after a call to it can rely on the condition it was called
    // for, such as a document frame that is not null.
    const auto refuza = [this](const QString& text) { throw EMesajUtilizator(FdmTalvikC.Mesaj(text)); };
    TFrameDocument* document = FrameDocument();
    if (!document) refuza(u"Nu este deschisă nicio fereastră cu documente!"_s);
    if (FStareAgent == u"lipsa"_s) refuza(u"Programul de tipărire nu răspunde!"_s);
    if (FStareAgent == u"faraImprimante"_s) refuza(u"Nu există nicio imprimantă."_s);
    document->PrintDoc(nr - 1);
}

void TMainForm::PreiaSetarile() {
    // A missing cookie, or one that holds no whole number, counts as 0.
    FdmTalvikC.PrintDocXAuto = TextInIntreg(FSesiune.Valoare(TCookie::PrintDocXAuto)).value_or(0);
    Set(u"lblPost"_s, FdmTalvikC.lblPost());
    Set(u"fisierSunetOK"_s, FdmTalvikC.ConfigClient()->FisierSunetOK);
    Set(u"gazdaAgent"_s, FSesiune.GazdaAgent());
    // A layout that cannot be read must not keep the page from opening. The user gets the message,
    // and the page stays usable for log-off and settings, only without the frames that were not
    // built.
    try {
        ConstruiesteFormaDinXML();
    } catch (const Exception& e) {
        FSesiune.ShowMessage(e.Message());
    }
}

void TMainForm::ConstruiesteFormaDinXML() {
    // Runs again after the settings page closes. The old frames go first, otherwise Are would find
    // their types and stop the new layout at its first panel.
    FFrames.clear();
    QJsonObject forma;
    const auto arata = qScopeGuard([&] { Tell(u"forma"_s, forma); }); // also an empty one, after an error
    bool oprit = false; // at the second panel of a type, for all that follow
    forma = FormaPentruPagina(
        IncarcaFormaXML(FdmTalvikC.ConfigClient()->FormaXML), [&](const TNVPanelProp& panou) -> QJsonValue {
            // With the panels document, tracking, document, counter, the first two get frames; the
            // third repeats a type and sets the flag, so the fourth gets none either, although its
            // type is new.
            oprit = oprit || Are(panou.PanelType);
            std::unique_ptr<TFrame> frame = oprit ? nullptr : CreeazaFrame(panou.PanelType, *this, FSesiune);
            // A type for which CreeazaFrame gives nothing is left out of FFrames, so Are stays
            // false for it. It does not stop the panels after it.
            if (!frame) return {};
            return (FFrames[panou.PanelType] = std::move(frame))->PartName();
        });
}

TFrameDocument* TMainForm::FrameDocument() const {
    // The cast is unchecked: it relies on CreeazaFrame making a TFrameDocument for tpDocument and
    // nothing else. FrameUrmarire has the same need for its own type.
    return Are(tpDocument) ? static_cast<TFrameDocument*>(FFrames.at(tpDocument).get()) : nullptr;
}

TFrameUrmarire* TMainForm::FrameUrmarire() const {
    return Are(tpUrmarire) ? static_cast<TFrameUrmarire*>(FFrames.at(tpUrmarire).get()) : nullptr;
}

// The one entry for codes from the browser. Failures end here as a refusal and a red message, so
// the frames get their DupaCod after a failed code as well as after a good one.
void TMainForm::ProceseazaCodCitit(const QString& cod) {
    try {
        TrateazaCod(cod);
    } catch (const Exception& e) {
        Tell(Cod, Refuzat);
        AfiseazaMesajMare({true, e.Message(), cmRosu, false});
        FdmTalvikC.NVConn().SetConnected(false); // the next code starts afresh
    }
    for (const auto& [tip, frame] : FFrames) frame->DupaCod();
}

// Tries the meanings of a code in a fixed order: log-off, login, then element or command. A code
// that logs a user in is therefore never looked up as an element.
void TMainForm::TrateazaCod(const QString& cod) {
    FdmTalvikC.VerificaConectareaLaServer();
    // Stands before the test for an empty code, so even an empty one keeps the user logged in.
    RepornesteCeasul();
    if (cod.isEmpty()) return Tell(Cod, QString());
    // Only the beginning counts, in either case of letters: "logoff" and "LOGOUT 2" both end the
    // session.
    if (cod.startsWith(u"LOGOFF"_s, Qt::CaseInsensitive) || cod.startsWith(u"LOGOUT"_s, Qt::CaseInsensitive)) {
        FdmTalvikC.LogOffNVTalvik();
        Close();
    } else if (FdmTalvikC.LoginNVTalvik(cod, true)) {
        Tell(Cod, Logat);
        DupaLogin();
        // The counters are read again before the caption is composed, since it shows them.
        FdmTalvikC.ActualizeazaContoareCitiri();
        Set(u"lblNrFerAzi"_s, FdmTalvikC.lblNrFerAziCaption(FdmTalvikC.CoefMulAfisCitiri));
    } else if (FdmTalvikC.NrPost() <= 0) {
        Tell(Cod, Refuzat);
        FSesiune.ShowMessage(FSesiune.TS().rsSetatiNumarulPostului);
    } else {
        CitesteElementSauComanda(cod);
    }
}

void TMainForm::CitesteElementSauComanda(const QString& cod) {
    TDataModuleTalvikClient& dm = FdmTalvikC;
    // The data module knows no frames, only these flags. They are set at every code because the
    // settings page can change the layout between two codes.
    dm.FormTabBufferVizibil = Are(tpTabBuffer);
    dm.FormTabFerRamaseVizibil = Are(tpTabFerRamase);
    dm.FormTabContorCitiriVizibil = Are(tpTabContorCitiri);
    dm.FormWndCodeVizibil = Are(tpWndCode);
    dm.FormUrmarireVizibil = Are(tpUrmarire);
    dm.Post.SListNrIntreb.Clear(); // a browser asks no questions, so no read waits for their answers

    const bool gasit = dm.VerificaCodBare_FiindLogat(cod);
    if (!gasit) dm.LogCodBareNegasit(cod);
    // pnlMesajMare is read only after the code was handled, as handling it is what fills it.
    AfiseazaMesajMare(dm.pnlMesajMare);
    Set(u"lblNrFerAzi"_s, dm.lblNrFerAziCaption(dm.CoefMulAfisCitiri));
    // Found is not enough: an element that was found but refused, for instance, is reported to the
    // code field as refused.
    Tell(Cod, gasit && !dm.CodRefuzat() ? Acceptat : Refuzat);
}

// At most one of the two places is switched on, by InParteaDeJos. A message that is not visible
// switches both off and empties the text, so no old text remains on the page.
void TMainForm::AfiseazaMesajMare(const TpnlMesajMare& mesaj) {
    Set(u"mesaj"_s, mesaj.Visible ? mesaj.Text : QString());
    Set(u"culoareMesaj"_s, mesaj.OutColor);
    Set(u"cuMesajMare"_s, mesaj.Visible && !mesaj.InParteaDeJos);
    Set(u"cuMesajJos"_s, mesaj.Visible && mesaj.InParteaDeJos);
}

void TMainForm::ReseteazaAfisari() {
    FdmTalvikC.ReseteazaCodBareGasit();
    for (const auto& [tip, frame] : FFrames) frame->Reseteaza();
    // A row of underscores instead of an empty text keeps the message panel in sight while nothing
    // has been read.
    AfiseazaMesajMare({true, QString(21, u'_'), CuloareNeutra, false});
}

void TMainForm::DupaLogin() {
    Set(u"lblNumeUser"_s, FdmTalvikC.lblNumeUser());
    Set(u"esteAdmin"_s, FdmTalvikC.NVConn().UserNameTalvikEsteAdmin());
    RepornesteCeasul();
}

void TMainForm::RepornesteCeasul() {
    // With 5 the deadline is five minutes from now; 0 or a negative number means that the user is
    // never logged off for being idle.
    const int minute = FdmTalvikC.Post.MinuteLogout;
    FLogoff = minute > 0 ? QDeadlineTimer(minute * Minut) : QDeadlineTimer(QDeadlineTimer::Forever);
}

void TMainForm::DeschideSetarile() {
    // The right is asked of the connection at the moment of the click, not taken from the
    // esteAdmin that the page was last sent.
    if (!FdmTalvikC.NVConn().UserNameTalvikEsteAdmin()) return;
    FdmTalvikC.VerificaConectareaLaServer();
    // The configuration is read again before PreiaSetarile, which builds the frames from its
    // layout; in the reverse order the old layout would come back.
    FSesiune.Open(std::make_unique<TfrmSetari>(FSesiune)).AfterClose = [this] {
        FdmTalvikC.ConfigClient()->RefreshConfiguratie();
        PreiaSetarile();
    };
}

} // namespace ClientSrv
