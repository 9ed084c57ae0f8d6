// Opening a data container and its global tables, against libzip that reads the same bytes and does nothing with them.
#include "containers/BazaDateCDS.h"
#include "tests/containers/ContainerDeProba.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>
#include <chrono>
#include <zip.h>

namespace {

// Every table, those of articles as long as a large plant has them, and 20 MB of pictures.
struct TContainer {
    QTemporaryDir Folder;
    const QString Arhiva = u"Proba.nv17b"_s;

    TContainer() {
        // Row counts for the long tables; a table not named here gets 100 rows.
        const std::pair<const char*, int> lungi[] = {
            {"ArticoleFeronerie", 20000}, {"Accesorii", 5000},  {"AccesoriiComp", 5000}, {"TipuriUmplutura", 2000},
            {"Umpluturi", 1000},          {"Feronerie", 40000}, {"Profile", 2000},       {"ProfilePreturi", 10000}};
        // The archive is saved under its name first, then the cache is pointed at it and receives
        // the tables and pictures.
        ArhivaNVNoua(Folder.filePath(Arhiva), 17)->Salveaza();
        TFolderCache cache(Folder.path(), nullptr, {}, {});
        cache.SetArhivaNVFile(Arhiva, 17);
        for (const TTabelProba& t : TabeleProba()) {
            // Tables without a file name or kept outside the container have no place in the
            // archive.
            if (t.Fisier.isEmpty() || !t.InContainer) continue;
            int randuri = 100;
            for (const auto& [nume, numar] : lungi)
                if (t.Nume == QLatin1String(nume)) randuri = numar;
            TKSClientDataSet tabel;
            tabel.SetContents(RanduriProba(t.Campuri, randuri));
            cache.SaveTable(tabel, t.Fisier);
        }
        QByteArray imagine(100'000, '\0');
        // Random bytes hardly compress, so the pictures keep their weight in the archive, and the
        // fixed seed gives the same bytes in each run.
        QRandomGenerator zar(1);
        for (int i = 0; i < 200; ++i) {
            // The bytes are filled as 32-bit numbers: 100,000 / 4 = 25,000 of them, with no
            // remainder.
            zar.fillRange(reinterpret_cast<quint32*>(imagine.data()), imagine.size() / 4);
            cache.SaveFile(imagine, u"Images\\%1.png"_s.arg(i));
        }
        // Comes last, after all tables and pictures were handed over; the benchmark later opens
        // the archive through another cache.
        cache.ArhivaNV_SaveMemoryArchive();
    }
};

// What the catalogue has opened.
std::vector<std::string> Fisiere(const TBazaDateCDS& tab) {
    // Only active tables give their file name. The names serve as entry names for libzip, so both
    // sides read the same files.
    std::vector<std::string> fisiere;
    for (const TCNCClientDataSet* t :
         {&tab.cdsSeriiProfile,       &tab.cdsSetariSeriiProfile, &tab.cdsSetariFeronerieImplicita,
          &tab.cdsSetariOptiPtConsum, &tab.cdsImaginiSerii,       &tab.cdsManopera,
          &tab.cdsManoperaMontaj,     &tab.cdsUmpluturi,          &tab.cdsTipuriUmplutura,
          &tab.cdsScriptPretTermopan, &tab.cdsSprAplPr,           &tab.cdsSprAplCul,
          &tab.cdsSprIntPr,           &tab.cdsSprIntCul,          &tab.cdsValutaEx,
          &tab.cdsAdausuri,           &tab.cdsAdausuriMontaj,     &tab.cdsCatAdausuri,
          &tab.cdsCatListConsum,      &tab.cdsCatListFisaFer,     &tab.cdsCatListGreutate,
          &tab.cdsCatListDiverseCat,  &tab.cdsCatListComProfile,  &tab.cdsCatListComFeronerie,
          &tab.cdsAccesorii,          &tab.cdsAccesoriiComp,      &tab.cdsArticoleMontaj,
          &tab.cdsArticoleFeronerie,  &tab.cdsFunctiiDXF,         &tab.cdsZoneOf,
          &tab.cdsDesenArtFer,        &tab.cdsValoriGlobale})
        if (t->Active()) fisiere.push_back(t->FCache_FileName.toStdString());
    return fisiere;
}

void DeschideContainer(benchmark::State& state) {
    // Built once at the first call, before any timing, even if the benchmark function is called
    // again with more iterations.
    static const TContainer container;
    using Ceas = std::chrono::steady_clock;
    const auto secunde = [](Ceas::duration d) { return std::chrono::duration<double>(d).count(); };
    double noi = 0, libzip = 0;
    std::vector<std::string> fisiere;
    zip_uint64_t total = 0;
    for (auto _ : state) {
        const auto start = Ceas::now();
        {
            // Cache and catalogue are new in each pass, so no pass profits from tables the
            // previous one holds open.
            TFolderCache cache(container.Folder.path(), nullptr, {}, {});
            cache.SetArhivaNVFile(container.Arhiva, 17);
            const TBazaDateCDS tab({}, cache);
            // Taken before the scope ends, so closing the tables and the cache is not counted.
            const double timp = secunde(Ceas::now() - start);
            state.SetIterationTime(timp);
            noi += timp;
            if (!tab.cdsZoneOf.Active()) state.SkipWithError("not open");
            // The names are collected once and after the time was taken, so this costs neither
            // side anything.
            if (fisiere.empty()) fisiere = Fisiere(tab);
        }
        // Starts at zero in each pass, so the counter shows the bytes of one pass and not their
        // sum.
        total = 0;
        const auto startZip = Ceas::now();
        zip_t* zip = zip_open(container.Folder.filePath(container.Arhiva).toUtf8().constData(), ZIP_RDONLY, nullptr);
        for (const std::string& fisier : fisiere) {
            zip_stat_t stare;
            zip_stat(zip, fisier.c_str(), 0, &stare);
            // The size is that of the unpacked entry. The array is left uninitialised, so libzip
            // is not charged for clearing memory.
            std::unique_ptr<char[]> bytes(new char[stare.size]);
            zip_file_t* intrare = zip_fopen_index(zip, stare.index, 0);
            total += zip_uint64_t(zip_fread(intrare, bytes.get(), stare.size));
            zip_fclose(intrare);
        }
        // Closes the archive without writing anything back.
        zip_discard(zip);
        libzip += secunde(Ceas::now() - startZip);
    }
    state.counters["MB"] = double(total) / 1e6;
    state.counters["libzip_ms"] = libzip / double(state.iterations()) * 1000;
    // Above 1 the container takes longer than libzip: 30 ms against 20 ms gives 1.5.
    state.counters["ratio"] = noi / libzip;
}

} // namespace

// With manual time only the value given to SetIterationTime counts, so the libzip part of a pass
// stays out of the time shown.
BENCHMARK(DeschideContainer)->UseManualTime()->Unit(benchmark::kMillisecond);
