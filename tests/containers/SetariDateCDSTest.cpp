// Settings behave alike wherever their rows are kept.
#include "containers/SetariDateCDS.h"

#include "KSComponents/data/FunctiiSQL.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "tests/support/TestServers.h"

#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>

namespace {

const QString Tabel = "SetariNVTalvik";

// Each object that Deschide gives is what another program would have.
class Setari : public testing::TestWithParam<QString> {
protected:
    void SetUp() override {
        if (GetParam() == "Archive") {
            ArhivaNVNoua(Folder.filePath("A.nv17b"), 17)->Salveaza();
            ASSERT_EQ(Cache.SetArhivaNVFile("A.nv17b", 17).Rezultat, raDeschisa);
        }
        if (!InBazaDeDate()) return;
        BazaDeDate = NewTestDatabase(GetParam());
        TSqlConnection con;
        BazaDeDate.Assign(con);
        con.Connect();
        const auto tip = [](TFieldType t, int n) { return TipCampSQL(GetParam(), t, true, n, 6); };
        con.Execute(u"CREATE TABLE %1 (Categorie %2, Denumire %2, ValAnsiStr %3, ValStr %4, ValInt INTEGER, "
                    "ValFloat DECIMAL(10,6), ValBool %5, ValBlob %6)"_s.arg(
                        Tabel, tip(ftWideString, 100), tip(ftString, 10485760), tip(ftWideString, 10485760),
                        tip(ftString, 1), tip(ftBlob, 10485760)));
        CreazaIndexSQL(con, Tabel, "Categorie", "Categorie,Denumire", true);
    }

    bool InBazaDeDate() const { return GetParam() != "File" && GetParam() != "Folder" && GetParam() != "Archive"; }

    struct TProgram {
        TSqlConnection Con;
        TSqlQuery Interogare;
        std::unique_ptr<TFolderCache> Cache;
        std::unique_ptr<TSetariDateCDS> Setari;
        TSetariDateCDS* operator->() const { return Setari.get(); }
    };
    std::unique_ptr<TProgram> Deschide() {
        auto p = std::make_unique<TProgram>();
        if (InBazaDeDate()) {
            BazaDeDate.Assign(p->Con);
            p->Con.Connect();
            p->Interogare.SetConnection(&p->Con);
            p->Interogare.SetSQLText("SELECT * FROM " + Tabel);
            p->Setari = std::make_unique<TSetariDateCDS>(p->Interogare);
        } else if (GetParam() == "File") {
            p->Setari = std::make_unique<TSetariDateCDS>(Folder.filePath("Setari.cds"), true, false);
        } else if (GetParam() == "Archive") {
            p->Setari = std::make_unique<TSetariDateCDS>(Cache, "Setari.cds", true, false);
        } else {
            p->Cache = std::make_unique<TFolderCache>(Folder.path(), nullptr, QString(), QString());
            p->Setari = std::make_unique<TSetariDateCDS>(*p->Cache, "Setari.cds", true, false);
        }
        EXPECT_TRUE(p->Setari->FswInitializat);
        return p;
    }

    QTemporaryDir Folder;
    TFolderCache Cache{Folder.path(), nullptr, QString(), QString()};
    TTestDatabase BazaDeDate;
};

INSTANTIATE_TEST_SUITE_P(Locuri, Setari, testing::Values("File", "Folder", "Archive", "SQLite", "MySQL", "PostgreSQL"),
                         TestServerName);

} // namespace

TEST_P(Setari, ValuesOfEveryTypeComeBack) {
    QByteArray octeti;
    for (int i = InBazaDeDate() ? 1 : 0; i < 256; ++i) octeti += char(i); // no server keeps a zero byte in a text
    {
        const auto s = Deschide();
        (*s)->WriteValStr("NVTalvikClientSrv", "Tema", "închisă ☀");
        (*s)->WriteValInt("NVTalvikClientSrv", "Contor", -7);
        (*s)->WriteValFloat("NVTalvikClientSrv", "Norma", 1234.567891);
        (*s)->WriteValBool("NVTalvikClientSrv", "Activ", true);
        (*s)->WriteValBool("NVTalvikClientSrv", "Inactiv", false);
        (*s)->WriteValAnsiStr("EMail", "Parola", octeti);
        EXPECT_EQ((*s)->ReadValStr("NVTalvikClientSrv", "Tema"), "închisă ☀"); // also before it is saved
        (*s)->SalveazaSetari();
    }
    const auto s = Deschide();
    EXPECT_EQ((*s)->ReadValStr("NVTalvikClientSrv", "Tema", "d"), "închisă ☀");
    EXPECT_EQ((*s)->ReadValInt("NVTalvikClientSrv", "Contor", 3), -7);
    EXPECT_EQ((*s)->ReadValFloat("NVTalvikClientSrv", "Norma"), 1234.567891);
    EXPECT_TRUE((*s)->ReadValBool("NVTalvikClientSrv", "Activ"));
    EXPECT_FALSE((*s)->ReadValBool("NVTalvikClientSrv", "Inactiv", true));
    EXPECT_EQ((*s)->ReadValAnsiStr("EMail", "Parola"), octeti);

    // A key that is there gives its empty value, an absent one the default; letter case counts.
    EXPECT_EQ((*s)->ReadValStr("NVTalvikClientSrv", "Contor", "d"), "");
    EXPECT_EQ((*s)->ReadValStr("NVTalvikClientSrv", "contor", "d"), "d");
    EXPECT_EQ((*s)->ReadValInt("nvtalvikclientsrv", "Contor", 3), 3);

    (*s)->InchideFisierSetari();
    EXPECT_EQ((*s)->ReadValInt("NVTalvikClientSrv", "Contor", 3), 3);
}

TEST_P(Setari, KeysAreRenamedCopiedAndDeleted) {
    const auto s = Deschide();
    for (const char* nume : {"Lung A", "Lung B", "Lat A", "lung c"}) (*s)->WriteValStr("Serii", nume, nume);
    (*s)->WriteValInt("Serii", "Lung A", 7);
    (*s)->WriteValInt("Altele", "Lung A", 1);
    (*s)->SalveazaSetari();

    (*s)->SchimbaDenumire("Serii", "Lung A", "Lung A");
    (*s)->SchimbaDenumire("Serii", "absent", "Lung A");
    EXPECT_EQ((*s)->ReadValInt("Serii", "Lung A"), 7);
    (*s)->SchimbaDenumire("Serii", "Lung A", "Lung B");
    (*s)->DubleazaDenumire("Serii", "Lung B", "Nou");
    (*s)->DeleteVal("Serii", "Lat A");
    (*s)->SalveazaSetari();

    const auto altul = Deschide();
    for (const char* nume : {"Lung B", "Nou"}) {
        EXPECT_EQ((*altul)->ReadValStr("Serii", nume), "Lung A");
        EXPECT_EQ((*altul)->ReadValInt("Serii", nume), 7);
    }
    for (const char* nume : {"Lung A", "Lat A"}) EXPECT_EQ((*altul)->ReadValStr("Serii", nume, "d"), "d");

    (*altul)->DeleteVals("Serii", "Lung");
    EXPECT_EQ((*altul)->ReadValStr("Serii", "Lung B", "d"), "d");
    EXPECT_EQ((*altul)->ReadValStr("Serii", "lung c"), "lung c");
    (*altul)->DeleteVals("Serii", "");
    (*altul)->SalveazaSetari();
    const auto ultimul = Deschide();
    EXPECT_EQ((*ultimul)->ReadValStr("Serii", "Nou", "d"), "d");
    EXPECT_EQ((*ultimul)->ReadValInt("Altele", "Lung A"), 1);
}

// Two programs have read the same settings. Neither may undo what the other saves.
TEST_P(Setari, ProgramsShareThem) {
    const auto a = Deschide();
    (*a)->WriteValInt("Posturi", "Comun", 1);
    (*a)->WriteValInt("Posturi", "Sters de A", 1);
    (*a)->WriteValInt("Posturi", "Schimbat de B", 1);
    (*a)->SalveazaSetari();
    const auto b = Deschide();

    (*a)->WriteValInt("Posturi", "Nou", 10);
    (*a)->WriteValInt("Posturi", "Doar A", 11);
    (*a)->WriteValInt("Posturi", "Comun", 12);
    (*a)->DeleteVal("Posturi", "Sters de A");
    (*a)->DeleteVal("Posturi", "Schimbat de B");
    (*b)->WriteValInt("Posturi", "Nou", 20);
    (*b)->WriteValInt("Posturi", "Doar B", 21);
    (*b)->WriteValInt("Posturi", "Schimbat de B", 22);
    (*a)->SalveazaSetari();
    (*b)->SalveazaSetari();

    for (const auto& s : {&b, &std::as_const(b)}) EXPECT_EQ((**s)->ReadValInt("Posturi", "Doar A"), 11);
    const auto s = Deschide();
    const std::pair<const char*, int> asteptate[] = {{"Nou", 20},   {"Doar A", 11},     {"Doar B", 21},
                                                     {"Comun", 12}, {"Sters de A", -1}, {"Schimbat de B", 22}};
    for (const auto& [nume, valoare] : asteptate) EXPECT_EQ((*s)->ReadValInt("Posturi", nume, -1), valoare) << nume;
}

TEST_P(Setari, SavingMayBeBlocked) {
    const auto a = Deschide();
    (*a)->FSalvareSetariBlocata = true;
    (*a)->WriteValInt("A", "B", 1);
    (*a)->SalveazaSetari();
    EXPECT_EQ((*Deschide())->ReadValInt("A", "B"), 0);
    (*a)->ReimprospateazaDacaEstePeServer();
    EXPECT_EQ((*a)->ReadValInt("A", "B"), 1); // still waiting
    (*a)->FSalvareSetariBlocata = false;
    (*a)->SalveazaSetari();
    EXPECT_EQ((*Deschide())->ReadValInt("A", "B"), 1);
}

TEST(SetariInBazaDeDate, WritesOnlyWhatChanges) {
    TSqlConnection con;
    NewTestDatabase("SQLite").Assign(con);
    con.Connect();
    con.Execute("CREATE TABLE S (Categorie VARCHAR(10), Denumire VARCHAR(10), ValFloat REAL, ValBool VARCHAR(1))");
    TSqlQuery q(&con);
    q.SetSQLText("SELECT * FROM S");
    TSetariDateCDS s(q);
    s.WriteValFloat("A", "F", 0.1);
    s.WriteValBool("A", "B", true);
    s.SalveazaSetari();
    EXPECT_FALSE(q.UpdatesPending());
    s.WriteValFloat("A", "F", 0.1 + 1E-10);
    s.WriteValBool("A", "B", true);
    EXPECT_FALSE(q.UpdatesPending());
    s.WriteValFloat("A", "F", 0.11);
    EXPECT_TRUE(q.UpdatesPending());

    // Columns that the table does not have yet.
    EXPECT_EQ(s.ReadValStr("A", "F", "d"), "d");
    EXPECT_THROW(s.WriteValStr("A", "F", ""), EDatabaseError);

    // A name is kept as far as its column reaches, and found by its whole.
    s.WriteValBool("A", "a name longer than its column", true);
    s.WriteValBool("A", "a name longer than its column", false);
    EXPECT_EQ(q.RecordCount(), 3);

    // What another program has written meanwhile.
    con.Execute("INSERT INTO S VALUES ('A', 'Nou', 5, NULL)");
    EXPECT_EQ(s.ReadValFloat("A", "Nou"), 0);
    s.ReimprospateazaDacaEstePeServer();
    EXPECT_EQ(s.ReadValFloat("A", "Nou"), 5);
    EXPECT_EQ(s.ReadValFloat("A", "F"), 0.11);
}

// MySQL takes "Tema" and "tema" for one key.
TEST(SetariInBazaDeDate, KeysThatDifferOnlyInCase) {
    TSqlConnection con;
    NewTestDatabase("MySQL").Assign(con);
    con.Connect();
    con.Execute(
        "CREATE TABLE S (Categorie VARCHAR(10), Denumire VARCHAR(10), ValInt INTEGER, UNIQUE(Categorie, Denumire))");
    TSqlQuery q(&con);
    q.SetSQLText("SELECT * FROM S");
    TSetariDateCDS s(q);
    s.WriteValInt("A", "Tema", 1);
    s.SalveazaSetari();
    s.WriteValInt("A", "tema", 2);
    s.WriteValInt("A", "Alta", 3);
    s.SalveazaSetari();
    EXPECT_EQ(s.ReadValInt("A", "tema"), 2);
    EXPECT_EQ(s.ReadValInt("A", "Alta"), 3);
    EXPECT_EQ(q.RecordCount(), 2);
}

TEST(SetariInFisier, MissingAndDamagedFiles) {
    QTemporaryDir folder;
    const QString cale = folder.filePath("SetariLocale.cds");
    QStringList mesaje;
    const TArataMesaj mesaj = [&mesaje](const QString& text) { mesaje.push_back(text); };
    {
        TSetariDateCDS s(cale, false, true, mesaj);
        EXPECT_FALSE(s.FswInitializat);
        s.WriteValInt("A", "B", 1);
        s.SalveazaSetari();
        EXPECT_EQ(s.ReadValInt("A", "B", 5), 5);
        EXPECT_FALSE(QFile::exists(cale));
    }
    const QByteArray defect = "\x96\x19\xE0\xBD cut short";
    QFile fisier(cale);
    ASSERT_TRUE(fisier.open(QIODevice::ReadWrite));
    fisier.write(defect);
    fisier.flush();
    fisier.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
    EXPECT_FALSE(TSetariDateCDS(cale, true, false, mesaj).FswInitializat);
    EXPECT_EQ(mesaje.size(), 1);
    fisier.seek(0);
    EXPECT_EQ(fisier.readAll(), defect);

    TSetariDateCDS s(cale, false, true, mesaj);
    EXPECT_EQ(mesaje.size(), 2);
    s.WriteValInt("A", "B", 1);
    s.SalveazaSetari();
    EXPECT_EQ(TSetariDateCDS(cale, false, false).ReadValInt("A", "B"), 1);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("SetariLocale.cds"));
}

TEST(SetariInFisier, DuplicateKeys) {
    QTemporaryDir folder;
    const QString cale = folder.filePath("SetariDate.cds");
    TSetariDateCDS(cale, true, false).FswInitializat;
    TKSClientDataSet tabel;
    tabel.LoadFromFile(cale);
    const struct {
        const char *Categorie, *Denumire, *ValStr;
    } randuri[] = {{"Export", "CFU", "secret"}, {"Export", "CFU", "secret"}, {"Export", "CFU", "vechi"},
                   {"Liste", "X", "a"},         {"Liste", "X", "b"},         {"Liste", "x", "c"}};
    for (const auto& r : randuri) {
        tabel.Append();
        tabel.FieldByName("Categorie").SetAsString(r.Categorie);
        tabel.FieldByName("Denumire").SetAsString(r.Denumire);
        tabel.FieldByName("ValStr").SetAsString(r.ValStr);
        tabel.Post();
    }
    tabel.SaveToFile(cale);

    TSetariDateCDS s(cale, false, false);
    EXPECT_EQ(s.ReadValStr("Export", "CFU"), "secret"); // the first row
    QStringList linii;
    EXPECT_EQ(s.EliminaCheiDuplicate([&linii](const QString& linie) { linii.push_back(linie); }), 3);
    EXPECT_EQ(linii, QStringList({"SetariDate duplicate key \"Export\";\"CFU\" - kept [***], discarded [***]",
                                  "SetariDate duplicate key \"Liste\";\"X\" - kept [a], discarded [b]"}));
    s.SalveazaSetari();
    tabel.LoadFromFile(cale);
    EXPECT_EQ(tabel.RecordCount(), 3);
    EXPECT_EQ(TSetariDateCDS(cale, false, false).EliminaCheiDuplicate({}), 0);
}
