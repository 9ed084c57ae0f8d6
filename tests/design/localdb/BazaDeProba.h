// The fixture of the tests that run on SQLite, MariaDB and PostgreSQL: a plant with an empty local database, engines that start
// on it, and a connection of the test's own to prepare and inspect it.
#pragma once

#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "tests/KSComponents/Tabele.h"
#include "tests/design/support/TestEngine.h"
#include "tests/support/TestServers.h"

#include <QDir>
#include <QFile>
#include <gmock/gmock.h>

using Linii = std::vector<std::string>;

inline void ScrieFisier(const QString& cale, const QByteArray& continut) {
    QFile fisier(cale);
    ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    fisier.write(continut);
}

class TBazaDeProba : public testing::TestWithParam<QString> {
protected:
    TBazaDeProba() : Baza(NewTestDatabase(GetParam())) {
        QDir().mkpath(FolderLocal());
        if (PeSQLite()) Baza.Database = FolderLocal() + u"nilvo.sqlite"_s;
        Baza.Assign(Con);
        Con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
        Con.Connect();
    }

    bool PeSQLite() const { return GetParam() == u"SQLite"_s; }
    QString FolderLocal() const { return Plant.Root() + u"DateLocale/"_s; }

    std::unique_ptr<TDateLoc> ModulNou() const {
        auto modul = std::make_unique<TDateLoc>();
        modul->DateConexiuneServerSQL = {true,          Baza.ProviderName,          Baza.Database, Baza.Server,
                                         Baza.UserName, QString::number(Baza.Port), Baza.Password};
        return modul;
    }

    // A new engine, connected; the observer sees the statements of its start.
    std::unique_ptr<TTestEngine> MotorNou(const std::function<void(const QString&)>& observator = {}) const {
        auto motor = std::make_unique<TTestEngine>(Plant, TTestEngineOptions{.User = u"0"_s, .LocalDatabase = false});
        (*motor)->SetDateLoc(ModulNou());
        TDateLoc& modul = *(*motor)->DateLoc();
        modul.ucDL.BeforeExecute = observator;
        modul.Conecteaza(**motor);
        modul.ucDL.BeforeExecute = {};
        return motor;
    }

    // Stops the test's engine, if it has one, and starts another.
    TDateLoc& Porneste(const std::function<void(const QString&)>& observator = {}) {
        Motor.reset();
        Motor = MotorNou(observator);
        return *(*Motor)->DateLoc();
    }
    TNVEngine& Engine() const { return **Motor; }

    void Executa(std::initializer_list<QString> instructiuni) {
        for (const QString& sql : instructiuni) Con.Execute(sql);
    }
    Linii Citeste(const QString& sql) {
        TSqlQuery rezultat(&Con);
        rezultat.Open(sql);
        return Randuri(rezultat);
    }
    // In lower case, in the table's order.
    QStringList Coloane(const QString& tabel) {
        TSqlQuery sonda(&Con);
        sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(tabel));
        QStringList nume;
        for (int i = 0; i < sonda.FieldCount(); ++i) nume << sonda.Fields(i).FieldName().toLower();
        return nume;
    }

    static TDateTime Acum(int luni = 0) { return TDateTime::Now().AddMonths(luni); }

    const TTestPlant Plant;
    TTestDatabase Baza;
    TSqlConnection Con;
    std::unique_ptr<TTestEngine> Motor;
};

#define PE_TOATE_SERVERELE(Suita)                                                                                      \
    INSTANTIATE_TEST_SUITE_P(Servers, Suita, testing::ValuesIn(TestServerKinds()), TestServerName)
