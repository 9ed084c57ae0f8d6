// The tabs of the settings page but that of the documents (AjustareDocumente.cpp).
#include "production/webclient/Setari.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Cai.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/webclient/EditareForma.h"
#include "production/webclient/MainModule.h"
#include "production/webclient/ServerModule.h"

#include <QCoreApplication>
#include <QDir>
#include <QSaveFile>
#include <QStringDecoder>

namespace ClientSrv {
namespace {

// The columns of a configuration that have a control of their own, under their own names.
const QStringList CampuriText = {u"Forma"_s,
                                 u"FisierSunetOK"_s,
                                 u"Urmarire_PosturiFinalFer"_s,
                                 u"Urmarire_PosturiFinalAcc"_s,
                                 u"BufferFerIntrePosturi_NrPost"_s,
                                 u"BufferFerIntrePosturi_Statie"_s,
                                 u"PrefixModifText20"_s};
// A ticked box is stored as X and an unticked one as empty text. Each name serves both as the
// column and as the control on the page, so the two must stay equal.
const QStringList CampuriBifa = {
    u"ExVizualizare"_s,       u"DoiUtilizatoriSimultan"_s, u"Urmarire_ListaOf"_s,         u"Urmarire_ListaDesenFer"_s,
    u"Urmarire_DetaliiFer"_s, u"Urmarire_ListaAcc"_s,      u"RaportOpti_RaportSecundar"_s};
// The last two also have a box of their own, so they can be changed in either place; both write to
// the same row.
const QStringList CampuriInGrid = {u"Cod"_s, u"Denumire"_s, u"Post"_s, u"ExVizualizare"_s, u"DoiUtilizatoriSimultan"_s};

// Used for showing and for storing the printers, so that both mean the same control: document 3
// has cbxImprimanta3.
QString CheieImprimanta(int nrDoc) { return u"cbxImprimanta%1"_s.arg(nrDoc); }

} // namespace

// The tab does not own its data set: it works on the one inside the data module's configuration,
// which the rest of the session reads too.
TTabConfiguratii::TTabConfiguratii(TWebPage& pagina, TUniMainModule& sesiune)
    : TWebPart(pagina, u"tabConfiguratii"_s), FSesiune(sesiune),
      FConfiguratii(sesiune.dmTalvikC().ConfigClient()->uqConfigClient()),
      dbgConfigClient(pagina, u"dbgConfigClient"_s) {
    dbgConfigClient.Fields = CampuriInGrid;
    dbgConfigClient.Prepare = [this](TWebColumn& coloana) {
        FSesiune.TraduceColoana(coloana);
        coloana.Editable = true;
        return true;
    };
    dbgConfigClient.SetDataSet(&FConfiguratii);
    // The name is captured by value, since the handler runs long after the loop. A change goes
    // into the current row at once; Salveaza later ends the edit.
    for (const QString& camp : CampuriText) On(camp, [=, this] { Scrie(camp, Text(camp)); });
    for (const QString& camp : CampuriBifa) On(camp, [=, this] { Scrie(camp, Value(camp).toBool() ? u"X"_s : u""_s); });
    On(u"adauga"_s, [this] { FConfiguratii.Append(); });
    On(u"sterge"_s, [this] {
        if (!FConfiguratii.IsEmpty())
            FConfiguratii.State() == dsInsert ? FConfiguratii.Cancel() : FConfiguratii.Delete();
    });
    On(u"reimprospateaza"_s, [this] { FConfiguratii.Refresh(); });
    On(u"upload"_s, [this](const QJsonObject& args) { IncarcaSunet(args); });
    // The layout editor works on a copy of the text and hands its result to Scrie, so the row
    // changes only when the editor calls back.
    On(u"modifica"_s, [this] {
        FSesiune.Open(std::make_unique<TfrmEditareForma>(FSesiune, ValoareCampText(FConfiguratii, u"Forma"_s),
                                                         [this](const QString& xml) { Scrie(u"Forma"_s, xml); }));
    });
}

void TTabConfiguratii::Render() {
    for (const QString& camp : CampuriText) Set(camp, CitesteCampText(FConfiguratii, camp));
    for (const QString& camp : CampuriBifa) Set(camp, CitesteCampBool(FConfiguratii, camp, false));
    // Tells the page that there is no current row, the same condition under which Scrie drops what
    // is typed.
    Set(u"faraRand"_s, FConfiguratii.IsEmpty());
}

void TTabConfiguratii::Scrie(const QString& camp, const QString& text) {
    if (!FConfiguratii.IsEmpty()) WriteCell(FConfiguratii, camp, text);
}

// Stores the uploaded sound in the public folder, then names it in the current configuration. The
// name is reduced to a valid bare file name before anything else uses it, and a file that already
// has this name is replaced.
void TTabConfiguratii::IncarcaSunet(const QJsonObject& args) {
    const QString nume = NumeFisierValid(ExtrageNumeFisier(args[u"name"_s].toString()));
    if (!IsSoundFile(nume))
        throw EMesajUtilizator(FSesiune.Translate(u"Alegeți un fișier de sunet (wav, mp3, ogg)."_s));
    QDir().mkpath(FolderPublic());
    // QSaveFile writes beside the target and puts the file in place only at commit, so a failed
    // upload leaves an earlier sound of that name as it was.
    QSaveFile fisier(FolderPublic() + nume);
    if (!fisier.open(QIODevice::WriteOnly) ||
        fisier.write(QByteArray::fromBase64(args[u"content"_s].toString().toLatin1())) < 0 || !fisier.commit())
        throw Exception(nume + u": "_s + fisier.errorString());
    // Comes last, so that a configuration never names a file whose writing has failed.
    Scrie(u"FisierSunetOK"_s, nume);
}

TfrmSetari::TfrmSetari(TUniMainModule& sesiune)
    : TWebPage(sesiune, u"setari"_s), FSesiune(sesiune), FdmTalvikC(sesiune.dmTalvikC()),
      tabConfiguratii(*this, sesiune), tabAjustareDoc(*this, sesiune) {
    ArataSetarileLocale();
    ArataSetarileServerului();
    // The time at which the program file was last changed serves as the version.
    const TDateTime versiune =
        TDateTime::FromQDateTime(QFileInfo(QCoreApplication::applicationFilePath()).lastModified());
    Set(u"versiune"_s, sesiune.TS().rsVersiune + u' ' + FormatDateTime(u"yyyy.mm.dd hh:nn:ss"_s, versiune));
    // The list of printers comes from the browser in its own time, perhaps after the page is shown
    // or not at all; FAgentulARaspuns remembers whether it came.
    On(u"ClientPrinterSettings"_s,
       [this](const QJsonObject& args) { ArataImprimantele(args[u"PrnList"_s].toString()); });
    On(u"contorizeaza"_s, [this](const QJsonObject& args) {
        // Kept within the values of TTipTotalCitiri, because SalveazaSetarileServerului casts this
        // number back to the enum: -1 becomes 0, and anything above Pret becomes Pret.
        Set(u"contorizare"_s, std::clamp(args[u"index"_s].toInt(), 0, int(TTipTotalCitiri::Pret)));
    });
    On(u"inchide"_s, [this] {
        // Stores before closing: when storing throws, the page stays open with what was typed.
        Salveaza();
        Close();
    });
}

void TfrmSetari::ArataSetarileLocale() {
    Set(u"edtStatie"_s, FdmTalvikC.NumeStatie());
    Set(u"edtLocatie"_s, FdmTalvikC.Locatie());
    Set(u"edtPrinterSrv"_s, FSesiune.GazdaAgent());
    // The list is an empty choice followed by 1 to 5. The empty one is stored as an empty cookie,
    // which the main page reads as 0.
    QJsonArray documente{QString()};
    for (int nr = 1; nr <= NrImprimante; ++nr) documente.append(QString::number(nr));
    Set(u"documente"_s, documente);
    Set(u"cbxPrintDocXAuto"_s, FSesiune.Valoare(TCookie::PrintDocXAuto));
}

void TfrmSetari::ArataSetarileServerului() {
    const TDataModuleTalvikClient& dm = FdmTalvikC;
    Set(u"teme"_s, QJsonArray::fromStringList(WebThemes()));
    Set(u"cbxTheme"_s, dm.DefaultClientTheme);
    Set(u"limbi"_s, QJsonArray::fromStringList(dm.LimbiUnicodeV2()));
    // The page shows the language by its native name while the setting holds the ASCII one;
    // SalveazaSetarileServerului turns it back.
    Set(u"cbxLimba"_s, NumeLimbaNativ(dm.DefaultClientLang));
    Set(u"cbxSiPostSecundar"_s, dm.VerificaSiPostSecundarLaContorCitiri);
    Set(u"cbxPerStatie"_s, dm.VerificaPerStatieLaContorCitiri);
    Set(u"edtCoeficient"_s, FloatInText(dm.CoefMulAfisCitiri));
    QStringList posturi;
    for (const int post : dm.ListaPosturiAuto) posturi << QString::number(post);
    Set(u"edtPosturiAuto"_s, posturi.join(u','));
    Set(u"contorizare"_s, int(dm.VerificaContorCitiri_TipTotal));
}

// The text arrives as hexadecimal digits of UTF-16 with the low byte first, one printer on a line:
// 41000A004200 is A, a line end and B. The empty entry in front lets a document have no printer.
void TfrmSetari::ArataImprimantele(const QString& listaHex) {
    TStringList imprimante;
    imprimante.SetText(QStringDecoder(QStringDecoder::Utf16LE).decode(HexInBytes(listaHex)));
    Set(u"imprimante"_s, QJsonArray::fromStringList(QStringList{QString()} + imprimante.ToQStringList()));
    for (int nr = 1; nr <= NrImprimante; ++nr) Set(CheieImprimanta(nr), FSesiune.Imprimanta(nr));
    // From here on the printer boxes hold the stored choices, so their contents may be written
    // back.
    FAgentulARaspuns = true;
}

// Edits still open in the two tables are ended first, then the shared settings are stored, and
// this browser's cookies last. An exception leaves the later steps undone.
void TfrmSetari::Salveaza() {
    FdmTalvikC.VerificaConectareaLaServer();
    IncheieEditarea(FdmTalvikC.ConfigClient()->uqConfigClient());
    IncheieEditarea(*FdmTalvikC.uqPosturi);
    SalveazaSetarileServerului();
    SalveazaSetarileLocale();
}

void TfrmSetari::SalveazaSetarileLocale() {
    FdmTalvikC.SetNumeStatie(Text(u"edtStatie"_s));
    FdmTalvikC.SetLocatie(Text(u"edtLocatie"_s));
    // The cookies take the names back from the data module and not from the page, so they hold
    // what the session really uses.
    FSesiune.Scrie(TCookie::Statie, FdmTalvikC.NumeStatie());
    FSesiune.Scrie(TCookie::Locatie, FdmTalvikC.Locatie());
    FSesiune.Scrie(TCookie::PrinterSrv, Text(u"edtPrinterSrv"_s));
    FSesiune.Scrie(TCookie::PrintDocXAuto, Text(u"cbxPrintDocXAuto"_s));
    // Without an answer from the agent the boxes were never filled, and storing them would wipe
    // the printers chosen earlier.
    for (int nr = 1; nr <= NrImprimante && FAgentulARaspuns; ++nr)
        FSesiune.ScrieImprimanta(nr, Text(CheieImprimanta(nr)));
}

void TfrmSetari::SalveazaSetarileServerului() {
    TDataModuleTalvikClient& dm = FdmTalvikC;
    dm.DefaultClientTheme = Text(u"cbxTheme"_s);
    dm.DefaultClientLang = NumeLimbaASCII(Text(u"cbxLimba"_s));
    dm.VerificaSiPostSecundarLaContorCitiri = Value(u"cbxSiPostSecundar"_s).toBool();
    dm.VerificaPerStatieLaContorCitiri = Value(u"cbxPerStatie"_s).toBool();
    dm.CoefMulAfisCitiri = TextPunctInFloat(Text(u"edtCoeficient"_s));
    // The list is built anew from the text. Parts that are no whole number are dropped, so "3,
    // x,5" gives 3 and 5, and an empty text gives an empty list.
    dm.ListaPosturiAuto.clear();
    for (const QString& post : Text(u"edtPosturiAuto"_s).split(u','))
        if (const auto nr = TextInIntreg(post.trimmed())) dm.ListaPosturiAuto.push_back(*nr);
    dm.VerificaContorCitiri_TipTotal = TTipTotalCitiri(Value(u"contorizare"_s).toInt());
    // Has to follow the assignments above, as it is the data module's fields that it stores.
    dm.SaveSettingsSetariNVTalvik();
}

} // namespace ClientSrv
