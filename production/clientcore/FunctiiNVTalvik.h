// The production programs' one link to the database server: settings of the shared registry key, the connection, who is
// logged in, where the production tables are. One object per workstation screen, browser session or handheld session;
// it belongs to one thread at a time.
#pragma once

#include "design/definitions/Utilizatori.h"
#include "platform/base/StringList.h"
#include "production/clientcore/ListaTabeleServer.h"
#include "production/clientcore/NVTalvikConst.h"

#include <functional>
#include <memory>
#include <vector>

class TDataSet;
class TNVTrsEngineV2;
class TSetariDateCDS;
class TSqlCommand;
class TSqlConnection;
class TSqlMonitor;
class TSqlQuery;

// What the shared registry key \SOFTWARE\Corvano\NVTalvik holds. The first group is the workstation's own (current
// user) in desktop programs and the machine's in servers; the rest always the machine's.
struct TSetariConexiune {
    QString ServerType; // "MySQL", "SQL Server", "PostgreSQL"
    QString Database;   // the design database
    QString HostN, UserN, Password;
    QString PortList;          // the last item is the database port, those before it are knocked before every connect
    int IntarzierePornire = 0; // seconds

    int PortWebServer = 51000;
    QString PosturiFinalWebServer, PosturiFinalAccWebServer;
    int PortGestMobSrv = 57000;
    int GestMobSrv_SessionTimeout = 10; // minutes
    TAfisProdLivrare AfisProdLiv = TAfisProdLivrare::CodIntern;
    TCodUnicitateGestMob CodUnicitateGestMob = TCodUnicitateGestMob::CodIntern;
    int NumarPostGestMobSrv = 0;
    int NumarPostRefuzLivrareGestMobSrv = 0;
    bool LaFerUsaDoarCodBareTocGestMobSrv = false;
    TStringList SeriiExceptateCodbareTocGestMob;
    TStringList PrefixeLocatii, SufixeLocatii; // what marks a scanned code as a storage location
    int ClientSrv_Port = 56000;
    int ClientSrv_SessionTimeout = 60; // minutes, 1 to 1380
    QString ClientSrv_WhiteIPList;
};

class TNVConnection {
public:
    // Reads the settings; trsEngine translates the lost-connection message and outlives this object.
    TNVConnection(bool swWebServer, TNVTrsEngineV2* trsEngine);
    ~TNVConnection(); // saves the settings store
    TNVConnection(const TNVConnection&) = delete;

    // "" or "Eroare la citire din Registry."; the values read before the failure remain.
    const QString& EroareSetari() const { return FEroareSetari; }

    QString Connect(); // "" on success, else the message; may be called again
    bool Connected() const;
    void SetConnected(bool v); // true knocks the ports first; raises when the server refuses

    TSetariConexiune Setari; // written back by SaveSettings
    // With swWebServer everything to the machine's key, errors as text; without, the connection values alone to the
    // user's key, errors raised.
    QString SaveSettings(bool swWebServer);

    // Who is logged in. Production users come by scanned code, the design-product user by name and password.
    QString UserNameTalvik, UserNameTalvik_Nume;
    QString UserNameTalvikSecundar, UserNameTalvikSecundar_Nume;
    QString UserNameNV, FiltruObligOferte;
    std::vector<int> RightsNV;
    bool swAnulareCitireProprie = false, swAnulareDoarDefectPropriu = false, swCorectareDoarDefectPropriu = false;

    // True when the code is a login; the matched row stays the current one of "utilizatori". Raises without connection.
    bool LoginNVTalvik(TDataSet& utilizatori, const QString& codBare, bool swRefreshUserList, bool swDoiUtilizSimultan);
    // The part of a scanned code that may be logged: without the password when the code is or looks like a login.
    QString CodFaraParola(TDataSet& utilizatori, const QString& codBare) const;
    TMesajLogin LoginNV(TDataSet& utilizatori, const QString& user, const QString& parola);
    void LogOffNVTalvik();
    bool UserNameTalvikEsteAdmin() const;

    TDateTime DataDePeServer();
    bool TableExists_DL(const QString& nume, bool listaProaspata = false);     // design database, bare name
    bool TableExists_Talvik(const QString& nume, bool listaProaspata = false); // production, qualified name

    void ActualizeazaCampuriCentralizator(const QString& tabelCampuri, const QString& tabelDeModificat);
    bool AdaugaDispozitieLivrare(int numar); // false when the number exists
    bool LaFerUsaDoarCodBareTocGestMobSrv_SeriePrEx(const QString& serie) const;

    TSqlConnection& ucDL() const { return *FucDL; }
    TSqlQuery& uQuery() const { return *FuQuery; }
    TSetariDateCDS* SetariNVTalvik() const { return FSetariNVTalvik.get(); } // null until the first connect

    // Parts of statements for this server.
    const TNVTalvikTableNames& TblNames() const { return FTblNames; }
    const QString& DatabaseTalvik() const { return FDatabaseTalvik; } // empty until the first connect
    const QString& SQL_DB_Talvik() const { return FSQL_DB_Talvik; }   // prefix of the production tables
    const QString& SQL_NOW() const { return FSQL_NOW; }
    const QString& TOP1() const { return FTOP1; }     // "TOP (1)" on SQL Server, else empty
    const QString& LIMIT1() const { return FLIMIT1; } // "LIMIT 1" on the others
    int NrMaxPosturi() const { return FNrMaxPosturi; }

    std::function<bool()> ServiceTerminated; // set by the servers: the program is stopping
    TFunctMsgDlg MessageDlg;                 // asks the operator after a lost connection; may be empty

private:
    void CitesteSetari(bool swWebServer);
    void PregatesteDateTalvik();
    bool LaConexiunePierduta(); // whether to reconnect and go on

    TNVTrsEngineV2* FTrsEngine;
    QString FEroareSetari;
    std::unique_ptr<TSqlConnection> FucDL;
    std::unique_ptr<TSqlQuery> FuQuery;
    std::unique_ptr<TSqlQuery> FuqSetariNVTalvik; // below the settings store
    std::unique_ptr<TSetariDateCDS> FSetariNVTalvik;
    std::unique_ptr<TSqlMonitor> FSQLMonitor;
    TNVTalvikTableNames FTblNames;
    QString FDatabaseTalvik, FSQL_DB_Talvik, FSQL_NOW, FTOP1, FLIMIT1;
    int FNrMaxPosturi = 20;
    bool FConectatDeLaPierdere = false; // a connect succeeded since the last loss
    TListaTabeleServer FTabele_DL, FTabele_Talvik;
};
