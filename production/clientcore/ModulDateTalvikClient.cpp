// The life of a workstation: what it opens at start, its own settings, who is logged in, and how its tables are called.
#include "production/clientcore/ModulDateTalvikClient.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/system/Sistem.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigClientSrv.h"
#include "production/clientcore/ConfigGestMob.h"
#include "production/clientcore/ParoleUtilizatori.h"
#include "production/clientcore/TabeleAfisate.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {
QString FolderTraduceri() { return FolderProgram() + u"Translation/"_s; }

// An empty list keeps the requested language; otherwise a language whose native name is not listed
// becomes English, so the engine does not start with a translation that the folder lacks.
QString LimbaDisponibila(const QStringList& limbi, const QString& langASCII) {
    return limbi.isEmpty() || limbi.contains(NumeLimbaNativ(langASCII)) ? langASCII : u"English"_s;
}

// Keeps the workstation's values in the user's registry key. With cuStatie false, station and
// location are read as empty and never written, so sessions that share the key do not take over or
// overwrite each other's.
class TSetariStatieUtilizator : public ISursaSetariStatie {
public:
    explicit TSetariStatieUtilizator(bool cuStatie) : FCuStatie(cuStatie) {}

    TSetariStatie Citeste() override {
        const auto alStatiei = [this](const QString& nume) {
            return FCuStatie ? FRegistru.ReadString(nume, NumeCalculator()) : QString();
        };
        // Filled by position, in the order in which TSetariStatie declares its fields. Four of the
        // five are texts, so swapping two of them there would compile and mix up the values.
        return {FRegistru.ReadInteger(NrPost, 0), FRegistru.ReadString(PosturiFinal, {}),
                FRegistru.ReadString(PosturiFinalAcc, {}), alStatiei(Statie), alStatiei(Locatie)};
    }
    void Scrie(const TSetariStatie& setari) override {
        FRegistru.WriteInteger(NrPost, setari.NrPost);
        FRegistru.WriteString(PosturiFinal, setari.MemoPosturiFinal);
        FRegistru.WriteString(PosturiFinalAcc, setari.MemoPosturiFinalAcc);
        if (!FCuStatie) return;
        FRegistru.WriteString(Statie, setari.Statie);
        FRegistru.WriteString(Locatie, setari.Locatie);
    }

private:
    const bool FCuStatie;
    const QString NrPost = u"NrPost"_s, PosturiFinal = u"MemoPosturiFinal"_s,
                  PosturiFinalAcc = u"MemoPosturiFinalAcc"_s, Statie = u"Statie"_s, Locatie = u"Locatie"_s;
    TRegistru FRegistru{rdUtilizator, u"\\Software\\Corvano\\NVTalvik_Client 5.0"_s};
};
} // namespace

std::unique_ptr<ISursaSetariStatie> SetariStatieDeServer() { return std::make_unique<TSetariStatieUtilizator>(false); }

// Members are built in the order of the class, not of this list: languages, then the engine that
// picks from them, then the connection that uses the engine, then the queries. Interogare() reads
// FNVConn, so a query declared above it would take the address of a connection that does not exist
// yet.
TDataModuleTalvikClient::TDataModuleTalvikClient(TSetariCreareModul setari)
    : FLimbiUnicodeV2(ListaLimbiTraducere(FolderTraduceri())),
      FTrsEngV2(
          std::make_unique<TNVTrsEngineV2>(FolderTraduceri(), LimbaDisponibila(FLimbiUnicodeV2, setari.LangASCII))),
      FNVConn(std::make_unique<TNVConnection>(setari.swWebServer, *FTrsEngV2)), uqTemp(Interogare()),
      uqComanda(Interogare()), uqUser(Interogare()), uqUserNV(Interogare()), uqPost(Interogare()),
      uqPosturi(Interogare()), uqProfil(Interogare()), uqFerAccTerm(Interogare()), uqTermFer(Interogare()),
      uqProfileUnice(Interogare()), uqRame(Interogare()), uqBufferFerIntrePosturi(Interogare()),
      uqTabFerRamase(Interogare()), uqCentrCicluriProd_Campuri(Interogare()), uqCentrComenzi_Campuri(Interogare()),
      uqIntrebariFormular(Interogare()), uqExportWndCode(Interogare()), FSetariStatie(std::move(setari.SetariStatie)),
      FAppName(NumeFisierFaraExtensie(QCoreApplication::applicationFilePath())), FComputerName(NumeCalculator()),
      FProcessId(QCoreApplication::applicationPid()), FuqStructuraLog(Interogare()) {
    // Without a source from the caller the workstation uses the registry key with its own station
    // and location. Nothing may read settings before this line.
    if (!FSetariStatie) FSetariStatie = std::make_unique<TSetariStatieUtilizator>(true);
    // Handed over before Connect, so that the connection already has the dialog while it connects.
    FNVConn->MessageDlg = std::move(setari.MessageDlg);
    if (!FNVConn->EroareSetari().isEmpty()) FMesajeCreare.Add(FNVConn->EroareSetari());
    for (const char* camp : {"Text6", "Text20"})
        uqBufferFerIntrePosturi->SetFieldType(QLatin1String(camp), ftWideString);
    CreeazaTabContorCitiri();

    const int intarziere = FNVConn->Setari.IntarzierePornire;
    // The wait needs both a positive number of seconds and a procedure; without the procedure the
    // start goes on at once.
    if (intarziere > 0 && setari.ProcIntarziereStart) setari.ProcIntarziereStart(intarziere);
    // Connect reports a failure as text and not as an exception. The constructor continues,
    // because the settings and paths below are needed without a database too.
    if (const QString eroare = FNVConn->Connect(); !eroare.isEmpty()) FMesajeCreare.Add(eroare);

    try {
        // LoadSettings reads the whole record before it assigns anything, so when reading fails
        // the members keep their defaults and the post number stays 0, not set.
        LoadSettings();
    } catch (const Exception& e) {
        FMesajeCreare.Add(e.Message());
    }
    FRootPath = GetRootPath();
    FFisierIni = FRootPath + u"NVTalvik_Client.ini"_s;
    if (!QDir().mkpath(CalePeDisc(FRootPath))) TNVLog::ScrieInLog(FRootPath + u": folderul nu se poate crea"_s);

    // The post number is the index, so one more entry than posts is needed: 40 posts give entries
    // 0 to 40. A negative maximum counts as 0, which leaves entry 0. DeschideDatele sizes the list
    // again, as it may first run on a later reconnect.
    FNrCitiriPost.resize(std::size_t(std::max(FNVConn->NrMaxPosturi(), 0)) + 1);
    // The object stays usable with ConfigClient() null; VerificaConectareaLaServer does the
    // remaining work once a connection succeeds.
    if (!FNVConn->Connected()) return;
    try {
        DeschideDatele();
    } catch (const Exception& e) {
        // The connection has to be closed here. Left open, VerificaConectareaLaServer would return
        // at its first line and the tables and configuration objects would never be made.
        MesajLaCreare(e.Message());
    }
}

// Defined here because the header only declares the types behind several unique_ptr members, and
// deleting them needs the full types.
TDataModuleTalvikClient::~TDataModuleTalvikClient() = default;

std::unique_ptr<TSqlQuery> TDataModuleTalvikClient::Interogare() const {
    return std::make_unique<TSqlQuery>(&FNVConn->ucDL());
}

void TDataModuleTalvikClient::MesajLaCreare(const QString& text) {
    FNVConn->SetConnected(false);
    FMesajeCreare.Add(text);
}

// Checks the databases before anything is read from them, then loads shared settings, opens the
// tables and builds the configuration objects. Any step may raise; the callers then close the
// connection.
void TDataModuleTalvikClient::DeschideDatele() {
    VerificaBazeleDeDate();
    FNrCitiriPost.resize(std::size_t(std::max(FNVConn->NrMaxPosturi(), 0)) + 1);
    LoadSettingsSetariNVTalvik();
    DeschideTabeleleLaStart();
    // Kept in local variables until all three objects exist. FConfigClient is also the sign that
    // this method has finished, so setting it early and failing afterwards would make the next
    // reconnect skip the rest. While these constructors run, ConfigClient() still returns null.
    auto configClient = std::make_unique<TConfigClientSrv>(*this);
    auto configGestMob = std::make_unique<TConfigGestMob>(*this);
    FTabeleAfisate = std::make_unique<TTabeleAfisate>(*this);
    FConfigClient = std::move(configClient);
    FConfigGestMob = std::move(configGestMob);
}

// A version table alone is what another product's database, or a creation that was cut short, looks like.
void TDataModuleTalvikClient::VerificaBazeleDeDate() {
    // Each database is judged by a pair of tables: the version table present and the main table
    // absent raises. A database without the version table passes this check.
    const TNVTalvikTableNames& nume = FNVConn->TblNames();
    if (FNVConn->TableExists_Talvik(nume.NV_Ver) && !FNVConn->TableExists_Talvik(nume.Posturi))
        throw EDoNotSendException(FormateazaMesaj(TS().rsBazaDateNVTalvikInvalida, {FNVConn->DatabaseTalvik()}));
    if (FNVConn->TableExists_DL(u"NV_Ver"_s) && !FNVConn->TableExists_DL(u"Clienti"_s))
        throw EDoNotSendException(FormateazaMesaj(TS().rsBazaDateNilvoInvalida, {FNVConn->Setari.Database}));
}

void TDataModuleTalvikClient::VerificaConectareaLaServer() {
    if (FNVConn->Connected()) return;
    FNVConn->SetConnected(true);
    // An error while opening tables makes the whole reconnect fail. Otherwise the connection would
    // stay open over closed tables, and the next call would see Connected() and do nothing.
    try {
        // Once DeschideDatele has succeeded, its objects survive a lost connection and only the
        // start tables are opened again; before that, everything is still to be done.
        if (FConfigClient)
            DeschideTabeleleLaStart();
        else
            DeschideDatele();
    } catch (...) {
        FNVConn->SetConnected(false); // the next code tries again
        throw;
    }
}

void TDataModuleTalvikClient::DeschideTabeleleLaStart() {
    const TNVTalvikTableNames& nume = FNVConn->TblNames();
    const QString tot = u"SELECT * FROM "_s;
    uqUser->Open(tot + nume.Utilizatori);
    // Only the text is set. LoginNV opens this list for each login and closes it again.
    uqUserNV->SetSQLText(tot + u"UsersList"_s);
    uqPosturi->Open(tot + nume.Posturi);
    uqCentrCicluriProd_Campuri->Open(tot + nume.CentrCicluriProd_Campuri);
    uqCentrComenzi_Campuri->Open(tot + nume.CentrComenzi_Campuri);
    uqIntrebariFormular->Open(tot + nume.IntrebariFormular);
    uqExportWndCode->SetSQLText(tot + nume.ExportWndCode);
    // Comes last and refreshes Post too, so after a reconnect the post's rights and settings are
    // those now in the database.
    CitesteSetariPost();
}

const TNVTrsStringsV2& TDataModuleTalvikClient::TS() const { return *FTrsEngV2->TS(); }

QString TDataModuleTalvikClient::Mesaj(const QString& text, const QStringList& valori) const {
    // Translation comes before the values are filled in: the engine looks up the text with its
    // "%s" still in place, which stays the same whatever the values are.
    return FormateazaMesaj(FTrsEngV2->TranslateText(text), valori);
}

void TDataModuleTalvikClient::SetLimba(const QString& langASCII) {
    FTrsEngV2->SetLangASCIIName(langASCII, FTrsEngV2->DatePath());
}

// The name leads to a file.
void TDataModuleTalvikClient::SetLimbaCunoscuta(const QString& langASCII) {
    // An empty language list lets no name through here, whereas LimbaDisponibila accepts any name
    // then. The engine receives an empty name in place of the unknown one.
    SetLimba(FLimbiUnicodeV2.contains(NumeLimbaNativ(langASCII)) ? langASCII : QString());
}

// ---- Workstation -------------------------------------------------------------------------------------------------------

void TDataModuleTalvikClient::LoadSettings() {
    // With the source from SetariStatieDeServer this empties station and location, so a session
    // has to set its own after loading, not before.
    const TSetariStatie setari = FSetariStatie->Citeste();
    FNrPost = setari.NrPost;
    MemoPosturiFinalFer = setari.MemoPosturiFinal;
    MemoPosturiFinalAcc = setari.MemoPosturiFinalAcc;
    FNumeStatie = setari.Statie;
    FLocatie = setari.Locatie;
}

void TDataModuleTalvikClient::SaveSettings() {
    FSetariStatie->Scrie({FNrPost, MemoPosturiFinalFer, MemoPosturiFinalAcc, FNumeStatie, FLocatie});
}

void TDataModuleTalvikClient::SetNumeStatie(const QString& v) {
    // Trimmed before it is cut, so leading blanks do not use up the 20 characters.
    FNumeStatie = TrimText(v).left(LungimeStatie).toString();
}
void TDataModuleTalvikClient::SetLocatie(const QString& v) { FLocatie = TrimText(v).left(LungimeStatie).toString(); }

void TDataModuleTalvikClient::CitesteSetariPost() {
    // Without a post number Post goes back to its initial values and no query runs; uqPost keeps
    // what it held.
    if (FNrPost <= 0) return Post.Initializare();
    uqPost->Open(u"SELECT * FROM %1 WHERE Cod=%2"_s.arg(FNVConn->TblNames().Posturi).arg(FNrPost));
    Post.Citeste(*uqPost);
}

TKSVersion TDataModuleTalvikClient::NVTalvikVersion(bool proaspat) {
    // A default version doubles as "not read yet". When the version table is empty the result
    // stays the default, so the next call asks the database again.
    if (proaspat || FNVTalvikVersion == TKSVersion()) {
        uqTemp->Open(u"SELECT Ver FROM "_s + FNVConn->TblNames().NV_Ver);
        FNVTalvikVersion = uqTemp->IsEmpty() ? TKSVersion() : VersiuneDinIntreg(uqTemp->Fields(0).AsInteger());
        uqTemp->Close();
    }
    return FNVTalvikVersion;
}

// Searches the rows that uqPosturi already holds, without a new query. The two column indexes are
// looked up once before the loop, rows with a null Cod are passed over, and the first match wins.
QString TDataModuleTalvikClient::NumePost(int numarPost) const {
    if (!uqPosturi->Active()) return {};
    const int cod = uqPosturi->FieldByName(u"Cod"_s).Index();
    const int nume = uqPosturi->FieldByName(u"Nume"_s).Index();
    for (TBookmark b : uqPosturi->VisibleRows())
        if (const TRowView rand = uqPosturi->Row(b); !rand.IsNull(cod) && rand.Whole(cod) == numarPost)
            return rand.AsString(nume);
    return {};
}

QString TDataModuleTalvikClient::GetRootPath() {
    const QString date = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    // Forward slashes and the closing separator matter, because callers append a file name
    // directly, as the constructor does for FFisierIni. Without a data location from Qt, the
    // program's own folder serves.
    return date.isEmpty() ? FolderProgram() : QDir::fromNativeSeparators(date) + u"/Corvano/NVTalvik_Client/"_s;
}

// ---- Logins ------------------------------------------------------------------------------------------------------------

TMesajLogin TDataModuleTalvikClient::LoginNV(const QString& user, const QString& parola) {
    // Closes the user list on every way out, also when Open or the login raises.
    struct TInchide {
        TSqlQuery& Uq;
        ~TInchide() { Uq.Close(); }
    } inchide{*uqUserNV};
    // Closed first so that Open fetches the list again and changes to users count at the next
    // login.
    uqUserNV->Close();
    uqUserNV->Open();
    return FNVConn->LoginNV(*uqUserNV, user, parola);
}

bool TDataModuleTalvikClient::LoginNVTalvik(const QString& codBare, bool swRefreshUserList) {
    if (!FNVConn->Connected())
        throw EDoNotSendException(u"Connection to SQL server faild: \r\n"_s + FMesajeCreare.Text());
    // Copies only the connection's part that says who is logged in. The login below overwrites it
    // before the rights for this post are known.
    const TUtilizatoriTalvik inainte = *FNVConn;
    if (!FNVConn->LoginNVTalvik(*uqUser, codBare, swRefreshUserList, DoiUtilizatoriSimultan)) return false;

    // An empty UtilizatoriPermisi admits everyone; otherwise the name has to stand on one of its
    // lines, unless it is Admin.
    const QString user = ValoareCampText(*uqUser, u"UserName"_s);
    // Admin marks nothing there, but sets the workstation.
    const bool permis = Post.UtilizatoriPermisi.isEmpty() || TextInRanduri(user, Post.UtilizatoriPermisi, true) ||
                        user.compare(u"Admin"_s, Qt::CaseInsensitive) == 0;
    // The cast to the base reference puts back the users alone and leaves the rest of the
    // connection untouched.
    if (!permis) static_cast<TUtilizatoriTalvik&>(*FNVConn) = inainte;
    // Logged before the raise, so that a refused login leaves a row too. The restore has already
    // happened by then, and UserName is left empty, so such a row belongs to those still logged
    // in.
    LogLocal({.CodBare = CodLoginFaraParola(*uqUser, codBare),
              .Actiune = u"Login"_s,
              .Msg = permis ? u"OK"_s : u"failed (no right)"_s,
              .Text = TextStatieLocatiePost()});
    if (!permis)
        throw EMesajUtilizator(FormateazaMesaj(TS().rsNuAvetiDreptulDeAFolosiAcestPost, {QString::number(FNrPost)}));
    if (FWndCodeReading == TWndCodeReading::wcrRead) ReadWndCode(); // the next user's codes are no window's code
    return true;
}

void TDataModuleTalvikClient::LogOffNVTalvik() {
    // Must come before the log-off, which removes the user whom the row names. When nobody is
    // logged in no row is written.
    if (!FNVConn->UserNameTalvik.isEmpty())
        LogLocal({.CodBare = u"LOGOUT"_s, .Actiune = u"Logout"_s, .Msg = u"OK"_s, .Text = TextStatieLocatiePost()});
    // Drops the found element, so that the next user's commands cannot act on what this one
    // scanned.
    ReseteazaCodBareGasit();
    FNVConn->LogOffNVTalvik();
}

QString TDataModuleTalvikClient::lblNumeUser() const {
    const TUtilizatoriTalvik& u = *FNVConn;
    const auto amandoi = [&u](const QString& primul, const QString& alDoilea) {
        // Tests the second user's login name for both lists, so login names and full names have
        // the same number of entries: "u1, u2 (N1, N2)", or "u1 (N1)" for a single user.
        return u.UserNameTalvikSecundar.isEmpty() ? primul : primul + u", "_s + alDoilea;
    };
    // One call fills all three places, so a name that itself contains "%2" is shown as it is.
    return u"%1: %2 (%3)"_s.arg(TS().rsUtilizator, amandoi(u.UserNameTalvik, u.UserNameTalvikSecundar),
                                amandoi(u.UserNameTalvik_Nume, u.UserNameTalvikSecundar_Nume));
}

QString TDataModuleTalvikClient::lblPost() const {
    if (FNrPost <= 0) return TS().rsSetatiNumarulPostului;
    return u"%1 %2: %3"_s.arg(FTrsEngV2->TranslateText(u"Post"_s)).arg(FNrPost).arg(NumePost(FNrPost));
}

bool TDataModuleTalvikClient::UtilizatorFaraInregistrare() const {
    return FNVConn->UserNameTalvikEsteAdmin() || FNVConn->UserNameTalvik.compare(u"INFO"_s, Qt::CaseInsensitive) == 0;
}

// ---- Table names of a date ---------------------------------------------------------------------------------------------

// One code needs the time in several places; it is asked once for them.
TDateTime TDataModuleTalvikClient::DataDePeServer() {
    constexpr int Valabil = 1000; // ms
    // The timer is invalid until the first call. It restarts only after the server has answered,
    // so a failed query leaves the old age and the next call asks again. Within the second the
    // stored time is returned unchanged, not advanced.
    if (!FVarstaOreiServerului.isValid() || FVarstaOreiServerului.hasExpired(Valabil)) {
        FOraServerului = FNVConn->DataDePeServer();
        FVarstaOreiServerului.start();
    }
    return FOraServerului;
}

QString TDataModuleTalvikClient::NumeTabelFerestre(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().ferestre, data);
}
QString TDataModuleTalvikClient::NumeTabelRame(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().rame, data);
}
QString TDataModuleTalvikClient::NumeTabelProfileUnice(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().profileunice, data);
}
QString TDataModuleTalvikClient::NumeTabelAccesorii(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().accesorii, data);
}
QString TDataModuleTalvikClient::NumeTabelTermopane(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().termopane, data);
}
QString TDataModuleTalvikClient::NumeTabelProfile(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().profile, data);
}
QString TDataModuleTalvikClient::NumeTabelConsumElement(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().consumelement, data);
}
QString TDataModuleTalvikClient::NumeTabelLog(TDateTime data) const {
    return NumeTabelAn(FNVConn->TblNames().log, data);
}
// The tables ending in 2 are kept per week, so two dates of one year can lead to different tables
// here while NumeTabelFerestre gives the same one.
QString TDataModuleTalvikClient::NumeTabelFerestre2(TDateTime data) const {
    return NumeTabelSaptamana(FNVConn->TblNames().ferestre2, data);
}
QString TDataModuleTalvikClient::NumeTabelAccesorii2(TDateTime data) const {
    return NumeTabelSaptamana(FNVConn->TblNames().accesorii2, data);
}
QString TDataModuleTalvikClient::CreazaNumeTabelX_Saptamana(const QString& nume, TDateTime data) {
    return NumeTabelSaptamana(nume, data);
}

// The design database's names are fixed and not taken from TblNames(), so these methods are static
// and need no connection.
QString TDataModuleTalvikClient::NumeTabelOferte(TDateTime data) { return NumeTabelAn(u"Oferte"_s, data); }
QString TDataModuleTalvikClient::NumeTabelOferte2(TDateTime data) { return NumeTabelAn(u"Oferte2"_s, data); }
QString TDataModuleTalvikClient::NumeTabelOptimizari(TDateTime data) {
    // One table a month: March adds "_03" to the year's name and November "_11".
    return u"%1_%2"_s.arg(NumeTabelAn(u"Optimizari"_s, data)).arg(data.Month(), 2, 10, QChar(u'0'));
}
// Two digits at least: 7 gives StocProfile07 and 12 gives StocProfile12; a larger number is not
// cut.
QString TDataModuleTalvikClient::NumeTabelStocProfile(int nr) { return u"StocProfile%1"_s.arg(nr, 2, 10, QChar(u'0')); }

QString TDataModuleTalvikClient::NumeTabelDinTip(TTipCitiri tip, TDateTime data) const {
    // No default branch, so a compiler can warn when TTipCitiri gets a new value that is not
    // handled here. The names are those of the year tables, never of the week tables.
    switch (tip) {
    case TTipCitiri::Ferestre: return NumeTabelFerestre(data);
    case TTipCitiri::Rame: return NumeTabelRame(data);
    case TTipCitiri::ProfileUnice: return NumeTabelProfileUnice(data);
    case TTipCitiri::Termopane: return NumeTabelTermopane(data);
    case TTipCitiri::Accesorii: return NumeTabelAccesorii(data);
    case TTipCitiri::Fara: break;
    }
    return {};
}

QString TDataModuleTalvikClient::NumeTabelDinRand(const QString& nume) const {
    // The name becomes part of the SQL text, where a parameter cannot stand for a table, so the
    // whole of it must fit. Abc_2024 and Abc_2024_07 pass; Abc_24, Abc_2024_7 and x.Abc_2024 do
    // not. \z is used because $ would also accept a line break at the end.
    static const QRegularExpression forma(u"\\A[A-Za-z0-9]+_[0-9]{4}(_[0-9]{2})?\\z"_s);
    // Only the form is checked, not whether the table exists. Callers have to handle the empty
    // result before they build a query with it.
    return forma.match(nume).hasMatch() ? FNVConn->SQL_DB_Talvik() + nume : QString();
}
