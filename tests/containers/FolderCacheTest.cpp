// A container answers alike whether its files lie in an archive or in its folder.
#include "containers/FolderCache.h"

#include "KSComponents/files/ZipMemorie.h"
#include "KSComponents/system/GestiuneContainere.h"
#include "tests/containers/ContainerDeProba.h"

#include <QBuffer>
#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// Runs a folder cache on real temporary folders and compares the tables, files, dates and error
// texts that come back. Tests of the Container fixture run twice, once per storage: they write
// through one cache, have the archive saved, and often read through a second cache on the same
// folder, so that what reached the disk is what counts. The ArhivaNV tests build archives
// themselves, partly with plain ZIP calls, and look at opening, checksum, saving and replacement
// on disk. Small helpers turn files, tables and exceptions into values that can be compared, and
// plant files without the cache knowing.
const QString Arhiva = u"Proba.nv17b"_s;

// A file that cannot be opened gives "(none)", so it cannot be mistaken for an empty one, which
// gives an empty array.
QByteArray Octeti(const QString& cale) {
    QFile fisier(cale);
    return fisier.open(QIODevice::ReadOnly) ? fisier.readAll() : QByteArray("(none)");
}

// As a program left it long ago.
void Scrie(const QString& cale, const QByteArray& continut) {
    QFile fisier(cale);
    // A failed ASSERT returns from this helper alone; the calling test records the failure and
    // goes on.
    ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    fisier.write(continut);
    // The bytes must leave the buffer before the time is set, since a later write would move the
    // modification time back to now.
    fisier.flush();
    fisier.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
}

// Runs the operation and turns its outcome into a comparable string: the message of an Exception,
// or "(none)" if nothing was thrown. Comparing with "(none)" therefore asks whether it failed at
// all. Exceptions of other types pass through and fail the test.
template <class T>
std::string Eroare(const T& operatie) {
    try {
        operatie();
        return "(none)";
    } catch (const Exception& e) {
        return e.what();
    }
}

// The whole table as bytes.
QByteArray Continut(const TKSClientDataSet& tabel) {
    // With no array given, the buffer writes into one of its own, which data() returns at the end.
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    ScrieDataPacket(memorie, tabel.Contents());
    return memorie.data();
}

// Fixture whose parameter chooses the storage: true puts the files into an archive inside the
// container's folder, false leaves them loose in that folder.
class Container : public testing::TestWithParam<bool> {
protected:
    void SetUp() override {
        // Cache is a member and so already constructed when its folder is made here. If this
        // fails, the test framework skips the test body.
        ASSERT_TRUE(QDir(Radacina.path()).mkdir(u"Date Proba"_s));
        if (!InArhiva()) return;
        // The archive has to be on disk before it is set, because setting an absent one answers
        // raLipsa.
        ArhivaNVNoua(Folder() + Arhiva, 17)->Salveaza();
        ASSERT_EQ(Cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    }
    bool InArhiva() const { return GetParam(); }
    // Ends with a slash, so that a file name can be appended directly.
    QString Folder() const { return Radacina.path() + u"/Date Proba/"_s; }

    // What another engine sees that opens the container now.
    std::unique_ptr<TFolderCache> Altul() {
        // Changes to an archive stay in memory until saved; without this call the second cache
        // would open the archive as it was before them.
        Cache.ArhivaNV_SaveMemoryArchive();
        auto altul = std::make_unique<TFolderCache>(Folder(), nullptr, Radacina.path(), "Proba");
        // In the folder variant no archive is set and raDeschisa is compared with itself. EXPECT
        // is used because ASSERT cannot stand in a function that returns a value.
        EXPECT_EQ(InArhiva() ? altul->SetArhivaNVFile(Arhiva, 17).Rezultat : raDeschisa, raDeschisa);
        return altul;
    }

    // Declared before Cache, whose initializer reads this path; on destruction the cache goes
    // first and the folder is removed after it.
    QTemporaryDir Radacina;
    TFolderCache Cache{Folder(), nullptr, Radacina.path(), u"Proba"_s};
};

// Bool() yields false and true, and the lambda gives each run a readable suffix in place of a
// number.
INSTANTIATE_TEST_SUITE_P(Locuri, Container, testing::Bool(),
                         [](const auto& info) { return info.param ? "Archive" : "Folder"; });

} // namespace

TEST_P(Container, EveryCatalogueTableOpensByItsName) {
    int tabele = 0;
    // The bytes of each table as written, by table name; everything read back later is compared
    // with them.
    std::map<QString, QByteArray> scrise;
    // A second cache on the root path, for the tables that do not belong to a container.
    TFolderCache radacina(Radacina.path(), nullptr, QString(), QString());
    const std::vector<TTabelProba> toate = TabeleProba();
    for (const TTabelProba& t : toate) {
        TKSClientDataSet tabel;
        tabel.SetContents(RanduriProba(t.Campuri, 40));
        scrise[t.Nume] = Continut(tabel);
        ++tabele;
        // A table without a file name is not saved here. Its bytes alone are kept, and the second
        // loop stores them inside a blob.
        if (!t.Fisier.isEmpty()) (t.InContainer ? Cache : radacina).SaveTable(tabel, t.Fisier);
    }
    // Pins the size of the catalogue: a table added to or dropped from TabeleProba() fails here
    // until the number is adapted.
    EXPECT_EQ(tabele, 93);

    const auto cache = Altul();
    for (const TTabelProba& t : toate) {
        TKSClientDataSet tabel;
        if (t.Fisier.isEmpty()) { // inside another table
            // Such a table travels as the blob of a host table, which is saved and opened through
            // the cache, and is then loaded from the blob's bytes.
            TKSClientDataSet gazda;
            gazda.FieldDefs().Add(u"Tabel"_s, ftBlob);
            gazda.CreateDataSet();
            gazda.Append();
            gazda.FieldByName(u"Tabel"_s).SetAsBytes(scrise[t.Nume]);
            gazda.Post();
            cache->SaveTable(gazda, u"Gazda.cds"_s);
            cache->OpenTable(gazda, u"gazda.CDS"_s);
            QBuffer memorie;
            // setData() has to come before open(), because an open QBuffer ignores it.
            memorie.setData(gazda.FieldByName(u"Tabel"_s).AsBytes());
            memorie.open(QIODevice::ReadOnly);
            tabel.LoadFromStream(memorie);
            EXPECT_EQ(Continut(tabel), scrise[t.Nume]) << t.Nume.toStdString();
            continue;
        }
        TFolderCache& loc = t.InContainer ? *cache : radacina;
        // Cutting four characters drops the extension: TableExists() takes "Valuta" where
        // OpenTable() takes "Valuta.cds".
        EXPECT_TRUE(loc.TableExists(t.Fisier.chopped(4))) << t.Nume.toStdString();
        // All three spellings must reach the same file, in the folder variant too, where a file
        // system may itself tell upper from lower case.
        for (const QString& nume : {t.Fisier, t.Fisier.toUpper(), t.Fisier.toLower()}) {
            loc.OpenTable(tabel, nume);
            EXPECT_EQ(Continut(tabel), scrise[t.Nume]) << nume.toStdString();
        }
    }
}

TEST_P(Container, FilesByName) {
    // Saved with a slash and mixed case, then asked for with a backslash and other case: both must
    // name one file.
    Cache.SaveFile("png", u"Images/Maner.png"_s);
    // The empty string in the middle and the letter outside ASCII must survive. Each string, the
    // last one too, is written with "\r\n" after it, and the text is UTF-8 without a byte order
    // mark.
    Cache.SaveStrings({u"unu"_s, u""_s, u"doi ă"_s}, u"ScriptFunctii.txt"_s);
    // Two of these match inside FormePredef, "a.cfu.txt" has another extension, and "c.cfu" lies
    // outside that folder.
    for (const char* nume : {"FormePredef\\Standard\\b.cfu", "FormePredef\\a.CFU", "FormePredef\\a.cfu.txt", "c.cfu"})
        Cache.SaveFile("x", nume);
    const auto cache = Altul();
    EXPECT_TRUE(cache->FileExists2(u"images\\MANER.png"_s));
    EXPECT_EQ(cache->OpenFile(u"images\\MANER.png"_s), "png");
    EXPECT_EQ(cache->OpenFile(u"ScriptFunctii.txt"_s), QByteArray("unu\r\n\r\ndoi ă\r\n"));
    EXPECT_EQ(cache->OpenStrings(u"SCRIPTFUNCTII.TXT"_s), QStringList({u"unu"_s, u""_s, u"doi ă"_s}));
    // Results are relative to the folder asked for and keep their stored spelling. The folder may
    // end with a backslash or not, and the extension may come with or without its dot and in any
    // case.
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive(u"formepredef\\"_s, u".cfu"_s),
              QStringList({u"a.CFU"_s, u"Standard\\b.cfu"_s}));
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive(u"FormePredef"_s, u"CFU"_s),
              QStringList({u"a.CFU"_s, u"Standard\\b.cfu"_s}));
    // An empty folder name searches the whole container: a.CFU, b.cfu and c.cfu make 3.
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive(u""_s, u"cfu"_s).size(), 3);
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive(u"Absent"_s, u"cfu"_s), QStringList());

    const double varsta = TDateTime::Now() - cache->GetFileDate(u"c.cfu"_s);
    // The difference is in days, so 1.0 / 1440 is one minute. The absolute value also allows a
    // stored time slightly ahead of the clock.
    EXPECT_LT(std::abs(varsta), 1.0 / 1440);
    // Dates carry no milliseconds in either storage, even where the file system keeps finer times.
    EXPECT_EQ(cache->GetFileDate(u"c.cfu"_s).Parti().MSec, 0);

    cache->DeleteFile(u"C.CFU"_s);
    // Deleting a file that is already gone must pass without an exception.
    cache->DeleteFile(u"C.CFU"_s);
    EXPECT_FALSE(cache->FileExists2(u"c.cfu"_s));
    EXPECT_TRUE(cache->GetFileDate(u"c.cfu"_s).IsZero());
    // The byte order mark must not end up in the first string, and a lone "\n" separates lines as
    // well as "\r\n" does.
    cache->SaveFile("\xEF\xBB\xBFunu\ndoi", u"Linii.txt"_s);
    EXPECT_EQ(cache->OpenStrings(u"Linii.txt"_s), QStringList({u"unu"_s, u"doi"_s}));
    cache->SaveFile("", u"Gol.txt"_s);
    // An empty file gives no strings at all, not one empty string.
    EXPECT_EQ(cache->OpenStrings(u"Gol.txt"_s), QStringList());
}

TEST_P(Container, WhatIsAbsentOrOutside) {
    // Lies one level above the container, exactly where "..\\SetariLocale.cds" would lead if it
    // were followed.
    Scrie(Radacina.filePath(u"SetariLocale.cds"_s), "not ours");
    // Error texts begin with the place searched; in an archive its file name stands like a folder,
    // as in "Proba.nv17b/Absent.cds".
    const QString unde = InArhiva() ? Cache.FFolder + Arhiva + u"/"_s : Cache.FFolder;
    for (const QString nume : {"Absent.cds", "..\\SetariLocale.cds", "C:\\x", "/etc/passwd", ""}) {
        EXPECT_FALSE(Cache.FileExists2(nume));
        EXPECT_TRUE(Cache.GetFileDate(nume).IsZero());
        const std::string text = (unde + nume + u"\r\nFile not found!"_s).toStdString();
        EXPECT_EQ(Eroare([&] { Cache.OpenFile(nume); }), text);
        EXPECT_EQ(Eroare([&] { Cache.OpenStrings(nume); }), text);
        TKSClientDataSet tabel;
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        EXPECT_EQ(Eroare([&] { Cache.OpenTable(tabel, nume); }), text);
        // The table held two rows before the call. After a failed open it must be closed, or those
        // rows would pass for the content of the file.
        EXPECT_FALSE(tabel.Active());
        // Filled again because the failed open closed it. With true as the third argument the
        // missing file raises nothing, but the table still ends up closed.
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        Cache.OpenTable(tabel, nume, true);
        EXPECT_FALSE(tabel.Active());
        Cache.DeleteFile(nume);
        // "Absent.cds" is a valid name that merely has no file, so saving under it would succeed;
        // the refusals below concern the other four names.
        if (nume == u"Absent.cds"_s) continue;
        EXPECT_NE(Eroare([&] { Cache.SaveFile("x", nume); }), "(none)");
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        EXPECT_NE(Eroare([&] { Cache.SaveTable(tabel, nume); }), "(none)");
    }
    // Neither the DeleteFile() nor the saves under "..\\SetariLocale.cds" may have touched the
    // file outside.
    EXPECT_EQ(Octeti(Radacina.filePath(u"SetariLocale.cds"_s)), "not ours");
}

// Two tables on one file, as two catalogues of an engine have them.
TEST_P(Container, TablesOnOneFile) {
    TKSClientDataSet a, b;
    a.SetContents(RanduriProba(CampuriProba(u"Umpluturi"_s), 10));
    Cache.SaveTable(a, u"Umpluturi.cds"_s);
    Cache.OpenTable(b, u"umpluturi.cds"_s);
    // Index, filter and position are set so that the test can tell a table left alone from one
    // loaded again, and see what survives a reload.
    b.SetIndexFieldNames(u"Cod_Mag"_s);
    b.SetFilter(u"Denumire<>''"_s);
    b.SetFiltered(true);
    b.Last();
    b.Edit();
    b.FieldByName(u"Denumire"_s).SetAsString(u"of b"_s);
    // Leaves one unsaved change in b, which both the repeated open and the refused save below must
    // preserve.
    b.Post();
    const QVariant rand = b.FieldByName(u"Cod_Mag"_s).Value();

    // Untouched on disk: nothing happens to the table.
    EXPECT_FALSE(Cache.FileChangedFromLastOpen(b));
    // Opening an unchanged file again must not reload it: that would lose the pending edit and the
    // current row.
    Cache.OpenTable(b, u"Umpluturi.cds"_s);
    EXPECT_EQ(b.FieldByName(u"Denumire"_s).AsString(), "of b");
    EXPECT_EQ(b.FieldByName(u"Cod_Mag"_s).Value(), rand);
    EXPECT_EQ(b.ChangeCount(), 1);

    // Saves in quick succession can bear the same file time, so the time alone cannot tell b that
    // the file has changed.
    for (int i = 1; i <= 3; ++i) { // also within one tick of the clock
        a.Append();
        a.FieldByName(u"Cod_Mag"_s).SetAsString(QString::number(i));
        a.FieldByName(u"Denumire"_s).SetAsString(u"of a"_s);
        a.Post();
        Cache.SaveTable(a);
        EXPECT_EQ(a.ChangeCount(), 0);
        EXPECT_FALSE(Cache.FileChangedFromLastOpen(a));
        EXPECT_TRUE(Cache.FileChangedFromLastOpen(b));
        if (i == 1) {
            EXPECT_THROW(Cache.SaveTable(b), EFisierSchimbat); // would drop the row of a
            // The refused save keeps the pending change, so the caller can still decide what to do
            // with it.
            EXPECT_EQ(b.ChangeCount(), 1);
        }
        Cache.OpenTable(b, u"Umpluturi.cds"_s);
        EXPECT_TRUE(b.Locate(u"Denumire"_s, u"of a"_s));
        // Ten rows at the start plus one from each turn: 11, 12 and 13.
        EXPECT_EQ(b.RecordCount(), 10 + i);
        EXPECT_EQ(b.IndexFieldNames(), "Cod_Mag");
        EXPECT_TRUE(b.Filtered());
    }
    // Once its file information is cleared, a counts as changed and cannot be saved without a file
    // name.
    a.ClearTableInfo();
    EXPECT_TRUE(Cache.FileChangedFromLastOpen(a));
    EXPECT_NE(Eroare([&] { Cache.SaveTable(a); }), "(none)");
    a.Close();
    // For a closed table the same call must pass quietly; an exception here would fail the test.
    Cache.SaveTable(a);
}

TEST_P(Container, DamagedTable) {
    TKSClientDataSet tabel;
    tabel.SetContents(RanduriProba(CampuriProba(u"Manopera"_s), 10));
    // Twenty bytes are missing at the end, so the packet begins properly but is incomplete.
    const QByteArray taiat = Continut(tabel).chopped(20);
    Cache.SaveTable(tabel, u"Manopera.cds"_s);
    // SaveFile() puts the cut bytes into the archive as regular content, so its checksum agrees
    // with them and the damage shows only when the table is read.
    if (InArhiva())
        Cache.SaveFile(taiat, u"Manopera.cds"_s);
    else
        Scrie(Folder() + u"Manopera.cds"_s, taiat);
    const auto cache = Altul();
    // True for the archive, which is consistent in itself; false for the folder, where no archive
    // is open.
    EXPECT_EQ(cache->TestArhivaNV_CRC(), InArhiva());
    const std::string eroare = Eroare([&] { cache->OpenTable(tabel, u"Manopera.cds"_s); });
    // rfind() with position 0 tests for a prefix, since what follows the colon is left open.
    EXPECT_EQ(eroare.rfind("Error loading Manopera.cds: ", 0), 0u) << eroare;
    EXPECT_FALSE(tabel.Active());
    // After the table failed to load, the answer is false for the archive too.
    EXPECT_FALSE(cache->TestArhivaNV_CRC());
    // The raw bytes stay readable as they are, although no table can be made of them.
    EXPECT_EQ(cache->OpenFile(u"Manopera.cds"_s), taiat);
}

TEST_P(Container, CurrenciesOfTheRootPathWin) {
    // Builds a one-row table whose Denumire tells later which file it was read from.
    const auto tabel = [](const QString& valuta) {
        auto t = std::make_unique<TKSClientDataSet>();
        t->SetContents(RanduriProba(CampuriProba(u"Valuta"_s), 1));
        t->Edit();
        t->FieldByName(u"Denumire"_s).SetAsString(valuta);
        t->Post();
        return t;
    };
    TKSClientDataSet valuta;
    // Neither place has the file yet; with true as the last argument that leaves the table closed
    // and raises nothing.
    Cache.OpenTableValuta(valuta, u"Valuta.cds"_s, true);
    EXPECT_FALSE(valuta.Active());
    Cache.SaveTable(*tabel(u"CON"_s), u"Valuta.cds"_s);
    Cache.OpenTableValuta(valuta);
    EXPECT_EQ(valuta.FieldByName(u"Denumire"_s).AsString(), "CON");
    // Written past the cache, in lower case. The next open must switch to it although valuta
    // already holds the container's table.
    tabel(u"RAD"_s)->SaveToFile(Radacina.filePath(u"valuta.cds"_s));
    Cache.OpenTableValuta(valuta);
    EXPECT_EQ(valuta.FieldByName(u"Denumire"_s).AsString(), "RAD");
    valuta.Edit();
    valuta.FieldByName(u"Denumire"_s).SetAsString(u"NOU"_s);
    valuta.Post();
    // Without a name the table goes back to the file it was opened from, here the one in the root
    // path. The container's copy must still say "CON" at the end.
    Cache.SaveTable(valuta);
    EXPECT_FALSE(Cache.FileChangedFromLastOpen(valuta));

    valuta.LoadFromFile(Radacina.filePath(u"valuta.cds"_s));
    EXPECT_EQ(valuta.FieldByName(u"Denumire"_s).AsString(), "NOU");
    Cache.OpenTable(valuta, u"Valuta.cds"_s);
    EXPECT_EQ(valuta.FieldByName(u"Denumire"_s).AsString(), "CON");
}

// ---- The archive -----------------------------------------------------------------------------------------------------

namespace {

class ArhivaNV : public testing::Test {
protected:
    QString Cale(const QString& nume = Arhiva) const { return Folder.filePath(nume); }
    // The braced return constructs the cache directly in the caller's variable, with no copy or
    // move.
    TFolderCache Cache(IGenericGestiuneContainere* gest = nullptr) const { return {Folder.path(), gest, {}, {}}; }

    void Creeaza(const QString& nume = Arhiva) const {
        const auto arhiva = ArhivaNVNoua(Cale(nume), 17);
        arhiva->Scrie(u"Images\\Maner.png"_s, QByteArray(10'000, 'x'));
        // The text is the archive's own name, so two archives made under different names differ in
        // content.
        arhiva->Scrie(u"Text.txt"_s, nume.toUtf8());
        arhiva->Salveaza();
    }
    QTemporaryDir Folder;
};

} // namespace

TEST_F(ArhivaNV, OpensOnlyWhatItKnows) {
    Creeaza();
    const QByteArray intreaga = Octeti(Cale());
    Scrie(Cale(u"text.nv17b"_s), "some text");
    // A ZIP keeps its directory at the end. The first half still begins like an archive but lacks
    // it, hence raDefecta and not raFaraFormat.
    Scrie(Cale(u"cut.nv17b"_s), intreaga.first(intreaga.size() / 2));
    Scrie(Cale(u"empty.nv17b"_s), "");
    TZipMemorie straina;
    // A valid ZIP without the "!NV" entry that holds the version, so it counts as foreign.
    straina.Adauga(u"a.txt"_s, "a");
    Scrie(Cale(u"zip.nv17b"_s), straina.Inchide());
    const struct {
        const char* Fisier;
        int Versiune;
        TRezultatArhiva Rezultat;
        const char* Eroare; // its beginning
    } cazuri[] = {
        {"Proba.nv17b", 17, raDeschisa, ""},
        {"PROBA.nv17b", 17, raDeschisa, ""},
        {"Proba.nv17b", 16, raAltaVersiune, "Format version 17, expected 16"},
        {"absent.nv17b", 17, raLipsa, "File not found!"},
        {"../Proba.nv17b", 17, raLipsa, "File not found!"},
        {"text.nv17b", 17, raFaraFormat, "Not a database archive"},
        {"empty.nv17b", 17, raFaraFormat, "Not a database archive"},
        {"zip.nv17b", 17, raFaraFormat, "Not a database archive"},
        {"cut.nv17b", 17, raDefecta, "ZIP archive: it cannot be opened"},
    };
    // One cache serves all cases, so a failure after a success also shows that the earlier archive
    // does not stay open.
    TFolderCache cache = Cache();
    for (const auto& c : cazuri) {
        const TDeschidereArhiva deschidere = cache.SetArhivaNVFile(c.Fisier, quint8(c.Versiune));
        EXPECT_EQ(deschidere.Rezultat, c.Rezultat) << c.Fisier;
        EXPECT_EQ(deschidere.Eroare.left(qsizetype(strlen(c.Eroare))), c.Eroare);
        // An empty expected beginning matches any text, so the opened cases need this separate
        // test for no error.
        EXPECT_EQ(deschidere.Eroare.isEmpty(), c.Rezultat == raDeschisa);
        EXPECT_EQ(cache.ArhivaNV_Active(), c.Rezultat == raDeschisa);
        // The name is kept as it was asked for: "PROBA.nv17b" remains in capitals although the
        // file is called "Proba.nv17b".
        EXPECT_EQ(cache.FArhivaNVFile, c.Rezultat == raDeschisa ? c.Fisier : "");
        EXPECT_EQ(cache.TestArhivaNV_CRC(), c.Rezultat == raDeschisa);
    }
}

TEST_F(ArhivaNV, EntriesThatCannotBeTrusted) {
    // Writes a ZIP with one entry of the given name, optionally altered by schimba, and returns
    // the error from reading it. The "!NV" entry is added so that a refusal concerns the entry
    // under test; the first case proves that an ordinary name passes.
    const auto cuIntrare = [this](const QString& nume, const std::function<void(TZipMemorie&, int)>& schimba = {}) {
        TZipMemorie zip;
        const int loc = zip.Adauga(nume, "content");
        if (schimba) schimba(zip, loc);
        zip.Adauga(u"!NV"_s, "Version=17\nCRC=00000000\n");
        Scrie(Cale(), zip.Inchide());
        return Eroare([this] { CitesteArhivaNV(Cale()); });
    };
    EXPECT_EQ(cuIntrare(u"Images/a.png"_s), "(none)");
    EXPECT_NE(cuIntrare(u"../a.png"_s), "(none)");
    EXPECT_NE(cuIntrare(u"C:/a.png"_s), "(none)");
    EXPECT_NE(cuIntrare(u"a.png"_s,
                        [](TZipMemorie& zip, int loc) {
                            // libzip applies the encryption when the archive is closed, so this
                            // has to run before Inchide().
                            zip_file_set_encryption(zip.Zip(), zip_uint64_t(loc), ZIP_EM_AES_256, "secret");
                        }),
              "(none)");
}

// As other programs make them: with folders, "\\" and one file under two spellings, of which the last counts.
TEST_F(ArhivaNV, EntriesOfOtherPrograms) {
    TZipMemorie zip;
    zip_dir_add(zip.Zip(), "Images", 0);
    zip.Adauga(u"Images\\a.png"_s, "png");
    zip.Adauga(u"TEXT.txt"_s, "first");
    zip.Adauga(u"text.TXT"_s, "last");
    zip.Adauga(u"!NV"_s, "Version=17\r\nOwner=me\r\nCRC=0\r\n");
    Scrie(Cale(), zip.Inchide());
    const auto arhiva = CitesteArhivaNV(Cale());
    // Neither the folder entry nor "!NV" is listed, and "text.TXT" appears once, in its last
    // spelling.
    EXPECT_EQ(arhiva->Fisiere(), QStringList({u"Images\\a.png"_s, u"text.TXT"_s}));
    EXPECT_EQ(arhiva->Citeste(u"images\\A.png"_s), "png");
    EXPECT_EQ(arhiva->Citeste(u"Text.txt"_s), "last");
    arhiva->Scrie(u"b"_s, "b");
    arhiva->Salveaza();
    // Saving computes a new checksum, which replaces the one the other program wrote.
    EXPECT_TRUE(CitesteArhivaNV(Cale())->VerificaCRC());
    EXPECT_EQ(CitesteArhivaNV(Cale())->Fisiere().size(), 3);
    const TZipMemorie salvata(Octeti(Cale()));
    // Lines of "!NV" with a key the test's archives do not otherwise use must survive the save.
    EXPECT_TRUE(salvata.Citeste(int(zip_name_locate(salvata.Zip(), "!NV", 0))).contains("Owner=me"));
}

TEST_F(ArhivaNV, ChecksumTellsDamage) {
    Creeaza();
    Creeaza(u"Alta.nv17b"_s);
    TFolderCache cache = Cache();
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_TRUE(cache.TestArhivaNV_CRC());

    QByteArray bytes = Octeti(Cale());
    // The first match is the name in the entry's local header. It has 9 characters, so +12 is the
    // fourth byte behind it. The directory at the end stays intact, so the archive still opens.
    bytes[bytes.indexOf("Maner.png") + 12] ^= 1; // in the packed content
    Scrie(Cale(), bytes);
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_FALSE(cache.TestArhivaNV_CRC());
    EXPECT_NE(Eroare([&] { cache.OpenFile(u"Images\\Maner.png"_s); }), "(none)");

    Creeaza();
    TZipMemorie zip(Octeti(Cale())), alta(Octeti(Cale(u"Alta.nv17b"_s)));
    // Gives the archive the "!NV" entry of the other one. The entries themselves are readable, but
    // the stored checksum belongs to a different Text.txt.
    zip.Adauga(u"!NV"_s, alta.Citeste(int(zip_name_locate(alta.Zip(), "!NV", 0))));
    Scrie(Cale(), zip.Inchide());
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_FALSE(cache.TestArhivaNV_CRC());
}

TEST_F(ArhivaNV, ChangesStayInMemoryUntilSaved) {
    // Records openings as "+name" and closings as "-name", keeping the part of the path after the
    // last backslash.
    struct TGestiune : IGenericGestiuneContainere {
        QStringList Apeluri;
        void PregatesteContainer(const QString&, const QString&) override {}
        void ArhivaDeschisa(const QString& fisier) override { Apeluri << u"+"_s + fisier.section('\\', -1); }
        void ArhivaInchisa(const QString& fisier) override { Apeluri << u"-"_s + fisier.section('\\', -1); }
    } gestiune;
    Creeaza();
    TFolderCache cache = Cache(&gestiune);
    cache.SetArhivaNVFile(Arhiva, 17);
    TKSClientDataSet tabel;
    tabel.SetContents(RanduriProba(CampuriProba(u"Manopera"_s), 10));
    cache.SaveTable(tabel, u"Manopera.cds"_s);
    cache.DeleteFile(u"Text.txt"_s);
    cache.CloseWithoutSave();
    EXPECT_FALSE(cache.FileExists2(u"Manopera.cds"_s)); // the folder counts now
    // The table still remembers its place in the closed archive, so saving it without a name is
    // refused and does not land in the folder.
    EXPECT_THROW(cache.SaveTable(tabel), EFisierSchimbat);

    // Read afresh from disk: the dropped table is absent and the deleted text is back.
    cache.SetArhivaNVFile(Arhiva, 17);
    EXPECT_FALSE(cache.FileExists2(u"Manopera.cds"_s));
    EXPECT_TRUE(cache.FileExists2(u"Text.txt"_s));
    cache.SaveTable(tabel, u"Manopera.cds"_s);
    cache.DeleteFile(u"Text.txt"_s);
    cache.ArhivaNV_SaveMemoryArchive();
    EXPECT_TRUE(cache.TestArhivaNV_CRC());
    // Writing the archive to disk must not make its open tables look outdated.
    EXPECT_FALSE(cache.FileChangedFromLastOpen(tabel));

    cache.SetArhivaNVFile(Arhiva, 17);
    EXPECT_TRUE(cache.TestArhivaNV_CRC());
    EXPECT_EQ(cache.OpenFile(u"Images\\Maner.png"_s).size(), 10'000);
    EXPECT_FALSE(cache.FileExists2(u"Text.txt"_s));
    cache.OpenTable(tabel, u"Manopera.cds"_s);
    EXPECT_EQ(tabel.RecordCount(), 10);
    const QString n = Arhiva;
    // Opened, closed without saving, opened again, then closed and opened by setting the same
    // archive once more. Saving in between reports nothing.
    EXPECT_EQ(gestiune.Apeluri, QStringList({u"+"_s + n, u"-"_s + n, u"+"_s + n, u"-"_s + n, u"+"_s + n}));
}

// A table of another archive is never taken for the one that is open, even when file name and date are equal.
TEST_F(ArhivaNV, TablesOfAnotherArchive) {
    TKSClientDataSet tabel;
    for (int randuri : {3, 5}) {
        tabel.SetContents(RanduriProba(CampuriProba(u"Manopera"_s), randuri));
        const QString nume = QString::number(randuri) + u".nv17b"_s;
        ArhivaNVNoua(Cale(nume), 17)->Salveaza();
        TZipMemorie zip(Octeti(Cale(nume)));
        const int loc = zip.Adauga(u"Manopera.cds"_s, Continut(tabel));
        // Both archives get the same fixed time for this entry, so name and date cannot tell the
        // two tables apart.
        zip_file_set_dostime(zip.Zip(), zip_uint64_t(loc), 0, 0x5821, 0);
        Scrie(Cale(nume), zip.Inchide());
    }
    TFolderCache cache = Cache();
    for (int randuri : {3, 5}) {
        ASSERT_EQ(cache.SetArhivaNVFile(QString::number(randuri) + u".nv17b"_s, 17).Rezultat, raDeschisa);
        // The same data set is used in both turns. In the second it still holds the 3 rows from
        // the first archive and must be loaded anew to show 5.
        cache.OpenTable(tabel, u"Manopera.cds"_s);
        EXPECT_EQ(tabel.RecordCount(), randuri);
    }
}

TEST_F(ArhivaNV, ReplacedOnDisk) {
    Creeaza();
    TFolderCache cache = Cache();
    cache.SetArhivaNVFile(Arhiva, 17);
    cache.SaveFile("mine", u"Text.txt"_s);
    Creeaza(u"Noua.nv17b"_s);
    const QByteArray noua = Octeti(Cale(u"Noua.nv17b"_s));
    // Scrie() dates the file one day back, so the replacement looks older than the archive that
    // was opened; looking for a newer time would miss it.
    Scrie(Cale(), noua);
    EXPECT_THROW(cache.ArhivaNV_SaveMemoryArchive(), EFisierSchimbat);
    EXPECT_EQ(Octeti(Cale()), noua);
    // After the refused save the change is still in memory and can be read.
    EXPECT_EQ(cache.OpenFile(u"Text.txt"_s), "mine");
}

TEST_F(ArhivaNV, WhichOneIsCurrent) {
    EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path()), "");
    for (const char* nume : {"b.nv17b", "A.NV17B", "a.txt"}) Scrie(Cale(nume), "");
    // Without a currentDBFile the first archive by name is taken, whatever the case of its
    // extension. The files are empty, so the choice does not depend on their content.
    EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path()), "A.NV17B");
    // The first line counts, without surrounding blanks or byte order mark. Names that lead
    // elsewhere fall back to "A.NV17B". The marked text is split into two literals because the "b"
    // would otherwise be read as a further digit of the hex escape.
    const std::pair<const char*, const char*> cazuri[] = {{" b.nv17b \r\nsecond line", "b.nv17b"},
                                                          {"\xEF\xBB\xBF"
                                                           "b.nv17b",
                                                           "b.nv17b"},
                                                          {"..\\x.nv17b", "A.NV17B"},
                                                          {"/x.nv17b", "A.NV17B"},
                                                          {"C:x.nv17b", "A.NV17B"},
                                                          {"..", "A.NV17B"}};
    for (const auto& [text, nume] : cazuri) {
        Scrie(Cale(u"currentDBFile"_s), text);
        EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path() + u"\\"_s), nume) << text;
    }
}
