// The local database module's datasets, its two connections and what happens when one is lost, and the cached list of tables.
#include "design/localdb/DateLoc.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/files/DPAPI.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/system/Porturi.h"
#include "KSComponents/system/Sistem.h"
#include "containers/FisierPartajat.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/schema/Pornire.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/settings/MemIniFile.h"
#include "platform/settings/ProtectieDate.h"

#include <QDir>
#include <QThread>

namespace {

// These names are also the provider names given to the connection, so their spelling matters.
const QString SQLite = u"SQLite"_s, SQLServer = u"SQL Server"_s, MySQL = u"MySQL"_s, PostgreSQL = u"PostgreSQL"_s;
const QString SchemaPostgreSQL = u"nilvo"_s;
constexpr int PauzaReconectareMs = 3000;
// TDateTime counts in days, so 600 seconds are 600 / 86400, about 0.0069.
constexpr double PauzaListaTabele = 600.0 / 86400; // days between two looks at the server's date

// The comparison is exact: "SQLServer" is accepted as a second spelling, but "mysql", an empty
// text or any other word means the local SQLite file.
QString TipServer(const QString& scris) {
    if (scris == u"SQLServer"_s) return SQLServer;
    return scris == SQLServer || scris == MySQL || scris == PostgreSQL ? scris : SQLite;
}

QString ValoareOptiune(bool da) { return da ? u"True"_s : u"False"_s; }

} // namespace

// Prepares the datasets and the rules of both connections; nothing is connected yet. A successful
// connect sets the flag of its connection, and the handler for a lost connection spends that flag
// on one immediate retry.
TDateLoc::TDateLoc() {
    PregatesteSeturileDeDate();
    // The list of ports is read at the moment of connecting, so both connections use the one that
    // DeschideConexiunea stored last.
    for (TSqlConnection* con : {&ucDL, &ucDLUpdateOpti})
        con->BeforeConnect = [this, con] { BatePorturi(con->Server(), FPortKnockingList); };
    ucDL.AfterConnect = [this] { FConnectionOK = true; };
    ucDLUpdateOpti.AfterConnect = [this] { FConnectionUpdateOptiOK = true; };
    ucDL.OnConnectionLost = [this](const ESqlError&) { return ucDLConnectionLost(); };
    ucDLUpdateOpti.OnConnectionLost = [this](const ESqlError&) { return ucDLUpdateOptiConnectionLost(); };
}

TDateLoc::~TDateLoc() {
    ucDL.OnConnectionLost = {}; // nobody waits for a server at this point
    try {
        // An exception that left a destructor would end the program, so a failed save is only
        // logged. The settings may never have been created.
        if (FSetariDateLoc) FSetariDateLoc->SalveazaSetari();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

// ---- Datasets --------------------------------------------------------------------------------------------------------

void TDateLoc::PregatesteSeturileDeDate() {
    const QString cod = u"Cod"_s, nrUnic = u"NrUnic"_s, codUnic = u"CodUnic"_s, utilizator = u"UserName"_s,
                  client = u"IDUnicClient"_s, oferta = u"IDUnicOferta"_s, bara = u"ID;Cod;SufixCod;Culoare;Lung"_s;
    // A set without a table here gets its SQL elsewhere. Adding a set to this list also makes
    // CloseAll close it.
    const struct {
        TSqlDataSet* Set;
        QString Chei{};
        QString Tabel{}; // whose rows it shows, all of them
    } seturi[] = {
        {&uq},
        {&UniQuery1},
        {&UniQuery1FR},
        {&UniQuery2FR},
        {&UniQuery3FR},
        {&uqActiuni},
        {&uqTabelSursaOferta},
        {&uqSetariDateLoc, u"Categorie;Denumire"_s, u"SetariDateLoc"_s},
        {&uqUsers, utilizator, u"UsersList"_s},
        {&uqUserSettings, utilizator},
        {&uqClienti2, client},
        {&uqClienti2_2, client},
        {&uqLogo, nrUnic, u"Logo"_s},
        {&uqLogo2, nrUnic},
        {&uqIntInc, nrUnic, u"IntInc"_s},
        {&uqDealer, u"NrCheie"_s, u"Dealer"_s},
        {&uqDepozitZonal, cod, u"DepozitZonal"_s},
        {&uqCentruProductie, cod, u"CentruProductie"_s},
        {&uqFurnizorTermopan, cod, u"FurnizorTermopan"_s},
        {&uqListaDiverse1, cod, u"ListaDiverse1"_s},
        {&uqLabelType, cod, u"LabelType"_s},
        {&uqTipuriFerestre, cod, u"TipuriFerestre"_s},
        {&utVariabile, cod, u"Variabile"_s},
        {&utSchimbCodGestiune, u"CodVechi"_s, u"SchimbCodGestiune"_s},
        {&utCoduriExProfile, {}, u"CoduriExProfile"_s},
        {&utVerDateLoc, {}, u"NV_Ver"_s},
        {&utCampuriSupOfCom, u"Nume"_s, u"CampuriSupOfCom"_s},
        {&uqOferteB, oferta},
        {&uqListaOferte, oferta},
        {&uqComenzi2, codUnic},
        {&uqComenziEx2, codUnic},
        {&uqComenziB, codUnic},
        {&utStocProfile, bara, NumeTabelStocProfile(1)},
        {&utStocProfileResturi, bara},
        {&utStoc, u"Cod;CodCuloare"_s, u"Stoc"_s},
        {&uqMiscari, u"ID"_s},
        {&utGrupeSertarRest, u"Grupa"_s, u"GrupeSertarRest"_s},
        {&uqOptimizari, u"NrOpti"_s},
        {&uqSetariOptiProfile, u"Cod;Culoare"_s, NumeTabelSetariOptiProfile(1)},
        {&utSetariCNCDeb, u"DenumireDoc"_s, u"SetariMasini"_s},
    };
    // The two sets in memory have neither keys nor a table, but must be closed with the others.
    FSeturiDeDate = {&vtListaOferte, &cdsTemp};
    for (const auto& [set, chei, tabel] : seturi) {
        FSeturiDeDate.push_back(set);
        set->SetKeyFields(chei);
        if (tabel.isEmpty()) continue;
        // The cast below is unchecked: a set listed with a table has to be a TSqlTable or a
        // TSqlQuery.
        if (auto* componenta = dynamic_cast<TSqlTable*>(set))
            componenta->SetTableName(tabel);
        else
            static_cast<TSqlQuery*>(set)->SetSQLText(u"SELECT * FROM "_s + tabel);
    }
    FsNumeTabelSetariOptiProfile = NumeTabelSetariOptiProfile(1);
    uqLogo2.SetSQLText(u"SELECT NrUnic, Denumire, LogoXmm, LogoYmm, Subsol, Subsol2, ID FROM Logo"_s);
    // A statement that is valid on all four servers and gives one row, until a report sets its own
    // text.
    for (TSqlQuery* aRaportului : {&UniQuery1FR, &UniQuery2FR, &UniQuery3FR}) aRaportului->SetSQLText(u"SELECT 1"_s);

    // Changes stay in the dataset until they are applied, instead of going to the server at each
    // post.
    utCampuriSupOfCom.SetCachedUpdates(true);
    uqDealer.SetDefaultValues(true);
    uqDealer.BeforePost = uqDealerBeforePost;
    utStoc.BeforePost = utStocBeforePost;
    utStocProfile.BeforePost = utStocProfileResturi.BeforePost = utStocProfileBeforePost;
    // This handler needs the object, so it is wrapped in a lambda; the others are assigned
    // directly.
    uqSetariOptiProfile.BeforePost = [this](TDataSet& ds) { uqSetariOptiProfileBeforePost(ds); };
    utSetariCNCDeb.AfterInsert = utSetariCNCDebAfterInsert;

    // The names by which reports find the sets. Each is published under its name and under the
    // name with "DS" added, such as "Oferte" and "OferteDS", so renaming one breaks the reports
    // that use it.
    const std::pair<QString, TDataSet*> publicate[] = {
        {u"ListaOferte"_s, &vtListaOferte}, {u"TabelSursaOferta"_s, &uqTabelSursaOferta},
        {u"Oferte"_s, &uqOferteB},          {u"Comenzi"_s, &uqComenziB},
        {u"ComenziEx"_s, &uqComenziEx2},    {u"Clienti"_s, &uqClienti2},
        {u"Clienti2"_s, &uqClienti2_2},     {u"StocProfile"_s, &utStocProfile},
        {u"UniQuery1FR"_s, &UniQuery1FR},   {u"UniQuery2FR"_s, &UniQuery2FR},
        {u"UniQuery3FR"_s, &UniQuery3FR}};
    for (const auto& [nume, set] : publicate)
        FLegaturiRaport.push_back({nume + u"DS"_s, nume, set, set == &utStocProfile});
}

void TDateLoc::CloseAll() {
    for (TDataSet* set : FSeturiDeDate) {
        // The engine deals with an unfinished edit before the set is closed. The sets in memory,
        // and all sets while no engine is attached, are simply closed.
        if (FNVEng && dynamic_cast<TSqlDataSet*>(set)) FNVEng->ExecutaPostOK(*set, false);
        set->Close();
    }
}

void TDateLoc::EmptyFileNameToAll() {
    for (TClientDataSet* tabel : {&vtListaOferte, &cdsTemp}) tabel->SetFileName({});
}

// uq is shared by many callers, so a filter, an index or keys left by one would change the rows
// that the next one sees. It is closed first, and the rest is changed on a closed set.
void TDateLoc::Reset_uq() {
    uq.Close();
    uq.SetFiltered(false);
    uq.SetFilter({});
    uq.SetIndexFieldNames({});
    uq.SetKeyFields({});
}

// Returns the shared query itself, not a new one: rows that an earlier caller still reads from it
// are gone after this call.
TSqlQuery& TDateLoc::uq_Resetat() {
    Reset_uq();
    return uq;
}

// ---- Connecting ------------------------------------------------------------------------------------------------------

void TDateLoc::Conecteaza(TNVEngine& engine, bool swObligatoriuSQLMonitor, bool AStartCuConectareLaSQLite) {
    // The borrowed pointers are set first, because everything below, including the messages and
    // the handler for a lost connection, goes through them.
    FNVEng = &engine;
    FRS = engine.RS();
    FVarNV = engine.VarNV();
    ucDL.Disconnect();
    // The local clock has to do here, as there is no server to ask yet.
    NumesteTabeleleDatate(TDateTime::Now());
    if (swObligatoriuSQLMonitor && !TestHeadless()) {
        FSQLMonitor = std::make_unique<TSqlMonitor>(u"Monitor_DateLoc"_s);
        FSQLMonitor->SetActive(true);
    }

    // Empty connection data have an empty server type, which TipServer reads as SQLite.
    DeschideConexiunea(AStartCuConectareLaSQLite ? TDateConexiuneServerSQL() : CitesteDateleConexiunii());
    TPornireDateLoc pornire(*this);
    // Only a server has something to fall back on. When the local file itself cannot be opened,
    // the connection stays closed and the engine is told to close below.
    if (!ucDL.Connected() && ucDL.Kind() != svSQLite) TreciPeFisierulLocal();
    // A refused version is treated like a server that cannot be reached: disconnect, then take the
    // local file, unless that was the one refused.
    if (ucDL.Connected() && !pornire.VersiuneaEsteAcceptata()) {
        ucDL.Disconnect();
        if (ucDL.Kind() != svSQLite) TreciPeFisierulLocal();
    }
    // A database of another kind has no fallback. The message names it, and the closed connection
    // leads to the exit below.
    if (ucDL.Connected() && !pornire.EsteBazaDeProiectare()) {
        ucDL.Disconnect();
        engine.ShowMessage(FormateazaMesaj(FRS->rsBazaDateNilvoInvalida, {FDatabase}));
    }
    // Each failure above ends with a closed connection, so this one test covers them all, and
    // Ruleaza only ever gets an open one.
    if (!ucDL.Connected()) return engine.SetSwNVEngineSeInchideFortat(true);
    pornire.Ruleaza();
}

TDateConexiuneServerSQL TDateLoc::CitesteDateleConexiunii() const {
    // Data set by the program itself take precedence, and then neither the INI nor the password
    // file is read.
    if (DateConexiuneServerSQL.FolosesteAcesteDateDeConexiune) return DateConexiuneServerSQL;
    const auto ini = DeschideIniCuReincercare(FVarNV->sRootPath + u"Local.INI"_s);
    const QString generala = u"ConectareDateLocale"_s;
    // The switch is read from the general section, since the container's own section is not known
    // before it. Without a container cache it counts as off.
    const bool perContainer = FVarNV->FccDateCache && ini->ReadBool(generala, u"PerContainer"_s, false);
    const QString container = perContainer ? FVarNV->FccDateCache->NumeContainer() : QString();
    // For a container named "A1" the section is "ConectareDateLocaleA1" and the password file
    // "LocalA1.psw"; without one they are "ConectareDateLocale" and "Local.psw".
    const QString sectiune = generala + container;
    // Missing entries get defaults: no server type, which means SQLite, a database named "nilvo"
    // and no SSL.
    return {
        .ServerType = ini->ReadString(sectiune, u"ServerType"_s, {}),
        .DataBase = ini->ReadString(sectiune, u"DataBase"_s, u"nilvo"_s),
        .HostName = ini->ReadString(sectiune, u"HostName"_s, {}),
        .UserName = ini->ReadString(sectiune, u"UserName"_s, {}),
        .PortNum = ini->ReadString(sectiune, u"PortNum"_s, {}),
        .Password = ParolaServer(FVarNV->sRootPath, container),
        .SSL = ini->ReadBool(sectiune, u"SSL"_s, false),
        .SSLMode = ini->ReadString(sectiune, u"SSLMode"_s, u"smRequire"_s),
        .SSLCACert = ini->ReadString(sectiune, u"SSLCACert"_s, {}),
        .SSLTrustServerCert = ini->ReadBool(sectiune, u"SSLTrustServerCert"_s, false),
    };
}

QString TDateLoc::ParolaServer(const QString& ARootPath, const QString& AContainer) {
    const QString fisier = CalePeDisc(ARootPath + u"Local"_s + AContainer + u".psw"_s);
    // A missing or an empty file means an empty password, not an error.
    if (StareFisier(fisier).Marime <= 0) return {};
    try {
        // Only an installation that has files of the older form needs their pass phrase.
        const QByteArray continut = CitesteFisierPartajat(fisier).Continut;
        // The mark in the content, not the file's name, tells which of the two forms it has.
        if (AreMarcajProtectie(continut)) return TDPAPI::DecryptString(continut);
        return TDPAPI::DecryptStringFromFileCompat(fisier, FrazaInstalare(u"ParolaDateLocale"_s));
    } catch (const Exception& e) { // the server will tell that the password is wrong
        TNVLog::ScrieInLog(fisier + u": "_s + e.Message());
        return {};
    }
}

// A failure is shown; the caller looks at the connection.
void TDateLoc::DeschideConexiunea(const TDateConexiuneServerSQL& date) {
    const QString tip = TipServer(date.ServerType);
    FVarNV->sDateLocalePeServerX = tip;
    // For SQLite this is a path, for a server the name of the database; SeteazaDialectul builds
    // the table prefix from it.
    FDatabase = tip == SQLite ? FVarNV->sDateLocalePath + u"nilvo.sqlite"_s : date.DataBase;
    // The port text of a server gives both the port to connect to and the ports to knock on first;
    // a local file has neither.
    const TPorturi porturi = tip == SQLite ? TPorturi() : ParseazaPorturi(date.PortNum);
    FPortKnockingList = porturi.DeBatut;

    // The second connection copies its settings from ucDL only when it is closed, so left open it
    // would go on using the old database.
    ucDLUpdateOpti.Disconnect();
    // The provider comes first, since the kind of server, on which the dialect and the session
    // depend, follows from it.
    ucDL.SetProviderName(tip);
    ucDL.SetServer(date.HostName);
    ucDL.SetPort(porturi.Port);
    ucDL.SetDatabase(tip == SQLite ? CalePeDisc(FDatabase) : FDatabase);
    ucDL.SetUserName(date.UserName);
    ucDL.SetPassword(date.Password);
    SeteazaDialectul(date);
    // The cached names belong to the previous database.
    TableExistsReset();

    RaporteazaProgres(u"Se conectează la server... "_s + tip);
    try {
        // SQLite creates a missing file but not a missing folder.
        if (tip == SQLite) QDir().mkpath(CalePeDisc(FVarNV->sDateLocalePath));
        ucDL.Connect();
    } catch (const Exception& e) {
        return FNVEng->ShowMessage(e.Message());
    }
    // Reached only with an open connection, because the session is prepared by running statements
    // on it.
    PregatesteSesiunea();
}

// Sets the SQL for the current time and the prefix of table names. The prefix ends in a dot, so
// that it can be put straight before a name: for a database "nilvo" it is "nilvo.dbo." on SQL
// Server and "nilvo." on MySQL, while on PostgreSQL it is the schema and on SQLite empty. It needs
// the provider, the port and FDatabase to be set already, and must run before Connect, which uses
// the options.
void TDateLoc::SeteazaDialectul(const TDateConexiuneServerSQL& date) {
    const QString aplicatie =
        u"Nilvo %1, %2, %3"_s.arg(VersiuneCompletaText(), NumeCalculator(), NumeUtilizatorWindows());
    ucDL.SetSpecificOption(u"ApplicationName"_s, aplicatie);
    switch (ucDL.Kind()) {
    case svSQLServer:
        FSQL_NOW = u"GETDATE()"_s;
        FSQL_DB = FDatabase + u".dbo."_s;
        ucDL.SetSpecificOption(u"LockTimeout"_s, u"10000"_s);
        // Without SSL neither option is set, which leaves the driver's defaults in force.
        if (date.SSL) {
            ucDL.SetSpecificOption(u"Encrypt"_s, ValoareOptiune(true));
            ucDL.SetSpecificOption(u"TrustServerCertificate"_s, ValoareOptiune(date.SSLTrustServerCert));
        }
        break;
    case svMySQL:
        FSQL_NOW = u"NOW()"_s;
        FSQL_DB = FDatabase + u'.';
        if (date.SSL) ConfigureazaSSLHandler(date.SSLCACert, date.SSLTrustServerCert);
        break;
    case svPostgreSQL:
        FSQL_NOW = u"NOW()"_s;
        FSQL_DB = SchemaPostgreSQL + u'.';
        // Port 0 means that none was given; 5432 is the standard port of PostgreSQL.
        if (ucDL.Port() == 0) ucDL.SetPort(5432);
        ucDL.SetSpecificOption(u"Schema"_s, SchemaPostgreSQL);
        if (date.SSL) {
            // The mode from the INI is used only here; the other servers have no such option in
            // this code.
            ucDL.SetSpecificOption(u"SSLMode"_s, date.SSLMode);
            ConfigureazaSSLHandler(date.SSLCACert, date.SSLTrustServerCert);
        }
        break;
    case svSQLite:
        FSQL_NOW = u"DATETIME()"_s;
        FSQL_DB.clear();
        break;
    }
}

void TDateLoc::ConfigureazaSSLHandler(const QString& ACAFilePath, bool ATrustServerCert) {
    ucDL.SetSpecificOption(u"SSL"_s, ValoareOptiune(true));
    // An empty path stays empty instead of being converted into a path on the disk.
    ucDL.SetSpecificOption(u"SSLCACert"_s, ACAFilePath.isEmpty() ? QString() : CalePeDisc(ACAFilePath));
    ucDL.SetSpecificOption(u"SSLTrustServerCert"_s, ValoareOptiune(ATrustServerCert));
}

void TDateLoc::PregatesteSesiunea() {
    if (ucDL.Kind() == svSQLite) {
        // The page size has an effect only on a database that is still empty. With the timeout, a
        // statement that meets a lock waits up to 1000 ms before it fails.
        for (const QString& pragma : {u"page_size=4096"_s, u"busy_timeout=1000"_s, u"locking_mode=NORMAL"_s})
            ucDL.Execute(u"PRAGMA "_s + pragma);
    }
    // The setting is itself stored in the database, so it can be read only after connecting, and
    // the connection is changed afterwards.
    if (ucDL.Kind() == svSQLServer && SaMarcatReadUnCommited()) ucDL.SetReadUncommitted(true);
    if (ucDL.Kind() != svPostgreSQL || SchemaExistaSQL(ucDL, {}, SchemaPostgreSQL)) return;
    try {
        ucDL.Execute(u"CREATE SCHEMA IF NOT EXISTS "_s + SchemaPostgreSQL);
    } catch (const ESqlError&) { // which it raises, too, when two programs do this at once
        // If the schema is there now, the other program has made it and the error does not matter;
        // otherwise it was a real failure, such as a missing right.
        if (!SchemaExistaSQL(ucDL, {}, SchemaPostgreSQL)) throw;
    }
}

void TDateLoc::TreciPeFisierulLocal() {
    FNVEng->ShowMessage(FRS->rsProgramulVaPorniCuDateleLocaleLocal);
    // Empty data select SQLite. A failure is shown there, and the caller has to look at the
    // connection again.
    DeschideConexiunea({});
}

// The second connection is opened only when it is needed, with the settings that ucDL has at that
// moment; calling this again while it is open does nothing.
void TDateLoc::ucDLUpdateOpti_Connect() {
    if (ucDLUpdateOpti.Connected()) return;
    ucDLUpdateOpti.AssignSettings(ucDL);
    ucDLUpdateOpti.Connect();
}

// Every connect earns one retry at once. After it a service goes on trying until it is stopped; a user is asked.
TRetryMode TDateLoc::ucDLConnectionLost() {
    // Without an engine there is nobody to ask, and while the program closes a retry would only
    // hold it up; the error goes to the caller.
    if (!FNVEng || FNVEng->GetServiceTerminatedOrFalse() || FNVEng->swNVEngineSeInchide()) return rmRaise;
    // The flag is read and cleared in one step. If the retry connects, AfterConnect sets it again,
    // so the next loss also gets a free retry; if it does not, the following call goes on below.
    if (std::exchange(FConnectionOK, false)) return rmReconnectExecute;
    if (!FNVEng->LogShowMessage()) return IntreabaDeReconectare();
    // The pause keeps a service from calling a server that is down without a break; it blocks the
    // current thread for three seconds.
    QThread::msleep(PauzaReconectareMs);
    return rmReconnectExecute;
}

// Unlike the main connection, this one has no endless retry: after the free one the user decides.
TRetryMode TDateLoc::ucDLUpdateOptiConnectionLost() {
    if (std::exchange(FConnectionUpdateOptiOK, false)) return rmReconnectExecute;
    return FNVEng ? IntreabaDeReconectare() : rmRaise;
}

TRetryMode TDateLoc::IntreabaDeReconectare() {
    const QString intrebare = FRS->rsEroareDeComunicatieServer + u"\r\n"_s + FRS->rsSeVaIncercaReconectarea;
    // OK tries again, Cancel hands the error to the statement that met it.
    return FNVEng->MessageDlg(intrebare, mtError, {mbOK, mbCancel}) ? rmReconnectExecute : rmRaise;
}

// ---- What the server tells -------------------------------------------------------------------------------------------

bool TDateLoc::SaMarcatReadUnCommited() {
    // A new database does not have the table yet, so its existence is checked before the setting
    // is read. The value is compared exactly, capitals included.
    return TableExists(u"SetariDateLoc"_s) &&
           CitesteDirectDin_SetariDateLoc(u"SQL"_s, u"IsolationLevel"_s, u"ValStr"_s).toString() ==
               u"ReadUnCommitted"_s;
}

TDateTime TDateLoc::DataDePeServer() {
    // A local file has no server, so this computer's clock is the only one.
    if (ucDL.Kind() == svSQLite) return TDateTime::Now();
    // A query of its own, so that asking for the time does not disturb the rows of a shared one.
    TSqlQuery ceas(&ucDL);
    ceas.Open(u"SELECT %1 AS D"_s.arg(FSQL_NOW));
    const TField& acum = ceas.Fields(0);
    // Some servers or drivers give the time as text, which is then converted.
    return IsDateType(acum.DataType()) ? acum.AsDateTime()
                                       : TDateTime::FromVariant(DataOraSQLInVariant(acum.AsString()));
}

// Tells how the current connection is encrypted: a protocol version, a general name where the
// server gives no version, or "necriptat". An empty text means that there is nothing to tell: no
// connection, a local file, no row, or a query that failed.
QString TDateLoc::StareCriptareConexiune() {
    if (!ucDL.Connected() || ucDL.Kind() == svSQLite) return {};
    const QString necriptat = u"necriptat"_s;
    TSqlQuery stare(&ucDL);
    try {
        stare.Open(ucDL.Kind() == svPostgreSQL ? u"SELECT ssl, version FROM pg_stat_ssl WHERE pid = pg_backend_pid()"_s
                   : ucDL.Kind() == svMySQL
                       ? u"SHOW SESSION STATUS LIKE 'Ssl_version'"_s
                       : u"SELECT encrypt_option FROM sys.dm_exec_connections WHERE session_id = @@SPID"_s);
    } catch (const EDatabaseError& e) {
        // The account may lack the right to read these views, which is no reason to disturb the
        // user.
        TNVLog::ScrieInLog(e.Message());
        return {};
    }
    if (stare.IsEmpty()) return {};
    // SQL Server's column says only TRUE or FALSE, so no version can be shown.
    if (ucDL.Kind() == svSQLServer)
        return stare.Fields(0).AsString().trimmed().compare(u"TRUE"_s, Qt::CaseInsensitive) == 0 ? u"TLS"_s : necriptat;
    // For MySQL the second column is the value of the status variable, empty when the connection
    // is not encrypted; for PostgreSQL it is the protocol version.
    const QString versiune = stare.Fields(1).AsString().trimmed();
    if (ucDL.Kind() == svMySQL) return versiune.isEmpty() ? necriptat : versiune;
    if (!stare.Fields(0).AsBoolean()) return necriptat;
    return versiune.isEmpty() ? u"SSL"_s : versiune;
}

// Answers from a cached list of names, since this is asked often and reading the list is slow. The
// caller can demand a fresh list; an empty name never exists.
bool TDateLoc::TableExists(const QString& TableName, bool swListaProaspata) {
    if (TableName.isEmpty()) return false;
    bool reciteste = swListaProaspata;
    const TDateTime acum = TDateTime::Now();
    // The server's date is asked for only when the list is empty or ten minutes have passed. A
    // caller who wants a fresh list gets one anyway, so the date is not needed.
    if (FListaTabele.isEmpty() || (!swListaProaspata && acum > FNextLocalTimeRefreshTblNames)) {
        // Other programs make the tables of a new day, and all through the first day those of a new month.
        FNextLocalTimeRefreshTblNames = acum + PauzaListaTabele;
        const TDateTime azi = DataDePeServer();
        // A list read on the 14th is read again on the 15th. On the 1st it is read again at each
        // of these looks, about every ten minutes.
        if (FListaTabele.isEmpty() || azi.Date() > FLastRefreshTblNames.Date() || azi.Day() == 1) {
            FLastRefreshTblNames = azi;
            reciteste = true;
        }
    }
    // Names are compared in lower case, because servers differ in the capitals they return. When
    // the cached list lacks a name that contains the current year, such as "_2025" in 2025, the
    // list is read once more; after a fresh reading the answer is final.
    const auto exista = [&](bool listaNoua) {
        if (listaNoua) {
            FListaTabele.clear();
            for (const QString& nume : NumeleTabelelor(ucDL)) FListaTabele.insert(nume.toLower());
        }
        return FListaTabele.contains(TableName.toLower());
    };
    // Another program may have made a missing table of this year a moment ago.
    return exista(reciteste) || (!reciteste && TableName.contains(FormatDateTime(u"_yyyy"_s, acum)) && exista(true));
}

// The empty list makes the next TableExists read the names again.
void TDateLoc::TableExistsReset() { FListaTabele.clear(); }

// One reconnect and a second attempt, unless that would drop a transaction or the rules for a lost connection have given up.
QStringList TDateLoc::NumeleTabelelor(TSqlConnection& con) {
    // Noted before the attempt, because a failure may already have ended the transaction.
    const bool inTranzactie = con.InTransaction();
    try {
        return con.GetTableNames();
    } catch (const ESqlError& e) {
        if (inTranzactie || e.Kind() == skConnectionLost) throw;
        con.Disconnect();
        con.Connect();
        return con.GetTableNames();
    }
}

// ---- Dialect ---------------------------------------------------------------------------------------------------------

QString TDateLoc::SQL_LENGTH(const QString& expresie) const {
    // NULL counts as 0, so the result can be compared with a number without a separate test for
    // NULL.
    return (ucDL.Kind() == svSQLServer ? u"COALESCE(DATALENGTH(%1),0)"_s : u"COALESCE(LENGTH(%1),0)"_s).arg(expresie);
}

void TDateLoc::SetParamIDUnicOferta(TSqlParam& AParam, const QString& AIDUnicOferta) const {
    // SQL Server gets the ID as ANSI text. A wide parameter compared with an ANSI column would
    // make it convert the column, which can cost the use of an index.
    ucDL.Kind() == svSQLServer ? AParam.SetAsString(AIDUnicOferta) : AParam.SetAsWideString(AIDUnicOferta);
}

// For statements run with many rows of parameters. The number of rows must be set before this
// call, as only the existing ones are filled; the type is set before the values.
void TDateLoc::SetParamIDUnicOfertaInToateRandurile(TSqlParam& AParam, const QString& AIDUnicOferta) const {
    AParam.SetDataType(ucDL.Kind() == svSQLServer ? ftString : ftWideString);
    for (int i = 0; i < AParam.ValueCount(); ++i) AParam.SetValueAt(i, AIDUnicOferta);
}

// The same rule for values that are handed to a query as a QVariant instead of through a
// TSqlParam.
QVariant TDateLoc::ValoareParamIDUnicOferta(const QString& AIDUnicOferta) const {
    return ucDL.Kind() == svSQLServer ? ANSIInText(TextInANSI(AIDUnicOferta)) : AIDUnicOferta;
}
