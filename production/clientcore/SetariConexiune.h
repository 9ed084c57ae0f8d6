// The settings that all production programs share, kept in the settings key \SOFTWARE\Corvano\NVTalvik: how to reach the
// database server, and what the plant's servers go by.
#pragma once

#include "platform/base/StringList.h"
#include "production/clientcore/NVTalvikConst.h"

// Of the connection, and of the services' own settings.
inline const QString CheieSetariNVTalvik = u"\\SOFTWARE\\Corvano\\NVTalvik"_s;

struct TSetariConexiune {
    // The connection. Desktop programs have their user's own values, servers those of the machine.
    QString ServerType; // "MySQL", "SQL Server", "PostgreSQL"
    QString Database;   // the design database
    QString HostN, UserN, Password;
    QString PortList;          // the last item is the database port, those before it are knocked before every connect
    int IntarzierePornire = 0; // seconds

    // The servers' settings, always those of the machine.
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

    // The connection's values come from the machine's key for servers, else from the user's. An error leaves the values read
    // before it.
    void Citeste(bool swWebServer);
    // Servers' values, and the connection's with them, go to the machine's key; without swWebServer only the connection's,
    // to the user's key.
    void Scrie(bool swWebServer) const;
};
