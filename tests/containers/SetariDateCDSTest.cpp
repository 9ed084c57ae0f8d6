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

const QString Tabel = u"SetariNVTalvik"_s;

// Each object that Deschide gives is what another program would have.
class Setari : public testing::TestWithParam<QString> {
protected:
    // "File" and "Folder" need no preparation, as Deschide lets the settings create their own
    // file. An archive or a table has to exist beforehand.
    void SetUp() override {
        if (GetParam() == u"Archive"_s) {
            ArhivaNVNoua(Folder.filePath(u"A.nv17b"_s), 17)->Salveaza();
            ASSERT_EQ(Cache.SetArhivaNVFile(u"A.nv17b"_s, 17).Rezultat, raDeschisa);
        }
        if (!InBazaDeDate()) return;
        BazaDeDate = NewTestDatabase(GetParam());
        TSqlConnection con;
        BazaDeDate.Assign(con);
        con.Connect();
        // Column types are named differently by each server, so they are asked for by the name of
        // the server under test.
        const auto tip = [](TFieldType t, int n) { return TipCampSQL(GetParam(), t, true, n, 6); };
        con.Execute(u"CREATE TABLE %1 (Categorie %2, Denumire %2, ValAnsiStr %3, ValStr %4, ValInt INTEGER, "
                    "ValFloat DECIMAL(10,6), ValBool %5, ValBlob %6)"_s.arg(
                        Tabel, tip(ftWideString, 100), tip(ftString, 10485760), tip(ftWideString, 10485760),
                        tip(ftString, 1), tip(ftBlob, 10485760)));
        CreazaIndexSQL(con, Tabel, u"Categorie"_s, u"Categorie,Denumire"_s, true);
    }

    // Whatever is not one of these three is the name of a server and is passed on as such to
    // NewTestDatabase and TipCampSQL.
    bool InBazaDeDate() const {
        return GetParam() != u"File"_s && GetParam() != u"Folder"_s && GetParam() != u"Archive"_s;
    }

    // The order of the members matters: they are destroyed from the last to the first, so the
    // settings go before the cache or query they work on, and the query before its connection.
    struct TProgram {
        TSqlConnection Con;
        TSqlQuery Interogare;
        std::unique_ptr<TFolderCache> Cache;
        std::unique_ptr<TSetariDateCDS> Setari;
        // Lets a test write (*s)->ReadValInt(...) on the pointer that Deschide returns and reach
        // the settings directly.
        TSetariDateCDS* operator->() const { return Setari.get(); }
    };
    // Programs on a server have a connection each and those on a folder a cache each, so they
    // share nothing but the stored rows.
    std::unique_ptr<TProgram> Deschide() {
        auto p = std::make_unique<TProgram>();
        if (InBazaDeDate()) {
            BazaDeDate.Assign(p->Con);
            p->Con.Connect();
            p->Interogare.SetConnection(&p->Con);
            p->Interogare.SetSQLText(u"SELECT * FROM "_s + Tabel);
            p->Setari = std::make_unique<TSetariDateCDS>(p->Interogare);
        } else if (GetParam() == u"File"_s) {
            p->Setari = std::make_unique<TSetariDateCDS>(Folder.filePath(u"Setari.cds"_s), true, false);
        } else if (GetParam() == u"Archive"_s) {
            // All programs of this case work on the cache of the fixture, because that is where
            // SetUp opened the archive.
            p->Setari = std::make_unique<TSetariDateCDS>(Cache, "Setari.cds", true, false);
        } else {
            p->Cache = std::make_unique<TFolderCache>(Folder.path(), nullptr, QString(), QString());
            p->Setari = std::make_unique<TSetariDateCDS>(*p->Cache, "Setari.cds", true, false);
        }
        // Not fatal, since a function that returns a value cannot use ASSERT; the object is
        // returned all the same.
        EXPECT_TRUE(p->Setari->FswInitializat);
        return p;
    }

    QTemporaryDir Folder;
    // Has to stand after Folder, whose path it is built from; it is also destroyed before the
    // folder is removed.
    TFolderCache Cache{Folder.path(), nullptr, QString(), QString()};
    TTestDatabase BazaDeDate;
};

INSTANTIATE_TEST_SUITE_P(Locuri, Setari, testing::Values("File", "Folder", "Archive", "SQLite", "MySQL", "PostgreSQL"),
                         TestServerName);

} // namespace

TEST_P(Setari, ValuesOfEveryTypeComeBack) {
    QByteArray octeti;
    // Every byte value once, 256 of them or 255 on a server, so that any conversion between
    // character sets would change the result.
    for (int i = InBazaDeDate() ? 1 : 0; i < 256; ++i) octeti += char(i); // no server keeps a zero byte in a text
    {
        // The block ends this program before the next one opens, so the values below can only come
        // from where they were stored.
        const auto s = Deschide();
        (*s)->WriteValStr(u"NVTalvikClientSrv"_s, u"Tema"_s, u"închisă ☀"_s);
        (*s)->WriteValInt(u"NVTalvikClientSrv"_s, u"Contor"_s, -7);
        (*s)->WriteValFloat(u"NVTalvikClientSrv"_s, u"Norma"_s, 1234.567891);
        (*s)->WriteValBool(u"NVTalvikClientSrv"_s, u"Activ"_s, true);
        (*s)->WriteValBool(u"NVTalvikClientSrv"_s, u"Inactiv"_s, false);
        (*s)->WriteValAnsiStr(u"EMail"_s, u"Parola"_s, octeti);
        EXPECT_EQ((*s)->ReadValStr(u"NVTalvikClientSrv"_s, u"Tema"_s), "închisă ☀"); // also before it is saved
        (*s)->SalveazaSetari();
    }
    const auto s = Deschide();
    EXPECT_EQ((*s)->ReadValStr(u"NVTalvikClientSrv"_s, u"Tema"_s, u"d"_s), "închisă ☀");
    EXPECT_EQ((*s)->ReadValInt(u"NVTalvikClientSrv"_s, u"Contor"_s, 3), -7);
    // Four digits before and six after the point just fill the DECIMAL(10,6) column, so exact
    // equality can be asked of the servers too.
    EXPECT_EQ((*s)->ReadValFloat(u"NVTalvikClientSrv"_s, u"Norma"_s), 1234.567891);
    EXPECT_TRUE((*s)->ReadValBool(u"NVTalvikClientSrv"_s, u"Activ"_s));
    // The default is the opposite of the stored value; a lost row would give true.
    EXPECT_FALSE((*s)->ReadValBool(u"NVTalvikClientSrv"_s, u"Inactiv"_s, true));
    EXPECT_EQ((*s)->ReadValAnsiStr(u"EMail"_s, u"Parola"_s), octeti);

    // A key that is there gives its empty value, an absent one the default; letter case counts.
    EXPECT_EQ((*s)->ReadValStr(u"NVTalvikClientSrv"_s, u"Contor"_s, u"d"_s), "");
    EXPECT_EQ((*s)->ReadValStr(u"NVTalvikClientSrv"_s, u"contor"_s, u"d"_s), "d");
    EXPECT_EQ((*s)->ReadValInt(u"nvtalvikclientsrv"_s, u"Contor"_s, 3), 3);

    (*s)->InchideFisierSetari();
    // After closing, reading still works but finds nothing: the default 3 comes back instead of
    // -7.
    EXPECT_EQ((*s)->ReadValInt(u"NVTalvikClientSrv"_s, u"Contor"_s, 3), 3);
}

TEST_P(Setari, KeysAreRenamedCopiedAndDeleted) {
    const auto s = Deschide();
    // Each key holds its own name as text, which later tells what row a renamed or copied key came
    // from.
    for (const char* nume : {"Lung A", "Lung B", "Lat A", "lung c"}) (*s)->WriteValStr(u"Serii"_s, nume, nume);
    (*s)->WriteValInt(u"Serii"_s, u"Lung A"_s, 7);
    (*s)->WriteValInt(u"Altele"_s, u"Lung A"_s, 1);
    (*s)->SalveazaSetari();

    (*s)->SchimbaDenumire(u"Serii"_s, u"Lung A"_s, u"Lung A"_s);
    (*s)->SchimbaDenumire(u"Serii"_s, u"absent"_s, u"Lung A"_s);
    // Renaming a key to itself must not delete it, and renaming an absent key must leave the
    // target alone. A rename that cleared the target first would lose the 7 in both cases.
    EXPECT_EQ((*s)->ReadValInt(u"Serii"_s, u"Lung A"_s), 7);
    (*s)->SchimbaDenumire(u"Serii"_s, u"Lung A"_s, u"Lung B"_s);
    (*s)->DubleazaDenumire(u"Serii"_s, u"Lung B"_s, u"Nou"_s);
    (*s)->DeleteVal(u"Serii"_s, u"Lat A"_s);
    (*s)->SalveazaSetari();

    const auto altul = Deschide();
    for (const char* nume : {"Lung B", "Nou"}) {
        // The row renamed from "Lung A" has replaced the old "Lung B", and "Nou" is a copy of it.
        // Text and number both moved, so a rename or copy takes the whole row and not a single
        // value.
        EXPECT_EQ((*altul)->ReadValStr(u"Serii"_s, nume), "Lung A");
        EXPECT_EQ((*altul)->ReadValInt(u"Serii"_s, nume), 7);
    }
    for (const char* nume : {"Lung A", "Lat A"}) EXPECT_EQ((*altul)->ReadValStr(u"Serii"_s, nume, u"d"_s), "d");

    (*altul)->DeleteVals(u"Serii"_s, u"Lung"_s);
    // "Lung" is taken as the beginning of the name and letter case counts: "Lung B" goes, "lung c"
    // stays.
    EXPECT_EQ((*altul)->ReadValStr(u"Serii"_s, u"Lung B"_s, u"d"_s), "d");
    EXPECT_EQ((*altul)->ReadValStr(u"Serii"_s, u"lung c"_s), "lung c");
    (*altul)->DeleteVals(u"Serii"_s, u""_s);
    (*altul)->SalveazaSetari();
    const auto ultimul = Deschide();
    // An empty beginning fits every name and empties the category, but only that one: "Altele"
    // keeps its key.
    EXPECT_EQ((*ultimul)->ReadValStr(u"Serii"_s, u"Nou"_s, u"d"_s), "d");
    EXPECT_EQ((*ultimul)->ReadValInt(u"Altele"_s, u"Lung A"_s), 1);
}

// Two programs have read the same settings. Neither may undo what the other saves.
TEST_P(Setari, ProgramsShareThem) {
    const auto a = Deschide();
    (*a)->WriteValInt(u"Posturi"_s, u"Comun"_s, 1);
    (*a)->WriteValInt(u"Posturi"_s, u"Sters de A"_s, 1);
    (*a)->WriteValInt(u"Posturi"_s, u"Schimbat de B"_s, 1);
    (*a)->SalveazaSetari();
    // Opened after the first save, so both start from the same three keys. What follows stays
    // unsaved on both sides until a saves first and b second.
    const auto b = Deschide();

    (*a)->WriteValInt(u"Posturi"_s, u"Nou"_s, 10);
    (*a)->WriteValInt(u"Posturi"_s, u"Doar A"_s, 11);
    (*a)->WriteValInt(u"Posturi"_s, u"Comun"_s, 12);
    (*a)->DeleteVal(u"Posturi"_s, u"Sters de A"_s);
    (*a)->DeleteVal(u"Posturi"_s, u"Schimbat de B"_s);
    (*b)->WriteValInt(u"Posturi"_s, u"Nou"_s, 20);
    (*b)->WriteValInt(u"Posturi"_s, u"Doar B"_s, 21);
    (*b)->WriteValInt(u"Posturi"_s, u"Schimbat de B"_s, 22);
    (*a)->SalveazaSetari();
    (*b)->SalveazaSetari();

    // b finds the row of a after its own save, without being opened again.
    for (const auto& s : {&b, &std::as_const(b)}) EXPECT_EQ((**s)->ReadValInt(u"Posturi"_s, u"Doar A"_s), 11);
    const auto s = Deschide();
    // Where both wrote, the later save wins: "Nou" goes from 10 to 20. b had read "Comun" as 1 but
    // never wrote it, so the 12 of a stays. "Schimbat de B" was deleted by a when b saved its
    // change, and it has to come back with 22 instead of the change being lost.
    const std::pair<const char*, int> asteptate[] = {{"Nou", 20},   {"Doar A", 11},     {"Doar B", 21},
                                                     {"Comun", 12}, {"Sters de A", -1}, {"Schimbat de B", 22}};
    for (const auto& [nume, valoare] : asteptate) EXPECT_EQ((*s)->ReadValInt(u"Posturi"_s, nume, -1), valoare) << nume;
}

TEST_P(Setari, SavingMayBeBlocked) {
    const auto a = Deschide();
    (*a)->FSalvareSetariBlocata = true;
    (*a)->WriteValInt(u"A"_s, u"B"_s, 1);
    (*a)->SalveazaSetari();
    // A program opened now gets the default 0, so nothing has reached the storage.
    EXPECT_EQ((*Deschide())->ReadValInt(u"A"_s, u"B"_s), 0);
    (*a)->ReimprospateazaDacaEstePeServer();
    // The key does not exist in the storage yet; a refresh that simply took over the stored rows
    // would drop it.
    EXPECT_EQ((*a)->ReadValInt(u"A"_s, u"B"_s), 1); // still waiting
    (*a)->FSalvareSetariBlocata = false;
    (*a)->SalveazaSetari();
    // The change goes out with the next save after unblocking, without being written a second
    // time.
    EXPECT_EQ((*Deschide())->ReadValInt(u"A"_s, u"B"_s), 1);
}

TEST(SetariInBazaDeDate, WritesOnlyWhatChanges) {
    TSqlConnection con;
    NewTestDatabase(u"SQLite"_s).Assign(con);
    con.Connect();
    con.Execute(u"CREATE TABLE S (Categorie VARCHAR(10), Denumire VARCHAR(10), ValFloat REAL, ValBool VARCHAR(1))"_s);
    // The settings work on this very query, so its UpdatesPending shows whether a write has really
    // changed a row.
    TSqlQuery q(&con);
    q.SetSQLText(u"SELECT * FROM S"_s);
    TSetariDateCDS s(q);
    s.WriteValFloat(u"A"_s, u"F"_s, 0.1);
    s.WriteValBool(u"A"_s, u"B"_s, true);
    s.SalveazaSetari();
    EXPECT_FALSE(q.UpdatesPending());
    // Numbers that differ by as little as 1E-10 count as equal and cause no update, while the step
    // from 0.1 to 0.11 below does.
    s.WriteValFloat(u"A"_s, u"F"_s, 0.1 + 1E-10);
    s.WriteValBool(u"A"_s, u"B"_s, true);
    EXPECT_FALSE(q.UpdatesPending());
    s.WriteValFloat(u"A"_s, u"F"_s, 0.11);
    EXPECT_TRUE(q.UpdatesPending());

    // Columns that the table does not have yet.
    EXPECT_EQ(s.ReadValStr(u"A"_s, u"F"_s, u"d"_s), "d");
    // Reading from a missing column is forgiven with the default; writing to one throws, as the
    // value would have nowhere to go.
    EXPECT_THROW(s.WriteValStr(u"A"_s, u"F"_s, u""_s), EDatabaseError);

    // A name is kept as far as its column reaches, and found by its whole.
    s.WriteValBool(u"A"_s, u"a name longer than its column"_s, true);
    // The column holds ten characters, so the row is named "a name lon". The second write must
    // find that row again, or it would add another one.
    s.WriteValBool(u"A"_s, u"a name longer than its column"_s, false);
    // "F", "B" and the shortened name.
    EXPECT_EQ(q.RecordCount(), 3);

    // What another program has written meanwhile.
    con.Execute(u"INSERT INTO S VALUES ('A', 'Nou', 5, NULL)"_s);
    // Reads come from the rows fetched earlier, so the new row stays unseen until the refresh.
    EXPECT_EQ(s.ReadValFloat(u"A"_s, u"Nou"_s), 0);
    s.ReimprospateazaDacaEstePeServer();
    EXPECT_EQ(s.ReadValFloat(u"A"_s, u"Nou"_s), 5);
    // This value was never saved, so the refresh must have carried it over onto the newly read
    // rows.
    EXPECT_EQ(s.ReadValFloat(u"A"_s, u"F"_s), 0.11);
}

// MySQL takes "Tema" and "tema" for one key.
TEST(SetariInBazaDeDate, KeysThatDifferOnlyInCase) {
    TSqlConnection con;
    NewTestDatabase(u"MySQL"_s).Assign(con);
    con.Connect();
    con.Execute(
        u"CREATE TABLE S (Categorie VARCHAR(10), Denumire VARCHAR(10), ValInt INTEGER, UNIQUE(Categorie, Denumire))"_s);
    TSqlQuery q(&con);
    q.SetSQLText(u"SELECT * FROM S"_s);
    TSetariDateCDS s(q);
    s.WriteValInt(u"A"_s, u"Tema"_s, 1);
    s.SalveazaSetari();
    // To the settings this is a new key, but to the unique index it is the "Tema" already stored,
    // so a plain insert would be refused.
    s.WriteValInt(u"A"_s, u"tema"_s, 2);
    s.WriteValInt(u"A"_s, u"Alta"_s, 3);
    s.SalveazaSetari();
    EXPECT_EQ(s.ReadValInt(u"A"_s, u"tema"_s), 2);
    // The clash over "tema" must not keep the other changes of the same save from being stored.
    EXPECT_EQ(s.ReadValInt(u"A"_s, u"Alta"_s), 3);
    // "Alta" and a single row for both spellings.
    EXPECT_EQ(q.RecordCount(), 2);
}

TEST(SetariInFisier, MissingAndDamagedFiles) {
    QTemporaryDir folder;
    const QString cale = folder.filePath(u"SetariLocale.cds"_s);
    QStringList mesaje;
    const TArataMesaj mesaj = [&mesaje](const QString& text) { mesaje.push_back(text); };
    {
        // The second argument decides whether a missing file is created. Without it the object
        // stays unusable but harmless: writes and saves do nothing, and reads give the default.
        TSetariDateCDS s(cale, false, true, mesaj);
        EXPECT_FALSE(s.FswInitializat);
        s.WriteValInt(u"A"_s, u"B"_s, 1);
        s.SalveazaSetari();
        EXPECT_EQ(s.ReadValInt(u"A"_s, u"B"_s, 5), 5);
        EXPECT_FALSE(QFile::exists(cale));
    }
    const QByteArray defect = "\x96\x19\xE0\xBD cut short";
    QFile fisier(cale);
    ASSERT_TRUE(fisier.open(QIODevice::ReadWrite));
    fisier.write(defect);
    // QFile buffers what is written; without the flush the settings would find an empty file.
    fisier.flush();
    // Comes after the flush, because a later write would set the time anew.
    fisier.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
    // A damaged file is reported and left as it is, even though a missing one might be created
    // here.
    EXPECT_FALSE(TSetariDateCDS(cale, true, false, mesaj).FswInitializat);
    EXPECT_EQ(mesaje.size(), 1);
    fisier.seek(0);
    EXPECT_EQ(fisier.readAll(), defect);

    // With the third argument true the damage is reported as well, but the settings can be used
    // and the save replaces the file.
    TSetariDateCDS s(cale, false, true, mesaj);
    EXPECT_EQ(mesaje.size(), 2);
    s.WriteValInt(u"A"_s, u"B"_s, 1);
    s.SalveazaSetari();
    EXPECT_EQ(TSetariDateCDS(cale, false, false).ReadValInt(u"A"_s, u"B"_s), 1);
    // No copy of the damaged file and no temporary file stays beside it.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("SetariLocale.cds"));
}

TEST(SetariInFisier, DuplicateKeys) {
    QTemporaryDir folder;
    const QString cale = folder.filePath(u"SetariDate.cds"_s);
    // Only the construction matters: it creates an empty file with the columns of the settings,
    // which the table then loads.
    TSetariDateCDS(cale, true, false).FswInitializat;
    TKSClientDataSet tabel;
    tabel.LoadFromFile(cale);
    // Three cases: a repeat with the same value, a repeat with another value, and a name that
    // differs only in case and so is a key of its own.
    const struct {
        const char *Categorie, *Denumire, *ValStr;
    } randuri[] = {{"Export", "CFU", "secret"}, {"Export", "CFU", "secret"}, {"Export", "CFU", "vechi"},
                   {"Liste", "X", "a"},         {"Liste", "X", "b"},         {"Liste", "x", "c"}};
    // The rows go into the file through a plain table, since writing through the settings would
    // change the existing row instead of adding a second one.
    for (const auto& r : randuri) {
        tabel.Append();
        tabel.FieldByName(u"Categorie"_s).SetAsString(r.Categorie);
        tabel.FieldByName(u"Denumire"_s).SetAsString(r.Denumire);
        tabel.FieldByName(u"ValStr"_s).SetAsString(r.ValStr);
        tabel.Post();
    }
    tabel.SaveToFile(cale);

    TSetariDateCDS s(cale, false, false);
    EXPECT_EQ(s.ReadValStr(u"Export"_s, u"CFU"_s), "secret"); // the first row
    QStringList linii;
    // Two rows of "CFU" and one of "X" go, the first of each key stays.
    EXPECT_EQ(s.EliminaCheiDuplicate([&linii](const QString& linie) { linii.push_back(linie); }), 3);
    // Three rows are removed but only two lines appear, as a repeat with an equal value goes
    // without a message. The values under "Export" are masked, those under "Liste" are shown.
    EXPECT_EQ(linii, QStringList({u"SetariDate duplicate key \"Export\";\"CFU\" - kept [***], discarded [***]"_s,
                                  u"SetariDate duplicate key \"Liste\";\"X\" - kept [a], discarded [b]"_s}));
    // Until this save the duplicates are gone only in memory.
    s.SalveazaSetari();
    tabel.LoadFromFile(cale);
    EXPECT_EQ(tabel.RecordCount(), 3);
    // A second run finds nothing to remove; an empty function may be passed for the messages.
    EXPECT_EQ(TSetariDateCDS(cale, false, false).EliminaCheiDuplicate({}), 0);
}
