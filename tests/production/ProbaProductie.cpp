// Makes the databases once for every server, and puts the rows back for every test.
#include "tests/production/ProbaProductie.h"

#include "platform/sql/SqlQuery.h"
#include "samples/PlantDatabase.h"

#include <QDir>

namespace {

// Gives tests a connection to the sample plant on a chosen server, with the process environment
// leading to the same databases. BazaComuna builds one set of databases for a server name at its
// first use and hands it to later objects, unless an object asks for its own. A new object
// restores the rows, connects, and writes its settings into a temporary folder before Post creates
// data modules. The environment belongs to the whole process, so the object that set it last
// decides where new modules connect.
const QString MySQL = u"MySQL"_s, PostgreSQL = u"PostgreSQL"_s;

// Tests stop the server to lose connections: these come back by themselves.
void Pregateste(TSqlConnection& con, const TTestDatabase& baza) {
    baza.Assign(con);
    // The option has to be set before Connect, which opens the session that uses it.
    if (baza.ProviderName == PostgreSQL) con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
    con.OnConnectionLost = [](const ESqlError&) { return rmReconnectExecute; };
    con.Connect();
}

} // namespace

std::vector<QString> ServereProductie() { return {MySQL, PostgreSQL}; }

TSetariConexiune ConnectionSettings(const TTestDatabase& baza) {
    TSetariConexiune setari;
    setari.ServerType = baza.ProviderName;
    setari.Database = baza.Database;
    setari.HostN = baza.Server;
    setari.UserN = baza.UserName;
    setari.Password = baza.Password;
    setari.PortList = QString::number(baza.Port);
    return setari;
}

struct TProbaProductie::TBaza {
    TTestDatabase Test;
    TSqlConnection Con;
    std::optional<TPlantDatabase> Plant;

    explicit TBaza(const QString& server) : Test(NewTestDatabase(server)) {
        // Con must be connected before Plant creates tables through it. Plant is declared after
        // Con, so it is also destroyed first.
        Pregateste(Con, Test);
        Plant.emplace(Con).Create();
    }
};

TProbaProductie::TBaza& TProbaProductie::BazaComuna(const QString& server) {
    static std::map<QString, std::unique_ptr<TBaza>> baze;
    // A new key gives a null pointer. If building TBaza throws, the entry stays null and the next
    // call tries again.
    std::unique_ptr<TBaza>& baza = baze[server];
    if (!baza) baza = std::make_unique<TBaza>(server);
    return *baza;
}

// FBazaMea is declared before FBaza, so it is already set when FBaza chooses between it and the
// shared set.
TProbaProductie::TProbaProductie(const QString& server, bool doarAiMei)
    : FBazaMea(doarAiMei ? std::make_unique<TBaza>(server) : nullptr), FBaza(FBazaMea ? *FBazaMea : BazaComuna(server)),
      FSetari((QFileInfo(u"/dev/shm"_s).isWritable() ? u"/dev/shm"_s : QDir::tempPath()) + u"/proba-XXXXXX"_s) {
    FBaza.Plant->RestoreRows();
    Pregateste(Con, FBaza.Test);
    Nume = FBaza.Plant->Names();
    Azi = FBaza.Plant->Today();

    Setari = ConnectionSettings(FBaza.Test);
    PointSettingsHere();
    for (bool server : {false, true}) Setari.Scrie(server);
}

void TProbaProductie::PointSettingsHere() const {
    const QByteArray folder = QFile::encodeName(FSetari.path());
    qputenv("NVTALVIK_MACHINE_SETTINGS", folder + "/machine");
    qputenv("NVTALVIK_USER_SETTINGS", folder + "/user");
    qputenv("XDG_DATA_HOME", folder + "/data");
}

TProbaProductie::~TProbaProductie() {
    for (const char* nume : {"NVTALVIK_MACHINE_SETTINGS", "NVTALVIK_USER_SETTINGS", "XDG_DATA_HOME"}) qunsetenv(nume);
}

std::unique_ptr<TDataModuleTalvikClient> TProbaProductie::Post(int nrPost, TSetariCreareModul setari) {
    auto dm = std::make_unique<TDataModuleTalvikClient>(std::move(setari));
    // EXPECT lets the function go on and return the module; ASSERT cannot be used where a value is
    // returned.
    EXPECT_EQ(dm->MesajeCreare().Text().toStdString(), "");
    dm->SetNumeStatie(u"Statia 1"_s);
    dm->SetLocatie({});
    dm->SetNrPost(nrPost);
    dm->CitesteSetariPost();
    return dm;
}

QString TProbaProductie::Completat(QString text) const { return FBaza.Plant->Completed(std::move(text)); }

std::unique_ptr<TDataModuleTalvikClient> TProbaProductie::Logat(int nrPost, const QString& cod) {
    auto dm = Post(nrPost);
    EXPECT_TRUE(dm->LoginNVTalvik(cod, true));
    return dm;
}

void TProbaProductie::Executa(const QString& sql, const QVariantList& perechi) { Con.Execute(Completat(sql), perechi); }

QString TProbaProductie::Randuri(const QString& sql) { return RanduriSQL(Con, Completat(sql)); }

int TProbaProductie::Conexiuni() {
    return Randuri(Con.Kind() == svMySQL ? u"SELECT COUNT(*) FROM information_schema.PROCESSLIST WHERE DB=DATABASE()"_s
                                         : u"SELECT COUNT(*) FROM pg_stat_activity WHERE datname=current_database()"_s)
        .toInt();
}

QString RanduriSQL(TSqlConnection& con, const QString& sql) {
    TSqlQuery uq(&con);
    uq.SetSQLText(sql);
    QStringList randuri;
    // Two rows (a, b) and (c, empty) give "a|b", a line break and "c|". No rows give an empty
    // text, as does one row with a single empty value.
    for (uq.Open(); !uq.Eof(); uq.Next()) {
        QStringList valori;
        for (int i = 0; i < uq.FieldCount(); ++i) valori << uq.Fields(i).AsString();
        randuri << valori.join('|');
    }
    return randuri.join('\n');
}
