// The sample plant's databases (samples/PlantDatabase.h) on a real server, for tests of the production programs. The
// settings of this process point to it, so that a data module connects by itself:
//
//     class Citiri : public testing::TestWithParam<QString> {
//     protected:
//         TProbaProductie Proba{GetParam()};
//     };
//     INSTANTIATE_TEST_SUITE_P(Servere, Citiri, testing::ValuesIn(ServereProductie()), TestServerName);
//
//     TEST_P(Citiri, AWindowIsMarked) {
//         auto dm = Proba.Post(3);
//         dm->LoginNVTalvik("ANAparola1", true);
//         dm->VerificaCodBare_FiindLogat("010100030001");
//         EXPECT_EQ(Proba.Randuri("SELECT Post3 FROM {P}ferestre_{Y} WHERE CodUnicElement=3"), "ana");
//     }
//
// Statements may hold {P}, the prefix of the production tables, {Y} and {Y-1}, this year and the last, and {W}, this week
// as week tables are named. The databases live as long as the test program; every object puts the rows back.
#pragma once

#include "platform/sql/SqlConnection.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "tests/support/TestServers.h"

#include <QTemporaryDir>

std::vector<QString> ServereProductie(); // "MySQL", "PostgreSQL"
TSetariConexiune ConnectionSettings(const TTestDatabase& baza);
QString RanduriSQL(TSqlConnection& con, const QString& sql); // rows joined by line breaks, their values by "|"

class TProbaProductie {
public:
    // "doarAiMei": databases of this object's own, for tests that change or drop tables. Takes seconds.
    explicit TProbaProductie(const QString& server, bool doarAiMei = false);
    ~TProbaProductie();

    TSqlConnection Con; // the test's own: sees what the data modules have stored
    TNVTalvikTableNames Nume;
    TDateTime Azi; // the server's date and time at the start
    TSetariConexiune Setari;

    void PointSettingsHere() const; // again, after another object has taken them

    // A workstation, connected: one that could not connect fails the test.
    std::unique_ptr<TDataModuleTalvikClient> Post(int nrPost, TSetariCreareModul setari = {});
    std::unique_ptr<TDataModuleTalvikClient> Logat(int nrPost, const QString& cod = u"ANAparola1"_s);

    void Executa(const QString& sql, const QVariantList& perechi = {});
    QString Randuri(const QString& sql);   // as RanduriSQL
    QString Completat(QString text) const; // {P}, {Y} ... replaced
    int Conexiuni();                       // to the test's database, of the programs and of the test itself

private:
    struct TBaza;
    static TBaza& BazaComuna(const QString& server);

    std::unique_ptr<TBaza> FBazaMea;
    TBaza& FBaza;
    QTemporaryDir FSetari;
};
