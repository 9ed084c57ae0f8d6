// Throw-away databases for tests, on real servers.
//
// NewTestDatabase("MySQL") answers a new, empty database on a MariaDB of this test program's own; "PostgreSQL" and
// "SQLite" likewise. The first call for a kind starts its server (about a second); a program that never asks pays
// nothing. Servers and data vanish with the program, also when it crashes or is killed.
//
//     class Clients : public testing::TestWithParam<QString> {
//     protected:
//         void SetUp() override { NewTestDatabase(GetParam()).Assign(con), con.Connect(); }
//         TSqlConnection con;
//     };
//     INSTANTIATE_TEST_SUITE_P(Servers, Clients, testing::ValuesIn(TestServerKinds()), TestServerName);
//
// To lose a connection in the middle: StopTestServer("MySQL"), later StartTestServer("MySQL"): same port, same data.
#pragma once

#include <QString>
#include <gtest/gtest.h>
#include <vector>

struct TTestDatabase {
    QString ProviderName, Server, Database, UserName, Password; // SQLite: Database is the file's path
    int Port = 0;

    template <class TConnection> // TSqlConnection, or what has the same settings
    void Assign(TConnection& con) const {
        con.SetProviderName(ProviderName);
        con.SetServer(Server);
        con.SetPort(Port);
        con.SetDatabase(Database);
        con.SetUserName(UserName);
        con.SetPassword(Password);
    }
};

std::vector<QString> TestServerKinds(); // "SQLite", "MySQL", "PostgreSQL"
std::string TestServerName(const testing::TestParamInfo<QString>& kind);

TTestDatabase NewTestDatabase(const QString& kind);
void StopTestServer(const QString& kind);  // at once: its sessions are lost, what was committed stays
void StartTestServer(const QString& kind); // and waits until it answers; does nothing when it runs
