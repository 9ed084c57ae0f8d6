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

const QString Arhiva = "Proba.nv17b";

QByteArray Octeti(const QString& cale) {
    QFile fisier(cale);
    return fisier.open(QIODevice::ReadOnly) ? fisier.readAll() : QByteArray("(none)");
}

// As a program left it long ago.
void Scrie(const QString& cale, const QByteArray& continut) {
    QFile fisier(cale);
    ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    fisier.write(continut);
    fisier.flush();
    fisier.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime);
}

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
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    ScrieDataPacket(memorie, tabel.Contents());
    return memorie.data();
}

class Container : public testing::TestWithParam<bool> {
protected:
    void SetUp() override {
        ASSERT_TRUE(QDir(Radacina.path()).mkdir("Date Proba"));
        if (!InArhiva()) return;
        ArhivaNVNoua(Folder() + Arhiva, 17)->Salveaza();
        ASSERT_EQ(Cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    }
    bool InArhiva() const { return GetParam(); }
    QString Folder() const { return Radacina.path() + "/Date Proba/"; }

    // What another engine sees that opens the container now.
    std::unique_ptr<TFolderCache> Altul() {
        Cache.ArhivaNV_SaveMemoryArchive();
        auto altul = std::make_unique<TFolderCache>(Folder(), nullptr, Radacina.path(), "Proba");
        EXPECT_EQ(InArhiva() ? altul->SetArhivaNVFile(Arhiva, 17).Rezultat : raDeschisa, raDeschisa);
        return altul;
    }

    QTemporaryDir Radacina;
    TFolderCache Cache{Folder(), nullptr, Radacina.path(), "Proba"};
};

INSTANTIATE_TEST_SUITE_P(Locuri, Container, testing::Bool(),
                         [](const auto& info) { return info.param ? "Archive" : "Folder"; });

} // namespace

TEST_P(Container, EveryCatalogueTableOpensByItsName) {
    int tabele = 0;
    std::map<QString, QByteArray> scrise;
    TFolderCache radacina(Radacina.path(), nullptr, QString(), QString());
    const std::vector<TTabelProba> toate = TabeleProba();
    for (const TTabelProba& t : toate) {
        TKSClientDataSet tabel;
        tabel.SetContents(RanduriProba(t.Campuri, 40));
        scrise[t.Nume] = Continut(tabel);
        ++tabele;
        if (!t.Fisier.isEmpty()) (t.InContainer ? Cache : radacina).SaveTable(tabel, t.Fisier);
    }
    EXPECT_EQ(tabele, 93);

    const auto cache = Altul();
    for (const TTabelProba& t : toate) {
        TKSClientDataSet tabel;
        if (t.Fisier.isEmpty()) { // inside another table
            TKSClientDataSet gazda;
            gazda.FieldDefs().Add("Tabel", ftBlob);
            gazda.CreateDataSet();
            gazda.Append();
            gazda.FieldByName("Tabel").SetAsBytes(scrise[t.Nume]);
            gazda.Post();
            cache->SaveTable(gazda, "Gazda.cds");
            cache->OpenTable(gazda, "gazda.CDS");
            QBuffer memorie;
            memorie.setData(gazda.FieldByName("Tabel").AsBytes());
            memorie.open(QIODevice::ReadOnly);
            tabel.LoadFromStream(memorie);
            EXPECT_EQ(Continut(tabel), scrise[t.Nume]) << t.Nume.toStdString();
            continue;
        }
        TFolderCache& loc = t.InContainer ? *cache : radacina;
        EXPECT_TRUE(loc.TableExists(t.Fisier.chopped(4))) << t.Nume.toStdString();
        for (const QString& nume : {t.Fisier, t.Fisier.toUpper(), t.Fisier.toLower()}) {
            loc.OpenTable(tabel, nume);
            EXPECT_EQ(Continut(tabel), scrise[t.Nume]) << nume.toStdString();
        }
    }
}

TEST_P(Container, FilesByName) {
    Cache.SaveFile("png", "Images/Maner.png");
    Cache.SaveStrings({"unu", "", "doi ă"}, "ScriptFunctii.txt");
    for (const char* nume : {"FormePredef\\Standard\\b.cfu", "FormePredef\\a.CFU", "FormePredef\\a.cfu.txt", "c.cfu"})
        Cache.SaveFile("x", nume);
    const auto cache = Altul();
    EXPECT_TRUE(cache->FileExists2("images\\MANER.png"));
    EXPECT_EQ(cache->OpenFile("images\\MANER.png"), "png");
    EXPECT_EQ(cache->OpenFile("ScriptFunctii.txt"), QByteArray("unu\r\n\r\ndoi ă\r\n"));
    EXPECT_EQ(cache->OpenStrings("SCRIPTFUNCTII.TXT"), QStringList({"unu", "", "doi ă"}));
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive("formepredef\\", ".cfu"),
              QStringList({"a.CFU", "Standard\\b.cfu"}));
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive("FormePredef", "CFU"), QStringList({"a.CFU", "Standard\\b.cfu"}));
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive("", "cfu").size(), 3);
    EXPECT_EQ(cache->GetFilesWithExtensionRecursive("Absent", "cfu"), QStringList());

    const double varsta = TDateTime::Now() - cache->GetFileDate("c.cfu");
    EXPECT_LT(std::abs(varsta), 1.0 / 1440);
    EXPECT_EQ(cache->GetFileDate("c.cfu").Parti().MSec, 0);

    cache->DeleteFile("C.CFU");
    cache->DeleteFile("C.CFU");
    EXPECT_FALSE(cache->FileExists2("c.cfu"));
    EXPECT_TRUE(cache->GetFileDate("c.cfu").IsZero());
    cache->SaveFile("\xEF\xBB\xBFunu\ndoi", "Linii.txt");
    EXPECT_EQ(cache->OpenStrings("Linii.txt"), QStringList({"unu", "doi"}));
    cache->SaveFile("", "Gol.txt");
    EXPECT_EQ(cache->OpenStrings("Gol.txt"), QStringList());
}

TEST_P(Container, WhatIsAbsentOrOutside) {
    Scrie(Radacina.filePath("SetariLocale.cds"), "not ours");
    const QString unde = InArhiva() ? Cache.FFolder + Arhiva + "/" : Cache.FFolder;
    for (const QString nume : {"Absent.cds", "..\\SetariLocale.cds", "C:\\x", "/etc/passwd", ""}) {
        EXPECT_FALSE(Cache.FileExists2(nume));
        EXPECT_TRUE(Cache.GetFileDate(nume).IsZero());
        const std::string text = (unde + nume + "\r\nFile not found!").toStdString();
        EXPECT_EQ(Eroare([&] { Cache.OpenFile(nume); }), text);
        EXPECT_EQ(Eroare([&] { Cache.OpenStrings(nume); }), text);
        TKSClientDataSet tabel;
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        EXPECT_EQ(Eroare([&] { Cache.OpenTable(tabel, nume); }), text);
        EXPECT_FALSE(tabel.Active());
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        Cache.OpenTable(tabel, nume, true);
        EXPECT_FALSE(tabel.Active());
        Cache.DeleteFile(nume);
        if (nume == "Absent.cds") continue;
        EXPECT_NE(Eroare([&] { Cache.SaveFile("x", nume); }), "(none)");
        tabel.SetContents(RanduriProba(TabeleProba()[3].Campuri, 2));
        EXPECT_NE(Eroare([&] { Cache.SaveTable(tabel, nume); }), "(none)");
    }
    EXPECT_EQ(Octeti(Radacina.filePath("SetariLocale.cds")), "not ours");
}

// Two tables on one file, as two catalogues of an engine have them.
TEST_P(Container, TablesOnOneFile) {
    TKSClientDataSet a, b;
    a.SetContents(RanduriProba(CampuriProba("Umpluturi"), 10));
    Cache.SaveTable(a, "Umpluturi.cds");
    Cache.OpenTable(b, "umpluturi.cds");
    b.SetIndexFieldNames("Cod_Mag");
    b.SetFilter("Denumire<>''");
    b.SetFiltered(true);
    b.Last();
    b.Edit();
    b.FieldByName("Denumire").SetAsString("of b");
    b.Post();
    const QVariant rand = b.FieldByName("Cod_Mag").Value();

    // Untouched on disk: nothing happens to the table.
    EXPECT_FALSE(Cache.FileChangedFromLastOpen(b));
    Cache.OpenTable(b, "Umpluturi.cds");
    EXPECT_EQ(b.FieldByName("Denumire").AsString(), "of b");
    EXPECT_EQ(b.FieldByName("Cod_Mag").Value(), rand);
    EXPECT_EQ(b.ChangeCount(), 1);

    for (int i = 1; i <= 3; ++i) { // also within one tick of the clock
        a.Append();
        a.FieldByName("Cod_Mag").SetAsString(QString::number(i));
        a.FieldByName("Denumire").SetAsString("of a");
        a.Post();
        Cache.SaveTable(a);
        EXPECT_EQ(a.ChangeCount(), 0);
        EXPECT_FALSE(Cache.FileChangedFromLastOpen(a));
        EXPECT_TRUE(Cache.FileChangedFromLastOpen(b));
        if (i == 1) {
            EXPECT_THROW(Cache.SaveTable(b), EFisierSchimbat); // would drop the row of a
            EXPECT_EQ(b.ChangeCount(), 1);
        }
        Cache.OpenTable(b, "Umpluturi.cds");
        EXPECT_TRUE(b.Locate("Denumire", "of a"));
        EXPECT_EQ(b.RecordCount(), 10 + i);
        EXPECT_EQ(b.IndexFieldNames(), "Cod_Mag");
        EXPECT_TRUE(b.Filtered());
    }
    a.ClearTableInfo();
    EXPECT_TRUE(Cache.FileChangedFromLastOpen(a));
    EXPECT_NE(Eroare([&] { Cache.SaveTable(a); }), "(none)");
    a.Close();
    Cache.SaveTable(a);
}

TEST_P(Container, DamagedTable) {
    TKSClientDataSet tabel;
    tabel.SetContents(RanduriProba(CampuriProba("Manopera"), 10));
    const QByteArray taiat = Continut(tabel).chopped(20);
    Cache.SaveTable(tabel, "Manopera.cds");
    if (InArhiva())
        Cache.SaveFile(taiat, "Manopera.cds");
    else
        Scrie(Folder() + "Manopera.cds", taiat);
    const auto cache = Altul();
    EXPECT_EQ(cache->TestArhivaNV_CRC(), InArhiva());
    const std::string eroare = Eroare([&] { cache->OpenTable(tabel, "Manopera.cds"); });
    EXPECT_EQ(eroare.rfind("Error loading Manopera.cds: ", 0), 0u) << eroare;
    EXPECT_FALSE(tabel.Active());
    EXPECT_FALSE(cache->TestArhivaNV_CRC());
    EXPECT_EQ(cache->OpenFile("Manopera.cds"), taiat);
}

TEST_P(Container, CurrenciesOfTheRootPathWin) {
    const auto tabel = [](const QString& valuta) {
        auto t = std::make_unique<TKSClientDataSet>();
        t->SetContents(RanduriProba(CampuriProba("Valuta"), 1));
        t->Edit();
        t->FieldByName("Denumire").SetAsString(valuta);
        t->Post();
        return t;
    };
    TKSClientDataSet valuta;
    Cache.OpenTableValuta(valuta, "Valuta.cds", true);
    EXPECT_FALSE(valuta.Active());
    Cache.SaveTable(*tabel("CON"), "Valuta.cds");
    Cache.OpenTableValuta(valuta);
    EXPECT_EQ(valuta.FieldByName("Denumire").AsString(), "CON");
    tabel("RAD")->SaveToFile(Radacina.filePath("valuta.cds"));
    Cache.OpenTableValuta(valuta);
    EXPECT_EQ(valuta.FieldByName("Denumire").AsString(), "RAD");
    valuta.Edit();
    valuta.FieldByName("Denumire").SetAsString("NOU");
    valuta.Post();
    Cache.SaveTable(valuta);
    EXPECT_FALSE(Cache.FileChangedFromLastOpen(valuta));

    valuta.LoadFromFile(Radacina.filePath("valuta.cds"));
    EXPECT_EQ(valuta.FieldByName("Denumire").AsString(), "NOU");
    Cache.OpenTable(valuta, "Valuta.cds");
    EXPECT_EQ(valuta.FieldByName("Denumire").AsString(), "CON");
}

// ---- The archive -----------------------------------------------------------------------------------------------------

namespace {

class ArhivaNV : public testing::Test {
protected:
    QString Cale(const QString& nume = Arhiva) const { return Folder.filePath(nume); }
    TFolderCache Cache(IGenericGestiuneContainere* gest = nullptr) const { return {Folder.path(), gest, {}, {}}; }

    void Creeaza(const QString& nume = Arhiva) const {
        const auto arhiva = ArhivaNVNoua(Cale(nume), 17);
        arhiva->Scrie("Images\\Maner.png", QByteArray(10'000, 'x'));
        arhiva->Scrie("Text.txt", nume.toUtf8());
        arhiva->Salveaza();
    }
    QTemporaryDir Folder;
};

} // namespace

TEST_F(ArhivaNV, OpensOnlyWhatItKnows) {
    Creeaza();
    const QByteArray intreaga = Octeti(Cale());
    Scrie(Cale("text.nv17b"), "some text");
    Scrie(Cale("cut.nv17b"), intreaga.first(intreaga.size() / 2));
    Scrie(Cale("empty.nv17b"), "");
    TZipMemorie straina;
    straina.Adauga("a.txt", "a");
    Scrie(Cale("zip.nv17b"), straina.Inchide());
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
    TFolderCache cache = Cache();
    for (const auto& c : cazuri) {
        const TDeschidereArhiva deschidere = cache.SetArhivaNVFile(c.Fisier, quint8(c.Versiune));
        EXPECT_EQ(deschidere.Rezultat, c.Rezultat) << c.Fisier;
        EXPECT_EQ(deschidere.Eroare.left(qsizetype(strlen(c.Eroare))), c.Eroare);
        EXPECT_EQ(deschidere.Eroare.isEmpty(), c.Rezultat == raDeschisa);
        EXPECT_EQ(cache.ArhivaNV_Active(), c.Rezultat == raDeschisa);
        EXPECT_EQ(cache.FArhivaNVFile, c.Rezultat == raDeschisa ? c.Fisier : "");
        EXPECT_EQ(cache.TestArhivaNV_CRC(), c.Rezultat == raDeschisa);
    }
}

TEST_F(ArhivaNV, EntriesThatCannotBeTrusted) {
    const auto cuIntrare = [this](const QString& nume, const std::function<void(TZipMemorie&, int)>& schimba = {}) {
        TZipMemorie zip;
        const int loc = zip.Adauga(nume, "content");
        if (schimba) schimba(zip, loc);
        zip.Adauga("!NV", "Version=17\nCRC=00000000\n");
        Scrie(Cale(), zip.Inchide());
        return Eroare([this] { CitesteArhivaNV(Cale()); });
    };
    EXPECT_EQ(cuIntrare("Images/a.png"), "(none)");
    EXPECT_NE(cuIntrare("../a.png"), "(none)");
    EXPECT_NE(cuIntrare("C:/a.png"), "(none)");
    EXPECT_NE(cuIntrare("a.png",
                        [](TZipMemorie& zip, int loc) {
                            zip_file_set_encryption(zip.Zip(), zip_uint64_t(loc), ZIP_EM_AES_256, "secret");
                        }),
              "(none)");
}

// As other programs make them: with folders, "\\" and one file under two spellings, of which the last counts.
TEST_F(ArhivaNV, EntriesOfOtherPrograms) {
    TZipMemorie zip;
    zip_dir_add(zip.Zip(), "Images", 0);
    zip.Adauga("Images\\a.png", "png");
    zip.Adauga("TEXT.txt", "first");
    zip.Adauga("text.TXT", "last");
    zip.Adauga("!NV", "Version=17\r\nOwner=me\r\nCRC=0\r\n");
    Scrie(Cale(), zip.Inchide());
    const auto arhiva = CitesteArhivaNV(Cale());
    EXPECT_EQ(arhiva->Fisiere(), QStringList({"Images\\a.png", "text.TXT"}));
    EXPECT_EQ(arhiva->Citeste("images\\A.png"), "png");
    EXPECT_EQ(arhiva->Citeste("Text.txt"), "last");
    arhiva->Scrie("b", "b");
    arhiva->Salveaza();
    EXPECT_TRUE(CitesteArhivaNV(Cale())->VerificaCRC());
    EXPECT_EQ(CitesteArhivaNV(Cale())->Fisiere().size(), 3);
    const TZipMemorie salvata(Octeti(Cale()));
    EXPECT_TRUE(salvata.Citeste(int(zip_name_locate(salvata.Zip(), "!NV", 0))).contains("Owner=me"));
}

TEST_F(ArhivaNV, ChecksumTellsDamage) {
    Creeaza();
    Creeaza("Alta.nv17b");
    TFolderCache cache = Cache();
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_TRUE(cache.TestArhivaNV_CRC());

    QByteArray bytes = Octeti(Cale());
    bytes[bytes.indexOf("Maner.png") + 12] ^= 1; // in the packed content
    Scrie(Cale(), bytes);
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_FALSE(cache.TestArhivaNV_CRC());
    EXPECT_NE(Eroare([&] { cache.OpenFile("Images\\Maner.png"); }), "(none)");

    Creeaza();
    TZipMemorie zip(Octeti(Cale())), alta(Octeti(Cale("Alta.nv17b")));
    zip.Adauga("!NV", alta.Citeste(int(zip_name_locate(alta.Zip(), "!NV", 0))));
    Scrie(Cale(), zip.Inchide());
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_FALSE(cache.TestArhivaNV_CRC());
}

TEST_F(ArhivaNV, ChangesStayInMemoryUntilSaved) {
    struct TGestiune : IGenericGestiuneContainere {
        QStringList Apeluri;
        void PregatesteContainer(const QString&, const QString&) override {}
        void ArhivaDeschisa(const QString& fisier) override { Apeluri << "+" + fisier.section('\\', -1); }
        void ArhivaInchisa(const QString& fisier) override { Apeluri << "-" + fisier.section('\\', -1); }
    } gestiune;
    Creeaza();
    TFolderCache cache = Cache(&gestiune);
    cache.SetArhivaNVFile(Arhiva, 17);
    TKSClientDataSet tabel;
    tabel.SetContents(RanduriProba(CampuriProba("Manopera"), 10));
    cache.SaveTable(tabel, "Manopera.cds");
    cache.DeleteFile("Text.txt");
    cache.CloseWithoutSave();
    EXPECT_FALSE(cache.FileExists2("Manopera.cds")); // the folder counts now
    EXPECT_THROW(cache.SaveTable(tabel), EFisierSchimbat);

    cache.SetArhivaNVFile(Arhiva, 17);
    EXPECT_FALSE(cache.FileExists2("Manopera.cds"));
    EXPECT_TRUE(cache.FileExists2("Text.txt"));
    cache.SaveTable(tabel, "Manopera.cds");
    cache.DeleteFile("Text.txt");
    cache.ArhivaNV_SaveMemoryArchive();
    EXPECT_TRUE(cache.TestArhivaNV_CRC());
    EXPECT_FALSE(cache.FileChangedFromLastOpen(tabel));

    cache.SetArhivaNVFile(Arhiva, 17);
    EXPECT_TRUE(cache.TestArhivaNV_CRC());
    EXPECT_EQ(cache.OpenFile("Images\\Maner.png").size(), 10'000);
    EXPECT_FALSE(cache.FileExists2("Text.txt"));
    cache.OpenTable(tabel, "Manopera.cds");
    EXPECT_EQ(tabel.RecordCount(), 10);
    const QString n = Arhiva;
    EXPECT_EQ(gestiune.Apeluri, QStringList({"+" + n, "-" + n, "+" + n, "-" + n, "+" + n}));
}

// A table of another archive is never taken for the one that is open, even when file name and date are equal.
TEST_F(ArhivaNV, TablesOfAnotherArchive) {
    TKSClientDataSet tabel;
    for (int randuri : {3, 5}) {
        tabel.SetContents(RanduriProba(CampuriProba("Manopera"), randuri));
        const QString nume = QString::number(randuri) + ".nv17b";
        ArhivaNVNoua(Cale(nume), 17)->Salveaza();
        TZipMemorie zip(Octeti(Cale(nume)));
        const int loc = zip.Adauga("Manopera.cds", Continut(tabel));
        zip_file_set_dostime(zip.Zip(), zip_uint64_t(loc), 0, 0x5821, 0);
        Scrie(Cale(nume), zip.Inchide());
    }
    TFolderCache cache = Cache();
    for (int randuri : {3, 5}) {
        ASSERT_EQ(cache.SetArhivaNVFile(QString::number(randuri) + ".nv17b", 17).Rezultat, raDeschisa);
        cache.OpenTable(tabel, "Manopera.cds");
        EXPECT_EQ(tabel.RecordCount(), randuri);
    }
}

TEST_F(ArhivaNV, ReplacedOnDisk) {
    Creeaza();
    TFolderCache cache = Cache();
    cache.SetArhivaNVFile(Arhiva, 17);
    cache.SaveFile("mine", "Text.txt");
    Creeaza("Noua.nv17b");
    const QByteArray noua = Octeti(Cale("Noua.nv17b"));
    Scrie(Cale(), noua);
    EXPECT_THROW(cache.ArhivaNV_SaveMemoryArchive(), EFisierSchimbat);
    EXPECT_EQ(Octeti(Cale()), noua);
    EXPECT_EQ(cache.OpenFile("Text.txt"), "mine");
}

TEST_F(ArhivaNV, WhichOneIsCurrent) {
    EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path()), "");
    for (const char* nume : {"b.nv17b", "A.NV17B", "a.txt"}) Scrie(Cale(nume), "");
    EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path()), "A.NV17B");
    const std::pair<const char*, const char*> cazuri[] = {{" b.nv17b \r\nsecond line", "b.nv17b"},
                                                          {"\xEF\xBB\xBF"
                                                           "b.nv17b",
                                                           "b.nv17b"},
                                                          {"..\\x.nv17b", "A.NV17B"},
                                                          {"/x.nv17b", "A.NV17B"},
                                                          {"C:x.nv17b", "A.NV17B"},
                                                          {"..", "A.NV17B"}};
    for (const auto& [text, nume] : cazuri) {
        Scrie(Cale("currentDBFile"), text);
        EXPECT_EQ(NumeFisierBazaDateCurenta(Folder.path() + "\\"), nume) << text;
    }
}
