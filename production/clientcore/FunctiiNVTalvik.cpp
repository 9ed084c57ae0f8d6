// Connects to the database server, finds the production tables on it, and knows who is logged in.
#include "production/clientcore/FunctiiNVTalvik.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/FunctiiSQL.h"
#include "KSComponents/system/Porturi.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ParoleUtilizatori.h"

#include <QThread>

namespace {
// Holds the database connection, the names of the production tables and the users logged in. The
// constructor only reads the settings; Connect applies them, and its first success lets
// PregatesteDateTalvik find the production database and fill in the table names that later
// statements are built from. An empty FDatabaseTalvik marks that this preparation is still to be
// done, which both Connect and SetConnected go by. When the connection is lost, FucDL asks
// SeReconecteaza whether to go on. The two logins, LoginNVTalvik and LoginNV, keep their users in
// separate members.
const QString MySQL = u"MySQL"_s, SQLServer = u"SQL Server"_s, PostgreSQL = u"PostgreSQL"_s;
const QString SchemaProductie = u"nvtalvik"_s, SchemaProiectare = u"nilvo"_s;
constexpr int PortPostgreSQL = 5432;
constexpr int AsteptareReconectare = 3000; // ms

// Whether the programs themselves keep a column of that name in the summaries: no user's column can be called so.
bool EsteColoanaProprie(const QString& nume) {
    static const QStringList proprii = {u"Numar"_s,         u"CodUnicComanda"_s, u"CodCicluProd"_s,
                                        u"CodUnicOferta"_s, u"NumeFisier"_s,     u"Ordine"_s};
    return proprii.contains(nume, Qt::CaseInsensitive);
}
} // namespace

// Doesn't connect. The table lists get callbacks that read the settings when a list is filled, so
// they can be set up before the server is known. Settings that can't be read don't stop the
// construction: the error is logged and its text kept in FEroareSetari.
TNVConnection::TNVConnection(bool swWebServer, TNVTrsEngineV2& trsEngine)
    : FTrsEngine(trsEngine), FucDL(std::make_unique<TSqlConnection>()),
      FuQuery(std::make_unique<TSqlQuery>(FucDL.get())),
      FSQLMonitor(std::make_unique<TSqlMonitor>(u"Monitor_NVTalvikClient"_s)),
      FTabele_DL(
          *FucDL, [this](TStringList& lista) { lista.AddStrings(FucDL->GetTableNames()); },
          [this] { return DataDePeServer(); }),
      FTabele_Talvik(
          *FucDL,
          [this](TStringList& lista) {
              // PostgreSQL keeps the production tables in a schema, the other servers in a
              // database, whose name is empty until PregatesteDateTalvik has set it.
              ListaTabeleSQL(*FucDL, Setari.ServerType == PostgreSQL ? SchemaProductie : FDatabaseTalvik,
                             FSQL_DB_Talvik, lista);
          },
          [this] { return DataDePeServer(); }) {
    // The one PortList setting holds both the ports used here and the port to connect to, which
    // Connect takes from it.
    FucDL->BeforeConnect = [this] { BatePorturi(Setari.HostN, ParseazaPorturi(Setari.PortList).DeBatut); };
    // Every successful connect allows the next loss one retry without a wait or a question: see
    // SeReconecteaza.
    FucDL->AfterConnect = [this] { FConectatDeLaPierdere = true; };
    FucDL->OnConnectionLost = [this](const ESqlError&) { return SeReconecteaza() ? rmReconnectExecute : rmRaise; };
    try {
        Setari.Citeste(swWebServer);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
        FEroareSetari = FTrsEngine.TranslateText(u"Eroare la citire din Registry."_s) + u'\n' + e.Message();
    }
    SeteazaPrefixe();
}

TNVConnection::~TNVConnection() {
    FucDL->OnConnectionLost = nullptr; // who ends doesn't wait for the server
    if (!FSetariNVTalvik) return;
    // An exception that left the destructor would end the program, so a failed save is only
    // logged.
    try {
        FSetariNVTalvik->SalveazaSetari();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

// Empties both table lists first, since the new settings may lead to another server. If writing
// fails, the web server gets a message as the result and any other program the exception; an empty
// result means that the settings were saved.
QString TNVConnection::SaveSettings(bool swWebServer) {
    FTabele_DL.Reseteaza();
    FTabele_Talvik.Reseteaza();
    try {
        Setari.Scrie(swWebServer);
    } catch (const Exception& e) {
        if (!swWebServer) throw;
        TNVLog::ScrieInLog(e.Message());
        return FTrsEngine.TranslateText(
            u"Eroare la salvare. Incercati sa porniti aplicatia cu drepturi de administrator."_s);
    }
    return {};
}

// ---- The connection ----------------------------------------------------------------------------------------------------

// Until the production database is known, the prefix is that of the design database.
void TNVConnection::SeteazaPrefixe() {
    // The prefix ends in a point so that a table's name can follow it directly. For a database
    // "Fabrica" it is "Fabrica." on MySQL, "Fabrica.dbo." on SQL Server and, whatever the
    // database, "nilvo." on PostgreSQL.
    FSQL_NOW = LocDateTalvik(Setari.ServerType, Setari.Database).SQL_NOW;
    if (Setari.ServerType == MySQL) FSQL_DB_Talvik = Setari.Database + u'.';
    if (Setari.ServerType == SQLServer) FSQL_DB_Talvik = Setari.Database + u".dbo."_s;
    if (Setari.ServerType == PostgreSQL) FSQL_DB_Talvik = SchemaProiectare + u'.';
}

// Returns an empty text on success and otherwise the message to show; an Exception on the way is
// caught and leaves the connection closed. An open connection is closed first, so that the
// settings below apply to a new one.
QString TNVConnection::Connect() {
    if (Setari.ServerType.size() < 2)
        return FTrsEngine.TranslateText(u"Conexiunea la baza de date nu este încă setată."_s);
    try {
        FucDL->SetConnected(false);
        FucDL->SetProviderName(Setari.ServerType);
        FucDL->SetServer(Setari.HostN);
        FucDL->SetDatabase(Setari.Database);
        FucDL->SetUserName(Setari.UserN);
        FucDL->SetPassword(Setari.Password);
        const int port = ParseazaPorturi(Setari.PortList).Port;
        // Port 0 means that the list names none. PostgreSQL then gets its usual one, while the
        // other servers are handed the 0.
        FucDL->SetPort(port == 0 && Setari.ServerType == PostgreSQL ? PortPostgreSQL : port);
        if (Setari.ServerType == PostgreSQL) FucDL->SetSpecificOption(u"Schema"_s, SchemaProiectare);
        if (Setari.ServerType != MySQL) FucDL->SetSpecificOption(u"ApplicationName"_s, u"NVTalvik"_s);
        // Reads don't wait for the locks of writers and may see rows not yet committed. PostgreSQL
        // has no such level and treats it as read committed.
        FucDL->SetReadUncommitted(true);
        FucDL->Connect();

        // SQL Server limits rows after SELECT, the other two at the statement's end. On each of
        // the three one text is filled and the other empty, so a statement can hold both places.
        FTOP1 = Setari.ServerType == SQLServer ? u"TOP (1)"_s : QString();
        FLIMIT1 = Setari.ServerType == MySQL || Setari.ServerType == PostgreSQL ? u"LIMIT 1"_s : QString();
        // Done once: later connects keep the table names. If it throws, the connection is closed
        // again and the next Connect repeats it.
        if (FDatabaseTalvik.isEmpty()) PregatesteDateTalvik();
    } catch (const Exception& e) {
        FucDL->SetConnected(false);
        return e.Message();
    }
    return {};
}

void TNVConnection::PregatesteDateTalvik() {
    SeteazaPrefixe();
    const TLocDateTalvik loc = LocDateTalvik(Setari.ServerType, Setari.Database);
    // The connection stays open without a production database, and the next Connect looks for it
    // again.
    if (!loc.Cunoscut()) return;

    // Holds when the settings table has no row for it.
    FNrMaxPosturi = 20;
    TSqlQuery uq(FucDL.get());
    uq.Open(u"SELECT ValInt FROM SetariDateLoc WHERE Categorie='NVTalvik' AND "
            "Denumire='NVTalvik_NrMAX_Posturi'"_s);
    if (!uq.IsEmpty()) FNrMaxPosturi = uq.Fields(0).AsInteger();

    CompleteazaNumeTabeleTalvik(FTblNames, loc.Prefix);
    FuqSetariNVTalvik = std::make_unique<TSqlQuery>(FucDL.get());
    FuqSetariNVTalvik->SetSQLText(u"SELECT * FROM "_s + FTblNames.SetariNVTalvik);
    FSetariNVTalvik = std::make_unique<TSetariDateCDS>(*FuqSetariNVTalvik);
    FSQL_DB_Talvik = loc.Prefix;
    // Set last, because a filled name tells Connect and SetConnected that everything above is
    // done. Set earlier, it would keep a failed preparation from being repeated.
    FDatabaseTalvik = loc.BazaDeDate;
}

void TNVConnection::VerificaNrPost(int nr) const {
    if (nr > FNrMaxPosturi)
        throw EMesajUtilizator(
            FormateazaMesaj(FTrsEngine.TranslateText(u"Postul %s nu există!"_s), {QString::number(nr)}));
}

bool TNVConnection::Connected() const { return FucDL->Connected(); }

void TNVConnection::SetConnected(bool v) {
    // Closing needs no preparation, nor does opening once the production database is known.
    if (!v || !FDatabaseTalvik.isEmpty()) return FucDL->SetConnected(v);
    // Connected, but the production database was not found: connecting anew is left to Connect.
    if (FucDL->Connected()) return;
    // The server could not be reached before: what belongs to the first connect is still to be done.
    if (const QString eroare = Connect(); !eroare.isEmpty()) throw EDoNotSendException(eroare);
}

// Says whether to try again after a loss. The first loss since a successful connect is answered
// with true at once, as the server may merely have dropped an idle connection. If that try fails,
// the flag is still false, and the next call asks the user or, in a program without dialogs, waits
// 3 seconds. A program that is ending gets false.
bool TNVConnection::SeReconecteaza() {
    const auto seOpreste = [this] { return ServiceTerminated && ServiceTerminated(); };
    if (seOpreste()) return false;
    if (FConectatDeLaPierdere) {
        FConectatDeLaPierdere = false;
        return true;
    }
    if (MessageDlg) {
        const TNVTrsStringsV2& ts = *FTrsEngine.TS();
        return MessageDlg(ts.rsEroareDeComunicatieServer + u"\r\n"_s + ts.rsSeVaIncercaReconectarea,
                          TTipDialog::Eroare);
    }
    // Waits in 30 slices of 100 ms, so that a service told to stop doesn't have to sit out the
    // whole time.
    for (int asteptat = 0; asteptat < AsteptareReconectare; asteptat += 100) {
        QThread::msleep(100);
        if (seOpreste()) return false;
    }
    return true;
}

// ---- Logins ------------------------------------------------------------------------------------------------------------

bool TNVConnection::LoginNVTalvik(TDataSet& utilizatori, const QString& codBare, bool swRefreshUserList,
                                  bool swDoiUtilizSimultan) {
    if (!Connected()) throw EDoNotSendException(u"Connection to SQL server faild"_s);
    // From here on the dataset stands on the user's row, which the reads below rely on. An unknown
    // code returns before anything changes, so whoever was logged in stays so.
    if (!GasesteUtilizatorDupaCod(utilizatori, codBare, swRefreshUserList)) return false;
    InlocuiesteParolaInClar(utilizatori);

    const QString user = ValoareCampText(utilizatori, u"UserName"_s);
    const QString nume = ValoareCampText(utilizatori, u"Nume"_s);
    // With two users allowed, the second code scanned joins the first user, whose rights stay in
    // force. A third code, or the first user's own again, falls through: both are logged off and
    // the scanned user starts alone.
    if (swDoiUtilizSimultan && !UserNameTalvik.isEmpty() && UserNameTalvikSecundar.isEmpty() &&
        user != UserNameTalvik) {
        UserNameTalvikSecundar = user;
        UserNameTalvikSecundar_Nume = nume;
        return true;
    }
    LogOffNVTalvik();
    UserNameTalvik = user;
    UserNameTalvik_Nume = nume;
    swAnulareCitireProprie = ValoareCampBool(utilizatori, u"AnulareCitireProprie"_s);
    swAnulareDoarDefectPropriu = CitesteCampBool(utilizatori, u"AnulareDoarDefectPropriu"_s, false);
    swCorectareDoarDefectPropriu = CitesteCampBool(utilizatori, u"CorectareDoarDefectPropriu"_s, false);
    return true;
}

// Earlier releases stored the password itself. The login goes on when it cannot be replaced.
void TNVConnection::InlocuiesteParolaInClar(const TDataSet& utilizator) {
    const TField& parola = utilizator.FieldByName(u"Parola"_s);
    const QString veche = parola.AsString();
    // Without the production database the name of the users' table isn't known yet.
    if (EsteParolaInHash(veche) || FDatabaseTalvik.isEmpty()) return;
    const QString hash = ParolaInHash(veche);
    // A column too short would cut or refuse the hash, and a cut one would match no password. Size
    // 0 counts as no limit.
    if (parola.Size() > 0 && parola.Size() < hash.size()) return;
    try {
        // The old password in the condition makes this change nothing if another session has
        // replaced it in the meantime.
        FucDL->Execute(u"UPDATE %1 SET Parola=:pNoua WHERE ID=:pID AND Parola=:pVeche"_s.arg(FTblNames.Utilizatori),
                       {u"pNoua"_s, hash, u"pID"_s, ValoareCampInt(utilizator, u"ID"_s), u"pVeche"_s, veche});
    } catch (const ESqlError& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

// Leaves the login made by LoginNV as it is.
void TNVConnection::LogOffNVTalvik() {
    UserNameTalvik.clear();
    UserNameTalvik_Nume.clear();
    UserNameTalvikSecundar.clear();
    UserNameTalvikSecundar_Nume.clear();
}

bool TNVConnection::UserNameTalvikEsteAdmin() const {
    return UserNameTalvik.compare(u"Admin"_s, Qt::CaseInsensitive) == 0;
}

// The members change only after the password was accepted, so a failed attempt keeps the former
// user with his rights and his filter on orders.
TMesajLogin TNVConnection::LoginNV(TDataSet& utilizatori, const QString& user, const QString& parola) {
    const TMesajLogin mesaj = VerificaUtilizatorSiParola(utilizatori, user, parola);
    if (mesaj != mlOK) return mesaj;
    UserNameNV = user;
    RightsNV = DrepturiDinColoaneR(utilizatori);
    FiltruObligOferte = ValoareCampText(utilizatori, u"FiltruObligOferte"_s);
    return mlOK;
}

// ---- Questions to the server -------------------------------------------------------------------------------------------

TDateTime TNVConnection::DataDePeServer() { return DataOraDePeServer(*FucDL, FSQL_NOW); }

bool TNVConnection::TableExists_DL(const QString& nume, bool listaProaspata) {
    return listaProaspata ? FTabele_DL.Exista(nume, true) : FTabele_DL.ExistaIntreTimp(nume);
}

bool TNVConnection::TableExists_Talvik(const QString& nume, bool listaProaspata) {
    return listaProaspata ? FTabele_Talvik.Exista(nume, true) : FTabele_Talvik.ExistaIntreTimp(nume);
}

QStringList TNVConnection::AniCuTabel(const QString& nume) {
    QStringList ani;
    TDateTime data = DataDePeServer();
    // Early in a year its table may not exist yet, so the walk back can start one year before. It
    // ends at the first gap: with tables for 2021, 2023 and 2024, a call in 2025 returns 2024 and
    // 2023.
    if (!TableExists_Talvik(NumeTabelAn(nume, data))) data = data.AddMonths(-12);
    for (; TableExists_Talvik(NumeTabelAn(nume, data)); data = data.AddMonths(-12)) ani << QString::number(data.Year());
    return ani;
}

bool TNVConnection::LaFerUsaDoarCodBareTocGestMobSrv_SeriePrEx(const QString& serie) const {
    // An empty series can't be an exception, so the setting alone decides for it.
    return Setari.LaFerUsaDoarCodBareTocGestMobSrv &&
           (serie.isEmpty() || !Setari.SeriiExceptateCodbareTocGestMob.ToQStringList().contains(serie));
}

// ---- Production data ---------------------------------------------------------------------------------------------------

void TNVConnection::ActualizeazaCampuriCentralizator(const QString& tabelCampuri, const QString& tabelDeModificat) {
    TSqlQuery sonda(FucDL.get()), campuri(FucDL.get());
    // The condition is never true: only the columns are wanted, not the rows.
    sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(tabelDeModificat));
    campuri.SetSQLText(u"SELECT * FROM "_s + tabelCampuri);
    campuri.SetIndexFieldNames(u"Ordine"_s);
    const auto adauga = [&](const TCampDeAdaugatSQL& camp) { AdaugaCampSQL(sonda, *FucDL, tabelDeModificat, camp); };
    const auto actualizeaza = [&](const QString& nume) {
        // A column that counts from a source table is a number without a length, whatever type its
        // row names.
        const bool contor = !ValoareCampText(campuri, u"Contor_TabelSursa"_s).isEmpty();
        const TFieldType tip = contor ? ftFloat : TipCampDupaNume(ValoareCampText(campuri, u"Tip"_s));
        if (tip == ftUnknown) return;
        // A column that already exists has proved its name and is not checked again. The programs'
        // own columns exist too, but they are sent to the check, which refuses them, so that no
        // user's definition can alter them.
        if (!sonda.FindField(nume) || EsteColoanaProprie(nume)) VerificaNumeColoana(nume);
        const TCampDeAdaugatSQL camp =
            CampDeAdaugatSQL(nume, tip, true, contor ? 0 : ValoareCampInt(campuri, u"Lungime"_s));
        if (sonda.FindField(nume))
            ModifyFieldOnlyToSQL(&sonda, *FucDL, tabelDeModificat, camp);
        else
            adauga(camp);

        // A share of a total needs the total as well: a counter "Ore" of such a kind also gets
        // "OreTotal".
        const QString tipContor = ValoareCampText(campuri, u"Contor_Tip"_s);
        if (tipContor == u"NumarCititePerTotal"_s || tipContor == u"OreCititePerTotal"_s)
            adauga(CampDeAdaugatSQL(nume + u"Total"_s, ftFloat, true, 0));
        if (ValoareCampBool(campuri, u"RetineCineAModificat"_s)) {
            adauga(CampDeAdaugatSQL(nume + u"Modificat"_s, ftWideString, false, 20));
            adauga(CampDeAdaugatSQL(nume + u"ModificatData"_s, ftDateTime, true, 0));
        }
    };
    QStringList erori; // a column that can't be made keeps none of the others from being made
    for (campuri.Open(); !campuri.Eof(); campuri.Next()) {
        const QString nume = ValoareCampText(campuri, u"Nume"_s);
        try {
            actualizeaza(nume);
        } catch (const ESqlError& e) {
            // Without a connection every further column would fail too, so the loop ends here.
            if (e.Kind() == skConnectionLost) throw;
            erori << nume + u": "_s + e.Message();
        } catch (const EDoNotSendException& e) {
            // This message from VerificaNumeColoana already contains the name, so none is put
            // before it.
            erori << e.Message();
        }
    }
    if (!erori.isEmpty()) throw EDoNotSendException(erori.join(u'\n'));
}

// Statements hold these names without quotes, so a reserved word can't be one. Only the server knows its own: it is asked.
void TNVConnection::VerificaNumeColoana(const QString& nume) {
    const bool inLista = FucDL->Kind() == svPostgreSQL || FucDL->Kind() == svSQLServer;
    try {
        // The form of the name is checked first, because it goes into the text of the query and
        // not into a parameter.
        if (EsteNumeDeColoana(nume) && !EsteColoanaProprie(nume)) {
            // The name is tried as a column's name in a query that reads no table. PostgreSQL
            // accepts even reserved words after AS, so there it has to stand in a column list,
            // where they are refused.
            TSqlQuery(FucDL.get())
                .Open((inLista ? u"SELECT 1 AS a FROM (SELECT 1) t (%1)"_s : u"SELECT 1 AS %1"_s).arg(nume));
            return;
        }
    } catch (const ESqlError& e) {
        // Any other error means that the server refused the name, and leads to the message below.
        // A lost connection says nothing about the name.
        if (e.Kind() == skConnectionLost) throw;
    }
    throw EDoNotSendException(FTrsEngine.TranslateText(u"\"%1\" nu poate fi numele unei coloane."_s).arg(nume));
}

void TNVConnection::AdaugaColoanaBlocarePeUtilizator() {
    TSqlQuery sonda(FucDL.get());
    sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(FTblNames.Posturi));
    // Makes repeated calls harmless: adding a column that is there would be an error.
    if (sonda.FindField(u"BlocarePeUtilizator"_s)) return;
    FucDL->Execute(u"ALTER TABLE %1 ADD BlocarePeUtilizator CHAR(1) ;"_s.arg(FTblNames.Posturi));
}

// Returns false if the number is taken. The query finds the usual case; a session that inserts the
// number between the query and the INSERT shows up as a key violation and gives the same answer.
bool TNVConnection::AdaugaDispozitieLivrare(int numar) {
    TSqlQuery uq(FucDL.get());
    uq.Open(u"SELECT Numar, Creat FROM %1 WHERE Numar=:pNumar"_s.arg(FTblNames.DispLivrare), {u"pNumar"_s, numar});
    if (!uq.IsEmpty()) return false;
    const TDateTime::TParti azi = DataDePeServer().Parti();
    try {
        // CreatIn holds the server's day as one number that sorts by date: 5 March 2025 is
        // 20250000 + 300 + 5 = 20250305.
        FucDL->Execute(
            u"INSERT INTO %1 (Numar, Creat, CreatIn, CreatDe) VALUES (:pNumar, %2, :pIn, :UN)"_s.arg(
                FTblNames.DispLivrare, FSQL_NOW),
            {u"pNumar"_s, numar, u"pIn"_s, azi.Year * 10000 + azi.Month * 100 + azi.Day, u"UN"_s, UserNameNV});
    } catch (const ESqlError& e) {
        if (e.Kind() != skKeyViolation) throw; // another session was quicker
        return false;
    }
    return true;
}
