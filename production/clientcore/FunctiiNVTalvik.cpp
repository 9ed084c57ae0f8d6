// Connects to the database server, finds the production tables on it, and knows who is logged in.
#include "production/clientcore/FunctiiNVTalvik.h"

#include "KSComponents/FunctiiDataSet.h"
#include "KSComponents/FunctiiSQL.h"
#include "KSComponents/Porturi.h"
#include "KSComponents/TexteCifrate.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/NVLog.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ParoleUtilizatori.h"

#include <QThread>

namespace {
const QString MySQL = QStringLiteral("MySQL"), SQLServer = QStringLiteral("SQL Server"),
              PostgreSQL = QStringLiteral("PostgreSQL");
const QString SchemaProductie = QStringLiteral("nvtalvik"), SchemaProiectare = QStringLiteral("nilvo");
constexpr int PortPostgreSQL = 5432;
constexpr int AsteptareReconectare = 3000;             // ms
constexpr double PauzaCautareSaptamana = 60 / 86400.0; // days
} // namespace

TNVConnection::TNVConnection(bool swWebServer, TNVTrsEngineV2& trsEngine)
    : FTrsEngine(trsEngine), FucDL(std::make_unique<TSqlConnection>()),
      FuQuery(std::make_unique<TSqlQuery>(FucDL.get())),
      FSQLMonitor(std::make_unique<TSqlMonitor>(QStringLiteral("Monitor_NVTalvikClient"))),
      FTabele_DL(
          *FucDL, [this](TStringList& lista) { lista.AddStrings(FucDL->GetTableNames()); },
          [this] { return DataDePeServer(); }),
      FTabele_Talvik(
          *FucDL,
          [this](TStringList& lista) {
              ListaTabeleSQL(*FucDL, Setari.ServerType == PostgreSQL ? SchemaProductie : FDatabaseTalvik,
                             FSQL_DB_Talvik, lista);
          },
          [this] { return DataDePeServer(); }) {
    FucDL->BeforeConnect = [this] { BatePorturi(Setari.HostN, ParseazaPorturi(Setari.PortList).DeBatut); };
    FucDL->AfterConnect = [this] { FConectatDeLaPierdere = true; };
    FucDL->OnConnectionLost = [this](const ESqlError&) { return SeReconecteaza() ? rmReconnectExecute : rmRaise; };
    try {
        Setari.Citeste(swWebServer);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
        FEroareSetari = QStringLiteral("Eroare la citire din Registry.");
    }
    SeteazaPrefixe();
}

TNVConnection::~TNVConnection() {
    FucDL->OnConnectionLost = nullptr; // who ends doesn't wait for the server
    if (!FSetariNVTalvik) return;
    try {
        FSetariNVTalvik->SalveazaSetari();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

QString TNVConnection::SaveSettings(bool swWebServer) {
    FTabele_DL.Reseteaza();
    FTabele_Talvik.Reseteaza();
    try {
        Setari.Scrie(swWebServer);
    } catch (const Exception& e) {
        if (!swWebServer) throw;
        TNVLog::ScrieInLog(e.Message());
        return QStringLiteral("Eroare la salvare. Incercati sa porniti aplicatia cu drepturi de administrator.");
    }
    return {};
}

// ---- The connection ----------------------------------------------------------------------------------------------------

// Until the production database is known, the prefix is that of the design database.
void TNVConnection::SeteazaPrefixe() {
    FSQL_NOW = LocDateTalvik(Setari.ServerType, Setari.Database).SQL_NOW;
    if (Setari.ServerType == MySQL) FSQL_DB_Talvik = Setari.Database + u'.';
    if (Setari.ServerType == SQLServer) FSQL_DB_Talvik = Setari.Database + QStringLiteral(".dbo.");
    if (Setari.ServerType == PostgreSQL) FSQL_DB_Talvik = SchemaProiectare + u'.';
}

QString TNVConnection::Connect() {
    if (Setari.ServerType.size() < 2) return QStringLiteral("ServerType undefined.");
    try {
        FucDL->SetConnected(false);
        FucDL->SetProviderName(Setari.ServerType);
        FucDL->SetServer(Setari.HostN);
        FucDL->SetDatabase(Setari.Database);
        FucDL->SetUserName(Setari.UserN);
        FucDL->SetPassword(Setari.Password);
        const int port = ParseazaPorturi(Setari.PortList).Port;
        FucDL->SetPort(port == 0 && Setari.ServerType == PostgreSQL ? PortPostgreSQL : port);
        if (Setari.ServerType == PostgreSQL) FucDL->SetSpecificOption(QStringLiteral("Schema"), SchemaProiectare);
        if (Setari.ServerType != MySQL)
            FucDL->SetSpecificOption(QStringLiteral("ApplicationName"), QStringLiteral("NVTalvik"));
        FucDL->SetReadUncommitted(true);
        FucDL->Connect();

        FTOP1 = Setari.ServerType == SQLServer ? QStringLiteral("TOP (1)") : QString();
        FLIMIT1 = Setari.ServerType == MySQL || Setari.ServerType == PostgreSQL ? QStringLiteral("LIMIT 1") : QString();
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
    if (!loc.Cunoscut()) return;

    // Other sessions of the process size arrays by this number: it is told once, when it is certain.
    FNrMaxPosturi = 20;
    TSqlQuery uq(FucDL.get());
    uq.SetSQLText(QStringLiteral("SELECT ValInt FROM SetariDateLoc WHERE Categorie='NVTalvik' AND "
                                 "Denumire='NVTalvik_NrMAX_Posturi'"));
    uq.Open();
    if (!uq.IsEmpty()) FNrMaxPosturi = uq.Fields(0).AsInteger();
    SetNrMaxPosturi(FNrMaxPosturi);

    CompleteazaNumeTabeleTalvik(FTblNames, loc.Prefix);
    FuqSetariNVTalvik = std::make_unique<TSqlQuery>(FucDL.get());
    FuqSetariNVTalvik->SetSQLText(QStringLiteral("SELECT * FROM ") + FTblNames.SetariNVTalvik);
    FSetariNVTalvik = std::make_unique<TSetariDateCDS>(*FuqSetariNVTalvik);
    FSQL_DB_Talvik = loc.Prefix;
    FDatabaseTalvik = loc.BazaDeDate;
}

bool TNVConnection::Connected() const { return FucDL->Connected(); }

void TNVConnection::SetConnected(bool v) {
    if (!v || !FDatabaseTalvik.isEmpty()) return FucDL->SetConnected(v);
    if (FucDL->Connected()) return;
    // The server could not be reached before: what belongs to the first connect is still to be done.
    if (const QString eroare = Connect(); !eroare.isEmpty()) throw EDoNotSendException(eroare);
}

bool TNVConnection::SeReconecteaza() {
    const auto seOpreste = [this] { return ServiceTerminated && ServiceTerminated(); };
    if (seOpreste()) return false;
    if (FConectatDeLaPierdere) {
        FConectatDeLaPierdere = false;
        return true;
    }
    if (MessageDlg) {
        const TNVTrsStringsV2& ts = *FTrsEngine.TS();
        return MessageDlg(ts.rsEroareDeComunicatieServer + QStringLiteral("\r\n") + ts.rsSeVaIncercaReconectarea,
                          TTipDialog::Eroare);
    }
    for (int asteptat = 0; asteptat < AsteptareReconectare; asteptat += 100) {
        QThread::msleep(100);
        if (seOpreste()) return false;
    }
    return true;
}

// ---- Logins ------------------------------------------------------------------------------------------------------------

bool TNVConnection::LoginNVTalvik(TDataSet& utilizatori, const QString& codBare, bool swRefreshUserList,
                                  bool swDoiUtilizSimultan) {
    if (!Connected()) throw EDoNotSendException(QStringLiteral("Connection to SQL server faild"));
    if (!GasesteUtilizatorDupaCod(utilizatori, codBare, swRefreshUserList)) return false;
    InlocuiesteParolaInClar(utilizatori);

    const QString user = ValoareCampText(utilizatori, QStringLiteral("UserName"));
    const QString nume = ValoareCampText(utilizatori, QStringLiteral("Nume"));
    if (swDoiUtilizSimultan && !UserNameTalvik.isEmpty() && UserNameTalvikSecundar.isEmpty() &&
        user != UserNameTalvik) {
        UserNameTalvikSecundar = user;
        UserNameTalvikSecundar_Nume = nume;
        return true;
    }
    LogOffNVTalvik();
    UserNameTalvik = user;
    UserNameTalvik_Nume = nume;
    swAnulareCitireProprie = ValoareCampBool(utilizatori, QStringLiteral("AnulareCitireProprie"));
    swAnulareDoarDefectPropriu = CitesteCampBool(utilizatori, QStringLiteral("AnulareDoarDefectPropriu"), false);
    swCorectareDoarDefectPropriu = CitesteCampBool(utilizatori, QStringLiteral("CorectareDoarDefectPropriu"), false);
    return true;
}

// Earlier releases stored the password itself. The login goes on when it cannot be replaced.
void TNVConnection::InlocuiesteParolaInClar(const TDataSet& utilizator) {
    const TField& parola = utilizator.FieldByName(QStringLiteral("Parola"));
    const QString veche = parola.AsString();
    if (EsteParolaInHash(veche) || FDatabaseTalvik.isEmpty()) return;
    const QString hash = ParolaInHash(veche);
    if (parola.Size() > 0 && parola.Size() < hash.size()) return;
    try {
        FucDL->Execute(
            QStringLiteral("UPDATE %1 SET Parola=:pNoua WHERE ID=:pID AND Parola=:pVeche").arg(FTblNames.Utilizatori),
            {QStringLiteral("pNoua"), hash, QStringLiteral("pID"), ValoareCampInt(utilizator, QStringLiteral("ID")),
             QStringLiteral("pVeche"), veche});
    } catch (const ESqlError& e) {
        TNVLog::ScrieInLog(e.Message());
    }
}

void TNVConnection::LogOffNVTalvik() {
    UserNameTalvik.clear();
    UserNameTalvik_Nume.clear();
    UserNameTalvikSecundar.clear();
    UserNameTalvikSecundar_Nume.clear();
}

bool TNVConnection::UserNameTalvikEsteAdmin() const {
    return UserNameTalvik.compare(QLatin1String("Admin"), Qt::CaseInsensitive) == 0;
}

TMesajLogin TNVConnection::LoginNV(TDataSet& utilizatori, const QString& user, const QString& parola) {
    const TMesajLogin mesaj = VerificaUtilizatorSiParola(utilizatori, user, parola);
    if (mesaj != mlOK) return mesaj;
    UserNameNV = user;
    RightsNV = DrepturiDinColoaneR(utilizatori);
    FiltruObligOferte = ValoareCampText(utilizatori, QStringLiteral("FiltruObligOferte"));
    return mlOK;
}

// ---- Questions to the server -------------------------------------------------------------------------------------------

TDateTime TNVConnection::DataDePeServer() { return DataOraDePeServer(*FucDL, FSQL_NOW); }

bool TNVConnection::TableExists_DL(const QString& nume, bool listaProaspata) {
    return FTabele_DL.Exista(nume, listaProaspata);
}

bool TNVConnection::TableExists_Talvik(const QString& nume, bool listaProaspata) {
    if (FTabele_Talvik.Exista(nume, listaProaspata)) return true;
    // The exporter makes a week's tables in the course of its first day, when the day's list has been read already.
    const TDateTime acum = TDateTime::Now();
    if (listaProaspata || acum < FUrmatoareaCautareSaptamana || !nume.endsWith(NumeTabelSaptamana({}, acum)))
        return false;
    FUrmatoareaCautareSaptamana = acum + PauzaCautareSaptamana;
    return FTabele_Talvik.Exista(nume, true);
}

bool TNVConnection::LaFerUsaDoarCodBareTocGestMobSrv_SeriePrEx(const QString& serie) const {
    return Setari.LaFerUsaDoarCodBareTocGestMobSrv &&
           (serie.isEmpty() || !Setari.SeriiExceptateCodbareTocGestMob.ToQStringList().contains(serie));
}

// ---- Production data ---------------------------------------------------------------------------------------------------

void TNVConnection::ActualizeazaCampuriCentralizator(const QString& tabelCampuri, const QString& tabelDeModificat) {
    TSqlQuery sonda(FucDL.get()), campuri(FucDL.get());
    sonda.SetSQLText(QStringLiteral("SELECT * FROM %1 WHERE 1=0").arg(tabelDeModificat));
    sonda.Open();
    campuri.SetSQLText(QStringLiteral("SELECT * FROM ") + tabelCampuri);
    campuri.SetIndexFieldNames(QStringLiteral("Ordine"));
    const auto adauga = [&](const TCampDeAdaugatSQL& camp) {
        AdaugaCampSQL(sonda, Setari.ServerType, *FucDL, tabelDeModificat, camp);
    };
    for (campuri.Open(); !campuri.Eof(); campuri.Next()) {
        const QString nume = ValoareCampText(campuri, QStringLiteral("Nume"));
        const bool contor = !ValoareCampText(campuri, QStringLiteral("Contor_TabelSursa")).isEmpty();
        const TFieldType tip = contor ? ftFloat : TipCampDupaNume(ValoareCampText(campuri, QStringLiteral("Tip")));
        if (tip == ftUnknown) continue;
        const TCampDeAdaugatSQL camp =
            CampDeAdaugatSQL(nume, tip, true, contor ? 0 : ValoareCampInt(campuri, QStringLiteral("Lungime")));
        if (sonda.FindField(nume))
            ModifyFieldOnlyToSQL(&sonda, Setari.ServerType, *FucDL, tabelDeModificat, camp);
        else
            adauga(camp);

        const QString tipContor = ValoareCampText(campuri, QStringLiteral("Contor_Tip"));
        if (tipContor == QLatin1String("NumarCititePerTotal") || tipContor == QLatin1String("OreCititePerTotal"))
            adauga(CampDeAdaugatSQL(nume + QStringLiteral("Total"), ftFloat, true, 0));
        if (ValoareCampBool(campuri, QStringLiteral("RetineCineAModificat"))) {
            adauga(CampDeAdaugatSQL(nume + QStringLiteral("Modificat"), ftWideString, false, 20));
            adauga(CampDeAdaugatSQL(nume + QStringLiteral("ModificatData"), ftDateTime, true, 0));
        }
    }
}

bool TNVConnection::AdaugaDispozitieLivrare(int numar) {
    TSqlQuery uq(FucDL.get());
    uq.SetSQLText(QStringLiteral("SELECT Numar, Creat FROM %1 WHERE Numar=:pNumar").arg(FTblNames.DispLivrare));
    uq.Params().AssignPairs({QStringLiteral("pNumar"), numar});
    uq.Open();
    if (!uq.IsEmpty()) return false;
    const TDateTime::TParti azi = DataDePeServer().Parti();
    try {
        FucDL->Execute(QStringLiteral("INSERT INTO %1 (Numar, Creat, CreatIn, CreatDe) VALUES (:pNumar, %2, :pIn, :UN)")
                           .arg(FTblNames.DispLivrare, FSQL_NOW),
                       {QStringLiteral("pNumar"), numar, QStringLiteral("pIn"),
                        azi.Year * 10000 + azi.Month * 100 + azi.Day, QStringLiteral("UN"), UserNameNV});
    } catch (const ESqlError& e) {
        if (e.Kind() != skKeyViolation) throw; // another session was quicker
        return false;
    }
    return true;
}
