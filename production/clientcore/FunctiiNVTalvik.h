// The production programs' one link to the database server: settings of the shared registry key, the connection, who is
// logged in, where the production tables are. One object per workstation screen, browser session or handheld session;
// it belongs to the thread that connects it.
#pragma once

#include "design/definitions/engine/Utilizatori.h"
#include "production/clientcore/ListaTabeleServer.h"
#include "production/clientcore/NVTalvikConst.h"
#include "production/clientcore/SetariConexiune.h"

#include <functional>
#include <memory>
#include <vector>

class TDataSet;
class TNVTrsEngineV2;
class TSetariDateCDS;
class TSqlConnection;
class TSqlMonitor;
class TSqlQuery;

// The production users logged in by scanned code: one, or two who work together.
struct TUtilizatoriTalvik {
    QString UserNameTalvik, UserNameTalvik_Nume;
    QString UserNameTalvikSecundar, UserNameTalvikSecundar_Nume;
    // Rights of the first one.
    bool swAnulareCitireProprie = false, swAnulareDoarDefectPropriu = false, swCorectareDoarDefectPropriu = false;
};

class TNVConnection : public TUtilizatoriTalvik {
public:
    // Reads the settings, of the machine for servers, else of the user. The translation engine serves the question after a
    // lost connection; it outlives this object.
    TNVConnection(bool swWebServer, TNVTrsEngineV2& trsEngine);
    ~TNVConnection(); // saves the settings store
    TNVConnection(const TNVConnection&) = delete;
    TNVConnection& operator=(const TNVConnection&) = delete;

    const QString& EroareSetari() const { return FEroareSetari; } // of the constructor; empty when all were read

    // Empty on success, else the message; may be called again. The first success finds the production tables, which stay the
    // same from then on.
    QString Connect();
    bool Connected() const;
    void SetConnected(bool v); // raises when the server refuses

    TSetariConexiune Setari; // written back by SaveSettings
    // Servers' and connection's values to the machine's key, an error comes back as text; without swWebServer only the
    // connection's, to the user's key, and errors are raised.
    QString SaveSettings(bool swWebServer);

    // The user of the design product, logged in by name and password.
    QString UserNameNV, FiltruObligOferte;
    std::vector<int> RightsNV;

    // True when the code is a login; the matched row stays the current one of "utilizatori". Raises without connection.
    bool LoginNVTalvik(TDataSet& utilizatori, const QString& codBare, bool swRefreshUserList, bool swDoiUtilizSimultan);
    TMesajLogin LoginNV(TDataSet& utilizatori, const QString& user, const QString& parola);
    void InlocuiesteParolaInClar(const TDataSet& utilizator); // of the current row, by its one-way form
    void LogOffNVTalvik();
    bool UserNameTalvikEsteAdmin() const;

    TDateTime DataDePeServer();
    bool TableExists_DL(const QString& nume, bool listaProaspata = false);     // design database, bare name
    bool TableExists_Talvik(const QString& nume, bool listaProaspata = false); // production, qualified name
    // This year and those before it, newest first, as long as the production table of that name has one for each. A new
    // year whose table is still to be made is left out.
    QStringList AniCuTabel(const QString& nume);

    void VerificaNumeColoana(const QString& nume); // raises when no column can be called so
    void ActualizeazaCampuriCentralizator(const QString& tabelCampuri, const QString& tabelDeModificat);
    void AdaugaColoanaBlocarePeUtilizator(); // to a posts table that lacks it
    bool AdaugaDispozitieLivrare(int numar); // false when the number exists
    bool LaFerUsaDoarCodBareTocGestMobSrv_SeriePrEx(const QString& serie) const;

    TSqlConnection& ucDL() const { return *FucDL; }
    TSqlQuery& uQuery() const { return *FuQuery; }
    TSetariDateCDS* SetariNVTalvik() const { return FSetariNVTalvik.get(); } // null until the first connect
    TSqlMonitor& SQLMonitor() const { return *FSQLMonitor; } // inactive until a program wants the statements in its log

    // Parts of statements for this server.
    const TNVTalvikTableNames& TblNames() const { return FTblNames; }
    const QString& DatabaseTalvik() const { return FDatabaseTalvik; } // empty until the first connect
    const QString& SQL_DB_Talvik() const { return FSQL_DB_Talvik; }   // prefix of the production tables
    const QString& SQL_NOW() const { return FSQL_NOW; }
    const QString& TOP1() const { return FTOP1; }     // "TOP (1)" on SQL Server, else empty
    const QString& LIMIT1() const { return FLIMIT1; } // "LIMIT 1" on the others
    int NrMaxPosturi() const { return FNrMaxPosturi; }
    void VerificaNrPost(int nr) const; // raises EMesajUtilizator for a post that the plant's tables have no columns for

    std::function<bool()> ServiceTerminated; // set by the servers: the program is stopping
    TFunctMsgDlg MessageDlg;                 // asks the operator after a lost connection; may be empty

private:
    void SeteazaPrefixe();
    void PregatesteDateTalvik();
    bool SeReconecteaza(); // after a loss

    TNVTrsEngineV2& FTrsEngine;
    QString FEroareSetari;
    std::unique_ptr<TSqlConnection> FucDL;
    std::unique_ptr<TSqlQuery> FuQuery;
    std::unique_ptr<TSqlMonitor> FSQLMonitor;
    std::unique_ptr<TSqlQuery> FuqSetariNVTalvik; // below the settings store
    std::unique_ptr<TSetariDateCDS> FSetariNVTalvik;
    TNVTalvikTableNames FTblNames;
    QString FDatabaseTalvik, FSQL_DB_Talvik, FSQL_NOW, FTOP1, FLIMIT1;
    int FNrMaxPosturi = 20;
    bool FConectatDeLaPierdere = false; // a connect succeeded since the last loss
    TListaTabeleServer FTabele_DL, FTabele_Talvik;
};
