// Programs that work on one container at the same time. Each is a process of its own: this test program, started again with
// a job in its environment.
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "containers/SetariDateCDS.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <unistd.h>

namespace {

// Programs are lettered from 'A', so these are A to F, and together they add 6 * 25 = 150 rows.
constexpr int Programe = 6;
constexpr int Randuri = 25; // that each program adds
const QString Arhiva = u"Proba.nv17b"_s, Tabel = u"Manopera.cds"_s;

// Adds a row without dropping those of others: whoever meets a changed file opens it again.
void AdaugaRand(TFolderCache& cache, TKSClientDataSet& tabel, const QString& cod) {
    // Ends with the first save that goes through. Exceptions other than EFisierSchimbat pass to
    // the caller.
    for (;;) {
        cache.OpenTable(tabel, Tabel);
        tabel.Append();
        tabel.FieldByName(u"Cod_Mag"_s).SetAsString(cod);
        tabel.Post();
        try {
            return cache.SaveTable(tabel);
        } catch (const EFisierSchimbat&) {
            // The row just posted belongs to the outdated copy. The next pass adds it again to the
            // rows then in the file, so it must not survive from here as well.
            tabel.ClearTableInfo();
        }
    }
}

void InFolder(const QString& folder, const QString& program) {
    TFolderCache cache(folder, nullptr, {}, {});
    TKSClientDataSet tabel;
    for (int i = 0; i < Randuri; ++i) AdaugaRand(cache, tabel, program + QString::number(i));
}

void InArhiva(const QString& folder, const QString& program) {
    TFolderCache cache(folder, nullptr, {}, {});
    TKSClientDataSet tabel;
    // The header does not advance i: a row counts only once the archive is written, and a conflict
    // repeats the same row.
    for (int i = 0; i < Randuri;) {
        // Opened anew on each pass, so that a repeat starts from the archive the other program
        // wrote and not from the one in memory that lost.
        const TDeschidereArhiva deschidere = cache.SetArhivaNVFile(Arhiva, 17);
        if (deschidere.Rezultat != raDeschisa || !cache.TestArhivaNV_CRC()) throw Exception(deschidere.Eroare);
        AdaugaRand(cache, tabel, program + QString::number(i));
        try {
            // AdaugaRand has changed the archive in memory only; this writes it to its file and is
            // where another program's change shows.
            cache.ArhivaNV_SaveMemoryArchive();
            ++i;
        } catch (const EFisierSchimbat&) { // again, on the archive of the other
        }
    }
}

void InSetari(const QString& folder, const QString& program) {
    TSetariDateCDS setari(folder + u"/SetariLocale.cds"_s, true, true);
    for (int i = 0; i < Randuri; ++i) {
        // The category is the program's letter, so these keys never meet those of others. "Comun"
        // is written by all of them and does collide.
        setari.WriteValInt(program, QString::number(i), i);
        setari.WriteValInt(u"Comun"_s, u"Ultimul"_s, i);
        setari.SalveazaSetari();
    }
}

// A program without rights on a file meets it as one that another program has locked.
void Blocat(const QString& folder, const QString&) {
    // Giving up root cannot be taken back, which suits a child process that ends right after its
    // job.
    if (geteuid() == 0 && setuid(65534) != 0) // root reads everything
        throw Exception(u"setuid"_s);
    TFolderCache cache(folder, nullptr, {}, {});
    TKSClientDataSet tabel;
    QStringList mesaje;
    try {
        cache.OpenTable(tabel, Tabel);
    } catch (const Exception& e) {
        mesaje << e.Message();
    }
    const TArataMesaj mesaj = [&mesaje](const QString& text) { mesaje << text; };
    // The same file by a second way: here the failure comes as a call of mesaj, where OpenTable
    // throws.
    const TSetariDateCDS setari(folder + u"/"_s + Tabel, true, true, mesaj);
    for (const QString& text : mesaje)
        if (!text.startsWith(u"Error loading "_s + Tabel)) throw Exception(text);
    // One message from each of the two ways, and neither may pass for open.
    if (mesaje.size() != 2 || tabel.Active() || setari.FswInitializat) throw Exception(u"not locked"_s);
}

const std::map<QString, void (*)(const QString& folder, const QString& program)> Lucrari = {
    {"folder", InFolder}, {"arhiva", InArhiva}, {"setari", InSetari}, {"blocat", Blocat}};

// Does the job and ends the process before any test runs.
class TCopil : public testing::Environment {
    // Without NV_COPIL the split gives a single empty part, and the tests run as usual. A child
    // has three parts: job, folder and letter. An unknown job makes at() throw, which ends the
    // child with code 1.
    void SetUp() override {
        const QStringList lucrare = qEnvironmentVariable("NV_COPIL").split('|');
        if (lucrare.size() != 3) return;
        try {
            Lucrari.at(lucrare[0])(lucrare[1], lucrare[2]);
        } catch (const std::exception& e) {
            std::puts(e.what());
            std::exit(1);
        }
        // By now the job has returned and its caches and tables are destroyed; std::exit would not
        // destroy them.
        std::exit(0);
    }
};
// The registration happens before main. GoogleTest owns the object and deletes it, so nothing here
// may.
[[maybe_unused]] const auto* const Copil = testing::AddGlobalTestEnvironment(new TCopil);

class ProgrameDeodata : public testing::Test {
protected:
    // The empty table is saved twice: first into the folder, then, once an archive is set, into
    // that archive. Both jobs thus start from the same table.
    void SetUp() override {
        TKSClientDataSet tabel;
        tabel.FieldDefs().Add(u"Cod_Mag"_s, ftWideString, 20);
        tabel.CreateDataSet();
        TFolderCache cache(Folder.path(), nullptr, {}, {});
        cache.SaveTable(tabel, Tabel);
        ArhivaNVNoua(Folder.filePath(Arhiva), 17)->Salveaza();
        cache.SetArhivaNVFile(Arhiva, 17);
        cache.SaveTable(tabel, Tabel);
        cache.ArhivaNV_SaveMemoryArchive();
    }

    void Ruleaza(const QString& lucrare, int programe = Programe) {
        std::vector<std::unique_ptr<QProcess>> copii;
        for (int i = 0; i < programe; ++i) {
            copii.push_back(std::make_unique<QProcess>());
            copii.back()->setProcessChannelMode(QProcess::MergedChannels);
            QProcessEnvironment mediu = QProcessEnvironment::systemEnvironment();
            // For i = 2 the letter is "C". The job travels in the environment alone; the child
            // gets no arguments.
            mediu.insert(u"NV_COPIL"_s, QStringList({lucrare, Folder.path(), QString(QChar('A' + i))}).join('|'));
            copii.back()->setProcessEnvironment(mediu);
            copii.back()->start(QCoreApplication::applicationFilePath(), QStringList());
        }
        // Waiting is a loop of its own because all programs have to be started first; otherwise
        // they would run one after another and never compete.
        for (const auto& copil : copii) {
            // A failed ASSERT leaves only Ruleaza, and the calling test goes on.
            ASSERT_TRUE(copil->waitForFinished(120'000));
            EXPECT_EQ(copil->exitCode(), 0) << copil->readAll().toStdString();
        }
    }

    static void Toate(TFolderCache& cache) {
        TKSClientDataSet tabel;
        cache.OpenTable(tabel, Tabel);
        // The count reveals rows added twice, the search below rows that were lost.
        EXPECT_EQ(tabel.RecordCount(), Programe * Randuri);
        for (int p = 0; p < Programe; ++p)
            for (int i = 0; i < Randuri; ++i)
                EXPECT_TRUE(tabel.Locate(u"Cod_Mag"_s, QChar('A' + p) + QString::number(i)));
    }

    QTemporaryDir Folder;
};

} // namespace

TEST_F(ProgrameDeodata, KeepEachOthersRows) {
    Ruleaza(u"folder"_s);
    // A new cache, so that the rows come from the disk.
    TFolderCache cache(Folder.path(), nullptr, {}, {});
    Toate(cache);
    EXPECT_EQ(QDir(Folder.path()).entryList(QDir::Files).size(), 2); // nothing is left beside table and archive
}

TEST_F(ProgrameDeodata, KeepEachOthersChangesOfTheArchive) {
    Ruleaza(u"arhiva"_s);
    TFolderCache cache(Folder.path(), nullptr, {}, {});
    ASSERT_EQ(cache.SetArhivaNVFile(Arhiva, 17).Rezultat, raDeschisa);
    EXPECT_TRUE(cache.TestArhivaNV_CRC());
    Toate(cache);
}

TEST_F(ProgrameDeodata, KeepEachOthersSettings) {
    Ruleaza(u"setari"_s);
    const TSetariDateCDS setari(Folder.filePath(u"SetariLocale.cds"_s), false, false);
    for (int p = 0; p < Programe; ++p)
        for (int i = 0; i < Randuri; ++i) EXPECT_EQ(setari.ReadValInt(QChar('A' + p), QString::number(i), -1), i) << p;
    // Which program saved last depends on timing, so it is only checked that the key has survived.
    EXPECT_GE(setari.ReadValInt(u"Comun"_s, u"Ultimul"_s, -1), 0);
}

TEST_F(ProgrameDeodata, LeaveALockedTableAlone) {
    // Opened before the rights are taken away: the open handle can still read the file afterwards.
    QFile fisier(Folder.filePath(Tabel));
    ASSERT_TRUE(fisier.open(QIODevice::ReadOnly));
    const QByteArray inainte = fisier.readAll();
    // The child runs as another user and must be able to write in the folder. Only the rights of
    // the table itself stand in its way.
    QFile::setPermissions(Folder.path(), QFile::Permissions(0x7777)); // for every user
    fisier.setPermissions({});
    Ruleaza(u"blocat"_s, 1);
    fisier.seek(0);
    EXPECT_EQ(fisier.readAll(), inainte);
    // Hidden files count too, so that a temporary file left by the failed attempt would show.
    EXPECT_EQ(QDir(Folder.path()).entryList(QDir::Files | QDir::Hidden).size(), 2);
}
